#!/bin/sh
# Joins a sheet-metal floor, checks it, hands it on, and then takes a changed part in. In an empty folder, with seam on the PATH:
#
#     ln -s .../app app && sh app/example/floor/job.sh
#
# The sample defaults look for the advisor's tables under "app". A fresh assembly, received.prt, imports the spots.
set -e
here=app/example/floor
run() {
    script=$1 part=$2
    shift 2
    echo
    echo "$script.js $part.prt $*"
    seam run "app/scripts/$script.js" "$part.prt" "$@" -o "$part.prt" --defaults app/example/advisor/defaults.txt --yes
}

# The pan is rolled, with its crown at z = 0. On each side a hat section lies on it, with a doubler under half of its outer
# flange and a bracket on its top.
seam new $here/floor.step floor.prt > sheets.txt
for sheet in pan hat_left hat_right doubler_left doubler_right bracket_left bracket_right; do
    run attribute $sheet part MATERIAL MILD # for the advisor
    case $sheet in bracket*) thickness=2 ;; *) thickness=1 ;; esac
    run attribute $sheet part THICKNESS $thickness
done > /dev/null

run spots floor 52
run delete floor SPW1 SPW2                              # no gun gets under the brackets, which are plugged
run plug floor C5/O2/F.7 C3/O2/F.15 2                   # the left one
run bead floor C3/O2/F.1 C2/O2/F.7 'C3/O2/E(F.1|F.2)' 4 # it damps the pan, under the left hat
run mirror floor 0,0,0 0,1,0
run datum floor C2/O2/F.7
run measure floor C2/O2/F.7 'C2/O2/E(F.2|F.7)' 80

# Of two more spots that somebody has planned, one lies 10 mm from its neighbour, and one 4 mm from an edge.
run import floor $here/plan.csv
run reconnect floor
run advisor floor checks.xml
run delete floor SPW31 SPW32

run export floor spots.csv spots
seam run app/scripts/assemble.js received pan hat_left doubler_left bracket_left hat_right doubler_right bracket_right
run import received spots.csv

# The new left hat section is thicker, and 40 mm shorter.
run replace floor C3 $here/short_hat.step 1.5
run reconnect floor
run advisor floor checks.xml
