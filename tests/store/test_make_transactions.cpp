// Transactions that are made without their forms.
#include "platform/entryline/transaction.h"

#include "tests/store/company.h"

namespace {

using namespace OvEnumerations;

// Amounts are stored in units of a thousandth of a cent: 500 cents become 500'000. The cents may
// be negative, as they are for the header in Make.
BalType Money(int cents) { return BalCreate(BalType::positive, 0, cents); }

class MakeTransactionsTest : public CompanyTest {
  protected:
    // One that moves the amounts from account 1 to the accounts 2, 3 and so on.
    template <class Kind>
    static std::unique_ptr<CTransaction> Make(const std::vector<int>& cents) {
        std::unique_ptr<CTransaction> made;
        EXPECT_EQ(Kind::Create(new TXNConfirm, made, featurePlain), Result::ok);
        made->SetDate({31, 12, 2024});
        // The accounts count up from 2, and the first amount goes to the line that a new
        // transaction already has. For {300, 200}, account 2 gets 300, account 3 gets 200 and the
        // header on account 1 gets -500, so that everything adds up to zero.
        int total = 0, account = 2;
        for (const int amount : cents) {
            CTarget& line = account == 2 ? made->GetFirstLine() : made->AddLine();
            line.SetAccnt(ElementRef(EL_ACCNT, account++));
            line.SetAmount(Money(amount));
            total += amount;
        }
        made->GetHeader().SetAccnt(ElementRef(EL_ACCNT, 1));
        made->GetHeader().SetAmount(Money(-total));
        made->GetHeader().SetCleared(reconciled);
        return made;
    }
    // Lists the lines as "account:value" in the order of their numbers. The division turns stored
    // units into cents, so a column that isn't money has to be multiplied by 1000 first, as the
    // cleared state is below.
    static std::string Amounts(const char* column) {
        DBMgr::Statement rows =
            Db().Prepare("SELECT group_concat(account_id || ':' || (" + std::string(column) +
                         " / 1000), ' ') FROM (SELECT * FROM transaction_lines ORDER BY id)");
        EXPECT_TRUE(rows.Next());
        return rows.GetText(0);
    }
};

TEST_F(MakeTransactionsTest, ReachTheFileAsTheirForms) {
    const auto check = Make<CCheck>({300, 200});
    ASSERT_TRUE(check->Save().Succeeded());
    EXPECT_EQ(Amounts("amount"), "1:-500 2:300 3:200");
    EXPECT_EQ(Amounts("foreign_amount"), Amounts("amount"));
    EXPECT_EQ(Amounts("cleared * 1000"), "1:2 2:0 3:0");
    EXPECT_EQ(Ask("SELECT view_type FROM transactions WHERE date = '2024-12-31'"), TVIEW_CHECK);

    // Saved again, it is the same transaction.
    check->GetFirstLine().SetAccnt(ElementRef(EL_ACCNT, 4));
    // The changed line keeps its place and no further lines appear, so the second save updates the
    // rows of the first.
    ASSERT_TRUE(check->Save().Succeeded());
    EXPECT_EQ(Amounts("amount"), "1:-500 4:300 3:200");
}

TEST_F(MakeTransactionsTest, AddUpInTheHomeCurrencyToo) {
    const auto deposit = Make<CDeposit>({10, 10, 10});
    deposit->GetCurrencyHelper()->SetCurrency(ElementRef(EL_CURRENCY, 7));
    deposit->GetCurrencyHelper()->SetExchangeRate(1.25f);
    ASSERT_TRUE(deposit->Save().Succeeded());
    EXPECT_EQ(Amounts("foreign_amount"), "1:-30 2:10 3:10 4:10");
    // Each line of 10 cents comes to 12.5 and is rounded to 13. The header has to be the sum of
    // the rounded lines, -39, since 30 cents converted at once would be 37.5 and leave the
    // transaction unbalanced.
    EXPECT_EQ(Amounts("amount"), "1:-39 2:13 3:13 4:13") << "12.5 cents each";
}

TEST_F(MakeTransactionsTest, AreRefusedWhenSomethingIsMissing) {
    auto journal = Make<CGeneralJournal>({500});
    // One cent short of the 500 on the line.
    journal->GetHeader().SetAmount(Money(-499));
    EXPECT_NE(journal->Save().GetMessage().find("add up to zero"), std::string::npos);
    journal = Make<CGeneralJournal>({500});
    // The amounts still balance, 499 + 1 against -500, so the missing account is the sole reason
    // for a refusal.
    journal->AddLine().SetAmount(Money(1));
    journal->GetFirstLine().SetAmount(Money(499));
    EXPECT_TRUE(journal->Save().Failed()) << "a line without an account";
    // Neither refused journal has left a row behind.
    EXPECT_EQ(Ask("SELECT count(*) FROM transactions"), 0);

    DBMgr::DBManager::Close();
    EXPECT_TRUE(Result::Failed(CCreditCard::Create(new TXNConfirm, journal, featurePlain)));
    // The pointer still held the last journal before the call, so a failed Create also empties
    // what it was given.
    EXPECT_EQ(journal, nullptr);
}

}  // namespace
