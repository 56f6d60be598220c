// Picked curves as loops.
#include "host/builder/sc_section.h"
#include "host/feature/bref.h"
#include "host/geometry/make_curve.h"
#include "host/om/refs.h"
#include "host/om/update.h"
#include "host/part/xform.h"
#include <algorithm>

using namespace KYR;

// Turns the picks of a section into loops. AskLoops evaluates the rules anew on each call,
// measures the ends of each curve, chains them within the chaining tolerance and gives every chain
// its sense; the other questions build on its answer. Only the rules, the tolerances and the list
// of reversed seeds are kept, so loops and their indices hold for one evaluation. ReverseLoop and
// SplitByLoop change that kept state and leave the loops to be worked out again.
OM_REGISTER(KYR::SC_section, 0, 0, "host", 1)

const CurveEvaluator& SC_loop::AskCourse() const {
    // A loop without a course is how a point is told from a curve.
    if (!m_course) ERROR_raise(Fault::wrong_argument, "A point has no course");
    return *m_course;
}
Point3 SC_loop::AskPoint() const {
    const Point3 p = ES_ask_coordinates_of_point(m_picked.at(0).entity);
    // Without a transform the point lies in the section's own part and its coordinates are used as
    // they are.
    return m_picked[0].xform ? apply(XFORM_ask_xform(m_picked[0].xform), p) : p;
}
SC_loop::Directions SC_loop::AskStartAndEndDirections() const {
    const CurveEnds e = AskCourse().ends();
    return {e.start_direction, e.end_direction};
}

// ---- loops ------------------------------------------------------------------------------------------------------

// Sense of the kernel edge against the one that an edge keeps when its body is rebuilt.
static bool is_turned(tag_t t) { return OM::find_as<EREF>(t) && !EREF_runs_forward(t); }
static PlacedCurve placed(const SC_entity& e, bool reversed) { return {e.entity, reversed, XFORM_ask_xform(e.xform)}; }

SC_loops SC_section::AskLoops() const {
    const std::vector<SC_picked> picked = evaluate();
    std::vector<std::pair<std::size_t, SC_loop>> loops; // with the place of what was picked first
    std::vector<std::size_t> curves;
    std::vector<std::array<Point3, 2>> ends;
    for (std::size_t i = 0; i < picked.size(); ++i) {
        // Points become loops at once, and curves and edges are gathered for chaining. Anything
        // else, such as a face, is passed over.
        const int kind = es0017(picked[i].entity);
        if (kind == 0) {
            SC_loop& l = loops.emplace_back(i, SC_loop()).second;
            l.m_picked = {picked[i]};
            l.m_curves = {{ask_displayed(picked[i]), false}};
        } else if (kind == 1 || kind == 5) {
            const PlacedCurve c = placed(picked[i], false);
            // Measured unreversed and in the space of the section's part, so that curves of
            // different components can be compared.
            const CurveEnds e = CurveEvaluator({&c, 1}, ask_part()).ends();
            curves.push_back(i);
            ends.push_back({e.start, e.end});
        }
    }
    for (ChainOrder& chain : order_chains(ends, m_chainingTolerance)) {
        // Links count within `curves`, not within `picked`. With a point, a line, a face and an
        // arc picked, `curves` is {1, 3}, and link 1 means picked[3].
        const int first = std::ranges::min(chain, {}, &ChainLink::index).index;
        const SC_picked& p = picked[curves[first]];
        // A link that runs forward starts at its end 0, a reversed one at its end 1; for the last
        // link it is the other way round.
        const Point3 start = ends[chain.front().index][chain.front().reversed],
                     end = ends[chain.back().index][!chain.back().reversed];

        SC_loop& l = loops.emplace_back(curves[first], SC_loop()).second;
        l.m_closed = distance(start, end) <= m_chainingTolerance;
        // The curve picked first sets the sense: it runs reversed when exactly one of the two
        // holds, noted as reversed or turned in the kernel. If both hold they cancel out. This has
        // to come before the course is built, which reads the links.
        turn_to(chain, OM::refer_to(m_against, p.seed) != is_turned(p.entity), l.m_closed);
        std::vector<PlacedCurve> course;
        for (const ChainLink& link : chain) {
            const SC_picked& c = picked[curves[link.index]];
            // Picks and curves are filled in step, since ReverseLoop reads both at the same place.
            l.m_picked.push_back(c);
            l.m_curves.push_back({ask_displayed(c), link.reversed});
            course.push_back(placed(c, link.reversed));
        }
        l.m_course.emplace(course, ask_part());
    }
    // Points were added before all chains; sorting by the first pick brings back the order of
    // picking.
    std::ranges::sort(loops, {}, [](const auto& l) { return l.first; });

    SC_loops out;
    for (auto& [i, l] : loops) {
        // The copy into open or closed must come before the move, which empties the loop.
        if (!l.IsPoint()) (l.IsClosed() ? out.closed : out.open).push_back(l);
        out.all.push_back(std::move(l));
    }
    return out;
}
std::vector<SC_loop::Curve> SC_section::AskOutputCurves() const {
    std::vector<SC_loop::Curve> out;
    for (const SC_loop& l : AskLoops().all) out.insert(out.end(), l.m_curves.begin(), l.m_curves.end());
    return out;
}

// Noted for each curve, so that the loop keeps its sense when another curve becomes its first one, or when it falls
// apart.
void SC_section::ReverseLoop(std::size_t i) {
    const std::vector<SC_loop> loops = AskLoops().all;
    const SC_loop& l = at(loops, i);
    if (l.IsPoint()) return;
    log();
    for (std::size_t k = 0; k < l.m_curves.size(); ++k) {
        const SC_picked& p = l.m_picked[k];
        std::erase_if(m_against, [&](const auto& r) { return r.tag == p.seed; });
        // Noted so that AskLoops finds the opposite next time. A curve that runs forward and is
        // not turned gets a note, and then true != false gives reversed. Reversing again finds it
        // reversed, only drops the note, and it runs forward as at first.
        if (l.m_curves[k].reversed == is_turned(p.entity)) m_against.push_back(OM::Ref<OM::Object>::of(p.seed));
    }
    UPDATE_log_object_to_update(ask_tag());
    notify();
}

// ---- one section for each loop ----------------------------------------------------------------------------------

// A rule that gives only what the loop has of it.
static SC_rule narrowed(const SC_rule& rule, const std::vector<SC_picked>& loop, const std::vector<SC_picked>& all) {
    SC_rule out{rule.type, {}, rule.negated, rule.xform};
    OM::Set seeds;
    for (const SC_picked& p : loop) {
        // The piece came by another rule, or from another component.
        if (p.xform != rule.xform || std::ranges::find(rule.seeds, p.seed) == rule.seeds.end()) continue;
        bool shared = false; // another loop has a piece of the same edge, or a curve of the same feature
        for (const SC_picked& other : all) {
            // Only pieces of the same seed that lie outside this loop matter.
            if (other.seed != p.seed || other.xform != p.xform || std::ranges::find(loop, other) != loop.end())
                continue;
            shared = true;
            out.negated.push_back(other.entity);
        }
        // If an edge was cut into a and b and they lie in different loops, the loop of a gets the
        // seed a and negates b. If the loop has all of the edge, the edge itself stays the seed,
        // so that later pieces of it are followed too.
        seeds.insert(shared ? p.entity : p.seed);
    }
    out.seeds = {seeds.begin(), seeds.end()};
    return out;
}
std::vector<SC_section*> SC_section::SplitByLoop() {
    // Loops, picks and rules are taken before anything changes, because the first section of the
    // answer is this one and loses rules below.
    const std::vector<SC_loop> loops = AskLoops().all;
    const auto all = evaluate();
    const auto rules = AskRules();
    auto against = m_against; // pieces that now have a rule of their own run as the whole did
    std::vector<SC_section*> out{this};
    // Copied while this section still has all its rules. Without loops, or with one, no copy is
    // made.
    for (std::size_t i = 1; i < loops.size(); ++i) out.push_back(static_cast<SC_section*>(Copy()));
    for (std::size_t i = 0; i < loops.size(); ++i) {
        std::vector<SC_rule> kept;
        for (const SC_rule& r : rules)
            if (SC_rule n = narrowed(r, loops[i].m_picked, all); !n.seeds.empty()) kept.push_back(std::move(n));
        // AskLoops looks up the sense by seed. A piece that has become a seed itself would no
        // longer be found under the edge it came from, so it gets its own note.
        for (const SC_picked& p : loops[i].m_picked)
            if (OM::refer_to(m_against, p.seed) && p.entity != p.seed)
                against.push_back(OM::Ref<OM::Object>::of(p.entity));
        // Set before the rules, so that whoever is told by ReplaceRules already finds the right
        // sense.
        out[i]->set(out[i]->m_against, against);
        out[i]->ReplaceRules(kept);
    }
    return out;
}

// ---- making and asking ------------------------------------------------------------------------------------------

void SC_section::SetTolerances(double chaining, double distance, double angle) {
    set(m_chainingTolerance, chaining);
    m_distanceTolerance = distance;
    m_angleTolerance = angle;
}
SC_section* SC_sectionFactory::object(tag_t part) {
    const double distance = fine * PART_ask_bv_scale_factors(part).to_part;
    return object(part, 0.95 * distance, distance, TOLER_ask_angular_tol());
}
SC_section* SC_sectionFactory::object(tag_t part, double chaining, double distance, double angle) {
    auto* s = OM::create<SC_section>(part);
    s->SetTolerances(chaining, distance, angle);
    return s;
}

bool OCF_section_is_closed(const SC_section& s) {
    const SC_loops loops = s.AskLoops();
    // An empty section is not closed, and a point keeps a section from being closed: two closed
    // loops and a point give 2 against 3.
    return !loops.all.empty() && loops.closed.size() == loops.all.size();
}
Point3 OCF_section_curve_close_to_pt(const SC_section& s, const Point3& from) {
    std::optional<Point3> nearest;
    for (const SC_loop& l : s.AskLoops().all) {
        const Point3 p = l.IsPoint() ? l.AskPoint() : l.AskCourse().closest(from).point;
        // Of loops equally near, the first one wins.
        if (!nearest || distance(from, p) < distance(from, *nearest)) nearest = p;
    }
    if (!nearest) ERROR_raise(Fault::wrong_argument, "The section is empty");
    return *nearest;
}
