// What annotation, inspection and manufacturing code asks about jointmarks and point marks.
#pragma once
#include "weld/kinds/mark/point_mark.h"

namespace KYR::Weld::Utils {
FEATURE_RECORD* AskJointmarkElementFrec(FEATURE_RECORD*); // itself when it is an element, else null
FEATURE_RECORD* AskJointmarkFrec(FEATURE_RECORD*);        // itself when it is a master, of an element its master
} // namespace KYR::Weld::Utils

// The jointmark of a feature, or the element itself when it stands alone. 0 for anything else, point marks too.
tag_t WELD_ask_jointmark_master_feature(tag_t feature);
std::optional<KYR::Weld::JA_POINTMARK_BUILDER_WeldTypes> WELD_ask_pointmark_weld_type(tag_t feature);

struct WELD_jointmark_info {
    KYR::Weld::MarkMethod construction_method{};
    tag_list outputs;      // the guide curves
    tag_list sheet_bodies; // of the reference sheet
    tag_list points;       // one for each element,
    tag_list bodies;       // and its symbol; 0 for what it does not have
    std::vector<tag_list> face_sets;
};
WELD_jointmark_info WELD_ask_jointmark_weld_info(tag_t feature); // of a master or an element; empty for anything else
