// Messages that each user of a company file sees once.
#pragma once

#include "platform/windows/handles.h"

class PrefsTag;

bool OneTimeMessageAsked(int number, const PrefsTag* = nullptr);
void SetOneTimeMessageAsked(int number);
// Tells the text, or else the message of that number, until the user has said that it isn't to be
// shown again.
void OneTimeNotice(int number, const char* text = nullptr);
// Offers to do something else first, such as to change a price. Whoever has answered, with yes or
// no, isn't asked again. True when the user has just taken the offer. Without a text it asks with
// the message of that number.
bool OneTimeOffer(int number, const char* text = nullptr);
// Asks whether to go on, until the user has agreed to that once, and answers 1 to go on. A no only
// holds for this time. The text is as above.
int OneTimeMessage(HINSTANCE, int number, void* window, const char* text);
