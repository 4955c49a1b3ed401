// Gives a company that charges sales tax the item with which its sales start.
#pragma once

#include "platform/basekit/status.h"

// Adds a sales tax item without a rate or an agency, for a person to complete, and makes it the
// default. An empty name stands for the usual one.
Util::Status SetupSalesTax(const char* name);
