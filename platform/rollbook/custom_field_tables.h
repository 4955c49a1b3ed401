// What the engine keeps of the custom fields of a list while a company file is open: which of them
// each view shows, and what they are called in reports. Only the definitions of the fields write
// these tables; forms and rules read them.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "platform/toolbench/notify.h"

class EdListTag;

// The numbers of the fields that a view shows, in their order, and then -1.
struct CustomFieldSlots : std::array<short, 15> {
    static constexpr short unused = -1;

    CustomFieldSlots() { fill(unused); }
    // Unused too for a slot that there isn't.
    short At(int slot) const { return slot >= 0 && slot < std::ssize(*this) ? at(slot) : unused; }
};

// Names have slots in the views of customers, vendors and employees; items in view 0.
CustomFieldSlots EdListGetCustomFieldSlots(const EdListTag* list, short view = 0);
void EdListSetCustomFieldSlots(const EdListTag* list, short view, const CustomFieldSlots& slots);
// By the number of the field; empty for one that isn't defined.
std::string EdListGetCustomFieldLabel(const EdListTag* list, int field);
void EdListSetCustomFieldLabels(const EdListTag* list, std::vector<std::string> labels);
void EdListForgetCustomFields();

// The definitions of a list's custom fields have changed.
struct CNotifyDataCustFieldChanged {
    EdListTag* m_list;
};
using CNotifyDataCustomFieldsChanged = CNotifyDataCustFieldChanged;
