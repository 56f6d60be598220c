// The cross-section of a bead at one of its sizes, and the body that such sections draw along a path.
#pragma once
#include "host/feature/record.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/geometry/profile_body.h"
#include "weld/kinds/bead/record.h"

namespace KYR::Weld::Bead {
// In the plane of x and y: the origin on the path, y away from the faces. Raises 3630147 for a size that is none.
ScratchCurves StandardProfile(Shape, const Size&, double tol);

// None without a sketch. One that was drawn on the path stays where it is against `on_path`, if that is given, and
// raises 3630267 unless it stands across the path there.
ScratchCurves SketchedProfile(const SC_section*, const std::optional<PathStation>& on_path, bool reverse);
std::optional<PointAndFrame> FrameOfSketch(const SC_section*); // as the part of the section sees it
} // namespace KYR::Weld::Bead

FEATURE_RECORD* FILLWELD_ask_section_sketch_frec(const SC_section*); // the first sketch that it picks from; null: none

// The profiles are those of the sizes, in their order: each grows into the next. Lofted, or else swept.
KYR::Weld::Owned FILLWELD_create_bead_body(KYR::Weld::PathBodyInput);
