/*
 * Reads the starter currencies from a resource into a new list at each call. The list is empty
 * when the resource or its "all" array is missing.
 */
#include "platform/seedbank/starter_currencies.h"

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"

namespace Seedbank {

std::vector<StarterCurrency> GetStarterCurrencies() {
    std::vector<StarterCurrency> currencies;
    const toml::table* resource = GetOVWinInstance()->Find("currencies", 1);
    const toml::array* all = resource ? (*resource)["all"].as_array() : nullptr;
    for (std::size_t i = 0; all && i < all->size(); ++i) {
        const toml::table& entry = *all->get(i)->as_table();
        StarterCurrency& currency = currencies.emplace_back();
        currency.code = entry["code"].value_or(std::string_view());
        // Only the name is converted to the code page; the code is taken over as it stands.
        CodePage::FromUtf8(entry["name"].value_or(std::string_view()), currency.name);
        // Without an entry, the currency has no decimal places.
        currency.decimalPlaces = entry["places"].value_or(0);
    }
    return currencies;
}

}  // namespace Seedbank
