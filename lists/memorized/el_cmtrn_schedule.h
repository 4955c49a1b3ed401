// When a memorized transaction is due. A schedule is a value: walking through its occurrences
// changes no element.
#pragma once

#include "lists/memorized/el_cmtrn_record.h"

struct MTransSchedule {
    MTransFreqType frequency;
    DateType32 next, subsequent;
    char day, subsequentDay;  // see MTransFields
    std::int16_t numLeft;

    // Whether an occurrence remains, on that day or before.
    bool IsDue(DateType32 horizon) const;
    // To the next occurrence. The second also counts the one that it leaves.
    void MoveOn();
    void UseOne();

    bool operator==(const MTransSchedule&) const = default;
};
