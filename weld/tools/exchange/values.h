// Attribute values on their way out and in: in the units of the work part, as text, and from text again.
#pragma once
#include "host/part/attribute.h"
#include "host/system/text.h"

namespace KYR::Weld::Exchange {
using Texts = std::vector<std::string>;
using Attributes = std::vector<Attr::Attr>;

inline constexpr char unused[] = "UNUSED";                 // stands for an attribute that a weld does not have
inline constexpr char null_attribute[] = "Null Attribute"; // and this for one that has no value

tag_t OwnPartOf(tag_t); // of an occurrence that of its prototype
// An assembly may hold parts in other units: all that is listed together is in those of the user's work part.
Attributes AttributesOf(tag_t); // none for 0
// A component may lie anywhere in the assembly, also several times: its welds tell their place in that.
void PlaceAsShown(Attributes&, tag_t object); // what is no occurrence stays
Attr::Value ValueHere(const Attr::Attr&, tag_t object);
double LengthHere(double length, tag_t object); // of an object that measures it in the units of its own part

struct AttributeGroup {
    std::string name;
    Attributes attributes;
};
std::vector<AttributeGroup> GroupsOfDesignFeature(tag_t); // none for anything else

// The type that gives the same text again: 7 is an integer, 1.5 and 1.5000000000 are reals, 007 and 1.50 are texts.
Attr::Value ValueOfText(const std::string&);
inline bool IsBlank(std::string_view text) { return text.find_first_not_of(" \t\r\n\f\v") == text.npos; }

void StartListing();
std::string Rule(char);                                    // a line across the listing
std::string Centred(const std::string& text, int columns); // with blanks before it
int Columns(std::string_view text);                        // that it takes in the listing
} // namespace KYR::Weld::Exchange

struct Weld_ExportInternal_FormattedValue {
    std::string type, text; // a date has no name for its type
};
Weld_ExportInternal_FormattedValue Weld_ExportInternal_FormatAttributeValue(const KYR::Attr::Value&);
