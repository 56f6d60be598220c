// The weld between its limits, its centre line, and the groove that it needs in the plates.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/groove/cut.h"
#include "weld/kinds/groove/solid.h"

namespace KYR::Weld::Groove {
struct Limits {
    Stretch stretch;                        // on the path, in metres
    std::optional<std::array<End, 2>> ends; // none: all round
};
// The distances are in units of the part. Raises 3630011 when they leave nothing.
Limits LimitsOf(const Joint&, const GWELD_appl_data_s&, double start_distance, double end_distance);

// `of_joint`: the bevel of a joint, which it fills.
Owned WeldBody(const Joint&, const Limits&, const std::optional<Bevels::PlateCuts>& of_joint, tag_t feature);
// Where a further plate covers a part of a flared seam, its own flare runs into that below it. The body loses what
// earlier groove welds on its plates hold of it, and what further plates do that stand in the flare. Gives the bodies
// of these welds.
tag_list LeaveOutWelds(BV_ENTITY_t body, const FEATURE_RECORD& own);
double LengthOfMetal(BV_ENTITY_t body, const Joint&, const Stretch&);    // which other welds may have parted
tag_t CentreLine(const Joint&, const Limits&, const GWELD_appl_data_s&); // a new curve of the work part

// The solid bodies that the weld cuts, for each of its sides. Raises 3630063 for a sheet among them.
std::array<std::vector<BREF*>, 2> PlatesToPrepare(const GWELD_appl_data_s&);
void RefuseWithinPlate(const Joint&, const GWELD_appl_data_s&); // both faces of one, with no slit between them
// How thick each plate is at the groove, in metres; 0: nobody can tell, as with plates of other parts.
std::array<double, 2> ThicknessesAt(const Joint&, const GWELD_appl_data_s&);
// An intermittent weld is given the limits of its whole row.
std::vector<Cut> CutsInPlates(const Joint&, const Limits&, const std::optional<Bevels::PlateCuts>& of_joint,
                              const GWELD_appl_data_s&);
} // namespace KYR::Weld::Groove
