// Looks at the bodies near a weld, and at their faces when somebody asks for them.
#include "weld/base/plates/candidates.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/part/context.h"
#include "host/part/entity_type.h"
#include "weld/base/plates/bystanders.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/preferences/preferences.h"

// Finds the visible bodies and faces on which a weld could lie, and measures on these faces where
// the assembly shows them. Candidates takes the bodies near a box from the shared index and
// remembers which of them qualify; a body gathers its faces into a box tree at the first question.
// A ShownFace takes points back into the space of its prototype, searches there and moves the hits
// into place, so that a moved copy is needed only where Entity is asked for.
bool WELD_ADV__is_hidden(tag_t t) {
    if (!t) return true;
    const int layer = ES_ask_entity_layer(t);
    return layer == WELD_ask_pref_construction_layer() || !LAYER_is_visible_in_work_view(layer) || ES_is_blanked(t);
}

namespace KYR::Weld {
std::optional<Box3> BoxInAssembly(tag_t t) {
    if (PX_ask_ptag_of_ky_eid(t) == BV_ENTITY_null) return std::nullopt;
    const auto corners = BBOX_ask_corners(t);
    return corners ? std::optional(Box3{corners->back(), corners->front()}) : std::nullopt;
}
Point3 InSpaceOf(tag_t occurrence, const Point3& shown) {
    // The scale comes first, as the place is in metres: in a part in millimetres, 250 becomes 0.25
    // before it is moved.
    return Math::apply(inverse(OCC_ask_place(occurrence)),
                       shown * PART_ask_bv_scale_factors(CONTEXT_ask_root_part()).to_kernel);
}

// ---- one face -----------------------------------------------------------------------------------------------------

Box3 MovedBox(const Box3& box, const Matrix4& place) {
    // All eight corners are moved, since after a turn any of them can be the outermost. The result
    // holds the moved box, but can be wider than what lies in it.
    Box3 out = empty_box;
    for (const double x : {box.lo.x, box.hi.x})
        for (const double y : {box.lo.y, box.hi.y})
            for (const double z : {box.lo.z, box.hi.z}) grow(out, Math::apply(place, Point3{x, y, z}));
    return out;
}

ShownFace::ShownFace(tag_t face, const Matrix4& place) : m_tag(face), m_place(place), m_back(inverse(place)) { Look(); }
ShownFace::ShownFace(BV_ENTITY_t face, const Matrix4& place)
    : m_tag(0), m_untagged(face), m_place(place), m_back(inverse(place)) {
    Look();
}
BV_ENTITY_t ShownFace::Prototype() const { return m_tag ? PX_ask_ptag_of_ky_eid(m_tag) : m_untagged; }
void ShownFace::Look() {
    const BV_ENTITY_t own = Prototype();
    m_box = MovedBox(BV_TOPOL_find_box(own), m_place);
    if (BVP_FACE_is_planar(own)) m_flatNormal = Math::apply(m_place, BVP_FACE_GetMidFaceNormal(own).normal);
    // The surface is asked only if the face is not flat; a face that is neither flat nor
    // cylindrical has both marks unset.
    m_cylindrical = !m_flatNormal && BV_ENTITY_ask_class(BV_FACE_ask_surf(own)) == BV_CLASS::cylinder;
}
BV_ENTITY_t ShownFace::Entity() const {
    // In its own place the face serves as it is, without a copy.
    if (m_place == Matrix4{}) return Prototype();
    Owned& copy = m_known->entity;
    if (!BV_ENTITY_is(copy)) {
        copy.reset(BV_FACE_make_sheet_body(Prototype()));
        BV_BODY_transform(copy, Owned(BV_TRANSF_create(m_place)));
    }
    // The sheet was made of one face, so the first is the one wanted.
    return BV_BODY_ask_faces(copy).at(0);
}
BV_range_r ShownFace::GapTo(const ShownFace& other, double reach) const {
    // The reach is part of the key, as a pair out of reach for one question may be within it for
    // another. A result without a gap is kept too.
    const auto [known, is_new] = m_known->gaps.try_emplace({other.Entity(), reach});
    if (is_new) known->second = BV_range(Entity(), other.Entity(), {reach});
    return known->second;
}
const FaceFinder& ShownFace::Finder() const {
    if (!m_finder) m_finder.emplace(BV_span(BV_list{Prototype()}));
    return *m_finder;
}
FaceHit ShownFace::InPlace(FaceHit hit) const {
    hit.point = Math::apply(m_place, hit.point);
    hit.normal = Math::apply(m_place, hit.normal);
    return hit;
}

const PointNormal& ShownFace::Inside() const {
    if (m_inside) return *m_inside;
    const BV_ENTITY_t own = Prototype();
    auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(own);
    if (!inside) { // a sliver
        const BV_point_on m = BVP_FACE_GetMidFaceNormal(own);
        inside = {m.point, m.normal};
    }
    return m_inside.emplace(Math::apply(m_place, inside->point), Math::apply(m_place, inside->normal));
}
std::optional<FaceHit> ShownFace::Nearest(const Point3& at, double beside, double reach) const {
    const Point3 p = Math::apply(m_back, at);
    const auto hit = Finder().nearest(p, reach);
    // Measures how far the point lies beside the normal at the hit, not how far above the face. A
    // point 3 mm above and 4 mm beyond a straight border is 5 mm away, but 4 mm beside; one
    // straight above gives 0.
    if (!hit || length(cross(hit->point - p, hit->normal)) > beside) return std::nullopt;
    return InPlace(*hit);
}
std::vector<FaceHit> ShownFace::AllAlong(const Point3& at, const Vector3& direction) const {
    // No point of the box is farther away than this, so the ray starts before the whole face and
    // also finds what lies behind the point.
    const double behind = distance(at, m_box.lo) + diagonal(m_box);
    auto hits = Finder().ray(Math::apply(m_back, at - direction * behind), Math::apply(m_back, direction));
    for (FaceHit& h : hits) {
        h = InPlace(h);
        // Turns the distance from the start of the ray into that from the point, on either side:
        // with a start 5 behind, a hit at 3 lies 2 away.
        h.distance = std::abs(h.distance - behind);
    }
    return hits;
}
std::optional<FaceHit> ShownFace::Pierce(const Point3& at, const Vector3& direction) const {
    const std::vector<FaceHit> hits = AllAlong(at, direction);
    // The smallest of an empty list must not be asked for.
    return hits.empty() ? std::nullopt : std::optional(std::ranges::min(hits, {}, &FaceHit::distance));
}

// ---- all bodies ---------------------------------------------------------------------------------------------------

static tag_t displayed_itself() {
    const tag_t part = CONTEXT_ask_root_part(), root = OCC_ask_loaded_root_of_occ_part(part);
    // A single part has no root occurrence and stands for itself.
    return root ? root : part;
}
tag_list ComponentsShown() {
    tag_list all = OCC_ask_all_children_of_part_occ(displayed_itself());
    all.insert(all.begin(), displayed_itself());
    return all;
}

Candidates::Body::Body(tag_t body)
    : tag(body), component(OCC_is_occurrence(body) ? OCC_ask_part_occurrence(body) : displayed_itself()),
      sheet(BV_BODY_ask_type(PX_ask_ptag_of_ky_eid(body)) == BV_BODY_TYPE::sheet),
      of_weld(Utils::ConnectionFinderIsWeldOwnedFace(body)) {}

std::vector<const ShownFace*> Candidates::Body::FacesNear(const Box3& box, double reach) const {
    if (!m_boxes) {
        const Matrix4 place = OCC_ask_place(tag);
        std::vector<ShownFace> faces;
        std::vector<Box3> boxes;
        // A hidden face enters neither list, so positions in the tree match those in m_faces.
        for (const tag_t face : ES_solid_ask_faces(tag))
            if (!WELD_ADV__is_hidden(face)) boxes.push_back(faces.emplace_back(face, place).Box());
        m_faces = std::move(faces);
        m_boxes.emplace(std::move(boxes));
    }
    std::vector<const ShownFace*> near;
    m_boxes->each_near(
        box, [reach] { return reach; }, [&](int i) { near.push_back(&m_faces[i]); });
    // The pointers lead into one vector, so sorting them gives the order of the faces.
    std::ranges::sort(near);
    return near;
}

static bool is_candidate(tag_t body) {
    return (!OCC_is_occurrence(body) || OCC_is_really_visible(OCC_ask_part_occurrence(body))) &&
           RM_is_entity_displayable(body) && !WELD_ADV__is_hidden(body) && !IsCopy(body);
}
std::vector<const Candidates::Body*> Candidates::BodiesNear(const Box3& box, double reach) const {
    std::vector<const Body*> near;
    for (const tag_t body : BodiesShownNear(box, reach)) {
        // A body that does not qualify keeps an empty entry and is not tested again. What was
        // visible at the first question therefore holds as long as this object lives.
        const auto [known, is_new] = m_known.try_emplace(body);
        if (is_new && is_candidate(body)) known->second.emplace(body);
        if (known->second) near.push_back(&*known->second);
    }
    return near;
}

const ShownFace& Candidates::Moved(tag_t face, const Matrix4& place) const {
    std::vector<ShownFace>& known = m_moved[face];
    const auto same = std::ranges::find_if(known, [&](const ShownFace& f) { return f.IsIn(place); });
    // A new place can make the vector move its faces, so a reference holds only until the next new
    // place of the same face is asked for.
    return same != known.end() ? *same : known.emplace_back(face, place);
}
} // namespace KYR::Weld
