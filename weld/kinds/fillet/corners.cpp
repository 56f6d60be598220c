// Corners: places where the root bends.
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/angle.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/origin.h"
#include "weld/kinds/fillet/toes.h"
#include <algorithm>
#include <set>

namespace KYR::Weld::Fillet {
namespace {
struct RootCorner {
    const Joint& joint;
    const Beside &before, &after;

    Point3 place() const { return after.root.start(); }
    BV_ENTITY_t face(const Beside& b, int side) const { return joint.face_beside(b.edge, side); }
    Vector3 normal(const Beside& b, int side) const { return BVP_FACE_evaluate_normal(face(b, side), place()); }
    double fold(int side) const { return VEC3_angle_with_sense(normal(before, side), normal(after, side)); }
    // The weld passes from above one plate to below it: a face of one side lies back to back with one of the other.
    bool rolls_around() const {
        const double opposite = -std::cos(0.5 * degrees);
        return dot(normal(before, 0), normal(after, 1)) < opposite ||
               dot(normal(before, 1), normal(after, 0)) < opposite;
    }
    // Of two plates on which the toes lie apart, the one on which they are to meet.
    int sharper_side() const { return fold(0) <= fold(1) ? 1 : 0; }
};

// From one toe's end to the next toe's start about the corner, on the plate: an arc where that is flat.
// None where it would run beside the plate.
std::optional<Rail> arc_about(const Point3& corner, const Point3& from, const Point3& to, const FaceFinder& plate,
                              double tol) {
    const Vector3 a = from - corner, b = to - corner;
    const double la = length(a), lb = length(b), angle = std::acos(std::clamp(dot(a, b) / (la * lb), -1., 1.));
    const int n = std::max(8, static_cast<int>(std::ceil(angle / 0.1)));
    const auto share = [&](double t) { return angle < 1e-6 ? t : std::sin(t * angle) / std::sin(angle); };
    std::vector<Point3> points{from};
    for (int i = 1; i < n; ++i) {
        const double t = static_cast<double>(i) / n;
        const Point3 p = corner + (a / la * share(1 - t) + b / lb * share(t)) * (la + (lb - la) * t);
        const FaceHit on = *plate.nearest(p);
        if (length(cross(p - on.point, on.normal)) > std::max(tol, on.distance / 2)) return {};
        points.push_back(on.point);
    }
    points.push_back(to);
    const Owned curve(CurveThrough(points));
    return Rail(CurveEvaluator(curve.get()));
}

// The way of one toe round the corner. Where the plate is folded it goes over the crease, as if that were rolled out.
struct Sweep {
    std::vector<Rail> arcs;
    double fold = 1; // the share of the turn that the first arc makes

    Rail part(double from, double to) const {
        const bool first = from + to < 2 * fold;
        const Rail& arc = first ? arcs.front() : arcs.back();
        if (arc.is_point()) return arc;
        const auto place = [&](double s) { return arc.parameter(first ? s / fold : (s - fold) / (1 - fold)); };
        return arc.part(place(from), place(to));
    }
};
std::optional<Sweep> sweep(const RootCorner& c, int side, const Point3& from, const Point3& to, double tol) {
    const Point3 corner = c.place();
    const auto arc = [&](const Point3& a, const Point3& b, const BV_list& faces) {
        return arc_about(corner, a, b, FaceFinder(faces), tol);
    };
    const BV_list creases = c.fold(side) > corner_angle
                                ? BVP_FACE_ask_common_edges(c.face(c.before, side), c.face(c.after, side))
                                : BV_list{};
    const BV_range_r crease = BV_range(creases, corner, {tol});
    const auto whole = [&](const BV_list& faces) -> std::optional<Sweep> {
        const auto way = arc(from, to, faces);
        return way ? std::optional(Sweep{{*way}}) : std::nullopt;
    };
    if (!crease) return whole(c.joint.faces[side]);
    const CurveEvaluator line(crease.a.entity);
    if (line.closest(from).distance < tol) return whole({c.face(c.after, side)});
    if (line.closest(to).distance < tol) return whole({c.face(c.before, side)});
    const double radius = (distance(corner, from) + distance(corner, to)) / 2;
    const bool leaves = distance(line.ends().start, corner) < distance(line.ends().end, corner);
    const Point3 over = line.at(line.parameter_at(leaves ? radius : line.length() - radius)).point;
    const auto a = arc(from, over, {c.face(c.before, side)}), b = arc(over, to, {c.face(c.after, side)});
    if (!a || !b) return {};
    return Sweep{{*a, *b}, a->length() / (a->length() + b->length())};
}

void lead_toe(const Point3& tip, const Joint& joint, Beside& b, int side, At at) {
    std::vector<Toe>& toes = b.toes[side];
    Toe& toe = at == At::end ? toes.back() : toes.front();
    if (distance(at == At::end ? toe.line.end() : toe.line.start(), tip) <= together) return;
    const auto [rest, lead] = lead_to(tip, toe.line, at, joint.faces[side]);
    const auto parting_of = [&] {
        const double kept = rest.length() / toe.line.length(), led = lead.length();
        if (toe.aslant) return std::lerp(toe.from, toe.to, at == At::end ? kept : 1 - kept);
        // No farther from the corner than the lead is long, or convex sections there would lean across each other.
        if (at == At::end) return std::max(b.root.length_to(b.root.closest(rest.end())), toe.to - led);
        return std::min(b.root.length_to(b.root.closest(rest.start())), toe.from + led);
    };
    const double parting = parting_of();
    const Toe led = at == At::end ? Toe{lead, parting, toe.to, toe.aslant} : Toe{lead, toe.from, parting, toe.aslant};
    toe.line = rest;
    (at == At::end ? toe.to : toe.from) = parting;
    toes.insert(at == At::end ? toes.end() : toes.begin(), led);
}
} // namespace

Bend bend_on(const Joint& joint, const Beside& before, const Beside& after, int side) {
    const RootCorner c{joint, before, after};
    if (c.fold(side) > corner_angle) return Bend::crease;
    const Vector3 away = IntoFace(before.edge, c.face(before, side), c.place());
    return dot(away, after.root.tangent_at_share(0)) > 0 ? Bend::inwards : Bend::outwards;
}

Point3 tip_between(const Point3& end, const Point3& start, const BV_list& plate) {
    BV_list creases;
    for (const BV_ENTITY_t f : plate)
        for (const BV_ENTITY_t e : BV_FACE_ask_edges(f))
            if (const BV_list faces = BV_EDGE_ask_faces(e);
                faces.size() > 1 && faces[0] == f && std::ranges::count(plate, faces[1]))
                creases.push_back(e);
    const BV_range_r nearest = BV_range(creases, middle(end, start));
    if (!nearest)
        ERROR_raise(Fault::corner_failed,
                    ERROR_for_log("FILLWELD__find_triangular_pt_and_trim_back: The call to BV_range failed"));
    return nearest.a.point;
}

Led lead_to(const Point3& tip, const Rail& toe, At at, const BV_list& faces) {
    constexpr double least = 1.25e-3;
    const bool at_end = at == At::end;
    const double gap = distance(at_end ? toe.end() : toe.start(), tip), whole = toe.length();
    double cut = 10 * gap > least ? std::min(10 * gap, 0.12 * whole) : least < whole / 2 ? least : 0.12 * whole;
    cut =
        std::max(cut, std::min(2 * gap, 0.45 * whole)); // or a short toe would turn so sharply that it leaves its face
    const double place = toe.parameter_at(at_end ? whole - cut : cut);
    const Point3 from = toe.line().at(place).point;
    const Vector3 along = toe.line().tangent(place);
    const Vector3 slope = cut < gap ? tip - from : along * dot(tip - from, along); // no room for a curve
    const FaceFinder plate(faces);
    std::vector<Point3> points{from};
    for (int i = 1; i < 12; ++i) {
        const double t = i / 12.;
        points.push_back(plate.nearest(from + slope * t + (tip - (from + slope)) * (t * t))->point);
    }
    points.push_back(tip);
    if (!at_end) std::ranges::reverse(points);
    const Owned lead(CurveThrough(points));
    return {at_end ? toe.part(toe.from(), place) : toe.part(place, toe.to()), Rail(CurveEvaluator(lead.get()))};
}

std::vector<Strand> turn_corner(const Task& task, const Joint& joint, Beside& b, Beside& a) {
    const RootCorner corner{joint, b, a};
    const auto end = [&](int side) { return b.toes[side].back().line.end(); };
    const auto start = [&](int side) { return a.toes[side].front().line.start(); };
    std::array<bool, 2> open;
    std::array<Bend, 2> bend;
    for (const int side : {0, 1}) {
        if (b.toes[side].empty() || a.toes[side].empty() || b.toes[side].back().to < b.root.length() - task.tol ||
            a.toes[side].front().from > task.tol)
            return {}; // a plate ends before the corner
        bend[side] = bend_on(joint, b, a, side);
        open[side] = bend[side] != Bend::inwards && distance(end(side), start(side)) > together;
    }
    const bool rolls = open[0] && open[1] && corner.rolls_around();
    for (const int side : {0, 1}) {
        const bool other_turns = bend[1 - side] == Bend::crease && (!open[1 - side] || side != corner.sharper_side());
        if (!open[side] || bend[side] != Bend::crease || rolls || other_turns) continue;
        const Point3 tip = tip_between(end(side), start(side), joint.faces[side]);
        const auto gets_there = [&](const Toe& t) {
            return !t.line.is_point() || distance(t.line.start(), tip) <= together;
        };
        if (!gets_there(b.toes[side].back()) || !gets_there(a.toes[side].front())) return {}; // it is swallowed before
        lead_toe(tip, joint, b, side, At::end);
        lead_toe(tip, joint, a, side, At::start);
        open[side] = false;
    }
    if (!open[0] && !open[1]) return {};
    const auto way = [&](int side) {
        return open[side] ? sweep(corner, side, end(side), start(side), task.tol) : Sweep{{Rail(end(side))}};
    };
    const auto first_way = way(0), second_way = way(1);
    if (!first_way || !second_way) return {}; // the plate has no room round the corner: the weld ends there
    std::array toe{*first_way, *second_way};
    if (std::abs(toe[0].fold - toe[1].fold) < 0.02 && toe[0].arcs.size() + toe[1].arcs.size() == 4)
        toe[1].fold = toe[0].fold;
    const int inner = open[0] ? 1 : 0;
    const bool forward = task.record.start_vector_flag; // turning the path round must not rename the corner
    const Beside &first = forward ? b : a, &second = forward ? a : b;
    BV_list beside{corner.face(first, inner), corner.face(second, inner), corner.face(second, 1 - inner)};
    if (rolls) beside.push_back(corner.face(first, 1 - inner));
    std::vector<Strand> strands;
    double from = 0;
    for (const double to : std::set{toe[0].fold, toe[1].fold, 1.}) {
        strands.push_back({BV_ENTITY_null,
                           a.at,
                           Rail(corner.place()),
                           {toe[0].part(from, to), toe[1].part(from, to)},
                           origins_of(beside)});
        strands.back().of_turn = {from, to};
        from = to;
    }
    return strands;
}
} // namespace KYR::Weld::Fillet
