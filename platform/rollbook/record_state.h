// How the record that an element holds stands to the one in the company file, which gets a larger
// number with each write:
//
//     state   the record is what          becomes
//     new     no file has                 stored  by its first write
//     stored  the file has, or had until  stored  when it is read or written again, or changes are
//             somebody wrote the next             carried over to a newer one (CatchUp)
//                                         mixed   when a write fails that may have changed it
//                                         undone  when its transaction is rolled back later
//     undone  a rollback has taken away   new     if the element had added it (BecomeNewAgain)
//                                         stored  when it is read again
//                                         mixed   if there are changes to carry over (PutBack)
//     mixed   came from several writes    stored  by the next lock or save (CatchUp)
//
// What was changed since then stands in the element: `m_dirty` has the kinds of fields,
// `m_unchanged` and `m_unchangedInternal` what they were before.
#pragma once

#include <cstdint>

#include "platform/rollbook/own_writes.h"

struct RecordState {
    static constexpr std::int64_t mixed = INT64_MAX;  // no number that the file has

    std::int64_t change = 0;          // its number, see RecordTable; 0 for a new one
    OwnWrites::Fate fate = nullptr;   // null if the file had it for good when it was read
    std::int64_t internalChange = 0;  // that of the internal fields, if they were read again alone

    bool IsNew() const { return change == 0; }
    bool IsNewOrStored() const {
        return change != mixed && !(fate && fate->state == WriteFate::lost);
    }
    bool HasInternalFieldsOf(std::int64_t written) const {
        return internalChange == 0 || internalChange == written;
    }
};
