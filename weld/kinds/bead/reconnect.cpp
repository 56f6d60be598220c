// What a bead answers to the finder of connected faces, and how it takes the plates that were found for it.
#include "host/geometry/loft.h"
#include "host/kernel/modify.h"
#include "host/math/unit.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/pile.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/reconnect/follow_faces.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/bead/feature.h"

namespace KYR::Weld {
bool WeldBeadParms::HasLostAPlate() const {
    return std::ranges::any_of(Inputs().faces, [](const SC_collector* picked) {
        const bool was_deleted =
            picked && !picked->IsEmpty() && picked->AskEntities().empty(); // in the bead's own part
        return was_deleted || HasLostItsPicks(picked);
    });
}
int WeldBeadParms::GetConnectionFinderUseFaces() {
    if (HasLostAPlate() || !Feature()) return 1;
    const double lift = std::abs(GetOffsetAlongNormalDistances().at(0)) * scale_of(ask_tag()).to_kernel;
    return Utils::HasLeftAPlate(FREC_ask_body_eid(*Feature()), AskParentFaces().faces, lift) ||
           WidestGap() > FindingTolerance() + lift;
}

// From its foot to its top and on, or back, to the plate. None where the plate ends before the bead does, or where that
// goes round a fold: the line meets another side of the plate there, far behind the fold.
static std::optional<double> gap_to(const FaceFinder& plate, const Point3& foot, const Point3& top) {
    constexpr double steepest = 45; // DEGREES, of a plate that leans
    const double height = distance(foot, top);
    std::vector<FaceHit> hits = plate.ray(foot, (top - foot) / height);
    std::ranges::copy(plate.ray(top, (foot - top) / height), std::back_inserter(hits));
    std::optional<double> gap;
    for (const FaceHit& hit : hits) gap = std::min(gap.value_or(HUGE_VAL), std::max(0., hit.distance - height));
    if (!gap || *gap == 0) return gap;
    const double away = std::min(plate.nearest(foot).value().distance, plate.nearest(top).value().distance);
    return away < *gap * std::cos(steepest * degrees) ? std::nullopt : gap;
}
// All along, in metres: a plate that leans may touch one end of it alone.
double WeldBeadParms::WidestGap() {
    constexpr int places = 8;
    constexpr double inside = 0.01; // of the way from one station to the next: at its very end it has no height
    const std::vector<PathStation> stations = GetPointsTangentsNormals();
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature()));
    if (stations.size() < 2 || body == BV_ENTITY_null) return 0;
    const FaceFinder own(BV_BODY_ask_faces(body));
    std::vector<FaceFinder> plates;
    for (const tag_list& faces : AskParentFaces().faces) plates.emplace_back(DIEDES_UTILS_OCC_convert_tags(faces));

    const tag_t use = UseOf(ask_tag());
    const PART_scale scale = scale_of(ask_part());
    double widest = 0;
    for (int i = 0; i <= places; ++i) {
        const double at = static_cast<double>(stations.size() - 1) * i / places;
        const auto k = std::min(static_cast<std::size_t>(at), stations.size() - 2);
        const double share = std::clamp(at - static_cast<double>(k), inside, 1 - inside);
        const Point3 p = stations[k].point + (stations[k + 1].point - stations[k].point) * share;
        const auto border = [&](const Vector3& way) { // of the bead, as the assembly shows it
            const std::vector<FaceHit> hits = own.ray(p * scale.to_kernel, way);
            const Point3 last = hits.empty() ? p : hits.back().point * scale.to_part;
            return use ? OCC_transform_point(use, last) : last;
        };
        const Point3 foot = border(-stations[k].up), top = border(stations[k].up);
        if (distance(foot, top) < scale.tol()) continue;
        for (const FaceFinder& plate : plates) widest = std::max(widest, gap_to(plate, foot, top).value_or(0));
    }
    return widest * (use ? scale_of(use) : scale).to_kernel;
}

// The middle of it lies nearer to a bend than to the faces beside that, which were picked.
bool WeldBeadParms::HasSlidIntoABend() {
    const std::vector<PathStation> stations = GetPointsTangentsNormals();
    if (stations.empty()) return false;
    const tag_t use = UseOf(ask_tag());
    const Point3 middle = stations[stations.size() / 2].point, p = use ? OCC_transform_point(use, middle) : middle;
    return std::ranges::any_of(AskParentFaces().faces, [&](const tag_list& picked) {
        const tag_list faces = DIEDES_UTILS_OCC_convert_tags(picked);
        const auto own = Join::RangeArrayOccurrences(p, faces);
        if (!own || own->distance < scale_of(ask_tag()).mm(0.01)) return false;
        const auto nearer =
            Join::RangeArrayOccurrences(p, ES_solid_ask_faces(ES_solid_ask_body(own->entity)), own->distance / 2);
        return nearer && IsBentOrLeans(nearer->entity, nearer->point, nearer->normal);
    });
}

FaceSets WeldBeadParms::AskParentFaces(ReduceFacesOption option) {
    if (HasLostAPlate()) return {}; // the other one would pass for it
    constexpr std::size_t many = 6;
    const BV_ENTITY_t body = Feature() ? PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature())) : BV_ENTITY_null;
    FaceSets sets;
    for (const SC_collector* picked : Inputs().faces) {
        tag_list faces = picked ? picked->AskKyEids() : tag_list{};
        if (option == ReduceFacesOption::touched && body != BV_ENTITY_null && faces.size() >= many &&
            picked->AskRules().front().type != SC_rule_type::Faces)
            if (tag_list near = Utils::ConnectionFinderNearestFacePerRule(body, *picked, ask_distance_tol());
                !near.empty())
                faces = std::move(near);
        if (!faces.empty()) sets.faces.push_back(std::move(faces));
    }
    sets.edges.resize(sets.faces.size());
    return sets;
}

// The faces of the bead that are nearest to a station and lie flat on the plate there.
std::vector<std::vector<tag_t>> WeldBeadParms::AskBaseFaces(tag_t body) {
    const BV_ENTITY_t own = body && Feature() ? PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature())) : BV_ENTITY_null;
    if (own == BV_ENTITY_null) return {};
    const BV_list faces = BV_BODY_ask_faces(own);
    const FaceFinder finder(faces);
    const double to_kernel = scale_of(ask_part()).to_kernel;
    OM::Set below;
    for (const PathStation& s : GetPointsTangentsNormals())
        if (const auto hit = finder.nearest(s.point * to_kernel);
            hit && VEC3_is_parallel(hit->normal, s.up, std::sin(5 * degrees)))
            below.insert(pxlook(faces[static_cast<std::size_t>(hit->index)]));
    tag_list base = FacesByLabel(body, below.tags());
    return base.empty() ? std::vector<tag_list>{} : std::vector<tag_list>{std::move(base)};
}

// A strip along the stations, so far above them, that looks up or down.
static Owned strip_along(std::span<const PathStation> stations, double height, bool looks_up, double to_kernel) {
    constexpr double half = 0.002;
    OwnedList across;
    for (const PathStation& s : stations) {
        const Vector3 side = unit(cross(s.up, s.tangent));
        const Point3 p = s.point * to_kernel + s.up * height;
        across.add(BVP_BCURVE_create_line_segment(p - side * half, p + side * half));
    }
    Owned strip(LoftSheet(across, false));
    if (!strip) return {};
    const Vector3 normal = BVP_FACE_evaluate_normal(BV_BODY_ask_faces(strip)[0], stations[0].point * to_kernel);
    if ((dot(normal, stations[0].up) > 0) != looks_up) BV_BODY_reverse_orientation(strip);
    return strip;
}

// A round bead is sunk into its plate, and a lifted one stands above it: the stations know better. In a lap the second
// plate lies on the bead, or on the first one when the bead is sunk into both.
std::vector<OwnedList> WeldBeadParms::AskGround() const {
    const std::vector<PathStation> stations = GetPointsTangentsNormals();
    const Bead::Record r = Read();
    const BV_ENTITY_t body = Feature() ? PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature())) : BV_ENTITY_null;
    if (r.location == Bead::Location::InSpace || stations.size() < 2 || body == BV_ENTITY_null) return {};
    const double to_kernel = scale_of(ask_part()).to_kernel;
    const double lift = GetOffsetAlongNormalDistances().at(0) * to_kernel;
    const auto strips_at = [&](std::initializer_list<double> heights, bool look_up) {
        OwnedList strips;
        for (const double height : heights)
            if (Owned strip = strip_along(stations, height, look_up, to_kernel)) strips.add(strip.release());
        return strips;
    };
    std::vector<OwnedList> ground;
    ground.push_back(strips_at({-lift}, false));
    if (Inputs().faces.size() == 2) {
        const FaceFinder own(BV_BODY_ask_faces(body));
        double top = 0;
        for (std::size_t i = 1; i + 1 < stations.size(); ++i)
            for (const FaceHit& hit : own.ray(stations[i].point * to_kernel, stations[i].up))
                top = std::max(top, hit.distance);
        ground.push_back(strips_at({top, -lift}, true));
    }
    if (r.location == Bead::Location::SecondaryParts) std::ranges::reverse(ground);
    const bool lacks_one = std::ranges::any_of(ground, [](const OwnedList& strips) { return strips.get().empty(); });
    return lacks_one ? std::vector<OwnedList>{} : std::move(ground);
}

// A path of one edge that went with the file of its plate: of the new plate the edge from which the bead lies as far as
// from the old one.
static void find_lost_edge(SC_section& path, tag_t way, double away, const SC_collector& plate) {
    const std::vector<SC_rule> rules = path.AskRules();
    if (!way || !HasLostItsPicks(&path) || rules.size() != 1 || rules[0].type != SC_rule_type::Edges ||
        rules[0].seeds.size() > 1)
        return;
    const CurveEvaluator bead(way);
    const std::vector<Point3> places = bead.equal_points(9);
    tag_t best = 0;
    double least = 1e300;
    for (const auto& [face, xform] : plate.AskEntities())
        for (const BV_ENTITY_t edge : xform ? BV_list{} : BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(face))) {
            const CurveEvaluator line(pxlook(edge));
            double off = 0;
            for (const Point3& p : places) off = std::max(off, std::abs(line.closest(p).distance - away));
            if (off < least) least = off, best = pxlook(edge);
        }
    if (!best) return;
    path.ReplaceRules({SC_edge_rule({&best, 1})});
    if (dot(path.AskLoops().all.at(0).AskCourse().closest(bead.ends().start).tangent, bead.ends().start_direction) < 0)
        path.ReverseLoop(0);
}

std::vector<tag_t> WeldBeadParms::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    FEATURE_RECORD* f = Feature();
    if (!f) return {};
    const WeldInputs inputs = Inputs();
    FinderChange change = RebuildFaceSets(*f, {.faces = inputs.faces}, found, Utils::LinkMethod::faces,
                                          WELD_ask_pref_construction_layer());
    if (inputs.faces.size() > 1 && found.faces.size() < 2) { // it joins one plate now
        inputs.faces[1]->Clear();
        change.after = WELDPT_ask_links_of_collector(inputs.faces[0]);
    }
    for (SC_section* path : inputs.sections) FollowFaces(*this, change, *path);
    if (inputs.sections.size() == 1) {
        const Bead::Path path = Read().paths.at(0);
        const double aside = path.method == Bead::OffsetMethod::InFace ? EXP_value_or_0(path.in_face) : 0;
        find_lost_edge(*inputs.sections[0], GetPreviewPath(), std::hypot(aside, EXP_value_or_0(path.along_normal)),
                       *inputs.faces[0]);
    }
    const auto is_lost = [](const SC_section* path) { return HasLostItsPicks(path) || IsCourseDeleted(path); };
    if (std::ranges::none_of(inputs.sections, is_lost)) SetStations({}); // else it keeps the way that it had
    return FinishFinderUpdate(*f, change, IsWeldBead);
}
} // namespace KYR::Weld
