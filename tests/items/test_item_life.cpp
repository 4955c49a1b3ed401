// Where items come from and where they go: special ones, copies, barcodes; use, deletion, merges.
#include "lists/customfields/percent_complete.h"
#include "lists/items/el_ccategory.h"
#include "lists/items/el_item_fields.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/itempricemgr.h"
#include "lists/sites/el_citem_site.h"
#include "lists/sites/el_csite.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/el_cunit.h"
#include "platform/rollbook/list_window.h"
#include "tests/items/item_books.h"

namespace {

using namespace ItemResult;

// Creates, copies, looks up, deletes and merges item records, mostly without the form, and reads
// back what the file then holds. The small helpers reach data kept beside an item: barcodes,
// prices under a price level and quantities at a site. Where an action is refused, the tests check
// the reason given and often that nothing has changed; Break makes a chosen statement fail and
// Mend ends that. Answers to questions are queued in `person.clicks` before the call that asks
// them, and a question without an answer counts as a refusal.
class ItemLifeTest : public ItemBooksTest {
  protected:
    static int HolderOf(const char* barcode) {
        // Starts at -1 because 0 is a real answer, meaning that nobody has the barcode. A lookup
        // that leaves the number alone can then be told from one that finds no holder. Both
        // outcomes return ok.
        int recNum = -1;
        EXPECT_EQ(CItem().FindItemUsingBarCode(barcode, recNum), Result::ok);
        return recNum;
    }
    static BalType PriceUnder(int level, const CItem& item) {
        ItemPriceMgr prices(EL_PRICE_LEVEL);
        BalType price;
        // Loads the prices from the file, so the answer is what a merge or deletion has stored.
        prices.ReadFromDisk(item.GetRecNum());
        prices.Get(level, price);
        return price;
    }
    static void SetPrice(int level, const CItem& item, std::int64_t dollars) {
        // Writes the price at once; the item itself need not be saved.
        EXPECT_OK(
            ItemPriceMgr(EL_PRICE_LEVEL).ChangeOnDisk(item.GetRecNum(), level, Dollars(dollars)));
    }
    static void AddItemSite(const CItem& item, int site, std::int64_t transferred) {
        const std::unique_ptr<CItemSite> itemSite(CreateItemSiteFromIDs(item.GetRecNum(), site));
        itemSite->SetItemId(item.GetRecNum());
        itemSite->SetSiteId(site);
        // The quantity serves as a mark: after a merge it shows whether two records for one site
        // were added up or one was lost.
        itemSite->SetQntyOnPendingTransfers(Units(transferred));
        EXPECT_EQ(itemSite->Save(), Result::ok);
    }
};

TEST_F(ItemLifeTest, ASpecialItemIsMadeOnceUnderAFreeName) {
    CItem found;
    // specialFind only looks. It must not create the missing item, unlike the constructor used
    // below.
    EXPECT_EQ(found.FindSpecial(SPECIAL_ITEM_GROUP, specialFind), CItem::specialNotFound);
    // Both names are taken first. Each clash puts one more asterisk in front, so the special item
    // ends up as "**Reimb Group".
    AddItem("Reimb Group");
    AddItem("*Reimb Group");
    const CItem group(SPECIAL_ITEM_GROUP, featurePlain);
    EXPECT_STREQ(group.GetName(), "**Reimb Group");
    EXPECT_TRUE(group.GetType() == ITEM_GROUP && group.GetPrintSubs());
    // Asking a second time must find the same record and not make another.
    EXPECT_EQ(CItem(SPECIAL_ITEM_GROUP, featurePlain), group);
    EXPECT_EQ(CItem(SPECIAL_ITEM_SUBTOTAL, featurePlain).GetType(), ITEM_SUBTOTAL);
    EXPECT_EQ(CItem::GetMaxNumOfRecs(&group), 0);

    AddItem("Bolt", ITEM_SERVICE, [](CItem& item) {
        item.SetExternalIdent("taken");
        item.SetBarcode("12345");
    });
    // `takes` says whether the new item may take a barcode away from its present holder.
    const auto charge = [&](const char* ident, const char* barcode, bool takes = false) {
        return found.FindSpecial(SPECIAL_ITEM_FINANCE_CHARGE, specialCreate, ident, barcode, takes);
    };
    // The four refusals that follow must leave no half-made record, which the unchanged count
    // shows.
    const int count = GetItemListPtr()->GetFileCount();
    EXPECT_EQ(charge("taken", ""), CItem::specialIdentExists);
    EXPECT_EQ(charge("", "12345"), CItem::specialBarcodeInUse);
    EXPECT_EQ(charge("", "1"), CItem::specialBarcodeInvalid);
    // The prefix "OV:" marks barcodes that the program generates itself, so it is refused for one
    // given from outside.
    EXPECT_EQ(charge("", "OV:0300001"), CItem::specialBarcodeLooksGenerated);
    EXPECT_EQ(GetItemListPtr()->GetFileCount(), count);
    EXPECT_EQ(charge("free", "12345", true), CItem::specialCreated);
    EXPECT_EQ(HolderOf("12345"), found.GetRecNum());

    EXPECT_EQ(Change(found,
                     [&](CItem& item) {
                         item.SetApplyPostAccountModToExistingTxns(false);
                         item.SetPostAccnt(fees);
                         item.SetSalesPrice(Percent(18));
                     }),
              Result::ok);
    // The finance charge item and the preferences hold the same rate and account, so saving the
    // item has to update both.
    EXPECT_EQ(PrefGetPrefHandle()->GetFinChrgRate(), Percent(18));
    EXPECT_EQ(PrefGetPrefHandle()->GetFinChrgAccnt(), ElementRef(fees));
    // A special item is refused as the survivor of a merge, although it may be deleted, as the
    // next step shows.
    EXPECT_EQ(Merge(AddItem("Fee", ITEM_OTHER_CHARGE), found), nameOfSpecial);
    ASSERT_TRUE(found.DeleteElement());
    EXPECT_FALSE(found.IsSpecial(SPECIAL_ITEM_FINANCE_CHARGE));
    EXPECT_FALSE(HoldsLocks());
}

TEST_F(ItemLifeTest, TheNextAssetIsNotSoldBecauseTheLastOneWas) {
    CItem van(AddItem("Van", ITEM_FIXED_ASSET).GetRecNum(), featureSeparateEdit);
    van.SetIsItemSold(true);
    // The same object goes on to serve the next item. The sold flag of the van has to be dropped
    // here, or "Truck" would start out as sold.
    van.ClearForNext(0);
    Complete(van, "Truck", ITEM_FIXED_ASSET);
    EXPECT_EQ(van.Save(), Result::ok);
}

TEST_F(ItemLifeTest, ACopyHasNothingThatTellsItsOriginal) {
    const CItem bolt = AddStock("Bolt", 4, 20);
    ASSERT_EQ(Change(bolt,
                     [](CItem& item) {
                         item.SetSalesPrice(Dollars(7));
                         item.SetBarcode("12345");
                         item.SetExternalIdent("theirs");
                         item.SetHasAttachments(true);
                         item.InternalSetSpecial(SPECIAL_ITEM_GROUP);
                     }),
              Result::ok);
    // The prefix "DUP " takes 4 characters and a name has room for 31. A name of 27 characters
    // just fits with it: 27 + 4 is 31. Adding 4 to the pointer skips the prefix and gives the name
    // of the original.
    for (const char* name : {"DUP Bolt", "DUP A name of 27 characters...."}) {
        CItem original = std::strcmp(name + 4, "Bolt") == 0 ? bolt : AddItem(name + 4);
        EXPECT_TRUE(EdListDoDuplicate(original));
        WhatWasSaid();
        EXPECT_FALSE(EdListGetEditForms(GetItemListPtr()).at(0)->Click(buttonOK));
        // New records go to the end, so with nothing deleted the count is the record number of the
        // copy.
        const CItem copy(GetItemListPtr()->GetFileCount(), featurePlain);
        EXPECT_STREQ(copy.GetName(), name);
        EXPECT_EQ(copy.GetSalesPrice(), original.GetSalesPrice());
        // The original has 4 pieces worth 20 dollars. Copying them would make stock out of
        // nothing.
        EXPECT_TRUE(copy.GetQtyOnHand().IsZero() && copy.GetValOnHand().IsZero());
        EXPECT_FALSE(*copy.GetBarcode() || *copy.GetExternalIdent() || copy.GetHasAttachments() ||
                     copy.IsSpecialRecord());
    }
    // Two names that must stay as they are: one already starts with the prefix, and one of 28
    // characters would need 32 with it.
    for (const char* name : {"DUP Nut", "A name of 28 characters....."}) {
        CItem copy;
        copy.SetName(name);
        copy.DuplicateFinish(bolt);
        EXPECT_STREQ(copy.GetName(), name);
    }
}

TEST_F(ItemLifeTest, ATypedNameStartsAsItsParentOrItsViewSays) {
    // The spaces at the end must be gone from the name of the item.
    char name[] = "Typed   ";
    // Without a parent, the view in which the name was typed decides the type. Of these three
    // types, only the assembly also gets an inventory account.
    for (const auto& [view, type] :
         {std::pair{0, ITEM_SERVICE}, {3, ITEM_ASSEMBLY}, {18, ITEM_SALES_TAX}}) {
        CItem item;
        EXPECT_TRUE(item.SetupOrvaAdd(name, static_cast<short>(view), 0, nullptr));
        EXPECT_STREQ(item.GetName(), "Typed");
        EXPECT_EQ(item.GetType(), type);
        EXPECT_EQ(item.GetInvAccnt().IsValid(), type == ITEM_ASSEMBLY);
    }
    const CItem parent = AddItem("Old", ITEM_OTHER_CHARGE, [](CItem& item) {
        item.SetIsHidden(true);
        item.SetSalesTaxCode(CSalesTaxCode(1, featurePlain));
    });
    CItem part;
    // With a parent, the new item takes its type, tax code and hidden state from there and becomes
    // its subitem.
    part.SetupOrvaAdd(name, 1, ListData(static_cast<const CAbstractEdListElement*>(&parent)),
                      nullptr);
    EXPECT_TRUE(part.GetIsHidden() && part.GetIsSubItem() && part.GetType() == ITEM_OTHER_CHARGE);
    EXPECT_EQ(part.GetSalesTaxCode().GetRecNum(), 1);

    Prefer([](PrefsTag& preferences) { preferences.SetActivateCategories(true); });
    const CItem filed = AddItem("Filed", ITEM_SERVICE, [](CItem& i) { i.SetDefaultCategory(); });
    EXPECT_STREQ(filed.GetCategory().GetName(), "Uncategorized");
}

TEST_F(ItemLifeTest, ANameWithItsDescriptionKeepsToItsBuffer) {
    CItem item;
    item.SetName(std::string(31, 'n').c_str());
    item.SetLongDesc(std::string(4095, 'd').c_str());
    // Filled with 'x' so that a write beyond the limit can be seen.
    std::string buffer(CItem::descNameSize, 'x');
    item.GetDescName(showBoth, buffer.data(), 40);
    // Of the 40 places, the name takes 31, " (" takes 2, six letters of the description follow and
    // the closing zero is the last. The 'x' after it must be untouched. The length of 10 is given
    // because the expected text has a zero inside.
    EXPECT_EQ(buffer.substr(31, 10), std::string(" (dddddd\0x", 10));
    item.GetDescName(showBoth, buffer.data());
    // Without a limit everything fits: 31 + 4095 characters and 3 more for the space and the two
    // brackets.
    EXPECT_EQ(std::strlen(buffer.c_str()), 31u + 4095 + 3);
}

TEST_F(ItemLifeTest, ABarcodeStandsForOneItem) {
    Prefer([](PrefsTag& preferences) { preferences.SetBarcodesAreOn(true); });
    // The spaces around the barcode are not stored; it is found below as "12345".
    const CItem bolt = AddItem("Bolt", ITEM_SERVICE, [](CItem& i) { i.SetBarcode(" 12345 "); });
    CItem nut = AddItem("Nut");
    // With barcodes on, an item saved without one gets a generated one.
    const std::string generated = nut.GetBarcode();
    EXPECT_TRUE(generated.starts_with("OV:"));
    EXPECT_EQ(HolderOf(generated.c_str()), nut.GetRecNum());
    EXPECT_EQ(HolderOf("12345"), bolt.GetRecNum());
    int recNum = -1;
    // A barcode of nothing but spaces is answered with 1 instead of ok, so it is not mistaken for
    // a search without a find.
    EXPECT_EQ(nut.FindItemUsingBarCode("   ", recNum), 1);

    EXPECT_EQ(nut.ValidateBarcode("12*45"), barcodeInvalid);
    // An item may keep its own generated barcode, while the same text is refused for another item.
    EXPECT_EQ(nut.ValidateBarcode(generated.c_str()), Result::ok);
    EXPECT_EQ(Stored(bolt).ValidateBarcode(generated.c_str()), barcodeLooksGenerated);
    EXPECT_EQ(nut.SetBarcode("12345"), barcodeInUse);
    // No answer is queued yet, so the question is asked and counts as refused. With "&Yes" the
    // same call succeeds, and only then does SetBarcode accept the barcode of "Bolt".
    EXPECT_EQ(nut.ValidateBarcodeForUI("12345"), Result::fail);
    EXPECT_NE(LastMessage().find("in use in 'Bolt'"), std::string::npos);
    person.clicks = {"&Yes"};
    EXPECT_EQ(nut.ValidateBarcodeForUI("12345"), Result::ok);
    EXPECT_EQ(nut.SetBarcode("12345"), Result::ok);
    ASSERT_EQ(nut.Save(), Result::ok);
    // Makes the checks that follow depend on what the file holds. The barcode has moved to "Nut",
    // the generated one is free, and "Bolt" has none left.
    Reopen();
    EXPECT_EQ(HolderOf("12345"), nut.GetRecNum());
    EXPECT_EQ(HolderOf(generated.c_str()), 0);
    EXPECT_STREQ(Stored(bolt).GetBarcode(), "");
    ASSERT_TRUE(Stored(nut).DeleteElement());
    EXPECT_EQ(HolderOf("12345"), 0);
}

TEST_F(ItemLifeTest, ASecondTryTakesNobodysGeneratedBarcode) {
    Prefer([](PrefsTag& preferences) { preferences.SetBarcodesAreOn(true); });
    CItem late(0, featurePlain);
    Complete(late, "Late", ITEM_SERVICE);
    // Makes the first save fail when its barcode is to be stored. "Early" is then saved in between
    // and gets a generated barcode. If the second try reused one made for the failed save, two
    // items could claim the same.
    Break("INSERT ON barcodes");
    EXPECT_EQ(late.Save(), Result::fail);
    Mend();
    const CItem early = AddItem("Early");
    const std::string barcode = early.GetBarcode();
    ASSERT_EQ(late.Save(), Result::ok);
    EXPECT_EQ(HolderOf(barcode.c_str()), early.GetRecNum());
    EXPECT_EQ(HolderOf(late.GetBarcode()), late.GetRecNum());
}

TEST_F(ItemLifeTest, AnItemInUseSaysWhyAndStays) {
    const CItem sold = AddItem("Sold"), memorized = AddItem("Memorized"),
                member = AddItem("Member"), component = AddItem("Component"),
                usual = AddItem("Usual", ITEM_SALES_TAX), local = AddItem("Local", ITEM_SALES_TAX);
    Enter(TVIEW_INVOICE, sold, sales);
    // The last argument makes the transaction a memorized one.
    Enter(TVIEW_INVOICE, memorized, sales, true);
    AddItem("Kit", ITEM_GROUP, [&](CItem& item) { SetLines(item, {member}); });
    CItem bike = AddItem("Bike", ITEM_ASSEMBLY, [&](CItem& item) { SetLines(item, {component}); });
    Prefer([&](PrefsTag& preferences) { preferences.SetDefaultTaxItem(usual); });
    CName kim = AddName(NAME_CUSTOMER, "Kim");
    kim.SetTaxItem(local);
    ASSERT_EQ(kim.Save(), Result::ok);
    // Pairs each item with words from the message that names its use: a transaction, a memorized
    // one, a group, an assembly, the preferences and a customer. The same reasons must also stop
    // the deletion.
    for (const auto& [used, words] : {std::pair{&sold, "transactions use it"},
                                      {&memorized, "memorized"},
                                      {&member, "the group \"Kit\" has it"},
                                      {&component, "component of an assembly"},
                                      {&usual, "most common sales tax"},
                                      {&local, "of a customer"}}) {
        CItem item = *used;
        EXPECT_TRUE(item.InUse(true));
        EXPECT_NE(LastMessage().find(words), std::string::npos) << LastMessage();
        EXPECT_FALSE(item.DeleteElement());
    }
    // A memorized transaction counts as use, but not as a target of the item.
    EXPECT_TRUE(memorized.UsedInTransaction() && !Stored(memorized).ElementHasTargets());
    // Dates are day, month, year. The invoice counts before 15 June but not before 14 June, so the
    // given day itself is excluded.
    EXPECT_TRUE(CItem::HasTargetsBeforeDate(sold, {15, 6, 2026}));
    EXPECT_FALSE(CItem::HasTargetsBeforeDate(sold, {14, 6, 2026}));
    // The message about use offers this button as the way out. Choosing it hides the item instead
    // of deleting it.
    person.clicks = {"Make &Inactive"};
    Stored(sold).InUse(true);
    EXPECT_TRUE(sold.GetIsHidden());
    ASSERT_TRUE(bike.DeleteElement());
    // Its only use was in "Bike", so deleting the assembly frees the component.
    EXPECT_FALSE(Stored(component).InUse(false));
}

TEST_F(ItemLifeTest, LinesThatCannotBeReadMayNameTheItem) {
    CItem work = AddItem("Work");
    // With the table renamed, the search for transactions fails. An item whose use cannot be
    // checked has to count as used, since deleting it might leave lines that name nothing.
    EXPECT_OK(Db().Execute("ALTER TABLE transaction_lines RENAME TO lost"));
    int logged = 0;
    const auto handler = Util::Ops::SetLogHandler([&](int, int, const std::string&) { ++logged; });
    EXPECT_TRUE(work.ElementHasTargets() && work.UsedInTransaction());
    EXPECT_FALSE(work.DeleteElement());
    // The handler refers to the local counter, so the former one has to be put back before the
    // test ends.
    Util::Ops::SetLogHandler(handler);
    EXPECT_GT(logged, 0);
}

TEST_F(ItemLifeTest, APersonIsAskedBeforeAMemberOrStockBecomesInactive) {
    CItem bolt = AddStock("Bolt", 4, 20);
    AddItem("Kit", ITEM_GROUP, [&](CItem& item) { SetLines(item, {bolt}); });
    // There are two questions, first about the group and then about the stock. Without an answer
    // it stops at the first, with one "&Yes" at the second, and only both answers let the item be
    // hidden.
    EXPECT_FALSE(bolt.CanHide());
    EXPECT_NE(LastMessage().find("\"Kit\""), std::string::npos);
    person.clicks = {"&Yes"};
    EXPECT_FALSE(bolt.CanHide());
    EXPECT_NE(LastMessage().find("on hand"), std::string::npos);
    person.clicks = {"&Yes", "Make &Inactive"};
    EXPECT_TRUE(bolt.CanHide());

    CItem work = AddItem("Work");
    EXPECT_TRUE(work.CanHide());
    // If the members cannot be read, nobody can say whether a group has the item, so hiding it is
    // refused even though it was allowed a moment ago.
    EXPECT_OK(Db().Execute("ALTER TABLE item_members RENAME TO lost"));
    EXPECT_FALSE(work.CanHide());
}

TEST_F(ItemLifeTest, WhatIsKeptBesideAnItemGoesWithIt) {
    CItem work = AddItem("Work");
    const CItem other = AddItem("Other");
    const int level = Add<CPriceLevel>("Trade"), site = Add<CSite>("Yard"), job = 7;
    SetPrice(level, work, 8);
    AddItemSite(work, site, 1);
    PercentCompleteMgr progress;
    progress.SetValue(job, work.GetRecNum(), Percent(40));
    // Both items share the record of one job. Deleting "Work" must take out its 40 percent and
    // leave the 60 of "Other".
    progress.SetValue(job, other.GetRecNum(), Percent(60));
    EXPECT_OK(progress.WriteRecord(job));
    ASSERT_TRUE(work.DeleteElement()) << CItem::LastFailure();
    EXPECT_FALSE(ItemPriceMgr::ItemHasPriceLevelData(work.GetRecNum()));
    EXPECT_EQ(GetItemSiteIDByItemAndSite(work.GetRecNum(), site), 0);
    EXPECT_TRUE(PercentCompleteMgr::GetPercentComplete(job, work.GetRecNum()).IsZero());
    EXPECT_EQ(PercentCompleteMgr::GetPercentComplete(job, other.GetRecNum()), Percent(60));
}

TEST_F(ItemLifeTest, AMergeMovesAllThatNamesTheItemOrNothing) {
    const CItem bolt = AddStock("Bolt", 4, 20), screw = AddStock("Screw", 6, 60);
    const CAccnt yard = Account(ACCNT_OTHER_CURRENT_ASSET, "Yard");
    ASSERT_EQ(Change(screw,
                     [&](CItem& item) {
                         // The survivor's accounts differ from those of "Bolt", so the merge has
                         // to move the lines to another account as well as to another item.
                         item.SetApplyPostAccountModToExistingTxns(true);
                         item.SetPostAccnt(fees);
                         item.SetInvAccnt(yard);
                     }),
              Result::ok);
    const int sold = Enter(TVIEW_INVOICE, bolt, sales),
              memorized = Enter(TVIEW_INVOICE, bolt, sales, true);
    const CItem kit = AddItem("Kit", ITEM_GROUP, [&](CItem&item) { SetLines(item, {bolt}); }),
                bike = AddItem("Bike", ITEM_ASSEMBLY, [&](CItem&item) { SetLines(item, {bolt}); });
    const int trade = Add<CPriceLevel>("Trade"), staff = Add<CPriceLevel>("Staff"),
              north = Add<CSite>("North"), south = Add<CSite>("South");
    // Under "Trade" both items have a price, and the survivor keeps its own 3. Under "Staff" only
    // "Bolt" has one, so its 2 moves over.
    SetPrice(trade, bolt, 1);
    SetPrice(staff, bolt, 2);
    SetPrice(trade, screw, 3);
    Prefer([](PrefsTag& preferences) { preferences.SetMultiSite(true); });
    // At "North" both have a record, and the quantities must be added: 1 + 10 is 11. At "South"
    // only "Bolt" has one, which passes to the survivor with its 2.
    AddItemSite(bolt, north, 1);
    AddItemSite(bolt, south, 2);
    AddItemSite(screw, north, 10);

    // Late in the merge, and when the stock is added up at its very end.
    for (const char* statement :
         {"INSERT ON item_members", "UPDATE OF quantity_on_hand ON items"}) {
        Break(statement);
        EXPECT_EQ(Merge(bolt, screw), Result::fail) << statement;
        Mend();
        // After a failure everything must stand as before: the item, its lines, their account and
        // the locks. Only then can the same merge be tried again below.
        EXPECT_FALSE(bolt.IsGone());
        EXPECT_EQ(Line(sold).GetItem(), ElementRef(bolt));
        EXPECT_EQ(AccountOfLine(sold), sales.GetRecNum());
        EXPECT_FALSE(HoldsLocks());
    }

    ASSERT_EQ(Merge(bolt, screw), Result::ok) << CItem::LastFailure();
    EXPECT_TRUE(bolt.IsGone());
    for (const int line : {sold, memorized}) {
        EXPECT_EQ(Line(line).GetItem(), ElementRef(screw));
        EXPECT_EQ(AccountOfLine(line), fees.GetRecNum());
    }
    EXPECT_EQ(Stored(kit).GetSubItem(0), screw);
    EXPECT_EQ(Stored(bike).GetComponentItem(0), screw);
    // The stocks are added and the one piece sold is taken off: 4 + 6 - 1 is 9. The memorized
    // invoice does not count.
    EXPECT_EQ(screw.GetQtyOnHand(), Units(9));
    EXPECT_EQ(screw.GetValOnHand(), Dollars(80));
    // The whole value, 20 + 60, has to stand in the survivor's inventory account.
    EXPECT_EQ(Balance(yard.GetRecNum()), 80);
    EXPECT_EQ(PriceUnder(trade, screw), Dollars(3));
    EXPECT_EQ(PriceUnder(staff, screw), Dollars(2));
    EXPECT_FALSE(ItemPriceMgr::ItemHasPriceLevelData(bolt.GetRecNum()));
    for (const auto& [site, transferred] : {std::pair{north, 11}, {south, 2}}) {
        const CItemSite itemSite(GetItemSiteIDByItemAndSite(screw.GetRecNum(), site), featurePlain);
        EXPECT_EQ(itemSite.GetQntyOnPendingTransfers(), Units(transferred));
    }
    EXPECT_FALSE(HoldsLocks());
    Audit();
}

TEST_F(ItemLifeTest, AMergePostsSalesAndPurchasesAsTheSurvivorDoes) {
    const CAccnt parts = Account(ACCNT_EXPENSE, "Parts");
    const auto resold = [](const CAccnt& income, const CAccnt& cost) {
        // The returned function refers to the accounts and does not copy them, so they must
        // outlive it. They do here, as they belong to the fixture or to this test.
        return [&](CItem& item) {
            item.SetIsPassedThru(true);
            item.SetPostAccnt(income);
            item.SetCogsAccnt(cost);
        };
    };
    const auto toBank = [&](CItem& item) {
        item.SetDepositType(DEPOSIT_TO_ACCOUNT);
        item.SetPostAccnt(bank);
    };
    // A row gives the two items, the account that the old lines use, and the accounts expected
    // after the merge for an invoice line and a bill line. Where the survivor has a single
    // account, both sides go there; where it has two, they part. In the first row both move from
    // sales to fees, in the last one invoices go to fees and bills to parts.
    const struct {
        CItem source, survivor;
        const CAccnt &account, &income, &cost;
    } merges[] = {
        {AddItem("Help"), AddItem("Work", ITEM_SERVICE, [&](CItem& i) { i.SetPostAccnt(fees); }),
         sales, fees, fees},
        // One account has had both sides, which the survivor keeps apart.
        {AddItem("Rent", ITEM_SERVICE, resold(supplies, supplies)),
         AddItem("Hire", ITEM_SERVICE, resold(fees, parts)), supplies, fees, parts},
        // Money stays where it was deposited.
        {AddItem("Cash", ITEM_PAYMENT, toBank), AddItem("Check", ITEM_PAYMENT), bank, bank, bank},
        {AddItem("Loan"), AddItem("Lease", ITEM_SERVICE, resold(fees, parts)), sales, fees, parts},
    };
    for (const auto& [source, survivor, account, income, cost] : merges) {
        int sold[2], bought[2];
        for (const bool isMemorized : {false, true}) {
            // The flag doubles as index: 0 for the ordinary transaction, 1 for the memorized one.
            sold[isMemorized] = Enter(TVIEW_INVOICE, source, account, isMemorized);
            bought[isMemorized] = Enter(TVIEW_BILL, source, account, isMemorized);
        }
        ASSERT_EQ(Merge(source, survivor), Result::ok) << CItem::LastFailure();
        for (const bool isMemorized : {false, true}) {
            EXPECT_EQ(AccountOfLine(sold[isMemorized]), income.GetRecNum()) << isMemorized;
            EXPECT_EQ(AccountOfLine(bought[isMemorized]), cost.GetRecNum()) << isMemorized;
        }
    }
    Audit();
}

TEST_F(ItemLifeTest, AMergeThatTakesTheComponentsOfABuildNeedsAYes) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY), screw = AddItem("Screw", ITEM_INVENTORY);
    // One screw is bought and one is used up in a build, while one bolt is sold. Together the
    // items have bought one and need two, so after the merge the build lacks its component.
    Enter(TVIEW_BILL, screw, screw.GetInvAccnt());
    const int sold = Enter(TVIEW_INVOICE, bolt, sales),
              built = Enter(TVIEW_BUILDASSEMBLY, screw, screw.GetInvAccnt());
    person.clicks = {"&No"};
    EXPECT_EQ(Merge(bolt, screw), Result::fail);
    // The "&No" must leave the sale with the old item and the build complete.
    EXPECT_EQ(Line(sold).GetItem(), ElementRef(bolt));
    EXPECT_FALSE(Line(built).GetMaster().GetPending());
    person.clicks = {"&Yes"};
    EXPECT_EQ(Merge(bolt, screw), Result::ok) << CItem::LastFailure();
    EXPECT_TRUE(Line(built).GetMaster().GetPending());
    // A pending build takes no stock, so the one bought and the one sold leave nothing.
    EXPECT_TRUE(screw.GetQtyOnHand().IsZero());
    EXPECT_FALSE(HoldsLocks());
}

TEST_F(ItemLifeTest, ABuildHasWhatWasBoughtOnItsDay) {
    const CItem board = AddItem("Board", ITEM_INVENTORY);
    const auto build = [&] { return Enter(TVIEW_BUILDASSEMBLY, board, board.GetInvAccnt()); };
    // Entered before the bill, yet the build counts as covered by it. The invoice then takes more
    // than is left, but that must not make the finished build pending.
    const int built = build();
    Enter(TVIEW_BILL, board, board.GetInvAccnt());
    Enter(TVIEW_INVOICE, board, sales);  // more than was left
    // No answer is queued, so the merge has to succeed without a refused question.
    EXPECT_EQ(Merge(AddItem("Plank", ITEM_INVENTORY), board), Result::ok) << CItem::LastFailure();
    EXPECT_FALSE(Line(built).GetMaster().GetPending());
    // A second build finds nothing left of the one piece bought. Now the merge needs the "&Yes",
    // and only this later build becomes pending.
    const int tooMany = build();
    person.clicks = {"&Yes"};
    EXPECT_EQ(Merge(AddItem("Beam", ITEM_INVENTORY), board), Result::ok) << CItem::LastFailure();
    EXPECT_FALSE(Line(built).GetMaster().GetPending());
    EXPECT_TRUE(Line(tooMany).GetMaster().GetPending());
}

TEST_F(ItemLifeTest, AssembliesAtAllHeightsFollowTheCostOfTheSurvivor) {
    const auto part = [&](const char* name, int cost) {
        return AddItem(name, ITEM_INVENTORY, [=](CItem& item) { item.SetUnitCost(Dollars(cost)); });
    };
    const auto assembly = [&](const char* name, const CItem& component) {
        return AddItem(name, ITEM_ASSEMBLY, [&](CItem& item) {
            item.SetPrefCostOverride(assemblyCostOfComponents);
            SetLines(item, {component});
        });
    };
    // The wheel contains the bolt and the bike contains the wheel. When the bolt at 2 gives way to
    // the screw at 3, the new cost must climb both steps, not just the first.
    const CItem bolt = part("Bolt", 2), screw = part("Screw", 3), wheel = assembly("Wheel", bolt),
                bike = assembly("Bike", wheel);
    ASSERT_EQ(Merge(bolt, screw), Result::ok) << CItem::LastFailure();
    EXPECT_EQ(Stored(wheel).GetUnitCost(), Dollars(3));
    EXPECT_EQ(Stored(bike).GetUnitCost(), Dollars(3));
    EXPECT_FALSE(HoldsLocks());
}

TEST_F(ItemLifeTest, AMergedTaxIsInAGroupOnce) {
    const CItem city = AddItem("City", ITEM_SALES_TAX), town = AddItem("Town", ITEM_SALES_TAX);
    const CItem both = AddItem("Both", ITEM_SALES_TAX_GROUP, [&](CItem& item) {
        SetLines(item, {city, town});
    });
    // The tax is named in three places: in the group, in the preferences and by a customer. The
    // merge has to redirect all three.
    Prefer([&](PrefsTag& preferences) { preferences.SetDefaultTaxItem(city); });
    CName kim = AddName(NAME_CUSTOMER, "Kim");
    kim.SetTaxItem(city);
    ASSERT_EQ(kim.Save(), Result::ok);
    ASSERT_EQ(Merge(city, town), Result::ok) << CItem::LastFailure();
    // Replacing "City" by "Town" would list "Town" twice, so the double line has to go. The
    // group's rate is therefore 5 percent, that of one tax, and not 10.
    EXPECT_EQ(Stored(both).GetSubCount(), 1);
    EXPECT_EQ(Stored(both).GetSubItem(0), town);
    EXPECT_EQ(both.GetSalesPrice(), Percent(5));
    EXPECT_EQ(PrefGetPrefHandle()->GetDefaultTaxItem(), ElementRef(town));
    EXPECT_EQ(kim.GetTaxItem(), town);
}

TEST_F(ItemLifeTest, SomeItemsAreNotMerged) {
    const auto pair = [&](ItemTypeType type, const Fill& differ = {}) {
        // Kept between calls so that each pair gets fresh names, such as "1a" and "1b". `differ`
        // changes only the first item of a pair.
        static int made = 0;
        const std::string name = std::to_string(++made);
        return std::pair{AddItem((name + "a").c_str(), type, differ),
                         AddItem((name + "b").c_str(), type)};
    };
    const auto merge = [](const auto& items) { return Merge(items.first, items.second); };
    // Asks whether the merge would be allowed without doing it, so the same pair can be asked
    // again after a preference has changed.
    const auto reason = [](auto items) {
        long code = 0;
        return items.first.CanMerge(items.second, code) == mergeRefused ? code : Result::ok;
    };
    EXPECT_EQ(Merge(AddItem("Work"), AddItem("Bolt", ITEM_NON_INVENTORY)), nameOfOtherType);
    EXPECT_EQ(merge(pair(ITEM_ASSEMBLY)), nameOfOtherAssembly);
    EXPECT_EQ(merge(pair(ITEM_FIXED_ASSET)), assetNameExists);
    const auto countedIn = [&](const char* name, const char* unit, const char* abbreviation) {
        CUnit set;
        EXPECT_EQ(CUnit::CreateUnitSetSimple(set, unit, abbreviation, UOM_CREATE_VISIBLE),
                  Result::ok);
        return AddItem(name, ITEM_INVENTORY, [&](CItem& item) { item.SetUnitSet(set); });
    };
    // The units foot and metre cannot be turned into each other, so the quantities would lose
    // their meaning.
    const CItem feet = countedIn("Oak, old", "foot", "ft"), metres = countedIn("Oak", "metre", "m");
    EXPECT_EQ(Merge(feet, metres), mergeOfOtherUnits);
    // "Foot" and "foot" count as the same unit; neither the capital nor the other abbreviation
    // matters. An item without a unit set may join one that has a set.
    EXPECT_EQ(Merge(countedIn("Teak", "Foot", "'"), feet), Result::ok);
    EXPECT_EQ(Merge(AddItem("Fir", ITEM_INVENTORY), metres), Result::ok);
    const auto parts = pair(ITEM_INVENTORY);
    Enter(TVIEW_INVOICE, parts.first, sales);
    // The invoice lies before this date, so the merge would have to change history that has been
    // condensed.
    Prefer([](PrefsTag& preferences) { preferences.SetLatestInvCondenseDate({15, 6, 2026}); });
    EXPECT_EQ(merge(parts), mergeOfCondensed);

    const auto groups = pair(ITEM_SALES_TAX_GROUP),
               rates = pair(ITEM_SALES_TAX, [](CItem&item) { item.SetSalesPrice(Percent(6)); }),
               sides = pair(ITEM_SALES_TAX, [](CItem&item) { item.SetIsUsedOnPurchTrans(true); }),
               codes = pair(ITEM_SERVICE, [](CItem&item) {
                   item.SetPurchTaxCode(CSalesTaxCode(2, featurePlain));
               });
    // Different rates are no obstacle yet. With the extended tax model switched on, the same pair
    // is refused.
    EXPECT_EQ(reason(rates), Result::ok);
    Prefer([](PrefsTag& preferences) { preferences.SetExtendedTaxModel(true); });
    EXPECT_EQ(reason(groups), mergeOfTaxGroup);
    EXPECT_EQ(reason(rates), mergeOfOtherTaxSettings);
    EXPECT_EQ(reason(sides), mergeOfOtherTaxSide);
    EXPECT_EQ(reason(codes), mergeOfOtherTaxSettings);
}

TEST_F(ItemLifeTest, AServedProgramMergesWithoutAQuestion) {
    CItem first = AddItem("First"), second = AddItem("Second");
    const CItem survivor = AddItem("Survivor");
    // Outside server mode the call returns ok but merges nothing, so the item is still there.
    EXPECT_EQ(first.MergeAndSave(survivor), Result::ok);
    EXPECT_FALSE(first.IsGone());
    SetServerMode(true);
    // The caller takes the write locks for both ways of merging and releases them itself at the
    // end, even though the items are gone by then.
    for (CItem* item : {&first, &second}) ASSERT_TRUE(item->AcquireWriteLock());
    EXPECT_EQ(first.MergeAndSave(survivor), Result::ok);
    // The other way to merge: saving under the name of the survivor. The answer is set beforehand,
    // because no person is there to be asked.
    second.GetEdListConfirm()->SetDefaultMerge(confirmYes);
    second.SetName("Survivor");
    EXPECT_EQ(second.Save(), Result::ok);
    for (CItem* item : {&first, &second}) {
        EXPECT_TRUE(item->IsGone());
        item->ReleaseWriteLock();
    }
    EXPECT_TRUE(person.messages.empty());
}

TEST_F(ItemLifeTest, WindowsReachTheApplicationsCommands) {
    const CommandWatch attachments("ovw:el_attachment"), edits("ovw:edit_item");
    CItem work = AddItem("Work");
    // Two of these share the number 46. Only the second value, price levels, tells a price column
    // from the one for attachments, so comparing the number alone would open attachments from a
    // price.
    FOListColIdType name{3}, priceUnderLevel{46, ItemField::priceLevels}, column{46};
    for (FOListColIdType* other : {&name, &priceUnderLevel}) {
        EXPECT_EQ(work.DoubleClick(nullptr, other), 0);
    }
    EXPECT_EQ(work.DoubleClick(nullptr, &column), -1);
    EXPECT_EQ(attachments.GetCalls(),
              std::vector<std::string>{"ListType=Items&Src=Column&RecordNumber=1"});
    CItem kit;
    // Without an item there is a message and no command. The single call expected at the end shows
    // that only the second try reached the edit window.
    kit.EditSubItem(nullptr);
    EXPECT_NE(LastMessage(), "");
    kit.EditSubItem(&work);
    EXPECT_EQ(edits.GetCalls(), std::vector<std::string>{"RecordNumber=1&Modal=1"});
}

}  // namespace
