// A list in a dialog, whose rows each hold some picked objects. Without a window it is a plain record.
#pragma once
#include "host/system/tag.h"
#include <vector>

namespace KYR {
struct UICOMP_row {
    std::vector<tag_t> objects{};
    bool secondary_visible = true, secondary_enabled = true;
};
struct UICOMP_list {
    std::vector<UICOMP_row*> components{}; // they belong to the dialog; null where a row was removed
    UICOMP_row* selected = nullptr;
};
} // namespace KYR
