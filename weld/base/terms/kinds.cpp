// The table of weld kinds, and the questions that it answers.
#include "weld/base/terms/kinds.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "weld/base/terms/categories.h"
#include "weld/base/terms/titles.h"
#include <array>
#include <bit>

namespace KYR::Weld {
namespace {
struct Row {
    const char *icon, *keyword, *name_prefix, *set_name, *type_text;
    struct {
        const char *implementation, *prefix, *specialization, *characteristics;
    } design;
};
// clang-format off
constexpr Row rows[] = { // from the fillet weld on
    {"weld_fillet", "FILLET_FEATURE", "Fillet Weld", "", "",
     {"PdmArcFilletWeld", "ArcFilletWeld", "Arc Fillet Weld", "Weld_FilletCharacteristics"}},
    {"weld_groove", "GROOVE_FEATURE", "Groove Weld", "", "",
     {"PdmArcGrooveWeld", "ArcGrooveWeld", "Arc Groove Weld", "Weld_GrooveCharacteristics"}},
    {"weld_resistance_spot", "RESISTANCE_SPOT_FEATURE", "Spot Weld", "", "Resistance Spot",
     {"PdmResistanceWeld", "ResistanceWeld", "Resistance Weld", "Weld_PointLocatorCustom0_Characteristics"}},
    {"weld_arcspot", "ARC_SPOT_FEATURE", "Arc Spot Weld", "", "Arc Spot",
     {"PdmArcSpotWeld", "ArcSpotWeld", "Arc Spot Weld", "Weld_PointLocatorCustom1_Characteristics"}},
    {"weld_clinch", "CLINCH_FEATURE", "Clinch Weld", "", "Clinch",
     {"PdmMechanicalClinch", "MechanicalClinch", "Mechanical Clinch", "Weld_PointLocatorCustom3_Characteristics"}},
    {"tube_dollops", "DOLLOP_FEATURE", "Dollop Weld", "", "Dollop",
     {"PdmAdhesiveDollop", "AdhesiveDollop", "Adhesive Dollop", "Weld_PointLocatorCustom2_Characteristics"}},
    {"weld_resistance_spot", "WELDNUT_FEATURE", "Weld Nut", "", "Weld Nut",
     {"PdmWeldNut", "WeldNut", "Weld Nut", "Weld_PointLocatorCustom4_Characteristics"}},
    {"weld_resistance_spot", "WELDSTUD_FEATURE", "Weld Stud", "", "Weld Stud",
     {"PdmWeldStud", "WeldStud", "Weld Stud", "Weld_PointLocatorCustom5_Characteristics"}},
    // The custom points take their names from the customer defaults.
    {"sphere", "", "Custom1", "", "", {"PdmResistanceWeld", "", "Resistance Weld", "Weld_PointLocatorCustom6_Characteristics"}},
    {"sphere", "", "Custom2", "", "", {"PdmResistanceWeld", "", "Resistance Weld", "Weld_PointLocatorCustom7_Characteristics"}},
    {"sphere", "", "Custom3", "", "", {"PdmResistanceWeld", "", "Resistance Weld", "Weld_PointLocatorCustom8_Characteristics"}},
    {"sphere", "", "Custom4", "", "", {"PdmResistanceWeld", "", "Resistance Weld", "Weld_PointLocatorCustom9_Characteristics"}},
    {"sphere", "", "Custom5", "", "", {"PdmResistanceWeld", "", "Resistance Weld", "Weld_PointLocatorCustom10_Characteristics"}},
    {"sphere", "DATUM_SURFACE_FEATURE", "Datum Surface", "", "Datum Surface", {"PdmWeldSurfaceDatum", "BIW_Locator", "Surface Datum", ""}},
    {"sphere", "DATUM_PIN_FEATURE", "Datum Pin", "", "Datum Pin", {"PdmWeldPinDatum", "BIW_Locator", "Pin Datum", ""}},
    {"sphere", "DATUM_CUSTOM1_FEATURE", "Datum Custom1", "", "Datum Custom1", {}},
    {"sphere", "DATUM_CUSTOM2_FEATURE", "Datum Custom2", "", "Datum Custom2", {}},
    {"sphere", "DATUM_CUSTOM3_FEATURE", "Datum Custom3", "", "Datum Custom3", {}},
    {"sphere", "MEASUREMENT_SURFACE_FEATURE", "Measurement Surface", "", "Measurement Surface", {}},
    {"sphere", "MEASUREMENT_HOLE_FEATURE", "Measurement Hole", "", "Measurement Hole", {}},
    {"sphere", "MEASUREMENT_SLOT_FEATURE", "Measurement Slot", "", "Measurement Slot", {}},
    {"sphere", "MEASUREMENT_STUD_FEATURE", "Measurement Stud", "", "Measurement Stud", {}},
    {"sphere", "MEASUREMENT_TRIM_FEATURE", "Measurement Trim", "", "Measurement Trim", {}},
    {"sphere", "MEASUREMENT_HEM_FEATURE", "Measurement Hem", "", "Measurement Hem", {}},
    {"sphere", "MEASUREMENT_CUSTOM1_FEATURE", "Measurement Custom1", "", "Measurement Custom1", {}},
    {"sphere", "MEASUREMENT_CUSTOM2_FEATURE", "Measurement Custom2", "", "Measurement Custom2", {}},
    {"sphere", "MEASUREMENT_CUSTOM3_FEATURE", "Measurement Custom3", "", "Measurement Custom3", {}},
    {"weld_fillet", "USER_DEFINED_WELD", "User Defined Weld", "", "User Defined", {"", "UserDefinedWeld", "", ""}},
    {"rapid_surfacing", "WELD_FILL", "Fill", "Fill Feature", "",
     {"PdmAdhesiveFill", "AdhesiveFill", "Adhesive Fill", "Weld_FillCharacteristics"}},
    {"bead", "WELD_BEAD", "Bead Feature", "", "Bead",
     {"PdmAdhesiveBead", "AdhesiveBeadWeld", "Adhesive Bead", "Weld_BeadCharacteristics"}},
    {"edge_face_connection", "Joint", "Joint Feature", "", "", {}},
    {"weld_plug_slot", "PLUGSLOT_FEATURE", "PlugSlot Feature", "", "",
     {"PdmArcPlugSlotWeld", "ArcPlugSlotWeld", "Arc PlugSlot Weld", "Weld_PlugSlotCharacteristics"}},
    {"corner_chamfered", "Edge Prep", "Weld Preparation Feature", "", "", {}},
    {"n_sided", "Surface Weld", "Surface Weld Feature", "", "", {"PdmSurfaceWeld", "", "Surface Weld", ""}},
    {"weld_resistance_spot", "Joint Mark", "Joint Mark Feature", "", "Jointmark", {}},
    {"", "", "", "", "", {}}, // a transformed weld is described by the weld that it was made from
};
// clang-format on
static_assert(std::size(rows) == Kind::count - Kind::fillet);

constexpr bool within(int kind, int first, int last) { return first <= kind && kind <= last; }

std::string text(const char* s) { return s ? s : ""; }

// Named sets: the twelve kinds, the same without associativity, and a fillet weld of its own.
constexpr const char* set_names[] = {"FILLET_WELD",
                                     "GROOVE_WELD",
                                     "EDGE_WELD",
                                     "PLUG_WELD",
                                     "SLOT_WELD",
                                     "ARC_SPOT_WELD",
                                     "SPOT_WELD",
                                     "SEAM_WELD",
                                     "TAPE_WELD",
                                     "BEAD_WELD",
                                     "DOLLOP_WELD",
                                     "CLINCH_WELD",
                                     "FILLET_WELD_NON_ASSOCIATIVE",
                                     "GROOVE_WELD_NON_ASSOCIATIVE",
                                     "EDGE_WELD_NON_ASSOCIATIVE",
                                     "PLUG_WELD_NON_ASSOCIATIVE",
                                     "SLOT_WELD_NON_ASSOCIATIVE",
                                     "ARC_SPOT_WELD_NON_ASSOCIATIVE",
                                     "SPOT_WELD_NON_ASSOCIATIVE",
                                     "SEAM_WELD_NON_ASSOCIATIVE",
                                     "TAPE_WELD_NON_ASSOCIATIVE",
                                     "BEAD_WELD_NON_ASSOCIATIVE",
                                     "DOLLOP_WELD_NON_ASSOCIATIVE",
                                     "CLINCH_WELD_NON_ASSOCIATIVE",
                                     "WELD_FILLET"};
constexpr std::pair<const char*, int> short_set_names[] = {{"TAPE", 8},
                                                           {"BEAD", 9},
                                                           {"DOLLOP", 10},
                                                           {"CLINCH", 11},
                                                           {"TAPE_NON_ASSOCIATIVE", 20},
                                                           {"BEAD_NON_ASSOCIATIVE", 21},
                                                           {"DOLLOP_NON_ASSOCIATIVE", 22},
                                                           {"CLINCH_NON_ASSOCIATIVE", 23}};
} // namespace

WeldKind AskKind(int kind) {
    if (!within(kind, Kind::fillet, Kind::count - 1))
        ERROR_raise(Fault::not_a_feature, "There is no weld kind " + std::to_string(kind) + ".");
    const Row& r = rows[kind - Kind::fillet];
    WeldKind out{kind,
                 r.icon,
                 r.keyword,
                 r.name_prefix,
                 r.set_name,
                 r.type_text,
                 kind,
                 {text(r.design.implementation), text(r.design.prefix), text(r.design.specialization),
                  text(r.design.characteristics)}};
    if (!out.design.implementation.empty())
        out.design.implementation = "KYR::Weld::" + out.design.implementation + "DesignFeatureImplementation";
    if (kind == Kind::edge_preparation || kind == Kind::transform) out.characteristics = 0;
    if (kind == Kind::surface) out.characteristics = 81;
    if (kind == Kind::jointmark) out.characteristics = 83;

    if (within(kind, Kind::custom_point1, Kind::custom_point5)) {
        const std::string n = std::to_string(kind - Kind::custom_point1 + 1);
        out.setName = STR_make_uc(PMAN_ask_string("Weld_Custom" + n + "WeldPoints_JointName"));
        out.keyword = "CUSTOM" + n + " \"" + out.setName + '"';
        out.typeText = "Custom" + n + " \"" + out.setName + '"';
        out.design.prefix =
            PMAN_ask_string("Weld_PointLocatorCustom" + std::to_string(kind - Kind::custom_point1 + 6) + "_Name");
    }
    return out;
}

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
        return within(kind, 0, Kind::count - 1) ? Family::weld : Family::none;
    }
}
const char* AskTypeTitle(int kind) {
    switch (AskFamily(kind)) {
    case Family::datum:
        return Title::datum_type;
    case Family::measurement:
        return Title::measurement_type;
    default:
        return Title::weld_type;
    }
}
DesignMetaData AskCpdInfoOfWeldCategory(int category) {
    constexpr int kinds[] = {Kind::groove, Kind::fillet, Kind::plug_slot, Kind::bead, Kind::fill};
    return AskKind(within(category, 0, 4) ? kinds[category] : Kind::fillet).design;
}
} // namespace KYR::Weld

using namespace KYR;
using namespace KYR::Weld;

QD_WELD_types_e WELD__ask_feat_set_type(std::string_view name) {
    for (std::size_t i = 0; i < std::size(set_names); ++i)
        if (name == set_names[i]) return 1u << i;
    for (const auto& [alias, kind] : short_set_names)
        if (name == alias) return 1u << kind;
    return 0;
}
std::string WELD__ask_feat_set_string(QD_WELD_types_e types) {
    const int lowest = std::countr_zero(types);
    return lowest <= Kind::fillet ? set_names[lowest] : "";
}

int WELDPT_get_weld_category(int kind) {
    switch (AskFamily(kind)) {
    case Family::weld:
        return kind >= Kind::fillet && kind != Kind::jointmark ? FeatureCategory::weld : -1;
    case Family::datum:
        return FeatureCategory::datum;
    case Family::measurement:
        return FeatureCategory::measurement;
    default:
        return -1;
    }
}

int WELD_get_ja_feature_set_type_from_qd(int kind) { return kind >= 24 && kind <= 50 ? kind - 24 : 2; }
int WELD_get_qd_feature_set_type_from_ja(int type) { return type >= 0 && type <= 26 ? type + 24 : 26; }
