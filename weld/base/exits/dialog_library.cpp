// Finds the dialog library by name, anew for each call: it may come and go.
#include "weld/base/exits/dialog_library.h"
#include "host/system/library.h"

void KYR::Weld::NotifyWeldDialogLibrary(tag_t first, tag_t second) {
    if (auto* dialogs = System::GetInterface<ISeamappWeldUtils>("libseamapp")) dialogs->Notify(first, second);
}
