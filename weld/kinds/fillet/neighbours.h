// What stands beside the plates of a fillet: further plates and groove welds, at which it ends, and other fillets,
// which fill a part of its joint already. All in metres, in the space of the weld's part.
#pragma once
#include "weld/base/plates/bystanders.h"
#include "weld/kinds/fillet/construction.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
struct BayClaim {                // of a weld, as it remembers
    std::array<tag_t, 2> ends{}; // the solids at its start and its end, as the assembly shows them; 0: none
    Point3 place;
    bool is_told() const { return ends[0] || ends[1]; }
};
struct Neighbours {
    std::vector<Neighbour> solids{};  // further plates and groove welds
    std::vector<Neighbour> fillets{}; // other ones
    tag_list outdated{};              // of these, bodies that still lie where their own plates have been
    std::vector<Neighbour> own{};     // what the weld, or its set, has been until now
    std::optional<Stretch> bay{};     // that the solids leave, while one of them is not loaded
    std::vector<BayClaim> claims{};   // its own, when that is told, then those of welds between the same faces
    std::vector<Stretch> filled{};    // in their place, as the weld remembers it
    bool is_looked_up = false;

    bool fill(const Point3& p) const { // the solids
        return std::ranges::any_of(solids, [&](const Neighbour& n) { return n.Holds(p); });
    }
};
// Those that come near the box. A weld that is defined anew looks around. One that is built again knows the solids at
// which its path ended, and looks around when one of them is gone.
Neighbours ask_neighbours(const Task&, const Box3&, std::size_t lines); // in which its plates meet
tag_list PlatesOf(const FILLWELD_appl_data_s&);                         // on which it lies, as the assembly shows them
Neighbours NeighboursOf(const tag_list& plates, const Box3&);           // that meet there; as they are now

bool IsGrooveWeld(const Neighbour&);
tag_list PlatesJoinedBy(const Neighbour& weld); // as the assembly shows them

// An edge of the root in parts that hardly turn, and what the weld takes up beside it. Its sections cost most on curved
// plates, so they are worked out where a neighbour comes near.
class Along {
  public:
    Along(const Rail& root, const SectionAt&, double leg); // the longer one; the function has to outlive it
    std::size_t Parts() const { return m_places.size() - 1; }
    const Section& At(std::size_t i) const; // where the i-th part starts, or the last one ends
    Box3 RoomOf(std::size_t part) const;    // the weld takes up none outside
    Box3 Room() const;

    Rail root;

  private:
    const SectionAt& m_section_at;
    double m_reach;
    std::vector<Point3> m_places;
    mutable std::vector<std::optional<Section>> m_sections;
};
// By lengths from the start of that edge: where the solid leaves no room for the weld,
std::vector<Stretch> blocked_by(const Neighbour& solid, const Along&);
// and where the other weld has the same root and lies on the same side of it.
std::vector<Stretch> filled_by(const Neighbour& fillet, const Along&);
} // namespace KYR::Weld::Fillet
