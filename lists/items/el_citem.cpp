#include "lists/items/el_citem.h"

#include "frame/list_parts.h"
#include "frame/small_list.h"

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
    ROW_FIELD(integer32, 0, postAccnt, "income_account_id"),
    ROW_FIELD(integer32, 0, invAccnt, "inventory_account_id"),
    ROW_FIELD(integer32, 0, cogsAccnt, "cost_of_goods_account_id"),
    ROW_FIELD(integer32, 0, taxAgency, "tax_agency_id"),
    ROW_FIELD(integer32, 0, paymentMethod, "payment_method_id"),
    ROW_FIELD(integer32, 0, itemClass, "class_id"),
    ROW_FIELD(integer32, 0, salesTaxCode, "sales_tax_code_id"),
    ROW_FIELD(integer32, 0, purchTaxCode, "purchase_tax_code_id"));

}  // namespace

constinit const DataListInfo itemInfo(fields.data(), sizeof(ItemType));

ResultCode CItem::Validate(FormWinTag* form, void*) {
    return SmallList::Validate(*this, form, nullptr);
}
