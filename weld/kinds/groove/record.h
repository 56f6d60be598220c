// All that describes one groove weld, between those who define it and those who build or store it. A plain value in
// units of the part; angles in degrees.
#pragma once
#include "weld/base/feature/record.h"
#include "weld/base/geometry/contour.h"
#include "weld/base/terms/formula.h"

enum class GWELD_shape { square_butt, v, bevel, u, j, flared_v, flared_bevel, fill_in_flared_v, fill_in_flared_bevel };
namespace KYR::Weld {
constexpr bool IsOneSided(GWELD_shape s) { // the first plate keeps a straight wall
    using enum GWELD_shape;
    return s == bevel || s == j || s == flared_bevel || s == fill_in_flared_bevel;
}
constexpr bool IsFlared(GWELD_shape s) { return s >= GWELD_shape::flared_v; } // its walls are the plates' own faces
constexpr bool IsFilledIn(GWELD_shape s) { return s >= GWELD_shape::fill_in_flared_v; }
// The finder of connected parts starts from its walls, and from the edges of all others.
constexpr bool IsFoundByFlanks(GWELD_shape s) { return s == GWELD_shape::flared_v || IsFilledIn(s); }
} // namespace KYR::Weld
enum class GWELD_edges { not_prepared, prepared };
enum class GWELD_output { associative, fixed };
enum class GWELD_root_update { automatic, none };
enum class GWELD_extension { tangent, project, reverse_project };
enum class GWELD_method { continuous, skip };
enum class GWELD_geometry { curves, solid, both };
enum class GWELD_preparation { none, entire_edge, weld_limits, complex };
enum class GWELD_taper { from_end_face, from_side_face };

struct GWELD_data_set_s {                  // one of the two plates
    tag_t faces = 0;                       // a collector
    tag_t bottom_edges = 0, top_edges = 0; // sections
    tag_t seed_face = 0;                   // on which the help point lies
    std::vector<tag_t> start_faces, end_faces;
    double help_u = 0, help_v = 0; // 0 to 1 over the seed face
    Point3 help_point;
    Vector3 normal; // there, reversed as the flag says
    bool normal_reversed = false;
};

struct GWELD_section_parms_s {
    GWELD_shape groove_shape = GWELD_shape::v;
    KYR::Weld::Contour contour_shape = KYR::Weld::Contour::none;
    GWELD_edges groove_type = GWELD_edges::not_prepared;
    bool has_root_opening = false, no_second_penetration = true, has_root_penetration = false;
    KYR::Weld::Formula root_opening, root_penetration, contour_height, groove_angle, groove_radius;
    KYR::Weld::Formula penetration_depth; // of a flared groove: how high it is filled
    KYR::Weld::Formula second_penetration_depth;
    // Of butted plates the higher one is chamfered down to the other, this far from square to its top. 0: it is not.
    double chamfer_angle = 0;
    bool shares_opening = false; // the first plate of a one-sided groove gives way for it, too
    // From the construction: the gap that there is, and how far each plate gives way for the one that is wanted.
    double measured_root_opening = 0, root_offset_first = 0, root_offset_second = 0;
};

inline bool KeepsFirstPlate(const GWELD_section_parms_s& s) {
    return KYR::Weld::IsOneSided(s.groove_shape) && !s.shares_opening;
}

struct GWELD_appl_data_s : KYR::Weld::WeldRecord {
    using WeldRecord::WeldRecord;
    int version = 12;
    GWELD_data_set_s first_set, second_set;
    GWELD_section_parms_s section;
    GWELD_output output_type = GWELD_output::associative;
    GWELD_root_update root_update = GWELD_root_update::automatic;
    bool field_weld = false;
    int joint = 0; // the number of its curve in the part, when the weld was made to fill the bevels of that; 0: none
    GWELD_extension top_extension = GWELD_extension::project, bottom_extension = GWELD_extension::project;
    KYR::Weld::Formula start_distance, end_distance, taper_start, taper_end;

    // An intermittent weld: two of the three values are given, the third follows from the length of the path.
    GWELD_method skip_method = GWELD_method::continuous;
    bool is_spacing = false, is_number_of_welds = false, is_segment_length = false;
    KYR::Weld::Formula spacing, number_of_welds{nullptr, "1", 1}, segment_length;
    int sequence_number = 0; // which of its segments this weld is

    GWELD_geometry output_geometry = GWELD_geometry::solid;
    GWELD_preparation prepare_edges = GWELD_preparation::entire_edge;
    // As the user chose it. What is flared or prepared already is not cut, but may become another groove in an edit.
    GWELD_preparation wanted_preparation = GWELD_preparation::entire_edge;
    tag_t latent_body = 0;
    int algorithm_version = 3;
    int number_of_face_sets = 2; // 1: one plate that is bent into a groove
    GWELD_taper taper_method = GWELD_taper::from_end_face;
};
