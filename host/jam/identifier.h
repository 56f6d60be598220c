// Names of objects in journals, scripts and listings: the same after save and load, and on a fresh part that was made
// by the same steps.
//
//     ""              the work part           "plate.prt:"   another loaded part
//     "O12"           object 12 of the work part             "plate.prt:O12"
//     "O12/F.2"       face F.2 of body 12                    "C7/O12/F.2"   the same, seen through component 7
#pragma once
#include "host/om/tag.h"
#include <optional>
#include <string>
#include <string_view>

namespace KYR::JAM {
std::string ask_identifier(tag_t); // raises for an object that has none, such as a builder
std::optional<std::string> try_identifier(tag_t);
tag_t find_identifier(std::string_view); // 0: there is no such object

// What has no number of its own (faces, edges, objects seen through an assembly) is named by the library that makes it,
// relative to something that has a name. Such a library holds one object of this kind.
class Naming {
  public:
    struct Name {
        tag_t holder;     // 0: the work part
        std::string step; // without "/" and ":"
    };
    Naming();
    virtual ~Naming();
    Naming(const Naming&) = delete;
    virtual std::optional<Name> name(tag_t) const = 0;                 // nothing: not one of mine
    virtual tag_t find(tag_t holder, std::string_view step) const = 0; // 0: not one of mine, or not there
};
} // namespace KYR::JAM
