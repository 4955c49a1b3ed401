// An element that a record names, if it was made in a transaction. Once that is rolled back,
// another element may have its number.
#pragma once

#include <cstdint>

#include "platform/rollbook/own_writes.h"

class CAbstractEdListElement;

class MadeInTransaction {
  public:
    void Name(const CAbstractEdListElement& named);
    // Whether the number that the record has is that of the lost element.
    bool IsLost(std::int32_t named) const {
        return m_fate && m_fate->state == WriteFate::lost && named == m_recNum;
    }
    bool operator==(const MadeInTransaction&) const = default;

  private:
    std::int32_t m_recNum = 0;
    OwnWrites::Fate m_fate;
};
