// The automatic placement from the components to the commit.
#include "weld/kinds/autopoint/builder.h"
#include "host/kernel/measure.h"
#include "host/part/in_part.h"
#include "host/part/loading.h"
#include "host/pdm/contents.h"
#include "host/ui/messages.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/make_each.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/autopoint/faults.h"
#include "weld/kinds/autopoint/report.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/kinds/point/queries.h"
#include <fmt/ranges.h>
#include <ranges>

OM_REGISTER_BUILDER(KYR::Weld::AutoPointBuilder, 67)

namespace KYR::Weld {
using B = AutoPointBuilder;

namespace {
bool is_any_modified_on_disk(tag_span components) {
    // Collects parts, not uses, so one that is used many times is asked once. Tag 0 is taken out
    // before the parts are asked.
    std::set<tag_t> parts;
    for (const tag_t component : components) {
        parts.insert(OCC_ask_prototype_of_occ(component));
        for (const tag_t child : OCC_ask_all_children_of_part_occ(component))
            parts.insert(OCC_ask_prototype_of_occ(child));
    }
    parts.erase(0);
    return std::ranges::any_of(parts, PART_is_modified_on_disk);
}

// What is hidden is not welded, nor is a washer.
tag_list sheets_in(tag_span components) {
    tag_list bodies = FILLWELD_ask_bodies_in_parts(components);
    // Raises only if components were given and there is no body in them. Where bodies exist but
    // are hidden, or belong to standard parts, the list just comes back empty. With seen, the
    // first of repeated tags stays, and the order is kept.
    if (bodies.empty() && !components.empty()) ERROR_raise(Fault::components_without_bodies);
    PDM_drop_repeated_uses(bodies);
    tag_list sheets;
    std::set<tag_t> seen;
    for (const tag_t body : bodies)
        if (LAYER_is_visible_in_work_view(ES_ask_entity_layer(body)) && !ES_is_blanked(body) && StandsForSheet(body) &&
            !IsStandardPart(body) && seen.insert(body).second)
            sheets.push_back(body);
    return sheets;
}
// Where the limits of the site may push rows aside, these come out the same whatever the order of the parts is.
void sort_by_name(tag_list& sheets) { std::ranges::stable_sort(sheets, {}, PartOf); }

// A sub-assembly that is the work part has its components in a tree of its own, too.
tag_t shown_component(tag_t component) {
    // Searches the root part for a use of the same part at the same place, which is the place of
    // the work part combined with that of the component. A component that is already a use in the
    // root part, or has no match there, comes back unchanged.
    const tag_list uses = OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), OCC_ask_prototype_of_occ(component));
    const Matrix4 place = concat_matrices(OCC_ask_place(UseAtWork()), OCC_ask_place(component));
    const auto is_there = [&](tag_t use) { return OCC_is_same_place(OCC_ask_place(use), place); };
    const auto use = std::ranges::find_if(uses, is_there);
    return std::ranges::count(uses, component) || use == uses.end() ? component : *use;
}

// One mapped weld that fails this makes validate_nothrow refuse the whole run.
bool is_reusable(FEATURE_RECORD& f) {
    return PointMarkPoint::IsPointMarkPoint(&f) && WELD_ask_feature_dependents(f, nullptr, true).accepted.empty();
}

void delete_empty_sets(tag_t part) {
    // Goes through all features of the part, so sets that were empty before this run go as well.
    for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
        if (WELDPT_is_weld_point_fset(f) && WELDPT_get_all_WeldPtParms(f).points.empty())
            UPDATE_log_object_to_delete(f->ask_tag());
}

void keep_site_limits(PlacementRules& rules, int kind) {
    // The minimum of the site wins if it is the larger one: with a minSpacing of 10 and a widest
    // gap of 60, min(25, 30) gives 25, while a minSpacing of 35 stays 35.
    const AdvisorLimits limits = AskAdvisorLimits(kind);
    // Where the site allows nearly any distance, short flanges still get no more spots than usual.
    rules.least_spacing = std::max(limits.minSpacing, std::min(rules.Millimetres(25), rules.WidestGap() / 2));
    // Takes over least_spacing as it has just been set, so this has to come second.
    rules.site = {true,
                  Is(kind, Trait::resistance),
                  rules.least_spacing,
                  limits.faceRadius,
                  limits.minEdgeDistance,
                  limits.maxFaceDistance,
                  limits.faceRadiusWithSealer,
                  limits.minEdgeDistanceWithSealer};
}
} // namespace

void B::set_up(FEATURE_RECORD*) {
    m_rules.scale = scale_of(ask_part());
    set(m_regions, OM::Owned<Regions>(OM::create<Regions>()));
    m_weldTypeManualJournal = WeldJA::WeldFeatureSetType{WELD_get_ja_feature_set_type_from_qd(Weld::usual_point)};
    set(m_customItems, WeldJA::NewOfferedTypes(ask_part()));
    m_componentsToJoin = NewSelectionList();
    m_componentsTreatAsUnit = NewSelectionList();
    m_overlapRegionSelection = NewSelectionList();
    m_reuseFeatures = NewSelectionList();
    WELD_pref_populate_udo_data();
}
std::vector<std::string> B::GetCustomNames() const {
    return each(m_customItems, &WeldJA::PointMarkCustomTypes::GetName);
}

// ---- the search ---------------------------------------------------------------------------------------------------

int B::FindInterferenceRegions() {
    // The negated comparison refuses a NaN, too.
    if (!(m_rules.most_spacing > m_rules.Tolerance()))
        ERROR_raise(Fault::wrong_argument, "The maximum spacing between points has to be above zero");
    if (m_rules.face_gap < 0)
        ERROR_raise(Fault::wrong_argument, "The distance between faces that touch cannot be below zero");
    const tag_list components = each(m_componentsToJoin->AskObjects(), shown_component);
    // Parts that were modified on disk end the search here, before the regions and their rules are
    // touched. The code is returned, not raised; commit_feature turns it into an error.
    SetClearanceReturnCode(is_any_modified_on_disk(components) ? int{Fault::modified_on_disk} : 0);
    if (m_clearanceReturnCode) return m_clearanceReturnCode;

    const InPartOf assembly(PART_ask(CONTEXT_ask_root_part()));
    UNDO_scope undo("Find Overlap Regions");
    Regions& regions = GetRegions();
    // What follows adjusts the copy in the regions and leaves m_rules as it is, so that a second
    // search does not add the tolerance twice.
    regions.rules = m_rules.InUnitsOf(CONTEXT_ask_root_part());
    regions.rules.face_gap += regions.rules.Tolerance(); // what is just as far apart touches on turned sheets, too
    regions.rules.end_distance =
        std::max(regions.rules.end_distance, regions.rules.LeastToEdge() + regions.rules.Tolerance());
    // A least_spacing below zero asks for the limits of the site for this type of weld; other
    // values are raised to at least one millimetre.
    if (m_rules.least_spacing < 0)
        keep_site_limits(regions.rules, KindOfPointType(m_weldType));
    else // nearer ones would lie in one place
        regions.rules.least_spacing = std::max(regions.rules.least_spacing, regions.rules.Millimetres(1));
    // Old welds stay unless this is a move and some were chosen for it.
    const bool old_ones_stay = m_type != Types::Move || !m_reuseFeatures->Size();
    tag_list sheets = sheets_in(components);
    if (regions.rules.site.count) sort_by_name(sheets);
    regions.Find(sheets, m_componentsTreatAsUnit->AskObjects(), old_ones_stay);
    if (m_type != Types::Move && !regions.Items().empty()) regions.UpdateInterferenceStatus();
    undo.keep();
    Tell(TellOfSearch(regions));
    return 0;
}

// ---- the welds ----------------------------------------------------------------------------------------------------

int B::validate_nothrow() {
    if (m_regions->IsPointMappedToMultipleFeatures()) return Fault::reused_twice;
    for (const Region& region : m_regions->Items())
        for (const OverlapSheet& sheet : region.Sheets())
            for (const EasySpotPoint& p : sheet.Points())
                if (FEATURE_RECORD* old = p.GetMappingFeature(); old && !is_reusable(*old)) return Fault::not_reusable;
    return 0;
}

MarkChoices B::Choices() const {
    const Matrix3& m = m_manipulatorMatrix;
    // A flat or zero matrix has the triple product 0 and gives no axis, even where the coordinate
    // system is the chosen method.
    const bool by_user =
        m_orientationMethod == OrientationMethodTypes::CoordinateSystem && dot(cross(m.x, m.y), m.z) != 0;
    return {.type = m_weldType,
            .turned_over = m_defaultZDirection == ZDirection::Opposite,
            .y_axis = by_user ? std::optional(CONTEXT_adjust_direction(CONTEXT_WORK_PART, m.y, CONTEXT_ABSOLUTE))
                              : std::nullopt,
            .show_solids = m_showSolids,
            .display = {m_displayCsys, m_showThruState}};
}

std::vector<int> B::MakeWelds(int first, int count) {
    Regions& regions = GetRegions();
    // The order counts: the old features are handed out, their mapping is checked, and only then
    // are welds made, so that a refusal comes before the first of them.
    regions.HandOutReuseFeatures(m_reuseFeatures->AskObjects());
    if (const int code = validate_nothrow()) ERROR_raise(code);

    MarkMaker maker(Choices(), regions.rules, m_customItems);
    // Index i counts from first, so first + count must not go past Items(). A region without
    // checked points gets no welds and keeps the code that it has.
    const std::vector<int> codes = WELD_make_each("Features", count, true, [&](int i) {
        Region& region = regions.Items()[first + i];
        if (!region.AskNumberCheckedInterferencePoints()) return region.return_code;
        maker.CreateWeldPointFeatures(region);
        return 0;
    });
    for (int i = 0; i < count; ++i)
        if (Region& region = regions.Items()[first + i]; region.AskNumberCheckedInterferencePoints())
            region.return_code = codes[i];
    return codes;
}

std::vector<SpotPlace> B::Places(bool are_welded) const {
    std::vector<SpotPlace> places;
    for (const Region& region : m_regions->Items()) {
        // Sorted names give a stack the same label whatever the order of its sheets is: B and A
        // become "A + B".
        std::vector<std::string> parts = region.AskConnectedParStrings();
        std::ranges::sort(parts);
        // Welded points are listed whether checked or not; free ones need the region, the sheet
        // and the point itself to be checked.
        for (const OverlapSheet& sheet : region.Sheets())
            for (const EasySpotPoint& p : sheet.Points())
                if (const bool is_welded = OM::find(p.feature);
                    is_welded ? are_welded : !are_welded && region.checked && sheet.checked && p.checked)
                    places.push_back({fmt::format("{}", fmt::join(parts, " + ")), p.vertex, p.feature});
    }
    return places;
}
void B::ChooseFlanges(const std::vector<tag_t>& sheets, const std::vector<Point3>& places) {
    log();
    m_chosen.push_back({DIEDES_UTILS_OCC_convert_tags(sheets), places});
}
// Rows are filled everywhere first, then the flanges that were not chosen are unchecked. A flange
// that is unchecked after the filling stays so, even if it was named.
void B::FillRows() {
    GetRegions().FillRows();
    if (m_chosen.empty()) return;
    const double to_metres = scale_of(CONTEXT_ask_root_part()).to_kernel;
    std::set<const OverlapSheet*> chosen;
    for (const Flanges& flanges : m_chosen) {
        std::vector<OverlapSheet*> between;
        for (Region& region : GetRegions().Items()) {
            // A region is meant if at least two of its bodies are named, so naming A, B and C
            // takes the pair A-B as well as a stack of the three.
            const tag_list bodies = region.AskBodies();
            const auto is_named = [&](tag_t body) { return std::ranges::count(flanges.sheets, body) > 0; };
            if (std::ranges::count_if(bodies, is_named) < 2) continue;
            for (OverlapSheet& sheet : region.Sheets())
                if (sheet.checked && sheet.sheet != BV_ENTITY_null) between.push_back(&sheet);
        }
        if (flanges.places.empty()) chosen.insert(between.begin(), between.end());
        for (const Point3& place : flanges.places) {
            const auto away = [p = place * to_metres](const OverlapSheet* s) { return BV_range(s->sheet, p).distance; };
            // The minimum below needs at least one flange.
            if (between.empty()) break;
            // Each place takes the flange nearest to it, along with others that are as near to
            // within fine: where two lie at distance 0, both are taken.
            const double least = std::ranges::min(between | std::views::transform(away));
            std::ranges::copy_if(between, std::inserter(chosen, chosen.end()),
                                 [&](const OverlapSheet* s) { return away(s) <= least + fine; });
        }
    }
    // Compares addresses of sheets in Items(), so nothing may add or move sheets between the
    // gathering above and this step.
    for (Region& region : GetRegions().Items())
        for (OverlapSheet& sheet : region.Sheets()) sheet.checked = sheet.checked && chosen.contains(&sheet);
}
std::vector<SpotPlace> B::AskFreePlaces() {
    // Regions that were found already are used again. A search that ends with a code gives an
    // empty list.
    if (m_regions->Items().empty() && FindInterferenceRegions()) return {};
    FillRows();
    return Places(false);
}

int B::CreateFeatureSet(int region) {
    // An index out of range makes nothing and returns 0.
    if (!m_regions->ValidateInterferenceIndex(region)) return 0;
    UNDO_scope undo("Create Feature Set");
    const int code = MakeWelds(region, 1)[0];
    UPDATE_do_update();
    undo.keep();
    return code;
}

void B::Tell(const std::vector<std::string>& lines) {
    // Lines of earlier calls stay in m_told, so commit_feature can tell of the search once more
    // and just the new lines are shown.
    for (const std::string& line : lines)
        if (m_told.insert(line).second) mtStatusAreaImmediate(line);
}
int B::commit_feature(FEATURE_RECORD*&) {
    if (m_regions->Items().empty())
        if (const int code = FindInterferenceRegions())
            ERROR_raise(code, "AutoPointBuilder: FindInterferenceRegions failed: " + ERROR_decode(code));
    // Rows are filled here only for a move without chosen welds; otherwise the welds go by the
    // points that the regions hold by now.
    if (m_type == Types::Move && !m_reuseFeatures->Size()) FillRows();
    MakeWelds(0, static_cast<int>(m_regions->Items().size()));
    Tell(TellOfSearch(*m_regions.get()));
    if (m_chosen.empty()) // of other flanges nobody has asked
        Tell(TellOfWelds(*m_regions.get(), KindOfPointType(m_weldType), GetCommittedObjects()));
    delete_empty_sets(ask_part());
    PN_refresh_part_navigator_on_update();
    return 0;
}

// Read anew from the regions at each call, so the list follows what has been made since.
std::vector<tag_t> B::GetCommittedObjects() { return each(Places(true), &SpotPlace::weld); }
} // namespace KYR::Weld
