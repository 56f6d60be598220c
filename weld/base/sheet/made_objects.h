// From what a weld made to its point, and whether a body or face is something that a weld made.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

// The point of the weld point or mark behind the object; 0 for another feature, the object itself without a feature.
tag_t WELDPT_get_point_from_feature(tag_t object);
tag_list WELDPT_objects_to_final_points(tag_span); // features and bodies of weld points are replaced, the rest stays
bool WELDPT_is_weld_generated_object(tag_t);       // of a weld's body, a weld sheet or a weld's linked face: no plate
bool WELDPT_is_extract_face_frec(const FEATURE_RECORD*);
