// The entries of a drop-down, in the order in which they are shown. As a resource, a pick list is
// a table of numbers and texts; without an order it is shown by number:
//
//     [picklist.10304]
//     order = [0, 1, 7, 6]
//     0 = "Cash"
//     1 = "Check"
//     6 = "Other"
//     7 = "Other credit card"
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/windows/handles.h"

struct PickListTag {
    struct Entry {
        std::int64_t id;
        std::string text;
    };
    std::vector<Entry> entries;

    // Null when there is no such entry.
    const Entry* Find(std::int64_t id) const;
    const Entry* Find(const std::string& text) const;
};

// Null, with a line in the log, when the module has no such list or the list is faulty.
std::unique_ptr<PickListTag> PickListLoadResource(HINSTANCE module, short id);
