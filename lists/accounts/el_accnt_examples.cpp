// Usual accounts for a company of its industry, from which a new account can start.
#include "lists/accounts/el_accnt.h"

bool HasAccntExamples(const CAccnt&) { return false; }
void ChooseAccntExample(FormWinTag*, CAccnt&) {}
