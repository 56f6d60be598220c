// Tells plates that stand on others from such as lie there, and their ends from their sides.
#include "weld/kinds/fillet/feet.h"
#include "host/geometry/curve.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
// Beside a step in the foot, some edges of its long sides run across, too.
bool Foot::has_end(const Side& s) const {
    double border = 0, runs_across = 0;
    for (const Side* face : faces)
        for (const BV_ENTITY_t e : face->edges)
            if (std::ranges::count(s.edges, e)) {
                const double length = BVP_EDGE_GetLength(e);
                border += length;
                if (std::ranges::count(across, e)) runs_across += length;
            }
    // Without ends `along` is zero and `across` empty, so both tests fail. A side that shares no
    // edge with the foot is judged by its normal alone.
    return runs_across > border / 2 || std::abs(dot(along, s.middle.normal)) > 0.7;
}

static BV_list border_round(const Sides& faces) {
    BV_list border;
    for (const Side* face : faces)
        for (const BV_ENTITY_t e : face->edges)
            if (!std::erase(border, e)) border.push_back(e); // between two of them lies none
    return border;
}
// Going to the farthest place twice spares comparing all pairs; `places` must not be empty.
static Vector3 diagonal_of(const std::vector<Place>& places) {
    const auto farthest = [&](const Point3& from) {
        return std::ranges::max(places, {}, [&](const Place& p) { return distance(p.middle, from); }).middle;
    };
    const Point3 end = farthest(places[0].middle);
    return farthest(end) - end;
}
// From the diagonal to where most of the border runs.
static void find_ends(Foot& foot, const BV_list& border, Vector3 along) {
    std::vector<Vector3> ways;
    for (const BV_ENTITY_t e : border) {
        const auto [start, end] = BV_EDGE_ask_vertices(e);
        ways.push_back(BVP_VERTEX_ask_coords(end) - BVP_VERTEX_ask_coords(start));
    }
    // The sense of an edge cancels out, as `way` enters twice. At a foot of 200 x 10 the diagonal
    // slants by 1/20, and the first round sums up (16000000, 2000), a slant of 1/8000.
    for (int i = 0; i < 5; ++i) {
        const Vector3 near = std::exchange(along, {});
        for (const Vector3& way : ways) along = along + way * dot(way, near);
        VEC3_unitize(along);
    }
    // A straight edge counts as across when it is more than about 45 degrees off `along`.
    for (std::size_t i = 0; i < border.size(); ++i)
        if (std::abs(dot(along, ways[i])) < 0.7 * CurveEvaluator(border[i]).length()) foot.across.push_back(border[i]);
    foot.along = along;
}
static Foot foot_of(const Plate& plate, const Sides& faces, const Sides& below, const Fit& fit) {
    Foot foot{faces, below};
    const BV_list border = border_round(faces);
    const std::vector<Place> places = places_round(border, fit);
    // Keeps the division by `round` from zero; `covered` stays 0, so stand() drops the foot.
    if (places.empty()) return foot;
    double area = 0, round = 0;
    for (const Side* face : faces) area += face->size.amount;
    for (const Place& p : places) {
        round += p.length;
        if (std::ranges::any_of(below, [&](const Side* b) { return bool(b->finder.nearest(p.middle, fit.gap)); }))
            foot.covered += p.length;
    }
    foot.covered /= round;
    // Compares the height with 4 * area / round, about twice the thickness: 200 x 10 has an area
    // of 2000 and a round of 420, so it must be higher than 19.
    foot.is_upright = plate.volume > 4 * area * area / round;
    const Vector3 along = diagonal_of(places);
    const double bend = std::ranges::all_of(faces, &Side::is_flat) ? 1.1 : 1.6; // half round a pipe it is a strip, too
    // The first test compares the length along the strip with the diagonal: an angle with legs of
    // 100 has about 200, more than 1.1 * 141, and is none. The second wants sides of more than 2 :
    // 1, where round * round is 36 / 2 = 18 times the area.
    const bool is_strip = round / 2 - 2 * area / round < bend * length(along) && round * round > 18.0002 * area;
    if (is_strip && foot.is_upright) find_ends(foot, border, along);
    return foot;
}

// A closed edge tells a full round from a part of one; in a bore the normal would point towards
// the centre.
static bool is_outside_of_round(const Side& s) { // of a bar or pipe
    const auto is_closed = [](BV_ENTITY_t e) { return BV_EDGE_ask_type(e) == BV_EDGE_TYPE::closed; };
    return BV_ENTITY_ask_class(BV_FACE_ask_surf(s.face)) == BV_CLASS::cylinder &&
           std::ranges::any_of(s.edges, is_closed) && dot(s.size.centre - s.middle.point, s.middle.normal) < 0;
}
// Another one only meets it along an edge, and two round bars along a line.
static bool lies_on(const Side& face, const Side& other, const Fit& fit) {
    const Vector3 &up = other.middle.normal, away = face.middle.point - other.middle.point;
    // Flat faces must look at each other within about 26 degrees, with their planes closer than
    // the gap; curved ones pass without either test.
    return face.is_flat == other.is_flat && !(is_outside_of_round(face) && is_outside_of_round(other)) &&
           (!face.is_flat || (dot(up, face.middle.normal) < -0.9 && std::abs(dot(up, away)) < fit.gap));
}
Standing stand(const Plate& plate, const Plate& other, const Joints::Feet& contacts, Rest rest, const Fit& fit) {
    std::vector<Sides> found;
    Sides below;
    for (const auto& [own, its] : contacts) {
        const Sides targets = sides_of(other, own.targets);
        std::ranges::copy(targets, std::back_inserter(below));
        std::erase_if(found.emplace_back(sides_of(plate, own.faces)), [&](const Side* face) {
            return std::ranges::none_of(targets, [&](const Side* t) { return lies_on(*face, *t, fit); });
        });
    }
    // Runs only when `below` holds the targets of all contacts, as a foot may rest on several.
    const auto feet_of = [&](const std::vector<Sides>& groups) {
        std::vector<Foot> feet;
        for (const Sides& whole : groups) feet.push_back(foot_of(plate, whole, below, fit));
        // A pad with half its border on the other plate goes as `whole`, 0.5 being below 0.6, and
        // stays as `part`.
        std::erase_if(feet, [rest](const Foot& f) {
            return f.covered <= (rest == Rest::part ? 0.01 : f.is_upright ? 0.05 : 0.6);
        });
        return feet;
    };
    Standing standing{&plate, &other, feet_of(found)};
    Sides faces; // and not those on which the other plate stands beside them, as where two cross in notches
    for (const Foot& foot : standing.feet)
        std::ranges::copy_if(foot.faces, std::back_inserter(faces),
                             [&](const Side* face) { return !std::ranges::count(faces, face); });
    // Feet of several contacts may form one group; its border is taken anew, since border_round()
    // drops shared edges only within one foot.
    if (const auto groups = groups_of(faces); groups.size() != standing.feet.size()) standing.feet = feet_of(groups);
    // Without feet these stay 0 and false.
    for (const Foot& foot : standing.feet) {
        standing.covered = std::max(standing.covered, foot.covered);
        standing.is_upright |= foot.is_upright;
    }
    return standing;
}
} // namespace KYR::Weld::Fillet
