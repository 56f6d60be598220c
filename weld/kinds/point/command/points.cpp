// Places and turns the points of the command before they become features.
#include "weld/kinds/point/command/points.h"
#include "host/ui/display.h"
#include "host/ui/messages.h"
#include "weld/base/terms/place_text.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/command/guides.h"
#include "weld/kinds/point/orientation.h"
#include "weld/kinds/point/row.h"
#include <fmt/format.h>
#include <numeric>

using namespace KYR;
using namespace KYR::Weld;
using namespace KYR::Weld::PointCommand;
using Axis = Record::Axis;

namespace {
class Sheet { // what the points of one row are placed and turned by
  public:
    // Without the guide, points are turned by the sheets alone.
    Sheet(const Data& data, const Row& row, bool with_guide = true)
        : guide(with_guide ? WELDPT_ask_section_course(row.path) : std::nullopt), d(data), m_sets(d.FaceSets()),
          m_faces(row.LivingFaces()) {}

    // Moves the point and gives it default axes, which replace those it had. The tangent comes
    // from the place on the guide nearest to the point, so a point off the guide is turned along
    // it too.
    void put(Spot& spot, const Point3& at) const {
        const auto along = guide ? std::optional(guide->closest(at).tangent) : std::nullopt;
        spot.point = spot.projected = at;
        // The point has moved by now, but its axes and their default mark stay as they were.
        if (!along && m_faces.empty() && m_sets.AllFaces().empty()) return; // nothing tells its axes
        spot.default_csys = true;
        spot.SetAxes(Orient({d.weld_type, m_sets, d.spacing_calc_method, d.section_plane}, at, m_faces, along));
    }
    const std::optional<CurveEvaluator> guide;

  private:
    // Held by reference, so the data has to outlive this object. It is declared before the face
    // sets because their initialiser reads it.
    const Data& d;
    const WELDPT_face_set_info_s m_sets;
    const tag_list m_faces;
};

// The number of a point is the index of its place. Numbers outside the list, as after a row has
// become shorter, give null.
const Point3* calculated_place(const std::vector<Point3>& places, const Spot& spot) {
    const int i = spot.sequence_number;
    return i >= 0 && i < std::ssize(places) ? &places[i] : nullptr;
}

// Keeps the points of the row and moves them to where the changed guide puts them. Points off the
// guide get no new place and stay where they are.
void follow_guide(const Data& d, Row& row, const std::vector<Point3>& places) {
    const Sheet sheet(d, row);
    for (Spot& spot : row.points) {
        Point3 now = spot.point;
        // The point keeps its distance along the guide, not its position in space. The guide
        // exists here, because the caller has found places on it.
        if (spot.status == Spot::Status::along_guide)
            now = WELDPT_ask_section_point(*sheet.guide, spot.guide_distance).point;
        else if (const Point3* place = calculated_place(places, spot); place && spot.status == Spot::Status::calculated)
            now = *place;
        // A point that has hardly moved is left alone, which also keeps axes that were set by
        // hand.
        if (distance(now, spot.point) > d.distance_tolerance) sheet.put(spot, now);
    }
}

// The first points are still the same welds, wherever they lie now.
void lay_out_anew(const Data& d, Row& row, const std::vector<Point3>& places) {
    // Keeps just the feature and the characteristics of the old points, by their order in the row,
    // and starts everything else from defaults. Surplus points are dropped and additional ones
    // begin without a feature.
    const Sheet sheet(d, row);
    const std::vector<int> with_point = WELDPT_places_with_point(d, row, places);
    TellOfOpenings(places.size(), with_point.size());
    row.points.resize(with_point.size());
    for (auto spot = row.points.begin(); const int i : with_point) {
        Spot anew;
        anew.feature = spot->feature;
        anew.charx = std::move(spot->charx);
        // The index among all places, not among the points. If the third of four places falls on
        // an opening, the three points get the numbers 0, 1 and 3, so that calculated_place still
        // finds theirs.
        anew.sequence_number = i;
        // The new state has to be in the row before the point is placed, since the placing writes
        // into it.
        sheet.put(*spot = std::move(anew), places[i]);
        WELDUI_SPOT_set_datum_default_directions(d, *spot++);
    }
}

// Compares the normal with Y and Z, allowing for the angle tolerance. A plane at a slant to both
// ends at X.
Axis axis_of_section_plane(const Data& d) {
    const Vector3 normal = ES_ask_plane_data(d.section_plane).normal;
    const auto is_along = [&](const Vector3& v) {
        return VEC3_is_parallel(normal, v, std::sin(d.angle_tol * degrees));
    };
    return is_along({0, 1, 0}) ? Axis::Y : is_along({0, 0, 1}) ? Axis::Z : Axis::X;
}
// A hole has one size, used for the stud as well, while a slot has a length and a width. In both
// cases the point moves to the centre of the opening.
void take_sizes(Spot& spot, const WELDPT_opening& opening) {
    if (opening.is_hole)
        spot.hole_size = spot.stud_size = opening.size1;
    else {
        spot.slot_length = opening.size1;
        spot.slot_width = opening.size2;
    }
    spot.point = opening.centre;
}
} // namespace

// ---- rows ---------------------------------------------------------------------------------------------------------

void PointCommand::ResolvePercentages(Row& row) {
    // A percentage is turned into a length once: "25" on a guide of length 80 becomes "20", and
    // the measure changes so that the next call does not convert it again. Without a guide the
    // percentage stays for later.
    const auto resolve = [&](std::string& text, Row::Measure& measure) {
        const auto guide = measure == Row::Measure::Percent ? WELDPT_ask_section_course(row.path) : std::nullopt;
        if (!guide) return;
        text = fmt::format("{:g}", EXP_ask_value_of_exp_str(text) / 100 * guide->length());
        measure = Row::Measure::Length;
    };
    resolve(row.start_distance, row.start_distance_location);
    resolve(row.end_distance, row.end_distance_location);
}

// May rewrite the end distances of the row, as percentages have to be lengths before the row is
// described. The result is empty without a guide or while calculation is suppressed.
std::vector<Point3> WELDPT_calculate_multiple_weld_points(const Data& d, Row& row) {
    PointCommand::ResolvePercentages(row);
    const auto guide = WELDPT_ask_section_course(row.path);
    if (!guide || d.calculation_suppressed) return {};
    Record r;
    PointCommand::DescribeRow(d, row, r);
    return PlacesOfRow(r, *guide, 1);
}

// Gives the indices of places that get a point. Kinds of the weld family on a sheet need metal
// under them; otherwise three places simply give 0, 1, 2.
std::vector<int> WELDPT_places_with_point(const Data& d, const Row& row, std::span<const Point3> places) {
    const tag_list faces = row.LivingFaces(); // none when the row lies on no sheet
    if (AskFamily(d.weld_type) == Family::weld && !faces.empty()) return PlacesOnMetal(places, faces);
    std::vector<int> all(places.size());
    std::iota(all.begin(), all.end(), 0);
    return all;
}

void WELDUI_SPOT_get_ui_point_data(Data& d) {
    for (Row& row : d.refsheet_sets) {
        // Tested before the calculation, for rows with a guide alone. Written as a negation, the
        // test also catches a value that is not a number.
        if (row.path && !(EXP_ask_value_of_exp_str(row.spacing_or_number) > 0))
            ERROR_raise(Fault::wrong_argument, "The spacing, or the number of weld points, has to be above zero");
        std::vector<Point3> places = WELDPT_calculate_multiple_weld_points(d, row);
        if (places.empty()) {
            // No places although there is a guide and calculation is on: the row cannot hold a
            // point, so its old ones go. In the other cases the points stay until places can be
            // calculated again.
            const bool too_short = WELDPT_ask_section_course(row.path) && !d.calculation_suppressed;
            if (too_short) WELDUI_SPOT_free_ui_point_data(row);
            continue;
        }
        const bool is_one_of_row = WELDUI_SPOT_is_edit_one_weldpt(d); // which gets no neighbours
        // The layout counts as the same when the number of places is equal and the same ones get a
        // point. Then the points are moved along with their settings; otherwise they are laid out
        // anew.
        const bool is_same_row =
            places.size() == row.calculated.size() &&
            WELDPT_places_with_point(d, row, places) == WELDPT_places_with_point(d, row, row.calculated);
        if (is_same_row || is_one_of_row)
            follow_guide(d, row, places);
        else
            lay_out_anew(d, row, places);
        // Stored only now, since the comparison above needs the previous places.
        row.calculated = std::move(places);
    }
}

// ---- single points ------------------------------------------------------------------------------------------------

// Whether a point that was put there follows its row, and how.
static void settle_in_row(const Data& d, const Row& row, const std::optional<CurveEvaluator>& guide, const Point3& at,
                          Spot& spot) {
    // Without a guide there is nothing to follow, and the status stays as it is.
    if (!guide) return;
    const Point3* place = calculated_place(row.calculated, spot);
    // The calculated place is tried before the guide. With places at 0, 10 and 20, point 1 put at
    // 10 is calculated again, at 13 it follows the guide at distance 13, and beside the guide it
    // is off it. The distance is 0 unless the point follows the guide.
    const bool is_at_place = place && distance(*place, at) < d.scale.tol();
    const auto along = is_at_place ? std::nullopt : WELDPT_ask_point_dist_on_section(*guide, at, d.scale.tol());
    spot.status = is_at_place ? Spot::Status::calculated : along ? Spot::Status::along_guide : Spot::Status::off_guide;
    spot.guide_distance = along.value_or(0);
}

void WELDUI_SPOT_add_single_point(const Data& d, Row& row, const Point3& at) {
    Spot spot;
    // Taken before the point is added, so the first point of an empty row gets 0.
    spot.sequence_number = static_cast<int>(row.points.size());
    // Leaves the guide out, so its tangent does not turn the point; the next line still uses the
    // guide to settle the status.
    Sheet(d, row, false).put(spot, at);
    settle_in_row(d, row, WELDPT_ask_section_course(row.path), at, spot);
    row.points.push_back(std::move(spot));
}

void WELDUI_SPOT_update_ui_point_data(const Data& d, const Row& row, Spot& spot, const std::optional<Point3>& at,
                                      const std::optional<Matrix3>& axes) {
    const Sheet sheet(d, row);
    // Default axes are worked out only for a new place without given axes; given ones are set by
    // the next call. New axes alone leave the place and the status as they are.
    if (at && !axes) sheet.put(spot, *at);
    WELDUI_SPOT_update_ui_mirror_translate_point_data(spot, at, axes);
    if (at) settle_in_row(d, row, sheet.guide, *at, spot);
}
void WELDUI_SPOT_update_ui_mirror_translate_point_data(Spot& spot, const std::optional<Point3>& at,
                                                       const std::optional<Matrix3>& axes) {
    if (at) spot.point = *at;
    if (axes) spot.SetAxes(*axes);
}

// ---- onto the sheets ----------------------------------------------------------------------------------------------

int WELDPT_find_which_refsheet_point_onto(const Data& d, const Point3& p) {
    // Row 0 is the answer when no row has a living face, so callers can index with the result as
    // long as there is a row.
    Join::Nearest nearest{1e300, 0};
    // A later row has to be closer by more than the length tolerance. On an edge that two sheets
    // share, the earlier row wins.
    for (int set = 0; set < std::ssize(d.refsheet_sets); ++set)
        if (const auto [distance, face] = Join::CalculateMinDistOfObjects(p, d.refsheet_sets[set].LivingFaces());
            face >= 0 && distance < nearest.distance - EQ_ask_length_tolerance())
            nearest = {distance, set};
    return nearest.index;
}

Point3 WELDUI_project_point(const Data& d, const Row& row, const Point3& p) {
    const tag_list faces = row.LivingFaces();
    const auto [distance, nearest] = Join::CalculateMinDistOfObjects(p, faces);
    // Without a face, on the sheet already, or with projection turned off, the point stays as it
    // is.
    if (nearest < 0 || distance < d.scale.tol() || d.projection_method == Record::Projection::None) return p;
    // A direction given as a vector comes first. The picked object is asked only when that vector
    // is zero and the object still exists.
    const bool by_object = d.project_direction == Vector3{} && OM::find(d.projection_direction);
    const Vector3 direction = by_object ? DIRR_ask_direction(d.projection_direction) : d.project_direction;
    // Only the nearest face is tried. A miss is shown at the point and in the status line, and the
    // point keeps its place.
    if (const auto hit = WELDPT__project_point(p, d.projection_method, direction, faces[nearest])) return *hit;
    constexpr int system_colour = 0;
    WELDUI_show_labels_text(p, "Missing projection", system_colour);
    mtStatusAreaImmediate(fmt::format("Missing projection: the point at {} stays where it is", TextOf(p)));
    return p;
}
void WELDUI_show_labels_text(const Point3& at, const std::string& label, int colour) {
    // The point is given in coordinates of the work part, and the display takes absolute ones.
    DSS_TEMP_add({.kind = TempItem::Text,
                  .at = CONTEXT_adjust_point(CONTEXT_WORK_PART, at, CONTEXT_ABSOLUTE),
                  .colour = colour,
                  .text = label});
}

void PointCommand::ProjectPoints(Data& d) {
    if (!WELDUI_SPOT_is_multiple_or_single(d)) return;
    // In a multiple row, points that follow the guide are left alone, for projection could take
    // them off it. Single points, and one point edited alone, are projected regardless of their
    // status.
    const bool all = d.point_method == Record::Method::Single || WELDUI_SPOT_is_edit_one_weldpt(d);
    for (Spot* spot : d.Points())
        if (all || spot->status == Spot::Status::off_guide) {
            // The row is searched anew for each point, so one that was moved across to another
            // sheet is projected onto that one. At least one row has to exist here.
            const Row& nearest = d.refsheet_sets[WELDPT_find_which_refsheet_point_onto(d, spot->point)];
            spot->point = spot->projected = WELDUI_project_point(d, nearest, spot->point);
        }
}

// ---- datums and measurements --------------------------------------------------------------------------------------

void WELDUI_SPOT_set_datum_default_directions(const Data& d, Spot& spot) {
    // A living section plane replaces the major direction; otherwise a direction that is already
    // set stays, and X fills in for an invalid one.
    if (d.location == Record::Location::SectionPlane && OM::find(d.section_plane))
        spot.datum_major_direction = axis_of_section_plane(d);
    else if (spot.datum_major_direction == Axis::Invalid)
        spot.datum_major_direction = Axis::X;

    // An opening is looked for only under a single pin. Other points take the empty opening and so
    // the simple direction below.
    const bool is_single_pin = d.weld_type == Kind::datum_pin && d.point_method == Record::Method::Single;
    const WELDPT_opening opening =
        is_single_pin ? WELDPT_is_creating_on_slot_or_hole(d.weld_type, d.FaceSets(), spot.point) : WELDPT_opening{};
    // Cleared first, because a hole alone sets a second direction; one from an earlier place must
    // not remain.
    spot.datum_second_ref_direction = Axis::Invalid;
    if (!opening.is_hole && !opening.is_slot) {
        spot.datum_first_ref_direction = WELDPT_calculate_datum_direction(spot.csys.z);
        return;
    }
    // A pin holds the sheet across its own axis: in a hole both ways, in a slot across that only.
    const Axis major = spot.datum_major_direction = WELDPT_calculate_datum_direction(opening.axes.z);
    // The two directions are the axes other than the major one: Z gives X and Y, Y gives X and Z,
    // X gives Y and Z.
    if (opening.is_hole) {
        spot.datum_first_ref_direction = major == Axis::X ? Axis::Y : Axis::X;
        spot.datum_second_ref_direction = major == Axis::Z ? Axis::Y : Axis::Z;
    } else
        spot.datum_first_ref_direction = WELDPT_calculate_datum_direction(opening.axes.y);
    // Comes with a move of the point to the centre of the hole or slot.
    take_sizes(spot, opening);
}

// Sizes that were entered by hand stay. Otherwise they follow the opening under the point, which
// also moves to its centre; where there is no opening they return to 0, so that no sizes of an
// earlier place remain.
void WELDUI_SPOT_set_measurement_default_sizes(const Data& d, Spot& spot) {
    if (spot.size_method == Record::SizeMethod::Manual) return;
    const WELDPT_opening opening = WELDPT_is_creating_on_slot_or_hole(d.weld_type, d.FaceSets(), spot.point);
    if (opening.is_hole || opening.is_slot)
        take_sizes(spot, opening);
    else
        spot.hole_size = spot.slot_width = spot.slot_length = spot.stud_size = 0;
}
