/*
 * Hands each request to the first registered source whose pattern fits the key. A key that is
 * registered twice keeps the later source.
 */
#include "platform/hostframe/context_manager.h"

void AppContextManager::Register(Util::Status& status, const Util::TString& key,
                                 ACM::IContextDataSource* source) {
    m_sources[key.c_str()] = source;
    status = {};
}

void AppContextManager::Withdraw(ACM::IContextDataSource* source) {
    std::erase_if(m_sources, [=](const auto& entry) { return entry.second == source; });
}

Util::Status AppContextManager::GetValue(const Util::TString& key, Util::Variant& value) {
    const std::string name = key.c_str();
    // Patterns are tried in sorted order, and an asterisk sorts before letters: with "Co*" and
    // "Company" registered, "Company" goes to the source of "Co*".
    for (const auto& [pattern, source] : m_sources) {
        const bool isGroup = pattern.ends_with('*');
        if (isGroup ? name.starts_with(pattern.substr(0, pattern.size() - 1)) : name == pattern) {
            return source->GetValue(key, value);
        }
    }
    return Util::Status(-5100, "Unknown Value");
}
