// The rules of single fields of a name, and the setters that do more than store a value.
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/currency/home_currency.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/names/tax_accounts.h"
#include "lists/pricing/el_cpricelevel.h"
#include "platform/bankwire/payees.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_references.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/toolbench/single_user.h"
#include "platform/toolbench/tax_numbers.h"

using namespace OvEnumerations;

// Judges values offered for fields of a name and carries out setters whose change reaches other
// fields. Most checks return a verdict and leave the record alone, but the one below takes the
// online banking lock itself and reports that it did. Currency has the widest effect: SetCurrency
// writes it, and KeepToCurrency then clears or restores the credit limit and price level, with
// flags in the workspace telling what was lost. The workspace also holds the company and currency
// for which an exchange rate was given. The tax setters write their flag first and then drop an
// account that no longer fits.
ResultCode CName::CheckOnlinePayeeLock() const {
    if (IsNew() || OLBLockMgr::IsLocked() || !IsPayeeOnline(*this)) return Result::ok;
    OLBLockMgr::LockForContext(OLBLockMgr::names, 1);
    return NameResult::onlineLockTaken;
}

// Takes the first character of each part and skips empty ones, so "Ann", "" and "Lee" give "AL".
// The unary plus turns each part into a plain pointer, so that all three fit one list.
void CName::SplitNameFillInitials() {
    std::string initials;
    for (const char* part : {+GetFirst(), +GetMi(), +GetLast()}) {
        if (*part) initials += *part;
    }
    SetInitials(initials.c_str());
}

// The caller provides room for all the digits and the closing zero, since no size is passed.
// "(555) 010-2" becomes "5550102".
char* CName::GetDigitsOnly(const char* text, char* out) const {
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    *std::ranges::copy_if(std::string_view(text), out, isDigit).out = 0;
    return out;
}

ResultCode CName::CheckBalDate(DateType32 date) {
    return date == NullDate ? NameResult::noBalanceDate : Result::ok;
}

// A missing date passes. Today's date already counts as expired, because only a later one is
// accepted.
ResultCode CName::CheckInsuranceDate(DateType32 date) {
    return date == NullDate || date > GetSystemDate() ? Result::ok : NameResult::insuranceExpired;
}

ResultCode CName::CheckPriceLevel(const CPriceLevel& level) const {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // One from before the price rules can still be taken away.
    if (preferences && preferences->GetEnhancedPricing() && level.IsValid())
        return NameResult::priceLevelWithPriceRules;
    // A level that isn't valid gets here even with price rules on, and passes, since
    // IsInOtherCurrency is false for it.
    return IsInOtherCurrency(level) ? NameResult::priceLevelCurrency : Result::ok;
}

bool CName::IsInOtherCurrency(const CPriceLevel& level) const {
    // Only a valid level with prices per item can clash. Both currencies go through OrHomeCurrency
    // before they are compared, so that neither is compared as a bare record number.
    return UsesCurrencies() && level.IsValid() && level.GetType() == PRICELEVEL_PER_ITEM &&
           OrHomeCurrency(level.GetCurrencyId()) != OrHomeCurrency(ReadRecNum(placeOfCurrency));
}

// Currencies. A job has that of its parent.

ResultCode CName::ValidateParent(const CAbstractEdListElement& parent) {
    // This comes before the shortcuts below, so a parent that fails it is refused even when
    // currencies aren't in use.
    if (const ResultCode unsaved = MustBeWritten(parent); Result::Failed(unsaved)) return unsaved;
    if (parent == GetParent() || parent.IsNotValid() || !UsesCurrencies() ||
        parent.GetList() != GetList()) {
        return Result::ok;
    }
    // A new name that has only the default currency, or none, isn't bound to it yet, so a parent
    // in another currency is accepted.
    if (IsNew() && (HasDefaultCurrency() || GetCurrency().IsNotValid())) return Result::ok;
    // The cast relies on the test above, which has already let go any parent from another list.
    return AreSameCurrency(static_cast<const CName&>(parent).GetCurrency(), GetCurrency())
               ? Result::ok
               : NameResult::currencyOfParent;
}

ResultCode CName::CheckCurrency(const CCurrency& currency) const {
    if (currency == GetCurrency()) return Result::ok;
    // The order matters: without support for several currencies any change is refused, while a
    // company that merely doesn't use them accepts it.
    if (!IsMultiCurrencySupported()) return NameResult::noForeignCurrency;
    if (!UsesCurrencies()) return Result::ok;
    // Without a currency it has been kept in the home currency all along.
    if (IsNotNew() && m_setsDefaultCurrency && GetCurrency().IsNotValid()) return Result::ok;
    // A job must match the customer at the top. The exception is a new job while ResetCurrency
    // gives it the default, which may differ from that customer's.
    if (IsJob() && !(IsNew() && m_setsDefaultCurrency)) {
        // When the customer at the top gets another one, the lowest job is the first to follow.
        return AreSameCurrency(currency, GetParentRoot().GetCurrency())
                   ? Result::ok
                   : NameResult::currencyOfParent;
    }
    // The first test compares the elements themselves; this one also accepts a different element
    // that stands for the same currency.
    if (AreSameCurrency(currency, GetCurrency())) return Result::ok;
    // Back to what it is stored with, whoever has used it since the edit began.
    const CName stored(GetRecNum(), featurePlain);
    // This has to come before the tests for use, or a name with transactions could not return to
    // its stored currency within the same edit.
    if (IsNotNew() && AreSameCurrency(currency, stored.GetCurrency())) return Result::ok;
    // Its jobs would follow it.
    const auto isAgency = [](const CName& name) { return name.IsUsedInTaxItem(); };
    // The home currency is exempt here, but not from the test for transactions below.
    if (!currency.IsHomeCurrency() && (isAgency(*this) || AnyPart(*this, isAgency))) {
        return ItemResult::taxAgencyInOtherCurrency;
    }
    const auto isUsed = [](const CName& name) { return name.CountTransactions() > 0; };
    // One transaction of the name or of a part below it is enough to refuse the change.
    return isUsed(*this) || AnyPart(*this, isUsed) ? NameResult::currencyOfUsed : Result::ok;
}

ResultCode CName::SetCurrency(const CCurrency& currency, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (currency == GetCurrency()) return Result::ok;
    // The step handed over here forgets the default marker and the given rate, as both belonged to
    // the former currency. ResetCurrency therefore sets its marker only after this method has
    // returned.
    const ResultCode result = WriteCurrency(currency, sender, [&] {
        m_defaultCurrency = 0;
        GetWorkspace().currencyOfRate = {};
    });
    // A form also tells the person.
    if (!Result::Failed(result) && IsNotNew() && !GetEditForm()) KeepToCurrency();
    return result;
}

// 500 dollars don't become 500 euros, and prices in another currency end; both come back with the
// currency.
void CName::KeepToCurrency() {
    // The stored name is the yardstick for both fields: it tells whether the currency is back and
    // supplies the values to restore.
    const CName stored(GetRecNum(), featurePlain);
    const BalType limit = stored.GetCreditLimit();
    const bool isBack = AreSameCurrency(stored.GetCurrency(), GetCurrency());
    auto& [lostLimit, lostLevel] = GetWorkspace().lostToCurrency;
    // The flag is used up on the return even if a limit has been entered meanwhile, and that limit
    // stays. With 500 stored in dollars, a change to euros clears it and sets the flag, and a
    // change back to dollars brings the 500 back.
    if (isBack && std::exchange(lostLimit, false) && GetCreditLimit().IsBlank()) {
        SetCreditLimit(limit);
    }
    // Only a limit equal to the stored one is cleared. One that was changed during this edit is
    // kept.
    if (!isBack && GetCreditLimit() == limit && limit.IsNonZero()) {
        SetCreditLimit(noAmount);
        lostLimit = true;
    }
    // Without the rule of the setter: while price rules are on, that keeps any level as it is.
    if (IsInOtherCurrency(GetPriceLevel())) {
        Write(placeOfPriceLevel, CPriceLevel(0, featurePlain));
        // The flag is only ever added to here, so a loss noted by an earlier change of currency
        // isn't forgotten by a later one.
        lostLevel |= !isBack;
    }
    if (isBack && std::exchange(lostLevel, false) && GetPriceLevel().IsNotValid()) {
        Write(placeOfPriceLevel, CPriceLevel(stored.GetPriceLevel().GetRecNum(), featurePlain));
    }
}

// Zero means that no default was set, so a name without a currency doesn't count as having the
// default.
bool CName::HasDefaultCurrency() const {
    return m_defaultCurrency != 0 && GetCurrency().GetRecNum() == m_defaultCurrency;
}

void CName::SetDefaultCurrency() {
    if (CCurrency(HomeCurrencyId(), featurePlain).IsValid()) ResetCurrency();
}

void CName::ResetCurrency() {
    if (!IsMultiCurrencySupported()) return;
    // CheckCurrency reads this flag to let a new job, or a stored name without a currency, take
    // the home currency. It must be on before SetCurrency runs and off again afterwards, or later
    // changes would get the same leniency.
    m_setsDefaultCurrency = true;
    if (!Result::Failed(SetCurrency(CCurrency(HomeCurrencyId(), featurePlain)))) {
        // Only a new name remembers its default; for a stored one the marker is cleared.
        m_defaultCurrency = IsNew() ? GetCurrency().GetRecNum() : 0;
        m_isDefaultHome = true;
    }
    m_setsDefaultCurrency = false;
}

// The result refers to a buffer in the element, which the next call fills again.
const char (&CName::GetCurrencyDisplayName() const)[42] {
    StoreText(m_currencyDisplayName, GetCurrency().GetDisplayName().c_str());
    return m_currencyDisplayName;
}

// Record numbers repeat from one company file to the next, so the count of openings is kept beside
// them.
static std::pair<int, int> InThisCompany(int recNum) {
    return {DBMgr::DBManager::CountOpenings(), recNum};
}

// That of the opening balance's day, unless one was given. That one holds for its currency alone:
// the element may stand for another name by now.
const float& CName::GetExchangeRate() const {
    std::pair<int, int>& given = GetWorkspace().currencyOfRate;
    // A rate given for currency 3 during opening 2 is kept under {2, 3}. Once the currency is 5 or
    // another opening counts, the pairs differ, and the rate is looked up instead. Without a given
    // rate that happens again on later calls, so a new balance date takes effect.
    if (given != InThisCompany(ReadRecNum(placeOfCurrency))) {
        given = {};
        m_exchangeRate = FindExchangeRate(GetCurrency(), GetBalDate());
    }
    return m_exchangeRate;
}

ResultCode CName::SetExchangeRate(const float& rate, CBFunctor0) {
    if (!MayChange()) return ListResult::noWriteLock;
    const ResultCode verdict = ValidateExchangeRate(rate);
    if (Result::Failed(verdict)) return verdict;
    m_exchangeRate = rate;
    // A rate of zero withdraws the given one: the pair of zeros stands for none.
    GetWorkspace().currencyOfRate =
        rate == 0 ? std::pair(0, 0) : InThisCompany(ReadRecNum(placeOfCurrency));
    // The verdict is returned rather than a plain ok, so one that doesn't count as failed still
    // reaches the caller.
    return verdict;
}

void CName::DoCurrencyMismatchCheck() {
    constexpr int title = 2050, cleared = 2073;
    const bool levelGoes = IsInOtherCurrency(GetPriceLevel());
    // A limit that was set to zero on purpose goes too, not only an amount. Unlike KeepToCurrency,
    // this neither compares with the stored name nor notes what was lost.
    const bool limitGoes = !GetCreditLimit().IsNeverSet() || GetCreditLimit().IsNonZero();
    // Without the rule of the setter: while price rules are on, that keeps any level as it is.
    if (levelGoes) Write(placeOfPriceLevel, CPriceLevel(0, featurePlain));
    if (limitGoes) SetCreditLimit(noAmount);
    // Both answers were taken before the writes, so the message appears only when something was
    // there to clear.
    if (!levelGoes && !limitGoes) return;
    OVWarnMsgWithHelpO(Text(Strings::furtherRefusals, title).c_str(),
                       Text(Strings::furtherRefusals, cleared).c_str(), "");
}

// Taxes.

ResultCode CName::ValidateTaxIDForNameType(const char* number) const {
    const NameTypeType type = GetType();
    // An employee's number is checked as a social security number under either tax model, so this
    // comes first.
    if (type == NAME_EMPLOYEE) return SSNType(number).BizLogicVerify();
    if (SeedbankCachedValues::UsingExtendedTaxModel()) {
        return type == NAME_CUSTOMER || type == NAME_VENDOR
                   ? BusinessNumberType(number).BizLogicVerify(GetTaxCountry())
                   : Result::ok;
    }
    // In the plain model a vendor may give either kind of number, and the federal form is tried
    // only when the first doesn't fit. Other types pass unchecked.
    if (type != NAME_VENDOR || SSNType(number).Verify(true)) return Result::ok;
    return FederalIDType(number).BizLogicVerify();
}

ResultCode CName::CheckTaxID(TaxIDGiven number) const {
    // The length is judged first, so the rules for the type see only a number that fits the field.
    return number.Fits() ? ValidateTaxIDForNameType(number.c_str()) : ListResult::textTooLong;
}

ResultCode CName::CheckResaleNum(ResaleNumGiven number) const {
    // Under the extended model this field obeys the rules of a tax number; otherwise only its
    // length counts.
    return SeedbankCachedValues::UsingExtendedTaxModel() ? CheckTaxID(number) : AnyThatFits(number);
}

ResultCode CName::CheckSalesTaxCode(const CSalesTaxCode& code) const {
    const bool mayHaveOne =
        GetType() == NAME_CUSTOMER ||
        (GetType() == NAME_VENDOR && SeedbankCachedValues::AllowTaxOnPurchases());
    // Record number 0 means no code, which any type of name may have, so a code can still be
    // removed.
    return mayHaveOne || code.GetRecNum() == 0 ? Result::ok : Result::invalidArgument;
}

unsigned char CName::GetTaxable() const {
    return GetSalesTaxCode().IsValid() && GetSalesTaxCode().GetIsTaxable();
}

ResultCode CName::SetTaxable(unsigned char taxable) {
    if (!PrefGetPrefHandleRef()) return ListResult::fail;
    if (!MayChange()) return ListResult::noWriteLock;
    // For jobs and other types of name the code stays as made here, and only "not taxable" is
    // accepted from them.
    CSalesTaxCode code(featurePlain);
    if (GetType() == NAME_CUSTOMER && !HasAParent()) {
        const PrefsTag& preferences = *PrefGetPrefHandle();
        code.SetRecNum(
            (taxable ? preferences.GetDefaultTaxableCode() : preferences.GetDefaultNontaxableCode())
                .GetRecNum());
        // A missing default code is an error only when the name is to be taxable.
        if (!Util::Ops::Verify(!taxable || code.IsValid(),
                               "taxable == FALSE || salesTaxCode.IsValid()")) {
            return Result::fail;
        }
    } else if (!Util::Ops::Verify(!taxable, "taxable == FALSE")) {
        return Result::invalidArgument;
    }
    return SetSalesTaxCode(code);
}

unsigned char CName::IsUsedInTaxItem() const {
    // Being named by an item isn't enough: it must be a sales tax item or group with this name as
    // its agency.
    return AnyNaming<CItem>(*this, [&](const CItem& item) {
        return (item.GetType() == ITEM_SALES_TAX || item.GetType() == ITEM_SALES_TAX_GROUP) &&
               item.GetTaxAgency() == *this;
    });
}

ResultCode CName::CheckIsTaxAgency(unsigned char isAgency) const {
    // Only taking the mark away can be refused; setting it passes.
    return !isAgency && IsUsedInTaxItem() ? NameResult::agencyOfTaxItem : Result::ok;
}

ResultCode CName::CheckTaxSetupChange(bool changes) const {
    // Availability is asked about only for a stored name with a real change, so new names and
    // unchanged values pass with several users at work.
    const bool isRefused = changes && IsNotNew() &&
                           Result::Failed(ASingleUserOnlyFeature::CheckSUOnlyFeatureAvailability(
                               ASingleUserOnlyFeature::changeTaxAgencySetup));
    return isRefused ? NameResult::taxNeedsSingleUser : Result::ok;
}

ResultCode CName::CheckTaxAccount(const CAccnt& account, const CAccnt& current, bool tracks) const {
    ResultCode verdict = MustBeWritten(account);
    if (!Result::Failed(verdict)) verdict = CheckTaxSetupChange(account != current);
    // Removing the account is accepted even when tax isn't tracked, which SetTrackTaxOnSales
    // needs, as it switches tracking off before it clears the account.
    if (Result::Failed(verdict) || account.IsNotValid()) return verdict;
    return tracks ? ValidateTaxAccount(account) : NameResult::taxAccountNotTracked;
}

ResultCode CName::ValidateTaxAccount(const CAccnt& account) const {
    if (account.IsSpecial(SPECIAL_UNDEPOSITED) || account.IsSpecial(SPECIAL_PAYROLL_LIABILITIES)) {
        return NameResult::noTaxAccount;
    }
    const AccntTypeType type = account.GetType();
    // The second half tests a range, so it relies on the order of the account types: whatever is
    // declared between income and other expense is accepted.
    if (type != ACCNT_OTHER_CURRENT_ASSET && type != ACCNT_OTHER_CURRENT_LIABILITY &&
        (type < ACCNT_INCOME || type > ACCNT_OTHER_EXPENSE)) {
        return NameResult::noTaxAccount;
    }
    // An account that already collects tax is refused unless it is tied to this name, so choosing
    // the same account again passes.
    const bool isOwn = account == GetTaxOnSalesAccount() || account == GetTaxOnPurchasesAccount() ||
                       account.GetTaxAgency() == *this;
    return isOwn || !CollectsTax(account) ? Result::ok : NameResult::taxAccountNotTracked;
}

ResultCode CName::SetTrackTaxOnSales(unsigned char tracks, CBFunctor0 sender) {
    const ResultCode result = WriteTrackTaxOnSales(tracks, sender);
    // The account goes only after the flag was written, so a refused change leaves both as they
    // were.
    if (!Result::Failed(result) && !tracks && GetTaxOnSalesAccount().IsValid()) {
        SetTaxOnSalesAccount(CAccnt(0, featurePlain));
    }
    return result;
}

ResultCode CName::SetTrackTaxOnPurchases(unsigned char tracks, CBFunctor0 sender) {
    const ResultCode result = WriteTrackTaxOnPurchases(tracks, sender);
    if (!Result::Failed(result) && !tracks && GetTaxOnPurchasesAccount().IsValid()) {
        SetTaxOnPurchasesAccount(CAccnt(0, featurePlain));
    }
    return result;
}

// Each period has ends of its own.
ResultCode CName::SetReportingPeriod(ReportingPeriodType period, CBFunctor0 sender) {
    // The period is written first because CheckReportingPeriodEnds judges the ends against the
    // current period. Ends that still fit are kept.
    const ResultCode result = WriteReportingPeriod(period, sender);
    if (!Result::Failed(result) &&
        Result::Failed(CheckReportingPeriodEnds(GetReportingPeriodEnds()))) {
        SetReportingPeriodEnds(period);
    }
    return result;
}

ResultCode CName::CheckReportingPeriodEnds(ReportingPeriodType ends) const {
    constexpr struct {
        ReportingPeriodType period;
        int first, last;
    } allowed[] = {{REPORTING_QUARTERLY, 1, 3},
                   {REPORTING_ANNUAL, 4, 15},
                   {REPORTING_BIMONTHLY, 16, 17},
                   {REPORTING_BIANNUAL, 18, 23}};
    // Ends of 5 fail for a quarterly period, which allows 1 to 3, but pass for an annual one,
    // which allows 4 to 15. A period without a row here accepts any ends.
    for (const auto& range : allowed) {
        if (range.period == GetReportingPeriod() && (ends < range.first || ends > range.last)) {
            return NameResult::reportingPeriodEnds;
        }
    }
    return Result::ok;
}

// Vendors.

VendorDirectDepositAccount* CName::GetVendorDirDepAccountDataPtr() {
    // The unchanged record is kept before the pointer is handed out, because the caller then
    // writes straight into the record. After that it must call SetVendorDirDepAccountInfoUpdated,
    // which marks the change. The pointer is null when the record can't be written.
    KeepUnchangedRecord();
    NameType* record = Writable();
    return record ? &record->directDeposit : nullptr;
}

// The record isn't read again first, which would undo what was changed in it.
void CName::SetVendorDirDepAccountInfoUpdated() {
    if (!Loaded()) return;
    MarkRecord(Loaded(), userFieldsDirty);
    SetDirty(userFieldsDirty, rowDataDirty);
}

unsigned char CName::IsVendorSetupforDirectDeposit() const {
    // The read comes first, since the loaded record is used only if it succeeds.
    return ReadFromDisk() && Loaded()->directDeposit.IsValid() &&
           Loaded()->directDeposit.useDirectDeposit;
}
