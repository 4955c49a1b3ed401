// A note in the company file that its tables have been checked, so that the next opening needn't do
// it again. The stamp is a hash of what they were checked for and of the statements that define
// every table and index of the file: whoever changes either, by whatever tool, voids it.
#pragma once

#include <cstddef>
#include <functional>

#include "platform/filewarden/database.h"

namespace DBMgr {

// Runs `make`, which adds what the file lacks, unless the file bears the stamp for `wanted`, a hash
// of all that `make` would ask for. The file is stamped when `make` has found nothing to add, and
// only if that can be done at once.
Util::Status MakeTablesUnlessStamped(Database& database, std::size_t wanted,
                                     const std::function<Util::Status()>& make);

// Of what `hash` stands for, followed by `more`.
constexpr std::size_t ExtendHash(std::size_t hash, std::size_t more) {
    hash = (hash ^ more) * 0x9E37'79B9'7F4A'7C15;
    return hash ^ hash >> 32;
}

}  // namespace DBMgr
