// The custom manager: what scripts and a site's own code do with all welds at once. It has no instances.
#include "host/jam/describe.h"
#include "weld/base/exits/handlers.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/search.h"
#include "weld/base/plates/connected_part.h"
#include "weld/base/plates/inventory.h"
#include "weld/entry/manager/maintenance.h"
#include "weld/kinds/derived/conversion.h"
#include "weld/kinds/mark/conversion.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/tools/queries/groups.h"

namespace custom_manager {
using namespace KYR::Weld;
using Features = std::vector<KYR::JAM::ByTag<FEATURE_RECORD>>;

// Gives scripts one static class for work on many welds: finding, converting, grouping and
// checking them, and adding or removing exit handlers. Small functions at the top bring the script
// arguments into the form that the weld functions take, and the table below binds them to their
// script names. The three ways to locate welds all end in locate_visible. For conversion and
// grouping an empty list means the whole work part, so a selection that becomes empty through
// filtering must be told apart from one that was empty from the start.
static KYR::JAM::Code convert_legacy(const Features& picked, bool create_single_features) {
    std::vector<FEATURE_RECORD*> features(picked.begin(), picked.end());
    // Whatever isn't a weld point set is dropped here, so of a set and a fillet the set alone is
    // passed on.
    std::erase_if(features, std::not_fn(WELDPT_is_weld_point_fset));
    return {Utils::ConvertLegacyWeldPoints(features, create_single_features)}; // none: all of the work part
}
static KYR::JAM::Code convert_selected(const Features& features) {
    // The test protects the work part. Without it, a selection with no weld point set would be
    // filtered down to an empty list in convert_legacy, and that would convert everything. Here it
    // ends with code 0 and changes nothing.
    return std::ranges::any_of(features, WELDPT_is_weld_point_fset) ? convert_legacy(features, true)
                                                                    : KYR::JAM::Code{0};
}

// The callers pass five bools by position, and the compiler won't notice if two are swapped. Keep
// the order the same here, in locate and in the script tables; the named fields below show which
// is which.
static tag_list locate_visible(bool assembly, bool visible_only, bool solids, bool curves, bool points) {
    return GetWeldsInAssembly({.entire_assembly = assembly,
                               .visible_only = visible_only,
                               .solids = solids,
                               .curves = curves,
                               .points = points});
}
// Welds of a structure are found like all others: the last answer changes nothing.
static tag_list locate(bool assembly, bool visible_only, bool solids, bool curves, bool points, bool) {
    return locate_visible(assembly, visible_only, solids, curves, points);
}
static tag_list locate_all(bool assembly, bool solids, bool curves, bool points) {
    // The fixed false is for visible_only: this form has no such argument and doesn't restrict the
    // search to what is visible.
    return locate_visible(assembly, false, solids, curves, points);
}

static KYR::JAM::Code group_single_elements(tag_list features) { // none: all of the work part
    // erase_if returns how many it removed, which is needed below. What stays are
    // JointmarkElements without a master.
    const auto others = std::erase_if(features, [](tag_t t) {
        const auto* f = KYR::OM::find_as<FEATURE_RECORD>(t);
        // The order of the two tests matters: the parms are dereferenced only once the feature is
        // known to be a JointmarkElement.
        return !IsJointmarkElement(f) || KYR::parms_of<WeldParms>(f)->AskMaster();
    });
    // Three fillets give others = 3 and an empty list, so nothing is done. A list that came in
    // empty gives others = 0 and goes on, to stand for the work part. Two single elements and a
    // fillet go on as the two elements.
    if (others && features.empty()) return {0};
    return {Utils::CreateFeatureGroupsForCommonConnectedParts(std::move(features))};
}

// Answers nullptr both for an object that is no weld and for a weld without connected parts, so
// callers have to expect a null in either case.
static KYR::WeldJA::ConnectedPart* connected_parts(tag_t object) {
    const FEATURE_RECORD* f = WeldOf(object);
    const auto* weld = KYR::parms_of<WeldParms>(f);
    if (!weld) return nullptr;
    // A weld with a master is answered with the parts of that master. A mirrored weld is asked
    // itself, even if it has one.
    if (weld->AskMaster() && !weld->IsMirrored()) f = weld->AskMaster();
    const ConnectedParts parts = AskConnectedPartsOfAnyUse(f->ask_tag());
    return parts.empty() ? nullptr : KYR::WeldJA::ConnectedPart::Create(parts);
}
static void check_impact(tag_list welds) { RunImpactAnalysisCheck(welds, true); }
static void check_connected_parts(tag_list welds) {
    // What a call returns is not looked at, so one weld can't end the loop for those after it.
    for (const tag_t t : welds) HasMissingConnectedParts(t, true, true);
}

// The exit is a template argument, so each row of the table gets a function of its own that takes
// just the handler or the id. An id from add_handler belongs with remove_handler of the same exit:
// one from WeldExit::Joint is to be removed through WeldExit::Joint.
template <WeldExit E> static int add_handler(KYR::JAM::Callback handler) { return AddExitHandler(E, handler.get()); }
template <WeldExit E> static void remove_handler(int id) { RemoveExitHandler(E, id); }
// Used for the variable bevel handler, which is handed two objects, a joint builder and a curve.
// The other handlers are handed one and leave this argument out.
constexpr int takes_two_tags = 2;

// In the order in which the interface of the manager lists them.
#define JA_PREFIX WELD_CUSTOM
// The class is bound with void and none, as its methods work without an instance. Script arguments
// match the C++ parameters by position, so "excludeinvisiblecomponents" arrives as visible_only.
// LocateWelds and ConvertLegacy each stand here three times with different arguments, which is why
// every such row has a first name of its own. ConvertLegacy without arguments passes an empty list
// and so converts the whole work part.
NAMED_CLASS(void, "QVOpen.Weld.CustomManager", "QVOpen.TaggedObjectCollection", 0x0E2DE0DD, none)
METHOD_AS(add_weld_joint_handler, AddWeldJointHandler, add_handler<WeldExit::Joint>,
          in("handler", "QVOpen.Weld.CustomManager.WeldJointHandler"), result("id"),
          hands("QVOpen.Weld.JointExitBuilder"))
METHOD_AS(remove_weld_joint_handler, RemoveWeldJointHandler, remove_handler<WeldExit::Joint>, in("id"))
METHOD_AS(add_variable_bevel_handler, AddVariableBevelHandler, add_handler<WeldExit::VariableBevel>,
          in("handler", "QVOpen.Weld.CustomManager.VariableBevelHandler", takes_two_tags), result("id"),
          hands("QVOpen.Weld.WeldJointBuilder, QVOpen.Curve"))
METHOD_AS(remove_variable_bevel_handler, RemoveVariableBevelHandler, remove_handler<WeldExit::VariableBevel>, in("id"))
METHOD_AS(add_modify_feature_handler, AddModifyFeatureHandler, add_handler<WeldExit::ModifyFeatures>,
          in("handler", "QVOpen.Weld.CustomManager.ModifyFeatureHandler"), result("id"),
          hands("QVOpen.Weld.WeldObjectBuilder"))
METHOD_AS(remove_modify_feature_handler, RemoveModifyFeatureHandler, remove_handler<WeldExit::ModifyFeatures>, in("id"))
METHOD_AS(add_point_exit_handler, AddPointExitHandler, add_handler<WeldExit::WeldPoint>,
          in("handler", "QVOpen.Weld.CustomManager.PointExitHandler"), result("id"),
          hands("QVOpen.Weld.WeldPointExitBuilder"))
METHOD_AS(remove_point_exit_handler, RemovePointExitHandler, remove_handler<WeldExit::WeldPoint>, in("id"))
METHOD_AS(add_datum_icon_handler, AddDatumIconHandler, add_handler<WeldExit::DatumIcon>,
          in("handler", "QVOpen.Weld.CustomManager.DatumIconHandler"), result("id"),
          hands("QVOpen.Weld.DatumIconBuilder"))
METHOD_AS(remove_datum_icon_handler, RemoveDatumIconHandler, remove_handler<WeldExit::DatumIcon>, in("id"))
METHOD_AS(add_pipe_joint_set_type, AddPipeJointSetType, add_handler<WeldExit::PipeJoint>,
          in("handler", "QVOpen.Weld.CustomManager.PipeJointSetType"), result("id"),
          hands("QVOpen.Weld.JointItemBuilder"))
METHOD_AS(remove_pipe_joint_set_type, RemovePipeJointSetType, remove_handler<WeldExit::PipeJoint>, in("id"))
METHOD_AS(show_solids, ShowSolids, Utils::UpdatePointMarkDisplayInAssembly, in("showsolids"))
METHOD_N(19, locate_welds, LocateWelds, locate_all, in("searchentireassembly"), in("wantsolids"), in("wantcurves"),
         in("wantpoints"), KYR::JAM::out("foundobjectsarray", "QVOpen.QVObject"))
METHOD_N(20, locate_welds_component_option, LocateWelds, locate_visible, in("searchentireassembly"),
         in("excludeinvisiblecomponents"), in("wantsolids"), in("wantcurves"), in("wantpoints"),
         KYR::JAM::out("foundobjectsarray", "QVOpen.QVObject"))
METHOD_N(21, locate_welds_include_structure, LocateWelds, locate, in("searchentireassembly"),
         in("excludeinvisiblecomponents"), in("wantsolids"), in("wantcurves"), in("wantpoints"),
         in("wantstructurewelds"), KYR::JAM::out("foundobjectsarray", "QVOpen.QVObject"))
METHOD_N(22, convert_legacy, ConvertLegacy, [] { return convert_legacy({}, true); })
METHOD_N(23, convert_legacy_selected, ConvertLegacy, convert_selected, in("fsetfeatures", "QVOpen.Features.Feature"))
METHOD_N(24, convert_legacy_options, ConvertLegacy, convert_legacy, in("fsetfeatures", "QVOpen.Features.Feature"),
         in("createsinglefeatures"))
METHOD_AS(create_feature_groups_for_common_connected_parts, CreateFeatureGroupsForCommonConnectedParts,
          group_single_elements, in("weldfeatures", "QVOpen.Features.Feature")) // point marks are no JointmarkElement
METHOD(AskConnectedParts, connected_parts, in("weldtag", "QVOpen.QVObject"),
       result("data", "QVOpen.Weld.ConnectedPart"))
METHOD_AS(impact_analysis_check, ImpactAnalysisCheck, check_impact, in("selectedobjects", "QVOpen.QVObject"))
METHOD_AS(impact_analysis_confirm, ImpactAnalysisConfirm, KYR::Weld::ImpactAnalysisConfirm,
          in("selectedobjects", "QVOpen.QVObject"))
METHOD_AS(impact_analysis_check_connected_parts, ImpactAnalysisCheckConnectedParts, check_connected_parts,
          in("selectedobjects", "QVOpen.QVObject"))
METHOD_AS(convert_transform_weld, ConvertTransformWeld, ([](tag_list welds) { ConvertTransformWelds(welds); }),
          in("selectedobjects", "QVOpen.Features.Feature"))
METHOD_AS(delete_design_features, DeleteDesignFeatures, KYR::Weld::DeleteDesignFeatures, in("deleteoption"),
          in("designobject", "QVOpen.TaggedObject"))
METHOD_AS(
    has_source_faces_in_weld_part, HasSourceFacesInWeldPart,
    [](KYR::JAM::ByTag<FEATURE_RECORD> f) { return KYR::Weld::HasSourceFacesInWeldPart(f); },
    in("weldfeature", "QVOpen.Features.Feature"), result("aresourcefacesinweldpart"))

extern "C" int XJA_CustomManager_enumerate(int, void*, void*) { return 0; } // a collection without members
} // namespace custom_manager
