// Inside of host/kernel: the volume of solids whose faces meet only within the tolerances of their edges.
#pragma once
#include "host/kernel/plain_face.h"

namespace KYR::Kernel {
Volume volume_of(const TopoDS_Shape&, double accuracy);
// Else a face lies on the wrong side of its border or is twisted there, and the volume depends on the apex.
bool is_closed_all_round(const TopoDS_Shape& solid, double volume);

bool is_angular(const TopoDS_Shape&); // all of its faces are flat, and all edges straight
} // namespace KYR::Kernel
