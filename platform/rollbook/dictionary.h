// The field dictionary: what fields the records of a list have, for everything that shows, filters
// or exports them without knowing the list. Each list registers a component that declares them in
// a table, and hands out those that it has to compute:
//
//     return Declare({
//         {.field = 4, .type = dictText, .at = DICT_MEMBER(code), .width = 16, .label = 195},
//         {.field = 6, .type = dictRate, .at = computed, .label = "Rate"},
//     });
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/rollbook/list.h"
#include "platform/rollbook/row_text.h"

class Bucket;
struct BalType;
struct PickListTag;

enum DictDataTypeType : std::int16_t {
    dictByte = 1,
    dictShort = 2,
    dictLong = 3,
    dictText = 4,
    dictAmount = 5,
    dictDate = 6,
    dictBit = 7,
    dictElement = 8,
    dictRate = 10,
    dictCurrency = 11,
};
enum DictDataSourceType : std::int16_t {
    dictRowAndRecord = 1,
    dictRecordOnly = 2,
    dictComputed = 3,
    dictItself = 4,   // in a list with levels, the element that this one is part of
    dictRowText = 5,  // beside the row, see row_text.h
};
enum DictDataPresentType : std::int16_t {
    presentUsual = 0,  // bits as a mark, elements by name, all else as it is
    presentAsItIs = 2,
    presentNamedValue = 4,
    presentChoice = 5,
    presentElement = 6,
    presentMark = 7,
    presentRate = 9,
};

// How a value is asked for. Without flags and format it comes as a text for people.
enum DictValueFlag : long {
    dictRawAmount = 0x10,
    dictRawDate = 0x20,
    dictRawNumber = 0x800,
    dictRecordNumber = 0x8000,
};
enum DictDefFormatType : std::int32_t { formatUsual = 0, formatMark = 3, formatRaw = 4 };

// Where the value of a field comes from.
struct DictPlace {
    DictDataSourceType source = dictComputed;
    std::size_t row = 0, rowSize = 0;
    std::size_t record = 0, recordSize = 0;
    std::uint32_t rowMask = 0xFFFF;  // of a bit field
    bool isElement = false;          // the record holds an element, not its number

    template <class InRecord>
    static constexpr DictPlace OfRecord(std::size_t record) {
        return {.source = dictRecordOnly,
                .record = record,
                .recordSize = sizeof(InRecord),
                .isElement = std::is_polymorphic_v<InRecord>};
    }
    // The row holds the value too.
    template <class InRow>
    constexpr DictPlace AndRow(std::size_t offset, std::uint32_t mask = 0xFFFF) const {
        DictPlace place = *this;
        place.source = isRowText<std::remove_extent_t<InRow>> ? dictRowText : dictRowAndRecord;
        place.row = offset;
        place.rowSize = sizeof(InRow);
        place.rowMask = mask;
        return place;
    }
    // Of an array: the place of one of its entries.
    constexpr DictPlace Entry(std::size_t index, std::size_t count) const {
        DictPlace place = *this;
        place.rowSize /= count;
        place.recordSize /= count;
        place.row += index * place.rowSize;
        place.record += index * place.recordSize;
        return place;
    }
    // It is stored here, but the component decides what is handed out.
    constexpr DictPlace Computed() const {
        DictPlace place = *this;
        place.source = dictComputed;
        return place;
    }
};
// A member of the record, of the row, or of both, where `Record` and `Row` name their types.
#define DICT_RECORD(member) DictPlace::OfRecord<decltype(Record::member)>(offsetof(Record, member))
#define DICT_ROW(member) DictPlace().AndRow<decltype(Row::member)>(offsetof(Row, member))
#define DICT_MEMBER(member) \
    DICT_RECORD(member).template AndRow<decltype(Row::member)>(offsetof(Row, member))

// An entry of the labels that the component's module has, or of another of its string lists, or a
// text.
struct DictLabel {
    constexpr DictLabel() = default;
    constexpr DictLabel(int number) : entry(number) {}
    constexpr DictLabel(int stringList, int number) : list(stringList), entry(number) {}
    constexpr DictLabel(const char* literal) : text(literal) {}

    int list = 14351;
    int entry = 0;
    const char* text = "";
};

struct DictEntryTag {
    short field;
    DictDataTypeType type;
    DictPlace at;
    short width = 0;  // the longest text; without one, the size of the type
    DictDataPresentType presentation = presentUsual;
    short dictionary = 0;  // of the list that an element field refers to
    short pickList = 0;    // texts of the values
    short component = 0;
    short usage = 14;
    DictLabel label = {};
    DictLabel secondLabel = {};
    // Adds to the label what depends on the company, each time that it is asked for.
    void (*completeLabel)(char* label, std::size_t size) = nullptr;
    bool isTime = false;    // a long that counts seconds
    bool isCached = false;  // it is costly, and worth keeping for whoever asks often
    // Of a field that follows what the company has defined. The name goes before the label.
    std::string fieldName = {};
    bool isNotInUse = false;
};

class CElComponent {
  public:
    // The type of the component that has the custom fields of a dictionary.
    static constexpr int customFields = 4;

    // `labels` is the module that holds labels and pick lists, `number` the component's in older
    // files.
    CElComponent(int dictId, int componentType, int number, HINSTANCE labels, EdListTag* list,
                 unsigned short usage);
    CElComponent(const CElComponent&) = delete;
    CElComponent& operator=(const CElComponent&) = delete;

    virtual ~CElComponent() = default;
    virtual void* GetCompDataFromElement(CAbstractEdListElement*) { return nullptr; }
    virtual void* GetCompDataFromBase(void* record) { return record; }
    virtual int GetFormat(short field) { return 0; }
    // The values among which a person chooses; null for a field that has none.
    virtual std::unique_ptr<PickListTag> GetPickList(short field);
    // Appends the field's value as flags and format ask for it. Lists answer here for the fields
    // that they compute, from `record` where the caller has one in hand.
    virtual void GetString(short field, long flags, DictDefFormatType format, const void* record,
                           int recNum, Bucket* bucket);
    virtual void GetString(short field, long flags, DictDefFormatType format, int recNum,
                           Bucket* bucket);
    // Declares the fields; false as soon as one is refused.
    virtual bool InitEntries() = 0;
    // Declares the custom fields, of which so many can be in use.
    virtual bool InitCustomFieldsComponent(short) { return true; }
    virtual bool FieldIsUsedRuntime(short field, short context) { return true; }
    // Where a reader may hang what it keeps of a record's cached fields, which is good while the
    // record has that `modTime`. Null when the list's rows have no such place.
    virtual void** GetDictionaryCacheForElement(int recNum, long* modTime) { return nullptr; }
    // Marks the field; false when there is none.
    virtual bool FieldShouldBeCached(short field);
    virtual bool IWantToBulkLoadMyDictionaryCache() { return false; }
    virtual bool RecordNeedsToBeCached_Parallel(int recNum) { return false; }
    virtual void CacheRecord(int recNum) {}
    // The view of the list whose elements it describes, where the views differ in their fields.
    virtual short GetView() const { return 0; }

    // The value of any field: what the list answers, else what is stored. Empty without one.
    Bucket GetValue(short field, int recNum, long flags = 0,
                    DictDefFormatType format = formatUsual);
    std::string GetText(short field, int recNum, DictDefFormatType format = formatUsual);
    // The whole number that is stored for the field; 0 for a field of another kind.
    int GetNumber(short field, int recNum) const;
    virtual std::string GetLabel(short field) const;
    std::string GetSecondLabel(short field) const;

    int GetDictId() const { return m_dictId; }
    int GetComponentType() const { return m_componentType; }
    const EdListTag* GetList() const { return m_list; }
    // Null when there is no such field.
    const DictEntryTag* Find(short field) const;
    DictEntryTag* Find(short field) {
        return const_cast<DictEntryTag*>(std::as_const(*this).Find(field));
    }
    short GetNumberInFiles() const { return m_number; }
    const std::vector<DictEntryTag>& GetEntries() const { return m_entries; }

  protected:
    static constexpr DictPlace computed{.source = dictComputed}, itself{.source = dictItself};

    bool Declare(std::initializer_list<DictEntryTag> entries);
    // A field number can be declared once, and a bit field needs at least one bit.
    bool InitEntry(DictEntryTag entry);
    bool InitBitFieldEntry(const DictEntryTag& entry);

    // For lists whose rows end with room for a pointer.
    void** GetCacheAtEndOfRow(int recNum, long* modTime) const;

    // Raw or as a text, as it was asked for.
    static void AppendElement(EdListTag* list, std::int32_t recNum, long flags,
                              DictDefFormatType format, Bucket* bucket);
    static void Append(const BalType& amount, long flags, DictDefFormatType format, Bucket* bucket);
    static void Append(DateType32 date, long flags, DictDefFormatType format, Bucket* bucket);
    static void Append(float rate, long flags, DictDefFormatType format, Bucket* bucket);

    EdListTag* const m_list;

  private:
    class StoredValue;

    void AppendNumber(const DictEntryTag& entry, std::int32_t number, long flags,
                      DictDefFormatType format, Bucket* bucket) const;
    // The module that has the pick list; null when none does.
    HINSTANCE FindPickList(short id) const;
    std::string ReadLabel(const DictLabel& label) const;

    const int m_dictId;
    const int m_componentType;
    const short m_number;
    const HINSTANCE m_labels;
    std::vector<DictEntryTag> m_entries;
};

bool ComponentIsRegistered(int dictId, int componentType);
// Takes the component over and lets it declare its fields. False, and the component is gone, when
// one of them is refused.
bool ElDictRegisterComponent(CElComponent* component);
CElComponent* ElDictGetComponent(int dictId, int componentType);
// The component that describes the list's own fields, in that view if it has one of its own; null
// when there is none.
CElComponent* ElDictGetComponent(const EdListTag* list, short view = 0);
// Files up to version 92 kept a copy of the components.
void ElDictRemoveComponentFromDisk(int dictId, int componentType, int number);
