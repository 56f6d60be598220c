// A plate as triangles, in its place: what the search for corners asks again and again. In metres.
#pragma once
#include "host/geometry/faces.h"
#include "host/kernel/facets.h"
#include "host/math/box_tree.h"
#include "host/math/triangle.h"
#include "weld/base/plates/bystanders.h"
#include "weld/kinds/fillet/fit.h"
#include <map>

namespace KYR::Weld::Needed {
using namespace Fillet; // of which it asks for the neighbours and triangles
// Cosines between two directions.
inline constexpr double alike = 0.999; // they are meant to be one
inline constexpr double mostly = 0.7;  // one leads that way rather than across the other
inline constexpr double hardly = 0.25; // they are square, but for a slant that plates may have
struct Circle {                        // about a place on a line, and square to that
    Point3 middle;
    Vector3 along, x, y;
    double radius;

    Circle(const Point3&, const Vector3& tangent, double radius);
    Vector3 way(double angle) const { return x * std::cos(angle) + y * std::sin(angle); }
    Point3 at(double angle, double share = 1) const { return middle + way(angle) * (radius * share); }
};
struct Crossing { // of a circle with the surface of a plate
    double angle;
    bool enters;
    int plate, face;
    Vector3 normal; // of that, out of the plate
};
struct Steps { // equal ones along an edge
    Steps(double whole, double at_most, int least = 1);
    double middle(int i) const { return (i + 0.5) * length; } // of one of them, from the start

    int count;
    double length;
};
struct Rectangle {
    double length, thickness;

    bool is_of_plate() const { return !is_at_most(length, 2.25 * thickness); } // else of a bar, without narrow ends
};
Rectangle RectangleLike(double area, double border); // such as those of a face, or of the section of a plate
struct Cut {                                         // a stretch in which a plane cuts a face
    Point3 from, to;
    int face;
    Vector3 normal;
};

class Skin {
  public:
    explicit Skin(const Neighbour&);
    const Neighbour& plate() const { return m_plate; }
    double volume() const { return m_volume; }
    int faces() const { return static_cast<int>(m_flat.size()); }
    bool is_flat(int face) const { return m_flat[static_cast<std::size_t>(face)]; }
    std::optional<Vector3> axis_of(int face) const; // of a round one
    bool hang_together(int face, int other) const;
    bool leads_into_flat(int face) const; // a rounding, without an edge between them
    std::optional<PointNormal> nearest(int face, const Point3&, double reach) const;
    bool is_at_border(int face, const Point3& on, double reach) const;
    std::array<Point3, 2> ends_of(int face, const Vector3& axis) const; // the lowest and the highest place

    // More than `reach` when it lies farther off; any up to `enough` when it is that near.
    double way_off(const Point3&, double reach, double enough = 0) const;
    bool is_near(const Point3& p, double reach) const { return way_off(p, reach, reach) <= reach; }
    bool holds(const Point3&) const;                                    // within the solid
    double share_near(int face, const Skin& other, double reach) const; // of its border
    void add_crossings(const Circle&, int plate, std::vector<Crossing>&) const;
    double way_to_surface(const Point3& from, const Vector3& way) const; // infinite: it meets none
    // The border of the plate in that plane: seen from where the normal points to, it has the plate on its left.
    std::vector<Cut> cut(const Point3& on_plane, const Vector3& normal) const;

    // Square to the axis the plate closes round the face somewhere.
    bool is_wall_of_hole(int face, const Vector3& axis) const;

  private:
    struct Facet {
        BV_triangle corner;
        Vector3 normal;
        int face;
    };
    struct Hit {
        double way = HUGE_VAL;
        const Facet* on = nullptr;
    };
    static Point3 closest_on(const Facet&, const Point3&);
    Hit first_along(const Point3& from, const Vector3& way) const;

    Neighbour m_plate;
    std::vector<Facet> m_facets;
    std::vector<bool> m_flat;
    std::vector<BV_list> m_edges;                                 // of each face
    mutable std::map<int, bool> m_leadIntoFlat{};                 // roundings that were asked about
    mutable std::map<std::array<long, 4>, bool> m_wallsOfHoles{}; // by face and axis
    BoxTree m_tree;
    struct Own {
        std::size_t first; // facet
        BoxTree tree;
    };
    std::vector<Own> m_faces;
    double m_volume = 0;
};
class Skins { // each made once, when it is needed
  public:
    const Skin& of(const Neighbour& n) { return m_known.try_emplace(n.shown, n).first->second; }

  private:
    std::map<tag_t, Skin> m_known;
};
} // namespace KYR::Weld::Needed
