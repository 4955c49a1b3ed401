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

    // The next line that has something to say. Nothing at the end of the input.
    std::optional<std::string> ReadLine(const char* prompt, const Offerer& offer);
    // The number of the line that was read last.
    int GetLineNumber() const { return m_lineNumber; }
    // Has the input end with the first refusal, so that nothing goes on from there.
    void EndAtRefusal() { m_endsAtRefusal = true; }
    // Wraps the lines that don't fit.
    void Write(const std::string& text);
    // Tells a person how to go on, the first time. A script knows.
    void Hint(const std::string& text);

    bool IsPerson() const { return m_console.IsPerson(); }
    // 0 where there is no limit.
    std::size_t GetWidth() const { return m_console.GetSize().columns; }
    std::size_t GetHeight() const { return m_console.GetSize().lines; }

    std::size_t Show(const ScreenMessage& message) override;
    void Run(FormWinTag& form) override;
    bool ShowProgress(const ScreenProgress* progress) override;

    // What is typed while a modal form is open.
    void SetFormLoop(std::function<void(FormWinTag&)> loop) { m_formLoop = std::move(loop); }
    // Whether something has been refused since that was last forgotten.
    bool HasRefused() const { return m_refused; }
    bool TakeRefusal() { return std::exchange(m_refused, false); }
    void NoteRefusal();

  private:
    Console::Completion Complete(const Offers& offers) const;
    std::string Encode(const std::string& text) const;

    Console& m_console;
    Screen* const m_before;
    bool m_refused = false;
    bool m_endsAtRefusal = false, m_hasEnded = false;
    int m_lineNumber = 0;
    std::set<std::string> m_hints;
    std::function<void(FormWinTag&)> m_formLoop;
};
