// The outline of a fill: closed, and flat in a plane across its height.
#pragma once
#include "weld/base/geometry/owned.h"
#include "weld/kinds/fill/record.h"

namespace KYR::Weld::Layer {
// One flat face in the plane through `base`, in metres; closed loops within another one are its holes. Raises 3630104
// for a record without an outline, and 3630106.
Owned OutlineOf(const Weld_Fill_s&, const FillFrame&, const Point3& base);
Owned Rectangle(const Point3& centre, const FillFrame&, double length, double width); // in metres

// For each loop the one that it cuts a hole into, or nothing. What lies within a hole is an outline again.
std::vector<std::optional<std::size_t>> HolesOf(std::span<const SC_loop>, const Vector3& up);

// Open chains are joined by lines between their nearest ends. Raises 674289 when one of several is closed.
ScratchCurve CombineSectionCurves(BV_span curves, double tol, double to_kernel);
} // namespace KYR::Weld::Layer
