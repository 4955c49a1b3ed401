// Bytes to which numbers and texts are written one after the other, and from which they are read
// in the same order. Numbers stand with their lowest byte first.
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

class SerializedRecordBuffer {
  public:
    explicit SerializedRecordBuffer(std::string bytes = {}) : m_bytes(std::move(bytes)) {}

    const std::string& GetBytes() const { return m_bytes; }

    void PutBytes(std::string_view bytes) { m_bytes += bytes; }
    template <std::integral T>
    void Put(T number) {
        for (std::size_t at = 0; at < sizeof number; ++at) {
            m_bytes += static_cast<char>(static_cast<std::uint64_t>(number) >> 8 * at);
        }
    }

    // Both answer false, and read nothing, when the bytes end before.
    bool GetBytes(std::size_t count, std::string& bytes) {
        if (count > m_bytes.size() - m_read) return false;
        bytes = m_bytes.substr(std::exchange(m_read, m_read + count), count);
        return true;
    }
    template <std::integral T>
    bool Get(T& number) {
        std::string bytes;
        if (!GetBytes(sizeof number, bytes)) return false;
        std::uint64_t bits = 0;
        for (std::size_t at = 0; at < sizeof number; ++at) {
            bits |= std::uint64_t{static_cast<unsigned char>(bytes[at])} << 8 * at;
        }
        number = static_cast<T>(bits);
        return true;
    }

  private:
    std::string m_bytes;
    std::size_t m_read = 0;
};
