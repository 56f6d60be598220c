#!/bin/bash
# Reads the includes of the tree, and names each that goes up a floor or a layer, each ring of folders in weld/, each
# code that has two lines in the tables of faults, and each bare code in weld/.
cd "${1:-$(dirname "$0")/..}" || exit 2

# Lowest first. Scripts reach every layer, so the files that describe one to them (_ja.cpp) may include host/jam,
# and any file may name an enumeration for them (host/jam/types.h).
order="host/system host/math host/om host/kernel host/part host/ui host/jam host/geometry host/annotation host/feature
       host/builder host/pdm host/weld weld/base weld/kinds weld/tools weld/entry"
includes=$(grep -roE '^#include "(host|weld)/[^"]*' host weld | sed 's/:#include "/ /')

complaints=$(
    awk -v order="$order" '
        function layer(path, names) { split(path, names, "/"); return names[1] "/" names[2] }
        BEGIN { for (n = split(order, layers); n; --n) height[layers[n]] = n }
        !height[layer($1)] { print $1 " lies on no floor"; next }
        $2 == "host/jam/types.h" { next }
        height[layer($2)] > height[layer($1)] && !($1 ~ /_ja.cpp$/ && layer($2) == "host/jam") { print $1 " includes " $2 }
    ' <<< "$includes"
    sed -nE 's|^(weld/[^/]*/[^/]*)/.* (weld/[^/]*/[^/]*)/.*|\1 \2|p' <<< "$includes" | tsort 2>&1 > /dev/null |
        awk '/loop/ && rings++ { exit } 1' # one wrong include makes many rings: the first will do
    grep -rhoE '^FAULT\([0-9]+' --include=faults.h host weld | sort | uniq -d | sed 's/$/ has two lines/'
    grep -rnE '^[^/"]*(ERROR_raise\([0-9]|\b363[0-9]{4}\b)' weld --exclude=faults.h | sed 's/^/a bare code: /'
)
[ -z "$complaints" ] || { echo "$complaints"; exit 1; }
