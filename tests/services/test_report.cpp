/*
 * Checks the report of transactions that name a given element, read as the message a person would
 * see. Enter writes a transaction whose header names the shipping method and whose lines name the
 * payment method, so both ways of finding it are covered. The tests then compare order, layout,
 * amounts and the answer when nothing can be read.
 */
#include "platform/reportmill/report.h"

#include "platform/entrymill/transactions.h"
#include "tests/forms/person.h"
#include "tests/store/company.h"

namespace {

const ElementRef overnight(OvEnumerations::EL_SHIP, 3);
const ElementRef visa(OvEnumerations::EL_PAYMETH, 5);

class Report : public CompanyTest {
  protected:
    static MasterType Enter(TViewType type, const char* number, DateType32 date,
                            bool memorized = false) {
        MasterType header;
        header.SetViewType(type);
        header.SetNumber(number);
        header.SetDate(date);
        header.SetMemorized(memorized);
        header.SetShipVia(overnight);
        EXPECT_TRUE(header.Write());
        // Two lines name the same payment method, so a report that listed lines and not
        // transactions would show it twice.
        for (int i = 0; i < 2; ++i) {
            TargType line;
            line.SetMaster(header);
            line.SetPayMeth(visa);
            EXPECT_NE(line.Write(), 0);
        }
        return header;
    }
    Person m_person;
};

TEST_F(Report, ListsEachTransactionThatNamesTheElement) {
    Enter(TVIEW_INVOICE, "1007", {31, 5, 2024});
    Enter(TVIEW_PAYMENT, "88", {1, 6, 2024});
    // A memorized transaction is a model for others and must stay out of the report.
    Enter(TVIEW_INVOICE, "model", {2, 6, 2024}, true);
    ShowTransactionsWith(overnight, "Overnight");
    ShowTransactionsWith(visa, "Visa");
    ShowTransactionsWith(ElementRef(OvEnumerations::EL_SHIP, 4), "Freight");
    ASSERT_EQ(m_person.messages.size(), 3u);
    // The newest comes first, and 88 is padded to the width of 1007 so that the columns line up.
    const std::string both =
        "06/01/2024  Payment  88    0.00\n"
        "05/31/2024  Invoice  1007  0.00\n";
    EXPECT_EQ(m_person.messages[0].title, "Transactions with Overnight");
    EXPECT_EQ(m_person.messages[0].text, both);
    EXPECT_EQ(m_person.messages[1].text, both);
    EXPECT_EQ(m_person.messages[2].text, "There are no transactions yet.");
}

TEST_F(Report, ShowsAllOfATransactionOrThePartThatNamesTheElement) {
    DBMgr::DMTransactionHelper transaction;
    // There are three lines: the one of the header and the two that Enter adds.
    const std::vector<int> lines = Enter(TVIEW_INVOICE, "7", {31, 5, 2024}).GetLines();
    const int dollars[] = {1200, -1000, -200};
    for (std::size_t i = 0; i < std::size(dollars); ++i) {
        TargType line;
        ASSERT_TRUE(line.Read(lines.at(i)));
        line.SetAmount(BalType::FromUnits(dollars[i] * BalType::unitsPerWhole, 0));
        // The middle line loses its payment method, which leaves Visa on the last line alone. Its
        // -200 is shown as 200.00, while the shipping method of the header gives the whole
        // 1,200.00.
        if (i == 1) line.SetPayMeth(ElementRef(OvEnumerations::EL_PAYMETH));
        ASSERT_OK(line.Save());
    }
    ASSERT_OK(transaction.Commit());
    ShowTransactionsWith(overnight, "Overnight");
    ShowTransactionsWith(visa, "Visa");
    ASSERT_EQ(m_person.messages.size(), 2u);
    EXPECT_EQ(m_person.messages[0].text, "05/31/2024  Invoice  7  1,200.00\n");
    EXPECT_EQ(m_person.messages[1].text, "05/31/2024  Invoice  7  200.00\n");
}

TEST_F(Report, SaysWhenTheFileCantBeRead) {
    // With the file closed a warning must appear, not the text for an empty list.
    DBMgr::DBManager::Close();
    ShowTransactionsWith(visa, "Visa");
    ASSERT_EQ(m_person.messages.size(), 1u);
    EXPECT_EQ(m_person.messages[0].kind, ScreenMessage::warning);
}

}  // namespace
