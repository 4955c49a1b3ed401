// What the setters of names and of the payroll lists take, their getters answer after the file is
// opened again: from the row where that has the field, and from the record.
#include <fstream>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/jobs/el_cjobtype.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_cpayschedule.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "tests/names/names.h"

namespace {

// What a value is compared by, also after its file was closed.
template <class Value>
auto Kept(const Value& value) {
    if constexpr (std::is_base_of_v<CAbstractEdListElement, Value>) {
        return value.GetRecNum();
    } else if constexpr (std::is_convertible_v<Value, const char*>) {
        return std::string(value);
    } else {
        return value;
    }
}

template <class Element>
class GettersTest : public NamesTest {
  protected:
    template <class Class>
    static Class New(const char* name) {
        return Class(Add<Class>(name), featurePlain);
    }
    void ExpectAllToComeBack() {
        element.SetName("Filled");
        ASSERT_TRUE(element.WriteToDisk()) << CAbstractEdListElement::LastFailure();
        Reopen();
        for (const FeatureType feature : {featurePlain, featureReadOnlyDisk}) {
            for (const auto& [field, holds] : checks) {
                EXPECT_TRUE(holds(Element(element.GetRecNum(), feature)))
                    << field << ", feature " << feature;
            }
        }
    }

    Element element{0, featurePlain};
    std::map<std::string, std::function<bool(const Element&)>> checks;
};

#define EXPECT_BACK(getter, value) \
    checks[#getter] = [kept = Kept(value)](const auto& read) { return Kept(read.getter) == kept; }
#define SET(Name, value)                                                     \
    {                                                                        \
        const auto& given = value;                                           \
        EXPECT_EQ(element.Set##Name(given), Result::ok) << "setting " #Name; \
        EXPECT_BACK(Get##Name(), given);                                     \
    }
#define SET_INTERNAL(Name, value)     \
    element.InternalSet##Name(value); \
    EXPECT_BACK(Get##Name(), value)

using NameGettersTest = GettersTest<CName>;
using PayItemGettersTest = GettersTest<CCPayItem>;
using PaymentTemplateGettersTest = GettersTest<CPaymentTemplate>;
using PayScheduleGettersTest = GettersTest<CPaySchedule>;

}  // namespace

TEST_F(NameGettersTest, OfAJob) {
    const CName parent(AddName("Cora"), featurePlain);
    CSalesRep rep(0, featurePlain);
    rep.SetInitials("VV");
    rep.SetAssociatedName(CName(AddName("Vic", NAME_VENDOR), featurePlain), {});
    ASSERT_EQ(rep.Save(), Result::ok);
    SET(Parent, parent);
    SET(Rep, rep);
    SET(CustType, New<CCustType>("Retail"));
    SET(Terms, New<CTerm>("Soon"));
    SET(ClassField, New<CClass>("North"));
    SET(PaymentMethod, New<CPayMeth>("Shells"));
    SET(PriceLevel, New<CPriceLevel>("Friends"));
    SET(TaxItem, New<CItem>("Levy"));
    SET(JobType, New<CJobType>("Repair"));
    SET(JobStatus, short{5});
    SET(JobStart, Today(1));
    SET(JobProjectedEnd, Today(2));
    SET(JobEnd, Today(3));
    SET(CreditLimit, Money(4));
    SET(LastSendMethod, sentByMail);
    SET(KwySettingsInfo, KWY_CARD);
    SET(HasNotes, true);
    SET(Note, "Side door");
    SET(ExternalIdent, "{1}");
    SET_INTERNAL(EstimateTotal, Money(5));
    element.InternalSetEndingAltBalance(Money(6));
    EXPECT_BACK(GetEndingAltBal(), Money(6));
    SET_INTERNAL(FirstOpenDate, Today(7));
    SET_INTERNAL(HasUnbilledReimbursable, true);
    EXPECT_BACK(GetHasEstimate(), true);
    EXPECT_BACK(GetTransmitMemo(), false);
    element.SetAddr(4, "Last line");
    EXPECT_BACK(GetAddr(4), "Last line");
    element.SetCustFieldData(29, "Last field");
    EXPECT_BACK(GetCustFieldData(29), "Last field");
    element.SetContactInfoValueData(7, "Last row");
    EXPECT_BACK(GetContactInfoValueData(7), "Last row");
    ExpectAllToComeBack();
}

TEST_F(NameGettersTest, OfAVendor) {
    CAccnt account(0, featurePlain);
    account.SetName("Tax due");
    account.SetType(ACCNT_OTHER_CURRENT_LIABILITY);
    ASSERT_EQ(account.Save(), Result::ok);
    SET(Type, NAME_VENDOR);
    SET(VendType, New<CVendorType>("Authorities"));
    SET(BillingRateLevel, New<CBillingRateLevel>("Senior"));
    SET(IsTaxAgency, true);
    SET(TrackTaxOnSales, false);
    SET(TrackTaxOnPurchases, true);
    SET(TaxOnPurchasesAccount, account);
    SET(IsTaxOnTax, true);
    SET(TaxCountry, short{2});
    SET(TaxReturnForm, short{3});
    SET(ReportingPeriod, REPORTING_BIANNUAL);
    SET(ReportingPeriodEnds, ReportingPeriodType{19});
    SET(Is1099Vendor, true);
    SET(WasImported, true);
    SET(WorkCompExpirationDate, Today(4));
    SET(GenLiabExpirationDate, Today(5));
    SET(NonEmployeePayPeriodEndDate, Today(6));
    SET_INTERNAL(TransmitMemo, true);
    EXPECT_BACK(GetHasNotes(), false);
    EXPECT_BACK(GetHasEstimate(), false);
    ExpectAllToComeBack();
}

TEST_F(NameGettersTest, OfAnEmployee) {
    SET(Type, NAME_EMPLOYEE);
    SET(Dob, Today(-9000));
    SET(Initials, "EMM");
    element.SetCity("Salem");
    EXPECT_BACK(GetListCity(), "Salem");
    element.SetZip("97301");
    EXPECT_BACK(GetListZip(), "97301");
    element.SetState("OR");
    EXPECT_BACK(GetStateType(), GetStateTypeFromString("OR"));
    ExpectAllToComeBack();
}

// Unlike the test of all records, this one doesn't ask the layout which fields are secrets.
TEST_F(NameGettersTest, CardBankAndTaxNumbersAreNotInTheFile) {
    SET(Type, NAME_EMPLOYEE);
    SET(CompanyName, "7707707 in the open");
    SET(TaxID, "123-45-6789");
    SET(ResaleNum, "7717717");
    SET(TaxAgencyNumber, "7727727");
    CPayrollEmployee::DownCast(element).EditPayroll([](EmpType& payroll) {
        StoreText(payroll.directDeposits[1].routingNumber, "7737737");
        StoreText(payroll.directDeposits[1].accountNumber, "7747747");
    });
    EXPECT_BACK(ReadEmployeeData()->payroll->directDeposits.at(1).accountNumber, "7747747");
    VendorDirectDepositAccount& account = *element.GetVendorDirDepAccountDataPtr();
    StoreText(account.routingNumber, "7757757");
    StoreText(account.accountNumber, "7767767");
    element.GetNameDataPtr()->encryptedCardNumber = "7787787";
    CCPayItem item = New<CCPayItem>("Dues");
    item.SetStateID("7797797");
    ASSERT_EQ(item.Save(), Result::ok);
    ExpectAllToComeBack();

    std::ifstream file(path, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    EXPECT_NE(bytes.find("7707707"), bytes.npos);
    for (const char* secret : {"123-45-6789", "7717717", "7727727", "7737737", "7747747", "7757757",
                               "7767767", "7787787", "7797797"}) {
        EXPECT_EQ(bytes.find(secret), bytes.npos) << secret;
    }
}

TEST_F(PayItemGettersTest, OfAPayrollItem) {
    SET(PayItemType, PAYITEM_COMPANY_CONTRIBUTION);
    SET(W2Tracking, W2TrackingTypeType{17});
    SET(QuantityIsHrs, quantityIsHoursWorked);
    SET(OTMultiplier, Money(2));
    SET(LimitType, limitNonAnnual);
    SET(ExpenseAccount, New<CAccnt>("Wages"));
    SET(LiabilityAccount, New<CAccnt>("Owed"));
    SET(Balance, Money(3));
    SET(TaxAuthority, CName(AddName("City", NAME_VENDOR), featurePlain));
    SET(StateID, "OR-4");
    SET(DepositFrequency, "Monthly");
    SET(PaymentSchedule, LiabilityPayment::nextBankingDay);
    SET(PaymentScheduleNum, 5);
    SET(PaymentScheduleDate, Today(6));
    SET(PayrollServiceID, std::uint16_t{40'000});
    element.SetDefaultAmount(Money(7));
    EXPECT_BACK(GetDefaultAmount(Today(0)), Money(7));
    element.SetLimit(Money(8));
    EXPECT_BACK(GetLimit(), Money(8));
    SET(DetailType, 9);
    element.AddHistoricalRate({Money(10), Today(-1)});
    EXPECT_BACK(GetHistoricalRate(0).rate, Money(10));
    ExpectAllToComeBack();
}

TEST_F(PaymentTemplateGettersTest, OfAPaymentTemplate) {
    SET(PaymentTemplateType, templateRulesDefined);
    SET(Vendor, CName(AddName("City", NAME_VENDOR), featurePlain));
    SET(AgencyAccountNumber, "OR-1");
    SET(RulesPaymentTemplateID, "US_941");
    SET(RulesFrequencyID, "MONTHLY");
    SET(RulesSubmitMethodID, "PRINT");
    SET(IsRulesFrequencyOverridden, true);
    SET(UserFrequencyType, LiabilityPayment::nextBankingDay);
    SET(UserScheduleNum, 2);
    SET(UserScheduleDate, Today(3));
    ExpectAllToComeBack();
}

TEST_F(PayScheduleGettersTest, OfAPaySchedule) {
    SET(PayFrequency, OVPPayPeriod{24});
    SET(NextLogicalPayDate, Today(1));
    SET(PayPeriodEndDate, Today(2));
    SET(Day1, short{3});
    SET(Day2, short{18});
    SET(IsActive, short{1});
    SET(FirstPayPeriodEndDay, short{15});
    SET(SecondPayPeriodEndDay, short{31});
    ExpectAllToComeBack();
}
