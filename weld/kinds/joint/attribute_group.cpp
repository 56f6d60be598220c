// Finds the attribute group of a joint, and knows the alias of each value in it.
#include "weld/kinds/joint/attribute_group.h"
#include "host/part/context.h"
#include "host/pdm/design_context.h"
#include "host/pdm/design_feature.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/attributes.h"
#include <fmt/format.h>

namespace KYR::Weld::Joints {
namespace {
using Assy::Core::ModelElement;
// Translates between the weld values of a joint and the texts of its attribute group. The small
// tables of aliases serve reading, writing and the description of a new group alike, so an alias
// changed there changes in all three. The way to a group leads from the curve to its design
// revision, then through that element's groups to the one whose title matches the preference.
// Reading turns the texts into numbers and puts them into the caller's values; writing goes
// through the attributes that are there and fills those for which it has a text.
constexpr char effectivity[] = "Effectivity Formula", name[] = "Name";

bool in_workset() { return Part::Context::GetActiveRootPart() && Part::Context::GetActiveRootPart()->IsWorkset(); }

// ---- the aliases ----------------------------------------------------------------------------------------------------

// The group counts its steps from the bottom.
template <class Visit> void for_each_step(const Visit& visit) {
    // The sides count from 1 in the aliases and from 0 in Side, and the steps run the other way:
    // Side1_Depth1 is Position 4 of Side 0, and Side2_Depth5 is Position 0 of Side 1.
    for (const int side : {1, 2})
        for (int k = 1; k <= 5; ++k)
            visit(Side(side - 1), Position(5 - k), fmt::format("Side{}_Depth{}", side, k),
                  fmt::format("Side{}_Angle{}", side, k));
}
using Numbers = std::vector<std::pair<std::string, double*>>;
// The pointers lead into `v`, so the list must not outlive it. The same list serves to read the
// values and to set them.
Numbers fillet_sizes(SegmentValues& v) {
    return {{"MoldSide_Throat", &v.mold.throat},        {"MoldSide_Length1", &v.mold.leg1},
            {"MoldSide_Length2", &v.mold.leg2},         {"OppositeSide_Throat", &v.opposite.throat},
            {"OppositeSide_Length1", &v.opposite.leg1}, {"OppositeSide_Length2", &v.opposite.leg2}};
}
Numbers root_gap(SegmentValues& v) { return {{"RootGap", &v.root_opening}}; }
Numbers loose_ends(LeaveLoose& l) { return {{"Leave_Loose_Start", &l.start}, {"Leave_Loose_End", &l.end}}; }

// Takes its arguments by value because the tables need something they could change. Numbers get
// six decimals, so 2.5 becomes "2.500000".
std::map<std::string, std::string> texts_of(Type type, SegmentValues values, LeaveLoose loose, double tol) {
    const auto text = [](double v, bool none = false) { return none ? "0.00" : fmt::format("{:f}", v); };
    std::map<std::string, std::string> texts;
    for_each_step([&](Side side, Position p, const std::string& depth, const std::string& angle) {
        texts[depth] = text(values.AskStep(side, p).thickness);
        texts[angle] = text(values.AskStep(side, p).angle);
    });
    for (const auto& [alias, v] : root_gap(values)) texts[alias] = text(*v);
    // A groove has no fillet sizes to report, so its six texts are "0.00" whatever the values
    // hold.
    for (const auto& [alias, v] : fillet_sizes(values)) texts[alias] = text(*v, type == Type::Groove);
    // Lengths within the tolerance count as none, on either side of 0.
    for (const auto& [alias, v] : loose_ends(loose)) texts[alias] = text(*v, std::abs(*v) <= tol);
    return texts;
}

// `text_for` answers the text that belongs to an alias, or null.
template <class TextFor> void write(Attr::AttributeGroup& group, const TextFor& text_for) {
    Attr::Iterator all(group.ask_tag(), true);
    while (auto a = all.GetNext())
        if (const std::string* text = text_for(a->desc.GetAlias())) {
            a->value = *text;
            a->desc.type = Attr::Type::string;
            a->desc.set = true;
            Attr::SetUserAttribute(group.ask_tag(), *a);
        }
}

// ---- a new group ----------------------------------------------------------------------------------------------------

Attr::GroupDescription description_for(const ModelElement& element, const std::string& title) {
    const auto offered = Attr::GetAttributeGroupService().AskDescriptions(element);
    // Searches from the back, so of several descriptions with this title the last one counts. Case
    // doesn't matter.
    for (auto d = offered.rbegin(); d != offered.rend(); ++d)
        if (!STR_compare_i(d->name, title)) return *d;
    Attr::GroupDescription usual{title, {}};
    // Called for its keys alone; the texts are dropped. Ten steps with depth and angle make 20,
    // the gap 1, the fillets 6 and the loose ends 2, which with the two names below gives 31
    // attributes.
    auto aliases = texts_of({}, {}, {}, 0);
    aliases.insert({{effectivity, ""}, {name, ""}});
    for (const auto& [alias, text] : aliases)
        usual.attributes.push_back({.title = alias, .alias = alias, .category = {}, .type = Attr::Type::string});
    return usual;
}
// When the source has no such text, nothing is written and the group keeps what it has.
void copy_text(const ModelElement& from, const std::string& title, Attr::AttributeGroup& to, const char* alias) {
    const auto text = Attr::GetText(from.ask_tag(), title);
    write(to, [&](const std::string& own) { return text && !STR_compare_i(own, alias) ? &*text : nullptr; });
}
} // namespace

// Goes by the prototype, so an occurrence gives the same answer as the object it shows. 0 when no
// design feature is found.
tag_t AskDesignFeatureRevisionOfObject(tag_t object) {
    const auto* design =
        OM::find_as<Part::PdmDesignFeature>(GetDesignFeature(DIEDES_UTILS_OCC_ask_prototype_of_tag(object)));
    return design ? OM_ask_object_tag(design->GetDesignFeatureRevision()) : 0;
}
tag_t AskDesignRevisionOfObject(tag_t object) {
    if (!object || !in_workset()) return 0;
    if (const tag_t own = AskDesignFeatureRevisionOfObject(object)) return own;
    tag_t found = 0;
    const tag_t part = PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(object));
    // The loop runs to its end, so of several fitting components the last one counts. Components
    // that stand for neither a design feature nor a subordinate revision are passed over.
    for (const tag_t component : OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), part)) {
        const ModelElement* element = Assy::Core::Utilities::GetModelElementRevision(component);
        if (element && (OM::find_as<Assy::Core::DesignFeatureInstance>(OCC_ask_instance(component)) ||
                        dynamic_cast<const Assy::Core::DesignSubordinateRevision*>(element)))
            found = element->ask_tag();
    }
    return found;
}

Attr::AttributeGroup* AskJointManagedAttributeGroup(tag_t curve, bool create) {
    auto* element = OM::find_as<ModelElement>(AskDesignRevisionOfObject(curve));
    if (!element) return nullptr;
    const std::string title = PMAN_ask_string("Weld_JointManagedAttributeGroupTitle");
    // Looks for an existing group first, so that asking twice with `create` doesn't make a second
    // one.
    for (Attr::AttributeGroup* group : element->AskGroups())
        if (!STR_compare_i(group->GetUserName(), title)) return group;
    if (!create) return nullptr;

    auto& group = Attr::GetAttributeGroupService().CreateGroup(description_for(*element, title), *element);
    // The title under which the element keeps its effectivity is found through the alias; if there
    // are several, the first is used.
    if (const auto titles = Attr::GetTitlesFromAlias(element->ask_tag(), effectivity).first; !titles.empty())
        copy_text(*element, titles[0], group, effectivity);
    copy_text(*element, "Zrk0DesignFeature:zrk0design_feature_id", group, name);
    return &group;
}

bool ReadAttributeGroup(tag_t curve, SegmentValues& values, LeaveLoose& loose) {
    const Attr::AttributeGroup* group = AskJointManagedAttributeGroup(curve, false);
    if (!group) return false;
    std::map<std::string, double> read;
    // A text that is no number is read as 0 and does replace the caller's value. What stays
    // untouched is that for which the group has no attribute.
    Attr::Iterator all(group->ask_tag(), true);
    while (const auto a = all.GetNext()) read[a->desc.GetAlias()] = NumberOf(a->value).value_or(0);

    for_each_step([&](Side side, Position p, const std::string& depth, const std::string& angle) {
        if (read.contains(depth) && read.contains(angle)) values.SetStep(side, {p, read[depth], read[angle]});
    });
    // The lists are copied here, but their pointers still lead to `values` and `loose`, so the
    // assignment below reaches the caller.
    for (const Numbers& numbers : {root_gap(values), fillet_sizes(values), loose_ends(loose)})
        for (const auto& [alias, v] : numbers)
            if (read.contains(alias)) *v = read[alias];
    return true;
}
// Here there is no caller's bevel to fall back on: what the group lacks has the defaults of
// SegmentValues.
std::optional<Bevel> ReadEdgePrepValuesFromAttributeGroup(Side side, tag_t curve) {
    SegmentValues values;
    if (LeaveLoose loose; !ReadAttributeGroup(curve, values, loose)) return std::nullopt;
    Bevel bevel = values.AskBevel(side, Type::Groove);
    bevel.root_opening = values.root_opening;
    return bevel;
}
bool ReadFilletSizesFromAttributeGroup(tag_t curve, FilletLengths& mold, FilletLengths& opposite) {
    // Starts from the caller's sizes, so that those missing in the group come back unchanged.
    SegmentValues values{.mold = mold, .opposite = opposite};
    if (LeaveLoose loose; !ReadAttributeGroup(curve, values, loose)) return false;
    mold = values.mold;
    opposite = values.opposite;
    return true;
}
bool ReadJointValuesFromAttributeGroup(tag_t curve, double& gap, LeaveLoose& loose) {
    SegmentValues values{.root_opening = gap};
    if (!ReadAttributeGroup(curve, values, loose)) return false;
    gap = values.root_opening;
    return true;
}

void WriteAttributeGroup(Attr::AttributeGroup& group, Type type, SegmentValues values, LeaveLoose loose, double tol) {
    const auto texts = texts_of(type, std::move(values), loose, tol);
    // The pointers lead into `texts`, which outlives the call. Name and effectivity have no text
    // in it and so are left as they are.
    write(group, [&](const std::string& alias) { return texts.contains(alias) ? &texts.at(alias) : nullptr; });
}
} // namespace KYR::Weld::Joints
