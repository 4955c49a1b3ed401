// An item's stock is the sum of its lines, and its opening stock a transaction like any other.
#include <random>

#include "lists/items/el_citem_adjustments.h"
#include "lists/sites/item_inventory_site_info_row.h"
#include "lists/sites/itemsitedatamgr.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/stock_checks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/undo.h"
#include "tests/items/figures.h"

namespace {

using namespace ItemFigures;

// Saves items with a typed quantity and value, posts transactions against them, and compares three
// things: the figures stored with the item, the lines of the inventory adjustments, and the
// balance of the inventory account. SaveWithStock and AddStocked give an item its opening stock
// through a CItemEditStateType, with a row for each site that holds a share. Adjustments then
// turns what was written into one string, At asks for one site on one date, and Balance reads the
// account. Tests that need sites, bins or serial numbers set the preference with Prefer before
// they add the records that depend on it.
class StockTest : public Fixture {
  protected:
    using Rows = std::vector<std::pair<CSite, double>>;

    // The typed figures go into the edit state and not into the item, and the share of each site
    // goes into a row of the item. The rows are expected to add up to the quantity, which isn't
    // checked here. The result is that of the save, so a test can also expect a refusal.
    static bool SaveWithStock(CItem& item, double quantity, double value, const Rows& rows = {}) {
        CItemEditStateType state;
        state.qtyOnHand = Quantity(quantity);
        state.totalValue = Money(value);
        // A new item opens its stock without this flag. One that was saved before has to say that
        // its stock was edited.
        state.inventoryChanged = item.IsNotNew();
        for (const auto& [site, there] : rows) {
            item.AddItemSiteRow(new ItemInventorySiteInfoRow(site.GetRecNum(), item.GetRecNum(),
                                                             item.GetType(), 0));
            // The row has to be there first: SetSiteQtyOnHand returns false for a site without
            // one.
            EXPECT_TRUE(item.SetSiteQtyOnHand(site.GetRecNum(), Quantity(there)));
        }
        return Saved(item, &state);
    }
    // Returns a second object, read by record number, so that what a test sees comes from the
    // saved record and not from the fields that were set here. A failed save is reported but
    // doesn't stop the test.
    static CItem AddStocked(const char* name, double quantity, double value,
                            const Rows& rows = {}) {
        CItem item(newRecNum, featurePlain);
        Begin(item, name, ITEM_INVENTORY);
        EXPECT_TRUE(SaveWithStock(item, quantity, value, rows)) << CItem::LastFailure();
        return CItem(item.GetRecNum(), featurePlain);
    }
    // Turns an item of another type into an inventory part, in memory: the caller still has to
    // save. The click is queued for the question that the change brings up, so call this again
    // before each further attempt.
    void KeepInStock(CItem& item) {
        item.SetType(ITEM_INVENTORY);
        item.SetInvAccnt(Special(SPECIAL_INVENTORY));
        item.SetCogsAccnt(Special(SPECIAL_COST_OF_GOODS_SOLD));
        item.SetApplyCOGSAccountModToExistingTxns(true);
        person.clicks = {"&Yes"};
    }
    // With a parent the result serves as a bin of that site. Record numbers follow the order of
    // the calls, and the strings expected from Adjustments rely on that order.
    static CSite AddSite(const char* name, const CSite* parent = nullptr) {
        CSite site(0, featurePlain);
        site.SetName(name);
        if (parent) site.SetParent(*parent);
        EXPECT_EQ(site.Save(), Result::ok);
        return CSite(site.GetRecNum(), featurePlain);
    }
    static BalType At(const CItem& item, const CSite& site, DateType32 date = march) {
        // The 99 shows up when the call returns ok without writing the quantity, which a preset of
        // zero would hide wherever zero is expected.
        ItemSiteDataType found{.qntyOnHand = Quantity(99)};  // of another site
        EXPECT_EQ(item.GetInvInfoPerSite({.bQntyOnHand = true}, site, date, found), Result::ok);
        return found.qntyOnHand;
    }
    // Of the adjustments: "site/bin quantity value" for each line, and a bar after each of them.
    static std::string Adjustments() {
        std::string text;
        MasterType master;
        // Goes through the record numbers from 1 and ends at the first that can't be read, so an
        // adjustment after a gap in the numbers would not be in the text.
        for (int recNum = 1; master.Read(recNum); ++recNum) {
            if (master.GetViewType() != TVIEW_INVENTORYADJUST) continue;
            for (const int number : master.GetLines()) {
                TargType line;
                // The header line carries the total of the adjustment and not stock, so it is left
                // out.
                if (!line.Read(number) || line.IsHeader()) continue;
                text += std::to_string(line.GetSite().GetRecNum()) + "/" +
                        std::to_string(line.GetBin().GetRecNum()) + " " +
                        Money2Str(line.GetQuantity()) + " " + Money2Str(line.GetAmount()) + " ";
            }
            // The bar closes an adjustment and not a line: two bins of one site stand before the
            // same bar, two sites have one each.
            text += "|";
        }
        return text;
    }
    static BalType Balance() { return Special(SPECIAL_INVENTORY).GetEndingBal(); }
};

TEST_F(StockTest, TheOpeningStockIsAnAdjustmentAndTheFiguresFollowTheLines) {
    const CItem bolt = AddStocked("Bolt", 10, 25);
    EXPECT_EQ(Adjustments(), "0/0 10 25.00 |");
    TargType line;
    // Nothing else has been posted yet, so the latest line of the item is the one that its opening
    // stock has made.
    ASSERT_TRUE(line.Read(bolt.GetLatestTargNum()));
    EXPECT_EQ(line.GetStrMemo(), "Bolt Opening balance");
    EXPECT_EQ(line.GetDate(), february);
    EXPECT_TRUE(line.GetSiblingAccnt() == Special(SPECIAL_OPENING_BALANCES));

    MasterType bill = Post(TVIEW_BILL, march, bolt, Quantity(20), 75);
    Post(TVIEW_PURCHORD, march, bolt, Quantity(7), 20);
    Post(TVIEW_SALESORDER, march, bolt, Quantity(-3), -20);
    MasterType build = Post(TVIEW_BUILDASSEMBLY, march, bolt, Quantity(-2), -5);
    // The build is posted first and made pending afterwards, so its 2 pieces must come back to the
    // quantity on hand and count as reserved instead.
    build.SetPending(true);
    EXPECT_OK(build.Save());
    // On hand are 10 + 20 = 30, as orders and a pending build move nothing. The value is 25 + 75 =
    // 100, which makes an average cost of 100 / 30 = 3.33333. Available are 30 - 3 on the sales
    // order - 2 for the build = 25.
    EXPECT_EQ(bolt.GetQtyOnHand(), Quantity(30));
    EXPECT_EQ(bolt.GetAvgCost(), Quantity(3.33333));
    EXPECT_EQ(bolt.GetQtyOnOrder(), Quantity(7));
    EXPECT_EQ(bolt.GetQtyAvailable(), Quantity(25));
    EXPECT_EQ(bolt.GetValOnHand(), Money(100));
    EXPECT_EQ(Balance(), Money(100));

    // The same lines added up to three dates: nothing in January, the opening stock in February,
    // and the bill on top of it in March.
    for (const auto& [date, quantity, value] :
         {std::tuple{january, 0, 0}, {february, 10, 25}, {march, 30, 100}}) {
        ItemHistEntryType then;
        ItemHistOutputs outputs{};
        // A figure is asked for by giving it a place to go. These two are set, the others stay as
        // the braces leave them.
        outputs.onHand = &then.onHand;
        outputs.value = &then.value;
        EXPECT_EQ(bolt.GetInvInfo(date, outputs), Result::ok);
        EXPECT_EQ(then.onHand, Quantity(quantity));
        EXPECT_EQ(then.value, Money(value));
    }

    // While the history is disabled, deleting the bill leaves the item at 30. Enabling it again
    // brings the stored quantity to 30 - 20 = 10, so the order of these calls matters.
    ItemHistDisable();
    EXPECT_OK(bill.Delete());
    EXPECT_EQ(bolt.GetQtyOnHand(), Quantity(30));
    ItemHistEnable();
    EXPECT_EQ(Stored(bolt).GetQtyOnHand(), Quantity(10));
}

// The item and its opening adjustment are written together or not at all. When the lines can't be
// inserted, the list has no item either, and the same object can be saved once the database works
// again.
TEST_F(StockTest, AnItemWhoseOpeningStockCantBeWrittenIsNotSaved) {
    CItem item(newRecNum, featurePlain);
    Begin(item, "Bolt", ITEM_INVENTORY);
    Break("INSERT ON transaction_lines");
    EXPECT_FALSE(SaveWithStock(item, 10, 25));
    EXPECT_NE(CItem::LastFailure(), "");
    // The item's own record may have been inserted before the lines failed, so this checks that it
    // was taken back.
    EXPECT_EQ(Names(GetItemListPtr()), "");
    Mend();
    ASSERT_TRUE(SaveWithStock(item, 10, 25));
    EXPECT_EQ(Stored(item).GetValOnHand(), Money(25));
}

TEST_F(StockTest, SitesAndBinsShareTheValueToTheCent) {
    Prefer([](PrefsTag& prefs) { prefs.SetMultiSite(true); });
    const CSite north = AddSite("North"), south = AddSite("South"), west = AddSite("West");
    const CItem bolt = AddStocked("Bolt", 3, 100, {{north, 1}, {west, 0}, {south, 2}});
    // A third of 100.00 is 33.33, and South gets the remainder, 66.67, so that the lines add up to
    // 100.00 again. West has nothing and gets no line.
    EXPECT_EQ(Adjustments(), "1/0 1 33.33 |2/0 2 66.67 |");
    EXPECT_EQ(At(bolt, south), Quantity(2));
    // The opening stock is dated in February, so in January the site is still empty.
    EXPECT_EQ(At(bolt, south, january), Quantity(0));
    EXPECT_EQ(At(bolt, west), Quantity(0));

    CSite unspecified(featurePlain);
    // Stock that was typed without rows belongs to no site, and is found under the default one.
    const CItem nut = AddStocked("Nut", 5, 5);
    EXPECT_EQ(unspecified.FindSpecial(SPECIAL_SITE_DEFAULT, specialFind), CSite::specialSiteFound);
    EXPECT_EQ(At(nut, unspecified), Quantity(5));

    Prefer([](PrefsTag& prefs) { prefs.SetRSB(true); });
    const CSite a = AddSite("A", &north), b = AddSite("B", &north), c = AddSite("C", &south);
    const std::string before = Adjustments();
    const CItem pin = AddStocked("Pin", 3, 100, {{a, 1}, {b, 1}, {c, 1}});
    // The bins share 100.00 as 33.33, 33.33 and 33.34: the last takes the odd cent. A and B lie in
    // the same site and so share an adjustment, C gets its own.
    EXPECT_EQ(Adjustments(), before + "1/5 1 33.33 1/6 1 33.33 |2/7 1 33.34 |");
    EXPECT_EQ(At(pin, north), Quantity(2));
    EXPECT_EQ(At(pin, b), Quantity(1));

    // Sells the one piece in bin A, so that the lists below have to leave out a bin that has been
    // emptied.
    Post(TVIEW_INVOICE, march, pin, Quantity(-1), -1, [&](CTarget& line) {
        line.SetSite(north);
        line.SetBin(a);
    });
    const auto bins = [&](int site) {
        return std::string(CItem::GetRSBString(pin.GetRecNum(), site, ITEM_INVENTORY).c_str());
    };
    // Site 0 stands for all sites and puts the site before each bin. A single site lists its bins
    // without that prefix, and the number of a bin gives its own name, even with nothing left in
    // it.
    EXPECT_EQ(bins(0), "North:B, South:C");
    EXPECT_EQ(bins(north.GetRecNum()), "B");
    EXPECT_EQ(bins(a.GetRecNum()), "A");
}

TEST_F(StockTest, ASitesReorderPointIsWrittenWithTheItem) {
    Prefer([](PrefsTag& prefs) { prefs.SetMultiSite(true); });
    const CSite north = AddSite("North");
    CItem item(newRecNum, featurePlain);
    Begin(item, "Bolt", ITEM_INVENTORY);
    // The item has no record number yet, so the row carries 0. The save has to fill in the number
    // that the item gets.
    item.AddItemSiteRow(new ItemInventorySiteInfoRow(north.GetRecNum(), 0, ITEM_INVENTORY, 0));
    item.GetItemSiteRow(north.GetRecNum())->SetReorder(Quantity(4));
    // No row was added for site 99, so its quantity is refused and not dropped in silence.
    EXPECT_FALSE(item.SetSiteQtyOnHand(99, Quantity(1)));
    // Saved without an edit state: a reorder point isn't stock and needs none.
    ASSERT_TRUE(Saved(item));
    const int itemSite = GetItemSiteIDByItemAndSite(item.GetRecNum(), north.GetRecNum());
    EXPECT_EQ(CItemSite(itemSite, featurePlain).GetReorderLevel(), Quantity(4));
}

// Rows wait in the item until it is saved. Dropping the changes, moving to another record or
// assigning another item must drop the rows too, or the next save would write them for an item
// they weren't entered for.
TEST_F(StockTest, WhatWasEnteredForASiteGoesWithTheOtherChanges) {
    Prefer([](PrefsTag& prefs) { prefs.SetMultiSite(true); });
    const CSite north = AddSite("North");
    const CItem bolt = AddStocked("Bolt", 0, 0), nut = AddStocked("Nut", 0, 0);
    const std::function<void(CItem&)> leaves[] = {
        [](CItem& item) { item.DropChanges(); },
        [&](CItem& item) { item.SetRecNum(nut.GetRecNum()); },
        [&](CItem& item) { item = nut; },
    };
    for (const auto& leave : leaves) {
        // The difference of the two pointers is the index in the array, 0 to 2, and tells which
        // way of leaving has failed.
        SCOPED_TRACE(&leave - leaves);
        CItem item(bolt.GetRecNum(), featurePlain);
        item.AddItemSiteRow(
            new ItemInventorySiteInfoRow(north.GetRecNum(), bolt.GetRecNum(), ITEM_INVENTORY, 0));
        item.GetItemSiteRow(north.GetRecNum())->SetReorder(Quantity(4));
        leave(item);
        ASSERT_TRUE(Saved(item));
        // After the second and third way the item is Nut, so this looks at the record that was
        // saved and not at Bolt. 0 means that there is no record for this item and site.
        EXPECT_EQ(GetItemSiteIDByItemAndSite(item.GetRecNum(), north.GetRecNum()), 0);
    }
}

// A refused save must leave the rows in the item, so that a second try writes them. A save that
// succeeds empties them, so that a third wouldn't write them again.
TEST_F(StockTest, WhatWasEnteredForASiteOutlivesARefusedSave) {
    Prefer([](PrefsTag& prefs) { prefs.SetMultiSite(true); });
    const CSite north = AddSite("North");
    const CItem bolt = AddStocked("Bolt", 0, 0);
    for (const int recNum : {newRecNum, bolt.GetRecNum()}) {
        SCOPED_TRACE(recNum);
        CItem item(recNum, featurePlain);
        if (item.IsNew()) Begin(item, "Nut", ITEM_INVENTORY);
        item.AddItemSiteRow(
            new ItemInventorySiteInfoRow(north.GetRecNum(), recNum, ITEM_INVENTORY, 0));
        item.GetItemSiteRow(north.GetRecNum())->SetReorder(Quantity(4));
        // A new item is inserted and an existing one updated, so a different statement has to fail
        // for each.
        Break(item.IsNew() ? "INSERT ON items" : "UPDATE ON items");
        EXPECT_FALSE(Saved(item));
        Mend();
        ASSERT_TRUE(Saved(item)) << CItem::LastFailure();
        const int itemSite = GetItemSiteIDByItemAndSite(item.GetRecNum(), north.GetRecNum());
        EXPECT_EQ(CItemSite(itemSite, featurePlain).GetReorderLevel(), Quantity(4));
        EXPECT_TRUE(item.GetItemSiteRows().empty());
    }

    CItem pin(newRecNum, featurePlain);
    Begin(pin, "Pin", ITEM_INVENTORY);
    // The first pass is refused twice: once without an edit state, and once because the insert
    // fails. The second pass enters the row for North again, as a user would, and the save goes
    // through. The stock must then be 5 and not 5 + 5 = 10.
    for (const bool fails : {true, false}) {
        auto* row = new ItemInventorySiteInfoRow(north.GetRecNum(), 0, ITEM_INVENTORY, 0);
        row->SetQOH(Quantity(5));
        pin.AddItemSiteRow(row);
        if (fails) {
            EXPECT_TRUE(Result::Failed(pin.Save())) << "its stock would be lost";
        }
        if (fails) Break("INSERT ON items");
        // No rows are passed, as the item has them already. The 5 typed here is the same as the 5
        // in the row.
        EXPECT_EQ(SaveWithStock(pin, 5, 10), !fails);
        if (fails) Mend();
    }
    EXPECT_EQ(Stored(pin).GetQtyOnHand(), Quantity(5)) << "entered a second time";
}

TEST_F(StockTest, AnUndoBringsBackWhatTheEditHasSetForTheSitesAndNothingElse) {
    Prefer([](PrefsTag& prefs) { prefs.SetMultiSite(true); });
    const CSite north = AddSite("North"), south = AddSite("South");
    CItem hinge = AddStocked("Hinge", 10, 25, {{north, 6}, {south, 4}}), pin = AddPart("Pin", 1);
    // Looks the record up again at each call, so the checks see what is stored now. Where there is
    // none, the number is 0 and the levels are empty.
    const auto at = [](const CItem& item, const CSite& site) {
        return CItemSite(GetItemSiteIDByItemAndSite(item.GetRecNum(), site.GetRecNum()),
                         featurePlain);
    };
    // Makes one edit that can be undone. The undo has to be built before the rows are added and
    // saved, because it takes down how things stood, and it is handed over after the save.
    const auto edit = [&](CItem& item, const std::vector<std::pair<CSite, double>>& reorders) {
        auto undo = std::make_unique<ElementUndo>(item.GetList(), 0, item.GetRecNum());
        for (const auto& [site, reorder] : reorders) {
            item.AddItemSiteRow(new ItemInventorySiteInfoRow(
                site.GetRecNum(), item.GetRecNum(), ITEM_INVENTORY, at(item, site).GetRecNum()));
            item.GetItemSiteRow(site.GetRecNum())->SetReorder(Quantity(reorder));
        }
        EXPECT_TRUE(Saved(item));
        ElementUndo::Remember(std::move(undo));
    };
    edit(hinge, {{north, 3}});
    edit(hinge, {{north, 7}, {south, 8}});
    CItemSite inNorth = at(hinge, north), inSouth = at(hinge, south);
    // Changes made outside the edit: a maximum for North that the edit didn't touch, and a level
    // for South in place of the 8 that the edit had set.
    inNorth.SetReorderInventoryQnty(Quantity(20));
    inSouth.SetReorderLevel(Quantity(9));
    ASSERT_TRUE(inNorth.WriteToDisk() && inSouth.WriteToDisk());
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    // North still has the edit's 7, so it goes back to 3, and its maximum of 20 stays. South has 9
    // and no longer the edit's 8, so someone else's change is kept.
    EXPECT_EQ(at(hinge, north).GetReorderLevel(), Quantity(3));
    EXPECT_EQ(at(hinge, north).GetReorderInventoryQnty(), Quantity(20));
    EXPECT_EQ(at(hinge, south).GetReorderLevel(), Quantity(9));
    EXPECT_EQ(Stored(hinge).GetQtyOnHand(), Quantity(10));
    edit(hinge, {{north, 2}});
    CItemSite lowered = at(hinge, north);
    // The level is 2 by now, and undoing would bring back 3. With this maximum of 3 that pair
    // isn't allowed, so the undo leaves the 2.
    lowered.SetReorderInventoryQnty(Quantity(3));
    ASSERT_TRUE(lowered.WriteToDisk());
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(at(hinge, north).GetReorderLevel(), Quantity(2))
        << "3 doesn't go with a maximum of 3";
    // But what was there together comes back as it was.
    CItemSite odd = at(hinge, north);
    // A level of 10 over a maximum of 3 is an odd pair too, but it stood like that before the
    // edit. The undo restores it, unlike the pair above, which never existed.
    odd.SetReorderLevel(Quantity(10));
    ASSERT_TRUE(odd.WriteToDisk());
    edit(hinge, {{north, 1}});
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(at(hinge, north).GetReorderLevel(), Quantity(10));

    // Pin had no record for South before, so there is no earlier level to return to and the undo
    // has to clear the new one.
    edit(pin, {{south, 5}});
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_TRUE(at(pin, south).GetReorderLevel().IsZero()) << "it had nothing there before";
    edit(pin, {{south, 5}});
    ASSERT_TRUE(EdListDoDelete(pin.GetList(), 0, &pin, false, deleteNow));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    // Found by name, because the test doesn't count on the restored item having its old record
    // number.
    const CItem back(EdListStringToItem(pin.GetList(), "Pin", 0, searchExact), featurePlain);
    EXPECT_EQ(at(back, south).GetReorderLevel(), Quantity(5));
}

// What was typed for a site is its total, so the adjustment is the difference from what its own
// lines already give. North needs 6 - 3 = 3 and South 4 - 0 = 4. The 2 bought without a site are
// in neither row and are taken out again.
TEST_F(StockTest, EachSitesOwnHistoryIsTakenFromWhatWasTyped) {
    Prefer([](PrefsTag& prefs) { prefs.SetMultiSite(true); });
    const CSite north = AddSite("North"), south = AddSite("South");
    CItem bought = AddPart("Bought", 2);
    Post(TVIEW_BILL, january, bought, Quantity(3), 30, [&](CTarget& line) { line.SetSite(north); });
    Post(TVIEW_BILL, january, bought, Quantity(2), 20);
    ASSERT_TRUE(SaveWithStock(bought, 10, 100, {{north, 6}, {south, 4}}));
    // At 10.00 a piece the lines are worth 30 + 40 - 20 = 50. With the two bills of 30 and 20 that
    // makes the 100.00 that was typed.
    EXPECT_EQ(Adjustments(), "1/0 3 30.00 |2/0 4 40.00 |0/0 -2 -20.00 |");
    EXPECT_EQ(Stored(bought).GetQtyOnHand(), Quantity(10));
    EXPECT_EQ(At(bought, north), Quantity(6));
    EXPECT_EQ(Balance(), Money(100));
}

// Sales from before the opening date would leave a new part below zero. One adjustment brings in
// the pieces that were sold, and a second takes their value out again.
TEST_F(StockTest, WhatWasSoldBeforeIsMadeUpFor) {
    CItem sold = AddItem("Sold", ITEM_NON_INVENTORY);
    Post(TVIEW_INVOICE, january, sold, Quantity(-4), -40);
    // A sale without a quantity counts as one piece, so 4 + 1 = 5 are made up for. The estimate
    // moves no stock and doesn't count.
    Post(TVIEW_INVOICE, january, sold, refBalEmptyQty, -10);
    Post(TVIEW_ESTIMATE, january, sold, Quantity(-50), -500);
    Post(TVIEW_BILL, march, sold, Quantity(1), 3);
    KeepInStock(sold);
    sold.SetUnitCost(Money(2));
    // The date lies between the sales and the bill, so the sales are made up for and the bill
    // isn't.
    sold.SetOpeningQtyDate(february);
    CItemEditStateType state;
    state.inventoryChanged = true;
    ASSERT_EQ(sold.Save(nullptr, 0, &state), Result::ok) << LastMessage();
    // The 5 pieces come in at the unit cost of 2.00, which is 10.00. The second line has no
    // quantity and takes those 10.00 out, so in February both quantity and value are zero. What
    // remains is the bill: 1 piece for 3.00.
    EXPECT_EQ(Adjustments(), "0/0 5 10.00 |0/0  -10.00 |");
    EXPECT_EQ(Balance(), Money(3));
    EXPECT_EQ(Stored(sold).GetQtyOnHand(), Quantity(1));
    EXPECT_EQ(Stored(sold).GetValOnHand(), Money(3));
}

// When the item becomes stock, its earlier sales get a cost at the average price. A piece costs
// 300 / 100 = 3.00, so the 90 sold cost 270.00 and the 10 left are worth 30.00. The cases differ
// in what was typed and for which day.
TEST_F(StockTest, WhatWasSoldBeforeTakesItsShareOfTheValue) {
    // A hundred pieces for 300.00 in January, of which 90 are sold by March.
    const struct {
        const char* what;
        double quantity, value;  // typed as of the day
        DateType32 day;
        double onHand, worth, cost;
    } cases[] = {
        {"nothing typed", 0, 0, march, 10, 30, 270},
        {"what is there", 10, 30, march, 10, 30, 270},
        {"another value", 10, 35, march, 10, 35, 270},
        {"another quantity", 11, 40, march, 11, 40, 270},
        {"some were sold later", 40, 120, february, 10, 30, 270},
    };
    for (const auto& [what, quantity, value, day, onHand, worth, cost] : cases) {
        SCOPED_TRACE(what);
        CItem item = AddItem(what, ITEM_NON_INVENTORY);
        Post(TVIEW_BILL, january, item, Quantity(100), 300);
        Post(TVIEW_INVOICE, january, item, Quantity(-60), -600);
        Post(TVIEW_INVOICE, march, item, Quantity(-30), -300);
        // The cases run one after the other in the same books, so the accounts are compared with
        // what they had before this item was converted.
        const BalType costs = Special(SPECIAL_COST_OF_GOODS_SOLD).GetEndingBal(),
                      balance = Balance();
        KeepInStock(item);
        item.SetOpeningQtyDate(day);
        CItemEditStateType state;
        state.inventoryChanged = true;
        // Zero in the table stands for a field left empty, which isn't the same as typing 0: with
        // nothing typed, the lines decide.
        state.qtyOnHand = quantity == 0 ? ItemAmounts::noQuantity : Quantity(quantity);
        state.totalValue = Money(value);
        ASSERT_TRUE(Saved(item, &state)) << CItem::LastFailure();
        EXPECT_EQ(Stored(item).GetQtyOnHand(), Quantity(onHand));
        EXPECT_EQ(Stored(item).GetValOnHand(), Money(worth));
        EXPECT_EQ(Balance(), BalAdd(balance, Money(worth)));
        // The cost stays at 270.00 in each case: a typed value or quantity that differs from the
        // lines changes the stock, not the cost of what was sold.
        EXPECT_EQ(Special(SPECIAL_COST_OF_GOODS_SOLD).GetEndingBal(), BalAdd(costs, Money(cost)));
    }
}

TEST_F(StockTest, AnItemThatComesToBeKeptInStockOpensLikeANewOne) {
    CItem hinge = AddItem("Hinge", ITEM_NON_INVENTORY), used = AddItem("Used", ITEM_NON_INVENTORY);
    // Posted before the closing date is set, so that the purchase already lies in the closed
    // period when the item is converted.
    Post(TVIEW_BILL, january, used, Quantity(1), 3);
    Prefer([](PrefsTag& preferences) { preferences.SetCurrentClosingDate(february); });
    CItemEditStateType state;
    state.inventoryChanged = true;
    // Each attempt sets the type and accounts and queues the click again, on the same item and
    // state. So a refused attempt must not keep the next from working.
    const auto save = [&](double quantity, double value, DateType32 date) {
        KeepInStock(hinge);
        hinge.SetOpeningQtyDate(date);
        state.qtyOnHand = Quantity(quantity);
        state.totalValue = Money(value);
        return hinge.Save(nullptr, 0, &state);
    };
    EXPECT_EQ(save(0, 10, march), ItemResult::valueWithoutQuantity);
    // The closing date itself counts as closed: the opening date equals it and is refused.
    EXPECT_EQ(save(5, 10, february), ItemResult::dateIsClosed);
    // Neither refusal may leave a line behind.
    EXPECT_EQ(Adjustments(), "");
    EXPECT_EQ(save(5, 10, march), Result::ok) << CItem::LastFailure();
    EXPECT_EQ(Adjustments(), "0/0 5 10.00 |");

    // Its purchase would move to the inventory account, in closed books.
    KeepInStock(used);
    EXPECT_EQ(used.Save(), Result::fail);
    EXPECT_NE(CItem::LastFailure().find("closed"), std::string::npos);
}

// Converting Glue moves its purchase of 10.00 to the inventory account, so undoing the change of
// type is refused. Tar has no transactions, so its change can be undone.
TEST_F(StockTest, PurchasesThatHaveBecomeStockAreNotTakenBack) {
    CItem glue = AddItem("Glue", ITEM_NON_INVENTORY), unused = AddItem("Tar", ITEM_NON_INVENTORY);
    Post(TVIEW_BILL, january, glue, Quantity(1), 10);
    for (CItem* item : {&glue, &unused}) {
        auto undo = std::make_unique<ElementUndo>(item->GetList(), 0, item->GetRecNum());
        KeepInStock(*item);
        ASSERT_TRUE(Saved(*item)) << LastMessage();
        ElementUndo::Remember(std::move(undo));
        // Succeeds for Tar alone, as the comparison says.
        EXPECT_EQ(EdListUndoLastEdit(), item == &unused) << LastMessage();
    }
    EXPECT_EQ(Stored(glue).GetType(), ITEM_INVENTORY);
    EXPECT_EQ(Stored(unused).GetType(), ITEM_NON_INVENTORY);
    EXPECT_EQ(Balance(), Money(10));
}

// An edit state can claim a change where there is none, or hold a quantity that has since gone out
// of date. Neither may produce an adjustment.
TEST_F(StockTest, APartThatBecomesAnAssemblyKeepsItsStock) {
    CItem kit = AddStocked("Kit", 10, 25);
    Post(TVIEW_BILL, march, kit, Quantity(20), 75);
    CItemEditStateType state;
    // Takes over the 30 pieces that are there now. Saving them back is no difference, so nothing
    // is written.
    state.Fill(kit);
    // Its type was changed, and changed back.
    state.inventoryChanged = true;
    ASSERT_TRUE(Saved(kit, &state));
    // The state no longer has what is on hand.
    Post(TVIEW_INVOICE, march, kit, Quantity(-2), -5);
    ASSERT_EQ(kit.SetType(ITEM_ASSEMBLY), Result::ok);
    person.clicks = {"&Yes"};
    // The state still says 30 while 28 are there. Taken as typed, that would add an adjustment of
    // 2 and undo the sale.
    ASSERT_TRUE(Saved(kit, &state)) << LastMessage();
    EXPECT_EQ(Adjustments(), "0/0 10 25.00 |");
    EXPECT_EQ(Stored(kit).GetQtyOnHand(), Quantity(28));
}

// The opening value may be set on the state or on the item, and the first save has to find it in
// either place. From then on the quantity comes from the transactions.
TEST_F(StockTest, CodeGivesTheOpeningValueToTheItemOrItsState) {
    for (const bool toState : {false, true}) {
        CItem item(newRecNum, featurePlain);
        Begin(item, toState ? "Nut" : "Bolt", ITEM_INVENTORY);
        const std::unique_ptr<CItemEditStateType> state(
            static_cast<CItemEditStateType*>(item.InitEditState(0)));
        EXPECT_EQ(state->SetQtyOnHand(Quantity(10)), Result::ok);
        if (toState) {
            state->totalValue = Money(40);
        } else {
            EXPECT_EQ(item.SetTotalValue(Money(40)), Result::ok);
        }
        ASSERT_TRUE(Saved(item, state.get())) << CItem::LastFailure();
        EXPECT_EQ(Stored(item).GetValOnHand(), Money(40)) << toState;
        // The state still holds 10 and so do the lines. Saving again is allowed and must not open
        // the stock a second time.
        EXPECT_TRUE(Saved(item, state.get())) << CItem::LastFailure();
        // The state accepts the new quantity; it is the save that refuses it, and the stored 10
        // stays.
        EXPECT_EQ(state->SetQtyOnHand(Quantity(12)), Result::ok);
        EXPECT_FALSE(Saved(item, state.get())) << "it isn't new any more";
        EXPECT_NE(CItem::LastFailure().find("follows from its transactions"), std::string::npos);
        EXPECT_EQ(Stored(item).GetQtyOnHand(), Quantity(10));
    }
}

// Three ways in which a save could store a figure without lines behind it: a value set on the item
// without a quantity, a row without a quantity, and a conversion without an edit state.
TEST_F(StockTest, NoSaveStoresFiguresThatTheLinesDontGive) {
    const CItem typed =
        AddItem("Typed", ITEM_INVENTORY, [](CItem& item) { item.SetTotalValue(Money(100)); });
    EXPECT_EQ(Stored(typed).GetValOnHand(), Money(0));

    // Rows make their sum the quantity on hand, also when they are only there for a reorder point.
    CItem bolt = AddStocked("Bolt", 10, 25);
    // The one row has no quantity, so the sum of the rows would be 0. The item has to keep its 10.
    bolt.AddItemSiteRow(new ItemInventorySiteInfoRow(AddSite("North").GetRecNum(), bolt.GetRecNum(),
                                                     ITEM_INVENTORY, 0));
    CItemEditStateType state;
    ASSERT_TRUE(Saved(bolt, &state));
    EXPECT_EQ(Stored(bolt).GetQtyOnHand(), Quantity(10));

    CItem bought = AddItem("Bought", ITEM_NON_INVENTORY);
    Post(TVIEW_BILL, march, bought, Quantity(3), 30);
    KeepInStock(bought);
    // Nothing was typed, so the 3 pieces of the bill are the stock.
    ASSERT_TRUE(Saved(bought));
    EXPECT_EQ(Stored(bought).GetQtyOnHand(), Quantity(3));
}

// The second user counts as long as the object exists, up to the end of the test. A change of
// account is then refused for the item with a transaction. Choosing the account it already has is
// no change and is allowed.
TEST_F(StockTest, TheCostAccountOfAnItemInUseChangesOnlyForASingleUser) {
    CItem used = AddStocked("Used", 1, 1), unused = AddPart("Unused", 1);
    const CAccnt expense = Special(SPECIAL_OPENING_EXPENSE);
    const OtherUser ben(path);
    EXPECT_EQ(used.ValidateCogsAccnt(expense), ItemResult::costAccountNeedsSingleUser);
    EXPECT_EQ(used.ValidateCogsAccnt(used.GetCogsAccnt()), Result::ok);
    EXPECT_EQ(unused.ValidateCogsAccnt(expense), Result::ok);
}

TEST_F(StockTest, BuildsThatCantBeReadMayNameTheItem) {
    CItem built = AddItem("Built", ITEM_NON_INVENTORY),
          other = AddItem("Other", ITEM_NON_INVENTORY);
    Post(TVIEW_BUILDASSEMBLY, march, built, Quantity(-1), -1);
    // The answer is queued for each call, so that a refusal comes from the check and not from an
    // unanswered question.
    const auto mayBecomeAPart = [&](CItem& item) {
        person.clicks = {"&Yes"};
        return item.OnValidateType(ITEM_INVENTORY) == Result::ok;
    };
    EXPECT_FALSE(mayBecomeAPart(built));
    EXPECT_TRUE(mayBecomeAPart(other));
    // Makes the search for builds fail. An item that was fine a moment ago is then refused,
    // because a search that fails doesn't show that no build uses it.
    EXPECT_OK(Db().Execute("ALTER TABLE transactions RENAME COLUMN view_type TO lost"));
    EXPECT_FALSE(mayBecomeAPart(other));
    EXPECT_OK(Db().Execute("ALTER TABLE transactions RENAME COLUMN lost TO view_type"));
}

TEST_F(StockTest, AnEditTakesOverWhatTheTransactionsHaveDoneMeanwhile) {
    CItem bolt = AddStocked("Bolt", 10, 25);
    // Gives this object a figure that the disk doesn't have. The bill is posted through a separate
    // copy, so the object goes on showing 99 until it is told to look.
    bolt.InternalSetQtyOnHand(Quantity(99));
    Post(TVIEW_BILL, march, Stored(bolt), Quantity(20), 75);
    EXPECT_EQ(bolt.GetQtyOnHand(), Quantity(99));
    // The stored figures replace the 99 and aren't added to it: 10 + 20 = 30 pieces for 25 + 75 =
    // 100.
    bolt.VerifyUpdateItemInventory();
    EXPECT_EQ(bolt.GetQtyOnHand(), Quantity(30));
    EXPECT_EQ(bolt.GetValOnHand(), Money(100));
    EXPECT_EQ(bolt.GetLatestTargDate(), march);
}

// Three lines for one item: 2 pieces for 10 and -2 for -7 without a site, and 1 for 5 in North.
// The two without a site become one; the one in North stays by itself.
TEST_F(StockTest, TwoLinesOfAnAdjustmentBecomeOneUnlessTheirSitesDiffer) {
    const CItem bolt = AddPart("Bolt", 1);
    const CSite north = AddSite("North");
    const MasterType master =
        Post(TVIEW_INVENTORYADJUST, march, bolt, Quantity(2), 10, [&](CTarget& first) {
            for (const int site : {0, north.GetRecNum()}) {
                CTarget& line = first.GetTransaction().AddLine();
                // Copies item, account and the rest from the first line, so that the new lines
                // differ in site, quantity and amount alone.
                static_cast<TargType&>(line) = first;
                line.SetSite(ElementRef(EL_SITE, site));
                line.SetQuantity(Quantity(site ? 1 : -2));
                line.SetAmount(Money(site ? 5 : -7));
            }
        });
    EXPECT_OK(CompressInvAdjTargets(master.GetRecNum(), bolt));
    // The merged line has 2 - 2 = 0 pieces and an empty amount, although 10 - 7 would leave 3. So
    // item and account both end at the 5.00 of North.
    EXPECT_EQ(Adjustments(), "0/0 0  1/0 1 5.00 |");
    EXPECT_EQ(bolt.GetValOnHand(), Money(5));
    EXPECT_EQ(Balance(), Money(5));
}

// Adds items, buys, changes costs and merges at random, and after each step compares the items
// with a simple count and their total value with the account. The seed is fixed, so a step that
// fails can be found again by its number.
TEST_F(StockTest, TheAccountAgreesWithTheItemsAfterAnySeriesOfChanges) {
    std::mt19937 random(7);
    std::map<int, int> onHand;
    // Needs at least one item in the map, which holds because no other kind of step is chosen
    // below two items.
    const auto any = [&] { return std::next(onHand.begin(), random() % onHand.size())->first; };
    for (int step = 0; step < 60; ++step) {
        const int kind = onHand.size() < 2 ? 0 : random() % 4, quantity = random() % 9 + 1;
        if (kind == 0) {
            const std::string name = "Part " + std::to_string(step);
            onHand[AddStocked(name.c_str(), quantity, quantity * 1.37).GetRecNum()] = quantity;
        } else if (CItem item(any(), featurePlain), other(any(), featurePlain); kind == 1) {
            Post(TVIEW_BILL, march, item, Quantity(quantity), quantity * 2.11);
            onHand[item.GetRecNum()] += quantity;
        } else if (kind == 2) {
            // A new unit cost is no transaction, so neither quantity nor value may follow it.
            item.SetUnitCost(Money(quantity));
            ASSERT_TRUE(Saved(item));
        } else if (item != other) {
            const int merged = item.GetRecNum();
            ASSERT_TRUE(Merged(item, other));
            // Takes the merged item out of the map and adds its count to the other, so the loop
            // below no longer reads a record that is gone.
            onHand[other.GetRecNum()] += onHand.extract(merged).mapped();
        }
        BalType values;
        for (const auto& [recNum, expected] : onHand) {
            const CItem item(recNum, featureReadOnlyDisk);
            ASSERT_EQ(item.GetQtyOnHand(), Quantity(expected)) << step;
            BalAddPtr(&values, item.GetValOnHand());
        }
        ASSERT_EQ(values, Balance()) << step;
    }
}

// Enters, deletes and changes transactions at random. After each step it compares the figures kept
// with the item, which are updated along the way, with a fresh sum over all its lines.
TEST_F(StockTest, WhatIsKeptIsWhatAllLinesAddUpTo) {
    Prefer([](PrefsTag& prefs) { prefs.SetMultiSite(true); });
    const CSite sites[] = {AddSite("North"), AddSite("South")};
    const CItem items[] = {AddPart("Bolt", 2), AddPart("Nut", 1)};
    constexpr TViewType kinds[] = {TVIEW_BILL, TVIEW_INVOICE, TVIEW_PURCHORD, TVIEW_SALESORDER,
                                   TVIEW_BUILDASSEMBLY};
    std::mt19937 random(3);
    const auto any = [&](const auto& all) { return all[random() % std::size(all)]; };
    // From -4 to 4, so zero and the wrong sign for a kind of transaction occur too.
    const auto quantity = [&] { return Quantity(static_cast<int>(random() % 9) - 4); };
    std::vector<int> entered;
    for (int step = 0; step < 150; ++step) {
        // Of 7 kinds, 0 to 2 enter something, 3 deletes, and 4 to 6 change date, pending or item.
        // Below four transactions it enters, so there is one to pick for the others.
        const int kind = entered.size() < 4 ? 0 : random() % 7;
        MasterType master;
        if (kind < 3) {
            const DateType32 date = any(std::array{january, february, march});
            master = Post(any(kinds), date, any(items), quantity(), random() % 100,
                          [&](CTarget& line) { line.SetSite(any(sites)); });
            entered.push_back(master.GetRecNum());
        } else if (const auto at = entered.begin() + random() % entered.size(); kind == 3) {
            ASSERT_TRUE(master.Read(*at));
            ASSERT_OK(master.Delete());
            entered.erase(at);
        } else {
            ASSERT_TRUE(master.Read(*at));
            TargType line;
            ASSERT_TRUE(line.Read(master.GetLines().back()));
            // The transaction and its line are saved separately but committed together, so the
            // figures are compared when both have been written.
            DBMgr::DMTransactionHelper transaction;
            if (kind == 4) master.SetDate(any(std::array{january, february, march}));
            if (kind == 5) master.SetPending(!master.GetPending());
            // Moves the line to another item perhaps, so the old item has to lose what the new one
            // gains. That is why both are checked after each step.
            if (kind == 6) line.SetItem(any(items));
            line.SetQuantity(quantity());
            line.SetSite(any(sites));
            ASSERT_OK(master.Save());
            ASSERT_OK(line.Save());
            ASSERT_OK(transaction.Commit());
        }
        for (const CItem& item : items) {
            StockByPlace places;
            ASSERT_OK(ItemHistRead(item, endOfHistory, places));
            ItemHistEntryType all;
            // Has to come before the sites are looked up: the brackets below add an empty place
            // for a site without lines.
            for (const auto& [place, there] : places) all.Add(there);
            const CItem kept = Stored(item);
            ASSERT_EQ(kept.GetQtyOnHand(), all.onHand) << step;
            ASSERT_EQ(kept.GetValOnHand(), all.value) << step;
            ASSERT_EQ(kept.GetQtyOnOrder(), all.onPurchaseOrder) << step;
            ASSERT_EQ(kept.GetQtyOnSalesOrder(), all.onSalesOrder) << step;
            ASSERT_EQ(kept.GetQtyToBeBuiltByPendingBuildTxns(), all.toBeBuilt) << step;
            ASSERT_EQ(kept.GetQtyRequiredByPendingBuildTxns(), all.requiredByBuilds) << step;
            ASSERT_EQ(kept.GetLatestTargDate(), all.latestDate) << step;
            ASSERT_EQ(kept.GetLatestTargNum(), all.latestLine) << step;
            for (const CSite& site : sites) {
                const CItemSite there(
                    GetItemSiteIDByItemAndSite(item.GetRecNum(), site.GetRecNum()), featurePlain);
                // A site without lines gets that empty place and is compared with zero.
                ASSERT_EQ(there.GetQntyOnHand(), places[{site.GetRecNum()}].onHand) << step;
            }
        }
    }
}

// A sale is checked against what is on hand, with what the same sale took before given back to it.
// A sale that is refused leaves the stored one as it was.
TEST_F(StockTest, NobodySellsMoreThanThereIs) {
    Prefer([](PrefsTag& prefs) {
        prefs.SetPreventNegativeQOH(true);
        prefs.SetEnhancedInventoryReceiving(true);
    });
    const CItem bolt = AddPart("Bolt", 2);
    Post(TVIEW_ITEMRECEIPT, march, bolt, Quantity(10), 20);
    // The goods of the receipt, and their bill.
    Post(TVIEW_BILL, march, bolt, Quantity(10), 20,
         [](CTarget& line) { line.SetAccnt(Special(SPECIAL_INVENTORY_OFFSET)); });
    // The bill goes to the offset account and so pays for goods that the receipt has brought in.
    // There are 10 pieces and not 20, at 20 / 10 = 2.
    EXPECT_EQ(bolt.GetQtyOnHand(), Quantity(10));
    EXPECT_EQ(bolt.GetAvgCost(), Quantity(2));

    CSalesTransaction sale(TVIEW_SALESRECEIPT, nullptr), other(TVIEW_SALESRECEIPT, nullptr);
    const auto save = [&](CSalesTransaction& invoice, DateType32 date, int quantity = 0) {
        // The first call adds the line and later calls reuse it, so saving the same sale again is
        // a change to it and not a second sale.
        CTarget& line = invoice.GetLineCount() > 0 ? invoice.GetLine(0) : invoice.AddItemLine(bolt);
        if (quantity != 0) line.SetQuantity(Quantity(-quantity));
        line.SetAccnt(bolt.GetPostAccnt());
        static_cast<CSalesItemTarget&>(line).SetPrice(Money(8));
        invoice.GetHeader().SetAccnt(Special(SPECIAL_OPENING_BALANCES));
        invoice.SetDate(date);
        invoice.Recalculate();
        return invoice.Save().GetCode();
    };
    EXPECT_EQ(save(sale, march, 11), StockResult::notOnHand);
    EXPECT_EQ(save(sale, NullDate, 1), Result::fail);
    EXPECT_EQ(save(sale, {31, 2, 2026}, 1), Result::fail);
    EXPECT_EQ(save(sale, march, 10), Result::ok);
    // What it has taken already isn't taken twice.
    EXPECT_EQ(save(sale, march, 9), Result::ok);
    // The sale holds 9 and 1 is left, so it may go up to 10, and 11 is refused.
    EXPECT_EQ(save(sale, march, 11), StockResult::notOnHand);
    // Without a quantity it sells one.
    EXPECT_EQ(save(other, march), Result::ok);
    // 10 - 9 - 1 = 0: the refused 11 hasn't replaced the 9.
    EXPECT_EQ(Stored(bolt).GetQtyOnHand(), Quantity(0));
    CSalesTransaction third(TVIEW_SALESRECEIPT, nullptr);
    EXPECT_EQ(save(third, march), StockResult::notOnHand);
}

// When the lines can't be read, the answer is an error or the cautious one, and not a zero that
// looks like an empty shelf.
TEST_F(StockTest, WhatCantBeReadOrLockedIsNotTakenForNothing) {
    const CItem whole = AddPart("Hardware", 1);
    CItem part = AddItem("Bolt", ITEM_INVENTORY, [&](CItem& item) { item.SetParent(whole); });
    const CSite north = AddSite("North");
    EXPECT_TRUE(whole.AllChildrenHaveZeroQtyOnHand());
    Post(TVIEW_BILL, march, part, Quantity(1), 1);
    {
        OtherUser ben(path);
        ASSERT_TRUE(Lock(ben, EL_ITEM, part.GetRecNum()));
        EXPECT_FALSE(whole.AllChildrenHaveZeroQtyOnHand());
    }
    Post(TVIEW_BILL, endOfHistory, part, Quantity(1), 1);  // so that March has to be added up
    // From here each reading of the lines fails, while the items themselves can still be read.
    EXPECT_OK(Db().Execute("ALTER TABLE transaction_lines RENAME TO lost"));
    ItemSiteDataType found;
    EXPECT_TRUE(Result::Failed(part.GetInvInfoPerSite({true}, north, march, found)));
    EXPECT_TRUE(Result::Failed(part.GetInvInfo(march, {})));
    // It can't find out, so it says that there are numbers.
    EXPECT_TRUE(part.HasSerialNumbers());
}

// Each handler works out the third figure from the other two: a new cost or quantity gives the
// value, a new value gives the average cost.
TEST_F(StockTest, TheFormKeepsQuantityCostAndValueInStep) {
    Prefer([](PrefsTag& prefs) { prefs.SetDefaultMarkup(Rate(25)); });
    CItem item(newRecNum, featureSeparateEdit);
    Begin(item, "Bolt", ITEM_INVENTORY);
    CItemEditStateType state;
    state.qtyOnHand = Quantity(3);
    item.SetUnitCost(Money(8));
    EXPECT_TRUE(item.HandleCostChange(&state));
    // 3 x 8 = 24, and the price is 8 plus the markup of 25 percent, which is 10.
    EXPECT_EQ(state.totalValue, Money(24));
    EXPECT_EQ(item.GetSalesPrice(), Money(10));
    item.SetUnitCost(Money(9));
    item.HandleCostChange(&state);
    // The item has a price now, so the markup doesn't overwrite it with 11.25.
    EXPECT_EQ(item.GetSalesPrice(), Money(10));

    state.qtyOnHand = Quantity(6);
    item.HandleQntyOnHandChange(&state);
    EXPECT_EQ(item.GetTotalValue(), Money(54));
    item.SetTotalValue(Money(10));
    item.HandleTotalValueChange(&state);
    // 10 / 6 = 1.66667. Without a quantity there is nothing to divide by, and the cost becomes
    // zero.
    EXPECT_EQ(item.GetAvgCost(), Quantity(1.66667));
    state.qtyOnHand = {};
    item.HandleTotalValueChange(&state);
    EXPECT_EQ(BalPickyCompare(item.GetAvgCost(), ItemAmounts::zeroQuantity), 0);
}

// -- Serial and lot numbers

TEST_F(StockTest, ListsTheNumbersInStock) {
    const CItem bolt = AddPart("Bolt", 1);
    const auto receive = [&](const std::string& number, double quantity) {
        Post(TVIEW_BILL, march, bolt, Quantity(quantity), 1,
             [&](CTarget& line) { line.SetSerialLotNumber(number); });
    };
    const auto listed = [&] {
        return std::string(
            CItem::GetSerialNumberOrLotString(bolt.GetRecNum(), 0, ITEM_INVENTORY).c_str());
    };
    EXPECT_FALSE(bolt.HasSerialNumbers());
    receive("A1", 3);
    // One line can name several pieces: 2 for B2 and C3 is one of each. The next line takes C3
    // away again.
    receive("B2, C3", 2);
    receive("C3", -1);
    // Without serial number tracking a number is listed once, however many pieces it has; with it,
    // once for each piece. A1 has 3 and B2 has 1, which also makes the 4 of GetSNItemQty.
    EXPECT_EQ(listed(), "A1, B2");
    EXPECT_EQ(bolt.GetSNItemQty(), Quantity(4));
    Prefer([](PrefsTag& prefs) { prefs.SetSerialNumberTracking(true); });
    EXPECT_EQ(listed(), "A1, A1, A1, B2");
    // Far more pieces than the text can hold. It drops the blanks after the commas and ends with a
    // whole number: 12 characters up to D4444, then 680 times 6, less the last comma, is 4091.
    receive("D4444", 1e9);
    EXPECT_TRUE(listed().starts_with("A1,A1,A1,B2,D4444,") && listed().ends_with(",D4444"));
    EXPECT_EQ(listed().size(), 4091u);
}

// The sale is saved before the preferences change, because it couldn't be entered without a number
// afterwards. Changing the memo doesn't ask for numbers; changing the quantity, or removing the
// numbers, does.
TEST_F(StockTest, ASaleFromBeforeNumbersWereMandatoryCanStillBeChanged) {
    const CItem bolt = AddPart("Bolt", 1);
    CTransaction sale(TVIEW_INVOICE, nullptr);
    sale.SetDate(march);
    sale.GetHeader().SetAccnt(Special(SPECIAL_OPENING_BALANCES));
    sale.GetFirstLine().SetItem(bolt);
    sale.GetFirstLine().SetAccnt(bolt.GetPostAccnt());
    sale.GetFirstLine().SetQuantity(Quantity(-1));
    ASSERT_OK(sale.Save());
    Prefer([](PrefsTag& prefs) { prefs.SetSerialNumberTracking(true); });
    Prefer([](PrefsTag& prefs) { prefs.SetSerialNumberMandatory(true); });
    sale.GetHeader().SetStrMemo("Paid in cash");
    EXPECT_OK(sale.Save());
    sale.GetFirstLine().SetQuantity(Quantity(-2));
    EXPECT_EQ(sale.Save().GetCode(), StockResult::noSuchSerialNumber);
    // The refused save has left the quantity at -2 in the object, so it takes two numbers, one for
    // each piece.
    sale.GetFirstLine().SetSerialLotNumber("A1, A2");
    EXPECT_OK(sale.Save());
    sale.GetFirstLine().SetSerialLotNumber("");
    EXPECT_EQ(sale.Save().GetCode(), StockResult::noSuchSerialNumber);
}

TEST_F(StockTest, TheDateRuleIsNeverStricterThanTheNumberRule) {
    Prefer([](PrefsTag& prefs) {
        prefs.SetSerialNumberTracking(true);
        prefs.SetExpirationDateTracking(true);
    });
    CItem item = AddPart("Bolt", 1);
    // Runs while the window is open, so it has to be set before the window is shown.
    person.use = [&](FormWinTag& form) {
        // One character for each control in the order of the list, x for one that can be used. So
        // "xxx-xx" says that 1087 alone is disabled.
        const auto usable = [&] {
            std::string controls;
            for (const short id : {1080, 1083, 1085, 1087, 1088, 1089}) {
                controls += form.Find(id)->enabled ? 'x' : '-';
            }
            return controls;
        };
        EXPECT_EQ(form.id, 10807);
        EXPECT_EQ(usable(), "xxx-xx");
        form.Click(1080);
        EXPECT_EQ(usable(), "x-xxxx");
        EXPECT_EQ(item.GetSerialNumberDuplicateWarn(), serialRefuse);
        form.Click(1087);
        form.Click(1081);
        // The item is read while the window is still open: a click reaches it at once and not
        // first with OK. Choosing 1081 has also brought the date rule down to a warning.
        EXPECT_EQ(item.GetExpDateBlankWarn(), emptyExpirationWarned);
        form.Click(1082);
        EXPECT_EQ(usable(), "xxx--x");
        EXPECT_EQ(item.GetExpDateBlankWarn(), emptyExpirationAccepted);
        form.Click(1085);
        EXPECT_EQ(usable(), "xxx---");
        form.Click(1078);
        EXPECT_EQ(usable(), "------");
        form.Click(buttonOK);
    };
    item.ShowSerialLotNumberNewWin(nullptr);
    EXPECT_EQ(item.GetSerialLotNumberEnabled(), serialNotTracked);
    EXPECT_EQ(item.GetSerialNumberValueType(), emptySerialWarned);
    // The window leaves the item locked for writing after OK, and the caller has to release it.
    EXPECT_TRUE(item.IsWriteLocked());
    item.ReleaseWriteLock();
    EXPECT_FALSE(item.IsWriteLocked());
}

// Clicks change the item at once, so Cancel has to put back the setting that says "as the company"
// and not the value that it stood for. Both forms of the window are tried.
TEST_F(StockTest, CancelLeavesToTheCompanyWhatWasLeftToIt) {
    CItem item = AddPart("Bolt", 1);
    for (const bool isNewer : {true, false}) {
        Prefer([&](PrefsTag& prefs) {
            prefs.SetLotNumberTracking(true);
            prefs.SetExpirationDateFeature(isNewer);
        });
        person.use = [&](FormWinTag& form) {
            EXPECT_EQ(form.id, isNewer ? 10806 : 10803);
            if (!isNewer) {
                EXPECT_EQ(form.Find(1054)->GetText(), "Use default (Warn me)");
                form.Enter(1054, serialDontWarn);
            }
            form.Click(isNewer ? 1078 : 1077);
            // Shows that the click did change the item, as otherwise Cancel would have nothing to
            // restore.
            EXPECT_NE(item.GetSerialLotNumberActualValue(), serialMandatoryAsCompany);
            EXPECT_FALSE(form.Find(isNewer ? 1080 : 1054)->enabled);
            form.Click(buttonCancel);
        };
        isNewer ? item.ShowSerialLotNumberNewWin(nullptr) : item.ShowSerialNumberWin(nullptr);
        EXPECT_TRUE(item.IsDirty());
        EXPECT_EQ(item.GetSerialLotNumberActualValue(), serialMandatoryAsCompany);
        EXPECT_EQ(item.GetSerialNumberBlankWarn(), serialWarnAsCompany);
        EXPECT_EQ(item.GetSerialLotNumberEnabled(), serialTracked);
        // Proves that the item still follows the company: turning the preference off changes the
        // answer without touching the item.
        Prefer([](PrefsTag& prefs) { prefs.SetLotNumberTracking(false); });
        EXPECT_EQ(item.GetSerialLotNumberEnabled(), serialNotTracked);
        // The item is used again in the next round, with the other window, and shouldn't bring its
        // lock along.
        item.ReleaseAllLocks();
    }
}

}  // namespace
