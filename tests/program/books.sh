# What the tests of company files begin with: commands for them, and a program that stays open.
source "$(dirname "$0")/expect.sh"

# holds DESCRIPTION COMMAND...
holds() {
    local what=$1
    shift
    "$@" || { echo "Not so: $what"; failures=$((failures + 1)); }
}
# The commands that save a bank account with a number, and customers.
account() { printf '%s\n' "open 1" new "check Bank" "press Continue" "set Account Name $1" "set Bank Acct. No. $2" ok; }
customers() { printf '%s\n' "open Customers"; printf 'new\nset 1 %s\nok\n' "$@"; }

# Starts the program on a file and waits until it has carried out the commands and saved.
start() {
    commands=$folder/commands running=$folder/running.txt
    rm -f "$commands"
    mkfifo -m 666 "$commands"
    "$program" --keep-going "$1" <"$commands" >"$running" &
    pid=$!
    exec 3>"$commands"
    cat >&3
    for _ in $(seq 300); do
        grep -q "Saved." "$running" && return
        sleep 0.1
    done
}
# Lets it end, after further commands.
finish() {
    cat >&3
    exec 3>&-
    wait $pid
}
end_by_force() {
    kill -9 $pid
    exec 3>&-
    wait $pid 2>/dev/null
}
# has FILE NAME...: the file is sound, and these are its customers.
has() {
    local file=$1 shown
    shift
    shown=$("$program" "$file" 2>&1 <<<$'verify Name List\nopen Customers')
    holds "$file has $*" test "$(grep -oE 'problem: .*|^ +[0-9]+  .*' <<<"$shown" | xargs)" = \
        "problem: 0 $(printf '%s\n' "$@" | sort | cat -n | xargs)"
}
