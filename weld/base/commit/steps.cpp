// The steps that builders share.
#include "weld/base/commit/steps.h"
#include "host/system/defaults.h"
#include "weld/base/commit/faults.h"
#include "weld/base/terms/titles.h"

namespace KYR::Weld {
// Holds the checks and the closing steps that commits of several builders have in common. The
// checks answer 0 or a fault code and leave the raising to their caller, whereas WithModuleCodes
// and Update raise by themselves.
int CheckInterpart() {
    constexpr int allowed = 2;
    return PMAN_ask_int("Assemblies_AllowInterPart") == allowed ? 0 : Fault::interpart_not_allowed;
}

int CheckTolerance(double distance_tolerance) { return distance_tolerance > 1e-10 ? 0 : Fault::no_tolerance; }

void WithModuleCodes(const std::function<void()>& commit) {
    try {
        commit();
    } catch (const Error::Exception& e) {
        if (!e.for_log().empty()) ERROR_acknowledge();         // these words come no further
        // Dividing by 1000 compares the leading digits: 3630213 and 3630022 both give 3630, so the
        // first goes on unchanged, while 674028 gives 674 and is wrapped.
        if (e.askCode() / 1000 == Fault::weld_not_made / 1000) // the module's codes begin alike
            ERROR_raise(e.askCode(), e.what(), e.where());
        ERROR_raise(Fault::weld_not_made, ERROR_decode(Fault::weld_not_made) + ": " + e.what(), e.where());
    } catch (const std::exception& e) {
        ERROR_raise(Fault::weld_not_made, ERROR_decode(Fault::weld_not_made) + ": " + e.what());
    }
}

void Update(std::span<FEATURE_RECORD* const> made) {
    const UpdateResult result = UPDATE_do_update();
    // The order of `made`, not that of the failures, decides which code is raised.
    for (const FEATURE_RECORD* f : made)
        for (const auto& [failed, code] : result.failures)
            if (failed == f->ask_tag()) UPDATE_raise_failure(failed, code);
}

void WriteCount(FEATURE_RECORD& weld, int n) {
    for (const tag_t t : {weld.ask_tag(), FREC_ask_body_eid(weld)})
        if (t) Attr::SetUserAttribute(t, Title::number_of_welds, n);
}
} // namespace KYR::Weld
