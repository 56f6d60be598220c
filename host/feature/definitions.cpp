// What smart points, directions and coordinate systems can follow.
#include "host/feature/smart.h"
#include "host/geometry/curve.h"
#include "host/geometry/faces.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/xform.h"

namespace KYR {
namespace {
// Supplies the recipes that place points, directions and coordinate systems, and the functions
// that create and query them. A recipe keeps numbers or references to what it follows; its
// Evaluate writes the result into the object it is handed and returns 0 or a fault. A create
// function makes the bare object, then define() fills a recipe and attaches it with SO_set_parms.
// Queries go the other way: they cast what SO_ask_parms gives, so a recipe of another kind yields
// an empty answer.
class POINT_three_scalars_parms : public SO_parms {
    OM_BEGIN(POINT_three_scalars_parms, SO_parms)
    OM_ATTRIBUTE(1, Point3, Scalars, m_scalars)
    OM_PUBLIC
    int Evaluate(ENTITY& o) override { return as<POINT>(o).SetPosition(m_scalars), 0; }
    // A fixed point follows nothing, so a move goes into the stored coordinates; otherwise the
    // next Evaluate would put the point back.
    void Transform(const Matrix4& m) override { SetScalars(Math::apply(m, m_scalars)); }
};

// U and V are shares of the face's parameter box, not parameters: 0 is its low end and 1 its high
// end. When the box changes, the point keeps its relative place.
class POINT_on_surface_parms : public SO_parms {
    OM_BEGIN(POINT_on_surface_parms, SO_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Face, m_face)
    OM_ATTRIBUTE(2, double, U, m_u)
    OM_ATTRIBUTE(3, double, V, m_v)
    OM_PUBLIC
    int Evaluate(ENTITY& o) override {
        // The object may still be there while the kernel has no face for it any more, so this is
        // tested before the box is asked for.
        const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(m_face.tag);
        if (face == BV_ENTITY_null) return Fault::null_object;
        const auto [u, v] = BV_FACE_find_uvbox(face);
        // With u running from 2 to 6, a stored U of 0.25 gives 2 + 0.25 * 4 = 3.
        const auto at = MODL_ask_face_props(m_face.tag, u.low + m_u * (u.high - u.low), v.low + m_v * (v.high - v.low));
        as<POINT>(o).SetPosition(at.point);
        return 0;
    }
};

// On a curve or edge, at a part of its length.
class ON_CURVE_parms : public SO_parms {
    // Serves points and directions alike: Evaluate tells from the object what it has to write.
    OM_BEGIN(ON_CURVE_parms, SO_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Curve, m_curve)
    OM_ATTRIBUTE(2, double, Fraction, m_fraction)
    OM_ATTRIBUTE(3, bool, Reverse, m_reverse)
    OM_PUBLIC
    int Evaluate(ENTITY& o) override {
        const auto* edge = dynamic_cast<const BODY_PIECE*>(m_curve.get());
        // An edge may have vanished from its body although its object still exists, hence the
        // second test for it.
        if (!m_curve || (edge && PX_ask_ptag_of_ky_eid(m_curve.tag) == BV_ENTITY_null)) return Fault::null_object;
        const CurveEvaluator curve(m_curve.tag);
        // The fraction is one of arc length, and a parameter need not run evenly along the curve:
        // 0.25 of a length of 80 is the place 20 along it.
        const double t = curve.parameter_at(m_fraction * curve.length());
        if (auto* p = dynamic_cast<POINT*>(&o)) p->SetPosition(curve.at(t).point);
        if (auto* d = dynamic_cast<DIRECTION*>(&o)) {
            d->SetOrigin(curve.at(t).point);
            // Reverse flips the direction alone; the fraction is still counted from the same end.
            d->SetDirection(curve.tangent(t) * (m_reverse ? -1 : 1));
        }
        return 0;
    }
};

class POINT_extract_parms : public SO_parms {
    OM_BEGIN(POINT_extract_parms, SO_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Source, m_source)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, Xform, m_xform)
    OM_PUBLIC
    int Evaluate(ENTITY& o) override {
        const auto* source = dynamic_cast<const POINT*>(m_source.get());
        if (!source) return OM::is_stub(m_source.tag) ? 0 : Fault::null_object; // not loaded: it stays where it was
        const Matrix4 way = XFORM_ask_xform(m_xform.tag);
        as<POINT>(o).SetPosition(Math::apply(way, source->GetPosition()));
        return 0;
    }
};

// Reads origin and normal from plane data, so the surface is expected to be flat.
class DIRR_normal_parms : public SO_parms {
    OM_BEGIN(DIRR_normal_parms, SO_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Surface, m_surface)
    OM_PUBLIC
    int Evaluate(ENTITY& o) override {
        if (!m_surface) return Fault::null_object;
        const PlaneData plane = ES_ask_plane_data(m_surface.tag);
        as<DIRECTION>(o).SetOrigin(plane.origin);
        as<DIRECTION>(o).SetDirection(plane.normal);
        return 0;
    }
};

// Square to both directions by the right-hand rule: swapping First and Second turns the result
// round. The origin is that of First.
class DIRR_cross_parms : public SO_parms {
    OM_BEGIN(DIRR_cross_parms, SO_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, First, m_first)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, Second, m_second)
    OM_PUBLIC
    int Evaluate(ENTITY& o) override {
        if (!m_first || !m_second) return Fault::null_object;
        Vector3 square = cross(DIRR_ask_direction(m_first.tag), DIRR_ask_direction(m_second.tag));
        // Parallel or opposite directions have a cross product of almost no length, and so no
        // direction to give.
        if (VEC3_unitize(square) < 1e-9) return Fault::wrong_argument;
        as<DIRECTION>(o).SetOrigin(DIRR_ask_point(m_first.tag));
        as<DIRECTION>(o).SetDirection(square);
        return 0;
    }
};

// X is kept as given, while Y only fixes the plane: it need not be square to X, but must not be
// parallel to it.
class CSYS_point_xy_dirs_parms : public SO_parms {
    OM_BEGIN(CSYS_point_xy_dirs_parms, SO_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Point, m_point)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, X, m_x)
    OM_ATTRIBUTE(3, OM::Ref<OM::Object>, Y, m_y)
    OM_PUBLIC
    int Evaluate(ENTITY& o) override {
        if (!m_point || !m_x || !m_y) return Fault::null_object;
        const Vector3 x = DIRR_ask_direction(m_x.tag), z = cross(x, DIRR_ask_direction(m_y.tag));
        if (length(z) < 1e-9) return Fault::wrong_argument;
        auto& csys = as<CSYS>(o);
        csys.SetOrigin(ES_ask_coordinates_of_point(m_point.tag));
        // One divisor serves both axes because x is taken to have length 1 and is square to z.
        // With X = (1,0,0) and Y = (0.6,0.8,0), z is (0,0,0.8) and its cross with x (0,0.8,0),
        // which become (0,0,1) and (0,1,0).
        csys.SetAxes({x, cross(z, x) / length(z), z / length(z)});
        return 0;
    }
};

tag_t work_part(tag_t part) { return part ? part : CONTEXT_ask_work_part(); }
// Puts the recipe into the part of its object, and attaches it only after the caller has filled
// it.
template <class P, class F> tag_t define(ENTITY* object, const F& fill) {
    auto* parms = OM::create<P>(object->ask_part());
    fill(*parms);
    SO_set_parms(object->ask_tag(), *parms);
    return object->ask_tag();
}
} // namespace
} // namespace KYR

using namespace KYR;

tag_t POINT_create_three_scalars(tag_t part, const Point3& at) {
    return define<POINT_three_scalars_parms>(OM::create<POINT>(work_part(part)), [&](auto& p) { p.SetScalars(at); });
}
void POINT_set_three_scalars(tag_t point, const Point3& at) {
    auto* parms = dynamic_cast<POINT_three_scalars_parms*>(SO_ask_parms(point));
    // A point with another recipe, or none, gets a new one in its own part and is fixed from then
    // on.
    if (!parms) parms = OM::create<POINT_three_scalars_parms>(PART_ask_part_of_object(point));
    parms->SetScalars(at);
    SO_set_parms(point, *parms);
}
// The inverse of POINT_on_surface_parms::Evaluate: a hit at u = 3 in a box from 2 to 6 becomes (3
// - 2) / 4 = 0.25.
SurfaceParms POINT_normalize_surf_parms(tag_t face, const Point3& at) {
    const FaceHit hit = MODL_ask_face_parm(face, at);
    const auto [u, v] = BV_FACE_find_uvbox(PX_ask_ptag_of_ky_eid(face));
    return {face, (hit.u - u.low) / (u.high - u.low), (hit.v - v.low) / (v.high - v.low)};
}
tag_t POINT_create_on_surface(tag_t part, const SurfaceParms& at) {
    return define<POINT_on_surface_parms>(OM::create<POINT>(work_part(part)), [&](auto& p) {
        p.SetFace(OM::Ref<OM::Object>::of(at.face));
        p.SetU(at.u);
        p.SetV(at.v);
    });
}
SurfaceParms POINT_ask_surface_parms(tag_t point) {
    const auto* p = dynamic_cast<const POINT_on_surface_parms*>(SO_ask_parms(point));
    return p ? SurfaceParms{p->GetFace().tag, p->GetU(), p->GetV()} : SurfaceParms{};
}
static void fill(ON_CURVE_parms& p, tag_t curve, double fraction, bool reverse) {
    p.SetCurve(OM::Ref<OM::Object>::of(curve));
    p.SetFraction(fraction);
    p.SetReverse(reverse);
}
tag_t POINT_create_on_curve(tag_t part, tag_t curve, double fraction) {
    return define<ON_CURVE_parms>(OM::create<POINT>(work_part(part)),
                                  [&](auto& p) { fill(p, curve, fraction, false); });
}
tag_t POINT_on_curve_ask_curve(tag_t point) {
    const auto* p = dynamic_cast<const ON_CURVE_parms*>(SO_ask_parms(point));
    return p ? p->GetCurve().tag : 0;
}
// 0 is also the answer for a point at the start of its curve; POINT_on_curve_ask_curve tells the
// two cases apart.
double POINT_ask_on_curve(tag_t point) {
    const auto* p = dynamic_cast<const ON_CURVE_parms*>(SO_ask_parms(point));
    return p ? p->GetFraction() : 0;
}
tag_t POINT_create_extract(tag_t part, tag_t source, tag_t xform) {
    return define<POINT_extract_parms>(OM::create<POINT>(work_part(part)), [&](auto& p) {
        p.SetSource(OM::Ref<OM::Object>::of(source));
        p.SetXform(OM::Ref<OM::Object>::of(xform));
    });
}
bool POINT_is_extracted_point(tag_t point) { return dynamic_cast<const POINT_extract_parms*>(SO_ask_parms(point)); }
tag_t POINT_extract_ask_source(tag_t point) {
    const auto* p = dynamic_cast<const POINT_extract_parms*>(SO_ask_parms(point));
    // A source that is not loaded still gives its tag, in keeping with Evaluate, which accepts it.
    // 0 means no extracted point, or a source that is gone.
    return p && (p->GetSource() || OM::is_stub(p->GetSource().tag)) ? p->GetSource().tag : 0;
}
tag_t DIRR_create_on_curve(tag_t part, tag_t curve, double fraction, bool reverse) {
    return define<ON_CURVE_parms>(OM::create<DIRECTION>(work_part(part)),
                                  [&](auto& p) { fill(p, curve, fraction, reverse); });
}
tag_t DIRR_create_normal(tag_t part, tag_t surface) {
    return define<DIRR_normal_parms>(OM::create<DIRECTION>(work_part(part)),
                                     [&](auto& p) { p.SetSurface(OM::Ref<OM::Object>::of(surface)); });
}
tag_t DIRR_create_cross(tag_t part, tag_t first, tag_t second) {
    return define<DIRR_cross_parms>(OM::create<DIRECTION>(work_part(part)), [&](auto& p) {
        p.SetFirst(OM::Ref<OM::Object>::of(first));
        p.SetSecond(OM::Ref<OM::Object>::of(second));
    });
}
tag_t CSYS_create_point_xy_dirs(tag_t part, tag_t point, tag_t x, tag_t y) {
    return define<CSYS_point_xy_dirs_parms>(OM::create<CSYS>(work_part(part)), [&](auto& p) {
        p.SetPoint(OM::Ref<OM::Object>::of(point));
        p.SetX(OM::Ref<OM::Object>::of(x));
        p.SetY(OM::Ref<OM::Object>::of(y));
    });
}

// The recipe classes lie in an unnamed namespace, so they can be registered only in the file that
// defines them.
OM_REGISTER(KYR::POINT_three_scalars_parms, 0, 0, "host", 1)
OM_REGISTER(KYR::POINT_on_surface_parms, 0, 0, "host", 1)
OM_REGISTER(KYR::ON_CURVE_parms, 0, 0, "host", 1)
OM_REGISTER(KYR::POINT_extract_parms, 0, 0, "host", 1)
OM_REGISTER(KYR::DIRR_normal_parms, 0, 0, "host", 1)
OM_REGISTER(KYR::DIRR_cross_parms, 0, 0, "host", 1)
OM_REGISTER(KYR::CSYS_point_xy_dirs_parms, 0, 0, "host", 1)
