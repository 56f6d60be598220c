// The weld manager: where scripts get every builder of the module. It stands for the part whose tag it has.
#include "host/feature/record.h"
#include "host/jam/describe.h"
#include "host/jam/script.h"
#include "host/weld/groove_feat_builder.h"
#include "weld/base/characteristics/builder.h"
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
#include "weld/kinds/joint/exit_builder.h"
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

using KYR::JAM::ByTag;
using KYR::WeldJA::CharacteristicsBuilder;

namespace {
struct Manager {
    static constexpr char journalClass[] = "QVOpen.Weld.WeldManager";
};
template <class Builder> ByTag<Builder> make(tag_t part) { return KYR::OM::Factory<Builder>::Create(&PART_ask(part)); }
template <class Builder> Builder* create_for(tag_t part, ByTag<FEATURE_RECORD> weld) { // null: for a new one
    return KYR::OM::Factory<Builder>::Create(&PART_ask(part), weld.object);
}
template <class Builder> ByTag<Builder> make_for(tag_t part, ByTag<FEATURE_RECORD> weld) {
    return create_for<Builder>(part, weld);
}
ByTag<KYR::WeldJA::ConnectedFaceFinderBuilder> finder_for(tag_t part, const std::vector<tag_t>& welds) {
    return KYR::OM::Factory<KYR::WeldJA::ConnectedFaceFinderBuilder>::Create(&PART_ask(part), welds);
}
ByTag<KYR::WeldGrooveFeatBuilder> older_groove_builder(tag_t, ByTag<FEATURE_RECORD> weld) {
    return KYR::WeldGrooveFeatBuilderFactory::object(weld);
}
ByTag<KYR::WeldJA::JointExitBuilder> exit_builder_for(tag_t part, tag_t curve) {
    return KYR::WeldJA::JointExitBuilderFactory::Create(&PART_ask(part), curve);
}
ByTag<CharacteristicsBuilder> characteristics(tag_t part, tag_t object, KYR::WeldJA::CharacteristicsType type) {
    return KYR::WeldJA::CharacteristicsBuilderFactory::Create(part ? &PART_ask(part) : nullptr, static_cast<int>(type),
                                                              KYR::OM::find(object));
}
ByTag<CharacteristicsBuilder> characteristics_of_kind(tag_t part, tag_t object, int kind) {
    return characteristics(part, object, KYR::WeldJA::CharacteristicsType(kind));
}
std::vector<FEATURE_RECORD*> welds_of(tag_t part) {
    std::vector<FEATURE_RECORD*> welds = FREC_ask_all_frecs_of_part(part);
    std::erase_if(welds, std::not_fn(WELD_IsAWeldFeature));
    return welds;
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
std::string name_editor(const std::string& member, tag_t refused) {
    const auto* weld = KYR::OM::find_as<FEATURE_RECORD>(refused);
    if (!weld || !weld->GetParms() || !(member.starts_with("Create") || member.starts_with("EditSingle"))) return {};
    const auto* editor =
        std::ranges::find(editors, weld->GetParms()->GetName(), &std::pair<std::string_view, std::string_view>::first);
    return editor == std::end(editors) || editor->second == member ? "" : fmt::format(" ({} edits it)", editor->second);
}
const struct Advice {
    Advice() { KYR::JAM::advise = name_editor; }
    ~Advice() { KYR::JAM::advise = nullptr; }
} advice;
} // namespace

// The cursor is 0 before the first weld and after the last.
extern "C" int XJA_WeldManager_enumerate(tag_t part, tag_t* cursor, void*) try {
    if (!cursor) return Fault::null_object;
    do *cursor = ES_cycle_frecs(part, *cursor);
    while (*cursor && !WELD_IsAWeldFeature(KYR::OM::find_as<FEATURE_RECORD>(*cursor)));
    return 0;
} catch (...) { return Fault::call_failed; }

// In the order in which the interface of the manager lists them. C callers pass and get tags, but one builder comes as
// a pointer.
#define JA_PREFIX FEATURE_WELD
CLASS(Manager, "QVOpen.TaggedObjectCollection", 1485694530, tag)
METHOD_AS(create_weld_groove_builder, CreateWeldGrooveBuilder, older_groove_builder,
          in("weldGroove", "QVOpen.Features.Feature"), result("builder"), old)
METHOD_AS(create_weld_point_builder, CreateWeldPointBuilder, make_for<KYR::Weld::WeldPointBuilder>,
          in("weldPoint", "QVOpen.Features.Feature"), result("builder"))
METHOD_AS(create_import_builder, CreateImportBuilder, make<KYR::WeldJA::ImportBuilder>, result("builder"))
METHOD_AS(create_joint_builder, CreateJointBuilder, make_for<KYR::WeldJA::JointBuilder>,
          in("weldJoint", "QVOpen.Weld.WeldJoint"), result("builder"))
METHOD_AS(create_joint_exit_builder, CreateJointExitBuilder, make_for<KYR::WeldJA::JointExitBuilder>,
          in("weldJoint", "QVOpen.Weld.WeldJoint"), result("builder"))
METHOD_AS(create_joint_exit_builder_curve, CreateJointExitBuilderCurve, exit_builder_for, in("curve", "QVOpen.Curve"),
          result("builder"))
METHOD_AS(create_export_weld_builder, CreateExportWeldBuilder, make<KYR::Weld::ExportWeldBuilder>, result("builder"))
METHOD_AS(create_edge_prep_values_builder, CreateEdgePrepValuesBuilder, make<KYR::WeldJA::EdgePrepValuesBuilder>,
          result("builder"))
METHOD_AS(create_auto_point_builder, CreateAutoPointBuilder,
          ([](tag_t part, ByTag<FEATURE_RECORD>) { return make<KYR::Weld::AutoPointBuilder>(part); }),
          in("unused", "QVOpen.Features.Feature"), result("builder"))
METHOD_AS(create_preference_builder, CreatePreferenceBuilder, make<KYR::Weld::WeldPreferenceBuilder>, result("builder"))
METHOD_AS(create_user_defined_weld_builder, CreateUserDefinedWeldBuilder, create_for<KYR::Weld::UserDefinedWeldBuilder>,
          in("featureSet", "QVOpen.Features.Feature"), result("builder"))
METHOD_N(11, create_characteristics_builder, CreateCharacteristicsBuilder, characteristics_of_kind, in("object"),
         in("weldtype"), result("builder"), old)
METHOD_N(12, create_characteristics_builder_enum, CreateCharacteristicsBuilder, characteristics, in("object"),
         in("charxtype"), result("builder"))
METHOD_AS(create_weld_advisor_builder, CreateWeldAdvisorBuilder, make<KYR::Weld::WeldAdvisorBuilder>, result("builder"))
METHOD_AS(create_fill_builder, CreateFillBuilder, make_for<KYR::WeldJA::FillBuilder>,
          in("fillfeature", "QVOpen.Weld.Fill"), result("builder"))
METHOD_AS(create_weld_bead_builder, CreateWeldBeadBuilder, make_for<KYR::WeldJA::BeadBuilder>,
          in("beadFeature", "QVOpen.Features.Feature"), result("builder"))
METHOD_AS(create_easy_pattern_builder, CreateEasyPatternBuilder, make_for<KYR::WeldJA::EasyPatternBuilder>,
          in("patternFeatureSet", "QVOpen.Features.Feature"), result("builder"))
METHOD_AS(create_plug_slot_builder, CreatePlugSlotBuilder, make_for<KYR::WeldJA::PlugSlotBuilder>,
          in("feature", "QVOpen.Features.Feature"), result("builder"))
METHOD_AS(create_fillet_builder, CreateFilletBuilder, make_for<KYR::WeldJA::FilletBuilder>,
          in("feature", "QVOpen.Features.Feature"), result("builder"))
METHOD_AS(create_edge_prep_builder, CreateEdgePrepBuilder, make_for<KYR::WeldJA::EdgePrepBuilder>,
          in("edgePrepFeature", "QVOpen.Weld.EdgePrep"), result("builder"))
METHOD_AS(create_auto_weld_symbols_builder, CreateAutoWeldSymbolsBuilder, make<KYR::WeldJA::AutoWeldSymbolsBuilder>,
          result("builder"))
METHOD_AS(create_weld_object_builder, CreateWeldObjectBuilder, make<KYR::WeldJA::WeldObjectBuilder>, result("builder"))
METHOD_AS(create_export_weld_joint_builder, CreateExportWeldJointBuilder, make<KYR::WeldJA::ExportWeldJointBuilder>,
          result("builder"))
METHOD_AS(create_datum_surface_builder, CreateDatumSurfaceBuilder, make_for<KYR::WeldJA::DatumSurfaceBuilder>,
          in("feature", "QVOpen.Weld.DatumSurface"), result("builder"))
METHOD_AS(create_datum_pin_builder, CreateDatumPinBuilder, make_for<KYR::WeldJA::DatumPinBuilder>,
          in("feature", "QVOpen.Weld.DatumPin"), result("builder"))
METHOD_AS(create_weld_label_builder, CreateWeldLabelBuilder, ([](tag_t part, tag_t label) {
              return ByTag{KYR::WeldJA::WeldLabelBuilderFactory::Create(&PART_ask(part), label)};
          }),
          in("annotation", "QVOpen.Annotations.Annotation"), result("builder"))
METHOD_AS(create_weld_groove1_builder, CreateWeldGroove1Builder, make_for<KYR::WeldJA::WeldGrooveBuilder>,
          in("grooveFeature", "QVOpen.Features.Feature"), result("builder"))
METHOD_AS(create_weld_point_exit_builder, CreateWeldPointExitBuilder, make<KYR::WeldJA::WeldPointExitBuilder>,
          result("builder"))
METHOD_AS(create_jointmark_builder, CreateJointmarkBuilder, make_for<KYR::WeldJA::JointmarkBuilder>,
          in("jointmarkFeature", "QVOpen.Weld.Jointmark"), result("builder"))
METHOD_AS(edit_single_jointmark_feature, EditSingleJointmarkFeature, make_for<KYR::WeldJA::JointmarkBuilder>,
          in("elementFeature", "QVOpen.Features.Feature"), result("builder"))
METHOD_AS(create_surface_weld_builder, CreateSurfaceWeldBuilder, make_for<KYR::WeldJA::SurfaceWeldBuilder>,
          in("surfaceWeld", "QVOpen.Weld.SurfaceWeld"), result("builder"))
METHOD_AS(create_connected_face_finder_operation, CreateConnectedFaceFinderOperation,
          make<KYR::WeldJA::ConnectedFaceFinderBuilder>, result("builder"))
METHOD_AS(create_connected_face_finder_builder, CreateConnectedFaceFinderBuilder, finder_for,
          in("weldfeatures", "QVOpen.Features.Feature"), result("builder"))
METHOD_AS(create_compound_weld_builder, CreateCompoundWeldBuilder, make_for<KYR::WeldJA::CompoundWeldBuilder>,
          in("compoundWeld", "QVOpen.Weld.CompoundWeld"), result("builder"))
METHOD_AS(create_information_builder, CreateInformationBuilder, make<KYR::WeldJA::InformationBuilder>,
          result("buildertag"))
METHOD_AS(create_weld_pmi_builder, CreateWeldPmiBuilder, make<KYR::WeldJA::WeldPmiBuilder>, result("builder"))
METHOD_AS(create_point_mark_builder, CreatePointMarkBuilder, make_for<KYR::WeldJA::PointMarkBuilder>,
          in("pointmarkfeature", "QVOpen.Weld.PointMark"), result("builder"))
METHOD_AS(edit_single_point_mark_feature, EditSinglePointMarkFeature, make_for<KYR::WeldJA::PointMarkBuilder>,
          in("elementfeature", "QVOpen.Weld.PointMarkPoint"), result("builder"))
METHOD_AS(create_locator_reference_builder, CreateLocatorReferenceBuilder, make<KYR::WeldJA::LocatorReferenceBuilder>,
          result("buildertag"))
METHOD_AS(create_bead_design_feature, CreateBeadDesignFeature,
          [](tag_t) { return Code{KYR::WeldJA::BeadBuilder::CreateBeadDesignFeature()}; })
METHOD_AS(create_transform_builder, CreateTransformBuilder, make_for<KYR::WeldJA::TransformBuilder>,
          in("feature", "QVOpen.Weld.Transform"), result("builder"))
METHOD(GetContents, welds_of, out("features"))
