// Adds the weld container to an assembly.
#include "weld/base/commit/container.h"
#include "host/part/occurrence.h"
#include "host/pdm/managed.h"
#include "host/system/error.h"
#include "host/system/text.h"
#include "host/ui/messages.h"
#include "weld/base/commit/faults.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld::Utils {
// Creates the part for a weld container and makes it the work occurrence.
// CreateWeldContainerComponent first makes the parent the work occurrence, then has container_file
// choose a file and looks up the new component among the parent's children. With data management
// active, container_file asks available_type for an item type that exists.
bool IsItemTypeAvailable(const std::string& type) { return KYMGR_is_item_type_available(type); }
std::string DecodePartFileName(tag_t part) { return PART_name_for_display(part); }

static std::string available_type(const std::string& wanted) {
    // A type that is not available does not stop the command: the user is warned and "Item" is
    // used.
    if (IsItemTypeAvailable(wanted)) return wanted;
    mtWarningDialog("Warning",
                    {System::L10N::Localize("WeldUtils_1",
                                            "The Weld Container Item Type specified in Customer Defaults is not "
                                            "available in Pelmar. Using default setting to create weld container.",
                                            "Unknown")},
                    {"OK"});
    return "Item";
}
static std::filesystem::path container_file(tag_t assembly, const std::string& name, const std::string& item_type) {
    const std::filesystem::path& own = PART_ask(assembly).ask_file();
    // Only this branch uses the name. With data management the file is derived from the item type
    // and the assembly's revision.
    if (!RTENV_ask_kymanager_active()) return PART_free_file(own.parent_path(), name);
    return KYMGR_assign_part_file(available_type(item_type), KYMGR_decode_part_filename(own).revision);
}

tag_t CreateWeldContainerComponent(tag_t assembly, tag_t parent, const std::string& name,
                                   const std::string& item_type) {
    if (!assembly) return 0;
    if (PART_ask(assembly).ask_kind() == PART_kind::enforced_piece_part) ERROR_raise(Fault::enforced_piece_part);
    CONTEXT_set_work_occ_quiet(parent);

    tag_t instance;
    try {
        instance = DieDesUtilsCreatePart(assembly, container_file(assembly, name, item_type));
    } catch (const std::runtime_error& e) { // the file system's too
        ERROR_raise(Fault::no_unique_name,
                    "Unique name not found: no weld container \"" + name + "\" can be made. " + e.what());
    }
    // Creation answers an instance, but the work context needs the occurrence below this parent.
    // If no child matches, the parent stays the work occurrence and is what gets answered.
    for (const tag_t child : OCC_ask_children_of_part_occ(parent ? parent : OCC_ask_root_of_occ_part(assembly)))
        if (OCC_ask_instance(child) == instance) CONTEXT_set_work_occ_quiet(child);
    return UseAtWork();
}
} // namespace KYR::Weld::Utils
