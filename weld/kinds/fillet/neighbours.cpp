// Finds out where a neighbour stands in the section of a weld.
#include "weld/kinds/fillet/neighbours.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/polyhedron.h"
#include "host/math/box_tree.h"
#include "host/om/changes.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
// ---- where a solid stands in the way ------------------------------------------------------------------------------

// A body that reaches no deeper into the section than this share of the leg only touches the weld.
constexpr double slight = 0.02;

using Corners = std::array<Point3, 3>; // of a section: the root and the toes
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

BV_ENTITY_t tube_through(const std::vector<Corners>& sections) {
    std::vector<Point3> corners;
    for (const Corners& s : sections) corners.insert(corners.end(), s.begin(), s.end());
    const Vector3 ahead = sections[1][0] - sections[0][0];
    const bool is_mirrored = dot(cross(sections[0][1] - sections[0][0], sections[0][2] - sections[0][0]), ahead) < 0;
    const std::size_t last = corners.size() - 3;
    std::vector<BV_polygon> faces{{{0, 2, 1}}, {{last, last + 1, last + 2}}};
    for (std::size_t k = 0; k < last; k += 3)
        for (const std::size_t i : {0, 1, 2}) {
            const std::size_t a = k + i, b = k + (i + 1) % 3;
            const Vector3 side = cross(corners[b] - corners[a], corners[a + 3] - corners[a]);
            if (std::abs(dot(corners[b + 3] - corners[a], side)) < 1e-9 * length(side))
                faces.push_back({{a, b, b + 3, a + 3}});
            else
                faces.insert(faces.end(), {{{a, b, b + 3}}, {{a, b + 3, a + 3}}});
        }
    if (is_mirrored)
        for (BV_polygon& f : faces) std::ranges::reverse(f[0]);
    return BV_BODY_create_solid_polyhedron(corners, faces);
}

// Along the root, of what the body and the weld would share; `part`: of the root, on which the sections lie. On a ring
// the closing point would else belong to either end.
std::vector<Stretch> shared_stretches(BV_ENTITY_t body, const std::vector<Corners>& sections, const Matrix4& place,
                                      const Rail& root, const Rail& part) {
    const Owned tube(tube_through(sections));
    const BV_ENTITY_t tool = BV_ENTITY_copy(body);
    const BV_boolean_r shared = BV_BODY_boolean_2(tube, {tool}, {.function = BV_intersect, .separate_lumps = true});
    if (shared.bodies.empty()) {
        BV_ENTITY_delete({tool});
        return {};
    }
    std::vector<Stretch> stretches;
    for (const BV_ENTITY_t lump : shared.bodies) {
        Stretch& s = stretches.emplace_back(HUGE_VAL, -HUGE_VAL);
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(lump)) {
            for (const CurveSample& p : CurveEvaluator(e).sample({.chord = fine / 10})) {
                const double at = root.length_to(part.closest(Math::apply(place, p.point)));
                s = {std::min(s.from, at), std::max(s.to, at)};
            }
        }
        if (lump != tube) BV_ENTITY_delete(lump);
    }
    return stretches;
}

// Most bodies only touch the weld: all of them lies on one side of a face, and the weld on the other.
bool is_parted_by_a_face(BV_ENTITY_t body, const std::vector<Corners>& sections) {
    const Box3 box = BV_TOPOL_find_box(body);
    return std::ranges::any_of(BV_BODY_ask_faces(body), [&](BV_ENTITY_t f) {
        if (!BVP_FACE_is_planar(f)) return false;
        const BV_point_on middle = BVP_FACE_GetMidFaceNormal(f);
        const auto height = [&](const Point3& p) { return dot(p - middle.point, middle.normal); };
        const Vector3& up = middle.normal;
        const Point3 highest{up.x > 0 ? box.hi.x : box.lo.x, up.y > 0 ? box.hi.y : box.lo.y,
                             up.z > 0 ? box.hi.z : box.lo.z};
        return height(highest) < touching && std::ranges::all_of(sections, [&](const Corners& s) {
                   return std::ranges::all_of(s, [&](const Point3& p) { return height(p) > -touching; });
               });
    });
}

// The stretches of the sections, by their numbers, to which a face of the body comes near, and those between that lie
// within it.
struct Run {
    std::size_t from, to;
};
std::vector<Run> runs_near(BV_ENTITY_t body, const std::vector<Corners>& sections) {
    if (is_parted_by_a_face(body, sections)) return {};
    std::vector<Box3> faces;
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body)) faces.push_back(BV_TOPOL_find_box(f));
    const Box3 whole = BV_TOPOL_find_box(body);
    std::vector<Run> runs;
    for (std::size_t i = 0; i + 1 < sections.size(); ++i) {
        Box3 box = empty_box;
        for (const Corners& s : {sections[i], sections[i + 1]})
            for (const Point3& p : s) grow(box, p);
        const Point3 centre = middle(box.lo, box.hi);
        if (std::ranges::none_of(faces, [&](const Box3& f) { return squared_gap(f, box) == 0; }) &&
            !(squared_gap(whole, {centre, centre}) == 0 && BV_BODY_contains_vector(body, sections[i][0])))
            continue; // well outside, not well inside
        const bool goes_on =
            !runs.empty() && (runs.back().to == i || BV_BODY_contains_vector(body, sections[runs.back().to][0]));
        if (goes_on)
            runs.back().to = i + 1;
        else
            runs.push_back({i, i + 1});
    }
    return runs;
}

} // namespace

std::vector<Stretch> blocked_by(const Neighbour& n, const Along& line) {
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(n.body);
    const Matrix4 back = inverse(n.place);
    const auto drawn = [&](double by) {
        std::vector<Corners> sections;
        for (const Section& s : line.sections) {
            sections.push_back(drawn_in(s, by));
            for (Point3& p : sections.back()) p = Math::apply(back, p);
        }
        return sections;
    };
    const auto [first, second, face] = line.sections[0].sides();
    const double margin = slight * std::min(first, second);
    const std::vector<Corners> core = drawn(margin);
    std::vector<Stretch> blocked;
    for (const auto& [from, to] : runs_near(body, core)) {
        const auto shared = [&, first = from, last = to](const std::vector<Corners>& all) {
            const auto parameter = [&](std::size_t i) {
                return line.root.parameter(static_cast<double>(i) / static_cast<double>(all.size() - 1));
            };
            return shared_stretches(
                body,
                {all.begin() + static_cast<std::ptrdiff_t>(first), all.begin() + static_cast<std::ptrdiff_t>(last) + 1},
                n.place, line.root, line.root.part(parameter(first), parameter(last)));
        };
        const std::vector<Stretch> deep = shared(core);
        if (deep.empty()) continue;
        // What stands aslant comes into the whole section a little earlier: as much as the core was drawn in.
        const std::vector<Stretch> whole = shared(drawn(fine));
        const double on = fine / (margin - fine), most = 20 * margin;
        for (Stretch b : deep) {
            for (const Stretch& w : whole)
                if (w.from <= b.to && w.to >= b.from)
                    b = {std::max(w.from + (w.from - b.from) * on, b.from - most),
                         std::min(w.to + (w.to - b.to) * on, b.to + most)};
            blocked.push_back(b);
        }
    }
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
    std::vector<RootEdge> roots;
    for (const BV_ENTITY_t f : on_plate[0])
        for (const BV_ENTITY_t e : BV_FACE_ask_edges(f))
            for (const BV_ENTITY_t g : BV_EDGE_ask_faces(e))
                if (std::ranges::count(on_plate[1], g)) roots.push_back({e, {f, g}});
    return roots;
}

std::vector<Stretch> filled_by(const Neighbour& n, const Along& line) {
    const auto [first, second, face] = line.sections[0].sides();
    const double beside = std::min(first, second) / 10, // it may have been extended to another place of a gap
        length = line.root.length();
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(n.body);
    const Matrix4 back = inverse(n.place);
    std::vector<Stretch> filled;
    for (const auto& [e, ground] : root_edges(body)) {
        const CurveEvaluator root(e);
        const int parts = std::max(1, static_cast<int>(std::ceil(Rail(root).turn() / 20)));
        const auto place = [&](double share) {
            return Math::apply(n.place, root.at(std::lerp(root.first(), root.last(), share)).point);
        };
        for (int i = 0; i < parts; ++i) {
            const double a = line.root.length_to(line.root.closest(place(double(i) / parts))),
                         b = line.root.length_to(line.root.closest(place(double(i + 1) / parts)));
            Stretch s{std::min(a, b), std::max(a, b)};
            if (line.root.is_ring() && s.length() > length / 2) s = {s.to, length + s.from}; // over the closing point
            if (s.length() < together) continue;
            const double middle = line.root.parameter_at(std::min((s.from + s.to) / 2, length));
            const Point3 p = Math::apply(back, line.root.line().at(middle).point);
            if (root.closest(p).distance > beside) continue;
            // Between sheets, others may lie on their far sides.
            const double share = line.root.share(middle) * static_cast<double>(line.sections.size() - 1);
            const Section& near = line.sections[static_cast<std::size_t>(share + 0.5)];
            const auto goes_up = [&](int plate, int side) {
                return dot(Math::apply(n.place, IntoFace(e, ground[plate], p)), near.toe[side] - near.root) > 0;
            };
            if (!(goes_up(0, 0) && goes_up(1, 1)) && !(goes_up(0, 1) && goes_up(1, 0))) continue;
            filled.push_back({s.from, std::min(s.to, length)});
            if (s.to > length) filled.push_back({0, s.to - length});
        }
    }
    return filled;
}

// ---- who they are -------------------------------------------------------------------------------------------------

static std::optional<Neighbour> neighbour(tag_t shown, tag_t body, const Matrix4& place) {
    const BV_ENTITY_t solid = PX_ask_ptag_of_ky_eid(body);
    if (solid == BV_ENTITY_null) return {};
    const Box3 box = BV_TOPOL_find_box(solid);
    const FEATURE_RECORD* maker = WeldOf(body);
    const bool is_weld = parms_of<WeldParms>(maker) && FREC_ask_body_eid(*maker) == body;
    return Neighbour{shown, body, place, place == Matrix4{} ? box : MovedBox(box, place),
                     is_weld ? maker->ask_tag() : 0};
}

std::optional<Neighbour> SeenFromWork(tag_t shown) {
    const Matrix4 place = OCC_is_occurrence(shown)
                              ? BV_TRANSF_ask(Owned(XFORM_create_kernel_transform(WayToWork(shown), PartAtWork())))
                              : Matrix4{};
    return neighbour(shown, DIEDES_UTILS_OCC_ask_prototype_of_tag(shown), place);
}

// Segments that are made by this command have no set yet. They lie on the same faces.
static bool is_of_same_row(const FILLWELD_appl_data_s& r, FEATURE_RECORD& other) {
    if (!r.frec || !r.skip_weld) return false;
    const auto its = parms_of<WeldParms>(&other)->Inputs().faces;
    const std::array own{OM::find_as<SC_collector>(r.face_set1.collector),
                         OM::find_as<SC_collector>(r.face_set2.collector)};
    return own[0] && own[1] && its[0] && its[1] && own[0]->AreChainsSame(*its[0]) && own[1]->AreChainsSame(*its[1]);
}
static bool is_own(const FILLWELD_appl_data_s& r, FEATURE_RECORD& weld) {
    const FEATURE_RECORD* set = SetOf(weld);
    return &weld == r.frec || (set && (set == r.edited || (r.frec && set == SetOf(*r.frec)))) ||
           is_of_same_row(r, weld);
}

namespace {
// All bodies that the displayed part shows, where the part at work sees them. Only what was made, changed or deleted
// since the last weld is looked at again, so that a weld costs the same among many.
class Bystanders {
  public:
    std::vector<Neighbour> Near(const Box3& box) {
        Refresh();
        std::vector<Neighbour> near;
        for (const auto& [shown, n] : m_all)
            if (squared_gap(n.box, box) == 0) near.push_back(n);
        return near;
    }

  private:
    void Refresh() {
        const std::array view{CONTEXT_ask_root_part(), PartAtWork()};
        const std::vector<tag_t> changed = m_changes.take();
        const auto is_elsewhere = [&](tag_t t) { // it may be shown in several places, or show others
            const OM::Object* top = OM::find(t) ? OM::find(t)->ask_top() : nullptr;
            return dynamic_cast<const OCC_instance*>(top) ||
                   (dynamic_cast<const BREF*>(top) && top->ask_part() != view[0]);
        };
        if (std::exchange(m_view, view) != view || std::ranges::any_of(changed, is_elsewhere)) {
            m_all.clear();
            for (const tag_t shown : SolidsIn(view[0])) Look(shown);
            m_changes.take(); // to look makes occurrences
        } else
            for (const tag_t t : changed) {
                m_all.erase(t);
                if (OM::find_as<BREF>(t)) Look(t);
            }
    }
    void Look(tag_t shown) {
        if (const auto n = SeenFromWork(shown)) m_all.emplace(shown, *n);
    }
    OM::Changes m_changes;
    std::array<tag_t, 2> m_view{};
    std::map<tag_t, Neighbour> m_all;
};
} // namespace

std::vector<Neighbour> BodiesNear(const Box3& near) {
    static Bystanders& all = *new Bystanders;
    return all.Near(near);
}
bool IsGrooveWeld(const Neighbour& n) {
    const auto* weld = parms_of<WeldParms>(OM::find_as<FEATURE_RECORD>(n.weld));
    return weld && Is(weld->Kind(), Trait::cuts_plates);
}

Neighbours NeighboursOf(const tag_list& plates, const Box3& near) {
    Neighbours found{.is_looked_up = true};
    for (Neighbour& n : BodiesNear(near)) {
        if (std::ranges::count(plates, n.shown)) continue;
        auto* const weld = OM::find_as<FEATURE_RECORD>(n.weld);
        if (weld && parms_of<WeldParms>(weld)->Kind() == Kind::fillet) {
            n.set = OM_ask_object_tag(SetOf(*weld));
            found.fillets.push_back(n);
        } else if (IsGrooveWeld(n) || IsPlate(n.shown))
            found.solids.push_back(n);
    }
    return found;
}

static Neighbours look_around(const Task& task, const Box3& near, std::size_t lines) {
    std::array<SC_collector*, 2> picked{};
    for (const int side : {0, 1}) picked[side] = OM::find_as<SC_collector>(task.set[side]->collector);
    Neighbours found = NeighboursOf(WELD_ask_bodies_from_collectors(picked).bodies, near);
    const bool has_one_place = lines == 1 && found.solids.empty();
    if (has_one_place && !task.record.only_where_open) { // whatever lies there already
        found.fillets.clear();
        return found;
    }
    const auto others = std::ranges::stable_partition(
        found.fillets, [&](const Neighbour& n) { return is_own(task.record, *OM::find_as<FEATURE_RECORD>(n.weld)); });
    found.own.assign(found.fillets.begin(), others.begin());
    found.fillets.erase(found.fillets.begin(), others.begin());
    return found;
}

Neighbours ask_neighbours(const Task& task, const Box3& near, std::size_t lines) {
    const bool is_defined_anew = !task.record.frec || !task.record.stored_path_length;
    if (is_defined_anew) return look_around(task, near, lines);
    const auto* plates = OM::find_as<SC_collector>(task.record.ends_at);
    if (plates && (plates->IsAnyParentDeleted() || plates->RefersToBrokenLink())) return look_around(task, near, lines);
    Neighbours known;
    if (task.record.only_where_open) { // as these lie now: joints may have grown together
        Neighbours around = look_around(task, near, lines);
        known.fillets = std::move(around.fillets);
        known.own = std::move(around.own);
    }
    for (const auto& [from, to] : task.record.filled) known.filled.push_back({task.metres(from), task.metres(to)});
    if (plates && plates->IsAnyParentNotLoaded()) {
        known.bay = {task.metres(task.record.bay.from), task.metres(task.record.bay.to)};
        return known;
    }
    for (const SC_rule& rule : plates ? plates->AskRules() : std::vector<SC_rule>{})
        for (const tag_t body : rule.seeds) {
            const Matrix4 place = rule.xform ? BV_TRANSF_ask(Owned(XFORM_ask_kernel_transform(rule.xform))) : Matrix4{};
            if (const auto n = neighbour(body, body, place); n && squared_gap(n->box, near) == 0)
                known.solids.push_back(*n);
        }
    return known;
}
} // namespace KYR::Weld::Fillet
