// One weld point as a point mark: which of its settings goes where. For the conversion of whole sets and single points.
#pragma once
#include "weld/kinds/mark/point_mark.h"
#include "weld/kinds/point/feature.h"

namespace KYR::Weld {
void MarkAsConverted(DIEDES_GENERIC_BODY_PARMS&);    // its tolerance and algorithm
void ExchangeParms(FEATURE_RECORD&, FEATURE_PARMS&); // the old ones go, but not what they made

// The faces of each sheet; with `through_links` those that the links were made from, where all of them are there.
std::vector<tag_list> FacesOfSheets(const WELDPT_face_set_info_s&, bool through_links);
tag_list NewCollectors(const std::vector<tag_list>& face_sets); // an empty one for a set without faces

// Gives the feature of the record the parameters of a point mark, and logs it for the update.
PointMarkPoint& ConvertLegacyWeldPoint(const WELDPT_appl_data_s&, bool stands_alone);
void FillGuide(JointmarkChildGuideParms&, const WELDPT_appl_data_s& first_point);
} // namespace KYR::Weld
