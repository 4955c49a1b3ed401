// A name's address on a map.
#include "lists/names/el_cname.h"
#include "lists/names/el_name.h"
#include "lists/names/streets.h"
#include "platform/basekit/text.h"
#include "platform/commandhub/delayed_messages.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/toolbench/countries.h"

using namespace OvEnumerations;

namespace {

// Shows a name's address on a map by running a delayed browser command that carries both the
// company's address and the name's. LaunchMap adds the company's values through AddCompany, then
// picks a contact and street lines, leaving out lines that only tell who the person is. It works
// on its own copy of the arguments, so whatever the caller put in travels along and the caller's
// object stays unchanged.
void AddCompany(CArguments& arguments) {
    const PrefsTag& preferences = *PrefGetPrefHandle();
    AddressBlock lines;
    for (int line = 0; line < addressLines; ++line) {
        StoreText(lines[line], std::string(preferences.GetCompanyAddress(line)).c_str());
    }
    AddressDetailType parts;
    AddressBlockParser(lines).Parse(&parts);
    const Util::TString country = CountryNameFromCountryType(preferences.GetCountry());
    arguments.PutString("companyName", preferences.GetCompanyName());
    arguments.PutString("companyStreet1", parts.streets[0]);
    arguments.PutString("companyStreet2", parts.streets[1]);
    arguments.PutString("companyCity", parts.city);
    arguments.PutString("companyState", StateNameFromStateType(parts.stateType));
    arguments.PutString("companyCountry",
                        Util::EqualIgnoringCase(country.c_str(), "other") ? "" : country.c_str());
    arguments.PutString("companyZip", parts.zip);
    arguments.PutString("companyPhone", CDynamicPrefs::GetPhoneNumber());
}

}  // namespace

void CName::LaunchMap(CArguments arguments) const {
    AddCompany(arguments);
    char contact[LN_NAME + 1];
    NameMerge(contact, GetFirst(), GetMi(), GetLast(), false);
    // A name without first, middle or last name is shown by its list name.
    if (!*contact) StoreText(contact, GetName());
    AddressDetailType parts = GetAddressParts();
    // References into parts, so the corrections below change what is sent.
    AddressLine &street1 = parts.streets[0], &street2 = parts.streets[1];
    if (IsEmployee()) {
        AddressDetailType formal;
        GetFormalCityStateAddr(formal.city, formal.stateType, formal.zip, street1, street2);
    } else if (!*street1) {
        // When no street was recognised, the first address line is tried, unless it only repeats
        // who the name is.
        StoreText(street1, TellsWho(*this, GetAddr(0)) ? "" : GetAddr(0));
    } else if (TellsWho(*this, street1)) {
        KeepToStreets(*this, parts);
        *street2 = 0;
    }
    // Whatever is neither an employee nor a vendor goes out as a customer, other names included.
    arguments.PutString("src", IsEmployee()               ? "Employee"
                               : GetType() == NAME_VENDOR ? "Vendor"
                                                          : "Customer");
    arguments.PutString("contactName", contact);
    arguments.PutString("contactCompanyName", GetCompanyName());
    arguments.PutString("street1", street1);
    arguments.PutString("street2", street2);
    arguments.PutString("city", parts.city);
    arguments.PutString("state", parts.state);
    arguments.PutString("country", parts.country);
    arguments.PutString("zip", parts.zip);
    arguments.PutString("phone", GetTel1());
    ExecuteCommandDelayed("ovw:OVMapBrowser?" + arguments.GetText());
}
