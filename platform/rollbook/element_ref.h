// Names an element of a list without being one. Transactions and preferences hold these; whoever
// has the list's element class binds an element to the record number.
#pragma once

#include "platform/rollbook/element.h"

class ElementRef {
  public:
    explicit ElementRef(OvEnumerations::EdListTypeType list, int recNum = 0)
        : m_list(list), m_recNum(recNum) {}
    ElementRef(const CAbstractEdListElement& element)
        : m_list(element.GetEdListType()), m_recNum(element.GetRecNum()) {
        // The number of one that was rolled back may be another's by now, and one that was entered
        // but not saved isn't none.
        if (m_recNum > 0 ? element.IsUnsaved() : element.IsDirty()) m_recNum = newRecNum;
    }

    OvEnumerations::EdListTypeType GetEdListType() const { return m_list; }
    int GetRecNum() const { return m_recNum; }
    bool IsValid() const { return m_recNum > 0; }

  private:
    OvEnumerations::EdListTypeType m_list;
    int m_recNum;
};

inline bool operator==(const ElementRef& a, const ElementRef& b) {
    return a.GetEdListType() == b.GetEdListType() && a.GetRecNum() == b.GetRecNum();
}
