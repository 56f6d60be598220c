// Walks along the path, and takes the face beside each of its curves that lies on the same side as the picked ones.
#include "weld/kinds/datum/pattern/faces.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "host/part/xform.h"
#include "weld/base/feature/links.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/datum/placing.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
struct Station { // the middle of a curve of the path
    Point3 point;
    Vector3 tangent;
};
Station middle_of(const CurveEvaluator& curve) {
    const double t = (curve.first() + curve.last()) / 2;
    return {curve.at(t).point, curve.tangent(t)};
}
// Into the space of the entity's own part, in metres.
Station seen_from(const SC_entity& e, const Station& s) {
    const Matrix4 in = e.xform ? inverse(XFORM_ask_xform(e.xform)) : Matrix4{};
    return {Math::apply(in, s.point) * scale_of(e.entity).to_kernel, Math::apply(in, s.tangent)};
}

// Seen from above the face, by one who walks along the path.
bool lies_to_the_left(BV_ENTITY_t face, const Station& s, double step) {
    const FaceFinder finder(BV_list{face});
    const Vector3 left = unit(cross(finder.nearest(s.point)->normal, s.tangent));
    return finder.nearest(s.point + left * step)->distance < finder.nearest(s.point - left * step)->distance;
}

// Whether the loop has the picked faces to its left where it comes nearest to them.
bool has_faces_to_the_left(const PatternPath::Loop& loop, const SC_collector& picked, double tol) {
    double least = 1e10;
    bool left = true;
    for (const CurveEvaluator& curve : loop) {
        const Station s = middle_of(curve);
        const auto nearest = NearestSeed(picked.ask_tag(), s.point);
        if (!nearest || distance(nearest->point, s.point) >= least) continue;
        least = distance(nearest->point, s.point);
        left = lies_to_the_left(PX_ask_ptag_of_ky_eid(nearest->face), seen_from({nearest->face, nearest->xform}, s),
                                40 * tol);
    }
    return left;
}

// Of a sharp edge the face to the left, of a smooth one both; where there is no such edge the face under the path.
std::vector<SC_entity> faces_beside(const Station& station, const std::vector<SC_entity>& bodies, double tol) {
    constexpr double sharp = 45 * degrees;
    std::vector<SC_entity> smooth, under;
    for (const SC_entity& body : bodies) {
        const Station s = seen_from(body, station);
        const BV_ENTITY_t solid = PX_ask_ptag_of_ky_eid(body.entity);
        const auto placed = [&](BV_ENTITY_t face) { return SC_entity{pxlook(face), body.xform}; };
        const BV_range_r edge = BV_range(BV_BODY_ask_edges(solid), s.point, {2 * tol});
        if (const BV_list two = edge ? BV_EDGE_ask_faces(edge.a.entity) : BV_list{}; two.size() == 2) {
            if (!BV_EDGE_is_smooth(edge.a.entity, sharp))
                return {placed(two[lies_to_the_left(two[0], s, 40 * tol) ? 0 : 1])};
            smooth = {placed(two[0]), placed(two[1])};
        } else if (const BV_list faces = BV_BODY_ask_faces(solid); under.empty())
            if (const auto hit = FaceFinder(faces).nearest(s.point, 2 * tol)) under = {placed(faces[hit->index])};
    }
    return smooth.empty() ? under : smooth;
}
} // namespace

tag_list FindFlangeFaces(const SC_collector& picked, const PatternPath& path, double tol) {
    const double kernel_tol = tol * scale_of(picked.ask_part()).to_kernel;
    tag_list faces;
    OM::Set sources;
    std::vector<SC_entity> bodies;
    const auto add = [&](const SC_entity& face, const SC_entity& source) {
        const tag_t shown = ShownThrough(face.xform, face.entity);
        if (shown && sources.insert(ShownThrough(source.xform, source.entity))) faces.push_back(shown);
    };
    for (const SC_entity& face : picked.AskEntities()) {
        if (!ES_solid_is_a_face(face.entity)) continue;
        SC_entity source = BehindLink(face);
        if (!ShownThrough(source.xform, source.entity)) source = face;
        add(face, source);
        const SC_entity body{ES_solid_ask_body(source.entity), source.xform};
        const auto shown = [](const SC_entity& e) { return ShownThrough(e.xform, e.entity); };
        if (!std::ranges::count(bodies, shown(body), shown)) bodies.push_back(body);
    }
    for (const PatternPath::Loop& loop : path.Loops()) {
        const double sense = has_faces_to_the_left(loop, picked, kernel_tol) ? 1 : -1;
        for (const CurveEvaluator& curve : loop) {
            const Station s = middle_of(curve);
            for (const SC_entity& face : faces_beside({s.point, s.tangent * sense}, bodies, kernel_tol))
                add(face, face);
        }
    }
    return faces;
}
} // namespace KYR::Weld
