// Curves as numbers, and back. Lines and conics: origin, axis, reference direction, radii. Splines: degree, whether
// periodic, the counts of poles and knots, then poles, weights, knots and multiplicities.
#include "host/geometry/shapes.h"
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Hyperbola.hxx>
#include <Geom_Line.hxx>
#include <Geom_Parabola.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>

using KYR::CURVE;

namespace {
class Writer {
  public:
    Writer& operator<<(double v) {
        numbers.push_back(v);
        return *this;
    }
    Writer& operator<<(const gp_XYZ& v) { return *this << v.X() << v.Y() << v.Z(); }
    Writer& operator<<(const gp_Ax2& a) {
        return *this << a.Location().XYZ() << a.Direction().XYZ() << a.XDirection().XYZ();
    }
    std::vector<double> numbers;
};
class Reader {
  public:
    explicit Reader(const std::vector<double>& n) : m_numbers(n) {}
    double number() {
        if (m_next == m_numbers.size()) ERROR_raise(Fault::damaged_part_file, "A curve of the part is damaged");
        return m_numbers[m_next++];
    }
    int count() { // no more than there are numbers left
        const double n = number();
        if (!(n >= 0 && n <= static_cast<double>(m_numbers.size())))
            ERROR_raise(Fault::damaged_part_file, "A curve of the part is damaged");
        return static_cast<int>(n);
    }
    gp_XYZ triple() {
        const double x = number(), y = number();
        return {x, y, number()};
    }
    gp_Ax2 frame() {
        const gp_Pnt origin(triple());
        const gp_Dir z(triple());
        return {origin, z, gp_Dir(triple())};
    }

  private:
    const std::vector<double>& m_numbers;
    std::size_t m_next = 0;
};

Handle(Geom_BSplineCurve) read_spline(Reader& r) {
    const int degree = r.count();
    const bool periodic = r.count() != 0;
    const int n_poles = r.count(), n_knots = r.count();
    TColgp_Array1OfPnt poles(1, n_poles);
    TColStd_Array1OfReal weights(1, n_poles), knots(1, n_knots);
    TColStd_Array1OfInteger multiplicities(1, n_knots);
    for (gp_Pnt& p : poles) p = r.triple();
    for (double& w : weights) w = r.number();
    for (double& k : knots) k = r.number();
    for (int& m : multiplicities) m = r.count();
    return new Geom_BSplineCurve(poles, weights, knots, multiplicities, degree, periodic);
}
void write(Writer& w, const Geom_BSplineCurve& c) {
    w << c.Degree() << c.IsPeriodic() << c.NbPoles() << c.NbKnots();
    for (int i = 1; i <= c.NbPoles(); ++i) w << c.Pole(i).XYZ();
    for (int i = 1; i <= c.NbPoles(); ++i) w << c.Weight(i);
    for (int i = 1; i <= c.NbKnots(); ++i) w << c.Knot(i);
    for (int i = 1; i <= c.NbKnots(); ++i) w << c.Multiplicity(i);
}
} // namespace

BoundedCurve to_geometry(const CURVE::Shape& s) {
    return occ_call("to_geometry", [&]() -> BoundedCurve {
        Reader r(s.numbers);
        const auto conic = [&](auto&& make) -> BoundedCurve {
            const gp_Ax2 frame = r.frame();
            return {make(frame), s.first, s.last};
        };
        switch (s.form) {
        case CURVE::Form::line: {
            const gp_Pnt origin(r.triple());
            return {new Geom_Line(origin, gp_Dir(r.triple())), s.first, s.last};
        }
        case CURVE::Form::circle:
            return conic([&](const gp_Ax2& a) { return new Geom_Circle(a, r.number()); });
        case CURVE::Form::parabola:
            return conic([&](const gp_Ax2& a) { return new Geom_Parabola(a, r.number()); });
        case CURVE::Form::ellipse:
            return conic([&](const gp_Ax2& a) {
                const double major = r.number();
                return new Geom_Ellipse(a, major, r.number());
            });
        case CURVE::Form::hyperbola:
            return conic([&](const gp_Ax2& a) {
                const double major = r.number();
                return new Geom_Hyperbola(a, major, r.number());
            });
        case CURVE::Form::spline:
            return {read_spline(r), s.first, s.last};
        }
        ERROR_raise(Fault::damaged_part_file);
    });
}

CURVE::Shape to_shape(BoundedCurve c) {
    while (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(c.curve)) c.curve = trimmed->BasisCurve();
    Writer w;
    const auto shape = [&](CURVE::Form f) { return CURVE::Shape{f, std::move(w.numbers), c.first, c.last}; };
    if (const auto line = Handle(Geom_Line)::DownCast(c.curve)) {
        w << line->Position().Location().XYZ() << line->Position().Direction().XYZ();
        return shape(CURVE::Form::line);
    }
    if (const auto circle = Handle(Geom_Circle)::DownCast(c.curve)) {
        w << circle->Position() << circle->Radius();
        return shape(CURVE::Form::circle);
    }
    if (const auto ellipse = Handle(Geom_Ellipse)::DownCast(c.curve)) {
        w << ellipse->Position() << ellipse->MajorRadius() << ellipse->MinorRadius();
        return shape(CURVE::Form::ellipse);
    }
    if (const auto hyperbola = Handle(Geom_Hyperbola)::DownCast(c.curve)) {
        w << hyperbola->Position() << hyperbola->MajorRadius() << hyperbola->MinorRadius();
        return shape(CURVE::Form::hyperbola);
    }
    if (const auto parabola = Handle(Geom_Parabola)::DownCast(c.curve)) {
        w << parabola->Position() << parabola->Focal();
        return shape(CURVE::Form::parabola);
    }
    auto spline = Handle(Geom_BSplineCurve)::DownCast(c.curve);
    if (spline.IsNull())
        spline =
            GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(c.curve, c.first, c.last), Convert_QuasiAngular);
    write(w, *spline);
    return shape(CURVE::Form::spline);
}
