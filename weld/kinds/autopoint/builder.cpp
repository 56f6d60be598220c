// The automatic placement from the components to the commit.
#include "weld/kinds/autopoint/builder.h"
#include "host/om/undo.h"
#include "host/part/in_part.h"
#include "host/part/measure.h"
#include "host/part/on_disk.h"
#include "host/pdm/contents.h"
#include "host/system/ranges.h"
#include "host/ui/messages.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/make_each.h"
#include "weld/base/design/queries.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/part_titles.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/autopoint/access.h"
#include "weld/kinds/autopoint/faults.h"
#include "weld/kinds/autopoint/hollows.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/kinds/point/queries.h"
#include <fmt/ranges.h>

OM_REGISTER(KYR::Weld::AutoPointBuilder, (1u << 31) + 67, KYR::OM::builder, "KYR::Weld::AutoPointBuilder", 0)

namespace KYR::Weld {
using B = AutoPointBuilder;
using Region = ClearanceBrowserInterference;

namespace {
bool is_any_modified_on_disk(tag_span components) {
    std::set<tag_t> parts;
    for (const tag_t component : components) {
        parts.insert(OCC_ask_prototype_of_occ(component));
        for (const tag_t child : OCC_ask_all_children_of_part_occ(component))
            parts.insert(OCC_ask_prototype_of_occ(child));
    }
    parts.erase(0);
    return std::ranges::any_of(parts, PART_is_modified_on_disk);
}

// What is hidden is not welded. A surface that no weld has made stands for a sheet, too.
bool is_sheet(tag_t body) { return !IsCopy(body) && !Utils::ConnectionFinderIsWeldOwnedFace(body); }
tag_list sheets_in(tag_span components) {
    tag_list bodies = FILLWELD_ask_bodies_in_parts(components);
    if (bodies.empty() && !components.empty()) ERROR_raise(Fault::components_without_bodies);
    PDM_drop_repeated_uses(bodies);
    tag_list sheets;
    std::set<tag_t> seen;
    for (const tag_t body : bodies)
        if (LAYER_is_visible_in_work_view(ES_ask_entity_layer(body)) && !ES_is_blanked(body) && is_sheet(body) &&
            seen.insert(body).second)
            sheets.push_back(body);
    return sheets;
}
// Where the limits of the site may push rows aside, these come out the same whatever the order of the parts is.
void sort_by_name(tag_list& sheets) {
    std::ranges::stable_sort(sheets, {}, [](tag_t body) { return WELD_ask_conn_string({&body, 1}); });
}

bool is_reusable(FEATURE_RECORD& f) {
    return PointMarkPoint::IsPointMarkPoint(&f) && WELD_ask_feature_dependents(f, nullptr, true).accepted.empty();
}

void delete_empty_sets(tag_t part) {
    for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
        if (WELDPT_is_weld_point_fset(f) && WELDPT_get_all_WeldPtParms(f).points.empty())
            UPDATE_log_object_to_delete(f->ask_tag());
}

std::vector<int> codes_of(const Regions& regions) {
    std::vector<int> codes;
    for (const Region& region : regions.Items()) codes.push_back(region.return_code);
    return codes;
}
std::string name_of(const Region& region) { // "pan + hat"
    std::vector<std::string> sheets;
    for (const tag_t body : region.AskBodies()) sheets.push_back(WELD_ask_conn_string({&body, 1}));
    return fmt::format("{}", fmt::join(sheets, " + "));
}
// Those that have failed since then. All that failed alike share a line.
void report_failures(const Regions& regions, std::vector<int> before = {}) {
    before.resize(regions.Items().size());
    std::map<int, std::set<std::string>> failed;
    for (std::size_t i = 0; i < before.size(); ++i) {
        const Region& region = regions.Items()[i];
        if (!region.return_code || region.return_code == before[i]) continue;
        failed[region.return_code].insert(name_of(region));
    }
    std::vector<std::string> lines;
    for (const auto& [code, flanges] : failed)
        lines.push_back(fmt::format("{} got no welds of their own: {} ({}). {}", fmt::join(flanges, ", "),
                                    ERROR_decode(code), code,
                                    code == Fault::identifiers_used_up
                                        ? "The setting Weld_IdNumUpperRange allows more."
                                        : "Point marks can be laid there by hand, between one face of each sheet."));
    if (!lines.empty()) mtErrorDialog("Weld Point", lines);
}

void keep_site_limits(PlacementRules& rules, int kind) {
    const AdvisorLimits limits = AskAdvisorLimits(kind);
    // Where the site allows nearly any distance, short flanges still get no more spots than usual.
    rules.least_spacing = std::max(limits.minSpacing, std::min(rules.Millimetres(25), rules.WidestGap() / 2));
    rules.site = {true, Is(kind, Trait::resistance), rules.least_spacing, limits.faceRadius, limits.minEdgeDistance};
}

// Of a sheet its volume over half its area is its thickness, or a little less.
double thickness_of(tag_t sheet) { return 2 * ES_ask_volume(sheet) / ES_ask_area(sheet); }
void report_thick_sheets(const Regions& regions, double most) {
    std::map<tag_t, std::string> names; // of each file once
    for (const Region& region : regions.Items())
        for (const tag_t shown : region.bodies)
            if (const tag_t body = DIEDES_UTILS_OCC_ask_prototype_of_tag(shown); body && !names.contains(body)) {
                const double scale = scale_of(body).to_kernel;
                const bool is_thick = thickness_of(body) * scale > most * 1.001;
                names[body] = is_thick ? WELD_ask_conn_string({&shown, 1}) : "";
            }
    std::set<std::string> thick;
    for (const auto& [body, name] : names)
        if (!name.empty()) thick.insert(name);
    if (!thick.empty())
        mtInformationDialog("Weld Point", {fmt::format("Thicker than MaximumSingleThickness: {}. Their flanges may get "
                                                       "no welds, or two in one place.",
                                                       fmt::join(thick, ", "))});
}
void report_wider_spacings(const Regions& regions) {
    std::map<double, std::set<std::string>> wider;
    for (const Region& region : regions.Items())
        if (const double spacing = regions.RulesOf(region).most_spacing;
            spacing > regions.rules.WidestGap() && region.AskNumberInterferencePoints())
            wider[spacing].insert(name_of(region));
    std::vector<std::string> lines;
    for (const auto& [spacing, flanges] : wider)
        lines.push_back(
            fmt::format("The site wants {:g} between the spots of {}, more than the spacing that was asked for.",
                        spacing, fmt::join(flanges, ", ")));
    if (!lines.empty()) mtInformationDialog("Weld Point", lines);
}
// But for the narrow faces of sheets that stand on others.
void report_bare_flanges(const Regions& regions, int kind) {
    const auto rounded = [](double x) { return std::round(x * 100) / 100; };
    std::map<std::array<std::string, 2>, std::vector<std::string>> places; // by the sheets and the reason
    bool is_any_narrow = false;
    for (const auto& [region, middle, width, between, is_crowded] : regions.BareFlanges()) {
        double thickest = 0;
        for (const tag_t shown : region->AskBodies()) {
            const tag_t body = DIEDES_UTILS_OCC_ask_prototype_of_tag(shown);
            thickest = std::max(thickest, thickness_of(body) * scale_of(body).to_kernel * regions.rules.scale.to_part);
        }
        if (width < 1.25 * thickest) continue;
        const bool is_narrow = between && between->free < between->needed - regions.rules.Tolerance();
        is_any_narrow |= is_narrow;
        constexpr const char* sides[] = {"two edges", "a bend and an edge", "two bends"};
        const std::string why = is_narrow    ? fmt::format("it is {:.3g} wide between {}, and spots need {:g}",
                                                           between->free, sides[between->bends], rounded(between->needed))
                                : is_crowded ? "the spots beside it are too near"
                                             : "edges, holes and other sheets leave no room";
        places[{name_of(*region), why}].push_back(
            fmt::format("{:g} {:g} {:g}", rounded(middle.x), rounded(middle.y), rounded(middle.z)));
    }
    std::vector<std::string> lines;
    for (const auto& [flange, at] : places)
        lines.push_back(
            fmt::format("A flange of {} got no spots, at {}: {}.", flange[0], fmt::join(at, " and at "), flange[1]));
    if (is_any_narrow)
        lines.push_back(fmt::format("Narrower ones get spots where the site allows less than {:g} to a bend, in {}, or "
                                    "{:g} to an edge, in {}.",
                                    regions.rules.site.to_bend, NameOfAdvisorLimit(kind, "FaceRadius"),
                                    regions.rules.site.to_border, NameOfAdvisorLimit(kind, "MinimumEdgeDistance")));
    if (!lines.empty()) mtInformationDialog("Weld Point", lines);
}
void report_wide_gaps(const Regions& regions) {
    constexpr std::size_t most_told = 5;
    const auto name = [](tag_t weld) {
        return weld ? FREC_ask_displayed_name(*OM::find_as<FEATURE_RECORD>(weld)) : "the end of the flange";
    };
    std::vector<std::string> pairs, welds;
    double widest = 0;
    for (const auto& [from, to, apart] : regions.WideGaps()) {
        pairs.push_back(fmt::format("{} and {} ({:.3g})", name(from), name(to), apart));
        widest = std::max(widest, apart);
        for (const tag_t weld : {from, to})
            if (weld && !std::ranges::count(welds, name(weld))) welds.push_back(name(weld));
    }
    if (pairs.empty()) return;
    std::ranges::sort(welds, {}, [](const std::string& weld) { return std::pair(weld.size(), weld); }); // 9 before 10
    const std::string gaps = pairs.size() <= most_told
                                 ? fmt::format("{}", fmt::join(pairs, ", "))
                                 : fmt::format("{} (up to {:.3g})", STR_join_ranges(welds), widest);
    mtInformationDialog("Weld Point",
                        {fmt::format("Edges, holes and other spots leave no room for more between {}.", gaps)});
}
// They stay: most are welded before the hollow is closed.
void report_welds_in_hollows(const Regions& regions, tag_span made) {
    const Hollows hollows(regions);
    const std::vector<OldWeld> welds = OldPointsOfAssembly(regions.rules.scale.to_kernel).welds;
    std::vector<ClosedInSpot> closed_in;
    for (const bool is_new : {true, false}) { // the old ones only count beside new ones
        for (const OldWeld& weld : welds) {
            if ((std::ranges::count(made, weld.feature) != 0) != is_new) continue;
            std::set<std::string> sheets;
            for (const auto& sheet : WELD_read_all_conn_parts_attrib(weld.feature)) sheets.insert(sheet.value_or(""));
            for (const tag_t wall : hollows.AskWallsOver(weld, sheets))
                closed_in.push_back({FREC_ask_displayed_name(*OM::find_as<FEATURE_RECORD>(weld.feature)), sheets,
                                     WELD_ask_conn_string({&wall, 1}), is_new});
        }
        if (closed_in.empty()) return;
    }
    if (const std::vector<std::string> lines = AdviceOnOrder(closed_in); !lines.empty())
        mtInformationDialog("Weld Point", lines);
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
    std::vector<std::string> names;
    for (const auto& type : m_customItems) names.push_back(type->GetName());
    return names;
}

// ---- the search ---------------------------------------------------------------------------------------------------

int B::FindInterferenceRegions() {
    if (!(m_rules.most_spacing > m_rules.Tolerance()))
        ERROR_raise(Fault::wrong_argument, "The maximum spacing between points has to be above zero");
    if (m_rules.face_gap < 0)
        ERROR_raise(Fault::wrong_argument, "The distance between faces that touch cannot be below zero");
    const tag_list components = m_componentsToJoin->AskObjects();
    SetClearanceReturnCode(is_any_modified_on_disk(components) ? int{Fault::modified_on_disk} : 0);
    if (m_clearanceReturnCode) return m_clearanceReturnCode;

    const InPartOf assembly(PART_ask(CONTEXT_ask_root_part()));
    UNDO_scope undo("Find Overlap Regions");
    Regions& regions = GetRegions();
    regions.rules = m_rules.InUnitsOf(CONTEXT_ask_root_part());
    regions.rules.face_gap += regions.rules.Tolerance(); // what is just as far apart touches on turned sheets, too
    regions.rules.end_distance =
        std::max(regions.rules.end_distance, regions.rules.LeastToEdge() + regions.rules.Tolerance());
    if (m_rules.least_spacing < 0)
        keep_site_limits(regions.rules, KindOfPointType(m_weldType));
    else // nearer ones would lie in one place
        regions.rules.least_spacing = std::max(regions.rules.least_spacing, regions.rules.Millimetres(1));
    const bool old_ones_stay = m_type != Types::Move || !m_reuseFeatures->Size();
    tag_list sheets = sheets_in(components);
    if (regions.rules.site.count) sort_by_name(sheets);
    regions.Find(sheets, m_componentsTreatAsUnit->AskObjects(), old_ones_stay);
    if (m_type != Types::Move && !regions.Items().empty()) regions.UpdateInterferenceStatus();
    undo.keep();
    report_thick_sheets(regions, regions.rules.thickness * regions.rules.scale.to_kernel);
    report_wider_spacings(regions);
    report_failures(regions);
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
    regions.HandOutReuseFeatures(m_reuseFeatures->AskObjects());
    if (const int code = validate_nothrow()) ERROR_raise(code);

    MarkMaker maker(Choices(), regions.rules, m_customItems);
    const std::vector<int> codes = WELD_make_each("Features", count, true, [&](int i) {
        Region& region = regions.Items()[first + i];
        if (!region.AskNumberCheckedInterferencePoints()) return region.return_code;
        maker.CreateWeldPointFeatures(region);
        return 0;
    });
    for (int i = 0; i < count; ++i) // what comes after the last identifier gets none either
        if (Region& region = regions.Items()[first + i]; region.AskNumberCheckedInterferencePoints())
            region.return_code = codes[std::min<std::size_t>(i, codes.size() - 1)];
    return codes;
}

int B::CreateFeatureSet(int region) {
    if (!m_regions->ValidateInterferenceIndex(region)) return 0;
    UNDO_scope undo("Create Feature Set");
    const int code = MakeWelds(region, 1)[0];
    UPDATE_do_update();
    undo.keep();
    return code;
}

int B::commit_feature(FEATURE_RECORD*&) {
    if (m_regions->Items().empty())
        if (const int code = FindInterferenceRegions())
            ERROR_raise(code, "AutoPointBuilder: FindInterferenceRegions failed: " + ERROR_decode(code));
    const std::vector<int> before = codes_of(GetRegions());
    if (m_type == Types::Move && !m_reuseFeatures->Size()) GetRegions().FillRows(); // nothing moves
    MakeWelds(0, static_cast<int>(m_regions->Items().size()));
    report_failures(GetRegions(), before);
    if (m_regions->rules.site.count) {
        report_bare_flanges(*m_regions.get(), KindOfPointType(m_weldType));
        report_wide_gaps(*m_regions.get());
        report_welds_in_hollows(*m_regions.get(), GetCommittedObjects());
    }
    delete_empty_sets(ask_part());
    PN_refresh_part_navigator_on_update();
    return 0;
}

std::vector<tag_t> B::GetCommittedObjects() {
    std::vector<tag_t> welds;
    for (const Region& region : m_regions->Items())
        for (const OverlapSheet& sheet : region.Sheets())
            for (const EasySpotPoint& p : sheet.Points())
                if (OM::find(p.feature)) welds.push_back(p.feature);
    return welds;
}
} // namespace KYR::Weld
