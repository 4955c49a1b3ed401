// Customer messages: short texts that invoices and other sales forms print for the customer. The
// name of a message is its text.
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"

struct MemoFields {
    char name[102] = {};
    std::int16_t delCount = 0;
    std::int32_t timeStamp = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
};

struct MemoType : MemoFields {
    using Plain = MemoFields;
    CAttributeContainer attributes;
};
static_assert(sizeof(MemoType) == 204 && offsetof(MemoType, attributes) == 120);

struct MemoRow {
    EdListItemHdrTag header;
    char name[102];
};
static_assert(sizeof(MemoRow) == 136);

// The objects of the edit form.
namespace MemoForm {
enum Object : short {
    messageField = 1691,
    inactiveBox = 1692,
};
}

class CMemo : public SmallListElement<CMemo, MemoType, MemoRow, GetMemoListPtr> {
  public:
    using SmallListElement::SmallListElement;

    static const SmallListInfo info;
    static constexpr bool announcesFormFirst = true;
    static const DataListInfo oldLayout;
    static constexpr int updateVersion = 226;
    static constexpr int attributesOf = 64;
    static const NamedIn<MasterType> inMaster;
    static constexpr char holderCheck[] = "m_pMemo != 0";
    static ElfListSubformHandler* NewSearchHandler();

    bool InUse(unsigned char showMessages) override;
    void OnValidateFieldFailed(short object, FormObjTag* field, ResultCode result,
                               FormWinTag* form) override;
};

inline constexpr ListOrder MemoCompare = CompareByName;
ListProcedure MemoProc;

using RefCountedMemoType = RefCountedRecord<MemoType>;
extern template class RefCountedRecord<MemoType>;
extern template class ListElement<CMemo, MemoType, MemoRow, GetMemoListPtr>;
extern template class SmallListElement<CMemo, MemoType, MemoRow, GetMemoListPtr>;
