// What a fillet weld tells of its path and its legs, and the weld that a mirrored or translated copy of one becomes.
#include "weld/base/reconnect/carry.h"
#include "host/part/in_part.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/fillet/skip.h"
#include <numbers>

namespace KYR::Weld {
using Record = FILLWELD_appl_data_s;

// Takes a copy of the record, since the build may write into it, as AskLeg relies on, and callers
// go on with their own.
static PathCurves path_of(Record r) {
    const auto [code, path] = FILLWELD_create_fillet_weld_under_mark(r);
    if (code) FILLWELD_refuse_path(r, code);
    // The build also hands back objects for the section legs. Only the curves are wanted here, so
    // these are destroyed.
    for (const tag_t leg : path.section_legs) OM::destroy(OM::find(leg));
    return {path.curves, path.closed, r.distance_tol};
}

double FilletWeldParms::AskLeg() const {
    FILLWELD_appl_data_s d = ReadFillet(*Feature());
    const double told = d.face_set1.leg.value;
    // With the toggle on, the stored value is the throat. The build below writes the leg that
    // follows from it into d, so d may be read only after that call. If the build fails, the leg
    // is that of an even weld in a right angle: a throat of 5 gives about 7.07.
    if (!d.throat_toggle) return told;
    const InPartOf working(*Feature());
    const UNDO_scope only_looking("leg");
    const bool is_found = !FILLWELD_create_fillet_weld_under_mark(d).code;
    return is_found ? d.face_set1.leg.value : told * std::numbers::sqrt2; // without its plates
}

// Hands over the path's length and a way to turn a point into a distance: from the start of the
// path to the place on it nearest to the point.
static void take_limits_from_points(Record& r, const CurveEvaluator& path) {
    FILLWELD_take_limits_from_points(
        r, path.length(), [&](const Point3& p) { return path.length(path.first(), path.closest(p).parameter); });
}

// The weld stays where a point held it that goes.
void FilletWeldParms::on_logged_as_dependent(OM::Object& deleted) try {
    FilletBase::on_logged_as_dependent(deleted);
    const auto at = [this](int i) { return GetSingleDieDesItems<ItemKind::Tag>(9, i); };
    // Other objects are logged here too; for these it ends before the path is built.
    if (!Feature() || (at(0) != deleted.ask_tag() && at(1) != deleted.ask_tag())) return;
    Record r = ReadFillet(*Feature());
    take_limits_from_points(r, path_of(r).course);
    // Only the limit whose own point goes is written, as a fixed number: if the start was measured
    // at 30, its expression becomes 30.
    for (const auto& [point, limit] : {std::pair{r.start_path_ref, &r.start}, {r.end_path_ref, &r.end}})
        if (point == deleted.ask_tag() && limit->exp) EXP_edit_exp(*limit->exp, EXP_format_value(limit->value));
} catch (...) { ERROR_acknowledge(); } // without its plates there is no path either

// The record must still name its feature, since frec is followed at once.
static WeldedStretch stretch_of(Record r) {
    const InPartOf working(*r.frec);
    const PathCurves path = path_of(r);
    const CurveEvaluator& c = path.course;
    take_limits_from_points(r, c);
    if (!r.skip_weld) return {path, {r.start.value, r.end.value, r.direct_toggle}};
    const std::vector<SkipSegment> row = FILLWELD_compute_skip_weld_trim_locations(r, c.length(), path.closed).segments;
    // The index counts from 0: in a row of five segments, 4 is the last that passes and 5 raises.
    if (r.segment_index >= std::ssize(row)) ERROR_raise(Fault::no_room_for_segment);
    const SkipSegment& own = row[r.segment_index];
    return {path, {own.start, own.end, own.across}};
}

static void carry_plate(const Carry& carry, FILLWELD_face_set_s& plate, tag_span faces, const Point3& on_the_weld) {
    const SC_collector& collector = *carry.Collector(faces);
    plate.collector = collector.ask_tag();
    plate.section = OM_ask_object_tag(carry.Edges(OM::find_as<SC_section>(plate.section), collector));
    // Without a picked face, the search starts from the middle of the weld. It looks on the new
    // collector, which therefore has to be in the record already. When nothing is found, the seed
    // is empty.
    const Seed seed =
        NearestSeed(plate.collector, carry.Place(plate.seed_face ? plate.seed_point : on_the_weld)).value_or(Seed{});
    plate.seed_face = seed.face;
    plate.seed_parameters = seed.parameters;
    plate.seed_point = seed.point;
}

static void carry_limits(const Carry& carry, Record& r, const WeldedStretch& stretch) {
    // Builds the path on the new plates, so both have to be carried before this.
    const Carry::Limits limits = carry.OnPath(stretch, path_of(r));
    r.start = {nullptr, EXP_format_value(limits.start), limits.start};
    r.end = {nullptr, EXP_format_value(limits.end), limits.end};
    r.direct_toggle = limits.across;
    // The ends of a segment are not the points that limit the whole row, so a skip weld drops
    // them, as does a stretch across the closing point.
    for (tag_t* point : {&r.start_path_ref, &r.end_path_ref})
        *point = r.skip_weld || limits.across ? 0 : carry.Point(*point);
    if (limits.reversed) std::swap(r.start_path_ref, r.end_path_ref);
}

FEATURE_PARMS& FilletWeldParms::Carried(Carry& carry) {
    Record r = ReadFillet(*Feature());
    // Has to come before frec is cleared, and while the old plates and limits are still in the
    // record.
    const WeldedStretch stretch = stretch_of(r);
    std::vector<tag_list> faces = carry.FindFaces(AskParentFaces().faces);
    // A plate for which no faces were found gets an empty list, so that both can be indexed below.
    faces.resize(2);

    r.frec = nullptr;
    r.start = r.end = {};      // they follow from where it lies
    r.stored_path_length = 0;  // what stands there is looked up anew
    r.only_where_open = false; // its original may fill the joint
    carry.Values<FilletWeldParms>(r);
    carry_plate(carry, r.face_set1, faces[0], stretch.middle);
    carry_plate(carry, r.face_set2, faces[1], stretch.middle);
    carry_limits(carry, r, stretch);
    // Not earlier, because carry_limits still asks skip_weld whether to drop the points.
    r.skip_weld = false; // a segment is a plain weld between its ends from now on
    r.segment_index = 0;
    return carry.Parms<FilletWeldParms>(r);
}
} // namespace KYR::Weld
