// Writes the objects of a part into a database, by the attribute tables of their classes.
#include "host/om/database.h"
#include "host/om/part_file.h"
#include "host/om/part_image.h"
#include "host/system/lasting.h"

namespace KYR::OM {
namespace {
// Turns the loaded objects of a part into the bytes of a database. The constructor of Writer does
// all the work: it lays out a table for each class with stored attributes, or takes over those of
// the last part, fills them inside a transaction, takes the image and rolls back, which leaves the
// tables empty for the next part. As the attributes are written, their references are followed to
// record objects of other parts, bodies and places in bodies. Tags go into the file as they are in
// this session; the reader maps them.
Value whole(std::uint64_t v) { return static_cast<std::int64_t>(v); }

// An empty database with a table for each of some classes, and what fills the tables.
struct Tables {
    // The order of the members matters: the statements are prepared on db, which must have its
    // tables by then.
    explicit Tables(std::string sql) : made_by(std::move(sql)), db(with(made_by)) {}
    static Database with(const std::string& tables) {
        Database db;
        // SQLite takes a page size only before the first table is made, and not inside a
        // transaction.
        db.run("PRAGMA page_size=1024; BEGIN;" + tables + "COMMIT");
        return db;
    }

    std::string made_by;
    Database db;
    Statement part{db, "INSERT INTO part VALUES(?,?,?,?)"}, classes{db, "INSERT INTO class VALUES(?,?,?)"},
        objects{db, "INSERT INTO object VALUES(?,?,?,?,?)"}, externals{db, "INSERT INTO external VALUES(?,?,?,?)"},
        bodies{db, "INSERT INTO body VALUES(?,?)"}, places{db, "INSERT INTO place VALUES(?,?,?)"};
    // A map keeps its elements where they are, so Rows can point to these statements while more
    // are added.
    std::map<std::string, Statement> rows; // by the statement
};
// Those of the last part serve the next one that holds the same classes: in a workset each weld has a part of its own,
// and to make its tables takes longer than to fill them.
Lasting<std::unique_ptr<Tables>> last_tables;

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
        // Comes after the objects, because writing them draws numbers and next_number has to be
        // past those.
        m_tables->part.insert({p.uid, whole(p.next_number), whole(part), originals});
        // Must be taken before the rollback, which removes the rows.
        m_image.database = m_tables->db.image();
        m_tables->db.run("ROLLBACK");
        // Given back only when all went well. After a throw the half-filled tables go with the
        // writer, and the next one makes its own.
        last_tables() = std::move(m_tables);
    }
    PartImage take() { return std::move(m_image); }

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
                // The entry is already counted, so the ids run from 1.
                rows.id = static_cast<std::int64_t>(m_rows.size());
                std::string columns = "object INTEGER PRIMARY KEY", values = "?";
                for (const Attribute& a : c->own) {
                    if (!a.is_stored()) continue;
                    rows.columns.push_back(&a);
                    // The column is called "12 length", say: the reader finds the attribute by the
                    // number in front.
                    columns += ", " + quoted(std::to_string(a.number) + ' ' + a.name);
                    values += ",?";
                }
                if (rows.columns.empty()) continue;
                const std::string table = quoted(table_of(c->name));
                sql += "CREATE TABLE " + table + '(' + columns + ");";
                inserts[c] = "INSERT INTO " + table + " VALUES(" + values + ')';
            }
        m_tables = std::move(last_tables());
        // The statements are the key for the reuse, so the same classes met in another order make
        // new tables. Classes without columns may differ, as they are rows and not tables.
        if (!m_tables || m_tables->made_by != sql) m_tables = std::make_unique<Tables>(std::move(sql));
        for (const auto& [c, insert] : inserts)
            m_rows[c].insert = &m_tables->rows.try_emplace(insert, m_tables->db, insert).first->second;
    }

    void write(Object& o) {
        // The number must be there before the row is written, for other files refer to the object
        // by it.
        m_store.draw_number(o);
        const tag_t tag = o.ask_tag();
        m_tables->objects.insert({whole(tag), whole(m_store.slots[tag].number), m_rows.at(&o.ask_class()).id,
                                  whole(OM_ask_object_tag(o.ask_owner())), whole(m_store.slots[tag].birth)});
        m_image.objects.push_back(tag);
        for (const Class* c = &o.ask_class(); c; c = c->parent) {
            const Rows& rows = m_rows.at(c);
            if (!rows.insert) continue;
            m_row.assign(1, whole(tag));
            for (const Attribute* a : rows.columns) {
                m_row.push_back(a->type->get(a->member(o)));
                // The value has been stored as it is; the visitor changes nothing and just sees to
                // it that the file can explain the tag.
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
        // An object in another part may not have a number yet; without one it would be taken for a
        // derived one below.
        if (o) m_store.draw_number(*o);
        const Store::Slot& s = m_store.slots[t];
        // The number is of this part but no object is there. With no row for it, the reader turns
        // the reference into 0.
        if (s.number && m_store.parts[s.part].tag == m_part) return; // deleted
        const Part& other = m_store.parts[s.part];
        // Its own file does not have this object under its uid and number yet.
        if (o && other.tag && !s.stored) m_image.parts_to_save.insert(other.tag);
        // A derived object has its handle in the place of the part.
        const std::string name = s.number ? m_store.parts[s.part].uid : derived_handle(t);
        // The tag is the primary key, so a second row for it would fail. What has no name either
        // is left out.
        if (!name.empty() && m_externals_written.insert(t).second)
            m_tables->externals.insert({whole(t), name, whole(s.number), whole(s.birth)});
    }
    void write_entity(std::uint32_t e) {
        if (!e || !m_store.codec || !m_entities_written.insert(e).second) return;
        const auto at = m_store.codec->place_of(BV_ENTITY_t{e});
        // A dead entity gets no place, and the reference to it is 0 when read.
        if (at.body == BV_ENTITY_null) return;
        const auto body = static_cast<std::uint32_t>(at.body);
        m_tables->places.insert({whole(e), whole(body), whole(at.place)});
        // Two faces of one body give two places but one body. The tags that its attributes hold
        // need their external rows as well.
        if (m_bodies_written.insert(body).second)
            m_tables->bodies.insert(
                {whole(body), Bytes{m_store.codec->write(at.body, [this](tag_t t) { write_external(t); })}});
    }

    Store& m_store = Store::get();
    tag_t m_part;
    PartImage m_image;
    std::unique_ptr<Tables> m_tables; // while it writes
    std::unordered_map<const Class*, Rows> m_rows;
    std::set<std::uint32_t> m_externals_written, m_entities_written, m_bodies_written;
    std::vector<Value> m_row;
};
} // namespace

PartImage write_image(tag_t part) { return Writer(part).take(); }
} // namespace KYR::OM
