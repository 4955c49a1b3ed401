// When a company file opens, the memorized transactions that are entered automatically and have
// become due are offered, with those that were put off before.
//
// Each occurrence is entered once, or stays due. One user at a time runs this, and finds out what
// is due only then. The transactions, the occurrences that are put off and the schedules that move
// on reach the file in one database transaction, or none of them does.
#pragma once

class CMTrans;
struct DateType32;

// The application calls each once: between the two, every company file that opens is looked at.
unsigned char StandingOrderInitMod();
void StandingOrderTermMod();

void PutStandingOrders();
// Whether it would offer anything now.
bool AnyStandingOrder();

// Whether an occurrence that is entered automatically lies on that day or before.
bool MTransIsAutoEntryDue(const CMTrans& memorized, DateType32 horizon);
// Whether one is due now, and the user may enter it. `count` is the number of a group's members.
bool MTransAutoEntryPermitted(const CMTrans& memorized, int count);
bool AnyAutoEntryDue();
