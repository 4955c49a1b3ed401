// A field as LIST_FIELD makes it, for a member that both record and row have, whose getter answers
// the stored value itself. Like a text, it is good until the record or the list changes.
#pragma once

#include "frame/list_fields.h"

#define LIST_FIELD_BY_REFERENCE(Name, member, Binder, rule)     \
    FIELD_PLACE(Name, member);                                  \
    virtual const decltype(Record::member)& Get##Name() const { \
        ReadFromDiskIfNecessary();                              \
        return Loaded() ? Loaded()->member : GetRow()->member;  \
    }                                                           \
    FIELD_VALIDATOR(Name, rule);                                \
    FIELD_LISTENERS(Name);                                      \
    FIELD_BINDER(Name, Binder, Validate##Name);                 \
    FIELD_SETTER(Name)
