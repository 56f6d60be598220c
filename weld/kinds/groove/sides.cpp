// Copies the picked faces, finds where their borders come nearest to each other, and follows them from there.
#include "weld/kinds/groove/sides.h"
#include "host/feature/bref.h"
#include "host/kernel/measure.h"
#include "host/math/box_tree.h"
#include "weld/base/geometry/loose.h"
#include "weld/base/geometry/sheets.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/fill_in.h"
#include "weld/kinds/groove/flanks.h"
#include "weld/kinds/groove/on_floor.h"
#include "weld/kinds/groove/plate_end.h"
#include "weld/kinds/groove/profile.h"
#include "weld/kinds/joint/path.h"
#include <algorithm>
#include <set>

namespace KYR::Weld::Groove {
namespace {
constexpr double equally_near = 7.62e-5, parting_angle = 10;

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
    side.solid = std::ranges::all_of(picked_faces->AskEntities(), [](const SC_entity& face) {
        return ES_solid_is_a_solid_body(ES_solid_ask_body(BehindLink(face).entity));
    });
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

// Between two edges that it leads into smoothly; no flat, nor half of a pin.
bool is_rounding(const Edge& e) {
    return e.before && e.after && e.before->is_smooth_with(e) && e.is_smooth_with(*e.after) &&
           std::abs(dot(e.before->line.ends().end_direction, e.after->line.ends().start_direction)) <= 0.7;
}
// The corner of a square lid lies before the rounding of its tube: there the joint has a corner, too. Not where the
// other plate has the same rounding, which may end right before a corner.
void leave_out_roundings(Border& border, const Border& other, double depth) {
    const auto has_corner_at = [&](const Edge& rounding) {
        return std::ranges::any_of(other, [&](const Edge& o) {
            return o.after && !o.is_smooth_with(*o.after) &&
                   rounding.line.closest(o.line.ends().end).distance < depth / 2;
        });
    };
    const auto is_shared = [&](const Edge& rounding) {
        return std::ranges::any_of(other, [&, amid = rounding.middle()](const Edge& o) {
            return is_rounding(o) && o.line.closest(amid).distance < misfit;
        });
    };
    for (Edge& e : border) {
        if (!is_rounding(e) || !has_corner_at(e) || is_shared(e)) continue;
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
    const Chain first = Follow(*seed.first, [&](const Edge& a, const Edge& before, const Edge& after) {
        const bool smooth = before.is_smooth_with(after);
        return !(one_plate && a.line.closest(seed.second->middle()).distance < 1e-9 && seed.match.gap > fine) &&
               std::ranges::any_of(border[1], [&](const Edge& b) { return beside(a, b, smooth); });
    });
    const auto lies_along = [&](const Chain& run, const Edge& b) {
        return std::ranges::any_of(run, [&](const Edge* a) { return beside(*a, b, true); });
    };
    const Chain second = Follow(*seed.second, [&](const Edge& b, auto&&...) { return lies_along(first, b); });
    const bool picked = groove.first_set.bottom_edges || groove.second_set.bottom_edges;
    for (const Edge& a : border[0])
        for (const Edge& b : border[1])
            if (picked && !one_plate && !std::ranges::count(first, &a) && !std::ranges::count(second, &b) &&
                beside(a, b, false))
                ERROR_raise(Fault::groove_edges_unlike,
                            "The picked edges do not follow each other; weld each side of the joint by itself");
    std::vector<Chain> others = CutAtCorners(second);
    std::ranges::stable_partition(others, [&](const Chain& o) { return std::ranges::count(o, seed.second) > 0; });
    for (const Chain& run : CutAtCorners(first)) {
        const auto other = std::ranges::find_if(others, [&](const Chain& o) {
            return std::ranges::any_of(o, [&](const Edge* b) { return lies_along(run, *b); });
        });
        if (other == others.end()) ERROR_raise(Fault::groove_edges_unlike);
        G1Piece& piece = s.pieces.emplace_back();
        AddEdges(piece, 0, run, false);
        AddEdges(piece, 1, *other, !seed.match.same_sense);
    }
    s.side[0].closed = IsClosed(first);
    s.side[1].closed = IsClosed(second);
}

// ---- the joint whose bevels it fills ------------------------------------------------------------------------------

std::optional<CurveEvaluator> path_of_joint(const GWELD_appl_data_s& groove) { // in a component it has its number there
    const tag_t curve = groove.joint ? OM::of_number(PartAtWork(), groove.joint) : 0;
    return OM::find_as<CURVE>(curve) ? std::optional(Joints::PathOfCurve(curve)) : std::nullopt;
}
Seat seat_of(const GWELD_appl_data_s& groove, const std::optional<CurveEvaluator>& joint, const Border& web,
             double depth) {
    Seat seat{groove.first_set.help_point * groove.scale.to_kernel, groove.joint ? depth : HUGE_VAL};
    if (!joint) return seat;
    const Point3 middle = joint->at_share(0.5).point; // which a change of the plates may have moved to another wall
    const auto is_beside = [&](const Edge& e) { return e.line.closest(middle).distance < depth; };
    if (std::ranges::any_of(web, is_beside)) seat.picked = middle;
    return seat;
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

bool StandsOn(const GWELD_data_set_s& web, const GWELD_data_set_s& floor, const GWELD_appl_data_s& groove) {
    const double to_kernel = groove.scale.to_kernel, tol = groove.distance_tol * to_kernel;
    const Side standing = side_of(web, floor, groove), lying = side_of(floor, web, groove);
    const double depth = groove.section.penetration_depth.value * to_kernel;
    return IsNear({lying.sheet, depth, depth / 4}, BorderOf(standing.sheet, web.bottom_edges, to_kernel, tol));
}

std::array<Side, 2> PickedSides(const GWELD_appl_data_s& groove) {
    const bool is_flared = IsFlared(groove.section.groove_shape), one_plate = groove.number_of_face_sets == 1;
    const GWELD_data_set_s &first = groove.first_set, &second = one_plate ? first : groove.second_set;
    std::array side{side_of(first, second, groove, is_flared), side_of(second, first, groove, is_flared)};
    if (is_flared && !one_plate) LayFlanksAsMeant(side);
    return side;
}

Sides FindSides(const GWELD_appl_data_s& groove) {
    const double to_kernel = groove.scale.to_kernel, tol = groove.distance_tol * to_kernel;
    const GWELD_shape shape = groove.section.groove_shape;
    const Sizes sizes(groove.section, groove.scale);
    const double depth = std::max(sizes.depth[0], sizes.depth[1]);
    const bool one_plate = groove.number_of_face_sets == 1;
    Sides s;
    s.side = PickedSides(groove);
    if (IsFlared(shape) && !one_plate) EndFlanksAtBottom(s.side, groove);

    std::array border{BorderOf(s.side[0].sheet, groove.first_set.bottom_edges, to_kernel, tol),
                      BorderOf(s.side[1].sheet, groove.second_set.bottom_edges, to_kernel, tol)};
    const bool may_stand = !one_plate && FitsTee(shape);
    const std::optional<CurveEvaluator> joint = path_of_joint(groove);
    const Seat seat = seat_of(groove, joint, border[1], depth);
    s.on_floor =
        may_stand && StandOnFloor(s, border[1], {s.side[0].sheet, depth, groove.joint ? misfit : depth / 4}, seat);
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
    std::array border{BorderOf(sheet, 0, 1, tol), BorderOf(found.reversed, 0, 1, tol)};
    pair_edges(s, border, groove, fine);
    for (const G1Piece& piece : s.pieces)
        for (const int side : {0, 1}) std::ranges::copy(piece.edges[side], std::back_inserter(found.edges[side]));
    BV_BODY_reverse_orientation(found.reversed);
    return found;
}
} // namespace KYR::Weld::Groove
