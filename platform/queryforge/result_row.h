// A row of the answer to a query, as the data layer hands it to whoever fills something from it.
// Columns are counted from 0.
#pragma once

#include <string>

namespace DQE {

class IDBResultSetRow {
  public:
    virtual ~IDBResultSetRow() = default;
    virtual int GetInteger(int column) const = 0;
    // Amounts come as texts too.
    virtual std::string GetText(int column) const = 0;
    // A text that is kept encrypted for the record of that number.
    virtual std::string GetDecryptedText(int column, int recNum) const = 0;

    short GetSmallInteger(int column) const { return static_cast<short>(GetInteger(column)); }
    bool GetBoolean(int column) const { return GetInteger(column) != 0; }
};

// A place among such rows.
class IDBResultSetIterator {
  public:
    virtual ~IDBResultSetIterator() = default;
    // Null behind the last row.
    virtual const IDBResultSetRow* Get() const = 0;
    virtual void Next() = 0;
};

}  // namespace DQE
