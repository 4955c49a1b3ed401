// How the record that an element holds stands to the one in the company file, which gets a larger
// number with each write. What was changed in it since then stands in the element: `m_dirty` has
// the kinds of fields, `m_unchanged` and `m_unchangedInternal` what they were before.
#pragma once

#include <cstdint>

#include "platform/rollbook/own_writes.h"

struct RecordState {
    enum Standing : std::uint8_t {
        unsaved = 1,  // no file has it
        stored = 2,   // the file has it, or had it until somebody wrote the next
        undone = 4,   // a rollback has taken it away
        mixed = 8,    // it came from several writes, so that no file has it as it is
    };
    // What leads from one to another; record_state.cpp has the table. A record becomes `undone`
    // without a step, by the rollback itself.
    enum Step : std::uint8_t {
        read,            // from the file, or again
        copied,          // from another holder
        written,         // by its element
        writeFailed,     // and may have changed the record
        carriedOver,     // CatchUp: to a newer one, with the element's changes on top
        beginsPutBack,   // PutBack: to what the file has after a rollback
        endsPutBack,     // from now on others may have written it again
        becameNewAgain,  // the element had added the record that a rollback has taken away
        completed,       // with a fate to watch, or with newer internal fields
    };

    static constexpr std::int64_t ofSeveral = INT64_MAX;  // no number that the file has

    std::int64_t change = 0;          // its number, see RecordTable; 0 for a new one
    OwnWrites::Fate fate = nullptr;   // null if the file had it for good when it was read
    std::int64_t internalChange = 0;  // that of the internal fields, if they were read again alone

    Standing GetStanding() const {
        if (change == 0) return unsaved;
        if (fate && fate->state == WriteFate::lost) return undone;
        return change == ofSeveral ? mixed : stored;
    }
    bool IsNew() const { return change == 0; }
    bool IsNewOrStored() const { return GetStanding() & (unsaved | stored); }
    bool HasInternalFieldsOf(std::int64_t written) const {
        return internalChange == 0 || internalChange == written;
    }
};
