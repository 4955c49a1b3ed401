// Several companies can be kept as a set, whose common reports need the same accounts in each.
#pragma once

class MultiEntityDBManager {
  public:
    // Whether one of the accounts from `first` to `last` is among those that the set shares.
    static bool HasAnyMatchingAccRecords(int first, int last);
};
