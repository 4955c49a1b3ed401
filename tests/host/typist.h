// A person, or a script, who types given lines into a session, and what they get to see.
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <string>

#include "host/session.h"
#include "platform/hostframe/notifications.h"
#include "tests/lists/lists.h"

class Typist final : public Console {
  public:
    // A line that ends with a tab is completed, and what that makes of it is seen, not entered.
    std::deque<std::string> lines;
    std::string seen;
    Size size;
    bool isPerson = false;
    bool hasStyles = false;
    bool isPatient = false;  // otherwise all work that can be stopped is

    std::optional<std::string> ReadLine(const char*, const Completer& complete) override {
        for (; !lines.empty() && lines.front().ends_with('\t'); lines.pop_front()) {
            std::string line = lines.front().substr(0, lines.front().size() - 1);
            const Completion completion = complete(line);
            line.resize(line.size() - completion.replaced);
            seen += "{" + line + completion.text + "}\n" + completion.listing;
        }
        if (lines.empty()) return {};
        const std::string line = lines.front();
        lines.pop_front();
        seen += "> " + line + "\n";
        return line;
    }
    void Write(const std::string& text) override { seen += text; }
    void ShowStatus(const std::string& line) override { seen += "(" + line + ")"; }
    bool IsInterrupted() override { return !isPatient; }
    bool IsPerson() const override { return isPerson; }
    bool HasStyles() const override { return hasStyles; }
    Size GetSize() const override { return size; }
};

class TerminalTest : public ListTest {
  protected:
    // The application's commands are there once its modules have started.
    static void SetUpTestSuite() { CNotify<CNotifyInitMod>::NotifyAll({}); }

    void SitDown(std::size_t columns = 80, std::size_t lines = 24) {
        typist.size = {columns, lines};
        typist.isPerson = true;
    }
    // Lines with "; " between them wait to be read.
    void Prepare(const std::string& lines) {
        typist.seen.clear();
        for (std::size_t begin = 0; begin < lines.size();) {
            const std::size_t end = std::min(lines.find("; ", begin), lines.size());
            typist.lines.push_back(lines.substr(begin, end - begin));
            begin = end + 2;
        }
    }
    // Runs a session of these lines, with whatever is open, and answers as it does.
    bool Type(const std::string& lines) {
        Prepare(lines);
        return Session(terminal).Run();
    }
    // What was shown in answer to the last line of that wording.
    std::string After(const std::string& line) const {
        const std::size_t at = typist.seen.rfind("> " + line + "\n");
        if (at == std::string::npos) return "not typed: " + line;
        const std::size_t begin = at + line.size() + 2;
        return typist.seen.substr(begin + 1, typist.seen.find("\n> ", begin) - begin);
    }

    Typist typist;
    Terminal terminal{typist};
};

inline testing::AssertionResult Has(const std::string& text, const std::string& part) {
    return testing::AssertionResult(text.find(part) != text.npos) << "\"" << part << "\" in:\n"
                                                                  << text;
}
