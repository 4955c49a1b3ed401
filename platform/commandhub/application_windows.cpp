// Commands that open windows of the application. Those windows aren't part of these libraries: who
// gives such a command learns where it would have led.
#include "platform/commandhub/command.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"

namespace {

// Both members point to string literals, which last as long as the program, so a command can keep
// the pointer without copying the text.
struct Window {
    // The full name of the command, with its prefix. Two spellings that differ only in case, as
    // with buildassembly and buildAssembly, are two entries.
    const char* command;
    // Shown to the user just as it stands, with nothing added, so it has to be a complete
    // sentence.
    const char* text;
};
// A new row is all that a further command needs, since registration walks the whole table. Names
// that lead to the same place have a row each and repeat the text, as the three for bills do.
// Being constexpr, the table is ready before any static object is constructed.
constexpr Window windows[] = {
    {"ovw:check", "Checks are written in the application."},
    {"ovw:deposit", "Deposits are made in the application."},
    {"ovw:ccard", "Credit card charges are entered in the application."},
    {"ovw:estimate", "Estimates are created in the application."},
    {"ovw:salesorder", "Sales orders are entered in the application."},
    {"ovw:salesordermenu", "Sales orders are entered in the application."},
    {"ovw:purchord", "Purchase orders are entered in the application."},
    {"ovw:buildassembly", "Assemblies are built in the application."},
    {"ovw:buildAssembly", "Assemblies are built in the application."},
    {"ovw:invoice", "Invoices are created in the application."},
    {"ovw:cashsale", "Sales receipts are entered in the application."},
    {"ovw:creditmemo", "Credit memos are created in the application."},
    {"ovw:recvpmts", "Payments are received in the application."},
    {"ovw:statements", "Statements are created in the application."},
    {"ovw:statement_charges", "Statement charges are entered in the application."},
    {"ovw:finance_charges", "Finance charges are assessed in the application."},
    {"ovw:bill", "Bills are entered in the application."},
    {"ovw:bill_items_tab", "Bills are entered in the application."},
    {"ovw:bill_for_itemreceipts", "Bills are entered in the application."},
    {"ovw:itemreceipt", "Items are received in the application."},
    {"ovw:timeactivity", "Time is entered in the application."},
    {"ovw:timecard", "Time is entered in the application."},
    {"ovw:paybills", "Bills are paid in the application."},
    {"ovw:pay_employees", "Employees are paid in the application."},
    {"ovw:pay_liabilities", "Payroll liabilities are paid in the application."},
    {"ovw:pay_sales_tax", "Sales tax is paid in the application."},
    {"ovw:adjust_sales_tax", "The sales tax due is adjusted in the application."},
    {"ovw:transfer", "Funds are transferred in the application."},
    {"ovw:journal_entry", "Journal entries are made in the application."},
    {"ovw:reconcile", "Accounts are reconciled in the application."},
    {"ovw:print_checks", "Checks are printed in the application."},
    {"ovw:print_list_element", "Single entries are printed in the application."},
    {"ovw:print_forms", "Invoices and other forms are printed in the application."},
    {"ovw:workingTrialBalance", "The working trial balance is kept in the application."},
    {"ovw:missing_checks", "The application reports which checks are missing."},
    {"ovw:check_reorder", "The application reminds you to order checks."},
    {"ovw:el_attachment", "Documents are attached in the application."},
    {"ovw:import_excel", "Spreadsheets are imported in the application."},
    {"ovw:import_rde_excel", "Spreadsheets are imported in the application."},
    {"ovw:rapiddataentry", "Many entries are added at once in the application."},
    {"ovw:export_report", "Reports are exported in the application."},
    {"ovw:adjust_prices", "The prices of many items are changed in the application."},
    {"ovw:HXTOrderChecksNewAccount", "Printed checks are ordered in the application."},
    {"ovw:HXTOrderChecksEditAccount", "Printed checks are ordered in the application."},
    {"ovw:send_payroll_data", "Payroll data are sent from the application."},
    {"ovw:launch_hr_guide", "The application has the guides to hiring, leaves and terminations."},
    {"ovw:uom_set_listing", "The application lists the sets of units in a report."},
    {"ovw:uom_unit_listing", "The application lists the units in a report."},
    {"ovw:items_by_uom_listing", "The application reports which items use which units."},
    {"ovw:manage_accb", "Recurring payments are set up in the application."},
    {"ovw:ovbrowser", "The application opens this page of the web."},
    {"ovw:PayrollOnlineOfflineLanding", "Payroll is ordered in the application."},
    {"ovw:check_spelling", "Spelling is checked in the application."},
    {"ovw:preferences", "The application opens this page of its preferences."},
    {"ovw:ovhelp", "The application has the help about this."},
};

// One class serves all rows, because the commands differ only in their name and their message.
class WindowCommand final : public OVCommand {
  public:
    // Only the two pointers are taken from the row; this class keeps no reference to the row
    // itself.
    explicit WindowCommand(const Window& window)
        : OVCommand(window.command, "", ""), m_text(window.text) {}
    // Neither the arguments nor the command map is looked at, so the same message appears whatever
    // the command was given.
    ResultCode Execute(CArguments&, OVCommandMap&) override {
        OVInfoMsgO(m_text);
        // Showing the message counts as carrying out the command. The result alone doesn't tell a
        // caller that no window was opened.
        return Result::ok;
    }

  private:
    // Points into the table and is not owned, so there is nothing to free.
    const char* const m_text;
};

// The static object below exists only to receive the notification. Commands are added then and not
// in a constructor, because C++ doesn't fix the order in which static objects of different source
// files are constructed, and OVCommands might not exist yet.
class AddWindowCommands final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override {
        // Each command is allocated separately and handed to OVCommands as a bare pointer. No
        // pointer is kept here and nothing here deletes one.
        for (const Window& window : windows) OVCommands.Add(new WindowCommand(window));
    }
} addWindowCommands;

}  // namespace
