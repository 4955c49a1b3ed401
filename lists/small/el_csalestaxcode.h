// Sales tax codes: short marks such as "Tax" and "Non" that make customers, items and the lines of
// transactions taxable or not.
#pragma once

#include <tuple>

#include "frame/registry.h"
#include "frame/small_list.h"

namespace OvEnumerations {
enum SalesTaxCodeTypeType : std::int32_t { TAXCODE_NONTAXABLE = 0, TAXCODE_TAXABLE = 1 };
}  // namespace OvEnumerations

struct SalesTaxCodeType {
    void* unused = nullptr;
    char name[5] = {};
    char description[32] = {};
    std::uint8_t taxable = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved = 0;
    std::int16_t delCount = 0;
    std::int32_t reservedToo = 0;
    std::int64_t timeStamp = 0;
    std::int64_t modTimeStamp = 0;
    std::int64_t transactionCount = 0;
    // Record numbers, in the places of pointers.
    alignas(8) std::int32_t salesTaxItem = 0;
    alignas(8) std::int32_t purchaseTaxItem = 0;

    static constexpr std::tuple elements{&SalesTaxCodeType::salesTaxItem,
                                         &SalesTaxCodeType::purchaseTaxItem};
};
static_assert(sizeof(SalesTaxCodeType) == 96 && offsetof(SalesTaxCodeType, timeStamp) == 56);

struct SalesTaxCodeRow {
    EdListItemHdrTag header;
    char name[5];
    char description[32];
    std::uint8_t taxable;
    std::uint8_t reserved[2];
    std::int32_t salesTaxItem;
    std::int32_t purchaseTaxItem;
};
static_assert(sizeof(SalesTaxCodeRow) == 80 && offsetof(SalesTaxCodeRow, taxable) == 69);

class CSalesTaxCode : public SmallListElement<CSalesTaxCode, SalesTaxCodeType, SalesTaxCodeRow,
                                              GetSalesTaxCodeListPtr, 4> {
  public:
    using SmallListElement::SmallListElement;

    enum View : short { allCodes = 0, nonTaxableCodes = 1, taxableCodes = 2 };

    static const SmallListInfo info;
    static constexpr int updateVersion = 0;
    static constexpr bool mendsOldRecords = false;
    static constexpr char holderCheck[] = "m_pSalesTaxCode != 0";
    static ElfListSubformHandler* NewSearchHandler() {
        return new ListSearchSubformHandler(47, 30350);
    }

    LIST_FIELD(IsTaxable, taxable, 0) { return Result::ok; }
    LIST_TEXT(Desc, description, 1) { return Result::ok; }
    auto* IsTaxableBinder() { return MakeIsTaxableBinder(); }
    auto* TaxCodeDescBinder() { return MakeDescBinder(); }

    const char* GetCode(char* buffer) const { return GetName(buffer); }
    ResultCode SetCode(const char* code) { return SetName(code, CBFunctor0()); }
    ResultCode ValidateName(const char*) override { return Result::ok; }

    OvEnumerations::SalesTaxCodeTypeType GetType() const {
        return GetIsTaxable() ? OvEnumerations::TAXCODE_TAXABLE
                              : OvEnumerations::TAXCODE_NONTAXABLE;
    }
    ResultCode SetType(OvEnumerations::SalesTaxCodeTypeType type) {
        return SetIsTaxable(type == OvEnumerations::TAXCODE_TAXABLE, CBFunctor0());
    }
    short GetAbstractType() const override { return static_cast<short>(GetType()); }
    ResultCode SetAbstractType(short type) override {
        return SetType(static_cast<OvEnumerations::SalesTaxCodeTypeType>(type));
    }
    short GetView() const override { return GetIsTaxable() ? taxableCodes : nonTaxableCodes; }
    void GetDescName(EdlistShowNameTag show, char* buffer) const override;
    bool IsOkDuplicate() override { return false; }

  protected:
    std::string GetDumpOfFields() const override;
};
