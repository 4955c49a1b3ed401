/*
 * Items are stored through a shared fixture, the item list is driven through its windows,
 * messages, menu commands and editing functions, and then records, prices, locks and the last
 * message are read back. A test usually adds its items first, sets preferences or scripted answers
 * next, and acts after that, because answers and expected check failures must be in place before
 * the call that needs them. Refusals are checked from two sides: what the user is told, and that
 * the stored data stayed as it was. A second fixture adds one item per type for the drop-down
 * queries.
 */
#include <filesystem>
#include <fstream>

#include "frame/context_sources.h"
#include "lists/items/el_item_notifications.h"
#include "lists/items/el_item_types.h"
#include "lists/items/itemsqlelflist.h"
#include "lists/items/pricemarkupdlg.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/itempricemgr.h"
#include "platform/commandhub/item_menu_commands.h"
#include "platform/hostframe/desktop.h"
#include "platform/hostframe/nudge.h"
#include "platform/rollbook/dictionary_cache.h"
#include "platform/rollbook/item_messages.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/undo.h"
#include "platform/vendormatch/alternate_vendors.h"
#include "tests/items/item_list.h"
#include "tests/store/setting.h"

namespace {

using testing::IsSubstring;

// The data of a notice is ignored and just its arrival is counted. The tests construct a counter
// right before the step they measure, so that notices from the setup don't add to the count.
template <class Data>
struct Counter : CNotify<Data> {
    void OnNotify(const Data*) override { ++count; }
    int count = 0;
};

// The numbers keep the order of the window's columns, so a comparison checks the order as well as
// the choice. Each number is followed by a space, which is why the expected strings end with one.
std::string Fields(const EdListWindow* window) {
    std::string fields;
    for (const auto& column : window->m_columns) fields += std::to_string(column.field) + ' ';
    return fields;
}

// The pointer is taken by const reference, so the result of a loading function can be passed in
// directly. It stays alive until the whole expression is done.
std::string Ids(const std::unique_ptr<PickListTag>& types) {
    std::string ids;
    for (const auto& type : types->entries) ids += std::to_string(type.id) + ' ';
    return ids;
}

// -- The windows

TEST_F(ItemListTest, FixedAssetsHaveAWindowOfTheirOwn) {
    // The look is read before the test adds its items and once more afterwards, when the
    // description has gone from 15 to 16.
    EXPECT_EQ(Open()->GetLook().description, 15);
    AddItem("Van", ITEM_FIXED_ASSET);
    AddItem("Nails", ITEM_NON_INVENTORY);
    const CItem work = AddItem("Work");
    EdListWindow *items = Open(), *assets = Open(fixedAssetView);
    // Nails was added before Work but comes after it here, so the records aren't in the order of
    // their creation.
    EXPECT_EQ(NamesOf(items->GetRecords()), "Work Nails");
    EXPECT_EQ(NamesOf(assets->GetRecords()), "Van");
    EXPECT_EQ(assets->m_help, "HAP_FIXED_ASSET_LIST");
    EXPECT_EQ(items->GetLook().description, 16);
    EXPECT_TRUE(items->GetLook().offersSearch && !assets->GetLook().offersSearch);
    EXPECT_EQ(items->m_columns[3].title, "Type");
    EXPECT_EQ(items->GetCell(work.GetRecNum(), items->m_columns[4]), "Sales");
}

// The windows stay open while the preferences change, and the same pointers are read again. The
// columns must therefore be rebuilt in an open window, not just chosen when it opens.
TEST_F(ItemListTest, TheColumnsOfEachWindowFollowThePreferences) {
    Prefer([](PrefsTag& prefs) { prefs.SetInventory(false); });
    EdListWindow *all = Open(), *parts = Open(inventoryView), *assets = Open(fixedAssetView);
    const std::string ofAssets = Fields(assets);
    EXPECT_EQ(Fields(all), "1 3 4 5 7 9 46 ");
    // One of three windows closes before the next change of preferences. Closing must take away
    // that window's subscriptions alone, or the remaining windows would miss the change and keep
    // their old columns.
    EdListCloseWindow(parts);
    Prefer([](PrefsTag& prefs) {
        prefs.SetInventory(true);
        prefs.SetSalesOrderEnableFlag(true);
        prefs.SetUoMFeature(1);
    });
    EXPECT_EQ(Fields(all), "1 3 4 5 7 8 26 39 9 46 ") << "it has kept its own subscribers";
    // None of the three preferences touches the fixed assets, so their columns must equal the
    // string taken before the change.
    EXPECT_EQ(Fields(assets), ofAssets);
    Prefer([](PrefsTag& prefs) { prefs.SetSalesOrderEnableFlag(false); });
    // With sales orders off, column 26 goes and nothing else does: 8 and 39 belong to the other
    // preferences and stay.
    EXPECT_EQ(Fields(all), "1 3 4 5 7 8 39 9 46 ");

    // The earlier changes may have left these flags set. Cleared first, they can become true just
    // through the new account below.
    all->m_needsDrawing = assets->m_needsDrawing = false;
    Account(ACCNT_INCOME, "Rent");
    EXPECT_TRUE(all->m_needsDrawing && assets->m_needsDrawing);
}

TEST_F(ItemListTest, SaysWhichFieldsAreHiddenAndHowHighARowIs) {
    // The answer depends on the unit setting, the field and the use together. Field 40 for use 2,
    // for example, is hidden at setting 1 and shown at setting 2, while for use 4 it is shown even
    // at setting 0.
    const struct {
        int units, field, use;
        bool isHidden;
    } cases[] = {{0, 39, 2, true},  {0, 44, 3, true}, {0, 45, 2, false}, {0, 40, 4, false},
                 {1, 39, 2, false}, {1, 40, 2, true}, {2, 40, 2, false}};
    for (const auto& each : cases) {
        // The preference is written directly and no window is told, so the list has to work out
        // its answer from the current value at each call.
        PrefGetPrefHandleRef()->SetUoMFeature(each.units);
        EXPECT_EQ(list->Send(ELMSG_QUERY_FIELD_HIDDEN, 0, each.field, each.use), each.isHidden)
            << each.units << ' ' << each.field;
    }
    for (const bool hasLevels : {false, true}) {
        PrefGetPrefHandleRef()->SetPriceLevelActive(hasLevels);
        EXPECT_EQ(list->Send(ELMSG_QUERY_FIELD_HIDDEN, 0, 1, 0, 7), !hasLevels);
    }
    // The message gets a pointer to the first field and a count. With a count of 1 it sees just
    // field 3 and one line is enough. With 2 it also sees field 56, which needs 42 pixels: at 10
    // pixels a line that is 4.2, rounded up to 5.
    const std::int32_t fields[] = {3, 56};
    EXPECT_EQ(list->Send(ELMSG_GET_ROW_LINES, 0, &fields[0], 1, 10), 1);
    EXPECT_EQ(list->Send(ELMSG_GET_ROW_LINES, 0, &fields[0], 2, 10), 5) << "42 pixels";
    // A failed check has to be announced before the call that causes it. With a base height of 0
    // there is nothing to divide by, and the answer falls back to one line.
    failedChecks.Expect("baseHeight > 0");
    EXPECT_EQ(list->Send(ELMSG_GET_ROW_LINES, 0, &fields[0], 2, 0), 1);
}

TEST_F(ItemListTest, TellsOfItsWindowsAndOfThePriceLevels) {
    Counter<CNotifyItemPopupCreated> opened;
    {
        // Windows opened while this object lives count as restored, not as newly opened, and send
        // no notice of creation. The block ends its life before the next window is opened.
        const RestoringDesktop restoring;
        Open(inventoryView);
    }
    EXPECT_EQ(opened.count, 0);
    EdListWindow* window = EdListPopup(list, allItems).CreateEdListPopup(0, nullptr);
    EXPECT_EQ(opened.count, 0) << "not before the operation is over";
    // The notice of a new window is held back until the operation is over. This call ends it, and
    // its result isn't needed.
    WhatWasSaid();
    EXPECT_EQ(opened.count, 1);

    Prefer([](PrefsTag& prefs) { prefs.SetItemProfitabilityFeature(true); });
    // This counter starts after the preference is switched on, so the two notices counted come
    // from closing the window.
    Counter<CNotifyNudgeHighlighter> nudged;
    EdListCloseWindow(window);
    EXPECT_EQ(nudged.count, 2);

    Counter<CNotifyItemPriceLevelDefChanged> levels;
    // The value is flipped rather than set, so there is a real change whatever the preference was
    // before.
    Prefer([](PrefsTag& prefs) { prefs.SetPriceLevelActive(!prefs.GetPriceLevelActive()); });
    EXPECT_EQ(levels.count, 1);
    const int level = Add<CPriceLevel>("Trade");
    EXPECT_EQ(levels.count, 2);
    EXPECT_TRUE(IsPriceLevelUsable(level));
    // Neither 0 nor the number after the newest level belongs to a level, so both ends of the
    // range are refused.
    EXPECT_FALSE(IsPriceLevelUsable(0) || IsPriceLevelUsable(level + 1));
}

// -- Commands

TEST_F(ItemListTest, PassesCommandsOnToTheApplication) {
    // Takes the place of an application command under the same name and writes what it was called
    // with into the caller's string. It holds a reference to that string, so it must be removed
    // before the string goes out of scope.
    struct Recorder : OVCommand {
        Recorder(const char* name, std::string& text) : OVCommand(name, "", ""), heard(text) {}
        ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
            // The question mark is put back between name and arguments, so the text can be
            // compared with the two joined columns of the table.
            heard = GetName() + '?' + arguments.GetText();
            return Result::ok;
        }
        std::string& heard;
    };
    const CItem nails = AddItem("Nails", ITEM_NON_INVENTORY), kit = AddItem("Kit", ITEM_GROUP);
    // For the price command the selected item decides the arguments: a non-inventory part is
    // passed on as 3, a group as 0.
    const struct {
        int command;
        const CItem& item;
        const char *name, *arguments;
    } cases[] = {{menuImportItems, nails, "ovw:import_rde_excel", "?listname=part"},
                 {menuPasteItems, kit, "ovw:rapiddataentry", "?listname=service"},
                 {menuExportItems, kit, "ovw:export_report", "?Report=365"},
                 {menuAdjustPrices, nails, "ovw:adjust_prices", "?ItemType=3"},
                 {menuAdjustPrices, kit, "ovw:adjust_prices", "?ItemType=0"}};
    for (const auto& each : cases) {
        std::string heard;
        // A recorder is registered for one round only. The name of the price command occurs twice
        // in the table, and each recorder refers to the string of its own round.
        OVCommands.Add(new Recorder(each.name, heard));
        Command(each.command, each.item);
        OVCommands.Remove(each.name);
        EXPECT_EQ(heard, std::string(each.name) + each.arguments);
    }
}

TEST_F(ItemListTest, TheMenuLeadsToBothKindsOfSale) {
    EdListWindow* window = Open();
    EXPECT_TRUE(window->DoCommand(menuInvoice));
    EXPECT_TRUE(window->DoCommand(menuSalesReceipt));
    // The invoice command ran just before, so the last message is the one that the sales receipt
    // command left.
    EXPECT_PRED_FORMAT2(IsSubstring, "Sales receipts", LastMessage());
}

TEST_F(ItemListTest, AMarkupFromTheListIsSavedAtOnceOrRefusedInWords) {
    const CItem nails = AddItem("Nails", ITEM_INVENTORY, [](CItem& item) {
        item.SetUnitCost(Dollars(10));
        item.SetSalesPrice(Dollars(12));
    });
    // The lambda below captures this pointer by reference, so a later assignment changes what the
    // scripted user types the next time.
    const char* markup = "50%";
    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(form.Enter(PriceMarkupDlg::markupField, markup), Result::ok);
        form.Click(buttonOK);
    };
    EXPECT_EQ(Command(menuEditMarkup, nails), buttonOK);
    // A cost of 10 with a markup of 50 percent gives 15, which replaces the price of 12 that the
    // item started with.
    EXPECT_EQ(Stored(nails).GetSalesPrice(), Dollars(15));
    EXPECT_EQ(Stored(nails).GetMarkupAction(), 443);

    markup = "100";
    {
        // Commits fail within this block only. The refusal further down therefore has the lock as
        // its cause and not the disk.
        const FailingCommits failing;
        // The user clicks OK, yet the command reports a cancel, because the price couldn't be
        // saved.
        EXPECT_EQ(Command(menuEditMarkup, nails), buttonCancel);
        EXPECT_PRED_FORMAT2(IsSubstring, "The disk is full.", LastMessage());
    }
    // The failed save must have let go of the item's lock. Otherwise the other user couldn't
    // acquire it in the next step.
    EXPECT_FALSE(HoldsLocks());
    const OtherUser ben(path);
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_ITEM, nails.GetRecNum()}, nullptr));
    EXPECT_EQ(Command(menuEditMarkup, nails), buttonCancel);
    // The message has to name the user who holds the lock, so that one knows whom to ask.
    EXPECT_PRED_FORMAT2(IsSubstring, "Ben", LastMessage());
    EXPECT_EQ(Stored(nails).GetSalesPrice(), Dollars(15));
}

TEST_F(ItemListTest, PrintsAnAssemblyAndAFixedAsset) {
    const std::string paper = folder / "paper", printer = folder / "lp";
    // A shell script plays the printer: it copies its standard input to a file. The temporary
    // stream is closed at the end of this statement, so the script is complete before it is run.
    std::ofstream(printer) << "#!/bin/sh\ncat >'" << paper << "'\n";
    // Without the right to execute it, the search along the path would pass the script over and go
    // on to a real printer command.
    std::filesystem::permissions(printer, std::filesystem::perms::owner_all);
    // The folder of the script comes before the inherited path, so its lp is found first.
    const Setting path("PATH", (folder / ".") + ":" + std::getenv("PATH"));
    const auto print = [&](int command, const CItem& item) {
        // What an earlier call printed is removed first. A command that prints nothing then leaves
        // no file, and reading the missing file gives an empty string.
        std::filesystem::remove(paper);
        EXPECT_EQ(Command(command, item), 1);
        std::stringstream printed;
        printed << std::ifstream(paper).rdbuf();
        return printed.str();
    };
    const CItem wheel =
        AddItem("Wheel", ITEM_INVENTORY, [](CItem& item) { item.SetUnitCost(Dollars(7)); });
    const CItem cart = AddItem("Cart", ITEM_ASSEMBLY, [&](CItem& item) {
        item.SetSubCount(2);
        item.SetComponentItem(1, wheel);
        item.SetComponentQty(1, Units(4));
    });
    const std::string assembly = print(menuPrintAssembly, cart);
    EXPECT_PRED_FORMAT2(IsSubstring, "Item: Cart\n", assembly);
    EXPECT_PRED_FORMAT2(IsSubstring, "Income account: Sales\n", assembly);
    EXPECT_PRED_FORMAT2(IsSubstring,
                        "Item        Description  Type      Cost  Qty  Total\n"
                        "Wheel                    Inv Part  7.00    4  28.00\n"
                        "Total cost                                    28.00\n",
                        assembly);
    // A plain part isn't an assembly: the command still returns 1, as the lambda checks, but
    // nothing reaches the printer.
    EXPECT_EQ(print(menuPrintAssembly, wheel), "");
    EXPECT_PRED_FORMAT2(IsSubstring, "Purchase description  A van\n",
                        print(menuPrintFixedAsset, AddItem("Van", ITEM_FIXED_ASSET)));
}

// -- Moves, undo and purge

TEST_F(ItemListTest, AnItemMovesOnlyBelowOneOfItsType) {
    const CItem work = AddItem("Work"), paint = AddItem("Paint"),
                nails = AddItem("Nails", ITEM_NON_INVENTORY), kit = AddItem("Kit", ITEM_GROUP);
    AddItem("Pack", ITEM_GROUP);
    // The move is an argument and so has run before this body compares the last message. A false
    // result alone isn't enough, since the user must also be told the right reason.
    const auto isRefused = [&](bool moved, int warning) {
        return !moved && LastMessage() == OVMessage(warning).GetText();
    };
    EXPECT_TRUE(isRefused(EdListDoMove(list, 0, work.GetRecNum(), nails.GetRecNum()), 317));
    // Nails is the only non-inventory item here, so there is none of its own type that it could be
    // put below.
    EXPECT_TRUE(isRefused(EdListDoIndent(list, 0, nails.GetRecNum(), withHidden), 316));
    CItem group = Stored(kit);
    EXPECT_TRUE(isRefused(ItemValidateSubLevel(list, 0, &group, nullptr, 1), 359));
    // Level 5 gives warning 315 although level 1 already gave 359 for the same group. The level is
    // thus judged before the rule about groups.
    EXPECT_TRUE(isRefused(ItemValidateSubLevel(list, 0, &group, nullptr, 5), 315));

    EXPECT_FALSE(EdListDoMove(list, 0, nails.GetRecNum(), work.GetRecNum()))
        << "it may stand behind the last service, but not below it";

    ASSERT_TRUE(EdListDoMove(list, 0, paint.GetRecNum(), work.GetRecNum()));
    EXPECT_EQ(EdListGetFullName(Stored(paint)), "Work:Paint");
    // The refused move must not take the place of the earlier one as the last edit: the undo that
    // follows has to bring Paint back to the top level.
    EXPECT_TRUE(isRefused(EdListDoMove(list, 0, paint.GetRecNum(), nails.GetRecNum()), 316));
    ASSERT_TRUE(EdListUndoLastEdit());
    EXPECT_EQ(EdListGetFullName(Stored(paint)), "Paint");
}

TEST_F(ItemListTest, AMoveOntoTheSameNameMergesWhereThatIsPossible) {
    // Each nested item has a namesake at the top level, so outdenting it would give two items the
    // same full name. Which pairs can be merged depends on the types: here the service can, the
    // assembly and the non-inventory item can't.
    const CItem top = AddItem("Paint"), part = AddBelow(AddItem("Work"), "Paint");
    const CItem nested = AddBelow(AddItem("Carts", ITEM_ASSEMBLY), "Cart");
    const CItem other = AddBelow(AddItem("Parts", ITEM_NON_INVENTORY), "Work");
    AddItem("Cart", ITEM_ASSEMBLY);
    // Cart meets another assembly of its name and Work meets a service while being a non-inventory
    // item itself. The two are refused with different warnings.
    for (const auto& [item, warning] : {std::pair{&nested, 1354}, {&other, 247}}) {
        EXPECT_FALSE(EdListDoOutdent(list, 0, item->GetRecNum()));
        EXPECT_EQ(LastMessage(), OVMessage(warning).GetText());
    }
    const int line = Enter(TVIEW_INVOICE, part, sales);
    // The answer to the question about merging is queued before the outdent that asks it.
    person.clicks = {"&Yes"};
    EXPECT_TRUE(EdListDoOutdent(list, 0, part.GetRecNum()));
    // The invoice line named the item that was merged away, so it must now refer to the one that
    // remains.
    EXPECT_EQ(Line(line).GetItem().GetRecNum(), top.GetRecNum());
}

TEST_F(ItemListTest, ADeletedItemComesBackWithItsLevelPricesOrNotAtAll) {
    CPriceLevel level(0, featurePlain);
    level.SetName("Trade");
    level.SetType(PRICELEVEL_PER_ITEM);
    ASSERT_TRUE(level.WriteToDisk());
    CItem work = AddItem("Work");
    ASSERT_OK(ItemPriceMgr(EL_PRICE_LEVEL).ChangeOnDisk(work.GetRecNum(), 1, Dollars(9)));
    CName vendor(0, featurePlain);
    vendor.SetType(NAME_VENDOR);
    vendor.SetName("Mill", {});
    ASSERT_TRUE(vendor.WriteToDisk()) << CItem::LastFailure();
    const int mill = vendor.GetRecNum();
    ASSERT_OK(AlternateVendors::Add(work.GetRecNum(), mill));
    ASSERT_TRUE(EdListDoDelete(list, 0, &work, false, deleteNow));

    // The trigger lets the item itself be written but stops its level price, so the undo fails
    // half way. The empty list below shows that the part already written was taken back too.
    ASSERT_OK(
        Db().Execute("CREATE TEMP TRIGGER full BEFORE INSERT ON price_level_items"
                     " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
    EXPECT_FALSE(EdListUndoLastEdit());
    EXPECT_NE(LastMessage(), "");
    EXPECT_EQ(Names(list), "");
    ASSERT_OK(Db().Execute("DROP TRIGGER full"));

    // A failed undo isn't used up. Once the trigger is gone, the same undo can be tried again and
    // succeeds.
    ASSERT_TRUE(EdListUndoLastEdit());
    ItemPriceMgr prices(EL_PRICE_LEVEL);
    // The item is looked up by its name instead of its former record number, since the test
    // doesn't rely on the number being the same.
    ASSERT_OK(prices.Read(EdListStringToItem(list, "Work", 0, searchExact)));
    BalType price;
    EXPECT_EQ(prices.Get(1, price), Result::ok);
    EXPECT_EQ(price, Dollars(9));
    std::vector<int> had;
    // Asks from the vendor's side: the restored item must be the only one for which this vendor is
    // an alternate.
    EXPECT_OK(AlternateVendors::IfAlternateVendor(mill, had));
    EXPECT_EQ(had, std::vector{EdListStringToItem(list, "Work", 0, searchExact)});
}

TEST_F(ItemListTest, AnUndoBringsBackTheLevelPricesThatTheEditHasClearedAndNoOthers) {
    const CItem work =
        AddItem("Work", ITEM_SERVICE, [](CItem& item) { item.SetSalesPrice(Dollars(5)); });
    const int trade = Add<CPriceLevel>("Trade"), club = Add<CPriceLevel>("Club"),
              day = Add<CBillingRateLevel>("Day"), night = Add<CBillingRateLevel>("Night");
    Prefer([](PrefsTag& prefs) { prefs.SetPriceLevelActive(true); });
    const struct {
        EdListTypeType type;
        int first, second;
    } kinds[] = {{EL_PRICE_LEVEL, trade, club}, {EL_BILLING_RATE_LEVEL, day, night}};
    // Writes a level price directly to disk without remembering an undo, so the last edit remains
    // the one made through the change lambda.
    const auto set = [&](EdListTypeType type, int level, std::optional<BalType> price) {
        EXPECT_OK(ItemPriceMgr(type).ChangeOnDisk(work.GetRecNum(), level, price));
    };
    // Whole sets of prices are compared, not single ones, so a price that shouldn't be there fails
    // the check just as a missing one does.
    const auto has = [&](const auto& kind, std::optional<BalType> first,
                         std::optional<BalType> second) {
        ItemPriceMgr expected(kind.type), stored(kind.type);
        if (first) expected.Set(kind.first, *first);
        if (second) expected.Set(kind.second, *second);
        return stored.Read(work.GetRecNum()).Succeeded() && stored == expected;
    };
    // The undo object is made before the change, while the item still has its old state, and is
    // remembered after it. In the other order it would hold the new price.
    const auto change = [&](const BalType& price) {
        auto undo = std::make_unique<ElementUndo>(list, 0, work.GetRecNum());
        EXPECT_EQ(Change(work, [&](CItem& item) { item.SetSalesPrice(price); }), Result::ok);
        ElementUndo::Remember(std::move(undo));
    };
    for (const auto& kind : kinds) set(kind.type, kind.first, Dollars(4));
    change(Dollars(6));
    for (const auto& kind : kinds) {
        set(kind.type, kind.first, Dollars(7));
        set(kind.type, kind.second, Dollars(3));
    }
    // The edit from 5 to 6 cleared no level prices, so undoing it must leave those set since then.
    // The first level keeps 7 and doesn't go back to the 4 it had before the edit.
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(Stored(work).GetSalesPrice(), Dollars(5));
    for (const auto& kind : kinds) EXPECT_TRUE(has(kind, Dollars(7), Dollars(3))) << kind.type;

    person.clicks = {"&Yes"};
    // Turning the price into a percentage asks a question and, once that is answered with yes,
    // clears the level prices of both kinds. This time the undo has to bring back 7 and 3.
    change(Percent(10));
    for (const auto& kind : kinds) EXPECT_TRUE(has(kind, {}, {})) << kind.type;
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    for (const auto& kind : kinds) EXPECT_TRUE(has(kind, Dollars(7), Dollars(3))) << kind.type;
}

TEST_F(ItemListTest, ADeletedTaxComesBackToItsCustomers) {
    const CItem other = AddItem("State", ITEM_SALES_TAX);
    CItem tax =
        AddItem("County", ITEM_SALES_TAX_GROUP, [&](CItem& group) { SetLines(group, {other}); });
    std::vector<int> customers;
    for (const char* name : {"Ann", "Bob", "Cora"}) {
        CName customer(0, featurePlain);
        customer.SetType(NAME_CUSTOMER);
        customer.SetName(name, {});
        EXPECT_EQ(customer.SetTaxItem(tax), Result::ok);
        ASSERT_TRUE(customer.WriteToDisk()) << CItem::LastFailure();
        customers.push_back(customer.GetRecNum());
    }
    ASSERT_TRUE(EdListDoDelete(list, 0, &tax, false, deleteNow)) << CItem::LastFailure();
    // The second customer gets another tax after the deletion. The undo must respect this newer
    // choice and not put the deleted tax back.
    CName changed(customers[1], featurePlain);
    EXPECT_EQ(changed.SetTaxItem(other), Result::ok);
    ASSERT_TRUE(changed.WriteToDisk());
    OtherUser ben(path);
    // Another user holds the first customer, so that record can't be changed. The undo succeeds
    // nevertheless and names this customer in its message.
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, customers[0]}, nullptr));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    // A position of 0 means that the message begins with this text, so the customer named right
    // after the tax is the locked one.
    EXPECT_EQ(LastMessage().find("\"County\" is back. \"Ann\""), 0u) << LastMessage();
    EXPECT_STREQ(CName(customers[1], featurePlain).GetTaxItem().GetName(), "State");
    EXPECT_STREQ(CName(customers[2], featurePlain).GetTaxItem().GetName(), "County");
}

TEST_F(ItemListTest, AnUndoBringsBackTheLinesAndTheBarcode) {
    const CItem wheel = AddItem("Wheel", ITEM_INVENTORY), work = AddItem("Work");
    for (const ItemTypeType type : {ITEM_ASSEMBLY, ITEM_GROUP}) {
        // The name doubles as the barcode and is derived from the type, so the two rounds don't
        // clash in either.
        const std::string name = std::to_string(11111 * type);
        CItem item = AddItem(name.c_str(), type, [&](CItem& fresh) {
            fresh.SetBarcode(name.c_str());
            fresh.SetSubCount(2);
            for (const long line : {0, 1}) {
                const CItem& part = line == 0 ? wheel : work;
                type == ITEM_GROUP ? fresh.SetSubItem(line, part)
                                   : fresh.SetComponentItem(line, part);
            }
        });
        ASSERT_TRUE(EdListDoDelete(list, 0, &item, false, deleteNow));
        ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
        int found = 0;
        // The restored item is found through its barcode, which shows that the barcode was brought
        // back and leads to the right record.
        ASSERT_EQ(item.FindItemUsingBarCode(name.c_str(), found), Result::ok);
        const CItem back(found, featurePlain);
        EXPECT_EQ(back.GetName(), name);
        ASSERT_EQ(back.GetSubCount(), 2);
        EXPECT_TRUE((type == ITEM_GROUP ? back.GetSubItem(1) : back.GetComponentItem(1)) == work);
    }

    Prefer([](PrefsTag& preferences) { preferences.SetBarcodesAreOn(true); });
    CItem printed = AddItem("Nail", ITEM_NON_INVENTORY);
    // This barcode wasn't given by the test but made when the item was added. It is noted before
    // the deletion, because the undo must bring back this very one and not make a new one.
    const std::string automatic = printed.GetBarcode();
    ASSERT_TRUE(EdListDoDelete(list, 0, &printed, false, deleteNow));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    int found = 0;
    ASSERT_EQ(printed.FindItemUsingBarCode(automatic.c_str(), found), Result::ok);
    EXPECT_STREQ(CItem(found, featurePlain).GetName(), "Nail");
}

TEST_F(ItemListTest, APurgeKeepsFixedAssetsAndAllThatUsedItemsNeed) {
    const CItem wheel = AddItem("Wheel", ITEM_INVENTORY);
    const CItem paint = AddBelow(AddItem("Work"), "Paint");
    Enter(TVIEW_INVOICE, paint, sales);
    Enter(TVIEW_INVOICE, AddItem("Kit", ITEM_GROUP, [&](CItem& kit) { SetLines(kit, {wheel}); }),
          sales);
    AddBelow(AddItem("Idle"), "Unused");
    AddItem("Van", ITEM_FIXED_ASSET, [&](CItem& van) { van.SetPostAccnt(supplies); });
    AddItem("Fee", ITEM_OTHER_CHARGE, [&](CItem& fee) { fee.SetPostAccnt(fees); });

    // With accounts purged alone, the unused Fee still exists and still needs its account, so the
    // account stays.
    ASSERT_TRUE(EdListPurge({EL_ACCNT}));
    EXPECT_TRUE(EdListHasElement(GetAccntListPtr(), fees.GetRecNum()));
    ASSERT_TRUE(EdListPurge({EL_ITEM, EL_ACCNT}));
    // Work stays as the parent of the sold Paint, Wheel as a line of the sold Kit, and Van as a
    // fixed asset although nothing uses it. Idle, Unused and Fee go.
    EXPECT_EQ(Names(list), "Work Paint Wheel Van Kit");
    EXPECT_TRUE(EdListHasElement(GetAccntListPtr(), supplies.GetRecNum()));
}

// -- Filters and drop-downs

TEST_F(ItemListTest, CombinesFilters) {
    const CItem work = AddItem("Work"), paint = AddBelow(work, "Paint"), other = AddItem("Other");
    // A filter for one item and what is below it has the item's record number plus 15 as its code,
    // so record 1 would have code 16.
    const auto code = [](const CItem& item) { return item.GetRecNum() + 15; };
    constexpr int none = -1;
    // The common part of two filters is the narrower one if it lies within the other: 8 and 5 give
    // 5. Paint is below Work, so their codes give Paint's, but with the flag withoutParts the
    // first filter covers Work alone and nothing is left.
    const struct {
        int a, b, both;
        std::uint32_t flags = 0;
    } cases[] = {{8, 5, 5},
                 {8, 11, 11},
                 {4, 4, 4},
                 {4, 5, none},
                 {8, 9, none},
                 {3, code(work), code(work)},
                 {6, code(work), none},
                 {code(work), code(paint), code(paint)},
                 {code(work), code(paint), none, EdListCritTag::withoutParts},
                 {code(work), code(other), none}};
    for (const auto& each : cases) {
        const EdListCritTag a{each.a, each.flags, {}}, b{each.b, 0, {}};
        // Both orders are tried, because the result may not depend on which filter comes first.
        for (const auto& [first, second] : {std::pair{&a, &b}, {&b, &a}}) {
            EdListCritTag both{none, 0, {}};
            EXPECT_EQ(EdListCritAnd(list, 0, &both, first, second), each.both != none);
            EXPECT_EQ(both.code, each.both) << each.a << ' ' << each.b;
        }
    }
    const CItem nails = AddItem("Nails", ITEM_NON_INVENTORY);
    // Here the result is a set of bits, one for each record number, instead of a code. Nails is in
    // both filters, while Work is in the first only.
    const EdListCritTag ofSales{8, 0, {}}, ofParts{5, 0, {}};
    EdListCritTag both;
    ASSERT_TRUE(EdListCritAndBits(list, 0, &both, &ofSales, &ofParts));
    EXPECT_TRUE(GetBitN(both.records.get(), nails.GetRecNum()));
    EXPECT_FALSE(GetBitN(both.records.get(), work.GetRecNum()));
}

TEST_F(ItemListTest, TheLineOfADropDownIsCutToItsBuffer) {
    const CItem nails = AddItem("Nails", ITEM_NON_INVENTORY, [](CItem& item) {
        item.SetManPartNum("N-1");
        // The long description makes the line outgrow its buffer.
        item.SetLongDesc(std::string(4095, 'x').c_str());
    });
    // The buffer is twice as large as allowed and filled with a marker. If the first marker left
    // is at elementLineSize, the line used the whole space and not one byte more.
    std::string buffer(2 * elementLineSize, '#');
    list->Send(ELMSG_COPY_ELEMENT_NAME, 0, &nails, buffer.data());
    EXPECT_TRUE(buffer.starts_with("Nails\tN-1\tNon-inventory Part\txxx"));
    EXPECT_EQ(buffer.find('#'), elementLineSize);
}

// Each item is named after the number of its type, so a query's result reads as the list of types
// it found.
class ItemDropDownTest : public ItemListTest {
  protected:
    ItemDropDownTest() {
        Prefer([](PrefsTag& prefs) { prefs.SetInventory(true); });
        for (int type = ITEM_SERVICE; type <= ITEM_SALES_TAX_GROUP; ++type) {
            AddItem(std::to_string(type).c_str(), static_cast<ItemTypeType>(type));
        }
    }
    // "refused" for what the query can't do.
    std::string Query(std::vector<short> views, CFilter* filter = nullptr) {
        CFilterBag bag(ElDictGetComponent(list));
        // The bag takes ownership of the filter. Callers pass one made with new and must not use
        // or delete it afterwards.
        if (filter) bag.Add(std::unique_ptr<CFilter>(filter));
        ElfListType served(list, std::move(views), std::move(bag));
        return ItemSQLElfList(&served).PopulateRowsForDropDown() ? NamesOf(served.m_elements)
                                                                 : "refused";
    }
};

TEST_F(ItemDropDownTest, AQueryFindsTheTypesOfTheViews) {
    // One of the items is called "11 tax", so the string ends with the three names 10, 11 tax and
    // 11.
    const std::string all = "0 1 2 3 4 5 6 7 8 9 10 11 tax 11";
    // Several views add up, and their order counts: 17 followed by 2 finds everything, while 2
    // followed by 17 is refused.
    const std::pair<std::vector<short>, std::string> cases[] = {{{}, all},
                                                                {{17, 2}, all},
                                                                {{2, 3}, "1 2"},
                                                                {{14}, "0 1 2 3 4 5"},
                                                                {{15}, "0 1 2 3 4 5 6 7"},
                                                                {{18}, "10 11 tax 11"},
                                                                {{20, 9}, "0 5 8"},
                                                                {{13}, "refused"},
                                                                {{2, 17}, "refused"},
                                                                {{22}, "refused"}};
    for (const auto& [views, names] : cases) EXPECT_EQ(Query(views), names);

    // The query is compared with a walk over the items for the same view, under both tax models. A
    // rule changed in one of the two ways alone fails here.
    for (const bool isExtended : {false, true}) {
        PrefGetPrefHandleRef()->SetExtendedTaxModel(isExtended);
        for (short view = 14; view <= 21; ++view) {
            std::vector<int> walked;
            AnyElement<CItem>(view, [&](const CItem& item) {
                walked.push_back(item.GetRecNum());
                // Returning false keeps the walk going, so it collects the whole view instead of
                // stopping at the first item.
                return false;
            });
            EXPECT_EQ(Query({view}), NamesOf(walked)) << view;
        }
    }
}

TEST_F(ItemDropDownTest, FiltersNarrowTheQuery) {
    CItem deleted(EdListStringToItem(list, "3", 0, searchExact), featurePlain);
    ASSERT_TRUE(deleted.DeleteElement());
    // Record 1 is the item named 0. It is hidden but not deleted, so whether it appears depends on
    // the filter.
    ASSERT_EQ(Change(CItem(1, featurePlain), [](CItem& item) { item.SetIsHidden(true); }),
              Result::ok);
    EXPECT_EQ(Query({14}, new CLongFilter(1, 1, 0)), "1 2 4 5");
    // This filter looks at the type and not at what is hidden, so item 0 is back and item 4 is
    // left out. Item 3 was deleted and is missing from both results.
    EXPECT_EQ(Query({14}, new CLongFilter(1, 5, 4, CLongFilter::unequal)), "0 1 2 5");
    // The prefix has a capital T but finds "11 tax", so case doesn't matter.
    EXPECT_EQ(Query({18}, new CPrefixFilter(1, 3, "11 T")), "11 tax");
    // What can't be turned into a query is refused as a whole. Leaving the filter out instead
    // would show items that it should have kept away.
    EXPECT_EQ(Query({}, new CLongFilter(1, 5, 4)), "refused");
    EXPECT_EQ(Query({}, new CShortFilter(1, 5, 4)), "refused");
    EXPECT_EQ(Query({}, new CLongFilter(1, 9, 4)), "refused");

    AddItem("Wheel", ITEM_INVENTORY);
    Util::Variant count;
    ASSERT_OK(ListsCDS().GetValue("EDList.InventoryItemTypeCount", count));
    // The fixture's own inventory item and Wheel make two.
    EXPECT_EQ(count.GetString(), "2");
}

// -- Types

TEST_F(ItemListTest, KnowsWhatEachTypeIs) {
    // Runs one predicate over the type numbers from 0 to ITEM_GROUP_END and lists those it
    // accepts, so a type that changes sides shows up in the string.
    const auto typesFor = [](unsigned char (*holds)(ItemTypeType)) {
        std::string types;
        for (int type = 0; type <= ITEM_GROUP_END; ++type) {
            if (holds(static_cast<ItemTypeType>(type))) types += std::to_string(type) + ' ';
        }
        return types;
    };
    PrefGetPrefHandleRef()->SetInventory(false);
    EXPECT_EQ(typesFor(IsAcctgItem), "0 1 2 3 4 5 8 9 10 ");
    EXPECT_EQ(typesFor(IsPhysicalItem), "1 2 3 ");
    EXPECT_EQ(typesFor(ItemTypeNeedsQty), "0 1 2 3 5 7 ");
    EXPECT_EQ(typesFor(ItemTypeCanChange), "3 5 ");
    PrefGetPrefHandleRef()->SetInventory(true);
    // Inventory parts, type 1, can change their type only while inventory is switched on.
    EXPECT_EQ(typesFor(ItemTypeCanChange), "1 3 5 ");

    EXPECT_TRUE(ItemAffectsTransBalance(CItem()) && ItemAffectsTransBalance(AddItem("Work")));
    EXPECT_FALSE(ItemAffectsTransBalance(AddItem("Kit", ITEM_GROUP)));
    EXPECT_FALSE(ItemAffectsTransBalance(AddItem("Sum", ITEM_SUBTOTAL)));
    EXPECT_FALSE(ItemAffectsTransBalance(CItem(groupEndRecNum, featurePlain)));

    // The message takes a pointer to text that may be written to, so the names are arrays and not
    // literals. Words are joined with underscores.
    char name[] = "Other_Charge", tax[] = "Sales_Tax_Item";
    EXPECT_EQ(list->Send(ELMSG_FIND_TYPE, 0, 0, &name[0]), ITEM_OTHER_CHARGE);
    EXPECT_EQ(list->Send(ELMSG_FIND_TYPE, 0, 0, &tax[0]), 0);
}

TEST_F(ItemListTest, OffersTheTypesThatAnItemCanHave) {
    CItem fresh, wheel = AddItem("Wheel", ITEM_INVENTORY), fee = AddItem("Fee", ITEM_OTHER_CHARGE),
                 sold = AddItem("Nails", ITEM_NON_INVENTORY), tax = AddItem("Tax", ITEM_SALES_TAX);
    Enter(TVIEW_INVOICE, sold, sales);
    // An item's present type and the preferences both narrow the choice. Wheel is offered just 1
    // and 2 while inventory is on, and the fee loses 1 and 2 once there are several sites.
    const struct {
        CItem& item;
        bool hasInventory;
        long mode;
        const char* types;
        bool hasSites = false;
    } cases[] = {{fresh, false, anyItemType, "0 3 4 5 6 7 8 9 "},
                 {fresh, true, noFixedAssets, "0 1 2 3 5 6 7 8 9 "},
                 {fresh, true, onlyFixedAssets, "4 "},
                 {wheel, true, anyItemType, "1 2 "},
                 {wheel, false, anyItemType, "0 1 3 5 6 7 8 9 "},
                 {fee, true, anyItemType, "0 1 2 3 5 "},
                 {sold, true, anyItemType, "0 1 3 5 "},
                 {fee, true, anyItemType, "0 3 5 ", true},
                 {tax, false, anyItemType, "0 3 5 6 7 8 9 10 11 "}};
    PrefsTag& preferences = *PrefGetPrefHandleRef();
    // With sales tax off, a fresh item isn't offered types 10 and 11. The tax item in the last row
    // still is, because it already has such a type.
    preferences.SetSalesTaxEnabled(false);
    for (const auto& each : cases) {
        preferences.SetInventory(each.hasInventory);
        preferences.SetMultiSite(each.hasSites);
        EXPECT_EQ(Ids(ItemLoadTypePick(&each.item, false, each.mode)), each.types);
    }
}

TEST_F(ItemListTest, FindsOutWhetherThereIsStockOrASpecialItem) {
    CItem gone = AddItem("Gone", ITEM_INVENTORY);
    ASSERT_TRUE(gone.DeleteElement());
    // The inventory item added above is deleted, so it doesn't count as stock.
    EXPECT_FALSE(ItemInventoryInUse() || SpecialItemExists(SPECIAL_ITEM_SUBTOTAL));
    AddItem("Cart", ITEM_ASSEMBLY);
    // Asking for the special item by its number creates it, as the check before and the one after
    // show. The group's special item wasn't asked for and still doesn't exist.
    ASSERT_TRUE(CItem(SPECIAL_ITEM_SUBTOTAL, featurePlain).IsValid());
    EXPECT_TRUE(ItemInventoryInUse() && SpecialItemExists(SPECIAL_ITEM_SUBTOTAL));
    EXPECT_FALSE(SpecialItemExists(SPECIAL_ITEM_GROUP));
    // This step comes last, since nothing can read the items once their table has another name.
    ASSERT_OK(Db().Execute("ALTER TABLE items RENAME TO lost"));
    EXPECT_TRUE(ItemInventoryInUse()) << "a query that fails isn't taken for a no";
}

TEST_F(ItemListTest, SaysWhenTransactionsCouldNotFollowAnAccount) {
    const CItem work = AddItem("Work");
    const int line = Enter(TVIEW_INVOICE, work, sales);
    // From here to the end of the test commits fail. The invoice is entered before, so it is
    // stored and can be compared.
    const FailingCommits failing;
    const Util::Status replaced = ItemReplaceAccnt(work, fees, sales, itemOnlyAccntChanged, false);
    EXPECT_TRUE(replaced.Failed());
    EXPECT_PRED_FORMAT2(IsSubstring, "left unchanged", replaced.GetMessage());
    EXPECT_EQ(AccountOfLine(line), sales.GetRecNum());
}

TEST_F(ItemListTest, SaysWhenAReplacementCannotEvenBegin) {
    const CItem work = AddItem("Work"), tax = AddItem("Tax", ITEM_SALES_TAX);
    const int line = Enter(TVIEW_INVOICE, work, sales);
    // No transaction begins within one of which the database's layer doesn't know.
    failedChecks.Expect("nothing is half read");
    // The transaction is begun directly in the database, behind the back of the layer that the
    // replacements use. Their own attempt to begin one then fails.
    ASSERT_OK(Db().Execute("BEGIN"));
    const Util::Status results[] = {
        ItemReplaceAccnt(work, fees, sales, itemOnlyAccntChanged, false),
        ItemReplaceVendor(tax, state)};
    // The results are kept and judged after this commit, so the outer transaction is closed before
    // the invoice line is read again.
    ASSERT_OK(Db().Execute("COMMIT"));
    for (const Util::Status& replaced : results) {
        EXPECT_TRUE(replaced.Failed());
        EXPECT_PRED_FORMAT2(IsSubstring, "left unchanged", replaced.GetMessage());
    }
    EXPECT_EQ(AccountOfLine(line), sales.GetRecNum());
}

TEST_F(ItemListTest, WhatReadersOfTheDictionaryKeepEndsWithTheList) {
    struct Kept : DictionaryCache::ManageCache {
        // The shared pointer serves as a sign of life: it is released when this object is
        // destroyed.
        std::shared_ptr<int> alive = std::make_shared<int>();
    };
    const int work = AddItem("Work").GetRecNum();
    auto* kept = new Kept;
    // A weak pointer watches without keeping the value alive, so it expires exactly when the
    // cached object is deleted.
    const std::weak_ptr<int> alive = kept->alive;
    *ElDictGetComponent(CItem::info.dictionary, CElComponent::customFields)
         ->GetDictionaryCacheForElement(work, nullptr) =
        static_cast<DictionaryCache::ManageCache*>(kept);
    // The dictionary was handed a raw pointer and the test doesn't delete it. Ending the list must
    // do so, even though the object is known there only by its base type.
    list->Send(ELMSG_LIST_TERM);
    EXPECT_TRUE(alive.expired());
}

}  // namespace
