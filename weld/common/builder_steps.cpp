// The steps that builders share.
#include "weld/common/builder_steps.h"
#include "host/om/update.h"
#include "host/system/defaults.h"

namespace KYR::Weld {
// Guards and finishes a commit: a preference is checked beforehand, errors from outside are given
// a code of the module, failures of the update are raised, and the count is written on the feature
// and, where it has one, its body.
int CheckInterpart() {
    constexpr int allowed = 2;
    return PMAN_ask_int("Assemblies_AllowInterPart") == allowed ? 0 : 3630213;
}

void WithModuleCodes(const std::function<void()>& commit) {
    constexpr int first = 3630001, last = 3630271, not_made = 3630022;
    try {
        commit();
    } catch (const std::exception& e) {
        const auto* own = dynamic_cast<const Error::Exception*>(&e);
        // Code 3630213 passes unchanged; 875033, or an exception of another class, becomes 3630022
        // with its text appended.
        if (own && own->askCode() >= first && own->askCode() <= last) throw;
        ERROR_raise(not_made, ERROR_decode(not_made) + ": " + e.what());
    }
}

void Update(std::span<FEATURE_RECORD* const> made) {
    const UpdateResult result = UPDATE_do_update();
    // Failures of other features raise nothing here.
    for (const FEATURE_RECORD* f : made)
        for (const auto& [failed, code] : result.failures)
            if (failed == f->ask_tag()) ERROR_raise(code);
}

void WriteCount(FEATURE_RECORD& weld, int n) {
    for (const tag_t t : {weld.ask_tag(), FREC_ask_body_eid(weld)})
        if (t) Attr::SetUserAttribute(t, "Number of Welds", n);
}
} // namespace KYR::Weld
