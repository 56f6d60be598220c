// Whether the gun can reach a weld: looks straight up from rings round it, on both outsides of the stack, for walls
// that lean over it.
#include "host/geometry/tolerance.h"
#include "weld/tools/advisor/checks.h"

namespace KYR::Weld::Advisor {
constexpr int rings = 14, samples_at_rim = 20;

struct Wall {
    tag_t face;
    double angle; // between it and the sheet; below 90 it leans over that
};

// What of one sheet stands above the sample, which lies on the outer side of the stack.
static std::optional<Wall> wall_above(const Point3& sample, const Vector3& up, const StackedSheet& sheet,
                                      const NearFaces& body, double height) {
    std::vector<Hit> hits = body.Along(sample, up); // nearest first
    const tag_list own = sheet.Faces();
    const auto met = std::ranges::count_if(own, [&](tag_t f) { return std::ranges::count(hits, f, &Hit::face) > 0; });
    const bool through_sheet = met == std::ssize(own);
    if (sheet.behind && (hits.size() % 2 || met == 1)) return std::nullopt; // it grazes a border

    std::erase_if(hits, [&](const Hit& h) {
        return std::ranges::count(own, h.face) || dot(h.point - sample, up) <= body.Tolerance() ||
               h.distance >= height + epsilon;
    });
    if (hits.empty()) return std::nullopt;
    // Above the sheet one sees the underside of a wall that leans over it, beside it the top of one that leans away.
    const Hit& hit = through_sheet ? hits.front() : hits.back();
    const double angle = DFM_abs_angle_between_vecs(up, hit.normal);
    if (angle <= TOLER_ask_angular_tol()) return std::nullopt;
    return Wall{hit.face, through_sheet ? angle : 180 - angle};
}

static bool lies_over(Scene& scene, tag_t face, const Point3& p) {
    const auto foot = scene.Nearest(face, p);
    return foot && (foot->distance <= scene.scale.tol() ||
                    DFM_abs_angle_between_vecs(p - foot->point, foot->normal) <= TOLER_ask_angular_tol());
}

// A wall that hardly leans over the sheet stands above few places of it, and one that is square to it above none. These
// are seen from the weld, which looks to all sides at several heights.
static std::vector<Wall> walls_beside(Scene& scene, const Hit& outer, const NearFaces& raised, double radius,
                                      double height) {
    constexpr double square = 1e-6; // sine of the angle that is only rounding
    const Vector3& up = outer.normal;
    std::vector<Wall> walls;
    for (const double share : {0.02, 0.34, 0.66, 0.98}) {
        const Vector3 lift = up * (share * height);
        const Point3 eye = outer.point + lift;
        for (const Point3& end : Ring(eye, up, radius, samples_at_rim)) {
            const Vector3 way = (end - eye) / radius;
            const std::vector<Hit> hits = raised.Along(eye, way);
            const auto wall = std::ranges::find_if(hits, [&](const Hit& h) { return dot(h.point - eye, way) > 0; });
            if (wall == hits.end() || wall->distance > radius) continue;
            const double rise = dot(wall->normal, up) * (dot(wall->normal, way) > 0 ? -1 : 1);
            if (rise <= square && lies_over(scene, outer.face, wall->point - lift))
                walls.push_back({wall->face, rise < -square ? DFM_abs_angle_between_vecs(up, wall->normal) : 90});
        }
    }
    return walls;
}

static std::vector<Wall> WELD_ADV__ask_flange_faces(Scene& scene, const CheckedWeld& weld) {
    const double radius = NeedRadius(weld.limits.flangeRadius), height = weld.limits.flangeHeight;
    std::vector<Wall> walls; // each face once, with its smallest angle
    const auto note = [&](const Wall& wall) {
        const auto known = std::ranges::find(walls, wall.face, &Wall::face);
        if (known == walls.end())
            walls.push_back(wall);
        else
            known->angle = std::min(known->angle, wall.angle);
    };
    const auto sheets = SheetsOfStack(scene, weld);
    for (const Hit& outer : WELD_ADV__ask_stack_outer_faces(scene, sheets))
        for (const StackedSheet& sheet : sheets) {
            const NearFaces body = scene.Around(sheet.named.face, outer.point, outer.normal, radius, height);
            const NearFaces raised = body.Above(outer.point, outer.normal, sheet.Faces());
            if (raised.empty()) continue;
            std::ranges::for_each(walls_beside(scene, outer, raised, radius, height), note);
            for (int i = 1; i <= rings; ++i)
                for (const Point3& p : Ring(outer.point, outer.normal, radius * i / rings, samples_at_rim * i / rings))
                    if (!raised.Along(p, outer.normal).empty() && lies_over(scene, outer.face, p))
                        if (const auto wall = wall_above(p, outer.normal, sheet, body, height)) note(*wall);
        }
    return walls;
}

std::optional<Verdict> WELD_ADV_check_sw_weld_flange(Checking& run, CheckedWeld& weld) {
    Verdict verdict{.limit = weld.limits.minClosedAngle};
    for (const Wall& wall : WELD_ADV__ask_flange_faces(run.scene, weld)) {
        verdict.value = std::min(wall.angle, verdict.value.value_or(wall.angle));
        if (wall.angle <= verdict.limit - epsilon) verdict.Fail({wall.angle, verdict.limit, {wall.face}});
    }
    return verdict;
}
} // namespace KYR::Weld::Advisor
