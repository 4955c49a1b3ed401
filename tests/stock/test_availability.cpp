/*
 * Drives the window that shows how much of an item is on hand, promised and on order. The fixture
 * books a known stock of bolts, and helpers turn the window's fields and tables into text to
 * compare. Tests change the data, preferences or size while the window is open and check that it
 * follows. Opening it for another item reuses the open window, so a reference to it stays good
 * until it is closed.
 */
#include "lists/sites/availability_button.h"
#include "lists/sites/itemavailability.h"
#include "lists/units/uomunitdata.h"
#include "platform/basekit/resources.h"
#include "platform/commandhub/command.h"
#include "platform/extrapack/inventory_service.h"
#include "platform/formsmith/field_button.h"
#include "platform/frontdesk/main_window.h"
#include "platform/userdefaults/db_preferences.h"
#include "tests/stock/site_stock.h"

using namespace ItemAvailability;

class AvailabilityTest : public SiteStockTest {
  protected:
    AvailabilityTest() {
        CNotify<CNotifyInitMod>::NotifyAll({});
        Prefer([](PrefsTag& preferences) {
            preferences.SetInventory(true);
            preferences.SetSalesOrderEnableFlag(true);
        });
        // With the order below, bolts stand at 24 on hand (20 in the shop and 4 in the van), 12 on
        // order for the shop and 3 sold from the van. The figures expected in the tests build on
        // these.
        Book(bolt, {.quantity = 20, .site = shop});
        Book(bolt, {.quantity = 4, .site = van});
        Book(bolt, {.view = TVIEW_PURCHORD, .quantity = 12, .site = shop});
    }
    // Closing the company also closes the window, while the sites and items of the base class
    // still exist.
    ~AvailabilityTest() override { CloseCompany(); }

    static FormWinTag& Open(const CItem& item, int site = 0) {
        ExecuteAvailabilityCommand(item.GetRecNum(), 0, site, {1, 1, 2001});
        // The command answers nothing itself, so the window is taken from the end of the list of
        // open ones.
        return *FormWinGetOpen().back();
    }
    static std::string Texts(FormWinTag& form, std::initializer_list<short> objects) {
        std::string texts;
        for (const short id : objects) {
            // A hidden object adds nothing, so an empty result means that the whole group is
            // hidden. A shown but empty one still adds its space.
            if (form.Find(id)->shown) texts += form.Find(id)->GetText() + " ";
        }
        return texts;
    }
    // On hand, sold, reserved, available, ordered, to be built.
    static std::string Totals(FormWinTag& form) {
        return Texts(form, {107, 109, 111, 115, 113, 117});
    }
    static std::string AtSite(FormWinTag& form) {
        return Texts(form, {142, 133, 134, 135, 136, 137, 138});
    }
    static std::string Rows(FormWinTag& form, short object) {
        TeskTableTag& table = *form.Find(object)->rows;
        std::string text;
        for (int row = 0; row < table.GetRowCount(); ++row) {
            for (const auto& column : table.objects) {
                // Hidden columns are left out, so the text holds what a person would see, with a
                // bar after each cell.
                if (column->shown) text += table.GetCell(row, column->id) + "|";
            }
            text += "\n";
        }
        return text;
    }
    // Lets a test alter a booked line and its header together. Both are read first, and the header
    // is saved before the line.
    static void Change(int recNum, const std::function<void(MasterType&, TargType&)>& change) {
        TargType line;
        ASSERT_TRUE(line.Read(recNum));
        MasterType master = line.GetMaster();
        change(master, line);
        ASSERT_OK(master.Save());
        ASSERT_OK(line.Save());
    }
    // A pending build of two kits from six bolts.
    void Build(const CItem& kit) {
        const int built = Book(
            kit, {.view = TVIEW_BUILDASSEMBLY, .quantity = 2, .site = shop, .isPending = true});
        Change(built, [&](MasterType& build, TargType& line) {
            // The header has to say which of its lines is the kit being built; the others are
            // parts.
            build.SetAssemblyLine(built);
            // Longer than the details will show, to test where they cut it off.
            line.SetStrMemo(std::string(300, 'm'));
            TargType part;
            part.SetMaster(build);
            part.SetItem(bolt);
            part.SetSite(Site(shop));
            // Parts are taken from stock, so their quantity is negative, while that of the kit is
            // positive.
            part.SetQuantity(Units(-6));
            ASSERT_OK(part.Save());
        });
    }

    // A member, so this order is booked before the receipts in the constructor body. Its record
    // number is kept for the tests that change the order.
    const int sold = Book(bolt, {.view = TVIEW_SALESORDER, .quantity = -3, .site = van});
};

TEST_F(AvailabilityTest, WhatIsPromisedCountsAsThePreferencesSay) {
    const CItem kit = AddItem("Kit", ITEM_ASSEMBLY);
    Build(kit);
    FormWinTag& form = Open(bolt);
    // Available is 24 - 3 sold - 6 reserved for the build = 15. Dashes stand for a figure that
    // doesn't apply, here the number to be built of an item that isn't assembled.
    EXPECT_EQ(Totals(form), "24 3 6 15 12 --- ");
    EXPECT_EQ(form.Find(detailsKindField)->GetText(), "Purchase Orders");
    EXPECT_EQ(Rows(form, sitesTable), "Shop|20|\nVan|4|\n");
    // No site is selected yet, so the part about one site is hidden.
    EXPECT_EQ(AtSite(form), "");
    form.Find(sitesTable)->rows->Select(1);
    // In the van it is 4 - 3 = 1; the build and the purchase order belong to the shop.
    EXPECT_EQ(AtSite(form), "Van 4 3 0 1 0 --- ");

    form.Enter(itemField, "Kit");
    // A pending build adds no stock yet, so the two kits count as to be built and not as on hand.
    EXPECT_EQ(Totals(form), "0 0 0 0 --- 2 ");
    // Kits are not bought, so the details move from purchase orders to a kind that an assembly
    // has.
    EXPECT_EQ(form.Find(detailsKindField)->GetText(), "Sales Orders");
    EXPECT_FALSE(form.Find(purchasesLabel)->enabled);

    Prefer([](PrefsTag& preferences) {
        // With both deductions off, the sold and reserved figures turn into dashes and available
        // equals the 24 on hand.
        preferences.SetAvailIsOnHandMinusOnSO(false);
        preferences.SetIncludeBuildsInQtyAvail(false);
    });
    EXPECT_EQ(&Open(bolt, shop), &form);
    EXPECT_EQ(Totals(form), "24 --- --- 24 12 --- ");
    EXPECT_EQ(AtSite(form), "Shop 20 --- --- 20 12 --- ");
}

TEST_F(AvailabilityTest, DetailsListTheOpenLinesOfEachKind) {
    const CItem kit = AddItem("Kit", ITEM_ASSEMBLY, [](CItem& item) { item.SetLongDesc("Set"); });
    Build(kit);
    const CName customer = AddName(NAME_CUSTOMER, "Ada");
    Change(sold, [&](MasterType& order, TargType& line) {
        order.SetNumber("17");
        line.SetName(customer);
        // Delivered quantities have the sign of the sale: -3 sold and -1 delivered leave 2 open.
        line.SetDeliveredQty(Units(-1));
    });
    Change(Book(bolt, {.view = TVIEW_SALESORDER, .quantity = -9, .site = van}),
           [](MasterType&, TargType& line) { line.SetManuallyClosed(true); });

    FormWinTag& form = Open(bolt, shop);
    EXPECT_FALSE(form.Find(detailsTable)->shown);
    form.Click(detailsButton);
    // This order has no number, so the name of its type stands in the first column; the sales
    // order below shows its 17.
    EXPECT_EQ(Rows(form, detailsTable), "Purchase Order|06/15/2026|||Shop|12|\n");
    form.Enter(detailsKindField, "Pending Builds That Use Bolt");
    EXPECT_EQ(Rows(form, detailsTable), "Build|06/15/2026|Kit|Set|Shop|6|\n");
    form.Enter(detailsKindField, "Sales Orders");
    EXPECT_EQ(Rows(form, detailsTable), "17|06/15/2026|Ada|Van|2|\n");
    // Collects the captions of the columns set to the right, which must be the quantity alone.
    std::string figures;
    for (const auto& column : form.Find(detailsTable)->rows->objects) {
        if (column->isRightAligned && column->shown) figures += column->caption;
    }
    EXPECT_EQ(figures, "Quantity");
    form.Click(selectedSiteOnlyBox);
    // The shop is selected, and the one open sales order is for the van.
    EXPECT_EQ(Rows(form, detailsTable), "");

    form.Enter(itemField, "Kit");
    form.Enter(detailsKindField, "Pending Builds of Kit");
    // The memo takes the place of the item and its description, cut from 300 characters to 199.
    EXPECT_EQ(Rows(form, detailsTable), "Build|06/15/2026|" + std::string(199, 'm') + "|Shop|2|\n");
    form.Click(buttonCancel);
    // The choice of one site outlives the window: it was ticked before closing and is still ticked
    // in a new one.
    EXPECT_EQ(Open(bolt).Find(selectedSiteOnlyBox)->value, FormValue(1));
}

TEST_F(AvailabilityTest, FollowsTransactionsSitesAndItsItem) {
    // Stands in for a real command and keeps the arguments it was run with.
    struct Command : OVCommand {
        Command(const char* name, std::string& arguments)
            : OVCommand(name, "", ""), got(arguments) {}
        ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
            got = arguments.GetText();
            return Result::ok;
        }
        std::string& got;
    };
    // The commands stay registered after the test and refer to this string, so it must not be a
    // local that goes away.
    static std::string got;
    OVCommands.Add(new Command("ovw:salesorder", got));
    OVCommands.Add(new Command("ovw:kestrane_view_item_inventory", got));
    // The service is on just while the window opens. The button it gets then must still work once
    // the service is off.
    KestraneInventory::SetKestraneEnabled(true);
    FormWinTag& form = Open(bolt, van);
    KestraneInventory::SetKestraneEnabled(false);
    form.Click(locationsButton);
    EXPECT_EQ(got, "item=" + KestraneInventory::GetTxnId(bolt.GetRecNum(), bolt.GetTimeStamp()));

    form.Click(detailsButton);
    form.Enter(detailsKindField, "Sales Orders");
    TeskTableTag& details = *form.Find(detailsTable)->rows;
    // Selects the order of June 15, so the test can see whether the selection stays with it.
    ASSERT_TRUE(details.Select(0));
    // This order is dated earlier and goes in above the selected one, which moves from row 0 to
    // row 1. The sold figure grows from 3 to 4.
    Book(bolt, {.view = TVIEW_SALESORDER, .quantity = -1, .site = van, .date = {1, 1, 2026}});
    // Another item at the same site must not change the figures for bolts.
    Book(nut, {.quantity = 50, .site = van});
    WhatWasSaid();
    EXPECT_EQ(Totals(form), "24 4 0 20 12 --- ");
    EXPECT_EQ(AtSite(form), "Van 4 4 0 0 0 --- ");
    ASSERT_EQ(details.current, 1);
    details.Open(1);
    TargType line;
    // The command must have got the header of the first order, which shows that row 1 is still the
    // same line.
    ASSERT_TRUE(line.Read(sold));
    EXPECT_EQ(got, "MasterRecordNumber=" + std::to_string(line.GetMasterRecNum()));
    {
        // While this lives commits fail, so the 100 bolts are rolled back and the totals must not
        // count them.
        const FailingCommits failing;
        Book(bolt, {.quantity = 100, .site = van});
    }
    WhatWasSaid();
    EXPECT_EQ(Totals(form), "24 4 0 20 12 --- ");

    CSite renamed(van, featureSeparateEdit);
    renamed.SetName("Truck");
    ASSERT_EQ(renamed.Save(), Result::ok);
    // A new site joins at the end with no quantity. Its bin Loft is not a site of its own in this
    // table.
    AddBin(Add<CSite>("Barn"), "Loft");
    EXPECT_EQ(Rows(form, sitesTable), "Shop|20|\nTruck|4|\nBarn||\n");
    {
        // Neither the new name nor the new site may stay in the table when saving fails. The rows
        // come back in order of name, and Truck is still the selected site.
        const FailingCommits failing;
        renamed.SetName("Cart");
        EXPECT_NE(renamed.Save(), Result::ok);
        CSite made(newRecNum, featurePlain);
        made.SetName("Attic");
        EXPECT_NE(made.Save(), Result::ok);
    }
    WhatWasSaid();
    EXPECT_EQ(Rows(form, sitesTable), "Barn||\nShop|20|\nTruck|4|\n");
    EXPECT_EQ(form.Find(siteHeading)->GetText(), "Truck");

    CItem unused = AddItem("Washer", ITEM_INVENTORY);
    Open(unused);
    ASSERT_TRUE(unused.DeleteElement());
    // The item was deleted while shown. Its name is empty, and each of the six totals leaves just
    // its space.
    EXPECT_EQ(form.Find(itemField)->GetText() + Totals(form), "      ");
    CloseCompany();
    EXPECT_TRUE(FormWinGetOpen().empty());
}

TEST_F(AvailabilityTest, ShowsInactiveSitesOnlyWhereTheItemIs) {
    const auto hide = [](int recNum, bool isHidden) {
        CSite site(recNum, featureSeparateEdit);
        site.SetIsHidden(isHidden, nobody);
        EXPECT_EQ(site.Save(), Result::ok);
    };
    const int barn = Add<CSite>("Barn");
    hide(van, true);
    hide(barn, true);
    FormWinTag& form = Open(bolt);
    // Both sites are inactive, but the van still holds four bolts and must be shown. The barn
    // holds none and is left out.
    EXPECT_EQ(Rows(form, sitesTable), "Shop|20|\nVan|4|\n");
    // An active site is listed even without stock; in the open window it is added at the end.
    hide(barn, false);
    EXPECT_EQ(Rows(form, sitesTable), "Shop|20|\nVan|4|\nBarn||\n");
    Open(nut);
    // The van has no nuts, so being inactive now hides it. Loading the window for another item
    // lists the sites by name again.
    EXPECT_EQ(Rows(form, sitesTable), "Barn||\nShop||\n");
}

TEST_F(AvailabilityTest, FollowsAMergeOfSitesWithTheCacheOn) {
    SwitchCache("1");
    FormWinTag& form = Open(bolt, shop);
    CSite survivor = Site(shop);
    ASSERT_TRUE(Site(van).Merge(survivor));
    WhatWasSaid();
    // The stock adds up to 20 + 4 = 24. The three sold from the van move along, so 24 - 3 = 21 are
    // available in the shop.
    EXPECT_EQ(Rows(form, sitesTable), "Shop|24|\nVan||\n");
    EXPECT_EQ(AtSite(form), "Shop 24 3 0 21 12 --- ");
}

TEST_F(AvailabilityTest, DetailsThatCantBeReadAreNotTakenForNone) {
    FormWinTag& form = Open(bolt);
    form.Click(detailsButton);
    Book(bolt, {.view = TVIEW_PURCHORD, .quantity = 1, .site = shop});
    // The new order puts the shown details out of date, and without this table they can't be read.
    // That must lead to a message, not to an empty list that looks like no orders.
    ASSERT_OK(Db().Execute("ALTER TABLE transactions RENAME TO gone"));
    EXPECT_NE(LastMessage().find("transactions"), std::string::npos);
}

TEST_F(AvailabilityTest, ShowsQuantitiesInTheChosenUnit) {
    Prefer([](PrefsTag& preferences) { preferences.SetUoMFeature(2); });
    // A box holds six, so 9 on hand become 1.5 and 12 ordered become 2 when boxes are chosen.
    UOMWizards::UOMUnitData each{true, "each", "ea", Units(1)}, box{true, "box", "bx", Units(6)};
    std::vector<UOMWizards::UOMUnitData*> related{&box};
    int set = 0;
    ASSERT_EQ(
        CUnit::CreateNewUnitSet(set, "Count", UOM_TYPE_COUNT, each, related, UOM_CREATE_VISIBLE),
        Result::ok);
    const CItem egg = AddItem("Egg", ITEM_INVENTORY,
                              [&](CItem& item) { item.SetUnitSet(CUnit(set, featurePlain)); });
    Book(egg, {.quantity = 9, .site = shop});
    Book(egg, {.view = TVIEW_PURCHORD, .quantity = 12, .site = shop});

    FormWinTag& form = Open(egg);
    form.Click(detailsButton);
    // One of the two unit objects is hidden, so the unit appears once.
    EXPECT_EQ(Texts(form, {unitField, unitText}) + Totals(form), "ea 9 0 0 9 12 --- ");
    EXPECT_EQ(Rows(form, sitesTable), "Shop|9|\nVan||\n");
    EXPECT_EQ(form.Enter(unitField, "bx"), Result::ok);
    EXPECT_EQ(Totals(form), "1.5 0 0 1.5 2 --- ");
    EXPECT_EQ(Rows(form, sitesTable), "Shop|1.5|\nVan||\n");
    // The details name the unit in a column of their own, which isn't shown when units are off.
    EXPECT_EQ(Rows(form, detailsTable), "Purchase Order|06/15/2026|||Shop|2|bx|\n");
}

TEST_F(AvailabilityTest, TheWindowKeepsItsSizeAndItsColumns) {
    Prefer([](PrefsTag& preferences) { preferences.SetMultiSite(false); });
    // A pointer and not a reference, because the window is closed and opened again below. The
    // helpers capture it by reference and so follow it to the new window.
    FormWinTag* form = &Open(bolt);
    const auto place = [&](short object) { return form->Find(object)->place; };
    // Answers a reference, so that a test can also set the width as a person dragging the column
    // would.
    const auto column = [&](int at) -> int& {
        return form->Find(detailsTable)->rows->objects[at]->place.width;
    };
    EXPECT_FALSE(form->Find(sitesTable)->shown);
    const int left = place(incomingHeading).left, height = place(detailsTable).height;
    // At a width of 558 the heading stays where it was; one more moves it by one.
    FormWinResize(form, {558, 500});
    EXPECT_EQ(place(incomingHeading).left, left);
    FormWinResize(form, {559, 500});
    EXPECT_EQ(place(incomingHeading).left, left + 1);

    form->Click(detailsButton);
    // This column takes what is left of the table after 391 for the rest.
    EXPECT_EQ(column(3), place(detailsTable).width - 391);
    FormWinResize(form, {559, 395});
    // Hiding and showing the details again must neither lose the height gained nor shift the
    // heading.
    form->Click(detailsButton);
    form->Click(detailsButton);
    EXPECT_EQ(place(detailsTable).height, height + 100);
    EXPECT_EQ(place(incomingHeading).left, left + 1);

    const auto reopen = [&] {
        form = &Open(bolt);
        form->Click(detailsButton);
    };
    column(0) = 33;
    // Closing stores the widths, and the next window must start with the 33 set above.
    form->Send(formCloseAsked);
    reopen();
    EXPECT_EQ(column(0), 33);
    form->Click(buttonCancel);
    // Stored after the window is closed, so that closing can't overwrite it. The list is too short
    // to be used; taking it would make the first column 1 wide and not 107.
    ASSERT_OK(DBPreferences::SetUserDBPreference("A2P_DETAIL_COLWIDTHS", "1,2,3,"));
    reopen();
    EXPECT_EQ(column(0), 107);
}

TEST_F(AvailabilityTest, AQuantityFieldLeadsToItAlsoFromAModalForm) {
    // The files of a module end with an empty entry.
    static constexpr EmbeddedFile files[] = {
        {"line.toml", R"(form.1.objects = [{id = 1, kind = "amount"}])"}, {}};
    ResourceModule module(files);
    const CUnit noUnit(0, featurePlain);
    // The window is already open for another item, so the button has to bring it to bolts in the
    // van.
    Open(nut);
    BalType quantity;
    bool wasShown = false;
    // Called for the modal form and again for the window that the button opens, so the form number
    // tells the two apart.
    person.use = [&](FormWinTag& form) {
        if (form.id != 1) {
            EXPECT_EQ(FormWinGetOpen().size(), 2u);
            EXPECT_EQ(AtSite(form), "Van 4 3 0 1 0 --- ");
            wasShown = true;
            return;
        }
        FormObjTag* field = form.Find(1);
        field->SetFormat(quantityFormat);
        TurnOnOffQtyWAvlBtn(field, nut, noUnit, {15, 6, 2026}, Site(shop));
        FieldButton* button = FormObjGetFieldButton(field);
        ASSERT_TRUE(button && button->picture);
        EXPECT_EQ(button->picture->name, "quantity available");
        // A second call gives the same button a new item and site; the pointer taken above is
        // still used for the click.
        TurnOnOffQtyWAvlBtn(field, bolt, noUnit, NullDate, Site(van));
        button->Click();
        // This item isn't kept in stock, so the button must go away.
        TurnOnOffQtyWAvlBtn(field, AddItem("Repair"), noUnit, NullDate, Site(van));
        EXPECT_FALSE(FormObjGetFieldButton(field));
    };
    // The picture is loaded before the form runs and freed after it closes, as the button shows it
    // in between.
    LoadAvailabilityButtonBitmap();
    Dialog().RunModal(&module, 1, nullptr, {{1, &quantity}});
    FreeAvailabilityButtonBitmap();
    // The checks on the window sit in a callback, and without this the test would pass even if it
    // was never opened.
    EXPECT_TRUE(wasShown);
}
