/*
 * Answers questions about the loaded tax tables: which laws there are, what rate or limit holds on
 * a day, and whether a company may have a rate of its own. The free functions at the end work on
 * the one shared CTaxTable. GetRate and GetLimit go by the date last set in it, so TaxTableAt
 * comes before them, and calling it for another day also changes what pointers obtained earlier
 * answer. GetTaxTableQuarterlyTaxRates brings its own days and leaves that date alone.
 */
#include "platform/wageworks/tax_table.h"

#include <algorithm>

#include "platform/basekit/bal_math.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/wagedepot/payroll_texts.h"

namespace {

// Takes the last entry that begins on or before the date. With entries from 1 January and 1 July,
// 30 June gets the first and 1 July the second; a day before 1 January, or an empty map, gets none
// and leaves `value` alone.
bool GetAt(const std::map<DateType32, BalType>& values, DateType32 date, BalType& value) {
    const auto later = values.upper_bound(date);
    if (later == values.begin()) return false;
    value = std::prev(later)->second;
    return true;
}

}  // namespace

CTaxTrackInfo::Effect CTaxTrackInfo::AffectsLaw(int law) const {
    const TaxLaw* known = FindTaxLaw(law);
    // Effects are kept by category, so the law is first looked up in the shared tables. An unknown
    // law ends up at `usuallyNot`, like a category without an entry.
    const auto found = known ? effects.find(known->category) : effects.end();
    return found == effects.end() ? usuallyNot : found->second;
}

const TaxLaw* TaxBaseProxy::FindLaw(int law) const {
    const auto found = std::ranges::find(m_laws, law, &TaxLaw::id);
    return found == m_laws.end() ? nullptr : &*found;
}

std::vector<const TaxLaw*> TaxBaseProxy::GetLaws(TaxCategory category, int jurisdiction) const {
    std::vector<const TaxLaw*> laws;
    for (const TaxLaw& law : m_laws) {
        if (law.category == category && law.jurisdiction == jurisdiction) laws.push_back(&law);
    }
    return laws;
}

short TaxBaseProxy::cc_GetTaxLawIdOfPaidByType(TaxCategory category, int jurisdiction,
                                               TaxLaw::PaidBy paidBy) const {
    for (const TaxLaw* law : GetLaws(category, jurisdiction)) {
        if (law->paidBy == paidBy) return law->id;
    }
    return TaxLawID::none;
}

bool TaxBaseProxy::GetRate(int law, BalType& rate) const {
    const TaxLaw* known = FindLaw(law);
    return known && GetAt(known->rates, m_date, rate);
}

bool TaxBaseProxy::GetLimit(int law, BalType& limit) const {
    const TaxLaw* known = FindLaw(law);
    return known && GetAt(known->limits, m_date, limit);
}

bool TaxBaseProxy::CheckRate(int law, const BalType& rate, std::string& why) const {
    enum Entry { rateMissing = 1920, rateTooLow = 1921, rateTooHigh = 1922 };
    const TaxLaw* known = FindLaw(law);
    // Only laws marked as editable are checked; an unknown law passes as well.
    if (!known || !known->isEditable) return true;
    const auto refuse = [&](Entry entry, const BalType& bound) {
        why = Text(Strings::payrollRefusals, entry, known->name, Money2Str(bound));
        return false;
    };
    if (rate.IsNeverSet()) return refuse(rateMissing, {});
    // Bounds are compared without the sign and are themselves allowed: between 1% and 6%, a rate
    // of -3% passes and 7% is refused, with 6% in the message.
    if (BalAbs(rate) < known->lowestRate) return refuse(rateTooLow, known->lowestRate);
    if (!known->highestRate.IsBlank() && BalAbs(rate) > known->highestRate) {
        return refuse(rateTooHigh, known->highestRate);
    }
    return true;
}

int TaxBaseProxy::GetTrackingIndex(W2TrackingTypeType tracking) const {
    const auto found = std::ranges::find(m_trackings, tracking, &CTaxTrackInfo::tracking);
    return found == m_trackings.end() ? 0 : static_cast<int>(found - m_trackings.begin()) + 1;
}

const CTaxTrackInfo* TaxBaseProxy::cc_GetTaxTrackInfo(int index) const {
    return index > 0 && index <= std::ssize(m_trackings) ? &m_trackings[index - 1] : nullptr;
}

const CTaxTable* TaxTableAt(DateType32 date) {
    CTaxTable* table = CTaxTable::GetTaxTable();
    if (table) table->cc_setgiven(TaxBaseProxy::givenDate, date);
    return table;
}

const TaxLaw* FindTaxLaw(int law) {
    const CTaxTable* table = CTaxTable::GetTaxTable();
    return table ? table->FindLaw(law) : nullptr;
}

bool GetTaxTableQuarterlyTaxRates(int law, short year, BalType rates[4]) {
    const TaxLaw* known = FindTaxLaw(law);
    bool hasAll = known != nullptr;
    for (int quarter = 0; known && quarter < 4; ++quarter) {
        // Months are counted through from year 0, January being 0: quarter 0 adds 2 for March,
        // quarter 3 adds 11 for December. `&=` doesn't stop at a quarter without a rate, so the
        // later ones are still filled in.
        hasAll &= GetAt(known->rates, LastDateOfMonth(year * 12 + quarter * 3 + 2), rates[quarter]);
    }
    return hasAll;
}
