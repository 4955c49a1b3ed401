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

terminal new-session -d -x 80 -y 24 "LC_ALL=C '$program' --new shop.ovw; echo status \$?; sleep 60"
answers "^  new \[TYPE\]  *opens the form" help
enters "prefer SalesTaxEnabled on" "prefer Inventory on" "open Chart of Accounts"
enters "new Bank" "set Account Name Checking" "press Enter Opening Balance"
enters 'set Statement Ending Balance $12,500.75' "set Statement Ending Date 12/31/2025" ok
answers "^Saved" ok
for account in "Income/Sales" "Expense/Rent" "Cost of Goods Sold/Cost of Goods" "Other Current Asset/Stock"; do
    enters "new ${account%/*}" "set Account Name ${account#*/}" ok
done
answers "12/31/2025  Deposit  12,500.75" "report Checking"

enters "open Vendors" new "set Vendor Name State Tax Office"
answers "^Saved" ok
enters "open Item List" new "set Type Sales Tax Item" "set Tax Name State tax" "set Tax Rate 6"
enters "set Tax Agency State Tax Office"
answers "State tax" ok
enters new "set Type Inventory Part" "set Item Name Board" "set Purchase Description Oak board, 6 ft"
enters "set Cost 8" "set COGS Cost of Goods" "set Sales Price 14" "set Income Sales" "set Asset Stock"
answers "^     1  Board .*Inventory Part" ok
enters new "set Type Service" "set Item Name Carpentry" "set Description Carpentry, by the hour"
enters "set Rate 65" "set Account Sales"
answers "^     1  Carpentry  *Carpentry, by the" ok

# A form that is higher than the screen shows its name and its tabs all the same.
enters "open Customers"
answers "^New Customer" new
enters "set Customer Name Harbor Bakery" "set Main Phone 614-555-0100" "set Opening 1,480"
answers "Main Phone: 614-555-0100" show
answers "Harbor Bakery .*1,480.00" ok
answers "^status 0" quit

expect 0 "Main Phone: 614-555-0100" shop.ovw <<END
open Customers
details Harbor Bakery
END
[ $failures = 0 ]
