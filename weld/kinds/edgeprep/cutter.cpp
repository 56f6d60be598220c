// Draws, turns or lofts the outline, closes the ends, and subtracts.
#include "weld/kinds/edgeprep/cutter.h"
#include "host/feature/bref.h"
#include "host/geometry/loft.h"
#include "host/geometry/strips.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/base/geometry/attempt.h"
#include "weld/kinds/edgeprep/faults.h"
#include <numbers>

namespace KYR::Weld::Bevels {
namespace {
constexpr double alike = 1e-7, seam = 2e-6, full_turn = 2 * std::numbers::pi;
constexpr int start_label = 10000, end_label = 11000, back_label = 12000, first_leg_label = 13000;
using Extensions = std::array<double, 2>;

double reach_of(const Outline& outline) {
    double reach = 0;
    for (const Point2& p : outline) reach = std::max(reach, std::hypot(p.x, p.y));
    return reach;
}
BV_list lines_at(const Frame& f, const Outline& outline, OwnedList& owner) {
    BV_list lines;
    for (std::size_t i = 0; i < outline.size(); ++i)
        lines.push_back(BVP_BCURVE_create_line_segment(f.At(outline[i]), f.At(outline[(i + 1) % outline.size()])));
    owner.add(lines);
    return lines;
}
bool are_alike(const Frame& a, const Frame& b, const Outline& outline) {
    return std::ranges::all_of(outline, [&](const Point2& p) { return distance(a.At(p), b.At(p)) <= alike; });
}
Frame shifted(Frame f, double by) {
    f.origin = f.origin + f.onwards * by;
    return f;
}

// ---- one leg --------------------------------------------------------------------------------------------------------
// Most are straight or round with one section all along. Their cutters get planes, cones and cylinders.

bool is_straight(const Leg& leg, const Outline& outline) {
    return std::ranges::all_of(leg, [&](const Frame& f) {
        return are_alike(shifted(leg[0], dot(f.origin - leg[0].origin, leg[0].onwards)), f, outline);
    });
}
struct Turn {
    CircleFit circle;
    double angle = 0;
    Frame Carry(const Frame& f, double by) const {
        const Vector3& axis = circle.normal;
        const auto turned = [&](const Vector3& v) {
            const Vector3 axial = axis * dot(v, axis);
            return axial + (v - axial) * std::cos(by) + cross(axis, v) * std::sin(by);
        };
        return {f.on_path, circle.centre + turned(f.origin - circle.centre), turned(f.onwards), turned(f.x),
                turned(f.y)};
    }
};
std::optional<Turn> turn_of(const Leg& leg, const Outline& outline) {
    std::vector<Point3> origins;
    for (const Frame& f : leg) origins.push_back(f.origin);
    const auto circle = LSFIT_circle_to_points_3d(origins);
    if (!circle || circle->deviation > alike) return std::nullopt;
    Turn turn{*circle};
    Vector3& axis = turn.circle.normal;
    if (dot(cross(axis, origins[0] - circle->centre), leg[0].onwards) < 0) axis = -axis;
    for (std::size_t i = 1; i < leg.size(); ++i) {
        turn.angle += VEC3_angle_between(origins[i - 1] - circle->centre, origins[i] - circle->centre, axis);
        if (!are_alike(turn.Carry(leg[0], turn.angle), leg[i], outline)) return std::nullopt;
    }
    return turn;
}
// A free-form leg goes straight on, in steps as long as its own.
void extend(Leg& leg, double by, double sense) {
    if (sense < 0) std::ranges::reverse(leg);
    const Frame last = leg.back();
    const double steps = std::min(8., std::round(by / distance(last.origin, leg[leg.size() - 2].origin)));
    if (steps < 1) leg.back() = shifted(last, by * sense);
    for (int i = 1; i <= steps; ++i) leg.push_back(shifted(last, by * sense * i / steps));
    if (sense < 0) std::ranges::reverse(leg);
}

struct Walls {
    BV_list sheets; // one for each line of the outline
    Frame first, last;
    bool free_form = false;
};
Walls walls_along(Leg leg, const Outline& outline, Extensions more, bool ring) {
    OwnedList lines;
    Walls walls;
    if (const auto turn = turn_of(leg, outline)) {
        for (double& m : more) m = std::min(m / turn->circle.radius, 0.45 * (full_turn - turn->angle));
        walls = {{}, turn->Carry(leg[0], -more[0]), turn->Carry(leg[0], turn->angle + more[1])};
        for (const BV_ENTITY_t line : lines_at(walls.first, outline, lines))
            walls.sheets.push_back(TurnedSheet(line, turn->circle.centre, turn->circle.normal,
                                               ring ? full_turn : more[0] + turn->angle + more[1]));
    } else {
        if (ring) leg.pop_back();
        extend(leg, more[0], -1);
        extend(leg, more[1], 1);
        std::vector<BV_list> rows(outline.size());
        for (const Frame& f : leg)
            for (auto row = rows.begin(); const BV_ENTITY_t line : lines_at(f, outline, lines)) row++->push_back(line);
        walls = {LoftSheets(rows, ring), leg.front(), leg.back(), true};
    }
    return walls;
}

void label(BV_ENTITY_t body, tag_t feature, int number) {
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(body)) FREF_set_face_label_of_face(face, {feature, number});
}
Owned prism_along(const Leg& leg, const CutterPlan& plan, Extensions more, int first_label) {
    OwnedList lines;
    const Owned section(FlatSheet(lines_at(leg[0], plan.outline, lines)));
    if (!section) ERROR_raise(Fault::no_bevel_profile);
    Owned prism(
        BV_BODY_extrude(section, leg[0].onwards, -more[0], distance(leg[0].origin, leg.back().origin) + more[1]));
    for (int number = first_label; const BV_ENTITY_t face : BV_BODY_ask_faces(prism))
        FREF_set_face_label_of_face(face, {plan.feature, number++});
    return prism;
}
// Just on the waste side of each line of the profile, in the middle of the leg.
void add_probes(std::vector<Point3>& probes, BV_ENTITY_t solid, const Leg& leg, const Outline& outline) {
    for (std::size_t i = 0; i + 3 < outline.size(); ++i) {
        const Point2 &a = outline[i], &b = outline[i + 1];
        const Point3 p = leg[leg.size() / 2].At({(a.x + b.x) / 2 + mm / 4, (a.y + b.y) / 2});
        if (BV_BODY_contains_vector(solid, p)) probes.push_back(p);
    }
}
Owned solid_within(const Walls& walls, const CutterPlan& plan, bool ring, int first_label) {
    OwnedList sheets(walls.sheets), lines;
    if (!ring)
        for (const Frame& end : {walls.first, walls.last}) sheets.add(FlatSheet(lines_at(end, plan.outline, lines)));
    if (walls.sheets.empty() || std::ranges::count(sheets.get(), BV_ENTITY_null)) ERROR_raise(Fault::no_bevel_path);
    for (int number = first_label; const BV_ENTITY_t sheet : sheets.get()) label(sheet, plan.feature, number++);
    const BV_sew_r sewn = BV_BODY_sew_bodies(sheets, seam);
    if (!sewn.unsewn.empty() || BV_BODY_ask_type(sewn.body) != BV_BODY_TYPE::solid) ERROR_raise(Fault::bevel_not_cut);
    return Owned(sheets.release().front());
}

// With a block that is no larger than it must be: the plane itself might meet a bent cutter a second time.
void cut_off(BV_ENTITY_t solid, const Boundary& b, double size, tag_t feature, int number, int fault) {
    const Owned block(
        BV_BODY_create_solid_block(b.point, b.outwards, VEC3_ask_perpendicular(b.outwards), 2 * size, 2 * size, size));
    label(block, feature, number);
    if (!Attempt(
            [&] { return BV_BODY_boolean_2(solid, block.get(), {.function = BV_subtract}).status == BV_boolean_done; }))
        ERROR_raise(fault);
}

// ---- between legs ---------------------------------------------------------------------------------------------------

// Both legs run on into the plane that halves their corner. Where there is no corner they just meet.
CutterEnd mitre(const Frame& own, const Frame& other, double sense, double reach) {
    Vector3 halfway = own.onwards + other.onwards;
    const double cosine = VEC3_unitize(halfway) / 2;
    if (length(own.onwards - other.onwards) * reach <= alike) return {};
    if (cosine < 0.1) ERROR_raise(Fault::bevel_corner_not_limited);
    reach += distance(own.origin, own.on_path);
    return {reach * std::sqrt(1 - std::min(1., cosine * cosine)) / cosine + mm, Boundary{own.on_path, halfway * sense}};
}
} // namespace

Cutters CuttersAlong(const Course& course, const CutterPlan& plan) {
    const std::vector<Leg>& legs = course.legs;
    const std::size_t n = legs.size();
    const double reach = reach_of(plan.outline);
    Cutters cutters;
    for (std::size_t i = 0; i < n; ++i) {
        const Leg& leg = legs[i];
        const std::array at_end{!course.closed && i == 0, !course.closed && i + 1 == n};
        const std::array ends{at_end[0] ? plan.ends[0] : mitre(leg.front(), legs[(i + n - 1) % n].back(), -1, reach),
                              at_end[1] ? plan.ends[1] : mitre(leg.back(), legs[(i + 1) % n].front(), 1, reach)};
        const int own_label = first_leg_label + 1000 * static_cast<int>(i);
        const bool ring = course.closed && n == 1 && !ends[0].boundary;
        const Extensions more{ends[0].extension, ends[1].extension};
        std::optional<Walls> walls;
        if (!is_straight(leg, plan.outline)) walls = walls_along(leg, plan.outline, more, ring);
        Owned solid = walls ? solid_within(*walls, plan, ring, own_label) : prism_along(leg, plan, more, own_label);
        for (const int k : {0, 1})
            if (const auto& b = ends[k].boundary)
                cut_off(solid, *b, 2 * (reach + ends[k].extension), plan.feature,
                        at_end[k] ? (k ? end_label : start_label) : own_label + 100 + k,
                        !at_end[k] ? Fault::bevel_corner_not_limited
                        : k        ? Fault::bevel_end_not_limited
                                   : Fault::bevel_start_not_limited);
        if (plan.back) {
            const Box3 box = BV_TOPOL_find_box(solid.get());
            cut_off(solid, *plan.back, diagonal(box) + distance(plan.back->point, box.lo), plan.feature, back_label,
                    Fault::bevel_corner_not_limited);
        }
        if (walls && walls->free_form) add_probes(cutters.inside, solid, leg, plan.outline);
        cutters.solids.add(solid.release());
    }
    return cutters;
}

// A cutter that only grazes an edge of a free-form plate, or the bevel of the next segment, may need a wider tolerance.
void Subtract(BV_ENTITY_t plate, const Cutters& cutters) {
    BV_list near = cutters.solids.get();
    const Box3 box = BV_TOPOL_find_box(plate);
    std::erase_if(near, [&](BV_ENTITY_t c) { return FACETOPS_ask_are_boxes_disjoint_3d(box, BV_TOPOL_find_box(c)); });
    if (near.empty()) ERROR_raise(Fault::bevel_not_cut, "The bevel lies beside the plate");
    for (const double tol : {1e-7, 1e-5, fine}) {
        UNDO_scope trial;
        const auto is_taken_off = [&](BV_ENTITY_t cutter) {
            const Owned copy(BV_ENTITY_copy(cutter));
            return BV_BODY_boolean_2(plate, copy.get(), {.function = BV_subtract, .tolerance = tol}).status ==
                   BV_boolean_done;
        };
        const auto is_left = [&](const Point3& p) { return BV_BODY_contains_vector(plate, p); };
        if (Attempt([&] {
                return std::ranges::all_of(near, is_taken_off) && BV_BODY_check(plate, 1, false).empty() &&
                       std::ranges::none_of(cutters.inside, is_left);
            }))
            return trial.keep();
    }
    ERROR_raise(Fault::bevel_not_cut);
}
} // namespace KYR::Weld::Bevels
