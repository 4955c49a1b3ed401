// How the record of a list is stored: one table says, for each field, its kind and width, where it
// stands in the record and in the row of the list cache, and the column of the company file that
// holds it. Creating the table, loading, saving, filling the list cache and reading the stored
// records of older files all follow that table.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "platform/basekit/baltype.h"

class IDBManager;

struct OVDataDict {
    enum Kind : std::int16_t {
        end = 0,
        text = 1,  // of a fixed width that includes the terminator; width 1 is a plain byte
        integer16 = 2,
        created = 4,
        oldDate = 9,
        date = 10,
        amount6 = 11,  // a BalType that takes six bytes in older files
        amount = 12,
        integer32 = 14,  // the record number of an element of the list `size`, if that isn't 0
        real32 = 15,
        modified = 16,
        beginFlags = 21,  // the flags up to endFlags share a byte in older files
        endFlags = 22,
        flag = 23,
        bits = 32,        // a 16-bit number that takes `size` bits among the flags
        attributes = 39,  // kept beside the record, see the element's attribute container
        // Older files may lack the fields that follow.
        mayEnd = 42,
        element = 43,  // an element of the list `size` within the record, kept as its record number
    };

    Kind kind = end;
    std::int16_t size = 0;
    std::int32_t offset = 0;
    // Null for a field that today's files don't hold.
    const char* column = nullptr;
    // The place in the list cache's row. Where `rowFlag` is set, the row has only these bits for
    // the field: in the word at that place, or in the header's flags when the place is 0.
    std::int16_t row = notInRow;
    std::uint32_t rowFlag = 0;
    // A text that the company file keeps encrypted.
    bool isSecret = false;

    static constexpr std::int16_t notInRow = -1;
    // As the rowFlag of a text: the row keeps it outside itself, as a RowText.
    static constexpr std::uint32_t besideRow = 1;

    // The bytes that the field takes in a row, and in the record unless it is an element there.
    constexpr int GetWidth() const {
        switch (kind) {
            case text:
                return size;
            case integer16:
            case bits:
                return 2;
            case integer32:
            case real32:
            case created:
            case oldDate:
            case date:
            case modified:
            case element:
                return 4;
            case amount6:
            case amount:
                return sizeof(BalType);
            case flag:
                return 1;
            default:
                return 0;
        }
    }
    constexpr bool IsText() const { return kind == text && size > 1; }
    constexpr bool IsBesideRow() const { return IsText() && rowFlag == besideRow; }
    constexpr OVDataDict Secret() const {
        OVDataDict field = *this;
        field.isSecret = true;
        return field;
    }
    constexpr bool IsAmount() const { return kind == amount6 || kind == amount; }
};

// The entry of a field that the types `Record` and `Row` of the place where it stands both have.
#define ROW_FIELD(kind, size, member, column) \
    OVDataDict { OVDataDict::kind, size, offsetof(Record, member), column, offsetof(Row, member) }

// The whole number that a field of the record holds, and the other way round. Texts, amounts, dates
// and fractions are none.
std::int32_t GetRecordNumber(const OVDataDict& field, const void* record);
void SetRecordNumber(const OVDataDict& field, void* record, std::int32_t number);

enum ErrorCheckingType { errorCheckingOff = 0, errorCheckingOn = 1 };

class DataListInfo {
  public:
    // `fields` ends with an entry of kind 0 and lives as long as the program. `soughtBy` names the
    // columns by which the list's records are looked up, if they are.
    constexpr DataListInfo(const OVDataDict* fields, int recordSize,
                           ErrorCheckingType checking = errorCheckingOn,
                           const char* soughtBy = nullptr)
        : m_fields(fields), m_recordSize(recordSize), m_checking(checking), m_soughtBy(soughtBy) {}

    int GetRecordSize() const { return m_recordSize; }
    const char* GetSoughtBy() const { return m_soughtBy; }
    const OVDataDict* begin() const { return m_fields; }
    const OVDataDict* end() const {
        const OVDataDict* field = m_fields;
        while (field->kind != OVDataDict::end) ++field;
        return field;
    }

  private:
    const OVDataDict* m_fields;
    int m_recordSize;
    ErrorCheckingType m_checking;
    const char* m_soughtBy;
};

// Stored records as company files held them before they had tables: the fields packed one after
// the other in the order of the layout.
class CompressedRecordBuffer {
  public:
    CompressedRecordBuffer(IDBManager* file, void* record, const DataListInfo& layout, int size);

    // Fills the fields that the layout names. False when the bytes don't fit the layout: then the
    // record is no longer of use.
    bool DecompressBuffer(const void* stored, int size) const;
    // Writes at most `room` bytes and answers how many; 0 when they don't suffice or an amount is
    // too large for its place.
    int CompressBuffer(void* stored, int room) const;

  private:
    unsigned char* m_record;
    const DataListInfo& m_layout;
};
