// What edge preparation, exports and other libraries ask about the plates of a joint.
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/math/angle.h"
#include "host/part/occurrence.h"
#include "host/system/text.h"
#include "weld/kinds/joint/contacts.h"
#include "weld/kinds/joint/joint_split.h"
#include "weld/kinds/joint/plates.h"

namespace KYR::Weld {
using namespace Joints;

static const Joint& master_of(const FEATURE_RECORD& f) {
    const auto* split = parms_of<JointSplit>(&f);
    if (!split) ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(f) + " is no welding joint");
    split->GetMasterJoint()->LoadPartsOfJoint();
    return *split->GetMasterJoint();
}
bool Joint::IsWeldJoint(const FEATURE_RECORD* f) { return parms_of<Joint>(f); }
bool Joint::IsClonedWeldJoint(tag_t object) {
    const tag_t part = PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(object));
    return part && Attr::HasUserAttribute(part, "ClonedWeld");
}
void Joint::DeleteAttributesStartingWith(tag_t object, bool ignore_case, Attr::Type type, std::string prefix,
                                         bool numbered_only) {
    if (!object) return;
    if (ignore_case) prefix = STR_make_uc(prefix);
    Attr::Iterator all(object);
    while (const auto a = all.GetNext()) {
        const std::string title = ignore_case ? STR_make_uc(a->desc.title) : a->desc.title;
        if (title.starts_with(prefix) && (!numbered_only || STR_is_all_digits(STR_trim(title.substr(prefix.size())))))
            Attr::RemoveUserAttribute(object, a->desc.title, type);
    }
}
int Joint::DoesJointContainFillets(tag_t curve, const FEATURE_RECORD& f) {
    const Joint* joint = master_of(f).Split()->GetJointParmsFromCurve(curve);
    const SegmentValues values = joint ? joint->ReadEdgePrepValues() : SegmentValues{};
    return values.mold.IsGiven() + 2 * values.opposite.IsGiven();
}

// ---- the two sides --------------------------------------------------------------------------------------------------

static Input faces_of_side(Type type, Side side) {
    if (type == Type::Groove) return side == Side::First ? primary_face : secondary_face;
    return type == Type::Corner && side != Side::First ? target_face : placement_face;
}
tag_list Joint::GetSourceBodiesForSide(Side side) const {
    return Shown(BodiesOf(AskPicks()[faces_of_side(m_weldType, side)]));
}
tag_t Joint::AskXformForCurvePosition(Side side) const {
    if (m_weldType != Type::Groove && m_weldType != Type::Socket && !StandsOnTarget(m_weldType, Type::Corner)) return 0;
    const Pieces faces = AskPicks()[faces_of_side(m_weldType == Type::Groove ? Type::Groove : Type::Corner, side)];
    return faces.empty() ? 0 : faces[0].xform;
}
std::array<tag_t, 2> Joint::FindPartOfJoint() const {
    const Picks picks = AskPicks();
    const auto part = [&](Input i) { return picks[i].empty() ? 0 : PART_ask_part_of_object(picks[i][0].entity); };
    if (m_weldType == Type::Groove) return {part(primary_edge), part(secondary_edge)};
    if (m_weldType == Type::Corner) return {part(placement_face), part(target_face)};
    return {part(master_edge), 0};
}
bool Joint::IsFaceSelectionsFromSameBody() const { return !AskPort() && AreFromOneBody(AskPicks()); }
bool Joint::IsTouching() const {
    Scene scene;
    return AskPort() || (AskOutputCurve() && Joints::IsTouching(scene, AskPicks(), PathOfCurve(AskOutputCurve())));
}
bool Joint::IsLimited() const {
    const tag_t curve = Master().AskOutputCurve();
    if (!curve) return false;
    if (const auto whole = AskPort() ? std::nullopt : CreatePath())
        return std::abs(whole->length() - PathOfCurve(curve).length()) > fine;
    const DIEDES_generic_limits_s l = GetLimits();
    const auto is_set = [](const EXP_expression* e) { return e && std::abs(e->ask_value()) > 1e-10; };
    return l.start_point || l.end_point || is_set(l.start_exp) || is_set(l.end_exp);
}

tag_t Joint::AskOpposingFace(tag_t face) { return face ? Shown(OpposingFace(PieceOf(face))) : 0; }
tag_list Joint::GetTargetFaces(const FEATURE_RECORD& f) { return Shown(master_of(f).AskPicks()[target_face]); }

std::optional<std::array<tag_t, 2>> Joint::FindGrooveFacesFromBodies(tag_t body1, tag_t body2) {
    Scene scene;
    for (const Piece& a : FacesOf(PieceOf(body1)))
        for (const Piece& b : FacesOf(PieceOf(body2)))
            if (VEC3_angle_with_sense(scene.Normal(a), scene.Normal(b)) < 45 && scene.Touch(a, b))
                return std::array{Shown(a), Shown(b)};
    return std::nullopt;
}

// ---- the far side of the plates -------------------------------------------------------------------------------------

static Pieces opposing(const Pieces& faces) {
    Pieces out;
    for (const Piece& face : faces) AddOnce(out, OpposingFace(face));
    return out;
}
// The edge of the face that lies nearest to the start of the master edge; of several the one that runs most like it.
static Piece edge_along(Scene& scene, const Piece& face, const Piece& master) {
    const CurveEnds ends = CurveEvaluator(scene(master)).ends();
    const auto away = [&](const Piece& e) { return BV_range(scene(e), ends.start).distance; };
    const Pieces all = EdgesOf(face);
    const double nearest = away(std::ranges::min(all, {}, away));
    return std::ranges::min(those(all, [&](const Piece& e) { return away(e) < nearest + fine; }), {},
                            [&](const Piece& e) {
                                return DFM_abs_angle_between_vecs(CurveEvaluator(scene(e)).closest(ends.start).tangent,
                                                                  ends.start_direction);
                            });
}
// The far side of a lap is the edge of the lower plate, under the upper one: where the plane square to the joint cuts
// the border of the target on the placement faces.
static Pieces lap_edges(Scene& scene, const Picks& picks) {
    Pieces edges;
    for (const Piece& master : picks[master_edge]) {
        const auto [point, tangent] = Middle(Path(scene(master)));
        for (const Piece& edge : EdgesOf(picks[target_face]))
            for (const CurveHit& cut : CurveEvaluator(scene(edge)).cut(point, tangent, fine))
                if (const auto above = scene.Nearest(picks[placement_face], cut.point);
                    above && length(cross(cut.point - above->point, above->normal)) <= fine &&
                    distance(cut.point, point) > 10 * fine)
                    AddOnce(edges, edge);
    }
    return edges;
}

std::array<tag_list, 4> Joint::GetConstructionFaces(const FEATURE_RECORD& f, ConstructionFaceSide side) {
    const Picks p = master_of(f).AskPicks();
    const auto of_side = [side](const Pieces& faces) { return Shown(side == own_side ? faces : opposing(faces)); };
    if (p.type == Type::Groove)
        return {of_side(p[primary_face]), Shown(AdjacentFaces(p[primary_edge], p[primary_face])),
                of_side(p[secondary_face]), Shown(AdjacentFaces(p[secondary_edge], p[secondary_face]))};
    if (p[placement_face].empty() || p[master_edge].empty()) return {};
    Scene scene;
    if (side == opposite_side && p.type == Type::Lap)
        return {Shown(AdjacentFaces(lap_edges(scene, p), p[target_face])), Shown(p[placement_face])};
    if (side == opposite_side && p.type == Type::Corner && !DoesCornerOverlap(scene, p)) {
        Pieces ends;
        for (const Piece& face : p[target_face])
            AddOnce(ends, AdjacentFaces({edge_along(scene, face, p[master_edge][0])}, {face}));
        return {Shown(p[placement_face]), Shown(ends)};
    }
    return {of_side(p.Faces(Side::First)), Shown(p[target_face])};
}

// The course of the joint on the far faces, also beyond their borders.
static std::optional<Path> moved_onto(const BV_list& faces, const Path& path) {
    const FaceFinder finder{BV_span(faces)};
    OwnedList moved;
    for (const OwnedList own(path.curves(path.first(), path.last())); const BV_ENTITY_t c : own.get()) {
        const CurveEvaluator curve(c);
        std::vector<Point3> points = curve.equal_points(17);
        if (curve.closed(fine)) points.push_back(points[0]);
        for (Point3& p : points) {
            const BV_ENTITY_t face = faces[static_cast<std::size_t>(finder.nearest(p)->index)];
            const Point2 uv = BV_SURF_parameterise_vector(face, p);
            p = BV_SURF_eval_with_normal(face, uv.x, uv.y).point;
        }
        moved.add(CurveThrough(points));
    }
    return Path(moved, fine);
}
static std::optional<Path> opposite_of_butt(Scene& scene, const Picks& picks, const Path& own) {
    const Pieces first = opposing(picks[primary_face]), second = opposing(picks[secondary_face]);
    if (first.empty() || second.empty()) return std::nullopt;
    const double apart = BV_range(scene(first), scene(second)).distance;
    // A groove weld from the far side has cut the far edges back, and perhaps those of the joint away.
    if (apart > BV_range(scene(picks[primary_face]), scene(picks[secondary_face])).distance + fine)
        return moved_onto(scene(first), CreateOverlapCurve(scene, picks).value_or(own));
    const double gap = apart > fine ? apart + fine : fine;
    EdgePairs edges;
    edges.Match(scene, EdgesOf(first), EdgesOf(second), gap);
    Picks far{{}, Type::Groove};
    AddOnce(far[primary_edge], edges.first);
    AddOnce(far[secondary_edge], edges.second);
    return CreateOverlapCurve(scene, far);
}
static std::optional<Path> opposite_of_standing(Scene& scene, Picks picks) {
    const Pieces outline = EdgesOf(picks[placement_face]);
    picks[master_edge] = picks.type == Type::Lap ? lap_edges(scene, picks)
                                                 : those(EdgesOf(opposing(picks.Faces(Side::First))),
                                                         [&](const Piece& e) { return Has(outline, e); });
    if (picks.type == Type::Lap) std::swap(picks[target_face], picks[placement_face]);
    return CreateOverlapCurve(scene, picks);
}
tag_t Joint::GetOppositeCurve(tag_t curve, const FEATURE_RECORD& f) {
    const Joint& master = master_of(f);
    const Picks picks = master.AskPicks();
    const Path own = PathOfCurve(DIEDES_UTILS_OCC_ask_prototype_of_tag(curve));
    const CurveEnds ends = own.ends();
    Scene scene;
    if (picks.type == Type::Corner && !DoesCornerOverlap(scene, picks)) return GEN_BVTPAD_curve_copy(curve);
    auto path =
        picks[placement_face].empty() ? opposite_of_butt(scene, picks, own) : opposite_of_standing(scene, picks);
    if (!path) return 0;
    if (master.IsLimited() || master.Split()->GetNumberJoints() > 1) {
        // On a closed path the way round has to be that of the curve.
        const bool along = dot(path->closest(ends.start).tangent, ends.start_direction) > 0;
        path = along || !IsClosed(*path) ? TrimBetweenPoints(*path, ends.start, ends.end)
                                         : TrimBetweenPoints(*path, ends.end, ends.start);
    }
    return NewCurve(*path, f.ask_part());
}
} // namespace KYR::Weld
