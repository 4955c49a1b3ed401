// The full name of an element as a text of its own.
#pragma once

#include <string>

#include "platform/rollbook/element.h"

// With its parents; an account's without numbers.
inline std::string QualifiedNameOf(const CAbstractEdListElement& element) {
    char name[1024];
    return element.GetQualifiedName(name, true);
}
