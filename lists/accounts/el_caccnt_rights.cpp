// The right to see a bank account's register belongs to the account: it comes and goes with it, and
// is renamed when the account or one that it belongs to is.
#include "lists/accounts/el_caccnt.h"
#include "platform/basekit/ops.h"
#include "platform/filewarden/company_file.h"
#include "platform/gatekeep/permission_manager.h"

using namespace OvEnumerations;

namespace {

void LogFailure(int result, const char* what) {
    if (result != 0) Util::Ops::Log(Util::Ops::hardError, what);
}

constexpr char addingFailed[] = "Adding a dynamic entitlement failed",
               updatingFailed[] = "Updating a dynamic entitlement failed",
               deletingFailed[] = "Deleting a dynamic entitlement failed";

bool HasRegisterRight(const CAccnt& account) {
    return account.GetType() == ACCNT_BANK && *account.GetListName();
}

}  // namespace

Util::TString CAccnt::GetEntitlementFullAccountName() const {
    return GetEntitlementFullAccountName(GetParent(), GetListName());
}

Util::TString CAccnt::GetEntitlementFullAccountName(const CAccnt& parent,
                                                    const Util::TString& name) {
    char path[1024] = "";
    if (parent.IsValid()) parent.GetQualifiedNameNoANum(path);
    std::string full = "Bank Registers:";
    if (*path) full += std::string(path) + ":";
    return Util::TString((full + name.c_str()).c_str());
}

void AddNewDynamicEntitlement(const Util::TString& name, const Util::TString& parentName) {
    LogFailure(
        Gatekeep::GetThePermissionManager().AddDynamicEntitlement(name.c_str(), parentName.c_str()),
        addingFailed);
}

void UpdateBankAccntEntitlementAfterMove(const CAccnt* account, const CAccnt* newParent) {
    if (!HasRegisterRight(*account)) return;
    const CAccnt none(0, featurePlain);
    LogFailure(Gatekeep::GetThePermissionManager().UpdateDynamicEntitlement(
                   account->GetEntitlementFullAccountName().c_str(),
                   CAccnt::GetEntitlementFullAccountName(newParent ? *newParent : none,
                                                         account->GetListName())
                       .c_str()),
               updatingFailed);
}

void CAccnt::DeleteEntitlement(const Util::TString& name) {
    LogFailure(Gatekeep::GetThePermissionManager().DeleteDynamicEntitlement(name.c_str()),
               deletingFailed);
}
void CAccnt::DeleteEntitlement(const CAccnt& account) {
    if (HasRegisterRight(account)) DeleteEntitlement(account.GetEntitlementFullAccountName());
}

void CAccnt::RememberEntitlement() {
    m_entitlement = "";
    if (IsNew()) return;
    const CAccnt stored(GetRecNum(), featureFreshCopy);
    if (HasRegisterRight(stored)) m_entitlement = stored.GetEntitlementFullAccountName();
}

void CAccnt::FollowWithEntitlement() {
    const Util::TString before = std::exchange(m_entitlement, Util::TString());
    if (!HasRegisterRight(*this)) {
        if (!before.IsEmpty()) DeleteEntitlement(before);
        return;
    }
    const Util::TString name = GetEntitlementFullAccountName();
    if (before.IsEmpty()) {
        AddNewDynamicEntitlement(name, GetParent().GetEntitlementFullAccountName());
    } else if (std::strcmp(name.c_str(), before.c_str()) != 0) {
        LogFailure(Gatekeep::GetThePermissionManager().UpdateDynamicEntitlement(before.c_str(),
                                                                                name.c_str()),
                   updatingFailed);
    }
}

bool SetBankAccntEntitlement() {
    using Gatekeep::EntitlementDef;
    Gatekeep::PermissionManager& manager = Gatekeep::GetThePermissionManager();
    for (const EntitlementDef& known : manager.GetEntitlements(-1, -1, true)) {
        if (known.id >= Gatekeep::firstDynamicId) return true;
    }
    // Half of them would be taken for all.
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return false;
    CAccnt account(0, featurePlain);
    EdListViewIter walk(GetAccntListPtr(), 0, withHidden, &account);
    for (bool more = walk.First(); more; more = walk.Next()) {
        if (!HasRegisterRight(account)) continue;
        const int result = manager.AddDynamicEntitlement(
            account.GetEntitlementFullAccountName().c_str(),
            account.GetParent().GetEntitlementFullAccountName().c_str());
        LogFailure(result, addingFailed);
        if (result != 0) return false;
    }
    return transaction.Commit().Succeeded();
}
