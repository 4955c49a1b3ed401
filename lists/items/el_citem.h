// Items: what a business buys and sells, and the lines that a sales form needs besides, such as
// discounts and sales taxes. This is what the other lists and the transactions ask of an item; an
// item has no edit form yet.
#pragma once

#include <map>

#include "frame/empty_list.h"
#include "frame/registry.h"
#include "platform/basekit/baltype.h"

DECLARE_ELEMENT_CLASS(CAccnt);
DECLARE_ELEMENT_CLASS(CClass);
DECLARE_ELEMENT_CLASS(CName);
DECLARE_ELEMENT_CLASS(CPayMeth);
DECLARE_ELEMENT_CLASS(CSalesTaxCode);

namespace OvEnumerations {
enum ItemTypeType : std::int32_t {
    ITEM_SERVICE = 0,
    ITEM_INVENTORY = 1,
    ITEM_ASSEMBLY = 2,
    ITEM_NON_INVENTORY = 3,
    ITEM_FIXED_ASSET = 4,
    ITEM_OTHER_CHARGE = 5,
    ITEM_SUBTOTAL = 6,
    ITEM_GROUP = 7,
    ITEM_DISCOUNT = 8,
    ITEM_PAYMENT = 9,
    ITEM_SALES_TAX = 10,
    ITEM_SALES_TAX_GROUP = 11,
};
}  // namespace OvEnumerations

struct ItemFields {
    char name[32] = {};
    char longDesc[4096] = {};
    std::int16_t delCount = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t isGroup = 0;
    std::uint8_t isPassedThru = 0;
    std::uint8_t isUsedOnPurchTrans = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    OvEnumerations::ItemTypeType type = OvEnumerations::ITEM_SERVICE;
    // Record numbers in other lists.
    std::int32_t postAccnt = 0;
    std::int32_t invAccnt = 0;
    std::int32_t cogsAccnt = 0;
    std::int32_t taxAgency = 0;
    std::int32_t paymentMethod = 0;
    std::int32_t itemClass = 0;
    std::int32_t salesTaxCode = 0;
    std::int32_t purchTaxCode = 0;
    BalType salesPrice;
    std::int32_t transactionCount = 0;
};

struct GroupMember {
    std::int32_t item = 0;
};

struct ItemType : ItemFields {
    using Plain = ItemFields;
    std::map<int, GroupMember> subItems;  // what a group is made of, by its places
};

struct ItemRow {
    EdListItemHdrTag header;
    char name[32];
    std::int32_t type;
    std::int32_t postAccnt;
    std::int32_t invAccnt;
    std::int32_t cogsAccnt;
    std::int32_t taxAgency;
    std::int32_t paymentMethod;
    std::int32_t itemClass;
    std::int32_t salesTaxCode;
    std::int32_t purchTaxCode;
    BalType salesPrice;
    std::uint8_t isGroup;
    std::uint8_t isPassedThru;
    std::uint8_t isUsedOnPurchTrans;
};
static_assert(sizeof(ItemRow) <= 496);

class CItem : public WindowlessElement<CItem, ItemType, ItemRow, GetItemListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    static constexpr char holderCheck[] = "m_pItem != 0";

    LIST_FIELD(Type, type, ItemTypeBinder, AnyValue);
    short GetAbstractType() const override { return static_cast<short>(GetType()); }
    ResultCode SetAbstractType(short type) override {
        return SetType(static_cast<OvEnumerations::ItemTypeType>(type));
    }
    short GetView() const override { return static_cast<short>(GetType() + 1); }
    bool CompareView(short view) const override;
    bool IsInventoryOrAssembly() const {
        return GetType() == OvEnumerations::ITEM_INVENTORY ||
               GetType() == OvEnumerations::ITEM_ASSEMBLY;
    }

    LIST_FIELD(LongDesc, longDesc, DescriptionBinder, AnyThatFits);
    // At most 21 characters, without line breaks.
    const char (&GetShortDesc() const)[22];
    LIST_FIELD(IsGroup, isGroup, IsGroupBinder, AnyValue);
    LIST_FIELD(IsPassedThru, isPassedThru, IsPassedThruBinder, AnyValue);
    LIST_FIELD(IsUsedOnPurchTrans, isUsedOnPurchTrans, IsUsedOnPurchTransBinder, AnyValue);
    // Of a sales tax item the rate.
    LIST_FIELD(SalesPrice, salesPrice, SalesPriceBinder, AnyValue);

    // The accounts of income, of the inventory's value and of the cost of goods sold.
    LIST_REFERENCE(PostAccnt, CAccnt, postAccnt, PostingAccountBinder, AnyValue);
    LIST_REFERENCE(InvAccnt, CAccnt, invAccnt, InventoryAccountBinder, AnyValue);
    LIST_REFERENCE(CogsAccnt, CAccnt, cogsAccnt, CogsAccountBinder, AnyValue);
    LIST_REFERENCE(TaxAgency, CName, taxAgency, TaxAgencyBinder, AnyValue);
    LIST_REFERENCE(PaymentMethod, CPayMeth, paymentMethod, PaymentMethodBinder, AnyValue);
    LIST_REFERENCE(Class, CClass, itemClass, ClassBinder, AnyValue);
    FIELD_ALSO_NAMED(Class, ClassField);
    LIST_REFERENCE(SalesTaxCode, CSalesTaxCode, salesTaxCode, SalesTaxCodeBinder, AnyValue);
    LIST_REFERENCE(PurchTaxCode, CSalesTaxCode, purchTaxCode, PurchTaxCodeBinder, AnyValue);

    // The members of a group. A place in between may be empty.
    long GetSubCount() const;
    const CItem& GetSubItem(long index) const;
    ResultCode SetSubItem(long index, const CItem& member);

    bool InUse(unsigned char showMessages) override;

  private:
    mutable OwnedElement<CItem> m_subItem;
    mutable char m_shortDesc[22] = {};
};

inline constexpr ListOrder ItemCompare = CompareByName;
inline constexpr ListOrder ItemNameCompare = CompareByName;
inline constexpr ListOrder QualifiedItemCompare = CompareByName;
ListProcedure ItemProc;

extern template class RefCountedRecord<ItemType>;
extern template class ListElement<CItem, ItemType, ItemRow, GetItemListPtr>;
extern template class WindowlessElement<CItem, ItemType, ItemRow, GetItemListPtr>;
