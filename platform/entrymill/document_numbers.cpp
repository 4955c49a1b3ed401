/*
 * Proposes the next document number by taking earlier numbers from the newest back, until one
 * holds digits that can be counted on.
 */
#include "platform/entrymill/document_numbers.h"

#include "platform/entrymill/posting.h"
#include "platform/entrymill/statement.h"

namespace {

constexpr TViewBitset checkViews{TVIEW_CHECK,    TVIEW_BILLPMTCHECK,   TVIEW_SALESTAXPAYMENT,
                                 TVIEW_PAYCHECK, TVIEW_LIABILITYCHECK, TVIEW_LIABILITYPAYMENT};

// Works from the last digit to the left, turning each 9 into 0 until a smaller digit takes the
// carry. "A-099" becomes "A-090", then "A-000", then "A-100". Where the digits run out a 1 is put
// in front of them, so "A9" gives "A10". Text behind the digits stays: "12B" gives "13B".
std::string CountOn(std::string number) {
    std::size_t at = number.find_last_of("0123456789");
    if (at == std::string::npos) return {};
    while (number[at] == '9') {
        number[at] = '0';
        if (at == 0 || number[at - 1] < '0' || number[at - 1] > '9') return number.insert(at, "1");
        --at;
    }
    ++number[at];
    return number;
}

}  // namespace

std::string GetNextDocNumber(const TransTag& trans) {
    // Shifting the set's bits by view_type leaves 1 in the lowest place exactly for the views in
    // checkViews, so all of these share one sequence for each account.
    static const std::string lastCheck =
        std::string("SELECT number FROM ") + transactionsWithLines +
        " WHERE account_id = ? AND is_header <> 0 AND memorized = 0 AND number <> '' AND (" +
        std::to_string(checkViews.GetBits()) +
        " >> view_type) & 1 = 1 ORDER BY transaction_lines.id DESC";
    DBMgr::Statement last =
        checkViews.Test(trans.GetViewType())
            ? DBMgr::Prepare(lastCheck, {trans.GetFirstTarg().GetAccnt().GetRecNum()})
            : DBMgr::Prepare(
                  "SELECT number FROM transactions WHERE view_type = ? AND memorized = 0"
                  " AND number <> '' ORDER BY id DESC",
                  {trans.GetViewType()});
    // A word in place of a number, such as "Debit", starts no sequence.
    while (last.Next()) {
        if (std::string next = CountOn(last.GetText(0)); !next.empty()) return next;
    }
    return last.GetStatus().Succeeded() ? "1" : "";
}
