// Cuts the triangles of a body with lines and planes, and looks for the nearest.
#include "host/geometry/skin.h"
#include "host/kernel/closest.h"
#include "host/kernel/table.h"
#include "host/math/unit.h"
#include <algorithm>
#include <numeric>

// Answers questions about a solid from its triangles, which lie in a box tree that is shared and
// not changed by the queries. Searches for what is near hand the tree a reach that shrinks as they
// find something, and a reach of -1 to end early. The first hit along a line tells whether a point
// is inside, and that in turn whether one body reaches into another. For planes, cut() gives
// directed stretches, joined() merges those of a flat face, and loops() links ends to starts.
constexpr double hair = 1e-9; // nothing lies between what is so close

static Vector3 normal_of(const Triangle& t) { return unit(cross(t.b - t.a, t.c - t.a), 1e-30); }

// An empty set rather than a null pointer, since the queries read m_facets without a test.
Skin::Skin() : Skin(std::make_shared<const KYR::Kernel::Facets>()) {}
Skin::Skin(BV_ENTITY_t e)
    : Skin(occ_call("Skin", e, [&] {
          const KYR::Kernel::Found f = KYR::Kernel::find_topology("Skin", e);
          return f.pieces().shared_facets(f.place);
      })) {}
Skin::Skin(std::shared_ptr<const KYR::Kernel::Facets> facets) : m_facets(std::move(facets)) {
    m_facets->tree.Divide(); // copies of the process may ask, and each would do so by itself
}
const std::vector<Triangle>& Skin::triangles() const { return m_facets->triangles; }
std::vector<Triangle> Skin::triangles_in(const Box3& box) const {
    std::vector<Triangle> there;
    m_facets->tree.each_near(
        box, [] { return 0; }, [&](int i) { there.push_back(triangles()[static_cast<std::size_t>(i)]); });
    return there;
}
double Skin::area() const {
    return total(triangles(), [](const Triangle& t) { return length(cross(t.b - t.a, t.c - t.a)) / 2; });
}
// Sums signed tetrahedra from one common point. Those of faces turned towards it count below 0, so
// what lies outside the solid cancels out; this needs a closed surface. A corner of the box keeps
// the numbers small for a body far from the origin.
double Skin::volume() const {
    const Point3 apex = m_facets->tree.whole().lo;
    return total(triangles(), [&](const Triangle& t) { return dot(t.a - apex, cross(t.b - t.a, t.c - t.a)) / 6; });
}

// ---- what is near -------------------------------------------------------------------------------------------------

std::optional<PointNormal> Skin::nearest(const Point3& p, double reach) const {
    const Triangle* nearest = nullptr;
    Point3 there;
    // The reach is asked anew through the lambda, so each nearer triangle narrows the rest of the
    // search.
    m_facets->tree.each_near(
        {p, p}, [&] { return reach; },
        [&](int i) {
            const Triangle& t = triangles()[static_cast<std::size_t>(i)];
            if (const Point3 on = closest_point(p, t); distance(on, p) <= reach)
                reach = distance(on, p), there = on, nearest = &t;
        });
    return nearest ? std::optional(PointNormal{there, normal_of(*nearest)}) : std::nullopt;
}
// Gives the distance to the nearest triangle looked at, or HUGE_VAL when the tree offers none.
// Once one is within `enough` the reach becomes -1, so the result need not be the least distance
// then.
double Skin::way_off(const Point3& p, double reach, double enough) const {
    double least = HUGE_VAL;
    m_facets->tree.each_near(
        {p, p}, [&] { return least <= enough ? -1 : std::min(least, reach); },
        [&](int i) {
            least = std::min(least, distance(closest_point(p, triangles()[static_cast<std::size_t>(i)]), p));
        });
    return least;
}

// ---- what lies ahead ----------------------------------------------------------------------------------------------

Skin::Hit Skin::first_along(const Point3& from, const Vector3& way, bool leaves) const {
    Hit first;
    // The callback returns false even after a hit, so that the search goes on to triangles that
    // may lie nearer.
    m_facets->tree.any_along(from, way, hair, [&](int i) {
        const Triangle& t = triangles()[static_cast<std::size_t>(i)];
        const Vector3 normal = normal_of(t);
        // The value counts in lengths of `way`, so it is a distance only for a unit vector. A
        // triangle nearly parallel to the line gets -1 and is dropped by the next test.
        const double slope = dot(normal, way), at = std::abs(slope) < 1e-9 ? -1 : dot(t.a - from, normal) / slope;
        if (at <= 0 || at >= first.way || (leaves && slope < 0)) return false;
        const Point3 p = from + way * at;
        if (distance(closest_point(p, t), p) < hair) first = {at, t.face, normal}; // no line slips in between two
        return false;
    });
    return first;
}
bool Skin::holds(const Point3& p) const {
    if (squared_gap(m_facets->tree.whole(), {p, p}) > 0) return false;
    const Vector3 way{0.48, 0.6, 0.64}; // along few faces
    // If the first surface ahead faces the same way as the line, the line leaves the solid there,
    // so it began inside. Without a hit the normal is zero and the answer is false.
    return dot(first_along(p, way).normal, way) > 0;
}
bool Skin::reaches_into(const Skin& other, double deep) const {
    bool found = false;
    BoxTree::each_near_pair(
        m_facets->tree, other.m_facets->tree, [&] { return found ? -1. : 0.; },
        [&](int i, int j) {
            const Triangle &own = triangles()[static_cast<std::size_t>(i)],
                           &wall = other.triangles()[static_cast<std::size_t>(j)];
            const Vector3 normal = normal_of(wall);
            for (const auto& [a, b] : {std::pair(own.a, own.b), {own.b, own.c}, {own.c, own.a}}) {
                const double before = dot(a - wall.a, normal), behind = dot(b - wall.a, normal);
                // Passes over sides that stay less than `deep` below the plane of the wall, or lie
                // wholly beneath it.
                if (std::min(before, behind) > -deep || std::max(before, behind) < 0) continue;
                // With deep 1, before 2 and behind -4 the share is 3 / 6, and halfway along the
                // side the height is -1, just `deep` below the plane.
                const Point3 p = a + (b - a) * ((before + deep) / (before - behind)); // below that wall
                // The plane goes on beyond the triangle, so the point must also be near the wall
                // itself, within the solid, and clear of its other faces. The factor 0.9 leaves
                // room for rounding, as the point is about `deep` from this wall.
                found |=
                    distance(closest_point(p, wall), p) < 2 * deep && other.holds(p) && !other.is_near(p, 0.9 * deep);
            }
        });
    return found;
}

// ---- planes -------------------------------------------------------------------------------------------------------

std::vector<Skin::Cut> Skin::cut(const Point3& on_plane, const Vector3& up, double reach) const {
    std::vector<Cut> cuts;
    const auto add = [&](const Triangle& t) { // a side in the plane is not cut, whatever rounding does to it
        std::array<Point3, 2> ends;
        std::size_t count = 0;
        for (const auto& [a, b] : {std::pair(&t.a, &t.b), {&t.b, &t.c}, {&t.c, &t.a}}) {
            const double before = dot(*a - on_plane, up), behind = dot(*b - on_plane, up);
            // The limit is -hair and not 0, so a corner that rounding puts just below the plane
            // still counts as above, and a side in the plane has both ends on one side.
            if ((before > -hair) != (behind > -hair) && count < 2)
                ends[count++] = *a + (*b - *a) * (before / (before - behind));
        }
        if (count < 2 || ends[0] == ends[1]) return;
        const Vector3 normal = normal_of(t);
        // Sets the sense of the stretch: with up along z and the outer normal along x it runs
        // along y, and the solid, towards -x, is on its left.
        if (dot(cross(up, normal), ends[1] - ends[0]) < 0) std::swap(ends[0], ends[1]);
        cuts.push_back({ends[0], ends[1], t.face, normal});
    };
    if (reach == HUGE_VAL)
        std::ranges::for_each(triangles(), add);
    else
        m_facets->tree.each_near(
            {on_plane, on_plane}, [&] { return reach; }, [&](int i) { add(triangles()[static_cast<std::size_t>(i)]); });
    return cuts;
}
// However a flat face is divided, those stretches of it that go on from each other are one.
static std::vector<Skin::Cut> joined(std::vector<Skin::Cut> cuts) {
    std::vector<Skin::Cut> all;
    for (auto first = cuts.begin(), end = first; first != cuts.end(); first = end) {
        // Only cuts that follow each other in the list are grouped, so this leans on cut() going
        // through the triangles in their order.
        end = std::find_if(first + 1, cuts.end(), [&](const Skin::Cut& c) {
            return c.face != first->face || dot(c.normal, first->normal) < 1 - 1e-12;
        });
        // The direction is captured by value, because sorting moves the element that `first`
        // points to.
        std::sort(first, end, [way = first->to - first->from](const Skin::Cut& a, const Skin::Cut& b) {
            return dot(a.from - b.from, way) < 0;
        });
        all.push_back(*first);
        for (const Skin::Cut& c : std::ranges::subrange(first + 1, end))
            if (distance(all.back().to, c.from) < hair)
                all.back().to = c.to;
            else
                all.push_back(c);
    }
    return all;
}
std::vector<Skin::Loop> Skin::loops(const Point3& on_plane, const Vector3& up) const {
    constexpr double beside = 5e-5; // faces are divided each for itself
    const std::vector<Cut> cuts = joined(cut(on_plane, up));
    std::vector<std::size_t> group(cuts.size());
    std::iota(group.begin(), group.end(), 0);
    // Finds the cut that stands for the whole group, and shortens the chain on the way so that
    // later calls are quick.
    const auto root = [&](std::size_t i) {
        while (group[i] != i) i = group[i] = group[group[i]];
        return i;
    };
    const BoxTree starts(each(cuts, [](const Cut& c) { return Box3{c.from, c.from}; }));
    // Each end is joined to the starts within `beside`; cuts linked this way, directly or through
    // others, end up in one group.
    for (std::size_t i = 0; i < cuts.size(); ++i)
        starts.each_near(
            {cuts[i].to, cuts[i].to}, [] { return beside; },
            [&](int next) { group[root(i)] = root(static_cast<std::size_t>(next)); });
    // One place for each cut, but only those that stand for a group are filled; the empty ones are
    // erased at the end.
    std::vector<Loop> all(cuts.size());
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        const Cut& c = cuts[i];
        Loop& loop = all[root(i)];
        loop.cuts.push_back(c);
        grow(loop.box, c.from);
        grow(loop.box, c.to);
        loop.length += distance(c.from, c.to);
        // Signed triangles from a point common to all cuts. With the solid on the left, an outer
        // border runs counter-clockwise and adds up above 0, a hole below 0.
        loop.area += dot(up, cross(c.from - cuts[0].from, c.to - cuts[0].from)) / 2;
    }
    std::erase_if(all, [](const Loop& l) { return l.cuts.empty(); });
    return all;
}
