// Memorized transactions: templates that a business enters again and again. The transaction itself
// lies among the others (see platform/entrymill/transactions.h); the element gives it a name. This
// is what a merge of accounts asks of it; it has no schedule and no edit form yet.
#pragma once

#include "frame/empty_list.h"
#include "frame/registry.h"
#include "platform/basekit/status.h"

DECLARE_ELEMENT_CLASS(CAccnt);

struct MTransType {
    char name[32] = {};
    std::int16_t delCount = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved[3] = {};
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t sourceAccnt = 0;  // a record number
    std::int32_t transactionCount = 0;
};

struct MTransRow {
    EdListItemHdrTag header;
    char name[32];
    std::int32_t sourceAccnt;
    std::int32_t reserved;
};
static_assert(sizeof(MTransRow) <= 112);

class CMTrans : public WindowlessElement<CMTrans, MTransType, MTransRow, GetMTransListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    static constexpr char holderCheck[] = "m_pMTrans != 0";

    // The account of the transaction's first line.
    LIST_REFERENCE(SourceAccnt, CAccnt, sourceAccnt, SourceAccntBinder, AnyValue);
};

// Let an element that is merged into another one give its place in the headers, or in the lines, of
// all memorized transactions to it: as its UpdateItemInMaster and UpdateItemInTarg do it. All of
// them change, or none and the status has failed.
Util::Status MTransUpdateItemInMasters(CAbstractEdListElement& merged,
                                       CAbstractEdListElement& into);
Util::Status MTransUpdateItemInTargs(CAbstractEdListElement& merged, CAbstractEdListElement& into);

inline constexpr ListOrder MTransViewCompare = CompareByName;
inline constexpr ListOrder MTransCompare = CompareByName;
inline constexpr ListOrder QualifiedMTransCompare = CompareByName;
ListProcedure MTransProc;

extern template class RefCountedRecord<MTransType>;
extern template class ListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;
extern template class WindowlessElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;
