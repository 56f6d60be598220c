// Names of objects in journals, scripts and listings: the same after save and load, and on a fresh part that was made
// by the same steps.
//
//     ""              the work part           "plate.prt:"     another loaded part
//     "O12"           object 12 of the work part              "plate.prt:O12"
//     "O12/F.2"       face F.2 of body 12
//     "C7/O12/F.2"    the same, seen through component 7      "C7"   the component itself
#pragma once
#include "host/system/tag.h"
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace KYR::JAM {
std::string ask_identifier(tag_t); // raises for an object that has none, such as a builder
std::optional<std::string> try_identifier(tag_t);
// 0: there is no such object. A part with more or fewer plates gives its welds other numbers: where the number means
// something else than `what`, as describe_numbered() words it, the one object that is described so is found.
tag_t find_identifier(std::string_view, const std::string& what = {});
// "Fillet SPW1", "Body", "Point" or "flat face": what a part has under a number, since another part may have
// something else there. Empty for what its identifier describes: parts, components and edges.
std::string describe_numbered(tag_t);
bool is_described(tag_t, const std::string& what); // so, or the same but for the name of another part in its own
// Made in this session, like a face that a new weld has cut. The same steps on another part may give it another number.
bool is_new(tag_t);
bool has_new_number(tag_t); // the number in its identifier was given in this session; for a face that of its body
std::string quoted(const std::string&); // any text as scripts write it, on one line

// Names faces and edges within their body. Given by the library that finds them again after a rebuild.
struct PieceNames {
    using Name = std::string (*)(tag_t face_or_edge);          // empty: it has none
    using Find = tag_t (*)(tag_t body, std::string_view name); // 0: the body has none of that name
    using Makers = std::vector<tag_t> (*)(tag_t face_or_edge); // the features that the name rests on
    PieceNames(Name, Find, Makers);
};
} // namespace KYR::JAM
