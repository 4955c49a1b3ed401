// The records of a list in one order, kept so while they change. The index has its own note of each
// record's key and parent: it finds a record where it stood whatever has happened to its row, and a
// change that leaves both alone, such as one of a balance, costs next to nothing. A flat order is a
// tree in which nobody has a parent.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

class SortedIndex {
  public:
    struct Entry {
        std::string key;
        int parent = 0;
        bool isListed = false;
        bool operator==(const Entry&) const = default;
    };

    // By record number, from an unused one for 0 on. In a damaged file a parent may be missing or
    // lie below its own part; such parts stand at the top level.
    explicit SortedIndex(std::vector<Entry> entries);

    // What changes later leaves the answer alone.
    std::shared_ptr<const std::vector<int>> GetOrder() const { return m_order; }
    // From 0 on; -1 for a record that isn't listed.
    int GetPlace(int recNum) const;
    // How many of the records that follow it lie below it.
    int CountParts(int recNum) const;
    const std::string& GetKey(int recNum) const { return m_entries[recNum].key; }
    // The records at the top level that have this key, with their parts; until the next change.
    std::span<const int> Find(const std::string& key) const;

    // Puts the record, with its parts, where it belongs now. False when the tree isn't sound before
    // or after that; the index is of no more use then.
    [[nodiscard]] bool Change(int recNum, Entry now);

  private:
    using Place = std::vector<int>::iterator;

    bool IsListed(int recNum) const;
    int GetParent(int recNum) const { return m_entries[recNum].parent; }
    int GetDepth(int recNum) const;
    bool IsWithin(int recNum, int whole) const;
    bool SortsBefore(int a, int b) const;
    // Where the record stands, or has to.
    Place Seek(int recNum) const;
    // Behind the last part of the record that stands there.
    Place SkipParts(Place whole) const;
    void Uproot(int recNum);
    void EndCycles();

    std::vector<Entry> m_entries;
    std::shared_ptr<std::vector<int>> m_order = std::make_shared<std::vector<int>>();
    bool m_isSound = true;
};
