// The PMI symbol of a weld: one for each, attached to its first body or curve.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld::Utils {
// Makes the symbol, or brings the one it has up to date. 0: the weld has no body or curve to attach it to.
tag_t CreatePmiSymbol(FEATURE_RECORD&);
tag_t AskPmiSymbol(const FEATURE_RECORD&); // 0: it has none
bool HasPmiSymbol(const FEATURE_RECORD&);
void DeletePmiSymbolsOfFeature(FEATURE_RECORD&); // with the next update
} // namespace KYR::Weld::Utils

std::vector<tag_t> Weld_QueryPmiSymbols(std::span<const tag_t> objects); // attached to one of them, each once
bool WeldAnnotation_IsWeldLabel(tag_t); // made for a weld, not by some other application
