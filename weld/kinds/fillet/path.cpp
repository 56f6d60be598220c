// The root: where faces of both plates meet, put in order from the start of the weld to its end.
#include "host/feature/bref.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/angle.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
BV_list root_edges(const Joint& joint) {
    BV_list found = BV_BODY_ask_edges(joint.body);
    std::erase_if(found, [&](BV_ENTITY_t e) {
        return joint.face_beside(e, 0) == BV_ENTITY_null || joint.face_beside(e, 1) == BV_ENTITY_null;
    });
    // Where both plates lie flush there is no corner, and along a line that is all wider than 135 degrees none to fill.
    // Only when there is nothing else the construction says so.
    const auto is_flat = [&joint](BV_ENTITY_t e, double within) {
        return std::ranges::all_of(places_along(e),
                                   [&](const Point3& p) { return joint.is_nearly_flush(e, p, within); });
    };
    BV_list corners = found, sharp;
    std::erase_if(corners, [&](BV_ENTITY_t e) { return is_flat(e, corner_angle); });
    for (const BV_list& line : DFM_sort_bv_edges(corners, touching))
        if (!std::ranges::all_of(line, [&](BV_ENTITY_t e) { return is_flat(e, 45); }))
            std::ranges::copy(line, std::back_inserter(sharp));
    return !sharp.empty() ? sharp : !corners.empty() ? corners : found;
}

// A weld that is built again stays on the faces on which it lay, however its plates were moved or replaced. An edit may
// have picked others.
const BV_list* line_of_last_body(const Task& task, const std::vector<BV_list>& lines) {
    if (!task.record.frec || !task.record.stored_path_length) return nullptr;
    std::vector<tag_t> ground;
    for (const BV_ENTITY_t body : FREC_ask_last_bodies(*task.record.frec))
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(body))
            std::ranges::copy(FREF_label_find_refd_of_face(face, *task.record.frec), std::back_inserter(ground));
    const auto lies_there = [&](const BV_list& line) {
        return std::ranges::all_of(line, [&](BV_ENTITY_t e) {
            return std::ranges::all_of(origins_of(BV_EDGE_ask_faces(e)),
                                       [&](tag_t face) { return std::ranges::count(ground, face) > 0; });
        });
    };
    return std::ranges::count_if(lines, lies_there) == 1 ? &*std::ranges::find_if(lines, lies_there) : nullptr;
}

// Plates can cross at several places; the weld lies at the one that was picked.
BV_list picked_set(const Task& task, const BV_list& edges) {
    const double gap = task.metres(task.record.face_fill_gap) + task.tol;
    const std::vector<BV_list> sets = DFM_sort_bv_edges(edges, gap);
    if (sets.size() == 1) return sets[0];
    if (!task.set[0]->seed_face)
        ERROR_raise(
            Fault::several_root_lines,
            ERROR_for_log("FILLWELD__separate_data_for_piece_processing: More than one connected set of edges"));
    if (const BV_list* line = line_of_last_body(task, sets)) return *line;
    std::vector<RootLine> lines;
    for (const BV_list& set : sets) {
        const auto away = [&set](const Point3& p) { return BV_range(set, p).distance; };
        RootLine& line = lines.emplace_back(RootLine{{}, total(set, BVP_EDGE_GetLength), away});
        for (const BV_ENTITY_t e : set)
            std::ranges::copy(origins_of(BV_EDGE_ask_faces(e)), std::back_inserter(line.faces));
    }
    return sets[picked_line(task, lines)];
}

struct Directed {
    BV_ENTITY_t edge;
    bool reversed;
    Rail rail() const {
        if (!reversed) return Rail(CurveEvaluator(edge));
        const Owned turned(BV_CURVE_make_curve_reversed(edge));
        return Rail(CurveEvaluator(turned.get()));
    }
};
std::vector<Directed> in_order(const BV_list& edges, double tol) {
    std::vector<std::array<Point3, 2>> ends;
    for (const BV_ENTITY_t e : edges) {
        const CurveEnds c = CurveEvaluator(e).ends();
        ends.push_back({c.start, c.end});
    }
    const std::vector<ChainOrder> chains = order_chains(ends, tol);
    if (chains.size() != 1)
        ERROR_raise(Fault::several_root_lines,
                    ERROR_for_log("FILLWELD__separate_data_for_piece_processing: Could not order the set of edges."));
    std::vector<Directed> chain;
    for (const ChainLink& l : chains[0]) chain.push_back({edges[l.index], l.reversed});
    return chain;
}

// The normals of nearly flush plates say little where they meet. Farther away, one above the other, they differ more.
std::array<Vector3, 2> separate_normals(std::array<FaceFinder, 2>& plates, const Point3& seed) {
    Point3 at = seed;
    Vector3 normal[2];
    normal[0] = normal[1] = plates[1].nearest(seed)->normal;
    for (int step = 0; step < 6; ++step) {
        const int k = step % 2;
        const auto hit = plates[k].nearest(at);
        at = hit->point;
        if (VEC3_angle_with_sense(hit->normal, normal[1 - k]) > corner_angle) normal[k] = hit->normal;
    }
    return {normal[0], normal[1]};
}

// The plates alone settle which end is the start, so that it is the same after every update.
bool runs_forward(const Task& task, const Joint& joint, const Rail& edge) {
    std::array<FaceFinder, 2> plates{FaceFinder(joint.faces[0]), FaceFinder(joint.faces[1])};
    const double middle = edge.parameter_at(edge.length() / 2);
    const Point3 p = edge.line().at(middle).point;
    std::array<Vector3, 2> n{plates[0].nearest(p)->normal, plates[1].nearest(p)->normal};
    if (VEC3_angle_with_sense(n[0], n[1]) <= corner_angle) n = separate_normals(plates, task.seed(1));
    const bool one_turned = task.set[0]->direction_flag != task.set[1]->direction_flag; // the sheets look into the weld
    return dot(edge.line().tangent(middle), cross(n[0], n[1])) * (one_turned ? -1 : 1) > 0;
}

bool bends(const Rail& a, const Rail& b) {
    return VEC3_angle_with_sense(a.line().tangent_before(a.to()), b.line().tangent_after(b.from())) > corner_angle;
}
} // namespace

double reach_of_pick(const Task& task, int side) { // an extended plate ends before the line
    return task.metres(task.record.face_fill_gap) + task.tol + (task.is_extended(side) ? task.leg(side) : 0);
}
std::size_t picked_line(const Task& task, const std::vector<RootLine>& lines) {
    // A plate that has moved took its picked place along. Where a single line runs over the picked face, and through
    // that place, it is meant, however near the other plate was picked to another one.
    for (const int side : {0, 1}) {
        const auto runs_over_face = [&](const RootLine& l) {
            return std::ranges::count(l.faces, task.set[side]->seed_face) > 0;
        };
        const auto line = std::ranges::find_if(lines, runs_over_face);
        if (std::ranges::count_if(lines, runs_over_face) == 1 &&
            line->away(task.seed(side)) <= reach_of_pick(task, side))
            return static_cast<std::size_t>(line - lines.begin());
    }
    const auto away = [&](const RootLine& l) { return l.away(task.seed(0)); };
    auto picked = std::ranges::min_element(lines, {}, away);
    // A plate that was extended along a flush one may meet it in a scrap of a line, too, right beside the joint.
    const double reach = away(*picked) + task.leg(0) + task.leg(1);
    const auto is_meant = [&](const RootLine& l) { return l.length > 1.5 * picked->length && away(l) < reach; };
    if (task.is_extended())
        if (const auto whole = std::ranges::find_if(lines, is_meant); whole != lines.end()) picked = whole;
    return static_cast<std::size_t>(picked - lines.begin());
}

double Path::length_to(std::size_t edge) const {
    double sum = 0;
    for (std::size_t i = 0; i < edge; ++i) sum += edges[i].length();
    return sum;
}

Point3 Path::at(double along) const {
    const double whole = length();
    double left = closed && along > whole ? along - whole : std::clamp(along, 0., whole);
    for (const Rail& edge : edges) {
        const double size = edge.length();
        if (left <= size || &edge == &edges.back())
            return edge.line().at(edge.parameter_at(std::min(left, size))).point;
        left -= size;
    }
    return {};
}

// From the start of the weld to its end.
static Path path_along(const Task& task, const Joint& joint, const BV_list& line) {
    std::vector<Directed> chain = in_order(line, task.tol);
    Path path;
    for (const Directed& d : chain) path.edges.push_back(d.rail());
    path.closed = distance(path.edges.front().start(), path.edges.back().end()) < task.tol;

    const auto turn_round = [&] {
        std::ranges::reverse(chain);
        path.edges.clear();
        for (Directed& d : chain) {
            d.reversed = !d.reversed;
            path.edges.push_back(d.rail());
        }
    };
    if (!runs_forward(task, joint, std::ranges::max(path.edges, {}, &Rail::length))) turn_round();

    // A closed path starts at the corner before the place that was picked, or else with the edge that was.
    const int n = static_cast<int>(chain.size());
    const auto bend_before = [&](int i) { return bends(path.edges[(i + n - 1) % n], path.edges[i]); };
    if (path.closed && n > 1) {
        int first = 0;
        double nearest = 1e300;
        for (int i = 0; i < n && task.set[0]->seed_face; ++i)
            if (const double d = path.edges[i].line().closest(task.seed(0)).distance; d < nearest)
                nearest = d, first = i;
        for (int i = first, left = n; left > 0; i = (i + n - 1) % n, --left)
            if (bend_before(i)) {
                first = i;
                break;
            }
        std::rotate(chain.begin(), chain.begin() + first, chain.end());
        std::rotate(path.edges.begin(), path.edges.begin() + first, path.edges.end());
    }
    if (!task.record.start_vector_flag) turn_round();
    for (const Directed& d : chain) path.entities.push_back(d.edge);
    for (int i = 0; i < n; ++i) path.corner_before.push_back((i > 0 || path.closed) && bend_before(i));
    return path;
}

Path find_path(const Task& task, const Joint& joint) {
    const BV_list edges = root_edges(joint);
    if (edges.empty())
        ERROR_raise(Fault::faces_do_not_meet,
                    ERROR_for_log("FILLWELD_create_fillet_section_sheet: No intersection edges exist between faces."));
    const BV_list picked = picked_set(task, edges);
    Path path = path_along(task, joint, picked);
    // Beside a tube that is as wide as the one it stands on, extended roundings meet again where nothing is to be
    // filled. Of a plate that ends flush with the other one, hundredths may stand out.
    const auto goes_on = [&](BV_ENTITY_t e, int side) {
        const Point3 p = BVP_EDGE_get_mid_point(e);
        const double near = task.leg(side) / 20;
        return bool(BV_range(joint.faces[side], p + IntoFace(e, joint.face_beside(e, side), p) * (2 * near), {near}));
    };
    const auto has_room = [&](BV_ENTITY_t e) {
        return (!task.is_extended() || !joint.is_nearly_flush(e, BVP_EDGE_get_mid_point(e))) && goes_on(e, 0) &&
               goes_on(e, 1);
    };
    BV_list others;
    std::ranges::copy_if(edges, std::back_inserter(others),
                         [&](BV_ENTITY_t e) { return !std::ranges::count(picked, e) && has_room(e); });
    if (others.empty()) return path;
    for (const BV_list& line : DFM_sort_bv_edges(others, task.tol))
        if (Path other = path_along(task, joint, line); other.length() > task.shorter_leg())
            path.elsewhere.push_back(std::move(other));
    path.is_picked_twice = bool(BV_range(picked, task.seed(1), {reach_of_pick(task, 1)}));
    return path;
}
} // namespace KYR::Weld::Fillet
