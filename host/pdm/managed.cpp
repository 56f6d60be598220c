// The managed mode: a folder of items instead of a server.
#include "host/pdm/managed.h"
#include "host/om/object.h"

namespace {
struct Managed {
    std::filesystem::path folder;
    KYR::OM::Set checked_out;
};
Managed& managed() {
    static Managed& m = *new Managed;
    return m;
}
} // namespace

void PDM_set_managed(const std::filesystem::path& folder) { managed().folder = folder; }
bool RTENV_ask_kymanager_active() { return !managed().folder.empty(); }
std::string KYMGR_ask_export_directory(tag_t) { return managed().folder.string(); }

int KYMGR_checkout_on_modify_if_needed(tag_t t) {
    if (RTENV_ask_kymanager_active()) managed().checked_out.insert(t);
    return 0;
}
bool KYMGR_ask_checked_out(tag_t t) { return managed().checked_out.contains(t); }

KYMGR_part_name KYMGR_decode_part_filename(const std::string& file) {
    const std::string name = std::filesystem::path(file).stem().string();
    const auto line = name.rfind('_');
    return {name.substr(0, line), line == name.npos ? "" : name.substr(line + 1), "Item", name};
}

KYR::DataManagement::AttachedPartManager* KYR::DataManagement::AttachedPartManager::GetInstance() {
    static AttachedPartManager manager;
    return &manager;
}
