// Both plates as one sheet.
#include "host/builder/sc_section.h"
#include "host/geometry/curve.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/math/angle.h"
#include "host/math/box_tree.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/repair/openings.h"
#include "weld/base/geometry/sheets.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/openings.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>

namespace KYR::Weld::Fillet {

Task::Task(FILLWELD_appl_data_s& r)
    : record(r), to_kernel(r.scale.to_kernel),
      tol(metres(r.distance_tol)), set{&r.face_set1, &r.face_set2}, faces{faces_of(*this, 0), faces_of(*this, 1)} {
    for (const int side : {0, 1})
        if (const auto* edges = OM::find_as<SC_section>(set[side]->section))
            reaching[side] = edges->AskKernelEntities();
}

BV_ENTITY_t Joint::face_beside(BV_ENTITY_t edge, int side) const {
    for (const BV_ENTITY_t f : BV_EDGE_ask_faces(edge))
        if (std::ranges::count(faces[side], f)) return f;
    return BV_ENTITY_null;
}
BV_list Joint::border(int side) const {
    BV_list edges;
    for (const BV_list& loop : BV_BODY_find_laminar_edges(body))
        std::ranges::copy_if(loop, std::back_inserter(edges),
                             [&](BV_ENTITY_t e) { return face_beside(e, side) != BV_ENTITY_null; });
    return edges;
}

bool Joint::is_nearly_flush(BV_ENTITY_t root_edge, const Point3& p, double within) const {
    const auto up = [&](int side) { return BVP_FACE_evaluate_normal(face_beside(root_edge, side), p); };
    return dot(up(0), up(1)) >= std::cos(within * degrees);
}

std::vector<Point3> places_along(BV_ENTITY_t edge) {
    const BV_interval t = BV_CURVE_ask_interval(edge);
    const int parts = BV_EDGE_ask_type(edge) == BV_EDGE_TYPE::closed ? 40 : 10;
    std::vector<Point3> places;
    for (int i = 0; i <= parts; ++i)
        places.push_back(BVP_EDGE_eval_with_tangent(edge, std::lerp(t.low, t.high, double(i) / parts)).point);
    return places;
}

static std::array<FaceFinder, 2> finders(const Sheets& s) { return {FaceFinder(s[0].get()), FaceFinder(s[1].get())}; }
// `visit`: which of the sheets it is, and a place on its border.
template <class Visit> static void along_borders(const Sheets& sheets, const Visit& visit) {
    for (const int k : {0, 1})
        for (const BV_list& border : BV_BODY_find_laminar_edges(sheets[k]))
            for (const BV_ENTITY_t e : border)
                for (const Point3& p : places_along(e)) visit(k, p);
}

// Imported plates lie a little off each other, in places or all along: how far they stop short of meeting, both
// together. One that ends behind the other crosses it.
static double gap_between(const Sheets& sheets, double tol) {
    std::array<double, 2> gap{};
    along_borders(sheets, [&, plates = finders(sheets)](int k, const Point3& p) {
        const auto hit = plates[1 - k].nearest(p, tol);
        if (hit && dot(p - hit->point, hit->normal) > -hit->distance / 2) gap[k] = std::max(gap[k], hit->distance);
    });
    return std::hypot(gap[0], gap[1]);
}
// Within the tolerance they meet, or one well beyond their gap where both stop short. Where they cross, it would pull
// the corners of the root aside, or leave nothing to be divided; and the kernel may refuse to divide them so.
static int unite(const Task& task, const Sheets& sheets) {
    const auto within = [&](double tol) { return UniteSheets({sheets[0]}, {sheets[1]}, tol); };
    const double gap = gap_between(sheets, task.tol);
    const std::optional<int> status =
        gap > touching ? Attempt([&] { return std::optional(within(std::max(task.tol, 1.5 * gap))); }) : std::nullopt;
    return status && *status != BV_boolean_undivided ? *status : within(touching);
}

// ---- faces that take part -----------------------------------------------------------------------------------------

// How far the plate turns away from the weld at an edge, in DEGREES.
static double outward_bend(BV_ENTITY_t edge, BV_ENTITY_t from, BV_ENTITY_t to) {
    const Point3 p = BVP_EDGE_get_mid_point(edge);
    const Vector3 up = BVP_FACE_evaluate_normal(from, p);
    return dot(up, IntoFace(edge, to, p)) < 0 ? VEC3_angle_with_sense(up, BVP_FACE_evaluate_normal(to, p)) : 0;
}
// Who picks all faces of a body means those beside the joint: the others would only lead the weld astray. A toe may lie
// on a chamfer or beyond a fold, but not round an outer corner, be that broken or not.
static void keep_connected(BV_ENTITY_t sheet, BV_list faces) {
    constexpr double most = 50; // DEGREES
    BV_list others = BV_BODY_ask_faces(sheet);
    std::erase_if(others, [&](BV_ENTITY_t f) { return std::ranges::count(faces, f) > 0; });
    std::vector<double> bend(faces.size()); // on the way to each
    for (std::size_t i = 0; i < faces.size(); ++i)
        for (const BV_ENTITY_t e : BV_FACE_ask_edges(faces[i]))
            for (const BV_ENTITY_t f : BV_EDGE_ask_faces(e)) {
                if (side_of(f) != side_of(faces[i]) || !std::ranges::count(others, f)) continue;
                const double whole = bend[i] + outward_bend(e, faces[i], f);
                if (whole > most) continue;
                std::erase(others, f);
                faces.push_back(f);
                bend.push_back(whole);
            }
    if (!others.empty() && !faces.empty()) BV_BODY_keep_faces(sheet, faces);
}
static void keep_those_beside_root(BV_ENTITY_t joint, double reach) {
    BV_list faces, root;
    for (const BV_ENTITY_t e : edges_between_plates(joint)) {
        const BV_list beside = BV_EDGE_ask_faces(e);
        const Point3 p = BVP_EDGE_get_mid_point(e);
        const Vector3 up = BVP_FACE_evaluate_normal(beside[0], p), other = BVP_FACE_evaluate_normal(beside[1], p);
        if (dot(up, other) >= std::cos(corner_angle * degrees)) continue; // both lie flush
        root.push_back(e);
        for (const BV_ENTITY_t f : beside)
            if (!std::ranges::count(faces, f)) faces.push_back(f);
    }
    const bool on_elbow = std::ranges::any_of(
        faces, [](BV_ENTITY_t f) { return BV_ENTITY_ask_class(BV_FACE_ask_surf(f)) == BV_CLASS::torus; });
    keep_connected(joint, std::move(faces));
    if (on_elbow) // the kernel divides pieces of a torus, but not one that goes all round
        KeepInBox(joint, root, reach);
}
static bool is_flat(BV_ENTITY_t sheet) { // without a step either
    const BV_list faces = BV_BODY_ask_faces(sheet);
    const BV_point_on on = BVP_FACE_GetMidFaceNormal(faces[0]);
    return std::ranges::all_of(faces, [&](BV_ENTITY_t f) {
        return BVP_FACE_is_planar(f) &&
               std::abs(dot(BVP_FACE_GetMidFaceNormal(f).point - on.point, on.normal)) < touching;
    });
}

// The sides of a post lead into those of a rail as wide as that. When it sits a hair off, the kernel finds their line
// there at random.
static bool lead_into_each_other(const Sheets& sheets, double reach) {
    bool is_flush = false, is_corner = false;
    along_borders(sheets, [&, plates = finders(sheets)](int k, const Point3& p) {
        if (plates[1 - k].nearest(p, reach)) (LeadIntoEachOther(plates, p) ? is_flush : is_corner) = true;
    });
    return is_flush && is_corner;
}
// Square to their line, at each end where they do. True: at both.
static bool cut_where_flush(const Sheets& sheets, const CurveEnds& line, const Point3& keep) {
    const std::array plates = finders(sheets);
    const double far = diagonal(BV_TOPOL_find_box(sheets[0].get())) + diagonal(BV_TOPOL_find_box(sheets[1].get()));
    int flush = 0;
    for (const auto& [end, ahead] : {std::pair{line.start, -line.start_direction}, {line.end, line.end_direction}}) {
        if (!LeadIntoEachOther(plates, end, 20)) continue;
        ++flush;
        for (const Owned& sheet : sheets) KeepBetween(sheet, end - ahead * far, end - ahead * fine, keep);
    }
    return flush == 2;
}

// Round a channel with lips a line runs back beyond its ends, which lie beside the mouth.
static bool runs_between_ends(const CurveEvaluator& line, const CurveEnds& ends) {
    const Vector3 ahead = ends.end - ends.start;
    return std::ranges::all_of(std::array{0.1, 0.3, 0.5, 0.7, 0.9}, [&](double share) {
        const double way = dot(line.at_share(share).point - ends.start, ahead);
        return way > 0 && way < dot(ahead, ahead);
    });
}

// A rib along a tube, or round it in a spiral, meets it in one line, which parts nothing of the tube; and plates may
// cross a second time far from the weld. What is left of them here is parted.
static int unite_near_root(const Task& task, const Sheets& sheets, const Point3& seed, std::size_t nth,
                           std::vector<OtherLine>& others) {
    const MeetingLine root =
        FindMeetingLine(sheets[0], sheets[1], seed, task.metres(task.record.face_fill_gap) + task.tol, task.tol, nth);
    for (const MeetingLine::Other& o : root.others)
        others.push_back({o.length, {o.middle, o.middle, o.middle, o.middle}});
    if (root.line.get().empty()) return BV_boolean_apart;
    if (root.several && !task.set[0]->seed_face)
        ERROR_raise(
            Fault::several_root_lines,
            ERROR_for_log("FILLWELD__separate_data_for_piece_processing: More than one connected set set of edges"));
    const Point3 p =
        BV_CURVE_eval_with_tangent(root.line.get()[0], BVP_CURVE_ask_middle_parameter(root.line.get()[0])).point;
    const auto [first, second] = finders(sheets);
    const std::array normals{first.nearest(p)->normal, second.nearest(p)->normal};
    try {
        const CurveEvaluator line(root.line.get(), task.tol);
        const CurveEnds ends = line.ends();
        const double beyond = 2 * task.longer_leg();                      // what the toes may need
        if (!line.closed(task.tol) && cut_where_flush(sheets, ends, p)) { // now the line runs from border to border
            for (const int k : {0, 1}) KeepInBox(sheets[k], root.line, beyond, p);
            return UniteSheets({sheets[0]}, {sheets[1]}, root.tol);
        }
        const bool is_between_ends = runs_between_ends(line, ends);
        for (const int k : {0, 1}) {
            // Else a line that runs aslant over a tube would have to go on round and round it to part it.
            if (is_between_ends)
                KeepBetween(sheets[k], ends.start - ends.start_direction * beyond,
                            ends.end + ends.end_direction * beyond, p);
            // Wider than the above: the line is to end at a border that crosses it, however the plates are turned.
            if (root.several || !is_flat(sheets[k])) KeepInBox(sheets[k], root.line, 1.2 * beyond, p);
            const Vector3& aside = normals[1 - k];
            if (is_flat(sheets[1 - k]) && !is_flat(sheets[k]))
                KeepBetween(sheets[k], p - aside * beyond, p + aside * diagonal(BV_TOPOL_find_box(sheets[k].get())),
                            p + aside * 1e-3);
            else
                KeepOneSide(sheets[k], root.line, p + aside * 1e-3, task.tol);
        }
        return unite(task, sheets);
    } catch (const Error::Exception&) {
        if (!BV_ERROR_ask_last()) throw;
        ERROR_raise(Fault::wrapping_plate,
                    ERROR_for_log("A brevel error occurred while trying to create make corner sheet."));
    }
}

static void move(BV_ENTITY_t sheet, const Vector3& by) {
    if (length(by) > 0) BV_BODY_transform(sheet, Owned(BV_TRANSF_create_translation(by)));
}

// Who picks all faces of a body would have each of them cut with all of the other plate.
static void keep_near_ones(const Sheets& sheets, double reach) {
    std::array<std::vector<Box3>, 2> boxes;
    for (const int k : {0, 1})
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(sheets[k])) boxes[k].push_back(BV_TOPOL_find_box(f));
    for (const int k : {0, 1}) {
        BV_list faces = BV_BODY_ask_faces(sheets[k]), near;
        for (std::size_t i = 0; i < faces.size(); ++i)
            if (std::ranges::any_of(boxes[1 - k], [&](const Box3& b) { return lie_near(b, boxes[k][i], reach); }))
                near.push_back(faces[i]);
        if (!near.empty() && near.size() < faces.size()) BV_BODY_keep_faces(sheets[k], near);
    }
}

Joint united_joint(Owned sheet, std::vector<OtherLine> elsewhere) {
    Joint joint{std::move(sheet), {}, std::move(elsewhere)};
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(joint.body)) joint.faces[side_of(f)].push_back(f);
    return joint;
}
// Kilometres from the origin the kernel misses lines in which faces meet: the plates come near for that.
static Vector3 bring_near(const Sheets& sheets) {
    const Box3 box = BV_TOPOL_find_box(sheets[0].get());
    const Vector3 place = middle(box.lo, box.hi) - Point3{}, away = length(place) > 100 ? place : Vector3{};
    for (const Owned& s : sheets) move(s, -away);
    return away;
}
static Joint joint_of(const Task& task, Sheets& sheets, int status, const Vector3& away,
                      std::vector<OtherLine> others) {
    if (status) ERROR_raise(Fault::extended_faces_do_not_meet);
    move(sheets[0], away);
    keep_those_beside_root(sheets[0], 3 * task.longer_leg());
    RemoveInnerLoops(sheets[0]); // a hole that the root does not touch is no reason to stop
    fill_slits(task, sheets[0]);
    for (OtherLine& line : others)
        for (Point3& p : line.places) p = p + away;
    return united_joint(std::move(sheets[0]), std::move(others));
}
Joint join_plates(const Task& task, Sheets sheets) {
    const Vector3 away = bring_near(sheets);
    keep_near_ones(sheets, 3 * task.longer_leg());
    const bool is_flush = task.is_extended() && lead_into_each_other(sheets, 10 * task.tol);
    const int status = is_flush ? BV_boolean_undivided : unite(task, sheets);
    if (status != BV_boolean_undivided) return joint_of(task, sheets, status, away, {});
    for (const Owned& s : sheets) move(s, away);
    return {.apart = std::move(sheets)};
}
Joint join_where_picked(const Task& task, Sheets sheets, std::size_t contact) {
    const Vector3 away = bring_near(sheets);
    std::vector<OtherLine> others;
    const int status = unite_near_root(task, sheets, task.seed(0) - away, contact, others);
    if (status == BV_boolean_undivided)
        ERROR_raise(Fault::wrapping_plate,
                    ERROR_for_log("FILLWELD__is_cylinder_on_plate: Cannot create cylinder on plate make corner sheet"));
    return joint_of(task, sheets, status, away, std::move(others));
}
} // namespace KYR::Weld::Fillet
