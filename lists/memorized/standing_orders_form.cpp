/*
 * Shows the due rows in a table and lets a person tick the ones to enter. The table source and the
 * dialog both work on the caller's own vector, so each tick lands in it directly and it must
 * outlive the modal form. The result says only whether the form was accepted; which rows were
 * chosen is read from their marks.
 */
#include "lists/memorized/standing_orders_form.h"

#include "frame/module.h"
#include "lists/memorized/el_cmtrn_codes.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/table_source.h"
#include "platform/frontdesk/texts.h"

namespace {

using Row = StandingOrderRow;

constexpr short form = 4820;
enum Object : short { rowsTable = 4819, countLabel = 4820, selectAllButton = 4821 };
// The columns count on from 18, so amountColumn is 24. They have to agree with the form's layout,
// and a column put in the middle shifts those after it.
enum : short {
    checkColumn = 18,
    nameColumn,
    typeColumn,
    accountColumn,
    frequencyColumn,
    dateColumn,
    amountColumn,
};

class DueRows final : public TableSource<Row> {
  public:
    explicit DueRows(std::vector<Row>& rows) : m_rows(rows) {}

    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    // Hands out a reference into the vector, which therefore must not grow or shrink while the
    // form is open.
    Row& RowAt(int row) override { return m_rows[row]; }
    std::vector<FormBinding> GetColumns() override {
        return {{checkColumn, Cell(&Row::checked)},       {nameColumn, Cell(&Row::name)},
                {typeColumn, Cell(&Row::type)},           {accountColumn, Cell(&Row::account)},
                {frequencyColumn, Cell(&Row::frequency)}, {dateColumn, Cell(&Row::date)},
                {amountColumn, Cell(&Row::amount)}};
    }

  private:
    std::vector<Row>& m_rows;
};

class DueForm final : public Dialog {
  public:
    explicit DueForm(std::vector<Row>& rows) : m_rows(rows) {}

  private:
    void OnReady() override {
        enum Entry { count = 54, enterNow = 55, enterLater = 56 };
        const auto name = [&](short object, const std::string& text) {
            FormWinSetObjTitle(m_form, object, text.c_str());
        };
        name(countLabel, Text(MTransTexts::dialogs, count, std::to_string(m_rows.size())));
        name(buttonOK, Text(MTransTexts::dialogs, enterNow));
        name(buttonCancel, Text(MTransTexts::dialogs, enterLater));
    }

    FormClickReturnType OnClicked(short object) override {
        if (object != selectAllButton) return clickGoOn;
        // Rows start out ticked, so the first click takes all marks away and the next sets them
        // again. Marks changed by hand in between don't affect which way the button goes.
        for (Row& row : m_rows) row.checked = m_selectsAll;
        m_selectsAll = !m_selectsAll;
        FormMgrRefresh(m_form, 1);
        return clickStay;
    }

    std::vector<Row>& m_rows;
    bool m_selectsAll = false;
};

}  // namespace

bool ChooseStandingOrders(std::vector<Row>& rows) {
    DueRows source(rows);
    return DueForm(rows).RunModal(GetOVListsInstance(), form, nullptr, {{rowsTable, &source}}) ==
           buttonOK;
}
