// The online services of an account. The bank connection keeps their settings; the account's record
// holds a copy from the moment somebody first asks for one of them, and a save writes it back.
#include <algorithm>
#include <map>

#include "lists/accounts/el_caccnt.h"
#include "platform/bankroute/connections.h"
#include "platform/bankwire/online_caches.h"
#include "platform/basekit/ops.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/modes.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/undo.h"

using namespace OvEnumerations;

namespace {

constexpr char noRoutingNumber[] = "000000000", noTaxID[] = "000000000",
               noTaxIDWithDashes[] = "000-00-0000";

bool Is(const char* text, const char* other) { return std::strcmp(text, other) == 0; }

// Settings that the bank connection has failed to take when their account was saved. They stand for
// the stored ones, and the account's next save writes them, whichever element does it.
class UnwrittenSettings final : CNotify<CNotifyDataSystemClosed>,
                                CNotify<DBMgr::CNotifyDataRolledBack> {
  public:
    void Keep(const CAccnt& account, const OVBAccntTag& settings) {
        m_kept[account.GetRecNum()] = {settings, GetChangeInFile(account.GetRecNum())};
    }
    void Forget(const CAccnt& account) { m_kept.erase(account.GetRecNum()); }
    const OVBAccntTag* Find(const CAccnt& account) const {
        const auto found = m_kept.find(account.GetRecNum());
        return found == m_kept.end() ? nullptr : &found->second.settings;
    }

  private:
    struct Kept {
        OVBAccntTag settings;
        std::int64_t change;  // of the account's record, by that save
    };

    static std::int64_t GetChangeInFile(int recNum) {
        const CAccnt stored(recNum, featureFreshCopy);
        return stored.ReadFromDisk() ? stored.GetRefDataPtr()->GetState().change : 0;
    }
    void OnNotify(const CNotifyDataSystemClosed*) override { m_kept.clear(); }
    // Those of a save that is taken back go with it.
    void OnNotify(const DBMgr::CNotifyDataRolledBack*) override {
        std::erase_if(m_kept, [](const auto& kept) {
            return GetChangeInFile(kept.first) < kept.second.change;
        });
    }

    std::map<int, Kept> m_kept;
} unwritten;

bool ReadSettings(const CAccnt& account, OVBAccntTag& settings) {
    const OVBAccntTag* kept = unwritten.Find(account);
    if (kept) settings = *kept;
    return kept || OVBReadAccount(account, &settings);
}

OVBAccntTag SettingsOf(const AccntFields& record) {
    const auto orZeros = [&](const char* number, const char* zeros) {
        return record.onlineEnabled || *number ? number : zeros;
    };
    OVBAccntTag settings;
    StoreText(settings.name, record.name);
    StoreText(settings.bankName, record.onlineBankName);
    StoreText(settings.routingNum, orZeros(record.onlineRoutingNum, noRoutingNumber));
    StoreText(settings.accntNum, record.onlineAccntNum);
    StoreText(settings.taxID, orZeros(record.onlineSSN, noTaxID));
    StoreText(settings.text, record.onlineText);
    settings.type = record.onlineAccntType;
    settings.banking = record.onlineBanking;
    settings.billPmt = record.onlineBillPmt;
    settings.code = record.onlineCode;
    return settings;
}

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
    if (IsBrandingNecessary()) return;
    OVBAccntTag stored;
    bool isRead = ReadSettings(*this, stored);
    if (!isRead && isUsable) {
        RefreshRouteCaches();
        isRead = ReadSettings(*this, stored);
    }
    if (isRead) Loaded()->SetOnlineFields(stored);
}

void CAccnt::ReadOnlineInfoOnce() const {
    if (ReadFromDisk() && !Loaded()->onlineInfoRead) ReadOnlineInfo();
}

const char (&CAccnt::GetOnlineBankName() const)[65] { return Online(PLACE_OF(onlineBankName)); }

bool CAccnt::TakeOverOnlineInfo() {
    AccntType* record = Writable();
    if (!record || record->onlineInfoRead) return record != nullptr;
    OVBAccntTag stored;
    if (!IsBrandingNecessary() && ReadSettings(*this, stored)) {
        record->SetOnlineFields(stored);
    } else if (!unwritten.Find(*this) && !OVBReadAccount(*this, nullptr)) {
        record->onlineInfoRead = 1;
    }
    return record->onlineInfoRead;
}

void CAccnt::WriteOnlineInfo() {
    constexpr int notSaved = 957;
    const bool enabled = GetOnlineEnabledQualified();
    const bool isShown = enabled || GetShowOnlineTab() || EdListIsRestored(*this);
    if (IsNotNew() && isShown && TakeOverOnlineInfo()) {
        const OVBAccntTag settings = SettingsOf(*Loaded());
        if (OVBWriteAccount(*this, &settings, enabled)) {
            unwritten.Forget(*this);
            if (!IsBeingSaved()) {
                EdListNotifyWritten(*this, *GetList()->GetHeader(GetRecNum()));
            }
        } else {
            unwritten.Keep(*this, settings);
            Util::Ops::Log(Util::Ops::hardError,
                           "The online settings of an account can't be written.");
            new DelayedWarnMsg(notSaved);
        }
    }
    COnlineProfile::GetOnlineProfile()->UpdateOnlineProfile(*this, false);
    COnlineGVCache::UpdateTransactionsToSend(false, false);
    COnlineGVCache::UpdateOnlineStatementCache(*this, false);
}

// Settings that nobody has looked at stay as they are.
void CAccnt::FollowWithOnlineInfo() {
    const AccntType* record = Loaded();
    const bool isRead = record && record->onlineInfoRead;
    if (!unwritten.Find(*this) && !isRead) return;
    const bool isEmpty = isRead && !*record->onlineBankName && !*record->onlineRoutingNum &&
                         !*record->onlineAccntNum && !*record->onlineSSN;
    if (!isEmpty || !EdListIsRestored(*this)) {
        WriteOnlineInfo();
    } else if (OVBReadAccount(*this, nullptr)) {
        DeleteOnlineInfo();
    }
    OLBLockMgr::UnlockContext(OLBLockMgr::accounts);
}

void CAccnt::DeleteOnlineInfo() {
    unwritten.Forget(*this);
    OVBDeleteAccount(*this);
    COnlineProfile::GetOnlineProfile()->UpdateOnlineProfile(*this, true);
}

ResultCode CAccnt::SetDeleted(unsigned char deleted) {
    const ResultCode result = TreeElement::SetDeleted(deleted);
    if (Result::Failed(result)) return result;
    COnlineProfile::GetOnlineProfile()->UpdateOnlineProfile(*this, true);
    COnlineGVCache::UpdateOnlineStatementCache(*this, true);
    return result;
}

bool CAccnt::IsSpecialOnlineBank() const {
    constexpr std::uint32_t banksWithoutStatements[] = {1001, 11002};
    return std::ranges::count(banksWithoutStatements, GetOnlineBankID()) != 0;
}

bool CAccnt::UsesFileLink() const {
    return IsFileLinkMode() || EBCache::IsFileLinkPreferred(GetRecNum()) ||
           EBCache::IsBrandingFileLinkPreferredS(GetOnlineBankName());
}

template <class T>
ResultCode CAccnt::SetOnline(const PlaceOf<T>& place, typename PlaceOf<T>::Given value,
                             CBFunctor0 sender,
                             ResultCode (CAccnt::*validate)(typename PlaceOf<T>::Given),
                             const Also& also) {
    constexpr int notNow = 721;
    if (!MayChange()) return ListResult::noWriteLock;
    const ResultCode verdict = validate ? (this->*validate)(value) : Result::ok;
    if (Result::Failed(verdict)) return verdict;
    if (TakeOverOnlineInfo()) return Write(place, value, sender, verdict, also);
    LastFailure() = Text(Strings::refusals, notNow);
    return ListResult::fail;
}

ResultCode CAccnt::SetOnlineBankID(std::uint32_t id, CBFunctor0 sender) {
    return SetOnline(placeOfOnlineBankID, id, sender, &CAccnt::ValidateOnlineBankID,
                     [&] { PersistantIDToBankName(id, Loaded()->onlineBankName); });
}
ResultCode CAccnt::SetOnlineAccntNum(OnlineAccntNumGiven number, CBFunctor0 sender) {
    return SetOnline(placeOfOnlineAccntNum, number, sender, &CAccnt::ValidateOnlineAccntNum);
}
ResultCode CAccnt::SetOnlineAccntType(OVBAccountType type, CBFunctor0 sender) {
    return SetOnline(placeOfOnlineAccntType, type, sender, &CAccnt::ValidateOnlineAccntType);
}
ResultCode CAccnt::SetOnlineBanking(unsigned char on, CBFunctor0 sender) {
    return SetOnline(placeOfOnlineBanking, on, sender, &CAccnt::ValidateOnlineBanking);
}
ResultCode CAccnt::SetOnlineBillPmt(unsigned char on, CBFunctor0 sender) {
    return SetOnline(placeOfOnlineBillPmt, on, sender, &CAccnt::ValidateOnlineBillPmt);
}

// A bank that is reached through files takes any routing number and any id.
ResultCode CAccnt::SetOnlineRoutingNum(OnlineRoutingNumGiven number, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    return SetOnline(placeOfOnlineRoutingNum, number, sender,
                     UsesFileLink() ? nullptr : &CAccnt::ValidateOnlineRoutingNum);
}
ResultCode CAccnt::SetOnlineSSN(OnlineSSNGiven id, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    return SetOnline(placeOfOnlineSSN, id, sender,
                     UsesFileLink() ? nullptr : &CAccnt::ValidateOnlineSSN);
}

ResultCode CAccnt::SetOnlineData(const COnlineData& data) {
    const auto fits = [](const Util::TString& text, const auto& place) {
        return text.GetLength() < sizeof place;
    };
    KeepUnchangedRecord();
    AccntType* record = Writable();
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
    SetDirty(userFieldsDirty, recordDataDirty);
    return Result::ok;
}

void CAccnt::UpdateTPAccountId(const char* text) {
    if (TakeOverOnlineInfo()) StoreText(Loaded()->onlineText, text);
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
