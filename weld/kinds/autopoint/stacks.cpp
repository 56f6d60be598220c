// Where three or four sheets lie on each other, one weld goes through all. The locations of a pair that lie in such a
// stack leave the pair, and tell the region of the stack which faces it has.
#include "weld/base/geometry/face_queries.h"
#include "weld/base/plates/opposing_face.h"
#include "weld/kinds/autopoint/hollows.h"

namespace KYR::Weld {
namespace {
// Moves the points of one region that lie in a stack of more than two faces out of that region,
// and records those faces in a region matched by parent bodies, in the same or the reverse order.
// MovePoint decides, AddToInterferenceArray finds or makes the target. Places travel as indices
// because NewRegion adds to the same Items() that is being walked.
bool has_bodies_of(const Region& stack, const tag_list& faces) {
    if (stack.AskNumberFaceSets() != std::ssize(faces)) return false;
    for (int set = 0; set < std::ssize(faces); ++set)
        if (stack.AskFaceSetParentBody(set) != ES_solid_ask_body(faces[set])) return false;
    return true;
}
// An empty set counts as reached, so only a set that has faces can rule the stack out.
bool reaches(const Region& stack, const Point3& p, double depth) {
    return std::ranges::all_of(stack.faces, [&](const tag_list& set) {
        return set.empty() || FILLWELD_range_array_occurrences(p, set, depth);
    });
}
} // namespace

void Regions::FindOtherInterferenceRegions(int i, const Hollows& hollows) {
    if (!ValidateInterferenceIndex(i) || Items()[i].return_code > 0) return;
    // Points run from last to first because MovePoint may remove the current one; running upwards
    // would skip the next.
    for (int s = 0; s < std::ssize(Items()[i].Sheets()); ++s)
        for (int p = static_cast<int>(Items()[i].Sheets()[s].Points().size()) - 1; p >= 0; --p)
            MovePoint({i, s, p}, hollows);
}

void Regions::MovePoint(const TreePlace& place, const Hollows& hollows) {
    const EasySpotPoint* point = PointAt(place);
    const tag_list faces = point ? hollows.StackAt(Items()[place.region], {point->vertex, point->normal}) : tag_list{};
    if (faces.size() > 2) AddToInterferenceArray(place, faces);
}

void Regions::AddToInterferenceArray(const TreePlace& place, tag_list faces) {
    // The position is copied before the removal, after which the pointer no longer serves. The
    // point stays removed even if no faces are added below.
    const Point3 at = PointAt(place)->vertex;
    Items()[place.region].Sheets()[place.sheet].RemoveWeldPoint(place.point);
    const tag_list upside_down(faces.rbegin(), faces.rend());
    int duplicate = -1;
    for (int k = 0; k < std::ssize(Items()); ++k) {
        Region& stack = Items()[k];
        if (!has_bodies_of(stack, faces)) {
            // Bodies A, B, C also match a stack kept as C, B, A. If it reaches the point, the
            // faces take its order; if not, the first such index is kept for duplicate_check and
            // the search goes on.
            if (!has_bodies_of(stack, upside_down)) continue;
            if (!reaches(stack, at, rules.Depth(4))) {
                if (duplicate < 0) duplicate = k;
                continue;
            }
            faces = upside_down;
        }
        const bool is_elsewhere = !reaches(stack, at, rules.Depth(4)); // on another flange of the same folded sheets
        if (stack.parent != place.region && !is_elsewhere && !stack.HasNormalsInSameDirection(at, faces)) return;
        // Zero stands for a face already linked and keeps the others at their set numbers: 11, 12,
        // 13 with 12 known becomes 11, 0, 13.
        for (int set = 0; set < std::ssize(faces); ++set)
            if (stack.HasLinkedFaceBeenCreated(set, faces[set])) faces[set] = 0;
        return stack.AddLinkedFaces(faces);
    }
    Region& stack = NewRegion();
    stack.parent = place.region;
    stack.duplicate_check = duplicate;
    stack.AddLinkedFaces(faces);
}

void Regions::ComputeBottomPoint(const TreePlace& place) {
    EasySpotPoint* point = PointAt(place);
    if (!point) return;
    const Point3 from = CONTEXT_adjust_point(CONTEXT_ABSOLUTE, point->vertex, CONTEXT_WORK_PART);
    const Vector3 way = CONTEXT_adjust_direction(CONTEXT_ABSOLUTE, point->normal, CONTEXT_WORK_PART);
    const Region& region = Items()[place.region];
    // Sets are tried from the last to the first and the first hit wins; without one, bottom keeps
    // its value.
    for (auto set = region.faces.rbegin(); set != region.faces.rend(); ++set)
        if (const auto face = FILLWELD_range_array_occurrences(point->vertex, *set))
            if (const auto hit =
                    WELD_ADV_FindOpposingFace(from, face->entity, way, std::array{ES_solid_ask_body(face->entity)})) {
                point->bottom = hit->point;
                return;
            }
}
} // namespace KYR::Weld
