// Whatever happens while a file opens, each occurrence that is due is entered once or stays due.
#include "lists/items/el_citem.h"
#include "lists/memorized/standing_orders.h"
#include "lists/pricing/el_cpricerule.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/formsmith/table.h"
#include "platform/hostframe/notifications.h"
#include "tests/memorized/memorized.h"

using namespace OvEnumerations;

namespace {

constexpr short rowsTable = 4819, selectAll = 4821, checkColumn = 18, nameColumn = 19;

class StandingOrderTest : public MemorizedTest {
  protected:
    ~StandingOrderTest() override { StandingOrderTermMod(); }

    // Answers how many were offered.
    int Run(short button = buttonOK, const std::function<void(FormWinTag&)>& choose = {}) {
        int offered = 0;
        person.use = [&](FormWinTag& form) {
            offered = Rows(form).GetRowCount();
            if (choose) choose(form);
            form.Click(button);
        };
        PutStandingOrders();
        person.use = nullptr;
        return offered;
    }
    static TeskTableTag& Rows(FormWinTag& form) { return *form.Find(rowsTable)->rows; }

    int Daily(int due) { return Memorize(Payment(10), "Rent", Automatic("Daily", Ago(due - 1))); }

    // After one more run without any trouble.
    void ExpectEachOnce(int days) {
        Run();
        EXPECT_EQ(Run(), 0);
        EXPECT_EQ(Entered(), days);
        EXPECT_EQ(Count("(SELECT DISTINCT date FROM transactions WHERE memorized = 0)"), days);
        EXPECT_EQ(Balance(bank), -10 * days);
    }

    int AddPart(ItemTypeType type, const char* name, int component = 0) {
        CItem item(0, featurePlain);
        item.SetAbstractType(type);
        item.SetName(name);
        if (component) {
            item.SetComponentItem(0, CItem(component, featurePlain));
            item.SetSubCount(1);
        }
        EXPECT_TRUE(item.WriteToDisk());
        return item.GetRecNum();
    }
    TEditTag Moving(TViewType view, int item, int quantity, DateType32 date) {
        TEditTag buffer = Payment(0, view);
        buffer.trans.master.SetDate(date);
        buffer.trans.lines[1].SetItem(ElementRef(EL_ITEM, item));
        if (view == TVIEW_BILL) {
            buffer.trans.lines[1].SetAccnt(CItem(item, featurePlain).GetInvAccnt());
        }
        buffer.trans.lines[1].SetQuantity(
            BalType::FromUnits(quantity * BalType::unitsPerWhole, BalType::quantity));
        return buffer;
    }
};

TEST_F(StandingOrderTest, WhatIsDueFollowsFromTheSchedule) {
    const struct {
        MTransEnterType type;
        int daysAgo;
        short inAdvance, left;
        int due;
        short leftAfter;
    } cases[] = {
        {MTRANS_AUTOMATIC, -10, 10, mTransNoLimit, 1, mTransNoLimit},
        {MTRANS_AUTOMATIC, -10, 9, 5, 0, 5},
        {MTRANS_AUTOMATIC, 14, 0, 5, 3, 2},
        {MTRANS_AUTOMATIC, 14, 0, 2, 2, 0},
        {MTRANS_REMIND, 14, 0, 5, 0, 5},
    };
    for (const auto& each : cases) {
        CMTrans rent = Get(Memorize(Payment(10), "Rent", Automatic("Weekly", Ago(each.daysAgo))));
        rent.SetEnterType(each.type);
        rent.SetDaysInAdvance(each.inAdvance);
        rent.SetNumLeft(each.left);
        ASSERT_EQ(rent.Save(), Result::ok);
        EXPECT_EQ(Run(), each.due);
        EXPECT_EQ(Get(rent.GetRecNum()).GetNumLeft(), each.leftAfter);
        EXPECT_EQ(Get(rent.GetRecNum()).GetNextDate(), Ago(each.daysAgo - 7 * each.due));
    }
    EXPECT_EQ(Entered(), 6);
}

TEST_F(StandingOrderTest, OpeningOffersThemUnlessThatIsNotWanted) {
    AddGroup("Empty", Automatic("Daily", Ago(1)));
    AddGroup("Office", Automatic("Daily", Ago(1)));
    Memorize(Payment(10), "Phone", In("Office"));
    Memorize(Payment(700), "Rent", In("Office"));
    std::string names;
    person.use = [&](FormWinTag& form) {
        for (int row = 0; row < Rows(form).GetRowCount(); ++row)
            names += Rows(form).GetCell(row, nameColumn) + " ";
        form.Click(buttonOK);
    };
    StandingOrderInitMod();
    CNotify<CNotifyDataOpenSystem>::NotifyAll({.m_opensAgainSoon = true});
    Prefer([](PrefsTag& preferences) { preferences.SetPutStandingOnStart(false); });
    Reopen();
    EXPECT_EQ(names, "");
    Prefer([](PrefsTag& preferences) { preferences.SetPutStandingOnStart(true); });
    Reopen();
    EXPECT_EQ(names, "Office:Phone Office:Rent Office:Phone Office:Rent ");
    EXPECT_EQ(Balance(bank), -1420);
    EXPECT_TRUE(WasSaid("entered: 4"));
}

TEST_F(StandingOrderTest, WhatAPersonPutsOffIsOfferedAgain) {
    Daily(3);
    EXPECT_EQ(Run(buttonCancel), 3);
    EXPECT_EQ(Run(buttonOK, [](FormWinTag& form) { form.Click(selectAll); }), 3);
    EXPECT_EQ(Entered(), 0);
    EXPECT_EQ(Run(buttonOK, [](FormWinTag& form) { Rows(form).Enter(1, checkColumn, 0); }), 3);
    EXPECT_EQ(Entered(), 2);
    EXPECT_EQ(Run(buttonCancel), 1);
    ExpectEachOnce(3);
}

TEST_F(StandingOrderTest, WhatWasPutOffRestsWithItsTransactionAndGoesWithIt) {
    const int recNum = Daily(2);
    Run(buttonOK, [](FormWinTag& form) { form.Click(selectAll); });
    CMTrans rent = Get(recNum);
    rent.SetEnterType(MTRANS_DONT_REMIND);
    ASSERT_EQ(rent.Save(), Result::ok);
    EXPECT_EQ(Run(), 0);
    EXPECT_EQ(Count("postponed_occurrences"), 2);
    EXPECT_TRUE(rent.DeleteElement());
    EXPECT_EQ(Count("postponed_occurrences"), 0);
}

TEST_F(StandingOrderTest, RefusedLocksLeaveAllDue) {
    const int rent = Daily(2);
    using enum DBMgr::LockKind;
    for (const auto& [key, offered] : {std::pair{DBMgr::LockKey{feature, 16}, 0},
                                       {{list, EL_MTRANS}, 0},
                                       {{write, EL_MTRANS, rent}, 0},
                                       {{list, EL_ITEM_SITE}, 2}}) {
        OtherUser ben(path);
        ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
        person.messages.clear();
        EXPECT_EQ(Run(), offered);
        EXPECT_TRUE(WasSaid("Ben"));
        EXPECT_EQ(Entered(), 0);
    }
    ExpectEachOnce(2);
}

// An item's save needs the list of items by site.
TEST_F(StandingOrderTest, OthersSaveItemsWhileAPersonChooses) {
    Daily(1);
    AddGroup("Monthly", Automatic("Monthly", Ago(0)));
    Memorize(Payment(700), "Rent", In("Monthly"));
    OtherUser ben(path);
    const auto choose = [&](FormWinTag& form) {
        const DBMgr::LockKey key{DBMgr::LockKind::list, EL_ITEM_SITE};
        ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
        ben.locks->Release(key);
        form.Click(buttonOK);
    };
    Run(buttonCancel, choose);
    EXPECT_EQ(Entered(), 2);
    person.use = choose;
    EXPECT_TRUE(Get(GetMTransListPtr()->GetFileCount() - 1).Use());
    EXPECT_EQ(Entered(), 3);
}

TEST_F(StandingOrderTest, WhatAnotherUserHasJustEnteredIsNotOffered) {
    Daily(2);
    OtherUser ben(path);
    EXPECT_OK(ben.database->Execute(
        "UPDATE memorized_transactions SET next_date = '2999-01-01', change = change + 1"));
    EXPECT_EQ(Run(), 0);
}

TEST_F(StandingOrderTest, FailedSavesAndAStopLoseNothing) {
    Daily(14);
    EXPECT_OK(
        Db().Execute("CREATE TRIGGER refuse AFTER INSERT ON transactions WHEN new.id > 3"
                     " BEGIN SELECT RAISE(ABORT, 'no'); END"));
    Run();
    EXPECT_EQ(Entered(), 2);
    EXPECT_TRUE(WasSaid("\n10. Rent of " + DateToString(Ago(2))));
    EXPECT_FALSE(WasSaid("\n11. "));
    EXPECT_OK(Db().Execute("DROP TRIGGER refuse"));
    {
        const Approver<ApproveDataTransaction> limit([](const auto&) {
            return Util::Status(Entered() < 5 ? 0 : ApproveDataTransaction::tooManyTransactions,
                                "");
        });
        EXPECT_EQ(Run(), 12);
        EXPECT_TRUE(WasSaid("takes no more"));
    }
    {
        const FailingCommits full;
        EXPECT_EQ(Run(), 9);
        EXPECT_TRUE(WasSaid("The disk is full"));
    }
    ExpectEachOnce(14);
}

TEST_F(StandingOrderTest, ClosedBooksAreAskedAboutOnceAndCanBeLeftBehind) {
    const int rent = Daily(5);
    Memorize(Payment(10), "Phone", Automatic("Daily", Ago(0)));
    const auto close = [](DateType32 day) {
        Prefer([=](PrefsTag& preferences) { preferences.SetCurrentClosingDate(day); });
    };
    close(Ago(3));
    for (int opening = 0; opening < 2; ++opening) {
        person.messages.clear();
        EXPECT_EQ(Run(), opening == 0 ? 1 : 0) << "only the phone";
        EXPECT_TRUE(WasSaid("closed up to " + DateToString(Ago(3))));
        EXPECT_TRUE(WasSaid(": Rent."));
    }
    CMTrans later = Get(rent);
    ASSERT_EQ(later.SetNextDate(Ago(2)), Result::ok);
    ASSERT_EQ(later.Save(), Result::ok);
    person.messages.clear();
    EXPECT_EQ(Run(), 3);
    EXPECT_FALSE(WasSaid("closed up to"));
    EXPECT_EQ(Entered(), 4);

    Memorize(Payment(10), "Water", Automatic("Daily", Ago(9)));
    person.clicks = {"&Yes"};
    EXPECT_EQ(Run(), 10);
    EXPECT_TRUE(WasSaid("Memorized transactions are due on days up to " + DateToString(Ago(3))));
    EXPECT_EQ(Entered(), 14);

    // What was put off while the books were open rests as long as they are closed.
    Memorize(Payment(10), "Paper", Automatic("Annually", Ago(1)));
    Run(buttonOK, [](FormWinTag& form) { form.Click(selectAll); });
    close(Ago(0));
    EXPECT_EQ(Run(), 0);
    close(NullDate);
    EXPECT_EQ(Run(), 1);
    EXPECT_EQ(Entered(), 15);
}

// Without transactions an account may still get another currency.
TEST_F(StandingOrderTest, NothingIsEnteredInAnotherCurrencyThanThatOfItsAccount) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    Daily(2);
    CAccnt checking(bank, featurePlain);
    const CCurrency home = checking.GetCurrency();
    for (const auto& [currency, entered] : {std::pair{euro, 0}, {home, 2}}) {
        ASSERT_EQ(checking.SetCurrency(currency), Result::ok);
        ASSERT_EQ(checking.Save(), Result::ok);
        EXPECT_EQ(Run(), 2);
        EXPECT_EQ(Entered(), entered);
        EXPECT_EQ(WasSaid("\"Checking\" has another currency"), entered == 0);
        person.messages.clear();
    }
}

TEST_F(StandingOrderTest, ProgramsThatOpenTogetherAndAreKilledEnterEachOnce) {
    constexpr int days = 150;
    Daily(days);
    CloseCompany();
    const auto open = [&](int pipe) {
        person.use = [=](FormWinTag& form) {
            Rows(form).Enter(0, checkColumn, 0);
            OtherProgram::Tell(pipe, 1);
            form.Click(buttonOK);
        };
        StandingOrderInitMod();
        OpenCompany(path, "Ben").LogFailure();
        OtherProgram::Tell(pipe, 2);
    };
    for (const int microseconds : {0, 3'000, 20'000, 60'000, 200'000}) {
        OtherProgram one(open), other(open);
        one.Hear();
        usleep(microseconds);
    }
    Reopen();
    ExpectEachOnce(days);
}

TEST_F(StandingOrderTest, SalesWaitForStockOrAPersonIsAsked) {
    const int bolt = AddPart(ITEM_INVENTORY, "Bolt");
    ASSERT_OK(Moving(TVIEW_BILL, bolt, 5, Ago(9)).trans.Record());
    Memorize(Moving(TVIEW_INVOICE, bolt, -2, Ago(9)), "Bolts", Automatic("Daily", Ago(4)));
    Prefer([](PrefsTag& preferences) { preferences.SetPreventNegativeQOH(true); });
    EXPECT_EQ(Run(), 5);
    EXPECT_TRUE(WasSaid("too little of Bolt on hand"));
    Prefer([](PrefsTag& preferences) { preferences.SetPreventNegativeQOH(false); });
    person.clicks = {"Cancel", "Enter It and Don't Ask Again"};
    EXPECT_EQ(Run(), 3);
    EXPECT_EQ(Run(buttonCancel), 1);
}

TEST_F(StandingOrderTest, ARefusalForStockCountsForOneOccurrence) {
    const int bolt = AddPart(ITEM_INVENTORY, "Bolt");
    AddGroup("Sales", Automatic("Daily", Ago(1)));
    for (const char* name : {"A", "B"})
        Memorize(Moving(TVIEW_INVOICE, bolt, -2, Ago(9)), name, In("Sales"));
    person.clicks = {"Cancel", "Enter It and Don't Ask Again"};
    EXPECT_EQ(Run(), 4);
    EXPECT_EQ(Entered(), 3);
}

TEST_F(StandingOrderTest, AnEntryThatIsUndoneForABuildStaysDue) {
    const int bolt = AddPart(ITEM_INVENTORY, "Bolt");
    AddPart(ITEM_ASSEMBLY, "Gate", bolt);
    ASSERT_OK(Moving(TVIEW_BILL, bolt, 5, Ago(9)).trans.Record());
    ASSERT_OK(Moving(TVIEW_BUILDASSEMBLY, bolt, -4, Ago(0)).trans.Record());
    Memorize(Moving(TVIEW_INVOICE, bolt, -1, Ago(9)), "Bolts", Automatic("Weekly", Ago(8)));
    person.clicks = {"&No"};
    EXPECT_EQ(Run(), 2);
    EXPECT_TRUE(WasSaid("would have become pending"));
    EXPECT_EQ(Entered(), 2);
    person.clicks = {"&Yes"};
    EXPECT_EQ(Run(), 2);
    EXPECT_EQ(Entered(), 4);
    EXPECT_EQ(Count("transactions WHERE pending"), 1);
}

TEST_F(StandingOrderTest, PriceRulesActOnWhatIsShownAndEntered) {
    TEditTag sale = Payment(-10, TVIEW_SALESRECEIPT);
    sale.trans.lines[1].SetItem(CItem(Add<CItem>("Visit"), featurePlain));
    sale.trans.lines[1].SetUnitPrice(Dollars(10));
    Memorize(sale, "Sale", Automatic("Weekly", Ago(0)));
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    CPriceRule half(0, featurePlain);
    half.SetName("Half price");
    half.SetPRValue(BalType::FromUnits(-50 * BalType::unitsPerWhole, BalType::percentage));
    ASSERT_EQ(half.Save(), Result::ok);
    constexpr short amountColumn = 24;
    Run(buttonOK, [](FormWinTag& form) { EXPECT_EQ(Rows(form).GetCell(0, amountColumn), "5.00"); });
    EXPECT_EQ(Balance(bank), 5);
}

}  // namespace
