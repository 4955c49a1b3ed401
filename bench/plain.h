// Plain SQLite, for the baselines.
#pragma once

#include <sqlite3.h>

#include <cstdint>
#include <string>
#include <vector>

#include "bench/figures.h"

// Owns one connection, closed by the destructor. A statement from Prepare must be finalized before
// that, since SQLite refuses to close a connection that still has one.
class Plain {
  public:
    // What a query has read, kept in memory as a list cache keeps it.
    struct Rows {
        // The values of all rows one after another, with nothing to mark where a row ends.
        std::vector<std::int64_t> numbers;
        std::string texts;
    };

    explicit Plain(const std::string& path) {
        Check(sqlite3_open_v2(path.c_str(), &m_db, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX,
                              nullptr) == SQLITE_OK,
              "Opening the copy");
        // With room to sort in memory.
        Run("PRAGMA journal_mode = TRUNCATE; PRAGMA synchronous = FULL; PRAGMA cache_size = "
            "-200000");
    }
    ~Plain() { sqlite3_close(m_db); }
    Plain(const Plain&) = delete;
    Plain& operator=(const Plain&) = delete;

    // Takes several statements at once and stops at the first that fails, which leaves a
    // transaction begun in the same text open.
    void Run(const std::string& sql) {
        Check(sqlite3_exec(m_db, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK, sql.c_str());
    }
    // The caller finalizes it.
    sqlite3_stmt* Prepare(const std::string& sql) {
        sqlite3_stmt* query = nullptr;
        Check(sqlite3_prepare_v2(m_db, sql.c_str(), -1, &query, nullptr) == SQLITE_OK, sql.c_str());
        return query;
    }

    Rows Read(const std::string& sql) {
        sqlite3_stmt* query = Prepare(sql);
        Rows rows;
        const int columns = sqlite3_column_count(query);
        std::vector<char> isText;
        for (int column = 0; column < columns; ++column) {
            const char* type = sqlite3_column_decltype(query, column);
            // An expression such as SUM(amount) has no declared type and counts as a number.
            isText.push_back(type && std::string_view(type).starts_with("TEXT"));
        }
        while (sqlite3_step(query) == SQLITE_ROW) {
            for (int column = 0; column < columns; ++column) {
                if (!isText[column]) {
                    // NULL is read as 0 here, whereas in a text column it adds nothing.
                    rows.numbers.push_back(sqlite3_column_int64(query, column));
                } else if (const unsigned char* text = sqlite3_column_text(query, column)) {
                    rows.texts += reinterpret_cast<const char*>(text);
                }
            }
        }
        sqlite3_finalize(query);
        // Fails for a query without rows, and also for one that has text columns alone.
        Check(!rows.numbers.empty(), sql.c_str());
        return rows;
    }

  private:
    sqlite3* m_db = nullptr;
};
