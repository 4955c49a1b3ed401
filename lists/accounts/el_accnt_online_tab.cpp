// The tab of the edit form with the online services of an account: its bank, how the bank knows the
// company, and which services are used.
#include "lists/accounts/el_accnt.h"
#include "lists/accounts/el_accnt_objects.h"
#include "platform/bankroute/connections.h"
#include "platform/basekit/configuration.h"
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

bool IsBankDataServiceSupported(std::uint32_t bankId) {
    return FileSystem::DCE::GetValue3("OLBEFL_V2", std::to_string(bankId),
                                      "isBankDataServiceSupported") == "1";
}

bool IsOffered(const CAccnt& account, OnlineService service) {
    return BankHandlesAccountType(account.GetOnlineBankName(), service,
                                  static_cast<int>(account.GetOnlineAccntType()));
}

bool SetUp(FormMgrTag* page, CAccnt& account) {
    if (account.GetOnlineEnabled(false) && account.AcquireWriteLock()) {
        if (account.IsNotValidOnlineBankID()) {
            account.SetOnlineBankID(GetPersistantID(OVBGetLastBankName().c_str()), nobody);
        }
        const std::string id = OVBGetCurrentSSN(account.GetOnlineBankName());
        if (!*account.GetOnlineSSN() && !id.empty()) {
            char text[sizeof(AccntFields::onlineSSN)];
            StoreText(text, id.c_str());
            account.SetOnlineSSN(text, nobody);
        }
    }
    SetServicesFlag(page, account.GetOnlineBanking() || account.GetOnlineBillPmt());
    if (!SubFormSetOffsets(page, GetOVListsInstance(), 103, 103,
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
    CNotify<CNotifyOnlineBankingDataChange>::NotifyAll({});
    return true;
}

// A service that the bank has stopped is off.
void ShowService(FormMgrTag* page, CAccnt& account, short object, bool offered, bool isOn,
                 ResultCode (CAccnt::*set)(unsigned char, CBFunctor0)) {
    Enable(page, offered, object);
    if (offered || !isOn) return;
    const bool wasLocked = account.IsWriteLocked();
    if (!account.AcquireWriteLock()) return;
    (account.*set)(false, nobody);
    if (!wasLocked) account.ReleaseWriteLock();
    FormWinRefreshObj(page, object);
}

void ShowBank(FormMgrTag* page, CAccnt& account) {
    const char* bank = account.GetOnlineBankName();
    FormWinSetObjTitle(page, bankName, bank);
    FormWinSetObjTitle(page, accountName, account.GetListName());
    const OnlineStatement statement = OVBGetAcctStmtByAcctRef(account);
    Util::TString text;
    text.Format("Last Download: %s (%d transactions)", DateToString(statement.date).c_str(),
                statement.transactions);
    FormWinSetObjTitle(page, lastDownload, text.c_str());
    if (EBCache::IsExpFileLinkPreferred(account.GetRecNum()) &&
        IsBankDataServiceSupported(GetPersistantID(bank))) {
        FormWinHideObj(page, lastDownload);
    }
    const bool usesFile = EBCache::IsBrandingFileLinkPreferredS(bank) && account.GetOnlineBanking();
    ShowService(page, account, downloadsBox, usesFile || IsOffered(account, statementDownloads),
                account.GetOnlineBanking(), &CAccnt::SetOnlineBanking);
    if (account.IsSpecialOnlineBank()) FormWinDisableObj(page, downloadsBox);
    ShowService(page, account, paymentsBox, IsOffered(account, billPayments),
                account.GetOnlineBillPmt(), &CAccnt::SetOnlineBillPmt);
}

// Takes back what a person has just done; false for a field whose change stays.
bool Revert(FormMgrTag* page, CAccnt& account, short object) {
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

void Refuse(FormMgrTag* page, CAccnt& account, short object, ResultCode result, bool stays) {
    account.OnValidateFieldFailed(object, page->Find(object), result, &page->window);
    SetServicesFlag(page, stays);
}

void Activate(FormMgrTag* page, CAccnt& account) {
    const ResultCode refused = account.ValidateOnlineBanking(true);
    if (Result::Failed(refused)) return Refuse(page, account, downloadsBox, refused, false);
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
        return Refuse(page, account, downloadsBox, refused, true);
    }
    if (const ResultCode refused = account.ValidateOnlineBillPmt(false); Result::Failed(refused)) {
        return Refuse(page, account, paymentsBox, refused, true);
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
    constexpr int cantBeModified = 721, unsent = 711, changeAgain = 961, messages = 1;
    const auto refuse = [&](int warning) {
        const bool reverted = Revert(page, account, object);
        if (reverted) OVWarnMsgO(warning);
        return reverted;
    };
    if (!OVBCanModifyOnlineAcct(account)) return refuse(cantBeModified);
    if (OVBAnyUnsentTransForAccnt(account) || OVBAnyEmailForAccnt(account, messages)) {
        return refuse(unsent);
    }
    // As with the settings themselves, the first change only takes the lock.
    if (!OLBLockMgr::IsLocked()) {
        return refuse(OLBLockMgr::LockForContext(OLBLockMgr::accounts, 1) ? changeAgain
                                                                          : cantBeModified);
    }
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

}  // namespace

std::int64_t OnlineTabFormProc(FormMgrTag* page, FormEventType event, FormObjTag* object,
                               short objectId, std::int64_t lData1, std::int64_t) {
    CAccnt& account = *static_cast<CAccnt*>(SubFormGetRefCon(page));
    switch (event) {
        case formDataChanged:
            return OnlineTabFieldDataChanged(page, account, objectId);
        case subFormFirstField:
            return bankName;
        case subFormSetUp:
            return !SetUp(page, account);
        case subFormShown:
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
