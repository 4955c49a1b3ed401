// A company file with a chart of accounts.
#pragma once

#include "lists/accounts/el_accnt.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/actions.h"
#include "tests/lists/lists.h"

// Helpers that make accounts, post between them and check the books. Accounts are passed around by
// record number and read afresh from it, so a test sees what was stored and not what an older
// object holds.
class AccountTest : public ListTest {
  protected:
    // The empty callback for setters that want one.
    static inline const CBFunctor0 nobody{};

    // Only builds the account; nothing is stored until the caller saves it. A parent of 0 leaves
    // it at the top level.
    static CAccnt Make(AccntTypeType type, const char* name, int parent = 0) {
        CAccnt account(0, featurePlain);
        account.SetType(type, nobody);
        account.SetName(name, nobody);
        if (parent) account.SetParent(CAccnt(parent, featurePlain), nobody);
        return account;
    }
    // The opening balance is in whole dollars. A failed save is reported but doesn't end the test,
    // so the number answered is then of no use.
    static int AddAccount(AccntTypeType type, const char* name, int parent = 0,
                          std::int64_t openingBalance = 0) {
        CAccnt account = Make(type, name, parent);
        if (openingBalance != 0) account.SetBalance(Dollars(openingBalance), nobody);
        EXPECT_EQ(account.Save(), Result::ok) << name;
        return account.GetRecNum();
    }
    static BalType Dollars(std::int64_t dollars) {
        return BalType::FromUnits(dollars * BalType::unitsPerWhole, 0);
    }
    // Whole dollars: the division drops cents, so 40.75 is answered as 40.
    static std::int64_t Balance(int account) {
        return CAccnt(account, featurePlain).GetEndingBal().GetUnits() / BalType::unitsPerWhole;
    }
    // Moves an amount from one account to another.
    static void Post(int from, int to, std::int64_t dollars) {
        const Util::Status posted = TryToPost(from, to, dollars);
        // ASSERT_TRUE leaves only this function; the test that called it goes on.
        ASSERT_TRUE(posted.Succeeded()) << posted.GetMessage();
    }
    // Writes a general journal entry with two lines that cancel out: for 30 dollars, -30 on `from`
    // and 30 on `to`. The status of the commit is answered, so that a test can also expect a
    // refusal.
    static Util::Status TryToPost(int from, int to, std::int64_t dollars) {
        MasterType master;
        master.SetViewType(TVIEW_GENERALJOURNAL);
        master.SetDate({15, 6, 2026});
        // Opened before the first write, so that the entry and both its lines are committed
        // together.
        DBMgr::DMTransactionHelper transaction;
        EXPECT_TRUE(master.Write());
        for (const auto& [account, amount] : {std::pair{from, -dollars}, std::pair{to, dollars}}) {
            TargType line;
            line.SetMaster(master);
            line.SetAccnt(CAccnt(account, featurePlain));
            line.SetAmount(Dollars(amount));
            EXPECT_NE(line.Write(), 0);
        }
        return transaction.Commit();
    }
    // Gives the company its home currency, and answers a foreign one.
    static int UseCurrencies() {
        const auto add = [](const char* name, const char* code) {
            CCurrency currency(0, featurePlain);
            currency.SetName(name, nobody);
            currency.SetCode(code, nobody);
            EXPECT_EQ(currency.Save(), Result::ok);
            return currency.GetRecNum();
        };
        const CCurrency home(add("US Dollar", "USD"), featurePlain);
        const int foreign = add("Euro", "EUR");
        // Multiple currencies are turned on first, and the home currency is set in a second step.
        // The foreign currency is the one answered, as tests need it for accounts and rates.
        Prefer([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); });
        Prefer([&](PrefsTag& preferences) { preferences.SetHomeCurrency(home); });
        return foreign;
    }
    // What one of the currency is worth at home from the first day of a year.
    static void AddRate(int currency, std::uint16_t year, float rate) {
        CExchangeRateHistory history(0, featurePlain);
        history.SetCurrencyId(currency);
        history.SetAsOfDate({1, 1, year});
        history.SetExchangeRate(rate);
        EXPECT_EQ(history.Save(), Result::ok);
    }
    // Changes a stored account and saves it.
    static ResultCode Edit(int recNum, const std::function<void(CAccnt&)>& change,
                           FeatureType feature = featurePlain) {
        // What the setters answer inside `change` is lost unless the caller keeps it; only the
        // result of the save comes back.
        CAccnt account(recNum, feature);
        change(account);
        return account.Save();
    }
    static int Special(SpecialAccountTypeType kind) {
        return CAccnt(kind, OvEnumerations::specialCreate, false, featurePlain).GetRecNum();
    }
    // What an auditor looks at: the books are balanced, and each balance is the sum of its lines.
    static void Audit() {
        std::int64_t sum = 0;
        CAccnt account(0, featurePlain);
        // The walk loads each account in turn into `account`, hidden ones included, since their
        // balances count in the total as well.
        EdListViewIter walk(GetAccntListPtr(), 0, withHidden, &account);
        for (bool more = walk.First(); more; more = walk.Next()) {
            // Lines of memorized transactions are left out, as they don't count in a balance.
            // COALESCE gives 0 for an account without lines, where SUM alone would give null.
            DBMgr::Statement lines = Db().Prepare(
                "SELECT COALESCE(SUM(amount), 0) FROM transaction_lines WHERE account_id = ? AND"
                " transaction_id NOT IN (SELECT id FROM transactions WHERE memorized)");
            lines.Bind(1, std::int64_t{account.GetRecNum()});
            ASSERT_TRUE(lines.Next());
            // Compared in units, so that a difference of less than a dollar shows too.
            EXPECT_EQ(account.GetEndingBal().GetUnits(), lines.GetInt(0)) << account.GetName();
            sum += account.GetEndingBal().GetUnits();
        }
        // Each entry puts equal amounts on both sides, so all the balances together cancel out.
        EXPECT_EQ(sum, 0);
    }
};

// Stands for a command of the application, and notes how it is called.
class CommandWatch {
  public:
    explicit CommandWatch(const char* name) { OVCommands.Add(new Command(name, m_calls)); }
    // The arguments of each call.
    const std::vector<std::string>& GetCalls() const { return *m_calls; }

  private:
    using Calls = std::shared_ptr<std::vector<std::string>>;
    // The registered command and the watch share one list of calls, so noting a call is possible
    // even if the watch is gone by then. It answers ok, so that the caller goes on as after a
    // success.
    struct Command final : OVCommand {
        Command(const char* name, Calls noted) : OVCommand(name, "", ""), calls(noted) {}
        ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
            calls->push_back(arguments.GetText());
            return Result::ok;
        }
        Calls calls;
    };

    // Made before the constructor's body runs, which already hands it to the command.
    const Calls m_calls = std::make_shared<std::vector<std::string>>();
};
