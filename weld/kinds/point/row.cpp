// Lays rows of weld points out, once for all their points.
#include "weld/kinds/point/row.h"
#include "host/om/update.h"
#include "weld/base/sheet/placing.h"

namespace KYR::Weld {
using Record = WELDPT_appl_data_s;

std::optional<CurveEvaluator> GuideOfRow(const Record& d, tag_span faces) {
    // The sections are looked up by their tags on every call, and the offset and tolerance go in
    // unscaled, in contrast to PlacesOfRow.
    return GuideOnFaces({d.location, OM::find_as<SC_section>(d.first_section.section),
                         OM::find_as<SC_section>(d.second_section.section), d.offset_distance.value,
                         d.extend_method == Record::Extend::Boundary, d.distance_tolerance, d.section_plane},
                        faces);
}

std::vector<Point3> PlacesOfRow(const Record& d, const CurveEvaluator& guide, double scale) {
    // Distances are scaled but a number of points is not: with a scale of 0.001, a spacing of 50
    // becomes 0.05, while 5 points stay 5.
    const bool counted = d.spacing_method == Record::Spacing::NumPoints;
    const Join::Spacing spacing{d.start_distance.value * scale, d.end_distance.value * scale,
                                counted ? Join::Number : Join::Distance,
                                counted ? d.number_of_points.value : d.spacing_distance.value * scale,
                                static_cast<Join::SpacingMethod>(d.spacing_calc_method)};
    return Join::CalculateWeldPointCoordinates(guide, spacing, d.distance_tolerance * scale).points;
}

// All that a row follows from. The points of one command share their sections.
static auto definition_of(const Record& d) {
    // Leaves out what differs from point to point, such as the sequence number, or the points of a
    // row could not share it. A new field that shapes the row must be added here, or a stale row
    // would be returned.
    return std::tuple{UPDATE_ask_round(),        d.first_section.section,  d.second_section.section,
                      d.ref_sheet_faces.section, d.section_plane,          d.location,
                      d.extend_method,           d.spacing_method,         d.spacing_calc_method,
                      d.offset_distance.value,   d.start_distance.value,   d.end_distance.value,
                      d.spacing_distance.value,  d.number_of_points.value, d.distance_tolerance};
}

std::shared_ptr<const LaidRow> LayRow(const Record& d, double to_kernel) {
    // One row is remembered, the latest. Callers share its ownership, so a row they hold outlives
    // its replacement here.
    static decltype(definition_of(d)) last_definition;
    static std::shared_ptr<const LaidRow> last;
    // A round of 0 prevents reuse, so such a call lays the row out afresh.
    if (UPDATE_ask_round() && definition_of(d) == last_definition) return last;

    auto row = std::make_shared<LaidRow>();
    if (const auto* sheet = OM::find_as<SC_base>(d.ref_sheet_faces.section))
        for (const SC_entity& e : sheet->AskEntities()) row->faces.push_back(e.entity);
    row->guide = GuideOfRow(d, row->faces);
    if (row->guide) row->places = PlacesOfRow(d, *row->guide, to_kernel);
    // A row without a guide is remembered too, with no places, so its other points do not repeat
    // the attempt in the same round.
    last_definition = definition_of(d);
    return last = row;
}
} // namespace KYR::Weld
