// Steps of which some may fail while the others stay.
#pragma once
#include "host/om/undo.h"
#include "host/system/cause.h"

// Runs `body`, and rolls back when it raises. What it raised is answered: code 0 when that was nothing.
template <class F> KYR::Error::Cause UNDO_attempt(std::string name, F&& body) {
    UNDO_scope scope(std::move(name));
    try {
        body();
        scope.keep();
        return {};
    } catch (...) { return KYR::Error::InFlight(); }
}
