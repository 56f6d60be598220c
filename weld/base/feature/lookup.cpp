// Finds the weld behind an object, and says what it is.
#include "weld/base/feature/lookup.h"
#include "host/feature/bref.h"
#include "host/feature/fset.h"
#include "host/part/occurrence.h"
#include "host/weld/iweldannutils.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/split_welds.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/traits.h"
#include <array>
#include <map>

namespace KYR::Weld {
// A plate that became a weld was made by another feature: the weld comes first.
static FEATURE_RECORD* weld_with_body(const BREF& body) {
    // A feature that merely refers to the body is passed over. Only one that lists the body among
    // its own, and has the parameters of a weld, is taken.
    for (auto* f : OM::referencing<FEATURE_RECORD>(body.ask_tag())) {
        const auto own = FREC_ask_brefs(*f);
        if (parms_of<WeldParms>(f) && std::find(own.begin(), own.end(), &body) != own.end()) return f;
    }
    return nullptr;
}
// Works from the most direct link to the least: the feature itself, then a weld that owns the
// body, and last whatever feature made the displayed entity. An occurrence is exchanged for its
// prototype first, so the feature returned is the one in the prototype's part, and its coordinates
// are not those of the assembly.
FEATURE_RECORD* WeldOf(tag_t t) {
    if (OCC_is_occurrence(t)) t = OCC_ask_prototype_of_occ(t);
    if (auto* f = OM::find_as<FEATURE_RECORD>(t)) return f;
    if (const BREF* body = BREF_ask_bref_of_eidbody(t))
        if (FEATURE_RECORD* f = weld_with_body(*body)) return f;
    return MOD_UI_ask_frec_of_disp_entity(t);
}
// Parameters that state what they count as decide first. Anything without a kind, a copy or a
// master mark falls back to usual_point, so a caller cannot tell from the result that an object is
// no weld; KindThere returns Kind::none for that.
int KindOf(tag_t t) {
    const FEATURE_RECORD* f = WeldOf(t);
    if (const auto* other = parms_of<CountedKind>(f)) return other->CountsAs();
    const auto* w = parms_of<WeldParms>(f);
    const int kind = w ? w->Kind() : Kind::none;
    const bool is_master = Is(kind, Trait::mark) && w->Has(not_in_sets); // its elements are the welds
    return kind == Kind::none || Is(kind, Trait::copy) || is_master ? usual_point : kind;
}
int KindThere(tag_t t) {
    const FEATURE_RECORD* f = WeldOf(t);
    // A copy is asked before its own weld parameters, because its own kind would say that it is a
    // copy and not what it stands for.
    if (const auto* copy = parms_of<CopyOfWeld>(f)) return copy->AskKindOfOriginal();
    const auto* weld = parms_of<WeldParms>(f);
    return weld ? weld->Kind() : Kind::none;
}
// Features without a body are left out, so the result may be shorter than the input and the places
// in the two lists need not agree. No pointer in the input may be null.
std::vector<tag_t> BodiesOf(std::span<FEATURE_RECORD* const> features) {
    std::vector<tag_t> out;
    for (const FEATURE_RECORD* f : features)
        if (const tag_t body = FREC_ask_body_eid(*f)) out.push_back(body);
    return out;
}
std::vector<tag_t> AskWeldObjectsOfFeature(const FEATURE_RECORD* f) {
    if (const auto* set = parms_of<WeldFsetParms>(f)) return set->GetWeldBodiesInFeatureSet();
    // The weld parameters are used without a test here: whatever has SplitWeld parameters must
    // have WeldParms as well.
    if (parms_of<SplitWeld>(f)) return parms_of<WeldParms>(f)->AskBodyIds();
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
    return parms ? parms->GetWeldBodiesInFeatureSet() : std::vector<tag_t>{};
}

std::vector<tag_t> FacesByLabel(tag_t body, std::span<const tag_t> faces) {
    // If the body has faces P and Q with label 1 and R with label 2, given faces labelled 2, 1 and
    // 3 yield R and P. The order is that of the given faces, and a face without a label or without
    // a partner drops out silently, so the result can be shorter.
    std::map<FaceLabel, tag_t> labelled; // the first face of each
    for (const tag_t f : ES_solid_ask_faces(body))
        if (const auto l = FREF_ask_face_label_of_fref(f)) labelled.emplace(*l, f);
    std::vector<tag_t> out;
    for (const tag_t f : faces)
        if (const auto l = FREF_ask_face_label_of_fref(f))
            if (const auto same = labelled.find(*l); same != labelled.end()) out.push_back(same->second);
    return out;
}

// ---- what is written on it ----------------------------------------------------------------------------------------

static constexpr std::array type_titles{Title::weld_type, Title::datum_type, Title::measurement_type};

// A compound weld is recognised by its feature alone. Other objects need an identifier and at
// least one of the type titles, both as text; an attribute of another type does not count.
bool IsWeldObject(tag_t t) {
    if (OCC_is_occurrence(t)) t = OCC_ask_prototype_of_occ(t);
    if (const auto* w = parms_of<WeldParms>(OM::find_as<FEATURE_RECORD>(t)); w && w->Has(compound)) return true;
    const auto has = [t](const char* title) { return Attr::HasUserAttribute(t, title, Attr::Type::string); };
    return OM::find_as<ENTITY>(t) && has(Title::id) && std::any_of(type_titles.begin(), type_titles.end(), has);
}

// Spot types are numbered by their distance from the first kind of their range: the kind
// first_later_kind + 2 becomes first_later_spot_form + 2. The later range has to be tested first,
// since its kinds would also pass the test against Kind::none and be counted from the wrong start.
static int form_of_weld(const std::string& type) {
    constexpr int compound_form = 117;
    const int point = PointOfTypeText(type);
    if (point >= first_later_kind) return Ann::first_later_spot_form + point - first_later_kind;
    if (point != Kind::none) return Ann::first_spot_form + point - usual_point;
    // The word is matched anywhere in the text and in this spelling only, before the general table
    // of types is asked.
    return type.find("Compound") != type.npos ? compound_form : FormOfTypeText(Title::weld_type, type);
}
// The first title found decides, in the order weld, datum, measurement. If its value turns out not
// to be text the answer is no_form, and the later titles are not tried. Unlike IsWeldObject this
// reads the object as given and does not go from an occurrence to its prototype.
int GetWeldObjectFormType(tag_t object) {
    for (const std::string_view title : type_titles)
        if (const auto a = Attr::GetUserAttribute(object, title, Attr::Type::string)) {
            const auto* type = std::get_if<std::string>(&a->value);
            return !type                       ? Ann::no_form
                   : title == Title::weld_type ? form_of_weld(*type)
                                               : FormOfTypeText(title, *type);
        }
    return Ann::no_form;
}

std::vector<FEATURE_RECORD*> WELD_GetCompoundWeldOwners(std::span<FEATURE_RECORD* const> welds) {
    std::vector<FEATURE_RECORD*> owners;
    for (const FEATURE_RECORD* weld : welds)
        for (auto* f : OM::referencing<FEATURE_RECORD>(OM_ask_object_tag(weld))) {
            // A compound weld that failed is left out just like a suppressed one. The comparison
            // with the weld keeps a compound weld from being its own owner, and the count keeps
            // one that holds several of the welds from being listed twice.
            const auto* w = parms_of<WeldParms>(f);
            if (w && w->Has(compound) && f != weld && !f->IsSuppressed() && !f->AskLastError() &&
                !std::ranges::count(owners, f))
                owners.push_back(f);
        }
    return owners;
}
// Rests on the search for owners, so membership in a compound weld that is suppressed or has an
// error does not count.
bool WELD_FeatureIsCompoundWeldMember(FEATURE_RECORD* weld, const FEATURE_RECORD* of) {
    const auto owners = WELD_GetCompoundWeldOwners({&weld, 1});
    return of ? std::ranges::count(owners, of) : !owners.empty();
}

bool AskMissingPartsAlert(const FEATURE_RECORD* f) {
    if (!f) return false;
    // All diagnostics are searched, not just the last error, so the alert is also found when
    // something else was reported with it.
    const auto said = f->AskDiagnostics();
    return std::any_of(said.begin(), said.end(),
                       [](const FREC_diagnostic& d) { return d.code == missing_parts_alert; });
}

FEATURE_RECORD* FindEarliestFeature(FEATURE_RECORD* f) {
    if (!f) return nullptr;
    // A feature in several sets is judged by the members of all of them together. Only a feature
    // that is in no set, but is a set itself, is judged by its own members.
    std::vector<FEATURE_RECORD*> sets = FSET_frec_ask_groups_of_member(*f);
    if (sets.empty() && FSET_frec_is_a_group(f)) sets = {f};
    std::vector<FEATURE_RECORD*> members;
    for (const FEATURE_RECORD* set : sets)
        for (FEATURE_RECORD* m : FSET_GetAllMembersOfFeatureSet(*set)) members.push_back(m);
    // Members that came in through two sets are there twice, which does no harm as only the first
    // after sorting is used.
    FREC_sort_frecs(members);
    return members.empty() ? f : members[0];
}
} // namespace KYR::Weld
