// What has to be seen to before a part's file is replaced: the files that it refers to, and what it holds now.
#pragma once
#include "host/om/part_file.h"

// OM_save_part. Before anything is written, `save_first` gets each of the other parts that are to be saved too.
void OM_save_part_after(tag_t part, const std::filesystem::path&, const std::function<void(tag_t)>& save_first);
// 3065080 for a file that is no part, or that was changed since this part, if one is given, was read from it or
// written.
void OM_check_replaceable(const std::filesystem::path&, tag_t part = 0);
bool OM_was_file_changed(tag_t part, const std::filesystem::path&);
bool OM_knows_file(tag_t part, const std::filesystem::path&); // it was read from there, or written
// From now on the part may replace this file only as it is now: what others put there meanwhile stays.
void OM_expect_file(tag_t part, const std::filesystem::path&);
