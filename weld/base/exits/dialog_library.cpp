// Finds the dialog libraries by name, anew for each call: they may come and go.
#include "weld/base/exits/dialog_library.h"
#include "host/system/library.h"

using KYR::System::GetInterface;

void KYR::Weld::NotifyWeldDialogLibrary(tag_t first, tag_t second) {
    if (auto* dialogs = GetInterface<ISeamappWeldUtils>("libseamapp")) dialogs->Notify(first, second);
}
bool KYR::Weld::ForwardFaceSetsToDialogLibrary(const std::vector<std::vector<tag_t>>& faces, tag_t parent_point,
                                               int option) {
    // The answer tells only that the library was there to take the faces, not what it made of
    // them.
    auto* dialogs = GetInterface<Automotive::ISeamappAutomotiveUtils>("libseamapp");
    if (dialogs) dialogs->TakeFaceSets(faces, parent_point, option);
    return dialogs;
}
void REG_WELD_RunFaceFinder(int count, FEATURE_RECORD* const* welds) {
    // The count is clamped before the cast, as -1 would become a huge size. A null array gives an
    // empty span whatever the count says.
    if (auto* dialogs = GetInterface<KYR::Weld::ISeamappintWeldUtils>("libseam"))
        dialogs->RunFaceFinder({welds, static_cast<std::size_t>(welds ? std::max(count, 0) : 0)});
}
