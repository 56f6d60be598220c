// On which of their sides butted plates and members are welded.
#pragma once
#include "weld/kinds/joint/path.h"

namespace KYR::Weld::Joints {
inline constexpr Vector3 upwards{0.01, 0.1, 1}; // of two sides of a wall one is a little higher, too
// Where the groove of a butt joint opens: with bevels that were modelled, else to the outside of members, and of plates
// upwards. Of unequal plates the flush faces count.
std::array<Pieces, 2> GroovedSides(const Picks& butt);
bool IsBevelled(const Picks& butt);    // as modelled, and not only its edges are broken
double ThinnerWall(const Picks& butt); // in metres
// How the faces along which a joint runs lie on their members: a torch gets to the outside of tubes, profiles and
// rolled plates, and not behind it. Flat plates have neither.
enum class Facing { neither, out, in };
Facing FacingOf(Scene&, const Picks&);
// One flange of a beam is flat, and yet another wall of the same member lies over its inside.
Facing FacingOfFlat(Scene&, const Piece& side, const Piece& edge, double wall);
// Which steps of a bevel open where a torch gets to: no torch gets behind the wall of a tube, nor between the flange of
// a beam and its web. None: the plates are flat, and both do. Steps count from the flush faces of a butt joint, and
// from the lower side of a plate that leans.
std::optional<Position> ReachableSteps(Scene&, const Picks&, const Path&);
} // namespace KYR::Weld::Joints
