# What the tests of the program begin with: a folder to work in, and a way to say what they expect.
set -u
program=$(realpath "$1")
tests=$(cd "$(dirname "$0")" && pwd)
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cd "$folder"
failures=0

# expect STATUS TEXT ARGUMENT... < commands: the program's status, and a text that it shows.
expect() {
    local status=$1 text=$2 output result
    shift 2
    output=$("$program" "$@" 2>&1)
    result=$?
    if [ $result != "$status" ] || [[ $output != *"$text"* ]]; then
        echo "orvanta $* ended with $result, not $status, or didn't show \"$text\":"
        echo "$output"
        failures=$((failures + 1))
    fi
}
