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
struct FailedWeld {
    tag_t picked;          // by this it was chosen, which tells two uses of one part apart
    std::string id, other; // that weld stands nearest; empty where the check is not about others
    double value, limit;   // -1: there was nothing to measure
    std::string cause;     // without the value, so that welds can be listed by it: "less than 25 mm"
    std::string setting{}; // of the site, which has that limit; empty where it is no distance
};
std::vector<FailedWeld> FindingsOf(const Run&, Check);
// Resistance spots whose sheets are all right, but the tables do not say how to weld them.
std::vector<FailedWeld> WithoutWeldingData(const Run&);
std::vector<LogInfo> ReferenceObjects(Run&, tag_t weld, Check); // what it failed against
// How narrow the flange is on which a spot has no place; empty where it has, or nobody knows.
std::string TellOfNarrowFlange(const CheckedWeld&);
void SaveVerdicts(const Run&); // on all that are still there and were not removed
} // namespace KYR::Weld::Advisor

void WELD_ADV_clear_result_attributes(tag_t); // all but those of the distances to datums and measurements
