// Inside of host/om only: the table of all objects.
#pragma once
#include "host/om/object.h"
#include <map>
#include <span>
#include <unordered_map>

namespace KYR::OM {
// Names an object for ever: the part it belongs to, and its number there.
struct Name {
    std::string part_uid;
    std::uint32_t number;
    auto operator<=>(const Name&) const = default;
};
struct Part {
    std::string uid;
    std::uint32_t next_number() const { return static_cast<std::uint32_t>(by_number.size()); }
    std::vector<tag_t> by_number{0}; // as long as next_number
};

std::string derived_handle(tag_t); // empty: not derived
tag_t of_derived_handle(std::string_view);

struct Store {
    std::vector<std::shared_ptr<Object>> objects{1}; // by tag; shared, since a deleted one lives on in the undo log
    std::map<tag_t, Part> parts;
    std::map<tag_t, Name> stubs;
    std::map<Name, tag_t> stub_of;

    static Store& get();
    // Every attribute of an object, those of the base class first: f(class, attribute, address of the member).
    template <class F> static void each_attribute(const Object& o, const F& f) {
        const auto walk = [&](const auto& self, const Class* c) -> void {
            if (!c) return;
            self(self, c->parent);
            for (const Attribute& a : c->own) f(*c, a, a.member(const_cast<Object&>(o)));
        };
        walk(walk, &o.ask_class());
    }
    static void each_reference(const Object& o, const ReferenceVisitor& f) {
        each_attribute(o, [&](const Class&, const Attribute& a, void* m) { if (a.type->references) a.type->references(m, f); });
    }

    Object* create(const Class&, tag_t part, tag_t tag = 0); // tag: that of the stub whose place it takes
    void log(Object&);
    void destroy(Object*);
    Object* deep_copy(const Object&, const Object* beside);
    void replace_data(Object& old, Object& source);

    void draw_number(Object&);
    Name name(Object&);
    tag_t tag_of(const Name&); // makes a stub when the object is not loaded
    void add_stub(tag_t, const Name&);
    tag_t take_stub(const Name&); // 0: there is none

    void touch(Object& o) { // its references are read again when somebody asks for them
        if (o.m_touched) return;
        o.m_touched = true;
        touched.push_back(o.m_tag);
    }
    void settle(); // reads them
    std::vector<tag_t> touched;
    std::unordered_map<tag_t, std::vector<tag_t>> references, referrers; // by object: what it names, and who names it

    std::vector<Object*> in_part(tag_t part) const;
    void remove(std::span<Object* const>); // at once, without cascading or undo

    // For the part file, which knows what it writes there.
    static void place(Object& o, tag_t part, tag_t owner) {
        o.m_part = part;
        o.m_owner = owner;
    }
    static void set_number(Object& o, std::uint32_t n) { o.m_number = n; }
    static std::uint32_t number(const Object& o) { return o.m_number; }
};
} // namespace KYR::OM
