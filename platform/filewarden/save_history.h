// How a program notices that a copy of an earlier state, such as a backup, was put in the place of
// the company file that it has open: what it remembers of the file is worth nothing then, and what
// it would write could hit others' records.
//
// The file keeps the last save of each program, by a random number of the program and a running
// number that all share. A file that has the newest save that was seen here, or a later one of the
// same program, continues what was read.
#pragma once

#include <cstdint>

#include "platform/filewarden/database.h"

namespace DBMgr {

class SaveHistory {
  public:
    SaveHistory();

    // Notes the newest save of the file. Fails when it can't be read.
    Util::Status Follow(Database& database);
    // Whether the file was found not to continue what had been read of it.
    bool IsBroken() const { return m_isBroken; }
    // Adds the current transaction, which began with Follow, when nothing more is written.
    void Add(Database& database);

  private:
    struct Save {
        std::int64_t number = 0, program = 0;
    };

    Save m_newest;  // that was seen
    Save m_own;     // the last one of this program, without a number before the first
    bool m_isBroken = false;
};

}  // namespace DBMgr
