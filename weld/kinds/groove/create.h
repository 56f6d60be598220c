// From the record of a groove weld to its geometry: the body, the grooves in the plates, and what dialogs show before.
#pragma once
#include "host/feature/record.h"
#include "weld/kinds/groove/record.h"
#include <optional>

// The weld's body, a kernel body that belongs to the caller. While the record's feature is being built, it gets its
// centre line and its sizes as attributes, and the cutters for its plates. The record gets what was measured.
KYR::BodyResult GWELD_create_feature_body(GWELD_appl_data_s&);
// Cuts the plates with those cutters, and uses them up: without any it does nothing. 3630057 for what is no groove
// weld, 3630090 when a plate cannot be cut.
int GWELD_apply_feature(FEATURE_RECORD*);

// The help points and normals from their places on the seed faces, in the space of the weld's part.
void GWELD_evaluate_help_points(GWELD_appl_data_s&);
void GWELD_set_help_point(GWELD_data_set_s&, const Point3&); // the nearest place of its faces, if it has any

struct GWELD_preview_data_s { // the curves are new and lie in the work part
    double path_length = 0;
    bool closed = false;
    std::vector<tag_t> curves;           // along the first plate, in order
    std::array<tag_t, 2> flank_curves{}; // of a flared groove, from the bottom to the toes
    Vector3 plane_vector;                // square to these
    // Where the gap is narrowest.
    std::array<Point3, 2> point;
    std::array<Vector3, 2> normal, tangent;
};
// Of the plates as they were before the record's feature cut them. After a code the preview is empty and nothing was
// made.
int GWELD_ask_preview_info(GWELD_appl_data_s&, GWELD_preview_data_s&);
// By their plates, so that the weld only has to fill what is open.
bool GWELD_are_edges_bevelled(GWELD_appl_data_s, bool down_to_root = false);
struct GWELD_bevels {                             // that plates were modelled with
    GWELD_shape shape = GWELD_shape::square_butt; // that fills them: V or bevel; square: they have none
    double angle = 0;                             // of that groove, in DEGREES
    bool on_first = false;                        // a bevel groove wants its bevelled plate second
};
GWELD_bevels GWELD_ask_bevels(GWELD_appl_data_s);
// The back of either plate at its edge, such as the inside of a beam's flange; none where a groove weld of the part
// lies.
std::array<std::vector<tag_t>, 2> GWELD_ask_backs(GWELD_appl_data_s);
double GWELD_ask_deepest(GWELD_appl_data_s); // that its plates take, up to the depth it has; 0: none
void GWELD_check_preview(GWELD_appl_data_s); // looks once more, and raises why there is none

// The outline of the weld as new curves, down the first wall and back over the top; none for flared shapes. The points
// lie on the edges of the plates. Of prepared plates the root opening that they leave is written into the section.
std::vector<tag_t> GWELD_create_closed_section_shape(const Point3& first, const Point3& second, const Vector3& along,
                                                     const Vector3& up, GWELD_section_parms_s&, const PART_scale&);
std::vector<tag_t> GWELD_create_closed_flared_section_shape(tag_t first_flank, tag_t second_flank, const Vector3& along,
                                                            const Vector3& up, GWELD_section_parms_s&,
                                                            const PART_scale&);

namespace KYR::Weld::Groove {
class Joint;
// Of the place that the weld has now, for when its faces change.
void KeepOwnPlaces(const GWELD_appl_data_s&, const Joint&);
// Raises where more can be said than a failed build does: how deep the groove may be, or how to pick a T-joint.
void RaiseWithAdvice(int code, GWELD_appl_data_s);
// Raises where the plates are prepared for another groove, in whose walls this one would lie, or between them in the
// air.
void CheckBevels(GWELD_appl_data_s);
} // namespace KYR::Weld::Groove
