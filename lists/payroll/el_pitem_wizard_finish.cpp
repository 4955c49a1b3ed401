// Finish. The records, their payment templates, their taxability and the transactions that follow
// an account are written in one transaction. When that fails, the wizard has what it had before.
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_services.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "platform/confirmkit/confirm.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/dates.h"
#include "platform/wagedepot/payroll_texts.h"

using namespace OvEnumerations;
using State = CCPayItemEditStateType;

namespace {

// Brings the calls that answer with a Status into the chain of ResultCodes; whatever failed, the
// code is Result::fail.
ResultCode ResultOf(const Util::Status& status) {
    return CCPayItem::Succeeded(status) ? Result::ok : Result::fail;
}

ResultCode SaveWithTemplate(CCPayItem& item) {
    // A record that has a template keeps it. If none can be set up, the record isn't saved.
    const ResultCode result =
        item.GetPaymentTemplate().IsValid() ? Result::ok : item.SetupPaymentTemplate();
    return Result::Failed(result) ? result : item.Save();
}

// A look through the panes sets much of it anew.
bool IsAsStored(const CCPayItem& item) {
    // A liability item without a template counts as changed, even if nothing was entered. That
    // gets it to SaveWithTemplate, which gives it one.
    const bool lacksTemplate = item.GetPaymentTemplate().IsNotValid() && item.IsLiabilityItem() &&
                               item.GetTypeInfo().NeedsLiability();
    if (item.IsNew() || lacksTemplate) return false;
    // The comparison is with a fresh copy from the file, set up for today's date. If the file has
    // no data for the record, it counts as changed and is written.
    const CCPayItem stored(item.GetRecNum(), featureFreshCopy);
    stored.SetupRateAndLimit(GetSystemDate());
    return stored.GetDiskDataPtr() && !item.DiffersFrom(stored);
}

// What was entered for a record, to be put back when what was written has been rolled back.
class Entered {
  public:
    // To be made before the first write: it copies the record number and the edit, but holds the
    // item by reference, so the item must outlive it.
    explicit Entered(CCPayItem& item)
        : m_item(item), m_recNum(item.GetRecNum()), m_edit(item.KeepEdit()) {}

    // The order matters. The locks of the failed attempt go first, then the item gets its old
    // number back, which a save may have changed, and the stored data is read again. The edit
    // comes last, on top of that data and under a new write lock.
    void Restore() const {
        m_item.ReleaseAdditionalWriteLocks();
        m_item.ReleaseAllLocks();
        m_item.SetRecNum(m_recNum);
        m_item.ReinitRefDataOnly(reinitSameRecord);
        m_item.AcquireWriteLock();
        m_item.RepeatEdit(m_edit);
    }

  private:
    CCPayItem& m_item;
    const int m_recNum;
    const CCPayItem::KeptEdit m_edit;
};

}  // namespace

bool State::OnFinish(short pane) {
    constexpr int payrollCheckup = 42, run = 1, listIsFull = 84;
    // Next would have asked this.
    if (!CheckAccounts(pane)) return false;
    // Just a new item makes the list longer, so an existing one can be saved while the list is
    // full.
    if (isNew && Result::Failed(ValidateEdListWithinListLimit(GetPayItemListPtr(), pEditItem))) {
        new DelayedWarnMsg(
            Text(Strings::refusals, listIsFull,
                 std::to_string(EdListGetListMaxRecsFromSeedbank(GetPayItemListPtr())))
                .c_str());
        return false;
    }
    // The federal taxes are there already.
    if (typeChoice != PAYITEM_FEDERAL_TAX) {
        // A false keeps the wizard open. WriteOrRestore has by then put back what was entered, so
        // Finish can be tried again.
        if (!Editable() || !WriteOrRestore()) return false;
        finished = true;
        RemindOfSchedule();
    }
    Unlock();
    // The caller knows just the element that the wizard was opened on. If that one is still new
    // while the second record is in the file, it becomes a copy of the second one.
    if (pEditItem->IsNew() && cSecondPayItem.IsNotNew()) *pEditItem = cSecondPayItem;

    // The checkup is for existing items whose taxability was changed, and it isn't started while a
    // CPS is open or the assisted service is active.
    if (taxabilityEdited && !isNew && FeaturePermissionAvailable(payrollCheckup, run) &&
        !IsCPSOpen() && !PSTestServiceStatus(PayrollService::assisted, PayrollService::isActive)) {
        new DelayedStartPayrollCheckup;
    }
    return true;
}

bool State::WriteOrRestore() {
    EdListTag* list = GetPayItemListPtr();
    // The list stays locked from the questions to the end of writing, so that what FindSurvivor
    // finds can't change in between. Every way out below this point passes the release.
    if (LockReturnInfoType info; !EdListLockList(&info, list)) {
        EdListTellWhyLocked(info, list, nullptr);
        return false;
    }
    // Both records are kept, also one that takes no part. The wish to rewrite FUTA is kept beside
    // them, because RewriteFutaIfAsked clears it as it reads it.
    const Entered entered[] = {Entered(*pEditItem), Entered(cSecondPayItem)};
    const bool rewritesFuta = futaRewrite;
    CCPayItem::LastFailure().clear();
    // Nobody is kept from the file while a person thinks about the answer.
    ResultCode result = ResultOf(AskAboutAccounts());
    std::vector<EDLConfirm*> agreed;
    for (const Side& side : GetSides()) {
        CCPayItem survivor(FindSurvivor(side.item), featurePlain);
        // After a failure or a declined merge the other side isn't asked any more.
        if (Result::Failed(result) || survivor.IsNotValid()) continue;
        result = EdListAskToMerge(side.item, survivor, mergeSameName);
        if (!Result::Failed(result)) agreed.push_back(side.item.GetEdListConfirm());
    }
    // The person has agreed already, so the merge inside the transaction takes yes as its default.
    // It is set back after writing, whether that worked or not, so the consent doesn't hold for a
    // later merge.
    for (EDLConfirm* confirm : agreed) confirm->SetDefaultMerge(confirmYes);
    std::unique_ptr<ElementUndo> undo;
    if (!Result::Failed(result)) result = WriteAll(undo);
    for (EDLConfirm* confirm : agreed) confirm->SetDefaultMerge(confirmCancel);
    // Answers that weren't used up are dropped. Another Finish asks again, as the accounts may be
    // others by then.
    m_accountChanges.reset();
    accountChangeHandled = false;
    EdListReleaseLockList(list);
    if (!Result::Failed(result)) {
        // The undo is handed over after the commit, so nothing that was rolled back can be taken
        // back. There is none if several records changed together.
        if (undo) ElementUndo::Remember(std::move(undo));
        return true;
    }

    // A name that is taken has been told of, or its merge was declined.
    if (result != ListResult::nameExists) EdListHandleReturn(result, pEditItem, nullptr);
    for (const Entered& each : entered) each.Restore();
    futaRewrite = rewritesFuta;
    return false;
}

int State::FindSurvivor(const CCPayItem& item) const {
    CCPayItem other;
    // The list is searched anew at each call, and just when the person has consented to a merge. A
    // new item never has a survivor.
    const bool merges = mergeWithDuplicate && item.IsNotNew() &&
                        EdListFindDuplicate(&item, &other, 0, nullptr, nullptr);
    return merges ? other.GetRecNum() : 0;
}

ResultCode State::WriteAll(std::unique_ptr<ElementUndo>& undo) {
    DBMgr::DMTransactionHelper transaction;
    ResultCode result = ResultOf(transaction.GetStatus());
    // After the first failure every later step is skipped, the commit included, and the
    // transaction ends uncommitted. New steps must go through this, or they would run after a
    // failure.
    const auto then = [&](auto step) {
        if (!Result::Failed(result)) result = step();
    };
    // This must be empty before the records are written: WriteRecord takes it as the sign that
    // another one was saved before, and the steps below as the sign that any was.
    m_lastSaved = nullptr;
    for (const Side& side : GetSides()) then([&] { return WriteRecord(side.item, undo); });
    // The list is saved once, with the record that was saved last. The sides come with the
    // company's first, so if both were saved this is the employee's.
    if (m_lastSaved && m_lastSaved->HasTaxList()) {
        then([&] { return cNonGrossTaxabilityList.Save(*m_lastSaved); });
    }
    for (const Side& side : GetSides()) {
        if (taxTableMode && !side.item.IsGone()) {
            then([&] { return cGrossTaxabilityList.Save(side.item); });
        }
    }
    then([&] { return ResultOf(CheckAccountChange()); });
    then([&] { return ResultOf(UpdateEmployees()); });
    then([&] { return RewriteFutaIfAsked(); });
    then([&] { return ResultOf(transaction.Commit()); });
    return result;
}

ResultCode State::WriteRecord(CCPayItem& item, std::unique_ptr<ElementUndo>& undo) {
    if (CCPayItem survivor(FindSurvivor(item), featurePlain); survivor.IsValid()) {
        // A merged record isn't saved itself. The write lock is given up before the merge, and
        // m_lastSaved stays as it was.
        item.ReleaseWriteLock();
        return EdListDoMerge(item.GetList(), 0, &item, &survivor, mergeSameName);
    }
    item.FollowPaymentTemplate();
    if (const ResultCode shared = ShareFederalAgency(item); Result::Failed(shared)) return shared;
    // The ticks of a tax are kept in the items that it is reckoned from.
    const bool changesOthers =
        taxTableMode && (taxabilityEdited || cGrossTaxabilityList.HasChanges());
    // The flags are asked first, because IsAsStored has to read the record from the file. A record
    // that is skipped here doesn't count as saved.
    if (!taxabilityEdited && !changesOthers && !m_forEmployees.IsAnything() && IsAsStored(item)) {
        return Result::ok;
    }
    // Several records that have changed together can't be taken back one by one.
    const bool standsAlone = !m_lastSaved && !changesOthers;
    // With both records changed, the company's gets an undo, and then the employee's finds
    // m_lastSaved set and replaces it with none. It is made before the save, while the file still
    // has the old record.
    undo =
        standsAlone ? std::make_unique<ElementUndo>(item.GetList(), 0, item.GetRecNum()) : nullptr;
    m_lastSaved = &item;
    return SaveWithTemplate(item);
}

// The earned income credit is set against the federal withholding, and so has its agency.
ResultCode State::ShareFederalAgency(CCPayItem& item) {
    // A credit without an agency takes the one of the withholding. If that has none either, the
    // credit is saved without one.
    if (item.IsSpecial(SPECIAL_PAY_EARNED_INCOME_CREDIT) && item.GetTaxAuthority().IsNotValid()) {
        CCPayItem withholding;
        withholding.FindSpecialPayItem(SPECIAL_PAY_FEDERAL_WITHHOLDING);
        const CName& agency = withholding.GetTaxAuthority();
        return agency.IsValid() ? item.SetOwnTaxAuthority(agency) : Result::ok;
    }
    // The other direction: an item that is being saved hands its agency on to the credit, if there
    // is one to follow. A credit that can't be locked is a failure, and so nothing of the whole
    // Finish is written.
    CCPayItem credit = item.FindCreditWithout(item.GetTaxAuthority());
    if (credit.IsNotValid()) return Result::ok;
    const ElementWriteLock lock(credit);
    const ResultCode result =
        lock ? credit.SetOwnTaxAuthority(item.GetTaxAuthority()) : ListResult::noWriteLock;
    return Result::Failed(result) ? result : credit.Save();
}

ResultCode State::RewriteFutaIfAsked() {
    // The flag is read last, so it is cleared just for a new state unemployment item. Clearing it
    // keeps a second call from rewriting again.
    const bool isAsked =
        isNew && payItemType == PAYITEM_STATE_UNEMPLOYMENT && std::exchange(futaRewrite, false);
    return !isAsked || RewriteFUTA(true) ? Result::ok : Result::fail;
}

void State::RemindOfSchedule() const {
    constexpr int hasNoSchedule = 10272;
    // m_lastSaved is null when every record was merged or was as stored.
    if (!isNew || !m_lastSaved) return;
    const CPaymentTemplate& paidBy = m_lastSaved->GetPaymentTemplate();
    if (paidBy.IsValid() && !paidBy.HasSchedule() && !paidBy.HasValidSubmitMethod() &&
        m_lastSaved->IsLiabilityItemForScheduledLiabs(GetSystemDate(), false, true)) {
        OVActionMessageO(GetOVPInstance(), hasNoSchedule);
    }
}

ResultCode State::OnItemWritten(const CCPayItem& item) {
    ResultCode result = RewriteFutaIfAsked();
    // This is called for the element's own save, so the second record is written here unless it is
    // that element itself. It opens no transaction: a failure goes back to the caller, whose
    // transaction it is.
    if (!Result::Failed(result) && bothRecords && &item != &cSecondPayItem &&
        cSecondPayItem.IsDirty()) {
        cSecondPayItem.FixDiskRecord();
        result = SaveWithTemplate(cSecondPayItem);
    }
    return Result::Failed(result) ? result : ResultOf(CheckAccountChange());
}

Util::Status State::AskAboutAccounts() {
    using Form = ChangedPayrollItemAccountForm;
    // emplace throws away earlier answers. Both requests are made, also for a side that isn't
    // asked about below.
    AccountChanges& changes = m_accountChanges.emplace(
        AccountChanges{ChangedAccntTag(pCompanyItem), ChangedAccntTag(pEmployeeItem)});
    for (const Side& side : GetSides()) {
        // A merge asks for itself.
        if (side.item.IsNew() || FindSurvivor(side.item)) continue;
        const Util::Status status =
            side.isEmployees
                ? changes.employee.Ask(side.item, Form::expense, Form::employeeLiability)
                : changes.company.Ask(side.item, Form::expense, Form::companyLiability);
        if (status.Failed()) return status;
    }
    return {};
}

Util::Status State::CheckAccountChange() {
    // The flag is read and cleared even for a new item. After a call that had something to update,
    // the next call does nothing and the one after that works again.
    if (std::exchange(accountChangeHandled, false) || isNew) return {};
    // WriteAll comes here with the answers given before its transaction; OnItemWritten may come
    // without them, and then the questions are asked here.
    if (!m_accountChanges) {
        if (const Util::Status asked = AskAboutAccounts(); asked.Failed()) return asked;
    }
    // The answers are taken out, so they are used once.
    const auto [company, employee] = *std::exchange(m_accountChanges, std::nullopt);
    accountChangeHandled = company.needsUpdate || employee.needsUpdate;
    return ChangeAccountWithDQE(company, company.needsUpdate, employee, employee.needsUpdate);
}

Util::Status State::ChangeAccountWithDQE(const ChangedAccntTag& company, bool updateCompany,
                                         const ChangedAccntTag& employee, bool updateEmployee) {
    constexpr int updatingTransactions = 4;
    if (!updateCompany && !updateEmployee) return {};
    DoWorking(GetOVPInstance(), company.targetCount + employee.targetCount, Strings::payrollWorking,
              updatingTransactions, 1);
    Util::Status status;
    // A null stands for a side that isn't to be updated. The company's transactions come first,
    // and if they fail the employee's are skipped; the loop has no return, so EndWorking is
    // reached in any case.
    for (const ChangedAccntTag* request :
         {updateCompany ? &company : nullptr, updateEmployee ? &employee : nullptr}) {
        if (status.Failed() || !request || request->targetCount == 0) continue;
        status = ChangeAccountAndPayItemInTargWithDQE(false, *request, nullptr);
    }
    EndWorking();
    return status;
}
