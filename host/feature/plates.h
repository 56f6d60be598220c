// A new release of a part's plates takes the place of the old one, under the welds that rest on them.
#pragma once
#include "host/geometry/objects.h"
#include <filesystem>

struct PlateExchange {
    tag_list came{}, gone{}; // these go with the next update
    bool has_grown = false;  // the plates reach farther along an axis, by more than a centimetre
    double thickness = 0;    // that they tell anew, in the units of their part; 0: none was told, or it is as it was
};

// Each body of the STEP file replaces the imported body of the part that has its name. The others are known by their
// shape, then by place and size, and last by their order in the file. Bodies keep their tags, and so do the faces and
// edges that can be found again; what rests on them follows with the next update. That also deletes the bodies that the
// file no longer has; its new ones are there at once. Raises when the file is an assembly, or when half of the plates
// or more would come or go: then it is no release of this part, which is as it was. A thickness that was told and true
// is measured again.
PlateExchange PART_replace_plates(tag_t part, const std::filesystem::path& step_file);
