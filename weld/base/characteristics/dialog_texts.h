// Characteristics as lines of a dialog: "CLASS -> 3(Integer)".
#pragma once
#include "weld/base/characteristics/definitions.h"
#include "weld/base/terms/enumerations.h"
#include <optional>

namespace KYR::Weld {
std::string WordOfType(Attr::Type); // "Integer"; empty for a type that no characteristic has
std::string TextOfValue(const Attr::Value&);
std::vector<std::string> AskDialogTexts(const Characteristics&, int states);
struct DialogText {
    std::string title, type;
    std::optional<std::string> value;
};
DialogText ParseDialogText(std::string_view);
std::optional<WeldJA::WeldAttribType> TypeOfMenuEntry(int index); // integer, real, text, without value

bool IsIntegerText(std::string_view); // also an empty one
bool IsRealText(std::string_view);
} // namespace KYR::Weld
