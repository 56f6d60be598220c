// Which sides of a member get a joint when nobody has marked its faces.
#pragma once
#include "weld/kinds/joint/pieces.h"

namespace KYR::Weld::Joints {
// Of the edges with which its feet rest on another body: each wall counts once, with its outer or longer side, and its
// ends don't. A thick bar has no walls, and counts on all sides. Empty for what lies there on its broad side.
Pieces OneSideOfEachWall(Scene&, const Pieces& feet, const Pieces& edges);
bool IsBar(Scene&, const Pieces& feet);
} // namespace KYR::Weld::Joints
