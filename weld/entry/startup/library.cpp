// What the module registers when it is loaded, beside the classes, which register themselves in their own files.
#include "host/annotation/objects.h"
#include "host/system/library.h"
#include "host/system/text.h"
#include "weld/base/preferences/preferences.h"
#include "weld/entry/startup/attribute_changes.h"

static void initialize_weld_library() {
    KYR::Weld::AnnotationContext::Register();
    WELD_initialize();
    KYR::Weld::FollowAttributeChanges();
}
static const KYR::System::LibraryInitializer initializer(initialize_weld_library);
static const KYR::System::L10N::LibraryRegistrant catalogue("libseam");
