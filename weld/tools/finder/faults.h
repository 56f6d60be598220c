// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// Ties each fault's number to the name used in code, such as Fault::side_without_faces, and to its
// text. The numbers also rank: of two reports with equal status, a node keeps the higher code.
FAULT(670054, linked_faces_refused, "A weld cannot be connected to linked faces, or to faces of a part that has welds itself")
FAULT(670055, linked_edges_refused, "A weld cannot be connected to linked edges, or to edges of a part that has welds itself")
FAULT(674389, side_without_faces, "No faces are given for one side of the weld")
FAULT(674912, set_in_several_parts, "The faces or edges of one set lie in several parts")
FAULT(3190020, no_such_face_set, "The weld has no such face set")
FAULT(3630230, face_of_other_component, "A face lies in another component than the other faces of its set")
