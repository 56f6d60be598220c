// Linked geometry behind the inputs of welds: where it comes from, whether it is still there, and when it may go.
#pragma once
#include "weld/common/weld_parms.h"

namespace KYR::Weld {
bool AreInputsBroken(const WeldInputs&);                 // a source was deleted
bool AreSourceFilesMissing(const WeldInputs&);           // the file of a source is gone; one merely not loaded is not
std::vector<tag_t> AskLinkXforms(const WeldInputs&);     // of the links behind them, each once
std::vector<tag_t> AskExtractSources(const WeldInputs&); // objects of other parts, each once
PartOccurrences AskPartOccurrences(std::span<const tag_t> xforms); // missing: one leads nowhere, or there is none
void LoadConnectedParts(std::span<SC_collector* const>);

// ---- transforms that a feature keeps itself
std::vector<tag_t> XformsOfFaceSets(const FaceSets&); // one for each set whose first face is linked from another part
void ReplaceXforms(std::vector<OM::Ref<XFORM>>&, std::span<const tag_t>); // old ones go with the next update
// One rule over all, or one for each entity; from other parts with the transforms to them.
void ReplaceRules(SC_collector&, std::span<const tag_t> entities, bool one_rule_each);

// ---- link features that builders make on the way
std::vector<FEATURE_RECORD*> AskLinks(const SC_base&); // behind the selection, each once
// Nothing depends on it but the set itself and what is in `deleting`.
bool IsLinkUnused(FEATURE_RECORD& link, const FEATURE_RECORD* set, const OM::Set& deleting = {});
// After the welds were updated: those of `before` that are not in `now` and are unused go with the next update.
void DropUnusedLinks(std::span<FEATURE_RECORD* const> before, std::span<FEATURE_RECORD* const> now,
                     const FEATURE_RECORD* set);
void OrderLinks(std::span<FEATURE_RECORD* const> links, FEATURE_RECORD& weld); // later ones are moved before the weld
} // namespace KYR::Weld
