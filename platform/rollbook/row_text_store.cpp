#include "platform/rollbook/row_text_store.h"

#include <sys/mman.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <new>
#include <unordered_map>
#include <vector>

constinit const char emptyRowText[longestRowText] = {};

namespace {

// Texts lie close together in large blocks, each in a slot of so many steps, behind that number. A
// slot that is given back waits for the next text of its size.
class TextStore {
  public:
    static TextStore& Get() {
        // Never destroyed: lists give their texts back while the program ends.
        static auto& store = *new TextStore;
        return store;
    }

    static std::size_t GetRoom(const char* text) { return GetSteps(text) * step - sizeof(Steps); }

    // A place for a text that has outgrown its own. Somebody may still read the one that it leaves,
    // so that is given back together with the new one, which is twice as large.
    char* Outgrow(char* before, std::size_t room) {
        char* text = Take(std::min(std::max(room, 2 * GetRoom(before)), longestRowText));
        m_outgrown.emplace(text, before);
        return text;
    }

    char* Take(std::size_t room) {
        const auto steps = static_cast<Steps>((room + sizeof(Steps) + step - 1) / step);
        const std::size_t size = steps * step;
        m_used += size;
        if (char* text = m_free[steps]) {
            std::memcpy(&m_free[steps], text, sizeof text);
            return text;
        }
        if (m_left < size) AddBlock();
        char* slot = m_next;
        m_next += size;
        m_left -= size;
        std::memcpy(slot, &steps, sizeof steps);
        return slot + sizeof steps;
    }
    void GiveBack(char* text) {
        if (const auto smaller = m_outgrown.extract(text)) GiveBack(smaller.mapped());
        const Steps steps = GetSteps(text);
        m_used -= steps * step;
        std::memset(text, 0, GetRoom(text));
        std::memcpy(text, &m_free[steps], sizeof text);
        m_free[steps] = text;
    }
    std::size_t GetUsed() const { return m_used; }

  private:
    using Steps = std::uint16_t;
    static constexpr std::size_t step = 16, firstBlock = 256 * 1024, largePage = 2 * 1024 * 1024;

    // Only long lists get beyond the first block. A walk in their order jumps about among the
    // texts, which is faster when few pages hold them all.
    void AddBlock() {
        const std::size_t size = m_blocks.empty() ? firstBlock : largePage;
        m_next =
            m_blocks.emplace_back(static_cast<char*>(operator new(size, std::align_val_t(size))));
        if (size == largePage) madvise(m_next, size, MADV_HUGEPAGE);
        std::memset(m_next, 0, size);
        // The last text may be read to the full width of its field.
        m_left = size - longestRowText;
    }

    static Steps GetSteps(const char* text) {
        Steps steps;
        std::memcpy(&steps, text - sizeof steps, sizeof steps);
        return steps;
    }

    std::vector<char*> m_blocks;
    char* m_next = nullptr;
    std::size_t m_left = 0, m_used = 0;
    std::unordered_map<char*, char*> m_outgrown;  // by the text that has replaced them
    // By their steps; each holds the address of the next one.
    char* m_free[longestRowText / step + 2] = {};
};

}  // namespace

void ElCopyStrToVariableCacheBuf(char*& place, const char* text, std::size_t width) {
    if (!place && !*text) return;
    const std::size_t length = strnlen(text, width - 1);
    if (!place) {
        place = TextStore::Get().Take(length + 1);
    } else if (TextStore::GetRoom(place) <= length) {
        place = TextStore::Get().Outgrow(place, length + 1);
    }
    std::memmove(place, text, length);
    std::memset(place + length, 0, TextStore::GetRoom(place) - length);
}

void ElFreeVariableCacheBuf(char* place) {
    if (place) TextStore::Get().GiveBack(place);
}

std::size_t ElGetVariableCacheSize() { return TextStore::Get().GetUsed(); }
