#!/usr/bin/env bash
# Uses the program as a person does, on a new company file: session.sh PROGRAM
source "$(dirname "$0")/expect.sh"

expect 0 "UPS" --new books.ovw <<END
open Ship Via
new
set Shipping Method UPS
next
set Shipping Method Café-Kurier
ok
END
expect 0 "Café-Kurier" books.ovw <<<"open 7"
expect 0 "Edit Shipping Method" books.ovw <<END
ovw:display_edlist?ListType=7&RecordNumber=1
edit
cancel
END
expect 1 "already in use" books.ovw <<END
open Ship Via
new
set 1 ups
ok
END
# A refusal names its line, and lets nothing after it change something else.
expect 1 $'  (line 4: ok)\nWhat was entered in "New Payment Method" wasn\'t saved' books.ovw <<END
open Payment Methods
new
set 1 Check
ok
open Ship Via
new
set 1 Courier
ok
END
[[ $("$program" books.ovw <<<"open Payment Methods") != *Courier* ]] || failures=1
expect 1 "not valid UTF-8" books.ovw < <(printf 'open Ship Via\nnew\nset 1 \xff\n')
expect 1 "can't keep" books.ovw <<<"find 名"
expect 1 "There is no command" books.ovw <<<"fly"
expect 0 "Payment Method List" books.ovw <<END
open Payment Methods
delete Check
Yes
END

expect 0 "Thank you! Come again." books.ovw <<END
open Customer Messages
new
set Message Thank you!\\nCome again.
ok
END

expect 0 "X     05/12/2026   Call the bank" books.ovw <<END
open To Do
new
set Note Call the bank
set Remind me on 5/12/2026
ok
select Call the bank
menu 5011
END

# A clean-up says what it will take away, and ends what could be taken back.
expect 1 "There is nothing to take back" books.ovw <<END
open Class List
new
set 1 East
next
set 1 West
ok
open Payment Methods
delete Visa
Yes
cleanup Class List
Yes
undo
END
expect 0 "these 2 entries, which nothing uses: East, West?" books.ovw <<END
open Class List
new
set 1 East
next
set 1 West
ok
cleanup Class List
cancel
END

expect 1 "default sales tax codes" books.ovw <<END
open Sales Tax Codes
inactive Tax
END
# A custom field that is removed takes along what was just typed into it.
expect 0 $'Code:\n   7  Gate:' --new fields.ovw <<END
open Customers
new
set Customer Name Zoe
tab Additional Info
press Define Fields
cell 1 1 Dock
cell 1 2 Yes
cell 2 1 Gate
cell 2 2 Yes
ok
set Dock 4711
press Define Fields
cell 1 2 No
cell 1 1
ok
press Define Fields
cell 1 1 Code
cell 1 2 Yes
ok
cancel
END
# A question that a script didn't expect takes no line of it: it merges nothing.
expect 1 $'(line 8: ok)\nThere is no command "perhaps"' --keep-going --new answers.ovw <<END
open Sales Tax Codes
new
set Sales Tax Code GST
check Taxable
ok
edit GST
set Sales Tax Code Tax
ok
perhaps
cancel
END
expect 0 "GST" answers.ovw <<<"open Sales Tax Codes"
expect 0 "Nothing was saved." books.ovw <<END
open Payroll Schedule List
new
ok
END
# A code that gets the name of another one becomes one with it.
expect 0 "merge \"GST\" with it" books.ovw <<END
open Sales Tax Codes
new
set Sales Tax Code GST
check Taxable
ok
edit GST
set Sales Tax Code Tax
ok
Yes
END

expect 0 "Checking                Bank           500.00" books.ovw <<END
open Chart of Accounts
new
check Bank
press Continue
set Account Name Checking
set Bank Acct. No. 0012345678
press Enter Opening Balance...
set Statement Ending Balance 500
set Statement Ending Date 1/31/2026
ok
ok
new
check Expense
press Continue
set Account Name Rent
ok
show
END
expect 0 "1 EUR = 1.080000 USD" books.ovw <<END
open Currencies
prefer UseMultiCurrency 1
prefer HomeCurrency USD
edit Euro
cell new 1 03/01/2024
cell 1 2 1.08
ok
select Euro
show
END
expect 1 "above 0" books.ovw <<END
open Currencies
edit Euro
cell 1 2 0
END

# Payroll has its items as soon as it is on.
expect 0 "Federal Withholding" --new payroll.ovw <<END
prefer UsePayroll on
open Payroll Item List
END

# A person can add a name where it is needed.
expect 0 "AS        Anna Smith" books.ovw <<END
open Sales Reps
new
set 1 Anna Smith
Orva Add
ok
END
expect 0 "Anna Smith" books.ovw <<<"open Name List"

expect 0 "Copy of: Standard Invoice" books.ovw <<END
open Templates
select Standard Invoice
menu 5019
ok
menu 5023
set File invoice
ok
menu 5021
set File invoice.DES
ok
set Title on the Form Our Invoice
ok
END
head -c 200 invoice.DES >damaged.DES
expect 1 "Nothing was imported" books.ovw <<END
open Templates
menu 5021
set File damaged.DES
ok
END

expect 0 "Shop:Online" --new levels.ovw <<END
open 4
new
set 1 Online
next
set 1 Shop
ok
move Online under Shop
outdent Shop:Online
move Online under Shop
view flat
END
expect 0 "Till" levels.ovw <<END
open 1
new
check Bank
press Continue
set Account Name Till
ok
edit Till
set Account Name Z
ok
undo
delete Till
Yes
undo
select Till
verify 1
END

# A list that is cut off by a full disk is no success.
"$program" books.ovw <<<lists >/dev/full 2>full.txt && failures=1
grep -q "couldn't be written to its end" full.txt || failures=1

expect 1 "doesn't exist" nothing.ovw </dev/null
expect 1 "is a folder" . </dev/null
echo "some text" >notes.txt
expect 1 "not a company file" notes.txt </dev/null
head -c 5000 books.ovw >short.ovw
expect 1 "damaged" short.ovw </dev/null
expect 1 "already exists" --new books.ovw </dev/null
expect 2 "Usage" </dev/null
expect 0 "orvanta --new FILE" --help

# A program that is killed while it edits leaves the record free and as it was.
mkfifo commands
"$program" books.ovw <commands >killed.txt &
exec 3>commands
printf 'open Ship Via\nedit UPS\nset 1 Lost\n' >&3
for _ in $(seq 100); do
    grep -q "Edit Shipping Method" killed.txt && break
    sleep 0.1
done
sleep 0.3
expect 1 "is working on this entry" books.ovw <<END
open Ship Via
edit UPS
set 1 FedEx
END
kill -9 $!
wait $! 2>/dev/null
exec 3>&-
expect 0 "FedEx" books.ovw <<END
open Ship Via
edit UPS
set 1 FedEx
ok
END

[ $failures = 0 ]
