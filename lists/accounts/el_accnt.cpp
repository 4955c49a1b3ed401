// The chart of accounts as the edit-list engine asks for it: its window and its orders.
#include "lists/accounts/el_accnt.h"

#include "frame/drop_down_columns.h"
#include "frame/module.h"
#include "frame/refused_setters.h"
#include "lists/accounts/el_accnt_fields.h"
#include "lists/accounts/el_accnt_objects.h"
#include "platform/attachdesk/edit_attachments.h"
#include "platform/basekit/column_texts.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/reportmill/report.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/account_criteria.h"
#include "platform/toolbench/list_orders.h"
#include "platform/toolbench/name_order.h"
#include "platform/toolbench/tax_ids.h"
#include "platform/voucherforms/transaction_forms.h"
#include "platform/wageworks/payroll.h"

using namespace OvEnumerations;

// What the shared list code needs to know about the chart of accounts. The numbers name resources
// and fields, so they change only together with those. AccntProc also gives out listWindow as the
// number of the help topic.
const SmallListInfo CAccnt::info = {
    .form = 100,
    .nameField = AccntForm::nameField,
    .hiddenField = AccntForm::inactiveBox,
    .shift = {},
    .listTitle = 2,
    .newTitle = 23,
    .editTitle = 24,
    .columnTitles = {7, 8},
    .width = 312,
    .columnFields = {1, 8, 3, 19},
    .menu = 112,
    .listWindow = 15007,
    .filterChoices = 3001,
    .dictionary = 1,
    .component = 25,
    .elementLabel = 2,
    .dumpTag = "AccountObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .description = 40,
    .helpFlags = 0,
};

// Orders: accounts of a type stand together, by number where the company uses numbers.

void AccntViewKey(const CAbstractEdListElement& account, SortKey& key) {
    char name[256];
    // The type goes in first and so outweighs the name; accounts are sorted by name, with its
    // number, only within a type.
    key.Add(account.GetAbstractType()).Add(account.GetName(name, nameWithNumber));
}

// The cast is unchecked, so this order may be used for lists of accounts only.
void AccntNumberKey(const CAbstractEdListElement& account, SortKey& key) {
    key.Add(static_cast<const CAccnt&>(account).GetNumber());
}

// The list procedure.

namespace {

constexpr DropDownColumns dropDown{.name = 200, .type = 300, .currency = 342};
constexpr short orvaReport = 23;
// Pairs of a field and the object that shows it: 2 belongs to 1101 and 25 to 1115.
// ELMSG_GET_OBJECT_OF_FIELD translates the one into the other.
constexpr int accountField = 2, nameObject = 1101, attachmentsField = 25, attachButton = 1115;
constexpr int offersPayroll = 3000, helpWithoutTaxes = 15008;
// How the type of a new account is asked for.
constexpr int modeless = 0, modal = 1;

// Numbers change the order of the chart.
class PrefsSubscriber final : public CNotify<CNotifyDataPrefsChanged> {
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        // Other changes of the preferences leave the cached orders valid, so only a switch of this
        // one drops them. The list may have no cache at the time.
        if (change->m_hOldPrefs->GetUseANumbers() == change->m_hNewPrefs->GetUseANumbers()) return;
        if (ListCache* cache = GetAccntListPtr()->GetCache()) cache->ForgetOrders();
    }
} prefsSubscriber;

// Retained earnings get the report even if HasRegister is true for them.
void ShowReport(EdListTag* list, short view, const CAccnt& account) {
    if (HasRegister(account) && !account.IsSpecial(SPECIAL_RETAINED_EARNINGS)) {
        OpenRegisterForAccnt(account);
    } else {
        RptOrva(orvaReport, nullptr, list, view, &account);
    }
}

// Ties a menu command to the form it opens and to the accounts that may be filled in there. A
// further command of this kind needs only a row in the table below.
struct PrefilledForm {
    int command;
    int accepts;  // accounts of this type or group
    TViewType view;
};
constexpr PrefilledForm prefilledForms[] = {
    {menuDeposit, ACCNT_TAKES_DEPOSITS, TVIEW_DEPOSIT},
    {menuCheck, ACCNT_BANK, TVIEW_CHECK},
    {menuCreditCardCharge, ACCNT_CREDIT_CARD, TVIEW_CREDITCARD},
    {menuTransfer, ACCNT_BALANCE_SHEET, TVIEW_TRANSFER},
};

// Returns 1 when the command has been dealt with here and 0 when the caller is to go on with it.
// The commands of the table come first, the others follow in the switch.
std::int64_t RunCommand(EdListTag* list, short view, const EdListCommand& command,
                        CAccnt& account) {
    for (const PrefilledForm& form : prefilledForms) {
        if (form.command != command.id) continue;
        if (command.event != EdListCommand::chosen) return 0;
        // With a bank account selected, menuCheck opens a check filled in for it. With an account
        // of another type, or none, the same form opens without one.
        if (account.IsValid() && DoAccntTypesMatch(account.GetType(), form.accepts)) {
            EditAndInitTransFromMenu(form.view, command.id, account);
        } else {
            EditTransFromMenu(form.view, command.id);
        }
        return 1;
    }
    // Keeps the account for printing only if it has the right type. Otherwise its record number
    // becomes 0 in the caller's own object, as the account comes in by reference, so nothing after
    // this call may count on the selection.
    const auto unlessOfType = [&](AccntTypeType type) {
        if (account.IsValid() && account.GetType() != type) account.SetRecNum(0);
        return ElementRef(account);
    };
    switch (command.id) {
        case menuReconcile:
            ExecuteCommandInCurrentContext("ovw:reconcile").LogFailure();
            return 1;
        case menuRegister:
            // A register cannot be opened without an account, so the command is left to the
            // caller.
            if (account.IsNotValid()) return 0;
            OpenRegisterForAccnt(account);
            return 1;
        case menuPrintChecks:
            PrintChecks(unlessOfType(ACCNT_BANK));
            return 1;
        case menuPrintInvoices:
            PrintInvoiceLikeForms(unlessOfType(ACCNT_RECEIVABLE), TVIEW_INVOICE);
            return 1;
        case menuPrintCreditMemos:
            PrintInvoiceLikeForms(unlessOfType(ACCNT_RECEIVABLE), TVIEW_CREDITMEMO);
            return 1;
        case menuReport:
            RptOrva(orvaReport, nullptr, list, view, &account);
            return 1;
        case menuWorkingTrialBalance:
            ExecuteCommandInCurrentContext("ovw:workingTrialBalance").LogFailure();
            return 1;
        case menuMissingChecks:
            // The application goes on with the report.
            if (account.IsValid()) RptSetMissingCheckAccount(account);
            return 0;
        case menuCheckReorder:
            OpenSetCheckReorderReminder(false, account);
            return 1;
        case menuAttach:
            EditAttachments(account);
            return 0;
        case menuAddSubaccount:
            AddSubToAccnt(list, &account);
            return 1;
        default:
            return 0;
    }
}

std::string TypeName(const CAccnt& account) {
    return Text(Strings::accountTypes, account.GetType());
}

// Goes through the names of the types until one equals the given name. An unknown name changes
// nothing, and neither does an account that is locked already or cannot be locked. The loop needs
// the types from ACCNT_BANK to ACCNT_OTHER_EXPENSE to be numbered without a gap, and the texts to
// be stored under the same numbers.
void SetTypeByName(CAccnt& account, const char* name) {
    if (account.IsWriteLocked() || !account.AcquireWriteLock()) return;
    for (int type = ACCNT_BANK; type <= ACCNT_OTHER_EXPENSE; ++type) {
        if (StrCompare(Text(Strings::accountTypes, type).c_str(), name) == 0) {
            TakenOrTold(account, {account.SetType(static_cast<AccntTypeType>(type), CBFunctor0())});
            return;
        }
    }
}

}  // namespace

// Answers the messages of the list engine. What the three data values and the result mean depends
// on the message, so they are read through ListCall where it has a name for them. Messages without
// a case of their own go to the usual procedure for lists with levels, and some cases hand over to
// it when accounts need nothing special.
std::int64_t AccntProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                       std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CAccnt> call{list, view, message, lData1, lData2, lData3};
    // Only a call of this runs the usual procedure, so a case can leave it out, end with it, or
    // run it first and then change the outcome.
    const auto usual = [&] {
        return TreeListProcedure<CAccnt, &PrefsTag::GetAccntList, &PrefsTag::SetAccntList,
                                 CommonListProcedure<CAccnt, ElAccntComponent>>(call);
    };
    PrefsTag* preferences = PrefGetPrefHandleRef();
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(OpenAccntForm(call.EditData(), call.ParentForm(), call.Number() != 0));
        case ELMSG_ORVA_REPORT:
            ShowReport(list, view, *call.Element());
            return 0;
        case ELMSG_VALIDATE_MOVE:
            return AccntValidateMove(view, call.Element(), call.Target(), call.Parent());
        case ELMSG_VALIDATE_SUB_LEVEL:
            return AccntValidateSubLevel(call.Element(), call.Parent(), view,
                                         static_cast<short>(call.Number()));
        case ELMSG_GET_COLUMN_TITLE: {
            // Column 40 is a separator. Columns 0 to 2 have the usual titles, and later ones are
            // counted on from 48: column 3 takes text 51.
            constexpr int separator = 40, beforeFurther = 48;
            if (call.Number() == separator) return call.AnswerText("-");
            if (call.Number() < 3) return usual();
            GetIndStringC(GetOVWinInstance(), Strings::columnTitles,
                          beforeFurther + static_cast<int>(call.Number()), call.Buffer());
            return 0;
        }
        case ELMSG_LIST_COMMAND:
            return RunCommand(list, view, *call.Command(), *call.Element());
        // The view of the element comes first, then the one passed along, and that of the list
        // only if neither is there.
        case ELMSG_GET_ELEMENT_VIEW:
            return call.Element()  ? call.Element()->GetView()
                   : call.Shorts() ? *call.Shorts()
                                   : view;
        // The lock is given back even if no edited account is left; only the check order depends
        // on one.
        case ELMSG_EDIT_FORM_DESTROYED:
            OLBLockMgr::UnlockContext(OLBLockMgr::accounts);
            if (CAccnt* edited = call.Edited()) edited->FinishCheckOrder();
            return 0;
        case ELMSG_HIDDEN_FLAG_CHANGED:
            // Without an edited account from FollowHiddenFlag the form is left as it is.
            if (const CAccnt* edited = FollowHiddenFlag(call)) {
                AccntFormHiddenFlagChanged(call.Form(), *edited);
            }
            return 0;
        case ELMSG_DROP_FORM_SUBSCRIBER:
            if (AccntEditState* state = GetAccntEditState(call.Form())) state->elements.reset();
            return 0;
        case ELMSG_LIST_WINDOW_OPENED:
            AccntWindowOpened(call.Window());
            return 0;
        case ELMSG_LIST_WINDOW_CLOSED:
            AccntWindowClosed(call.Window());
            return 0;
        // The bitmaps handed out here are freed together at ELMSG_LIST_TERM.
        case ELMSG_GET_ROW_BITMAP:
            return ListData(GetAccntRowBitmap(static_cast<short>(lData1),
                                              static_cast<short>(lData2), lData3 != 0));
        case ELMSG_LIST_TERM:
            FreeAccntRowBitmaps();
            return 0;
        case ELMSG_ADD_CONTEXT_COMMANDS:
            AddAccntPrefillCommands(*call.Commands());
            return 0;
        case ELMSG_GET_LIST_FLAGS:
            *call.Flags() |= EdListWindow::ofMainLists;
            return 0;
        // The place of the copy is cleared first, so that the caller finds null there when no copy
        // is kept. Otherwise it receives a SavedAccnt, which lives until ELMSG_FREE_UNDO_INFO.
        case ELMSG_GET_UNDO_INFO: {
            const auto* undo = call.Undo();
            *call.PlaceOfCopy() = nullptr;
            if (undo->keepsNoCopy) return 0;
            *call.PlaceOfCopy() = new SavedAccnt(undo->recNum);
            return 1;
        }
        case ELMSG_FREE_UNDO_INFO:
            // The same test as when the copy was made, so only what was allocated there is
            // deleted. The cast has to name the type created there.
            if (call.Undo()->keepsNoCopy) return 0;
            delete static_cast<SavedAccnt*>(call.SavedCopy());
            return 1;
        case ELMSG_APPLY_UNDO:
            return AccntUndo(call.Undo());
        case ELMSG_COPY_RECORD_DATA:
            // With the internal fields: a deleted account comes back with its role.
            *call.Record() = *call.Source();
            return 1;
        // Typing starts in the number where the company uses numbers, and in the name elsewhere.
        // The answer is 0 without an edited account or with a view below 1.
        case ELMSG_GET_FIRST_FIELD: {
            const CAbstractEdListElement* element = call.Edited();
            if (!element || element->GetView() < 1) return 0;
            return preferences->GetUseANumbers() ? AccntForm::numberField : AccntForm::nameField;
        }
        // Without income tax the list has a help topic of its own.
        case ELMSG_GET_LIST_HELP_ID:
            return IsIncomeTaxOn() ? CAccnt::info.listWindow : helpWithoutTaxes;
        // Three columns: name, type and tax line. The row is put together anew for each call.
        case ELMSG_GET_ELEMENT_TEXT: {
            const CAccnt* account = call.Element();
            char name[256];
            account->BuildAccntString(name, true, true);
            return ListData(
                CatColumns({name, TypeName(*account).c_str(),
                            GetTaxLineText(*account, account->GetTaxLineID()).c_str()}));
        }
        // Writes name, type and, where there is one, currency code into the caller's buffer, with
        // tabs between them. An account in euros ends in a tab and "EUR". Nothing here measures
        // the buffer, so it must have room for all three.
        case ELMSG_COPY_ELEMENT_NAME: {
            const CAccnt* account = call.Element();
            char* text = call.Buffer();
            account->BuildAccntString(text, true, false);
            std::strcat(std::strcat(text, "\t"), TypeName(*account).c_str());
            if (UsesCurrencies() && account->GetCurrency().IsValid()) {
                std::strcat(std::strcat(text, "\t"), account->GetCurrency().GetCode());
            }
            return 0;
        }
        // The currency takes a column of its own in the drop-down list, so the usual width holds
        // only while currencies are switched off.
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
            return UsesCurrencies() ? dropDown.GetWidth() : usual();
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS:
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS_2:
            dropDown.CopyEnds(call.Shorts());
            return 0;
        case ELMSG_GET_COLUMN_OPTION:
            *call.Shorts() = EdListDropDownWidths::optionOfMainLists;
            return 0;
        case ELMSG_REPOSITION_FORM:
            return 1;
        case ELMSG_SET_FORM_TITLE:
            SetAccntFormTitle(call.Form(), call.Number() != 0);
            return 0;
        case ELMSG_AND_CRITERIA:
            return AccntHandleCritAnd(call.CombinedCriterion(), call.Criterion(),
                                      call.SecondCriterion());
        case ELMSG_FILL_CRITERIA_BITS:
            AccntFillCritBits(call.Bits(), call.Criterion());
            return 0;
        case ELMSG_PURGE_MARK_USED:
            return AccntMarkAccntUsed(*call.Element(), call.Purge());
        // The result is turned round: the engine gets 1 when AccntMarkReferencedUsed returns
        // false.
        case ELMSG_PURGE_MARK_REFERENCES:
            return !AccntMarkReferencedUsed(call.Purge());
        case ELMSG_GET_PAYROLL_OPTION:
            return PayrollIsIntegrated() ? 0 : offersPayroll;
        // Fields other than these two have no object to name and give -1.
        case ELMSG_GET_OBJECT_OF_FIELD:
            return lData2 == attachmentsField ? attachButton
                   : lData2 == accountField   ? nameObject
                                              : -1;
        case ELMSG_ADJUST_FORM_FOR_EDIT:
            return 0;
        // True only for a new element, and then only in view 0 or when lData2 is set.
        case ELMSG_EDITS_ITSELF:
            return lData1 == newElementIsMade && (view == 0 || lData2 != 0);
        // Here lData3 says how to ask for the type. The modeless way returns the result of
        // ChooseNewAccntType, the modal one that of the chooser's Run; other values do nothing.
        case ELMSG_EDIT_ELEMENT:
            if (lData3 == modeless) return ChooseNewAccntType(list, view, call.ParentForm());
            if (lData3 != modal) return 0;
            return AccntTypeChooser(list, 0, view, call.ParentForm(), true, nullptr).Run(nullptr);
        case ELMSG_ADD_ELEMENT: {
            // The element comes as the account above the new one, if any, and leaves as the new
            // one.
            CAccnt* element = call.Element();
            // Has to be read before Run, which puts the new account into the same object. Without
            // a valid account above, the chooser gets 0.
            const int above = element && element->IsValid() ? element->GetRecNum() : 0;
            return AccntTypeChooser(list, above, view, call.ParentForm(), true, call.TypedText())
                .Run(element);
        }
        // The handler is created for the caller, who receives its address; 0 means that the search
        // is switched off.
        case ELMSG_NEW_SEARCH_HANDLER:
            if (!IsSearchInCOAEnabled()) return 0;
            return ListData(new AcctListSearchSubformHandler(SearchField::accounts,
                                                             ElfListSubformHandler::accountsForm));
        case ELMSG_QUERY_SEARCH_ENABLED:
            return lData1 == 1 && IsSearchInCOAEnabled();
        // The two values change places: lData2 goes in first, where RunCommand passes the type of
        // the account, and lData1 second, where it passes what the form accepts.
        case ELMSG_TYPES_MATCH:
            return DoAccntTypesMatch(static_cast<int>(lData2), static_cast<int>(lData1));
        // The name is built here only if numbers are in use and this account has one. An account
        // without a number keeps the usual name.
        case ELMSG_COPY_QUALIFIED_NAME:
            if (!preferences->GetUseANumbers() || !*call.Element()->GetNumber()) return usual();
            call.Element()->BuildAccntString(call.Buffer(), true, false);
            return 0;
        // Only the type of the place is given as the key.
        case ELMSG_GET_RECORD_KEY:
            return call.AnswerView([](const auto& place) -> std::int64_t { return place.type; });
        case ELMSG_ENABLE_MENU: {
            const auto* state = call.Menu();
            // Menus that do not belong to the list itself are left alone.
            if (!state->m_info || !state->m_info->m_ownMenu) return 0;
            for (const int command :
                 {menuShowInactive, menuCheck, menuDeposit, menuCreditCardCharge, menuTransfer,
                  menuJournalEntry, menuPrintChecks, menuPrintInvoices, menuPrintCreditMemos,
                  menuMissingChecks, menuCheckReorder, menuReconcile, menuWorkingTrialBalance,
                  menuPrintList}) {
                GlueEnableMenuItem(state->m_menu, command);
            }
            return 0;
        }
        // Sets the type only with a name, a number other than 0 and an element to change. The
        // answer is 1 in any case, so it does not tell whether the type was set.
        case ELMSG_SET_TYPE_BY_NAME: {
            const auto* name = call.String();
            const auto* edit = call.EditData();
            if (name && !name->IsEmpty() && call.Number() && edit->element) {
                SetTypeByName(static_cast<CAccnt&>(*edit->element), name->c_str());
            }
            return 1;
        }
        // Hides the fields about currencies while the company does not use them; other fields are
        // never hidden here.
        case ELMSG_QUERY_FIELD_HIDDEN:
            return !UsesCurrencies() && ElAccntComponent::IsAboutCurrencies(lData1);
        case ELMSG_FILL_HELP_INFO:
            // The usual procedure has to run first, since the topic is then replaced by the one
            // for accounts. It is asked for through the list, so that the choice by income tax is
            // made in one place.
            usual();
            list->m_help.topic = static_cast<short>(list->Send(ELMSG_GET_LIST_HELP_ID));
            return 0;
        // Here the number is the record number of an account. The text is released before that
        // number is checked, so an account without a currency does not keep the code of an earlier
        // one. With currencies switched off the text is not touched.
        case ELMSG_GET_CURRENCY_CODE: {
            if (!UsesCurrencies()) return 0;
            auto* code = call.String();
            code->Release();
            if (call.Number() < 1) return 0;
            const CAccnt named(static_cast<int>(call.Number()), featurePlain);
            if (named.GetCurrency().IsValid()) *code = named.GetCurrency().GetCode();
            return 0;
        }
        case ELMSG_NEW_CONTEXT_INFO:
            return ListData(new ContextAccountInfo(*call.Element()));
        // Both kinds of update go to the same function, which gets the whole call and can tell
        // them apart by its message.
        case ELMSG_UPDATE_DATA:
        case ELMSG_POST_LOAD_UPDATE:
            return UpdateAccntRecords(call);
        default:
            return usual();
    }
}
