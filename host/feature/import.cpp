// Bodies from other systems become features like all others, so that welds and links know their faces again.
#include "host/feature/record.h"
#include "host/system/callback.h"

// By name, since the numbers may not be there yet while the library is loaded.
[[maybe_unused]] static const bool s_follows_imports = [] {
    CALLBACK_add_function(CALLBACK_add_reason("PART_IMPORTED"),
                          [](int, const CALLBACK_data_t& d) { CM_create_brep_frecs(d.tags.front()); });
    return true;
}();
