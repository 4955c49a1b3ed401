/*
 * Lets people define the custom fields of names and fill them in. The two tables treat their data
 * differently. The definitions table changes a copy, which GetCustomNameFields fills and the
 * dialog's Store hands to SaveCustomNameFields, while the values table writes each entry straight
 * into the name of the form, under that name's write lock. LaunchDefineCustomFields joins the two:
 * it takes its locks, runs the dialog on the copy and, after OK, empties the form's name of the
 * values whose definitions are gone.
 */
#include "lists/names/el_name_custom_fields.h"

#include "lists/customfields/customfieldcombobox.h"
#include "lists/customfields/definitions_dialog.h"
#include "lists/names/el_cname.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/list_locks.h"

using namespace OvEnumerations;
using namespace NameCustomForm;

namespace {

using Field = CustNameFieldElementTag;

// The types of names that have custom fields.
constexpr struct Use {
    NameTypeType type;
    short column;
    // A pointer to the flag lets one piece of code serve all three types, as in
    // `field.*use.isUsed`.
    std::uint8_t Field::*isUsed;
    // The text in Strings::refusals for a type that already has as many fields as can be shown.
    int tooMany;
    // Also the number of the warning that RemoveUse gives while a template shows the field.
    int shownOnForm;  // 0 where no template shows them
} uses[] = {
    {NAME_CUSTOMER, customersColumn, &Field::customers, 493, 614},
    {NAME_VENDOR, vendorsColumn, &Field::vendors, 494, 615},
    {NAME_EMPLOYEE, employeesColumn, &Field::employees, 495, 0},
};

bool IsUsed(const Field& field) { return field.customers || field.vendors || field.employees; }

// A lock that is already held counts as success, so calling this again before each change is
// harmless. Only otherwise is one asked for on behalf of the form.
bool TakeWriteLock(CName& name, FormWinTag* form) {
    return name.IsWriteLocked() ||
           EdListElementAcquireLock(&name, lockWrite, form, name.GetAbstractType(), nullptr);
}

// The definitions.

struct CFNameDefTableRow {
    // Show fills a row by position, so the order of these members must stay that of its list.
    Util::TString name;
    std::uint8_t customers = 0, vendors = 0, employees = 0;
    std::int32_t format = CustomField::noFormat;
    std::uint8_t inTransactions = 0, inList = 0;  // required there
};

class CFNameDefTableDataType final
    : public CustomField::DefinitionsTable<CustNameFieldEditTag, CFNameDefTableRow> {
    using Row = CFNameDefTableRow;

  public:
    // There is one row for each field, in the same order, so a row's number is also the index of
    // its field. Everything below relies on that.
    explicit CFNameDefTableDataType(CustNameFieldEditTag& edited)
        : DefinitionsTable(edited, 0, labelColumn, formatColumn) {
        for (Field& field : edited.fields) {
            // A field without a label has its type reset first, because the row made next is read
            // from it.
            if (!*field.label) field.dataType.SetTypeId(CustomField::anyText);
            // The size before the push is the index of the field at hand.
            m_rows.push_back(Show(static_cast<int>(m_rows.size())));
        }
    }

  private:
    std::vector<FormBinding> GetColumns() override {
        return {{labelColumn, Cell(&Row::name)},
                {customersColumn, Cell(&Row::customers)},
                {vendorsColumn, Cell(&Row::vendors)},
                {employeesColumn, Cell(&Row::employees)},
                {formatColumn, Cell(&Row::format), BuildFormatModelPickList(&m_definitions)},
                {inTransactionsColumn, Cell(&Row::inTransactions)},
                {inListColumn, Cell(&Row::inList)}};
    }
    Row Show(int row) const override {
        const Field& field = m_definitions.fields[row];
        return {field.label,
                field.customers,
                field.vendors,
                field.employees,
                CustomField::GetShownFormat(field.label, field.dataType),
                field.dataType.GetTxnRequire(),
                field.dataType.GetListRequire()};
    }
    // For the columns of the types, what was entered isn't read: the stored flag is turned over.
    // What is neither one of those nor the list column is taken as the requirement in
    // transactions.
    void ChangeUse(int row, short column, const Row& entered) override {
        Field& field = m_definitions.fields[row];
        const auto use = std::ranges::find(uses, column, &Use::column);
        if (use != std::end(uses)) {
            field.*use->isUsed ? RemoveUse(row, *use) : AddUse(field, *use);
        } else if (column == inListColumn) {
            // The order matters: MayBeRequired warns, so it is asked only when the mark is being
            // set. Clearing it passes without a word.
            field.dataType.SetListRequire(entered.inList && MayBeRequired(field));
        } else {
            field.dataType.SetTxnRequire(entered.inTransactions && MayBeRequired(field));
        }
    }

    void AddUse(Field& field, const Use& use) {
        // Counted before the field is added: with one fewer than mostShown it still goes in and
        // fills the last place, with mostShown it is refused.
        if (std::ranges::count_if(m_definitions.fields, use.isUsed) >= CustomField::mostShown) {
            const std::string most = std::to_string(CustomField::mostShown);
            return OVWarnMsgO(Text(Strings::refusals, use.tooMany, most).c_str());
        }
        field.*use.isUsed = true;
        if (use.shownOnForm) m_definitions.isUseChanged = true;
    }
    // A field stays in use as long as a template for that type shows it. Employees have no such
    // template, so for them the question is skipped.
    void RemoveUse(int row, const Use& use) {
        if (use.shownOnForm && CCustomFieldDefs::IsNameCustomDictOnForm(row, use.type)) {
            return OVWarnMsgO(use.shownOnForm);
        }
        Field& field = m_definitions.fields[row];
        field.*use.isUsed = false;
        // The requirements belong to the field, not to a type. If customers and vendors use it,
        // giving up customers leaves them as they are; giving up vendors as well clears both.
        if (IsUsed(field)) return;
        field.dataType.SetTxnRequire(false);
        field.dataType.SetListRequire(false);
    }
    // Not a mere question: it tells the user why when the answer is no.
    static bool MayBeRequired(const Field& field) {
        constexpr int isNotUsed = 2250;
        if (!IsUsed(field)) OVWarnMsgO(Text(Strings::furtherRefusals, isNotUsed).c_str());
        return IsUsed(field);
    }
};

class DefineCustomFieldsDialog final : public CustomField::DefinitionsDialog {
  public:
    // Filled by the caller before the dialog runs and read again afterwards, for the fields that
    // drop their values.
    CustNameFieldEditTag edited;

  private:
    bool UsesFieldWithoutLabel() const override {
        return std::ranges::any_of(
            edited.fields, [](const Field& field) { return IsUsed(field) && !*field.label; });
    }
    bool IsUseChanged() const override { return edited.isUseChanged; }
    // Without a change nothing is written, and the empty status counts as the outcome.
    Util::Status Store() override {
        return edited.isChanged ? SaveCustomNameFields(&edited) : Util::Status();
    }
};

// The values of a name. The table keeps none: a row is filled from the name whenever it is read, so
// it follows the name, the next name of the form and the definitions.
class ValuesTable final : public TableSource<CFNameTableDataType> {
    using Row = CFNameTableDataType;
    using Value = decltype(Row::value);

  public:
    explicit ValuesTable(TeskTableTag& table) : m_form(table.window) {}

  private:
    // Looked up at each call and not kept, since the form can move on to another name. It may be
    // null.
    CName* GetName() const { return CName::GetNameFromFormWin(&m_form); }
    CustomFieldSlots GetSlots() const {
        const CName* name = GetName();
        return name ? EdListGetCustomFieldSlots(name->GetList(), name->GetView())
                    : CustomFieldSlots();
    }

    // Rows are counted here but looked up by slot number elsewhere, so the slots in use must come
    // before the unused ones.
    int GetRowCount() override {
        return static_cast<int>(
            std::ranges::count_if(GetSlots(), [](short field) { return field >= 0; }));
    }
    // Every call fills the same m_row, so the reference holds the asked row only until the next
    // call.
    Row& RowAt(int row) override {
        m_row.field = GetSlots().At(row);
        m_row.label = CCustomFieldDefs().GetNameCustomDictLabel(m_row.field);
        StoreText(m_row.value, GetName()->GetCustFieldData(m_row.field));
        return m_row;
    }
    std::vector<FormBinding> GetColumns() override {
        // A new value goes to the name itself. Writing it to m_row would lose it at the next read.
        const auto store = [this](const Row& row, const Value& value) {
            return GetName()->SetCustFieldData(row.field, value);
        };
        return {{valueLabelColumn, Cell(&Row::label)},
                {valueColumn, Cell(&Row::value, store),
                 GetName() ? GetName()->GetTableCFCombo(0) : nullptr}};
    }
    // One combo box serves all rows, so it has to be set up for the field of the row that is
    // entered.
    void OnRowEntered(int row) override {
        CustomFieldComboBox::SetupCFCombo(TableGetObjHandle(m_table, valueColumn),
                                          GetSlots().At(row));
    }
    bool CanChange(int row, short column) override {
        // The row may stand for another field than when it was entered.
        OnRowEntered(row);
        // The column is compared first, so that entering a label doesn't lock the name.
        return column == valueColumn && TakeWriteLock(*GetName(), &m_form);
    }
    // Checks the text against the definition of the row's field and stores nothing. A refusal is
    // explained to the user here, before the false goes back.
    bool OnCellEntered(int row, short, const void* value) override {
        const ResultCode result =
            GetName()->ValidateCustFieldData(GetSlots().At(row), static_cast<const char*>(value));
        if (Result::Failed(result)) OnCellRefused(row, valueColumn, result);
        return !Result::Failed(result);
    }
    // A buffer that is still empty means that the custom fields have no message for this result.
    // It then gets the general treatment of list errors.
    void OnCellRefused(int, short, ResultCode result) override {
        char reason[CustomFieldsDataType::MAX_MESSAGE_SIZE] = "";
        CustomFieldsDataType::GetErrorInvalidMessage(0, result, reason);
        if (*reason) return OVWarnMsgO(reason);
        EdListHandleReturn(result, GetName(), nullptr);
    }

    FormWinTag& m_form;
    Row m_row;
};

}  // namespace

std::int64_t CFNameTableDataType::CFNameTableProc(TeskTableTag* table, PopMsgTag message,
                                                  std::int64_t lData1, std::int64_t lData2) {
    return TableSourceProcedure<ValuesTable>(table, message, lData1, lData2);
}

void GetCustomNameFields(CustNameFieldEditTag* edited) {
    *edited = {};
    const CCustomFieldDefs all;
    for (int index = 0; index < CustomField::ofNames; ++index) {
        Field& field = edited->fields[index];
        all.GetNameCustomDictData(field, index);
        // The trimmed text may lie within the label itself, so it is copied before the label is
        // overwritten.
        StoreText(field.label, std::string(Util::Trimmed(field.label)).c_str());
        for (const Use& use : uses) {
            // The view of a type has a number one above that of the type. A field is in use when
            // its index appears in one of the view's slots, whichever that is.
            const auto slots = EdListGetCustomFieldSlots(GetNameListPtr(), use.type + 1);
            field.*use.isUsed = std::ranges::count(slots, index) > 0;
        }
    }
}

// Passes the whole set of fields in one call, so the definitions change together.
Util::Status SaveCustomNameFields(const CustNameFieldEditTag* pCNEdit) {
    return CustomField::SaveDefinitions(
        pCNEdit, "pCNEdit", GetNameListPtr(),
        [&](CCustomFieldDefs& all) { return all.ChangeNameCustomFieldDictLabel(pCNEdit->fields); });
}

std::unique_ptr<PickListTag> BuildFormatModelPickList(const CustNameFieldEditTag* edited) {
    return CustomField::BuildFormatPickList(edited->fields);
}

void LaunchDefineCustomFields(FormWinTag* form) {
    constexpr int definingCustomFields = 1006;
    if (ApproveLaunchFeature{definingCustomFields}.ApproveAll().Failed()) return;
    // Held until the function returns, so it also covers the emptying of values after the dialog.
    const CustomField::DefiningLock lock;
    CName* name = CName::GetNameFromFormWin(form);
    // Without a name in the form there is nothing to lock, and the definitions can still be
    // changed.
    if (!lock || (name && !TakeWriteLock(*name, form))) return;

    DefineCustomFieldsDialog dialog;
    // Must come before the table is built, whose constructor reads the labels and makes the rows.
    GetCustomNameFields(&dialog.edited);
    CFNameDefTableDataType table(dialog.edited);
    const short button =
        dialog.RunModal(GetOVListsInstance(), definitions, form, {{definitionsTable, &table}});
    if (!name || button != buttonOK) return;
    // A removed field takes its value along, also one that isn't saved yet.
    name->CatchUpWithFile();
    for (int index = 0; index < CustomField::ofNames; ++index) {
        // Values that are already empty are passed over, so only real ones are touched.
        if (!dialog.edited.fields[index].dropsValues || !*name->GetCustFieldData(index)) continue;
        const ResultCode result = name->SetCustFieldData(index, "");
        // A failure is reported, and the loop goes on with the remaining fields.
        if (Result::Failed(result)) EdListHandleReturn(result, name, form);
    }
    FormMgrRefresh(form, 1);
}
