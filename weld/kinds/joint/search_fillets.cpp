// Finds the joints of plates that stand or lie on others: between bodies, from picked edges, and along marking lines.
#include "host/builder/ship.h"
#include "host/kernel/modify.h"
#include "host/part/context.h"
#include "host/ui/messages.h"
#include "weld/base/geometry/curves_plane.h"
#include "weld/kinds/joint/plates.h"
#include "weld/kinds/joint/search.h"

namespace KYR::Weld::Joints {
namespace {
// The faces with which a plate rests on another, and those of their edges that get a joint.
struct Footing {
    Pieces faces, masters;
};
// The edges of one plate that lie on another, and the faces under them.
struct Group {
    Search& search;
    const Pieces& edges;
    Pieces targets;
    bool by_marked_edges = false;
    double gap = fine; // within which the edges lie on the targets
};

bool is_within_60_degrees(const Vector3& a, const Vector3& b) { return VEC3_is_parallel(a, b, std::sin(60 * degrees)); }
bool look_at_each_other(Scene& scene, const Piece& a, const Piece& b, const Point3& near) {
    const Vector3 first = scene.Normal(a, near), second = scene.Normal(b, near);
    return is_within_60_degrees(first, second) && dot(first, second) < 0;
}

// Of an edge of a mold face its other face; of nothing for other edges.
Piece face_beside_mold(const Marks& marks, const Piece& edge) {
    const Pieces both = FacesOf(edge), others = Those(both, [&](const Piece&f) { return !marks.IsMold(f); });
    return others.empty() || others.size() == both.size() ? Piece{} : others.back();
}
// Of the two faces of an edge the one whose direction is nearer to the reference.
template <class Direction> Piece flatter_face(const Piece& edge, const Vector3& reference, const Direction& of) {
    const Pieces both = FacesOf(edge);
    if (both.size() < 2) return both.empty() ? Piece{} : both[0];
    const double first = DFM_abs_angle_between_vecs(reference, of(both[0]));
    return first <= 1e-10 || first < DFM_abs_angle_between_vecs(reference, of(both[1])) ? both[0] : both[1];
}

constexpr double flattest = 15 * degrees; // that a plate may lean and still stand: its mold face meets its foot there
Pieces master_edges_of(const Group& group, const Piece& face, const Pieces& among, bool itself_counts = false) {
    auto& [scene, marks, unmarked] = group.search;
    return Those(EdgesOf(face), [&](const Piece& edge) {
        if (group.by_marked_edges) return marks.IsMarked(edge);
        return Has(among, edge) && std::ranges::any_of(FacesOf(edge), [&](const Piece& f) {
                   return marks.GetsJoint(f) &&
                          (f == face ? itself_counts
                                     : !VEC3_is_parallel(scene.Normal(f), scene.Normal(face), std::sin(flattest)));
               });
    });
}

// As far as they lie on the targets: of a long plate that ends on another its end counts, and not its sides.
Piece longest_of(const Group& group, const Pieces& edges) {
    Scene& scene = group.search.scene;
    Piece longest = edges[0]; // of equal ones the first, whatever their rounding
    double most = 0;
    for (const Piece& edge : edges.size() > 1 ? edges : Pieces{}) {
        const Pieces under = Those(group.targets, [&](const Piece& f) { return BodyOf(f) != BodyOf(edge); });
        const auto path = Guarded([&] { return CreateOverlapCurve(scene, {{Pieces{edge}, {}, under}}); });
        if (!path || path->length() <= most + 1e-9) continue;
        most = path->length();
        longest = edge;
    }
    return longest;
}
// The usual case: a face lies on the target with several of its edges.
Footing footing_on_faces(const Group& group) {
    Scene& scene = group.search.scene;
    Footing footing;
    for (const Piece& edge : group.edges)
        for (const Piece& face : FacesOf(edge))
            if (Those(OutlineOf(face), [&](const Piece& e) { return Has(group.edges, e); }).size() > 1)
                AddOnce(footing.faces, face);
    const auto lies_on_target = [&](const Piece& face) {
        return std::ranges::all_of(OutlineOf(face), [&](const Piece& e) { return Has(group.edges, e); });
    };
    if (std::ranges::any_of(footing.faces, lies_on_target))
        std::erase_if(footing.faces, std::not_fn(lies_on_target)); // the sides of a plate have several edges there, too
    else if (footing.faces.size() > 1)
        if (const auto plane = ComputeCurvesPlane(BV_span(scene(group.edges))))
            std::erase_if(footing.faces,
                          [&](const Piece& f) { return !is_within_60_degrees(scene.Normal(f), *plane); });
    for (const Piece& face : footing.faces) AddOnce(footing.masters, master_edges_of(group, face, group.edges));
    // The wall of a pipe has as many edges there as its end.
    if (!footing.masters.empty())
        std::erase_if(footing.faces, [&](const Piece& f) { return master_edges_of(group, f, group.edges).empty(); });
    if (footing.faces.empty() || !footing.masters.empty()) return footing;
    footing.masters = {longest_of(group, group.edges)};
    for (const Piece& side : AdjacentFaces(footing.masters, footing.faces)) // its foot may consist of several faces
        AddOnce(footing.masters, Those(OutlineOf(side), [&](const Piece& e) { return Has(group.edges, e); }));
    return footing;
}

// The plate touches with single edges of its mold face. Faces that meet the target go before those that don't.
Footing footing_at_mold_edges(const Group& group) {
    Scene& scene = group.search.scene;
    Footing all, touching;
    for (const Piece& edge : group.edges) {
        const auto touches = [&](const Piece& face) {
            return std::ranges::any_of(group.targets, [&](const Piece& target) {
                return look_at_each_other(scene, face, target, scene.MidPoint(edge)) &&
                       scene.MayBeWithin(face, target, group.gap) &&
                       BV_TOPOL_range(scene(face), scene(target), {group.gap});
            });
        };
        const Piece beside = face_beside_mold(group.search.marks, edge);
        if (!beside.entity) continue;
        const Pieces on = touches(beside) ? Pieces{beside} : Those(FacesOf(edge), touches);
        const Piece face = on.empty() ? beside : on[0];
        const Pieces masters = master_edges_of(group, face, {edge}, face != beside);
        if (masters.empty()) continue;
        for (Footing* footing : {&all, on.empty() ? &all : &touching}) {
            AddOnce(footing->faces, face);
            AddOnce(footing->masters, masters);
        }
    }
    if (touching.faces.size() == 1) touching.masters = {longest_of(group, touching.masters)};
    return touching.faces.empty() ? all : touching;
}

// Last of all: the first edge of a mold face, else the longest edge with the face that lies flattest.
Footing footing_at_one_edge(const Group& group) {
    Scene& scene = group.search.scene;
    for (const Piece& edge : group.edges)
        if (const Piece face = face_beside_mold(group.search.marks, edge); face.entity)
            if (Pieces masters = master_edges_of(group, face, group.edges); !masters.empty()) return {{face}, masters};
    const auto direction = [&](const Pieces& edges, const Piece& face) {
        const auto plane = ComputeCurvesPlane(BV_span(scene(edges)));
        return plane ? *plane : scene.Normal(face);
    };
    const Piece longest = longest_of(group, group.edges);
    // Along an open corner both faces look at one of the other plate's: then the end of the plate rests on its side.
    const Pieces resting = Those(FacesOf(longest), [&](const Piece& f) {
        return std::ranges::any_of(group.targets, [&](const Piece& target) {
            return BodyOf(target) != BodyOf(f) && look_at_each_other(scene, f, target, scene.MidPoint(longest));
        });
    });
    if (resting.size() == 2)
        return {{AreaOf({resting[0]}) <= AreaOf({resting[1]}) ? resting[0] : resting[1]}, {longest}};
    const Piece face = flatter_face(longest, direction(group.edges, group.targets[0]),
                                    [&](const Piece& f) { return direction(EdgesOf(f), f); });
    return face.entity ? Footing{{face}, {longest}} : Footing{};
}

Footing footing_of(const Group& group) {
    Footing footing = footing_on_faces(group);
    if (footing.masters.empty()) footing = footing_at_mold_edges(group);
    if (footing.faces.empty()) footing = footing_at_one_edge(group);
    if (group.by_marked_edges) {
        const auto is_marked = [&](const Piece& edge) { return group.search.marks.IsMarked(edge); };
        const Pieces marked = Those(footing.masters, is_marked);
        AddOnce(group.search.unmarked_edges,
                Those(marked.empty() ? EdgesOf(footing.faces) : footing.masters, std::not_fn(is_marked)));
        footing.masters = marked;
    }
    return footing;
}

// Of the faces of one body those that the plate rests on, and how the mold faces of the two stand to each other.
struct Seat {
    Pieces targets{};
    bool flush = false, touching = false;
};
Seat seat_of(Search& search, const Footing& footing, const Piece& edge, const Pieces& faces, double gap) {
    Scene& scene = search.scene;
    const Point3 middle = scene.MidPoint(edge);
    const Pieces facing =
        Those(faces, [&](const Piece& face) { return look_at_each_other(scene, footing.faces[0], face, middle); });
    if (facing.empty()) return {};
    const Piece plate = BodyOf(edge), other = BodyOf(faces[0]);
    const FlushFaces flush = FindFlushMoldFaces(scene, search.marks, plate, other, gap + hair);
    EdgePairs butted; // a plate that leans on the middle of the other has no edge beside its own
    if (ShareOne(flush.first, FacesOf(edge))) butted.Match(scene, {edge}, EdgesOf(flush.second), gap + hair);
    if (!butted.first.empty() || ShareOne(flush.ends, footing.faces)) return {};
    const bool touching = AreMoldFacesTouching(scene, search.marks, plate, other, middle, gap);
    return flush && touching ? Seat{} : Seat{facing, bool(flush), touching};
}
// The smaller face rests on the larger one; else each joint would be found from both plates.
bool is_target_larger(const Picks& picks, bool flush) {
    const double more = AreaOf(picks[target_face]) - AreaOf(picks[placement_face]);
    const bool alike = flush && picks[target_face].size() == 1 && picks[placement_face].size() == 1;
    return alike ? more > fine : more > -1e-12;
}
bool is_single_sheet(Scene& scene, const Pieces& faces) {
    return faces.size() < 2 ||
           Guarded([&] { return OwnedList(BV_FACE_make_sheet_bodies(scene(faces))).get().size() == 1; });
}

// Gives it its type. False: it is none of the wanted kind. Laps are sorted out later, when all are known.
bool classify(Scene& scene, Picks& picks, const Footing& footing, bool mold_faces_touch, Type wanted) {
    if (mold_faces_touch && (wanted == Type::Fillet || wanted == Type::Corner)) return false;
    const auto corner = FindCorner(scene, picks, footing.masters);
    if (wanted == (corner ? Type::Fillet : Type::Corner) || !is_single_sheet(scene, picks[target_face])) return false;
    picks.type = corner ? Type::Corner : IsLapJoint(scene, picks, picks[target_face]) ? Type::Lap : Type::Fillet;
    if (corner) picks[master_edge] = *corner;
    return picks.type == Type::Lap || (wanted != Type::Lap && !mold_faces_touch);
}

// Between the end and the foot of a plate, not along one of its sides.
bool lies_across_plate(const Marks& marks, const Piece& edge) {
    const auto is_mold = [&](const Piece& face) { return marks.IsMold(face); };
    return std::ranges::any_of(FacesOf(BodyOf(edge)), is_mold) &&
           std::ranges::none_of(FacesOf(edge), [&](const Piece& f) { return is_mold(f) || is_mold(OpposingFace(f)); });
}
// The end of a stiffener meets the next plate in a line as long as it is thick. Nothing is welded there.
bool meet_at_stiffener_end(Search& search, const Contacts& contacts) {
    Scene& scene = search.scene;
    const Pieces edges = contacts.Edges();
    const auto rests = [&](const Contact& c) {
        return std::ranges::any_of(FacesOf(c.edge), [&](const Piece& f) {
            return look_at_each_other(scene, f, c.face, scene.MidPoint(c.edge)) && DoFacesOverlap(scene, f, c.face);
        });
    };
    return edges.size() <= 2 &&
           std::ranges::any_of(edges, [&](const Piece& edge) { return lies_across_plate(search.marks, edge); }) &&
           std::ranges::none_of(contacts, rests);
}
Picks standing(Type type, Pieces masters, Pieces placement, Pieces targets) {
    return {{std::move(masters), std::move(placement), std::move(targets)}, type};
}
} // namespace

Found FindFilletJoints(Search& search, const BodyPair& bodies, Type wanted) {
    Scene& scene = search.scene;
    const Contacts contacts = FindPairs(scene, bodies);
    if (meet_at_stiffener_end(search, contacts)) return {};
    const Pieces in_contact = contacts.Edges();
    const bool standard = search.marks.NeedsMarkedEdges(bodies.first) || search.marks.NeedsMarkedEdges(bodies.second);
    Found found;
    for (const Pieces& edges : GroupEdges(scene, contacts, standard)) {
        const Group group{search, edges, contacts.FacesUnder(edges), search.marks.NeedsMarkedEdges(BodyOf(edges[0])),
                          bodies.gap + hair};
        Footing footing = footing_of(group);
        std::erase_if(footing.masters, [&](const Piece& edge) { return !Has(in_contact, edge); });
        bool touching = false;
        for (const Pieces& chain : SortEdgesIntoChains(scene, footing.masters, false))
            for (const Pieces& faces : GroupFacesByBody(group.targets)) {
                const Seat seat = seat_of(search, footing, chain[0], faces, bodies.gap);
                touching = touching || seat.touching;
                // Along an open corner the edges of both plates are in one group.
                const Pieces own = Those(footing.faces, [&](const Piece& f) { return BodyOf(f) == BodyOf(chain[0]); });
                Picks picks = standing(Type::Fillet, chain, own, seat.targets);
                if (picks.AreComplete() && (touching || is_target_larger(picks, seat.flush)) &&
                    classify(scene, picks, footing, touching, wanted))
                    found.push_back(std::move(picks));
            }
    }
    return found;
}

Piece PlacementFaceOf(Search& search, const Piece& edge, const Piece& target) {
    if (const Piece face = face_beside_mold(search.marks, edge); face.entity) return face;
    return flatter_face(edge, search.scene.Normal(target), [&](const Piece& f) { return search.scene.Normal(f); });
}

Found FindFilletJoints(Search& search, const Picks& picked, double gap, bool whole_chains) {
    Scene& scene = search.scene;
    Found found;
    const Pieces edges = Those(picked[master_edge], [](const Piece& e) { return !FacesOf(e).empty(); });
    for (const Pieces& chain : SortEdgesIntoChains(scene, edges, whole_chains)) {
        const Pieces own = BodiesOf(chain);
        const Pieces others = Those(picked[target_face], [&](const Piece& f) { return !Has(own, BodyOf(f)); });
        Pieces targets, placement;
        for (const Piece& edge : chain) {
            const Pieces under = Those(others, [&](const Piece& face) {
                return Guarded([&] { return EdgeLiesOnFace(scene, edge, face, gap + hair); });
            });
            AddOnce(targets, under);
            if (!under.empty()) AddOnce(placement, PlacementFaceOf(search, edge, under[0]));
        }
        for (const Pieces& faces : GroupFacesByBody(targets))
            found.push_back(standing(picked.type, chain, placement, faces));
    }
    return found;
}

// ---- marking lines --------------------------------------------------------------------------------------------------

// A line lies in the work part, or in the part of the body, and is then seen through the body's component.
static std::vector<std::array<Pieces, 2>> marked_faces(tag_span picked) {
    std::map<tag_t, std::vector<std::array<Pieces, 2>>> lines; // of each part
    const auto lines_of = [&](tag_t part) -> const auto& {
        const auto [known, fresh] = lines.try_emplace(part);
        if (fresh)
            for (const Ship::MarkingLine* line : Ship::AskMarkingLines(part))
                known->second.push_back({line->GetStanding()->AskEntities(), line->GetMarked()->AskEntities()});
        return known->second;
    };
    std::vector<std::array<Pieces, 2>> out;
    for (const tag_t t : picked) {
        const Piece body = PieceOf(t);
        const auto take = [&](const std::array<Pieces, 2>& line) {
            if ((Has(BodiesOf(line[0]), body) || Has(BodiesOf(line[1]), body)) && !std::ranges::count(out, line))
                out.push_back(line);
        };
        std::ranges::for_each(lines_of(CONTEXT_ask_work_part()), take);
        if (!body.xform) continue;
        for (auto line : lines_of(PART_ask_part_of_object(body.entity))) {
            for (Pieces& faces : line) {
                std::erase_if(faces, [](const Piece& f) { return f.xform != 0; });
                for (Piece& f : faces) f.xform = body.xform;
            }
            take(line);
        }
    }
    return out;
}

Found FindMarkedJoints(Search& search, tag_span bodies) {
    const auto lines = marked_faces(bodies);
    ProgressBar progress;
    Found found;
    int done = 0;
    for (const auto& [standing_faces, marked] : lines) {
        progress.Update("Finding T-joint weld candidates", done++, int(lines.size()));
        const Contacts contacts = FindClashPairs(search.scene, standing_faces, marked);
        std::vector<Pieces> groups;
        SortEdges(search.scene, contacts.Edges(), groups);
        for (const Pieces& edges : groups) {
            const Group group{search, edges, contacts.FacesUnder(edges),
                              search.marks.NeedsMarkedEdges(BodyOf(edges[0]))};
            const Footing footing = footing_at_one_edge(group);
            for (const Pieces& chain : SortEdgesIntoChains(search.scene, footing.masters, false))
                found.push_back(standing(Type::Fillet, chain, footing.faces, group.targets));
        }
    }
    return found;
}
} // namespace KYR::Weld::Joints
