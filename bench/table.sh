#!/bin/sh
# table.sh FOLDER: runs the benchmarks of welds that were built in the folder, and prints what one weld takes.
cells='^[^/]+/(kernel|builder|[0-9]+/iterations:1)$' # see bench/weld/few_to_many.h; the others are run by hand

echo "Milliseconds of processor time for one weld: the bare minimum of kernel operations, the whole builder, and one among many"
rows=$(mktemp -d)
trap 'rm -r "$rows"' EXIT
for bench in "$1"/weld_*_bench; do basename "$bench"; done | # three at once hardly slow each other
    xargs -P 3 -I{} sh -c '"$0/{}" --benchmark_filter="$1" --benchmark_min_time=0.2 --benchmark_format=csv > "$2/{}"' \
        "$1" "$cells" "$rows" 2> /dev/null
cat "$rows"/* | awk -F, '
    split($1, name, /["\/]/) > 2 && $4 > 0 {
        if (!(name[2] in known)) { known[name[2]]; row[++rows] = name[2] }
        time[name[2], name[3]] = name[3] + 0 ? $4 / name[3] : $4
    }
    function minimum_of(kind) { # "fillet updated" needs what a fillet needs
        while (!((kind, "kernel") in time) && sub(/ [^ ]+$/, "", kind)) {}
        return time[kind, "kernel"]
    }
    END {
        columns = split("minimum builder 10 1000 10000", column, " ")
        for (i = 0; i <= rows; ++i) {
            line = sprintf("%-30s", i ? row[i] : "")
            any = !i # some only tell the minimum of others
            for (j = 1; j <= columns; ++j) {
                taken = j == 1 ? minimum_of(row[i]) : time[row[i], column[j]]
                line = line sprintf("%9s", !i ? column[j] : taken ? sprintf("%.2f", taken) : "")
                any = any || (j > 1 && taken)
            }
            if (any) print line
        }
    }'
