// A flared groove, as between round bars, is filled like a fillet: its flanks are the plates, its depth is the throat.
#pragma once
#include "weld/kinds/groove/construction.h"
#include "weld/kinds/groove/record.h"

// Gives each piece new curve pairs, whose top cap lies between the toes and whose bottom cap between the edges: a pair
// for each edge, or one for all from the first piece on that had one, or whose sides have unlike numbers of edges.
// Closed lines start where the first sample of the old pairs lay. Raises 3630029 when the flanks are too small for the
// depth, 3630006 or 3630038 when they are for the toes; the pairs are then as they were.
void FILLWELD_create_groove_fillin_curves(const GWELD_appl_data_s&, KYR::Weld::Groove::Construction&);

struct FILLWELD_fillin_preview {
    std::array<tag_t, 2> legs{}; // new curves of the work part, from the bottom to the toes; 0: there is no room
    Vector3 direction;           // of the joint there
};
// Where the first flank was picked.
FILLWELD_fillin_preview FILLWELD_ask_groove_fillin_preview(const GWELD_appl_data_s&,
                                                           const KYR::Weld::Groove::Construction&);
// How deep the groove would have its face that wide, or as deep as it can get between its flanks. In units of the part.
double FILLWELD_ask_groove_depth_for_width(const GWELD_appl_data_s&, const KYR::Weld::Groove::Construction&,
                                           double width);
