// Writing lists of characteristics on weld objects.
#include "weld/base/characteristics/attributes.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/terms/titles.h"
#include <algorithm>

namespace KYR::Weld {
static bool has_value(const Characteristic& c) { return c.type() != Attr::Type::none; }

static void write(tag_t object, const Characteristic& c) {
    if (has_value(c)) Attr::SetUserAttribute(object, Attr::Attr(c.title(), c.attribute.value));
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
    WriteRequiredCharacteristics(object, list, definitions);
}
void WriteRequiredCharacteristics(tag_t object, const Characteristics& present, const Characteristics& definitions) {
    for (const Characteristic& d : definitions) {
        const auto same_title = [&](const Characteristic& c) { return !STR_compare_i(c.title(), d.title()); };
        if (d.required && std::ranges::none_of(present, same_title)) write(object, d);
    }
}

std::optional<Characteristic> EditCharacteristic(Characteristic& c, const Attr::Attr& now) {
    const Attr::Type old = c.type();
    c.attribute = now;
    if (c.state == Characteristic::removed) return std::nullopt;
    c.state = Characteristic::assigned;
    if (old == now.desc.type) return std::nullopt;
    Characteristic gone;
    gone.state = Characteristic::removed;
    gone.attribute.desc.title = now.desc.title;
    gone.attribute.desc.type = old;
    return gone;
}
void ApplyCharacteristics(tag_t object, Characteristics& list, const std::string& prefix) {
    for (const Characteristic& c : list) {
        const std::string title = prefix + c.title();
        if (c.state == Characteristic::assigned && has_value(c))
            Attr::SetUserAttribute(object, Attr::Attr(title, c.attribute.value));
        if (c.state == Characteristic::removed) Attr::RemoveUserAttribute(object, title, c.type());
    }
    ForgetWritten(list);
}
void ForgetWritten(Characteristics& list) {
    std::erase_if(list, [](const Characteristic& c) { return c.state == Characteristic::assigned; });
    for (Characteristic& c : list)
        if (c.state == Characteristic::removed) c.state = Characteristic::applied;
}
} // namespace KYR::Weld
