// Another tax form has other lines. A person who chooses one is told how many accounts are left
// without a line, and can have them follow to the lines on the same subjects.
#include <map>

#include "lists/accounts/el_accnt.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/seedbank/tax_lines.h"
#include "platform/toolbench/tax_ids.h"

using namespace OvEnumerations;

namespace {

// When the income tax form in the preferences changes, a message handled later counts the accounts
// without a valid tax line and offers to move those that can follow. An account can follow if its
// old line belongs to a subject that has a line on the new form. FindWithoutLine gathers the count
// and the followers, and Assign writes the new lines in one transaction. Non-posting accounts are
// left out.
struct WithoutLine {
    int count = 0;
    std::map<int, short> followers;  // by their record numbers, with their lines on the form
};

WithoutLine FindWithoutLine(int form) {
    WithoutLine found;
    CAccnt account(0, featurePlain);
    EdListViewIter walk(GetAccntListPtr(), 0, withHidden, &account);
    for (bool more = walk.First(); more; more = walk.Next()) {
        const short line = account.GetTaxLineID();
        if (account.GetType() == ACCNT_NON_POSTING ||
            (line != taxLineUnassigned && GetTaxIDPtr()->IsTaxLineIDValid(line))) {
            continue;
        }
        ++found.count;
        // The account still holds its old line, which leads to the subject. GetLine gives 0 if the
        // form has no line for it, and such an account is counted but doesn't become a follower.
        const auto* subject = Seedbank::TaxLineMapping::FindByLine(line);
        if (const short now = subject ? subject->GetLine(form) : 0) {
            found.followers[account.GetRecNum()] = now;
        }
    }
    return found;
}

Util::Status Assign(const std::map<int, short>& lines) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    for (const auto& [recNum, line] : lines) {
        // A failed write is noticed on the next pass, and a failure of the last one by the check
        // before Commit, so no part of the lines is committed without the rest.
        if (status.Failed()) return status;
        CAccnt account(recNum, featurePlain);
        const ElementWriteLock lock(account);
        if (!lock) return ExplainRefusedLock();
        account.SetTaxLineID_PostValidation(line);
        if (!account.WriteToDisk()) status = CAccnt::GetLastFailure(Refusal::restNotSaved);
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

class TaxFormFollower final : CNotify<CNotifyDataPrefsChanged> {
    // Nobody is asked in the midst of a transaction.
    struct Offer final : AppMsg {
        void ProcessMsg() override {
            constexpr int without = 3125, canFollow = 3126;
            if (!PrefGetPrefHandle() || !IsIncomeTaxOn()) return;
            // The form is read when the message runs, not when the preferences changed, so the
            // newest one counts. With five accounts lacking a line and three followers, the two
            // texts tell 5 and 3.
            const WithoutLine found = FindWithoutLine(PrefGetPrefHandle()->GetIncomeTaxForm());
            if (found.count == 0) return;
            const std::string told = Text(Strings::refusals, without, std::to_string(found.count));
            if (found.followers.empty()) return OVInfoMsgO(told.c_str());
            const std::string question =
                Text(Strings::refusals, canFollow, std::to_string(found.followers.size()));
            if (!OVConfirmMsgO("", (told + " " + question).c_str())) return;
            const Util::Status status = Assign(found.followers);
            if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
        }
    };

    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        if (change->m_isForeign || change->m_isRolledBack ||
            change->m_hOldPrefs->GetIncomeTaxForm() == change->m_hNewPrefs->GetIncomeTaxForm()) {
            return;
        }
        new Offer;
    }
} taxFormFollower;

}  // namespace
