// One database transaction around the writes of several elements and lines.
#pragma once

#include "platform/basekit/status.h"

class TransactionManager {
  public:
    // Transactions nest; the outermost decides what the file keeps. One that failed to begin must
    // not be ended.
    static Util::Status BeginTransaction();
    // Fails, and undoes everything, when something in the transaction failed or was aborted.
    static Util::Status EndTransaction();
    // Undoes everything, also what was written around this transaction, when the outermost one
    // ends. Every transaction that has begun must still be ended.
    static void AbortTransaction();
    static bool IsTransactionOpen();

    // Around changes of many records that are locked as a whole instead of one by one.
    static void DisableLockAssertions() { --s_assertions; }
    static void EnableLockAssertions() { ++s_assertions; }
    static bool AssertOnLocks() { return s_assertions > 0; }

  private:
    inline static int s_assertions = 1;
};
