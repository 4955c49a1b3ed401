// The dialog in which the custom fields of items are defined. One user at a time has it, and nobody
// changes a form template meanwhile, since templates show the fields.
#include <algorithm>

#include "lists/customfields/cfformatmodels.h"
#include "lists/customfields/editcustommultipick.h"
#include "lists/customfields/selectcustitemtype.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_custom_fields.h"
#include "lists/small/el_style.h"
#include "platform/basekit/trim.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/rollbook/feature_lock.h"
#include "platform/rollbook/list_locks.h"

using namespace ItemCustomForm;

namespace {

enum Message {
    shownOnForm = 616,
    usedWithoutName = 1238,
    nameOfItemField = 1419,
    nameOfNameField = 1454,
    renamesUsedField = 2071,
    useHasChanged = 2072,
    noMoreFields = 2248,
    reformatsUsedField = 2364,
};

using Row = CFItemDefTableDataType;

bool IsPickList(int format) {
    return format == CustomField::pickOnly || format == CustomField::pickOrText;
}

// The two kinds of pick list are one entry of the drop-down.
int FormatOf(const CustItemFieldElementTag& field) {
    const int format = field.dataType.GetTypeId();
    return IsPickList(format) ? CustomField::pickOnly : format;
}

void SetFormat(CustomFieldsDataType& type, int format) {
    type.SetTypeId(format);
    ApplyCustomFieldFormatModel(type);
}

// Whether to go on with a change of a field for which items have values.
bool MayChangeUsed(int index, Message question) {
    return CCustomFieldDefs::CustomDictIndexInUse(CustomField::ofNames + index) < 0 ||
           OneTimeMessage(nullptr, question, nullptr, nullptr) != 0;
}

// A row shows its field. A cell's change is carried into the field, or undone by showing it again.
class DefinitionsTable final : public TableSource<Row> {
  public:
    explicit DefinitionsTable(CustItemFieldDfnTag& definitions) : m_definitions(definitions) {
        BuildItemDefTableRows(m_rows, &definitions);
    }

  private:
    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    Row& RowAt(int row) override { return m_rows[row]; }
    std::vector<FormBinding> GetColumns() override {
        return {{useColumn, Cell(&Row::use)},
                {nameColumn, Cell(&Row::name)},
                {formatColumn, Cell(&Row::format), BuildCustomFieldFormatPickList(&m_definitions)},
                {inTransactionsColumn, Cell(&Row::inTransactions)},
                {inListColumn, Cell(&Row::inList)}};
    }
    bool CanInsert(int) override {
        OVWarnMsgO(noMoreFields);
        return false;
    }
    bool OnCellEntered(int row, short column, const void* value) override {
        return column != nameColumn || IsFreeName(row, *static_cast<const Util::TString*>(value));
    }
    void OnCellChanged(int row, short column) override {
        m_definitions.isChanged = true;
        const Row entered = m_rows[row];
        if (column == useColumn) ChangeUse(row, entered.use);
        if (column == nameColumn) ChangeName(row, entered.name);
        if (column == formatColumn) ChangeFormat(row, entered.format);
        if (column == inTransactionsColumn) Require(row, false, entered.inTransactions);
        if (column == inListColumn) Require(row, true, entered.inList);
        m_rows[row] = Show(m_definitions.fields[row]);
    }

    bool IsFreeName(int row, Util::TString name) const;
    void ChangeUse(int row, bool isUsed);
    void ChangeName(int row, Util::TString name);
    void ChangeFormat(int row, int format);
    void Require(int row, bool inList, bool isRequired);

    CustItemFieldDfnTag& m_definitions;
    std::vector<Row> m_rows;

  public:
    static Row Show(const CustItemFieldElementTag& field) {
        const bool hasFormat = *field.label || field.dataType.GetTypeId() != CustomField::anyText;
        return {field.label, field.inUse, hasFormat ? FormatOf(field) : noFormat,
                field.dataType.GetTxnRequire(), field.dataType.GetListRequire()};
    }
};

bool DefinitionsTable::IsFreeName(int row, Util::TString name) const {
    name.Trim();
    const auto isTaken = [&](const char* label, Message warning) {
        const bool isSame =
            Util::CompareStrings(label, name.c_str(), Util::LetterCase::ignore) == 0;
        if (isSame) OVWarnMsgO3(warning);
        return isSame;
    };
    if (name.IsEmpty()) return true;
    for (int other = 0; other < CustomField::ofItems; ++other) {
        if (other != row && isTaken(m_definitions.fields[other].label, nameOfItemField))
            return false;
    }
    const CCustomFieldDefs all;
    for (int other = 0; other < CustomField::ofNames; ++other) {
        if (isTaken(all.CustomDictGetLabelDirectIndex(other), nameOfNameField)) return false;
    }
    return true;
}

void DefinitionsTable::ChangeUse(int row, bool isUsed) {
    CustItemFieldElementTag& field = m_definitions.fields[row];
    if (!isUsed && CCustomFieldDefs::IsItemCustomDictOnForm(row)) return OVWarnMsgO(shownOnForm);
    field.inUse = isUsed;
    m_definitions.isUseChanged = true;
    if (isUsed) return;
    field.dataType.SetTxnRequire(false);
    field.dataType.SetListRequire(false);
}

void DefinitionsTable::ChangeName(int row, Util::TString name) {
    CustItemFieldElementTag& field = m_definitions.fields[row];
    name.Trim();
    if (name == field.label || !MayChangeUsed(row, renamesUsedField)) return;
    if (name.IsEmpty() || Show(field).format == noFormat) {
        SetFormat(field.dataType, CustomField::anyText);
    }
    StoreText(field.label, name.c_str());
}

void DefinitionsTable::ChangeFormat(int row, int format) {
    CustomFieldsDataType& type = m_definitions.fields[row].dataType;
    const bool onlyEditsChoices = format == editChoices && IsPickList(type.GetTypeId());
    if (!onlyEditsChoices && !MayChangeUsed(row, reformatsUsedField)) return;
    if (format != editChoices && format != CustomField::pickOnly) {
        SetFormat(type, std::max<int>(format, CustomField::anyText));
    } else if (EditCustomMultiPick().ShowDialog(&m_table->window, type) == buttonOK) {
        ApplyCustomFieldFormatModel(type);
    }
}

void DefinitionsTable::Require(int row, bool inList, bool isRequired) {
    CustItemFieldElementTag& field = m_definitions.fields[row];
    isRequired = isRequired && SelectCustItemType().ShowDialog(&m_table->window, field.dataType,
                                                               inList) == buttonOK;
    inList ? field.dataType.SetListRequire(isRequired) : field.dataType.SetTxnRequire(isRequired);
    if (isRequired && !field.inUse) ChangeUse(row, true);
}

class DefinitionsDialog final : public Dialog {
  public:
    CustItemFieldDfnTag definitions;

  private:
    void OnReady() override { FormWinCenterWindow(m_form); }
    bool OnSave() override {
        const auto lacksName = [](const auto& field) { return field.inUse && !*field.label; };
        if (std::ranges::any_of(definitions.fields, lacksName)) {
            OVErrorMsgO(0, std::source_location::current(),
                        Text(Strings::moreRefusals, usedWithoutName).c_str(), true);
            return false;
        }
        if (definitions.isUseChanged) OneTimeMessage(nullptr, useHasChanged, nullptr, nullptr);
        // What a person has entered stays in the dialog when it can't be stored.
        const Util::Status status =
            definitions.isChanged ? SaveCustomItemFields(&definitions) : Util::Status();
        if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
        return status.Succeeded();
    }
};

}  // namespace

void GetCustomItemFields(CustItemFieldDfnTag* definitions) {
    *definitions = {};
    const CCustomFieldDefs all;
    const CustomFieldSlots used = EdListGetCustomFieldSlots(GetItemListPtr());
    for (int index = 0; index < CustomField::ofItems; ++index) {
        CustItemFieldElementTag& field = definitions->fields[index];
        all.GetItemCustomDictData(field, index);
        StoreText(field.label, std::string(Util::Trimmed(field.label)).c_str());
        field.inUse = std::ranges::count(used, index) > 0;
    }
}

Util::Status SaveCustomItemFields(const CustItemFieldDfnTag* pDfn) {
    if (!Util::Ops::Verify(pDfn, "pDfn")) {
        const char* text = "Cannot Continue--check for pDfn failed.";
        Util::Ops::Log(Util::Ops::cannotContinue, text);
        return {Result::nullPointer, text};
    }
    const Util::Status status = CCustomFieldDefs().ChangeItemCustomFieldDictLabel(pDfn->fields);
    if (status.Succeeded()) CNotify<CNotifyDataCustFieldChanged>::NotifyAll({GetItemListPtr()});
    return status;
}

void BuildItemDefTableRows(std::vector<Row>& rows, CustItemFieldDfnTag* definitions) {
    rows.clear();
    for (CustItemFieldElementTag& field : definitions->fields) {
        if (!*field.label) field.dataType.SetTypeId(CustomField::anyText);
        rows.push_back(DefinitionsTable::Show(field));
    }
}

std::unique_ptr<PickListTag> BuildCustomFieldFormatPickList(
    const CustItemFieldDfnTag* definitions) {
    CFFormatModelList models;
    for (const CustItemFieldElementTag& field : definitions->fields) {
        const CustomFieldsDataType& type = field.dataType;
        const CFFormatModel& model = models.GetByID(type.GetTypeId());
        if (model.GetID() == type.GetTypeId()) {
            if (type.GetVersion() < 1 || type.GetVersion() == model.GetVersion()) continue;
            models.RemoveElementByID(type.GetTypeId());
        }
        models.emplace_back(type.GetTypeId(), type.GetVersion(), type.GetName(), type.GetPattern(),
                            type.GetHintText(), type.GetErrorText());
        std::sort(models.begin(), models.end());
    }
    auto formats = PickListNew();
    for (const CFFormatModel& model : models) {
        if (model.GetID() < 0 || IsPickList(model.GetID())) continue;
        PickListAddItem(formats.get(), model.GetID(), model.GetName().c_str());
    }
    PickListAddItem(formats.get(), CustomField::pickOnly,
                    models.GetByID(CustomField::pickOnly).GetName().c_str());
    PickListAddItem(formats.get(), separator, PickListTag::separator);
    PickListAddItem(formats.get(), editChoices, "Edit multi-choice list...");
    return formats;
}

void DefineCustomItemFields(FormWinTag* valuesDialog) {
    constexpr int definingCustomFields = 42;
    CItem& item = GetItemOfCustomFields(valuesDialog);
    if (ApproveDataEdListElement{ItemApproval::defineCustomFields, &item}.ApproveAll().Failed()) {
        return;
    }
    CFeatureLock feature;
    if (!feature.AcquireLock(nullptr, GetOVWinInstance(), definingCustomFields)) {
        return MU_FeatureLockMsg(definingCustomFields);
    }
    const std::unique_ptr<EdListWriteLockList, decltype(&ReleaseEntireCustomStyleList)> templates(
        LockEntireCustomStyleList(), ReleaseEntireCustomStyleList);
    if (!templates) return;

    RefreshCustomFieldDefinitions();
    DefinitionsDialog dialog;
    GetCustomItemFields(&dialog.definitions);
    DefinitionsTable table(dialog.definitions);
    if (dialog.RunModal(GetOVListsInstance(), definitions, valuesDialog,
                        {{definitionsTable, &table}}) == buttonOK) {
        CustomFieldsSetLabels(item.GetList(), valuesDialog);
        CustomFieldsShowLabels(item.GetList(), valuesDialog);
    }
}
