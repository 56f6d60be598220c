// The short way to the welds of which a steel frame is full: a straight root between two flat faces, with room on all
// sides. Their corners follow from the ends of the root and the legs; nothing is cut or sewn.
#include "host/builder/sc_collector.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/surface_axis.h"
#include "host/kernel/topology.h"
#include "host/math/box_tree.h"
#include "host/math/groups.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/section.h"
#include "weld/base/plates/candidates.h"
#include "weld/kinds/fillet/bays.h"
#include "weld/kinds/fillet/outlines.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
// Tries to make the weld from the corners of its end sections, and gives nothing as soon as a
// joint does not clearly fit. straight_joint turns the picked faces into borders of straight
// sides, lets contacts_between find the lines in which the plates meet, has picked_line choose one
// and measures the room along it. straight_root hands out the root of that joint, while
// build_straight goes on to the extent and the body. Flat faces are carried in their place in the
// assembly, so that the tests come down to heights above a plane or a root.
constexpr double exact = 1e-8; // metres; what lies farther apart, but not clearly so, takes the long way

// Faces nearer to each other than this are not taken to lie apart, and a leg shorter than this is
// refused.
double clear(const Task& task) { return 10 * task.tol; }

struct Side { // of the border of a flat face
    Point3 start, end;
    double bulge; // so far may it bend away from the line between them; metres
    bool is_end;  // of the plate; else another picked face goes on there
};
struct FlatFace {
    tag_t face;
    Vector3 normal; // looks into the weld
    std::vector<Side> border;
};
// Without `flat` the face is not planar: it can be ruled out as a neighbour, but a pair with it
// never yields a contact.
struct PickedFace {
    BV_ENTITY_t entity;
    Matrix4 place;
    Box3 box; // in its place
    std::optional<FlatFace> flat{};
};

// None when the weld is not for this way.
std::vector<PickedFace> picked_faces(const Task& task, int side) {
    // An empty list is the refusal. No contact can come of it, so straight_joint gives nothing
    // either.
    std::vector<PickedFace> faces;
    if (task.is_extended(side)) return {};
    const std::vector<SC_entity>& picked = task.faces[side];
    for (const auto& [picked_face, xform] : picked) {
        const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(picked_face);
        // One picked thing that is no face refuses the whole side; skipping it would weld less
        // than was picked.
        if (BV_ENTITY_ask_class(face) != BV_CLASS::face) return {};
        const Matrix4 place = XFORM_ask_place(xform);
        PickedFace& f = faces.emplace_back(face, place, MovedBox(BV_TOPOL_find_box(face), place));
        if (!BVP_FACE_is_planar(face)) continue;
        f.flat = {picked_face, {}, {}};
        std::vector<Side>& border = f.flat->border;
        for (const BV_ENTITY_t e : BV_FACE_ask_edges(face)) {
            // An edge shared with another picked face does not end the plate. free_stretch refuses
            // when such an edge crosses the strip under the weld.
            const bool is_end = std::ranges::none_of(BV_EDGE_ask_faces(e), [&](BV_ENTITY_t f) {
                return f != face && std::ranges::count(picked, pxlook(f), &SC_entity::entity) > 0;
            });
            if (BV_ENTITY_ask_class(Owned(BVP_EDGE_ask_curve(e))) == BV_CLASS::line) {
                const auto [start, end] = BV_EDGE_ask_vertices(e);
                border.push_back({BVP_VERTEX_ask_coords(start), BVP_VERTEX_ask_coords(end), 0, is_end});
                continue;
            }
            // A bent edge becomes a chain of chords that carry a tenth of the shorter leg as play:
            // 0.5 mm for legs of 5 and 8 mm. Later tests widen or tighten their bounds by it.
            const double bulge = task.shorter_leg() / 10;
            const CurveEvaluator round(e);
            std::vector<Point3> points = each(round.sample({.chord = bulge}), &CurveSample::point);
            // The end of the curve is added so that the chain reaches the next edge of the border.
            points.push_back(round.at(round.last()).point);
            for (std::size_t i = 1; i < points.size(); ++i) border.push_back({points[i - 1], points[i], bulge, is_end});
        }
        // The kernel gives points and normals in the body's own space. From here on border and
        // normal are both in place, and faces of different parts can be compared.
        for (Side& s : border) s.start = Math::apply(place, s.start), s.end = Math::apply(place, s.end);
        const Vector3 normal = Math::apply(place, BVP_FACE_GetMidFaceNormal(face).normal);
        // The flag turns the normal to the other side of the plate. The directions of the legs and
        // the start of the root follow from it.
        f.flat->normal = task.set[side]->direction_flag ? -normal : normal;
    }
    return faces;
}

// A pair for which this holds is dropped by contacts_between, so it may be true only for a clear
// gap. For two flats, false does not yet mean that they meet; contact_between settles that.
bool lie_apart(const PickedFace& first, const PickedFace& second, double clear) {
    if (!first.flat || !second.flat) {
        // Each face is made into a sheet of its own and that is moved, so the measurement sees
        // where it lies in the assembly.
        const auto placed = [](const PickedFace& f) {
            OwnedList sheet(BV_FACE_make_sheet_bodies(BV_list{f.entity}));
            BV_BODY_transform(sheet.get()[0], Owned(BV_TRANSF_create(f.place)));
            return sheet;
        };
        // Both lists are temporaries that live to the end of this expression, so the sheets
        // outlast the measurement. No result within `clear` means apart.
        return !BV_range(placed(first).get(), placed(second).get(), {clear});
    }
    const FlatFace &a = *first.flat, &b = *second.flat; // all of one lies on one side of the other's plane
    const auto all_lie = [&](const FlatFace& face, const FlatFace& plane, int above) {
        return std::ranges::all_of(face.border, [&](const Side& s) {
            // Any point of the border fixes the plane. With `clear` at 0.1 mm and a bulge of 0.5
            // mm, a side must stand more than 0.6 mm off it.
            const Point3& on = plane.border[0].start;
            return above * dot(s.start - on, plane.normal) > clear + s.bulge;
        });
    };
    return all_lie(a, b, 1) || all_lie(a, b, -1) || all_lie(b, a, 1) || all_lie(b, a, -1);
}

// Ahead of a place. A round face counts along its axis only, as its border lies outermost there.
bool lies_beyond(const PickedFace& face, const Point3& p, const Vector3& ahead) {
    // A straight side may lag by `exact`; a bent one must be ahead by its bulge, as the curve may
    // come back that far.
    const auto is_beyond = [&](const Point3& q, double play) { return dot(q - p, ahead) >= play - exact; };
    if (face.flat)
        return std::ranges::all_of(face.flat->border, [&](const Side& s) { return is_beyond(s.start, s.bulge); });
    const auto axis = BV_FACE_ask_axis(face.entity);
    // The absolute value lets the axis point either way. An axis that leans from `ahead` gives no
    // answer, which counts as not beyond.
    if (!axis || std::abs(dot(Math::apply(face.place, axis->direction), ahead)) < 1 - 1e-9) return false;
    return std::ranges::all_of(BV_FACE_ask_edges(face.entity), [&](BV_ENTITY_t e) {
        return std::ranges::all_of(CurveEvaluator(e).equal_points(5),
                                   [&](const Point3& q) { return is_beyond(Math::apply(face.place, q), 0); });
    });
}
// A rounding leads away from the flat beside it, down and onwards. What stays above that flat, or beside it, meets the
// rounding in their common edge at most, where the flat ends.
bool leads_away(const PickedFace& rounding, const std::vector<PickedFace>& own, const PickedFace& other) {
    if (rounding.flat || !BV_FACE_ask_axis(rounding.entity)) return false;
    // One flat of the same plate is enough. The common edge must be smooth, the other face must
    // lie wholly above that edge or wholly on the flat's side of it, and the rounding wholly
    // behind it in both directions.
    return std::ranges::any_of(own, [&](const PickedFace& f) {
        if (!f.flat) return false;
        return std::ranges::any_of(BVP_FACE_ask_common_edges(f.entity, rounding.entity), [&](BV_ENTITY_t e) {
            const Point3 p = BVP_EDGE_get_mid_point(e), at = Math::apply(f.place, p);
            const Vector3 up = f.flat->normal, in = Math::apply(f.place, IntoFace(e, f.entity, p));
            const auto is_behind = [&](BV_ENTITY_t side) {
                return std::ranges::all_of(BV_EDGE_ask_vertices(side), [&](BV_ENTITY_t corner) {
                    const Vector3 v = Math::apply(f.place, BVP_VERTEX_ask_coords(corner)) - at;
                    // The greater of the two heights decides. A corner 5 down and 5 outwards from
                    // the edge gives -5 and passes; a rounding that climbs by 5 gives 5 and fails,
                    // since it could meet the other plate.
                    return std::max(dot(v, up), dot(v, in)) < exact;
                });
            };
            return BV_EDGE_is_smooth(e, 4e-5) && (lies_beyond(other, at, up) || lies_beyond(other, at, in)) &&
                   std::ranges::all_of(BV_FACE_ask_edges(rounding.entity), is_behind);
        });
    });
}

using PickedPlates = std::array<std::vector<PickedFace>, 2>;

// Points into the picked faces held by straight_joint, which must outlive it.
struct Contact {
    std::array<const FlatFace*, 2> faces;
    StraightRoot root;

    // Measured to the piece, not to the endless line: a point in line with the root but 30 past
    // its end is 30 away.
    double away(const Point3& p) const {
        return distance(p, root.at(std::clamp(dot(p - root.start, root.along), 0., root.length)));
    }
};

// Where the line passes from one side of the border to the other right above the root: there the face begins and ends.
struct Crossing {
    double at;
    bool is_sure; // else the border is round there, or runs along the line
};
// Gives the crossings in order along the line. The border is closed, so they pair up: the face is
// there from the first to the second, from the third to the fourth.
std::vector<Crossing> crossings(const FlatFace& face, const StraightRoot& line, int side) {
    std::vector<Crossing> all;
    for (const auto& [start, end, bulge, is_end] : face.border) {
        const auto height = [&](const Point3& p) { return dot(p - line.start, line.up[side]); };
        const double a = height(start), b = height(end);
        // A corner on the line counts as below it. Two sides that rise from it give two crossings
        // and two that fall give none, so the count stays even.
        if ((a > exact) == (b > exact)) continue;
        // Heights of -2 and 6 give a share of 0.25. The clamp catches a start that lies within
        // `exact` above the line, where the share would turn negative.
        const double share = std::clamp(a / (a - b), 0., 1.);
        // On a side that climbs less than 1 in 1000 a tiny error in height moves the crossing far,
        // so it is not sure.
        all.push_back({dot(start + (end - start) * share - line.start, line.along),
                       bulge == 0 && std::abs(a - b) > 1e-3 * distance(start, end)});
    }
    std::ranges::sort(all, {}, &Crossing::at);
    return all;
}
// What the border leaves of the strip between the root and the toe. None: it is not one piece, or goes on elsewhere.
std::optional<Stretch> free_stretch(const FlatFace& face, const StraightRoot& root, int side, double leg) {
    std::vector<Stretch> taken;
    for (const Side& s : face.border) {
        const auto height = [&](const Point3& p) { return dot(p - root.start, root.up[side]); };
        // The strip begins just above the root, so the edge along the root does not block it. With
        // a leg of 8 and a bulge of 0.5, a chord counts between about -0.5 and 8.5.
        const double low = exact - s.bulge, high = leg + s.bulge, a = height(s.start), b = height(s.end);
        if (std::max(a, b) <= low || std::min(a, b) >= high) continue;
        // Clips one end of the side to the strip and gives its place along the root. A side from
        // height 2 at 40 to height 12 at 60, under a leg of 8, is cut at a share of 0.6 and takes
        // 40 to 52. A level side has no slope to divide by and keeps its own ends.
        const auto along = [&](double at_height, double else_at) {
            const double share = a == b ? else_at : (std::clamp(at_height, low, high) - a) / (b - a);
            return dot(s.start + (s.end - s.start) * share - root.start, root.along);
        };
        const auto [from, to] = std::minmax({along(a, 0), along(b, 1)});
        // A square end of the plate stands right at the end of the root and takes nothing from it.
        if (to <= exact - s.bulge || from >= root.length - exact + s.bulge) continue;
        if (s.bulge > 0 || !s.is_end) return {};
        taken.push_back({from, to});
    }
    // Of a root of 100, a side that takes -5 to 12 leaves one piece from 12 on; one that takes 40
    // to 52 leaves two, and the weld is refused.
    const std::vector<Stretch> left = without({0, root.length}, taken);
    return left.size() == 1 ? std::optional(left[0]) : std::nullopt;
}

// None: they do not meet in one clean line.
std::optional<Contact> contact_between(const Task& task, const FlatFace& first, const FlatFace& second) {
    const Vector3 &a = first.normal, &b = second.normal;
    Vector3 along = cross(a, b);
    if (VEC3_unitize(along) < 0.5) return {}; // flatter than 30 degrees
    // The plates alone settle which end is the start, whichever side of them looks into the weld.
    if ((task.set[0]->direction_flag != task.set[1]->direction_flag) == task.record.start_vector_flag) along = -along;
    // Each lies in its own face, square to the root, and points to where the other normal looks.
    // For normals z and x these are x and z.
    std::array up{b - a * dot(a, b), a - b * dot(a, b)};
    for (Vector3& v : up) VEC3_unitize(v);
    const Point3 on_first = first.border[0].start, on_second = second.border[0].start;
    // Slides from a point of the first face along its leg direction into the second plane. The
    // divisor is the sine of the angle between the normals, at least 0.5 after the check above.
    // The length stays 0 until the borders have settled it.
    StraightRoot root{on_first - up[0] * (dot(on_first - on_second, b) / dot(up[0], b)), along, 0, up};

    const std::array ends{crossings(first, root, 0), crossings(second, root, 1)};
    std::optional<std::array<Crossing, 2>> found;
    for (std::size_t i = 1; i < ends[0].size(); i += 2)
        for (std::size_t k = 1; k < ends[1].size(); k += 2) {
            // The later start and the earlier end bound the overlap: 0 to 50 and 20 to 80 give 20
            // to 50. The whole crossing is kept, as is_sure must come from the one that decides.
            const Crossing from = std::ranges::max(ends[0][i - 1], ends[1][k - 1], {}, &Crossing::at),
                           to = std::ranges::min(ends[0][i], ends[1][k], {}, &Crossing::at);
            if (to.at - from.at < exact) continue;
            // A second overlap means a gap in one of the faces, and one root cannot stand for both
            // pieces.
            if (found) return {};
            found = {from, to};
        }
    if (!found) return {};
    const auto [from, to] = *found;
    root.start = root.at(from.at);
    root.length = to.at - from.at;
    if (!from.is_sure || !to.is_sure || root.length < task.longer_leg()) return {};
    return Contact{{&first, &second}, root};
}

// Spans a body between the root and toes at `from` and the same at `to`, and names the plate faces
// on which it lies.
Owned wedge(const Task& task, const std::array<tag_t, 2>& plates, const StraightRoot& root, double from, double to) {
    const auto corners = [&](double along) {
        const Section s = root.section(task, root.at(along));
        return std::array{s.root, s.toe[0], s.toe[1]};
    };
    return body_between(task, {{corners(from), corners(to), root.along, {}, {plates[0], plates[1]}}}, false,
                        {{0, 0, 1, {plates[0]}}, {1, 0, 1, {plates[1]}}});
}

// All lines in which the plates meet, in the order of their faces. None when they also meet in another way.
std::vector<Contact> contacts_between(const Task& task, const PickedPlates& faces) {
    std::vector<Contact> all;
    for (const PickedFace& first : faces[0])
        for (const PickedFace& second : faces[1]) {
            if (squared_gap(first.box, second.box) > clear(task) * clear(task)) continue;
            // These pairs add no contact and are passed over. Any pair that is left must meet in a
            // straight line, or the whole joint is refused.
            if (leads_away(first, faces[0], second) || leads_away(second, faces[1], first) ||
                lie_apart(first, second, clear(task)))
                continue;
            const auto contact =
                first.flat && second.flat ? contact_between(task, *first.flat, *second.flat) : std::nullopt;
            // A new line with an end this close to an earlier one meets it in a corner, which a
            // single straight wedge cannot fill. It reads `contact`, so it may run only after the
            // test for none.
            const auto goes_on = [&](const Contact& c) {
                return std::min(c.away(contact->root.start), c.away(contact->root.at(contact->root.length))) <
                       clear(task);
            };
            if (!contact || std::ranges::any_of(all, goes_on)) return {};
            all.push_back(*contact);
        }
    return all;
}

// Keeps the tags of the faces instead of the pointers in Contact, as the picked faces are gone
// once straight_joint returns.
struct StraightJoint {
    std::array<tag_t, 2> faces;
    StraightRoot root;
    Stretch room; // of the root, where both plates are wide enough
    Path path;
    Surrounded surrounded;
};
Path path_along(const StraightRoot& root) {
    const Owned endless(BV_LINE_create(root.start, root.along)), line(BV_CURVE_trim(endless, {0, root.length}));
    return {.edges = {Rail(CurveEvaluator(line.get()))}, .entities = {BV_ENTITY_null}, .corner_before = {false}};
}
std::optional<Stretch> room_along(const Task& task, const Contact& c) {
    Stretch room{0, c.root.length};
    for (const int side : {0, 1}) {
        const auto left_by = [&](double leg) { return free_stretch(*c.faces[side], c.root, side, leg); };
        // Measures the strip for the leg itself and a little below and above it. A border that
        // climbs 1 in 1 at one end changes the room by 2 * near; one flatter than 1 in 20 changes
        // it by more than 40, and then the ends would hang on a hair.
        const double leg = task.leg(side), near = clear(task);
        const auto free = left_by(leg), shorter = left_by(leg - near), longer = left_by(leg + near);
        if (!free || !shorter || !longer) return {};
        if (shorter->length() - longer->length() > 40 * near) return {}; // a border runs along the toe
        room = {std::max(room.from, free->from), std::min(room.to, free->to)};
    }
    return room;
}
std::optional<StraightJoint> straight_joint(const Task& task) {
    if (task.record.throat_toggle || !IsStraight(task.record.contour_type) || task.shorter_leg() < clear(task))
        return {};
    const PickedPlates faces{picked_faces(task, 0), picked_faces(task, 1)};
    for (const std::vector<PickedFace>& plate : faces) {
        if (plate.size() == 1) continue;
        // Several faces of one plate must hang together over common edges.
        BV_list all = each(plate, &PickedFace::entity);
        const auto touch = [](BV_ENTITY_t a, BV_ENTITY_t b) { return !BVP_FACE_ask_common_edges(a, b).empty(); };
        if (task.is_sharpened || connected_groups(all, touch).size() != 1) return {}; // broken edges may give way
    }
    const std::vector<Contact> contacts = contacts_between(task, faces);
    // Several lines leave a choice that only a seed face can settle; with a path length already
    // stored they are refused as well.
    if (contacts.empty() || (contacts.size() > 1 && (!task.set[0]->seed_face || task.record.stored_path_length)))
        return {};
    std::vector<RootLine> lines;
    for (const Contact& c : contacts)
        lines.push_back(
            {{c.faces[0]->face, c.faces[1]->face}, c.root.length, [&c](const Point3& p) { return c.away(p); }});
    // The index holds for `contacts` too, as both lists are in the same order.
    const std::size_t picked = picked_line(task, lines);
    Path path = path_along(contacts[picked].root);
    for (const Contact& c : contacts)
        if (&c != &contacts[picked]) path.elsewhere.push_back(path_along(c.root));
    path.is_picked_twice = lines[picked].away(task.seed(1)) <= reach_of_pick(task, 1);

    const auto beside = [&](const Point3& p) -> const Contact& {
        return *std::ranges::min_element(contacts, {}, [&](const Contact& c) { return c.away(p); });
    };
    const auto section_at = [&](const Rail& whole, double share) {
        const Point3 p = whole.at_share(share);
        return beside(p).root.section(task, p);
    };
    Surrounded surrounded = end_at_neighbours(task, section_at, path);
    // The root is read back from the path, so that it agrees with what end_at_neighbours has left
    // of it. Only then is the room measured.
    Contact own = beside(path.edges[0].at_share(0.5));
    own.root.start = path.edges[0].start();
    own.root.length = path.length();
    const auto room = room_along(task, own);
    // Legs of 5 and 8 need a room of 10, legs of 5 and 12 one of 12.
    if (!room || room->length() < std::max(2 * task.shorter_leg(), task.longer_leg())) return {};
    return StraightJoint{
        {own.faces[0]->face, own.faces[1]->face}, own.root, *room, std::move(path), std::move(surrounded)};
}
} // namespace

// Goes through the whole test of the joint. A root here does not promise a body, since
// build_straight may still find the extent too short.
std::optional<StraightRoot> straight_root(const Task& task) {
    const auto joint = straight_joint(task);
    return joint ? std::optional(joint->root) : std::nullopt;
}

std::optional<Built> build_straight(const Task& task) {
    auto joint = straight_joint(task);
    if (!joint) return {};
    const StraightRoot& root = joint->root;
    const Path& path = joint->path;
    // Of the pieces that are still open within the room the first is built. The others are noted
    // in `surrounded`, which has to happen before Built copies it.
    const std::vector<Extent> open = open_in(task, path, ask_extent(task, path, joint->room), joint->surrounded.filled);
    for (std::size_t i = 1; i < open.size(); ++i)
        joint->surrounded.others.push_back(path.part(open[i].from, open[i].to).places());
    const Extent& extent = open[0];
    const auto [least, most] = joint->room;
    // An end within the tolerance snaps to the end of the root, then the room limits it. For a
    // root of 100, a tolerance of 0.01 and room from 3 on, 0.005 to 99.995 becomes 3 to 100.
    const double from = std::max(extent.from <= task.tol ? 0 : extent.from, least),
                 to = std::min(extent.to >= root.length - task.tol ? root.length : extent.to, most);
    if (to - from < task.shorter_leg()) return {};
    return Built{.body = wedge(task, joint->faces, root, from, to),
                 .path_length = root.length,
                 .asked_for = extent.to - extent.from,
                 .length = to - from,
                 .middle = root.at((from + to) / 2),
                 .surrounded = joint->surrounded,
                 .throat = throat_of(root.section(task, path.edges[0].at_share(0.5))),
                 .bare = left_bare(task, extent, path, {from, to})};
}
} // namespace KYR::Weld::Fillet
