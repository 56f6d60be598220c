// Measures along the sheets: those of a stack lie some thicknesses above each other.
#include "weld/kinds/autopoint/neighbours.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/base/sheet/strip.h"

namespace KYR::Weld {
namespace {
// Takes away the part of the way along the normal, which must have unit length. A point 3 above
// the sheet and 4 beside its edge is 4 away, not 5.
double along_sheet(const Point3& p, const FaceHit& hit) {
    const Vector3 way = p - hit.point;
    return length(way - hit.normal * dot(way, hit.normal));
}
} // namespace

Polyline PolylineOf(BV_ENTITY_t edge, double to_part) {
    return each(CurveEvaluator(edge).sample({.chord = polyline_rise}),
                [to_part](const CurveSample& sample) { return sample.point * to_part; });
}

// Own sheet and rules are held by reference and must outlive this object.
Neighbours::Neighbours(const OverlapSheet& own, const PlacementRules& rules)
    : m_own(own), m_rules(rules), m_own_face(own.sheet), m_own_border(DIEDES_UTILS_ask_edges(own.sheet, all_edges)) {
    for (const BV_list& hole : SheetBorders(own.sheet, 5 * fine).holes)
        m_holes.insert(m_holes.end(), hole.begin(), hole.end());
}

void Neighbours::AddSheet(const OverlapSheet& sheet, bool welds_go_below) {
    // The box is grown by the edge offset so that Nearest can dismiss far points by it without
    // losing borders that matter. A sheet below which welds go on does not bar, but its borders
    // still count in Room.
    if (!FACETOPS_ask_are_boxes_disjoint_3d(m_own.box, sheet.box))
        m_sheets.push_back({sheet.sheet, FaceFinder(sheet.sheet),
                            FACETOPS_increase_box_3d(sheet.box, m_rules.edge_offset * m_rules.scale.to_kernel),
                            !welds_go_below});
}
void Neighbours::AddCover(tag_t face) {
    const KernelCopy copy = INT__get_bv_face_from_face(face);
    const Owned temporary(copy.temporary);
    // The finder works on this body later, so m_copies keeps it, while the copy of the face goes
    // at the end of this call.
    const BV_ENTITY_t sheet = BV_FACE_make_sheet_body(copy.entity);
    m_copies.add(sheet);
    AddFoot(sheet);
    // Earlier answers were found without this cover. AddSheet and AddFoot do not clear them, so
    // those calls belong before the first IsClear.
    m_known.clear();
    m_borders.clear();
}
void Neighbours::AddFoot(BV_ENTITY_t sheet) {
    const Box3 reach = FACETOPS_increase_box_3d(
        BV_TOPOL_find_box(sheet), m_rules.AskBrevelBoundingBoxTol() + m_rules.edge_offset * m_rules.scale.to_kernel);
    if (!FACETOPS_ask_are_boxes_disjoint_3d(m_own.box, reach)) m_sheets.push_back({sheet, FaceFinder(sheet), reach});
}
void Neighbours::AddWelds(const OverlapSheet& sheet) {
    for (const EasySpotPoint& p : sheet.Points())
        if (const Point3 at = p.vertex * m_rules.scale.to_kernel;
            FACETOPS_ask_is_pt_in_box_3d(at, m_own.box) && !IsRoundCorner(at, p.normal))
            m_welds.push_back({p.vertex, true});
}
bool Neighbours::IsRoundCorner(const Point3& metres, const Vector3& normal) const {
    // More than 45 degrees between the normals means another flange, whichever way either points.
    // At 30 degrees the cosine is 0.87 and it is the same one; at 60 it is 0.5 and it is not.
    // Where the own face is out of reach the answer is no.
    const auto own = m_own_face.nearest(metres);
    return own && std::abs(dot(own->normal, normal)) < M_SQRT1_2;
}

std::optional<Neighbours::Border> Neighbours::Nearest(const Sheet& sheet, const Point3& p) const {
    const Point3 at = p * m_rules.scale.to_kernel;
    if (!FACETOPS_ask_is_pt_in_box_3d(at, sheet.reach)) return {};
    // The search reaches past the offset by the depth of a stack, as the sheet may lie that far
    // above or below the point.
    const auto hit = sheet.face.nearest(at, (m_rules.edge_offset + m_rules.Depth(4)) * m_rules.scale.to_kernel);
    if (!hit || IsRoundCorner(at, hit->normal)) return {};
    return Border{hit->point, along_sheet(at, *hit) * m_rules.scale.to_part};
}
// A border that the sheets of this place share, or that lies beyond theirs, is no nearer than their own.
bool Neighbours::IsWithinOwn(const Point3& border) const {
    const double tol = 5 * fine;
    const auto hit = m_own_face.nearest(border, m_rules.AskBrevelBoundingBoxTol());
    // The border must lie over the own sheet and away from its edge: a shared edge fails the last
    // test, one outside the sheet the second.
    return hit && along_sheet(border, *hit) < tol && !BV_range(m_own_border, hit->point, {tol});
}

void Neighbours::KeepOff(Other weld) {
    // Across a bend the height along the axis means nothing, so the distance then counts to all
    // sides.
    if (weld.axis && IsRoundCorner(weld.at * m_rules.scale.to_kernel, *weld.axis)) weld.axis.reset();
    m_others.push_back(weld);
}
// Welds in one plane may lie on either side of their stacks.
double Neighbours::Lack(const Point3& p, bool of_old_ones) const {
    double lack = 0;
    for (const auto& [at, axis, least, is_old] : m_others) {
        if (of_old_ones && !is_old) continue;
        Vector3 way = at - p;
        // Without an axis the endless height fails the test, and the axis is not read. With one, a
        // weld 3 higher and 4 beside counts as 4 away.
        if (const double height = axis ? dot(way, *axis) : HUGE_VAL; std::abs(height) < m_rules.Depth(4))
            way = way - *axis * height;
        // The worst lack counts, not the sum: 30 wanted and 20 there gives 10.
        lack = std::max(lack, least - length(way));
    }
    return lack > m_rules.Millimetres(1e-3) ? lack : 0;
}
std::vector<Point3> Neighbours::Others() const { return each(m_others, &Other::at); }
bool Neighbours::Cover(const Point3& p) const {
    return std::ranges::any_of(m_sheets, [&](const Sheet& sheet) {
        const auto border = sheet.bars ? Nearest(sheet, p) : std::nullopt;
        return border && border->away < 5 * m_rules.Tolerance();
    });
}
std::vector<Polyline> Neighbours::Borders() const {
    std::vector<Polyline> borders;
    for (const Sheet& sheet : m_sheets)
        for (const BV_ENTITY_t edge : DIEDES_UTILS_ask_edges(sheet.body, all_edges))
            borders.push_back(PolylineOf(edge, m_rules.scale.to_part));
    return borders;
}

double Neighbours::WayToBorder(const Point3& p, const Vector3& normal) const {
    // Built at the first call and kept, since sampling the edges is the costly part. The own edges
    // are added because Borders gives those of the other sheets.
    if (m_borders.empty()) {
        m_borders = Borders();
        for (const BV_ENTITY_t edge : m_own_border) m_borders.push_back(PolylineOf(edge, m_rules.scale.to_part));
    }
    const auto along = [&](const Point3& to) { return to - p - normal * dot(to - p, normal); };
    double least = HUGE_VAL;
    for (const Polyline& border : m_borders)
        for (std::size_t i = 1; i < border.size(); ++i) {
            const Vector3 from = along(border[i - 1]), way = along(border[i]) - from;
            // The nearest place on a straight piece, held between its ends. From (-2, 3) with a
            // way of (8, 0) f is 16 / 64 = 0.25, which gives (0, 3) and a distance of 3. The tiny
            // floor keeps a piece without length from dividing by zero.
            const double f = std::clamp(-dot(from, way) / std::max(dot(way, way), 1e-300), 0., 1.);
            least = std::min(least, length(from + way * f));
        }
    return least;
}
bool Neighbours::IsClear(const Point3& p) const {
    const auto known = std::ranges::find_if(m_known, [&](const Disc& d) { return distance(d.middle, p) < d.radius; });
    if (known != m_known.end()) return known->is_clear;
    const Point3 at = p * m_rules.scale.to_kernel;
    const auto own = m_own_face.nearest(at);
    const bool is_clear = own && along_sheet(at, *own) < 5 * fine && !Cover(p);
    // Kept a tenth short of the border, since the polylines only come near the true edges. With a
    // border 10 away, later points less than 9 from here get this answer without a kernel call.
    const double radius = own ? 0.9 * WayToBorder(p, own->normal) : 0;
    if (radius > m_rules.Millimetres(1)) m_known.push_back({p, radius, is_clear}); // smaller ones help nobody
    return is_clear;
}
double Neighbours::Room(const Point3& p, double to_edge) const {
    double room = m_rules.edge_offset;
    // A hole must be clearly nearer than both the offset and the edge. With an offset of 8, a
    // tolerance of 0.01 and the edge 5 away the limit is 4.95: a hole at 4.97 changes nothing, one
    // at 4 leaves room for 4.
    const BV_range_o nearer{std::min(room - m_rules.Tolerance(), 0.99 * to_edge) * m_rules.scale.to_kernel};
    if (const BV_range_r hole = BV_range(m_holes, p * m_rules.scale.to_kernel, nearer))
        room = hole.distance * m_rules.scale.to_part;
    for (const Sheet& sheet : m_sheets) {
        const auto border = Nearest(sheet, p);
        if (!border) continue;
        // On a sheet that bars there is no room at all. On one that does not, its border is no
        // hindrance and the room stays as it was.
        const bool is_below = border->away < 5 * m_rules.Tolerance();
        if (is_below && sheet.bars) return 0;
        if (!is_below && border->away < room - m_rules.Tolerance() && IsWithinOwn(border->point)) room = border->away;
    }
    return room;
}
} // namespace KYR::Weld
