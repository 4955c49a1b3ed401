// Messages that a company file's users see once: whoever has answered one isn't asked again.
#pragma once

#include "platform/windows/handles.h"

class PrefsTag;

bool OneTimeMessageAsked(int number, const PrefsTag* = nullptr);
void SetOneTimeMessageAsked(int number);
// Tells the text, until somebody has said that it isn't to be shown again.
void OneTimeNotice(int number, const char* text);
// Asks whether to go on, unless that was agreed to before, and answers 1 to go on. Without a
// text it asks with the message of that number.
int OneTimeMessage(HINSTANCE, int number, void* window, const char* text);
