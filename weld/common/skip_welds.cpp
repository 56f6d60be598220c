// Copies of what was picked, for welds that are made several at a time.
#include "weld/common/skip_welds.h"
#include "host/builder/sc_section.h"

void KYR::Weld::CopyInputs(std::initializer_list<tag_t*> inputs) {
    for (tag_t* t : inputs) {
        if (!*t) continue;
        const auto* original = OM::find_as<SC_base>(*t);
        if (!original) ERROR_raise(3630020, "Could not copy the collector.");
        *t = original->Copy()->ask_tag();
    }
}
