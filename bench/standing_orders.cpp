/*
 * Times the entering of 1,000 due checks by PutStandingOrders against writing the same rows in
 * plain SQL. Each of seven rounds makes a company with one daily order for rent, copies its file,
 * lets the program enter what is due, and then reads the resulting rows back to insert them into
 * the copy. A screen that agrees to what it is asked takes the place of the user meanwhile. The
 * medians of both sides are divided and printed beside the goal.
 */
#include "bench/standing_orders.h"

#include <cstdio>
#include <filesystem>

#include "bench/plain.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/memorized/standing_orders.h"
#include "platform/formsmith/screen.h"
#include "platform/hostframe/company.h"
#include "platform/toolbench/dates.h"
#include "platform/voucherforms/edit_buffer.h"

using namespace OvEnumerations;

namespace {

constexpr int occurrences = 1000, rounds = 7;
constexpr double goal = 3;

struct Agreeing : Screen {
    std::size_t Show(const ScreenMessage& message) override { return message.safe; }
    void Run(FormWinTag& form) override { form.Click(buttonOK); }
};

ElementRef AddAccount(AccntTypeType type, const char* name) {
    CAccnt account(0, featurePlain);
    account.SetType(type, {});
    account.SetName(name, {});
    Check(account.Save() == Result::ok, "Adding an account");
    return account;
}

// A check for every day, of which so many are due.
void MemorizeRent() {
    const BalType amount = BalCreate(BalType::positive, 700, 0);
    TransTag check;
    check.master.SetViewType(TVIEW_CHECK);
    check.lines.resize(2);
    check.lines[0].SetAccnt(AddAccount(ACCNT_BANK, "Checking"));
    check.lines[0].SetForeignAmount(BalNegate(amount));
    check.lines[1].SetAccnt(AddAccount(ACCNT_EXPENSE, "Rent"));
    check.lines[1].SetForeignAmount(amount);
    Check(check.Balance().Succeeded() && check.Memorize().Succeeded(), "Storing the check");
    CMTrans rent(0, featurePlain);
    rent.SetName("Rent");
    rent.SetTView(TVIEW_CHECK);
    rent.SetMasterRec(check.master.GetRecNum());
    rent.SetEnterType(MTRANS_AUTOMATIC);
    rent.SetFreq(MTRANS_DAILY);
    rent.SetNumLeft(mTransNoLimit);
    // The first date is 999 days ago; counting today, 1,000 daily dates are due.
    rent.SetNextDate(DateAdd(GetSystemDate(), 1 - occurrences));
    Check(rent.Save() == Result::ok, "Memorizing the check");
}

// The rows that we have added to a table, in memory, to be added to the other file one by one.
class RowCopier {
  public:
    // Reads the rows into memory first, so that Write can be timed without the query. The insert
    // names no columns, which works because one file began as a copy of the other.
    RowCopier(Plain& from, Plain& to, const std::string& table, const std::string& which) {
        sqlite3_stmt* rows = from.Prepare("SELECT * FROM " + table + " WHERE " + which);
        m_columns = sqlite3_column_count(rows);
        while (sqlite3_step(rows) == SQLITE_ROW) {
            // A column's value lasts only until the next step, hence the duplicates, which the
            // destructor frees.
            for (int column = 0; column < m_columns; ++column)
                m_values.push_back(sqlite3_value_dup(sqlite3_column_value(rows, column)));
        }
        sqlite3_finalize(rows);
        std::string marks = "?";
        for (int column = 1; column < m_columns; ++column) marks += ", ?";
        m_insert = to.Prepare("INSERT INTO " + table + " VALUES (" + marks + ")");
        // Fewer than 1,000 rows would mean that the program has not entered every due check.
        Check(std::ssize(m_values) >= occurrences * m_columns, "Entering");
    }
    ~RowCopier() {
        sqlite3_finalize(m_insert);
        for (sqlite3_value* value : m_values) sqlite3_value_free(value);
    }

    // The values lie row after row: with 5 columns, the second row starts at index 5, while
    // parameters are numbered from 1. The caller opens the transaction; without one each row would
    // be committed by itself.
    void Write() const {
        for (std::size_t at = 0; at < m_values.size(); at += m_columns) {
            for (int column = 0; column < m_columns; ++column)
                sqlite3_bind_value(m_insert, column + 1, m_values[at + column]);
            Check(sqlite3_step(m_insert) == SQLITE_DONE, "Writing a row");
            sqlite3_reset(m_insert);
        }
    }

  private:
    int m_columns;
    std::vector<sqlite3_value*> m_values;
    sqlite3_stmt* m_insert;
};

}  // namespace

void MeasureStandingOrders(const std::string& folder) {
    Agreeing screen;
    Screen* before = SetScreen(&screen);
    std::vector<double> ours, plain;
    for (int round = 0; round < rounds; ++round) {
        const std::string path = folder + "/orders" + std::to_string(round), copy = path + "-plain";
        Check(CreateCompany(path, "bench").Succeeded(), "Making the company file");
        MemorizeRent();
        CloseCompany();
        // Copied before the orders are entered, so that the rows to be written are still absent
        // from it.
        std::filesystem::copy_file(path, copy);
        Check(OpenCompany(path, "bench").Succeeded(), "Opening");
        ours.push_back(Seconds(PutStandingOrders));
        CloseCompany();

        Plain entered(path), other(copy);
        // Transaction 1 is the memorized check, which the copy already has. The copiers are
        // declared after the connections, so their statements are finalized before these close.
        const RowCopier headers(entered, other, "transactions", "id > 1");
        const RowCopier lines(entered, other, "transaction_lines", "transaction_id > 1");
        plain.push_back(Seconds([&] {
            other.Run("BEGIN");
            headers.Write();
            lines.Write();
            other.Run("COMMIT");
        }));
    }
    // The screen used here is a local object, so the former one must be back before it goes.
    SetScreen(before);
    const double ratio = Median(ours) / Median(plain);
    std::printf("\nEntering %d due transactions / writing their rows %10.2f x   goal %.1f%s\n",
                occurrences, ratio, goal, ratio > goal ? "  missed" : "");
    std::fflush(stdout);
}
