// The paths and the sizes in the lists of a bead builder.
#include "host/geometry/make_curve.h"
#include "weld/kinds/bead/builder.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/feature.h"

OM_REGISTER(KYR::WeldJA::BeadPathBuilder, 0x80000010, KYR::OM::builder, "KYR::WeldJA::BeadPathBuilder", 0)
OM_REGISTER(KYR::WeldJA::BeadSizeBuilder, 0x8000000f, KYR::OM::builder, "KYR::WeldJA::BeadSizeBuilder", 0)

namespace KYR::WeldJA {
// ---- a path ---------------------------------------------------------------------------------------------------------

void BeadPathBuilder::InitCreate(BeadBuilder& parent, const Bead::Path& stored) {
    init_object(&parent.GetOwningPart()->as_cm_part());
    const auto offset = [&](EXP_expression* e) { return e ? parent.Borrow(e) : parent.NewExpression(0, Unit::length); };
    m_parentBuilder = &parent;
    m_pathSection = stored.section ? parent.Borrow(stored.section) : parent.NewSection();
    m_startPath = parent.NewPlace(stored.start, false);
    m_endPath = parent.NewPlace(stored.end, true);
    m_createEndToStart = stored.end_to_start;
    m_offsetMethod = stored.method;
    m_offsetInFace = offset(stored.in_face);
    m_offsetAlongNormal = offset(stored.along_normal);
    m_reverseOffsetDirection = stored.reverse_offset;
}
Bead::Path BeadPathBuilder::ToRecord() const {
    return {.section = m_pathSection,
            .start = BeadBuilder::PlaceOf(*m_startPath),
            .end = BeadBuilder::PlaceOf(*m_endPath),
            .end_to_start = m_createEndToStart,
            .method = m_offsetMethod,
            .in_face = m_offsetInFace,
            .along_normal = m_offsetAlongNormal,
            .reverse_offset = m_reverseOffsetDirection};
}

void BeadPathBuilder::SetSweepPath(Weld::ScratchCurve curve) {
    const Weld::ScratchCurve before(GetSweepPath());
    if (curve) {
        ARC_SPLINE_convert_to_bcurve(curve);
        RM_set_sleep_state(curve, true);
    }
    for (OnPathDimBuilder* limit : {m_startPath.get(), m_endPath.get()}) limit->SetPath(curve);
    set(m_sweepPathTag, OM::Owned<OM::Object>(OM::find(curve.release())));
}

BeadPathBuilder::Updated BeadPathBuilder::UpdatePath() {
    const Bead::Record bead = m_parentBuilder->ToRecord();
    const Weld::BeadData data(bead);
    Updated updated;
    Weld::ScratchCurve curve;
    try {
        updated.evaluation = data.FindEvaluationInfo(ToRecord());
        curve = data.UpdatePath(ToRecord());
    } catch (const Error::Exception& e) {
        if (e.askCode() != Fault::no_bead_path) updated.code = e.askCode();
    }
    SetSweepPath(std::move(curve));
    return updated;
}
std::vector<Point3> BeadPathBuilder::ComputeCenterline(tag_t curve) const {
    return Weld::BeadData(m_parentBuilder->ToRecord()).ComputeCenterline(curve);
}

// ---- a size ---------------------------------------------------------------------------------------------------------

static bool is_same(Bead::Shape shape, const Bead::Size& a, const Bead::Size& b, double tol) {
    using Size = Bead::Size;
    const auto same = [&](auto... value) { return ((std::abs(a.*value - b.*value) <= tol) && ...); };
    switch (shape) {
    case Bead::Shape::Ellipse:
        return same(&Size::semi_minor, &Size::semi_major);
    case Bead::Shape::Tube:
        return same(&Size::tube_diameter);
    case Bead::Shape::Triangle:
        return a.triangle_method == Bead::TriangleMethod::ThroatThickness
                   ? same(&Size::throat)
                   : same(&Size::triangle_base, &Size::triangle_height);
    case Bead::Shape::Rectangle:
        return same(&Size::rectangle_height, &Size::rectangle_base);
    default:
        return false;
    }
}
static Bead::Preset preset_of(Bead::Shape shape, const Bead::Size& size, double tol) {
    int i = 0;
    while (Bead::Preset(i) != Bead::Preset::Custom &&
           !is_same(shape, size, Weld::WeldBeadParms::GetBeadCustomerDefaults(i), tol))
        ++i;
    return Bead::Preset(i);
}

void BeadSizeBuilder::InitCreate(BeadBuilder& parent, const Bead::Size& size) {
    init_object(&parent.GetOwningPart()->as_cm_part());
    const bool stored = size.place.value;
    if (stored) m_sizeString = preset_of(parent.GetType(), size, parent.GetDistanceTolerance() / 100);
    m_triangleMethod = size.triangle_method;
    m_triangleType = size.triangle_type;
    m_customSection = size.sketch ? parent.Borrow(size.sketch) : parent.NewSection();
    m_pathLocation = parent.NewPlace(size.place, false);
    m_pathLocation->SetPath(parent.GetPreviewPath());
    m_semiMinor = size.semi_minor;
    m_semiMajor = size.semi_major;
    m_tubeDiameter = size.tube_diameter;
    m_rectangleBase = size.rectangle_base;
    m_rectangleHeight = size.rectangle_height;
    m_triangleBase = size.triangle_base;
    m_triangleHeight = size.triangle_height;
    m_throatThickness = size.throat;
}
Bead::Size BeadSizeBuilder::ToRecord() const {
    return {.place = BeadBuilder::PlaceOf(*m_pathLocation),
            .sketch = m_customSection,
            .semi_major = m_semiMajor,
            .semi_minor = m_semiMinor,
            .tube_diameter = m_tubeDiameter,
            .rectangle_height = m_rectangleHeight,
            .rectangle_base = m_rectangleBase,
            .triangle_base = m_triangleBase,
            .triangle_height = m_triangleHeight,
            .throat = m_throatThickness,
            .triangle_method = m_triangleMethod,
            .triangle_type = m_triangleType};
}
} // namespace KYR::WeldJA
