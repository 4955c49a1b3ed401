#include "lists/small/el_csalestaxcode.h"

#include "frame/list_parts.h"

namespace {

using Record = SalesTaxCodeType;
using Row = SalesTaxCodeRow;
using Field = OVDataDict;

constexpr Field fields[] = {
    {Field::text, sizeof(Record::name), offsetof(Record, name), "name", offsetof(Row, name)},
    {Field::text, sizeof(Record::description), offsetof(Record, description), "description",
     offsetof(Row, description)},
    {Field::beginFlags},
    {Field::flag, 1, offsetof(Record, taxable), "taxable", offsetof(Row, taxable)},
    {Field::flag, 1, offsetof(Record, deleted), "deleted", 0, EdListItemHdrTag::deleted},
    {Field::flag, 1, offsetof(Record, hidden), "inactive", 0, EdListItemHdrTag::hidden},
    {Field::flag, 1, offsetof(Record, toBeDeleted), "to_be_deleted", 0,
     EdListItemHdrTag::toBeDeleted},
    {Field::endFlags},
    {Field::integer16, 0, offsetof(Record, delCount), "delete_count"},
    {Field::created, 0, offsetof(Record, timeStamp), "created",
     offsetof(EdListItemHdrTag, created)},
    {Field::modified, 0, offsetof(Record, modTimeStamp), "modified",
     offsetof(EdListItemHdrTag, modified)},
    {Field::mayEnd},
    {Field::integer32, 0, offsetof(Record, salesTaxItem), "sales_tax_item_id",
     offsetof(Row, salesTaxItem)},
    {Field::integer32, 0, offsetof(Record, purchaseTaxItem), "purchase_tax_item_id",
     offsetof(Row, purchaseTaxItem)},
    {},
};

}  // namespace

constinit const DataListInfo salesTaxCodeInfo(fields, sizeof(Record));

void CSalesTaxCode::GetDescName(EdlistShowNameTag show, char* buffer) const {
    const std::string description = GetDesc();
    if (show == showDescription && !description.empty()) {
        std::strcpy(buffer, description.c_str());
    } else if (show >= showName && show <= showBoth) {
        GetName(buffer);
        if (show == showBoth && !description.empty()) {
            std::strcat(buffer, (" (" + description + ")").c_str());
        }
    }
}

std::string CSalesTaxCode::GetDumpOfFields() const {
    return std::string("<Description>") + GetDesc() + "</Description>\n<Taxable>" +
           std::to_string(GetIsTaxable()) + "</Taxable>\n";
}
