// Measures the slanting face between the foot of a plate and its side.
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/needed/touch.h"
#include <algorithm>

namespace KYR::Weld::Needed {
namespace {
struct Bevel { // below an upright side of a plate
    tag_t side;
    double deep, wide, plate;
};
// Looks for a side that shares an edge with the slanting face and measures from the middle of that
// edge. The face must be an element of plate.sides, as it is told from the others by its address.
std::optional<Bevel> bevel_on(const Side& face, const Plate& plate, const Side& floor, const Fit& fit) {
    for (const Side& side : plate.sides)
        for (const BV_ENTITY_t e : &side == &face ? BV_list{} : side.edges) {
            if (!std::ranges::count(face.edges, e)) continue;
            const Point3 p = BVP_EDGE_get_mid_point(e);
            const FaceHit below = *floor.finder.nearest(p);
            const Vector3 &up = below.normal, down = face.finder.nearest(p)->normal,
                          out = side.finder.nearest(p)->normal;
            const double falls = -dot(down, up), rises = dot(down, out);
            // The side has to stand upright on the floor, and the face has to look both down and
            // outward. This also keeps the division by rises below away from zero.
            if (std::abs(dot(out, up)) > hardly || std::min(falls, rises) < hardly || side.is_end()) continue;
            // The gap is taken off the height first. With a height of 10, falls 0.5 and rises
            // 0.866, the bevel is 5.8 deep and 11.5 wide.
            const double high = dot(p - below.point, up) - BV_range(face.face, floor.face).distance,
                         deep = high * falls / rises, thick = plate.metal_behind(p + up * fit.play(), out);
            // A slant that goes deeper than the metal behind the side is no bevel of this plate,
            // and the search goes on.
            if (deep < thick + fit.play()) return Bevel{side.tag, deep, std::hypot(deep, high), thick};
        }
    return {};
}
} // namespace

// The predicate also changes what it visits: it adds sides to corners that stay and puts a groove
// into pair.bevels for those that go.
static void leave_bevels_of(const Plate& plate, const Plate& other, PlatePair& pair, const Fit& fit) {
    std::erase_if(pair.corners, [&](Corner& c) {
        if (c.due != Due::Fillet) return false;
        const bool is_side = std::ranges::count(plate.sides, c.side[0], &Side::tag) > 0;
        // Loops over a copy, since own grows on the way.
        tag_list &own = is_side ? c.side : c.ground, faces = own;
        Corner groove{.side = is_side ? c.ground : c.side, .ground = {}, .wall = HUGE_VAL};
        for (const Side& face : plate.sides)
            for (const Side& floor : other.sides) {
                if (!std::ranges::count(faces, face.tag) || !std::ranges::count(groove.side, floor.tag)) continue;
                const auto bevel = bevel_on(face, plate, floor, fit);
                if (!bevel || std::ranges::count(own, bevel->side)) continue;
                // A narrow bevel leaves the fillet and lets it reach the side. A wider one becomes
                // a groove only beyond a third of the plate: at 12 thick, 5 deep does and 3 leaves
                // the corner as it was.
                if (bevel->wide < chamfered_edge * fit.leg)
                    own.push_back(bevel->side);
                else if (bevel->deep > bevel->plate / 3)
                    groove.ground.push_back(bevel->side), groove.wall = std::min(groove.wall, bevel->deep);
            }
        if (!groove.ground.empty()) pair.bevels.push_back(groove);
        return !groove.ground.empty();
    });
}
void LeaveBevelsToGrooves(PlatePair& pair, const Touch& t) {
    // Either plate may be the bevelled one, so both take that part in turn.
    for (const int k : both) leave_bevels_of(*t.plates[k], *t.plates[1 - k], pair, t.search.fit);
}
} // namespace KYR::Weld::Needed
