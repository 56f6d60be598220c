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

DialogText ParseDialogText(std::string_view text) {
    const auto until = [](std::string_view s, const char* ends) { return s.substr(0, s.find_first_of(ends)); };
    const auto after = [](std::string_view s, std::string_view mark) {
        const auto i = s.find(mark);
        return i == s.npos ? std::string_view{} : s.substr(i + mark.size());
    };
    const bool has_value = text.find("->") != text.npos, has_type = text.find('(') != text.npos;
    DialogText out;
    out.title = STR_trim(until(text, has_value ? "->" : "("));
    out.type = has_type || !has_value ? STR_trim(until(after(text, "("), ")(")) : "String";
    if (has_value) out.value = STR_trim(until(after(text, "->"), "("));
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
