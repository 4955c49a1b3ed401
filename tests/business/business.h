// The sample company, made by the program itself and then opened here.
#pragma once

#include <fstream>
#include <sstream>

#include "business/paths.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "platform/rollbook/actions.h"
#include "platform/voucherforms/edit_buffer.h"
#include "tests/business/audit.h"
#include "tests/lists/lists.h"

// Gives each test its own copy of the sample company in a temporary folder that is also the
// working directory. A test changes the file through RunProgram, as a separate process, or opens
// it here with the library. The helpers below add transactions and need the company to be open.
class BusinessTest : public testing::Test {
  protected:
    // Whatever gets exported or printed lands beside the company file.
    BusinessTest() { std::filesystem::current_path(folder / ""); }
    // The company is closed and the directory left before the members are destroyed, so the
    // temporary folder is no longer in use when its turn comes.
    ~BusinessTest() override {
        CloseCompany();
        std::filesystem::current_path(m_before);
    }

    // The company is entered once for all tests of this process.
    void SetUp() override {
        // A static local is set up on the first call only and lives until the process ends, so the
        // sample outlasts the tests that copy it.
        static const TemporaryFolder sample;
        static const testing::AssertionResult entered =
            RunProgram("--new '" + sample / path + "'", "tools/sample-company");
        // If entering the company failed, each test stops here with the program's output, without
        // running the script again.
        ASSERT_TRUE(entered);
        // Tests work on the copy, so what one of them changes can't reach the next.
        std::filesystem::copy(sample / "", folder / "", std::filesystem::copy_options::recursive);
    }

    // Pipes a script into the program, which fails when one of its commands does. A relative path
    // is one in the project.
    static testing::AssertionResult RunProgram(const std::string& arguments,
                                               const std::string& script) {
        // Joining paths drops the left one when the right one is absolute, so a script from the
        // temporary folder works as well as one from the project. The single quotes keep spaces in
        // a path from splitting the command.
        const std::string command = std::string("'") + programPath + "' " + arguments + " <'" +
                                    (std::filesystem::path(sourcePath) / script).string() +
                                    "' >shown 2>&1";
        const bool succeeded = std::system(command.c_str()) == 0;
        std::stringstream shown;
        // The output becomes the message of the result, so a failed assertion shows which command
        // went wrong.
        shown << std::ifstream("shown").rdbuf();
        return testing::AssertionResult(succeeded) << shown.str();
    }

    // 0 when there is none.
    static int Find(OvEnumerations::EdListTypeType type, const char* name) {
        EdListTag* list = EdListTypeToList(type);
        const int recNum = EdListStringToItem(list, name, 0, searchExact);
        // The number found counts only when the list has an element there, so callers can treat 0
        // as the one sign of absence.
        return EdListHasElement(list, recNum) ? recNum : 0;
    }

    // The program enters no transactions, so without these no name would have a foreign balance or
    // an estimate.
    static void SellInCanadianDollars() {
        for (const TViewType view : {TVIEW_ESTIMATE, TVIEW_INVOICE}) SellInCanadianDollars(view);
    }
    static void SellInCanadianDollars(TViewType view) {
        using namespace OvEnumerations;
        // With a rate other than 1, the amounts in home and foreign currency differ, so a balance
        // summed from the wrong column is noticed.
        constexpr float rate = 0.7345F;
        constexpr int dollars = 200;
        TEditTag sale;
        sale.trans.master.SetViewType(view);
        sale.trans.master.SetDate({2, 1, 2026});
        sale.trans.master.SetCurrency(
            CCurrency(Find(EL_CURRENCY, "Canadian Dollar"), featurePlain));
        sale.trans.master.SetExchangeRate(rate);
        sale.trans.lines.resize(2);
        for (const bool isIncome : {false, true}) {
            TargType& line = sale.trans.lines[isIncome];
            line.SetAccnt(CAccnt(Find(EL_ACCNT, isIncome ? "Sales" : "Accounts Receivable - CAD"),
                                 featurePlain));
            line.SetName(CName(Find(EL_NAME, "Chalet Boreal"), featurePlain));
            line.SetForeignAmount(
                BalCreate(isIncome ? BalType::negative : BalType::positive, dollars, 0));
        }
        EXPECT_OK(RecordTrans(&sale));
    }

    // Nor would any item be on order, or part of a build.
    static void OrderAndPlanABuild() {
        using namespace OvEnumerations;
        struct Line {
            const char* item;
            int quantity;
            int delivered = 0;
            bool isClosed = false;
        };
        // Each plan has a case that counts only in part or not at all. Of 30 boards 10 are
        // delivered, which leaves 20 on order, while the closed line of hinges leaves none. Sales
        // orders have negative quantities, so -3 gates with -1 delivered leave 2. The build is to
        // make 2 gates and requires 12 boards and 4 hinges.
        const std::pair<TViewType, std::vector<Line>> plans[] = {
            {TVIEW_PURCHORD, {{"Board", 30, 10}, {"Hand saw", 5}, {"Hinge", 8, 0, true}}},
            {TVIEW_SALESORDER, {{"Garden gate", -3, -1}, {"Hand saw", -2}}},
            {TVIEW_BUILDASSEMBLY, {{"Garden gate", 2}, {"Board", -12}, {"Hinge", -4}}},
        };
        const auto units = [](int count) {
            return BalType::FromUnits(count * BalType::unitsPerWhole, BalType::quantity);
        };
        for (const auto& [view, lines] : plans) {
            // One transaction for each plan: the master and its lines are committed together.
            DBMgr::DMTransactionHelper transaction;
            MasterType master;
            master.SetViewType(view);
            master.SetDate({3, 1, 2026});
            // Builds count while they are pending, whereas orders count until they are closed, so
            // only the build gets this flag.
            master.SetPending(view == TVIEW_BUILDASSEMBLY);
            // The master is written before its lines, which refer to it.
            EXPECT_TRUE(master.Write());
            for (const Line& planned : lines) {
                TargType line;
                line.SetMaster(master);
                line.SetItem(ElementRef(EL_ITEM, Find(EL_ITEM, planned.item)));
                line.SetSite(ElementRef(EL_SITE, Find(EL_SITE, "Shop")));
                line.SetQuantity(units(planned.quantity));
                line.SetDeliveredQty(units(planned.delivered));
                line.SetManuallyClosed(planned.isClosed);
                EXPECT_NE(line.Write(), 0);
            }
            EXPECT_OK(transaction.Commit());
        }
    }

    FailedChecks failedChecks;
    TemporaryFolder folder;
    // A relative path, found because the constructor makes the folder the working directory. The
    // program inherits that directory too.
    const std::string path = "books.ovw";

  private:
    // Members are initialised before the constructor's body runs, so this is still the directory
    // from before the change.
    const std::filesystem::path m_before = std::filesystem::current_path();
};
