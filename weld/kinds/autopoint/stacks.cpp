// Where three or four sheets lie on each other, one weld goes through all. The locations of a pair that lie in such a
// stack leave the pair, and tell the region of the stack which faces it has.
#include "weld/base/geometry/face_queries.h"
#include "weld/base/plates/opposing_face.h"
#include "weld/kinds/autopoint/flanges.h"
#include "weld/kinds/autopoint/hollows.h"

namespace KYR::Weld {
using Region = ClearanceBrowserInterference;

namespace {
// The face that is hit, or the flange beside it where that is a bend: the sheet lies in the stack with that one.
tag_t flange_at(const RayHit& hit, const Vector3& up, const PlacementRules& rules) {
    const auto is_flange = [&](tag_t face, const Vector3& normal) {
        return dot(normal, up) > std::cos(10 * degrees) && !IsBend(face, rules);
    };
    if (is_flange(hit.face, hit.normal)) return hit.face;
    tag_t flange = 0;
    double reach = rules.bend_radius;
    for (const tag_t face : ES_solid_ask_faces(ES_solid_ask_body(hit.face)))
        if (const auto near = FILLWELD_range_array_occurrences(hit.point, {&face, 1}, reach);
            near && is_flange(face, near->normal)) {
            flange = face;
            reach = near->distance;
        }
    return flange;
}
// Of each body the nearest face on the line through the point that looks upwards, as those of the region do.
std::vector<StackLayer> layers_beside(const PointNormal& at, tag_span bodies, const PlacementRules& rules) {
    const double tol = rules.Tolerance();
    std::vector<RayHit> hits = INT_ray_body(at.point - at.normal * tol, at.normal, bodies);
    std::ranges::copy(INT_ray_body(at.point, -at.normal, bodies), std::back_inserter(hits));
    std::ranges::stable_sort(hits, {}, &RayHit::distance);
    std::vector<StackLayer> layers;
    std::set<int> met;
    for (const RayHit& hit : hits)
        if (dot(hit.normal, at.normal) > 0 && met.insert(hit.body).second)
            if (const tag_t face = flange_at(hit, at.normal, rules)) layers.push_back({face, hit.point});
    return layers;
}

bool lies_on(const StackLayer& upper, const StackLayer& lower, const Vector3& up, const PlacementRules& rules) {
    if (dot(upper.point - lower.point, up) > rules.Depth(4)) return false;
    const tag_t body = ES_solid_ask_body(upper.face);
    const auto underside = INT_ray_body(lower.point - up * rules.Tolerance(), up, {&body, 1}, 1);
    return underside.empty() || underside[0].distance - rules.Tolerance() <= rules.face_gap;
}

// The faces of all sheets that lie on each other there, from the top down. Those of the region are among them.
tag_list stack_at(const Region& region, const PointNormal& at, std::span<const StackLayer> more,
                  const PlacementRules& rules) {
    std::vector<StackLayer> layers;
    for (const tag_list& set : region.faces) {
        if (set.empty()) continue;
        const auto own = FILLWELD_range_array_occurrences(at.point, set);
        if (!own) return {};
        layers.push_back({own->entity, own->point});
    }
    const tag_t own_top = layers[0].face;
    layers.insert(layers.end(), more.begin(), more.end());
    std::ranges::stable_sort(layers, std::greater{},
                             [&](const StackLayer& l) { return dot(l.point - at.point, at.normal); });

    // The stack reaches up and down from the region as far as each sheet lies on the next.
    auto top = std::ranges::find(layers, own_top, &StackLayer::face), bottom = top;
    while (top != layers.begin() && lies_on(*(top - 1), *top, at.normal, rules)) --top;
    while (bottom + 1 != layers.end() && lies_on(*bottom, *(bottom + 1), at.normal, rules)) ++bottom;
    tag_list faces;
    for (auto layer = top; layer <= bottom; ++layer) faces.push_back(layer->face);
    return faces;
}

bool has_bodies_of(const Region& stack, const tag_list& faces) {
    if (stack.AskNumberFaceSets() != std::ssize(faces)) return false;
    for (int set = 0; set < std::ssize(faces); ++set)
        if (stack.AskFaceSetParentBody(set) != ES_solid_ask_body(faces[set])) return false;
    return true;
}
bool reaches(const Region& stack, const Point3& p, double depth) {
    return std::ranges::all_of(stack.faces, [&](const tag_list& set) {
        return set.empty() || FILLWELD_range_array_occurrences(p, set, depth);
    });
}
} // namespace

void Regions::FindOtherInterferenceRegions(int i) {
    if (!ValidateInterferenceIndex(i) || Items()[i].return_code > 0) return;
    const int known = static_cast<int>(Items().size());
    for (int s = 0; s < std::ssize(Items()[i].Sheets()); ++s) {
        std::vector<TreePlace> neighbours;
        for (int k = 0; k < known; ++k) {
            if (k == i || !Items()[k].faces[2].empty()) continue;
            if (Items()[k].LacksSheets()) neighbours.push_back({k}); // near or not
            for (int m = 0; m < std::ssize(Items()[k].Sheets()); ++m)
                if (!FACETOPS_ask_are_boxes_disjoint_3d(Items()[i].Sheets()[s].box, Items()[k].Sheets()[m].box))
                    neighbours.push_back({k, m});
        }
        if (!neighbours.empty()) ProbeWideCovers(Items()[i], Items()[i].Sheets()[s]);
        Add3t4tInterference(i, s, neighbours);
    }
}

// Another sheet may lie between two locations. When the row can't step over it, one more tells of the stack there.
void Regions::ProbeWideCovers(const Region& region, OverlapSheet& sheet) {
    constexpr int samples = 10;
    const Neighbours neighbours = NeighboursOf(region, sheet);
    const double most = rules.WidestGap();
    for (int p = 0, count = static_cast<int>(sheet.Points().size()); p < count; ++p) {
        const EasySpotPoint& from = sheet.Points()[p];
        const int next = p + (from.sequence_number == EasySpotPoint::one_of_a_pair ? 2 : 1);
        if (next >= count) break;
        const Vector3 way = sheet.Points()[next].vertex - from.vertex;
        int covered = 0;
        for (int i = 1; i < samples; ++i) covered += neighbours.Cover(from.vertex + way * (double(i) / samples));
        if ((covered + 1) * length(way) / samples <= most - 2 * rules.edge_offset || length(way) > most) continue;
        EasySpotPoint& probe = sheet.NewPoint();
        probe.vertex = from.vertex + way * 0.5;
        probe.direction = from.direction;
        probe.normal = from.normal;
    }
}

void Regions::Add3t4tInterference(int i, int s, std::span<const TreePlace> neighbours) {
    OM::Set others;
    bool shares_a_body = false;
    for (const TreePlace& n : neighbours)
        for (const tag_t body : Items()[n.region].bodies)
            if (std::ranges::count(Items()[i].bodies, body))
                shares_a_body = true;
            else
                others.insert(body);
    if (!shares_a_body || others.empty()) return;
    for (int p = static_cast<int>(Items()[i].Sheets()[s].Points().size()) - 1; p >= 0; --p) {
        const Point3 at = Items()[i].Sheets()[s].Points()[p].vertex * rules.scale.to_kernel;
        const Box3 around = FACETOPS_increase_box_3d({at, at}, rules.AskBrevelBoundingBoxTol());
        const auto is_near = [&](const TreePlace& n) {
            return n.sheet < 0 || !FACETOPS_ask_are_boxes_disjoint_3d(around, Items()[n.region].Sheets()[n.sheet].box);
        };
        if (std::ranges::any_of(neighbours, is_near)) MovePoint({i, s, p}, others.tags());
    }
}

void Regions::MovePoint(const TreePlace& place, tag_span bodies) {
    const EasySpotPoint* point = PointAt(place);
    if (!point) return;
    const std::vector<StackLayer> layers = layers_beside({point->vertex, point->normal}, bodies, rules);
    MoveInterference(place, std::span(layers).first(std::min<std::size_t>(layers.size(), 2)));
}

void Regions::MoveInterference(const TreePlace& place, std::span<const StackLayer> more) {
    const EasySpotPoint* point = PointAt(place);
    if (!point || more.empty() || more.size() > 2) return;
    const tag_list faces = stack_at(Items()[place.region], {point->vertex, point->normal}, more, rules);
    if (faces.size() >= 3) AddToInterferenceArray(place, faces);
}

void Regions::RemovePointsOutOfReach(const Region& region, OverlapSheet& sheet, const Hollows& hollows) {
    for (int p = static_cast<int>(std::as_const(sheet).Points().size()) - 1; rules.site.count && p >= 0; --p)
        if (const EasySpotPoint& weld = std::as_const(sheet).Points()[p];
            !hollows.GripOf(region, {weld.vertex, weld.normal}, weld.direction))
            sheet.RemoveWeldPoint(p);
    RemovePointsThroughMore(region, sheet);
}
// A region that lacks its sheets keeps nobody off its place: welds of others would go through more than they join
// there.
void Regions::RemovePointsThroughMore(const Region& region, OverlapSheet& sheet) {
    const int own = region.AskNumberFaceSets();
    OM::Set others;
    for (const Region& other : Items())
        if (other.LacksSheets() && region.AskNumberSharedBodies(other))
            for (const tag_t body : other.AskBodies()) others.insert(body);
    for (const tag_t body : region.AskBodies()) others.erase(body);
    if (own == 4 || others.empty()) return;
    for (int p = static_cast<int>(sheet.Points().size()) - 1; p >= 0; --p) {
        const EasySpotPoint& weld = std::as_const(sheet).Points()[p];
        const PointNormal at{weld.vertex, weld.normal};
        if (std::ssize(stack_at(region, at, layers_beside(at, others.tags(), rules), rules)) > own)
            sheet.RemoveWeldPoint(p);
    }
}

void Regions::AddToInterferenceArray(const TreePlace& place, tag_list faces) {
    const Point3 at = PointAt(place)->vertex;
    Items()[place.region].Sheets()[place.sheet].RemoveWeldPoint(place.point);
    const tag_list upside_down(faces.rbegin(), faces.rend());
    int duplicate = -1;
    for (int k = 0; k < std::ssize(Items()); ++k) {
        Region& stack = Items()[k];
        if (!has_bodies_of(stack, faces)) {
            if (!has_bodies_of(stack, upside_down)) continue;
            if (!reaches(stack, at, rules.Depth(4))) {
                if (duplicate < 0) duplicate = k;
                continue;
            }
            faces = upside_down;
        }
        const bool is_elsewhere = !reaches(stack, at, rules.Depth(4)); // on another flange of the same folded sheets
        if (stack.parent != place.region && !is_elsewhere && !stack.HasNormalsInSameDirection(at, faces)) return;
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
    for (auto set = region.faces.rbegin(); set != region.faces.rend(); ++set)
        if (const auto face = FILLWELD_range_array_occurrences(point->vertex, *set))
            if (const auto hit =
                    WELD_ADV_FindOpposingFace(from, face->entity, way, std::array{ES_solid_ask_body(face->entity)})) {
                point->bottom = hit->point;
                return;
            }
}
} // namespace KYR::Weld
