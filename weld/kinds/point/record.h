// All that describes one weld point, datum or measurement point, between those who define it and those who build or
// store it. A plain value in units of the part.
#pragma once
#include "host/geometry/tolerance.h"
#include "weld/base/sheet/face_sets.h"
#include "weld/base/terms/enumerations.h"
#include "weld/base/terms/formula.h"
#include "weld/base/terms/kinds.h"
#include "weld/base/terms/work_place.h"

struct WELDPT_section_points_s {
    tag_t section = 0;            // a section of edges or curves, or a collector of faces
    std::vector<Point3> points{}; // one inside each of its edges, as they lay when the feature was stored
    bool operator==(const WELDPT_section_points_s&) const = default;
};

struct WELDPT_options_s { // which the points of one command share
    // Multiple: one of a row along a guide; Single: at a given point; Mirror, Translate: an image of another point.
    using Method = KYR::WeldJA::WeldPointMethod;
    using Output = KYR::WeldJA::OutputType;
    using SheetType = KYR::WeldJA::WeldPointReferenceSheetType;
    using Location = KYR::WeldJA::WeldPointLocation;
    using Extend = KYR::WeldJA::WeldPointExtendMethod;
    using Spacing = KYR::WeldJA::WeldPointSpacingMethod;
    using SpacingCalc = KYR::WeldJA::WeldSpacingCalcMethod;
    using Display = KYR::WeldJA::WeldCustom;
    using Projection = KYR::WeldJA::WeldProjectionMethod;
    using Side = KYR::WeldJA::WeldCreationDirection;

    int weld_type = KYR::Weld::Kind::resistance_spot;
    Output output_type = Output::Associative;
    Method point_method = Method::Multiple;
    SheetType ref_sheet_type = SheetType::Overlap;
    bool connecting_only_one_part = false; // then it may have another number of face sets than of sheets
    double distance_tolerance = 0;         // 0: that of its part
    Projection projection_method = Projection::None;
    tag_t projection_direction = 0;
    tag_t section_plane = 0;
    SpacingCalc spacing_calc_method = SpacingCalc::Arclength;

    // ---- the body that shows it; with one it is a feature of another class
    Display display_type = Display::SolidNone;
    double radius = 0, height_above = 0, total_height = 0;
    double default_width = 0, default_height = 0; // of the shaft of a measurement's arrow
    Side creation_direction = Side::Default;      // Opposite: the body is turned over
};
struct WELDPT_locator_s { // what datums and measurements have besides
    using Axis = KYR::WeldJA::WeldDatumControlDirection;
    using SizeMethod = KYR::WeldJA::WeldMeasurementSizeMethod;

    Axis datum_major_direction = Axis::Invalid;
    Axis datum_first_ref_direction = Axis::Invalid, datum_second_ref_direction = Axis::Invalid;
    SizeMethod size_method = SizeMethod::Invalid;
    double hole_size = 0, slot_width = 0, slot_length = 0, stud_size = 0;
};

struct WELDPT_appl_data_s : KYR::ApplData, WELDPT_options_s, WELDPT_locator_s {
    WELDPT_appl_data_s() = default;
    explicit WELDPT_appl_data_s(FEATURE_RECORD* f) : frec(f) {}

    FEATURE_RECORD* frec = nullptr;           // null while the feature is being created
    FEATURE_RECORD* ref_sheet_frec = nullptr; // the weld sheet that the points were laid out on; no feature stores it
    WELDPT_face_set_info_s face_set_info;
    // A given point goes into the feature and reads 0 from then on; the source of an image stays.
    tag_t point = 0;

    // ---- the row
    Location location = Location::AlongGuideCurve;
    Extend extend_method = Extend::Boundary;
    Spacing spacing_method = Spacing::Distance;
    int reserved = 0;
    WELDPT_section_points_s first_section, second_section, ref_sheet_faces;
    KYR::Weld::Formula start_distance, end_distance, offset_distance, spacing_distance, number_of_points;
    KYR::Weld::Formula translate_x, translate_y, translate_z; // along the axes of `translate_csys`
    double angle_tolerance = TOLER_ask_angular_tol();
    int sequence_number = 0; // its place in the row; below 0 it lies at `guide_distance` instead
    static constexpr int beyond_the_row = -3;
    double guide_distance = 0;

    tag_t csys = 0; // its own; made by the first build when none is given
    tag_t mirror_plane = 0, translate_csys = 0;
    int base_value = 0;

    bool IsImage() const { return point_method == Method::Mirror || point_method == Method::Translate; }
};
