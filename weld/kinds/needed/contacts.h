// Which sides of two plates lie on each other, and what these tell of the plates. In metres.
#pragma once
#include "weld/kinds/needed/plate.h"

namespace KYR::Weld::Needed {
struct Contact { // of two sides that lie on each other
    std::array<const Side*, 2> side;
    std::array<double, 2> length{};  // of either border there
    std::array<bool, 2> is_bottom{}; // of a hole, as for the head of a screw that is sunk there
    double share() const;            // of that border of which more lies there

    bool is_end(int k) const { return !is_bottom[k] && side[k]->is_end(); } // of its plate
    bool are_ends() const { return is_end(0) && is_end(1); }
    bool are_sides() const { return !is_end(0) && !is_end(1); }
    bool are_cut() const { // to each other: flat, as if sawn off
        return side[0]->is_flat && side[1]->is_flat && !is_bottom[0] && !is_bottom[1];
    }
    bool fit() const { // else they touch along a line, as the straight end of a lug a pipe
        return side[0]->is_flat || side[0]->is_hollow() != side[1]->is_hollow(); // as a pin in its bore
    }
};
class Contacts : public std::vector<Contact> {
  public:
    void Add(const Side&, const Side& other, double length, bool is_second);

    void TellBottoms(const Plates&); // once all are known

    struct Standing {           // the plate that rests on the other, if there is more of it than a scrap
        int plate = -1;         // none: they touch along a line only
        bool is_upright = true; // on its end, and doesn't lie there
    };
    Standing AskStanding(const Plates&) const;
    // With most of what lies on each other: plates that touch with some of their ends may lie on each other with a
    // side, as a frame does round a box.
    bool AreInLine() const;
    bool Rest() const { return std::ranges::any_of(*this, &Contact::fit); } // and don't only touch along a line
    tag_t AskScrew(const Plates&) const; // of which the head lies on the other plate; 0: neither
    bool AreBolted(const Plates&) const; // two holes or more go on in the other plate
};
} // namespace KYR::Weld::Needed
