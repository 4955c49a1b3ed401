// Constrictors: named conditions that are on or off. The sections of the application's menus and
// windows that are tied to one are shown only while it holds.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

class AConstrictorManager {
  public:
    using Id = std::uint32_t;  // 0 is none

    // Before a name, it stands for the opposite condition.
    static constexpr std::string_view negation = "not ";

    bool Find(std::string_view name, Id& id) const;
    // A new one is off. The texts tell people of either state.
    Id Register(std::string_view name, std::string_view onText, std::string_view offText);
    // Who hasn't registered it gives no identifier. False when there is no such constrictor.
    bool SetState(std::string_view name, Id id, bool isOn);
    // Of a name or its negation. One that nobody has registered is off.
    bool Holds(std::string_view condition) const;
    // The text of its present state.
    std::string Describe(std::string_view name) const;

  private:
    struct Constrictor {
        Id id;
        std::string onText, offText;
        bool isOn = false;
    };
    std::map<std::string, Constrictor, std::less<>> m_constrictors;
};
AConstrictorManager& GetOVConstrictorManager();

// Conditions to which commands are tied.
class AConstrictorList {
  public:
    // With a `sense` of 0 it is the opposite condition. A null manager is the application's.
    void AddConstrictor(const AConstrictorManager* manager, std::string_view name, int sense,
                        int domain) {
        m_ties.push_back({manager, std::string(name), sense != 0, domain});
    }
    bool Holds() const;

  private:
    struct Tie {
        const AConstrictorManager* manager;
        std::string name;
        bool isOn;
        int domain;
    };
    std::vector<Tie> m_ties;
};

// A section of the user interface.
class ASection {
  public:
    struct Tie {
        std::string condition;
        int domain;
    };

    const std::vector<Tie>& GetTies() const { return m_ties; }
    // While all of its conditions hold.
    bool IsShown() const;

  private:
    friend void SetConstrictor(ASection&, std::string_view, int);

    std::vector<Tie> m_ties;
};
ASection& FindSectionByWellKnownID(int id);

inline constexpr int visibilityDomain = 1, commandDomain = 3;
void SetConstrictor(ASection& section, std::string_view condition, int domain);
