// Inside of host/om only: SQLite databases in memory, which become files as a whole.
#pragma once
#include "host/om/value.h"
#include <memory>
#include <sqlite3.h>

namespace KYR::OM {
class Database {
  public:
    Database();                           // an empty one
    explicit Database(std::string image); // what image() gave; 202 when it is none
    void run(const std::string& sql);
    std::string image() const;
    sqlite3* get() const { return m_db.get(); }
    [[noreturn]] void fail() const;

  private:
    std::string m_image; // read in place
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> m_db{nullptr, &sqlite3_close};
};

// Columns and parameters count from 0.
class Statement {
  public:
    Statement(Database&, const std::string& sql);
    void insert(std::initializer_list<Value> row);
    void bind(int parameter, const Value&); // which must live until run()
    void run();

    bool next();
    int columns() const { return sqlite3_column_count(m_statement.get()); }
    std::string name(int column) const { return sqlite3_column_name(m_statement.get(), column); }
    Value value(int column) const;
    std::int64_t integer(int column) const; // 202 when it is none; so do the others
    std::uint32_t number(int column) const;
    std::string text(int column) const;

  private:
    std::string bytes(int column) const;
    Database* m_db;
    std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> m_statement{nullptr, &sqlite3_finalize};
};
} // namespace KYR::OM
