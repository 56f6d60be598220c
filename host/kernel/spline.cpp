// The inner build of B-curves.
#include "host/kernel/spline.h"
#include "host/kernel/occ.h"
#include <BSplCLib.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>

BV_ENTITY_t BV_BCURVE_with_knots_within(BV_ENTITY_t bcurve, BV_interval to) {
    if (BV_CURVE_ask_param(bcurve).kind == BV_PARAM::periodic) return BV_ENTITY_copy(bcurve);
    return occ_call(
        "BV_BCURVE_with_knots_within",
        [&] {
            BV_interval range;
            const Handle(Geom_Curve) curve = occ_curve(bcurve, range);
            const Handle(Geom_BSplineCurve) copy =
                GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(curve, range.low, range.high));
            TColStd_Array1OfReal knots = copy->Knots();
            BSplCLib::Reparametrize(to.low, to.high, knots);
            copy->SetKnots(knots);
            return occ_new_curve(copy, to);
        },
        bcurve);
}
