// Captions as a person reads them, and which of them a person means by what they type. Neither the
// case of letters counts there, nor the blanks, dots and colons around words.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

#include "platform/basekit/enumerate.h"

// Without the mark of its key, and without markup.
std::string Plain(const std::string& caption);

struct Link {
    std::string text, address;
};
std::vector<Link> FindLinks(const std::string& caption);

bool IsSame(const std::string& a, const std::string& b);
bool BeginsWith(const std::string& text, const std::string& beginning);
// 0 when the text is no number above 0.
std::size_t NumberOf(const std::string& text);
std::string Quoted(const std::string& text);

// The first word of a line, and what follows it.
struct Split {
    std::string first, rest;
};
Split SplitFirstWord(const std::string& line);

// What follows when the line begins with all words of the caption. The asterisk after that of a
// required field may be left out.
std::optional<std::string> AfterCaption(const std::string& line, const std::string& caption);
// The same for the first words of the caption, as many of them as the line begins with. The last
// one may be cut short.
std::optional<std::string> AfterBeginning(const std::string& line, const std::string& caption);

// The places of the captions that read as what was typed, or else of those that begin with it.
std::vector<std::size_t> Match(const std::vector<std::string>& captions, const std::string& typed);
