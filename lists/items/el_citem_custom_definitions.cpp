// The dialog in which the custom fields of items are defined.
#include <algorithm>

#include "lists/customfields/selectcustitemtype.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_custom_fields.h"

using namespace ItemCustomForm;

namespace {

using Row = CFItemDefTableDataType;

// A row is a copy for display. Entries have to reach the definition itself, which Use and Require
// see to.
Row ShowField(const CustItemFieldElementTag& field) {
    return {field.label, field.inUse, CustomField::GetShownFormat(field.label, field.dataType),
            field.dataType.GetTxnRequire(), field.dataType.GetListRequire()};
}

// Declared ahead because the table's constructor needs it, while the dialog it looks into is
// defined after the table.
CustItemFieldDfnTag& DefinitionsOf(const FormWinTag& dialog);

class ItemFieldsTable final : public CustomField::DefinitionsTable<CustItemFieldDfnTag, Row> {
  public:
    explicit ItemFieldsTable(TeskTableTag& table)
        : DefinitionsTable(DefinitionsOf(table.window), CustomField::ofNames, nameColumn,
                           formatColumn) {
        // This also changes the definitions: fields without a label get the type for any text.
        BuildItemDefTableRows(m_rows, &m_definitions);
    }

  private:
    std::vector<FormBinding> GetColumns() override {
        return {{useColumn, Cell(&Row::use)},
                {nameColumn, Cell(&Row::name)},
                {formatColumn, Cell(&Row::format), BuildCustomFieldFormatPickList(&m_definitions)},
                {inTransactionsColumn, Cell(&Row::inTransactions)},
                {inListColumn, Cell(&Row::inList)}};
    }
    Row Show(int row) const override { return ShowField(m_definitions.fields[row]); }
    // Only the three check box columns are dealt with here, and each entry leads to one call of
    // Use or Require.
    void ChangeUse(int row, short column, const Row& entered) override {
        if (column == useColumn) Use(row, entered.use);
        if (column == inTransactionsColumn) Require(row, false, entered.inTransactions);
        if (column == inListColumn) Require(row, true, entered.inList);
    }

    void Use(int row, bool isUsed);
    void Require(int row, bool inList, bool isRequired);
};

void ItemFieldsTable::Use(int row, bool isUsed) {
    constexpr int shownOnForm = 616;
    CustItemFieldElementTag& field = m_definitions.fields[row];
    // The refusal comes before any change, so a field that is on a form keeps its use and its
    // requirements.
    if (!isUsed && CCustomFieldDefs::IsItemCustomDictOnForm(row)) return OVWarnMsgO(shownOnForm);
    field.inUse = isUsed;
    m_definitions.isUseChanged = true;
    if (isUsed) return;
    // A field taken out of use loses both requirements, so it can't go on demanding a value that
    // nobody can enter.
    field.dataType.SetTxnRequire(false);
    field.dataType.SetListRequire(false);
}

void ItemFieldsTable::Require(int row, bool inList, bool isRequired) {
    CustItemFieldElementTag& field = m_definitions.fields[row];
    // The type dialog opens just when a requirement is turned on. Leaving it other than by OK
    // counts as not required, and that is what gets stored.
    isRequired = isRequired && SelectCustItemType().ShowDialog(&m_table->window, field.dataType,
                                                               inList) == buttonOK;
    inList ? field.dataType.SetListRequire(isRequired) : field.dataType.SetTxnRequire(isRequired);
    // Requiring a field puts it to use. Going through Use records the change as well, and with
    // `true` it returns before the lines that would clear the requirement just set.
    if (isRequired && !field.inUse) Use(row, true);
}

// Holds the definitions while they are edited. The table finds them through DefinitionsOf, and
// Store saves them from here.
class ItemFieldsDialog final : public CustomField::DefinitionsDialog {
  public:
    CustItemFieldDfnTag definitions;

  private:
    bool UsesFieldWithoutLabel() const override {
        // An empty label is allowed as long as the field isn't used.
        return std::ranges::any_of(definitions.fields,
                                   [](const auto& field) { return field.inUse && !*field.label; });
    }
    bool IsUseChanged() const override { return definitions.isUseChanged; }
    Util::Status Store() override {
        return definitions.isChanged ? SaveCustomItemFields(&definitions) : Util::Status();
    }
};

// The window's pointer is read back as a Dialog and then narrowed without a check, so the window
// must be one that an ItemFieldsDialog runs.
CustItemFieldDfnTag& DefinitionsOf(const FormWinTag& dialog) {
    return static_cast<ItemFieldsDialog*>(static_cast<Dialog*>(FormWinGetRefCon(&dialog)))
        ->definitions;
}

}  // namespace

std::int64_t Row::CFItemDefTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                     std::int64_t lData2) {
    return TableSourceProcedure<ItemFieldsTable>(table, message, lData1, lData2);
}

void GetCustomItemFields(CustItemFieldDfnTag* definitions) {
    *definitions = {};
    const CCustomFieldDefs all;
    const CustomFieldSlots used = EdListGetCustomFieldSlots(GetItemListPtr());
    for (int index = 0; index < CustomField::ofItems; ++index) {
        CustItemFieldElementTag& field = definitions->fields[index];
        all.GetItemCustomDictData(field, index);
        // The trimmed text goes through a string of its own because it is written back over the
        // label it was taken from.
        StoreText(field.label, std::string(Util::Trimmed(field.label)).c_str());
        // The slots hold the numbers of the used fields. If 2 and 0 are among them, fields 0 and 2
        // are in use, whatever their order.
        field.inUse = std::ranges::count(used, index) > 0;
    }
}

Util::Status SaveCustomItemFields(const CustItemFieldDfnTag* pDfn) {
    // The function passed here is the part that is particular to items: it puts their definitions
    // into the set that SaveDefinitions hands it.
    return CustomField::SaveDefinitions(pDfn, "pDfn", GetItemListPtr(), [&](CCustomFieldDefs& all) {
        return all.ChangeItemCustomFieldDictLabel(pDfn->fields);
    });
}

void BuildItemDefTableRows(std::vector<Row>& rows, CustItemFieldDfnTag* definitions) {
    rows.clear();
    for (CustItemFieldElementTag& field : definitions->fields) {
        // Must come before ShowField, which works out the shown format from the type.
        if (!*field.label) field.dataType.SetTypeId(CustomField::anyText);
        rows.push_back(ShowField(field));
    }
}

std::unique_ptr<PickListTag> BuildCustomFieldFormatPickList(
    const CustItemFieldDfnTag* definitions) {
    return CustomField::BuildFormatPickList(definitions->fields);
}

void DefineCustomItemFields(FormWinTag* valuesDialog) {
    CItem& item = GetItemOfCustomFields(valuesDialog);
    // Approval is asked for before the lock is taken, so a refusal leaves nothing to release.
    if (ApproveDataEdListElement{ItemApproval::defineCustomFields, &item}.ApproveAll().Failed()) {
        return;
    }
    // Held until the method returns, and so during the reading, the editing, the saving and the
    // update of the labels.
    const CustomField::DefiningLock lock;
    if (!lock) return;

    ItemFieldsDialog dialog;
    // Read after the lock is held, so that the editing doesn't start from definitions fetched
    // before it.
    GetCustomItemFields(&dialog.definitions);
    if (dialog.RunModal(GetOVListsInstance(), definitions, valuesDialog,
                        {{definitionsTable, Row::CFItemDefTableProc}}) == buttonOK) {
        // The dialog with the values is still open underneath and has to follow the new labels and
        // the new choice of fields.
        CustomFieldsSetLabels(item.GetList(), valuesDialog);
        CustomFieldsShowLabels(item.GetList(), valuesDialog);
    }
}
