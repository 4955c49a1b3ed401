// Records whose bytes only their owners understand, by the number of a file and a record number.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/basekit/status.h"

// Turns the bytes of a record into those that are stored, and back.
class DBCallback {
  public:
    virtual ~DBCallback() = default;
    virtual bool Transform(void* buffer, std::int32_t length) = 0;
    virtual bool Reverse(void* buffer, std::int32_t length) = 0;
};

class DBRecord {
  public:
    // The callback stays the caller's.
    DBRecord(int file, int recNum, DBCallback* callback = nullptr)
        : m_file(file), m_recNum(recNum), m_callback(callback) {}

    // False when there is no such record or it can't be read.
    bool Read(std::string& bytes) const;
    Util::Status Write(std::string bytes) const;
    // Passes over one that isn't there.
    Util::Status Delete() const;

    // Appends the record numbers that a file has, in their order.
    static Util::Status List(int file, std::vector<int>& recNums);

  private:
    int m_file, m_recNum;
    DBCallback* m_callback;
};
