#!/usr/bin/env bash
# Presses keys in the program on a real terminal: keys.sh PROGRAM
source "$(dirname "$0")/terminal.sh"

"$tests/../../tools/make-sample" "$program" sample.ovw <"$tests/../../tools/sample-company" || exit 1
# The README's transcript is what the sample shows, and a form with a table logs no fault.
sed -n '/^```text$/,/^```$/{//!p}' "$tests/../../README.md" >transcript
expect 0 "$(grep -v '^[>?] ' transcript)" sample.ovw < <(sed -n 's/^[>?] //p' transcript)
logged=$(printf '%s\n' "open Templates" "edit 1" cancel | "$program" sample.ovw 2>&1 >/dev/null)
[ $failures = 0 ] && [ -z "$logged" ] || { echo "$logged"; exit 1; }
{ echo "open Ship Via"; echo new; printf 'set 1 Van %s\nnext\n' $(seq 100 139); } | "$program" sample.ovw >/dev/null
terminal new-session -d -x 80 -y 24 "LC_ALL=C '$program' sample.ovw; echo status \$?; sleep 60"

sees "^Type lists to see"
types "^> open Chart of Accounts$" op Tab cha Tab
sees "Checking  *Bank .*12,500.75" Enter
types "Rows 1 to 17 of 43" "open Shp" Left i Enter
types "Rows 18 to 34 of 43" dow Tab Enter
types "Rows 27 to 43 of 43" Up Enter
# Ctrl-C ends what a command writes, and drops a line.
prompted
terminal send-keys "show all" Enter C-c
types "^> nonsense$" nonsense
terminal send-keys C-c
types "New Shipping Method" new Enter
types "^> set Shipping Method Café$" "set s" Tab "Caféé" BSpace
terminal send-keys Enter
types "isn't saved yet" C-d
types "Shipping Method: Café" C-c
types "isn't saved yet" C-d
types "^? Go back$" g Tab
terminal send-keys Enter
types "^Saved" ok Enter
types "^> edit Café$" "edit ca" Tab
# Pasted lines belong to the field that is being set, and are commands elsewhere.
types "New Customer Message" C-u "open Customer Messages" Enter new Enter
prompted
terminal send-keys "set Message "
terminal set-buffer $'Thank you!\r\nok\r\n'
terminal paste-buffer -p -r
sees 'Thank you!\\nok$'
sees "^      ok$" Enter
types "^Nothing was saved" cancel Enter
terminal set-buffer $'open Ship Via\nlists\n'
prompted
terminal paste-buffer -p
sees "Ship Via List (4"
sees "^  Van 100  *Van 105" C-u "edit Van 1" Tab
sees "^status 0" C-u quit Enter
