// Inside of weld/advisor: the three ways in which the record of a weld gets its face sets.
#pragma once
#include "weld/advisor/part_titles.h"
#include "weld/advisor/records.h"

namespace KYR::Weld {
inline WELD_ADV_FACE_s MissingFace(int code = WELD_ADV_code::no_face) { return {{0, WELD_ADV_status::error, code}}; }

// A weld with a solid body: what lies against that.
void FindFacesOfSolidWeld(WELD_ADV_POINT_s&, const Candidates&, PartNumbers&);
} // namespace KYR::Weld
