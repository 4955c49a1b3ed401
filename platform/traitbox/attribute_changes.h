// The attributes of an element that two users have changed at the same time.
#pragma once

#include "platform/traitbox/attribute_container.h"

// Gives `held`, which was changed from `before`, what has been stored for the element since then,
// except where it has a new value itself. `differed` tells whether anything has been stored.
Util::Status TakeOverAttributes(const ElementRef& element, CAttributeContainer& held,
                                const CAttributeContainer& before, bool& differed);
