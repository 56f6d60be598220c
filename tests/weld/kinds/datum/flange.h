// A pattern builder on the long edge of a stack's first sheet.
#pragma once
#include "tests/weld/kinds/point/spots.h"
#include "weld/base/feature/entities.h"
#include "weld/kinds/datum/pattern/builder.h"

namespace flange {
// Prepares a pattern builder that places measurements along the edge of the first sheet nearest to
// (50, 0, 0), at steps of the given grid. The caller commits or destroys it.
inline KYR::WeldJA::EasyPatternBuilder& builder(const spots::Stack& stack, double grid) {
    auto& b = *KYR::WeldJA::EasyPatternBuilderFactory::Create(nullptr, nullptr);
    const tag_t face = stack.sheets[0].top;
    const tag_list edges = weld_modl_ask_face_edges(face);
    b.GetSurfaceVectorFace()->ReplaceRules({SC_face_rule({&face, 1})});
    b.GetPatternPath()->ReplaceRules(
        {SC_edge_rule({&edges[OPTCRV_ask_min_data_pt_to_curve({50, 0, 0}, edges)->index], 1})});
    b.SetGridIncrement(grid);
    b.SetTrimEdgeOffset(2);
    b.SetLengthAndWidth(5);
    b.SetHeight(25);
    return b;
}
// Changes one value in a copy of the part's settings and stores the whole set back, so the others
// keep theirs.
inline void allow_identifiers(const spots::Stack& stack, int last) {
    KYR::Weld::Preferences p = KYR::Weld::AskPreferencesOf(stack.part);
    p[KYR::Weld::Preference::measurement_id_num_upper_range] = last;
    KYR::Weld::StorePreferences(stack.part, p);
}
} // namespace flange
