// What the record of a payroll item has whatever was entered: it follows from the item's type and
// from the tax tables, and is put right whenever the record is read or written.
#include "lists/payroll/el_cpitm_record.h"

#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/pay_item_laws.h"
#include "platform/filewarden/updating.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

namespace {

bool IsLocalTaxOfTables(const PayItemFields& item) {
    return item.type == PAYITEM_OTHER_TAX && item.locality != userDefinedLocality;
}

// The credit is passed as false because Normalize comes here only for state and local taxes.
// Tracking and payer always follow the law, but a name that is already there is kept. Without a
// law nothing changes.
void TakeFromLaw(PayItemFields& item) {
    const TaxLaw* law = FindTaxLaw(GetPayItemTaxLaw(item.type, item.special, item.state,
                                                    item.locality, false, item.isEmployeeRec));
    if (!law) return;
    item.w2Tracking = law->tracking;
    item.isEmployeeRec = law->paidBy == TaxLaw::employee;
    if (!*item.name) StoreText(item.name, law->name.c_str());
}

// Additions and deductions keep what was entered. A commission keeps it only while the data file
// is being updated. For other types, compensation and items paid by the employee get false, a tax
// paid by the company gets true, and the rest keep their setting.
void FixAllocation(PayItemFields& item, CPayItemTypeType type) {
    if (item.type == PAYITEM_COMMISSION) {
        item.allocateCost = item.allocateCost && UpdatingDataFile();
    } else if (!DoPayItemTypesMatch(item.type, PAYITEMS_ADDITION_OR_DEDUCTION)) {
        item.allocateCost =
            !type.IsCompensation() && !item.isEmployeeRec && (type.IsTax() || item.allocateCost);
    }
}

// Shared by FixAccounts and LacksAccount, so that filling in accounts and checking for them follow
// the same rule.
bool NeedsExpenseAccount(const PayItemFields& item) { return !item.isEmployeeRec; }

void FixAccounts(PayItemType& item, CPayItemTypeType type, SpecialActionType action) {
    // An account that is not needed is cleared, a needed one that is empty gets the usual account,
    // and one already chosen stays. The action decides whether a missing usual account may be
    // created.
    const auto fix = [=](std::int32_t& account, bool isNeeded, SpecialAccountTypeType usual) {
        if (!isNeeded) account = 0;
        if (isNeeded && !account) account = CAccnt(usual, action, false, featurePlain).GetRecNum();
    };
    fix(item.expenseAccount, NeedsExpenseAccount(item), SPECIAL_PAYROLL_EXPENSES);
    fix(item.liabilityAccount, type.NeedsLiability(),
        type.IsDirDep() ? SPECIAL_DIRECT_DEPOSITS : SPECIAL_PAYROLL_LIABILITIES);
    // A template keeps its agency also when such an item comes to it.
    const bool hasAgency = type.NeedsLiability() && !type.IsDirDep();
    if (!hasAgency && !item.paymentTemplate) {
        item.taxAuthority = 0;
        item.edit.payee.agency = {};
    }
}

}  // namespace

// Amounts paid by the employee are negative and those paid by the company positive, whatever sign
// comes in: for an employee both 5 and -5 give -5, for a company both give 5. Zero is returned as
// it is.
BalType SignedFor(bool paidByEmployee, const BalType& amount) {
    if (amount.IsZero() || amount.IsNegative() == paidByEmployee) return amount;
    return BalNegate(amount);
}

bool PayItemType::LacksAccount() const {
    return (!expenseAccount && NeedsExpenseAccount(*this)) ||
           (!liabilityAccount && CPayItemTypeType(type, special).NeedsLiability());
}

// The order matters: the payer, state and locality are settled first because the later steps read
// them. With reset, settings start again from the type; without it, what was entered is kept where
// the type allows it.
void PayItemType::Normalize(bool isNew, bool reset, bool force, bool noRateSetUp) {
    const CPayItemTypeType kind(type, special);
    isEmployeeRec = kind.IsPaidByEmployee(isEmployeeRec);
    if (!kind.IsStateRec()) state = STATE_NONE;
    if (type != PAYITEM_OTHER_TAX) locality = 0;

    if (reset) basedOnQuantity = kind.GetBasedOnQuantity();
    if (type == PAYITEM_HOURLY_WAGE || type == PAYITEM_COMMISSION) basedOnQuantity = true;
    if (reset || !DoPayItemTypesMatch(type, PAYITEMS_ADDITION_OR_DEDUCTION)) {
        adjustGross = kind.GetAdjustGross();
    }
    // Comes after the general rules so that the law has the last word on quantity for these taxes.
    if (IsLocalTaxOfTables(*this)) {
        const TaxLaw* law = FindTaxLaw(locality);
        basedOnQuantity = law && law->field != TaxLaw::noField;
    }
    // A tax that the user defined has no law to say how it is tracked, so its tracking is left
    // alone.
    if (isNew && (type != PAYITEM_OTHER_TAX || IsLocalTaxOfTables(*this))) {
        kind.GetTaxTracking(isEmployeeRec, w2Tracking);
    }

    // Without a state there is no law to look up. A reset then leaves an empty item with just its
    // type and payer; otherwise the rest of the record stays untouched, accounts included.
    if (kind.IsStateRec() && state == STATE_NONE) {
        if (!reset) return;
        PayItemFields empty;
        empty.type = type;
        empty.isEmployeeRec = isEmployeeRec;
        empty.defaultAmount = empty.limit = noPayAmount;
        static_cast<PayItemFields&>(*this) = empty;
        return;
    }
    if ((kind.IsStateRec() || IsLocalTaxOfTables(*this)) && (!*name || reset || force || isNew)) {
        TakeFromLaw(*this);
    }

    // The type or place may have changed, so a rate set up before no longer counts, even for the
    // same date. If the setup is skipped here, the first request for an amount or limit does it.
    isRateSetUp = false;
    if (reset && kind.IsTax()) defaultAmount = noPayAmount;
    if (!noRateSetUp) SetupRateAndLimit(GetSystemDate());
    FixAllocation(*this, kind);
    // Reading an item adds no accounts to the books.
    FixAccounts(*this, kind, noRateSetUp ? specialFind : specialCreate);
    if (reset && type == PAYITEM_ADDITION) w2Tracking = W2_COMPENSATION;
}

void PayItemType::SetupRateAndLimit(DateType32 date) {
    // Repeated requests for one date cost no second lookup. For another date both values are
    // worked out again.
    if (isRateSetUp && rateSetUpDate == date) return;
    isRateSetUp = true;
    rateSetUpDate = date;

    const CPayItemTypeType kind(type, special);
    short amountNeed, limitNeed;
    kind.NeedsAmountAndLimit(&amountNeed, &limitNeed);
    const bool hasPlace =
        (!kind.IsStateRec() || state != STATE_NONE) && (type != PAYITEM_OTHER_TAX || locality != 0);
    // The earned income credit is the exception among the employee's items: it is paid out to the
    // employee, so its amounts stay positive.
    const bool isNegative = isEmployeeRec && special != SPECIAL_PAY_EARNED_INCOME_CREDIT;
    // A need of 2 lets a company go without the value.
    const auto missing = [=](short need) {
        return need != 1 && hasPlace ? BalType() : noPayAmount;
    };
    // The lookup works on a copy, so the stored value changes only on a clear answer: a rate from
    // the table replaces it, and one that the table lacks resets it. Other answers leave what was
    // entered.
    const auto ask = [&](auto lookUp, BalType& value) {
        BalType found = value;
        const PayItemRateInfo answer =
            lookUp(type, state, locality, isEmployeeRec, special, futaCredit, &found, date);
        if (answer == RATE_FROM_TABLE) value = found;
        if (answer == RATE_NOT_IN_TABLE) value = noPayAmount;
    };

    if (amountNeed == 0) {
        defaultAmount = noPayAmount;
    } else {
        ask(GetPayItemRateFromTable, defaultAmount);
        // An entered rate of zero is kept, as only one that was never set counts as missing. For
        // the limit below, zero itself counts as missing.
        defaultAmount =
            defaultAmount.IsNeverSet() ? missing(amountNeed) : SignedFor(isNegative, defaultAmount);
    }
    if (limitNeed == 0) {
        limit = noPayAmount;
    } else {
        ask(GetPayItemLimitFromTable, limit);
        limit = limit.IsZero() ? missing(limitNeed) : SignedFor(isNegative, limit);
    }
}

// The template's payee replaces the item's own copy, so a change of agency in the template reaches
// its items when they are read.
void PayItemType::InitAfterRead() {
    Normalize(false, false, false, true);
    if (const auto there = FindPayeeOfTemplate()) SetPayee(*there);
}

// Fields that mean nothing for the type are blanked, so that leftovers in them do not make two
// items of one kind look different. The payer counts for state taxes alone.
PayItemKind PayItemType::GetKind() const {
    const CPayItemTypeType all(type, special);
    const bool isOfState = all.IsStateRec();
    return {.type = type,
            .special = type == PAYITEM_FEDERAL_TAX ? special : SPECIAL_PAY_NONE,
            .state = isOfState ? state : STATE_NONE,
            .isPaidByEmployee = isOfState && all.IsPaidByEmployee(isEmployeeRec),
            .locality = type == PAYITEM_OTHER_TAX ? locality : std::int16_t{}};
}

Payee PayItemType::GetPayee() const { return {taxAuthority, stateID}; }

void PayItemType::SetPayee(const Payee& payee) {
    taxAuthority = payee.agency;
    StoreText(stateID, payee.number.c_str());
}

// Empty without a usable template, in which case InitAfterRead leaves the item's own payee in
// place.
std::optional<Payee> PayItemType::FindPayeeOfTemplate() const {
    const CPaymentTemplate paidBy(paymentTemplate, featurePlain);
    // A blank one was lost: a repair is about to fill it in from the items that it pays.
    const bool isBlank = paidBy.GetPaymentTemplateType() == templateTypeNone && !*paidBy.GetName();
    if (paidBy.IsNotValid() || isBlank) return {};
    return Payee{paidBy.GetVendor().GetRecNum(), paidBy.GetAgencyAccountNumber()};
}
