// Keeps the images of the command where their sources and the transform put them.
#include "weld/kinds/point/command/sources.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/sheet/placing.h"
#include "weld/kinds/point/command/attributes.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/images.h"
#include "weld/kinds/point/queries.h"

using namespace KYR::Weld::PointCommand;

// True for objects whose coordinates come in absolute space and must be brought into the work
// part; others are in its space already.
static bool is_shown_by_root(tag_t t) { return OCC_is_occurrence(t) || !KYR::Weld::IsAtHome(t); }
Point3 WELDPT__ask_point_in_work_occurrence(tag_t point) {
    const Point3 at = ES_ask_coordinates_of_point(point);
    return is_shown_by_root(point) ? CONTEXT_adjust_point(CONTEXT_ABSOLUTE, at, CONTEXT_WORK_PART) : at;
}

namespace KYR::Weld::PointCommand {
namespace {
std::optional<Matrix3> axes_of_source(tag_t source) {
    const tag_t csys = WELDPT_ask_frec_csys(WeldOf(source));
    if (!csys) return {};
    Matrix3 axes = ES_ask_matrix_values_of_entity(csys);
    // The coordinate system belongs to the prototype, so its directions are first turned as the
    // component is. Only then does the change from absolute space to the work part below apply.
    if (OCC_is_occurrence(source))
        for (Vector3* v : {&axes.x, &axes.y, &axes.z}) *v = OCC_transform_direction(source, *v);
    return is_shown_by_root(source) ? CONTEXT_adjust_matrix(CONTEXT_ABSOLUTE, axes, CONTEXT_WORK_PART) : axes;
}

// The source is brought into the work part before the transform is applied, because the transform
// is given in that space. Without `with_axes` only the position changes and the axes stay as they
// are.
void place(Spot& spot, const Matrix4& transform, bool with_axes) {
    spot.point = Math::apply(transform, WELDPT__ask_point_in_work_occurrence(spot.source));
    if (!with_axes) return;
    const auto axes = axes_of_source(spot.source);
    spot.default_csys = true;
    // A source without a coordinate system gives default axes, which also replace those the spot
    // had from an earlier source.
    spot.SetAxes(axes ? ImageOfAxes(KindOf(spot.source), *axes, transform) : Matrix3{});
}

// Characteristics of a source that is itself a weld point are added behind those the spot has; a
// plain point adds none. Without a transform the source is only remembered, and FollowSources
// places the spot once the plane or system is there.
void take_source(Spot& spot, tag_t source, const std::optional<Matrix4>& transform) {
    Characteristics list = spot.AskCharacteristics();
    if (const FEATURE_RECORD* weld = WeldOf(source); WELDPT_is_weldpt_type(weld))
        for (Characteristic& c : WELDUI_SPOT_ask_weldpt_feat_charx(weld, KindOf(source))) list.push_back(std::move(c));
    spot.charx = std::move(list);
    spot.source = source;
    spot.source_status = Spot::Source::given;
    if (transform) place(spot, *transform, true);
}

tag_list points_of(tag_span objects) {
    OM::Set points;
    for (const tag_t object : objects) {
        tag_t point = WELDPT_objects_to_final_points({&object, 1})[0];
        // A point found in the prototype is exchanged for its occurrence beside the picked object,
        // so that it is measured where the user sees it.
        if (!OCC_is_occurrence(point)) point = OCC_establish_beside(object, point);
        if (!OM::find_as<POINT>(DIEDES_UTILS_OCC_ask_prototype_of_tag(point)))
            ERROR_raise(Fault::wrong_argument, "Weld points are made from points and from other weld points only");
        // The set merges objects that lead to the same point, so a point picked twice gives one
        // source.
        points.insert(DIEDES_UTILS_OCC_ask_occ_of_tag(point));
    }
    return {points.begin(), points.end()};
}
} // namespace

std::optional<Matrix4> TransformOfSources(const Data& d) {
    const WELDUI_SPOT_mirror_translate_s& m = d.mirror_translate;
    if (WELDUI_SPOT_is_from_points(d)) return Matrix4{};
    // If the plane no longer exists, this falls through to the next test, which returns nothing
    // because the method is not Translate.
    if (d.point_method == Record::Method::Mirror && OM::find(m.mirror_plane))
        return WELDPT_ask_mirror_transform(m.mirror_plane);
    if (d.point_method != Record::Method::Translate || !OM::find(m.translate_csys)) return {};
    return WELDPT_ask_translation_in_csys(m.translate_csys, {EXP_ask_value_of_exp_str(m.x_distance),
                                                             EXP_ask_value_of_exp_str(m.y_distance),
                                                             EXP_ask_value_of_exp_str(m.z_distance)});
}

void SetSources(Data& d, tag_span objects) {
    if (objects.empty()) return;
    // Raises on a wrong object before any spot is touched, so the old sources survive a refused
    // selection.
    const tag_list sources = points_of(objects);
    const auto transform = TransformOfSources(d);
    std::vector<Spot>& spots = d.mirror_translate.points;
    if (WELDUI_SPOT_is_edit_one_weldpt(d)) {
        // When one weld point is edited it changes its source in place; the first source counts
        // and the other spots stay.
        for (Spot& spot : spots)
            if (spot.feature == d.edit_point) take_source(spot, sources[0], transform);
        return;
    }
    OM::Set fresh(sources);
    // The erase does two jobs: it tells whether the source is still chosen, and takes it out of
    // `fresh` so that it is not added again. With spots A, B and a fixed C, choosing B and D drops
    // A, keeps B and C, and leaves D to be added.
    std::erase_if(spots,
                  [&](const Spot& s) { return s.source_status != Spot::Source::none && !fresh.erase(s.source); });
    for (const tag_t source : fresh) take_source(spots.emplace_back(), source, transform);
}

void FollowSources(Data& d) {
    const auto transform = TransformOfSources(d);
    // Spots whose source is gone, and all of them while there is no transform, keep their last
    // place.
    for (Spot& spot : d.mirror_translate.points)
        if (transform && OM::find(spot.source)) // a stored translation keeps the axes that the user may have given it
            place(spot, *transform, d.point_method == Record::Method::Mirror || !spot.feature);
}
} // namespace KYR::Weld::PointCommand
