// Reads and writes the files of other systems. It lies in a library of its own, "libtranslators", since what it stands
// on takes longer to load than all the rest, and most runs of a program see no such file.
#pragma once
#include "host/kernel/exchange.h"

class BV_translators {
  public:
    virtual ~BV_translators() = default;
    virtual BV_model read_step(const std::filesystem::path&) const = 0;
    virtual void write_step(const std::filesystem::path&, const BV_model&) const = 0;
};
