// What stands beside the plates of a fillet: further plates and groove welds, at which it ends, and other fillets,
// which fill a part of its joint already. All in metres, in the space of the weld's part.
#pragma once
#include "weld/base/plates/bystanders.h"
#include "weld/kinds/fillet/construction.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
struct Neighbours {
    std::vector<Neighbour> solids{};  // further plates and groove welds
    std::vector<Neighbour> fillets{}; // other ones
    tag_list outdated{};              // of these, bodies that still lie where their own plates have been
    std::vector<Neighbour> own{};     // what the weld, or its set, has been until now
    std::optional<Stretch> bay{};     // that the solids leave, while one of them is not loaded
    std::vector<Stretch> filled{};    // in their place, as the weld remembers it
    bool is_looked_up = false;

    bool fill(const Point3& p) const { // the solids
        return std::ranges::any_of(solids, [&](const Neighbour& n) { return n.Holds(p); });
    }
};
// Those that come near the box. A weld that is defined anew looks around. One that is built again knows the solids at
// which its path ended, and looks around when one of them is gone.
Neighbours ask_neighbours(const Task&, const Box3&, std::size_t lines); // in which its plates meet
Neighbours NeighboursOf(const tag_list& plates, const Box3&);           // that meet there; as they are now

bool IsGrooveWeld(const Neighbour&);
tag_list PlatesJoinedBy(const Neighbour& weld); // as the assembly shows them

struct Along { // an edge of the root, and what the weld takes up beside it
    Rail root;
    std::vector<Section> sections; // from its start to its end
};
// By lengths from the start of that edge: where the solid leaves no room for the weld,
std::vector<Stretch> blocked_by(const Neighbour& solid, const Along&);
// and where the other weld has the same root and lies on the same side of it.
std::vector<Stretch> filled_by(const Neighbour& fillet, const Along&);
} // namespace KYR::Weld::Fillet
