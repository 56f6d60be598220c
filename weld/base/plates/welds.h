// Which welds are gathered: those among what the user picked, or all weld points of the assembly.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

struct WELD_ADV_welds {
    tag_list welds, contexts; // in pairs: each weld with what it was picked by
};
struct WELD_ADV_objects {
    WELD_ADV_welds points; // with datums
    WELD_ADV_welds beads;  // with transformed welds
};
WELD_ADV_objects WELD_ADV__ask_objects(tag_span picked); // features, points and bodies; anything else is passed over

tag_list WELD_ADV_ask_weld_point_tags(FEATURE_RECORD& set); // its plain points, else those of its weld points
// The points of the weld sets in these components, or in a single part, kind after kind; as the assembly shows them.
tag_list WELD_ADV_locate_welds(tag_span components);
struct WELD_ADV_spot_state {
    bool fixed;    // nothing in its set follows a plate any more
    bool retained; // it has lost a plate
};
WELD_ADV_spot_state WELD_ADV_is_spot_weld_fixed_or_retained(tag_t point); // raises 3065109 for what is in no weld set

// What has no feature comes first. Contexts, when there are any, stay with their welds.
void WELD_ADV__sort_welds_by_feature_order(tag_list& welds, tag_list* contexts = nullptr);
bool WELD_ADV_is_pre_qv5_weld(tag_t); // has no parameters of a weld point or a weld set; false for 0
