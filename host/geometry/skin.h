// The surface of a body, or one of its faces, as triangles. To questions that are asked again and again they tell
// sooner than the faces what lies near or ahead, and a little less exactly. In metres.
#pragma once
#include "host/geometry/faces.h"
#include "host/math/box_tree.h"
#include "host/math/triangle.h"

namespace KYR::Kernel {
struct Facets;
}
class Skin { // all that ask for the same body share its triangles
  public:
    Skin(); // of nothing
    explicit Skin(BV_ENTITY_t body_or_face);
    explicit Skin(std::shared_ptr<const KYR::Kernel::Facets>);
    const std::vector<Triangle>& triangles() const; // counter-clockwise seen from outside; of faces from 0 on
    std::vector<Triangle> triangles_in(const Box3&) const;
    double area() const;
    double volume() const;

    std::optional<PointNormal> nearest(const Point3&, double reach = HUGE_VAL) const;
    // More than `reach` when it lies farther off; any up to `enough` when it is that near.
    double way_off(const Point3&, double reach = HUGE_VAL, double enough = 0) const;
    bool is_near(const Point3& p, double reach) const { return way_off(p, reach, reach) <= reach; }
    bool holds(const Point3&) const; // within the solid
    bool reaches_into(const Skin& other, double deep) const;
    struct Hit {
        double way = HUGE_VAL; // it meets none
        int face = -1;
        Vector3 normal{};
    };
    Hit first_along(const Point3& from, const Vector3& way, bool leaves = false) const; // the solid there
    double way_to_surface(const Point3& from, const Vector3& way) const { return first_along(from, way).way; }

    struct Cut { // a stretch in which a plane cuts a face
        Point3 from, to;
        int face;
        Vector3 normal;
    };
    struct Loop {
        std::vector<Cut> cuts{}; // one for each time that a flat face is cut
        Box3 box = empty_box;
        double length = 0, area = 0; // area: below 0 for the border of a hole

        bool is_hole() const { return area < 0; }
        bool runs_along(int face) const { return std::ranges::count(cuts, face, &Cut::face) > 0; }
    };
    // Seen from where the normal of the plane points to, the solid lies on the left of each stretch.
    std::vector<Cut> cut(const Point3& on_plane, const Vector3& up, double reach = HUGE_VAL) const; // from that place
    std::vector<Loop> loops(const Point3& on_plane, const Vector3& up) const;

  private:
    std::shared_ptr<const KYR::Kernel::Facets> m_facets;
};
