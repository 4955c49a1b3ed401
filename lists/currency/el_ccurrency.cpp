/*
 * Implements the currency element of the list: its fields, the checks before a save, the rules for
 * removing and merging, and the lookup of its current rate. Most setters write into the record,
 * while Validate does the checks that need the stored record, the rate sub-form or the rest of the
 * list. After a write, ElementWritten carries a changed code over to the exchange rates, which
 * hold it too. An element also owns a cached format, which is marked stale when its record may
 * have changed, and the rate sub-form of its edit form.
 */
#include "lists/currency/el_ccurrency.h"

#include <algorithm>
#include <cctype>

#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/currency_amounts.h"
#include "lists/currency/currencyexchangeratesubform.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/el_cpricerule.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/messages.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/dqe_wrapper.h"

// The header declares the last three of these extern, so their code is generated here for
// everything that includes it.
template struct ElementClass<CCurrency>;
template class RefCountedRecord<CurrencyType>;
template class ListElement<CCurrency, CurrencyType, CurrencyRow, GetCurrencyListPtr>;
template class SmallListElement<CCurrency, CurrencyType, CurrencyRow, GetCurrencyListPtr>;

using namespace OvEnumerations;

namespace {

using Record = CurrencyType;
using Row = CurrencyRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(symbol, "symbol"),
    COLUMN(code, "code"),
    COLUMN(symbolPosition, "symbol_position"),
    COLUMN(decimalSeparator, "decimal_separator"),
    COLUMN(separator, "thousands_separator"),
    COLUMN(grouping, "digit_grouping"),
    COLUMN(decimalPlaces, "decimal_places"),
    COLUMN(isEMU, "is_emu"),
    COLUMN(isUserDefined, "is_user_defined"),
    COLUMN(gainLossAccountId, "gain_loss_account_id").Names(EL_ACCNT),
    Engine::Deleted(),
    Engine::Hidden(),
    Engine::ToBeDeleted(),
    Engine::Created(),
    Engine::Modified(),
    // These are copied with what users edit.
    MEMBER(rate),
    MEMBER(ofEngine),
    MEMBER(transactionCount).Uncompared(),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo), MEMBER(reservedFlags),
                MEMBER(reservedFlagsToo)));
// clang-format on

constexpr std::size_t longestCode = 3;

// Answers true as well when nobody can tell.
bool IsUsedInTransactions(const CCurrency& currency) {
    DQEWrapper transactions;
    transactions.SetSelect(QueryColumn::line);
    transactions.SetStatement(QueryColumn::currency, DQE::equal, currency.GetRecNum());
    transactions.SetTrans(DQE::withMemorized);
    transactions.SetExists(true);
    if (transactions.DoQuery().Succeeded()) return transactions.ResultExists();
    // A failed query is reported and then falls through to true, so that a currency whose use is
    // unknown is treated as used and is neither deleted nor merged.
    Util::Ops::MessageFunctor(
        Util::Ops::hardError, Util::Ops::platformEvent,
        "Currency list: Failed to determine if currency is in use by transactions. Currency id = " +
            std::to_string(currency.GetRecNum()));
    return true;
}

}  // namespace

// Constant initialization makes this ready before any dynamic initializer runs; currencyList below
// holds its address.
constinit const DataListInfo currencyInfo(layout);

CCurrency GetHomeCurrency() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // Without preferences, or before a home currency is chosen, the record number is 0 and the
    // result is no currency.
    return {preferences ? preferences->GetHomeCurrency().GetRecNum() : 0, featurePlain};
}

// The header only forward-declares the sub-form, so the delete has to stand here, where the type
// is complete and its destructor is known.
void CCurrency::Deleter::operator()(CurrencyExchangeRateSubForm* rates) const { delete rates; }

CCurrency& CCurrency::operator=(const CCurrency& other) {
    // The comparison must come before the base assignment; afterwards both sides would match and a
    // stale format would stay in use. The sub-form and the cached format aren't copied from the
    // other element.
    if (!(*this == other)) ForgetFormat();
    SmallListElement::operator=(other);
    return *this;
}

// The object is only marked as out of date, not destroyed, because GetForeignCurrencyFormat hands
// out a reference that has to last as long as the element.
void CCurrency::ForgetFormat() {
    if (m_format) m_format->SetIsFormatDataIsCurrent(false);
}

void CCurrency::SetRecNum(int recNum) {
    // Compared before the base takes the new number. Setting the same number again keeps the
    // format.
    if (recNum != GetRecNum()) ForgetFormat();
    SmallListElement::SetRecNum(recNum);
}

void CCurrency::Cleanup() {
    SmallListElement::Cleanup();
    m_rates.reset();
    ForgetFormat();
}

// Unlike Cleanup, which destroys the sub-form, this keeps it and empties its table, so an open
// form can go on using it.
void CCurrency::Reinit(ELReinitType type) {
    SmallListElement::Reinit(type);
    if (m_rates) m_rates->ClearTable();
    ForgetFormat();
}

short CCurrency::GetSymbolPosition() const {
    return static_cast<short>(Read(PLACE_OF(symbolPosition)));
}
short CCurrency::GetIsEMU() const { return Read(PLACE_OF(isEMU)); }
// What a repair has put in the place of a lost currency has no code, and is the user's to complete.
short CCurrency::GetIsUserDefinedCurrency() const {
    // An empty code in the saved row gives 1 whatever flag is stored, which makes ValidateName and
    // ValidateCode accept changes. The row is looked at only when the record isn't new.
    return IsNotNew() && !*GetRow()->code ? 1 : Read(PLACE_OF(isUserDefined));
}
int CCurrency::GetGainLossAccountId() const { return Read(PLACE_OF(gainLossAccountId)); }

// The caller's buffer needs room for the whole code field, 17 bytes with the terminator.
char* CCurrency::GetQualifiedNameForAuditTrail(char* buffer) const {
    return std::strcpy(buffer, GetCode());
}

Util::TString CCurrency::GetDisplayName() const {
    Util::TString name;
    if (IsValid()) name.Format("%s (%s)", GetName(), GetCode());
    return name;
}

void CCurrency::SetSymbolPosition(short position, CBFunctor0 sender) {
    Write(AsSetting(PLACE_OF(symbolPosition)), position, sender);
}
void CCurrency::SetIsEMU(short isEMU, CBFunctor0 sender) {
    Write(AsSetting(PLACE_OF(isEMU)), isEMU, sender);
}
void CCurrency::SetIsUserDefinedCurrency(short isUserDefined, CBFunctor0 sender) {
    Write(AsSetting(PLACE_OF(isUserDefined)), isUserDefined, sender);
}
void CCurrency::SetGainLossAccountId(int account, CBFunctor0 sender) {
    // An account that has been set can therefore be replaced here, but not cleared.
    if (account == 0) return;
    Write(AsSetting(PLACE_OF(gainLossAccountId)), account, sender);
}

FOBinder<char*, char*, char*>* CCurrency::CodeBinder() const {
    // The binder works with char*, hence GetCodeField, which casts away the const of GetCode.
    return MakeBinder(this, &CCurrency::SetCode, &CCurrency::GetCodeField, &CCurrency::ValidateCode,
                      &CCurrency::AdviseCode, &CCurrency::UnadviseCode);
}

ResultCode CCurrency::ValidateName(const char* name) {
    const ResultCode result = SmallListElement::ValidateName(name);
    // New and user-defined currencies get the base's answer. A predefined one accepts only its
    // present name, and as strcmp heeds case, "Euro" can't become "EURO" either.
    if (Result::Failed(result) || IsNew() || GetIsUserDefinedCurrency()) return result;
    return std::strcmp(GetName(), name) == 0 ? result : CurrencyResult::nameIsPredefined;
}

ResultCode CCurrency::ValidateCode(const char* code) {
    if (IsNotNew() && !GetIsUserDefinedCurrency() && std::strcmp(GetCode(), code) != 0) {
        return CurrencyResult::codeIsPredefined;
    }
    // One to three letters pass: "US" is accepted, "EURO" is too long and "U5" fails the letter
    // test. The unchanged code of a predefined currency goes through these checks as well.
    const std::size_t length = std::strlen(code);
    if (length == 0) return ListResult::nameEmpty;
    if (length > longestCode) return CurrencyResult::codeTooLong;
    // The characters are taken as unsigned because isalpha is undefined for negative values.
    const bool isLetters = std::all_of(code, code + length,
                                       [](unsigned char each) { return std::isalpha(each) != 0; });
    return isLetters ? Result::ok : CurrencyResult::codeNeedsLetters;
}

ResultCode CCurrency::ValidateIsHidden(unsigned char hidden) {
    const ResultCode result = SmallListElement::ValidateIsHidden(hidden);
    // UsesCurrencies has to be asked too: with one currency only, IsHomeCurrency is true for every
    // currency, and none could be made inactive.
    const bool isHome = UsesCurrencies() && IsNotNew() && IsHomeCurrency();
    if (Result::Failed(result) || !isHome) return result;
    constexpr int isHomeCurrency = 2069;
    OVWarnMsgO3(isHomeCurrency);
    return CurrencyResult::homeStaysActive;
}

ResultCode CCurrency::FindDuplicateCurrency(const CCurrency& candidate, CCurrency* probe) const {
    const auto isSame = [](const char* a, const char* b) { return Util::EqualIgnoringCase(a, b); };
    // Inactive currencies are searched as well, since Validate can offer to reactivate one. The
    // iterator loads each currency into `probe`, so returning from the loop leaves it at the
    // match. Case is ignored, so "cad" collides with "CAD", and a currency that matches in both
    // respects is reported for its name.
    EdListViewIter currencies(candidate.GetList(), 0, withHidden, probe);
    for (bool more = currencies.First(); more; more = currencies.Next()) {
        if (*probe == candidate) continue;
        if (isSame(probe->GetName(), candidate.GetName())) return CurrencyResult::nameInUse;
        if (isSame(probe->GetCode(), candidate.GetCode())) return CurrencyResult::codeInUse;
    }
    return Result::ok;
}

ResultCode CCurrency::Validate(FormWinTag* form, void*) {
    if (const ResultCode refusal = SmallList::AskToSave(*this, nullptr); Result::Failed(refusal)) {
        return refusal;
    }
    // This result is kept and returned only if none of the checks below refuses.
    const ResultCode result = SetDataBeforeValidate();
    if (!*GetName() || !*GetCode()) return ListResult::nameEmpty;
    if (m_rates && m_rates->LacksRate()) return CurrencyResult::rateMissing;
    // Once the code is saved, the row no longer has an empty one and the getter relies on the
    // stored flag. It is set here so that the repaired currency stays editable.
    if (IsNotNew() && !*GetRow()->code) SetIsUserDefinedCurrency(true, {});
    const ResultCode limit = ValidateEdListWithinListLimit(GetList(), this);
    // The limit refuses only new currencies; one already in the list can still be saved when the
    // list is full.
    if (IsNew() && Result::Failed(limit)) return limit;
    // It may have become the home currency since the box was ticked.
    const auto* stored = static_cast<const CCurrency*>(IsNew() ? nullptr : GetStoredData());
    // True only for a change from active to inactive: 1 > 0. A currency that was inactive before
    // (1 > 1) or is being reactivated (0 > 1) skips the check.
    const bool becomesHidden =
        stored && stored->Loaded() && GetIsHidden() > stored->Loaded()->hidden;
    const ResultCode refusal = becomesHidden ? ValidateIsHidden(true) : Result::ok;
    if (Result::Failed(refusal) && form) {
        // The box is reset and redrawn, so that the form shows the currency as active again.
        InitializeHiddenFlag(false);
        FormMgrRefresh(form, 1);
    }
    if (Result::Failed(refusal)) return refusal;

    CCurrency other(featurePlain);
    const ResultCode duplicate = FindDuplicateCurrency(*this, &other);
    if (duplicate == Result::ok) return result;
    const ResultCode answer = ELCheckDuplicateOrPendingDelete(this, &other, form);
    if (answer != ListResult::nameExists) return answer;
    // Only an inactive match leads to the question, and only where a person can answer it.
    if (!other.GetIsHidden() || IsServerMode(false)) return duplicate;

    constexpr int isInactive = 15086, reactivate = 70;
    const int chosen = OVActionMessageO(GetOVWinInstance(), isInactive);
    if (chosen != reactivate) return chosen == 0 ? Result::fail : answer;
    // The lock comes before the second search, so that what is then found can't be changed by
    // others until it is written.
    const ElementWriteLock lock(other);
    if (!lock) return ListResult::noWriteLock;
    // Somebody may have renamed it since it was found.
    CCurrency now(featurePlain);
    // If the match is gone, the currency can be saved as entered; if another one matches now, the
    // person's answer didn't concern it.
    if (FindDuplicateCurrency(*this, &now) == Result::ok) return result;
    if (now != other) return duplicate;
    const ResultCode shown = other.SetIsHidden(false, CBFunctor0());
    if (Result::Failed(shown)) return shown;
    if (!other.WriteToDisk()) return ListResult::fail;
    // The reactivated currency replaces the one being entered. The form closes without saving, and
    // the failure returned after this success keeps the caller from writing a second one.
    SetMarkedForDeletion(true);
    if (form) FormWinClose(form, saveNothing, 0);
    return Result::fail;
}

bool CCurrency::SetupOrvaAdd(char* text, short, std::int64_t, EdListAddNewMiscData*) {
    // The limit is 64 characters, the name field less its terminator, in line with nameLength in
    // currencyList.
    return TakeTypedName(*this, text, sizeof(Record::name) - 1);
}

bool CCurrency::ElementHasTargets() const {
    const auto isTradedWith = [](const CName& name) {
        return name.GetType() == NAME_CUSTOMER || name.GetType() == NAME_VENDOR;
    };
    // A fixed percentage is the same in every currency.
    const auto hasPrices = [](const CPriceLevel& level) {
        return level.GetType() != PRICELEVEL_FIXED;
    };
    // The transaction query comes last, so it runs only when no name, price level or account
    // already decides the answer.
    return AnyNaming<CName>(*this, isTradedWith) || AnyNaming<CPriceLevel>(*this, hasPrices) ||
           AnyNaming<CAccnt>(*this, [](const CAccnt&) { return true; }) ||
           IsUsedInTransactions(*this);
}

bool HasAmounts(const CCurrency& currency) {
    const auto followsCurrency = [](const CPriceRule& rule) {
        return rule.GetType() != PRICERULE_QUANTITY_DISCOUNT;
    };
    // InUse asks ElementHasTargets alone, so a price rule doesn't stop a deletion there; it does
    // stop a merge, through CanMerge.
    return currency.ElementHasTargets() || AnyNaming<CPriceRule>(currency, followsCurrency);
}

// Unlike IsHomeCurrency, this isn't true just because the company works with one currency, so
// others can still be deleted then.
bool CCurrency::IsNamedAsHome() const {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && preferences->Names(*this);
}

bool CCurrency::InUse(unsigned char showMessages) {
    constexpr int homeCurrencyStays = 2070;
    if (IsNamedAsHome()) {
        if (showMessages) OVWarnMsgO(homeCurrencyStays);
        return true;
    }
    if (!ElementHasTargets()) return false;
    if (!showMessages) return true;
    constexpr int inactiveIsUsed = 15087, hideInactive = 71, isUsed = 15085, makeInactive = 69;
    if (GetIsHidden()) {
        if (OVActionMessageO(GetOVWinInstance(), inactiveIsUsed) == hideInactive)
            UserActionHideInactive();
    } else if (OVActionMessageWithHelpO(GetOVWinInstance(), isUsed, "HAP_LIST_REMOVE_ENTRIES") ==
               makeInactive) {
        EdListDoHideWithQuestion(0, this);
    }
    // Still true after the person has made the currency inactive, because what names it remains.
    return true;
}

// The person may answer by making the currency inactive, which another element of it then does.
bool CCurrency::InUse(unsigned char showMessages) const {
    return CCurrency(GetRecNum(), featurePlain).InUse(showMessages);
}

// What is kept in one currency can't be turned into another by a new name.
CanMergeTag CCurrency::CanMerge(CAbstractEdListElement& target, long& reason) const {
    // The base answers first, and its refusal and reason stand; the searches for amounts run only
    // if it would allow the merge.
    const CanMergeTag answer = SmallListElement::CanMerge(target, reason);
    return answer == mergeAllowed && (IsNamedAsHome() || HasAmounts(*this)) ? mergeRefused : answer;
}

// The rates of one currency say nothing about what the other one is worth.
bool CCurrency::Merge(CAbstractEdListElement& target) {
    DBMgr::DMTransactionHelper transaction;
    // Each step runs only if the one before succeeded, so a failure anywhere means that Commit
    // isn't reached.
    return Succeeded(transaction.GetStatus()) && DeleteExchangeRateRecords() &&
           SmallListElement::Merge(target) && Succeeded(transaction.Commit());
}

// No transaction is opened here, in contrast to Merge; the caller has to provide one, as deleting
// the rates requires it.
bool CCurrency::Delete() { return SmallListElement::Delete() && DeleteExchangeRateRecords(); }

void CCurrency::ElementWritten(bool isNew, void*) {
    // The record itself: a getter would read what has just been written.
    const auto* stored = static_cast<const CCurrency*>(GetStoredData());
    const Record* before = stored ? stored->Loaded() : nullptr;
    // A new currency has no earlier code that rates could still carry.
    if (isNew || !before) return;
    // A change of case alone, such as "cad" to "CAD", leaves the rates untouched.
    if (!Util::EqualIgnoringCase(before->code, GetCode()) &&
        !UpdateExchangeRateRecordsWithNewCurrencyCode()) {
        // The currency is already written and this method can't return a failure, so the
        // transaction is doomed to keep the new code from being saved beside rates with the old
        // one.
        ActiveDatabase().Doom(GetLastFailure(Refusal::restNotSaved));
    }
}

unsigned char CCurrency::IsHomeCurrency() const {
    return !UsesCurrencies() || IsNone() ||
           PrefGetPrefHandleRef()->GetHomeCurrency().GetRecNum() == GetRecNum();
}

int CCurrency::IsUSDCurrency() const {
    if (!UsesCurrencies()) return true;
    if (IsValid()) return std::strcmp(GetCode(), "USD") == 0;
    // No currency stands for the home currency, and counts as the US dollar until one is chosen.
    // The recursion ends after one step, since it is entered only with a valid currency.
    const CCurrency home = GetHomeCurrency();
    return home.IsNotValid() || home.IsUSDCurrency();
}

// Both getters below use this, so the rate and its date follow the same rule; nothing is cached
// between calls.
int CCurrency::FindCurrentRate() const {
    if (IsHomeCurrency()) return 0;
    DateType32 today;
    return GetLatestExchangeRateForCurrency(GetRecNum(), today, true);
}

float CCurrency::GetCurrentRate() const {
    const int rate = FindCurrentRate();
    return rate == 0 ? 1 : CExchangeRateHistory(rate, featurePlain).GetExchangeRate();
}

DateType32 CCurrency::GetCurrentRateDate() const {
    const int rate = FindCurrentRate();
    return rate == 0 ? NullDate : CExchangeRateHistory(rate, featurePlain).GetAsOfDate();
}

constinit const ListDescription currencyList{
    .type = OvEnumerations::EL_CURRENCY,
    .name = "Currencies",
    .table = "currencies",
    .id = 68,
    .rowSize = sizeof(CurrencyRow),
    .nameLength = 64,
    .records = 200,
    .layout = &currencyInfo,
    .orders = {.view = CurrencyCompare, .qualified = CurrencyCompare},
    .procedure = CurrencyProc,
};
