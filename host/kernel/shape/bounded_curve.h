// A stretch of a curve: what an edge is without its vertices.
#pragma once
#include "host/math/chain.h"
#include <BRep_Tool.hxx>
#include <Geom_Curve.hxx>
#include <TopoDS_Edge.hxx>
#include <gp_Pnt.hxx>

struct BoundedCurve {
    Handle(Geom_Curve) curve;
    double first = 0, last = 0;

    BoundedCurve() = default;
    BoundedCurve(const Handle(Geom_Curve) & c, double from, double to) : curve(c), first(from), last(to) {}
    explicit BoundedCurve(const Handle(Geom_Curve) & whole)
        : BoundedCurve(whole, whole->FirstParameter(), whole->LastParameter()) {}
    BoundedCurve(const TopoDS_Edge& e) { curve = BRep_Tool::Curve(e, first, last); } // null: it has none in space

    gp_Pnt start() const { return curve->Value(first); }
    gp_Pnt end() const { return curve->Value(last); }
    gp_Pnt at(double share) const { return curve->Value(first + (last - first) * share); }
    BoundedCurve reversed() const {
        return {curve->Reversed(), curve->ReversedParameter(last), curve->ReversedParameter(first)};
    }
};
// The line, arc or circle on which all points lie within `tol`, if there is one. A ring repeats its first point.
std::optional<BoundedCurve> plain_curve_through(std::span<const gp_Pnt>, double tol);

std::vector<ChainOrder> order_chains(std::span<const BoundedCurve>, double tol);
std::vector<BoundedCurve> in_order(std::span<const BoundedCurve>, const ChainOrder&); // each turned as the chain runs
