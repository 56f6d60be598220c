// What has to be seen to before a part's file is replaced: the files that it refers to, and what it holds now.
#pragma once
#include "host/om/new_parts.h"
#include "host/om/part_file.h"
#include <vector>

namespace KYR::OM {
bool is_from_file(tag_t); // it was made before this session; faces and edges go with their body
} // namespace KYR::OM

// One save of several parts. Their files take the places of the old ones together; until then the parts count as saved
// for each other, and no longer if it comes to nothing.
class OM_save {
  public:
    explicit OM_save(const std::filesystem::path& last) : m_files(last) {} // the file that is written after all others
    OM_save(const OM_save&) = delete;
    ~OM_save();
    // Before anything is written, `save_first` gets each of the other parts that are to be saved too.
    void add(tag_t part, const std::filesystem::path&, const std::function<void(tag_t)>& save_first);
    bool writes(const std::filesystem::path& file) const { return m_files.holds(file); }
    void put_in_place();

  private:
    struct Saved {
        tag_t part;
        std::string file, seal;
        bool was_modified;
        std::vector<tag_t> newly_stored;
    };
    KYR::OM::NewParts m_files;
    std::vector<Saved> m_saved;
};
// 3065080 for a file that is no part, or that was changed since this part, if one is given, was read from it or
// written.
void OM_check_replaceable(const std::filesystem::path&, tag_t part = 0);
bool OM_was_file_changed(tag_t part, const std::filesystem::path&);
bool OM_knows_file(tag_t part, const std::filesystem::path&); // it was read from there, or written
// From now on the part may replace this file only as it is now: what others put there meanwhile stays.
void OM_expect_file(tag_t part, const std::filesystem::path&);
