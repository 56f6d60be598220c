// The record of one weld, step by step: who it is, its face sets, their order, and where they are nearest to it.
#include "weld/base/plates/gathering.h"
#include "host/geometry/faces.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/sources.h"
#include "weld/base/plates/faults.h"
#include "weld/base/plates/pile.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
// ---- who it is ----------------------------------------------------------------------------------------------------

static bool stands_for_itself(const FEATURE_RECORD* f) {
    const auto* discrete = parms_of<DiscreteWeld>(f);
    return discrete && discrete->StandsForItself();
}
// The only group that holds it, else the first that is a set of welds.
static tag_t group_of(const FEATURE_RECORD& weld) {
    const auto groups = FSET_frec_ask_groups_of_member(weld);
    for (const FEATURE_RECORD* group : groups)
        if (groups.size() == 1 || WELD__ask_feat_type_of_set2(group->ask_tag()) != Kind::none) return group->ask_tag();
    return 0;
}
static tag_t weld_object_of(tag_t weld) {
    const auto* feature = OM::find_as<FEATURE_RECORD>(weld);
    if (!feature || IsJointmarkElement(feature)) return WELD_is_object_weld_or_datum(true, weld);
    const auto* parms = parms_of<WeldParms>(feature);
    const bool grouped = parms && !FSET_frec_is_a_group(feature) && Is(parms->Kind(), Trait::grouped);
    return grouped ? group_of(*feature) : 0;
}
static int type_of(tag_t weld, tag_t weld_object) {
    if (const auto* set = parms_of<WeldFsetParms>(OM::find_as<FEATURE_RECORD>(weld_object))) return set->Kind();
    if (weld_object || stands_for_itself(WeldOf(weld))) return usual_point;
    return IsFeatureAllowedInConnectedFaceFinder(weld) ? GetFeatureType(weld) : 0;
}

Matrix4 PlaceOfWeld(tag_t context) {
    return OCC_ask_transform_of_occurrence(OCC_is_occurrence(context) ? context : UseOf(context));
}
Point3 CenterInDisplayedPart(tag_t weld, tag_t context) {
    return Math::apply(PlaceOfWeld(context), GetCenterLocation(weld));
}

static WELD_ADV_POINT_s record_of(tag_t weld, tag_t context) {
    WELD_ADV_POINT_s point;
    const FEATURE_RECORD* behind = WeldOf(weld);
    point.object = {.tag = stands_for_itself(behind) ? behind->ask_tag() : weld, .context = context};
    point.feature = OM_ask_object_tag(WELD_spot_get_sm_point_feature(weld));
    for (const tag_t t : {point.feature, weld})
        if (const auto id = t && point.id.empty() ? WELD__read_attribute(t, Title::id) : std::nullopt)
            if (const auto* text = std::get_if<std::string>(&id->value)) point.id = *text;
    try {
        point.weld_object = weld_object_of(DIEDES_UTILS_OCC_ask_prototype_of_tag(weld));
        point.feature_type = type_of(weld, point.weld_object);
    } catch (const Error::Exception&) {
        ERROR_acknowledge();
        point.feature_type = usual_point;
    }
    point.position = point.centre = CenterInDisplayedPart(weld, context);
    return point;
}

static Family family_of(tag_t weld) {
    const auto* parms = parms_of<WeldParms>(WeldOf(weld));
    const Family family = parms ? AskFamily(parms->Kind()) : Family::none;
    return family == Family::none ? Family::weld : family;
}

// ---- its face sets ------------------------------------------------------------------------------------------------

static Point3 projection_point(const Point3& centre, const WELD_ADV_face_set& set) {
    tag_list faces;
    for (std::size_t i = 0; i < set.size() && set[i].object.tag; ++i) faces.push_back(set[i].object.tag);
    if (faces.empty()) return {};
    const auto hit = FaceFinder(tag_span(faces)).nearest(centre);
    if (!hit) ERROR_raise(Fault::no_place_on_faces, ERROR_for_log("WELD_ADV__ask_projection_point: No faces found."));
    return hit->point;
}

// The sheet round a hole is as far from a pin in it as the hole is wide. What counts is how far the pin stands beside
// the middle, and that its sheet has not moved away along it.
static void judge_opening(const WELD_ADV_POINT_s& point, WELD_ADV_OBJECT_s& face) {
    const auto* weld = parms_of<WeldParms>(WeldOf(point.object.tag));
    if (!weld || !face.tag || (face.code && face.code != WELD_ADV_code::too_far)) return;
    const auto place = weld->AskPlaceInOpening(face.tag, point.position);
    if (!place) return;
    face.code = Utils::HasLeftItsOpening(*place) ? WELD_ADV_code::too_far : 0;
    face.status = face.code ? WELD_ADV_status::warning : WELD_ADV_status::established;
}

// A nut stands on the sheet round its hole, unless it lies closer to another one.
static Point3 place_on_nearest_sheet(const WELD_ADV_POINT_s& point, const PlateSearch& plates) {
    const auto* weld = parms_of<WeldParms>(WeldOf(point.object.tag));
    if (!weld || !Is(weld->Kind(), Trait::over_hole)) return point.centre;
    const std::vector<PlateHit> near = plates.NearestOfEachPlate(point.centre);
    const auto way = [](const Point3& p, const PlateHit& plate) {
        const auto found = MIN_point_object(p, plate.body);
        return found ? found->distance : HUGE_VAL;
    };
    std::vector<std::pair<double, Point3>> seats;
    for (const PlateHit& plate : near) {
        const Point3 on_sheet = weld->AskPlaceOnSheet(plate.face, point.centre);
        seats.emplace_back(way(on_sheet, plate), on_sheet);
    }
    std::ranges::stable_sort(seats, {}, [](const auto& seat) { return seat.first; });
    return PlaceOnMost(point.centre, each(seats, [](const auto& seat) { return seat.second; }), [&](const Point3& p) {
        return std::ranges::count_if(
            near, [&](const PlateHit& plate) { return way(p, plate) <= scale_of(plate.body).tol(); });
    });
}

// A weld at a point joins sheets that lie on each other there. Those that have moved off the pile are doubted, and so
// is the whole pile when the point does not lie at it.
static void judge_pile(WELD_ADV_POINT_s& point, const PlateSearch& plates) {
    const auto hull = [](const Passage& a, const Passage& b) {
        return Passage{std::min(a.from, b.from), std::max(a.to, b.to)};
    };
    struct Sheet {
        tag_t body;
        WELD_ADV_OBJECT_s* face;
        Passage passage;
    };
    std::vector<Sheet> sheets;
    std::optional<Vector3> axis;
    for (WELD_ADV_face_set& set : point.face_sets) {
        WELD_ADV_OBJECT_s& face = set[0].object;
        if (!face.tag) return; // nobody knows how thick the lost one was
        if (!axis) axis = MODL_ask_face_parm(face.tag, point.position).normal;
        const auto passage = plates.ThroughSheet(point.position, *axis, face.tag);
        if (!passage) return;
        const tag_t body = ES_solid_ask_body(face.tag);
        if (const auto folded = std::ranges::find(sheets, body, &Sheet::body); folded != sheets.end())
            folded->passage = hull(folded->passage, *passage);
        else
            sheets.push_back({body, &face, *passage});
    }
    std::vector<Passage> pile;
    const double to_kernel = scale_of(CONTEXT_ask_root_part()).to_kernel;
    for (const Sheet& s : sheets) pile.push_back({s.passage.from * to_kernel, s.passage.to * to_kernel});
    const std::vector<std::size_t> off = FindSheetsOffPile(pile);
    for (std::size_t i = 0; i < sheets.size(); ++i) {
        WELD_ADV_OBJECT_s& face = *sheets[i].face;
        if (std::ranges::count(off, i)) {
            if (!face.code) face.status = WELD_ADV_status::warning, face.code = WELD_ADV_code::too_far;
        } else if (face.code == WELD_ADV_code::too_far) // the point lies within a sheet that has become thicker
            face.status = WELD_ADV_status::established, face.code = 0;
    }
}

// What is found in a bend may well be the plate that was meant: users have to look at it.
static void judge_slopes(WELD_ADV_POINT_s& point) {
    std::optional<Vector3> axis;
    for (WELD_ADV_face_set& set : point.face_sets) {
        WELD_ADV_OBJECT_s& face = set[0].object;
        if (!face.tag) continue;
        if (!axis) axis = MODL_ask_face_parm(face.tag, point.position).normal;
        if (!face.code && IsBentOrLeans(face.tag, point.position, *axis))
            face.status = WELD_ADV_status::warning, face.code = WELD_ADV_code::on_slope;
    }
}

// The part of each face set, or 0. Empty when they don't tell the sets apart.
static tag_list parts_of_sets(const WELD_ADV_POINT_s& point) {
    tag_list parts;
    for (const WELD_ADV_face_set& set : point.face_sets) {
        const auto first = std::ranges::find_if(set, [](const WELD_ADV_FACE_s& f) { return f.object.tag; });
        const tag_t face = first == set.end() ? 0 : DIEDES_UTILS_OCC_ask_prototype_of_tag(first->object.tag);
        const tag_t part = PART_ask_part_of_object(face);
        if (part && std::ranges::count(parts, part)) return {};
        parts.push_back(part);
    }
    return std::ssize(parts) - std::ranges::count(parts, 0u) < 2 ? tag_list{} : parts;
}

void WeldGathering::AlignFaceSets(WELD_ADV_POINT_s& point) {
    if (!point.weld_object) return;
    tag_list parts = parts_of_sets(point);
    const tag_list& order = m_partOrders.try_emplace(point.weld_object, parts).first->second;
    if (order.size() != parts.size()) return;
    for (std::size_t i = 0; i < order.size(); ++i) {
        const auto j = static_cast<std::size_t>(std::ranges::find(parts, order[i]) - parts.begin());
        if (!order[i] || j == parts.size()) continue;
        std::swap(parts[i], parts[j]);
        std::swap(point.face_sets[i], point.face_sets[j]);
        if (!point.projection_points.empty()) std::swap(point.projection_points[i], point.projection_points[j]);
    }
}

PartNumbers& WeldGathering::NumbersOf(Family family) { return m_numbers.try_emplace(family, family).first->second; }

WELD_ADV_POINT_s WeldGathering::Gather(tag_t weld, tag_t context) {
    WELD_ADV_POINT_s point = record_of(weld, context ? context : weld);
    const bool is_solid = Utils::ConnectionFinderIsSolidBodyWeld(weld);
    const PlateSearch& plates = Is(point.feature_type, Trait::at_border) ? m_trimmed : m_plates;
    point.position = place_on_nearest_sheet(point, plates);
    if (is_solid) {
        FindFacesOfSolidWeld(point, m_assembly, NumbersOf(Family::weld), m_searched);
    } else if (!TakeOwnFaces(point, plates, m_options.check_run)) {
        FindFacesByTitles(point, plates, NumbersOf(family_of(weld)));
        if (const FEATURE_RECORD* f = WeldOf(weld); stands_for_itself(f) && point.retained)
            point.retained = parms_of<WeldParms>(f)->IsMissingParts();
    }
    for (WELD_ADV_face_set& set : point.face_sets) judge_opening(point, set[0].object);
    if (!m_options.check_run) {
        if (!is_solid && family_of(weld) == Family::weld) {
            judge_pile(point, plates);
            judge_slopes(point);
        }
        AlignFaceSets(point);
    }
    if (point.projection_points.empty())
        for (const WELD_ADV_face_set& set : point.face_sets)
            point.projection_points.push_back(projection_point(point.centre, set));
    return point;
}

std::vector<WELD_ADV_POINT_s> WeldGathering::Gather(WELD_ADV_welds given) {
    given.contexts.resize(given.welds.size());
    WELD_ADV__sort_welds_by_feature_order(given.welds, &given.contexts);
    std::vector<WELD_ADV_POINT_s> points;
    for (std::size_t i = 0; i < given.welds.size(); ++i) points.push_back(Gather(given.welds[i], given.contexts[i]));
    return points;
}
std::vector<WELD_ADV_POINT_s> WeldGathering::GatherWeldPoints(Selection selection) {
    tag_list welds = WELD_ADV_locate_welds(ComponentsShown());
    if (selection == Selection::fixed_or_retained)
        std::erase_if(welds, [](tag_t weld) {
            const WELD_ADV_spot_state state = WELD_ADV_is_spot_weld_fixed_or_retained(weld);
            return !state.fixed && !state.retained;
        });
    return Gather({welds, {}});
}
} // namespace KYR::Weld
