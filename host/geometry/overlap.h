// Sheets where faces lie on each other: the region in which two to four sets of faces can be welded.
#pragma once
#include "host/kernel/entity.h"

enum JA_WELD_point_reference_sheet_type {
    reference_overlap = 0, // the faces of the first set, as far as all others cover them
    reference_top = 1,     // the faces of the first set, whole
    reference_none = 2
};
// New sheets on the first set that is not empty, oriented as its faces, one for each connected region; in the order of
// those faces. Faces farther apart than `gap` (metres) do not cover each other.
BV_list WELDSHEET_create_overlap_sheets(JA_WELD_point_reference_sheet_type, double gap,
                                        std::span<const BV_list> face_sets, double tol = 2.5e-6);
// The same for what `covers` leave of the faces.
BV_list WELDSHEET_create_uncovered_sheets(double gap, const BV_list& faces, const BV_list& covers, double tol = 2.5e-6);
