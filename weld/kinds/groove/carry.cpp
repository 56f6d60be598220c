// The groove weld that a mirrored or translated copy of one becomes. It cuts its plates as the original does.
#include "weld/base/reconnect/carry.h"
#include "host/kernel/topology.h"
#include "host/part/in_part.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/links.h"
#include "weld/kinds/groove/profile.h"
#include "weld/kinds/groove/terms.h"

using namespace KYR;
using namespace KYR::Weld;
using Record = GWELD_appl_data_s;

static PathCurves path_of(Record& r) { // and measures the gap
    GWELD_preview_data_s preview;
    if (const int code = GWELD_ask_preview_info(r, preview)) {
        GWELD_check_preview(r);
        ERROR_raise(code);
    }
    for (const tag_t flank : preview.flank_curves) OM::destroy(OM::find(flank));
    return {preview.curves, preview.closed, r.distance_tol};
}

static WeldedStretch stretch_of(Record& r) {
    const InPartOf working(*r.frec);
    const PathCurves path = path_of(r);
    if (r.skip_method != GWELD_method::skip)
        return {path, {std::max(r.start_distance.value, 0.), std::max(r.end_distance.value, 0.)}};
    const std::vector<SkipSegment> row = Groove::LayOutSegments(r, path.course.length(), path.closed);
    if (r.sequence_number >= std::ssize(row)) ERROR_raise(Fault::no_room_for_segment);
    return {path, {row[r.sequence_number].start, row[r.sequence_number].end}};
}

// The copy of another segment may have cut this groove along the whole joint.
static bool is_cut_already(const Record& original, const Record& now) {
    const Groove::Sizes sizes(original.section, original.scale);
    const auto gap = [](const Record& r) { return r.section.measured_root_opening * r.scale.to_kernel; };
    const double widened = TopWidth(sizes);
    return !sizes.prepared && widened > fine && std::abs(gap(now) - gap(original) - widened) < fine;
}

// Bars have a groove on either side, and a pick on their line of contact leaves the choice to the axes of the part,
// which a move does not take along. The top of the weld tells the side for certain.
static void pick_at_the_top(Record& r, const FEATURE_RECORD& weld) {
    const tag_t body = FREC_ask_body_eid(weld), root = GWELD_ask_centerline_curve(&weld);
    if (!IsFlared(r.section.groove_shape) || !body || !root) return;
    const InPartOf working(weld);
    const CurveEvaluator contact(root);
    std::vector<Point3> places;
    for (const BV_ENTITY_t edge : BV_BODY_ask_edges(PX_ask_ptag_of_ky_eid(body)))
        places.push_back(DFM_ask_start_mid_end_pts(pxlook(edge))[1]);
    r.first_set.help_point = r.second_set.help_point =
        std::ranges::max(places, {}, [&](const Point3& p) { return contact.closest(p).distance; });
}

static void carry_plates(const Carry& carry, Record& r, std::vector<tag_list> faces) {
    faces.resize(2);
    const bool one_plate = r.number_of_face_sets == 1;
    SC_collector* first = carry.Collector(faces[0], Groove::LinkMethodFor(r));
    SC_collector* second = one_plate ? first : carry.Collector(faces[1], Groove::LinkMethodFor(r));
    for (const auto& [plate, collector] : {std::pair{&r.first_set, first}, {&r.second_set, second}}) {
        const GWELD_data_set_s old = std::exchange(*plate, {});
        plate->faces = collector->ask_tag();
        plate->bottom_edges = OM_ask_object_tag(carry.Edges(OM::find_as<SC_section>(old.bottom_edges), *collector));
        plate->top_edges = OM_ask_object_tag(carry.Curves(OM::find_as<SC_section>(old.top_edges)));
        plate->normal_reversed = old.normal_reversed;
        if (old.seed_face) GWELD_set_help_point(*plate, carry.Place(old.help_point));
    }
    if (one_plate) r.second_set.faces = SC_collectorFactory::object(first->ask_part())->ask_tag();
}

FEATURE_PARMS& WeldGrooveBCParms::Carried(Carry& carry) {
    Record r = ReadGroove(*Feature());
    Record original = r;
    const WeldedStretch stretch = stretch_of(original);
    GWELD_evaluate_help_points(r);
    pick_at_the_top(r, *Feature());
    if (FEATURE_RECORD* cutting = CuttingSegment(Feature()); // whose copy cuts the plates for the others, if it has one
        cutting != Feature() && !parms_of<WeldGrooveBCParms>(cutting)->IsParentOfTransform())
        r.prepare_edges = ReadGroove(*cutting).prepare_edges;
    r.frec = nullptr;
    r.joint = 0;                            // between other plates
    r.start_distance = r.end_distance = {}; // they follow from where it lies
    carry.Values<WeldGrooveBCParms>(r);
    carry_plates(carry, r, carry.FindFaces(AskParentFaces().faces));

    Record now = r;
    const Carry::Limits limits = carry.OnPath(stretch, path_of(now));
    if (is_cut_already(original, now)) {
        r.section.groove_type = GWELD_edges::prepared;
        r.prepare_edges = GWELD_preparation::none;
    }
    if (limits.across)
        ERROR_raise(Fault::no_start_in_closed_groove, "The weld would run across the start of its groove");
    r.start_distance = {nullptr, EXP_format_value(limits.start), limits.start};
    r.end_distance = {nullptr, EXP_format_value(limits.end), limits.end};
    if (limits.reversed) std::swap(r.taper_start, r.taper_end);
    r.skip_method = GWELD_method::continuous; // a segment is a plain weld between its ends from now on
    r.sequence_number = 0;
    return carry.Parms<WeldGrooveBCParms>(r);
}
