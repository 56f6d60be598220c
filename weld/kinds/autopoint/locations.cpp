// Spaces the welds along the centre line of a flange, and turns them alike.
#include "weld/kinds/autopoint/locations.h"
#include "host/kernel/topology.h"
#include "host/part/occurrence.h"
#include "weld/kinds/autopoint/beside.h"

namespace KYR::Weld {
namespace {
// ---- how many, and how far apart ----------------------------------------------------------------------------------

int gaps_in(double length, const PlacementRules& rules) {
    // The small addition keeps an exact multiple of the widest spacing from being rounded down.
    // With 30 as the most and no tolerance, a length of 100 gives 3 gaps of 33.3, which are too
    // wide, so it becomes 4 of 25.
    const int gaps = static_cast<int>((length + rules.Millimetres(1e-6)) / rules.most_spacing);
    const bool too_wide = !gaps || length / gaps - rules.spacing_tolerance > rules.most_spacing + rules.Tolerance();
    // Without a whole gap this cannot hold, so a short length still gets one gap and the divisions
    // by the result are sound.
    const bool too_near = gaps && rules.site.count && length / (gaps + 1) < rules.least_spacing - rules.Tolerance();
    return gaps + (too_wide && !too_near);
}
EvenRow row_round(double length, const PlacementRules& rules) {
    // A closed run has as many welds as gaps. The row starts half a gap from the seam, so the gap
    // across it equals the others: 4 welds on 100 stand at 12.5, 37.5, 62.5 and 87.5.
    int count = gaps_in(length, rules);
    while (count < rules.least_points && length / (count + 1) >= rules.least_spacing) ++count;
    return {count, length / count / 2, length / count};
}
// Where another weld would be too near, those at the ends rather move inwards than leave a gap that is too wide.
EvenRow drawn_together(EvenRow row, const PlacementRules& rules) {
    if (!rules.site.count || row.count < 2 || row.spacing <= rules.WidestGap() + rules.Tolerance()) return row;
    // The row shrinks about its own middle: 4 welds 40 apart with 30 as the most start 15 later
    // and span 90 instead of 120.
    row.start += (row.count - 1) * (row.spacing - rules.most_spacing) / 2;
    row.spacing = rules.most_spacing;
    return row;
}
EvenRow row_on(const Line& line, double narrowest, const PlacementRules& rules) {
    const Run& run = line.run();
    // Where the flange runs out to a tip, that does not count.
    const auto is_tip = [&](std::size_t i) {
        // A rung must be narrow both against the flange and in itself, so a flange that is slim
        // throughout is not taken for a tip.
        return run[i].width() <= std::min(0.8 * narrowest, rules.Millimetres(6));
    };
    std::size_t first = 0, last = run.size() - 1;
    while (first + 1 < run.size() && is_tip(first + 1)) ++first;
    while (last > 0 && is_tip(last - 1)) --last;
    // The length may come out negative where the end distances overlap or the whole run counts as
    // tip. Its half still leads back to the middle: on a run of 20 with end distances of 15, start
    // is 15, length -10, and the weld stands at 10.
    const double start = line.station(first) + rules.end_distance;
    const double length = line.station(last) - rules.end_distance - start, room = length + rules.Millimetres(1e-6);

    // Too short for the least number of points at full spacing, so the least spacing decides
    // instead. With 3 points, 30 as the most and 20 as the least, a length of 50 takes three welds
    // 25 apart, 30 takes two, and 15 takes one in its middle.
    if ((rules.least_points - 1) * rules.most_spacing > room || length <= rules.Tolerance()) {
        const double least = rules.least_spacing;
        if (room < least || length <= rules.Tolerance()) return {1, start + length / 2, length};
        return room >= 2 * least ? EvenRow{3, start, length / 2} : drawn_together({2, start, length}, rules);
    }
    const int gaps = gaps_in(length, rules);
    return drawn_together({gaps + 1, start, length / gaps}, rules);
}

// ---- the points ---------------------------------------------------------------------------------------------------

// Along the row, whichever side of the flange they are on.
std::vector<Line::Place> places_on(const Line& line, const EvenRow& even, const Neighbours* neighbours,
                                   const Clearance& clearance) {
    // Filled in the order of the sides, as rows[side] is looked up by it below.
    std::vector<RowBeside> rows;
    std::vector<std::pair<double, int>> welds;
    for (int side = 0; side < line.sides(); ++side) {
        if (neighbours) rows.emplace_back(line, side, *neighbours, clearance);
        for (const double station : neighbours ? rows.back().Stations(even) : even.Stations())
            if (line.at(station, side)) welds.emplace_back(station, side); // else one weld stands in the middle there
    }
    // By station first and then by side, so the two welds of a pair follow each other.
    std::ranges::sort(welds);
    std::vector<Line::Place> places;
    for (const auto& [station, side] : welds) {
        auto place = neighbours ? rows[side].PlaceAt(station) : line.at(station, side);
        // Only without a site count does a weld that found no place beside its neighbours fall
        // back to its even one. The line is known to have a place there, since stations without
        // one were left out above.
        if (!place && !line.rules().site.count) place.emplace(*line.at(station, side));
        if (place) places.push_back(*place);
    }
    return places;
}
void add_points(OverlapSheet& sheet, const std::vector<Line::Place>& places, const EvenRow& even) {
    int number = 0;
    for (const Line::Place& place : places) {
        EasySpotPoint& p = sheet.NewPoint();
        // Pairs share one mark and do not use up a number, so the single welds of a run count on
        // from 0 without a break.
        p.sequence_number = place.is_one_of_two ? EasySpotPoint::one_of_a_pair : number++;
        p.spacing = even.spacing;
        p.start_distance = even.start;
        p.vertex = place.at;
        p.direction = place.direction;
        // Until here its length is that of a step between two rungs.
        VEC3_unitize(p.direction);
    }
}

// ---- which way they look ------------------------------------------------------------------------------------------

struct NearEdge {
    double distance;
    bool is_sharp;
};
std::optional<NearEdge> nearest_edge(tag_t body, const Point3& p, const PlacementRules& rules) {
    if (!body) return {};
    const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(body);
    // The edges belong to the prototype, so the point of an occurrence is first taken into the
    // prototype's space.
    const Point3 at = own == body ? p : OCC_untransform_point(body, p);
    const BV_range_r near = BV_range(BV_BODY_ask_edges(PX_ask_ptag_of_ky_eid(own)), at * scale_of(own).to_kernel);
    if (!near) return {};
    return NearEdge{near.distance * rules.scale.to_part, !BV_EDGE_is_smooth(near.a.entity, 45 * degrees)};
}
// The welds of a flange are turned alike: by the side on which its metal ends, and does not bend away.
bool is_cut_edge(const Point3& p, const std::array<tag_t, 2>& bodies, const PlacementRules& rules) {
    const auto top = nearest_edge(bodies[0], p, rules);
    // At an edge of the upper body, that edge alone decides: sharp is cut, smooth is a bend.
    // Further in, the body below is asked, and a missing body counts as cut.
    if (!top || top->distance <= 5 * rules.Tolerance()) return !top || top->is_sharp;
    const auto below = nearest_edge(bodies[1], p, rules);
    return !below || (below->distance <= rules.Millimetres(6) && below->is_sharp);
}
} // namespace

void CreateWeldLocations(OverlapSheet& sheet, const ClearanceBrowserInterference& region, const PlacementRules& rules,
                         const Neighbours* neighbours) {
    const std::optional<Ladder>& ladder = sheet.ladder;
    if (!ladder) return;

    // Points that the sheet had before keep their place, normal and direction; only those from
    // this index on are finished below.
    const auto known = static_cast<std::ptrdiff_t>(sheet.Points().size());
    const Clearance clearance(region.faces, sheet.box, neighbours, rules);
    const std::vector<Run> runs = RunsOn(sheet.sheet, *ladder, rules);
    for (const Run& run : runs) {
        const Line line(run, rules);
        // Scraps between holes are passed over, but a run that is the only one is kept however
        // short it is.
        if (runs.size() > 1 && line.length() < rules.flange_width) continue;
        const EvenRow even = IsRound(run) ? row_round(line.length(), rules) : row_on(line, ladder->narrowest, rules);
        add_points(sheet, places_on(line, even, neighbours, clearance), even);
    }
    const auto all = static_cast<std::ptrdiff_t>(sheet.Points().size());
    if (all == known) return;

    const auto [to_kernel, to_part] = rules.scale;
    const std::array top{region.AskFaceSetParentBody(0), region.AskFaceSetParentBody(1)};
    // Decided once, at one end of the middle rung, and applied to the new points of all runs, so
    // that they do not turn singly.
    const bool turned = !is_cut_edge(ladder->rungs[ladder->rungs.size() / 2].a, top, rules);
    const FaceFinder faces(sheet.sheet);
    for (std::ptrdiff_t i = known; i < all; ++i) {
        EasySpotPoint& p = sheet.Points()[i];
        const auto on = faces.nearest(p.vertex * to_kernel);
        // The centre line is made of straight steps between rungs and may leave a curved sheet, so
        // the point is put back on it. Where no face is found it stays, and looks along Z.
        if (on) p.vertex = on->point * to_part;
        p.normal = on ? on->normal : Vector3{0, 0, 1};
        if (turned) p.direction = -p.direction;
    }
}

bool LiesOn(const OverlapSheet& sheet, const Point3& place, double reach) {
    // Place and reach are compared unscaled with sheet and box, so they must be in metres. A place
    // outside the box is refused even if it is within reach of the sheet.
    return FACETOPS_ask_is_pt_in_box_3d(place, sheet.box) && BV_range(sheet.sheet, place, {reach});
}
void RemovePointsTooCloseToOverlapSheetEdges(OverlapSheet& sheet, const PlacementRules& rules) {
    if (sheet.Points().empty()) return;
    const BV_list outline = DIEDES_UTILS_ask_outer_laminar_edges(sheet.sheet);
    const BV_range_o within{rules.LeastToEdge() * rules.scale.to_kernel};
    // Goes through the points that were there before, too. Only the outer outline is measured, so
    // a point near the edge of a hole is not removed here.
    sheet.RemoveWeldPoints(
        [&](const Point3& p) { return static_cast<bool>(BV_range(outline, p * rules.scale.to_kernel, within)); });
}
} // namespace KYR::Weld
