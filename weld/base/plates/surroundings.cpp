// Tells what is wrong with welds though nothing that they rest on has changed.
#include "weld/base/plates/surroundings.h"
#include "host/feature/fset.h"
#include "host/feature/notes.h"
#include "host/part/context.h"
#include "host/pdm/contents.h"
#include "host/system/library.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/plates/faults.h"

namespace KYR::Weld {
const Candidates* Surroundings::Around(const FEATURE_RECORD& f) {
    if (!m_own) {
        m_own.emplace();
        for (const FEATURE_RECORD* own : PDM_ask_features(CONTEXT_ask_root_part())) m_own->insert(own->ask_tag());
    }
    if (!m_own->contains(f.ask_tag())) return nullptr;
    return m_plates ? &*m_plates : &m_plates.emplace();
}

namespace {
class Untold final : public FREC_IUntold {
    void AddNotes(std::span<FEATURE_RECORD* const> features, FREC_diagnostics& all) override {
        Surroundings around;
        for (const FEATURE_RECORD* f : features) {
            auto* weld = parms_of<WeldParms>(f);
            if (!weld || f->IsSuppressed() || FSET_frec_is_a_group(f)) continue;
            std::vector<FREC_diagnostic>& notes = all[f->ask_tag()];
            if (!PDM_is_shown_whole(f->ask_tag()))
                notes.push_back({Fault::reaches_beyond, ERROR_decode(Fault::reaches_beyond), 2});
            else if (!NamesItsParts(f->ask_tag()))
                notes.push_back({Fault::other_part_named,
                                 "Its plates have other part numbers than it names; reconnect.js writes the new ones",
                                 2});
            weld->AddNotes(around, notes);
            if (notes.empty()) all.erase(f->ask_tag());
        }
    }
} untold;
const System::LibraryCallbackRegistrant published(static_cast<FREC_IUntold*>(&untold));
} // namespace
} // namespace KYR::Weld
