#!/usr/bin/env bash
# Enters a small business as a person does, at a terminal of 80 columns: shop.sh PROGRAM
source "$(dirname "$0")/terminal.sh"

# enters LINE...: one after the other, each at its prompt.
enters() {
    local line
    for line; do
        prompted
        terminal send-keys -l -- "$line"
        terminal send-keys Enter
    done
}
# answers PATTERN LINE: the line brings a line of that pattern to the screen.
answers() {
    prompted
    terminal send-keys -R
    terminal clear-history
    terminal send-keys -l -- "$2"
    sees "$1" Enter
}

# shop FILE MODEL: the same business in one of the two tax models.
shop() {
    terminal new-session -d -x 80 -y 24 "LC_ALL=C '$program' --new $1.ovw; echo status \$?; sleep 60"
    answers "^  new \[TYPE\]  *opens the form" help
    enters "prefer SalesTaxEnabled on" "prefer ExtendedTaxModel $2" "prefer Inventory on"
    enters "open Chart of Accounts" "new Bank" "set Account Name Checking"
    enters "press Enter Opening Balance" 'set Statement Ending Balance $12,500.75'
    enters "set Statement Ending Date 12/31/2025" ok
    answers "^Saved" ok
    for account in "Income/Sales" "Expense/Rent" "Cost of Goods Sold/Cost of Goods" "Other Current Asset/Stock"; do
        enters "new ${account%/*}" "set Account Name ${account#*/}" ok
    done
    answers "12/31/2025  Deposit  12,500.75" "report Checking"
    enters "new Income" "set Account Name Workshop" "check Subaccount of" "set Subaccount of Sales" ok
    answers "^  For example: new Expense" "help new"

    # The agency is added on the way.
    enters "open Item List" "new Sales Tax Item" "set Tax Name State tax" "set Tax Rate 6"
    answers "Orva Add" "set Tax Agency State Tax Office"
    enters "Orva Add"
    answers "State tax" ok
    enters "new Inventory Part" "set Item Name Board" "set Purchase Desc Oak board, 6 ft"
    enters "set Cost 8" "set COGS Cost of Goods" "set Sales Price 14" "set Income Sales"
    enters "set Asset Stock"
    answers "^     1  Board .*Inventory Part" ok
    enters "new Service" "set Item Name Carpentry" "set Description Carpentry, by the hour"
    # An account below another one goes by its own name.
    enters "set Rate 65" "set Account Workshop"
    answers "^     1  Carpentry  *Carpentry, by the" ok
    answers "Account: Sales:Workshop" "details Carpentry"

    # A merge with an inactive entry leaves both in sight.
    enters "open Chart of Accounts" "new Bank" "set Account Name Till" ok "inactive Till"
    enters "edit Checking" "set Account Name Till"
    answers "Till. is inactive, and will be" ok
    answers "Till .*12,500.75" Yes

    # A form that is higher than the screen shows its name and its tabs all the same, also after
    # another one was read to its end. What was begun in it isn't dropped by Ctrl-C.
    enters "open Customers" new down cancel
    answers "^New Customer" new
    enters "set Customer Name Harbor"
    answers "isn't saved yet" quit
    prompted
    terminal send-keys C-c
    answers "CUSTOMER NAME: Harbor" show
    enters "set Customer Name Harbor Bakery" "set Main Phone 614-555-0100" "set Opening 1,480"
    answers "Main Phone: 614-555-0100" show
    answers "Harbor Bakery .*1,480.00" ok
    answers "^status 0" quit
    terminal kill-server
    expect 0 "Main Phone: 614-555-0100" $1.ovw < <(printf '%s\n' "open Customers" "details Harbor Bakery")
    expect 0 "1  Éthier" $1.ovw < <(printf '%s\n' "open Vendors" new "set 1 Éthier" ok "find ethier")
    expect 0 "Tax Agency: State Tax Office" $1.ovw < <(printf '%s\n' "open Item List" "details State tax")
}

shop plain off
shop extended on
[ $failures = 0 ]
