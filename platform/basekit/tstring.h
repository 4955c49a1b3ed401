// Util::TString, the text type of every library of the application: a handle to a block of 8-bit
// characters that copies share until one of them changes. The libraries pass blocks to each other,
// so the layout of a block is fixed: a header, the text with its terminator, spare room, a guard.
//
// Strings are used on the user-interface thread only. A null handle, as in memory that was only
// cleared, is an empty string.
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>

#include "platform/basekit/text.h"
#include "platform/windows/handles.h"

namespace Util {

struct TStringHeader {
    enum Flag : std::uint8_t {
        constructed = 0x01,
        bufferOut = 0x04,    // a caller writes into the text
        staticBlock = 0x08,  // never counted, never freed
    };
    std::uint16_t references;
    std::uint8_t flags;
    std::uint8_t overhead;  // of header and trailing guard
    std::uint32_t reserved;
    std::uint64_t storedLength;  // the terminator included
    std::uint64_t blockSize;
    std::uint32_t guard;
    std::uint32_t reservedToo;
};
static_assert(sizeof(TStringHeader) == 32);

// May enlarge `size`; ends the program when there is no memory.
void* TStringAllocatorMemAllocate(std::size_t& size);
void TStringAllocatorMemRelease(void* block, std::size_t size);

class TString {
  public:
    TString() : m_text(GetEmptyRep()) {}
    TString(const char* text) : TString(text, 0) {}
    // At most `count` characters; 0 stands for the whole text.
    TString(const char* text, std::size_t count);
    // Empty when the text can't be converted.
    explicit TString(const char16_t* text);
    TString(HINSTANCE module, int list, int entry) : TString() { LoadStringA(module, list, entry); }
    TString(const TString& other) : TString() { *this = other; }
    TString(TString&& other) noexcept : m_text(std::exchange(other.m_text, GetEmptyRep())) {}
    ~TString() { Release(); }

    TString& operator=(const TString& other);
    TString& operator=(TString&& other) noexcept {
        std::swap(m_text, other.m_text);
        return *this;
    }
    TString& operator=(const char* text);

    const char* c_str() const { return m_text ? m_text : GetEmptyRep(); }
    std::size_t GetLength() const { return GetHeader().storedLength - 1; }
    bool IsEmpty() const { return GetLength() == 0; }
    // Lets go of the text.
    void Release();
    // Makes the text empty and keeps its room.
    void Empty();

    void Append(const TString& other);
    TString& operator+=(const TString& other) {
        Append(other);
        return *this;
    }
    TString& operator+=(const char* text);
    // Removes characters from `index` on and answers how many are left.
    std::size_t Delete(std::ptrdiff_t index, std::size_t count);
    // Removes the white space at both ends.
    void Trim();
    // A count of -1 takes the rest.
    TString Mid(std::ptrdiff_t start, std::ptrdiff_t count = -1) const;
    // Answers the number of replacements. A replacement is not searched again.
    std::size_t ReplaceAll(const char* sought, const char* replacement, LetterCase letterCase);
    // The pieces between any of the delimiter characters, none of them empty.
    std::size_t Split(const char* delimiters, std::vector<TString>& pieces) const;

    // As printf does; the string keeps its text when the values can't be formatted.
    [[gnu::format(printf, 2, 3)]] void Format(const char* format, ...);
    // The same with a format that was loaded.
    template <std::same_as<TString> Loaded, class First, class... Rest>
    void Format(const Loaded& format, First first, Rest... rest) {
        Format(format.c_str(), first, rest...);
    }
    // Replaces %1 to %9 by the texts that follow. A placeholder without a text stays as it is.
    template <std::convertible_to<const char*>... Texts>
    void FormatPositional(const TString& format, Texts... texts) {
        ReplacePlaceholders(format, {static_cast<const char*>(texts)...});
    }
    // Takes an entry of a module's string list. A missing entry is logged and changes nothing.
    void LoadStringA(HINSTANCE module, int list, int entry);

    // Makes the text this string's own, with room for `size` bytes, the terminator included.
    // `discard` says that its characters are no longer needed.
    void EnsureWritable(bool discard, std::size_t size);
    // A buffer of `size` bytes to write a text into; ReleaseBuffer afterwards takes its length.
    char* GetBuffer(std::size_t size);
    void ReleaseBuffer();

    // The text of the block that all empty strings share.
    static char* GetEmptyRep();

  private:
    TStringHeader& GetHeader() const;
    void ReplacePlaceholders(const TString& format, std::initializer_list<const char*> texts);
    void Replace(std::size_t at, std::size_t removed, const char* text, std::size_t length);

    char* m_text;
};

inline TString operator+(const TString& a, const TString& b) {
    TString sum = a;
    sum += b;
    return sum;
}
inline bool operator==(const TString& a, const TString& b) {
    return a.c_str() == b.c_str() || CompareStrings(a.c_str(), b.c_str(), LetterCase::exact) == 0;
}
inline bool operator==(const TString& a, const char* b) {
    return CompareStrings(a.c_str(), b, LetterCase::exact) == 0;
}

}  // namespace Util
