#include "platform/rollbook/custom_field_component.h"

#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/custom_field_tables.h"

ElCustomFieldsComponent::ElCustomFieldsComponent(int dictId, EdListTag* list, short view,
                                                 DictPlace values, int count, int slots)
    : CElComponent(dictId, customFields, slots, GetOVWinInstance(), list, 1),
      m_view(view),
      m_values(values),
      m_count(count) {}

bool ElCustomFieldsComponent::InitCustomFieldsComponent(short slots) {
    if (!ComponentIsRegistered(GetDictId(), 1)) return false;
    m_slots = slots;
    return !GetEntries().empty() || ElDictInitCustomFields();
}

bool ElCustomFieldsComponent::ElDictInitCustomFields() {
    for (int index = 0; index < m_count; ++index) {
        const DictPlace at = m_values.Entry(index, m_count);
        if (!InitEntry({.field = static_cast<short>(index + 1),
                        .type = dictText,
                        .at = at,
                        .width = static_cast<short>(at.recordSize - 1)})) {
            return false;
        }
    }
    return true;
}

bool ElCustomFieldsComponent::FieldIsUsedRuntime(short field, short) {
    const CustomFieldSlots used = EdListGetCustomFieldSlots(m_list, m_view);
    for (int slot = 0; Find(field) && slot < m_slots; ++slot) {
        if (used.At(slot) == field - 1) return true;
    }
    return false;
}

std::string ElCustomFieldsComponent::GetLabel(short field) const {
    return EdListGetCustomFieldLabel(m_list, field - 1);
}
