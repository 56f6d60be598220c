// An object that works on others, which a script may delete under it.
#pragma once

namespace KYR::JAM {
struct Member;
struct Perishable {
    virtual ~Perishable() = default;
    // Asked before each recorded call of it and of what it owns. Raises when the call cannot be served any more.
    virtual void CheckCall(const Member&) const = 0;
};
} // namespace KYR::JAM
