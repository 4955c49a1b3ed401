#include "platform/choicebook/prefs.h"

#include <algorithm>
#include <charconv>
#include <vector>

#include "platform/basekit/result.h"
#include "platform/filewarden/company_file.h"
#include "platform/toolbench/notify.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS preferences (name TEXT PRIMARY KEY, value TEXT NOT NULL)");

// What was written in a transaction that is rolled back is not in the file.
class RollbackSubscriber : CNotify<DBMgr::CNotifyDataRolledBack> {
    void OnNotify(const DBMgr::CNotifyDataRolledBack* rolledBack) override {
        IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
        if (PrefGetPrefHandleRef() && file && &file->GetDatabase() == rolledBack->m_database)
            PrefsReadAll().LogFailure();
    }
} rollbackSubscriber;

}  // namespace

int PrefsTag::GetNumber(std::string_view name, int initial) const {
    int value = initial;
    if (auto found = m_values.find(name); found != m_values.end()) {
        const std::string& text = found->second;
        std::from_chars(text.data(), text.data() + text.size(), value);
    }
    return value;
}

void PrefsTag::SetText(std::string_view name, const std::string& value) {
    m_values.insert_or_assign(std::string(name), value);
    m_changed.emplace(name);
}

std::span<const std::string> PrefsTag::GetNamesFor(OvEnumerations::EdListTypeType list) {
    using namespace OvEnumerations;
    const auto ofAccounts = [] {
        std::vector<std::string> names(std::begin(accountRoles), std::end(accountRoles));
        for (const char* role : payrollAccountRoles) {
            for (int slot = 0; slot < payrollAccountSlots; ++slot) {
                names.push_back(role + std::to_string(slot));
            }
        }
        return names;
    };
    static const std::map<EdListTypeType, std::vector<std::string>> names{
        {EL_ACCNT, ofAccounts()},
        {EL_SHIP, {"DefaultShipMeth"}},
        {EL_CURRENCY, {"HomeCurrency"}},
        {EL_SALES_TAX_CODE, {"DefaultTaxableCode", "DefaultNontaxableCode"}},
        {EL_CUSTOM_STYLE,
         {"InvoiceStyle", "ProgressInvoiceStyle", "SOInvoiceStyle", "SOsInvoiceStyle",
          "CreditMemoStyle", "CashSaleStyle", "PurchaseOrderStyle", "StatementStyle",
          "EstimateStyle", "FinanceChargeStyle", "SalesOrderStyle", "BuildAssemblyStyle",
          "PaymentReceiptStyle", "BillPaymentStyle", "InvPackingSlipStyle", "SOPackingSlipStyle",
          "SOPickListStyle"}},
    };
    const auto found = names.find(list);
    return found == names.end() ? std::span<const std::string>() : found->second;
}

bool PrefsTag::Names(const ElementRef& element) const {
    return element.IsValid() &&
           std::ranges::any_of(GetNamesFor(element.GetEdListType()), [&](const std::string& name) {
               return GetNumber(name) == element.GetRecNum();
           });
}

void PrefsTag::Replace(const ElementRef& element, const ElementRef& replacement) {
    for (const std::string& name : GetNamesFor(element.GetEdListType())) {
        if (element.IsValid() && GetNumber(name) == element.GetRecNum()) {
            SetElement(name, replacement);
        }
    }
}

PrefsTag*& PrefGetPrefHandleRef() {
    static PrefsTag* current = nullptr;
    return current;
}

Util::Status PrefsReadAll() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return {Result::fail, "No company file is open."};
    PrefsTag read;
    DBMgr::Statement rows = file->GetDatabase().Prepare("SELECT name, value FROM preferences");
    while (rows.Next()) read.m_values.emplace(rows.GetText(0), rows.GetText(1));
    if (rows.GetStatus().Failed()) return rows.GetStatus();

    PrefsTag*& current = PrefGetPrefHandleRef();
    if (!current) {
        current = new PrefsTag(std::move(read));
        return {};
    }
    for (const std::string& name : current->m_changed)
        read.m_values.insert_or_assign(name, current->m_values.at(name));
    read.m_changed = current->m_changed;
    if (!(read == *current)) {
        std::swap(read, *current);
        CNotify<CNotifyDataPrefsChanged>::NotifyAll({&read, current});
    }
    return {};
}

Util::Status PrefsWriteAll(int) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    PrefsTag* current = PrefGetPrefHandleRef();
    if (!file || !current) return {Result::fail, "No company file is open."};

    DBMgr::DMTransactionHelper transaction(file);
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    DBMgr::Statement write = file->GetDatabase().Prepare(
        "INSERT INTO preferences (name, value) VALUES (?, ?) "
        "ON CONFLICT (name) DO UPDATE SET value = excluded.value");
    for (const std::string& name : current->m_changed) {
        write.BindText(1, name);
        write.BindText(2, current->m_values.at(name));
        if (Util::Status written = write.Run(); written.Failed()) return written;
    }
    Util::Status committed = transaction.Commit();
    if (committed.Succeeded()) current->m_changed.clear();
    return committed;
}

Util::Status PrefsChange(const std::function<void(PrefsTag&)>& change) {
    PrefsTag* current = PrefGetPrefHandleRef();
    if (!current) return {Result::fail, "No company file is open."};
    const PrefsTag before = *current;
    change(*current);
    const bool isChanged = !(*current == before);
    const Util::Status written = isChanged ? PrefsWriteAll() : Util::Status();
    if (!isChanged || written.Failed()) {
        *current = before;
    } else {
        CNotify<CNotifyDataPrefsChanged>::NotifyAll({&before, current});
    }
    return written;
}

void PrefsClose() {
    PrefsTag*& current = PrefGetPrefHandleRef();
    delete current;
    current = nullptr;
}
