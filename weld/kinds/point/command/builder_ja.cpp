// The weld point builder as scripts see it.
#include "host/geometry/given.h"
#include "host/jam/describe.h"
#include "host/part/occurrence.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/command/attributes.h"
#include "weld/kinds/point/command/builder.h"
#include "weld/kinds/point/command/guides.h"
#include "weld/kinds/point/command/points.h"
#include "weld/kinds/point/command/sheets.h"
#include "weld/kinds/point/command/sources.h"
// Maps what a script can get, set and call onto the data of the weld point builder. Small
// templates each name one field and the place that holds it: the command, the current row, a point
// of it, or the images; the tables at the end pair these with script names. Plain values are
// written straight to the data, while changes that other data has to follow run inside Step and
// can be rolled back. Row and point properties act on whatever is current, so a script has to
// choose the reference sheet and the point before it sets them.
#define JA_PREFIX WELD_POINT_BUILDER
CLASS(KYR::Weld::WeldPointBuilder, "QVOpen.Builder", 0xA60B8A20, tag)

namespace {
using namespace KYR::WeldJA;
using namespace KYR::Weld::PointCommand;
using Images = WELDUI_SPOT_mirror_translate_s;

// ---- where the properties are kept --------------------------------------------------------------------------------

template <auto M> using ValueOf = typename KYR::OM::member_of<M>::type;

// For values of the whole command. The field is a template argument, so get and set are ordinary
// functions that a table line can name without code of its own. No step is opened: the write
// touches this one field and nothing has to follow it.
template <auto M> struct Choice {
    static ValueOf<M> get(B& b) { return b.GetUiData().*M; }
    static void set(B& b, ValueOf<M> v) { b.GetUiData().*M = v; }
};
// Where there is no such row or point, nothing is written, and one that is new answers.
template <auto M, class Holder, Holder* (*find)(Data&)> struct Held {
    static ValueOf<M> get(B& b) {
        const Holder* holder = find(b.GetUiData());
        return holder ? holder->*M : Holder{}.*M;
    }
    static void set(B& b, ValueOf<M> v) {
        if (Holder* holder = find(b.GetUiData())) holder->*M = v;
    }
};
Row* current_row(Data& d) { return d.CurrentSet(); }
// With the other methods there are no rows to hold a point, so this is null and sizes and
// directions are neither read from a point nor written to one.
Spot* current_in_row(Data& d) { return WELDUI_SPOT_is_multiple_or_single(d) ? d.CurrentPoint() : nullptr; }
// Sequence number and guide distance go through the first point of the current row. The other
// points of the row are not touched here, and a row that has no points yet takes no value.
Spot* first_in_row(Data& d) {
    return d.CurrentSet() && !d.CurrentSet()->points.empty() ? &d.CurrentSet()->points[0] : nullptr;
}
template <auto M> using OfRow = Held<M, Row, current_row>;
template <auto M> using OfPoint = Held<M, Spot, current_in_row>;
template <auto M> using OfFirstPoint = Held<M, Spot, first_in_row>;

// The write and FollowSources share one step. If following the sources raises, for instance
// because of the new plane, the old value comes back with everything else.
template <auto M> struct OfImages {
    static ValueOf<M> get(B& b) { return b.GetUiData().mirror_translate.*M; }
    static void set(B& b, ValueOf<M> v) {
        // Checked at compile time, so the distances, which are not tags, never reach these calls.
        // An object picked through the occurrence that UseAtWork answers is replaced by its
        // prototype; one picked through a different occurrence stays as it was given.
        if constexpr (std::is_same_v<ValueOf<M>, tag_t>) // the features keep it, as their own part has it
            if (OCC_is_occurrence(v) && OCC_ask_part_occurrence(v) == KYR::Weld::UseAtWork())
                v = OCC_ask_prototype_of_occ(v);
        b.Step([&](Data& d) {
            d.mirror_translate.*M = v;
            FollowSources(d);
        });
    }
};
// Scripts and features each have their own numbering of the weld types, so a value is converted on
// the way in and on the way out. Writing the script's number directly into the data would select
// another kind.
struct WeldType {
    static WeldFeatureSetType get(B& b) {
        return WeldFeatureSetType{WELD_get_ja_feature_set_type_from_qd(b.GetUiData().weld_type)};
    }
    static void set(B& b, WeldFeatureSetType type) {
        b.GetUiData().weld_type = WELD_get_qd_feature_set_type_from_ja(static_cast<int>(type));
    }
};

void set_method(B& b, WeldPointMethod method) {
    b.Step([&](Data& d) {
        // The exchange stores the new method and answers the old one. Setting the same method
        // twice therefore ends here, and the sections already chosen are not thrown away.
        if (std::exchange(d.point_method, method) == method) return;
        // Single points are added one at a time by coordinates and not along a guide, so the
        // section data of every row is released. A change to another method leaves the sections
        // alone.
        if (method == WeldPointMethod::Single) std::ranges::for_each(d.refsheet_sets, WELDUI_SPOT_free_ui_section_data);
        FollowSources(d);
    });
}
void set_location(B& b, WeldPointLocation location) {
    Data& d = b.GetUiData();
    d.location = location;
    // Sections and path were chosen for one kind of guide and mean nothing for another. Only rows
    // whose location really changes lose them: with one row at AlongGuideEdge and one at
    // AlongCenterLine, setting AlongCenterLine clears the first and leaves the second. The loop
    // drops the references; it does not delete the section objects.
    for (Row& row : d.refsheet_sets)
        if (std::exchange(row.location, location) != location) row.first_section = row.second_section = row.path = 0;
}
void set_direction_object(B& b, tag_t direction) { // of a vector and an object the last one given counts
    b.GetUiData().projection_direction = direction;
    // A zero vector stands for "none given". At commit, keep_direction makes a new direction
    // object only from a vector that is not zero, so without this line an older vector would
    // replace the object set here.
    b.GetUiData().project_direction = {};
}
// The value is kept twice, for the command and for the current row. The script's getter reads the
// one of the command, which is stored even when there is no current row; a row that becomes
// current later does not receive it from here.
void set_extend_method(B& b, WeldPointExtendMethod method) {
    Choice<&Data::extend_method>::set(b, method);
    OfRow<&Row::extend_method>::set(b, method);
}

// ---- sheets and sections ------------------------------------------------------------------------------------------

template <void (*step)(Data&)> void run(B& b) { b.Step(step); }
// Without a current row the step is still opened and kept, but nothing is done and nothing is
// raised. Callers that answer a value need one ready for this case, as guide does.
void on_row(B& b, const std::function<void(Data&, Row&)>& step) {
    b.Step([&](Data& d) {
        if (Row* row = d.CurrentSet()) step(d, *row);
    });
}

std::tuple<tag_list, tag_list> face_set(B& b, int index) {
    const Data& d = b.GetUiData();
    // An index outside the list gives two empty lists and no error. With two face sets, 0 and 1
    // are answered and both -1 and 2 give nothing.
    if (index < 0 || index >= std::ssize(d.face_sets)) return {};
    tag_list links = each(d.face_sets[index].links, &Data::Feature::tag);
    return {d.face_sets[index].faces, links};
}
void set_face_set(B& b, WeldFacesetIndex index, const tag_list& objects) {
    // Zero means that the faces were entered. Any other code is raised as an error, so a script
    // does not go on to CommitFaceSets with faces that were refused.
    if (const int code = b.SetUIFaceData(static_cast<int>(index), objects))
        ERROR_raise(code, "No face sets to create weld point. Each takes faces of one component, on a body that no "
                          "other face set uses unless only one part is connected.");
}
void commit_sheets(B& b, WeldOverlapStatus status) {
    // Only the status Creation passes true to MakeRows; every other status passes false.
    b.Step([&](Data& d) { MakeRows(d, status == WeldOverlapStatus::Creation); });
}
tag_t sheets(B& b) {
    const Data& d = b.GetUiData();
    // The data can still hold a sheet feature after the type was changed to None, since it is
    // dropped only at commit. Scripts are told 0 in the meantime.
    return d.ref_sheet_type == WeldPointReferenceSheetType::None ? 0 : OM_ask_object_tag(d.ref_sheet_feature);
}

void set_first_section(B& b, tag_t section) {
    // The row gets a copy, so the section of the script stays the script's own. Scaffold notes the
    // copy as something the command made, which goes with the builder unless a weld uses it by
    // then.
    on_row(b, [&](Data& d, Row& row) { row.first_section = d.Scaffold(WELDPT_copy_section(section)); });
}
void set_second_section(B& b, tag_t section) {
    on_row(b, [&](Data& d, Row& row) {
        // The second section is the given one without the curves of the first, so a script may
        // hand over one selection that covers both. The first section has to be set before; while
        // it is 0 there is nothing to take out.
        row.second_section = d.Scaffold(WELDUI_SPOT_remove_section(section, row.first_section));
    });
}
// The script hands over one section with the curves of both sides. The side that is kept goes
// along, so that DivideSection can tell which share belongs to the changed one. UpdateFirstSection
// and UpdateSecondSection are the same code with the two roles exchanged.
template <tag_t Row::*changed, tag_t Row::*kept> void update_section(B& b, tag_t total) {
    on_row(b, [&](Data& d, Row& row) { DivideSection(d, total, row.*kept, row.*changed); });
}
template <WeldPointLocation location> tag_t guide(B& b) {
    // Stays 0 when there is no current row, as the step below is then skipped. The kind of guide
    // comes from the method that was called, not from the Location property, which is neither read
    // nor changed here.
    tag_t made = 0;
    on_row(b, [&](Data& d, Row& row) { made = MakeGuide(d, row, location); });
    return made;
}

// ---- points -------------------------------------------------------------------------------------------------------

std::vector<Point3> calculate(B& b) {
    // The points of all rows are worked out first, in a step of their own; the loops after it only
    // read.
    b.Step(WELDUI_SPOT_get_ui_point_data);
    std::vector<Point3> all;
    for (const Row& row : b.GetUiData().refsheet_sets)
        for (const int i : WELDPT_places_with_point(b.GetUiData(), row, row.calculated))
            all.push_back(row.calculated[i]);
    return all;
}
void add_point(B& b, const Point3& at) {
    on_row(b, [&](Data& d, Row& row) { WELDUI_SPOT_add_single_point(d, row, at); });
}
// Serves both MovePoint, which passes no axes, and UpdateCsys, which does.
void place(B& b, const Point3& at, const std::optional<Matrix3>& axes) {
    b.Step([&](Data& d) {
        // The index is the one that SetPoint stored without checking it. One that leads to no
        // point is noticed here, and nothing is changed.
        Spot* spot = d.PointAt(d.current_point);
        if (!spot) return;
        // Points made from sources belong to no row, so they are updated on their own. Points of a
        // row need that row for the update.
        if (!WELDUI_SPOT_is_multiple_or_single(d))
            return WELDUI_SPOT_update_ui_mirror_translate_point_data(*spot, at, axes);
        // The point index runs through the points of all rows, so the row is worked out from it.
        // It can be another one than the current reference sheet.
        const Row& row = d.refsheet_sets[WELDUI_SPOT_get_ui_refsheet_index(d, d.current_point).set];
        WELDUI_SPOT_update_ui_point_data(d, row, *spot, at, axes);
    });
}
std::tuple<Point3, Matrix3> csys(B& b) {
    const Spot* spot = b.GetUiData().CurrentPoint();
    // Without a current point a default point and matrix go back, which a script cannot tell from
    // a real answer by an error.
    return spot ? std::tuple{spot->point, spot->csys} : std::tuple<Point3, Matrix3>{};
}
void flip(Data& d) {
    // Turns every point of the command, not only the current one. Two axes are turned, because
    // turning z alone would make the system left-handed: with x = (1,0,0), y = (0,-1,0) and z =
    // (0,0,-1), x cross y is still z.
    for (Spot* spot : d.Points()) spot->SetAxes({spot->csys.x, -spot->csys.y, -spot->csys.z});
}
void find_default_values(Data& d) {
    using namespace KYR::Weld::Kind;
    // Null without a current point and with methods that have no rows; then neither default is
    // set.
    Spot* spot = current_in_row(d);
    if (spot && (d.weld_type == datum_surface || d.weld_type == datum_pin))
        WELDUI_SPOT_set_datum_default_directions(d, *spot);
    // Relies on the measurement kinds being numbered without a gap from hole to stud. A kind added
    // between those two would get measurement sizes as well.
    if (spot && d.weld_type >= measurement_hole && d.weld_type <= measurement_stud)
        WELDUI_SPOT_set_measurement_default_sizes(d, *spot);
}
void remove_point(Data& d) { WELDUI_SPOT_remove_point(d, d.current_point); }

void set_sources(B& b, const tag_list& objects) {
    b.Step([&](Data& d) { SetSources(d, objects); });
}
// Sources that can no longer be found are left out. The list can be shorter than the list of
// points, so the two must not be matched by position.
tag_list sources(B& b) { return those(each(b.GetUiData().mirror_translate.points, &Spot::source), KYR::OM::find); }
void set_characteristic(B& b, const std::string& title, WeldAttribType type, const std::string& value) {
    SetCharacteristic(b.GetUiData(), title, type, value);
}
// Title and type alone decide what is removed. The value is accepted because the script method has
// three arguments, and it is ignored.
void remove_characteristic(B& b, const std::string& title, WeldAttribType type, const std::string&) {
    RemoveCharacteristic(b.GetUiData(), title, type);
}
} // namespace

// PLACE is a type with static get and set functions, such as Choice, Held or OfImages, so that a
// table line names its field only once.
#define GET_AND_SET(SUFFIX, NAME, PLACE, ...) PROPERTY_AS(SUFFIX, NAME, PLACE::get, PLACE::set, __VA_ARGS__)
// Enters the same pair as two separate entries, the setter before the getter.
#define SET_AND_GET(SUFFIX, NAME, PLACE, ...)                                                                          \
    SET_AS(SUFFIX, NAME, PLACE::set, __VA_ARGS__) GET_AS(SUFFIX, NAME, PLACE::get, __VA_ARGS__)

// clang-format off
GET_AND_SET(output_type, OutputType, Choice<&Data::output_type>, named("output_type"))
GET_AND_SET(number_connected_panels, NumberConnectedPanels, Choice<&Data::number_connected_panels>, named("num_connected_panels"))
GET_AND_SET(start_distance_location, StartDistanceLocation, OfRow<&Row::start_distance_location>, named("start_dist_location"))
SET_AND_GET(end_distance_location, EndDistanceLocation, OfRow<&Row::end_distance_location>, named("end_dist_location"))
PROPERTY_AS(point_method, PointMethod, Choice<&Data::point_method>::get, set_method, named("pt_method"))
SET_AND_GET(reference_sheet_spacing_method, ReferenceSheetSpacingMethod, OfRow<&Row::spacing_method>, named("spacing_method"))
SET_AND_GET(csys_work_part_state, CsysWorkPartState, Choice<&Data::csys_work_part_state>, named("workCsysState"))
SET_AND_GET(csys_assembly_state, CsysAssemblyState, Choice<&Data::csys_assembly_state>, named("assy_csys_state"))
SET_AND_GET(show_through_work_part_state, ShowThroughWorkPartState, Choice<&Data::show_through_work_part_state>, named("thru_work_state"))
SET_AND_GET(show_through_assembly_state, ShowThroughAssemblyState, Choice<&Data::show_through_assembly_state>, named("thru_assy_state"))
SET_AND_GET(mirror_by_type, MirrorByType, Choice<&Data::mirror_by_type>, named("mirror_by_type"))
GET_AND_SET(reference_sheet_type, ReferenceSheetType, Choice<&Data::ref_sheet_type>, named("ref_sheet_type"))
PROPERTY_AS(location, Location, Choice<&Data::location>::get, set_location, named("location"))
PROPERTY_AS(extend_method, ExtendMethod, Choice<&Data::extend_method>::get, set_extend_method, named("extend_method"))
GET_AND_SET(sequence_number, SequenceNumber, OfFirstPoint<&Spot::sequence_number>, named("sequence_number"))
GET_AND_SET(mirror_plane, MirrorPlane, OfImages<&Images::mirror_plane>, named("mirror_plane"), as("QVOpen.Plane"))
GET_AND_SET(translate_csys, TranslateCsys, OfImages<&Images::translate_csys>, named("translate_csys"), as("QVOpen.CoordinateSystem"))
GET_AS(offset_distance, OffsetDistance, OfRow<&Row::offset_distance>::get, named("offset_distance_str"))
SET_AS(offset_distance, OffsetDistance, OfRow<&Row::offset_distance>::set, named("offset_distance"))
GET_AND_SET(start_distance, StartDistance, OfRow<&Row::start_distance>, named("start_dist_str"))
GET_AND_SET(end_distance, EndDistance, OfRow<&Row::end_distance>, named("end_dist_str"))
GET_AND_SET(spacing_number, SpacingNumber, OfRow<&Row::spacing_or_number>, named("spacing_or_number_str"))
GET_AND_SET(translate_x_distance, TranslateXDistance, OfImages<&Images::x_distance>, named("trans_x_dist_str"))
GET_AND_SET(translate_y_distance, TranslateYDistance, OfImages<&Images::y_distance>, named("trans_y_dist_str"))
GET_AND_SET(translate_z_distance, TranslateZDistance, OfImages<&Images::z_distance>, named("trans_z_dist_str"))
GET_AND_SET(distance_tolerance, DistanceTolerance, Choice<&Data::distance_tolerance>, named("distance_tolerance"))
GET_AND_SET(points_guide_distance, PointsGuideDistance, OfFirstPoint<&Spot::guide_distance>, named("points_guide_dist"))
GET_AND_SET(custom_radius, CustomRadius, Choice<&Data::radius>, named("custom_radius"))
GET_AND_SET(custom_cylinder_above, CustomCylinderAbove, Choice<&Data::height_above>, named("custom_cylinder_above"))
GET_AND_SET(custom_total_cylinder_length, CustomTotalCylinderLength, Choice<&Data::total_height>, named("total_cylinder_length"))
GET_AND_SET(measurement_default_width, MeasurementDefaultWidth, Choice<&Data::default_width>, named("measurement_default_width"))
GET_AND_SET(measurement_default_height, MeasurementDefaultHeight, Choice<&Data::default_height>, named("measurement_default_height"))
GET_AND_SET(measurement_hole_size, MeasurementHoleSize, OfPoint<&Spot::hole_size>, named("hole_size"))
GET_AND_SET(measurement_slot_width, MeasurementSlotWidth, OfPoint<&Spot::slot_width>, named("slot_width"))
GET_AND_SET(measurement_slot_length, MeasurementSlotLength, OfPoint<&Spot::slot_length>, named("slot_length"))
GET_AND_SET(measurement_stud_size, MeasurementStudSize, OfPoint<&Spot::stud_size>, named("stud_size"))
GET_AND_SET(solid_type, SolidType, Choice<&Data::display_type>, named("solid_type"))
GET_AND_SET(weld_type, WeldType, WeldType, named("cur_weld_type"))
GET_AND_SET(projection_method, ProjectionMethod, Choice<&Data::projection_method>, named("proj_method"))
SET_AND_GET(connecting_only_one_part, ConnectingOnlyOnePart, Choice<&Data::connecting_only_one_part>, named("connecting_only_one_part"))
SET_AS(project_direction_object, ProjectDirectionObject, set_direction_object, named("direction"), as("QVOpen.Direction"))
GET_AS(project_direction_object, ProjectDirectionObject, Choice<&Data::projection_direction>::get, named("direction"), as("QVOpen.Direction"))
SET_AND_GET(project_direction, ProjectDirection, Choice<&Data::project_direction>, named("direction"))
GET_AND_SET(section_plane_entity, SectionPlaneEntity, Choice<&Data::section_plane>, named("plane"), as("QVOpen.Plane"))
GET_AND_SET(spacing_calculate_method, SpacingCalculateMethod, Choice<&Data::spacing_calc_method>, named("spacing_calc_method"))
GET_AND_SET(datum_major_direction, DatumMajorDirection, OfPoint<&Spot::datum_major_direction>, named("datum_major_dir"))
GET_AND_SET(datum_first_reference_direction, DatumFirstReferenceDirection, OfPoint<&Spot::datum_first_ref_direction>, named("datum_ref_dir"))
GET_AND_SET(datum_second_reference_direction, DatumSecondReferenceDirection, OfPoint<&Spot::datum_second_ref_direction>, named("datum_ref_dir"))
SET_AND_GET(size_method, SizeMethod, OfPoint<&Spot::size_method>, named("size_method"))

METHOD(GetSectionCurves, ([](B&, tag_t section) { return WELDPT_ask_sc_tag_entities(section); }),
       in("section", "QVOpen.Section"), out("curves", "QVOpen.Curve"))
METHOD_AS(get_face_set, GetFaceSet, face_set, in("facesetIndex"), out("objects", "QVOpen.DisplayableObject", 1),
          out("frecs", "QVOpen.Features.Feature", 1))
METHOD_AS(set_face_set, SetFaceSet, set_face_set, in("facesetIndex"), in("objects", "QVOpen.DisplayableObject"),
          any_value)
METHOD_AS(commit_reference_sheets, CommitReferenceSheets, commit_sheets, in("createStatus"))
METHOD_AS(clear_face_sets, ClearFaceSets, run<ClearFaceSets>)
METHOD_AS(commit_face_sets, CommitFaceSets, run<LinkFaceSets>)
METHOD_AS(get_current_reference_sheet, GetCurrentReferenceSheet, Choice<&Data::current_ref_sheet>::get, result("currentrefsheet"))
METHOD_AS(set_current_reference_sheet, SetCurrentReferenceSheet, Choice<&Data::current_ref_sheet>::set, in("currentrefsheet"))
METHOD_AS(create_single_weld_point, CreateSingleWeldPoint, add_point, in("pointCoord"))
METHOD_AS(set_first_section, SetFirstSection, set_first_section, in("section", "QVOpen.Section"))
METHOD_AS(update_first_section, UpdateFirstSection, (update_section<&Row::first_section, &Row::second_section>),
          in("totalSection", "QVOpen.Section"))
METHOD_AS(update_second_section, UpdateSecondSection, (update_section<&Row::second_section, &Row::first_section>),
          in("totalSection", "QVOpen.Section"))
METHOD_AS(set_second_section, SetSecondSection, set_second_section, in("section", "QVOpen.Section"))
METHOD_AS(create_offset_curve, CreateOffsetCurve, guide<WeldPointLocation::AlongGuideEdge>, result("offsetCurve", "QVOpen.Section"))
METHOD_AS(calculate_weld_points, CalculateWeldPoints, calculate, out("points"))
METHOD_AS(set_point, SetPoint, Choice<&Data::current_point>::set, in("index"))
METHOD_AS(set_characteristics, SetCharacteristics, set_characteristic, in("attrTitle"), in("attrType"), in("attrValue"))
METHOD_AS(update_csys, UpdateCsys, ([](B& b, const Point3& at, const Matrix3& axes) { place(b, at, KYR::Given::axes(axes)); }), in("origin"), in("matrix"))
METHOD_AS(move_point, MovePoint, ([](B& b, const Point3& at) { place(b, at, {}); }), in("origin"))
METHOD_AS(create_center_line, CreateCenterLine, guide<WeldPointLocation::AlongCenterLine>, result("centerline", "QVOpen.Section"))
METHOD_AS(commit_section, CommitSection, OfRow<&Row::path>::set, in("path", "QVOpen.Section"))
METHOD_AS(set_selection_type, SetSelectionType, Choice<&Data::selection_type>::set, in("selectionType"))
METHOD_AS(flip_z_axis, FlipZAxis, run<flip>)
METHOD_AS(create_section_plane_curves, CreateSectionPlaneCurves, guide<WeldPointLocation::SectionPlane>,
          result("sectionCurves", "QVOpen.Section"))
GET_AND_SET(creation_direction, CreationDirection, Choice<&Data::creation_direction>, named("creation_direction"))
METHOD(SetMirrorTranslateReferenceObjects, set_sources, in("refs", "QVOpen.TaggedObject"))
METHOD(GetMirrorTranslateReferenceObjects, sources, out("objects", "QVOpen.DisplayableObject", 1))
METHOD(CalculateDatumMeasurementDefaultDirection, run<find_default_values>)
METHOD(RemoveCharacteristics, remove_characteristic, in("attrTitle"), in("attrType"), in("attrValue"))
METHOD(RemoveWeldPoint, run<remove_point>)
METHOD(GetNumFaceSets, ([](B& b) { return static_cast<int>(b.GetUiData().face_sets.size()); }), result("numfaceets"))
METHOD(GetFirstSection, OfRow<&Row::first_section>::get, result("section", "QVOpen.Section"))
METHOD(GetSecondSection, OfRow<&Row::second_section>::get, result("section", "QVOpen.Section"))
METHOD(GetReferenceSheets, sheets, result("refsheet", "QVOpen.Features.Feature"))
METHOD(GetCsys, csys, out("origin"), out("matrix"))
METHOD(ProjectPoints, run<ProjectPoints>)
// clang-format on

DEFAULTS({"ConnectingOnlyOnePart", "false"}, {"CreationDirection", "Default"}, {"CsysAssemblyState", "false"},
         {"CsysWorkPartState", "false"}, {"CustomCylinderAbove", "0.5", "0.02"}, {"CustomRadius", "0.5", "0.02"},
         {"CustomTotalCylinderLength", "1", "0.04"}, {"DatumFirstReferenceDirection", "X"},
         {"DatumMajorDirection", "X"}, {"DatumSecondReferenceDirection", "X"}, {"DistanceTolerance", "0.025", "0.001"},
         {"EndDistance", "6.25", "0.25"}, {"EndDistanceLocation", "Length"}, {"ExtendMethod", "Boundary"},
         {"Location", "AlongGuideEdge"}, {"MeasurementDefaultHeight", "10", "0.4"},
         {"MeasurementDefaultWidth", "3", "0.12"}, {"MeasurementHoleSize", "0.0"}, {"MeasurementSlotLength", "0.0"},
         {"MeasurementSlotWidth", "0.0"}, {"MeasurementStudSize", "0.0", "0"}, {"MirrorByType", "false"},
         {"NumberConnectedPanels", "2"}, {"OffsetDistance", "6.25", "0.25"}, {"OutputType", "Fixed"},
         {"PointMethod", "Multiple"}, {"PointsGuideDistance", "0.0"}, {"ProjectionMethod", "None"},
         {"ReferenceSheetSpacingMethod", "Distance"}, {"ReferenceSheetType", "Overlap"},
         {"ShowThroughAssemblyState", "false"}, {"ShowThroughWorkPartState", "false"}, {"SizeMethod", "Auto"},
         {"SolidType", "SolidNone"}, {"SpacingCalculateMethod", "Arclength"}, {"SpacingNumber", "12.5", "0.5"},
         {"StartDistance", "6.25", "0.25"}, {"StartDistanceLocation", "Length"}, {"TranslateXDistance", "0"},
         {"TranslateYDistance", "0"}, {"TranslateZDistance", "0"}, {"WeldType", "ResistanceSpot"})
