// Which plate stands on the other one, and where its narrow ends are. In metres.
#pragma once
#include "weld/kinds/needed/outline.h"
#include "weld/kinds/needed/walk.h"
#include <map>
#include <memory>

namespace KYR::Weld::Needed {
struct Stand {                     // of a plate on the other
    const Loop* outline = nullptr; // null: the plate is too thin there
    const Outline* all = nullptr;  // that belongs to
    double covered = 0;            // as much of it rests there; metres

    bool lies() const { return covered > 0; }
    bool rests() const { return outline && covered > least(); }
    double least() const { // a long upright plate rests on one that is wider than its own edge
        return outline->is_upright && !outline->is_hole() ? std::min(0.05 * outline->length, 2.5 * outline->thickness)
                                                          : 0.6 * outline->length;
    }
    // A hole counts for the whole of the plate only where it is most of the foot, as in tubes and rings.
    bool is_at_small_hole() const {
        return outline && outline->is_hole() &&
               std::ranges::any_of(all->loops(), [&](const Loop& l) { return outline->length < 0.45 * l.length; });
    }
};
class Stands { // each looked up once
  public:
    Stands(const Skin& a, const Skin& b, const Fit& fit) : m_plates{&a, &b}, m_fit(fit) {}
    const Stand& of(const Spot&);                   // of the plate that stands there
    std::optional<int> low_side(const Spot&) const; // of that plate, below the rounding that the weld reaches
    // How thick the plate is whose narrow end the corner runs across. 0: it runs across none.
    double end_crossed(const Spot&, int plate) const;
    double end_crossed(const Spot&, const Loop* plate, double across = mostly) const;

  private:
    struct Cutting {
        Point3 on;
        Vector3 up;
        std::unique_ptr<Outline> outline;
        std::map<const Loop*, Stand> stands;
    };
    const Stand* above(const Spot&, int side); // null: the side doesn't reach up to there
    double covered(const Loop&, const Spot&, const Vector3& up) const;
    std::optional<int> round_foot(const Spot&, const Vector3& up) const;

    std::array<const Skin*, 2> m_plates;
    Fit m_fit;
    std::map<std::pair<int, int>, std::vector<Cutting>> m_known; // of which plate, above which face of the other
    Stand m_none{};
};
} // namespace KYR::Weld::Needed
