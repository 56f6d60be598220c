// Tells a site's own code of the weld points and marks that a command made or changed.
#include "weld/base/exits/point_exit_builder.h"
#include "host/feature/module_root.h"
#include "host/om/update.h"
#include "weld/base/exits/weld_object_builder.h"

OM_REGISTER_BUILDER(KYR::WeldJA::WeldPointExitBuilder, 1)

namespace KYR::WeldJA {
std::vector<WeldPointExitBuilder::FeatureDetails> WeldPointExitBuilder::GetFeatureDetails() const {
    // Method and status are cast without a check, so both enums must keep the values that
    // ModuleRoot uses.
    std::vector<FeatureDetails> out;
    for (const ModuleRoot::FeatureInfo& f : ModuleRoot::AskWorkingFeatures())
        out.push_back({OM::find_as<FEATURE_RECORD>(f.feature), PointMethodUsed(f.method),
                       OM::find_as<FEATURE_RECORD>(f.parent), PointFeatureStatus(f.status)});
    return out;
}
// Reduces the status to one flag: every status but NewlyCreated gives false.
std::vector<WeldPointExitBuilder::FeatureInfo> WeldPointExitBuilder::GetFeatureInformation() const {
    std::vector<FeatureInfo> out;
    for (const FeatureDetails& f : GetFeatureDetails())
        out.push_back({f.feature, f.methodUsed, f.parent, f.status == PointFeatureStatus::NewlyCreated});
    return out;
}

void WeldPointExitBuilder::InvokeWeldPointCallback(PointCommand command, bool lock_update) {
    // EasySpot is told even without working features, and then as EasySpotEnded; with features it
    // stays EasySpot. Any other command without features calls nobody.
    const bool has_features = ModuleRoot::AskSizeWorkingFeatures() > 0;
    if ((has_features || command == PointCommand::EasySpot) && Weld::IsExitRegistered(Weld::WeldExit::WeldPoint)) {
        // The builder is made only when somebody listens, and gets its command before the handlers
        // can ask for it.
        WeldPointExitBuilder& builder = *OM::Factory<WeldPointExitBuilder>::Create(nullptr);
        builder.SetCommandUsed(has_features ? command : PointCommand::EasySpotEnded);
        WeldObjectBuilder::InvokeWorkingFeaturesCallbackInternal(Weld::WeldExit::WeldPoint, builder.ask_tag(),
                                                                 lock_update);
    }
    // Stands outside the condition, so that logged deletions are carried out even when no handler
    // was called.
    UPDATE_do_delete_no_update();
}
} // namespace KYR::WeldJA
