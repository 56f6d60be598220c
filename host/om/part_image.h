// Inside of host/om only: a part as a database. Each class has a table of its own with a column for each attribute; an
// object has a row in that of its class and in those of the bases. Tags in it are those of the session that wrote it.
#pragma once
#include "host/om/store.h"
#include <filesystem>
#include <map>
#include <set>

namespace KYR::OM {
inline std::string quoted(const std::string& name) { return '"' + name + '"'; }
inline std::string table_of(const std::string& class_name) { return "::" + class_name; } // none can be called "part"

struct PartImage {
    std::string database;
    std::vector<tag_t> objects;    // that it holds
    std::set<tag_t> parts_to_save; // as their own files do not know yet what this one refers to
};
PartImage write_image(tag_t part);
// Under new tags. Nothing is left of a part that cannot be read.
tag_t read_image(std::string database, const std::filesystem::path& file, const std::vector<tag_t>& beside);

std::string new_uid();
// The known uids by which a file may call the parts beside it, and their entries.
std::map<std::string, std::uint32_t> uids_of(const std::vector<tag_t>& beside);
} // namespace KYR::OM
