// The online services of an account. The bank connection keeps their settings; the account's record
// holds a copy from the moment somebody first asks for one of them, and a save writes it back.
#include "lists/accounts/el_caccnt.h"
#include "platform/bankroute/connections.h"
#include "platform/basekit/ops.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/notifications.h"

using namespace OvEnumerations;

namespace {

constexpr char noRoutingNumber[] = "000000000", noTaxID[] = "000000000",
               noTaxIDWithDashes[] = "000-00-0000";

bool Is(const char* text, const char* other) { return std::strcmp(text, other) == 0; }

}  // namespace

void AccntType::SetOnlineFields(const OVBAccntTag& from) {
    onlineBankID = GetPersistantID(from.bankName);
    onlineAccntType = from.type;
    StoreText(onlineBankName, from.bankName);
    StoreText(onlineRoutingNum, from.routingNum);
    StoreText(onlineAccntNum, from.accntNum);
    StoreText(onlineSSN, from.taxID);
    StoreText(onlineText, from.text);
    onlineCode = from.code;
    onlineBanking = from.banking;
    onlineBillPmt = from.billPmt;
    if (!onlineEnabled) {
        if (Is(onlineRoutingNum, noRoutingNumber)) StoreText(onlineRoutingNum, "");
        if (Is(onlineSSN, noTaxID) || Is(onlineSSN, noTaxIDWithDashes)) StoreText(onlineSSN, "");
    }
    onlineInfoRead = 1;
}

void CAccnt::ReadOnlineInfo() const {
    if (!ReadFromDisk()) return;
    const bool isUsable = GetOnlineEnabledQualified() && !AccountMapAccntIsDisabled(*this);
    if (!isUsable && !Loaded()->showOnlineTab) return;
    OVBAccntTag stored;
    if (OVBReadAccount(*this, &stored)) Loaded()->SetOnlineFields(stored);
}

void CAccnt::ReadOnlineInfoOnce() const {
    if (ReadFromDisk() && !Loaded()->onlineInfoRead) ReadOnlineInfo();
}

const char (&CAccnt::GetOnlineBankName() const)[65] { return Online(PLACE_OF(onlineBankName)); }

void CAccnt::WriteOnlineInfo() {
    if (IsNew() || !GetShowOnlineTab()) return;
    const AccntType& record = *Loaded();
    OVBAccntTag stored;
    const bool enabled = GetOnlineEnabledQualified();
    const auto orZeros = [&](const char* number, const char* zeros) {
        return enabled || *number ? number : zeros;
    };
    StoreText(stored.name, record.name);
    StoreText(stored.bankName, record.onlineBankName);
    StoreText(stored.routingNum, orZeros(record.onlineRoutingNum, noRoutingNumber));
    StoreText(stored.accntNum, record.onlineAccntNum);
    StoreText(stored.taxID, orZeros(record.onlineSSN, noTaxID));
    StoreText(stored.text, record.onlineText);
    stored.type = record.onlineAccntType;
    stored.banking = record.onlineBanking;
    stored.billPmt = record.onlineBillPmt;
    stored.code = record.onlineCode;
    if (OVBWriteAccount(*this, &stored, enabled)) {
        CNotifyDataEdListElement{elementChanged, GetList(), this}.NotifyAll();
        return;
    }
    // What is loaded stays, and the next save tries again.
    constexpr int notSaved = 957;
    Util::Ops::Log(Util::Ops::hardError, "The online settings of an account can't be written.");
    new DelayedWarnMsg(notSaved);
}

bool CAccnt::IsSpecialOnlineBank() const {
    const std::uint32_t bank = GetOnlineBankID();
    return bank == 1001 || bank == 11002;
}

bool CAccnt::UsesFileLink() const {
    return EBCache::IsFileLinkPreferred(GetRecNum()) ||
           EBCache::IsBrandingFileLinkPreferredS(GetOnlineBankName());
}

ResultCode CAccnt::SetOnlineBankID(std::uint32_t id, CBFunctor0 sender) {
    return WriteOnlineBankID(id, sender,
                             [&] { PersistantIDToBankName(id, Loaded()->onlineBankName); });
}

// A bank that is reached through files takes any routing number and any id.
ResultCode CAccnt::SetOnlineRoutingNum(OnlineRoutingNumGiven number, CBFunctor0 sender) {
    return UsesFileLink() ? Write(placeOfOnlineRoutingNum, number, sender)
                          : WriteOnlineRoutingNum(number, sender);
}

ResultCode CAccnt::SetOnlineSSN(OnlineSSNGiven id, CBFunctor0 sender) {
    return UsesFileLink() ? Write(placeOfOnlineSSN, id, sender) : WriteOnlineSSN(id, sender);
}

ResultCode CAccnt::SetOnlineData(const COnlineData& data) {
    const auto fits = [](const Util::TString& text, const auto& place) {
        return text.GetLength() < sizeof place;
    };
    AccntType* record = ReadFromDisk() ? Writable() : nullptr;
    if (!record || !fits(data.m_bankName, record->onlineBankName) ||
        !fits(data.m_routingNum, record->onlineRoutingNum) ||
        !fits(data.m_accntNum, record->onlineAccntNum) || !fits(data.m_taxID, record->onlineSSN) ||
        !fits(data.m_text, record->onlineText)) {
        return ResultCode{-1};
    }
    record->onlineBankID = data.m_bankID;
    StoreText(record->onlineBankName, data.m_bankName.c_str());
    StoreText(record->onlineRoutingNum, data.m_routingNum.c_str());
    StoreText(record->onlineAccntNum, data.m_accntNum.c_str());
    StoreText(record->onlineSSN, data.m_taxID.c_str());
    StoreText(record->onlineText, data.m_text.c_str());
    record->onlineAccntType = data.m_accntType;
    record->onlineBillPmt = data.m_billPmt;
    record->onlineBanking = data.m_banking;
    record->onlineCode = data.m_code;
    // A later look at one of them doesn't bring the old ones back.
    record->onlineInfoRead = 1;
    return Result::ok;
}

void CAccnt::UpdateTPAccountId(const char* text) {
    if (AccntType* record = Writable()) StoreText(record->onlineText, text);
}

unsigned char CAccnt::GetOnlineEnabledQualified() const { return Read(PLACE_OF(onlineEnabled)); }

bool CAccnt::GetOnlineEnabled(bool withSubAccounts) const {
    if (GetOnlineEnabledQualified() && !AccountMapAccntIsDisabled(*this)) return true;
    return withSubAccounts &&
           AnyPart(*this, [](const CAccnt& part) { return part.GetOnlineEnabled(false); });
}

ResultCode CAccnt::SetOnlineEnabled(bool enabled) {
    return Write(PLACE_OF(onlineEnabled), enabled);
}

bool CAccnt::IsAccountTypeOnlineCapable(AccntTypeType type) {
    return type == ACCNT_BANK || type == ACCNT_CREDIT_CARD || type == ACCNT_OTHER_CURRENT_LIABILITY;
}

ResultCode CAccnt::CheckRoutingNumber(const char* number) {
    const std::size_t length = std::strlen(number);
    if (std::strspn(number, "0123456789") != length) return AccntResult::routingNumDigits;
    return length == 9 || length == 0 ? Result::ok : AccntResult::routingNumLength;
}
