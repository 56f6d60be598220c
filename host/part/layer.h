// Layers 1 to 256 are the user's; two more are never visible and hold what commands put aside.
#pragma once

inline constexpr int LAYER_discarded = 257, LAYER_construction = 258;
enum LAYER_state { LAYER_WORK = 0, LAYER_SELECTABLE = 1, LAYER_VISIBLE = 2, LAYER_HIDDEN = 3 };

int base_Layer_AskWork();                   // of the work part: new objects go there
void LAYER_set_state(int layer, int state); // in the work part; 201 for a layer that has no state
int LAYER_ask_state(int layer);
bool LAYER_is_visible_in_work_view(int layer);
