// The tables in which the company file holds the records of all lists.
#pragma once

#include "platform/basekit/status.h"

class IDBManager;

// Gives the file the tables, columns and indexes that it lacks. One that hasn't been altered since
// it was found complete for the same layouts isn't looked through again.
Util::Status EdListMakeTables(IDBManager& file);
