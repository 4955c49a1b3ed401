/*
 * Finds elements by name, by path or by place in an order, and walks a view record by record. Name
 * lookups go through FindByName to the list's cache, with 0 for none. Several functions first make
 * a blank element of the list's class, to learn whether it has levels, to build a sort key or to
 * serve as the cursor that EdListViewIter binds to the records.
 */
#include "platform/rollbook/list_search.h"

#include <string>
#include <string_view>

#include "platform/basekit/trim.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"

namespace {

int FindByName(EdListTag* list, const char* name, int parent, int except = 0) {
    ListCache* cache = list->GetCache();
    return cache ? cache->FindByName(name, parent, except) : 0;
}

// The element with that path below `parent`. A colon parts two names, or else belongs to one.
int FindBelow(EdListTag* list, int parent, std::string_view path) {
    // Tries the shortest first name and lengthens it colon by colon. For "A:B:C" it looks for "A"
    // with "B:C" below it, then for "A:B" with "C" below it, and last for one name "A:B:C". An
    // empty rest means the parent itself, so "A:" finds "A".
    if (path.empty()) return parent;
    for (std::size_t end = path.find(':');; end = path.find(':', end + 1)) {
        int found = FindByName(list, std::string(path.substr(0, end)).c_str(), parent);
        if (end == path.npos) return found;
        if (found != 0) found = FindBelow(list, found, path.substr(end + 1));
        if (found != 0) return found;
    }
}

}  // namespace

std::unique_ptr<CAbstractEdListElement> EdListInstantiateClass(EdListTag* list, int recNum,
                                                               FeatureType feature) {
    return std::unique_ptr<CAbstractEdListElement>(ListData::Pointer<CAbstractEdListElement>(
        list->Send(ELMSG_NEW_ELEMENT, 0, recNum, feature)));
}

int EdListStringToItem(EdListTag* list, const char* fullName, char, SearchModeType) {
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    if (!element || !fullName || !*fullName) return 0;
    // Without sublevels a colon parts nothing, so the whole text is looked up as one name.
    return element->GetMaxSubLevel() > 0 ? FindBelow(list, 0, fullName)
                                         : FindByName(list, fullName, 0);
}

int EdListSearchIndexed(EdListTag* list, short, EdListIndexKind kind, const char* text,
                        SearchModeType) {
    const auto sought = EdListInstantiateClass(list, 0, featurePlain);
    const ListOrder& order = list->m_orders[kind];
    if (!sought || !order || !list->GetCache()) return 0;
    if (Result::Failed(sought->SetSearchKey(text))) return 0;
    // The blank element carries the text so that the order can make a key from it. The record
    // found is then turned into its position.
    const auto found = list->GetCache()->GetSorted(order).Find(order.GetKey(*sought));
    return found.empty() ? 0 : list->GetIndexPosition(found.front(), kind);
}

bool EdListFindDuplicate(const CAbstractEdListElement* element, CAbstractEdListElement* found,
                         short, const char* name, const CAbstractEdListElement* parent) {
    // Without a parent the name is looked for at the top level, even if the element lies deeper.
    // The element's own record is left out, or it would be its own duplicate. When there is none,
    // `found` is bound to record 0.
    const int duplicate = FindByName(element->GetList(), name ? name : element->GetName(),
                                     parent ? parent->GetRecNum() : 0, element->GetRecNum());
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
    // If mostRecords were 100, 98 records would leave room for one more, as 99 < 100, but 99 would
    // not. That agrees with the maximum given above.
    return list->GetFileCount() + 1 < mostRecords ? Result::ok : ListResult::listFull;
}

void TrimLeadingSpaces(CAbstractEdListElement* element) {
    const std::string name(Util::Trimmed(element->GetName()));
    if (name != element->GetName()) element->SetName(name.c_str(), CBFunctor0());
}

static int CountInView(EdListTag* list, short view, EdListHideType hideType) {
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    if (!element) return 0;
    EdListViewIter iter(list, view, hideType, element.get());
    int total = 0;
    for (bool more = iter.First(); more; more = iter.Next()) ++total;
    return total;
}

int EdListGetTot(EdListTag* list, short view) {
    return view == 0 ? list->GetTotUsed() : CountInView(list, view, withHidden);
}

int EdListGetTotActive(EdListTag* list, short view) {
    return CountInView(list, view, withoutHidden);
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
    // On true the element is bound to the match and m_next is one past it, where the next call
    // goes on. After false the element may be bound to a record outside the view.
    while (m_next < m_order->size()) {
        // Rows lie in the order of their numbers, so a long walk would wait for memory at each one.
        // What is asked most, the header and the name, lies at the start of a row.
        constexpr std::size_t ahead = 48, cacheLine = 64, start = 2 * cacheLine;
        // With m_next at 0 this asks for the row at place 48. When m_next is 24, the code below
        // reads the name's pointer from that same row, which has had 24 steps to arrive. Near the
        // end of the order nothing is fetched ahead.
        if (m_next + ahead < m_order->size()) {
            const unsigned char* row = m_list->GetRow((*m_order)[m_next + ahead]);
            for (std::size_t at = 0; at < start; at += cacheLine) __builtin_prefetch(row + at);
        }
        // A name that lies beside its row can be fetched only once the row is there.
        if (m_list->m_info && m_list->m_info->begin()->IsBesideRow() &&
            m_next + ahead / 2 < m_order->size()) {
            const unsigned char* row = m_list->GetRow((*m_order)[m_next + ahead / 2]);
            if (const char* name =
                    *reinterpret_cast<char* const*>(row + m_list->m_info->begin()->row)) {
                // Measuring a text reads a good way beyond its start.
                __builtin_prefetch(name);
                __builtin_prefetch(name + cacheLine / 2);
            }
        }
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
    // Leaves the walk where it is, and doesn't test for deleted or hidden records.
    if (n < 0 || static_cast<std::size_t>(n) >= m_order->size()) return false;
    m_element->SetRecNum((*m_order)[n]);
    return true;
}
