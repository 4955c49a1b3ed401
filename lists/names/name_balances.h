// What the balance of a name follows from.
#pragma once

#include "platform/basekit/baltype.h"

class CName;

struct NameBalances {
    BalType home;
    BalType own;  // in the currency of the name
};

// The sums of its lines in the accounts where names owe or are owed. False when they can't be read,
// or make more than a balance can hold.
bool SumBalances(const CName& name, NameBalances& sums);
