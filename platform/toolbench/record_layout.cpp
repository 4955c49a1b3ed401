#include "platform/toolbench/record_layout.h"

#include <cstring>
#include <utility>

#include "platform/basekit/datetype32.h"
#include "platform/basekit/ops.h"
#include "platform/rollbook/element.h"

namespace {

// Walks the bytes of one stored record. Once they run out, nothing is moved any more.
class Cursor {
  public:
    Cursor(unsigned char* bytes, int size) : m_at(bytes), m_end(bytes + size) {}

    unsigned char* Take(int count) {
        if (count > m_end - m_at) m_ran = true;
        if (m_ran) return nullptr;
        return std::exchange(m_at, m_at + count);
    }
    int Left() const { return static_cast<int>(m_end - m_at); }
    unsigned char* At() const { return m_at; }
    bool RanOut() const { return m_ran; }

  private:
    unsigned char* m_at;
    unsigned char* m_end;
    bool m_ran = false;
};

int BitsOf(const OVDataDict& field) {
    if (field.kind == OVDataDict::flag) return 1;
    return field.kind == OVDataDict::bits ? field.size : 0;
}

// The flags of a group, one after the other, in as many bytes as they need.
int FlagBytes(const OVDataDict* group) {
    int bits = 0;
    while (const int more = BitsOf(*++group)) bits += more;
    return (bits + 7) / 8;
}

template <class Number>
Number Read(const unsigned char* place) {
    Number number;
    std::memcpy(&number, place, sizeof number);
    return number;
}

}  // namespace

std::int32_t GetRecordNumber(const OVDataDict& field, const void* record) {
    const auto* place = static_cast<const unsigned char*>(record) + field.offset;
    if (field.kind == OVDataDict::element) {
        return reinterpret_cast<const CAbstractEdListElement*>(place)->GetRecNum();
    }
    if (field.GetWidth() == 1) return *place;
    return field.GetWidth() == 2 ? Read<std::int16_t>(place) : Read<std::int32_t>(place);
}

void SetRecordNumber(const OVDataDict& field, void* record, std::int32_t number) {
    auto* place = static_cast<unsigned char*>(record) + field.offset;
    if (field.kind == OVDataDict::element) {
        reinterpret_cast<CAbstractEdListElement*>(place)->SetRecNum(number);
    } else {
        std::memcpy(place, &number, field.GetWidth());
    }
}

CompressedRecordBuffer::CompressedRecordBuffer(IDBManager*, void* record,
                                               const DataListInfo& layout, int size)
    : m_record(static_cast<unsigned char*>(record)), m_layout(layout) {
    Util::Ops::Verify(size >= layout.GetRecordSize(), "size >= layout.GetRecordSize()");
}

bool CompressedRecordBuffer::DecompressBuffer(const void* stored, int size) const {
    Cursor bytes(static_cast<unsigned char*>(const_cast<void*>(stored)), size);
    const unsigned char* flags = nullptr;
    int flag = 0;
    for (const OVDataDict& field : m_layout) {
        if (field.kind == OVDataDict::mayEnd && bytes.Left() == 0) break;
        unsigned char* place = m_record + field.offset;
        if (field.IsText()) {
            const int length =
                static_cast<int>(strnlen(reinterpret_cast<const char*>(bytes.At()), bytes.Left()));
            const unsigned char* from = bytes.Take(length + 1);
            if (!from || length >= field.size) return false;
            std::memset(place, 0, field.size);
            std::memcpy(place, from, length);
        } else if (field.kind == OVDataDict::beginFlags) {
            flags = bytes.Take(FlagBytes(&field));
            flag = 0;
        } else if (const int width = BitsOf(field)) {
            int value = 0;
            for (int bit = 0; flags && bit < width; ++bit, ++flag) {
                value |= (flags[flag / 8] >> (flag % 8) & 1) << bit;
            }
            SetRecordNumber(field, m_record, value);
        } else if (field.kind == OVDataDict::element) {
            std::int32_t recNum = 0;
            const unsigned char* from = bytes.Take(sizeof recNum);
            if (from) std::memcpy(&recNum, from, sizeof recNum);
            SetRecordNumber(field, m_record, recNum);
        } else if (field.kind == OVDataDict::amount6) {
            const unsigned char* from = bytes.Take(6);
            if (from) reinterpret_cast<BalType*>(place)->SetFromLegacy6Bytes(from);
        } else if (const unsigned char* from = bytes.Take(field.GetWidth())) {
            std::memcpy(place, from, field.GetWidth());
        }
    }
    return !bytes.RanOut() && bytes.Left() == 0;
}

int CompressedRecordBuffer::CompressBuffer(void* stored, int room) const {
    Cursor bytes(static_cast<unsigned char*>(stored), room);
    unsigned char* flags = nullptr;
    int flag = 0;
    for (const OVDataDict& field : m_layout) {
        const unsigned char* place = m_record + field.offset;
        if (field.IsText()) {
            const int length =
                static_cast<int>(strnlen(reinterpret_cast<const char*>(place), field.size - 1));
            if (unsigned char* to = bytes.Take(length + 1)) {
                std::memcpy(to, place, length);
                to[length] = 0;
            }
        } else if (field.kind == OVDataDict::beginFlags) {
            flags = bytes.Take(FlagBytes(&field));
            if (flags) std::memset(flags, 0, FlagBytes(&field));
            flag = 0;
        } else if (const int width = BitsOf(field)) {
            const int value = GetRecordNumber(field, m_record);
            for (int bit = 0; flags && bit < width; ++bit, ++flag) {
                flags[flag / 8] |= (value >> bit & 1) << (flag % 8);
            }
        } else if (field.kind == OVDataDict::element) {
            const std::int32_t recNum = GetRecordNumber(field, m_record);
            if (unsigned char* to = bytes.Take(sizeof recNum)) {
                std::memcpy(to, &recNum, sizeof recNum);
            }
        } else if (field.kind == OVDataDict::amount6) {
            unsigned char* to = bytes.Take(6);
            if (to && !reinterpret_cast<const BalType*>(place)->GetLegacy6Bytes(to)) return 0;
        } else if (unsigned char* to = bytes.Take(field.GetWidth())) {
            std::memcpy(to, place, field.GetWidth());
        }
    }
    return bytes.RanOut() ? 0 : room - bytes.Left();
}
