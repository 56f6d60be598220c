// Finds the joints of plates that stand or lie on others: between bodies, from picked edges, and along marking lines.
#include "host/part/context.h"
#include "host/ui/messages.h"
#include "host/weld/ship.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/joint/footing.h"
#include "weld/kinds/joint/plates.h"

namespace KYR::Weld::Joints {
namespace {
Picks standing(Type type, Pieces masters, Pieces placement, Pieces targets) {
    return {{std::move(masters), std::move(placement), std::move(targets)}, type};
}
// Of the faces of one body those that the plate rests on, and how the mold faces of the two stand to each other.
struct Seat {
    Pieces targets{};
    bool flush = false, touching = false;
};
// Between the end and the foot of a plate, not along one of its sides. Without marks the shape tells.
bool lies_across_plate(const Marks& marks, const Piece& edge) {
    const auto is_mold = [&](const Piece& face) { return marks.IsMold(face); };
    if (std::ranges::none_of(FacesOf(BodyOf(edge)), is_mold))
        return std::ranges::all_of(FacesOf(edge), [length = LengthOf(edge)](const Piece& face) {
            return IsLess(2 * length * length, AreaOf({face}));
        });
    return std::ranges::none_of(FacesOf(edge), [&](const Piece& f) { return is_mold(f) || is_mold(OpposingFace(f)); });
}
// The flat end of a plate touches a round hub along a line between its own edges.
bool touches_at_one_point(Scene& scene, const Contact& c) {
    const CurveEvaluator edge(scene(c.edge));
    return !BVP_FACE_is_planar(scene(c.face)) &&
           std::ranges::none_of(std::array{0., 0.25, 0.75, 1.}, [&](double share) {
               const Point3 p = edge.at(edge.parameter_at(share * edge.length())).point;
               return bool(BV_range(scene(c.face), p, {c.distance + fine}));
           });
}
// Of plates that lie apart also sides that are back to back come within the gap. What touches in a line across the
// thickness of the plate, as the cut-off corner of a stiffener does, stands beside the foot and rests on nothing.
bool rests_on(Search& search, const Piece& foot, const Contact& c) {
    Scene& scene = search.scene;
    const Point3 middle = scene.MidPoint(c.edge);
    if (!LookAtEachOther(scene, foot, c.face, middle)) return false;
    const bool lies_across = lies_across_plate(search.marks, c.edge);
    if (lies_across && touches_at_one_point(scene, c)) return false;
    if (c.distance <= hair) return !lies_across || DoFacesOverlap(scene, foot, c.face, c.distance);
    const BV_range_r there = BV_range(scene(c.face), middle);
    return dot(there.a.point - middle, scene.Normal(foot, middle)) > -hair ||
           DoFacesOverlap(scene, foot, c.face, c.distance);
}
Seat seat_of(Search& search, const Contacts& contacts, const Footing& footing, const Piece& edge, const Pieces& faces,
             double gap) {
    Scene& scene = search.scene;
    const Point3 middle = scene.MidPoint(edge);
    const auto carries_it = [&](const Piece& face) {
        return std::ranges::any_of(contacts, [&](const Contact& c) {
            return c.face == face && std::ranges::any_of(FacesOf(c.edge), [&](const Piece& foot) {
                       return Has(footing.faces, foot) && rests_on(search, foot, c);
                   });
        });
    };
    const Pieces facing = Those(faces, carries_it);
    if (facing.empty()) return {};
    const Piece plate = BodyOf(edge), other = BodyOf(faces[0]);
    const FlushFaces& flush = search.Flush(plate, other, gap + hair);
    EdgePairs butted; // a plate that leans on the middle of the other has no edge beside its own
    if (ShareOne(flush.first, FacesOf(edge))) butted.Match(scene, {edge}, EdgesOf(flush.second), gap + hair);
    const bool is_end = ShareOne(flush.ends, footing.faces) || ShareOne(flush.ends, FacesOf(edge));
    if (!butted.first.empty() || (is_end && !FindButtJoints(search, {plate, other, gap}).empty())) return {};
    const bool touching = AreMoldFacesTouching(scene, search.marks, plate, other, middle, gap);
    return flush && touching ? Seat{} : Seat{facing, bool(flush), touching};
}
// The smaller face rests on the larger one; else each joint would be found from both plates.
bool is_target_larger(const Picks& picks, bool flush) {
    const double target = AreaOf(picks[target_face]), placement = AreaOf(picks[placement_face]);
    const bool alike = flush && picks[target_face].size() == 1 && picks[placement_face].size() == 1;
    return alike ? target - placement > fine : !IsLess(target, placement);
}
// A plate that lies across the flanges of a channel has a joint on each.
Found one_for_each_sheet(Scene& scene, const Picks& picks) {
    std::vector<Pieces> sheets;
    for (const Piece& face : picks[target_face]) {
        Pieces sheet{face};
        std::erase_if(sheets, [&](const Pieces& other) {
            const bool borders = ShareOne(EdgesOf(other), EdgesOf(face));
            if (borders) AddOnce(sheet, other);
            return borders;
        });
        sheets.push_back(sheet);
    }
    if (sheets.size() == 1) return {picks};
    Found found;
    for (const Pieces& sheet : sheets) {
        Picks own = picks;
        own[target_face] = sheet;
        const auto path = Guarded([&] { return CreateOverlapCurve(scene, own); });
        if (path && LengthOnTarget(scene, *path, sheet) > fine) found.push_back(std::move(own));
    }
    return found;
}

// Gives it its type. False: it is none of the wanted kind. Laps are sorted out later, when all are known.
bool classify(Scene& scene, Picks& picks, const Footing& footing, bool mold_faces_touch, Type wanted) {
    if (mold_faces_touch && (wanted == Type::Fillet || wanted == Type::Corner)) return false;
    const auto corner = FindCorner(scene, picks, footing.masters);
    if (wanted == (corner ? Type::Fillet : Type::Corner)) return false;
    picks.type = corner ? Type::Corner : IsLapJoint(scene, picks, picks[target_face]) ? Type::Lap : Type::Fillet;
    if (corner) picks[master_edge] = *corner;
    return picks.type == Type::Lap || (wanted != Type::Lap && !mold_faces_touch);
}

// One way in which a plate may rest on another.
struct Seated {
    Picks picks;
    Footing footing;
    bool touching, counts;
};
struct Touch {
    Search& search;
    const BodyPair& bodies;
    const Contacts& contacts;
    Pieces inner;
};
std::vector<Seated> seats_along(const Touch& touch, const Pieces& edges) {
    const auto& [search, bodies, contacts, inner] = touch;
    const bool by_marked_edges = search.marks.NeedsMarkedEdges(BodyOf(edges[0]));
    const EdgeGroup group{search, edges, contacts.FacesUnder(edges), inner, by_marked_edges, bodies.gap + hair};
    Footing footing = FootingOf(group);
    const Pieces in_contact = contacts.Edges();
    std::erase_if(footing.masters, [&](const Piece& edge) { return !Has(in_contact, edge) || Has(inner, edge); });
    std::vector<Seated> seated;
    bool touching = false;
    for (const Pieces& chain : SortEdgesIntoChains(search.scene, footing.masters, false))
        for (const Pieces& faces : GroupFacesByBody(group.targets)) {
            const Seat seat = seat_of(search, contacts, footing, chain[0], faces, bodies.gap);
            touching = touching || seat.touching;
            // Along an open corner the edges of both plates are in one group.
            const Pieces own = Those(footing.faces, [&](const Piece& f) { return BodyOf(f) == BodyOf(chain[0]); });
            Picks picks = standing(Type::Fillet, chain, own, seat.targets);
            if (!picks.AreComplete()) continue;
            const bool counts = touching || is_target_larger(picks, seat.flush);
            seated.push_back({std::move(picks), footing, touching, counts});
        }
    return seated;
}
// Two faces have one joint, along their longest edges: no second one across the thickness of the plate.
void add_seats(std::vector<Seated>& all, std::vector<Seated> own) {
    const auto yields = [](const Seated& s, const std::vector<Seated>& to, double more) {
        return s.counts && std::ranges::any_of(to, [&](const Seated& other) {
                   return other.counts && ShareOne(other.picks[placement_face], s.picks[placement_face]) &&
                          ShareOne(other.picks[target_face], s.picks[target_face]) &&
                          LengthOf(other.picks[master_edge][0]) >= LengthOf(s.picks[master_edge][0]) + more;
               });
    };
    std::erase_if(own, [&](const Seated& s) { return yields(s, all, 0); });
    std::erase_if(all, [&](const Seated& s) { return yields(s, own, fine); });
    std::ranges::move(own, std::back_inserter(all));
}
// Where plates of unequal thickness meet end to end, the smaller face may lie on the larger with its short edges only.
void let_longer_edges_count(Scene& scene, std::vector<Seated>& all) {
    constexpr double clearly = 0.001; // paths that end just beside a border run on to their own ends
    const auto path_of = [&](const Picks& picks) { return Guarded([&] { return CreateOverlapCurve(scene, picks); }); };
    for (Seated& larger : all) {
        std::vector<Seated*> smaller;
        for (Seated& s : all)
            if (!larger.counts && s.counts && AreMirrored(s.picks, larger.picks)) smaller.push_back(&s);
        if (smaller.empty()) continue;
        const auto path = path_of(larger.picks);
        if (path && path->length() < LengthOf(larger.picks[master_edge][0]) / 2)
            continue;                                  // its plate does not end there
        const auto is_shorter = [&](const Seated* s) { // than what the larger one has on this face
            const auto other = path_of(s->picks);
            const double length = path ? LengthOnTarget(scene, *path, s->picks[placement_face]) : 0;
            return !other || other->length() < length - clearly;
        };
        if (!std::ranges::all_of(smaller, is_shorter)) continue;
        larger.counts = true;
        for (Seated* s : smaller) s->counts = false;
    }
}

// The end of a stiffener meets the next plate in a line as long as it is thick, and so do plates of a deck across their
// common corner. Nothing is welded there.
bool meet_across_thickness(Search& search, const Contacts& contacts, double gap) {
    Scene& scene = search.scene;
    const Pieces edges = contacts.Edges();
    const auto rests = [&](const Contact& c) {
        return std::ranges::any_of(FacesOf(c.edge), [&](const Piece& f) {
            return LookAtEachOther(scene, f, c.face, scene.MidPoint(c.edge)) && DoFacesOverlap(scene, f, c.face, gap);
        });
    };
    return edges.size() <= 2 &&
           std::ranges::any_of(edges, [&](const Piece& edge) { return lies_across_plate(search.marks, edge); }) &&
           std::ranges::none_of(contacts, rests);
}
} // namespace

Found FindFilletJoints(Search& search, const BodyPair& bodies, Type wanted) {
    Scene& scene = search.scene;
    const Contacts contacts = FindPairs(scene, bodies);
    if (meet_across_thickness(search, contacts, bodies.gap)) return {};
    const Touch touch{search, bodies, contacts, FindInnerEdges(scene, contacts, bodies.gap)};
    std::vector<Seated> seated;
    Pieces settled, left;
    for (const Pieces& edges : GroupEdges(scene, contacts, touch.inner)) {
        std::vector<Seated> own = seats_along(touch, edges);
        AddOnce(own.empty() ? left : settled, edges);
        add_seats(seated, std::move(own));
    }
    const bool is_marked = search.marks.IsAnyOn(bodies.first) || search.marks.IsAnyOn(bodies.second);
    // The face that they bound together need not be the one that touches: then each counts with its other face.
    for (const Piece& edge : is_marked ? Pieces{} : left)
        if (!Has(settled, edge)) add_seats(seated, seats_along(touch, {edge}));
    let_longer_edges_count(scene, seated);
    // An end that is not square touches with one edge, and may be the larger face.
    if (!is_marked && std::ranges::none_of(seated, &Seated::counts))
        for (Seated& s : seated) s.counts = true;
    // Of two faces of one size each seems to rest on the other: then the smaller body goes first.
    const auto volume = [](const Seated& s) { return VolumeOf(BodyOf(s.picks[master_edge][0])); };
    const auto yields = [&](const Seated& s) {
        return std::ranges::any_of(seated, [&](const Seated& other) {
            return other.counts && AreMirrored(other.picks, s.picks) && IsLess(volume(other), volume(s));
        });
    };
    Found found;
    for (const bool last : {false, true})
        for (const Seated& s : seated)
            for (Picks& own : s.counts&& yields(s) == last ? one_for_each_sheet(scene, s.picks) : Found{})
                if (classify(scene, own, s.footing, s.touching, wanted)) found.push_back(std::move(own));
    return found;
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
        std::ranges::for_each(lines_of(PartAtWork()), take);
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
            const EdgeGroup group{
                search, edges, contacts.FacesUnder(edges), {}, search.marks.NeedsMarkedEdges(BodyOf(edges[0]))};
            const Footing footing = FootingAtOneEdge(group);
            for (const Pieces& chain : SortEdgesIntoChains(search.scene, footing.masters, false))
                found.push_back(standing(Type::Fillet, chain, footing.faces, group.targets));
        }
    }
    return found;
}
} // namespace KYR::Weld::Joints
