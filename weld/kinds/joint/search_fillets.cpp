// Finds the joints of plates that stand or lie on others: between bodies, from picked edges, and along marking lines.
#include "host/ui/messages.h"
#include "host/weld/ship.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/joint/search.h"
#include "weld/kinds/joint/walls.h"

namespace KYR::Weld::Joints {
namespace {
// The lists go in the order of Input, so that picks[master_edge], picks[placement_face] and
// picks[target_face] find them.
Picks standing(Type type, Pieces masters, Pieces placement, Pieces targets) {
    return {{std::move(masters), std::move(placement), std::move(targets)}, type};
}

// One joint runs round a solid bar, since bevels on all its sides would meet in the middle. Where it ends flush with
// its target it has a corner there.
bool goes_round_bar(Scene& scene, const Foot& foot, const Pieces& masters) {
    // An edge of the outline that overlaps a border of the target faces means that the bar ends
    // flush there, which rules out one joint all round. The masters must be the whole outline, in
    // whatever order: with one edge missing the answer is no.
    const Pieces borders = EdgesOf(foot.targets);
    return std::ranges::is_permutation(masters, OutlineOf(foot.faces)) && IsBar(scene, foot.faces) &&
           std::ranges::none_of(masters, [&](const Piece& edge) {
               return std::ranges::any_of(borders, [&](const Piece& b) { return OverlapOfEdges(scene, b, edge) > 0; });
           });
}

// Gives it its type. False: it is none of the wanted kind. Laps are sorted out later, when all are known.
bool classify(Scene& scene, Picks& picks, const Pieces& all_masters, bool mold_faces_touch, Type wanted) {
    // Plates whose mold faces touch can only give a lap, so a search for fillets or corners ends
    // before the costlier tests.
    if (mold_faces_touch && (wanted == Type::Fillet || wanted == Type::Corner)) return false;
    const auto corner = FindCorner(scene, picks, all_masters);
    // Refuses a corner when fillets are wanted, and the lack of one when corners are wanted. A
    // corner met in a search for laps gets past this line and is refused by the last one.
    if (wanted == (corner ? Type::Fillet : Type::Corner)) return false;
    // A corner goes before a lap: IsLapJoint is asked only where FindCorner found nothing.
    picks.type = corner ? Type::Corner : IsLapJoint(scene, picks, picks[target_face]) ? Type::Lap : Type::Fillet;
    if (corner) picks[master_edge] = *corner;
    // A lap passes even if a fillet was wanted, so the caller has to expect laps among its
    // fillets.
    return picks.type == Type::Lap || (wanted != Type::Lap && !mold_faces_touch);
}
} // namespace

// Takes the standing side of each contact, sorts its master edges into chains and makes one
// candidate of each chain. Bodies that are in line give none.
Found FindFilletJoints(Search& search, const BodyPair& bodies, Type wanted) {
    Scene& scene = search.scene;
    const auto& [butts, feet, in_line] = search.Between(bodies);
    Found found;
    if (in_line) return found;
    for (const std::array<Foot, 2>& touching : feet) {
        const Foot& foot = touching[StandingThere(touching)];
        const Pieces masters = MasterEdgesOf(search, foot);
        for (const Pieces& chain : SortEdgesIntoChains(scene, masters, goes_round_bar(scene, foot, masters))) {
            Picks picks = standing(Type::Fillet, chain, foot.faces, foot.targets);
            // Tested once for the chain, at the middle of its first edge. Within this loop the
            // name hides the pair of feet of the outer one.
            const bool touching = AreMoldFacesTouching(scene, search.marks, bodies.first, bodies.second,
                                                       scene.MidPoint(chain[0]), bodies.gap);
            // A contact that is already a butt joint stays one. This test comes first because
            // classify may replace the master edges by those of the corner, and the contact must
            // be compared as it was found.
            if (std::ranges::none_of(butts, [&](const Picks& butt) { return AreOneContact(picks, butt); }) &&
                classify(scene, picks, masters, touching, wanted))
                found.push_back(std::move(picks));
        }
    }
    return found;
}

// Here the user has chosen the type, so nothing is classified. Faces under a chain are grouped by
// body: a chain that lies on two bodies gives two joints with the same master edges and placement
// faces.
Found FindFilletJoints(Search& search, const Picks& picked, double gap, bool whole_chains) {
    Scene& scene = search.scene;
    Found found;
    const Pieces edges = those(picked[master_edge], [](const Piece& e) { return !FacesOf(e).empty(); });
    for (const Pieces& chain : SortEdgesIntoChains(scene, edges, whole_chains)) {
        const Pieces own = BodiesOf(chain);
        // A face of the chain's own bodies would count as lying under its edges, so it can't be a
        // target.
        const Pieces others = those(picked[target_face], [&](const Piece& f) { return !Has(own, BodyOf(f)); });
        Pieces targets, placement;
        for (const Piece& edge : chain) {
            const Pieces under = those(others, [&](const Piece& face) {
                return Guarded([&] { return EdgeLiesOnFace(scene, edge, face, gap + hair); });
            });
            AddOnce(targets, under);
            // The first face under the edge is enough to find its placement face. An edge with
            // nothing under it adds no faces but stays in the chain.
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
        // A part is asked for its lines once, even if it has none. The reference that is returned
        // stays good while other parts are added, since a map doesn't move its entries.
        const auto [known, fresh] = lines.try_emplace(part);
        if (fresh)
            for (const Ship::MarkingLine* line : Ship::AskMarkingLines(part))
                known->second.push_back({line->GetStanding()->AskEntities(), line->GetMarked()->AskEntities()});
        return known->second;
    };
    std::vector<std::array<Pieces, 2>> out;
    for (const tag_t t : picked) {
        const Piece body = PieceOf(t);
        // A line counts if the body has faces on either side of it. When both its bodies are
        // picked it turns up twice, hence the search for duplicates.
        const auto take = [&](const std::array<Pieces, 2>& line) {
            if ((Has(BodiesOf(line[0]), body) || Has(BodiesOf(line[1]), body)) && !std::ranges::count(out, line))
                out.push_back(line);
        };
        std::ranges::for_each(lines_of(PartAtWork()), take);
        if (!body.xform) continue;
        // A copy of the line, since its faces are changed below. The stored one must stay as it is
        // for another component of the same part.
        for (auto line : lines_of(PART_ask_part_of_object(body.entity))) {
            for (Pieces& faces : line) {
                // Faces that already have an xform go first, as the next line would overwrite it
                // with the body's.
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
        // The contacts of the two sets of faces give edges, their chains give feet, and the master
        // edges of a foot are chained again into joints. All come out as fillets, without a call
        // of classify.
        const Contacts contacts = FindClashPairs(search.scene, standing_faces, marked);
        for (const Pieces& edges : search.scene.Chains(contacts.Edges(), fine)) {
            const Foot foot = FootAlong(search, edges, contacts.FacesUnder(edges));
            for (const Pieces& chain : SortEdgesIntoChains(search.scene, MasterEdgesOf(search, foot), false))
                found.push_back(standing(Type::Fillet, chain, foot.faces, foot.targets));
        }
    }
    return found;
}
} // namespace KYR::Weld::Joints
