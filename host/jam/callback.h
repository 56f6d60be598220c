// Functions that scripts and C callers hand to a command, to be called back with the tags of objects.
#pragma once
#include "host/system/tag.h"
#include <memory>
#include <span>

namespace QVOpen {
struct BaseCallback {
    virtual ~BaseCallback() = default;
    virtual std::unique_ptr<BaseCallback> clone() const = 0;
    virtual void invoke(std::span<const tag_t>) const = 0; // raises what the customer's code raised
};
} // namespace QVOpen
