// The tab of the edit form with the online services of an account: its bank, how the bank knows the
// company, and which services are used.
#include "lists/accounts/el_accnt.h"
#include "lists/accounts/el_accnt_objects.h"
#include "platform/bankroute/connections.h"
#include "platform/bankwire/bank_logos.h"
#include "platform/bankwire/joined_lock.h"
#include "platform/basekit/configuration.h"
#include "platform/basekit/ops.h"
#include "platform/formsmith/sub_form.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/id_texts.h"

using namespace AccntForm;

namespace {

const CBFunctor0 nobody;

// What a bank has for the account, without its downloads and with them.
constexpr short paymentObjects[] = {connectionFrame, bankLabel,    customerIdLabel, bankName,
                                    customerId,      lastDownload, paymentsBox};

void EnableServices(FormMgrTag* page, bool enabled) {
    Enable(page, enabled, paymentObjects, downloadsBox);
}

unsigned char& ServicesFlag(FormMgrTag* page) {
    return GetAccntEditState(&page->window)->usesServices;
}
void SetServicesFlag(FormMgrTag* page, bool on) {
    ServicesFlag(page) = on;
    Refresh(page, activateButton, deactivateButton);
}

constexpr int unsent = 711, cantBeModified = 721, changeAgain = 961;

bool HasSomethingWaiting(const CAccnt& account) {
    return OVBAnyUnsentTransForAccnt(account) || OVBAnyEmailForAccnt(account, messageToRead);
}

// As with the settings themselves, the first change only takes the lock. Answers the warning.
int TakeOnlineLock() {
    return OLBLockMgr::LockForContext(OLBLockMgr::accounts, 1) ? changeAgain : cantBeModified;
}

// A change that the tab makes by itself. Nobody is there to repeat it when it has only taken the
// lock of online banking, and others may go on editing the account.
void Correct(CAccnt& account, const std::function<ResultCode()>& change) {
    const bool wasLocked = account.IsWriteLocked();
    if (!account.AcquireWriteLock()) return;
    if (change() == AccntResult::onlineLockTaken) change();
    if (!wasLocked) account.ReleaseWriteLock();
}

bool IsOffered(const CAccnt& account, OnlineService service) {
    return BankHandlesAccountType(account.GetOnlineBankName(), service,
                                  static_cast<int>(account.GetOnlineAccntType()));
}

// An account that lacks them starts with the bank used last, and the id that the bank knows.
void CompleteSettings(CAccnt& account) {
    if (const std::string bank = OVBGetLastBankName();
        account.IsNotValidOnlineBankID() && !bank.empty()) {
        Correct(account, [&] { return account.SetOnlineBankID(GetPersistantID(bank.c_str())); });
    }
    const std::string id = OVBGetCurrentSSN(account.GetOnlineBankName());
    if (!*account.GetOnlineSSN() && !id.empty()) {
        Correct(account, [&] { return account.SetOnlineSSN(id); });
    }
}

bool OnlineTabSetup(FormMgrTag* page, CAccnt& account) {
    if (account.GetOnlineEnabled(false)) CompleteSettings(account);
    SetServicesFlag(page, account.GetOnlineBanking() || account.GetOnlineBillPmt());
    if (!SubFormSetOffsets(page, GetOVListsInstance(), onlineSubForm, onlineSubForm,
                           {{activateButton, &ServicesFlag(page)},
                            {customerId, account.OnlineSSNBinder()},
                            {downloadsBox, account.OnlineBankingBinder()},
                            {paymentsBox, account.OnlineBillPaymentBinder()}})) {
        return false;
    }
    const std::uint32_t bank = account.GetOnlineBankID();
    if (Util::CompareStrings(account.GetOnlineSSN(), "notapplicable", Util::LetterCase::ignore) ==
            0 &&
        bank != 0 && EBCache::IsAnyAcctExpFileLinkPreferred(bank)) {
        FormWinDisableObj(page, customerId);
    }
    if (account.IsSpecialOnlineBank()) FormWinDisableObj(page, downloadsBox);
    CNotifyOnlineBankingDataChange{page}.NotifyAll();
    return true;
}

// A service that the bank has stopped is off. Where files are loaded from the bank's website, what
// is on stays on.
void ShowService(FormMgrTag* page, CAccnt& account, short object, OnlineService service, bool isOn,
                 ResultCode (CAccnt::*set)(unsigned char, CBFunctor0)) {
    const bool offered =
        (isOn && EBCache::IsBrandingFileLinkPreferredS(account.GetOnlineBankName())) ||
        IsOffered(account, service);
    // Once a person has deactivated all services, only activating them brings the boxes back.
    Enable(page, offered && account.GetShowOnlineTab(), object);
    if (offered || !isOn) return;
    Correct(account, [&] { return (account.*set)(false, nobody); });
    FormWinRefreshObj(page, object);
}

void ShowBank(FormMgrTag* page, CAccnt& account) {
    const char* bank = account.GetOnlineBankName();
    FormWinSetObjTitle(page, bankName, bank);
    FormWinSetObjTitle(page, accountName, account.GetListName());
    const Bitmap* logo = GetBankBitmap(account.GetOnlineBankID(), colorForm);
    FormMgrSetObjPicture(page, bankLogo, logo);
    Show(page, logo != nullptr, bankLogo);
    const OnlineStatement statement = OVBGetAcctStmtByAcctRef(account);
    Util::TString text;
    text.Format("Last Download: %s (%d transactions)", DateToString(statement.date).c_str(),
                statement.transactions);
    FormWinSetObjTitle(page, lastDownload, text.c_str());
    if (EBCache::IsExpFileLinkPreferred(account.GetRecNum()) &&
        IsBankDataServiceSupported(GetPersistantID(bank))) {
        FormWinHideObj(page, lastDownload);
    }
    ShowService(page, account, downloadsBox, statementDownloads, account.GetOnlineBanking(),
                &CAccnt::SetOnlineBanking);
    if (account.IsSpecialOnlineBank()) FormWinDisableObj(page, downloadsBox);
    ShowService(page, account, paymentsBox, billPayments, account.GetOnlineBillPmt(),
                &CAccnt::SetOnlineBillPmt);
}

// Takes back what a person has just done; false for a field whose change stays.
bool OnlineTabRevertField(FormMgrTag* page, CAccnt& account, short object) {
    switch (object) {
        case downloadsBox:
            account.SetOnlineBanking(!account.GetOnlineBanking(), nobody);
            break;
        case paymentsBox:
            account.SetOnlineBillPmt(!account.GetOnlineBillPmt(), nobody);
            break;
        case activateButton:
        case deactivateButton:
            SetServicesFlag(page, object == deactivateButton);
            break;
        default:
            return false;
    }
    FormWinRefreshObj(page, object);
    return true;
}

void SetOnline(CAccnt& account, bool on) {
    account.SetOnlineEnabled(on);
    account.SetShowOnlineTab(on);
    if (const Util::Status status = on ? OVBEnableAccount(account) : Util::Status();
        status.Failed()) {
        OVWarnMsgO(status.GetMessage().c_str());
    }
}

void RefuseField(FormMgrTag* page, CAccnt& account, short object, ResultCode result, bool stays) {
    account.OnValidateFieldFailed(object, page->Find(object), result, &page->window);
    SetServicesFlag(page, stays);
}

void Activate(FormMgrTag* page, CAccnt& account) {
    const ResultCode refused = account.ValidateOnlineBanking(true);
    if (Result::Failed(refused)) return RefuseField(page, account, downloadsBox, refused, false);
    const bool isSpecial = account.IsSpecialOnlineBank();
    isSpecial ? account.SetOnlineBillPmt(true, nobody) : account.SetOnlineBanking(true, nobody);
    if (isSpecial) account.SetOnlineBanking(false, nobody);
    SetOnline(account, true);
    EnableServices(page, true);
    if (isSpecial) {
        FormWinDisableObj(page, downloadsBox);
    } else {
        Enable(page, IsOffered(account, billPayments), paymentsBox);
    }
    SetServicesFlag(page, true);
}

void Deactivate(FormMgrTag* page, CAccnt& account) {
    if (const ResultCode refused = account.ValidateOnlineBanking(false); Result::Failed(refused)) {
        return RefuseField(page, account, downloadsBox, refused, true);
    }
    if (const ResultCode refused = account.ValidateOnlineBillPmt(false); Result::Failed(refused)) {
        return RefuseField(page, account, paymentsBox, refused, true);
    }
    account.SetOnlineBillPmt(false, nobody);
    account.SetOnlineBanking(false, nobody);
    SetOnline(account, false);
    EnableServices(page, false);
    SetServicesFlag(page, false);
}

std::int64_t ChangeServices(FormMgrTag* page, CAccnt& account, short object) {
    constexpr int paymentsAreSetUpAtTheBank = 1748;
    std::uint8_t banking = account.GetOnlineBanking(), payments = account.GetOnlineBillPmt();
    const bool isAdjusted = OVBValidateAccntTypeForSvcs(account.GetOnlineAccntType(), banking,
                                                        payments, account.GetOnlineBankName());
    if (isAdjusted) {
        account.SetOnlineBanking(banking, nobody);
        account.SetOnlineBillPmt(payments, nobody);
        FormWinRefreshObj(page, downloadsBox);
        FormWinRefreshObj(page, paymentsBox);
    } else {
        account.SetOnlineEnabled(banking || payments);
    }
    if (object == paymentsBox && payments && !account.IsSpecialOnlineBank()) {
        OVWarnMsgO(paymentsAreSetUpAtTheBank);
    }
    return isAdjusted;
}

std::int64_t ChangeCustomerId(FormMgrTag* page, CAccnt& account) {
    OFXUserIDType ofx(account.GetOnlineSSN());
    FederalIDOrSSNType federal(account.GetOnlineSSN());
    IDText& id =
        EBCache::IsBankOFX(account.GetOnlineBankName()) ? static_cast<IDText&>(ofx) : federal;
    const bool isSound = id.Verify(true);
    char text[sizeof(AccntFields::onlineSSN)];
    StoreText(text, id.c_str());
    account.SetOnlineSSN(text, nobody);
    FormWinRefreshObj(page, customerId);
    return !isSound;
}

std::int64_t OnlineTabFieldDataChanged(FormMgrTag* page, CAccnt& account, short object) {
    const auto refuse = [&](int warning) {
        const bool reverted = OnlineTabRevertField(page, account, object);
        if (reverted) OVWarnMsgO(warning);
        return reverted;
    };
    if (!OVBCanModifyOnlineAcct(account)) return refuse(cantBeModified);
    if (HasSomethingWaiting(account)) return refuse(unsent);
    if (!OLBLockMgr::IsLocked()) return refuse(TakeOnlineLock());
    OLBLockContext(OLBLockMgr::accounts);
    switch (object) {
        case customerId:
            return ChangeCustomerId(page, account);
        case downloadsBox:
        case paymentsBox:
            return ChangeServices(page, account, object);
        case activateButton:
            Activate(page, account);
            return 0;
        case deactivateButton:
            Deactivate(page, account);
            return 0;
        default:
            return 0;
    }
}

long Warn(FormMgrTag* page, short field, int warning) {
    FormWinRefreshObj(page, field);
    OVWarnMsgO(warning);
    return 1;
}

long ValidateCustomerId(FormMgrTag* page, const CAccnt& account, const char* text) {
    constexpr int noId = 1074, idIsFixed = 803;
    char id[sizeof(AccntFields::onlineSSN)];
    StoreText(id, text);
    const ResultCode result = account.ValidateOnlineSSNWithBankID(id, true);
    if (result == AccntResult::taxIDForm) return Warn(page, customerId, noId);
    if (result == AccntResult::taxIDIsFixed) {
        const char* bank = account.GetOnlineBankName();
        OVWarnMsgO(Text(Strings::refusals, idIsFixed, bank, bank).c_str());
    }
    if (Result::Failed(result)) FormWinRefreshObj(page, customerId);
    return Result::Failed(result);
}

}  // namespace

bool IsBankDataServiceSupported(unsigned long bankId) {
    try {
        return FileSystem::DCE::GetValue3("OLBEFL_V2", std::to_string(bankId),
                                          "isBankDataServiceSupported") == "1";
    } catch (const std::exception&) {
        Util::Ops::Log(Util::Ops::error, "BankDataService::IsSupported::Unable to read DCE flag");
        return false;
    }
}

long AccntValidateOnlineFields(FormMgrTag* page, const CAccnt& account, short field,
                               const char* text) {
    const char* stored = field == routingField        ? account.GetOnlineRoutingNum()
                         : field == onlineNumberField ? account.GetOnlineAccntNum()
                                                      : account.GetOnlineSSN();
    if (std::strcmp(text, stored) != 0) {
        if (HasSomethingWaiting(account)) return Warn(page, field, unsent);
        if (!OLBLockMgr::IsLocked()) return Warn(page, field, TakeOnlineLock());
    }
    if (!*text) return 0;
    const char* bank = account.GetOnlineBankName();
    if (field == routingField) return OVOLValidateRoutingNum(text, true, bank);
    if (field == onlineNumberField) return OVOLValidateAccountNum(text, bank, true, false, nullptr);
    return ValidateCustomerId(page, account, text);
}

std::int64_t OnlineTabFormProc(FormMgrTag* page, FormEventType event, FormObjTag* object,
                               short objectId, std::int64_t lData1, std::int64_t lData2) {
    CAccnt& account = *static_cast<CAccnt*>(SubFormGetRefCon(page));
    switch (event) {
        case formFieldEntered:
            if (objectId != routingField && objectId != onlineNumberField &&
                objectId != customerId) {
                return 0;
            }
            return AccntValidateOnlineFields(page, account, objectId,
                                             ListData::Pointer<const char>(lData2));
        case formDataChanged:
            return OnlineTabFieldDataChanged(page, account, objectId);
        case subFormFirstField:
            return bankName;
        case subFormSetUp:
            return !OnlineTabSetup(page, account);
        case subFormRefresh:
            ShowBank(page, account);
            return 0;
        case formFieldRefused:
            account.OnValidateFieldFailed(objectId, object, static_cast<ResultCode>(lData1),
                                          &page->window);
            return 0;
        default:
            return 0;
    }
}
