/*
 * Times the merging of two accounts, by the program and in plain SQL, with 1,000, 10,000 and
 * 100,000 lines in the account that is merged. For each length a new company gets its accounts
 * through the program, is closed, and has its transactions and balances written straight into the
 * file. A copy is taken at that point, so that both sides start from the same data. Each round
 * then merges another source into the one target.
 */
#include "bench/merging.h"

#include <filesystem>

#include "bench/plain.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/view_types.h"
#include "platform/hostframe/company.h"
#include "platform/rollbook/actions.h"

using namespace OvEnumerations;

namespace {

constexpr int rounds = 3;

int AddAccount(const std::string& name) {
    CAccnt account(0, featurePlain);
    Check(account.SetType(ACCNT_INCOME, {}) == Result::ok &&
              account.SetName(name.c_str(), {}) == Result::ok && account.Save() == Result::ok,
          "Adding an account");
    return account.GetRecNum();
}

// Each transaction moves an amount from the account to the other one.
void AddLines(Plain& file, int account, int other, int count) {
    // Asked anew by each statement, so the transactions must go in before their lines. In an empty
    // table with a count of 3, the first statement makes 1, 2 and 3; the lines then find 3 as the
    // highest and take 3, 2 and 1.
    const std::string first = "(SELECT COALESCE(MAX(id), 0) FROM transactions)";
    const std::string numbers =
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n"
        " WHERE i < " +
        std::to_string(count) + ") ";
    const auto lines = [&](int in, const char* isHeader, const char* amount) {
        return numbers + "INSERT INTO transaction_lines (transaction_id, is_header, account_id," +
               " amount) SELECT " + first + " - i + 1, " + isHeader + ", " + std::to_string(in) +
               ", " + amount + " FROM n;";
    };
    file.Run("BEGIN;" + numbers + "INSERT INTO transactions (id, view_type, date) SELECT " + first +
             " + i, " + std::to_string(TVIEW_GENERALJOURNAL) + ", '2026-06-15' FROM n;" +
             lines(account, "1", "500000") + lines(other, "0", "-500000") + "COMMIT");
}

void Merge(int source, int target) {
    CAccnt merged(source, featurePlain), survivor(target, featurePlain);
    // The answer to the question about merging is given beforehand, so that the timing does not
    // wait for one.
    merged.GetEdListConfirm()->SetDefaultMerge(confirmYes);
    Check(EdListDoMerge(merged.GetList(), 0, &merged, &survivor, 0) == Result::ok, "Merging");
}

// The balance must be raised while the lines still belong to the source: after the move their sum
// would be NULL, and so would the target's balance.
void MergePlainly(Plain& file, int source, int target) {
    const std::string from = std::to_string(source), to = std::to_string(target);
    file.Run(
        "BEGIN IMMEDIATE; UPDATE accounts SET balance = balance + (SELECT SUM(amount)"
        " FROM transaction_lines WHERE account_id = " +
        from + ") WHERE recnum = " + to + "; UPDATE transaction_lines SET account_id = " + to +
        " WHERE account_id = " + from + "; DELETE FROM accounts WHERE recnum = " + from +
        "; COMMIT");
}

}  // namespace

void MeasureMerging(const std::string& folder) {
    const std::vector<int> lengths{1'000, 10'000, 100'000};
    Figures figures;
    for (const int length : lengths) {
        const std::string path = folder + "/merged" + std::to_string(length),
                          copy = path + "-plain";
        Check(CreateCompany(path, "bench").Succeeded(), "Making the company file");
        const int other = AddAccount("Other"), target = AddAccount("Sales");
        std::vector<int> sources;
        for (int round = 0; round < rounds; ++round) {
            sources.push_back(AddAccount("Sales " + std::to_string(round)));
        }
        CloseCompany();
        {
            Plain file(path);
            for (const int source : sources) AddLines(file, source, other, length);
            // 1,000 lines give each source 500,000,000, and the three sources together leave the
            // other account at -1,500,000,000. The target has no lines yet; without the last
            // condition its sum, NULL, would replace its balance.
            file.Run(
                "UPDATE accounts SET balance_form = 0, balance_home_form = 0,"
                " (balance, balance_home) = (SELECT SUM(amount), SUM(amount)"
                " FROM transaction_lines WHERE account_id = recnum)"
                " WHERE recnum IN (SELECT account_id FROM transaction_lines)");
        }
        std::filesystem::copy_file(path, copy);
        Check(OpenCompany(path, "bench").Succeeded(), "Opening");
        {
            Plain plain(copy);
            double seconds = 0;
            figures.Compare(
                "Merging two accounts / plain SQL", Figures::fivefoldPlain, rounds,
                [&](int round) { seconds += Seconds([&] { Merge(sources[round], target); }); },
                [&](int round) { MergePlainly(plain, sources[round], target); });
            constexpr int thousand = 1000;
            // Were 0.6 seconds spent on three merges of 100,000 lines, each would take 0.2, which
            // is 0.002 for 1,000 lines.
            figures.Add("  for 1,000 lines", Figures::sameForEach,
                        seconds / rounds / length * thousand);
        }
        CloseCompany();
    }
    figures.Print("Lines of the merged account", lengths);
}
