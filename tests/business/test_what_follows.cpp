// What follows from what: figures that lists keep, and the events that change them. After each
// event all figures of `kept_figures.cpp` have to be right, and a repair has to find and mend the
// one of the row if it is made wrong.
//
// A new row prepares its company and answers the event, which has to change the figure.
#include "lists/small/el_csalestaxcode.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/verify.h"
#include "tests/business/kept_figures.h"
#include "tests/items/item_books.h"

namespace {

using Event = std::function<void()>;

// Row names the fixture in the signature of `prepare`, and the fixture takes Row as its parameter,
// so one of them has to be announced first.
class WhatFollowsTest;
// The test calls `prepare` once and gets the event back without running it, so it can check the
// books in between. An event therefore has to hold copies of what `prepare` had in local
// variables; only the fixture outlives it and may be captured by reference.
struct Row {
    std::string event;
    // Written as table, dot, column. The test puts both parts into its SQL and looks them up among
    // the kept figures, so they have to match the names there.
    const char* figure;  // its table and column
    std::function<Event(WhatFollowsTest&)> prepare;
};

// googletest finds this by its name and argument and shows the event when it prints a parameter.
void PrintTo(const Row& row, std::ostream* shown) { *shown << row.event; }

// The events are lambdas inside static members of this class, which is why they may use its
// protected helpers and those of its base through `Books&`.
class WhatFollowsTest : public ItemBooksTest, public testing::WithParamInterface<Row> {
  public:
    using Books = WhatFollowsTest;
    // The rows are asked for outside the class and before any fixture exists, so these have to be
    // public and static.
    static std::vector<Row> GetRowsOfBalances();
    static std::vector<Row> GetRowsOfItems();
    static std::vector<Row> GetRowsOfTaxes();

  protected:
    void UseTaxes() const {
        CName agency(state);
        EXPECT_EQ(agency.SetIsTaxAgency(true), Result::ok);
        EXPECT_EQ(agency.Save(), Result::ok) << CName::LastFailure();
        SetExtendedTaxModel(true);
    }
    // Sales taxes stay enabled in both cases; only the extended model is switched. Rows use it to
    // prepare, and one row has it as its event.
    static void SetExtendedTaxModel(bool isExtended) {
        Prefer([=](PrefsTag& preferences) {
            preferences.SetSalesTaxEnabled(true);
            preferences.SetExtendedTaxModel(isExtended);
            preferences.SetAmountsIncludeTaxEnabled(true);
        });
    }
    // The rate is in whole percent. `fill` runs after the rate is set, so it can add to the tax or
    // override it before the item is saved.
    CItem AddTax(const char* name, std::int64_t rate, const Fill& fill = {}) {
        return AddItem(name, ITEM_SALES_TAX, [&](CItem& tax) {
            tax.SetSalesPrice(Percent(rate));
            if (fill) fill(tax);
        });
    }
    // Without `onPurchases` the code gets an empty item there and so taxes sales only. The answer
    // is built anew from the record number, not from the object that was saved.
    static CSalesTaxCode AddCode(const char* name, const CItem& onSales,
                                 const CItem& onPurchases = CItem(featurePlain)) {
        CSalesTaxCode code(0, featurePlain);
        code.SetName(name);
        code.SetIsTaxable(true);
        EXPECT_EQ(code.SetSalesTaxItem(onSales), Result::ok);
        EXPECT_EQ(code.SetPurchaseTaxItem(onPurchases), Result::ok);
        EXPECT_EQ(code.Save(), Result::ok);
        return CSalesTaxCode(code.GetRecNum(), featurePlain);
    }
    CItem AddTaxed(const char* name, const CSalesTaxCode& code, bool includesTax = false) {
        return AddItem(name, ITEM_INVENTORY, [&](CItem& item) {
            item.SetIsAmountInclTax(includesTax);
            item.SetSalesTaxCode(code);
            item.SetPurchTaxCode(code);
            item.SetProperUnitCost(Dollars(110));
            item.SetProperSalesPrice(Dollars(220));
        });
    }
    // A second agency, whose tax is charged on top of the one before, and a group of both.
    CName AddGroupWithTaxOnTop() {
        CName agency = AddName(NAME_VENDOR, "County");
        EXPECT_EQ(agency.SetIsTaxAgency(true), Result::ok);
        EXPECT_EQ(agency.SetIsTaxOnTax(true), Result::ok);
        EXPECT_EQ(agency.Save(), Result::ok);
        const CItem first = AddTax("First", 5);
        const CItem onTop = AddTax("On top", 10, [&](CItem& tax) { tax.SetTaxAgency(agency); });
        // The order of the lines counts, as the second tax is charged on the first. 5 percent and
        // 10 percent on top make 1.05 * 1.10 = 1.155, or 15.5 percent together; side by side they
        // make 15.
        const CItem both = AddItem("Both", ITEM_SALES_TAX_GROUP, [&](CItem& group) {
            SetLines(group, {first, onTop});
        });
        AddTaxed("Bolt", AddCode("B", both));
        return agency;
    }
    void TrackTaxesIn(const CAccnt& account) {
        // Starts from the record number instead of copying `state`, because UseTaxes saves the
        // agency through another object.
        CName agency(state.GetRecNum(), featurePlain);
        EXPECT_EQ(agency.SetTrackTaxOnSales(true), Result::ok);
        EXPECT_EQ(agency.SetTaxOnSalesAccount(account), Result::ok);
        EXPECT_EQ(agency.Save(), Result::ok) << CName::LastFailure();
    }
    // A liability with 8 and 3 dollars that are owed to the state.
    std::pair<CAccnt, int> OweTaxes(const char* name) {
        const CAccnt account = Account(ACCNT_OTHER_CURRENT_LIABILITY, name);
        Owe(state, account, -3);
        // A dollar of somebody else in the same account, which must not count for the state.
        Owe(AddName(NAME_OTHER, "Clerk"), account, -1);
        // The pair holds the account and the transaction of 8 dollars. Whoever deletes that one
        // leaves 11 - 8 = 3 dollars of the state.
        return {account, Owe(state, account, -8)};
    }
    // Answers nothing because the ASSERT macros leave with a plain return. A failure ends this
    // helper, but not the test that called it.
    static void DeleteTransaction(int recNum) {
        DBMgr::DMTransactionHelper transaction;
        MasterType master;
        ASSERT_TRUE(master.Read(recNum));
        ASSERT_OK(master.Delete());
        ASSERT_OK(transaction.Commit());
    }
    // Dollars that the name owes, or that are owed to it, against the bank. Answers the
    // transaction.
    int Owe(const CName& name, const CAccnt& account, std::int64_t dollars) {
        DBMgr::DMTransactionHelper transaction;
        MasterType master;
        master.SetViewType(TVIEW_GENERALJOURNAL);
        master.SetDate({15, 6, 2026});
        // The head goes first, since both lines refer to it.
        EXPECT_TRUE(master.Write());
        // The two lines cancel each other out: -8 dollars post -8 to the account and 8 to the
        // bank. A negative amount is what the name is owed, a positive one what it owes.
        for (const auto& [posted, sign] : {std::pair{account, 1}, std::pair{bank, -1}}) {
            TargType line;
            line.SetMaster(master);
            line.SetAccnt(posted);
            line.SetName(name);
            line.SetAmount(Dollars(sign * dollars));
            EXPECT_NE(line.Write(), 0);
        }
        EXPECT_OK(transaction.Commit());
        return master.GetRecNum();
    }
    template <class Element>
    static void MergeInto(Element source, Element target) {
        // Both elements are taken by value, because the events hold them as constants while the
        // merge gets pointers to them. The questions of the merge are answered with yes
        // beforehand, so that it can go on without a person.
        source.GetEdListConfirm()->SetDefaultMerge(confirmYes);
        source.GetEdListConfirm()->SetDefaultMergeAccount(confirmYes);
        EXPECT_FALSE(
            Result::Failed(EdListDoMerge(source.GetList(), 0, &source, &target, mergeSameName)))
            << Element::LastFailure();
    }
};

std::vector<Row> WhatFollowsTest::GetRowsOfBalances() {
    return {
        {"A transaction is recorded", "accounts.balance",
         [](Books& my) { return [&] { my.Post(my.bank.GetRecNum(), my.fees.GetRecNum(), 8); }; }},
        {"An account is merged into another", "accounts.balance",
         [](Books& my) {
             // Gives the fees an amount, without which the merge would bring nothing to the sales.
             my.Post(my.bank.GetRecNum(), my.fees.GetRecNum(), 8);
             return [&] { MergeInto(my.fees, my.sales); };
         }},
        {"A customer owes more", "names.balance",
         [](Books& my) {
             const CName cora = my.AddName(NAME_CUSTOMER, "Cora");
             return [&my, cora] { my.Owe(cora, Account(ACCNT_RECEIVABLE, "Debts"), 8); };
         }},
    };
}

std::vector<Row> WhatFollowsTest::GetRowsOfItems() {
    return {
        {"Stock is bought", "items.quantity_on_hand",
         [](Books& my) {
             const CItem bolt = my.AddStock("Bolt", 10, 20);
             return [&my, bolt] { my.Enter(TVIEW_BILL, bolt, bolt.GetInvAccnt()); };
         }},
        {"A component has a new cost", "items.unit_cost",
         [](Books& my) {
             const CItem board = my.AddItem("Board", ITEM_INVENTORY);
             // The cost of the gate comes from its components, so the event on one item has to
             // reach another. The board is listed twice and has to count twice: with one piece a
             // line, a cost of 7 makes 14.
             my.AddItem("Gate", ITEM_ASSEMBLY, [&](CItem& gate) {
                 gate.SetPrefCostOverride(assemblyCostOfComponents);
                 SetLines(gate, {board, board});
             });
             return [board] {
                 Change(board, [](CItem& item) { item.SetProperUnitCost(Dollars(7)); });
             };
         }},
    };
}

std::vector<Row> WhatFollowsTest::GetRowsOfTaxes() {
    const auto onPurchases = [](CItem& tax) { tax.SetIsUsedOnPurchTrans(true); };
    // Three functions in one another: the outer one picks whether prices include the tax, the
    // middle one is the `prepare` of a row, and the inner one is its event.
    const auto changeTaxes = [=](bool includesTax) {
        return [=](Books& my) -> Event {
            my.UseTaxes();
            // The taxes to change to exist before the event, so that the event itself saves
            // nothing but the code.
            const CItem high = my.AddTax("High", 20),
                        highPaid = my.AddTax("Higher", 20, onPurchases);
            CSalesTaxCode code =
                AddCode("A", my.AddTax("Low", 10), my.AddTax("Lower", 10, onPurchases));
            const CItem part = my.AddTaxed("Bolt", code, includesTax);
            // Adds another step to the chain: the code changes the part, and the part changes the
            // gate that is made of it.
            my.AddItem("Gate", ITEM_ASSEMBLY, [&](CItem& gate) {
                gate.SetPrefCostOverride(assemblyCostOfComponents);
                SetLines(gate, {part, part});
            });
            // Mutable, since the event changes and saves its own copy of the code.
            return [=]() mutable {
                EXPECT_EQ(code.SetSalesTaxItem(high), Result::ok);
                EXPECT_EQ(code.SetPurchaseTaxItem(highPaid), Result::ok);
                EXPECT_EQ(code.Save(), Result::ok);
            };
        };
    };
    // With AddTaxed's amounts, a price of 220 without tax makes 242 at 10 percent and 264 at 20. A
    // cost of 110 with tax contains 100 at 10 percent and about 91.67 at 20.
    return {
        {"A code gets other taxes", "items.gross_sales_price", changeTaxes(false)},
        {"A code of prices with tax gets other taxes", "items.unit_cost", changeTaxes(true)},
        {"Codes are merged without the extended model", "items.gross_sales_price",
         [](Books& my) -> Event {
             my.UseTaxes();
             const CSalesTaxCode low = AddCode("A", my.AddTax("Low", 10)),
                                 high = AddCode("B", my.AddTax("High", 20));
             my.AddTaxed("Bolt", low);
             // Comes last, as UseTaxes has turned the model on and the merge is to run without it.
             SetExtendedTaxModel(false);
             return [=] { MergeInto(low, high); };
         }},
        {"Taxes are merged without the extended model", "items.gross_sales_price",
         [](Books& my) -> Event {
             my.UseTaxes();
             // The code keeps pointing at a tax that is merged away, so the price of 220 has to go
             // from 231 with 5 percent to 242 with 10.
             const CItem low = my.AddTax("Low", 5), high = my.AddTax("High", 10);
             my.AddTaxed("Bolt", AddCode("A", low));
             SetExtendedTaxModel(false);
             return [=] { MergeInto(low, high); };
         }},
        {"An agency no longer taxes on top", "items.sales_price",
         [](Books& my) -> Event {
             my.UseTaxes();
             return [agency = my.AddGroupWithTaxOnTop()]() mutable {
                 EXPECT_EQ(agency.SetIsTaxOnTax(false), Result::ok);
                 EXPECT_EQ(agency.Save(), Result::ok);
             };
         }},
        {"An agency is merged into one that does not tax on top", "items.sales_price",
         [](Books& my) -> Event {
             my.UseTaxes();
             const CName agency = my.AddGroupWithTaxOnTop();
             SetExtendedTaxModel(false);
             return [&my, agency] { MergeInto(agency, my.state); };
         }},
        {"An account becomes the one for sales taxes", "names.balance",
         [](Books& my) -> Event {
             my.OweTaxes("Sales Tax Payable");
             // The object is dropped at once; constructing it is the whole event.
             return [] { CAccnt(SPECIAL_SALES_TAX, specialCreate, true, featurePlain); };
         }},
        {"A sales tax is paid back", "names.balance",
         [](Books& my) -> Event {
             const int bill = my.OweTaxes("Sales Tax Payable").second;
             CAccnt(SPECIAL_SALES_TAX, specialCreate, true, featurePlain);
             EXPECT_TRUE(CName(my.state).DoOrvaReport(true));
             // 8 and 3 dollars of the state, without the one of the clerk. This makes sure that
             // the account has its role before the event.
             EXPECT_TRUE(my.Said(" 11.00\n")) << my.LastMessage();
             return [=] { DeleteTransaction(bill); };
         }},
        {"An agency gets another account", "names.balance",
         [](Books& my) -> Event {
             my.UseTaxes();
             const CAccnt owed = my.OweTaxes("GST").first,
                          other = Account(ACCNT_OTHER_CURRENT_LIABILITY, "Other");
             // Another sum than in the first account, so that the change shows: the state has 11
             // dollars there and 5 here.
             my.Owe(my.state, other, -5);
             my.TrackTaxesIn(owed);
             return [&my, other] { my.TrackTaxesIn(other); };
         }},
        {"The extended tax model is turned off", "names.balance",
         [](Books& my) -> Event {
             my.UseTaxes();
             my.TrackTaxesIn(my.OweTaxes("GST").first);
             return [] { SetExtendedTaxModel(false); };
         }},
        {"A tax account gets another type", "names.balance",
         [](Books& my) -> Event {
             my.UseTaxes();
             const CAccnt owed = my.OweTaxes("GST").first;
             my.TrackTaxesIn(owed);
             return [=] {
                 EXPECT_EQ(Edit(owed.GetRecNum(),
                                [](CAccnt& account) {
                                    account.SetType(ACCNT_LONG_TERM_LIABILITY, nobody);
                                }),
                           Result::ok);
             };
         }},
        {"The account for sales taxes is merged into one with a role of its own", "names.balance",
         [](Books& my) -> Event {
             my.OweTaxes("Sales Tax Payable");
             // Asked for after OweTaxes, so that there are amounts under that name when the
             // account gets its role.
             const CAccnt taxes(SPECIAL_SALES_TAX, specialCreate, true, featurePlain);
             const CAccnt payroll(SPECIAL_PAYROLL_LIABILITIES, specialCreate, true, featurePlain);
             return [=] { MergeInto(taxes, payroll); };
         }},
    };
}

TEST_P(WhatFollowsTest, AllFiguresAreRightAfterTheEventAndARepair) {
    // "items.unit_cost" is cut at the dot into "items" and "unit_cost"; the 1 skips the dot.
    const std::string name = GetParam().figure, table = name.substr(0, name.find('.')),
                      column = name.substr(table.size() + 1);
    // Reads the column for all rows that are not deleted, in a fixed order, so that two answers
    // can be compared as text.
    const auto read = [&] {
        return AskBooks("SELECT " + column + " FROM " + table +
                        " WHERE NOT deleted ORDER BY recnum");
    };
    const Event happen = GetParam().prepare(*this);
    // Stops here if the preparation alone has left a wrong figure, which would otherwise be blamed
    // on the event.
    ASSERT_EQ(FindWrongFigures(), "");
    const auto before = read();
    happen();
    EXPECT_NE(read(), before) << "The event changes nothing.";
    ASSERT_EQ(FindWrongFigures(), "");

    for (const KeptFigure& figure : GetKeptFigures()) {
        if (figure.table != table || figure.column != column) continue;
        // It may be blank.
        const std::string form = column + "_form";
        // Makes the figure wrong by plain SQL, past the classes that would keep it right. NULL
        // plus a number stays NULL, so a missing figure counts as 0 and becomes 100000. Of the
        // form, only the bits for percentage and quantity are left.
        EXPECT_OK(Db().Execute("UPDATE " + table + " AS kept SET " + column + " = COALESCE(" +
                               column + ", 0) + 100000, " + form + " = " + form + " & " +
                               std::to_string(BalType::percentage | BalType::quantity) + " WHERE " +
                               figure.whose));
    }
    // The classes know nothing of the SQL above, so the company is opened anew before they look at
    // the figures.
    Reopen();
    // Proves that the damage was done and is noticed; else the repair below would have nothing to
    // show.
    EXPECT_NE(FindWrongFigures(), "");
    // Goes through all lists, which are numbered from 1, and adds up their problems.
    const auto verify = [&](bool mends) {
        int problems = 0;
        for (int number = 1; number <= EdListListHowMany(); ++number) {
            problems += EdListVerify(EdListListGetEdList(number), mends);
        }
        return problems;
    };
    // The first pass only looks and has to find something. The second one mends, and must have no
    // problem left to count.
    EXPECT_GT(verify(false), 0);
    EXPECT_EQ(verify(true), 0);
    EXPECT_EQ(FindWrongFigures(), "");
}

// googletest takes only letters, digits and underscores in a name. Only spaces are replaced here,
// so an event must have no punctuation and be unique in its suite.
std::string NameOf(const testing::TestParamInfo<Row>& row) {
    std::string name = row.param.event;
    std::ranges::replace(name, ' ', '_');
    return name;
}
INSTANTIATE_TEST_SUITE_P(Balances, WhatFollowsTest,
                         testing::ValuesIn(WhatFollowsTest::GetRowsOfBalances()), NameOf);
INSTANTIATE_TEST_SUITE_P(Items, WhatFollowsTest,
                         testing::ValuesIn(WhatFollowsTest::GetRowsOfItems()), NameOf);
INSTANTIATE_TEST_SUITE_P(Taxes, WhatFollowsTest,
                         testing::ValuesIn(WhatFollowsTest::GetRowsOfTaxes()), NameOf);

}  // namespace
