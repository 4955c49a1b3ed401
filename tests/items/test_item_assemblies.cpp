// What assemblies cost, how many can be built, and where an item is used.
#include "lists/items/assemblycomponentsquery.h"
#include "lists/items/el_citem_table_row.h"
#include "lists/items/whereuseddlg.h"
#include "platform/basekit/memory_manager.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/rights.h"
#include "tests/items/figures.h"

namespace {

using namespace ItemFigures;
using ItemAmounts::noQuantity;

// Costs at the start: a wheel is 4 bolts and a rim, 4 + 10 = 14; an axle is 2 wheels and 2 bolts,
// 28 + 2 = 30; the cart is a bolt, 2 axles and a wheel, 1 + 60 + 14 = 75. The figures in the tests
// follow from these, so a changed quantity here moves most of them.
class AssemblyTest : public Fixture {
  protected:
    // The cart has bolts of its own, in its wheels and in its axle, which has wheels too.
    const CItem bolt = AddPart("Bolt", 1), rim = AddPart("Rim", 10);
    // A line without a quantity counts as one piece.
    const CItem wheel = AddAssembly("Wheel", {{bolt, Quantity(4)}, {rim, noQuantity}});
    const CItem axle = AddAssembly("Axle", {{wheel, Quantity(2)}, {bolt, Quantity(2)}});
    const CItem cart = AddAssembly(
        "Cart", {{bolt, Quantity(1)}, {axle, Quantity(2)}, {wheel, Quantity(1)}}, [](CItem& item) {
            // Half on top of the cost, and the price is worked out anew whenever the cost changes.
            item.SetMarkup(Rate(50));
            item.SetPrefAssemblyMarkup(1);
        });

    // Works on a copy, so the constant items of the fixture can be passed.
    static bool SetCost(CItem item, double cost) {
        item.SetProperUnitCost(Money(cost));
        return Saved(item);
    }
    // Reads the item back, so the text shows what was stored, each quantity directly before its
    // name: "1Bolt2Axle1Wheel".
    static std::string Components(const CItem& assembly) {
        const CItem stored = Stored(assembly);
        std::string text;
        for (short line = 0; line < stored.GetComponentCount(); ++line) {
            text +=
                Money2Str(stored.GetComponentQty(line)) + stored.GetComponentItem(line).GetName();
        }
        return text;
    }
    // Takes over the block and frees it through the memory manager it came from. The list starts
    // with one empty text, so n tabs give n + 1 texts, empty ones included.
    static std::vector<std::string> Split(char* block) {
        std::vector<std::string> texts(1);
        for (const char letter : std::string(block)) {
            letter == '\t' ? void(texts.emplace_back()) : texts.back().push_back(letter);
        }
        Util::GetMemoryManager().Free(block);
        return texts;
    }

    // Runs the dialog.
    void WhereUsed(const CItem& item, const std::function<void(FormWinTag&, TeskTableTag&)>& use) {
        // Shows that the dialog came up at all; otherwise the checks inside the callback could be
        // skipped unnoticed.
        bool isShown = false;
        person.use = [&](FormWinTag& form) {
            isShown = true;
            use(form, *form.Find(WhereUsedDlg::table)->rows);
            // Ends the modal run; without it DoModal would have no reason to return.
            form.Click(buttonCancel);
        };
        WhereUsedDlg().DoModal(item);
        // The callback refers to locals of this function and must not outlive it.
        person.use = nullptr;
        EXPECT_TRUE(isShown);
    }
    static std::string Listed(TeskTableTag& table) {
        std::string names;
        for (int row = 0; row < table.GetRowCount(); ++row) {
            names += table.GetCell(row, WhereUsedDlg::nameColumn) + " ";
        }
        return names;
    }
    std::string Replace(FormWinTag& form) {
        // Cleared first, so that the text returned belongs to this click.
        person.messages.clear();
        form.Click(WhereUsedDlg::replaceButton);
        return LastMessage();
    }
};

// A price that was set directly keeps its ratio to the cost, even across a cost of zero, where no
// ratio can be formed: 9 over 3 comes back as 9 once the cost is 3 again.
TEST_F(AssemblyTest, APriceFromCodeComesBackWithTheCost) {
    const CItem pin = AddPart("Pin", 3);
    const CItem clasp = AddAssembly("Clasp", {{pin, Quantity(1)}}, [](CItem& item) {
        item.SetProperSalesPrice(Money(9));
        item.SetPrefAssemblyMarkup(1);
    });
    for (const double cost : {0, 3}) ASSERT_TRUE(SetCost(pin, cost));
    EXPECT_EQ(Stored(clasp).GetSalesPrice(), Money(9));
    ASSERT_TRUE(SetCost(pin, 0));
    CItem priced(clasp.GetRecNum(), featurePlain);
    // Set while the cost is zero, 12 replaces the remembered price. It stands when the cost
    // returns to 3, and from then on is four times the cost, so 6 gives 24.
    priced.SetProperSalesPrice(Money(12));
    ASSERT_TRUE(Saved(priced));
    ASSERT_TRUE(SetCost(pin, 3));
    EXPECT_EQ(Stored(clasp).GetSalesPrice(), Money(12));
    ASSERT_TRUE(SetCost(pin, 6));
    EXPECT_EQ(Stored(clasp).GetSalesPrice(), Money(24));
    // At a cost of 6 this is three times the cost, so 3 gives 9.
    priced.SetProperSalesPrice(Money(18));
    ASSERT_TRUE(Saved(priced));
    ASSERT_TRUE(SetCost(pin, 3));
    EXPECT_EQ(Stored(clasp).GetSalesPrice(), Money(9));

    // A markup in dollars is added, not multiplied: 10 + 5 = 15, before and after the zero.
    const CItem brooch = AddAssembly("Brooch", {{pin, Quantity(1)}}, [](CItem& item) {
        item.SetMarkup(Money(5));
        item.SetPrefAssemblyMarkup(1);
    });
    for (const double cost : {10, 0, 10}) ASSERT_TRUE(SetCost(pin, cost));
    EXPECT_EQ(Stored(brooch).GetSalesPrice(), Money(15));
}

TEST_F(AssemblyTest, ANewCostReachesAllThatAreBuiltFromTheItem) {
    EXPECT_EQ(cart.GetUnitCost(), Money(75));
    // This cost was entered by hand and stays at 1, whatever the bolt costs.
    const CItem fixed = AddAssembly("Fixed", {{bolt, Quantity(1)}}, [](CItem& item) {
        item.SetPrefCostOverride(assemblyCostEntered);
    });
    // Priced at five times its cost of 2; when the cost doubles to 4, the price goes to 20.
    const CItem imported = AddAssembly("Imported", {{bolt, Quantity(2)}}, [](CItem& item) {
        item.SetProperSalesPrice(Money(10));
        item.SetPrefAssemblyMarkup(1);
    });
    const CItem gift = AddPart("Gift", 0);
    const CItem hamper = AddAssembly("Hamper", {{gift, Quantity(1)}}, [](CItem& item) {
        item.SetProperSalesPrice(Money(30));
        item.SetPrefAssemblyMarkup(1);
    });
    // The wheel wasn't told to let its price follow, so 27 stays and the markup gives way: with
    // the bolt at 2 the wheel costs 18, and 27 is 50 percent more.
    CItem priced(wheel);
    priced.SetProperSalesPrice(Money(27));
    priced.SetMarkup(Rate(0));
    ASSERT_TRUE(Saved(priced));

    // One save reaches every level: wheel 8 + 10 = 18, axle 36 + 4 = 40, cart 2 + 80 + 18 = 100,
    // which at half on top sells for 150.
    ASSERT_TRUE(SetCost(bolt, 2));
    EXPECT_EQ(Stored(axle).GetUnitCost(), Money(40));
    EXPECT_EQ(Stored(cart).GetUnitCost(), Money(100));
    EXPECT_EQ(Stored(cart).GetGrossUnitCost(), Money(100));
    EXPECT_EQ(Stored(cart).GetSalesPrice(), Money(150));
    EXPECT_EQ(Stored(wheel).GetSalesPrice(), Money(27));
    EXPECT_EQ(Stored(wheel).GetMarkup(), Rate(50));
    EXPECT_EQ(Stored(fixed).GetUnitCost(), Money(1));
    EXPECT_EQ(Stored(imported).GetUnitCost(), Money(4));
    EXPECT_EQ(Stored(imported).GetSalesPrice(), Money(20));

    // There was no cost that the price could have been a markup over.
    ASSERT_TRUE(SetCost(gift, 10));
    EXPECT_EQ(Stored(hamper).GetSalesPrice(), Money(30));
    // The cost of 10 left the price alone but gave it a ratio of three, so 20 now makes 60.
    ASSERT_TRUE(SetCost(gift, 20));
    EXPECT_EQ(Stored(hamper).GetSalesPrice(), Money(60));
}

// Changing the company's choice recalculates the assemblies that defer to it and also what is
// built from them. The gift has no such setting but contains the chain.
TEST_F(AssemblyTest, CostsWithoutAChoiceOfTheirOwnFollowTheCompanys) {
    const auto asCompany = [](CItem& item) { item.SetPrefCostOverride(assemblyCostAsCompany); };
    const CItem pin = AddPart("Pin", 3);
    const CItem clasp = AddAssembly("Clasp", {{pin, Quantity(2)}}, [&](CItem& item) {
        asCompany(item);
        item.SetProperUnitCost(Money(5));
    });
    const CItem chain = AddAssembly("Chain", {{clasp, Quantity(1)}}, asCompany);
    const CItem gift = AddAssembly("Gift", {{chain, Quantity(2)}});
    const auto costs = [&] {
        return std::array{Stored(clasp).GetUnitCost(), Stored(chain).GetUnitCost(),
                          Stored(gift).GetUnitCost()};
    };
    const auto choose = [](bool ofComponents) {
        return PrefsChange([=](PrefsTag& prefs) { prefs.SetCostOverride(ofComponents); });
    };
    const auto before = costs();
    // One assembly that can't be written fails the whole change of preference, and the costs of
    // the others stay as they were.
    Break("UPDATE ON items", "NEW.name = 'Gift'");
    EXPECT_TRUE(choose(true).Failed());
    Mend();
    EXPECT_EQ(costs(), before);
    ASSERT_OK(choose(true));
    // Two pins at 3 are 6, the chain holds one clasp, and the gift holds two chains.
    EXPECT_EQ(costs(), (std::array{Money(6), Money(6), Money(12)}));
    ASSERT_OK(choose(false));
    // The 5 that was entered survived the time in which the components decided.
    EXPECT_EQ(Stored(clasp).GetUnitCost(), Money(5));
}

// Putting the dearer rim in place of the old one raises the wheel to 4 + 20 = 24, the axle to 50
// and the cart to 125. A failure at the cart, the top of the tree, has to undo the merge below it,
// too.
TEST_F(AssemblyTest, AMergedComponentBringsItsCostToAllLevels) {
    const CItem dearer = AddPart("Steel rim", 20);
    Break("UPDATE ON items", "NEW.name = 'Cart'");
    EXPECT_FALSE(Merged(rim, dearer));
    Mend();
    EXPECT_EQ(Stored(wheel).GetUnitCost(), Money(14));
    ASSERT_TRUE(Merged(rim, dearer)) << CItem::LastFailure();
    EXPECT_EQ(Stored(wheel).GetUnitCost(), Money(24));
    EXPECT_EQ(Stored(axle).GetUnitCost(), Money(50));
    EXPECT_EQ(Stored(cart).GetUnitCost(), Money(125));
    EXPECT_EQ(Stored(cart).GetSalesPrice(), Money(187.5));
}

TEST_F(AssemblyTest, ACostChangesForAllOrForNone) {
    Break("UPDATE ON items", "NEW.name = 'Cart'");
    EXPECT_FALSE(SetCost(bolt, 2));
    Mend();
    OtherUser ben(path);
    // The cart lies levels above the bolt, yet a lock on it stops the new cost, and the message
    // names the item in the way.
    ASSERT_TRUE(Lock(ben, EL_ITEM, cart.GetRecNum()));
    CItem dearer(bolt);
    dearer.SetProperUnitCost(Money(2));
    char why[CItem::resultTextSize] = "";
    Util::TString help;
    short focus = 0;
    EXPECT_TRUE(dearer.GetErrorStringForResult(dearer.Save(), why, help, focus));
    EXPECT_NE(std::string(why).find("working on \"Cart\""), std::string::npos) << why;
    EXPECT_EQ(bolt.GetUnitCost(), Money(1));
    EXPECT_EQ(wheel.GetUnitCost(), Money(14));
    // The refused save must not hold on to locks it had taken on the way up; if it did, the other
    // user couldn't get the wheel.
    EXPECT_TRUE(Lock(ben, EL_ITEM, wheel.GetRecNum()));

    CItem part(bolt), whole(axle);
    LockReturnInfoType info;
    // The other user now holds the wheel, a component of the axle.
    EXPECT_FALSE(whole.AcquireWriteLock4Components(&info, false, nullptr));
    EXPECT_EQ(info.status, LockReturnInfoType::inUse);
    // In an accountant's copy the cost change gets its lock although cart and wheel are still held
    // by the other user.
    Prefer([](PrefsTag& preferences) { preferences.SetIsAccntntCopy(true); });
    EXPECT_TRUE(part.AcquireWriteLockForUnitCostChange(&info));
}

TEST_F(AssemblyTest, TheScarcestComponentSaysHowManyCanBeBuilt) {
    const CItem work = AddItem("Work", ITEM_SERVICE), glue = AddPart("Glue", 1);
    Post(TVIEW_BILL, february, bolt, Quantity(10), 10);
    Post(TVIEW_BILL, february, glue, Quantity(.3), 1);
    // Puts the wheel at minus one, so that a negative stock can be asked about.
    Post(TVIEW_INVOICE, february, wheel, Quantity(-1), 0);
    // Comes after the date that is asked about, so there are no rims yet.
    Post(TVIEW_BILL, march, rim, Quantity(5), 50);
    // Lines of the same item are added up: 2 + 3 bolts out of 10 make 2. Results are cut downwards
    // at five places, which gives 1.66666 but also -.33334. A line without a quantity needs one
    // piece, a quantity of zero needs none, and services don't limit anything.
    const struct {
        Lines lines;
        double most;
        bool hasNoInventory = false;
    } cases[] = {
        {{{bolt, Quantity(2)}, {work, Quantity(99)}, {bolt, Quantity(3)}}, 2},
        {{{bolt, Quantity(6)}}, 1.66666},
        {{{glue, Quantity(.1)}}, 3},
        {{{bolt, noQuantity}, {rim, Quantity(0)}}, 10},
        {{{bolt, Quantity(1)}, {rim, Quantity(1)}}, 0},
        {{{bolt, Quantity(1)}, {wheel, Quantity(3)}}, -.33334},
        {{{work, Quantity(1)}}, 0, true},
    };
    for (const auto& c : cases) {
        CItem assembly(newRecNum, featurePlain);
        assembly.SetType(ITEM_ASSEMBLY);
        SetLines(assembly, c.lines);
        BalType most;
        // Neither true nor false, so the check fails if the call leaves it untouched.
        unsigned char hasNoInventory = 2;
        EXPECT_EQ(assembly.GetAssemblyMaxQtyCanBeBuilt(february, most, hasNoInventory), Result::ok);
        EXPECT_EQ(most, Quantity(c.most)) << &c - cases;
        EXPECT_EQ(hasNoInventory, c.hasNoInventory);
    }
}

TEST_F(AssemblyTest, TheQueryAnswersThroughAllLevels) {
    const CItem kit = AddItem("Kit", ITEM_GROUP, [&](CItem& item) {
        SetLines(item, {{bolt, Quantity(.333)}, {bolt, Quantity(.333)}, {cart, Quantity(1)}});
    });
    // The stored cost of an assembly that follows its components isn't asked.
    CItem changed(rim);
    changed.SetUnitCost(Money(20));
    ASSERT_TRUE(changed.WriteToDisk());
    AssemblyComponentsQuery query;
    query.IncludeType(ITEM_ASSEMBLY);
    ASSERT_TRUE(query.DoQuery());
    EXPECT_EQ(query.GetSize(), 3);
    // Groups weren't asked for yet. The types add up, so the next query covers assemblies and
    // groups.
    EXPECT_FALSE(query.GetComponents(kit.GetRecNum()));
    EXPECT_EQ(query.GetRecursiveBomTotalCost(cart.GetRecNum()), Money(125));
    EXPECT_TRUE(query.DoesFirstAssemblyContainSecondAssembly(cart.GetRecNum(), wheel.GetRecNum()));
    EXPECT_FALSE(query.DoesFirstAssemblyContainSecondAssembly(wheel.GetRecNum(), cart.GetRecNum()));
    // The bolt is in the cart, but it isn't an assembly.
    EXPECT_FALSE(query.DoesFirstAssemblyContainSecondAssembly(cart.GetRecNum(), bolt.GetRecNum()));

    query.IncludeType(ITEM_GROUP);
    ASSERT_TRUE(query.DoQuery());
    // Each line is rounded by itself: .33 + .33 + 125. Rounding the sum would give 125.67.
    EXPECT_EQ(query.GetRecursiveBomTotalCost(kit.GetRecNum()), Money(125.66));
    EXPECT_OK(Db().Execute("ALTER TABLE item_members RENAME TO lost"));
    failedChecks.Expect("pDQE->ExecuteQuery().Succeeded()");
    EXPECT_FALSE(query.DoQuery());
    int lines = 0;
    for (query.First(); query.IterValid(); query.Next()) {
        lines += query.GetComponents(query.GetCurrentRecNum())->size();
    }
    // The failed query kept the earlier answer: two lines each for wheel and axle, three each for
    // cart and kit.
    EXPECT_EQ(lines, 10);
}

TEST_F(AssemblyTest, ACircleIsRefusedAndOneInTheFileIsReported) {
    const auto isSound = [](const CItem& item) {
        unsigned char fixed = false;
        return CItem(item.GetRecNum(), featureReadOnlyDisk).VerifyData(&fixed, false, 0, nullptr);
    };
    const CItem other = AddAssembly("Other", {{cart, Quantity(1)}});
    EXPECT_TRUE(isSound(other));
    CItem damaged(wheel);
    // The wheel would contain the cart, which contains the wheel. Save refuses this, so the circle
    // is written directly to have one in the file.
    damaged.SetComponentItem(1, cart);
    EXPECT_EQ(damaged.Save(), ItemResult::componentContainsAssembly);
    ASSERT_TRUE(damaged.WriteToDisk());

    // The circle lies below this assembly, not through it, and is found all the same.
    EXPECT_FALSE(isSound(other));
    CItem walker(other), part(bolt);
    // Walking up or down must come to an end in spite of the circle.
    EXPECT_TRUE(walker.AcquireWriteLock4Components(nullptr, false, nullptr));
    EXPECT_TRUE(part.AcquireWriteLockForUnitCostChange(nullptr));
    AssemblyComponentsQuery query;
    query.IncludeType(ITEM_ASSEMBLY);
    ASSERT_TRUE(query.DoQuery());
    EXPECT_FALSE(query.DoesFirstAssemblyContainSecondAssembly(cart.GetRecNum(), other.GetRecNum()));
    // The cart counts nothing where it meets itself again: wheel 4, axle 8 + 2 = 10, cart 1 + 20 +
    // 4 = 25.
    EXPECT_EQ(query.GetRecursiveBomTotalCost(other.GetRecNum()), Money(25));
}

TEST_F(AssemblyTest, ComponentsThatCantBeWrittenFailTheSaveAndStayForTheNext) {
    CItem changed(cart);
    changed.SetComponentItem(0, rim);
    Break("INSERT ON item_components");
    EXPECT_FALSE(Saved(changed));
    Mend();
    EXPECT_EQ(Components(cart), "1Bolt2Axle1Wheel");
    // The same object is saved again. The failed attempt must not have marked its lines as
    // written, or this save would leave them out.
    EXPECT_TRUE(Saved(changed));
    EXPECT_EQ(Components(cart), "1Rim2Axle1Wheel");

    changed.SetLongDesc("Too many");
    // More lines than a record may hold are refused before anything is stored, so the cart keeps
    // its three.
    changed.InitializeSubCOunt(1500);
    failedChecks.Expect("this->m_pItem->m_item.subCount <= ASSEMBLY_ITEM_RECORD_SIZE");
    EXPECT_FALSE(changed.WriteToDisk());
    EXPECT_EQ(Stored(cart).GetSubCount(), 3);
}

TEST_F(AssemblyTest, ReadsTheLinesOfAnOlderFile) {
    EXPECT_OK(Db().Execute(
        "INSERT INTO old_records VALUES (50, 7, x'02000000' || x'01' || x'030000000000C031' ||"
        " x'FFFFFF' || x'00000000')"));
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    CComponentsMgr lines, tooShort;
    EXPECT_TRUE(lines.ReadLastShortEdList(7, 1, file));
    EXPECT_EQ(lines.GetRecNum(0), 2);
    EXPECT_EQ(lines.GetQty(0), Quantity(3));
    // The record holds a single line; asking it for two fails.
    EXPECT_FALSE(tooShort.ReadLastShortEdList(7, 2, file));
}

TEST_F(AssemblyTest, PrintsItselfAndItsLines) {
    CItem changed(wheel);
    // The line break is dropped and the tab becomes a space, since a tab separates the texts and
    // would add one to the 56.
    changed.SetLongDesc("Round\r\nand\tlight");
    const auto texts = Split(changed.GetAssemblyStrings());
    ASSERT_EQ(texts.size(), 56u);
    EXPECT_EQ(texts[0] + texts[2] + texts[7] + texts[8] + texts[9] + texts[12],
              "  NoRoundand light14.00");
    EXPECT_EQ(Split(wheel.GetSubAssemblyStrings(0)),
              (std::vector<std::string>{"Bolt", "", "Inv Part", "1.00", "4", "4.00"}));
    // The rim has no quantity and is charged once. Past the last line there is null instead of a
    // block.
    EXPECT_EQ(Split(wheel.GetSubAssemblyStrings(1)).back(), "10.00");
    EXPECT_FALSE(wheel.GetSubAssemblyStrings(2));

    CItemTableType row;
    row.cost = Money(2.5);
    row.quantity = Quantity(3);
    // The total isn't stored but worked out from the row's cost and quantity.
    EXPECT_EQ(row.totalBinder->Get(), Money(7.5));
}

// -- Where an item is used

TEST_F(AssemblyTest, TheRowsForgetWhatWasRolledBack) {
    // Neither the new name nor the deletion was committed, so the row must stay and keep its old
    // name.
    WhereUsed(rim, [&](FormWinTag&, TeskTableTag& table) {
        CItem renamed(wheel);
        renamed.SetName("Disc");
        {
            const FailingCommits failing;
            EXPECT_FALSE(Saved(renamed));
            EXPECT_FALSE(Stored(wheel).DeleteElement());
            WhatWasSaid();
        }
        EXPECT_EQ(Listed(table), "Wheel ");
    });
}

TEST_F(AssemblyTest, AnItemIsReplacedInTheTickedAssemblies) {
    const CItem screw = AddPart("Screw", 3);
    WhereUsed(bolt, [&](FormWinTag& form, TeskTableTag& table) {
        EXPECT_EQ(Listed(table), "Axle Cart Wheel ");
        form.Enter(WhereUsedDlg::replacementField, "Screw");
        // With nothing ticked there is a message and no change.
        EXPECT_EQ(Replace(form), OVMessage(2868).GetText());
        table.Enter(2, WhereUsedDlg::selectedColumn, 1);
        EXPECT_EQ(Replace(form), OVMessage(196).GetText());
        EXPECT_EQ(Listed(table), "Axle Cart ");
        EXPECT_EQ(Components(wheel), "4Screw1Rim");
        // Four screws make the wheel 12 + 10 = 22, the axle 44 + 2 = 46 and the cart 1 + 92 + 22 =
        // 115. Rows that no longer use the bolt leave the list.
        EXPECT_EQ(cart.GetUnitCost(), Money(115));

        // The axle is part of the cart, and can't be its own.
        form.Enter(WhereUsedDlg::replacementField, "Axle");
        form.Click(WhereUsedDlg::selectAllBox);
        // The refusal concerns the axle alone; the cart is changed and drops out of the list.
        EXPECT_EQ(Replace(form), "\"Axle\" can't be one of its own components.");
        EXPECT_EQ(Listed(table), "Axle ");
    });
}

TEST_F(AssemblyTest, WithoutAReplacementItIsRemovedWhereThatCanBeWritten) {
    WhereUsed(bolt, [&](FormWinTag& form, TeskTableTag& table) {
        form.Click(WhereUsedDlg::selectAllBox);
        Replace(form);
        // Nothing is removed until the question is answered with yes.
        EXPECT_EQ(Listed(table), "Axle Cart Wheel ");
        // Each assembly stands by itself here: the wheel fails and stays listed, while axle and
        // cart lose their bolts. That leaves 28 for the axle and 56 + 14 = 70 for the cart.
        Break("UPDATE ON items", "NEW.name = 'Wheel'");
        person.clicks = {"&Yes"};
        EXPECT_TRUE(Replace(form).starts_with(OVMessage(2866).GetText() + "\n"));
        EXPECT_EQ(Listed(table), "Wheel ");
        EXPECT_EQ(Components(cart), "2Axle1Wheel");
        EXPECT_EQ(cart.GetUnitCost(), Money(70));
    });
}

TEST_F(AssemblyTest, TheRowsFollowTheList) {
    // Takes the place of the edit command and removes all components, so opening a row makes the
    // item vanish from that assembly.
    struct EmptyIt : OVCommand {
        EmptyIt() : OVCommand("ovw:edit_item", "", "") {}
        ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
            CItem item;
            arguments.GetEdListElem("RecordNumber", item);
            item.SetSubCount(0);
            return item.Save();
        }
    };
    // Refuses list actions for as long as an object of it lives.
    struct NoRight : Approve<ApproveListAction> {
        void OnApprove(Util::Status& status, const ApproveListAction*) override {
            status = {Result::fail, "No."};
        }
    };
    OVCommands.Add(new EmptyIt);
    WhereUsed(rim, [&](FormWinTag& form, TeskTableTag& table) {
        AddAssembly("Unrelated", {{bolt, Quantity(1)}});
        // Uses the rim twice but gets one row. New rows go to the end, and a new name doesn't move
        // them.
        CItem spare = AddAssembly("Spare", {{rim, Quantity(1)}, {rim, Quantity(1)}});
        spare.SetName("Extra");
        ASSERT_TRUE(Saved(spare));
        EXPECT_EQ(Listed(table), "Wheel Extra ");
        table.Select(1);
        ASSERT_TRUE(spare.DeleteElement());
        EXPECT_EQ(Listed(table), "Wheel ");
        // The selected row is gone, so nothing may stay selected.
        EXPECT_EQ(table.current, -1);
        table.Open(0);
        EXPECT_EQ(Listed(table), "");

        form.Enter(WhereUsedDlg::targetField, "Wheel");
        EXPECT_EQ(Listed(table), "Axle Cart ");
        const NoRight noRight;
        form.Click(WhereUsedDlg::selectAllBox);
        // The box falls back to unticked because no row could be ticked.
        EXPECT_EQ(form.Find(WhereUsedDlg::selectAllBox)->value, FormValue(0));
        EXPECT_TRUE(Result::Failed(table.Enter(0, WhereUsedDlg::selectedColumn, 1)));
    });
}

}  // namespace
