// Tells what is wrong with welds though nothing that they rest on has changed.
#include "weld/base/plates/surroundings.h"
#include "host/feature/fset.h"
#include "host/feature/notes.h"
#include "host/jam/identifier.h"
#include "host/part/context.h"
#include "host/part/measure.h"
#include "host/pdm/contents.h"
#include "host/system/library.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/plates/faults.h"
#include "weld/base/plates/inventory.h"

namespace KYR::Weld {
// Gathers notes for the welds it is handed, leaving out suppressed ones and groups. The pass first
// checks whether a weld is shown whole, then whether it names its parts, and last lets the weld's
// own parameters add notes with the help of a Surroundings. That object decides whether the
// candidates of the displayed part apply to a weld, and uses them to find plates that run through
// its body. One Surroundings serves the whole pass, so the set of displayed features is filled at
// most once.
const Candidates* Surroundings::Around(const FEATURE_RECORD& f) {
    const tag_t shown = CONTEXT_ask_root_part();
    if (!shown) return nullptr; // a script has opened parts, and shows none
    if (f.ask_part() == shown) return &m_plates;
    // Filled only when the first weld from another part turns up; later welds need just a lookup.
    if (!m_own) {
        m_own.emplace();
        for (const FEATURE_RECORD* own : PDM_ask_features(shown)) m_own->insert(own->ask_tag());
    }
    return m_own->contains(f.ask_tag()) ? &m_plates : nullptr;
}

void Surroundings::NamePlatesIn(FEATURE_RECORD& f, double thickness, std::vector<FREC_diagnostic>& notes) {
    if (!m_namesPlates) return;
    const Candidates* assembly = Around(f);
    const tag_t weld = FREC_ask_body_eid(f);
    // Without candidates there is no box either, so the return below also guards the use of
    // assembly in the loop.
    std::optional<Box3> box = assembly ? BoxInAssembly(weld) : std::nullopt;
    if (!box) return;
    // A fiftieth of the thickness in kernel units: 5 with a scale of 0.001 gives 0.0001. The box
    // shrinks by this on each side, so a plate that only touches its border is not taken for one
    // inside.
    const double touching = thickness * scale_of(f.ask_part()).to_kernel / 50;
    box->lo = box->lo + Vector3{touching, touching, touching};
    box->hi = box->hi - Vector3{touching, touching, touching};
    std::string names;
    std::optional<tag_list> joined;
    for (const Candidates::Body* plate : assembly->BodiesNear(*box, 0)) {
        if (plate->sheet || plate->of_weld) continue;
        // Asked once, and only when a solid body that belongs to no weld lies near; the other
        // candidates reuse the answer.
        if (!joined) joined = JoinedPlates(f.ask_tag(), 0);
        // The crossing test comes last, so plates that the weld already joins never reach it.
        if (!std::ranges::count(*joined, InFirstUse(plate->tag)) && ES_is_crossed(weld, plate->tag, thickness))
            names += (names.empty() ? "" : ", ") + JAM::ask_identifier(plate->tag);
    }
    if (!names.empty())
        notes.push_back(
            {Fault::plate_in_weld, "The weld runs through " + names + "; one that is made anew ends there", 2});
}

namespace {
class Untold final : public FREC_IUntold {
    void AddNotes(std::span<FEATURE_RECORD* const> features, FREC_diagnostics& all, bool plates) override {
        Surroundings around(plates);
        for (const FEATURE_RECORD* f : features) {
            auto* weld = parms_of<WeldParms>(f);
            if (!weld || f->IsSuppressed() || FSET_frec_is_a_group(f)) continue;
            // This makes an entry even for a weld with nothing to tell; the erase at the end of
            // the pass takes an empty one out again.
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
// Objects of one file are constructed in the order of their definition, so untold exists before
// its address is handed out here.
const System::LibraryCallbackRegistrant published(static_cast<FREC_IUntold*>(&untold));
} // namespace
} // namespace KYR::Weld
