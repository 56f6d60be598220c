// What the attributes of plates say about their faces, and the tests that tell T-joints, corners and laps apart.
#pragma once
#include "weld/kinds/joint/foot.h"

namespace KYR::Weld::Joints {
// A plate is drawn by its mold face and gets its thickness to one side of it; joints run along the edges of that face.
struct Marks {
    std::string mold_title, mold_value;
    std::vector<std::string> fillet_values; // under the same title: a face that gets a joint, too
    std::string edge_title;                 // that the edges of standard parts need; blank: none do

    static Marks OfSite();
    bool IsMold(const Piece& face) const;
    bool GetsJoint(const Piece& face) const;
    bool IsAnyOn(const Piece& body) const; // else each of its walls gets a joint
    bool NeedsMarkedEdges(const Piece& body) const;
    bool IsMarked(const Piece& edge) const;
};

bool AreMoldFacesTouching(Scene&, const Marks&, const Piece& body1, const Piece& body2, const Point3& near, double gap);

// A plate makes a corner when it stands at the very border of the other. The answer is the edges along which the joint
// runs then: the outer ones, which need not be its master edges. `all_masters` are those of all joints of the plate.
std::optional<Pieces> FindCorner(Scene&, const Picks&, const Pieces& all_masters);
// A plate laps when it lies on its broad side and sticks out over the targets, which are those of all its joints.
bool IsLapJoint(Scene&, const Picks&, const Pieces& targets);
} // namespace KYR::Weld::Joints
