// What a program needs to work with the lists of a company. The header of each list, such as
// lists/small/el_cship.h, comes beside it; lists/README.md names them all.
//
//     OVListsInitMod(), OVListsTermMod()   once each, before and after everything else
//     OpenCompany(path, user)              a file that exists; CreateCompany makes a new one
//     CloseCompany()
//     CShip ship(number, featurePlain)     the element with that record number; 0 is a new one
//     ship.StringToItem(name, searchExact, 0)   finds an element by its name, a name or an item of
//                                          any type: check GetType()
//     ship.GetName(), ship.SetName(name)   each field has both
//     ship.Save()                          checks the rules and writes what was set. The element
//                                          counts as edited even if nothing differs: a sync
//                                          compares first
//     ship.DeleteElement()                 false for one that is in use
//     ship.GetEdListConfirm()->SetDefaultMerge(confirmYes)
//                                          lets it become one with the element whose name it gets
//                                          before Save
//     AnyElement<CShip>(view, test)        goes through the list until the test holds; 0: all of it
//     Refuse(result, ship).GetMessage()    why a setter or Save refused, in words for a person
//
// All calls come from one thread.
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
// Getters answer what was there when the lists were last refreshed, as a Save does too. A program
// that stays open calls EdListRefreshLists() before each piece of work; a till would sell at the
// old prices otherwise.
//
// Further headers. A small till uses each of them: share/orvanta/till.cpp, installed with these.
//
//     platform/basekit/heap.h                  KeepFreedMemory(), with which a program begins. Long
//                                              work, such as an import, takes many times as long
//                                              without it.
//     platform/entryline/sales_transaction.h   invoices and other sales, in ten lines
//     platform/entryline/transaction.h         checks, bills and other transactions
//     platform/choicebook/prefs.h              PrefsChange, which changes preferences
//     platform/toolbench/currency_format.h     amounts from texts and back: String2Bal, Money2Str
//     platform/filewarden/active_file.h        several saves as one: DBMgr::DMTransactionHelper. An
//                                              import takes a tenth of the time that way.
//     platform/rollbook/notifications.h        news: CNotify<CNotifyDataEdListElement>
//     platform/rollbook/session.h              EdListRefreshLists, which also brings news of others
//     lists/items/el_citem.h                   items. One that isn't kept in stock has a cost only
//                                              after SetIsPassedThru(true).
//     lists/items/el_citem_edit_state.h        an item's opening stock, for its first Save. Opening
//                                              balances are set before that: CAccnt::SetBalance,
//                                              CName::InternalSetEndingBal. What a vendor is owed
//                                              is positive there, and negative in GetEndingBal.
#pragma once

#include "frame/module.h"
#include "platform/basekit/codepage.h"
#include "platform/confirmkit/confirm.h"
#include "platform/hostframe/company.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
