// The dialog in which custom fields are defined, as far as names and items do it alike. One user at
// a time has it, and nobody changes a form template meanwhile, since templates show the fields.
//
// `Definitions` is what is being edited: its `fields`, each with a `label` and a `dataType`, and
// the marks `isChanged` and `isUseChanged`. Who uses a field, and what it takes to require one,
// is left to the lists.
#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "lists/customfields/customfielddefs.h"
#include "platform/basekit/trim.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/feature_lock.h"

class EdListWriteLockList;

namespace CustomField {

// In the place of a format: that of a field without a label, a line between the others, and the
// wish to edit the choices.
enum Format : int { noFormat = -1, separator = -2, editChoices = -99 };

using Label = char[labelSize];

// The entry of the drop-down, in which the two kinds of pick list are one.
int GetShownFormat(const Label& label, const CustomFieldsDataType& type);
// The formats that can be chosen, with those that the fields have brought along.
std::unique_ptr<PickListTag> BuildFormatPickList(
    const std::vector<const CustomFieldsDataType*>& types);
template <class Field, std::size_t count>
std::unique_ptr<PickListTag> BuildFormatPickList(const Field (&fields)[count]) {
    std::vector<const CustomFieldsDataType*> types;
    for (const Field& field : fields) types.push_back(&field.dataType);
    return BuildFormatPickList(types);
}

// An `index` counts the fields of names and items together. These tell a person why not, and ask
// before they change a field that has values.
bool IsFreeLabel(int index, Util::TString label, const std::vector<const char*>& othersOfList);
// A field that loses its label also loses its values, and the next one in its place has none.
void ChangeLabel(int index, Label& label, CustomFieldsDataType& type, bool& dropsValues,
                 Util::TString entered);
void ChangeFormat(int index, CustomFieldsDataType& type, int format, FormWinTag* parent);
void TellThereAreNoMore();

// Stores the fields with `store`, and tells the open forms of the list. Without definitions the
// check with that name fails.
Util::Status SaveDefinitions(const void* definitions, const char* check, EdListTag* list,
                             const std::function<Util::Status(CCustomFieldDefs&)>& store);

// The locks under which fields are defined, for as long as the object lives. Once they are had, the
// definitions are the newest ones.
class DefiningLock {
  public:
    DefiningLock();
    ~DefiningLock();
    DefiningLock(const DefiningLock&) = delete;
    DefiningLock& operator=(const DefiningLock&) = delete;
    explicit operator bool() const { return m_templates != nullptr; }

  private:
    CFeatureLock m_feature;
    EdListWriteLockList* m_templates = nullptr;
};

// A row shows its field. A cell's change is carried into the field, or undone by showing it again.
template <class Definitions, class Row>
class DefinitionsTable : public TableSource<Row> {
  protected:
    // `firstIndex` is that of the list's first field. The derived class fills the rows.
    DefinitionsTable(Definitions& definitions, int firstIndex, short labelColumn,
                     short formatColumn)
        : m_definitions(definitions),
          m_firstIndex(firstIndex),
          m_labelColumn(labelColumn),
          m_formatColumn(formatColumn) {}

    virtual Row Show(int row) const = 0;
    // For the other columns.
    virtual void ChangeUse(int row, short column, const Row& entered) = 0;

    Definitions& m_definitions;
    std::vector<Row> m_rows;

  private:
    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    Row& RowAt(int row) override { return m_rows[row]; }
    bool CanInsert(int) override {
        TellThereAreNoMore();
        return false;
    }
    bool OnCellEntered(int row, short column, const void* value) override {
        if (column != m_labelColumn) return true;
        std::vector<const char*> others;
        for (const auto& field : m_definitions.fields) {
            if (&field != &m_definitions.fields[row]) others.push_back(field.label);
        }
        return IsFreeLabel(m_firstIndex + row, *static_cast<const Util::TString*>(value), others);
    }
    void OnCellChanged(int row, short column) override {
        m_definitions.isChanged = true;
        auto& field = m_definitions.fields[row];
        const Row entered = m_rows[row];
        if (column == m_labelColumn) {
            ChangeLabel(m_firstIndex + row, field.label, field.dataType, field.dropsValues,
                        entered.name);
        } else if (column == m_formatColumn) {
            ChangeFormat(m_firstIndex + row, field.dataType, entered.format,
                         &this->m_table->window);
        } else {
            ChangeUse(row, column, entered);
        }
        m_rows[row] = Show(row);
    }

    const int m_firstIndex;
    const short m_labelColumn, m_formatColumn;
};

// OK stores what was entered, which stays in the dialog when that fails.
class DefinitionsDialog : public Dialog {
  protected:
    virtual bool UsesFieldWithoutLabel() const = 0;
    virtual bool IsUseChanged() const = 0;
    // Unless nothing was changed.
    virtual Util::Status Store() = 0;

  private:
    void OnReady() override { FormWinCenterWindow(m_form); }
    bool OnSave() override;
};

}  // namespace CustomField
