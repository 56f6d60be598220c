#!/bin/sh
# Reads the tree, and names each include that goes up a floor or a layer, each ring of folders in weld/, each code that
# has two lines in the tables of faults or is no 3630xxx though it is new, each bare code in weld/ and its tests, each kind
# of weld that shared code knows by its name, whoever asks for the work part or changes it by himself, and each length whose
# units are those of the work part: only the names in weld/entry are called by others with such lengths.
cd "${1:-$(dirname "$0")/..}" || exit 2

# Lowest first. Scripts reach every layer, so the files that describe one to them (_ja.cpp) may include host/jam,
# and any file may name an enumeration for them (host/jam/types.h).
order="host/system host/math host/om host/kernel host/part host/ui host/jam host/geometry host/annotation host/feature
       host/builder host/pdm host/weld weld/base weld/kinds weld/tools weld/entry"
# The numbers of errors that are older than the rule.
older="65|210|630009|630018|630041|641059|641097|670054|670055|670060|670077|670079|670108|670178|670227|670333\
|670458|670494|670710|670991|671055|671119|671164|671385|671611|671622|671664|671673|671681|671793|672184\
|672262|674028|674037|674252|674289|674389|674912|674991|690007|690009|690025|690034|720220|720261|875005\
|875007|875009|875010|875011|875023|875028|875030|875031|875032|875164|875233|875253|875287|875288|940110\
|1005322|1750007|1915001|3065014|3065041|3065082|3065084|3065107|3065109|3065114|3065115|3065120|3065121\
|3065122|3065123|3065124|3190020|3655004|3802722|3885010"
# The host works in the part of what is at hand. These files of base and kinds change it themselves: they do something for
# objects of several parts or for the shown assembly, or make a part.
change_work_part="base/commit/container base/commit/design_creation base/feature/connected_parts base/feature/search
    base/plates/solid_faces base/terms/design_mode kinds/autopoint/builder kinds/autopoint/marks kinds/bead/builder
    kinds/bead/carry kinds/datum/reference_builder kinds/derived/conversion kinds/derived/transform_body
    kinds/edgeprep/bevelled kinds/edgeprep/builder kinds/edgeprep/values_builder kinds/fill/carry kinds/fillet/carry kinds/groove/carry
    kinds/joint/builder kinds/mark/conversion"
includes=$(grep -roE '^#include "(host|weld)/[^"]*' host weld | sed 's/:#include "/ /')

complaints=$(
    echo "$includes" | awk -v order="$order" '
        function layer(path, names) { split(path, names, "/"); return names[1] "/" names[2] }
        BEGIN { for (n = split(order, layers); n; --n) height[layers[n]] = n }
        !height[layer($1)] { print $1 " lies on no floor"; next }
        $2 == "host/jam/types.h" { next }
        height[layer($2)] > height[layer($1)] && !($1 ~ /_ja.cpp$/ && layer($2) == "host/jam") { print $1 " includes " $2 }
    '
    echo "$includes" | sed -nE 's|^(weld/[^/]*/[^/]*)/.* (weld/[^/]*/[^/]*)/.*|\1 \2|p' | tsort 2>&1 > /dev/null |
        awk '/loop/ && rings++ { exit } 1' # one wrong include makes many rings: the first will do
    grep -rhoE '^FAULT\([0-9]+' --include=faults.h host weld | sort | uniq -d | sed 's/$/ has two lines/'
    grep -rnE '^FAULT\(' --include=faults.h weld | grep -vE 'FAULT\((3630[0-9]{3}|'"$older"'),' | sed 's/$/ is not 3630xxx/'
    grep -rnE '\bKind::[a-z]|using namespace .*\bKind;' weld/base weld/tools | grep -vE '^weld/base/terms/|^[^:]*:[0-9]*: *//|Kind::(none|count)\b' |
        sed 's/^/names a kind: /'
    grep -rnE '\bCONTEXT_ask_(work_|in_context)' weld | grep -v '^weld/base/terms/work_place.cpp:' |
        sed 's/^/asks for the work part, not work_place.h or the object: /'
    grep -rnE '\b(InPartOf [a-z]+\(|WorkInPartOf\(|CONTEXT_set_work_)' weld/base weld/kinds --include=*.cpp |
        grep -vE "$(printf '^weld/%s.cpp:\n' $change_work_part)" | sed 's/^/changes the work part: /'
    grep -rnwE 'pxsfac|TOLER_ask_distance_tol|OPTCRV_convert_mm_to_part_units' weld --exclude-dir=entry |
        sed 's/^/takes units from the work part, not by scale_of(): /'
    grep -rnE '^[^/"]*(ERROR_raise\([0-9]|\b363[0-9]{4}\b)' weld --exclude=faults.h | sed 's/^/a bare code: /'
    grep -rnE '^[^/"]*\b363[0-9]{4}\b' tests/weld --include=*.cpp 2> /dev/null | sed 's/^/a bare code: /'
)
[ -z "$complaints" ] || { echo "$complaints"; exit 1; }
