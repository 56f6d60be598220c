// Names of objects, also as an assembly shows them.
#include "host/part/names.h"
#include "host/part/occurrence.h"

namespace Name = KYR::OM::UserObjectName;

std::string OCC_ask_user_name(tag_t t) {
    std::string own = Name::Get(t);
    if (!own.empty() || !OCC_is_occurrence(t)) return own;
    return Name::Get(OCC_is_part_occurrence(t) ? OCC_ask_instance(t) : OCC_ask_prototype_of_occ(t));
}
void OCC_write_user_name(tag_t t, const std::string& name) { // an occurrence is not saved, its component is
    const tag_t instance = OCC_is_part_occurrence(t) ? OCC_ask_instance(t) : 0;
    Name::Set(instance ? instance : t, name);
}
