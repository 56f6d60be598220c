// Loops of faces with their fins, free boundaries of sheets, and regions: made when somebody asks.
#include "host/kernel/table.h"
#include <BRep_Tool.hxx>
#include <Geom_Surface.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <cmath>

using namespace KYR::Kernel;

namespace {
// Answers questions about loops, fins and regions, which are made when first asked for and then
// kept in the body's on-demand table, so that asking again gives the same entities. loops_of()
// turns the edges of each wire into Steps, closed_walks() joins these end to start, and
// ParameterWalk sorts the walks into outer, inner and winding ones. The questions about loops and
// fins read the records made there. Free borders of sheets use the same walks but are not kept,
// and regions come from the shells of a solid or from groups of faces that close.
struct Step { // along an edge, from one vertex to the other
    int edge;
    bool forward;
    int from, to;
};
using Walk = std::vector<Step>;

// An edge closed in itself has the same vertex at both ends, so its single step is already a
// closed walk.
Step step(const Pieces& p, int edge, bool forward) {
    const TopoDS_Edge& e = TopoDS::Edge(p.at(edge));
    const int first = p.find(TopExp::FirstVertex(e)), last = p.find(TopExp::LastVertex(e));
    return forward ? Step{edge, true, first, last} : Step{edge, false, last, first};
}

// Closed walks over all steps. Where several go on from a vertex, the next in the list does. A step that fits only the
// other way round is turned: sheets sewn from faces with opposite normals have such borders.
std::vector<Walk> closed_walks(std::vector<Step> rest) {
    std::vector<Walk> out;
    while (!rest.empty()) {
        Walk walk{rest.front()};
        rest.erase(rest.begin());
        // The search goes on from where the last step was taken, which keeps the order of the
        // wire, and starts over at the front if need be. With 1→2, 3→1, 2→3 the walk takes the
        // first, then the last, and then wraps round to 3→1.
        auto next = rest.begin();
        while (walk.back().to != walk.front().from) {
            const int at = walk.back().to;
            const auto goes_on = [&](const Step& s) { return s.from == at; };
            auto i = std::find_if(next, rest.end(), goes_on);
            if (i == rest.end()) i = std::find_if(rest.begin(), rest.end(), goes_on);
            if (i == rest.end()) {
                i = std::find_if(rest.begin(), rest.end(), [&](const Step& s) { return s.to == at; });
                // Nothing leads on from here in either direction; the walk is handed out open, as
                // far as it came.
                if (i == rest.end()) break;
                *i = {i->edge, !i->forward, i->to, i->from};
            }
            walk.push_back(*i);
            // Erasing makes the old iterators invalid, so `next` must be taken from what erase
            // returns.
            next = rest.erase(i);
        }
        out.push_back(std::move(walk));
    }
    return out;
}

// How a loop runs in the parameters of its surface: once round a closed surface, or round an area of its own.
class ParameterWalk {
  public:
    ParameterWalk(const Found& face, const Walk& walk) {
        const TopoDS_Face& f = TopoDS::Face(face.shape());
        // The walk is laid out from the origin wherever the loop really lies: only its shape and
        // its total shift matter.
        Point2 at{};
        for (const Step& s : walk) {
            // A seam edge has two curves in the parameters of the face, one for each side, and the
            // orientation picks between them.
            const TopoDS_Edge e =
                TopoDS::Edge(face.pieces().at(s.edge).Oriented(s.forward ? TopAbs_FORWARD : TopAbs_REVERSED));
            double low, high;
            const Handle(Geom2d_Curve) c = BRep_Tool::CurveOnSurface(e, f, low, high);
            if (c.IsNull()) continue;
            if (!s.forward) std::swap(low, high);
            gp_Pnt2d before = c->Value(low);
            for (int i = 1; i <= samples; ++i) { // relative steps: across the seam the curves jump by a period
                const gp_Pnt2d now = c->Value(low + (high - low) * i / samples);
                const Point2 to{at.x + now.X() - before.X(), at.y + now.Y() - before.Y()};
                // Adds the signed triangle between origin and step. A unit square walked to the
                // left gives 0, 0.5, 0.5 and 0 for its sides, in all 1.
                m_area += (at.x * to.y - at.y * to.x) / 2;
                at = to;
                before = now;
            }
        }
        double u0, u1, v0, v1;
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(f);
        surface->Bounds(u0, u1, v0, v1);
        // A loop with an area of its own comes back to a shift near 0, while one round a cylinder
        // ends near 2π or -2π, beyond half the range. For the latter the area means nothing, so
        // type() looks at m_winds first.
        m_winds = (surface->IsUClosed() && std::abs(at.x) > (u1 - u0) / 2) ||
                  (surface->IsVClosed() && std::abs(at.y) > (v1 - v0) / 2);
        // A reversed face hands out its wires reversed too, so its outer loop is walked to the
        // right; this turns the sign back.
        if (f.Orientation() == TopAbs_REVERSED) m_area = -m_area;
    }
    BV_LOOP_TYPE type() const {
        return m_winds ? BV_LOOP_TYPE::winding : m_area > 0 ? BV_LOOP_TYPE::outer : BV_LOOP_TYPE::inner;
    }

  private:
    static constexpr int samples = 12;
    double m_area = 0;
    bool m_winds = false;
};

bool has_pole(const TopoDS_Shape& face) {
    // A degenerated edge has a length in the parameters but is a single point in space, as at the
    // top of a cone or sphere.
    for (TopExp_Explorer x(face, TopAbs_EDGE); x.More(); x.Next())
        if (BRep_Tool::Degenerated(TopoDS::Edge(x.Current()))) return true;
    return false;
}

const BV_list& loops_of(const Found& face) {
    Table& t = Table::get();
    if (const auto known = t.on_demand(face.body).loops.find(face.place); known != t.on_demand(face.body).loops.end())
        return known->second;
    struct Made {
        BV_LOOP_TYPE type;
        Walk walk;
    };
    std::vector<Made> made;
    for (TopoDS_Iterator wire(face.shape()); wire.More(); wire.Next()) {
        std::vector<Step> steps;
        for (TopoDS_Iterator e(wire.Value()); e.More(); e.Next()) {
            const int edge = face.pieces().find(e.Value());
            if (!edge || face.pieces().is_hidden(edge)) continue;
            const TopAbs_Orientation o = e.Value().Orientation();
            steps.push_back(step(face.pieces(), edge, o != TopAbs_REVERSED));
            // Such an edge has the face on both sides, so it is walked there and back and gets two
            // fins. A lone line from 1 to 2 thus gives the closed walk 1→2, 2→1.
            if (o == TopAbs_INTERNAL || o == TopAbs_EXTERNAL) steps.push_back(step(face.pieces(), edge, false));
        }
        // The braces are evaluated from left to right, so the type is found before the walk is
        // moved away.
        for (Walk& w : closed_walks(std::move(steps))) made.push_back({ParameterWalk(face, w).type(), std::move(w)});
    }
    // A cap ends in a pole, so the one loop round it bounds a disc.
    const auto winds = [](const Made& m) { return m.type == BV_LOOP_TYPE::winding; };
    // A tube has two winding loops and keeps them as they are; only a single one together with a
    // pole is renamed.
    if (std::count_if(made.begin(), made.end(), winds) == 1 && has_pole(face.shape()))
        std::find_if(made.begin(), made.end(), winds)->type = BV_LOOP_TYPE::outer;
    // Outer loops come first in the list, and apart from that the order of the wires is kept.
    std::stable_partition(made.begin(), made.end(), [](const Made& m) { return m.type == BV_LOOP_TYPE::outer; });

    BV_list loops;
    for (const Made& m : made) {
        // Each fin names its loop, so the loop is entered first, without fins, and gets them once
        // they have their own numbers.
        const BV_ENTITY_t loop = t.add_on_demand(face.body, Loop{face.place, m.type, {}});
        BV_list fins;
        for (const Step& s : m.walk) fins.push_back(t.add_on_demand(face.body, Fin{loop, s.edge, s.forward}));
        std::get<Loop>(t.on_demand(face.body).parts.at(loop)).fins = std::move(fins);
        loops.push_back(loop);
    }
    return t.on_demand(face.body).loops[face.place] = std::move(loops);
}

template <class T> const T& on_demand(const char* function, BV_ENTITY_t e) {
    const OnDemandPart* part = Table::get().on_demand_part(e);
    // get_if gives null both for a null part and for one of another kind, so both cases are caught
    // below and told apart by whether the entity exists.
    const T* t = std::get_if<T>(part);
    if (!t) occ_raise(function, BV_ENTITY_is(e) ? BV_ERROR_wrong_class : BV_ERROR_dead_entity, {}, e);
    return *t;
}
} // namespace

BV_list BV_FACE_ask_loops(BV_ENTITY_t face) {
    return occ_call("BV_FACE_ask_loops", face,
                    [&] { return loops_of(find_of_class("BV_FACE_ask_loops", face, BV_CLASS::face)); });
}
BV_LOOP_TYPE BV_LOOP_ask_type(BV_ENTITY_t loop) { return on_demand<Loop>("BV_LOOP_ask_type", loop).type; }
BV_list BV_LOOP_ask_edges(BV_ENTITY_t loop) {
    const BV_ENTITY_t body = Table::get().body_on_demand(loop);
    BV_list out;
    // Fins hold the place of an edge in the body; `numbers` turns that into its entity. The edges
    // come in the order of the walk.
    for (const BV_ENTITY_t f : on_demand<Loop>("BV_LOOP_ask_edges", loop).fins)
        out.push_back(Table::get()
                          .state_of(body)
                          ->numbers[static_cast<std::size_t>(on_demand<Fin>("BV_LOOP_ask_edges", f).edge)]);
    return out;
}

BV_list BV_EDGE_ask_fins(BV_ENTITY_t edge) {
    const Found f = find_of_class("BV_EDGE_ask_fins", edge, BV_CLASS::edge);
    BV_list out;
    // Asking the neighbouring faces makes their loops if nobody has asked for them before.
    for (const BV_ENTITY_t face : BV_EDGE_ask_faces(edge))
        for (const BV_ENTITY_t loop : BV_FACE_ask_loops(face))
            for (const BV_ENTITY_t fin : on_demand<Loop>("BV_EDGE_ask_fins", loop).fins)
                if (on_demand<Fin>("BV_EDGE_ask_fins", fin).edge == f.place) out.push_back(fin);
    return out;
}
BV_ENTITY_t BV_EDGE_ask_first_fin(BV_ENTITY_t edge) { return first_of(BV_EDGE_ask_fins(edge)); }
BV_ENTITY_t BV_FIN_ask_loop(BV_ENTITY_t fin) { return on_demand<Fin>("BV_FIN_ask_loop", fin).loop; }
bool BV_FIN_is_positive(BV_ENTITY_t fin) { return on_demand<Fin>("BV_FIN_is_positive", fin).positive; }

std::vector<BV_list> BV_BODY_find_laminar_edges(BV_ENTITY_t body) {
    const Found f = find_of_class("BV_BODY_find_laminar_edges", body, BV_CLASS::body);
    std::vector<Step> steps;
    for (int e = f.pieces().edges().first; e <= f.pieces().edges().last; ++e)
        if (const auto& uses = f.pieces().uses_of(e); uses.size() == 1)
            steps.push_back(step(f.pieces(), e, uses[0].forward));
    std::vector<BV_list> out;
    for (const Walk& w : closed_walks(std::move(steps))) {
        out.emplace_back();
        for (const Step& s : w) out.back().push_back(f.number(s.edge));
    }
    return out;
}

// ---- regions ----------------------------------------------------------------------------------------------------

// Connected groups of faces that leave no edge open.
static int count_closed_shells(const Pieces& p) {
    // Places of faces start at 1, so entry 0 stays unused.
    std::vector<bool> seen(static_cast<std::size_t>(p.faces().last) + 1);
    int closed = 0;
    for (int start = 1; start <= p.faces().last; ++start) {
        if (seen[static_cast<std::size_t>(start)]) continue;
        bool open = false;
        std::vector<int> todo{start};
        seen[static_cast<std::size_t>(start)] = true;
        while (!todo.empty()) {
            const int face = todo.back();
            todo.pop_back();
            for (const Pieces::Use& mine : p.uses_of(face)) {
                // One edge with a single use leaves the whole group open. A closed box beside a
                // loose square makes two groups, of which only the box is counted.
                open |= p.uses_of(mine.edge).size() == 1;
                for (const Pieces::Use& other : p.uses_of(mine.edge))
                    if (!seen[static_cast<std::size_t>(other.face)]) {
                        // Marked when it is put on the list rather than when it is taken off, so
                        // that no face is listed twice.
                        seen[static_cast<std::size_t>(other.face)] = true;
                        todo.push_back(other.face);
                    }
            }
        }
        closed += !open;
    }
    return closed;
}

BV_list BV_BODY_ask_regions(BV_ENTITY_t body) {
    const Found f = find_of_class("BV_BODY_ask_regions", body, BV_CLASS::body);
    Table& t = Table::get();
    // An empty list can only mean that nobody has asked yet, since the region outside is always
    // entered.
    if (const BV_list known = t.on_demand(body).regions; !known.empty()) return known;
    BV_list regions{t.add_on_demand(body, Region{false})};
    if (BV_BODY_ask_type(body) == BV_BODY_TYPE::solid)
        for (TopExp_Explorer solid(f.shape(), TopAbs_SOLID); solid.More(); solid.Next()) {
            bool hollow = false; // each shell after the first encloses a void
            // The first shell encloses material. A solid with one cavity gives three regions in
            // all: outside (not solid), material (solid) and cavity (not solid).
            for (TopExp_Explorer shell(solid.Current(), TopAbs_SHELL); shell.More(); shell.Next(), hollow = true)
                regions.push_back(t.add_on_demand(body, Region{!hollow}));
        }
    else
        for (int i = count_closed_shells(f.pieces()); i > 0; --i)
            regions.push_back(t.add_on_demand(body, Region{false}));
    return t.on_demand(body).regions = regions;
}
bool BV_REGION_is_solid(BV_ENTITY_t region) { return on_demand<Region>("BV_REGION_is_solid", region).solid; }
