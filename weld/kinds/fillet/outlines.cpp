// The quick way to the body of a weld, as it has round tubes and profiles on flat plates: nothing is cut or sewn.
#include "weld/kinds/fillet/outlines.h"
#include "host/kernel/measure.h"
#include "host/kernel/outlined_solid.h"
#include "host/kernel/topology.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/section.h"
#include "weld/kinds/fillet/origin.h"
#include "weld/kinds/fillet/surface.h"
#include <algorithm>
#include <functional>

namespace KYR::Weld::Fillet {
namespace {
// Builds the solid of a weld directly from corners, sides and the outlines of its faces.
// body_from_outlines gives none unless the weld is plain enough; else it reduces the strands to
// points and joins neighbouring ones on the same plate face into strips. body_between numbers
// corners and sides in a Lattice, describes each face by loops over them and lets the kernel make
// the body. Only then are plates and origins written on the faces. Strips and Lattice share the
// numbering of the strands, which wraps round in a closed weld.
constexpr double exact = 1e-7;

bool is_plain(const Rail& rail) { // a line or one arc
    if (rail.is_point() || rail.is_ring()) return false;
    const OwnedList curves(rail.curves());
    // The comparison relies on the order of the classes, with lines and circles before the other
    // curves.
    return curves.get().size() == 1 && BV_ENTITY_ask_class(curves.get()[0]) <= BV_CLASS::circle;
}
bool lies_on(const Strand& s, int side, BV_ENTITY_t face) { // with its straight sections
    const auto is_on_it = [&](const Point3& p) { return bool(BV_range(face, p, {exact})); };
    // Start, middle and end are probed, at the toe and halfway from the root to it. The halfway
    // points catch a face that has an opening or bends away between the two.
    return std::ranges::all_of(std::array{0., 0.5, 1.}, [&](double share) {
        const Point3 toe = s.toe[side].at_share(share);
        return is_on_it(toe) && is_on_it(middle(s.root.at_share(share), toe));
    });
}
// A straight rail gives none, and its side in the outline then has no third point to pass through.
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
        // Only strands next to each other are joined. A face that comes back after another one
        // starts a strip of its own.
        if (!faces.empty() && faces.back() == face) {
            strips.back().to = i + 1;
            continue;
        }
        strips.push_back({side, i, i + 1, origins_of(BV_list{face})});
        faces.push_back(face);
    }
    // In a closed weld the first and last strips may be one. With four strands on faces A, B, C,
    // A, the first strip turns from 0..1 into 3..5, and strand 4 is strand 0 again. Its face stays
    // at the same index, so the check below still pairs them rightly.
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
        // Below 0.1 the normals are within about 6 degrees of a right angle.
        return std::abs(dot(normal(0), normal(1))) < 0.1;
    };
    const auto is_simple = [&](const Strand& s) {
        return !s.aslant[0] && !s.aslant[1] && is_plain(s.root) && is_plain(s.toe[0]) && is_plain(s.toe[1]) &&
               (s.root.turn() < 1e-6 || is_upright(s));
    };
    // One strand alone cannot close a weld here: its sides would lead from a corner back to the
    // same corner.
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

// ---- its faces ----------------------------------------------------------------------------------------------------

namespace {
using Loop = std::vector<BV_pass>;
// The same loop walked the other way: both the order and the sense of each pass must change, or
// the sides would no longer join up.
Loop turned(Loop loop) {
    std::ranges::reverse(loop);
    for (BV_pass& p : loop) p.back = !p.back;
    return loop;
}
// Each section has three corners, the root and the toes, and three sides between them. The sides along the strands lead
// from these corners to those of the next section.
class Lattice {
  public:
    // An open weld has one section more than strands; in a closed one the last strand leads back
    // to section 0. Two open strands make 3 sections, 9 corners and 15 sides: 9 across the
    // sections first, then 6 along the strands. The functions across and along compute places in
    // this very order, so it must not change here alone.
    Lattice(const std::vector<PlainStrand>& strands, bool closed)
        : m_strands(strands.size()), m_sections(closed ? m_strands : m_strands + 1) {
        for (const PlainStrand& s : strands) corners.insert(corners.end(), s.start.begin(), s.start.end());
        if (!closed) corners.insert(corners.end(), strands.back().end.begin(), strands.back().end.end());
        for (std::size_t i = 0; i < 3 * m_sections; i += 3)
            sides.insert(sides.end(), {{i, i + 1}, {i, i + 2}, {i + 1, i + 2}});
        for (std::size_t i = 0; i < m_strands; ++i)
            for (const std::size_t k : {0, 1, 2})
                sides.push_back({3 * i + k, 3 * ((i + 1) % m_sections) + k, strands[i].over[k]});
    }
    std::vector<Point3> corners;
    std::vector<BV_outline_side> sides;

    // Runs along the toes, back across the last section to the root, back along the roots and out
    // across the first section. A strip all round has no such sections, so toes and roots become
    // two separate loops. An open weld never gets there, as it has fewer strands than sections.
    BV_outline on_plate(const Strip& s) const {
        const auto k = static_cast<std::size_t>(s.side);
        Loop toes, roots;
        for (std::size_t i = s.from; i < s.to; ++i) toes.push_back({along(i, 1 + k)}), roots.push_back({along(i, 0)});
        roots = turned(roots);
        if (s.to - s.from == m_sections) return {toes, roots}; // all round
        toes.push_back({across(s.to, k), true});
        toes.insert(toes.end(), roots.begin(), roots.end());
        toes.push_back({across(s.from, k)});
        return {toes};
    }
    Loop between_toes(std::size_t strand) const {
        return {{along(strand, 2)}, {across(strand + 1, 2), true}, {along(strand, 1), true}, {across(strand, 2)}};
    }
    // The two ends are walked in opposite senses, as they face away from each other.
    Loop end(WhichEnd end) const {
        const std::size_t last = m_strands;
        return end == WhichEnd::start ? Loop{{across(0, 1)}, {across(0, 2), true}, {across(0, 0), true}}
                                      : Loop{{across(last, 0)}, {across(last, 2)}, {across(last, 1), true}};
    }

  private:
    // The remainder lets a strip run past the last strand, as the joined one of a closed weld
    // does.
    std::size_t across(std::size_t section, std::size_t k) const { return 3 * (section % m_sections) + k; }
    std::size_t along(std::size_t strand, std::size_t k) const { return 3 * (m_sections + strand % m_strands) + k; }

    // m_strands has to stay first: the constructor computes m_sections from it.
    std::size_t m_strands, m_sections;
};
struct Face {
    BV_outline outline;
    std::function<void(BV_ENTITY_t)> describe;
};
} // namespace

Owned body_between(const Task& task, const std::vector<PlainStrand>& strands, bool closed,
                   const std::vector<Strip>& strips) {
    const Lattice lattice(strands, closed);
    const std::array<Point3, 3>& here = strands[0].start;
    // The loops are laid out for toes and direction that form a right-handed set, such as x, y and
    // z. If the product is negative, all of them have to be turned.
    const bool is_mirrored = dot(cross(here[1] - here[0], here[2] - here[0]), strands[0].along) < 0;
    std::array<std::vector<Face>, 2> on_plate;
    for (const Strip& s : strips) {
        BV_outline outline = lattice.on_plate(s);
        // The outlines for both plates are laid out in the same sense, though the plates lie on
        // opposite sides of the weld. So exactly one of the two is turned, whichever way the weld
        // runs.
        if (is_mirrored != (s.side == 1))
            for (Loop& loop : outline) loop = turned(loop);
        on_plate[static_cast<std::size_t>(s.side)].push_back({outline, [&s](BV_ENTITY_t face) {
                                                                  write_side(face, s.side);
                                                                  write_origins(face, s.origins);
                                                              }});
    }
    std::vector<Face> faces;
    const auto add_end = [&](WhichEnd end) {
        const Loop loop = lattice.end(end);
        if (!closed)
            faces.push_back(
                {{is_mirrored ? turned(loop) : loop}, [&task, end](BV_ENTITY_t f) { describe_end(task, f, end); }});
    };
    add_end(WhichEnd::start);
    for (std::size_t i = 0; i < strands.size(); ++i) { // its own ones begin with a side along the weld
        Loop own = lattice.between_toes(i);
        // Turning brings a side across a section to the front; moving it to the back lets the loop
        // begin along the weld again.
        if (is_mirrored) own = turned(own), std::ranges::rotate(own, own.begin() + 1);
        faces.push_back({{own}, [&strand = strands[i]](BV_ENTITY_t face) {
                             describe(face, strand.origins, FILLWELD_face_type_t::weld);
                         }});
    }
    add_end(WhichEnd::end);
    // Journals name faces by their places: these are the ones that cutting and sewing would leave.
    if (is_mirrored != task.set[0]->direction_flag) std::ranges::reverse(faces);
    // The faces on the first plate always lead. Those on the second come right after them or at
    // the very end, depending on its direction flag.
    faces.insert(task.set[1]->direction_flag ? faces.begin() : faces.end(), on_plate[1].begin(), on_plate[1].end());
    faces.insert(faces.begin(), on_plate[0].begin(), on_plate[0].end());

    Owned body(BV_BODY_create_solid_from_outlines(lattice.corners, lattice.sides, each(faces, &Face::outline)));
    const BV_list made = BV_BODY_ask_faces(body);
    // Faces are matched by place, in the order of the outlines passed in, so the list must not be
    // rearranged after the body is made.
    for (std::size_t i = 0; i < faces.size(); ++i) faces[i].describe(made[i]);
    return body;
}
} // namespace KYR::Weld::Fillet
