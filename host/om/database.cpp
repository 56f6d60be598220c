// SQLite databases in memory.
#include "host/om/database.h"
#include "host/system/error.h"

namespace KYR::OM {
Database::Database() {
    sqlite3* db = nullptr;
    const int opened = sqlite3_open_v2(":memory:", &db, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
    // Stored before the result is looked at: SQLite mostly gives a connection even when opening
    // failed, which fail() asks for its message and which still has to be closed.
    m_db.reset(db);
    if (opened) fail();
}
Database::Database(std::string image) : Database() {
    m_image = std::move(image);
    const auto size = static_cast<sqlite3_int64>(m_image.size());
    // SQLite reads straight from m_image, so the pointer is taken after the move. The string is
    // declared before m_db and therefore outlives the connection.
    auto* const data = reinterpret_cast<unsigned char*>(m_image.data());
    if (sqlite3_deserialize(get(), "main", data, size, size, SQLITE_DESERIALIZE_READONLY)) fail();
}
void Database::fail() const { ERROR_raise(Fault::damaged_part_file, m_db ? sqlite3_errmsg(get()) : "out of memory"); }
void Database::run(const std::string& sql) {
    if (sqlite3_exec(get(), sql.c_str(), nullptr, nullptr, nullptr)) fail();
}
std::string Database::image() const {
    sqlite3_int64 size = 0;
    // The image is memory that SQLite allocated, freed by sqlite3_free after it was copied into
    // the string.
    const std::unique_ptr<unsigned char, void (*)(void*)> data(sqlite3_serialize(get(), "main", &size, 0),
                                                               &sqlite3_free);
    if (!data) fail();
    return {reinterpret_cast<const char*>(data.get()), static_cast<std::size_t>(size)};
}

Statement::Statement(Database& db, const std::string& sql) : m_db(&db) {
    sqlite3_stmt* s = nullptr;
    if (sqlite3_prepare_v2(db.get(), sql.c_str(), static_cast<int>(sql.size()), &s, nullptr)) db.fail();
    m_statement.reset(s);
}

void Statement::bind(int parameter, const Value& v) {
    sqlite3_stmt* const s = m_statement.get();
    // SQLite counts parameters from 1: parameter 0 here is 1 there.
    const int i = parameter + 1;
    int result = SQLITE_OK;
    if (const auto* n = std::get_if<std::int64_t>(&v))
        result = sqlite3_bind_int64(s, i, *n);
    else if (const auto* d = std::get_if<double>(&v))
        result = sqlite3_bind_double(s, i, *d);
    else if (const auto* t = std::get_if<std::string>(&v))
        result = sqlite3_bind_text64(s, i, t->data(), t->size(), SQLITE_STATIC, SQLITE_UTF8);
    else if (const auto* b = std::get_if<Bytes>(&v))
        result = sqlite3_bind_blob64(s, i, b->data.data(), b->data.size(), SQLITE_STATIC);
    else
        result = sqlite3_bind_null(s, i);
    if (result) m_db->fail();
}
void Statement::run() {
    // A statement that yields a row ends in fail() here; queries go through next().
    if (sqlite3_step(m_statement.get()) != SQLITE_DONE) m_db->fail();
    // Makes the statement ready to be bound and run once more. Bindings survive a reset, so a
    // parameter has to be bound anew once its old value is gone.
    sqlite3_reset(m_statement.get());
}
void Statement::insert(std::initializer_list<Value> row) {
    int parameter = 0;
    for (const Value& v : row) bind(parameter++, v);
    run();
}

bool Statement::next() {
    const int result = sqlite3_step(m_statement.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE) m_db->fail();
    return result == SQLITE_ROW;
}
std::string Statement::bytes(int c) const {
    // SQLite gives null for an empty blob as well as for NULL; both become an empty string. The
    // length is asked after the data, since fetching the data may convert the value.
    const auto* data = static_cast<const char*>(sqlite3_column_blob(m_statement.get(), c));
    return data ? std::string(data, static_cast<std::size_t>(sqlite3_column_bytes(m_statement.get(), c)))
                : std::string{};
}
Value Statement::value(int c) const {
    switch (sqlite3_column_type(m_statement.get(), c)) {
    case SQLITE_INTEGER:
        return std::int64_t{sqlite3_column_int64(m_statement.get(), c)};
    case SQLITE_FLOAT:
        return sqlite3_column_double(m_statement.get(), c);
    case SQLITE_TEXT:
        return bytes(c);
    case SQLITE_BLOB:
        return Bytes{bytes(c)};
    default:
        return {};
    }
}
std::int64_t Statement::integer(int c) const {
    // Checked first because SQLite would convert instead: the text "12" would come out as 12, and
    // NULL as 0.
    if (sqlite3_column_type(m_statement.get(), c) != SQLITE_INTEGER) raise_damaged_value();
    return sqlite3_column_int64(m_statement.get(), c);
}
std::uint32_t Statement::number(int c) const {
    const std::int64_t n = integer(c);
    // Without this check the cast would wrap: 4294967296 would become 0 and -1 would become
    // 4294967295.
    if (n < 0 || n > std::numeric_limits<std::uint32_t>::max()) raise_damaged_value();
    return static_cast<std::uint32_t>(n);
}
std::string Statement::text(int c) const {
    if (sqlite3_column_type(m_statement.get(), c) != SQLITE_TEXT) raise_damaged_value();
    return bytes(c);
}
} // namespace KYR::OM
