// What is known about a weld and the plates that it joins: for each plate the faces that were found, and how sure that
// is. The advisor's checks and the finder's tree both start from these. Plain values.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"
#include "weld/base/plates/faults.h"
#include <string>
#include <vector>

enum class WELD_ADV_status { established, warning, error };
namespace WELD_ADV_code { // why something is not established
enum : int {
    no_title = Fault::no_part_title,        // the weld counts a connected part and does not say which
    no_part_number = Fault::no_part_number, // of the part, or in the title on the weld
    other_part = Fault::other_part_named,   // than the weld names
    too_far = Fault::face_too_far,          // for the finding-face tolerance
    no_face = Fault::no_connected_faces,
    on_slope = Fault::on_slope,       // of a bend
    no_parts = Fault::names_no_parts, // of a weld that names none
    own_promotion = Fault::own_promotion,
};
}

struct WELD_ADV_OBJECT_s { // a weld or a face
    tag_t tag = 0;         // as the displayed assembly shows it; 0: no face was found
    WELD_ADV_status status = WELD_ADV_status::established;
    int code = 0;
    tag_t context = 0;            // of a weld: what it was picked by
    bool removed = false;         // from the result, by the user
    std::string found_title{};    // the number of the part that the face lies in,
    std::string expected_title{}; // and the one that the weld names; each empty when nobody asked
};
struct WELD_ADV_FACE_s {
    WELD_ADV_OBJECT_s object;
};
using WELD_ADV_face_set = std::vector<WELD_ADV_FACE_s>; // of one plate; never empty: without a face it holds a tag 0

struct WELD_ADV_POINT_s {     // a weld of any kind; places are those in the displayed assembly
    WELD_ADV_OBJECT_s object; // of a point mark its feature, of other welds what was handed in
    std::string id;
    int feature_type = 0; // its kind; that of its weld set when it has one
    Point3 position;      // where its faces are searched from
    Point3 centre;
    tag_t weld_object = 0; // the weld set, group or master that it belongs to; 0: none
    tag_t feature = 0;
    std::vector<WELD_ADV_face_set> face_sets;
    std::vector<Point3> projection_points; // for each face set: where it is nearest to the centre
    bool reference_sheet_none = false;
    bool retained = false; // its own faces were of no use, so the plates were sought by their numbers
};
