// Finds near bodies, and edges on faces; boxes spare the kernel all that is plainly apart.
#include "weld/kinds/joint/contacts.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/near.h"
#include "host/math/box_tree.h"
#include "host/part/body.h"
#include "host/ui/messages.h"
#include <set>

namespace KYR::Weld::Joints {
using Places = std::vector<std::pair<std::size_t, std::size_t>>;

// The places in the two lists of those whose boxes are near, in ascending order.
static Places near_pairs(Scene& scene, const Pieces& a, const Pieces& b, double reach) {
    const auto tree = [&](const Pieces& pieces) {
        std::vector<Box3> boxes;
        for (const Piece& p : pieces) boxes.push_back(scene.Box(p));
        return BoxTree(std::move(boxes));
    };
    Places pairs;
    BoxTree::each_near_pair(
        tree(a), tree(b), [reach] { return reach; }, [&](int i, int j) { pairs.emplace_back(i, j); });
    std::ranges::sort(pairs);
    return pairs;
}

// By how much two bodies miss each other along the faces with which they meet. Few gaps are even, many plates touch at
// one end, and where places and angles are rounded they run into each other.
static double play_between(Scene& scene, const BodyPair& bodies, const BV_range_r& nearest, double gap) {
    const Pieces firsts = FacesOf(bodies.first), seconds = FacesOf(bodies.second);
    const double reach = std::max(gap, misfit);
    double widest = 0;
    const auto look_from = [&](const Piece& face, const Piece& other) {
        const bool is_flat = BVP_FACE_is_planar(scene(other));
        const BV_point_on there = BVP_FACE_GetMidFaceNormal(scene(other));
        if (is_flat && BVP_FACE_is_planar(scene(face)) && dot(scene.Normal(face), there.normal) > -0.9) return;
        const bool is_beside = gap > hair && BV_TOPOL_are_near(scene(face), scene(other), nearest.distance + fine);
        for (const Piece& edge : EdgesOf(face))
            for (const Point3& p : {CurveEvaluator(scene(edge)).ends().start, scene.MidPoint(edge)}) {
                const double level = is_flat ? dot(p - there.point, there.normal) : -misfit;
                if (level < -misfit || level > (is_beside ? gap : -fine)) continue;
                const BV_range_r r = BV_range(scene(other), p, {reach});
                if (!r || dot(scene.Normal(face, p), scene.Normal(other, r.a.point)) > -0.9) continue;
                const double apart = dot(r.a.point - p, scene.Normal(face, p)); // and not how far it lies aside
                if (r.distance <= (apart > 0.9 * r.distance && is_beside ? gap
                                   : apart < -0.9 * r.distance           ? misfit
                                                                         : 0))
                    widest = std::max(widest, std::abs(apart));
            }
    };
    for (const auto& [i, j] : near_pairs(scene, firsts, seconds, reach)) {
        look_from(firsts[i], seconds[j]);
        look_from(seconds[j], firsts[i]);
    }
    return widest;
}
// Most bodies within a gap touch, and flat faces soon tell. Only others need the distances of all their faces.
static BV_range_r nearest_faces(Scene& scene, const Piece& a, const Piece& b, double gap) {
    const Pieces firsts = FacesOf(a), seconds = FacesOf(b);
    Places pairs = near_pairs(scene, firsts, seconds, gap);
    std::ranges::stable_partition(pairs, [&](const auto& pair) {
        return BVP_FACE_is_planar(scene(firsts[pair.first])) && BVP_FACE_is_planar(scene(seconds[pair.second]));
    });
    BV_range_r best;
    for (const auto& [i, j] : pairs)
        if (const BV_range_r r = scene.Range(firsts[i], seconds[j], best ? best.distance : gap);
            r && (!best || r.distance < best.distance)) {
            best = r;
            if (best.distance <= hair) break;
        }
    return best;
}
std::vector<BodyPair> FindBodyPairsWithinGap(Scene& scene, tag_span picked, double gap, const Pieces& with,
                                             const std::vector<BodyPair>& known) {
    tag_list tags;
    Pieces bodies;
    for (const tag_t t : picked)
        if (BV_ENTITY_ask_class(PX_ask_ptag_of_ky_eid(t)) == BV_CLASS::body) {
            tags.push_back(t);
            bodies.push_back(PieceOf(t));
        }
    ProgressBar progress;
    std::vector<BodyPair> pairs;
    for (auto [i, j] : near_pairs(scene, bodies, bodies, gap)) {
        if (i >= j || bodies[i] == bodies[j]) continue;
        if (!with.empty() && !Has(with, bodies[i]) && !Has(with, bodies[j])) continue;
        if (tags[j] < tags[i]) std::swap(i, j);
        if (std::ranges::any_of(
                known, [&](const BodyPair& pair) { return pair.first == bodies[i] && pair.second == bodies[j]; }))
            continue;
        progress.Update("Finding intersecting bodies within face gap tolerance", int(i), int(bodies.size()));
        const BV_range_r r = Guarded([&] { return nearest_faces(scene, bodies[i], bodies[j], gap); });
        if (!r) continue;
        BodyPair& pair = pairs.emplace_back(bodies[i], bodies[j], std::max(r.distance, fine));
        pair.gap = std::max(pair.gap, Guarded([&] { return play_between(scene, pair, r, gap); }));
    }
    return pairs;
}

// ---- edges on faces -------------------------------------------------------------------------------------------------

Pieces Contacts::Edges() const {
    Pieces edges;
    for (const Contact& c : *this) AddOnce(edges, c.edge);
    return edges;
}
Pieces Contacts::FacesUnder(const Pieces& edges) const {
    Pieces faces;
    for (const Piece& edge : edges)
        for (const Contact& c : *this)
            if (c.edge == edge) AddOnce(faces, c.face);
    return faces;
}

namespace {
using Way = std::function<double(const Point3&)>;
// How high a place lies above the plane or the pipe of which the face is a part. None: it has another form.
Way height_above(BV_ENTITY_t face) {
    if (const BV_ENTITY_t surface = BV_FACE_ask_surf(face); BV_ENTITY_ask_class(surface) == BV_CLASS::cylinder)
        return [pipe = BV_CYL_ask(surface)](const Point3& p) {
            return length(cross(p - pipe.centre, pipe.axis)) - pipe.radius;
        };
    if (!BVP_FACE_is_planar(face)) return {};
    return [on = BVP_FACE_GetMidFaceNormal(face)](const Point3& p) { return dot(p - on.point, on.normal); };
}

// The point beside the nearest one tells an edge that lies on the face from one that only meets it. An edge may lie on
// the face in several stretches, some of them short, and the nearest point be in any of these. Over a short step a
// rounding hardly leaves the face, and yet it rises.
class EdgeOverFace {
  public:
    struct Nearest {
        double distance;
        Point3 on_edge;
    };
    // `off`: at least as far as that a place lies off the face. None: only the kernel can tell.
    EdgeOverFace(BV_ENTITY_t face, const CurveEvaluator& edge, double reach, Way off)
        : m_face(face), m_edge(edge), m_off(std::move(off)), m_reach(reach), m_whole(edge.last() - edge.first()),
          m_length(edge.length()), m_longest(std::min(0.25, longest_step / m_length)) {}

    // Most edges near a face stand on it, or pass above or beside it: less of them lies near it than the shortest step
    // along an edge that lies on it.
    bool PassesBy(double from, double to) const {
        const double step = std::min({m_length / 4, longest_step, 10 * m_reach});
        return m_off && LengthNear(m_edge.length(m_edge.first(), from), m_edge.length(m_edge.first(), to), step) < step;
    }
    // Nothing when it lies on the face nowhere between the parameters.
    std::optional<Nearest> LiesOnIt(double from, double to, const Nearest& nearest, int divisions) const {
        constexpr double steepest = 0.02;
        const double t = m_edge.closest(nearest.on_edge).parameter;
        std::vector<double> ways{-1, 1};
        for (double step = m_longest; step == m_longest || step * m_length > 10 * m_reach; step /= 2) {
            const double rise = step * m_length < longest_step - fine ? steepest * step * m_length : m_reach;
            for (const double way : ways)
                if (const double next = t + way * step * m_whole; next >= from && next <= to)
                    if (const BV_range_r r = BV_range(m_face, m_edge.at(next).point, {m_reach});
                        r && r.distance - nearest.distance <= rise)
                        return Nearest{r.distance, m_edge.at(next).point};
            if (step == m_longest)
                std::erase_if(ways, [&](double way) {
                    const double next = t + way * m_longest * m_whole;
                    return next >= from && next <= to && BendsAway(next, m_edge.tangent(t), nearest.distance);
                });
        }
        for (const auto& [a, b] : {std::pair(from, t - m_longest * m_whole), {t + m_longest * m_whole, to}}) {
            if (divisions == 0 || b - a <= m_longest * m_whole || PassesBy(a, b)) continue;
            const OwnedList rest(m_edge.curves(a, b));
            if (const BV_range_r r = BV_range(rest.get(), m_face, {m_reach}))
                if (const auto d = LiesOnIt(a, b, {r.distance, r.a.point}, divisions - 1)) return d;
        }
        return std::nullopt;
    }

  private:
    static constexpr double longest_step = 0.005;

    // How much of a stretch may be within reach, up to `enough`: along it no way grows by more than the stretch.
    double LengthNear(double from, double to, double enough) const {
        const double half = (to - from) / 2, middle = from + half;
        if (m_off(m_edge.at(m_edge.parameter_at(middle)).point) > m_reach + half) return 0;
        if (half < enough / 16) return 2 * half;
        const double near = LengthNear(from, middle, enough);
        return near < enough ? near + LengthNear(middle, to, enough) : near;
    }
    // Above the face, not beyond its border.
    bool BendsAway(double next, const Vector3& along, double nearest) const {
        const Point3 far = m_edge.at(next).point;
        const BV_range_r r = BV_range(m_face, far, {longest_step});
        return r && r.distance - nearest > m_reach && std::abs(dot(far - r.a.point, along)) < r.distance / 2;
    }

    const BV_ENTITY_t m_face;
    const CurveEvaluator& m_edge;
    const Way m_off;
    const double m_reach, m_whole, m_length, m_longest; // the last one as a share of the edge
};
} // namespace
std::optional<Contact> EdgeLiesOnFace(Scene& scene, const Piece& edge, const Piece& face, double tol) {
    const double reach = std::max(2 * tol, 1e-7);
    if (!scene.MayBeWithin(face, edge, reach)) return std::nullopt;
    const CurveEvaluator curve(scene(edge));
    Way off;
    if (const Way height = height_above(scene(face))) {
        constexpr std::array places{0., 0.2, 0.45, 0.55, 0.8, 1.};
        std::array<double, 6> heights;
        std::ranges::transform(places, heights.begin(),
                               [&](double share) { return height(curve.at_share(share).point); });
        const double whole = curve.length();
        bool is_steep = whole < 0.02; // all along it, as where a thin plate stands with its corner
        for (std::size_t i = 1; i < places.size(); ++i)
            is_steep &= std::abs(heights[i] - heights[i - 1]) > 0.1 * whole * (places[i] - places[i - 1]);
        if (is_steep) return std::nullopt;
        const auto [low, high] = std::ranges::minmax(heights);
        const double farthest = std::max(std::abs(low), std::abs(high));
        const auto lies = [&](double share) {
            return bool(BV_range(scene(face), curve.at_share(share).point, {farthest + hair}));
        };
        if (high - low < hair && farthest <= reach && lies(0.45) && lies(0.55))
            return Contact{edge, face, curve.at_share(0.45).point, farthest};
        off = [height, box = scene.Box(face)](const Point3& p) {
            return std::max(std::abs(height(p)), std::sqrt(squared_gap(box, {p, p})));
        };
    }
    const EdgeOverFace over(scene(face), curve, reach, off);
    if (over.PassesBy(curve.first(), curve.last())) return std::nullopt;
    const BV_range_r nearest = scene.Range(face, edge, reach);
    if (!nearest) return std::nullopt;
    const auto lies = over.LiesOnIt(curve.first(), curve.last(), {nearest.distance, nearest.b.point}, 3);
    return lies ? std::optional(Contact{edge, face, lies->on_edge, lies->distance}) : std::nullopt;
}

namespace {
struct Outlook {                    // of a face
    std::vector<Vector3> normals{}; // at places all over it; none: it is bent in both directions
    double spare = 0;               // by which the cosine between two of them may miss that in between

    Outlook(BV_ENTITY_t face) {
        const BV_CLASS form = BV_ENTITY_ask_class(BV_FACE_ask_surf(face));
        const bool is_round = form == BV_CLASS::cylinder || form == BV_CLASS::cone;
        if (!is_round && form != BV_CLASS::plane) return;
        const auto [u, v] = BV_FACE_find_uvbox(face);
        const int steps = is_round ? 16 : 0;
        for (int i = 0; i <= steps; ++i)
            normals.push_back(BVP_FACE_get_face_normal_and_uv_tangents(
                                  face, is_round ? std::lerp(u.low, u.high, double(i) / steps) : u.middle(), v.middle())
                                  .normal);
        if (is_round) spare = (u.high - u.low) / steps / 2;
    }
    bool MayFace(const Outlook& other) const { // within 60 degrees, as faces do that rest on each other
        const double least = spare + other.spare - 0.5;
        return normals.empty() || other.normals.empty() || std::ranges::any_of(normals, [&](const Vector3& n) {
                   return std::ranges::any_of(other.normals, [&](const Vector3& m) { return dot(n, m) <= least; });
               });
    }
};
} // namespace
Contacts FindPairs(Scene& scene, const BodyPair& bodies) {
    const double tol = bodies.gap + hair;
    const Pieces firsts = FacesOf(bodies.first), seconds = FacesOf(bodies.second);
    std::map<Piece, Outlook, ByTags> known_looks;
    const auto look = [&](const Piece& face) -> const Outlook& {
        return known_looks.try_emplace(face, scene(face)).first->second;
    };
    Contacts contacts;
    std::set<std::pair<tag_t, tag_t>> settled[2]; // an edge is met from both of its faces
    const auto try_edges = [&](const Piece& of, const Piece& on, auto& known) {
        for (const Piece& edge : EdgesOf(of)) {
            if (known.contains({edge.entity, on.entity})) continue;
            const bool is_needed =
                std::ranges::any_of(FacesOf(edge), [&](const Piece& face) { return look(face).MayFace(look(on)); });
            const auto contact = is_needed ? EdgeLiesOnFace(scene, edge, on, tol) : std::nullopt;
            // An edge may be twice as far off as its face, which has to come within the gap somewhere.
            if (contact && contact->distance > tol && !BV_TOPOL_are_near(scene(of), scene(on), tol)) continue;
            known.insert({edge.entity, on.entity});
            if (contact && !IsSeam(edge)) contacts.push_back(*contact);
        }
        return true;
    };
    for (const auto& [i, j] : near_pairs(scene, firsts, seconds, tol))
        Guarded([&] {
            return try_edges(seconds[j], firsts[i], settled[0]) && try_edges(firsts[i], seconds[j], settled[1]);
        });
    std::ranges::stable_sort(contacts, {}, [](const Contact& c) { return std::llround(c.distance / hair); });
    return contacts;
}

Contacts FindClashPairs(Scene& scene, const Pieces& standing, const Pieces& marked) {
    Contacts contacts;
    for (const Piece& face : marked)
        for (const Piece& edge : EdgesOf(those(standing, [&](const Piece& f) { return scene.Touch(f, face); })))
            if (const auto contact = Guarded([&] { return EdgeLiesOnFace(scene, edge, face, 0); }))
                contacts.push_back(*contact);
    return contacts;
}

// ---- runs of edges --------------------------------------------------------------------------------------------------

static bool lie_between_same_faces(const Piece& a, const Piece& b) {
    const auto go_on = [](const Piece& face, const Piece& next) {
        const Pieces borders = EdgesOf(next);
        return face == next ||
               std::ranges::any_of(EdgesOf(face), [&](const Piece& e) { return Has(borders, e) && IsSeam(e); });
    };
    const Pieces next = FacesOf(b);
    return std::ranges::all_of(FacesOf(a), [&](const Piece& face) {
        return std::ranges::any_of(next, [&](const Piece& other) { return go_on(face, other); });
    });
}
Pieces WholeEdge(Scene& scene, const Piece& edge, const Pieces& others) {
    Pieces whole{edge};
    for (std::size_t i = 0; i < whole.size(); ++i)
        AddOnce(whole, those(others, [&](const Piece& next) {
                    return !Has(whole, next) && scene.Range(whole[i], next, fine) &&
                           lie_between_same_faces(whole[i], next);
                }));
    return whole;
}
std::vector<Pieces> SortEdgesIntoChains(Scene& scene, const Pieces& edges, bool whole) {
    constexpr double bend = 45.01; // round a bar with eight sides it goes on
    std::vector<Pieces> runs;
    for (const Pieces& chain : scene.Chains(edges, fine)) {
        const BV_list placed = scene(chain);
        const bool is_one_edge = WholeEdge(scene, chain[0], chain).size() == chain.size();
        if (whole || is_one_edge || placed.size() != chain.size()) {
            runs.push_back(chain);
            continue;
        }
        for (const BV_list& smooth : GEN_BVTPAD_sort_edges_into_g1_strings(placed, bend, fine)) {
            runs.emplace_back();
            for (const BV_ENTITY_t e : smooth) {
                const Piece& edge = chain[static_cast<std::size_t>(std::ranges::find(placed, e) - placed.begin())];
                if (!runs.back().empty() && BodyOf(runs.back().back()) != BodyOf(edge)) runs.emplace_back();
                runs.back().push_back(edge);
            }
        }
    }
    return runs;
}

// ---- edges side by side ---------------------------------------------------------------------------------------------

std::optional<Piece> FindNearEdge(Scene& scene, const Piece& edge, const Pieces& others, double tol) {
    return Guarded([&]() -> std::optional<Piece> {
        const Point3 middle = scene.MidPoint(edge);
        // At a corner several edges pass the middle of a long one, and one of them runs along it.
        const auto runs_along = [&](const Piece& other) {
            const CurveEvaluator curve(scene(other));
            return AreRoughlyParallel(curve.tangent(curve.closest(middle).parameter),
                                      BVP_EDGE_EvaluateTangentAtMidpoint(scene(edge)));
        };
        for (const Piece& other : others)
            if (other != edge && squared_gap(scene.Box(other), {middle, middle}) <= 4 * tol * tol &&
                BV_range(scene(other), middle, {2 * tol}) && runs_along(other))
                return other;
        return std::nullopt;
    });
}
void EdgePairs::Match(Scene& scene, const Pieces& firsts, const Pieces& seconds, double tol) {
    const auto add = [this](const Piece& a, const Piece& b) {
        for (std::size_t i = 0; i < first.size(); ++i)
            if (first[i] == a && second[i] == b) return;
        first.push_back(a);
        second.push_back(b);
    };
    for (const Piece& edge : seconds)
        if (const auto near = FindNearEdge(scene, edge, firsts, tol)) add(*near, edge);
    for (const Piece& edge : firsts)
        if (const auto near = FindNearEdge(scene, edge, seconds, tol)) add(edge, *near);
    if (!first.empty()) return;
    // Staggered plates may share so little that the middle of neither edge lies beside the other.
    for (const Piece& a : firsts)
        for (const Piece& b : seconds)
            if (a != b && OverlapOfEdges(scene, a, b, tol) > 0) add(a, b);
}

double OverlapOfEdges(Scene& scene, const Piece& a, const Piece& b, double tol) {
    if (!scene.MayBeWithin(a, b, tol)) return 0;
    return Guarded([&] {
        double overlap = 0;
        for (const Meeting& m : INT_curve_curve(scene(a), scene(b), tol))
            if (m.kind == Meeting::stretch)
                overlap += CurveEvaluator(scene(a)).length(std::min(m.ta, m.tb), std::max(m.ta, m.tb));
        return overlap;
    });
}

std::vector<std::array<Piece, 2>> FindIntersectingFaces(Scene& scene, const Pieces& faces) {
    if (faces.size() == 2) return {{faces[0], faces[1]}};
    std::vector<std::array<Piece, 2>> pairs;
    for (const auto& [i, j] : near_pairs(scene, faces, faces, fine))
        if (i < j && scene.Touch(faces[i], faces[j])) pairs.push_back({faces[i], faces[j]});
    return pairs;
}
} // namespace KYR::Weld::Joints
