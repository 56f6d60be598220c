// Characteristics as lines of a dialog.
#include "weld/base/characteristics/dialog_texts.h"
#include <fmt/format.h>

namespace KYR::Weld {
std::string TextOfValue(const Attr::Value& v) {
    if (const auto* i = std::get_if<int>(&v)) return std::to_string(*i);
    if (const auto* d = std::get_if<double>(&v)) return fmt::format("{:f}", *d);
    const auto* s = std::get_if<std::string>(&v);
    return s ? *s : "";
}
std::string WordOfType(Attr::Type t) {
    return t == Attr::Type::null      ? "None"
           : t == Attr::Type::integer ? "Integer"
           : t == Attr::Type::real    ? "Real"
           : t == Attr::Type::string  ? "String"
                                      : "";
}
std::vector<std::string> AskDialogTexts(const Characteristics& list, int states) {
    std::vector<std::string> out;
    for (const Characteristic& c : list)
        if (const std::string type = WordOfType(c.type()); !type.empty() && (c.state & states))
            out.push_back(fmt::format("{} -> {}({})", c.title(), TextOfValue(c.attribute.value), type));
    return out;
}

// Titles may have hyphens, and titles and values parentheses: the last ones hold the type.
DialogText ParseDialogText(std::string_view text) {
    const std::size_t arrow = text.find("->"), type = text.rfind('(');
    const bool has_value = arrow != text.npos, has_type = type != text.npos && (!has_value || type > arrow);
    const std::string_view rest = text.substr(0, has_type ? type : text.npos);
    DialogText out;
    out.title = STR_trim(rest.substr(0, arrow));
    if (has_value) out.value = STR_trim(rest.substr(arrow + 2));
    if (has_type)
        out.type = STR_trim(text.substr(type + 1, text.find(')', type) - type - 1));
    else if (has_value)
        out.type = "String";
    return out;
}
std::optional<WeldJA::WeldAttribType> TypeOfMenuEntry(int index) {
    using enum WeldJA::WeldAttribType;
    constexpr WeldJA::WeldAttribType types[] = {Integer, Real, String, Null};
    return index < 0 || index > 3 ? std::nullopt : std::optional(types[index]);
}

static bool is_number(std::string_view s, bool point) {
    if (s.starts_with('+') || s.starts_with('-')) s.remove_prefix(1);
    for (const char c : s) {
        if (c == '.' && point)
            point = false;
        else if (c < '0' || c > '9')
            return false;
    }
    return true;
}
bool IsIntegerText(std::string_view s) { return is_number(s, false); }
bool IsRealText(std::string_view s) { return is_number(s, true); }
} // namespace KYR::Weld
