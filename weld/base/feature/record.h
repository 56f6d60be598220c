// What the records of welds have in common. Their lengths are in the units of one part.
#pragma once
#include "host/feature/parms.h"
#include "host/part/part.h"

namespace KYR::Weld {
struct WeldRecord : ApplData {
    WeldRecord() = default; // in millimetres
    explicit WeldRecord(const PART_scale& s) : scale(s) {}

    FEATURE_RECORD* frec = nullptr; // null while the feature is being created
    PART_scale scale{1e-3, 1e3};
    double distance_tol = scale.tol();

    void UseUnits(const PART_scale& now) { // of another part; the other lengths are the caller's to convert
        distance_tol *= scale.to_kernel * now.to_part;
        scale = now;
    }
};
} // namespace KYR::Weld
