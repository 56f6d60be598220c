// Makes the symbols in the parts of their welds, with a leader to the middle of the weld's curve.
#include "weld/tools/annotation/pmi_builder.h"
#include "host/annotation/preferences.h"
#include "host/om/refs.h"
#include "host/om/update.h"
#include "host/part/in_part.h"
#include "host/weld/weldsym.h"
#include "weld/base/commit/symbol.h"
#include "weld/base/feature/lookup.h"
#include "weld/tools/annotation/places.h"

// Gives each distinct target among the picked objects one PMI symbol, in the part of its weld. For
// each pick, commit asks AskSymbolCurve for the target, drops repeats, and lets CreatePmiSymbol
// replace the symbols that the target had. The results of several commits add up in
// m_committedObjects.
OM_REGISTER_BUILDER(KYR::WeldJA::WeldPmiBuilder, 6)

namespace KYR::WeldJA {
void WeldPmiBuilder::InitCreate(PART_part* part) {
    init_object(part);
    SetObjects(NewSelectionList());
    const Annot::AnnotationData usual{.style = Annot::DefaultStyle(ask_part())};
    SetStyle(OM::Factory<Annot::StyleBuilder>::Create(ask_part(), usual));
}

tag_list WeldPmiBuilder::GetCommittedObjects() { return OM::living_tags(m_committedObjects); }

tag_t WeldPmiBuilder::CreatePmiSymbol(tag_t target) const {
    FEATURE_RECORD* weld = Weld::WeldOf(target);
    const InPartOf working(*weld);
    const tag_t part = weld->ask_part();
    // Done before the new symbol exists, so the query can't find that one and delete it too.
    // Committing again therefore replaces the symbol instead of adding a second.
    for (const tag_t old : Weld_QueryPmiSymbols({&target, 1})) UPDATE_log_object_to_delete(old);
    const Weld::LeaderPlace place = Weld::AskLabelPlace(target);
    return Annot::CreateWeldSymbol(
        part, {.weld = weld->ask_tag(),
               .anchor = target == weld->ask_tag() ? place.shown : target, // a curve tells the content
               .isPmi = true,
               .spaceFactor = m_spaceFactor,
               .leaders = {{place.end, place.point, ANN_GBL_preferences().arrowheadType}},
               .associated = {target},
               .origin = place.point,
               .plane = ChoosePlane(static_cast<PlaneType>(m_planeType), GetUserCoordinateSystem(), part),
               .style = m_style->AskStyle(part)});
}

tag_t WeldPmiBuilder::commit() {
    OM::Set targets;
    auto committed = m_committedObjects;
    for (const tag_t picked : m_objects->AskObjects()) {
        const tag_t target = Weld::AskSymbolCurve(picked);
        // Two picked pieces of one surface weld give the same curve; without this the second would
        // replace the symbol just made for the first.
        if (!targets.insert(target)) continue;
        const InPartOf working(picked); // in the use where it was picked, which tells how a user's plane lies
        committed.push_back(OM::Ref<ENTITY>::of(CreatePmiSymbol(target)));
    }
    set(m_committedObjects, std::move(committed));
    // The symbols are handed out by GetCommittedObjects, not by this result.
    return 0;
}
} // namespace KYR::WeldJA
