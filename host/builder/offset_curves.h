// What a dialog has found while the user offsets curves within faces, before any of it is an object of the part.
#pragma once
#include "host/builder/sc_section.h"

enum class OCF_kind { in_use = 0, left_out = 2 };
struct OCF_offset {
    OCF_kind kind = OCF_kind::in_use;
    BV_list curves{}; // they belong to the dialog; null where an edge has none
};
struct OCF_section {
    const SC_section* section = nullptr; // that is offset
    OCF_kind kind = OCF_kind::in_use;
    std::vector<OCF_offset> offsets{}; // one for each distance
};
struct OCF_data {
    std::vector<OCF_section> sections{};
    const SC_collector* faces = nullptr;
    double tolerance = 0; // in units of the part
};
