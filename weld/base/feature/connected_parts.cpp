// Follows the faces of a weld to the parts that it joins, and writes their numbers on it.
#include "weld/base/feature/connected_parts.h"
#include "host/feature/links.h"
#include "host/part/in_part.h"
#include "host/part/xform.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/named_sets.h"
#include "weld/base/feature/split_welds.h"
#include "weld/base/feature/titled_parts.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"
#include <map>

using namespace KYR;
using namespace KYR::Weld;

// Asks a weld or a named set for its plates, one entry of objects for each, turns the entries into
// parts or components, reads their numbers and writes these on the weld as numbered titles. The
// part at work decides which uses of a plate are found and which preferences name the titles, so
// several functions set it with InPartOf before they ask. Joints go another way: they start from
// the components, links and sources that they have recorded, and follow their faces only when
// these do not suffice. Reading the titles back allows a check whether they still fit the plates.
static void add_bodies_of_face_sets(FEATURE_RECORD& f, int kind, std::vector<std::set<tag_t>>& per_set) {
    if (!Is(kind, Trait::faces_by_set | Trait::faces_by_rule)) return;
    const auto members = WELD__ask_fset_members(f);
    const auto weld = std::ranges::find_if(members, WELD_IsAWeldFeature);
    if (weld == members.end()) return;
    const auto faces = parms_of<WeldParms>(*weld)->Inputs().faces;
    const CollectorBodies found =
        Is(kind, Trait::faces_by_rule) ? ComponentsOfRules(faces) : WELD_ask_bodies_from_collectors(faces);
    per_set.insert(per_set.end(), found.per_collector.begin(), found.per_collector.end());
}

ConnectedParts WELD_ask_connected_parts(tag_t weld, std::vector<std::set<tag_t>>* per_set) {
    auto* f = OM::find_as<FEATURE_RECORD>(weld);
    const auto* parms = parms_of<WeldParms>(f);
    const int kind = WELD__ask_feat_type_of_set2(weld);
    // What has neither the values of a weld nor a kind as a set gets an empty answer. A named set
    // has no such values and goes on by its kind alone.
    if (!parms && kind == Kind::none) return {};
    // Where several subsets show the part, no use is chosen here. A caller who accepts one of them
    // sets it beforehand, as AskConnectedPartsOfAnyUse does.
    const InPartOf working(IsInSeveralSubsets(f->ask_part()) ? 0 : weld);
    ConnectedParts parts = parms ? parms->AskConnectedParts() : ConnectedPartsOfNamedSet(*f, kind);
    if (per_set) add_bodies_of_face_sets(*f, kind, *per_set);
    for (std::vector<tag_t>& entry : parts) {
        std::set<tag_t> seen;
        // The first of equal bodies stays in its place, which matters because later steps let
        // entry[0] stand for the plate. {7, 9, 7} becomes {7, 9}; a body may still stand in two
        // entries.
        std::erase_if(entry, [&seen](tag_t t) { return !seen.insert(t).second; });
    }
    return parts;
}

namespace KYR::Weld {
// ---- from faces to parts ------------------------------------------------------------------------------------------

tag_t PartOrComponentOf(tag_t t) {
    return OCC_is_occurrence(t) ? OCC_ask_part_occurrence(t) : PART_ask_part_of_object(t);
}

ConnectedParts GroupByComponent(std::span<const tag_t> bodies) {
    ConnectedParts parts;
    for (const tag_t body : bodies) {
        const tag_t component = OCC_ask_part_occurrence(body);
        // Only the last entry is compared, so the order of the bodies counts: components A, A, B,
        // A give three entries. Bodies without a component give 0 and are not joined with each
        // other.
        if (parts.empty() || !component || OCC_ask_part_occurrence(parts.back().back()) != component)
            parts.push_back({body});
        else if (!std::ranges::count(parts.back(), body))
            parts.back().push_back(body);
    }
    return parts;
}
ConnectedParts EachAlone(std::span<const tag_t> parts) {
    ConnectedParts out;
    for (const tag_t t : parts) out.push_back({t});
    return out;
}
ConnectedParts AskConnectedParts(tag_t object) {
    FEATURE_RECORD* f = WeldOf(object);
    if (f && !parms_of<WeldParms>(f) && !FSET_frec_is_a_group(f)) // perhaps the body or points of a named set
        for (FEATURE_RECORD* set : FSET_frec_ask_groups_of_member(*f)) {
            const int kind = WELD__ask_feat_type_of_set2(set->ask_tag());
            // Being a member is not enough: the set must be of a kind before Kind::fillet, and f
            // must be one of those that make its bodies or points. Then the set answers in place
            // of f.
            if (kind != Kind::none && kind < Kind::fillet && std::ranges::count(WeldMembersOfSet(*set, kind), f))
                return WELD_ask_connected_parts(set->ask_tag());
        }
    return WELD_ask_connected_parts(OM_ask_object_tag(f));
}
ConnectedParts AskConnectedPartsOfAnyUse(tag_t weld) {
    const InPartOf working(weld);
    return AskConnectedParts(weld);
}

// ---- attributes of parts ------------------------------------------------------------------------------------------

std::optional<std::string> WELD_ATTR_read_part_attr_string(tag_t part, const std::string& title,
                                                           const std::string& number_title) {
    if (!part) return std::nullopt;
    // Only the title of the part numbers is split at colons. Any other is read as it stands.
    if (title != (number_title.empty() ? WELD_ask_pref_conn_part_num_title() : number_title))
        return Attr::GetText(part, title);
    const bool design_elements = CpdIsEnableStandaloneDfInWeld();
    std::optional<std::string> all;
    // The values are joined without a separator: "GROUP:NUMBER" with "47" and "11" gives "4711". A
    // title without a value adds nothing, and the result is nullopt only when none has one.
    for (const std::string& one : STR_split(title, ':')) {
        auto value = Attr::GetText(part, one);
        // The id of a design element goes before the attribute, and is found even where the
        // attribute is missing.
        if (design_elements)
            if (auto id = Attr::GetText(part, "Zrk0DesignModelElement:zrk0design_element_id")) value = id;
        if (value) all = all.value_or("") + *value;
    }
    return all;
}

std::optional<Attr::Value> WELD_read_attrib_from_occ(tag_t object, const std::string& title,
                                                     const std::string& number_title) {
    if (const auto own = WELD__read_attribute(object, title)) return own->value;
    std::vector<tag_t> owners;
    if (const tag_t component = OCC_ask_part_occurrence(object))
        owners = {component, OCC_ask_prototype_of_occ(component)};
    if (const tag_t base = PROM_FEAT_find_base_of_prom(object)) owners.push_back(PART_ask_part_of_object(base));
    if (OM::find(object) && !OCC_is_occurrence(object)) {
        owners.push_back(PART_ask_part_of_object(object));
        if (IsAtHome(object)) owners.push_back(UseAtWork());
    }
    // The nearest owner with the title wins: the component before its prototype, then the part of
    // the promoted body, the object's own part and the use at work. An owner of 0 is passed over,
    // since the reader answers it with nullopt.
    for (const tag_t owner : owners)
        if (auto value = WELD_ATTR_read_part_attr_string(owner, title, number_title)) return std::move(*value);
    return std::nullopt;
}

std::vector<std::string> WELD_read_conn_part_attributes(const std::string& title, std::span<const tag_t> parts) {
    std::vector<std::string> out;
    for (const tag_t part : parts) {
        if (!part) {
            // An unknown plate keeps its place as an empty text, whereas a known one without the
            // attribute leaves no entry. So the result can be shorter than the list of parts.
            out.emplace_back();
            continue;
        }
        tag_t occ = part, prototype = part;
        if (OCC_is_occurrence(part))
            prototype = OCC_ask_prototype_of_occ(part);
        else if (const auto uses = OCC_ask_part_occs_in_part(PartAtWork(), part); !uses.empty())
            occ = uses[0];
        // The component comes first, so a number on the use goes before that of the file. Handing
        // over the title as the number title too has "GROUP:NUMBER" split whatever the preferences
        // say.
        for (const tag_t t : {occ, prototype})
            if (const auto value = WELD_ATTR_read_part_attr_string(t, title, title)) {
                out.push_back(*value);
                break;
            }
    }
    return out;
}

std::vector<std::string> WELD_populate_detail_conn_parts_attribs(std::span<const tag_t> welds) {
    // A part that several welds join is read once.
    OM::Set parts;
    for (const tag_t weld : welds)
        for (const auto& component : AskConnectedPartsOfAnyUse(weld)) {
            // The first object speaks for its whole entry, as these belong to one plate.
            const tag_t first = first_of(component);
            const tag_t prototype = OCC_is_occurrence(first) ? OCC_ask_prototype_of_occ(first) : first;
            if (prototype) parts.insert(PART_ask_part_of_object(prototype));
        }
    std::vector<std::string> out;
    for (const tag_t part : parts) {
        Attr::Iterator all(part, true);
        while (const auto a = all.GetNext())
            if (std::none_of(out.begin(), out.end(),
                             [&a](const std::string& t) { return STR_compare_i(t, a->desc.title) == 0; }))
                out.push_back(a->desc.title);
    }
    return out;
}

// An object of a component counts as the component's part, which is asked once.
std::string WELD_ask_conn_string(std::span<const tag_t> objects, Family family) {
    // Both limits must hold. 132 characters of three bytes each fill 396 bytes exactly, so a text
    // of four-byte characters meets the byte limit first.
    constexpr std::size_t most_bytes = 396, most_characters = 132;
    const std::string title = AskPreference(PreferencesOf(family).part_number_title);
    std::string all;
    OM::Set seen;
    bool first = true;
    for (const tag_t object : objects) {
        const tag_t asked =
            OCC_is_occurrence(object) ? OCC_ask_prototype_of_occ(OCC_ask_part_occurrence(object)) : object;
        const auto value = seen.insert(asked) ? WELD_read_attrib_from_occ(asked, title, title) : std::nullopt;
        // A value of another type than text counts as no number.
        const auto* text = value ? std::get_if<std::string>(&*value) : nullptr;
        const std::string number = text ? *text : "";
        if (!number.empty() && (first || STR_make_uc(all).find(STR_make_uc(number)) == all.npos)) {
            const std::string longer = first ? number : all + ',' + number;
            // The longer text is tested before it is taken, and a number too many raises an error
            // instead of being cut off.
            if (STR_exceeds_limits(longer, most_bytes, most_characters))
                ERROR_raise(Fault::part_numbers_too_long,
                            "The numbers of the connected parts are longer than an attribute: " + longer);
            all = longer;
        }
        first = false;
    }
    return all;
}

// ---- titles on the weld -------------------------------------------------------------------------------------------

static std::string usual_title() { return PMAN_ask_string("Weld_ConnectedPartTitle"); }
static std::string numbered(int number, const std::string& title = usual_title()) {
    return title + ' ' + std::to_string(number);
}

// By number; titles differ in nothing but the number and the case of their letters.
static std::map<int, Attr::Attr> titles_on(tag_t t) {
    // The blank belongs to the start, so a longer word that merely begins like the title is not
    // taken.
    const std::string start = STR_make_uc(PMAN_ask_string("Weld_ConnectedPartTitle")) + ' ';
    std::map<int, Attr::Attr> out;
    Attr::Iterator all(t);
    while (const auto a = all.GetNext()) {
        const std::string title = STR_make_uc(a->desc.title);
        if (!title.starts_with(start) || a->desc.type != Attr::Type::string) continue;
        const std::string number = title.substr(start.size());
        // At most nine digits keep std::stoi within the range of an int. Of two titles with the
        // same number, such as 1 and 01, the first that is met stays. The map sorts by value, so
        // 10 follows 9.
        if (number.size() < 10 && STR_is_all_digits(number)) out.emplace(std::stoi(number), *a);
    }
    return out;
}
std::vector<std::string> TitlesOfConnectedParts(tag_t t) {
    std::vector<std::string> out;
    for (const auto& [number, a] : titles_on(t)) out.push_back(a.desc.title);
    return out;
}
std::vector<std::string> AskConnectedPartTitles(tag_t t) {
    std::vector<std::string> out;
    for (const auto& [number, a] : titles_on(t)) out.push_back(std::get<std::string>(a.value));
    return out;
}
std::set<std::string> AskConnectedPartTitleValues(tag_t t) {
    const std::string key = STR_make_uc(PMAN_ask_string("Weld_ConnectedPartTitle"));
    std::set<std::string> out;
    for (const Attr::Attr& a : WELD__cycle_attributes(t))
        if (a.desc.type == Attr::Type::string && STR_make_uc(a.desc.title).find(key) != std::string::npos)
            out.insert(std::get<std::string>(a.value));
    return out;
}
void ForgetConnectedParts(tag_t t) {
    // titles_on returns copies, so no iteration over the attributes is running while they are
    // removed.
    for (const auto& [number, a] : titles_on(t)) Attr::RemoveUserAttribute(t, a.desc.title, Attr::Type::string);
}
static void write_titles(tag_t t, const std::string& title, std::span<const std::string> values) {
    // Without this a weld that went from three plates to two would keep its third title.
    ForgetConnectedParts(t);
    int number = 0;
    for (const std::string& value : values) Attr::SetUserAttribute(t, numbered(++number, title), value);
}
void WriteConnectedPartTitles(tag_t t, std::span<const std::string> values) { write_titles(t, usual_title(), values); }

void WeldAttrFil_sort_attribute_title(std::vector<std::string>& values) {
    const auto leads = [](const std::string& v) {
        const auto is = [&](std::string_view other) { return STR_compare_i(v, other) == 0; };
        return is(PMAN_ask_string("Weld_ConnectedPartTitle")) || is(Title::group_id) || is("Process");
    };
    // The partition returns where the other values begin, and only those are sorted; the leading
    // ones keep their order. "9", "Process", "10" becomes "Process", "10", "9", since bytes are
    // compared and not numbers.
    std::sort(std::stable_partition(values.begin(), values.end(), leads), values.end());
}

void SetConnectedPartTitles(FEATURE_RECORD& weld, Family family, int minimum, bool sort) {
    Utils::AssignConnectedPartTitleAttributes(family, usual_title(), weld.ask_tag(), minimum, weld.ask_tag(), sort);
}
void Utils::AssignConnectedPartTitleAttributes(Family family, const std::string& title, tag_t t, int minimum,
                                               tag_t target, bool sort) {
    const InPartOf working(t); // whose preferences name the title, and from whose uses its plates are found
    std::vector<tag_t> parts;
    // An entry without objects becomes a 0, so that the missing plate is noticed below.
    for (const auto& entry : AskConnectedParts(t)) parts.push_back(entry.empty() ? 0 : PartOrComponentOf(entry[0]));
    const auto is_missing = [](tag_t t) { return !t || (OCC_is_occurrence(t) && !OCC_ask_prototype_of_occ(t)); };
    // An incomplete answer must not displace titles that are already there. Only an object without
    // titles goes on, and gets an empty text for a 0.
    if ((parts.empty() || std::ranges::any_of(parts, is_missing)) && !titles_on(t).empty()) return;

    std::vector<std::string> values = WELD_read_conn_part_attributes(AskPartNumberTitle(family), parts);
    // This also protects back() below, which needs at least one value.
    if (values.empty()) return;
    // Sorting comes before filling up, so the repeated value is the last in sorted order: "B", "A"
    // with a minimum of 3 gives "A", "B", "B".
    if (sort) WeldAttrFil_sort_attribute_title(values);
    while (std::ssize(values) < minimum) values.push_back(values.back());
    write_titles(target, title, values);
}

static OM::Set parts_of_joint(DIEDES_GENERIC_BODY_PARMS& joint) {
    OM::Set parts;
    if (const auto* split = dynamic_cast<SplitWeld*>(&joint))
        for (const tag_t component : split->AskConnectedComponents()) parts.insert(component);
    // A split weld that names its components is done. One that names none goes on like any other
    // joint.
    if (!parts.empty()) return parts;
    std::vector<tag_t> xforms, sources;
    joint.AskExtractXformsCascade(xforms);
    joint.AskExtractSourcesCascade(sources);
    // A plate that was promoted, or copied to be cut, stands for that in its component.
    const auto is_copy = [](tag_t t) { return parms_of<EXTRBDY_feature_parms>(MOD_UI_ask_frec_of_disp_entity(t)); };
    const PartOccurrences linked = AskPartOccurrences(xforms);
    // The links count only when none is missing and no source is itself a copy. Otherwise the
    // faces lead to the plates, and the set keeps a part that lies on both sides once.
    if (!linked.missing && std::ranges::none_of(sources, is_copy))
        for (const tag_t t : linked.occurrences) parts.insert(t);
    else
        for (const auto& side : AskConnectedParts(OM_ask_object_tag(joint.AskFrec())))
            for (const tag_t t : side) parts.insert(PartOrComponentOf(t));
    return parts;
}
static std::vector<std::string> numbers_of_joint(const FEATURE_RECORD& joint) {
    // For joints only: the cast to a reference throws std::bad_cast when the values are of another
    // type.
    const OM::Set parts = parts_of_joint(dynamic_cast<DIEDES_GENERIC_BODY_PARMS&>(*joint.GetParms()));
    return WELD_read_conn_part_attributes(WELD_ask_pref_conn_part_num_title(), parts.tags());
}

bool NamesItsParts(tag_t weld) {
    const std::vector<std::string> named = AskConnectedPartTitles(weld);
    // Without titles there is nothing that could disagree.
    if (named.empty()) return true;
    const InPartOf working(weld);
    tag_list parts;
    for (const auto& plate : AskConnectedParts(weld)) {
        if (plate.empty() || !plate[0]) return true; // another note says that it is missing
        parts.push_back(PartOrComponentOf(plate[0]));
    }
    const FEATURE_RECORD* f = WeldOf(weld);
    const Family family = AskFamily(KindOf(weld));
    // A split weld is asked through parts_of_joint, as when its titles were written. Another way
    // to its plates could give other numbers although nothing has changed.
    const auto numbers =
        parms_of<SplitWeld>(f)
            ? numbers_of_joint(*f)
            : WELD_read_conn_part_attributes(AskPartNumberTitle(family == Family::none ? Family::weld : family), parts);
    // Sets are compared because titles may have been sorted, and the last one repeated: "A", "B",
    // "B" still fits the plates B and A. When no number can be read, the titles are accepted.
    return numbers.empty() || std::set(numbers.begin(), numbers.end()) == std::set(named.begin(), named.end());
}

void AssignJointConnectedPartAttributes(FEATURE_RECORD& joint) {
    Utils::AssignJointConnectedPartAttributes(usual_title(), joint);
}
void Utils::AssignJointConnectedPartAttributes(const std::string& start, FEATURE_RECORD& joint) {
    const std::vector<std::string> numbers = numbers_of_joint(joint);
    const tag_t part = joint.ask_part();
    // Counts up until the joint lacks a title, which relies on numbers without gaps. The part
    // loses the same numbers as the joint.
    for (int i = 1; Attr::RemoveUserAttribute(joint.ask_tag(), numbered(i), Attr::Type::string); ++i)
        Attr::RemoveUserAttribute(part, numbered(i), Attr::Type::string);
    // Without numbers the old titles are gone and no new ones follow, whereas
    // AssignConnectedPartTitleAttributes leaves them in that case.
    int number = 0;
    for (const std::string& value : numbers) {
        const std::string title = numbered(++number, start);
        for (const tag_t t : {joint.ask_tag(), part}) Attr::SetUserAttribute(t, title, value);
    }
}
} // namespace KYR::Weld
