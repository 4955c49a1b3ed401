// Which field a setter has refused a text for because it is too long: who asks an element for the
// words to that refusal is told.
#pragma once

#include <string>

class CAbstractEdListElement;

struct LongText {
    const CAbstractEdListElement* element = nullptr;
    std::string field;  // in words

    // The latest one, as LastFailure is the latest failure.
    static LongText& GetLast();
};
