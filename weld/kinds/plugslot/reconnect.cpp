// A plug or slot weld takes the plates that the finder of connected faces found for it, and its hole in the top one.
#include "host/geometry/border.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/part/xform.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/reconnect/finder_update.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/plugslot/feature.h"
#include "weld/kinds/plugslot/hole.h"

namespace KYR::Weld {
namespace {
struct Rim { // round a hole
    SC_rule edges;
    double away = HUGE_VAL; // from a point
    bool is_round_it = false;
};
} // namespace
static Rim nearest_rim(const SC_collector& plate, const Point3& in_part) { // in metres
    Rim nearest;
    for (const auto& [face, xform] : plate.AskEntities()) {
        const Point3 p = apply(inverse(XFORM_ask_place(xform)), in_part);
        for (const BV_list& edges : Join::HolesIn({PX_ask_ptag_of_ky_eid(face)})) {
            const double away = BV_range(edges, p).distance;
            if (away >= nearest.away) continue;
            nearest = {{SC_rule_type::Edges, {}, {}, xform}, away};
            for (const BV_ENTITY_t edge : edges) nearest.edges.seeds.push_back(pxlook(edge));
            nearest.is_round_it = // it only lies above or below
                std::sqrt(squared_gap(BV_TOPOL_find_box(edges), {p, p})) < away - fine;
        }
    }
    return nearest;
}

PlugSlot::Sides PlugSlot::OwnFaces(tag_t body) const {
    Sides sides;
    for (const tag_t face : body&& m_direction ? ES_solid_ask_faces(body) : tag_list{})
        if (const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(PX_ask_ptag_of_ky_eid(face))) {
            const double rise = dot(inside->normal, m_direction->GetDirection());
            if (rise < 1e-6) (rise > -1e-6 ? sides.wall : sides.floor).push_back(face);
        }
    return sides;
}
std::vector<std::vector<tag_t>> PlugSlot::AskBaseFaces(tag_t body) {
    const auto [wall, floor] = OwnFaces(body);
    if (wall.empty() || floor.empty()) return {};
    return {wall, floor};
}

// A hole that has got another shape may lie outside of the weld's own wall, and all round it. Then the face that had
// the hole tells where to look.
std::vector<OwnedList> PlugSlot::AskGround() const {
    const tag_t body = FREC_ask_body_eid(*Feature());
    if (!body || !m_edge || !m_face1 || !Plug::HasLostAnEdge(*m_edge)) return {};
    const Box3 box = BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(body));
    if (!nearest_rim(*m_face1, middle(box.lo, box.hi)).is_round_it) return {};
    std::vector<OwnedList> ground(2);
    for (const auto& [face, xform] : m_face1->AskEntities()) {
        const BV_ENTITY_t sheet = BV_FACE_make_sheet_body(PX_ask_ptag_of_ky_eid(face));
        ground[0].add(sheet);
        BV_BODY_reverse_orientation(sheet);
        if (xform) BV_BODY_transform(sheet, Owned(XFORM_ask_kernel_transform(xform)));
    }
    for (const tag_t face : OwnFaces(body).floor) ground[1].add(BV_FACE_make_sheet_body(PX_ask_ptag_of_ky_eid(face)));
    return ground;
}

static bool has_hole(BV_ENTITY_t face) {
    return std::ranges::count(BV_FACE_ask_loops(face), BV_LOOP_TYPE::inner, BV_LOOP_ask_type);
}
// Below 0 for a rim that lies below the floor, as where one plate was pushed into the other. On a bent plate it goes up
// and down. The whole face would take long: it may have a thousand holes.
static double way_from_rim(BV_ENTITY_t rim, tag_t wall, tag_t floor) {
    constexpr int places = 8;
    const double to_part = scale_of(DIEDES_UTILS_OCC_ask_prototype_of_tag(wall)).to_part;
    const BV_interval t = BV_CURVE_ask_interval(rim);
    double least = HUGE_VAL;
    for (int i = 0; i < places; ++i) {
        const Point3 own =
            BVP_EDGE_eval_with_tangent(rim, std::lerp(t.low, t.high, double(i) / places)).point * to_part;
        const auto way = MIN_point_object(OCC_is_occurrence(wall) ? OCC_transform_point(wall, own) : own, floor);
        if (!way) continue;
        const Vector3 down = MODL_ask_face_parm(floor, way->on_second).normal; // out of the weld
        least = std::min(least, std::copysign(way->distance, -dot(way->on_first - way->on_second, down)));
    }
    return least;
}
// The wall of the hole runs between two faces of the top plate, of which the one counts that is farther from the floor
// of the weld.
tag_list PlugSlot::AskFaceRoundOpening(const tag_list& wall, const tag_list& floor) const {
    if (wall.empty() || has_hole(PX_ask_ptag_of_ky_eid(wall[0]))) return wall;
    const bool is_elsewhere = OCC_is_occurrence(wall[0]) && UseAtWork(); // so both are taken as the assembly shows them
    const tag_t own_floor = is_elsewhere ? OCC_establish_occurrence(UseAtWork(), floor[0]) : floor[0];
    tag_list top = wall;
    double height = -1;
    for (const BV_ENTITY_t rim : BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(wall[0]))) {
        const double gap = way_from_rim(rim, wall[0], own_floor);
        if (gap <= height) continue;
        for (const BV_ENTITY_t beside : BV_EDGE_ask_faces(rim)) {
            if (beside == PX_ask_ptag_of_ky_eid(wall[0]) || !has_hole(beside)) continue;
            height = gap;
            top = {FILLWELD_ask_occurrence_in_context(pxlook(beside), wall[0])};
        }
    }
    return top;
}

std::vector<tag_t> PlugSlot::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    FEATURE_RECORD* f = Feature();
    if (!f) return {};
    const bool was_picked_open = m_edge && !Plug::HasLostAnEdge(*m_edge) && !m_edge->AskLoops().open.empty();
    const FinderChange change =
        RebuildFaceSets(*f, Inputs(), found, Utils::LinkMethod::faces, WELD_ask_pref_construction_layer());

    // The old edges may have gone with their file, and the new plate may divide the same hole into other edges.
    if (m_edge && m_face1 && !was_picked_open && !OCF_section_is_closed(*m_edge)) {
        const Point3 centre = GetFeatureCenterLocation();
        const Point3 near = m_edge->AskEntities().empty() ? centre : OCF_section_curve_close_to_pt(*m_edge, centre);
        if (const Rim rim = nearest_rim(*m_face1, near * scale_of(ask_part()).to_kernel); !rim.edges.seeds.empty())
            m_edge->ReplaceRules({rim.edges});
    }
    return FinishFinderUpdate(*f, change, IsWeldPlugSlot);
}
} // namespace KYR::Weld
