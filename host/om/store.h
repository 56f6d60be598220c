// Inside of host/om only: the table of all objects, and the names under which they are known for ever.
#pragma once
#include "host/om/changes.h"
#include "host/om/object.h"
#include <deque>
#include <map>
#include <set>
#include <unordered_map>

struct OM_body_codec;

namespace KYR::OM {
// A copy of all attributes of an object.
class Values {
  public:
    explicit Values(Object&);
    Values(Values&&) noexcept = default;
    ~Values();
    void give_back(Object&); // once

  private:
    const Class* m_class;
    std::unique_ptr<std::byte[]> m_data;
};

struct Part {
    std::string uid;
    std::vector<std::string> originals; // uids: those of the same name elsewhere that it is a copy of
    tag_t tag = 0;                      // 0 while it is not loaded
    std::uint32_t next_number = 1;
    std::map<std::string, std::string> seals; // by file: of what it held when the part last saw it
    bool modified = false;                    // something in it changed that its file would tell
    std::set<tag_t> fresh;                    // what its file does not know yet: a change only while it is there
    int saves = 0;
    std::unordered_map<std::uint32_t, tag_t> by_number;
};

std::string derived_handle(tag_t); // empty: not derived
tag_t of_derived_handle(std::string_view);

struct Store {
    struct Slot {
        std::shared_ptr<Object> object; // shared, since a deleted one lives on in the undo log
        // The name: number within its part, 0 until drawn. A tag keeps it when its object or the whole part goes, so
        // that references find the object again when the part is loaded once more.
        std::uint32_t part = 0, number = 0;
        // Of the session that drew the number; 0: not known. A part that is put back to an older state gives the same
        // numbers again, and this tells the new objects from those that other parts refer to.
        std::uint32_t birth = 0;
        bool stored = false; // the part's file knows it
        tag_t listed = 0;    // the part in whose list it is
    };
    std::vector<Slot> slots{1};                                    // by tag
    std::unordered_map<const Class*, std::vector<tag_t>> by_class; // all that there ever were; some may have gone
    std::deque<Part> parts{1};                                     // loaded or not
    std::map<std::string, std::uint32_t> by_uid;
    OM_body_codec* codec = nullptr; // given by the kernel

    static Store& get();
    static void each_reference(Object& o, const ReferenceVisitor& f) {
        for (const Attribute* a : o.ask_class().references) a->type->references(a->member(o), f);
    }

    Object* create(const Class&, tag_t part, tag_t tag = 0); // tag: one that waits for its object
    void log(Object&);
    void destroy(Object*);
    void exchange(tag_t, std::shared_ptr<Object>& away); // undo and redo: the object goes there, or comes back
    void replace_data(Object& old, Object& source);
    std::vector<Object*> in_part(tag_t part); // in the order of creation

    // Who refers to whom, and who belongs to which part.
    void touch(Object& o) { // its references are read again when somebody asks for them
        if (o.m_touched) return;
        o.m_touched = true;
        touched.push_back(o.m_tag);
    }
    void settle();        // reads them
    void settle_stored(); // those of builders wait: some hold lists of thousands, and change with each entry
    static bool may_be_builder(const Class&); // some class of builders is one
    void read_references(tag_t);
    std::vector<Object*> stored_users(tag_t); // like `referencing`, for whoever does not care about builders
    void announce(tag_t);                     // to the lists of changes
    void note_gone(tag_t t) { touched.push_back(t); }
    std::vector<Changes*> listeners;
    bool bodies_went = false;        // by an undo, which leaves their faces and edges behind untouched
    void note_change(const Object&); // of its part; loading is none
    void mark_modified(const Object&);
    static bool is_modified(Part&);
    bool is_saved(Object&); // or anything that it owns
    bool has_only_looked(tag_t builder);
    void enlist(Object&);
    std::unordered_map<tag_t, std::vector<tag_t>> members; // of parts; some may have gone or moved
    std::vector<tag_t> touched, touched_builders;
    std::unordered_map<tag_t, std::vector<tag_t>> references, referrers; // by object: what it names, and who names it

    tag_t new_tag();
    std::uint32_t part_of_uid(const std::string&); // a new entry for an unknown one
    Part* loaded_part(tag_t part);                 // null: none
    void name(tag_t, std::uint32_t part, std::uint32_t number, std::uint32_t birth);
    void draw_number(Object&);
    tag_t known_tag(std::uint32_t part, std::uint32_t number, std::uint32_t birth) const; // 0: none
    tag_t tag_of(std::uint32_t part, std::uint32_t number, std::uint32_t birth = 0); // waits when there is no object
    void make_awaited_handles(std::uint32_t part); // of a loaded part, whose file did not hold them

    // For the part file, which holds neither builders nor what belongs to them.
    static bool is_in_file(const Object& o) {
        return !o.ask_class().is_transient() && !const_cast<Object&>(o).ask_top()->ask_class().is_transient();
    }
    static void place(Object& o, tag_t part, tag_t owner) {
        o.m_part = part;
        o.m_owner = owner;
    }
};
} // namespace KYR::OM
