// The outline of a hole, and the wall that its edges lie on.
#include "weld/kinds/plugslot/hole.h"
#include "host/feature/links.h"
#include "host/geometry/border.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/xform.h"
#include "weld/base/feature/links.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/plugslot/faults.h"
#include <algorithm>

namespace KYR::Weld::Plug {
// Starts from the picked edges of a hole, samples points along them, and works out from the faces
// beside those edges which way the hole runs and how deep it is. OutlineOf comes first: its points
// give the fitted normal, which WallOf needs to tell a wall from a face that runs along the plate.
// DepthOf chains these steps and then measures against both plates. HolesIn goes the other way,
// from the faces of a plate to the edges round its holes. Nothing is kept between calls.
std::optional<Vector3> Outline::normal() const {
    const auto plane = LSFIT_plane_to_points(points);
    return plane ? std::optional(plane->normal) : std::nullopt;
}

// The steps between tops of several heights: each rises from one of them to the edge of another.
static BV_list steps_between(const BV_list& tops) {
    // Tops at heights 0 and 5 show the rule: the face between them goes up from the lower one,
    // which sets [1], and down from the upper one, which sets [0]. The wall of a plain hole only
    // goes down from its top, so it sets [0] alone and is left out.
    std::map<BV_ENTITY_t, std::array<bool, 2>> found; // whether it ends at a top, and whether it rises from one
    for (const BV_ENTITY_t top : tops)
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(top))
            for (const BV_ENTITY_t beside : BV_EDGE_ask_faces(edge)) {
                const Point3 p = BVP_EDGE_get_mid_point(edge);
                // The faces of an edge include the top itself, and no top may be taken for a step.
                if (!std::ranges::count(tops, beside))
                    found[beside][dot(IntoFace(edge, beside, p), BVP_FACE_evaluate_normal(top, p)) > 0.1] = true;
            }
    BV_list steps;
    for (const auto& [face, meets] : found)
        if (meets[0] && meets[1]) steps.push_back(face);
    return steps;
}
std::vector<tag_list> HolesIn(const SC_collector& collector) {
    std::map<std::pair<tag_t, tag_t>, BV_list> picked; // of each body, as a component shows it
    // The xform is part of the key, since one body placed twice in the assembly makes two plates
    // whose faces must not be mixed.
    for (const auto& [face, xform] : collector.AskEntities())
        picked[{ES_solid_ask_body(face), xform}].push_back(PX_ask_ptag_of_ky_eid(face));
    std::vector<tag_list> holes;
    for (auto& [plate, faces] : picked) {
        // Tops of different heights share no edge, so the step between them is added to link them
        // before holes are sought. The steps come as a list of their own, so faces may grow here.
        std::ranges::copy(steps_between(faces), std::back_inserter(faces));
        for (const BV_list& hole : Join::HolesIn(faces)) {
            holes.emplace_back();
            for (const BV_ENTITY_t edge : hole) holes.back().push_back(ShownThrough(plate.second, pxlook(edge)));
        }
    }
    return holes;
}

Outline OutlineOf(const SC_section* section) {
    const std::vector<SC_loop> loops = section ? section->AskLoops().all : std::vector<SC_loop>{};
    // A null section ends here too, as it yields no loops.
    if (loops.empty() || loops[0].IsPoint())
        ERROR_raise(Fault::no_hole_over_plate, "The outline of the hole is missing");
    const CurveEvaluator& course = loops[0].AskCourse();
    const double to_kernel = scale_of(section->ask_part()).to_kernel;
    Outline outline{OwnedList(course.curves(course.first(), course.last())), loops[0].IsClosed(), {}};
    // The ends are in units of the part and the curves in those of the kernel, hence the factor.
    // The line runs from the end back to the start, to keep the curves one behind the other;
    // closed stays false.
    if (const CurveEnds e = course.ends(); !outline.closed)
        outline.curves.add(BVP_BCURVE_create_line_segment(e.end * to_kernel, e.start * to_kernel));
    constexpr int samples = 8;
    for (const BV_ENTITY_t curve : outline.curves.get()) {
        const auto [low, high] = BV_CURVE_ask_interval(curve);
        // Takes the middle of eight equal shares, so an interval from 0 to 8 is read at 0.5, 1.5
        // and so on to 7.5. A corner that two curves share is thus not taken twice. Every curve
        // must give the same number of points, in order: pieces_of divides them evenly among the
        // curves.
        for (int i = 0; i < samples; ++i)
            outline.points.push_back(BV_CURVE_eval_with_tangent(curve, low + (high - low) * (i + 0.5) / samples).point);
    }
    return outline;
}

bool HasLostAnEdge(const SC_section& section) {
    return std::ranges::any_of(section.AskRules(), [](const SC_rule& rule) {
        // One lost edge is enough. The finder update asks this so as not to take a gap left by a
        // lost edge for an outline that was picked open.
        const auto is_lost = [](tag_t edge) { return FREF_ask_lost(edge) != Lost::no; };
        return rule.type == SC_rule_type::Edges && std::ranges::any_of(rule.seeds, is_lost);
    });
}

// ---- the wall -----------------------------------------------------------------------------------------------------

namespace {
struct PlacedEdge {
    BV_ENTITY_t edge;
    Matrix4 place; // from its part to that of the section
    Vector3 turned(const Vector3& v) const {
        // Made a unit vector again, because leads_through compares a cosine and between_corners
        // adds directions of equal weight.
        const Vector3 t = apply(place, v);
        return t / length(t);
    }
};

std::vector<PlacedEdge> edges_behind(const SC_section& section) {
    const auto is_edge = [](tag_t t) { return t && BV_ENTITY_ask_class(PX_ask_ptag_of_ky_eid(t)) == BV_CLASS::edge; };
    std::vector<PlacedEdge> edges;
    for (const auto& [entity, xform] : section.AskEntities()) {
        const auto* link = parms_of<LinkedGeometryParms>(MOD_UI_ask_frec_of_disp_entity(entity));
        // The faces beside the source edge are what the search for a wall needs, so a link is
        // followed as long as it still holds. Otherwise, or if its source is no edge, the entity
        // itself is tried, and dropped if it is no edge either.
        const bool follows = link && link->GetAssociative() && !link->IsBroken() && link->IsLoaded();
        if (const tag_t source = follows ? link->MapToSource(entity) : 0; is_edge(source))
            edges.push_back({PX_ask_ptag_of_ky_eid(source),
                             concat_matrices(XFORM_ask_xform(xform), XFORM_ask_xform(link->GetXform().tag))});
        else if (is_edge(entity))
            edges.push_back({PX_ask_ptag_of_ky_eid(entity), XFORM_ask_xform(xform)});
    }
    return edges;
}

// What runs along the plate is no wall, such as the face of a tube that has the hole.
bool leads_through(const Vector3& direction, const Vector3& across) { return std::abs(dot(direction, across)) > 0.2; }

std::optional<Wall> narrowest_cylinder(std::span<const PlacedEdge> edges, const Vector3& across) {
    std::optional<Wall> wall;
    double radius = 0;
    for (const PlacedEdge& e : edges)
        for (const BV_ENTITY_t face : BV_EDGE_ask_faces(e.edge)) {
            const BV_ENTITY_t surface = BV_FACE_ask_surf(face);
            if (BV_ENTITY_ask_class(surface) != BV_CLASS::cylinder) continue;
            const BV_round cylinder = BV_CYL_ask(surface);
            const Vector3 axis = e.turned(cylinder.axis);
            // A cosine above 0.2 admits axes up to about 78 degrees off the normal. Of radii 8, 5
            // and 5 the first 5 is kept.
            if (!leads_through(axis, across) || (wall && cylinder.radius >= radius)) continue;
            wall = Wall{axis};
            radius = cylinder.radius;
        }
    return wall;
}

// The edges that leave the outline at its corners. Those of a tapered hole lean different ways, so all of them count.
std::optional<Wall> between_corners(std::span<const PlacedEdge> edges, const Vector3& across) {
    Wall wall{{}, 0};
    for (const PlacedEdge& e : edges)
        for (const BV_ENTITY_t vertex : BV_EDGE_ask_vertices(e.edge))
            for (const BV_ENTITY_t side : BVP_VERTEX_ask_edges(vertex)) {
                // Edges of the outline also meet at its corners, but run round the hole and not
                // down it.
                if (std::ranges::count(edges, side, &PlacedEdge::edge) ||
                    std::ranges::none_of(BV_EDGE_ask_faces(side), BVP_FACE_is_planar)) // between pieces of a round wall
                    continue;
                const Vector3 along = e.turned(BVP_EDGE_EvalTangentAtPoint(side, BVP_VERTEX_ask_coords(vertex)));
                if (!leads_through(along, across)) continue;
                // Edges may run up or down, so they are turned to one side before they are added:
                // two up and two down would otherwise cancel out. The sideways leans of a regular
                // taper do cancel, which leaves its middle axis.
                wall.axis = wall.axis + (dot(along, across) > 0 ? along : -along);
                // The first edge that leads through gives the height; later ones only add to the
                // axis.
                if (!wall.height) wall.height = BVP_EDGE_GetLength(side);
            }
    VEC3_unitize(wall.axis);
    // A height of 0 means that no edge was found and the axis is still zero, so it must not be
    // handed on.
    return wall.height ? std::optional(wall) : std::nullopt;
}
} // namespace

std::optional<Wall> WallOf(const SC_section& section, const Outline& outline) {
    const std::vector<PlacedEdge> edges = edges_behind(section);
    const auto across = outline.normal();
    if (edges.empty() || !across) return {};
    // A cylinder goes before corner edges, and the plain normal comes last, with height 0.
    if (const auto wall = narrowest_cylinder(edges, *across)) return wall;
    return between_corners(edges, *across).value_or(Wall{*across});
}

double DepthOf(const SC_section& section, const SC_collector& top, const SC_collector& bottom) {
    const Outline outline = OutlineOf(&section);
    const auto wall = WallOf(section, outline);
    const PlacedFaces upper = PlaceFaces(&top), lower = PlaceFaces(&bottom);
    // points[0] exists, since OutlineOf raises when there is no outline.
    const auto above = BVP_FACE_closest_point(upper.faces(), outline.points[0]),
               below = BVP_FACE_closest_point(lower.faces(), outline.points[0]);
    // 0 stands for a depth that could not be measured.
    if (!wall || !above || !below) return 0;
    const double here = wall->height ? wall->height : distance(above->point, below->point);
    const BV_range_r anywhere = BV_range(above->face, below->face);
    // With wall edges 12 long and faces 10 apart at their closest, the depth is 10.
    return anywhere ? std::min(here, anywhere.distance) : here;
}
} // namespace KYR::Weld::Plug
