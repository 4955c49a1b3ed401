#include "platform/bankwire/payees.h"

#include "platform/filewarden/company_file.h"

namespace {

const DBMgr::TableDefinition payees(
    "CREATE TABLE IF NOT EXISTS online_payees (name_id INTEGER PRIMARY KEY,"
    " bank_id BIGINT NOT NULL, payee_id TEXT NOT NULL)");

}  // namespace

bool ReadPayee(const ElementRef& name, PayeeTag* payee) {
    DBMgr::Statement row = DBMgr::Prepare(
        "SELECT bank_id, payee_id FROM online_payees WHERE name_id = ?", {name.GetRecNum()});
    if (!row.Next()) return false;
    if (payee) {
        payee->bankID = static_cast<std::uint32_t>(row.GetInt(0));
        row.GetText(1, payee->id, sizeof payee->id);
    }
    return true;
}

Util::Status WritePayee(const ElementRef& name, const PayeeTag& payee) {
    DBMgr::Statement write = DBMgr::Prepare(
        "INSERT INTO online_payees (name_id, bank_id, payee_id) VALUES (?, ?, ?) ON CONFLICT"
        " (name_id) DO UPDATE SET bank_id = excluded.bank_id, payee_id = excluded.payee_id",
        {name.GetRecNum(), payee.bankID});
    write.BindText(3, payee.id);
    return write.Run();
}
