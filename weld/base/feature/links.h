// Linked geometry behind the inputs of welds: where it comes from, whether it is still there, and when it may go.
#pragma once
#include "weld/base/feature/weld_parms.h"

namespace KYR::Weld {
// The link features behind a selection, each once. Those of a component that it picks from are none of its business.
std::vector<FEATURE_RECORD*> AskLinks(const SC_base&);
std::vector<FEATURE_RECORD*> AskLinks(const WeldInputs&);
bool AreInputsBroken(const WeldInputs&);             // a source or its component was deleted
bool IsCourseDeleted(const SC_section*);             // all that was picked for it in its own part
bool AreSourceFilesMissing(const WeldInputs&);       // the file of a source is gone; one merely not loaded is not
std::vector<tag_t> AskLinkXforms(const WeldInputs&); // of the links behind them, each once
tag_t ShownThrough(tag_t xform, tag_t entity);     // its occurrence in the displayed assembly; without transform itself
tag_t ComponentThrough(tag_t xform, tag_t entity); // the part occurrence that shows it; the entity need not be loaded
std::vector<tag_t> GetSourceFacesOfLinkedFaceFeatures(std::span<FEATURE_RECORD* const>); // as the assembly shows them
// The plate that a groove weld has a copy of to cut, as the displayed assembly shows it; 0: the body is no such copy.
tag_t PlateBehindCopy(tag_t body);
PartOccurrences AskPartOccurrences(std::span<const tag_t> xforms); // missing: one leads nowhere, or there is none
void LoadConnectedParts(const WeldInputs&); // components that were closed, as far as their files are there
// Faces that a rule leaves out stay left out only in the parts that it still picks from.
void RemoveStaleNegatedEntities(SC_collector&);

// ---- links that a builder made for its welds
// Nothing depends on it but the set that it is in, and what is in `deleting`.
bool IsLinkUnused(FEATURE_RECORD& link, const FEATURE_RECORD* set, const OM::Set& deleting = {});
// After the welds were updated: those of `before` that are not in `now` go with the next update if they are unused.
void DropUnusedLinks(std::span<FEATURE_RECORD* const> before, std::span<FEATURE_RECORD* const> now,
                     const FEATURE_RECORD* set);
void OrderLinks(std::span<FEATURE_RECORD* const> links, FEATURE_RECORD& weld); // later ones are moved before the weld
} // namespace KYR::Weld
