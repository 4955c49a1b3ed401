#include "host/terminal.h"

#include <unistd.h>

#include <iostream>
#include <utility>

#include "host/form_text.h"
#include "platform/basekit/codepage.h"
#include "platform/basekit/text.h"

Terminal::Terminal() : m_isPerson(isatty(STDIN_FILENO)) {}

std::optional<std::string> Terminal::ReadLine(const char* prompt) {
    for (std::string line;;) {
        if (m_isPerson) std::cout << '\n' << prompt << std::flush;
        if (!std::getline(std::cin, line)) return {};
        const auto first = line.find_first_not_of(" \t\r");
        if (first == std::string::npos || line[first] == '#') continue;
        line = line.substr(first, line.find_last_not_of(" \t\r") - first + 1);

        std::string text;
        switch (CodePage::FromUtf8(line, text)) {
            case CodePage::Conversion::exact:
                return text;
            case CodePage::Conversion::replaced:
                Write("This line has characters that the company file can't keep.\n");
                break;
            case CodePage::Conversion::invalid:
                Write("This line is not valid UTF-8 text.\n");
        }
        m_refused = true;
    }
}

void Terminal::Write(const std::string& text) { std::cout << CodePage::ToUtf8(text) << std::flush; }

void Terminal::Hint(const char* text) {
    if (m_isPerson && m_hints.insert(text).second) Write(text);
}

bool Terminal::TakeRefusal() { return std::exchange(m_refused, false); }

std::size_t Terminal::Show(const ScreenMessage& message) {
    if (message.kind == ScreenMessage::warning || message.kind == ScreenMessage::error) {
        m_refused = true;
    }
    Write((message.title.empty() ? "" : message.title + ": ") + message.text + "\n");
    if (message.buttons.size() < 2) return 0;
    for (std::size_t i = 0; i < message.buttons.size(); ++i) {
        Write("  " + std::to_string(i + 1) + "  " + Plain(message.buttons[i]) + "\n");
    }
    while (const auto answer = ReadLine("? ")) {
        for (std::size_t i = 0; i < message.buttons.size(); ++i) {
            if (*answer == std::to_string(i + 1) ||
                Util::CompareStrings(answer->c_str(), Plain(message.buttons[i]).c_str(),
                                     Util::LetterCase::ignore) == 0) {
                return i;
            }
        }
        Write("Answer with the number or the text of one of these.\n");
    }
    return message.safe;
}

void Terminal::Run(FormWinTag& form) {
    if (m_formLoop) m_formLoop(form);
}
