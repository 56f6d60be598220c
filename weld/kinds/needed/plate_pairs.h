// How the plates of a part meet, as far as fillets are concerned: which stand or lie on others, and the corners between
// them that are due for a weld.
#pragma once
#include "host/geometry/objects.h"
#include "host/jam/types.h"
#include "weld/kinds/fillet/record.h"

// Resting: with a face. InLine: edge to edge, as for a groove weld. Crossing: they run into each other. Apart: each of
// the two, or one of them, meets no plate, and this is the nearest. Bevelled: in line, with bevels or broken edges
// between their sides, so that no joint runs there. Mitred: tubes and profiles that meet round a corner, with flush
// walls.
JA_NEW_ENUM(KYR::Weld::Needed, Meeting, "QVOpen.Weld.PlatePairs.Meeting", Resting, InLine, AlongLine, InPoint, Crossing,
            Apart, Bevelled, Mitred)

// What is due in a corner. Hollow: no torch gets there. Line: nobody welds there unasked, as on a narrow side.
JA_NEW_ENUM(KYR::Weld::Needed, Due, "QVOpen.Weld.PlatePairs.Due", Fillet, Lap, Land, Hole, Line, Hollow)

namespace KYR::Weld::Needed {
struct Corner { // between faces that hang together
    tag_list side{}, ground{};
    Fillet::Place place{}; // its middle, and how long it is
    Due due = Due::Fillet;
    double wall = 0;       // how deep a groove goes: through the thinner one, or until a flare is filled for a leg
    tag_list long_sides{}; // that are worth a weld each, if none goes round them all
    tag_list toes{};       // on which the toes of these lie: on the rounding beyond a low side, else on the side

    template <class C, class F> static void members(C& c, const F& f) { JAM::each_member(c, f); }
};
struct PlatePair {
    tag_t plate = 0, other = 0; // when one rests on the other, it comes first
    Meeting meeting = Meeting::Resting;
    bool is_joined = false;                    // by any weld, or by bolts
    FILLWELD_joint type = FILLWELD_joint::tee; // lap for what lies there, such as a pad
    std::vector<Corner> corners{};             // that are open
    std::vector<Corner> grooves{};             // where a groove weld goes: in line, along a line, or round a corner
    std::vector<Corner> flares{};              // and a flared one, beside roundings
    std::vector<Corner> bevels{};              // and one that fills a modelled bevel below a standing plate
    bool comes_first = false;                  // of butt seams: others may end at this one
    bool leaves_corners = false;               // the outlines differ there: no weld goes round them
    tag_t screw = 0;                           // the one whose head lies on the other
    double gap = 0;                            // apart
    std::string fault{};                       // the kernel could not judge them, and nothing else is known
    std::vector<std::string> rules{};          // by which each of their corners was judged, where that is asked for

    template <class P, class F> static void members(P& p, const F& f) {
        JAM::each_member(p, f), f(p.comes_first, p.rules);
    }
};
// Of plates that the displayed part shows, without standard parts. What lies farther apart than the leg bridges doesn't
// meet.
std::vector<PlatePair> FindPlatePairs(const tag_list& plates, double leg);
// The same, but of those that have a welding joint only screws are told.
std::vector<PlatePair> FindPairsWithoutJoint(const tag_list& plates, double leg);
// Of these pairs, as they were found before the new welds, those beside one of them: what is open of their corners now.
std::vector<PlatePair> FindOpenBeside(const tag_list& welds, const std::vector<PlatePair>&, const tag_list& plates,
                                      double leg);
} // namespace KYR::Weld::Needed

JA_STRUCT(KYR::Weld::Needed::Corner, "QVOpen.Weld.PlatePairs.Corner", JA_FIELD("Side", side),
          JA_FIELD("Ground", ground), JA_FIELD("Place", place), JA_FIELD("Due", due), JA_FIELD("Wall", wall),
          JA_FIELD("LongSides", long_sides), JA_FIELD("Toes", toes))
JA_STRUCT(KYR::Weld::Needed::PlatePair, "QVOpen.Weld.PlatePairs.Pair", JA_FIELD("Plate", plate),
          JA_FIELD("Other", other), JA_FIELD("Meeting", meeting), JA_FIELD("IsJoined", is_joined),
          JA_FIELD("Type", type), JA_FIELD("Corners", corners), JA_FIELD("Grooves", grooves),
          JA_FIELD("Flares", flares), JA_FIELD("Bevels", bevels), JA_FIELD("LeavesCorners", leaves_corners),
          JA_FIELD("Screw", screw), JA_FIELD("Gap", gap), JA_FIELD("Fault", fault))
