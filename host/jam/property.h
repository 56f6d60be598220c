// Properties of automation objects by name. Reading leaves no trace in the journal; writing is recorded.
//
// A name matches in any case, as registered or with underscores: "FaceGapDistance", "face_gap_distance".
#pragma once
#include "host/jam/types.h"

namespace KYR::Property {
struct Value {
    JAM::Type type;
    JAM::Value value; // empty when there is no object to read
};
using List = std::vector<std::pair<std::string, Value>>;

List GetProperties(tag_t);                // those of its own class first, then class by class upwards
List GetProperties(std::string_view cls); // without an object: names and types
List GetSettable(std::string_view cls);   // likewise, but only what SetProperties takes
void SetProperties(tag_t, const List&);   // what the object lets be set, in its own order; stops at the first error
std::optional<Value> GetProperty(tag_t, std::string_view name); // nothing: no class of the object has it
// 0, also for a property that is only read and stays as it is; 670156 for a name that no class of the object has.
int SetProperty(tag_t, std::string_view name, const JAM::Value&);
} // namespace KYR::Property
