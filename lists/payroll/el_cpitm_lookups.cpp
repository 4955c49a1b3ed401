// Finding a particular payroll item in the list, and starting a new one of a given kind.
#include "lists/accounts/el_caccnt.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/el_pitem_services.h"
#include "lists/payroll/pay_item_laws.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/errors.h"

using namespace OvEnumerations;

namespace {

// By OVPayrollItem_InitType.
constexpr struct {
    // A row is found by using the enum value as its index, so rows must stay in the order of the
    // enumerators. A row that leaves special out gets SPECIAL_PAY_NONE, which sends
    // FindPayItemFromLaw to a search by locality or state.
    PayItemTypeType type;
    SpecialPayItemType special = SPECIAL_PAY_NONE;
} kinds[] = {
    {PAYITEM_SALARY, SPECIAL_PAY_SALARY},
    {PAYITEM_SALARY, SPECIAL_PAY_SICK_SALARY},
    {PAYITEM_SALARY, SPECIAL_PAY_VACATION_SALARY},
    {PAYITEM_HOURLY_WAGE},
    {PAYITEM_HOURLY_WAGE, SPECIAL_PAY_SICK_HOURLY},
    {PAYITEM_HOURLY_WAGE, SPECIAL_PAY_VACATION_HOURLY},
    {PAYITEM_COMMISSION},
    {PAYITEM_ADDITION},
    {PAYITEM_DEDUCTION},
    {PAYITEM_COMPANY_CONTRIBUTION},
    {PAYITEM_OTHER_TAX},
    {PAYITEM_OTHER_TAX},
    {PAYITEM_DIRECT_DEPOSIT, SPECIAL_PAY_DIRECT_DEPOSIT},
    {PAYITEM_FEDERAL_TAX, SPECIAL_PAY_MEDICARE_COMPANY},
    {PAYITEM_FEDERAL_TAX, SPECIAL_PAY_MEDICARE_EMPLOYEE},
    {PAYITEM_FEDERAL_TAX, SPECIAL_PAY_SOCIAL_SECURITY_COMPANY},
    {PAYITEM_FEDERAL_TAX, SPECIAL_PAY_SOCIAL_SECURITY_EMPLOYEE},
    {PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_WITHHOLDING},
    {PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_UNEMPLOYMENT},
    {PAYITEM_FEDERAL_TAX, SPECIAL_PAY_EARNED_INCOME_CREDIT},
    {PAYITEM_STATE_WITHHOLDING},
    {PAYITEM_STATE_UNEMPLOYMENT},
    {PAYITEM_STATE_DISABILITY},
    {PAYITEM_BONUS},
    {PAYITEM_COMPANY_CONTRIBUTION, SPECIAL_PAY_WITHOUT_AMOUNT},
};

// The kind of item for each category of laws, by who pays.
constexpr struct {
    TaxCategory category;
    // A row with one kind uses it for both payers, because employee defaults to company. Medicare
    // gives two, since each payer has an item of its own.
    OVPayrollItem_InitType company, employee = company;
} kindsOfLaws[] = {
    {taxStateDisability, initStateDisability},
    {taxStateUnemployment, initStateUnemployment},
    {taxStateWithholding, initStateWithholding},
    {taxOtherState, initOtherTaxCompany, initOtherTaxEmployee},
    {taxLocal, initOtherTaxCompany, initOtherTaxEmployee},
    {taxFederalUnemployment, initFederalUnemployment},
    {taxFederalWithholding, initFederalWithholding},
    {taxMedicare, initMedicareCompany, initMedicareEmployee},
    {taxSocialSecurity, initSocialSecurityCompany, initSocialSecurityEmployee},
    {taxEarnedIncomeCredit, initEarnedIncomeCredit},
};

// Empty for a null law and for a category without a row. A caller that gets a kind can therefore
// rely on the law not being null.
std::optional<OVPayrollItem_InitType> KindOf(const TaxLaw* law) {
    for (const auto& known : kindsOfLaws) {
        if (law && known.category == law->category) {
            return law->paidBy == TaxLaw::employee ? known.employee : known.company;
        }
    }
    return {};
}

// The record number of the first such item; 0 without one.
template <class Test>
int FindFirst(short view, Test test) {
    int found = 0;
    // The lambda's answer is both the match and the signal to stop: a record number counts as
    // true, 0 as false. Each call overwrites found, so the result depends on the walk ending at
    // the match.
    AnyElement<CCPayItem>(
        view, [&](const CCPayItem& item) { return (found = test(item) ? item.GetRecNum() : 0); });
    return found;
}

int FindSpecial(SpecialPayItemType kind) {
    // Anything outside the range of special kinds is answered with 0, without walking the list. A
    // kind added after SPECIAL_PAY_WITHOUT_AMOUNT is not found until this bound moves.
    if (kind <= SPECIAL_PAY_NONE || kind > SPECIAL_PAY_WITHOUT_AMOUNT) return 0;
    return FindFirst(0, [=](const CCPayItem& item) { return item.IsSpecial(kind); });
}

// With eitherMember the payer is ignored. Otherwise the two booleans must agree: for companyMember
// the right side is false, so an item matches when GetIsEmployeeRec() is false too.
int FindOfState(PayItemTypeType type, StateType state, StateMemberType member) {
    return FindFirst(0, [=](const CCPayItem& item) {
        return item.GetPayItemType() == type && item.GetState() == state &&
               (member == eitherMember || item.GetIsEmployeeRec() == (member == employeeMember));
    });
}

// Taxes that users define share one locality, so there the name tells them apart, compared exactly
// and with case. A null name accepts the first of them, and for other localities the name is
// ignored.
int FindOfLocality(short locality, const char* name) {
    return FindFirst(ViewOf(PAYITEM_OTHER_TAX), [=](const CCPayItem& item) {
        return item.GetLocality() == locality &&
               (locality != userDefinedLocality || !name || std::strcmp(item.GetName(), name) == 0);
    });
}

// The setters in a caller's braces have all run, from left to right, before this function starts.
// A failure of the first does not keep the second from running; it only decides which code is
// returned. Callers rely on that order, for example to set the type before the locality.
ResultCode FirstFailure(std::initializer_list<ResultCode> results) {
    const auto failure = std::ranges::find_if(results, Result::Failed);
    return failure == results.end() ? Result::ok : *failure;
}

}  // namespace

void CCPayItem::FindSpecialPayItem(SpecialPayItemType kind) { SetRecNum(FindSpecial(kind)); }

void CCPayItem::FindStatePayItem(PayItemTypeType type, StateType state, StateMemberType member) {
    constexpr int errors = 1355, noStateTax = 351;
    // Comparing states has a meaning only for a type that carries one, so the type is checked
    // before the search.
    if (!CPayItemTypeType(type).IsStateRec()) ErrorHandler(errors, noStateTax, type);
    SetRecNum(FindOfState(type, state, member));
}

void CCPayItem::FindLocalityPayItem(short locality, const char* name) {
    SetRecNum(FindOfLocality(locality, name));
}

// Counts from 1 and skips the special hourly items, such as sick and vacation pay: 2 finds the
// second ordinary wage. The lambda holds n by reference, so the count carries on from item to
// item. If there are fewer than n, the record number becomes 0.
void CCPayItem::FindHourlyPayItem(int n) {
    SetRecNum(FindFirst(ViewOf(PAYITEM_HOURLY_WAGE), [&](const CCPayItem& item) {
        return !item.IsSpecialRecord() && --n == 0;
    }));
}

// The view already restricts the walk to the type, so the first item in it will do.
void CCPayItem::FindListIDType(PayItemTypeType type) {
    SetRecNum(FindFirst(ViewOf(type), [](const CCPayItem&) { return true; }));
}

bool CCPayItem::ExistsSpecialPayItem(SpecialPayItemType kind) { return FindSpecial(kind) != 0; }

// A type without a state simply gives false here, whereas FindStatePayItem reports it through
// ErrorHandler.
bool CCPayItem::ExistsStateTaxPayItem(PayItemTypeType type, StateType state, bool isEmployeeRec) {
    return CPayItemTypeType(type).IsStateRec() &&
           FindOfState(type, state, isEmployeeRec ? employeeMember : companyMember) != 0;
}

// No name is passed, so for userDefinedLocality one tax defined by a user is enough, whatever it
// is called.
bool CCPayItem::ExistsLocalTaxPayItem(short locality) {
    return locality != TaxLawID::oldUserDefined && FindOfLocality(locality, nullptr) != 0;
}

// Goes from the law to its kind and from the kind to the narrowest search: by special kind, then
// by locality, then by state and payer. For an other tax the law's ID is itself the locality. An
// unknown law, or one without an item, gives a CCPayItem made from record number 0.
CCPayItem FindPayItemFromLaw(short lawID) {
    const TaxLaw* law = FindTaxLaw(lawID);
    const auto kind = KindOf(law);
    int found = 0;
    if (kind && kinds[*kind].special != SPECIAL_PAY_NONE) {
        found = FindSpecial(kinds[*kind].special);
    } else if (kind && kinds[*kind].type == PAYITEM_OTHER_TAX) {
        found = FindOfLocality(lawID, nullptr);
    } else if (kind) {
        found = FindOfState(kinds[*kind].type, StateOfJurisdiction(law->jurisdiction),
                            law->paidBy == TaxLaw::employee ? employeeMember : companyMember);
    }
    return CCPayItem(found, featurePlain);
}

// An item that is already in the list is left as it is, and that counts as success. The kind is
// checked against the table before it is used as an index.
ResultCode CCPayItem::Initialize(OVPayrollItem_InitType kind) {
    if (IsNotNew()) return Result::ok;
    if (kind < 0 || kind >= std::ssize(kinds)) return Result::invalidArgument;
    const ResultCode result =
        FirstFailure({SetPayItemType(kinds[kind].type), SetSpecial(kinds[kind].special)});
    // Other taxes share one type and have no special kind, so their payer has to be set
    // separately. They start as defined by the user; InitializeWithTaxId replaces that locality
    // when it knows the law.
    if (Result::Failed(result) || kinds[kind].type != PAYITEM_OTHER_TAX) return result;
    return FirstFailure(
        {SetLocality(userDefinedLocality), SetIsEmployeeRec(kind == initOtherTaxEmployee)});
}

// taxId is also an output: the two values for a user's own tax are replaced by
// userDefinedLocality, even if the item is not new and nothing else changes.
ResultCode CCPayItem::InitializeWithTaxId(std::int64_t& taxId) {
    // Stands in for a law when the user defines the tax. The category taxLocal makes KindOf choose
    // one of the two kinds of other tax, depending on paidBy.
    TaxLaw law{.id = userDefinedLocality, .category = taxLocal, .jurisdiction = 0};
    if (taxId == userTaxOfEmployee || taxId == userTaxOfCompany) {
        law.paidBy = taxId == userTaxOfEmployee ? TaxLaw::employee : TaxLaw::company;
        taxId = userDefinedLocality;
    } else {
        if (!CTaxTable::GetTaxTable()) return Result::fail;
        // The ID must survive narrowing to short. For example, 65537 would become 1 and find a
        // different law, so it is refused instead.
        const TaxLaw* known = taxId == short(taxId) ? FindTaxLaw(short(taxId)) : nullptr;
        if (!known) return Result::invalidArgument;
        law = *known;
    }
    if (IsNotNew()) return Result::ok;
    const OVPayrollItem_InitType kind = *KindOf(&law);
    // Initialize comes first because it sets the type and, for an other tax, the user-defined
    // locality that SetLocality then replaces with the law's ID.
    const ResultCode result = FirstFailure({
        Initialize(kind),
        SetIsEmployeeRec(law.paidBy == TaxLaw::employee),
        SetLocality(kinds[kind].type == PAYITEM_OTHER_TAX ? law.id : short{0}),
        SetW2Tracking(law.tracking),
        SetState(StateOfJurisdiction(law.jurisdiction)),
        SetFUTA_Credit(law.id == TaxLawID::futaWithCredit),
        SetDefaultAmount(noMultiplier),
    });
    // Comes last because the lookup in the tables uses the type, state, locality and credit set
    // above.
    SetupRateAndLimit(GetSystemDate());
    return result;
}

// Saves a real deduction in the list and reads it back by its record number. The lock is declared
// first and so is held until the comparison is done; without it nothing is written.
bool PayrollItemDetailTypeTest(long detailType) {
    const BlockingListLock lock(GetPayItemListPtr());
    CCPayItem item(newRecNum, featurePlain);
    return lock &&
           !Result::Failed(FirstFailure({
               item.SetName("test detail type"),
               item.SetPayItemType(PAYITEM_DEDUCTION),
               item.SetLiabilityAccount(
                   CAccnt(SPECIAL_PAYROLL_LIABILITIES, specialCreate, false, featurePlain)),
               item.SetBasedOnQuantity(false),
               item.SetDetailType(static_cast<std::int32_t>(detailType)),
               item.Save(),
           })) &&
           CCPayItem(item.GetRecNum(), featurePlain).GetDetailType() == detailType;
}

bool PayrollItemPaymentScheduleTest(long schedule) {
    const auto type = static_cast<LiabilityPayment::PaymentScheduleType>(schedule);
    // Differs from the schedule itself, so that a mix-up of the two fields would show: schedule 2
    // is stored with number 7.
    const auto number = static_cast<std::int32_t>(schedule + 5);
    const DateType32 today = GetSystemDate();
    // Works on the item already in the list. Without one the record number is 0, and the test ends
    // as false before it sets anything.
    CCPayItem item(FindSpecial(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT), featurePlain);
    const ElementWriteLock lock(item);
    if (item.IsNotValid() || !lock ||
        Result::Failed(
            FirstFailure({item.SetPaymentSchedule(type), item.SetPaymentScheduleNum(number),
                          item.SetPaymentScheduleDate(today), item.Save()}))) {
        return false;
    }
    // Reads through a second object, so the comparison does not use the one that was just edited.
    const CCPayItem stored(item.GetRecNum(), featurePlain);
    return stored.GetPaymentSchedule() == type && stored.GetPaymentScheduleNum() == number &&
           stored.GetPaymentScheduleDate() == today;
}
