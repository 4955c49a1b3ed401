// Sales tax codes: their rules, and the tax items that they have under the extended tax model.
#include "lists/items/tax_items.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/verify.h"
#include "platform/toolbench/bit_map.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

// Checks sales tax codes from creation through editing, merging, menus, forms and report criteria,
// mostly by saving records and then loading fresh objects by record number to see what was really
// stored. The helpers save one code, item or group and hand back its record number, which the
// tests use to link records together. The extended tax model is a shared preference that several
// tests switch on or off. It decides whether codes take tax items and whether a vendor counts as a
// user of a code. Reopen() is called where a result has to survive in the company file and not
// just in memory.
class SalesTaxCodeTest : public ListTest {
  protected:
    // The codes of a new company.
    static constexpr int tax = 1, non = 2;

    // Record number 0 starts a new code, so the number is read only after Save. The check is an
    // EXPECT because a gtest ASSERT can't be used in a function that returns a value.
    static int AddCode(const char* name, bool taxable) {
        CSalesTaxCode code(0, featurePlain);
        code.SetCode(name);
        code.SetIsTaxable(taxable, CBFunctor0());
        EXPECT_EQ(code.Save(), Result::ok) << name;
        return code.GetRecNum();
    }
    // The rate travels as the sales price. A percentage such as anyRate makes a usable tax item,
    // while a plain amount is refused later as notPercentage.
    static int AddItem(const char* name, ItemTypeType type, bool forPurchases,
                       const BalType& rate) {
        CItem item(0, featurePlain);
        item.SetName(name, CBFunctor0());
        item.SetType(type, CBFunctor0());
        item.SetIsUsedOnPurchTrans(forPurchases, CBFunctor0());
        item.SetSalesPrice(rate, CBFunctor0());
        EXPECT_TRUE(item.WriteToDisk()) << name;
        return item.GetRecNum();
    }
    // The item is first stored as an ordinary record to get its number, then loaded by that
    // number, turned into a group and written again.
    static int AddGroup(const char* name, int member) {
        CItem group(AddItem(name, ITEM_SALES_TAX_GROUP, false, anyRate), featurePlain);
        group.SetIsGroup(true);
        // Only slot 3 of the four gets a member. A check that looked at the first slot alone would
        // find nothing and misjudge the group.
        group.SetSubCount(4);
        group.SetSubItem(3, CItem(member, featurePlain));
        EXPECT_TRUE(group.WriteToDisk());
        return group.GetRecNum();
    }
    // The functions above can use this before its declaration because member function bodies see
    // the complete class.
    static constexpr BalType anyRate = BalType_HUNDRED_PCT;
};

TEST_F(SalesTaxCodeTest, ANewCompanyHasItsTwoDefaults) {
    failedChecks.Expect("elView.GetTotal() == 0");
    // The names come in alphabetical order, not by record number: Non is 2 and Tax is 1.
    EXPECT_EQ(Names(GetSalesTaxCodeListPtr()), "Non Tax");
    char text[64];
    CSalesTaxCode(tax, featurePlain).GetDescName(showBoth, text);
    EXPECT_STREQ(text, "Tax (Taxable Sales)");
    EXPECT_EQ(CSalesTaxCode(tax, featurePlain).GetView(), CSalesTaxCode::taxableCodes);
    EXPECT_EQ(CSalesTaxCode(non, featurePlain).GetView(), CSalesTaxCode::nonTaxableCodes);
    EXPECT_EQ(PrefGetPrefHandleRef()->GetDefaultTaxableCode().GetRecNum(), tax);
    EXPECT_EQ(PrefGetPrefHandleRef()->GetDefaultNontaxableCode().GetRecNum(), non);
    Reopen();
    EXPECT_EQ(PrefGetPrefHandleRef()->GetDefaultNontaxableCode().GetRecNum(), non);
    // With the defaults present, a second attempt must report false and add nothing, so the total
    // stays at 2.
    EXPECT_FALSE(CreateDefaultSalesTaxCodes());
    EXPECT_EQ(GetSalesTaxCodeListPtr()->GetTotUsed(), 2);
}

TEST_F(SalesTaxCodeTest, TextsAreCutToTheirWidth) {
    CSalesTaxCode code(0, featurePlain);
    code.SetCode("Exempt");
    // A code keeps four characters, so the six of "Exempt" end as "Exem" without an error.
    EXPECT_STREQ(code.GetName(), "Exem");
    char typed[] = "EU   ";
    code.SetupOrvaAdd(typed, 0, 0, nullptr);
    // Trailing blanks are dropped: five typed characters leave a name of two.
    EXPECT_STREQ(code.GetName(), "EU");
    char text[64];
    code.GetDescName(showDescription, text);
    EXPECT_STREQ(text, "EU") << "there is no description";
}

TEST_F(SalesTaxCodeTest, RefusesWhatWouldChangeBooks) {
    const int used = AddCode("Use", true), unused = AddCode("Fre", true);
    const int resting = AddCode("Old", true);
    AllowItemsWithoutAccounts();
    CItem item(0, featurePlain);
    item.SetName("Nails", CBFunctor0());
    // Only the purchase side of the item is given this code, and that is enough to make it count
    // as in use below.
    item.SetPurchTaxCode(CSalesTaxCode(used, featurePlain), CBFunctor0());
    ASSERT_EQ(item.Save(), Result::ok);
    CSalesTaxCode inactive(resting, featurePlain);
    ASSERT_TRUE(EdListChangeActiveStatus(0, &inactive, 0, setInactive));

    // Each row is one attempted edit, where code 0 means a new one. "tax" clashes with "Tax", so
    // names are compared without regard to case. Giving an existing code the name of another asks
    // for a merge: Tax into "Non" fails because the kinds differ, and Tax into "Old" because a
    // default may not end up inactive. A code in use may be hidden but not made nontaxable, while
    // the unused one may change both its kind and its name.
    const struct {
        int code;
        const char* name;
        bool taxable, hidden;
        ResultCode result;
    } cases[] = {
        {0, "", false, false, ListResult::nameEmpty},
        {0, "tax", true, false, ListResult::nameExists},
        {tax, "Non", true, false, TaxCodeResult::otherKind},
        {tax, "Old", true, false, TaxCodeResult::defaultToInactive},
        {non, "Non", false, true, TaxCodeResult::defaultInactive},
        {used, "Use", false, false, TaxCodeResult::inUse},
        {tax, "Tax", false, false, TaxCodeResult::inUse},
        {used, "Use", true, true, Result::ok},
        {unused, "Fre", false, false, Result::ok},
        {unused, " Fri", false, false, Result::ok},
    };
    // The rows run in order on the same company, and successful ones stay saved. The last row
    // therefore renames a code that the row before has already made nontaxable.
    for (const auto& c : cases) {
        CSalesTaxCode code(c.code, featureSeparateEdit);
        code.SetCode(c.name);
        code.SetIsTaxable(c.taxable, CBFunctor0());
        const ResultCode hidden = code.SetIsHidden(c.hidden, CBFunctor0());
        // Hiding can be refused by the setter itself, and then Save isn't called. The result of
        // SetIsTaxable is ignored, so a forbidden change of kind has to be reported by Save.
        EXPECT_EQ(Result::Failed(hidden) ? hidden : code.Save(), c.result) << c.code << c.name;
        char text[256] = "";
        Util::TString help;
        short focus = 0;
        if (Result::Failed(c.result)) {
            EXPECT_TRUE(code.GetErrorStringForResult(c.result, text, help, focus)) << c.name;
            EXPECT_NE(text[0], 0) << c.name;
            // Whatever the reason for the refusal, the focus goes to 2101, the field in which the
            // form takes the name.
            EXPECT_EQ(focus, 2101) << c.name;
        }
    }
    // The leading blank of " Fri" was dropped as well.
    EXPECT_STREQ(CSalesTaxCode(unused, featurePlain).GetName(), "Fri");
}

TEST_F(SalesTaxCodeTest, LostCodesAreTaxableAgainAtLeastWhenPeopleSaySo) {
    const int out = AddCode("Out", true);
    AllowItemsWithoutAccounts();
    CItem item(0, featurePlain);
    item.SetName("Nails");
    // The saved item holds on to the number of this code after the row itself is deleted.
    item.SetSalesTaxCode(CSalesTaxCode(out, featurePlain));
    ASSERT_EQ(item.Save(), Result::ok);
    // Deleting by SQL goes around the list, so the company is reopened before the list is
    // verified.
    EXPECT_OK(Db().Execute("DELETE FROM sales_tax_codes"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetSalesTaxCodeListPtr(), true), 0);
    EXPECT_TRUE(CSalesTaxCode(tax, featurePlain).GetIsTaxable());
    EXPECT_FALSE(CSalesTaxCode(non, featurePlain).GetIsTaxable());
    CSalesTaxCode lost(out, featurePlain);
    // The item still refers to this code, yet making it taxable must be accepted. For a used code
    // it is the change to nontaxable that is refused.
    EXPECT_EQ(lost.SetIsTaxable(true), Result::ok);
    EXPECT_EQ(lost.Save(), Result::ok) << CSalesTaxCode::LastFailure();
}

TEST_F(SalesTaxCodeTest, KnowsWhatUsesACode) {
    // Asks the same object before and after the use is created. The first answer must be no, so a
    // later yes can come only from that use, and an answer remembered from the first call would
    // show up as a failure.
    const auto isUsedBy = [](const char* name, auto use) {
        CSalesTaxCode code(AddCode(name, true), featurePlain);
        EXPECT_FALSE(code.InUse(false)) << name;
        use(code);
        return code.InUse(false);
    };
    const auto name = [](NameTypeType type) {
        // The type is captured by copy because this inner function runs after the outer one has
        // returned.
        return [=](const CSalesTaxCode& code) {
            CName name(0, featurePlain);
            name.SetName(type == NAME_VENDOR ? "Vendor" : "Customer", CBFunctor0());
            name.SetType(type);
            // A vendor takes one only where purchases are taxed.
            PrefGetPrefHandleRef()->SetExtendedTaxModel(true);
            EXPECT_EQ(name.SetSalesTaxCode(code, CBFunctor0()), Result::ok);
            // Switched off again before the name is saved, so InUse is asked under the plain model
            // and the vendor's code doesn't count.
            PrefGetPrefHandleRef()->SetExtendedTaxModel(false);
            EXPECT_EQ(name.Save(), Result::ok);
        };
    };
    EXPECT_TRUE(isUsedBy("Cus", name(NAME_CUSTOMER)));
    EXPECT_FALSE(isUsedBy("Ven", name(NAME_VENDOR)));
    // isUsedBy returns only its answer, so the code is looked up again by name. Nothing about the
    // vendor changes here: the preference alone turns the answer from no to yes.
    CSalesTaxCode ofVendor(0, featurePlain);
    ASSERT_TRUE(ofVendor.StringToItem("Ven", searchExact, 0));
    PrefGetPrefHandleRef()->SetExtendedTaxModel(true);
    EXPECT_TRUE(ofVendor.InUse(false));
    PrefGetPrefHandleRef()->SetExtendedTaxModel(false);

    EXPECT_TRUE(isUsedBy("Hdr", [](const CSalesTaxCode& code) {
        MasterType invoice;
        invoice.SetSalesTaxCode(code);
        EXPECT_TRUE(invoice.Write());
    }));
    EXPECT_TRUE(isUsedBy("Lin", [](const CSalesTaxCode& code) {
        MasterType invoice;
        // The header gets no code and the transaction is only memorized, so this shows that a line
        // is enough and that memorized transactions count too.
        invoice.SetMemorized(true);
        EXPECT_TRUE(invoice.Write());
        TargType line;
        line.SetMaster(invoice);
        line.SetSalesTaxCode(code);
        EXPECT_NE(line.Write(), 0);
    }));
    // Without this table the search for uses can't be completed, and the answer must then be yes.
    // It comes last because the table isn't restored.
    EXPECT_OK(Db().Execute("DROP TABLE transaction_lines"));
    EXPECT_TRUE(CSalesTaxCode(AddCode("Any", true), featurePlain).InUse(false))
        << "a file that can't tell mustn't lose a code";
}

TEST_F(SalesTaxCodeTest, AMergedDefaultPassesItsPlaceOn) {
    const int other = AddCode("Oth", true);
    // Takes the merge path that a user would: rename Tax to a name that exists, save, and answer
    // Yes to the question. The code is loaded anew each time, so a failed attempt leaves no
    // changes in the object for the next one.
    const auto merge = [&] {
        CSalesTaxCode code(tax, featureSeparateEdit);
        code.SetCode("Oth");
        person.clicks = {"&Yes"};
        return code.Save();
    };
    const auto defaultCode = [] {
        return PrefGetPrefHandleRef()->GetDefaultTaxableCode().GetRecNum();
    };
    MasterType invoice;
    invoice.SetSalesTaxCode(CSalesTaxCode(tax, featurePlain));
    ASSERT_TRUE(invoice.Write());

    // What is written last fails, or is refused before anything is.
    EXPECT_OK(Db().Execute(
        "CREATE TRIGGER broken BEFORE UPDATE ON sales_tax_codes BEGIN SELECT RAISE(ABORT, 'full');"
        " END"));
    EXPECT_EQ(merge(), ListResult::fail);
    // The failure comes late in the merge, so a default that had already been moved must be put
    // back.
    EXPECT_EQ(defaultCode(), tax);
    EXPECT_OK(Db().Execute("DROP TRIGGER broken"));

    // Under the extended model Oth has a tax item and Tax has none, so the two can't be merged.
    // Once the model is off, the same merge goes through although Oth still has its item.
    PrefGetPrefHandleRef()->SetExtendedTaxModel(true);
    CSalesTaxCode taxed(other, featurePlain);
    taxed.SetSalesTaxItem(CItem(AddItem("Tax", ITEM_SALES_TAX, false, anyRate), featurePlain),
                          CBFunctor0());
    ASSERT_TRUE(taxed.WriteToDisk());
    EXPECT_EQ(merge(), TaxCodeResult::cannotMerge);
    PrefGetPrefHandleRef()->SetExtendedTaxModel(false);

    EXPECT_EQ(merge(), Result::ok);
    EXPECT_EQ(defaultCode(), other);
    EXPECT_EQ(Names(GetSalesTaxCodeListPtr()), "Non Oth");
    // The object in memory still holds the old code, so the invoice is read again to see that its
    // reference has moved.
    ASSERT_TRUE(invoice.Read(invoice.GetRecNum()));
    EXPECT_EQ(invoice.GetSalesTaxCode().GetRecNum(), other);
    Reopen();
    EXPECT_EQ(defaultCode(), other);
}

TEST_F(SalesTaxCodeTest, AMergeThatCannotReachTheTransactionsKeepsTheDefault) {
    CSalesTaxCode code(tax, featurePlain), other(AddCode("Oth", true), featurePlain);
    MasterType invoice;
    invoice.SetSalesTaxCode(code);
    ASSERT_TRUE(invoice.Write());
    // Each fault is a pair of statements, one to cause it and one to undo it. The first blocks
    // updates of transaction headers, the second takes away the table of their lines. In both
    // cases the invoice and the default must still have Tax afterwards.
    const struct {
        const char *breaking, *mending;
    } faults[] = {
        {"CREATE TRIGGER broken BEFORE UPDATE ON transactions BEGIN SELECT RAISE(ABORT, 'full');"
         " END",
         "DROP TRIGGER broken"},
        {"ALTER TABLE transaction_lines RENAME TO lost",
         "ALTER TABLE lost RENAME TO transaction_lines"},
    };
    for (const auto& fault : faults) {
        EXPECT_OK(Db().Execute(fault.breaking));
        EXPECT_FALSE(code.Merge(other)) << fault.breaking;
        EXPECT_OK(Db().Execute(fault.mending));
        EXPECT_TRUE(code.IsDefault()) << fault.breaking;
        ASSERT_TRUE(invoice.Read(invoice.GetRecNum()));
        EXPECT_EQ(invoice.GetSalesTaxCode().GetRecNum(), tax) << fault.breaking;
    }
    // The same two objects merge once the faults are gone, so the failed attempts left nothing
    // behind that gets in the way.
    EXPECT_TRUE(code.Merge(other));
    EXPECT_TRUE(other.IsDefault());
}

TEST_F(SalesTaxCodeTest, KeepsWideTimesAndCounts) {
    // More than 32 bits can hold, whose unsigned limit is 4294967295. The three values differ by
    // one so that mixed up fields would be noticed.
    constexpr std::int64_t wide = 5000000000;
    CSalesTaxCode code(tax, featureSeparateEdit);
    EXPECT_EQ(code.SetTimeStamp(wide), Result::ok);
    code.SetModTimeStamp(wide + 1);
    EXPECT_EQ(code.SetTransactionCount(wide + 2), Result::ok);
    EXPECT_EQ(code.GetTimeStamp(), wide);
    EXPECT_EQ(code.GetModTimeStamp(), wide + 1);
    EXPECT_EQ(code.GetTransactionCount(), wide + 2);
}

TEST_F(SalesTaxCodeTest, TheMenuOffersWhatTheApplicationCanDoAboutTaxes) {
    // Static because the member functions of a local class can't use the automatic variables of
    // the function around it.
    static std::string ran;
    struct Command : OVCommand {
        explicit Command(const std::string& run) : OVCommand(run.c_str(), "", ""), name(run) {}
        ResultCode Execute(CArguments&, OVCommandMap&) override {
            ran = name;
            return Result::ok;
        }
        const std::string name;
    };
    EdListWindow window(GetSalesTaxCodeListPtr(), 0, nullptr);
    window.Select(tax);
    for (const int id : {menuPrintElement, menuInvoice, menuSalesReceipt, menuCreditMemo,
                         menuPaySalesTax, menuAdjustSalesTax}) {
        const auto& items = window.GetMenu()->m_items;
        // Finds the menu entry by its command id. The text in its run member is the name under
        // which the command is then registered, which ties the menu to the command.
        const auto item = std::ranges::find(items, id, &MenuInfo::Item::command);
        ASSERT_NE(item, items.end()) << id;
        EXPECT_FALSE(window.DoCommand(id)) << "the application has no such command yet";
        OVCommands.Add(new Command(item->run));
        EXPECT_TRUE(window.DoCommand(id)) << id;
        EXPECT_EQ(ran, item->run);
        OVCommands.Remove(item->run);
    }
}

TEST_F(SalesTaxCodeTest, DefaultsStayActive) {
    EdListWindow* window = EdListPopup(GetSalesTaxCodeListPtr(), 0).CreateEdListPopup(tax, nullptr);
    EXPECT_FALSE(window->DoCommand(menuMakeInactive));
    EXPECT_NE(LastMessage().find("default"), std::string::npos);
    EXPECT_FALSE(CSalesTaxCode(tax, featurePlain).GetIsHidden());
    // The same command works for a code that isn't a default, so the refusal above was about the
    // default and not about the menu.
    window->m_selected = AddCode("Any", true);
    EXPECT_TRUE(window->DoCommand(menuMakeInactive));
}

TEST_F(SalesTaxCodeTest, TaxableCodesHaveFittingTaxItems) {
    PrefGetPrefHandleRef()->SetExtendedTaxModel(true);
    const int service = AddItem("Service", ITEM_SERVICE, false, anyRate);
    // An amount of 5, not a percentage.
    const int flat = AddItem("Flat", ITEM_SALES_TAX, false, BalCreate(BalType::positive, 5, 0));
    const int sales = AddItem("Sales", ITEM_SALES_TAX, false, anyRate);
    const int purchases = AddItem("Purchases", ITEM_SALES_TAX, true, anyRate);
    const int salesGroup = AddGroup("Sales Group", sales);
    const int purchaseGroup = AddGroup("Purchase Group", purchases);
    // A group is judged by its member: the sales group gets the same answers as the sales item,
    // and the purchase group the same as the purchase item.
    const struct {
        int item;
        ResultCode forSales, forPurchases;
    } cases[] = {
        {0, Result::ok, Result::ok},
        {service, TaxItemResult::notTaxItem, TaxItemResult::notTaxItem},
        {flat, TaxItemResult::notPercentage, TaxItemResult::notPercentage},
        {sales, Result::ok, TaxItemResult::notForPurchases},
        {purchases, TaxItemResult::forPurchases, Result::ok},
        {salesGroup, Result::ok, TaxItemResult::notForPurchases},
        {purchaseGroup, TaxItemResult::forPurchases, Result::ok},
    };
    CSalesTaxCode code(0, featurePlain);
    code.SetCode("GST");
    code.SetType(TAXCODE_TAXABLE);
    // Under the extended model a taxable code can't be saved until it has a tax item.
    EXPECT_EQ(code.Save(), TaxCodeResult::noItem);
    // All rows set the same code, and a refused item must leave the earlier one in place. The
    // sales side goes from none to Sales to Sales Group, and the last row is refused there. The
    // purchase side goes from none to Purchases to Purchase Group. These last accepted items are
    // what is expected after reopening.
    for (const auto& c : cases) {
        const CItem item(c.item, featurePlain);
        EXPECT_EQ(code.SetSalesTaxItem(item, CBFunctor0()), c.forSales) << item.GetName();
        EXPECT_EQ(code.SetPurchaseTaxItem(item, CBFunctor0()), c.forPurchases) << item.GetName();
    }
    EXPECT_EQ(code.Save(), Result::ok);
    EXPECT_OK(PrefsWriteAll());
    Reopen();
    CSalesTaxCode saved(code.GetRecNum(), featureSeparateEdit);
    EXPECT_EQ(saved.GetSalesTaxItem().GetRecNum(), salesGroup);
    EXPECT_EQ(saved.GetPurchaseTaxItem().GetRecNum(), purchaseGroup);

    saved.SetType(TAXCODE_NONTAXABLE);
    EXPECT_EQ(saved.SetSalesTaxItem(CItem(sales, featurePlain), CBFunctor0()),
              TaxCodeResult::itemOfNonTaxable);
    EXPECT_EQ(saved.Save(), Result::ok);
    // No call here clears the items. Making the code nontaxable and saving it must remove both.
    EXPECT_FALSE(saved.GetSalesTaxItem().IsValid());
    EXPECT_FALSE(saved.GetPurchaseTaxItem().IsValid());
}

TEST_F(SalesTaxCodeTest, TheFormFollowsTheTaxModel) {
    EdListTag* list = GetSalesTaxCodeListPtr();
    // The view passed in chooses the kind of the new code: taxableCodes opens the form with 2103,
    // the taxable choice, already set.
    FormWinTag* form = EdListDoEdit(list, CSalesTaxCode::taxableCodes, 0);
    EXPECT_FALSE(form->Find(2108)->shown);
    EXPECT_EQ(form->Find(2103)->value, FormValue(1));
    form->Enter(2101, "New");
    form->Click(buttonNext);
    EXPECT_EQ(form->Find(2103)->value, FormValue(1)) << "the next one is for the same view";
    // Next has already saved "New" and begun another code. That one is dropped here, so the list
    // gains a single name.
    FormWinClose(form, saveNothing, 0);
    EXPECT_EQ(Names(list), "New Non Tax");

    PrefGetPrefHandleRef()->SetExtendedTaxModel(true);
    const int sales = AddItem("Sales", ITEM_SALES_TAX, false, anyRate);
    const int purchases = AddItem("Purchases", ITEM_SALES_TAX, true, anyRate);
    AddItem("Service", ITEM_SERVICE, false, anyRate);
    form = EdListDoEdit(list, CSalesTaxCode::allCodes, 0);
    EXPECT_TRUE(form->Find(2108)->shown);
    // The item field is shown under this model but stays disabled until the code is made taxable
    // with 2103.
    EXPECT_FALSE(form->Find(2108)->enabled);
    EXPECT_EQ(form->Find(2104)->caption, "Exempt");
    form->Enter(2101, "GST");
    form->Click(2103);
    ASSERT_TRUE(form->Find(2108)->enabled);
    // Of the three items, only Sales is offered: Purchases is for the other side and Service is no
    // tax item.
    ASSERT_EQ(form->Find(2108)->GetChoices().entries.size(), 1);
    EXPECT_EQ(form->Find(2108)->GetChoices().entries[0].id, sales);
    EXPECT_EQ(form->Enter(2110, "Purchases"), Result::ok);
    // Only a purchase item was entered, which is enough for a taxable code to be saved.
    form->Click(buttonOK);
    CSalesTaxCode saved(0, featurePlain);
    ASSERT_TRUE(saved.StringToItem("GST", searchExact, 0));
    EXPECT_EQ(saved.GetPurchaseTaxItem().GetRecNum(), purchases);
}

TEST_F(SalesTaxCodeTest, ACodeThatMustStayTaxableKeepsItsItems) {
    PrefGetPrefHandleRef()->SetExtendedTaxModel(true);
    const int sales = AddItem("Sales", ITEM_SALES_TAX, false, anyRate);
    const int purchases = AddItem("Purchases", ITEM_SALES_TAX, true, anyRate);
    CSalesTaxCode code(tax, featurePlain);
    code.SetSalesTaxItem(CItem(sales, featurePlain), CBFunctor0());
    ASSERT_EQ(code.Save(), Result::ok);

    FormWinTag* form = EdListDoEdit(GetSalesTaxCodeListPtr(), CSalesTaxCode::allCodes, tax);
    EXPECT_EQ(form->Enter(2110, "Purchases"), Result::ok);
    form->Click(2104);
    // Tax is the default taxable code, so saving it as nontaxable is refused. Click answers true
    // while the form stays open, and the typed item must still be there for another try.
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(form->Find(2110)->GetText(), "Purchases");
    form->Click(2103);
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    // Going to nontaxable and back within the form must not have cost the code the sales item it
    // had before.
    EXPECT_EQ(CSalesTaxCode(tax, featurePlain).GetSalesTaxItem().GetRecNum(), sales);
    EXPECT_EQ(CSalesTaxCode(tax, featurePlain).GetPurchaseTaxItem().GetRecNum(), purchases);
}

TEST_F(SalesTaxCodeTest, ReportsSelectCodesByKind) {
    EdListTag* list = GetSalesTaxCodeListPtr();
    // Criteria up to 5 stand for kinds. A single code is its record number plus 5, so Tax is 6 and
    // Non is 7.
    constexpr int nonTaxable = 3, taxable = 4, none = 5, taxCode = tax + 5, nonCode = non + 5;
    // Combining two criteria gives 0 and the narrower one where they overlap, or 1 and code 0
    // where nothing can match both. Taxable (4) with Tax (6) gives 6 in either order, while
    // taxable with Non (7) gives 1.
    const struct {
        int a, b, result, both;
    } cases[] = {
        {taxable, taxable, 0, taxable},    {taxable, nonTaxable, 1, 0},
        {taxable, taxCode, 0, taxCode},    {taxCode, taxable, 0, taxCode},
        {taxable, nonCode, 1, 0},          {none, taxCode, 1, 0},
        {nonTaxable, nonCode, 0, nonCode}, {taxCode, nonCode, 1, 0},
    };
    const auto criterion = [](int code) { return EdListCritTag{code, 0, nullptr}; };
    for (const auto& c : cases) {
        const auto a = criterion(c.a), b = criterion(c.b);
        EdListCritTag both;
        EXPECT_EQ(list->Send(ELMSG_AND_CRITERIA, 0, &both, &a, &b), c.result) << c.a << " " << c.b;
        EXPECT_EQ(both.code, c.both) << c.a << " " << c.b;
    }
    // The bits are indexed by record number, so ten are plenty for codes 1 and 2. The caller frees
    // the map.
    OVBitMapTag* found = InitBitMap(10);
    const EdListCritTag allTaxable = criterion(taxable);
    list->Send(ELMSG_FILL_CRITERIA_BITS, 0, found, &allTaxable);
    EXPECT_TRUE(GetBitN(found, tax));
    EXPECT_FALSE(GetBitN(found, non));
    Util::GetMemoryManager().Free(found);
}
