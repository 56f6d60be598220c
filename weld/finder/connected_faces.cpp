// The search for faces on which a weld lies.
#include "weld/finder/connected_faces.h"
#include "host/feature/links.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "weld/common/lookup.h"
#include "weld/geometry/owned.h"
#include "weld/preferences/defaults.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld {
namespace {
constexpr double reach = 0.02, touching = 0.0254e-3; // metres
constexpr double least_agreement = 2.0 / 3;          // of two normals: within 48 degrees

std::optional<Box3> box_of(tag_t t) {
    const auto corners = BBOX_ask_corners(t);
    return corners ? std::optional(Box3{corners->back(), corners->front()}) : std::nullopt;
}

std::optional<Vector3> flat_normal(tag_t face) {
    return BVP_FACE_is_planar(PX_ask_ptag_of_ky_eid(face)) ? std::optional(PX_face_ask_normal_at_midpoint(face).normal)
                                                           : std::nullopt;
}

// A face in the space of the work part, with what was made to bring it there.
struct Placed {
    explicit Placed(tag_t t) : Placed(INT__get_bv_face_from_face(t)) {}
    explicit Placed(const KernelCopy& c) : face(c.entity), temporary(c.temporary) {}
    BV_ENTITY_t face;
    Owned temporary;
};

// Whether the faces share an area at this place of the first one, not just a border: they do when two neighbours on a
// small circle round it lie above both of them. Points on a common border have no such neighbour.
bool overlap_at(BV_ENTITY_t a, const Point3& p, const Vector3& normal, BV_ENTITY_t b) {
    constexpr double radius = 0.001, beside = 0.02 * radius;
    constexpr int places = 16;
    const FaceFinder faces[] = {FaceFinder(a), FaceFinder(b)};
    const Vector3 side = cross(normal, std::abs(normal.x) < 0.5 ? Vector3{1, 0, 0} : Vector3{0, 1, 0}),
                  x = side * (radius / length(side)), y = cross(normal, x);
    const auto above_both = [&](int i) {
        const double angle = 2 * std::numbers::pi * i / places;
        const Point3 place = p + x * std::cos(angle) + y * std::sin(angle);
        return std::ranges::all_of(faces, [&](const FaceFinder& face) {
            const Vector3 way = face.nearest(place)->point - place;
            return length(way - normal * dot(way, normal)) <= beside;
        });
    };
    bool before = false;
    for (int i = 0; i <= places; ++i) {
        const bool now = above_both(i);
        if (now && before) return true;
        before = now;
    }
    return false;
}

// The distance between a face of the search and one that it lies on or opposite to.
std::optional<double> gap_between(BV_ENTITY_t searched, BV_ENTITY_t other, double facing) {
    const BV_range_r r = BV_TOPOL_range(searched, other, {reach});
    if (!r) return std::nullopt;
    const Vector3 normal = BVP_FACE_evaluate_normal(searched, r.a.point);
    if (dot(normal, BVP_FACE_evaluate_normal(other, r.b.point)) * facing < least_agreement) return std::nullopt;
    if (BV_ENTITY_ask_class(r.b.sub) == BV_CLASS::face || overlap_at(searched, r.a.point, normal, other))
        return r.distance;
    const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(searched);
    return inside && overlap_at(searched, inside->point, inside->normal, other) ? std::optional(r.distance)
                                                                                : std::nullopt;
}
} // namespace

bool IsAllowedInFinder(const FEATURE_RECORD* f) {
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
    return parms && parms->IsAllowedInConnectedFaceFinder();
}

ConnectedFaceFinder::ConnectedFaceFinder() {
    const tag_t root = OCC_ask_root_of_occ_part(CONTEXT_ask_root_part());
    std::vector<tag_t> all = OCC_ask_all_children_of_part_occ(root);
    all.insert(all.begin(), root);
    std::vector<Box3> boxes;
    for (const tag_t occ : all) {
        if (!OCC_is_really_visible(occ)) continue;
        Box3 box = empty_box;
        for (const tag_t t : OCC_cycle_ents_in_part_occ(occ, 70))
            if (ES_solid_ask_body(t) == t)
                if (const auto b = box_of(t)) grow(box, *b);
        if (box.lo.x > box.hi.x) continue;
        m_components.push_back({occ});
        boxes.push_back(box);
    }
    m_boxes = BoxTree(std::move(boxes));
}

const std::vector<ConnectedFaceFinder::Face>& ConnectedFaceFinder::FacesOf(Component& c) {
    if (std::exchange(c.visited, true)) return c.faces;
    for (const tag_t body : OCC_cycle_ents_in_part_occ(c.occurrence, 70)) {
        if (ES_solid_ask_body(body) != body || !RM_is_entity_displayable(body)) continue;
        const auto* maker = MOD_UI_ask_frec_of_disp_entity(body);
        if (parms_of<EXTRACT_surface_parms>(maker))
            continue; // a linked face is no plate, and may have outlived its own
        const bool of_weld = parms_of<WeldParms>(maker) != nullptr;
        for (const tag_t face : ES_solid_ask_faces(body))
            if (const auto box = box_of(face)) c.faces.push_back({face, body, *box, flat_normal(face), of_weld});
    }
    return c.faces;
}

ConnectedFaces ConnectedFaceFinder::FindOpposite(std::span<const tag_t> faces, From from,
                                                 std::span<const tag_t> own_bodies) {
    struct Hit {
        tag_t face;
        double gap;
    };
    std::vector<Hit> hits;
    for (const tag_t searched : faces) {
        const auto box = box_of(searched);
        if (!box) continue;
        const auto normal = flat_normal(searched);
        const double facing = from == From::weld ? -1 : 1;
        const Placed here(searched);
        std::vector<Hit> found;
        const auto look = [&](const Face& f) {
            if (std::ranges::count(own_bodies, f.body) || squared_gap(f.box, *box) > reach * reach) return;
            if (normal && f.normal && dot(*normal, *f.normal) * facing < least_agreement) return;
            const auto gap = gap_between(here.face, Placed(f.tag).face, facing);
            if (gap && (*gap <= touching || !f.of_weld)) found.push_back({f.tag, *gap});
        };
        BoxTree::each_near_pair(
            BoxTree({*box}), m_boxes, [] { return reach; },
            [&](int, int i) { std::ranges::for_each(FacesOf(m_components[static_cast<std::size_t>(i)]), look); });
        if (found.empty()) continue;
        const double nearest = std::ranges::min_element(found, {}, &Hit::gap)->gap;
        std::ranges::copy_if(found, std::back_inserter(hits),
                             [&](const Hit& h) { return h.gap <= nearest + touching; });
    }
    if (hits.empty()) return {};

    std::ranges::stable_sort(hits, {}, &Hit::gap);
    const double tolerance = WELD_pref_ask_finding_face_tolerance() * pxsfac().to_kernel;
    ConnectedFaces out{{}, hits[0].gap <= tolerance ? Contact::joined : Contact::apart};
    for (const Hit& h : hits)
        if ((h.gap <= tolerance || out.contact == Contact::apart) && !std::ranges::count(out.faces, h.face))
            out.faces.push_back(h.face);
    return out;
}

std::vector<ConnectedFaces> ConnectedFaceFinder::Find(FEATURE_RECORD& weld) {
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(&weld);
    if (!IsAllowedInFinder(&weld)) return {};
    const std::vector<tag_t> own_bodies = DIEDES_UTILS_OCC_convert_tags(parms->AskConnectionFinderBodies());

    // The weld's own faces tell where the plates were, also when those are gone.
    std::vector<std::vector<tag_t>> sets;
    if (parms->GetConnectionFinderUseFaces())
        for (const tag_t body : parms->AskConnectionFinderBodies()) {
            auto* maker = parms_of<DIEDES_GENERIC_BODY_PARMS>(MOD_UI_ask_frec_of_disp_entity(body));
            const auto more = maker ? maker->AskBaseFaces(body) : std::vector<std::vector<tag_t>>{};
            if (sets.empty()) sets.resize(more.size());
            if (more.size() == sets.size())
                for (std::size_t i = 0; i < sets.size(); ++i)
                    sets[i].insert(sets[i].end(), more[i].begin(), more[i].end());
        }
    const From from = sets.empty() ? From::plates : From::weld;
    if (sets.empty()) sets = parms->AskParentFaces().faces;

    std::vector<ConnectedFaces> out;
    for (const auto& set : sets)
        out.push_back(FindOpposite(DIEDES_UTILS_OCC_convert_tags(set), from,
                                   from == From::weld ? own_bodies : std::vector<tag_t>{}));
    return out;
}
} // namespace KYR::Weld
