// The elements of all lists that name another element: a name its terms, an item its class. Which
// fields do so is told by the lists' layout tables.
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/rollbook/types.h"

class CAbstractEdListElement;
class EdListTag;
struct OVDataDict;

// That something is part of the element doesn't count. True as well when the file can't be read.
bool IsNamedInLists(const CAbstractEdListElement& element);
// The same as a refusal to delete the element, which says what names it.
Util::Status CheckNotNamedInLists(const CAbstractEdListElement& element);
// Refuses a record that has come to name an element which is deleted or never was there. Inside a
// transaction the answer holds until its end.
Util::Status CheckNamedElements(const CAbstractEdListElement& element);
// Empties the fields of the element's record that name a deleted one, but for its parent. Answers
// the names of these.
std::vector<std::string> ForgetDeletedElements(CAbstractEdListElement& element);
// The record number that the element's record has for its parent, whether there is one or not.
int GetParentOfRecord(const CAbstractEdListElement& element);
// Puts the survivor in the place of the merged element, in all elements or in none. A survivor
// without a record leaves the fields empty. Elements for which a test fails keep what they name.
Util::Status ReplaceInLists(const CAbstractEdListElement& merged,
                            const CAbstractEdListElement& survivor,
                            const std::function<bool(const CAbstractEdListElement&)>& test = {});

// The elements of a list that name the element in any of their fields, in the list's order.
Util::Status GetNaming(EdListTag& list, const CAbstractEdListElement& named,
                       std::vector<int>& found);
// The name of the first of them, to tell a person why the element can't go; empty without one.
std::string NameOfFirstNaming(EdListTag& list, const CAbstractEdListElement& named);

// Whether the test holds for one of them; true as well when the file can't be read. It takes as
// long as there are such elements, however long their list is.
template <class Element, class Test>
bool AnyNaming(const CAbstractEdListElement& named, Test test) {
    Element element(featurePlain);
    std::vector<int> found;
    if (GetNaming(*element.GetList(), named, found).Failed()) return true;
    for (const int recNum : found) {
        element.SetRecNum(recNum);
        if (test(element)) return true;
    }
    return false;
}

// The fields of all lists that name an element. A deletion empties them, and the element gets them
// back when that is undone.
class NamingFields {
  public:
    explicit NamingFields(const CAbstractEdListElement& named);

    // Those that name nothing since. Answers the names of the elements that can't be changed now.
    std::vector<std::string> GiveTo(const CAbstractEdListElement& restored) const;

  private:
    // A field, and which one of its kind it is in the record.
    using Place = std::pair<const OVDataDict*, int>;
    struct Naming {
        EdListTag* list;
        int recNum;
        std::vector<Place> places;
    };
    static bool Give(const Naming& naming, const CAbstractEdListElement& restored);
    template <class Visit>
    static void ForEachPlace(EdListTag& list, void* record, Visit visit);

    std::vector<Naming> m_all;
};
