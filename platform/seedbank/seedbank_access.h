// The content engine: words and other data that depend on the company's country. They are resources
// of its own, by the tax model of the country:
//
//     [terms.1]
//     NonTaxableTerm = "Exempt"
#pragma once

#include "platform/basekit/tstring.h"

namespace Seedbank {

class SeedbankAccess {
  public:
    // False, and the text stays as it is, when the country has no word of its own.
    static bool LookupValue(const char* key, Util::TString& text);
};

}  // namespace Seedbank
