// Imports jointmarks and point marks, through the builders that a script would use.
#include "host/annotation/user_symbol.h"
#include "host/system/files.h"
#include "weld/base/preferences/defaults.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/mark/orientation.h"
#include "weld/kinds/mark/point_mark_builder.h"
#include "weld/tools/exchange/import_features.h"
#include <numbers>

namespace KYR::Weld::Exchange {
using namespace WeldJA;

namespace {
using Group = std::vector<const Entry*>; // that one builder makes

template <class Builder> Builder& open_for(const Entry& first) {
    Builder& b = *OM::Factory<Builder>::Create(nullptr);
    JAM::initialise(b.ask_tag(), false);
    b.SetConnectedPanelType(PanelTypeFor(static_cast<int>(first.connected_parts.size())));
    b.SetAssociativity(first.options.GetAssociativity());
    b.SetBypassValidate(true); // there are no panels to check the marks against
    return b;
}

// The builder goes with the commit.
void make_marks(JointmarkBuilder& b, const Group& group, Location (*location_of)(const Entry&), ImportedList& made) {
    const double spacing = PART_ask_units(b.ask_part()) ? 2 : 50;
    b.SetVector(Hidden(DIRR_create_doubles(b.ask_part(), group[0]->position, location_of(*group[0]).axes.y)));
    tag_list locations;
    for (const Entry* e : group) {
        Location l = location_of(*e);
        l.on_guide.row.spacing.option = Join::SpaceOption(1);
        l.on_guide.row.spacing.spacing = spacing;
        JointmarkPointsBuilder& point = *b.NewPoints();
        point.Take(l, 0);
        point.SetAutoId(false);
        WriteCommonAttributes(*e, point.GetInitialPointCharx());
        locations.push_back(point.ask_tag());
    }
    b.GetPointList()->Set(locations);
    b.Commit();
    auto entry = group.begin();
    for (const JointmarkPointsBuilder* point : b.Locations()) {
        if (!point->GetElementFrec()) throw ImportError(b.GetStatusCodes().at(0).second, {}, (*entry)->Label());
        made.push_back({*entry++, point->GetElementFrec()});
    }
    b.Destroy();
}

// ---- jointmarks ---------------------------------------------------------------------------------------------------

// The row has the axes that the mark ends with: they are turned back, so that angle and reversal stay its settings.
Location jointmark_at(const Entry& e) {
    const bool reverse = e.options.IsJointMarkReverseZDirection();
    const double angle = e.options.GetJointMarkRotateAngle();
    return {.point = e.position,
            .axes = TurnedAboutZ(reverse ? TurnedOver(e.axes) : e.axes, -angle),
            .angle = EXP_format_value(angle),
            .reverse = reverse};
}

// Rows of one time stamp that look the same way were one jointmark.
std::vector<Group> by_jointmark(const Entries& entries) {
    const double same_way = std::cos(TOLER_ask_angular_tol() * std::numbers::pi / 180);
    ImportErrors errors;
    std::vector<Group> groups;
    std::map<int, std::vector<std::size_t>> of_stamp;
    for (const Entry& e : entries) {
        if (!Is(e.kind, Trait::mark)) continue;
        if (!e.options.IsJointMarkAvailable()) errors.emplace_back(Fault::jointmark_row_incomplete, "", e.Label());
        std::vector<std::size_t>& known = of_stamp[e.options.GetJointMarkTimeStamp()];
        auto same = std::ranges::find_if(known, [&](std::size_t i) {
            const Entry& first = *groups[i][0];
            return dot(jointmark_at(first).axes.y, jointmark_at(e).axes.y) > same_way &&
                   !STR_compare_i(first.options.GetJointMarkSymbolID(), e.options.GetJointMarkSymbolID());
        });
        if (same == known.end()) {
            same = known.insert(same, groups.size());
            groups.emplace_back();
        }
        groups[*same].push_back(&e);
    }
    if (!errors.empty()) throw ImportError(errors);
    return groups;
}

std::map<std::string, std::string> symbol_files() { // by the names of their symbols, in upper case
    const std::string folder = WELD_ask_joint_mark_symbol_dir();
    std::map<std::string, std::string> files;
    for (const std::string& file : CFI_list_files(folder))
        if (const std::string path = CFI_merge_filespec(folder, file), name = AskCustomSymbolName(path); !name.empty())
            files.emplace(STR_make_uc(name), path);
    return files;
}

// ---- point marks --------------------------------------------------------------------------------------------------

Location point_mark_at(const Entry& e) { return {.point = e.position, .axes = e.axes, .fixed_axes = e.axes}; }

// One builder for each type, number of sheets and associativity. Those with the higher key are made first.
int key_of(const Entry& e) {
    const int parts = static_cast<int>(e.connected_parts.size());
    const PointType type = PointTypeOfKind(e.kind);
    const int place = type == PointType::ArcSpot ? 0 : static_cast<int>(type) + 1;
    return (parts >= 2 && parts <= 4 ? parts : 1) * (e.options.GetAssociativity() ? 1000 : 100) + place;
}
} // namespace

ImportedList ImportJointmarks(const Entries& entries) {
    const std::vector<Group> groups = by_jointmark(entries);
    if (groups.empty()) return {};
    const auto files = symbol_files();
    ImportedList made;
    for (const Group& group : groups) {
        const std::string symbol = group[0]->options.GetJointMarkSymbolID();
        const auto file = files.find(STR_make_uc(symbol));
        const bool has_symbol = !IsBlank(symbol);
        if (has_symbol && file == files.end())
            throw ImportError(Fault::symbol_not_found, '"' + symbol + '"', group[0]->Label());
        auto& b = open_for<JointmarkBuilder>(*group[0]);
        b.SetConstructionMethod(MarkMethod::points);
        b.SetCreateSingleFeatures(group.size() < 2);
        if (has_symbol) b.SetReuseSymbol(file->second);
        if (has_symbol && !b.CreateSymbolCurve(file->second, symbol))
            throw ImportError(b.GetStatusCodes().at(0).second, file->second, group[0]->Label());
        make_marks(b, group, jointmark_at, made);
    }
    return made;
}

ImportedList ImportPointMarks(const Entries& entries) {
    std::map<int, Group, std::greater<>> groups;
    for (const Entry& e : entries)
        if (IsPointWeld(e.kind)) groups[key_of(e)].push_back(&e);

    ImportedList made;
    for (const auto& [key, group] : groups) {
        auto& b = open_for<PointMarkBuilder>(*group[0]);
        b.SetWeldType(PointTypeOfKind(group[0]->kind));
        b.SetConstructionMethod(group[0]->options.IsPointMarkAvailable() ? MarkMethod::points
                                                                         : MarkMethod::existing_points);
        b.SetOrientationMethod(MarkOrientation::coordinate_system);
        b.SetCreateSingleFeatures(true);
        make_marks(b, group, point_mark_at, made);
    }
    for (const auto& [entry, f] : made) // once it has panels again, these may turn it
        if (!entry->options.GetJointMarkMatrixIsLocked())
            parms_of<JointmarkElementParms>(f)->SetFixedMatrix({{}, {}, {}});
    return made;
}
} // namespace KYR::Weld::Exchange
