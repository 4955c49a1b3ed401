// Price levels: rules by which a customer pays other prices than everybody else. This is what the
// currencies ask of them; a price level has no prices and no edit form yet.
#pragma once

#include "frame/empty_list.h"
#include "frame/registry.h"

DECLARE_ELEMENT_CLASS(CCurrency);

namespace OvEnumerations {
enum PriceLevelTypeType : std::int32_t { PRICELEVEL_FIXED = 0, PRICELEVEL_PER_ITEM = 1 };
}  // namespace OvEnumerations

struct PriceLevelType {
    char name[32] = {};
    OvEnumerations::PriceLevelTypeType type = OvEnumerations::PRICELEVEL_FIXED;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved = 0;
    std::int16_t delCount = 0;
    std::uint8_t reservedToo[2] = {};
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t currency = 0;  // a record number
    std::int32_t transactionCount = 0;
};

struct PriceLevelRow {
    EdListItemHdrTag header;
    char name[32];
    std::int32_t type;
    std::int32_t currency;
};
static_assert(sizeof(PriceLevelRow) <= 112);

class CPriceLevel
    : public WindowlessElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    static constexpr char holderCheck[] = "m_pPriceLevel != 0";

    LIST_FIELD(Type, type, TypeBinder, AnyValue);
    LIST_REFERENCE(Currency, CCurrency, currency, CurrencyBinder, AnyValue);
    int GetCurrencyId() const { return ReadRecNum(placeOfCurrency); }
};

inline constexpr ListOrder PriceLevelCompare = CompareByName;
inline constexpr ListOrder PriceLevelNameCompare = CompareByName;
ListProcedure PriceLevelProc;

extern template class RefCountedRecord<PriceLevelType>;
extern template class ListElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr>;
extern template class WindowlessElement<CPriceLevel, PriceLevelType, PriceLevelRow,
                                        GetPriceLevelListPtr>;
