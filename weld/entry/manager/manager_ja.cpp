// The weld manager: where scripts get every builder of the module. It stands for the part whose tag it has.
#include "host/jam/describe.h"
#include "host/jam/script.h"
#include "host/weld/groove_feat_builder.h"
#include "weld/base/exits/point_exit_builder.h"
#include "weld/base/exits/weld_object_builder.h"
#include "weld/base/preferences/builder.h"
#include "weld/entry/manager/faults.h"
#include "weld/kinds/autopoint/builder.h"
#include "weld/kinds/bead/builder.h"
#include "weld/kinds/datum/builder.h"
#include "weld/kinds/datum/pattern/builder.h"
#include "weld/kinds/datum/reference_builder.h"
#include "weld/kinds/derived/compound_builder.h"
#include "weld/kinds/derived/transform_builder.h"
#include "weld/kinds/derived/user_defined_builder.h"
#include "weld/kinds/edgeprep/builder.h"
#include "weld/kinds/edgeprep/values_builder.h"
#include "weld/kinds/fill/builder.h"
#include "weld/kinds/fillet/builder.h"
#include "weld/kinds/groove/builder.h"
#include "weld/kinds/mark/point_mark_builder.h"
#include "weld/kinds/plugslot/builder.h"
#include "weld/kinds/point/command/builder.h"
#include "weld/kinds/surface/builder.h"
#include "weld/tools/advisor/builder.h"
#include "weld/tools/annotation/drawing_builder.h"
#include "weld/tools/annotation/label_builder.h"
#include "weld/tools/annotation/pmi_builder.h"
#include "weld/tools/exchange/import_builder.h"
#include "weld/tools/exchange/information_builder.h"
#include "weld/tools/exchange/joint_builder.h"
#include "weld/tools/finder/builder.h"
#include <fmt/format.h>

namespace weld_manager {
using KYR::JAM::ByTag;
using namespace KYR::WeldJA;

namespace {
// Holds no data: the functions below take the tag of the part as their first parameter, so the
// manager needs no object of its own.
struct Manager {
    static constexpr char journalClass[] = "QVOpen.Weld.WeldManager";
};
// For builders that need nothing but the part. The result converts to ByTag, which is how callers
// get it.
template <class Builder> ByTag<Builder> make(tag_t part) { return KYR::OM::Factory<Builder>::Create(&PART_ask(part)); }
// Returns the bare pointer. CreateUserDefinedWeldBuilder binds this function directly and is the
// one maker here that does so; the other editors go through make_for. Changing the return type
// would change what C callers of that one entry receive.
template <class Builder> Builder* create_for(tag_t part, ByTag<FEATURE_RECORD> weld) { // null: for a new one
    return KYR::OM::Factory<Builder>::Create(&PART_ask(part), weld.object);
}
// The same as create_for, but the builder leaves as a tag. A weld that is null is handed on as
// null, which the factory takes as the wish for a new object.
template <class Builder> ByTag<Builder> make_for(tag_t part, ByTag<FEATURE_RECORD> weld) {
    return create_for<Builder>(part, weld);
}
// Starts the finder with a list of welds. CreateConnectedFaceFinderOperation makes the same class
// of builder through make, without a list.
ByTag<ConnectedFaceFinderBuilder> finder_for(tag_t part, const std::vector<tag_t>& welds) {
    return KYR::OM::Factory<ConnectedFaceFinderBuilder>::Create(&PART_ask(part), welds);
}
// The part stays unnamed because this factory works from the weld alone; the parameter has to be
// there since the entries of the manager pass the part first.
ByTag<KYR::WeldGrooveFeatBuilder> older_groove_builder(tag_t, ByTag<FEATURE_RECORD> weld) {
    return KYR::WeldGrooveFeatBuilderFactory::object(weld);
}
// The curve goes on as a tag and is not looked up here, unlike the welds of the other makers,
// which arrive as features.
ByTag<JointExitBuilder> exit_builder_for(tag_t part, tag_t curve) {
    return JointExitBuilderFactory::Create(&PART_ask(part), curve);
}
// Part 0 is allowed here and reaches the factory as a null pointer, whereas make and create_for
// always ask for the part. The object is looked up without a wanted class, so it need not be a
// weld feature.
ByTag<CharacteristicsBuilder> characteristics(tag_t part, tag_t object, CharacteristicsType type) {
    return CharacteristicsBuilderFactory::Create(part ? &PART_ask(part) : nullptr, static_cast<int>(type),
                                                 KYR::OM::find(object));
}
// The entry for callers that pass the kind as a number. It becomes the enum here and a number
// again in characteristics, so 3 arrives at the factory as 3. Both entries carry the same script
// name and differ in suffix, number and argument, so both must stay.
ByTag<CharacteristicsBuilder> characteristics_of_kind(tag_t part, tag_t object, int kind) {
    return characteristics(part, object, CharacteristicsType(kind));
}
// Uses the same test as the enumeration below, so that GetContents and a loop with the cursor
// agree on what a weld is. Change the two together.
std::vector<FEATURE_RECORD*> welds_of(tag_t part) {
    return those(FREC_ask_all_frecs_of_part(part), WELD_IsAWeldFeature);
}

// By the type of the feature: what opens it for an edit.
constexpr std::pair<std::string_view, std::string_view> editors[] = {
    {"FILLET_WELD", "CreateFilletBuilder"},
    {"WELD_GROOVE", "CreateWeldGroove1Builder"},
    {"WELD_PLUGSLOT", "CreatePlugSlotBuilder"},
    {"Surface Weld", "CreateSurfaceWeldBuilder"},
    {"WELD_BEAD", "CreateWeldBeadBuilder"},
    {"WELD_FILL", "CreateFillBuilder"},
    {"WELD_MIRROR", "CreateTransformBuilder"},
    {"WELD_TRANSLATE", "CreateTransformBuilder"},
    {"WELD_POINT", "CreateWeldPointBuilder"},
    {"WELD_POINTBC", "CreateWeldPointBuilder"},
    {"WELD_POINTMARK_ELEMENT", "EditSinglePointMarkFeature"},
    {"JOINTMARK ELEMENT", "EditSingleJointmarkFeature"},
    {"WELD_BODY_LOCATOR_PIN", "CreateDatumPinBuilder"},
    {"WELD_BODY_LOCATOR_SURFACE", "CreateDatumSurfaceBuilder"},
    {"WELD_JOINT", "CreateJointBuilder"},
    {"USER_DEFINED_WELD", "CreateUserDefinedWeldBuilder"},
    {"Compound Weld", "CreateCompoundWeldBuilder"},
    {"WELD_PREPARATION", "CreateEdgePrepBuilder"},
};
// Gives the end of an error text for an object that a member refused. If CreateFilletBuilder is
// handed a feature of type WELD_GROOVE, the result is " (CreateWeldGroove1Builder edits it)". The
// leading blank lets it follow a sentence directly.
std::string name_editor(const std::string& member, tag_t refused) {
    const auto* weld = KYR::OM::find_as<FEATURE_RECORD>(refused);
    // No advice for a tag that is no feature, for a feature without parameters, or for a member
    // that opens nothing, such as GetContents.
    if (!weld || !weld->GetParms() || !(member.starts_with("Create") || member.starts_with("EditSingle"))) return {};
    // The names are compared exactly, with case and blanks: the table mixes forms like WELD_BEAD
    // and Surface Weld, and an entry must repeat the feature's own type name.
    const auto* editor =
        std::ranges::find(editors, weld->GetParms()->GetName(), &std::pair<std::string_view, std::string_view>::first);
    // Empty also when the table names the very member that refused, because sending the user back
    // to it would not help.
    return editor == std::end(editors) || editor->second == member ? "" : fmt::format(" ({} edits it)", editor->second);
}
// Hooks name_editor in while this library is loaded. The destructor takes it out again; otherwise
// the host would keep a pointer to a function that is gone once the library is unloaded. There is
// a single slot, so a second object of this kind would replace the first.
const struct Advice {
    Advice() { KYR::JAM::advise = name_editor; }
    ~Advice() { KYR::JAM::advise = nullptr; }
} advice;
} // namespace

// The cursor is 0 before the first weld and after the last.
extern "C" int XJA_WeldManager_enumerate(tag_t part, tag_t* cursor, void*) try {
    if (!cursor) return Fault::null_object;
    // The step comes before the test, so each call moves on by at least one feature, and others
    // are skipped within the call. With a weld, a datum and another weld in the part, the cursor
    // goes from 0 to the first weld, then to the second, then back to 0. The test for 0 comes
    // first and ends the loop without a lookup.
    do *cursor = ES_cycle_frecs(part, *cursor);
    while (*cursor && !WELD_IsAWeldFeature(KYR::OM::find_as<FEATURE_RECORD>(*cursor)));
    // Zero means success here, also when the cursor has come back to 0: a caller has to look at
    // the cursor to know that the list is over. Exceptions turn into call_failed, since they must
    // not pass through a C interface.
    return 0;
} catch (...) { return Fault::call_failed; }

// In the order in which the interface of the manager lists them. C callers pass and get tags, but one builder comes as
// a pointer.
#define JA_PREFIX FEATURE_WELD
// MAKER entries take only the part; EDITOR entries also take a feature, which may be null.
// CreateAutoPointBuilder accepts a feature but drops it, and CreateBeadDesignFeature ignores even
// the part and returns a code instead of a builder.
CLASS(Manager, "QVOpen.TaggedObjectCollection", 1485694530, tag)
#define MAKER(SUFFIX, NAME, BUILDER) METHOD_AS(SUFFIX, NAME, make<BUILDER>, result("builder"))
#define EDITOR(SUFFIX, NAME, BUILDER, OBJECT, CLASS) /* null: the builder makes a new object */                        \
    METHOD_AS(SUFFIX, NAME, make_for<BUILDER>, in(OBJECT, CLASS), result("builder"))
static constexpr char any_feature[] = "QVOpen.Features.Feature";
// Marked old: for a WELD_GROOVE feature the table above names CreateWeldGroove1Builder, which
// makes a different builder class. This entry must not be pointed to that one, as its callers
// expect the older class.
METHOD_AS(create_weld_groove_builder, CreateWeldGrooveBuilder, older_groove_builder,
          in("weldGroove", "QVOpen.Features.Feature"), result("builder"), old)
EDITOR(create_weld_point_builder, CreateWeldPointBuilder, KYR::Weld::WeldPointBuilder, "weldPoint", any_feature)
MAKER(create_import_builder, CreateImportBuilder, ImportBuilder)
EDITOR(create_joint_builder, CreateJointBuilder, JointBuilder, "weldJoint", "QVOpen.Weld.WeldJoint")
EDITOR(create_joint_exit_builder, CreateJointExitBuilder, JointExitBuilder, "weldJoint", "QVOpen.Weld.WeldJoint")
METHOD_AS(create_joint_exit_builder_curve, CreateJointExitBuilderCurve, exit_builder_for, in("curve", "QVOpen.Curve"),
          result("builder"))
MAKER(create_export_weld_builder, CreateExportWeldBuilder, KYR::Weld::ExportWeldBuilder)
MAKER(create_edge_prep_values_builder, CreateEdgePrepValuesBuilder, EdgePrepValuesBuilder)
METHOD_AS(create_auto_point_builder, CreateAutoPointBuilder,
          ([](tag_t part, ByTag<FEATURE_RECORD>) { return make<KYR::Weld::AutoPointBuilder>(part); }),
          in("unused", "QVOpen.Features.Feature"), result("builder"))
MAKER(create_preference_builder, CreatePreferenceBuilder, KYR::Weld::WeldPreferenceBuilder)
METHOD_AS(create_user_defined_weld_builder, CreateUserDefinedWeldBuilder, create_for<KYR::Weld::UserDefinedWeldBuilder>,
          in("featureSet", "QVOpen.Features.Feature"), result("builder"))
METHOD_N(11, create_characteristics_builder, CreateCharacteristicsBuilder, characteristics_of_kind, in("object"),
         in("weldtype"), result("builder"), old)
METHOD_N(12, create_characteristics_builder_enum, CreateCharacteristicsBuilder, characteristics, in("object"),
         in("charxtype"), result("builder"))
MAKER(create_weld_advisor_builder, CreateWeldAdvisorBuilder, KYR::Weld::WeldAdvisorBuilder)
EDITOR(create_fill_builder, CreateFillBuilder, FillBuilder, "fillfeature", "QVOpen.Weld.Fill")
EDITOR(create_weld_bead_builder, CreateWeldBeadBuilder, BeadBuilder, "beadFeature", any_feature)
EDITOR(create_easy_pattern_builder, CreateEasyPatternBuilder, EasyPatternBuilder, "patternFeatureSet", any_feature)
EDITOR(create_plug_slot_builder, CreatePlugSlotBuilder, PlugSlotBuilder, "feature", any_feature)
EDITOR(create_fillet_builder, CreateFilletBuilder, FilletBuilder, "feature", any_feature)
EDITOR(create_edge_prep_builder, CreateEdgePrepBuilder, EdgePrepBuilder, "edgePrepFeature", "QVOpen.Weld.EdgePrep")
MAKER(create_auto_weld_symbols_builder, CreateAutoWeldSymbolsBuilder, AutoWeldSymbolsBuilder)
MAKER(create_weld_object_builder, CreateWeldObjectBuilder, WeldObjectBuilder)
MAKER(create_export_weld_joint_builder, CreateExportWeldJointBuilder, ExportWeldJointBuilder)
EDITOR(create_datum_surface_builder, CreateDatumSurfaceBuilder, DatumSurfaceBuilder, "feature",
       "QVOpen.Weld.DatumSurface")
EDITOR(create_datum_pin_builder, CreateDatumPinBuilder, DatumPinBuilder, "feature", "QVOpen.Weld.DatumPin")
METHOD_AS(create_weld_label_builder, CreateWeldLabelBuilder,
          ([](tag_t part, tag_t label) { return ByTag{WeldLabelBuilderFactory::Create(&PART_ask(part), label)}; }),
          in("annotation", "QVOpen.Annotations.Annotation"), result("builder"))
EDITOR(create_weld_groove1_builder, CreateWeldGroove1Builder, WeldGrooveBuilder, "grooveFeature", any_feature)
MAKER(create_weld_point_exit_builder, CreateWeldPointExitBuilder, WeldPointExitBuilder)
EDITOR(create_jointmark_builder, CreateJointmarkBuilder, JointmarkBuilder, "jointmarkFeature", "QVOpen.Weld.Jointmark")
EDITOR(edit_single_jointmark_feature, EditSingleJointmarkFeature, JointmarkBuilder, "elementFeature", any_feature)
EDITOR(create_surface_weld_builder, CreateSurfaceWeldBuilder, SurfaceWeldBuilder, "surfaceWeld",
       "QVOpen.Weld.SurfaceWeld")
MAKER(create_connected_face_finder_operation, CreateConnectedFaceFinderOperation, ConnectedFaceFinderBuilder)
METHOD_AS(create_connected_face_finder_builder, CreateConnectedFaceFinderBuilder, finder_for,
          in("weldfeatures", "QVOpen.Features.Feature"), result("builder"))
EDITOR(create_compound_weld_builder, CreateCompoundWeldBuilder, CompoundWeldBuilder, "compoundWeld",
       "QVOpen.Weld.CompoundWeld")
METHOD_AS(create_information_builder, CreateInformationBuilder, make<InformationBuilder>, result("buildertag"))
MAKER(create_weld_pmi_builder, CreateWeldPmiBuilder, WeldPmiBuilder)
EDITOR(create_point_mark_builder, CreatePointMarkBuilder, PointMarkBuilder, "pointmarkfeature", "QVOpen.Weld.PointMark")
EDITOR(edit_single_point_mark_feature, EditSinglePointMarkFeature, PointMarkBuilder, "elementfeature",
       "QVOpen.Weld.PointMarkPoint")
METHOD_AS(create_locator_reference_builder, CreateLocatorReferenceBuilder, make<LocatorReferenceBuilder>,
          result("buildertag"))
METHOD_AS(create_bead_design_feature, CreateBeadDesignFeature,
          [](tag_t) { return Code{BeadBuilder::CreateBeadDesignFeature()}; })
EDITOR(create_transform_builder, CreateTransformBuilder, TransformBuilder, "feature", "QVOpen.Weld.Transform")
METHOD(GetContents, welds_of, out("features"))
} // namespace weld_manager
