// What an account's online settings may be. Banks have rules of their own for the numbers, and all
// accounts at a bank share one customer id. Nothing changes while something waits for the bank.
#include <algorithm>

#include "frame/proxies.h"
#include "lists/accounts/el_accnt.h"
#include "platform/bankroute/connections.h"
#include "platform/entrymill/problem_checkpoint.h"
#include "platform/formsmith/messages.h"
#include "platform/toolbench/id_texts.h"

using namespace OvEnumerations;

namespace {

// What a bank answers about a number that it doesn't take.
constexpr int isRefused = 1;

// Of an online account in the company file.
enum Problem : int {
    bankNameTooLong = 193,
    routingNumRefused = 194,
    accountNumRefused = 195,
    taxIDRefused = 196,
    kindUnknown = 197,
};

bool AskToChangeIdAtBank(const char* bank, const char* id) {
    constexpr int changeAll = 93, whatChanges = 47;
    Util::TString question;
    question.Format(Text(Strings::questions, whatChanges).c_str(), bank, bank, id);
    return OVConfirmMsgO(Text(Strings::formQuestions, changeAll).c_str(), question.c_str());
}

bool HasOnlyDigits(const char* text) { return text[std::strspn(text, "0123456789")] == 0; }

}  // namespace

ResultCode CAccnt::ValidateOnlineInfoForAccount() const {
    if (OVBAnyUnsentTransForAccnt(*this) || OVBAnyEmailForAccnt(*this, messageToRead)) {
        return AccntResult::unsentOnline;
    }
    if (OLBLockMgr::IsLocked()) return Result::ok;
    OLBLockMgr::LockForContext(OLBLockMgr::accounts, 1);
    return AccntResult::onlineLockTaken;
}

ResultCode CAccnt::ValidateOnlineBankID(std::uint32_t id) {
    return CheckOnlineChange(id != GetOnlineBankID());
}
ResultCode CAccnt::ValidateOnlineAccntType(OVBAccountType type) {
    return CheckOnlineChange(type != GetOnlineAccntType());
}
ResultCode CAccnt::ValidateOnlineBillPmt(unsigned char on) {
    return CheckOnlineChange(on != GetOnlineBillPmt());
}
ResultCode CAccnt::ValidateOnlineRoutingNum(OnlineRoutingNumGiven number) {
    return CheckOnlineChange(std::strcmp(number, GetOnlineRoutingNum()) != 0);
}

ResultCode CAccnt::ValidateOnlineBanking(unsigned char on) {
    const bool changes = on != GetOnlineBanking();
    const ResultCode result = CheckOnlineChange(changes);
    return !Result::Failed(result) && changes && UnmatchedTxExist(*this)
               ? AccntResult::unmatchedDownloads
               : result;
}

ResultCode CAccnt::ValidateOnlineAccntNum(OnlineAccntNumGiven number) {
    if (!number.Fits()) return AccntResult::onlineNumTooLong;
    return CheckOnlineChange(std::strcmp(number, GetOnlineAccntNum()) != 0);
}

ResultCode CAccnt::ValidateOnlineSSN(OnlineSSNGiven id) {
    if (!id.Fits()) return AccntResult::taxIDTooLong;
    return CheckOnlineChange(std::strcmp(id, GetOnlineSSN()) != 0);
}

ResultCode CAccnt::ValidateOnlineAccntNumWithBankID(const char (&number)[33]) const {
    constexpr std::ptrdiff_t mostSeparators = 4;
    constexpr std::size_t shortest = 4, longest = 22, longestOFX = 26;
    std::string digits(number, strnlen(number, sizeof number));
    if (digits.empty()) return Result::ok;
    char bank[sizeof(AccntFields::onlineBankName)];
    PersistantIDToBankName(GetOnlineBankID(), bank);
    const bool isOFX = EBCache::IsBankOFX(bank);
    if (!isOFX) {
        const auto isSeparator = [](char letter) { return letter == '-' || letter == ' '; };
        if (std::ranges::count_if(digits, isSeparator) > mostSeparators) {
            return AccntResult::onlineNumSeparators;
        }
        std::erase_if(digits, isSeparator);
    }
    if (digits.size() >= shortest && digits.size() <= (isOFX ? longestOFX : longest)) {
        return Result::ok;
    }
    return isOFX ? AccntResult::onlineNumLengthOFX : AccntResult::onlineNumLength;
}

ResultCode CAccnt::ValidateOnlineRoutingNumWithBankID(const char (&number)[10]) const {
    const char* bank = GetOnlineBankName();
    if (!*number || (EBCache::IsBankOFX(bank) && EBCache::IsBankCreditCardOnly(bank))) {
        return Result::ok;
    }
    return HasOnlyDigits(number) ? Result::ok : AccntResult::routingNumDigits;
}

ResultCode CAccnt::ValidateOnlineSSNWithBankID(const char (&id)[33], bool asks) const {
    const char* bank = GetOnlineBankName();
    const bool isSound = EBCache::IsBankOFX(bank) ? OFXUserIDType(id).Verify(false)
                                                  : FederalIDOrSSNType(id).Verify(false);
    if (!isSound) return AccntResult::taxIDForm;
    if (OVOLValidateTaxID(id, bank) != isRefused) return Result::ok;
    if (!asks || !AskToChangeIdAtBank(bank, id)) return AccntResult::taxIDOfOtherAccounts;
    if (!OVBCanChangeSSNForAccntsAtBank(bank)) return AccntResult::taxIDIsFixed;
    return OVBChangeSSNForAccntsAtBank(bank, id) ? Result::ok : AccntResult::taxIDIsFixed;
}

ResultCode CAccnt::OnValidateOnlineAccntNum(const char (&number)[33]) {
    const ResultCode result = ValidateOnlineAccntNum(number);
    return Result::Failed(result) ? result : ValidateOnlineAccntNumWithBankID(number);
}
ResultCode CAccnt::OnValidateOnlineRoutingNum(const char (&number)[10]) {
    const ResultCode result = ValidateOnlineRoutingNum(number);
    return Result::Failed(result) ? result : ValidateOnlineRoutingNumWithBankID(number);
}
ResultCode CAccnt::OnValidateOnlineSSN(const char (&id)[33]) {
    const ResultCode result = ValidateOnlineSSN(id);
    return Result::Failed(result) ? result : ValidateOnlineSSNWithBankID(id, true);
}

// The checks of a save. Code that changes a stored account without an edit is spared them: it may
// not even be able to read the numbers.
ResultCode CAccnt::CheckOnline(FormWinTag* form, void* editState) const {
    ResultCode result = editState ? ValidateOnlineInfo(form, editState) : Result::ok;
    const bool isEdited = editState || IsNew() || GetOldEditData();
    if (result != Result::ok || !isEdited || !GetOnlineEnabled(false)) return result;
    result = ValidateOnlineAccntNumWithBankID(GetOnlineAccntNum());
    if (!Result::Failed(result)) result = ValidateOnlineSSNWithBankID(GetOnlineSSN(), false);
    if (!Result::Failed(result)) result = ValidateOnlineRoutingNumWithBankID(GetOnlineRoutingNum());
    return result;
}

// Whether the settings are complete, and may differ from what they were before.
ResultCode CAccnt::ValidateOnlineInfo(FormWinTag* form, void*) const {
    constexpr std::size_t routingDigits = 9;
    constexpr int servicesAreOff = 37, servicesDropped = 197;
    constexpr short accountNumberField = 193;
    const CAccnt* old = IsNotNew() ? GetOldAccnt() : nullptr;
    const bool isOn = GetOnlineEnabledQualified(), wasOn = old && old->GetOnlineEnabled(false);
    // Nothing online, now or before.
    if (!isOn && !wasOn && !GetShowOnlineTab()) return Result::ok;

    const char* bank = GetOnlineBankName();
    if (isOn) {
        const char* routing = GetOnlineRoutingNum();
        if (!*GetOnlineAccntNum() || !*GetOnlineSSN() ||
            (!*routing && GetType() != ACCNT_CREDIT_CARD)) {
            return AccntResult::onlineInfoMissing;
        }
        if (!*routing) {
            const ElementRef user =
                OVBIsAccountSignatureUsed(bank, routing, GetOnlineAccntType(), GetOnlineAccntNum());
            if (user.IsValid() && user.GetRecNum() != GetRecNum()) {
                return AccntResult::onlineAccountInUse;
            }
        } else if (std::strlen(routing) != routingDigits) {
            return AccntResult::routingNumLength;
        }
        const ResultCode recovery = InErrorRecovery(false, bank);
        if (Result::Failed(recovery) && !AccountMapAccntIsDisabled(*this)) return recovery;
    }
    if (wasOn) {
        const ResultCode recovery = InErrorRecovery(false, old->GetOnlineBankName());
        if (Result::Failed(recovery)) return recovery;
        const bool isSame = isOn && GetOnlineBankID() == old->GetOnlineBankID() &&
                            GetOnlineAccntType() == old->GetOnlineAccntType();
        if (!isSame && OVBAnyUnsentTransForAccnt(*this)) return AccntResult::unsentOnline;
        const bool drops = (old->GetOnlineBanking() && !GetOnlineBanking()) ||
                           (old->GetOnlineBillPmt() && !GetOnlineBillPmt());
        if (form && drops) {
            OVInfoMsgO(servicesAreOff);
            Util::TString event;
            event.Format(
                "OLB::Deactivation or removed Bill payment option done for Bank "
                "Name=%s,BID=%lu,PrevOnlineBillPaymentEnabledStatus=%d",
                bank, static_cast<unsigned long>(GetOnlineBankID()), old->GetOnlineBillPmt());
            LogTrackingEvent(servicesDropped, event.c_str());
        }
    }
    if (!GetOnlineBillPmt() && !GetOnlineBanking()) return Result::ok;
    long message = 0;
    if (OVOLValidateAccountNum(GetOnlineAccntNum(), bank, false, GetOnlineBillPmt(), &message) ==
        0) {
        return Result::ok;
    }
    if (form) FormWinDelayedWarnMsg(form, static_cast<int>(message), accountNumberField);
    return Result::fail;
}

bool CAccnt::VerifyOnlineAccntInfo() const {
    OVBAccntTag stored;
    if (!GetOnlineEnabledQualified() || AccountMapAccntIsDisabled(*this) ||
        !OVBReadAccount(*this, &stored)) {
        return false;
    }
    int problem = 0;
    if (!Fits(stored.bankName)) {
        problem = bankNameTooLong;
    } else if (OVOLValidateAccountNum(stored.accntNum, stored.bankName, false, false, nullptr)) {
        problem = accountNumRefused;
    } else if (OVOLValidateTaxID(stored.taxID, stored.bankName) == isRefused) {
        problem = taxIDRefused;
    } else if (stored.type != onlineCreditCard &&
               OVOLValidateRoutingNum(stored.routingNum, false, stored.bankName)) {
        problem = routingNumRefused;
    } else if (stored.type > onlineOther) {
        problem = kindUnknown;
    }
    if (problem == 0) return false;
    ProblemCheckpoint log;
    log.LogProblem(problem, GetRecNum());
    log.Record(*this);
    return true;
}
