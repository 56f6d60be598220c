// The steps that builders share.
#include "weld/base/commit/steps.h"
#include "host/om/update.h"
#include "host/system/defaults.h"
#include "weld/base/terms/faults.h"
#include "weld/base/terms/titles.h"

namespace KYR::Weld {
int CheckInterpart() {
    constexpr int allowed = 2;
    return PMAN_ask_int("Assemblies_AllowInterPart") == allowed ? 0 : Fault::interpart_not_allowed;
}

void WithModuleCodes(const std::function<void()>& commit) {
    constexpr int first = Fault::several_root_lines, last = 3630271, not_made = Fault::weld_not_made;
    try {
        commit();
    } catch (const std::exception& e) {
        const auto* own = dynamic_cast<const Error::Exception*>(&e);
        if (own && own->askCode() >= first && own->askCode() <= last) throw;
        ERROR_raise(not_made, ERROR_decode(not_made) + ": " + e.what());
    }
}

void Update(std::span<FEATURE_RECORD* const> made) {
    const UpdateResult result = UPDATE_do_update();
    for (const FEATURE_RECORD* f : made)
        for (const auto& [failed, code] : result.failures)
            if (failed == f->ask_tag()) ERROR_raise(code);
}

void WriteCount(FEATURE_RECORD& weld, int n) {
    for (const tag_t t : {weld.ask_tag(), FREC_ask_body_eid(weld)})
        if (t) Attr::SetUserAttribute(t, Title::number_of_welds, n);
}
} // namespace KYR::Weld
