#include "host/console.h"

#include <histedit.h>
#include <signal.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <iostream>
#include <utility>

namespace {

// While it lives, Ctrl-C is noted and doesn't end the program.
class CaughtInterrupt {
  public:
    CaughtInterrupt() {
        struct sigaction note {};
        note.sa_handler = [](int) { isCaught = true; };
        // Nothing that a command is doing fails for it.
        note.sa_flags = SA_RESTART;
        sigaction(SIGINT, &note, &m_before);
    }
    ~CaughtInterrupt() { sigaction(SIGINT, &m_before, nullptr); }
    CaughtInterrupt(const CaughtInterrupt&) = delete;
    CaughtInterrupt& operator=(const CaughtInterrupt&) = delete;

    bool HasCome() const { return isCaught; }
    // Answers whether it had come.
    bool Forget() {
        const bool had = isCaught;
        isCaught = false;
        return had;
    }

  private:
    static inline volatile sig_atomic_t isCaught = false;
    struct sigaction m_before {};
};

// The history ends with the program: it holds bank numbers and whatever else was typed.
class EditingConsole final : public Console {
  public:
    EditingConsole() : m_editor(el_init("orvanta", stdin, stdout, stderr)) {
        constexpr int remembered = 500;
        HistEvent event;
        history(m_history, &event, H_SETSIZE, remembered);
        history(m_history, &event, H_SETUNIQUE, 1);
        el_set(m_editor, EL_HIST, history, m_history);
        el_set(m_editor, EL_CLIENTDATA, this);
        el_set(m_editor, EL_PROMPT, &Prompt);
        el_set(m_editor, EL_EDITOR, "emacs");
        el_set(m_editor, EL_SIGNAL, 1);
        // The narrow call would make copies of these texts that it never frees.
        el_wset(m_editor, EL_ADDFN, L"complete", L"Completes what is being typed", &Complete);
        el_set(m_editor, EL_BIND, "^I", "complete", nullptr);
        el_set(m_editor, EL_BIND, "^W", "ed-delete-prev-word", nullptr);
        el_set(m_editor, EL_BIND, "^R", "em-inc-search-prev", nullptr);
        el_set(m_editor, EL_BIND, "\\e[3~", "ed-delete-next-char", nullptr);
        el_wset(m_editor, EL_ADDFN, L"paste", L"Takes a pasted text", &Paste);
        el_set(m_editor, EL_BIND, pasteBegins, "paste", nullptr);
        el_source(m_editor, nullptr);
    }
    ~EditingConsole() override {
        el_end(m_editor);
        history_end(m_history);
    }

    std::optional<std::string> ReadLine(const char* prompt, const Completer& complete) override {
        m_prompt = prompt;
        m_complete = &complete;
        if (!m_interrupt) m_interrupt.emplace();
        m_interrupt->Forget();
        Write("\n");
        int length = 0;
        if (HasStyles()) std::cout << "\033[?2004h" << std::flush;  // marks what is pasted
        const char* typed = el_gets(m_editor, &length);
        if (HasStyles()) std::cout << "\033[?2004l" << std::flush;
        const bool isDropped = m_interrupt->Forget();
        if (!typed || isDropped) {
            Write("\n");
            return isDropped ? std::optional<std::string>(interrupt) : std::nullopt;
        }
        std::string line = typed;
        if (line.ends_with('\n')) line.pop_back();
        if (HistEvent event; !line.empty()) history(m_history, &event, H_ENTER, line.c_str());
        return line;
    }

    // Once a command is interrupted, its texts end after a screenful. Shorter ones may be a
    // question or say why something has failed.
    void Write(const std::string& text) override {
        if (std::exchange(m_showsStatus, false)) std::cout << "\r\033[K";
        const std::size_t screenful = GetSize().lines;
        std::size_t written = 0;
        for (std::size_t begin = 0; begin < text.size(); ++written) {
            if (written >= screenful && m_interrupt && m_interrupt->HasCome()) break;
            const std::size_t length =
                std::min(text.find('\n', begin), text.size() - 1) + 1 - begin;
            std::cout << std::string_view(text).substr(begin, length) << std::flush;
            begin += length;
        }
    }

    void ShowStatus(const std::string& line) override {
        if (!HasStyles()) return;
        Write(line);
        m_showsStatus = !line.empty();
    }

    bool IsInterrupted() override {
        if (!m_interrupt) m_interrupt.emplace();
        return m_interrupt->HasCome();
    }

    bool IsPerson() const override { return true; }

    Size GetSize() const override {
        winsize size{};
        const bool isKnown = ioctl(STDOUT_FILENO, TIOCGWINSZ, &size) == 0 && size.ws_col > 0;
        return isKnown ? Size{size.ws_col, size.ws_row} : Size{80, 24};
    }

    bool HasStyles() const override {
        const char* kind = std::getenv("TERM");
        return kind && std::string_view(kind) != "dumb";
    }

  private:
    static EditingConsole& Of(EditLine* editor) {
        void* console = nullptr;
        el_get(editor, EL_CLIENTDATA, &console);
        return *static_cast<EditingConsole*>(console);
    }

    // What the terminal sends around a pasted text.
    static constexpr char pasteBegins[] = "\\e[200~";
    static constexpr std::wstring_view pasteEnds = L"\033[201~";

    // A text that is pasted behind the beginning of a command belongs to it, such as to the field
    // that is being set, and its lines stay one value. Any other is read as if it were typed.
    static unsigned char Paste(EditLine* editor, int) {
        std::wstring text;
        for (wchar_t letter = 0; !text.ends_with(pasteEnds);) {
            const wchar_t before = letter;
            if (el_wgetc(editor, &letter) != 1) return CC_EOF;
            // CR LF ends one line. The terminal swaps the two while the editor reads.
            if (before == L'\n' && letter == L'\r') continue;
            text += letter == L'\r' ? L'\n' : letter;
        }
        text.resize(text.size() - pasteEnds.size());
        if (const LineInfo* line = el_line(editor); line->cursor == line->buffer) {
            el_wpush(editor, text.c_str());
            return CC_NORM;
        }
        while (text.ends_with(L'\n')) text.pop_back();
        for (std::size_t at = 0; (at = text.find(L'\n', at)) != text.npos; ++at) {
            text.replace(at, 1, L"\\n");
        }
        return el_winsertstr(editor, text.c_str()) == 0 ? CC_REFRESH : CC_ERROR;
    }

    static char* Prompt(EditLine* editor) { return Of(editor).m_prompt.data(); }

    static unsigned char Complete(EditLine* editor, int) {
        EditingConsole& console = Of(editor);
        const LineInfo* line = el_line(editor);
        const Completion completion = (*console.m_complete)({line->buffer, line->cursor});
        if (!completion.text.empty()) {
            el_deletestr(editor, static_cast<int>(completion.replaced));
            el_insertstr(editor, completion.text.c_str());
        }
        if (completion.listing.empty()) return completion.text.empty() ? CC_ERROR : CC_REFRESH;
        console.Write("\n" + completion.listing);
        return CC_REDISPLAY;
    }

    EditLine* const m_editor;
    History* const m_history = history_init();
    // Of the line that is being read.
    std::string m_prompt;
    const Completer* m_complete = nullptr;

    bool m_showsStatus = false;
    std::optional<CaughtInterrupt> m_interrupt;  // from the first line on
};

}  // namespace

std::optional<std::string> StreamConsole::ReadLine(const char* prompt, const Completer&) {
    if (m_isPerson) m_output << '\n' << prompt << std::flush;
    std::string line;
    if (!std::getline(m_input, line)) return {};
    return line;
}

void StreamConsole::Write(const std::string& text) { m_output << text << std::flush; }

std::unique_ptr<Console> OpenConsole() {
    const bool isPerson = isatty(STDIN_FILENO);
    if (!isPerson || !isatty(STDOUT_FILENO)) {
        return std::make_unique<StreamConsole>(std::cin, std::cout, isPerson);
    }
    // The editor reads by the locale; the program takes UTF-8 whatever that is.
    std::setlocale(LC_CTYPE, "C.UTF-8");
    return std::make_unique<EditingConsole>();
}
