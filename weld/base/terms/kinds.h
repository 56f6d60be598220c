// The kinds of weld objects: one table of all that is fixed for each kind.
#pragma once
#include "host/weld/generic.h"

namespace KYR::Weld {
namespace Kind { // as part files and scripts number them
enum : int {
    none = -1,
    fillet = 24, // below it the named sets
    groove,
    resistance_spot,
    arc_spot,
    clinch,
    dollop,
    weld_nut,
    weld_stud,
    custom_point1,
    custom_point5 = custom_point1 + 4,
    datum_surface,
    datum_pin,
    datum_custom1,
    datum_custom3 = datum_custom1 + 2,
    measurement_surface,
    measurement_hole,
    measurement_slot,
    measurement_stud,
    measurement_trim,
    measurement_hem,
    measurement_custom1,
    measurement_custom3 = measurement_custom1 + 2,
    user_defined,
    fill,
    bead,
    joint,
    plug_slot,
    edge_preparation,
    surface,
    jointmark, // and point mark
    transform, // a mirrored or translated weld
    count
};
} // namespace Kind

// Kinds 0 to 23: a feature set of the host that has the name of the kind, and ordinary features as its members.
namespace NamedSet {
enum : int { fillet, groove, edge, plug, slot, arc_spot, spot, seam, tape, bead, dollop, clinch, non_associative };
}
constexpr bool IsNamedSet(int kind, int named) { return kind == named || kind == named + NamedSet::non_associative; }
constexpr bool IsNamedSetOfPoints(int kind) {
    return IsNamedSet(kind, NamedSet::arc_spot) || IsNamedSet(kind, NamedSet::spot) ||
           IsNamedSet(kind, NamedSet::clinch);
}

struct WeldKind {
    int kind = Kind::none;
    std::string icon;        // of a feature set of this kind
    std::string keyword;     // the type name of such a set
    std::string namePrefix;  // of the names of new sets
    std::string setName;     // of a new set; mostly empty
    std::string typeText;    // the value of the attribute that AskTypeTitle names; empty: depends on the weld
    int characteristics = 0; // the type of their builder; 0: it has none
    DesignMetaData design;   // of its design feature; a text is empty when it depends on the weld
};
WeldKind AskKind(int kind); // from the fillet weld on; raises 875033 for another number

// Welds, datums and measurements are numbered, placed and named each by preferences of their own.
enum class Family { none, weld, datum, measurement };
inline constexpr Family families[] = {Family::weld, Family::datum, Family::measurement};
Family AskFamily(int kind);
struct FamilyWords {
    const char *name, *defaults; // "Datum"; how the customer defaults of the family begin: "Weld_Datum"
    const char* typeTitle;       // of the attribute that says of which kind an object is: "Datum Type"
    int category;                // under which its features are filed
};
const FamilyWords& WordsOf(Family); // of none those of welds
inline const char* AskTypeTitle(int kind) { return WordsOf(AskFamily(kind)).typeTitle; }
// Of older numbers that stand for five kinds: 0 groove, 1 fillet, 2 plug/slot, 3 bead, 4 fill.
DesignMetaData AskCpdInfoOfWeldCategory(int category);
} // namespace KYR::Weld

// Bit n stands for kind n, up to the fillet weld.
using QD_WELD_types_e = unsigned;
QD_WELD_types_e WELD__ask_feat_set_type(std::string_view name); // "SPOT_WELD" bit 6, "TAPE" 8; 0: no name of a weld set
std::string WELD__ask_feat_set_string(QD_WELD_types_e);         // the name of the lowest bit; empty: none

int WELDPT_get_weld_category(int kind); // 7 weld, 8 datum, 9 measurement, -1 none

// The automation numbers the kinds of sets from the fillet weld (0) to the last measurement (26).
int WELD_get_ja_feature_set_type_from_qd(int kind);
int WELD_get_qd_feature_set_type_from_ja(int type);
