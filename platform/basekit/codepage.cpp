/*
 * Converts texts between the 8-bit code page and Unicode, and tells controls, capitals and
 * accented letters apart. UTF-8 and UTF-16 both come in through FromUnicode, which takes code
 * points from the overload of Decode that fits and looks for an 8-bit form of each. ToUtf8 reads
 * the same table, upperControls, by index instead of by search. Sort letters are worked out at
 * compile time from Lower and smallLetters, which leaves one lookup for each character.
 */
#include "platform/basekit/codepage.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace CodePage {
namespace {

// The characters 0x80 to 0x9F; all others stand for the code point of the same number.
constexpr char16_t upperControls[32] = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

// Reads one character; false when the bytes at `at` are no valid UTF-8.
bool Decode(std::string_view text, std::size_t& at, char32_t& character) {
    // The caller makes sure that `at` lies inside the text; only the bytes after the first are
    // checked against its end.
    const auto lead = static_cast<unsigned char>(text[at]);
    int length = 1;
    char32_t smallest = 0;
    if (lead < 0x80) {
        character = lead;
    } else if (lead >= 0xC2 && lead < 0xE0) {
        length = 2, smallest = 0x80, character = lead & 0x1F;
    } else if (lead >= 0xE0 && lead < 0xF0) {
        length = 3, smallest = 0x800, character = lead & 0x0F;
    } else if (lead >= 0xF0 && lead < 0xF5) {
        length = 4, smallest = 0x10000, character = lead & 0x07;
    } else {
        return false;
    }
    if (at + length > text.size()) return false;
    for (int i = 1; i < length; ++i) {
        const auto next = static_cast<unsigned char>(text[at + i]);
        if ((next & 0xC0) != 0x80) return false;
        // Each further byte adds six bits: E2 82 AC gives 2, then 0x82, then 0x20AC, the euro
        // sign.
        character = character << 6 | (next & 0x3F);
    }
    at += length;
    // Longer spellings than needed fail here: E0 80 80 comes out as 0, below the 0x800 that three
    // bytes start from. So do halves of surrogate pairs and numbers past the end of Unicode.
    return character >= smallest && character <= 0x10FFFF &&
           !(character >= 0xD800 && character < 0xE000);
}

bool Decode(std::u16string_view text, std::size_t& at, char32_t& character) {
    character = text[at++];
    if (character < 0xD800 || character >= 0xE000) return true;
    if (character >= 0xDC00 || at == text.size() || text[at] < 0xDC00 || text[at] >= 0xE000) {
        return false;
    }
    // D83D DE00 gives 0x10000 + 0xF400 + 0x200, which is 0x1F600.
    character = 0x10000 + ((character - 0xD800) << 10) + (text[at++] - 0xDC00);
    return true;
}

// Accents that come as a character of their own, after the letters that have one with it.
constexpr struct {
    char32_t accent;
    // Both strings of a row must have the same length, since a letter's place in one is the place
    // of its accented form in the other.
    std::string_view letters, accented;
} combinedAccents[] = {
    {0x300, "AEIOUaeiou", "\xC0\xC8\xCC\xD2\xD9\xE0\xE8\xEC\xF2\xF9"},
    {0x301, "AEIOUYaeiouy", "\xC1\xC9\xCD\xD3\xDA\xDD\xE1\xE9\xED\xF3\xFA\xFD"},
    {0x302, "AEIOUaeiou", "\xC2\xCA\xCE\xD4\xDB\xE2\xEA\xEE\xF4\xFB"},
    {0x303, "ANOano", "\xC3\xD1\xD5\xE3\xF1\xF5"},
    {0x308, "AEIOUYaeiouy", "\xC4\xCB\xCF\xD6\xDC\x9F\xE4\xEB\xEF\xF6\xFC\xFF"},
    {0x30A, "Aa", "\xC5\xE5"},
    {0x30C, "SZsz", "\x8A\x8E\x9A\x9E"},
    {0x327, "Cc", "\xC7\xE7"},
};

// Gives the last letter of the text the accent; false for any other character.
bool AddAccent(char32_t accent, std::string& text) {
    const auto found =
        std::ranges::find(combinedAccents, accent, [](auto& row) { return row.accent; });
    if (found == std::end(combinedAccents) || text.empty()) return false;
    // An e before 0x301 is found at place 7, where the other string has 0xE9. A letter that has
    // its accent already is in no row, so it can't take a second one.
    const std::size_t place = found->letters.find(text.back());
    if (place == std::string_view::npos) return false;
    text.back() = found->accented[place];
    return true;
}

template <class Unicode>
Conversion FromUnicode(Unicode unicode, std::string& text) {
    // Emptied before reading, so `unicode` must not be a view of `text` itself.
    text.clear();
    Conversion conversion = Conversion::exact;
    for (std::size_t at = 0; at < unicode.size();) {
        char32_t character;
        if (!Decode(unicode, at, character)) {
            text.clear();
            return Conversion::invalid;
        }
        // Numbers are often grouped by a narrow blank.
        constexpr char32_t thinSpace = 0x2009, narrowNoBreakSpace = 0x202F, noBreakSpace = 0xA0;
        if (character == thinSpace || character == narrowNoBreakSpace) character = noBreakSpace;
        // Found at place 0, the euro sign becomes 0x80. The undefined bytes hold their own number
        // in the table and so come back as themselves, while the code point 0x80, which isn't in
        // it, ends as a question mark.
        const auto found = std::find(std::begin(upperControls), std::end(upperControls), character);
        if (found != std::end(upperControls)) {
            text += static_cast<char>(0x80 + (found - std::begin(upperControls)));
        } else if (character < 0x80 || (character >= 0xA0 && character <= 0xFF)) {
            text += static_cast<char>(character);
        } else if (!AddAccent(character, text)) {
            // An accent that fits no letter before it leaves that letter as it is and gets a
            // question mark of its own.
            text += '?';
            conversion = Conversion::replaced;
        }
    }
    return conversion;
}

}  // namespace

bool IsAscii(std::string_view text) {
    return std::all_of(text.begin(), text.end(), [](unsigned char c) { return c < 0x80; });
}

std::string ToUtf8(std::string_view text) {
    if (IsAscii(text)) return std::string(text);
    std::string utf8;
    utf8.reserve(text.size() + text.size() / 2);
    for (unsigned char c : text) {
        const char16_t character = c >= 0x80 && c < 0xA0 ? upperControls[c - 0x80] : c;
        if (character < 0x80) {
            utf8 += static_cast<char>(character);
        } else if (character < 0x800) {
            utf8 += static_cast<char>(0xC0 | character >> 6);
            utf8 += static_cast<char>(0x80 | (character & 0x3F));
        } else {
            utf8 += static_cast<char>(0xE0 | character >> 12);
            utf8 += static_cast<char>(0x80 | (character >> 6 & 0x3F));
            utf8 += static_cast<char>(0x80 | (character & 0x3F));
        }
    }
    return utf8;
}

Conversion FromUtf8(std::string_view utf8, std::string& text) {
    if (IsAscii(utf8)) {
        text = utf8;
        return Conversion::exact;
    }
    return FromUnicode(utf8, text);
}

Conversion FromUtf16(std::u16string_view utf16, std::string& text) {
    return FromUnicode(utf16, text);
}

bool IsControl(unsigned char character) {
    if (character < ' ') return character != '\n' && character != '\t';
    // A table entry below 0xA0 marks a byte that the code page leaves undefined: 0x81 is a
    // control; 0x80, the euro sign, is not.
    return character == 0x7F ||
           (character >= 0x80 && character < 0xA0 && upperControls[character - 0x80] < 0xA0);
}

namespace {

constexpr char Lower(char character) {
    const auto c = static_cast<unsigned char>(character);
    // 0xD7 is the multiplication sign amid the capitals, and 0xDF, the sharp s, is small already.
    const bool isCapital = (c >= 'A' && c <= 'Z') || (c >= 0xC0 && c <= 0xDE && c != 0xD7);
    if (isCapital) return static_cast<char>(c + 0x20);
    switch (c) {
        case 0x8A:  // S with caron
        case 0x8C:  // OE
        case 0x8E:  // Z with caron
            return static_cast<char>(c + 0x10);
        case 0x9F:  // Y with diaeresis
            return static_cast<char>(0xFF);
    }
    return character;
}

constexpr struct {
    // `accented` needs only small letters, because baseLetters looks them up after Lower. `base`
    // may hold two at most, the room of an entry there.
    std::string_view accented, base;
} smallLetters[] = {
    {"\xE0\xE1\xE2\xE3\xE4\xE5", "a"},
    {"\xE6", "ae"},
    {"\xE7", "c"},
    {"\xF0", "d"},
    {"\xE8\xE9\xEA\xEB", "e"},
    {"\xEC\xED\xEE\xEF", "i"},
    {"\xF1", "n"},
    {"\xF2\xF3\xF4\xF5\xF6\xF8", "o"},
    {"\x9C", "oe"},
    {"\x9A", "s"},
    {"\xDF", "ss"},
    {"\xFE", "th"},
    {"\xF9\xFA\xFB\xFC", "u"},
    {"\xFD\xFF", "y"},
    {"\x9E", "z"},
};

// One or two for each character. Sorting a long list asks for millions.
constexpr auto baseLetters = [] {
    std::array<std::array<char, 2>, 256> letters{};
    for (int c = 0; c < 256; ++c) {
        const char small = Lower(static_cast<char>(c));
        letters[c][0] = small;
        for (const auto& [accented, base] : smallLetters) {
            // 0xC6 is lowered to 0xE6, and then a and e take its place.
            if (accented.find(small) != accented.npos) base.copy(letters[c].data(), base.size());
        }
    }
    return letters;
}();

}  // namespace

char ToLower(char character) { return Lower(character); }

void AppendBaseLetters(std::string_view text, std::string& letters) {
    for (const char character : text) {
        const auto [first, second] = baseLetters[static_cast<unsigned char>(character)];
        letters += first;
        // The 0 from the table's first filling means that there is no second letter.
        if (second) letters += second;
    }
}

std::string ToBaseLetters(std::string_view text) {
    std::string letters;
    AppendBaseLetters(text, letters);
    return letters;
}

}  // namespace CodePage
