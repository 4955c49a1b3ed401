// The rates and limits of a payroll item over time, and what the tax tables say of it.
#include <algorithm>

#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/pay_item_laws.h"
#include "platform/toolbench/dates.h"
#include "platform/wageworks/payroll_transactions.h"

using namespace OvEnumerations;

namespace {

constexpr int quarters = 4;

// Takes a copy, so the caller's value keeps its flags. The number itself does not change.
BalType AsPercentage(BalType rate) {
    rate.flags |= BalType::percentage;
    return rate;
}

}  // namespace

// Works out the law afresh from the item's fields. For federal unemployment the credit is taken
// from the item in the list, not from this object, so a credit changed here but not saved has no
// effect yet. Without such an item it counts as no credit.
short CCPayItem::GetTaxLaw() const {
    bool futaCredit = false;
    if (IsSpecial(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT)) {
        CCPayItem listed;
        listed.FindSpecialPayItem(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
        futaCredit = listed.IsValid() && listed.GetFUTA_Credit();
    }
    return GetPayItemTaxLaw(GetPayItemType(), GetSpecial(), GetState(), GetLocality(), futaCredit,
                            GetTypeInfo().IsPaidByEmployee(GetIsEmployeeRec()));
}

// Null when the tables know no law for the item, so callers test the result before using it.
const TaxLaw* CCPayItem::FindLaw() const { return FindTaxLaw(GetTaxLaw()); }

StateType GetLocalityState(int law) {
    const TaxLaw* known = FindTaxLaw(law);
    return known ? StateOfJurisdiction(known->jurisdiction) : STATE_NONE;
}

bool CCPayItem::IsFitOrSitItem() const {
    const TaxLaw* law = FindLaw();
    return law && (law->category == taxFederalWithholding || law->category == taxStateWithholding);
}

// The rate is that of today, so the answer can change with the date. A rate of zero does not count
// as a flat rate.
bool CCPayItem::IsFlatRateTax() const {
    if (!IsTax() || GetBasedOnQuantity()) return false;
    const BalType rate = GetFlatTaxRate();
    return rate.IsPercentage() && rate.IsNonZero();
}

// Quarterly is tested first and wins for a law that is marked as both.
CCPayItem::SelfAdjustType CCPayItem::GetSelfAdjustType() const {
    const TaxLaw* law = FindLaw();
    if (law && law->IsQuarterly()) return adjustsQuarterly;
    return law && law->flags & TaxLaw::adjustsYearly ? adjustsYearly : notSelfAdjusting;
}

CCPayItem::FlatTaxType CCPayItem::GetFlatTaxType() const {
    const TaxLaw* law = FindLaw();
    if (law && law->flags & TaxLaw::quarterlyLimit) return quarterlyLimit;
    return law && law->flags & TaxLaw::quarterlyLimitWithRefund ? quarterlyLimitWithRefund
                                                                : noQuarterlyLimit;
}

// For a tax that is not unique for its place the answer is the item's own setting and field stays
// noField, so true does not promise a field. For the others the law decides both.
bool CCPayItem::NeedsQtyUI(short& field) const {
    field = TaxLaw::noField;
    if (!IsTaxUniqueForPlace()) return GetBasedOnQuantity();
    if (const TaxLaw* law = FindLaw()) field = law->field;
    return field != TaxLaw::noField;
}

bool CCPayItem::GetOnPayrollService() const {
    Row* row = IsNew() ? nullptr : const_cast<Row*>(GetRow());
    if (row && row->isOnServiceKnown) return row->isOnService;
    const TaxLaw* law = FindLaw();
    const bool isOnService = law && law->flags & TaxLaw::onPayrollService;
    // The row keeps the answer for later calls, but not while the item has unsaved changes: an
    // edited type or state may lead to another law than the stored one.
    if (row && !IsDirty()) {
        row->isOnService = isOnService;
        row->isOnServiceKnown = true;
    }
    return isOnService;
}

// The rate must equal one of today's two table rates exactly. If the tables gave 0.6% with the
// credit and 6.0% without, 6.0% would turn the credit off and 5.4% would be refused. A missing
// table or rate is a failure, not a wrong argument.
ResultCode CCPayItem::SetFUTA_CreditBasedOnRate(const BalType& rate) {
    if (!MayChange()) return ListResult::noWriteLock;
    const CTaxTable* table = TaxTableAt(GetSystemDate());
    BalType withCredit, without;
    if (!IsSpecial(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT) || !table ||
        !table->GetRate(TaxLawID::futaWithCredit, withCredit) ||
        !table->GetRate(TaxLawID::futaWithoutCredit, without)) {
        return Result::fail;
    }
    if (rate != withCredit && rate != without) return Result::invalidArgument;
    return SetFUTA_Credit(rate == withCredit);
}

// The rate that was set up is that of the other law.
ResultCode CCPayItem::SetFUTA_Credit(bool credit, CBFunctor0 sender) {
    // Clearing the flag makes the next request look the rate up again, even for the same date.
    return WriteFUTA_Credit(credit, sender, [&] { Loaded()->isRateSetUp = false; });
}

void CCPayItem::SetupRateAndLimit(DateType32 date) const {
    if (ReadFromDisk()) Loaded()->SetupRateAndLimit(date);
}

// The record holds the values of one date at a time, so they are set up for the requested date
// before the read. Asking for another date replaces them.
BalType CCPayItem::GetDefaultAmount(DateType32 date) const {
    SetupRateAndLimit(date);
    return Read(PLACE_OF(defaultAmount));
}

BalType CCPayItem::GetLimit(DateType32 date) const {
    SetupRateAndLimit(date);
    return Read(PLACE_OF(limit));
}

BalType CCPayItem::GetFlatTaxRate() const { return GetDefaultAmount(GetSystemDate()); }
BalType CCPayItem::GetLimit() const { return GetLimit(GetSystemDate()); }

BalType CCPayItem::GetLifetimeAmount(const CName& employee, DateType32 until) const {
    return OVPayrollYTDGetLifetimeAmount(*this, employee, until);
}

ResultCode CCPayItem::SetDefaultAmount(const BalType& amount) {
    return Write(PLACE_OF(defaultAmount), amount);
}
ResultCode CCPayItem::SetLimit(const BalType& limit) { return Write(PLACE_OF(limit), limit); }

// Old rates are stored from the newest to the oldest without gaps, so the first one without a date
// ends the count.
short CCPayItem::GetNumHistoricalRates() const {
    short count = 0;
    while (count < Record::mostOldRates && GetHistoricalRate(count).sunsetDate.IsSet()) ++count;
    return count;
}

RateChangeTag CCPayItem::GetHistoricalRate(short index) const {
    if (index < 0 || !ReadFromDisk()) return {};
    // An index past the end gives the last entry, not an empty one, so a loop needs its own bound,
    // as in GetNumHistoricalRates.
    return Loaded()->oldRates[std::min<int>(index, Record::mostOldRates - 1)];
}

// Keeps the rates in order, newest first, where sunsetDate is the day from which a rate no longer
// applies. Entries that ended later than the new one are dropped first. With ends on October 1 and
// July 1, adding August 1 drops October and puts August before July; adding July 1 drops October
// and keeps the July entry as it is.
ResultCode CCPayItem::AddHistoricalRate(const RateChangeTag& ended) {
    constexpr DateType32 earliest{1, 1, 1997};
    const DateType32 date = ended.sunsetDate;
    return Edit([&](Record& record) {
        auto& rates = record.oldRates;
        RateChangeTag& newest = rates[0];
        while (date <= newest.sunsetDate || date < earliest) {
            // shift_left returns the end of what it moved, which is the last slot, now free to be
            // emptied. A date before the earliest one empties the list this way until no entry is
            // left.
            if (date == newest.sunsetDate || newest.sunsetDate == NullDate) return;
            *std::shift_left(std::begin(rates), std::end(rates), 1) = {noMultiplier, NullDate};
        }
        // The same rate again only moves its end: 2% until April 1 followed by 2% until July 1
        // remains one entry. A different rate pushes the others back, and the oldest falls out
        // when the list is full.
        if (newest.rate != ended.rate || newest.sunsetDate == NullDate) {
            std::shift_right(std::begin(rates), std::end(rates), 1);
            newest.rate = ended.rate;
        }
        newest.sunsetDate = date;
    });
}

// Starts from today's rate and goes back through the entries that ended after December 31 of the
// year; the last of these applied on that day. With 3% today, 2% until January 1, 2024 and 1%
// until January 1, 2023, the year 2022 gives 1%. The result is true if even the oldest entry ended
// on or after that December 31.
bool CCPayItem::ComputeLastRate(short year, BalType& rate) const {
    rate = AsPercentage(GetFlatTaxRate());
    if (!IsQuarterlySelfAdjustingTax()) return false;
    const DateType32 end{31, 12, static_cast<std::uint16_t>(year)};
    DateType32 oldest;
    for (short index = 0; index < GetNumHistoricalRates(); ++index) {
        const RateChangeTag old = GetHistoricalRate(index);
        oldest = old.sunsetDate;
        if (oldest > end) rate = old.rate;
    }
    return end <= oldest;
}

// A company that pays the tax at all pays what the tables say, unless it has a rate of its own.
void CCPayItem::MaybeGetTaxTableQuarterlyTaxRates(short year, BalType rates[quarters]) const {
    const TaxLaw* law = FindLaw();
    if (!law) return;
    const bool hasOwnRate =
        law->rateKind == TaxLaw::flat &&
        (law->IsCompanySpecific() || GetPayItemType() == PAYITEM_STATE_UNEMPLOYMENT);
    BalType given[quarters] = {noMultiplier, noMultiplier, noMultiplier, noMultiplier};
    GetTaxTableQuarterlyTaxRates(law->id, year, given);
    for (int quarter = 0; quarter < quarters; ++quarter) {
        // A rate never set is filled in for all companies. A rate of zero stays, as it says that
        // the company does not pay, and a nonzero one stays if it is the company's own.
        const bool isReplaced =
            rates[quarter].IsNeverSet() || (rates[quarter].IsNonZero() && !hasOwnRate);
        if (isReplaced && !given[quarter].IsNeverSet()) {
            rates[quarter] = SignedFor(GetIsEmployeeRec(), given[quarter]);
        }
    }
}

// Goes from the fourth quarter back to the first while next moves through the old rates from the
// newest. An old rate takes over once it lasted to the start of the following quarter: with 3%
// today and 2% until July 1, the quarters get 2%, 2%, 3%, 3%.
void CCPayItem::GetQuarterlyTaxRates(short year, BalType rates[quarters]) const {
    const TaxLaw* law = FindLaw();
    const bool isOfTables = law && law->rateKind == TaxLaw::byQuarter;
    // When the tables give rates by quarter, the item's own rate is not used and the call at the
    // end fills in the quarters.
    BalType rate = isOfTables ? noMultiplier : AsPercentage(GetFlatTaxRate());
    const short oldRates =
        !isOfTables && IsQuarterlySelfAdjustingTax() ? GetNumHistoricalRates() : short{0};
    short next = 0;
    for (int quarter = quarters - 1; quarter >= 0; --quarter) {
        while (next < oldRates &&
               GetHistoricalRate(next).sunsetDate >= StartOfQuarter(year, quarter + 1)) {
            rate = GetHistoricalRate(next++).rate;
        }
        rates[quarter] = rate;
    }
    MaybeGetTaxTableQuarterlyTaxRates(year, rates);
}

void CCPayItem::GetNextYearFirstQrtrRate(short year, BalType& rate) const {
    BalType rates[quarters];
    GetQuarterlyTaxRates(static_cast<short>(year + 1), rates);
    rate = rates[0];
}

bool CCPayItem::IsReadyForNextYearRates() {
    constexpr int june = 6;
    return GetSystemDate().month > june;
}

ResultCode CCPayItem::SetQuarterlyTaxRates(short year, const BalType rates[quarters]) {
    // The fifth rate is for the first quarter of next year. Repeating the fourth means no change
    // at the turn of the year.
    BalType all[quarters + 1] = {rates[0], rates[1], rates[2], rates[3], rates[3]};
    if (GetNumHistoricalRates() > 0) {
        BalType present[quarters], nextYear;
        GetQuarterlyTaxRates(year, present);
        GetNextYearFirstQrtrRate(year, nextYear);
        // A different rate already entered for next year is carried over, since storing this
        // year's rates would otherwise lose it. If the fourth quarter was 2% and next year 3%, a
        // new fourth quarter of 2.5% leaves 3% in place.
        if (nextYear != present[quarters - 1]) all[quarters] = nextYear;
    }
    return SetCurrentAndNextQuarterlyTaxRates(year, all);
}

ResultCode CCPayItem::SetCurrentAndNextQuarterlyTaxRates(short year,
                                                         const BalType rates[quarters + 1]) {
    if (!IsQuarterlySelfAdjustingTax()) return Result::ok;
    BalType rate = AsPercentage(noPayAmount);
    if (IsNotNew()) ComputeLastRate(static_cast<short>(year - 1), rate);
    // What was entered for this year before is replaced, also where no earlier rate takes it away.
    if (rate.IsNeverSet()) {
        if (const ResultCode cleared = ClearHistoricalRates(); Result::Failed(cleared)) {
            return cleared;
        }
    }
    const bool changesNextYear = IsReadyForNextYearRates() && !rates[quarters].IsNeverSet() &&
                                 rates[quarters] != rates[quarters - 1];
    // Before taking a quarter's rate, the loop files the previous one as ended on that quarter's
    // first day. With 1% last year and 2%, 2%, 3%, 3% now, the history becomes 3% until October 1,
    // 2% until July 1 and 1% until January 1. The flag adds a fifth step for next year.
    for (int quarter = 0; quarter < quarters + changesNextYear; ++quarter) {
        const ResultCode result = rate.IsNeverSet()
                                      ? Result::ok
                                      : AddHistoricalRate({rate, StartOfQuarter(year, quarter)});
        if (Result::Failed(result)) return result;
        rate = rates[quarter];
    }
    // The last rate taken has no end yet, so it becomes the item's present rate.
    return SetDefaultAmount(rate);
}
