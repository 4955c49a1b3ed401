/*
 * Keeps one process-wide map from list to slots by view and labels by field number. Setters
 * replace a whole entry, and getters hand out copies.
 */
#include "platform/rollbook/custom_field_tables.h"

#include <map>

namespace {

struct Tables {
    std::map<short, CustomFieldSlots> slots;
    std::vector<std::string> labels;
};

std::map<const EdListTag*, Tables>& GetTables() {
    // Never destroyed: a company file may be closed while the program ends.
    static auto& tables = *new std::map<const EdListTag*, Tables>;
    return tables;
}

}  // namespace

CustomFieldSlots EdListGetCustomFieldSlots(const EdListTag* list, short view) {
    // Asking creates a missing entry, and new slots are all -1, so an unknown list or view shows
    // no fields.
    return GetTables()[list].slots[view];
}

void EdListSetCustomFieldSlots(const EdListTag* list, short view, const CustomFieldSlots& slots) {
    GetTables()[list].slots[view] = slots;
}

std::string EdListGetCustomFieldLabel(const EdListTag* list, int field) {
    const std::vector<std::string>& labels = GetTables()[list].labels;
    // With three labels, fields 0 to 2 have one; -1 and 3 give an empty text.
    return field >= 0 && field < std::ssize(labels) ? labels[field] : "";
}

void EdListSetCustomFieldLabels(const EdListTag* list, std::vector<std::string> labels) {
    GetTables()[list].labels = std::move(labels);
}

void EdListForgetCustomFields() { GetTables().clear(); }
