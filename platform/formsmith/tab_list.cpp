#include "platform/formsmith/tab_list.h"

void CTabList::SetRowCount(int count) {
    m_rowCount = count;
    if (!m_table) return;
    TableReinit(m_table, false);
    TableSelectRow(m_table, GetSelRow(), false, 0, false);
}

std::int64_t CTabList::FormMsgHandler(FormEventType event, std::int64_t lData1,
                                      std::int64_t lData2) {
    if (event == tabListRowChosen) SelectRow(static_cast<int>(lData1));
    if (event == tabListDrawCell) DrawColField(reinterpret_cast<TabListDraw*>(lData1), lData2);
    return event == tabListToolTip && GetCellToolTipText(reinterpret_cast<TabListToolTip*>(lData1));
}

void CTabList::DrawStr(TabListDraw* draw, const char* text, TabListTextStyle style) {
    draw->text = text;
    draw->look.font.dim = style == styleGreyedRow;
}

std::vector<FormBinding> CTabList::GetColumns() {
    std::vector<FormBinding> bindings;
    for (long column = 0; column < std::ssize(m_columns); ++column) {
        const auto text = [this, column](int row) { return Draw(row, column, false).text; };
        bindings.push_back({m_columns[column], Cell(text)});
    }
    return bindings;
}

FormLook CTabList::GetRowLook(int row) {
    FormLook look = Draw(row, 0, true).look;
    TabListToolTip toolTip{row};
    if (Send(tabListToolTip, reinterpret_cast<std::int64_t>(&toolTip))) {
        look.toolTip = toolTip.text.c_str();
    }
    return look;
}

void CTabList::OnDetached() {
    m_object = nullptr;
    m_rowCount = 0;
}

std::int64_t CTabList::Send(FormEventType event, std::int64_t lData1, std::int64_t lData2) {
    return m_object ? m_object->manager.Send(event, m_object, lData1, lData2) : 0;
}

TabListDraw CTabList::Draw(int row, long column, bool withBackground) {
    TabListDraw draw{row, withBackground};
    if (row != noRow) Send(tabListDrawCell, reinterpret_cast<std::int64_t>(&draw), column);
    return draw;
}
