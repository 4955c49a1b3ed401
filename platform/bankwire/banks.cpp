/*
 * Stores one row for each bank and reads it back as a whole OnlineBank. The questions about
 * services and recovery go through Find, which gives an empty bank with id 0 when there is no such
 * row, so an unknown bank answers them with no. Save writes the whole row, and GetPersistantID
 * uses it to enter a bank that is only a name so far.
 */
#include "platform/bankwire/banks.h"

#include <cstring>

#include "platform/filewarden/company_file.h"
#include "platform/filewarden/record_numbers.h"

namespace {

const DBMgr::TableDefinition banks([](DBMgr::Database& database) {
    return database.MakeTable("online_banks", "id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE",
                              {{"in_recovery", "INTEGER NOT NULL DEFAULT 0"},
                               {"statement_downloads", "INTEGER NOT NULL DEFAULT 0"},
                               {"bill_payments", "INTEGER NOT NULL DEFAULT 0"},
                               {"is_ofx", "INTEGER NOT NULL DEFAULT 0"},
                               {"credit_cards_only", "INTEGER NOT NULL DEFAULT 0"},
                               {"prefers_file_link", "INTEGER NOT NULL DEFAULT 0"},
                               {"needs_branding", "INTEGER NOT NULL DEFAULT 0"}});
});
const DBMgr::NumberedTable numbered("online_banks");

// Read takes the columns by position and Save binds them in the same order, so a change here has
// to be made in both, and in the order of OnlineBank's members.
#define BANK_COLUMNS                                                                              \
    "id, name, statement_downloads, bill_payments, is_ofx, credit_cards_only, prefers_file_link," \
    " in_recovery, needs_branding"

using DBMgr::Prepare;

OnlineBank Read(DBMgr::Statement& row) {
    if (!row.Next()) return {};
    return {static_cast<std::uint32_t>(row.GetInt(0)),
            row.GetText(1),
            static_cast<std::uint32_t>(row.GetInt(2)),
            static_cast<std::uint32_t>(row.GetInt(3)),
            row.GetInt(4) != 0,
            row.GetInt(5) != 0,
            row.GetInt(6) != 0,
            row.GetInt(7) != 0,
            row.GetInt(8) != 0};
}

std::uint32_t KindsWith(const char* bankName, OnlineService service) {
    const OnlineBank bank = OnlineBank::Find(bankName);
    return service == billPayments ? bank.billPayments : bank.statementDownloads;
}

}  // namespace

OnlineBank OnlineBank::Find(const char* name) {
    DBMgr::Statement row = Prepare("SELECT " BANK_COLUMNS " FROM online_banks WHERE name = ?");
    row.BindText(1, name);
    return Read(row);
}

OnlineBank OnlineBank::Find(std::uint32_t id) {
    DBMgr::Statement row = Prepare("SELECT " BANK_COLUMNS " FROM online_banks WHERE id = ?");
    row.Bind(1, std::int64_t{id});
    return Read(row);
}

// Writes all fields, so a caller that wants to change one has to start from what Find gave, or the
// others fall back to their defaults.
Util::Status OnlineBank::Save() const {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Failed()) return status;
    // Without an id, a bank of the same name is replaced under the number it has; only a new name
    // is issued one.
    std::int64_t number = id != 0 ? id : Find(name.c_str()).id;
    if (number == 0) status = numbered.IssueNumber(number);
    if (status.Failed()) return status;
    // The old row can go because BANK_COLUMNS covers the whole table. A column added to the table
    // alone would lose its value here with each save.
    DBMgr::Statement remove = Prepare("DELETE FROM online_banks WHERE id = ?");
    remove.Bind(1, number);
    remove.RunInTransaction();
    DBMgr::Statement write =
        Prepare("INSERT INTO online_banks (" BANK_COLUMNS ") VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)");
    write.Bind(1, number);
    write.BindText(2, name);
    int parameter = 3;
    for (const std::uint32_t value :
         {statementDownloads, billPayments, std::uint32_t{isOFX}, std::uint32_t{hasCreditCardsOnly},
          std::uint32_t{prefersFileLink}, std::uint32_t{isInRecovery},
          std::uint32_t{needsBranding}}) {
        write.Bind(parameter++, std::int64_t{value});
    }
    write.RunInTransaction();
    return transaction.Commit();
}

// 0 for an empty name, and also when the new bank couldn't be saved. Save doesn't hand back the
// number it issued, hence the second Find.
std::uint32_t GetPersistantID(const char* bankName) {
    if (!*bankName) return 0;
    if (const OnlineBank known = OnlineBank::Find(bankName); known.id != 0) return known.id;
    OnlineBank added;
    added.name = bankName;
    added.Save().LogFailure();
    return OnlineBank::Find(bankName).id;
}

// Names longer than 64 bytes are cut; the cleared array keeps the end mark.
bool PersistantIDToBankName(std::uint32_t id, char (&name)[65]) {
    const OnlineBank bank = OnlineBank::Find(id);
    std::memset(name, 0, sizeof name);
    bank.name.copy(name, sizeof name - 1);
    return bank.id != 0;
}

bool BankDoesService(const char* bankName, OnlineService service) {
    return KindsWith(bankName, service) != 0;
}
// The type is the position of a bit: with kinds 5 (binary 101), type 2 gives 1 and type 1 gives 0.
bool BankHandlesAccountType(const char* bankName, OnlineService service, int accountType) {
    return KindsWith(bankName, service) >> accountType & 1;
}

// The code for recovery is negative as a result, so callers can test for less than 0. The first
// argument has no effect in either overload.
ResultCode InErrorRecovery(int, std::uint32_t bankId) {
    return OnlineBank::Find(bankId).isInRecovery ? bankInRecovery : Result::ok;
}
ResultCode InErrorRecovery(bool, const char* bankName) {
    return OnlineBank::Find(bankName).isInRecovery ? bankInRecovery : Result::ok;
}

bool IsBrandingNecessary() {
    return Prepare("SELECT 1 FROM online_banks WHERE needs_branding <> 0").Next();
}
