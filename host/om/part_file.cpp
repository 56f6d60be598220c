// Part files: writing the objects of a part by their attribute tables, and reading them back under new tags.
#include "host/om/part_file.h"
#include "host/om/store.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/system/checksum.h"
#include "host/system/error.h"
#include <algorithm>
#include <array>
#include <fcntl.h>
#include <random>
#include <set>
#include <sqlite3.h>
#include <unistd.h>
#include <unordered_map>

using namespace KYR::OM;

namespace {
OM_body_codec* s_codec = nullptr;

// ---- SQLite -----------------------------------------------------------------------------------------------------

class Database {
  public:
    Database(const std::filesystem::path& path, int flags, int code) : m_path(path), m_code(code) {
        if (sqlite3_open_v2(path.c_str(), &m_db, flags, nullptr)) fail();
    }
    ~Database() { sqlite3_close(m_db); }
    Database(const Database&) = delete;
    void run(const char* sql) {
        if (sqlite3_exec(m_db, sql, nullptr, nullptr, nullptr)) fail();
    }
    [[noreturn]] void fail() const {
        ERROR_raise(m_code, "Part file " + m_path.string() + ": " + (m_db ? sqlite3_errmsg(m_db) : "out of memory"));
    }
    sqlite3* get() const { return m_db; }

  private:
    std::filesystem::path m_path;
    int m_code;
    sqlite3* m_db = nullptr;
};

// A sum over all rows, whatever their order. SQLite notices a damaged page structure but not an altered value.
class Seal {
  public:
    void add(std::string_view table, std::span<const Value> row) {
        std::uint64_t h = checksum_start;
        const auto mix = [&h](const void* p, std::size_t n) { h = mix_checksum(h, p, n); };
        mix(table.data(), table.size());
        for (const Value& v : row) {
            const std::size_t kind = v.index();
            mix(&kind, sizeof kind);
            if (const auto* i = std::get_if<std::int64_t>(&v)) mix(i, sizeof *i);
            else if (const auto* d = std::get_if<double>(&v)) mix(d, sizeof *d);
            else if (const auto* s = std::get_if<std::string>(&v)) mix(s->data(), s->size());
            else if (const auto* b = std::get_if<Bytes>(&v)) mix(b->data.data(), b->data.size());
        }
        m_sum += h;
    }
    std::int64_t value() const { return static_cast<std::int64_t>(m_sum); }

  private:
    std::uint64_t m_sum = 0;
};

class Statement {
  public:
    Statement(Database& db, const std::string& sql) : m_db(db) {
        if (sqlite3_prepare_v2(db.get(), sql.c_str(), -1, &m_s, nullptr)) db.fail();
    }
    ~Statement() { sqlite3_finalize(m_s); }
    Statement(const Statement&) = delete;

    void insert(std::span<const Value> row) {
        for (int i = 0; i < static_cast<int>(row.size()); ++i)
            if (std::visit([&](const auto& x) { return bind(i + 1, x); }, row[i])) m_db.fail();
        if (sqlite3_step(m_s) != SQLITE_DONE) m_db.fail();
        sqlite3_reset(m_s);
    }
    bool next() {
        const int rc = sqlite3_step(m_s);
        if (rc != SQLITE_ROW && rc != SQLITE_DONE) m_db.fail();
        return rc == SQLITE_ROW;
    }
    Value column(int c) const {
        switch (sqlite3_column_type(m_s, c)) {
        case SQLITE_INTEGER: return std::int64_t{sqlite3_column_int64(m_s, c)};
        case SQLITE_FLOAT: return sqlite3_column_double(m_s, c);
        case SQLITE_TEXT: return bytes(c);
        case SQLITE_BLOB: return Bytes{bytes(c)};
        default: return {};
        }
    }
    int columns() const { return sqlite3_column_count(m_s); }

  private:
    int bind(int i, std::monostate) { return sqlite3_bind_null(m_s, i); }
    int bind(int i, std::int64_t v) { return sqlite3_bind_int64(m_s, i, v); }
    int bind(int i, double v) { return sqlite3_bind_double(m_s, i, v); }
    int bind(int i, const std::string& v) { return sqlite3_bind_text64(m_s, i, v.data(), v.size(), SQLITE_STATIC, SQLITE_UTF8); }
    int bind(int i, const Bytes& v) { return sqlite3_bind_blob64(m_s, i, v.data.data(), v.data.size(), SQLITE_STATIC); }
    std::string bytes(int c) const {
        const auto* p = static_cast<const char*>(sqlite3_column_blob(m_s, c));
        return p ? std::string(p, static_cast<std::size_t>(sqlite3_column_bytes(m_s, c))) : std::string{};
    }
    Database& m_db;
    sqlite3_stmt* m_s = nullptr;
};

// One table of the file: its name, its definition, and rows that go into the seal.
struct Table {
    const char *name, *columns;
    int count;
};
constexpr Table part_table{"part", "uid TEXT, next_number INTEGER, tag INTEGER", 3};
constexpr Table class_table{"class", "name TEXT PRIMARY KEY, version INTEGER", 2};
constexpr Table object_table{"object", "tag INTEGER PRIMARY KEY, number INTEGER, class TEXT, owner INTEGER", 4};
// A derived object has its handle in the place of the part, and the number 0.
constexpr Table external_table{"external", "tag INTEGER PRIMARY KEY, part TEXT, number INTEGER", 3};
constexpr Table attribute_table{"attribute", "object INTEGER, class TEXT, number INTEGER, value, PRIMARY KEY(object, class, number)", 4};
constexpr Table body_table{"body", "entity INTEGER PRIMARY KEY, data BLOB", 2};
constexpr Table place_table{"place", "entity INTEGER PRIMARY KEY, body INTEGER, place INTEGER", 3};
constexpr std::array tables{part_table, class_table, object_table, external_table, attribute_table, body_table, place_table};

class Writer {
  public:
    Writer(Database& db, const Table& t, Seal& seal) : m_table(t), m_seal(seal), m_insert(db, sql(t)) {}
    void add(std::initializer_list<Value> row) {
        const std::span<const Value> values(row.begin(), row.size());
        m_insert.insert(values);
        m_seal.add(m_table.name, values);
    }

  private:
    static std::string sql(const Table& t) {
        std::string s = std::string("INSERT INTO ") + t.name + " VALUES(?";
        for (int i = 1; i < t.count; ++i) s += ",?";
        return s + ")";
    }
    const Table& m_table;
    Seal& m_seal;
    Statement m_insert;
};

std::int64_t integer(const Value& v) {
    const auto* i = std::get_if<std::int64_t>(&v);
    if (!i) raise_damaged_value();
    return *i;
}
const std::string& text(const Value& v) {
    const auto* s = std::get_if<std::string>(&v);
    if (!s) raise_damaged_value();
    return *s;
}
Value number(std::uint64_t v) { return static_cast<std::int64_t>(v); }

// ---- writing ----------------------------------------------------------------------------------------------------

bool is_written(Object& o) { return !o.ask_class().is_transient() && !o.ask_top()->ask_class().is_transient(); }

void write_part(tag_t part, const std::filesystem::path& path) {
    Store& store = Store::get();
    Database db(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_EXCLUSIVE, KYR::Error::file_unusable);
    db.run("PRAGMA journal_mode=OFF; PRAGMA synchronous=FULL; BEGIN");
    for (const Table& t : tables)
        db.run((std::string("CREATE TABLE ") + t.name + "(" + t.columns + ")").c_str());
    db.run("CREATE TABLE seal(value INTEGER)");

    Seal seal;
    Writer classes(db, class_table, seal), objects(db, object_table, seal), externals(db, external_table, seal),
        attributes(db, attribute_table, seal), bodies(db, body_table, seal), places(db, place_table, seal);
    std::set<const Class*> classes_written;
    std::set<std::uint32_t> entities_written, bodies_written, externals_written;

    const auto write_external = [&](tag_t t) { // an object of another part, loaded or not
        if (!t || externals_written.contains(t)) return;
        Name name{};
        if (const auto stub = store.stubs.find(t); stub != store.stubs.end()) name = stub->second;
        else if (Object* o = find(t); o && o->ask_part() && o->ask_part() != part) name = store.name(*o);
        else if (!o || !o->ask_part()) name.part_uid = derived_handle(t);
        if (name.part_uid.empty()) return;
        externals_written.insert(t);
        externals.add({number(t), name.part_uid, number(name.number)});
    };
    const auto write_entity = [&](std::uint32_t e) {
        if (!e || !s_codec || !entities_written.insert(e).second) return;
        const auto at = s_codec->place_of(BV_ENTITY_t{e});
        if (at.body == BV_ENTITY_null) return;
        const auto body = static_cast<std::uint32_t>(at.body);
        places.add({number(e), number(body), number(at.place)});
        if (bodies_written.insert(body).second) bodies.add({number(body), Bytes{s_codec->write(at.body, write_external)}});
    };

    for (Object* o : store.in_part(part)) {
        if (!is_written(*o)) continue;
        const Class& c = o->ask_class();
        if (classes_written.insert(&c).second) classes.add({c.name, number(static_cast<std::uint64_t>(c.version))});
        objects.add({number(o->ask_tag()), number(store.name(*o).number), c.name, number(OM_ask_object_tag(o->ask_owner()))});
        Store::each_attribute(*o, [&](const Class& declaring, const Attribute& a, void* member) {
            if (!declaring.is_stored(a)) return;
            attributes.add({number(o->ask_tag()), declaring.name, std::int64_t{a.number}, a.type->get(member)});
            if (a.type->references)
                a.type->references(member, [&](std::uint32_t& t, Reference k) {
                    if (k == Reference::kernel) write_entity(t);
                    else write_external(t);
                });
        });
    }
    const Part& p = store.parts.at(part);
    Writer(db, part_table, seal).add({p.uid, number(p.next_number()), number(part)});
    db.run(("INSERT INTO seal VALUES(" + std::to_string(seal.value()) + ")").c_str());
    db.run("COMMIT");
}

void flush_directory(const std::filesystem::path& file) { // else a power cut may undo the renaming
    const auto directory = file.has_parent_path() ? file.parent_path() : std::filesystem::path(".");
    if (const int fd = open(directory.c_str(), O_RDONLY | O_DIRECTORY); fd >= 0) {
        fsync(fd);
        close(fd);
    }
}

// ---- reading ----------------------------------------------------------------------------------------------------

using Rows = std::vector<std::vector<Value>>;

struct Content {
    std::array<Rows, tables.size()> rows;
    const Rows& of(const Table& t) const {
        for (std::size_t i = 0; i < tables.size(); ++i)
            if (std::string_view(tables[i].name) == t.name) return rows[i];
        return rows[0];
    }
};

// Reads and checks the whole file before anything is made of it.
Content read_content(const std::filesystem::path& path) {
    if (!std::filesystem::is_regular_file(path))
        ERROR_raise(KYR::Error::damaged_part_file, "There is no part file " + path.string());
    Database db(path, SQLITE_OPEN_READONLY, KYR::Error::damaged_part_file);
    Content content;
    Seal seal;
    for (std::size_t i = 0; i < tables.size(); ++i) {
        Statement select(db, std::string("SELECT * FROM ") + tables[i].name);
        if (select.columns() != tables[i].count) raise_damaged_value();
        while (select.next()) {
            auto& row = content.rows[i].emplace_back();
            for (int c = 0; c < tables[i].count; ++c) row.push_back(select.column(c));
            seal.add(tables[i].name, row);
        }
    }
    Statement stored(db, "SELECT value FROM seal");
    if (!stored.next() || stored.column(0) != Value{seal.value()} || content.of(part_table).size() != 1)
        ERROR_raise(KYR::Error::damaged_part_file, "Part file " + path.string() + " is damaged: its content was altered");
    for (const auto& row : content.of(class_table))
        if (!Class::of_name(text(row[0])))
            ERROR_raise(KYR::Error::unknown_class, "Part file " + path.string() + " holds objects of the class " +
                                                       text(row[0]) + ", which no loaded module knows");
    if (s_codec)
        for (const auto& row : content.of(body_table)) {
            const auto* data = std::get_if<Bytes>(&row[1]);
            if (!data) raise_damaged_value();
            s_codec->check(data->data);
        }
    return content;
}

std::string new_uid() {
    std::random_device random;
    std::string uid;
    for (int i = 0; i < 32; ++i) uid += "0123456789abcdef"[random() & 15];
    return uid;
}

class Reader {
  public:
    explicit Reader(const Content& c) : m_content(c), m_store(Store::get()) {}

    tag_t read() {
        try {
            make_objects();
            map_externals();
            make_bodies();
            fill_objects();
        } catch (...) {
            withdraw();
            throw;
        }
        for (Object* o : m_made) o->on_loaded();
        return m_part;
    }

  private:
    void make_objects() {
        const auto& head = m_content.of(part_table)[0];
        m_uid = text(head[0]);
        const auto stored_part = integer(head[2]);
        // A copied file that is open beside its original is a part of its own.
        const auto loaded = [&](const std::string& uid) {
            return std::any_of(m_store.parts.begin(), m_store.parts.end(), [&](const auto& p) { return p.second.uid == uid; });
        };
        if (loaded(m_uid)) m_uid = new_uid();

        Part part{m_uid, std::vector<tag_t>(static_cast<std::size_t>(std::max<std::int64_t>(integer(head[1]), 1)))};
        const auto& rows = m_content.of(object_table);
        for (const auto& row : rows) {
            const auto n = static_cast<std::uint32_t>(integer(row[1]));
            if (n == 0 || n >= part.next_number()) raise_damaged_value();
            const tag_t stub = m_store.take_stub({m_uid, n});
            if (stub) m_stubs.emplace_back(stub, n);
            Object* o = m_store.create(*Class::of_name(text(row[2])), 0, stub);
            m_made.push_back(o);
            Store::set_number(*o, n);
            part.by_number[n] = o->ask_tag();
            m_tags[integer(row[0])] = o->ask_tag();
            if (integer(row[0]) == stored_part) m_part = o->ask_tag();
        }
        if (!m_part) raise_damaged_value();
        for (std::size_t i = 0; i < rows.size(); ++i) Store::place(*m_made[i], m_part, mapped(integer(rows[i][3])));
        m_store.parts[m_part] = std::move(part);
    }
    void map_externals() {
        for (const auto& row : m_content.of(external_table)) {
            const auto n = static_cast<std::uint32_t>(integer(row[2]));
            m_tags[integer(row[0])] = n ? m_store.tag_of({text(row[1]), n}) : of_derived_handle(text(row[1]));
        }
    }
    void make_bodies() {
        if (!s_codec) return;
        s_codec->start_part();
        for (const auto& row : m_content.of(body_table)) {
            const BV_ENTITY_t body = s_codec->read(std::get<Bytes>(row[1]).data, [this](tag_t t) { return mapped(t); });
            m_bodies[integer(row[0])] = body;
        }
        for (const auto& row : m_content.of(place_table)) {
            const auto body = m_bodies.find(integer(row[1]));
            if (body == m_bodies.end()) raise_damaged_value();
            m_entities[integer(row[0])] = s_codec->at(body->second, static_cast<std::uint32_t>(integer(row[2])));
        }
    }
    void fill_objects() {
        for (const auto& row : m_content.of(attribute_table)) {
            Object* o = find(mapped(integer(row[0])));
            const Class* c = Class::of_name(text(row[1]));
            if (!o || !c || !o->ask_class().is_a(*c)) continue; // of a base that the class no longer has
            for (const Attribute& a : c->own)
                if (a.number == integer(row[2]) && c->is_stored(a)) a.type->put(a.member(*o), row[3]);
        }
        for (Object* o : m_made)
            Store::each_attribute(*o, [&](const Class& c, const Attribute& a, void* member) {
                if (!a.type->references || !c.is_stored(a)) return;
                a.type->references(member, [&](std::uint32_t& t, Reference k) {
                    if (k != Reference::kernel) t = mapped(t);
                    else if (const auto e = m_entities.find(t); e != m_entities.end()) t = static_cast<std::uint32_t>(e->second);
                    else t = 0;
                });
            });
    }
    tag_t mapped(std::int64_t t) const {
        const auto i = m_tags.find(t);
        return i == m_tags.end() ? 0 : i->second;
    }
    void withdraw() {
        m_store.remove(m_made);
        for (const auto& [tag, n] : m_stubs) m_store.add_stub(tag, {m_uid, n});
        m_store.parts.erase(m_part);
        for (const auto& [stored, body] : m_bodies) s_codec->discard(body);
    }

    const Content& m_content;
    Store& m_store;
    std::string m_uid;
    tag_t m_part = 0;
    std::vector<Object*> m_made;
    std::vector<std::pair<tag_t, std::uint32_t>> m_stubs;
    std::unordered_map<std::int64_t, tag_t> m_tags;
    std::unordered_map<std::int64_t, BV_ENTITY_t> m_bodies, m_entities;
};

Part& loaded_part(tag_t part) {
    const auto p = Store::get().parts.find(part);
    if (p == Store::get().parts.end()) ERROR_raise(3520011);
    return p->second;
}
} // namespace

void OM_set_body_codec(OM_body_codec* c) { s_codec = c; }

void OM_new_part(Object& part, std::string uid) {
    Store::place(part, part.ask_tag(), 0);
    Store::get().parts[part.ask_tag()].uid = uid.empty() ? new_uid() : std::move(uid);
    Store::get().draw_number(part);
}

std::string OM_ask_part_uid(tag_t part) { return loaded_part(part).uid; }
void OM_set_part_uid(tag_t part, std::string uid) { loaded_part(part).uid = uid.empty() ? new_uid() : std::move(uid); }

void OM_save_part(tag_t part, const std::filesystem::path& path) {
    loaded_part(part);
    UPDATE_sweep_condemned();
    const auto target = std::filesystem::exists(path) ? std::filesystem::canonical(path) : path; // keeps a link a link
    auto fresh = target;
    fresh += ".new";
    std::error_code ignored;
    std::filesystem::remove(fresh, ignored); // of a save that was killed
    try {
        write_part(part, fresh);
        std::filesystem::rename(fresh, target);
    } catch (const std::filesystem::filesystem_error& e) {
        std::filesystem::remove(fresh, ignored);
        ERROR_raise(KYR::Error::file_unusable, e.what());
    } catch (...) {
        std::filesystem::remove(fresh, ignored);
        throw;
    }
    flush_directory(target);
}

tag_t OM_load_part(const std::filesystem::path& path) {
    const UNDO_pause_scope loading_is_no_change;
    const Content content = read_content(path);
    return Reader(content).read();
}

void OM_close_part(tag_t part) {
    loaded_part(part);
    UNDO_forget_all();
    Store& store = Store::get();
    const std::vector<Object*> gone = store.in_part(part);
    std::vector<std::pair<tag_t, Name>> names;
    std::set<std::uint32_t> entities;
    for (Object* o : gone) {
        if (Store::number(*o)) names.emplace_back(o->ask_tag(), store.name(*o));
        Store::each_reference(*o, [&](std::uint32_t& t, Reference k) { if (k == Reference::kernel && t) entities.insert(t); });
    }
    store.remove(gone);
    store.parts.erase(part);
    for (const auto& [tag, name] : names) store.add_stub(tag, name);
    if (!s_codec) return;
    for (const std::uint32_t e : entities)
        if (const auto at = s_codec->place_of(BV_ENTITY_t{e}); at.body != BV_ENTITY_null) s_codec->discard(at.body);
}
