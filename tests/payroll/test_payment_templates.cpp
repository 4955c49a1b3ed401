/*
 * Checks payment templates by themselves and then together with the payroll items that are paid
 * through them. An item's tax authority and state ID end up as the vendor and agency account
 * number of its template, written when the item is saved. Much here turns on which values count as
 * entered on the item: those go to the template, while those the item merely read from it must not
 * overwrite newer ones. To tell the two apart, the tests change a template behind an item's back,
 * through a second user or a second object, and then save the item. Failing commits and rolled
 * back transactions check that items and templates still agree afterwards.
 */
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_services.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/verify.h"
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
        {templateUserDefined, "Dues", "US_941", hasRulesTemplate},
        {templateUserDefined, "Dues", "", Result::ok},
        {templateUserDefined, "dues", "", ListResult::nameExists},
        {templateRulesDefined, "Dues", "", rulesTemplateMissing},
        {templateRulesDefined, "Dues", "US_941", Result::ok},
        {templateRulesDefined, "Other", "US_941", rulesTemplateTaken},
        {templateRulesDefined, "Other", "us_940", rulesTemplateUnknown},
    };
    // The order of the cases matters, as the accepted ones stay in the list for the later ones.
    // Case 3 saves "Dues", so "dues" in case 4 is taken, but case 6 may use the name again because
    // a template defined by rules is told apart by its ID. That in turn makes US_941 taken for
    // case 7. IDs are compared with their case, so "us_940" is unknown.
    for (const auto& tried : cases) {
        CPaymentTemplate made(0, featurePlain);
        made.SetName(tried.name);
        made.SetRulesPaymentTemplateID(tried.rulesID);
        made.SetPaymentTemplateType(tried.type);
        // The pointer difference is the index of the case, which shows in the message when one
        // fails.
        EXPECT_EQ(made.Save(), tried.result) << &tried - cases;
        // There is an explanation for each refusal and none for a success.
        EXPECT_EQ(Explain(made, tried.result).empty(), tried.result == Result::ok);
    }
}

TEST_F(PayrollTest, ATemplateChecksItsFields) {
    CPaymentTemplate made(0, featurePlain);
    EXPECT_EQ(made.SetUserScheduleNum(31), Result::ok);
    // These are the nearest numbers outside the range; 31, its upper end, was taken above.
    for (const int number : {-1, 32}) {
        EXPECT_EQ(made.SetUserScheduleNum(number), Result::fail);
        EXPECT_EQ(Explain(made, Result::fail), "Enter a number from 0 to 31.");
    }
    EXPECT_EQ(made.SetUserScheduleDate({30, 2, 2024}), dateNotLegal);
    EXPECT_EQ(made.SetAgencyAccountNumber(nullptr), Result::invalidArgument);
    EXPECT_EQ(made.SetName(nullptr), Result::invalidArgument);
    // A name that is too long is cut and not refused: of 60 letters, 50 are kept.
    EXPECT_EQ(made.SetName(std::string(60, 'n').c_str()), Result::ok);
    EXPECT_EQ(made.GetName(), std::string(50, 'n'));
    EXPECT_EQ(made.SetVendor(CName(Add<CName>("A customer"), featurePlain)), notAVendor);
    CName agency(Add<CName>("State"), featurePlain);
    agency.SetType(OvEnumerations::NAME_VENDOR);
    // The agency passes while it is just a vendor. The same record is refused once it is marked as
    // a tax agency, so it is that mark which makes the difference.
    EXPECT_EQ(made.ValidateVendor(agency), Result::ok);
    ASSERT_EQ(agency.SetIsTaxAgency(true), Result::ok);
    EXPECT_EQ(made.SetVendor(agency), PayItemResult::salesTaxAgency);
    // A vendor that isn't in the list yet has no record number a template could refer to.
    EXPECT_EQ(made.SetVendor(CName(newRecNum, featurePlain)), ListResult::parentIsNew);
    // The caller owns the binder it asked for.
    delete made.AgencyAccountNumberBinder();

    made.SetPaymentTemplateType(templateRulesDefined);
    made.SetRulesPaymentTemplateID("US_941");
    made.SetIsRulesFrequencyOverridden(true);
    // Overriding the frequency without choosing one is refused at Save. Choosing one clears that
    // refusal, but the choice is then checked against the rules and can fail in its turn.
    EXPECT_EQ(made.Save(), overrideMissing);
    made.SetUserFrequencyType(LiabilityPayment::nextBankingDay);
    EXPECT_EQ(made.Save(), overrideTooManyDays);
}

TEST_F(PayrollTest, ATemplateStaysWithItsItemAndHidesItsNumber) {
    CPaymentTemplate made(0, featurePlain);
    made.SetName("Dues");
    made.SetPaymentTemplateType(templateUserDefined);
    // The number has room for 20 characters, so what is read back below ends with the blank after
    // "much".
    made.SetAgencyAccountNumber("98-7654321 and much more text");
    ASSERT_EQ(made.Save(), Result::ok);
    // Being saved doesn't make a template used; it takes an item that refers to it.
    EXPECT_FALSE(made.InUse(true));
    CCPayItem item(AddItem("Dues & <fees>", PAYITEM_DEDUCTION), featurePlain);
    item.SetPaymentTemplate(made);
    ASSERT_EQ(item.Save(), Result::ok);

    // This item is made after the other but comes before it in the list, so the test can tell list
    // order from the order of making. It is deleted again to leave one item for the checks that
    // follow.
    CCPayItem first(AddItem("Club", PAYITEM_DEDUCTION), featurePlain);
    first.SetPaymentTemplate(made);
    ASSERT_EQ(first.Save(), Result::ok);
    EXPECT_EQ(made.GetFirstAssociatedPayItemRecNum(), first.GetRecNum()) << "in the list's order";
    ASSERT_TRUE(first.DeleteElement());

    // From here on everything is read from the file, so the shortened number and the use by the
    // item were really stored.
    Reopen();
    CPaymentTemplate stored(made.GetRecNum(), featurePlain);
    EXPECT_STREQ(stored.GetAgencyAccountNumber(), "98-7654321 and much ");
    EXPECT_TRUE(stored.InUse(true));
    EXPECT_NE(LastMessage().find("a payroll item uses it"), std::string::npos);
    const std::string dump = DumpOf(stored);
    // The dump names the item that uses the template, with & and the angle brackets escaped so
    // that it stays well formed.
    EXPECT_NE(dump.find("<Name>Dues &amp; &lt;fees&gt;</Name>"), std::string::npos) << dump;
    // The agency's number must not be readable in the dump or in the bytes of the file, although
    // the getter still returns it in full.
    EXPECT_EQ((dump + ContentOf(path)).find("98-7654321"), std::string::npos);

    EXPECT_EQ(stored.SetPaymentTemplateType(templateRulesDefined), Result::ok);
    EXPECT_EQ(stored.SetRulesPaymentTemplateID("US_941"), Result::ok);
    // Both setters accept the change, and it is Save that refuses it: a template can't move to the
    // rules while an item is paid by it.
    EXPECT_EQ(stored.Save(), paysItems);
}

TEST_F(PayrollTest, ARefusalToMakeATemplateInactiveIsAnswered) {
    struct Refusing : CPaymentTemplate {
        using CPaymentTemplate::CPaymentTemplate;
        // SetIsHidden has to ask this virtual method before it changes anything, and hand its
        // answer to the caller.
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
    // Naming the rules isn't enough for a schedule or a submit method; both are there once their
    // IDs are chosen below.
    EXPECT_FALSE(federal.HasSchedule() || federal.HasValidSubmitMethod());
    // With no method chosen, the answer depends on the flag: false falls back to "PRINT", true
    // gives an empty string.
    EXPECT_EQ(federal.GetOVSubmitMethodIDWithFeatureStatus(false), "PRINT");
    EXPECT_EQ(federal.GetOVSubmitMethodIDWithFeatureStatus(true), "");
    // IDs must match to the letter, so "Monthly" fails where "MONTHLY" is accepted. "MONTHLY" is a
    // frequency, so it is unknown as a submit method.
    EXPECT_EQ(federal.SetRulesFrequencyID("Monthly"), rulesFrequencyUnknown);
    EXPECT_EQ(federal.SetRulesSubmitMethodID("MONTHLY"), rulesSubmitMethodUnknown);
    EXPECT_EQ(federal.SetRulesFrequencyID("MONTHLY"), Result::ok);
    EXPECT_EQ(federal.SetRulesSubmitMethodID("EPAY"), Result::ok);
    EXPECT_TRUE(federal.HasSchedule() && federal.HasValidOVSubmitMethod());
    EXPECT_EQ(federal.GetDepositFrequencyDescription(), "Monthly");
    EXPECT_EQ(federal.GetReconciliationFrequency(), reconciledQuarterly);
    EXPECT_FALSE(federal.CanPaymentSpanReconciliationPeriods());

    federal.SetIsRulesFrequencyOverridden(true);
    // The rules' frequency is monthly here, and an override has to be more frequent than that.
    // Monthly itself therefore counts as too rare, just like quarterly or no named frequency,
    // while weekly passes.
    for (const auto& [frequency, result] : {std::pair{quarterly, overrideTooRare},
                                            {monthly, overrideTooRare},
                                            {unnamed, overrideTooRare},
                                            {weekly, Result::ok},
                                            {otherNextBankingDay, Result::ok}}) {
        federal.SetUserFrequencyType(frequency);
        EXPECT_EQ(federal.ValidateUserOverriddenPaymentTemplate(), result) << frequency;
    }
    EXPECT_EQ(federal.ValidateRulesCustomFrequency(true), Result::ok);
    // Whether an override is allowed, and how often payments are reconciled, follows from the
    // rules' ID, so a new ID changes both answers at once.
    federal.SetRulesPaymentTemplateID("US_940");
    EXPECT_EQ(federal.ValidateRulesCustomFrequency(true), overrideNotAllowed);
    EXPECT_EQ(federal.GetReconciliationFrequency(), reconciledAnnually);
}

TEST_F(PayrollTest, AnItemGetsATemplateOfItsOwnOnce) {
    CCPayItem item(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    // An empty template takes away whatever the item had, so that the first call has to make one.
    item.SetPaymentTemplate(CPaymentTemplate());
    unsigned char isNew = false;
    const int made = CPaymentTemplate::CreatePaymentTemplate(item, isNew);
    EXPECT_TRUE(made > 0 && isNew);
    item.SetPaymentTemplate(CPaymentTemplate(made, featurePlain));
    // Now that the item has its template, the call returns that number and resets isNew, which was
    // still true from the first call.
    EXPECT_EQ(CPaymentTemplate::CreatePaymentTemplate(item, isNew), made);
    EXPECT_FALSE(isNew);
    // An item that isn't valid gets no template, and 0 says so.
    EXPECT_EQ(CPaymentTemplate::CreatePaymentTemplate(CCPayItem(), isNew), 0);
}

TEST_F(PayrollTest, AnItemKeepsATemplateThatAnotherUserHasJustMade) {
    const std::string dues = std::to_string(AddItem("Dues", PAYITEM_DEDUCTION));
    OtherUser ben(path);
    // Ben adds the template and points the item to it in one go, behind the first user's back. The
    // item's change number goes up along with the edit.
    EXPECT_OK(
        ben.database->Execute("INSERT INTO payment_templates (recnum, change, type, name) VALUES"
                              " (7, 1000000, 2, 'Next'); UPDATE payroll_items SET"
                              " payment_template_id = 7, change = change + 1 WHERE recnum = " +
                              dues));
    CCPayItem item(std::stoi(dues), featurePlain);
    const ElementWriteLock lock(item);
    // The setup has to accept the template that Ben's update gave the item. Making another would
    // leave the item with a number other than 7.
    EXPECT_EQ(item.SetupPaymentTemplate(), Result::ok);
    EXPECT_EQ(item.GetPaymentTemplate().GetRecNum(), 7);
}

TEST_F(PayrollTest, ANewFederalTaxIsPaidByItsRules) {
    CCPayItem item(newRecNum, featurePlain);
    EXPECT_EQ(item.Initialize(initFederalWithholding), Result::ok);
    const CAccnt owed(OvEnumerations::SPECIAL_PAYROLL_LIABILITIES, OvEnumerations::specialCreate,
                      false, featurePlain);
    // Calls within braces run from left to right, so the liability account is set before the
    // template is set up.
    EXPECT_TRUE(AllTaken({item.SetLiabilityAccount(owed), item.SetupPaymentTemplate()}));
    EXPECT_STREQ(item.GetPaymentTemplate().GetRulesPaymentTemplateID(), "US_941");
}

TEST_F(PayrollTest, ATemplateIsInUseWhileNobodyCanTell) {
    CPaymentTemplate made(0, featurePlain);
    made.SetName("Dues");
    made.SetPaymentTemplateType(templateUserDefined);
    ASSERT_EQ(made.Save(), Result::ok);
    // With its table renamed, the items can't be searched. InUse then has to answer true, since
    // false would let a template go that items may still need.
    EXPECT_OK(Db().Execute("ALTER TABLE payroll_items RENAME TO elsewhere"));
    EXPECT_TRUE(made.InUse(false));
    EXPECT_OK(Db().Execute("ALTER TABLE elsewhere RENAME TO payroll_items"));
    EXPECT_FALSE(made.InUse(false));
}

TEST_F(PayrollTest, ATemplateKeepsWhatItHasGotSinceItsItemWasRead) {
    CName former = AddAgency("Former");
    const CName present = AddAgency("Present");
    // Writes vendor and number to a template, new when recNum is 0 and existing otherwise. The
    // check below uses it to put the same template back to its starting values.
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
    // One round: the item reads the template, Ben changes the vendor, and the item is saved with a
    // new limit. Ben's vendor must stay, and the number changes only if one was entered on the
    // item. FeatureType and Way vary how the item is opened and written.
    const auto check = [&](FeatureType feature, Way way, bool entersNumber) {
        SCOPED_TRACE(testing::Message() << feature << ' ' << way << ' ' << entersNumber);
        give(paidBy, former, "1");
        CCPayItem read(item.GetRecNum(), feature);
        // Reading the agency first makes sure that the item has seen the old vendor, which it
        // could wrongly write back later.
        EXPECT_EQ(read.GetTaxAuthority(), former);
        if (way == savesAgain) {
            // The limit goes down each time, so that there is something new to save. This extra
            // save checks that values read before it don't count as entries after it either.
            read.SetLimit(Cents(--limit));
            EXPECT_EQ(read.Save(), Result::ok);
        }
        // Without a WHERE this reaches all templates in the table, the item's among them.
        EXPECT_OK(
            ben.database->Execute("UPDATE payment_templates SET change = change + 1, vendor_id = " +
                                  std::to_string(present.GetRecNum())));
        read.SetLimit(Cents(--limit));
        if (entersNumber) read.SetStateID("3");
        // WriteToDisk answers with a bool and Save with a code, so each is compared in its own
        // way.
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
    // The former agency can be deleted now, which shows that no template or item was left
    // referring to it.
    EXPECT_TRUE(former.DeleteElement());

    // But what it took back after it had got a template of its own was there.
    CCPayItem own(newRecNum, featurePlain);
    own.SetName("Fees");
    own.SetPayItemType(PAYITEM_DEDUCTION);
    own.FixDiskRecord();
    own.SetTaxAuthority(present);
    EXPECT_EQ(own.SetupPaymentTemplate(), Result::ok);
    // The agency had gone to the item before its template was set up. Taking it back is an entry
    // too, so it must not return from the template.
    own.SetTaxAuthority(CName());
    EXPECT_EQ(own.Save(), Result::ok);
    EXPECT_TRUE(own.GetPaymentTemplate().IsValid() && own.GetTaxAuthority().IsNotValid());
}

TEST_F(PayrollTest, AnItemThatCodeSavesGetsItsTemplateWithTheSave) {
    CCPayItem item(newRecNum, featurePlain);
    item.SetName("Dues");
    item.SetPayItemType(PAYITEM_DEDUCTION);
    item.FixDiskRecord();
    item.SetTaxAuthority(AddAgency("Union"));
    // A save that fails must take the template it made with it. The second try starts from what
    // the first failure left in the item, and after both the list of templates is still empty.
    for (int tries = 0; tries < 2; ++tries) {
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(item.Save()));
    }
    EXPECT_EQ(GetPaymentTemplateListPtr()->GetTotUsed(), 0);
    // SetupPaymentTemplate wasn't called, so the template and its vendor come from the save
    // itself.
    ASSERT_EQ(item.Save(), Result::ok) << CCPayItem::LastFailure();
    ASSERT_TRUE(item.GetPaymentTemplate().IsValid());
    EXPECT_STREQ(item.GetPaymentTemplate().GetVendor().GetName(), "Union");

    // That of a tax isn't for it.
    const CName agency = AddAgency("Treasury");
    CCPayItem federal(newRecNum, featurePlain);
    EXPECT_EQ(federal.Initialize(initFederalWithholding), Result::ok);
    EXPECT_TRUE(AllTaken({federal.SetName("Federal"), federal.SetTaxAuthority(agency)}));
    ASSERT_EQ(federal.Save(), Result::ok) << CCPayItem::LastFailure();
    // The deduction is pointed at the tax's template and given another agency. Saving has to move
    // it to a template of its own, or "Club" would replace "Treasury" as the payee of the tax.
    item.SetPaymentTemplate(federal.GetPaymentTemplate());
    item.SetTaxAuthority(AddAgency("Club"));
    ASSERT_EQ(item.Save(), Result::ok) << CCPayItem::LastFailure();
    EXPECT_EQ(federal.GetPaymentTemplate().GetVendor(), agency);
    EXPECT_STREQ(item.GetPaymentTemplate().GetVendor().GetName(), "Club");

    CCPayItem copy(newRecNum, featurePlain);
    EXPECT_EQ(copy.DuplicateItself(item), Result::ok);
    copy.SetName("Gift");
    // The copy starts with a deduction's template, loses it as an addition, gets one again as a
    // deduction and loses it once more. Each change is saved before the next.
    for (const PayItemTypeType type : {PAYITEM_ADDITION, PAYITEM_DEDUCTION, PAYITEM_ADDITION}) {
        copy.SetPayItemType(type);
        copy.FixDiskRecord();
        ASSERT_EQ(copy.Save(), Result::ok) << CCPayItem::LastFailure();
        EXPECT_EQ(copy.GetPaymentTemplate().IsValid(), type == PAYITEM_DEDUCTION);
    }
    EXPECT_EQ(EdListVerify(GetPayItemListPtr(), false), 0);
}

TEST_F(PayrollTest, AWageThatBecomesADeductionGetsItsAccountAndTemplate) {
    CCPayItem item(AddItem("Wage", PAYITEM_HOURLY_WAGE), featurePlain);
    const CAccnt wages(item.GetExpenseAccount().GetRecNum(), featurePlain);
    item.SetPayItemType(PAYITEM_DEDUCTION);
    {
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(item.Save()));
    }
    // After the failed save the item must still have the wage's expense account, or a second try
    // would start from a half changed item.
    EXPECT_EQ(item.GetExpenseAccount(), wages);
    // This tracking is set after the type has changed, yet the save that turns the wage into a
    // deduction resets it to W2_NONE.
    item.SetW2Tracking(W2_COMPENSATION);
    ASSERT_EQ(item.Save(), Result::ok) << CCPayItem::LastFailure();
    EXPECT_TRUE(item.GetLiabilityAccount().IsValid() && item.GetPaymentTemplate().IsValid());
    EXPECT_EQ(item.GetW2Tracking(), W2_NONE);

    // Kept as an object of its own, so that it still names the template after the item changes its
    // type.
    const CPaymentTemplate paidBy(item.GetPaymentTemplate().GetRecNum(), featurePlain);
    item.SetPayItemType(PAYITEM_HOURLY_WAGE);
    {
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(item.Save()));
    }
    // The failed change to a wage must not have cost the item its template: back as a deduction,
    // it is paid by the same one and not by a new one.
    item.SetPayItemType(PAYITEM_DEDUCTION);
    ASSERT_EQ(item.Save(), Result::ok) << CCPayItem::LastFailure();
    EXPECT_EQ(item.GetPaymentTemplate(), paidBy);
}

TEST_F(PayrollTest, ADeletedItemComesBackWithATemplateAlsoWhenItsOwnIsGone) {
    const int dues = AddItem("Dues", PAYITEM_DEDUCTION);
    CCPayItem item(dues, featurePlain);
    const int former = item.GetPaymentTemplate().GetRecNum();
    ASSERT_NE(former, 0);
    ASSERT_TRUE(EdListDoDelete(item.GetList(), 0, &item, false, deleteNow)) << LastMessage();
    const OtherUser ben(path);
    // Ben marks the template as deleted and gives it a change number above all others, so that the
    // edit counts as the latest.
    EXPECT_OK(ben.database->Execute(
        "UPDATE payment_templates SET deleted = 1, "
        "change = (SELECT MAX(change) + 1 FROM payment_templates) WHERE recnum = " +
        std::to_string(former)));
    // Earlier messages are cleared so that an empty list afterwards means the undo itself had
    // nothing to report.
    person.messages.clear();
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_TRUE(person.messages.empty()) << LastMessage();
    // The restored item is looked up as the last record of the list, not under the number it had,
    // and in a fresh copy so that the stored state is what counts.
    const CCPayItem back(GetPayItemListPtr()->GetFileCount(), featureFreshCopy);
    EXPECT_STREQ(back.GetName(), "Dues");
    EXPECT_TRUE(back.GetPaymentTemplate().IsValid());
    // Its old template is gone, so a different number shows that the undo made a new one instead
    // of keeping a dead reference.
    EXPECT_NE(back.GetPaymentTemplate().GetRecNum(), former);
}

TEST_F(PayrollTest, AnItemThatBecomesAnotherKindKeepsWhatIsEnteredForThat) {
    constexpr W2TrackingTypeType other{3};
    const int plan = AddItem("Plan", PAYITEM_DEDUCTION);
    // Changes the type, lets the caller enter something and saves. The state for the undo is taken
    // before the change but remembered only after the save, and the entry comes after the new
    // type, as it is meant for that type.
    const auto become = [&](PayItemTypeType type, const auto& enter) {
        CCPayItem item(plan, featurePlain);
        auto before = std::make_unique<ElementUndo>(item.GetList(), 0, plan);
        item.SetPayItemType(type);
        enter(item);
        EXPECT_EQ(item.Save(), Result::ok) << CCPayItem::LastFailure();
        ElementUndo::Remember(std::move(before));
        return CCPayItem(plan, featureFreshCopy);
    };
    const auto track = [&](CCPayItem& item) { item.SetW2Tracking(other); };
    EXPECT_EQ(become(PAYITEM_DEDUCTION, track).GetW2Tracking(), other);
    EXPECT_EQ(become(PAYITEM_COMPANY_CONTRIBUTION, track).GetW2Tracking(), other);
    // Nothing is entered this time, so the tracking of the company contribution doesn't carry over
    // to the deduction. The undo then brings it back.
    EXPECT_EQ(become(PAYITEM_DEDUCTION, [](CCPayItem&) {}).GetW2Tracking(), W2_NONE);
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(CCPayItem(plan, featureFreshCopy).GetW2Tracking(), other);

    const auto count = [](CCPayItem& item) { item.SetBasedOnQuantity(true); };
    EXPECT_TRUE(become(PAYITEM_ADDITION, count).GetBasedOnQuantity());
    EXPECT_TRUE(become(PAYITEM_DEDUCTION, count).GetBasedOnQuantity());
}

TEST_F(PayrollTest, ATemplateGetsTheEntriesOfEditsThatCount) {
    CName first = AddAgency("First"), second = AddAgency("Second");
    CCPayItem item(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    EXPECT_TRUE(AllTaken({item.SetupPaymentTemplate(), item.SetTaxAuthority(first)}));
    item.SetStateID("1");
    ASSERT_EQ(item.Save(), Result::ok);
    CPaymentTemplate paidBy(item.GetPaymentTemplate().GetRecNum(), featurePlain);

    item.SetStateID("9");
    // The "9" was entered but dropped, so it must not reach the template with the next save, which
    // would overwrite the "2" written there meanwhile.
    item.DropChanges();
    paidBy.SetAgencyAccountNumber("2");
    ASSERT_TRUE(paidBy.WriteToDisk());
    item.SetLimit(Cents(-1));
    EXPECT_EQ(item.Save(), Result::ok);
    EXPECT_STREQ(paidBy.GetAgencyAccountNumber(), "2");

    {
        // Nothing commits this transaction, so leaving the block undoes the write. The template is
        // back to the first agency, but the item must still know that the second one was entered.
        const DBMgr::DMTransactionHelper rolledBack;
        item.SetTaxAuthority(second);
        EXPECT_TRUE(item.WriteToDisk());
        item.SetLimit(Cents(-2));
    }
    EXPECT_EQ(paidBy.GetVendor(), first);
    // This write has to bring the agency along again, although an earlier one had already reported
    // success.
    EXPECT_TRUE(item.WriteToDisk());
    EXPECT_EQ(paidBy.GetVendor(), second);

    // A deletion takes nothing from the template, so its undo gives it nothing.
    auto undo = std::make_unique<ElementUndo>(item.GetList(), 0, item.GetRecNum());
    ASSERT_TRUE(item.DeleteElement());
    ElementUndo::Remember(std::move(undo));
    // The template had the second agency when the item was deleted. It is changed in between, so
    // an undo that wrote the item's old agency back would show.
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
    // The first round saves a new item and the second one that exists already. In both, the
    // refused save comes while the template has the first agency. The template then moves to the
    // second, and the item must not put the first back when it is saved under a free name.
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
    // The same agency as before, but now it is set on the item itself, so this time it does
    // replace the second one in the template.
    item.SetTaxAuthority(first);
    item.SetName("Club");
    EXPECT_EQ(item.Save(), Result::ok);
    EXPECT_EQ(paidBy.GetVendor(), first) << "as it was entered after the refusal";

    // An addition has no agency.
    item.SetPayItemType(PAYITEM_ADDITION);
    // The item loses its agency with the new type, but the template it leaves behind must keep its
    // vendor for others.
    EXPECT_EQ(item.Save(), Result::ok);
    EXPECT_EQ(paidBy.GetVendor(), first);
}

TEST_F(PayrollTest, AnItemAndItsNextTemplateKeepWhatEachHas) {
    const CName first = AddAgency("First"), second = AddAgency("Second");
    // Makes an unsaved deduction with a name and an agency, held by pointer so that several can be
    // kept and changed over the whole test.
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
        // Both templates vanish at the end of the block, though the items still hold their
        // numbers. One item is saved and the other just written, as either way has to recover.
        const DBMgr::DMTransactionHelper rolledBack;
        EXPECT_EQ(lost->SetupPaymentTemplate(), Result::ok);
        EXPECT_EQ(lost->Save(), Result::ok);
        EXPECT_EQ(written->SetupPaymentTemplate(), Result::ok);
        EXPECT_TRUE(written->WriteToDisk());
    }
    const auto item = make("Dues", first);
    EXPECT_EQ(item->SetupPaymentTemplate(), Result::ok);
    EXPECT_TRUE(item->WriteToDisk());
    // If the lost number had gone to the "Dues" item's template, saving here without a check would
    // put the second agency on it. The vendors of both templates are compared below.
    EXPECT_EQ(lost->Save(), Result::ok) << CCPayItem::LastFailure();
    EXPECT_TRUE(written->WriteToDisk()) << CCPayItem::LastFailure();
    EXPECT_EQ(written->GetPaymentTemplate().GetVendor(), second);
    const CPaymentTemplate ofFirst(item->GetPaymentTemplate().GetRecNum(), featurePlain),
        ofSecond(lost->GetPaymentTemplate().GetRecNum(), featurePlain);
    EXPECT_TRUE(ofFirst.GetVendor() == first && ofSecond.GetVendor() == second);
    {
        OtherUser ben(path);
        // Ben can take the write lock on the template, so the item didn't keep it after being
        // written.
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
    // This second object for the same record moves it to the other template and shows that one's
    // agency before it is saved.
    EXPECT_EQ(elsewhere.SetPaymentTemplate(ofSecond), Result::ok);
    EXPECT_EQ(elsewhere.GetTaxAuthority(), second);
    EXPECT_EQ(elsewhere.Save(), Result::ok);
    // The item still believes in its former template. Its entry "3" has to follow the record to
    // the new one, and its old agency must not go with it, as that wasn't entered in this edit.
    EXPECT_EQ(item->Save(), Result::ok);
    EXPECT_TRUE(ofFirst.GetVendor() == first && ofSecond.GetVendor() == second);
    EXPECT_STREQ(ofFirst.GetAgencyAccountNumber(), "");
    EXPECT_STREQ(ofSecond.GetAgencyAccountNumber(), "3");

    // What is a new item's own goes along, wherever it is paid.
    CCPayItem copy(newRecNum, featurePlain);
    EXPECT_EQ(copy.DuplicateItself(*lost), Result::ok);
    // The copied template is taken away before the setup, so the copy gets a new one. The agency
    // it brought from "Lost" then becomes the vendor there.
    EXPECT_TRUE(AllTaken({copy.SetName("Copy"), copy.SetPaymentTemplate(CPaymentTemplate()),
                          copy.SetupPaymentTemplate()}));
    EXPECT_EQ(copy.Save(), Result::ok);
    EXPECT_TRUE(copy.GetPaymentTemplate() != ofSecond);
    EXPECT_EQ(copy.GetPaymentTemplate().GetVendor(), second);
    const auto moved = make("Moved", second);
    // An agency entered on a new item stays its own even after a template was set up for it, so it
    // moves on to the template chosen next.
    EXPECT_TRUE(AllTaken({moved->SetupPaymentTemplate(), moved->SetPaymentTemplate(ofFirst)}));
    EXPECT_EQ(moved->Save(), Result::ok);
    EXPECT_EQ(ofFirst.GetVendor(), second);
    // The entry also has to outlive a moment without any template.
    EXPECT_TRUE(
        AllTaken({moved->SetTaxAuthority(first), moved->SetPaymentTemplate(CPaymentTemplate()),
                  moved->SetPaymentTemplate(ofFirst)}));
    EXPECT_EQ(moved->Save(), Result::ok);
    EXPECT_EQ(ofFirst.GetVendor(), first);
    // Passing by a template with the second agency must not make that agency an entry, or it would
    // end up in the last one chosen.
    EXPECT_TRUE(AllTaken({moved->SetPaymentTemplate(ofSecond),
                          moved->SetPaymentTemplate(CPaymentTemplate()),
                          moved->SetPaymentTemplate(ofFirst)}));
    EXPECT_EQ(moved->Save(), Result::ok);
    EXPECT_EQ(ofFirst.GetVendor(), first) << "as nothing was entered";
    // One that has nothing takes nothing away, and neither does what was copied.
    const auto plain = make("Plain", CName());
    CCPayItem next(newRecNum, featurePlain);
    // The copy carries the first agency, but as a copied value and not as an entry, so the
    // existing vendor wins over it.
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
    // The item was last saved with the second agency. As the template had none, nothing is
    // overwritten and the item's own fills the gap.
    EXPECT_EQ(CPaymentTemplate(ofFirst.GetRecNum(), featurePlain).GetVendor(), second);
}
