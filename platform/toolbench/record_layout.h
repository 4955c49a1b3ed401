// How the record of a list is stored, copied and compared: one table says, for each field, its kind
// and width, where it stands in the record and in the row of the list cache, and the column of the
// company file that holds it. Creating the table, loading, saving, filling the list cache, merging
// and reading the stored records of older files all follow that table.
//
// Lists make their tables with platform/rollbook/columns.h, from the members themselves. Entries
// are written by hand only for the formats of older files, where kind and width are facts of the
// file.
#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/rollbook/types.h"

class IDBManager;
struct MemberOperations;
struct SubTableInfo;

// Who changes a field, and so which copies of a record take it along.
enum FieldGroups : std::uint8_t {
    userFields = 1,
    internalFields = 2,  // other parts of the application keep them, also while users edit the rest
    stateFields = 4,     // of one loaded record, such as what was counted and what has changed
    allFields = userFields | internalFields | stateFields,
};
constexpr FieldGroups operator|(FieldGroups a, FieldGroups b) { return FieldGroups(+a | +b); }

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
        flag = 23,  // a byte; one bit among such flags
        bits = 32,  // a 16-bit number that takes `size` bits among the flags
        // Older files may lack the fields that follow.
        mayEnd = 42,
        element = 43,  // an element of the list `size` within the record, kept as its record number

        // Kinds that older files didn't have.
        integer64 = 100,
        real64,
        decimal,     // an OVDecimal64; its column holds its 64 bits
        longText,    // a std::string
        subRows,     // rows of a table of their own
        bytes,       // plain data without a column
        attributes,  // a CAttributeContainer
        object,      // any other member without a column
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
    // Of an entry of an array, from 1 on: it ends the name of its column.
    std::int16_t number = 0;
    // A text that the company file keeps encrypted.
    bool isSecret = false;
    bool isCompared = true;
    bool isBool = false;  // the member
    FieldGroups group = userFields;
    // The bytes that the member takes in the record; 0 where the kind tells.
    std::int32_t memberSize = 0;
    // Of a member that isn't plain data.
    const MemberOperations* operations = nullptr;
    const SubTableInfo* subTable = nullptr;
    // What records get that were stored before the column was there, in SQL.
    const char* inOlderRows = nullptr;

    static constexpr std::int16_t notInRow = -1;
    // As the rowFlag of a text: the row keeps it outside itself, as a RowText.
    static constexpr std::uint32_t besideRow = 1;

    // The bytes that the field takes in the records of older files, unless it is a text, an amount
    // of six bytes or one of a group of flags.
    constexpr int GetPackedWidth() const {
        switch (kind) {
            case text:
                return size;
            case flag:
                return 1;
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
            case integer64:
            case real64:
            case decimal:
                return 8;
            case amount6:
            case amount:
                return sizeof(BalType);
            default:
                return 0;
        }
    }
    constexpr int GetMemberSize() const { return memberSize ? memberSize : GetPackedWidth(); }
    // The bytes that the field takes in a row.
    constexpr int GetWidth() const {
        return kind == element || kind == created || kind == modified ? 4 : GetMemberSize();
    }

    constexpr bool IsText() const { return kind == text && size > 1; }
    constexpr bool IsBesideRow() const { return IsText() && rowFlag == besideRow; }
    constexpr bool IsAmount() const { return kind == amount6 || kind == amount; }
    // EL_NONE for a field that names no element.
    constexpr OvEnumerations::EdListTypeType GetNamedList() const {
        return OvEnumerations::EdListTypeType(kind == element || kind == integer32 ? size : 0);
    }
    // What the element is part of: rows begin with it.
    constexpr bool IsParent() const { return row == 0 && rowFlag == 0; }

    // Neither a bool nor a single bit of a row can hold the numbers that a damaged file may have in
    // its place.
    constexpr std::int64_t Fit(std::int64_t number) const {
        return isBool || std::has_single_bit(rowFlag) ? number != 0 : number;
    }
    void* In(void* record) const { return static_cast<char*>(record) + offset; }
    const void* In(const void* record) const { return static_cast<const char*>(record) + offset; }
};

// The whole number that a field of the record holds, and the other way round. Texts, amounts, dates
// and fractions are none.
std::int64_t GetRecordNumber(const OVDataDict& field, const void* record);
void SetRecordNumber(const OVDataDict& field, void* record, std::int64_t number);

struct SubRow {
    int place;
    void* data;
};

// What is done to a member that isn't plain data, by one who doesn't know its type.
struct MemberOperations {
    void (*copy)(void* to, const void* from) = nullptr;
    void (*clear)(void* member) = nullptr;
    bool (*areEqual)(const void* a, const void* b) = nullptr;
    // Of sub-rows: all of them by rising places, and a new one behind them.
    std::vector<SubRow> (*getRows)(const void* member) = nullptr;
    void* (*addRow)(void* member, int place) = nullptr;
    // Of a member that has its value outside the record: an equal one, and the exchange of two, in
    // which pointers into the values stay good.
    std::shared_ptr<void> (*duplicate)(const void* member) = nullptr;
    void (*exchange)(void* a, void* b) = nullptr;
    // Of a member that does it in its own way, as DataListInfo::TakeOver.
    void (*takeOver)(void* own, const void* before, const void* newest) = nullptr;
};

// Of two places that hold the field's member.
bool AreMembersEqual(const OVDataDict& field, const void* a, const void* b);

// A table of rows that belong to a record, see platform/rollbook/sub_table.h.
struct SubTableInfo {
    const char* name;
    const char* ownerColumn;
    std::span<const OVDataDict> fields;
};

// The entries that RecordLayout has made of a list's lines.
template <std::size_t room>
struct LayoutTable {
    std::array<OVDataDict, room> entries;  // the last one is of kind 0
    int recordSize;
    void (*clearPlainPart)(void* record);
    int plainSize;
};

enum ErrorCheckingType { errorCheckingOff = 0, errorCheckingOn = 1 };

class DataListInfo {
  public:
    // Of a list. `soughtBy` names the columns by which its records are looked up, if they are.
    template <std::size_t room>
    constexpr explicit DataListInfo(const LayoutTable<room>& table, const char* soughtBy = nullptr)
        : DataListInfo(table.entries.data(), table.recordSize) {
        m_clearPlainPart = table.clearPlainPart;
        m_plainSize = table.plainSize;
        m_soughtBy = soughtBy;
    }
    // Of a format of older files, which only packs and unpacks. `fields` ends with an entry of kind
    // 0 and outlives this object.
    constexpr DataListInfo(const OVDataDict* fields, int recordSize,
                           ErrorCheckingType = errorCheckingOn)
        : m_begin(fields), m_end(fields), m_recordSize(recordSize) {
        while (m_end->kind != OVDataDict::end) ++m_end;
    }

    int GetRecordSize() const { return m_recordSize; }
    const char* GetSoughtBy() const { return m_soughtBy; }
    const OVDataDict* begin() const { return m_begin; }
    const OVDataDict* end() const { return m_end; }

    // Ends the construction of a record for an element of that feature type.
    void Init(void* record, FeatureType owner) const;
    // Gives the plain part the values of a new record and empties all other members.
    void Clear(void* record) const;
    // The bytes of the plain part of a new record.
    std::vector<unsigned char> GetNewPlainPart() const;
    // Of an embedded element only the record number is copied.
    void Copy(void* to, const void* from, FieldGroups groups) const;
    // Brings a record that was changed from `before` up to `newest`: the users' fields that it has
    // changed stay, the others are taken over. Answers whether `newest` differed in any of them.
    // Afterwards `before` is as `newest`.
    bool TakeOver(void* record, void* before, const void* newest) const;
    // Texts count up to their terminator, amounts by value and flags.
    bool AreEqual(const void* a, const void* b) const;

    // Visits each field that names an element, the parent too, with the record or the sub-row that
    // holds it. A field may hold 0.
    void ForEachReference(void* record,
                          const std::function<void(const OVDataDict&, void* holder)>& visit) const;
    void ForEachReference(
        const void* record,
        const std::function<void(const OVDataDict&, const void* holder)>& visit) const;

  private:
    const OVDataDict* m_begin;
    const OVDataDict* m_end;
    void (*m_clearPlainPart)(void* record) = nullptr;
    int m_plainSize = 0;
    int m_recordSize;
    const char* m_soughtBy = nullptr;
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
