// Names as older company files hold them.
#pragma once

#include <vector>

#include "lists/names/el_cname.h"

// The record with what only older files have: whether a customer pays sales tax, and an employee's
// payroll data as a block with room for a fixed number of entries.
struct StoredName {
    struct PayItem {
        std::int32_t payItem = 0;
        BalType amount, limit;
    };
    struct LocalTax {
        std::int32_t payItem = 0;
        std::int16_t locality = 0;
        char text[32] = {};
    };
    struct Employee {
        std::int32_t payPeriod = 0;
        DateType32 hireDate, releaseDate;
        std::int16_t stateLived = 0, stateWorked = 0;
        char stateText[56] = {};
        PayItem earnings[8], customItems[12];
        LocalTax localTaxes[3];
        std::int16_t serviceID = 0;
        std::uint8_t toSend = 0;
    };

    NameType name;
    std::uint8_t taxable = 0;
    Employee employee;
};

// How a file of that version packs it. The last entry ends the layout.
std::vector<OVDataDict> GetStoredNameLayout(int version);
