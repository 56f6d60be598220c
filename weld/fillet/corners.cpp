// Corners: places where the root bends.
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "weld/fillet/origin.h"
#include "weld/fillet/toes.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
constexpr double together = 1e-6; // toes that end no farther apart meet

// The weld passes from above one plate to below it: a face of one side lies back to back with one of the other.
bool rolls_around(const Joint& joint, const Beside& before, const Beside& after) {
    const Point3 corner = after.root.start();
    const auto normal = [&](const Beside& b, int side) {
        for (const BV_ENTITY_t f : BV_EDGE_ask_faces(b.edge))
            if (std::ranges::count(joint.faces[side], f)) return BVP_FACE_evaluate_normal(f, corner);
        return Vector3{};
    };
    const double opposite = -std::cos(0.5 * degrees);
    return dot(normal(before, 0), normal(after, 1)) < opposite || dot(normal(before, 1), normal(after, 0)) < opposite;
}

// From one toe's end to the next toe's start about the corner, on the plate: an arc where that is flat.
Rail arc_about(const Point3& corner, const Point3& from, const Point3& to, const FaceFinder& plate) {
    const Vector3 a = from - corner, b = to - corner;
    const double la = length(a), lb = length(b), angle = std::acos(std::clamp(dot(a, b) / (la * lb), -1., 1.));
    const int n = std::max(8, static_cast<int>(std::ceil(angle / 0.1)));
    const auto share = [&](double t) { return angle < 1e-6 ? t : std::sin(t * angle) / std::sin(angle); };
    std::vector<Point3> points{from};
    for (int i = 1; i < n; ++i) {
        const double t = static_cast<double>(i) / n;
        const Vector3 d = a / la * share(1 - t) + b / lb * share(t);
        points.push_back(plate.nearest(corner + d * (la + (lb - la) * t))->point);
    }
    points.push_back(to);
    const Owned curve(CurveThrough(points));
    return Rail(CurveEvaluator(curve.get()));
}

// On the side where two faces of the plate meet at the corner, the toes have to end at one place of the edge between
// them. They leave their course a little before it and run there smoothly.
void lead_together(const Task& task, const Joint& joint, Beside& before, Beside& after, int side) {
    const Point3 middle = KYR::Math::middle(before.toe[side]->end(), after.toe[side]->start());
    BV_list inner;
    for (const BV_ENTITY_t e : BV_BODY_ask_edges(joint.body)) {
        const BV_list faces = BV_EDGE_ask_faces(e);
        if (faces.size() > 1 &&
            std::ranges::all_of(faces, [&](BV_ENTITY_t f) { return std::ranges::count(joint.faces[side], f); }))
            inner.push_back(e);
    }
    const BV_range_r edge = BV_TOPOL_range_array_vector(inner, middle);
    if (!edge)
        ERROR_raise(3630013,
                    "FILLWELD__find_triangular_pt_and_trim_back: The call to BV_GEOM_range_array_vector failed");
    const Point3 tip = edge.a.point;
    const FaceFinder plate(joint.faces[side]);
    const auto lead = [&](Rail& toe, bool at_end) {
        const double gap = 10 * distance(at_end ? toe.end() : toe.start(), tip), whole = toe.length();
        constexpr double least = 1.25e-3;
        double cut = 0.12 * whole;
        if (gap <= least && least < whole / 2) cut = least;
        if (gap > least && gap < cut) cut = gap;
        const double place = toe.parameter_at(at_end ? whole - cut : cut);
        const Point3 from = toe.line().at(place).point;
        const Vector3 slope = toe.line().tangent(place) * (distance(from, tip) * (at_end ? 1 : -1));
        std::vector<Point3> points{from};
        for (int i = 1; i < 8; ++i) {
            const double t = i / 8.;
            points.push_back(plate.nearest(from + slope * t + (tip - (from + slope)) * (t * t))->point);
        }
        points.push_back(tip);
        if (!at_end) std::ranges::reverse(points);
        OwnedList curves(at_end ? toe.part(toe.from(), place).curves() : BV_list{CurveThrough(points)});
        curves.add(at_end ? BV_list{CurveThrough(points)} : toe.part(place, toe.to()).curves());
        toe = Rail(CurveEvaluator(curves, task.tol));
    };
    lead(*before.toe[side], true);
    lead(*after.toe[side], false);
}

// The side with a bend of its own at the corner: more faces beside the two edges, else the sharper bend between them.
int bent_side(const Joint& joint, const Beside& before, const Beside& after, const std::array<double, 2>& gap) {
    std::array<BV_list, 2> faces;
    for (const BV_ENTITY_t e : {before.edge, after.edge})
        for (const BV_ENTITY_t f : BV_EDGE_ask_faces(e)) {
            BV_list& mine = faces[std::ranges::count(joint.faces[0], f) ? 0 : 1];
            if (!std::ranges::count(mine, f)) mine.push_back(f);
        }
    if (faces[0].size() != faces[1].size()) return faces[0].size() < faces[1].size() ? 1 : 0;
    if (faces[0].size() != 2) return gap[1] < gap[0] ? 1 : 0;
    const auto bend = [&](int side) {
        const Point3 p = KYR::Math::middle(before.toe[side]->end(), after.toe[side]->start());
        return DFM_abs_angle_between_vecs(BVP_FACE_evaluate_normal(faces[side][0], p),
                                          BVP_FACE_evaluate_normal(faces[side][1], p));
    };
    return bend(0) <= bend(1) ? 1 : 0;
}
} // namespace

std::optional<Strand> turn_corner(const Task& task, const Joint& joint, Beside& b, Beside& a) {
    std::array<double, 2> gap;
    std::array<bool, 2> open;
    for (const int side : {0, 1}) {
        gap[side] = distance(b.toe[side]->end(), a.toe[side]->start());
        open[side] = gap[side] > together;
        if (open[side] && a.inside[side])
            ERROR_raise(3630013, "FILLWELD__construct_corner_sheets: Cannot determine if an inside corner exists");
    }
    if (!open[0] && !open[1]) return {};
    const bool both = open[0] && open[1];
    if (both ? !rolls_around(joint, b, a) : a.inside[0] || a.inside[1]) {
        const int side = both ? bent_side(joint, b, a, gap) : open[0] ? 0 : 1;
        lead_together(task, joint, b, a, side);
        open[side] = false;
        if (!both) return {};
    }
    const Point3 corner = a.root.start();
    const auto toe = [&](int side) {
        const Point3 from = b.toe[side]->end();
        return open[side] ? arc_about(corner, from, a.toe[side]->start(), FaceFinder(joint.faces[side])) : Rail(from);
    };
    std::vector<tag_t> origins;
    for (const Beside* beside : {&b, &a})
        for (const BV_ENTITY_t f : BV_EDGE_ask_faces(beside->edge))
            for (const tag_t t : origins_of(f))
                if (!std::ranges::count(origins, t)) origins.push_back(t);
    return Strand(BV_ENTITY_null, a.at, Rail(corner), {toe(0), toe(1)}, origins);
}
} // namespace KYR::Weld::Fillet
