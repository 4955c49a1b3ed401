// The data of an item category: its record, as the company file holds it, and its row in the list
// cache. The record's parent follows the element class, in el_ccategory.h.
#pragma once

#include <cstdint>

#include "frame/record_operations.h"
#include "platform/rollbook/row_text.h"

struct CategoryFields {
    char name[256] = {};
    char description[256] = {};
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::int16_t subLevel = 0;
    std::uint8_t isSub = 0;  // never stored: whether there is a parent
    char listIdent[65] = {};
    char externalIdent[65] = {};
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    std::uint8_t variableFieldsUpdated = 0;
};

struct CategoryType;
template <>
struct PlainPart<CategoryType> {
    using Type = CategoryFields;
};

struct CategoryRow {
    EdListItemHdrTag header;
    RowText<256> name;
    RowText<256> description;
};
static_assert(sizeof(CategoryRow) == 48);
