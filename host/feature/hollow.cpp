// Looks round from the place, through the cells of a cube that lies along its plates: so it sees the same in whatever
// way the part is turned.
#include "host/feature/hollow.h"
#include "host/feature/thickness.h"
#include "host/geometry/curve.h"
#include "host/geometry/opposite_face.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "host/part/measure.h"
#include "host/ui/all_cores.h"
#include <algorithm>
#include <limits>
#include <map>

namespace {
// A tool with the arm that leads it is a cone: it gets into a hollow about 2.5 times as deep as wide. Where it has room
// in a closed one, a welder has, too. That of a torch may bend once, at its neck or at the wrist: it gets round a
// bracket, and behind a flange.
constexpr double length_of_tool = 1.5; // metres
constexpr std::array bends{0.08, 0.16};
const double half_angle_of_tool = std::atan(0.2);

// Along each edge of the cube: where a tool has room, one of them looks out. A bent one has more ways.
constexpr int cells = 8, cells_before_bend = 4;
// Through all cells, where y leads up. Those away from the plates come first: most places are open there.
std::vector<Vector3> looks_round(int cells) {
    constexpr Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    std::vector<Vector3> looks;
    for (const auto& [ahead, right, up] :
         {std::array{y, z, x}, {x, y, z}, {z, x, y}, {-z, x, y}, {-x, y, z}, {-y, z, x}})
        for (int i = 0; i < cells; ++i)
            for (int j = 0; j < cells; ++j)
                looks.push_back(unit(ahead + right * ((2 * i + 1.) / cells - 1) + up * ((2 * j + 1.) / cells - 1)));
    std::ranges::stable_sort(looks, std::greater{}, &Vector3::y);
    return looks;
}
} // namespace

ToolAccess::Plate ToolAccess::Known(tag_t body) {
    return {body, FaceFinder(tag_span(ES_solid_ask_faces(body))), Obstacle(body), ES_ask_box(body)};
}
ToolAccess::ToolAccess(tag_span plates, Tool tool)
    : ToolAccess(tool, plates.empty() ? 1 : scale_of(plates[0]).to_kernel, each(plates, Known)) {}
ToolAccess::ToolAccess(Tool tool, double metres, std::vector<Plate> plates)
    : m_tool(tool), m_metres(metres), m_plates(std::move(plates)), m_boxes(each(m_plates, &Plate::box)) {}
ToolAccess ToolAccess::Among(tag_span plates) const {
    return {m_tool, m_metres, each(plates, [&](tag_t body) {
                const auto known = std::ranges::find(m_plates, body, &Plate::body);
                return known != m_plates.end() ? *known : Known(body);
            })};
}
tag_t ToolAccess::FirstSeen(const Point3& p, const Vector3& direction) const {
    std::vector<std::pair<double, const Plate*>> ahead;
    for (const Plate& plate : m_plates)
        if (const double way = way_into_box(plate.box, p, direction); std::isfinite(way))
            ahead.emplace_back(way, &plate);
    std::ranges::sort(ahead);
    double nearest = std::numeric_limits<double>::infinity();
    tag_t seen = 0;
    for (const auto& [way, plate] : ahead) {
        if (way > nearest) break;
        const std::vector<FaceHit> hits = plate->faces.ray(p, direction);
        if (!hits.empty() && hits[0].distance < nearest) nearest = hits[0].distance, seen = plate->body;
    }
    return seen;
}
bool ToolAccess::IsFree(const Point3& p, const Vector3& direction, double metres) const {
    const double reach = metres / m_metres;
    const auto is_in_way = [&](std::size_t i) { return m_plates[i].solid.IsMet(p, direction, reach); };
    if (m_inWay < m_plates.size() && is_in_way(m_inWay)) return false; // as it was of the last look
    return !m_boxes.any_along(
        p, direction, 0,
        [&](int i) {
            const auto plate = static_cast<std::size_t>(i);
            if (plate == m_inWay || !is_in_way(plate)) return false;
            m_inWay = plate;
            return true;
        },
        reach);
}
// From the start the cone goes on as wide as it is that far from its tip.
std::optional<Vector3> ToolAccess::RoomAlong(Vector3 axis, const Point3& start, const Vector3& up, double from,
                                             double to) const {
    constexpr int most_tries = 6, ways = 12;
    for (int tries = 0; tries < most_tries; ++tries) {
        const Matrix3 axes = MTX3_init_y_z(up, axis);
        Vector3 free{};
        int count = 0;
        bool was_free = true;
        for (int i = 0; i < ways; ++i) { // two that look away from each other, then the next two
            const double turn = 360 * degrees * (i / 2) / ways + 180 * degrees * (i % 2);
            const Vector3 aside = axes.x * std::cos(turn) + axes.y * std::sin(turn),
                          side = axis * std::cos(half_angle_of_tool) + aside * std::sin(half_angle_of_tool);
            const double wide = from * std::tan(half_angle_of_tool);
            const bool is_free =
                (wide == 0 || IsFree(start, aside, wide)) && IsFree(start + aside * (wide / m_metres), side, to - from);
            if (i % 2 && !is_free && !was_free) return {}; // away from one wall it runs into the other
            was_free = is_free;
            if (is_free) free = free + side, ++count;
        }
        if (count == ways) return axis;
        axis = unit(free); // away from what is in its way
    }
    return {};
}
static std::vector<Vector3> looks_from_plate(const Vector3& up, const Vector3& along = {}, int cells_of_edge = cells) {
    static const std::vector<Vector3> straight = looks_round(cells), before_bend = looks_round(cells_before_bend);
    const Vector3 aside = cross(up, std::abs(up.x) < 0.9 ? Vector3{1, 0, 0} : Vector3{0, 1, 0});
    const auto& [x, y, z] = MTX3_init_y_z(up, length(cross(up, along)) > 0.1 ? along : aside);
    return each(cells_of_edge == cells ? straight : before_bend,
                [&](const Vector3& look) { return x * look.x + y * look.y + z * look.z; });
}
// Straight up from a weld in a corner lies the opposite one, where a ray slips in between the plates.
bool ToolAccess::IsInPlate(const Point3& place, const Vector3& up) const {
    const Matrix3 axes = MTX3_init_z(up);
    const Vector3 direction = unit(up + axes.x * 0.03 + axes.y * 0.017);
    return std::ranges::any_of(m_plates, [&](const Plate& plate) { // from the inside, whatever lies on it
        if (way_into_box(plate.box, place, direction) > 0) return false;
        const std::vector<FaceHit> hits = plate.faces.ray(place, direction);
        return !hits.empty() && dot(hits[0].normal, direction) > 0;
    });
}
bool ToolAccess::IsOpenTo(const Point3& place, const Vector3& up, const Vector3& along) const {
    if (IsInPlate(place, up)) return false;
    const auto gets_out = [&](const Vector3& look) {
        return IsFree(place, look, length_of_tool) && RoomAlong(look, place, up, 0, length_of_tool);
    };
    if (std::ranges::any_of(looks_from_plate(up, along), gets_out)) return true;
    return m_tool == Tool::torch &&
           std::ranges::any_of(bends, [&](double bend) { return IsOpenRound(bend, place, up, along); });
}
bool ToolAccess::IsOpenRound(double bend, const Point3& place, const Vector3& up, const Vector3& along) const {
    const std::vector<Vector3> looks = looks_from_plate(up, along, cells_before_bend);
    return std::ranges::any_of(looks, [&](const Vector3& look) {
        const auto neck = IsFree(place, look, bend) ? RoomAlong(look, place, up, 0, bend) : std::nullopt;
        if (!neck) return false;
        const Point3 wrist = place + *neck * (bend / m_metres);
        return std::ranges::any_of(looks, [&](const Vector3& arm) {
            return dot(arm, *neck) > -0.1 && IsFree(wrist, arm, length_of_tool) &&
                   RoomAlong(arm, wrist, up, bend, length_of_tool);
        });
    });
}

ToolAccess ToolAccess::Without(tag_span plates) const {
    std::vector<Plate> rest = m_plates;
    std::erase_if(rest, [&](const Plate& plate) { return std::ranges::count(plates, plate.body); });
    return {m_tool, m_metres, std::move(rest)};
}
tag_t ToolAccess::AskLidOver(const Point3& place, const Vector3& up, tag_span later) const {
    if (!Without(later).IsOpenTo(place, up)) return 0;
    std::map<tag_t, int> seen;
    for (const Vector3& look : looks_from_plate(up))
        if (const tag_t plate = FirstSeen(place, look); std::ranges::count(later, plate)) ++seen[plate];
    std::vector<std::pair<int, tag_t>> lids; // the largest one first
    for (const auto& [plate, times] : seen) lids.emplace_back(-times, plate);
    std::ranges::sort(lids);
    for (const auto& [times, lid] : lids)
        if (Without({&lid, 1}).IsOpenTo(place, up)) return lid;
    return lids.empty() ? 0 : lids.front().second; // under a further layer none opens the place alone
}

bool is_mostly(bool is_ring, const std::function<bool(double share)>& is_so_at) {
    const double aside = is_ring ? 1 / 3. : 0.2;
    const bool amid = is_so_at(0.5), before = is_so_at(0.5 - aside);
    return amid == before ? amid : is_so_at(0.5 + aside);
}
// Whether a tool gets to most of one side of a weld. Nothing where that lies on plates.
static std::optional<bool> is_open_to(BV_ENTITY_t side, const BV_mass& size, const ToolAccess& access, double to_part) {
    constexpr double aside = 1e-4;
    const BV_ENTITY_t border = BV_EDGE_curve_on_face(BVP_FACE_ask_long_edges(side)[0], side);
    const CurveEvaluator along(border);
    const FaceFinder surface(side);
    const double eighth = size.periphery / 8, // of a strip
        half_breadth = eighth - std::sqrt(std::max(0., eighth * eighth - size.amount / 4));
    bool is_open_somewhere = false;
    const bool is_closed_in =
        is_mostly(along.closed(aside), [&](double share) { // along its middle, on the left of its border
            const CurvePoint start = along.at_share(share);
            const Vector3 way = unit(start.d1), inwards = cross(surface.nearest(start.point)->normal, way);
            const FaceHit on = *surface.nearest(start.point + inwards * half_breadth);
            const Point3 p = (on.point + on.normal * aside) * to_part;
            if (access.IsInPlate(p, on.normal)) return false;
            const bool is_open = access.IsOpenTo(p, on.normal, way);
            is_open_somewhere |= is_open;
            return !is_open;
        });
    BV_ENTITY_delete(border);
    return is_closed_in || is_open_somewhere ? std::optional(!is_closed_in) : std::nullopt;
}
enum class ClosedIn { no, partly, mostly };
static ClosedIn ask_closed_in(tag_t weld, const ToolAccess& access) {
    std::vector<std::pair<BV_mass, BV_ENTITY_t>> sides;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(weld)))
        sides.emplace_back(BV_TOPOL_eval_mass_props(face), face);
    std::ranges::stable_sort(sides, std::greater{}, [](const auto& s) { return s.first.amount; });
    double open = 0, largest = 0;
    std::vector<std::pair<double, BV_ENTITY_t>> closed;
    BV_list open_sides;
    for (const auto& [size, side] : sides) {
        if (size.amount < largest / 8) break; // the ends of the weld
        const std::optional<bool> is_open = is_open_to(side, size, access, scale_of(weld).to_part);
        if (!is_open) continue;
        if (*is_open)
            open += size.amount, open_sides.push_back(side);
        else
            closed.emplace_back(size.amount, side);
        largest = std::max(largest, size.amount);
    }
    double closed_in = 0;
    for (const auto& [size, side] : closed) // the root of a groove weld looks down into its gap
        if (!std::ranges::count(open_sides, SMD_ask_opposite_face(side))) closed_in += size;
    constexpr double alike = 1.001; // both sides of most welds
    return closed_in > alike * open ? ClosedIn::mostly : closed_in > 0 ? ClosedIn::partly : ClosedIn::no;
}
ClosedInWelds PLATE_ask_closed_in(tag_span welds, tag_span plates) {
    const ToolAccess access(plates, Tool::torch);
    const auto closed = AnswersOnAllCores<ClosedIn>(welds.size(), "welds",
                                                    [&](std::size_t i) { return ask_closed_in(welds[i], access); });
    ClosedInWelds found;
    for (std::size_t i = 0; i < welds.size(); ++i)
        if (closed[i] != ClosedIn::no)
            (closed[i] == ClosedIn::mostly ? found.mostly : found.partly).push_back(welds[i]);
    return found;
}
