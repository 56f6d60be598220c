// How commands end: a site's own code hears which command has ended, and with which features; and the builders that
// nobody has destroyed.
#pragma once
#include "host/builder/jax_builder.h"

namespace KYR {
struct ICommandExits { // published by the welding module
    virtual ~ICommandExits() = default;
    virtual bool AreHeard() const = 0;
    virtual void Raise(JAX_BUILDER& committed, const OM::Set& features_before) const = 0;
};
// One undo takes back the commit and what the handlers did. When one of them fails, both are taken back at once. What a
// command or a handler commits itself belongs to that command.
tag_t CommitAsCommand(JAX_BUILDER&, const std::function<tag_t()>& commit);

void DestroyOpenBuilders(); // that a script has left: what was not committed is given up
} // namespace KYR
