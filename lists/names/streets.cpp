/*
 * Drops the lines of a street address that only say who is there, so that the real street lines
 * move up.
 */
#include "lists/names/streets.h"

#include <string>
#include <vector>

#include "lists/names/el_cname.h"
#include "lists/names/el_name.h"

// A job also asks its customer, which may be a job itself, and so on upwards.
bool TellsWho(const CName& name, const char* line) {
    char person[LN_NAME + 1];
    // In a damaged file the way up may have no end, and so no customer.
    const CAbstractEdListElement* customer = name.IsJob() ? name.UseAbstractParent() : nullptr;
    NameMerge(person, name.GetFirst(), name.GetMi(), name.GetLast(), false);
    return Util::EqualIgnoringCase(line, *person ? person : name.GetName()) ||
           Util::EqualIgnoringCase(line, name.GetCompanyName()) ||
           (customer && TellsWho(static_cast<const CName&>(*customer), line));
}

void KeepToStreets(const CName& name, AddressDetailType& parts) {
    std::vector<std::string> lines(std::begin(parts.streets), std::end(parts.streets));
    std::erase_if(lines, [&](const std::string& line) { return TellsWho(name, line.c_str()); });
    // Fills up with empty lines, so that the streets left over at the end are cleared.
    lines.resize(std::size(parts.streets));
    for (std::size_t i = 0; i < lines.size(); ++i) StoreText(parts.streets[i], lines[i].c_str());
}
