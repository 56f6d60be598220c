// What the builders of marks need to bring objects and places into the part that a feature lies in.
#pragma once
#include "host/builder/sc_section.h"
#include "host/feature/record.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
Point3 PlaceOf(tag_t point);                                    // as the work part sees it
std::vector<Point3> PlacesOf(std::span<FEATURE_RECORD* const>); // of marks, likewise

// An expression of the work part with the same formula: `old` itself, if it has the same unit. From another part
// only the value comes along.
EXP_expression* ExpressionLike(const EXP_expression&, EXP_expression* old, double scale = 1);
tag_t Hidden(tag_t made); // put aside; it goes when nothing refers to it any more
// Itself in the work part, else a hidden one there that follows it; a link comes before the feature that is to use it.
tag_t LocalPoint(tag_t point, FEATURE_RECORD* user = nullptr);
tag_t CopyOfPlane(tag_t plane, const Matrix4& way); // hidden, and fixed; 0 for 0
tag_t CopyOfSymbol(tag_t curve);                    // hidden, of any part; 0 for 0
SC_section* SectionOf(tag_span curves);             // of the work part; null for none
} // namespace KYR::Weld
