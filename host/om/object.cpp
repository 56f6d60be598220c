// The object table: making, logging, copying and deleting objects by their attribute tables.
#include "host/om/object.h"
#include "host/om/store.h"
#include "host/om/undo.h"
#include "host/system/error.h"
#include <algorithm>
#include <charconv>

namespace KYR::OM {
void raise_damaged_value() { ERROR_raise(Error::damaged_part_file, "A stored value does not fit its attribute"); }

// ---- classes ----------------------------------------------------------------------------------------------------

static std::map<std::string, const Class*, std::less<>>& classes() {
    static auto& c = *new std::map<std::string, const Class*, std::less<>>;
    return c;
}

Class::Class(std::string name_, const Class* parent_, std::uint32_t number_, unsigned kind_, std::string group_,
             int version_, std::vector<std::string> former, std::unique_ptr<Object> (*create_)(),
             std::vector<Attribute> own_)
    : name(std::move(name_)), parent(parent_), number(number_), kind(kind_), group(std::move(group_)),
      version(version_), former_names(std::move(former)), create(create_), own(std::move(own_)) {
    classes()[name] = this;
    for (const auto& f : former_names) classes()[f] = this;
}
Class::~Class() {
    std::erase_if(classes(), [this](const auto& entry) { return entry.second == this; });
}
bool Class::is_a(const Class& c) const {
    for (const Class* p = this; p; p = p->parent)
        if (p == &c) return true;
    return false;
}
const Class* Class::of_name(std::string_view n) {
    const auto i = classes().find(n);
    return i == classes().end() ? nullptr : i->second;
}
std::vector<const Class*> Class::all() {
    std::vector<const Class*> out;
    for (const auto& [n, c] : classes())
        if (n == c->name) out.push_back(c);
    return out;
}

const Class& Object::ThisClass() {
    static const Class c{"KYR::OM::Object", nullptr, 0, abstract_class, "host", 0, {}, nullptr, {}};
    return c;
}

// ---- objects ----------------------------------------------------------------------------------------------------

Store& Store::get() {
    static Store& s = *new Store;
    return s;
}

Object* find(tag_t t) {
    const auto& objects = Store::get().objects;
    return t < objects.size() ? objects[t].get() : nullptr;
}

tag_t Object::ask_part() const {
    const Object* o = this;
    while (const Object* p = o->ask_owner()) o = p;
    return o->m_part;
}
Object* Object::ask_top() {
    Object* o = this;
    while (Object* p = o->ask_owner()) o = p;
    return o;
}
void Object::own(tag_t t) {
    Object* o = find(t);
    if (!o || o->m_owner == m_tag) return;
    o->log();
    o->m_owner = m_tag;
}
void Object::raise_index(std::size_t index, std::size_t size) {
    ERROR_raise(Error::index_out_of_range,
                "Index " + std::to_string(index) + " is beyond the end of a list of " + std::to_string(size));
}
void Object::log() { Store::get().log(*this); }
void Object::cascade_destroy() {
    std::vector<Object*> owned;
    Store::each_reference(*this, [&](std::uint32_t& t, Reference k) {
        if (k != Reference::owned) return;
        if (Object* o = find(t); o && o->m_owner == m_tag) owned.push_back(o);
    });
    for (Object* o : owned) OM::destroy(o);
}

Object* Store::create(const Class& c, tag_t part, tag_t tag) {
    if (!c.create) ERROR_raise(Error::unknown_class, "Class " + c.name + " is abstract and has no objects");
    std::shared_ptr<Object> o = c.create();
    if (!tag) {
        tag = static_cast<tag_t>(objects.size());
        objects.emplace_back();
    }
    o->m_tag = tag;
    o->m_part = part;
    objects[tag] = o;
    // The same steps on a fresh part give the same numbers, so nothing transient may draw one.
    if (part && !c.is_transient() && !(c.kind & handle)) draw_number(*o);
    touch(*o);
    UNDO_log(o->m_recorded, [tag] { Store::get().objects[tag].reset(); });
    return o.get();
}

void Store::log(Object& o) {
    touch(o);
    if (!UNDO_must_log(o.m_recorded)) return;
    std::vector<Value> old;
    each_attribute(o, [&](const Class&, const Attribute& a, void* m) { old.push_back(a.type->get(m)); });
    UNDO_log(o.m_recorded,
             [&o, old = std::move(old), was = o.m_recorded, owner = o.m_owner, part = o.m_part] {
                 auto v = old.begin();
                 each_attribute(o, [&](const Class&, const Attribute& a, void* m) { a.type->put(m, *v++); });
                 o.m_recorded = was;
                 o.m_owner = owner;
                 o.m_part = part;
                 Store::get().touch(o);
             });
}

void Store::destroy(Object* o) {
    if (!o || o->m_tag == 0 || find(o->m_tag) != o) return;
    o->cascade_destroy();
    const tag_t tag = o->m_tag;
    // The record holds the object itself, so undo brings back the same C++ object under the same tag.
    const auto kept = std::move(objects[tag]);
    objects[tag].reset();
    const auto was = kept->m_recorded;
    std::uint64_t always = 0;
    UNDO_log(always, [tag, kept, was] {
        kept->m_recorded = was;
        Store::get().objects[tag] = kept;
        kept->m_touched = false;
        Store::get().touch(*kept);
    });
}

Object* Store::deep_copy(const Object& source, const Object* beside) {
    std::map<tag_t, tag_t> copy_of;
    const auto copy = [&](const auto& self, const Object& from) -> Object* {
        Object* to = create(from.ask_class(), from.ask_part());
        copy_of[from.m_tag] = to->m_tag;
        std::vector<Value> values;
        each_attribute(from, [&](const Class&, const Attribute& a, void* m) { values.push_back(a.type->get(m)); });
        auto v = values.begin();
        each_attribute(*to, [&](const Class&, const Attribute& a, void* m) { a.type->put(m, *v++); });
        each_reference(*to, [&](std::uint32_t& t, Reference k) {
            if (k != Reference::owned) return;
            const Object* child = find(t);
            if (!child) return;
            Object* made = self(self, *child);
            made->m_owner = to->m_tag;
            t = made->m_tag;
        });
        return to;
    };
    Object* top = copy(copy, source);
    for (const auto& [from, to] : copy_of) // references within the copied tree stay within the copy
        each_reference(*find(to), [&](std::uint32_t& t, Reference k) {
            if (k != Reference::two_way && k != Reference::one_way) return;
            if (const auto i = copy_of.find(t); i != copy_of.end()) t = i->second;
        });
    top->m_owner = beside ? beside->m_owner : 0;
    if (beside) top->m_part = beside->m_part;
    for (const auto& [from, to] : copy_of) find(to)->on_copied();
    return top;
}

void Store::replace_data(Object& old, Object& source) {
    if (&old == &source) return;
    if (&old.ask_class() != &source.ask_class())
        ERROR_raise(Error::unknown_class, "Data of a " + source.ask_class().name + " cannot go into a " + old.ask_class().name);
    log(old);
    log(source);
    std::vector<Value> values;
    each_attribute(source, [&](const Class&, const Attribute& a, void* m) { values.push_back(a.type->get(m)); });
    auto v = values.begin();
    each_attribute(old, [&](const Class&, const Attribute& a, void* m) { a.type->put(m, *v++); });
    each_reference(old, [&](std::uint32_t& t, Reference k) {
        if (k != Reference::owned) return;
        if (Object* o = find(t)) {
            log(*o);
            o->m_owner = old.m_tag;
        }
    });
    each_reference(source, [](std::uint32_t& t, Reference k) {
        if (k == Reference::owned || k == Reference::kernel) t = 0;
    });
    destroy(&source);
}

std::vector<Object*> Store::in_part(tag_t part) const {
    std::vector<Object*> out;
    for (const auto& o : objects)
        if (o && o->ask_part() == part) out.push_back(o.get());
    return out;
}

void Store::remove(std::span<Object* const> gone) {
    for (Object* o : gone) objects[o->m_tag].reset();
}

tag_t reserve_tag() {
    auto& objects = Store::get().objects;
    objects.emplace_back();
    return static_cast<tag_t>(objects.size() - 1);
}
std::shared_ptr<Object> create_derived(const Class& c, tag_t reserved) {
    const UNDO_pause_scope follows_from_others;
    Store& store = Store::get();
    return store.objects[store.create(c, 0, reserved)->ask_tag()];
}
void show_derived(const std::shared_ptr<Object>& o, bool shown) {
    Store::get().objects[o->ask_tag()] = shown ? o : nullptr;
}

Object* create(const Class& c, tag_t part) { return Store::get().create(c, part); }
void destroy(Object* o) { Store::get().destroy(o); }
Object* deep_copy(const Object& o, const Object* beside) { return Store::get().deep_copy(o, beside); }
void replace_data(Object& old, Object& source) { Store::get().replace_data(old, source); }

std::vector<Object*> objects_of(tag_t part, const Class& c) {
    std::vector<Object*> out;
    for (const auto& o : Store::get().objects)
        if (o && o->ask_class().is_a(c) && o->ask_part() == part) out.push_back(o.get());
    return out;
}

// ---- names that last --------------------------------------------------------------------------------------------

void Store::draw_number(Object& o) {
    const auto part = parts.find(o.ask_part());
    if (o.m_number || part == parts.end()) return;
    o.m_number = part->second.next_number();
    part->second.by_number.push_back(o.m_tag);
}
Name Store::name(Object& o) {
    const auto part = parts.find(o.ask_part());
    if (part == parts.end()) return {};
    draw_number(o);
    return {part->second.uid, o.m_number};
}
void Store::add_stub(tag_t t, const Name& n) {
    stubs[t] = n;
    stub_of[n] = t;
}
tag_t Store::take_stub(const Name& n) {
    const auto i = stub_of.find(n);
    if (i == stub_of.end()) return 0;
    const tag_t t = i->second;
    stubs.erase(t);
    stub_of.erase(i);
    return t;
}
tag_t Store::tag_of(const Name& n) {
    for (const auto& [part, p] : parts)
        if (p.uid == n.part_uid) return n.number < p.next_number() ? p.by_number[n.number] : 0;
    if (const auto i = stub_of.find(n); i != stub_of.end()) return i->second;
    const auto t = static_cast<tag_t>(objects.size());
    objects.emplace_back();
    add_stub(t, n);
    return t;
}

bool is_stub(tag_t t) { return Store::get().stubs.contains(t); }
static DerivedNames* s_derived_names = nullptr;
void set_derived_names(DerivedNames* d) { s_derived_names = d; }

std::string derived_handle(tag_t t) {
    const Object* o = find(t); // null while what it follows from is not loaded
    return s_derived_names && (!o || o->ask_class().kind & derived) ? s_derived_names->handle_of(t) : "";
}
tag_t of_derived_handle(std::string_view h) { return s_derived_names ? s_derived_names->of_handle(h) : 0; }

std::string ask_handle(tag_t t) {
    Store& s = Store::get();
    Name n{};
    if (const auto i = s.stubs.find(t); i != s.stubs.end()) n = i->second;
    else if (Object* o = find(t)) n = s.name(*o);
    return n.number ? n.part_uid + ":" + std::to_string(n.number) : derived_handle(t);
}
tag_t of_handle(std::string_view h) {
    const auto colon = h.rfind(':');
    std::uint32_t number = 0;
    if (const tag_t t = of_derived_handle(h)) return t;
    if (colon == h.npos || colon == 0) return 0;
    const char* end = h.data() + h.size();
    const auto [stop, error] = std::from_chars(h.data() + colon + 1, end, number);
    if (error != std::errc{} || stop != end || number == 0) return 0;
    return Store::get().tag_of({std::string(h.substr(0, colon)), number});
}
std::uint32_t ask_number(tag_t t) {
    Object* o = find(t);
    return o ? Store::get().name(*o).number : 0;
}
tag_t of_number(tag_t part, std::uint32_t number) {
    const auto& parts = Store::get().parts;
    const auto p = parts.find(part);
    if (p == parts.end()) return 0;
    const tag_t t = number < p->second.next_number() ? p->second.by_number[number] : 0;
    return find(t) ? t : 0;
}

// ---- sets of tags -----------------------------------------------------------------------------------------------

bool Set::insert(tag_t t) {
    if (!t) return false;
    const auto i = std::lower_bound(m_sorted.begin(), m_sorted.end(), t);
    if (i != m_sorted.end() && *i == t) return false;
    m_sorted.insert(i, t);
    m_tags.push_back(t);
    return true;
}
bool Set::erase(tag_t t) {
    const auto i = std::lower_bound(m_sorted.begin(), m_sorted.end(), t);
    if (i == m_sorted.end() || *i != t) return false;
    m_sorted.erase(i);
    std::erase(m_tags, t);
    return true;
}
bool Set::contains(tag_t t) const { return std::binary_search(m_sorted.begin(), m_sorted.end(), t); }
void Set::clear() {
    m_tags.clear();
    m_sorted.clear();
}

namespace UserObjectName {
void Set(tag_t t, const std::string& name) {
    if (auto* o = find_as<TaggedObject>(t)) o->SetUserName(name);
}
std::string Get(tag_t t) {
    const auto* o = find_as<TaggedObject>(t);
    return o ? o->GetUserName() : std::string{};
}
} // namespace UserObjectName
} // namespace KYR::OM

OM_REGISTER(KYR::OM::SubObject, 0, KYR::OM::abstract_class, "host", 0)
OM_REGISTER(KYR::OM::TaggedObject, 0, KYR::OM::abstract_class, "host", 0)
