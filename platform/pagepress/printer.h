// The printer of the machine that the program runs on.
#pragma once

#include <string>

// Hands a text to the default printer. False when there is none, or it doesn't take the text.
bool PrintText(const std::string& title, const std::string& text);
