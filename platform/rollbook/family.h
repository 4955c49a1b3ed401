// Which records of a list lie directly below which. Every change takes the same short time, and
// every question as long as its answer is, however long the list.
#pragma once

#include <vector>

class Family {
  public:
    // 0 for a record at the top level, and for one that is gone.
    void SetParent(int recNum, int parent);
    int GetParent(int recNum) const { return Get(recNum).parent; }

    int CountChildren(int recNum) const { return Get(recNum).children; }
    // By record number.
    std::vector<int> GetChildren(int recNum) const;
    // All that lie below, each before its own parts. Where the parents of a damaged file form a
    // circle, each record is there once and this one not at all.
    std::vector<int> GetDescendants(int recNum) const;

  private:
    // The children of a record form a chain.
    struct Member {
        int parent = 0, children = 0, firstChild = 0, previous = 0, next = 0;
    };
    Member Get(int recNum) const {
        return recNum > 0 && recNum < std::ssize(m_members) ? m_members[recNum] : Member();
    }

    std::vector<Member> m_members;  // by record number; none in a list without levels
};
