/*
 * Ties a combo box to the definition of one custom field and keeps the two in step. The
 * constructor, SetIndex and OnNotify lead to Init, which turns the index into a field number,
 * takes over that field's data type and refills the list. The button, the popup and the search
 * then go by m_type alone, so it has to be up to date before ShowButtonIfNeeded runs.
 */
#include "lists/customfields/customfieldcombobox.h"

#include "frame/registry.h"
#include "lists/customfields/customfielddefs.h"
#include "platform/basekit/ops.h"
#include "platform/formsmith/form_object.h"

CustomFieldComboBox::CustomFieldComboBox(int index, short view, bool defer, bool itemSlotCheck)
    : m_index(index), m_view(view), m_itemSlotCheck(itemSlotCheck) {
    if (!defer) Init();
}

bool CustomFieldComboBox::IsMultiPick(const CustomFieldsDataType& type) {
    return type.GetTypeId() == CustomField::pickOnly || type.GetTypeId() == CustomField::pickOrText;
}

int CustomFieldComboBox::GetDictIndex(int field) const {
    return IsOnItemForm() ? CustomField::ofNames + field : field;
}

int CustomFieldComboBox::GetIndexAdjustedForView(int index) const {
    if (!IsOnItemForm()) {
        return m_view == 0 ? index : EdListGetCustomFieldSlots(GetNameListPtr(), m_view).At(index);
    }
    const CustomFieldSlots slots = EdListGetCustomFieldSlots(GetItemListPtr());
    if (!m_itemSlotCheck) return slots.At(index);
    // Here the index is itself a field number, so it is searched for among the slots. MakeSlots
    // enters fields in ascending order, so field n stands in slot n or earlier and the search can
    // end there. With fields 0, 2 and 5 in use, index 2 is found in slot 1, while index 3 meets 0,
    // 2, 5 and gives unused.
    for (int slot = 0; slot <= index && slots.At(slot) != CustomFieldSlots::unused; ++slot) {
        if (slots.At(slot) == index) return index;
    }
    return CustomFieldSlots::unused;
}

void CustomFieldComboBox::Init() {
    if (const int field = GetIndexAdjustedForView(m_index); field >= 0) {
        m_type = CCustomFieldDefs().GetCustomDictData(GetDictIndex(field));
    }
    FillPickList();
}

void CustomFieldComboBox::FillPickList() {
    // Emptied before the check, so that a field which turns from a pick list into plain text loses
    // its old choices.
    ResetComboBox();
    if (!IsMultiPick(m_type)) return;
    long id = 0;
    for (const Util::TString& choice : m_type.GetPickChoices()) AddItem(id++, choice);
}

void CustomFieldComboBox::SetIndex(int index) {
    m_index = index;
    Init();
}

void CustomFieldComboBox::ShowButtonIfNeeded(FormObjTag* object) {
    const bool isNeeded = IsButtonEnabled() && IsPopupEnabled();
    (isNeeded ? UserFieldSelListCreateButton : DestroyFieldButton)(object, 1);
}

void CustomFieldComboBox::SetupCFCombo(FormObjTag* hFormObj, int index) {
    Util::Ops::Verify(hFormObj, "hFormObj != 0");
    if (!hFormObj || hFormObj->kind != FormObjTag::comboBox) return;
    auto* pCFCombo = dynamic_cast<CustomFieldComboBox*>(FormObjGetComboBox(hFormObj));
    Util::Ops::Verify(pCFCombo, "pCFCombo != 0");
    if (!pCFCombo) return;
    pCFCombo->SetIndex(index);
    pCFCombo->ShowButtonIfNeeded(hFormObj);
}

long CustomFieldComboBox::OnSearch(const Util::TString& text, SearchModeType mode) {
    if (!IsMultiPick(m_type)) return noSelection;
    if (text.IsEmpty()) PickListResetIsItemHidden(GetPickList());
    return PickListComboSearchSubString(text.c_str(), GetPickList(), mode);
}

void CustomFieldComboBox::OnNotify(const CNotifyDataCustomFieldsChanged* change) {
    if (!change) Util::Ops::Log(Util::Ops::warning, "Why is OnNotify getting a null parameter");
    if (GetIndexAdjustedForView(m_index) < 0) return;
    // Init overwrites m_type, so the old answer is kept first. The button is touched only if it
    // differs afterwards.
    const bool wasMultiPick = IsMultiPick(m_type);
    Init();
    if (IsMultiPick(m_type) != wasMultiPick && GetFormObj()) ShowButtonIfNeeded(GetFormObj());
}
