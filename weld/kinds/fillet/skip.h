// Where a fillet weld begins and ends on its path, and the segments of an intermittent one. In units of the part.
#pragma once
#include "weld/base/geometry/path.h"
#include "weld/kinds/fillet/record.h"
#include <functional>
using KYR::Weld::SkipLayout;
using KYR::Weld::SkipSegment;

// From the points that hold its ends. `along`: the length of the path up to a place.
void FILLWELD_take_limits_from_points(FILLWELD_appl_data_s&, double path_length,
                                      const std::function<double(const Point3&)>& along);
// Writes the value that follows from the other two into the record.
SkipLayout FILLWELD_compute_skip_weld_trim_locations(FILLWELD_appl_data_s&, double path_length, bool closed);
