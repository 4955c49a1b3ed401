// Payment terms: when an invoice or a bill falls due, and until when paying it early earns a
// discount. Standard terms count days from the transaction; date-driven ones name days of the
// month.
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"
#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"

enum TermsTypeType : std::int32_t { TERMS_STANDARD = 0, TERMS_DATE_DRIVEN = 1 };

struct TermType {
    char name[32] = {};
    TermsTypeType termsType = TERMS_STANDARD;
    std::int16_t stdDueDays = 0;
    std::int16_t stdDiscDays = 0;
    std::int16_t dayOfMonthDue = 1;
    std::int16_t dateMinDays = 0;
    std::int16_t discDayOfMonth = 1;
    std::int16_t delCount = 0;
    std::int32_t timeStamp = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    BalType discPerc;
    std::uint8_t reservedToo = 0;
    CAttributeContainer attributes;
};
static_assert(sizeof(TermType) == 156 && offsetof(TermType, attributes) == 74);

struct TermRow {
    EdListItemHdrTag header;
    char name[32];
    std::int16_t termsType;
    std::int16_t stdDueDays;
    std::int16_t stdDiscDays;
    std::int16_t dayOfMonthDue;
    std::int16_t dateMinDays;
    std::int16_t discDayOfMonth;
    BalType discPerc;
};
static_assert(sizeof(TermRow) == 88 && offsetof(TermRow, discPerc) == 76);

class CTerm : public SmallListElement<CTerm, TermType, TermRow, GetTermListPtr, 7> {
  public:
    using SmallListElement::SmallListElement;

    static const SmallListInfo info;
    static constexpr int updateVersion = 226;
    static constexpr int attributesOf = 0x1000;
    static constexpr NamedIn<MasterType> inMaster{&MasterType::GetTerms, &MasterType::SetTerms};
    static constexpr char holderCheck[] = "m_pTerm != 0";
    static const DataListInfo& GetOldLayout(int version);
    static ElfListSubformHandler* NewSearchHandler();
};
