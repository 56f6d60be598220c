// Each item under an undo mark of its own.
#include "weld/base/commit/make_each.h"
#include "host/om/undo.h"
#include "host/ui/messages.h"
#include "weld/base/terms/faults.h"

// Runs the items one after another, each protected by its own undo mark, and gathers their codes.
std::vector<int> WELD_make_each(const std::string& text, int n, bool stop_at_last_id,
                                const std::function<int(int)>& make) {
    KYR::ProgressBar progress;
    std::vector<int> codes(n);
    for (int i = 0; i < n; ++i) {
        progress.Update(text, i, n);
        const int code = codes[i] = UNDO_protect(text, [&] { return make(i); });
        // With n = 5 and item 2 out of identifiers, codes 2 to 4 get its code and i = n ends the
        // loop.
        if (stop_at_last_id && (code == Fault::identifiers_used_up || code == Fault::spot_identifiers_used_up))
            std::fill(codes.begin() + i, codes.end(), code), i = n;
    }
    return codes;
}
