// The store of user attributes: a list on each entity, and the callbacks that tell of its changes.
#include "host/part/attribute.h"
#include "host/part/occurrence.h"
#include "host/system/callback.h"
#include "host/system/error.h"
#include "host/system/text.h"
#include <algorithm>

namespace KYR::Attr {
// Keeps a list of titled values on entities and raises a callback when one is written or removed.
// Each call by tag first goes through find_owner, which turns an occurrence or sub-object into the
// entity that holds the list. Reads hand out copies, while writes and removals edit the list and
// pass a copied descriptor to notify. A callback may itself change attributes, so references and
// iterators into a list must not be used after notify.
const int ADD_USER_ATTRIBUTE_REASON = CALLBACK_add_reason("ADD_USER_ATTRIBUTE");
const int PRE_REMOVE_USER_ATTRIBUTE_REASON = CALLBACK_add_reason("PRE_REMOVE_USER_ATTRIBUTE");
const int POST_REMOVE_USER_ATTRIBUTE_REASON = CALLBACK_add_reason("POST_REMOVE_USER_ATTRIBUTE");

static Type type_of(const Value& v) {
    // The order has to follow the alternatives of Value, as the variant's index picks the entry:
    // an int has index 2 and gives Type::integer.
    constexpr Type types[] = {Type::null, Type::logical, Type::integer, Type::real, Type::string, Type::time};
    return types[v.index()];
}

Attr::Attr(std::string title, Value v) : value(std::move(v)) {
    desc.title = std::move(title);
    desc.type = type_of(value);
}

// The order and widths here must match unpack. The in_base_unit flag is not written, as unpack
// sets it.
void Attr::pack(std::string& out) const {
    for (const std::string* s : {&desc.title, &desc.alias, &desc.category}) OM::pack(out, *s);
    // The three flags share one number: required and set but not locked gives 2 + 4 = 6.
    for (const int n : {static_cast<int>(desc.type), desc.unit, desc.locked | desc.required << 1 | desc.set << 2,
                        static_cast<int>(value.index())})
        OM::pack(out, n);
    std::visit(
        [&](const auto& v) {
            // A null value adds no bytes, since its index 0 already says everything; unpack skips
            // it in the same way.
            if constexpr (!std::is_same_v<std::decay_t<decltype(v)>, std::monostate>) OM::pack(out, v);
        },
        value);
}
void Attr::unpack(std::string_view& in) {
    for (std::string* s : {&desc.title, &desc.alias, &desc.category}) OM::unpack(in, *s);
    int type = 0, flags = 0, kind = 0;
    for (int* n : {&type, &desc.unit, &flags, &kind}) OM::unpack(in, *n);
    desc.type = static_cast<Type>(type);
    desc.locked = flags & 1;
    desc.required = flags & 2;
    desc.set = flags & 4;
    desc.in_base_unit = true;
    // One default value for each alternative, in the order of Value. Assigning the entry selects
    // the alternative, so that the visit below reads the right type.
    const std::array<Value, 6> kinds{std::monostate{}, false, 0, 0.0, std::string{}, Time{}};
    // Must come before the lookup, as the number comes from the packed data.
    if (kind < 0 || kind >= static_cast<int>(kinds.size())) OM::raise_damaged_value();
    value = kinds[static_cast<std::size_t>(kind)];
    std::visit(
        [&]<class T>(T& v) {
            if constexpr (!std::is_same_v<T, std::monostate>) OM::unpack(in, v);
        },
        value);
}

namespace {
struct Owner {
    ENTITY* entity;
    bool through_occurrence;
};
// Gives a null entity when neither the object nor anything in its chain of owners is an ENTITY.
Owner find_owner(tag_t t) {
    OM::Object* o = OM::find(t);
    bool through = false;
    if (const auto* e = dynamic_cast<EntityOccurrence*>(o)) {
        o = OM::find(e->ask_prototype());
        through = true;
    } else if (const auto* p = dynamic_cast<PartOccurrence*>(o)) {
        // An occurrence with an instance uses the attributes of that instance; one without falls
        // back to those of the part itself.
        if (p->ask_instance()) return {p->ask_instance(), true};
        return {OM::find_as<ENTITY>(p->ask_part()), true};
    }
    for (; o; o = o->ask_owner())
        if (auto* e = dynamic_cast<ENTITY*>(o)) return {e, through};
    return {nullptr, false};
}
ENTITY& need_owner(tag_t t) {
    ENTITY* e = find_owner(t).entity;
    if (!e) ERROR_raise(Fault::wrong_argument, "Object " + std::to_string(t) + " cannot have user attributes");
    return *e;
}

bool fits(const Attr& a, std::string_view title, Type type) {
    return a.desc.title == title && (type == Type::any || a.desc.type == type);
}
auto find_in(const std::vector<Attr>& all, std::string_view title, Type type) {
    return std::find_if(all.begin(), all.end(), [&](const Attr& a) { return fits(a, title, type); });
}

// A function that answers a change by writing the same attribute again must not be called for that.
void notify(int reason, tag_t object, const Desc& d) {
    struct Running {
        int reason;
        tag_t object;
        std::string title;
        bool operator==(const Running&) const = default;
    };
    // Allocated and never freed, so it stays usable while other statics are destroyed at exit.
    static std::vector<Running>& running = *new std::vector<Running>;
    const Owner owner = find_owner(object);
    // The key holds the owner's tag, so a write through an occurrence and one on its prototype
    // count as the same. Another reason or title still gets through while this one runs.
    const Running now{reason, owner.entity->ask_tag(), d.title};
    if (std::find(running.begin(), running.end(), now) != running.end()) return;
    running.push_back(now);
    struct End {
        // Runs also when a called function throws. Nested calls have removed their own entries by
        // then, so the last one is ours.
        ~End() { running.pop_back(); }
    } end;
    const Change change{now.object, owner.entity->ask_part(), d, owner.through_occurrence};
    CALLBACK_call_list(reason, {{&change.object, 1}, &change});
}
} // namespace

std::optional<Attr> GetUserAttribute(tag_t t, std::string_view title, Type type) {
    const ENTITY* e = find_owner(t).entity;
    if (!e) return std::nullopt;
    const auto a = find_in(e->user_attributes(), title, type);
    // An attribute that is known but not set reads as absent.
    return a == e->user_attributes().end() || !a->desc.set ? std::nullopt : std::optional(*a);
}
bool HasUserAttribute(tag_t t, std::string_view title, Type type) {
    return GetUserAttribute(t, title, type).has_value();
}
std::optional<std::string> GetText(tag_t t, std::string_view title) {
    const auto a = GetUserAttribute(t, title, Type::string);
    // Type and value are separate members, so the value is checked too and not just the type asked
    // for.
    const auto* text = a ? std::get_if<std::string>(&a->value) : nullptr;
    return text ? std::optional(*text) : std::nullopt;
}

// Converts to base units first, then compares, stores and notifies; the comparison relies on
// values in the same unit.
void SetUserAttribute(tag_t t, Attr a) {
    ENTITY& e = need_owner(t);
    if (a.desc.title.empty()) ERROR_raise(Fault::wrong_argument, "A user attribute needs a title");
    if (auto* length = std::get_if<double>(&a.value); length && !a.desc.in_base_unit)
        *length = UNIT_to_base(a.desc.unit, *length);
    // Set for values of every type, because the comparison below includes this flag and stored
    // attributes have it set.
    a.desc.in_base_unit = true;
    // Copied before the attribute is moved into the list, as notify still needs it.
    const Desc desc = a.desc;
    if (!std::ranges::count(e.user_attributes(), a)) { // else nothing changes, and nothing is to be saved
        std::vector<Attr>& all = e.edit_user_attributes();
        // Looks by title alone, so a text can replace a number: writing B into A, B, C keeps that
        // order.
        if (const auto old = std::ranges::find(all, desc.title, [](const Attr& x) { return x.desc.title; });
            old != all.end())
            *old = std::move(a);
        else
            all.push_back(std::move(a));
    }
    notify(ADD_USER_ATTRIBUTE_REASON, t, desc);
}
void SetUserAttribute(tag_t t, const std::string& title, int v) { SetUserAttribute(t, Attr(title, v)); }
void SetUserAttribute(tag_t t, const std::string& title, double v, int unit) {
    Attr a(title, v);
    a.desc.SetUnitType(unit);
    SetUserAttribute(t, std::move(a));
}
void SetUserAttribute(tag_t t, const std::string& title, bool v) { SetUserAttribute(t, Attr(title, v)); }
// Without this overload a string literal would convert to bool rather than to std::string.
void SetUserAttribute(tag_t t, const std::string& title, const char* v) {
    SetUserAttribute(t, Attr(title, std::string(v)));
}
void SetUserAttribute(tag_t t, const std::string& title, const std::string& v) { SetUserAttribute(t, Attr(title, v)); }
// The attribute counts as set, so HasUserAttribute finds it although its value is null.
void SetNullUserAttribute(tag_t t, const std::string& title) { SetUserAttribute(t, Attr(title, std::monostate{})); }

// Also removes attributes that are not set. The result is false, and the second callback is not
// raised, if the first callback has already removed the attribute.
bool RemoveUserAttribute(tag_t t, std::string_view title, Type type) {
    const ENTITY* before = find_owner(t).entity;
    if (!before) return false;
    const auto a = find_in(before->user_attributes(), title, type);
    if (a == before->user_attributes().end()) return false;
    // Copied because the iterator may be invalid once the callback has run.
    const Desc desc = a->desc;
    notify(PRE_REMOVE_USER_ATTRIBUTE_REASON, t, desc);
    ENTITY* e = find_owner(t).entity; // the function called may have changed anything
    if (!e || !std::erase_if(e->edit_user_attributes(), [&](const Attr& x) { return fits(x, desc.title, type); }))
        return false;
    notify(POST_REMOVE_USER_ATTRIBUTE_REASON, t, desc);
    return true;
}
void RemoveUserAttributes(tag_t t) {
    const ENTITY* e = find_owner(t).entity;
    if (!e) return;
    // Walks a copy, as each removal changes the list itself.
    for (const Attr& a : std::vector<Attr>(e->user_attributes())) RemoveUserAttribute(t, a.desc.title);
}
void CopyUserAttributes(tag_t from, tag_t to, bool overwrite) {
    const ENTITY* e = find_owner(from).entity;
    if (!e) return;
    // The copy keeps the loop valid when both tags lead to the same entity. Without overwrite, an
    // attribute that is not set on the target is still replaced, since HasUserAttribute reports it
    // as absent.
    for (const Attr& a : std::vector<Attr>(e->user_attributes()))
        if (overwrite || !HasUserAttribute(to, a.desc.title)) SetUserAttribute(to, a);
}

Iterator::Iterator(tag_t t, bool include_unset) {
    // An object without an owner leaves the list empty, so the first GetNext returns nothing.
    if (const ENTITY* e = find_owner(t).entity) m_attributes = e->user_attributes();
    if (!include_unset) std::erase_if(m_attributes, [](const Attr& a) { return !a.desc.set; });
}
std::optional<Attr> Iterator::GetNext() {
    return m_next < m_attributes.size() ? std::optional(m_attributes[m_next++]) : std::nullopt;
}

Titles GetTitlesFromAlias(tag_t t, std::string_view alias) {
    Titles titles;
    if (const ENTITY* e = find_owner(t).entity)
        for (const Attr& a : e->user_attributes())
            if (!a.desc.alias.empty() && STR_compare_i(a.desc.alias, alias) == 0) {
                titles.first.push_back(a.desc.title);
                if (a.desc.set) titles.second.push_back(a.desc.title);
            }
    return titles;
}
} // namespace KYR::Attr
