// Copies of what was picked, for welds that are made several at a time.
#include "weld/base/commit/skip_welds.h"
#include "host/builder/sc_section.h"
#include "weld/base/commit/faults.h"

void KYR::Weld::CopyInputs(std::initializer_list<tag_t*> inputs) {
    for (tag_t* t : inputs) {
        if (!*t) continue;
        const auto* original = OM::find_as<SC_base>(*t);
        if (!original) ERROR_raise(Fault::collector_not_copied, "Could not copy the collector.");
        *t = original->Copy()->ask_tag();
    }
}
