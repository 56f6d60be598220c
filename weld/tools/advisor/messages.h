// The results of a run as users get them: in words, and as attributes of the welds.
#pragma once
#include "weld/tools/advisor/results.h"

namespace KYR::Weld::Advisor {
struct LogInfo {
    tag_t entity = 0; // 0: it is gone
    std::string message;
};
struct Failures {
    std::vector<std::string> ids;
    std::vector<LogInfo> welds;
};
Failures FailedObjects(const Run&, Check);
struct Measured { // of a weld that failed, against what: `other` is empty unless that is another weld
    std::string id, other;
    double value, limit;
};
struct Sheet { // as its part describes it, in the units of the run
    tag_t part;
    std::string material, thickness; // empty: it does not say
    bool is_listed;                  // in the table of materials
};
std::vector<Sheet> SheetsOf(Run&, tag_t weld); // none, unless its stack was checked
std::vector<Measured> FindingsOf(const Run&, Check);
std::vector<LogInfo> ReferenceObjects(Run&, tag_t weld, Check); // what it failed against
// Why a weld that fails beside edges or bends has no place on its flange; empty where it has, or nobody knows.
std::string TellOfNarrowFlange(Run&, tag_t weld);
void SaveVerdicts(const Run&); // on all that are still there and were not removed
} // namespace KYR::Weld::Advisor

void WELD_ADV_clear_result_attributes(tag_t); // all but those of the distances to datums and measurements
