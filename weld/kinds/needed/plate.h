// A plate as the search for welds sees it: in its place, with its sides, and as triangles, which are asked again and
// again. In metres.
#pragma once
#include "host/feature/thickness.h"
#include "host/geometry/skin.h"
#include "host/kernel/measure.h"
#include "host/kernel/surface_axis.h"
#include "weld/base/plates/bystanders.h"
#include "weld/kinds/fillet/fit.h"
#include "weld/kinds/joint/pieces.h"

namespace KYR::Weld::Needed {
using namespace Fillet; // of which it asks for the neighbours, and for what counts as touching
// Cosines between two directions.
inline constexpr double alike = 0.999; // they are meant to be one
inline constexpr double smooth = 0.9;  // one leads into the other, unlike a bevel
inline constexpr double mostly = 0.7;  // one leads that way rather than across the other
inline constexpr double hardly = 0.25; // they are square, but for a slant that plates may have

struct Rectangle {
    double length, thickness;

    bool is_of_plate() const { return !is_at_most(length, 2.25 * thickness); } // else of a bar, without narrow ends
};
inline constexpr Rectangle endless{HUGE_VAL, HUGE_VAL};
Rectangle RectangleLike(double area, double border); // such as those of a face, or of the section of a plate
struct Side : Skin {                                 // a face of a plate
    int place;                                       // among these
    tag_t tag;
    BV_ENTITY_t face;
    Box3 box;
    BV_list edges, hole_edges;
    bool is_flat;
    BV_point_on middle;
    FaceFinder finder;

    BV_mass size() const;   // its area and border; roughly where it is free-form, which takes long
    double breadth() const; // of a ring, too
    double share_near(const Skin& other, double reach) const;              // of its border
    std::optional<BV_line> axis() const { return BV_FACE_ask_axis(face); } // of a round one
    bool is_hollow() const;                                                // and round
    bool is_end() const { return BVP_FACE_is_end_of_plate(face); }         // of its plate
    bool leads_into_flat() const;                                          // a rounding, without an edge between them
    bool hangs_on(const Side&) const;                                      // they share an edge, or are one
};
using Sides = std::vector<const Side*>;

struct Circle { // about a place on a line, and square to that
    Point3 middle;
    Vector3 along, x, y;
    double radius;

    Vector3 way(double angle) const { return x * std::cos(angle) + y * std::sin(angle); }
    Point3 at(double angle, double share = 1) const { return middle + way(angle) * (radius * share); }
};
struct Crossing { // of a circle with the surface of a plate
    double angle;
    bool enters;
    int plate;
    const Side* side;
    Vector3 normal; // of that, out of the plate
};
struct Plate : Skin {
    Plate(const Neighbour&, Joints::Scene&);

    tag_t tag; // as the assembly shows it
    Box3 box;
    Joints::Piece piece;
    BV_ENTITY_t solid;
    std::vector<Side> sides{};
    double volume, surface;

    const Side& side(int place) const { return sides[static_cast<std::size_t>(place)]; }
    Sides sides_near(const Box3&, double reach) const;
    bool is_at_border(const Side&, const Point3& on, double reach) const;
    double metal_behind(const Point3& on, const Vector3& normal) const; // measured exactly; 0: there is none
};
inline constexpr std::array both{0, 1};
using Plates = std::array<const Plate*, 2>;

class Section { // through plates, square to a line at a place of it
  public:
    Section(std::span<const Plate* const>, const Point3& middle, const Vector3& tangent, double reach);
    Circle circle(double radius) const;
    std::vector<Crossing> crossings(double radius) const; // with all surfaces, once round

  private:
    Circle m_whole;
    std::vector<const Plate*> m_plates;
    std::vector<std::vector<Skin::Cut>> m_cuts; // of each
};

struct Steps { // equal ones along an edge
    Steps(double whole, double at_most, int least = 1);
    double middle(int i) const { return (i + 0.5) * length; } // of one of them, from the start

    int count;
    double length;
};
} // namespace KYR::Weld::Needed
