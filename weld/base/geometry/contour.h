// The shape of a weld's face across the joint.
#pragma once

namespace KYR::Weld {
enum class Contour { none, convex, flush, concave };
}
