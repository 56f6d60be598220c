// What the shapes and options of a groove weld are called, and what follows from them without looking at the plates.
#pragma once
#include "weld/base/geometry/path.h"
#include "weld/kinds/groove/record.h"

// What the attributes "Weld_Type", "Output_type" and "Contour" say; null for a value that is none.
const char* GWELD_find_weldtype_str(GWELD_shape);
const char* GWELD_find_output_type_str(GWELD_output);
const char* GWELD_find_contour_shape_str(KYR::Weld::Contour);

bool GWELD_is_flared_shape(const GWELD_section_parms_s&);
bool GWELD_has_root_opening(const GWELD_appl_data_s&);
// With this angle between the normals of its faces the second plate stands on the first.
bool GWELD_are_faces_perpendicular(const GWELD_appl_data_s&, double angle);
// From the measured opening and the one that is wanted.
void GWELD_get_root_offset_distance(GWELD_section_parms_s&, const PART_scale&);

double GWELD_ask_max_contour_height(const GWELD_appl_data_s&);
struct GWELD_finding {
    int code = 0;
    std::string message{}; // of the contour height, the angle or the radius: with the limit that it must keep
};
// For dialogs: every finding is shown on the status line, and the last one counts.
GWELD_finding GWELD_check_data(const GWELD_appl_data_s&);

// Writes the value that follows from the other two into the record; a spacing also into its expression, which is made
// when there is none. Raises 3630018 and 3630011.
std::vector<KYR::Weld::SkipSegment> GWELD_compute_skip_weld_trim_locations(GWELD_appl_data_s&, double path_length,
                                                                           bool closed);

namespace KYR::Weld::Groove {
void TakeGap(GWELD_appl_data_s&, double gap); // between the plates; it becomes the root opening unless that is fixed
std::vector<SkipSegment> LayOutSegments(GWELD_appl_data_s&, double path_length, bool closed); // changes no expression
void CheckDepths(const GWELD_appl_data_s&); // raises for what is wrong whatever the plates are like
void CheckSizes(const GWELD_appl_data_s&);  // raises for values that give no solid, once the gap is measured
} // namespace KYR::Weld::Groove
