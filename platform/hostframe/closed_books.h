// The books are closed up to a day. A person who has the right to it may still change what lies
// before, and is asked each time; code alone may not.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/basekit/datetype32.h"
#include "platform/basekit/result.h"
#include "platform/basekit/status.h"

// The feature by which roles grant that right.
inline constexpr int changeClosedTransactions = 61;

// Whether the books of that day are closed. No day at all may be any.
bool AreBooksClosed(DateType32 day);
// Whether transactions of the closed period have a line that has each record in its column (see
// columns.h). Memorized ones don't count.
bool HasClosedLines(const std::vector<std::pair<long, int>>& recNumsByColumn);

// For a question about something that closed books don't stand against, but that changes them.
std::string ClosedBooksRemark();
// For who changes something there. Fails unless a person agrees to it now: with the reason, or with
// an empty text after a person's no. A person who hasn't just changed anything needs a question
// that says what this is about.
Util::Status AskToChangeClosedBooks(bool isPersonThere, const std::string& ownQuestion = {});
// The same for several changes, about which the person is asked once: while this lives, a person
// who has agreed isn't asked again.
class ClosedBooksAgreement {
  public:
    explicit ClosedBooksAgreement(const std::string& ownQuestion);
    // For who has asked already, such as the rules of an element whose save posts a balance.
    ClosedBooksAgreement() : m_isGiven(true) { Begin(); }
    ~ClosedBooksAgreement();
    ClosedBooksAgreement(const ClosedBooksAgreement&) = delete;
    ClosedBooksAgreement& operator=(const ClosedBooksAgreement&) = delete;

    explicit operator bool() const { return m_isGiven; }

  private:
    void Begin() const;

    const bool m_isGiven;
};
DateType32 GetLastClosedDay();
// The same about a transaction, if its day is closed. Negative when it may not lie there.
ResultCode PasswordDateTransAvailable(int, DateType32 from, DateType32 to, bool hasForm,
                                      bool hasTransactions);
