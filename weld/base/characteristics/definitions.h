// What the customer defaults say of the characteristics of each type of weld, and lists of characteristics.
#pragma once
#include "host/system/text.h"
#include "weld/base/terms/traits.h"

namespace KYR::Weld {
struct Characteristic {
    // Where it stands in the life of a weld point. Each is a bit, for searches.
    enum State { available = 1, applied = 2, assigned = 4, removed = 8 } state = available;
    std::string name{};     // for users
    Attr::Attr attribute{}; // its type `none`: the definition names none that exists
    std::string options{};  // of a text that is one of several: "A,B,User Defined"
    std::string markers{}, colours{};
    int marker = 0, colour = 0; // for the value of the definition
    bool required = false, locked = false, inherited = false;

    const std::string& title() const { return attribute.desc.title; }
    Attr::Type type() const { return attribute.desc.type; }
};
using Characteristics = std::vector<Characteristic>;

struct CharacteristicDefinitions {
    std::string prefix; // "FILT:"; empty for most types
    Characteristics list;
};
CharacteristicsWords AskCharacteristicsSource(int type); // of a CharacteristicsType; empty: there is none
CharacteristicDefinitions ReadCharacteristics(int type);
CharacteristicDefinitions ReadCharacteristicsOfKind(int kind); // of named sets, and up to the measurements
// One definition is "STRING:Name:TITLE:value:markers:colours:Required:Locked", or with the options behind the title
// "LIST:Name:TITLE:A,B:value:...". What has no name is left out.
Characteristics ParseCharacteristics(const std::vector<std::string>& definitions);
Attr::Type TypeOfWord(std::string_view); // "STRING", "INTEGER", "REAL", "LIST", "NONE" in any case; else `none`
std::string WordOfType(Attr::Type);      // "Integer"; empty for a type that no characteristic has
std::string TextOfValue(const Attr::Value&);
Attr::Value ValueOfText(Attr::Type, const std::string&); // "1.5 kJ/mm" is 1.5

// ---- searching. The states are bits.
// The same title and value; numbers may differ by less than 0.001, texts in case.
const Characteristic* Find(const Characteristics&, int states, const Attr::Attr&);
const Characteristic* Find(const Characteristics&, int states, std::string_view title, Attr::Type); // title in any case
struct CommonCharacteristics {
    int result; // 1: all of the first list, 0: some, -1: none
    Characteristics list;
};
CommonCharacteristics CompareCharacteristics(const Characteristics&, const Characteristics&);

std::vector<std::string> SplitTrimmed(std::string_view, std::string_view separators); // without empty pieces
} // namespace KYR::Weld
