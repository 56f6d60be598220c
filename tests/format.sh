#!/bin/bash
# Names each source that clang-format would lay out in another way. With --fix it lays them out.
cd "$(dirname "$0")/.." || exit 2
format=$(command -v clang-format-19 clang-format | head -n 1)
[ -n "$format" ] || { echo "clang-format is not installed"; exit 2; }
sources=$(git ls-files '*.cpp' '*.h')
if [ "$1" = --fix ]; then
    xargs "$format" -i <<< "$sources"
else
    ! xargs "$format" --dry-run 2>&1 <<< "$sources" | sed -nE 's/^([^:]+):.*clang-formatted.*/\1/p' | sort -u | grep .
fi
