// Goes down the flanks of a flared groove within planes across the joint, from one end of it to the other. In metres.
#pragma once
#include "host/geometry/faces.h"
#include "weld/kinds/groove/construction.h"
#include "weld/kinds/groove/flare_section.h"
#include <deque>

namespace KYR::Weld::Groove {
struct Plane {
    Point3 origin;
    Vector3 along; // the joint
};
struct Facing { // a place on the first flank, and that of the second which is nearest to it
    std::array<Point3, 2> on;
    std::array<Vector3, 2> normal;
    // The second flank has its border there: what counts is the way from it to the first.
    bool at_border() const {
        const Vector3 between = on[0] - on[1];
        return length(between) > 1e-6 && std::abs(dot(between, normal[1])) < (1 - 1e-6) * length(between);
    }
    double apart() const { return distance(on[0], on[1]); }
    // At the bottom: one flank ends there, before they touch or run beside each other.
    bool is_cut_short() const { return apart() > 1e-8 && length(cross(normal[0], normal[1])) > 1e-4; }
    // They run beside each other, but no longer one above the other: beyond the slanting end of a plate.
    bool have_parted() const {
        return length(cross(normal[0], normal[1])) < 1e-4 && length(cross(on[0] - on[1], normal[1])) > 1e-8;
    }
    Vector3 across() const { return at_border() ? (on[0] - on[1]) / apart() : normal[1]; }
};

struct Station { // a plane across the joint, with a place within the groove and its bottom below that
    Facing above, bottom;
    Vector3 along;
};

class Flanks {
  public:
    static constexpr double exact = 1e-9;
    explicit Flanks(const std::array<Side, 2>&);

    Facing near(const Point3&) const;
    std::optional<Facing> near(const Point3&, const Plane&) const; // none where a flank does not reach it
    // The end of a tube goes on across its opening, beside another wall.
    std::optional<Facing> across_opening(const Point3&, const Plane&) const;
    bool are_straight() const { return m_grain.has_value(); }
    // The joint runs square to both flanks. None where these are parallel, as at the bottom.
    std::optional<Vector3> way_of_joint(const Facing&) const;
    Point3 first_near(const Point3& on_second) const { return m_sheet[0].nearest(on_second)->point; }
    // As far from the bottom as the groove is deep; none where a flank ends before.
    std::optional<std::array<Point3, 2>> toes(const Station&, double depth) const;
    FlareSection section(const Station&, bool one_sided, double depth) const;
    bool hold(const std::array<Point3, 2>& places, double tol) const; // whether they lie on them, or right above
    std::pair<double, double> shared(const Plane& seen_from) const;   // along the joint, at most
    // Up to the next edge that ends a flank beside there, such as that of a bolt hole, which a long step would pass.
    double within_border(const Point3& from, const Vector3& along, double step) const;

  private:
    std::optional<FaceHit> within(int side, Point3, const Plane&) const;
    Fillet::PlateSection plate(int side, const Station&) const;
    std::array<FaceFinder, 2> m_sheet;
    std::array<Box3, 2> m_box;
    std::vector<Box3> m_border;
    std::optional<Vector3> m_grain;
};

std::optional<Station> StationAt(const Flanks&, const Point3& above, const Plane&, double depth);
std::optional<Station> StationBeside(const Flanks&, const Station& known, const Vector3& by, double depth);
// On the wall of a tube's end that runs along the joint, when the first one lies on another wall.
std::optional<Station> StationAmid(const Flanks&, const Station& first, double depth);
// At the end of a slanting plate the flanks are cut short, though elsewhere along the joint they touch.
std::optional<Station> WholeStation(const Flanks&, const Plane& seen_from, double depth);

// From the first station both ways, with longer steps where the joint is straight. It ends where a flank leads away
// from the other, such as that of a bar which crosses a tube.
std::deque<Station> BottomLine(const Flanks&, const Station& first, double depth);
} // namespace KYR::Weld::Groove
