// Welds answer by their traits, sets by their names, links by their classes.
#include "weld/base/feature/kind_of.h"
#include "host/feature/fset.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/terms/traits.h"
#include <bit>

namespace KYR::Weld {
// Answers which kind of weld a feature or set is, and under which type name it is picked. A
// feature with WeldParms answers from its own record; a set goes from its type name to a bit and
// from there to a kind number, and WELD__ask_feat_type_of_set2 joins the two ways. The predicates
// rest on that function, on WELD_IsAWeldFeature and on the class of the parameters, while
// comparisons by name go through AskTypeName. Nothing is stored here.
std::string AskTypeName(const FEATURE_RECORD* f) {
    if (const auto* w = parms_of<WeldParms>(f))
        return w->Traits().typeName ? w->Traits().typeName : w->Traits().genericName;
    // The module's own linked faces derive from this class, so they answer "LINKED_FACE" too, not
    // the "WELD_LINKED_FACE" of their GetName().
    if (parms_of<EXTRACT_face_parms>(f)) return "LINKED_FACE";
    if (parms_of<EXTRACT_curve_parms>(f)) return "LINKED_CURVE";
    const bool named = f && f->GetParms() && !FSET_frec_is_a_group(f) && !parms_of<EXTRACT_point_parms>(f);
    return named ? f->GetParms()->GetName() : "";
}
bool IsWeldPoint(const FEATURE_RECORD* f) { return WELD_IsAWeldFeature(f) && WELD_feat_name_cmp(f, "WELD_PT"); }
bool IsJointmarkElement(const FEATURE_RECORD* f) {
    return WELD_IsAWeldFeature(f) && Is(WELD__ask_feat_type_of_set2(f->ask_tag()), Trait::mark);
}
} // namespace KYR::Weld

using namespace KYR;
using namespace KYR::Weld;

QD_WELD_types_e WELD__ask_feat_type_of_set(const FEATURE_RECORD* f) {
    return FSET_frec_is_a_group(f) ? WELD__ask_feat_set_type(WELD_ask_feat_set_type_name(f)) : 0;
}
std::string WELD_ask_feat_set_type_name(const FEATURE_RECORD* f) { return MODL_ask_feat_type(f); }
int WELD__ask_feat_type_of_set2(tag_t t) {
    const auto* f = OM::find_as<FEATURE_RECORD>(t);
    if (const auto* w = parms_of<WeldParms>(f)) return w->SetKind();
    const QD_WELD_types_e bit = WELD__ask_feat_type_of_set(f);
    // The position of the lowest set bit is the kind: 8 gives 3. Zero is caught first, since
    // countr_zero would give the width of the type for it.
    return bit ? std::countr_zero(bit) : Kind::none;
}
bool WELD_IsAWeldFeature(const FEATURE_RECORD* f) {
    const auto* w = parms_of<WeldParms>(f);
    return w && !w->Has(not_in_sets);
}

bool WELD_IsPotentialDesiredWeldFeature(Wanted wanted, const FEATURE_RECORD* f) {
    const bool is_point = IsWeldPoint(f);
    switch (wanted) {
    case Wanted::linked_face:
        return parms_of<EXTRACT_face_parms>(f);
    case Wanted::linked_body:
        return parms_of<EXTRBDY_feature_parms>(f);
    case Wanted::linked_point:
        return parms_of<EXTRACT_point_parms>(f);
    case Wanted::linked_curve:
        // The module's linked curves derive from the host's class, so they have to be excluded by
        // name.
        return parms_of<EXTRACT_curve_parms>(f) && !parms_of<WeldExtractCurveParms>(f);
    case Wanted::source:
        return parms_of<EXTRBDY_feature_parms>(f) || parms_of<WeldExtractCurveParms>(f) ||
               (parms_of<EXTRACT_face_parms>(f) && !parms_of<WeldExtractFaceParms>(f));
    case Wanted::weld: {
        const int kind = WELD_IsAWeldFeature(f) ? WELD__ask_feat_type_of_set2(f->ask_tag()) : Kind::none;
        return is_point || Is(kind, Trait::sought) || AskFamily(kind) == Family::datum;
    }
    case Wanted::weld_point:
        return is_point;
    }
    return false;
}

bool WELD_feat_name_cmp(const FEATURE_RECORD* f, std::string_view text) {
    const std::string name = KYR::Weld::AskTypeName(f);
    // Any part of the name may match. An empty name is refused first, because an empty text would
    // be found even in it.
    return !name.empty() && name.find(text) != name.npos;
}
