// The errors of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// Ties a number, a name and a sentence together for each error of an import. The steps that read,
// check and build refer to the names, as in Fault::ids_repeated, and hand the number on as the
// code of an ImportError, whose text starts from the decoded code. The faults of datum and
// jointmark rows have numbers from 3630190 on, so a new entry belongs where its number fits, not
// beside the fault it resembles.
FAULT(3065041, group_id_too_high, "A group identifier lies above the range of the preferences")
FAULT(3065082, group_id_too_low, "A group identifier lies below the range of the preferences")
FAULT(3065107, row_without_position, "The file gives no position in the columns X_Pos, Y_Pos and Z_Pos")
FAULT(3065114, ids_repeated, "The file has identifiers more than once")
FAULT(3065115, ids_in_part, "The part has identifiers of the file already")
FAULT(3065120, row_without_parts, "A weld of the file names no connected part; its row needs one in the column Connected Part 1")
FAULT(3065121, import_given_up, "The import was given up: an object has no usable coordinate system")
FAULT(3065122, row_of_unknown_type, "A row of the file has no type that can be imported")
FAULT(3065123, families_mixed, "Welds, datums and measurements each need a file of their own")
FAULT(3065124, symbol_not_found, "No file in the folder of jointmark symbols has the symbol of a row")
FAULT(3630190, datum_row_without_axis, "A datum of the file has no axis direction")
FAULT(3630191, datum_row_without_normal, "A datum of the file is to use its plane normal, and has none")
FAULT(3630192, datum_row_of_unknown_type, "The custom type of a datum must be 0 to 7")
FAULT(3630193, datum_type_not_offered, "The customer defaults do not offer the custom type of a datum")
FAULT(3630204, jointmark_row_incomplete, "A jointmark of the file lacks its time stamp, rotation angle or Z direction")
