// The table of weld kinds, and the questions that it answers.
#include "weld/base/terms/kinds.h"
#include "host/feature/categories.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "host/weld/iweldannutils.h"
#include "weld/base/terms/enumerations.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/traits.h"
#include <bit>
#include <fmt/format.h>
#include <map>

namespace KYR::Weld {
namespace {
// Describes each weld kind from the fillet weld on by one constant row, and answers from it how
// the kind is named, which traits it has, and which numbers annotations and scripts use for it.
// row_of computes the place of a row from the number of the kind instead of searching, so the
// order of the rows is checked when the code is built. Questions in the other direction, from a
// text to a kind, walk through the rows. The named sets numbered below the fillet weld have no
// rows; their names come from name_of_set. For an unknown number AskKind raises an error, while
// the other lookups give an empty or neutral answer.
struct Row {
    int kind;
    const char *icon = "sphere", *set = "", *name_prefix = "", *set_name = "", *type_text = ""; // see WeldKind
    const char* script_type = ""; // in WeldFeatureSetType; a point without it goes by its type_text
    std::uint64_t is = 0;
    KindWords words{};
    struct {
        const char *implementation = "", *prefix = "", *specialization = "", *characteristics = "";
    } design{};
    struct {
        const char *prefix = "", *key = ""; // see AskCharacteristicsOf; without a key it follows from the words
    } characteristics{};
    struct {
        int number = Ann::no_form;
        const char* text = ""; // that the type of such a weld holds; empty: its type_text
    } form{};                  // as annotations number what is no point
};
using namespace Trait;
// A row that needs only some of these bits lists them itself, as the fillet weld does, which is
// not prefixed. Asking Is for in_set is true as soon as one of the three is there.
constexpr std::uint64_t in_set = prefixed | hides_links | no_rollback; // of points, datums and measurements
constexpr char of_points[] = "QVOpen.Weld.WeldPoint";

// The row has no type_text, because AskKind composes that text from the key and a configured name;
// the script_type therefore has to be given. The locators 0 to 5 belong to the ordinary points, so
// that Custom1 gets 6 and Custom2 gets 7.
constexpr Row custom_point(int kind, const char* key, const char* type, const char* tolerance, char menu,
                           const char* prefix) {
    return {.kind = kind,
            .name_prefix = key,
            .script_type = type,
            .is = point | custom | joins_sheets | has_groups | in_set,
            .words = {.journal = of_points,
                      .key = key,
                      .diameter = "_SolidDiameter",
                      .tolerance = tolerance,
                      .menu = menu,
                      .locator = kind - Kind::custom_point1 + 6},
            .design = {"PdmResistanceWeld", "", "Resistance Weld"},
            .characteristics = {prefix}};
}
// One name serves as the prefix of names and as the type text by which row_of_type_text finds the
// kind again. The key may repeat between families: "Custom1" also occurs among points and
// measurements, and AskCharacteristicsOf puts the words of the family in front of it.
constexpr Row datum(int kind, int form, const char* set, const char* name, const char* key, const char* type,
                    std::uint64_t is = 0) {
    // The traits passed in come on top of aid and in_set, so callers name only what is special
    // about the kind.
    return {.kind = kind,
            .set = set,
            .name_prefix = name,
            .type_text = name,
            .script_type = type,
            .is = is | aid | in_set,
            .words = {.journal = of_points, .key = key, .diameter = "_SolidDiameter"},
            .form = {form}};
}
// This is a pointer to the function, and default arguments do not carry over to it: rows made
// through it have to pass their traits even when these are 0, as the custom measurements do.
constexpr auto measurement = datum; // which differ by their family

// In the order of the numbers, from the fillet weld on.
constexpr Row rows[] = {
    {.kind = Kind::fillet,
     .icon = "weld_fillet",
     .set = "FILLET_FEATURE",
     .name_prefix = "Fillet Weld",
     .script_type = "FilletWeld",
     .is = solid | generated | needs_all_plates | faces_by_set | grouped | listed_welds | counted | hides_links |
           no_rollback,
     .words = {.member = "FILLET_WELD", .journal = "QVOpen.Weld.Fillet"},
     .design = {"PdmArcFilletWeld", "ArcFilletWeld", "Arc Fillet Weld", "Weld_FilletCharacteristics"},
     .characteristics = {"FILT:"},
     .form = {106, "Fillet"}},
    {.kind = Kind::groove,
     .icon = "weld_groove",
     .set = "GROOVE_FEATURE",
     .name_prefix = "Groove Weld",
     .script_type = "GrooveWeld",
     .is = solid | generated | sought | cuts_plates | needs_all_plates | grouped | listed_welds | counted | no_rollback,
     .words = {.member = "WELD_GROOVE", .journal = "QVOpen.Weld.WeldGroove"},
     .design = {"PdmArcGrooveWeld", "ArcGrooveWeld", "Arc Groove Weld", "Weld_GrooveCharacteristics"},
     .characteristics = {"GRVE:"},
     .form = {105, "Groove"}},
    {.kind = Kind::resistance_spot,
     .icon = "weld_resistance_spot",
     .set = "RESISTANCE_SPOT_FEATURE",
     .name_prefix = "Spot Weld",
     .type_text = "Resistance Spot",
     .is = point | resistance | joins_sheets | in_set,
     .words = {.journal = of_points, .key = "ResSpot", .tolerance = "Weld_ResSpotTolerance", .menu = 'a', .locator = 0},
     .design = {"PdmResistanceWeld", "ResistanceWeld", "Resistance Weld"},
     .characteristics = {"SPOT_", "Weld_ResSpotCharacteristics"}},
    {.kind = Kind::arc_spot,
     .icon = "weld_arcspot",
     .set = "ARC_SPOT_FEATURE",
     .name_prefix = "Arc Spot Weld",
     .type_text = "Arc Spot",
     .is = point | joins_sheets | in_set,
     .words = {.journal = of_points, .key = "ArcSpot", .tolerance = "Weld_ArcSpotTolerance", .menu = 'b', .locator = 1},
     .design = {"PdmArcSpotWeld", "ArcSpotWeld", "Arc Spot Weld"},
     .characteristics = {"ASPT:", "Weld_ArcSpotCharacteristics"}},
    {.kind = Kind::clinch,
     .icon = "weld_clinch",
     .set = "CLINCH_FEATURE",
     .name_prefix = "Clinch Weld",
     .type_text = "Clinch",
     .is = point | joins_sheets | shown_as_cylinder | in_set,
     .words = {.journal = of_points,
               .key = "Clinch",
               .diameter = "_CylinderDiameter",
               .menu = 'd',
               .locator = 3,
               .label = "##03Clinch"},
     .design = {"PdmMechanicalClinch", "MechanicalClinch", "Mechanical Clinch"},
     .characteristics = {"CLNH:", "Weld_ClinchCharacteristics"}},
    {.kind = Kind::dollop,
     .icon = "tube_dollops",
     .set = "DOLLOP_FEATURE",
     .name_prefix = "Dollop Weld",
     .type_text = "Dollop",
     .is = point | shown_as_cone | in_set,
     .words = {.journal = of_points, .key = "Dollop", .diameter = "_ConeDiameter", .menu = 'c', .locator = 2},
     .design = {"PdmAdhesiveDollop", "AdhesiveDollop", "Adhesive Dollop"},
     .characteristics = {"DOLP:", "Weld_DollopCharacteristics"}},
    {.kind = Kind::weld_nut,
     .icon = "weld_resistance_spot",
     .set = "WELDNUT_FEATURE",
     .name_prefix = "Weld Nut",
     .type_text = "Weld Nut",
     .is = point | fastener | over_hole | has_groups | in_set,
     .words = {.journal = of_points, .key = "WeldNut", .menu = 'e', .locator = 4},
     .design = {"PdmWeldNut", "WeldNut", "Weld Nut"},
     .characteristics = {"WNUT:"}},
    {.kind = Kind::weld_stud,
     .icon = "weld_resistance_spot",
     .set = "WELDSTUD_FEATURE",
     .name_prefix = "Weld Stud",
     .type_text = "Weld Stud",
     .is = point | fastener | has_groups | in_set,
     .words = {.journal = of_points, .key = "WeldStud", .menu = 'f', .locator = 5},
     .design = {"PdmWeldStud", "WeldStud", "Weld Stud"},
     .characteristics = {"STUD:"}},
    custom_point(Kind::custom_point1, "Custom1", "Custom1Point", "Weld_Custom1WeldPoints_Tolerance", 'g', "CUST1:"),
    custom_point(Kind::custom_point1 + 1, "Custom2", "Custom2Point", "Weld_Custom2WeldPoints_Tolerance", 'h', "CUST2:"),
    custom_point(Kind::custom_point1 + 2, "Custom3", "Custom3Point", "Weld_Custom3WeldPoints_Tolerance", 'i', "CUST3:"),
    custom_point(Kind::custom_point1 + 3, "Custom4", "Custom4Point", "Weld_Custom4WeldPoints_Tolerance", 'j', "CUST4:"),
    custom_point(Kind::custom_point5, "Custom5", "Custom5Point", "Weld_Custom5WeldPoints_Tolerance", 'k', "CUST5:"),
    {.kind = Kind::datum_surface,
     .set = "DATUM_SURFACE_FEATURE",
     .name_prefix = "Datum Surface",
     .type_text = "Datum Surface",
     .script_type = "BiwDatumSurface",
     .is = aid | locator | round_axis | in_set,
     .words = {.journal = of_points, .key = "Surface", .diameter = "_SolidDiameter"},
     .design = {"PdmWeldSurfaceDatum", "BIW_Locator", "Surface Datum"},
     .form = {118}},
    {.kind = Kind::datum_pin,
     .set = "DATUM_PIN_FEATURE",
     .name_prefix = "Datum Pin",
     .type_text = "Datum Pin",
     .script_type = "BiwDatumPin",
     .is = aid | locator | in_opening | in_set,
     .words = {.journal = of_points, .key = "Pin", .diameter = "_SolidDiameter"},
     .design = {"PdmWeldPinDatum", "BIW_Locator", "Pin Datum"},
     .form = {119}},
    datum(Kind::datum_custom1, 120, "DATUM_CUSTOM1_FEATURE", "Datum Custom1", "Custom1", "BiwDatumCustomer1"),
    datum(Kind::datum_custom1 + 1, 121, "DATUM_CUSTOM2_FEATURE", "Datum Custom2", "Custom2", "BiwDatumCustomer2"),
    datum(Kind::datum_custom3, 122, "DATUM_CUSTOM3_FEATURE", "Datum Custom3", "Custom3", "BiwDatumCustomer3"),
    measurement(Kind::measurement_surface, 123, "MEASUREMENT_SURFACE_FEATURE", "Measurement Surface", "Surface",
                "BiwMeasurementSurface", round_axis),
    measurement(Kind::measurement_hole, 124, "MEASUREMENT_HOLE_FEATURE", "Measurement Hole", "Hole",
                "BiwMeasurementHole", in_opening),
    measurement(Kind::measurement_slot, 126, "MEASUREMENT_SLOT_FEATURE", "Measurement Slot", "Slot",
                "BiwMeasurementSlot", in_opening),
    measurement(Kind::measurement_stud, 125, "MEASUREMENT_STUD_FEATURE", "Measurement Stud", "Stud",
                "BiwMeasurementStud", round_axis),
    measurement(Kind::measurement_trim, 127, "MEASUREMENT_TRIM_FEATURE", "Measurement Trim", "Trim",
                "BiwMeasurementTrim", fixed_axes | at_border),
    measurement(Kind::measurement_hem, 128, "MEASUREMENT_HEM_FEATURE", "Measurement Hem", "Hem", "BiwMeasurementHem",
                beside_sheet),
    measurement(Kind::measurement_custom1, 129, "MEASUREMENT_CUSTOM1_FEATURE", "Measurement Custom1", "Custom1",
                "BiwMeasurementCustomer1", 0),
    measurement(Kind::measurement_custom1 + 1, 130, "MEASUREMENT_CUSTOM2_FEATURE", "Measurement Custom2", "Custom2",
                "BiwMeasurementCustomer2", 0),
    measurement(Kind::measurement_custom3, 131, "MEASUREMENT_CUSTOM3_FEATURE", "Measurement Custom3", "Custom3",
                "BiwMeasurementCustomer3", 0),
    {.kind = Kind::user_defined,
     .icon = "weld_fillet",
     .set = "USER_DEFINED_WELD",
     .name_prefix = "User Defined Weld",
     .type_text = "User Defined",
     .is = solid | seen_by_face | sought | modelled | grouped | own_faces | in_set,
     .words = {.member = "USER_DEFINED_WELD", .journal = "QVOpen.Weld.UserDefinedWeld"},
     .design = {.prefix = "UserDefinedWeld"},
     .characteristics = {"", "Weld_UserDefined_Characteristics"},
     .form = {107}},
    {.kind = Kind::fill,
     .icon = "rapid_surfacing",
     .set = "WELD_FILL",
     .name_prefix = "Fill",
     .set_name = "Fill Feature",
     .is = solid | faces_by_rule | grouped | listed_welds | in_set | sorted_titles,
     .words = {.member = "WELD_FILL", .journal = "QVOpen.Weld.Fill"},
     .design = {"PdmAdhesiveFill", "AdhesiveFill", "Adhesive Fill", "Weld_FillCharacteristics"},
     .form = {108, "Fill"}},
    {.kind = Kind::bead,
     .icon = "bead",
     .set = "WELD_BEAD",
     .name_prefix = "Bead Feature",
     .type_text = "Bead",
     .is = solid | seen_by_face | drawn_line | faces_by_rule | grouped | own_faces | listed_welds | prefixed,
     .words = {.member = "WELD_BEAD", .journal = "QVOpen.Weld.WeldBead"},
     .design = {"PdmAdhesiveBead", "AdhesiveBeadWeld", "Adhesive Bead", "Weld_BeadCharacteristics"},
     .form = {109}},
    {.kind = Kind::joint,
     .icon = "edge_face_connection",
     .set = "Joint",
     .name_prefix = "Joint Feature",
     .is = own_body | promotes | seen_as_curve,
     .characteristics = {"", "Weld_JointCharacteristics"},
     .form = {110, "Joint"}},
    {.kind = Kind::plug_slot,
     .icon = "weld_plug_slot",
     .set = "PLUGSLOT_FEATURE",
     .name_prefix = "PlugSlot Feature",
     .is = solid | seen_by_face | alone | own_body | needs_all_plates | faces_by_set | sorted_titles | no_reference_set,
     .design = {"PdmArcPlugSlotWeld", "ArcPlugSlotWeld", "Arc PlugSlot Weld", "Weld_PlugSlotCharacteristics"},
     .form = {113, "PlugSlot"}},
    {.kind = Kind::edge_preparation,
     .icon = "corner_chamfered",
     .set = "Edge Prep",
     .name_prefix = "Weld Preparation Feature"},
    {.kind = Kind::surface,
     .icon = "n_sided",
     .set = "Surface Weld",
     .name_prefix = "Surface Weld Feature",
     .is = seen_as_curve,
     .design = {"PdmSurfaceWeld", "", "Surface Weld"},
     .form = {114, "Surface"}},
    {.kind = Kind::jointmark,
     .icon = "weld_resistance_spot",
     .set = "Joint Mark",
     .name_prefix = "Joint Mark Feature",
     .type_text = "Jointmark",
     .is = mark,
     .form = {115}},
    {.kind = Kind::transform,
     .icon = "", // is described by the weld that it was made from
     .is = solid | seen_by_face | alone | drawn_line | generated | sought | copy},
};
// clang-format on
constexpr bool is_in_order() {
    // The numbers of the kinds have a gap, and this is the place in the table where the second
    // range begins. If it were 30, the row at place 29 would hold the last number before
    // Kind::count, and the row at place 30 would hold first_later_kind.
    constexpr std::size_t first_later = Kind::count - Kind::fillet;
    for (std::size_t i = 0; i < std::size(rows); ++i)
        if (const int place = static_cast<int>(i);
            rows[i].kind != (i < first_later ? Kind::fillet + place : first_later_kind + place - int{first_later}))
            return false;
    // The loop would also accept a table that ends too early, so the first range has to be
    // complete as well.
    return std::size(rows) >= first_later;
}
// row_of indexes without looking at the number in the row. A row in the wrong place would give one
// kind the words and traits of another, so it stops the build instead.
static_assert(is_in_order(), "Each kind has its row, at the place of its number");

// Both ends belong to the range, which is why callers pass a count less one.
constexpr bool within(int kind, int first, int last) { return first <= kind && kind <= last; }
// Joins the two ranges of numbers to one run of places: the fillet weld gets 0, and
// first_later_kind gets the place right behind the last number below Kind::count. Named sets come
// out negative and give null. The returned row lives as long as the program.
const Row* row_of(int kind) {
    const int place =
        kind >= first_later_kind ? kind - first_later_kind + Kind::count - Kind::fillet : kind - Kind::fillet;
    // The gap has to be refused before the place is used. Kind::count itself would otherwise get
    // the place of first_later_kind and pass for that kind.
    return kind >= Kind::count && kind < first_later_kind ? nullptr
           : within(place, 0, std::ssize(rows) - 1)       ? &rows[place]
                                                          : nullptr;
}

// Named sets: the twelve kinds, the same without associativity, and a fillet weld of its own.
constexpr const char* named_sets[] = {"FILLET", "GROOVE", "EDGE", "PLUG", "SLOT",   "ARC_SPOT",
                                      "SPOT",   "SEAM",   "TAPE", "BEAD", "DOLLOP", "CLINCH"};
// The number has to lie from 0 to Kind::fillet, which both callers see to. The remainder picks the
// name and the half tells the associativity: 1 gives "GROOVE_WELD", and NamedSet::non_associative
// + 1 gives "GROOVE_WELD_NON_ASSOCIATIVE". The fillet weld is taken out first, since it follows
// the two halves and its name is built the other way round.
std::string name_of_set(int kind, const char* behind = "_WELD") {
    if (kind == Kind::fillet) return "WELD_FILLET";
    return std::string(named_sets[kind % NamedSet::non_associative]) + behind +
           (kind < NamedSet::non_associative ? "" : "_NON_ASSOCIATIVE");
}
} // namespace

// One of the given traits is enough; to require several, ask for them one by one. An unknown
// number has no traits, which makes this question usable on named sets.
bool Is(int kind, std::uint64_t traits) {
    const Row* row = row_of(kind);
    return row && row->is & traits;
}
// As in Is, one matching trait suffices. The kinds come in ascending order, on which callers that
// take the first match depend.
std::vector<int> KindsThatAre(std::uint64_t traits) {
    std::vector<int> kinds;
    for (const Row& r : rows)
        if (r.is & traits) kinds.push_back(r.kind);
    return kinds;
}
// Named sets do not appear, for they have no rows.
std::vector<int> AllKinds() { return each(rows, &Row::kind); }
// Takes the first of three sources: a key in the row, the characteristics of the design, or a key
// built from the words. The spot weld has its own key, and the fillet weld uses
// "Weld_FilletCharacteristics" of its design. The weld nut has neither and gets
// "Weld_WeldNutWeldPoints_Characteristics"; the pin datum gets "Weld_DatumPin_Characteristics".
CharacteristicsWords AskCharacteristicsOf(int kind) {
    const Row* r = row_of(kind);
    if (!r) return {};
    // The row holds the prefix first, whereas the answer begins with the key.
    const auto& [prefix, key] = r->characteristics;
    if (*key) return {key, prefix};
    if (*r->design.characteristics) return {r->design.characteristics, prefix};
    // Only points and aids follow the pattern of names below; for others, such as the jointmark,
    // the answer stays empty.
    if (!(r->is & (point | aid))) return {};
    const std::string own = WordsOf(AskFamily(kind)).defaults + std::string(r->words.key);
    return {own + (r->is & point ? "WeldPoints_Characteristics" : "_Characteristics"), prefix};
}
// The empty words are static because a reference to them is returned.
const KindWords& WordsOf(int kind) {
    static constexpr KindWords none{.member = ""};
    const Row* row = row_of(kind);
    return row ? row->words : none;
}

// Copies the row, then completes what a constant table cannot hold: composed names and the names
// that are configured for custom points. A number without a row raises, and that includes the
// named sets below the fillet weld; ask Is or AskFamily where the number may be one of these.
WeldKind AskKind(int kind) {
    const Row* row = row_of(kind);
    if (!row) ERROR_raise(Fault::not_a_feature, "There is no weld kind " + std::to_string(kind) + ".");
    const Row& r = *row;
    // The number of the kind goes in twice, the second time as the number of its characteristics,
    // which a few kinds replace further down.
    WeldKind out{
        kind,       r.icon,
        r.set,      r.name_prefix,
        r.set_name, r.type_text,
        kind,       {r.design.implementation, r.design.prefix, r.design.specialization, r.design.characteristics}};
    // "PdmWeldNut" becomes "KYR::Weld::PdmWeldNutDesignFeatureImplementation". A kind without an
    // implementation has to keep the empty text, which would otherwise turn into a name made of
    // the wrapping alone.
    if (!out.design.implementation.empty())
        out.design.implementation = "KYR::Weld::" + out.design.implementation + "DesignFeatureImplementation";
    const std::string locator = "Weld_PointLocatorCustom" + std::to_string(r.words.locator);
    // Zero is a valid locator, that of the spot weld. This replaces the characteristics of the
    // design in the answer only; AskCharacteristicsOf reads the row and does not see it.
    if (r.words.locator >= 0) out.design.characteristics = locator + "_Characteristics";
    if (kind == Kind::edge_preparation || kind == Kind::transform) out.characteristics = 0;
    if (kind == Kind::surface) out.characteristics = 81;
    if (kind == Kind::jointmark) out.characteristics = 83;

    // With the configured name "Rivet", Custom1 gets the set name "RIVET", the keyword 'CUSTOM1
    // "RIVET"' and the type text 'Custom1 "RIVET"'. The type text keeps the key as it is written
    // in the row, because PointOfTypeText looks for it with regard to case.
    if (r.is & custom) {
        const std::string key = r.words.key;
        out.setName = STR_make_uc(PMAN_ask_string("Weld_" + key + "WeldPoints_JointName"));
        out.keyword = STR_make_uc(key) + " \"" + out.setName + '"';
        out.typeText = key + " \"" + out.setName + '"';
        out.design.prefix = PMAN_ask_string(locator + "_Name");
    }
    return out;
}

// Datums and measurements are told by their range of numbers alone, so a new one has to be
// numbered inside the range of its family. What remains is a weld, named sets and the jointmark
// included, except for the four kinds listed here and numbers that no kind has.
Family AskFamily(int kind) {
    if (within(kind, Kind::datum_surface, Kind::datum_custom3)) return Family::datum;
    if (within(kind, Kind::measurement_surface, Kind::measurement_custom3)) return Family::measurement;
    switch (kind) {
    case Kind::joint:
    case Kind::edge_preparation:
    case Kind::surface:
    case Kind::transform:
        return Family::none;
    default:
        // Named sets have no row but count as welds, hence the range beside the lookup.
        return within(kind, 0, Kind::count - 1) || row_of(kind) ? Family::weld : Family::none;
    }
}
// Named sets are included. The second test admits points whose numbers lie outside the range.
bool HasTypeOfCharacteristics(int kind) { return within(kind, 0, Kind::measurement_custom3) || IsPointWeld(kind); }
// Family::none gets the words of welds, not empty ones. Where that matters, the family has to be
// tested first, as WELDPT_get_weld_category does.
const FamilyWords& WordsOf(Family family) {
    static constexpr FamilyWords weld{"Weld", "Weld_", Title::weld_type, FeatureCategory::weld},
        datum{"Datum", "Weld_Datum", Title::datum_type, FeatureCategory::datum},
        measurement{"Measurement", "Weld_Measurement", Title::measurement_type, FeatureCategory::measurement};
    return family == Family::datum ? datum : family == Family::measurement ? measurement : weld;
}
// Finds the kind whose text is contained in the given one, in whatever case, and prefers the
// longest. "Jointmark" first meets "Joint" with 5 letters, then its own row with 9, which replaces
// it; for "Fillet" the later "Fill" is too short to count. Of equally long texts the first row
// wins.
static const Row* row_of_type_text(std::string_view title, const std::string& text) {
    const std::string type = STR_make_uc(text);
    std::size_t longest = 0; // "Fillet" also holds "Fill", and "Jointmark" "Joint"
    const Row* row = nullptr;
    for (const Row& r : rows) {
        const std::string own = STR_make_uc(*r.form.text ? r.form.text : r.type_text);
        // Starting from a longest of 0 also shuts out an empty text, which every string contains.
        // The title has to match exactly, and it keeps "Surface" of the surface weld apart from
        // "Datum Surface". Points have no form and are passed over.
        if (r.form.number == Ann::no_form || own.size() <= longest || title != AskTypeTitle(r.kind)) continue;
        if (type.find(own) == type.npos) continue;
        longest = own.size();
        row = &r;
    }
    return row;
}
int FormOfTypeText(std::string_view title, const std::string& text) {
    const Row* row = row_of_type_text(title, text);
    return row ? row->form.number : Ann::no_form;
}
// Asks under the title of welds alone, so a row with another type title cannot match.
int KindOfTypeText(const std::string& text) {
    const Row* row = row_of_type_text(Title::weld_type, text);
    return row ? row->kind : Kind::none;
}
// The place in the array is the category, in an order other than that of the table: 0 is the
// groove weld and 3 the bead. Numbers outside 0 to 4 get the data of the fillet weld.
DesignMetaData AskCpdInfoOfWeldCategory(int category) {
    constexpr int kinds[] = {Kind::groove, Kind::fillet, Kind::plug_slot, Kind::bead, Kind::fill};
    return AskKind(within(category, 0, 4) ? kinds[category] : Kind::fillet).design;
}
} // namespace KYR::Weld

using namespace KYR;
using namespace KYR::Weld;

// Gives one bit per named set, at the place of its number, so that sets can be combined in one
// value. The table is built at the first call and kept. An unknown name gives 0, which is no set.
QD_WELD_types_e WELD__ask_feat_set_type(std::string_view name) {
    static const auto known = [] {
        std::map<std::string, QD_WELD_types_e, std::less<>> names;
        for (int kind = 0; kind <= Kind::fillet; ++kind) {
            names[name_of_set(kind)] = 1u << kind;
            // From the tape on, the sets also go by their bare names: "TAPE" and "TAPE_WELD" give
            // the same bit.
            if (kind % NamedSet::non_associative >= NamedSet::tape) names[name_of_set(kind, "")] = 1u << kind;
        }
        return names;
    }();
    const auto found = known.find(name);
    return found == known.end() ? 0 : found->second;
}
// Names only the lowest set: for the bits 1 and 2 together it gives "GROOVE_WELD". With no bit
// set, the count of zeros is the width of the type, which lies above Kind::fillet and gives an
// empty text. Bare names do not come back; "TAPE" returns as "TAPE_WELD".
std::string WELD__ask_feat_set_string(QD_WELD_types_e types) {
    const int lowest = std::countr_zero(types);
    return lowest <= Kind::fillet ? name_of_set(lowest) : "";
}

// Writes the members as "FilletWeld = 0, GrooveWeld = 1, ResistanceSpot = 2" and so on, in the
// order of the table.
std::string KYR::WeldJA::MembersOfFeatureSetType() {
    std::string members;
    for (const Row& r : rows) {
        // Blanks go because a member has to be one word: "Arc Spot" becomes "ArcSpot". Kinds that
        // end up without a name, such as the bead, are left out; their number would be that of the
        // usual point and appear twice.
        std::string name = !*r.script_type && r.is & point ? r.type_text : r.script_type;
        std::erase(name, ' ');
        if (!name.empty())
            members += fmt::format("{}{} = {}", members.empty() ? "" : ", ", name,
                                   WELD_get_ja_feature_set_type_from_qd(r.kind));
    }
    return members;
}

// Named sets and the jointmark are excluded by hand, as AskFamily takes both for welds. Without
// the test for none, the joint would get the category of welds from WordsOf.
int WELDPT_get_weld_category(int kind) {
    const Family family = AskFamily(kind);
    const bool has_none = family == Family::none || kind < Kind::fillet || kind == Kind::jointmark;
    return has_none ? -1 : WordsOf(family).category;
}

// Scripts count from 0 at the fillet weld, so the groove weld is 1. Later points keep their
// numbers and have to be tested first, or they would fall out of the range. Kinds that scripts do
// not know get the number of the usual point.
int WELD_get_ja_feature_set_type_from_qd(int kind) {
    if (kind >= first_later_kind && IsPointWeld(kind)) return kind;
    return within(kind, Kind::fillet, Kind::measurement_custom3) ? kind - Kind::fillet : usual_point - Kind::fillet;
}
// Undoes the function above for the kinds it tells apart: 1 becomes the groove weld again. A bead
// went out as the usual point and comes back as that, and so does a number out of range, such as
// -1.
int WELD_get_qd_feature_set_type_from_ja(int type) {
    if (type >= first_later_kind && IsPointWeld(type)) return type;
    return within(type, 0, Kind::measurement_custom3 - Kind::fillet) ? type + Kind::fillet : usual_point;
}
