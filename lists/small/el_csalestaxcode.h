// Sales tax codes: short marks such as "Tax" and "Non" that make customers, items and the lines of
// transactions taxable or not.
#pragma once

#include <tuple>

#include "frame/registry.h"
#include "frame/small_list.h"

DECLARE_ELEMENT_CLASS(CItem);

namespace OvEnumerations {
enum SalesTaxCodeTypeType : std::int32_t { TAXCODE_NONTAXABLE = 0, TAXCODE_TAXABLE = 1 };
}  // namespace OvEnumerations

struct SalesTaxCodeType {
    SalesTaxCodeType() = default;
    explicit SalesTaxCodeType(FeatureType) {}
    void Clear() { *this = SalesTaxCodeType(); }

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

namespace TaxCodeResult {
inline constexpr std::int32_t defaultInactive = static_cast<std::int32_t>(0x80040B40);
inline constexpr std::int32_t otherKind = static_cast<std::int32_t>(0x80040B41);
inline constexpr std::int32_t defaultToInactive = static_cast<std::int32_t>(0x80040B42);
inline constexpr std::int32_t itemOfNonTaxable = static_cast<std::int32_t>(0x80040B47);
inline constexpr std::int32_t noItem = static_cast<std::int32_t>(0x80040B48);
inline constexpr std::int32_t inUse = static_cast<std::int32_t>(0x80040811);
inline constexpr std::int32_t cannotMerge = static_cast<std::int32_t>(0x80040C1B);
}  // namespace TaxCodeResult

// The message that the code is one of the company's defaults, which also stands among the refusals.
inline constexpr int isDefaultTaxCode = 1379;

// The objects of the edit form.
namespace TaxCodeForm {
enum Object : short {
    codeField = 2101,
    descriptionField = 2102,
    taxable = 2103,
    nonTaxable = 2104,
    inactiveBox = 2105,
    taxHeading = 2106,
    salesTaxLabel = 2107,
    salesTaxItem = 2108,
    purchaseTaxLabel = 2109,
    purchaseTaxItem = 2110,
};
}

class CSalesTaxCode : public SmallListElement<CSalesTaxCode, SalesTaxCodeType, SalesTaxCodeRow,
                                              GetSalesTaxCodeListPtr> {
  public:
    using SmallListElement::SmallListElement;

    enum View : short { allCodes = 0, nonTaxableCodes = 1, taxableCodes = 2 };

    static const SmallListInfo info;
    static constexpr bool announcesFormFirst = true;
    static constexpr int updateVersion = 0;
    static constexpr bool mendsOldRecords = false;
    static const NamedIn<MasterType> inMaster;
    static const NamedIn<TargType> inTarg;
    static constexpr char holderCheck[] = "m_pSalesTaxCode != 0";
    static ElfListSubformHandler* NewSearchHandler() {
        return new ListSearchSubformHandler(SearchField::salesTaxCodes);
    }

    const char* GetCode(char* buffer) const { return GetName(buffer); }
    ResultCode SetCode(const char* code) { return SetName(code, CBFunctor0()); }
    LIST_FIELD(Desc, description, TaxCodeDescBinder, AnyValue);
    LISTENERS_ALSO_NAMED(Desc, Description);
    LIST_FIELD(IsTaxable, taxable, IsTaxableBinder, AnyValue);

    // What the code taxes sales and purchases with, under the extended tax model.
    LIST_REFERENCE(SalesTaxItem, CItem, salesTaxItem, SalesTaxItemBinder, CheckSalesTaxItem);
    LIST_REFERENCE(PurchaseTaxItem, CItem, purchaseTaxItem, PurchaseTaxItemBinder,
                   CheckPurchaseTaxItem);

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
    void SetTypeFromView(short view) override { SetIsTaxable(view == taxableCodes, CBFunctor0()); }
    void GetDescName(EdlistShowNameTag show, char* buffer) const override;

    // Whether the company's preferences name it: such a code is always in use, and active.
    bool IsDefault() const;
    ResultCode ValidateIsHidden(unsigned char hidden) override;
    bool InUse(unsigned char showMessages) override;
    void InitRebuildRecord() override;
    ResultCode SetDataBeforeValidate() override;
    ResultCode Validate(FormWinTag* form, void* data) override;
    CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) const override;
    bool IsOkDuplicate() override { return false; }

    std::vector<FormBinding> GetBindings() override;
    ResultCode FieldDataChanged(FormWinTag* form, short field) override;
    // The fields of the edit form that only a taxable code uses.
    static constexpr short taxInformation[] = {
        TaxCodeForm::taxHeading, TaxCodeForm::salesTaxLabel, TaxCodeForm::salesTaxItem,
        TaxCodeForm::purchaseTaxLabel, TaxCodeForm::purchaseTaxItem};
    void EnableTaxInformation(FormWinTag* form) const;

  protected:
    void DumpFields(ElementDump& dump) const override;

  private:
    ResultCode CheckSalesTaxItem(const CItem& item) const;
    ResultCode CheckPurchaseTaxItem(const CItem& item) const;
    ResultCode CheckTaxItem(const CItem& item, bool forPurchases) const;
    // Becomes one with another code, whose name a person has given to this one.
    ResultCode MergeWithNamesake(CSalesTaxCode& other, void* data);
};

// Gives a new company its codes "Tax" and "Non". False when there are codes already.
bool CreateDefaultSalesTaxCodes();

inline constexpr ListOrder SalesTaxCodeViewCompare = CompareByName;
inline constexpr ListOrder SalesTaxCodeCompare = CompareByName;
ListProcedure SalesTaxCodeProc;

using RefCountedSalesTaxCodeType = RefCountedRecord<SalesTaxCodeType>;
extern template class RefCountedRecord<SalesTaxCodeType>;
extern template class ListElement<CSalesTaxCode, SalesTaxCodeType, SalesTaxCodeRow,
                                  GetSalesTaxCodeListPtr>;
extern template class SmallListElement<CSalesTaxCode, SalesTaxCodeType, SalesTaxCodeRow,
                                       GetSalesTaxCodeListPtr>;
