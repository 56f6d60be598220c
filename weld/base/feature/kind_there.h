// Which kind of weld fills a place. A mirrored fillet fills it as well as the fillet that it copies.
#pragma once
#include "host/part/entity.h"

namespace KYR::Weld {
class CopyOfWeld {
  public:
    virtual int AskKindOfOriginal() const = 0; // of the weld at the root of the chain, also when that is gone
  protected:
    ~CopyOfWeld() = default;
};
int KindThere(tag_t weld); // also by its body; Kind::none: no weld
} // namespace KYR::Weld
