// Part files: writing the objects of a part by their attribute tables, and reading them back under new tags.
//
// Each class has a table of its own with a column for each attribute; an object has a row in that of its class and in
// those of the bases. Tags in the file are those of the session that wrote it.
#include "host/om/part_file.h"
#include "host/om/copies.h"
#include "host/om/database.h"
#include "host/om/saving.h"
#include "host/om/sealed.h"
#include "host/om/store.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include <algorithm>
#include <charconv>
#include <iterator>
#include <random>
#include <set>
#include <sstream>

using namespace KYR::OM;

namespace {
OM_body_codec* codec() { return Store::get().codec; }

// ---- writing ----------------------------------------------------------------------------------------------------

Value whole(std::uint64_t v) { return static_cast<std::int64_t>(v); }
std::string quoted(const std::string& name) { return '"' + name + '"'; }
std::string table_of(const std::string& class_name) { return "::" + class_name; } // no class can be called "part"

// An empty database with a table for each of some classes, and what fills the tables.
struct Tables {
    explicit Tables(std::string sql) : made_by(std::move(sql)), db(with(made_by)) {}
    static Database with(const std::string& tables) {
        Database db;
        db.run("PRAGMA page_size=1024; BEGIN;" + tables + "COMMIT");
        return db;
    }

    std::string made_by;
    Database db;
    Statement part{db, "INSERT INTO part VALUES(?,?,?,?)"}, classes{db, "INSERT INTO class VALUES(?,?,?)"},
        objects{db, "INSERT INTO object VALUES(?,?,?,?,?)"}, externals{db, "INSERT INTO external VALUES(?,?,?,?)"},
        bodies{db, "INSERT INTO body VALUES(?,?)"}, places{db, "INSERT INTO place VALUES(?,?,?)"};
    std::map<std::string, Statement> rows; // by the statement
};
// Those of the last part serve the next one that holds the same classes: in a workset each weld has a part of its own,
// and to make its tables takes longer than to fill them.
std::unique_ptr<Tables>& last_tables() {
    static auto& t = *new std::unique_ptr<Tables>;
    return t;
}

class Writer {
  public:
    explicit Writer(tag_t part) : m_part(part) {
        std::vector<Object*> objects = m_store.in_part(part);
        std::erase_if(objects, [](const Object* o) { return !Store::is_in_file(*o); });
        make_tables(objects);
        m_tables->db.run("BEGIN");
        for (const auto& [c, table] : m_rows) m_tables->classes.insert({table.id, c->name, std::int64_t{c->version}});
        for (Object* o : objects) write(*o);
        const Part& p = *m_store.loaded_part(part);
        std::string originals;
        for (const std::string& uid : p.originals) originals += uid + ' ';
        m_tables->part.insert({p.uid, whole(p.next_number), whole(part), originals});
        m_image = m_tables->db.image();
        m_tables->db.run("ROLLBACK");
        last_tables() = std::move(m_tables);
    }
    const std::string& image() const { return m_image; }
    const std::set<tag_t>& parts_to_save() const { return m_parts_to_save; }
    std::vector<tag_t> note_stored() const { // those that the file did not know yet
        std::vector<tag_t> added;
        for (const tag_t t : m_written)
            if (!std::exchange(m_store.slots[t].stored, true)) added.push_back(t);
        return added;
    }

  private:
    struct Rows {
        std::int64_t id = 0;
        std::vector<const Attribute*> columns;
        Statement* insert = nullptr; // null: the class has nothing to store
    };

    void make_tables(const std::vector<Object*>& objects) {
        std::string sql =
            "CREATE TABLE part(uid TEXT, next_number INTEGER, tag INTEGER, originals TEXT);"
            "CREATE TABLE class(id INTEGER PRIMARY KEY, name TEXT, version INTEGER);"
            "CREATE TABLE object(tag INTEGER PRIMARY KEY, number INTEGER, class INTEGER, owner INTEGER, birth INTEGER);"
            "CREATE TABLE external(tag INTEGER PRIMARY KEY, part TEXT, number INTEGER, birth INTEGER);"
            "CREATE TABLE body(entity INTEGER PRIMARY KEY, data BLOB);"
            "CREATE TABLE place(entity INTEGER PRIMARY KEY, body INTEGER, place INTEGER);";
        std::map<const Class*, std::string> inserts;
        for (const Object* o : objects)
            for (const Class* c = &o->ask_class(); c && !m_rows.contains(c); c = c->parent) {
                Rows& rows = m_rows[c];
                rows.id = static_cast<std::int64_t>(m_rows.size());
                std::string columns = "object INTEGER PRIMARY KEY", values = "?";
                for (const Attribute& a : c->own) {
                    if (!a.is_stored()) continue;
                    rows.columns.push_back(&a);
                    columns += ", " + quoted(std::to_string(a.number) + ' ' + a.name);
                    values += ",?";
                }
                if (rows.columns.empty()) continue;
                const std::string table = quoted(table_of(c->name));
                sql += "CREATE TABLE " + table + '(' + columns + ");";
                inserts[c] = "INSERT INTO " + table + " VALUES(" + values + ')';
            }
        m_tables = std::move(last_tables());
        if (!m_tables || m_tables->made_by != sql) m_tables = std::make_unique<Tables>(std::move(sql));
        for (const auto& [c, insert] : inserts)
            m_rows[c].insert = &m_tables->rows.try_emplace(insert, m_tables->db, insert).first->second;
    }

    void write(Object& o) {
        m_store.draw_number(o);
        const tag_t tag = o.ask_tag();
        m_tables->objects.insert({whole(tag), whole(m_store.slots[tag].number), m_rows.at(&o.ask_class()).id,
                                  whole(OM_ask_object_tag(o.ask_owner())), whole(m_store.slots[tag].birth)});
        m_written.push_back(tag);
        for (const Class* c = &o.ask_class(); c; c = c->parent) {
            const Rows& rows = m_rows.at(c);
            if (!rows.insert) continue;
            m_row.assign(1, whole(tag));
            for (const Attribute* a : rows.columns) {
                m_row.push_back(a->type->get(a->member(o)));
                if (a->type->references)
                    a->type->references(a->member(o), [this](std::uint32_t& e, Reference k) {
                        if (k == Reference::kernel)
                            write_entity(e);
                        else
                            write_external(e);
                    });
            }
            for (std::size_t i = 0; i < m_row.size(); ++i) rows.insert->bind(static_cast<int>(i), m_row[i]);
            rows.insert->run();
        }
    }
    // An object of another part, loaded or not.
    void write_external(tag_t t) {
        if (t == 0 || t >= m_store.slots.size()) return;
        Object* const o = find(t);
        if (o && o->ask_part() == m_part) return;
        if (o) m_store.draw_number(*o);
        const Store::Slot& s = m_store.slots[t];
        if (s.number && m_store.parts[s.part].tag == m_part) return; // deleted
        const Part& other = m_store.parts[s.part];
        if (o && other.tag && !s.stored) m_parts_to_save.insert(other.tag);
        // A derived object has its handle in the place of the part.
        const std::string name = s.number ? m_store.parts[s.part].uid : derived_handle(t);
        if (!name.empty() && m_externals_written.insert(t).second)
            m_tables->externals.insert({whole(t), name, whole(s.number), whole(s.birth)});
    }
    void write_entity(std::uint32_t e) {
        if (!e || !codec() || !m_entities_written.insert(e).second) return;
        const auto at = codec()->place_of(BV_ENTITY_t{e});
        if (at.body == BV_ENTITY_null) return;
        const auto body = static_cast<std::uint32_t>(at.body);
        m_tables->places.insert({whole(e), whole(body), whole(at.place)});
        if (m_bodies_written.insert(body).second)
            m_tables->bodies.insert(
                {whole(body), Bytes{codec()->write(at.body, [this](tag_t t) { write_external(t); })}});
    }

    Store& m_store = Store::get();
    tag_t m_part;
    std::string m_image;
    std::unique_ptr<Tables> m_tables; // while it writes
    std::unordered_map<const Class*, Rows> m_rows;
    std::set<std::uint32_t> m_externals_written, m_entities_written, m_bodies_written;
    std::set<tag_t> m_parts_to_save;
    std::vector<tag_t> m_written;
    std::vector<Value> m_row;
};

// ---- reading ----------------------------------------------------------------------------------------------------

std::string new_uid() {
    std::random_device random;
    std::string uid;
    for (int i = 0; i < 32; ++i) uid += "0123456789abcdef"[random() & 15];
    return uid;
}

// The known uids by which a file may call the parts beside it, and their entries.
std::map<std::string, std::uint32_t> uids_of(const std::vector<tag_t>& beside) {
    Store& s = Store::get();
    std::map<std::string, std::uint32_t> uids;
    for (const tag_t t : beside) uids.emplace(s.loaded_part(t)->uid, s.slots[t].part);
    for (const tag_t t : beside)
        for (const std::string& uid : s.loaded_part(t)->originals)
            if (s.by_uid.contains(uid)) uids.emplace(uid, s.slots[t].part);
    return uids;
}

// Which parts the uids in a file mean, while it is read.
class Meant {
  public:
    explicit Meant(const std::vector<tag_t>& beside) {
        for (const auto& [uid, entry] : uids_of(beside)) set(uid, entry);
    }
    Meant(const Meant&) = delete;
    ~Meant() {
        for (const auto& [uid, entry] : m_otherwise) m_store.by_uid[uid] = entry;
    }
    void set(const std::string& uid, std::uint32_t entry) {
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
        check_classes();
        check_bodies();
        try { // only now anything is made
            make_objects();
            map_externals();
            make_bodies();
            for (const auto& [id, c] : m_classes)
                if (c) fill_from(*c);
            map_references();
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
        if (!codec()) return;
        for (Statement s(m_db, "SELECT data FROM body"); s.next();) codec()->check(body(s, 0));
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

    void make_objects() {
        Statement head(m_db, "SELECT * FROM part");
        if (!head.next()) raise_damaged_value();
        const std::string uid = head.text(0);
        m_entry = m_store.part_of_uid(uid);
        // A copied file that is open beside its original is a part of its own, of which the file knows nothing yet.
        const Part& original = m_store.parts[m_entry];
        const bool is_copy = original.tag;
        if (is_copy) {
            m_entry = m_store.part_of_uid(new_uid());
            m_meant.set(uid, m_entry);
        }
        Part& part = m_store.parts[m_entry];
        std::istringstream originals(head.columns() > 3 ? head.text(3) : ""); // older files have no such column
        part.originals.assign(std::istream_iterator<std::string>(originals), {});
        if (is_copy && std::ranges::any_of(original.seals, [this](const auto& seal) {
                return std::filesystem::path(seal.first).filename() == m_file.filename();
            }))
            part.originals.push_back(uid);
        part.next_number = std::max(part.next_number, head.number(1));

        std::vector<std::int64_t> owners;
        for (Statement s(m_db, "SELECT * FROM object"); s.next();) {
            const std::uint32_t number = s.number(1);
            const auto c = m_classes.find(s.integer(2));
            const tag_t tag = m_store.known_tag(m_entry, number, birth(s, 4));
            if (number == 0 || c == m_classes.end() || find(tag)) raise_damaged_value();
            Object* o = m_store.create(*c->second, 0, tag);
            m_made.push_back(o);
            m_store.name(o->ask_tag(), m_entry, number, birth(s, 4));
            m_store.slots[o->ask_tag()].stored = !is_copy;
            m_tags[s.integer(0)] = o->ask_tag();
            owners.push_back(s.integer(3));
        }
        m_part = mapped(head.integer(2));
        if (!m_part) raise_damaged_value();
        for (std::size_t i = 0; i < m_made.size(); ++i) Store::place(*m_made[i], m_part, mapped(owners[i]));
        part.tag = m_part;
    }
    void map_externals() {
        std::set<std::uint32_t> lacking; // parts that have no object for a reference
        for (Statement s(m_db, "SELECT * FROM external"); s.next();) {
            const std::string part = s.text(1);
            const std::uint32_t number = s.number(2);
            const tag_t t =
                number ? m_store.tag_of(m_store.part_of_uid(part), number, birth(s, 3)) : of_derived_handle(part);
            m_tags[s.integer(0)] = t;
            if (number && !find(t)) lacking.insert(m_store.slots[t].part);
        }
        for (const std::uint32_t part : lacking) m_store.make_awaited_handles(part);
    }
    void make_bodies() {
        if (!codec()) return;
        codec()->start_part();
        for (Statement s(m_db, "SELECT entity, data FROM body"); s.next();)
            m_bodies[s.integer(0)] = codec()->read(body(s, 1), [this](tag_t t) { return mapped(t); });
        for (Statement s(m_db, "SELECT entity, body, place FROM place"); s.next();) {
            const auto body = m_bodies.find(s.integer(1));
            if (body == m_bodies.end()) raise_damaged_value();
            m_entities[s.integer(0)] = static_cast<std::uint32_t>(codec()->at(body->second, s.number(2)));
        }
    }

    void fill_from(const Class& c) {
        const std::string& name = m_stored_names[&c]; // perhaps a former one
        Statement exists(m_db, "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?");
        const Value searched = table_of(name);
        exists.bind(0, searched);
        if (!exists.next()) return;
        Statement s(m_db, "SELECT * FROM " + quoted(table_of(name)));
        std::vector<const Attribute*> columns(static_cast<std::size_t>(s.columns())); // null: no longer known
        for (std::size_t i = 1; i < columns.size(); ++i) {
            const std::string column = s.name(static_cast<int>(i));
            int number = 0;
            std::from_chars(column.data(), column.data() + column.size(), number);
            for (const Attribute& a : c.own)
                if (a.number == number && a.is_stored()) columns[i] = &a;
        }
        while (s.next()) {
            Object* o = find(mapped(s.integer(0)));
            if (!o || !is_a(*o, c)) continue;
            for (std::size_t i = 1; i < columns.size(); ++i)
                if (const Attribute* a = columns[i]) a->type->put(a->member(*o), s.value(static_cast<int>(i)));
        }
    }
    void map_references() {
        Object* o = nullptr;
        const Attribute* a = nullptr;
        const ReferenceVisitor map = [&](std::uint32_t& t, Reference k) {
            if (k == Reference::kernel) {
                const auto e = m_entities.find(t);
                t = e == m_entities.end() ? 0 : e->second;
                return;
            }
            t = mapped(t);
            const Object* named = find(t);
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
        if (m_part) { // also what objects made while they were loaded; the lists know nothing of any of it yet
            going.clear();
            for (const auto& s : m_store.slots)
                if (s.object && s.object->ask_part() == m_part) going.push_back(s.object.get());
        }
        for (Object* o : going) m_store.slots[o->ask_tag()].object.reset();
        m_store.parts[m_entry].tag = 0;
        for (const auto& [stored, body] : m_bodies) codec()->discard(body);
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

Part& loaded_part(tag_t part) {
    Part* p = Store::get().loaded_part(part);
    if (!p) ERROR_raise(Fault::no_part);
    return *p;
}
// The entry of a new part, or of one that gets another identity.
std::uint32_t claim_uid(const std::string& uid) {
    Store& s = Store::get();
    const std::uint32_t entry = s.part_of_uid(uid.empty() ? new_uid() : uid);
    return s.parts[entry].tag ? s.part_of_uid(new_uid()) : entry;
}
} // namespace

void OM_set_body_codec(OM_body_codec* c) { Store::get().codec = c; }

void OM_new_part(Object& part, std::string uid) {
    Store& s = Store::get();
    const tag_t tag = part.ask_tag();
    Store::place(part, tag, 0);
    s.slots[tag].part = claim_uid(uid);
    s.parts[s.slots[tag].part].tag = tag;
    s.draw_number(part);
}

std::string OM_ask_part_uid(tag_t part) { return loaded_part(part).uid; }
bool OM_is_part_modified(tag_t part) { return loaded_part(part).modified; }
void OM_set_part_modified(tag_t part, bool modified) { loaded_part(part).modified = modified; }
void OM_set_part_uid(tag_t part, std::string uid) {
    loaded_part(part);
    Store& s = Store::get();
    // The names move with the part; nothing refers to the old ones but files on the disk.
    const std::uint32_t old = s.slots[part].part, entry = claim_uid(uid);
    std::swap(s.parts[old].uid, s.parts[entry].uid);
    s.by_uid[s.parts[old].uid] = old;
    s.by_uid[s.parts[entry].uid] = entry;
    std::swap(s.parts[old].originals, s.parts[entry].originals);
}

bool OM_was_file_changed(tag_t part, const std::filesystem::path& path) {
    const auto& seals = loaded_part(part).seals;
    const auto known = seals.find(path.string());
    return known != seals.end() && end_of_file(path).value_or(known->second) != known->second;
}
bool OM_knows_file(tag_t part, const std::filesystem::path& path) {
    const auto& seals = loaded_part(part).seals;
    const auto known = seals.find(path.string());
    return known != seals.end() && !known->second.empty();
}
void OM_expect_file(tag_t part, const std::filesystem::path& path) {
    loaded_part(part).seals.try_emplace(path.string(), end_of_file(path).value_or(""));
}
void OM_check_replaceable(const std::filesystem::path& path, tag_t part) {
    const auto refuse = [&](const char* why) {
        ERROR_raise(Fault::file_unusable, "File " + path.string() + " is not replaced: " + why);
    };
    if (part && OM_was_file_changed(part, path)) refuse("another program has written it meanwhile");
    if (const auto end = end_of_file(path); end && !is_seal(*end)) refuse("it is no part");
}

void OM_save::add(tag_t part, const std::filesystem::path& path, const std::function<void(tag_t)>& save_first) {
    loaded_part(part);
    OM_check_replaceable(path, part); // before other files are written for its sake
    UPDATE_sweep_condemned();
    const Writer writer(part);
    for (const tag_t other : writer.parts_to_save()) save_first(other);
    const std::string file = sealed(writer.image());
    m_files.write(path.string(), file, [&] { OM_check_replaceable(path, part); });
    const bool was_modified = std::exchange(loaded_part(part).modified, false);
    ++loaded_part(part).saves;
    m_saved.push_back({part, path.string(), end_of(file), was_modified, writer.note_stored()});
}
void OM_save::put_in_place() {
    m_files.put_in_place();
    for (const Saved& s : m_saved) loaded_part(s.part).seals[s.file] = s.seal;
    m_saved.clear();
}
OM_save::~OM_save() {
    for (const Saved& s : m_saved) {
        if (Part* p = Store::get().loaded_part(s.part); p && s.was_modified) p->modified = true;
        for (const tag_t t : s.newly_stored) Store::get().slots[t].stored = false;
    }
}
std::vector<tag_t> OM_save_part(tag_t part, const std::filesystem::path& path) {
    std::vector<tag_t> others;
    OM_save save;
    save.add(part, path, [&](tag_t other) { others.push_back(other); });
    save.put_in_place();
    return others;
}

bool OM_are_taken_for_originals(const std::vector<tag_t>& beside) {
    return std::ranges::any_of(uids_of(beside),
                               [](const auto& u) { return Store::get().by_uid.at(u.first) != u.second; });
}
tag_t OM_load_part(const std::filesystem::path& path) { return OM_load_part(path, {}); }
tag_t OM_load_part(const std::filesystem::path& path, const std::vector<tag_t>& beside) {
    const UNDO_pause_scope loading_is_no_change;
    if (std::error_code e;
        std::filesystem::exists(path, e) && !std::filesystem::is_regular_file(path, e)) // a pipe might never end
        ERROR_raise(Fault::file_unusable, "Part file " + path.string() + " cannot be opened: it is no file");
    std::string file = ReadFile(path.string());
    try {
        const std::string seal = end_of(file);
        const tag_t part = Reader(unsealed(std::move(file)), path, beside).read();
        loaded_part(part).seals = {{path.string(), seal}};
        return part;
    } catch (const KYR::Error::Exception& e) {
        ERROR_raise(e.askCode(), "Part file " + path.string() + " cannot be opened: " + e.what());
    }
}

namespace {
template <class F> void each_body(Object& o, const F& f) {
    Store::each_reference(o, [&](std::uint32_t& e, Reference k) {
        if (k != Reference::kernel || !e) return;
        if (const auto at = codec()->place_of(BV_ENTITY_t{e}); at.body != BV_ENTITY_null) f(at.body);
    });
}

// Bodies of closed parts. One that another part shows stays, which all objects have to be asked for: with many of them
// that waits until a good share has gone.
struct LeftBodies {
    std::set<BV_ENTITY_t> bodies;
    std::size_t gone = 0; // objects, since they were last asked

    void discard_in_time() {
        const auto& slots = Store::get().slots;
        if (bodies.empty() || slots.size() > 2000 + 8 * gone) return;
        for (const auto& s : slots)
            if (s.object) each_body(*s.object, [&](BV_ENTITY_t b) { bodies.erase(b); });
        for (const BV_ENTITY_t b : std::exchange(bodies, {})) codec()->discard(b);
        gone = 0;
    }
};
} // namespace

void OM_close_part(tag_t part) {
    Part& entry = loaded_part(part);
    UNDO_forget_all();
    Store& store = Store::get();
    static LeftBodies& left = *new LeftBodies;
    for (Object* o : store.in_part(part)) {
        if (codec()) each_body(*o, [&](BV_ENTITY_t b) { left.bodies.insert(b); });
        UPDATE_unlog_object(o->ask_tag());
        if (o->ask_class().kind & handle) store.draw_number(*o); // another part may have picked it
    }
    for (Object* o : store.in_part(part)) {
        Store::Slot& slot = store.slots[o->ask_tag()];
        slot.stored = false; // until a file is loaded that has it
        store.note_gone(o->ask_tag());
        slot.object.reset();
        ++left.gone;
    }
    entry.tag = 0;
    left.discard_in_time();
}
