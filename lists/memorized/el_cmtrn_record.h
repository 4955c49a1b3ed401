// What is kept of a memorized transaction, or of a group of them: its name and its schedule.
#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/entrymill/view_types.h"
#include "platform/rollbook/list.h"

enum MTransFreqType : std::int32_t {
    MTRANS_NEVER = 0,
    MTRANS_DAILY = 1,
    MTRANS_WEEKLY = 2,
    MTRANS_EVERY_TWO_WEEKS = 3,
    MTRANS_TWICE_A_MONTH = 4,
    MTRANS_EVERY_FOUR_WEEKS = 5,
    MTRANS_MONTHLY = 6,
    MTRANS_QUARTERLY = 7,
    MTRANS_TWICE_A_YEAR = 8,
    MTRANS_YEARLY = 9,
    MTRANS_EVERY_TWO_MONTHS = 10,
};

// What happens when the transaction is due.
enum MTransEnterType : std::int32_t {
    MTRANS_REMIND = 0,
    MTRANS_DONT_REMIND = 1,
    MTRANS_AUTOMATIC = 2,
    MTRANS_WITH_GROUP = 3,  // the group has the schedule
};

// As the number of occurrences that remain.
inline constexpr std::int16_t mTransNoLimit = 32766;

// MTransType adds the group; see el_cmtrn.h.
struct MTransFields {
    char name[32] = {};
    TViewType tView = {};  // 0 for a group
    MTransFreqType freq = MTRANS_NEVER;
    DateType32 nextDate;
    DateType32 subseqDate;  // the date after the next, when it is due twice a month
    // The days of the month to which the two return after a month that was too short; 0 for none.
    char origDay = 0;
    char subseqOrigDay = 0;
    std::int16_t delCount = 0;
    std::uint32_t masterRec = 0;  // the header of the transaction itself; 0 while there is none
    std::int16_t subLevel = 0;
    std::int16_t reserved = 0;
    MTransEnterType enterType = MTRANS_REMIND;
    std::uint8_t isGroup = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::int32_t timeStamp = 0;
    std::int16_t numLeft = mTransNoLimit;
    std::int16_t daysInAdvance = 0;  // by which it is entered before its date
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    BalType amount;
    std::uint8_t reservedToo[3] = {};
    std::int32_t sourceAccnt = 0;  // of the transaction's first line
    std::int32_t currency = 0;
};
static_assert(offsetof(MTransFields, masterRec) == 52 && offsetof(MTransFields, enterType) == 60 &&
              offsetof(MTransFields, transactionCount) == 80 &&
              offsetof(MTransFields, amount) == 84);

struct MTransRow {
    // The word with the bit-fields.
    static constexpr std::size_t bits = 96;

    EdListItemHdrTag header;
    char name[32];
    TViewType tView;
    std::int32_t sourceAccnt;
    BalType amount;
    DateType32 nextDate;
    DateType32 subseqDate;
    char origDay;
    char subseqOrigDay;
    std::uint32_t masterRec;
    std::uint32_t isGroup : 1, freq : 4, enterType : 4, : 23;
    std::int16_t numLeft;
    std::int16_t daysInAdvance;
    std::int32_t currency;
};
static_assert(offsetof(MTransRow, numLeft) == MTransRow::bits + 4 && sizeof(MTransRow) == 112);
