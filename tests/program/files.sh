#!/usr/bin/env bash
# What happens to a company file and the files beside it when people move, share and lose them:
# files.sh PROGRAM
source "$(dirname "$0")/expect.sh"

# holds DESCRIPTION COMMAND...
holds() {
    local what=$1
    shift
    "$@" || { echo "Not so: $what"; failures=$((failures + 1)); }
}
# The commands that save a bank account with a number, and those that show it.
account() { printf '%s\n' "open 1" new "check Bank" "press Continue" "set Account Name $1" "set Bank Acct. No. $2" ok; }
shown() { printf '%s\n' "open 1" "edit $1" cancel; }
# Starts the program on a file and waits until it has carried out the commands and saved.
start() {
    rm -f commands
    mkfifo commands
    "$program" "$1" <commands >running.txt &
    exec 3>commands
    cat >&3
    for _ in $(seq 300); do
        grep -q "Saved." running.txt && return
        sleep 0.1
    done
}

expect 0 "Saved." --new b.ovc < <(account A 111)
expect 0 "" --new other.ovc </dev/null

# No export replaces books.
ln -s b.ovc link.des
for file in b.ovc b.ovc.keys ./b.ovc-wal link.des other.ovc other.ovc.keys; do
    expect 1 "can't be replaced" b.ovc < <(printf '%s\n' "open Templates" "select 1" "menu 5023" "set File $file" ok)
done
expect 0 111 b.ovc < <(shown A)

# A file that is renamed while it is open has what was saved, however the program ends.
for end in quit kill; do
    cp other.ovc "$end.ovc"
    start "$end.ovc" < <(printf '%s\n' "open 7" new "set 1 Courier" ok)
    mv "$end.ovc" "$end-moved.ovc"
    [ $end = quit ] || kill -9 $!
    exec 3>&-
    wait $! 2>/dev/null
    expect 0 Courier "$end-moved.ovc" <<<"open 7"
done
holds "no old log waits for the file" test ! -s quit.ovc-wal

# Keys that are away, or another company's, aren't replaced, and no new file takes them over.
mv b.ovc c.ovc
expect 1 "Put the file \"c.ovc.keys\" back beside the company file. If it" c.ovc < <(account B 222)
holds "no keys are made" test ! -e c.ovc.keys
expect 1 "b.ovc.keys\" already exists" --new b.ovc </dev/null
expect 0 "Saved." other.ovc < <(account O 999)
cp other.ovc.keys c.ovc.keys
expect 1 "can't be saved without the keys" c.ovc < <(account B 222)
# They may have been through another system's editor.
sed 's/$/\r/' b.ovc.keys >c.ovc.keys
expect 0 111 c.ovc < <(account B 222; shown A)
expect 0 222 c.ovc < <(shown B)
# Keys that are lost for good: the old numbers stay a reason for a warning, and new ones are kept.
cp c.ovc lost.ovc
touch lost.ovc.keys
expect 1 "Saved." lost.ovc < <(account C 333)
expect 1 333 lost.ovc < <(shown C)

# Who may write the books may use the files beside them, and nobody else.
group=$(id -G | awk '{print $NF}')
[ "$(id -u)" != 0 ] || group=4242
chgrp "$group" c.ovc
for rights in 644:600 660:660 666:666 600:600; do
    chmod "${rights%:*}" c.ovc
    start c.ovc < <(account "R${rights%:*}" 1)
    holds "rights $rights" test "$(stat -c '%a %g' c.ovc?* | uniq -c | xargs)" = "7 ${rights#*:} $group"
    exec 3>&-
    wait $!
done

# A link under the name of one of them gives nothing away.
chmod 666 c.ovc
touch private
chmod 600 private
ln -s private c.ovc-users
expect 1 "c.ovc-users" c.ovc </dev/null
ln -f private c.ovc-users
expect 0 "" c.ovc </dev/null
holds "the private file stays so" test "$(stat -c %a private)" = 600

# The sample has its keys, and leaves nothing else behind.
mkdir sample
echo "of an earlier one" >sample/s.ovc.keys
account S 444 | "$tests/../../tools/make-sample" "$program" sample/s.ovc
holds "the sample's files" test "$(ls sample | xargs)" = "s.ovc s.ovc.keys s.ovc.keys.old"
expect 0 444 sample/s.ovc < <(shown S)

[ $failures = 0 ]
