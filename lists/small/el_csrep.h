// Sales reps: initials that stand for a vendor, an employee or another name. Customers and
// transactions have a sales rep.
#pragma once

#include <tuple>

#include "frame/registry.h"
#include "frame/small_list.h"

struct SalesRepType {
    char name[6] = {};  // the initials
    std::uint8_t deleted = 0;
    std::uint8_t reserved = 0;
    std::int16_t delCount = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    std::int32_t associatedName = 0;  // a record number
    CAttributeContainer attributes;

    static constexpr std::tuple elements{&SalesRepType::associatedName};
};
static_assert(offsetof(SalesRepType, transactionCount) == 20 &&
              offsetof(SalesRepType, associatedName) == 24);

struct SalesRepRow {
    EdListItemHdrTag header;
    char name[8];
    std::int32_t associatedName;
    std::int32_t reserved;
};
static_assert(sizeof(SalesRepRow) == 48);

class CSalesRep
    : public SmallListElement<CSalesRep, SalesRepType, SalesRepRow, GetSalesRepListPtr, 1> {
  public:
    using SmallListElement::SmallListElement;

    static const SmallListInfo info;
    static constexpr int updateVersion = 226;
    static constexpr int attributesOf = 512;
    static constexpr bool mendsOldRecords = false;
    static constexpr NamedIn<MasterType> inMaster{&MasterType::GetRepName, &MasterType::SetRepName};
    static constexpr char holderCheck[] = "m_pSalesRep != 0";
    static ElfListSubformHandler* NewSearchHandler() {
        return new ListSearchSubformHandler(43, 30350);
    }

    const char* GetInitials(char* buffer) const { return GetName(buffer); }
    ResultCode SetInitials(const char* initials) { return SetName(initials, CBFunctor0()); }
};
