// Lengths in the units of other parts, and units of attributes beside those of lengths: a volume is stored in cubic
// millimetres.
#pragma once
#include "host/part/part.h"
#include <optional>

inline constexpr int UNIT_cubic_millimetre = 3, UNIT_cubic_inch = 4;
int UNIT_ask_dimension(int unit);                     // of a length 1, of a volume 3, without a unit 0
int UNIT_get_unit_type_of(tag_t part, int dimension); // the part's own

double PART_convert_length(double, tag_t from, tag_t to); // from the units of one part into those of another
// As people write it: "5/16", or with a unit of its own, as in "8 mm" and "5/16 in". In the units of the part.
std::optional<double> PART_read_length(std::string_view, tag_t part);
