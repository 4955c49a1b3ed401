# What the tests at a real terminal begin with: one of 80 by 24, which tmux provides.
source "$(dirname "$0")/expect.sh"

terminal() { LC_ALL=C.UTF-8 tmux -u -f /dev/null -S "$folder/socket" "$@"; }
trap 'terminal kill-server 2>/dev/null; rm -rf "$folder"' EXIT

# sees PATTERN KEY...: after these keys, a line of the screen comes to match.
sees() {
    local pattern=$1
    shift
    [ $# = 0 ] || terminal send-keys "$@"
    for _ in $(seq 200); do
        terminal capture-pane -p | grep -q -- "$pattern" && return
        sleep 0.1
    done
    echo "No line is \"$pattern\" after $*:"
    terminal capture-pane -p
    exit 1
}
# Keys that come before the prompt are the terminal's, not the editor's.
prompted() {
    for _ in $(seq 200); do
        [[ $(terminal capture-pane -p) == *$'\n'[\>?] ]] && return
        sleep 0.1
    done
}
types() { prompted; sees "$@"; }
