// The nodes of the tree by their rows, and which old weld goes to which location.
#include "weld/kinds/autopoint/regions.h"
#include "weld/kinds/mark/matching.h"
#include "weld/kinds/point/queries.h"

namespace KYR::Weld {
// Resolves tree rows to places of region, sheet and point, and matches old welds to the present
// points. A place found for a region or sheet leaves the deeper indices unset, which callers
// recognise as negative. For reuse, HandOutReuseFeatures gives each weld to the region with the
// nearest point, and MapFeaturesToPoints then pairs welds and points within a region.
EasySpotPoint* Regions::PointAt(const TreePlace& place) {
    if (!ValidateInterferenceIndex(place.region)) return nullptr;
    const auto sheets = Items()[place.region].Sheets();
    if (place.sheet < 0 || place.sheet >= std::ssize(sheets)) return nullptr;
    const auto points = sheets[place.sheet].Points();
    return place.point >= 0 && place.point < std::ssize(points) ? &points[place.point] : nullptr;
}

TreePlace Regions::GetInterferenceIndexFromTreeList(int row) const {
    for (int i = 0; row && i < std::ssize(Items()); ++i) {
        if (Items()[i].tree_object == row) return {i};
        for (int s = 0; s < std::ssize(Items()[i].Sheets()); ++s) {
            const OverlapSheet& sheet = Items()[i].Sheets()[s];
            if (sheet.tree_object == row) return {i, s};
            for (int p = 0; p < std::ssize(sheet.Points()); ++p)
                if (sheet.Points()[p].tree_object == row) return {i, s, p};
        }
    }
    return {};
}
BV_ENTITY_t Regions::GetOverlapSheetFromTreeList(int row) const {
    const TreePlace place = GetInterferenceIndexFromTreeList(row);
    return place.sheet < 0 ? BV_ENTITY_null : Items()[place.region].Sheets()[place.sheet].sheet;
}
void Regions::CheckNode(int row, bool checked) {
    const TreePlace place = GetInterferenceIndexFromTreeList(row);
    // The deepest index is tested first, since a point's place such as {2, 0, 5} also names its
    // sheet and region. Only that one node changes, not its children or parents.
    if (place.point >= 0)
        PointAt(place)->checked = checked;
    else if (place.sheet >= 0)
        Items()[place.region].Sheets()[place.sheet].checked = checked;
    else if (place.region >= 0)
        Items()[place.region].checked = checked;
}
InterferenceDetails Regions::ReturnInterferenceStatus(int i) const {
    return ValidateInterferenceIndex(i) ? Items()[i].status : InterferenceDetails::NoWeldsNearBodies;
}

// ---- old welds ----------------------------------------------------------------------------------------------------

static Point3 place_of(tag_t weld) {
    const tag_t point = WELDPT_get_point_from_feature(weld);
    return OM::find_as<POINT>(point) ? ES_ask_coordinates_of_point(DIEDES_UTILS_OCC_ask_occ_of_tag(point)) : Point3{};
}

void Regions::HandOutReuseFeatures(tag_span welds) {
    // A single region that already holds welds stops the whole hand-out, so a repeated call cannot
    // add them twice.
    if (!std::ranges::all_of(Items(), &tag_list::empty, &Region::reuse_features)) return;
    for (const tag_t weld : welds) {
        const Point3 at = place_of(weld);
        Region* nearest = nullptr;
        // A weld 7 away from region 0 and 3 away from region 1 goes to region 1; on a tie the
        // earlier region keeps it. If no region has a point, the weld goes nowhere.
        double least = HUGE_VAL;
        for (Region& region : Items())
            for (const OverlapSheet& sheet : region.Sheets())
                for (const EasySpotPoint& p : sheet.Points())
                    if (const double d = distance(p.vertex, at); d < least) {
                        least = d;
                        nearest = &region;
                    }
        if (nearest) nearest->reuse_features.push_back(weld);
    }
    for (int i = 0; i < std::ssize(Items()); ++i)
        if (!Items()[i].reuse_features.empty()) MapFeaturesToPoints(i);
}

void Regions::MapFeaturesToPoints(int i) {
    if (!ValidateInterferenceIndex(i)) return;
    Region& region = Items()[i];
    std::vector<EasySpotPoint*> points;
    std::vector<Point3> now, old;
    for (OverlapSheet& sheet : region.Sheets())
        for (EasySpotPoint& p : sheet.Points()) {
            // Old mappings are cleared before the return code is looked at, so a region with a
            // positive code ends up with none.
            p.mapping_feature = 0;
            points.push_back(&p);
            now.push_back(p.vertex);
        }
    if (region.return_code > 0) return;
    std::ranges::transform(region.reuse_features, std::back_inserter(old), place_of);
    // The entry goals[k] belongs to weld k and is an index into points, or negative for no match.
    // Both lists must therefore keep their order: with three points on the first sheet, goal 4 is
    // the second point of the next sheet. A least spacing of 20 makes the second limit 15.
    const std::vector<int> goals = MapFeaturesToIndices(now, old, {rules.reuse_tolerance, 0.75 * rules.least_spacing});
    for (std::size_t k = 0; k < goals.size(); ++k)
        if (goals[k] >= 0) points[goals[k]]->mapping_feature = region.reuse_features[k];
}

// True when one feature is mapped to two or more points. Points under an unchecked region or sheet
// do not count, but the point's own check mark is not consulted.
bool Regions::IsPointMappedToMultipleFeatures() const {
    std::set<tag_t> mapped;
    for (const Region& region : Items())
        for (const OverlapSheet& sheet : region.Sheets())
            for (const EasySpotPoint& p : sheet.Points())
                if (region.checked && sheet.checked && p.mapping_feature && !mapped.insert(p.mapping_feature).second)
                    return true;
    return false;
}
} // namespace KYR::Weld
