// Who supplies an item: the dialog that compares vendors, the text of the alternate ones, and the
// modules of other makers that are told.
#include <filesystem>

#include "lists/items/comparevendordlg.h"
#include "lists/items/comparevendors.h"
#include "lists/sites/el_csite.h"
#include "lists/units/uomunitdata.h"
#include "platform/basekit/resources.h"
#include "platform/formsmith/field_button.h"
#include "platform/hostframe/outside_data.h"
#include "platform/toolbench/date_steps.h"
#include "platform/userdefaults/db_preferences.h"
#include "platform/vendormatch/alternate_vendors.h"
#include "platform/windows/libraries.h"
#include "tests/items/item_books.h"
#include "tests/store/setting.h"

using namespace CompareVendors;
using namespace DMNamelistItemRelation;

namespace {

// Positions in the vendor table, counted from 1. Rows adds them to 169 to get the id of a cell's
// column, so status is 170 and day is 180. A name put in the middle shifts the ids of all that
// follow it.
enum Column {
    status = 1,
    name,
    unit,
    lastPrice,
    lastQty,
    lastOrder,
    price,
    lead,
    part,
    notes,
    day
};

// Each test starts with three vendors and two items. The destructor's body runs before the members
// go, so the company is closed while both environment settings still stand. The library folder is
// reset there because InstallModules may have pointed it at the test modules.
class VendorsTest : public ItemBooksTest {
  protected:
    VendorsTest() { CNotify<CNotifyInitMod>::NotifyAll({}); }
    ~VendorsTest() override {
        CloseCompany();
        SetLibraryFolder("");
    }

    static void InstallModules() {
        // Found from the running program, so the working folder of the test run doesn't matter.
        SetLibraryFolder(std::filesystem::read_symlink("/proc/self/exe").parent_path() /
                         "tests/modules");
    }
    // Since the last look.
    static std::string ModuleCalls() {
        // The text is copied before the variable is emptied, because setenv may invalidate what
        // getenv returned. The variable has to exist, which the calls member sees to.
        const std::string calls = std::getenv("MODULE_CALLS");
        setenv("MODULE_CALLS", "", 1);
        return calls;
    }

    // Without more words a purchase is a bill of today: {3, 7} means three at 7 dollars each. A
    // higher modTime stands for a later entry.
    struct Purchase {
        int quantity, price;
        DateType32 date = GetSystemDate();
        int modTime = 100;
        TViewType view = TVIEW_BILL;
    };
    // Writes a transaction with two targets, a header that carries the vendor and a line that
    // carries the item. The master is written first because both targets are tied to it. A failed
    // assertion leaves just this function, and the test goes on.
    static void Buy(const CItem& item, const CName& vendor, const Purchase& purchase) {
        MasterType master;
        master.SetViewType(purchase.view);
        master.SetDate(purchase.date);
        master.SetModTime(purchase.modTime);
        DBMgr::DMTransactionHelper transaction;
        ASSERT_TRUE(master.Write());
        TargType header, line;
        header.SetHeader(master);
        header.SetName(vendor);
        line.SetMaster(master);
        line.SetItem(item);
        line.SetQuantity(Units(purchase.quantity));
        line.SetUnitPrice(Dollars(purchase.price));
        ASSERT_TRUE(header.Write() && line.Write());
        ASSERT_OK(transaction.Commit());
    }
    // The relation is taken by value and gets its vendor here, so callers name just the fields
    // they care about. The item is the bolt in each case.
    void Relate(const CName& vendor, DBNamelistItemRelation relation) {
        relation.vendor = vendor.GetRecNum();
        ASSERT_OK(IDBNamelistItemRelation::Save(bolt.GetRecNum(), relation));
    }

    static FormWinTag& Open(const CItem& item, int unit = 0) {
        ExecuteCompareVendorDlgCommand(item.GetRecNum(), unit, 0, GetSystemDate());
        return *FormWinGetOpen().back();
    }
    // Cells are joined by bars and each row ends in a semicolon, which overwrites the row's last
    // bar: status and name of a vendor without a status give "|Acme;". At least one column is
    // needed, or there is no bar to overwrite.
    static std::string Rows(FormWinTag& form, std::initializer_list<int> columns) {
        TeskTableTag& table = *form.Find(vendorTable)->rows;
        std::string text;
        for (int row = 0; row < table.GetRowCount(); ++row) {
            for (const int column : columns) text += table.GetCell(row, 169 + column) + '|';
            text.back() = ';';
        }
        return text;
    }
    static std::string Header(FormWinTag& form) {
        std::string text;
        for (const short id : {151, 155, 153, 158, 160, 162})
            text += form.Find(id)->GetText() + '|';
        return text;
    }

    // These are declared ahead of the names and items and so take effect before any of those are
    // added. The second keeps the user's configuration folder inside the folder of the test.
    const Setting calls{"MODULE_CALLS", ""}, settings{"XDG_CONFIG_HOME", folder / "settings"};
    const CName acme = AddName(NAME_VENDOR, "Acme"), best = AddName(NAME_VENDOR, "Best"),
                cheap = AddName(NAME_VENDOR, "Cheap");
    // The figures agree: a cost of 8 with 25 percent on top makes 10. The lambda reads best, which
    // therefore has to be declared before the bolt.
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY, [&](CItem& item) {
        item.SetPurchaseDesc("Bolts & nuts");
        item.SetUnitCost(Dollars(8));
        item.SetSalesPrice(Dollars(10));
        item.SetMarkup(Percent(25));
        item.SetPrefVendor(best);
    });
    const CItem nut = AddItem("Nut", ITEM_NON_INVENTORY);
};

// Three relations and two purchases make four rows. Acme's purchase joins its relation without a
// unit, the relation with unit 9 stands alone, and Cheap gets a row from its purchase although
// nothing is recorded for it.
TEST_F(VendorsTest, RecordedVendorsAndPurchasesMakeOneRowEach) {
    Relate(acme, {.partNumber = "A-7",
                  .price = "1200",
                  .leadTime = "10",
                  .notes = "By rail",
                  .isAlternate = 1,
                  .importDate = "20260309"});
    // A price of zero is shown as an empty cell, and the other unit keeps this apart from Acme's
    // first row.
    Relate(acme, {.price = "0", .unit = 9});
    // Best is the bolt's preferred vendor as well as an alternate one; the status says "Preferred"
    // and the row comes first.
    Relate(best, {.price = "950.5", .isAlternate = 1});
    Buy(bolt, acme, {3, 7});
    Buy(bolt, cheap, {.quantity = 40, .price = 5, .view = TVIEW_ITEMRECEIPT});
    FormWinTag& form = Open(bolt);
    EXPECT_EQ(Header(form), "Bolt||Bolts & nuts|8.00|10.00|25.00|");
    EXPECT_EQ(
        Rows(form, {status, name, lastPrice, lastQty, price, lead, part, notes, day}),
        "Preferred|Best|||950.50||||;Alternate|Acme|7.00|3|1,200.00|10|A-7|By rail|03/09/2026;"
        "|Acme|||||||;|Cheap|5.00|40|||||;");

    // Clicks the heading as a user would and returns that column in its new order. The result 1
    // means that the form took the click.
    const auto sorted = [&](int column) {
        EXPECT_EQ(form.Send(formColumnClicked, form.Find(vendorTable), column), 1);
        return Rows(form, {column});
    };
    EXPECT_EQ(sorted(status), ";;Alternate;Preferred;");
    // Ordered by amount. As text, "1,200.00" would come before "950.50". Empty prices go first,
    // and a second click on the same heading turns the order round.
    EXPECT_EQ(sorted(price), ";;950.50;1,200.00;");
    EXPECT_EQ(sorted(price), "1,200.00;950.50;;;");
    EXPECT_EQ(sorted(name), "Acme;Acme;Best;Cheap;");
}

// Acme's purchase with the highest modTime counts, whatever its date. Two share 200, and the one
// expected was written first and bears the earlier date. Best has no row, as each of its purchases
// is ruled out for a different reason.
TEST_F(VendorsTest, ThePurchaseThatWasEnteredLastWithinAYearCounts) {
    DateType32 yearAgo = GetSystemDate();
    SameDayMonthsLater(yearAgo, -12);
    Buy(bolt, acme, {.quantity = 1, .price = 1, .modTime = 100});
    // Exactly twelve months back is still within the year; the day before that, used for Best
    // below, is not.
    Buy(bolt, acme, {.quantity = 2, .price = 2, .date = yearAgo, .modTime = 200});
    Buy(bolt, acme, {.quantity = 3, .price = 3, .modTime = 200});
    Buy(bolt, best, {.quantity = 4, .price = 4, .date = DateAdd(yearAgo, -1)});
    Buy(bolt, best, {.quantity = 5, .price = 5, .date = DateAdd(GetSystemDate(), 1)});
    Buy(bolt, best, {.quantity = 6, .price = 6, .view = TVIEW_PURCHORD});
    Buy(nut, best, {7, 7});
    // A sale partner that isn't a vendor gets no row, even on a bill.
    Buy(bolt, AddName(NAME_CUSTOMER, "Carl"), {8, 8});
    EXPECT_EQ(Rows(Open(bolt), {name, lastQty, lastOrder}),
              "Acme|2|" + DateToString(yearAgo) + ';');
}

TEST_F(VendorsTest, WhatIsInactiveOrCannotBeReadIsNotTakenForRecorded) {
    Relate(acme, {.price = "3", .isAlternate = 1});
    Relate(cheap, {.price = "4", .isAlternate = 1});
    Buy(bolt, acme, {1, 2});
    // Hiding Acme takes away its relation, with status and price, but not its purchase, so it
    // drops to a plain row below Cheap.
    CName retired(acme.GetRecNum(), featurePlain);
    retired.SetIsHidden(true);
    ASSERT_EQ(retired.Save(), Result::ok);
    EXPECT_EQ(Rows(Open(bolt), {status, name, price}), "Alternate|Cheap|4.00;|Acme|;");

    // With the relations unreadable, the dialog still lists who was bought from and says nothing.
    // The text of alternate vendors comes back empty, with a failed check that has to be announced
    // beforehand.
    ASSERT_OK(Db().Execute("DROP TABLE item_vendors"));
    EXPECT_EQ(Rows(Open(bolt), {status, name}), "|Acme;");
    failedChecks.Expect("pDQE->ExecuteQuery().Succeeded()");
    EXPECT_EQ(CItem::GetAltVendorsString(bolt.GetRecNum()), "");

    EXPECT_EQ(LastMessage(), "");
    // Without the purchases there are no rows at all, and this time the user gets a message.
    ASSERT_OK(Db().Execute("ALTER TABLE transaction_lines RENAME TO lost"));
    EXPECT_EQ(Rows(Open(bolt), {name}), "");
    EXPECT_NE(LastMessage(), "");
}

// A second opening reuses the form for the new item. Best, though preferred, has no row here,
// because it is neither recorded nor bought from.
TEST_F(VendorsTest, TheOneDialogFollowsItsItem) {
    Buy(bolt, acme, {1, 2});
    FormWinTag& form = Open(nut);
    EXPECT_EQ(&Open(bolt), &form);
    EXPECT_EQ(FormWinGetOpen().size(), 1u);

    // This purchase comes after the opening. Saving a new price refreshes the header but not the
    // rows, so Cheap stays out until the change of preferred vendor has them read again.
    Buy(bolt, cheap, {1, 2});
    ASSERT_EQ(Change(bolt,
                     [](CItem& item) {
                         item.SetSalesPrice(Dollars(12));
                         // A markup of 4 dollars on a cost of 8 is shown as 50 percent.
                         item.SetMarkup(Dollars(4));
                     }),
              Result::ok);
    EXPECT_EQ(Header(form), "Bolt||Bolts & nuts|8.00|12.00|50.00|") << "an amount as a percentage";
    EXPECT_EQ(Rows(form, {status, name}), "|Acme;");
    ASSERT_EQ(Change(bolt, [&](CItem& item) { item.SetPrefVendor(cheap); }), Result::ok);
    EXPECT_EQ(Rows(form, {status, name}), "Preferred|Cheap;|Acme;");

    ASSERT_EQ(form.Enter(itemField, "Nut"), Result::ok);
    EXPECT_EQ(Rows(form, {name}), "");
    // Deleting the shown item empties all six header texts but leaves the dialog open.
    ASSERT_TRUE(CItem(nut.GetRecNum(), featurePlain).DeleteElement());
    EXPECT_EQ(Header(form), "||||||");

    FormWinResize(&form, {770, 500});
    EXPECT_EQ(form.Find(vendorTable)->place.width, 750);
    EXPECT_EQ(form.Find(buttonCancel)->place.left, 700);
    EXPECT_EQ(form.Find(buttonCancel)->place.top, 274);
    EXPECT_EQ(form.Send(formCloseAsked), 1);
    EXPECT_TRUE(FormWinGetOpen().empty());
}

// The dialog follows saves and deletions, so it must not keep a change whose commit failed. The
// header is compared both while commits fail and after they work again.
TEST_F(VendorsTest, WhatWasRolledBackIsNotShown) {
    FormWinTag& form = Open(bolt);
    const std::string before = Header(form);
    {
        const FailingCommits failing;
        EXPECT_NE(Change(bolt, [](CItem& item) { item.SetUnitCost(Dollars(99)); }), Result::ok);
        WhatWasSaid();
        EXPECT_EQ(Header(form), before);
        EXPECT_FALSE(Stored(bolt).DeleteElement());
    }
    WhatWasSaid();
    EXPECT_EQ(Header(form), before);
}

TEST_F(VendorsTest, UnitsAreShownWhereTheCompanyHasThem) {
    // Adds up three flags, for label, field and table column: 0 means that no unit is shown, 3
    // that all are.
    const auto showsUnits = [](FormWinTag& form) {
        return form.Find(unitLabel)->shown + form.Find(unitField)->shown +
               form.Find(vendorTable)->rows->Find(169 + unit)->shown;
    };
    EXPECT_EQ(showsUnits(Open(bolt)), 0);
    // An open dialog would be reused, so it is closed to have the next one built under the new
    // preference.
    FormWinClose(FormWinGetOpen().back(), saveNothing, 0);

    Prefer([](PrefsTag& preferences) { preferences.SetUoMFeature(UOM_ADVANCED); });
    UOMWizards::UOMUnitData each{true, "each", "ea", Units(1)}, six{true, "box", "bx", Units(6)};
    std::vector<UOMWizards::UOMUnitData*> related{&six};
    int set = 0;
    ASSERT_EQ(
        CUnit::CreateNewUnitSet(set, "Count", UOM_TYPE_COUNT, each, related, UOM_CREATE_VISIBLE),
        Result::ok);
    const int box = EdListStringToItem(GetUnitListPtr(), "Count:box", 0, searchExact);
    ASSERT_EQ(Change(bolt, [&](CItem& item) { item.SetUnitSet(CUnit(set, featurePlain)); }),
              Result::ok);
    Relate(acme, {.unit = static_cast<std::int16_t>(box)});
    // Entered in single pieces: 12 at 10 dollars are 2 boxes of 6 at 60. The cost of 8 likewise
    // becomes 48 for a box.
    Buy(bolt, acme, {.quantity = 12, .price = 10});
    FormWinTag& form = Open(bolt, box);
    EXPECT_EQ(showsUnits(form), 3);
    EXPECT_EQ(form.Find(unitField)->GetText() + Rows(form, {unit, lastPrice, lastQty}),
              "bxbx|60.00|2;");
    EXPECT_EQ(form.Find(costText)->GetText(), "48.00") << "of a box, too";
    EXPECT_FALSE(form.Find(unitField)->enabled);
    EXPECT_EQ(Open(bolt).Find(unitField)->GetText(), "ea");
}

TEST_F(VendorsTest, AUnitTextThatIsTooLongIsCut) {
    FormWinTag& form = Open(bolt);
    // The form's reference is taken as a Dialog first and then cast down, so that the address is
    // adjusted properly if the base doesn't lie at the start of the derived class.
    auto& dialog =
        static_cast<CompareVendorsDialog&>(*static_cast<Dialog*>(FormWinGetRefCon(&form)));
    dialog.SetUnitText(std::string(200, 'x').c_str());
    EXPECT_EQ(dialog.GetUnitText(), std::string(59, 'x'));
}

// Only the beginning and the end of the calls made on opening are pinned down. ModuleCalls empties
// the record, so the second look holds just what closing the form caused.
TEST_F(VendorsTest, TheItemFormOpensThePanelAndReleasesIt) {
    InstallModules();
    ASSERT_OK(DBPreferences::SetUserDBPreference("EDITITEMFORM.PELMARIS", "OFF"));
    FormWinTag* form = EdListDoEdit(GetItemListPtr(), 0, bolt.GetRecNum());
    ASSERT_TRUE(form);
    const std::string calls = ModuleCalls();
    EXPECT_EQ(calls.rfind("launch"), 0u) << calls;
    EXPECT_TRUE(calls.ends_with("update 0;")) << calls;
    form->Click(buttonCancel);
    EXPECT_EQ(ModuleCalls(), "clean up;");
}

TEST_F(VendorsTest, AQuantityFieldOfAPurchaseOrderLeadsToIt) {
    static constexpr EmbeddedFile files[] = {
        {"line.toml", R"(form.1.objects = [{id = 1, kind = "amount"}])"}, {}};
    ResourceModule module(files);
    // A comparison is already open when the field's button is clicked, which shows that the click
    // turns it to the bolt and doesn't add another.
    Open(nut);
    person.use = [&](FormWinTag& form) {
        FormObjTag* field = form.Find(1);
        field->SetFormat(quantityFormat);
        // Sets the button up anew for the given item and kind of transaction, and returns it, or
        // null where the field gets none.
        const auto turn = [&](const CItem& item, TViewType view, DateType32 date = NullDate) {
            TurnOnOffRateBtn(field, item, CUnit(0, featurePlain), date, CSite(0, featurePlain),
                             view);
            return FormObjGetFieldButton(field);
        };
        EXPECT_FALSE(turn(bolt, TVIEW_BILL));
        ASSERT_TRUE(turn(nut, TVIEW_PURCHORD, {15, 6, 2026}));
        // The parameters are the command, the unit and the date. The date was given as day, month,
        // year and is written month first.
        EXPECT_EQ(FormObjGetFieldButton(field)->parameters, "CompareVendors,0,06/15/2026");
        turn(bolt, TVIEW_PURCHORD)->Click();  // without a date
        // The two are the modal form itself and the one comparison.
        EXPECT_EQ(FormWinGetOpen().size(), 2u);
        EXPECT_EQ(FormWinGetOpen().back()->Find(itemField)->GetText(), "Bolt");
        FormWinGetOpen().back()->Click(buttonCancel);

        EXPECT_FALSE(turn(AddItem("Repair"), TVIEW_PURCHORD));
        Prefer([](PrefsTag& preferences) { preferences.SetAlternateVendorsFeature(false); });
        EXPECT_FALSE(turn(bolt, TVIEW_PURCHORD));
    };
    BalType quantity;
    Dialog().RunModal(&module, 1, nullptr, {{1, &quantity}});
    EXPECT_TRUE(FormWinGetOpen().empty());
}

// Year, month and day are read in turn. A missing day leaves 0 in its place, while letters where
// the month belongs void the whole date.
TEST(ImportDates, AreReadAsFarAsTheyAreDigits) {
    const std::pair<const char*, DateType32> cases[] = {{"20261231", {31, 12, 2026}},
                                                        {"", NullDate},
                                                        {"202603", {0, 3, 2026}},
                                                        {"2026xx05", NullDate}};
    for (const auto& [text, date] : cases) EXPECT_EQ(ParseImportDate(text), date) << text;
}

TEST_F(VendorsTest, AlternateVendorsAreNamedAndFollowAMerge) {
    const auto text = [](const CItem& item) {
        return CItem::GetAltVendorsString(item.GetRecNum());
    };
    EXPECT_EQ(text(bolt), "");
    Relate(cheap, {.isAlternate = 1});
    // A relation alone doesn't make Best an alternate vendor; the flag does.
    Relate(best, {});
    EXPECT_EQ(text(bolt), "Cheap");
    const CItem screw = AddItem("Screw", ITEM_INVENTORY);
    ASSERT_OK(AlternateVendors::Add(screw.GetRecNum(), acme.GetRecNum()));
    ASSERT_OK(AlternateVendors::Add(screw.GetRecNum(), cheap.GetRecNum()));
    // The bolt takes over the vendors of the screw. Its own come first, and Cheap, known to both,
    // is named once.
    ASSERT_FALSE(Result::Failed(Merge(screw, bolt)));
    EXPECT_EQ(text(bolt), "Cheap, Acme");
    EXPECT_EQ(text(screw), "");
}

TEST_F(VendorsTest, TheRecorderIsToldOfEachOpeningIfItLiesBesideTheProgram) {
    InstallModules();
    Open(bolt);
    Open(nut).Click(buttonCancel);
    // Two requests make one call, because the second reuses the open window.
    EXPECT_EQ(ModuleCalls(), "Compare vendors window opened;");

    // Not from the working folder.
    const auto before = std::filesystem::current_path();
    // The modules now lie in the working folder while no library folder is set. They must not be
    // loaded from there, and their absence is no reason for a message. The working folder belongs
    // to the whole process and is put back at once.
    std::filesystem::current_path(std::filesystem::read_symlink("/proc/self/exe").parent_path() /
                                  "tests/modules");
    SetLibraryFolder("");
    Open(bolt);
    std::filesystem::current_path(before);
    EXPECT_EQ(ModuleCalls() + LastMessage(), "");
}

TEST_F(VendorsTest, ThePanelRecommendsForPartsUntilTheFormCloses) {
    static constexpr EmbeddedFile files[] = {{"item.toml", R"(form.1.objects = [
        {id = 1057, kind = "picture"}, {id = 1058, kind = "button"}, {id = 1059, kind = "button"}])"},
                                             {}};
    ResourceModule module(files);
    FormWinTag* form = (new Dialog)->OpenModeless(&module, 1, nullptr);
    // One letter for each of the picture and the two buttons: "X-X" is the open panel, "-X-" the
    // collapsed one.
    const auto shown = [&] {
        std::string ids;
        for (const short id : {1057, 1058, 1059}) ids += form->Find(id)->shown ? 'X' : '-';
        return ids;
    };
    CItem part = bolt, service = AddItem("Repair");
    // Counts how often the panel asks for data while this object lives.
    struct DataService final : CNotify<CNotifyPelmarisDataWanted> {
        void OnNotify(const CNotifyPelmarisDataWanted*) override { ++calls; }
        int calls = 0;
    } data;
    part.ShowHidePelmaris(form);
    EXPECT_EQ(shown() + ModuleCalls() + LastMessage(), "---") << "without the module";

    InstallModules();
    Prefer([](PrefsTag& preferences) { preferences.SetPelmarisIsEnabled(true); });
    ASSERT_OK(DBPreferences::SetUserDBPreference("EDITITEMFORM.PELMARIS", "OFF"));
    part.ShowHidePelmaris(form);
    EXPECT_EQ(shown() + ModuleCalls(), "X-Xlaunch dataSharing=Y&notModal=Y;update 1;");
    EXPECT_EQ(data.calls, 1);
    // Collapsing stores "ON" for the user, and starting the panel again in that state calls
    // nothing in the module. Expanding updates it once more.
    part.ShowRecommendedProductsColapsed(form);
    part.InitializePelmaris(form);
    std::string choice;
    ASSERT_OK(DBPreferences::GetUserDBPreference("EDITITEMFORM.PELMARIS", choice));
    EXPECT_EQ(shown() + choice + ModuleCalls(), "-X-ON");
    part.ShowRecommendedProductsExpanded(form);
    part.FormClose(form);
    // A second close must not clean up again.
    part.FormClose(form);
    EXPECT_EQ(ModuleCalls(), "update 1;clean up;");

    // With the preference off the module is launched without the data sharing parameter, and for
    // this item the panel stays hidden and gets no update.
    Prefer([](PrefsTag& preferences) { preferences.SetPelmarisIsEnabled(false); });
    service.InitializePelmaris(form);
    service.ShowHidePelmaris(form);
    EXPECT_EQ(shown() + ModuleCalls(), "---launch &notModal=Y;");
    form->Click(buttonCancel);
}

}  // namespace
