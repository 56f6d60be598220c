// Settings of spot welds, dollops and clinches that last until the preferences are read anew, and the sheets that a
// stack may miss.
#pragma once
#include <array>

namespace KYR::Weld {
struct SpotSettings {
    bool createCsys = false, updateToggle = false;           // only the latter outlives that
    std::array<int, 9> tolerance{1, 2, 2, 3, 3, 4, 4, 5, 5}; // for stacks of 2 to 10 sheets
};
enum class SpotKind { arcspot, resspot, dollop, clinch };
SpotSettings& AskSpotSettings(SpotKind);
int AskSheetTolerance(SpotKind, int sheets);
void SetSheetTolerance(SpotKind, int sheets, int value); // other numbers of sheets are ignored
} // namespace KYR::Weld

int WELD_ask_tolerance_from_dpx(int kind, int sheets);   // from the customer defaults of the kind; -1: not known there
void WELD_set_def_group_id_color(int group, int colour); // no effect: the customer defaults alone give the colours
int WELD_ask_def_group_id_color(int group);              // groups from 1 on; the twelve colours repeat
