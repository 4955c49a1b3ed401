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

template <class Member>
const Member& CAccnt::Online(Member AccntFields::*member) const {
    static const AccntFields none;
    if (!ReadFromDisk()) return none.*member;
    if (!Loaded()->onlineInfoRead) ReadOnlineInfo();
    return Loaded()->*member;
}

std::uint32_t CAccnt::GetOnlineBankID() const { return Online(&AccntFields::onlineBankID); }
const char (&CAccnt::GetOnlineBankName() const)[65] { return Online(&AccntFields::onlineBankName); }
const char (&CAccnt::GetOnlineRoutingNum() const)[10] {
    return Online(&AccntFields::onlineRoutingNum);
}
const char (&CAccnt::GetOnlineAccntNum() const)[33] { return Online(&AccntFields::onlineAccntNum); }
OVBAccountType CAccnt::GetOnlineAccntType() const { return Online(&AccntFields::onlineAccntType); }
const char (&CAccnt::GetOnlineSSN() const)[33] { return Online(&AccntFields::onlineSSN); }
unsigned char CAccnt::GetOnlineBanking() const { return Online(&AccntFields::onlineBanking); }
unsigned char CAccnt::GetOnlineBillPmt() const { return Online(&AccntFields::onlineBillPmt); }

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
        CNotify<CNotifyDataEdListElement>::NotifyAll({elementChanged, GetList(), this});
        return;
    }
    // What is loaded stays, and the next save tries again.
    constexpr int notSaved = 957;
    Util::Ops::MessageFunctor(5, 5, "The online settings of an account can't be written.");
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
    return Change([&] { return ValidateOnlineBankID(id); },
                  [&](AccntType& record) {
                      record.onlineBankID = id;
                      PersistantIDToBankName(id, record.onlineBankName);
                  },
                  GetListeners(onOnlineBankID), sender);
}

ResultCode CAccnt::SetOnlineRoutingNum(const char (&number)[10], CBFunctor0 sender) {
    return Change([&] { return UsesFileLink() ? Result::ok : ValidateOnlineRoutingNum(number); },
                  [&](AccntType& record) { StoreText(record.onlineRoutingNum, number); },
                  GetListeners(onOnlineRoutingNum), sender);
}

ResultCode CAccnt::SetOnlineAccntNum(const char (&number)[33], CBFunctor0 sender) {
    return Change([&] { return ValidateOnlineAccntNum(number); },
                  [&](AccntType& record) { StoreText(record.onlineAccntNum, number); },
                  GetListeners(onOnlineAccntNum), sender);
}

ResultCode CAccnt::SetOnlineAccntType(OVBAccountType type, CBFunctor0 sender) {
    return Change([&] { return ValidateOnlineAccntType(type); },
                  [&](AccntType& record) { record.onlineAccntType = type; },
                  GetListeners(onOnlineAccntType), sender);
}

ResultCode CAccnt::SetOnlineSSN(const char (&id)[33], CBFunctor0 sender) {
    return Change([&] { return UsesFileLink() ? Result::ok : ValidateOnlineSSN(id); },
                  [&](AccntType& record) { StoreText(record.onlineSSN, id); },
                  GetListeners(onOnlineSSN), sender);
}

ResultCode CAccnt::SetOnlineBanking(unsigned char on, CBFunctor0 sender) {
    return Change([&] { return ValidateOnlineBanking(on); },
                  [&](AccntType& record) { record.onlineBanking = on; },
                  GetListeners(onOnlineBanking), sender);
}

ResultCode CAccnt::SetOnlineBillPmt(unsigned char on, CBFunctor0 sender) {
    return Change([&] { return ValidateOnlineBillPmt(on); },
                  [&](AccntType& record) { record.onlineBillPmt = on; },
                  GetListeners(onOnlineBillPmt), sender);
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

unsigned char CAccnt::GetOnlineEnabledQualified() const {
    return Get([](const auto& place) -> unsigned char { return place.onlineEnabled; });
}

bool CAccnt::GetOnlineEnabled(bool withSubAccounts) const {
    if (GetOnlineEnabledQualified() && !AccountMapAccntIsDisabled(*this)) return true;
    return withSubAccounts &&
           AnyPart(*this, [](const CAccnt& part) { return part.GetOnlineEnabled(false); });
}

ResultCode CAccnt::SetOnlineEnabled(bool enabled) {
    return Change([] { return Result::ok; }, [&](auto& place) { place.onlineEnabled = enabled; });
}

bool CAccnt::IsAccountTypeOnlineCapable(AccntTypeType type) {
    return type == ACCNT_BANK || type == ACCNT_CREDIT_CARD || type == ACCNT_OTHER_CURRENT_LIABILITY;
}

const char (&CAccnt::GetRoutingNumber() const)[10] {
    static constexpr char none[10] = "";
    return ReadFromDisk() ? Loaded()->routingNumber : none;
}

ResultCode CAccnt::SetRoutingNumber(const char (&number)[10], CBFunctor0) {
    return Change([&] { return ValidateRoutingNumber(number); },
                  [&](AccntType& record) { StoreText(record.routingNumber, number); });
}

ResultCode CAccnt::ValidateRoutingNumber(const char (&number)[10]) {
    const std::size_t length = strnlen(number, sizeof number);
    for (std::size_t place = 0; place < length; ++place) {
        if (number[place] < '0' || number[place] > '9') return AccntResult::routingNumDigits;
    }
    return length == 9 || length == 0 ? Result::ok : AccntResult::routingNumLength;
}

FOBinder<char[10], const char (&)[10], const char (&)[10]>* CAccnt::RoutingNumberBinder() {
    return new FOBinder<char[10], const char(&)[10], const char(&)[10]>(
        {this, &CAccnt::SetRoutingNumber}, {this, &CAccnt::GetRoutingNumber},
        {this, &CAccnt::ValidateRoutingNumber}, {this, &CAccnt::AdviseRoutingNumber},
        {this, &CAccnt::UnadviseRoutingNumber});
}
