// What uses a payroll item: whether there is anything, so that it can't be deleted, and how all of
// it moves to another item when two become one.
#include <set>

#include "lists/accounts/el_caccnt.h"
#include "lists/payroll/el_pitem_accounts.h"
#include "lists/payroll/pay_item_employees.h"
#include "lists/payroll/pay_item_tax_list.h"
#include "lists/payroll/payroll_use.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/lost_records.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/single_user.h"

using namespace OvEnumerations;

namespace {

constexpr int lookingThroughPayroll = 1;
enum Warning : short {
    isNeeded = 2,
    usedByEmployee = 22,
    usedByTemplate = 24,
    sharePaycheck = 250,
    ofOtherKind = 265,
    tooManyLocalTaxes = 1933,
    onOtherTerms = 2022,
    templateForNewEmployees = 2023,
};

constexpr PayrollUse use = {.neededWarning = isNeeded,
                            .employeeWarning = usedByEmployee,
                            .transactions = {.hideMessage = 15025,
                                             .hideAction = 25,
                                             .inactiveMessage = 15012,
                                             .inactiveAction = 12,
                                             .help = "HAP_LIST_PAY_ITEM_USED_IN_TRANS"},
                            .hideHelp = "HAP_LIST_HIDE_INACTIVE_PAYROLL_ITEMS"};

// The transaction of each line that has the item, and the account if one is given.
Util::Status GetTransactionsOfLines(const CCPayItem& item, const CAccnt* account,
                                    std::vector<int>& transactions) {
    if (item.IsNew()) return {};
    DQEWrapper lines;
    lines.SetSelect(QueryColumn::lineTransaction);
    lines.SetTrans(DQE::withMemorized);
    lines.SetStatement(QueryColumn::linePayItem, DQE::equal, item.GetRecNum());
    if (account) lines.SetStatement(QueryColumn::lineAccount, DQE::equal, account->GetRecNum());
    if (const Util::Status status = lines.DoQuery(); status.Failed()) return status;
    for (bool more = lines.First(); more; more = lines.Next()) {
        // A transaction is added once for each line: with three lines on one paycheck it stands
        // here three times, and CountTargets counts three.
        transactions.push_back(lines.GetInteger(0));
    }
    // The loop may end on a failure as on the last line, so the status is asked once more.
    return lines.GetStatus();
}

// True as well when the file can't be read.
bool ShareATransaction(const CCPayItem& a, const CCPayItem& b) {
    std::vector<int> ofA, ofB;
    if (GetTransactionsOfLines(a, nullptr, ofA).Failed() ||
        GetTransactionsOfLines(b, nullptr, ofB).Failed()) {
        // CanMerge must not allow on a guess what would put two lines of one tax on a paycheck.
        return true;
    }
    const std::set<int> sought(ofA.begin(), ofA.end());
    return std::ranges::any_of(ofB, [&](int transaction) { return sought.contains(transaction); });
}

bool AreOfOneKind(const CCPayItem& item, const CCPayItem& target) {
    const PayItemTypeType type = item.GetPayItemType();
    // Such an item merges with nothing, so this comes before the leniency for lost items.
    if (item.IsSpecial(SPECIAL_PAY_WITHOUT_AMOUNT) ||
        target.IsSpecial(SPECIAL_PAY_WITHOUT_AMOUNT)) {
        return false;
    }
    // What a lost item was is for people to say, but employees have each kind in a table of its
    // own.
    if (EdListWasLost(item) &&
        (item.GetPayKey().place == target.GetPayKey().place ||
         !(AnyEmployeeUses(item.GetPayKey()) || item.IsUsedInEmployeeTemplate()))) {
        return true;
    }
    // Unless it was lost, an item that goes into such a tax needs the same payer and is a
    // deduction, a company contribution, or a user-defined tax whose target isn't user-defined.
    // Two user-defined taxes are refused.
    if (target.GetPayItemType() == PAYITEM_OTHER_TAX) {
        return item.GetIsEmployeeRec() == target.GetIsEmployeeRec() &&
               (type == PAYITEM_DEDUCTION || type == PAYITEM_COMPANY_CONTRIBUTION ||
                (item.IsUserDefinedTax() && !target.IsUserDefinedTax()));
    }
    // No tax gets past this. Equal types are enough for the rest, except that an addition or
    // deduction must also agree on being taxable.
    return type == target.GetPayItemType() && !item.IsTax() &&
           (!DoPayItemTypesMatch(type, PAYITEMS_ADDITION_OR_DEDUCTION) ||
            item.IsTaxableItem() == target.IsTaxableItem());
}

// Which of two rates an employee is paid is for a person to say.
Util::Status CheckTermsOfEmployees(const CCPayItem& item, const CCPayItem& target) {
    const auto hasBoth = [&](const EmpType& payroll) {
        return HasBothOnOtherTerms(payroll, item.GetRecNum(), target.GetRecNum());
    };
    std::string who = NameEmployees(hasBoth);
    // The payroll of the template for new employees is checked like one more employee; without
    // preferences it stays empty.
    EmpType payroll;
    if (const PrefsTag* preferences = PrefGetPrefHandleRef()) {
        preferences->CopyFromEmpTemplate(payroll);
    }
    if (hasBoth(payroll)) who += "\n" + Text(Strings::payrollRefusals, templateForNewEmployees);
    if (who.empty()) return {};
    return {Result::fail,
            Text(Strings::payrollRefusals, onOtherTerms, item.GetName(), target.GetName(), who)};
}

}  // namespace

bool CCPayItem::HasTargets() const {
    if (IsNew()) return false;
    DQEWrapper query;
    query.SetSelect(QueryColumn::lineTransaction);
    query.SetTrans(DQE::withMemorized);
    query.SetStatement(QueryColumn::linePayItem, DQE::equal, GetRecNum());
    query.SetExists(true);
    // A query that fails counts as use, so that a file that can't be read doesn't make the item
    // look free.
    return query.DoQuery().Failed() || query.ResultExists();
}

Util::Status CCPayItem::CountTargets(const CAccnt* account, int& count) const {
    std::vector<int> lines;
    const Util::Status status = GetTransactionsOfLines(*this, account, lines);
    count = static_cast<int>(lines.size());
    return status;
}

int CCPayItem::CountTargetsWithThisPayItem() const {
    int count = 0;
    // A failure is only logged, so the number may be too low; HasTargets errs the other way.
    CountTargets(nullptr, count).LogFailure();
    return count;
}

int CCPayItem::EstimateNumTargetsWithThisPayItemAndAccount(const CAccnt& account) const {
    int count = 0;
    CountTargets(&account, count).LogFailure();
    return count;
}

bool CCPayItem::IsUsedInEmployeeTemplate() const {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (!preferences) return false;
    EmpType payroll;
    preferences->CopyFromEmpTemplate(payroll);
    // It may stand in another list there than its type belongs to by now.
    return PayItemInUse(payroll, GetPayKey()) || preferences->Names(*this);
}

// The first use found decides, and the message names that one alone. With showMessages off the
// answer is the same, which Validate uses to ask quietly.
bool CCPayItem::InUse(unsigned char showMessages) {
    const auto because = [=](Warning warning) {
        if (showMessages) WarnOfPayroll(warning);
        return true;
    };
    // The payroll needs its one item of such a kind, whether or not anything names it.
    if (IsSpecialUnique(GetSpecial())) return because(isNeeded);
    const Working working(Strings::payrollWorking, lookingThroughPayroll);
    if (IsUsedInEmployeeTemplate()) return because(usedByTemplate);
    // Employees name all other items, which the file can be asked for.
    if (GetIsStateRec() && AnyEmployeeUses(GetPayKey())) return because(usedByEmployee);
    return IsUsedInPayroll(*this, use, false, showMessages);
}

bool CCPayItem::Delete() {
    OVPLock feature;
    if (!feature.LockFeature(nullptr, true)) return Succeeded(ExplainRefusedLock());
    // No item affects a tax that is gone.
    std::vector<int> affecting;
    // The items that affect this tax are gathered first, so the list isn't changed while it is
    // searched.
    if (!Succeeded(GetNaming(*GetList(), *this, affecting))) return false;
    for (const int recNum : affecting) {
        if (!PayItemTaxListHdrType(CCPayItem(recNum, featurePlain)).RemoveFromList(*this)) {
            return false;
        }
    }
    // No log entry is made for an item that is new to the service or while its data is being
    // downloaded.
    const bool isLogged =
        EmployeeManagement::SubscriptionDrivenBehaviors().ShouldAddPayItemToDeletedLog() &&
        !WagelinkPayrollItemIsNew(*this) && !PayrollServiceDownloadingData();
    // Logged while the item still exists and can give its service ID; if that fails, the item
    // stays.
    if (isLogged && !Succeeded(CWagelinkDeletedItemsLog().AddPayItem(GetPayrollServiceID()))) {
        return false;
    }
    return !Result::Failed(InternalSetAffectedTaxes({})) && ListElement::Delete();
}

CanMergeTag CCPayItem::CanMerge(CAbstractEdListElement& other, long& reason) const {
    const auto refuse = [](Warning why, const char* help) {
        OVWarnMsgWithHelpO("", Text(Strings::payrollRefusals, why).c_str(), help);
        return mergeRefused;
    };
    LastFailure().clear();
    if (ListElement::CanMerge(other, reason) == mergeRefused) return mergeRefused;
    // Set to a failure now, so that every refusal below leaves a reason; only the last lines clear
    // it.
    reason = Result::fail;
    const auto& target = static_cast<const CCPayItem&>(other);
    // Whoever had the file alone would be refused all the same.
    if (!AreOfOneKind(*this, target)) return refuse(ofOtherKind, "HAP_PAYITEM_CANNOT_MERGE_TYPE");
    if (const Util::Status terms = CheckTermsOfEmployees(*this, target); terms.Failed()) {
        OVWarnMsgO(terms.GetMessage().c_str());
        return mergeRefused;
    }
    ASingleUserOnlyFeature alone;
    if (!alone.AcquireLock(ASingleUserOnlyFeature::mergeElements, ASingleUserOnlyFeature::silent)) {
        Succeeded(alone.GetFailure());
        return mergeRefused;
    }
    if (PSRestrictMergePayrollItems(*this, target)) return mergeRefused;
    // A lost item may not know that it was a tax, so the target decides as well. Items that aren't
    // taxes may share a paycheck and still merge.
    const bool bringsTax = IsTax() || (EdListWasLost(*this) && target.IsTax());
    if (bringsTax && ShareATransaction(*this, target)) {
        return refuse(sharePaycheck, "HAP_PAYITEM_CANNOT_MERGE_LOCALS");
    }
    reason = 0;
    return mergeAllowed;
}

bool CCPayItem::Merge(CAbstractEdListElement& target) {
    if (IsNotValid() || !AnnounceMerge(target)) return false;
    const Working working(Strings::payrollWorking, lookingThroughPayroll);
    // Opened before the first change, so that employees, transactions and lists change together or
    // not at all. Without success at every step Commit() is skipped, and the step's own failure is
    // reported.
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = MoveEverythingTo(static_cast<CCPayItem&>(target));
    return Succeeded(status.Succeeded() ? transaction.Commit() : status);
}

Util::Status CCPayItem::MoveEverythingTo(CCPayItem& target) {
    const PayItemKey from = GetPayKey(), to = target.GetPayKey();
    const BalType amount = target.GetFlatTaxRate(), limit = target.GetLimit();
    bool hasRoom = true;
    const auto merge = [&](EmpType& payroll) {
        // The &= calls the merge for each payroll even after one had no room, and keeps that
        // false.
        hasRoom &= MergePayItemInEmpOrTemplate(payroll, from, to, amount, limit);
    };
    // Asked again inside the transaction, since an earlier answer from CanMerge may no longer
    // hold.
    Util::Status status = CheckTermsOfEmployees(*this, target);
    // Marks by this item, so it has to run before the employees and lines name the target instead.
    if (status.Succeeded()) status = PSMarkEmpAndTxForPayItem(*this, true);
    if (status.Succeeded()) status = ChangeEmployees(merge);

    ChangedAccntTag request(this);
    if (status.Succeeded()) {
        status = request.Ask(target, ChangedPayrollItemAccountForm::mergedExpense,
                             ChangedPayrollItemAccountForm::mergedLiability);
    }
    if (status.Succeeded()) status = ChangeAccountAndPayItemInTargWithDQE(true, request, &target);

    if (status.Succeeded() && IsUsedInEmployeeTemplate()) {
        // New employees start from this template, so it gets the same merge as an employee;
        // Replace then changes what the preferences name outside it.
        status = PrefsChange([&](PrefsTag& preferences) {
            EmpType payroll;
            preferences.CopyFromEmpTemplate(payroll);
            merge(payroll);
            preferences.CopyToEmpTemplate(payroll);
            preferences.Replace(*this, target);
        });
    }
    // Checked after the template has been merged as well. The failure returned here keeps Merge
    // from committing, so what has been changed doesn't stay.
    if (!hasRoom) return {Result::fail, Text(Strings::payrollRefusals, tooManyLocalTaxes)};
    // What is left: the employees' histories, and the items that affect this tax.
    return status.Succeeded() ? ReplaceInLists(*this, target) : status;
}

bool CCPayItem::UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement) {
    if (line->GetPayItem() != ElementRef(*this)) return false;
    const auto& item = static_cast<const CCPayItem&>(replacement);
    line->SetPayItem(item);
    // A line without a major pay item takes the liability account if there is one. With a major
    // item, or without a liability account, it takes the expense account, and if that is missing
    // it keeps what it has.
    if (item.GetLiabilityAccount().IsValid() && !line->GetMajorPayItem()) {
        line->SetAccnt(item.GetLiabilityAccount());
    } else if (item.GetExpenseAccount().IsValid()) {
        line->SetAccnt(item.GetExpenseAccount());
    }
    return true;
}
