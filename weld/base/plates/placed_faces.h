// What a collector or a section picks, as geometry where the part that holds it sees it, whatever assembly is shown.
#pragma once
#include "host/builder/sc_section.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld {
struct PlacedFaces {
    OwnedList sheets;                // copies, one for each group of faces that hang together
    std::vector<SC_entity> origin{}; // of each sheet the body, as it was picked
    int bodies = 0;                  // that they come from
    BV_list faces() const;
};
// With an angle (DEGREES) each face brings those of its body that it reaches over edges no sharper than that; a linked
// face finds them on the body that it was copied from.
PlacedFaces PlaceFaces(const SC_collector*, std::optional<double> smooth_within = {});
PlacedFaces PlaceFaces(const std::vector<SC_entity>&, std::optional<double> smooth_within = {});
SC_entity BehindLink(const SC_entity& face); // what it was copied from; one that is no linked face stays itself

ScratchCurve CurveOfLoop(const SC_loop&, double tol_in_metres); // its part must be the work part

// True when faces were picked in a component that is gone or not loaded, without a link that would hold a copy.
bool HasLostItsPicks(const SC_base*);
} // namespace KYR::Weld
