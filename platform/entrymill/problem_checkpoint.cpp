/*
 * Gathers the parts of one problem in a single text, which is logged on destruction if anything
 * was recorded.
 */
#include "platform/entrymill/problem_checkpoint.h"

#include "platform/basekit/ops.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/element.h"

ProblemCheckpoint::~ProblemCheckpoint() {
    if (!m_text.empty()) Util::Ops::Log(Util::Ops::error, m_text);
}

void ProblemCheckpoint::Begin(int number) {
    constexpr int texts = 3300;
    const std::string text = Text(texts, number);
    Record("Problem " + std::to_string(number) + (text.empty() ? "" : ": ") + text);
}

// Parts are joined by semicolons, as in "Problem 45; 7; 3" when the number has no text.
void ProblemCheckpoint::Record(const std::string& what) {
    m_text += (m_text.empty() ? "" : "; ") + what;
}

void ProblemCheckpoint::Record(const CAbstractEdListElement& element) {
    Record("\"" + std::string(element.GetName()) + "\" (" + std::to_string(element.GetRecNum()) +
           ")");
}
