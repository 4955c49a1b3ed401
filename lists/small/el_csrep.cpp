#include "lists/small/el_csrep.h"

#include "frame/list_parts.h"

namespace {

using Record = SalesRepType;
using Row = SalesRepRow;
using Field = OVDataDict;

constexpr Field fields[] = {
    {Field::text, sizeof(Record::name), offsetof(Record, name), "name", offsetof(Row, name)},
    {Field::integer16, 0, offsetof(Record, delCount), "delete_count"},
    {Field::beginFlags},
    {Field::flag, 1, offsetof(Record, deleted), "deleted", 0, EdListItemHdrTag::deleted},
    {Field::flag, 1, offsetof(Record, hidden), "inactive", 0, EdListItemHdrTag::hidden},
    {Field::flag, 1, offsetof(Record, toBeDeleted), "to_be_deleted", 0,
     EdListItemHdrTag::toBeDeleted},
    {Field::endFlags},
    {Field::mayEnd},
    {Field::created, 0, offsetof(Record, timeStamp), "created",
     offsetof(EdListItemHdrTag, created)},
    {Field::modified, 0, offsetof(Record, modTimeStamp), "modified",
     offsetof(EdListItemHdrTag, modified)},
    {Field::integer32, OvEnumerations::EL_NAME, offsetof(Record, associatedName), "name_id",
     offsetof(Row, associatedName)},
    {Field::attributes, 0, offsetof(Record, attributes)},
    {},
};

}  // namespace

constinit const DataListInfo salesRepInfo(fields, sizeof(Record));
