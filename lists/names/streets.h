// The street of a name's address. Above it often stands who lives there: the person or the company,
// and of a job those for whom it is done.
#pragma once

class CName;
struct AddressDetailType;

bool TellsWho(const CName& name, const char* line);
// Leaves such lines out of the streets of an address that was taken apart.
void KeepToStreets(const CName& name, AddressDetailType& parts);
