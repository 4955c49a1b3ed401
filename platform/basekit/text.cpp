#include "platform/basekit/text.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>

#include "platform/basekit/codepage.h"
#include "platform/basekit/memory_manager.h"

namespace Util {
namespace {

unsigned char Fold(char c, LetterCase letterCase) {
    return static_cast<unsigned char>(letterCase == LetterCase::exact ? c : CodePage::ToLower(c));
}

int Compare(std::string_view a, std::string_view b, LetterCase letterCase) {
    const auto [inA, inB] = std::ranges::mismatch(
        a, b, [=](char x, char y) { return Fold(x, letterCase) == Fold(y, letterCase); });
    if (inA == a.end() || inB == b.end()) return (inA != a.end()) - (inB != b.end());
    const int order = Fold(*inA, letterCase) < Fold(*inB, letterCase) ? -1 : 1;
    if (letterCase == LetterCase::exact || (CodePage::IsAscii(a) && CodePage::IsAscii(b))) {
        return order;
    }
    const int byLetters = CodePage::ToBaseLetters(a).compare(CodePage::ToBaseLetters(b));
    return byLetters == 0 ? order : byLetters < 0 ? -1 : 1;
}

}  // namespace

int CompareStrings(const char* a, const char* b, LetterCase letterCase) {
    return Compare(a ? a : "", b ? b : "", letterCase);
}

int CompareStrings(const char* a, const char* b, std::size_t length, LetterCase letterCase) {
    const auto cut = [=](const char* text) {
        return text ? std::string_view(text, strnlen(text, length)) : std::string_view();
    };
    return Compare(cut(a), cut(b), letterCase);
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, [](char x, char y) {
        return Fold(x, LetterCase::ignore) == Fold(y, LetterCase::ignore);
    });
}

std::size_t FindString(const char* text, const char* sought, std::size_t start,
                       LetterCase letterCase) {
    if (!text || !sought || !*sought) return notFound;
    const char* end = text + std::strlen(text);
    if (start > static_cast<std::size_t>(end - text)) return notFound;
    const char* found =
        std::search(text + start, end, sought, sought + std::strlen(sought),
                    [=](char a, char b) { return Fold(a, letterCase) == Fold(b, letterCase); });
    return found == end ? notFound : found - text;
}

char* FormatStringV(const char* format, std::va_list arguments) {
    std::va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    if (length < 0) return nullptr;
    const std::size_t size = static_cast<std::size_t>(length) + 1;
    char* text = static_cast<char*>(GetMemoryManager().Allocate(size));
    if (text) std::vsnprintf(text, size, format, arguments);
    return text;
}

}  // namespace Util

char* CatStrings(std::initializer_list<const char*> texts) {
    std::string joined;
    for (const char* text : texts) joined += text;
    char* copy = static_cast<char*>(Util::GetMemoryManager().Allocate(joined.size() + 1));
    if (copy) std::memcpy(copy, joined.c_str(), joined.size());
    return copy;
}

void StrRStrip(char* text, char blank, std::size_t length) {
    char* end = text + strnlen(text, length);
    if (end == text || end[-1] != blank) return;
    while (end > text && end[-1] == blank) --end;
    *end = 0;
}
