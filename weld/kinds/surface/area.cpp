// The area of a surface weld. Its loops are drawn on a sheet of the panel, one after the other, and each time the
// regions stay that belong to the weld. The curves of the weld are what is left of the loops as the border of that.
#include "host/geometry/faces.h"
#include "host/geometry/polygon.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/surface_axis.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/faults.h"
#include "weld/kinds/surface/construction.h"
#include "weld/kinds/surface/faults.h"
#include <algorithm>
#include <fmt/format.h>
#include <set>

namespace KYR::Weld::Surface {
namespace {
using Edges = std::set<BV_ENTITY_t>;

// The sheet itself is cut, so its faces are split from here on. The new edges come back as a set
// because the callers keep asking whether a given edge is a line.
Edges imprint(BV_ENTITY_t sheet, BV_span curves, double tolerance) {
    const BV_list edges =
        Attempt([&] { return BV_BODY_imprint_curves(sheet, curves, {.tolerance = tolerance}).edges; });
    return {edges.begin(), edges.end()};
}
// A border edge has a face on one side only, hence one fin.
bool is_border(BV_ENTITY_t edge) { return BV_EDGE_ask_fins(edge).size() == 1; }
// Such a line has the same face on both sides, for instance where it ends within that face, so it
// separates no regions.
bool divides_nothing(BV_ENTITY_t edge) { return BV_EDGE_ask_faces(edge).size() == 1 && !is_border(edge); }
double area_of(BV_span faces) { return BV_TOPOL_eval_mass_props(faces).amount; }

// The faces that one reaches from each other without crossing a line.
std::vector<BV_list> regions_of(BV_ENTITY_t sheet, const Edges& lines) {
    std::vector<BV_list> regions;
    // Shared by all the regions, so that each face goes into exactly one of them.
    std::set<BV_ENTITY_t> seen;
    for (const BV_ENTITY_t first : BV_BODY_ask_faces(sheet)) {
        if (!seen.insert(first).second) continue;
        // The region is also the queue of the search: it grows while it is walked, which is why
        // the loop below goes by index and not by iterator.
        BV_list& region = regions.emplace_back(1, first);
        for (std::size_t i = 0; i < region.size(); ++i)
            for (const BV_ENTITY_t edge : BV_FACE_ask_edges(region[i]))
                for (const BV_ENTITY_t face : lines.contains(edge) ? BV_list{} : BV_EDGE_ask_faces(edge))
                    if (seen.insert(face).second) region.push_back(face);
    }
    return regions;
}
bool has_edge(const BV_list& region, const auto& wanted) {
    return std::ranges::any_of(region,
                               [&](BV_ENTITY_t f) { return std::ranges::any_of(BV_FACE_ask_edges(f), wanted); });
}

// ---- within a loop ------------------------------------------------------------------------------------------------

// The boundary itself is asked, just beside each line, since its projection is open where it runs off the panel. Long
// lines count more than short ones.
bool lies_within(const BV_list& region, const Edges& lines, std::span<const Point3> boundary, const Panel& panel) {
    // A sum of signed lengths over the lines that bound the region: edges of length 5 and 2 whose
    // differences are 1 and -1 give 3, and the region counts as inside.
    double votes = 0;
    for (const BV_ENTITY_t face : region)
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(face)) {
            // Edges that are no lines only lead on to faces of the same region, and a line with
            // one face on both sides has no inner side to ask about.
            if (!lines.contains(edge) || divides_nothing(edge)) continue;
            const Owned along(BV_EDGE_curve_on_face(edge, face));
            const BV_point_on at = BV_CURVE_eval_with_tangent(along, BVP_CURVE_ask_middle_parameter(along));
            // With a panel direction, all edges are judged in that one view; without it, each is
            // judged along the normal of the face at its own middle.
            const Vector3 normal = BVP_FACE_evaluate_normal(face, at.point), view = panel.direction.value_or(normal);
            // The step is four times the larger of the two tolerances, to get clear of the line
            // before asking. It leads into the face only if the curve runs in the sense of this
            // face, so the curve must be taken from the edge and face together.
            const Vector3 inwards = cross(normal, at.tangent) * (4 * std::max(panel.tolerance, fine));
            votes += BVP_EDGE_GetLength(edge) * (turns_round(boundary, at.point + inwards, view) -
                                                 turns_round(boundary, at.point - inwards, view));
        }
    // A sum of about zero means that the boundary made no difference across the lines, and that is
    // not inside.
    return votes > panel.tolerance;
}

// A plate among others, or the panel within a tube that stands on it, may lie within the loop without a line on it.
bool is_enclosed(BV_ENTITY_t face, std::span<const Point3> boundary, const Panel& panel) {
    // One point speaks for the whole face. If none can be found, the face counts as not enclosed.
    const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(face);
    return inside && turns_round(boundary, inside->point, panel.direction.value_or(inside->normal));
}

// The faces are those of the divided sheet, not copies. A fault is set exactly when nothing is
// inside, whereas outside may be empty without one.
struct Division {
    BV_list inside, outside;
    int fault = 0;          // why nothing is inside
    bool is_on_rim = false; // the loop lies on borders only
};
Division divide(BV_ENTITY_t sheet, const Loop& loop, const Panel& panel) {
    const Edges lines = imprint(sheet, CurvesOf(loop.projected), panel.tolerance);
    // Both lists stay empty here, so the sheet may lie wholly within the loop or wholly beside it.
    // The callers settle that with is_enclosed.
    if (lines.empty()) return {{}, {}, Fault::nothing_imprinted};
    const std::vector<BV_list> regions = regions_of(sheet, lines);

    // A small island is what the loop encloses, also one that reaches so far round a tube that no view shows it.
    if (regions.size() == 2)
        for (const std::size_t i : {0, 1})
            if (!has_edge(regions[i], is_border) && area_of(regions[i]) < area_of(regions[1 - i]))
                return {regions[i], regions[1 - i]};

    Division d;
    // Taken from the curves as they were given, not from their projection, which was used only for
    // cutting.
    const std::vector<Point3> boundary = Polyline(loop.curves);
    for (const BV_list& region : regions) {
        // No line crosses a region, so where none bounds it either, its first face can answer for
        // all the others.
        const bool has_line = has_edge(region, [&](BV_ENTITY_t edge) { return lines.contains(edge); });
        const bool is_inside =
            has_line ? lies_within(region, lines, boundary, panel) : is_enclosed(region[0], boundary, panel);
        std::ranges::copy(region, std::back_inserter(is_inside ? d.inside : d.outside));
    }
    // A single region means that the lines separated nothing, so the loop does not close here.
    // With several, the loop did divide the sheet but none was judged inside.
    if (d.inside.empty()) d.fault = regions.size() == 1 ? Fault::boundary_off_panel : Fault::no_region;
    d.is_on_rim = std::ranges::all_of(lines, is_border);
    return d;
}
Warning warning_of(int fault) {
    return {fault, fault == Fault::boundary_off_panel ? "A loop of the boundary does not close on the panel" : ""};
}

// ---- the sheet of the weld ----------------------------------------------------------------------------------------

// The sheets that the curves lie on, and all that touch them, such as the tops of plates side by side. None, with a
// warning, when there is a gap between them.
BV_list sheets_beneath(BV_span curves, const Panel& panel, Drawing& out) {
    // With a single sheet there is nothing to choose, and no distance is measured.
    if (panel.sheets.size() == 1) return panel.sheets;
    // Each curve names the sheet nearest to its middle. There must be at least one curve, since
    // the first of these sheets starts the search.
    std::set<BV_ENTITY_t> beneath;
    for (const BV_ENTITY_t curve : curves) beneath.insert(BV_range(panel.sheets, MiddleOf(curve)).a.entity);
    // Contact is passed on: if A touches B and B touches C, starting at A brings in B and then C,
    // though A and C are apart. A sheet leaves the others as it joins, so it is never added twice.
    BV_list joined{*beneath.begin()}, others = panel.sheets;
    std::erase(others, joined[0]);
    for (std::size_t i = 0; i < joined.size(); ++i)
        std::erase_if(others, [&](BV_ENTITY_t sheet) {
            if (!BV_range(joined[i], sheet, {panel.tolerance})) return false;
            joined.push_back(sheet);
            return true;
        });
    // A sheet that was not reached matters only if a curve lies on it; the rest are simply left
    // out.
    if (std::ranges::all_of(beneath, [&](BV_ENTITY_t sheet) { return std::ranges::count(joined, sheet) > 0; }))
        return joined;
    out.warnings.push_back({Fault::body_along_path_failed, "The faces beneath the weld do not hang together"});
    return {};
}

// The pieces are moved out, so the loops have no projection afterwards. This has to be the last
// step of drawing.
void leave_as_projected(std::vector<Loop>& loops, Drawing& out) {
    for (Loop& loop : loops) std::ranges::move(loop.projected, std::back_inserter(out.curves));
}

// A loop that leaves the panel and comes back may enclose several patches, and a hole may cut one in two.
void finish(OwnedList patches, const std::vector<Loop>& loops, std::span<const std::size_t> borders, const Panel& panel,
            Drawing& out) {
    for (std::size_t i = 0; i < loops.size(); ++i) {
        // The borders have already shaped the patches; dividing by them again would take away the
        // weld itself.
        if (std::ranges::count(borders, i) || loops[i].projected.empty()) continue;
        OwnedList left;
        // One patch that the loop cuts or rims is enough to silence the warning, as zero is never
        // overwritten: patches that give nothing_imprinted, no_region and 0 end at 0.
        int fault = Fault::nothing_imprinted;
        for (const BV_ENTITY_t patch : patches.get()) {
            const Division d = divide(patch, loops[i], panel);
            if (d.is_on_rim) // of a hole, which the patch has already
                fault = 0;
            else if (fault && d.fault != Fault::nothing_imprinted)
                fault = d.fault;
            // A patch without a line on it may lie entirely inside the hole. It is then added to
            // nothing and so disappears, while any other patch with a fault is kept whole.
            const bool is_within = d.fault == Fault::nothing_imprinted &&
                                   is_enclosed(BV_BODY_ask_faces(patch)[0], Polyline(loops[i].curves), panel);
            if (d.fault && !is_within)
                left.add(BV_ENTITY_copy(patch));
            else if (!d.outside.empty())
                left.add(BV_FACE_make_sheet_bodies(d.outside));
        }
        if (fault) out.warnings.push_back(warning_of(fault));
        // The next loop cuts what this one has left, so holes that overlap are not subtracted
        // twice.
        patches = std::move(left);
    }
    for (const BV_ENTITY_t patch : patches.get()) {
        // Measured only after all the loops have been taken out.
        out.area += area_of(BV_BODY_ask_faces(patch));
        for (const BV_list& border : BV_BODY_find_laminar_edges(patch))
            for (const BV_ENTITY_t edge : border)
                for (const Loop& loop : loops)
                    if (const Piece* on = PieceThrough(loop.projected, MiddleOf(edge), panel.tolerance)) {
                        // The edge gets the source of the first loop that passes through its
                        // middle. An edge on no loop, such as the rim of the panel, gives no
                        // curve.
                        out.curves.push_back({Owned(BVP_EDGE_ask_curve(edge)), on->source});
                        break;
                    }
    }
}

// An estimate of the greatest extent: the point farthest from the centroid, then the one farthest
// from that. For the corners of a 4 by 3 rectangle this gives the diagonal, 5. The curves must not
// be empty.
double size_of(const Pieces& curves) {
    const std::vector<Point3> points = Polyline(curves);
    const Point3 centre = LSFIT_ask_pts_centroid_3d(points);
    const auto farthest = [&](const Point3& from) {
        return std::ranges::max(points, {}, [&](const Point3& p) { return distance(p, from); });
    };
    const Point3 corner = farthest(centre);
    return distance(corner, farthest(corner));
}
// A closed loop wins over an open one, and of equal ones the first.
std::optional<std::size_t> outer_loop(const std::vector<Loop>& loops) {
    std::optional<std::size_t> outer;
    std::pair best{false, 0.};
    for (std::size_t i = 0; i < loops.size(); ++i) {
        if (loops[i].projected.empty()) continue;
        // Pairs compare by closedness first, so a closed loop of size 5 beats an open one of size
        // 9.
        const std::pair now{loops[i].closed, size_of(loops[i].projected)};
        if (now <= best) continue;
        outer = i;
        // The small margin keeps rounding from letting a later loop of equal size replace the
        // first.
        best = {now.first, now.second + 1e-10};
    }
    return outer;
}
} // namespace

void DrawArea(std::vector<Loop>& loops, const Panel& panel, Drawing& out) {
    const auto outer = outer_loop(loops);
    if (!outer) return;
    const Loop& border = loops[*outer];
    // Remembered so that area_unknown can be put ahead of the warnings that explain it, including
    // one from sheets_beneath.
    const auto before_cause = std::ssize(out.warnings);
    const BV_list sheets = sheets_beneath(CurvesOf(border.projected), panel, out);
    OwnedList within;
    // The fault of a sheet that has lines outranks that of one merely untouched:
    // nothing_imprinted, no_region, nothing_imprinted leaves no_region. It is reported only if no
    // sheet yields an inside.
    int fault = 0;
    for (const BV_ENTITY_t sheet : sheets) {
        const Division d = divide(sheet, border, panel);
        // Among several sheets, one without lines may be covered completely and is then taken
        // whole. With a single sheet, a missing imprint is a fault.
        const bool is_whole = sheets.size() > 1 && d.fault == Fault::nothing_imprinted;
        if (!d.fault)
            within.add(BV_FACE_make_sheet_bodies(d.inside));
        else if (is_whole && is_enclosed(BV_BODY_ask_faces(sheet)[0], Polyline(border.curves), panel))
            within.add(BV_ENTITY_copy(sheet));
        else if (!fault || !is_whole)
            fault = d.fault;
    }
    if (!within.get().empty()) return finish(std::move(within), loops, {&*outer, 1}, panel, out);
    if (fault) out.warnings.push_back(warning_of(fault));
    out.warnings.insert(out.warnings.begin() + before_cause, {Fault::area_unknown});
    leave_as_projected(loops, out);
}

double AreaOfBand(const Pieces& centre, const Pieces& band, const Panel& panel) {
    double area = 0;
    for (const BV_ENTITY_t sheet : panel.sheets) {
        // A copy is cut, so measuring leaves the sheets of the panel undivided.
        const Owned marked(BV_ENTITY_copy(sheet));
        for (const BV_list& region : regions_of(marked, imprint(marked, CurvesOf(band), panel.tolerance)))
            if (std::ranges::any_of(centre,
                                    [&](const Piece& p) { return bool(BV_range(region, MiddleOf(p.curve), {fine})); }))
                area += area_of(region);
    }
    return area;
}

// ---- between two loops round a tube -------------------------------------------------------------------------------

static double off_axis(const Point3& p, const BV_line& axis) { return length(cross(p - axis.point, axis.direction)); }

std::optional<BV_line> CommonAxis(const Panel& panel) {
    const auto form = [](BV_ENTITY_t face) { return BV_ENTITY_ask_class(BV_FACE_ask_surf(face)); };
    const auto first = BV_FACE_ask_axis(panel.faces[0]);
    const auto shares_it = [&](BV_ENTITY_t face) {
        // Compared before the axis is asked: a surface of the same class as the first has an axis
        // too, so value() finds one.
        if (form(face) != form(panel.faces[0])) return false;
        const BV_line own = BV_FACE_ask_axis(face).value();
        // Both tests are needed, since parallel axes may lie side by side and crossing ones may
        // share a point.
        return off_axis(own.point, *first) <= panel.tolerance &&
               VEC3_is_parallel(own.direction, first->direction, std::sin(TOLER_ask_angular_tol() * degrees));
    };
    return first && std::ranges::all_of(panel.faces, shares_it) ? first : std::nullopt;
}
// Of rings round a ball, the first gives it.
static std::optional<BV_line> axis_through_ball(const Loop& ring, const Panel& panel) {
    std::vector<Point3> centres;
    for (const BV_ENTITY_t face : panel.faces)
        if (const BV_ENTITY_t s = BV_FACE_ask_surf(face); BV_ENTITY_ask_class(s) == BV_CLASS::sphere)
            centres.push_back(BV_SPHERE_ask(s).centre);
    const auto plane = LSFIT_plane_to_points(Polyline(ring.curves));
    // Equal counts mean that every face is spherical; the centres must then coincide as well.
    const bool is_ball = centres.size() == panel.faces.size() && std::ranges::all_of(centres, [&](const Point3& p) {
                             return distance(p, centres[0]) <= panel.tolerance;
                         });
    return is_ball && plane ? std::optional(BV_line{centres[0], plane->normal}) : std::nullopt;
}
static bool is_centred(const Loop& loop, const BV_line& axis, double tolerance) {
    const std::vector<Point3> points = Polyline(loop.curves);
    const Matrix3 frame = MTX3_init_z(axis.direction);
    // The middle between the two extremes, measured from the axis: from -3 to 5 gives 1. Unlike a
    // mean, it does not shift where points lie closer together.
    const auto middle_along = [&](const Vector3& v) {
        const auto [low, high] =
            std::ranges::minmax(points, {}, [&](const Point3& p) { return dot(p - axis.point, v); });
        return dot(middle(low, high) - axis.point, v);
    };
    // Only the offset across the axis counts, so rings may lie anywhere along it.
    return std::hypot(middle_along(frame.x), middle_along(frame.y)) <= tolerance;
}

std::optional<Ring> FindRing(const std::vector<Loop>& loops, const Panel& panel) {
    // This also ensures that the search for the first closed loop below finds one.
    if (std::ranges::count(loops, true, &Loop::closed) < 2) return {};
    const auto along = CommonAxis(panel),
               axis = along ? along : axis_through_ball(*std::ranges::find(loops, true, &Loop::closed), panel);
    std::vector<std::size_t> ends;
    for (std::size_t i = 0; axis && i < loops.size(); ++i)
        if (loops[i].closed && is_centred(loops[i], *axis, panel.tolerance)) ends.push_back(i);
    if (ends.size() > 2 && along) // on a ball the largest one may enclose the others
        ERROR_raise(Fault::boundary_in_pieces,
                    fmt::format("A weld round a tube lies between two loops, and {} go round it", ends.size()));
    // Indices into the loops, in their order there. Any other number leaves the loops to be
    // treated as an ordinary area.
    return ends.size() == 2 ? std::optional(Ring{ends[0], ends[1]}) : std::nullopt;
}

void DrawRing(std::vector<Loop>& loops, const Ring& ring, const Panel& panel, Drawing& out) {
    const Pieces &first = loops[ring[0]].projected, &second = loops[ring[1]].projected;
    if (first.empty() || second.empty()) return leave_as_projected(loops, out);
    BV_list both = CurvesOf(first);
    std::ranges::copy(CurvesOf(second), std::back_inserter(both));
    const BV_list sheets = sheets_beneath(both, panel, out);
    if (sheets.empty()) return leave_as_projected(loops, out);

    Edges lines;
    // The lines of all the sheets go into one set, which then serves each sheet in turn.
    for (const BV_ENTITY_t sheet : sheets) lines.merge(imprint(sheet, both, panel.tolerance));
    const auto ends_at = [&](const BV_list& region, const Pieces& end) {
        return has_edge(region, [&](BV_ENTITY_t e) {
            return lines.contains(e) && PieceThrough(end, MiddleOf(e), panel.tolerance);
        });
    };
    // A region that reaches from one ring to the end of the tube touches only that ring; what lies
    // between has lines of both.
    OwnedList between;
    for (const BV_ENTITY_t sheet : sheets)
        for (const BV_list& region : regions_of(sheet, lines))
            if (ends_at(region, first) && ends_at(region, second)) between.add(BV_FACE_make_sheet_bodies(region));
    // Both rings are passed as borders, so the remaining loops are cut out as holes.
    if (!between.get().empty()) return finish(std::move(between), loops, ring, panel, out);
    out.warnings.push_back({lines.empty() ? Fault::nothing_imprinted : Fault::no_region});
    leave_as_projected(loops, out);
}
} // namespace KYR::Weld::Surface
