// The data of an inventory site or a bin: its record, as the company file holds it, and its row in
// the list cache. The record's parent follows the element class, in el_csite.h.
#pragma once

#include <cstdint>

#include "frame/record_operations.h"
#include "platform/rollbook/row_text.h"
#include "platform/toolbench/address_parser.h"

namespace OvEnumerations {

// The sites that the application makes for itself.
enum SpecialInventorySiteType : std::uint32_t {
    SPECIAL_SITE_NONE = 0,
    SPECIAL_SITE_DROP_SHIP = 1,
    SPECIAL_SITE_DEFAULT = 2,  // holds what has no other site
    SPECIAL_SITE_BIN = 3,      // holds what has no other bin in its site
};

}  // namespace OvEnumerations

struct SiteFields {
    char name[32] = {};
    char reserved1[2] = {};
    char telephone[22] = {};
    char fax[22] = {};
    char contact[42] = {};
    char reserved2[310] = {};
    char email[1024] = {};
    char reserved3[4096] = {};
    AddressBlock shipAddr = {};
    char shipCity[32] = {};
    char shipState[22] = {};
    char shipZip[14] = {};
    char shipCountry[32] = {};
    char description[101] = {};
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t wasImported = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved4 = 0;
    std::int16_t subLevel = 0;
    std::uint8_t isSub = 0;  // never stored: whether there is a parent
    char listIdent[65] = {};
    char externalIdent[65] = {};
    std::uint8_t reserved5 = 0;
    std::int32_t timeStamp = 0;
    OvEnumerations::SpecialInventorySiteType special = OvEnumerations::SPECIAL_SITE_NONE;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    std::uint8_t variableFieldsUpdated = 0;
    std::uint8_t reserved6[3] = {};
};
static_assert(offsetof(SiteFields, shipAddr) == 5550 && offsetof(SiteFields, special) == 6104 &&
              sizeof(SiteFields) == 6120);

struct SiteType;
template <>
struct PlainPart<SiteType> {
    using Type = SiteFields;
};

struct SiteRow {
    EdListItemHdrTag header;
    RowText<32> name;
    RowText<22> telephone;
    RowText<22> fax;
    RowText<42> contact;
    char unused[72];
    RowText<1024> email;
    RowText<42> shipAddr[addressLines];
    RowText<32> shipCity;
    RowText<22> shipState;
    RowText<14> shipZip;
    RowText<32> shipCountry;
    RowText<101> description;
    RowText<65> externalIdent;
    OvEnumerations::SpecialInventorySiteType special;
};
static_assert(offsetof(SiteRow, special) == 232 && sizeof(SiteRow) == 240);
