// What `verify` and `repair` do to payment templates and to the payroll items that they pay.
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_services.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/verify.h"
#include "tests/payroll/payroll.h"

using namespace OvEnumerations;

namespace {

// The tests write damage straight into the tables, reopen the file, run one or both repairs and
// read items and templates back through fresh objects. EdListVerify returns how many problems it
// found, so a second repair that returns 0 shows that the first one has mended and stored the lot.
class TemplateRepairTest : public PayrollTest {
  protected:
    // With the template that pays it.
    static int AddPaid(const char* name, PayItemTypeType type, SpecialPayItemType special = {}) {
        // SetupPaymentTemplate picks the template, and Save has to follow it, so that later SQL
        // and newly made objects find the link in the item's row.
        CCPayItem item(AddItem(name, type, special), featurePlain);
        EXPECT_EQ(item.SetupPaymentTemplate(), Result::ok);
        EXPECT_EQ(item.Save(), Result::ok);
        return item.GetRecNum();
    }
    // Builds a new item and a new template on each call, so a test sees what is stored now and not
    // what an older object still holds.
    static CPaymentTemplate TemplateOf(int payItem) {
        return CPaymentTemplate(CCPayItem(payItem, featurePlain).GetPaymentTemplate().GetRecNum(),
                                featurePlain);
    }
    static int RepairPayItems() { return EdListVerify(GetPayItemListPtr(), true); }
    static int RepairTemplates() { return EdListVerify(GetPaymentTemplateListPtr(), true); }

    // The SQL goes past the lists, so the file is reopened for them to read the damaged rows.
    // Objects that a test needs afterwards are best made after this call.
    void Damage(const std::string& sql) {
        EXPECT_OK(Db().Execute(sql));
        Reopen();
    }
    // Whichever list is repaired first, the damage is found once, and mended.
    template <class Check>
    void RepairInEitherOrder(const std::string& damage, Check isMended) {
        // Taken before any damage. The count has to be the same after each round, so a repair that
        // leaves the damaged template alone and makes another beside it fails.
        const int count = GetPaymentTemplateListRef().GetFileCount();
        // The damage is done twice, once for each order, and the second round starts from what the
        // first has mended. The statement must therefore still do harm to a mended file, and
        // isMended must hold after both rounds.
        for (const bool itemsFirst : {false, true}) {
            SCOPED_TRACE(testing::Message() << damage << ' ' << itemsFirst);
            Damage(damage);
            int found = itemsFirst ? RepairPayItems() : RepairTemplates();
            // The two passes share one finding, 1 + 0 or 0 + 1. A sum of 2 would mean that the
            // second list still met damage that the first had reported, and 0 that nobody noticed
            // it.
            found += itemsFirst ? RepairTemplates() : RepairPayItems();
            EXPECT_EQ(found, 1);
            // Makes the next two passes judge the stored rows, so a repair that changed only
            // objects in memory would be found out.
            Reopen();
            EXPECT_EQ(RepairPayItems() + RepairTemplates(), 0);
            EXPECT_EQ(GetPaymentTemplateListRef().GetFileCount(), count);
            isMended();
        }
    }
};

}  // namespace

// The UPDATE has no WHERE and spoils both templates alike. Only the one that pays Dues is counted
// and mended; the other keeps its spoilt name and rules.
TEST_F(TemplateRepairTest, OnlyTemplatesThatItemsUseAreMended) {
    const int used = TemplateOf(AddPaid("Dues", PAYITEM_DEDUCTION)).GetRecNum();
    CPaymentTemplate unused(newRecNum, featurePlain);
    unused.SetName("Unused");
    unused.SetPaymentTemplateType(templateUserDefined);
    ASSERT_EQ(unused.Save(), Result::ok);
    Damage(
        "UPDATE payment_templates SET name = 'Same', type = 1, rules_template = 'GONE',"
        " rules_frequency = 'DAILY'");
    // Without repair the pass only counts. The repair after it finds the same one problem, so this
    // call has changed nothing.
    EXPECT_EQ(EdListVerify(GetPaymentTemplateListPtr(), false), 1);
    EXPECT_EQ(RepairTemplates(), 1);
    Reopen();
    EXPECT_EQ(RepairTemplates(), 0);
    const CPaymentTemplate mended(used, featurePlain), left(unused.GetRecNum(), featurePlain);
    EXPECT_EQ(mended.GetPaymentTemplateType(), templateUserDefined);
    EXPECT_STREQ(mended.GetRulesFrequencyID(), "");
    // The mended template doesn't stay "Same", which is four characters long, but gets a name of
    // 38. The unused one beside it is still called "Same".
    EXPECT_EQ(std::strlen(mended.GetName()), 38u);
    EXPECT_STREQ(left.GetName(), "Same");
    EXPECT_STREQ(left.GetRulesPaymentTemplateID(), "GONE");
}

// The item tells the rules: federal unemployment leads back to US_940, whether the template names
// unknown rules, none, or those of another tax.
TEST_F(TemplateRepairTest, ATemplateGetsTheRulesOfItsTaxBackAndKeepsItsSchedule) {
    const int futa = AddPaid("FUTA", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    // Set once, before the rounds. No damage below touches rules_frequency, so QUARTERLY survives
    // only if the repairs mend the row instead of filling a new one with defaults.
    EXPECT_OK(Db().Execute("UPDATE payment_templates SET rules_frequency = 'QUARTERLY'"));
    // Types 0 and 2 are damage for a template with tax rules. The template of a deduction is
    // spoilt with 0, 1 and 3 further down, so 2 is right there and wrong here.
    for (const char* damage : {"rules_template = 'GONE'", "rules_template = ''",
                               "rules_template = 'US_941'", "type = 0", "type = 2"}) {
        RepairInEitherOrder(std::string("UPDATE payment_templates SET ") + damage, [=] {
            EXPECT_STREQ(TemplateOf(futa).GetRulesPaymentTemplateID(), "US_940");
            EXPECT_STREQ(TemplateOf(futa).GetRulesFrequencyID(), "QUARTERLY");
        });
    }
}

// While the template is locked, the repair must neither mend it nor give the item a second one.
// The file count stays at 1, and the damage is still there to be found once the other user is
// gone.
TEST_F(TemplateRepairTest, ATemplateThatAnotherUserEditsIsMendedLater) {
    AddPaid("FUTA", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    Damage("UPDATE payment_templates SET type = 0");
    {
        OtherUser ben(path);
        // Record 1 is the template of FUTA, the only one in the file. The lock has to be held
        // before the repair starts, and the block ends ben before the next one.
        ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_PAYMENT_TEMPLATE, 1}, nullptr));
        // The count isn't checked here; what matters is the state that the locked repair leaves
        // behind for the checks below.
        RepairPayItems();
    }
    EXPECT_EQ(GetPaymentTemplateListRef().GetFileCount(), 1);
    EXPECT_EQ(RepairPayItems(), 1);
    EXPECT_EQ(RepairPayItems(), 0);
}

// No template has the number 99, but the one with the rules of FUTA is still in the file as record
// 1. The item must be linked to that again.
TEST_F(TemplateRepairTest, AnItemFindsTheTemplateOfItsRulesAgain) {
    const int futa = AddPaid("FUTA", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    Damage("UPDATE payroll_items SET payment_template_id = 99");
    RepairPayItems();
    Reopen();
    EXPECT_EQ(TemplateOf(futa).GetRecNum(), 1);
}

TEST_F(TemplateRepairTest, ATemplateThatIsConfusedWithAnotherGetsItsOwnRulesBack) {
    // The startup items bring templates of their own, so the damaged template claims rules that
    // belong beside it to another tax.
    EXPECT_OK(SetStartupPayItem(true));
    CCPayItem futa;
    futa.FindSpecialPayItem(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    const int item = futa.GetRecNum(), paidBy = futa.GetPaymentTemplate().GetRecNum();
    // The WHERE clause keeps the damage to the template of this tax. An UPDATE of all rows would
    // leave no intact template to confuse it with.
    RepairInEitherOrder("UPDATE payment_templates SET rules_template = 'US_941' WHERE recnum = " +
                            std::to_string(paidBy),
                        [=] {
                            // The item must not move over to the template whose rules the damage
                            // names. Its own template is corrected in place and keeps its number.
                            EXPECT_EQ(TemplateOf(item).GetRecNum(), paidBy);
                            EXPECT_STREQ(TemplateOf(item).GetRulesPaymentTemplateID(), "US_940");
                        });
}

// Here the item is spoilt and not the template. The repair can only report it, since nothing tells
// the lost value, and it must not take the odd item as a reason to change or add a template.
TEST_F(TemplateRepairTest, ADamagedItemKeepsItsTemplateAndIsReported) {
    // The damage text is also the name of the item, which makes the names differ. Only the
    // Medicare case needs a special kind; the others leave it at its default.
    const struct {
        PayItemTypeType type;
        const char* damage;
        SpecialPayItemType special{};
    } cases[] = {{PAYITEM_FEDERAL_TAX, "special_kind = 99", SPECIAL_PAY_MEDICARE_COMPANY},
                 {PAYITEM_STATE_WITHHOLDING, "state = 99"},
                 {PAYITEM_OTHER_TAX, "locality = 0"},
                 {PAYITEM_DEDUCTION, "type = 0"},
                 {PAYITEM_STATE_DISABILITY, "type = 4"},
                 {PAYITEM_DEDUCTION, "liability_account_id = -1"},
                 {PAYITEM_COMPANY_CONTRIBUTION, "type = 99"}};
    // Damaged items stay damaged, so each pass reports those of the earlier cases, too: 1 after
    // the first case, 3 after the third and 7 after the last.
    int damaged = 0;
    for (const auto& [type, damage, special] : cases) {
        SCOPED_TRACE(damage);
        const int item = AddPaid(damage, type, special), paidBy = TemplateOf(item).GetRecNum();
        Damage("UPDATE payroll_items SET " + std::string(damage) +
               " WHERE recnum = " + std::to_string(item));
        EXPECT_EQ(RepairPayItems(), ++damaged);
        Reopen();
        EXPECT_EQ(TemplateOf(item).GetRecNum(), paidBy);
        // Each case adds one template, and the newest has the highest number. In the second case
        // paidBy is 2 and the count must be 2; a template made by the repair would raise it to 3.
        EXPECT_EQ(GetPaymentTemplateListRef().GetFileCount(), paidBy);
    }
}

// Locality 999 is one that these tax tables don't know. The item can't tell its rules then, so
// what the template says itself has to be believed, and a sound template counts as no problem.
TEST_F(TemplateRepairTest, ATaxOfOtherTaxTablesKeepsItsRules) {
    const int city = AddPaid("City", PAYITEM_OTHER_TAX);
    EXPECT_OK(
        Db().Execute("UPDATE payroll_items SET locality = 999; UPDATE payment_templates SET"
                     " name = 'US_941', type = 1, rules_template = 'US_941',"
                     " rules_frequency = 'MONTHLY'"));
    Reopen();
    EXPECT_EQ(RepairPayItems() + RepairTemplates(), 0);
    CCPayItem item(city, featurePlain);
    item.SetState(GetStateTypeFromString("CA"));  // means nothing for its type
    EXPECT_EQ(item.SetupPaymentTemplate(), Result::ok);
    EXPECT_STREQ(item.GetPaymentTemplate().GetRulesPaymentTemplateID(), "US_941");
    // Gives up the state that was set above, so that no unsaved edit is left when the rounds below
    // begin.
    item.DropChanges();
    // Each case leaves one witness. Where rules_template or the type is lost, the name may still
    // say US_941; where the name is changed, rules_template still does. The renaming cases stand
    // last because a changed name may last into the rounds after it.
    for (const char* damage : {"rules_template = 'GONE'", "rules_template = ''", "type = 0",
                               "type = 0, name = 'Renamed'", "type = 2, name = 'Renamed'"}) {
        RepairInEitherOrder(std::string("UPDATE payment_templates SET ") + damage, [=] {
            EXPECT_STREQ(TemplateOf(city).GetRulesPaymentTemplateID(), "US_941");
            EXPECT_STREQ(TemplateOf(city).GetRulesFrequencyID(), "MONTHLY");
        });
    }
}

// Both items are moved to template 1. The tables know Medicare and lead to US_941, while the city
// tax with locality 999 can't contradict or confirm the damaged template, so Medicare decides for
// both.
TEST_F(TemplateRepairTest, OfTwoTaxesTheOneThatTheTablesKnowTellsTheRules) {
    const int medicare = AddPaid("Medicare", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_MEDICARE_COMPANY);
    const int city = AddPaid("City", PAYITEM_OTHER_TAX);
    EXPECT_OK(
        Db().Execute("UPDATE payment_templates SET rules_frequency = 'MONTHLY' WHERE recnum = 1;"
                     "UPDATE payroll_items SET payment_template_id = 1;"
                     "UPDATE payroll_items SET locality = 999 WHERE recnum = " +
                     std::to_string(city)));
    // The second case also takes away the name as a witness, so US_941 can come from nowhere but
    // the Medicare item.
    for (const char* damage :
         {"rules_template = 'US_940'", "rules_template = '', name = 'State'"}) {
        RepairInEitherOrder(
            "UPDATE payment_templates SET " + std::string(damage) + " WHERE recnum = 1", [=] {
                // Both must still share one template. Splitting them would mend the rules, too,
                // but leave the city tax without its MONTHLY schedule.
                EXPECT_EQ(TemplateOf(medicare), TemplateOf(city));
                EXPECT_STREQ(TemplateOf(city).GetRulesPaymentTemplateID(), "US_941");
                EXPECT_STREQ(TemplateOf(city).GetRulesFrequencyID(), "MONTHLY");
            });
    }
}

// Social Security is set up while the template of Medicare has lost its rules. It must still join
// that template, or the later repair would leave two for the same rules.
TEST_F(TemplateRepairTest, ADamagedTemplateAlsoPaysTaxesThatAreAddedToIt) {
    const int medicare = AddPaid("Medicare", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_MEDICARE_COMPANY);
    Damage("UPDATE payment_templates SET rules_template = '', rules_frequency = 'MONTHLY'");
    const int security =
        AddPaid("Social Security", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_SOCIAL_SECURITY_COMPANY);
    // Two items use the template, but the damage is in one row and counts once.
    EXPECT_EQ(RepairTemplates(), 1);
    Reopen();
    EXPECT_EQ(RepairPayItems(), 0);
    EXPECT_EQ(TemplateOf(medicare), TemplateOf(security));
    EXPECT_STREQ(TemplateOf(medicare).GetRulesFrequencyID(), "MONTHLY");
}

// Three items start from one template with tax rules: a stored tax, an unsaved copy of it, and a
// city tax that the tables don't know. Once they are changed to a Texas withholding tax, each has
// to leave that template for a user-defined one.
TEST_F(TemplateRepairTest, ATaxThatBecomesOneOfOtherTaxTablesGetsATemplateOfItsOwn) {
    const int medicare = AddPaid("Medicare", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_MEDICARE_COMPANY);
    const int city = AddPaid("City", PAYITEM_OTHER_TAX);
    Damage("UPDATE payroll_items SET payment_template_id = 1, locality = 999 WHERE recnum = " +
           std::to_string(city));
    // These objects are made after the damage, so they load template 1 as the city tax now has it.
    // None of them is saved below.
    CCPayItem saved(medicare, featurePlain), copy(newRecNum, featurePlain);
    CCPayItem unknown(city, featurePlain);
    EXPECT_EQ(copy.DuplicateItself(saved), Result::ok);
    EXPECT_EQ(copy.SetName("Copy"), Result::ok);
    for (CCPayItem* item : {&saved, &copy, &unknown}) {
        EXPECT_EQ(item->GetPaymentTemplate().GetPaymentTemplateType(), templateRulesDefined);
        // The special kind belongs to the former federal tax, so it is cleared before the type
        // changes.
        item->SetSpecial({});
        item->SetPayItemType(PAYITEM_STATE_WITHHOLDING);
        item->SetState(GetStateTypeFromString("TX"));
        EXPECT_EQ(item->SetupPaymentTemplate(), Result::ok);
        EXPECT_EQ(item->GetPaymentTemplate().GetPaymentTemplateType(), templateUserDefined);
    }
    // Back again, it is what it was.
    unknown.SetPayItemType(PAYITEM_OTHER_TAX);
    unknown.SetState(STATE_NONE);
    unknown.SetLocality(999);
    EXPECT_EQ(unknown.SetupPaymentTemplate(), Result::ok);
    // Medicare was never saved as a Texas tax, so its stored row still leads to the shared
    // template, and this compares with that one.
    EXPECT_EQ(unknown.GetPaymentTemplate(), TemplateOf(medicare));
}

// Two objects hold the same city tax. The one that is saved last has only a new name, and its
// setup and Save must not put back what it loaded before the other was stored.
TEST_F(TemplateRepairTest, ATaxOfOtherTaxTablesKeepsTheTemplateThatSomebodyElseHasGivenIt) {
    AddPaid("Medicare", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_MEDICARE_COMPANY);
    const int city = AddPaid("City", PAYITEM_OTHER_TAX);
    Damage("UPDATE payroll_items SET payment_template_id = 1, locality = 999 WHERE recnum = " +
           std::to_string(city));
    CCPayItem renamed(city, featurePlain), moved(city, featurePlain);
    renamed.SetName("Town");
    // Taken before the other object is changed and saved, so the later Save of this one runs under
    // a lock that was held all along.
    const ElementWriteLock lock(renamed);
    moved.SetLocality(998);
    EXPECT_EQ(moved.SetupPaymentTemplate(), Result::ok);
    moved.SetStateID("9");
    EXPECT_EQ(moved.Save(), Result::ok);
    EXPECT_EQ(renamed.SetupPaymentTemplate(), Result::ok);
    EXPECT_EQ(renamed.Save(), Result::ok);
    // The account number came in through the object that was saved first. Reading it from the
    // item's present template shows that the second Save has undone nothing.
    EXPECT_STREQ(TemplateOf(city).GetAgencyAccountNumber(), "9");
}

TEST_F(TemplateRepairTest, SettingUpKeepsWhatSomebodyElseHasGivenInPlaceOfALostTemplate) {
    AddPaid("FUTA", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    const int city = AddPaid("City", PAYITEM_OTHER_TAX), fees = AddPaid("Fees", PAYITEM_DEDUCTION);
    Damage("UPDATE payroll_items SET locality = 999 WHERE recnum = " + std::to_string(city));
    // Returns a change to be made later. TemplateOf runs only when the change is applied, so the
    // template is looked up at that moment and not when the table of cases is built.
    const auto giveThatOf = [](int other) {
        return [=](CCPayItem& item) { item.SetPaymentTemplate(TemplateOf(other)); };
    };
    const auto makeMedicare = [](CCPayItem& item) {
        item.SetPayItemType(PAYITEM_FEDERAL_TAX);
        item.SetSpecial(SPECIAL_PAY_MEDICARE_COMPANY);
        EXPECT_EQ(item.SetupPaymentTemplate(), Result::ok);
    };
    // The cases differ in how the item gets its new template, given directly or chosen after a
    // change of type, and in whether the renaming object holds the write lock.
    const struct {
        int edited;
        std::function<void(CCPayItem&)> change;
        bool isLocked = true;
    } cases[] = {{city, giveThatOf(1)},
                 {AddPaid("Dues", PAYITEM_DEDUCTION), giveThatOf(fees)},
                 {AddPaid("Club", PAYITEM_DEDUCTION), giveThatOf(fees), false},
                 {AddPaid("Typed", PAYITEM_DEDUCTION), makeMedicare}};
    for (const auto& [edited, change, isLocked] : cases) {
        // Both objects are made before anything changes, so the renamed one still knows the former
        // template when that is deleted.
        CCPayItem renamed(edited, featurePlain), moved(edited, featurePlain);
        SCOPED_TRACE(renamed.GetName());
        CPaymentTemplate former = TemplateOf(edited);
        renamed.SetName(("New " + std::string(renamed.GetName())).c_str());
        if (isLocked) renamed.AcquireWriteLock();
        change(moved);
        EXPECT_EQ(moved.Save(), Result::ok);
        // Only possible in this order: the other object must be saved first, so that the stored
        // item no longer uses the former template.
        EXPECT_TRUE(former.DeleteElement());
        const CPaymentTemplate given = TemplateOf(edited);
        // Without the lock, that is told first.
        const ResultCode first = renamed.SetupPaymentTemplate();
        // With the lock, both calls of SetupPaymentTemplate succeed. Without it, the first returns
        // noWriteLock and only the repeated call goes through, and it must then arrive at the
        // given template as well.
        EXPECT_EQ(first, isLocked ? Result::ok : ListResult::noWriteLock);
        EXPECT_EQ(renamed.SetupPaymentTemplate(), Result::ok);
        EXPECT_EQ(renamed.GetPaymentTemplate(), given);
        EXPECT_EQ(renamed.Save(), Result::ok);
        renamed.ReleaseAllLocks();
        EXPECT_EQ(TemplateOf(edited), given);
    }
    EXPECT_EQ(RepairPayItems() + RepairTemplates(), 0);
}

TEST_F(TemplateRepairTest, ATemplateThatAnotherUserHasJustMadeIsNotMadeAgain) {
    CCPayItem item(newRecNum, featurePlain);
    item.SetName("FUTA");
    item.SetPayItemType(PAYITEM_FEDERAL_TAX);
    item.SetSpecial(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    item.FixDiskRecord();
    const OtherUser ben(path);
    // The row goes in through ben's own connection, after the item has been filled in here. Setup
    // has to end at record 1 and not add a second template for US_940.
    EXPECT_OK(
        ben.database->Execute("INSERT INTO payment_templates (recnum, change, type, name,"
                              " rules_template) VALUES (1, 1, 1, 'US_940', 'US_940')"));
    EXPECT_EQ(item.SetupPaymentTemplate(), Result::ok);
    EXPECT_EQ(item.GetPaymentTemplate().GetRecNum(), 1);
}

// Unlike the city tax above whose template is named US_941, nothing but the damage speaks of tax
// rules here. The template must become user-defined again, with the stray US_941 wiped and its own
// schedule kept.
TEST_F(TemplateRepairTest, ATaxOfOtherTaxTablesKeepsATemplateOfItsOwn) {
    const int city = AddPaid("City", PAYITEM_OTHER_TAX);
    EXPECT_OK(Db().Execute("UPDATE payroll_items SET locality = 999"));
    // Two frequencies, two kinds of damage and two orders make eight rounds. Having no schedule is
    // a value to be kept as well, not a gap to be filled.
    for (const auto frequency : {LiabilityPayment::noSchedule, LiabilityPayment::weekly}) {
        for (const char* damage : {"type = 0", "rules_template = 'US_941'"}) {
            RepairInEitherOrder("UPDATE payment_templates SET user_frequency = " +
                                    std::to_string(frequency) + ", " + damage,
                                [=] {
                                    const CPaymentTemplate mended = TemplateOf(city);
                                    EXPECT_EQ(mended.GetPaymentTemplateType(), templateUserDefined);
                                    EXPECT_STREQ(mended.GetRulesPaymentTemplateID(), "");
                                    EXPECT_EQ(mended.GetUserFrequencyType(), frequency);
                                });
        }
    }
    // Without one it couldn't be paid.
    Damage("UPDATE payroll_items SET payment_template_id = 0");
    // Number 0 names no template, so the repair has to give the item one, and the second round of
    // passes must be content with it.
    EXPECT_EQ(RepairPayItems(), 1);
    Reopen();
    EXPECT_EQ(RepairPayItems() + RepairTemplates(), 0);
    EXPECT_TRUE(TemplateOf(city).IsValid());
}

// The shared template is sound in itself, so the template pass finds nothing. The item pass finds
// that FUTA belongs to US_940 and moves it, while the city tax, which the tables don't know, stays
// with US_941.
TEST_F(TemplateRepairTest, NewTaxTablesLeaveATemplateToATaxThatOnlyOthersKnow) {
    const int futa = AddPaid("FUTA", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    const int city = AddPaid("City", PAYITEM_OTHER_TAX);
    // By former tables one template paid both.
    Damage(
        "UPDATE payment_templates SET name = 'US_941', rules_template = 'US_941' WHERE recnum = 1;"
        "UPDATE payroll_items SET payment_template_id = 1;"
        "UPDATE payroll_items SET locality = 999 WHERE recnum = " +
        std::to_string(city));
    EXPECT_EQ(RepairTemplates(), 0);
    EXPECT_EQ(RepairPayItems(), 1);
    Reopen();
    EXPECT_EQ(RepairPayItems() + RepairTemplates(), 0);
    EXPECT_STREQ(TemplateOf(city).GetRulesPaymentTemplateID(), "US_941");
    EXPECT_STREQ(TemplateOf(futa).GetRulesPaymentTemplateID(), "US_940");
}

// 8 is the stored number of the weekly schedule, as the check below shows. Each wrong type must be
// turned back into user-defined without resetting that number.
TEST_F(TemplateRepairTest, ATemplateThatLostItsTypeKeepsItsSchedule) {
    const int dues = AddPaid("Dues", PAYITEM_DEDUCTION);
    EXPECT_OK(Db().Execute("UPDATE payment_templates SET user_frequency = 8"));
    for (const char* type : {"0", "1", "3"}) {
        RepairInEitherOrder(std::string("UPDATE payment_templates SET type = ") + type, [=] {
            EXPECT_EQ(TemplateOf(dues).GetPaymentTemplateType(), templateUserDefined);
            EXPECT_EQ(TemplateOf(dues).GetUserFrequencyType(), LiabilityPayment::weekly);
        });
    }
}

// Medicare is moved to a template that names lost rules, although the right one still exists.
// Giving the old template the rules of its item would make a second one with the same rules, so
// the item has to go back instead.
TEST_F(TemplateRepairTest, NoTwoTemplatesGetTheSameRules) {
    EXPECT_OK(SetStartupPayItem(true));
    CCPayItem tax;
    tax.FindSpecialPayItem(SPECIAL_PAY_MEDICARE_COMPANY);
    const int right = tax.GetPaymentTemplate().GetRecNum();
    const CName agency = AddAgency("State");
    tax.SetTaxAuthority(agency);
    ASSERT_EQ(tax.Save(), Result::ok);
    CPaymentTemplate old(newRecNum, featurePlain);
    old.SetName("Old");
    old.SetPaymentTemplateType(templateUserDefined);
    ASSERT_EQ(old.Save(), Result::ok);
    const std::string recNum = std::to_string(old.GetRecNum());
    Damage("UPDATE payment_templates SET type = 1, rules_template = 'GONE' WHERE recnum = " +
           recNum + "; UPDATE payroll_items SET payment_template_id = " + recNum +
           " WHERE recnum = " + std::to_string(tax.GetRecNum()));
    // The order matters: the template pass meets the old template while Medicare still uses it,
    // which is when it could wrongly receive those rules.
    RepairTemplates();
    RepairPayItems();
    Reopen();
    EXPECT_EQ(TemplateOf(tax.GetRecNum()).GetRecNum(), right);
    // The agency was entered through the item before the damage. It must still be on the right
    // template after the item has been away.
    EXPECT_EQ(CPaymentTemplate(right, featurePlain).GetVendor(), agency);
    for (const int each : {right, old.GetRecNum()}) {
        CPaymentTemplate stored(each, featurePlain);
        stored.SetAgencyAccountNumber("5");
        // Storing a change in each of the two shows that neither stands in the way of the other
        // after the repair.
        EXPECT_EQ(stored.Save(), Result::ok) << each;
    }
}

// All templates are deleted, so the vendor and the account number can come back only from what the
// items themselves keep.
TEST_F(TemplateRepairTest, ARepairBringsBackTheTemplatesThatItemsHad) {
    const CName agency = AddAgency("State");
    const int items[] = {AddPaid("Dues", PAYITEM_DEDUCTION),
                         AddPaid("FUTA", PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_UNEMPLOYMENT)};
    for (const int recNum : items) {
        CCPayItem item(recNum, featurePlain);
        item.SetTaxAuthority(agency);
        item.SetStateID("12-345");
        ASSERT_EQ(item.Save(), Result::ok);
    }
    EdListTag *templates = GetPaymentTemplateListPtr(), *payItems = GetPayItemListPtr();
    for (const auto& [first, second] :
         {std::pair(templates, payItems), std::pair(payItems, templates)}) {
        Damage("DELETE FROM payment_templates");
        // One finding for each of the two items. The passes that follow must find nothing more,
        // whichever list comes first.
        EXPECT_EQ(EdListVerify(templates, false), 2);
        EXPECT_EQ(EdListVerify(first, true), 0);
        EXPECT_EQ(EdListVerify(second, false), 0);
        Reopen();
        for (const int recNum : items) {
            const CPaymentTemplate mended = TemplateOf(recNum);
            EXPECT_EQ(mended.GetVendor(), agency);
            EXPECT_STREQ(mended.GetAgencyAccountNumber(), "12-345");
            EXPECT_FALSE(mended.GetIsHidden());
        }
    }
}
