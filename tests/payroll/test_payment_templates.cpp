#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "tests/payroll/payroll.h"

using namespace PaymentTemplateResult;

TEST_F(PayrollTest, TemplatesAreUniqueByNameOrByRules) {
    const struct {
        PaymentTemplateTypeType type;
        const char *name, *rulesID;
        ResultCode result;
    } cases[] = {
        {templateTypeNone, "Dues", "", typeMissing},
        {templateUserDefined, "", "", nameMissing},
        {templateUserDefined, "Dues", "FED941", hasRulesTemplate},
        {templateUserDefined, "Dues", "", Result::ok},
        {templateUserDefined, "dues", "", ListResult::nameExists},
        {templateRulesDefined, "Dues", "", rulesTemplateMissing},
        {templateRulesDefined, "Dues", "FED941", Result::ok},
        {templateRulesDefined, "Other", "fed941", rulesTemplateTaken},
    };
    for (const auto& tried : cases) {
        CPaymentTemplate made(0, featurePlain);
        made.SetName(tried.name);
        made.SetRulesPaymentTemplateID(tried.rulesID);
        made.SetPaymentTemplateType(tried.type);
        EXPECT_EQ(made.Save(), tried.result) << &tried - cases;
        EXPECT_EQ(Explain(made, tried.result).empty(), tried.result == Result::ok);
    }
}

TEST_F(PayrollTest, ATemplateChecksItsFields) {
    CPaymentTemplate made(0, featurePlain);
    EXPECT_EQ(made.SetUserScheduleNum(31), Result::ok);
    for (const int number : {-1, 32}) EXPECT_EQ(made.SetUserScheduleNum(number), Result::fail);
    EXPECT_EQ(made.SetUserScheduleDate({30, 2, 2024}), dateNotLegal);
    EXPECT_EQ(made.SetAgencyAccountNumber(nullptr), Result::invalidArgument);
    EXPECT_EQ(made.SetName(nullptr), Result::invalidArgument);
    EXPECT_EQ(made.SetName(std::string(60, 'n').c_str()), Result::ok);
    EXPECT_EQ(made.GetName(), std::string(50, 'n'));
    EXPECT_EQ(made.SetVendor(CName(Add<CName>("A customer"), featurePlain)), notAVendor);
    CName agency(Add<CName>("State"), featurePlain);
    agency.SetType(OvEnumerations::NAME_VENDOR);
    EXPECT_EQ(made.ValidateVendor(agency), Result::ok);
    ASSERT_EQ(agency.SetIsTaxAgency(true), Result::ok);
    EXPECT_EQ(made.SetVendor(agency), PayItemResult::salesTaxAgency);
    EXPECT_EQ(made.SetVendor(CName(newRecNum, featurePlain)), ListResult::parentIsNew);
    delete made.AgencyAccountNumberBinder();

    made.SetPaymentTemplateType(templateRulesDefined);
    made.SetIsRulesFrequencyOverridden(true);
    EXPECT_EQ(made.Save(), overrideMissing);
    made.SetUserFrequencyType(LiabilityPayment::nextBankingDay);
    EXPECT_EQ(made.Save(), overrideTooManyDays);
}

TEST_F(PayrollTest, ATemplateStaysWithItsItemAndHidesItsNumber) {
    CPaymentTemplate made(0, featurePlain);
    made.SetName("Dues");
    made.SetPaymentTemplateType(templateUserDefined);
    made.SetAgencyAccountNumber("98-7654321 and much more text");
    ASSERT_EQ(made.Save(), Result::ok);
    EXPECT_FALSE(made.InUse(true));
    CCPayItem item(AddItem("Dues & <fees>", PAYITEM_DEDUCTION), featurePlain);
    item.SetPaymentTemplate(made);
    ASSERT_EQ(item.Save(), Result::ok);

    Reopen();
    CPaymentTemplate stored(made.GetRecNum(), featurePlain);
    EXPECT_STREQ(stored.GetAgencyAccountNumber(), "98-7654321 and much ");
    EXPECT_TRUE(stored.InUse(true));
    EXPECT_NE(LastMessage().find("a payroll item uses it"), std::string::npos);
    const std::string dump = DumpOf(stored);
    EXPECT_NE(dump.find("<Name>Dues &amp; &lt;fees&gt;</Name>"), std::string::npos) << dump;
    EXPECT_EQ((dump + ContentOf(path)).find("98-7654321"), std::string::npos);
}
