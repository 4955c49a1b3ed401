/*
 * Compares, copies, clears and merges records by walking the descriptions of their fields. A field
 * with a sub-table holds rows, to which the same functions apply with the fields of that
 * sub-table. Merging takes three versions: the record as changed here, as it was before, and as it
 * is stored now. What wasn't changed here follows the stored version, and the one before then
 * moves up to it, so that the next merge counts only what still differs from the store.
 */
#include "platform/toolbench/record_layout.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "platform/basekit/ops.h"
#include "platform/rollbook/element.h"
#include "platform/toolbench/rival_rows.h"

namespace {

using Fields = std::span<const OVDataDict>;

template <class Value>
Value Read(const void* place) {
    // Copied as bytes, since the place needn't be aligned for Value. That asks for a type that is
    // trivially copyable.
    Value value;
    std::memcpy(&value, place, sizeof value);
    return value;
}

bool AreEqual(Fields fields, const void* a, const void* b);

bool AreEqual(const OVDataDict& field, const void* a, const void* b) {
    return AreMembersEqual(field, field.In(a), field.In(b));
}

// Every write sets the time, also that of a balance, so it tells nothing of what was entered.
bool AreEqual(Fields fields, const void* a, const void* b) {
    return std::ranges::all_of(fields, [&](const OVDataDict& field) {
        return !field.isCompared || field.kind == OVDataDict::modified || AreEqual(field, a, b);
    });
}

void Copy(const OVDataDict& field, void* to, const void* from) {
    if (field.operations) {
        field.operations->copy(field.In(to), field.In(from));
    } else {
        std::memcpy(field.In(to), field.In(from), field.memberSize);
    }
}

bool IsContent(const OVDataDict& field) {
    // Without the time, a record that was merely written again doesn't look different.
    return (field.column || field.subTable) && field.kind != OVDataDict::modified;
}

// A record or a sub-row as it was changed here, as it was before, and as it is stored now.
struct Versions {
    void* own;
    // Not const, as taking over moves it up to the newest.
    void* before;
    const void* newest;
};

// Of a table that has the same single row in each.
std::optional<Versions> GetOnlyRow(const OVDataDict& field, const Versions& of) {
    if (!field.subTable) return {};
    const auto rowsOf = [&](const void* holder) {
        return field.operations->getRows(field.In(holder));
    };
    const auto own = rowsOf(of.own), before = rowsOf(of.before), newest = rowsOf(of.newest);
    if (own.size() != 1 || before.size() != 1 || newest.size() != 1) return {};
    // A row at another place is another row, and the table then counts as a whole.
    if (own[0].place != before[0].place || newest[0].place != before[0].place) return {};
    return Versions{own[0].data, before[0].data, newest[0].data};
}

// Tells whether a table was changed both here and in the store, with different results. From A,
// own rows A and B against newest rows A and C are rivals, but not if both have A and B. In a
// single common row only the tables within it count, since TakeOver merges its other fields one by
// one.
bool HaveRivalRows(Fields fields, const Versions& of) {
    return std::ranges::any_of(fields, [&](const OVDataDict& field) {
        if (!field.subTable || !(field.group & userFields)) return false;
        if (const auto row = GetOnlyRow(field, of)) {
            return HaveRivalRows(field.subTable->fields, *row);
        }
        return !AreEqual(field, of.own, of.before) && !AreEqual(field, of.newest, of.before) &&
               !AreEqual(field, of.own, of.newest);
    });
}

// Before 5, own 5 and newest 6 give own 6; with own 7 it stays 7, and before becomes 6 either way.
// The result tells whether the store had changed, even if the own value stays.
bool TakeOver(Fields fields, const Versions& of) {
    bool differed = false;
    for (const OVDataDict& field : fields) {
        // This compares the single field, so a new time is taken over as well, though it doesn't
        // count as a difference below.
        if (!(field.group & userFields) || AreEqual(field, of.before, of.newest)) continue;
        differed |= IsContent(field) || field.kind == OVDataDict::attributes;
        if (AreEqual(field, of.own, of.before)) {
            Copy(field, of.own, of.newest);
        } else if (field.operations && field.operations->takeOver) {
            field.operations->takeOver(field.In(of.own), field.In(of.before), field.In(of.newest));
        } else if (const auto row = GetOnlyRow(field, of)) {
            TakeOver(field.subTable->fields, *row);
        }
        // Must come last: the steps above still need the old value to tell what was changed here.
        Copy(field, of.before, of.newest);
    }
    return differed;
}

// Visits get the record or row that holds the field, not the member itself, so they have to apply
// field.In to it.
void ForEachReference(Fields fields, void* holder,
                      const std::function<void(const OVDataDict&, void*)>& visit) {
    for (const OVDataDict& field : fields) {
        if (field.GetNamedList() != OvEnumerations::EL_NONE) visit(field, holder);
        if (!field.subTable) continue;
        for (const SubRow row : field.operations->getRows(field.In(holder))) {
            ForEachReference(field.subTable->fields, row.data, visit);
        }
    }
}

}  // namespace

// Here a and b point to the members, not to their records. Sub-tables are tested first because
// they have operations, too.
bool AreMembersEqual(const OVDataDict& field, const void* a, const void* b) {
    if (field.subTable) {
        // The order of the rows counts, and so does their number.
        return std::ranges::equal(
            field.operations->getRows(a), field.operations->getRows(b), [&](SubRow x, SubRow y) {
                return x.place == y.place && AreEqual(field.subTable->fields, x.data, y.data);
            });
    }
    if (field.operations) return field.operations->areEqual(a, b);
    if (field.IsAmount()) return BalPickyCompare(Read<BalType>(a), Read<BalType>(b)) == 0;
    if (field.IsText()) {
        // Bytes behind the terminator are left over from longer texts and don't count.
        return std::strncmp(static_cast<const char*>(a), static_cast<const char*>(b), field.size) ==
               0;
    }
    return std::memcmp(a, b, field.memberSize) == 0;
}

std::int64_t GetRecordNumber(const OVDataDict& field, const void* record) {
    const void* place = field.In(record);
    if (field.kind == OVDataDict::element) {
        return static_cast<const CAbstractEdListElement*>(place)->GetRecNum();
    }
    switch (field.GetMemberSize()) {
        // One byte is read without a sign and the larger sizes with one: the byte FF is 255, but
        // FF FF is -1.
        case 1:
            return Read<std::uint8_t>(place);
        case 2:
            return Read<std::int16_t>(place);
        case 4:
            return Read<std::int32_t>(place);
        default:
            return Read<std::int64_t>(place);
    }
}

void SetRecordNumber(const OVDataDict& field, void* record, std::int64_t number) {
    if (field.kind == OVDataDict::element) {
        static_cast<CAbstractEdListElement*>(field.In(record))->SetRecNum(static_cast<int>(number));
    } else {
        number = field.Fit(number);
        // Takes the first bytes of the number, which are its low ones only on a little-endian
        // machine: 300 in two bytes is 2C 01.
        std::memcpy(field.In(record), &number, field.GetMemberSize());
    }
}

// Beyond the plain part this only tells the elements their owner; Clear is what empties the other
// fields.
void DataListInfo::Init(void* record, FeatureType owner) const {
    m_clearPlainPart(record);
    for (const OVDataDict& field : *this) {
        if (field.kind == OVDataDict::element) {
            static_cast<CAbstractEdListElement*>(field.In(record))->EmbedIn(owner);
        }
    }
}

std::vector<unsigned char> DataListInfo::GetNewPlainPart() const {
    // The bytes start as zeros and stay so if the layout has no function to clear them.
    std::vector<unsigned char> bytes(m_plainSize);
    if (m_clearPlainPart) m_clearPlainPart(bytes.data());
    return bytes;
}

void DataListInfo::Clear(void* record) const {
    m_clearPlainPart(record);
    for (const OVDataDict& field : *this) {
        // The call above has cleared these. With a plain part of 40 bytes, a field at 16 is
        // skipped and one at 40 is cleared here.
        if (field.offset < m_plainSize) continue;
        if (field.operations) {
            field.operations->clear(field.In(record));
        } else if (field.IsAmount()) {
            *static_cast<BalType*>(field.In(record)) = BalType();
        } else {
            std::memset(field.In(record), 0, field.memberSize);
        }
    }
}

void DataListInfo::Copy(void* to, const void* from, FieldGroups groups) const {
    if (!Util::Ops::Verify(to && from, "(toThis != 0 && fromThis !=0)") || to == from) return;
    for (const OVDataDict& field : *this) {
        // Without the colons the name would find this method instead of the function for a single
        // field.
        if (field.group & groups) ::Copy(field, to, from);
    }
}

bool DataListInfo::TakeOver(void* record, void* before, const void* newest) const {
    return ::TakeOver({m_begin, m_end}, {record, before, newest});
}

bool HaveRivalRows(const DataListInfo& layout, const void* record, const void* before,
                   const void* newest) {
    // Nothing is written through these pointers; Versions has them without const for the sake of
    // TakeOver.
    return HaveRivalRows({layout.begin(), layout.end()},
                         {const_cast<void*>(record), const_cast<void*>(before), newest});
}

bool HaveDifferentFields(const DataListInfo& layout, const void* a, const void* b,
                         FieldGroups groups) {
    return std::ranges::any_of(layout, [&](const OVDataDict& field) {
        return field.group & groups && IsContent(field) && !AreEqual(field, a, b);
    });
}

// Takes over all the internal fields that changed in the store, or none. A field that was changed
// here as well makes it fail, even if both changes are the same.
bool TakeOverInternalFields(const DataListInfo& layout, void* record, void* before,
                            const void* newest) {
    const auto isOvertaken = [&](const OVDataDict& field) {
        return field.group & internalFields && IsContent(field) && !AreEqual(field, before, newest);
    };
    // A loop of its own, so that a clash in the last field is found before the first one is
    // copied.
    for (const OVDataDict& field : layout) {
        if (isOvertaken(field) && !AreEqual(field, record, before)) return false;
    }
    for (const OVDataDict& field : layout) {
        if (!isOvertaken(field)) continue;
        Copy(field, record, newest);
        Copy(field, before, newest);
    }
    return true;
}

// Unlike above, a field changed here keeps its value without stopping the others, and the version
// before stays as it is.
void PutBackInternalFields(const DataListInfo& layout, void* record, const void* before,
                           const void* newest) {
    for (const OVDataDict& field : layout) {
        if (!(field.group & internalFields) || !IsContent(field)) continue;
        if (AreEqual(field, record, before)) Copy(field, record, newest);
    }
}

bool DataListInfo::AreEqual(const void* a, const void* b) const {
    return ::AreEqual({m_begin, m_end}, a, b);
}

void DataListInfo::ForEachReference(
    void* record, const std::function<void(const OVDataDict&, void*)>& visit) const {
    ::ForEachReference({m_begin, m_end}, record, visit);
}

// The visitor takes a const pointer, so it can't write through the one that lost its const here.
void DataListInfo::ForEachReference(
    const void* record, const std::function<void(const OVDataDict&, const void*)>& visit) const {
    ::ForEachReference({m_begin, m_end}, const_cast<void*>(record), visit);
}
