/*
 * Describes how a payroll item is stored, compared, sorted and listed, and carries it through
 * adding and editing. One layout serves both the list description and the comparisons, so a field
 * added there takes part in each. A new item gets its type from the view it is added in, and then
 * the wizard works on it through an edit state. Whether an edit has changed anything is decided
 * against the old data kept by the element.
 */
#include "lists/payroll/el_cpitm.h"

#include "lists/accounts/el_caccnt.h"
#include "lists/payroll/el_pitem.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "platform/rollbook/sub_table.h"
#include "platform/rollbook/unique_id.h"

template class RefCountedRecord<PayItemType>;
template class ListElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;
template struct ElementClass<CCPayItem>;

namespace {

using namespace OvEnumerations;
using Record = PayItemType;
using Row = PayItemRow;
using Engine = EngineColumns<Record>;

// Offset of the packed bits in the row, taken to start right after quantityIsHrs; a member put
// between them would shift every InRowBits column. The masks below occupy bits 0, 13, 14, 16 to
// 23, 24, 29 and 30, so another column needs a free bit.
constexpr std::size_t flags = offsetof(Row, quantityIsHrs) + sizeof(Row::quantityIsHrs);

// clang-format off
constexpr SubTable taxes("payroll_item_taxes", "payroll_item_id",
    SUB_COLUMN(AffectedTax, tax, "tax_id").Names(EL_PAYITEM));

// COLUMN entries carry a stored name, while MEMBER entries have none. The affected taxes are rows
// of a table of their own, tied to the item by payroll_item_id. In the row, special has eight
// bits, which hold 0 to 255.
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
    MEMBER(edit).State(),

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

}  // namespace

constinit const DataListInfo payItemInfo(layout);

// Compares field by field through the layout, so the marks there, such as Uncompared, decide what
// counts.
bool PayItemType::operator==(const PayItemType& other) const {
    return payItemInfo.AreEqual(this, &other);
}

// A special record gets a limit of 0; a null item gets the limit of the whole list.
int CCPayItem::GetMaxNumOfRecs(const CAbstractEdListElement* item) {
    return item && item->IsSpecialRecord() ? 0
                                           : EdListGetListMaxRecsFromSeedbank(GetPayItemListPtr());
}

// View 0 takes in every item. Other views are one above the type they show, so view 3 is matched
// against the type with value 2.
bool CCPayItem::CompareView(short view) const {
    return view == 0 ||
           DoPayItemTypesMatch(GetPayItemType(), static_cast<PayItemTypeType>(view - 1));
}

// The wizard knows that a new item's type field holds its view.
bool CCPayItem::SetupOrvaAdd(char* text, short view, std::int64_t, EdListAddNewMiscData*) {
    // The name's last byte is left for the terminator. The type is set only once the setup has
    // succeeded, and a failure of either step makes the whole call false.
    return SmallList::SetupOrvaAdd(*this, info, text, sizeof(Record::name) - 1, nullptr) &&
           !Result::Failed(SetAbstractType(view));
}

// The next new item starts with the type of the one just saved, read through a temporary element.
// A record number of 0 means there is none to copy from, and the type stays.
void CCPayItem::PrepareForNext(FormWinTag*, int savedRecNum, short) {
    if (savedRecNum) SetPayItemType(CCPayItem(savedRecNum, featurePlain).GetPayItemType());
}

// The caller holds the state as a plain pointer and must hand it back to DestroyEditState, which
// casts it to this same type and deletes it.
void* CCPayItem::InitEditState(std::int64_t) { return new CCPayItemEditStateType(this); }

void CCPayItem::DestroyEditState(void* editState) {
    delete static_cast<CCPayItemEditStateType*>(editState);
}

// View 0 leaves the item's type alone. The edit state lives on the stack, so it is gone once
// CreateWizard returns, and its fields have to be filled in before that call.
void CCPayItem::AddNewItem(short view, FormWinTag* parent) {
    if (view != 0 && view != GetAbstractType()) SetAbstractType(view);
    CCPayItemEditStateType state(this);
    state.presetByCaller = true;
    state.parentWindow = parent;
    state.CreateWizard(view);
}

// A new item counts as dirty even if nobody has typed anything. An existing one without old data
// counts as unchanged, since there is nothing to compare it with.
bool CCPayItem::IsEditDataDirty(void*) {
    if (IsNew()) return true;
    const CAbstractEdListElement* pcOldEdit = GetOldEditData();
    if (!Util::Ops::Verify(pcOldEdit, "(pcOldEdit != 0)")) return false;
    return IsDirty() || DiffersFrom(*pcOldEdit);
}

// If either element has no record loaded, the answer is false, not a difference.
bool CCPayItem::DiffersFrom(const CAbstractEdListElement& other) const {
    const void *own = GetDiskDataPtr(), *others = other.GetDiskDataPtr();
    return own && others && !GetLayout().AreEqual(own, others);
}

// The payroll's own window shows the items too, with a menu of its own.
void CCPayItem::SetPopMenuState(SetMenuStateTag* state, short) {
    constexpr short payrollMenu = 153;
    SetMenuStateTag own = *state;
    if (own.m_menuId == payrollMenu) own.m_menuId = info.menu;
    SmallList::SetPopMenuState(info, own, *this);
}

std::string CCPayItem::GetExportableListID() const {
    return AssembleUniqueID(GetRecNum(), GetTimeStamp());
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

// The order of the Add calls is the order of precedence: items are grouped by the rank of their
// type, and by name within it.
void PayItemViewKey(const CAbstractEdListElement& item, SortKey& key) {
    key.Add(PayItemTypeSortOrder(item.GetAbstractType())).Add(item.GetName());
}

// Here the name leads and the type only settles ties, so two items both named Bonus stand
// together, ordered by the rank of their types.
void PayItemNameKey(const CAbstractEdListElement& item, SortKey& key) {
    key.Add(item.GetName()).Add(PayItemTypeSortOrder(item.GetAbstractType()));
}

// A name length of 31 matches the limit in SetupOrvaAdd if the record's name has 32 bytes.
// Qualified order is the same as view order.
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
    .startUp = StartPayItems,
    .shutDown = ShutDownPayItems,
};
