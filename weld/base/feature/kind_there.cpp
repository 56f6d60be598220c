// Follows copies to what they are copies of.
#include "weld/base/feature/kind_there.h"
#include "weld/base/feature/lookup.h"

int KYR::Weld::KindThere(tag_t t) {
    const FEATURE_RECORD* f = WeldOf(t);
    if (const auto* copy = parms_of<CopyOfWeld>(f)) return copy->AskKindOfOriginal();
    const auto* weld = parms_of<WeldParms>(f);
    return weld ? weld->Kind() : Kind::none;
}
