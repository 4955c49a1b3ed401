// The tax tables: the tax laws by category and jurisdiction, with their rates and limits over time,
// and the kinds of W-2 tracking with the taxes that each affects.
//
// They are read from the file tax_tables.toml in the folder of the application's settings. Without
// that file a sample is used whose figures are made up; sample_tax_tables.toml is that sample, and
// describes the format.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"
#include "platform/toolbench/states.h"
#include "platform/wageworks/tax_tracking.h"

enum TaxCategory : int {
    taxCategoryNone = 0,
    taxStateDisability = 1,
    taxStateUnemployment = 2,
    taxStateWithholding = 3,
    taxOtherState = 4,
    taxFederalUnemployment = 5,
    taxFederalWithholding = 6,
    taxMedicare = 7,
    taxSocialSecurity = 8,
    taxLocal = 9,
    taxEarnedIncomeCredit = 10,
};

// The jurisdictions below it are the states.
inline constexpr int federalJurisdiction = 100;
inline int JurisdictionOfState(OvEnumerations::StateType state) { return state; }
inline OvEnumerations::StateType StateOfJurisdiction(int jurisdiction) {
    return OvEnumerations::StateType(jurisdiction == federalJurisdiction ? 0 : jurisdiction);
}

// The laws that the application knows by their numbers.
namespace TaxLawID {
inline constexpr short none = 0;
inline constexpr short futaWithoutCredit = 65, futaWithCredit = 66;
inline constexpr short earnedIncomeCredit = 143;
// A local tax that the tables don't know, and what older files called it.
inline constexpr short userDefined = 177, oldUserDefined = 9;
}  // namespace TaxLawID

inline bool IsLocalTaxLocality(int locality) {
    return locality == TaxLawID::userDefined || locality == TaxLawID::oldUserDefined;
}
// The law for a locality of the files up to version 165.
inline short ConvertLocality(short locality) {
    return IsLocalTaxLocality(locality) ? TaxLawID::userDefined : locality;
}

struct TaxLaw {
    enum PaidBy : int { company = 1, employee = 2 };
    enum RateKind : int {
        calculated = 0,  // from wages and allowances: there is no rate
        flat = 1,
        fixed = 2,  // a company pays this rate, or nothing
        byQuarter = 3,
    };
    enum Flag : unsigned {
        adjustsYearly = 0x1,
        onPayrollService = 0x2,
        adjustsQuarterly = 0x40,
        companyRate = 0x100,  // each company is told its own
        adjustsEachQuarter = 0x400,
        quarterlyLimit = 0x800,
        quarterlyLimitWithRefund = 0x1000,
    };
    // The fields of a paycheck by which a tax can be calculated instead of by the wages.
    enum Field : short { noField = -1, quantityField = 49, hoursField = 50 };

    short id = 0;
    std::string name{};
    TaxCategory category = taxCategoryNone;
    int jurisdiction = 0;
    PaidBy paidBy = employee;
    W2TrackingTypeType tracking = W2_NONE;
    RateKind rateKind = calculated;
    unsigned flags = 0;
    Field field = noField;
    bool isActive = true;
    bool isEditable = false;
    // The payment template of the rules by which it is paid; empty where the company says when.
    std::string paymentTemplate{};
    // By the day from which each holds.
    std::map<DateType32, BalType> rates{}, limits{};
    // Between which a company's own rate lies. Blank for no bound.
    BalType lowestRate{}, highestRate{};

    bool IsCompanySpecific() const { return flags & companyRate; }
    bool TakesUserRate() const { return isEditable && IsCompanySpecific(); }
    bool IsQuarterly() const { return flags & (adjustsQuarterly | adjustsEachQuarter); }
};

class CTaxTrackInfo {
  public:
    enum Effect : int { never = 0, always = 1, usuallyNot = 16, usually = 17 };
    static bool Affects(int effect) { return effect == always || effect == usually; }
    static bool IsUsersChoice(int effect) { return effect == usuallyNot || effect == usually; }

    // What an item with this tracking does to the wages of the law.
    Effect AffectsLaw(int law) const;

    W2TrackingTypeType tracking = W2_NONE;
    std::string name, description;
    std::vector<int> itemTypes;  // for which it can be chosen
    bool isOnService = true;
    std::map<TaxCategory, Effect> effects;  // `usuallyNot` for all others
};

// Rates and limits are those of the date that the tables were last given.
class TaxBaseProxy {
  public:
    enum Given { givenDate = 3 };
    void cc_setgiven(Given, DateType32 date) { m_date = date; }

    // Null for a law that the tables don't have.
    const TaxLaw* FindLaw(int law) const;
    std::vector<const TaxLaw*> GetLaws(TaxCategory category, int jurisdiction) const;
    // TaxLawID::none when there is none.
    short cc_GetTaxLawIdOfPaidByType(TaxCategory category, int jurisdiction,
                                     TaxLaw::PaidBy paidBy) const;

    // False, and the value as it was, when there is none.
    bool GetRate(int law, BalType& rate) const;
    bool GetLimit(int law, BalType& limit) const;
    // Whether a company can have the rate, whichever its sign; if not, `why` says so.
    bool CheckRate(int law, const BalType& rate, std::string& why) const;

    // From 1 on; 0 for a tracking that the tables say nothing about.
    int GetTrackingIndex(W2TrackingTypeType tracking) const;
    // Null for index 0.
    const CTaxTrackInfo* cc_GetTaxTrackInfo(int index) const;
    const CTaxTrackInfo* FindTracking(W2TrackingTypeType tracking) const {
        return cc_GetTaxTrackInfo(GetTrackingIndex(tracking));
    }
    const std::vector<CTaxTrackInfo>& GetTrackings() const { return m_trackings; }

  protected:
    std::vector<TaxLaw> m_laws;
    std::vector<CTaxTrackInfo> m_trackings;
    DateType32 m_date;
};

class CTaxTable : public TaxBaseProxy {
  public:
    // Null, with a line in the log, when the file is faulty: the sample never stands in for that.
    static CTaxTable* GetTaxTable();
    // Takes these tables in place of the present ones. There are none after a failure.
    static Util::Status Read(std::string_view toml);
    // Whether their figures are made up.
    bool IsSample() const { return m_isSample; }

  private:
    friend class TaxTableReader;

    bool m_isSample = false;
};

// The tables as of that day; null without any.
const CTaxTable* TaxTableAt(DateType32 date);
// Null without tables too.
const TaxLaw* FindTaxLaw(int law);
// The rate at the end of each quarter; those without one stay as they are. Whether all have one.
bool GetTaxTableQuarterlyTaxRates(int law, short year, BalType rates[4]);
