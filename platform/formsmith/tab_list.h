// A table of texts, in which a person only chooses a row. A list says what each cell holds and how
// it is drawn. The table asks through the events of its form, whose procedure hands them to
// FormMsgHandler.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/tstring.h"
#include "platform/formsmith/table_source.h"

inline constexpr FormEventType tabListRowChosen{17};  // the row lData1
inline constexpr FormEventType tabListDrawCell{20};   // the TabListDraw lData1, in column lData2
inline constexpr FormEventType tabListToolTip{156};   // fill the TabListToolTip lData1, answer 1

enum TabListTextStyle : short { styleRow = 7, styleGreyedRow = 19 };

// A cell that is being drawn.
struct TabListDraw {
    int row;
    bool wantsBackground;
    std::string text = {};
    FormLook look = {};

    void SetBK(TeskColor color) { look.background = GetTeskColor(0, color); }
};

struct TabListToolTip {
    int row;
    Util::TString text = {};
};

// It is bound as any source of a table, and has no rows until SetFormObj and SetRowCount. Rows and
// columns are counted from 0.
class CTabList : public TableSource<const int> {
  public:
    // With the ids that the form gives the columns.
    explicit CTabList(std::vector<short> columns)
        : TableSource(noRow), m_columns(std::move(columns)) {}

    static constexpr int noRow = -1;
    virtual int GetSelRow() const = 0;
    virtual void SelectRow(int row) = 0;
    // A text that the caller frees with delete[]; null for a cell that the list doesn't have.
    virtual char* GetColText(int row, long column) const = 0;
    virtual void DrawColField(TabListDraw* draw, long column) const = 0;
    // False for a row without one.
    virtual bool GetCellToolTipText(TabListToolTip* toolTip) const = 0;

    void SetFormObj(FormObjTag* object) { m_object = object; }
    // The table goes to the selected row.
    void SetRowCount(int count);
    int GetRowCount() override { return m_rowCount; }
    // Answers 0 to events that aren't a list's.
    std::int64_t FormMsgHandler(FormEventType event, std::int64_t lData1, std::int64_t lData2);

  protected:
    static void DrawStr(TabListDraw* draw, const char* text, TabListTextStyle style);

  private:
    const int& RowAt(int row) override { return m_row = row; }
    std::vector<FormBinding> GetColumns() override;
    FormLook GetRowLook(int row) override;
    void OnRowEntered(int row) override { Send(tabListRowChosen, row); }
    void OnDetached() override;

    std::int64_t Send(FormEventType event, std::int64_t lData1, std::int64_t lData2 = 0);
    TabListDraw Draw(int row, long column, bool withBackground);

    const std::vector<short> m_columns;
    FormObjTag* m_object = nullptr;
    int m_rowCount = 0;
    int m_row = noRow;  // that is being read
};
