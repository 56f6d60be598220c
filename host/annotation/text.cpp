// Finds the references in a text, and puts values in their place.
#include "host/annotation/text.h"
#include "host/annotation/preferences.h"
#include "host/part/attribute_text.h"
#include "host/part/occurrence.h"
#include "host/system/numbers.h"
#include <algorithm>
#include <fmt/format.h>

// Finds the references in lines of text and rewrites them, with their present values for display
// or with bracketed titles for typing. references_in splits a line, and with_references_as puts it
// together again around the replacements. value_of takes a name first as an attribute expression
// of the part and then as a formula. Formulas are read by a function that SetFormulaReader must
// have set; until then they have no value.
OM_REGISTER(KYR::Annot::AttributeExpression, 0, 0, "host", 1)

namespace KYR::Annot {
namespace {
constexpr std::string_view name_prefix = "attribute";
constexpr int most_decimals = 15;
FormulaReader read_formula = nullptr;

struct Reference {
    std::size_t begin, end; // in its line
    std::string format, name;
};
// In "a<X0.2@p12>b" the reference begins at 1 and ends at 11, just past the bracket, with the
// format "0.2" and the name "p12".
std::vector<Reference> references_in(const std::string& line) {
    std::vector<Reference> out;
    for (std::size_t begin = line.find("<X"); begin != line.npos; begin = line.find("<X", begin + 1)) {
        const std::size_t at = line.find('@', begin), close = line.find('>', begin);
        // Without an @ the position is npos, which is greater than that of the bracket, so this
        // test also drops "<X>".
        if (close == line.npos || at > close) continue;
        out.push_back({begin, close + 1, line.substr(begin + 2, at - begin - 2), line.substr(at + 1, close - at - 1)});
        // The search goes on behind the bracket, so an "<X" inside a reference does not start
        // another one.
        begin = close;
    }
    return out;
}
// The number behind the prefix counts within the given part only, so a text copied to another part
// does not find its expression there.
const AttributeExpression* attribute_expression(tag_t part, std::string_view name) {
    if (!name.starts_with(name_prefix)) return nullptr;
    const auto number = PlainNumber<std::uint32_t>(name.substr(name_prefix.size()));
    return number ? OM::find_as<AttributeExpression>(OM::of_number(part, *number)) : nullptr;
}
std::optional<Attr::Value> value_of(tag_t part, const std::string& name) {
    // A name that finds an expression is settled here, even when its object is gone; the formula
    // reader is not asked as well.
    if (const AttributeExpression* e = attribute_expression(part, name)) return e->AskValue();
    if (const auto number = read_formula ? read_formula(part, name) : std::nullopt) return *number;
    return std::nullopt;
}

// Only the digits behind the point count: "0.2" gives 2, "0.20" gives 20 and is cut to 15, and "3"
// gives nothing.
std::optional<int> decimals_of(const std::string& format) {
    const std::size_t point = format.find('.');
    const auto decimals = point == format.npos ? std::nullopt : PlainNumber<int>(format.substr(point + 1));
    return decimals ? std::optional(std::clamp(*decimals, 0, most_decimals)) : std::nullopt;
}
bool writes_commas() { return ANN_GBL_preferences().decimalPoint == 2; }
std::string number_text(double v, std::optional<int> decimals) {
    constexpr double half = 1 + 1e-12; // 3/16 of an inch are kept in millimetres, and come back a trace too small
    // With three decimals, 0.18749999999999 is lifted just above 0.1875 and shows as 0.188 instead
    // of 0.187. Without a format, ten significant digits hide such a trace.
    std::string text = decimals ? fmt::format("{:.{}f}", half * v, *decimals) : fmt::format("{:.10g}", v);
    if (writes_commas()) std::ranges::replace(text, '.', ',');
    return text;
}
// A format acts on numbers and on texts that read as numbers; truth values and times ignore it.
// When commas are written, the text "6,35" with one decimal is read as 6.35 and shown as "6,4".
std::string text_of(const Attr::Value& value, std::optional<int> decimals) {
    if (const auto* v = std::get_if<double>(&value)) return number_text(*v, decimals);
    if (const auto* n = std::get_if<int>(&value)) return number_text(*n, decimals);
    if (const auto* yes = std::get_if<bool>(&value)) return *yes ? "true" : "false";
    if (const auto* t = std::get_if<Attr::Time>(&value)) return Attr::ToFormattedString(*t);
    const auto* text = std::get_if<std::string>(&value);
    if (!text) return "(NULL)";
    std::string digits = *text; // welds write their sizes as texts, which take a format like any number
    if (writes_commas()) std::ranges::replace(digits, ',', '.');
    const auto number = decimals ? PlainNumber<double>(digits) : std::nullopt;
    return number ? number_text(*number, decimals) : *text;
}
} // namespace

// Must stay in step with attribute_expression, which takes the same prefix off and looks up the
// number.
std::string AttributeExpression::GetLHS() const { return fmt::format("{}{}", name_prefix, OM::ask_number(ask_tag())); }
std::optional<Attr::Value> AttributeExpression::AskValue() const {
    if (!m_object) return std::nullopt;
    const auto a = Attr::GetUserAttribute(m_object.tag, m_title);
    if (!a) return std::string();
    // Only real numbers carry a unit to convert; whole numbers, texts and the other kinds go out
    // as they are stored.
    if (const auto* v = std::get_if<double>(&a->value))
        return Part::Unit::ConvertFromBaseType(ask_part(), a->desc.unit, *v);
    return a->value;
}

AttributeExpression* FindAttributeExpression(tag_t object, const std::string& title) {
    // An occurrence is replaced by its prototype, so asking through either gives the same
    // expression, which lives in the part of the prototype.
    object = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    auto* owner = OM::find_as<ENTITY>(object);
    if (!owner) return nullptr;
    for (auto* e : OM::referencing<AttributeExpression>(object))
        if (e->GetTitle() == title) return e;
    auto* e = OM::create<AttributeExpression>(PART_ask_part_of_object(object));
    e->SetObject(owner);
    e->SetTitle(title);
    return e;
}
// Formulas are left out, and an expression that the text names twice is returned twice.
std::vector<tag_t> AskAttributeExpressions(tag_t part, std::span<const std::string> text) {
    std::vector<tag_t> out;
    for (const std::string& line : text)
        for (const Reference& r : references_in(line))
            if (const AttributeExpression* e = attribute_expression(part, r.name)) out.push_back(e->ask_tag());
    return out;
}

template <class F> static std::string with_references_as(const std::string& line, const F& text_for) {
    std::string out;
    std::size_t done = 0;
    for (const Reference& r : references_in(line)) {
        out += line.substr(done, r.begin - done) + text_for(r);
        done = r.end;
    }
    return out + line.substr(done);
}
std::string DisplayedText(tag_t part, const std::string& line) {
    return with_references_as(line, [&](const Reference& r) {
        const auto value = value_of(part, r.name);
        return value ? text_of(*value, decimals_of(r.format)) : "?";
    });
}
// If attribute7 has the title LENGTH, "<X0.2@attribute7>" becomes "[0.2@LENGTH]" and
// "<X@attribute7>" becomes "[LENGTH]". Formulas and names that are not found keep their written
// form.
std::string TypedText(tag_t part, const std::string& line) {
    return with_references_as(line, [&](const Reference& r) {
        const AttributeExpression* e = attribute_expression(part, r.name);
        return e ? '[' + (r.format.empty() ? "" : r.format + '@') + e->GetTitle() + ']'
                 : line.substr(r.begin, r.end - r.begin);
    });
}
// An attribute that its object merely lacks is not lost, since its value is then an empty text. A
// formula without a value does not count either, unless its name starts with the prefix.
bool ShowsLostAttribute(tag_t part, const std::string& line) {
    return std::ranges::any_of(references_in(line), [part](const Reference& r) {
        return r.name.starts_with(name_prefix) && !value_of(part, r.name);
    });
}
void SetFormulaReader(FormulaReader reader) { read_formula = reader; }
} // namespace KYR::Annot

bool ANN_TEXT_preprocess_text(std::span<const std::string> lines) {
    return std::ranges::all_of(lines, [](const std::string& line) {
        // An end behind the last reference also lies behind the earlier ones, so the last one is
        // looked at. "<X0.2@p12" fails, while a line without references passes.
        const std::size_t name = line.find('@', line.rfind("<X"));
        return name == line.npos || line.find('>', name) != line.npos;
    });
}
