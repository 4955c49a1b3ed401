#include "platform/queryforge/canned_query.h"

#include <charconv>

#include "platform/filewarden/company_file.h"

namespace DQE {
namespace {

std::map<std::string, CannedQuery::Body>& Definitions() {
    static std::map<std::string, CannedQuery::Body> definitions;
    return definitions;
}

}  // namespace

std::string CannedQuery::GetParameter(const std::string& name) const {
    const auto found = m_parameters.find(name);
    return found == m_parameters.end() ? "" : found->second;
}

int CannedQuery::GetNumber(const std::string& name) const {
    const std::string text = GetParameter(name);
    int number = -1;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

Util::Status CannedQuery::ExecuteQuery() {
    m_rows.clear();
    const Util::Status status = m_body(*this, m_rows);
    if (status.Failed()) m_rows.clear();
    return status;
}

CannedDefinition::CannedDefinition(const char* name, CannedQuery::Body body) {
    Definitions()[name] = std::move(body);
}

std::unique_ptr<CannedQuery> DQEFactory::GetDQECannedObject(
    const DBMgr::DMTransactionHelper* transaction, const std::string& name) {
    const auto found = Definitions().find(name);
    if (found == Definitions().end()) return nullptr;
    if (transaction && transaction->GetStatus().Failed()) return nullptr;
    return std::make_unique<CannedQuery>(found->second);
}

}  // namespace DQE
