// A chain of curves as one, inside: smooth pieces, each with its own stretch of the common parameter. For the sources
// of this folder only.
#pragma once
#include "host/geometry/make_curve.h"
#include "host/geometry/shapes.h"
#include "host/kernel/smooth_piece.h"

struct CurveEvaluator::Course {
    Course(SharedCourse, double start, double to_kernel);
    Course(const std::vector<BoundedCurve>&, const ChainOrder&, double to_kernel);

    SharedCourse shared;
    const std::vector<SmoothPiece>& pieces = *shared;
    std::vector<double> starts;  // parameter at which each piece starts, and the last parameter
    std::vector<double> lengths; // arc length up to each piece, and the whole
    double to_kernel;

    struct Place {
        int piece;
        double u;
    };
    Place after(double t) const; // at a joint the piece that starts there
    Place before(double t) const;
    double parameter(Place p) const { return starts[p.piece] + p.u; }
    double arc_length(double t) const;
    CurveHit hit(Place, const gp_Pnt& from) const;
};
