// The library of a card scanner that always reads the same card.
#include <cstring>

extern "C" {
// The comma sets both numbers and answers the major one, 1.
int CARDREADER_GetVersion(int* major, int* minor) { return *minor = 7, *major = 1; }
int CARDREADER_Init(void**) { return 1; }
int CARDREADER_ScanCheckForCard(void*) { return 1; }
int CARDREADER_ScanAcquire(void*, int) { return 1; }
int CARDREADER_ImageConvert(void*, int, int) { return 1; }
int CARDREADER_Recognize(void*, int, int) { return 1; }
int CARDREADER_Term(void*) { return 1; }
// Other fields leave `text` as it was, and the answer tells whether it is empty. So the caller has
// to pass it in empty, with room for 9 characters.
int CARDREADER_GetText(void*, const char* field, char* text, int*) {
    if (std::strcmp(field, "Middle Name") == 0) std::strcpy(text, "Quentin");
    if (std::strcmp(field, "Phone") == 0) std::strcpy(text, "555-0100");
    return *text != 0;
}
}
