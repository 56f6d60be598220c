// Loads a set of weld points, or one of them, into the command.
#include "weld/kinds/point/command/edit.h"
#include "host/feature/links.h"
#include "host/ui/display.h"
#include "weld/base/feature/sources.h"
#include "weld/base/sheet/weld_sheet.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/command/attributes.h"
#include "weld/kinds/point/command/guides.h"
#include "weld/kinds/point/command/points.h"
#include "weld/kinds/point/command/sheets.h"
#include "weld/kinds/point/faults.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/images.h"
#include "weld/kinds/point/queries.h"
#include <map>

using namespace KYR;
using namespace KYR::Weld;
using namespace KYR::Weld::PointCommand;
using Records = std::vector<Record>;
using Outputs = WELDUI_SPOT_outputs;

namespace {
// ---- what all points have in common

void merge_face_sets(Data& d, const Records& points) {
    // One set serves all points, all face sets and all three lists, so an object is taken once, at
    // the first place where it turns up. A face that ten points share is entered by the first of
    // them.
    OM::Set seen;
    for (const Record& r : points) {
        // Grows to the longest list among the points and does not shrink for a shorter one. It has
        // to come before the iterator is taken, because a resize may move the elements.
        d.face_sets.resize(std::max(d.face_sets.size(), r.face_set_info.face_sets.size()));
        for (auto into = d.face_sets.begin(); const WELDPT_face_set_s& set : r.face_set_info.face_sets) {
            const auto is_new = [&](tag_t t) { return seen.insert(t); };
            std::ranges::copy_if(set.faces, std::back_inserter(into->faces), is_new);
            std::ranges::copy_if(set.curves, std::back_inserter(into->curves), is_new);
            std::ranges::copy_if(set.features, std::back_inserter(into->links), is_new, &FEATURE_RECORD::ask_tag);
            ++into;
        }
    }
}
// Counts the users of each method and then looks through the points, not the map, so a tie goes to
// the method that comes first among the points: A, B, B, A gives A. The points must not be empty,
// as the result is dereferenced.
Record::Projection commonest_projection(const Records& points) {
    std::map<Record::Projection, int> users;
    for (const Record& r : points) ++users[r.projection_method];
    return std::ranges::max_element(points, {}, [&](const Record& r) { return users[r.projection_method]; })
        ->projection_method;
}

// Takes the options from one representative point, then corrects those on which the points of a
// set may differ. Needs at least one point.
void take_options(Data& d, const Records& points) {
    const auto with_sheets =
        std::ranges::find_if(points, [](const Record& r) { return !r.face_set_info.face_sets.empty(); });
    // A point that still has face sets is preferred; without one, the first point has to do.
    const Record& r = with_sheets == points.end() ? points[0] : *with_sheets;
    // Copies just the options part of the record into the command data. The lines below overwrite
    // some of it, so they have to follow.
    static_cast<WELDPT_options_s&>(d) = r;
    d.projection_method = commonest_projection(points);
    // The count of source parts replaces the stored number of panels, unless no source part is
    // found.
    if (const auto parts = WELDUI_SPOT_ask_source_part_titles(r.frec->ask_tag()); !parts.empty())
        d.number_connected_panels = static_cast<int>(parts.size());
    d.csys_work_part_state = r.csys && !ES_is_blanked(r.csys);
    d.show_through_work_part_state = DSS_ATTR_ask_show_through(WELDPT_get_weldpt_parms(r.frec)->AskPoint());

    for (const Record& other : points) { // those that were made fixed one by one do not change what the set is
        // The last point with a telling value wins in each of these three. If there is none, the
        // value from the representative point stays.
        if (other.output_type != Record::Output::Fixed) d.output_type = other.output_type;
        if (other.point_method != Record::Method::Single) d.point_method = other.point_method;
        if (other.ref_sheet_type != Record::SheetType::None) d.ref_sheet_type = other.ref_sheet_type;
        // One point with broken links is enough to mark the sheet as lost; later points cannot
        // take that back.
        d.sheet_lost |= WELDPT_are_links_broken(WELDPT_get_weldpt_parms(other.frec));
    }
    // Replaces the editing mode that LoadEdit has set just before.
    if (d.sheet_lost) d.edit_mode = Data::EditMode::broken_links;
}

// Turns a stored point into one that the dialog can move, and remembers its feature and its output
// type. Those two later tell a loaded point from one that was added in the dialog.
Spot spot_of(const Record& r) {
    const tag_t point = WELDPT_get_final_point(WELDPT_get_weldpt_parms(r.frec));
    Spot spot;
    static_cast<WELDPT_locator_s&>(spot) = r;
    spot.feature = r.frec;
    spot.sequence_number = r.sequence_number;
    spot.source_output_type = r.output_type;
    // Without a final point the spot keeps its initial coordinates.
    if (point) spot.point = spot.projected = ES_ask_coordinates_of_point(point);
    if (r.csys) spot.SetAxes(ES_ask_matrix_values_of_entity(r.csys));
    // The sequence number of a moved point holds a status value, so the status is read back from
    // it here. It has to happen before number_moved_points gives the spot an ordinary number.
    if (r.sequence_number == static_cast<int>(Spot::Status::off_guide)) spot.status = Spot::Status::off_guide;
    if (r.sequence_number == static_cast<int>(Spot::Status::along_guide)) {
        spot.status = Spot::Status::along_guide;
        spot.guide_distance = r.guide_distance;
    }
    return spot;
}

// ---- rows

// Fixed points have given up their sheet. Where the faces give none any more, the points are edited without.
void find_rows(Data& d) {
    // Read before MakeRows gets the data, because the answer is needed again after it.
    const bool new_sheet = !d.ref_sheet_feature;
    // MakeRows works directly on the command data. This copy brings the earlier state back when
    // the protected call reports a failure with a nonzero result.
    const Data before = d;
    if (UNDO_protect("Create Overlap Feature", [&] { return MakeRows(d, new_sheet), 0; })) d = before;
    // At least one row has to exist, since load_rows puts points into row 0 without a search when
    // there is a single row.
    if (d.refsheet_sets.empty()) d.refsheet_sets.push_back(NewRow(d, {}));
    if (!new_sheet && d.point_method == Record::Method::Multiple) RebuildSectionsFromPoints(d);
}

// Fills both the command-wide settings and those of the row from one stored point. The texts of
// the formulas are taken, not their values, so that an expression stays an expression.
void take_layout(Data& d, Row& row, const Record& r) {
    d.section_plane = r.section_plane;
    d.spacing_calc_method = r.spacing_calc_method;
    d.location = row.location = r.location;
    d.extend_method = row.extend_method = r.extend_method;
    // The offset is taken for this location alone; for others the row keeps what it had.
    if (r.location == Record::Location::AlongGuideEdge) row.offset_distance = r.offset_distance.text;
    row.start_distance = r.start_distance.text;
    row.end_distance = r.end_distance.text;
    row.spacing_method = r.spacing_method;
    // The dialog has one field for both, and the spacing method tells which of the two it holds.
    row.spacing_or_number =
        (r.spacing_method == Record::Spacing::Distance ? r.spacing_distance : r.number_of_points).text;
    // What an associative point has picked is better than what was found again.
    if (const tag_t first = d.Scaffold(WELDPT_copy_section(r.first_section.section))) {
        // Both sections are replaced together or not at all. If the first has no copy, the row
        // keeps the sections that find_rows gave it; if it has one, the second follows even when
        // it is 0.
        row.first_section = first;
        row.second_section = d.Scaffold(WELDPT_copy_section(r.second_section.section));
    }
}

// How far the points that nobody has moved are from their places.
double misfit(const Row& row) {
    // A point is compared with the calculated place of its own number, not with the nearest one,
    // so a row laid out from the wrong end gives a large sum. Moved points still have negative
    // numbers here and are left out.
    double sum = 0;
    for (const Spot& spot : row.points)
        if (spot.sequence_number >= 0 && spot.sequence_number < std::ssize(row.calculated))
            sum += distance(spot.point, row.calculated[spot.sequence_number]);
    return sum;
}
// Edges that were found again do not tell from which end the row was laid out; its points do.
void find_guide(Data& d, Row& row) {
    // Besides the misfit, this leaves its guide and its places in the row, so the last call
    // decides what the row keeps.
    const auto calculate = [&] {
        row.path = MakeGuide(d, row, row.location);
        row.calculated = WELDPT_calculate_multiple_weld_points(d, row);
        return misfit(row);
    };
    const double forwards = calculate();
    auto* section = OM::find_as<SC_section>(row.first_section);
    // The first direction stays when it fits within the tolerance, when there is no section to
    // reverse, or when the guide comes from a section plane, which is cut anew and does not follow
    // the picked edges.
    if (forwards <= d.distance_tolerance || !section || row.location == Record::Location::SectionPlane) return;
    section->ReverseLoop(0);
    // The reversed direction has to be strictly better. With places at 0, 10 and 20 and points 0
    // to 2 stored at 20, 10 and 0, the misfit is 40 forwards and 0 reversed, so the reversal
    // stays.
    if (calculate() < forwards) return;
    section->ReverseLoop(0);
    // The section is back in its first direction, but the path and the places in the row still
    // belong to the reversed one and have to be made again.
    calculate();
}
// A moved point has stored that in place of its number.
void number_moved_points(Row& row) {
    // Numbers that are in use stay as they are, because they tie points to their calculated
    // places. Moved points get the free numbers: 0, moved, 2, moved becomes 0, 1, 2, 3.
    std::set<int> used;
    for (const Spot& spot : row.points) used.insert(spot.sequence_number);
    int next = 0;
    for (Spot& spot : row.points)
        if (spot.sequence_number < 0) {
            while (used.contains(next)) ++next;
            // Stepping on after the number is given keeps it from being given twice, without
            // adding it to the used ones.
            spot.sequence_number = next++;
        }
}

// Makes the rows first, then hands the points out to them, and lays out a row last, since finding
// its direction needs its points.
void load_rows(Data& d, const Records& points) {
    find_rows(d);
    // Sized after find_rows, which settles the number of rows. The pointers go into the given
    // records and stay valid during this call.
    std::vector<const Record*> layouts(d.refsheet_sets.size());
    for (const Record& r : points) {
        const Spot spot = spot_of(r);
        // With a single row no search is needed, even for a point far off its sheet.
        const int set = layouts.size() == 1 ? 0 : WELDPT_find_which_refsheet_point_onto(d, spot.point);
        d.refsheet_sets[set].points.push_back(spot);
        // The last multiple point that falls to a row describes its layout.
        if (r.point_method == Record::Method::Multiple) layouts[set] = &r;
    }
    for (auto layout = layouts.begin(); Row & row : d.refsheet_sets) {
        if (const Record* r = *layout++) {
            take_layout(d, row, *r);
            // A row without multiple points has no layout, and so no sections either.
            find_guide(d, row);
        } else
            row.first_section = row.second_section = 0;
        // Comes after find_guide, which tells moved points by their negative numbers.
        number_moved_points(row);
    }
}

// ---- images

tag_t shown_source(tag_t input) {
    const FEATURE_RECORD* link = MOD_UI_ask_frec_of_disp_entity(input);
    const tag_t source = SourceOfImage(input);
    // A source that no longer exists gives 0, which load_images shows as broken.
    if (!OM::find(source)) return 0;
    // For a linked point the link knows through which occurrence its source was taken; otherwise
    // the occurrence is asked of the source itself.
    return parms_of<EXTRACT_point_parms>(link) ? WELD__ask_occ_tag_frm_lnk_feat(*link, source)
                                               : DIEDES_UTILS_OCC_ask_occ_of_tag(source);
}
void load_images(Data& d, const Records& points) {
    WELDUI_SPOT_mirror_translate_s& m = d.mirror_translate;
    // The first image stands for the whole set in plane, coordinate system and distances. At least
    // one of the points has to be an image, as the result of the search is used unchecked.
    const Record& first = *std::ranges::find_if(points, &Record::IsImage);
    m.mirror_plane = first.mirror_plane;
    m.translate_csys = first.translate_csys;
    // A mirrored set leaves the three distances in the dialog as they are.
    if (first.point_method == Record::Method::Translate) {
        m.x_distance = first.translate_x.text;
        m.y_distance = first.translate_y.text;
        m.z_distance = first.translate_z.text;
    }
    for (const Record& r : points) {
        // Points that are no images are entered too, with no source, so the list has one entry for
        // each edited point.
        Spot& spot = m.points.emplace_back(spot_of(r));
        spot.source = r.IsImage() ? shown_source(r.point) : 0;
        // An image without a source has lost it, while a point that is no image had none to lose.
        spot.source_status = spot.source   ? Spot::Source::given
                             : r.IsImage() ? Spot::Source::broken
                                           : Spot::Source::none;
    }
}

// Points without a stored output type count as the type that new ones will get. Of three points,
// one fixed gives mixed, three give fixed and none gives associative. An empty list counts as
// mixed.
Outputs summary(const std::vector<Spot>& spots, Record::Output of_new_ones) {
    const auto fixed = std::ranges::count(spots, Record::Output::Fixed,
                                          [&](const Spot& s) { return s.source_output_type.value_or(of_new_ones); });
    return spots.empty() || (fixed && fixed < std::ssize(spots)) ? Outputs::mixed
           : fixed                                               ? Outputs::fixed
                                                                 : Outputs::associative;
}
} // namespace

// Finds the set behind the picked feature, reads what its points store, and fills the command data
// from that. The data stays untouched when the feature belongs to no set, because the error is
// raised first.
void PointCommand::LoadEdit(Data& d, FEATURE_RECORD& picked) {
    WELDPT_set_members members = WELDPT_get_WeldFsetParms_children(&picked);
    if (members.points.empty())
        ERROR_raise(Fault::unusable_edit_data, FREC_ask_displayed_name(picked) + " belongs to no set of weld points");
    // An index from 0 up means that one point was picked and not its set. The list is cut down to
    // that point, while the set is still recorded below.
    if (members.index >= 0) {
        d.edit_point = &picked;
        members.points = {&picked};
    }
    d.edit_fset = members.set;
    d.edit_mode = Data::EditMode::editing;
    d.edit_points.assign(members.points.begin(), members.points.end());
    d.ref_sheet_feature = members.sheet;

    Records points;
    std::ranges::transform(members.points, std::back_inserter(points), WELDPT_read_parms);
    merge_face_sets(d, points);
    // Has to run before the rows are loaded, since find_rows reads the point method that is
    // settled here.
    take_options(d, points);
    WELDUI_SPOT_is_mirror_or_translate(d) ? load_images(d, points) : load_rows(d, points);
}

// ---- summaries ----------------------------------------------------------------------------------------------------

Outputs WELDUI_SPOT_get_mirror_or_translate_output_type(const Data& d) {
    // The reasons why the question does not apply are tested first, from the method to the kind of
    // editing, so the points are looked at only when a whole set is edited.
    if (!WELDUI_SPOT_is_mirror_or_translate(d)) return Outputs::other_method;
    if (!WELDUI_SPOT_is_edit_weldfset(d)) return WELDUI_SPOT_is_edit(d) ? Outputs::editing_one : Outputs::not_editing;
    return d.mirror_translate.points.empty() ? Outputs::unknown : summary(d.mirror_translate.points, d.output_type);
}
Outputs WELDUI_SPOT_get_multiple_or_single_output_type(const Data& d, int set) {
    // An index outside the rows gets the same answer as another method, and this test also
    // protects the indexing below.
    if (!WELDUI_SPOT_is_multiple_or_single(d) || set < 0 || set >= std::ssize(d.refsheet_sets))
        return Outputs::other_method;
    if (!WELDUI_SPOT_is_edit_weldfset(d)) return WELDUI_SPOT_is_edit(d) ? Outputs::editing_one : Outputs::not_editing;
    // The stored output types say something about the row only while it still has its edges.
    // Broken links or changed sections make the answer unknown, except in the fixed single case
    // that the first test lets through.
    if (!WELDUI_SPOT_is_fixed_single_none(d) &&
        (d.edit_mode == Data::EditMode::broken_links || !WELDUI_SPOT_are_sections_unchanged(d, set)))
        return Outputs::unknown;
    return summary(d.refsheet_sets[set].points, d.output_type);
}

// The equal count is tested first, so {A, B} matches {B, A} but not {A, B, C}. Two empty lists
// match, and a distance of exactly the tolerance does not.
bool WELDUI_SPOT_points_match(std::span<const Point3> recorded, std::span<const Point3> present, double tol) {
    return recorded.size() == present.size() && std::ranges::all_of(recorded, [&](const Point3& a) {
               return std::ranges::any_of(present, [&](const Point3& b) { return distance(a, b) < tol; });
           });
}
bool WELDUI_SPOT_are_sections_unchanged(const Data& d, int set) {
    if (set < 0 || set >= std::ssize(d.refsheet_sets) || !WELDUI_SPOT_is_edit(d)) return false;
    const Row& row = d.refsheet_sets[set];
    // A point that was added in the dialog has no feature or no stored output type, and so counts
    // as a change.
    if (!std::ranges::all_of(row.points, [](const Spot& s) { return s.feature && s.source_output_type; })) return false;
    // The edges of an associative point may have moved since it was stored.
    const auto is_same = [&](const WELDPT_section_points_s& stored, tag_t section) {
        // The stored section is measured where it lies now. The recorded points serve when that
        // section no longer exists.
        const auto* own = OM::find_as<SC_base>(stored.section);
        return WELDUI_SPOT_points_match(own ? EdgeMiddles(own) : stored.points,
                                        EdgeMiddles(OM::find_as<SC_base>(section)), d.scale.tol());
    };
    // The first multiple point answers for the row. A row that has none, an empty one included,
    // counts as unchanged.
    for (const Spot& spot : row.points)
        if (const Record r = WELDPT_read_parms(spot.feature); r.point_method == Record::Method::Multiple)
            return is_same(r.first_section, row.first_section) && is_same(r.second_section, row.second_section);
    return true;
}
