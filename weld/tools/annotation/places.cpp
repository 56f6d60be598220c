// Finds the object and the point for a leader, by what a weld consists of: a point, curves, or a body.
#include "weld/tools/annotation/places.h"
#include "host/kernel/topology.h"
#include "host/part/in_part.h"
#include "host/weld/weldsym.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/shown.h"
#include "weld/base/geometry/display_info.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/derived/compound.h"
#include "weld/kinds/joint/joint_split.h"
#include "weld/kinds/mark/queries.h"
#include "weld/kinds/point/chains.h"

namespace KYR::Weld {

// Works out which object stands for a weld, where a leader ends on it and along which direction it
// is best seen. AskLabelPlace and AskDrawingPlace both replace a set or a master by its first
// weld, then branch by kind to the helpers for points, curves and bodies. AskSymbolWeld comes
// before AskDrawingPlace: it reduces the different picks of one weld to a single tag, by which the
// caller can drop repeats. A place whose shown object is 0 has nothing to stand for the weld.
static bool seen_as_curve(const FEATURE_RECORD* f) {
    const auto* weld = parms_of<WeldParms>(f);
    return weld && Is(weld->Kind(), Trait::seen_as_curve);
}
static bool is_set(const FEATURE_RECORD* f) { return f && FSET_frec_is_a_group(f); }
static bool is_curve(tag_t t) { return OM::find_as<CURVE>(t); }
static tag_t first_object(const FEATURE_RECORD& f) { // its body, or the first of its curves
    const auto* weld = parms_of<WeldParms>(&f);
    if (!weld) return 0;
    const tag_t own = first_of(weld->AskBodyIds());
    return own ? own : first_of(AskWeldObjectsOfFeature(&f));
}
// A set and the master of marks show nothing themselves: their first weld stands for them.
static FEATURE_RECORD* first_weld(FEATURE_RECORD* f) {
    // A record without weld parameters comes back unchanged; AskLabelPlace and AskDrawingPlace
    // test for that afterwards.
    if (!parms_of<WeldParms>(f)) return f;
    if (is_set(f)) {
        // Sets inside the set are passed over. If no member qualifies, the set itself is returned,
        // and AskDrawingPlace turns it down.
        for (FEATURE_RECORD* member : FSET_GetAllMembersOfFeatureSet(*f))
            if (!is_set(member) && parms_of<WeldParms>(member) && WELD_IsAWeldFeature(member)) return member;
    } else if (Utils::AskJointmarkFrec(f) == f) {
        for (auto* element : OM::referencing<FEATURE_RECORD>(f->ask_tag())) {
            // Other records may refer to the master too, so only one that names it as its master
            // counts.
            if (const auto* weld = parms_of<WeldParms>(element); weld && weld->AskMaster() == f) return element;
        }
    }
    return f;
}

// ---- points, curves and bodies ------------------------------------------------------------------------------------

static LeaderPlace at_point(FEATURE_RECORD& f, const DiscreteWeld& discrete) {
    const WeldParms& weld = *parms_of<WeldParms>(&f);
    const tag_t point = weld.AskPoint(), body = FREC_ask_body_eid(f);
    // Without its point the weld is still named, but shown and end stay 0, from which
    // AskDrawingPlace makes nothing.
    if (!OM::find(point)) return {&f};
    LeaderPlace place{&f, point, point, ES_ask_coordinates_of_point(point)};
    // Only the shown object changes here; the leader still ends on the point. A spot is shown by
    // its body if it has one and either doesn't stand for itself or has its point on the discarded
    // layer.
    if (!discrete.IsSpot())
        place.shown = f.GetParms()->AskOwningBody(); // the curve of its symbol
    else if (body && (!discrete.StandsForItself() || ES_ask_entity_layer(point) == LAYER_discarded))
        place.shown = body;
    // Without a coordinate system the direction stays empty, so no view is preferred for it.
    if (const tag_t csys = weld.AskCoordinateSystem()) place.direction = ES_ask_matrix_values_of_entity(csys).z;
    return place;
}

static LeaderPlace middle_of_curve(FEATURE_RECORD* f, tag_t curve) {
    // Halved by length, as the parameter need not run evenly along a curve: with a length of 80
    // the leader ends 40 from the start. The tangent as direction favours a view that looks along
    // the curve.
    const CurveEvaluator course(curve);
    const double half = course.parameter_at(course.length() / 2);
    return {f, curve, curve, course.at(half).point, course.tangent(half)};
}

static LeaderPlace on_face(FEATURE_RECORD& f, tag_t body, tag_t face) {
    const PointNormal middle = PX_face_ask_normal_at_midpoint(face);
    return {&f, body, face, middle.point, middle.normal};
}
static LeaderPlace on_first_face(FEATURE_RECORD& f, tag_t body) {
    const tag_t face = first_of(ES_solid_ask_faces(body));
    // A body without faces is still shown, but the leader has no end on it.
    return face ? on_face(f, body, face) : LeaderPlace{&f, body};
}
// A leader that ends on an edge does not tell which body it means.
static LeaderPlace on_roomy_face(FEATURE_RECORD& f, tag_t body) {
    LeaderPlace place{&f, body};
    // Takes the first face whose middle is farther than twice the tolerance from the face's own
    // edges. If none is, the last face tried remains.
    for (const tag_t face : ES_solid_ask_faces(body)) {
        place = on_face(f, body, face);
        tag_list edges = each(BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(face)), pxlook);
        if (WELDPT_check_point_on_objects(place.point, 2 * scale_of(face).tol(), edges) < 0) break;
    }
    return place;
}
// On the border of the weld's face, seen from its end: the view that shows its section.
static LeaderPlace on_border(FEATURE_RECORD& f, tag_t body, const Point3& near) {
    const FILLWELD_symbol_place found = FILLWELD_ask_symbol_edge_of_body(body, near);
    if (!found.edge) return on_first_face(f, body);
    // The first normal may have no length, and a direction needs one that has; then the second is
    // taken.
    return {&f, body, found.edge, found.point, length(found.normal1) > 0 ? found.normal1 : found.normal2};
}

// ---- labels -------------------------------------------------------------------------------------------------------

LeaderPlace AskLabelPlace(tag_t object) {
    object = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    FEATURE_RECORD* f = first_weld(WeldOf(object));
    if (!parms_of<WeldParms>(f)) return {};
    if (const auto* compound = parms_of<CompoundWeld>(f)) { // it has no body: the leader ends on its first weld
        // The second side counts only when the first is empty. The compound stays the weld of the
        // place, so that the label shows its attributes and not those of the first weld.
        const auto [side1, side2] = compound->GetSides();
        const LeaderPlace first = AskLabelPlace(first_of(side1.empty() ? side2 : side1));
        return {f, 0, first.end, first.point};
    }
    if (const auto* discrete = parms_of<DiscreteWeld>(f)) return at_point(*f, *discrete);
    // Only a split joint keeps the picked curve, since each of its curves has its own label. For
    // other kinds the first object is taken, so each pick leads to the same place.
    const tag_t shown = parms_of<JointSplit>(f) && is_curve(object) ? object : first_object(*f);
    if (is_curve(shown)) return middle_of_curve(f, shown);
    return OM::find_as<BREF>(shown) ? on_roomy_face(*f, shown) : LeaderPlace{f};
}

// ---- symbols ------------------------------------------------------------------------------------------------------

tag_t AskSymbolCurve(tag_t object) {
    object = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    const FEATURE_RECORD* f = WeldOf(object);
    if (const auto* joint = parms_of<JointSplit>(f))
        return joint->GetSplitRule().type == Joints::SplitType::Skip ? first_object(*f) : object;
    return seen_as_curve(f) ? first_object(*f) : 0;
}

tag_t AskSymbolWeld(tag_t object) {
    object = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    FEATURE_RECORD* f = WeldOf(object);
    if (!f) return 0;
    // All welds of a compound weld share the symbol of the first.
    Annot::Sides sides = WELD_SYM_ask_compound_weld_entites_with_sides(first_weld(f)->ask_tag());
    // A compound weld knows its sides itself, and these replace the ones looked up through the
    // weld.
    if (const auto* compound = parms_of<CompoundWeld>(f)) sides = {compound->GetSides()[0], compound->GetSides()[1]};
    if (FEATURE_RECORD* first = WeldOf(first_of(sides.side1.empty() ? sides.side2 : sides.side1))) f = first;
    if (is_set(f)) return f->ask_tag();

    // The only kind answered with a curve instead of a feature; AskDrawingPlace recognises the
    // curve and puts the leader on it.
    if (parms_of<JointSplit>(f)) return AskSymbolCurve(object);
    // The order decides who gets the symbol: a master stands for its marks, a mark without a
    // master for itself, and only then does a set stand for its member.
    if (FEATURE_RECORD* master = Utils::AskJointmarkFrec(f)) return master->ask_tag();
    if (IsJointmarkElement(f)) return f->ask_tag();
    const FEATURE_RECORD* set = SetOf(*f);
    return set ? set->ask_tag() : f->ask_tag();
}

std::optional<LeaderPlace> AskDrawingPlace(tag_t weld) {
    FEATURE_RECORD* f = first_weld(WeldOf(weld));
    if (!parms_of<WeldParms>(f) || is_set(f)) return std::nullopt;
    const InPartOf working(*f);
    if (const auto* discrete = parms_of<DiscreteWeld>(f)) {
        // Of the discrete welds only spots of the weld family go on; the others have no place on a
        // drawing.
        if (!discrete->IsSpot() || AskFamily(parms_of<WeldParms>(f)->Kind()) != Family::weld) return std::nullopt;
        LeaderPlace place = at_point(*f, *discrete);
        return place.shown ? std::optional(place) : std::nullopt;
    }
    const tag_t shown = is_curve(weld) ? weld : first_object(*f);
    if (!shown) return std::nullopt;
    // Curves are tested first, then welds with a section at their end, and what is left must be a
    // kind seen by its face.
    if (seen_as_curve(f)) return middle_of_curve(f, shown);
    if (const auto* has_end = parms_of<HasSectionAtEnd>(f)) return on_border(*f, shown, has_end->AskPlaceAtEnd());
    if (!Is(parms_of<WeldParms>(f)->Kind(), Trait::seen_by_face)) return std::nullopt;
    LeaderPlace place = on_first_face(*f, shown);
    // The weld's own view direction replaces the normal of the face, but the leader's end stays.
    if (const auto* directed = parms_of<HasViewDirection>(f)) place.direction = directed->AskViewDirection();
    return place;
}
} // namespace KYR::Weld

// The place may lie on another body than the given one, as for a later member of a set, where the
// first weld stands for all.
std::optional<KYR::Weld::LeaderPlace> FILLWELD_ask_leader_location(tag_t body) {
    return KYR::Weld::AskDrawingPlace(KYR::Weld::AskSymbolWeld(body));
}
