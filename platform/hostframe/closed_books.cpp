/*
 * Compares days with the closing date from the preferences, and decides whether a change in the
 * closed period may go ahead. AskToChangeClosedBooks is the gate: it refuses where no person can
 * answer or the right is missing, and otherwise asks. While a ClosedBooksAgreement that was given
 * lives, a shared counter lets these checks through without a question. Without a closing date
 * nothing counts as closed.
 */
#include "platform/hostframe/closed_books.h"

#include "platform/choicebook/prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/modes.h"
#include "platform/hostframe/rights.h"
#include "platform/queryforge/columns.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/dqe_wrapper.h"

namespace {

constexpr int texts = 3131;
enum Entry { question = 3, refusal = 4, remark = 5 };

// Counts the given agreements that are alive, so that they can nest: with two, the end of the
// inner one leaves 1, and still no question is asked.
int agreements = 0;

}  // namespace

DateType32 GetLastClosedDay() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences ? preferences->GetCurrentClosingDate() : NullDate;
}

bool AreBooksClosed(DateType32 day) {
    const DateType32 last = GetLastClosedDay();
    // The closing day itself is closed too.
    return last.IsSet() && day <= last;
}

bool HasClosedLines(const std::vector<std::pair<long, int>>& recNumsByColumn) {
    const DateType32 last = GetLastClosedDay();
    if (!last.IsSet()) return false;
    DQEWrapper query;
    query.SetSelect(QueryColumn::line);
    for (const auto& [column, recNum] : recNumsByColumn) {
        // A record without a number can't be in a line yet, so the whole combination has none.
        if (recNum <= 0) return false;
        query.SetStatement(column, DQE::equal, recNum);
    }
    query.SetStatement(QueryColumn::lineDate, DQE::atMost, last);
    query.SetExists(true);
    // What may lie there is treated as if it did.
    return query.DoQuery().Failed() || query.ResultExists();
}

std::string ClosedBooksRemark() { return Text(texts, remark); }

Util::Status AskToChangeClosedBooks(bool isPersonThere, const std::string& ownQuestion) {
    // Comes first, so an agreement also covers callers that say no person is there.
    if (agreements > 0) return {};
    if (!isPersonThere || ServesProgram() || !GetScreen() ||
        !FeaturePermissionAvailable(changeClosedTransactions, 0)) {
        return {Result::fail, Text(texts, refusal)};
    }
    const bool agrees = OVConfirmMsgO(
        "", ownQuestion.empty() ? Text(texts, question, DateToString(GetLastClosedDay())).c_str()
                                : ownQuestion.c_str());
    return agrees ? Util::Status() : Util::Status(Result::fail, "");
}

ClosedBooksAgreement::ClosedBooksAgreement(const std::string& ownQuestion)
    : m_isGiven(AskToChangeClosedBooks(true, ownQuestion).Succeeded()) {
    Begin();
}

// A refused agreement adds 0, and the destructor takes off the same amount.
void ClosedBooksAgreement::Begin() const { agreements += m_isGiven; }

ClosedBooksAgreement::~ClosedBooksAgreement() { agreements -= m_isGiven; }

ResultCode PasswordDateTransAvailable(int, DateType32 from, DateType32, bool hasForm, bool) {
    // Only the first day counts, and an open one passes without a question.
    return !AreBooksClosed(from) || AskToChangeClosedBooks(hasForm).Succeeded() ? Result::ok
                                                                                : Result::fail;
}
