// Mileage trips: who drove how far in which vehicle, and for which customer. The lists ask which
// of their elements trips name.
#pragma once

#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

class CTripQuery {
  public:
    // True as well when the trips can't be read.
    static bool IsInUse(const ElementRef& element);
    // Puts the survivor in the place of the merged element, in all trips or in none.
    static Util::Status ReplaceReferences(const ElementRef& merged, const ElementRef& survivor);
};
