// Tells a site's own code of the features that a command made or changed.
#include "weld/base/exits/weld_object_builder.h"
#include "host/feature/module_root.h"
#include "host/om/update.h"
#include "host/ui/part_navigator.h"

// Hands the working features of a command to the handlers of an exit through a temporary builder
// object. InvokeWorkingFeaturesCallback makes the object, sets the command and passes its tag to
// the raise, which destroys it afterwards. GetFeatureInformation asks ModuleRoot at the moment of
// the call, so the exit must be raised while the working features are still listed there.
OM_REGISTER_BUILDER(KYR::WeldJA::WeldObjectBuilder, 1)

namespace KYR::WeldJA {
std::vector<WeldObjectBuilder::FeatureInfo> WeldObjectBuilder::GetFeatureInformation() const {
    std::vector<FeatureInfo> out;
    for (const ModuleRoot::FeatureInfo& f : ModuleRoot::AskWorkingFeatures())
        out.push_back({OM::find_as<FEATURE_RECORD>(f.feature), f.status == ModuleRoot::Status::newly_created});
    return out;
}

bool WeldObjectBuilder::AskUserExitRegistered() {
    return Weld::IsExitRegistered(Weld::WeldExit::WeldPoint) || Weld::IsExitRegistered(Weld::WeldExit::ModifyFeatures);
}

void WeldObjectBuilder::InvokeWorkingFeaturesCallback(CommandName command, bool lock_update) {
    if (ModuleRoot::AskSizeWorkingFeatures() > 0 && Weld::IsExitRegistered(Weld::WeldExit::ModifyFeatures)) {
        WeldObjectBuilder& builder = *OM::Factory<WeldObjectBuilder>::Create(nullptr);
        builder.SetCommandUsed(command);
        InvokeWorkingFeaturesCallbackInternal(Weld::WeldExit::ModifyFeatures, builder.ask_tag(), lock_update);
    }
    UPDATE_do_delete_no_update();
}

void WeldObjectBuilder::InvokeWorkingFeaturesCallbackInternal(Weld::WeldExit exit, tag_t builder, bool lock_update) {
    // Without an undo mark the exit isn't raised at all, but the object is still destroyed below.
    if (const std::optional<UNDO_mark_t> of_command = UNDO_KY_ask_newest_mark()) {
        try {
            std::optional<UPDATE_lock_scope> locked;
            if (lock_update) locked.emplace();
            Weld::RaiseExit(exit, {&builder, 1});
        } catch (...) {
            OM::destroy(OM::find(builder));
            throw;
        }
        // Takes marks off from the newest backwards until that of the command is on top. A handler
        // may have removed that one; the test that it exists keeps the loop from deleting all
        // older marks then.
        while (UNDO_KY_ask_mark_exist(*of_command) && UNDO_KY_ask_newest_mark() != of_command)
            UNDO_KY_delete_mark(*UNDO_KY_ask_newest_mark());
    }
    OM::destroy(OM::find(builder));
    PN_refresh_part_navigator();
}
} // namespace KYR::WeldJA
