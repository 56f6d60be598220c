// Builds a weld point: finds its place from what it follows, and brings its point, coordinate system and attributes
// there.
#include "host/feature/smart.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/ui/display.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/pile.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/sheet/placing.h"
#include "weld/base/terms/place_text.h"
#include "weld/kinds/point/command/attributes.h"
#include "weld/kinds/point/exported.h"
#include "weld/kinds/point/images.h"
#include "weld/kinds/point/orientation.h"
#include "weld/kinds/point/row.h"
#include <fmt/format.h>

using namespace KYR;
using namespace KYR::Weld;
using Record = WELDPT_appl_data_s;

namespace {
struct Place {
    Point3 position;
    tag_list faces{};               // that it lies on
    std::optional<Vector3> guide{}; // the direction of its row
    bool oriented = false;          // by these; else its axes are those of the part
    std::optional<Matrix3> image{}; // of the axes of its source
};

// ---- one of a row -------------------------------------------------------------------------------------------------

// Nothing when the guide is gone, or the row has become too short: the record says so then.
std::optional<Place> place_in_row(Record& d, const PART_scale& scale) {
    const std::shared_ptr<const LaidRow> row = LayRow(d, scale.to_kernel);
    if (!row->guide || d.sequence_number >= std::ssize(row->places)) {
        if (d.first_section.section) d.sequence_number = Record::beyond_the_row;
        return {};
    }
    const Point3 at = d.sequence_number >= 0
                          ? row->places[d.sequence_number]
                          : WELDPT_ask_section_point(*row->guide, d.guide_distance * scale.to_kernel).point;
    return Place{at * scale.to_part, row->faces, row->guide->closest(at).tangent, true};
}

// ---- the point ----------------------------------------------------------------------------------------------------

std::optional<Place> place_of_image(const Record& d) {
    const bool mirrored = d.point_method == Record::Method::Mirror;
    if (!OM::find(d.point) || !OM::find(mirrored ? d.mirror_plane : d.translate_csys)) return {};
    const Vector3 by{d.translate_x.value, d.translate_y.value, d.translate_z.value};
    const Matrix4 m =
        mirrored ? WELDPT_ask_mirror_transform(d.mirror_plane) : WELDPT_ask_translation_in_csys(d.translate_csys, by);
    Place place{Math::apply(m, ES_ask_coordinates_of_point(d.point))};
    if (const auto axes = AxesOfSource(d.point)) place.image = ImageOfAxes(d.weld_type, *axes, m);
    return place;
}

void report_move(FEATURE_RECORD& f, const Record& d, const Point3& from, const Point3& to) {
    const bool is_lost = d.sequence_number == Record::beyond_the_row;
    if (!is_lost && distance(from, to) <= d.distance_tolerance) return;
    const int code = is_lost ? Fault::no_room_on_guide : Fault::weld_point_moved;
    FREC_log_diagnostic(f, code, fmt::format("{}; it was at {}", ERROR_decode(code), TextOf(from)));
}

// A point whose place cannot be found any more stays where it is.
Place follow_inputs(WeldPtParms& parms, Record& d) {
    const tag_t point = parms.AskPoint();
    const Point3 before = point ? ES_ask_coordinates_of_point(point) : Point3{};
    const std::optional<Place> found = d.IsImage() ? place_of_image(d) : place_in_row(d, scale_of(parms.ask_part()));
    if (!found && !point) ERROR_raise(Fault::no_point_given, "Nothing says where the weld point is to lie");
    if (d.IsImage() && !found) FREC_log_diagnostic(*d.frec, Fault::source_missing);
    const Place place = found.value_or(Place{before});
    if (!point) {
        parms.set_output_tags(std::array{POINT_create_three_scalars(parms.ask_part(), place.position)});
        return place;
    }
    if (parms.GetUpdateState() != WeldPtParms::UpdateState::edited) report_move(*d.frec, d, before, place.position);
    POINT_set_three_scalars(point, place.position);
    return place;
}

// The final point keeps its tag, name and looks, and is from now on what the given one was.
void take_over(POINT& point, const POINT& given) {
    constexpr int first_weld_marker = 38;
    const SO_parms *was = SO_ask_parms(point.ask_tag()), *now = SO_ask_parms(given.ask_tag());
    const bool same_kind = was && now && &was->ask_class() == &now->ask_class();
    if (!same_kind && point.GetMarker() < first_weld_marker) point.SetMarker(given.GetMarker());
    if (now)
        SO_replace_parms(point.ask_tag(), given.ask_tag());
    else
        POINT_set_three_scalars(point.ask_tag(), given.GetPosition());
    UPDATE_log_object_to_delete(given.ask_tag());
}

Place follow_given_point(WeldPtParms& parms, const Record& d) {
    auto *point = OM::find_as<POINT>(parms.AskPoint()), *given = OM::find_as<POINT>(d.point);
    if (!point && !given)
        ERROR_raise(Fault::no_point_given, ERROR_for_log("WELDPT_create_single: weld_ref_tag is NULL_TAG"));
    if (!point)
        parms.set_output_tags(std::array{d.point});
    else if (given && given != point)
        take_over(*point, *given);
    parms.SetInputPoint(0);

    const tag_t face = POINT_ask_surface_parms(parms.AskPoint()).face;
    const bool on_face = PX_ask_ptag_of_ky_eid(face) != BV_ENTITY_null && !RM_ask_sleep_state(face);
    return {.position = ES_ask_coordinates_of_point(parms.AskPoint()),
            .faces = {face},
            .oriented = on_face && d.output_type == Record::Output::Associative};
}

// ---- what hangs on it ---------------------------------------------------------------------------------------------

// The normal of the sheet under the point is z; y runs along the guide, or where it has last been. Of an image it is
// the source that counts.
std::optional<Matrix3> surroundings_of(const Place& place, const std::optional<Matrix3>& before) {
    if (place.image) return place.image;
    const auto under = place.oriented ? FaceFinder(place.faces).nearest(place.position) : std::nullopt;
    if (!under) return {};
    if (place.guide) return MTX3_init_y_z(*place.guide, under->normal);
    return before ? LeantTo(*before, under->normal) : MTX3_init_z(under->normal);
}
// Whatever axes the user has given it, the point keeps them to its sheet and guide, or to its source.
void turn_along(WeldPtParms& parms, const Record& d, const Place& place) {
    const std::optional<Matrix3> before = parms.GetSurroundings(), now = surroundings_of(place, before);
    if (!now || (before && MTX3_is_equal(*before, *now, 1e-9))) return;
    parms.SetSurroundings(*now);
    if (!before) return;
    ES_replace_matrix_of_entity(d.csys, TurnedAlong(ES_ask_matrix_values_of_entity(d.csys), *before, *now));
    WriteAxes(d);
}

// An opening that is measured may be, or have become, another than the user thinks.
void check_opening(const Record& d, const Point3& p) {
    if (d.weld_type != Kind::measurement_hole && d.weld_type != Kind::measurement_slot) return;
    const std::string complaint = WELDPT_is_creating_on_slot_or_hole(d.weld_type, d.face_set_info, p).complaint;
    if (!complaint.empty()) FREC_log_diagnostic(*d.frec, wrong_opening, complaint);
}

// Axes are found once. Later they are the user's, and only move along.
void place_csys(WeldPtParms& parms, Record& d, const Place& place) {
    if (d.csys)
        es4520(d.csys, place.position);
    else {
        auto* csys = OM::create<CSYS>(parms.ask_part());
        csys->SetOrigin(place.position);
        if (place.oriented)
            csys->SetAxes(Orient({d.weld_type, d.face_set_info, d.spacing_calc_method, d.section_plane}, place.position,
                                 place.faces, place.guide));
        parms.SetCsys(d.csys = csys->ask_tag());
    }
    turn_along(parms, d, place);
}

std::optional<PlaceInOpening> find_opening(const Record& d, const Point3& metres) {
    if (!Is(d.weld_type, Trait::in_opening)) return {};
    for (const WELDPT_face_set_s& sheet : d.face_set_info.face_sets)
        for (const tag_t face : sheet.faces)
            if (const RimOfOpening rim = FindRimOfOpening(PX_ask_ptag_of_ky_eid(face), metres); !rim.edges.empty())
                return InOpening(metres - rim.centre, rim.axis);
    return {};
}
Point3 place_on_sheet(const Record& d, const Point3& p) {
    const PART_scale scale = scale_of(d.frec->ask_part());
    const tag_list faces = d.face_set_info.AllFaces();
    const BV_ENTITY_t face = faces.empty() ? BV_ENTITY_null : PX_ask_ptag_of_ky_eid(faces[0]);
    return p + WayOntoSheet(d.weld_type, face, p * scale.to_kernel) * scale.to_part;
}
// Of each sheet the nearest place.
std::vector<Join::RangeHit> find_sheets(const Record& d, const Point3& p) {
    std::vector<Join::RangeHit> hits;
    for (const WELDPT_face_set_s& sheet : d.face_set_info.face_sets)
        if (const auto hit = sheet.faces.empty() ? std::nullopt : Join::RangeArrayOccurrences(p, sheet.faces))
            hits.push_back(*hit);
    return hits;
}
// It measures where its sheet ends, along Y. Another edge that leads away from a corner is not its own.
bool has_left_border(const WeldPtParms& parms, const Record& d, const Point3& metres) {
    if (d.weld_type != Kind::measurement_trim) return false;
    BV_list edges;
    for (const tag_t face : d.face_set_info.AllFaces())
        std::ranges::copy(BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(face)), std::back_inserter(edges));
    const double near = FindingTolerance() + BV_SESSION_ask_precision();
    const auto has_edge_at = [&](double along, double reach) {
        const Vector3 y = d.csys ? ES_ask_matrix_values_of_entity(d.csys).y : Vector3{};
        return BV_range(edges, metres + y * along).distance <= reach;
    };
    if (edges.empty() || !has_edge_at(0, near)) return !edges.empty();
    return !parms.IsWeldCsysDefault() && !has_edge_at(4 * near, 2 * near) && !has_edge_at(-4 * near, 2 * near);
}
bool is_beside_sheets(const WeldPtParms& parms, const Record& d, const Point3& p,
                      const std::vector<Join::RangeHit>& hits) {
    const PART_scale scale = scale_of(d.frec->ask_part());
    if (has_left_border(parms, d, p * scale.to_kernel)) return true;
    if (const auto place = find_opening(d, p * scale.to_kernel)) return Utils::HasLeftItsOpening(*place);
    // A weld may lie within its sheets, whereas what is measured or held is their surface.
    const double most =
        Is(d.weld_type, Trait::joins_sheets) ? HUGE_VAL : FindingTolerance() + BV_SESSION_ask_precision();
    const bool ends_there = d.weld_type == Kind::measurement_trim; // and its border was asked
    const auto has_left = [&](const Join::RangeHit& hit) {
        return (!ends_there && HasLeft(p, hit, scale)) || hit.distance * scale.to_kernel > most;
    };
    return std::ranges::any_of(hits, has_left) ||
           (hits.size() == d.face_set_info.face_sets.size() && HasLeftItsPile(d.frec->ask_tag(), p, hits));
}
// Datums and measurements may be put beside their sheets: only those that once lay there have left them.
void report_lost_sheets(WeldPtParms& parms, const Record& d, bool is_placed_anew) {
    if (parms.AskPoint()) {
        const Point3 p = place_on_sheet(d, ES_ask_coordinates_of_point(parms.AskPoint()));
        check_opening(d, p);
        const std::vector<Join::RangeHit> hits = find_sheets(d, p);
        const bool is_beside = is_beside_sheets(parms, d, p, hits);
        if (is_placed_anew) parms.SetLaidOnSheets(!is_beside);
        Utils::NoteOffPlates(*d.frec, is_beside && (parms.GetLaidOnSheets() || Is(d.weld_type, Trait::joins_sheets)));
        Utils::NoteOnSlope(*d.frec, !Is(d.weld_type, Trait::aid) && LiesOnSlope(hits));
    }
    const WELDPT_links links = WELDPT_ask_links(parms);
    if (!links.broken || links.out_of_date || !parms.AskPoint()) return;
    const bool joins_plates = !d.face_set_info.face_sets.empty() || d.IsImage(); // others may stand alone
    if (joins_plates) FREC_log_diagnostic(*d.frec, missing_parts_alert);
    constexpr int last_colour = 216;
    const int colour = AskPreferencesOf(parms.ask_part())[Preference::retained_color];
    if (colour >= 1 && colour <= last_colour) ES_write_color(parms.AskPoint(), colour);
    DSS_REGEN_regen_object(parms.AskPoint());
}

void follow_control_directions(WeldPtParms& parms, Record& d) {
    TakeControlDirections(d);
    WriteControlDirections(d, d.frec->ask_tag());
    parms.SetFirstReference(d.datum_first_ref_direction);
    parms.SetSecondReference(d.datum_second_ref_direction);
}
} // namespace

int WeldPtParms::apply_feature(ApplData& data) {
    auto& d = static_cast<Record&>(data);
    if (GetUpdateState() == UpdateState::frozen) {
        report_lost_sheets(*this, d, false);
        return 0;
    }
    const bool existed = AskPoint() != 0, is_edited = GetUpdateState() == UpdateState::edited;
    const Point3 before = existed ? ES_ask_coordinates_of_point(AskPoint()) : Point3{};
    const bool given = !d.IsImage() && (d.point_method != Record::Method::Multiple || d.point);
    const Place place = given ? follow_given_point(*this, d) : follow_inputs(*this, d);
    place_csys(*this, d, place);
    if (existed) DSS_REGEN_regen_object(d.csys);
    if (is_edited) DSS_REGEN_regen_object(AskPoint());
    const bool stays = is_edited && existed && distance(before, place.position) <= d.distance_tolerance;
    const bool is_placed_anew = GetUpdateState() != UpdateState::following && !stays;
    SetUpdateState(d.output_type == Record::Output::Associative ? UpdateState::following : UpdateState::frozen);

    SetPosition(d.frec->ask_tag(), place.position);
    if (ES_is_entity_named(AskPoint())) ES_edit_att_display_location(AskPoint(), place.position);
    report_lost_sheets(*this, d, is_placed_anew);
    if (d.IsImage()) follow_control_directions(*this, d);
    if (d.IsImage() && POINT_is_extracted_point(d.point)) ES__geom_set_condemned(d.point); // goes with its last user
    return 0;
}

WELDPT_position WELDPT_compute_position(Record& d) {
    const auto place = d.IsImage() ? place_of_image(d) : place_in_row(d, scale_of(PartAtWork()));
    if (!place) return {};
    return {place->position, surroundings_of(*place, {}).value_or(Matrix3{})};
}
