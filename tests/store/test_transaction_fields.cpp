// What transactions keep of items, stock and each other.
#include "platform/entryline/sales_transaction.h"
#include "platform/entryline/serial_numbers.h"
#include "platform/entrymill/links.h"
#include "platform/entrymill/posting.h"
#include "platform/entrymill/references.h"
#include "platform/entrymill/targ_change.h"
#include "platform/entrymill/whole_transaction.h"
#include "platform/queryforge/catalogue.h"
#include "platform/queryforge/columns.h"
#include "tests/store/company.h"

namespace {

using namespace OvEnumerations;

// One cent is 1000 units, as a whole unit of money is 100'000.
BalType Cents(int cents) { return BalType::FromUnits(cents * 1000, 0); }
BalType Pieces(int count) { return BalType::FromUnits(count * 100'000, BalType::quantity); }

// A value that is not that of a new record, and differs with `n`.
template <class Type>
Type Sample(int n) {
    // The last branch serves numbers, enumerations and flags. Since n is at least 2 when a field
    // is visited, a flag always becomes true, so flags don't differ from each other.
    if constexpr (std::is_same_v<Type, std::string>) {
        return "Caf\xE9 " + std::to_string(n);
    } else if constexpr (std::is_same_v<Type, AddressLines>) {
        return {"1", "2", "", "4", std::to_string(n)};
    } else if constexpr (std::is_same_v<Type, DateType32>) {
        return {31, 5, static_cast<std::uint16_t>(2000 + n)};
    } else if constexpr (std::is_same_v<Type, BalType>) {
        // The extra unit in 100'001 makes the last decimal place count: for n = 3 the value is
        // -3.00003, a percentage, and for n = 4 it is -4.00004, a quantity. A store that rounded
        // or lost the sign would be noticed.
        return BalType::FromUnits(-n * 100'001, n % 2 ? BalType::percentage : BalType::quantity);
    } else {
        return static_cast<Type>(n);
    }
}

// Gives each field a value of its own, or expects that value there.
#define VISIT(Name, value)                                 \
    if (++n; isReading) {                                  \
        EXPECT_TRUE(record.Get##Name() == value) << #Name; \
    } else {                                               \
        record.Set##Name(value);                           \
    }
// The included list expands to one VISIT for each header field. Writing and reading pass through
// the same list in the same order, so a field meets the same n both times. VISIT raises n before
// it uses the value, so the first field gets 2.
void Visit(MasterType& record, bool isReading) {
    int n = 1;
#define FIELD(Type, Name, ...) VISIT(Name, Sample<Type>(n))
#define REFERENCE(list, Name, ...) VISIT(Name, ElementRef(list, n))
#include "platform/entrymill/header_fields.def"
}
void Visit(TargType& record, bool isReading) {
    int n = 1;
#define FIELD(Type, Name, ...) VISIT(Name, Sample<Type>(n))
// Money gets whole cents, unlike the odd fractions that Sample gives to other balances.
#define MONEY(Name, ...) VISIT(Name, Cents(n))
#define REFERENCE(list, Name, ...) VISIT(Name, ElementRef(list, n))
#include "platform/entrymill/line_fields.def"
}

class TransactionFieldsTest : public CompanyTest {
  protected:
    // The list of items says which account is whose stock, that of units how many a line has.
    TransactionFieldsTest() {
        // Both tables stay empty, so the item that Move uses has no row in either of them.
        EXPECT_OK(
            Db().Execute("CREATE TABLE items (recnum INTEGER, inventory_account_id INTEGER);"
                         "CREATE TABLE units (recnum INTEGER, ratio INTEGER)"));
    }
    // A transaction with one line that moves the item.
    TargType Move(TViewType view, int count, const std::function<void(TargType&)>& fill = {},
                  bool isPending = false) {
        // The count is signed: positive for what comes in, negative for what goes out. The
        // transaction is saved before its line, which belongs to it by its number. The fill
        // function runs last before the line is saved, and can override what was set here.
        MasterType master;
        master.SetViewType(view);
        master.SetPending(isPending);
        EXPECT_OK(master.Save());
        TargType line;
        line.SetMaster(master);
        line.SetItem(item);
        line.SetQuantity(Pieces(count));
        // An empty function must be skipped, since calling it would throw.
        if (fill) fill(line);
        EXPECT_OK(line.Save());
        return line;
    }
    static std::int64_t Sum(int column) {
        // Takes the expression that the query layer has for the column, so the sums test that
        // expression itself. The division turns units into whole pieces.
        const std::string sql = "SELECT SUM(" + DQE::FindColumn(column)->sql + ") / 100000 FROM ";
        return Ask((sql + transactionsWithLines).c_str());
    }

    // The same number as the site that is merged further down, so that a mix-up of lists would
    // show.
    const ElementRef item{EL_ITEM, 9};
};

TEST_F(TransactionFieldsTest, AllComeBackAlsoInAFileThatLackedThem) {
    // Stands in for a file with hardly any columns and without the table of links. Its one line
    // has 150'000 units, which is 150 cents.
    ASSERT_OK(Db().Execute(
        "DROP TABLE transactions; DROP TABLE transaction_lines; DROP TABLE transaction_links;"
        "CREATE TABLE transactions (id INTEGER PRIMARY KEY, view_type INTEGER);"
        "CREATE TABLE transaction_lines (id INTEGER PRIMARY KEY, transaction_id INTEGER, amount);"
        "INSERT INTO transactions VALUES (1, 3);"
        "INSERT INTO transaction_lines VALUES (1, 1, 150000)"));
    // Opening the file adds what it lacks and keeps the rows that are there.
    Reopen();
    TargType old;
    ASSERT_TRUE(old.Read(1));
    EXPECT_EQ(old.GetAmount(), Cents(150));
    EXPECT_EQ(old.GetViewType(), TVIEW_CHECK);
    // A column that was added later holds nothing for an old line, and that reads as blank, not as
    // zero.
    EXPECT_TRUE(old.GetQuantity().IsBlank());

    MasterType master, readMaster;
    Visit(master, false);
    ASSERT_OK(master.Save());
    TargType line, readLine;
    Visit(line, false);
    line.SetMaster(master);
    ASSERT_OK(line.Save());
    // After this the values can come from the file alone, and the records that are read into are
    // fresh ones.
    Reopen();
    ASSERT_TRUE(readMaster.Read(master.GetRecNum()) && readLine.Read(line.GetRecNum()));
    Visit(readMaster, true);
    Visit(readLine, true);
}

TEST_F(TransactionFieldsTest, AnyElementIsInUseAndFollowsAMerge) {
    struct Site : CAbstractEdListElement {
        explicit Site(int recNum) : CAbstractEdListElement(nullptr, featurePlain) {
            SetRecNum(recNum);
        }
        EdListTypeType GetEdListType() const override { return EL_SITE; }
    } from(9), to(2);
    // Site 9 is named once as a site and once as a bin. Both fields refer to the same list, so
    // both lines count as using it.
    TargType atSite = Move(TVIEW_BILL, 1, [&](TargType& line) { line.SetSite(from); });
    TargType inBin = Move(TVIEW_BILL, 1, [&](TargType& line) { line.SetBin(from); });
    EXPECT_EQ(GetTransactionCount(EL_SITE, 9), 2);

    ASSERT_OK(ReplaceInTransactions(from, to));
    EXPECT_FALSE(ElementHasTargets(from));
    // The objects in memory still have the old site, so they are read again.
    ASSERT_TRUE(atSite.Read(atSite.GetRecNum()) && inBin.Read(inBin.GetRecNum()));
    EXPECT_EQ(atSite.GetSite(), ElementRef(to));
    // A bin that was empty must stay empty and not receive the new site.
    EXPECT_FALSE(atSite.GetBin().IsValid());
    EXPECT_EQ(inBin.GetBin(), ElementRef(to));
    EXPECT_EQ(inBin.GetItem(), item) << "the same number in another list";
}

TEST_F(TransactionFieldsTest, StockIsTheSumOfTheLines) {
    // The count is captured by value, because the returned function outlives this call.
    const auto delivered = [](int count) {
        return [=](TargType& line) { line.SetDeliveredQty(Pieces(count)); };
    };
    // On hand are 100 - 30 = 70. The pending invoice and the estimate move no stock.
    Move(TVIEW_BILL, 100);
    Move(TVIEW_INVOICE, -30);
    Move(TVIEW_INVOICE, -1, {}, true);
    Move(TVIEW_ESTIMATE, -2);
    EXPECT_EQ(Move(TVIEW_PURCHORD, 20, delivered(5)).GetOpenQty(), Pieces(15));
    // More was delivered than ordered, 25 of 20, and the open quantity stops at zero. At -5 it
    // would reduce what other orders have open.
    EXPECT_TRUE(Move(TVIEW_PURCHORD, 20, delivered(25)).GetOpenQty().IsZero());
    // Closed by hand, its 7 pieces are no longer expected. On order remain the 15 of the first
    // purchase order.
    Move(TVIEW_PURCHORD, 7, [](TargType& line) { line.SetManuallyClosed(true); });
    // Both numbers are negative on a sale: -10 less -4 leaves -6. The column for sales orders
    // gives it as 6.
    EXPECT_EQ(Move(TVIEW_SALESORDER, -10, delivered(-4)).GetOpenQty(), Pieces(-6));
    // In a pending build the sign tells the assembly from its parts: 3 are to be built, and 8 are
    // needed for builds. Neither changes the stock on hand.
    Move(TVIEW_BUILDASSEMBLY, 3, {}, true);
    Move(TVIEW_BUILDASSEMBLY, -8, {}, true);

    using namespace QueryColumn;
    for (const auto& [column, sum] : {std::pair(lineQuantityOnHand, 70),
                                      {lineQuantityOnOrder, 15},
                                      {lineQuantityOnSalesOrder, 6},
                                      {lineQuantityToBuild, 3},
                                      {lineQuantityForBuilds, -8}})
        EXPECT_EQ(Sum(column), sum) << column;
}

TEST_F(TransactionFieldsTest, SerialNumbersAndBinsFollowFromTheLines) {
    const auto at = [](int site, int bin, const char* numbers) {
        return [=](TargType& line) {
            line.SetSite(ElementRef(EL_SITE, site));
            line.SetBin(ElementRef(EL_SITE, bin));
            line.SetSerialLotNumber(numbers);
        };
    };
    // Blanks around the commas don't belong to the numbers. The quantity is shared out among them:
    // 3 pieces over three numbers make 1 each, while the single lot below keeps all 5.
    Move(TVIEW_BILL, 3, at(1, 11, "A1, A2 ,B3"));
    Move(TVIEW_BILL, 5, at(2, 21, "Lot 7"));
    Move(TVIEW_INVOICE, -1, at(1, 11, "A2"));
    // An order doesn't take the number out of stock, so A1 is still available below.
    Move(TVIEW_SALESORDER, -1, at(1, 11, "A1"));

    using namespace SerialNumberQueries;
    std::vector<SNForSale> rows;
    // The query runs as the argument of this call, so the rows are filled before the loop reads
    // them. Each query replaces the rows of the one before.
    const auto found = [&](const Util::Status& status) {
        EXPECT_OK(status);
        std::string text;
        for (const SNForSale& row : rows)
            text += row.number + "=" + std::to_string(row.quantity.GetUnits() / 100'000) + ";";
        return text;
    };
    // The full list keeps A2, which was bought and sold again, with a quantity of 0. The available
    // ones leave it out.
    EXPECT_EQ(found(GetAllSNList(item, rows)), "A1=1;A2=0;B3=1;Lot 7=5;");
    EXPECT_EQ(found(GetAvailableSNList(item, "A%", rows)), "A1=1;");
    // The flag says whether the reference is a bin: false looks in site 1, true in bin 21.
    EXPECT_EQ(found(GetAvailableSNList(item, ElementRef(EL_SITE, 1), false, "%", rows)),
              "A1=1;B3=1;");
    EXPECT_EQ(found(GetAvailableSNList(item, ElementRef(EL_SITE, 21), true, "%", rows)),
              "Lot 7=5;");

    std::vector<QntyInRsbType> bins;
    ASSERT_OK(GetRSBGivenItem(item, bins));
    EXPECT_EQ(bins.size(), 2u);
    ASSERT_OK(GetRSBGivenItemAndSite(item, ElementRef(EL_SITE, 1), bins));
    ASSERT_EQ(bins.size(), 1u);
    EXPECT_EQ(bins[0].bin, 11);
    // 3 bought less 1 sold from the same bin.
    EXPECT_EQ(bins[0].quantity, Pieces(2));
}

TEST_F(TransactionFieldsTest, LinksGoWithWhatTheyLink) {
    TargType order = Move(TVIEW_PURCHORD, 5), bill = Move(TVIEW_BILL, 2);
    TransactionLink wholes{.kind = 2,
                           .transaction = order.GetMasterRecNum(),
                           .linkedTransaction = 99,
                           .amount = Cents(250),
                           .quantity = Pieces(2)};
    // Transaction 99 doesn't exist, and a link needs both of its ends.
    EXPECT_TRUE(wholes.Save().Failed());
    wholes.linkedTransaction = bill.GetMasterRecNum();
    // Copied before either is saved, so that the two become separate links. This one also names
    // the lines.
    TransactionLink ofLines = wholes;
    ofLines.line = order.GetRecNum();
    ofLines.linkedLine = bill.GetRecNum();
    ASSERT_OK(wholes.Save());
    ASSERT_OK(ofLines.Save());

    std::vector<TransactionLink> links;
    // The bill is the linked side here, so links are found from that end too. They come in the
    // order in which they were saved.
    ASSERT_OK(ReadLinks(bill.GetMasterRecNum(), links));
    ASSERT_EQ(links.size(), 2u);
    EXPECT_EQ(links[1].line, order.GetRecNum());
    EXPECT_EQ(links[1].amount, Cents(250));
    EXPECT_EQ(links[1].quantity, Pieces(2));
    // Takes along the link that names this line. The one between the whole transactions stays
    // until the bill itself is deleted.
    ASSERT_OK(bill.Delete());
    EXPECT_EQ(Ask("SELECT count(*) FROM transaction_links"), 1);
    ASSERT_OK(bill.GetMaster().Delete());
    EXPECT_EQ(Ask("SELECT count(*) FROM transaction_links"), 0);
}

TEST_F(TransactionFieldsTest, AChangeOfALineCountsOnceItEnds) {
    const int recNum = Move(TVIEW_BILL, 1).GetRecNum();
    // The abandoned change comes first, while no line has item 4 yet. The other way round, its
    // count of 0 could not be told from the result of the good one.
    for (const bool ends : {false, true}) {
        CTargChange change;
        // A line that doesn't exist is refused, and the same object can still be used for one that
        // does.
        EXPECT_FALSE(change.StartExclusiveMode(999));
        ASSERT_TRUE(change.StartExclusiveMode(recNum));
        change.ChangeItem(ElementRef(EL_ITEM, 4));
        if (!ends) change.Destroy();
        EXPECT_EQ(change.End().Succeeded(), ends);
        EXPECT_EQ(GetTransactionCount(EL_ITEM, 4), ends ? 1 : 0);
    }
}

TEST_F(TransactionFieldsTest, WhatIsPostedIsWholeCents) {
    const BalType fraction = BalType::FromUnits(1'666'665, BalType::quantity);  // 5 at 3.33333
    std::unique_ptr<CTransaction> bill;
    ASSERT_EQ(CBill::Create(new TXNConfirm, bill, featurePlain), Result::ok);
    bill->GetMaster().SetDate({1, 6, 2024});
    bill->GetHeader().SetAccnt(ElementRef(EL_ACCNT, 1));
    for (CTarget* line : {&bill->GetFirstLine(), &bill->AddLine()}) {
        line->SetAccnt(ElementRef(EL_ACCNT, 2));
        line->SetAmount(fraction);
    }
    // The header was given an account but no amount; that comes from the lines.
    bill->Recalculate();
    ASSERT_OK(bill->Save());
    // Each line of 16.66665 is rounded to 16.67 before it is added up. Rounding the sum of 33.3333
    // instead would give 33.33, a cent less than the two lines.
    EXPECT_EQ(Ask("SELECT SUM(amount) FROM transaction_lines WHERE NOT is_header"), 2 * 1'667'000);
    EXPECT_EQ(Ask("SELECT SUM(foreign_amount) FROM transaction_lines"), 0);
}

TEST_F(TransactionFieldsTest, TheTotalStaysWhereLinesAreRounded) {
    // In hundred-thousandths, and the cents that they come to. The total comes first.
    const std::vector<std::pair<std::int64_t, int>> checks[] = {
        {{-10'000'000, -100'00}, {3'333'500, 33'34}, {6'666'500, 66'66}},
        {{-3'333'330, -33'33}, {1'666'665, 16'66}, {0, 0}, {1'666'665, 16'67}},
        {{-1'001'000, -10'01}, {333'333, 3'33}, {333'333, 3'34}, {333'334, 3'33}, {1'000, 1}},
    };
    // The expected cents are those of a remainder handed on from line to line, starting with the
    // total. In the second check -33.3333 becomes -33.33 and leaves -0.0033. The next line is then
    // 16.66335, or 16.66, and leaves 0.00335. That is too little to give the zero line a cent, and
    // brings the last line to exactly 16.67. The lines add up to 33.33.
    for (const auto& check : checks) {
        TransTag whole;
        whole.lines.resize(check.size());
        for (std::size_t line = 0; line < check.size(); ++line) {
            whole.lines[line].SetForeignAmount(
                BalType::FromUnits(check[line].first, BalType::quantity));
        }
        // Fills the amounts, which have not been set, from the foreign ones.
        ASSERT_OK(whole.Balance());
        for (std::size_t line = 0; line < check.size(); ++line)
            EXPECT_EQ(whole.lines[line].GetAmount(), Cents(check[line].second)) << line;
    }
}

TEST_F(TransactionFieldsTest, ASaleIsMadeFromAMemorizedOne) {
    std::unique_ptr<CSalesTransaction> memorized, made;
    ASSERT_EQ(CInvoice::Create(new TXNConfirm, memorized, featurePlain), Result::ok);
    memorized->GetMaster().SetMemorized(true);
    memorized->GetHeader().SetAccnt(ElementRef(EL_ACCNT, 1));
    memorized->GetHeader().SetName(ElementRef(EL_NAME, 7));
    memorized->GetNameCustomFields()[29] = {4, "Gold"};
    CSalesItemTarget& line = memorized->AddItemLine(item);
    line.SetAccnt(ElementRef(EL_ACCNT, 2));
    line.SetQuantity(Pieces(-3));
    // Three pieces at 0.33333 are 0.99999, which is rounded to the 100 cents that the header is
    // expected to have.
    line.SetPrice(BalType::FromUnits(33'333, BalType::quantity));
    // A line with nothing but a text needs no account, and counts as a line but not as an item
    // line.
    memorized->AddLine().SetStrMemo("Thank you");
    memorized->Recalculate();
    ASSERT_OK(memorized->Save());
    const int recNum = memorized->GetMaster().GetRecNum();

    // The memorized transaction is an invoice, so no estimate can be made from it.
    EXPECT_NE(CEstimate::Create(recNum, new TXNConfirm, made, featurePlain), Result::ok);
    ASSERT_EQ(CInvoice::Create(recNum, new TXNConfirm, made, featurePlain), Result::ok);
    EXPECT_EQ(made->GetCustomer(), ElementRef(EL_NAME, 7));
    EXPECT_EQ(made->GetNameCustomFields()[29].text, "Gold");
    EXPECT_EQ(made->GetHeader().GetAmount(), Cents(100));
    EXPECT_EQ(made->GetLineCount(), 2);
    ASSERT_EQ(made->GetItemLines().size(), 1u);
    // Changes the new sale to 3 times 2.00. The header follows once it is recalculated.
    made->GetItemLines()[0]->SetPrice(Cents(200));
    made->Recalculate();
    made->SetDate({1, 6, 2024});
    ASSERT_OK(made->Save());

    // Two transactions with a header, an item line and a text line each.
    EXPECT_EQ(Ask("SELECT count(*) FROM transaction_lines"), 6);
    // 100'000 of the memorized sale and 600'000 of the new one, so changing the copy left its
    // model alone.
    EXPECT_EQ(Ask("SELECT SUM(amount) FROM transaction_lines WHERE is_header"), 700'000);
    // The memorized sale moves no stock, or this would be -6.
    EXPECT_EQ(Sum(QueryColumn::lineQuantityOnHand), -3);
    EXPECT_EQ(GetLatestTransDate(), (DateType32{1, 6, 2024}));
}

}  // namespace
