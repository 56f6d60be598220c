// The curves of a surface weld. An open boundary is the centre line of a band; closed loops enclose an area, of which
// the largest is the border and the others are holes; two loops round a tube enclose what lies between them.
//
// All works on copies of the panel's faces and on kernel curves, in metres, where the part of the weld sees them.
#pragma once
#include "host/builder/projection_options.h"
#include "host/builder/sc_section.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld::Surface {
struct Piece {
    Owned curve;
    tag_t source; // the curve of the boundary that it comes from
};
using Pieces = std::vector<Piece>;

struct Order {
    const SC_section& boundary;
    const SC_collector& panel;
    ProjectionType projection;
    std::optional<Vector3> direction;
    double width, tolerance;
};
struct Warning {
    int code;
    std::string text{}; // empty: that of the code
};
struct Drawing {
    Pieces curves;
    bool is_area = false;
    double length = 0; // of a band's centre line
    double area = 0;   // 0 when a warning says why, and of a band that has its whole width
    Vector3 direction; // zero: along the normals
    std::vector<Warning> warnings;
    std::array<Point3, 2> outwards{}; // from a place on the panel to one above it
};
Drawing Draw(const Order&); // raises when there is no curve to show

// ---- its stages ---------------------------------------------------------------------------------------------------

struct Loop {
    Pieces curves; // of the boundary, one behind the other
    bool closed;
    Pieces projected{};
};
struct Panel {
    BV_list sheets, faces;
    double tolerance;
    std::optional<Vector3> direction{}; // none: along the normals
};

// projection.cpp
Pieces Project(const Pieces&, const Panel&); // each place once, and only where the direction first meets the panel
const Piece* PieceThrough(const Pieces&, const Point3&, double tolerance);
BV_list CurvesOf(const Pieces&);
std::vector<Point3> Polyline(const Pieces&);
Point3 MiddleOf(BV_ENTITY_t curve_or_edge);

// band.cpp
struct End {
    Point3 point;
    tag_t source;
};
std::vector<End> FreeEnds(const Pieces&,
                          double tolerance); // at which no other piece goes on: two, unless there is a gap
Pieces Band(const Pieces& centre, const Panel&, double width); // both sides and both ends; none: it has no room

// area.cpp. Both cut the sheets of the panel, and take the projected curves of the loops.
void DrawArea(std::vector<Loop>&, const Panel&, Drawing&);
double AreaOfBand(const Pieces& centre, const Pieces& band, const Panel&);
std::optional<BV_line> CommonAxis(const Panel&); // of faces that are all cylinders or all cones
using Ring = std::array<std::size_t, 2>;         // the loops at its ends
std::optional<Ring> FindRing(const std::vector<Loop>&, const Panel&);
void DrawRing(std::vector<Loop>&, const Ring&, const Panel&, Drawing&);
} // namespace KYR::Weld::Surface
