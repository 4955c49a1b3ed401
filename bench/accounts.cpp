// What is measured of accounts alone: totals, and posting.
#include "bench/list_bench.h"
#include "frame/registry.h"
#include "lists/accounts/el_accnt.h"
#include "platform/entrymill/transactions.h"

namespace {

// One constant serves both ways of filling: FillMore writes its raw units into SQL, and Post hands
// it over as a BalType, so the balances made either way are of the same size.
const BalType amount = BalType::FromUnits(5 * BalType::unitsPerWhole, 0);

class AccountBench final : public ListBench {
  public:
    AccountBench(const std::string& folder, int length, Figures& figures)
        : ListBench(GetAccntListPtr(), folder, length, figures) {}

  private:
    void FillMore() override;
    void MeasureWholeList() override;
    void MeasureOneElement() override;
    void Post(int to) const;
};

void AccountBench::FillMore() {
    constexpr int linesOfAccount = 10;
    const std::string units = std::to_string(amount.GetUnits());
    const std::string numbers =
        "WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < " +
        std::to_string(m_length * linesOfAccount - 1) + ") ";
    // Each transaction moves the amount from an account to the next.
    const std::string sql =
        numbers + "INSERT INTO transactions (id, view_type, memorized) SELECT i / 2 + 1, " +
        std::to_string(TVIEW_GENERALJOURNAL) + ", 0 FROM n WHERE i % 2 = 0;" + numbers +
        "INSERT INTO transaction_lines (transaction_id, is_header, account_id, amount)"
        " SELECT i / 2 + 1, 1 - i % 2, i % " +
        std::to_string(m_length) + " + " + std::to_string(m_first) + ", (i % 2 * 2 - 1) * " +
        units +
        " FROM n; UPDATE accounts SET balance_form = 0, balance_home_form = 0, (balance, "
        "balance_home) ="
        " (SELECT SUM(amount), SUM(amount) FROM transaction_lines WHERE account_id = recnum) WHERE "
        "recnum >= " +
        std::to_string(m_first);
    Check(Db().Execute(sql).Succeeded(), "Adding transactions");
}

void AccountBench::MeasureWholeList() {
    ListBench::MeasureWholeList();
    // Of ten neighbours, five stand at plus and five at minus ten times the amount. A parent's
    // total is therefore zero and that of each of its nine parts isn't: of 1,000 accounts, 900
    // totals are non-zero. The measure must run before any posting upsets this.
    const auto total = [&](int) {
        std::vector<BalType> totals;
        CAccnt account(0, featurePlain);
        EdListViewIter walk(m_list, 0, withHidden, &account);
        for (bool more = walk.First(); more; more = walk.Next()) {
            totals.push_back(account.GetTotalEndingBal());
        }
        // The balances of each family add up to nothing.
        Check(std::ranges::count_if(totals, &BalType::IsNonZero) == m_length - m_length / family,
              "Totalling");
    };
    m_figures.Add("Totals of all", Figures::wholeList, Measure(quickRounds, total));
    m_figures.Compare(
        "  / a query grouped by parent", Figures::besidePlain, m_listRounds, total,
        [&](int) { m_plain->Read("SELECT parent, SUM(balance) FROM accounts GROUP BY parent"); });
}

// The header is written first, because both lines are tied to it. They carry opposite amounts,
// minus on record m_length and plus on `to`, so the transaction balances, and one commit covers
// all three writes.
void AccountBench::Post(int to) const {
    DBMgr::DMTransactionHelper transaction;
    MasterType master;
    master.SetViewType(TVIEW_GENERALJOURNAL);
    master.SetDate({15, 6, 2026});
    Check(master.Write(), "Posting");
    for (const auto& [account, moved] : {std::pair{m_length, BalNegate(amount)}, {to, amount}}) {
        TargType line;
        line.SetMaster(master);
        line.SetAccnt(CAccnt(account, featurePlain));
        line.SetAmount(moved);
        Check(line.Write() != 0, "Posting");
    }
    Check(transaction.Commit().Succeeded(), "Posting");
}

void AccountBench::MeasureOneElement() {
    ListBench::MeasureOneElement();
    // The leaves and wholes chosen here still exist after the base class's rounds: its merges use
    // the second and third parts of a family, and its deletions what it added itself.
    MeasureChange("Posting to one", [&](int round) { Post(Leaf(round)); });
    MeasureChange("Posting to one with parts", [&](int round) { Post(Whole(round)); });
    MeasureChange("Adding one with an opening balance", [&](int) {
        const Element account = MakeNew(0);
        Check(static_cast<CAccnt&>(*account).SetBalance(amount, {}) == Result::ok, "Entering");
        Save(*account);
    });
}

}  // namespace

std::unique_ptr<ListBench> MakeAccountBench(const std::string& folder, int length,
                                            Figures& figures) {
    return std::make_unique<AccountBench>(folder, length, figures);
}
