// Fills the limits from the customer defaults, and finds those of a weld.
#include "weld/tools/advisor/settings.h"
#include "weld/base/plates/faults.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/traits.h"
#include <fmt/format.h>

using namespace KYR::Weld;
using Type = WELD_ADV_settings::Type;

// Turns the customer defaults into a record of limits for each type, and picks the record that a
// weld is checked against. WELD_ADV_init_settings fills the records and Advisor::LimitsOf reads
// them. Both go through type_of_point, so a kind is read from the record it was written to. The
// indexing operator refuses a type outside the array instead of reading past it. The selection for
// the model checker is a single static, filled by its create call and emptied by its destroy call.
const WELD_ADV_SETTING_s& WELD_ADV_settings::operator[](Type type) const {
    const int i = static_cast<int>(type);
    if (i < 0 || i >= std::ssize(records))
        ERROR_raise(Fault::bad_advisor_input, fmt::format("The advisor has no limits for a weld type {}", i));
    return records[static_cast<std::size_t>(i)];
}

// The points have limits in the order of their kinds. Nothing: it came later, and only the customer defaults know it.
static std::optional<Type> type_of_point(int kind) {
    // A kind that is not among the points gets the place one past the end. The last line tells it
    // by that from a point without limits: the former falls back to ResistanceSpot, the latter
    // gives nothing.
    const std::vector<int> points = KindsThatAre(Trait::point);
    const auto place = std::ranges::find(points, kind) - points.begin();
    if (place < static_cast<int>(Type::Datum)) return Type(place);
    return place < std::ssize(points) ? std::nullopt : std::optional(Type::ResistanceSpot);
}
static WELD_ADV_SETTING_s defaults_of(int kind, const WELD_ADV_SETTING_s& before) {
    WELD_ADV_SETTING_s limits{AskAdvisorLimits(kind)};
    std::tie(limits.rings, limits.samples_at_rim) = WELD_advisor_ask_sampling_rate(0);
    if (!Is(kind, Trait::resistance)) limits.maxPointFaceDistance = limits.maxFaceDistance;
    if (Is(kind, Trait::joins_sheets)) return limits;
    limits.maxLoosePanels = before.maxLoosePanels;
    limits.maxTotalMetalThickness = before.maxTotalMetalThickness;
    limits.thicknessRatio = before.thicknessRatio;
    limits.thicknessOuterRatio = before.thicknessOuterRatio;
    return limits;
}

void WELD_ADV_init_settings(WELD_ADV_settings& settings) {
    for (const int kind : KindsThatAre(Trait::point))
        if (const auto type = type_of_point(kind)) settings[*type] = defaults_of(kind, settings[*type]);
    for (const int kind : KindsThatAre(Trait::aid))
        settings[AskFamily(kind) == Family::datum ? Type::Datum : Type::Measurement].minSpacing =
            AskAdvisorLimits(kind).minSpacing;
    // The loop over the points does not reach the records of datums and measurement points, so the
    // sampling rate is set here for all of them.
    for (WELD_ADV_SETTING_s& s : settings.records)
        std::tie(s.rings, s.samples_at_rim) = WELD_advisor_ask_sampling_rate(0);
}

static std::optional<WELD_ADV_USER_SELECT_PROBIX_INFO_s> chosen;

void WELD_ADV_create_user_select_probix_info(tag_span objects, bool flag, const WELD_ADV_settings* given) {
    WELD_ADV_settings settings = given ? *given : WELD_ADV_settings{};
    if (!given) WELD_ADV_init_settings(settings);
    // Objects and settings are copied, and a second call replaces the first selection.
    chosen = WELD_ADV_USER_SELECT_PROBIX_INFO_s{{objects.begin(), objects.end()}, flag, settings};
}
void WELD_ADV_destroy_user_select_probix_info() { chosen.reset(); }
const WELD_ADV_USER_SELECT_PROBIX_INFO_s* WELD_ADV_get_user_select_probix_info() { return chosen ? &*chosen : nullptr; }

WELD_ADV_SETTING_s Advisor::LimitsOf(const WELD_ADV_settings& settings, const std::string& text, int kind) {
    // Datums and measurement points go first, since type_of_point would take them for resistance
    // spots.
    if (AskFamily(kind) == Family::datum) return settings[Type::Datum];
    if (AskFamily(kind) == Family::measurement) return settings[Type::Measurement];
    const int named = PointOfTypeText(text), point = named == Kind::none ? kind : named;
    const auto type = type_of_point(point);
    // A point without a record is answered from the customer defaults, whatever the settings hold.
    return type ? settings[*type] : defaults_of(point, {});
}

double Advisor::NeedRadius(double radius) {
    // Written as a negation so that NaN is refused too, as every comparison with it is false.
    if (!(radius > 0) || !std::isfinite(radius))
        ERROR_raise(Fault::bad_advisor_input, fmt::format("The radius of a check must be more than 0, not {}", radius));
    return radius;
}
