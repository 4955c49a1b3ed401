// The right to see a bank account's register belongs to the account: it comes and goes with it, and
// is renamed when the account or one that it belongs to is.
#include <map>

#include "lists/accounts/el_caccnt.h"
#include "platform/basekit/ops.h"
#include "platform/filewarden/company_file.h"
#include "platform/gatekeep/permission_manager.h"

using namespace OvEnumerations;

namespace {

// A result of 0 is success. Anything else is logged and no more, so a caller that has to stop
// after a failure tests the result itself.
void LogFailure(int result, const char* what) {
    if (result != 0) Util::Ops::Log(Util::Ops::hardError, what);
}

constexpr char addingFailed[] = "Adding a dynamic entitlement failed",
               updatingFailed[] = "Updating a dynamic entitlement failed",
               deletingFailed[] = "Deleting a dynamic entitlement failed";

// Who may not see the register because of an account that stood above it, and doesn't any more.
std::vector<int> GetLostDenials(const CAccnt& before, const CAccnt& parent) {
    // The walk goes up from the former parent and ends at the first account that is the new parent
    // or stands above it. For an account moved from A:B to A, B's denied users are collected and
    // the walk stops at A. Without a new parent it goes to the top.
    std::vector<int> denied;
    for (const CAccnt* above = &before.GetParent(); above && above->IsValid();
         above = static_cast<const CAccnt*>(above->UseAbstractParent())) {
        if (parent == *above || parent.IsDescendant(*above)) break;
        const auto users = Gatekeep::GetThePermissionManager().GetDeniedUsers(above->GetRecNum());
        denied.insert(denied.end(), users.begin(), users.end());
    }
    return denied;
}

// Such an account needs a name too, because the name is the last part of the entitlement's name.
bool HasRegisterRight(const CAccnt& account) {
    return account.GetType() == ACCNT_BANK && *account.GetListName();
}

}  // namespace

Util::TString CAccnt::GetEntitlementFullAccountName() const {
    // An invalid account stands for the top level, so that the parent of a top-level account still
    // gives a usable parent name.
    if (IsNotValid()) return Gatekeep::bankRegistersName;
    return GetEntitlementFullAccountName(GetParent(), GetListName());
}

Util::TString CAccnt::GetEntitlementFullAccountName(const CAccnt& parent,
                                                    const Util::TString& name) {
    std::string full = Gatekeep::bankRegistersName;
    char path[1024] = "";
    // With a parent whose qualified name is Main, the name Checking gives the root name and
    // ":Main:Checking"; without a valid parent it gives the root name and ":Checking".
    if (parent.IsValid()) full += std::string(":") + parent.GetForcedQualifiedNameNoANum(path);
    return Util::TString((full + ":" + name.c_str()).c_str());
}

void AddNewDynamicEntitlement(const Util::TString& name, const Util::TString& parentName) {
    LogFailure(
        Gatekeep::GetThePermissionManager().AddDynamicEntitlement(name.c_str(), parentName.c_str()),
        addingFailed);
}

// The account must still be in its old place here, since the old name is worked out from it. A
// null parent means a move to the top level.
void UpdateBankAccntEntitlementAfterMove(const CAccnt* account, const CAccnt* newParent) {
    if (!HasRegisterRight(*account)) return;
    const CAccnt none(0, featurePlain);
    const std::string before = account->GetEntitlementFullAccountName().c_str();
    const std::string after =
        CAccnt::GetEntitlementFullAccountName(newParent ? *newParent : none, account->GetListName())
            .c_str();
    // Replaces just the leading part that the account and its parts have in common. If
    // R:Old:Savings becomes R:New:Savings, then R:Old:Savings:Kids becomes R:New:Savings:Kids.
    const auto rename = [&](const std::string& name) {
        return Gatekeep::GetThePermissionManager().UpdateDynamicEntitlement(
            name.c_str(), std::string(name).replace(0, before.size(), after).c_str());
    };
    const int result = rename(before);
    LogFailure(result, updatingFailed);
    // When the account's own entitlement keeps its old name, those of its parts must keep theirs,
    // or they would no longer begin with it.
    if (result != 0) return;
    AnyPart(*account, [&](const CAccnt& part) {
        return rename(part.GetEntitlementFullAccountName().c_str()) != 0;
    });
}

void CAccnt::DeleteEntitlement(const Util::TString& name) {
    LogFailure(Gatekeep::GetThePermissionManager().DeleteDynamicEntitlement(name.c_str()),
               deletingFailed);
}
void CAccnt::DeleteEntitlement(const CAccnt& account) {
    if (HasRegisterRight(account)) DeleteEntitlement(account.GetEntitlementFullAccountName());
}

// A denial for an account holds for what is below it: one account on the way up that the user may
// not see is enough to refuse.
bool CAccnt::MayCurrentUserSeeRegister() const {
    for (const CAccnt* account = this; account && account->IsValid();
         account = static_cast<const CAccnt*>(account->UseAbstractParent())) {
        if (!Gatekeep::GetThePermissionManager().MayCurrentUser(account->GetRecNum())) return false;
    }
    return true;
}

// Validate calls this before the save, while the stored account can still be read with its old
// name and place. FollowWithEntitlement uses what is kept here.
void CAccnt::RememberEntitlement() {
    m_entitlement = "";
    if (IsNew()) return;
    const CAccnt stored(GetRecNum(), featureFreshCopy);
    // A parent can still be set when the account is no longer a subaccount. Record 0 then says
    // that there is none.
    const CAccnt parent(GetIsSubAccnt() ? GetParent().GetRecNum() : 0, featurePlain);
    m_deniedUsers = GetLostDenials(stored, parent);
    if (HasRegisterRight(stored)) m_entitlement = stored.GetEntitlementFullAccountName();
}

void CAccnt::FollowWithEntitlement() {
    // The denials of accounts that no longer stand above are set on the account itself, so that a
    // move doesn't open its register to those users.
    for (const int user : m_deniedUsers) {
        LogFailure(Gatekeep::GetThePermissionManager().SetUserMay(user, GetRecNum(), false),
                   updatingFailed);
    }
    const Util::TString before = std::exchange(m_entitlement, Util::TString());
    // The remembered name and the present right decide together: a lost right is deleted, a new
    // one added, one with another name renamed, and one with the same name left alone.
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

// Creates the entitlements of the bank accounts in one go. One dynamic entitlement that is there
// already counts as proof that this has been done.
bool SetBankAccntEntitlement() {
    using namespace Gatekeep;
    PermissionManager& manager = GetThePermissionManager();
    const std::vector<EntitlementDef> known = manager.GetEntitlements(-1, -1, true);
    for (const EntitlementDef& entitlement : known) {
        if (entitlement.id >= firstDynamicId) return true;
    }
    // Half of them would be taken for all.
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return false;
    const int firstId = manager.GetNextDynamicEntId();
    const EntitlementDef* root = manager.FindEntitlementDefById(known, bankRegisters);

    // By record number. An account comes after the one that it belongs to.
    std::map<int, int> ids;
    CAccnt account(0, featurePlain);
    EdListViewIter walk(GetAccntListPtr(), 0, withHidden, &account);
    for (bool more = walk.First(); more; more = walk.Next()) {
        if (!HasRegisterRight(account)) continue;
        // The numbers run without gaps, as the batch update below takes a first number and a
        // count. With a first number of 500, three accounts get 500, 501 and 502.
        const int id = firstId + static_cast<int>(ids.size());
        // A parent that got no entitlement, or no parent at all, puts the account directly under
        // the root.
        const auto parent = ids.find(account.GetParent().GetRecNum());
        const int result = manager.AddDynamicEntitlementRapidly(
            account.GetListName(), id, parent == ids.end() ? bankRegisters : parent->second,
            root ? root->value : 0);
        LogFailure(result, addingFailed);
        if (result != 0) return false;
        ids[account.GetRecNum()] = id;
    }
    const int count = static_cast<int>(ids.size());
    const int result =
        count > 0 ? manager.UpdateDynamicEntitlementForRolesInBatch(firstId, count) : 0;
    LogFailure(result, updatingFailed);
    // The manager is initialised again only after the commit has succeeded.
    if (result != 0 || transaction.Commit().Failed()) return false;
    manager.Init();
    return true;
}
