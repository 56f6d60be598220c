#!/bin/sh
# Welds a stiffened steel panel from the plates to the report, and then widens it. In an empty folder, with seam on the PATH:
#
#     KYWELD_DIR=.../build sh .../app/example/panel/job.sh
#
# KYWELD_DIR and --check 1 switch the sample rules on, which choose the bevels by the thickness of the plates.
set -e
here=$(dirname "$0")
run() {
    script=$1
    shift
    echo
    echo "$script.js $*"
    seam run "$here/../../scripts/$script.js" panel.prt "$@" -o panel.prt --check 1
}

# Two deck plates of 10 mm butt at x = 400. Each bears a flat bar of 8 mm. A bracket props the left bar, and a pipe of 60 mm
# goes through the right plate.
seam new "$here/panel.step" panel.prt > plates.txt
run attribute O2+O3 THICKNESS 10
run attribute O4+O5+O6 THICKNESS 8
run attribute O7 THICKNESS 6

run joints
run bevel panel_5  # between the deck plates
run groove panel_5 # fills the bevels
run fillet 6       # everywhere else
run label '[ID] L=[0.1@Segment Length]'
run symbols
run information brief

echo "The panel grows from 300 to 400 mm."
sed 's/300\./400./g' "$here/panel.step" > wider.step
run replace part wider.step
run information brief
run export joints.xml
