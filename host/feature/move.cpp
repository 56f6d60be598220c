// Asks each feature to move what places it, lets the update do the rest, and looks whether all have arrived.
#include "host/feature/build.h"
#include "host/feature/commands.h"
#include "host/feature/faults.h"
#include "host/feature/fset.h"
#include "host/geometry/curve.h"
#include "host/om/update.h"
#include "host/part/measure.h"
#include "host/part/xform.h"
#include <algorithm>

using namespace KYR;

static void move_imported_bodies(FEATURE_RECORD& f, const Matrix4& m) {
    const BV_ENTITY_t move = XFORM_create_kernel_transform(m, f.ask_part());
    for (const tag_t t : FREC_ask_body_eids(f)) {
        BREF& body = *OM::find_as<BREF>(t);
        Build::forget_changes(body); // those who cut it do so again in the new place
        BV_BODY_transform(body.ask_body(), move);
        UPDATE_log_object_to_update(t);
    }
    BV_ENTITY_delete(move);
}

// Where a feature lies: at its first point, else in the middle of its first curve or body; a set where its members do.
static std::vector<Point3> places_of(const FEATURE_RECORD& f) {
    std::vector<Point3> out;
    if (FSET_frec_is_a_group(&f)) {
        for (const FEATURE_RECORD* member : FSET_ask_group_members(f))
            std::ranges::copy(places_of(*member), std::back_inserter(out));
        return out;
    }
    const tag_list made = FREC_ask_rm_children(f);
    if (const auto point = std::ranges::find_if(made, OM::find_as<POINT>); point != made.end())
        return {ES_ask_coordinates_of_point(*point)};
    if (const auto curve = std::ranges::find_if(made, OM::find_as<CURVE>); curve != made.end())
        return {CurveEvaluator(*curve).centroid()};
    if (const tag_t body = FREC_ask_body_eid(f)) out.push_back(ES_ask_centroid(body));
    return out;
}

[[noreturn]] static void refuse(const FEATURE_RECORD& f, const std::string& cause, int code = Fault::cannot_be_moved) {
    ERROR_raise(code, FREC_ask_displayed_name(f) + " cannot be moved: " + cause);
}

void FREC_move_features(tag_t part, std::span<FEATURE_RECORD* const> features, const Matrix4& m) {
    constexpr char follows[] = "it follows what it was made from";
    if (!XFORM_is_rigid(m))
        ERROR_raise(Fault::wrong_argument, "Features can be shifted and turned, but not scaled or mirrored");
    std::map<tag_t, std::vector<Point3>> places; // of each feature once
    for (FEATURE_RECORD* f : features) {
        if (!f || !f->GetParms() || f->ask_part() != part)
            ERROR_raise(Fault::wrong_argument, "Only features of the part itself can be moved");
        if (f->IsSuppressed()) refuse(*f, "it is suppressed");
        if (!f->GetParms()->CanBeMoved() || (places[f->ask_tag()] = places_of(*f)).empty()) refuse(*f, follows);
    }

    UNDO_scope undo("move features");
    for (const auto& [t, before] : places) {
        FEATURE_RECORD& f = *OM::find_as<FEATURE_RECORD>(t);
        if (parms_of<BREP_PARMS>(&f)) move_imported_bodies(f, m);
        if (const int code = f.GetParms()->TransformGeometry(f, m)) refuse(f, ERROR_decode(code), code);
        UPDATE_log_object_to_update(t);
    }
    UPDATE_do_update().raise();

    const double tolerance = fine * PART_ask_bv_scale_factors(part).to_part;
    const auto has_arrived = [&](const Point3& was, const Point3& is) {
        return distance(apply(m, was), is) < tolerance;
    };
    for (const auto& [t, before] : places)
        if (const FEATURE_RECORD& f = *OM::find_as<FEATURE_RECORD>(t);
            !std::ranges::equal(before, places_of(f), has_arrived))
            refuse(f, follows);
    undo.keep();
}
