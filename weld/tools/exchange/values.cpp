// Reads attributes in the units of the work part, and turns values into texts and back.
#include "weld/tools/exchange/values.h"
#include "host/part/attribute_text.h"
#include "host/part/in_part.h"
#include "host/part/occurrence.h"
#include "host/part/unit.h"
#include "host/pdm/design_feature.h"
#include "host/system/text.h"
#include "host/ui/listing.h"
#include "weld/base/feature/attributes.h"
#include <charconv>

using namespace KYR;

Weld_ExportInternal_FormattedValue Weld_ExportInternal_FormatAttributeValue(const Attr::Value& value) {
    if (const auto* b = std::get_if<bool>(&value)) return {"Boolean", *b ? "yes" : "no"};
    if (const auto* n = std::get_if<int>(&value)) return {"Integer", std::to_string(*n)};
    if (const auto* s = std::get_if<std::string>(&value)) return {"String", *s};
    if (const auto* t = std::get_if<Attr::Time>(&value)) return {"", Attr::ToFormattedString(Attr::ToLocalTime(*t))};
    // What rounds to zero has no sign, so that two exports of the same welds compare equal.
    if (const auto* x = std::get_if<double>(&value))
        return {"Number", fmt::sprintf("%.10f", std::abs(*x) < 5e-11 ? 0.0 : *x)};
    return {"Null", Weld::Exchange::null_attribute};
}

namespace KYR::Weld::Exchange {
tag_t OwnPartOf(tag_t t) { return PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)); }

Attributes AttributesOf(tag_t t) {
    if (!OM::find(t)) return {};
    Attributes all = WELD__cycle_attributes(t);
    for (Attr::Attr& a : all) a.value = ValueHere(a, t);
    return all;
}
Attr::Value ValueHere(const Attr::Attr& a, tag_t object) {
    return MeasuredIn(PART_millimetres_per_unit(CONTEXT_ask_users_part()), object, a);
}
double LengthHere(double length, tag_t object) {
    return PART_convert_length(length, OwnPartOf(object), CONTEXT_ask_users_part());
}

std::vector<AttributeGroup> GroupsOfDesignFeature(tag_t t) {
    const auto* feature = OM::find_as<Part::PdmDesignFeature>(t);
    std::vector<AttributeGroup> groups;
    if (feature && feature->GetDesignFeatureRevision())
        for (const Attr::AttributeGroup* g : feature->GetDesignFeatureRevision()->AskGroups())
            groups.push_back(
                {std::string(STR_trim(OM::UserObjectName::Get(g->ask_tag()))), AttributesOf(g->ask_tag())});
    return groups;
}

Attr::Value ValueOfText(const std::string& text) {
    const char *first = text.data(), *last = first + text.size();
    if (int n = 0; std::from_chars(first, last, n).ptr == last && std::to_string(n) == text) return n;
    if (double x = 0; std::from_chars(first, last, x).ptr == last && std::isfinite(x))
        if (!STR_compare_i(fmt::sprintf("%g", x), text) || fmt::sprintf("%.10f", x) == text) return x;
    if (text == null_attribute) return {};
    return text;
}

void StartListing() {
    listUIclear();
    LISTUI_open();
    LISTUI_set_qd_lwin_open(true);
}
std::string Rule(char c) { return '+' + std::string(98, c) + "+\n"; }
int Columns(std::string_view text) {
    return static_cast<int>(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
}
std::string Centred(const std::string& text, int columns) {
    return std::string(static_cast<std::size_t>(std::max(columns - Columns(text), 0) / 2), ' ') + text;
}
} // namespace KYR::Weld::Exchange
