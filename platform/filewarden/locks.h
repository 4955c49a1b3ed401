// Locks between the users of one company file. A lock names its owner and lives as long as the
// owner's program does: a program that is killed leaves nothing locked. Locks are independent of
// database transactions, and taking one costs next to nothing.
#pragma once

#include <compare>
#include <memory>
#include <string>

#include "platform/basekit/status.h"

namespace DBMgr {

enum class LockKind {
    use,       // somebody has the record open; shared
    write,     // somebody edits the record
    internal,  // short lock of a record's internal data while others of its fields are edited
    list,      // the whole list
    feature,   // a named feature of the application; `list` is its number
};

struct LockKey {
    // Stands for each record of the list, where a lock is asked about.
    static constexpr int anyRecord = -1;

    LockKind kind;
    int list = 0;
    int recNum = 0;
    auto operator<=>(const LockKey&) const = default;
};

class Locks {
  public:
    virtual ~Locks() = default;

    // A lock may be taken again by the program that holds it and is free when it has been given
    // back as often. When it is refused, `holder` receives the name of the user who holds it, or
    // nothing when nobody does.
    virtual bool Acquire(const LockKey& key, std::string* holder) = 0;
    // Why the last lock couldn't be had although nobody held it; otherwise a success.
    virtual const Util::Status& GetStatus() const = 0;
    virtual void Release(const LockKey& key) = 0;
    // The user other than this one who holds the lock; empty when there is none.
    virtual std::string HeldByOther(const LockKey& key) = 0;

    // The turn of a list: one program at a time has it, for as long as a save takes. The others
    // wait for it a few seconds. Taken again by the same program, it is over when it has been ended
    // as often.
    virtual bool TakeTurn(int list) = 0;
    virtual void EndTurn(int list) = 0;

    // How many programs have the file open, this one included.
    virtual int CountUsers() = 0;
    // Differs from that of every other program that has the file open.
    virtual int GetUserNumber() const = 0;

    // Gives the reason that a person understands to the lock that was just refused: GetStatus
    // answers it until the next one is asked for.
    virtual void ExplainRefusal(const Util::Status& why) = 0;
};

// Makes this program a user of the company file until the answer is destroyed; null on failure.
std::unique_ptr<Locks> JoinUsers(const std::string& companyFile, const std::string& userName,
                                 Util::Status& status);

}  // namespace DBMgr
