// What shared code asks of a kind of weld, in place of its name.
#pragma once
#include "weld/base/terms/kinds.h"
#include <cstdint>
#include <string>
#include <vector>

namespace KYR::Weld {
// New kinds count on from here. Below stand types of characteristics, which share the numbers of kinds.
constexpr int first_later_kind = 100;

// What shared code asks of a kind: the column `is` of the table. It compares no numbers, since part files keep those,
// and a new kind comes behind all others.
namespace Trait {
enum : std::uint64_t {
    point = 1ull << 0,        // a weld in one place
    custom = 1ull << 1,       // of these: the site names it
    joins_sheets = 1ull << 2, // of these: through all of its sheets
    has_groups = 1ull << 3,   // of these: the site may give groups of them an identifier
    resistance = 1ull << 4,   // of these: it has welding schedules
    aid = 1ull << 5,          // a datum or a measurement
    locator = 1ull << 6,      // a datum with a builder of its own
    in_opening = 1ull << 7,   // stands in a hole or slot
    round_axis = 1ull << 8,   // its faces lie round its axis
    fixed_axes = 1ull << 9,   // keeps the axes that it was given
    mark = 1ull << 10,        // a jointmark or one of its elements

    prefixed = 1ull << 11,   // its identifier has the site's prefix and a limit; else it is a bare number
    solid = 1ull << 12,      // a body between plates, which the finder can reconnect
    own_body = 1ull << 13,   // that stands for it without a set
    drawn_line = 1ull << 14, // is checked along its path, as a bead is
    generated = 1ull << 15,  // its faces are no faces of plates
    sought = 1ull << 16,     // counts where the potential welds of an assembly are searched
    cuts_plates = 1ull << 17,
    copy = 1ull << 18,     // of another weld
    modelled = 1ull << 19, // its body was made by somebody else, and its sides are in no order
    sorted_titles = 1ull << 20,
    needs_all_plates = 1ull << 21,
    faces_by_set = 1ull << 22,  // its connected parts are listed for each face set,
    faces_by_rule = 1ull << 23, // or for each rule of those

    grouped = 1ull << 24,      // the set of its command stands for it
    own_faces = 1ull << 25,    // the welds of one set need not lie on the same faces
    listed_welds = 1ull << 26, // a set of these is listed by its welds, not by their bodies
    counted = 1ull << 27,      // each says how many its command has made
    hides_links = 1ull << 28,  // in a set, from the user
    no_rollback = 1ull << 29,  // a set of these is edited as the part is
    no_reference_set = 1ull << 30,
    alone = 1ull << 31,    // stands for itself also among the members of other features
    promotes = 1ull << 32, // may take bodies that are promoted from components

    seen_as_curve = 1ull << 33, // a symbol points to the middle of its curve,
    seen_by_face = 1ull << 34,  // or to the first face of its body
    beside_sheet = 1ull << 35,  // is measured from beside its sheet

    fastener = 1ull << 36,          // a point that is turned as its thread is, whatever axes it has
    shown_as_cone = 1ull << 37,     // of points: by a solid that has one size,
    shown_as_cylinder = 1ull << 38, // or by one whose sizes may be given
    at_border = 1ull << 39,         // lies where its sheet ends
    over_hole = 1ull << 40          // may have a hole of its sheet below it
};
}
bool Is(int kind, std::uint64_t traits); // has one of them; false for a number that is no kind
inline bool IsPointWeld(int kind) { return Is(kind, Trait::point); }
std::vector<int> KindsThatAre(std::uint64_t traits); // in the order of their numbers
std::vector<int> AllKinds();
constexpr int usual_point = Kind::resistance_spot; // what a point counts as that belongs to no kind

struct KindWords {                  // how other parts of the program call a kind
    const char* member = "WELD_PT"; // the type name of the welds in a set of this kind
    const char* journal = "";       // the class of such a set in scripts; empty: that of any set
    const char* key = "";           // in the keys of the customer defaults
    const char* diameter = "";      // the end of the key for the size of its solid; empty: it has none
    const char* tolerance = "";     // the key of its tolerances by the number of sheets
    char menu = 0;                  // its letter in the keys of the menu
    int locator = -1;               // its number among the point locators of the customer defaults
    const char* label = "";         // in the menu, where the text of its type doesn't serve
};
const KindWords& WordsOf(int kind); // empty ones for a number that is no kind
struct CharacteristicsWords {
    std::string key{}, prefix{}; // of the customer default that lists them
};
CharacteristicsWords AskCharacteristicsOf(int kind); // empty ones for a kind that has none

bool HasTypeOfCharacteristics(int kind); // whose number is that of the kind
constexpr bool IsNamedSet(int kind) { return kind < Kind::fillet; }
namespace NamedSet {
inline constexpr int own_fillet = Kind::fillet; // a fillet weld that is known by the name of its set alone
}
} // namespace KYR::Weld
