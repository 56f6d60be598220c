// Nearest places, lines through a sheet, and the edges round a weld. Boxes decide first, the kernel only then.
#include "weld/tools/advisor/scene.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "weld/base/terms/work_place.h"
#include <numbers>

namespace KYR::Weld::Advisor {
// Around goes this far to each side of the point, so its box is 0.1 long even with a depth of 0.
constexpr double thickest_stack = 0.05; // metres
constexpr double smooth_within = 45 * degrees;

// The angles start on the x axis of the plane and stop one step short of the full turn, so no
// place comes twice: a count of 4 gives 0, 90, 180 and 270 degrees. A count of 0 gives an empty
// ring.
std::vector<Point3> Ring(const Point3& centre, const Vector3& normal, double radius, int count) {
    const Matrix3 axes = MTX3_init_z(normal);
    std::vector<Point3> ring;
    for (int k = 0; k < count; ++k) {
        const double angle = 2 * std::numbers::pi * k / count;
        ring.push_back(centre + (axes.x * std::cos(angle) + axes.y * std::sin(angle)) * radius);
    }
    return ring;
}

// ---- lines --------------------------------------------------------------------------------------------------------

static bool line_meets(const Box3& box, const Point3& p, const Vector3& way) {
    // The box of a flat face can have no thickness at all; the margin keeps rounding from missing
    // it.
    const Box3 around = FACETOPS_increase_box_3d(box, fine);
    return std::isfinite(way_into_box(around, p, way)) || std::isfinite(way_into_box(around, p, -way));
}
// Works in metres inside, and takes and returns places in units of the work part.
std::vector<Hit> NearFaces::Along(const Point3& at, const Vector3& way) const {
    const Point3 p = at * m_unit;
    std::vector<Hit> hits;
    const auto add = [&](tag_t face, const FaceHit& hit) {
        if (std::abs(dot(hit.normal, way)) < 1e-9) return; // it only slides along a wall
        const Point3 point = hit.point * (1 / m_unit);
        const auto same = [&](const Hit& h) { // a line through an edge meets two faces there, and passes once
            // The product is positive when both faces are crossed in the same sense. Entering and
            // leaving at one place has opposite signs and stays as two hits.
            return distance(h.point, point) * m_unit < 1e-7 && dot(h.normal, way) * dot(hit.normal, way) > 0;
        };
        if (std::ranges::none_of(hits, same)) hits.push_back({face, point, hit.normal, distance(point, at)});
    };
    for (const ShownFace* face : m_faces)
        if (line_meets(face->Box(), p, way))
            for (const FaceHit& hit : face->AllAlong(p, way)) add(face->Tag(), hit);
    std::ranges::stable_sort(hits, {}, &Hit::distance);
    return hits;
}

// Tests the corner of each box that lies farthest along n. A box reaches at least as far as its
// face, so a face that is kept may still lie below the plane, but none that rises over it is lost,
// save those in `except`.
NearFaces NearFaces::Above(const Point3& p, const Vector3& n, tag_span except) const {
    NearFaces above = *this;
    std::erase_if(above.m_faces, [&](const ShownFace* f) {
        const auto& [lo, hi] = f->Box();
        const Point3 highest{n.x > 0 ? hi.x : lo.x, n.y > 0 ? hi.y : lo.y, n.z > 0 ? hi.z : lo.z};
        return dot(highest - p * m_unit, n) <= fine || std::ranges::count(except, f->Tag());
    });
    return above;
}

tag_list NearFaces::Tags() const { return each(m_faces, &ShownFace::Tag); }

// ---- faces --------------------------------------------------------------------------------------------------------

Scene::Scene() : scale(scale_of(PartAtWork())) {}

std::optional<Hit> Scene::Nearest(tag_t face, const Point3& p) {
    // Face 0 gives no hit, so the answer of CheckedWeld::Face can be passed in as it is.
    const auto hit = face ? FaceOf(face).shown.Nearest(p * scale.to_kernel) : std::nullopt;
    if (!hit) return std::nullopt;
    return Hit{face, hit->point * scale.to_part, hit->normal, hit->distance / scale.to_kernel};
}
std::optional<Hit> Scene::NearestOnBody(tag_t body, const Point3& at) {
    const Point3 p = at * scale.to_kernel;
    // Starts small and widens sixteenfold, so that a point close to the body costs few faces. The
    // first reach with a hit is enough: a nearer face would have been within it too.
    for (double reach = 2 * fine; reach < 1e3; reach *= 16) {
        std::optional<Hit> best;
        for (const ShownFace* face : BodyOf(body).FacesNear({p, p}, reach))
            if (const auto hit = face->Nearest(p, anywhere, best ? best->distance * scale.to_kernel : reach))
                best = Hit{face->Tag(), hit->point * scale.to_part, hit->normal, hit->distance / scale.to_kernel};
        if (best) return best;
    }
    return std::nullopt;
}
// A flat face needs no search. Where a curved one gives no nearest place, the normal at a point
// inside it serves instead.
Vector3 Scene::Normal(tag_t face, const Point3& p) {
    if (const auto& flat = FaceOf(face).shown.FlatNormal()) return *flat;
    const auto hit = Nearest(face, p);
    return hit ? hit->normal : FaceOf(face).shown.Inside().normal;
}
NearFaces Scene::Around(tag_t object, const Point3& p, const Vector3& way, double radius, double depth) {
    Box3 box = empty_box;
    // In millimetres a depth of 20 gives 0.05 + 0.02 = 0.07 metres each way. For a slanting
    // direction the box is wider than the line, so more faces come back than lie within the
    // radius.
    for (const double side : {-1, 1})
        grow(box, p * scale.to_kernel + way * (side * (thickest_stack + depth * scale.to_kernel)));
    return {BodyOf(ES_solid_ask_body(object)).FacesNear(box, radius * scale.to_kernel + fine), scale.to_kernel};
}

// ---- edges --------------------------------------------------------------------------------------------------------

void Scene::EachEdgeNear(tag_t tag, const Point3& at, const std::function<double()>& reach,
                         const std::function<void(const Edge&, double)>& visit) {
    Face& face = FaceOf(tag);
    // Listed on the first question about this face and kept with it. The boxes are in its own
    // part, which is why the point is taken back there below.
    if (!face.edges) {
        std::vector<Edge> edges;
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(tag)))
            edges.push_back({edge, BV_TOPOL_find_box(edge), BV_EDGE_is_smooth(edge, smooth_within)});
        face.edges = std::move(edges);
    }
    const Point3 p = Math::apply(face.back, at * scale.to_kernel);
    std::vector<std::pair<double, const Edge*>> by_box;
    // The gap to the box is never more than the distance to the edge, so it can rule an edge out
    // without the kernel.
    for (const Edge& edge : *face.edges)
        by_box.emplace_back(std::sqrt(squared_gap(edge.box, {p, p})) / scale.to_kernel, &edge);
    std::erase_if(by_box, [most = reach()](const auto& e) { return e.first > most; });
    std::ranges::sort(by_box);
    for (const auto& [least, edge] : by_box) {
        // The gaps ascend, so the first one beyond reach ends the walk. With gaps 1, 3 and 4, a
        // visit that shrinks the reach to 2 spares the last two.
        if (least > reach()) return;
        if (const BV_range_r range = BV_range(edge->entity, p)) visit(*edge, range.distance / scale.to_kernel);
    }
}
bool Scene::HasEdgeWithin(tag_t face, const Point3& p, double reach) {
    bool found = false;
    EachEdgeNear(
        face, p, [&] { return found ? -1 : reach; }, [&](const Edge&, double d) { found = d <= reach; });
    return found;
}
double Scene::Length(const Edge& edge) const {
    return BV_CURVE_find_length(edge.entity, BV_CURVE_ask_interval(edge.entity)) / scale.to_kernel;
}
} // namespace KYR::Weld::Advisor
