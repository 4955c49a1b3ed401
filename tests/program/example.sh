#!/usr/bin/env bash
# The program of the README on a new company file: example.sh PROGRAM EXAMPLE
set -eu
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
"$1" --new "$folder/books.ovc" </dev/null
[ "$("$2" "$folder/books.ovc")" = "Shipping method 1 is Courier." ]
