// Painting: one feature takes over the settings of another, and keeps what it is made from.
#pragma once
#include "host/feature/faults.h"
#include "host/feature/record.h"

namespace KYR::OM {
struct IPaintableObject { // for feature parameters
    virtual bool CanBePainted() = 0;
    virtual bool IsCompatibleForPaint(IPaintableObject& other) = 0;
    virtual int Paint(IPaintableObject& target) = 0; // 0 or a code

  protected:
    ~IPaintableObject() = default;
};
} // namespace KYR::OM

void FREC_paint(FEATURE_RECORD& source, FEATURE_RECORD& target); // and updates; nothing changes when it raises
