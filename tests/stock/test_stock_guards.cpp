// What the company forbids to happen to the stock. A transaction is judged by what it changes.
#include <sys/stat.h>

#include <fstream>

#include "platform/entryline/transaction.h"
#include "platform/entrymill/stock_checks.h"
#include "tests/stock/site_stock.h"

namespace {

// Turns on both prohibitions for each test: one guards an item's total, answered by notOnHand, the
// other its quantity at one site, answered by notAtSite.
class StockGuardTest : public SiteStockTest {
  protected:
    // A negative quantity leaves the stock and a positive one enters it, whatever the kind of
    // transaction.
    struct Piece {
        CItem item;
        int quantity, site;
        std::string serialNumber = "";
    };
    using Lines = std::vector<Piece>;

    StockGuardTest() {
        Prefer([](PrefsTag& preferences) {
            preferences.SetPreventNegativeQOH(true);
            preferences.SetBlockIfSiteQtyNegative(true);
        });
    }

    // Lines are matched by position: those that the transaction has are overwritten and missing
    // ones are added. None is removed, so a second list must be at least as long as the first to
    // replace it entirely.
    static ResultCode Save(CTransaction& transaction, const Lines& lines) {
        transaction.SetDate({15, 6, 2026});
        for (int at = 0; at < std::ssize(lines); ++at) {
            CTarget& line =
                at < transaction.GetLineCount() ? transaction.GetLine(at) : transaction.AddLine();
            line.SetItem(lines[at].item);
            line.SetQuantity(Units(lines[at].quantity));
            line.SetSite(Site(lines[at].site));
            line.SetSerialLotNumber(lines[at].serialNumber);
        }
        return transaction.Save().GetCode();
    }
};

TEST_F(StockGuardTest, NothingGoesBelowZeroAndWhatDoesNotGoDownIsFree) {
    using namespace StockResult;
    // A purchase can be cut down only as far as the stock allows. With -8 booked, buying 10 leaves
    // 2; cut to 8 it leaves 0 and passes, cut to 5 it leaves -3 and is refused. Buying 3 into -9
    // still ends at -6 but passes, since it lowers nothing. Moving 8 out of 7 keeps the total at 7
    // but leaves -1 in the shop, so only the site's guard objects.
    const struct {
        const char* what;
        int inShop, inVan;
        TViewType view;
        Lines first, then;  // as it is saved at first, if at all, and as it is judged
        // Where the total and the site would both fall below zero, notOnHand is the answer, as for
        // 4 out of 3.
        ResultCode expected;
    } cases[] = {
        {"all that there is", 3, 0, TVIEW_INVOICE, {}, {{bolt, -3, shop}}, Result::ok},
        {"more than there is", 3, 0, TVIEW_INVOICE, {}, {{bolt, -4, shop}}, notOnHand},
        {"in two lines", 3, 0, TVIEW_INVOICE, {}, {{bolt, -2, shop}, {bolt, -2, shop}}, notOnHand},
        {"from the wrong site", 3, 1, TVIEW_INVOICE, {}, {{bolt, -2, van}}, notAtSite},
        {"an estimate", 0, 0, TVIEW_ESTIMATE, {}, {{bolt, -4, shop}}, Result::ok},
        {"an exchange", 0, 0, TVIEW_INVOICE, {}, {{bolt, -3, shop}, {bolt, 3, shop}}, Result::ok},
        {"a site is put right",
         12,
         -4,
         TVIEW_SITETRANSFER,
         {},
         {{bolt, -8, shop}, {bolt, 8, van}},
         Result::ok},
        {"a site is emptied too far",
         7,
         0,
         TVIEW_SITETRANSFER,
         {},
         {{bolt, -8, shop}, {bolt, 8, van}},
         notAtSite},
        {"a purchase into a lack", -9, 0, TVIEW_BILL, {}, {{bolt, 3, shop}}, Result::ok},
        {"less was bought", -8, 0, TVIEW_BILL, {{bolt, 10, shop}}, {{bolt, 8, shop}}, Result::ok},
        {"too little was bought",
         -8,
         0,
         TVIEW_BILL,
         {{bolt, 10, shop}},
         {{bolt, 5, shop}},
         notOnHand},
        {"another item was", -8, 0, TVIEW_BILL, {{bolt, 10, shop}}, {{nut, 10, shop}}, notOnHand},
        {"for another site", -8, 0, TVIEW_BILL, {{bolt, 10, shop}}, {{bolt, 10, van}}, notAtSite},
        {"nothing has changed",
         -9,
         0,
         TVIEW_BILL,
         {{bolt, 3, shop}},
         {{bolt, 3, shop}},
         Result::ok},
    };
    for (const auto& [what, inShop, inVan, view, first, then, expected] : cases) {
        SCOPED_TRACE(what);
        // Each case books its own opening quantities and deletes them at the end, so that the next
        // starts from the same stock.
        const int booked[] = {Book(bolt, {.quantity = inShop, .site = shop}),
                              Book(bolt, {.quantity = inVan, .site = van})};
        CTransaction transaction(view, nullptr);
        ASSERT_EQ(first.empty() ? Result::ok : Save(transaction, first), Result::ok);
        // Read after the first save, so a refused change has to leave the stock as that save left
        // it, not as it was booked.
        const int before = Whole(Stored(bolt).GetQtyOnHand());
        EXPECT_EQ(Save(transaction, then), expected);
        EXPECT_TRUE(expected == Result::ok || Whole(Stored(bolt).GetQtyOnHand()) == before);
        // Has to succeed even when the only save was refused.
        ASSERT_OK(transaction.GetMaster().Delete());
        for (const int line : booked) ASSERT_OK(Line(line).GetMaster().Delete());
    }
}

TEST_F(StockGuardTest, AnItemSaysForItselfWhetherItsNumbersHaveToBeEntered) {
    // The item's own setting wins, and the company's counts only where the item defers to it. An
    // item that isn't tracked needs no number even if one is mandatory for it.
    const struct {
        ItemSnLotNumberEnabledType tracked;
        ItemSerialNumberMandatoryType mandatory;
        bool companyInsists, isRefused;
    } cases[] = {
        {serialTrackedAsCompany, serialMandatoryAsCompany, true, true},
        {serialTrackedAsCompany, serialMandatoryAsCompany, false, false},
        {serialNotTracked, serialMandatoryAsCompany, true, false},
        {serialNotTracked, serialMandatory, true, false},
        {serialTracked, serialMandatory, false, true},
        {serialTracked, serialOptional, true, false},
    };
    // Enough for one piece sold in each round, so no sale fails for want of stock.
    Book(bolt, {.quantity = 100, .site = shop});
    for (const auto& [tracked, mandatory, companyInsists, isRefused] : cases) {
        SCOPED_TRACE(testing::Message() << tracked << ' ' << mandatory << ' ' << companyInsists);
        Prefer([&](PrefsTag& preferences) {
            preferences.SetSerialNumberTracking(true);
            preferences.SetSerialNumberMandatory(companyInsists);
        });
        EXPECT_EQ(Change(bolt,
                         [&](CItem& item) {
                             item.SetSerialLotNumberEnabled(tracked);
                             item.SetSerialLotNumberMandatory(mandatory);
                         }),
                  Result::ok);
        CTransaction sale(TVIEW_INVOICE, nullptr);
        EXPECT_EQ(Save(sale, {{bolt, -1, shop}}),
                  isRefused ? StockResult::noSuchSerialNumber : Result::ok);
        // The same sale is saved again, now with a number, which has to pass whether or not the
        // first attempt was refused.
        EXPECT_EQ(Save(sale, {{bolt, -1, shop, "A1"}}), Result::ok);
    }
    // Where nobody can enter one, none is missing.
    Prefer([](PrefsTag& preferences) { preferences.SetSerialNumberTracking(false); });
    CTransaction sale(TVIEW_INVOICE, nullptr);
    EXPECT_EQ(Save(sale, {{bolt, -1, shop}}), Result::ok);
}

TEST_F(StockGuardTest, OnlyOneOfTwoProgramsSellsTheLastPiece) {
    constexpr int rounds = 8;
    // One file for each round, whose appearance starts both sellers.
    const auto signal = [&](int round) { return folder / ("round" + std::to_string(round)); };
    const auto sell = [&] {
        CTransaction sale(TVIEW_INVOICE, nullptr);
        return Save(sale, {{bolt, -1, shop}}) == Result::ok;
    };
    // The other program is forked from this one, so the file is closed first, and each opens it
    // for itself.
    CloseCompany();
    OtherProgram ben([&](int pipe) {
        if (OpenCompany(path, "Ben").Failed()) _exit(1);
        // Tells that the file is open. If opening failed, the program has ended and Hear answers
        // -1 instead of 0.
        OtherProgram::Tell(pipe, 0);
        for (int round = 0; round < rounds; ++round) {
            struct stat found;
            // Looks again without a pause, so that its sale falls as close as possible to the
            // other one.
            while (stat(signal(round).c_str(), &found) != 0) {
            }
            OtherProgram::Tell(pipe, sell());
        }
    });
    ASSERT_EQ(ben.Hear(), 0);
    Reopen();
    for (int round = 0; round < rounds; ++round) {
        // The piece must be booked before the signal, or a seller could find nothing to sell.
        Book(bolt, {.quantity = 1, .site = shop});
        std::ofstream{signal(round)};
        const int own = sell();
        // Both selling would give 2 and neither 0. Hearing the answer also makes sure that the
        // other sale is over before the next piece is booked.
        EXPECT_EQ(own + ben.Hear(), 1);
    }
}

}  // namespace
