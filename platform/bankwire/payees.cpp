/*
 * Stores the company's online payees, one row for each name, and the payments made to them, both
 * found by the name's record number. The functions that write, delete or merge payees also empty
 * the cache of payee marks, so that it can't go on giving the old answer. Functions that return a
 * status leave a failure to their caller, while those that belong to a larger transaction run
 * inside it and report nothing themselves.
 */
#include "platform/bankwire/payees.h"

#include "platform/bankwire/payee_cache.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/toolbench/stored_values.h"

namespace {

const DBMgr::TableDefinition payees([](DBMgr::Database& database) {
    return database.MakeTable(
        "online_payees",
        "name_id INTEGER PRIMARY KEY, bank_id BIGINT NOT NULL, payee_id TEXT NOT NULL",
        {{"standard_merchant", numberSqlType}, {"to_send", numberSqlType}});
});
const DBMgr::TableDefinition payments(
    "CREATE TABLE IF NOT EXISTS online_payments (id INTEGER PRIMARY KEY, name_id INTEGER NOT NULL,"
    " sent INTEGER NOT NULL)");

}  // namespace

bool ReadPayee(const ElementRef& name, PayeeTag* payee) {
    DBMgr::Statement row = DBMgr::Prepare(
        "SELECT bank_id, payee_id, standard_merchant, to_send FROM online_payees WHERE name_id = ?",
        {name.GetRecNum()});
    // A missing row and a failed read look the same here, and `payee` is left as it was. Callers
    // that only want to know whether there is one pass null.
    if (!row.Next()) return false;
    if (payee) {
        payee->bankID = static_cast<std::uint32_t>(row.GetInt(0));
        row.GetText(1, payee->id, sizeof payee->id);
        payee->isStandardMerchant = row.GetInt(2) != 0;
        payee->isToBeSent = row.GetInt(3) != 0;
    }
    return true;
}

bool IsPayeeOnline(const ElementRef& name) {
    DBMgr::Statement row =
        DBMgr::Prepare("SELECT 1 FROM online_payees WHERE name_id = ?", {name.GetRecNum()});
    // A failed read counts as a payee, so that nobody takes a name for free because of an error.
    return row.Next() || row.GetStatus().Failed();
}

Util::Status WritePayee(const ElementRef& name, const PayeeTag& payee) {
    RefreshZazudPayeeCache();
    // The name is the primary key, so writing a payee again replaces its values instead of adding
    // a second row.
    DBMgr::Statement write = DBMgr::Prepare(
        "INSERT INTO online_payees (name_id, bank_id, standard_merchant, to_send, payee_id)"
        " VALUES (?, ?, ?, ?, ?) ON CONFLICT (name_id) DO UPDATE SET bank_id = excluded.bank_id,"
        " standard_merchant = excluded.standard_merchant, to_send = excluded.to_send,"
        " payee_id = excluded.payee_id",
        {name.GetRecNum(), payee.bankID, payee.isStandardMerchant, payee.isToBeSent});
    // The id is the last column of the INSERT, which makes it the fifth parameter, after the four
    // in the list.
    write.BindText(5, payee.id);
    return write.Run();
}

bool OnlinePayeeIsValid(const PayeeDetails& details) {
    constexpr int payeeIsIncomplete = 2823;
    if (!details.address.empty() && !details.phone.empty()) return true;
    OVWarnMsgO(payeeIsIncomplete);
    return false;
}

Util::Status AddPaymentForPayee(const ElementRef& name, bool isSent) {
    return DBMgr::Prepare("INSERT INTO online_payments (name_id, sent) VALUES (?, ?)",
                          {name.GetRecNum(), isSent})
        .Run();
}

bool AnyPaymentsForPayee(const ElementRef& name, int kind) {
    DBMgr::Statement found =
        DBMgr::Prepare("SELECT 1 FROM online_payments WHERE name_id = ? AND sent <= ?",
                       {name.GetRecNum(), kind != unsentPayments});
    // For `unsentPayments` the bound is 0 and only rows with sent = 0 match; for `pendingPayments`
    // it is 1, which takes in both sent and unsent ones.
    return found.Next() || found.GetStatus().Failed();
}

void UpdatePayee(const ElementRef& name) {
    DBMgr::Prepare("UPDATE online_payees SET to_send = 1 WHERE name_id = ?", {name.GetRecNum()})
        .RunInTransaction();
}

void DeletePayee(const ElementRef& name) {
    RefreshZazudPayeeCache();
    for (const char* sql : {"DELETE FROM online_payees WHERE name_id = ?",
                            "DELETE FROM online_payments WHERE name_id = ?"}) {
        DBMgr::Prepare(sql, {name.GetRecNum()}).RunInTransaction();
    }
}

void MergePayee(const ElementRef& merged, const ElementRef& survivor) {
    RefreshZazudPayeeCache();
    // When the survivor has a row already, the new key would clash: OR IGNORE then skips the first
    // update and the survivor's row stays unchanged. The payments move in either case.
    for (const char* sql :
         {"UPDATE OR IGNORE online_payees SET name_id = ?, to_send = 1 WHERE name_id = ?",
          "UPDATE online_payments SET name_id = ? WHERE name_id = ?"}) {
        DBMgr::Prepare(sql, {survivor.GetRecNum(), merged.GetRecNum()}).RunInTransaction();
    }
}
