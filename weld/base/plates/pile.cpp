// Piles of sheets, and how thick a sheet is below a weld.
#include "weld/base/plates/pile.h"
#include "host/geometry/faces.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "host/part/occurrence.h"
#include "host/part/part.h"
#include "weld/base/design/queries.h"
#include "weld/base/feature/sources.h"
#include "weld/base/preferences/defaults.h"
#include <algorithm>

namespace KYR::Weld {
// Judges whether the sheets below a weld form one pile, lie flat, and are touched by a nut.
// FindSheetsOffPile starts at the weld, at 0, and takes the nearest sheet each time: the first may
// be off by the finding tolerance, the others by the gap allowed between flanges. HasLeftItsPile
// turns faces into such passages and asks it twice, first without thickness, then with it. All
// passages must be in metres and measured along one axis.
std::vector<std::size_t> FindSheetsOffPile(const std::vector<Passage>& sheets) {
    constexpr double widest_gap =
        1.5e-3; // over which flanges are welded: as thick as a sheet that ends beside the weld
    const double at_pile = FindingTolerance() + fine, in_pile = std::max(at_pile, widest_gap + fine);
    // Zero when the two overlap or touch; 0 to 1 and 2.5 to 3 are 1.5 apart.
    const auto gap = [](const Passage& a, const Passage& b) { return std::max({a.from - b.to, b.from - a.to, 0.0}); };
    std::vector<std::size_t> open(sheets.size()), off;
    for (std::size_t i = 0; i < open.size(); ++i) open[i] = i;
    Passage pile{0, 0};
    for (double allowed = at_pile; !open.empty(); allowed = in_pile) {
        const auto next = std::ranges::min_element(open, {}, [&](std::size_t i) { return gap(sheets[i], pile); });
        const Passage& sheet = sheets[*next];
        if (gap(sheet, pile) > allowed) off.push_back(*next);
        // The first sheet replaces the starting point at the weld. Later ones widen the pile even
        // when they are off, so a sheet that lies on one of those is not listed.
        pile = open.size() == sheets.size() ? sheet
                                            : Passage{std::min(pile.from, sheet.from), std::max(pile.to, sheet.to)};
        open.erase(next);
    }
    return off;
}

static bool leans(const Vector3& normal, const Vector3& axis) {
    constexpr double steepest = 10 * degrees;
    // Either direction of the normal will do, as the sides of a sheet look opposite ways.
    return std::abs(dot(normal, axis)) < std::cos(steepest);
}
static bool is_bent(tag_t face, const FaceHit& foot) {
    const double widest_bend = scale_of(face).mm(10); // as a radius: tubes and panels have larger ones
    return std::ranges::any_of(MODL_ask_face_props(face, foot.u, foot.v).radii,
                               [&](double r) { return r > 0 && r < widest_bend; });
}
bool IsBentOrLeans(tag_t face, const Point3& p, const Vector3& axis) {
    const FaceHit foot = MODL_ask_face_parm(face, p);
    return leans(foot.normal, axis) || is_bent(face, foot);
}
bool LiesOnSlope(
    const std::vector<Join::RangeHit>& sheets) { // the faces may be shown elsewhere than in the weld's part
    // The first sheet is the measure for the others. With an empty list the test isn't run, and
    // the answer is false.
    return std::ranges::any_of(sheets, [&](const Join::RangeHit& s) {
        return leans(s.normal, sheets[0].normal) || is_bent(s.entity, MODL_ask_face_parm(s.entity, s.point));
    });
}

// In metres, from the face into the material. None: the sheet is a surface, or is not there.
static std::optional<double> thickness_at(const Join::RangeHit& hit, tag_t use) {
    const tag_t face = WELD__resolve_source_faces({&hit.entity, 1}, false)[0], body = ES_solid_ask_body(face);
    const auto shown = [use](const Point3& p) { return use ? OCC_transform_point(use, p) : p; };
    const Point3 from = shown(hit.point);
    // Made from two transformed points, so that the shift of the occurrence cancels out and just
    // its rotation stays.
    const Vector3 inwards = unit(shown(hit.point - hit.normal) - from);
    if (!body) return {};
    for (const RayHit& behind : INT_ray_body(from, inwards, {&body, 1}))
        if (behind.distance > scale_of(body).tol()) return behind.distance * scale_of(body).to_kernel;
    return {};
}

bool HasLeftItsPile(tag_t weld, const Point3& p, const std::vector<Join::RangeHit>& sheets) {
    if (sheets.empty()) return false;
    const Vector3 axis = sheets[0].normal;
    const double to_metres = scale_of(weld).to_kernel;
    std::vector<Passage> passages;
    for (const Join::RangeHit& s : sheets) passages.push_back({dot(s.point - p, axis) * to_metres, 0});
    for (Passage& passage : passages) passage.to = passage.from;
    // Thickness can only narrow the gaps, so faces that pass as they are need no rays.
    if (FindSheetsOffPile(passages).empty()) return false; // however thick they are
    const tag_t use = GetPartOccOfWeldFeature(weld);
    for (std::size_t i = 0; i < sheets.size(); ++i) {
        const auto thickness = thickness_at(sheets[i], use);
        if (!thickness) return false;
        // Faces at 0 and -3 mm are too far apart by themselves. If the upper sheet is 2 mm thick,
        // it reaches from -2 to 0, and the gap of 1 mm passes.
        const double behind = passages[i].from - *thickness * dot(sheets[i].normal, axis);
        passages[i] = {std::min(passages[i].from, behind), std::max(passages[i].from, behind)};
    }
    return !FindSheetsOffPile(passages).empty();
}

Point3 PlaceOnMost(const Point3& own, std::span<const Point3> beside_holes,
                   const std::function<long(const Point3&)>& count_touched) {
    Point3 place = own;
    // Any count beats this, so the first place tried is taken even if it touches nothing. Without
    // places beside holes the nut stays where it is.
    long most = -1;
    for (const Point3& beside : beside_holes)
        for (const double share : {1., 0.85, 0.75, 0.7}) { // the rim is at 2/3
            // With a place 9 mm away this tries 9, 7.65, 6.75 and 6.3 mm, all outside the rim at
            // 6. On equal counts the earlier place stays.
            const Point3 p = own + (beside - own) * share;
            if (const long touched = count_touched(p); touched > most) most = touched, place = p;
        }
    return place;
}
} // namespace KYR::Weld
