/*
 * Binds the review record to the list framework. The layout names a table column for each member
 * that is stored, listReviewInfo adds the key columns, and listReviewList at the end hands both to
 * the framework with the order, the procedure and the start and stop functions. Between them stand
 * the overrides of CListReview, which leave most of their work to shared helpers. A new stored
 * field needs a member, a column here and an accessor in the header.
 */
#include "lists/customfields/el_clistreview.h"

#include "lists/customfields/el_listreview_recorder.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_locks.h"

// These are the definitions that the extern template lines of the header promise. Arguments must
// agree in both places, or users of the header fail to link.
template class RefCountedRecord<ListReviewType>;
template class ListElement<CListReview, ListReviewType, ListReviewRow, GetListReviewListPtr>;
template class WindowlessElement<CListReview, ListReviewType, ListReviewRow, GetListReviewListPtr>;

namespace {

using Record = ListReviewType;
using Row = ListReviewRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Deleted(),
    Engine::Hidden(),
    Engine::ToBeDeleted(),
    Engine::Created(),
    Engine::Modified(),

    COLUMN(edlistId, "element_id"),
    COLUMN(edlistType, "list"),
    COLUMN(elementName, "element_name"),
    COLUMN(listElementType, "element_type"),
    COLUMN(accountantReviewedType, "review_state"),
    COLUMN(actionPerformedType, "action_performed"),

    COLUMN(parentId, "parent_id"),
    COLUMN(isActive, "was_active"),
    COLUMN(isNew, "was_new"),
    COLUMN(accountType, "account_type"),
    COLUMN(accountNum, "account_number"),
    COLUMN(taxLineIdNum, "tax_line"),
    COLUMN(itemType, "item_type"),
    COLUMN(cogsAccountId, "cogs_account_id"),
    COLUMN(incomeAccountId, "income_account_id"),
    COLUMN(expenseAccountId, "expense_account_id"),
    COLUMN(assetAccountId, "asset_account_id"),
    COLUMN(salesTaxCodeId, "sales_tax_code_id"),
    COLUMN(unitSetId, "unit_set_id"),
    COLUMN(salesPricePct, "sales_price"),
    COLUMN(purchaseDate, "purchase_date"),
    COLUMN(purchaseCost, "purchase_cost"),
    COLUMN(saleDate, "sale_date"),
    COLUMN(grossSaleAmt, "gross_sale"),
    COLUMN(salesExpenseAmt, "sales_expense"),
    COLUMN(payrollItemType, "payroll_item_type"),
    COLUMN(agencyIdOrTaxAuthority, "agency_id"),
    COLUMN(liabilityAccountId, "liability_account_id"),
    COLUMN(liabilityAccountId2, "second_liability_account_id"),
    COLUMN(defaultRatePct, "default_rate"),
    COLUMN(limitAmt, "limit_amount"),
    COLUMN(taxTrackingType, "tax_tracking_type"),
    COLUMN(paymentSchedule, "payment_schedule"),
    COLUMN(depositFrequency, "deposit_frequency"),
    COLUMN(salesTaxItemId, "sales_tax_item_id"),
    COLUMN(is1099Vendor, "was_1099_vendor"),
    COLUMN(vendorPrefillAct1, "prefill_account_1"),
    COLUMN(vendorPrefillAct2, "prefill_account_2"),
    COLUMN(vendorPrefillAct3, "prefill_account_3"),
    COLUMN(isTaxable, "was_taxable"),
    COLUMN(salesTaxCode, "sales_tax_code"),
    COLUMN(newCodeRate, "new_code_rate"),
    COLUMN(startDateForWCNewCode, "new_code_start"),
    COLUMN(modificationFactor, "modification_factor"),

    COLUMN(mergedToName, "merged_to_name"),
    COLUMN(mergedToType, "merged_to_type"),
    COLUMN(mergedToId, "merged_to_id"),
    COLUMN(notes, "notes"));
// clang-format on

constinit const DataListInfo listReviewInfo(layout, "element_id, list");

}  // namespace

// Assigning a fresh value resets each member to its initializer, so new fields are covered without
// a change here. The count is carried across by hand: a record with count 3 and a name ends with
// count 3 and no name.
void ListReviewType::Clear() {
    const std::int32_t count = transactionCount;
    *this = {};
    transactionCount = count;
}

// Only a null pointer is refused; an empty text passes.
ResultCode CListReview::ValidateName(const char* name) {
    return name ? Result::ok : Result::invalidArgument;
}

// The steps run in order and the first failure ends them, so the namesake is looked for only when
// name and room are in order. A code of the first two steps that isn't a failure is dropped.
ResultCode CListReview::Validate(FormWinTag* form, void*) {
    ResultCode result = SmallList::AskToSave(*this, nullptr);
    if (!Result::Failed(result)) result = SmallList::CheckNameAndRoom(*this);
    if (Result::Failed(result)) return result;
    return SmallList::CheckNamesake(*this, form);
}

bool CListReview::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                          short& focusObject) {
    // The limit is asked about only if the base class has no text for the code.
    constexpr int listIsFull = 84;
    return WindowlessElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
           GetErrorStringForListLimit(code, Strings::refusals, listIsFull, text);
}

void CListReview::SetPopMenuState(SetMenuStateTag* state, short) {
    if (!state->m_skip) SetPopElfReportsMenuState(state, *this, true);
}

bool CListReview::VerifyData(unsigned char*, unsigned char fix, std::uint64_t,
                             UList<VerifyIfcType>* clients) {
    // The answer of VerifyClients is turned round: its true is returned as false.
    return !VerifyClients(clients, verifyRecord, GetList(), fix, GetDiskDataPtr());
}

bool CListReview::AcquireLocks4BothListReviewElementAndList(LockReturnInfoType* info) {
    return EdListLockElementAndList(*this, info);
}

void CListReview::ReleaseLocks4BothListReviewElementAndList() {
    EdListReleaseElementAndList(*this);
}

// The name length of 63 is that of name[64] without its closing zero, so the two change together.
// The row size follows the struct by itself.
constinit const ListDescription listReviewList{
    .type = OvEnumerations::EL_LIST_REVIEW,
    .name = "ListReview",
    .table = "list_review",
    .id = 70,
    .rowSize = sizeof(ListReviewRow),
    .nameLength = 63,
    .records = 200,
    .layout = &listReviewInfo,
    .orders = {.view = ListReviewCompare, .qualified = ListReviewCompare},
    .procedure = ListReviewProc,
    .startUp = StartListReviewRecorder,
    .shutDown = StopListReviewRecorder,
};
