// Finding elements in a list, by name and one after the other.
#pragma once

#include <memory>

#include "platform/basekit/result.h"
#include "platform/rollbook/list.h"

class FormWinTag;

// An element object of the list's class; null for a list that has none.
std::unique_ptr<CAbstractEdListElement> EdListInstantiateClass(EdListTag* list, int recNum,
                                                               FeatureType feature);

// The record number of the element with that full name (parents and name joined by colons); 0 when
// there is none.
int EdListStringToItem(EdListTag* list, const char* fullName, char unused, SearchModeType mode);

// The place of the first element with that name or number, from 1 on, in the list's order `kind`; 0
// when there is none.
int EdListSearchIndexed(EdListTag* list, short view, EdListIndexKind kind, const char* text,
                        SearchModeType mode);

// Another element with the name of `element`, or with `name` when it is given, below `parent`;
// `found` is bound to it. Deleted elements don't count.
bool EdListFindDuplicate(const CAbstractEdListElement* element, CAbstractEdListElement* found,
                         short view, const char* name, const CAbstractEdListElement* parent);
// The result code for a name that `duplicate` has already.
ResultCode ELCheckDuplicateOrPendingDelete(const CAbstractEdListElement* element,
                                           const CAbstractEdListElement* duplicate,
                                           FormWinTag* form);

// The same without regard to numbers before the names.
inline int EdListStringToItemNoANum(EdListTag* list, const char* fullName, char unused,
                                    SearchModeType mode) {
    return EdListStringToItem(list, fullName, unused, mode);
}

// How many records the list may have.
int EdListGetListMaxRecsFromSeedbank(const EdListTag* list);
// Negative when the list can't take one more element.
ResultCode ValidateEdListWithinListLimit(EdListTag* list, const CAbstractEdListElement* element);

// Removes the white space at both ends of the element's name.
void TrimLeadingSpaces(CAbstractEdListElement* element);

enum EdListHideType : short { withHidden = 0, withoutHidden = 1 };

int EdListGetTot(EdListTag* list, short view);
int EdListGetTotActive(EdListTag* list, short view);

// Walks a view of a list in its window's order and binds `element` to one record after the other.
// Elements that are added or deleted meanwhile don't disturb the walk; deleted ones are skipped.
class EdListViewIter {
  public:
    EdListViewIter(EdListTag* list, short view, short hideType, CAbstractEdListElement* element);

    bool First();
    bool Next();
    // The n-th element of the list's order, from 0 on, whatever its view.
    bool Nth(int n);

  private:
    EdListTag* m_list;
    short m_view;
    short m_hideType;
    CAbstractEdListElement* m_element;
    ListIndex m_order;
    std::size_t m_next = 0;
};

// Whether the test holds for an element in that view of the list of its class.
template <class Element, class Test>
bool AnyElement(short view, Test test) {
    Element element(featurePlain);
    EdListViewIter iter(element.GetList(), view, withHidden, &element);
    for (bool more = iter.First(); more; more = iter.Next()) {
        if (test(element)) return true;
    }
    return false;
}

// Whether the test holds for an element below this one, in the list's order. It takes as long as
// there are such elements, however long the list is.
template <class Element, class Test>
bool AnyPart(const Element& whole, Test test) {
    const int count = whole.GetChildCount();
    if (count == 0) return false;
    const ListIndex order = whole.GetList()->GetIndex();
    // Positions count from 1, so the whole's own is the place of its first part.
    const int first = whole.GetIndexPosition();
    Element part(featurePlain);
    for (int place = first; place < first + count; ++place) {
        part.SetRecNum((*order)[place]);
        if (test(part)) return true;
    }
    return false;
}
