#include "platform/queryforge/catalogue.h"

#include <unordered_map>

namespace DQE {
namespace {

std::unordered_map<int, Column>& Columns() {
    static std::unordered_map<int, Column> columns;
    return columns;
}

}  // namespace

ColumnDefinition::ColumnDefinition(int id, const Source& source, const std::string& sql) {
    Columns().emplace(id, Column{&source, sql});
}

const Column* FindColumn(int id) {
    const auto found = Columns().find(id);
    return found == Columns().end() ? nullptr : &found->second;
}

}  // namespace DQE
