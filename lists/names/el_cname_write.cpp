// What is settled in a name just before it is written, and what follows when it is: its opening
// balance becomes a transaction, and the lists and libraries that know the name follow it. All of
// it is one transaction of the company file.
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/memorized/el_mtran_walkers.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/names/el_name.h"
#include "lists/names/el_name_employee_form.h"
#include "lists/names/tax_accounts.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/bankwire/aliases.h"
#include "platform/bankwire/payees.h"
#include "platform/cardgate/authorizations.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/active_file.h"
#include "platform/hostframe/closed_books.h"
#include "platform/jobclock/time_activities.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/address_block.h"
#include "platform/wagelink/payroll_service.h"

using namespace OvEnumerations;

namespace {

// Whether the form of a sales rep is waiting for the employee, from whom it makes one itself.
bool IsForSalesRep(const CNameEditStateType& state) {
    const auto& open = FormWinGetOpen();
    const FormWinTag* waiting = state.form     ? state.form->parent
                                : open.empty() ? nullptr
                                               : open.back();
    return waiting && waiting->id == CSalesRep::info.form;
}

void AddSalesRep(const CName& employee, const CNameEditStateType& state) {
    if (IsForSalesRep(state)) return;
    char initials[6];
    if (!MakeRepInitialsFromName(initials, employee.GetName(), repInitialsUnique)) return;
    CSalesRep rep(0, featurePlain);
    ResultCode result =
        FirstRefusal({rep.SetInitials(initials), rep.SetAssociatedName(employee, CBFunctor0())});
    if (!Result::Failed(result)) result = rep.Save();
    // The employee is saved all the same.
    if (Result::Failed(result)) {
        new DelayedWarnMsg(
            ("The employee can't be made a sales rep. " + Refuse(result, rep).GetMessage())
                .c_str());
    }
}

}  // namespace

const CName* CName::GetOldName() const {
    const CAbstractEdListElement* old = IsNew() ? nullptr : GetStoredData();
    return old && old->IsNotNew() ? static_cast<const CName*>(old) : nullptr;
}

BalType CName::GetOpeningBalance(const CNameEditStateType* state) const {
    return state && GetEndingBal().IsZero() ? state->edited.openingBalance : GetEndingBal();
}

// Before the write.

void CName::FinishSeparateEdit(FormWinTag* form, bool updatesHistory, void* editState) {
    CNameEditStateType* state = GetNameEditStateFromFormWin(form);
    if (!state) state = static_cast<CNameEditStateType*>(editState);
    if (!Writable()) return;
    auto& finished = GetWorkspace().finished.Add({});
    finished.entered = Workspace::Finished::Fields(*Loaded());
    // The type of a customer that became something else would stay in use.
    if (GetType() != NAME_CUSTOMER && ReadRecNum(placeOfCustType) != 0) {
        SetCustType(CCustType(featurePlain));
    }
    if (GetType() != NAME_VENDOR && ReadRecNum(placeOfVendType) != 0) {
        SetVendType(CVendorType(featurePlain));
    }
    if (IsEmployee()) {
        finished.usedEmployeeTemplate = GetWorkspace().usedEmployeeTemplate;
        FinishEmployee(form, state, updatesHistory);
    }
    if (const CName* old = GetOldName(); old && old->IsJob() && !HasAParent())
        KeepWhatHeldForJob(*old);
    finished.completed = Workspace::Finished::Fields(*Loaded());

    // The balance follows from the transaction that the opening balance becomes.
    if (IsNew()) {
        finished.opening = {GetEndingBal(), GetEndingBalHome()};
        if (state) state->edited.openingBalance = GetOpeningBalance(state);
        Write(placeOfEndingBal, BalType());
        Write(placeOfEndingBalHome, BalType());
    }

    TreeElement::FinishSeparateEdit(form, updatesHistory, editState);
    const int root = IsJob() ? FindRootRecNum() : 0;
    if (root != GetParentRootRecNum()) {
        // Its former customer may have moved meanwhile.
        if (!ParentRootChangedInMem()) FailSaveOn(Refuse(Refusal::unreadable));
        SetParentRootRecNum(root);
    }
    if (Result::Failed(RecordTxnInAuditTrail())) FailSaveOn(GetLastFailure(Refusal::restNotSaved));
    if (IsNew()) FailSaveOn(WriteCardNumber());
    if (IsNew() && UsesCurrencies() && GetCurrency().IsNotValid()) SetDefaultCurrency();
    if (const CName* old = GetOldName()) FailSaveOn(MTransFollowName(*old, *this));
}

// A job has the taxes and the terms of its customer, and its form shows none of its own. When it
// becomes a customer of its own, they stay unless others were set.
void CName::KeepWhatHeldForJob(const CName& job) {
    // An undo brings back its own.
    if (GetType() != NAME_CUSTOMER || EdListIsRestored(*this)) return;
    const CName customer(job.FindRootRecNum(), featurePlain);
    if (GetSalesTaxCode() == job.GetSalesTaxCode())
        FailSaveOnRefusal({SetSalesTaxCode(customer.GetSalesTaxCode())});
    if (GetTaxItem() == job.GetTaxItem()) FailSaveOnRefusal({SetTaxItem(customer.GetTaxItem())});
    if (GetTerms() == job.GetTerms()) FailSaveOnRefusal({SetTerms(customer.GetTerms())});
    if (std::strcmp(GetResaleNum(), job.GetResaleNum()) == 0) {
        FailSaveOnRefusal(
            {SetTaxCountry(customer.GetTaxCountry()), SetResaleNum(customer.GetResaleNum())});
    }
}

void CName::NoteSaved(OwnWrites::Fate fate) { GetWorkspace().finished.NoteSaved(std::move(fate)); }

void CName::UndoFinish() {
    if (!Writable()) return;
    GetWorkspace().finished.Undo([this](const Workspace::Finished& finished) {
        // What was changed since then stays.
        NameType saved(*Loaded()), before(*Loaded());
        finished.completed.PutInto(saved);
        finished.entered.PutInto(before);
        GetLayout().TakeOver(Loaded(), &saved, &before);
        if (IsEmployee()) GetWorkspace().usedEmployeeTemplate = finished.usedEmployeeTemplate;
        if (!finished.opening) return;
        Write(placeOfEndingBal, finished.opening->balance);
        Write(placeOfEndingBalHome, finished.opening->homeBalance);
    });
}

// A form composes the address lines of an employee from the parts. Where code changes only these,
// the line that was composed of them follows here.
void CName::PrintNewPlace(const CName& before) {
    const auto compose = [](const AddressDetailType& parts) {
        return ComposePlaceLine(parts.city, parts.state, parts.zip);
    };
    const AddressDetailType parts = before.GetAddressParts();
    const std::string former = compose(parts), now = compose(GetAddressParts());
    if (former.empty() || former == now) return;
    for (int line = 1; line < addressLines; ++line) {
        if (IsPlaceLine(GetAddr(line), parts.city, parts.state, parts.zip)) {
            FailSaveOnRefusal({SetAddr(line, now.c_str())});
        }
    }
}

void CName::FinishEmployee(FormWinTag* form, const CNameEditStateType* state, bool updatesHistory) {
    if (!*GetAddr(0) && !form && *GetNameOnCheck()) {
        FailSaveOnRefusal({SetAddr(0, GetNameOnCheck())});
    } else if (!*GetAddr(0)) {
        // What stands in braces tells two people of one name apart, and isn't printed.
        char printed[sizeof(NameFields::name)];
        NameMerge(printed, GetFirst(), GetMi(), GetLast(), false);
        printed[std::strcspn(printed, "{")] = 0;
        FailSaveOnRefusal({SetAddr(0, printed), SetNameOnCheck(printed)});
    }
    if (form && state) FailSaveOnRefusal({SetState(state->edited.state)});
    const CName nobody(featurePlain), *old = GetOldName();
    if (old && old->IsEmployee() && !form && !EdListIsRestored(*this)) PrintNewPlace(*old);

    CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    // What a caller has entered isn't given up for the template.
    const bool usedTemplate = std::exchange(GetWorkspace().usedEmployeeTemplate, false);
    if (IsNew() && !usedTemplate && employee.IsUntouched()) employee.FillFromEmpTemplate();
    // Another user may have changed the schedule since it was chosen here.
    const auto isNewOnSchedule = [&] {
        const CPayrollEmployee before = CPayrollEmployee::DownCast(*old);
        return before.GetPaySchedule() != employee.GetPaySchedule() ||
               before.GetPayPeriod() != employee.GetPayPeriod();
    };
    if (!old || isNewOnSchedule()) FailSaveOnRefusal({FollowPaySchedule(employee)});
    employee.SetPayrollServiceID();
    if (!PayrollServiceDownloadingData() &&
        EmployeeManagement::SubscriptionDrivenBehaviors().CanUploadPayrollData()) {
        employee.SetToSend(true);
    }
    // An undo brings back the history too.
    if (!updatesHistory || EdListIsRestored(*this)) return;
    UpdateCompensationHistory(old ? *old : nobody, IsNew());
}

// After the write.

Util::Status CheckAccountForDebts(const CName& name) {
    const CCurrency& currency = name.GetCurrency();
    if (!UsesCurrencies() || !name.IsMultiCurrencySupported() || currency.IsNotValid() ||
        currency.IsHomeCurrency()) {
        return {};
    }
    const CAccnt debts(name.GetType() == NAME_CUSTOMER ? SPECIAL_RECEIVABLE : SPECIAL_PAYABLE,
                       specialFind, &currency, false, featurePlain);
    return debts.IsValid() ? Util::Status() : CName::GetLastFailure(Refusal::restNotSaved);
}

void CName::ElementWritten(bool isNew, void* editState) {
    const auto* state = static_cast<const CNameEditStateType*>(editState);
    DoAfterWriteCleanup(isNew, state);

    const CName* old = isNew ? nullptr : GetOldName();
    if (!old || OnlineUpdateNeeded(old->GetPayeeDetails(), GetPayeeDetails())) UpdatePayee(*this);
    OLBLockMgr::UnlockContext(OLBLockMgr::names);
    if (old && old->GetType() == NAME_OTHER && GetType() != NAME_OTHER) {
        OLB_HandleNameDelete(GetRecNum());
    }
    OLB_HandleNameSave(GetRecNum());
    OnlineBanking::AliasMgr::HandleNameSave(*this);
    if (!old) return;

    if (old->ReadRecNum(placeOfParent) != ReadRecNum(placeOfParent) &&
        old->FindRootRecNum() != FindRootRecNum()) {
        ParentRootChanged4Children();
    } else if (IsFieldChangedWhichAffectsChildren()) {
        FailSaveOn(ChangeJobs([](CName&) { return Util::Status(); }));
    }
    // An undo changes the card without a form.
    const bool changesCard =
        state ? state->edited.cardNumberEdited
              : EdListIsRestored(*this) && old->Loaded() &&
                    old->Loaded()->encryptedCardNumber != Loaded()->encryptedCardNumber;
    if (changesCard && !IsServerMode(true)) {
        CardAuthorizations::WarnIfCustomerHasOpenAuthorizations(*this);
    }
}

void CName::DoAfterWriteCleanup(bool isNew, const CNameEditStateType* state) {
    FailSaveOn(FollowWithTaxAccounts());
    GetWorkspace().lostToCurrency = {};
    if (isNew) {
        const auto* finished = GetWorkspace().finished.GetLast();
        const ClosedBooksAgreement asked;
        NewBal(state                           ? state->edited.openingBalance
               : finished && finished->opening ? finished->opening->balance
                                               : BalType());
        if (state && BecomesSalesRep()) AddSalesRep(*this, *state);
        return;
    }
    const CName* old = GetOldName();
    if (!old) return;
    if (old->GetType() != GetType()) {
        FailSaveOn(ChangeNameTypeUpdateTheTargetsThatUseThisName(*this));
        FailSaveOn(ChangeNameTypeUpdateTimeActivities(*this));
    }
    const auto announce = [&](auto place, EdListTag* list) {
        if (ReadRecNum(place) == 0 || ReadRecNum(place) == old->ReadRecNum(place)) return;
        CNotifyDataEdListElement{elementChanged, list, nullptr}.NotifyAll();
    };
    if (GetType() == NAME_CUSTOMER) announce(placeOfCustType, GetCTypeListPtr());
    if (GetType() == NAME_VENDOR) announce(placeOfVendType, GetVTypeListPtr());
}

// An account knows the agency whose tax it tracks, and the agency's tax items post to it. What was
// posted to a former one is still owed, so that one stays an account for taxes.
Util::Status CName::FollowWithTaxAccounts() {
    const auto setAgency = [&](int recNum, const CName& agency) {
        CAccnt* account = FindLockedAccount(recNum);
        return !account || account->GetTaxAgency() == agency ||
               UpdateAccountTaxAgency(*account, agency);
    };
    for (const TaxAccountChange& change : GetTaxAccountChanges()) {
        const bool isStillUsed = change.before == ReadRecNum(placeOfTaxOnSalesAccount) ||
                                 change.before == ReadRecNum(placeOfTaxOnPurchasesAccount);
        const bool isFollowed =
            change.before == 0 || isStillUsed ||
            setAgency(change.before, CName(FindAgencyOwedOn(change.before, *this), featurePlain));
        if (!isFollowed || !setAgency(change.now, *this)) {
            return GetLastFailure(Refusal::restNotSaved);
        }
    }
    for (const auto& item : GetWorkspace().salesTaxItems) {
        if (!Util::Ops::Verify(item->IsWriteLocked(), "pItem->IsWriteLocked()")) continue;
        const ResultCode result = item->SetPostAccnt(GetPostAccntFor(*item));
        if (Result::Failed(result)) return Refuse(result);
        if (!item->WriteToDisk()) return GetLastFailure(Refusal::restNotSaved);
    }
    return {};
}

Util::Status ChangeNameTypeUpdateTheTargetsThatUseThisName(const CName& name) {
    return ChangeTargs(name, [&](TargType& line) {
        if (line.GetName() != ElementRef(name)) return false;
        line.UpdateNamesAfterNameTypeChange(name);
        return true;
    });
}

Util::Status ChangeNameTypeUpdateTimeActivities(const CName& name) {
    std::vector<int> ids;
    Util::Status status = TimeActivityDataType::Find(name.GetRecNum(), ids);
    for (const int id : ids) {
        TimeActivityDataType activity;
        if (const Util::Status read = activity.Read(id); read.Failed()) {
            Util::Ops::Log(
                Util::Ops::error,
                "Time activity read failed when attempting to update the changed name field.");
            Util::Ops::Log(Util::Ops::error, "Error code: " + std::to_string(read.GetCode()));
            continue;
        }
        activity.SetEmployee(name);
        if (status.Succeeded()) status = activity.Write();
    }
    return status;
}

// The form.

bool CName::IsEditDataDirty(void* editState) {
    if (!IsWriteLocked()) return false;
    if (TreeElement::IsEditDataDirty(editState)) return true;
    const auto* state = static_cast<const CNameEditStateType*>(editState);
    const auto* old = static_cast<const CName*>(GetOldEditData());
    if (IsEmployee() && state && old && old->GetStateType() != state->edited.state) return true;
    if (Loaded() && Loaded()->leaveEdited) return true;
    return GetType() == NAME_VENDOR && PrefillAccountsChanged();
}

ResultCode CName::DuplicateFinish(const CAbstractEdListElement& source) {
    const auto* original = dynamic_cast<const CName*>(&source);
    if (!original || !Writable()) return Result::fail;
    // The save encrypts the card anew, and gives a customer ship-to rows of its own.
    Loaded()->cardRecNum = original->GetCardRecNum();
    CopyShipToAddresses(*original);
    Loaded()->shipTo.needsWriting = !Loaded()->shipTo.list.empty();
    Loaded()->hasNotes = Loaded()->hasAttachments = 0;
    *Loaded()->externalIdent = 0;
    if (GetHasEstimate()) InternalSetEstimateTotal(BalType());
    Write(placeOfEndingBal, BalType());
    Write(placeOfEndingBalHome, BalType());
    return Result::ok;
}
