// Whether two bodies touch, and where.
#include "host/geometry/touch.h"
#include <algorithm>
#include <set>

// One lies wholly inside the other: no face is near another, and yet they share space. Seen from inside, the triangles
// of a solid fill the whole view.
static bool is_inside(const FacetedBody& outer, const FacetedBody& inner, const Placement& inner_to_outer) {
    const Box3 box = inner_to_outer(inner.box()), &around = outer.box();
    if (outer.shape().ShapeType() > TopAbs_SOLID || inner.triangles().empty()) return false;
    if (!FACETOPS_ask_is_pt_in_box_3d(box.lo, around) || !FACETOPS_ask_is_pt_in_box_3d(box.hi, around)) return false;
    const Point3 eye = inner_to_outer(inner.triangles()[0].a);
    double view = 0;
    for (const Triangle& t : outer.triangles()) {
        const Vector3 a = t.a - eye, b = t.b - eye, c = t.c - eye;
        const double x = length(a), y = length(b), z = length(c);
        view += 2 * std::atan2(dot(a, cross(b, c)), x * y * z + dot(a, b) * z + dot(b, c) * x + dot(c, a) * y);
    }
    return std::abs(view) > 2 * M_PI;
}

// Two faces and a cell of space: near places of one region lead to the same answer.
using Surroundings = std::array<int, 5>;
static Surroundings region(int face_a, int face_b, const Point3& p, double size) {
    const auto cell = [&](double x) { return static_cast<int>(std::floor(x / size)); };
    return {face_a, face_b, cell(p.x), cell(p.y), cell(p.z)};
}

// From a place near both faces to their nearest places: to and fro between them, each time to the nearest point.
static bool come_within(const FaceSet& a, const FaceSet& b, const Placement& a_to_b, const Placement& b_to_a, Point3 p,
                        double gap) {
    double last = 1e300, last_step = 0;
    for (int k = 0; k < 100; ++k) {
        const auto q = b.nearest(occ_point(a_to_b(p)));
        const auto back = q ? a.nearest(occ_point(b_to_a(occ_point(q->point)))) : std::nullopt;
        if (!back) return false;
        if (back->distance <= gap) return true;
        if (last - back->distance < 1e-9) return false;
        last = back->distance;
        const Vector3 step = occ_point(back->point) - p;
        p = occ_point(back->point);
        // Beside round faces the steps shrink slowly, each by the same share: go where they lead together.
        const double share = last_step > 0 ? length(step) / last_step : 1;
        last_step = length(step);
        if (k % 3 == 2 && share < 0.9999) {
            p = p + step * (share / (1 - share));
            last_step = 0;
            last = 1e300;
        }
    }
    return false;
}

bool are_touching(const PlacedBody& first, const PlacedBody& second, double gap) {
    const FacetedBody &a = *first.body, &b = *second.body;
    const gp_Trsf between = first.place.Inverted() * second.place;
    const Placement b_to_a(between), a_to_b(between.Inverted());
    // In their own frames flat bodies have thin boxes, however the assembly is turned.
    if (squared_gap(a.box(), b_to_a(b.box())) > gap * gap || squared_gap(b.box(), a_to_b(a.box())) > gap * gap)
        return false;

    // Triangles settle most pairs. Where their error could turn the answer, the faces themselves are asked.
    const double reach = gap + 2 * facet_error;
    const std::vector<Triangle>&of_a = a.triangles(), &of_b = b.triangles();
    struct Doubt {
        double distance;
        int face_a, face_b;
        Point3 place; // on a
    };
    std::vector<Doubt> doubts;
    bool sure = false;
    const auto compare = [&](int i, int j) {
        const Triangle &x = of_a[i], y = b_to_a(of_b[j]);
        if (sure || is_beyond(x, y, reach) || is_beyond(y, x, reach)) return;
        const ClosestPair c = closest_points(x, y);
        const double error = a.error(x.face) + b.error(y.face);
        if (c.distance <= gap - error)
            sure = true;
        else if (c.distance <= gap + error)
            doubts.push_back({c.distance, x.face, y.face, c.on_first});
    };
    BoxTree::each_near_pair(
        a.tree(), b.tree(), [&] { return sure ? -1. : reach; }, compare, b_to_a);
    if (sure) return true;

    std::sort(doubts.begin(), doubts.end(), [](const Doubt& x, const Doubt& y) { return x.distance < y.distance; });
    std::set<Surroundings> asked;
    for (const Doubt& d : doubts)
        if (asked.insert(region(d.face_a, d.face_b, d.place, 10e-3)).second &&
            come_within(a.face(d.face_a), b.face(d.face_b), a_to_b, b_to_a, d.place, gap))
            return true;
    return is_inside(a, b, b_to_a) || is_inside(b, a, a_to_b);
}

// ---- contact ----------------------------------------------------------------------------------------------------

// Halves the triangle at its longest side until it is small; of a large panel only what reaches into the box.
template <class Use> static void in_small_parts(const Triangle& t, double size, const Box3& within, const Use& use) {
    const Point3 p[] = {t.a, t.b, t.c};
    Box3 box = empty_box;
    for (const Point3& corner : p) grow(box, corner);
    if (FACETOPS_ask_are_boxes_disjoint_3d(box, within)) return;
    int longest = 0;
    for (int i : {1, 2})
        if (distance(p[i], p[(i + 1) % 3]) > distance(p[longest], p[(longest + 1) % 3])) longest = i;
    const Point3 &a = p[longest], &b = p[(longest + 1) % 3], &c = p[(longest + 2) % 3];
    if (distance(a, b) <= size) return use(t);
    const Point3 m = KYR::Math::middle(a, b);
    in_small_parts({a, m, c, t.face}, size, within, use);
    in_small_parts({m, b, c, t.face}, size, within, use);
}

struct Facing {
    int face;
    Point3 place;
};
// The nearest place of the body that a small triangle faces. Sides that end beside each other are no contact: both have
// to face along the way between them.
static std::optional<Facing> nearest_facing(const Triangle& small, const Point3& p, const FacetedBody& body,
                                            double reach) {
    const Vector3 normal = cross(small.b - small.a, small.c - small.a);
    double nearest = reach;
    std::optional<Facing> found;
    BoxTree::each_near_pair(
        BoxTree({{p, p}}), body.tree(), [&] { return nearest; },
        [&](int, int i) {
            const Triangle& other = body.triangles()[i];
            const Point3 on = closest_point(p, other);
            const double d = distance(p, on);
            if (!VEC3_is_parallel(normal, cross(other.b - other.a, other.c - other.a), M_SQRT1_2)) return;
            if (d > 1e-7 && !VEC3_is_parallel(normal, on - p, M_SQRT1_2)) return;
            if (d < nearest || (d == nearest && !found)) {
                nearest = d;
                found = {other.face, on};
            }
        });
    return found;
}

std::vector<ContactPair> FACET_ask_objects_interfere_obb(tag_t first, tag_t second, double gap, FacetCache& cache) {
    return occ_call("FACET_ask_objects_interfere_obb", [&] {
        const PlacedBody a = placed_body(first, cache), b = placed_body(second, cache);
        const Placement a_to_b(b.place.Inverted() * a.place), b_to_root(b.place);
        const double reach = gap + 2 * facet_error;
        constexpr double part = 10e-3, cell = 5e-3;
        const Box3 near_b = FACETOPS_increase_box_3d(b.body->box(), reach);
        std::set<Surroundings> taken; // one pair for each
        std::vector<ContactPair> pairs;
        const auto add_contact = [&](const Triangle& small) {
            const Point3 p = small.a + ((small.b - small.a) + (small.c - small.a)) / 3;
            const auto facing = nearest_facing(small, p, *b.body, reach);
            if (facing && taken.insert(region(small.face, facing->face, p, cell)).second)
                pairs.push_back({b_to_root(p), b_to_root(facing->place), {small.face, facing->face}});
        };
        BoxTree::each_near_pair(
            BoxTree({b.body->box()}), a.body->tree(), [&] { return reach; },
            [&](int, int triangle) {
                in_small_parts(a_to_b(a.body->triangles()[triangle]), part, near_b, add_contact);
            },
            a_to_b);
        return pairs;
    });
}
