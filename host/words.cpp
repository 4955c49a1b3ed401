/*
 * Cleans captions of markup and key marks, and finds which caption a typed line means.
 * AfterCaption, AfterBeginning and Match put both sides through Bare before they compare them, so
 * that both lose the same case, blanks and punctuation. The first two go word by word with
 * SplitFirstWord and hand back the rest of the typed line as it was typed, since it may be a
 * value.
 */
#include "host/words.h"

#include <algorithm>
#include <cctype>
#include <charconv>

#include "platform/basekit/codepage.h"
#include "platform/basekit/text.h"

namespace {

constexpr std::size_t nowhere = std::string::npos;

// In small letters, with one blank between the words.
std::string Bare(const std::string& text) {
    std::string bare;
    for (Split words{"", text}; !words.rest.empty();) {
        words = SplitFirstWord(words.rest);
        // A word of nothing but these marks is erased whole, as npos + 1 is 0, and then adds no
        // blank either.
        words.first.erase(words.first.find_last_not_of(".:?") + 1);
        if (!words.first.empty()) bare += (bare.empty() ? "" : " ") + words.first;
    }
    std::ranges::transform(bare, bare.begin(), CodePage::ToLower);
    return bare;
}

}  // namespace

std::string Plain(const std::string& caption) {
    std::string text;
    for (std::size_t at = 0; at < caption.size(); ++at) {
        // Some texts are marked up, with <br> between their lines.
        const std::size_t end = caption[at] == '<' ? caption.find('>', at) : nowhere;
        // Only a letter or a slash after the bracket makes it a tag, so "1 < 2 > 0" keeps its
        // signs.
        if (end != nowhere &&
            (caption[at + 1] == '/' || std::isalpha(static_cast<unsigned char>(caption[at + 1])))) {
            if (caption.compare(at, 4, "<br>") == 0) text += '\n';
            at = end;
            continue;
        }
        // Two of them stand for the character itself, and so does one before a blank.
        if (caption[at] == '&' && caption[at + 1] != ' ' && ++at == caption.size()) break;
        if (caption[at] != ' ' || !(text.empty() || text.ends_with(' '))) text += caption[at];
    }
    return text.erase(text.find_last_not_of(" \n") + 1);
}

std::vector<Link> FindLinks(const std::string& caption) {
    constexpr std::string_view opening = "<a href=\"";
    std::vector<Link> links;
    for (std::size_t at = 0; (at = caption.find(opening, at)) != nowhere;) {
        const std::size_t address = at + opening.size(), quote = caption.find('"', address);
        // Without a closing quote this search starts at npos and finds nothing, which ends the
        // loop.
        const std::size_t end = caption.find("</a>", quote);
        if (end == nowhere) break;
        // The first text still begins with the opening tag, which Plain takes off.
        links.push_back(
            {Plain(caption.substr(at, end - at)), caption.substr(address, quote - address)});
        at = end;
    }
    return links;
}

bool IsSame(const std::string& a, const std::string& b) {
    return Util::EqualIgnoringCase(a.c_str(), b.c_str());
}

bool BeginsWith(const std::string& text, const std::string& beginning) {
    return CodePage::ToBaseLetters(text).starts_with(CodePage::ToBaseLetters(beginning));
}

std::size_t NumberOf(const std::string& text) {
    int number = 0;
    const auto end = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text has to be a number: "12a" gives 0. So do "-3", an empty text and a number too
    // large for int, for which from_chars leaves the 0 in place.
    return end.ptr == text.data() + text.size() ? std::max(number, 0) : 0;
}

std::string Quoted(const std::string& text) { return '"' + text + '"'; }

Split SplitFirstWord(const std::string& line) {
    // Here npos becomes the length of the line, so a line of blanks gives two empty texts.
    const std::size_t begin = std::min(line.find_first_not_of(' '), line.size());
    const std::size_t end = std::min(line.find(' ', begin), line.size());
    return {line.substr(begin, end - begin),
            line.substr(std::min(line.find_first_not_of(' ', end), line.size()))};
}

std::optional<std::string> AfterCaption(const std::string& line, const std::string& caption) {
    Split sought{"", Bare(caption)}, typed{"", line};
    if (sought.rest.empty()) return {};
    while (!sought.rest.empty()) {
        // For the caption "Amount: *" the line "amount 50" stops here with "50" left over, while
        // "amount * 50" goes round once more for the asterisk.
        if (sought.rest == "*" && SplitFirstWord(typed.rest).first != "*") break;
        sought = SplitFirstWord(sought.rest);
        typed = SplitFirstWord(typed.rest);
        if (Bare(typed.first) != sought.first) return {};
    }
    return typed.rest;
}

std::optional<std::string> AfterBeginning(const std::string& line, const std::string& caption) {
    Split sought{"", Bare(caption)}, typed{"", line};
    std::optional<std::string> after;
    while (!sought.rest.empty()) {
        sought = SplitFirstWord(sought.rest);
        typed = SplitFirstWord(typed.rest);
        const std::string word = Bare(typed.first);
        if (word.empty() || !sought.first.starts_with(word)) break;
        // With "Opening balance", both "open 50" and "opening bal 50" leave "50". A word cut short
        // ends the search, as no further word of the caption may follow it.
        after = typed.rest;
        if (word != sought.first) break;
    }
    return after;
}

std::vector<std::size_t> Match(const std::vector<std::string>& captions, const std::string& typed) {
    const std::string sought = Bare(typed);
    std::vector<std::size_t> same, beginning;
    // An empty text would begin every caption, so it is kept from matching at all.
    for (std::size_t i = 0; i < captions.size() && !sought.empty(); ++i) {
        const std::string caption = Bare(captions[i]);
        if (BeginsWith(caption, sought)) (caption == sought ? same : beginning).push_back(i);
    }
    return same.empty() ? beginning : same;
}
