// User-defined objects.
#include "host/part/udobj.h"
#include "host/om/refs.h"
#include "host/part/entity.h"
#include "host/system/error.h"
#include "host/system/lasting.h"
#include <algorithm>

namespace KYR {
// Stores plain data under a named class as entities of a part. Class numbers are positions in a
// list that lasts for the session, while each object keeps the name of its class, so a number is
// turned into a name before objects are made or searched for. The calls then find an object by its
// tag and read or replace its lists as a whole. Links are held as references, which also allows
// the search from a linked object back to those that link to it.
class UserDefinedObject : public ENTITY {
    OM_BEGIN(UserDefinedObject, ENTITY)
    OM_ATTRIBUTE(1, std::string, ClassName, m_className)
    OM_ATTRIBUTE(2, std::vector<int>, Integers, m_integers)
    OM_ATTRIBUTE(3, std::vector<double>, Doubles, m_doubles)
    OM_ATTRIBUTE(4, std::vector<std::string>, Strings, m_strings)
    OM_ATTRIBUTE(5, std::vector<OM::Ref<OM::Object>>, Links, m_links)
    OM_PUBLIC
    ES_type entity_type() const override { return {304, 0}; }
};
} // namespace KYR
OM_REGISTER(KYR::UserDefinedObject, 0, KYR::OM::parameters, "host", 0)
using namespace KYR;

// A class number is the position here plus one, so names are only ever added at the end; taking
// one out would shift the numbers behind it.
static Lasting<std::vector<std::string>> class_names;

int UDOBJ_ask_class_id_of_name(std::string_view name) {
    const auto& names = class_names();
    const auto i = std::find(names.begin(), names.end(), name);
    return i == names.end() ? 0 : static_cast<int>(i - names.begin()) + 1;
}
int UDOBJ_create_class(std::string_view name) {
    if (const int known = UDOBJ_ask_class_id_of_name(name)) return known;
    class_names().emplace_back(name);
    return static_cast<int>(class_names().size());
}
std::string UDOBJ_ask_class_name(int id) {
    const auto& names = class_names();
    // The first name has number 1 and stands at 0. Numbers outside 1 to the size give an empty
    // name, which UDOBJ_create_udo takes for an unknown class.
    return id > 0 && id <= static_cast<int>(names.size()) ? names[static_cast<std::size_t>(id - 1)] : std::string{};
}

tag_t UDOBJ_create_udo(tag_t part, int class_id) {
    const std::string name = UDOBJ_ask_class_name(class_id);
    if (name.empty())
        ERROR_raise(Fault::unknown_class, "There is no class " + std::to_string(class_id) + " of user-defined objects");
    auto* const o = OM::create<UserDefinedObject>(part);
    o->SetClassName(name);
    return o->ask_tag();
}
std::vector<tag_t> UDOBJ_cycle_udos_by_class(tag_t part, int class_id) {
    const std::string name = UDOBJ_ask_class_name(class_id);
    std::vector<tag_t> out;
    // Part 0 lets the objects of all parts through.
    for (const auto* o : OM::objects_of<UserDefinedObject>(0)) // few, where a part has thousands of others
        if ((!part || o->ask_part() == part) && o->GetClassName() == name) out.push_back(o->ask_tag());
    // Sorted by the objects' numbers and not by their tags, as the order has to be the same in
    // every session.
    std::sort(out.begin(), out.end(), [](tag_t a, tag_t b) { return OM::ask_number(a) < OM::ask_number(b); });
    return out;
}

UDOBJ_data_t UDOBJ_ask_udo_data(tag_t t) {
    const auto* const o = OM::find_as<UserDefinedObject>(t);
    if (!o) return {};
    return {o->GetIntegers(), o->GetDoubles(), o->GetStrings(), OM::tags_of(o->GetLinks())};
}
bool UDOBJ_has_data(tag_t t, const UDOBJ_data_t& d) {
    const auto* const o = OM::find_as<UserDefinedObject>(t);
    // The doubles must be equal exactly, without a tolerance, so a list with a NaN in it never
    // counts as the same.
    return o && o->GetIntegers() == d.integers && o->GetDoubles() == d.doubles && o->GetStrings() == d.strings;
}
void UDOBJ_edit_data(tag_t t, const UDOBJ_data_t& data) {
    auto* const o = OM::find_as<UserDefinedObject>(t);
    if (!o) return;
    // All four lists are replaced, and an empty one clears what was there. To change one list,
    // pass the others on as UDOBJ_ask_udo_data gave them.
    o->SetIntegers(data.integers);
    o->SetDoubles(data.doubles);
    o->SetStrings(data.strings);
    o->SetLinks(OM::refs_to(data.links));
}
std::vector<tag_t> UDOBJ_ask_links_of_object(tag_t t) {
    return each(OM::referencing<UserDefinedObject>(t), &OM::Object::ask_tag);
}
