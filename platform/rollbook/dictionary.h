// The field dictionary: what fields the records of a list have, for everything that shows, filters
// or exports them without knowing the list. Each list registers a component that declares them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/basekit/tstring.h"
#include "platform/rollbook/list.h"

enum DictDataTypeType : std::int16_t {
    dictByte = 1,
    dictShort = 2,
    dictLong = 3,  // those in the row's header are times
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
    dictItself = 4,
    dictRowText = 5,  // beside the row, see row_text.h
};
using DictDataPresentType = std::int16_t;

struct DictEntryTag {
    short field;
    DictDataTypeType type;
    DictDataSourceType source;
    short row;             // place in the list cache's row
    std::uint64_t record;  // place in the record
    short width;
    DictDataPresentType presentation;
    std::uint32_t rowMask;  // of a bit field
    short dictionary;       // of the list that an element field refers to
    short pickList;         // texts of the values
    short component;
    short usage;
    std::string label;
};

class CElComponent {
  public:
    // `labels` is the module that holds the pick lists, `number` the component's in older files.
    CElComponent(int dictId, int componentType, int number, HINSTANCE labels, EdListTag* list,
                 unsigned short usage);
    CElComponent(const CElComponent&) = delete;
    CElComponent& operator=(const CElComponent&) = delete;

    virtual ~CElComponent() = default;
    virtual void* GetCompDataFromElement(CAbstractEdListElement*) { return nullptr; }
    virtual void* GetCompDataFromBase(void* record) { return record; }
    virtual int GetFormat(short field) { return 0; }
    virtual short GetPickList(short field);
    // The field's value as a person reads it. Fields that are computed from more than a row are
    // answered by the lists that declare them.
    virtual bool GetString(short field, long flags, int format, const void* record, int recNum,
                           Util::TString& text);
    virtual bool GetString(short field, long flags, int format, int recNum, Util::TString& text);
    // Declares the fields; false as soon as one is refused.
    virtual bool InitEntries() = 0;
    virtual void InitCustomFieldsComponent(short) {}
    virtual bool FieldIsUsedRuntime(short field, short context) { return true; }
    virtual bool GetDictionaryCacheForElement(int recNum, long* cache) { return false; }
    virtual bool FieldShouldBeCached(short field) { return false; }
    virtual bool IWantToBulkLoadMyDictionaryCache() { return false; }
    virtual bool RecordNeedsToBeCached_Parallel(int recNum) { return false; }
    virtual void CacheRecord(int recNum) {}

    // The number that the row holds for the field; 0 for a field of another kind.
    int GetNumber(short field, int recNum) const;

    int GetDictId() const { return m_dictId; }
    int GetComponentType() const { return m_componentType; }
    const EdListTag* GetList() const { return m_list; }
    // Null when there is no such field.
    const DictEntryTag* Find(short field) const;
    const std::vector<DictEntryTag>& GetEntries() const { return m_entries; }

  protected:
    // A field number can be declared once.
    bool InitEntry(short field, DictDataTypeType type, DictDataSourceType source, short row,
                   std::uint64_t record, short width, DictDataPresentType presentation,
                   short dictionary, short pickList, short component, short usage,
                   const char* label, const char* secondLabel);
    // The row holds the bits of `rowMask`; the record a byte, whose bits `recordMask` tells.
    bool InitBitFieldEntry(short field, DictDataTypeType type, DictDataSourceType source, short row,
                           std::uint64_t record, short rowWidth, short recordWidth,
                           DictDataPresentType presentation, std::uint32_t rowMask,
                           std::uint32_t recordMask, short dictionary, short pickList,
                           short component, short usage, const char* label,
                           const char* secondLabel);

    EdListTag* const m_list;

  private:
    // False when neither row nor record has the text.
    bool FindText(const DictEntryTag& entry, int recNum, Util::TString& text) const;

    const int m_dictId;
    const int m_componentType;
    const HINSTANCE m_labels;
    std::vector<DictEntryTag> m_entries;
};

bool ComponentIsRegistered(int dictId, int componentType);
// Takes the component over and lets it declare its fields. False, and the component is gone, when
// one of them is refused.
bool ElDictRegisterComponent(CElComponent* component);
CElComponent* ElDictGetComponent(int dictId, int componentType);
// The component that describes the list's own fields; null when there is none.
CElComponent* ElDictGetComponent(const EdListTag* list);
// Files up to version 92 kept a copy of the components.
void ElDictRemoveComponentFromDisk(int dictId, int componentType, int number);
