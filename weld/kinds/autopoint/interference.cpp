// Questions about one region.
#include "weld/kinds/autopoint/interference.h"
#include "host/system/text.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/plates/part_titles.h"

// Registers the locations, sheets and regions of the builder and answers questions about one
// region, which holds its sheets as these hold their locations. The metal of a region is known by
// its two bodies or by its face sets, and AskBodies gives the bodies precedence. Comparisons with
// a weld go by the titles of the parts instead, read from the first face of each set. New objects
// are appended to their lists at once, and removed ones leave the list before they are destroyed.
// Only the block is in the unit of the kernel, so places are scaled before they are compared with
// it.
OM_REGISTER(KYR::Weld::EasySpotPoint, (1u << 31) + 64, KYR::OM::builder_part, "KYR::Weld::AutoPointBuilder", 0)
OM_REGISTER(KYR::Weld::OverlapSheet, (1u << 31) + 65, KYR::OM::builder_part, "KYR::Weld::AutoPointBuilder", 0)
OM_REGISTER(KYR::Weld::ClearanceBrowserInterference, (1u << 31) + 66, KYR::OM::builder_part,
            "KYR::Weld::AutoPointBuilder", 0)

namespace KYR::Weld {
// ---- locations and sheets -----------------------------------------------------------------------------------------

PointAndFrame EasySpotPoint::ConstructInputCsysVectors() const {
    // The y axis comes out as direction if that is a unit vector at right angles to the normal.
    // With direction (1,0,0) and normal (0,0,1), x is (0,-1,0) and y is (1,0,0); a reversed stack
    // turns x and z and leaves y.
    const Vector3 z = reverse_stack ? -normal : normal, x = cross(direction, z);
    // A reversed stack starts at its bottom, or at the vertex where no bottom is known.
    return {reverse_stack ? bottom.value_or(vertex) : vertex, {x, cross(z, x), z}};
}
FEATURE_RECORD* EasySpotPoint::GetMappingFeature() const {
    auto* f = OM::find_as<FEATURE_RECORD>(DIEDES_UTILS_OCC_ask_prototype_of_tag(mapping_feature));
    // The tag may name a displayed object instead of a feature, so that way is tried second; a tag
    // of 0 gives null without it.
    return f || !mapping_feature ? f : MOD_UI_ask_frec_of_disp_entity(mapping_feature);
}

static std::optional<PointAndFrame> centre_of(const Children<EasySpotPoint>& points) {
    if (points.empty()) return {};
    std::vector<Point3> places = each(points, &EasySpotPoint::vertex);
    const Point3 centre = LSFIT_ask_pts_centroid_3d(places);
    // The centre need not be a location itself, so it borrows the axes of the nearest one.
    const auto nearest = std::ranges::min(points, {}, [&](const auto& p) { return distance(p->vertex, centre); });
    const Matrix3 axes = nearest->ConstructInputCsysVectors().axes;
    // A quarter turn about z: the new x runs along the old y, and the frame stays right-handed.
    return PointAndFrame{centre, {axes.y, -axes.x, axes.z}};
}
std::optional<PointAndFrame> OverlapSheet::AskCenterOfGravity() const { return centre_of(m_pointItems); }

EasySpotPoint& OverlapSheet::NewPoint() {
    set_at(m_pointItems, m_pointItems.size(), OM::create<EasySpotPoint>());
    return *m_pointItems.back().get();
}
void OverlapSheet::RemoveWeldPoint(int i) {
    if (i < 0 || i >= std::ssize(m_pointItems)) return;
    EasySpotPoint* point = m_pointItems[i];
    // Logged while the list still holds the point, so that its removal can be undone.
    log();
    m_pointItems.erase(m_pointItems.begin() + i);
    OM::destroy(point);
}
void OverlapSheet::RemoveWeldPoints(const std::function<bool(const Point3&)>& goes) {
    // From the end, so that a removal does not shift the indexes still to come.
    for (int i = static_cast<int>(m_pointItems.size()) - 1; i >= 0; --i)
        if (goes(m_pointItems[i]->vertex)) RemoveWeldPoint(i);
}
OverlapSheet& Region::NewSheet() {
    set_at(m_overlapItems, m_overlapItems.size(), OM::create<OverlapSheet>());
    return *m_overlapItems.back().get();
}

// ---- the sheets of metal of a region ------------------------------------------------------------------------------

int Region::AskNumberFaceSets() const {
    // Only empty sets at the end are cut off: filled, empty, filled, empty gives 3.
    int n = static_cast<int>(faces.size());
    while (n > 0 && faces[n - 1].empty()) --n;
    return n;
}
tag_t Region::AskFaceSetParentBody(int set) const {
    return set >= 0 && set < std::ssize(faces) && !faces[set].empty() ? ES_solid_ask_body(faces[set][0]) : 0;
}
tag_list Region::AskBodies() const {
    // Without bodies each face set gives one, and an empty set between filled ones gives 0, so the
    // positions still match the sets.
    if (bodies[0]) return {bodies.begin(), bodies.end()};
    tag_list all;
    for (int set = 0; set < AskNumberFaceSets(); ++set) all.push_back(AskFaceSetParentBody(set));
    return all;
}
int Region::AskNumberSharedBodies(const Region& other) const {
    const tag_list own = AskBodies(), theirs = other.AskBodies();
    return static_cast<int>(std::ranges::count_if(own, [&](tag_t body) { return std::ranges::count(theirs, body); }));
}
void Region::AddLinkedFaces(tag_span more) {
    // Each set gets one face, and a 0 leaves its set as it is. With more entries than there are
    // sets nothing is added at all.
    for (std::size_t set = 0; set < more.size() && more.size() <= faces.size(); ++set)
        if (more[set]) faces[set].push_back(more[set]);
}
bool Region::HasLinkedFaceBeenCreated(int set, tag_t face) const {
    return set >= 0 && set < std::ssize(faces) && std::ranges::count(faces[set], face);
}
bool Region::HasNormalsInSameDirection(const Point3& p, tag_span others) const {
    if (AskNumberFaceSets() != std::ssize(others)) return false;
    // Normals are compared at the point of the own faces nearest to p. They fail only when more
    // than 135 degrees apart, so a right angle passes, as does a set in which no face is found.
    for (std::size_t set = 0; set < others.size(); ++set)
        if (const auto own = FILLWELD_range_array_occurrences(p, faces[set]);
            own && dot(own->normal, FILLWELD_ask_face_normal_at_point(others[set], own->point)) < -M_SQRT1_2)
            return false;
    return true;
}

std::vector<std::string> Region::AskConnectedParStrings() const {
    std::vector<std::string> parts;
    for (const tag_list& set : faces)
        if (!set.empty()) parts.push_back(PartOf(set[0]));
    return parts;
}
std::string PartOf(tag_t face_or_body) { return WELD_ask_conn_string({&face_or_body, 1}); }
std::vector<std::string> PartsJoinedBy(tag_t weld) {
    // A missing title becomes an empty text and keeps its place, so the number of parts stays
    // right for IsSameFlange.
    return each(WELD_read_all_conn_parts_attrib(weld), [](const auto& part) { return part.value_or(""); });
}
Region::Likeness Region::IsSameFlange(const std::vector<std::string>& parts_of_weld) const {
    std::vector<std::string> ours, theirs;
    for (const std::string& part : AskConnectedParStrings()) ours.push_back(STR_make_uc(part));
    for (const std::string& part : parts_of_weld) theirs.push_back(STR_make_uc(part));
    // Has to be taken before the sorting, which loses the order; std::ranges::includes below in
    // turn needs both lists sorted.
    const bool ordered = ours == theirs && !ours.empty();
    std::ranges::sort(ours);
    std::ranges::sort(theirs);
    // Against a weld of A, B and C, a region of B and A is deleted and held but not same; against
    // A and B it is same but not ordered. A region without parts is held by any weld and never
    // same.
    return {.added = ours.size() > theirs.size(),
            .deleted = ours.size() < theirs.size(),
            .same = ours == theirs && !ours.empty(),
            .ordered = ordered,
            .held = std::ranges::includes(theirs, ours)};
}

Vector3 Region::AlignVectorWithGlobalBoundingBox(const Point3& p, const Vector3& v) const {
    Vector3 way = v;
    // Only the copy is brought to length 1, so the answer keeps the length of v. Without a block
    // or a direction v comes back unchanged.
    if (!BV_ENTITY_is(block) || VEC3_unitize(way) <= EQ_ask_length_tolerance()) return v;
    const double to_kernel = PART_ask_bv_scale_factors(CONTEXT_ask_root_part()).to_kernel;
    const std::vector<BV_pick> walls = BV_BODY_pick_faces(block, p * to_kernel, way);
    if (walls.size() != 2) return v;
    // Points v towards the nearer of the two walls: with hits at -5 and 20 the nearer one lies
    // behind, so the answer is -v.
    return walls[std::abs(walls[1].t) <= std::abs(walls[0].t)].t > 0 ? v : -v;
}

// ---- its locations ------------------------------------------------------------------------------------------------

bool Region::IsPointInInterference(const Point3& p, double tol) const {
    return std::ranges::any_of(Sheets(), [&](const OverlapSheet& sheet) {
        return std::ranges::any_of(sheet.Points(),
                                   [&](const EasySpotPoint& own) { return distance(own.vertex, p) < tol; });
    });
}
int Region::AskNumberInterferencePoints() const {
    std::size_t n = 0;
    for (const OverlapSheet& sheet : Sheets()) n += sheet.Points().size();
    return static_cast<int>(n);
}
int Region::AskNumberCheckedInterferencePoints() const {
    std::ptrdiff_t n = 0;
    // A checked location counts only if its sheet is checked as well.
    for (const OverlapSheet& sheet : Sheets())
        if (sheet.checked) n += std::ranges::count(sheet.Points(), true, &EasySpotPoint::checked);
    return static_cast<int>(n);
}
std::optional<PointAndFrame> Region::AskCenterOfGravity() const {
    Children<EasySpotPoint> all;
    // Every location weighs the same, so a sheet with a long row draws the centre towards itself.
    for (const OverlapSheet& sheet : Sheets())
        for (const EasySpotPoint& p : sheet.Points()) all.push_back(&p);
    return centre_of(all);
}
void Region::RemoveReuseFeatures(tag_span features) {
    const auto goes = [&](tag_t t) { return std::ranges::count(features, t) != 0; };
    for (OverlapSheet& sheet : Sheets())
        for (EasySpotPoint& p : sheet.Points())
            if (goes(OM_ask_object_tag(p.GetMappingFeature()))) p.mapping_feature = 0;
    std::erase_if(reuse_features, goes);
}
} // namespace KYR::Weld
