// What follows from what: figures that lists keep, and the events that change them. After each
// event all figures of `kept_figures.cpp` have to be right.
//
// A new row prepares its company and answers the event, which has to change the figure.
#include "platform/rollbook/actions.h"
#include "tests/business/kept_figures.h"
#include "tests/items/item_books.h"

namespace {

using Event = std::function<void()>;

class WhatFollowsTest;
struct Row {
    std::string event;
    const char* figure;  // its table and column
    std::function<Event(WhatFollowsTest&)> prepare;
};

void PrintTo(const Row& row, std::ostream* shown) { *shown << row.event; }

class WhatFollowsTest : public ItemBooksTest, public testing::WithParamInterface<Row> {
  public:
    using Books = WhatFollowsTest;
    static std::vector<Row> GetRowsOfBalances();
    static std::vector<Row> GetRowsOfItems();

  protected:
    // Dollars that the name owes, or that are owed to it, against the bank. Answers the
    // transaction.
    int Owe(const CName& name, const CAccnt& account, std::int64_t dollars) {
        DBMgr::DMTransactionHelper transaction;
        MasterType master;
        master.SetViewType(TVIEW_GENERALJOURNAL);
        master.SetDate({15, 6, 2026});
        EXPECT_TRUE(master.Write());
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
        source.GetEdListConfirm()->SetDefaultMerge(confirmYes);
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

TEST_P(WhatFollowsTest, AllFiguresAreRightAfterTheEvent) {
    const auto& [event, figure, prepare] = GetParam();
    const auto read = [&] {
        const std::string_view name = figure;
        const auto dot = name.find('.');
        return AskBooks("SELECT " + std::string(name.substr(dot + 1)) + " FROM " +
                        std::string(name.substr(0, dot)) + " WHERE NOT deleted ORDER BY recnum");
    };
    const Event happen = prepare(*this);
    ASSERT_EQ(FindWrongFigures(), "");
    const auto before = read();
    happen();
    EXPECT_NE(read(), before) << "The event changes nothing.";
    EXPECT_EQ(FindWrongFigures(), "");
}

std::string NameOf(const testing::TestParamInfo<Row>& row) {
    std::string name = row.param.event;
    std::ranges::replace(name, ' ', '_');
    return name;
}
INSTANTIATE_TEST_SUITE_P(Balances, WhatFollowsTest,
                         testing::ValuesIn(WhatFollowsTest::GetRowsOfBalances()), NameOf);
INSTANTIATE_TEST_SUITE_P(Items, WhatFollowsTest,
                         testing::ValuesIn(WhatFollowsTest::GetRowsOfItems()), NameOf);

}  // namespace
