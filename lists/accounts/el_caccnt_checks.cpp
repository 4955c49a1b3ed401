// What an account keeps for ordering printed checks: attributes, most of which accounts never have.
#include "lists/accounts/el_caccnt.h"
#include "platform/commandhub/command.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/global_values.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/settings_file.h"
#include "platform/traitbox/container_catalog.h"

namespace {

constexpr char owner[] = "{39E64971-C783-415F-98DC-ABFD748F90CB}",
               reorderNumber[] = "Check Reorder Number", accountId[] = "ZMAccountId",
               orderId[] = "ZMOrderId", ordered[] = "CheckOrderFromOV";

// What this installation remembers of earlier orders.
constexpr char section[] = "PREFS", fromProduct[] = "OrderFromProduct";

bool menuState = false;

bool IsSwitchedOffHere() {
    return UtilGetPrivateProfileInt(section, fromProduct, -999, GetFileNameForVisibility(1)) > 0;
}

}  // namespace

const Util::TString& CAccnt::GetAttribute(const char* name, Util::TString& text) const {
    const std::string* found = GetAttributeContainer().Find(name, owner);
    const char* value = found ? found->c_str() : "";
    // Whoever has asked before may still look at the characters.
    if (std::strcmp(text.c_str(), value) != 0) text = value;
    return text;
}

ResultCode CAccnt::CreateAttribute(const char* name) {
    if (!ReadFromDisk()) return Result::fail;
    CAttributeContainer& attributes = GetAttributeContainer();
    return attributes.Find(name, owner) ? Result::ok : attributes.Set(name, owner, "");
}

ResultCode CAccnt::SetAttribute(const char* name, const Util::TString& value) {
    KeepUnchangedRecord();
    AccntType* record = Writable();
    if (!record) return Result::fail;
    const ResultCode result = GetAttributeContainer().Set(name, owner, value.c_str());
    if (Result::Failed(result)) return result;
    record->variableFieldsUpdated = 1;
    SetDirty(userFieldsDirty, rowDataDirty);
    return result;
}

const Util::TString& CAccnt::GetCheckReorderNumber() const {
    return GetAttribute(reorderNumber, m_checkReorderNumber);
}
const Util::TString& CAccnt::GetZMAccountId() const {
    return GetAttribute(accountId, m_zmAccountId);
}
const Util::TString& CAccnt::GetZMOrderId() const { return GetAttribute(orderId, m_zmOrderId); }

ResultCode CAccnt::ValidateCheckReorderNumber(const Util::TString& number) {
    const char* text = number.c_str();
    return text[std::strspn(text, "0123456789")] ? AccntResult::reorderNumberDigits : Result::ok;
}

ResultCode CAccnt::SetCheckReorderNumber(const Util::TString& number, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    ResultCode result = ValidateCheckReorderNumber(number);
    if (!Result::Failed(result)) result = SetAttribute(reorderNumber, number);
    if (!Result::Failed(result)) GetCheckReorderNumberNotificationList()->AdviseAllExcept(sender);
    return result;
}

ResultCode CAccnt::SetZMAccountId(const Util::TString& id) {
    if (id.IsEmpty()) return Result::ok;
    const ResultCode result = CreateZMCheckReorderFields();
    return Result::Failed(result) ? result : SetAttribute(accountId, id);
}
ResultCode CAccnt::SetZMOrderId(const Util::TString& id) {
    if (id.IsEmpty()) return Result::ok;
    const ResultCode result = CreateZMCheckReorderFields();
    return Result::Failed(result) ? result : SetAttribute(orderId, id);
}

ResultCode CAccnt::CreateCheckReorderField() { return CreateAttribute(reorderNumber); }
ResultCode CAccnt::CreateZMCheckReorderFields() {
    const ResultCode result = CreateAttribute(orderId);
    return Result::Failed(result) ? result : CreateAttribute(accountId);
}

bool CAccnt::IsZMCheckReorderFieldsSet() const {
    return !GetZMAccountId().IsEmpty() && !GetZMOrderId().IsEmpty();
}

bool CAccnt::GetCheckOrderMenuState() { return menuState; }
void CAccnt::SetCheckOrderMenuState(bool on) { menuState = on; }

bool CAccnt::IsOrderFromProduct() {
    const auto* attributes =
        IsSwitchedOffHere() ? nullptr : GetCompanyFileAttributeContainer(owner);
    menuState = attributes && attributes->Find(ordered, owner);
    return menuState;
}

ResultCode CAccnt::SetOrderFromProduct() {
    constexpr char orderCount[] = "HXT.OrderCount";
    if (CGlobalValueCache* values = CGlobalValueCache::GetCache()) {
        const DateType32 today = GetSystemDate();
        values->Set(fromProduct, "1");
        values->Set("HXT.LastOrderDate", today.year * 10000 + today.month * 100 + today.day);
        values->Set(orderCount, static_cast<std::uint16_t>(values->GetNumber(orderCount) + 1));
    }
    if (IsOrderFromProduct()) return Result::ok;
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return Result::fail;
    CCompanyFileAttributeContainer* attributes = GetCompanyFileAttributeContainer(owner);
    const ResultCode result = attributes ? attributes->Set(ordered, owner, "true") : Result::fail;
    if (Result::Failed(result)) return result;
    if (attributes->Save().Failed() || transaction.Commit().Failed()) return Result::fail;
    if (IsSwitchedOffHere()) {
        UtilWritePrivateProfileString(section, fromProduct, "0", GetFileNameForVisibility(1));
    }
    menuState = true;
    return Result::ok;
}

void CAccnt::CheckOrderingInfo(CheckOrderInfoType kind) {
    if (kind == orderForNewAccount) {
        OVCommands.Execute("ovw:HXTOrderChecksNewAccount").LogFailure();
    } else if (IsOrderFromProduct()) {
        CArguments arguments;
        arguments.PutString(accountId, GetZMAccountId().c_str());
        arguments.PutString(orderId, GetZMOrderId().c_str());
        OVCommands.Execute("ovw:HXTOrderChecksEditAccount?" + arguments.GetText()).LogFailure();
    } else {
        OVCommands.Execute("ovw:HXTOrderChecksEditAccount").LogFailure();
    }
}

void CAccnt::NoteCheckOrder(const CAccnt& saved) {
    if (!std::exchange(m_checkOrderFlag, 0)) return;
    m_checkOrderOutcome = saved.WasSavedAsNew() ? orderForNewAccount : orderForAccount;
    m_checkOrderAccount = saved.GetRecNum();
}

void CAccnt::FinishCheckOrder() {
    const CheckOrderInfoType outcome = std::exchange(m_checkOrderOutcome, orderNothing);
    // The form may show the next account by now.
    if (outcome != orderNothing) {
        CAccnt(m_checkOrderAccount, featurePlain).CheckOrderingInfo(outcome);
    }
}
