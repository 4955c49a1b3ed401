/*
 * Reads the standard units from a resource into one map that the whole program shares, keyed by
 * what they measure. Load fills the map, and FindByID only searches it, so it finds nothing until
 * "UOMConversions" has been loaded.
 */
#include "platform/seedbank/standard_units.h"

#include <map>

#include <toml++/toml.h>

#include "platform/basekit/resources.h"
#include "platform/basekit/result.h"
#include "platform/frontdesk/main_window.h"

namespace Seedbank {
namespace {

// The transparent comparison lets FindByID search with a string_view without making a string.
std::map<std::string, UOMType, std::less<>>& UnitTypes() {
    static std::map<std::string, UOMType, std::less<>> types;
    return types;
}

}  // namespace

ISeedbankEngine* GetISeedbankEngine() {
    static ISeedbankEngine engine;
    return &engine;
}

Util::Status ISeedbankEngine::Load(std::string_view content) {
    // These are read when somebody asks for them.
    if (content == "StarterFiles") return {};
    const toml::table* types =
        content == "UOMConversions" ? GetOVWinInstance()->Find("units", 1) : nullptr;
    if (!types) return {Result::fail, "There is no content \"" + std::string(content) + "\"."};
    // A second load would append every unit again. Leaving the map alone also keeps pointers from
    // FindByID valid.
    if (!UnitTypes().empty()) return {};
    for (const auto& [id, units] : *types) {
        UOMType& type = UnitTypes()[std::string(id.str())];
        for (const toml::node& node : *units.as_array()) {
            const toml::table& entry = *node.as_table();
            Unit& unit = type.m_units.emplace_back();
            unit.m_name = entry["name"].value_or(std::string_view());
            unit.m_abbreviation = entry["short"].value_or(std::string_view());
            // A unit without a size counts as the reference unit itself, with ratio 1.
            unit.m_ratio = entry["size"].value_or(1.0);
            unit.m_isBase = entry["base"].value_or(false);
        }
    }
    return {};
}

const UOMType* UOMType::FindByID(std::string_view id) {
    const auto found = UnitTypes().find(id);
    return found == UnitTypes().end() ? nullptr : &found->second;
}

std::vector<Unit> UOMType::GetUnits(bool onlyBases) const {
    std::vector<Unit> units = m_units;
    // Works on a copy, so the type keeps all its units; erase_if leaves the rest in order.
    if (onlyBases) std::erase_if(units, [](const Unit& unit) { return !unit.GetUseAsBase(); });
    return units;
}

}  // namespace Seedbank
