// Gathers the faces and edges that a bevel is measured from.
#include "weld/kinds/edgeprep/plate_edge.h"
#include "host/part/xform.h"
#include "weld/kinds/joint/plates.h"
#include "weld/kinds/joint/profile.h"

namespace KYR::Weld::Bevels {
using namespace Joints;

// ---- faces ----------------------------------------------------------------------------------------------------------

void Faces::Add(BV_ENTITY_t face, const Matrix4& to_here) {
    if (face == BV_ENTITY_null) return;
    // The inverse is kept because every question travels into the space of the face, and its
    // answer back.
    m_faces.push_back({face, FaceFinder(BV_span(face)), to_here, inverse(to_here)});
}
void Faces::Add(const Pieces& faces, const Matrix4& to_here) {
    // The piece's own placement is applied first, then the way from the picking part to here.
    for (const auto& [face, xform] : faces)
        Add(PX_ask_ptag_of_ky_eid(face), concat_matrices(to_here, XFORM_ask_place(xform)));
}
// Farther than a real hit, so it loses every comparison; callers can tell it by the null face.
static constexpr Faces::Hit nowhere{BV_ENTITY_null, 1e300, {}, {}};
Faces::Hit Faces::Face::Nearest(const Point3& p) const {
    const auto hit = finder.nearest(Math::apply(from_here, p));
    // The distance is passed on as measured in the space of the face, so it holds only for
    // placements that do not scale.
    return hit ? Hit{face, hit->distance, Math::apply(to_here, hit->point), Math::apply(to_here, hit->normal)}
               : nowhere;
}
Faces::Hit Faces::Nearest(const Point3& p, const Point3& by) const {
    if (m_faces.empty()) return nowhere;
    // The second point chooses the face and the first is then measured to it, so another face may
    // well be nearer to the result's point.
    return std::ranges::min_element(m_faces, {}, [&](const Face& f) { return f.Nearest(by).distance; })->Nearest(p);
}
Faces::Hit Faces::Nearest(const Point3& p) const {
    Hit best = nowhere;
    for (const Face& f : m_faces)
        if (const Hit hit = f.Nearest(p); hit.distance < best.distance) best = hit;
    return best;
}

// ---- the two sides --------------------------------------------------------------------------------------------------

// Of the targets, those edges that the master edges lie on, or over where the plates have a gap.
static Pieces edges_below_masters(const Picks& p) {
    Scene scene;
    const double reach = ReachOfBorder(scene, p);
    return those(EdgesOf(p[target_face]), [&](const Piece& own) {
        return std::ranges::any_of(p[master_edge], [&](const Piece& edge) {
            const BV_list both = scene.Curves({own, edge});
            // Only a stretch along which both curves run together within reach counts; edges that
            // merely cross a master edge do not. An edge that yields no curve is passed over.
            return both.size() == 2 &&
                   std::ranges::count(INT_curve_curve(both[0], both[1], reach), Meeting::stretch, &Meeting::kind) > 0;
        });
    });
}
// The second plate of a corner is bevelled from its end face, which lies flush with the mold face of the first.
SidePicks PicksOfSide(const Picks& p, Side side) {
    const bool first = side == Side::First;
    if (!IsStanding(p.type) && p.type != Type::Corner) {
        // Beams have joints along both of their flanges, and each tells the faces of both.
        const Pieces &edges = p[first ? primary_edge : secondary_edge], &all = p[first ? primary_face : secondary_face],
                     own = those(all, [&](const Piece&face) { return ShareOne(EdgesOf(face), edges); }),
                     &faces = own.empty() ? all : own;
        // Where none of the picked faces shares an edge with the picked edges, all of them are
        // kept.
        return {edges, faces, AdjacentFaces(edges, faces)};
    }
    if (first) return {p[master_edge], p.Faces(Side::First), p[placement_face]};
    const Pieces edges = edges_below_masters(p);
    // The roles are swapped against the first plate: the target face is this plate's end here, and
    // its neighbours along the edges are what depths are measured from.
    return {edges, AdjacentFaces(edges, p[target_face]), p[target_face]};
}

// ---- the edge -------------------------------------------------------------------------------------------------------

static Path moved(const Path& path, const Matrix4& way) {
    // Spares the copy when the curve is in place already.
    if (MTX4_is_identity(way, 1e-10)) return path;
    const OwnedList curves(path.curves(path.first(), path.last()));
    BV_GEOM_transform(curves, Owned(BV_TRANSF_create(way)), false);
    return Path(curves, 12 * fine);
}
PlateEdge::PlateEdge(const Picks& picks, const SidePicks& side, tag_t curve, const Matrix4& to_here)
    : type(picks.type), path(moved(PathOfCurve(curve), to_here)) {
    source.Add(side.source, to_here);
    opposite.Add(side.opposite, to_here);
    if (StandsOnTarget(type)) target.Add(picks[target_face], to_here);
    if (type == Type::Corner) {
        // The other plate's edges go in first and only their ends are kept. The call below
        // overwrites them with the plate's own, so the order must stay. Only the first side has
        // the master edges, which tells the two apart.
        TakeEdges(PicksOfSide(picks, side.edges == picks[master_edge] ? Side::Second : Side::First).edges, to_here);
        beyond_corner = edge_ends;
    }
    TakeEdges(side.edges, to_here);
}
PlateEdge::PlateEdge(Path edge, Faces top, Faces end, Faces floor)
    : type(Type::Fillet), path(std::move(edge)), source(std::move(top)), opposite(std::move(end)),
      target(std::move(floor)), edge_ends{path.ends().start, path.ends().end}, edge_length(path.length()) {}
void PlateEdge::TakeEdges(const Pieces& edges, const Matrix4& to_here) {
    // Replaces what was taken before, so one call has to bring all edges of the plate.
    edge_ends.clear();
    edge_length = 0;
    for (const auto& [edge, xform] : edges) {
        const BV_ENTITY_t own = PX_ask_ptag_of_ky_eid(edge);
        const Path course = own == BV_ENTITY_null ? PathOfCurve(edge) : Path(own);
        const Matrix4 way = concat_matrices(to_here, XFORM_ask_place(xform));
        edge_ends.insert(edge_ends.end(), {Math::apply(way, course.ends().start), Math::apply(way, course.ends().end)});
        edge_length += course.length();
    }
}

std::array<bool, 2> PlateEdge::IsEdgeLimited() const {
    // The tolerance grows with the plate's own edges: 4 m allow 10 mm, and from 10 m on it stays
    // at 25 mm. Lower algorithm versions keep the fine one.
    const double tol = AlgorithmVersionGet() >= 189900 ? std::clamp(0.0025 * edge_length, fine, 25 * mm) : fine;
    const auto goes_on = [&](const std::vector<Point3>& ends, const Point3& p) {
        const auto ends_the_chain = [&](const Point3& e) {
            // Each end finds itself, so a count of 1 is a free end and 2 a joint between edges.
            // With edges from A to B and B to C, a path that stops at B is limited, one that stops
            // at A or C is not.
            return std::ranges::count_if(ends, [&](const Point3& q) { return distance(e, q) <= 12 * fine; }) == 1;
        };
        // With no ends at all this is true, so a plate without edges limits the path at both ends.
        return std::ranges::none_of(ends, [&](const Point3& e) { return distance(p, e) <= tol && ends_the_chain(e); });
    };
    // The weld in a corner ends with the plate that ends first.
    const auto is_limited = [&](const Point3& p) {
        return goes_on(edge_ends, p) || (type == Type::Corner && goes_on(beyond_corner, p));
    };
    return {is_limited(path.ends().start), is_limited(path.ends().end)};
}
} // namespace KYR::Weld::Bevels
