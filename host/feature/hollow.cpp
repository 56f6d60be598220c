// Looks round from the weld, through the cells of a cube that lies along its plates: so it sees the same in whatever
// way the part is turned.
#include "host/feature/hollow.h"
#include "host/geometry/faces.h"
#include "host/part/body.h"
#include "host/part/measure.h"
#include "host/part/part.h"
#include <algorithm>
#include <limits>
#include <numbers>

namespace {
// The mouth of a tube fills that much of the view from a depth of three times its width. A torch reaches no farther.
constexpr double least_way_out = 0.01;
constexpr double room_for_a_welder = 1; // cubic metre
constexpr int cells = 12;               // along each edge of the cube

struct Look {
    Vector3 direction;
    double share;
};
std::vector<Look> looks_round(const Matrix3& axes) {
    const auto& [x, y, z] = axes;
    std::vector<Look> looks;
    double all = 0;
    for (const auto& [ahead, right, up] :
         {std::array{y, z, x}, {x, y, z}, {z, x, y}, {-z, x, y}, {-x, y, z}, {-y, z, x}})
        for (int i = 0; i < cells; ++i)
            for (int j = 0; j < cells; ++j) {
                const Vector3 way = ahead + right * ((2 * i + 1.) / cells - 1) + up * ((2 * j + 1.) / cells - 1);
                const double far = length(way);
                looks.push_back({way * (1 / far), 1 / (far * far * far)});
                all += looks.back().share;
            }
    for (Look& look : looks) look.share /= all;
    return looks;
}

// How far ahead a line enters the box, 0 from inside. Infinite: it passes by.
double way_into(const Box3& box, const Point3& p, const Vector3& direction) {
    constexpr double never = std::numeric_limits<double>::infinity();
    double from = 0, to = never;
    for (const auto& [lo, hi, at, step] : {std::array{box.lo.x, box.hi.x, p.x, direction.x},
                                           {box.lo.y, box.hi.y, p.y, direction.y},
                                           {box.lo.z, box.hi.z, p.z, direction.z}}) {
        if (std::abs(step) < 1e-12) {
            if (at < lo || at > hi) return never;
            continue;
        }
        const double a = (lo - at) / step, b = (hi - at) / step;
        from = std::max(from, std::min(a, b));
        to = std::min(to, std::max(a, b));
    }
    return from > to + 1e-9 ? never : from;
}
// Whose faces are looked for again and again.
struct PlateFaces {
    tag_list faces;
    FaceFinder finder;
    Box3 box;
    explicit PlateFaces(tag_t body) : faces(ES_solid_ask_faces(body)), finder(tag_span(faces)), box(ES_ask_box(body)) {}
};
struct Sight {
    double distance = std::numeric_limits<double>::infinity();
    bool is_from_inside = false; // of a plate
};
Sight first_seen(const std::vector<PlateFaces>& plates, const Point3& p, const Vector3& direction) {
    std::vector<std::pair<double, const PlateFaces*>> ahead;
    for (const PlateFaces& plate : plates)
        if (const double way = way_into(plate.box, p, direction); std::isfinite(way)) ahead.emplace_back(way, &plate);
    std::ranges::sort(ahead);
    Sight seen;
    for (const auto& [way, plate] : ahead) {
        if (way > seen.distance) break;
        const std::vector<FaceHit> hits = plate->finder.ray(p, direction);
        if (!hits.empty() && hits[0].distance < seen.distance)
            seen = {hits[0].distance, dot(hits[0].normal, direction) > 0};
    }
    return seen;
}
} // namespace

// From beside the middle of a face of the weld. Those that lie on its plates look into these.
static bool has_way_out(tag_t face, const std::vector<PlateFaces>& plates) {
    const FaceMiddle middle = ES_ask_middle_of_face(face);
    const double metres = scale_of(face).to_kernel, step = 1e-4 / metres;
    const Vector3 across = cross(middle.normal, std::abs(middle.normal.x) < 0.9 ? Vector3{1, 0, 0} : Vector3{0, 1, 0});
    const Point3 eye = middle.point + middle.normal * step;
    if (first_seen(plates, eye, middle.normal).is_from_inside) return false;
    double free = 0, room = 0;
    for (const Look& look : looks_round(MTX3_init_y_z(middle.normal, across))) {
        const double sight = first_seen(plates, eye, look.direction).distance;
        if (std::isfinite(sight))
            room += look.share * 4 / 3 * std::numbers::pi * std::pow(sight * metres, 3);
        else if ((free += look.share) > least_way_out)
            return true;
    }
    return room > room_for_a_welder;
}
tag_list PLATE_ask_closed_in(tag_list welds, tag_span bodies) {
    const std::vector<PlateFaces> plates(bodies.begin(), bodies.end());
    std::erase_if(welds, [&](tag_t weld) {
        return std::ranges::any_of(ES_solid_ask_faces(weld), [&](tag_t face) { return has_way_out(face, plates); });
    });
    return welds;
}
