// Where a further sheet lies on a side of a flange, what it leaves is a flange of its own, and gets the welds that it
// lacks. The hollow of a hat is none: no electrode comes there.
#include "host/geometry/make_curve.h"
#include "host/geometry/overlap.h"
#include "host/kernel/measure.h"
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/geometry/owned.h"
#include "weld/kinds/autopoint/crowd.h"
#include "weld/kinds/autopoint/hollows.h"
#include "weld/kinds/autopoint/ladder.h"
#include "weld/kinds/autopoint/locations.h"
#include <map>
#include <ranges>

namespace KYR::Weld {
using Region = ClearanceBrowserInterference;

namespace {
using Covers = std::map<tag_t, BV_list>; // the sheets on which each further body lies

bool is_below(const Point3& metres, const Vector3& up, tag_span bodies, const PlacementRules& rules) {
    const Point3 at = metres * rules.scale.to_part;
    return !INT_ray_body(at, up, bodies, 1).empty() || !INT_ray_body(at, -up, bodies, 1).empty();
}

// Around all places of one body, where it spans what lies between these.
Owned span_of(const BV_list& feet, tag_t body, const FaceFinder& sheet, const PlacementRules& rules) {
    const auto middle_of = [](BV_ENTITY_t foot) {
        const Box3 box = BV_TOPOL_find_box(foot);
        return Math::middle(box.lo, box.hi);
    };
    std::optional<FaceHit> below;
    for (std::size_t i = 1; i < feet.size() && !below; ++i) {
        const Point3 between = Math::middle(middle_of(feet[i - 1]), middle_of(feet[i]));
        const auto hit = sheet.nearest(between, rules.AskBrevelBoundingBoxTol());
        if (hit && is_below(hit->point, hit->normal, {&body, 1}, rules)) below = hit;
    }
    if (!below) return {};
    std::vector<Point3> corners;
    Vector3 along{};
    for (const BV_ENTITY_t foot : feet)
        for (const BV_ENTITY_t edge : DIEDES_UTILS_ask_outer_laminar_edges(foot)) {
            const std::vector<Point3> ends = CurveEvaluator(BV_list{edge}, 5 * fine).equal_points(9);
            corners.insert(corners.end(), ends.begin(), ends.end());
            if (const Vector3 way = ends.back() - ends.front(); length(way) > length(along)) along = way;
        }
    const Vector3 up = below->normal;
    along = along - up * dot(along, up);
    VEC3_unitize(along);
    const Vector3 across = cross(up, along);
    const auto range = [&](const Vector3& axis) {
        const auto [low, high] = std::ranges::minmax(
            corners | std::views::transform([&](const Point3& p) { return dot(p - below->point, axis); }));
        return std::pair(low, high);
    };
    const auto [back, front] = range(along);
    const auto [right, left] = range(across);
    if (std::min(front - back, left - right) <= fine) return {}; // it is seen edge-on
    return Owned(
        BV_BODY_create_sheet_rectangle(below->point + along * ((back + front) / 2) + across * ((right + left) / 2), up,
                                       along, front - back, left - right));
}
Covers covers_of(const OverlapSheet& sheet, const Region& region, const Regions& regions) {
    Covers covers;
    for (const Region& other : regions.Items()) {
        if (other.AskNumberFaceSets() != 2 || region.AskNumberSharedBodies(other) != 1) continue;
        for (const OverlapSheet& beside : other.Sheets()) {
            if (FACETOPS_ask_are_boxes_disjoint_3d(sheet.box, beside.box)) continue;
            for (const tag_t body : other.AskBodies())
                if (!std::ranges::count(region.AskBodies(), body)) covers[body].push_back(beside.sheet);
        }
    }
    return covers;
}
// A row fits there, and at least one place of it lies outside the hollows of these bodies.
bool can_be_welded(BV_ENTITY_t rest, tag_span bodies, const PlacementRules& rules) {
    const auto ladder = LadderOf(rest, DIEDES_UTILS_ask_outer_laminar_edges(rest), rules);
    const FaceFinder face(rest);
    return ladder && std::ranges::any_of(ladder->rungs, [&](const Rung& rung) {
               const auto on = face.nearest(rung.centre() * rules.scale.to_kernel);
               return on && !is_below(on->point, on->normal, bodies, rules);
           });
}
std::vector<Owned> rests_of(const OverlapSheet& sheet, const Covers& covers, const PlacementRules& rules) {
    const FaceFinder here(sheet.sheet);
    OwnedList spans;
    BV_list all;
    tag_list bodies;
    for (const auto& [body, feet] : covers) {
        bodies.push_back(body);
        all.insert(all.end(), feet.begin(), feet.end());
        if (Owned span = span_of(feet, body, here, rules)) spans.add(span.release());
    }
    all.insert(all.end(), spans.get().begin(), spans.get().end());
    const double area = BV_TOPOL_eval_mass_props(sheet.sheet).amount;
    std::vector<Owned> rests;
    for (const BV_ENTITY_t left :
         WELDSHEET_create_uncovered_sheets(rules.AskBrevelBoundingBoxTol(), {sheet.sheet}, all)) {
        Owned rest(left);
        if (BV_TOPOL_eval_mass_props(left).amount <= 0.999 * area && can_be_welded(left, bodies, rules))
            rests.push_back(std::move(rest));
    }
    return rests;
}
// No metal between two welds of a row is farther from them than half the widest gap. What lies as near to a row that
// holds the flange needs no second one.
bool is_held(const Point3& p, const std::vector<Point3>& welds, const PlacementRules& rules) {
    for (const Point3& from : welds)
        for (const Point3& to : welds) {
            const Vector3 way = to - from;
            const double apart = dot(way, way), f = apart > 0 ? std::clamp(dot(p - from, way) / apart, 0., 1.) : 0;
            if (std::sqrt(apart) <= rules.WidestGap() + rules.Tolerance() &&
                distance(from + way * f, p) < rules.WidestGap() / 2)
                return true;
        }
    return false;
}
// A rest lies on the sheet of which it is one.
std::vector<const EasySpotPoint*> laid_on(const OverlapSheet& here, const Region& region, const Crowd& crowd,
                                          const PlacementRules& rules) {
    const double reach = rules.Depth(region.AskNumberFaceSets()) * rules.scale.to_kernel;
    std::vector<const EasySpotPoint*> welds;
    for (const OverlapSheet& sheet : region.Sheets())
        if (crowd.IsLaid(sheet))
            for (const EasySpotPoint& p : sheet.Points())
                if (LiesOn(here, p.vertex * rules.scale.to_kernel, reach)) welds.push_back(&p);
    return welds;
}
} // namespace

// Those through all sheets of the region, on the rest and beside it.
std::vector<Point3> Regions::WeldsAround(const OverlapSheet& rest, const Region& region, const Crowd& crowd,
                                         std::span<const OldWeld> old) const {
    const Box3 around = FACETOPS_increase_box_3d(rest.box, rules.WidestGap() * rules.scale.to_kernel);
    std::vector<Point3> welds;
    for (const Region& other : Items())
        if (region.AskNumberSharedBodies(other) == region.AskNumberFaceSets())
            for (const OverlapSheet& sheet : other.Sheets())
                if (crowd.IsLaid(sheet))
                    for (const EasySpotPoint& p : sheet.Points()) welds.push_back(p.vertex);
    for (const OldWeld& weld : old)
        if (FACETOPS_ask_is_pt_in_box_3d(weld.place, around) && region.IsSameFlange(weld.parts).held)
            welds.push_back(weld.place * rules.scale.to_part);
    std::erase_if(welds,
                  [&](const Point3& p) { return !FACETOPS_ask_is_pt_in_box_3d(p * rules.scale.to_kernel, around); });
    return welds;
}

void Regions::FindRests(Crowd& crowd) {
    std::vector<std::pair<Region*, Owned>> found; // new sheets would come among those that are looked at
    for (Region& region : Items()) {
        const int own = region.AskNumberFaceSets();
        if (region.return_code > 0 || own < 2 || own > 3) continue;
        for (const OverlapSheet& sheet : std::as_const(region).Sheets())
            if (const Covers covers = covers_of(sheet, region, *this); !covers.empty())
                for (Owned& rest : rests_of(sheet, covers, rules)) found.emplace_back(&region, std::move(rest));
    }
    for (auto& [region, body] : found) {
        OverlapSheet& rest = region->NewSheet();
        rest.sheet = body.release();
        rest.box = FACETOPS_increase_box_3d(BV_TOPOL_find_box(rest.sheet), rules.AskBrevelBoundingBoxTol());
        rest.is_rest = true;
        crowd.Add(*region, rest);
    }
}

void Regions::WeldRests(Crowd& crowd, const Hollows& hollows, std::span<const OldWeld> old) {
    FromTheHighestStacks([&](Region& region, OverlapSheet& sheet) {
        if (sheet.is_rest) WeldRest(region, sheet, crowd, hollows, old);
    });
}
void Regions::WeldRest(Region& region, OverlapSheet& rest, Crowd& crowd, const Hollows& hollows,
                       std::span<const OldWeld> old) {
    rest.RemoveWeldPoints([](const Point3&) { return true; });
    Neighbours neighbours = NeighboursOf(region, rest);
    AddOldWelds(neighbours, region, rest, old);
    for (const EasySpotPoint* p : laid_on(rest, region, crowd, rules)) neighbours.AddWeld({p->vertex, false});
    crowd.TellOf(neighbours, region, rest, RulesOf(region).least_spacing);
    LayWithinReach(region, rest, neighbours, hollows);
    const std::vector<Point3> welds = WeldsAround(rest, region, crowd, old);
    rest.RemoveWeldPoints([&](const Point3& p) { return neighbours.Lack(p) > 0 || is_held(p, welds, rules); });
    RemovePointsOutOfReach(region, rest, hollows);
    crowd.Lay(rest);
}

// Rows that were laid later may have left room in those before them.
std::vector<Box3> Regions::FillGaps(const std::vector<Box3>& changed, const Crowd& crowd, const Hollows& hollows,
                                    std::span<const OldWeld> old) {
    std::vector<Box3> filled;
    FromTheHighestStacks([&](Region& region, OverlapSheet& sheet) {
        const int known = static_cast<int>(sheet.Points().size());
        if (!known || !crowd.IsLaid(sheet)) return;
        const double least = RulesOf(region).least_spacing;
        const Box3 reach = FACETOPS_increase_box_3d(sheet.box, least * rules.scale.to_kernel);
        if (std::ranges::all_of(changed, [&](const Box3& b) { return FACETOPS_ask_are_boxes_disjoint_3d(b, reach); }))
            return;
        Neighbours neighbours = NeighboursOf(region, sheet);
        crowd.TellOf(neighbours, region, sheet, least);
        if (neighbours.IsEmpty() && neighbours.Others().empty()) return; // its row is even
        for (const EasySpotPoint* p : laid_on(sheet, region, crowd, rules)) {
            neighbours.AddWeld({p->vertex, false});
            neighbours.KeepOff(p->vertex, p->normal, least);
        }
        CreateWeldLocations(sheet, region, RulesOf(region), &neighbours);
        const std::vector<Point3> welds =
            sheet.is_rest ? WeldsAround(sheet, region, crowd, old) : std::vector<Point3>{};
        for (int p = static_cast<int>(sheet.Points().size()) - 1; p >= known; --p)
            if (const Point3 at = std::as_const(sheet).Points()[p].vertex;
                neighbours.Lack(at) > 0 || is_held(at, welds, rules))
                sheet.RemoveWeldPoint(p);
        RemovePointsOutOfReach(region, sheet, hollows);
        if (std::ssize(std::as_const(sheet).Points()) > known) filled.push_back(sheet.box);
    });
    return filled;
}
} // namespace KYR::Weld
