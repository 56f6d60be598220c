// Tells whether a curve of any form is a line or an arc in all but name.
#pragma once
#include "host/geometry/curve.h"

struct PlainCurve {
    enum Form { line, arc, circle } form;
    // The points that define the curve, by their length from its start: both ends; the ends and the middle; the thirds.
    std::vector<LengthPoint> points;
};
// Nothing when it leaves every line and circle by more than `tol`, or has a corner above the angle, in DEGREES.
std::optional<PlainCurve> DFM_replace_with_circ_or_line(const CurveEvaluator&, double tol, double corner);
