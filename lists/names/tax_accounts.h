// The accounts of tax agencies. One that an agency has given up still counts for debts while an
// agency has lines there, and so still names one.
#pragma once

class CAccnt;
class CName;

// Whether an agency has the account now, and not only had it before.
bool CollectsTax(const CAccnt& account);

// The agency, by record number, for which something was posted to the account that `former` gives
// up: that one itself, or another. 0 when there is none.
int FindAgencyOwedOn(int account, const CName& former);
