// Adds up the lengths and volumes of welds, and lists their attributes by category.
#include "weld/tools/exchange/information_data.h"
#include "host/ui/listing.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/columns.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/kinds/derived/compound.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/tools/exchange/values.h"

namespace KYR::Weld {
using namespace Exchange;

namespace {
std::array<tag_list, 2> sides_of_compound(tag_t object) {
    const auto* compound = parms_of<CompoundWeld>(OM::find_as<FEATURE_RECORD>(object));
    return compound ? compound->GetSides() : CompoundWeld::Sides{};
}
tag_list with_members(tag_span objects) {
    tag_list all;
    for (const tag_t t : objects) {
        all.push_back(t);
        for (const tag_list& side : sides_of_compound(t)) all.insert(all.end(), side.begin(), side.end());
    }
    return all;
}

// ---- lengths and volumes ------------------------------------------------------------------------------------------

using Titles = std::span<const char* const>;

double total(tag_span objects, Titles titles) {
    double sum = 0;
    for (const tag_t t : with_members(objects))
        for (const char* title : titles)
            if (const auto a = Attr::GetUserAttribute(t, title))
                if (const auto amount = NumberOf(ValueHere(*a, t))) {
                    sum += *amount;
                    break;
                }
    return sum;
}
bool has_any(tag_t object, Titles titles) {
    for (const tag_t t : with_members({&object, 1}))
        for (const Attr::Attr& a : WELD__cycle_attributes(t))
            for (const char* title : titles)
                if (!STR_compare_i(a.desc.title, title)) return true;
    return false;
}

// ---- tables of attributes -----------------------------------------------------------------------------------------

constexpr int usual_width = 40, connected_part_width = 30, page_width = 100;

std::string text_of(const Attr::Value& value) {
    if (const auto* b = std::get_if<bool>(&value)) return *b ? "TRUE" : "FALSE";
    if (const auto* x = std::get_if<double>(&value)) return fmt::sprintf("%g", *x);
    return std::holds_alternative<std::monostate>(value) ? "" : Weld_ExportInternal_FormatAttributeValue(value).text;
}
std::string category_name(std::string_view name) { return IsBlank(name) ? "No Category" : std::string(STR_trim(name)); }
int width_of(const Attributes& attributes) {
    int width = usual_width;
    for (const Attr::Attr& a : attributes) width = std::max(width, Columns(a.desc.title));
    return width;
}
void list_category(const std::string& lead, const char* indent, const std::string& name, const Attributes& attributes,
                   int width) {
    listUIprintf("%s%s <%s>\n", lead, indent, name);
    for (const Attr::Attr& a : attributes)
        listUIprintf("%s %-*s%s\n", indent, width + 1, a.desc.title, text_of(a.value));
}
void OutputCategories(const std::string& lead, const char* indent, Attributes attributes, int width) {
    std::ranges::stable_sort(attributes, STR_collating_less{},
                             [](const Attr::Attr& a) -> std::string_view { return a.desc.title; });
    std::map<std::string, Attributes, STR_collating_less> categories;
    for (Attr::Attr& a : attributes) categories[category_name(a.desc.category)].push_back(std::move(a));
    for (const auto& [name, members] : categories) list_category(lead, indent, name, members, width);
}
Attributes CollectConnectedPartAttributes(const FEATURE_RECORD* f) {
    const std::string marker = STR_make_uc(PMAN_ask_string("Weld_ConnectedPartTitle"));
    return those(AttributesOf(OM_ask_object_tag(f)),
                 [&](const Attr::Attr& a) { return STR_make_uc(a.desc.title).find(marker) != marker.npos; });
}

// ---- one object ---------------------------------------------------------------------------------------------------

std::string name_of(tag_t object) {
    const FEATURE_RECORD* f = WeldOf(object);
    return f ? FREC_ask_displayed_name(*f) : AskText(object, Title::id);
}
std::optional<std::string> standard_of_fillet(FEATURE_RECORD* f, const std::string& type) {
    constexpr std::array types{"Fillet T-Joint", "Fillet Lap Joint", "Fillet Corner Joint"};
    constexpr std::array names{"ANSI", "ISO", "DIN", "JIS", "ESKD", "GB"};
    const auto is_type = [&](const char* t) { return !STR_compare_i(t, type); };
    if (!FILLWELD_is_a_fillweld_frec(f) || std::ranges::none_of(types, is_type)) return {};
    const auto index = static_cast<std::size_t>(ReadFillet(*f).weld_standard) - 1;
    return index < names.size() ? nat110(names[index]) : "";
}
void output_design_feature(tag_t object) {
    const tag_t design_feature = GetDesignFeature(DIEDES_UTILS_OCC_ask_prototype_of_tag(object));
    if (!design_feature) return;
    Attributes all = AttributesOf(design_feature);
    std::ranges::move(CollectConnectedPartAttributes(WeldOf(object)), std::back_inserter(all));
    OutputCategories("\n", "", all, width_of(all));
    for (const auto& [name, attributes] : GroupsOfDesignFeature(design_feature))
        list_category("\n", "", category_name(name), attributes, width_of(attributes));
}
void OutputObject(tag_t object, const std::string& type, bool from_design_feature) {
    listUIprintf("\n%s\n\n", Centred(name_of(object), page_width));
    listUIprintf(" %-39s%s\n", nat110("Owning Part"), PART_ask_filename_of_part(OwnPartOf(object)));
    if (from_design_feature) return output_design_feature(object);
    if (const auto standard = standard_of_fillet(WeldOf(object), type))
        listUIprintf(" %-39s%s\n", nat110("Weld Standard"), *standard);
    const Attributes all = AttributesOf(object);
    OutputCategories("\n", "", all, width_of(all));
}
void OutputCompoundWeldSides(tag_t object, bool from_design_features) {
    int number = 0;
    for (const tag_list& side : sides_of_compound(object)) {
        ++number;
        if (!side.empty()) LISTUI_write(fmt::format("\n+{:-^98}+\n", fmt::sprintf(" %s %d ", nat110("Side"), number)));
        for (const tag_t t : side) OutputObject(t, InformationData::GetWeldType(t), from_design_features);
    }
}
} // namespace

int InformationData::GetNumObjects() const { return static_cast<int>(m_objects.size()); }
const std::string& InformationData::GetTypeName() const { return m_typeName; }
double InformationData::AskTotalLength() const { return total(m_objects, length_titles); }
double InformationData::AskTotalVolume() const { return total(m_objects, volume_titles); }
bool InformationData::HasLength(tag_t t) { return has_any(t, length_titles); }
bool InformationData::HasVolume(tag_t t) { return has_any(t, volume_titles); }

std::string InformationData::GetWeldType(tag_t t) {
    for (const char* title : {Title::weld_type, Title::datum_type, Title::measurement_type, "Weld Type"})
        if (auto type = Attr::GetText(t, title)) return std::move(*type);
    return {};
}

void InformationData::OutputHead(bool length_and_volume) const {
    const auto label = [this](const char* text) { return fmt::sprintf(nat110(text), m_typeName); };
    listUIprintf("\t%-40s%d\n", label("Number of %s:"), GetNumObjects());
    if (!length_and_volume) return;
    listUIprintf("\t%-40s%g\n", label("Total %s Length:"), AskTotalLength());
    listUIprintf("\t%-40s%g\n", label("Total %s Volume:"), AskTotalVolume());
}
void InformationData::OutputConnectedToInformationHead(bool, bool connected_parts) const {
    if (!connected_parts) return;
    const std::string label =
        System::L10N::Localize("cpiString", "Connected Parts for %s:", "Modeling::Information->Fabrication");
    for (const tag_t t : m_objects) {
        const std::string name = name_of(t);
        if (name.empty()) continue;
        listUIprintf("\t%-40s\n", fmt::sprintf(label, name));
        OutputCategories("", "\t\t", CollectConnectedPartAttributes(WeldOf(t)), connected_part_width);
    }
}
void InformationData::OutputEntities(bool from_design_features) const {
    const auto banner = [this](const char* text) {
        LISTUI_write(Rule('-') + Centred(fmt::sprintf(nat110(text), m_typeName), page_width) + '\n' + Rule('-'));
    };
    banner("START %s OBJECTS");
    for (const tag_t& t : m_objects) {
        if (&t != m_objects.data()) LISTUI_write(Rule('-'));
        OutputObject(t, m_typeName, from_design_features);
        OutputCompoundWeldSides(t, from_design_features);
    }
    banner("END %s OBJECTS");
}
} // namespace KYR::Weld
