// Goes through the places where two bodies touch until faces explain them all.
#include "weld/kinds/autopoint/flanges.h"
#include "host/geometry/overlap.h"
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"
#include "host/part/measure.h"
#include "weld/base/feature/entities.h"
#include "weld/base/geometry/repair/openings.h"
#include "weld/kinds/autopoint/locations.h"
#include <algorithm>
#include <unordered_map>

namespace KYR::Weld {
namespace {
// Finds the faces with which two bodies lie on each other and turns the laps between them into
// sheets with rows of weld locations. FindFaces rules out bodies by tests of boxes and distances
// first, then goes through their contacts in TakeOneSide, which fills the first two face sets of
// the region. CreateOverlapSheetsAndPoints needs these sets: it combines their flanges into laps,
// puts the feet of fasteners aside and lays a row on each other sheet. A FlangeFinder keeps the
// faces of a body for later pairs. Contacts and boxes are in metres, and rules.scale leads to the
// unit of the part.
BV_ENTITY_t block_around(tag_span bodies) {
    constexpr double spare = 1e-3;
    const auto [origin, axes, low, high] = FILLWELD_ask_nabox_of_topols(bodies);
    const Vector3 size = high - low + Vector3{spare, spare, spare};
    const Point3 centre = Math::middle(low, high);
    const Point3 base = origin + axes.x * centre.x + axes.y * centre.y + axes.z * (centre.z - size.z / 2);
    return BV_BODY_create_solid_block(base, axes.z, axes.x, size.x, size.y, size.z);
}

Box3 box_around(tag_t topology) { // in metres
    const AlignedBox box = DIEDES_UTILS_ask_bounding_box_aligned({&topology, 1});
    return {box.corner, box.corner + box.lengths};
}
// On each axis the largest lower bound must not exceed the smallest upper one, so boxes that only
// touch still meet. For example 0 to 4, 3 to 6 and 4 to 8 share the place 4, while a third one
// from 5 on would share none.
bool meet(const Box3& a, const Box3& b, const Box3& c) { // in one place
    const auto along = [&](double Point3::*x) {
        return std::max({a.lo.*x, b.lo.*x, c.lo.*x}) <= std::min({a.hi.*x, b.hi.*x, c.hi.*x});
    };
    return along(&Point3::x) && along(&Point3::y) && along(&Point3::z);
}

class Visits { // a place that was looked at stands for a few more around it
  public:
    explicit Visits(double radius) : m_radius(radius) {}
    // Counts p towards the earliest place within the radius that still has room. A place starts
    // with a count of 1 and is full at 8, so it takes in seven more; after that a contact there
    // has to be looked at again.
    bool absorb(const Point3& p) {
        constexpr int most = 8;
        std::size_t first = m_places.size();
        // All cells between the corners of a cube around p are searched, since a place within the
        // radius may lie in a cell beside that of p.
        const Cell low = cell_of(p - Vector3{m_radius, m_radius, m_radius}),
                   high = cell_of(p + Vector3{m_radius, m_radius, m_radius});
        for (long x = low[0]; x <= high[0]; ++x)
            for (long y = low[1]; y <= high[1]; ++y)
                for (long z = low[2]; z <= high[2]; ++z)
                    if (const auto near = m_cells.find({x, y, z}); near != m_cells.end())
                        for (const std::size_t i : near->second)
                            if (m_places[i].second < most && distance(m_places[i].first, p) < m_radius)
                                first = std::min(first, i);
        // The count is at least 2 after the increment, so this holds whenever a place was found.
        return first < m_places.size() && ++m_places[first].second;
    }
    void add(const Point3& p) {
        m_cells[cell_of(p)].push_back(m_places.size());
        m_places.emplace_back(p, 1);
    }

  private:
    using Cell = std::array<long, 3>; // twice as wide as the radius, so that eight are near a place at most
    struct Hash {
        std::size_t operator()(const Cell& c) const {
            // Different cells with the same hash cost only time, since the map still compares the
            // cells themselves.
            return static_cast<std::size_t>(c[0] * 73856093 ^ c[1] * 19349663 ^ c[2] * 83492791);
        }
    };
    Cell cell_of(const Point3& p) const {
        const auto place = [&](double x) { return std::lround(x / (2 * m_radius)); };
        return {place(p.x), place(p.y), place(p.z)};
    }
    double m_radius;
    std::vector<std::pair<Point3, int>> m_places;
    std::unordered_map<Cell, std::vector<std::size_t>, Hash> m_cells;
};

// Measures from the point of the face nearest to p, not from p itself, so that a gap between the
// sheets does not add to the way to the border. No value means that no edge was found within the
// reach.
std::optional<double> way_to_rim(tag_t face, const Point3& p, double reach = HUGE_VAL) {
    const Point3 on_face = FILLWELD_range_array_occurrences(p, {&face, 1})->point;
    const auto rim = FILLWELD_range_array_occurrences(on_face, weld_modl_ask_face_edges(face), reach);
    return rim ? std::optional(rim->distance) : std::nullopt;
}

// Large panels touch in very many places, and each takes long on a free-form face. What was found far from all borders
// would be found again around there.
class KnownPlaces {
  public:
    bool has(const ContactPair& contact, const Point3& p) const {
        const auto on = m_between.find(contact.faces);
        return on != m_between.end() && std::ranges::any_of(on->second.discs, [&](const Disc& disc) {
                   return distance(disc.middle, p) < disc.radius;
               });
    }
    // TakeOneSide calls it when both faces of the pair are already in the sets. The first 50 finds
    // between two faces are merely counted; from the 51st on each leaves a disc.
    void add(const ContactPair& contact, const FILLWELD_facing_pair& found, const Point3& p) {
        constexpr int few = 50; // they take no longer than looking for borders
        Between& between = m_between[contact.faces];
        if (++between.known <= few) return;
        double radius = HUGE_VAL;
        for (const tag_t face : {found.face, found.other}) radius = std::min(radius, way_to_rim(face, p).value_or(0));
        // A disc ends before the nearest border of either face: with borders 10 mm and 14 mm away
        // its radius is 7 mm. Without a known border the radius is 0 and the disc holds no place.
        between.discs.push_back({p, 0.7 * radius});
    }

  private:
    struct Disc {
        Point3 middle;
        double radius;
    };
    struct Between {
        int known = 0;
        std::vector<Disc> discs;
    };
    std::map<std::array<int, 2>, Between> m_between; // by the faces that touch
};

class FoundFaces { // the faces that were found for one of the two sheets
  public:
    FoundFaces(tag_list& faces, const PlacementRules& rules)
        : m_faces(faces), m_depth(rules.Depth(1)), m_tol(rules.Tolerance()) {}

    bool has(tag_t face) const { return std::ranges::count(m_faces, face); }
    // A place is explained by a face on which it lies, or over which it stands at right angles
    // within Depth(1). Past the rim the nearest point is on the border and the way to it slants,
    // so such a place is not covered and a further face can be found there.
    bool covers(const Point3& p) const {
        const auto hit = m_finder ? m_finder->nearest(p, m_depth) : std::nullopt;
        return hit && (hit->distance <= m_tol || VEC3_is_parallel(p - hit->point, hit->normal, std::sin(3 * degrees)));
    }
    // The first face is taken as it is, since there is nothing yet that it could be opposite to. A
    // later one on the other side of the sheet is left out and only noted, which makes FindFaces
    // start again with sorted contacts.
    void add(tag_t face, const Point3& near) {
        if (has(face)) return;
        if (IsOpposingThicknessFace(near, face)) {
            m_is_touched_on_both_sides = true;
            return;
        }
        m_faces.push_back(face);
        // Built anew over the whole list, since covers and the test for the other side must know
        // the new face too.
        m_finder.emplace(tag_span(m_faces));
    }

    bool IsTouchedOnBothSides() const { return m_is_touched_on_both_sides; }

  private:
    // The other side of a sheet of which it has one side already.
    bool IsOpposingThicknessFace(const Point3& p, tag_t face) const {
        // Goes from the place to the nearest point of the own faces, and from there to the new
        // face. That is the other side where the normals are more than 135 degrees apart and the
        // way is shorter than Depth(1).
        const auto own = m_finder ? m_finder->nearest(p) : std::nullopt;
        const auto other = own ? FILLWELD_range_array_occurrences(own->point, {&face, 1}) : std::nullopt;
        return other && dot(own->normal, other->normal) < -M_SQRT1_2 && other->distance < m_depth;
    }
    tag_list& m_faces;
    std::optional<FaceFinder> m_finder;
    double m_depth, m_tol;
    bool m_is_touched_on_both_sides = false;
};

bool is_near_rim(tag_t face, const Point3& p, double reach) { return way_to_rim(face, p, reach).has_value(); }
bool is_nearly_flat(tag_t face, const PlacementRules& rules) {
    return FILLWELD_is_face_radius_greater(face, rules.Millimetres(60));
}
// A bend that runs into a flange is no part of it. Two bends that lie in each other count, away from their rims.
std::array<bool, 2> weldable(const FILLWELD_facing_pair& pair, const Point3& on_top, const Point3& below,
                             const PlacementRules& rules) {
    const auto is_wide = [&](tag_t face) { return is_nearly_flat(face, rules); };
    // Beside a wide face a bend is dropped and the wide one kept: a flat panel against a bend
    // gives true and false.
    if (const std::array wide{is_wide(pair.face), is_wide(pair.other)}; wide[0] || wide[1]) return wide;
    // Two bends count together or not at all, so a border near either place rules out both.
    const bool inside =
        !is_near_rim(pair.face, on_top, 2 * rules.face_gap) && !is_near_rim(pair.other, below, 2 * rules.face_gap);
    return {inside, inside};
}
} // namespace

bool IsSurfaceBody(tag_t body) { return BV_BODY_ask_type(PX_ask_ptag_of_ky_eid(body)) == BV_BODY_TYPE::sheet; }
// A radius up to bend_radius is a bend in any case. With limits of the site a wider one below 60
// mm can be one too, if at least two of its edges lead smoothly to plane faces. With a bend_radius
// of 10 mm, a curve of 40 mm between two flats is such a bend.
bool IsBend(tag_t face, const PlacementRules& rules) {
    if (!FILLWELD_is_face_radius_greater(face, rules.bend_radius)) return true;
    if (!rules.site.count || is_nearly_flat(face, rules)) return false;
    const BV_ENTITY_t bend = PX_ask_ptag_of_ky_eid(face);
    return std::ranges::count_if(BV_FACE_ask_edges(bend), [&](BV_ENTITY_t edge) {
               const BV_ENTITY_t beside = BVP_FACE_GetAdjacentFace(bend, edge);
               // An edge without a face beyond it, as at the border of a surface body, does not
               // count.
               return beside != BV_ENTITY_null && BVP_FACE_is_planar(beside) && BV_EDGE_is_smooth(edge, 5 * degrees);
           }) > 1;
}

// The bends of a body are sorted out on the first question only, and the result stays as long as
// the finder lives, so the bodies must not change meanwhile. Each question then narrows the kept
// faces down by their boxes.
FILLWELD_flange FlangeFinder::FacesNear(tag_t body, const std::function<bool(const Box3&)>& is_touched) {
    auto flats = m_flats.find(body);
    if (flats == m_flats.end()) {
        tag_list faces = those(ES_solid_ask_faces(body), [&](tag_t f) { return !IsBend(f, m_rules); });
        flats = m_flats.emplace(body, std::move(faces)).first;
    }
    // A contact may have been found on the far side of a sheet, so the boxes grow by slightly more
    // than its thickness, and by 3 mm at least: a thickness of 5 mm gives 5.05 mm.
    const double reach = std::max(m_rules.Millimetres(3), 1.01 * m_rules.thickness) * m_rules.scale.to_kernel;
    return flats->second.only([&](const Box3& box) { return is_touched(FACETOPS_increase_box_3d(box, reach)); });
}

// Contacts between the two faces that touch most often come first, and equal ones keep their
// order. TakeOneSide takes its side from the first pair it finds, so this order decides which side
// of a hem wins.
static void sort_by_touching_faces(std::vector<ContactPair>& contacts) {
    std::map<std::array<int, 2>, int> places;
    for (const ContactPair& c : contacts) ++places[c.faces];
    std::ranges::stable_sort(contacts, std::greater{}, [&](const ContactPair& c) { return places[c.faces]; });
}
void FlangeFinder::FindFaces(Region& region) {
    const auto [first, second] = region.bodies;
    const double to_kernel = m_rules.scale.to_kernel;
    // Set before the early returns, so that the region has its block even where no faces are
    // found.
    region.block = block_around(region.bodies);

    // Thick plates that lie on each other touch in very many places. None of them is looked at where the other sides of
    // both plates are too far away.
    const double gap = m_rules.face_gap * to_kernel, spare = gap + 1e-3;
    const Box3 around_first = FACETOPS_increase_box_3d(box_around(first), spare),
               around_second = FACETOPS_increase_box_3d(box_around(second), spare);
    const auto may_touch = [&](const Box3& box) { return meet(box, around_first, around_second); };
    // Only solids have another side that can be too far away; surface bodies go straight on to the
    // contacts.
    const bool are_solids = !IsSurfaceBody(first) && !IsSurfaceBody(second);
    if (are_solids && !FacesNear(first, may_touch).may_lie_on(FacesNear(second, may_touch), gap)) return;

    auto contacts = FACET_ask_objects_interfere_obb(first, second, gap);
    // Keeps a face if a contact on either body lies in its grown box, which is narrower than the
    // test with the boxes of whole bodies above.
    const auto is_touched = [&](const Box3& box) {
        return std::ranges::any_of(contacts, [&](const ContactPair& c) {
            return FACETOPS_ask_is_pt_in_box_3d(c.on_first, box) || FACETOPS_ask_is_pt_in_box_3d(c.on_second, box);
        });
    };
    const FILLWELD_flange of_first = FacesNear(first, is_touched), of_second = FacesNear(second, is_touched);
    if (are_solids && !of_first.may_lie_on(of_second, gap)) return;
    if (!TakeOneSide(region, contacts, of_first, of_second)) return;
    // A sheet beside a hem touches the other one with both. The one that touches in most places counts.
    sort_by_touching_faces(contacts);
    // TakeOneSide adds to the lists in the region, so without this the faces of the first pass
    // would mix with those of the second.
    region.faces[0].clear();
    region.faces[1].clear();
    TakeOneSide(region, contacts, of_first, of_second);
}
// Each contact passes several filters, and only one that no earlier place, disc or face explains
// is searched for a pair. If side comes out as 1, the faces of the second body go into the first
// face set.
bool FlangeFinder::TakeOneSide(Region& region, std::span<const ContactPair> contacts, const FILLWELD_flange& of_first,
                               const FILLWELD_flange& of_second) const {
    const double to_part = m_rules.scale.to_part;
    const bool are_solids = std::ranges::none_of(region.bodies, IsSurfaceBody);
    FoundFaces top(region.faces[0], m_rules), under(region.faces[1], m_rules);

    int side = -1; // which body is on top; the first pair of faces decides
    bool found = false;
    KnownPlaces places;
    // The round with 3 tries runs only if the one with 2 found no pair at all. Each has visits of
    // its own, as places looked at in vain must be looked at again.
    for (int tries = 2; tries <= 3 && !found; ++tries) {
        // Few contacts are hardly thinned out: 500 or more give a radius of 7 mm, 100 give 1.4 mm.
        Visits visits(m_rules.Millimetres(7) * std::min(1., static_cast<double>(contacts.size()) / 500));
        for (const ContactPair& contact : contacts) {
            const std::array at{contact.on_first * to_part, contact.on_second * to_part};
            if (visits.absorb(at[0])) continue;
            visits.add(at[0]);
            if (places.has(contact, at[0])) continue;
            if (top.covers(at[side == 1]) && under.covers(at[side != 1])) {
                // A second entry at the same place takes in seven contacts more, so an explained
                // place stands for up to 14 others around it.
                visits.add(at[0]);
                continue;
            }
            const FILLWELD_facing_search search{tries, m_rules.face_gap, region.block, are_solids};
            const auto pair = FILLWELD_find_facing_face_pair(of_first, of_second, at, search, side);
            if (!pair) continue;
            // Set even if weldable then turns both faces down, so no further round follows in that
            // case.
            found = true;
            // It serves as an index below and must not stay at -1.
            side = std::max(side, 0);
            // Nothing new was found although the place was not covered, so its surroundings are
            // noted to spare further searches there.
            if (top.has(pair->face) && under.has(pair->other)) {
                places.add(contact, *pair, at[0]);
                continue;
            }
            const auto [take_top, take_under] = weldable(*pair, at[side], at[1 - side], m_rules);
            if (take_top) top.add(pair->face, at[0]);
            if (take_under) under.add(pair->other, at[0]);
        }
    }
    return top.IsTouchedOnBothSides() || under.IsTouchedOnBothSides();
}

// Flanges of every sheet. Those that meet at the corner of a folded one lie in different laps, so that each is welded
// for itself.
using Lap = std::vector<BV_list>;
// Combines each flange of one set with each of the next: two groups in the first set and three in
// the second give six laps of two flanges. Temporary copies go to the caller, who must keep them
// until the sheets are made.
static std::vector<Lap> laps_of(const Region& region, OwnedList& copies) {
    // One lap without flanges to start from, since nothing could be combined with an empty list.
    std::vector<Lap> laps{{}};
    for (const tag_list& faces : region.faces) {
        std::vector<BV_list> flanges;
        for (const tag_list& group : FILLWELD_divide_at_corners(faces)) {
            flanges.emplace_back();
            for (const tag_t face : group) {
                const KernelCopy copy = INT__get_bv_face_from_face(face);
                if (copy.temporary != BV_ENTITY_null) copies.add(copy.temporary);
                flanges.back().push_back(copy.entity);
            }
        }
        std::vector<Lap> deeper;
        for (const Lap& lap : laps)
            for (const BV_list& flange : flanges) deeper.emplace_back(lap).push_back(flange);
        // An empty set is passed over; with it deeper would have no entries and all laps would be
        // lost.
        if (!faces.empty()) laps = std::move(deeper);
    }
    return laps;
}
// A stud or a nut stands on its sheet with a foot that is less than three times as wide as it is high.
static bool is_foot_of_fastener(BV_ENTITY_t lap, const Region& region, const PlacementRules& rules) {
    const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(BV_BODY_ask_faces(lap).at(0));
    if (!inside) return false;
    // The root of the area serves as width: a foot of 9 by 16 mm counts as 12 mm wide, so metal of
    // more than 4 mm behind it makes a fastener.
    const double size = std::sqrt(BV_TOPOL_eval_mass_props(lap).amount);
    return std::ranges::any_of(region.AskBodies(), [&](tag_t body) {
        if (IsSurfaceBody(body)) return false;
        const Point3 foot = inside->point * rules.scale.to_part;
        const Box3 box = ES_ask_box(body);
        // No point of the box is farther from the foot than this, so the ray starts outside the
        // body and its hits pair up as in and out.
        const double behind = diagonal(box) + distance(foot, box.lo), depth = rules.Depth(1);
        const auto hits =
            FaceFinder(tag_span(ES_solid_ask_faces(body))).ray(foot - inside->normal * behind, inside->normal);
        for (std::size_t i = 1; i < hits.size(); i += 2) // it goes into metal and out again
            if (const double in = hits[i - 1].distance, out = hits[i].distance;
                in - depth < behind && behind < out + depth)
                return (out - in) * rules.scale.to_kernel > size / 3;
        return false;
    });
}
// The log comes before lay, so that what lay changes in the sheet can be undone. The 0 stands for
// success; after any other result locations and ladder are cleared, so that no half row stays
// behind.
void AttemptRow(OverlapSheet& sheet, const std::function<void()>& lay) {
    if (!UNDO_protect("Row of a lap", [&] { return sheet.log(), lay(), 0; })) return;
    sheet.RemoveWeldPoints([](const Point3&) { return true; });
    sheet.ladder = {};
}
constexpr double widest_nut = 0.06; // in metres; a gun gets into what is wider and stands on its rim, as a cap
void CreateOverlapSheetsAndPoints(Region& region, const PlacementRules& rules) {
    if (region.faces[0].empty() || region.faces[1].empty()) return;
    OwnedList copies;
    // Grows with the steps between sheets: two face sets give Depth(1), three give Depth(2).
    const double gap = rules.Depth(region.AskNumberFaceSets() - 1) * rules.scale.to_kernel;
    for (const Lap& lap : laps_of(region, copies))
        for (const BV_ENTITY_t body : WELDSHEET_create_overlap_sheets(reference_overlap, gap, lap)) {
            if (is_foot_of_fastener(body, region, rules)) {
                // Without its inner loops a small foot covers its hole as well; from 60 mm across
                // the hole stays open.
                if (diagonal(BV_TOPOL_find_box(body)) < widest_nut) RemoveInnerLoops(body);
                region.feet.push_back(body);
                continue;
            }
            OverlapSheet& sheet = region.NewSheet();
            sheet.sheet = body;
            sheet.box = FACETOPS_increase_box_3d(BV_TOPOL_find_box(body), rules.AskBrevelBoundingBoxTol());
            // The ladder is made inside the attempt too, so a failure there costs no more than
            // this row.
            AttemptRow(sheet, [&] {
                sheet.ladder = {LadderOf(body, rules)};
                CreateWeldLocations(sheet, region, rules);
            });
        }
    // Comes after all rows, since branches are what these have left aside.
    FindBranches(region, rules);
}
} // namespace KYR::Weld
