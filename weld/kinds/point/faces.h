// The faces of the sheets that a discrete weld joins, sheet by sheet, as the assembly shows them.
#pragma once
#include "weld/base/feature/stack_faces.h"
#include "weld/base/sheet/face_sets.h"

enum class WELD_linked_faces { to_sources, to_source_parts, stay };
WELD_face_sets WELD_SPOT_ask_face_set_info(const WELDPT_face_set_info_s&,
                                           WELD_linked_faces = WELD_linked_faces::to_sources);
// Of the weld point behind a feature, point or body.
WELD_face_sets WELD_get_new_spot_weld_faces(tag_t weld_point, WELD_linked_faces = WELD_linked_faces::to_sources);
