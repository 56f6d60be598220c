// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

FAULT(3630064, empty_face_set, "A face set holds neither faces nor curves")
FAULT(3630066, guide_edge_not_sampled, "An edge of the guide cannot be sampled")
FAULT(3630094, before_the_guide, "The place lies before the start of the guide")
FAULT(3630235, off_its_faces, "The weld does not lie on its faces any more")
