// Looks along the axis of the weld for what lies on its sheets, and for what closes it in.
#include "weld/kinds/autopoint/hollows.h"
#include "host/kernel/topology.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/preferences/tables.h"
#include "weld/kinds/autopoint/flanges.h"
#include <cmath>
#include <ranges>

namespace KYR::Weld {
namespace {
// Follows the axis of a weld through the sheets and reads from it what lies there. MetalBelow
// turns the hits of a line into stretches of metal, and PileAt cuts out those that touch each
// other at the weld; the answers on the stack, its gaps and its unjoined sheets build on that
// pile. CoverOf and AskWallsOver use MetalBelow directly, since they look for what stands apart
// from the stack. Distances count from the start of the line, which for most questions lies above
// the weld, so they are compared with that offset and not with 0.
constexpr double highest_hollow = 1000, lowest_hollow = 10; // in millimetres; the tip of an electrode fits into it

tag_list faces_of(tag_span bodies) {
    tag_list faces;
    for (const tag_t body : bodies) std::ranges::copy(ES_solid_ask_faces(body), std::back_inserter(faces));
    return faces;
}
} // namespace

// The face by which the line enters, or the flange beside it where that is a bend: the sheet lies in the stack with
// that one.
tag_t Hollows::FlangeOf(const Metal& metal, const Vector3& up) const {
    // The normal of a surface body may point either way, so only its slope counts; that of a solid
    // must look up.
    const auto is_flange = [&](tag_t face, const Vector3& normal) {
        const double rise = dot(normal, up);
        return (IsSurfaceBody(metal.body) ? std::abs(rise) : rise) > std::cos(10 * degrees) && !IsBend(face, m_rules);
    };
    if (metal.is_level && !IsBend(metal.face, m_rules)) return metal.face;
    tag_t flange = 0;
    // Shrinks with each flange found, so the last one taken is the nearest. If none lies within
    // bend_radius the answer is 0.
    double reach = m_rules.bend_radius;
    for (const tag_t face : ES_solid_ask_faces(metal.body))
        if (const auto near = FILLWELD_range_array_occurrences(metal.point, {&face, 1}, reach);
            near && is_flange(face, near->normal)) {
            flange = face;
            reach = near->distance;
        }
    return flange;
}

// Members are built in the order of their declaration in the class, so m_sheets has to stay ahead
// of m_faces, and that ahead of m_finder.
Hollows::Hollows(const Regions& regions)
    : m_rules(regions.rules), m_sheets(regions.sheets), m_faces(faces_of(m_sheets)), m_finder(tag_span(m_faces)),
      m_access(m_sheets, Tool::gun) {}

// Hits are taken from near to far. Two plates of 2 mm and 1 mm, the first 3 mm below the start,
// give 3 to 5 and 5 to 6; where the far side lies beyond depth, the end stays at HUGE_VAL.
std::vector<Hollows::Metal> Hollows::MetalBelow(const Point3& top, const Vector3& up, double depth) const {
    std::vector<Metal> all;
    for (const FaceHit& hit : m_finder.ray(top, -up)) {
        if (hit.distance > depth) break;
        const tag_t face = m_faces[hit.index], body = ES_solid_ask_body(face);
        const double rise = dot(hit.normal, up);
        const auto entered =
            std::ranges::find_if(all, [&](const Metal& metal) { return metal.body == body && metal.to == HUGE_VAL; });
        if (IsSurfaceBody(body))
            all.push_back({body, hit.distance, hit.distance, std::abs(rise) > std::cos(10 * degrees), face, hit.point});
        else if (rise > 0)
            all.push_back({body, hit.distance, HUGE_VAL, rise > std::cos(10 * degrees), face, hit.point});
        else if (entered != all.end())
            entered->to = hit.distance;
        else
            all.insert(all.begin(),
                       {body, 0, hit.distance, -rise > std::cos(10 * degrees), face, top}); // it begins there
    }
    return all;
}
tag_t Hollows::CoverOf(const ClearanceBrowserInterference& sheets, const PointNormal& at, const Vector3& along) const {
    const tag_list own = sheets.AskBodies();
    if (std::ranges::any_of(own, IsSurfaceBody)) return 0; // nobody knows how thick they are
    // The line starts twice face_gap above the weld, so that metal close over it is seen too; the
    // upper side of the stack is then at the distance barred.
    const double touching = m_rules.face_gap, barred = 2 * touching,
                 depth = barred + m_rules.Depth(sheets.AskNumberFaceSets());
    const auto is_own = [&](const Metal& metal) { return std::ranges::count(own, metal.body) != 0; };
    const std::vector<Metal> pile = MetalBelow(at.point + at.normal * barred, at.normal, depth + barred);
    // Metal of others is rated HUGE_VAL, so it comes out on top only if the pile has no own sheet,
    // which the next check catches.
    const auto top = std::ranges::min_element(
        pile, {}, [&](const Metal& metal) { return is_own(metal) ? std::abs(metal.from - barred) : HUGE_VAL; });
    if (top == pile.end() || !is_own(*top) || pile.end() - top < std::ssize(own)) return 0; // in doubt
    // The check before leaves enough entries for this step: with three own sheets, bottom is two
    // places after top.
    const auto bottom = top + std::ssize(own) - 1;
    // Others that lie on these, each on the next, are joined as well. A sheet that is folded over its own edge would be
    // joined twice.
    const auto cover_in = [&](const std::vector<Metal>& there) -> tag_t {
        // With a face_gap of 0.2 mm, a level sheet 0.1 mm above the stack widens it and is no
        // cover, while one 0.3 mm above is. One 0.5 mm above leaves enough room and does not
        // count.
        double upper = top->from, lower = bottom->to;
        for (const Metal& metal : there)
            if (metal.from - lower <= touching) lower = std::max(lower, metal.to);
        // Upwards the pile is gone through from below, so that each sheet that was added can carry
        // the next one.
        for (const Metal& metal : there | std::views::reverse)
            if (upper - metal.to <= touching) upper = std::min(upper, metal.from);
        for (const Metal& metal : there) {
            const double away = std::max(top->from - metal.to, metal.from - bottom->to);
            const bool is_hem = is_own(metal) && std::ranges::count(there, metal.body, &Metal::body) > 1;
            // A second layer of an own sheet is a cover even where it touches, while another sheet
            // has to lie outside the widened stack.
            const bool is_apart = is_hem ? away > -m_rules.Tolerance() : metal.to < upper || metal.from > lower;
            if (metal.is_level && is_apart && away < barred) return metal.face;
        }
        return 0;
    };
    if (const tag_t cover = cover_in(pile)) return cover;
    const Vector3 across = cross(at.normal, along);
    // A sheet may end just short of the weld, so four places around it are tried as well, still
    // measured against the stack at the weld itself.
    for (const Vector3& way : {along, -along, across, -across}) {
        const Point3 beside = at.point + way * (0.99 * m_rules.site.to_border) + at.normal * barred;
        if (const tag_t cover = cover_in(MetalBelow(beside, at.normal, depth + barred))) return cover;
    }
    return 0;
}

std::vector<Hollows::Metal> Hollows::PileAt(const Point3& p, const Vector3& up) const {
    const double reach = m_rules.Depth(4);
    const std::vector<Metal> all = MetalBelow(p + up * reach, up, 2 * reach);
    // This is 0 for metal that holds p, which lies at the distance reach, and otherwise the way to
    // its nearer end.
    const auto away = [&](const Metal& metal) { return std::max({0., metal.from - reach, reach - metal.to}); };
    auto top = std::ranges::min_element(all, {}, away), bottom = top;
    if (top == all.end()) return {};
    // Sheets that run into each other have a negative gap and touch as well. With reach at 20 and
    // a face_gap of 0.2, stretches 19 to 20, 20 to 21.5 and 30 to 31 give a pile of the first two.
    const auto touch = [&](const Metal& upper, const Metal& lower) {
        return lower.from - upper.to <= m_rules.face_gap;
    };
    while (top != all.begin() && touch(*(top - 1), *top)) --top;
    while (bottom + 1 != all.end() && touch(*bottom, *(bottom + 1))) ++bottom;
    return {top, bottom + 1};
}
tag_list Hollows::StackAt(const ClearanceBrowserInterference& region, const PointNormal& at) const {
    std::vector<Metal> pile = PileAt(at.point, at.normal);
    std::set<tag_t> seen;
    std::erase_if(pile, [&](const Metal& metal) { return !seen.insert(metal.body).second; }); // a hem lies there twice
    const tag_list own = region.AskBodies();
    const auto is_own = [&](const Metal& metal) { return std::ranges::count(own, metal.body) != 0; };
    // Compares numbers only, so it relies on each body being left in the pile once.
    if (std::ranges::count_if(pile, is_own) != std::ssize(own)) return {};
    const double reach = m_rules.Depth(4);
    while (pile.size() > 4) {
        const Metal &top = pile.front(), &bottom = pile.back();
        const bool is_top_farther = reach - top.from > bottom.from - reach;
        // Another sheet goes before an own one. Of two others at the ends the one whose upper face
        // is farther from the weld goes: with 3 mm above and 5 mm below, the lower one.
        pile.erase(!is_own(top) && (is_own(bottom) || is_top_farther) ? pile.begin() : pile.end() - 1);
    }
    tag_list faces;
    // Another sheet without a flange nearby is left out, while an own one keeps the face by which
    // the line enters.
    for (const Metal& metal : pile)
        if (const tag_t flange = FlangeOf(metal, at.normal); flange || is_own(metal))
            faces.push_back(flange ? flange : metal.face);
    return faces;
}
double Hollows::GapAt(const ClearanceBrowserInterference& region, const PointNormal& at) const {
    const tag_list own = region.AskBodies();
    const std::vector<Metal> pile = PileAt(at.point, at.normal);
    double widest = 0;
    // Only direct neighbours that both belong to the region count. After a sheet that ends at 3.0,
    // a start at 3.2 gives 0.2 and one at 2.9 gives 0.1.
    for (std::size_t i = 1; i < pile.size(); ++i)
        if (std::ranges::count(own, pile[i - 1].body) && std::ranges::count(own, pile[i].body))
            widest = std::max(widest, std::abs(pile[i].from - pile[i - 1].to));
    return WELD_ADV_round_up(widest, Advisor::DecimalsIn(m_rules.scale)); // as the advisor compares it
}
std::set<std::string> Hollows::AskUnjoined(const OldWeld& weld) const {
    const std::vector<Metal> pile =
        weld.axis ? PileAt(weld.place * m_rules.scale.to_part, *weld.axis) : std::vector<Metal>{};
    std::set<std::string> unjoined;
    for (const Metal& metal : pile)
        if (const std::string sheet = PartOf(metal.body); !std::ranges::count(weld.parts, sheet))
            unjoined.insert(sheet);
    // Above four layers nothing is reported; a hem counts twice here.
    return pile.size() > 4 ? std::set<std::string>{} : unjoined;
}

// The stack reaches up to the first body that neither lies on the one before nor is joined by the weld.
tag_list Hollows::AskWallsOver(const OldWeld& weld, const std::set<std::string>& sheets) const {
    tag_list walls;
    if (!weld.axis) return walls;
    const Point3 at = weld.place * m_rules.scale.to_part;
    const double depth = m_rules.Depth(static_cast<int>(sheets.size())), tip = m_rules.Millimetres(lowest_hollow);
    const auto is_joined = [&](tag_t body) { return sheets.contains(PartOf(body)); };
    tag_list others = those(m_sheets, std::not_fn(is_joined));
    // Each direction has a stack of its own that starts at the weld, and adds one entry at most.
    for (const Vector3& up : {-*weld.axis, *weld.axis}) {
        double top = 0; // of the stack
        for (const Metal& metal : MetalBelow(at, -up, m_rules.Millimetres(highest_hollow))) {
            if (metal.from - top <= m_rules.face_gap || (metal.from <= depth && is_joined(metal.body))) {
                // A thin sheet may end inside a thicker one, so the top must not go back.
                top = std::max(top, metal.to);
                continue;
            }
            const Point3 above = at + up * (top + tip / 2);
            // If the stack ends at 3 mm, a body at 9 mm leaves less than 10 mm and is a wall at
            // once. With one at 20 mm it depends on whether the place at 8 mm is open.
            if (metal.from - top < tip)
                walls.push_back(is_joined(metal.body) ? 0 : metal.body);
            else if (!m_access.IsOpenTo(above, up))
                walls.push_back(m_access.AskLidOver(above, up, others));
            break;
        }
    }
    return walls;
}
} // namespace KYR::Weld
