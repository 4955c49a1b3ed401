// The values of an item's custom fields: their rules, and the dialog in which they are entered.
#include "lists/items/el_citem_custom_fields.h"

#include "lists/customfields/customfieldcombobox.h"
#include "lists/items/el_citem.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/rollbook/list_locks.h"

using namespace ItemCustomForm;

namespace {

using Values = char[TOT_ITEM_CUSTOM_FIELDS][31];

// The first failure among the fields that are used and have no value. `index` becomes its field.
template <class GetValue>
ResultCode FindMissingValue(const CItem& item, GetValue getValue, int& index) {
    for (const short used : EdListGetCustomFieldSlots(item.GetList())) {
        // The test for an unused slot comes first, since its mark is no index that `getValue`
        // could be asked for.
        if (used == CustomFieldSlots::unused || *getValue(used)) continue;
        // Set before the check, so on failure it names the field at fault. After success it may
        // hold any empty field that passed and means nothing.
        index = used;
        const ResultCode result = CustomFieldsDataType::ValidateRequiredField(true, item, used);
        if (Result::Failed(result)) return result;
    }
    return Result::ok;
}

// Keeps what is typed apart from the item. `entered` is what the form edits, and `m_atOpening` is
// what it is compared with. ShowCustomFields carries the differences over to the item after OK.
class ValuesDialog final : public Dialog {
  public:
    ValuesDialog(CItem& edited, FormWinTag* itemForm) : item(edited), m_itemForm(itemForm) {
        // Both arrays are still all zeros here, so no field counts as changed and ReadValues fills
        // every one.
        ReadValues();
    }
    static ValuesDialog& Of(FormWinTag* form) {
        return static_cast<ValuesDialog&>(*static_cast<Dialog*>(FormWinGetRefCon(form)));
    }

    // Others may have entered something since, which stays.
    bool IsChanged(int index) const { return std::strcmp(entered[index], m_atOpening[index]) != 0; }

    CItem& item;
    Values entered = {};

  private:
    void OnReady() override {
        constexpr int texts = 12600, title = 1, unnamed = 2, noneIsDefined = 2075;
        const std::string name = *item.GetName() ? item.GetName() : Text(texts, unnamed);
        FormWinSetTitle(m_form, (Text(texts, title) + name).c_str());
        FormWinCenterWindow(m_form);
        CustomFieldsSetLabels(item.GetList(), m_form);
        CustomFieldsShowLabels(item.GetList(), m_form);
        // An unused first slot is taken to mean that no field is defined at all.
        if (EdListGetCustomFieldSlots(item.GetList()).At(0) == CustomFieldSlots::unused) {
            OneTimeNotice(noneIsDefined);
        } else if (item.GetValidateCustomFieldsOnCreate()) {
            CheckCustomFields(m_form);
            // Cleared whatever the check found, so the check on opening happens once for each
            // request.
            item.SetValidateCustomFieldsOnCreate(false);
        }
    }
    bool OnEntered(short object, const void* value) override {
        // The value fields have consecutive numbers: the object firstValueField + 2 is the field
        // with index 2.
        const int index = object - firstValueField;
        const char* text = static_cast<const char*>(value);
        ResultCode result = Result::ok;
        // Emptying a field is checked at once for an existing item that has a value there. For a
        // new item CheckCustomFields does this when the dialog is saved.
        if (item.IsNotNew() && !*text && *item.GetCustFieldData(index)) {
            result = CustomFieldsDataType::ValidateRequiredField(true, item, index);
        }
        if (!Result::Failed(result)) {
            result = CustomFieldsDataType::ValidateField(true, item, index, text);
        }
        if (Result::Failed(result)) EdListHandleReturn(result, &item, nullptr);
        return !Result::Failed(result);
    }
    FormClickReturnType OnClicked(short object) override {
        if (object == defineButton) {
            DefineItemCustomFields(m_form);
            // The item is brought up to date before its values are read again. Fields in which
            // something was typed keep their text.
            item.CatchUpWithFile();
            ReadValues();
            FormMgrRefresh(m_form, 1);
        }
        return object == defineButton ? clickStay : clickGoOn;
    }
    // What was typed stays while the item can't be changed.
    bool OnSave() override {
        if (Result::Failed(CheckCustomFields(m_form))) return false;
        int index = 0;
        while (index < TOT_ITEM_CUSTOM_FIELDS && !IsChanged(index)) ++index;
        // The loop ends at the total when nothing was changed, and then no lock is needed.
        // Otherwise the item must be locked already or the lock obtained now, or the dialog isn't
        // saved.
        return index == TOT_ITEM_CUSTOM_FIELDS || item.IsWriteLocked() ||
               EdListElementAcquireLock(&item, lockWrite, m_itemForm, item.GetAbstractType(),
                                        nullptr);
    }

    // Leaves what was typed.
    void ReadValues() {
        for (int index = 0; index < TOT_ITEM_CUSTOM_FIELDS; ++index) {
            // Skipping leaves the old opening value too, so the field still counts as changed and
            // will be stored.
            if (IsChanged(index)) continue;
            StoreText(m_atOpening[index], item.GetCustFieldData(index));
            // Copied from the opening value and not from the item, so the two are equal even if
            // storing altered the text.
            StoreText(entered[index], m_atOpening[index]);
        }
    }

    FormWinTag* m_itemForm;
    Values m_atOpening = {};
};

}  // namespace

ResultCode CItem::CheckCustFieldData(long index, const FieldText<31>& value) {
    if (index < 0 || index >= TOT_ITEM_CUSTOM_FIELDS) return Result::invalidArgument;
    if (IsNew()) {
        const Util::Status approved =
            ApproveDataEdListElement{ItemApproval::customValueOfNew, this}.ApproveAll();
        // Stands in when the refusal carries no code of its own. The value is used only if
        // approval failed.
        long refusal = Result::fail;
        approved.GetLongAttribute("HRESULT", refusal);
        if (!Succeeded(approved)) return static_cast<ResultCode>(refusal);
    }
    // Here the rules for required values and formats are passed over, and only AnyThatFits
    // decides.
    if (ServesProgram()) return AnyThatFits(value);
    const bool isSame = std::strcmp(value.c_str(), GetCustFieldData(index)) == 0;
    // Removing a value is what needs permission. A field that was empty already isn't held to the
    // requirement here.
    if (!*value.c_str() && !isSame) {
        const ResultCode required = CustomFieldsDataType::ValidateRequiredField(true, *this, index);
        if (Result::Failed(required)) return required;
    }
    // An existing item may keep a value that its field's format would no longer accept. For a new
    // item even an unchanged value is checked.
    if (IsNotNew() && isSame) return Result::ok;
    const ResultCode result =
        CustomFieldsDataType::ValidateField(true, *this, index, value.c_str());
    return Result::Failed(result) ? result : AnyThatFits(value);
}

ResultCode CItem::ValidateRequiredCustomFields() {
    // Only the result matters here, so the index found is dropped. CheckCustomFields uses it to
    // select the field.
    int index = 0;
    return FindMissingValue(
        *this, [&](short used) { return GetCustFieldData(used); }, index);
}

CustomFieldComboBox* CItem::GetCustomFieldCombo(int index) {
    if (index < 0 || index >= TOT_ITEM_CUSTOM_FIELDS) return nullptr;
    // Made when first asked for and then kept by the item. The caller gets a plain pointer and
    // must not delete it.
    std::shared_ptr<CustomFieldComboBox>& combo = m_edit.customFieldCombos[index];
    if (!combo) {
        combo = std::make_shared<CustomFieldComboBox>(index, CustomField::itemView, false, true);
    }
    return combo.get();
}

void CItem::ShowCustomFields(FormWinTag* form) {
    ValuesDialog dialog(*this, form);
    std::vector<FormBinding> bindings;
    for (int index = 0; index < TOT_ITEM_CUSTOM_FIELDS; ++index) {
        // The form writes straight into the dialog's arrays, so `dialog` has to outlive the
        // bindings' use in RunModal.
        bindings.emplace_back(firstValueField + index, &dialog.entered[index],
                              GetCustomFieldCombo(index));
    }
    if (dialog.RunModal(GetOVListsInstance(), values, form, bindings) != buttonOK) return;
    for (int index = 0; index < TOT_ITEM_CUSTOM_FIELDS; ++index) {
        // Fields that weren't touched are not written, so a value that came in from elsewhere
        // meanwhile isn't replaced by the older one.
        if (!dialog.IsChanged(index)) continue;
        const ResultCode result = SetCustFieldData(index, dialog.entered[index]);
        // A refused value is reported and the loop goes on, so the other changed fields are still
        // stored.
        if (Result::Failed(result)) EdListHandleReturn(result, this, nullptr);
    }
}

CItem& GetItemOfCustomFields(FormWinTag* dialog) { return ValuesDialog::Of(dialog).item; }

// Checks what is typed in the dialog, which the item doesn't have yet.
// ValidateRequiredCustomFields applies the same search to the item's own values.
ResultCode CheckCustomFields(FormWinTag* form) {
    ValuesDialog& dialog = ValuesDialog::Of(form);
    // An existing item may lack a required value, for instance if the requirement came later, and
    // can still be saved.
    if (dialog.item.IsNotNew()) return Result::ok;
    int index = 0;
    const ResultCode result = FindMissingValue(
        dialog.item, [&](short used) { return dialog.entered[used]; }, index);
    if (Result::Failed(result)) {
        EdListHandleReturn(result, &dialog.item, nullptr);
        // `index` was set by FindMissingValue to the field that failed, so the user is taken to
        // it.
        FormWinSelectObj(form, static_cast<short>(firstValueField + index), 0);
    }
    return result;
}

void CustomFieldsSetLabels(const EdListTag* list, FormWinTag* dialog) {
    for (short index = 0; index < TOT_ITEM_CUSTOM_FIELDS; ++index) {
        // Every field gets its label, used or not. CustomFieldsShowLabels decides which of them
        // are seen.
        FormWinSetObjTitle(dialog, firstValueField + index,
                           EdListGetCustomFieldLabel(list, index).c_str());
    }
}

void CustomFieldsShowLabels(const EdListTag* list, FormWinTag* dialog) {
    const CustomFieldSlots used = EdListGetCustomFieldSlots(list);
    for (short index = 0; index < TOT_ITEM_CUSTOM_FIELDS; ++index) {
        Show(dialog, std::ranges::count(used, index) > 0, firstValueField + index);
    }
}
