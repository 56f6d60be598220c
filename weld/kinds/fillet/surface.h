// The sheets that close a weld: its own face between the toes, and its ends.
#pragma once
#include "weld/base/geometry/display_info.h"
#include "weld/kinds/fillet/construction.h"

namespace KYR::Weld::Fillet {
// One sheet for each strand. Raises 3630016 when the contour would cut into a plate, 3630007 when even a flat one
// would.
std::vector<Owned> weld_sheets(const Task&, const Joint&, const Course&);

struct End {
    OwnedList on_plates; // where it cuts them: from the root to either toe
    Owned sheet;
};
End close_end(const Task&, const Joint&, const Section&, WhichEnd);

// What these faces tell those who label, hatch or measure them. Of a body all are alike.
void describe(BV_ENTITY_t face_or_body, std::span<const tag_t> origins, FILLWELD_face_type_t,
              FILLWELD_flow_t = FILLWELD_flow_t::u);
void describe_end(const Task&, BV_ENTITY_t face_or_body, WhichEnd);
} // namespace KYR::Weld::Fillet
