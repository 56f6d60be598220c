// Mirrored and translated weld points, and the points that they are images of. For the sources of this folder.
#pragma once
#include "weld/kinds/point/record.h"

namespace KYR::Weld {
// The point behind an input that was brought in from another part, else the input itself. 0: it was deleted.
tag_t SourceOfImage(tag_t input);
// The axes of the source, as the part of the image has them.
std::optional<Matrix3> AxesOfSource(tag_t input);
// A mirror image cannot keep all three. That of a datum or measurement keeps Z, by which it comes to its sheet; that of
// a weld keeps X and Y, and Z points to the other side of the mirrored sheet.
Matrix3 ImageOfAxes(int kind, const Matrix3&, const Matrix4& transform);
// A datum's image holds the directions that its source holds.
void TakeControlDirections(WELDPT_appl_data_s&);
void WriteControlDirections(const WELDPT_appl_data_s&, tag_t feature);
} // namespace KYR::Weld
