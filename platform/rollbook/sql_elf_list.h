// What a long list answers to ELMSG_NEW_SQL_ELF_LIST: it fills a filtered list, such as that of a
// drop-down, by queries of the company file. The list says once which query columns stand behind
// each of its views, and turns the filters that it knows into conditions.
#pragma once

#include <array>

#include "platform/rollbook/elf_list.h"
#include "platform/toolbench/dqe_wrapper.h"

class SQLElfList {
  public:
    enum Column : int { deletedColumn = 0, hiddenColumn = 1, recNumColumn = 2, nameColumn = 3 };
    // Among the answers of DQEWrapper::SetStatement: no condition.
    static constexpr long noStatement = -1;
    // The field of a filter that is made of others.
    static constexpr short combinedField = 30000;

    explicit SQLElfList(ElfListType* served) : m_served(served) {}
    virtual ~SQLElfList() = default;

    // False when it can't; the engine walks the list then.
    virtual bool PopulateRowsForDropDown() = 0;
    // Sees to it that the list cache has the rows, from which a drop-down shows its columns.
    virtual bool PopulateColumnsForDropDown();
    // Adds the filter's condition and leaves its number in `statement`. A filter that has none is
    // tried on what the query finds. False for a filter that can't be queried.
    virtual bool ProcessOneFilter(CFilter* filter, int index, long& statement, DQEWrapper& query) {
        return false;
    }

    // Negative for a view without a mapping.
    static int FindDQEMappingIndex(const EdListTag* list, short view);
    static long GetDQEColumnID(int index, Column column);

  protected:
    // The condition of all filters of the served list.
    bool BuildStatementForFilterBag(int index, long& statement, DQEWrapper& query);
    static bool BuildHiddenFilter(const CFilter* filter, int index, long& statement,
                                  DQEWrapper& query);
    static bool BuildNameFilter(const CFilter* filter, int index, long& statement,
                                DQEWrapper& query);
    // Runs the query, whose first column is the record number, and adds what it finds to the served
    // list, which stays in the order of its list. Deleted elements are left out.
    bool GetRowsForDropDown(DQEWrapper& query);

    ElfListType* const m_served;

  private:
    bool m_hasPassedOverFilter = false;
};

// Adds what the list's query finds to the elements that are there. False for a list without a
// query, and when it fails, which may be half-way.
bool QueryElfListElements(ElfListType& elements);

// The query columns of a view, by SQLElfList::Column. It lives as long as the program.
struct SQLElfMapping {
    SQLElfMapping(OvEnumerations::EdListTypeType list, short view, std::array<long, 4> columns);
};
