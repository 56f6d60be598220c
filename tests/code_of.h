// What a step fails with.
#pragma once
#include "host/system/error.h"

template <class F> int code_of(const F& step) { // 0: it succeeds
    try {
        step();
    } catch (const KYR::Error::Exception& e) { return e.askCode(); }
    return 0;
}
