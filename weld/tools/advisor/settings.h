// The limits that welds are checked against, one record for each type of weld, and what a model checker hands in.
#pragma once
#include "host/geometry/objects.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/enumerations.h"
#include <array>

struct WELD_ADV_SETTING_s : KYR::Weld::AdvisorLimits { // in units of the work part
    int rings = 0;          // of samples in the check zone; the weld itself counts as the first
    int samples_at_rim = 0; // an inner ring has fewer, as it is shorter
};

struct WELD_ADV_settings {
    using Type = KYR::WeldJA::WeldAdvisorCustomerDefault;
    std::array<WELD_ADV_SETTING_s, static_cast<int>(Type::Num)> records{};

    const WELD_ADV_SETTING_s& operator[](Type) const; // raises 3630218 for what is no type
    WELD_ADV_SETTING_s& operator[](Type t) { return const_cast<WELD_ADV_SETTING_s&>(std::as_const(*this)[t]); }
};
void WELD_ADV_init_settings(WELD_ADV_settings&); // from the customer defaults; a limit that has none stays

struct WELD_ADV_USER_SELECT_PROBIX_INFO_s { // what the user of the host's model checker has chosen
    tag_list objects;
    bool flag;
    WELD_ADV_settings settings;
};
void WELD_ADV_create_user_select_probix_info(tag_span objects, bool flag, const WELD_ADV_settings*); // null: defaults
void WELD_ADV_destroy_user_select_probix_info();
const WELD_ADV_USER_SELECT_PROBIX_INFO_s* WELD_ADV_get_user_select_probix_info(); // null: there is none

namespace KYR::Weld::Advisor {
// Those of the kind that its "Weld_Type" names, else of its own.
WELD_ADV_SETTING_s LimitsOf(const WELD_ADV_settings&, const std::string& type_text, int kind);
double NeedRadius(double); // raises 3630218 unless it is more than 0
} // namespace KYR::Weld::Advisor
