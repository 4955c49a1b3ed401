#include "frame/identifiers.h"

#include <string>

#include "platform/filewarden/company_file.h"

bool IsExternalIdentUsed(const CAbstractEdListElement& element, const char* ident,
                         std::optional<int> type) {
    // Any number of elements can be without one.
    if (!ident || !*ident) return false;
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return true;
    DBMgr::Statement others = file->GetDatabase().Prepare(
        "SELECT 1 FROM " + std::string(element.GetList()->m_description.table) +
        " WHERE external_id = ? AND recnum <> ? AND NOT deleted" + (type ? " AND type = ?" : ""));
    others.BindText(1, ident);
    others.Bind(2, std::int64_t{element.GetRecNum()});
    if (type) others.Bind(3, std::int64_t{*type});
    return others.Next() || others.GetStatus().Failed();
}
