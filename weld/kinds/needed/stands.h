// The outline of a plate where it stands on another one: it tells the sides of a plate from its narrow ends and from
// the walls of its holes, and how much of it rests there. In metres.
#pragma once
#include "weld/kinds/needed/runs.h"
#include <map>
#include <memory>

namespace KYR::Weld::Needed {
struct Loop : Skin::Loop {
    bool is_of_plate = false; // much longer than thick; a bar, tube or profile has no narrow ends
    double thickness = 0;
    Vector3 diagonal{};
};
struct Outline {
    Outline(const Plate&, const Point3& on_plane, const Vector3& up);
    const Loop* at(const Point3&, const Side&) const; // of its nearest stretch; null: it doesn't reach up to there

    std::vector<Loop> loops;
    bool is_upright = false; // the plate is much higher than thick
};
// Of which the side is a wall: square to that axis the plate closes round it somewhere. Endless: it looks out.
Rectangle HoleBehind(const Plate&, const Side&, const Vector3& axis);

struct Stand {                     // of a plate on the other
    const Loop* outline = nullptr; // null: the plate is too thin there
    const Outline* all = nullptr;  // that belongs to
    double covered = 0;            // as much of it rests there; metres

    bool lies() const { return covered > 0; }
    bool rests() const { return outline && covered > least(); }
    double least() const { // a long upright plate rests on one that is wider than its own edge
        return all->is_upright && !outline->is_hole() ? std::min(0.05 * outline->length, 2.5 * outline->thickness)
                                                      : 0.6 * outline->length;
    }
    // A hole counts for the whole of the plate only where it is most of the foot, as in tubes and rings.
    bool is_at_small_hole() const {
        return outline && outline->is_hole() &&
               std::ranges::any_of(all->loops, [&](const Loop& l) { return outline->length < 0.45 * l.length; });
    }
};
class Stands { // each looked up once
  public:
    Stands(const Plates& plates, const Fit& fit) : m_plates(plates), m_fit(fit) {}
    const Stand& of(const Spot&);                  // of the plate that stands there
    std::array<Sides, 2> faces_round(const Spot&); // that belong to a weld there

  private:
    bool goes_on_in(const Spot&, int plate, const Side&);
    bool has_room(int plate, const Side&) const; // for a toe beside the other plate
    struct Cutting {
        Point3 on;
        Vector3 up;
        std::unique_ptr<Outline> outline;
        std::map<const Loop*, Stand> stands;
    };
    const Stand* above(const Spot&, const Side&); // null: the side doesn't reach up to there
    double covered(const Stand&, const Spot&, const Vector3& up) const;
    const Side* round_foot(const Spot&, const Vector3& up) const;

    Plates m_plates;
    Fit m_fit;
    std::map<std::pair<int, const Side*>, std::vector<Cutting>>
        m_known; // of which plate, above which side of the other
    Stand m_none{};
};
Corner CornerOf(const Runs& group, const Fit&); // for all of which one weld is due
} // namespace KYR::Weld::Needed
