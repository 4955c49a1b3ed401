/*
 * Runs accounts through their whole life against a real company file: creating, editing, merging,
 * deleting, filtering and finding them by typed text. Most tests build a few accounts with the
 * helpers of the fixture, change one through a CAccnt and Save, and then compare balances read
 * back by record number. A setter only changes the object in hand; the file follows with Save,
 * which may refuse. Reopen separates what was stored from what was merely in memory, and Audit
 * checks the books as a whole after changes that move amounts.
 */
#include "frame/lookups.h"
#include "lists/names/el_cname.h"
#include "tests/accounts/accounts.h"

#include <random>

#include "platform/confirmkit/confirm.h"
#include "platform/entryline/transaction.h"

using namespace OvEnumerations;

TEST_F(AccountTest, KeepsItsFieldsAndItsPlace) {
    const int checking = AddAccount(ACCNT_BANK, "Checking");
    CAccnt savings = Make(ACCNT_BANK, "Savings", checking);
    // The second array fills all eight bytes and has no terminating zero, so it is one character
    // too long: a number has at most seven.
    const char number[8] = "10200", tooLong[8] = {'1', '2', '3', '4', '5', '6', '7', '8'};
    EXPECT_EQ(savings.SetNumber(number, nobody), Result::ok);
    EXPECT_EQ(savings.SetNumber(tooLong, nobody), AccntResult::numberTooLong);
    char description[201] = "For taxes";
    savings.SetDesc(description, nobody);
    ASSERT_EQ(savings.Save(), Result::ok);
    AddAccount(ACCNT_INCOME, "Sales");
    AddAccount(ACCNT_BANK, "Petty Cash");

    // From here on the values come from the file and not from the objects used above.
    Reopen();
    const CAccnt found(savings.GetRecNum(), featurePlain);
    EXPECT_STREQ(found.GetNumber(), "10200");
    EXPECT_STREQ(found.GetDesc(), "For taxes");
    EXPECT_EQ(found.GetType(), ACCNT_BANK);
    EXPECT_EQ(found.GetParent().GetRecNum(), checking);
    EXPECT_EQ(found.GetSubLevel(), 1);
    EXPECT_EQ(Names(GetAccntListPtr()), "Checking Savings Petty Cash Opening Balance Equity Sales")
        << "accounts of a type stand together, subaccounts below theirs";

    // Numbers appear in names only with this preference, so it has to be set before the names are
    // asked for.
    PrefGetPrefHandleRef()->SetUseANumbers(true);
    char name[256];
    // The blank after \xB7 also ends the escape. A hexadecimal escape takes in every hex digit
    // that follows, so a letter from A to F directly behind it would change the character.
    EXPECT_STREQ(found.GetName(name, nameWithNumber), "10200 \xB7 Savings");
    EXPECT_STREQ(found.GetQualifiedNameNoANum(name), "Checking:Savings");
    EXPECT_EQ(AccountSearchIndex("10200"), 4) << "accounts without a number come first";
    EXPECT_EQ(AccountSearchIndex("10201"), 0);
    // The path, the number with the name, and the number alone must all lead to the same account.
    for (const char* written : {"Checking:Savings", "10200 \xB7 Savings", "10200"}) {
        char type[64];
        OVQAPEX_AccntListGetTypeString(written, type);
        EXPECT_STREQ(type, "Bank") << written;
    }
}

// Opening balances are posted against one equity account, so all balances together give zero: 500
// - 300 - 1000 - 20 + 820 = 0. Debts are entered as positive amounts and turn negative in the
// books, while the overdrawn bank account keeps its sign.
TEST_F(AccountTest, AnOpeningBalanceIsATransaction) {
    const int bank = AddAccount(ACCNT_BANK, "Checking", 0, 500);
    const int card = AddAccount(ACCNT_CREDIT_CARD, "Card", 0, 300);
    const int loan = AddAccount(ACCNT_LONG_TERM_LIABILITY, "Loan", 0, 1000);
    AddAccount(ACCNT_BANK, "Overdrawn", 0, -20);
    AddAccount(ACCNT_BANK, "Empty");
    const CAccnt equity(SPECIAL_OPENING_BALANCES, specialFind, false, featurePlain);
    ASSERT_TRUE(equity.IsValid());
    EXPECT_EQ(Balance(bank), 500);
    EXPECT_EQ(Balance(card), -300) << "what is owed counts as negative in the books";
    EXPECT_EQ(Balance(loan), -1000);
    EXPECT_EQ(Balance(equity.GetRecNum()), 820);
    Audit();

    // Loading and saving an account that already has its opening balance must not post the 500 a
    // second time.
    CAccnt again(bank, featurePlain);
    again.SetName("Main", nobody);
    ASSERT_EQ(again.Save(), Result::ok);
    EXPECT_EQ(Balance(bank), 500) << "it is entered once";
    Reopen();
    Audit();
    // The test posts nothing but opening balances, so the query can go over all header lines
    // without choosing accounts.
    DBMgr::Statement unfinished = Db().Prepare(
        "SELECT count(*) FROM transaction_lines JOIN transactions ON transactions.id ="
        " transaction_id WHERE is_header AND (cleared <> 2 OR reconcile_date <> date)");
    ASSERT_TRUE(unfinished.Next());
    EXPECT_EQ(unfinished.GetInt(0), 0) << "it needs no reconciling any more";
}

TEST_F(AccountTest, OpeningBalancesNeedAnAccountThatHasNone) {
    AddAccount(ACCNT_BANK, "Checking");
    CAccnt equity(SPECIAL_OPENING_BALANCES, specialFind, false, featurePlain);
    ASSERT_TRUE(equity.IsValid()) << "the first account brings it along";
    EXPECT_EQ(equity.SetBalance(Dollars(5), nobody), AccntResult::noOpeningBalance);
    // Deleting works only because nothing has been posted to the account yet: Checking was added
    // without a balance.
    ASSERT_TRUE(equity.DeleteElement());
    // specialFind looks without creating, so asking does not bring the account back.
    const auto isThere = [] {
        return CAccnt(SPECIAL_OPENING_BALANCES, specialFind, false, featurePlain).IsValid();
    };
    AddAccount(ACCNT_INCOME, "Sales");
    AddAccount(ACCNT_BANK, "Savings");
    EXPECT_FALSE(isThere());
    // Accounts without a balance did not need the equity account. The 50 does, as it must be
    // posted against something.
    AddAccount(ACCNT_BANK, "Petty Cash", 0, 50);
    EXPECT_TRUE(isThere());
}

TEST_F(AccountTest, NamesOweWhatTransactionsSay) {
    const int receivable = AddAccount(ACCNT_RECEIVABLE, "Receivable");
    const int payable = AddAccount(ACCNT_PAYABLE, "Payable");
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    const int cora = Add<CName>("Cora"), vic = Add<CName>("Vic");
    // Posts a journal entry of two lines that cancel out, with the same name on both.
    const auto post = [&](int account, int name, int dollars) {
        std::unique_ptr<CTransaction> made;
        CGeneralJournal::Create(new TXNConfirm, made, featurePlain);
        made->SetDate({15, 6, 2026});
        made->GetHeader().SetAccnt(CAccnt(account, featurePlain));
        made->GetHeader().SetName(CName(name, featurePlain));
        made->GetHeader().SetAmount(Dollars(dollars));
        made->GetFirstLine().SetAccnt(CAccnt(bank, featurePlain));
        made->GetFirstLine().SetName(CName(name, featurePlain));
        made->GetFirstLine().SetAmount(Dollars(-dollars));
        EXPECT_TRUE(made->Save().Succeeded());
    };
    post(receivable, cora, 100);
    post(receivable, cora, -30);
    post(payable, vic, -500);
    for (const bool again : {false, true}) {
        if (again) Reopen();
        // Only the line on the receivable or payable account counts for the name: 100 - 30 = 70.
        // If the bank lines counted too, they would cancel this to 0.
        EXPECT_EQ(CName(cora, featurePlain).GetEndingBal(), Dollars(70));
        EXPECT_EQ(CName(vic, featurePlain).GetEndingBal(), Dollars(-500));
    }
    Audit();
}

// Each amount has a decimal place of its own, so a wrong total tells which account was missed or
// counted twice: 211 would mean that the lowest account went in twice. The 1000 belongs to no
// parent here and must not appear.
TEST_F(AccountTest, TotalsCountEverySubaccountOnce) {
    const int all = AddAccount(ACCNT_BANK, "All", 0, 1);
    const int part = AddAccount(ACCNT_BANK, "Part", all, 10);
    AddAccount(ACCNT_BANK, "Part of part", part, 100);
    AddAccount(ACCNT_BANK, "Zero", 0, 1000);
    EXPECT_EQ(CAccnt(all, featurePlain).GetTotalEndingBal(), Dollars(111));
    EXPECT_EQ(CAccnt(part, featurePlain).GetTotalEndingBal(), Dollars(110));
}

TEST_F(AccountTest, SpecialAccountsExistOnce) {
    const int ordinary = AddAccount(ACCNT_INCOME, "Inventory Asset");
    CAccnt inventory(SPECIAL_INVENTORY, specialFind, false, featurePlain);
    EXPECT_TRUE(inventory.IsNotValid());
    // The account exists only from this call on, and the object that found nothing before now
    // stands for it.
    EXPECT_EQ(inventory.FindSpecial(SPECIAL_INVENTORY, specialCreate, false, nullptr),
              CAccnt::specialCreated);
    EXPECT_STREQ(inventory.GetName(), "*Inventory Asset") << "the usual name was taken";
    EXPECT_EQ(inventory.GetType(), ACCNT_OTHER_CURRENT_ASSET);
    EXPECT_NE(inventory.GetRecNum(), ordinary);
    CAccnt again(0, featurePlain);
    EXPECT_EQ(again.FindSpecial(SPECIAL_INVENTORY, specialCreate, false, nullptr),
              CAccnt::specialFound);
    EXPECT_EQ(again.GetRecNum(), inventory.GetRecNum());

    AddAccount(ACCNT_COST_OF_GOODS_SOLD, "Cost of Goods Sold");
    // With true as the third argument FindSpecial may give the role to an existing account that
    // has the usual name, instead of creating one.
    EXPECT_EQ(again.FindSpecial(SPECIAL_COST_OF_GOODS_SOLD, specialCreate, true, nullptr),
              CAccnt::specialAdopted);
    EXPECT_TRUE(again.IsSpecial(SPECIAL_COST_OF_GOODS_SOLD));
    EXPECT_EQ(again.FindSpecial(SPECIAL_INVENTORY_OFFSET, specialCreate, false, nullptr),
              CAccnt::specialNotAvailable);
}

// Each case changes one account and expects Save to refuse it. As nothing gets stored, the cases
// do not affect each other and may stand in any order.
TEST_F(AccountTest, RefusesWhatWouldBeWrong) {
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    const int sub = AddAccount(ACCNT_BANK, "Sub", bank);
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent");
    const int sales = AddAccount(ACCNT_INCOME, "Sales");
    const struct {
        const char* what;
        // 0 stands for a new bank account called New, other values for an account stored above.
        int account;
        std::function<void(CAccnt&)> change;
        ResultCode result;
    } cases[] = {
        {"no name", 0, [](CAccnt& a) { a.SetName("", nobody); }, ListResult::nameEmpty},
        {"a name that exists", 0, [](CAccnt& a) { a.SetName("bank", nobody); },
         ListResult::nameExists},
        {"a parent of another type", 0,
         [=](CAccnt& a) {
             // The type has to change first, so that the new account is an income account by the
             // time it gets a bank account as its parent.
             a.SetType(ACCNT_INCOME, nobody);
             a.SetParent(CAccnt(bank, featurePlain), nobody);
         },
         AccntResult::parentOfOtherType},
        {"below itself", bank, [=](CAccnt& a) { a.SetParent(CAccnt(sub, featurePlain), nobody); },
         AccntResult::parentIsBelow},
        {"expenses without the account for them", rent,
         [](CAccnt& a) { a.SetIsReimb(true, nobody); }, AccntResult::reimbMissing},
        {"expenses reimbursed to a bank", rent,
         [=](CAccnt& a) {
             a.SetIsReimb(true, nobody);
             a.SetReimbAccnt(CAccnt(bank, featurePlain), nobody);
         },
         AccntResult::reimbIsNoIncome},
        {"a name of another type", rent, [](CAccnt& a) { a.SetName("Sales", nobody); },
         AccntResult::nameOfOtherType},
    };
    // Every case loads or makes its account afresh, so a refused change is not carried into the
    // next one.
    for (const auto& c : cases) {
        CAccnt account = c.account ? CAccnt(c.account, featurePlain) : Make(ACCNT_BANK, "New");
        c.change(account);
        EXPECT_EQ(account.Save(), c.result) << c.what;
    }
    // These three are refused by the setter itself, before any Save, and work on temporary
    // objects.
    EXPECT_EQ(CAccnt(bank, featurePlain).SetType(ACCNT_RECEIVABLE, nobody),
              AccntResult::typeToReceivableOrPayable);
    EXPECT_EQ(CAccnt(sales, featurePlain).SetBalance(Dollars(5), nobody),
              AccntResult::noOpeningBalance);
    EXPECT_EQ(CAccnt(sales, featurePlain).SetTaxCode(CSalesTaxCode(0, featurePlain), nobody),
              AccntResult::noTaxCode);
}

// Renaming an account to the name of another of the same type merges the two. Rents goes into
// Rent, its transactions move along and it is marked as deleted: 30 + 12 = 42.
TEST_F(AccountTest, AMergeMovesAllThatRefersToTheAccount) {
    const int bank = AddAccount(ACCNT_BANK, "Bank", 0, 100);
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent");
    const int rents = AddAccount(ACCNT_EXPENSE, "Rents");
    Post(bank, rent, 30);
    Post(bank, rents, 12);
    CAccnt merged(rents, featurePlain);
    // Answers the question about merging in advance, so it has to be set before Save.
    merged.GetEdListConfirm()->SetDefaultMerge(confirmYes);
    merged.SetName("Rent", nobody);
    EXPECT_EQ(merged.Save(), Result::ok);
    EXPECT_TRUE(CAccnt(rents, featurePlain).GetDeleted());
    EXPECT_EQ(Balance(rent), 42);
    Audit();
    Reopen();
    EXPECT_EQ(Balance(rent), 42);
    Audit();
}

TEST_F(AccountTest, OnlyAnOrdinaryAccountInTheRightCurrencyTakesOverARole) {
    const int euro = UseCurrencies();
    // Allows taking over an existing account but expects a new one, since each account with the
    // usual name is unfit for the role.
    const auto adopt = [](SpecialAccountTypeType kind) {
        CAccnt account(0, featurePlain);
        EXPECT_EQ(account.FindSpecial(kind, specialCreate, true, nullptr), CAccnt::specialCreated);
        return std::string(account.GetName());
    };
    const int undeposited = Special(SPECIAL_UNDEPOSITED);
    // The account gets the usual name of the inventory account but already has a role, which it
    // must not lose to a second one.
    const auto rename = [](CAccnt& a) { a.SetName("Inventory Asset", nobody); };
    ASSERT_EQ(Edit(undeposited, rename), Result::ok);
    EXPECT_EQ(adopt(SPECIAL_INVENTORY), "*Inventory Asset");
    EXPECT_TRUE(CAccnt(undeposited, featurePlain).IsSpecial(SPECIAL_UNDEPOSITED));

    // This one has the right name and type and fails only by its currency.
    CAccnt foreign = Make(ACCNT_RECEIVABLE, "Accounts Receivable");
    foreign.SetCurrency(CCurrency(euro, featurePlain));
    ASSERT_EQ(foreign.Save(), Result::ok);
    EXPECT_EQ(adopt(SPECIAL_RECEIVABLE), "*Accounts Receivable");
}

// Turning off reimbursement moves the 50 from the income account to Travel. The first attempt is
// made to fail halfway and must leave both the account and its transactions unchanged; the second
// goes through.
TEST_F(AccountTest, ReimbursementsMoveWithTheAccountOrNeitherChanges) {
    const int income = AddAccount(ACCNT_INCOME, "Reimbursed");
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    CAccnt travel = Make(ACCNT_EXPENSE, "Travel");
    travel.SetIsReimb(true, nobody);
    travel.SetReimbAccnt(CAccnt(income, featurePlain), nobody);
    ASSERT_EQ(travel.Save(), Result::ok);
    Post(bank, income, 50);
    // The updates have to come before the trigger, which would refuse them too. FAIL stops the
    // statement but does not roll back what was changed before it, so undoing the rest is left to
    // Save.
    EXPECT_OK(Db().Execute(
        "UPDATE transactions SET view_type = 4; UPDATE transaction_lines SET reimbursable = 2;"
        "CREATE TRIGGER refuse BEFORE UPDATE ON transaction_lines"
        " BEGIN SELECT raise(FAIL, 'refused'); END"));

    CAccnt edited(travel.GetRecNum(), featurePlain);
    edited.SetIsReimb(false, nobody);
    EXPECT_TRUE(Result::Failed(edited.Save()));
    EXPECT_OK(Db().Execute("DROP TRIGGER refuse"));
    // Reading the file anew shows what was really kept, whatever the edited object still holds.
    Reopen();
    EXPECT_TRUE(CAccnt(travel.GetRecNum(), featurePlain).GetIsReimb());
    EXPECT_EQ(Balance(income), 50);

    CAccnt again(travel.GetRecNum(), featurePlain);
    again.SetIsReimb(false, nobody);
    EXPECT_EQ(again.Save(), Result::ok);
    EXPECT_EQ(Balance(income), 0);
    EXPECT_EQ(Balance(travel.GetRecNum()), 50);
    Audit();
}

// An account is in use through its transactions, here the opening balance, or because another
// account names it for reimbursements, even with nothing posted to it.
TEST_F(AccountTest, AnAccountInUseStays) {
    const int bank = AddAccount(ACCNT_BANK, "Bank", 0, 100);
    const int unused = AddAccount(ACCNT_BANK, "Unused");
    EXPECT_FALSE(CAccnt(bank, featurePlain).DeleteElement());
    EXPECT_TRUE(CAccnt(unused, featurePlain).DeleteElement());

    const int income = AddAccount(ACCNT_INCOME, "Reimbursements");
    CAccnt travel = Make(ACCNT_EXPENSE, "Travel");
    travel.SetIsReimb(true, nobody);
    travel.SetReimbAccnt(CAccnt(income, featurePlain), nobody);
    ASSERT_EQ(travel.Save(), Result::ok);
    EXPECT_TRUE(CAccnt(income, featurePlain).InUse(false));
}

// Takes 150 random steps and checks that the books balance, whether or not a step was refused.
TEST_F(AccountTest, TheBooksStayBalancedWhateverPeopleDo) {
    // The fixed seed gives the same steps in each run. The remainder is taken by hand because the
    // results of the standard distributions may differ between libraries.
    std::mt19937 random(7);
    const auto pick = [&](int count) { return static_cast<int>(random() % count); };
    constexpr AccntTypeType types[] = {ACCNT_BANK, ACCNT_CREDIT_CARD, ACCNT_OTHER_ASSET,
                                       ACCNT_EXPENSE, ACCNT_INCOME};
    std::vector<int> accounts;
    const auto isThere = [](int account) { return !CAccnt(account, featurePlain).GetDeleted(); };
    for (int step = 0; step < 150; ++step) {
        // The first steps only create, until there are four accounts to choose from. After that
        // two of six actions create, two post, one moves an account and one merges.
        const int action = accounts.size() < 4 ? 0 : pick(6);
        const int one = accounts.empty() ? 0 : accounts[pick(accounts.size())];
        const int other = accounts.empty() ? 0 : accounts[pick(accounts.size())];
        CAccnt account(one, featurePlain);
        account.GetEdListConfirm()->SetDefaultMerge(confirmYes);
        if (action <= 1) {
            const AccntTypeType type = types[pick(std::size(types))];
            // Income and expense accounts refuse an opening balance, so they get 0. The others get
            // -100 to 99.
            const bool opens = CAccnt::IsBalSheet(type);
            accounts.push_back(AddAccount(type, ("Account " + std::to_string(step)).c_str(), 0,
                                          opens ? pick(200) - 100 : 0));
        } else if (action <= 3 && one != other) {
            Post(one, other, pick(50));
        } else if (action == 4 && one != other) {
            account.SetParent(CAccnt(other, featurePlain), nobody);
            (void)account.Save();  // refused or not, the books must hold
        } else if (action == 5 && one != other) {
            // With both the name and the parent of the other account this asks for a merge, which
            // was answered with yes above.
            account.SetName(CAccnt(other, featurePlain).GetName(), nobody);
            account.SetParent(CAccnt(other, featurePlain).GetParent(), nobody);
            (void)account.Save();  // refused or not, the books must hold
        }
        // A merge deletes an account, and later steps must not pick it again.
        std::erase_if(accounts, [&](int known) { return !isThere(known); });
        if (step % 25 == 0) Audit();
    }
    Audit();
    Reopen();
    Audit();
}

TEST_F(AccountTest, CombinesFilters) {
    const int all = AddAccount(ACCNT_BANK, "All");
    const int part = AddAccount(ACCNT_BANK, "Part", all);
    const int expense = AddAccount(ACCNT_EXPENSE, "Expense");
    // A filter for a single account is its record number plus 40, which keeps it apart from the
    // codes for groups.
    const auto only = [](int account) { return account + 40; };
    constexpr int none = -1;
    // A case gives two filters and the one that selects what both have in common. This can be a
    // third code, as 4 and 37 give 7. All and Part give Part, which lies below All, but nothing
    // once the flag leaves out the subaccounts of All.
    const struct {
        int a, b;
        std::uint32_t flagsOfA;
        int result;
    } cases[] = {
        {7, 7, 0, 7},
        {7, only(all), 0, none},
        {only(all), only(part), 0, only(part)},
        {only(all), only(part), EdListCritTag::withoutParts, none},
        {only(part), only(expense), 0, none},
        {30, 20, 0, 30},
        {30, 19, 0, none},
        {37, only(all), 0, none},
        {3, 37, 0, 37},
        {4, 37, 0, 7},
        {12, 37, 0, 14},
        {6, 37, 0, none},
    };
    for (const auto& c : cases) {
        EdListCritTag a, b, result;
        a.code = c.a;
        a.flags = c.flagsOfA;
        b.code = c.b;
        // A result other than 0 means that no account can pass both filters, and the code in
        // result is then not looked at.
        const short excluded = AccntHandleCritAnd(&result, &a, &b);
        EXPECT_EQ(excluded ? none : result.code, c.result) << c.a << " and " << c.b;
    }
}

TEST_F(AccountTest, FindsNumberAndNameInATypedText) {
    PrefGetPrefHandleRef()->SetUseANumbers(true);
    // A number is read only from digits at the start and is cut after seven, so 123456789 becomes
    // 1234567. The text -5 Rent starts with no digit and is a name as a whole.
    const struct {
        const char *text, *number, *name;
    } cases[] = {
        {"1000 Checking", "1000", "Checking"},
        {"123456789 Rent", "1234567", "Rent"},
        {"12345", "12345", ""},
        {"-5 Rent", "", "-5 Rent"},
        {"10 \xB7 Cash  ", "", "Cash"},
    };
    for (const auto& c : cases) {
        CAccnt account(0, featurePlain);
        // The call takes a pointer to writable characters, so it gets a copy and not the literal.
        std::string text = c.text;
        account.SetupOrvaAdd(text.data(), 1, 0, nullptr);
        EXPECT_STREQ(account.GetNumber(), c.number) << c.text;
        EXPECT_STREQ(account.GetName(), c.name) << c.text;
    }
    // The pointer returned leads to the blank before the dot, so the text ahead of it is the
    // number.
    EXPECT_STREQ(FindAccntSep("1000 \xB7 Cash"), " \xB7 Cash");
    EXPECT_EQ(FindAccntSep("Cash"), nullptr);
}
