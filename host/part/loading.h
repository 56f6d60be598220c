// When parts come and go.
#pragma once
#include "host/om/object.h"
#include "host/system/callback.h"
#include <filesystem>
#include <memory>

// Whether parts are being loaded because another one has them as components. That one is told to be loaded last.
bool PART_is_loading_components();
bool PART_is_unloadable(tag_t part); // its file is missing or damaged, where an open assembly needs it
// For what is remembered of a part beside its objects: the list is called with its tag once it is closed.
inline int PART_closed_reason() { return CALLBACK_add_reason("PART_CLOSED"); }
std::string PART_why_unloadable(tag_t part); // empty: there is no file

// A part of its own that has all of that file, to be saved under another name: what other files have for the sake of
// the original, such as the bevels of its joints, stays with that.
tag_t PART_load_as_another(const std::filesystem::path&);

// Whether the file of an open part is no longer the one that it was read from, or written to.
bool PART_is_modified_on_disk(tag_t part);
void PART_expect_file(tag_t part, const std::filesystem::path&); // which it may replace only as it is now

// Those that were deleted since the part was loaded, also when that was undone.
const KYR::OM::Set& PART_ask_former_components(tag_t part);

// Takes back what nobody has committed yet, while a part is saved: it is there again when the answer goes.
using PART_set_aside_t = std::shared_ptr<void> (*)();
void PART_set_aside_while_saving(PART_set_aside_t);
