// Looks for the feet of plates: faces whose border rests on another plate. Round a foot rise the sides that are welded.
#include "weld/kinds/fillet/plate_pairs.h"
#include "host/feature/thickness.h"
#include "host/geometry/curve.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/math/box_tree.h"
#include "host/part/body.h"
#include "host/part/measure.h"
#include "host/part/occurrence.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/fillet/bays.h"
#include "weld/kinds/joint/search.h"
#include <algorithm>
#include <map>

namespace KYR::Weld::Fillet {
namespace {
struct Place { // that stands for as much of a border
    Point3 at;
    double length;
};
struct Side { // a face of a plate
    tag_t tag;
    BV_ENTITY_t face;
    Box3 box;
    BV_list edges, round_holes;
    bool is_flat;
    BV_point_on middle;
    BV_mass size; // its area and border
    FaceFinder finder;

    double distance(const Point3& p) const { return finder.nearest(p)->distance; }
};
struct Plate {
    tag_t tag;
    Joints::Piece piece;
    BV_ENTITY_t solid; // in its place
    Box3 box;
    double volume;
    std::vector<Side> sides;

    Plate(const Neighbour& n, Joints::Scene& scene)
        : tag(n.shown), piece(Joints::PieceOf(tag)), solid(scene(piece)), box(n.box),
          volume(BV_TOPOL_eval_mass_props(solid).amount) {
        const tag_list tags = ES_solid_ask_faces(tag);
        const BV_list faces = BV_BODY_ask_faces(solid);
        for (std::size_t i = 0; i < faces.size(); ++i) {
            const BV_ENTITY_t f = faces[i];
            BV_list round_holes;
            for (const BV_ENTITY_t loop : BV_FACE_ask_loops(f))
                if (BV_LOOP_ask_type(loop) == BV_LOOP_TYPE::inner)
                    std::ranges::copy(BV_LOOP_ask_edges(loop), std::back_inserter(round_holes));
            sides.push_back({tags[i], f, BV_TOPOL_find_box(f), BV_FACE_ask_edges(f), round_holes, BVP_FACE_is_planar(f),
                             BVP_FACE_GetMidFaceNormal(f), BV_TOPOL_eval_mass_props(f), FaceFinder(BV_list{f})});
        }
    }
};
using Sides = std::vector<const Side*>;

bool share(const BV_list& edges, const BV_list& others) {
    return std::ranges::find_first_of(edges, others) != edges.end();
}
Box3 common(const Box3& a, const Box3& b) {
    return {{std::max(a.lo.x, b.lo.x), std::max(a.lo.y, b.lo.y), std::max(a.lo.z, b.lo.z)},
            {std::min(a.hi.x, b.hi.x), std::min(a.hi.y, b.hi.y), std::min(a.hi.z, b.hi.z)}};
}
bool hang_together(const Side* a, const Side* b) { return share(a->edges, b->edges); }
std::vector<Sides> groups_of(const Sides& sides) { // that hang together, also by way of others
    std::vector<Sides> groups;
    for (const Side* side : sides) {
        Sides whole{side};
        std::erase_if(groups, [&](const Sides& group) {
            const bool is_touched = std::ranges::any_of(group, [&](const Side* s) { return hang_together(s, side); });
            if (is_touched) whole.insert(whole.end(), group.begin(), group.end());
            return is_touched;
        });
        groups.push_back(whole);
    }
    return groups;
}

Sides sides_of(const Plate& plate, const Joints::Pieces& faces) {
    const tag_list tags = Joints::Shown(faces);
    Sides sides;
    for (const Side& s : plate.sides)
        if (std::ranges::count(tags, s.tag)) sides.push_back(&s);
    return sides;
}

class Search {
  public:
    Search(const tag_list& plates, double leg)
        : m_to_kernel(scale_of(PartAtWork()).to_kernel), m_leg(std::min(leg * m_to_kernel, widest)),
          m_fit(0.0005 + m_leg / 10) {
        for (const tag_t t : plates)
            if (const auto n = SeenFromWork(t)) m_plates.emplace_back(*n, m_joints.scene);
    }
    std::vector<PlatePair> All() const {
        std::vector<PlatePair> all;
        for (std::size_t i = 0; i < m_plates.size(); ++i)
            for (std::size_t j = i + 1; j < m_plates.size(); ++j)
                if (near(m_plates[i].box, m_plates[j].box, m_fit))
                    if (auto m = Between(m_plates[i], m_plates[j])) all.push_back(std::move(*m));
        const std::size_t met = all.size();
        for (const Plate& p : m_plates)
            if (std::ranges::none_of(all.begin(), all.begin() + std::ptrdiff_t(met),
                                     [&](const PlatePair& m) { return m.plate == p.tag || m.other == p.tag; }))
                if (const auto nearest = NearestTo(p)) all.push_back(*nearest);
        return all;
    }

  private:
    static constexpr double widest = 0.03; // of a larger leg the builder says that it doesn't fit

    static bool near(const Box3& a, const Box3& b, double reach) { return squared_gap(a, b) < reach * reach; }

    std::vector<Place> PlacesRound(const BV_list& edges) const {
        std::vector<Place> places;
        for (const BV_ENTITY_t e : edges) {
            const CurveEvaluator edge(e);
            const double length = edge.length();
            const int steps = std::clamp(static_cast<int>(std::ceil(length / m_leg / 4)), 5, 40);
            for (int i = 0; i < steps; ++i)
                places.push_back({edge.at(edge.parameter_at((i + 0.5) / steps * length)).point, length / steps});
        }
        return places;
    }

    // ---- feet

    struct Foot {
        Sides faces, below;
        double covered = 0;      // the share of its border that rests there
        bool is_upright = false; // its plate is much higher than it is thick
        // The narrow ends of an upright plate stay free. A bar, tube, profile or pad has none.
        Vector3 along{};
        BV_list across{};

        bool has_end(const Side& s) const {
            return share(s.edges, across) || std::abs(dot(along, s.middle.normal)) > 0.7;
        }
    };
    Foot FootOf(const Plate& plate, const Sides& faces, const Sides& below) const {
        Foot foot{faces, below};
        BV_list border;
        double area = 0, round = 0;
        for (const Side* face : foot.faces) {
            area += face->size.amount;
            for (const BV_ENTITY_t e : face->edges)
                if (!std::erase(border, e)) border.push_back(e); // between two of them lies none
        }
        const std::vector<Place> places = PlacesRound(border);
        Vector3 along;
        for (const Place& p : places) {
            round += p.length;
            if (std::ranges::any_of(foot.below, [&](const Side* b) { return b->distance(p.at) < m_fit; }))
                foot.covered += p.length;
            for (const Place& q : places)
                if (length(q.at - p.at) > length(along)) along = q.at - p.at;
        }
        if (places.empty()) return foot;
        foot.covered /= round;
        foot.is_upright = plate.volume > 4 * area * area / round;
        const double bend =
            std::ranges::all_of(foot.faces, &Side::is_flat) ? 1.1 : 1.6; // half round a pipe it is a strip, too
        const bool is_strip = round / 2 - 2 * area / round < bend * length(along) && round * round > 18.0002 * area;
        if (!is_strip || !foot.is_upright) return foot;
        std::vector<Vector3> ways;
        for (const BV_ENTITY_t e : border) {
            const auto [start, end] = BV_EDGE_ask_vertices(e);
            ways.push_back(BVP_VERTEX_ask_coords(end) - BVP_VERTEX_ask_coords(start));
        }
        for (int i = 0; i < 5; ++i) { // from the diagonal to where most of the border runs
            const Vector3 near = std::exchange(along, {});
            for (const Vector3& way : ways) along = along + way * dot(way, near);
            VEC3_unitize(along);
        }
        for (std::size_t i = 0; i < border.size(); ++i)
            if (std::abs(dot(along, ways[i])) < 0.7 * CurveEvaluator(border[i]).length())
                foot.across.push_back(border[i]);
        foot.along = along;
        return foot;
    }
    bool LiesOn(const Side& face, const Side& other) const { // another one only meets it along an edge
        const Vector3 &up = other.middle.normal, away = face.middle.point - other.middle.point;
        return face.is_flat == other.is_flat &&
               (!face.is_flat || (dot(up, face.middle.normal) < -0.9 && std::abs(dot(up, away)) < m_fit));
    }
    enum class Rest { whole, part };
    std::vector<Foot> FeetOn(const Plate& plate, const Plate& other, const Joints::Feet& all, Rest rest) const {
        std::vector<Sides> found;
        Sides below;
        for (const std::array<Joints::Foot, 2>& both : all) {
            const Joints::Foot& foot = both[&plate < &other ? 0 : 1];
            const Sides targets = sides_of(other, foot.targets);
            std::ranges::copy(targets, std::back_inserter(below));
            std::erase_if(found.emplace_back(sides_of(plate, foot.faces)), [&](const Side* face) {
                return std::ranges::none_of(targets, [&](const Side* t) { return LiesOn(*face, *t); });
            });
        }
        const auto feet_of = [&](const std::vector<Sides>& groups) {
            std::vector<Foot> feet;
            for (const Sides& whole : groups) feet.push_back(FootOf(plate, whole, below));
            std::erase_if(feet, [rest](const Foot& f) {
                return f.covered <= (rest == Rest::part ? 0.01 : f.is_upright ? 0.05 : 0.6);
            });
            return feet;
        };
        Sides faces; // and not those on which the other plate stands beside them, as where two cross in notches
        for (const Foot& foot : feet_of(found))
            std::ranges::copy_if(foot.faces, std::back_inserter(faces),
                                 [&](const Side* face) { return !std::ranges::count(faces, face); });
        return feet_of(groups_of(faces));
    }
    // Of a tube: it goes on from the hole in an end, and looks at the middle of that.
    bool IsBore(const Side& side, const Plate& plate) const {
        return std::ranges::any_of(plate.sides, [&](const Side& end) {
            return &end != &side && share(side.edges, end.round_holes) &&
                   dot(end.size.centre - side.middle.point, side.middle.normal) > m_fit / 10;
        });
    }

    // ---- what is welded already

    bool Joins(const Neighbour& weld, const Plate& a, const Plate& b) const {
        const auto [known, is_new] = m_joined.try_emplace(weld.shown);
        if (is_new)
            known->second =
                JoinedPlates(weld.weld, OCC_is_occurrence(weld.shown) ? OCC_ask_part_occurrence(weld.shown) : 0);
        return std::ranges::count(known->second, a.tag) && std::ranges::count(known->second, b.tag);
    }
    struct Root { // where a side rises from its foot
        const Side* side;
        BV_ENTITY_t edge;
    };
    // A groove weld fills the corner. Behind one that leaves no more than a land, the wall of a profile is welded, too;
    // an upright plate gets a fillet there.
    enum class Behind { nothing, land };
    bool IsGrooved(const std::vector<Root>& roots, const std::vector<Neighbour>& grooves, const Plate& plate,
                   Behind behind) const {
        double round = 0, filled = 0;
        for (const Root& r : roots) {
            const double land = behind == Behind::land
                                    ? BVP_BODY_measure_thickness(plate.solid, BVP_EDGE_get_mid_point(r.edge)) / 3
                                    : m_fit / 50;
            for (const Place& p : PlacesRound({r.edge})) {
                round += p.length;
                const Vector3 up = r.side->finder.nearest(p.at)->normal;
                if (std::ranges::any_of(grooves, [&](const Neighbour& n) {
                        const BV_range_r is = BV_range(n.Solid(), n.There(p.at), {land});
                        return is &&
                               (behind == Behind::nothing || // a rounding leads away from it, towards the web
                                BV_range(n.Solid(), n.There(p.at - up * is.distance), {touching + is.distance / 10}));
                    }))
                    filled += p.length;
            }
        }
        return filled > round / 2;
    }
    Neighbours Beside(const Plate& plate, const Plate& other) const {
        return NeighboursOf({plate.tag, other.tag}, FACETOPS_increase_box_3d(common(plate.box, other.box), m_leg));
    }
    // A fillet beside the place has a face below it, and doesn't lie beyond its border or flush with it.
    bool HasGround(const Side& side, const Sides& ground, const Point3& p) const {
        return std::ranges::any_of(ground, [&](const Side* g) {
            if (!near(g->box, {p, p}, m_fit) || !g->finder.nearest(p, m_fit)) return false;
            const Vector3 aside = side.finder.nearest(p)->normal;
            const Point3 q = p + aside * (m_leg / 4);
            const FaceHit on = *g->finder.nearest(q);
            return length(cross(q - on.point, on.normal)) < touching &&
                   dot(on.normal, aside) < std::cos(corner_angle * degrees);
        });
    }
    // Points tell that a stretch between two welds lies within a plate; to cut solids takes far longer.
    bool IsTaken(const Section& s, const Vector3& along, const Neighbours& beside) const {
        const Vector3 first = s.toe[0] - s.root, second = s.toe[1] - s.root;
        const Point3 p = s.root + along;
        const std::array within{p + (first + second) * 0.3, p + first * 0.85 + second * 0.05,
                                p + first * 0.05 + second * 0.85};
        return std::ranges::any_of(beside.solids, [&](const Neighbour& n) {
            return std::ranges::any_of(within, [&](const Point3& q) {
                return near(n.box, {q, q}, touching) && BV_BODY_contains_vector(n.Solid(), n.There(q));
            });
        });
    }
    // How much of it has room for a fillet, and none yet.
    double OpenLength(const Root& root, const Sides& ground, const Neighbours& beside) const {
        const Rail edge{CurveEvaluator(root.edge)};
        const double length = edge.length(), step = length / std::clamp(std::ceil(2 * length / m_leg), 5., 400.);
        const Along line = along(edge, [&](const Rail& rail, double share) {
            const Point3 p = rail.at_share(share);
            const Vector3 aside = root.side->finder.nearest(p)->normal;
            const auto rank = [&](const Side* g) { // what lies flush makes no corner
                const FaceHit on = *g->finder.nearest(p);
                return std::pair(std::abs(dot(on.normal, aside)) > std::cos(corner_angle * degrees), on.distance);
            };
            const Side& below = **std::ranges::min_element(ground, {}, rank);
            return Section{p, {p + below.finder.nearest(p)->normal * m_leg, p + aside * m_leg}};
        });
        std::vector<double> open;
        for (double at = step / 2; at < length; at += step) open.push_back(at);
        const auto keep_open_beside = [&](const Neighbours& neighbours) {
            const Bays bays = find_bays({m_leg, true}, neighbours, {&line, 1}, line.root.is_ring());
            std::erase_if(open, [&](double at) {
                return std::ranges::none_of(bays.all, [&](const Bay& bay) {
                    return std::ranges::any_of(
                        bay.open, [&](const Stretch& s) { return (s.from <= at && at < s.to) || at + length < s.to; });
                });
            });
        };
        const auto point = [&](double at) { return edge.line().at(edge.parameter_at(at)).point; };
        Neighbours welds = beside;
        welds.solids.clear();
        keep_open_beside(welds);
        std::erase_if(open, [&](double at) { return !HasGround(*root.side, ground, point(at)); });
        const auto is_scrap = [&] { // where a rib or the like ends the welds
            double free = 0;
            return std::ranges::none_of(open, [&](double at) {
                const Section& s = line.sections[0];
                if (!IsTaken(s, point(at) - s.root, beside)) free += step;
                return free >= m_leg;
            });
        };
        if (!beside.solids.empty() && !open.empty()) {
            if (line.sections.size() == 2 && is_scrap()) return 0;
            keep_open_beside(beside);
        }
        return static_cast<double>(open.size()) * step;
    }
    // Less than two legs are a scrap, as at the tips of a channel.
    bool AreOpen(const std::vector<Root>& roots, const Sides& ground, const Neighbours& beside) const {
        double open = 0;
        return std::ranges::any_of(
            roots, [&](const Root& root) { return (open += OpenLength(root, ground, beside)) > 2 * m_leg; });
    }

    // ---- where a plate stands on another one, or laps over it with a part of a side

    struct Standing {
        const Plate *plate, *other;
        std::vector<Corner> corners{}, lands{}; // lands: behind those of grooves
        double covered = 0;
        bool is_upright = false;
    };
    std::optional<Standing> On(const Plate& plate, const Plate& other, const Joints::Feet& all, Rest rest) const {
        Sides own, ground;
        for (const Side& s : plate.sides)
            if (near(s.box, other.box, 2 * m_leg)) own.push_back(&s);
        for (const Side& s : other.sides)
            if (near(s.box, plate.box, 2 * m_leg)) ground.push_back(&s);
        Standing standing{&plate, &other};
        Sides feet, below, behind_lands;
        std::vector<Foot> found = FeetOn(plate, other, all, rest);
        if (found.empty()) return {};
        for (const Foot& foot : found) {
            feet.insert(feet.end(), foot.faces.begin(), foot.faces.end());
            below.insert(below.end(), foot.below.begin(), foot.below.end());
            standing.covered = std::max(standing.covered, foot.covered);
            standing.is_upright |= foot.is_upright;
        }
        const bool is_profile = std::ranges::all_of(found, [](const Foot& f) { return f.across.empty(); });
        const Neighbours beside = Beside(plate, other);
        std::vector<Neighbour> grooves;
        std::ranges::copy_if(beside.solids, std::back_inserter(grooves),
                             [&](const Neighbour& n) { return IsGrooveWeld(n) && Joins(n, plate, other); });
        const auto border_of = [](const Sides& sides) {
            std::vector<Root> border;
            for (const Side* s : sides)
                for (const BV_ENTITY_t e : s->edges) border.push_back({s, e});
            return border;
        };
        const auto roots_of = [&](const Sides& sides) {
            std::vector<Root> roots = border_of(sides);
            std::erase_if(roots, [&](const Root& r) {
                return std::ranges::none_of(feet,
                                            [&r](const Side* foot) { return std::ranges::count(foot->edges, r.edge); });
            });
            return roots;
        };
        const auto is_grooved = [&](const std::vector<Root>& roots, Behind behind) {
            return !grooves.empty() && IsGrooved(roots, grooves, plate, behind);
        };
        for (Foot& foot : found) // that of a grooved flange has no ends beside it: there stands the web
            if (is_grooved(border_of(foot.faces), Behind::nothing)) foot.along = {};
        std::erase_if(own, [&](const Side* s) {
            return std::ranges::count(feet, s) || IsBore(*s, plate) ||
                   std::ranges::any_of(found, [s](const Foot& f) { return f.has_end(*s); });
        });
        std::erase_if(own, [&](const Side* s) {
            const std::vector<Root> roots = roots_of({s});
            if (!roots.empty()) return is_grooved(roots, Behind::nothing);
            // A groove with a root opening has cut it off the foot.
            return std::ranges::any_of(border_of({s}), [&](const Root& r) { return is_grooved({r}, Behind::nothing); });
        });
        if (is_profile)
            std::erase_if(own, [&](const Side* s) {
                const bool is_behind = is_grooved(roots_of({s}), Behind::land);
                if (is_behind) behind_lands.push_back(s);
                return is_behind;
            });
        std::erase_if(ground, [&](const Side* s) { // the narrow sides that fall away from it
            return s->is_flat && !std::ranges::count(below, s) && std::ranges::none_of(below, [&](const Side* b) {
                       return dot(b->middle.normal, s->middle.point - b->middle.point) > -m_fit / 10;
                   });
        });
        const auto groups_with = [](const Sides& sides, const auto& is_meant) {
            std::vector<Sides> groups = groups_of(sides);
            std::erase_if(groups, [&](const Sides& group) { return std::ranges::none_of(group, is_meant); });
            return groups;
        };
        const auto rises = [&](const Side* s) {
            return std::ranges::any_of(feet, [s](const Side* foot) { return hang_together(s, foot); });
        };
        const auto tags = [](const Sides& sides) {
            tag_list out;
            for (const Side* s : sides) out.push_back(s->tag);
            return out;
        };
        const auto open_corners = [&](const Sides& sides) {
            std::vector<Corner> open;
            for (const Sides& side : groups_with(sides, rises))
                for (const Sides& g :
                     groups_with(ground, [&](const Side* s) { return std::ranges::count(below, s) > 0; }))
                    if (AreOpen(roots_of(side), g, beside)) open.push_back({tags(side), tags(g)});
            return open;
        };
        standing.corners = open_corners(own);
        standing.lands = open_corners(behind_lands);
        return standing;
    }

    // Their groove weld has cut the ends, down to the lands at most.
    static bool LieEndToEnd(const Plate& plate, const Plate& other, const Joints::Feet& feet) {
        const auto are_ends = [](const Plate& p, const Joints::Foot& foot) {
            const auto area = [](const Side& s) { return s.size.amount; };
            const double widest = area(std::ranges::max(p.sides, {}, area));
            return std::ranges::all_of(sides_of(p, foot.faces), [&](const Side* s) { return area(*s) < widest / 1.5; });
        };
        return std::ranges::any_of(
            feet, [&](const auto& both) { return are_ends(plate, both[0]) && are_ends(other, both[1]); });
    }

    static const Side* NextTo(const Plate& plate, const Side& end, BV_ENTITY_t edge) {
        for (const Side& s : plate.sides)
            if (&s != &end && std::ranges::count(s.edges, edge)) return &s;
        return nullptr;
    }
    // Bars, tubes and channels whose ends are mitred, and so lie on each other: behind these, flat sides meet in the
    // inner corner of the bend.
    std::vector<Corner> MitredCorners(const Plate& plate, const Plate& other) const {
        std::vector<Corner> corners;
        for (const Side& end : plate.sides)
            for (const Side& its : other.sides) {
                if (distance(end.size.centre, its.size.centre) > m_fit ||
                    std::abs(end.size.amount - its.size.amount) > end.size.amount / 20)
                    continue;
                const Neighbours beside = Beside(plate, other);
                for (const BV_ENTITY_t e : end.edges) {
                    const Point3 p = BVP_EDGE_get_mid_point(e);
                    const BV_range_r across = BV_range(its.edges, p, {m_fit});
                    const Side *s = NextTo(plate, end, e), *t = across ? NextTo(other, its, across.a.entity) : nullptr;
                    if (!s || !t || !s->is_flat || !t->is_flat || IsBore(*s, plate)) continue;
                    constexpr double least = 0.17; // of 10 degrees
                    if (dot(IntoFace(e, s->face, p), t->middle.normal) > least &&
                        dot(IntoFace(across.a.entity, t->face, across.a.point), s->middle.normal) > least &&
                        AreOpen({{s, e}}, {t}, beside))
                        corners.push_back({{s->tag}, {t->tag}});
                }
            }
        return corners;
    }

    // A lug below a pipe that has become thinner may hang close to it.
    std::optional<PlatePair> NearestTo(const Plate& plate) const {
        double reach = 0.02;
        std::optional<PlatePair> nearest;
        for (const Plate& other : m_plates)
            if (&other != &plate && near(plate.box, other.box, reach))
                if (const BV_range_r r = BV_range(plate.solid, other.solid, {reach}); r && r.distance < reach) {
                    reach = r.distance;
                    nearest = {.plate = plate.tag, .other = other.tag, .meeting = Meeting::Apart};
                    nearest->gap = reach / m_to_kernel;
                }
        return nearest;
    }
    // They touch, and neither rests on the other.
    void TellContact(PlatePair& pair) const {
        const ::Contact contact = ES_ask_contact(pair.plate, pair.other);
        const double slight = m_leg / 50 / m_to_kernel;
        pair.meeting = ES_ask_common_volume(pair.plate, pair.other) > slight * slight * slight ? Meeting::Crossing
                       : contact.along_line                                                    ? Meeting::AlongLine
                                                                                               : Meeting::InPoint;
        if (contact.along_line) pair.grooves = {{{contact.face}, {contact.other_face}}};
    }

    std::optional<PlatePair> Between(const Plate& plate, const Plate& other) const {
        PlatePair pair{.plate = plate.tag, .other = other.tag};
        bool is_grooved = false;
        for (const Neighbour& n : BodiesNear(plate.box))
            if (n.weld && Joins(n, plate, other)) {
                pair.is_joined = true;
                is_grooved = is_grooved || IsGrooveWeld(n);
            }
        const Joints::BodyPair bodies{plate.piece, other.piece, m_fit};
        const Joints::PlateContact contact =
            pair.is_joined ? Joints::PlateContact{{}, FindFeet(m_joints.scene, bodies)} : m_joints.Between(bodies);
        const Joints::Feet& feet = contact.feet;
        const Joints::Found butts = feet.empty() ? Joints::Found{} : contact.butts;
        if (!butts.empty())
            pair.grooves = {
                {Joints::Shown(butts[0][Joints::primary_face]), Joints::Shown(butts[0][Joints::secondary_face])}};
        if (!butts.empty() || (is_grooved && LieEndToEnd(plate, other, feet))) {
            pair.meeting = Meeting::InLine;
            pair.corners = MitredCorners(plate, other);
            pair.type = FILLWELD_joint::corner;
            return pair;
        }
        // Of two that may stand on each other, the one stands whose foot is covered most.
        auto standing = On(plate, other, feet, Rest::whole);
        if (!standing || standing->covered <= 0.9)
            if (auto turned = On(other, plate, feet, Rest::whole);
                turned && !(standing && standing->covered >= turned->covered))
                standing = std::move(turned);
        bool rests = standing.has_value();
        const auto add_laps = [&](const Plate& a, const Plate& b) {
            if (auto lap = On(a, b, feet, Rest::part)) {
                std::ranges::move(lap->corners, std::back_inserter(pair.laps));
                rests = true;
            }
        };
        if (standing) {
            pair.plate = standing->plate->tag;
            pair.other = standing->other->tag;
            pair.corners = std::move(standing->corners);
            pair.lands = std::move(standing->lands);
            if (!standing->is_upright) pair.type = FILLWELD_joint::lap;
            if (!standing->is_upright && standing->covered < 0.97) // as of a pad that goes on beyond a border
                add_laps(*standing->other, *standing->plate);
        } else {
            add_laps(plate, other);
            add_laps(other, plate);
            if (rests) pair.type = FILLWELD_joint::lap;
        }
        if (std::vector<Corner> mitred = MitredCorners(plate, other); !mitred.empty()) pair.corners = std::move(mitred);
        if (!pair.corners.empty() && !FindFilletJoints(m_joints, bodies, Joints::Type::Corner).empty())
            pair.type = FILLWELD_joint::corner;
        if (rests || pair.is_joined) return pair;
        if (!BV_range(plate.solid, other.solid, {m_fit / 100})) return {};
        TellContact(pair);
        return pair;
    }

    double m_to_kernel, m_leg, m_fit;           // metres; the last is a usual gap between plates
    mutable Joints::Search m_joints{};          // says which faces of plates rest on each other
    mutable std::map<tag_t, tag_list> m_joined; // by each weld
    std::vector<Plate> m_plates;
};
} // namespace

std::vector<PlatePair> FindPlatePairs(const tag_list& plates, double leg) {
    return plates.empty() ? std::vector<PlatePair>{} : Search(plates, leg).All();
}
} // namespace KYR::Weld::Fillet
