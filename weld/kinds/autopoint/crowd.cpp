// Welds through the same parts keep the distance of these, others that of the site.
#include "weld/kinds/autopoint/crowd.h"
#include "host/kernel/measure.h"
#include "host/math/triangle.h"
#include "host/part/measure.h"
#include "host/part/occurrence.h"
#include "weld/kinds/autopoint/locations.h"
#include <algorithm>
#include <cmath>

namespace KYR::Weld {
namespace {
// Keeps account of which rows of welds are laid, so that each further row can be told what to keep
// off. The constructor makes one row for each sheet of each region and copies the places where its
// welds would stand alone. Lay marks a row, and from then on TellOf, WeldsOn and WeldsAround read
// its points from the sheet as they are at that moment, while SpacingBeside compares the copied
// places of rows still to come. Rows are known by the address of their sheet, so the regions and
// old points must outlive the crowd and the sheets must not move.
std::vector<Point3> places_on(const OverlapSheet& sheet) { return each(sheet.Points(), &EasySpotPoint::vertex); }
// A row of fewer than two points has no stretch to measure to and counts as endlessly far.
double distance_to_row(const Point3& p, const std::vector<Point3>& row) {
    double least = HUGE_VAL;
    for (std::size_t i = 1; i < row.size(); ++i)
        least = std::min(least, distance(nearest_between(row[i - 1], row[i], p), p));
    return least;
}
// Through fewer sheets of a stack, or more.
bool goes_on_from(const std::vector<std::string>& row, const std::vector<std::string>& other) {
    // std::includes needs both lists sorted, which parts_of sees to. {hat, pan} goes on from {hat,
    // pan, rail}, but not from {hat, rail}.
    return row.size() != other.size() && (std::ranges::includes(row, other) || std::ranges::includes(other, row));
}
std::vector<std::string> parts_of(const Region& region) {
    std::vector<std::string> parts = region.AskConnectedParStrings();
    std::ranges::sort(parts);
    return parts;
}
} // namespace

// In whole cubic millimetres. Of a pile of more sheets than one weld joins, several groups are as large.
static double metal_of(const Region& stack) {
    double volume = 0;
    for (const tag_t shown : stack.AskBodies()) {
        const tag_t body = DIEDES_UTILS_OCC_ask_prototype_of_tag(shown);
        volume += ES_ask_volume(body) * std::pow(scale_of(body).to_kernel * 1e3, 3);
    }
    // Rounded, so that tiny differences in the computed volumes don't decide the order.
    return std::round(volume);
}
void SortFlanges(std::vector<Flange>& flanges) {
    std::map<const OverlapSheet*, std::pair<double, double>> sizes; // the area in whole square millimetres
    // Computed once before sorting, as the sort asks for its key many times. Pairs compare by area
    // first; the metal only breaks ties, and only for regions of four sheets.
    for (const Flange& f : flanges)
        sizes[f.sheet] = {std::round(BV_TOPOL_eval_mass_props(f.sheet->sheet).amount * 1e6),
                          f.region->AskNumberFaceSets() == 4 ? metal_of(*f.region) : 0};
    std::ranges::stable_sort(flanges, {}, [&](const Flange& f) { return sizes[f.sheet]; });
}

Crowd::Crowd(const Regions& regions, const OldPoints& old) : m_regions(regions), m_rules(regions.rules), m_old(old) {
    // Has one number for each region, in the order of Items().
    const std::vector<int> piles = regions.AskPiles();
    for (std::size_t i = 0; i < regions.Items().size(); ++i) {
        const Region& region = regions.Items()[i];
        for (const OverlapSheet& sheet : region.Sheets())
            m_rows.push_back({&sheet, parts_of(region), places_on(sheet), &region, piles[i]});
    }
}
const Crowd::Row* Crowd::RowOn(const OverlapSheet& sheet) const {
    const auto row = std::ranges::find(m_rows, &sheet, &Row::sheet);
    return row == m_rows.end() ? nullptr : &*row;
}
// A sheet without a row is passed over silently.
void Crowd::Lay(const OverlapSheet& sheet) {
    const auto row = std::ranges::find(m_rows, &sheet, &Row::sheet);
    if (row != m_rows.end()) row->is_laid = true;
}

void Crowd::TellOf(Neighbours& neighbours, const Region& region, const OverlapSheet& sheet, double least) const {
    const auto [to_kernel, to_part] = m_rules.scale;
    const Box3 reach = FACETOPS_increase_box_3d(sheet.box, least * to_kernel);
    const Row* own = RowOn(sheet);
    // Welds of rows through the same parts keep `least`, others the site's spacing; rows that take
    // turns in a pile are left out, as one weld serves for both.
    for (const Row& row : m_rows)
        if (row.is_laid && &row != own && !(own && row.TakesTurnsWith(*own)))
            for (const EasySpotPoint& weld : row.sheet->Points())
                if (FACETOPS_ask_is_pt_in_box_3d(weld.vertex * to_kernel, reach))
                    neighbours.KeepOff(
                        {weld.vertex, weld.normal, own && row.parts == own->parts ? least : m_rules.site.spacing});
    // Old welds are in kernel units and are converted only when passed on, whereas points of rows
    // are converted for the test against the box.
    for (const OldWeld& weld : m_old.welds)
        if (FACETOPS_ask_is_pt_in_box_3d(weld.place, reach))
            neighbours.KeepOff({weld.place * to_part, weld.axis,
                                region.IsSameFlange(weld.parts).same ? least : m_rules.site.spacing, true});
    // Each locator brings its own distance, so the box is grown anew for it.
    for (const auto& [place, apart] : m_old.locators)
        if (FACETOPS_ask_is_pt_in_box_3d(place, FACETOPS_increase_box_3d(sheet.box, apart * to_kernel)))
            neighbours.KeepOff({place * to_part, {}, apart, true});
}

std::vector<Neighbours::Weld> Crowd::WeldsOn(const Region& region, const OverlapSheet& here) const {
    const auto [to_kernel, to_part] = m_rules.scale;
    const int sheets = region.AskNumberFaceSets();
    std::vector<Neighbours::Weld> welds;
    // The flag is set for an old weld that joins another number of parts than the region has
    // sheets.
    for (const OldWeld* weld : m_regions.WeldsThrough(region, here, m_old.welds))
        welds.push_back({weld->place * to_part, std::ssize(weld->parts) != sheets});
    for (const Row& row : m_rows)
        if (row.is_laid && row.region == &region)
            for (const EasySpotPoint& p : row.sheet->Points())
                if (LiesOn(here, p.vertex * to_kernel, m_rules.Depth(sheets) * to_kernel))
                    welds.push_back({p.vertex, false});
    return welds;
}
std::vector<Point3> Crowd::WeldsAround(const Region& region, const OverlapSheet& rest) const {
    const auto [to_kernel, to_part] = m_rules.scale;
    const Box3 around = FACETOPS_increase_box_3d(rest.box, m_rules.WidestGap() * to_kernel);
    std::vector<Point3> welds;
    // As many shared bodies as the region has sheets means that the row's welds go through all of
    // them, and perhaps through more.
    for (const Row& row : m_rows)
        if (row.is_laid && region.AskNumberSharedBodies(*row.region) == region.AskNumberFaceSets())
            for (const EasySpotPoint& weld : row.sheet->Points()) welds.push_back(weld.vertex);
    for (const OldWeld& weld : m_old.welds)
        if (region.IsSameFlange(weld.parts).held) welds.push_back(weld.place * to_part);
    std::erase_if(welds, [&](const Point3& at) { return !FACETOPS_ask_is_pt_in_box_3d(at * to_kernel, around); });
    return welds;
}

double Crowd::SpacingBeside(const OverlapSheet& sheet, double least) const {
    const Row* own = RowOn(sheet);
    double spacing = least;
    for (const Row& row : m_rows) {
        if (!own || row.is_laid || &row == own || row.welds.size() < 2 || goes_on_from(row.parts, own->parts)) continue;
        if (row.sheet->is_rest || row.TakesTurnsWith(*own)) continue; // a rest only gets what the other rows lack
        const double apart = row.parts == own->parts ? least : m_rules.site.spacing;
        // Starts at the limit, so the root below never gets a negative number.
        double nearest = apart;
        int beside = 0;
        for (const Point3& weld : own->welds)
            if (const double away = distance_to_row(weld, row.welds); away < apart) {
                ++beside;
                nearest = std::min(nearest, away);
            }
        const double room = m_rules.Millimetres(0.1); // in which the weld between them may stand
        // A weld midway between two others is farthest from both. With rows 15 mm apart and 25 to
        // keep, half the gap must be the root of 625 - 225, which is 20, so the spacing becomes
        // 40.1.
        const double needed = 2 * std::sqrt(apart * apart - nearest * nearest) + room;
        // One weld near the other row leaves room beside it; only two or more have to move apart.
        if (beside > 1) spacing = std::max(spacing, needed);
    }
    return spacing;
}
} // namespace KYR::Weld
