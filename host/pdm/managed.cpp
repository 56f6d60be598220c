// The managed mode: a folder of items instead of a server.
#include "host/pdm/managed.h"
#include "host/part/part.h"
#include "host/system/lasting.h"
#include <algorithm>
#include <fmt/format.h>

namespace {
struct Managed {
    std::filesystem::path folder;
    std::vector<std::string> item_types;
    KYR::OM::Set frozen;
    bool change_management = false;
};
KYR::Lasting<Managed> managed;
} // namespace

void PDM_set_managed(const std::filesystem::path& folder, std::vector<std::string> item_types) {
    managed().folder = folder;
    managed().item_types = std::move(item_types);
}
bool RTENV_ask_kymanager_active() { return !managed().folder.empty(); }
std::string KYMGR_ask_export_directory(tag_t) { return managed().folder.string(); }

void PDM_set_change_management(bool on) { managed().change_management = on; }
bool KYMGR_ask_change_management_enabled() { return managed().change_management; }
void PDM_freeze(tag_t t, bool frozen) { frozen ? managed().frozen.insert(t) : managed().frozen.erase(t); }
bool IsIslandDataCreationAllowed(tag_t t) { return !managed().frozen.contains(t); }

int KYMGR_checkout_on_modify_if_needed(tag_t) { return 0; }

KYMGR_part_name KYMGR_decode_part_filename(const std::string& file) {
    const std::string name = std::filesystem::path(file).stem().string();
    const auto line = name.rfind('_');
    return {name.substr(0, line), line == name.npos ? "" : name.substr(line + 1), "Item", name};
}
bool KYMGR_is_item_type_available(const std::string& type) {
    return type == "Item" || std::ranges::count(managed().item_types, type);
}
std::filesystem::path KYMGR_assign_part_file(const std::string& item_type, const std::string& revision) {
    for (int number = 1;; ++number) {
        const std::string name = fmt::format("{}-{:06}_{}", item_type, number, revision.empty() ? "A" : revision);
        const std::filesystem::path file = managed().folder / (PART_file_name_for(name) + ".prt");
        if (!std::filesystem::exists(file) && !PART_ask_part_of_file(file)) return file;
    }
}
