// An other name can become a customer, a vendor or an employee: one in its edit form, or many at
// once. What was recorded for it follows (el_name.h).
#pragma once

#include <cstdint>

#include "platform/basekit/status.h"

class CCurrency;
class CName;
class FormWinTag;

namespace NameTypeForm {
inline constexpr short choice = 10200, manyNames = 23300;
// A type has the button `firstType` plus its number.
inline constexpr short firstType = 10201, prompt = 10206;
inline constexpr short namesTable = 23301, resetButton = 23302;
enum Column : short {
    customerColumn = 1,
    vendorColumn,
    employeeColumn,
    noChangeColumn,
    nameColumn
};
}  // namespace NameTypeForm

struct NameTypeChoice {
    static constexpr unsigned short cancelled = 65535;

    std::int32_t selection = 0;           // a type; it is proposed, and then the chosen one
    const CCurrency* currency = nullptr;  // with a foreign one there are only two types
};

// Answers the chosen type, or `cancelled`. The first title asks for the type of a new name, the
// other one for the new type of a name. View 6 has no customers.
unsigned short NameChangeTypeDialog(FormWinTag* parent, short view, NameTypeChoice choice,
                                    bool firstTitle);

// Refuses the name of a sales rep.
Util::Status CheckMayBeCustomer(const CName& name);

// These fill in from the address what a customer or vendor needs, and what an employee needs. True
// when they have changed the name.
unsigned char DefaultNameOnCheckFromAddr(CName& name);
unsigned char FillEmpCityStateZipFromAddr(CName& name);

// Lets a person mark the other names with their new types, and changes them. Each name is changed
// as a whole; when one can't be written, none is changed.
void DoChangeNameTypes();
