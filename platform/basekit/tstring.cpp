#include "platform/basekit/tstring.h"

#include <algorithm>
#include <cstdarg>
#include <cstring>
#include <functional>
#include <limits>
#include <string>

#include "platform/basekit/codepage.h"
#include "platform/basekit/memory_manager.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/resource_manager.h"
#include "platform/basekit/trim.h"

namespace Util {
namespace {

constexpr std::uint32_t guard = 0xFDFDFDFD;
constexpr std::uint8_t overhead = sizeof(TStringHeader) + sizeof guard;
constexpr std::uint16_t mostReferences = std::numeric_limits<std::uint16_t>::max();

#pragma pack(push, 1)
struct EmptyBlock {
    TStringHeader header;
    char text[2];
    std::uint32_t guard;
};
#pragma pack(pop)

alignas(TStringHeader) constinit EmptyBlock emptyBlock = {
    {1, TStringHeader::constructed | TStringHeader::staticBlock, overhead, 0, 1, sizeof(EmptyBlock),
     guard, 0},
    {},
    guard};

char* TextOf(void* block) { return static_cast<char*>(block) + sizeof(TStringHeader); }

void SetSize(void* block, std::size_t size) {
    static_cast<TStringHeader*>(block)->blockSize = size;
    std::memcpy(static_cast<char*>(block) + size - sizeof guard, &guard, sizeof guard);
}

// A block of its own for `size` bytes of text, holding an empty one.
char* NewText(std::size_t size) {
    std::size_t blockSize = (std::max<std::size_t>(size, 1) + overhead + 1) & ~std::size_t{1};
    void* block = TStringAllocatorMemAllocate(blockSize);
    *static_cast<TStringHeader*>(block) = {
        1, TStringHeader::constructed, overhead, 0, 1, blockSize, guard, 0};
    SetSize(block, blockSize);
    *TextOf(block) = 0;
    return TextOf(block);
}

// Room grows in steps, so that a text can be built by many small additions.
std::size_t RoundUp(std::size_t size) {
    constexpr std::size_t smallest = 32, page = 4096;
    if (size > page) return size / page * page + page;
    std::size_t capacity = smallest;
    while (capacity < size) capacity *= 2;
    return capacity;
}

}  // namespace

void* TStringAllocatorMemAllocate(std::size_t& size) {
    void* block = GetMemoryManager().Allocate(size);
    if (!block) MemFailAbort();
    return block;
}

void TStringAllocatorMemRelease(void* block, std::size_t) { GetMemoryManager().Free(block); }

TString::TString(const char* text, std::size_t count) : TString() {
    if (!text || !*text) return;
    if (count == 0) count = std::strlen(text);
    const std::size_t length = strnlen(text, count);
    m_text = NewText(count + 1);
    std::memcpy(m_text, text, length);
    m_text[length] = 0;
    GetHeader().storedLength = length + 1;
}

TString::TString(const char16_t* text) : TString() {
    if (!text) return;
    std::string converted;
    CodePage::FromUtf16(text, converted);
    *this = converted.c_str();
}

TString& TString::operator=(const TString& other) {
    TStringHeader& header = other.GetHeader();
    if (&header == &GetHeader()) return *this;
    if (!(header.flags & TStringHeader::staticBlock)) {
        // A text that is being written to, or has as many holders as can be counted, is copied.
        if ((header.flags & TStringHeader::bufferOut) || header.references == mostReferences) {
            return *this = other.c_str();
        }
        ++header.references;
    }
    Release();
    m_text = TextOf(&header);
    return *this;
}

TString& TString::operator=(const char* text) {
    if (text == m_text && text) return *this;
    if (!text || !*text) {
        Release();
        return *this;
    }
    const std::size_t size = std::strlen(text) + 1;
    EnsureWritable(true, size);
    std::memmove(m_text, text, size);
    GetHeader().storedLength = size;
    return *this;
}

void TString::Release() {
    TStringHeader& header = GetHeader();
    m_text = GetEmptyRep();
    if (header.flags & TStringHeader::staticBlock) return;
    if (header.references < 2) {
        TStringAllocatorMemRelease(&header, header.blockSize);
    } else {
        --header.references;
    }
}

void TString::Empty() {
    if (IsEmpty()) return;
    EnsureWritable(true, 1);
    *m_text = 0;
    GetHeader().storedLength = 1;
}

void TString::Append(const TString& other) {
    if (other.IsEmpty()) return;
    if (IsEmpty()) {
        *this = other;
    } else {
        Replace(GetLength(), 0, other.c_str(), other.GetLength());
    }
}

TString& TString::operator+=(const char* text) {
    if (text && *text) Replace(GetLength(), 0, text, std::strlen(text));
    return *this;
}

std::size_t TString::Delete(std::ptrdiff_t index, std::size_t count) {
    const std::size_t length = GetLength();
    if (index >= 0 && static_cast<std::size_t>(index) < length && count > 0) {
        Replace(index, std::min(count, length - index), "", 0);
    }
    return GetLength();
}

void TString::Trim() {
    const std::string_view kept = Trimmed(c_str());
    if (kept.size() != GetLength()) *this = std::string(kept).c_str();
}

TString TString::Mid(std::ptrdiff_t start, std::ptrdiff_t count) const {
    const auto length = static_cast<std::ptrdiff_t>(GetLength());
    if (start < 0 || start >= length || (count < 1 && count != -1)) return {};
    if (count == -1 || count > length - start) count = length - start;
    return {c_str() + start, static_cast<std::size_t>(count)};
}

std::size_t TString::ReplaceAll(const char* sought, const char* replacement,
                                LetterCase letterCase) {
    const std::size_t soughtLength = std::strlen(sought);
    const std::size_t length = std::strlen(replacement);
    TString result = *this;
    std::size_t count = 0;
    for (std::size_t at = 0; (at = FindString(result.c_str(), sought, at, letterCase)) != notFound;
         at += length) {
        result.Replace(at, soughtLength, replacement, length);
        ++count;
    }
    *this = std::move(result);
    return count;
}

std::size_t TString::Split(const char* delimiters, std::vector<TString>& pieces) const {
    const TString text = *this;  // may itself be one of the pieces
    pieces.clear();
    const char* at = text.c_str();
    at += std::strspn(at, delimiters);
    while (*at) {
        const std::size_t length = std::strcspn(at, delimiters);
        pieces.emplace_back(at, length);
        at += length;
        at += std::strspn(at, delimiters);
    }
    return pieces.size();
}

void TString::Format(const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    char* text = FormatStringV(format, arguments);
    va_end(arguments);
    if (!text) return;
    *this = text;
    GetMemoryManager().Free(text);
}

void TString::ReplacePlaceholders(const TString& format, std::initializer_list<const char*> texts) {
    TString result = format;
    for (std::size_t at = 0; (at = FindString(result.c_str(), "%", at)) != notFound;) {
        const char digit = result.c_str()[at + 1];
        const char* text = digit >= '1' && digit <= '9' && digit - '1' < std::ssize(texts)
                               ? texts.begin()[digit - '1']
                               : nullptr;
        if (!text) {
            ++at;
            continue;
        }
        const std::size_t length = std::strlen(text);
        result.Replace(at, 2, text, length);
        at += length;
    }
    *this = std::move(result);
}

void TString::LoadStringA(HINSTANCE module, int list, int entry) {
    TString loaded;
    const Status status = GetResourceManager().LoadIndexedString(module, list, entry, loaded);
    if (status.Succeeded()) {
        *this = loaded;
    } else {
        LocalOps::ReportStatus(status);
    }
}

void TString::EnsureWritable(bool discard, std::size_t size) {
    TStringHeader& old = GetHeader();
    const bool isStatic = old.flags & TStringHeader::staticBlock;
    if (!isStatic && old.references < 2) {
        if (size <= old.blockSize - old.overhead) return;
        const std::size_t blockSize = RoundUp(size) + overhead;
        void* block = GetMemoryManager().Reallocate(&old, blockSize);
        if (!block) MemFailAbort();
        SetSize(block, blockSize);
        m_text = TextOf(block);
        return;
    }
    char* text;
    if (discard || isStatic) {
        text = NewText(size);
    } else {
        const std::size_t capacity = RoundUp(std::max<std::size_t>(size, old.storedLength));
        text = NewText(std::max<std::size_t>(capacity, old.blockSize - old.overhead));
        std::memcpy(text, m_text, old.storedLength);
        reinterpret_cast<TStringHeader*>(text)[-1].storedLength = old.storedLength;
    }
    Release();
    m_text = text;
}

char* TString::GetBuffer(std::size_t size) {
    EnsureWritable(false, size);
    GetHeader().flags |= TStringHeader::bufferOut;
    return m_text;
}

void TString::ReleaseBuffer() {
    TStringHeader& header = GetHeader();
    if (!(header.flags & TStringHeader::bufferOut)) return;
    header.flags &= ~TStringHeader::bufferOut;
    const std::size_t length = strnlen(m_text, header.blockSize - header.overhead - 1);
    m_text[length] = 0;
    header.storedLength = length + 1;
}

char* TString::GetEmptyRep() { return emptyBlock.text; }

TStringHeader& TString::GetHeader() const {
    return m_text ? reinterpret_cast<TStringHeader*>(m_text)[-1] : emptyBlock.header;
}

void TString::Replace(std::size_t at, std::size_t removed, const char* text, std::size_t length) {
    const std::size_t before = GetLength();
    if (std::greater_equal<>{}(text, c_str()) && std::less_equal<>{}(text, c_str() + before)) {
        const TString copy(text, length);  // a part of this very text, which is about to move
        return Replace(at, removed, copy.c_str(), length);
    }
    const std::size_t size = before - removed + length + 1;
    EnsureWritable(before == 0, std::max<std::size_t>(size, before + 1));
    std::memmove(m_text + at + length, m_text + at + removed, before - at - removed + 1);
    std::memcpy(m_text + at, text, length);
    GetHeader().storedLength = size;
}

}  // namespace Util
