// Queries that are known by a name. Whoever keeps the tables defines the statement; a caller gives
// its parameters by their names, and walks the rows.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/filewarden/company_file.h"
#include "platform/queryforge/result_row.h"

namespace DQE {

// A static object declares one. The statement has ?1, ?2 and so on for the named parameters.
struct CannedDefinition {
    CannedDefinition(const char* name, std::vector<std::string_view> parameters, const char* sql);

    const std::vector<std::string_view> m_parameters;
    const char* const m_sql;
};

class CannedQuery {
  public:
    explicit CannedQuery(const CannedDefinition& definition);

    // A parameter that the query doesn't have makes ExecuteQuery fail.
    void SetParameter(std::string_view name, std::string_view value);
    Util::Status ExecuteQuery();
    // Hands out the rows of the last execution, once. False when there are none to hand out.
    bool GetResultSet(std::unique_ptr<IDBResultSetIterator>* rows);

  private:
    const CannedDefinition& m_definition;
    std::vector<std::string> m_values;
    Util::Status m_status;
    std::unique_ptr<IDBResultSetIterator> m_rows;
};

struct DQEFactory {
    // Null for an unknown name. The query runs in whatever transaction is open on the company file.
    static std::unique_ptr<CannedQuery> GetDQECannedObject(std::string_view name,
                                                           DBMgr::DMTransaction* = nullptr);
};

}  // namespace DQE
