#!/bin/bash
# ten_thousand.sh FOLDER: makes 10,000 fillets with the program that was built in the folder, and prints whether the last
# took longer than the first, and what they hold in memory and in their file.
set -e
seam=$(realpath "$1")/seam
bench=$(realpath "$(dirname "$0")")
work=$(mktemp -d)
trap 'rm -r "$work"' EXIT
cd "$work"
echo "Weld_IdNumUpperRange = 99999" > site.txt
"$seam" new "$bench/../app/example/tee.step" tee.prt > /dev/null
mkfifo thousands
stdbuf -oL "$seam" run "$bench/ten_thousand.js" 10000 --defaults site.txt > thousands &
while read -r made; do
    echo "$made" $(awk '{ print $14 + $15, $24 }' /proc/$!/stat) # its ticks of processor time, and pages of memory
done < thousands > taken
wait $!
TIMEFORMAT=%U
shown=$({ time "$seam" show yard.prt > /dev/null; } 2>&1)
awk -v ticks="$(getconf CLK_TCK)" -v page="$(getconf PAGESIZE)" -v file="$(stat -c %s yard.prt)" -v shown="$shown" '
    { time[$1] = $2 / ticks; memory[$1] = $3 * page }
    END {
        first = time[1000] - time[0]
        last = time[10000] - time[9000]
        printf "10,000 fillets by a script: %.1f ms each at first, %.1f at last, %.2f times as long\n",
            first, last, last / first
        printf "Each holds %.0f kB of memory and %.1f kB of the file, ", (memory[10000] - memory[1000]) / 9e6, file / 1e7
        printf "which seam show lists in %.1f s\n", shown
    }' taken
