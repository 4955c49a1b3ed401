/*
 * Answers lookups by name and parent from buckets that hold just record numbers, while the keys
 * stay in the entries. Change keeps both sides in step, and Find compares the entries themselves,
 * since different names can share a bucket.
 */
#include "platform/rollbook/name_index.h"

#include <algorithm>
#include <bit>
#include <utility>

NameIndex::NameIndex(std::vector<Entry> entries) : m_entries(std::move(entries)) { FillBuckets(); }

std::size_t NameIndex::GetBucket(const std::string& key, int parent) const {
    return (std::hash<std::string>()(key) + static_cast<std::size_t>(parent)) % m_buckets.size();
}

void NameIndex::Enter(int recNum) {
    const Entry& entry = m_entries[recNum];
    if (!entry.isListed) return;
    std::vector<int>& bucket = m_buckets[GetBucket(entry.key, entry.parent)];
    // Numbers stay ascending within a bucket, so Find meets the lowest matching record first.
    bucket.insert(std::ranges::lower_bound(bucket, recNum), recNum);
}

void NameIndex::FillBuckets() {
    m_buckets.assign(std::bit_ceil(m_entries.size()), {});
    for (int recNum = 1; recNum < std::ssize(m_entries); ++recNum) Enter(recNum);
}

int NameIndex::Find(const std::string& key, int parent, int except) const {
    for (const int recNum : m_buckets[GetBucket(key, parent)]) {
        const Entry& entry = m_entries[recNum];
        if (recNum != except && entry.parent == parent && entry.key == key) return recNum;
    }
    return 0;
}

void NameIndex::Change(int recNum, Entry now) {
    if (recNum >= std::ssize(m_entries)) m_entries.resize(recNum + 1);
    // With 8 entries and 8 buckets, record 8 makes 9 entries and the table is rebuilt with 16. The
    // rebuild still enters the old entry, which the steps below take out again.
    if (m_entries.size() > m_buckets.size()) FillBuckets();
    Entry& entry = m_entries[recNum];
    if (entry == now) return;
    // The bucket is worked out from the old key and parent, so this has to come before they are
    // overwritten.
    if (entry.isListed) std::erase(m_buckets[GetBucket(entry.key, entry.parent)], recNum);
    entry = std::move(now);
    Enter(recNum);
}
