#include "platform/rollbook/undo.h"

#include <utility>

namespace {

std::unique_ptr<ElementUndo>& Last() {
    static std::unique_ptr<ElementUndo> last;
    return last;
}

}  // namespace

ElementUndo::ElementUndo(EdListTag* list, short view, int recNum) : m_list(list), m_view(view) {
    m_info.recNum = recNum;
    m_info.keepsNoCopy = recNum <= 0 || recNum == newRecNum;
    m_list->Send(ELMSG_GET_UNDO_INFO, m_view, &m_info, &m_info.saved);
}

ElementUndo::~ElementUndo() {
    if (m_info.saved) m_list->Send(ELMSG_FREE_UNDO_INFO, m_view, &m_info, m_info.saved);
}

void ElementUndo::Remember(std::unique_ptr<ElementUndo> undo) { Last() = std::move(undo); }

bool ElementUndo::Apply() {
    return m_info.saved && m_list->Send(ELMSG_APPLY_UNDO, m_view, &m_info) != 0;
}

bool EdListUndoLastEdit() {
    const std::unique_ptr<ElementUndo> undo = std::move(Last());
    return undo && undo->Apply();
}
