/*
 * Moves the transaction lines of a payroll item from its former expense or liability account to
 * the present one, as far as a person agrees. Ask compares the stored item with the edited one,
 * runs the form for a side whose account has changed and has lines, and leaves the choice and date
 * in the ChangedAccntTag. ChangeAccountAndPayItemInTargWithDQE then reads that request and
 * rewrites the lines in one transaction. Ask has to come before the edited item is written,
 * because it takes the former accounts from the stored data.
 */
#include "lists/payroll/el_pitem_accounts.h"

#include "frame/module.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/closed_books.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/moved_lines.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/fiscal_year.h"

namespace {

enum Form : short { form = 5000, expenseLayout = 5001, liabilityLayout = 5002 };
enum Object : short { titleLabel = 101, choiceButtons = 102, dateField = 105, liabilityNote = 106 };

// Whether the line has the former account, and the answer gives it the new one.
bool IsToFollow(const TargType& line, const MasterType& header, const ChangedAccntTag::Side& side) {
    if (line.GetAccnt() != ElementRef(side.oldAccount)) return false;
    // The line's own through date decides where it is set; otherwise the date of the transaction
    // stands in for it.
    const DateType32 date =
        line.GetThroughDate().IsSet() ? line.GetThroughDate() : header.GetDate();
    return header.GetMemorized() || side.choice == ChangedAccntTag::updateAll ||
           (side.choice == ChangedAccntTag::updateFromDate && date >= side.date);
}

// Whether it has got the new account.
bool Follow(TargType& line, const ChangedAccntTag::Side& side, const CAccnt& now) {
    // Without the first test, memorized lines would be rewritten and announced even though their
    // account stays the same.
    const bool follows = !(side.oldAccount == now) && IsToFollow(line, line.GetMaster(), side);
    if (!follows) return false;
    CNotify<CNotifyDataLineMoving>::NotifyAll({line.GetPayItem(), line, now});
    line.SetAccnt(now);
    return true;
}

// A rehearsal of the move: the callback answers false so that no line is changed, and merely notes
// whether a dated transaction in closed books would follow. If one would, the answer about closed
// books becomes the status.
Util::Status AskAboutClosedBooks(const CCPayItem& item, const ChangedAccntTag::Side& side) {
    bool changesThem = false;
    const auto look = [&](const TargType& line) {
        const MasterType header = line.GetMaster();
        changesThem |= !header.GetMemorized() && AreBooksClosed(header.GetDate()) &&
                       IsToFollow(line, header, side);
        return false;
    };
    const Util::Status status = ChangeTargs(item, look);
    return status.Succeeded() && changesThem ? AskToChangeClosedBooks(true) : status;
}

// Picks one side for the line: without a major pay item it goes by the liability account if the
// item has one, otherwise by the expense account. A line that doesn't match on the liability side
// is not tried on the other.
bool FollowAccounts(TargType& line, const ChangedAccntTag& request, const CCPayItem& item) {
    if (!line.GetAccnt().IsValid()) return false;
    if (item.GetLiabilityAccount().IsValid() && !line.GetMajorPayItem()) {
        return Follow(line, request.liability, item.GetLiabilityAccount());
    }
    return item.GetExpenseAccount().IsValid() &&
           Follow(line, request.expense, item.GetExpenseAccount());
}

}  // namespace

ChangedPayrollItemAccountForm::ChangedPayrollItemAccountForm(Kind kind, ChangedAccntTag& request)
    : m_kind(kind), m_request(request) {}

bool ChangedPayrollItemAccountForm::IsOfLiability() const {
    return m_kind == employeeLiability || m_kind == companyLiability || m_kind == mergedLiability;
}

// The choice and date set here are what the form starts with, as it works on both fields through
// pointers. Any button but OK turns the choice into updateNone.
void ChangedPayrollItemAccountForm::Run() {
    ChangedAccntTag::Side& side = IsOfLiability() ? m_request.liability : m_request.expense;
    side.choice = ChangedAccntTag::updateFromDate;
    side.date = FirstDateOfFisYear(GetSystemDate());
    FormWinTag* parent = FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back();
    const short button = RunModal(GetOVListsInstance(), form, parent,
                                  {{choiceButtons, &side.choice}, {dateField, &side.date}});
    if (button != buttonOK) side.choice = ChangedAccntTag::updateNone;
}

void ChangedPayrollItemAccountForm::OnFormCreated() {
    // Indexed by Kind, so the order has to match the enum: expense is 1 and takes text 106,
    // mergedLiability is 4 and takes text 110.
    constexpr int titles = 5003, titleOfKind[] = {108, 106, 107, 109, 110};
    constexpr FormColor paleYellow = 0xC0FFFF;
    if (m_kind >= 0 && m_kind < std::ssize(titleOfKind)) {
        FormWinSetObjTitle(
            m_form, titleLabel,
            Util::TString(GetOVListsInstance(), titles, titleOfKind[m_kind]).c_str());
    }
    FormWinRepositionObjs(m_form, IsOfLiability() ? liabilityLayout : expenseLayout, false, true,
                          0);
    Show(m_form, IsOfLiability(), liabilityNote);
    FormMgrSetColors(m_form, GetTeskColor(0, colorForm), paleYellow);
}

Util::Status ChangedAccntTag::Ask(const CCPayItem& now,
                                  ChangedPayrollItemAccountForm::Kind expenseKind,
                                  ChangedPayrollItemAccountForm::Kind liabilityKind) {
    const auto* before = static_cast<const CCPayItem*>(pPayItem->GetStoredData());
    if (!before) return {};
    Util::Status status;
    const auto ask = [&](Side& side, const CAccnt& old, const CAccnt& account, auto kind) {
        // Recorded even if nothing is asked, since the move compares the lines with it.
        side.oldAccount.SetRecNum(old.GetRecNum());
        int lines = 0;
        if (status.Succeeded() && old.IsValid() && account.IsValid() && old != account) {
            status = pPayItem->CountTargets(&old, lines);
        }
        if (lines > 0) {
            ChangedPayrollItemAccountForm(kind, *this).Run();
            status = AskAboutClosedBooks(*pPayItem, side);
        }
        targetCount += lines;
        return lines > 0;
    };
    ask(expense, before->GetExpenseAccount(), now.GetExpenseAccount(), expenseKind);
    // The liability question stands first because an expense choice other than updateNone would
    // short-circuit the || and leave it unasked.
    needsUpdate =
        ask(liability, before->GetLiabilityAccount(), now.GetLiabilityAccount(), liabilityKind) ||
        expense.choice != updateNone;
    return status;
}

Util::Status ChangeAccountAndPayItemInTargWithDQE(bool replace,
                                                  const ChangedAccntTag& changedAccntInfo,
                                                  const CCPayItem* newItem) {
    if (replace && (!newItem || newItem->IsNew())) return Refuse(Refusal::survivorIsGone);
    const CCPayItem& accountsOf = replace ? *newItem : *changedAccntInfo.pPayItem;
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    DQEWrapper lines;
    lines.SetSelect(QueryColumn::line);
    lines.SetTrans(DQE::withMemorized);
    lines.SetStatement(QueryColumn::linePayItem, DQE::equal,
                       changedAccntInfo.pPayItem->GetRecNum());
    if (status.Succeeded()) status = lines.DoQuery();

    for (bool more = status.Succeeded() && lines.First(); more; more = lines.Next()) {
        TargType line;
        const bool readSuccessful = line.Read(lines.GetInteger(0));
        if (!Util::Ops::Verify(readSuccessful, "readSuccessful") ||
            !Util::Ops::Verify(line.GetPayItem() == ElementRef(*changedAccntInfo.pPayItem),
                               "targPayItemId == changedAccntInfo.pPayItem->GetRecNum()")) {
            return Refuse(Refusal::unreadable);
        }
        // Set before the accounts are followed, so that the notification names the new item.
        if (replace) line.SetPayItem(*newItem);
        if (FollowAccounts(line, changedAccntInfo, accountsOf) || replace) status = line.Save();
        if (status.Failed()) return status;
        Percent(1);
    }
    // The end of the loop doesn't tell whether the lines ran out or the query failed, so its
    // status is checked before the commit.
    if (status.Succeeded()) status = lines.GetStatus();
    return status.Succeeded() ? transaction.Commit() : status;
}

// Both choices keep their default of updateNone, so IsToFollow lets nothing but memorized lines
// through. The item must already hold its new accounts.
Util::Status PRItemReplaceAccnt(const CCPayItem& item, const CAccnt& oldExpense,
                                const CAccnt& oldLiability) {
    ChangedAccntTag request(&item);
    request.expense.oldAccount.SetRecNum(oldExpense.GetRecNum());
    request.liability.oldAccount.SetRecNum(oldLiability.GetRecNum());
    return ChangeAccountAndPayItemInTargWithDQE(false, request, nullptr);
}
