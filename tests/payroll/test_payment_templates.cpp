#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_services.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/verify.h"
#include "tests/payroll/payroll.h"

using namespace PaymentTemplateResult;

namespace {

CName AddAgency(const char* name) {
    CName agency(newRecNum, featurePlain);
    EXPECT_TRUE(AllTaken({agency.SetType(OvEnumerations::NAME_VENDOR), agency.SetName(name)}));
    EXPECT_EQ(agency.Save(), Result::ok);
    return agency;
}

}  // namespace

TEST_F(PayrollTest, TemplatesAreUniqueByNameOrByRules) {
    const struct {
        PaymentTemplateTypeType type;
        const char *name, *rulesID;
        ResultCode result;
    } cases[] = {
        {templateTypeNone, "Dues", "", typeMissing},
        {templateUserDefined, "", "", nameMissing},
        {templateUserDefined, "Dues", "US_941", hasRulesTemplate},
        {templateUserDefined, "Dues", "", Result::ok},
        {templateUserDefined, "dues", "", ListResult::nameExists},
        {templateRulesDefined, "Dues", "", rulesTemplateMissing},
        {templateRulesDefined, "Dues", "US_941", Result::ok},
        {templateRulesDefined, "Other", "US_941", rulesTemplateTaken},
        {templateRulesDefined, "Other", "us_940", rulesTemplateUnknown},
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
    for (const int number : {-1, 32}) {
        EXPECT_EQ(made.SetUserScheduleNum(number), Result::fail);
        EXPECT_EQ(Explain(made, Result::fail), "Enter a number from 0 to 31.");
    }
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
    made.SetRulesPaymentTemplateID("US_941");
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

    CCPayItem first(AddItem("Bonus", PAYITEM_ADDITION), featurePlain);
    first.SetPaymentTemplate(made);
    ASSERT_EQ(first.Save(), Result::ok);
    EXPECT_EQ(made.GetFirstAssociatedPayItemRecNum(), first.GetRecNum()) << "in the list's order";
    first.SetPaymentTemplate(CPaymentTemplate(featurePlain));
    ASSERT_EQ(first.Save(), Result::ok);

    Reopen();
    CPaymentTemplate stored(made.GetRecNum(), featurePlain);
    EXPECT_STREQ(stored.GetAgencyAccountNumber(), "98-7654321 and much ");
    EXPECT_TRUE(stored.InUse(true));
    EXPECT_NE(LastMessage().find("a payroll item uses it"), std::string::npos);
    const std::string dump = DumpOf(stored);
    EXPECT_NE(dump.find("<Name>Dues &amp; &lt;fees&gt;</Name>"), std::string::npos) << dump;
    EXPECT_EQ((dump + ContentOf(path)).find("98-7654321"), std::string::npos);

    EXPECT_EQ(stored.SetPaymentTemplateType(templateRulesDefined), Result::ok);
    EXPECT_EQ(stored.SetRulesPaymentTemplateID("US_941"), Result::ok);
    EXPECT_EQ(stored.Save(), paysItems);
}

TEST_F(PayrollTest, ARefusalToMakeATemplateInactiveIsAnswered) {
    struct Refusing : CPaymentTemplate {
        using CPaymentTemplate::CPaymentTemplate;
        ResultCode ValidateIsHidden(unsigned char) override { return Result::fail; }
    } refusing(0, featurePlain);
    EXPECT_EQ(refusing.SetIsHidden(true), Result::fail);
    EXPECT_FALSE(refusing.GetIsHidden());
}

TEST_F(PayrollTest, TheRulesSayWhatATemplateMayChoose) {
    using namespace LiabilityPayment;
    CPaymentTemplate federal(newRecNum, featurePlain);
    federal.SetPaymentTemplateType(templateRulesDefined);
    federal.SetRulesPaymentTemplateID("US_941");
    EXPECT_FALSE(federal.HasSchedule() || federal.HasValidSubmitMethod());
    EXPECT_EQ(federal.GetOVSubmitMethodIDWithFeatureStatus(false), "PRINT");
    EXPECT_EQ(federal.GetOVSubmitMethodIDWithFeatureStatus(true), "");
    EXPECT_EQ(federal.SetRulesFrequencyID("Monthly"), rulesFrequencyUnknown);
    EXPECT_EQ(federal.SetRulesSubmitMethodID("MONTHLY"), rulesSubmitMethodUnknown);
    EXPECT_EQ(federal.SetRulesFrequencyID("MONTHLY"), Result::ok);
    EXPECT_EQ(federal.SetRulesSubmitMethodID("EPAY"), Result::ok);
    EXPECT_TRUE(federal.HasSchedule() && federal.HasValidOVSubmitMethod());
    EXPECT_EQ(federal.GetDepositFrequencyDescription(), "Monthly");
    EXPECT_EQ(federal.GetReconciliationFrequency(), reconciledQuarterly);
    EXPECT_FALSE(federal.CanPaymentSpanReconciliationPeriods());

    federal.SetIsRulesFrequencyOverridden(true);
    for (const auto& [frequency, result] : {std::pair{quarterly, overrideTooRare},
                                            {monthly, overrideTooRare},
                                            {unnamed, overrideTooRare},
                                            {weekly, Result::ok},
                                            {otherNextBankingDay, Result::ok}}) {
        federal.SetUserFrequencyType(frequency);
        EXPECT_EQ(federal.ValidateUserOverriddenPaymentTemplate(), result) << frequency;
    }
    EXPECT_EQ(federal.ValidateRulesCustomFrequency(true), Result::ok);
    federal.SetRulesPaymentTemplateID("US_940");
    EXPECT_EQ(federal.ValidateRulesCustomFrequency(true), overrideNotAllowed);
    EXPECT_EQ(federal.GetReconciliationFrequency(), reconciledAnnually);
}

TEST_F(PayrollTest, VerifyingMendsTheTemplatesThatItemsUse) {
    for (const char* name : {"Used", "Unused"}) {
        CPaymentTemplate made(0, featurePlain);
        made.SetName(name);
        made.SetPaymentTemplateType(templateUserDefined);
        ASSERT_EQ(made.Save(), Result::ok);
    }
    CCPayItem item(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    item.SetPaymentTemplate(CPaymentTemplate(1, featurePlain));
    ASSERT_TRUE(item.WriteToDisk());
    EXPECT_OK(Db().Execute(
        "UPDATE payment_templates SET name = 'Same', type = 1, rules_template = 'GONE',"
        " rules_frequency = 'DAILY'"));
    Reopen();

    EdListTag* list = GetPaymentTemplateListPtr();
    EXPECT_EQ(EdListVerify(list, false, nullptr), 1);
    EXPECT_EQ(EdListVerify(list, true, nullptr), 1);
    Reopen();
    EXPECT_EQ(EdListVerify(list, false, nullptr), 0);
    const CPaymentTemplate used(1, featurePlain), unused(2, featurePlain);
    EXPECT_EQ(used.GetPaymentTemplateType(), templateUserDefined);
    EXPECT_STREQ(used.GetRulesFrequencyID(), "");
    EXPECT_EQ(std::strlen(used.GetName()), 38u);
    EXPECT_STREQ(unused.GetName(), "Same");
    EXPECT_STREQ(unused.GetRulesPaymentTemplateID(), "GONE");
}

TEST_F(PayrollTest, AnItemGetsATemplateOfItsOwnOnce) {
    CCPayItem item(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    item.SetPaymentTemplate(CPaymentTemplate());
    unsigned char isNew = false;
    const int made = CPaymentTemplate::CreatePaymentTemplate(item, isNew);
    EXPECT_TRUE(made > 0 && isNew);
    item.SetPaymentTemplate(CPaymentTemplate(made, featurePlain));
    EXPECT_EQ(CPaymentTemplate::CreatePaymentTemplate(item, isNew), made);
    EXPECT_FALSE(isNew);
    EXPECT_EQ(CPaymentTemplate::CreatePaymentTemplate(CCPayItem(), isNew), 0);
}

TEST_F(PayrollTest, ATemplateIsInUseWhileNobodyCanTell) {
    CPaymentTemplate made(0, featurePlain);
    made.SetName("Dues");
    made.SetPaymentTemplateType(templateUserDefined);
    ASSERT_EQ(made.Save(), Result::ok);
    EXPECT_OK(Db().Execute("ALTER TABLE payroll_items RENAME TO elsewhere"));
    EXPECT_TRUE(made.InUse(false));
    EXPECT_OK(Db().Execute("ALTER TABLE elsewhere RENAME TO payroll_items"));
    EXPECT_FALSE(made.InUse(false));
}

TEST_F(PayrollTest, VerifyingGivesATemplateTheRulesOfItsTax) {
    CCPayItem tax(
        AddItem("FUTA", PAYITEM_FEDERAL_TAX, OvEnumerations::SPECIAL_PAY_FEDERAL_UNEMPLOYMENT),
        featurePlain);
    ASSERT_EQ(tax.SetupPaymentTemplate(), Result::ok);
    ASSERT_EQ(tax.Save(), Result::ok);
    EXPECT_OK(Db().Execute("UPDATE payment_templates SET rules_frequency = 'QUARTERLY'"));
    for (EdListTag* first : {GetPaymentTemplateListPtr(), GetPayItemListPtr()}) {
        for (const char* damage :
             {"rules_template = 'GONE'", "rules_template = ''", "type = 0", "type = 2"}) {
            SCOPED_TRACE(damage);
            EXPECT_OK(Db().Execute(std::string("UPDATE payment_templates SET ") + damage));
            Reopen();
            EXPECT_EQ(EdListVerify(first, true, nullptr), 1);
            Reopen();
            for (EdListTag* each : {GetPaymentTemplateListPtr(), GetPayItemListPtr()}) {
                EXPECT_EQ(EdListVerify(each, false, nullptr), 0);
            }
            const CPaymentTemplate mended(1, featurePlain);
            EXPECT_STREQ(mended.GetRulesPaymentTemplateID(), "US_940");
            EXPECT_STREQ(mended.GetRulesFrequencyID(), "QUARTERLY");
            EXPECT_EQ(GetPaymentTemplateListRef().GetFileCount(), 1);
        }
    }

    EXPECT_OK(Db().Execute("UPDATE payment_templates SET type = 0"));
    Reopen();
    {
        OtherUser ben(path);
        ASSERT_TRUE(ben.locks->Acquire(
            {DBMgr::LockKind::write, OvEnumerations::EL_PAYMENT_TEMPLATE, 1}, nullptr));
        EdListVerify(GetPayItemListPtr(), true, nullptr);
    }
    EXPECT_EQ(GetPaymentTemplateListRef().GetFileCount(), 1) << "He will have edited it.";
    EXPECT_EQ(EdListVerify(GetPayItemListPtr(), true, nullptr), 1);

    EXPECT_OK(Db().Execute("UPDATE payroll_items SET payment_template_id = 99"));
    Reopen();
    EdListVerify(GetPayItemListPtr(), true, nullptr);
    Reopen();
    EXPECT_EQ(CCPayItem(tax.GetRecNum(), featurePlain).GetPaymentTemplate().GetRecNum(), 1);
}

TEST_F(PayrollTest, ATemplateWithTheRulesOfATaxThatIsNotThereGetsItsOwnBack) {
    CCPayItem tax(
        AddItem("Medicare", PAYITEM_FEDERAL_TAX, OvEnumerations::SPECIAL_PAY_MEDICARE_COMPANY),
        featurePlain);
    ASSERT_EQ(tax.SetupPaymentTemplate(), Result::ok);
    ASSERT_EQ(tax.Save(), Result::ok);
    for (EdListTag* first : {GetPaymentTemplateListPtr(), GetPayItemListPtr()}) {
        EXPECT_OK(Db().Execute("UPDATE payment_templates SET rules_template = 'US_940'"));
        Reopen();
        EXPECT_EQ(EdListVerify(first, true, nullptr), 1);
        Reopen();
        EXPECT_STREQ(CPaymentTemplate(1, featurePlain).GetRulesPaymentTemplateID(), "US_941");
        EXPECT_EQ(GetPaymentTemplateListRef().GetFileCount(), 1);
    }
}

TEST_F(PayrollTest, ATemplateThatIsConfusedWithAnotherGetsItsOwnRulesBack) {
    EXPECT_OK(SetStartupPayItem(true));
    CCPayItem tax;
    tax.FindSpecialPayItem(OvEnumerations::SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    const int paidBy = tax.GetPaymentTemplate().GetRecNum(), item = tax.GetRecNum();
    const int count = GetPaymentTemplateListRef().GetFileCount();
    for (EdListTag* first : {GetPaymentTemplateListPtr(), GetPayItemListPtr()}) {
        EXPECT_OK(
            Db().Execute("UPDATE payment_templates SET rules_template = 'US_941' WHERE recnum = " +
                         std::to_string(paidBy)));
        Reopen();
        EXPECT_EQ(EdListVerify(first, true, nullptr), 1);
        Reopen();
        for (EdListTag* each : {GetPaymentTemplateListPtr(), GetPayItemListPtr()}) {
            EXPECT_EQ(EdListVerify(each, false, nullptr), 0);
        }
        EXPECT_EQ(CCPayItem(item, featurePlain).GetPaymentTemplate().GetRecNum(), paidBy);
        EXPECT_STREQ(CPaymentTemplate(paidBy, featurePlain).GetRulesPaymentTemplateID(), "US_940");
        EXPECT_EQ(GetPaymentTemplateListRef().GetFileCount(), count);
    }
}

TEST_F(PayrollTest, ADamagedItemKeepsItsTemplateAndIsReported) {
    const struct {
        PayItemTypeType type;
        const char* damage;
        OvEnumerations::SpecialPayItemType special{};
    } cases[] = {
        {PAYITEM_FEDERAL_TAX, "special_kind = 99", OvEnumerations::SPECIAL_PAY_MEDICARE_COMPANY},
        {PAYITEM_STATE_WITHHOLDING, "state = 99"},
        {PAYITEM_OTHER_TAX, "locality = 0"},
        {PAYITEM_DEDUCTION, "type = 0"},
        {PAYITEM_STATE_DISABILITY, "type = 4"},
        {PAYITEM_DEDUCTION, "liability_account_id = -1"},
        {PAYITEM_COMPANY_CONTRIBUTION, "type = 99"}};
    int damaged = 0;
    for (const auto& [type, damage, special] : cases) {
        SCOPED_TRACE(damage);
        const int recNum = AddItem(damage, type, special);
        CCPayItem item(recNum, featurePlain);
        ASSERT_EQ(item.SetupPaymentTemplate(), Result::ok);
        ASSERT_EQ(item.Save(), Result::ok);
        const int paidBy = item.GetPaymentTemplate().GetRecNum();
        EXPECT_OK(Db().Execute("UPDATE payroll_items SET " + std::string(damage) +
                               " WHERE recnum = " + std::to_string(recNum)));
        Reopen();
        EXPECT_EQ(EdListVerify(GetPayItemListPtr(), true, nullptr), ++damaged);
        Reopen();
        EXPECT_EQ(CCPayItem(recNum, featurePlain).GetPaymentTemplate().GetRecNum(), paidBy);
        EXPECT_EQ(GetPaymentTemplateListRef().GetFileCount(), paidBy);
    }
}

TEST_F(PayrollTest, ATaxThatOnlyOtherTablesKnowIsSound) {
    const int law = AddItem("City", PAYITEM_OTHER_TAX), dues = AddItem("Dues", PAYITEM_DEDUCTION);
    for (const int recNum : {law, dues}) {
        CCPayItem item(recNum, featurePlain);
        ASSERT_EQ(item.SetupPaymentTemplate(), Result::ok);
        ASSERT_EQ(item.Save(), Result::ok);
    }
    EXPECT_OK(
        Db().Execute("UPDATE payroll_items SET locality = 999 WHERE locality > 0;"
                     "UPDATE payment_templates SET type = 1, rules_template = 'US_941' WHERE"
                     " name = 'City'"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetPayItemListPtr(), true, nullptr), 0);
    EXPECT_EQ(EdListVerify(GetPaymentTemplateListPtr(), true, nullptr), 0);
}

TEST_F(PayrollTest, ATemplateThatLostItsTypeKeepsItsSchedule) {
    CCPayItem dues(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    ASSERT_EQ(dues.SetupPaymentTemplate(), Result::ok);
    ASSERT_EQ(dues.Save(), Result::ok);
    CPaymentTemplate paidBy(1, featurePlain);
    paidBy.SetUserFrequencyType(LiabilityPayment::weekly);
    ASSERT_EQ(paidBy.Save(), Result::ok);
    for (const char* type : {"0", "1", "3"}) {
        SCOPED_TRACE(type);
        EXPECT_OK(Db().Execute(std::string("UPDATE payment_templates SET type = ") + type));
        Reopen();
        EXPECT_EQ(EdListVerify(GetPayItemListPtr(), true, nullptr), 1);
        EXPECT_EQ(EdListVerify(GetPaymentTemplateListPtr(), true, nullptr), 0);
        Reopen();
        EXPECT_EQ(CPaymentTemplate(1, featurePlain).GetUserFrequencyType(),
                  LiabilityPayment::weekly);
        EXPECT_EQ(CPaymentTemplate(1, featurePlain).GetPaymentTemplateType(), templateUserDefined);
        EXPECT_EQ(GetPaymentTemplateListRef().GetFileCount(), 1);
    }
}

TEST_F(PayrollTest, ATemplateKeepsWhatItHasGotSinceItsItemWasRead) {
    CName former = AddAgency("Former");
    const CName present = AddAgency("Present");
    const auto give = [](int recNum, const CName& agency, const char* number) {
        CPaymentTemplate made(recNum, featurePlain);
        made.SetName("Dues");
        made.SetPaymentTemplateType(templateUserDefined);
        made.SetVendor(agency);
        made.SetAgencyAccountNumber(number);
        EXPECT_EQ(made.Save(), Result::ok);
        return made.GetRecNum();
    };
    const int paidBy = give(0, former, "1");
    CCPayItem item(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    item.SetPaymentTemplate(CPaymentTemplate(paidBy, featurePlain));
    ASSERT_EQ(item.Save(), Result::ok);

    OtherUser ben(path);
    enum Way { saves, savesAgain, writes };
    int limit = 0;
    const auto check = [&](FeatureType feature, Way way, bool entersNumber) {
        SCOPED_TRACE(testing::Message() << feature << ' ' << way << ' ' << entersNumber);
        give(paidBy, former, "1");
        CCPayItem read(item.GetRecNum(), feature);
        EXPECT_EQ(read.GetTaxAuthority(), former);
        if (way == savesAgain) {
            read.SetLimit(Cents(--limit));
            EXPECT_EQ(read.Save(), Result::ok);
        }
        EXPECT_OK(
            ben.database->Execute("UPDATE payment_templates SET change = change + 1, vendor_id = " +
                                  std::to_string(present.GetRecNum())));
        read.SetLimit(Cents(--limit));
        if (entersNumber) read.SetStateID("3");
        EXPECT_TRUE(way == writes ? read.WriteToDisk() : read.Save() == Result::ok);
        const CPaymentTemplate now(paidBy, featurePlain);
        EXPECT_TRUE(now.GetVendor() == present);
        EXPECT_STREQ(now.GetAgencyAccountNumber(), entersNumber ? "3" : "1");
    };
    for (const FeatureType feature : {featurePlain, featureSeparateEdit}) {
        for (const Way way : {saves, savesAgain, writes}) {
            check(feature, way, false);
            check(feature, way, true);
        }
    }

    // A new item has nothing to say about what wasn't entered for it.
    CCPayItem added(newRecNum, featurePlain);
    added.SetName("More dues");
    added.SetPayItemType(PAYITEM_DEDUCTION);
    added.SetPaymentTemplate(CPaymentTemplate(paidBy, featurePlain));
    added.SetStateID("9");
    EXPECT_EQ(added.Save(), Result::ok);
    const CPaymentTemplate now(paidBy, featurePlain);
    EXPECT_TRUE(now.GetVendor() == present && added.GetTaxAuthority() == present);
    EXPECT_STREQ(now.GetAgencyAccountNumber(), "9");
    EXPECT_TRUE(former.DeleteElement());

    // But what it took back after it had got a template of its own was there.
    CCPayItem own(newRecNum, featurePlain);
    own.SetName("Fees");
    own.SetPayItemType(PAYITEM_DEDUCTION);
    own.FixDiskRecord();
    own.SetTaxAuthority(present);
    EXPECT_EQ(own.SetupPaymentTemplate(), Result::ok);
    own.SetTaxAuthority(CName());
    EXPECT_EQ(own.Save(), Result::ok);
    EXPECT_TRUE(own.GetPaymentTemplate().IsValid() && own.GetTaxAuthority().IsNotValid());
}

TEST_F(PayrollTest, ATemplateGetsTheEntriesOfEditsThatCount) {
    CName first = AddAgency("First"), second = AddAgency("Second");
    CCPayItem item(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    EXPECT_TRUE(AllTaken({item.SetupPaymentTemplate(), item.SetTaxAuthority(first)}));
    item.SetStateID("1");
    ASSERT_EQ(item.Save(), Result::ok);
    CPaymentTemplate paidBy(item.GetPaymentTemplate().GetRecNum(), featurePlain);

    item.SetStateID("9");
    item.DropChanges();
    paidBy.SetAgencyAccountNumber("2");
    ASSERT_TRUE(paidBy.WriteToDisk());
    item.SetLimit(Cents(-1));
    EXPECT_EQ(item.Save(), Result::ok);
    EXPECT_STREQ(paidBy.GetAgencyAccountNumber(), "2");

    {
        const DBMgr::DMTransactionHelper rolledBack;
        item.SetTaxAuthority(second);
        EXPECT_TRUE(item.WriteToDisk());
        item.SetLimit(Cents(-2));
    }
    EXPECT_EQ(paidBy.GetVendor(), first);
    EXPECT_TRUE(item.WriteToDisk());
    EXPECT_EQ(paidBy.GetVendor(), second);

    // A deletion takes nothing from the template, so its undo gives it nothing.
    auto undo = std::make_unique<ElementUndo>(item.GetList(), 0, item.GetRecNum());
    ASSERT_TRUE(item.DeleteElement());
    ElementUndo::Remember(std::move(undo));
    paidBy.SetVendor(first);
    ASSERT_TRUE(paidBy.WriteToDisk());
    EXPECT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(paidBy.GetVendor(), first);
}

TEST_F(PayrollTest, WhatAnItemHasFromItsTemplateIsNoEntry) {
    const CName first = AddAgency("First"), second = AddAgency("Second");
    CCPayItem dues(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    EXPECT_TRUE(AllTaken({dues.SetupPaymentTemplate(), dues.SetTaxAuthority(first)}));
    ASSERT_EQ(dues.Save(), Result::ok);
    CPaymentTemplate paidBy(dues.GetPaymentTemplate().GetRecNum(), featurePlain);
    const auto give = [&](const CName& agency) {
        paidBy.SetVendor(agency);
        EXPECT_TRUE(paidBy.WriteToDisk());
    };

    CCPayItem item(newRecNum, featurePlain);
    EXPECT_TRUE(AllTaken({item.SetName("Dues"), item.SetPayItemType(PAYITEM_DEDUCTION),
                          item.SetPaymentTemplate(paidBy)}));
    for (const char* free : {"Fees", "Union"}) {
        item.SetName("Dues");
        EXPECT_NE(item.Save(), Result::ok) << "The name is taken.";
        EXPECT_EQ(item.GetTaxAuthority(), first);
        give(second);
        item.SetName(free);
        EXPECT_EQ(item.Save(), Result::ok);
        EXPECT_EQ(paidBy.GetVendor(), second);
        give(first);
    }

    give(second);
    item.SetName("Dues");
    EXPECT_NE(item.Save(), Result::ok);
    item.SetTaxAuthority(first);
    item.SetName("Club");
    EXPECT_EQ(item.Save(), Result::ok);
    EXPECT_EQ(paidBy.GetVendor(), first) << "as it was entered after the refusal";

    // An addition has no agency.
    item.SetPayItemType(PAYITEM_ADDITION);
    EXPECT_EQ(item.Save(), Result::ok);
    EXPECT_EQ(paidBy.GetVendor(), first);
}

TEST_F(PayrollTest, AnItemAndItsNextTemplateKeepWhatEachHas) {
    const CName first = AddAgency("First"), second = AddAgency("Second");
    const auto make = [](const char* name, const CName& agency) {
        auto item = std::make_unique<CCPayItem>(newRecNum, featurePlain);
        EXPECT_TRUE(AllTaken({item->SetName(name), item->SetPayItemType(PAYITEM_DEDUCTION)}));
        item->FixDiskRecord();
        EXPECT_EQ(item->SetTaxAuthority(agency), Result::ok);
        return item;
    };

    // One that is made for an item in a transaction may be lost, and its number go to another.
    const auto lost = make("Lost", second), written = make("Written", second);
    {
        const DBMgr::DMTransactionHelper rolledBack;
        EXPECT_EQ(lost->SetupPaymentTemplate(), Result::ok);
        EXPECT_EQ(lost->Save(), Result::ok);
        EXPECT_EQ(written->SetupPaymentTemplate(), Result::ok);
        EXPECT_TRUE(written->WriteToDisk());
    }
    const auto item = make("Dues", first);
    EXPECT_EQ(item->SetupPaymentTemplate(), Result::ok);
    EXPECT_TRUE(item->WriteToDisk());
    EXPECT_EQ(lost->Save(), Result::ok) << CCPayItem::LastFailure();
    EXPECT_TRUE(written->WriteToDisk()) << CCPayItem::LastFailure();
    EXPECT_EQ(written->GetPaymentTemplate().GetVendor(), second);
    const CPaymentTemplate ofFirst(item->GetPaymentTemplate().GetRecNum(), featurePlain),
        ofSecond(lost->GetPaymentTemplate().GetRecNum(), featurePlain);
    EXPECT_TRUE(ofFirst.GetVendor() == first && ofSecond.GetVendor() == second);
    {
        OtherUser ben(path);
        EXPECT_TRUE(ben.locks->Acquire(
            {DBMgr::LockKind::write, OvEnumerations::EL_PAYMENT_TEMPLATE, ofFirst.GetRecNum()},
            nullptr))
            << "since the item is written";
    }

    // For a while it is of a type without an agency, and elsewhere it gets another template.
    item->SetPayItemType(PAYITEM_ADDITION);
    item->FixDiskRecord();
    item->SetPayItemType(PAYITEM_DEDUCTION);
    item->SetStateID("3");
    const ElementWriteLock lock(*item);
    CCPayItem elsewhere(item->GetRecNum(), featurePlain);
    EXPECT_EQ(elsewhere.SetPaymentTemplate(ofSecond), Result::ok);
    EXPECT_EQ(elsewhere.GetTaxAuthority(), second);
    EXPECT_EQ(elsewhere.Save(), Result::ok);
    EXPECT_EQ(item->Save(), Result::ok);
    EXPECT_TRUE(ofFirst.GetVendor() == first && ofSecond.GetVendor() == second);
    EXPECT_STREQ(ofFirst.GetAgencyAccountNumber(), "");
    EXPECT_STREQ(ofSecond.GetAgencyAccountNumber(), "3");

    // What is a new item's own goes along, wherever it is paid.
    CCPayItem copy(newRecNum, featurePlain);
    EXPECT_EQ(copy.DuplicateItself(*lost), Result::ok);
    EXPECT_TRUE(AllTaken({copy.SetName("Copy"), copy.SetPaymentTemplate(CPaymentTemplate()),
                          copy.SetupPaymentTemplate()}));
    EXPECT_EQ(copy.Save(), Result::ok);
    EXPECT_TRUE(copy.GetPaymentTemplate() != ofSecond);
    EXPECT_EQ(copy.GetPaymentTemplate().GetVendor(), second);
    const auto moved = make("Moved", second);
    EXPECT_TRUE(AllTaken({moved->SetupPaymentTemplate(), moved->SetPaymentTemplate(ofFirst)}));
    EXPECT_EQ(moved->Save(), Result::ok);
    EXPECT_EQ(ofFirst.GetVendor(), second);
    EXPECT_TRUE(
        AllTaken({moved->SetTaxAuthority(first), moved->SetPaymentTemplate(CPaymentTemplate()),
                  moved->SetPaymentTemplate(ofFirst)}));
    EXPECT_EQ(moved->Save(), Result::ok);
    EXPECT_EQ(ofFirst.GetVendor(), first);
    EXPECT_TRUE(AllTaken({moved->SetPaymentTemplate(ofSecond),
                          moved->SetPaymentTemplate(CPaymentTemplate()),
                          moved->SetPaymentTemplate(ofFirst)}));
    EXPECT_EQ(moved->Save(), Result::ok);
    EXPECT_EQ(ofFirst.GetVendor(), first) << "as nothing was entered";
    // One that has nothing takes nothing away, and neither does what was copied.
    const auto plain = make("Plain", CName());
    CCPayItem next(newRecNum, featurePlain);
    EXPECT_EQ(next.DuplicateItself(*moved), Result::ok);
    EXPECT_TRUE(AllTaken({plain->SetupPaymentTemplate(), plain->SetPaymentTemplate(ofSecond),
                          next.SetName("Next"), next.SetPaymentTemplate(ofSecond)}));
    EXPECT_EQ(plain->Save(), Result::ok);
    EXPECT_EQ(next.Save(), Result::ok);
    EXPECT_EQ(ofSecond.GetVendor(), second);

    // An item from before there were templates brings its agency to one that has none.
    EXPECT_OK(Db().Execute("UPDATE payroll_items SET payment_template_id = 0 WHERE recnum = " +
                           std::to_string(item->GetRecNum()) +
                           "; UPDATE payment_templates SET vendor_id = 0 WHERE recnum = " +
                           std::to_string(ofFirst.GetRecNum())));
    Reopen();
    CCPayItem old(item->GetRecNum(), featurePlain);
    EXPECT_EQ(old.SetPaymentTemplate(CPaymentTemplate(ofFirst.GetRecNum(), featurePlain)),
              Result::ok);
    EXPECT_EQ(old.Save(), Result::ok);
    EXPECT_EQ(CPaymentTemplate(ofFirst.GetRecNum(), featurePlain).GetVendor(), second);
}

TEST_F(PayrollTest, VerifyingGivesNoTwoTemplatesTheSameRules) {
    EXPECT_OK(SetStartupPayItem(true));
    CCPayItem tax;
    tax.FindSpecialPayItem(OvEnumerations::SPECIAL_PAY_MEDICARE_COMPANY);
    const int right = tax.GetPaymentTemplate().GetRecNum();
    const CName agency = AddAgency("State");
    tax.SetTaxAuthority(agency);
    ASSERT_EQ(tax.Save(), Result::ok);
    CPaymentTemplate old(newRecNum, featurePlain);
    old.SetName("Old");
    old.SetPaymentTemplateType(templateUserDefined);
    ASSERT_EQ(old.Save(), Result::ok);
    const std::string recNum = std::to_string(old.GetRecNum());
    EXPECT_OK(Db().Execute(
        "UPDATE payment_templates SET type = 1, rules_template = 'GONE' WHERE recnum = " + recNum +
        "; UPDATE payroll_items SET payment_template_id = " + recNum +
        " WHERE recnum = " + std::to_string(tax.GetRecNum())));
    Reopen();
    EdListVerify(GetPaymentTemplateListPtr(), true, nullptr);
    EdListVerify(GetPayItemListPtr(), true, nullptr);
    Reopen();
    EXPECT_EQ(CCPayItem(tax.GetRecNum(), featurePlain).GetPaymentTemplate().GetRecNum(), right);
    EXPECT_EQ(CPaymentTemplate(right, featurePlain).GetVendor(), agency);
    for (const int each : {right, old.GetRecNum()}) {
        CPaymentTemplate stored(each, featurePlain);
        stored.SetAgencyAccountNumber("5");
        EXPECT_EQ(stored.Save(), Result::ok) << each;
    }
}

TEST_F(PayrollTest, ARepairBringsBackTheTemplatesThatItemsHad) {
    const CName agency = AddAgency("State");
    const int items[] = {
        AddItem("Dues", PAYITEM_DEDUCTION),
        AddItem("FUTA", PAYITEM_FEDERAL_TAX, OvEnumerations::SPECIAL_PAY_FEDERAL_UNEMPLOYMENT)};
    for (const int recNum : items) {
        CCPayItem item(recNum, featurePlain);
        EXPECT_TRUE(AllTaken({item.SetupPaymentTemplate(), item.SetTaxAuthority(agency)}));
        item.SetStateID("12-345");
        ASSERT_EQ(item.Save(), Result::ok);
    }
    EdListTag *templates = GetPaymentTemplateListPtr(), *payItems = GetPayItemListPtr();
    for (const auto& [first, second] :
         {std::pair(templates, payItems), std::pair(payItems, templates)}) {
        EXPECT_OK(Db().Execute("DELETE FROM payment_templates"));
        Reopen();
        EXPECT_EQ(EdListVerify(templates, false), 2);
        EXPECT_EQ(EdListVerify(first, true), 0);
        EXPECT_EQ(EdListVerify(second, false), 0);
        Reopen();
        for (const int recNum : items) {
            const CPaymentTemplate mended = CCPayItem(recNum, featurePlain).GetPaymentTemplate();
            EXPECT_EQ(mended.GetVendor(), agency);
            EXPECT_STREQ(mended.GetAgencyAccountNumber(), "12-345");
            EXPECT_FALSE(mended.GetIsHidden());
        }
    }
}
