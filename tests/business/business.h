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

class BusinessTest : public testing::Test {
  protected:
    // Whatever gets exported or printed lands beside the company file.
    BusinessTest() { std::filesystem::current_path(folder / ""); }
    ~BusinessTest() override {
        CloseCompany();
        std::filesystem::current_path(m_before);
    }

    void SetUp() override { ASSERT_TRUE(RunProgram("--new " + path, "tools/sample-company")); }

    // Pipes a script into the program, which fails when one of its commands does. A relative path
    // is one in the project.
    static testing::AssertionResult RunProgram(const std::string& arguments,
                                               const std::string& script) {
        const std::string command = std::string("'") + programPath + "' " + arguments + " <'" +
                                    (std::filesystem::path(sourcePath) / script).string() +
                                    "' >shown 2>&1";
        const bool succeeded = std::system(command.c_str()) == 0;
        std::stringstream shown;
        shown << std::ifstream("shown").rdbuf();
        return testing::AssertionResult(succeeded) << shown.str();
    }

    // 0 when there is none.
    static int Find(OvEnumerations::EdListTypeType type, const char* name) {
        EdListTag* list = EdListTypeToList(type);
        const int recNum = EdListStringToItem(list, name, 0, searchExact);
        return EdListHasElement(list, recNum) ? recNum : 0;
    }

    // The program enters no transactions, so without this one no name would have a foreign balance.
    static void InvoiceInCanadianDollars() {
        using namespace OvEnumerations;
        constexpr float rate = 0.7345F;
        constexpr int dollars = 200;
        TEditTag invoice;
        invoice.trans.master.SetViewType(TVIEW_INVOICE);
        invoice.trans.master.SetDate({2, 1, 2026});
        invoice.trans.master.SetCurrency(
            CCurrency(Find(EL_CURRENCY, "Canadian Dollar"), featurePlain));
        invoice.trans.master.SetExchangeRate(rate);
        invoice.trans.lines.resize(2);
        for (const bool isIncome : {false, true}) {
            TargType& line = invoice.trans.lines[isIncome];
            line.SetAccnt(CAccnt(Find(EL_ACCNT, isIncome ? "Sales" : "Accounts Receivable - CAD"),
                                 featurePlain));
            line.SetName(CName(Find(EL_NAME, "Chalet Boreal"), featurePlain));
            line.SetForeignAmount(
                BalCreate(isIncome ? BalType::negative : BalType::positive, dollars, 0));
        }
        EXPECT_OK(RecordTrans(&invoice));
    }

    FailedChecks failedChecks;
    TemporaryFolder folder;
    const std::string path = "books.ovw";

  private:
    const std::filesystem::path m_before = std::filesystem::current_path();
};
