// A commit as a dialog makes it: afterwards a site's own code hears which command has ended, and with which features.
#pragma once
#include "host/builder/jax_builder.h"

namespace KYR {
struct ICommandExits { // published by the welding module
    virtual ~ICommandExits() = default;
    virtual void Raise(JAX_BUILDER& committed, bool was_edit) const = 0;
};
// One undo takes back the commit and what the handlers did. When one of them fails, both are taken back at once.
tag_t CommitAsCommand(JAX_BUILDER&);
} // namespace KYR
