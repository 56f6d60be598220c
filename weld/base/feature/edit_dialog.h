// What the library of the welding dialogs publishes for each class of welds that can be edited there.
#pragma once
#include "host/feature/record.h"

namespace KYR {
class IEditUIInvoker {
  public:
    virtual ~IEditUIInvoker() = default;
    virtual int Edit(FEATURE_RECORD&, int& result) = 0;
};
} // namespace KYR
