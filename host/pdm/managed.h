// The switch between plain files and a data management. With it on, parts are items in one folder.
#pragma once
#include "host/system/tag.h"
#include <filesystem>
#include <string>
#include <vector>

// An empty folder: off, as at first. The type "Item" is always known.
void PDM_set_managed(const std::filesystem::path& folder, std::vector<std::string> item_types = {});
bool RTENV_ask_kymanager_active();
std::string KYMGR_ask_export_directory(tag_t part); // the folder; empty when off

// With change management on, which it is not at first, the design elements that were frozen may not be changed.
void PDM_set_change_management(bool on);
bool KYMGR_ask_change_management_enabled();
void PDM_freeze(tag_t design_occurrence_revision, bool frozen = true);
bool IsIslandDataCreationAllowed(tag_t design_occurrence_revision);

int KYMGR_checkout_on_modify_if_needed(tag_t); // 0: whoever may write the folder may change its items

struct KYMGR_part_name { // "item_revision.prt"
    std::string item, revision, type, name;
};
KYMGR_part_name KYMGR_decode_part_filename(const std::string& file);
bool KYMGR_is_item_type_available(const std::string&);
// For a new item of the type: "<type>-000001_<revision>.prt" in the folder, with the first free number.
std::filesystem::path KYMGR_assign_part_file(const std::string& item_type, const std::string& revision);
