// Which plates the bevels of a joint lie in, and what else lies along it. A plate's file may be used several times,
// with a joint for each use: all their bevels are cut into its one copy for manufacturing.
#pragma once
#include "weld/base/plates/inventory.h"
#include "weld/kinds/edgeprep/joint_curves.h"
#include "weld/kinds/edgeprep/joint_cuts.h"

namespace KYR::Weld::Bevels {
struct BevelledPlate {
    tag_t part;
    tag_t body = 0; // as the assembly shows it; 0: only the curve of a plate-preparation design tells of it
    tag_t copy = 0; // that is cut: the body of such a design, or a copy for manufacturing, if there is one yet
    FEATURE_RECORD* bevel = nullptr; // of this joint; null: it is not cut
    double taken_off = 0;            // by that, and by those of the joints alike; in units of the plate's part
};
// Raises when a plate is missing.
std::vector<BevelledPlate> PlatesOfSide(tag_t joint_curve, Joints::Side);
std::vector<BevelledPlate> PlatesToBevel(tag_t joint_curve);
struct LeftPlate {
    tag_t body; // as the assembly shows it
    Owned left; // in its own part, without what the bevels of other joints take off it where it lies
};
std::vector<LeftPlate> PlatesCutByOthers(tag_t joint_curve); // before it is bevelled itself

// Plates were cut for it, or for the joint that it is a copy of.
bool WasBevelled(tag_t joint_curve);
std::vector<Opening> GetOpenings(tag_t joint_curve); // raises when a plate is missing
std::optional<PlateCuts> CutsOfJoint(tag_t joint_curve, const std::function<bool(const Opening&)>& is_filled,
                                     PartOfJoint, tag_t feature);        // nothing where the joint or a plate is gone
bool LiesOn(FEATURE_RECORD& weld, const std::array<tag_list, 2>& faces); // its plates have one among them each
struct BevelMisfit {
    tag_t curve; // of a segment
    std::string why;
};
std::vector<BevelMisfit> MisfitsOf(tag_t joint);
// The joints that run along the same edges of the same files, this one among them. They are bevelled alike.
tag_list JointsAlike(tag_t joint_curve);
bool AreSidesExchanged(tag_t joint_curve, tag_t alike); // the first plate of the one is the second of the other
std::vector<ShownWeld> GroovesAlong(tag_t joint_curve);
} // namespace KYR::Weld::Bevels
