// The search for flanges: pairs of bodies first, then the stacks among them; and what is left out in the end.
#include "host/math/triangle.h"
#include "host/part/entity_form.h"
#include "host/part/measure.h"
#include "host/part/occurrence.h"
#include "host/ui/messages.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/base/preferences/gauges.h"
#include "weld/kinds/autopoint/crowd.h"
#include "weld/kinds/autopoint/flanges.h"
#include "weld/kinds/autopoint/hollows.h"
#include "weld/kinds/autopoint/locations.h"
#include <cmath>

// Finds where sheets lie on each other and leaves welds on those flanges. Find makes a region for
// each touching pair, gives the pairs trial points to learn where further sheets lie, appends the
// stacks behind the pairs, lays the rows beside each other and at last thins out welds that would
// double. Rows through more sheets are laid first, and a finished row goes into a Crowd that later
// ones keep off. FillRows lays rows again where flanges were emptied, and Clear frees the kernel
// bodies. All steps share rules and the regions in Items(), which are also referred to by index.
OM_REGISTER(KYR::Weld::Regions, (1u << 31) + 2, KYR::OM::builder_part, "KYR::Weld::Regions", 0)

namespace KYR::Weld {
namespace {
std::vector<std::array<tag_t, 2>> touching_pairs(tag_span bodies, tag_span one_unit, double gap) {
    // The undo scope ends with this function, so the pairs are copied out as plain tags of bodies
    // before the data set and its interferences go.
    const UNDO_scope only_looking("Find Overlap Regions"); // takes the data set away again
    const tag_t dataset = CLEAR_create_dataset(CONTEXT_ask_root_part(), "AUTOPOINT_TEMP_DATASET");
    CLEAR_set_default_clear_zone(dataset, gap);
    CLEAR_set_obj_list(dataset, bodies);
    CLEAR_set_unit_set(dataset, one_unit);
    CLEAR_do_clearance_analysis(dataset);
    std::vector<std::array<tag_t, 2>> pairs;
    for (const tag_t interference : CLEAR_ask_interferences(dataset)) {
        const auto [first, second] = CLEAR_ask_interf_pair(interference);
        pairs.push_back({first, second});
    }
    return pairs;
}

void attempt(Region& region, const std::function<void(Region&)>& step) {
    // What UNDO_protect returns is kept with the region, and the lambda itself ends in 0. So a
    // region that fails leaves its code for later steps to go by, while the search goes on with
    // the next one.
    region.return_code = UNDO_protect("Create Feature Set", [&] { return region.log(), step(region), 0; });
}

template <class Test> void remove_points(Region& region, const Test& goes) {
    for (OverlapSheet& sheet : region.Sheets()) sheet.RemoveWeldPoints(goes);
}

// With a weld that joins the same parts if there is one, else with the last that lies on the sheet.
std::optional<Region::Likeness> compare(const Region& region, const OverlapSheet& sheet, std::span<const OldWeld> welds,
                                        double reach) {
    std::optional<Region::Likeness> likeness;
    for (const OldWeld& weld : welds)
        if (LiesOn(sheet, weld.place, reach)) {
            // Overwritten by each weld on the sheet until one joins the same parts. So an empty
            // result means that no old weld lies here, and one that is not same tells in what the
            // last weld differs.
            likeness = region.IsSameFlange(weld.parts);
            if (likeness->same) break;
        }
    return likeness;
}
} // namespace

OldPoints OldPointsOfAssembly(double to_kernel) {
    OldPoints points;
    for (const ShownWeld& one : ShownWelds(CONTEXT_ask_root_part())) {
        const auto& parms = *parms_of<WeldParms>(one.weld);
        const Family family = AskFamily(parms.Kind());
        const auto* weld = dynamic_cast<const DiscreteWeld*>(&parms);
        const tag_t point = parms.AskPoint();
        // Without a point there is no place to keep off. Within the weld family just spots count,
        // while features of other families go on and end up among the locators.
        if (!point || (family == Family::weld && !(weld && weld->IsSpot()))) continue;
        // A weld in a component has its point in that component's own space. The occurrence gives
        // it where the assembly shows it, and turns the axis below in the same way.
        const tag_t shown = one.component ? OCC_establish_occurrence(one.component, point) : point;
        const Point3 place = ES_ask_coordinates_of_point(shown) * to_kernel;
        if (family != Family::weld) {
            points.locators.push_back({place, AskAdvisorLimits(parms.Kind()).minSpacing});
            continue;
        }
        OldWeld& old =
            points.welds.emplace_back(OldWeld{one.weld->ask_tag(), place, {}, PartsJoinedBy(one.weld->ask_tag())});
        if (const auto matrix = GetWeldMatrix(one.weld)) old.axis = OCC_transform_direction(shown, matrix->axes.z);
    }
    return points;
}

// Places on all beads and fills of adhesive, in metres.
static std::vector<Point3> places_of_adhesive(double to_kernel) {
    const auto is_adhesive = [](const FEATURE_RECORD* weld) {
        const int kind = parms_of<WeldParms>(weld)->Kind();
        return kind == Kind::bead || kind == Kind::fill;
    };
    std::vector<Point3> places;
    for (const ShownWeld& one : ShownWelds(CONTEXT_ask_root_part(), is_adhesive))
        for (const tag_t body : one.objects)
            if (es0017(body) == EntityForm::solid_body)
                for (const tag_t face : ES_solid_ask_faces(body))
                    places.push_back(ES_ask_middle_of_face(face).point * to_kernel);
    return places;
}

void Regions::Find(tag_span bodies, tag_span one_unit, bool old_ones_stay) {
    Clear();
    sheets.assign(bodies.begin(), bodies.end());
    if (rules.site.count) adhesive = {places_of_adhesive(rules.scale.to_kernel)};
    ProgressBar progress;
    progress.Update("Finding Interferences", 1, 1);
    for (const auto& pair : touching_pairs(bodies, one_unit, rules.face_gap)) NewRegion().bodies = pair;

    // Counted before stacks are added: pairs keep the indices below this number, stacks get those
    // from it on, and the loops below rely on that.
    const int pairs = static_cast<int>(Items().size());
    FlangeFinder finder(rules);
    PlacementRules probing = rules;
    probing.site = {};
    // With 40 as the widest spacing and an edge offset of 8 the trial points are laid with 16. The
    // site limits are off for them, since they only probe; the rows that follow go by RulesOf.
    probing.most_spacing = std::min(rules.most_spacing, 2 * rules.edge_offset); // no strip lies between two
    for (int i = 0; i < pairs; ++i) {
        progress.Update("Single welds", i + 1, pairs);
        attempt(Items()[i], [&](Region& pair) {
            finder.FindFaces(pair);
            CreateOverlapSheetsAndPoints(pair, probing); // its locations tell which further sheets lie there
        });
    }
    const Hollows hollows(*this);
    for (int i = 0; i < pairs; ++i) {
        progress.Update("Multiple weld faces", i + 1, pairs);
        FindOtherInterferenceRegions(i, hollows);
    }
    // Has to come after the stacks exist and before RulesOf is asked for them, since that reads
    // site_spacing.
    AskSiteSpacings();
    for (int i = pairs, all = static_cast<int>(Items().size()); i < all; ++i) {
        progress.Update("Multiple weld points", i + 1, all);
        attempt(Items()[i], [&](Region& stack) { CreateOverlapSheetsAndPoints(stack, RulesOf(stack)); });
    }
    KeepOffNeighbours(rules.site.count && old_ones_stay ? OldPointsOfAssembly(rules.scale.to_kernel) : OldPoints{},
                      hollows);
    DeletePoints();
}

// The advisor wants spots through thick sheets farther apart.
void Regions::AskSiteSpacings() {
    if (!rules.site.differ_by_sheets) return;
    Advisor::Tables tables;
    const WELD_ADV_CSV_TABLE_s& spacings = tables[AdvisorTable::spacing];
    if (spacings.empty()) return;
    for (Region& region : Items()) {
        std::vector<double> thicknesses;
        for (const tag_t body : region.AskBodies()) {
            const tag_t part = PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(body));
            thicknesses.push_back(Advisor::AskGauge(part, rules.scale).thickness);
        }
        region.site_spacing = Advisor::SpacingOfStack(thicknesses, spacings).spacing.value_or(0);
    }
}
// Say the user wants 20 to 40 with a tolerance of 5, and the site counts. A site spacing of 30
// just raises the least to 30, one of 42 gives 42 to 45, and one of 50 makes both 50.
PlacementRules Regions::RulesOf(const Region& region) const {
    PlacementRules own = rules;
    own.least_spacing = std::max(rules.least_spacing, region.site_spacing);
    if (!rules.site.count || own.least_spacing <= rules.most_spacing) return own;
    // What the site allows is used up to the widest gap that the user allows; only beyond that is it exceeded.
    own.most_spacing = std::max(own.least_spacing, rules.WidestGap());
    // The tolerance has gone into most_spacing already, and WidestGap would add it a second time:
    // 50 in place of 45. Where least and most are equal it stays, or the row would have no play at
    // all.
    if (own.most_spacing > own.least_spacing) own.spacing_tolerance = 0;
    return own;
}

// Those through more sheets come first, and the rows through fewer go on from theirs.
void Regions::FromTheHighestStacks(const std::function<void(Region&, OverlapSheet&)>& use) {
    // The list is made before use runs, so sheets that are added meanwhile are not visited. Below,
    // the stable sort keeps the order of SortFlanges among flanges through equally many sheets.
    std::vector<Flange> flanges;
    for (Region& region : Items())
        for (OverlapSheet& sheet : region.Sheets()) flanges.push_back({&region, &sheet});
    if (rules.site.count) SortFlanges(flanges);
    std::ranges::stable_sort(flanges, std::greater{}, [](const Flange& f) { return f.region->AskNumberFaceSets(); });
    for (const auto& [region, sheet] : flanges)
        if (region->return_code <= 0) AttemptRow(*sheet, [&] { use(*region, *sheet); });
}
void Regions::KeepOffNeighbours(const OldPoints& old, const Hollows& hollows) {
    for (Region& region : Items()) // they get what the rows lack in the end
        for (OverlapSheet& sheet : region.Sheets())
            if (sheet.is_rest) sheet.RemoveWeldPoints([](const Point3&) { return true; });
    if (rules.site.count) { // the crowd wants to know where each row would stand alone
        FromTheHighestStacks([&](Region& region, OverlapSheet& sheet) {
            if (sheet.is_rest) return;
            const Neighbours neighbours = NeighboursOf(region, sheet);
            sheet.RemoveWeldPoints([](const Point3&) { return true; });
            CreateWeldLocations(sheet, region, RulesOf(region), &neighbours);
        });
        // Rests are cut out after this first pass, before the Crowd is built from the regions, and
        // stay empty until FillUp.
        FindRests();
    }
    Crowd crowd(*this, old);
    FromTheHighestStacks([&](Region& region, OverlapSheet& sheet) {
        const auto likeness =
            compare(region, sheet, old.welds, rules.Depth(region.AskNumberFaceSets()) * rules.scale.to_kernel);
        // A welded flange keeps its points, as UpdateInterferenceStatus needs them to find out
        // that it is welded. It is not handed to the crowd, and so FillUp passes it over, too.
        if (sheet.is_rest || (likeness && likeness->same)) return; // that one will get no others
        sheet.RemoveWeldPoints([](const Point3&) { return true; });
        Lay(region, sheet, crowd, hollows);
        // Rows are handed over one by one, so that each later row, through as many or fewer
        // sheets, can keep off this one.
        crowd.Lay(sheet);
    });
    if (rules.site.count) FillUp(crowd, hollows);
}

// Of two rows side by side a weld of the one and a weld of the other have a third that is nearer to both.
static bool are_neighbours(const Point3& a, const Point3& b, const std::vector<Point3>& welds) {
    // Both a and b are in the list themselves; the factor keeps them from ruling each other out.
    // In a row at 0, 20 and 40 the ends are no neighbours, as the middle one is 20 from both,
    // which is less than 39.96.
    const double apart = 0.999 * distance(a, b);
    return std::ranges::none_of(
        welds, [&](const Point3& third) { return std::max(distance(third, a), distance(third, b)) < apart; });
}
// No metal between two neighbours of a row is farther from them than half the widest gap. What lies as near to a row
// that holds the flange needs no second one.
static bool is_held(const Point3& p, const std::vector<Point3>& welds, const PlacementRules& rules) {
    // With a widest gap of 45 and neighbours at 0 and 40, a place beside their middle is held at
    // 22 from the line and not at 23, the limit being 22.5.
    for (const Point3& from : welds)
        for (const Point3& to : welds)
            if (distance(from, to) <= rules.WidestGap() + rules.Tolerance() &&
                distance(nearest_between(from, to, p), p) < rules.WidestGap() / 2 && are_neighbours(from, to, welds))
                return true;
    return false;
}
// Round a corner two rows of a flange come as near to each other as their middle line does not tell.
static void keep_straight_distance(OverlapSheet& sheet, int known, double least) {
    // Backwards, so that a removal does not shift the points still to be looked at. Of two that
    // are too near the later one goes; points below known are compared with, but stay.
    for (int p = static_cast<int>(std::as_const(sheet).Points().size()) - 1; p >= known; --p) {
        const Point3 at = std::as_const(sheet).Points()[p].vertex;
        for (int q = 0; q < p; ++q)
            if (distance(std::as_const(sheet).Points()[q].vertex, at) < least) {
                sheet.RemoveWeldPoint(p);
                break;
            }
    }
}
// Adds what its row lacks beside all that is there. A flange without welds gets one that stands as far from others as
// it can; all further ones keep their distance.
bool Regions::Lay(Region& region, OverlapSheet& sheet, const Crowd& crowd, const Hollows& hollows) {
    const double least = RulesOf(region).least_spacing;
    const int known = static_cast<int>(sheet.Points().size());
    Neighbours neighbours = NeighboursOf(region, sheet);
    if (rules.site.count) crowd.TellOf(neighbours, region, sheet, least);
    if (known && neighbours.IsEmpty() && neighbours.Others().empty()) return false; // its row is even
    const std::vector<Neighbours::Weld> own = crowd.WeldsOn(region, sheet);
    for (const auto& [at, joins_others] : own) {
        neighbours.AddWeld({at, joins_others});
        // A weld that joins other sheets is held to the site's general spacing, one of this flange
        // to the least for its own stack, which may be larger for thick sheets.
        if (rules.site.count) neighbours.KeepOff({at, {}, joins_others ? rules.site.spacing : least});
    }
    if (rules.site.count) neighbours.LeaveRoom(crowd.SpacingBeside(sheet, least));
    const std::vector<Point3> around = sheet.is_rest ? crowd.WeldsAround(region, sheet) : std::vector<Point3>{};
    LayWithinReach(region, sheet, neighbours, hollows);
    for (int p = static_cast<int>(std::as_const(sheet).Points().size()) - 1; p >= known; --p) {
        const EasySpotPoint& weld = std::as_const(sheet).Points()[p];
        const bool is_first = own.empty() && !sheet.is_rest, is_too_near = neighbours.Lack(weld.vertex, is_first) > 0;
        if (is_too_near || is_held(weld.vertex, around, rules) || !IsInReach(region, sheet, weld, hollows))
            sheet.RemoveWeldPoint(p);
    }
    if (rules.site.count)
        keep_straight_distance(sheet, known, least - rules.Millimetres(1e-3));
    else
        RemovePointsTooCloseToOverlapSheetEdges(sheet, rules);
    // FillUp goes on while this is true. It counts what is left after the weeding, so welds that
    // were laid and taken away again do not keep the rounds going.
    return std::ssize(std::as_const(sheet).Points()) > known;
}
// Where others keep electrodes off, the row goes round them.
void Regions::LayWithinReach(const Region& region, OverlapSheet& sheet, Neighbours& neighbours,
                             const Hollows& hollows) {
    constexpr int most_covers = 4;
    const int known = static_cast<int>(sheet.Points().size());
    // Each new cover makes the row start afresh, since a way round it may bring welds under
    // another one. A further turn needs a cover that is not in the list yet, and the list stops at
    // four, so at most five rows are laid.
    for (bool is_any_new = true; is_any_new;) {
        while (std::ssize(std::as_const(sheet).Points()) > known) sheet.RemoveWeldPoint(known);
        CreateWeldLocations(sheet, region, RulesOf(region), &neighbours);
        is_any_new = false;
        for (const EasySpotPoint& weld : std::as_const(sheet).Points()) {
            if (!rules.site.count || std::ssize(sheet.covers) == most_covers) break;
            const tag_t cover = hollows.CoverOf(region, {weld.vertex, weld.normal}, weld.direction);
            if (!cover || std::ranges::count(sheet.covers, cover)) continue;
            sheet.covers.push_back(cover);
            neighbours.AddCover(cover);
            is_any_new = true;
        }
    }
}
// The weld goes through just the sheets that it joins, these lie on each other, and electrodes get there.
bool Regions::IsInReach(const Region& region, OverlapSheet& sheet, const EasySpotPoint& weld,
                        const Hollows& hollows) const {
    const PointNormal at{weld.vertex, weld.normal};
    // A smaller stack means that one of the sheets is missing at this place, a larger one that the
    // weld would also go through a sheet it does not join.
    if (std::ssize(hollows.StackAt(region, at)) != region.AskNumberFaceSets()) return false;
    if (!rules.site.count) return true;
    if (const double gap = hollows.GapAt(region, at); gap > rules.site.gap) {
        if (gap > sheet.gap) sheet.gap_at = at.point;
        sheet.gap = std::max(gap, sheet.gap);
        return false;
    }
    return !hollows.CoverOf(region, at, weld.direction);
}
// Rows that were laid later may have left room in those before them.
void Regions::FillUp(Crowd& crowd, const Hollows& hollows) {
    constexpr int most_rounds = 6;
    bool is_any_new = true;
    for (int round = 0; round < most_rounds && is_any_new; ++round) {
        is_any_new = false;
        FromTheHighestStacks([&](Region& region, OverlapSheet& sheet) {
            // Flanges that old welds hold were not handed to the crowd and are left alone. Rests
            // come in without that, and in Find they get their first welds here.
            if (!sheet.is_rest && !crowd.IsLaid(sheet)) return;
            is_any_new |= Lay(region, sheet, crowd, hollows);
            crowd.Lay(sheet);
        });
    }
}

std::vector<const OldWeld*> Regions::WeldsThrough(const Region& region, const OverlapSheet& sheet,
                                                  std::span<const OldWeld> welds) const {
    std::vector<const OldWeld*> through;
    for (const OldWeld& weld : welds)
        if (LiesOn(sheet, weld.place, rules.Depth(static_cast<int>(weld.parts.size())) * rules.scale.to_kernel) &&
            region.IsSameFlange(weld.parts).held)
            through.push_back(&weld);
    return through;
}
Neighbours Regions::NeighboursOf(const Region& region, const OverlapSheet& sheet) const {
    Neighbours neighbours(sheet, rules);
    const double reach = rules.Depth(region.AskNumberFaceSets()) * rules.scale.to_kernel;
    if (std::ranges::any_of(adhesive, [&](const Point3& p) { return LiesOn(sheet, p, reach); }))
        neighbours.TellOfAdhesive();
    for (const tag_t cover : sheet.covers) neighbours.AddCover(cover);
    const auto add_foot = [&](BV_ENTITY_t foot) { neighbours.AddFoot(foot); };
    const int own = region.AskNumberFaceSets();
    for (const Region& other : Items()) {
        // For a flange of A and B, the pair B and C shares one body: C lies on a side of the
        // flange and may be in the way. The stack A, B and C holds both bodies, and its welds join
        // A and B too, so the row takes them into account. The region itself meets neither test.
        const int sheets = other.AskNumberFaceSets(), shared = region.AskNumberSharedBodies(other);
        if (shared == 1 && other.IsFastener()) std::ranges::for_each(other.feet, add_foot);
        for (const OverlapSheet& beside : other.Sheets())
            if (sheets == 2 && shared == 1 && !beside.is_rest)
                neighbours.AddSheet(beside, own == 4);
            else if (!sheet.is_rest && sheets > own && shared == own) // a rest has a row of its own
                neighbours.AddWelds(beside);
    }
    return neighbours;
}

std::vector<int> Regions::AskPiles() const {
    std::vector<int> piles;
    for (int i = 0; i < std::ssize(Items()); ++i) {
        piles.push_back(i);
        // Groups of four with at least two sheets in common get one label, also by way of a third:
        // if 7 fits both 3 and 5, it first takes label 3, then each 3 becomes 5. The labels are
        // copied for the call, since it overwrites the elements they are read from.
        for (int k = 0; k < i && Items()[i].AskNumberFaceSets() == 4; ++k)
            if (Items()[k].AskNumberFaceSets() == 4 && Items()[i].AskNumberSharedBodies(Items()[k]) >= 2)
                std::ranges::replace(piles, int(piles[i]), int(piles[k]));
    }
    return piles;
}
static const EasySpotPoint* weld_above(const OverlapSheet& sheet, const EasySpotPoint& own,
                                       const PlacementRules& rules) {
    for (const EasySpotPoint& p : sheet.Points()) {
        const Vector3 way = p.vertex - own.vertex;
        // The way between the points is split into height along the normal and what is left
        // sideways. With a least spacing of 20, a point less than 10 aside counts as the same
        // place.
        const double height = dot(way, own.normal);
        if (std::abs(height) <= 2 * rules.Depth(4) && length(way - own.normal * height) < rules.least_spacing / 2)
            return &p;
    }
    return nullptr;
}
// One weld goes through one group of a pile. Along the row they take turns, each time the one whose sheets are joined
// least so far.
void Regions::TakeTurns() {
    const std::vector<int> piles = AskPiles();
    std::vector<Flange> groups;
    std::map<const Region*, int> pile_of;
    for (int i = 0; i < std::ssize(Items()); ++i) {
        pile_of[&std::as_const(*this).Items()[i]] = piles[i];
        for (OverlapSheet& sheet : Items()[i].Sheets())
            if (std::ranges::count(piles, piles[i]) > 1) groups.push_back({&Items()[i], &sheet});
    }
    SortFlanges(groups);
    std::map<std::pair<tag_t, tag_t>, int> joined;
    const auto each_joint = [&](const Region& region, const std::function<void(int&)>& use) {
        const tag_list bodies = region.AskBodies();
        for (std::size_t i = 1; i < bodies.size(); ++i)
            use(joined[std::minmax(tag_t(bodies[i - 1]), tag_t(bodies[i]))]);
    };
    std::set<const EasySpotPoint*> settled;
    for (const Flange& first : groups)
        for (int p = 0; p < std::ssize(first.sheet->Points()); ++p) {
            const EasySpotPoint* here = &std::as_const(*first.sheet).Points()[p];
            if (settled.contains(here)) continue;
            std::vector<std::pair<Flange, const EasySpotPoint*>> there{{first, here}};
            for (const Flange& other : groups)
                if (other.region != first.region && pile_of[other.region] == pile_of[first.region])
                    if (const EasySpotPoint* above = weld_above(*other.sheet, *here, rules);
                        above && !settled.contains(above))
                        there.emplace_back(other, above);
            const auto times = [&](const auto& group) {
                int sum = 0;
                each_joint(*group.first.region, [&](int& n) { sum += n; });
                return sum;
            };
            // Of groups ABCD and BCDE the first place goes to ABCD, as equal sums leave the first.
            // Then ABCD has 3 and BCDE 2, for BC and CD, so the next place goes to BCDE.
            const auto chosen = std::ranges::min_element(there, {}, times);
            each_joint(*chosen->first.region, [](int& n) { ++n; });
            settled.insert(chosen->second);
            // A group that lacks a sheet of the chosen one has a sheet of its own, which stays
            // unjoined here: more than four lie on each other.
            is_any_too_high |= std::ranges::any_of(there, [&](const auto& group) {
                return group.first.region->AskNumberSharedBodies(*chosen->first.region) < 4;
            });
            for (const auto& group : there)
                if (group.second != chosen->second) {
                    const Point3 at = group.second->vertex;
                    // If the point looked at goes itself, the next one moves to its index, so p
                    // steps back in order not to miss it.
                    p -= group.second == here;
                    group.first.sheet->RemoveWeldPoints([&](const Point3& q) { return distance(q, at) == 0; });
                }
        }
}

void Regions::DeletePoints() {
    // A duplicate gives up the points that lie in the region it refers to. This comes before
    // TakeTurns, which would otherwise count a doubled weld.
    for (Region& region : Items())
        if (ValidateInterferenceIndex(region.duplicate_check) && &Items()[region.duplicate_check] != &region)
            remove_points(region, [&](const Point3& p) {
                return Items()[region.duplicate_check].IsPointInInterference(p, rules.Depth(4));
            });
    TakeTurns();
}

void Regions::UpdateInterferenceStatus() {
    using enum InterferenceDetails;
    const OldPoints old = OldPointsOfAssembly(rules.scale.to_kernel);
    for (Region& region : Items()) {
        const double reach = rules.Depth(region.AskNumberFaceSets()) * rules.scale.to_kernel;
        bool any_welded = false, all_welded = true;
        std::optional<Region::Likeness> other;
        for (OverlapSheet& sheet : region.Sheets()) {
            if (sheet.Points().empty()) continue;
            const auto likeness = compare(region, sheet, old.welds, reach);
            const bool is_welded = likeness && likeness->same;
            if (is_welded) sheet.checked = false;
            if (likeness && !is_welded) other = likeness;
            any_welded |= is_welded;
            all_welded &= is_welded;
        }
        // An old weld of other sheets outweighs those of the same, and added is asked before
        // deleted. A region with neither keeps its status.
        if (other || any_welded)
            region.status = !other ? Same : other->added ? Added : other->deleted ? Deleted : Replaced;
        if (any_welded && all_welded) region.checked = false;
    }
}
// The old welds stay where they are. Beside one of another flange there is no room either.
void Regions::FillRows() {
    // Comes first, as it takes the tick from welded flanges, and the loop below empties what is
    // not ticked.
    UpdateInterferenceStatus();
    const OldPoints old = OldPointsOfAssembly(rules.scale.to_kernel);
    const Hollows hollows(*this);
    Crowd crowd(*this, old);
    const auto is_made = [](const EasySpotPoint& p) { return OM::find(p.feature) != nullptr; };
    // Sheets that have made welds or are ticked keep their points and go into the crowd before a
    // new row is laid, so that new ones keep off them. Rests without made welds are emptied and
    // wait for FillUp.
    for (Region& region : Items())
        for (OverlapSheet& sheet : region.Sheets())
            if (std::ranges::any_of(std::as_const(sheet).Points(), is_made) || (sheet.checked && !sheet.is_rest))
                crowd.Lay(sheet);
            else
                sheet.RemoveWeldPoints([](const Point3&) { return true; });
    FromTheHighestStacks([&](Region& region, OverlapSheet& sheet) {
        if (sheet.is_rest || crowd.IsLaid(sheet)) return;
        Lay(region, sheet, crowd, hollows);
        crowd.Lay(sheet);
    });
    if (rules.site.count) FillUp(crowd, hollows);
    // The inner assignment runs first: a sheet is ticked if it has points now. A region can gain
    // its tick here but not lose it.
    for (Region& region : Items())
        for (OverlapSheet& sheet : region.Sheets()) region.checked |= sheet.checked = !sheet.Points().empty();
}

void Regions::Clear() {
    // The kernel bodies are gathered and freed before the regions are destroyed, as their tags are
    // read from these.
    BV_list bodies;
    for (const Region& region : Items()) {
        bodies.push_back(region.block);
        bodies.insert(bodies.end(), region.feet.begin(), region.feet.end());
        for (const OverlapSheet& sheet : region.Sheets()) bodies.push_back(sheet.sheet);
    }
    std::erase(bodies, BV_ENTITY_null);
    BV_ENTITY_delete(bodies);
    log();
    is_any_too_high = false;
    for (Region* region : std::exchange(m_items, {})) OM::destroy(region);
}
Region& Regions::NewRegion() {
    set_at(m_items, m_items.size(), OM::create<Region>());
    return *m_items.back().get();
}
} // namespace KYR::Weld
