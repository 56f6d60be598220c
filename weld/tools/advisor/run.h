// A run of the advisor: which checks there are, running them, and the results of the last run, whoever started it.
#pragma once
#include "weld/tools/advisor/results.h"

namespace KYR::Weld::Advisor {
class Checking;
struct Comparison {   // of a value with its limit, as a weld that fails is told of it
    const char* says; // both
    bool is_angle = false;
};
constexpr Comparison too_small{"The computed value %f is less than %f\n"},
    too_large{"The computed value %f is greater than %f\n"}, too_bent{"The computed angle %f exceeds %f\n", true},
    too_narrow{"The computed angle %f is less than %f\n", true}, too_steep{too_large.says, true};
} // namespace KYR::Weld::Advisor
struct WELD_ADV_CHECKER_INFO_s {
    KYR::Weld::Advisor::Check id;
    const char *name, *failure;
    bool (*applies_to)(int kind);
    std::optional<KYR::Weld::Advisor::Verdict> (*check)(KYR::Weld::Advisor::Checking&,
                                                        KYR::Weld::Advisor::CheckedWeld&);
    KYR::Weld::Advisor::Comparison compares = KYR::Weld::Advisor::too_small;
    const char* unmeasured = ""; // said where there is no value
    const char* limit = nullptr; // as the customer defaults of a kind name it, for those who may want another one
};
struct WELD_ADV_ADDON1_CHECKER_INFO_s {
    KYR::Weld::Advisor::Check id;
    const char *name, *failure;
    KYR::Weld::Advisor::Verdict (*check)(KYR::Weld::Advisor::Checking&, const KYR::Weld::Advisor::CheckedBead&);
};
std::span<const WELD_ADV_CHECKER_INFO_s> WELD_ADV_get_checkers();               // of weld points, by their numbers
std::span<const WELD_ADV_ADDON1_CHECKER_INFO_s> WELD_ADV_get_addon1_checkers(); // of beads
const WELD_ADV_CHECKER_INFO_s& WELD_ADV_get_checker(KYR::Weld::Advisor::Check);
int WELD_ADV_get_num_checkers();
int WELD_ADV_get_num_addon1_checkers();

// Features, points and bodies; what is no weld point or bead is passed over, and so is a number that is no check. A
// check that raises ends there and is undone, and the others still run: the answer is 0, or the code of the last such.
int WELD_ADV__execute_checkers(tag_span objects, std::span<const KYR::Weld::Advisor::Check>, const WELD_ADV_settings&);
KYR::Weld::Advisor::Run& WELD_ADV_last_run();
void WELD_ADV__destroy_checkers(); // forgets it

tag_t WELD_ADV_get_current_check_object(); // the set or group of the weld that is being checked; else 0
bool WELD_ADV_get_include_sealer();
void WELD_ADV_set_include_sealer(bool);
