// All that a user or a script has chosen in one run of the weld point command. A plain value in units of the work part:
// the builder owns one, and dialogs work on it through the functions of this folder.
#pragma once
#include "weld/base/characteristics/definitions.h"
#include "weld/kinds/point/record.h"

struct OCF_data;

struct WELDUI_SPOT_point_s : WELDPT_locator_s { // one weld point to be made, or made again
    using Record = WELDPT_appl_data_s;
    enum class Status { off_guide = -2, along_guide = -1, calculated = 0 };
    enum class Source { given, none, broken }; // none: a fixed image, which has let go of it

    Point3 point{}, projected{};
    Matrix3 csys{};
    bool default_csys = true;
    KYR::OM::Ref<FEATURE_RECORD> feature{};            // that is being edited
    std::optional<KYR::Weld::Characteristics> charx{}; // nothing: those that its feature has

    // ---- in a row
    int sequence_number = 0; // of the calculated place that it comes from
    Status status = Status::calculated;
    double guide_distance = 0; // when it was moved along the guide

    // ---- made from another point
    tag_t source = 0; // as the assembly shows it
    Source source_status = Source::given;
    std::optional<Record::Output> source_output_type{}; // as it is stored; nothing for a new one

    KYR::Weld::Characteristics AskCharacteristics() const;
    void SetAxes(const Matrix3& axes) {
        csys = axes;
        default_csys = default_csys && MTX3_is_identity(axes, 1e-9);
    }
};

struct WELDUI_SPOT_refsheet_set_s { // one reference sheet, and the row of points on it
    using Record = WELDPT_appl_data_s;
    using Measure = KYR::WeldJA::WeldParasetLocation;

    tag_list faces{};
    tag_t first_section = 0, second_section = 0;
    tag_t path = 0; // the guide, a section too
    Record::Location location = Record::Location::AlongGuideCurve;
    Record::Extend extend_method = Record::Extend::None;
    Record::Spacing spacing_method = Record::Spacing::Distance;
    std::string offset_distance{}, start_distance{}, end_distance{}, spacing_or_number{}; // formulas
    Measure start_distance_location = Measure::Length, end_distance_location = Measure::Length;
    std::vector<Point3> calculated{}; // the places along the guide, when they were last asked for
    std::vector<WELDUI_SPOT_point_s> points{};

    tag_list LivingFaces() const; // the sheet of fixed points goes with their commit
};

struct WELDUI_SPOT_mirror_translate_s { // also for weld points made from plain points
    tag_t mirror_plane = 0, translate_csys = 0;
    std::string x_distance = "0.0", y_distance = "0.0", z_distance = "0.0"; // formulas
    std::vector<WELDUI_SPOT_point_s> points{};
};

struct WELDUI_SPOT_ui_data_s : WELDPT_options_s {
    using Record = WELDPT_appl_data_s;
    using Feature = KYR::OM::Ref<FEATURE_RECORD>;
    enum class EditMode { creating = 0, editing = 1, broken_links = 3 };

    WELDUI_SPOT_ui_data_s() { output_type = Output::Fixed; }

    int number_connected_panels = 2; // of weld points made from plain points
    bool mirror_by_type = true;      // an image is of the kind of its source, and looks like it
    PART_scale scale{1e-3, 1e3};     // of the work part
    double angle_tol = TOLER_ask_angular_tol();

    // ---- sheets
    struct FaceSet { // a WELDPT_face_set_s that stays safe while the part changes
        tag_list faces{}, curves{};
        std::vector<Feature> links{};
    };
    std::vector<FaceSet> face_sets{};
    KYR::WeldJA::WeldSelectionType selection_type = KYR::WeldJA::WeldSelectionType::Surface;
    bool validate_face_sets = true;
    bool sheet_lost = false; // an edited point misses one, and the user has picked none since
    Feature ref_sheet_feature{};

    // ---- points
    std::vector<WELDUI_SPOT_refsheet_set_s> refsheet_sets{};
    WELDUI_SPOT_mirror_translate_s mirror_translate{};
    int current_ref_sheet = 0, current_point = 0;     // the points count on from sheet to sheet
    std::optional<WELDUI_SPOT_point_s> placeholder{}; // holds the values of the current point until there are sheets
    Record::Location location = Record::Location::AlongGuideEdge;
    Record::Extend extend_method = Record::Extend::None;
    const OCF_data* guide_curve = nullptr; // an offset that the dialog has ready
    bool calculation_suppressed = false;
    Vector3 project_direction{}; // in place of an object

    // ---- looks
    bool csys_work_part_state = false, csys_assembly_state = false;
    bool show_through_work_part_state = false, show_through_assembly_state = false;

    // ---- an edit
    EditMode edit_mode = EditMode::creating;
    Feature edit_fset{};
    Feature edit_point{};               // null: the whole set
    std::vector<Feature> edit_points{}; // that the commit makes again, or deletes; in feature order

    std::vector<Feature> committed_sets{}; // by the last commit
    // What the command has made to work on: links, sheets and sections. It goes with the command unless a weld uses it.
    tag_list scaffolding{};

    WELDPT_face_set_info_s FaceSets() const;
    WELDUI_SPOT_refsheet_set_s* CurrentSet(); // these two are null when the index names none
    WELDUI_SPOT_point_s* CurrentPoint();
    WELDUI_SPOT_point_s* PointAt(int index);
    std::vector<WELDUI_SPOT_point_s*> Points(); // of the present method, in their order
    tag_t Scaffold(tag_t made);
};

// ---- modes --------------------------------------------------------------------------------------------------------

bool WELDUI_SPOT_is_edit(const WELDUI_SPOT_ui_data_s&);
bool WELDUI_SPOT_is_edit_one_weldpt(const WELDUI_SPOT_ui_data_s&);
bool WELDUI_SPOT_is_edit_weldfset(const WELDUI_SPOT_ui_data_s&);
bool WELDUI_SPOT_is_edit_one_failure_weldpt(const WELDUI_SPOT_ui_data_s&); // one that could not be built
bool WELDUI_SPOT_is_fixed_single_none(const WELDUI_SPOT_ui_data_s&);
bool WELDUI_SPOT_is_from_points(const WELDUI_SPOT_ui_data_s&);
bool WELDUI_SPOT_is_mirror_or_translate(const WELDUI_SPOT_ui_data_s&);
bool WELDUI_SPOT_is_multiple_or_single(const WELDUI_SPOT_ui_data_s&);
bool WELDUI_SPOT_is_logical_equal(bool, bool);

// ---- lists of points ----------------------------------------------------------------------------------------------

struct WELDUI_SPOT_place {
    int set = -1, point = -1;
    bool operator==(const WELDUI_SPOT_place&) const = default;
};
WELDUI_SPOT_place WELDUI_SPOT_get_ui_refsheet_index(const WELDUI_SPOT_ui_data_s&, int index);
// All four do nothing for an index that names no point.
void WELDUI_SPOT_delete_ui_point_data(WELDUI_SPOT_ui_data_s&, int set, int point);
void WELDUI_SPOT_delete_ui_mirror_translate_point_data(WELDUI_SPOT_mirror_translate_s&, int point);
void WELDUI_SPOT_set_charx_to_nth_point(WELDUI_SPOT_ui_data_s&, int index, KYR::Weld::Characteristics);
void WELDUI_SPOT_remove_point(WELDUI_SPOT_ui_data_s&, int index); // its feature goes with the commit
KYR::Weld::Characteristics WELDUI_SPOT_get_weld_charx_by_index(WELDUI_SPOT_ui_data_s&, int index);

void WELDUI_SPOT_init_ui_data(WELDUI_SPOT_ui_data_s&); // with the units and the tolerance of the work part
void WELDUI_SPOT_init_ui_mirror_translate_data(WELDUI_SPOT_mirror_translate_s&);
void WELDUI_SPOT_malloc_ui_point_data(WELDUI_SPOT_refsheet_set_s&, int count);   // new points in place of its own
void WELDUI_SPOT_resize_point_charx(WELDUI_SPOT_ui_data_s&, int count);          // later points lose theirs
void WELDUI_SPOT_free_ui_mirror_translate_data(WELDUI_SPOT_mirror_translate_s&); // unless it has no points
void WELDUI_SPOT_free_ui_refsheet_data(WELDUI_SPOT_ui_data_s&);
void WELDUI_SPOT_free_ui_point_data(WELDUI_SPOT_refsheet_set_s&);
void WELDUI_SPOT_free_ui_section_data(WELDUI_SPOT_refsheet_set_s&); // sections, guide and points

// Deletes the features of the scaffolding that no choice names any more; or all of it, when the command ends. What a
// weld uses stays.
void WELDUI_SPOT_drop_stale_scaffolding(WELDUI_SPOT_ui_data_s&);
void WELDUI_SPOT_free_ui_data(WELDUI_SPOT_ui_data_s&);

namespace KYR::Weld::PointCommand { // as the sources of this folder call them
using Data = WELDUI_SPOT_ui_data_s;
using Row = WELDUI_SPOT_refsheet_set_s;
using Spot = WELDUI_SPOT_point_s;
using Record = WELDPT_appl_data_s;
} // namespace KYR::Weld::PointCommand
