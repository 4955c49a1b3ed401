// Forms and callers have pointers into a record, and every getter, lock or save may bring it up to
// date. So that happens where it lies, while an object of this class lives: pointers to its members
// then show the new values. Those into sub-rows, and texts of embedded elements, stay good too.
// Rows that are as they were keep their place; others are kept aside, as they were, with the
// record.
#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "platform/rollbook/ref_counted_data.h"
#include "platform/toolbench/record_layout.h"

class RecordRenewal {
  public:
    // Somebody else holds the data meanwhile.
    RecordRenewal(const DataListInfo& layout, ELRefCountedData& data);
    ~RecordRenewal();
    RecordRenewal(const RecordRenewal&) = delete;
    RecordRenewal& operator=(const RecordRenewal&) = delete;

  private:
    ELRefCountedData& m_data;
    std::vector<std::pair<const OVDataDict&, std::shared_ptr<void>>> m_former;
};
