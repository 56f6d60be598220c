// Reads the settings of a pattern back from one of its sets, such that a commit puts every point where it is now.
#include "weld/base/feature/entities.h"
#include "weld/base/feature/feature_set.h"
#include "weld/kinds/datum/pattern/builder.h"
#include "weld/kinds/datum/pattern/members.h"
#include "weld/kinds/point/chains.h"

namespace KYR::Weld {
// Recovers the builder's settings from an existing set. PatternMembers splits the set into surface
// points and others, and sorts the former outward from the plane's origin.
// ConvertFrecToBuilderData copies what the first surface point has stored, then searches the
// geometry for a path, makes the locations and has ReadOffsets measure the offsets from the
// points. It may return early at several steps, and what was set before then stays.
static Point3 place_of(const FEATURE_RECORD* f) {
    return ES_ask_coordinates_of_point(WELDPT_get_final_point(WELDPT_get_weldpt_parms(f)));
}

// Both lists stay empty if the record is no feature set, and members that are no weld points are
// skipped. The sort puts the point nearest the plane's origin first, so points 12 and 2 away come
// out as 2, 12; ReadOffsets relies on this order.
PatternMembers::PatternMembers(const FEATURE_RECORD* set) {
    if (!parms_of<WeldFsetParms>(set)) return;
    for (FEATURE_RECORD* f : FSET_GetAllMembersOfFeatureSet(*set))
        if (const WeldPtParms* point = WELDPT_get_weldpt_parms(f))
            (point->Kind() == Kind::measurement_surface ? surfaces : others).push_back(f);
    if (const auto plane = AskPlane())
        std::ranges::stable_sort(surfaces, {},
                                 [&](const FEATURE_RECORD* f) { return distance(place_of(f), plane->origin); });
}
// Gives nothing if the set has no surface point left or the first one has no plane.
std::optional<PlaneData> PatternMembers::AskPlane() const {
    const tag_t plane = surfaces.empty() ? 0 : WELDPT_read_parms(surfaces[0]).section_plane;
    return plane ? std::optional(ES_ask_plane_data(plane)) : std::nullopt;
}
} // namespace KYR::Weld

namespace KYR::WeldJA {
using namespace Weld;
using B = EasyPatternBuilder;

static double nice(double value) { return WELDPT_round_to_nice_value(value, 1e-6); }

// What crosses the plane nearest to its origin: an edge of the faces, else a curve of the part. Of several that meet
// there the steepest is the path; one is enough, since the offsets are read from it, too.
static std::optional<SC_rule> find_path(tag_span faces, const PlaneData& plane, double tol) {
    tag_t best = 0;
    std::pair least(1e300, 0.);
    const auto consider = [&](tag_t curve) {
        // Pairs compare by distance first, then by angle to the plane's normal. Distances below
        // the tolerance are raised to it, so that they tie: with a tolerance of 0.1, a hit 0.07
        // away at 5 degrees beats one 0.02 away at 80 degrees.
        for (const CurveHit& hit : CurveEvaluator(curve).cut(plane.origin, plane.normal, tol))
            if (const std::pair misfit(std::max(distance(hit.point, plane.origin), tol),
                                       DFM_abs_angle_between_vecs(hit.tangent, plane.normal));
                misfit < least)
                std::tie(least, best) = std::pair(misfit, curve);
    };
    for (const tag_t face : faces) std::ranges::for_each(weld_modl_ask_face_edges(face), consider);
    // Curves are tried only if no edge passes within the tolerance. A more distant edge still wins
    // if no curve comes nearer.
    if (least.first > tol)
        for (const auto* curve : OM::objects_of<CURVE>(PartAtWork())) consider(curve->ask_tag());
    if (!best) return {};
    return OM::find_as<CURVE>(best) ? SC_curve_rule({&best, 1}) : SC_edge_rule({&best, 1});
}

void B::ConvertFrecToBuilderData(FEATURE_RECORD* set) {
    using Record = WELDPT_appl_data_s;
    const PatternMembers members(set);
    const auto plane = members.AskPlane();
    if (!plane) return;
    const Record first = WELDPT_read_parms(members.surfaces[0]);
    // A stored tolerance of about zero counts as not set, and the builder keeps its own.
    if (std::abs(first.distance_tolerance) > EQ_ask_length_tolerance()) m_distanceTolerance = first.distance_tolerance;
    if (std::abs(first.angle_tolerance) > EQ_ask_length_tolerance()) m_angleTolerance = first.angle_tolerance;
    m_patternPath->SetTolerances(0.95 * m_distanceTolerance, m_distanceTolerance, m_angleTolerance);

    // The trim or hem point may have been deleted; the others of a hem still tell how it was placed.
    if (first.spacing_calc_method != Record::SpacingCalc::Arclength) m_type = Types::HemAndSurface;
    if (first.spacing_calc_method == Record::SpacingCalc::NormalToBody) m_hemMethod = HemMethodTypes::NormalToBody;
    const Vector3& n = plane->normal;
    m_planeMethod = n.z > 0.5   ? PlaneMethodTypes::ParallelZCPlanes
                    : n.y > 0.5 ? PlaneMethodTypes::ParallelYCPlanes
                                : PlaneMethodTypes::ParallelXCPlanes;
    // Edit accepts exactly one location, so the grid is never restored.
    m_spacingMethod = SpacingMethodTypes::SinglePlane;
    // For a plane through (10,20,350) with the normal (0,0,1) this is 350.
    m_planeLocation = nice(dot(plane->origin - Point3{}, n));
    m_gridIncrement = 50;
    m_gridAngleTolerance = 90;
    m_numberSurfaceVectors = static_cast<int>(members.surfaces.size());
    m_lengthAndWidth = first.default_width;
    m_height = first.default_height;
    const PART_scale scale = scale_of(ask_part());
    // Fallbacks, scaled to the part's units. They stay if no faces or no path can be found below.
    m_trimEdgeOffset = m_backEdgeOffset = scale.mm(2);
    m_maximumSpacing = scale.mm(20);
    m_minimumFlangeWidth = scale.mm(6);

    tag_list faces = first.face_set_info.AllFaces();
    // Drops faces whose kernel entity no longer exists.
    std::erase_if(faces, [](tag_t t) { return PX_ask_ptag_of_ky_eid(t) == BV_ENTITY_null; });
    if (faces.empty()) return;
    m_surfaceVectorFace->ReplaceRules({SC_face_rule(faces)});
    const auto rule = find_path(faces, *plane, m_distanceTolerance);
    if (!rule) return;
    m_patternPath->ReplaceRules({*rule});
    // The first location is read below, so there must be one.
    if (!CreateMeasurementPatterns()) return;

    const Panel panel(faces, scale, m_distanceTolerance);
    const PatternPath path(*m_patternPath);
    std::vector<Point3> points = each(members.surfaces, place_of);
    try {
        const FlangeSection section(panel, path, m_patternItems[0]->AskPlane(), IsHem());
        if (section.Faces().empty()) return;
        // Opposite directions give a negative product: a normal of (0,0,1) and a stored z of
        // (0,0,-1) mean reversed.
        m_reverseDirection = dot(section.Normal(points[0]), ES_ask_matrix_values_of_entity(first.csys).z) < 0;
        ReadOffsets(section, path, points);
    } catch (const Error::Exception&) { ERROR_acknowledge(); } // the panel has changed: the user picks it anew
}

void B::ReadOffsets(const FlangeSection& section, const PatternPath& path, std::span<const Point3> points) {
    const auto from_path = [&](const Point3& p) { return distance(p, *path.Nearest(p)); };
    const double width = section.Width();
    m_trimEdgeOffset = nice(from_path(points[0]));
    // A single point in the middle may be there because the flange is narrow, so the minimum width
    // is left alone. Otherwise the minimum is lowered to the width: with a width of 5 and a point
    // at 2, it drops from 6 to 5, and the flange no longer counts as too narrow.
    const bool in_the_middle = points.size() == 1 && std::abs(m_trimEdgeOffset - width / 2) <= m_distanceTolerance;
    if (!in_the_middle) m_minimumFlangeWidth = std::min(m_minimumFlangeWidth, nice(width));
    if (points.size() < 2) return;

    // The second point keeps its distance from the edge to which it is nearer.
    const auto from_back = section.DistanceFromBackEdge(points[1]);
    // With a width of 20 and points at 2 and 17, the second is 3 from the back edge, so that
    // offset is kept. The maximum spacing becomes 20, more than the gap of 15, and so does not
    // take over.
    if (from_back && *from_back < from_path(points[1]) - m_distanceTolerance && *from_back + m_trimEdgeOffset < width) {
        m_backEdgeOffset = nice(*from_back);
        m_maximumSpacing = nice(width);
    } else {
        // With a width of 50 and points at 2 and 22, the spacing of 20 is kept. The back offset is
        // lowered if the second point lies closer to the back edge than that.
        m_maximumSpacing = nice(from_path(points[1]) - m_trimEdgeOffset);
        m_backEdgeOffset = std::min(m_backEdgeOffset, nice(width - from_path(points[1])));
    }
}
} // namespace KYR::WeldJA
