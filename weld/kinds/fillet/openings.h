// Openings in the plates that a fillet weld runs over as if they were not there.
#pragma once
#include "weld/kinds/fillet/construction.h"

namespace KYR::Weld::Fillet {
// The holes of a plate stay only when the other plate comes up to one of them, as a tube that goes through does, and
// the record does not ask for them to be filled. The rims may have been extended into it.
void fill_holes(const Task&, const Sheets&, const std::array<double, 2>& extended);

// Both functions close what is no wider than the record's `face_fill_gap`.
void fill_notches(const Task&, const Sheets&);   // in the borders of the plates
void fill_slits(const Task&, BV_ENTITY_t joint); // where the united plates part for a little way

std::array<OwnedList, 2> plates_as_picked(const Task&); // with all their openings, and not extended

// Takes away other lines in which the plates would only meet if one had no hole there.
Ground ground_below(const Task&, BV_ENTITY_t weld, std::vector<OtherLine>& others);
} // namespace KYR::Weld::Fillet
