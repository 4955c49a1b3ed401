#include "platform/extrapack/trip_query.h"

#include <string>

#include "platform/filewarden/company_file.h"

namespace {

using namespace OvEnumerations;

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS mileage_trips (id INTEGER PRIMARY KEY, vehicle_id INTEGER,"
    " name_id INTEGER, item_id INTEGER, class_id INTEGER)");

// The column that names elements of the list; null for lists that trips don't name.
const char* ColumnOf(EdListTypeType list) {
    switch (list) {
        case EL_VEHICLE:
            return "vehicle_id";
        case EL_NAME:
            return "name_id";
        case EL_ITEM:
            return "item_id";
        case EL_CLASS:
            return "class_id";
        default:
            return nullptr;
    }
}

}  // namespace

bool CTripQuery::IsInUse(const ElementRef& element) {
    const char* column = ColumnOf(element.GetEdListType());
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!column || !file) return false;
    DBMgr::Statement trip = file->GetDatabase().Prepare(
        std::string("SELECT id FROM mileage_trips WHERE ") + column + " = ? LIMIT 1");
    trip.Bind(1, std::int64_t{element.GetRecNum()});
    return trip.Next() || trip.GetStatus().Failed();
}

Util::Status CTripQuery::ReplaceReferences(const ElementRef& merged, const ElementRef& survivor) {
    const char* column = ColumnOf(merged.GetEdListType());
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!column || !file) return {};
    DBMgr::Statement replace = file->GetDatabase().Prepare(
        std::string("UPDATE mileage_trips SET ") + column + " = ? WHERE " + column + " = ?");
    replace.Bind(1, std::int64_t{survivor.GetRecNum()});
    replace.Bind(2, std::int64_t{merged.GetRecNum()});
    return replace.Run();
}
