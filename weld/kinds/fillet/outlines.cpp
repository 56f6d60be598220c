// The quick way to the body of a weld whose root and toes are lines and arcs, as round tubes and profiles on flat
// plates: it follows from their ends, and nothing is cut or sewn.
#include "host/kernel/measure.h"
#include "host/kernel/polyhedron.h"
#include "host/kernel/topology.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/section.h"
#include "weld/kinds/fillet/origin.h"
#include "weld/kinds/fillet/surface.h"
#include <algorithm>
#include <functional>

namespace KYR::Weld::Fillet {
namespace {
constexpr double exact = 1e-7;

bool is_plain(const Rail& rail) { // a line or one arc
    if (rail.is_point() || rail.is_ring()) return false;
    const OwnedList curves(rail.curves());
    return curves.get().size() == 1 && BV_ENTITY_ask_class(curves.get()[0]) <= BV_CLASS::circle;
}
bool lies_on(const Strand& s, int side, BV_ENTITY_t face) { // with its straight sections
    const auto is_on_it = [&](const Point3& p) { return bool(BV_range(face, p, {exact})); };
    return std::ranges::all_of(std::array{0., 0.5, 1.}, [&](double share) {
        const Point3 toe = s.toe[side].at_share(share);
        return is_on_it(toe) && is_on_it(middle(s.root.at_share(share), toe));
    });
}
std::optional<Point3> middle_of_arc(const Rail& rail) {
    return rail.turn() < 1e-6 ? std::nullopt : std::optional(rail.at_share(0.5));
}

// None when the toes get to another face than the root, or a round one lies beside several strands.
std::optional<std::vector<Strip>> strips_beside(const Joint& joint, const Course& course, int side) {
    const std::vector<Strand>& strands = course.strands;
    std::vector<Strip> strips;
    BV_list faces;
    for (std::size_t i = 0; i < strands.size(); ++i) {
        const BV_ENTITY_t face = joint.face_beside(strands[i].edge, side);
        if (face == BV_ENTITY_null || !lies_on(strands[i], side, face)) return {};
        if (!faces.empty() && faces.back() == face) {
            strips.back().to = i + 1;
            continue;
        }
        strips.push_back({side, i, i + 1, origins_of(BV_list{face})});
        faces.push_back(face);
    }
    if (course.closed && strips.size() > 1 && faces.front() == faces.back()) {
        strips.front().from = strips.back().from;
        strips.front().to += strands.size();
        strips.pop_back();
    }
    for (std::size_t i = 0; i < strips.size(); ++i)
        if (strips[i].to - strips[i].from > 1 && !BVP_FACE_is_planar(faces[i])) return {};
    return strips;
}
} // namespace

std::optional<Owned> body_from_outlines(const Task& task, const Joint& joint, const Course& course) {
    const std::vector<Strand>& strands = course.strands;
    const auto is_upright = [&](const Strand& s) { // else its contour may cut into a plate
        const auto normal = [&](int side) {
            return BVP_FACE_evaluate_normal(joint.face_beside(s.edge, side), s.root.at_share(0.5));
        };
        return std::abs(dot(normal(0), normal(1))) < 0.1;
    };
    const auto is_simple = [&](const Strand& s) {
        return !s.aslant[0] && !s.aslant[1] && is_plain(s.root) && is_plain(s.toe[0]) && is_plain(s.toe[1]) &&
               (s.root.turn() < 1e-6 || is_upright(s));
    };
    if (!IsStraight(task.record.contour_type) || (course.closed && strands.size() < 2) ||
        !std::ranges::all_of(strands, is_simple))
        return {};
    std::vector<Strip> strips;
    for (const int side : {0, 1}) {
        const auto own = strips_beside(joint, course, side);
        if (!own) return {};
        strips.insert(strips.end(), own->begin(), own->end());
    }

    std::vector<PlainStrand> plain;
    for (const Strand& s : strands) {
        const std::array rails{&s.root, &s.toe[0], &s.toe[1]};
        PlainStrand& p = plain.emplace_back();
        for (const std::size_t k : {0, 1, 2})
            p.start[k] = rails[k]->start(), p.end[k] = rails[k]->end(), p.over[k] = middle_of_arc(*rails[k]);
        p.along = s.root.tangent_at_share(0), p.origins = s.origins;
    }
    return body_between(task, plain, course.closed, strips);
}

Owned body_between(const Task& task, const std::vector<PlainStrand>& strands, bool closed,
                   const std::vector<Strip>& strips) {
    const std::size_t n = strands.size(), sections = closed ? n : n + 1;
    std::vector<Point3> corners; // of each section: the root and the toes
    for (const PlainStrand& s : strands) corners.insert(corners.end(), s.start.begin(), s.start.end());
    if (!closed) corners.insert(corners.end(), strands.back().end.begin(), strands.back().end.end());
    std::vector<BV_outline_side> sides;
    for (std::size_t i = 0; i < 3 * sections; i += 3)
        sides.insert(sides.end(),
                     {{i, i + 1}, {i, i + 2}, {i + 1, i + 2}}); // from the root to the toes, and between these
    for (std::size_t i = 0; i < n; ++i)
        for (const std::size_t k : {0, 1, 2})
            sides.push_back({3 * i + k, 3 * ((i + 1) % sections) + k, strands[i].over[k]});
    const auto across = [&](std::size_t section, std::size_t k) { return 3 * (section % sections) + k; };
    const auto along = [&](std::size_t strand, std::size_t k) { return 3 * (sections + strand % n) + k; };

    using Loop = std::vector<BV_pass>;
    const auto turned = [](Loop loop) {
        std::ranges::reverse(loop);
        for (BV_pass& p : loop) p.back = !p.back;
        return loop;
    };
    const std::array<Point3, 3>& here = strands[0].start;
    const bool is_mirrored = dot(cross(here[1] - here[0], here[2] - here[0]), strands[0].along) < 0;
    struct Face {
        BV_outline outline;
        std::function<void(BV_ENTITY_t)> describe;
    };
    std::array<std::vector<Face>, 2> on_plate;
    std::vector<Face> faces;
    for (const Strip& s : strips) {
        const auto k = static_cast<std::size_t>(s.side);
        Loop toes, roots;
        for (std::size_t i = s.from; i < s.to; ++i) toes.push_back({along(i, 1 + k)}), roots.push_back({along(i, 0)});
        BV_outline outline{toes, turned(roots)};
        if (s.to - s.from < n || !closed) {
            toes.push_back({across(s.to, k), true});
            std::ranges::copy(outline[1], std::back_inserter(toes));
            toes.push_back({across(s.from, k)});
            outline = {toes};
        }
        if (is_mirrored != (s.side == 1))
            for (Loop& loop : outline) loop = turned(loop);
        on_plate[k].push_back({outline, [&s](BV_ENTITY_t face) {
                                   write_side(face, s.side);
                                   write_origins(face, s.origins);
                               }});
    }
    const auto add_end = [&](const Loop& loop, WhichEnd end) {
        if (!closed)
            faces.push_back(
                {{is_mirrored ? turned(loop) : loop}, [&task, end](BV_ENTITY_t f) { describe_end(task, f, end); }});
    };
    add_end({{1}, {2, true}, {0, true}}, WhichEnd::start);
    for (std::size_t i = 0; i < n; ++i) { // its own ones begin with a side along the weld
        Loop own{{along(i, 2)}, {across(i + 1, 2), true}, {along(i, 1), true}, {across(i, 2)}};
        if (is_mirrored) own = turned(own), std::ranges::rotate(own, own.begin() + 1);
        faces.push_back({{own}, [&strand = strands[i]](BV_ENTITY_t face) {
                             describe(face, strand.origins, FILLWELD_face_type_t::weld);
                         }});
    }
    add_end({{across(n, 0)}, {across(n, 2)}, {across(n, 1), true}}, WhichEnd::end);
    // Journals name faces by their places: these are the ones that cutting and sewing would leave.
    if (is_mirrored != task.set[0]->direction_flag) std::ranges::reverse(faces);
    faces.insert(task.set[1]->direction_flag ? faces.begin() : faces.end(), on_plate[1].begin(), on_plate[1].end());
    faces.insert(faces.begin(), on_plate[0].begin(), on_plate[0].end());

    Owned body(BV_BODY_create_solid_from_outlines(corners, sides, each(faces, &Face::outline)));
    const BV_list made = BV_BODY_ask_faces(body);
    for (std::size_t i = 0; i < faces.size(); ++i) faces[i].describe(made[i]);
    return body;
}
} // namespace KYR::Weld::Fillet
