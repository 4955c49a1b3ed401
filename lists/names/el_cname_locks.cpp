// The locks that a name needs beside its own: that of payroll, that of the customer whose ship-to
// addresses a job shares, and those for what is written after the name.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/names/ship_to_form.h"
#include "lists/small/el_style.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/wageworks/payroll.h"

using namespace OvEnumerations;

// Takes and gives back the locks that saving a name needs beyond the one on its own record. They
// are kept in a Workspace, made on first use, so that a later release knows what is held.
// Payroll's lock goes with the write lock, and the lock on the root customer or vendor is taken
// before ship-to data is edited. For what is written after the name,
// NeedInternalLocks4ElementWritten tells whether locks are needed,
// AcquireInternalLocks4ElementWritten takes them all or none, and
// ReleaseInternalLocks4ElementWritten gives them back.
CName::Workspace& CName::GetWorkspace() const {
    if (!m_workspace.held) m_workspace.held = std::make_shared<Workspace>();
    return *m_workspace.held;
}

// Payroll.

bool CName::AcquireAdditionalWriteLocks(LockReturnInfoType* info) {
    const bool needsPayroll = IsEmployee() && PayrollIsIntegrated();
    // Payroll comes first, and is unlocked again below if the base class refuses, so a refusal
    // leaves no payroll lock behind.
    if (needsPayroll && !GetWorkspace().payrollFeature.LockFeature(info, true)) return false;
    if (TreeElement::AcquireAdditionalWriteLocks(info)) return true;
    if (needsPayroll) GetWorkspace().payrollFeature.UnlockFeature();
    return false;
}

// Gives this name a payroll lock of its own on the strength of the one that the other name holds.
// An element that isn't a name, or a name without that lock, fails the check and nothing is
// locked.
bool CName::ApplyAdditionalWriteLocks(CAbstractEdListElement& other) {
    if (!IsEmployee() || !PayrollIsIntegrated()) return true;
    const auto* name = dynamic_cast<const CName*>(&other);
    return Util::Ops::Verify(name && name->GetWorkspace().payrollFeature.IsLocked(),
                             "pName->m_payrollFeature.IsLocked()") &&
           GetWorkspace().payrollFeature.LockFeature(nullptr, true);
}

void CName::ReleaseAdditionalWriteLocks() {
    // Looks at the workspace directly, because GetWorkspace would make one just to find nothing to
    // release.
    if (m_workspace.held) m_workspace.held->payrollFeature.UnlockFeature();
    TreeElement::ReleaseAdditionalWriteLocks();
    ReleaseShipToRelatedLocks();
    ReleaseWriteLockOnParentRoot();
}

void CName::ReleaseWriteLock() {
    TreeElement::ReleaseWriteLock();
    // The name may still be write locked after one release, and then the root's lock has to stay
    // with it.
    if (!IsWriteLocked()) ReleaseWriteLockOnParentRoot();
}

// The customer at the top.

unsigned char CName::AcquireWriteLockOnParentRoot(LockReturnInfoType& lock) {
    // Set before the checks, so that a failure which doesn't set a status reaches
    // AcquireWriteLockOnParentRootUI as a general lock error.
    lock.status = LockReturnInfoType::none;
    if (!Util::Ops::Verify(
            IsMultiCurrencySupported(),
            "(this->GetType() == NTYPE_CUSTOMER) || (this->GetType() == NTYPE_VENDOR)") ||
        !Util::Ops::Verify(IsWriteLocked(), "this->IsWriteLocked()")) {
        return false;
    }
    auto& held = GetWorkspace().parentRootWriteLock;
    // A repeated call ends here with true while the status is still none, so callers must go by
    // the returned value and not by the status.
    if (held) return true;
    // A name without a parent is its own root, and its write lock, checked above, is enough. For a
    // job, the lock is built in a local and moved only once granted, so a refused one is never
    // taken for held.
    if (HasAParent()) {
        auto root = std::make_unique<EdListWriteLockList>();
        if (!UseAbstractParent() || !root->Add(&lock, GetList(), FindRootRecNum())) return false;
        held = std::move(root);
    }
    // Asked only now, since the data could still change before the lock was there. If it did
    // change, or if that can't be found out, the root's lock is given back, and the status tells
    // the two cases apart.
    bool isChanged = false;
    const bool isKnown = ShipToDataChangedOnDB(isChanged).Succeeded();
    if (isKnown && !isChanged) {
        lock.status = LockReturnInfoType::granted;
        return true;
    }
    held.reset();
    lock.status = isKnown ? LockReturnInfoType::changed : LockReturnInfoType::none;
    return false;
}

// Does the same as AcquireWriteLockOnParentRoot and, on a refusal, tells the person why. The
// message argument matters only when someone else holds the lock.
unsigned char CName::AcquireWriteLockOnParentRootUI(FormWinTag* form, LockReturnInfoType& lock,
                                                    LockErrorMsgType message) {
    constexpr int cannotLock = 2824;
    if (AcquireWriteLockOnParentRoot(lock)) return true;
    switch (lock.status) {
        case LockReturnInfoType::none:
            new DelayedWarnMsg(cannotLock);
            Util::Ops::Log(
                Util::Ops::error,
                "RECORD_LOCK_ERROR - Lock error when trying to lock the parent root record!");
            break;
        case LockReturnInfoType::changed:
            new DelayedShipToDataChangedMsg(this, form);
            break;
        case LockReturnInfoType::inUse:
            if (message == shipToDataInUse && GetLockFailure().Succeeded()) {
                new DelayedShipToDataInUseMsg(GetName(), WhoHasTheLock(lock).c_str());
            } else {
                EdListTellWhyLocked(lock, GetList(), form);
            }
            break;
        case LockReturnInfoType::deleted:
            new DelayedWarnMsg(
                Refuse(Refusal::namesDeleted, UseAbstractParent()->GetName(), GetList())
                    .GetMessage()
                    .c_str());
            break;
        default:
            Util::Ops::Log(Util::Ops::error,
                           "Unhandled lock error when trying to lock the parent root record!");
    }
    return false;
}

void CName::ReleaseWriteLockOnParentRoot() {
    if (m_workspace.held) m_workspace.held->parentRootWriteLock.reset();
}

short CName::BeforeKey(short object, KeyEvenInfoTag*, FormWinTag* form) {
    if (object != ShipToForm::comboBox && std::ranges::count(ShipToForm::lines, object) == 0) {
        return 0;
    }
    // The key may be the first one that a person types in the form.
    if (!IsWriteLocked() && !EdListElementAcquireLock(this, lockWrite, form, 0, nullptr)) return 1;
    LockReturnInfoType lock;
    // The name's own write lock has to come first, because AcquireWriteLockOnParentRoot checks for
    // it. The result is 0 when the lock is there and 1 when it was refused.
    return !AcquireWriteLockOnParentRootUI(form, lock, shipToDataInUse);
}

// What is written after the name.

std::vector<std::shared_ptr<CAccnt>> CName::FindOpeningBalanceAccounts(FeatureType feature) const {
    // For types without an opening balance the list is empty, which the caller's all_of counts as
    // granted. Of the two accounts, only the receivable or payable one is given the name's
    // currency.
    if (!IsMultiCurrencySupported()) return {};
    const bool isCustomer = GetType() == NAME_CUSTOMER;
    return {std::make_shared<CAccnt>(isCustomer ? SPECIAL_RECEIVABLE : SPECIAL_PAYABLE,
                                     specialCreate, &GetCurrency(), false, feature),
            std::make_shared<CAccnt>(isCustomer ? SPECIAL_OPENING_INCOME : SPECIAL_OPENING_EXPENSE,
                                     specialCreate, false, feature)};
}

// Doesn't ask whether the employee is new; callers combine it with IsNew.
bool CName::BecomesSalesRep() const {
    return IsEmployee() && PrefGetPrefHandle()->GetMarkNewEmpAsRep();
}

std::vector<CName::TaxAccountChange> CName::GetTaxAccountChanges() const {
    std::vector<TaxAccountChange> changes;
    if (GetType() != NAME_VENDOR || !SeedbankCachedValues::UsingExtendedTaxModel()) return changes;
    const CName* old = GetOldName();
    for (const auto place : {placeOfTaxOnPurchasesAccount, placeOfTaxOnSalesAccount}) {
        // A name without an older state counts as having had account 0. A new vendor with account
        // 7 for purchases and none for sales thus yields the single change from 0 to 7.
        const TaxAccountChange change{old ? old->ReadRecNum(place) : 0, ReadRecNum(place)};
        if (change.before != change.now) changes.push_back(change);
    }
    return changes;
}

// The account that a tax item of this agency should post to; lockTaxItem compares it with the one
// that the item has now.
const CAccnt& CName::GetPostAccntFor(const CItem& taxItem) const {
    return taxItem.GetIsUsedOnPurchTrans() ? GetTaxOnPurchasesAccount() : GetTaxOnSalesAccount();
}

bool CName::NeedInternalLocks4ElementWritten(void* editState) {
    const BalType opening = GetOpeningBalance(static_cast<CNameEditStateType*>(editState));
    if (IsNew() && IsMultiCurrencySupported() && opening.IsNonZero()) {
        // The template of the transaction may have to be made, which isn't part of this save.
        if (CCustomStyle style(featurePlain); GetType() == NAME_CUSTOMER) {
            // The sign picks the form: an opening balance of -50 needs the template of a credit
            // memo, one of 200 that of an invoice. Vendors skip this step.
            ELStyleGetDefaultForView(&style,
                                     opening.IsNegative() ? TVIEW_CREDITMEMO : TVIEW_INVOICE,
                                     styleFollowsPreferences);
        }
        return true;
    }
    // Without an opening balance, three things still call for locks: a new employee who becomes a
    // sales rep, a foreign currency, and a changed tax account.
    return (IsNew() && BecomesSalesRep()) || !GetCurrency().IsHomeCurrency() ||
           !GetTaxAccountChanges().empty();
}

bool CName::AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) {
    Workspace& work = GetWorkspace();
    // An account already in the workspace counts as granted, so one that appears in two changes is
    // locked once and released once. It is added only after its lock is granted, which keeps the
    // release from touching others.
    const auto lockAccount = [&](const std::shared_ptr<CAccnt>& account) {
        if (account->IsNotValid() || FindLockedAccount(account->GetRecNum())) return true;
        if (!account->AcquireInternalLock(info)) return false;
        work.accounts.push_back(account);
        return true;
    };
    // An item can name this vendor without being affected. Only a sales tax item that has this
    // name as its agency and posts to a different account than it should is locked.
    const auto lockTaxItem = [&](int recNum) {
        const auto item = std::make_shared<CItem>(recNum, featurePlain);
        if (item->GetType() != ITEM_SALES_TAX || item->GetTaxAgency() != *this ||
            item->GetPostAccnt() == GetPostAccntFor(*item)) {
            return true;
        }
        if (!item->AcquireWriteLock(info)) return false;
        work.salesTaxItems.push_back(item);
        return true;
    };

    bool isGranted = true;
    if (IsNew() && BecomesSalesRep()) {
        // The lock on the list isn't given info, so it is cleared here and can't report an earlier
        // refusal.
        if (info) *info = {};
        isGranted = static_cast<bool>(work.salesRepList.emplace(GetSalesRepListPtr()));
    } else {
        const FeatureType feature = FeatureTypeForSpecialAccnt(GetFeatureType());
        // The name's own lock comes last, and the assignment records it even inside the condition,
        // so that the release knows whether to give it back.
        isGranted = std::ranges::all_of(FindOpeningBalanceAccounts(feature), lockAccount) &&
                    (work.holdsOwnLock = AcquireInternalLock(info));
    }
    const std::vector<TaxAccountChange> changes = GetTaxAccountChanges();
    for (const TaxAccountChange& change : changes) {
        for (const int account : {change.before, change.now}) {
            // Both the old and the new account are needed. After the first refusal no further lock
            // is tried.
            isGranted = isGranted && lockAccount(std::make_shared<CAccnt>(account, featurePlain));
        }
    }
    // Items can name only a record that already exists, so a new vendor has none to search for.
    if (isGranted && !changes.empty() && IsNotNew()) {
        std::vector<int> items;
        isGranted = GetNaming(*GetItemListPtr(), *this, items).Succeeded() &&
                    std::ranges::all_of(items, lockTaxItem);
    }
    // Gives back whatever was granted before the refusal, so the caller holds either everything or
    // nothing.
    if (!isGranted) ReleaseInternalLocks4ElementWritten();
    return isGranted;
}

// The account still belongs to the workspace, so the pointer is good only until the locks are
// released.
CAccnt* CName::FindLockedAccount(int recNum) const {
    for (const auto& account : GetWorkspace().accounts) {
        if (account->GetRecNum() == recNum) return account.get();
    }
    return nullptr;
}

void CName::ReleaseInternalLocks4ElementWritten() {
    Workspace& work = GetWorkspace();
    work.salesRepList.reset();
    // Each list is emptied as it is taken, and the flag is cleared the same way, so a second call
    // releases nothing twice and a call after a partial acquire releases just what was granted.
    for (const auto& account : std::exchange(work.accounts, {})) account->ReleaseInternalLock();
    if (std::exchange(work.holdsOwnLock, false)) ReleaseInternalLock();
    for (const auto& item : std::exchange(work.salesTaxItems, {})) item->ReleaseWriteLock();
}
