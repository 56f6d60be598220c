// The search for one face set: what each component nearby offers, which components win, and in which order.
#include "weld/base/plates/search.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/xform.h"
#include "weld/base/geometry/wall.h"
#include "weld/base/plates/bystanders.h"
#include "weld/base/plates/contact.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>
#include <map>
#include <set>

namespace KYR::Weld::Utils {
namespace {
using Body = Candidates::Body;
using Geometry = ConnectionFinderOptions::Geometry;

struct Pair {
    const ShownFace *searched, *found;
    double gap;
    bool flush;
};
struct Offer { // of one component
    std::vector<Pair> pairs;
    double Nearest() const { return pairs.empty() ? 1e19 : std::ranges::min(pairs, {}, &Pair::gap).gap; }
};
struct Offers { // for one face set
    std::vector<Offer> of_components;
    int code = 0;
};

Matrix4 work_to_assembly() { return OCC_ask_place(UseAtWork()); }

// Two boxes overlap, or a corner of one is near the same or the opposite corner of the other.
bool is_near(const Box3& a, const Box3& b) {
    const double corners =
        std::min({distance(a.lo, b.lo), distance(a.lo, b.hi), distance(a.hi, b.lo), distance(a.hi, b.hi)});
    return squared_gap(a, b) <= 1e-26 || corners < std::min(diagonal(a), diagonal(b)) / 2;
}

class Search { // in metres, in the space of the displayed part
  public:
    Search(const ConnectionFinderSearch&, const Candidates&);
    std::vector<ConnectionFinderResult> Find() const;

  private:
    Matrix4 PlaceOf(std::size_t set, std::size_t i, tag_t face) const;
    std::optional<Box3> BoxOfWeld() const;
    std::map<std::vector<std::size_t>, std::vector<const Body*>> BodiesNear(const std::vector<ShownFace>&) const;
    std::vector<Pair> PairsOf(const ShownFace&, std::span<const Body* const>, bool any_cylinder) const;
    void DropWhatLiesBehind(std::vector<Pair>&) const;
    Offer OfferOf(const std::vector<ShownFace>&, std::span<const Body* const>) const;
    Offers OffersFor(const std::vector<ShownFace>&) const;
    void DropOtherWalls(std::span<Offers>) const;
    void DropWhatRunsIn(std::span<Offers>) const;
    ConnectionFinderResult Choose(const std::vector<ShownFace>&, const Offers&) const;

    const ConnectionFinderSearch& m_asked;
    const ConnectionFinderOptions& m_options = m_asked.options;
    const Candidates& m_candidates;
    const double m_reach = m_asked.searchDistance, m_touching = m_asked.tolerances.distance,
                 m_joined = FindingTolerance() + BV_SESSION_ask_precision();
    std::vector<std::vector<ShownFace>> m_sets;
    std::set<tag_t> m_ownBodies;
    std::vector<Point3> m_course;
    std::optional<Box3> m_box;
};

// ---- where to look ------------------------------------------------------------------------------------------------

Search::Search(const ConnectionFinderSearch& asked, const Candidates& candidates)
    : m_asked(asked), m_candidates(candidates), m_sets(asked.faceSets.size()) {
    for (std::size_t set = 0; set < asked.faceSets.size(); ++set)
        for (std::size_t i = 0; i < asked.faceSets[set].size(); ++i) {
            const tag_t face = DIEDES_UTILS_OCC_ask_occ_of_tag(asked.faceSets[set][i]);
            if (BV_ENTITY_ask_class(PX_ask_ptag_of_ky_eid(face)) != BV_CLASS::face) continue;
            const Matrix4 place = PlaceOf(set, i, face);
            if (asked.extraTransform != BV_ENTITY_null)
                m_sets[set].push_back(candidates.Moved(face, place));
            else
                m_sets[set].emplace_back(face, place);
            if (!m_options.searchFacesOnParts)
                m_ownBodies.insert(DIEDES_UTILS_OCC_ask_prototype_of_tag(ES_solid_ask_body(face)));
        }
    if (asked.above_ground) m_ownBodies.insert(DIEDES_UTILS_OCC_ask_prototype_of_tag(asked.above_ground));
    for (const BV_list& sheets : asked.ground) {
        std::vector<ShownFace>& set = m_sets.emplace_back();
        for (const BV_ENTITY_t sheet : sheets)
            for (const BV_ENTITY_t face : BV_BODY_ask_faces(sheet)) set.emplace_back(face, work_to_assembly());
    }
    m_box = BoxOfWeld();
    if (m_options.weldGeometryKind != Geometry::curves) return;
    constexpr double step = 0.001;
    const Matrix4 place = work_to_assembly();
    for (const BV_ENTITY_t curve : asked.weldGeometry)
        for (const Point3& p : BV_CURVE_output_vectors(curve, BV_CURVE_ask_interval(curve), m_touching, step).points)
            m_course.push_back(Math::apply(place, p));
}

Matrix4 Search::PlaceOf(std::size_t set, std::size_t i, tag_t face) const {
    if (m_asked.extraTransform == BV_ENTITY_null) return OCC_ask_place(face);
    const auto& xforms = m_asked.faceXforms;
    const tag_t xform = set < xforms.size() && i < xforms[set].size() ? xforms[set][i] : 0;
    const Matrix4 work = work_to_assembly(),
                  into_work = xform ? XFORM_ask_place(xform) : concat_matrices(inverse(work), OCC_ask_place(face));
    return concat_matrices(work, concat_matrices(BV_TRANSF_ask(m_asked.extraTransform), into_work));
}

std::optional<Box3> Search::BoxOfWeld() const {
    Box3 box = empty_box;
    if (m_asked.weldGeometry.empty()) {
        if (m_options.weldGeometryKind != Geometry::search_faces) return std::nullopt;
        for (const auto& set : m_sets)
            for (const ShownFace& face : set) grow(box, face.Box());
        return box;
    }
    for (const BV_ENTITY_t e : m_asked.weldGeometry)
        grow(box, m_options.weldGeometryKind == Geometry::curves ? BV_CURVE_find_box(e) : BV_TOPOL_find_box(e));
    constexpr double room = 0.02;
    return FACETOPS_increase_box_3d(MovedBox(box, work_to_assembly()), room);
}

// By component, in the order of the assembly.
std::map<std::vector<std::size_t>, std::vector<const Body*>>
Search::BodiesNear(const std::vector<ShownFace>& faces) const {
    std::vector<const Body*> near;
    for (const ShownFace& face : faces)
        std::ranges::copy(m_candidates.BodiesNear(face.Box(), m_reach), std::back_inserter(near));
    std::ranges::sort(near, {}, &Body::tag);
    near.erase(std::ranges::unique(near).begin(), near.end());
    std::map<std::vector<std::size_t>, std::vector<const Body*>> out;
    for (const Body* body : near) {
        if (body->of_weld && !m_options.includeWeldFaces) continue;
        if (m_box && OCC_ask_instance(body->component) && !is_near(*m_box, BoxOfComponent(body->component))) continue;
        if (!m_ownBodies.contains(DIEDES_UTILS_OCC_ask_prototype_of_tag(body->tag)))
            out[OrderOfComponent(body->component)].push_back(body);
    }
    return out;
}

// ---- one component ------------------------------------------------------------------------------------------------

std::vector<Pair> Search::PairsOf(const ShownFace& searched, std::span<const Body* const> bodies,
                                  bool any_cylinder) const {
    std::vector<Pair> pairs;
    for (const Body* body : bodies) {
        // The weld on the far side of a plate that is gone lies just opposite: it must not pass for the plate.
        // Nor must the slope of one that runs into this one in a corner. So a weld counts only where it lies flush.
        const ContactTest test{.reach = body->of_weld ? m_touching : m_reach,
                               .angle = m_asked.tolerances.angle,
                               .facing = m_options.searchFacesOnParts ? Facing::alike
                                         : body->sheet                ? Facing::either
                                                                      : Facing::against,
                               .course = m_course};
        for (const ShownFace* face : body->FacesNear(searched.Box(), test.reach)) {
            if (face->IsCylindrical() && !any_cylinder && m_options.searchFacesOnParts) continue;
            if (const auto c = ContactBetween(searched, *face, test); c && (c->flush || !body->of_weld))
                pairs.push_back({&searched, face, c->gap, c->flush});
        }
    }
    return pairs;
}

// Where faces touch, or at least count as joined, those farther off stay only if they go on from one of them.
void Search::DropWhatLiesBehind(std::vector<Pair>& pairs) const {
    if (pairs.size() < 2) return;
    const double least = std::ranges::min(pairs, {}, &Pair::gap).gap;
    if (least > std::max(m_touching, m_joined)) return;
    const double limit = least <= m_touching ? m_touching : m_joined;
    BV_list near;
    for (const Pair& p : pairs)
        if (p.gap <= limit) near.push_back(p.found->Entity());
    std::erase_if(pairs, [&](const Pair& p) {
        return p.gap > limit && BV_TOPOL_clash(near, BV_list{p.found->Entity()}).empty();
    });
}

Offer Search::OfferOf(const std::vector<ShownFace>& faces, std::span<const Body* const> bodies) const {
    const bool any_cylinder = std::ranges::any_of(faces, &ShownFace::IsCylindrical);
    Offer offer;
    for (const ShownFace& searched : faces) {
        std::vector<Pair> pairs = PairsOf(searched, bodies, any_cylinder);
        DropWhatLiesBehind(pairs);
        offer.pairs.insert(offer.pairs.end(), pairs.begin(), pairs.end());
        if (!m_options.nearestFaceOnly || offer.pairs.size() < 2) continue;
        const Pair nearest = std::ranges::min(
            offer.pairs, {}, [&](const Pair& p) { return distance(p.found->Inside().point, searched.Inside().point); });
        offer.pairs = {{&searched, nearest.found, nearest.gap, nearest.flush}};
    }
    return offer;
}

// ---- all components -----------------------------------------------------------------------------------------------

Offers Search::OffersFor(const std::vector<ShownFace>& faces) const {
    Offers offers;
    for (const auto& [component, bodies] : BodiesNear(faces)) {
        try {
            offers.of_components.push_back(OfferOf(faces, bodies));
        } catch (...) {
            const int code = ERROR_acknowledge();
            if (!offers.code) offers.code = code;
        }
    }
    return offers;
}

static Wall wall_of(const ShownFace& face, const PointNormal& weld) {
    const Matrix4 back = inverse(OCC_ask_place(face.Tag()));
    const auto below = face.Pierce(weld.point, weld.normal);
    const PointNormal at = below ? PointNormal{below->point, below->normal} : face.Inside();
    return WallAt(PX_ask_ptag_of_ky_eid(ES_solid_ask_body(face.Tag())), Math::apply(back, at.point),
                  Math::apply(back, at.normal));
}
// Once a tube has moved by more than half its width, the nearest wall that looks at the weld is the far one, from
// within.
void Search::DropOtherWalls(std::span<Offers> all) const {
    for (std::size_t set = 0; set < std::min(all.size(), m_asked.walls.size()); ++set) {
        const auto before = static_cast<Wall>(m_asked.walls[set]);
        if (before == Wall::only) continue;
        for (Offer& offer : all[set].of_components)
            std::erase_if(offer.pairs, [&](const Pair& p) {
                const Wall now = wall_of(*p.found, p.searched->Inside());
                return now != before && now != Wall::only;
            });
    }
}

// A face that meets the weld at an angle may be a plate that was tilted. It is none when the weld lies flush on another
// body there (a ramp runs into the weld), or flush on this face elsewhere (the other plate of a wide open joint).
void Search::DropWhatRunsIn(std::span<Offers> all) const {
    std::set<const ShownFace*> lain_on;
    std::map<const ShownFace*, std::set<tag_t>> bodies_below;
    for (const Offers& offers : all)
        for (const Offer& offer : offers.of_components)
            for (const Pair& p : offer.pairs)
                if (p.flush && p.gap <= std::max(m_touching, m_joined)) {
                    lain_on.insert(p.found);
                    bodies_below[p.searched].insert(ES_solid_ask_body(p.found->Tag()));
                }
    const auto runs_in = [&](const Pair& p) {
        const std::set<tag_t>& below = bodies_below[p.searched];
        return !p.flush &&
               (lain_on.contains(p.found) || (!below.empty() && !below.contains(ES_solid_ask_body(p.found->Tag()))));
    };
    for (Offers& offers : all)
        for (Offer& offer : offers.of_components) std::erase_if(offer.pairs, runs_in);
}

// A component that is nearer displaces those before it; a later one stays beside it when it is about as near.
std::vector<Pair> select_nearest(const ShownFace& searched, std::span<const Offer> offers, double tolerance) {
    std::vector<Pair> kept;
    double best = 1e19;
    for (const Offer& offer : offers) {
        const double nearest = offer.Nearest();
        for (const Pair& p : offer.pairs) {
            if (p.searched != &searched) continue;
            if (nearest < best - BV_SESSION_ask_precision()) {
                kept.clear();
                best = nearest;
            }
            if (nearest - best <= tolerance) kept.push_back(p);
        }
    }
    return kept;
}

// A face of the weld that has lost its plate finds the next one behind. Beside faces that are joined, such a one
// counts only if it hangs together with them, as the sides of a larger column do.
std::vector<const ShownFace*> without_strangers(std::span<const Pair> pairs, double joined) {
    std::set<const ShownFace*> plate, apart;
    for (const Pair& p : pairs) (p.gap <= joined ? plate : apart).insert(p.found);
    std::erase_if(apart, [&](const ShownFace* f) { return plate.contains(f); });
    for (std::vector open(plate.begin(), plate.end()); !open.empty() && !apart.empty();) {
        const BV_list from{open.back()->Entity()};
        open.pop_back();
        std::erase_if(apart, [&](const ShownFace* f) {
            if (BV_TOPOL_clash(from, BV_list{f->Entity()}).empty()) return false;
            open.push_back(f);
            return true;
        });
    }
    std::vector<const ShownFace*> faces;
    for (const Pair& p : pairs)
        if (plate.empty() || !apart.contains(p.found)) faces.push_back(p.found);
    return faces;
}

// Drops a face that was found twice, and a plate that lies twice in the same place.
void remove_duplicates(std::vector<const ShownFace*>& faces) {
    std::set<const ShownFace*> seen;
    std::erase_if(faces, [&](const ShownFace* f) { return !seen.insert(f).second; });
    if (faces.size() < 2) return;
    std::set<std::string> forms;
    std::erase_if(faces, [&](const ShownFace* f) { return !forms.insert(BVP_TOPOL_checksum(f->Entity())).second; });
}

// The face that goes on from this one of a plate and lies opposite the weld's face, or 0 when this one still does.
tag_t next_side(const ShownFace& of_weld, tag_t plate) {
    const auto opposite = [&](const ShownFace& f) {
        return f.IsCylindrical() == of_weld.IsCylindrical() ? -dot(f.Inside().normal, of_weld.Inside().normal) : -1;
    };
    double best = std::max(opposite(ShownFace(plate)), std::cos(50 * degrees)) + BV_SESSION_ask_precision();
    tag_t next = 0;
    for (const BV_ENTITY_t f : BVP_FACE_FindAllAdjacentFaces(PX_ask_ptag_of_ky_eid(plate))) {
        const tag_t face = OCC_establish_beside(plate, pxlook(f));
        const double now = WELD_ADV__is_hidden(face) ? -1 : opposite(ShownFace(face));
        if (now > best) best = now, next = face;
    }
    return next;
}

// A weld that goes round a plate has a face on each of its sides. One side may have moved out of reach, and a small
// rounding no longer lies opposite: these are found from the sides beside them.
void add_sides_between(const std::vector<ShownFace>& weld, std::span<const Pair> pairs, tag_list& found) {
    std::map<BV_ENTITY_t, tag_list> plates; // by the weld's faces
    for (const Pair& p : pairs)
        if (std::ranges::count(found, p.found->Tag()))
            plates[PX_ask_ptag_of_ky_eid(p.searched->Tag())].push_back(p.found->Tag());
    std::vector<const ShownFace*> open;
    for (const ShownFace& face : weld)
        if (!plates.contains(PX_ask_ptag_of_ky_eid(face.Tag()))) open.push_back(&face);
    const auto has_next = [&](const ShownFace* face) {
        const BV_ENTITY_t own = PX_ask_ptag_of_ky_eid(face->Tag());
        for (const BV_ENTITY_t beside : BVP_FACE_FindAllAdjacentFaces(own))
            if (const auto known = plates.find(beside); known != plates.end())
                for (const tag_t plate : known->second)
                    if (const tag_t next = next_side(*face, plate)) {
                        if (!std::ranges::count(found, next)) found.push_back(next);
                        plates[own] = {next};
                        return true;
                    }
        return false;
    };
    while (std::erase_if(open, has_next)) {}
}

ConnectionFinderResult Search::Choose(const std::vector<ShownFace>& faces, const Offers& all) const {
    const std::vector<Offer>& offers = all.of_components;
    ConnectionFinderResult result{.code = all.code};
    std::vector<Pair> pairs;
    for (const ShownFace& searched : faces)
        std::ranges::copy(select_nearest(searched, offers, m_touching), std::back_inserter(pairs));
    if (pairs.empty()) return result;
    std::vector<const ShownFace*> found = without_strangers(pairs, std::max(m_touching, m_joined));
    remove_duplicates(found);
    std::ranges::stable_sort(found, {},
                             [&](const ShownFace* f) { return distance(f->Inside().point, faces[0].Inside().point); });

    for (const ShownFace* f : found) result.faces.push_back(f->Tag());
    if (!m_options.searchFacesOnParts && !m_options.nearestFaceOnly) add_sides_between(faces, pairs, result.faces);
    const double nearest = std::ranges::min_element(offers, {}, &Offer::Nearest)->Nearest();
    result.status = nearest <= m_joined ? ConnectionFinderResult::joined : ConnectionFinderResult::apart;
    return result;
}

// Where a plate is gone, the search comes upon the far side of another one that the weld still lies on.
static void drop_far_sides(std::vector<ConnectionFinderResult>& results) {
    OM::Set joined;
    for (const ConnectionFinderResult& r : results)
        for (const tag_t face : r.status == ConnectionFinderResult::joined ? r.faces : tag_list{})
            joined.insert(ES_solid_ask_body(face));
    for (ConnectionFinderResult& r : results) {
        if (r.status != ConnectionFinderResult::apart) continue;
        std::erase_if(r.faces, [&](tag_t face) { return joined.contains(ES_solid_ask_body(face)); });
        if (r.faces.empty()) r.status = ConnectionFinderResult::none;
    }
}

std::vector<ConnectionFinderResult> Search::Find() const {
    std::vector<Offers> offers;
    for (const std::vector<ShownFace>& faces : m_sets) offers.push_back(OffersFor(faces));
    DropOtherWalls(offers);
    DropWhatRunsIn(offers);
    std::vector<ConnectionFinderResult> results;
    for (std::size_t set = 0; set < m_sets.size(); ++set)
        if (set >= m_asked.faceSets.size() || !m_asked.faceSets[set].empty() || m_options.searchEmptyFaceSets)
            results.push_back(Choose(m_sets[set], offers[set]));
    drop_far_sides(results);
    return results;
}
} // namespace

std::vector<ConnectionFinderResult> ConnectionFinderFindConnectedFaces(const ConnectionFinderSearch& asked,
                                                                       const Candidates& candidates) {
    return Search(asked, candidates).Find();
}
} // namespace KYR::Weld::Utils
