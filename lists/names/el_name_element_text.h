// A name as one text, for printing. Which columns it has depends on the view and on the name's
// type; callers count them, so those that a name has no use for are there and empty.
#pragma once

#include <cstdint>

class CName;

// What a caller may hand in to learn how an employee's text is to be laid out.
struct NameTextLayout {
    static constexpr std::int32_t withPayroll = 2;

    std::int32_t reserved = 0;
    std::int32_t kind = 0;
};

// The caller frees the text through the memory manager. Null for a name without a type. `lData2`
// is the address of a NameTextLayout, or 0.
char* GetNameElementText(short view, const CName& name, std::int64_t lData2);
