// Inside of host/kernel and host/geometry: a stretch of one curve without a corner, sampled so that a few steps lead
// from a sample to any place on it.
#pragma once
#include "host/kernel/occ.h"
#include <GeomAdaptor_Curve.hxx>
#include <memory>
#include <optional>

// `reversed` ones are passed from their last parameter to their first.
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
    void add_to(Bnd_Box&) const;                                                       // exactly
    void cut(const gp_Pnt&, const gp_Dir&, double tol, std::vector<double>& us) const; // ascending
    void sample(double max_step, double chord, std::vector<double>& us) const;         // without the start

  private:
    double native(double u) const { return m_reversed ? m_curve.LastParameter() - u : m_curve.FirstParameter() + u; }
    double own(double native) const {
        return m_reversed ? m_curve.LastParameter() - native : native - m_curve.FirstParameter();
    }
    bool runs_evenly() const;   // the parameter is proportional to the length
    gp_Vec way(double u) const; // in the sense of the curve, and as long as it is fast
    double speed(double u) const { return way(u).Magnitude(); }
    double stretch(double from, double to) const; // its length, between two neighbours of m_u

    GeomAdaptor_Curve m_curve;
    std::optional<gp_Circ> m_circle; // kept, as it is asked for with each place
    bool m_reversed;
    int m_index;
    double m_length;
    std::vector<double> m_u; // dense enough that between neighbours the curve hardly turns
    std::vector<gp_Pnt> m_points;
    std::vector<double> m_reached; // the length up to each of them, unless it runs evenly
};

// Cut at its corners, and at joints that are smooth but uneven.
void add_smooth_pieces(std::vector<SmoothPiece>&, const BoundedCurve&, bool reversed, int index);
using SharedCourse = std::shared_ptr<const std::vector<SmoothPiece>>;
SharedCourse course_of(const BoundedCurve&);
SharedCourse occ_course(BV_ENTITY_t curve_or_edge); // that of an edge is kept until its body changes
