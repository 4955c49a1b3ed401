// The screen of a person at a terminal, or of a script that pipes its commands in: it writes what
// the application shows and reads a line whenever the application waits for an answer. Its texts
// are in the application's characters.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "host/console.h"
#include "platform/formsmith/screen.h"
#include "platform/formsmith/screen_report.h"

// How the end of a line can go on.
struct Offers {
    std::string typed = {};  // that end
    // Those that don't begin with it are passed over. One that ends in a blank wants more after it.
    std::vector<std::string> words = {};
};

class Terminal : public Screen {
  public:
    using Offerer = std::function<Offers(const std::string& line)>;

    // It is the application's screen while it lives.
    explicit Terminal(Console& console) : m_console(console), m_before(SetScreen(this)) {}
    ~Terminal() override { SetScreen(m_before); }

    // The next line that has something to say. Nothing at the end of the input. Ctrl-C drops the
    // line that is begun, or means `atInterrupt`.
    std::optional<std::string> ReadLine(const char* prompt, const Offerer& offer,
                                        const char* atInterrupt = "");
    // Wraps the lines that don't fit.
    void Write(const std::string& text);
    // Tells a person how to go on, the first time. A script knows.
    void Hint(const std::string& text);
    bool IsNewHint(const std::string& text) const { return IsPerson() && !m_hints.contains(text); }

    bool IsPerson() const override { return m_console.IsPerson(); }
    // Whether the input was at its end when a line was last wanted, so that nobody answers.
    bool HasEnded() const { return m_hasEnded; }
    // 0 where there is no limit.
    std::size_t GetWidth() const { return m_console.GetSize().columns; }
    std::size_t GetHeight() const { return m_console.GetSize().lines; }

    std::size_t Show(const ScreenMessage& message) override;
    void Run(FormWinTag& form) override;
    bool ShowProgress(const ScreenProgress* progress) override;
    // A person gets a screenful of it. One that has more pages stays open.
    void ShowReport(const ScreenReport& report) override;
    // Shows what follows in the open report, or what came before. False when none is open.
    bool TurnReport(bool isDown);
    // What is shown next is turned instead.
    void CloseReport() { m_report.reset(); }

    // What is typed while a modal form is open.
    void SetFormLoop(std::function<void(FormWinTag&)> loop) { m_formLoop = std::move(loop); }

    // Notes that the command that runs has been refused. Warnings and errors do that by themselves.
    void Refuse();
    // Whether something has been refused since that was last forgotten.
    bool HasRefused() const { return m_refused.has_value(); }
    // Forgets it, and answers the first line that was refused: its number and its text.
    std::optional<std::string> TakeRefusal() { return std::exchange(m_refused, std::nullopt); }
    // Takes the first refusal for the end of the input.
    void StopAtRefusals() { m_stopsAtRefusals = true; }

  private:
    struct Line {
        std::string text = {};
        std::string name = "before line 1";  // by which a script's author finds it
    };
    struct OpenReport {
        ScreenReport report;
        std::vector<std::size_t> pages;  // where those up to the one that is shown begin
        std::size_t next = 0;            // and the one behind it; 0 for none
    };

    void ShowPage(OpenReport& open);
    std::optional<std::string> ReadRawLine(const char* prompt, const Console::Completer& complete);
    Console::Completion Complete(const Offers& offers) const;
    std::string Encode(const std::string& text) const;

    Console& m_console;
    Screen* const m_before;
    std::size_t m_lineNumber = 0;
    Line m_line;                   // the one that is refused when something is
    std::optional<Line> m_unread;  // is read before any other
    std::optional<std::string> m_refused;
    bool m_stopsAtRefusals = false, m_hasStopped = false;
    bool m_hasEnded = false;
    std::optional<OpenReport> m_report;
    std::string m_status;  // the progress that is shown
    std::set<std::string> m_hints;
    std::function<void(FormWinTag&)> m_formLoop;
};
