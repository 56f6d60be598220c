// Copies the picked faces, finds where their borders come nearest to each other, and follows them from there.
#include "weld/kinds/groove/sides.h"
#include "host/builder/sc_section.h"
#include "host/feature/bref.h"
#include "host/kernel/measure.h"
#include "host/math/box_tree.h"
#include "host/math/search.h"
#include "weld/base/geometry/loose.h"
#include "weld/base/geometry/sheets.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/fill_in.h"
#include "weld/kinds/groove/flanks.h"
#include "weld/kinds/groove/plate_end.h"
#include "weld/kinds/groove/profile.h"
#include "weld/kinds/joint/path.h"
#include <algorithm>
#include <deque>
#include <set>

namespace KYR::Weld::Groove {
namespace {
constexpr double equally_near = 7.62e-5, corner_angle = 2.5, parting_angle = 10;

// ---- sheets -------------------------------------------------------------------------------------------------------

Owned sheet_of(OwnedList sheets, double tol) {
    if (sheets.get().empty()) ERROR_raise(Fault::plate_without_faces);
    if (sheets.get().size() > 1 && !BV_BODY_sew_bodies(sheets, tol, BV_sew_to_sheet).unsewn.empty())
        ERROR_raise(Fault::faces_not_connected,
                    "Sheets with gaps not supported at this time; also pick what lies between these faces, such as "
                    "the top of the weld that joins them");
    return Owned(sheets.release().front());
}

// Another groove may have parted a face: the weld lies on the piece where it was picked.
bool is_one_face(const SC_collector& picked) {
    std::set<std::optional<FaceLabel>> labels;
    for (const SC_entity& e : picked.AskEntities()) labels.insert(FREF_ask_face_label_of_fref(e.entity));
    return labels.size() == 1 && *labels.begin();
}
Owned nearest_of(const OwnedList& pieces, const Point3& p) {
    const auto way = [&](BV_ENTITY_t piece) { return FaceFinder(piece).nearest(p)->distance; };
    return Owned(BV_ENTITY_copy(std::ranges::min(pieces.get(), {}, way)));
}

// Flanks may be roundings.
Side side_of(const GWELD_data_set_s& set, const GWELD_data_set_s& other, const GWELD_appl_data_s& groove,
             bool flared = false) {
    const double to_kernel = groove.scale.to_kernel;
    const auto* picked_faces = OM::find_as<SC_collector>(set.faces);
    std::vector<SC_entity> tops;
    if (!flared) tops = TopsOf(set, other, groove.section.penetration_depth.value * to_kernel);
    PlacedFaces plate = flared ? PlaceFaces(picked_faces) : PlaceFaces(tops);
    for (SC_entity& top : tops) top = BehindLink(top); // a face that was linked alone doesn't tell how its plate ends
    const Point3 help = set.help_point * to_kernel;
    const bool is_parted = plate.sheets.get().size() > 1 && is_one_face(*picked_faces);
    Side side{is_parted ? nearest_of(plate.sheets, help)
                        : sheet_of(std::move(plate.sheets), groove.distance_tol * to_kernel),
              std::move(tops), help};
    side.solid = std::ranges::all_of(plate.origin, ES_solid_is_a_solid_body, &SC_entity::entity);
    const FaceHit picked = *FaceFinder(side.sheet.get()).nearest(side.help);
    side.help = picked.point;
    double facing = set.normal_reversed ? -fine : fine;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(side.sheet)) // two of them where a corner was picked
        if (BV_range(BV_list{face}, side.help, {fine})) {
            const double its = dot(BVP_FACE_evaluate_normal(face, side.help), set.normal);
            if (std::abs(its) > std::abs(facing)) facing = its;
        }
    if (facing < 0) BV_BODY_reverse_orientation(side.sheet);
    return side;
}

// ---- borders ------------------------------------------------------------------------------------------------------

struct Edge { // with its face on the left
    BV_ENTITY_t edge;
    Owned curve;
    CurveEvaluator line;
    Box3 box;
    Edge *before = nullptr, *after = nullptr;

    Point3 middle() const { return line.at_share(0.5).point; }
    double length_to(const Point3& p) const { return line.length(line.first(), line.closest(p).parameter); }
    Vector3 into_face(const CurveHit& at) const {
        return cross(BVP_FACE_evaluate_normal(BV_EDGE_ask_faces(edge)[0], at.point), at.tangent);
    }
    bool is_smooth_with(const Edge& next) const {
        return dot(line.ends().end_direction, next.line.ends().start_direction) > std::cos(corner_angle * degrees);
    }
    bool turns_into_face() const {
        const CurveEnds here = line.ends();
        return before && dot(here.start_direction, before->into_face(before->line.closest(here.start))) > 0.5;
    }
};
using Border = std::deque<Edge>;

// All open edges of the sheet, or those of them that were picked.
Border border_of(BV_ENTITY_t sheet, tag_t section, double to_kernel, double tol) {
    const auto* picked = OM::find_as<SC_section>(section);
    const bool all = !picked || picked->IsEmpty();
    const std::vector<SC_loop> loops = all ? std::vector<SC_loop>{} : picked->AskLoops().all;
    const auto is_wanted = [&](const Point3& p) {
        return all || std::ranges::any_of(loops, [&](const SC_loop& l) {
                   return !l.IsPoint() && l.AskCourse().closest(p * (1 / to_kernel)).distance * to_kernel <= tol;
               });
    };
    Border border;
    for (const BV_list& loop : BV_BODY_find_laminar_edges(sheet))
        for (const BV_ENTITY_t e : loop) {
            if (!is_wanted(BVP_EDGE_get_mid_point(e))) continue;
            Owned curve(BV_EDGE_curve_on_face(e, BV_EDGE_ask_faces(e)[0]));
            const CurveEvaluator line(curve.get());
            if (line.length() < fine) continue; // at the end of a sliver
            const Box3 box = BV_CURVE_find_box(curve);
            border.push_back({e, std::move(curve), line, box});
        }
    std::vector<CurveEnds> ends;
    for (const Edge& e : border) ends.push_back(e.line.ends());
    for (std::size_t i = 0; i < border.size(); ++i) {
        double nearest = tol;
        for (std::size_t k = 0; k < border.size(); ++k)
            if (const double d = distance(ends[i].end, ends[k].start); d < nearest) {
                nearest = d;
                border[i].after = &border[k];
            }
        if (border[i].after) border[i].after->before = &border[i];
    }
    return border;
}

double between(const Box3& a, const Box3& b) { return std::sqrt(squared_gap(a, b)); }

// ---- edges that run beside each other -----------------------------------------------------------------------------

struct Match {
    double apart, gap, step; // between plates that are level with each other a step in height is no gap
    bool same_sense;
    bool on_each_other; // both faces lie to the same side, as at the ends of plates that overlap a little
};
// Measured in the middle of what they have in common. The edges of one plate must have air between them, not metal.
std::optional<Match> match(const Edge& a, const Edge& b, bool one_plate) {
    const CurveEnds ends = b.line.ends();
    const double shared = (a.line.closest(ends.start).parameter + a.line.closest(ends.end).parameter) / 2;
    std::vector<Point3> likely{a.line.at(shared).point, a.middle(), b.middle()};
    const bool bends =
        b.line.length() > 1.2 * distance(ends.start, ends.end); // it may go round an opening of the other
    for (const double share : bends ? std::vector{0.1, 0.9} : std::vector<double>{})
        likely.push_back(b.line.at_share(share).point);
    for (const Point3& near : likely) {
        const CurveHit here = a.line.closest(near), there = b.line.closest(here.point);
        const Vector3 over = there.point - here.point;
        if (near == b.middle() && distance(there.point, near) > b.line.length() / 8) continue; // behind a bar
        const double cosine = dot(here.tangent, there.tangent);
        const auto at_end = [](const CurveEvaluator& line, const Point3& p) {
            return !line.closed(fine) && std::min(distance(line.ends().start, p), distance(line.ends().end, p)) < fine;
        };
        if (std::abs(cosine) < std::cos(parting_angle * degrees) || at_end(a.line, here.point) ||
            at_end(b.line, there.point))
            continue;
        if (one_plate && (cosine > 0 || dot(over, a.into_face(here)) > fine)) return {};
        const Vector3 into = a.into_face(here), up = cross(here.tangent, into);
        const double facing = dot(into, b.into_face(there)), step = facing < -0.9 ? dot(over, up) : 0;
        return Match{there.distance, length(over - up * step), std::abs(step), cosine > 0, cosine > 0 && facing > 0.9};
    }
    return {};
}

struct Seed {
    Edge *first, *second;
    Match match;
};
// The narrowest place; of equally narrow ones that which lies nearest to the pick, and of those beside one edge, which
// a hole parts, the one on which the weld has lain, or else the longest.
Seed find_seed(std::array<Border, 2>& border, const std::array<Side, 2>& picked, bool one_plate, bool flared) {
    std::vector<std::tuple<double, Edge*, Edge*>> pairs;
    for (Edge& a : border[0])
        for (Edge& b : border[1]) pairs.emplace_back(between(a.box, b.box), &a, &b);
    std::ranges::stable_sort(pairs, {}, [](const auto& p) { return std::get<double>(p); });
    const auto rank = [&](const Edge& a, const Edge& b) {
        const bool is_own = b.line.closest(picked[1].help).distance < fine;
        return std::tuple(a.line.closest(picked[0].help).distance, !is_own, -b.line.length());
    };
    std::optional<Seed> best;
    for (const auto& [at_least, a, b] : pairs) {
        if (best && at_least > best->match.apart + equally_near) break;
        const std::optional<Match> m = match(*a, *b, one_plate);
        if (!m || (m->on_each_other && !flared) || (best && m->apart > best->match.apart + equally_near)) continue;
        if (!best || m->apart < best->match.apart - equally_near || rank(*a, *b) < rank(*best->first, *best->second))
            best = {a, b, *m};
    }
    if (!best) ERROR_raise(Fault::no_groove_edges);
    return *best;
}

using Chain = std::deque<const Edge*>;
bool is_closed(const Chain& c) { return c.back()->after == c.front(); }

// From the seed both ways. Of the next edge and the two that meet there, `belongs` says whether the joint goes on.
template <class Belongs> Chain follow(const Edge& seed, const Belongs& belongs) {
    Chain chain{&seed};
    const auto is_next = [&](const Edge* e) { return e && !std::ranges::count(chain, e); }; // or it is closed
    for (const Edge* e; is_next(e = chain.back()->after) && belongs(*e, *chain.back(), *e);) chain.push_back(e);
    for (const Edge* e; is_next(e = chain.front()->before) && belongs(*e, *e, *chain.front());) chain.push_front(e);
    return chain;
}

std::vector<Chain> cut_at_corners(Chain chain) {
    for (std::size_t i = 0; is_closed(chain) && i < chain.size() && chain.back()->is_smooth_with(*chain.front()); ++i)
        std::rotate(chain.begin(), chain.begin() + 1, chain.end());
    std::vector<Chain> runs;
    for (const Edge* e : chain) {
        if (runs.empty() || !runs.back().back()->is_smooth_with(*e)) runs.emplace_back();
        runs.back().push_back(e);
    }
    return runs;
}

void add_edges(G1Piece& piece, int side, Chain run, bool turned) {
    if (turned) std::ranges::reverse(run);
    for (const Edge* e : run) {
        piece.edges[side].push_back(e->edge);
        piece.ordered[side].add(turned ? BV_CURVE_make_curve_reversed(e->curve) : BV_ENTITY_copy(e->curve));
    }
}

// The corner of a square lid lies before the rounding of its tube: there the joint has a corner, too.
void leave_out_roundings(Border& border, const Border& other, double depth) {
    const auto has_corner_at = [&](const Edge& rounding) {
        return std::ranges::any_of(other, [&](const Edge& o) {
            return o.after && !o.is_smooth_with(*o.after) &&
                   rounding.line.closest(o.line.ends().end).distance < depth / 2;
        });
    };
    for (Edge& e : border) {
        if (!e.before || !e.after || !e.before->is_smooth_with(e) || !e.is_smooth_with(*e.after)) continue;
        const double cosine = dot(e.before->line.ends().end_direction, e.after->line.ends().start_direction);
        if (std::abs(cosine) > 0.7 || !has_corner_at(e)) continue; // and no flat or half of a pin
        e.before->after = e.after;
        e.after->before = e.before;
    }
}

void pair_edges(Sides& s, std::array<Border, 2>& border, const GWELD_appl_data_s& groove, double depth) {
    const bool one_plate = groove.number_of_face_sets == 1;
    const bool flared = IsFlared(groove.section.groove_shape);
    if (!one_plate && !flared)
        for (const int side : {0, 1}) leave_out_roundings(border[side], border[1 - side], depth);
    const Seed seed = find_seed(border, s.side, one_plate, flared);
    if (seed.match.same_sense && !flared) ERROR_raise(Fault::groove_tops_opposed);

    // A gap may widen along a smooth edge; round a corner the joint goes on only where it is about as narrow, but for
    // what either plate misses there. That is often half a millimetre: with that for a limit its place would decide.
    const auto beside = [&](const Edge& a, const Edge& b, bool smooth) {
        // The ends of two flanks, which go up beside each other, are no joint.
        if (flared && !smooth && a.turns_into_face() && b.turns_into_face()) return false;
        const double widest = 1.5 * seed.match.gap + (smooth ? depth : 2.02 * misfit),
                     highest = 1.5 * seed.match.step + depth;
        const auto m = between(a.box, b.box) <= widest + highest ? match(a, b, one_plate) : std::nullopt;
        return m && m->gap <= widest && m->step <= highest && m->same_sense == seed.match.same_sense;
    };
    const Chain first = follow(*seed.first, [&](const Edge& a, const Edge& before, const Edge& after) {
        const bool smooth = before.is_smooth_with(after);
        return !(one_plate && a.line.closest(seed.second->middle()).distance < 1e-9 && seed.match.gap > fine) &&
               std::ranges::any_of(border[1], [&](const Edge& b) { return beside(a, b, smooth); });
    });
    const auto lies_along = [&](const Chain& run, const Edge& b) {
        return std::ranges::any_of(run, [&](const Edge* a) { return beside(*a, b, true); });
    };
    const Chain second = follow(*seed.second, [&](const Edge& b, auto&&...) { return lies_along(first, b); });
    const bool picked = groove.first_set.bottom_edges || groove.second_set.bottom_edges;
    for (const Edge& a : border[0])
        for (const Edge& b : border[1])
            if (picked && !one_plate && !std::ranges::count(first, &a) && !std::ranges::count(second, &b) &&
                beside(a, b, false))
                ERROR_raise(Fault::groove_edges_unlike,
                            "The picked edges do not follow each other; weld each side of the joint by itself");
    std::vector<Chain> others = cut_at_corners(second);
    std::ranges::stable_partition(others, [&](const Chain& o) { return std::ranges::count(o, seed.second) > 0; });
    for (const Chain& run : cut_at_corners(first)) {
        const auto other = std::ranges::find_if(others, [&](const Chain& o) {
            return std::ranges::any_of(o, [&](const Edge* b) { return lies_along(run, *b); });
        });
        if (other == others.end()) ERROR_raise(Fault::groove_edges_unlike);
        G1Piece& piece = s.pieces.emplace_back();
        add_edges(piece, 0, run, false);
        add_edges(piece, 1, *other, !seed.match.same_sense);
    }
    s.side[0].closed = is_closed(first);
    s.side[1].closed = is_closed(second);
}

// ---- a plate that stands on the other -----------------------------------------------------------------------------

const double level = std::cos(20 * degrees); // what looks to the same side as the web is no floor

// How far a place on the edge is from the floor, when that looks towards it and goes on below the top of the groove. A
// snipe leads away from the floor.
std::optional<double> height_at(const FaceFinder& floor, const Edge& e, double place, double depth, double rests) {
    const double steepest = std::sin(15 * degrees);
    const CurveHit at = e.line.closest(e.line.at(e.line.parameter_at(place)).point);
    const Vector3 into = e.into_face(at), up = cross(at.tangent, into);
    const auto foot = FootOnFloor(floor, at.point, -into, depth);
    if (!foot || dot(foot->normal, into) < 0 || std::abs(dot(foot->normal, up)) > level ||
        std::abs(dot(foot->normal, at.tangent)) > steepest)
        return {};
    Vector3 down = foot->normal * dot(foot->normal, up) - up;
    VEC3_unitize(down);
    if (!floor.nearest(foot->point + down * rests, rests / 2)) return {};
    return foot->distance;
}

// The places on the edge that the floor's border passes, where the face of the web would meet it if that went on.
void add_passings(std::vector<double>& places, const Edge& e, const CurveEvaluator& border) {
    constexpr int steps = 16;
    const auto beside = [&](double t) {
        const Point3 p = border.at(t).point;
        return dot(p - e.line.closest(p).point, BVP_FACE_evaluate_normal(BV_EDGE_ask_faces(e.edge)[0], p));
    };
    const auto add = [&](double t) { places.push_back(e.length_to(border.at(t).point)); };
    double before = border.first(), off = beside(before);
    if (std::abs(off) < fine) add(before);
    for (int i = 1; i <= steps; ++i) {
        const double t = std::lerp(border.first(), border.last(), double(i) / steps), here = beside(t);
        if (off * here < 0 && std::abs(here - off) > fine)
            add(Math::root_between(before, t, off, here, 1e-9 * (border.last() - border.first()), beside));
        else if (std::abs(here) < fine)
            add(t);
        before = t;
        off = here;
    }
}

std::optional<Vector3> flat_normal(BV_ENTITY_t face) {
    if (BV_ENTITY_ask_class(BV_FACE_ask_surf(face)) != BV_CLASS::plane) return {};
    return BVP_FACE_get_face_normal_and_uv_tangents(face, 0, 0).normal;
}
struct Floor {
    double rests; // so far the web has to, or is the end of a mitred tube that fits badly
    FaceFinder faces;
    std::vector<CurveEvaluator> borders;
    std::vector<std::optional<Vector3>> normals; // of flat faces

    bool MayBear(const Edge& e) const { // most edges of a plate with many holes are ruled out by this
        const auto web = flat_normal(BV_EDGE_ask_faces(e.edge)[0]);
        return !web ||
               std::ranges::any_of(normals, [&](const auto& n) { return !n || std::abs(dot(*n, *web)) <= level; });
    }
};
struct Standing {
    Stretch along;
    double height;
};
struct Help { // the weld runs on across holes in the floor that are no wider
    Point3 near;
    double widest_hole = HUGE_VAL;
};
Floor floor_of(BV_ENTITY_t sheet, double rests) {
    Floor floor{rests, FaceFinder(sheet), {}, {}};
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(sheet)) floor.normals.push_back(flat_normal(face));
    for (const BV_list& loop : BV_BODY_find_laminar_edges(sheet))
        for (const BV_ENTITY_t edge : loop) floor.borders.emplace_back(edge);
    return floor;
}
// A round tube may hang over the end of its floor: the joint begins and ends there, and not where its edge closes.
void part_ring(Border& border, Edge& ring, const Floor& floor, double depth) {
    if (ring.after != &ring) return;
    const double whole = ring.line.length();
    std::vector<double> places;
    for (const CurveEvaluator& line : floor.borders) add_passings(places, ring, line);
    std::ranges::sort(places);
    std::vector<std::array<double, 2>> standing;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const std::array next{places[i], i + 1 < places.size() ? places[i + 1] : places[0] + whole};
        if (height_at(floor.faces, ring, std::fmod((next[0] + next[1]) / 2, whole), depth, floor.rests))
            standing.push_back(next);
    }
    const auto start = Joints::StartOfRing(ring.line, standing);
    if (!start) return;
    ring.before = ring.after = nullptr;
    const double parted = *start;
    if (std::min(parted, whole - parted) < fine) return;
    const CurveEvaluator line = ring.line;
    const auto part = [&](double from, double to) {
        Owned curve(line.curves(line.parameter_at(from), line.parameter_at(to))[0]);
        const CurveEvaluator own(curve.get());
        const Box3 box = BV_CURVE_find_box(curve);
        return Edge{ring.edge, std::move(curve), own, box};
    };
    Edge& first = border.emplace_back(part(parted, whole));
    ring = part(0, parted);
    ring.before = &first;
    first.after = &ring;
}
std::optional<Standing> standing_on(const Floor& floor, const Edge& e, double depth, const Help& help = {}) {
    if (!floor.MayBear(e)) return {};
    const double whole = e.line.length();
    std::vector<double> places{0, whole};
    for (const CurveEvaluator& border : floor.borders) add_passings(places, e, border);
    std::ranges::sort(places);
    std::vector<Standing> standing;
    for (std::size_t i = 1; i < places.size(); ++i) {
        const auto [from, to] = std::pair(places[i - 1], places[i]);
        const auto height =
            to - from > fine ? height_at(floor.faces, e, (from + to) / 2, depth, floor.rests) : std::nullopt;
        if (!height) continue;
        if (standing.empty() || from - standing.back().along.to > help.widest_hole)
            standing.push_back({{from, to}, *height});
        standing.back().along.to = to;
        standing.back().height = std::min(standing.back().height, *height);
    }
    if (standing.empty()) return {};
    return *std::ranges::min_element(standing, {}, [at = e.length_to(help.near)](const Standing& s) {
        return std::max({0., s.along.from - at, at - s.along.to});
    });
}

bool stand_on_floor(Sides& s, Border& border, const Help& help, double depth, bool is_of_joint) {
    const Floor floor = floor_of(s.side[0].sheet, is_of_joint ? misfit : depth / 4);
    for (std::size_t i = 0, n = border.size(); i < n; ++i) part_ring(border, border[i], floor, depth);
    std::map<const Edge*, Standing> standing;
    double lowest = 1e300;
    for (const Edge& e : border)
        if (const auto found = standing_on(floor, e, depth, help)) {
            standing.emplace(&e, *found);
            lowest = std::min(lowest, found->height);
        }
    std::erase_if(standing, [&](const auto& one) { return one.second.height >= std::max(1.5 * lowest, 0.0015); });
    const Edge* seed = nullptr;
    for (const Edge& e : border)
        if (standing.contains(&e) &&
            (!seed || e.line.closest(help.near).distance < seed->line.closest(help.near).distance))
            seed = &e;
    if (!seed) return false;

    const Chain chain = follow(*seed, [&](const Edge&, const Edge& before, const Edge& after) {
        const auto a = standing.find(&before), b = standing.find(&after);
        return a != standing.end() && b != standing.end() && a->second.along.to > before.line.length() - fine &&
               b->second.along.from < fine;
    });
    std::vector<Chain> runs = cut_at_corners(chain);
    std::ranges::reverse(runs);
    for (const Chain& run : runs) add_edges(s.pieces.emplace_back(), 1, run, true);
    s.side[0].closed = s.side[1].closed = is_closed(chain);
    const auto place = [](const Edge& e, double at) { return e.line.at(e.line.parameter_at(at)).point; };
    s.ends_on_floor = {place(*chain.back(), standing.at(chain.back()).along.to),
                       place(*chain.front(), standing.at(chain.front()).along.from)};
    return true;
}

// The plates may go on beside each other round a corner where the joint ends, and another one begins.
void keep_joint(Sides& s, const CurveEvaluator& joint, double depth) {
    const auto way_beside = [](const CurveEvaluator& line, const CurveEvaluator& other) {
        const CurveHit middle = line.closest(line.at_share(0.5).point), at = other.closest(middle.point);
        return std::abs(dot(middle.point - at.point, at.tangent)) < fine &&
                       std::abs(dot(middle.tangent, at.tangent)) > std::cos(30 * degrees)
                   ? at.distance
                   : HUGE_VAL;
    };
    const auto way_to = [&](const G1Piece& piece) {
        double least = HUGE_VAL;
        for (const BV_ENTITY_t curve : piece.ordered[1].get()) {
            const CurveEvaluator line(curve);
            least = std::min({least, way_beside(line, joint), way_beside(joint, line)});
        }
        return least;
    };
    const double nearest = way_to(*std::ranges::min_element(s.pieces, {}, way_to));
    if (nearest == HUGE_VAL) return;
    const auto is_elsewhere = [&](const G1Piece& piece) { return way_to(piece) > nearest + depth; };
    const auto other = std::ranges::find_if(s.pieces, is_elsewhere);
    if (other == s.pieces.end()) return;
    if (s.side[0].closed && s.side[1].closed) std::ranges::rotate(s.pieces, other);
    const bool starts_elsewhere = is_elsewhere(s.pieces.front()), ends_elsewhere = is_elsewhere(s.pieces.back());
    std::erase_if(s.pieces, is_elsewhere);
    if (starts_elsewhere) s.ends_on_floor[0] = CurveEvaluator(s.pieces.front().ordered[1].get().front()).ends().start;
    if (ends_elsewhere) s.ends_on_floor[1] = CurveEvaluator(s.pieces.back().ordered[1].get().back()).ends().end;
    s.side[0].closed = s.side[1].closed = false;
}

} // namespace

std::optional<FaceHit> FootOnFloor(const FaceFinder& floor, const Point3& edge, const Vector3& onwards,
                                   double most_sunk) {
    if (const auto touching = floor.nearest(edge, fine)) return touching;
    const std::vector<FaceHit> ahead = floor.ray(edge, onwards), behind = floor.ray(edge, -onwards);
    if (!behind.empty() && behind[0].distance < most_sunk && dot(behind[0].normal, onwards) < 0 &&
        (ahead.empty() || behind[0].distance < ahead[0].distance))
        return behind[0];
    return ahead.empty() ? std::nullopt : std::optional(ahead[0]);
}

bool StandsOn(const GWELD_data_set_s& web, const GWELD_data_set_s& floor, const GWELD_appl_data_s& groove) {
    const double to_kernel = groove.scale.to_kernel, tol = groove.distance_tol * to_kernel;
    const Side standing = side_of(web, floor, groove), lying = side_of(floor, web, groove);
    const double depth = groove.section.penetration_depth.value * to_kernel;
    const Floor below = floor_of(lying.sheet, depth / 4);
    return std::ranges::any_of(border_of(standing.sheet, web.bottom_edges, to_kernel, tol), [&](const Edge& e) {
        const auto found = standing_on(below, e, depth);
        return found && found->height < depth;
    });
}

Sides FindSides(const GWELD_appl_data_s& groove) {
    const double to_kernel = groove.scale.to_kernel, tol = groove.distance_tol * to_kernel;
    const GWELD_shape shape = groove.section.groove_shape;
    const Sizes sizes(groove.section, groove.scale);
    const double depth = std::max(sizes.depth[0], sizes.depth[1]);
    const bool one_plate = groove.number_of_face_sets == 1;
    Sides s;
    const GWELD_data_set_s &first = groove.first_set, &second = one_plate ? first : groove.second_set;
    s.side = {side_of(first, second, groove, IsFlared(shape)), side_of(second, first, groove, IsFlared(shape))};
    if (IsFlared(shape) && !one_plate) {
        LayFlanksAsMeant(s.side);
        EndFlanksAtBottom(s.side, groove);
    }

    std::array border{border_of(s.side[0].sheet, groove.first_set.bottom_edges, to_kernel, tol),
                      border_of(s.side[1].sheet, groove.second_set.bottom_edges, to_kernel, tol)};
    const bool may_stand = !one_plate && FitsTee(shape);
    Help help{groove.first_set.help_point * to_kernel, groove.joint ? depth : HUGE_VAL};
    std::optional<CurveEvaluator> joint;
    // That of a joint in a component has its number there.
    if (const tag_t curve = groove.joint ? OM::of_number(PartAtWork(), groove.joint) : 0; OM::find_as<CURVE>(curve)) {
        joint = Joints::PathOfCurve(curve);
        const Point3 middle = joint->at_share(0.5).point; // which a change of the plates may have moved to another wall
        const auto is_beside = [&](const Edge& e) { return e.line.closest(middle).distance < depth; };
        if (std::ranges::any_of(border[1], is_beside)) help.near = middle;
    }
    s.on_floor = may_stand && stand_on_floor(s, border[1], help, depth, groove.joint);
    if (!s.on_floor) pair_edges(s, border, groove, depth);
    if (joint && s.pieces.size() > 1) keep_joint(s, *joint, depth);
    if (!IsFlared(shape)) return s;

    for (G1Piece& piece : s.pieces) piece.pairs.resize(1); // one line of toes for the whole piece
    FILLWELD_create_groove_fillin_curves(groove, s);
    return s;
}

BentSheet EdgesOfBentSheet(BV_ENTITY_t sheet, const Point3& help, double tol) {
    GWELD_appl_data_s groove;
    groove.number_of_face_sets = 1;
    BentSheet found{{}, Owned(BV_ENTITY_copy(sheet))};
    Sides s;
    s.side[0].help = help;
    std::array border{border_of(sheet, 0, 1, tol), border_of(found.reversed, 0, 1, tol)};
    pair_edges(s, border, groove, fine);
    for (const G1Piece& piece : s.pieces)
        for (const int side : {0, 1}) std::ranges::copy(piece.edges[side], std::back_inserter(found.edges[side]));
    BV_BODY_reverse_orientation(found.reversed);
    return found;
}
} // namespace KYR::Weld::Groove
