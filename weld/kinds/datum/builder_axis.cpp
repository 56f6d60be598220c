// How the datum builders move their axis: onto the grid, onto the faces, into the middle of a hole.
#include "host/geometry/given.h"
#include "weld/base/commit/steps.h"
#include "weld/kinds/datum/builder.h"
#include "weld/kinds/datum/faults.h"
#include "weld/kinds/datum/placing.h"
#include "weld/kinds/point/chains.h"

namespace KYR::WeldJA {
using namespace Weld;
using B = DatumCommonBuilder;

// Moves and turns the axis of a datum under edit and keeps m_coordinates and the three principal
// axis flags in step with it. A wanted point goes through ComputeAdjustedLocation, which snaps and
// projects it, and then through UpdateAxisPoint, which writes it. A pin centred in its boundary
// skips the adjusting and writes the measured centre directly. MoveOnto runs the same steps on a
// short-lived builder: new rules first, then the move, then the commit.
void B::SetDirectionAxis(tag_t axis) {
    if (!axis || OM::find_as<AXIS>(axis)) set(m_directionAxis, OM::Ref<AXIS>::of(axis));
}
bool B::CheckIfAxisIsValid() const { return GetDirectionAxis() != 0; }
void B::UpdateAxisPoint(const Point3& p) {
    if (!m_directionAxis) return;
    m_directionAxis->SetOrigin(p);
    set(m_coordinates, p);
}
void B::UpdateAxisVector(const Vector3& v) {
    if (m_directionAxis) m_directionAxis->SetDirection(Given::direction(v));
}
// A surface holds its part along its axis, a pin across it.
void B::UpdateControlDirection(const Vector3& direction) {
    // The comparison inverts the flags for a surface. With a direction closest to Z, across is
    // {true, true, false}: a pin gets X and Y, a surface gets only Z.
    const AxisFlags across = *AskAxesAcross(AskClosestPrincipalAxis(direction));
    SetPrincipalAxisX(across[0] == IsPin());
    SetPrincipalAxisY(across[1] == IsPin());
    SetPrincipalAxisZ(across[2] == IsPin());
}

// Snapping changes just the coordinates across the direction, projecting just the one along it.
// For direction Z, if the grid turns (12, 7, 40) into (10, 5, 40) and the faces are hit at z 41.2,
// the result is (10, 5, 41.2). A leaning direction has no across flags, so nothing is snapped and
// the hit is taken whole. Without a hit the snapped point stands.
Point3 B::ComputeAdjustedLocation(const Point3& given, const Vector3& direction) const {
    constexpr std::array coordinates{&Point3::x, &Point3::y, &Point3::z};
    const auto across = AskAxesAcross(direction);
    Point3 p = given;
    for (std::size_t i = 0; across && m_snapPointToGrid && i < coordinates.size(); ++i)
        if ((*across)[i]) p.*coordinates[i] = SnapToGrid(p.*coordinates[i], m_gridSnapTolerance);

    const auto hit =
        m_projectAlongDirection && m_restingFace ? ProjectOntoFaces(*m_restingFace, p, direction) : std::nullopt;
    if (!hit || !across) return hit.value_or(p);
    for (std::size_t i = 0; i < coordinates.size(); ++i)
        if (!(*across)[i])
            p.*coordinates[i] = WELDPT_round_to_nice_value(*hit.*coordinates[i], m_modelingTolerance * 1e-5);
    return p;
}
int B::AdjustAxisLocation() {
    if (!m_directionAxis) return 0;
    const Vector3 direction = m_directionAxis->GetDirection();
    // Tested before the point is written, so a refused axis stays where it was.
    if (m_snapPointToGrid && !AskAxesAcross(direction)) return Fault::snapping_leaning_axis;
    UpdateAxisPoint(ComputeAdjustedLocation(m_directionAxis->GetOrigin(), direction));
    return 0;
}
int B::UpdateAxisData() {
    const int code = AdjustAxisLocation();
    if (!code && m_directionAxis) UpdateControlDirection(m_directionAxis->GetDirection());
    return code;
}
void B::SetProjectAlongDirection(bool on) {
    set(m_projectAlongDirection, on);
    AdjustAxisLocation();
}
void B::SetSnapPointToGrid(bool on) {
    set(m_snapPointToGrid, on);
    // Adjusting reads the flag, so it comes after the set. It starts from the current origin:
    // switching the grid off does not bring back the point from before snapping.
    AdjustAxisLocation();
}

// ---- surfaces -----------------------------------------------------------------------------------------------------

void DatumSurfaceBuilder::MoveTo(const Point3& p) {
    const Point3 given = Given::point(p);
    // Without an axis there is no direction to snap across or project along, so the point is kept
    // as given.
    if (m_directionAxis)
        UpdateAxisPoint(ComputeAdjustedLocation(given, m_directionAxis->GetDirection()));
    else
        set(m_coordinates, given);
}
void DatumSurfaceBuilder::InitializeAxis(const Point3& near) {
    const auto nearest = NearestSeed(m_restingFace.tag, Given::point(near));
    if (!nearest) return;
    // A principal axis instead of the face normal itself, so that the across flags exist and the
    // point can snap.
    const Vector3 direction = AskClosestPrincipalAxis(nearest->normal);
    // The new direction is handed over because the axis still has its old one here.
    UpdateAxisPoint(ComputeAdjustedLocation(near, direction));
    UpdateAxisVector(direction);
    UpdateControlDirection(direction);
}
void DatumSurfaceBuilder::MoveMinimumDistance() {
    if (!m_directionAxis) return;
    // MoveTo snaps and projects once more, so the origin may end beside the nearest point.
    if (const auto nearest = NearestSeed(m_restingFace.tag, m_directionAxis->GetOrigin())) MoveTo(nearest->point);
}
bool DatumSurfaceBuilder::IsAxisOriginOnFace() const {
    const auto nearest = m_directionAxis ? NearestSeed(m_restingFace.tag, m_directionAxis->GetOrigin()) : std::nullopt;
    return nearest && distance(nearest->point, m_directionAxis->GetOrigin()) < m_modelingTolerance;
}

// ---- pins ---------------------------------------------------------------------------------------------------------

void DatumPinBuilder::LeaveFreeAlongSlot() {
    const Opening opening = MeasureOpening(*m_boundaryCurve, m_modelingTolerance);
    if (!opening.along) return;
    const AxisFlags across = *AskAxesAcross(AskClosestPrincipalAxis(*opening.along));
    // Flags are only cleared here. A pin along Z holds X and Y; a slot along X leaves it just Y.
    SetPrincipalAxisX(m_principalAxisX && across[0]);
    SetPrincipalAxisY(m_principalAxisY && across[1]);
    SetPrincipalAxisZ(m_principalAxisZ && across[2]);
}
int DatumPinBuilder::InitializeCenterPoint(bool turn_axis) {
    if (!m_directionAxis || m_boundaryCurve->AskEntities().empty()) return 0;
    if (const int code = CheckTolerance(m_modelingTolerance)) return code;
    const Opening opening = MeasureOpening(*m_boundaryCurve, m_modelingTolerance);
    if (!opening.inward) return Fault::boundary_without_normal;
    UpdateAxisPoint(opening.centre);
    if (turn_axis) {
        UpdateAxisVector(*opening.inward);
        UpdateControlDirection(*opening.inward);
    }
    // This code comes after the move: the axis is already at the centre, unlike with the two
    // faults above.
    return opening.shape == Opening::Shape::other ? Fault::neither_hole_nor_slot : 0;
}
} // namespace KYR::WeldJA

namespace KYR::Weld {
void DatumParms::MoveOnto(tag_span picked) {
    const auto edit = [&](auto& builder, SC_collector& own, const SC_rule& rule, auto&& move) {
        // The deleter destroys the builder also when the move or the commit throws.
        const std::unique_ptr<WeldJA::DatumCommonBuilder, void (*)(WeldJA::DatumCommonBuilder*)> held(
            &builder, [](auto* b) { b->Destroy(); });
        // The move measures against these faces or edges, so they must be replaced before it.
        own.ReplaceRules({rule});
        move(builder);
        builder.Commit();
    };
    if (IsPin()) {
        auto& pin = *WeldJA::DatumPinBuilderFactory::Create(nullptr, Feature());
        edit(pin, *pin.GetBoundaryCurve(), SC_edge_rule(picked), [](auto& b) { b.MoveToCenter(); }); // of any form
    } else {
        auto& surface = *WeldJA::DatumSurfaceBuilderFactory::Create(nullptr, Feature());
        edit(surface, *surface.GetRestingFace(), SC_face_rule(picked), [](auto& b) { b.MoveMinimumDistance(); });
    }
}
} // namespace KYR::Weld
