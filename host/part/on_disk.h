// Whether the file of an open part is still the one that it was read from, or written to.
#pragma once
#include "host/om/saving.h"
#include "host/part/part.h"

// From now on the part may replace this file only as it is now.
void PART_expect_file(tag_t part, const std::filesystem::path&);
inline bool PART_is_modified_on_disk(tag_t part) { return OM_was_file_changed(part, PART_ask(part).ask_file()); }
