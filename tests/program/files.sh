#!/usr/bin/env bash
# What happens to a company file and the files beside it when people move, share and lose them:
# files.sh PROGRAM
source "$(dirname "$0")/books.sh"

# The commands that show an account.
shown() { printf '%s\n' "open 1" "edit $1" cancel; }

# Books are one file, which people rename, and replace by a backup, whoever has it open.
expect 0 "Saved." --new books.ovw < <(customers Monday)
cp books.ovw monday.ovw
# Who has no input gives no commands, and the program takes none of its own files for it.
holds "none is taken for commands" bash -c '"$0" books.ovw <&- >/dev/null' "$program"
start books.ovw < <(customers Lost)
end_by_force
cp monday.ovw books.ovw
has books.ovw Monday
holds "the backup is as it was" cmp monday.ovw books.ovw
# Whoever has the file open then changes nothing there, though others have saved as much since as was lost.
for saves in 1 3 5; do
    expect 0 "Saved." books.ovw < <(customers Lost{1,2})
    start books.ovw < <(customers Lost3)
    cp monday.ovw books.ovw
    anna=$(seq -f Anna%g $saves)
    customers $anna | "$program" books.ovw >/dev/null
    finish < <(printf '%s\n' show "delete Lost1" yes; customers Late)
    holds "who looks hears of it" grep -qzP "Monday\nbooks.ovw has been replaced by another copy. Open it again.\n  \(line [0-9]+: show\)\n" "$running"
    has books.ovw Monday $anna
    cp monday.ovw books.ovw
done
start books.ovw < <(customers Ben1)
mv books.ovw away.ovw
expect 0 "Saved." away.ovw < <(customers Anna{1..3})
mv away.ovw books.ovw
finish < <(customers Ben2)
has books.ovw Monday Anna{1..3} Ben{1..2}
holds "closed books are one file" test "$(echo books*)" = books.ovw

expect 0 "Saved." --new b.ovw < <(account A 111)
expect 0 "" --new other.ovw </dev/null

# No export replaces books.
ln -s b.ovw link.des
for file in b.ovw b.ovw.keys ./b.ovw-journal link.des other.ovw other.ovw.keys; do
    expect 1 "can't be replaced" b.ovw < <(printf '%s\n' "open Templates" "select 1" "menu 5023" "set File $file" ok)
done
expect 0 111 b.ovw < <(shown A)

# A file that is renamed while it is open has what was saved, however the program ends.
for end in quit kill; do
    cp other.ovw "$end.ovw"
    start "$end.ovw" < <(printf '%s\n' "open 7" new "set 1 Courier" ok)
    mv "$end.ovw" "$end-moved.ovw"
    if [ $end = quit ]; then finish </dev/null; else end_by_force; fi
    expect 0 Courier "$end-moved.ovw" <<<"open 7"
done
holds "nothing waits for the file" test "$(echo quit*)" = quit-moved.ovw
mkdir gone
cp other.ovw gone
start gone/other.ovw 2>/dev/null < <(printf '%s\n' "open 7" new "set 1 Courier" ok)
rm -r gone
finish <<<"edit Courier"
holds "the person hears why nothing can be edited" grep -q "was moved, renamed or deleted" "$running"

# Keys that are away, or another company's, aren't replaced, and no new file takes them over.
mv b.ovw c.ovw
expect 1 "Copy \"b.ovw.keys\" to the file \"c.ovw.keys\"." c.ovw < <(account B 222)
mv b.ovw.keys kept
expect 1 "Put the file \"c.ovw.keys\" back beside the company file. If it" c.ovw < <(account B 222)
mv kept b.ovw.keys
holds "no keys are made" test ! -e c.ovw.keys
expect 1 "b.ovw.keys\" already exists" --new b.ovw </dev/null
# What a killed program has left of new keys, and an earlier version of its locks, goes with the
# next one.
touch other.ovw-locks-journal other.ovw.keys.new
expect 0 "Saved." other.ovw < <(account O 999)
holds "nothing else is left" test "$(echo other.ovw?*)" = other.ovw.keys
cp other.ovw.keys c.ovw.keys
expect 1 "The one that is there doesn't fit. Rename it first." c.ovw < <(account B 222)
# They may have been through another system's editor.
sed 's/^/\xEF\xBB\xBF/; s/$/\r/' b.ovw.keys >c.ovw.keys
expect 0 111 c.ovw < <(account B 222; shown A)
expect 0 222 c.ovw < <(shown B)
# Their owner may keep them elsewhere.
mkdir safe
mv c.ovw.keys safe/keys
ln -s safe/keys c.ovw.keys
expect 0 222 c.ovw < <(shown B)
mv safe/keys c.ovw.keys
# Keys that are lost for good: who shows old numbers is told, and can go on. New ones are kept.
cp c.ovw lost.ovw
touch lost.ovw.keys
expect 0 "Saved." lost.ovw < <(account C 333)
expect 0 333 lost.ovw < <(shown A; shown C)
# What still has the old keys is added to the new ones.
mkdir elsewhere
cp lost.ovw* elsewhere
expect 0 "Add the lines of an earlier copy of the file \"lost.ovw.keys\" to it" elsewhere/lost.ovw < <(shown A)
rm c.ovw.keys
expect 0 "Add the lines of \"b.ovw.keys\" to the file \"lost.ovw.keys\"." lost.ovw < <(shown A)
cp b.ovw.keys c.ovw.keys
cat b.ovw.keys >>lost.ovw.keys
expect 0 111 lost.ovw < <(shown A)
expect 0 333 lost.ovw < <(shown C)

# Who may write the books may use the files beside them, and nobody else.
group=$(id -G | awk '{print $NF}')
[ "$(id -u)" != 0 ] || group=4242
chgrp "$group" c.ovw
for rights in 644:600 660:660 666:666 600:600; do
    chmod "${rights%:*}" c.ovw
    start c.ovw < <(account "R${rights%:*}" 1)
    holds "rights $rights" test "$(stat -c '%a %g' c.ovw{.keys,-users} | uniq -c | xargs)" = "2 ${rights#*:} $group"
    finish </dev/null
done

# A link under the name of one of them gives nothing away.
chmod 666 c.ovw
touch private
chmod 600 private
ln -s private c.ovw-users
expect 1 "c.ovw-users" c.ovw </dev/null
ln -f private c.ovw-users
expect 0 "" c.ovw </dev/null
holds "the private file stays so" test "$(stat -c '%a %s' private)" = "600 0"

# A save that reaches a limit for the size of files doesn't end the program.
holds "the change is saved or refused" bash -c '
    ulimit -f 500
    printf "%s\n" "open 7" new "set 1 Courier" ok | "$0" other.ovw 2>&1 | grep -Eq "Saved.|written"' "$program"

# The sample has its keys, and leaves nothing else behind.
mkdir sample
echo "of an earlier one" >sample/s.ovw.keys
account S 444 | "$tests/../../tools/make-sample" "$program" sample/s.ovw
holds "the sample's files" test "$(ls sample | xargs)" = "s.ovw s.ovw.keys s.ovw.keys.old"
expect 0 444 sample/s.ovw < <(shown S)

[ $failures = 0 ]
