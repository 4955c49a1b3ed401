// Taking back the last edit of an element. Lists that can do it keep a copy of the element when
// its form is opened.
#pragma once

#include "platform/rollbook/list.h"

class ElementUndo {
  public:
    // Asks the list for a copy; a new element has none.
    ElementUndo(EdListTag* list, short view, int recNum);
    ~ElementUndo();
    ElementUndo(const ElementUndo&) = delete;
    ElementUndo& operator=(const ElementUndo&) = delete;

    // Makes this the edit that EdListUndoLastEdit takes back.
    static void Remember(std::unique_ptr<ElementUndo> undo);

    EdListTag* GetList() const { return m_list; }
    // Writes the copy back.
    bool Apply();

  private:
    EdListTag* m_list;
    short m_view;
    UndoInfoTag m_info;
};

// False when there is nothing to take back.
bool EdListUndoLastEdit();
