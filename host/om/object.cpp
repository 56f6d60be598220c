// The object table: making, logging, copying and deleting objects by their attribute tables.
#include "host/om/object.h"
#include "host/om/handles.h"
#include "host/om/looking.h"
#include "host/om/store.h"
#include "host/om/undo.h"
#include "host/system/error.h"
#include "host/system/lasting.h"
#include <algorithm>
#include <charconv>
#include <random>
#include <set>

namespace KYR::OM {
void raise_damaged_value() { ERROR_raise(Fault::damaged_part_file, "A stored value does not fit its attribute"); }

// ---- classes ----------------------------------------------------------------------------------------------------

static Lasting<std::map<std::string, const Class*, std::less<>>> classes;
static Lasting<std::set<const Class*>> bases_of_builders;
bool Store::may_be_builder(const Class& c) { return bases_of_builders().contains(&c); }

// Takes over the tables of the parent, which must be complete by then, and adds its own
// attributes. The tables point into `own` of this class and of its bases, so those vectors must
// not change and a base must outlive what is derived from it.
Class::Class(std::string name_, const Class* parent_, std::uint32_t number_, unsigned kind_, std::string group_,
             int version_, std::vector<std::string> former, std::unique_ptr<Object> (*create_)(),
             std::vector<Attribute> own_)
    : name(std::move(name_)), parent(parent_), number(number_), kind(kind_), group(std::move(group_)),
      version(version_), former_names(std::move(former)), create(create_), own(std::move(own_)) {
    if (parent) {
        all_attributes = parent->all_attributes;
        references = parent->references;
        values_size = parent->values_size;
    }
    for (Attribute& a : own) {
        a.declared_by = this;
        // Rounds up to the alignment of the type: with 12 bytes used and an alignment of 8, (12 +
        // 7) / 8 * 8 puts the value at 16. Offsets of the parent's attributes stay the same.
        a.place = (values_size + a.type->alignment - 1) / a.type->alignment * a.type->alignment;
        values_size = a.place + a.type->size;
        all_attributes.push_back(&a);
        if (a.type->references) references.push_back(&a);
    }
    classes()[name] = this;
    for (const auto& f : former_names) classes()[f] = this;
    if (kind & builder)
        for (const Class* c = this; c; c = c->parent) bases_of_builders().insert(c);
}
Class::~Class() {
    Store::get().by_class.erase(this);
    bases_of_builders().erase(this);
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
    // Classes are also entered under their former names; the comparison lets each through once.
    for (const auto& [n, c] : classes())
        if (n == c->name) out.push_back(c);
    return out;
}

const Class& Object::ThisClass() {
    static const Class c{"KYR::OM::Object", nullptr, 0, abstract_class, "host", 0, {}, nullptr, {}};
    return c;
}

// ---- objects ----------------------------------------------------------------------------------------------------

bool is_a(const Object& o, const Class& c) { return o.ask_class().is_a(c); }

Store& Store::get() {
    // Never destroyed, because ~Class() still calls get() when static classes end at exit.
    static Store& s = *new Store;
    return s;
}

Object* find(tag_t t) {
    // A tag can have a slot without an object: one that was deleted, reserved, or named by a
    // reference before its object is there.
    const auto& slots = Store::get().slots;
    return t < slots.size() ? slots[t].object.get() : nullptr;
}

tag_t last_tag() { return static_cast<tag_t>(Store::get().slots.size() - 1); }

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
    if (!o || o->m_owner == m_tag || (ask_class().is_transient() && !o->may_be_deleted({}))) return;
    // Refuses cycles: if A owns B, B.own(A) walks from B up to A and stops. An object cannot own
    // itself either.
    for (const Object* above = this; above; above = above->ask_owner())
        if (above == o) return; // else nothing would be on top
    o->log();
    o->m_owner = m_tag;
}
void Object::set_part(tag_t part) {
    log();
    m_part = part;
}
void Object::raise_index(std::size_t index, std::size_t size) {
    ERROR_raise(Fault::index_out_of_range,
                "Index " + std::to_string(index) + " is beyond the end of a list of " + std::to_string(size));
}
void Object::log() { Store::get().log(*this); }
// Two things must agree, an owning reference here and m_owner there. A second reference to the
// same object is dropped by `seen`.
std::vector<Object*> Object::ask_owned() {
    std::vector<Object*> owned;
    Set seen;
    Store::each_reference(*this, [&](std::uint32_t& t, Reference k) {
        if (k != Reference::owned) return;
        Object* o = find(t);
        if (o && o->m_owner == m_tag && seen.insert(t)) owned.push_back(o);
    });
    return owned;
}
// Objects that may not be deleted lose their owner and stay; ask_owned() in cascade_destroy() then
// leaves them out.
void Object::release_used() {
    for (Object* o : ask_owned()) {
        if (o->may_be_deleted({})) continue;
        o->log();
        o->m_owner = 0;
        Store::get().mark_modified(*o); // its file lacks it
    }
}
void Object::cascade_destroy() {
    if (ask_class().is_transient()) release_used();
    for (Object* o : ask_owned()) OM::destroy(o);
}

// Builds copies in raw memory at the offsets from the Class constructor; the destructor has to end
// them one by one, unless the memory was moved to another Values.
Values::Values(Object& o) : m_class(&o.ask_class()), m_data(new std::byte[m_class->values_size]) {
    for (const Attribute* a : m_class->all_attributes) a->type->copy(&m_data[a->place], a->member(o));
}
Values::~Values() {
    if (!m_data) return;
    for (const Attribute* a : m_class->all_attributes) a->type->end(&m_data[a->place]);
}
void Values::give_back(Object& o) {
    for (const Attribute* a : m_class->all_attributes) a->type->give_back(a->member(o), &m_data[a->place]);
}

tag_t Store::new_tag() {
    slots.emplace_back();
    return static_cast<tag_t>(slots.size() - 1);
}

Object* Store::create(const Class& c, tag_t part, tag_t tag) {
    if (!c.create) ERROR_raise(Fault::unknown_class, "Class " + c.name + " is abstract and has no objects");
    std::shared_ptr<Object> o = c.create();
    if (!tag) tag = new_tag();
    o->m_tag = tag;
    o->m_part = part;
    slots[tag].object = o;
    by_class[&c].push_back(tag);
    // The same steps on a fresh part give the same numbers, so nothing transient may draw one.
    if (part && !c.is_transient() && !(c.kind & handle)) draw_number(*o);
    touch(*o);
    // After draw_number(), which sets the birth: by that mark_modified() knows an object of this
    // session and puts it into `fresh`.
    note_change(*o);
    // The record holds nothing at first. Undo swaps the object out of its slot into `away`, and
    // redo swaps it back.
    UNDO_log(o->m_recorded, [tag, away = std::shared_ptr<Object>()]() mutable { get().exchange(tag, away); });
    return o.get();
}

static std::uint32_t this_session() {
    // The lowest bit keeps it from being 0, which known_tag() takes as a birth that fits any
    // other.
    static const std::uint32_t birth = std::random_device{}() | 1;
    return birth;
}
// Serves undo and redo of both making and deleting: what was in the slot and what was away change
// places.
void Store::exchange(tag_t tag, std::shared_ptr<Object>& away) {
    slots[tag].object.swap(away);
    if (away) {
        mark_modified(*away);
        note_gone(tag);
        each_reference(*away, [this](std::uint32_t&, Reference k) { bodies_went |= k == Reference::kernel; });
    }
    if (Object* back = find(tag)) {
        // destroy() left m_going set; with that, a later destroy() would return at once.
        back->m_going = back->m_touched = false;
        touch(*back);
        mark_modified(*back);
    }
}

void Store::note_change(const Object& o) {
    if (UNDO_is_paused() || UNDO_is_looking()) return;
    // Also when the object was made by a mere look: the redo would take the change back with it.
    if (!(o.ask_class().kind & (handle | derived))) UNDO_give_up_redo();
    const Part* p = loaded_part(o.m_part);
    if (!p || p->modified) return;
    mark_modified(o);
    std::uint64_t always = 0; // the first change: without it the part is as its file knows it, unless that was replaced
    // Undo swaps the flag with `other` and so clears it, redo sets it again. After a save the
    // count differs and the flag is left alone. When mark_modified() used `fresh` instead, no
    // record is needed, since is_modified() sees what is gone.
    if (p->modified)
        UNDO_log(always, [part = o.m_part, saves = p->saves, other = false]() mutable {
            if (Part* q = get().loaded_part(part); q && q->saves == saves) std::swap(q->modified, other);
        });
}
bool Store::is_saved(Object& o) {
    bool saved = slots[o.m_tag].stored;
    each_reference(o, [&](std::uint32_t& t, Reference k) {
        Object* part_of_it = k == Reference::owned && !saved ? find(t) : nullptr;
        saved |= part_of_it && is_saved(*part_of_it);
    });
    return saved;
}
bool Store::has_only_looked(tag_t builder) {
    Object* o = find(builder);
    Part* p = o && o->ask_class().is_transient() ? loaded_part(o->ask_part()) : nullptr;
    // Deleting a builder that is in the file of an unmodified part would be a change, hence the
    // last test; in a part that is modified anyway it makes no difference.
    return p && UNDO_is_since_undo(o->m_recorded) && (is_modified(*p) || !is_saved(*o));
}
void Store::mark_modified(const Object& o) {
    if (o.ask_class().kind & handle || !is_in_file(o)) return;
    Part* p = loaded_part(o.m_part);
    if (!p) return;
    // A new object that the file does not hold is kept apart from `modified`: when it goes, by
    // undo or deletion, it no longer makes the part count as modified.
    if (const Slot& s = slots[o.m_tag]; !s.stored && s.birth == this_session())
        p->fresh.insert(o.m_tag);
    else
        p->modified = true;
}
// Drops fresh tags whose objects are gone until one is found that lives. With fresh = {57} and 57
// undone, the set becomes empty and the part is unmodified; redo enters 57 again through
// exchange().
bool Store::is_modified(Part& p) {
    while (!p.modified && !p.fresh.empty() && !find(*p.fresh.begin())) p.fresh.erase(p.fresh.begin());
    return p.modified || !p.fresh.empty();
}

// Must be called before the change, since the record copies the values as they are now.
void Store::log(Object& o) {
    touch(o);
    note_change(o);
    if (!UNDO_must_log(o.m_recorded)) return;
    const bool is_change = !UNDO_is_looking();
    std::uint64_t forgotten = 0; // a change that follows a look needs a record of its own
    // While somebody looks, the mark goes into `forgotten` and m_recorded stays, so that a later
    // change is not taken for recorded. The same function serves undo and redo, as it swaps the
    // present state with the kept one. It holds `o` by reference, which works because the record
    // of a deletion keeps the object itself alive.
    UNDO_log(is_change ? o.m_recorded : forgotten, [&o, other = std::optional<Values>(o), recorded = o.m_recorded,
                                                    owner = o.m_owner, part = o.m_part, is_change]() mutable {
        Values now(o);
        other->give_back(o);
        other.emplace(std::move(now));
        std::swap(o.m_recorded, recorded);
        std::swap(o.m_owner, owner);
        std::swap(o.m_part, part);
        get().touch(o);
        if (is_change) get().mark_modified(o);
    });
}

void Store::destroy(Object* o) {
    if (!o || o->m_going || find(o->m_tag) != o) return;
    o->m_going = true; // what it takes with it may want to delete it again
    try {
        o->cascade_destroy();
    } catch (...) {
        o->m_going = false;
        throw;
    }
    Part* part = loaded_part(o->m_part);
    if (slots[o->m_tag].stored || !part || is_modified(*part)) note_change(*o); // else only a look had made it
    const tag_t tag = o->m_tag;
    note_gone(tag);
    // The record holds the object itself, so undo brings back the same C++ object under the same tag.
    std::uint64_t always = 0;
    UNDO_log(always, [tag, away = std::exchange(slots[tag].object, {})]() mutable { get().exchange(tag, away); });
}

// `old` keeps its tag and number and gets the data of `source`, so references to it stay valid.
void Store::replace_data(Object& old, Object& source) {
    if (&old == &source) return;
    if (&old.ask_class() != &source.ask_class())
        ERROR_raise(Fault::unknown_class,
                    "Data of a " + source.ask_class().name + " cannot go into a " + old.ask_class().name);
    log(old);
    log(source);
    // The source goes with the old data: its class knows how to clean up after them.
    Values of_old(old), of_source(source);
    // Both sets were copied before, since the first give_back() overwrites the source.
    of_old.give_back(source);
    of_source.give_back(old);
    // The values have changed places but m_owner has not; this makes it follow.
    const auto hand_over = [](Object& from, Object& to) {
        each_reference(to, [&](std::uint32_t& t, Reference k) {
            Object* o = k == Reference::owned ? find(t) : nullptr;
            if (!o || o->m_owner != from.m_tag) return;
            o->log();
            o->m_owner = to.m_tag;
        });
    };
    hand_over(old, source);
    // An object that both refer to and `old` owned goes to the source in the first call and back
    // to `old` in this one, so destroying the source spares it.
    hand_over(source, old); // last: what both refer to stays with the old one
    destroy(&source);
}

tag_t reserve_tag() { return Store::get().new_tag(); }
std::shared_ptr<Object> create_derived(const Class& c, tag_t reserved) {
    // With undo paused nothing counts as a change, and part 0 below means that no number is drawn.
    const UNDO_pause_scope follows_from_others;
    Store& store = Store::get();
    return store.slots[store.create(c, 0, reserved)->ask_tag()].object;
}
void show_derived(const std::shared_ptr<Object>& o, bool shown) {
    Store::get().slots[o->ask_tag()].object = shown ? o : nullptr;
}

bool has_only_looked(tag_t builder) { return Store::get().has_only_looked(builder); }
Object* create(const Class& c, tag_t part) { return Store::get().create(c, part); }
void destroy(Object* o) { Store::get().destroy(o); }
void replace_data(Object& old, Object& source) { Store::get().replace_data(old, source); }

// ---- names that last --------------------------------------------------------------------------------------------

std::uint32_t Store::part_of_uid(const std::string& uid) {
    const auto [i, is_new] = by_uid.try_emplace(uid, static_cast<std::uint32_t>(parts.size()));
    if (is_new) parts.emplace_back().uid = uid;
    return i->second;
}
Part* Store::loaded_part(tag_t part) {
    if (part >= slots.size()) return nullptr;
    Part& p = parts[slots[part].part];
    return part && p.tag == part ? &p : nullptr;
}
void Store::name(tag_t t, std::uint32_t part, std::uint32_t number, std::uint32_t birth) {
    slots[t].part = part;
    slots[t].number = number;
    slots[t].birth = birth;
    // A number leads to the first tag that got it, until one with an object comes and takes over.
    if (tag_t& named = parts[part].by_number[number]; !named || find(t)) named = t;
}

static Handles* s_handles = nullptr;
void set_handles(Handles* h) { s_handles = h; }
static constexpr std::uint32_t first_of_handles = 1u << 31;
static std::uint32_t number_of_handle(std::uint64_t fingerprint) {
    // Keeps the low 32 bits and sets the highest, which sets these numbers apart from those drawn
    // by counting: 0x100000005 gives 0x80000005.
    return static_cast<std::uint32_t>(fingerprint) | first_of_handles;
}

void Store::draw_number(Object& o) {
    if (slots[o.m_tag].number) return;
    const tag_t part = o.ask_part();
    Part* p = loaded_part(part);
    if (!p) return;
    // Other parts may still refer to objects of a newer state of this one.
    while (p->by_number.contains(p->next_number)) ++p->next_number;
    const std::uint32_t next = p->next_number++; // also for a handle: recorded scripts count on the numbers after it
    if (s_handles && o.ask_class().kind & handle)
        name_handle(o);
    else
        name(o.m_tag, slots[part].part, next, this_session());
}
void name_handle(Object& o) {
    Store& s = Store::get();
    const tag_t part = o.ask_part();
    Part* p = s.loaded_part(part);
    if (!p || has_number(o.ask_tag())) return;
    // If the number is taken the next one is tried; after 0xFFFFFFFF the addition wraps to 0, and
    // that becomes 0x80000000 again.
    std::uint32_t number = number_of_handle(s_handles->fingerprint(o));
    while (p->by_number.contains(number)) number = number_of_handle(number + 1);
    // Birth 0 fits every session, as the number follows from the geometry and not from counting.
    s.name(o.ask_tag(), s.slots[part].part, number, 0);
}
// The same number drawn in two sessions means two objects, so births that differ give 0; a birth
// of 0 on either side passes.
tag_t Store::known_tag(std::uint32_t part, std::uint32_t number, std::uint32_t birth) const {
    const auto i = parts[part].by_number.find(number);
    if (i == parts[part].by_number.end()) return 0;
    const std::uint32_t known = slots[i->second].birth;
    return birth && known && birth != known ? 0 : i->second;
}
// Makes an empty slot under that name when there is none, so that references have a tag before
// their object is loaded.
tag_t Store::tag_of(std::uint32_t part, std::uint32_t number, std::uint32_t birth) {
    if (const tag_t t = known_tag(part, number, birth)) return t;
    const tag_t t = new_tag();
    name(t, part, number, birth);
    return t;
}
void Store::make_awaited_handles(std::uint32_t part) {
    if (!s_handles || !parts[part].tag) return;
    std::unordered_map<std::uint32_t, tag_t> awaited;
    for (const auto& [number, t] : parts[part].by_number)
        if (number >= first_of_handles && !find(t)) awaited.emplace(number, t);
    if (awaited.empty()) return;
    s_handles->make_awaited(parts[part].tag, [&](std::uint64_t fingerprint, tag_t object) {
        // Taken out of the map, so that a second piece with the same number is not given the same
        // tag.
        const auto found = awaited.extract(number_of_handle(fingerprint));
        if (!found || !object) return found ? found.mapped() : 0;
        ++parts[part].next_number; // as if it had drawn one
        // Moves the number to the object that is there, since name() prefers a tag with an object;
        // the 0 tells that nothing is to be made.
        return name(object, part, found.key(), 0), 0u;
    });
}
bool has_number(tag_t t) { return Store::get().slots[t].number != 0; }
Object* create_awaited(const Class& c, tag_t part, tag_t awaited) { return Store::get().create(c, part, awaited); }
std::uint64_t ask_lasting_identity(Object& o) {
    Store& s = Store::get();
    s.draw_number(o);
    // The birth fills the upper 32 bits and the number the lower, so number 7 drawn in two
    // sessions gives two identities.
    return std::uint64_t{s.slots[o.ask_tag()].birth} << 32 | s.slots[o.ask_tag()].number;
}

static DerivedNames* s_derived_names = nullptr;
void set_derived_names(DerivedNames* d) { s_derived_names = d; }
std::string derived_handle(tag_t t) {
    const Object* o = find(t); // null while what it follows from is not loaded
    return s_derived_names && (!o || o->ask_class().kind & derived) ? s_derived_names->handle_of(t) : "";
}
bool is_stub(tag_t t) {
    const Store& s = Store::get();
    if (find(t) || t >= s.slots.size()) return false;
    return s.slots[t].number ? !s.parts[s.slots[t].part].tag : !derived_handle(t).empty();
}
tag_t of_derived_handle(std::string_view h) { return s_derived_names ? s_derived_names->of_handle(h) : 0; }

std::string ask_handle(tag_t t) {
    Store& s = Store::get();
    if (Object* o = find(t)) s.draw_number(*o);
    if (t >= s.slots.size() || !s.slots[t].number) return derived_handle(t);
    return s.parts[s.slots[t].part].uid + ":" + std::to_string(s.slots[t].number);
}
tag_t of_handle(std::string_view h) {
    // The last colon splits, so a uid may contain some itself.
    const auto colon = h.rfind(':');
    std::uint32_t number = 0;
    if (const tag_t t = of_derived_handle(h)) return t;
    if (colon == h.npos || colon == 0) return 0;
    const char* end = h.data() + h.size();
    const auto [stop, error] = std::from_chars(h.data() + colon + 1, end, number);
    // The digits must reach the end: "12x" is refused, and so are 0 and a number beyond 32 bits.
    if (error != std::errc{} || stop != end || number == 0) return 0;
    Store& s = Store::get();
    const std::uint32_t part = s.part_of_uid(std::string(h.substr(0, colon)));
    // A part that is not loaded yields a tag in advance. A loaded one knows its numbers, so an
    // unknown one below first_of_handles is no object.
    if (!s.parts[part].tag || s.parts[part].by_number.contains(number)) return s.tag_of(part, number);
    if (number < first_of_handles) return 0;
    // Enters the number as awaited, so that make_awaited_handles() asks for its face or edge.
    // Afterwards the number may lead to another tag, therefore the second tag_of().
    s.tag_of(part, number);
    s.make_awaited_handles(part);
    const tag_t t = s.tag_of(part, number); // that of an object which somebody has looked at before
    return find(t) ? t : 0;
}
std::uint32_t ask_number(tag_t t) {
    Store& s = Store::get();
    Object* o = find(t);
    if (!o) return 0;
    s.draw_number(*o);
    return s.slots[t].number;
}
bool is_from_file(tag_t t) {
    const Store& s = Store::get();
    return t < s.slots.size() && s.slots[t].number && s.slots[t].birth != this_session();
}
tag_t of_number(tag_t part, std::uint32_t number) {
    const Part* p = Store::get().loaded_part(part);
    if (!p) return 0;
    const auto i = p->by_number.find(number);
    return i != p->by_number.end() && find(i->second) ? i->second : 0;
}

// ---- sets of tags -----------------------------------------------------------------------------------------------

bool Set::insert(tag_t t) {
    if (!t) return false;
    // Two lists that change together: m_tags keeps the order of insertion, m_sorted serves the
    // search.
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
