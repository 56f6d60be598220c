// The paths and the sizes in the lists of a bead builder.
#include "host/geometry/make_curve.h"
#include "weld/kinds/bead/builder.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/feature.h"

// Carries the paths and sizes of a bead between its records and the builders that users edit.
// InitCreate fills a builder from a stored record or with fresh objects, and ToRecord gathers its
// values again. Both use the list of pairs in Settings, so one entry there serves both directions,
// while places are handled apart. InitCreate must come first, as the path's later methods reach
// the whole bead through m_parentBuilder. After a change, UpdatePath lays the path anew and hands
// the curve to the limits.
OM_REGISTER_BUILDER(KYR::WeldJA::BeadPathBuilder, 16)
OM_REGISTER_BUILDER(KYR::WeldJA::BeadSizeBuilder, 15)

namespace KYR::WeldJA {
// ---- a path ---------------------------------------------------------------------------------------------------------

constexpr auto BeadPathBuilder::Settings() {
    using B = BeadPathBuilder;
    using Bead::Path;
    // A field that is not paired here is neither loaded from the record nor written back to it.
    return std::tuple(
        std::pair(&B::m_pathSection, &Path::section), std::pair(&B::m_offsetInFace, &Path::in_face),
        std::pair(&B::m_offsetAlongNormal, &Path::along_normal), std::pair(&B::m_createEndToStart, &Path::end_to_start),
        std::pair(&B::m_offsetMethod, &Path::method), std::pair(&B::m_reverseOffsetDirection, &Path::reverse_offset));
}
void BeadPathBuilder::InitCreate(BeadBuilder& parent, const Bead::Path& stored) {
    init_object(parent.GetOwningPart());
    m_parentBuilder = &parent;
    // Must come before the offsets below, which look at what it has put into the members.
    parent.TakeSettings(Settings(), *this, stored);
    m_pathSection = stored.section ? parent.Borrow(stored.section) : parent.NewSection();
    // An offset with a stored expression borrows it, and one without gets a new expression of 0.
    for (auto* offset : {&m_offsetInFace, &m_offsetAlongNormal})
        *offset = *offset ? parent.Borrow(offset->get()) : parent.NewExpression(0, Unit::length);
    m_startPath = parent.NewPlace(stored.start, false);
    m_endPath = parent.NewPlace(stored.end, true);
}
Bead::Path BeadPathBuilder::ToRecord() const {
    Bead::Path r{.start = BeadBuilder::PlaceOf(*m_startPath), .end = BeadBuilder::PlaceOf(*m_endPath)};
    BeadBuilder::GiveSettings(Settings(), *this, r);
    return r;
}

void BeadPathBuilder::SetSweepPath(Weld::ScratchCurve curve) {
    // Takes over the former curve until the end of the method, so that it goes only after the
    // limits and the member have the new one.
    const Weld::ScratchCurve before(GetSweepPath());
    // The curve may be empty after a failure, and the limits then get an empty path too.
    if (curve) {
        ARC_SPLINE_convert_to_bcurve(curve);
        RM_set_sleep_state(curve, true);
    }
    // The limits need the tag before release() gives the curve up.
    for (OnPathDimBuilder* limit : {m_startPath.get(), m_endPath.get()}) limit->SetPath(curve);
    set(m_sweepPathTag, OM::Owned<OM::Object>(OM::find(curve.release())));
}

BeadPathBuilder::Updated BeadPathBuilder::UpdatePath() {
    const Bead::Record bead = m_parentBuilder->ToRecord();
    const Weld::BeadData data(bead);
    Updated updated;
    Weld::ScratchCurve curve;
    try {
        // Evaluated first, so that this information is kept even if laying the path then throws.
        updated.evaluation = data.FindEvaluationInfo(ToRecord());
        curve = data.UpdatePath(ToRecord());
    } catch (const Error::Exception& e) {
        // Without a path there is just no curve, which is not reported as an error.
        if (e.askCode() != Fault::no_bead_path) updated.code = e.askCode();
    }
    // Also runs after a failure, so that no outdated curve stays in the builder.
    SetSweepPath(std::move(curve));
    return updated;
}
std::vector<Point3> BeadPathBuilder::ComputeCenterline(tag_t curve) const {
    return Weld::BeadData(m_parentBuilder->ToRecord()).ComputeCenterline(curve);
}

// ---- a size ---------------------------------------------------------------------------------------------------------

static bool is_same(Bead::Shape shape, const Bead::Size& a, const Bead::Size& b, double tol) {
    using Size = Bead::Size;
    // Holds only if each of the named dimensions agrees within the tolerance.
    const auto same = [&](auto... value) { return ((std::abs(a.*value - b.*value) <= tol) && ...); };
    switch (shape) {
    case Bead::Shape::Ellipse:
        return same(&Size::semi_minor, &Size::semi_major);
    case Bead::Shape::Tube:
        return same(&Size::tube_diameter);
    case Bead::Shape::Triangle:
        // Only the dimensions that the chosen method uses are compared; a differing base does not
        // matter when the throat is given.
        return a.triangle_method == Bead::TriangleMethod::ThroatThickness
                   ? same(&Size::throat)
                   : same(&Size::triangle_base, &Size::triangle_height);
    case Bead::Shape::Rectangle:
        return same(&Size::rectangle_height, &Size::rectangle_base);
    default:
        // A sketch has no preset dimensions, so it ends up as Custom.
        return false;
    }
}
static Bead::Preset preset_of(Bead::Shape shape, const Bead::Size& size, double tol) {
    // Counts up through the presets until one matches or Custom is reached. The number of a preset
    // is also the index of its defaults, so a tube that first matches index 2 gets Preset(2), and
    // of two equal presets the lower wins.
    int i = 0;
    while (Bead::Preset(i) != Bead::Preset::Custom &&
           !is_same(shape, size, Weld::WeldBeadParms::GetBeadCustomerDefaults(i), tol))
        ++i;
    return Bead::Preset(i);
}

constexpr auto BeadSizeBuilder::Settings() {
    using B = BeadSizeBuilder;
    using Bead::Size;
    // Dimensions of all shapes are kept, whichever is in use, so switching the shape does not lose
    // them.
    return std::tuple(
        std::pair(&B::m_triangleMethod, &Size::triangle_method), std::pair(&B::m_triangleType, &Size::triangle_type),
        std::pair(&B::m_semiMinor, &Size::semi_minor), std::pair(&B::m_semiMajor, &Size::semi_major),
        std::pair(&B::m_tubeDiameter, &Size::tube_diameter), std::pair(&B::m_rectangleBase, &Size::rectangle_base),
        std::pair(&B::m_rectangleHeight, &Size::rectangle_height), std::pair(&B::m_triangleBase, &Size::triangle_base),
        std::pair(&B::m_triangleHeight, &Size::triangle_height), std::pair(&B::m_throatThickness, &Size::throat));
}
void BeadSizeBuilder::InitCreate(BeadBuilder& parent, const Bead::Size& size) {
    init_object(parent.GetOwningPart());
    const bool stored = size.place.value;
    // A size without a place value is new and keeps the builder's own preset. For a stored one, a
    // hundredth of the distance tolerance applies, so 0.01 becomes 0.0001 and a slightly changed
    // size counts as Custom.
    if (stored) m_sizeString = preset_of(parent.GetType(), size, parent.GetDistanceTolerance() / 100);
    parent.TakeSettings(Settings(), *this, size);
    m_customSection = size.sketch ? parent.Borrow(size.sketch) : parent.NewSection();
    m_pathLocation = parent.NewPlace(size.place, false);
    // The place needs the bead's current preview curve to be measured along.
    m_pathLocation->SetPath(parent.GetPreviewPath());
}
Bead::Size BeadSizeBuilder::ToRecord() const {
    Bead::Size r{.place = BeadBuilder::PlaceOf(*m_pathLocation), .sketch = m_customSection};
    BeadBuilder::GiveSettings(Settings(), *this, r);
    return r;
}
} // namespace KYR::WeldJA
