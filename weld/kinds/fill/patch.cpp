// Sheets are cut by the prism of an outline; of several on top of each other stays what is seen from above.
#include "weld/kinds/fill/patch.h"
#include "host/geometry/polygon.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/math/angle.h"
#include "weld/base/geometry/attempt.h"
#include "weld/kinds/fill/faults.h"
#include "weld/kinds/fill/outline.h"
#include <algorithm>

namespace KYR::Weld::Layer {
// Makes one surface for a fill to lie on out of the sheets beneath it. BlendPlacementPieces leads
// the work: PatchOfSheet trims each sheet to the fence and drops what lies behind walls, and a
// single remaining panel is returned as it is. With several, ramps are laid from their free edges,
// the sheets are imprinted with each other, and Cover then decides face by face what stays. That
// order matters, since a face is kept or dropped whole and so must be divided first. All trimming
// works on copies, so the caller's sheets and the fence can be used again.
Span SpanAlong(BV_span bodies, const Vector3& direction) {
    const Box3 box = BV_TOPOL_find_box(bodies);
    Span span;
    // The bits of i choose the corner: i = 5 takes lo.x, hi.y and lo.z. All eight are tried
    // because the direction may run obliquely to the box.
    for (int i = 0; i < 8; ++i) {
        const double at = dot(
            Vector3{i & 1 ? box.lo.x : box.hi.x, i & 2 ? box.lo.y : box.hi.y, i & 4 ? box.lo.z : box.hi.z}, direction);
        span = {std::min(span.low, at), std::max(span.high, at)};
    }
    return span;
}

std::vector<PointNormal> PlacesOver(BV_ENTITY_t face, int n) {
    const auto [u, v] = BV_FACE_find_uvbox(face);
    std::vector<PointNormal> places;
    // Takes the middles of n by n equal cells in u and v, so no place falls on the rim of the uv
    // box. With n = 4 and i = 6 that is column 2, row 1: shares 0.625 and 0.375.
    for (int i = 0; i < n * n; ++i) {
        const auto at = BVP_FACE_get_face_normal_and_uv_tangents(face, std::lerp(u.low, u.high, (i % n + 0.5) / n),
                                                                 std::lerp(v.low, v.high, (i / n + 0.5) / n));
        places.push_back({at.point, at.normal});
    }
    return places;
}

Fence FenceOf(Owned outline, const FillFrame& frame, double height, double tol) {
    // The sweep starts in the plane of the outline and only goes up, so the outline must lie below
    // all faces that are to be cut.
    Owned prism(Attempt([&] { return BV_BODY_extrude(outline, frame.up, 0, height); }));
    if (!prism) ERROR_raise(Fault::fill_outline_not_swept, ERROR_for_log("Boundary sweep failed."));
    return {std::move(outline), std::move(prism), frame, height, tol};
}

OwnedList TrimBodyToSheet(BV_ENTITY_t sheet, const Fence& fence) {
    if (FACETOPS_ask_are_boxes_disjoint_3d(BV_TOPOL_find_box(sheet), BV_TOPOL_find_box(fence.prism.get()))) return {};
    // The fine tolerance goes first, and the looser one of the fence only when that fails. Each
    // round takes fresh copies, so that a failed attempt leaves nothing behind in the next one.
    for (const double tol : {1e-7, fence.tol}) {
        Owned copy(BV_ENTITY_copy(sheet));
        const Owned prism(BV_ENTITY_copy(fence.prism));
        const BV_boolean_o inside{.function = BV_intersect, .tolerance = tol, .separate_lumps = true};
        const BV_boolean_r r =
            Attempt([&] { return BV_BODY_boolean_2(copy, prism.get(), inside); }, {BV_ERROR_failed, {}, {}});
        // Nothing left is a valid answer, as boxes may overlap where the shapes do not. Callers
        // get an empty list here, but a fault when both rounds fail.
        if (r.status == BV_boolean_nothing_left) return {};
        if (r.status != BV_boolean_done || r.bodies.empty()) continue;
        copy.release();
        return OwnedList(r.bodies);
    }
    ERROR_raise(Fault::fill_not_on_its_faces, ERROR_for_log("Trim of placement faces produced no results."));
}

namespace {
using IsPicked = std::function<bool(BV_ENTITY_t face)>;

// So is a tight bend that leads to one. A pipe or a bowl may become as steep.
bool is_wall(BV_ENTITY_t face, const Vector3& up) {
    constexpr double widest_bend = 0.01;
    const auto is_steep = [&up](const Vector3& normal) {
        return !is_within(DFM_abs_angle_between_vecs(normal, up), 60);
    };
    const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(face);
    // A face without an inner point counts as no wall.
    if (!inside || is_steep(inside->normal)) return inside.has_value();
    return std::ranges::any_of(BV_FACE_ask_edges(face), [&](BV_ENTITY_t edge) {
        // On a round bend the distance between two points is the radius times the difference of
        // their unit normals, so this asks for a radius below 10 mm. From the middle of a quarter
        // bend to its upright end the normals differ by 0.765: at a radius of 5 mm the distance is
        // 3.8 mm, below the limit of 7.65 mm, and the bend is a wall; at 20 mm it is 15.3 mm, and
        // it is not.
        const BV_range_r way = BV_range(BV_list{edge}, inside->point);
        const Vector3 normal = BVP_FACE_evaluate_normal(face, way.a.point);
        return is_steep(normal) && way.distance < widest_bend * length(normal - inside->normal);
    });
}
// Faces that hang together, walls and others by themselves.
std::vector<BV_list> levels_and_walls(BV_list faces, const Vector3& up) {
    std::vector<BV_list> groups;
    while (!faces.empty()) {
        BV_list& group = groups.emplace_back(BV_list{faces.back()});
        const bool are_walls = is_wall(faces.back(), up);
        faces.pop_back();
        // The group grows while it is walked, hence the index: push_back may move its storage. A
        // face leaves `faces` as it joins, so it ends up in exactly one group.
        for (std::size_t i = 0; i < group.size(); ++i)
            for (const BV_ENTITY_t next : BVP_FACE_FindAllAdjacentFaces(group[i]))
                if (const auto open = std::ranges::find(faces, next);
                    open != faces.end() && is_wall(next, up) == are_walls) {
                    group.push_back(next);
                    faces.erase(open);
                }
    }
    return groups;
}
// Over a wall the sheet leads to another level, on which the layer would drop. It ends at the bend; but it covers what
// rises within its outline, such as a boss, and the walls between faces that were picked.
OwnedList up_to_walls(BV_ENTITY_t piece, const Vector3& up, const IsPicked& is_picked) {
    const BV_list all = BV_BODY_ask_faces(piece), border = DIEDES_UTILS_ask_outer_laminar_edges(piece);
    std::vector<BV_list> picked, others = levels_and_walls(all, up);
    // One picked face is enough to keep its whole group. The partition moves those groups to the
    // end and answers their range.
    const auto first =
        std::ranges::partition(others, [&](const BV_list& g) { return !std::ranges::any_of(g, is_picked); });
    picked.assign(first.begin(), first.end());
    others.erase(first.begin(), first.end());

    BV_list kept = in_one(picked);
    for (const BV_list& group : others) {
        BV_list edges, beside;
        for (const BV_ENTITY_t face : group) {
            std::ranges::copy(BV_FACE_ask_edges(face), std::back_inserter(edges));
            std::ranges::copy(BVP_FACE_FindAllAdjacentFaces(face), std::back_inserter(beside));
        }
        const auto lies_beside = [&beside](const BV_list& g) {
            return std::ranges::find_first_of(g, beside) != g.end();
        };
        const auto is_border = [&border](BV_ENTITY_t edge) { return std::ranges::count(border, edge) > 0; };
        // A wall that runs down from a picked level to another one meets the outer border and has
        // one picked group beside it, so it goes, and so does the level beyond. The wall and top
        // of a boss do not meet that border and stay. Only picked groups are counted, so the order
        // of the others does not matter.
        if (std::ranges::none_of(edges, is_border) || std::ranges::count_if(picked, lies_beside) > 1)
            std::ranges::copy(group, std::back_inserter(kept));
    }
    // The caller has released the piece, so it is owned here whether it is handed on or replaced
    // by new sheets.
    OwnedList whole;
    whole.add(piece);
    return kept.size() == all.size() ? std::move(whole) : OwnedList(BV_FACE_make_sheet_bodies(kept));
}
} // namespace

OwnedList PatchOfSheet(BV_ENTITY_t sheet, BV_span picked, const Fence& fence) {
    const FaceFinder picks(picked);
    // The pieces are copies, so their faces are matched with the picked ones by position, not by
    // identity.
    const auto is_picked = [&](BV_ENTITY_t face) {
        const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(face);
        const auto hit = inside ? picks.nearest(inside->point) : std::nullopt;
        return hit && hit->distance <= fence.tol;
    };
    OwnedList kept, others;
    for (const BV_ENTITY_t piece : TrimBodyToSheet(sheet, fence).release())
        if (std::ranges::any_of(BV_BODY_ask_faces(piece), is_picked))
            kept.add(up_to_walls(piece, fence.frame.up, is_picked).release());
        else
            others.add(piece);
    return kept.get().empty() ? std::move(others) : std::move(kept);
}

// ---- several bodies -------------------------------------------------------------------------------------------------

namespace {
[[noreturn]] void no_blend() {
    ERROR_raise(Fault::fill_not_on_its_faces, ERROR_for_log("Trimming of multiple bodies failed."));
}

// Ramps must reach across the outline however their edges run, so they are made on a wider piece of each panel.
Fence wider(const Fence& fence, double by) {
    const FillFrame& f = fence.frame;
    const Span length = SpanAlong(fence.outline.get(), f.length), width = SpanAlong(fence.outline.get(), f.width);
    const Point3 base = BVP_FACE_GetMidFaceNormal(BV_BODY_ask_faces(fence.outline).front()).point;
    // The middle is put together from its shares along the three axes of the frame, which
    // therefore have to be perpendicular unit vectors. An outline of 100 by 20 mm, widened by 22
    // mm, becomes a rectangle of 144 by 64 mm.
    const Point3 centre = Point3{} + f.length * ((length.low + length.high) / 2) +
                          f.width * ((width.low + width.high) / 2) + f.up * dot(base - Point3{}, f.up);
    return FenceOf(Rectangle(centre, f, length.high - length.low + 2 * by, width.high - width.low + 2 * by), f,
                   fence.height, fence.tol);
}

struct Borders {
    BV_list free;               // the outer border, and the holes that were named
    std::vector<BV_list> holes; // the others
};
Borders borders_of(BV_ENTITY_t sheet, std::span<const Point3> on_holes, double tol) {
    const BV_list outer = DIEDES_UTILS_ask_outer_laminar_edges(sheet);
    Borders borders;
    for (const BV_list& loop : BV_BODY_find_laminar_edges(sheet))
        if (loop == outer ||
            std::ranges::any_of(on_holes, [&](const Point3& p) { return bool(BV_range(loop, p, {tol})); }))
            borders.free.insert(borders.free.end(), loop.begin(), loop.end());
        else
            borders.holes.push_back(loop);
    return borders;
}

// What hides a place from above: other faces, and the holes of a panel that the fill does not go down through.
class Cover {
  public:
    Cover(BV_span sheets, const std::vector<BV_list>& holes, const Fence& fence)
        : m_faces(sheets), m_up(fence.frame.up), m_tol(fence.tol) {
        for (const BV_list& hole : holes) m_holes.push_back(CurveEvaluator(hole, m_tol).equal_points(64));
    }
    bool hides(const Point3& p) const {
        // The ray starts one tolerance higher, or the face on which the place lies would hide it.
        return !m_faces.ray(p + m_up * m_tol, m_up).empty() ||
               std::ranges::any_of(m_holes, [&](const auto& hole) { return lies_under(hole, p); });
    }

  private:
    bool lies_under(const std::vector<Point3>& ring, const Point3& p) const {
        // A hole hides only what lies below it; places level with it or above are left alone.
        if (dot(LSFIT_ask_pts_centroid_3d(ring) - p, m_up) <= m_tol) return false;
        return turns_round(ring, p, m_up);
    }

    FaceFinder m_faces;
    std::vector<std::vector<Point3>> m_holes;
    Vector3 m_up;
    double m_tol;
};

// The ramps have divided the faces where they begin to be hidden. One that is hidden in part would leave a gap.
bool is_seen(BV_ENTITY_t face, const Cover& cover, const Fence& fence) {
    const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(face);
    if (!inside) return false;
    const bool hidden = cover.hides(inside->point);
    const BV_list edges = BV_FACE_ask_edges(face);
    // Places beside the face tell nothing about it, and close to its edges the answer may tip
    // either way, so both are passed over. Any other place that disagrees with the inner point
    // ends the blend.
    for (const auto& [p, normal] : PlacesOver(face, 4))
        if (cover.hides(p) != hidden && BV_FACE_contains_vectors(face, p) && !BV_range(edges, p, {10 * fence.tol}))
            no_blend();
    return !hidden;
}

struct Panel {
    OwnedList tops, ramps; // within the outline
};
OwnedList within(BV_span sheets, const Fence& fence) {
    OwnedList pieces;
    for (const BV_ENTITY_t sheet : sheets) pieces.add(TrimBodyToSheet(sheet, fence).release());
    return pieces;
}
} // namespace

OwnedList BlendPlacementPieces(BV_span sheets, BV_span picked, std::span<const Point3> on_holes, const Fence& fence) {
    std::vector<Panel> panels;
    BV_list present, all;
    for (const BV_ENTITY_t sheet : sheets)
        if (OwnedList tops = PatchOfSheet(sheet, picked, fence); !tops.get().empty()) {
            // `present` and `panels` grow together, so present[i] is the uncut sheet of panels[i].
            present.push_back(sheet);
            all.insert(all.end(), tops.get().begin(), tops.get().end());
            panels.push_back({std::move(tops), {}});
        }
    if (panels.size() < 2) return panels.empty() ? OwnedList() : std::move(panels.front().tops);

    const Span heights = SpanAlong(all, fence.frame.up);
    // Measured before ramps are added to `all`. Tops that span 10 mm in height give 22 mm more on
    // each side.
    const Fence around = wider(fence, 2 * (heights.high - heights.low) + 0.002);
    std::vector<BV_list> holes;
    for (std::size_t i = 0; i < panels.size(); ++i) {
        const Borders borders = borders_of(present[i], on_holes, fence.tol);
        holes.insert(holes.end(), borders.holes.begin(), borders.holes.end());
        BV_list others = present, free_edges;
        std::erase(others, present[i]);
        const OwnedList near = TrimBodyToSheet(present[i], around);
        for (const BV_ENTITY_t piece : near.get())
            for (const BV_list& loop : BV_BODY_find_laminar_edges(piece))
                std::ranges::copy_if(loop, std::back_inserter(free_edges), [&](BV_ENTITY_t e) {
                    return bool(BV_range(borders.free, BVP_EDGE_get_mid_point(e), {fence.tol}));
                });
        // The ramps are made with the caller's fence, not the wider one, whose `steeper` is always
        // 0, and are then cut back to the outline.
        panels[i].ramps = within(RampsOf(free_edges, others, fence), fence);
        all.insert(all.end(), panels[i].ramps.get().begin(), panels[i].ramps.get().end());
    }

    for (const Panel& upper : panels)
        for (const BV_ENTITY_t ramp : upper.ramps.get())
            for (const Panel& lower : panels) {
                if (&lower == &upper) continue;
                for (const BV_ENTITY_t top : lower.tops.get()) BV_BODY_imprint_body(top, ramp, {});
                // Comparing the addresses within the vector takes each pair of panels once for
                // ramp against ramp.
                if (&lower < &upper)
                    for (const BV_ENTITY_t other : lower.ramps.get()) BV_BODY_imprint_body(other, ramp, {});
            }

    // Built after the imprints and over tops and ramps alike, so a ramp can hide a panel and a
    // panel the foot of a ramp that reaches below it.
    const Cover cover(all, holes, fence);
    OwnedList seen;
    for (const BV_ENTITY_t sheet : all) {
        BV_list faces = those(BV_BODY_ask_faces(sheet), [&](BV_ENTITY_t f) { return is_seen(f, cover, fence); });
        if (!faces.empty()) seen.add(BV_FACE_make_sheet_bodies(faces));
    }
    if (seen.get().empty()) no_blend();
    return seen;
}
} // namespace KYR::Weld::Layer
