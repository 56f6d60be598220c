#!/bin/bash
# Names each source that clang-format would lay out in another way. With --fix it lays them out. Errors have one line each.
cd "$(dirname "$0")/.." || exit 2
clang-format --version > /dev/null || exit 2
sources=$(find app bench host samples tests weld -name '*.cpp' -o -name '*.h' | grep -v '/faults.h$')
if [ "$1" = --fix ]; then
    xargs clang-format -i <<< "$sources"
else
    ! xargs clang-format --dry-run 2>&1 <<< "$sources" | sed -nE 's/^([^:]+):.*clang-formatted.*/\1/p' | sort -u | grep .
fi
