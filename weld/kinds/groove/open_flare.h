// Where between two plates a new groove weld goes, as far as others have left something open.
#pragma once
#include "weld/kinds/groove/record.h"
#include <optional>

namespace KYR::Weld::Groove {
struct Flare {                  // a flared groove, as it can be
    double deepest;             // up to the depth that was asked for, in units of the part
    std::vector<Point3> amid{}; // places all along it, between its flanks, in metres
    Point3 bottom{}, behind{};  // half way along it
};
std::optional<Flare> FindFlare(GWELD_appl_data_s); // none: there is none, or no room for it
// Where nothing was picked, a new weld goes to the side that no other weld fills. Raises 3630302. Gives how deep it may
// be there, which takes long to find, where other welds had it asked.
std::optional<double> PickOpenFlare(GWELD_appl_data_s&);
// The same for other shapes, whose plates have lost their edges where a weld lies: what is open is found first.
// `picked` has the faces as they were picked, and `now` as the weld takes them.
void RefuseWhereAllIsWelded(const GWELD_appl_data_s& picked, GWELD_appl_data_s now);
} // namespace KYR::Weld::Groove
