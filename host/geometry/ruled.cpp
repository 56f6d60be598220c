// The far ends of the lines are joined by a spline with the parameters of the curve, so that the lines stay as asked.
#include "host/geometry/ruled.h"
#include "host/geometry/curve.h"
#include "host/geometry/loft.h"
#include "host/geometry/shapes.h"
#include <BRepBuilderAPI_MakeFace.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert.hxx>
#include <GeomFill_Generator.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <algorithm>

// Builds a sheet of straight lines between a curve and the far ends that the caller's function
// gives. A straight curve whose far ends also lie in a line is tried as a flat sheet with four
// sides first. If that gives null, or the curve bends, a second spline is laid through the far
// ends and a ruled surface is generated between the two.
static BV_ENTITY_t flat_between(const CurveEnds& near, const Point3& far_start, const Point3& far_end) {
    const BV_list sides{
        BVP_BCURVE_create_line_segment(near.start, near.end), BVP_BCURVE_create_line_segment(near.end, far_end),
        BVP_BCURVE_create_line_segment(far_end, far_start), BVP_BCURVE_create_line_segment(far_start, near.start)};
    const BV_ENTITY_t sheet = FlatSheet(sides);
    BV_ENTITY_delete(sides);
    return sheet;
}

BV_ENTITY_t RuledSheet(BV_ENTITY_t curve, const std::function<Point3(double)>& far_end) {
    const CurveEvaluator course(curve);
    const CurveEnds ends = course.ends();
    // A curve no longer than the distance between its ends is straight. The far ends are tested at
    // the start, the end and the middle only.
    if (course.length() <= distance(ends.start, ends.end) + 1e-12 &&
        PNT3_is_colinear(far_end(0), far_end(1), far_end(0.5), 1e-7))
        if (const BV_ENTITY_t flat = flat_between(ends, far_end(0), far_end(1)); flat != BV_ENTITY_null) return flat;

    return occ_call("RuledSheet", [&] {
        const BoundedCurve c = occ_curve(curve);
        const auto near =
            GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(c.curve, c.first, c.last), Convert_QuasiAngular);
        if (near->IsPeriodic()) near->SetNotPeriodic();
        const GeomAdaptor_Curve along(near);
        // Four points for each knot, within limits: 5 knots give 33 points, 20 give 80, and 100
        // give 257.
        const int n = std::clamp(4 * near->NbKnots(), 33, 257);
        const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, n);
        const Handle(TColStd_HArray1OfReal) parameters = new TColStd_HArray1OfReal(1, n);
        double way = 0;
        for (int i = 1; i <= n; ++i) {
            const double t = std::lerp(near->FirstParameter(), near->LastParameter(), double(i - 1) / (n - 1));
            // The points are spaced evenly by parameter, but far_end asks for a share of the
            // length, so the length is summed from point to point.
            if (i > 1) way += GCPnts_AbscissaPoint::Length(along, parameters->Value(i - 1), t, 1e-10);
            parameters->SetValue(i, t);
            // The last share is set to 1 outright, as the summed length may miss it by rounding.
            points->SetValue(i, occ_point(far_end(i == n ? 1 : way / course.length())));
        }
        // Both curves must have the same parameters at the same points, because the generator
        // joins equal parameters by a line.
        GeomAPI_Interpolate far(points, parameters, false, 1e-9);
        far.Perform();
        GeomFill_Generator lines;
        lines.AddCurve(near);
        lines.AddCurve(far.Curve());
        lines.Perform(1e-10);
        return occ_new_body(BRepBuilderAPI_MakeFace(lines.Surface(), 1e-7).Face());
    });
}
