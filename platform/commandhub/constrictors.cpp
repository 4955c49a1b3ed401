/*
 * Keeps named conditions and answers whether commands and sections tied to them are available.
 * Both kinds of ties are evaluated anew at each question, so a change by SetState counts from the
 * next one on. Ties refer to conditions by name, which may be registered after the tie is made.
 */
#include "platform/commandhub/constrictors.h"

#include <algorithm>

bool AConstrictorManager::Find(std::string_view name, Id& id) const {
    const auto found = m_constrictors.find(name);
    if (found != m_constrictors.end()) id = found->second.id;
    return found != m_constrictors.end();
}

AConstrictorManager::Id AConstrictorManager::Register(std::string_view name,
                                                      std::string_view onText,
                                                      std::string_view offText) {
    // Nothing is ever erased, so size + 1 is a fresh number: the first is 1, and 0 stays free for
    // "none".
    const Constrictor added{static_cast<Id>(m_constrictors.size() + 1), std::string(onText),
                            std::string(offText)};
    // For a name already registered, emplace changes nothing: the earlier identifier, texts and
    // state stay.
    return m_constrictors.emplace(name, added).first->second.id;
}

bool AConstrictorManager::SetState(std::string_view name, Id id, bool isOn) {
    const auto found = m_constrictors.find(name);
    if (found == m_constrictors.end() || (id != 0 && id != found->second.id)) return false;
    found->second.isOn = isOn;
    return true;
}

bool AConstrictorManager::Holds(std::string_view condition) const {
    // "not X" holds when X is off and also when nobody has registered X; "not not X" is X again.
    if (condition.starts_with(negation)) return !Holds(condition.substr(negation.size()));
    const auto found = m_constrictors.find(condition);
    return found != m_constrictors.end() && found->second.isOn;
}

std::string AConstrictorManager::Describe(std::string_view name) const {
    const auto found = m_constrictors.find(name);
    if (found == m_constrictors.end()) return {};
    return found->second.isOn ? found->second.onText : found->second.offText;
}

AConstrictorManager& GetOVConstrictorManager() {
    static AConstrictorManager manager;
    return manager;
}

bool ASection::IsShown() const {
    return std::ranges::all_of(m_ties, [](const Tie& tie) {
        // Ties of other domains don't hide a section, and one without ties is shown.
        return tie.domain != visibilityDomain || GetOVConstrictorManager().Holds(tie.condition);
    });
}

ASection& FindSectionByWellKnownID(int id) {
    static std::map<int, ASection> sections;
    // The first request for a number creates an empty section; references stay valid as the map
    // grows.
    return sections[id];
}

void SetConstrictor(ASection& section, std::string_view condition, int domain) {
    section.m_ties.push_back({std::string(condition), domain});
}

bool AConstrictorList::Holds() const {
    return std::ranges::all_of(m_ties, [](const Tie& tie) {
        return (tie.manager ? *tie.manager : GetOVConstrictorManager()).Holds(tie.name) == tie.isOn;
    });
}
