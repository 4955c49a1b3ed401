// Where the program's lines come from and where its text goes, in UTF-8: a terminal with line
// editing, or plain streams for a script.
#pragma once

#include <cstddef>
#include <functional>
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>

class Console {
  public:
    // In characters. 0 is no limit.
    struct Size {
        std::size_t columns = 0, lines = 0;
    };
    // What the Tab key does: it puts `text` in place of the last characters before the cursor, and
    // shows `listing` below the line.
    struct Completion {
        std::size_t replaced = 0;
        std::string text = {}, listing = {};
    };
    using Completer = std::function<Completion(const std::string& beforeCursor)>;

    // The line for which Ctrl-C stands.
    static constexpr char interrupt[] = "\003";

    virtual ~Console() = default;

    // Nothing at the end of the input.
    virtual std::optional<std::string> ReadLine(const char* prompt, const Completer& complete) = 0;
    virtual void Write(const std::string& text) = 0;
    // Shows a line in place of the one shown this way before; an empty one takes that away.
    virtual void ShowStatus(const std::string& line) {}
    // Whether Ctrl-C has been pressed since the last line was read. It doesn't end the program
    // then: what is asked for here, or a long text that is being written, stops.
    virtual bool IsInterrupted() { return false; }

    virtual bool IsPerson() const = 0;
    virtual Size GetSize() const { return {}; }
    // Whether it understands the escape sequences for bold, faint and italic letters.
    virtual bool HasStyles() const { return false; }
};

class StreamConsole : public Console {
  public:
    StreamConsole(std::istream& input, std::ostream& output, bool isPerson)
        : m_input(input), m_output(output), m_isPerson(isPerson) {}

    std::optional<std::string> ReadLine(const char* prompt, const Completer&) override;
    void Write(const std::string& text) override;
    bool IsPerson() const override { return m_isPerson; }

  private:
    std::istream& m_input;
    std::ostream& m_output;
    const bool m_isPerson;
};

// On standard input and output, with line editing where both are a terminal.
std::unique_ptr<Console> OpenConsole();
