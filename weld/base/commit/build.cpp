// A failed build leaves its cause as the last diagnostic of the feature.
#include "weld/base/commit/build.h"

void KYR::Weld::BuildNow(FEATURE_RECORD& f, BuildMode mode) {
    const int code = mode == BuildMode::create ? CM_apply_frec(f) : DIEENG_UpdateMultipleBodyFrecForWelds(f);
    if (!code) return;
    const std::vector<FREC_diagnostic> said = f.AskDiagnostics();
    ERROR_raise(code, !said.empty() && said.back().code == code ? said.back().text : std::string());
}
