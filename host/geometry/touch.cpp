// Whether two bodies touch, and where.
#include "host/geometry/touch.h"
#include "host/geometry/shapes.h"
#include "host/geometry/skin.h"
#include "host/kernel/table.h"
#include "host/part/body.h"
#include <algorithm>
#include <set>

using KYR::Kernel::Pieces;

PlacedBody placed_body(tag_t t) {
    const Pieces& own = *KYR::Kernel::find_topology("placed_body", PX_ask_ptag_of_ky_eid(t)).state->pieces;
    return own.unmoved() ? PlacedBody{own.unmoved(), placement_of(t) * own.move()} : PlacedBody{&own, placement_of(t)};
}

// One lies wholly inside the other: no face is near another, and yet they share space.
static bool is_inside(const Pieces& outer, const Pieces& inner, const Placement& inner_to_outer) {
    return outer.at(0).ShapeType() <= TopAbs_SOLID && !inner.facets(0).triangles.empty() &&
           Skin(outer.shared_facets(0)).holds(inner_to_outer(inner.facets(0).triangles[0].a));
}

// Two faces and a cell of space: near places of one region lead to the same answer.
using Surroundings = std::array<int, 5>;
static Surroundings region(int face_a, int face_b, const Point3& p, double size) {
    const auto cell = [&](double x) { return static_cast<int>(std::floor(x / size)); };
    return {face_a, face_b, cell(p.x), cell(p.y), cell(p.z)};
}

bool are_touching(const PlacedBody& first, const PlacedBody& second, double gap) {
    const Pieces &a = *first.body, &b = *second.body;
    const gp_Trsf between = first.place.Inverted() * second.place;
    const Placement b_to_a(between), a_to_b(between.Inverted());
    // In their own frames flat bodies have thin boxes, however the assembly is turned.
    const Box3 box_a = occ_box(a.box_of(0)), box_b = occ_box(b.box_of(0));
    if (squared_gap(box_a, b_to_a(box_b)) > gap * gap || squared_gap(box_b, a_to_b(box_a)) > gap * gap) return false;

    if (KYR::Kernel::come_within(a, 0, b, 0, gap, between)) return true;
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
static std::optional<Facing> nearest_facing(const Triangle& small, const Point3& p, const Pieces& body, double reach) {
    const Vector3 normal = cross(small.b - small.a, small.c - small.a);
    double nearest = reach;
    std::optional<Facing> found;
    body.facets(0).tree.each_near(
        {p, p}, [&] { return nearest; },
        [&](int i) {
            const Triangle& other = body.facets(0).triangles[i];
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

static bool comes_near(const Triangle& t, const Pieces& body, double reach) {
    Box3 box = empty_box;
    for (const Point3& corner : {t.a, t.b, t.c}) grow(box, corner);
    bool is_near = false;
    body.facets(0).tree.each_near(
        box, [&] { return is_near ? -1 : reach; },
        [&](int i) { is_near = closest_points(t, body.facets(0).triangles[i]).distance <= reach; });
    return is_near;
}

std::vector<ContactPair> FACET_ask_objects_interfere_obb(tag_t first, tag_t second, double gap) {
    return occ_call("FACET_ask_objects_interfere_obb", [&] {
        const PlacedBody a = placed_body(first), b = placed_body(second);
        const Placement a_to_b(b.place.Inverted() * a.place), b_to_root(b.place);
        const double reach = gap + a.body->facets(0).error + b.body->facets(0).error;
        constexpr double part = 10e-3, cell = 5e-3;
        const Box3 near_b = FACETOPS_increase_box_3d(occ_box(b.body->box_of(0)), reach);
        std::set<Surroundings> taken; // one pair for each
        std::vector<ContactPair> pairs;
        const auto add_contact = [&](const Triangle& small) {
            const Point3 p = small.a + ((small.b - small.a) + (small.c - small.a)) / 3;
            const auto facing = nearest_facing(small, p, *b.body, reach);
            if (facing && taken.insert(region(small.face, facing->face, p, cell)).second)
                pairs.push_back({b_to_root(p), b_to_root(facing->place), {small.face, facing->face}});
        };
        BoxTree::each_near_pair(
            BoxTree({occ_box(b.body->box_of(0))}), a.body->facets(0).tree, [&] { return reach; },
            [&](int, int triangle) {
                const Triangle t = a_to_b(a.body->facets(0).triangles[triangle]);
                if (comes_near(t, *b.body, reach)) in_small_parts(t, part, near_b, add_contact);
            },
            a_to_b);
        return pairs;
    });
}
