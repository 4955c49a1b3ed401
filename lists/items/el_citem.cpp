#include "lists/items/el_citem.h"

#include <algorithm>
#include <string>

#include "platform/queryforge/columns.h"
#include "platform/rollbook/sub_table.h"

template struct ElementClass<CItem>;
template class RefCountedRecord<ItemType>;
template class ListElement<CItem, ItemType, ItemRow, GetItemListPtr>;
template class WindowlessElement<CItem, ItemType, ItemRow, GetItemListPtr>;

using namespace OvEnumerations;

namespace {

using Record = ItemType;
using Row = ItemRow;
using Engine = EngineColumns<Record>;

constexpr SubTable members("item_members", "item_id",
                           SUB_COLUMN(GroupMember, item, "member_id").Names(EL_ITEM));

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    COLUMN(type, "type"),
    COLUMN(longDesc, "description"),
    COLUMN(isGroup, "is_group"),
    COLUMN(isPassedThru, "reimbursable"),
    COLUMN(isUsedOnPurchTrans, "used_on_purchases"),
    COLUMN(salesPrice, "sales_price"),
    COLUMN(postAccnt, "income_account_id").Names(EL_ACCNT),
    COLUMN(invAccnt, "inventory_account_id").Names(EL_ACCNT),
    COLUMN(cogsAccnt, "cost_of_goods_account_id").Names(EL_ACCNT),
    COLUMN(taxAgency, "tax_agency_id").Names(EL_NAME),
    COLUMN(paymentMethod, "payment_method_id").Names(EL_PAYMETH),
    COLUMN(itemClass, "class_id").Names(EL_CLASS),
    COLUMN(salesTaxCode, "sales_tax_code_id").Names(EL_SALES_TAX_CODE),
    COLUMN(purchTaxCode, "purchase_tax_code_id").Names(EL_SALES_TAX_CODE),
    SUB_ROWS(subItems, members));
// clang-format on

constexpr int mostMembers = 50;

// Shows sales tax items and groups of them.
constexpr short allSalesTaxes = 18;

}  // namespace

constinit const DataListInfo itemInfo(layout);

const char (&CItem::GetShortDesc() const)[22] {
    std::string text = GetLongDesc();
    if (text.size() >= sizeof m_shortDesc) text = text.substr(0, sizeof m_shortDesc - 4) + "...";
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
    StoreText(m_shortDesc, text.c_str());
    return m_shortDesc;
}

bool CItem::CompareView(short view) const {
    if (view != allSalesTaxes) return WindowlessElement::CompareView(view);
    return GetType() == OvEnumerations::ITEM_SALES_TAX ||
           GetType() == OvEnumerations::ITEM_SALES_TAX_GROUP;
}

long CItem::GetSubCount() const {
    if (!ReadFromDisk()) return 0;
    const auto& members = Loaded()->subItems;
    return members.empty() ? 0 : std::clamp(members.rbegin()->first + 1L, 0L, long{mostMembers});
}

const CItem& CItem::GetSubItem(long index) const {
    const bool exists = index >= 0 && index < GetSubCount() && Loaded()->subItems.contains(index);
    return m_subItem.Bind(exists ? Loaded()->subItems.at(index).item : 0, GetFeatureType());
}

ResultCode CItem::SetSubItem(long index, const CItem& member) {
    if (index < 0 || index >= mostMembers) return Result::invalidArgument;
    const auto place = [&](Record& record) {
        record.subItems.erase(index);
        if (member.GetRecNum()) record.subItems[index] = {member.GetRecNum()};
    };
    return Edit(place, MustBeWritten(member));
}

bool CItem::InUse(unsigned char) {
    constexpr TransactionUse use{.column = QueryColumn::lineItem};
    return IsUsedInTransactions(*this, use, false);
}

constinit const ListDescription itemList{
    .type = OvEnumerations::EL_ITEM,
    .name = "Items",
    .table = "items",
    .id = 3,
    .rowSize = sizeof(ItemRow),
    .nameLength = 39,
    .records = 200,
    .layout = &itemInfo,
    .orders = {.view = ItemCompare, .name = ItemNameCompare, .qualified = QualifiedItemCompare},
    .procedure = ItemProc,
};
