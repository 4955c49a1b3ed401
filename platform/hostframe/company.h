// Opening a company file for the whole application: the file itself, its preferences and lists,
// and word to everybody who waits for it (see notifications.h).
#pragma once

#include <string>

#include "platform/basekit/status.h"

// Closes the company file that was open. A refusal says why in words for the user.
Util::Status OpenCompany(const std::string& path, const std::string& userName);
// Makes a new company file with the lists' standard elements in it, whole or not at all, and
// opens it.
Util::Status CreateCompany(const std::string& path, const std::string& userName);
void CloseCompany();

// A name for a file that is about the company's `text`, ending in ".OVW". Characters that can't
// stand in file names are replaced.
void GetCompanyFileName(const char* text, std::string& name);
