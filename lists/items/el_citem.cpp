#include "lists/items/el_citem.h"

#include <algorithm>
#include <string>

template class RefCountedRecord<ItemType>;
template class ListElement<CItem, ItemType, ItemRow, GetItemListPtr, 14>;
template class WindowlessElement<CItem, ItemType, ItemRow, GetItemListPtr, 14>;

using namespace OvEnumerations;

namespace {

using Record = ItemType;
using Row = ItemRow;

constexpr auto fields = SmallRecordFields<Record, Row>(
    ROW_FIELD(integer32, 0, type, "type"),
    OVDataDict{OVDataDict::text, sizeof(Record::longDesc), offsetof(Record, longDesc),
               "description"},
    ROW_FIELD(text, 1, isGroup, "is_group"), ROW_FIELD(text, 1, isPassedThru, "reimbursable"),
    ROW_FIELD(text, 1, isUsedOnPurchTrans, "used_on_purchases"),
    ROW_FIELD(amount, 0, salesPrice, "sales_price"),
    ROW_FIELD(integer32, EL_ACCNT, postAccnt, "income_account_id"),
    ROW_FIELD(integer32, EL_ACCNT, invAccnt, "inventory_account_id"),
    ROW_FIELD(integer32, EL_ACCNT, cogsAccnt, "cost_of_goods_account_id"),
    ROW_FIELD(integer32, EL_NAME, taxAgency, "tax_agency_id"),
    ROW_FIELD(integer32, EL_PAYMETH, paymentMethod, "payment_method_id"),
    ROW_FIELD(integer32, EL_CLASS, itemClass, "class_id"),
    ROW_FIELD(integer32, EL_SALES_TAX_CODE, salesTaxCode, "sales_tax_code_id"),
    ROW_FIELD(integer32, EL_SALES_TAX_CODE, purchTaxCode, "purchase_tax_code_id"));

const DBMgr::TableDefinition members(
    "CREATE TABLE IF NOT EXISTS item_members (item_id INTEGER NOT NULL, place INTEGER NOT NULL,"
    " member_id INTEGER NOT NULL, PRIMARY KEY (item_id, place))");

// Shows sales tax items and groups of them.
constexpr short allSalesTaxes = 18;

DBMgr::Database& Database() { return DBMgr::DBManager::GetActiveFileMgr()->GetDatabase(); }

}  // namespace

constinit const DataListInfo itemInfo(fields.data(), sizeof(ItemType));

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
    long count = std::size(members);
    while (count > 0 && members[count - 1] == 0) --count;
    return count;
}

const CItem& CItem::GetSubItem(long index) const {
    const bool exists = index >= 0 && index < GetSubCount();
    return m_subItem.Bind(exists ? Loaded()->subItems[index] : 0, GetFeatureType());
}

ResultCode CItem::SetSubItem(long index, const CItem& member) {
    if (index < 0 || index >= std::ssize(ItemType().subItems)) return Result::invalidArgument;
    return Change([&] { return MustBeWritten(member); },
                  [&](Record& record) { record.subItems[index] = member.GetRecNum(); });
}

bool CItem::InUse(unsigned char) {
    constexpr TransactionUse use{.column = 0x20379};
    return IsUsedInTransactions(*this, use, false);
}

void CItem::ReadExtraFromDisk() {
    if (!Loaded()->isGroup) return;
    DBMgr::Statement rows =
        Database().Prepare("SELECT place, member_id FROM item_members WHERE item_id = ?");
    rows.Bind(1, std::int64_t{GetRecNum()});
    auto& members = Loaded()->subItems;
    while (rows.Next()) {
        const std::int64_t place = rows.GetInt(0);
        if (place >= 0 && place < std::ssize(members)) {
            members[place] = static_cast<int>(rows.GetInt(1));
        }
    }
}

void CItem::WriteExtraData() {
    DBMgr::Statement remove = Database().Prepare("DELETE FROM item_members WHERE item_id = ?");
    remove.Bind(1, std::int64_t{GetRecNum()});
    remove.RunInTransaction();
    DBMgr::Statement add =
        Database().Prepare("INSERT INTO item_members (item_id, place, member_id) VALUES (?, ?, ?)");
    for (long place = 0; place < GetSubCount(); ++place) {
        if (Loaded()->subItems[place] == 0) continue;
        add.Bind(1, std::int64_t{GetRecNum()});
        add.Bind(2, std::int64_t{place});
        add.Bind(3, std::int64_t{Loaded()->subItems[place]});
        add.RunInTransaction();
    }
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
