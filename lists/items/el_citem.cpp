// How an item is stored, copied and dumped.
#include "lists/items/el_citem.h"

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem_pending.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/el_cunit.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/sub_table.h"
#include "platform/toolbench/currency_format.h"

template struct ElementClass<CItem>;
template class RefCountedRecord<ItemType>;
template class ListElement<CItem, ItemType, ItemListTag, GetItemListPtr>;
template class SmallListElement<CItem, ItemType, ItemListTag, GetItemListPtr>;
template class TreeElement<SmallListElement<CItem, ItemType, ItemListTag, GetItemListPtr>>;

using namespace OvEnumerations;

constinit const NamedIn<TargType> CItem::inTarg{&TargType::GetItem, &TargType::SetItem};

namespace {

using Record = ItemType;
using Row = ItemListTag;
using Engine = EngineColumns<Record>;

// The word of the row that holds the type and some flags.
constexpr std::size_t typeWord = sizeof(EdListItemHdrTag);

// What items of older files get for fields that they lack.
constexpr char countedMembers[] =
    "(SELECT COALESCE(MAX(place) + 1, 0) FROM item_members WHERE item_id = items.recnum)";
constexpr char noQuantity[] = "49";
static_assert(ItemAmounts::noQuantity.flags == 49);

// clang-format off
constexpr SubTable memberTable("item_members", "item_id",
    SUB_COLUMN(GroupMember, item, "member_id").Names(EL_ITEM),
    SUB_COLUMN(GroupMember, quantity, "quantity").InOlderRows(noQuantity),
    SUB_COLUMN(GroupMember, unit, "unit_id").Names(EL_UNIT));

constexpr SubTable componentTable("item_components", "item_id",
    SUB_COLUMN(CComponent, item, "component_id").Names(EL_ITEM),
    SUB_COLUMN(CComponent, quantity, "quantity"),
    SUB_COLUMN(CComponent, unit, "unit_id").Names(EL_UNIT));

// The rows lie inside their manager.
constexpr auto componentRows =
    Layout::SubRowsOf<Record, CComponentsMgr::Lines>(offsetof(Record, components), componentTable)
        .With([](OVDataDict& field) {
            field.memberSize = sizeof(CComponentsMgr);
            field.operations = &CComponentsMgr::operations;
        });

constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    Engine::Parent(EL_ITEM),
    Engine::SubLevel(),
    COLUMN(type, "type").InRowBits(typeWord, 0xF),
    COLUMN(special, "special").InRowBits(typeWord, 0x70),
    COLUMN(category, "category_id").Names(EL_CATEGORY),
    COLUMN(itemClass, "class_id").Names(EL_CLASS),

    COLUMN(longDesc, "description"),
    COLUMN(purchaseDesc, "purchase_description"),
    COLUMN(manPartNum, "part_number"),
    COLUMN(barcode, "barcode"),
    COLUMN(custFieldData, "custom_field"),
    COLUMN(listIdent, "list_id"),
    COLUMN(externalIdent, "external_id"),
    COLUMN(wasImported, "imported"),
    COLUMN(hasAttachments, "has_attachments"),

    COLUMN(postAccnt, "income_account_id").Names(EL_ACCNT),
    COLUMN(invAccnt, "inventory_account_id").Names(EL_ACCNT),
    COLUMN(cogsAccnt, "cost_of_goods_account_id").Names(EL_ACCNT),
    COLUMN(isPassedThru, "reimbursable").InRowBits(typeWord, 0x400),
    COLUMN(prefVendor, "preferred_vendor_id").Names(EL_NAME),
    COLUMN(unitSet, "unit_set_id").Names(EL_UNIT),
    COLUMN(paymentMethod, "payment_method_id").Names(EL_PAYMETH),
    COLUMN(depositType, "deposit_type").InRowBits(typeWord, 0x800),

    COLUMN(salesPrice, "sales_price"),
    COLUMN(grossSalesPrice, "gross_sales_price"),
    COLUMN(unitCost, "unit_cost"),
    COLUMN(grossUnitCost, "gross_unit_cost"),
    COLUMN(landedCost, "landed_cost"),
    COLUMN(markup, "markup"),
    COLUMN(markupAction, "markup_action"),

    COLUMN(salesTaxCode, "sales_tax_code_id").Names(EL_SALES_TAX_CODE),
    COLUMN(purchTaxCode, "purchase_tax_code_id").Names(EL_SALES_TAX_CODE),
    COLUMN(legacyTaxable, "taxable_before_codes"),
    COLUMN(taxAgency, "tax_agency_id").Names(EL_NAME),
    COLUMN(isAmountInclTax, "amounts_include_tax"),
    COLUMN(isUsedOnPurchTrans, "used_on_purchases"),
    COLUMN(salesTaxReturnLine, "tax_return_line"),

    COLUMN(qtyOnHand, "quantity_on_hand").Internal(),
    COLUMN(valOnHand, "value_on_hand").Internal(),
    COLUMN(avgCost, "average_cost").Internal(),
    COLUMN(qtyOnOrder, "quantity_on_order").Internal(),
    COLUMN(qtyOnSalesOrder, "quantity_on_sales_order").Internal(),
    COLUMN(qtyToBeBuilt, "quantity_to_be_built").Internal(),
    COLUMN(qtyRequiredByBuilds, "quantity_required_by_builds").Internal(),
    COLUMN(histDiskSize, "history_size").Internal(),
    COLUMN(latestTargDate, "latest_line_date").Internal(),
    COLUMN(latestTargNum, "latest_line_number").Internal(),
    COLUMN(openingQtyDate, "opening_date"),
    COLUMN(reorderPoint, "reorder_point").InOlderRows(noQuantity),
    COLUMN(reorderInventoryQnty, "reorder_maximum").InOlderRows(noQuantity),
    COLUMN(assemblyBuildPoint, "build_point").InOlderRows(noQuantity),
    COLUMN(reorderAssemblyQnty, "build_maximum").InOlderRows(noQuantity),

    COLUMN(serialBlankWarn, "serial_blank_warning"),
    COLUMN(serialDuplicateWarn, "serial_duplicate_warning"),
    COLUMN(serialNotExistWarn, "serial_unknown_warning"),
    COLUMN(serialLotMandatory, "serial_mandatory"),
    COLUMN(serialLotEnabled, "serial_tracked"),
    COLUMN(expirationDateState, "expiration_state"),

    COLUMN(isAssetNew, "asset_bought_new"),
    COLUMN(purchaseDate, "purchase_date"),
    COLUMN(poNum, "purchase_order_number"),
    COLUMN(serialNum, "serial_number"),
    COLUMN(warrantyExp, "warranty_expiry"),
    COLUMN(location, "location"),
    COLUMN(vendorMfg, "vendor_or_manufacturer"),
    COLUMN(assetDescription, "asset_description"),
    COLUMN(saleDate, "sale_date"),
    COLUMN(saleExpense, "sale_expense"),
    COLUMN(notes, "notes"),
    COLUMN(assetNum, "asset_number"),
    COLUMN(costBasis, "cost_basis"),
    COLUMN(accDepr, "accumulated_depreciation"),
    COLUMN(unrecBasis, "unrecovered_basis"),

    COLUMN(subTotalFields, "subtotal_fields"),
    COLUMN(subTotalFieldsMultiplier, "subtotal_multiplied_fields"),

    COLUMN(subCount, "line_count").InOlderRows(countedMembers),
    COLUMN(isGroup, "is_group").InRowBits(typeWord, 0x200),
    COLUMN(printSubs, "print_members").InRowBits(typeWord, 0x100),
    COLUMN(prefCostOverride, "assembly_cost"),
    COLUMN(beforeOverrideUnitCost, "entered_unit_cost"),
    COLUMN(prefAssemblyMarkup, "assembly_markup"),
    SUB_ROWS(members, memberTable),
    componentRows,
    NeverStored(MEMBER(isSub)));
// clang-format on

std::string AmountText(const BalType& amount) { return Money2Str(amount, moneyForFiles); }

std::string QuantityText(const BalType& quantity) {
    return AmountText(ItemAmounts::OneUnlessEntered(quantity));
}

}  // namespace

constinit const DataListInfo itemInfo(layout);

ItemType::ItemType(FeatureType feature) { itemInfo.Init(this, feature); }

ItemType& ItemType::operator=(const ItemType& other) {
    const std::uint8_t attached = hasAttachments;
    itemInfo.Copy(this, &other, userFields | internalFields);
    hasAttachments = attached;
    return *this;
}

bool ItemType::operator==(const ItemType& other) const { return itemInfo.AreEqual(this, &other); }

void ItemType::Clear() { itemInfo.Clear(this); }

CItem::CItem(int recNum, EDLConfirm* confirm, FeatureType feature)
    : TreeElement(recNum, confirm, feature) {
    if (recNum == groupEndRecNum) CItem::SetRecNum(recNum);
}

// Its own releases are out of reach by the time that the base classes go.
CItem::~CItem() { ExpectUnlocked("(!IsInternalLocked() && !IsWriteLocked())"); }

void CItem::Reinit(ELReinitType type) {
    TreeElement::Reinit(type);
    ReleaseWriteLock4Components();
    m_own.pending.reset();
    m_edit.acceptedBarcode.clear();
    m_edit.isDuplicate = m_edit.checksCustomFields = false;
    m_own.isSiteInfoEdited = false;
    if (IsNew()) m_own.isSold = false;
}

void CItem::SetRecNum(int recNum) {
    const bool isOther = recNum != GetRecNum();
    TreeElement::SetRecNum(recNum);
    if (isOther) {
        m_edit.acceptedBarcode.clear();
        DropPendingEntries();
    }
    SetUpGroupEnd();
}

void CItem::DropChanges() {
    TreeElement::DropChanges();
    DropPendingEntries();
}

void CItem::CopyFieldsFrom(const CAbstractEdListElement& other) {
    TreeElement::CopyFieldsFrom(other);
    DropPendingEntries();
    SetUpGroupEnd();
}

void CItem::SetUpGroupEnd() {
    if (IsGroupEnd() && !GetRefDataPtr()) CItem::SpecialSetup();
}

// No file has a record for the end of a group, so each such element makes its own.
bool CItem::SpecialSetup() {
    if (!IsGroupEnd()) return TreeElement::SpecialSetup();
    SetRefDataPtr(CreateNewRefData(nullptr, 0));
    Loaded()->type = ITEM_GROUP_END;
    Loaded()->salesPrice = noAmount;
    Loaded()->qtyOnHand = ItemAmounts::noQuantity;
    return true;
}

int CItem::GetMaxNumOfRecs(const CAbstractEdListElement* element) {
    if (element && element->IsSpecialRecord()) return 0;
    return EdListGetListMaxRecsFromSeedbank(GetItemListPtr());
}

bool CItem::IsEditDataDirty(void* editState) {
    const CAbstractEdListElement* pcOldEdit = GetOldEditData();
    if (!Util::Ops::Verify(pcOldEdit, "(pcOldEdit != 0)") || !CheckForWriteLock()) return false;
    // Empty lines at the end don't count.
    short count = std::min(GetSubCount(), GetMaxSubItemsOrComponents(GetType()));
    while (count > 0 && GetLine(count - 1).item == 0) --count;
    if (count != GetSubCount()) InitializeSubCOunt(count);
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    return TreeElement::IsEditDataDirty(editState) || (IsNew() && !Pending().notes.bytes.empty()) ||
           (preferences.GetMultiSite() && GetIsItemSiteInfoEdited()) ||
           (preferences.GetEnhancedPricing() && GetAreQtyDiscountsEdited());
}

void CItem::CopyIntFields(void* to, const void* from) {
    itemInfo.Copy(to, from, internalFields);
    if (to && from) static_cast<ItemType*>(to)->isSub = static_cast<const ItemType*>(from)->isSub;
}

void CItem::CopyInternalFieldsFromList(void* to) {
    if (!Util::Ops::Verify(to, "(toThis != 0)")) return;
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) return;
    static_cast<ItemType*>(to)->qtyOnHand = GetRow()->qtyOnHand;
}

void CItem::DumpFields(ElementDump& dump) const {
    constexpr short dumpedQuantities = 20;
    const bool isAssembly = GetType() == ITEM_ASSEMBLY;
    dump.Tag("Type", GetType())
        .Tag("Special", GetSpecial())
        .Tag("IsImported", GetWasImported())
        .Tag("IsGroup", GetIsGroup())
        .Tag("IsPassedThru", GetIsPassedThru())
        .Tag("DepositType", GetDepositType())
        .Tag("Description", GetShortDesc())
        .Tag("SalesPrice", AmountText(GetSalesPrice()))
        .Reference("PostAccountRef", GetPostAccnt())
        .Reference("PaymentMethodRef", GetPaymentMethod())
        .Reference("TaxAgencyRef", GetTaxAgency())
        .Tag("SubCount", GetSubCount())
        .Reference("InvAccountRef", GetInvAccnt())
        .Reference("CogsAccountRef", GetCogsAccnt())
        .Reference("ClassRef", GetClass())
        .Tag("QtyOnHand", QuantityText(GetQtyOnHand()))
        .Tag("ValOnHand", AmountText(GetValOnHand()))
        .Tag("AverageCost", AmountText(GetAvgCost()))
        .Tag("ReorderPoint", QuantityText(isAssembly ? GetAssemblyBuildPoint() : GetReorderPoint()))
        .Tag("ReorderPoint",
             QuantityText(isAssembly ? GetReorderAssemblyQnty() : GetReorderInventoryQnty()))
        .Tag("UnitCost", AmountText(GetUnitCost()))
        // Record numbers are never used again, so nothing counts deletions.
        .Reference("UnitRef", GetUnitSet(), GetUnitSet().GetName(), 0)
        .Reference("PrefVendorRef", GetPrefVendor(), GetPrefVendor().GetName())
        .Tag("LatestTargDate", GetLatestTargDate())
        .Tag("LatestTargNum", GetLatestTargNum())
        .Tag("QtyOnOrder", QuantityText(GetQtyOnOrder()))
        .Reference("SalesTaxCodeRef", GetSalesTaxCode(), GetSalesTaxCode().GetName())
        .Tag("PurchaseDesc", GetActualPurchaseDesc());
    for (short line = 0; line < GetSubCount(); ++line) {
        dump.Tag(("SubItem" + std::to_string(line)).c_str(), GetSubItem(line).GetName());
    }
    for (short line = 0; GetIsGroup() && line < dumpedQuantities; ++line) {
        dump.Tag(("GroupQuantity" + std::to_string(line)).c_str(), QuantityText(GetGroupQty(line)));
    }
    dump.Tag("HasAttachments", GetHasAttachments());
}

constinit const ListDescription itemList{
    .type = EL_ITEM,
    .name = "Items",
    .table = "items",
    .id = 3,
    .rowSize = sizeof(ItemListTag),
    .nameLength = 39,
    .records = 200,
    .layout = &itemInfo,
    .orders = {.view = ItemCompare, .name = ItemNameCompare, .qualified = QualifiedItemCompare},
    .procedure = ItemProc,
};
