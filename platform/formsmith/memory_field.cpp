#include "platform/formsmith/memory_field.h"

#include <bit>
#include <cstring>

FormValue MemoryField::Get() {
    if (m_isText) return std::string(GetPlace(), strnlen(GetPlace(), m_width));
    std::int64_t number = 0;
    static_assert(std::endian::native == std::endian::little);
    std::memcpy(&number, GetPlace(), m_width);
    // Single bytes are flags; wider numbers have a sign.
    const int unused = m_width > 1 ? 64 - 8 * static_cast<int>(m_width) : 0;
    return number << unused >> unused;
}

bool MemoryField::CanHold(const FormValue& value) {
    const std::int64_t* number = std::get_if<std::int64_t>(&value);
    if (m_isText || !number) return m_isText && !number;
    const std::int64_t values = std::int64_t{1} << 8 * m_width;
    return m_width == 1 ? *number >= 0 && *number < values
                        : *number >= -values / 2 && *number < values / 2;
}

ResultCode MemoryField::Set(const FormValue& value, const Accept& accepts, CBFunctor0) {
    std::string bytes(m_width, '\0');
    if (m_isText) {
        const std::string& text = std::get<std::string>(value);
        if (text.size() >= m_width) return ListResult::textTooLong;
        text.copy(bytes.data(), text.size());
    } else {
        std::memcpy(bytes.data(), &std::get<std::int64_t>(value), m_width);
    }
    if (!accepts(bytes.data())) return Result::fail;
    std::memcpy(GetPlace(), bytes.data(), m_width);
    return Result::ok;
}
