// Spot welds of older releases: plain points in a named set, whose axes are datum coordinate systems that follow them.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

// The points that stand for welds, not those that only help to place them. Raises 875004 unless it is a feature of
// points.
tag_list WELD_ask_points_parms(const FEATURE_RECORD*);
tag_t WELD_spot_ask_parent_sm_pt(const FEATURE_RECORD& datum_csys); // the point that it follows; 0: none
FEATURE_RECORD* WELD_spot_ask_csys_feat_at_point(tag_t point, FEATURE_RECORD& set); // null: none follows it

namespace KYR::Weld::Advisor {
tag_t CsysOfOldPoint(tag_t point, tag_t set); // 0: it has none, or is no such point
}
