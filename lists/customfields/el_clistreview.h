// The list review: a log of changes to accounts, items and payroll items, in which an accountant
// sees the former values beside today's and marks what has been looked at.
#pragma once

#include "frame/registry.h"
#include "frame/windowless_list.h"
#include "lists/customfields/el_clistreview_record.h"

using RefCountedListReviewType = RefCountedRecord<ListReviewType>;

// One record of the review, seen as a list element. The accessors below reach the members of
// ListReviewType, and the screens compare what they return with the live account, item or payroll
// item.
class CListReview
    : public WindowlessElement<CListReview, ListReviewType, ListReviewRow, GetListReviewListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    // This is text and not an expression, so the compiler won't notice when the name in it goes
    // stale.
    static constexpr char holderCheck[] = "m_pListReview != 0";
    // Defined in el_listreview.cpp, beside the list procedure that uses it.
    static const SmallListInfo info;

    // A text that is too long is cut.
    LIST_PLAIN_FIELD(EdlistId, edlistId);
    // Needed together with the id, since record numbers count within a list: account 12 and item
    // 12 are different elements.
    LIST_PLAIN_FIELD(EdlistType, edlistType);
    // Holds 63 characters at most, so a long qualified name may lack its end. Whoever compares it
    // with a live name must allow for that.
    LIST_PLAIN_FIELD(ElementName, elementName);
    // Its meaning depends on EdlistType: the same number names one type for an account and another
    // for an item.
    LIST_PLAIN_FIELD(ListElementType, listElementType);
    // Only 99 counts as reviewed and is shown as "R"; 1 is still waiting.
    LIST_PLAIN_FIELD(AccountantReviewedType, accountantReviewedType);
    LIST_PLAIN_FIELD(ActionPerformedType, actionPerformedType);

    // From here on stand former values. One that wasn't recorded holds a marker, or is blank if it
    // is an amount, and must be tested for that before it is shown.
    LIST_PLAIN_FIELD(ParentId, parentId);
    // Not a truth value: inactive is 2, which a plain test would take for true, just like the 1 of
    // active.
    LIST_PLAIN_FIELD(IsActive, isActive);
    LIST_PLAIN_FIELD(IsNew, isNew);
    LIST_PLAIN_FIELD(AccountType, accountType);
    LIST_PLAIN_FIELD(AccountNum, accountNum);
    LIST_PLAIN_FIELD(TaxLineIdNum, taxLineIdNum);
    LIST_PLAIN_FIELD(ItemType, itemType);
    LIST_PLAIN_FIELD(CogsAccountId, cogsAccountId);
    LIST_PLAIN_FIELD(IncomeAccountId, incomeAccountId);
    LIST_PLAIN_FIELD(ExpenseAccountId, expenseAccountId);
    // Compared with the posting account of a fixed asset, but with the inventory account of any
    // other item.
    LIST_PLAIN_FIELD(AssetAccountId, assetAccountId);
    LIST_PLAIN_FIELD(SalesTaxCodeId, salesTaxCodeId);
    LIST_PLAIN_FIELD(UnitSetId, unitSetId);
    LIST_PLAIN_FIELD(SalesPricePct, salesPricePct);
    LIST_PLAIN_FIELD(PurchaseDate, purchaseDate);
    LIST_PLAIN_FIELD(PurchaseCost, purchaseCost);
    LIST_PLAIN_FIELD(SaleDate, saleDate);
    LIST_PLAIN_FIELD(GrossSaleAmt, grossSaleAmt);
    LIST_PLAIN_FIELD(SalesExpenseAmt, salesExpenseAmt);
    LIST_PLAIN_FIELD(PayrollItemType, payrollItemType);
    // For an item this is set against its tax agency, for a payroll item against its tax
    // authority.
    LIST_PLAIN_FIELD(AgencyIdOrTaxAuthority, agencyIdOrTaxAuthority);
    LIST_PLAIN_FIELD(LiabilityAccountId, liabilityAccountId);
    LIST_PLAIN_FIELD(LiabilityAccountId2, liabilityAccountId2);
    LIST_PLAIN_FIELD(DefaultRatePct, defaultRatePct);
    LIST_PLAIN_FIELD(LimitAmt, limitAmt);
    LIST_PLAIN_FIELD(TaxTrackingType, taxTrackingType);
    LIST_PLAIN_FIELD(PaymentSchedule, paymentSchedule);
    LIST_PLAIN_FIELD(DepositFrequency, depositFrequency);
    LIST_PLAIN_FIELD(SalesTaxItemId, salesTaxItemId);
    LIST_PLAIN_FIELD(Is1099Vendor, is1099Vendor);
    LIST_PLAIN_FIELD(VendorPrefillAct1, vendorPrefillAct1);
    LIST_PLAIN_FIELD(VendorPrefillAct2, vendorPrefillAct2);
    LIST_PLAIN_FIELD(VendorPrefillAct3, vendorPrefillAct3);
    LIST_PLAIN_FIELD(IsTaxable, isTaxable);
    // The code's text, three characters at most; SalesTaxCodeId is the record number.
    LIST_PLAIN_FIELD(SalesTaxCode, salesTaxCode);
    LIST_PLAIN_FIELD(NewCodeRate, newCodeRate);
    LIST_PLAIN_FIELD(StartDateForWCNewCode, startDateForWCNewCode);
    LIST_PLAIN_FIELD(ModificationFactor, modificationFactor);

    LIST_PLAIN_FIELD(MergedToName, mergedToName);
    LIST_PLAIN_FIELD(MergedToType, mergedToType);
    LIST_PLAIN_FIELD(MergedToId, mergedToId);
    LIST_PLAIN_FIELD(Notes, notes);

    ResultCode ValidateName(const char* name) override;
    // Names are kept here as they were written elsewhere.
    ResultCode SetDataBeforeValidate() override { return Result::ok; }
    ResultCode Validate(FormWinTag* form, void* editState) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    bool VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;

    // The element's write lock and the lock of the whole list: both or neither.
    virtual bool AcquireLocks4BothListReviewElementAndList(LockReturnInfoType* info);
    virtual void ReleaseLocks4BothListReviewElementAndList();
};

// The view and the qualified order both use this, so records sort by their own name and not by
// that of the element.
inline constexpr ListOrder ListReviewCompare = CompareByName;
// ListProcedure is a function type, so this declares a function whose parameters must match the
// definition in el_listreview.cpp.
ListProcedure ListReviewProc;

extern template class RefCountedRecord<ListReviewType>;
extern template class ListElement<CListReview, ListReviewType, ListReviewRow, GetListReviewListPtr>;
extern template class WindowlessElement<CListReview, ListReviewType, ListReviewRow,
                                        GetListReviewListPtr>;
