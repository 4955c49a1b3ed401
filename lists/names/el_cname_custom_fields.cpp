// The values that a name has for the company's custom fields. The data types of the fields bind
// people, but not programs that are served.
#include "lists/customfields/customfieldcombobox.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/names/name_form_objects.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/tabs.h"
#include "platform/rollbook/undo.h"

using namespace OvEnumerations;
using namespace NameForm;

namespace {

// Gives out, checks and presents the values of a name's custom fields. A proposed value passes
// CheckCustFieldData, while ValidateRequiredCustomFields goes through the required fields of a new
// name and leads the person to the first that is refused. Both leave the rules of the data types
// to CustomFieldsDataType, and neither applies them when a program is served. The combo boxes are
// made on first use and kept in the name's workspace.
bool IsField(long index) { return index >= 0 && index < CName::customFieldCount; }

void LeadToField(FormWinTag* form, NameTypeType type, int field, int row) {
    constexpr struct {
        short tabs, page;
    } places[] = {{customerTabs, customerMorePage},
                  {vendorTabs, vendorMorePage},
                  {employeeTabs, employeeMorePage}};
    // The type itself is the index into places, so the rows must keep the order of the name types.
    // A type above NAME_EMPLOYEE has no row; ValidateRequiredCustomFields returns before such a
    // name gets here.
    FOTabSetActiveTab(form->Find(places[type].tabs), places[type].page, 1);
    const FormObjTag* table = form->Find(customFieldTable);
    if (table && table->shown && table->rows) {
        FormWinSelectObj(form, customFieldTable, selectAll);
        TableSelectRow(table->rows.get(), row, false, 1, false);
    } else {
        FormWinSelectObj(form, static_cast<short>(firstCustomField + field), selectAll);
    }
}

}  // namespace

const char (&CName::GetCustFieldData(long index) const)[31] {
    if (index != -1 && !IsField(index)) {
        Util::Ops::Log(Util::Ops::cannotContinue, "Invalid index for custom field data");
    }
    return Read(placeOfCustFieldData.At(index));
}

ResultCode CName::CheckCustFieldData(long index, CustFieldDataGiven text) {
    constexpr int changeCustomField = 13;
    const Util::Status approved = ApproveDataEdListElement{changeCustomField, this}.ApproveAll();
    if (long refusal = Result::fail; approved.Failed()) {
        approved.GetLongAttribute("HRESULT", refusal);
        return static_cast<ResultCode>(refusal);
    }
    // This stands before the question of who is served, so programs are held to the length too. An
    // index outside the fields gets the same code as a text that does not fit.
    if (!text.Fits() || !IsField(index)) return ListResult::textTooLong;
    if (ServesProgram()) return Result::ok;

    const int field = static_cast<int>(index);
    const std::string value = text.c_str(), current = GetCustFieldData(index);
    ResultCode result = Result::ok;
    if (value.empty() && !current.empty()) {
        result = CustomFieldsDataType::ValidateRequiredField(true, *this, field);
    }
    // A name that is not new may keep its value unchanged without the type being checked again; a
    // new name has even an equal value checked.
    if (Result::Failed(result) || (IsNotNew() && value == current)) return result;
    return CustomFieldsDataType::ValidateField(true, *this, field, value.c_str());
}

ResultCode CName::ValidateRequiredCustomFields(FormWinTag* form) {
    if (ServesProgram() || IsNotNew() || EdListIsRestored(*this) || GetType() > NAME_EMPLOYEE) {
        return Result::ok;
    }
    int row = 0;
    for (const int field : EdListGetCustomFieldSlots(GetList(), GetView())) {
        if (!IsField(field)) continue;
        const ResultCode result =
            *GetCustFieldData(field)
                ? Result::ok
                : CustomFieldsDataType::ValidateRequiredField(true, *this, field);
        if (Result::Failed(result)) {
            if (form) LeadToField(form, GetType(), field, row);
            return result;
        }
        // Slots that are no field are skipped without being counted, so row stays the position
        // among the real fields, which LeadToField selects in the table.
        ++row;
    }
    return Result::ok;
}

CustomFieldComboBox* CName::GetCustomFieldCombo(int index, short view) {
    if (!IsField(index)) return nullptr;
    auto& combo = GetWorkspace().customFieldCombos[index];
    if (!combo) combo = std::make_shared<CustomFieldComboBox>(index, view, false, false);
    return combo.get();
}

CustomFieldComboBox* CName::GetTableCFCombo(short view) {
    // The table's combo box has the slot after those of the fields, so the array needs
    // customFieldCount + 1 places. The view counts only in the call that creates the box.
    auto& combo = GetWorkspace().customFieldCombos[customFieldCount];
    if (!combo) combo = std::make_shared<CustomFieldComboBox>(-1, view, true, false);
    return combo.get();
}
