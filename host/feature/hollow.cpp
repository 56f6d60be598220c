// Looks round from the place, through the cells of a cube that lies along its plates: so it sees the same in whatever
// way the part is turned.
#include "host/feature/hollow.h"
#include "host/geometry/faces.h"
#include "host/part/body.h"
#include "host/part/part.h"
#include <algorithm>
#include <map>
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
         {std::array{x, y, z}, {y, z, x}, {z, x, y}, {-z, x, y}, {-x, y, z}, {-y, z, x}})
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
} // namespace

std::vector<HollowWall> PLATE_ask_hollow(const Point3& p, const Vector3& first, const Vector3& second,
                                         tag_span plates) {
    tag_list faces;
    for (const tag_t plate : plates) std::ranges::copy(ES_solid_ask_faces(plate), std::back_inserter(faces));
    if (faces.empty()) return {};
    const FaceFinder finder{tag_span(faces)};
    const double metres = scale_of(faces[0]).to_kernel;
    std::map<int, double> seen; // shares by the place of the face
    double free = 0, room = 0, from_inside = 0;
    for (const Look& look : looks_round(MTX3_init_y_z(first, second))) {
        const std::vector<FaceHit> hits = finder.ray(p, look.direction);
        if (hits.empty()) {
            if ((free += look.share) > least_way_out) return {};
            continue;
        }
        if (dot(hits[0].normal, look.direction) > 0) from_inside += look.share;
        seen[hits[0].index] += look.share;
        room += look.share * 4 / 3 * std::numbers::pi * std::pow(hits[0].distance * metres, 3);
    }
    // A place within a plate tells nothing. Else few looks come out of one: they went in where two of its faces meet.
    if (room > room_for_a_welder || from_inside > 0.5) return {};
    std::vector<HollowWall> walls;
    for (const auto& [face, share] : seen) walls.push_back({faces[face], share});
    std::ranges::stable_sort(walls, std::greater{}, &HollowWall::share);
    return walls;
}
