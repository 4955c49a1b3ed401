// Long lists: filling their cache, reading and saving elements.
#include <sqlite3.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <string>
#include <vector>

#include "bench/compare.h"
#include "lists/small/el_cship.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/company.h"

namespace {

constexpr int elements = 100'000;

// Holds the columns that ReadAll reads, in about the least a list could be kept in. The longest
// name, "Carrier 100000", has 14 characters, so with its ending zero it fits the 16 bytes.
struct PlainShip {
    int recNum;
    std::int64_t change;
    char name[16];
    int deleted, inactive, toBeDeleted, created, modified;
};

void ReadAll(sqlite3* db, std::vector<PlainShip>& ships) {
    ships.clear();
    sqlite3_stmt* rows;
    sqlite3_prepare_v2(db,
                       "SELECT recnum, change, name, deleted, inactive, to_be_deleted, created,"
                       " modified FROM ship_methods ORDER BY recnum",
                       -1, &rows, nullptr);
    while (sqlite3_step(rows) == SQLITE_ROW) {
        // The new element starts out all zero. That is what ends the name: strncpy writes at most
        // 15 characters and adds no zero when the text fills them.
        PlainShip& ship = ships.emplace_back();
        ship.recNum = sqlite3_column_int(rows, 0);
        ship.change = sqlite3_column_int64(rows, 1);
        std::strncpy(ship.name, reinterpret_cast<const char*>(sqlite3_column_text(rows, 2)), 15);
        ship.deleted = sqlite3_column_int(rows, 3);
        ship.inactive = sqlite3_column_int(rows, 4);
        ship.toBeDeleted = sqlite3_column_int(rows, 5);
        ship.created = sqlite3_column_int(rows, 6);
        ship.modified = sqlite3_column_int(rows, 7);
    }
    sqlite3_finalize(rows);
}

}  // namespace

int main() {
    // On a disk, not in a file system of memory, so that writing takes the time it takes.
    const std::filesystem::path folder =
        std::filesystem::current_path() / ("bench-" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    const std::string path = folder / "books.ovc";
    Check(CreateCompany(path, "bench").Succeeded(), "Making the company file");
    IDBManager& file = *DBMgr::DBManager::GetActiveFileMgr();
    // One statement makes the rows 1 to 100,000, with the change number equal to the record
    // number. It names no columns, so the nine values must keep the order of the table.
    Check(file.GetDatabase()
              .Execute("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < " +
                       std::to_string(elements) +
                       ") INSERT INTO ship_methods SELECT i, i, 'Carrier ' || i, 0, 0, 0, 0, 1, 1"
                       " FROM n")
              .Succeeded(),
          "Filling the list");

    // Each works on a file of its own, so that neither has to look for the other's changes.
    const std::string copy = folder / "plain.db";
    // VACUUM INTO also takes in what still lies in a write-ahead log, which a plain copy of the
    // open file could miss.
    Check(file.GetDatabase().Execute("VACUUM INTO '" + copy + "'").Succeeded(), "Copying");
    sqlite3* plain = nullptr;
    sqlite3_open(copy.c_str(), &plain);
    sqlite3_exec(plain, "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL", nullptr, nullptr,
                 nullptr);
    std::vector<PlainShip> ships;
    EdListTag* list = GetShipListPtr();

    Compare(
        "Filling the list cache / a plain query", 15,
        [&] { Check(list->LoadCache(file).Succeeded(), "Loading"); },
        [&] { ReadAll(plain, ships); });

    // Summed in both loops and used for the exit code, so that the compiler cannot leave out the
    // reading whose time is measured.
    std::size_t length = 0;
    CShip ship(1, featurePlain);
    Compare(
        "Reading every name / from plain structures", 15,
        [&] {
            for (int i = 1; i <= elements; ++i) {
                ship.SetRecNum(i);
                length += std::strlen(ship.GetName());
            }
        },
        [&] {
            for (const PlainShip& each : ships) length += std::strlen(each.name);
        });

    // The result is dropped: called here, whatever it has to build is not charged to the first
    // save.
    list->GetIndex();
    sqlite3_stmt* update;
    sqlite3_prepare_v2(
        plain,
        "UPDATE ship_methods SET change = ?, name = ?, delete_count = 0, deleted = 0,"
        " inactive = 0, to_be_deleted = 0, created = 1, modified = 1"
        " WHERE recnum = ?",
        -1, &update, nullptr);
    // Advanced by the first step alone and read by the second. Round 1 saves element 2 in the
    // company file and row 99,999 in the plain one.
    int round = 0;
    Compare(
        "Saving a changed element / a plain transaction", 201,
        [&] {
            CShip changed(1 + ++round, featurePlain);
            changed.SetName(("Renamed " + std::to_string(round)).c_str(), CBFunctor0());
            Check(changed.Save() == Result::ok, "Saving");
        },
        [&] {
            const std::string name = "Plain " + std::to_string(round);
            sqlite3_exec(plain, "BEGIN IMMEDIATE", nullptr, nullptr, nullptr);
            // Shifted as 64 bits, since an int would overflow. Even round 1 gives
            // 1,099,511,627,776, which takes SQLite six bytes to store instead of one.
            sqlite3_bind_int64(update, 1, std::int64_t{round} << 40);
            sqlite3_bind_text(update, 2, name.c_str(), -1, SQLITE_TRANSIENT);
            sqlite3_bind_int(update, 3, elements - round);
            sqlite3_step(update);
            // Without the reset the next round could not bind new values to the statement.
            sqlite3_reset(update);
            Check(sqlite3_exec(plain, "COMMIT", nullptr, nullptr, nullptr) == SQLITE_OK, "Commit");
        });
    sqlite3_finalize(update);
    sqlite3_close(plain);
    CloseCompany();
    MeasureAccounts(folder);
    std::filesystem::remove_all(folder);
    return length == 0;
}
