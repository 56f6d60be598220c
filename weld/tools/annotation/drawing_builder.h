// The command that gives each picked weld one symbol on a drawing, in that of the picked views which shows it best.
#pragma once
#include "host/builder/jax_builder.h"

namespace KYR::WeldJA {
class AutoWeldSymbolsBuilder : public JAX_BUILDER {
    OM_BEGIN(AutoWeldSymbolsBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.AutoWeldSymbolsBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, UICompSelectDraftingView, m_draftingViews)
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT_list>, WeldSelection, m_welds)
    OM_PUBLIC
    void InitCreate(PART_part*);

  protected:
    tag_t commit() override; // the last symbol; 0 without a weld or without a view
};
using AutoWeldSymbolsBuilderFactory = OM::Factory<AutoWeldSymbolsBuilder>;
} // namespace KYR::WeldJA
