// "QVOpen.Features.Feature", its kinds and their collection; and the names of faces in journals.
#include "host/feature/bref.h"
#include "host/feature/commands.h"
#include "host/feature/facts.h"
#include "host/feature/fset.h"
#include "host/feature/notes.h"
#include "host/geometry/objects.h"
#include "host/jam/describe.h"
#include "host/jam/identifier.h"
#include "host/om/undo.h"
#include "host/om/update.h"

JA_ENUM(FREC_place, "QVOpen.Features.FeatureCollection.ReorderType", "Before,After")

static const KYR::JAM::PieceNames names{FREF_ask_name, FREF_ask_fref_of_name, FREF_ask_makers};

namespace {
// Gives the pairs of appl_ask_exps named fields, so that they can be described to journals as a
// structure.
struct NamedExpression {
    std::string name;
    EXP_expression* expression = nullptr;
};
} // namespace
JA_STRUCT(FREC_diagnostic, "QVOpen.Features.Diagnostic", JA_FIELD("Code", code), JA_FIELD("Text", text),
          JA_FIELD("Level", level))
JA_STRUCT(NamedExpression, "QVOpen.Features.NamedExpression", JA_FIELD("Name", name),
          JA_FIELD("Expression", expression))
JA_STRUCT(KYR::ParentSelect, "QVOpen.Features.NamedParent", JA_FIELD("Name", label), JA_FIELD("Object", object))

namespace feature {
#define JA_PREFIX HOST_FEATURE
CLASS(FEATURE_RECORD, "QVOpen.DisplayableObject", 0, object)
static void suppress(B& f, bool on) {
    B* const list[] = {&f};
    SUP_suppress_feature_list(list, on);
}
// For callers that cannot go on without parameters. The dereference relies on ERROR_raise not
// returning.
static KYR::FEATURE_PARMS& parms(B& f) {
    if (!f.GetParms()) ERROR_raise(Fault::wrong_parameters);
    return *f.GetParms();
}
// T alone decides which of the feature's children are listed, so curves, points and coordinate
// systems share this one walk.
template <class T> static tag_list outputs(B& f) {
    return those(FREC_ask_rm_children(f), [](tag_t t) { return KYR::OM::find_as<T>(t); });
}
static tag_list coordinate_systems(B& f) { // the one that it lies in comes first
    KYR::OM::Set all;
    // Parameters that are not Describable give null here, and then just the systems among the
    // feature's outputs are listed. This insert has to stay ahead of the loop, or the system that
    // the feature lies in would no longer lead.
    if (const auto* placed = KYR::parms_of<KYR::Describable>(&f)) all.insert(placed->AskCoordinateSystem());
    for (const tag_t t : outputs<KYR::CSYS>(f)) all.insert(t);
    return {all.begin(), all.end()};
}
static std::vector<B*> members(B& f) { return FSET_frec_is_a_group(&f) ? FSET_ask_group_members(f) : f.AskAttached(); }
// GetParents fills a set of tags and reports failure by a nonzero code, which is raised here.
static std::vector<B*> parents(B& f) {
    KYR::OM::Set found;
    if (const int code = parms(f).GetParents(f, 0, found)) ERROR_raise(code);
    std::vector<B*> out;
    // A parent need not be a feature: tags that are something else are dropped, so the list can be
    // shorter than the set.
    for (const tag_t t : found)
        if (B* parent = KYR::OM::find_as<B>(t)) out.push_back(parent);
    // The set knows nothing of the order of features, hence the sort once the pointers are
    // gathered.
    FREC_sort_frecs(out);
    return out;
}
static std::vector<NamedExpression> expressions(B& f) {
    // No parameters means no expressions, so this asks GetParms itself instead of going through
    // parms, which would raise.
    if (!f.GetParms()) return {};
    const auto [code, list] = f.GetParms()->appl_ask_exps(f);
    if (code) ERROR_raise(code);
    std::vector<NamedExpression> out;
    // The pair holds the expression first, the structure the name first.
    for (const auto& [expression, name] : list) out.push_back({name, expression});
    return out;
}
// The undo scope opens before the dialog so that it covers what the dialog changes. It is kept
// only on code 0, whatever the answer was; a failure or a raised error leaves without keep. The
// code is returned beside the answer instead of being raised here.
static std::tuple<Code, int> edit_in_dialog(B& f) {
    UNDO_scope undo("edit feature");
    const auto [code, answer] = parms(f).DoEditDialog(f);
    if (!code) undo.keep();
    return {Code{code}, answer};
}
// GetFeatureType, GetParents, GetNamedParents and EditInDialog go through parms and so raise for a
// feature without parameters, where GetExpressions returns an empty list.
GET(Suppressed, &B::IsSuppressed, unprinted)
METHOD(GetFeatureType, ([](B& f) { return parms(f).GetName(); }), result("type"))
METHOD(GetDisplayedName, FREC_ask_displayed_name, result("name"))
METHOD(GetBodies, FREC_ask_body_eids, out("bodies", "QVOpen.Body"))
METHOD(GetNotes, ([](B& f) { return FREC_ask_notes(std::array{&f})[f.ask_tag()]; }),
       out("notes", "QVOpen.Features.Diagnostic"))
METHOD(GetCurves, outputs<KYR::CURVE>, out("curves", "QVOpen.Curve"))
METHOD(GetPoints, outputs<KYR::POINT>, out("points", "QVOpen.Point"))
METHOD(GetCoordinateSystems, coordinate_systems, out("systems", "QVOpen.CoordinateSystem"))
METHOD(GetDiagnostics, &B::AskDiagnostics, out("diagnostics"))
METHOD(GetExpressions, expressions, out("expressions"))
METHOD(GetMembers, members, out("features")) // of a set, or the features that are attached to it
METHOD(GetParents, parents, out("features"))
METHOD(GetNamedParents, ([](B& f) { return parms(f).GetUIParents(f); }), out("parents"))
METHOD(GetChildren, ([](B& f) { return MODL_ask_feature_dependents(f, false); }), out("features"))
METHOD(Suppress, [](B& f) { suppress(f, true); })
METHOD(Unsuppress, [](B& f) { suppress(f, false); })
METHOD(EditInDialog, edit_in_dialog, result("answer"))
#undef JA_PREFIX
} // namespace feature

static const KYR::JAM::Class body_feature{"QVOpen.Features.BodyFeature", "QVOpen.Features.Feature", 0, __FILE__};
static const KYR::JAM::Class curve_feature{"QVOpen.Features.CurveFeature", "QVOpen.Features.Feature", 0, __FILE__};

namespace features {
#define JA_PREFIX HOST_FEATURE_COLLECTION
// No C++ object stands behind the collection: its functions get a part's tag as their first
// argument, which reorder and notes leave unused.
NAMED_CLASS(void, "QVOpen.Features.FeatureCollection", "QVOpen.TaggedObjectCollection", 0, tag)
using Features = std::vector<FEATURE_RECORD*>;
static void move(tag_t part, Features features, Point3 origin, Matrix3 axes) {
    const auto& [x, y, z] = axes;
    // Rows of a 4 by 4 matrix, with the axes as its columns and the origin as the fourth. With
    // unchanged axes and origin 10 20 0 the rows are 1 0 0 10, 0 1 0 20, 0 0 1 0 and 0 0 0 1,
    // which takes the point 0 0 0 to 10 20 0.
    FREC_move_features(part, features,
                       {{x.x, y.x, z.x, origin.x, x.y, y.y, z.y, origin.y, x.z, y.z, z.z, origin.z, 0, 0, 0, 1}});
}
static void reorder(tag_t, Features features, FEATURE_RECORD* target, FREC_place place) {
    // The target is dereferenced below, so null has to be turned away first.
    if (!target) ERROR_raise(Fault::wrong_argument, "Features are moved before or behind another feature");
    FREC_reorder(features, *target, place);
    // Runs once, after the whole list has its new place.
    UPDATE_do_update();
}
static std::vector<std::string> notes(tag_t, Features features) {
    // Checked before anything is asked, as the loop below takes the tag of each feature.
    if (std::ranges::count(features, nullptr)) ERROR_raise(Fault::null_object, "One of the features is none");
    FREC_diagnostics known = FREC_ask_notes(features);
    FREC_notes all;
    // Goes by the caller's list, so notes are added in the order in which the features were given.
    for (const FEATURE_RECORD* f : features)
        for (const FREC_diagnostic& d : known[f->ask_tag()]) all.add(*f, d);
    return all.lines();
}
// CopyHere, CutHere and Import receive the collection's part first, while the functions they call
// take it last, so the lambdas swap the two. In Import both are tags, and the compiler would not
// notice a mix-up.
METHOD(Reorder, reorder, in("features"), in("target"), in("place"))
METHOD(GetNotes, notes, in("features"), out("lines")) // as users read them: each once, with all that have it
METHOD(GetContents, FREC_ask_all_frecs_of_part, out("features"))
METHOD(Move, move, in("features"), in("origin"), in("axes")) // where the part's own origin and axes would go
METHOD(CopyHere, ([](tag_t part, Features all) { return FREC_copy_features(all, part); }), in("features"),
       out("copies"))
METHOD(CutHere, ([](tag_t part, Features all) { return FREC_cut_features(all, part); }), in("features"), out("copies"))
METHOD(Import, ([](tag_t part, tag_t from) { return FREC_import_features(from, part); }), in("part", "QVOpen.Part"),
       out("copies"))
METHOD(Check, FREC_ask_faulty_features, out("faulty"))
#undef JA_PREFIX
} // namespace features
