#!/usr/bin/env bash
# Ann and Ben share a folder, and he may only read her books: shared.sh PROGRAM
source "$(dirname "$0")/books.sh"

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

# The database would take over what he puts beside her books, and while they are open he can't.
for ending in journal wal; do
    as $ben cp b.ovw "b.ovw-$ending"
    expect 1 "b.ovw-$ending\" may come from somebody" b.ovw </dev/null
    rm "b.ovw-$ending"
done
chmod +t .
start b.ovw < <(customers Early)
for ending in journal wal; do
    holds "he can't write the $ending" as $ben bash -c "! cp b.ovw b.ovw-$ending 2>/dev/null"
done
finish < <(customers Late)
has b.ovw Early Late

# The numbers of what is deleted leave the file.
numbers=$(sealed b.ovw)
holds "the number is in the file" test -n "$numbers"
expect 0 "" b.ovw < <(printf '%s\n' "open 1" "delete A" yes)
holds "it is gone" test -z "$(sealed b.ovw | grep -F "$numbers")"

# Colleagues whom the system knows only by number share books with each other, and with nobody else,
# in a folder of theirs or in everybody's. Neither keeps the other out, not even when killed.
team=4243
for user in $ann $ben; do
    cat >"$folder/member-$user" <<END
#!/bin/sh
HOME=$folder/home exec setpriv --reuid $user --regid $user --groups $team "$bens" "\$@"
END
    chmod 755 "$folder/member-$user"
done
chmod 755 "$folder/home"
for rights in 770 1777; do
    mkdir "$folder/$rights"
    cd "$folder/$rights"
    chgrp $team .
    chmod $rights .
    program=$folder/member-$ann
    expect 0 "Saved." --new b.ovw < <(customers Anna1)
    chgrp $team b.ovw
    chmod 660 b.ovw
    for end in finish end_by_force; do
        program=$folder/member-$ben
        start b.ovw < <(customers Ben-$end)
        program=$folder/member-$ann
        expect 0 "Saved." b.ovw < <(customers Anna-$end)
        $end </dev/null
    done
    # Others still use the journal that somebody tidies away.
    program=$folder/member-$ben
    start b.ovw < <(customers Ben2)
    rm b.ovw-journal
    customers Ben3 >&3
    for _ in $(seq 300); do [ -e b.ovw-journal ] && break || sleep 0.1; done
    program=$folder/member-$ann
    expect 0 "Saved." b.ovw < <(customers Anna2)
    finish </dev/null
    has b.ovw Anna{1,2} Ben{2,3} {Anna,Ben}-{end_by_force,finish}
    # Keys that only their owner may read are neither lost nor another company's.
    expect 0 "Saved." b.ovw < <(account A 111)
    chmod 600 b.ovw.keys
    program=$folder/member-$ben
    expect 1 "You may not read it; its owner has to open the company file once." b.ovw < <(account B 222)
    program=$folder/member-$ann
    expect 0 "" b.ovw </dev/null
    program=$folder/member-$ben
    expect 0 "Saved." b.ovw < <(account B 222)
done
# Or by a list of the people who may use it, in a folder of theirs or in everybody's.
if command -v setfacl >/dev/null; then
    for rights in 700 777; do
        install -d -o $ann -g $team -m $rights "$folder/listed-$rights"
        cd "$folder/listed-$rights"
        [ $rights = 777 ] || setfacl -m u:$ben:rwx -m d:u:$ben:rwx .
        program=$folder/member-$ann
        expect 0 "Saved." --new b.ovw < <(customers Anna1)
        setfacl -m u:$ben:rw b.ovw
        program=$folder/member-$ben
        start b.ovw < <(customers Ben)
        program=$folder/member-$ann
        expect 0 "Saved." b.ovw < <(customers Anna2)
        finish </dev/null
        has b.ovw Anna{1,2} Ben
    done
fi

[ $failures = 0 ]
