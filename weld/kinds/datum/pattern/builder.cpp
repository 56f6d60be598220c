// A pattern builder is set up, and lays its planes.
#include "weld/kinds/datum/pattern/builder.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/datum/pattern/members.h"

// Sets up a builder for a measurement pattern and cuts its path with planes, making one location
// item for each plane. set_up first creates the collector and the section and only then reads an
// existing set into the builder. CreateMeasurementPatterns replaces all items on each call; a
// change of the path merely drops them, so it must be called again to get new ones.
OM_REGISTER_BUILDER(KYR::WeldJA::EasyPatternBuilder, 38)

namespace KYR::WeldJA {
using B = EasyPatternBuilder;

void B::set_up(FEATURE_RECORD* pattern) {
    // Given a member, the builder works on the whole set; null leaves it without one.
    FEATURE_RECORD* set = pattern && Weld::SetOf(*pattern) ? Weld::SetOf(*pattern) : pattern;
    if (set && Weld::AskFamily(WELD__ask_feat_type_of_set2(set->ask_tag())) != Weld::Family::measurement)
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(*set) + " is no measurement pattern");
    set_frec(set);
    WELD_pref_populate_udo_data();
    m_distanceTolerance = scale_of(ask_part()).tol();
    m_angleTolerance = TOLER_ask_angular_tol();
    m_surfaceVectorFace = NewCollector(true);
    m_patternPath = NewSection();
    if (set) ConvertFrecToBuilderData(set);
}
void B::Notify(OM::TaggedObject* changed) {
    if (changed == m_patternPath.get()) DropLocations();
}
Weld::PointRules B::AskPointRules() const {
    // Filled by position, so the order must match the fields of PointRules.
    return {m_numberSurfaceVectors,
            m_trimEdgeOffset,
            m_backEdgeOffset,
            m_maximumSpacing,
            m_minimumFlangeWidth,
            m_reverseDirection,
            m_hemMethod == HemMethodTypes::NormalToBody};
}

void B::DropLocations() {
    // Walks a copy, so the loop holds even if destroying a location alters m_patternItems.
    for (MeasurementPatternLocation* location : std::vector(m_patternItems)) OM::destroy(location);
    set(m_patternItems, decltype(m_patternItems){});
}
int B::CreateMeasurementPatterns() {
    DropLocations();
    const Matrix3 part;
    Weld::PlaneRules rules{.normals = {part.x, part.y, part.z},
                           .grid = m_gridIncrement,
                           .steepest = m_gridAngleTolerance,
                           .tol = m_distanceTolerance};
    // The number of the method less one picks the single normal to keep: 1 gives x, 2 gives y and
    // 3 gives z. InferPlanes keeps all three.
    if (m_planeMethod != PlaneMethodTypes::InferPlanes)
        rules.normals = {rules.normals.at(static_cast<std::size_t>(m_planeMethod) - 1)};
    if (m_spacingMethod == SpacingMethodTypes::SinglePlane) rules.only_at = m_planeLocation;
    std::vector<Weld::PatternPlane> planes = LayPlanes(Weld::PatternPath(*m_patternPath), rules);

    // One plane may cross the path several times: the edited points stay on their side of the panel.
    if (const auto old = Weld::PatternMembers(get_frec()).AskPlane(); old && rules.only_at && planes.size() > 1)
        planes = {
            std::ranges::min(planes, {}, [&](const Weld::PatternPlane& p) { return distance(p.base, old->origin); })};
    for (const Weld::PatternPlane& plane : planes)
        set_at(
            m_patternItems, m_patternItems.size(),
            OM::Owned<MeasurementPatternLocation>(OM::Factory<MeasurementPatternLocation>::Create(ask_part(), plane)));
    return GetNumberPatternItems();
}
int B::GetNumberPatternItems() const { return static_cast<int>(m_patternItems.size()); }
MeasurementPatternLocation* B::GetPatternItems(int i) const { return at(m_patternItems, static_cast<std::size_t>(i)); }
} // namespace KYR::WeldJA
