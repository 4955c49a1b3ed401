#!/usr/bin/env bash
# Installs a build and uses it from an outside project, whose files are those of the README, word
# for word, and the till that frame/orvanta.h names: package.sh BUILD_FOLDER
build=$1
source "$(dirname "$0")/expect.sh"
root=$tests/../..

must() { "$@" >log 2>&1 || { echo "Failed: $*"; cat log; exit 1; }; }
from_readme() { sed -n "/^\`\`\`$1\$/,/^\`\`\`\$/{//!p}" "$root/README.md"; }

must cmake --install "$build" --prefix installed
mkdir outside
from_readme cpp >outside/courier.cpp
from_readme cmake >outside/CMakeLists.txt
# Any two headers can be used together.
(cd installed/include/orvanta && find * -name '*.h' | sort | sed 's/.*/#include "&"/') >outside/all.cpp
echo 'target_sources(courier PRIVATE all.cpp)' >>outside/CMakeLists.txt
cat >>outside/CMakeLists.txt <<END
add_executable(till "$folder/installed/share/orvanta/till.cpp")
target_link_libraries(till PRIVATE Orvanta::lists)
END
must cmake -S outside -B linked -DCMAKE_PREFIX_PATH="$folder/installed" \
    -DCMAKE_CXX_FLAGS="-Wall -Wextra -Wpedantic -Werror"
must cmake --build linked

program=installed/bin/orvanta
expect 0 "" --new books.ovw </dev/null
program=linked/courier
expect 0 "Shipping method 1 is Café Courier." books.ovw "Café Courier"
expect 1 "already in use" books.ovw "Café Courier"
expect 0 "is A name that no" books.ovw "A name that no shipping method can have"
expect 1 "Western European" books.ovw "宅配"
expect 1 "doesn't exist" nothing.ovw Courier
expect 2 "Usage"
program=linked/till
expect 0 "Harbor Bakery owes 85.83." books.ovw
program=installed/bin/orvanta
expect 0 "Café Courier" books.ovw <<<"open Ship Via"

# The sources can be taken in instead, without what only the tests and the program need.
sed -i "s|^find_package(Orvanta.*|add_subdirectory(\"$root\" orvanta)|" outside/CMakeLists.txt
must cmake -S outside -B taken-in -DCMAKE_DISABLE_FIND_PACKAGE_GTest=ON

[ $failures = 0 ]
