// What the module registers when it is loaded, beside the classes, which register themselves in their own files.
#include "host/system/library.h"
#include "weld/base/preferences/preferences.h"
#include "weld/entry/startup/attribute_changes.h"
#include "weld/entry/startup/site_settings.h"

static void initialize_weld_library() {
    WELD_initialize();
    KYR::Weld::TellWrongSettings();
    KYR::Weld::FollowAttributeChanges();
}
static const KYR::System::LibraryInitializer initializer(initialize_weld_library);
