// Records as company files held them before they had tables, packed by a layout table.
#include <cstring>
#include <utility>

#include "platform/basekit/ops.h"
#include "platform/toolbench/record_layout.h"

namespace {

// Walks the bytes of one stored record. Once they run out, nothing is moved any more.
class Cursor {
  public:
    Cursor(unsigned char* bytes, int size) : m_at(bytes), m_end(bytes + size) {}

    // Answers the start of the bytes taken and moves past them. Asking for too many sets m_ran for
    // good, so even a smaller request fails afterwards. That lets callers go on and check RanOut
    // once at the end.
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

// How many bits a field takes in a group of flags; 0 for a field that doesn't belong in one, which
// also ends the count in FlagBytes.
int BitsOf(const OVDataDict& field) {
    if (field.kind == OVDataDict::flag) return 1;
    return field.kind == OVDataDict::bits ? field.size : 0;
}

// The flags of a group, one after the other, in as many bytes as they need.
int FlagBytes(const OVDataDict* group) {
    // Starts behind the entry that opens the group. The layout has to close each group with an
    // entry without bits, or the count would run on.
    int bits = 0;
    while (const int more = BitsOf(*++group)) bits += more;
    // Rounded up to whole bytes: 10 bits need 2.
    return (bits + 7) / 8;
}

// Older files may give a whole number another width than its member has.
bool IsOfOtherWidth(const OVDataDict& field) {
    return field.kind == OVDataDict::element || field.GetMemberSize() != field.GetPackedWidth();
}

}  // namespace

CompressedRecordBuffer::CompressedRecordBuffer(IDBManager*, void* record,
                                               const DataListInfo& layout, int size)
    : m_record(static_cast<unsigned char*>(record)), m_layout(layout) {
    // Fields are reached by their offsets without another check, so the record has to be as large
    // as the layout says.
    Util::Ops::Verify(size >= layout.GetRecordSize(), "size >= layout.GetRecordSize()");
}

// Fills the record from its stored bytes, field by field in the order of the layout. After a false
// answer the record may be partly filled.
bool CompressedRecordBuffer::DecompressBuffer(const void* stored, int size) const {
    Cursor bytes(static_cast<unsigned char*>(const_cast<void*>(stored)), size);
    const unsigned char* flags = nullptr;
    int flag = 0;
    for (const OVDataDict& field : m_layout) {
        // A stored record may stop here; the members that follow keep what they held before.
        if (field.kind == OVDataDict::mayEnd && bytes.Left() == 0) break;
        unsigned char* place = m_record + field.offset;
        if (field.IsText()) {
            const int length =
                static_cast<int>(strnlen(reinterpret_cast<const char*>(bytes.At()), bytes.Left()));
            // Takes the terminator too. If it is missing, length equals the bytes left and one
            // more can't be taken, so the record is refused. A text that would fill its member
            // leaves no room for the terminator and is refused as well.
            const unsigned char* from = bytes.Take(length + 1);
            if (!from || length >= field.size) return false;
            std::memset(place, 0, field.size);
            std::memcpy(place, from, length);
        } else if (field.kind == OVDataDict::beginFlags) {
            flags = bytes.Take(FlagBytes(&field));
            flag = 0;
        } else if (field.kind == OVDataDict::endFlags) {
            flags = nullptr;
        } else if (const int width = flags ? BitsOf(field) : 0) {
            int value = 0;
            for (int bit = 0; bit < width; ++bit, ++flag) {
                // The lowest bit comes first, and a value may cross bytes: with 2 bits at flags 7
                // and 8, the low one is the top bit of byte 0 and the high one the lowest of byte
                // 1.
                value |= (flags[flag / 8] >> (flag % 8) & 1) << bit;
            }
            SetRecordNumber(field, m_record, value);
        } else if (field.kind == OVDataDict::amount6) {
            const unsigned char* from = bytes.Take(6);
            if (from) reinterpret_cast<BalType*>(place)->SetFromLegacy6Bytes(from);
        } else if (const int packed = field.GetPackedWidth()) {
            const unsigned char* from = bytes.Take(packed);
            if (!from) return false;
            std::int64_t number = 0;
            // A number of another width goes through `number`, whose remaining bytes are 0, and
            // SetRecordNumber puts it into the member. This counts on the lowest byte being stored
            // first.
            std::memcpy(IsOfOtherWidth(field) ? static_cast<void*>(&number) : place, from, packed);
            if (IsOfOtherWidth(field)) SetRecordNumber(field, m_record, number);
        }
    }
    // Bytes left over are as wrong as missing ones: either way the layout doesn't fit what was
    // stored.
    return !bytes.RanOut() && bytes.Left() == 0;
}

// The reverse of DecompressBuffer, which has to read the fields in the same order and widths.
// Answers the number of bytes written, or 0 when there isn't enough room or an amount doesn't fit
// its six bytes.
int CompressedRecordBuffer::CompressBuffer(void* stored, int room) const {
    Cursor bytes(static_cast<unsigned char*>(stored), room);
    unsigned char* flags = nullptr;
    int flag = 0;
    for (const OVDataDict& field : m_layout) {
        const unsigned char* place = m_record + field.offset;
        if (field.IsText()) {
            // Stops one short of the member's size, so that the text and its terminator fit when
            // it is read back.
            const int length =
                static_cast<int>(strnlen(reinterpret_cast<const char*>(place), field.size - 1));
            if (unsigned char* to = bytes.Take(length + 1)) {
                std::memcpy(to, place, length);
                to[length] = 0;
            }
        } else if (field.kind == OVDataDict::beginFlags) {
            flags = bytes.Take(FlagBytes(&field));
            // Cleared first, because the bits below are only ever added to what is there.
            if (flags) std::memset(flags, 0, FlagBytes(&field));
            flag = 0;
        } else if (field.kind == OVDataDict::endFlags) {
            flags = nullptr;
        } else if (const int width = flags ? BitsOf(field) : 0) {
            const std::int64_t value = GetRecordNumber(field, m_record);
            for (int bit = 0; bit < width; ++bit, ++flag) {
                flags[flag / 8] |= (value >> bit & 1) << (flag % 8);
            }
        } else if (field.kind == OVDataDict::amount6) {
            unsigned char* to = bytes.Take(6);
            if (to && !reinterpret_cast<const BalType*>(place)->GetLegacy6Bytes(to)) return 0;
        } else if (const int packed = field.GetPackedWidth()) {
            unsigned char* to = bytes.Take(packed);
            if (!to) return 0;
            const std::int64_t number =
                IsOfOtherWidth(field) ? GetRecordNumber(field, m_record) : 0;
            std::memcpy(to, IsOfOtherWidth(field) ? static_cast<const void*>(&number) : place,
                        packed);
        }
    }
    // With room for 100 bytes and 60 left, 40 were written.
    return bytes.RanOut() ? 0 : room - bytes.Left();
}
