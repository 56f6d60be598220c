// Nearest faces and lines through a stack of plates. The candidates speak metres, callers the units of the assembly.
#include "weld/base/plates/nearest.h"
#include "host/part/context.h"
#include "weld/base/plates/faults.h"
#include "weld/base/preferences/defaults.h"
#include <algorithm>

namespace KYR::Weld {
// Answers questions about the faces round a point by walking the candidate bodies near it.
// EachFaceNear turns the point into metres, drops bodies that welds made or the caller excludes,
// and hands a visitor one hit per face, back in units of the part. The queries fold these hits
// into one best face, one per plate, or a list. FacesInLine also asks ThroughSheet how far off
// each plate is, and sorts by that. A PlateSearch keeps a reference to its candidates, so they
// must outlive it.
constexpr double reach = 0.02, same = 1e-9; // metres

// In metres, so a distance in units of the part has to be multiplied by to_kernel before it is
// compared. The addition keeps a hit that lies just at the tolerance from being lost to rounding.
static double near_enough() { return FindingTolerance() + same; }
static PART_scale scale() { return PART_ask_bv_scale_factors(CONTEXT_ask_root_part()); }

template <class Visit> void PlateSearch::EachFaceNear(const Point3& at, const Components& searched, double beside,
                                                      double as_far_as, const Visit& visit) const {
    const Point3 p = at * scale().to_kernel;
    for (const Candidates::Body* body : m_assembly.BodiesNear({p, p}, as_far_as)) {
        // An empty `searched` tests as false, so without a filter the bodies of all components are
        // visited. One body may come several times, once for each of its faces near the point.
        if (body->of_weld || (searched && !searched(body->component))) continue;
        for (const ShownFace* face : body->FacesNear({p, p}, as_far_as))
            if (const auto hit = face->Nearest(p, beside, as_far_as))
                visit(*body, *face,
                      PlateHit{face->Tag(), body->tag, body->component, hit->point * scale().to_part, hit->normal,
                               hit->distance * scale().to_part});
    }
}

std::optional<PlateHit> PlateSearch::NearestFace(const Point3& p, const Components& searched,
                                                 const std::optional<Vector3>& axis) const {
    std::optional<PlateHit> best;
    // Its normal is less than 45 degrees off the axis, either way, and the point lies at the face.
    // Without an axis this is false for every hit, and the distance decides first.
    const auto lies_across = [&](const PlateHit& hit) {
        return axis && std::abs(dot(hit.normal, *axis)) > std::cos(45 * degrees) && IsWithinFindingTolerance(hit);
    };
    // Distances in a hit are in units of the part, so the tie is, too: 1e-6 in a part in
    // millimetres.
    const double tie = same * scale().to_part;
    // How far the point lies from the plane of the face at the hit. Beside a border this is less
    // than the distance.
    const auto height = [&](const PlateHit& hit) { return std::abs(dot(p - hit.point, hit.normal)); };
    // Reads *best, so there must be one already; the caller tests that first.
    const auto is_nearer = [&](const PlateHit& hit) {
        if (lies_across(hit) != lies_across(*best)) return lies_across(hit);
        const double nearer = best->distance - hit.distance;
        if (std::abs(nearer) > tie) return nearer > 0;
        // Of two plates that touch, the face that looks along the axis wins over the one that
        // looks against it: 1 against -1. If this ties as well, the height decides. A point 1 mm
        // above a top and 0.1 mm out from its edge is 1.005 mm from both top and wall, but its
        // height is 1 over the top and 0.1 over the wall, so the wall wins.
        if (axis && std::abs(dot(hit.normal - best->normal, *axis)) > same)
            return dot(hit.normal, *axis) > dot(best->normal, *axis);
        // Beside a plate its top and its wall are equally near, at their edge: the weld has left the top.
        return height(hit) < height(*best) - tie;
    };
    EachFaceNear(p, searched, m_beside, reach, [&](const Candidates::Body&, const ShownFace&, const PlateHit& hit) {
        if (!best || is_nearer(hit)) best = hit;
    });
    return best;
}

std::vector<PlateHit> PlateSearch::NearestOfEachPlate(const Point3& p) const {
    std::vector<PlateHit> plates;
    EachFaceNear(p, {}, anywhere, reach, [&](const Candidates::Body&, const ShownFace&, const PlateHit& hit) {
        // One entry for each body as the assembly shows it, in the order in which they are found,
        // not by distance. Of equally near faces the first stays.
        const auto known = std::ranges::find(plates, hit.body, &PlateHit::body);
        if (known == plates.end())
            plates.push_back(hit);
        else if (hit.distance < known->distance)
            *known = hit;
    });
    return plates;
}

std::vector<PlateHit> PlateSearch::FacesOf(tag_t component, const Point3& p) const {
    std::vector<PlateHit> faces;
    const auto is_it = [component](tag_t t) { return t == component; };
    // With no limit on the distance, the filter for one component is all that keeps this from
    // visiting the whole assembly.
    EachFaceNear(p, is_it, anywhere, anywhere,
                 [&](const Candidates::Body&, const ShownFace&, const PlateHit& hit) { faces.push_back(hit); });
    return faces;
}

std::vector<PlateHit> PlateSearch::FacesInLine(const Point3& p, tag_t from, const Components& searched) const {
    // The line goes through this foot along its normal. The finder's place replaces it when that
    // is within the finding tolerance; otherwise the kernel's foot stays.
    FaceHit foot = MODL_ask_face_parm(from, p);
    // A weld at the border of its face may lie beside it by the last digits of a table.
    if (const auto at = FaceFinder(tag_span(&from, 1)).nearest(p);
        at && at->distance * scale().to_kernel <= near_enough())
        foot.point = at->point, foot.normal = at->normal;
    const tag_t own = ES_solid_ask_body(from);
    // The face stands more than 45 degrees off the one that the line starts from, so the line runs
    // along it rather than through it.
    const auto runs_along = [&](const PlateHit& hit) {
        return std::abs(dot(hit.normal, foot.normal)) < std::cos(45 * degrees);
    };
    // There rounding decides whether the kernel lets the line meet the face.
    const auto is_on_line = [&](const PlateHit& hit) {
        constexpr double beside = 1e-6;
        // The cross product with the unit normal is the distance of the hit from the line.
        return length(cross(hit.point - foot.point, foot.normal)) * scale().to_kernel < beside && !runs_along(hit);
    };
    struct Met {
        PlateHit hit;
        bool sheet;
        double way_to_plate = 0; // a weld between two plates lies on both
    };
    std::vector<Met> met;
    EachFaceNear(p, searched, m_beside, reach, [&](const Candidates::Body& body, const ShownFace& face, PlateHit hit) {
        const auto pierced = face.Pierce(foot.point * scale().to_kernel, foot.normal);
        if (!pierced && !is_on_line(hit)) return;
        // Point and normal move to where the line goes through the face, but `distance` stays the
        // shortest way from the weld to the face; the sorting below rests on that.
        if (pierced) {
            hit.point = pierced->point * scale().to_part;
            hit.normal = pierced->normal;
        }
        if (body.tag == own && face.Tag() != from && runs_along(hit)) return; // the wall at its border
        met.push_back({hit, body.sheet});
    });
    // The search for the least below needs at least one entry.
    if (met.empty()) return {};

    // Faces that lie on each other are equally near, whatever the last digits say; then the given one leads.
    const auto in_steps = [](double way) { return std::round(way * scale().to_kernel / same); };
    // Distances are compared as whole steps of 1e-9 m, so 0.3 mm is 300000. Whole numbers give the
    // consistent order that sorting needs, which a test for "nearly equal" would not.
    const auto steps = [&](const Met& m) { return in_steps(m.hit.distance); };
    const Vector3 axis =
        std::ranges::min(met, {}, [&](const Met& m) { return std::pair(steps(m), m.hit.face != from); }).hit.normal;
    // The underside of a plate goes, as its normal gives -1 with that of its top, and so do walls,
    // at 0. A sheet body stays whichever way its normal points. The face that gave the axis stays
    // too, so the list doesn't become empty.
    std::erase_if(met, [&](const Met& m) { return !m.sheet && dot(axis, m.hit.normal) < 1e-10; });
    for (Met& m : met) {
        const auto plate = ThroughSheet(p, foot.normal, m.hit.face);
        // Zero when the weld lies in the plate or on it. A passage from 1 to 2 gives 1, one from
        // -2 to -1 gives 1 as well, and one from -1 to 0 gives 0. Without a passage the distance
        // to the face has to do.
        m.way_to_plate = plate ? std::max({plate->from, -plate->to, 0.0}) : m.hit.distance;
    }
    // The plate counts before the face: a near plate's far side comes before a farther plate's
    // near side. Then the nearer face leads, then the one that looks most like the axis.
    std::ranges::stable_sort(met, {}, [&](const Met& m) {
        return std::tuple(in_steps(m.way_to_plate), steps(m), -dot(axis, m.hit.normal));
    });

    std::vector<PlateHit> hits;
    for (const PlateHit& hit : each(met, &Met::hit)) {
        // Each showing has tags of its own, so the faces are compared by their prototypes. The
        // list is sorted by now, and the first showing is kept.
        const auto is_in_its_place = [&](const PlateHit& other) { // several subsets may show a plate there
            return other.body != hit.body && dot(other.normal, hit.normal) > 0 &&
                   distance(other.point, hit.point) * scale().to_kernel < same &&
                   DIEDES_UTILS_OCC_ask_prototype_of_tag(other.face) == DIEDES_UTILS_OCC_ask_prototype_of_tag(hit.face);
        };
        if (std::ranges::none_of(hits, is_in_its_place)) hits.push_back(hit);
    }
    return hits;
}

std::optional<PlateHit> PlateSearch::SheetRoundLine(const Point3& p, const Vector3& axis,
                                                    const Components& searched) const {
    struct Part {
        std::optional<PlateHit> nearest;
        bool in_line = false;
    };
    std::map<tag_t, Part> parts;
    EachFaceNear(p, searched, anywhere, reach,
                 [&](const Candidates::Body&, const ShownFace& face, const PlateHit& hit) {
                     Part& part = parts[hit.component];
                     // One pierced face rules out the whole part, as the line then goes through
                     // its material. Through a hole it pierces none.
                     part.in_line = part.in_line || face.Pierce(p * scale().to_kernel, axis);
                     if (!part.nearest || hit.distance < part.nearest->distance) part.nearest = hit;
                 });
    std::optional<PlateHit> best;
    // `nearest` is set in each entry, since the visit that makes the entry fills it. Of equally
    // near parts the one with the lowest tag stays.
    for (const auto& [component, part] : parts)
        if (!part.in_line && (!best || part.nearest->distance < best->distance)) best = part.nearest;
    return best;
}

double PlateSearch::Distance(const Point3& p, tag_t face) const {
    // Works on the face itself, not on the candidates. A null tag also gives 1e8, so it loses
    // wherever the least distance is picked.
    const auto hit = face ? ShownFace(face).Nearest(p * scale().to_kernel, m_beside) : std::nullopt;
    return hit ? hit->distance * scale().to_part : 1e8;
}

const Candidates::Body* PlateSearch::BodyNear(const Point3& at, tag_t face) const {
    const Point3 p = at * scale().to_kernel;
    const tag_t wanted = ES_solid_ask_body(face);
    for (const Candidates::Body* body : m_assembly.BodiesNear({p, p}, reach))
        if (body->tag == wanted) return body;
    return nullptr;
}
bool PlateSearch::IsInReach(const Point3& at, tag_t face) const {
    const Point3 p = at * scale().to_kernel;
    // When the body is near but the face is not among those found, the test at the end decides;
    // 1e8 for no hit is beyond its limit.
    if (const Candidates::Body* body = BodyNear(at, face))
        for (const ShownFace* known : body->FacesNear({p, p}, reach))
            if (known->Tag() == face) return known->Nearest(p, m_beside, reach).has_value();
    return Distance(at, face) <= reach * scale().to_part; // a face that is no candidate
}

// The axis must have unit length, as the dot products below are taken as metres along it.
std::optional<Passage> PlateSearch::ThroughSheet(const Point3& at, const Vector3& axis, tag_t face) const {
    const Candidates::Body* body = BodyNear(at, face);
    if (!body || body->sheet) return std::nullopt;
    const Point3 p = at * scale().to_kernel;
    std::optional<FaceHit> near;
    std::vector<double> others;
    constexpr double looked_at = 2 * reach;
    for (const ShownFace* side : body->FacesNear({p, p}, looked_at))
        if (const auto hit = side->Pierce(p, axis)) {
            if (side->Tag() == face)
                near = hit;
            else
                others.push_back(dot(hit->point - p, axis));
        }
    if (!near) return std::nullopt;
    // The other side is the next place where the line comes out of the material under the face.
    const double here = dot(near->point - p, axis), inwards = dot(near->normal, axis) > 0 ? -1 : 1;
    // Drops what lies on the outer side of the face. With the axis up and the weld on top of a 1
    // mm plate, `here` is 0 and `inwards` -1: the underside at -0.001 gives 0.001 and stays, a
    // face 3 mm above gives -0.003 and goes. The passage is then -1 to 0 in millimetres.
    std::erase_if(others, [&](double there) { return (there - here) * inwards < same; });
    // No other side within 40 mm, so the material is taken to be that thick.
    if (others.empty()) others.push_back(here + looked_at * inwards); // a block
    const double there = std::ranges::min(others, {}, [&](double t) { return (t - here) * inwards; });
    return Passage{std::min(here, there) * scale().to_part, std::max(here, there) * scale().to_part};
}

bool IsWithinFindingTolerance(const PlateHit& hit) { return hit.distance * scale().to_kernel <= near_enough(); }
} // namespace KYR::Weld

std::optional<KYR::Weld::PlateHit> WELD_ADV_FindNormalFromAssembly(tag_t weld, const Point3& p) {
    using namespace KYR::Weld;
    if (!weld)
        ERROR_raise(Fault::bad_advisor_input, ERROR_for_log("WELD_ADV_find_nearest_face:  Error input parameters."));
    // Gathered anew in each call, and alive until the search is done; the hit is returned by
    // value.
    const Candidates assembly;
    const auto hit = PlateSearch(assembly, above_face).NearestFace(p);
    return hit && IsWithinFindingTolerance(*hit) ? hit : std::nullopt;
}
