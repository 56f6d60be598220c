// A plane across the joint, where it cuts one of the plates: a line that leaves the root and passes the toe. In metres.
#pragma once
#include "host/geometry/faces.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld::Fillet {
class PlateSection {
  public:
    static constexpr double near_plate = 1e-6; // a place so little beyond its border counts as on it
    // `side`: shows to which side the line goes, as the normal of the other plate at the root does.
    PlateSection(const FaceFinder& plate, const Point3& root, const Vector3& across, const Vector3& side);
    const Point3& root() const { return m_root; }
    const Vector3& across() const { return m_across; }

    std::optional<Point3> at_length(double) const;   // along the plate; none where it ends before
    Point3 towards(double) const;                    // the same; beyond its end straight on
    std::optional<Point3> at_distance(double) const; // as the crow flies
    std::optional<Point3> meet_line(const Point3&, const Vector3& direction, const Point3& near) const;
    OwnedList curves_to(const Point3& toe) const; // from the root; one for each smooth stretch

  private:
    struct Foot {
        Point3 point;
        double distance; // from the plate, beyond its end
    };
    Foot onto_plate(Point3) const;                // the nearest place that lies in the plane as well, nearly
    PointNormal with_normal(const Point3&) const; // of the line, within the plane
    std::optional<Point3> fold_between(PointNormal, PointNormal) const; // an edge at which the plate turns sharply

    FaceFinder m_plate;
    Point3 m_root;
    Vector3 m_across, m_away; // unit; away from the root
};

std::array<PlateSection, 2> cut_plates(const std::array<BV_list, 2>& faces, const Point3& root, const Vector3& across);
} // namespace KYR::Weld::Fillet
