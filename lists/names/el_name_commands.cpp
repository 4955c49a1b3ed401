// The menus of the lists of names, and what is started from there with the selected name.
#include "frame/prefill_command.h"
#include "frame/proxies.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name_list.h"
#include "lists/names/el_name_type_change.h"
#include "platform/attachdesk/edit_attachments.h"
#include "platform/choicebook/pref_edit.h"
#include "platform/commandhub/constrictors.h"
#include "platform/commandhub/delayed_messages.h"
#include "platform/extrapack/notepad.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/single_user.h"
#include "platform/voucherforms/transaction_forms.h"

using namespace OvEnumerations;

namespace {

// -- The menus

constexpr short nameMenu = 114;
// Has no command of its own, and NameEnableListMenu recognizes it by this number to pass it over.
constexpr int separator = 0;

// One entry of a list's menu, placed `before` or `after` the entry `reference`. Rows are inserted
// from top to bottom, so a row has to stand below the one it refers to: "Receive Payments" can go
// after "Create Invoices" because that is already there.
struct Activity {
    short view;
    int command;
    const char* text;
    MenuInfo::InsertType where;
    int reference;
    const char* run = "";  // of what the list leaves to the application
};

using enum MenuInfo::InsertType;
// clang-format off
constexpr Activity activities[] = {
    {customerView, menuAddJob, "Add Job", before, menuMakeInactive},
    {customerView, menuInvoice, "Create Invoices", before, menuReport},
    {customerView, menuReceivePayment, "Receive Payments", after, menuInvoice},
    {customerView, menuDeposit, "Make Deposits", after, menuReceivePayment, "ovw:deposit"},
    {customerView, menuSalesReceipt, "Enter Sales Receipts", after, menuDeposit},
    {customerView, menuStatementCharges, "Enter Statement Charges", after, menuSalesReceipt,
     "ovw:statement_charges"},
    {customerView, menuCreditMemo, "Create Credit Memos/Refunds", after, menuStatementCharges},
    {customerView, menuStatements, "Create Statements", after, menuCreditMemo},
    {customerView, menuFinanceCharges, "Assess Finance Charges", after, menuStatements,
     "ovw:finance_charges"},
    {customerView, menuRegister, "Use Register", after, menuFinanceCharges},
    {customerView, menuOpenBalance, "Open Balance", after, menuReport},
    {customerView, separator, "", before, menuReport},

    {vendorView, menuCheck, "Write Checks", before, menuReport},
    {vendorView, menuBill, "Enter Bills", after, menuCheck},
    {vendorView, menuPayBills, "Pay Bills", after, menuBill, "ovw:paybills"},
    {vendorView, menuCreditCardCharge, "Enter Credit Card Charges", after, menuPayBills},
    {vendorView, menuOpenBalance, "Open Balance", after, menuReport},
    {vendorView, separator, "", before, menuReport},

    {employeeView, menuCheck, "Write Checks", before, menuReport},
    {employeeView, separator, "", before, menuReport},

    {otherNameView, menuCheck, "Write Checks", before, menuReport},
    {otherNameView, menuCreditCardCharge, "Enter Credit Card Charges", after, menuCheck},
    {otherNameView, menuChangeNameTypes, "Change Other Name Types", after, menuCreditCardCharge,
     "ovw:change_name_types"},
    {otherNameView, separator, "", before, menuReport},
};
// clang-format on

// -- Their commands

struct TransactionForm {
    // The command goes to the form together with the view, because two commands can open the same
    // view: menuBill and menuItemsWithBill both open TVIEW_BILL.
    int command;
    TViewType view;
    // Decides in which wrapper the name is handed over; forms with templates take the customizable
    // kind.
    bool hasTemplates;
};
constexpr TransactionForm transactionForms[] = {
    {menuInvoice, TVIEW_INVOICE, true},
    {menuSalesReceipt, TVIEW_SALESRECEIPT, true},
    {menuCreditMemo, TVIEW_CREDITMEMO, true},
    {menuPurchaseOrder, TVIEW_PURCHORD, true},
    {menuReceivePayment, TVIEW_PAYMENT, false},
    {menuBill, TVIEW_BILL, false},
    {menuCheck, TVIEW_CHECK, false},
    {menuCreditCardCharge, TVIEW_CREDITCARD, false},
    {menuItemsWithBill, TVIEW_BILL, false},
    {menuItemReceipt, TVIEW_ITEMRECEIPT, false},
};

// Opens the form with the name filled in, or an empty one if no valid name is selected. This is
// why these commands can stay enabled without a selection.
void StartTransaction(const TransactionForm& form, const CName& name) {
    const TEditInitValueInfo values{name};
    if (name.IsNotValid()) {
        EditTransFromMenu(form.view, form.command);
    } else if (form.hasTemplates) {
        EditAndInitTransFromMenu(form.view, form.command, CustomizableTEditInitValueInfo{values},
                                 featurePlain);
    } else {
        EditAndInitTransFromMenu(form.view, form.command, values, featurePlain);
    }
}

void UseRegister(EdListTag* list, CName& customer) {
    constexpr int selectFirst = 605;
    const EdListWindow* window = EdListFindWindow(list, customerView);
    // The selection is checked in the customers' window, while the register is opened for
    // `customer`; the caller has to pass the name that is selected there. Without a window the
    // person is asked to select, too.
    if (window && window->m_selected != 0) {
        InvokeLedgerviewForName(&customer);
    } else {
        OVWarnMsgO(selectFirst);
    }
}

void EditPayrollPreferences() {
    constexpr int feature = 45, page = 4;
    // Declared outside the condition so that it lives until PrefEdit returns. Nothing is opened if
    // the lock isn't obtained.
    ASingleUserOnlyFeature alone;
    if (alone.AcquireLock(feature)) PrefEdit(page);
}

// Runs what the menu of other names starts by its `run` text. NameRunListCommand has no case for
// that entry and answers 0.
class ChangeNameTypesCommand final : public OVCommand {
  public:
    ChangeNameTypesCommand() : OVCommand("ovw:change_name_types", "Change Other Name Types", "") {}
    ResultCode Execute(CArguments&, OVCommandMap&) override {
        DoChangeNameTypes();
        return Result::ok;
    }
};

// Its one static object is told when the module is initialized and registers the command then,
// rather than during static construction, when OVCommands might not be constructed yet.
class AddChangeNameTypes final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override { OVCommands.Add(new ChangeNameTypesCommand); }
} addChangeNameTypes;

// -- Commands that hand the selected name on

class NamePrefillCommand final : public PrefillCommand<CName> {
  public:
    // What DoNameTypesMatch is asked; a name of either kind is handed on.
    struct Accepted {
        // Two kinds can be accepted, as for "ovw:ccard", which takes vendors and other names. A
        // command for a single kind repeats it in `a` and `b`.
        const char* command;
        short a, b;
    };

    // The callback and `data` are kept for as long as the command exists, so what `data` points to
    // must live at least that long.
    NamePrefillCommand(const Accepted& accepted, NameSelectionCallback select, void* data)
        : PrefillCommand(accepted.command, "Name"),
          m_accepted(accepted),
          m_select(select),
          m_data(data) {}

    bool AcceptsNameType(short type) const {
        return DoNameTypesMatch(type, m_accepted.a) || DoNameTypesMatch(type, m_accepted.b);
    }

  private:
    // The name is fetched through the callback when it is asked for, so a selection that changed
    // after the commands were added is respected.
    void GetSelected(EdListWindow* window, CName& selected) const override {
        m_select(&selected, window, m_data);
    }
    bool Accepts(const CName& name) const override {
        // Goes by the abstract type, not by GetType, as the kinds in the table include one that
        // covers several types.
        return AcceptsNameType(name.GetAbstractType());
    }

    const Accepted m_accepted;
    const NameSelectionCallback m_select;
    void* const m_data;
};

constexpr short customers = NAME_CUSTOMER, vendors = NAME_VENDOR, employees = NAME_EMPLOYEE,
                otherNames = NAME_OTHER, allButCustomers = 5;

constexpr NamePrefillCommand::Accepted prefilled[] = {
    {"ovw:estimate", customers, customers},
    {"ovw:salesorder", customers, customers},
    {"ovw:salesordermenu", customers, customers},
    {"ovw:invoice", customers, customers},
    {"ovw:cashsale", customers, customers},
    {"ovw:creditmemo", customers, customers},
    {"ovw:purchord", vendors, vendors},
    {"ovw:recvpmts", customers, customers},
    {"ovw:check", allButCustomers, allButCustomers},
    {"ovw:itemreceipt", vendors, vendors},
    {"ovw:ccard", vendors, otherNames},
    {"ovw:bill", vendors, vendors},
    {"ovw:timeactivity", employees, employees},
    {"ovw:timecard", employees, employees},
    {"ovw:statements", customers, customers},
};
// Kept apart from the others because these two get a condition when they are added.
constexpr NamePrefillCommand::Accepted withEnhancedReceiving[] = {
    {"ovw:bill_items_tab", vendors, vendors},
    {"ovw:bill_for_itemreceipts", vendors, vendors},
};

}  // namespace

// Gives the caller a new menu: the common one with the rows of this view put in. A view without
// rows gets the common menu unchanged.
MenuInfo* BuildNameListMenu(short view) {
    auto* menu = new MenuInfo(nameMenu, GetOVWinInstance(), false, true);
    for (const Activity& activity : activities) {
        if (activity.view != view) continue;
        menu->InsertMenuItemA(activity.reference, activity.command, activity.text, activity.where);
        // `run` isn't an argument of the insertion, so the entry is looked up again to receive it.
        menu->Find(activity.command)->run = activity.run;
    }
    return menu;
}

// What needs a name is enabled by the selected one.
void NameEnableListMenu(short view, SetMenuStateTag* state) {
    if (!state->m_info || !state->m_info->m_ownMenu) return;
    GlueEnableMenuItem(state->m_menu, menuShowInactive);
    GlueEnableMenuItem(state->m_menu, menuPrintList);
    for (const Activity& activity : activities) {
        // "Add Job" is left as it is here since it needs a selected name. The view is compared
        // because menus share commands: menuCheck has rows for vendors, employees and other names.
        if (activity.view == view && activity.command != separator &&
            activity.command != menuAddJob) {
            GlueEnableMenuItem(state->m_menu, activity.command);
        }
    }
}

// Answers 1 if the command is dealt with and 0 if the caller is to go on with it. Commands also
// arrive with events other than being chosen, and several entries act just on `chosen`.
std::int64_t NameRunListCommand(EdListTag* list, short view, const EdListCommand& command,
                                CName& name) {
    const bool isChosen = command.event == EdListCommand::chosen;
    // The table goes first, so a command listed there doesn't get to the switch below.
    for (const TransactionForm& form : transactionForms) {
        if (form.command != command.id) continue;
        if (isChosen) StartTransaction(form, name);
        // For a form any other event answers 0, whereas menuStatements and menuBillForItems below
        // answer 1 even when they did nothing.
        return isChosen;
    }
    switch (command.id) {
        case menuNotepad:
            // Notes belong to a name, so without a valid one the command is handed back.
            if (name.IsNotValid()) return 0;
            Notepad(nullptr, name);
            return 1;
        case menuRegister:
            if (view != customerView) return 0;
            UseRegister(list, name);
            return 1;
        case menuStatements:
            if (isChosen) PrintStatements({{name}});
            return 1;
        case menuBillForItems:
            if (isChosen) ReceiveBillForItems(name, command.id);
            return 1;
        case menuReport:
        case menuOpenBalance:
            // Both entries share the call; the argument is true for the open balance and false for
            // the usual report.
            name.DoOrvaReport(command.id == menuOpenBalance);
            return 1;
        case menuAddJob:
            AddJobToName(list, &name, view);
            return 1;
        // From here on the entries do their work and yet answer 0, so a 0 doesn't prove that
        // nothing happened.
        case menuCustomerManagerOnline:
            ExecuteCommandDelayed("ovw:AccessCMOCenters");
            return 0;
        case menuPayrollPreferences:
            EditPayrollPreferences();
            return 0;
        case menuAttach:
            EditAttachments(name);
            return 0;
        case menuEditCustomers:
            OVCommands.Execute("ovw:rapiddataentry?listname=customer").LogFailure();
            return 0;
        case menuEditVendors:
            OVCommands.Execute("ovw:rapiddataentry?listname=vendor").LogFailure();
            return 0;
        default:
            return 0;
    }
}

// Adds the commands that take the selected name along. One that the map already has is kept, so a
// second call adds nothing and doesn't replace the callback of the first.
void AddNameListContextCommands(OVCommandMap& commands, NameSelectionCallback select, void* data) {
    const auto add = [&](const NamePrefillCommand::Accepted& accepted) -> OVCommand* {
        if (commands.Exists(accepted.command)) return nullptr;
        auto* command = new NamePrefillCommand(accepted, select, data);
        commands.Add(command);
        return command;
    };
    std::ranges::for_each(prefilled, add);
    AConstrictorList conditions;
    conditions.AddConstrictor(nullptr, "EnhancedInventoryReceiving", 1, commandDomain);
    for (const auto& accepted : withEnhancedReceiving) {
        // `add` answers null for a command that was there before, and that one doesn't get the
        // condition. The rows of `prefilled` are added without a condition.
        if (OVCommand* command = add(accepted)) command->AddConstrictors(conditions);
    }
}
