/*
 * Keeps listed records in tree order: each parent is followed by its parts, and siblings stand by
 * key, then by record number. The constructor first mends broken parents and cycles, then builds
 * the order in one walk from the top. Later lookups are binary searches that compare records
 * through m_entries, so entries and order have to agree whenever one runs. Change keeps them so by
 * moving a record and its parts as one block.
 */
#include "platform/rollbook/sorted_index.h"

#include <algorithm>
#include <numeric>
#include <string_view>
#include <utility>

SortedIndex::SortedIndex(std::vector<Entry> entries) : m_entries(std::move(entries)) {
    const int end = static_cast<int>(m_entries.size());
    for (int recNum = 1; recNum < end; ++recNum) {
        if (GetParent(recNum) != 0 && !IsListed(GetParent(recNum))) Uproot(recNum);
    }
    // Has to come before the walk, which starts at 0 and would never reach a cycle; climbing to
    // the top from within one wouldn't end.
    EndCycles();

    // The parts of each parent lie together, from starts[parent] up to starts[parent + 1].
    std::vector<int> starts(end + 1);
    // Counts first, then sums, then filling from the back turns each end into a start. With 1 and
    // 3 at the top and 2 below 1, the counts 2, 1, 0 become the ends 2, 3, 3 and at last the
    // starts 0, 2, 3.
    for (const Entry& entry : m_entries) starts[entry.parent] += entry.isListed;
    std::partial_sum(starts.begin(), starts.end(), starts.begin());
    using Part = std::pair<std::string_view, int>;
    std::vector<Part> parts(starts.back());
    for (int recNum = end - 1; recNum > 0; --recNum) {
        if (IsListed(recNum)) parts[--starts[GetParent(recNum)]] = {GetKey(recNum), recNum};
    }

    m_order->reserve(parts.size());
    for (std::vector<int> waiting{0}; !waiting.empty();) {
        const int recNum = waiting.back();
        waiting.pop_back();
        if (recNum != 0) m_order->push_back(recNum);
        const auto first = parts.begin() + starts[recNum],
                   last = parts.begin() + starts[recNum + 1];
        if (first == last) continue;
        std::stable_sort(first, last,
                         [](const Part& a, const Part& b) { return a.first < b.first; });
        // Pushed from last to first, so that the first part is taken next, and its own parts
        // before its sibling.
        for (auto part = last; part != first;) waiting.push_back((--part)->second);
    }
}

void SortedIndex::Uproot(int recNum) {
    m_entries[recNum].parent = 0;
    m_isSound = false;
}

// Climbs from each record and marks the way with its start; meeting its own mark means a cycle,
// which is cut there. With 1 below 2, 2 below 3 and 3 below 2, the climb from 1 returns to 2 and
// uproots it. Marked records aren't climbed again, so the work grows only with their number.
void SortedIndex::EndCycles() {
    // The record from which each one was first reached on the way up.
    std::vector<int> reachedFrom(m_entries.size());
    for (int start = 1; start < std::ssize(m_entries); ++start) {
        int above = start;
        for (; above != 0 && reachedFrom[above] == 0; above = GetParent(above)) {
            reachedFrom[above] = start;
        }
        if (above != 0 && reachedFrom[above] == start) Uproot(above);
    }
}

bool SortedIndex::IsListed(int recNum) const {
    return recNum > 0 && recNum < std::ssize(m_entries) && m_entries[recNum].isListed;
}

int SortedIndex::GetDepth(int recNum) const {
    int depth = 0;
    while ((recNum = GetParent(recNum)) != 0) ++depth;
    return depth;
}

// A record counts as within itself, which is why CountParts takes one off.
bool SortedIndex::IsWithin(int recNum, int whole) const {
    while (recNum != 0 && recNum != whole) recNum = GetParent(recNum);
    return recNum != 0;
}

bool SortedIndex::SortsBefore(int a, int b) const {
    const int depthA = GetDepth(a), depthB = GetDepth(b);
    for (int depth = depthA; depth > depthB; --depth) a = GetParent(a);
    for (int depth = depthB; depth > depthA; --depth) b = GetParent(b);
    // One is the other, or was lifted to it: the ancestor stands first.
    if (a == b) return depthA < depthB;
    // The first ancestors that they don't share decide.
    for (; GetParent(a) != GetParent(b); b = GetParent(b)) a = GetParent(a);
    const int order = GetKey(a).compare(GetKey(b));
    return order != 0 ? order < 0 : a < b;
}

SortedIndex::Place SortedIndex::Seek(int recNum) const {
    return std::ranges::partition_point(*m_order,
                                        [&](int other) { return SortsBefore(other, recNum); });
}

SortedIndex::Place SortedIndex::SkipParts(Place whole) const {
    return std::partition_point(whole, m_order->end(),
                                [&](int other) { return IsWithin(other, *whole); });
}

int SortedIndex::CountParts(int recNum) const {
    if (!IsListed(recNum)) return 0;
    const Place whole = Seek(recNum);
    return static_cast<int>(SkipParts(whole) - whole) - 1;
}

int SortedIndex::GetPlace(int recNum) const {
    return IsListed(recNum) ? static_cast<int>(Seek(recNum) - m_order->begin()) : -1;
}

std::span<const int> SortedIndex::Find(const std::string& key) const {
    const auto getTopKey = [this](int recNum) -> const std::string& {
        while (GetParent(recNum) != 0) recNum = GetParent(recNum);
        return GetKey(recNum);
    };
    // The order is sorted by the keys of the top level, and parts answer with the key of their top
    // record, so whole trees are found together.
    const auto found = std::ranges::equal_range(*m_order, key, {}, getTopKey);
    return {found.begin(), found.end()};
}

bool SortedIndex::Change(int recNum, Entry now) {
    if (recNum >= std::ssize(m_entries)) m_entries.resize(recNum + 1);
    if (!m_isSound) return false;
    if (m_entries[recNum] == now) return true;
    // A parent from among the record's own parts would close a cycle.
    if (now.parent != 0 && (!IsListed(now.parent) || IsWithin(now.parent, recNum))) return false;

    // Somebody may be walking the order as it was.
    if (m_order.use_count() > 1) m_order = std::make_shared<std::vector<int>>(*m_order);
    std::vector<int> moving{recNum};
    // The block is taken out while m_entries still has the old key and parent, because Seek finds
    // the old place by them.
    if (IsListed(recNum)) {
        const Place first = Seek(recNum), last = SkipParts(first);
        moving.assign(first, last);
        m_order->erase(first, last);
    }
    m_entries[recNum] = std::move(now);
    // A record that leaves the list may not leave parts behind, since their parent would be
    // missing.
    if (!IsListed(recNum)) return moving.size() == 1;
    // The parts keep their order among themselves, as that doesn't depend on the key or parent of
    // the record above them.
    m_order->insert(Seek(recNum), moving.begin(), moving.end());
    return true;
}
