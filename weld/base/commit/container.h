// The weld container: a new, empty component of an assembly, for joints and surface welds that get a part of their own.
#pragma once
#include "host/system/tag.h"
#include <string>

namespace KYR::Weld::Utils {
// Beside the assembly's file, under the name or the next free one; with a data management a new item of the type. It
// becomes the work occurrence, which is answered. `parent` shows the assembly; 0: that is the displayed part.
// Raises 720016 for a part that may have no components, 3630166 when the container cannot be made. No assembly: 0.
tag_t CreateWeldContainerComponent(tag_t assembly, tag_t parent, const std::string& name, const std::string& item_type);
bool IsItemTypeAvailable(const std::string&);
std::string DecodePartFileName(tag_t part); // without folder and extension
} // namespace KYR::Weld::Utils
