/*
 * Fills a filtered list by a query of the company file instead of a walk through the list. A list
 * answers a message with an object for the query, which first sees to the cache and then finds the
 * rows. On the way, filters become conditions, and those without one are tried on each record
 * found. What is found joins the elements already there, in the order of the list's index. A false
 * on the way means that the query can't serve.
 */
#include "platform/rollbook/sql_elf_list.h"

#include <algorithm>

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/session.h"

namespace {

struct Mapping {
    OvEnumerations::EdListTypeType list;
    short view;
    std::array<long, 4> columns;
};

// Made at the first call, so that a mapping constructed before main finds it ready, whatever the
// order in which files are initialized.
std::vector<Mapping>& Mappings() {
    static std::vector<Mapping> mappings;
    return mappings;
}

}  // namespace

SQLElfMapping::SQLElfMapping(OvEnumerations::EdListTypeType list, short view,
                             std::array<long, 4> columns) {
    Mappings().push_back({list, view, columns});
}

// The object that the list sends back is owned here and deleted at the end. Rows are asked for
// only once the columns are there.
bool QueryElfListElements(ElfListType& elements) {
    const std::unique_ptr<SQLElfList> query(ListData::Pointer<SQLElfList>(
        elements.GetList()->Send(ELMSG_NEW_SQL_ELF_LIST, elements.GetView(), &elements)));
    return query && query->PopulateColumnsForDropDown() && query->PopulateRowsForDropDown();
}

// If a view was mapped twice, the mapping that came first counts.
int SQLElfList::FindDQEMappingIndex(const EdListTag* list, short view) {
    for (int index = 0; list && index < std::ssize(Mappings()); ++index) {
        if (Mappings()[index].list == list->m_type && Mappings()[index].view == view) return index;
    }
    return -1;
}

// The -1 of FindDQEMappingIndex may be passed on as it is and gives 0.
long SQLElfList::GetDQEColumnID(int index, Column column) {
    return index >= 0 && index < std::ssize(Mappings()) ? Mappings()[index].columns[column] : 0;
}

// The cache has one loader, which reads whole rows: getters rely on them.
bool SQLElfList::PopulateColumnsForDropDown() {
    EdListTag* list = m_served->GetList();
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!list || !file) return false;
    return list->GetCache() || list->LoadCache(*file).Succeeded();
}

// Joins the conditions one by one. If the second of three filters has none, the result is the
// first and third joined by DQE::both, and the flag has GetRowsForDropDown try the whole bag on
// each record. With no condition at all, `statement` stays noStatement. One filter that can't be
// queried ends the attempt.
bool SQLElfList::BuildStatementForFilterBag(int index, long& statement, DQEWrapper& query) {
    statement = noStatement;
    for (const auto& filter : m_served->GetFilterBag().GetFilters()) {
        long one = noStatement;
        if (!ProcessOneFilter(filter.get(), index, one, query)) return false;
        if (one == noStatement) {
            m_hasPassedOverFilter = true;
            continue;
        }
        statement = statement == noStatement ? one : query.SetStatement(statement, DQE::both, one);
    }
    return true;
}

// The filter's type decides: a long one can ask for equal or unequal, a short one becomes a test
// for equality, and another type gives false and leaves `statement` alone.
bool SQLElfList::BuildHiddenFilter(const CFilter* filter, int index, long& statement,
                                   DQEWrapper& query) {
    const long column = GetDQEColumnID(index, hiddenColumn);
    if (const auto* number = dynamic_cast<const CLongFilter*>(filter)) {
        const bool differs = number->GetCompareOperator() == CLongFilter::unequal;
        statement =
            query.SetStatement(column, differs ? DQE::unequal : DQE::equal, number->GetLongData());
        return true;
    }
    const auto* number = dynamic_cast<const CShortFilter*>(filter);
    if (number) statement = query.SetStatement(column, DQE::equal, number->GetShortData());
    return number;
}

bool SQLElfList::BuildNameFilter(const CFilter* filter, int index, long& statement,
                                 DQEWrapper& query) {
    const auto* typed = dynamic_cast<const CPrefixFilter*>(filter);
    // The company file can't tell which letters with accents are the capitals of which.
    const auto isPlain = [](unsigned char letter) { return letter < 0x80; };
    // "Mei" becomes a condition, while "Zoë" is refused, as its last letter has a byte of 0x80 or
    // more.
    if (!typed || !std::ranges::all_of(typed->GetText(), isPlain)) return false;
    statement = query.SetBeginsWith(GetDQEColumnID(index, nameColumn), typed->GetText());
    return true;
}

bool SQLElfList::GetRowsForDropDown(DQEWrapper& query) {
    EdListTag* list = m_served->GetList();
    // The refresh comes first, so that records others have just added have a position by the time
    // the query finds them.
    if (EdListRefreshList(list).Failed() || query.DoQuery().Failed()) return false;
    std::vector<std::pair<int, int>> byPosition;
    const auto add = [&](int recNum) {
        const int position = list->GetIndexPosition(recNum);
        if (position > 0) byPosition.emplace_back(position, recNum);
    };
    std::ranges::for_each(m_served->m_elements, add);
    for (bool more = query.First(); more; more = query.Next()) {
        const int recNum = query.GetInteger(0);
        if (!m_hasPassedOverFilter || m_served->GetFilterBag().Passes(recNum)) add(recNum);
    }
    if (query.GetStatus().Failed()) return false;

    // Sorting by position also brings duplicates together. With 7 already there at position 1, and
    // 4 (position 2) and 7 found, the pairs are (1,7), (1,7), (2,4), and 7, 4 remain. The served
    // elements are replaced only now, so a query that failed above has left them as they were.
    std::ranges::sort(byPosition);
    byPosition.erase(std::unique(byPosition.begin(), byPosition.end()), byPosition.end());
    m_served->m_elements.clear();
    for (const auto& [position, recNum] : byPosition) m_served->m_elements.push_back(recNum);
    return true;
}
