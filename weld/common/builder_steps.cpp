// The steps that builders share.
#include "weld/common/builder_steps.h"
#include "host/om/update.h"
#include "host/system/defaults.h"

namespace KYR::Weld {
void CheckInterpart() {
    constexpr int allowed = 2;
    if (PMAN_ask_int("Assemblies_AllowInterPart") != allowed) ERROR_raise(3630213);
}

void Update(std::span<FEATURE_RECORD* const> made) {
    const UpdateResult result = UPDATE_do_update();
    for (const FEATURE_RECORD* f : made)
        for (const auto& [failed, code] : result.failures)
            if (failed == f->ask_tag()) ERROR_raise(code);
}

void WriteCount(FEATURE_RECORD& weld, int n) {
    for (const tag_t t : {weld.ask_tag(), FREC_ask_body_eid(weld)})
        if (t) Attr::SetUserAttribute(t, "Number of Welds", n);
}
} // namespace KYR::Weld
