// From objects to their weld points, what a set of weld points holds, and where their objects are shown or put aside.
#pragma once
#include "weld/base/sheet/made_objects.h"

tag_list WELDPT_ask_frec_object_tags(const FEATURE_RECORD*); // its bodies, then its points and curves

struct WELDPT_set_members {
    FEATURE_RECORD* set = nullptr;
    std::vector<FEATURE_RECORD*> points{}, linked_faces{};
    FEATURE_RECORD* sheet = nullptr; // that the points were laid out on
    int index = -1;                  // of the feature that was asked for, among the points
};
WELDPT_set_members WELDPT_get_all_WeldPtParms(FEATURE_RECORD* set); // as the set lists them; empty for no set
// Of a weld point or its weld set, with the points in feature order.
WELDPT_set_members WELDPT_get_WeldFsetParms_children(FEATURE_RECORD*);

// Moving to a layer reaches the object's prototype, or its occurrence in the work occurrence, too.
void WELD_move_objs_to_work_layer2(tag_span); // and shows them
void WELD_put_objs_in_const_layer2(tag_span); // and hides them
