#include "lists/payroll/el_cpitm.h"

#include "lists/accounts/el_caccnt.h"
#include "platform/rollbook/columns.h"
#include "platform/toolbench/name_order.h"
#include "platform/wagedepot/module.h"
#include "platform/wageworks/payroll.h"

template class RefCountedRecord<PayItemType>;
template class ListElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;
template class WindowlessElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;

namespace {

using Record = PayItemType;
using Row = PayItemRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    COLUMN(type, "type"),
    COLUMN(expenseAccount, "expense_account_id").Names(OvEnumerations::EL_ACCNT),
    COLUMN(liabilityAccount, "liability_account_id").Names(OvEnumerations::EL_ACCNT));
// clang-format on

// The place of each type in the list.
int RankOf(const CAbstractEdListElement& item) {
    constexpr PayItemTypeType order[] = {
        PAYITEM_SALARY,
        PAYITEM_HOURLY_WAGE,
        PAYITEM_COMMISSION,
        PAYITEM_BONUS,
        PAYITEM_ADDITION,
        PAYITEM_DEDUCTION,
        PAYITEM_COMPANY_CONTRIBUTION,
        PAYITEM_FEDERAL_TAX,
        PAYITEM_STATE_WITHHOLDING,
        PAYITEM_STATE_DISABILITY,
        PAYITEM_STATE_UNEMPLOYMENT,
        PAYITEM_OTHER_TAX,
        PAYITEM_DIRECT_DEPOSIT,
    };
    return static_cast<int>(std::ranges::find(order, item.GetAbstractType()) - std::begin(order));
}

}  // namespace

constinit const DataListInfo payItemInfo(layout);

void PayItemViewKey(const CAbstractEdListElement& item, SortKey& key) {
    key.Add(RankOf(item)).Add(item.GetName());
}

std::int64_t PayItemProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                         std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CCPayItem>({list, view, message, lData1, lData2, lData3});
}

bool OVPayAccntInUse(const CAccnt& account, unsigned char* showMessages) {
    constexpr int texts = 10200, accountInUse = 43;
    if (!AnyElement<CCPayItem>(0, [&](const CCPayItem& item) {
            return item.GetExpenseAccount() == account || item.GetLiabilityAccount() == account;
        })) {
        return false;
    }
    if (*showMessages && !PayrollIsIntegrated()) {
        OVWarnMsgO(Util::TString(GetOVPInstance(), texts, accountInUse).c_str());
        *showMessages = false;
    }
    return true;
}

constinit const ListDescription payItemList{
    .type = OvEnumerations::EL_PAYITEM,
    .name = "PayrollItems",
    .table = "payroll_items",
    .id = 16,
    .rowSize = sizeof(PayItemRow),
    .nameLength = 31,
    .records = 200,
    .layout = &payItemInfo,
    .orders = {.view = PayItemViewCompare,
               .name = PayItemNameCompare,
               .qualified = PayItemViewCompare},
    .procedure = PayItemProc,
};
