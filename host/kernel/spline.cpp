// The inner build of B-curves.
#include "host/kernel/spline.h"
#include "host/kernel/occ.h"
#include <BSplCLib.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>

// Copies a B-curve and stretches its knots evenly onto an interval, which changes the parameters
// but not the poles, and so not the shape. A periodic curve is copied without that.
BV_ENTITY_t BV_BCURVE_with_knots_within(BV_ENTITY_t bcurve, BV_interval to) {
    if (BV_CURVE_ask_param(bcurve).kind == BV_PARAM::periodic) return BV_ENTITY_copy(bcurve);
    return occ_call("BV_BCURVE_with_knots_within", bcurve, [&] {
        const BoundedCurve c = occ_curve(bcurve);
        // Trimming comes first, so that the outer knots are the ends of the curve and land on
        // to.low and to.high.
        const Handle(Geom_BSplineCurve) copy =
            GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(c.curve, c.first, c.last));
        TColStd_Array1OfReal knots = copy->Knots();
        BSplCLib::Reparametrize(to.low, to.high, knots);
        copy->SetKnots(knots);
        return occ_new_curve(BoundedCurve(copy));
    });
}
