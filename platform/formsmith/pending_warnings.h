// What is said, but not heard by a person at once.
#pragma once

#include <string>

class FormWinTag;

// Whether the person is about to hear a warning about the form, or without one a warning about
// none, which waits for the current operation to end (FormWinDelayedWarnMsg).
bool FormWinHasPendingWarning(const FormWinTag* form);
// Those that wait by now have answered for what came before: FormWinHasPendingWarning tells only of
// later ones. They are shown all the same.
void FormWinPassPendingWarnings(const FormWinTag* form);

// What was last said where there is no screen: the reason of a refusal, for the code that asked.
std::string& LastUnseenMessage();
