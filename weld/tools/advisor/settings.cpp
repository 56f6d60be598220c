// Fills the limits from the customer defaults, and finds those of a weld.
#include "weld/tools/advisor/settings.h"
#include "host/system/text.h"
#include "weld/tools/advisor/faults.h"
#include <fmt/format.h>

using namespace KYR::Weld;
using Type = WELD_ADV_settings::Type;

const WELD_ADV_SETTING_s& WELD_ADV_settings::operator[](Type type) const {
    const int i = static_cast<int>(type);
    if (i < 0 || i >= std::ssize(records))
        ERROR_raise(Fault::bad_advisor_input, fmt::format("The advisor has no limits for a weld type {}", i));
    return records[static_cast<std::size_t>(i)];
}

void WELD_ADV_init_settings(WELD_ADV_settings& settings) {
    for (int kind = Kind::resistance_spot; kind <= Kind::custom_point5; ++kind) {
        AdvisorLimits& limits = settings[Type(kind - Kind::resistance_spot)];
        const AdvisorLimits before = std::exchange(limits, AskAdvisorLimits(kind));
        if (kind != Kind::resistance_spot) limits.maxPointFaceDistance = limits.maxFaceDistance;
        if (kind < Kind::dollop || kind > Kind::weld_stud) continue;
        limits.maxLoosePanels = before.maxLoosePanels;
        limits.maxTotalMetalThickness = before.maxTotalMetalThickness;
        limits.thicknessRatio = before.thicknessRatio;
        limits.thicknessOuterRatio = before.thicknessOuterRatio;
    }
    settings[Type::Datum].minSpacing = AskAdvisorLimits(Kind::datum_surface).minSpacing;
    settings[Type::Measurement].minSpacing = AskAdvisorLimits(Kind::measurement_surface).minSpacing;
    for (WELD_ADV_SETTING_s& s : settings.records)
        std::tie(s.rings, s.samples_at_rim) = WELD_advisor_ask_sampling_rate(0);
}

static std::optional<WELD_ADV_USER_SELECT_PROBIX_INFO_s> chosen;

void WELD_ADV_create_user_select_probix_info(tag_span objects, bool flag, const WELD_ADV_settings* given) {
    WELD_ADV_settings settings = given ? *given : WELD_ADV_settings{};
    if (!given) WELD_ADV_init_settings(settings);
    chosen = WELD_ADV_USER_SELECT_PROBIX_INFO_s{{objects.begin(), objects.end()}, flag, settings};
}
void WELD_ADV_destroy_user_select_probix_info() { chosen.reset(); }
const WELD_ADV_USER_SELECT_PROBIX_INFO_s* WELD_ADV_get_user_select_probix_info() { return chosen ? &*chosen : nullptr; }

Type Advisor::TypeOfWeld(const std::string& text, int kind) {
    if (AskFamily(kind) == Family::datum) return Type::Datum;
    if (AskFamily(kind) == Family::measurement) return Type::Measurement;
    int type = 0;
    for (const char* name : {"Resistance Spot", "Arc Spot", "Clinch", "Dollop", "Weld Nut", "Weld Stud"})
        if (++type; STR_compare_i(text, name) == 0) return Type(type - 1);
    for (const char* word : {"Custom1", "Custom2", "Custom3", "Custom4", "Custom5"})
        if (++type; text.find(word) != text.npos) return Type(type - 1);
    const bool is_point = kind >= Kind::resistance_spot && kind <= Kind::custom_point5;
    return is_point ? Type(kind - Kind::resistance_spot) : Type::ResistanceSpot;
}

double Advisor::NeedRadius(double radius) {
    if (!(radius > 0) || !std::isfinite(radius))
        ERROR_raise(Fault::bad_advisor_input, fmt::format("The radius of a check must be more than 0, not {}", radius));
    return radius;
}
