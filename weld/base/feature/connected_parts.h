// The parts that a weld joins, and the numbers by which they are written on it.
#pragma once
#include "weld/base/feature/weld_parms.h"

// Of a weld feature or a set of welds; nothing for anything else. `per_set` gets the bodies of each face set of a
// fillet, fill, bead, plug or slot weld added.
KYR::Weld::ConnectedParts WELD_ask_connected_parts(tag_t weld, std::vector<std::set<tag_t>>* per_set = nullptr);

namespace KYR::Weld {
ConnectedParts AskConnectedParts(tag_t weld);         // of whatever leads to a weld; empty for anything else
ConnectedParts AskConnectedPartsOfAnyUse(tag_t weld); // the same; where several subsets show it, as one of them does
// Bodies of one component that follow each other stand in one entry, each once; any other has an entry of its own.
ConnectedParts GroupByComponent(std::span<const tag_t> bodies);
ConnectedParts EachAlone(std::span<const tag_t> parts);
tag_t PartOrComponentOf(tag_t); // of an occurrence its part occurrence, else its part

// "<title> 1", "<title> 2", ...: a number of each connected part, as the preferences choose it for the family. The last
// one is repeated up to `minimum`. While connected parts are missing the old ones stay.
void SetConnectedPartTitles(FEATURE_RECORD& weld, Family, int minimum, bool sort);
// By their bytes. Some numbers are no numbers but say what the weld is: they come first.
void WeldAttrFil_sort_attribute_title(std::vector<std::string>&);
void WriteConnectedPartTitles(tag_t, std::span<const std::string>); // these, in place of all that it had
// Titles for a joint, which knows its parts by what it has taken from them; they are written on the work part too.
void AssignJointConnectedPartAttributes(FEATURE_RECORD& joint);
bool NamesItsParts(tag_t weld); // false when its plates have got other numbers since it was built
std::vector<std::string> TitlesOfConnectedParts(tag_t);   // "<title> 1" and so on, as the object has them
std::vector<std::string> AskConnectedPartTitles(tag_t);   // their values, in the order of their numbers
std::set<std::string> AskConnectedPartTitleValues(tag_t); // also of titles that only contain the text
void ForgetConnectedParts(tag_t);                         // the post-update writes them anew

// A text of a part or part occurrence. The title of the part numbers may name several, "GROUP:NUMBER": their values
// follow each other. Without a title of its own for the numbers the preferences say which it is.
std::optional<std::string> WELD_ATTR_read_part_attr_string(tag_t part, const std::string& title,
                                                           const std::string& number_title = {});
// Of the object, else of the component or part that it comes from.
std::optional<Attr::Value> WELD_read_attrib_from_occ(tag_t object, const std::string& title,
                                                     const std::string& number_title = {});
// The value that each part or part occurrence has for the title; "" for a 0. Parts without the attribute add nothing.
std::vector<std::string> WELD_read_conn_part_attributes(const std::string& title, std::span<const tag_t> parts);
// The titles that the files of the joined parts have, each once whatever its case: what lists of them can show.
std::vector<std::string> WELD_populate_detail_conn_parts_attribs(std::span<const tag_t> welds);
// The numbers of the parts that the objects come from: "4711,4712". Raises 3065084 when it gets too long.
std::string WELD_ask_conn_string(std::span<const tag_t> objects, Family = Family::weld);
} // namespace KYR::Weld
