/*
 * Keeps the online side of accounts: a row of online_accounts for each account that has one, and
 * in online_waiting what still waits for it. OVBReadAccount and OVBWriteAccount carry a record
 * between the row and an OVBAccntTag, opening and sealing the bank's numbers on the way, so
 * searches by those numbers read account by account instead of comparing in SQL. What a bank
 * offers, and whether it is in recovery, comes from the bank's own record. A set of contexts,
 * shared by the whole process, decides when the single lock of online banking is taken and given
 * back.
 */
#include "platform/bankwire/online_accounts.h"

#include <cctype>
#include <cstring>
#include <set>
#include <vector>

#include "platform/bankwire/banks.h"
#include "platform/bankwire/joined_lock.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/follows_merges.h"
#include "platform/toolbench/notify.h"
#include "platform/toolbench/stored_values.h"

namespace {

const DBMgr::TableDefinition accounts([](DBMgr::Database& database) {
    return database.MakeTable(
        "online_accounts",
        "account INTEGER PRIMARY KEY, name TEXT NOT NULL, bank TEXT NOT NULL,"
        " routing_number TEXT NOT NULL, account_number TEXT NOT NULL, tax_id TEXT NOT NULL,"
        " type INTEGER NOT NULL, banking INTEGER NOT NULL, bill_payment INTEGER NOT NULL,"
        " code INTEGER NOT NULL, text TEXT NOT NULL, enabled INTEGER NOT NULL,"
        " disabled_by_bank INTEGER NOT NULL DEFAULT 0",
        {{"statement_date", dateSqlType}, {"statement_transactions", numberSqlType}});
});
// An account can have several rows, even of one kind. Kind 0 is a transaction not yet sent; the
// mail kinds are asked for as bits.
const DBMgr::TableDefinition waiting(
    "CREATE TABLE IF NOT EXISTS online_waiting (id INTEGER PRIMARY KEY, account INTEGER NOT NULL,"
    " kind INTEGER NOT NULL)");
const FollowsMerges ofWaiting(OvEnumerations::EL_ACCNT,
                              "UPDATE online_waiting SET account = ?1 WHERE account = ?2");

using DBMgr::Prepare;

// Binds the account as parameter 1, so the statement has to name it first and callers go on from
// 2.
DBMgr::Statement PrepareFor(const char* sql, const ElementRef& account) {
    DBMgr::Statement statement = Prepare(sql);
    statement.Bind(1, std::int64_t{account.GetRecNum()});
    return statement;
}

// The numbers by which a bank knows the company are encrypted.
std::string GetPlace(const char* column, int account) {
    // For the tax id of account 12 this gives "online_accounts.tax_id 12". Sealing and opening
    // have to pass the same text, so a change here would part stored numbers from their place.
    return std::string("online_accounts.") + column + " " + std::to_string(account);
}

ElementRef Account(int recNum) { return ElementRef(OvEnumerations::EL_ACCNT, recNum); }

// Reads the list to its end first, so that a caller can rewrite these accounts without a query
// still running over them.
std::vector<int> GetAccountsAt(const char* bank) {
    std::vector<int> found;
    DBMgr::Statement rows = Prepare("SELECT account FROM online_accounts WHERE bank = ?");
    rows.BindText(1, bank);
    while (rows.Next()) found.push_back(static_cast<int>(rows.GetInt(0)));
    return found;
}

// As the bank compares numbers.
std::string WithoutSeparators(const char* number) {
    // "12-345 6" becomes "123456".
    std::string plain;
    for (; *number; ++number) {
        if (*number != '-' && *number != ' ') plain += *number;
    }
    return plain;
}

}  // namespace

// False when there is no row, but also when a number can't be opened; the other fields are filled
// in even then. With a null record it only tells whether the row exists, without opening anything.
bool OVBReadAccount(const ElementRef& account, OVBAccntTag* record) {
    DBMgr::Statement row = PrepareFor(
        "SELECT name, bank, routing_number, account_number, tax_id, type, banking, bill_payment,"
        " code, text FROM online_accounts WHERE account = ?",
        account);
    if (!row.Next()) return false;
    if (!record) return true;
    *record = {};
    row.GetText(0, record->name, sizeof record->name);
    row.GetText(1, record->bankName, sizeof record->bankName);
    // Numbers whose key is missing aren't taken for empty ones, which a save would write back.
    bool isReadable = true;
    // Takes the array by reference, so sizeof gives its full size; a longer text is cut, and the
    // cleared last byte ends it.
    const auto open = [&](int column, const char* name, auto& place) {
        std::string text;
        isReadable &= DBMgr::DBManager::GetActiveFileMgr()->GetVault().Open(
            row.GetText(column), GetPlace(name, account.GetRecNum()), text);
        text.copy(place, sizeof place - 1);
    };
    open(2, "routing_number", record->routingNum);
    open(3, "account_number", record->accntNum);
    open(4, "tax_id", record->taxID);
    record->type = static_cast<OVBAccountType>(row.GetInt(5));
    record->banking = static_cast<std::uint8_t>(row.GetInt(6));
    record->billPmt = static_cast<std::uint8_t>(row.GetInt(7));
    record->code = static_cast<std::uint16_t>(row.GetInt(8));
    row.GetText(9, record->text, sizeof record->text);
    return isReadable;
}

// Adds the row or replaces it. The bank's own disabling and the statement columns aren't among
// those updated, so they outlast a save.
bool OVBWriteAccount(const ElementRef& account, const OVBAccntTag* record, bool enabled) {
    // A failure stays within this part of the caller's transaction.
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return false;
    DBMgr::Statement write = PrepareFor(
        "INSERT INTO online_accounts (account, name, bank, routing_number, account_number, tax_id,"
        " type, banking, bill_payment, code, text, enabled) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?,"
        " ?, ?) ON CONFLICT (account) DO UPDATE SET name = excluded.name, bank = excluded.bank,"
        " routing_number = excluded.routing_number, account_number = excluded.account_number,"
        " tax_id = excluded.tax_id, type = excluded.type, banking = excluded.banking,"
        " bill_payment = excluded.bill_payment, code = excluded.code, text = excluded.text,"
        " enabled = excluded.enabled",
        account);
    if (write.GetStatus().Failed()) return false;
    write.BindText(2, record->name);
    write.BindText(3, record->bankName);
    const auto seal = [&](int parameter, const char* name, const char* text) {
        std::string sealed;
        const Util::Status status = DBMgr::DBManager::GetActiveFileMgr()->GetVault().Seal(
            text, GetPlace(name, account.GetRecNum()), sealed);
        write.BindText(parameter, sealed);
        return status.Succeeded();
    };
    // Leaves before anything is written when a number can't be sealed, so the stored row keeps its
    // old ones.
    if (!seal(4, "routing_number", record->routingNum) ||
        !seal(5, "account_number", record->accntNum) || !seal(6, "tax_id", record->taxID)) {
        return false;
    }
    // Goes on after the sealed numbers: four values take 7 to 10, the text 11 and `enabled` 12. A
    // new column has to keep this in step with the list above.
    int parameter = 7;
    for (const std::int64_t number : {std::int64_t{record->type}, std::int64_t{record->banking},
                                      std::int64_t{record->billPmt}, std::int64_t{record->code}}) {
        write.Bind(parameter++, number);
    }
    write.BindText(parameter++, record->text);
    write.Bind(parameter, std::int64_t{enabled});
    if (write.Run().Failed() || transaction.Commit().Failed()) return false;
    // Listeners may read the account again, so they are told only after the commit has succeeded.
    CNotify<CNotifyOnlineBankingDataChange>::NotifyAll({});
    return true;
}

void OVBDeleteAccount(const ElementRef& account) {
    PrepareFor("DELETE FROM online_accounts WHERE account = ?", account).RunInTransaction();
}

bool AccountMapAccntIsDisabled(const ElementRef& account) {
    return PrepareFor("SELECT 1 FROM online_accounts WHERE account = ? AND disabled_by_bank = 1",
                      account)
        .Next();
}

bool OVBAnyUnsentTransForAccnt(const ElementRef& account) {
    return PrepareFor("SELECT 1 FROM online_waiting WHERE account = ? AND kind = 0", account)
        .Next();
}

// `kinds` is a mask: 6 finds kinds 2 and 4 but not 1. Kind 0, an unsent transaction, has no bit
// and isn't found by any mask. In SQLite, unlike in C++, & binds tighter than <>.
bool OVBAnyEmailForAccnt(const ElementRef& account, int kinds) {
    DBMgr::Statement found =
        PrepareFor("SELECT 1 FROM online_waiting WHERE account = ? AND kind & ? <> 0", account);
    found.Bind(2, std::int64_t{kinds});
    return found.Next();
}

// Compares the kind as a whole, not by bits.
bool UnmatchedTxExist(const ElementRef& account) {
    DBMgr::Statement found =
        PrepareFor("SELECT 1 FROM online_waiting WHERE account = ? AND kind = ?", account);
    found.Bind(2, std::int64_t{unmatched});
    return found.Next();
}

Util::Status OVBAddWaiting(const ElementRef& account, OnlineWaiting kind) {
    DBMgr::Statement add =
        PrepareFor("INSERT INTO online_waiting (account, kind) VALUES (?, ?)", account);
    add.Bind(2, std::int64_t{kind});
    return add.Run();
}

// Also lifts the disabling by the bank, which a plain save leaves in place.
Util::Status OVBEnableAccount(const ElementRef& account) {
    return PrepareFor(
               "UPDATE online_accounts SET enabled = 1, disabled_by_bank = 0 WHERE account = ?",
               account)
        .Run();
}

// Refused only while the account's bank is in recovery, which shows as a negative result.
bool OVBCanModifyOnlineAcct(const ElementRef& account) {
    OVBAccntTag record;
    return !OVBReadAccount(account, &record) || InErrorRecovery(false, record.bankName) >= 0;
}

// Record number 0 when none matches. Separators count in the routing number but not in the account
// number, so "12-34 5" matches "12345". The account being edited isn't left out: once saved, it
// can find itself, and the caller has to compare.
ElementRef OVBIsAccountSignatureUsed(const char* bank, const char* routingNum, OVBAccountType type,
                                     const char* accntNum) {
    const std::string number = WithoutSeparators(accntNum);
    for (const int recNum : GetAccountsAt(bank)) {
        OVBAccntTag other;
        if (OVBReadAccount(Account(recNum), &other) && other.type == type &&
            std::strcmp(other.routingNum, routingNum) == 0 &&
            WithoutSeparators(other.accntNum) == number) {
            return Account(recNum);
        }
    }
    return Account(0);
}

OnlineStatement OVBGetAcctStmtByAcctRef(const ElementRef& account) {
    DBMgr::Statement row = PrepareFor(
        "SELECT statement_date, statement_transactions FROM online_accounts WHERE account = ?",
        account);
    if (!row.Next()) return {};
    return {GetDate(row, 0), static_cast<int>(row.GetInt(1))};
}

// The account is the third parameter here, so PrepareFor, which binds it first, doesn't fit.
Util::Status OVBSetAcctStmt(const ElementRef& account, const OnlineStatement& statement) {
    DBMgr::Statement write = Prepare(
        "UPDATE online_accounts SET statement_date = ?, statement_transactions = ?"
        " WHERE account = ?");
    BindDate(write, 1, statement.date);
    write.Bind(2, std::int64_t{statement.transactions});
    write.Bind(3, std::int64_t{account.GetRecNum()});
    return write.Run();
}

// The first id found stands for the bank, as its accounts are meant to share one. Accounts without
// an id, or with numbers that can't be opened, are passed over.
std::string OVBGetCurrentSSN(const char* bank) {
    for (const int recNum : GetAccountsAt(bank)) {
        OVBAccntTag record;
        if (OVBReadAccount(Account(recNum), &record) && *record.taxID) return record.taxID;
    }
    return {};
}

// No while the bank is in recovery or while a single account there has transactions still to be
// sent.
bool OVBCanChangeSSNForAccntsAtBank(const char* bank) {
    if (InErrorRecovery(false, bank) < 0) return false;
    for (const int recNum : GetAccountsAt(bank)) {
        if (OVBAnyUnsentTransForAccnt(Account(recNum))) return false;
    }
    return true;
}

// All accounts at the bank change or none is committed: the first that can't be read or written
// ends it before the commit.
bool OVBChangeSSNForAccntsAtBank(const char* bank, const char* id) {
    DBMgr::DMTransactionHelper transaction;
    for (const int recNum : GetAccountsAt(bank)) {
        OVBAccntTag record;
        if (!OVBReadAccount(Account(recNum), &record)) return false;
        // Cleared first, so that a shorter id leaves nothing of the longer one behind it.
        std::memset(record.taxID, 0, sizeof record.taxID);
        std::string(id).copy(record.taxID, sizeof record.taxID - 1);
        // OVBAccntTag doesn't carry `enabled`, but the write sets it; it is read here so that a
        // changed id doesn't switch an account on or off.
        DBMgr::Statement enabled =
            PrepareFor("SELECT enabled FROM online_accounts WHERE account = ?", Account(recNum));
        const bool isEnabled = enabled.Next() && enabled.GetInt(0) != 0;
        // Ends the read before the same row is written.
        enabled.Reset();
        if (!OVBWriteAccount(Account(recNum), &record, isEnabled)) return false;
    }
    return transaction.Commit().Succeeded();
}

// Last means the highest record number, not the latest edit. Empty when no account names a bank.
std::string OVBGetLastBankName() {
    DBMgr::Statement row =
        Prepare("SELECT bank FROM online_accounts WHERE bank <> '' ORDER BY account DESC LIMIT 1");
    return row.Next() ? row.GetText(0) : std::string();
}

// As with the two checks below, anything but 0 refuses. With two accounts at the bank and "12"
// stored, "13" is refused and "12" passes.
int OVOLValidateTaxID(const char* id, const char* bank) {
    // An account that is alone there can change its id.
    return GetAccountsAt(bank).size() > 1 && OVBGetCurrentSSN(bank) != id;
}

// strspn counts the leading digits: "12345678X" is nine long but gives 8, so it is refused.
int OVOLValidateRoutingNum(const char* number, bool, const char*) {
    constexpr std::size_t digits = 9;
    return std::strlen(number) != digits || std::strspn(number, "0123456789") != digits;
}

// An empty number is refused. `message` may be null, and is left alone when the number passes.
int OVOLValidateAccountNum(const char* number, const char*, bool, bool, long* message) {
    constexpr long asTheBankGivesIt = 685;
    bool isSound = *number != 0;
    for (const char* letter = number; *letter; ++letter) {
        // isalnum is undefined for negative values, which a plain char can have beyond ASCII.
        isSound = isSound && (std::isalnum(static_cast<unsigned char>(*letter)) || *letter == '-' ||
                              *letter == ' ');
    }
    if (!isSound && message) *message = asTheBankGivesIt;
    return !isSound;
}

// Switches off what the bank doesn't do for this type and answers whether that changed anything.
// If the bank has only downloads for it, 1 and 1 become 1 and 0, and the answer is true; 1 and 0
// stay, and it is false.
bool OVBValidateAccntTypeForSvcs(OVBAccountType type, std::uint8_t& banking, std::uint8_t& billPmt,
                                 const char* bank) {
    const std::uint8_t before[] = {banking, billPmt};
    if (!BankHandlesAccountType(bank, statementDownloads, type)) banking = 0;
    if (!BankHandlesAccountType(bank, billPayments, type)) billPmt = 0;
    return banking != before[0] || billPmt != before[1];
}

namespace {

// The contexts for which this process holds the lock. It has the lock exactly while the set isn't
// empty, which the functions below keep true.
std::set<OLBLockMgr::Context>& Held() {
    static std::set<OLBLockMgr::Context> held;
    return held;
}
constexpr DBMgr::LockKey onlineLock{DBMgr::LockKind::feature, OLBLockMgr::accounts};

}  // namespace

bool OLBLockMgr::IsLocked() { return !Held().empty(); }
bool OLBLockMgr::IsLockedForContext(Context context) { return Held().contains(context); }

// Takes the lock for the first context only. While another one holds it, a new context gets false
// and has to join through OLBLockContext; one that is already in gets true again.
bool OLBLockMgr::LockForContext(Context context, int) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!IsLocked() && file && file->GetLocks().Acquire(onlineLock, nullptr)) {
        Held().insert(context);
    }
    return IsLockedForContext(context);
}

void OLBLockContext(OLBLockMgr::Context context) {
    if (OLBLockMgr::IsLocked()) Held().insert(context);
}

// The lock goes back with the last context: if A locks and B joins, A's unlocking leaves it with
// B. A context that isn't in the set changes nothing, so unlocking twice does no harm.
void OLBLockMgr::UnlockContext(Context context) {
    if (Held().erase(context) == 0 || IsLocked()) return;
    if (IDBManager* file = DBMgr::DBManager::GetActiveFileMgr())
        file->GetLocks().Release(onlineLock);
}

// Empties only these two columns; numbers, services and `enabled` stay, and listeners aren't told.
void OVBClearTokenOnDeactivate(const ElementRef& account) {
    PrepareFor("UPDATE online_accounts SET code = 0, text = '' WHERE account = ?", account)
        .RunInTransaction();
}

// Only `isOffer` matters: a mere offer passes in silence, a person's own request gets the message.
void OLSignUpOnlineBanking(bool, bool, int, int, bool isOffer) {
    constexpr int noService = 959;
    if (!isOffer) OVInfoMsgO(noService);
}

void CNotifyOnlineBankingDataChange::NotifyAll() const {
    // The qualification is needed, since the plain name would mean this member, which takes no
    // argument.
    CNotify<CNotifyOnlineBankingDataChange>::NotifyAll(*this);
}

// A bank with several accounts counts once. `enabled` isn't asked, so accounts that are switched
// off count too.
int GetNumBanksWithOnlineAccnts() {
    DBMgr::Statement count = Prepare(
        "SELECT COUNT(DISTINCT bank) FROM online_accounts WHERE banking != 0 OR bill_payment != 0");
    return count.Next() ? static_cast<int>(count.GetInt(0)) : 0;
}
