// Asks for the type of a new account before its edit form opens: the common types as round buttons,
// the others in a drop-down, and what each is for.
#include <algorithm>
#include <ranges>
#include <span>

#include "lists/accounts/el_accnt.h"
#include "platform/commandhub/command.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_window.h"

using namespace OvEnumerations;

namespace {

// Two tables tie the round buttons and the drop-down to a view, a text and a help topic, and
// m_view carries the choice to the account that is made. OnReady marks the choice for the view it
// was given, and OnClicked and ChooseOther change it and let the user continue. A modal chooser
// sets the account up in Run after the form has closed. A modeless one runs the command that edits
// an account, and then brings a window of the list to the front.
constexpr short formId = 500, heading = 510, description = 511, otherTypes = 512, helpButton = 515,
                continueButton = buttonNext;
// Buttons 501 to 507 stand for the seven entries of common, in their order, and 508 turns to the
// drop-down. Another common type needs a button in this range as well as an entry.
constexpr short firstButton = 501, otherButton = 508;

constexpr short ViewOf(AccntTypeType type) { return static_cast<short>(type + 1); }

// A text about each type is in the form's list of texts.
struct Choice {
    short view;
    short text;
    const char* help;
};
constexpr short aboutOthers = 1, aboutChoosing = 18;

// In the order of the buttons, and of the drop-down.
constexpr Choice common[] = {
    {ViewOf(ACCNT_INCOME), 3, "HAP_COA_NEW_ACCOUNT_INCOME"},
    {ViewOf(ACCNT_EXPENSE), 2, "HAP_COA_NEW_ACCOUNT_EXPENSE"},
    {ViewOf(ACCNT_FIXED_ASSET), 5, "HAP_COA_NEW_ACCOUNT_FIXED_ASSET"},
    {ViewOf(ACCNT_BANK), 4, "HAP_COA_NEW_ACCOUNT_BANK"},
    {ViewOf(ACCNT_OTHER_CURRENT_LIABILITY), 7, "HAP_COA_NEW_ACCOUNT_LOAN"},
    {ViewOf(ACCNT_CREDIT_CARD), 8, "HAP_COA_NEW_ACCOUNT_CREDIT_CARD"},
    {ViewOf(ACCNT_EQUITY), 13, "HAP_COA_NEW_ACCOUNT_EQUITY"},
};
// Other current liability is in both tables, as a loan with text 7 and here with text 12. Its view
// opens on the round button, since OnReady searches common first.
constexpr Choice others[] = {
    {ViewOf(ACCNT_RECEIVABLE), 9, "HAP_COA_NEW_ACCT_ACCOUNTS_RECEIVABLE"},
    {ViewOf(ACCNT_OTHER_CURRENT_ASSET), 10, "HAP_COA_ADD_NEW_ACCT_OTHER_CURR_ASSET"},
    {ViewOf(ACCNT_OTHER_ASSET), 6, "HAP_COA_NEW_ACCOUNT_OTHER_ASSET"},
    {ViewOf(ACCNT_PAYABLE), 11, "HAP_COA_ADD_NEW_ACCT_ACCOUNTS_PAYABLE"},
    {ViewOf(ACCNT_OTHER_CURRENT_LIABILITY), 12, "HAP_COA_NEW_ACCT_OTHER_CURR_LIABILITY"},
    {ViewOf(ACCNT_LONG_TERM_LIABILITY), 17, "HAP_COA_NEW_ACCT_LONG_TERM_LIABILITY"},
    {ViewOf(ACCNT_COST_OF_GOODS_SOLD), 14, "HAP_COA_NEW_ACCT_COST_OF_GOODS_SOLD"},
    {ViewOf(ACCNT_OTHER_INCOME), 15, "HAP_COA_NEW_ACCT_OTHER_INCOME"},
    {ViewOf(ACCNT_OTHER_EXPENSE), 16, "HAP_COA_NEW_ACCT_OTHER_EXPENSE"},
};
// m_button counts from 1, so this is 508 - 501 + 1 = 8.
constexpr std::int8_t otherValue = otherButton - firstButton + 1;

}  // namespace

AccntTypeChooser::AccntTypeChooser(EdListTag* list, int above, short view, FormWinTag* parent,
                                   bool modal, const char* name)
    : m_list(list),
      m_above(above),
      m_parent(parent),
      m_modal(modal),
      m_view(view),
      m_name(name ? name : "") {}

// The form is bound to m_button and m_otherType, so this object must live as long as the form. A
// modeless chooser returns 1 at once and leaves element alone. For a modal one, 0 means that the
// user didn't continue or that the account wasn't set up.
long AccntTypeChooser::Run(CAbstractEdListElement* element) {
    const std::vector<FormBinding> bindings{{firstButton, &m_button}, {otherTypes, &m_otherType}};
    if (!m_modal) {
        OpenModeless(GetOVListsInstance(), formId, m_parent, bindings);
        return 1;
    }
    if (RunModal(GetOVListsInstance(), formId, m_parent, bindings) != continueButton) return 0;
    CAccnt added(0, featurePlain);
    const CAccnt above(m_above, featurePlain);
    EdListAddNewMiscData context(&above);
    if (!EdListSetupItem(&added, m_list, m_view, m_parent, m_name.c_str(), &above, &context)) {
        return 0;
    }
    if (element) element->SetRecNum(added.GetRecNum());
    for (const auto& window : EdListGetWindows()) {
        // A window whose view doesn't fit the new account's type keeps its selection.
        if (window->m_list == m_list && added.CompareView(window->m_view)) {
            window->Select(added.GetRecNum());
        }
    }
    return 1;
}

// The search goes by text and not by view, because the type that is in both tables has two help
// topics. Texts 1 and 18 are in neither table and get the general topic.
const char* AccntTypeChooser::GetHelpID(short text) {
    for (const std::span<const Choice> choices :
         {std::span<const Choice>(common), std::span<const Choice>(others)}) {
        const auto found = std::ranges::find(choices, text, &Choice::text);
        if (found != choices.end()) return found->help;
    }
    return "HAP_COA_CHOOSE_ACCOUNT";
}

void AccntTypeChooser::ShowDescription(short text) {
    constexpr int descriptions = 10800;
    Util::TString shown;
    shown.Format(Util::TString(GetOVListsInstance(), descriptions, text), GetHelpID(text));
    FormWinSetObjTitle(m_form, description, shown.c_str());
}

void AccntTypeChooser::OnReady() {
    FormWinHideObj(m_form, buttonOK);
    FormWinEnableObjHint(m_form, otherTypes);
    for (std::size_t i = 0; i < std::size(common); ++i) {
        if (common[i].view != m_view) continue;
        m_button = static_cast<std::int8_t>(i + 1);
        return ShowDescription(common[i].text);
    }
    for (std::size_t i = 0; i < std::size(others); ++i) {
        if (others[i].view != m_view) continue;
        m_otherType = static_cast<short>(i);
        return ChooseOther();
    }
    // A view such as 0 is in neither table, so there is nothing to continue with until a type is
    // chosen.
    FormWinDisableObj(m_form, continueButton);
    ShowDescription(aboutChoosing);
}

void AccntTypeChooser::ChooseOther() {
    m_button = otherValue;
    FormMgrRefresh(m_form, 1);
    FormWinSelectObj(m_form, otherTypes, 2);
    // m_otherType is -1 after a click on a round button, so the range is checked before it indexes
    // others.
    if (m_otherType < 0 || m_otherType >= static_cast<short>(std::size(others))) {
        FormWinDisableObj(m_form, continueButton);
        return ShowDescription(aboutOthers);
    }
    const Choice& chosen = others[m_otherType];
    m_view = chosen.view;
    FormWinEnableObj(m_form, continueButton);
    ShowDescription(chosen.text);
}

void AccntTypeChooser::OnChanged(short object) {
    if (object == otherTypes) ChooseOther();
}

FormClickReturnType AccntTypeChooser::OnClicked(short button) {
    if (button >= firstButton && button < otherButton) {
        // Button 504 gives common[3], the bank account.
        const Choice& chosen = common[button - firstButton];
        m_view = chosen.view;
        m_otherType = -1;
        FormWinRefreshObj(m_form, otherTypes);
        FormWinEnableObj(m_form, continueButton);
        ShowDescription(chosen.text);
    } else if (button == otherButton) {
        ChooseOther();
    } else if (button == helpButton) {
        ShowAccntHelp("HAP_COA_CHOOSE_ACCOUNT_LINK");
    } else if (button == continueButton) {
        // For a modal chooser, Run does this work once the form has closed.
        if (!m_modal) OpenEditAccount();
        return clickClose;
    }
    return clickGoOn;
}

std::int64_t AccntTypeChooser::OnEvent(FormEventType event, FormObjTag*, std::int64_t lData1,
                                       std::int64_t) {
    constexpr int hints = 10801, nothingChosen = 1;
    if (event != formGetHint) return 0;
    StoreText(ListData::Pointer<char>(lData1), hintSize,
              Util::TString(GetOVListsInstance(), hints, nothingChosen).c_str());
    return 1;
}

void AccntTypeChooser::OnClosed() {
    if (m_modal) return;
    // The search runs from the end of the windows and stops at the first one that shows this list.
    for (const auto& window : EdListGetWindows() | std::views::reverse) {
        if (window->m_list == m_list) return window->OnMessage(bringListToFront);
    }
}

void AccntTypeChooser::OpenEditAccount() {
    CArguments arguments;
    arguments.PutEdListElem("RecordNumber", CAccnt(0, featurePlain));
    arguments.PutString("ViewForNewElement", std::to_string(m_view));
    OVCommands.Execute("ovw:edit_account?" + arguments.GetText()).LogFailure();
}

long ChooseNewAccntType(EdListTag* list, short view, FormWinTag* parent) {
    // If a chooser is open already, it is chosen with whatever it shows, and the list and view
    // given here aren't used.
    for (FormWinTag* open : FormWinGetOpen()) {
        if (open->module != GetOVListsInstance() || open->id != formId) continue;
        ChooseWindow(open);
        return 1;
    }
    // The form deletes it.
    return (new AccntTypeChooser(list, 0, view, parent, false, nullptr))->Run(nullptr);
}
