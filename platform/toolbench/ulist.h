// An ordered list that the libraries of the application hand to each other.
#pragma once

#include <vector>

template <class T>
class UList {
  public:
    void Add(const T& entry) { m_entries.push_back(entry); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

  private:
    std::vector<T> m_entries;
};
