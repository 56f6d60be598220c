// Makes the objects of a part again from its database, under new tags.
#include "host/om/database.h"
#include "host/om/part_file.h"
#include "host/om/part_image.h"
#include "host/system/error.h"
#include "host/system/new_file.h"
#include <algorithm>
#include <charconv>
#include <iterator>
#include <sstream>

namespace KYR::OM {
// Rebuilds a part from its database in two stages. First the classes and bodies are checked, which
// makes nothing; then come the objects, the tags of things in other parts, the bodies, the
// attribute values and last the references. The steps share m_tags, which turns a tag stored in
// the file into one of this session, so it must be filled before bodies or references are mapped.
// While this goes on, the store's table of uids is bent towards the parts beside the file, and it
// is put back when the reader goes. A throw in the second stage takes the objects and bodies out
// again.
std::string new_uid() { return NewFile::new_id() + NewFile::new_id(); }

// The tags must be those of loaded parts, as the result of loaded_part is used unchecked.
std::map<std::string, std::uint32_t> uids_of(const std::vector<tag_t>& beside) {
    Store& s = Store::get();
    std::map<std::string, std::uint32_t> uids;
    for (const tag_t t : beside) uids.emplace(s.loaded_part(t)->uid, s.slots[t].part);
    // A second pass, because emplace keeps what is there: a part's own uid goes before the same
    // uid among another's originals. Originals that the store has no entry for are left out.
    for (const tag_t t : beside)
        for (const std::string& uid : s.loaded_part(t)->originals)
            if (s.by_uid.contains(uid)) uids.emplace(uid, s.slots[t].part);
    return uids;
}

namespace {
// Which parts the uids in a file mean, while it is read.
class Meant {
  public:
    explicit Meant(const std::vector<tag_t>& beside) {
        for (const auto& [uid, entry] : uids_of(beside)) set(uid, entry);
    }
    // A copy would put the former entries back a second time, perhaps while the first is still in
    // use.
    Meant(const Meant&) = delete;
    ~Meant() {
        for (const auto& [uid, entry] : m_otherwise) m_store.by_uid[uid] = entry;
    }
    void set(const std::string& uid, std::uint32_t entry) {
        // The emplace keeps the first former entry. If a uid led to entry 3, is set to 5 for a
        // part beside and then to 7 for a copy, the destructor still puts back 3.
        m_otherwise.emplace(uid, m_store.part_of_uid(uid));
        m_store.by_uid[uid] = entry;
    }

  private:
    Store& m_store = Store::get();
    std::map<std::string, std::uint32_t> m_otherwise;
};

class Reader {
  public:
    Reader(std::string image, std::filesystem::path file, const std::vector<tag_t>& beside)
        : m_db(std::move(image)), m_file(std::move(file)), m_meant(beside) {}

    tag_t read() {
        // Both checks stand outside of the try: when they raise, there is nothing to withdraw.
        check_classes();
        check_bodies();
        try { // only now anything is made
            make_objects();
            map_externals();
            make_bodies();
            // A class with a null entry is skipped, so the values that a vanished base had stored
            // are dropped. The bases have entries of their own here, and an object gets its values
            // in several rounds.
            for (const auto& [id, c] : m_classes)
                if (c) fill_from(*c);
            // Needs the filled attributes, which still hold stored tags, and the entities from
            // make_bodies.
            map_references();
            for (Object* o : m_made) m_store.touch(*o); // somebody may have looked for references before they were here
            for (std::size_t i = 0; i < m_made.size(); ++i) m_made[i]->on_loaded();
            m_store.make_awaited_handles(m_entry);
        } catch (...) {
            withdraw();
            throw;
        }
        return m_part;
    }

  private:
    // A base may have gone since the file was written, but no class of an object.
    void check_classes() {
        // The table object has no column id, so id in the inner query is that of the class row.
        // The third column is 1 if an object is exactly of this class; one that served merely as a
        // base gives 0 and may be unknown.
        for (Statement s(m_db, "SELECT id, name, EXISTS(SELECT 1 FROM object WHERE class = id) FROM class");
             s.next();) {
            const std::string name = s.text(1);
            const Class* c = Class::of_name(name);
            if (!c && s.integer(2))
                ERROR_raise(Fault::unknown_class,
                            "it holds objects of the class " + name + ", which no loaded module knows");
            m_classes[s.integer(0)] = c;
            m_stored_names[c] = name;
        }
    }
    void check_bodies() {
        // Without a codec make_bodies does nothing either; m_entities stays empty, and
        // map_references sets the kernel references to 0.
        if (!m_store.codec) return;
        for (Statement s(m_db, "SELECT data FROM body"); s.next();) m_store.codec->check(body(s, 0));
    }
    static std::string body(const Statement& s, int column) {
        Value v = s.value(column);
        auto* data = std::get_if<Bytes>(&v);
        if (!data) raise_damaged_value();
        return std::move(data->data);
    }

    static std::uint32_t birth(const Statement& s, int column) { // older files have no such column
        return column < s.columns() ? s.number(column) : 0;
    }

    // Makes the objects empty, under the tags that the store already has for their numbers, so
    // that references from other parts which waited for them lead to them again.
    void make_objects() {
        Statement head(m_db, "SELECT * FROM part");
        if (!head.next()) raise_damaged_value();
        const std::string uid = head.text(0);
        m_entry = m_store.part_of_uid(uid);
        // A copied file that is open beside its original is a part of its own, of which the file knows nothing yet.
        const Part& original = m_store.parts[m_entry];
        // A tag in the entry means that a part with this uid is open now.
        const bool is_copy = original.tag;
        if (is_copy) {
            m_entry = m_store.part_of_uid(new_uid());
            // From here on the file's own uid means the copy, also where map_externals meets it.
            m_meant.set(uid, m_entry);
        }
        Part& part = m_store.parts[m_entry];
        std::istringstream originals(head.columns() > 3 ? head.text(3) : ""); // older files have no such column
        part.originals.assign(std::istream_iterator<std::string>(originals), {});
        // The original's uid is remembered if the file names agree: a seal for a/x and a file b/x
        // do, a file b/y does not. Files beside the copy may still use that uid.
        if (is_copy && std::ranges::any_of(original.seals, [this](const auto& seal) {
                return std::filesystem::path(seal.first).filename() == m_file.filename();
            }))
            part.originals.push_back(uid);
        // The entry may be ahead of the file: with 12 in the store and 9 in the file it stays 12,
        // and no number is given twice.
        part.next_number = std::max(part.next_number, head.number(1));

        std::vector<std::int64_t> owners;
        for (Statement s(m_db, "SELECT * FROM object"); s.next();) {
            const std::uint32_t number = s.number(1);
            const auto c = m_classes.find(s.integer(2));
            const tag_t tag = m_store.known_tag(m_entry, number, birth(s, 4));
            // Numbers start at 1. A number that occurs twice is found here too, since the first
            // row has already put an object under that tag.
            if (number == 0 || c == m_classes.end() || find(tag)) raise_damaged_value();
            // The class is not null here, as check_classes has raised for an unknown one with
            // objects.
            Object* o = m_store.create(*c->second, 0, tag);
            m_made.push_back(o);
            m_store.name(o->ask_tag(), m_entry, number, birth(s, 4));
            // The file of a copy does not know the new uid, so its objects count as not stored;
            // write_external then lists the copy among the parts to save.
            m_store.slots[o->ask_tag()].stored = !is_copy;
            m_tags[s.integer(0)] = o->ask_tag();
            owners.push_back(s.integer(3));
        }
        m_part = mapped(head.integer(2));
        if (!m_part) raise_damaged_value();
        // Owners can come later in the table than what they own, so they are mapped when all rows
        // have their objects.
        for (std::size_t i = 0; i < m_made.size(); ++i) Store::place(*m_made[i], m_part, mapped(owners[i]));
        part.tag = m_part;
    }
    void map_externals() {
        struct Lacking { // an object
            std::int64_t stored;
            std::uint32_t part, number, birth;
        };
        std::vector<Lacking> lacking;
        for (Statement s(m_db, "SELECT * FROM external"); s.next();) {
            const std::string part = s.text(1);
            const std::uint32_t number = s.number(2);
            // With the number 0 the column holds the handle of a derived object and not a uid, as
            // write_external puts it there.
            const tag_t t =
                number ? m_store.tag_of(m_store.part_of_uid(part), number, birth(s, 3)) : of_derived_handle(part);
            m_tags[s.integer(0)] = t;
            if (number && !find(t)) lacking.push_back({s.integer(0), m_store.slots[t].part, number, birth(s, 3)});
        }
        std::set<std::uint32_t> parts;
        // Once for each part with lacking objects; afterwards the tags are asked for again, as the
        // handles may have changed the answer.
        for (const Lacking& l : lacking)
            if (parts.insert(l.part).second) m_store.make_awaited_handles(l.part);
        for (const Lacking& l : lacking) m_tags[l.stored] = m_store.tag_of(l.part, l.number, l.birth);
    }
    void make_bodies() {
        if (!m_store.codec) return;
        m_store.codec->start_part();
        for (Statement s(m_db, "SELECT entity, data FROM body"); s.next();)
            m_bodies[s.integer(0)] = m_store.codec->read(body(s, 1), [this](tag_t t) { return mapped(t); });
        // The bodies must all be there first. A row (70, 64, 5) makes the stored entity 70 the one
        // at place 5 of the body that was stored as 64.
        for (Statement s(m_db, "SELECT entity, body, place FROM place"); s.next();) {
            const auto body = m_bodies.find(s.integer(1));
            if (body == m_bodies.end()) raise_damaged_value();
            m_entities[s.integer(0)] = static_cast<std::uint32_t>(m_store.codec->at(body->second, s.number(2)));
        }
    }

    void fill_from(const Class& c) {
        const std::string& name = m_stored_names[&c]; // perhaps a former one
        Statement exists(m_db, "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?");
        const Value searched = table_of(name);
        exists.bind(0, searched);
        // A class without stored attributes has no table, so this is no damage.
        if (!exists.next()) return;
        Statement s(m_db, "SELECT * FROM " + quoted(table_of(name)));
        std::vector<const Attribute*> columns(static_cast<std::size_t>(s.columns())); // null: no longer known
        for (std::size_t i = 1; i < columns.size(); ++i) {
            const std::string column = s.name(static_cast<int>(i));
            int number = 0;
            // Reads the digits before the space: "12 length" gives 12. The name after it does not
            // count, so an attribute can be renamed but must keep its number.
            std::from_chars(column.data(), column.data() + column.size(), number);
            for (const Attribute& a : c.own)
                if (a.number == number && a.is_stored()) columns[i] = &a;
        }
        while (s.next()) {
            Object* o = find(mapped(s.integer(0)));
            // Also passes over rows of objects whose class no longer has this one as a base.
            if (!o || !is_a(*o, c)) continue;
            for (std::size_t i = 1; i < columns.size(); ++i)
                if (const Attribute* a = columns[i]) a->type->put(a->member(*o), s.value(static_cast<int>(i)));
        }
    }
    // May visit a reference just once: it replaces a stored tag by a new one, and a second visit
    // would take the new one for a stored one.
    void map_references() {
        Object* o = nullptr;
        const Attribute* a = nullptr;
        const ReferenceVisitor map = [&](std::uint32_t& t, Reference k) {
            if (k == Reference::kernel) {
                const auto e = m_entities.find(t);
                t = e == m_entities.end() ? 0 : e->second;
                return;
            }
            const bool is_owned = t && k == Reference::owned;
            t = mapped(t);
            // A reference into a part that is not loaded keeps its tag although nothing is found;
            // one without any entry has become 0.
            const Object* named = find(t);
            if (is_owned && !named && o->ask_tag() != m_part) // which keeps the places of deleted components
                ERROR_raise(Fault::damaged_part_file,
                            o->ask_class().name + " lacks an object that it has as " + a->name);
            if (!named) return;
            if (k == Reference::owned && named->ask_owner() != o)
                ERROR_raise(Fault::damaged_part_file, told(*o, *a, *named) + ", which belongs to something else");
            // What another part has in this place may be the right object again later.
            if (a->type->named_class && !is_a(*named, a->type->named_class()) && named->ask_part() == m_part) {
                ERROR_log(told(*o, *a, *named) + ", which is of another class; it is left out");
                t = 0;
            }
        };
        for (Object* made : m_made)
            for (const Attribute* of_class : made->ask_class().references)
                if (of_class->is_stored()) {
                    o = made;
                    a = of_class;
                    a->type->references(a->member(*o), map);
                }
    }
    std::string told(const Object& o, const Attribute& a, const Object& named) const {
        const auto called = [this](const Object& x) {
            return x.ask_class().name + ' ' + std::to_string(m_store.slots[x.ask_tag()].number);
        };
        return called(o) + " has " + called(named) + " as " + a.name;
    }
    tag_t mapped(std::int64_t t) const {
        const auto i = m_tags.find(t);
        return i == m_tags.end() ? 0 : i->second;
    }
    // The tags stay and wait for their objects, as if the part had been closed.
    void withdraw() {
        std::vector<Object*> going = m_made;
        // Before m_part is known no object has been placed in the part, so m_made is all there is
        // to go by.
        if (m_part) { // also what objects made while they were loaded; the lists know nothing of any of it yet
            going.clear();
            for (const auto& s : m_store.slots)
                if (s.object && s.object->ask_part() == m_part) going.push_back(s.object.get());
        }
        for (Object* o : going) m_store.slots[o->ask_tag()].object.reset();
        m_store.parts[m_entry].tag = 0;
        // There are bodies only if there is a codec, so it needs no test here.
        for (const auto& [stored, body] : m_bodies) m_store.codec->discard(body);
    }

    Database m_db;
    std::filesystem::path m_file;
    Meant m_meant;
    Store& m_store = Store::get();
    std::uint32_t m_entry = 0;
    tag_t m_part = 0;
    std::map<std::int64_t, const Class*> m_classes; // as numbered in the file; null: unknown
    std::map<const Class*, std::string> m_stored_names;
    std::vector<Object*> m_made;
    std::unordered_map<std::int64_t, tag_t> m_tags;
    std::unordered_map<std::int64_t, BV_ENTITY_t> m_bodies;
    std::unordered_map<std::int64_t, std::uint32_t> m_entities;
};
} // namespace

tag_t read_image(std::string database, const std::filesystem::path& file, const std::vector<tag_t>& beside) {
    // The reader lives until the end of this statement, so the uids are put back at once, also
    // after a throw.
    return Reader(std::move(database), file, beside).read();
}
} // namespace KYR::OM
