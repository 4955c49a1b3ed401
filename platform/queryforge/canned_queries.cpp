#include "platform/queryforge/canned_queries.h"

#include <algorithm>
#include <map>

#include "platform/basekit/result.h"

namespace DQE {
namespace {

auto& Definitions() {
    static std::map<std::string_view, const CannedDefinition*> definitions;
    return definitions;
}

// No canned query selects what is kept encrypted.
class Rows final : public IDBResultSetIterator, IDBResultSetRow {
  public:
    explicit Rows(DBMgr::Statement statement)
        : m_statement(std::move(statement)), m_hasRow(m_statement.Next()) {}

    Util::Status GetStatus() const { return m_statement.GetStatus(); }
    const IDBResultSetRow* Get() const override { return m_hasRow ? this : nullptr; }
    void Next() override { m_hasRow = m_hasRow && m_statement.Next(); }

  private:
    int GetInteger(int column) const override {
        return static_cast<int>(m_statement.GetInt(column));
    }
    std::string GetText(int column) const override { return m_statement.GetText(column); }
    std::string GetDecryptedText(int column, int) const override { return GetText(column); }

    DBMgr::Statement m_statement;
    bool m_hasRow;
};

}  // namespace

CannedDefinition::CannedDefinition(const char* name, std::vector<std::string_view> parameters,
                                   const char* sql)
    : m_parameters(std::move(parameters)), m_sql(sql) {
    Definitions()[name] = this;
}

CannedQuery::CannedQuery(const CannedDefinition& definition)
    : m_definition(definition), m_values(definition.m_parameters.size()) {}

void CannedQuery::SetParameter(std::string_view name, std::string_view value) {
    const auto& names = m_definition.m_parameters;
    if (const auto found = std::ranges::find(names, name); found != names.end()) {
        m_values[found - names.begin()] = value;
    } else {
        m_status = {Result::invalidArgument, "The query has no parameter " + std::string(name)};
    }
}

Util::Status CannedQuery::ExecuteQuery() {
    m_rows.reset();
    if (m_status.Failed()) return m_status;
    DBMgr::Statement statement = DBMgr::Prepare(m_definition.m_sql);
    int parameter = 0;
    for (const std::string& value : m_values) statement.BindText(++parameter, value);
    auto rows = std::make_unique<Rows>(std::move(statement));
    const Util::Status status = rows->GetStatus();
    if (status.Succeeded()) m_rows = std::move(rows);
    return status;
}

bool CannedQuery::GetResultSet(std::unique_ptr<IDBResultSetIterator>* rows) {
    *rows = std::move(m_rows);
    return *rows != nullptr;
}

std::unique_ptr<CannedQuery> DQEFactory::GetDQECannedObject(std::string_view name,
                                                            DBMgr::DMTransaction*) {
    const auto found = Definitions().find(name);
    return found == Definitions().end() ? nullptr : std::make_unique<CannedQuery>(*found->second);
}

}  // namespace DQE
