/*
 * Looks up a country's own word in the resource for the extended tax model, and converts it from
 * UTF-8 to the code page.
 */
#include "platform/seedbank/seedbank_access.h"

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"
#include "platform/toolbench/seedbank_cached_values.h"

namespace Seedbank {
namespace {

constexpr int extendedTaxModel = 1;

}  // namespace

bool SeedbankAccess::LookupValue(const char* key, Util::TString& text) {
    if (!SeedbankCachedValues::UsingExtendedTaxModel()) return false;
    const toml::table* terms = GetOVWinInstance()->Find("terms", extendedTaxModel);
    // Empty for a missing key as well as for a value that isn't a string; both leave the caller's
    // text untouched.
    const auto term = terms ? (*terms)[key].value<std::string_view>() : std::nullopt;
    if (!term) return false;
    std::string converted;
    CodePage::FromUtf8(*term, converted);
    text = converted.c_str();
    return true;
}

}  // namespace Seedbank
