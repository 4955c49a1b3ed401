/*
 * Drives two dialogs as a user would: one enters an item's stock and reorder points by site, the
 * other the reorder points of items at a chosen site. The helpers find a table row by its name,
 * type into a cell or copy a value down through the table's menu. The item dialog leaves its
 * entries in rows and state, which the fixture keeps between showings, and nothing is booked
 * before the item is saved. The site dialog stays open while a test changes the lists around it,
 * and writes items and item sites itself with OK.
 */
#include "lists/sites/iteminventorysiteinfo.h"
#include "lists/sites/siteinventorysiteinfo.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/notifications.h"
#include "tests/stock/site_stock.h"

namespace {

using OfItem = ItemInventorySiteInfoDialog;
using OfSite = SiteInventorySiteInfoDialog;
// The columns come from both classes but serve the tables of both dialogs, as do the table, name
// column and menu command of OfItem in the helpers. The two dialogs have to number these alike.
constexpr short quantity = OfItem::quantityColumn, global = OfSite::globalColumn,
                reorder = OfItem::reorderColumn, maximum = OfItem::maximumColumn;

TeskTableTag& TableOf(FormWinTag& form) { return *form.Find(OfItem::table)->rows; }

// The row of that name; -1 for none.
int RowOf(FormWinTag& form, const std::string& name) {
    TeskTableTag& table = TableOf(form);
    for (int row = 0; row < table.GetRowCount(); ++row) {
        // Names are compared as shown, indentation included: a bin is found as "    Shelf" with
        // four blanks, not as "Shelf".
        if (table.GetCell(row, OfItem::nameColumn) == name) return row;
    }
    return -1;
}
// For a name without a row this asks the table for row -1, so a test that wants to know whether a
// row is there uses RowOf.
std::string Cell(FormWinTag& form, const char* name, short column) {
    return TableOf(form).GetCell(RowOf(form, name), column);
}
// True if the table took the text. After a refusal the cause can be read from LastMessage.
bool Type(FormWinTag& form, const char* name, short column, const char* text) {
    return !Result::Failed(TableOf(form).Enter(RowOf(form, name), column, text));
}

// Through the table's menu; false when that doesn't offer it.
bool CopyDown(FormWinTag& form) {
    // Goes the way of a real menu: the form makes it, updates its states, and takes it back.
    // Whether the command is enabled has to be read before the menu is freed, while the command
    // itself is sent afterwards.
    auto* menu = ListData::Pointer<MenuInfo>(form.Send(formGetMenu));
    SetMenuStateTag state{.m_menu = menu};
    form.Send(formSetMenuState, nullptr, ListData(&state));
    const bool isOffered = menu->Find(OfItem::menuCopyDown)->enabled;
    form.Send(formFreeMenu, nullptr, ListData(menu));
    if (isOffered) form.Send(formCommand, nullptr, OfItem::menuCopyDown);
    return isOffered;
}

}  // namespace

// Holds an item, its site rows and the edit state over several showings of the dialog, like the
// item's own form would. The item starts without a record; Edit turns the fixture to a stored one.
class ItemAtSitesTest : public SiteStockTest {
  protected:
    ItemAtSitesTest() {
        Complete(item, "Washer", ITEM_INVENTORY);
        // The unit cost of 2 is what the expected stock values rest on.
        item.SetUnitCost(Dollars(2));
    }
    // Runs before the base fixture is destroyed, so a test may end with the item still locked.
    ~ItemAtSitesTest() override { item.ReleaseAllLocks(); }

    // ShowDialog returns when the dialog is closed, so the test's steps run from within it,
    // through person.use. Without wasShown a dialog that never opened would pass, because none of
    // the expectations in the steps would run.
    void Show(const std::function<void(FormWinTag&)>& use) {
        bool wasShown = false;
        person.use = [&](FormWinTag& form) {
            wasShown = true;
            use(form);
        };
        OfItem().ShowDialog(&item, &rows, &state);
        EXPECT_TRUE(wasShown);
    }
    ResultCode SaveItem() {
        // The exchange leaves rows empty and release gives each row to the item, so no row is
        // owned twice and a later save doesn't add it again.
        for (auto& row : std::exchange(rows, {})) item.AddItemSiteRow(row.release());
        return item.Save(nullptr, 0, &state);
    }
    void Edit(const CItem& stored) {
        // The constructor has already changed this item, so those changes are dropped before it is
        // turned to the stored record. The state is filled last, from the record then set.
        item.DropChanges();
        item.SetRecNum(stored.GetRecNum());
        state.Fill(item);
    }

    CItem item{0, featureSeparateEdit};
    OfItem::Rows rows;
    CItemEditStateType state;
};

TEST_F(ItemAtSitesTest, ANewItemGetsItsOpeningStockAlsoAtASiteThatIsNoLongerShown) {
    // Hidden before the dialog opens, which must nevertheless list it at first, as the typing
    // below shows.
    CSite inactive(van, featurePlain);
    inactive.SetIsHidden(true, nobody);
    ASSERT_EQ(inactive.Save(), Result::ok);
    Show([](FormWinTag& form) {
        EXPECT_EQ(form.title, "Inventory Site Information:Washer");
        EXPECT_FALSE(form.Find(OfItem::averageCostField)->IsShown());
        EXPECT_TRUE(Type(form, "Shop", quantity, "5") && Type(form, "Van", quantity, "3") &&
                    Type(form, "Van", reorder, "2"));
        // 5 at Shop and 3 at Van make 8, and at a cost of 2 each they are worth 16.00.
        EXPECT_EQ(form.Find(OfItem::totalQuantityField)->GetText(), "8");
        EXPECT_EQ(form.Find(OfItem::totalValueField)->GetText(), "16.00");
        // The box starts out checked: the first click hides Van, the second brings it back with
        // its 3, the third hides it again. OK is thus clicked while Van isn't in the table, and
        // its stock must be booked all the same.
        for (const char* shown : {"", "3", ""}) {
            form.Click(OfItem::includeInactiveBox);
            EXPECT_EQ(Cell(form, "Van", quantity), shown);
        }
        // Click answers false when the form has closed and true when it is still open, as after a
        // refused OK.
        EXPECT_FALSE(form.Click(buttonOK));
    });
    ASSERT_EQ(SaveItem(), Result::ok) << CItem::LastFailure();
    EXPECT_EQ(std::pair(OnHand(item, shop), OnHand(item, van)), std::pair(5, 3));
    EXPECT_EQ(Whole(At(item, van).GetReorderLevel()), 2);
    EXPECT_EQ(Stored(item).GetValOnHand(), Dollars(16));
}

TEST_F(ItemAtSitesTest, NoOpeningStockIsBookedAtASiteThatWasDeletedMeanwhile) {
    Show([](FormWinTag& form) {
        EXPECT_TRUE(Type(form, "Shop", quantity, "5") && Type(form, "Van", quantity, "3"));
        form.Click(buttonOK);
    });
    // The site goes after the dialog was left with OK and before the item is saved, so the rows
    // still name it.
    ASSERT_TRUE(Site(van).DeleteElement());
    // The item gets clones, because rows is needed again when the dialog is shown a second time.
    for (const auto& row : rows) item.AddItemSiteRow(row->Clone());
    EXPECT_TRUE(Result::Failed(item.Save(nullptr, 0, &state)));
    EXPECT_NE(CItem::LastFailure().find("Van"), std::string::npos) << CItem::LastFailure();

    // Shown again, the dialog has dropped Van's 3 from the total of 8.
    Show([](FormWinTag& form) {
        EXPECT_EQ(form.Find(OfItem::totalQuantityField)->GetText(), "5");
        form.Click(buttonOK);
    });
    // The rows aren't added a second time before this save. Shop must get its 5 once, not twice,
    // and nothing may be left of Van's 3.
    ASSERT_EQ(item.Save(nullptr, 0, &state), Result::ok) << CItem::LastFailure();
    EXPECT_EQ(std::pair(OnHand(item, shop), Whole(Stored(item).GetQtyOnHand())), std::pair(5, 5));
}

TEST_F(ItemAtSitesTest, BinsHoldTheStockAndSitesTheReorderPoints) {
    AddBin(shop, "Shelf");
    AddBin(van, "Rack");
    Prefer([](PrefsTag& preferences) { preferences.SetBlockIfSiteQtyNegative(true); });
    Show([&](FormWinTag& form) {
        // Nothing has been typed yet, so there is nothing to copy and the command isn't offered.
        EXPECT_FALSE(CopyDown(form));
        // Name, column, text and number of the expected message. Shop has a bin, so its quantity
        // is refused at the site, and reorder point and maximum are refused at the bin. The last
        // two lines need the 4 and 10 typed below: a reorder point of 10 or a maximum of 4 would
        // make both equal, and the reorder point has to be less.
        const std::tuple<const char*, short, const char*, int> refused[] = {
            {"Shop", quantity, "1", 2859},     {"    Shelf", reorder, "1", 2860},
            {"    Shelf", maximum, "1", 2862}, {"    Shelf", quantity, "-1", 1785},
            {"Shop", reorder, "10", 1780},     {"Shop", maximum, "4", 1784}};
        EXPECT_TRUE(Type(form, "Shop", reorder, "4") && Type(form, "Shop", maximum, "10"));
        EXPECT_TRUE(CopyDown(form));
        for (const auto& [name, column, text, message] : refused) {
            EXPECT_FALSE(Type(form, name, column, text)) << message;
            EXPECT_EQ(LastMessage(), OVMessage(message).GetText());
        }
        // The joined cells read "4" and "10": the refused entries changed neither. The bin got no
        // reorder point from the copying.
        EXPECT_EQ(Cell(form, "Van", reorder) + Cell(form, "Van", maximum), "410");
        EXPECT_EQ(Cell(form, "    Rack", reorder), "");
        // The maximum is cleared first, since 50 wouldn't be accepted while it is 10.
        EXPECT_TRUE(Type(form, "Van", maximum, "") && Type(form, "Van", reorder, "50"));

        // The quantity is copied to the other bin but not to Van, which has a bin and so takes no
        // quantity itself.
        EXPECT_TRUE(Type(form, "    Shelf", quantity, "7") && CopyDown(form));
        EXPECT_EQ(Cell(form, "Van", quantity) + Cell(form, "    Rack", quantity), "7");
    });
}

TEST_F(ItemAtSitesTest, ClosingAfterARefusedOKPutsAllBack) {
    Prefer([](PrefsTag& preferences) { preferences.SetPreventNegativeQOH(true); });
    // Stands for a row left by an earlier showing, so there are old values that can be put back.
    rows.emplace_back(new OfItem::Row(shop, 0, ITEM_INVENTORY, 0))->SetQOH(Units(1));
    rows[0]->SetSite("Shop");
    item.SetTotalValue(Dollars(9));
    const DateType32 date = item.GetOpeningQtyDate();
    Show([&](FormWinTag& form) {
        form.Enter(OfItem::dateField, "01/02/2020");
        // A total value of 4 for a quantity of 0 is refused, and the form stays open. The second
        // OK is refused for another reason, the negative quantity.
        Type(form, "Shop", quantity, "0");
        form.Enter(OfItem::totalValueField, "4");
        EXPECT_TRUE(form.Click(buttonOK));
        EXPECT_EQ(LastMessage(), OVMessage(180).GetText());
        Type(form, "Van", quantity, "-3");
        EXPECT_TRUE(form.Click(buttonOK));
        EXPECT_EQ(LastMessage(), OVMessage(1785).GetText());
        FormWinClose(&form, saveAsk, 0);
    });
    // What was there before has to return in three places: the rows, the edit state and the item
    // itself. The test never filled the state; its 1 is the sum that the dialog took from the
    // rows.
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(Whole(rows[0]->GetQOH()), 1);
    EXPECT_EQ(Whole(state.GetQtyOnHand()), 1);
    EXPECT_EQ(item.GetTotalValue(), Dollars(9));
    EXPECT_EQ(item.GetOpeningQtyDate(), date);
}

TEST_F(ItemAtSitesTest, AnExistingItemShowsItsStockAndIsEditedUnderItsLock) {
    // 5 at Shop and 2 without a site: the total counts both, so it is 7 while Shop's row shows 5.
    Book(bolt, {.quantity = 5, .site = shop});
    Book(bolt, {.quantity = 2});
    Edit(bolt);
    Show([](FormWinTag& form) {
        EXPECT_EQ(form.Find(OfItem::totalQuantityField)->GetText(), "7");
        form.Click(buttonCancel);
    });
    EXPECT_EQ(Whole(state.GetQtyOnHand()), 7);
    {
        // Another user holds the item's write lock until the end of this block. The dialog still
        // shows the stock, but the first entry is refused with a message that names the holder,
        // and OK leaves no rows behind.
        const OtherUser ben(path);
        ASSERT_TRUE(
            ben.locks->Acquire({DBMgr::LockKind::write, EL_ITEM, bolt.GetRecNum()}, nullptr));
        Show([&](FormWinTag& form) {
            EXPECT_EQ(Cell(form, "Shop", quantity), "5");
            EXPECT_TRUE(form.Find(OfItem::averageCostField)->IsShown());
            EXPECT_FALSE(Type(form, "Shop", reorder, "2"));
            EXPECT_NE(LastMessage().find("Ben"), std::string::npos);
            form.Click(buttonOK);
        });
        EXPECT_TRUE(rows.empty());
    }
    Show([](FormWinTag& form) {
        // Even with the lock, the quantity of an existing item can't be typed here; reorder point
        // and maximum can.
        EXPECT_FALSE(Type(form, "Shop", quantity, "6"));
        EXPECT_TRUE(Type(form, "Shop", reorder, "2") && Type(form, "Van", maximum, "9"));
        form.Click(buttonOK);
    });
    ASSERT_EQ(SaveItem(), Result::ok) << CItem::LastFailure();
    EXPECT_EQ(OnHand(bolt, shop), 5);
    EXPECT_EQ(Whole(At(bolt, shop).GetReorderLevel()), 2);
    EXPECT_EQ(Whole(At(bolt, van).GetReorderInventoryQnty()), 9);
    // The lock outlasts the save and is given back separately; after that none may be left.
    item.ReleaseWriteLock();
    EXPECT_FALSE(HoldsLocks());
}

TEST_F(ItemAtSitesTest, FollowsTheSiteListWhileItIsOpen) {
    Show([&](FormWinTag& form) {
        Type(form, "Shop", quantity, "1");
        Type(form, "Van", quantity, "3");
        // The lists change under the open dialog, which has to keep what was typed where the site
        // still exists.
        Add<CSite>("Barn");
        CSite renamed(shop, featurePlain);
        renamed.SetName("Store");
        EXPECT_EQ(renamed.Save(), Result::ok);
        EXPECT_TRUE(Site(van).DeleteElement());
        // The new site is added at the end and not sorted in by name.
        EXPECT_EQ(RowOf(form, "Barn"), TableOf(form).GetRowCount() - 1);
        EXPECT_EQ(RowOf(form, "Van"), -1);
        // The renamed site keeps its entry of 1. Van's 3 went with its row, so the total falls
        // from 4 to 1.
        EXPECT_EQ(Cell(form, "Store", quantity), "1");
        EXPECT_EQ(form.Find(OfItem::totalQuantityField)->GetText(), "1");
    });
}

TEST_F(ItemAtSitesTest, ARowOfADeletedSiteSavesNothingHoweverOftenItIsAsked) {
    // Saves an item site with a reorder point of 1, which the second row then finds.
    OfItem::Row first(van, bolt.GetRecNum(), ITEM_INVENTORY, 0);
    first.SetReorder(Units(1));
    ASSERT_OK(first.SaveUserInfo(ITEM_INVENTORY));
    const CSite site = Site(van);
    OfItem::Row row(nullptr, &site, bolt.GetRecNum(), ITEM_INVENTORY);
    EXPECT_EQ(Whole(row.GetReorder()), 1);
    row.SetReorder(Units(2));
    // The lock is taken on purpose, to see that the row gives it up once its site is gone.
    ASSERT_TRUE(row.AcquireInternalLock());
    ASSERT_OK(DeleteItemSitesForSite(site));
    ASSERT_TRUE(Site(van).DeleteElement());
    // Asked twice because the first call may already clean up; the second has to give the same
    // answer. Afterwards the lock must be gone, and saving succeeds without making the item site
    // again.
    EXPECT_TRUE(row.IsDeleted() && row.IsDeleted());
    EXPECT_FALSE(HoldsLocks());
    EXPECT_OK(row.SaveUserInfo(ITEM_INVENTORY));
    EXPECT_TRUE(At(bolt, van).IsNew());
}

class SiteReorderTest : public SiteStockTest {
  protected:
    SiteReorderTest() { CNotify<CNotifyInitMod>::NotifyAll({}); }

    // Opens the dialog by its command; 0 leaves the site argument out. If the dialog is open
    // already, the command turns it to the given site, so there is still one window and the answer
    // is the same form. The reference holds as long as that window does.
    static FormWinTag& Open(int site) {
        CArguments arguments;
        if (site != 0) arguments.PutEdListElem("site", Site(site));
        EXPECT_OK(OVCommands.Execute("ovw:inventory_site_reorder?" + arguments.GetText()));
        EXPECT_EQ(FormWinGetOpen().size(), 1u);
        return *FormWinGetOpen().back();
    }
};

TEST_F(SiteReorderTest, WritesItemsAndItemSitesWithOK) {
    const CItem kit = AddItem("Kit", ITEM_ASSEMBLY);
    AddItem("Fitting");
    AddItem("Old", ITEM_INVENTORY, [](CItem& item) { item.SetIsHidden(true, nobody); });
    Book(bolt, {.quantity = 5, .site = shop});
    FormWinTag& form = Open(shop);
    // The rows are Bolt, Nut and Kit. Fitting, made without a type argument, and the hidden Old
    // get none.
    EXPECT_EQ(TableOf(form).GetRowCount(), 3);
    // Copying goes downward: Kit below gets the 4, while Bolt above stays without a reorder point,
    // as the checks at the end confirm.
    EXPECT_TRUE(Type(form, "Nut", reorder, "4") && CopyDown(form));
    EXPECT_FALSE(Type(form, "Nut", maximum, "4"));
    EXPECT_EQ(LastMessage(), OVMessage(1784).GetText());
    EXPECT_TRUE(Type(form, "Bolt", maximum, "20") && Type(form, "Bolt", global, "6") &&
                CopyDown(form));
    // The first receipt makes the item site.
    Book(nut, {.quantity = 1, .site = shop});
    {
        // While commits fail, OK has to leave the form open with its entries and write nothing.
        // The same form is then accepted after this block without anything being typed again.
        const FailingCommits failing;
        ASSERT_TRUE(form.Click(buttonOK));
        EXPECT_EQ(LastMessage(), "The disk is full.");
        EXPECT_TRUE(At(kit, shop).IsNew());
    }
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_FALSE(HoldsLocks());
    Reopen();
    EXPECT_EQ(Whole(Stored(bolt).GetReorderPoint()), 6);
    // The same column ends up in different fields: for an assembly it is the build point, for
    // other stock the reorder point. The same goes for the value of the site.
    EXPECT_EQ(Whole(Stored(kit).GetAssemblyBuildPoint()), 6);
    EXPECT_TRUE(At(bolt, shop).GetReorderLevel().IsZero());
    EXPECT_EQ(Whole(At(bolt, shop).GetReorderInventoryQnty()), 20);
    EXPECT_EQ(Whole(At(nut, shop).GetReorderLevel()), 4);
    EXPECT_EQ(Whole(At(kit, shop).GetAssemblyBuildPoint()), 4);
    EXPECT_EQ(OnHand(bolt, shop), 5);
}

TEST_F(SiteReorderTest, KeepsWhatIsEnteredForEachSiteUntilOK) {
    FormWinTag& form = Open(shop);
    EXPECT_TRUE(Type(form, "Bolt", reorder, "4") && Type(form, "Nut", global, "6"));
    // The reorder point belongs to the site, so Bolt's cell is empty at Van; the global point
    // belongs to the item, so Nut's 6 stays.
    EXPECT_EQ(form.Enter(OfSite::siteField, "Van"), Result::ok);
    EXPECT_EQ(Cell(form, "Bolt", reorder) + Cell(form, "Nut", global), "6");
    EXPECT_TRUE(Type(form, "Bolt", reorder, "2"));
    EXPECT_EQ(&Open(shop), &form);
    // Back at Shop, the 4 typed there appears again beside the 6. OK then writes the entries of
    // both sites, not just those of the one shown.
    EXPECT_EQ(Cell(form, "Bolt", reorder) + Cell(form, "Nut", global), "46");
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_FALSE(HoldsLocks());
    EXPECT_EQ(Whole(At(bolt, shop).GetReorderLevel()), 4);
    EXPECT_EQ(Whole(At(bolt, van).GetReorderLevel()), 2);
    EXPECT_EQ(Whole(Stored(nut).GetReorderPoint()), 6);
}

TEST_F(SiteReorderTest, CopyDownLeavesOutWhatDoesntFitARow) {
    FormWinTag& form = Open(shop);
    // Bolt stands above Nut, so its 8 is copied down to Nut, where it doesn't fit under the
    // maximum of 5. The message counts the 1 row that was left out, and Nut's cell stays empty.
    EXPECT_TRUE(Type(form, "Nut", maximum, "5") && Type(form, "Bolt", reorder, "8"));
    EXPECT_TRUE(CopyDown(form));
    EXPECT_TRUE(LastMessage().ends_with("less than their maximum: 1.")) << LastMessage();
    EXPECT_EQ(Cell(form, "Bolt", reorder) + Cell(form, "Nut", reorder), "8");
    // Now 4 is less than 5 and 9 more than 8, so both entries are accepted, and the maximum of 9
    // also fits Nut.
    EXPECT_TRUE(Type(form, "Nut", reorder, "4") && Type(form, "Bolt", maximum, "9"));
    EXPECT_TRUE(CopyDown(form));
    EXPECT_EQ(Cell(form, "Nut", maximum), "9");
}

TEST_F(SiteReorderTest, ItsTableGrowsWithTheWindow) {
    FormWinTag& form = Open(shop);
    const FormSize size = FormMgrGetExtent(&form);
    // A reference, so it shows the place after resizing; the wanted size has to be worked out from
    // it before.
    const FormRect& place = form.Find(OfSite::table)->place;
    const FormSize wanted{place.width + 30, place.height + 20};
    FormWinResize(&form, {size.width + 30, size.height + 20});
    FormMgrSetWindowSize(&form);
    EXPECT_EQ(FormSize(place.width, place.height), wanted);
}

TEST_F(SiteReorderTest, TellsOfAPointThatTheItemRefuses) {
    // Bolt has a quantity of 5 here, which doesn't go with a reorder point of 8. The table accepts
    // the 8, and the item refuses it only when OK writes it.
    ASSERT_EQ(Change(bolt, [](CItem& item) { item.SetReorderInventoryQnty(Units(5)); }),
              Result::ok);
    FormWinTag& form = Open(shop);
    EXPECT_TRUE(Type(form, "Bolt", global, "8") && CopyDown(form));
    // The form closes although one item was refused: the message names Bolt, and Nut still gets
    // its 8.
    EXPECT_FALSE(form.Click(buttonOK));
    EXPECT_NE(LastMessage().find(": Bolt."), std::string::npos);
    EXPECT_EQ(Whole(Stored(nut).GetReorderPoint()), 8);
}

TEST_F(SiteReorderTest, IsOneDialogThatTurnsToOtherSitesAndCancelsWithoutATrace) {
    const int shelf = AddBin(shop, "Shelf");
    FormWinTag& form = Open(0);
    // Without a site there is nothing a reorder point could belong to, so typing is refused.
    EXPECT_FALSE(Type(form, "Bolt", reorder, "1"));
    EXPECT_EQ(&Open(van), &form);
    EXPECT_EQ(form.Find(OfSite::siteField)->GetText(), "Van");
    EXPECT_TRUE(Type(form, "Bolt", reorder, "1"));
    // Neither a bin nor the special default site can be chosen. After both refusals the field must
    // still take a proper site.
    EXPECT_TRUE(Result::Failed(form.Enter(OfSite::siteField, shelf)));
    CSite rest(featurePlain);
    rest.FindSpecial(SPECIAL_SITE_DEFAULT, specialCreate);
    EXPECT_TRUE(Result::Failed(form.Enter(OfSite::siteField, rest.GetName())));
    EXPECT_EQ(LastMessage(), OVMessage(2846).GetText());
    EXPECT_EQ(form.Enter(OfSite::siteField, "Shop"), Result::ok);
    // The 1 typed for Van must not show up at Shop.
    EXPECT_EQ(Cell(form, "Bolt", reorder), "");
    EXPECT_TRUE(Type(form, "Bolt", reorder, "1") && Type(form, "Bolt", global, "2"));
    EXPECT_FALSE(form.Click(buttonCancel));
    EXPECT_FALSE(HoldsLocks());
    EXPECT_TRUE(At(bolt, shop).IsNew() && Stored(bolt).GetReorderPoint().IsZero());
}

TEST_F(SiteReorderTest, FollowsItemsAndItemSitesWhileItIsOpen) {
    FormWinTag& form = Open(shop);
    AddItem("Axle", ITEM_INVENTORY);
    // Bolt and Nut have rows 0 and 1, and the new item is put after them, not sorted in by name.
    EXPECT_EQ(RowOf(form, "Axle"), 2);
    ASSERT_TRUE(Stored(nut).DeleteElement());
    EXPECT_EQ(RowOf(form, "Nut"), -1);
    ASSERT_EQ(Change(bolt,
                     [](CItem& item) {
                         item.SetName("Screw");
                         item.SetReorderPoint(Units(3));
                     }),
              Result::ok);
    // Reorder points are saved for both sites behind the dialog's back. It shows Shop, so it has
    // to take the 4 and pass over Van's 9: global 3 and reorder point 4 read "34".
    for (const auto& [site, point] : {std::pair{shop, 4}, {van, 9}}) {
        OfItem::Row elsewhere(site, bolt.GetRecNum(), ITEM_INVENTORY, 0);
        elsewhere.SetReorder(Units(point));
        ASSERT_OK(elsewhere.SaveUserInfo(ITEM_INVENTORY));
    }
    EXPECT_EQ(Cell(form, "Screw", global) + Cell(form, "Screw", reorder), "34");
    ASSERT_TRUE(Site(shop).DeleteElement());
    // Deleting the site that is shown leaves the dialog open without a site, and entries are
    // refused again.
    EXPECT_EQ(form.Find(OfSite::siteField)->GetText(), "");
    EXPECT_FALSE(Type(form, "Screw", reorder, "5"));
}

TEST_F(SiteReorderTest, ForgetsWhatHasNotReachedTheFileButNotWhatWasEntered) {
    FormWinTag& form = Open(shop);
    EXPECT_TRUE(Type(form, "Bolt", reorder, "4"));
    {
        // The open dialog hears of a change before it is committed: it shows the 9 and drops Nut's
        // row, although both the save and the deletion fail in the end.
        const FailingCommits failing;
        CItemSite made(newRecNum, featurePlain);
        made.SetItemId(nut.GetRecNum());
        made.SetSiteId(shop);
        made.SetReorderLevel(Units(9));
        EXPECT_TRUE(Result::Failed(made.Save()));
        EXPECT_EQ(Cell(form, "Nut", reorder), "9");
        EXPECT_FALSE(Stored(nut).DeleteElement());
        EXPECT_EQ(RowOf(form, "Nut"), -1);
    }
    WhatWasSaid();
    // After the failures Nut's row is back without the 9, while Bolt's 4, which was typed, has
    // stayed.
    EXPECT_EQ(Cell(form, "Bolt", reorder) + Cell(form, "Nut", reorder), "4");
    // A maximum of 7 is accepted only because the reorder point of 9 is really gone; with it the
    // entry would be refused.
    EXPECT_TRUE(Type(form, "Nut", maximum, "7"));
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(Whole(At(bolt, shop).GetReorderLevel()), 4);
    EXPECT_EQ(Whole(At(nut, shop).GetReorderInventoryQnty()), 7);
}

// A copy would share the rows that the dialog owns.
static_assert(!std::is_copy_constructible_v<SiteInventorySiteInfoDialog> &&
              !std::is_copy_assignable_v<SiteInventorySiteInfoDialog>);
