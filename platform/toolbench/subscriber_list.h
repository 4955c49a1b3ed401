// A list of subscribers that may change while it is being walked: whoever leaves is not called
// any more, whoever joins is called from the next walk on.
#pragma once

#include <algorithm>
#include <cstddef>
#include <optional>
#include <vector>

template <class T>
class SubscriberList {
  public:
    void Add(const T& subscriber) { m_entries.emplace_back(subscriber); }

    void Remove(const T& subscriber) {
        auto found = std::find(m_entries.begin(), m_entries.end(), std::optional<T>(subscriber));
        if (found == m_entries.end()) return;
        found->reset();
        if (m_walks == 0) Sweep();
    }

    template <class Call>
    void ForEach(Call call) {
        Walk walk{*this};
        const std::size_t count = m_entries.size();
        for (std::size_t i = 0; i < count; ++i) {
            if (std::optional<T> entry = m_entries[i]) call(*entry);
        }
    }

  private:
    struct Walk {
        SubscriberList& list;
        explicit Walk(SubscriberList& walked) : list(walked) { ++list.m_walks; }
        ~Walk() {
            if (--list.m_walks == 0) list.Sweep();
        }
    };

    void Sweep() { std::erase(m_entries, std::nullopt); }

    std::vector<std::optional<T>> m_entries;
    int m_walks = 0;
};
