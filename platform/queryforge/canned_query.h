// Queries that are known by a name. Their parameters and the columns of their rows are texts, and
// no parameter ever becomes part of a statement. Whoever knows the tables defines one:
//
//     const DQE::CannedDefinition notes("GetNotes", [](const auto& parameters, auto& rows) {...});
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/basekit/status.h"

namespace DBMgr {
class DMTransactionHelper;
}

namespace DQE {

class CannedQuery {
  public:
    using Row = std::vector<std::string>;
    using Rows = std::vector<Row>;
    using Body = std::function<Util::Status(const CannedQuery& asked, Rows& rows)>;

    explicit CannedQuery(Body body) : m_body(std::move(body)) {}

    void SetParameter(const std::string& name, std::string text) {
        m_parameters[name] = std::move(text);
    }
    // Empty, or -1, for one that wasn't set.
    std::string GetParameter(const std::string& name) const;
    int GetNumber(const std::string& name) const;

    // After a failure there are no rows.
    Util::Status ExecuteQuery();
    const Rows& GetResultSet() const { return m_rows; }

  private:
    Body m_body;
    std::map<std::string, std::string> m_parameters;
    Rows m_rows;
};

class CannedDefinition {
  public:
    CannedDefinition(const char* name, CannedQuery::Body body);
};

struct DQEFactory {
    // Null for an unknown name, and when the transaction, if there is one, couldn't begin.
    static std::unique_ptr<CannedQuery> GetDQECannedObject(
        const DBMgr::DMTransactionHelper* transaction, const std::string& name);
};

}  // namespace DQE
