// Looks through the sheets at a weld, and along the paths of sealers.
#include "weld/tools/advisor/stack.h"
#include "host/math/triangle.h"
#include "host/part/context.h"
#include "host/part/entity_type.h"
#include "host/system/text.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/bead/feature.h"
#include "weld/kinds/derived/transform.h"
#include <numeric>
#include <ranges>

namespace KYR::Weld::Advisor {
// Finds how the sheets lie on each other at a weld and which of them a sealer follows.
// SheetsOfStack takes the nearest point on each named face, lets far_side look through the metal
// for the parallel face behind it, and sorts the sheets by height. The outer faces and the search
// for sealers build on that order. Sealers gathers the beads and fills of the assembly once, when
// it is constructed, and Of then tests them against the stack of one weld at a time.
static std::optional<Hit> far_side(Scene& scene, const Hit& near) {
    if (scene.IsOnSheetBody(near.face)) return std::nullopt;
    // The metal lies against the normal, so the far side has a negative height: for a sheet 2
    // thick it is -2. Hits within the tolerance are the near surface itself, and faces at a slant
    // are passed over.
    for (const Hit& hit : scene.Around(near.face, near.point, near.normal, 0).Along(near.point, near.normal))
        if (hit.face != near.face && dot(hit.point - near.point, near.normal) < -scene.scale.tol() &&
            DFM_abs_angle_between_vecs(hit.normal, near.normal) <= TOLER_ask_angular_tol())
            return hit;
    return std::nullopt;
}
std::vector<StackedSheet> SheetsOfStack(Scene& scene, const CheckedWeld& weld) {
    std::vector<StackedSheet> sheets;
    for (std::size_t i = 0; i < weld.face_sets.size(); ++i)
        if (const auto named = scene.Nearest(weld.Face(i), weld.centre))
            sheets.push_back({i, *named, far_side(scene, *named)});
    const auto height = [&](const StackedSheet& sheet) { // surfaces may coincide but for rounding
        // Counted in whole tolerances, so that surfaces which coincide get equal heights and the
        // stable sort leaves them as the weld names them.
        return std::round(dot(sheet.Middle() - sheets[0].named.point, sheets[0].named.normal) / scene.scale.tol());
    };
    std::vector<std::pair<double, StackedSheet>> by_height;
    // All heights are taken before the sheets are put in order, because they are measured from
    // sheets[0], which the copy below may overwrite.
    for (const StackedSheet& sheet : sheets) by_height.emplace_back(height(sheet), sheet);
    // Keeps the direction in which the weld names its sheets, from the first to the last. Heights
    // of 0, 5 and -5 run downwards from first to last, so the result is 5, 0, -5.
    const double way = !sheets.empty() && by_height.front().first > by_height.back().first ? -1 : 1;
    std::ranges::stable_sort(by_height, {}, [&](const auto& sheet) { return way * sheet.first; });
    std::ranges::copy(by_height | std::views::values, sheets.begin());
    return sheets;
}
std::vector<std::size_t> FaceSetsOf(const std::vector<StackedSheet>& sheets, std::size_t all) {
    std::vector<std::size_t> sets(all);
    std::iota(sets.begin(), sets.end(), 0);
    // Only a full set of sheets is used, so the result holds every index below `all` once and can
    // be used to index the panels.
    if (sheets.size() == all) std::ranges::transform(sheets, sets.begin(), &StackedSheet::set);
    return sets;
}

std::vector<Hit> WELD_ADV__ask_stack_outer_faces(Scene& scene, const std::vector<StackedSheet>& sheets) {
    std::vector<Hit> sides, outer;
    for (const StackedSheet& sheet : sheets) {
        sides.push_back(sheet.named);
        if (sheet.behind) sides.push_back(*sheet.behind);
    }
    double widest = -1;
    for (std::size_t i = 0; i < sides.size(); ++i)
        for (std::size_t j = i; j < sides.size(); ++j)
            if (const double d = distance(sides[i].point, sides[j].point); d > widest + epsilon) {
                widest = d;
                outer = {sides[i], sides[j]};
            }
    // The normal of a sheet body may point anywhere. Where such sheets coincide, both sides are outside.
    for (std::size_t i = 0; i < outer.size(); ++i) {
        const Hit& other = outer[1 - i];
        // Without a distance between them, the other normal has to stand in for the direction. If
        // both normals point up, the first is turned down; the second is then compared with the
        // turned one and stays, so they end up opposite.
        const Vector3 inwards = widest > scene.scale.tol() ? other.point - outer[i].point : other.normal;
        if (scene.IsOnSheetBody(outer[i].face) && dot(outer[i].normal, inwards) > 0) outer[i].normal = -outer[i].normal;
    }
    return outer;
}

// ---- sealers ------------------------------------------------------------------------------------------------------

static tag_list bodies_of_assembly() { // hidden ones too: a sealer is there whether it is shown or not
    const tag_t part = CONTEXT_ask_root_part(), root = OCC_ask_loaded_root_of_occ_part(part);
    tag_list bodies = ES_cycle_entities_by_type(part, EntityType::body);
    for (const tag_t component : root ? OCC_ask_all_children_of_part_occ(root) : tag_list{})
        std::ranges::copy(OCC_cycle_ents_in_part_occ(component, EntityType::body.type), std::back_inserter(bodies));
    // Keeps the tags that are themselves bodies and have a box in the assembly.
    std::erase_if(bodies, [](tag_t t) { return ES_solid_ask_body(t) != t || !BoxInAssembly(t); });
    return bodies;
}

Sealers::Sealers(Scene& scene) : m_scene(scene) {
    for (const tag_t body : bodies_of_assembly()) {
        const FEATURE_RECORD* maker = WeldOf(body);
        const std::string type = maker ? AskText(maker->ask_tag(), Title::weld_type) : "";
        // The comparison gives 0 for equal texts, so this skips what is neither. A body without a
        // weld has an empty type and ends here too, which is why maker is not null below.
        if (STR_compare_i(type, "Bead") && STR_compare_i(type, "Fill")) continue;
        Body& sealer = m_bodies.emplace_back(Body{body, {}});
        const auto* copy = parms_of<Transform>(maker); // has the path of its root, moved as its body is
        const auto* bead = parms_of<WeldBeadParms>(copy ? copy->GetTopWeldFrec() : maker);
        // The body is already in the list by now. Without a path it is treated like a fill.
        if (!bead) continue;
        const Matrix4 place = concat_matrices(OCC_ask_place(body), copy ? copy->CreateTrans() : Matrix4{});
        const double unit = scale_of(bead->ask_part()).to_kernel;
        // The part of the bead may have other units than the scene, so a point goes into kernel
        // units before it is placed and into those of the scene afterwards. The direction is not
        // scaled.
        for (const PathStation& s : bead->GetPointsTangentsNormals())
            sealer.path.push_back({Math::apply(place, s.point * unit) * scene.scale.to_part, Math::apply(place, s.up)});
    }
}

// The sheet that the place lies on, or the first of two that it lies between.
std::optional<std::size_t> Sealers::SheetBefore(const PointNormal& at, const std::vector<StackedSheet>& sheets) {
    const double tol = m_scene.scale.tol();
    const auto way_to = [&](const Hit& side) -> std::optional<Vector3> {
        const auto hits = m_scene.Alone(side.face).Along(at.point, at.normal);
        return hits.empty() ? std::nullopt : std::optional(hits[0].point - at.point);
    };
    std::vector<std::optional<Vector3>> ways;
    for (const StackedSheet& sheet : sheets)
        if (const auto way = ways.emplace_back(way_to(sheet.named)); way && length(*way) < tol) return sheet.set;
    for (std::size_t j = 0; j + 1 < sheets.size(); ++j) {
        if (!ways[j + 1]) continue;
        // Looks back from the side of this sheet that faces the next, if it has a far side. A
        // place between them sees the two in opposite directions: ways of -1 and 2 give -2, while
        // 1 and 3 give 3 and lie on the same side.
        const auto back = sheets[j].behind ? way_to(*sheets[j].behind) : ways[j];
        if (back && dot(*back, *ways[j + 1]) < tol) return sheets[j].set;
    }
    return std::nullopt;
}
// A bead seals the whole joint, but changes the weld only where it comes as near as a limit with sealer reaches.
std::optional<std::size_t> Sealers::SheetBeforeBead(const Body& bead, const CheckedWeld& weld,
                                                    const std::vector<StackedSheet>& sheets) {
    const double reach = std::max(weld.limits.minEdgeDistanceWithSealer, weld.limits.faceRadiusWithSealer);
    const Hit& axis = sheets[0].named;
    // The cross product with the axis drops the height and keeps the distance from the axis. A
    // station 3 beside the axis and 4 above it counts as 3 away, not 5.
    const auto beside = [&](const Point3& p) { return Point3{} + cross(axis.normal, p - axis.point); };
    for (std::size_t i = 1; i < bead.path.size(); ++i) {
        const PointNormal &from = bead.path[i - 1], &to = bead.path[i];
        // Measured to the whole segment, as a long one may pass the weld with both ends out of
        // reach. With a reach of 0 no bead counts.
        if (distance(nearest_between(beside(from.point), beside(to.point), {}), {}) >= reach) continue;
        for (const PointNormal* station : {&from, &to})
            if (const auto set = SheetBefore(*station, sheets)) return set;
    }
    return std::nullopt;
}
std::optional<std::size_t> Sealers::SheetBeforeFill(const Body& fill, const std::vector<StackedSheet>& sheets) {
    const Hit& axis = sheets[0].named;
    // A fill has no path to follow, so the axis of the weld is sent through its body and the
    // places where it is hit are tested.
    for (const Hit& hit : m_scene.Around(fill.tag, axis.point, axis.normal, 0).Along(axis.point, axis.normal))
        if (const auto set = SheetBefore({hit.point, axis.normal}, sheets)) return set;
    return std::nullopt;
}

std::map<std::size_t, tag_t> Sealers::Of(const CheckedWeld& weld) {
    std::map<std::size_t, tag_t> found;
    const auto sheets = m_bodies.empty() ? std::vector<StackedSheet>{} : SheetsOfStack(m_scene, weld);
    // The searches for beads and fills read sheets[0] without asking, so an empty stack must not
    // get past here.
    if (sheets.empty()) return found;
    for (const Body& body : m_bodies)
        if (const auto set = body.path.empty() ? SheetBeforeFill(body, sheets) : SheetBeforeBead(body, weld, sheets))
            found.emplace(*set, body.tag);
    return found;
}
} // namespace KYR::Weld::Advisor
