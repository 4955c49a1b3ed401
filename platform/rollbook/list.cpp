#include "platform/rollbook/list.h"

#include <algorithm>
#include <cstring>

#include "platform/rollbook/list_cache.h"

namespace {

using namespace OvEnumerations;

// What the engine calls each list, and the table of the company file that holds its records.
constexpr struct {
    EdListTypeType type;
    const char* name;
    const char* table;
} engineNames[] = {
    {EL_ACCNT, "Accounts", "accounts"},
    {EL_NAME, "Names", "names"},
    {EL_ITEM, "Items", "items"},
    {EL_CLASS, "Classes", "classes"},
    {EL_TERM, "Terms", "terms"},
    {EL_SHIP, "ShipMethods", "ship_methods"},
    {EL_CUSTOMER_TYPE, "CustomerTypes", "customer_types"},
    {EL_VENDOR_TYPE, "VendorTypes", "vendor_types"},
    {EL_MEMO, "CustomerMessages", "customer_messages"},
    {EL_PAYMETH, "PaymentMethods", "payment_methods"},
    {EL_MTRANS, "MemorizedTransactions", "memorized_transactions"},
    {EL_MEMRPT, "MemorizedReports", "memorized_reports"},
    {EL_CUSTOM_STYLE, "Templates", "templates"},
    {EL_PAYITEM, "PayrollItems", "payroll_items"},
    {EL_TODO, "ToDos", "to_dos"},
    {EL_SALES_REP, "SalesReps", "sales_reps"},
    {EL_PRICE_LEVEL, "PriceLevels", "price_levels"},
    {EL_SALES_TAX_CODE, "SalesTaxCodes", "sales_tax_codes"},
    {EL_ATTRIBUTE_DEF, "CustomFields", "custom_fields"},
    {EL_VEHICLE, "Vehicles", "vehicles"},
    {EL_WORKERS_COMP_CODE, "WorkersCompCodes", "workers_comp_codes"},
    {EL_BILLING_RATE_LEVEL, "BillingRateLevels", "billing_rate_levels"},
    {EL_PAYMENT_TEMPLATE, "PaymentTemplates", "payment_templates"},
    {EL_UNIT, "Units", "units"},
    {EL_PAY_SCHEDULE, "PaySchedules", "pay_schedules"},
    {EL_CURRENCY, "Currencies", "currencies"},
    {EL_EXCHANGE_RATE_HISTORY, "ExchangeRates", "exchange_rates"},
    {EL_LIST_REVIEW, "ListReview", "list_review"},
    {EL_SITE, "Sites", "sites"},
    {EL_ITEM_SITE, "ItemSites", "item_sites"},
    {EL_PRICE_RULE, "PriceRules", "price_rules"},
    {EL_CATEGORY, "ItemCategories", "item_categories"},
};

std::vector<EdListTag*>& Lists() {
    static std::vector<EdListTag*> lists;
    return lists;
}

const char* TableOf(const EdListTag& list) {
    if (!list.m_info || list.m_info->begin() == list.m_info->end()) return nullptr;
    for (const auto& known : engineNames) {
        if (known.type == list.m_type) return known.table;
    }
    return nullptr;
}

}  // namespace

EdListTag::EdListTag(EdListTypeType type, short views, short id, short rowSize, short nameLength,
                     const DataListInfo* info, short records, Compare unused, Compare viewOrder,
                     Compare nameOrder, Compare numberOrder, Compare qualifiedOrder,
                     Procedure procedure)
    : m_type(type),
      m_views(views),
      m_id(id),
      m_rowSize(rowSize),
      m_nameLength(nameLength),
      m_records(records),
      m_info(info),
      m_orders{unused, viewOrder, nameOrder, numberOrder, qualifiedOrder},
      m_procedure(procedure) {
    Lists().push_back(this);
}

EdListTag::~EdListTag() { std::erase(Lists(), this); }

Util::Status EdListTag::LoadCache(IDBManager& file) {
    m_cache = std::make_unique<ListCache>(*this, file, TableOf(*this));
    return m_cache->Load();
}

void EdListTag::DropCache() { m_cache.reset(); }

int EdListTag::GetFileCount() { return m_cache ? m_cache->GetFileCount() : 0; }
int EdListTag::GetTotUsed() { return m_cache ? m_cache->GetTotUsed() : 0; }

unsigned char* EdListTag::GetRow(int recNum) {
    if (m_cache) {
        return m_cache->GetRow(recNum > 0 && recNum <= m_cache->GetFileCount() ? recNum : 0);
    }
    // Without a company file every element is an empty one.
    alignas(8) static unsigned char noRow[8192];
    return noRow;
}

ListIndex EdListTag::GetIndex(EdListIndexKind kind) {
    return m_cache ? m_cache->GetIndex(kind) : std::make_shared<const std::vector<int>>();
}

int EdListListHowMany() { return static_cast<int>(Lists().size()); }

EdListTag* EdListListGetEdList(int number) {
    return number >= 1 && number <= EdListListHowMany() ? Lists()[number - 1] : nullptr;
}

EdListTag* EdListTypeToList(int type) {
    for (EdListTag* list : Lists()) {
        if (list->m_type == type) return list;
    }
    return nullptr;
}

int EdListListGetID(const char* name) {
    for (const auto& known : engineNames) {
        if (std::strcmp(known.name, name) == 0) {
            return EdListListGetIDFromList(EdListTypeToList(known.type));
        }
    }
    return 0;
}

int EdListListGetIDFromList(const EdListTag* list) {
    const auto found = std::find(Lists().begin(), Lists().end(), list);
    return found == Lists().end() ? 0 : static_cast<int>(found - Lists().begin()) + 1;
}
