// The hole that a plug or slot weld fills: its outline, the way it was drilled, and its sizes.
// All is in metres and lies where the part of the section sees it.
#pragma once
#include "host/builder/sc_section.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld::Plug {
struct Outline {
    OwnedList curves;           // one behind the other; the last one of an open loop is a line that closes it
    bool closed = false;        // as it was picked
    std::vector<Point3> points; // some of each curve
    Point3 centre() const { return LSFIT_ask_pts_centroid_3d(points); }
    std::optional<Vector3> normal() const; // of the plane that fits it best
};
// The edges round each hole of these faces, as the assembly shows them. A hole may lie across several faces.
std::vector<tag_list> HolesIn(const SC_collector& faces);
Outline OutlineOf(const SC_section*);  // of its first loop; raises 3630151 when it has none
bool HasLostAnEdge(const SC_section&); // as when the plate has a hole of another shape there: what is left looks open

struct Wall {
    Vector3 axis;      // in either sense
    double height = 0; // of its straight edges; 0 for a round wall, and where none is known
};
// By the faces beside the edges, also those behind links. Nothing when the outline is made of no edges that are loaded.
std::optional<Wall> WallOf(const SC_section&, const Outline&);

struct Sizes {
    double length = 0, width = 0; // 0 for a round hole
    double radius = 0;            // of its arcs
    std::vector<Point3> centre;   // a point, the two ends of a line, or nothing
};
Sizes SizesOf(const Outline&, const Vector3& axis); // as one sees it along the axis

// From the bottom face to the top face beside the first hole of the section, but no more than they are apart anywhere.
double DepthOf(const SC_section&, const SC_collector& top, const SC_collector& bottom);
} // namespace KYR::Weld::Plug
