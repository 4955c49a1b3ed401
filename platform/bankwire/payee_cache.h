// Which names are online payees, for forms that only mark them. It follows what this program does,
// but not other users: whatever decides about a payee asks the file (payees.h).
#pragma once

#include "platform/rollbook/element_ref.h"

bool IsCachedAsPayee(const ElementRef& name);
// Each name is read again when it is next asked for.
void RefreshZazudPayeeCache();
