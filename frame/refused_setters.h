// For code that fills in several fields of an element at once: no refusal of a setter goes unread.
#pragma once

#include <initializer_list>

#include "platform/basekit/result.h"

class CAbstractEdListElement;
class FormWinTag;

// The first of the results that is a failure; 0 when there is none.
ResultCode FirstRefusal(std::initializer_list<ResultCode> results);

// Whether all were taken. If not, the first refusal is the elements' LastFailure.
[[nodiscard]] bool AllTaken(std::initializer_list<ResultCode> results);
// For a step of a save that answers nothing: a refusal fails the transaction, and so the save.
void FailSaveOnRefusal(std::initializer_list<ResultCode> results);

// Whether the element has taken all values. If not, the person is told why.
bool TakenOrTold(CAbstractEdListElement& element, std::initializer_list<ResultCode> results,
                 FormWinTag* form = nullptr);

// Starts a new element with what was typed into a field: the name, cut to what the list can hold
// and without blanks at its end, and the `parent` if there is one. False after telling why not.
bool TakeTypedName(CAbstractEdListElement& element, const char* text, std::size_t longestName,
                   const CAbstractEdListElement* parent = nullptr);
