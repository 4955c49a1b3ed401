// What is kept of the definition of an attribute: whose it is, and what may have it.
#pragma once

#include <cstdint>

#include "platform/rollbook/list.h"
#include "platform/traitbox/attribute_container.h"

// The types are numbered from 1 to 9.
enum AttributeDataTypeTag : std::int32_t {
    ATTRIBUTE_NO_TYPE = 0,
    ATTRIBUTE_FIRST_TYPE = 1,
    ATTRIBUTE_DATE = 3,
    ATTRIBUTE_STRING = 4,  // that of all custom fields
    ATTRIBUTE_LAST_TYPE = 9,
};

// The control flags. A definition is private or public, and never both.
namespace AttributeControl {
enum : std::uint32_t {
    isPrivate = 0x1,
    isPublic = 0x2 | 0x4,  // either says so
    notForCustField = 0x1000,
    ofCallers = 0x1FFF,
    // What a custom field is for, also when it is in no list any more.
    nameCustField = 0x4000000,
    itemCustField = 0x8000000,
    markedForDelete = 0x40000000,
    ofLibrary = 0xFC000000,
};
}

// The lists whose elements may have the attribute; each list has its bit as `attributesOf`.
namespace AttributeLists {
enum : std::uint32_t {
    customers = 0x2,
    vendors = 0x4,
    employees = 0x8,
    items = 0x10,
    definitions = 0x200000,
    names = customers | vendors | employees,
    withCustFields = names | items,
    all = 0x3FFFFF,
};
}

// The kinds of transactions that may have it.
namespace AttributeTransactions {
enum : std::uint32_t {
    ofCustomers = 0x8400058,
    ofVendors = 0x8000,
    withCustFields = ofCustomers | ofVendors,
    all = 0xFFFFFFFF,
};
}

struct AttributeDefFields {
    char name[32] = {};
    char ownerId[40] = "{00000000-0000-0000-0000-000000000000}";
    AttributeDataTypeTag dataType = ATTRIBUTE_NO_TYPE;
    std::uint32_t controlFlags = 0;
    std::uint32_t listAccess = 0;
    std::uint32_t txnAccess = 0;
    std::uint8_t deleted = 0;
    std::uint8_t reserved = 0;
    std::int16_t delCount = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reservedToo[2] = {};
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
};

struct AttributeDefType : AttributeDefFields {
    using Plain = AttributeDefFields;
    // Its own, such as the format and the choices of a custom field.
    CAttributeContainer attributes;
};

struct AttributeDefRow {
    EdListItemHdrTag header;
    char name[32];
    char ownerId[40];
    AttributeDataTypeTag dataType;
    std::uint32_t controlFlags;
    std::uint32_t listAccess;
    std::uint32_t txnAccess;
};
