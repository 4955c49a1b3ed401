// What the list of names does for other lists and libraries.
#pragma once

class CName;
struct EdListPurgeTag;

// Takes a person's name apart, whether it is written "John Q Smith" or "Smith, John Q". The parts
// need room for 26, 6 and 26 bytes; longer ones are cut, missing ones are empty.
void NameSplit(const char* full, char* first, char* middle, char* last);

// Keeps the name and what it refers to from being deleted by a purge. True unless that failed.
unsigned char NameMarkNameUsed(const CName& name, EdListPurgeTag* purge);
