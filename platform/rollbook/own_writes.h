// What an element has written of its record in a transaction that may still be rolled back. The
// element then tries again what it had changed there, but not what others had.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

class DataListInfo;
class ELRefCountedData;

class OwnWrites {
  public:
    // Records that have the users' fields.
    using Record = std::shared_ptr<ELRefCountedData>;

    // `before` is the state of the record in the file before the transaction.
    explicit OwnWrites(std::int64_t before) : m_before(before) {}
    std::int64_t GetBefore() const { return m_before; }
    // Whether users' fields were among them, and not only internal ones.
    bool HaveUserFields() const { return m_haveUserFields; }

    // The element has written users' fields of a record that was `former` before its change.
    void NoteUserFields(Record former);
    // It had written `own`, or changed it since then, and goes on from `seen`.
    void NoteOthers(const DataListInfo& layout, Record own, Record seen);
    // After the rollback: takes back in the element's record what others had written. `stored` is
    // what the file has; null where it has no such record.
    void TakeBackOthers(const DataListInfo& layout, void* record, const void* stored);

  private:
    struct Others {
        Record own;  // null for what was there before the transaction
        Record seen;
    };
    std::int64_t m_before;
    bool m_haveUserFields = false;
    std::vector<Others> m_others;
};
