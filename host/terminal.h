// The screen of a person at a terminal, or of a script that pipes its commands in: it writes what
// the application shows and reads a line whenever the application waits for an answer.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "platform/formsmith/screen.h"

class Terminal : public Screen {
  public:
    Terminal();

    // The next line that has something to say, in the application's characters. Nothing at the
    // end of the input.
    std::optional<std::string> ReadLine(const char* prompt);
    void Write(const std::string& text);
    // Tells a person how to go on, the first time. A script knows.
    void Hint(const char* text);
    bool IsPerson() const { return m_isPerson; }

    std::size_t Show(const ScreenMessage& message) override;
    void Run(FormWinTag& form) override;

    // What is typed while a modal form is open.
    void SetFormLoop(std::function<void(FormWinTag&)> loop) { m_formLoop = std::move(loop); }
    // Whether something has been refused since it was last asked.
    bool TakeRefusal();

  private:
    const bool m_isPerson;
    bool m_refused = false;
    std::set<std::string> m_hints;
    std::function<void(FormWinTag&)> m_formLoop;
};
