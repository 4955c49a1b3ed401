// What a program needs to work with the lists of a company. The header of each list, such as
// lists/small/el_cship.h, comes beside it; lists/README.md names them all.
//
//     OVListsInitMod(), OVListsTermMod()   once each, before and after everything else
//     OpenCompany(path, user)              a file that exists; CreateCompany makes a new one
//     CloseCompany()
//     CShip ship(number, featurePlain)     the element with that record number; 0 is a new one
//     ship.StringToItem(name, searchExact, 0)   finds an element by its name
//     ship.GetName(), ship.SetName(name)   each field has both
//     ship.Save()                          checks the rules and writes what was set
//     ship.DeleteElement()                 false for one that is in use
//     AnyElement<CShip>(view, test)        goes through the list until the test holds; 0: all of it
//     Refuse(result, ship).GetMessage()    why a setter or Save refused, in words for a person
//
// There are three kinds of answers. A Util::Status, as from OpenCompany, has its words with it. A
// ResultCode, as from setters and Save, gets them from Refuse. After a plain false, as from
// DeleteElement, the element's LastFailure() has them.
//
// When Save says "This entry has been changed in the meantime", the element still has what was
// set, and a second Save puts that over what the other user has saved: call DropChanges() first,
// and set anew what is still wanted.
//
// Texts are Windows-1252: CodePage::FromUtf8 and ToUtf8 convert what goes in and what comes out.
//
// Further headers, each used in tests/items/test_other_programs.cpp:
//
//     platform/toolbench/currency_format.h   amounts from texts and back: String2Bal, Money2Str
//     platform/filewarden/active_file.h      several saves as one: DBMgr::DMTransactionHelper
//     platform/rollbook/notifications.h      news: CNotify<CNotifyDataEdListElement>
//     platform/rollbook/session.h            EdListRefreshLists, which brings those of other users
//     lists/items/el_citem_edit_state.h      an item's opening stock, for its first Save. Opening
//                                            balances are set before that: CAccnt::SetBalance,
//                                            CName::InternalSetEndingBal
#pragma once

#include "frame/module.h"
#include "platform/basekit/codepage.h"
#include "platform/hostframe/company.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
