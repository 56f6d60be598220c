// Finds out where a neighbour stands in the section of a weld.
#include "host/geometry/faces.h"
#include "host/geometry/skin.h"
#include "host/kernel/measure.h"
#include "host/math/box_tree.h"
#include "host/om/update.h"
#include "host/part/body.h"
#include "host/part/occurrence.h"
#include "host/part/xform.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/fillet/bays.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
// Finds the stretches of a weld's root line that solids block or other fillets fill, and gathers
// the neighbours that can do so. Along divides the line into parts by its turn and works out the
// sections between them when they are asked for. blocked_by and filled_by measure one neighbour
// against such a line, taking points into the neighbour's own coordinates, and give stretches as
// lengths along the root. ask_neighbours decides who is measured: it looks around for a weld that
// is defined anew, and otherwise goes mainly by the solids and stretches held in the record.
Along::Along(const Rail& r, const SectionAt& section_at, double leg) : root(r), m_section_at(section_at), m_reach(leg) {
    const int parts = std::max(1, static_cast<int>(std::ceil(root.turn() / 2 - 1e-6))); // of 2 degrees
    for (int i = 0; i <= parts; ++i) m_places.push_back(root.at_share(static_cast<double>(i) / parts));
    m_sections.resize(m_places.size());
}
// A section is worked out when it is first asked for and then kept, although the method is const.
// There is one more section than there are parts, so i may equal Parts().
const Section& Along::At(std::size_t i) const {
    if (!m_sections[i]) m_sections[i] = m_section_at(root, static_cast<double>(i) / static_cast<double>(Parts()));
    return *m_sections[i];
}
Box3 Along::RoomOf(std::size_t part) const {
    Box3 box = empty_box;
    for (const std::size_t i : {part, part + 1}) grow(box, m_places[i]);
    return FACETOPS_increase_box_3d(box, m_reach);
}
Box3 Along::Room() const {
    Box3 box = empty_box;
    for (std::size_t i = 0; i < Parts(); ++i) grow(box, RoomOf(i));
    return box;
}

namespace {
// ---- where a solid stands in the way ------------------------------------------------------------------------------

// A body that reaches no deeper into the section than this share of the leg only touches the weld.
constexpr double slight = 0.02;

using Corners = std::array<Point3, 3>; // of a section: the root and the toes
// Moves the corners towards the centre of the inscribed circle, so that each side comes in by the
// same amount. Every corner is weighted with the length of the side opposite to it, and the radius
// is twice the area over the periphery. With legs of 3 and 4 and a face of 5 that is 12 / 12 = 1,
// so drawing in by 0.06 takes each corner 0.06 of its way to the centre.
Corners drawn_in(const Section& s, double by) {
    const auto [first, second, face] = s.sides();
    const double around = first + second + face;
    const Point3 centre =
        Point3{} +
        ((s.root - Point3{}) * face + (s.toe[0] - Point3{}) * second + (s.toe[1] - Point3{}) * first) / around;
    const double radius = length(cross(s.toe[0] - s.root, s.toe[1] - s.root)) / around, share = by / radius;
    const auto in = [&](const Point3& p) { return p + (centre - p) * share; };
    return {in(s.root), in(s.toe[0]), in(s.toe[1])};
}

struct Slice { // of a weld, between two of its sections
    Stretch at;
    std::array<Point3, 2> centres;
    std::array<PointNormal, 5> sides{}; // they look inwards; the sections come first
    Box3 box = empty_box;

    Slice(const Stretch& along_root, const Corners& start, const Corners& end) : at(along_root) {
        const auto centre = [](const Corners& s) { return s[0] + ((s[1] - s[0]) + (s[2] - s[0])) * (1 / 3.); };
        centres = {centre(start), centre(end)};
        const Vector3 along = centres[1] - centres[0];
        sides[0] = {start[0], cross(start[1] - start[0], start[2] - start[0])};
        sides[1] = {end[0], cross(end[1] - end[0], end[2] - end[0])};
        for (const std::size_t k : {0, 1, 2}) {
            grow(box, start[k]);
            grow(box, end[k]);
            // The long sides run parallel to the line between the centres and pass through the
            // corners of the start section. Where the end section differs in size or is turned,
            // its corners need not lie on them.
            sides[k + 2] = {start[k], cross(start[(k + 1) % 3] - start[k], along)};
        }
        // The cross products may point either way, depending on how the corners follow each other.
        // A point midway between the two centres lies inside and settles the sign, on which cut_by
        // relies.
        for (auto& [point, in] : sides) {
            VEC3_unitize(in, 1e-30);
            if (dot(middle(centres[0], centres[1]) - point, in) < 0) in = -in;
        }
    }
    // The stretch in which a piece of a face passes through it.
    std::optional<Stretch> cut_by(const ::Triangle& face) const {
        // The triangle is cut down by one plane after the other, and what is left after all five
        // lies in the slice. As soon as nothing is left, the face does not pass through.
        std::vector<Point3> left{face.a, face.b, face.c};
        for (const auto& [point, in] : sides) {
            const auto depth = [&, point = point, in = in](const Point3& p) { return dot(p - point, in); };
            const std::vector<Point3> whole = std::exchange(left, {});
            for (std::size_t i = 0; i < whole.size(); ++i) {
                const Point3 &a = whole[i], &b = whole[(i + 1) % whole.size()];
                if (depth(a) >= 0) left.push_back(a);
                // Where an edge changes sides, the point of depth 0 is added: from a depth of 3 to
                // one of -1 it lies at 3 / 4 of the way. A corner right on the plane is kept by
                // the line above and adds no second point here.
                if (depth(a) * depth(b) < 0) left.push_back(a + (b - a) * (depth(a) / (depth(a) - depth(b))));
            }
            if (left.empty()) return {};
        }
        // Starts the wrong way round, so that the first point sets both ends.
        Stretch s{at.to, at.from};
        for (const Point3& p : left) {
            // The two sections need not be parallel, so a place is told by its distances from
            // both. With 1 to the start and 3 to the end, a slice from 10 to 14 gives 11.
            const double before = dot(p - sides[0].point, sides[0].normal),
                         behind = dot(p - sides[1].point, sides[1].normal),
                         here = std::lerp(at.from, at.to, before / (before + behind));
            s = {std::min(s.from, here), std::max(s.to, here)};
        }
        return s;
    }
};
// What a weld shares with a solid ends where faces pass through the weld: between these it lies in the solid or
// outside, as a whole.
template <class RootAt> std::vector<Stretch> shared_stretches(BV_ENTITY_t body, const std::vector<Skin>& faces,
                                                              const std::vector<Slice>& weld, double length,
                                                              const RootAt& root_at) {
    std::vector<Stretch> cut, outside;
    for (const Skin& face : faces)
        for (const Slice& slice : weld)
            for (const auto& triangle : face.triangles_in(slice.box))
                if (const auto stretch = slice.cut_by(triangle)) cut.push_back(*stretch);
    const Stretch whole{0, length};
    const Box3 around = BV_TOPOL_find_box(body);
    // No face passes through these pieces, so their middles speak for them. With faces at 30 to 32
    // and at 60 to 61 on a length of 100, the places asked are 15, 46 and 80.5; if only the one at
    // 46 lies in the solid, 30 to 61 is shared. The stretches with faces count as shared in any
    // case.
    for (const Stretch& s : without(whole, cut)) {
        const double there = (s.from + s.to) / 2;
        // The slices have gaps where no face came near, and must be in rising order for this
        // search. In a gap the point on the root stands for the whole section.
        const auto slice = std::ranges::find_if(weld, [there](const Slice& w) { return there <= w.at.to; });
        const bool is_near = slice != weld.end() && slice->at.from <= there;
        const double share = is_near ? (there - slice->at.from) / slice->at.length() : 0;
        const Point3 p = is_near ? slice->centres[0] + (slice->centres[1] - slice->centres[0]) * share : root_at(there);
        // The box is asked first, which spares the test against the body for points that are
        // clearly outside.
        if (squared_gap(around, {p, p}) > 0 || !BV_BODY_contains_vector(body, p)) outside.push_back(s);
    }
    return without(whole, outside);
}
} // namespace

std::vector<Stretch> blocked_by(const Neighbour& n, const Along& line) {
    const BV_ENTITY_t body = n.Solid();
    // The faces stay where the body has them and the weld is taken to them instead, so every box,
    // section and point of the line below goes through this matrix.
    const Matrix4 back = inverse(n.place);
    std::vector<Skin> faces;
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body))
        if (squared_gap(BV_TOPOL_find_box(f), MovedBox(line.Room(), back)) == 0) faces.emplace_back(f);
    std::vector<std::size_t> parts; // where a face comes near: elsewhere the line lies inside or outside as a whole
    for (std::size_t i = 0; i < line.Parts(); ++i)
        if (const Box3 room = MovedBox(line.RoomOf(i), back);
            std::ranges::any_of(faces, [&](const Skin& face) { return !face.triangles_in(room).empty(); }))
            parts.push_back(i);
    const auto drawn = [&](double by) {
        std::vector<Slice> weld;
        const auto at = [&](std::size_t i) {
            return line.root.length_to(line.root.parameter(static_cast<double>(i) / static_cast<double>(line.Parts())));
        };
        const auto section = [&](std::size_t i) {
            Corners corners = drawn_in(line.At(i), by);
            for (Point3& p : corners) p = Math::apply(back, p);
            return corners;
        };
        for (const std::size_t i : parts) weld.emplace_back(Stretch{at(i), at(i + 1)}, section(i), section(i + 1));
        return weld;
    };
    const auto root_at = [&](double along) {
        return Math::apply(back, line.root.line().at(line.root.parameter_at(along)).point);
    };
    const auto [first, second, face] = line.At(0).sides();
    // For legs of 5 and 8 the core is drawn in by 0.1. A body that does not reach this core blocks
    // nothing, which is why the search ends when the first result is empty.
    const double margin = slight * std::min(first, second);
    const double length = line.root.length();
    std::vector<Stretch> blocked = shared_stretches(body, faces, drawn(margin), length, root_at);
    if (blocked.empty()) return blocked;
    // What stands aslant comes into the whole section a little earlier: as much as the core was drawn in.
    const std::vector<Stretch> whole = shared_stretches(body, faces, drawn(fine), length, root_at);
    // The start is known at two depths, margin and fine, and is carried on in a straight line to
    // depth 0. With a margin of 0.1, fine at 0.01 and starts at 10 and 9.1, it comes to 9.1 - 0.9
    // * 0.01 / 0.09 = 9. A face nearly along the weld would carry it far away, so no end moves by
    // more than 20 margins.
    const double on = fine / (margin - fine), most = 20 * margin;
    for (Stretch& b : blocked)
        for (const Stretch& w : whole)
            if (w.from <= b.to && w.to >= b.from)
                b = {std::max(w.from + (w.from - b.from) * on, b.from - most),
                     std::min(w.to + (w.to - b.to) * on, b.to + most)};
    return blocked;
}

// ---- where another fillet lies ------------------------------------------------------------------------------------

struct RootEdge {
    BV_ENTITY_t edge;
    std::array<BV_ENTITY_t, 2> ground; // the weld's faces on either plate
};
static std::vector<RootEdge> root_edges(BV_ENTITY_t weld) {
    std::array<BV_list, 2> on_plate;
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(weld))
        if (const auto plate = plate_below(f)) on_plate[*plate].push_back(f);
    // A root is an edge that a face on one plate shares with a face on the other. A weld whose
    // faces on the plates have no edge in common gives none, and filled_by then finds nothing.
    std::vector<RootEdge> roots;
    for (const BV_ENTITY_t f : on_plate[0])
        for (const BV_ENTITY_t e : BV_FACE_ask_edges(f))
            for (const BV_ENTITY_t g : BV_EDGE_ask_faces(e))
                if (std::ranges::count(on_plate[1], g)) roots.push_back({e, {f, g}});
    return roots;
}

std::vector<Stretch> filled_by(const Neighbour& n, const Along& line) {
    const auto [first, second, face] = line.At(0).sides();
    const double beside = std::min(first, second) / 10, // it may have been extended to another place of a gap
        length = line.root.length();
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(n.body);
    const Matrix4 back = inverse(n.place);
    std::vector<Stretch> filled;
    for (const auto& [e, ground] : root_edges(body)) {
        const CurveEvaluator root(e);
        // Each part turns by 20 degrees at most, as only its ends and one place in the middle are
        // compared with the line.
        const int parts = std::max(1, static_cast<int>(std::ceil(Rail(root).turn() / 20)));
        const auto place = [&](double share) {
            return Math::apply(n.place, root.at(std::lerp(root.first(), root.last(), share)).point);
        };
        for (int i = 0; i < parts; ++i) {
            const double a = line.root.length_to(line.root.closest(place(double(i) / parts))),
                         b = line.root.length_to(line.root.closest(place(double(i + 1) / parts)));
            // The other root may run against this line, so its ends are put in order first. On a
            // ring of 100, ends at 95 and 5 would then give 5 to 95; more than half the ring means
            // the short way round, 95 to 105, which is split again below into 95 to 100 and 0 to
            // 5.
            Stretch s{std::min(a, b), std::max(a, b)};
            if (line.root.is_ring() && s.length() > length / 2) s = {s.to, length + s.from}; // over the closing point
            if (s.length() < together) continue;
            const double middle = line.root.parameter_at(std::min((s.from + s.to) / 2, length));
            const Point3 p = Math::apply(back, line.root.line().at(middle).point);
            // The ends were only dropped onto the line, which works from any distance. This tells
            // whether the other root really lies there, within a tenth of the shorter leg.
            if (root.closest(p).distance > beside) continue;
            // Between sheets, others may lie on their far sides. Where the section has no leg, that tells nothing.
            const double share = line.root.share(middle) * static_cast<double>(line.Parts());
            const Section& near = line.At(static_cast<std::size_t>(share + 0.5));
            // The other weld's face on a plate must lead away from the root roughly as this
            // section's leg does, by no more than about 72 degrees off. Both pairings are tried,
            // since the other weld may have picked the plates in the opposite order.
            const auto goes_up = [&](int plate, int side) {
                const Vector3 leg = near.toe[side] - near.root;
                return dot(Math::apply(n.place, IntoFace(e, ground[plate], p)), leg) >= 0.3 * KYR::Math::length(leg);
            };
            if (!(goes_up(0, 0) && goes_up(1, 1)) && !(goes_up(0, 1) && goes_up(1, 0))) continue;
            filled.push_back({s.from, std::min(s.to, length)});
            if (s.to > length) filled.push_back({0, s.to - length});
        }
    }
    return filled;
}

// ---- who they are -------------------------------------------------------------------------------------------------

static bool lies_between_faces_of(const FILLWELD_appl_data_s& r, const FILLWELD_appl_data_s& other) {
    // The collectors are compared in order: a weld with the same faces picked the other way round
    // does not count.
    return SC_are_identical(r.face_set1.collector, other.face_set1.collector) &&
           SC_are_identical(r.face_set2.collector, other.face_set2.collector);
}
// Segments that are made by this command have no set yet. A mirrored weld has none either.
static bool is_of_same_row(const FILLWELD_appl_data_s& r, FEATURE_RECORD& other) {
    return r.frec && r.skip_weld && !SetOf(other) && parms_of<FilletWeldParms>(&other) &&
           lies_between_faces_of(r, ReadFillet(other));
}
static bool is_own(const FILLWELD_appl_data_s& r, FEATURE_RECORD& weld) {
    const FEATURE_RECORD* set = SetOf(weld);
    // Besides the weld itself these are the members of the set that is being edited, or of the set
    // the weld belongs to. A weld without a set must not match another without one, hence the test
    // of set first.
    return &weld == r.frec || (set && (set == r.edited || (r.frec && set == SetOf(*r.frec)))) ||
           is_of_same_row(r, weld);
}

bool IsGrooveWeld(const Neighbour& n) { return Is(KindThere(n.weld), Trait::cuts_plates); }
tag_list PlatesJoinedBy(const Neighbour& n) {
    return JoinedPlates(n.weld, OCC_is_occurrence(n.shown) ? OCC_ask_part_occurrence(n.shown) : 0);
}

Neighbours NeighboursOf(const tag_list& plates, const Box3& near) {
    Neighbours found{.is_looked_up = true};
    for (Neighbour& n : BodiesNear(near)) {
        // The plates to be joined are no neighbours of their own weld. Of the rest, grooves count
        // as solids along with plates, and a body that is neither these nor a fillet is left out.
        if (std::ranges::count(plates, n.shown)) continue;
        const int kind = n.weld ? KindThere(n.weld) : Kind::none;
        if (kind == Kind::fillet)
            found.fillets.push_back(n);
        else if (Is(kind, Trait::cuts_plates) || IsPlate(n.shown))
            found.solids.push_back(n);
    }
    return found;
}

// Nothing is told when it has the line for itself, or when a solid is gone.
static BayClaim claim_of(const FILLWELD_appl_data_s& r) {
    BayClaim claim{.place = r.face_set1.seed_point * r.scale.to_kernel};
    const auto* solids = OM::find_as<SC_collector>(r.ends_at);
    if (!solids || solids->IsAnyParentDeleted()) return claim;
    const std::vector<SC_rule> rules = solids->AskRules();
    const auto shown = [&](std::size_t i) { return ShownThrough(rules.at(i).xform, rules[i].seeds.at(0)); };
    if (r.bay_ends.start) claim.ends[0] = shown(0);
    // The solids are stored without a place for a missing one: if only the end has one it is rule
    // 0, and with both it is rule 1. The flag for the start therefore serves as the index.
    if (r.bay_ends.end) claim.ends[1] = shown(r.bay_ends.start);
    return claim;
}

tag_list PlatesOf(const FILLWELD_appl_data_s& r) {
    const std::array picked{OM::find_as<SC_collector>(r.face_set1.collector),
                            OM::find_as<SC_collector>(r.face_set2.collector)};
    return WELD_ask_bodies_from_collectors(picked).bodies;
}
static Neighbours look_around(const Task& task, const Box3& near, std::size_t lines) {
    const tag_list plates = PlatesOf(task.record);
    Neighbours found = NeighboursOf(plates, near);
    // The own claim has to be the first, as the loop below compares the others with claims[0].
    // Without an own claim no others are gathered.
    if (const BayClaim own = claim_of(task.record); own.is_told()) found.claims.push_back(own);
    for (const Neighbour& n : found.fillets) {
        const auto joins = [&, its = PlatesJoinedBy(n)](tag_t plate) { return std::ranges::count(its, plate) > 0; };
        auto& weld = *OM::find_as<FEATURE_RECORD>(n.weld);
        bool is_in_other_bay = false;
        if (!found.claims.empty() && parms_of<FilletWeldParms>(&weld)) {
            const FILLWELD_appl_data_s its = ReadFillet(weld);
            const BayClaim claim = claim_of(its);
            is_in_other_bay = claim.is_told() && claim.ends != found.claims[0].ends;
            if (is_in_other_bay && lies_between_faces_of(task.record, its) &&
                !std::ranges::count(found.claims, claim.ends, &BayClaim::ends)) // the same of all segments
                found.claims.push_back(claim);
        }
        // The body of a weld that waits to be built may still have its old shape. It is noted only
        // if the weld lies in another bay or does not join all of these plates.
        if (UPDATE_waits_to_be_built(n.weld) && (is_in_other_bay || !std::ranges::all_of(plates, joins)))
            found.outdated.push_back(n.body);
    }
    // A single line with no solid near it leaves nothing to choose, so the fillets are dropped
    // before they are sorted into own and others. Claims and outdated bodies are still returned.
    const bool has_one_place = lines == 1 && found.solids.empty();
    if (has_one_place && !task.record.only_where_open) { // whatever lies there already
        found.fillets.clear();
        return found;
    }
    // The own welds are moved to the front and the result is the rest, so its beginning is the
    // border. They must be copied to own before they are erased.
    const auto others = std::ranges::stable_partition(
        found.fillets, [&](const Neighbour& n) { return is_own(task.record, *OM::find_as<FEATURE_RECORD>(n.weld)); });
    found.own.assign(found.fillets.begin(), others.begin());
    found.fillets.erase(found.fillets.begin(), others.begin());
    return found;
}

Neighbours ask_neighbours(const Task& task, const Box3& near, std::size_t lines) {
    // A weld that is merely built again keeps to the solids it is linked to, so another body that
    // has come near does not change it. The surroundings are searched for solids only without a
    // record or a stored path length, or when a link is broken or its parent deleted.
    const bool is_defined_anew = !task.record.frec || !task.record.stored_path_length;
    if (is_defined_anew) return look_around(task, near, lines);
    const auto* plates = OM::find_as<SC_collector>(task.record.ends_at);
    if (plates && (plates->IsAnyParentDeleted() || plates->RefersToBrokenLink())) return look_around(task, near, lines);
    Neighbours known;
    if (task.record.only_where_open || plates) {
        // When the weld is not restricted to open places, only the claims are taken from this look
        // around; its solids are not used in either case.
        Neighbours around = look_around(task, near, lines);
        known.claims = std::move(around.claims);
        if (task.record.only_where_open) { // as these lie now: joints may have grown together
            known.fillets = std::move(around.fillets);
            known.own = std::move(around.own);
            known.outdated = std::move(around.outdated);
        }
    }
    if (known.fillets.empty()) // those that nobody shows here
        for (const auto& [from, to] : task.record.filled) known.filled.push_back({task.metres(from), task.metres(to)});
    // Solids that are not loaded cannot be measured, so the bay stored in the record stands in for
    // them and no solids are returned.
    if (plates && plates->IsAnyParentNotLoaded()) {
        known.bay = {task.metres(task.record.bay.from), task.metres(task.record.bay.to)};
        return known;
    }
    for (const SC_rule& rule : plates ? plates->AskRules() : std::vector<SC_rule>{})
        for (const tag_t body : rule.seeds) {
            const Matrix4 place = XFORM_ask_place(rule.xform);
            // A linked solid may have moved away since; one whose box no longer meets the
            // surroundings of the weld is left out.
            if (const auto n = NeighbourAt(ShownThrough(rule.xform, body), body, place);
                n && squared_gap(n->box, near) == 0)
                known.solids.push_back(*n);
        }
    return known;
}
} // namespace KYR::Weld::Fillet
