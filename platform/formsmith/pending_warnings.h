// Warnings about a form that wait for the current operation to end (FormWinDelayedWarnMsg).
#pragma once

class FormWinTag;

// Whether the person is about to hear one.
bool FormWinHasPendingWarning(const FormWinTag* form);
