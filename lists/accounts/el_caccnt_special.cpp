// The accounts that play a fixed role for the application. There is one for each role, and for each
// currency where customers' and vendors' balances are kept.
#include <algorithm>
#include <array>
#include <optional>

#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/balances.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/errors.h"
#include "platform/toolbench/tax_ids.h"

using namespace OvEnumerations;

namespace {

// The main window module's string lists by the number of the role.
constexpr int namesByBusiness = 3201, descriptions = 3202, numbers = 3216, taxLines = 3243,
              namesByCurrency = 3244;

// Indexed by the number of the role, so the order must not change, and a new role needs its entry
// at its own number. IsKnown takes its upper limit from the size.
constexpr std::array<AccntTypeType, 26> types{
    ACCNT_NON_POSTING,
    ACCNT_EQUITY,
    ACCNT_RECEIVABLE,
    ACCNT_PAYABLE,
    ACCNT_OTHER_CURRENT_LIABILITY,
    ACCNT_OTHER_CURRENT_ASSET,
    ACCNT_INCOME,
    ACCNT_EXPENSE,
    ACCNT_EQUITY,
    ACCNT_OTHER_CURRENT_LIABILITY,
    ACCNT_NON_POSTING,
    ACCNT_OTHER_CURRENT_LIABILITY,
    ACCNT_EXPENSE,
    ACCNT_EXPENSE,
    ACCNT_NON_POSTING,
    ACCNT_OTHER_CURRENT_ASSET,
    ACCNT_COST_OF_GOODS_SOLD,
    ACCNT_EXPENSE,
    ACCNT_OTHER_CURRENT_LIABILITY,
    ACCNT_OTHER_CURRENT_ASSET,
    ACCNT_NON_POSTING,
    ACCNT_OTHER_CURRENT_ASSET,
    ACCNT_OTHER_CURRENT_ASSET,
    ACCNT_EXPENSE,
    ACCNT_OTHER_EXPENSE,
    ACCNT_OTHER_CURRENT_LIABILITY,
};

// Has to be asked before types is indexed with a role that came from a caller.
bool IsKnown(SpecialAccountTypeType kind) {
    return kind > SPECIAL_NONE && static_cast<std::size_t>(kind) < types.size();
}

bool IsKeptByCurrency(SpecialAccountTypeType kind) {
    return kind == SPECIAL_RECEIVABLE || kind == SPECIAL_PAYABLE;
}

// Every account of their type can take the role of receivables or payables.
void AddRole(SortKey& key, AccntTypeType type, SpecialAccountTypeType kind) {
    // For receivables and payables the role is left out of the key, so that accounts of these
    // types without a role are found too. For other types both the type and the role must match.
    key.Add(type).Add(DoAccntTypesMatch(type, ACCNT_RECEIVABLE_AND_PAYABLE) ? SPECIAL_NONE : kind);
}

void RoleKey(const CAbstractEdListElement& element, SortKey& key) {
    const auto& account = static_cast<const CAccnt&>(element);
    AddRole(key, account.GetType(), account.GetSpecial());
}

// The accounts that can play the role, in the order of the chart.
std::vector<int> GetCandidates(SpecialAccountTypeType kind) {
    EdListTag* list = GetAccntListPtr();
    // Without a cache there is nothing to search, and the answer is the same as when no account
    // fits.
    if (!list->GetCache() || !IsKnown(kind)) return {};
    SortKey key;
    AddRole(key, types[kind], kind);
    // The index and the search must build their keys in the same way, which is why both go through
    // AddRole.
    const auto found = list->GetCache()->GetSorted({RoleKey}).Find(std::move(key).GetBytes());
    std::vector<int> candidates(found.begin(), found.end());
    // LocateSpecial takes the first one that fits, so this order decides which of several
    // receivable accounts is used.
    std::ranges::sort(candidates, {}, [=](int recNum) { return list->GetIndexPosition(recNum); });
    return candidates;
}

std::string UsualName(SpecialAccountTypeType kind, const CCurrency& currency) {
    constexpr std::size_t longestWithCurrency = 30;
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (IsKeptByCurrency(kind) && preferences->GetUseMultiCurrency() &&
        !currency.IsHomeCurrency()) {
        // A name of 24 characters, the separator and a code of three letters fill the 30 exactly.
        // What is longer is cut at the end.
        return (Text(namesByCurrency, types[kind]) + " - " + currency.GetCode())
            .substr(0, longestWithCurrency);
    }
    if (kind == SPECIAL_RETAINED_EARNINGS) {
        // The position in the array is the number of the text: business type 2000 gives text 1.
        // Other business types get the general name below.
        constexpr std::array businesses{3, 2000, 3000};
        for (std::size_t entry = 0; entry < businesses.size(); ++entry) {
            if (preferences->GetBusinessType() == businesses[entry]) {
                return Text(namesByBusiness, static_cast<int>(entry));
            }
        }
    }
    return Text(Strings::specialAccounts, kind);
}

short TaxLine(SpecialAccountTypeType kind) {
    switch (kind) {
        case SPECIAL_RECEIVABLE:
        case SPECIAL_PAYABLE:
        case SPECIAL_SALES_TAX:
        case SPECIAL_OPENING_INCOME:
        case SPECIAL_OPENING_EXPENSE:
        case SPECIAL_PAYROLL_LIABILITIES:
        case SPECIAL_PAYROLL_EXPENSES:
        case SPECIAL_INVENTORY:
        case SPECIAL_COST_OF_GOODS_SOLD:
            // The text for the role holds a number, which is turned into the tax line for the
            // company's income tax form.
            return static_cast<short>(
                GetTaxLineForAccount(PrefGetPrefHandleRef()->GetIncomeTaxForm(),
                                     static_cast<short>(std::atoi(Text(taxLines, kind).c_str()))));
        default:
            return taxLineUnassigned;
    }
}

// Counts up until no account has the number: if 1200 and 1201 are taken, the answer is 1202. An
// empty number stays empty.
std::string FreeNumber(std::string number) {
    while (!number.empty() && AccountSearchIndex(number.c_str()) > 0) {
        number = std::to_string(std::atoi(number.c_str()) + 1);
    }
    return number;
}

// Gives the role to an account that exists already. The commit is tried only if the write
// succeeded, and the lock is released in either case.
bool Adopt(CAccnt& account, SpecialAccountTypeType kind) {
    if (!account.AcquireInternalLock(nullptr)) return false;
    DBMgr::DMTransactionHelper transaction;
    account.InternalSetSpecial(kind);
    RecountNamesOf(account.GetRecNum());
    // The role is set as an internal field, so the write is told to include those.
    const bool isWritten =
        account.WriteToDisk(writeInternalFields) && CAccnt::Succeeded(transaction.Commit());
    account.ReleaseInternalLock();
    return isWritten;
}

CAccnt::FindSpecialAccountReturnCode NotCreated() {
    constexpr int fatalErrors = 1344, noSpecialAccount = 315;
    // Reports the failure and gives the code for it, so that callers can do both in one return
    // statement.
    FatalErrorHandler(fatalErrors, noSpecialAccount);
    return CAccnt::specialNotFound;
}

}  // namespace

CAccnt::CAccnt(SpecialAccountTypeType kind, SpecialActionType action, unsigned char adopts,
               FeatureType feature)
    : CAccnt(kind, action, nullptr, adopts, feature) {}

CAccnt::CAccnt(SpecialAccountTypeType kind, SpecialActionType action, const CCurrency* currency,
               unsigned char adopts, FeatureType feature)
    : CAccnt(feature) {
    if (IsExclusiveMode() && !Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) return;
    // The outcome isn't kept. Whoever constructs an account this way has to ask it whether it is
    // valid, as Validate does for the opening balances.
    FindSpecial(kind, action, adopts, currency);
    if (!SpecialSetup()) ValidateRecNum();
}

SpecialAccountTypeType CAccnt::GetSpecial() const {
    return static_cast<SpecialAccountTypeType>(Read(PLACE_OF(special)));
}

bool CAccnt::IsSpecial(SpecialAccountTypeType kind) const {
    // A deleted account may still carry its role, but doesn't count as playing it.
    return !GetDeleted() && GetSpecial() == kind;
}

void CAccnt::InternalSetSpecial(SpecialAccountTypeType kind) {
    Write(PLACE_OF(special).With(FieldPlace::internal), static_cast<std::int8_t>(kind));
}

// On success the account is set to the one found; otherwise it is left at record 0, whatever it
// was before.
bool LocateSpecial(CAccnt* account, SpecialAccountTypeType kind, const CCurrency& currency) {
    if (!Util::Ops::Verify(account, "pAccnt")) {
        Util::Ops::Log(Util::Ops::cannotContinue, "Cannot Continue--check for pAccnt failed.");
        return false;
    }
    account->SetRecNum(0);
    // For the other roles, or without several currencies, the first candidate is taken whatever
    // its currency.
    const bool byCurrency = IsKeptByCurrency(kind) && currency.IsValid() && UsesCurrencies();
    for (const int recNum : GetCandidates(kind)) {
        account->SetRecNum(recNum);
        const CCurrency& its = account->GetCurrency();
        // An account without a currency counts as one in the home currency.
        if (!byCurrency || (its.IsValid() ? its == currency : currency.IsHomeCurrency()))
            return true;
    }
    account->SetRecNum(0);
    return false;
}

// Puts asterisks in front until the name is free: Sales becomes *Sales, then **Sales. It stops at
// the limit whether or not the name is free. The buffer needs room for the limit and the
// terminator.
void MakeSpecialNameUnique(char* name, short limit) {
    CAccnt other(0, featurePlain);
    while (std::strlen(name) < static_cast<std::size_t>(limit)) {
        std::memmove(name + 1, name, std::strlen(name) + 1);
        *name = '*';
        if (!other.StringToItem(name, searchExact, 0)) return;
    }
}

// Searches, then searches again under the lock, then adopts or creates. When an account is found,
// adopted or created, this object is set to it.
CAccnt::FindSpecialAccountReturnCode CAccnt::FindSpecial(SpecialAccountTypeType kind,
                                                         SpecialActionType action,
                                                         unsigned char adopts,
                                                         const CCurrency* asked) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (!preferences || !IsKnown(kind)) return specialNotFound;
    CCurrency currency(0, featurePlain);
    if (preferences->GetUseMultiCurrency()) {
        // Stays at record 0 when the company has one currency, and then no currency is set on a
        // new account either.
        currency.SetRecNum(asked && asked->IsValid() ? asked->GetRecNum()
                                                     : preferences->GetHomeCurrency().GetRecNum());
    }
    if (LocateSpecial(this, kind, currency)) return specialFound;

    // Nobody else may create it at the same time.
    std::optional<BlockingListLock> lock;
    if (action == specialCreate) lock.emplace(GetList());
    // A refused lock isn't a failure yet: the account may turn up in the refreshed list. It
    // matters only when one has to be created.
    if (!lock || !*lock) EdListRefreshList(GetList()).LogFailure();
    if (LocateSpecial(this, kind, currency)) return specialFound;
    if (action != specialCreate) return specialNotFound;
    if (kind == SPECIAL_INVENTORY_OFFSET && !preferences->GetEnhancedInventoryReceiving()) {
        return specialNotAvailable;
    }

    char name[sizeof(AccntFields::name)];
    StoreText(name, UsualName(kind, currency).c_str());
    // A hit sets this object to the account that has the name, so the type asked for next is that
    // account's.
    if (StringToItem(name, searchExact, 0)) {
        if (GetType() == types[kind] && adopts) {
            // The list is let go before Adopt takes the account's own lock.
            lock.reset();
            if (Adopt(*this, kind)) return specialAdopted;
            SetRecNum(0);
            return NotCreated();
        }
        MakeSpecialNameUnique(name, sizeof name - 1);
        // This object still stands on the other account with the name, and must not be left there
        // if the creation fails.
        SetRecNum(0);
    }

    if (!*lock) {
        Succeeded(ExplainRefusedLock());
        return NotCreated();
    }
    constexpr std::size_t longestDescription = 199;
    CAccnt created(newRecNum, featurePlain);
    const CBFunctor0 nobody;
    char number[sizeof(AccntFields::number)], description[longestDescription + 1];
    StoreText(number, FreeNumber(Text(numbers, kind)).c_str());
    StoreText(description, Text(descriptions, kind).c_str());
    // The setters run in the order written, and all of them run, because the list is complete
    // before the first refusal is picked from it.
    const ResultCode refusal =
        FirstRefusal({created.SetName(name, nobody), created.SetNumber(number, nobody),
                      created.SetType(types[kind], nobody), created.SetDesc(description, nobody),
                      created.SetTaxLineID(TaxLine(kind), nobody)});
    if (Result::Failed(refusal)) return NotCreated();
    created.InternalSetSpecial(kind);
    created.SetColor(AccntTypeGetColor(types[kind]));
    if (currency.IsValid()) {
        const ResultCode refused = created.SetCurrency(currency, nobody);
        // This refusal has its own code, so that the caller can tell it from an account that is
        // missing. No error is reported here.
        if (refused == AccntResult::noForeignCurrency) return specialCurrencyRefused;
        if (Result::Failed(refused)) return specialNotFound;
    }
    if (!created.WriteToDisk()) return NotCreated();
    // Only now, since the new account has its record number once it is written.
    SetRecNum(created.GetRecNum());
    return specialCreated;
}
