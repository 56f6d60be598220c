// The table of the customer exits.
#include "weld/base/exits/exits.h"
#include "host/jam/callback_state.h"
#include "host/jam/manager.h"
#include "host/system/callback.h"
#include "host/ui/ahead.h"

namespace KYR::Weld {
namespace {
// The rows are picked by the number of the WeldExit value and must keep its order: PipeJoint is 5
// and takes the sixth row. A new exit needs its row at the same place.
constexpr struct {
    const char* reason;
    bool pauses_journal; // its handlers fill in a builder of the module, as they will again when the journal is run
} exits[] = {{"KYWELD: weld joint changed", true},
             {"KYWELD: ask variable bevel angles", true},
             {"KYWELD: modify features", false},
             {"KYWELD: Weld Point create exit", false},
             {"KYWELD: Datum Surface and Pin icon exit", false},
             {"KYWELD: Pipe Joint set type", true},
             {"KYWELD: weld updated", false},
             {"KYWELD: weld joint updated", false}};
} // namespace

const char* ReasonOf(WeldExit e) { return exits[static_cast<int>(e)].reason; }
// In a copy every exit looks unregistered, so RaiseExit calls no handlers there.
static int reason_of(WeldExit e) { return Ahead::IsInCopy() ? 0 : CALLBACK_ask_reason_number(ReasonOf(e)); }
bool IsExitRegistered(WeldExit e) { return reason_of(e) > 0; }
bool RaiseExit(WeldExit e, std::span<const tag_t> tags) {
    const int reason = reason_of(e);
    if (reason <= 0) return false;
    // Declared outside the condition so that it lives until the handlers have returned or thrown.
    JAM::JournalPauser journal;
    if (exits[static_cast<int>(e)].pauses_journal) journal.Pause();
    // The builder is the last tag, as with VariableBevel, where the curve precedes it. The two
    // updated exits carry no builder and pass 0.
    const bool of_a_builder = e != WeldExit::WeldUpdated && e != WeldExit::JointUpdated;
    const JAM::CallbackStateManager handlers(of_a_builder && !tags.empty() ? tags.back() : 0);
    CALLBACK_call_list(reason, {tags});
    return true;
}
SiteAnswer AskSite(WeldExit e, tag_t builder) {
    try {
        return {RaiseExit(e, {&builder, 1})};
    } catch (const std::exception&) { return {true, Error::InFlight()}; }
}
} // namespace KYR::Weld
