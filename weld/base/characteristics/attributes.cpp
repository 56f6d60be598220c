// Writing lists of characteristics on weld objects.
#include "weld/base/characteristics/attributes.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/terms/titles.h"
#include <algorithm>

namespace KYR::Weld {
// Swaps the characteristics stored on a weld object for a new list. WriteCharacteristics first
// deletes the attributes that belong to the given kind, then writes the list through this helper,
// and last lets WriteRequiredCharacteristics add required definitions that the list lacks. An
// entry of type `none` is skipped here, so both writers can pass theirs unchecked.
static void write(tag_t object, const Characteristic& c) {
    if (c.type() != Attr::Type::none) Attr::SetUserAttribute(object, Attr::Attr(c.title(), c.attribute.value));
}
void WriteCharacteristics(tag_t object, const Characteristics& list, const Characteristics& definitions, int kind,
                          bool group_texts) {
    if (!object) return;
    Attr::Iterator all(object);
    while (const auto a = all.GetNext())
        if (WELD_is_charx_attribute(kind, a->desc.title)) WELD_delete_attribute(object, a->desc.title);
    for (const Characteristic& c : list) {
        const bool group = !STR_compare_i(c.title(), Title::group_id) || !STR_compare_i(c.title(), "Tol");
        if (group_texts || !group || c.type() != Attr::Type::string) write(object, c);
    }
    // Checks against `list`, not against what was written: a "Tol" text held back above still
    // counts as present, so its definition isn't written in its place.
    WriteRequiredCharacteristics(object, list, definitions);
}
void WriteRequiredCharacteristics(tag_t object, const Characteristics& present, const Characteristics& definitions) {
    for (const Characteristic& d : definitions) {
        const auto same_title = [&](const Characteristic& c) { return !STR_compare_i(c.title(), d.title()); };
        if (d.required && std::ranges::none_of(present, same_title)) write(object, d);
    }
}
} // namespace KYR::Weld
