#!/usr/bin/env bash
# Ann and Ben share a folder, and he may only read her books: shared.sh PROGRAM
source "$(dirname "$0")/expect.sh"

ann=4241 ben=4242
as() { setpriv --reuid "$1" --regid "$1" --clear-groups "${@:2}"; }
chmod 755 "$folder"
if [ "$(id -u)" != 0 ] || ! as $ann test -x "$program" 2>/dev/null; then
    echo "Skipped: only root can play two users, of a program that both may run."
    exit 0
fi
cat >as-ann <<END
#!/bin/sh
HOME=$folder/home exec setpriv --reuid $ann --regid $ann --clear-groups "$program" "\$@"
END
chmod 755 as-ann
bens=$program program=$folder/as-ann
install -d -o $ann -m 700 home
install -d -m 777 shared
cd shared

holds() {
    local what=$1
    shift
    "$@" || { echo "Not so: $what"; failures=$((failures + 1)); }
}
account() { printf '%s\n' "open 1" new "check Bank" "press Continue" "set Account Name $1" "set Bank Acct. No. $2" ok; }
# Texts as long as an encrypted number.
sealed() { grep -aoE '[A-Za-z0-9+/]{58,}' "$1" | cut -c 16-50; }

expect 0 "" --new b.ovw </dev/null

# Exports replace the links that he has planted, and leave alone what they lead to.
echo "Dear Sir" >../home/letter
chown $ann ../home/letter
as $ben ln -s "$folder/home/.profile" report.ovr
as $ben ln -s "$folder/home/letter" form.des
as $ben ln -s "$folder/home/letter" form.des.part
expect 0 "exists already" b.ovw < <(printf '%s\n' "open Memorized Reports" "select 1" "menu Export Template..." "set File report.ovr" ok yes)
expect 0 "exists already" b.ovw < <(printf '%s\n' "open Templates" "select 1" "menu 5023" "set File form.des" ok yes)
holds "both are files of hers" test "$(stat -c '%F %u' report.ovr form.des | uniq)" = "regular file $ann"
holds "nothing is new or changed at home" test "$(cd ../home && grep -r '' letter .profile 2>/dev/null)" = "letter:Dear Sir"
holds "nothing unfinished is left" test "$(ls -A | xargs)" = "b.ovw form.des form.des.part report.ovr"

# A key that he knows doesn't encrypt her numbers, not even after the administrator's visit.
head -c 32 /dev/urandom | base64 | as $ben tee b.ovw.keys >/dev/null
"$bens" b.ovw </dev/null >/dev/null
expect 1 "b.ovw.keys\" may come from somebody" b.ovw < <(account A 111)
rm b.ovw.keys
expect 0 "Saved." b.ovw < <(account A 111)

# What he has entered in a copy doesn't reach her books.
as $ben cp b.ovw copy.ovw
as $ben mkfifo commands
setpriv --reuid $ben --regid $ben --clear-groups "$bens" copy.ovw <commands >../running.txt 2>&1 &
exec 3>commands
printf '%s\n' "open 7" new "set 1 Courier" ok >&3
for _ in $(seq 300); do
    grep -q "Saved." ../running.txt && break
    sleep 0.1
done
kill -9 $!
exec 3>&-
wait $! 2>/dev/null
holds "the copy has a log" test -s copy.ovw-wal
as $ben cp copy.ovw-wal b.ovw-wal
expect 1 "b.ovw-wal\" may come from somebody" b.ovw </dev/null
rm b.ovw-wal
expect 0 "" b.ovw </dev/null

# The numbers of what is deleted leave the file.
numbers=$(sealed b.ovw)
holds "the number is in the file" test -n "$numbers"
expect 0 "" b.ovw < <(printf '%s\n' "open 1" "delete A" yes)
holds "it is gone" test -z "$(sealed b.ovw | grep -F "$numbers")"

[ $failures = 0 ]
