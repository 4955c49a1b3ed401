#include "platform/rollbook/list_search.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/toolbench/name_order.h"

namespace {

// The elements of one name, wherever they stand in a hierarchy.
template <class Visit>
void ForEachOfName(EdListTag* list, CAbstractEdListElement& element, const char* name,
                   Visit visit) {
    const ListIndex order = list->GetIndex(list->m_orders[indexName] ? indexName : indexView);
    const auto sortsBefore = [&](int recNum, const char* text) {
        element.SetRecNum(recNum);
        return StrCompare(element.GetName(), text) < 0;
    };
    for (auto at = std::lower_bound(order->begin(), order->end(), name, sortsBefore);
         at != order->end(); ++at) {
        element.SetRecNum(*at);
        if (StrCompare(element.GetName(), name) != 0 || visit(*at)) return;
    }
}

int ParentOf(EdListTag* list, int recNum) { return list->GetHeader(recNum)->GetParent(); }

}  // namespace

std::unique_ptr<CAbstractEdListElement> EdListInstantiateClass(EdListTag* list, int recNum,
                                                               FeatureType feature) {
    return std::unique_ptr<CAbstractEdListElement>(ListData::Pointer<CAbstractEdListElement>(
        list->Send(ELMSG_NEW_ELEMENT, 0, recNum, feature)));
}

int EdListStringToItem(EdListTag* list, const char* fullName, char, SearchModeType) {
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    if (!element || !fullName) return 0;
    const bool hasLevels = element->GetMaxSubLevel() > 0;
    int found = 0;
    for (std::string_view rest = fullName; !rest.empty();) {
        const std::size_t colon = hasLevels ? rest.find(':') : std::string_view::npos;
        const std::string name(rest.substr(0, colon));
        const int parent = found;
        found = 0;
        ForEachOfName(list, *element, name.c_str(), [&](int recNum) {
            if (ParentOf(list, recNum) == parent) found = recNum;
            return found != 0;
        });
        if (found == 0 || colon == std::string_view::npos) break;
        rest.remove_prefix(colon + 1);
    }
    return found;
}

int EdListSearchIndexed(EdListTag* list, short, EdListIndexKind kind, const char* text,
                        SearchModeType) {
    const auto sought = EdListInstantiateClass(list, 0, featurePlain);
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    const EdListTag::Compare compare = list->m_orders[kind];
    if (!sought || !element || !compare) return 0;
    sought->SetSearchKey(text);
    const ListIndex order = list->GetIndex(kind);
    const auto at = std::lower_bound(order->begin(), order->end(), 0, [&](int recNum, int) {
        element->SetRecNum(recNum);
        return compare(element.get(), sought.get()) < 0;
    });
    if (at == order->end()) return 0;
    element->SetRecNum(*at);
    return compare(element.get(), sought.get()) == 0 ? static_cast<int>(at - order->begin()) + 1
                                                     : 0;
}

bool EdListFindDuplicate(const CAbstractEdListElement* element, CAbstractEdListElement* found,
                         short, const char* name, const CAbstractEdListElement* parent) {
    EdListTag* list = element->GetList();
    const auto other = EdListInstantiateClass(list, 0, featurePlain);
    if (!other) return false;
    const std::string sought = name ? name : element->GetName();
    int duplicate = 0;
    ForEachOfName(list, *other, sought.c_str(), [&](int recNum) {
        if (recNum != element->GetRecNum() &&
            ParentOf(list, recNum) == (parent ? parent->GetRecNum() : 0)) {
            duplicate = recNum;
        }
        return duplicate != 0;
    });
    if (found) found->SetRecNum(duplicate);
    return duplicate != 0;
}

ResultCode ELCheckDuplicateOrPendingDelete(const CAbstractEdListElement*,
                                           const CAbstractEdListElement* duplicate, FormWinTag*) {
    return duplicate->GetMarkedForDeletion() ? ListResult::nameOfElementToBeDeleted
                                             : ListResult::nameExists;
}

int EdListGetListMaxRecsFromSeedbank(const EdListTag*) { return mostRecords - 1; }

ResultCode ValidateEdListWithinListLimit(EdListTag* list, const CAbstractEdListElement*) {
    return list->GetFileCount() + 1 < mostRecords ? Result::ok : ListResult::listFull;
}

void TrimLeadingSpaces(CAbstractEdListElement* element) {
    const char* name = element->GetName();
    const std::size_t blanks = std::strspn(name, " ");
    if (blanks > 0) element->SetName(std::string(name + blanks).c_str(), CBFunctor0());
}

int EdListGetTot(EdListTag* list, short view) {
    if (view == 0) return list->GetTotUsed();
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    if (!element) return 0;
    EdListViewIter iter(list, view, withHidden, element.get());
    int total = 0;
    for (bool more = iter.First(); more; more = iter.Next()) ++total;
    return total;
}

EdListViewIter::EdListViewIter(EdListTag* list, short view, short hideType,
                               CAbstractEdListElement* element)
    : m_list(list),
      m_view(view),
      m_hideType(hideType),
      m_element(element),
      m_order(list->GetIndex()) {}

bool EdListViewIter::First() {
    m_next = 0;
    return Next();
}

bool EdListViewIter::Next() {
    while (m_next < m_order->size()) {
        const int recNum = (*m_order)[m_next++];
        const EdListItemHdrTag* header = m_list->GetHeader(recNum);
        if (header->GetDeleted() || (m_hideType == withoutHidden && header->GetIsHidden())) {
            continue;
        }
        m_element->SetRecNum(recNum);
        if (m_element->CompareView(m_view)) return true;
    }
    return false;
}

bool EdListViewIter::Nth(int n) {
    if (n < 0 || static_cast<std::size_t>(n) >= m_order->size()) return false;
    m_element->SetRecNum((*m_order)[n]);
    return true;
}
