// The short way to the welds of which a steel frame is full: a straight root between two flat faces, with room on all
// sides. Their corners follow from the ends of the root and the legs; nothing is cut or sewn.
#include "host/builder/sc_collector.h"
#include "host/kernel/polyhedron.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include "weld/base/geometry/section.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/origin.h"
#include "weld/kinds/fillet/surface.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
constexpr double exact = 1e-8; // metres; what lies farther apart, but not clearly so, takes the long way

struct FaceBorder { // one side of a face
    Point3 point;
    Vector3 inwards; // within the face; unit
    double depth(const Point3& p) const { return dot(p - point, inwards); }
};
struct FlatPlate {
    tag_t face;
    Vector3 normal; // looks into the weld
    std::vector<FaceBorder> borders;
};

// None when it is more than one convex face with straight sides, which has no hole either.
std::optional<FlatPlate> flat_plate(const Task& task, int side) {
    const auto* picked = OM::find_as<SC_collector>(task.set[side]->collector);
    const std::vector<SC_entity> faces = picked ? picked->AskEntities() : std::vector<SC_entity>{};
    if (faces.size() != 1 || task.is_extended(side)) return {};
    const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(faces[0].entity);
    if (BV_ENTITY_ask_class(face) != BV_CLASS::face || !BVP_FACE_is_planar(face)) return {};

    const Matrix4 place = XFORM_ask_place(faces[0].xform);
    std::vector<std::array<Point3, 2>> sides;
    Vector3 sum;
    for (const BV_ENTITY_t e : BV_FACE_ask_edges(face)) {
        if (BV_ENTITY_ask_class(Owned(BVP_EDGE_ask_curve(e))) != BV_CLASS::line) return {};
        const auto [start, end] = BV_EDGE_ask_vertices(e);
        sides.push_back(
            {Math::apply(place, BVP_VERTEX_ask_coords(start)), Math::apply(place, BVP_VERTEX_ask_coords(end))});
        sum = sum + (middle(sides.back()[0], sides.back()[1]) - Point3{});
    }
    const Point3 within = Point3{} + sum / static_cast<double>(sides.size());
    const Vector3 normal = Math::apply(place, BVP_FACE_evaluate_normal(face, sides[0][0]));
    FlatPlate plate{faces[0].entity, task.set[side]->direction_flag ? -normal : normal, {}};
    for (const auto& [start, end] : sides) {
        Vector3 inwards = cross(normal, end - start);
        VEC3_unitize(inwards);
        if (dot(within - start, inwards) < 0) inwards = -inwards;
        plate.borders.push_back({start, inwards});
    }
    const bool is_convex = std::ranges::all_of(plate.borders, [&](const FaceBorder& b) {
        return std::ranges::all_of(sides,
                                   [&](const auto& s) { return b.depth(s[0]) > -exact && b.depth(s[1]) > -exact; });
    });
    return is_convex ? std::optional(plate) : std::nullopt;
}

std::optional<StraightRoot> root_between(const Task& task, const std::array<FlatPlate, 2>& plates) {
    const Vector3 &a = plates[0].normal, &b = plates[1].normal;
    Vector3 along = cross(a, b);
    if (VEC3_unitize(along) < 0.5) return {}; // flatter than 30 degrees
    // The plates alone settle which end is the start, whichever side of them looks into the weld.
    if ((task.set[0]->direction_flag != task.set[1]->direction_flag) == task.record.start_vector_flag) along = -along;
    std::array up{b - a * dot(a, b), a - b * dot(a, b)};
    for (Vector3& v : up) VEC3_unitize(v);

    const Point3 on_first = plates[0].borders[0].point, on_second = plates[1].borders[0].point;
    const Point3 p = on_first - up[0] * (dot(on_first - on_second, b) / dot(up[0], b));
    double from = -HUGE_VAL, to = HUGE_VAL;
    for (const FlatPlate& plate : plates)
        for (const FaceBorder& border : plate.borders) {
            const double slope = dot(along, border.inwards), depth = border.depth(p);
            if (std::abs(slope) < 1e-9) continue;
            if (std::abs(slope) < 1e-3) return {};
            (slope > 0 ? from : to) = slope > 0 ? std::max(from, -depth / slope) : std::min(to, -depth / slope);
        }
    if (to - from < task.longer_leg()) return {};
    return StraightRoot{p + along * from, along, to - from, up};
}

// The strip between the root and the toe lies on the plate, and the toe on its border or well before.
bool has_room(const Task& task, const FlatPlate& plate, const StraightRoot& root, int side) {
    const double clear = 10 * task.tol;
    const Vector3 across = root.up[side] * task.leg(side), whole = root.along * root.length;
    if (task.leg(side) < clear) return false;
    return std::ranges::all_of(plate.borders, [&](const FaceBorder& b) {
        const double behind = std::min(b.depth(root.start), b.depth(root.start + whole));
        const auto [toe, other] = std::minmax({b.depth(root.start + across), b.depth(root.start + across + whole)});
        const bool hardly_reaches_it = dot(root.up[side], b.inwards) < -0.7 && toe > exact && toe < clear;
        return std::min(behind, toe) >= -exact && other > exact && !hardly_reaches_it;
    });
}

Owned wedge(const Task& task, const std::array<FlatPlate, 2>& plates, const StraightRoot& root, double from,
            double to) {
    std::vector<Point3> corners; // root, first toe and second toe; at the start, then at the end
    for (const double along : {from, to}) {
        const Section s = root.section(task, root.at(along));
        corners.insert(corners.end(), {s.root, s.toe[0], s.toe[1]});
    }
    enum Part { on_first, on_second, own, start, end };
    // The outline of the weld's own face begins with a side along the weld, as do the parameters of its surface.
    std::array<BV_polygon, 5> outlines{{{{0, 1, 4, 3}}, {{0, 3, 5, 2}}, {{2, 5, 4, 1}}, {{0, 2, 1}}, {{3, 4, 5}}}};
    // Journals name faces by their places: these are the ones that cutting and sewing would leave.
    std::vector<Part> order{start, own, end};
    const bool is_mirrored = dot(cross(root.up[0], root.up[1]), root.along) < 0;
    if (is_mirrored)
        for (BV_polygon& outline : outlines) std::ranges::reverse(outline[0]);
    if (is_mirrored != task.set[0]->direction_flag) std::ranges::reverse(order);
    order.insert(task.set[1]->direction_flag ? order.begin() : order.end(), on_second);
    order.insert(order.begin(), on_first);
    std::vector<BV_polygon> sides;
    for (const Part part : order) sides.push_back(outlines[part]);
    Owned body(BV_BODY_create_solid_polyhedron(corners, sides));

    std::array<BV_ENTITY_t, 5> face;
    for (std::size_t i = 0; i < order.size(); ++i) face[order[i]] = BV_BODY_ask_faces(body)[i];
    for (const int side : {0, 1}) {
        write_side(face[side], side);
        write_origins(face[side], {&plates[side].face, 1});
    }
    describe(face[own], std::array{plates[0].face, plates[1].face}, FILLWELD_face_type_t::weld);
    describe_end(task, face[start], WhichEnd::start);
    describe_end(task, face[end], WhichEnd::end);
    return body;
}

struct StraightJoint {
    std::array<FlatPlate, 2> plates;
    StraightRoot root;
    Path path;
    Surrounded surrounded;
};
std::optional<StraightJoint> straight_joint(const Task& task) {
    if (task.record.throat_toggle || !IsStraight(task.record.contour_type)) return {};
    const auto first = flat_plate(task, 0), second = first ? flat_plate(task, 1) : std::nullopt;
    if (!second) return {};
    const std::array plates{*first, *second};
    auto root = root_between(task, plates);
    if (!root || !has_room(task, plates[0], *root, 0) || !has_room(task, plates[1], *root, 1)) return {};
    const Owned endless(BV_LINE_create(root->start, root->along)), line(BV_CURVE_trim(endless, {0, root->length}));
    Path path{.edges = {Rail(CurveEvaluator(line.get()))}, .entities = {BV_ENTITY_null}, .corner_before = {false}};
    const auto section_at = [&](const Rail& whole, double share) { return root->section(task, whole.at_share(share)); };
    Surrounded surrounded = end_at_neighbours(task, section_at, path);
    root->start = path.edges[0].start();
    root->length = path.length();
    return StraightJoint{plates, *root, std::move(path), std::move(surrounded)};
}
} // namespace

std::optional<StraightRoot> straight_root(const Task& task) {
    const auto joint = straight_joint(task);
    return joint ? std::optional(joint->root) : std::nullopt;
}

std::optional<Built> build_straight(const Task& task) {
    auto joint = straight_joint(task);
    if (!joint) return {};
    const StraightRoot& root = joint->root;
    const Path& path = joint->path;
    const std::vector<Extent> open = open_in(task, path, ask_extent(task, path), joint->surrounded.filled);
    for (std::size_t i = 1; i < open.size(); ++i)
        joint->surrounded.others.push_back(path.part(open[i].from, open[i].to).places());
    const Extent& extent = open[0];
    const double from = extent.from <= task.tol ? 0 : extent.from,
                 to = extent.to >= root.length - task.tol ? root.length : extent.to;
    return Built{wedge(task, joint->plates, root, from, to),
                 root.length,
                 extent.to - extent.from,
                 to - from,
                 root.at((from + to) / 2),
                 joint->surrounded,
                 throat_of(root.section(task, path.edges[0].at_share(0.5)))};
}
} // namespace KYR::Weld::Fillet
