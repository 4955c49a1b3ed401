// The conversions of payroll data that the application runs once for files of some versions.
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_update.h"
#include "lists/payroll/pay_item_employees.h"
#include "lists/payroll/pay_item_laws.h"
#include "lists/payroll/pay_item_tax_list.h"
#include "platform/choicebook/prefs.h"
#include "platform/hostframe/closed_books.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/notification_switch.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/voucherforms/edit_buffer.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/payroll_transactions.h"

using namespace OvEnumerations;

namespace {

// Answers true in single-user mode. Otherwise the refusal is raised here and the answer is false,
// so callers can simply stop.
bool IsAlone() {
    return Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()") ||
           CCPayItem::Succeeded(Refuse(Refusal::needsFileAlone));
}

// The chain stops at the first failure: no work without a started transaction, and no commit when
// the work answers false.
template <class Work>
bool InOneTransaction(Work work) {
    DBMgr::DMTransactionHelper transaction;
    return CCPayItem::Succeeded(transaction.GetStatus()) && work() &&
           CCPayItem::Succeeded(transaction.Commit());
}

// `convert` answers false for a failure.
template <class Convert>
bool ConvertItems(PayItemTypeType type, Convert convert) {
    return InOneTransaction([&] {
        // AnyElement stops at the first item for which the callback answers true, so the inner
        // negation makes a failed conversion end the walk, and the outer one turns that into
        // false, which prevents the commit.
        return !AnyElement<CCPayItem>(ViewOf(type),
                                      [&](CCPayItem& item) { return !convert(item); });
    });
}

// Lets `change` use the setters under the write lock, and writes the element unless it answers a
// refusal.
template <class Change>
bool Rewrite(CAbstractEdListElement& element, Change change) {
    // The lock has to outlive both the setters and the write, so it is held to the end of the
    // function.
    const ElementWriteLock lock(element);
    if (!lock) return element.Succeeded(ExplainRefusedLock());
    return AllTaken({change()}) && element.WriteToDisk();
}

// Moves the credit's lines to its liability account, and adjusts what is owed by each day's total.
Util::Status MoveCreditLines(const CCPayItem& credit, const CAccnt& oldAccount) {
    constexpr int memo = 241;
    std::map<DateType32, BalType> totals;
    const ClosedBooksAgreement upgrades;
    Util::Status status = ChangeTargs(credit, [&](TargType& line) {
        const MasterType header = line.GetMaster();
        // Lines on another account, memorized transactions and views that are not payroll views
        // stay as they are and add nothing to the totals.
        if (line.GetAccnt() != ElementRef(oldAccount) || header.GetMemorized() ||
            !payrollViews.Test(header.GetViewType())) {
            return false;
        }
        line.SetAccnt(credit.GetLiabilityAccount());
        BalAddPtr(&totals[header.GetDate()], line.GetAmount());
        return true;
    });
    // One adjustment is made per day, in date order because the map is sorted. Lines of 10 and 15
    // on the same day give one adjustment of 25, while 10 and -10 cancel out and give none. After
    // a failure the remaining days are passed over and the failed status is returned.
    for (const auto& [date, amount] : totals) {
        if (status.Failed() || amount.IsZero()) continue;
        CTransaction adjustment(TVIEW_LIABILITYADJUST, new TXNConfirm);
        AddTargetForLiabAdjust(adjustment, credit, credit.GetLiabilityAccount(), amount,
                               Text(Strings::payrollRefusals, memo));
        status = FinishTransForLiabAdjust(adjustment, date, date);
    }
    return status;
}

}  // namespace

// Works through the taxes left pending in PayItemUpdateRest, all in one transaction. An item that
// is no longer in the list counts as done. The pending list is emptied only after the commit, so a
// failure leaves it whole for another attempt.
bool OVPUpdateTaxDependency() {
    auto& pending = PayItemUpdateRest::Get().PendingTaxDependencyList;
    const bool isDone = InOneTransaction([&] {
        return std::ranges::all_of(pending, [](const PayItemUpdateRest::PendingTaxes& taxes) {
            return !EdListHasElement(GetPayItemListPtr(), taxes.item) ||
                   PayItemTaxListHdrType().AddAllTaxes(CCPayItem(taxes.item, featurePlain),
                                                       taxes.mask);
        });
    });
    if (isDone) pending.clear();
    return isDone;
}

// The rate was kept with each employee; the company's is the highest of them.
bool UpdateCompanyRateOtherTaxesTo232() {
    if (!IsAlone() || !Util::Ops::Verify(CTaxTable::GetTaxTable(), "pTaxTable")) return false;
    return ConvertItems(PAYITEM_OTHER_TAX, [](CCPayItem& tax) {
        const TaxLaw* law = FindTaxLaw(tax.GetTaxLaw());
        if (!law || !law->IsCompanySpecific()) return true;
        BalType rate = tax.GetFlatTaxRate();
        bool isRaised = false;
        const auto takeRate = [&](const EmpType& payroll) {
            if (OVPEmpHasBeenReleased(payroll)) return true;
            for (const CEmpLocalPayItem& entry : payroll.localItems) {
                if (entry.payItem != tax.GetRecNum()) continue;
                // A rate that was never set gives way to the first entry found; after that only a
                // higher one replaces it. Starting from an unset rate, entries of 0.5, 0.8 and 0.6
                // leave 0.8.
                if (!rate.IsNeverSet() && rate >= GetLocalItemRate(entry)) continue;
                rate = GetLocalItemRate(entry);
                isRaised = true;
            }
            return false;
        };
        AnyEmployee(takeRate, true);
        // Without a higher rate the tax is not written at all.
        return !isRaised || Rewrite(tax, [&] { return tax.SetDefaultAmount(rate); });
    });
}

bool UpdateIDForFederalPayItems(const char* newID, const char* oldID) {
    // Compared before the mode is checked, so an unchanged number succeeds even in multi-user
    // mode. A null new number is later stored as empty text.
    if (Util::EqualIgnoringCase(newID, oldID)) return true;
    if (MultiUserMode()) {
        Util::Ops::Log(Util::Ops::error,
                       "Can not update id for federal pay items in multi-user mode.");
        return CCPayItem::Succeeded(Refuse(Refusal::needsFileAlone));
    }
    const std::string id = newID ? newID : "";
    return ConvertItems(PAYITEM_FEDERAL_TAX, [&](const CCPayItem& tax) {
        CPaymentTemplate paidBy(tax.GetPaymentTemplate().GetRecNum(), featurePlain);
        // Taxes may share a payment template. Once the first has rewritten it, the others find the
        // number already there and don't write it again. The number it held before is not compared
        // with oldID.
        return paidBy.IsNotValid() || paidBy.GetAgencyAccountNumber() == id ||
               Rewrite(paidBy, [&] { return paidBy.SetAgencyAccountNumber(id.c_str()); });
    });
}

bool UpdateOldCommissionPayItemsTo253() {
    return IsAlone() && ConvertItems(PAYITEM_COMMISSION, [](CCPayItem& item) {
               const auto change = [&] {
                   return FirstRefusal(
                       {item.SetPayItemType(PAYITEM_ADDITION), item.SetBasedOnQuantity(true)});
               };
               // The default taxability is set after Rewrite has stored the new type and released
               // its lock. If it fails, the whole conversion is given up.
               return Rewrite(item, change) && item.SetDefaultTaxability();
           });
}

// Tracking 19 becomes 17, and both become 55 where the locality is 60: an item with 19 and
// locality 60 ends at 55, one with 19 elsewhere at 17. Other values are left alone, so a second
// run changes nothing.
bool UpdatePITTTypes() {
    constexpr W2TrackingTypeType localTax{17}, secondLocalTax{19}, companyPaid{55};
    constexpr short transitTax = 60;
    return IsAlone() && ConvertItems(PAYITEM_OTHER_TAX, [&](CCPayItem& tax) {
               const W2TrackingTypeType old = tax.GetW2Tracking();
               if (old != localTax && old != secondLocalTax) return true;
               const W2TrackingTypeType now =
                   tax.GetLocality() == transitTax ? companyPaid : localTax;
               return now == old || Rewrite(tax, [&] { return tax.SetW2Tracking(now); });
           });
}

bool UpdateConvertWrongSUI() {
    constexpr int old = 23, unemployment = 18;
    constexpr W2TrackingTypeType other{3};
    // Without the tables every state would seem to have no such tax.
    if (!CTaxTable::GetTaxTable()) return false;
    bool isChanged = false;
    // Remembered so that notifications are switched on again only if they were on before.
    const bool wasNotifying = EdListNotificationIsEnabled();
    EdListDisableNotification();
    const bool isDone = ConvertItems(PAYITEM_STATE_UNEMPLOYMENT, [&](CCPayItem& item) {
        // Converts just the employee's items of states whose unemployment tax has no employee
        // side; the others are already right and count as done.
        if (!item.GetIsEmployeeRec() ||
            TaxSides(item.GetPayItemType(), item.GetState()).hasEmployee) {
            return true;
        }
        isChanged = true;
        // The name is put together before the setters run, because one of them clears the state
        // that it contains.
        const std::string name = Text(Strings::payrollLabels, old) +
                                 StateNameFromStateType(item.GetState()) + " " +
                                 Text(Strings::payrollNames, unemployment);
        const auto change = [&] {
            // The braces evaluate the setters from left to right and all of them run, even after a
            // refusal. FirstRefusal then picks the result, and Rewrite doesn't write the item if
            // there was one.
            return FirstRefusal({item.SetUniqueName(name.c_str()),
                                 item.SetPayItemType(PAYITEM_DEDUCTION), item.SetW2Tracking(other),
                                 item.SetState(STATE_NONE), item.SetAdjustGross(true)});
        };
        return Rewrite(item, change) && item.SetDefaultTaxability();
    });
    if (wasNotifying) EdListEnableNotification();
    // The person is told after the commit, and only if an item was changed.
    if (isDone && isChanged) new ConvertedSUIMsg;
    return isDone;
}

void ConvertedSUIMsg::ProcessMsg() {
    constexpr int isDeductionNow = 1668;
    // The message runs later than the conversion, when the file may have been closed.
    if (!DBMgr::DBManager::GetActiveFileMgr()) return;
    OVWarnMsgO(Text(Strings::furtherRefusals, isDeductionNow).c_str());
}

// The remembered account number marks work still to be done: 0 means there is none. It is reset
// after the commit, so a failed run can be repeated from the same number.
bool UpdateAEICTransaction() {
    int& remembered = PayItemUpdateRest::Get().oldAeicAccount;
    CCPayItem credit, withholding;
    credit.FindSpecialPayItem(SPECIAL_PAY_EARNED_INCOME_CREDIT);
    withholding.FindSpecialPayItem(SPECIAL_PAY_FEDERAL_WITHHOLDING);
    if (remembered == 0 || credit.IsNotValid()) return true;
    const CAccnt oldAccount(remembered, featurePlain);
    const auto change = [&] {
        // The former account is kept as the liability account if it is an other current liability;
        // otherwise the payroll liabilities account takes its place. The expense account is
        // cleared.
        return FirstRefusal(
            {withholding.IsValid() ? credit.SetOwnTaxAuthority(withholding.GetTaxAuthority())
                                   : Result::ok,
             credit.SetLiabilityAccount(
                 oldAccount.GetType() == ACCNT_OTHER_CURRENT_LIABILITY
                     ? oldAccount
                     : CAccnt(SPECIAL_PAYROLL_LIABILITIES, specialCreate, false, featurePlain)),
             credit.SetExpenseAccount(CAccnt(featurePlain))});
    };
    const bool isDone = InOneTransaction([&] {
        // The credit is rewritten first because MoveCreditLines takes the new liability account
        // from it.
        return Rewrite(credit, change) && credit.Succeeded(MoveCreditLines(credit, oldAccount));
    });
    if (isDone) remembered = 0;
    return isDone;
}

// Fills in the credit line's wage base from the withholding line of the same transaction, in
// memory; saving is left to the caller. If several lines match, the last one counts. A wage base
// that is already set is kept.
void UpdateAeicWBInTarg(TEditTag* transaction) {
    TargType *withholding = nullptr, *credit = nullptr;
    for (TargType& line : transaction->trans.lines) {
        const CCPayItem item(line.GetPayItem().GetRecNum(), featurePlain);
        if (item.IsSpecial(SPECIAL_PAY_FEDERAL_WITHHOLDING)) withholding = &line;
        if (item.IsSpecial(SPECIAL_PAY_EARNED_INCOME_CREDIT)) credit = &line;
    }
    if (!credit) return;
    if (!withholding) {
        Util::Ops::Log(Util::Ops::error, "\nFollowing txn has an AEIC target but no FWT target.\n" +
                                             std::to_string(credit->GetMasterRecNum()) + " of " +
                                             DateToString(credit->GetDate()));
    } else if (credit->GetWageBase().IsBlank() || credit->GetWageBase().IsNeverSet()) {
        credit->SetWageBase(withholding->GetWageBase());
    }
}

// Each year's records lie among those of older files, under the year's number and by employee.
bool UpdateFromFifth31W2Adjustments() {
    constexpr int years = 100;
    Util::Status status;
    const auto lacks = [&](int year, const CName& employee) {
        DBMgr::Statement record =
            DBMgr::Prepare("SELECT 1 FROM old_records WHERE list = ? AND recnum = ?",
                           {-year, employee.GetRecNum()});
        // A query that fails must not pass for a missing record, or the year would be cleared
        // because of a read error.
        const bool isThere = record.Next();
        if (record.GetStatus().Failed()) status = record.GetStatus();
        return !isThere && status.Succeeded();
    };
    PrefsChange([&](CPayrollDynPrefs& preferences) {
        for (int slot = 0; slot < years; ++slot) {
            const auto lacksIt = [&](const CName& employee) {
                return lacks(preferences.GetW2RefsRecNum(slot), employee);
            };
            // A single employee without a record is enough to clear the year's slot. A slot whose
            // year is 0 is skipped.
            if (preferences.GetW2RefsYear(slot) && AnyElement<CName>(NAME_EMPLOYEE + 1, lacksIt)) {
                preferences.SetW2RefsYear(slot, 0);
                preferences.SetW2RefsRecNum(slot, 0);
            }
        }
    }).LogFailure();
    // Failures go to the log and the answer stays true.
    status.LogFailure();
    return true;
}

// Reads exactly two old entries, so the target needs room for two. Those with a locality below 2
// are dropped and the rest close up: localities 0 and 5 give one entry, at now[0], and the answer
// 1.
int UpdateLocalPayItemFrom49(const OldOVEmpPayLocalItemType* old, OVEmpPayLocalItemType_50* now) {
    constexpr short firstLocality = 2;
    int count = 0;
    for (const OldOVEmpPayLocalItemType& entry : std::span(old, 2)) {
        if (entry.locality < firstLocality) continue;
        // Cleared first, so that nothing of the array's former contents remains in fields not set
        // below.
        OVEmpPayLocalItemType_50& converted = now[count++] = {};
        converted.payItem = entry.payItem;
        converted.locality = GetNewLocalityFromOld(entry.locality);
        StoreText(converted.text, entry.text);
        for (const int index : {0, 1}) {
            BalType amount;
            amount.SetFromLegacy6Bytes(entry.amounts[index]);
            StoreText(converted.amounts[index], Money2Str(amount, moneyForFiles).c_str());
        }
    }
    return count;
}
