// Walks the edges of plates that touch, and looks round a circle about each place: where it leaves one plate and enters
// the other, two faces look at each other. All in metres.
#include "weld/kinds/fillet/bare.h"
#include "host/feature/hollow.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/math/box_tree.h"
#include "host/math/groups.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "weld/base/plates/bystanders.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/facets.h"
#include "weld/kinds/fillet/neighbours.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Fillet {
namespace {
// A circle across an edge, in the plane of x and y. Angles grow from x towards y, about the
// tangent.
struct Circle {
    Point3 middle;
    Vector3 along, x, y;
    double radius;

    Circle(const Point3& p, const Vector3& tangent, double r)
        : middle(p), along(tangent), x(VEC3_ask_perpendicular(tangent)), y(cross(tangent, x)), radius(r) {
        // A tangent that went through a placement need not be a unit vector, and the angles and
        // radii below rely on unit axes.
        VEC3_unitize(x);
        VEC3_unitize(y);
    }
    Vector3 way(double angle) const { return x * std::cos(angle) + y * std::sin(angle); }
    Point3 at(double angle, double share = 1) const { return middle + way(angle) * (radius * share); }
    // This is the box of the whole sphere, larger than the circle needs but independent of the
    // tangent.
    Box3 box() const { return FACETOPS_increase_box_3d({middle, middle}, radius); }
};
struct Crossing { // of the circle with the surface of a plate
    // From atan2, so between -pi and pi; whoever compares angles has to mind the jump there.
    double angle;
    // Whether one comes into the plate there when the angle grows.
    bool enters;
    int plate, face;
};

class Skin { // of a plate, as triangles
  public:
    explicit Skin(const Neighbour& n) : m_plate(n) {
        std::vector<Box3> boxes;
        const BV_list faces = BV_BODY_ask_faces(n.Solid());
        for (std::size_t i = 0; i < faces.size(); ++i)
            for (const BV_triangle& own : FacetsOf(n, faces[i])) {
                // The face is kept as its index in the body's list of faces; corner_of() turns it
                // into a tag later.
                Facet facet{own, cross(own[1] - own[0], own[2] - own[0]), static_cast<int>(i),
                            BVP_FACE_is_planar(faces[i])};
                // A sliver has no usable normal and is left out, before it gets a box.
                if (VEC3_unitize(facet.normal, 1e-30) <= 1e-30) continue;
                Box3 box = empty_box;
                for (Point3& p : facet.corner) grow(box, p = Math::apply(n.place, p));
                facet.normal = Math::apply(n.place, facet.normal);
                // Boxes and facets grow in step, because the tree hands back the index of a box
                // and each_near() uses it for the facet.
                boxes.push_back(box);
                m_facets.push_back(facet);
            }
        m_tree = BoxTree(std::move(boxes));
    }
    const Neighbour& plate() const { return m_plate; }
    bool hang_together(int face, int other) const {
        const BV_list faces = face == other ? BV_list{} : BV_BODY_ask_faces(m_plate.Solid());
        return face == other ||
               !BVP_FACE_ask_common_edges(faces[static_cast<std::size_t>(face)], faces[static_cast<std::size_t>(other)])
                    .empty();
    }

    bool is_near(const Point3& p, double reach) const {
        bool is = false;
        // The facets come by their boxes alone, so the true distance is measured here. Flat faces
        // count within the whole reach, others within half of it: with 2.5 mm that is 1.25 mm.
        each_near({p, p}, reach,
                  [&](const Facet& f) { is = is || distance(closest_on(f, p), p) <= (f.is_flat ? reach : reach / 2); });
        return is;
    }
    void add_crossings(const Circle& c, int plate, std::vector<Crossing>& all) const {
        // The plane of the circle cuts a triangle in a segment, and the segment is then
        // intersected with the circle. Both are done in the x and y of the circle, with its middle
        // as the origin.
        each_near(c.box(), 0, [&](const Facet& f) {
            std::array<double, 2> u{}, v{};
            int cut = 0;
            for (const std::size_t i : {0, 1, 2}) {
                const Vector3 a = f.corner[i] - c.middle, b = f.corner[(i + 1) % 3] - c.middle;
                const double before = dot(a, c.along), behind = dot(b, c.along);
                // Zero counts as the positive side, so a corner of the triangle that lies in the
                // plane belongs to one side only.
                if ((before >= 0) == (behind >= 0) || cut == 2) continue;
                // The signed distances give the share of the way to the plane: 3 before and -1
                // behind it put the cut at three quarters of the edge.
                const Vector3 p = a + (b - a) * (before / (before - behind));
                u[cut] = dot(p, c.x), v[cut] = dot(p, c.y);
                ++cut;
            }
            if (cut < 2) return;
            // The points of the segment at the radius solve a t² + 2 b t + c = 0, and d is a
            // quarter of its discriminant. If d is zero the segment's line only touches the
            // circle, which doesn't change sides.
            const double du = u[1] - u[0], dv = v[1] - v[0], a = du * du + dv * dv, b = u[0] * du + v[0] * dv,
                         d = b * b - a * (u[0] * u[0] + v[0] * v[0] - c.radius * c.radius);
            if (a <= 0 || d <= 0) return;
            for (const double root : {-std::sqrt(d), std::sqrt(d)})
                if (const double t = (root - b) / a; t >= 0 && t < 1) {
                    const double angle = std::atan2(v[0] + t * dv, u[0] + t * du);
                    // The direction of growing angle is a quarter turn ahead. If it runs against
                    // the outward normal, the circle goes into the plate: at angle 0 it moves
                    // along y, and a face with the normal -y is entered.
                    all.push_back({angle, dot(f.normal, c.way(angle + std::numbers::pi / 2)) < 0, plate, f.face});
                }
        });
    }
    // How far the face reaches from p in a direction and against it.
    double extent(int face, const Vector3& way) const {
        double least = HUGE_VAL, most = -HUGE_VAL;
        for (const Facet& f : m_facets)
            if (f.face == face)
                for (const Point3& p : f.corner) {
                    const double at = dot(p - Point3{}, way);
                    least = std::min(least, at), most = std::max(most, at);
                }
        return most - least;
    }
    // A ray against each facet, from either side of it. The result is in lengths of the direction,
    // so callers pass unit vectors to get metres. A surface through the start itself isn't met,
    // which is why callers step off a face by a small amount first.
    double way_to_surface(const Point3& from, const Vector3& way) const { // infinite: it meets none
        double least = HUGE_VAL;
        for (const Facet& f : m_facets) {
            // A facet parallel to the ray gets -1 and drops out with those behind the start.
            const double slope = dot(f.normal, way), at = slope == 0 ? -1 : dot(f.corner[0] - from, f.normal) / slope;
            if (at <= 0 || at >= least) continue;
            const Point3 p = from + way * at;
            const auto is_inside = [&](std::size_t i) {
                // The border counts as inside, so that a ray through an edge shared by two facets
                // isn't lost between them.
                return dot(cross(f.corner[(i + 1) % 3] - f.corner[i], p - f.corner[i]),
                           cross(f.corner[1] - f.corner[0], f.corner[2] - f.corner[0])) >= 0;
            };
            if (is_inside(0) && is_inside(1) && is_inside(2)) least = at;
        }
        return least;
    }

  private:
    struct Facet {
        BV_triangle corner;
        Vector3 normal;
        int face;
        bool is_flat;
    };
    static Point3 closest_on(const Facet& f, const Point3& p) {
        // The foot on the plane is the answer if it lies within the triangle. Otherwise each edge
        // that has it on its outer side offers its own nearest point, clamped to its ends, and the
        // best of these wins.
        const Point3 foot = p - f.normal * dot(p - f.corner[0], f.normal);
        const Vector3 around = cross(f.corner[1] - f.corner[0], f.corner[2] - f.corner[0]);
        Point3 nearest = foot;
        double least = HUGE_VAL;
        for (const std::size_t i : {0, 1, 2}) {
            const Point3 &a = f.corner[i], &b = f.corner[(i + 1) % 3];
            if (dot(cross(b - a, foot - a), around) >= 0) continue;
            const Point3 on = a + (b - a) * std::clamp(dot(p - a, b - a) / dot(b - a, b - a), 0., 1.);
            if (distance(on, p) < least) least = distance(on, p), nearest = on;
        }
        return nearest;
    }
    template <class Visit> void each_near(const Box3& box, double reach, const Visit& visit) const {
        // The single box makes a tree of its own, so each visit is for one facet; only boxes are
        // compared here.
        BoxTree::each_near_pair(
            m_tree, BoxTree({box}), [=] { return reach; },
            [&](int i, int) { visit(m_facets[static_cast<std::size_t>(i)]); });
    }

    // Refers to the neighbour, which has to outlive the skin.
    const Neighbour& m_plate;
    std::vector<Facet> m_facets;
    BoxTree m_tree;
};

struct Spot {  // a short stretch of a corner
    Point3 at; // within the fillet that fits there
    Vector3 along;
    double length;
    std::array<int, 2> face;    // of either plate
    std::array<Vector3, 2> way; // along it, away from the root
    bool is_welded;
    bool goes_round; // a bar or tube, as the corner across the end of a plate doesn't
};
using Spots = std::vector<Spot>;

class Torch {
  public:
    Torch(const tag_list& plates, double to_kernel) : m_plates(plates), m_to_kernel(to_kernel) {}
    bool GetsTo(const Spot& s) {
        // The access is worked out at the first question and then shared by the pairs that use
        // this torch.
        if (!m_access) m_access.emplace(m_plates);
        // The spot is in metres, the access in units of the part at work. The torch comes along
        // the bisector of the two faces.
        return m_access->IsOpenTo(s.at * (1 / m_to_kernel), unit(s.way[0] + s.way[1]));
    }

  private:
    const tag_list& m_plates;
    double m_to_kernel;
    std::optional<ToolAccess> m_access{};
};

class Pair {
  public:
    // All spots are gathered here, welded or not; bare() only sorts and groups them.
    Pair(const Skin& a, const Skin& b, double leg, double gap, Torch& torch)
        : m_plates{&a, &b}, m_leg(leg), m_gap(gap), m_torch(torch) {
        m_common = FACETOPS_increase_box_3d(CommonBox(a.plate().box, b.plate().box), gap);
        // Bodies are looked for up to a leg beyond the common region, since a fillet reaches that
        // far. Welds can make a spot welded, while other plates can only fill its place.
        for (const Neighbour& n : BodiesNear(FACETOPS_increase_box_3d(m_common, leg)))
            if (n.weld)
                m_welds.push_back(n);
            else if (n.shown != a.plate().shown && n.shown != b.plate().shown && IsPlate(n.shown))
                m_others.push_back(n);
        // Either plate's edges are walked, as a corner may have an edge on one side only. Where
        // both have one, the spots of the second walk give way: at lengths of 10 mm each, within
        // 12 mm, with the same two faces and less than about 30 degrees between them, whichever
        // way they run.
        walk(0);
        const Spots first = std::exchange(m_spots, {});
        walk(1);
        std::erase_if(m_spots, [&](const Spot& s) { // edges of both lie on each other
            return std::ranges::any_of(first, [&](const Spot& f) {
                return distance(f.at, s.at) < 0.6 * (f.length + s.length) && std::abs(dot(f.along, s.along)) > 0.87 &&
                       f.face == s.face;
            });
        });
        m_spots.insert(m_spots.end(), first.begin(), first.end());
    }
    std::vector<BareCorner> bare() {
        Spots open = m_spots;
        std::erase_if(open, &Spot::is_welded);
        // Too little is left without a weld: with a leg of 10 mm, 20 mm or less in total count as
        // done.
        if (length_of(open) <= 2 * m_leg) return {};
        std::erase_if(open, [&](const Spot& s) { return is_thin_end(s, 0) || is_thin_end(s, 1); });
        std::vector<BareCorner> corners;
        // Corners in holes and others are grouped apart, because they have to pass different
        // tests. Spots in a tube belong to neither round and so drop out.
        for (const bool in_hole : {false, true}) {
            Spots own;
            for (const Spot& s : open)
                if (const Hole hole = hole_of(s); hole != Hole::tube && (hole == Hole::open) == in_hole)
                    own.push_back(s);
            for (const Spots& stretch :
                 connected_groups(own, [this](const Spot&a, const Spot&b) { return follow_each_other(a, b); }))
                if (length_of(stretch) > 2 * m_leg &&
                    (in_hole ? goes_all_round(stretch) : m_torch.GetsTo(stretch[stretch.size() / 2])))
                    corners.push_back(corner_of(stretch, in_hole));
        }
        return corners;
    }

  private:
    static double length_of(const Spots& spots) {
        double length = 0;
        for (const Spot& s : spots) length += s.length;
        return length;
    }
    bool follow_each_other(const Spot& a, const Spot& b) const {
        // Neighbours in a row of 8 mm spots are 8 mm apart and pass the limit of 12 mm; the next
        // but one, at 16 mm, doesn't. Faces that share an edge count as one, so a stretch can go
        // round the corner of a plate.
        return distance(a.at, b.at) < 0.75 * (a.length + b.length) && std::ranges::all_of(std::array{0, 1}, [&](int i) {
                   return m_plates[i]->hang_together(a.face[i], b.face[i]);
               });
    }
    BareCorner corner_of(const Spots& stretch, bool in_hole) const {
        BareCorner corner{m_plates[0]->plate().shown, m_plates[1]->plate().shown};
        std::array<tag_list*, 2> lists{&corner.faces.side, &corner.faces.ground};
        for (const std::size_t i : {0, 1}) {
            // The index was taken from the kernel body's list, so this relies on both lists having
            // the same order.
            const tag_list faces = ES_solid_ask_faces(m_plates[i]->plate().shown);
            for (const Spot& s : stretch)
                if (const tag_t face = faces[static_cast<std::size_t>(s.face[i])]; !std::ranges::count(*lists[i], face))
                    lists[i]->push_back(face);
        }
        corner.place = {stretch[stretch.size() / 2].at, length_of(stretch)};
        corner.is_in_hole = in_hole;
        const Spot& middle = stretch[stretch.size() / 2];
        corner.is_awkward = is_on_edge(middle, 0) || is_on_edge(middle, 1) || lies_along_tube(middle);
        return corner;
    }

    // What stands beside a hole may reach over it.
    bool goes_all_round(const Spots& stretch) const {
        // Each spot adds its length along the corner, with a sense given by the two faces, and a
        // closed round adds up to nearly zero. Four sides of 50 mm give 0, below 200 / 5; three of
        // them leave 50, above 150 / 5, and fail. The cross product can't vanish, as look_round()
        // only accepts angles from 30 to 140 degrees.
        Vector3 way{};
        for (const Spot& s : stretch)
            way = way + cross(s.way[0], s.way[1]) * (s.length / length(cross(s.way[0], s.way[1])));
        return length(way) < length_of(stretch) / 5;
    }

    void walk(int own) {
        const Skin &plate = *m_plates[own], &other = *m_plates[1 - own];
        const Neighbour& n = plate.plate();
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(n.Solid())) {
            const Box3 box = n.place == Matrix4{} ? BV_TOPOL_find_box(e) : MovedBox(BV_TOPOL_find_box(e), n.place);
            // Edges whose box misses the common region are skipped before anything is evaluated on
            // them.
            if (squared_gap(box, m_common) > 0) continue;
            const CurveEvaluator edge(e);
            const double length = edge.length();
            // Steps are a leg long at most, unless the limit of 2000 is reached: an edge of 95 mm
            // with a leg of 10 mm gets ten of 9.5 mm.
            const int steps = std::clamp(static_cast<int>(std::ceil(length / m_leg)), 1, 2000);
            const auto way_at = [&](double share) { return edge.tangent(edge.parameter_at(share * length)); };
            // The tangent has turned by more than 60 degrees halfway along the edge: on a full
            // circle it is reversed there, on a straight edge unchanged.
            const bool goes_round = dot(way_at(0), way_at(0.5)) < 0.5;
            for (int i = 0; i < steps; ++i) {
                // Places are taken at the middle of each step, so the ends of the edge, where
                // others join it, aren't used.
                const double t = edge.parameter_at((i + 0.5) / steps * length);
                const Point3 p = Math::apply(n.place, edge.at(t).point);
                if (squared_gap(m_common, {p, p}) > 0 || !other.is_near(p, m_gap)) continue;
                look_round(p, Math::apply(n.place, edge.tangent(t)), length / steps, goes_round);
            }
        }
    }
    std::vector<Crossing> crossings(const Circle& c) const {
        std::vector<Crossing> all;
        for (const int i : {0, 1}) m_plates[i]->add_crossings(c, i, all);
        // The callers go round by angle and rely on this order.
        std::ranges::sort(all, {}, &Crossing::angle);
        return all;
    }
    static bool is_in_one(const std::vector<Crossing>& all, double angle) {
        // The last crossing before the angle decides: if it enters, the angle lies in that plate.
        // With an entry at -2 and an exit at 1, 0 is inside and 2 is outside; -3 has none before
        // it and takes the one at 1, so it is outside too. A plate that the circle doesn't cut
        // counts as absent.
        return std::ranges::any_of(std::array{0, 1}, [&](int plate) {
            const Crossing* last = nullptr; // before the angle, or else the last one of the round
            for (const Crossing& c : all)
                if (c.plate == plate && (!last || c.angle <= angle || last->angle > angle)) last = &c;
            return last && last->enters;
        });
    }
    void look_round(const Point3& p, const Vector3& along, double length, bool goes_round) {
        constexpr double sharpest = 30 * degrees, widest = 140 * degrees;
        // A little less than the leg, so that a face just as long as the leg is still cut.
        const Circle circle(p, along, 0.95 * m_leg);
        const std::vector<Crossing> all = crossings(circle);
        for (std::size_t i = 0; i < all.size(); ++i) {
            const Crossing &from = all[i], &to = all[(i + 1) % all.size()];
            // The gap between two neighbouring crossings is open if it begins where one plate is
            // left and ends where the other is entered. The last crossing is paired with the first
            // one.
            if (from.enters || !to.enters || from.plate == to.plate) continue;
            // A gap across the jump of the angles gets a full turn added: from 170 to -100 degrees
            // makes 90.
            const double angle = to.angle - from.angle + (to.angle < from.angle ? 2 * std::numbers::pi : 0);
            if (angle < sharpest || angle > widest) continue;
            // The chord between the two crossings lies at this share of the radius from the
            // middle: 0.71 at 90 degrees, 0.34 at 140. It stands for the face of the fillet, so
            // places inside it use depth as their scale.
            const double middle = from.angle + angle / 2, depth = std::cos(angle / 2);
            // is_in_one() compares with angles from atan2, so the bisector has to come back into
            // their range.
            const double wrapped = middle > std::numbers::pi ? middle - 2 * std::numbers::pi : middle;
            constexpr std::array ways{0.25, 0.5, 0.75}; // the edges beside the root may be rounded
            // Smaller circles are tried outwards from the edge, and the first place in neither
            // plate becomes the root. If all three are in metal, there is no spot here.
            const auto free = std::ranges::find_if(ways, [&](double way) {
                return !is_in_one(crossings({p, along, circle.radius * depth * way}), wrapped);
            });
            if (free == ways.end()) continue;
            const Point3 root = circle.at(middle, depth * *free);
            // Five samples of the fillet's section: the root, two further out on the bisector, and
            // one close beside each face. Another plate over any one of them means that there is
            // no room for the weld.
            const std::array section{root, circle.at(middle, 0.5 * depth), circle.at(middle, 0.9 * depth),
                                     circle.at(from.angle + 0.05, 0.9), circle.at(to.angle - 0.05, 0.9)};
            const auto is_in = [](const Neighbour& n, const Point3& q) {
                // The box is asked first, as it is much cheaper than the solid. The solid is in
                // its own place, so the point is taken there.
                return squared_gap(n.box, {q, q}) == 0 && BV_BODY_contains_vector(n.Solid(), n.There(q));
            };
            if (std::ranges::any_of(m_others, [&](const Neighbour& n) {
                    return std::ranges::any_of(section, [&](const Point3& q) { return is_in(n, q); });
                }))
                continue;
            Spot spot{root, along, length, {}, {}, false, goes_round};
            // The two crossings are of different plates, so both entries get filled, by plate and
            // not by order round the circle.
            for (const Crossing& c : {from, to}) {
                spot.face[c.plate] = c.face;
                spot.way[c.plate] = circle.way(c.angle);
            }
            // Below a broken edge the weld leaves a little hollow, and beside a rounding it lies a little lower.
            spot.is_welded = std::ranges::any_of(m_welds, [&](const Neighbour& n) {
                // A weld counts if it holds the root or the middle of the section, or comes within
                // a fifth of the leg of that middle: 2 mm for 10 mm.
                return is_in(n, root) || is_in(n, section[1]) ||
                       BV_range(n.Solid(), n.There(section[1]), {m_leg / 5}) ||
                       (IsGrooveWeld(n) && BV_range(n.Solid(), n.There(p), {m_gap})); // it fills the joint
            });
            m_spots.push_back(spot);
        }
    }

    Vector3 out_of(const Spot& s, int plate) const { // of its face, towards the other one
        // Perpendicular to both the corner and the face's direction; the sign depends on the sense
        // of the edge, so it is turned towards the other plate.
        Vector3 out = cross(s.along, s.way[plate]);
        VEC3_unitize(out);
        return dot(out, s.way[1 - plate]) < 0 ? -out : out;
    }
    // The corner runs across the end of a plate: that is about as high as broad there, at least, and has more metal
    // behind it.
    bool is_thin_end(const Spot& s, int plate) const {
        if (s.goes_round) return false;
        const Skin& skin = *m_plates[plate];
        const Vector3 out = out_of(s, plate);
        // Looks at half a leg, one and a half and four and a half legs from the root, as a
        // rounding or a cut may spoil a single place. One hit is enough.
        return std::ranges::any_of(std::array{1., 3., 9.}, [&](double legs) {
            const Point3 before = s.at + s.way[plate] * (m_leg / 2 * legs);
            const double to_face = skin.way_to_surface(before, -out);
            // The face has ended before this place, and the ray went past it or found something
            // far below.
            if (to_face > 2 * m_leg) return false;
            // Just under the surface, so that the rays from here don't meet the face they start
            // at.
            const Point3 within = before - out * (to_face + touching);
            const double broad = skin.way_to_surface(within, s.along) + skin.way_to_surface(within, -s.along);
            double high = 0; // a plate may lean
            for (int angle = 30; angle <= 150; angle += 15)
                high = std::max(high, skin.way_to_surface(within, s.along * std::cos(angle * degrees) +
                                                                      s.way[plate] * std::sin(angle * degrees)));
            // The height is measured from the probe, so its distance from the root is added. A bar
            // 50 mm square and 300 mm long, probed at 5 mm, has at least 45 + 5 > 45 and 300 >
            // 100: its end is left out.
            return high + m_leg / 2 * legs > 0.9 * broad && skin.way_to_surface(within, -out) > 2 * broad;
        });
    }
    // The face goes on behind the root, and its plate is deeper there than broad.
    bool is_on_edge(const Spot& s, int plate) const {
        const Skin& skin = *m_plates[plate];
        if (!BVP_FACE_is_planar(BV_BODY_ask_faces(skin.plate().Solid())[static_cast<std::size_t>(s.face[plate])]))
            return false;
        const Vector3 out = out_of(s, plate);
        // Starts in the plate right below the root, to measure it backwards, forwards and in
        // depth.
        const Point3 within = s.at - out * (skin.way_to_surface(s.at, -out) + touching);
        const double behind = skin.way_to_surface(within, -s.way[plate]);
        // With a leg of 10 mm, a face 12 mm broad that goes on for 5 mm behind the root, on a
        // plate 200 mm deep, is an edge: 5 > 3.5 and 12 < 200.
        return behind > 0.35 * m_leg &&
               behind + skin.way_to_surface(within, s.way[plate]) < skin.way_to_surface(within, -out);
    }
    bool lies_along_tube(const Spot& s) const { // which the two plates make together, as a gusset in a slotted one
        return std::ranges::all_of(std::array{0, 1, 2, 3, 4, 5, 6, 7}, [&](int i) {
            // Eight rays at odd multiples of 22.5 degrees, so that none runs along the first
            // plate's face or square to it. The spot is enclosed if each meets one plate or the
            // other.
            const double angle = (i + 0.5) * std::numbers::pi / 4;
            const Vector3 out = out_of(s, 0), ahead = s.way[0] * std::cos(angle) + out * std::sin(angle);
            return std::min(m_plates[0]->way_to_surface(s.at, ahead), m_plates[1]->way_to_surface(s.at, ahead)) <
                   HUGE_VAL;
        });
    }
    enum class Hole { none, open, tube };
    // The wall of a plate that stands on the other one with the place all round itself.
    Hole hole_of(const Spot& s) const {
        for (const int plate : {0, 1}) {
            // The rays lie in the plane square to the wall's own direction, and all eight must
            // meet the same plate again. The first that gets away ends the search for this plate.
            const Vector3 out = out_of(s, plate);
            double widest = 0;
            bool is_closed = true;
            for (int i = 0; i < 8 && is_closed; ++i) {
                const double angle = (i + 0.5) * std::numbers::pi / 4;
                const double way =
                    m_plates[plate]->way_to_surface(s.at, s.along * std::sin(angle) + out * std::cos(angle));
                is_closed = way < HUGE_VAL;
                widest = std::max(widest, way);
            }
            const Skin& skin = *m_plates[plate];
            const Point3 behind = s.at - out * m_leg; // in the plate, which ends here: a pipe may go on in a flange
            // A leg deep in the wall, the plate must end within a leg towards the root; otherwise
            // it goes on there and doesn't stand on the other one.
            if (!is_closed || skin.way_to_surface(behind, -s.way[plate]) > m_leg) continue;
            const double deep = skin.extent(s.face[plate], s.way[plate]), wall = skin.way_to_surface(behind, -out);
            // Deep compared with its width or with the wall behind it, the hole is a tube: 300 mm
            // deep and 60 mm wide gives 300 > 120. A hole 60 mm wide through a plate of 20 mm,
            // with 100 mm of metal around it, stays open.
            return deep > 2 * widest || deep > 4 * (wall + m_leg) ? Hole::tube : Hole::open;
        }
        return Hole::none;
    }

    std::array<const Skin*, 2> m_plates;
    double m_leg, m_gap;
    Torch& m_torch;
    Box3 m_common;
    std::vector<Neighbour> m_others, m_welds;
    Spots m_spots;
};
} // namespace

std::vector<BareCorner> FindBareCorners(const tag_list& tags, double leg) {
    // From here on lengths are in metres. In a part in millimetres a leg of 10 gives 0.01 and a
    // gap of 0.0025; one of 50 is cut to 0.03, with a gap of 0.0065.
    const double to_kernel = scale_of(PartAtWork()).to_kernel, own = std::min(leg * to_kernel, 0.03),
                 gap = 0.0005 + own / 5; // beside a rounding half of that
    std::vector<Neighbour> plates;
    for (const tag_t t : WithoutStandardParts(tags))
        if (const auto n = SeenFromWork(t)) plates.push_back(*n);
    // Skins are made when a pair first needs them and then reused. The vector has its full size
    // from the start and the plates are complete, so the references that skins and pairs hold stay
    // valid.
    std::vector<std::optional<Skin>> skins(plates.size());
    const auto skin = [&](std::size_t i) -> const Skin& {
        if (!skins[i]) skins[i].emplace(plates[i]);
        return *skins[i];
    };
    Torch torch(tags, to_kernel);
    const auto between = [&](std::size_t i, std::size_t j) {
        // A pair that fails yields one entry with its two plates and the message in place of a
        // corner.
        try {
            return Pair(skin(i), skin(j), own, gap, torch).bare();
        } catch (const std::exception& e) { // the others are looked at all the same
            std::vector<BareCorner> unknown(1, {.plate = plates[i].shown, .other = plates[j].shown, .fault = e.what()});
            ERROR_acknowledge();
            return unknown;
        }
    };
    std::vector<BareCorner> bare;
    for (std::size_t i = 0; i < plates.size(); ++i)
        for (std::size_t j = i + 1; j < plates.size(); ++j)
            if (squared_gap(plates[i].box, plates[j].box) < gap * gap)
                for (BareCorner& corner : between(i, j)) {
                    // Back from metres to the units of the part at work, in which the leg was
                    // given.
                    corner.place.middle = corner.place.middle * (1 / to_kernel);
                    corner.place.length /= to_kernel;
                    bare.push_back(std::move(corner));
                }
    return bare;
}
} // namespace KYR::Weld::Fillet
