// What an auditor asks of the open company file, whatever was done to it. The questions are put in
// plain SQL and go by the names of the columns, so that they share no mistake with the library.
#pragma once

#include <string>

// A line for each thing that is wrong; empty for sound books.
std::string AuditBooks();
