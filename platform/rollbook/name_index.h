// Which record of a list has a name directly below a parent: a hash table, so that the answer takes
// the same short time however long the list is. Like a SortedIndex it has its own note of each
// record's key and parent, and finds a record where it stood whatever has happened to its row.
#pragma once

#include <string>
#include <vector>

#include "platform/rollbook/sorted_index.h"

class NameIndex {
  public:
    using Entry = SortedIndex::Entry;

    // By record number, from an unused one for 0 on.
    explicit NameIndex(std::vector<Entry> entries);

    // The first such record, `except` apart; 0 when there is none.
    int Find(const std::string& key, int parent, int except) const;
    void Change(int recNum, Entry now);

  private:
    std::size_t GetBucket(const std::string& key, int parent) const;
    void Enter(int recNum);
    void FillBuckets();

    std::vector<Entry> m_entries;
    // At least as many as there are entries. Each holds its records by their numbers.
    std::vector<std::vector<int>> m_buckets;
};
