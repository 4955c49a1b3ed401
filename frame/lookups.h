// What other programs of the product family ask for by an element's full name, without its class.
// Each function writes a terminated text into the caller's buffer: an empty one when no element
// has that name.
#pragma once

extern "C" {

// At most 256 bytes.
void OVQAPEX_AccntListGetTypeString(const char* fullName, char* buffer);
void OVQAPEX_ItemListGetTypeString(const char* fullName, char* buffer);
// At most 4096 bytes, and at most 22.
void OVQAPEX_ItemListGetLongDescription(const char* fullName, char* buffer);
void OVQAPEX_ItemListGetShortDescription(const char* fullName, char* buffer);
}

// What an item is called on sales forms: at most 4096 bytes, and cut to 22. Empty without an item.
// The item list supplies both.
void CopyItemDescription(int recNum, char* buffer);
void CopyItemShortDescription(int recNum, char* buffer);
