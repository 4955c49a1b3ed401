// The occurrences of memorized transactions that were due and have been put off. They are offered
// again until they are entered.
#pragma once

#include <span>
#include <vector>

#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"

struct DBDateInstancesStruct {
    int key = 0;  // 0 for one that isn't stored
    int mTransRecNum = 0;
    DateType32 date;
};

// What writes does so inside the caller's database transaction.
namespace DBDateInstances {

// The oldest first.
Util::Status ReadMtransdateInstances(std::vector<DBDateInstancesStruct>& stored);
Util::Status AddMtransdateInstances(std::span<const DBDateInstancesStruct> added);
// Fails when one of them isn't there any more: somebody else has entered it.
Util::Status DeleteMtransdateInstances(std::span<const DBDateInstancesStruct> deleted);
// All of one memorized transaction.
Util::Status DeleteMtransdateInstances(int mTransRecNum);

}  // namespace DBDateInstances
