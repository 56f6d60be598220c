// All that describes one fillet weld, between those who define it and those who build or store it. A plain value in
// units of the part.
#pragma once
#include "host/jam/types.h"
#include "weld/base/feature/record.h"
#include "weld/base/geometry/contour.h"
#include "weld/base/geometry/seeds.h"
#include "weld/base/terms/formula.h"
#include <optional>

inline constexpr int FILLWELD_parm_type = 12; // among all features with generic items

enum class FILLWELD_standard { ansi = 1, iso, din, jis, eskd, gb };
namespace KYR::Weld {
// ANSI and JIS give a weld two legs and no throat, all others one value. Only ISO and DIN speak of one.
constexpr bool HasTwoLegs(FILLWELD_standard s) { return s == FILLWELD_standard::ansi || s == FILLWELD_standard::jis; }
constexpr bool NamesOneValue(FILLWELD_standard s) { return s == FILLWELD_standard::iso || s == FILLWELD_standard::din; }
} // namespace KYR::Weld
enum class FILLWELD_joint { tee, lap, corner };
enum class FILLWELD_extension { automatic, by_value }; // of the edges to extend
enum class FILLWELD_construction { standard, roll_around };
enum class FILLWELD_FillFaceHoles_e { none, face_set1, face_set2, both };
constexpr bool FILLWELD_fills_holes(FILLWELD_FillFaceHoles_e fill, int side) { // of the plate 0 or 1
    using enum FILLWELD_FillFaceHoles_e;
    return fill == both || fill == (side ? face_set2 : face_set1);
}

struct FILLWELD_face_set_s {                 // one of the two plates
    tag_t collector = 0;                     // its faces
    tag_t section = 0;                       // its edges that are extended towards the other plate; 0: none
    tag_t seed_face = 0;                     // the face that was picked,
    std::array<double, 2> seed_parameters{}; // where on its surface,
    Point3 seed_point;                       // and the place itself
    int leg_option = 0;
    KYR::Weld::Formula leg;      // of the first plate the throat, when that sizes the weld
    bool direction_flag = false; // the weld lies behind the faces
};

namespace KYR::Weld::Fillet {
struct OtherLine { // in which the plates of a weld meet beside its own
    double length = 0;
    std::array<Point3, 4> places{}; // on its longest edge, and along it
};
struct Stretch { // of a line, by lengths from its start
    double from, to;
    double length() const { return to - from; }
};
enum class WhichEnd { start, end }; // of a weld
struct BayEnds {                    // at which a solid stands; these are the first of those that bound the bay
    bool start = false, end = false;
};
struct Place {     // a stretch where the plates meet and a weld has room
    Point3 middle; // on the root
    double length = 0;
};
} // namespace KYR::Weld::Fillet
JA_STRUCT(KYR::Weld::Fillet::Place, "QVOpen.Weld.FilletBuilder.Place", JA_FIELD("Point", middle),
          JA_FIELD("Length", length))

struct FILLWELD_appl_data_s : KYR::Weld::WeldRecord {
    using WeldRecord::WeldRecord;
    explicit FILLWELD_appl_data_s(KYR::FEATURE_RECORD* f) { frec = f; }

    int parm_type = FILLWELD_parm_type;
    bool throat_toggle = false; // sized by the throat, not by two legs
    FILLWELD_standard weld_standard = FILLWELD_standard::ansi;
    FILLWELD_face_set_s face_set1, face_set2;

    // Kept free at either end: a distance along the path, or up to a point of it.
    KYR::Weld::Formula start, end;
    tag_t start_path_ref = 0, end_path_ref = 0;
    bool direct_toggle =
        false; // on a closed path: the weld runs from `end` before the closing point to `start` behind it
    bool start_vector_flag = true; // false: the path runs the other way

    KYR::Weld::Contour contour_type = KYR::Weld::Contour::none;
    KYR::Weld::Formula contour; // height
    FILLWELD_joint fillet_type = FILLWELD_joint::tee;
    int reserved_flag = 0;

    // An intermittent weld: two of the three values are given, the third follows from the length of the path.
    bool skip_weld = false, field_weld = false;
    bool spacing_given = false, number_given = false, length_given = false;
    KYR::Weld::Formula spacing, number{nullptr, "1", 1}, length;
    int segment_index = 0; // which of its segments this weld is

    FILLWELD_extension extension_method = FILLWELD_extension::automatic;
    KYR::Weld::Formula extension;
    int algorithm_version = 19;
    FILLWELD_construction construction_method = FILLWELD_construction::standard;
    bool associative = true; // false: the body stays as it is when the plates change
    bool add_cosmetic_end = false;
    double face_fill_gap = 0;      // the widest gap between the plates that is closed
    double stored_path_length = 0; // of the last build
    int patch_option = 3;
    bool only_where_open = false; // what other fillets fill of the joint stays as it is
    // As they were when the weld was defined: a collector of the further plates and groove welds at which its path
    // ends, what these left of its line, and the stretches of that which other welds fill.
    tag_t ends_at = 0;
    KYR::Weld::Fillet::Stretch bay{0, 0};
    KYR::Weld::Fillet::BayEnds bay_ends;
    std::vector<KYR::Weld::Fillet::Stretch> filled;
    const KYR::FEATURE_RECORD* edited = nullptr; // while nothing is stored: the set that will become as this says
    FILLWELD_FillFaceHoles_e fill_face_holes = FILLWELD_FillFaceHoles_e::none;
};

// The picked points follow their faces. Without a face of its own the second plate has the point of the first.
void FILLWELD_update_seed_points(FILLWELD_appl_data_s&);
