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
// As a script does it. What a builder commits for itself, perhaps only to try, tells nobody, and what a handler commits
// belongs to the command that it hears of. One undo takes back the commit and what the handlers did; when one of them
// fails, both are taken back at once.
tag_t CommitAsCommand(JAX_BUILDER&);

void DestroyOpenBuilders(); // that a script has left: what was not committed is given up
} // namespace KYR
