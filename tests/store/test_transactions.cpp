// Transactions, and the questions that lists ask about them.
#include "platform/entrymill/transactions.h"

#include "platform/entrymill/dynamic_prefs.h"
#include "platform/entrymill/name_account_association.h"
#include "platform/entrymill/references.h"
#include "platform/entrymill/verify_clients.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "tests/store/company.h"

namespace {

using namespace OvEnumerations;

// The query layer takes columns as plain numbers, so one that it doesn't know is noticed when the
// query runs, not when this is compiled.
constexpr int line = 132749, viewType = 132873, memorized = 131861, isHeader = 131913;
constexpr int shipMethod = 67007, paymentMethod = 132211;

class TransactionsTest : public CompanyTest {
  protected:
    // A transaction that is paid by a method, which may be 0.
    static MasterType Add(const MasterType& header, int payMeth = 0) {
        // Works on a copy, as writing gives the record its number. One header can thus be used for
        // several transactions, and the caller gets back the one that was written.
        MasterType master = header;
        EXPECT_TRUE(master.Write());
        TargType item;
        item.SetMaster(master);
        item.SetPayMeth(ElementRef(EL_PAYMETH, payMeth));
        // Write returns the number of the new line, or 0 when it fails.
        EXPECT_NE(item.Write(), 0);
        return master;
    }
    // A number of 0 stands for no shipping method.
    static MasterType ShippedBy(int ship, bool isMemorized = false) {
        MasterType master;
        master.SetViewType(TVIEW_INVOICE);
        master.SetShipVia(ElementRef(EL_SHIP, ship));
        master.SetMemorized(isMemorized);
        return master;
    }
    // The in-use tests of the lists.
    static bool InTransactions(int column, int recNum) {
        // Memorized transactions are left out unless a query asks for them, so an element that
        // they alone name is not found here.
        DQEWrapper query;
        query.SetSelect(line);
        query.SetSelect(column);
        query.SetStatement(column, DQE::equal, recNum);
        EXPECT_TRUE(query.DoQuery().Succeeded()) << query.GetStatus().GetMessage();
        return query.ResultExists();
    }
    static bool InMemorized(int column, int recNum, bool headersOnly) {
        DQEWrapper query;
        query.SetSelect(line);
        query.SetTrans(DQE::withMemorized);
        // SetStatement returns a handle to its condition, and two handles can be joined into a
        // further condition. For shipping method 2 with headers only, this builds "is a header and
        // has method 2", and then "is memorized and" that.
        long condition = query.SetStatement(column, DQE::equal, recNum);
        if (headersOnly)
            condition = query.SetStatement(query.SetStatement(isHeader, DQE::equal, true),
                                           DQE::both, condition);
        query.SetStatement(query.SetStatement(memorized, DQE::equal, true), DQE::both, condition);
        query.SetExists(true);
        EXPECT_TRUE(query.DoQuery().Succeeded()) << query.GetStatus().GetMessage();
        return query.ResultExists();
    }
};

TEST_F(TransactionsTest, HeadersAndLinesComeBackAsTheyWere) {
    MasterType master = ShippedBy(3);
    master.SetDate({31, 5, 2024});
    master.SetNumber("N\xB0 17");
    master.SetTerms(ElementRef(EL_TERM, 4));
    master.SetDunningMemo(ElementRef(EL_MEMO, 5));
    master.SetRepName(ElementRef(EL_SALES_REP, 6));
    master.SetCurrency(ElementRef(EL_CURRENCY, 11));
    master.SetExchangeRate(1.1f);
    ASSERT_TRUE(master.Write());
    // The list of items says which account is whose stock, that of units how many a line has.
    ASSERT_OK(
        Db().Execute("CREATE TABLE items (recnum INTEGER, inventory_account_id INTEGER);"
                     "CREATE TABLE units (recnum INTEGER, ratio INTEGER)"));
    TargType item;
    // The line has no master yet, so it can't be written and gets no number. Once it has one, the
    // same object can be written.
    EXPECT_EQ(item.Write(), 0) << "a line without a transaction";
    item.SetMaster(master);
    item.SetPayMeth(ElementRef(EL_PAYMETH, 7));
    item.SetClass(ElementRef(EL_CLASS, 8));
    item.SetItem(ElementRef(EL_ITEM, 9));
    item.SetAccnt(ElementRef(EL_ACCNT, 10));
    item.SetName(ElementRef(EL_NAME, 12));
    item.SetStrMemo("Caf\xE9");
    // Stands for -3.05. The plain amount is not set, and is expected to come back blank: writing a
    // single line converts nothing.
    item.SetForeignAmount(BalCreate(BalType::negative, 3, 5));
    item.SetCleared(cleared);
    item.SetReconcileDate({1, 6, 2024});
    item.SetIsReimb(toBeCharged);
    const int lineNumber = item.Write();
    ASSERT_NE(lineNumber, 0);
    Reopen();

    MasterType read;
    ASSERT_TRUE(read.Read(master.GetRecNum()));
    EXPECT_EQ(read.GetDate(), (DateType32{31, 5, 2024}));
    EXPECT_EQ(read.GetNumber(), "N\xB0 17");
    EXPECT_FALSE(read.GetMemorized());
    EXPECT_EQ(read.GetShipVia(), ElementRef(EL_SHIP, 3));
    EXPECT_EQ(read.GetTerms(), ElementRef(EL_TERM, 4));
    EXPECT_EQ(read.GetDunningMemo(), ElementRef(EL_MEMO, 5));
    EXPECT_EQ(read.GetRepName(), ElementRef(EL_SALES_REP, 6));
    EXPECT_EQ(read.GetCurrency(), ElementRef(EL_CURRENCY, 11));
    // An exact comparison is right here, as a float passes through a wider number and back without
    // a change.
    EXPECT_EQ(read.GetExchangeRate(), 1.1f);
    TargType readItem;
    ASSERT_TRUE(readItem.Read(lineNumber));
    EXPECT_EQ(readItem.GetPayMeth(), ElementRef(EL_PAYMETH, 7));
    EXPECT_EQ(readItem.GetClass(), ElementRef(EL_CLASS, 8));
    EXPECT_EQ(readItem.GetItem(), ElementRef(EL_ITEM, 9));
    EXPECT_EQ(readItem.GetAccnt(), ElementRef(EL_ACCNT, 10));
    EXPECT_EQ(readItem.GetName(), ElementRef(EL_NAME, 12));
    EXPECT_EQ(readItem.GetStrMemo(), "Caf\xE9");
    EXPECT_TRUE(readItem.GetAmount().IsBlank());
    EXPECT_EQ(readItem.GetForeignAmount(), BalCreate(BalType::negative, 3, 5));
    EXPECT_EQ(readItem.GetCleared(), cleared);
    EXPECT_EQ(readItem.GetReconcileDate(), (DateType32{1, 6, 2024}));
    EXPECT_EQ(readItem.GetIsReimb(), toBeCharged);
    EXPECT_EQ(readItem.GetMaster().GetNumber(), read.GetNumber());
    // Writing the master has made a header line as well, so there are two.
    EXPECT_EQ(CDynamicPrefs::GetTotTargets(), 2);

    // Each column has to find its own element and not find 99, which nothing names. The name 12 is
    // reached through two columns.
    for (const auto& [column, recNum] : {std::pair(67273, 4),
                                         {65892, 5},
                                         {66937, 6},
                                         {131324, 8},
                                         {0x20379, 9},
                                         {0x20025, 10},
                                         {0x10154, 11},
                                         {0x20161, 12},
                                         {0x20753, 12}})
        EXPECT_TRUE(InTransactions(column, recNum) && !InTransactions(column, 99)) << column;

    // A reference with a list but without a number. It is stored as NULL, not as 0.
    read.SetShipVia(ElementRef(EL_SHIP));
    EXPECT_TRUE(read.Write());
    EXPECT_EQ(Ask("SELECT count(*) FROM transactions WHERE ship_method_id IS NULL"), 1);
    EXPECT_FALSE(read.Read(999));
    // A failed read leaves the record as it was.
    EXPECT_EQ(read.GetRecNum(), master.GetRecNum());
}

TEST_F(TransactionsTest, ALineKnowsTheOtherSide) {
    const MasterType master = Add(ShippedBy(1), 1);
    // Reads the line from the file at each call, so that lines added in between are taken into
    // account.
    const auto line = [&](int number) {
        TargType read;
        read.Read(master.GetLines().at(number));
        return read;
    };
    EXPECT_TRUE(line(0).IsHeader() && !line(1).IsHeader());
    // With just two lines, each is the other side of the other.
    EXPECT_EQ(line(0).GetSibling().GetRecNum(), line(1).GetRecNum());
    EXPECT_EQ(line(1).GetSibling().GetRecNum(), line(0).GetRecNum());
    TargType third;
    third.SetMaster(master);
    third.Write();
    // From the header, two lines could now be the other side, so it has none and the number is 0.
    // The other lines still have the header.
    EXPECT_EQ(line(0).GetSibling().GetRecNum(), 0);
    EXPECT_EQ(line(2).GetSibling().GetRecNum(), line(0).GetRecNum());
}

TEST_F(TransactionsTest, InUseTestsTellTransactionsFromMemorizedOnes) {
    // Written without a line of its own. The query selects lines, and still finds it by the header
    // line.
    MasterType headerOnly = ShippedBy(1);
    headerOnly.Write();
    Add(ShippedBy(2, true), 22);
    Add(ShippedBy(0), 23);

    EXPECT_TRUE(InTransactions(shipMethod, 1));
    EXPECT_FALSE(InMemorized(shipMethod, 1, true));
    EXPECT_FALSE(InTransactions(shipMethod, 2));
    EXPECT_TRUE(InMemorized(shipMethod, 2, true));
    EXPECT_FALSE(InTransactions(shipMethod, 3) || InMemorized(shipMethod, 3, true));

    // Payment methods are on the ordinary lines, so the memorized ones are searched without the
    // limit to headers.
    EXPECT_TRUE(InTransactions(paymentMethod, 23));
    EXPECT_FALSE(InMemorized(paymentMethod, 23, false));
    EXPECT_FALSE(InTransactions(paymentMethod, 22));
    EXPECT_TRUE(InMemorized(paymentMethod, 22, false));
}

TEST_F(TransactionsTest, AQueryReadsItsRowsWhileOthersAreWritten) {
    Add(ShippedBy(0), 7);
    Add(ShippedBy(0), 8);
    Add(ShippedBy(4), 7);

    DQEWrapper query;
    query.SetSelect(line);
    query.SetSelect(viewType);
    query.SetSelect(shipMethod);
    query.SetSelect(isHeader);
    // Matches the first and the third transaction. Their header lines have no payment method and
    // stay out, which is why no row is a header.
    query.SetStatement(paymentMethod, DQE::equal, 7);
    ASSERT_TRUE(query.DoQuery().Succeeded());
    int rows = 0, shipped = 0;
    for (bool more = query.First(); more; more = query.Next()) {
        TargType read;
        EXPECT_TRUE(read.Read(query.GetInteger(0)));
        EXPECT_EQ(read.GetPayMeth(), ElementRef(EL_PAYMETH, 7));
        EXPECT_EQ(query.GetInteger(1), TVIEW_INVOICE);
        EXPECT_FALSE(query.GetBoolean(3));
        // Four columns were selected, 0 to 3, so there is no fifth to be valid.
        EXPECT_FALSE(query.GetIsValid(4));
        // The first match has no shipping method and adds nothing, the second adds its 4.
        shipped += query.GetIsValid(2) ? query.GetInteger(2) : 0;
        ++rows;
        // Writing between two rows disturbs neither.
        Add(ShippedBy(0), 7);
    }
    // Each pass has added a transaction that matches the query as well. Were they seen, the loop
    // would find more with every row.
    EXPECT_EQ(rows, 2);
    EXPECT_EQ(shipped, 4);
    EXPECT_FALSE(query.Next());
    // Past the end there is no current row, and so no valid value.
    EXPECT_FALSE(query.GetIsValid(0));
}

TEST_F(TransactionsTest, AQueryThatMakesNoSenseFails) {
    // A bad query has to fail in all three ways: when it is run, when asked for a result and when
    // asked for a first row.
    const auto fails = [](auto build) {
        DQEWrapper query;
        build(query);
        return query.DoQuery().Failed() && !query.ResultExists() && !query.First();
    };
    // Something to find, so that an empty file can't be the reason for having no rows.
    Add(ShippedBy(1));
    EXPECT_TRUE(fails([](DQEWrapper& query) { query.SetSelect(0x2FFFF); }));
    EXPECT_TRUE(fails([](DQEWrapper& query) {
        query.SetSelect(line);
        query.SetStatement(0x99000001, DQE::equal, 1);
    }));
    EXPECT_TRUE(fails([](DQEWrapper& query) {
        query.SetSelect(line);
        // Joins two conditions by their handles although none has been made.
        query.SetStatement(0, DQE::both, 1);
    }));
    EXPECT_TRUE(fails([](DQEWrapper& query) {
        query.SetSelect(line);
        query.SetStatement(shipMethod, DQE::SelectOp(99), 1);
    }));
    EXPECT_TRUE(fails([](DQEWrapper&) {}));
    // Comes last, since the cases above need an open file. The same selection of lines is valid
    // while the file is open.
    DBMgr::DBManager::Close();
    EXPECT_TRUE(fails([](DQEWrapper& query) { query.SetSelect(line); }));
}

TEST_F(TransactionsTest, CountsTheTransactionsThatNameAnElement) {
    const MasterType twice = Add(ShippedBy(1), 7);
    TargType another;
    // A second line with payment method 7 in the same transaction. Transactions are counted, not
    // lines, so it still counts once. The memorized one below isn't counted at all.
    another.SetMaster(twice);
    another.SetPayMeth(ElementRef(EL_PAYMETH, 7));
    another.Write();
    Add(ShippedBy(1), 8);
    Add(ShippedBy(1, true), 7);
    EXPECT_EQ(GetTransactionCount(EL_SHIP, 1), 2);
    EXPECT_EQ(GetTransactionCount(EL_PAYMETH, 7), 1);
    // Number 1 is in use as a shipping method, which must not count for payment methods.
    EXPECT_EQ(GetTransactionCount(EL_PAYMETH, 1), 0);
    EXPECT_EQ(GetTransactionCount(EL_TODO, 1), 0);
}

TEST_F(TransactionsTest, ChangesAllTransactionsThatNameAnElementOrNone) {
    const ElementRef from(EL_SHIP, 1), to(EL_SHIP, 2);
    Add(ShippedBy(1));
    Add(ShippedBy(1, true));
    Add(ShippedBy(3));
    int asked = 0;
    // Returning true asks for the changed record to be written.
    const auto replace = [&](MasterType& master) {
        ++asked;
        EXPECT_EQ(master.GetShipVia(), from);
        master.SetShipVia(to);
        return true;
    };
    // In SQLite, raise(FAIL) stops the statement but keeps what was changed before it. The
    // ordinary transaction may already have its new method when the memorized one is refused, so
    // ChangeMasters has to undo that itself for both to keep method 1.
    EXPECT_OK(
        Db().Execute("CREATE TRIGGER refuse BEFORE UPDATE ON transactions WHEN old.memorized"
                     " BEGIN SELECT raise(FAIL, 'refused'); END"));
    EXPECT_EQ(ChangeMasters(from, replace).GetMessage(), "refused");
    EXPECT_EQ(Ask("SELECT count(*) FROM transactions WHERE ship_method_id = 1"), 2);

    EXPECT_OK(Db().Execute("DROP TRIGGER refuse"));
    // The refused attempt has already counted some.
    asked = 0;
    EXPECT_TRUE(ChangeMasters(from, [&](MasterType& master) {
                    master.SetShipVia(to);
                    // With false the record isn't written, although it was changed in memory. That
                    // is no failure.
                    return false;
                }).Succeeded());
    EXPECT_EQ(Ask("SELECT count(*) FROM transactions WHERE ship_method_id = 1"), 2);
    EXPECT_TRUE(ChangeMasters(from, replace).Succeeded());
    // The ordinary and the memorized one. The transaction with method 3 isn't offered at all.
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(Ask("SELECT count(*) FROM transactions WHERE ship_method_id = 2"), 2);
    EXPECT_EQ(Ask("SELECT count(*) FROM transactions WHERE ship_method_id = 3"), 1);
}

TEST_F(TransactionsTest, AMergedElementGivesItsPlaceToAnother) {
    // Both references have the number 1, so replacing the shipping method must not touch the
    // payment methods, nor the other way round.
    Add(ShippedBy(1), 1);
    Add(ShippedBy(1, true), 1);
    const ElementRef from(EL_SHIP, 1), to(EL_SHIP, 2);
    EXPECT_TRUE(ReplaceInTransactions(from, to).Succeeded());
    EXPECT_EQ(Ask("SELECT count(*) FROM transactions WHERE ship_method_id = 2"), 2);
    EXPECT_EQ(Ask("SELECT count(*) FROM transaction_lines WHERE payment_method_id = 1"), 2);

    const ElementRef cash(EL_PAYMETH, 1), card(EL_PAYMETH, 3);
    EXPECT_TRUE(ReplaceInTransactions(cash, card).Succeeded());
    EXPECT_EQ(Ask("SELECT count(*) FROM transaction_lines WHERE payment_method_id = 3"), 2);
    EXPECT_EQ(Ask("SELECT count(*) FROM transactions WHERE ship_method_id = 2"), 2);
}

TEST_F(TransactionsTest, ForgetsTheAccountsOfANameOrTheNamesOfAnAccount) {
    using namespace NameAccountAssociationTable;
    constexpr short customers = 1, vendors = 2;
    // An element gives the view, the name, the account and its place with that name. Vendor 5 and
    // customer 5 share a number but are different names.
    for (const AnElement& element :
         {AnElement{vendors, 5, 100, 2}, AnElement{vendors, 5, 101, 0},
          AnElement{customers, 5, 100, 0}, AnElement{vendors, 6, 101, 0}})
        EXPECT_TRUE(TheTable().AddElement(element, nullptr).Succeeded());
    const auto count = [](short view, int name) {
        TheTable table;
        EXPECT_TRUE(table.LoadByName(view, name, nullptr).Succeeded());
        return table.NumberInCollection();
    };
    EXPECT_EQ(count(vendors, 5), 2);
    // Remembers in memory who had account 100: vendor 5 at place 2 and customer 5 at place 0. It
    // must be loaded before the deletion, as GiveTo below works from it.
    TheTable names;
    EXPECT_OK(names.LoadByAccount(100));
    EXPECT_TRUE(TheTable().DeleteByAccount(100, nullptr).Succeeded());
    EXPECT_EQ(count(vendors, 5), 1);
    EXPECT_EQ(count(customers, 5), 0);
    // Another account has got the place with one of them.
    EXPECT_OK(TheTable().AddElement({vendors, 5, 102, 2}, nullptr));
    // Place 2 of vendor 5 now belongs to account 102 and is left alone, so the vendor has 101 and
    // 102. The place of customer 5 is still free and gets 103.
    EXPECT_OK(names.GiveTo(103));
    EXPECT_EQ(count(vendors, 5), 2);
    EXPECT_EQ(count(customers, 5), 1);
    EXPECT_OK(TheTable().DeleteByAccount(102, nullptr));
    // Vendor 6 keeps his account, as the deletion goes by view and name together.
    EXPECT_TRUE(TheTable().DeleteByName(vendors, 5, nullptr).Succeeded());
    EXPECT_EQ(count(vendors, 5), 0);
    EXPECT_EQ(count(vendors, 6), 1);
    DBMgr::DBManager::Close();
    EXPECT_TRUE(TheTable().DeleteByAccount(101, nullptr).Failed());
}

// Check is passed as a plain function pointer and can't capture anything, so the test steers it
// through this variable.
bool refuses;
bool Check(VerifyType, EdListTag*, unsigned char fix, void* record) {
    // The record is the test's counter here, so each call is counted whatever the answer is. True
    // reports a problem, and a request to fix makes it go away.
    ++*static_cast<int*>(record);
    return refuses && !fix;
}

TEST(VerifyClients, AllAreAskedAndOneProblemIsEnough) {
    int asked = 0;
    // Without a list there is nobody to ask and no problem, and the counter stays at 0.
    EXPECT_FALSE(VerifyClients(nullptr, verifyRecord, nullptr, false, &asked));
    UList<VerifyIfcType> clients;
    clients.Add(VerifyIfcType(&Check));
    clients.Add(VerifyIfcType(&Check));
    refuses = false;
    EXPECT_FALSE(VerifyClients(&clients, verifyRecord, nullptr, false, &asked));
    refuses = true;
    EXPECT_TRUE(VerifyClients(&clients, verifyRecord, nullptr, false, &asked));
    EXPECT_FALSE(VerifyClients(&clients, verifyRecord, nullptr, true, &asked));
    // Three rounds with two clients each. The second client was thus asked even after the first
    // had reported a problem.
    EXPECT_EQ(asked, 6);
}

}  // namespace
