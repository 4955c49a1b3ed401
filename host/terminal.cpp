/*
 * Stands between the application, whose texts are in its own code page, and a console that speaks
 * UTF-8. Lines are decoded and numbered as they are read, and whatever is written passes through
 * Encode. The line read last is remembered, so that Refuse can name it; once refusals are set to
 * stop the input, the first one makes further reading act like its end. Messages ask their
 * questions through the same ReadLine as commands, and a line that was no answer is handed back to
 * be read as a command. A long report stays open and is read again page by page.
 */
#include "host/terminal.h"

#include <algorithm>

#include "host/layout.h"
#include "host/preferences.h"
#include "host/words.h"
#include "platform/basekit/codepage.h"

namespace {

// Null when the line can be used.
const char* Decode(const std::string& line, std::string& text) {
    // A line with replaced characters is refused as a whole, so that no altered text is taken for
    // what was typed.
    switch (CodePage::FromUtf8(line, text)) {
        case CodePage::Conversion::exact:
            break;
        case CodePage::Conversion::replaced:
            return "This line has characters that the company file can't keep. It keeps the "
                   "letters of Western European languages.\n";
        case CodePage::Conversion::invalid:
            return "This line is not valid UTF-8 text.\n";
    }
    return std::ranges::any_of(text, CodePage::IsControl) ? "This line has control characters.\n"
                                                          : nullptr;
}

// Null tells Encode that the character is ordinary text. The sequence for plain ends all styles at
// once, not just the last.
const char* EscapeSequenceOf(char mark) {
    switch (mark) {
        case markBold:
            return "\033[1m";
        case markDim:
            return "\033[2m";
        case markItalic:
            return "\033[3m";
        case markPlain:
            return "\033[m";
        default:
            return nullptr;
    }
}

// An answer may be final, so half of one won't do, but for the y and n of Yes and No.
bool IsAnswer(const std::string& typed, const std::string& button) {
    // The comparison holds only if the button's text matched and nothing is left behind it; a
    // missing match is not equal to "".
    if (AfterCaption(typed, button) == "") return true;
    return (IsSame(button, "Yes") && IsSame(typed, "y")) ||
           (IsSame(button, "No") && IsSame(typed, "n"));
}

// Lines that belong below each other begin below the title.
std::string After(const std::string& title, const std::string& text) {
    return (title.empty() ? "" : title + (text.ends_with('\n') ? ":\n" : ": ")) + text;
}

}  // namespace

std::optional<std::string> Terminal::ReadLine(const char* prompt, const Offerer& offer,
                                              const char* atInterrupt) {
    const Console::Completer complete = [&](const std::string& line) {
        // A line that can't be decoded gets no completions.
        std::string text;
        return Decode(line, text) ? Console::Completion() : Complete(offer(text));
    };
    // A line handed back by Show already has its number and its name, so it bypasses the console
    // and isn't counted again.
    if (m_unread && !m_hasStopped) {
        m_line = *std::exchange(m_unread, std::nullopt);
        return m_line.text;
    }
    while (auto line = ReadRawLine(prompt, complete)) {
        // With the default "", an interrupt becomes a blank line and is skipped below. In a
        // question it becomes "cancel" and is read as if typed.
        if (line == Console::interrupt) line = atInterrupt;
        const std::size_t first = line->find_first_not_of(" \t\r");
        if (first == std::string::npos || (*line)[first] == '#') continue;
        std::string text;
        // Trims both ends, including the carriage return of a script with Windows line ends: for "
        // ok \r" first is 2 and the last letter is at 3, which makes 2 characters.
        const char* fault =
            Decode(line->substr(first, line->find_last_not_of(" \t\r") - first + 1), text);
        // Set before the fault is looked at, since Refuse takes the name from here. Skipped lines
        // were counted as well, so the number fits the script.
        m_line = {text, "line " + std::to_string(m_lineNumber) + ": " + text};
        if (!fault) return text;
        Write(fault);
        Refuse();
    }
    return {};
}

std::optional<std::string> Terminal::ReadRawLine(const char* prompt,
                                                 const Console::Completer& complete) {
    std::optional<std::string> line;
    // After a stop the console isn't asked any more, and the caller sees the end of the input.
    if (!m_hasStopped) {
        ++m_lineNumber;
        line = m_console.ReadLine(prompt, complete);
    }
    m_hasEnded = !line;
    return line;
}

void Terminal::Refuse() {
    // The first refusal is kept until TakeRefusal, because later ones are often only its
    // consequences.
    if (!m_refused) m_refused = m_line.name;
    m_hasStopped = m_stopsAtRefusals;
}

Console::Completion Terminal::Complete(const Offers& offers) const {
    constexpr std::size_t mostListed = 60;
    std::vector<std::string> words;
    std::set<std::string> seen;
    for (const std::string& word : offers.words) {
        // Two rows or columns may offer the same word; it is listed once.
        if (BeginsWith(word, offers.typed) && seen.insert(word).second) words.push_back(word);
    }
    if (words.empty()) return {};
    // Shrinks to the beginning that all words share. For "r" with remove and report it is "re",
    // which extends the line. For "re" it adds nothing, so the words are listed instead.
    std::string common = words.front();
    for (const std::string& word : words) {
        while (!BeginsWith(word, common)) common.pop_back();
    }
    if (words.size() == 1 || common.size() > offers.typed.size()) {
        return {offers.typed.size(), Encode(common)};
    }
    // Of 75 words, 60 are listed and 15 are left for the note below them.
    const std::size_t left = words.size() - std::min(words.size(), mostListed);
    words.resize(words.size() - left);
    std::string listing = WriteColumns(words, GetWidth());
    if (left != 0) listing += "  and " + std::to_string(left) + " more\n";
    return {.listing = Encode(listing)};
}

std::string Terminal::Encode(const std::string& text) const {
    const bool hasStyles = m_console.HasStyles();
    std::string safe;
    for (const char letter : text) {
        // Style marks are looked up first, or they could end up as question marks. Without styles
        // they vanish, and so do carriage returns.
        if (const char* sequence = EscapeSequenceOf(letter)) {
            if (hasStyles) safe += sequence;
        } else if (letter != '\r') {
            safe += CodePage::IsControl(letter) ? '?' : letter;
        }
    }
    return CodePage::ToUtf8(safe);
}

void Terminal::Write(const std::string& text) {
    // Forgotten so that ShowProgress writes its line again after this text, even if it hasn't
    // changed.
    m_status.clear();
    const std::size_t width = GetWidth();
    std::string wrapped;
    for (const std::string& line : Wrap(text, 0)) {
        // A line of blanks has no first letter; the minimum then makes all of it indent and leaves
        // an empty text.
        const std::size_t indent = std::min(line.find_first_not_of(' '), line.size());
        wrapped += WriteAfter(line.substr(0, indent), line.substr(indent), width);
    }
    m_console.Write(Encode(wrapped));
}

void Terminal::Hint(const std::string& text) {
    // A script's hints end here too, without being remembered.
    if (!IsNewHint(text)) return;
    m_hints.insert(text);
    Write(Styled(text, {.dim = true}));
}

std::size_t Terminal::Show(const ScreenMessage& message) {
    // Counts as a refusal before any answer is read, so it is charged to the command and not to
    // the answer.
    if (message.kind == ScreenMessage::warning || message.kind == ScreenMessage::error) Refuse();
    Write(After(message.title, message.text) + AdviceOnPreferences(message.text));
    // A notice leaves nothing to decide but whether it comes again, and a script's next line is
    // meant for something else.
    const bool isNotice = message.kind == ScreenMessage::information;
    if (message.buttons.size() < 2 || (isNotice && !IsPerson())) return message.safe;
    std::vector<std::string> buttons;
    for (const std::string& button : message.buttons) {
        buttons.push_back(Plain(button));
        Write(Padded(buttons.size(), 3) + "  " + buttons.back());
    }
    const auto offer = [&](const std::string& line) { return Offers{line, buttons}; };
    constexpr char putAway[] = "cancel";
    // ReadLine overwrites m_line with each answer. The command's own line is kept, so that a wrong
    // answer is charged to the command that asked.
    const Line asking = m_line;
    while (const auto answer = ReadLine("? ", offer, putAway)) {
        for (std::size_t i = 0; i < buttons.size(); ++i) {
            // Buttons are numbered from 1 on the screen, but the result counts from 0: typing 2
            // returns 1.
            if (NumberOf(*answer) == i + 1 || IsAnswer(*answer, buttons[i])) return i;
        }
        // Tested after the buttons, so that one named Cancel returns its own index.
        if (IsSame(*answer, putAway)) return message.safe;
        const Line next = std::exchange(m_line, asking);
        Refuse();
        if (!IsPerson()) {
            // The script didn't expect the question: the line is its next command.
            Write("The next line is no answer to this, so it was answered with " +
                  Quoted(buttons[message.safe]) + ".");
            // Keeps its own line number for when it runs as a command. If refusals stop the input,
            // ReadLine leaves it unread.
            m_unread = next;
            return message.safe;
        }
        Write("Answer " + OneOf(buttons) + ", or with the number of one.");
    }
    // The input ended with the question open: a script should have answered it.
    if (!IsPerson()) Refuse();
    return message.safe;
}

void Terminal::Run(FormWinTag& form) {
    // Without a loop the form gets no input, and this returns at once.
    if (m_formLoop) m_formLoop(form);
}

bool Terminal::ShowProgress(const ScreenProgress* progress) {
    std::string line;
    if (progress) {
        line = progress->text;
        // A single step is either done or not.
        if (progress->total > 1) {
            // Multiplied before dividing, in 64 bits, so that nothing is rounded away early or
            // overflows: 3 of 8 gives 37%.
            line +=
                " " + std::to_string(std::int64_t{100} * progress->done / progress->total) + "%";
        }
        if (progress->canStop) line += " (Ctrl-C stops)";
        std::ranges::replace(line, '\n', ' ');
        // The status has to stay on one line, short of the last column. A width of 0, which means
        // no limit, wraps round to the largest size and cuts nothing.
        line = line.substr(0, GetWidth() - 1);
    }
    // Long work takes many steps that change nothing here.
    if (line != m_status) m_console.ShowStatus(Encode(m_status = line));
    // False asks the work to stop. Interrupts are looked at only while the work can be stopped.
    return !(progress && progress->canStop && m_console.IsInterrupted());
}

void Terminal::ShowReport(const ScreenReport& report) {
    if (GetHeight() != 0) {
        OpenReport open{report, {0}};
        ShowPage(open);
        // Kept open only when there is more to turn to.
        if (open.next != 0) m_report = std::move(open);
        return;
    }
    // Whoever takes the text may be slow. Reading must not wait for that: what other programs save
    // meanwhile would stay out of the company file itself.
    constexpr std::size_t linesAtOnce = 1000;
    std::vector<std::string> pages;
    report.read(0, linesAtOnce, [&](const std::string& page, std::size_t) {
        pages.push_back(page);
        return true;
    });
    std::string title = report.title;
    // The title goes with the first page; the exchange leaves it empty for the others.
    for (const std::string& page : pages) Write(After(std::exchange(title, ""), page));
}

void Terminal::ShowPage(OpenReport& open) {
    constexpr std::size_t aroundPage = 5, fewestLines = 5;  // title, advice and the prompt
    // A screen of 24 lines gives pages of 19. One of 8 is treated as 10 and still gets 5.
    const std::size_t lines = std::max(GetHeight(), aroundPage + fewestLines) - aroundPage;
    open.next = 0;
    std::string shown;
    std::size_t end = 0;
    // The first call keeps its page and where that ended. A second call proves that more follows,
    // so this end becomes the start of the next page, and false stops the reading. Without a
    // second call next stays 0, which marks the last page.
    open.report.read(open.pages.back(), lines, [&](const std::string& page, std::size_t next) {
        // A second page only tells that there is one.
        if (!shown.empty()) open.next = end;
        if (shown.empty()) shown = page;
        end = next;
        return open.next == 0;
    });
    if (shown.empty()) return;
    Write(After(open.report.title, shown));
    if (open.next != 0) Write("  There is more. Type down to see it.");
}

bool Terminal::TurnReport(bool isDown) {
    if (!m_report) return false;
    OpenReport& open = *m_report;
    // At either end the report stays open and the answer is still true; false is kept for when
    // there is none.
    if (isDown ? open.next == 0 : open.pages.size() == 1) {
        Write(isDown ? "This is the end." : "This is the beginning.");
        return true;
    }
    if (isDown) {
        // Pages are remembered by where they begin. From {0} with next at 19, down makes {0, 19},
        // and up drops the 19 and reads from 0 again. ShowPage then works out next anew.
        open.pages.push_back(open.next);
    } else {
        open.pages.pop_back();
    }
    ShowPage(open);
    return true;
}
