// A chain of curves as one, inside: smooth pieces, each with its own stretch of the common parameter. For the sources
// of this folder only.
#pragma once
#include "host/geometry/make_curve.h"
#include "host/geometry/shapes.h"
#include <GeomAdaptor_Curve.hxx>

// A stretch of one curve without a corner. `reversed` ones are passed from their last parameter to their first.
class SmoothPiece {
  public:
    SmoothPiece(const BoundedCurve&, bool reversed, int index);

    struct Foot {
        double u, distance;
        gp_Pnt point;
    };
    int index() const { return m_index; } // of the curve in the list
    bool reversed() const { return m_reversed; }
    double span() const { return m_curve.LastParameter() - m_curve.FirstParameter(); }
    double length() const { return m_length; }
    const GeomAdaptor_Curve& curve() const { return m_curve; }

    // u counts from the start of the piece, in its own sense, from 0 to span().
    void at(double u, gp_Pnt&, gp_Vec& d1, gp_Vec& d2) const;
    gp_Pnt point(double u) const;
    gp_Vec tangent(double u) const; // unit
    double length(double from, double to) const;
    double parameter_at(double arc_length) const;
    Foot closest(const gp_Pnt&) const;
    void cut(const gp_Pnt&, const gp_Dir&, double tol, std::vector<double>& us) const; // ascending
    void sample(double max_step, double chord, std::vector<double>& us) const;         // without the start

  private:
    double native(double u) const { return m_reversed ? m_curve.LastParameter() - u : m_curve.FirstParameter() + u; }
    double own(double native) const {
        return m_reversed ? m_curve.LastParameter() - native : native - m_curve.FirstParameter();
    }
    bool runs_evenly() const; // the parameter is proportional to the length
    double speed(double u) const;
    double stretch(double from, double to) const; // its length, between two neighbours of m_u

    GeomAdaptor_Curve m_curve;
    bool m_reversed;
    int m_index;
    double m_length;
    std::vector<double> m_u; // dense enough that between neighbours the curve hardly turns
    std::vector<gp_Pnt> m_points;
    std::vector<double> m_reached; // the length up to each of them, unless it runs evenly
};

// Cut at its corners, and at joints that are smooth but uneven.
void add_smooth_pieces(std::vector<SmoothPiece>&, const BoundedCurve&, bool reversed, int index);

struct CurveEvaluator::Course {
    Course(std::vector<BoundedCurve>, const ChainOrder&, double to_kernel);

    std::vector<SmoothPiece> pieces;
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
