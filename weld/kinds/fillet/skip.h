// The segments of an intermittent fillet weld.
#pragma once
#include "weld/base/geometry/path.h"
#include "weld/kinds/fillet/record.h"
using KYR::Weld::SkipLayout;
using KYR::Weld::SkipSegment;

// In units of the part. Writes the value that follows from the other two into the record.
SkipLayout FILLWELD_compute_skip_weld_trim_locations(FILLWELD_appl_data_s&, double path_length, bool closed);
