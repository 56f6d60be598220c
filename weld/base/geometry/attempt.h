// Steps that the kernel may refuse, and for which there is another way.
#pragma once
#include "host/kernel/entity.h"

namespace KYR::Weld {
// What the step answers, or `refused` when the kernel raises an error in it. Other errors pass.
template <class Step, class Result = std::invoke_result_t<Step>>
Result Attempt(const Step& step, std::type_identity_t<Result> refused = {}) {
    try {
        return step();
    } catch (const Error::Exception&) {
        if (!BV_ERROR_ask_last()) throw;
        return refused;
    }
}
} // namespace KYR::Weld
