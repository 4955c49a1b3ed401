// How filters name the elements that they let pass: each list numbers its criteria, and combines
// two of them on ELMSG_AND_CRITERIA.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/rollbook/list.h"
#include "platform/toolbench/bit_map.h"

struct EdListCritTag {
    enum Flag : std::uint32_t { withoutParts = 1 };  // only the element itself

    std::int32_t code = 0;
    std::uint32_t flags = 0;
    // Of a criterion for which the list has no number: the record numbers that it admits.
    std::shared_ptr<OVBitMapTag> records;
};

// Has the list combine two criteria in its own terms. False when they exclude each other.
inline bool EdListCritAnd(EdListTag* list, short view, EdListCritTag* result,
                          const EdListCritTag* a, const EdListCritTag* b) {
    return list->Send(ELMSG_AND_CRITERIA, view, result, a, b) == 0;
}

// The elements that the criterion lets pass, by their record numbers in rising order. A list that
// has no criteria but for its elements answers none.
std::vector<int> EdListGetMeeting(EdListTag* list, short view, const EdListCritTag& criterion);

// Lets pass what both do. False, and the result is left alone, when that is nothing.
bool EdListCritAndBits(EdListTag* list, short view, EdListCritTag* result, const EdListCritTag* a,
                       const EdListCritTag* b);
