// A person may choose an element for a transaction that another user deletes before it is saved.
// For this folder alone.
#pragma once

#include <vector>

#include "platform/rollbook/element_ref.h"

// Whether it was deleted, or its record is missing.
bool IsGone(const ElementRef& element);

// Refuses a transaction that has just been written and names them, unless their list deletes such
// elements also when transactions have them.
Util::Status CheckUnused(const std::vector<ElementRef>& gone);
