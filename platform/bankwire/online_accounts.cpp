#include "platform/bankwire/online_accounts.h"

#include <cstring>
#include <optional>

#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"

namespace {

const DBMgr::TableDefinition accounts(
    "CREATE TABLE IF NOT EXISTS online_accounts (account INTEGER PRIMARY KEY, name TEXT NOT NULL,"
    " bank TEXT NOT NULL, routing_number TEXT NOT NULL, account_number TEXT NOT NULL,"
    " tax_id TEXT NOT NULL, type INTEGER NOT NULL, banking INTEGER NOT NULL,"
    " bill_payment INTEGER NOT NULL, code INTEGER NOT NULL, text TEXT NOT NULL,"
    " enabled INTEGER NOT NULL, disabled_by_bank INTEGER NOT NULL DEFAULT 0)");
// What waits between the company and its banks.
const DBMgr::TableDefinition waiting(
    "CREATE TABLE IF NOT EXISTS online_waiting (id INTEGER PRIMARY KEY, account INTEGER NOT NULL,"
    " kind INTEGER NOT NULL)");
const DBMgr::TableDefinition banks(
    "CREATE TABLE IF NOT EXISTS online_banks (id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE,"
    " in_recovery INTEGER NOT NULL DEFAULT 0)");

DBMgr::Statement Prepare(const char* sql) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    return file ? file->GetDatabase().Prepare(sql)
                : DBMgr::Statement(Util::Status(Result::fail, "No company file is open."));
}

DBMgr::Statement PrepareFor(const char* sql, const ElementRef& account) {
    DBMgr::Statement statement = Prepare(sql);
    statement.Bind(1, std::int64_t{account.GetRecNum()});
    return statement;
}

}  // namespace

bool OVBReadAccount(const ElementRef& account, OVBAccntTag* record) {
    DBMgr::Statement row = PrepareFor(
        "SELECT name, bank, routing_number, account_number, tax_id, type, banking, bill_payment,"
        " code, text FROM online_accounts WHERE account = ?",
        account);
    if (!row.Next()) return false;
    if (!record) return true;
    *record = {};
    int column = 0;
    const auto text = [&](auto& place) { row.GetText(column++, place, sizeof place); };
    text(record->name);
    text(record->bankName);
    text(record->routingNum);
    text(record->accntNum);
    text(record->taxID);
    record->type = static_cast<OVBAccountType>(row.GetInt(column++));
    record->banking = static_cast<std::uint8_t>(row.GetInt(column++));
    record->billPmt = static_cast<std::uint8_t>(row.GetInt(column++));
    record->code = static_cast<std::uint16_t>(row.GetInt(column++));
    text(record->text);
    return true;
}

bool OVBWriteAccount(const ElementRef& account, const OVBAccntTag* record, bool enabled) {
    DBMgr::Statement write = PrepareFor(
        "INSERT INTO online_accounts (account, name, bank, routing_number, account_number, tax_id,"
        " type, banking, bill_payment, code, text, enabled) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?,"
        " ?, ?) ON CONFLICT (account) DO UPDATE SET name = excluded.name, bank = excluded.bank,"
        " routing_number = excluded.routing_number, account_number = excluded.account_number,"
        " tax_id = excluded.tax_id, type = excluded.type, banking = excluded.banking,"
        " bill_payment = excluded.bill_payment, code = excluded.code, text = excluded.text,"
        " enabled = excluded.enabled",
        account);
    int parameter = 2;
    for (const char* text :
         {record->name, record->bankName, record->routingNum, record->accntNum, record->taxID}) {
        write.BindText(parameter++, text);
    }
    for (const std::int64_t number : {std::int64_t{record->type}, std::int64_t{record->banking},
                                      std::int64_t{record->billPmt}, std::int64_t{record->code}}) {
        write.Bind(parameter++, number);
    }
    write.BindText(parameter++, record->text);
    write.Bind(parameter, std::int64_t{enabled});
    return write.Run().Succeeded();
}

void OVBDeleteAccount(const ElementRef& account) {
    PrepareFor("DELETE FROM online_accounts WHERE account = ?", account).Run();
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

bool OVBAnyEmailForAccnt(const ElementRef& account, int kinds) {
    DBMgr::Statement found =
        PrepareFor("SELECT 1 FROM online_waiting WHERE account = ? AND kind & ? <> 0", account);
    found.Bind(2, std::int64_t{kinds});
    return found.Next();
}

std::uint32_t GetPersistantID(const char* bankName) {
    if (!*bankName) return 0;
    DBMgr::Statement row = Prepare(
        "INSERT INTO online_banks (name) VALUES (?) ON CONFLICT (name) DO UPDATE SET name = name"
        " RETURNING id");
    row.BindText(1, bankName);
    const std::uint32_t id = row.Next() ? static_cast<std::uint32_t>(row.GetInt(0)) : 0;
    row.Run();
    return id;
}

bool PersistantIDToBankName(std::uint32_t id, char (&name)[65]) {
    std::memset(name, 0, sizeof name);
    DBMgr::Statement row = Prepare("SELECT name FROM online_banks WHERE id = ?");
    row.Bind(1, std::int64_t{id});
    if (!row.Next()) return false;
    row.GetText(0, name, sizeof name);
    return true;
}

namespace {

std::optional<OLBLockMgr::Context>& Held() {
    static std::optional<OLBLockMgr::Context> held;
    return held;
}
constexpr DBMgr::LockKey onlineLock{DBMgr::LockKind::feature, OLBLockMgr::accounts};

}  // namespace

bool OLBLockMgr::IsLocked() { return Held().has_value(); }
bool OLBLockMgr::IsLockedForContext(Context context) { return Held() == context; }

bool OLBLockMgr::LockForContext(Context context, int) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (Held() || !file || !file->GetLocks().Acquire(onlineLock, nullptr)) return Held() == context;
    Held() = context;
    return true;
}

void OLBLockMgr::UnlockContext(Context context) {
    if (!IsLockedForContext(context)) return;
    Held().reset();
    if (IDBManager* file = DBMgr::DBManager::GetActiveFileMgr())
        file->GetLocks().Release(onlineLock);
}

int InErrorRecovery(int, std::uint32_t bankId) {
    DBMgr::Statement found = Prepare("SELECT 1 FROM online_banks WHERE id = ? AND in_recovery = 1");
    found.Bind(1, std::int64_t{bankId});
    return found.Next() ? -1 : 0;
}
int InErrorRecovery(bool, const char* bankName) {
    DBMgr::Statement found =
        Prepare("SELECT 1 FROM online_banks WHERE name = ? AND in_recovery = 1");
    found.BindText(1, bankName);
    return found.Next() ? -1 : 0;
}

void OVBClearTokenOnDeactivate(const ElementRef& account) {
    PrepareFor("UPDATE online_accounts SET code = 0, text = '' WHERE account = ?", account).Run();
}

void OLSignUpOnlineBanking(bool, bool, int, int, bool isOffer) {
    constexpr int noService = 959;
    if (!isOffer) OVInfoMsgO(noService);
}
