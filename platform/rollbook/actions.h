// What a person does to elements in a list window: deleting, merging, making inactive, cleaning up.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/basekit/result.h"
#include "platform/rollbook/list.h"
#include "platform/toolbench/dates.h"

// Deletes the element, after a question when `ask`. An element that is in use says so itself and
// stays.
bool EdListDoDelete(EdListTag* list, short view, CAbstractEdListElement* element, bool ask,
                    DeleteState state);

// Asks whether `element` shall become one with `survivor`, moves everything that refers to it
// there and deletes it: all of it, or nothing and a negative code. `question` says why it is asked:
// 21 for a name that both have.
//
// The validation of an element that was given the name of another one answers with it, and the
// save ends there. OnEdListDoMerge is for everybody else: it tells the person what went wrong.
ResultCode EdListDoMerge(EdListTag* list, short view, CAbstractEdListElement* element,
                         CAbstractEdListElement* survivor, short question);
bool OnEdListDoMerge(EdListTag* list, short view, CAbstractEdListElement* element,
                     CAbstractEdListElement* survivor, short question);
// Only checks and asks, for who merges in a transaction later: nobody is kept waiting there.
ResultCode EdListAskToMerge(CAbstractEdListElement& element, CAbstractEdListElement& survivor,
                            short question);

// Whether its list keeps an active element active. A person is told why.
bool EdListKeepsActive(CAbstractEdListElement& element);
// Make the element inactive, unless its list keeps it active or a person decides against it, or
// change the status in another way. A person is told why not.
bool EdListDoHideWithQuestion(short view, CAbstractEdListElement* element);
bool EdListChangeActiveStatus(short view, CAbstractEdListElement* element, int,
                              SetActiveStatus status);

// Deletes the unused elements of the lists of `types`; the other lists only clean their records.
// Elements that belong to a day, like to-dos, stay when it lies after `until`. So do special
// records, and what a preference names. False, with nothing deleted, when that fails or while other
// users have the file open; a person is told why. For `options` see EdListPurgeTag.
bool EdListPurge(const std::vector<int>& types, DateType32 until = GetSystemDate(),
                 std::uint16_t options = 0xFFFF);
// The names of the elements that that would delete now. Nothing after telling why it can't be done.
std::optional<std::vector<std::string>> EdListFindPurgeable(const std::vector<int>& types,
                                                            DateType32 until = GetSystemDate(),
                                                            std::uint16_t options = 0xFFFF);
// For a list that is being purged: deletes an element unless it turns out to be needed. When it
// stays for any other reason, the whole purge fails with that reason.
void EdListPurgeElement(CAbstractEdListElement& element);
// Then nothing more can be read or deleted, and every try would only log the reason again.
bool EdListHasPurgeFailed();
