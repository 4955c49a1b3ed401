#include "lists/payroll/el_cpitm.h"

#include "lists/accounts/el_caccnt.h"
#include "lists/payroll/payroll_use.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/sub_table.h"
#include "platform/wageworks/payroll.h"

template class RefCountedRecord<PayItemType>;
template class ListElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;
template class WindowlessElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;
template struct ElementClass<CCPayItem>;

namespace {

using namespace OvEnumerations;
using Record = PayItemType;
using Row = PayItemRow;
using Engine = EngineColumns<Record>;

constexpr std::size_t flags = offsetof(Row, quantityIsHrs) + sizeof(Row::quantityIsHrs);

// clang-format off
constexpr SubTable taxes("payroll_item_taxes", "payroll_item_id",
    SUB_COLUMN(AffectedTax, tax, "tax_id").Names(EL_PAYITEM));

constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    COLUMN(type, "type"),
    COLUMN(special, "special_kind").InRowBits(flags, 0xFF << 16),
    COLUMN(state, "state"),
    COLUMN(locality, "locality"),
    COLUMN(isEmployeeRec, "paid_by_employee").InRowBits(flags, 1 << 24),
    COLUMN(w2Tracking, "w2_tracking"),
    COLUMN(detailType, "detail_type"),

    COLUMN(adjustGross, "adjusts_gross").InRowBits(flags, 1),
    COLUMN(futaCredit, "futa_credit").InRowBits(flags, 1 << 14),
    COLUMN(basedOnQuantity, "based_on_quantity").InRowBits(flags, 1 << 13),
    COLUMN(quantityIsHrs, "quantity_is_hours"),
    COLUMN(overtimeMultiplier, "overtime_multiplier"),
    COLUMN(defaultAmount, "default_amount"),
    COLUMN(limit, "limit_amount"),
    COLUMN(limitType, "limit_type"),
    COLUMN(hadNonAnnualLimit, "had_non_annual_limit"),
    COLUMN(oldRates[0].rate, "old_rate_1"), COLUMN(oldRates[0].sunsetDate, "old_rate_1_until"),
    COLUMN(oldRates[1].rate, "old_rate_2"), COLUMN(oldRates[1].sunsetDate, "old_rate_2_until"),
    COLUMN(oldRates[2].rate, "old_rate_3"), COLUMN(oldRates[2].sunsetDate, "old_rate_3_until"),
    COLUMN(oldRates[3].rate, "old_rate_4"), COLUMN(oldRates[3].sunsetDate, "old_rate_4_until"),
    MEMBER(isRateSetUp).Uncompared(),
    MEMBER(rateSetUpDate).Uncompared(),
    SUB_ROWS(affectedTaxes, taxes).Internal(),

    COLUMN(expenseAccount, "expense_account_id").Names(EL_ACCNT),
    COLUMN(liabilityAccount, "liability_account_id").Names(EL_ACCNT),
    COLUMN(allocateCost, "allocates_cost").InRowBits(flags, 1 << 29),
    COLUMN(balance, "balance"),

    COLUMN(taxAuthority, "agency_id").Names(EL_NAME),
    COLUMN(stateID, "agency_account_number").Secret(),
    COLUMN(paymentTemplate, "payment_template_id").Names(EL_PAYMENT_TEMPLATE),
    COLUMN(depositFrequency, "deposit_frequency"),
    COLUMN(paymentSchedule, "payment_schedule"),
    COLUMN(paymentScheduleNum, "payment_schedule_number"),
    COLUMN(paymentScheduleDate, "payment_schedule_date"),

    COLUMN(payrollServiceID, "service_number"),
    COLUMN(toSend, "to_send").InRowBits(flags, 1 << 30),

    COLUMN(keptShort, "kept_short"),
    COLUMN(keptFlag, "kept_flag"),
    COLUMN(keptServiceFlag, "kept_service_flag"),
    COLUMN(keptNumber, "kept_number"),
    COLUMN(keptTexts, "kept_text"),
    COLUMN(keptLongText, "kept_long_text"),
    COLUMN(keptAmounts, "kept_amount"));
// clang-format on

constexpr PayrollUse use = {.neededWarning = 2,
                            .employeeWarning = 22,
                            .transactions = {.hideMessage = 15025,
                                             .hideAction = 25,
                                             .inactiveMessage = 15012,
                                             .inactiveAction = 12,
                                             .help = "HAP_LIST_PAY_ITEM_USED_IN_TRANS"},
                            .hideHelp = "HAP_LIST_HIDE_INACTIVE_PAYROLL_ITEMS"};

}  // namespace

constinit const DataListInfo payItemInfo(layout);

int CCPayItem::GetMaxNumOfRecs(const CAbstractEdListElement* item) {
    return item && item->IsSpecialRecord() ? 0
                                           : EdListGetListMaxRecsFromSeedbank(GetPayItemListPtr());
}

bool CCPayItem::CompareView(short view) const {
    return view == 0 ||
           DoPayItemTypesMatch(GetPayItemType(), static_cast<PayItemTypeType>(view - 1));
}

bool CCPayItem::SetupOrvaAdd(char* text, short type, std::int64_t context,
                             EdListAddNewMiscData* extra) {
    return WindowlessElement::SetupOrvaAdd(text, type, context, extra) &&
           !Result::Failed(SetAbstractType(type));
}

void CCPayItem::PrepareForNext(FormWinTag*, int savedRecNum, short) {
    if (savedRecNum) SetPayItemType(CCPayItem(savedRecNum, featurePlain).GetPayItemType());
}

bool CCPayItem::InUse(unsigned char showMessages) {
    return IsUsedInPayroll(*this, use, IsSpecialUnique(GetSpecial()), showMessages);
}

// No item affects a tax that is gone.
bool CCPayItem::Delete() {
    std::vector<int> affecting;
    if (!Succeeded(GetNaming(*GetList(), *this, affecting))) return false;
    for (const int recNum : affecting) {
        CCPayItem item(recNum, featurePlain);
        std::vector<int> rest = item.GetAffectedTaxes();
        std::erase(rest, GetRecNum());
        if (Result::Failed(item.InternalSetAffectedTaxes(rest)) ||
            !item.WriteToDisk(writeInternalFields)) {
            return false;
        }
    }
    return WindowlessElement::Delete();
}

void CCPayItem::DumpData(const char* file) {
    ElementDump("PayrollItemObject")
        .Tag("Name", GetName())
        .Tag("RecNum", GetRecNum())
        .State(*this)
        .Tag("Type", GetPayItemType())
        .Reference("ExpenseAccntRef", GetExpenseAccount())
        .AppendTo(file);
}

void PayItemViewKey(const CAbstractEdListElement& item, SortKey& key) {
    key.Add(PayItemTypeSortOrder(item.GetAbstractType())).Add(item.GetName());
}

std::int64_t PayItemProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                         std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CCPayItem>({list, view, message, lData1, lData2, lData3});
}

bool OVPayAccntInUse(const CAccnt& account, unsigned char* showMessages) {
    constexpr short accountInUse = 43;
    if (!AnyNaming<CCPayItem>(account, [](const CCPayItem&) { return true; })) return false;
    if (*showMessages && !PayrollIsIntegrated()) {
        WarnOfPayroll(accountInUse);
        *showMessages = false;
    }
    return true;
}

constinit const ListDescription payItemList{
    .type = EL_PAYITEM,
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
