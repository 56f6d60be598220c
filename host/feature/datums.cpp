// Absolute datum axes and planes: their parameters say where the object lies.
#include "host/feature/datums.h"

using namespace KYR;

// Turns stored parameters into datum axes and planes. Each ApplyFeature works out an origin and a
// direction and passes them to Show, which creates the datum object once and afterwards only moves
// it. Setters and TransformGeometry change parameters alone, so the object follows at the next
// build; the functions that edit an existing feature start that build themselves, and only when
// something differs.
OM_REGISTER(KYR::DATUM_parms, 0, KYR::OM::abstract_class | KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::DAXIS_point_dir_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::ABS_DAXIS_PARMS, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::ABS_DPLANE_PARMS, 0, KYR::OM::parameters, "host", 1)

int DATUM_parms::Show(const OM::Class& form, const Point3& origin, Vector3 direction) {
    // The direction is a copy that is made a unit vector here; one of practically no length is
    // refused before anything is changed.
    if (VEC3_unitize(direction) <= 1e-10) return Fault::wrong_argument;
    // Later builds reuse the object, so references to it hold. The form must be a class derived
    // from POINT_AND_DIRECTION, as the cast is not checked.
    if (!m_datum) set(m_datum, static_cast<POINT_AND_DIRECTION*>(OM::create(form, ask_part())));
    m_datum->SetOrigin(origin);
    m_datum->SetDirection(direction);
    return 0;
}
tag_t DATUM_ask_object(const FEATURE_RECORD* f) {
    const auto* parms = parms_of<DATUM_parms>(f);
    return parms ? parms->AskDatum() : 0;
}

// For edits that make sense for one kind of parameters only: any other feature raises instead of
// answering null.
template <class P> static P& need(FEATURE_RECORD& f) {
    P* parms = parms_of<P>(&f);
    if (!parms) ERROR_raise(Fault::wrong_parameters);
    return *parms;
}

// ---- axes ---------------------------------------------------------------------------------------------------------

int DAXIS_point_dir_parms::ApplyFeature(FEATURE_RECORD&, BuildMode) {
    if (!m_point || !m_direction) return Fault::null_object;
    return Show(DATUM_AXIS::ThisClass(), m_point->GetPosition(), m_direction->GetDirection());
}
int ABS_DAXIS_PARMS::ApplyFeature(FEATURE_RECORD&, BuildMode) {
    // From (0,0,0) to (0,0,5) the direction becomes (0,0,1). Equal points give no direction, and
    // Show answers an error.
    return Show(DATUM_AXIS::ThisClass(), m_start, m_end - m_start);
}
int ABS_DAXIS_PARMS::TransformGeometry(FEATURE_RECORD&, const Matrix4& m) {
    SetStart(Math::apply(m, m_start));
    SetEnd(Math::apply(m, m_end));
    return 0;
}
FEATURE_RECORD& ABS_DAXIS_create_frec(tag_t part, const Point3& start, const Point3& end) {
    auto& parms = *OM::create<ABS_DAXIS_PARMS>(part);
    parms.SetStart(start);
    parms.SetEnd(end);
    return FREC_create(parms);
}
void DAXIS_set_end_points(FEATURE_RECORD& f, const Point3& start, const Point3& end) {
    auto& parms = need<ABS_DAXIS_PARMS>(f);
    // The comparison is exact, so even a tiny difference causes a rebuild.
    if (parms.GetStart() == start && parms.GetEnd() == end) return;
    parms.SetStart(start);
    parms.SetEnd(end);
    FREC_rebuild(f);
}

// ---- planes -------------------------------------------------------------------------------------------------------

int ABS_DPLANE_PARMS::ApplyFeature(FEATURE_RECORD&, BuildMode) {
    return Show(DATUM_PLANE::ThisClass(), m_origin, m_axes.z);
}
int ABS_DPLANE_PARMS::TransformGeometry(FEATURE_RECORD&, const Matrix4& m) {
    std::vector<Point3> corners;
    for (const Point3& p : m_corners) corners.push_back(Math::apply(m, p));
    SetCorners(corners);
    SetOrigin(Math::apply(m, m_origin));
    SetAxes({Math::apply(m, m_axes.x), Math::apply(m, m_axes.y), Math::apply(m, m_axes.z)});
    return 0;
}
static bool take(ABS_DPLANE_PARMS& parms, const DPLANE_rectangle& r) { // false: it lay there already
    const Vector3 u = r.axes.x * r.half_width, v = r.axes.y * r.half_height;
    // The corners run round the rectangle: half sizes 2 and 1 about the origin give (-2,-1),
    // (2,-1), (2,1), (-2,1) along the axes x and y.
    const std::vector<Point3> corners{r.centre - u - v, r.centre + u - v, r.centre + u + v, r.centre - u + v};
    // The centre needs no comparison of its own, since it is the mean of the corners.
    if (parms.GetCorners() == corners && parms.GetAxes() == r.axes) return false;
    parms.SetOrigin(r.centre);
    parms.SetAxes(r.axes);
    parms.SetCorners(corners);
    return true;
}
FEATURE_RECORD& ABS_DPLANE_create_frec(tag_t part, const DPLANE_rectangle& r) {
    auto& parms = *OM::create<ABS_DPLANE_PARMS>(part);
    take(parms, r);
    return FREC_create(parms);
}
void DPLANE_set_rectangle(FEATURE_RECORD& f, const DPLANE_rectangle& r) {
    if (take(need<ABS_DPLANE_PARMS>(f), r)) FREC_rebuild(f);
}
