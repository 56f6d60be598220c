// Copies of part files in another folder, each a part of its own as soon as both are open. The files beside a copy may
// still call it by the uid of its original.
#pragma once
#include "host/om/part_file.h"
#include <vector>

// Whether uids that mean one of these parts, in a file beside them, would lead to an original elsewhere.
bool OM_are_taken_for_originals(const std::vector<tag_t>& beside);
// Where the file names an original that is not among these parts, their copy of it is meant.
tag_t OM_load_part(const std::filesystem::path&, const std::vector<tag_t>& beside);
