// The two identifiers by which other programs know an element: one that the engine makes up, and
// one that such a program gives it. A record has them as `listIdent` and `externalIdent`, both
// char[65], the second in the column "external_id"; the element class says LIST_IDENTIFIERS().
#pragma once

#include <optional>

#include "frame/list_fields.h"
#include "platform/rollbook/list_ident.h"

namespace ListResult {
inline constexpr ResultCode externalIdentExists = Result::Code(0x80040850);
}

// Whether another element of the list has that external identifier; true as well when the file
// can't be read. With a type, only those count that have it in the column "type".
bool IsExternalIdentUsed(const CAbstractEdListElement& element, const char* ident,
                         std::optional<int> type = {});

#define LIST_IDENTIFIERS()                                                                         \
    bool GUIDAlreadyUsed(const char* ident) override { return IsExternalIdentUsed(*this, ident); } \
    LIST_IDENTIFIERS_WITH_OWN_RULE()
// The list defines GUIDAlreadyUsed.
#define LIST_IDENTIFIERS_WITH_OWN_RULE()                                            \
    FIELD_PLACE(ExternalIdent, externalIdent, .With(FieldPlace::unlocked));         \
    FIELD_GETTER(ExternalIdent);                                                    \
    ResultCode SetExternalIdent(ExternalIdentGiven ident) {                         \
        if (GUIDAlreadyUsed(ident.c_str())) return ListResult::externalIdentExists; \
        return Write(placeOfExternalIdent, ident);                                  \
    }                                                                               \
    void _InternalSetExternalIdent(ExternalIdentGiven ident) {                      \
        Write(placeOfExternalIdent, ident);                                         \
    }                                                                               \
    ResultCode InternalSetListIdent(const char* = nullptr) override {               \
        char ident[37];                                                             \
        const Util::Status made = GenerateListIdent(ident);                         \
        if (made.Failed()) return made.GetCode();                                   \
        return Write(PLACE_OF(listIdent).With(FieldPlace::unlocked), ident);        \
    }
