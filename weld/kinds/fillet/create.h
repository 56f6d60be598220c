// From the record of a fillet weld to its geometry.
#pragma once
#include "host/feature/notes.h"
#include "weld/kinds/fillet/record.h"

// The weld's body, a kernel body that belongs to the caller; an error leaves nothing behind. A feature that keeps its
// body gets the one that it has. The sizes of the weld become attributes of the feature. In the record the picked
// points are refreshed, and the limits that follow from points or from an intermittent weld.
KYR::BodyResult FILLWELD_create_fillet_weld_body(FILLWELD_appl_data_s&);
// A face that it picked in a component, without a link that would hold a copy, is gone. It cannot be built then, and
// keeps the body that it had until it gets another plate.
bool FILLWELD_has_lost_plate(const FILLWELD_appl_data_s&);

// That its plates also meet elsewhere, where no other weld lies. None: all those lines are very short.
std::optional<FREC_diagnostic> FILLWELD_note_of_other_lines(const FILLWELD_appl_data_s&, double path_length,
                                                            std::span<const KYR::Weld::Fillet::OtherLine> others,
                                                            std::span<const KYR::Weld::Fillet::OtherLine> bare);

// That its plates are too narrow, with the longest legs that fit. Empty: none do.
std::string FILLWELD_ask_refusal(FILLWELD_appl_data_s);
// The line along which the plates meet, from the start of the weld to its end, and the outline of the weld where the
// first plate was picked. The curves are new and lie in the work part.
struct FILLWELD_path_result_s {
    double path_length = 0;
    bool closed = false;
    std::vector<tag_t> curves;
    std::array<tag_t, 2> section_legs{}; // from the root to the toes; 0 when there is no room for them
    Vector3 section_direction;           // of the path there
};
struct FILLWELD_path {
    int code = 0; // else nothing was found and nothing was made
    FILLWELD_path_result_s result;
};
// Legs that follow from a throat are written into the record.
FILLWELD_path FILLWELD_create_fillet_weld_under_mark(FILLWELD_appl_data_s&);
// With which it can be built: those asked for, or the longest that fit. None: no fillet has room.
std::vector<double> FILLWELD_ask_fitting_legs(FILLWELD_appl_data_s);
// Looks once more, and raises why there is none. `code`: what was answered the first time.
[[noreturn]] void FILLWELD_refuse_path(FILLWELD_appl_data_s, int code);
// The root line, as far as a finished weld follows it; without an outline. No curves for what is no fillet weld or has
// no body.
FILLWELD_path FILLWELD_ask_intersection_curves_from_feature(tag_t feature);
