// Imports custom datums and measurements: fixed weld points, in one set for each type and choice of parts.
#include "host/feature/smart.h"
#include "host/ui/messages.h"
#include "weld/base/characteristics/markers.h"
#include "weld/base/commit/placement.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/point/command/commit.h"
#include "weld/kinds/point/faults.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/import.h"
#include "weld/tools/exchange/import_features.h"

namespace KYR::Weld::Exchange {
namespace {
using Set = std::vector<const Entry*>;
std::vector<Set> by_type_and_parts(const Entries& entries) {
    std::vector<Set> sets;
    std::map<std::pair<int, Texts>, std::size_t> known;
    for (const Entry& e : entries) {
        if (!Is(e.kind, Trait::aid) || Is(e.kind, Trait::locator)) continue;
        Texts parts = each(e.connected_parts, STR_make_uc);
        const auto [set, is_new] = known.try_emplace({e.kind, parts}, sets.size());
        if (is_new) sets.emplace_back();
        sets[set->second].push_back(&e);
    }
    return sets;
}

// A point tells only whether it joins one part or several.
int sheets_of(const Entry& e) {
    std::set<std::string_view> names;
    for (const std::string& part : e.connected_parts) names.insert(STR_trim(part));
    return names.size() > 1 ? 2 : names.contains("") ? static_cast<int>(e.connected_parts.size()) : 1;
}
WELDPT_imported_point make_point(const Entry& e) {
    WELDPT_import_sizes sizes{e.diameter, e.above, e.total};
    const WELDPT_locator_s held{e.options.GetDatumMajorDir(), e.options.GetDatumRefDir1(), e.options.GetDatumRefDir2()};
    const WELDPT_imported_point made = WELDPT_create_import_point_feature(
        sheets_of(e), POINT_create_three_scalars(0, e.position), e.axes, sizes, e.creation_direction, e.kind, &held);
    if (!made.feature)
        throw ImportError(Fault::no_weld_points, "Check the sizes of its solid in the customer defaults.", e.Label());
    if (e.gives_direction) WELDPT_get_weldpt_parms(made.feature)->SetWeldCsysDefault(false);
    return made;
}

void write_attributes(const Entry& e, tag_t t) {
    SetLocked(t, AskTypeTitle(e.kind), AskKind(e.kind).typeText);
    WELD_assign_int_attribute(t, Title::sheets, static_cast<int>(e.connected_parts.size()));
    SetDirection(t, {Title::csys_x_i, Title::csys_x_j, Title::csys_x_k}, e.axes.x);
    if (AskFamily(e.kind) == Family::measurement)
        SetDirection(t, {Title::csys_y_i, Title::csys_y_j, Title::csys_y_k}, e.axes.y);
    SetDirection(t, {Title::csys_i, Title::csys_j, Title::csys_k}, e.axes.z);
    SetPosition(t, e.position);
    WELD_assign_str_attribute(t, Title::output_type, "Fixed");
    WriteCommonAttributes(e, t);
}

void show(const Entry& e, const FEATURE_RECORD& f, const Characteristics& definitions) {
    constexpr int usual_marker = 38;
    Characteristics own;
    for (const Attr::Attr& a : e.attributes) own.push_back({.attribute = a});
    const MarkerAndColour chosen = AskDisplayMarker(definitions, own, static_cast<int>(e.connected_parts.size()));
    if (auto* point = OM::find_as<POINT>(WELDPT_get_final_point(WELDPT_get_weldpt_parms(&f)))) {
        point->SetMarker(IsMarker(chosen.marker) ? chosen.marker : usual_marker);
        ES_write_color(point->ask_tag(), IsColour(chosen.colour) ? chosen.colour : WELD_ask_pref_retained_color());
    }
    const int colour = AskPreference(PreferencesOf(AskFamily(e.kind)).colour);
    if (const tag_t body = FREC_ask_body_eid(f); body && IsColour(colour)) ES_write_color(body, colour);
    WELD_put_points_in_weld_layer(WELD_ask_pref_weld_object_layer(), &f, e.kind);
}
} // namespace

ImportedList ImportWeldPoints(const Entries& entries) {
    ImportedList made;
    for (const Set& set : by_type_and_parts(entries)) {
        const Characteristics definitions = ReadCharacteristics(set[0]->kind).list;
        std::vector<FEATURE_RECORD*> members;
        for (const Entry* e : set) {
            WELDPT_imported_point point;
            try {
                point = make_point(*e);
            } catch (const Error::Exception& reason) { // the others are none the worse for it
                mtStatusAreaImmediate(std::string("Not imported: ") + reason.what());
                continue;
            }
            write_attributes(*e, point.feature->ask_tag());
            show(*e, *point.feature, definitions);
            members.push_back(point.feature);
            made.push_back({e, point.feature});
        }
        if (members.empty()) continue;
        FEATURE_RECORD& group = WELDPT_create_fset(members, set[0]->kind);
        UPDATE_log_object_to_update(group.ask_tag());
        WELDPT_set_csys_blank_status(&group, {});
    }
    return made;
}
} // namespace KYR::Weld::Exchange
