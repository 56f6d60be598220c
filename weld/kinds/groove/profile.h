// The cross-section of a groove at one place of the joint: its two walls, its root and its face. Plain arithmetic, in
// metres.
#pragma once
#include "weld/base/geometry/owned.h"
#include "weld/kinds/groove/record.h"

namespace KYR::Weld::Groove {
// The last digits of the labels of a weld's faces; the hundreds count the stretches of the joint from 1.
enum class Face {
    first_wall = 1,
    second_wall = 2,
    mitre = 3,
    bottom = 4,
    first_penetration = 5,
    second_penetration = 6,
    penetration_bottom = 7,
    top = 8,
    first_rounding = 9,
    second_rounding = 10,
    chamfer = 11 // only on a plate
};

struct Sizes {
    Sizes(const GWELD_section_parms_s&, const PART_scale&);
    GWELD_shape shape;
    bool keeps_first;                    // the first plate is not cut
    bool prepared;                       // the edges lie at the top of walls that are there already
    std::array<double, 2> depth, offset; // the offset widens the root
    std::array<double, 2> lean;          // of each wall, in radians
    double radius, penetration, height;
    double chamfer; // of the higher plate, in radians; 0: none
    Contour contour;
    bool is_rounded(int side) const { return shape == GWELD_shape::u || (shape == GWELD_shape::j && side == 1); }
};

struct Rim { // of one plate; both directions lie in the plane of the section
    Point3 edge;
    Vector3 up, out;               // out of the plate's top face, and along it away from the joint
    double sunk = 0;               // below the top, where the plate is chamfered
    std::optional<Point3> brink{}; // where the top ends before a broken edge
    Vector3 leans{};               // from the edge to above the root, where the plate does not end square
    Vector3 sheared{};             // the wall follows the slanting end of its plate, so far for each unit of depth
    Point3 above_root() const { return edge + leans; }
};
struct Wall {
    std::vector<Point3> flank; // from the toe down: a line, or the curve through them
    // The arc from there on to the root: its middle and its end; may be none. After a broken edge it is straight.
    std::vector<Point3> rounding;
    const Point3& toe() const { return flank.front(); }
    const Point3& root() const { return rounding.empty() ? flank.back() : rounding.back(); }
    Point3& root() { return rounding.empty() ? flank.back() : rounding.back(); }
};
struct Section {
    Vector3 tangent; // of the joint
    std::array<Rim, 2> rim;
    std::array<Wall, 2> wall;
    std::vector<Point3>
        between{};               // on round plates the top follows them from the second toe to the first, through these
    std::vector<Point3> floor{}; // from the toe on it to below the root, where a penetration follows it
    bool open = true;            // the walls leave a gap at the root
};
Wall WallAt(const Rim&, int side, const Sizes&);
double TopWidth(const Sizes&);     // of what is cut off the plates, at their tops
constexpr double loose = 4 * fine; // plates that fit badly lie so far apart
// Walls that touch or cross end where they do; those whose roots are nearer than that end between them.
void CloseRoot(Section&, const Sizes&, double near = fine);
// Where a rounding ends along the joint it stays as a hair, so that all outlines of one body have the same lines.
void KeepRounding(Wall&, const Vector3& out);
Section Moved(Section, const Matrix4&);
double Reach(const Section&, const Sizes&); // nothing of the weld is farther from the first edge

struct Line { // of an outline, in which each starts where the one before ends
    Face face;
    std::vector<Point3> through; // two: straight; three: an arc
    Owned curve() const;
};
using Outline = std::vector<Line>;

// Down the first wall, up the second, and back over the top. All outlines of one body have the same lines: where its
// root is open somewhere, it is given a hair's width everywhere else.
Outline WeldOutline(Section, const Sizes&, bool open_root);

// What is taken out of the plates reaches above them. A cutter for one plate also reaches far into the place of the
// other, so that it crosses the plate's faces instead of lying on them. With a ledge the plate goes on below the
// groove; else its edge goes right through. The wall goes on below the root where there is room. From the edge to the
// toe the top may fall.
Point3 RaisedToe(const Wall&, const Sizes&); // what is cut, and drawn, begins a little above the plates
Outline GrooveOutline(const Section&, const Sizes&, bool open_root);
Outline CutterOutline(const Section&, const Sizes&, int side, bool ledge, double room);
} // namespace KYR::Weld::Groove
