// Tells what is due in the corners between two plates. Each run is judged once, by what it is itself and by what all of
// them tell together, such as which plate stands: narrow ends stay free, holes and the insides of tubes are not welded,
// and below a plate that hangs over the border of another one nobody welds unasked.
#include "host/jam/identifier.h"
#include "host/math/angle.h"
#include "host/math/groups.h"
#include "host/math/unit.h"
#include "weld/base/geometry/loose.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/joint/grooved_side.h"
#include "weld/kinds/needed/stands.h"
#include "weld/kinds/needed/touch.h"
#include <algorithm>
#include <fmt/format.h>
#include <ranges>

namespace KYR::Weld::Needed {
namespace {
constexpr double least_fold = 50; // between plates with a fillet inside: else that has hardly a throat

class Pair {
  public:
    Pair(PlatePair& pair, Touch& t)
        : m_pair(pair), m_touch(t), m_plates(t.plates), m_fit(t.search.fit), m_runs(t.corners),
          m_stands(m_plates, m_fit) {}
    void tell_corners() {
        for (Run& r : m_runs)
            if (r.slit > 0) r.aside = Verdict{{}, "a slit lies below it", r.slit, m_fit.most_play()};
        find_ends();
        const int standing = m_touch.standing = find_standing();
        if (standing < 0 && !m_lies[0] && !m_lies[1]) find_bevels();
        if (m_pair.meeting == Meeting::Bevelled) // a fillet fits on the other side of plates that fold, and not between
            std::erase_if(m_runs, [](const Run& r) { return !r.aside && dot(r.way[0], r.way[1]) > -mostly; });
        m_touch.has_outside = standing >= 0 && (m_hasOutside[0] || m_hasOutside[1]);
        for (Run& r : m_runs) r.verdict = judge(r);
        if (std::ranges::any_of(m_runs, &Run::weld)) LeaveGaps(groups(), m_runs, m_fit.leg);
        leave_short_ones();
        m_pair.corners = each(groups(), [&](const Runs& group) { return CornerOf(group, m_fit); });
        std::erase_if(m_pair.corners, [&](const Corner& c) { // it ends within the first step
            return c.due == Due::Line && !is_missed(c.place.length, m_fit.leg, Bare::between_welds);
        });
        std::ranges::stable_sort(m_pair.corners, {}, [](const Corner& c) { return std::ranges::min(c.side); });
        m_pair.type = type_of(standing);
        if (standing >= 0) m_pair.plate = m_plates[standing]->tag, m_pair.other = m_plates[1 - standing]->tag;
    }
    void leave_bevels() {
        std::erase_if(m_pair.corners, [&](Corner& c) {
            Corner groove{.side = c.ground, .ground = {}, .wall = HUGE_VAL};
            for (Run& r : m_runs) {
                const int own = r.standing;
                if (own < 0 || !is_acute(r) || r.verdict.due != Due::Fillet ||
                    !std::ranges::count(c.side, r.side[own]->tag))
                    continue;
                const Side* side = side_beyond(r, own);
                const FaceHit near = *side->finder.nearest(r.root);
                const Point3 above = near.point + r.normal[1 - own] * m_fit.play();
                const double deep = dot(near.point - r.root, near.normal),
                             thick = m_plates[own]->metal_behind(above, near.normal);
                if (std::ranges::count(c.side, side->tag) || std::ranges::count(groove.ground, side->tag) ||
                    std::abs(dot(near.normal, r.normal[1 - own])) > hardly)
                    continue;
                if (near.distance < chamfered_edge * m_fit.leg)
                    c.side.push_back(side->tag);
                else if (deep > thick / 3 && deep < thick + m_fit.play())
                    groove.ground.push_back(side->tag), groove.wall = std::min(groove.wall, deep),
                                                        r.verdict = {{}, "a groove weld fills the bevel there"};
            }
            if (!groove.ground.empty()) m_pair.bevels.push_back(groove);
            return !groove.ground.empty();
        });
    }

  private:
    static bool is_on_flat(const Spot& s) { return s.side[1 - s.standing]->is_flat; }

    // ---- what all runs tell together ------------------------------------------------------------------------------

    void find_ends() { // of plates, which stay free
        for (Run& r : m_runs) {
            if (r.aside) continue;
            double end = 0;
            if (r.standing < 0)
                end = std::max(end_crossed(r, 0), end_crossed(r, 1));
            else if (const Foot& foot = m_stands.of(r);
                     foot.is_of_plate && is_at_most(foot.thickness, slim * m_fit.leg) &&
                     !r.side[1 - r.standing]->leads_into_flat() && // nor is there one at a folded lip
                     std::abs(dot(r.normal[r.standing], foot.diagonal)) > hardly * length(foot.diagonal))
                end = end_crossed(r, r.standing);
            r.is_end = end > 0;
            if (r.is_end) r.aside = Verdict{{}, "the narrow end of a plate stays free", end, slim * m_fit.leg};
        }
    }
    // How thick the plate is where the corner runs across one of its narrow ends: behind that there is much more of it
    // than along the corner. 0: it runs across none. The round wall of a mouse hole is an end, too.
    double end_crossed(const Spot& s, int plate) const {
        const Side& side = *s.side[plate];
        if (!side.is_flat && !side.is_hollow()) return 0;
        const double close = m_fit.leg / 20; // also within thin walls
        const Point3 on = side.nearest(s.root)->point;
        double thick = HUGE_VAL, deep = 0;
        for (int up = 4; up > 0 && thick == HUGE_VAL; up -= 3) { // it may be no higher
            const Point3 inside = side.nearest(on + s.way[plate] * (up * close))->point - s.normal[plate] * close;
            const auto way = [&](const Vector3& along) { return m_plates[plate]->way_to_surface(inside, along); };
            thick = way(s.along) + way(-s.along), deep = way(-s.way[1 - plate]);
        }
        if (!is_at_most(4 * side.breadth(), thick)) thick = std::min(thick, side.breadth()); // it may lean
        const bool is_end =
            Rectangle{deep, thick}.is_of_plate() && (!side.is_hollow() || is_at_most(thick, side.breadth()));
        return is_end && is_at_most(thick, slim * m_fit.leg) ? thick : 0;
    }
    // Between modelled bevels the sides of plates in line go on from each other beyond the corner, along all of it. So
    // do those of plates that fold, as at a ridge, where their ends leave a slit. The rims of a hood lie across its
    // ends.
    void find_bevels() {
        std::vector<Run> seams;
        for (const Run& r : m_runs)
            if (!r.is_welded && (r.standing < 0 || is_acute(r))) // below a single bevel one goes on
                if (const Run seam = led_up(r); seam.side[0] != r.side[0] && seam.side[1] != r.side[1] &&
                                                dot(seam.normal[0], seam.normal[1]) > mostly && is_in_reach(seam, true))
                    seams.push_back(seam);
        if (!seams.empty()) m_touch.seams = std::move(seams), m_pair.meeting = Meeting::Bevelled;
    }
    // Between the sides beyond the bevels of the plates, or above a step, where a groove is laid.
    Run led_up(Run r) const {
        const std::array to{side_beyond(r, 0), side_beyond(r, 1)};
        const auto lead_up = [&](Spot& s) {
            for (const int k : both)
                if (to[k] != s.side[k]) {
                    const Vector3 into = -s.normal[k];
                    s.side[k] = s.toe[k] = to[k], s.normal[k] = to[k]->nearest(s.root)->normal;
                    s.way[k] = square_to(s.normal[k], into);
                }
            const Vector3 out = unit(s.normal[0] + s.normal[1]);
            const auto deep = [&](int k) { return dot(s.side[k]->nearest(s.root)->point - s.root, out); };
            s.mouth = s.root + out * (std::max(deep(0), deep(1)) + m_fit.leg / 20) - s.at; // clear of round sides
        };
        lead_up(r);
        std::ranges::for_each(r.places, lead_up);
        return r;
    }
    // The highest above the corner that looks the way in which that opens, or else the one in it.
    const Side* side_beyond(const Spot& s, int plate) const {
        const Vector3 up = unit(s.way[0] + s.way[1]);
        const Side* highest = s.side[plate];
        double above = 0;
        for (const Side& f : m_plates[plate]->sides)
            if (f.hangs_on(*s.side[plate]) && !f.is_end())
                if (const FaceHit near = *f.finder.nearest(s.root); dot(near.normal, up) > mostly) {
                    const Vector3 way = near.point - s.root;
                    if (std::abs(dot(near.normal, s.along)) < 0.01 && std::abs(dot(way, s.along)) < m_fit.play() &&
                        dot(way, up) > above)
                        highest = &f, above = dot(way, up);
                }
        return highest;
    }

    int find_standing() {               // the plate of which more rests on the other, if it is no scrap
        std::array<bool, 2> has_flat{}; // the roundings beside a flat face tell nothing
        for (const Run& r : m_runs)
            if (!r.aside && r.standing >= 0) has_flat[r.standing] |= is_on_flat(r);
        std::array<double, 2> length{};
        std::map<std::array<const Side*, 2>, double> high; // at a corner of a tube its next wall rises, too
        for (const Run& r : m_runs) {
            const int own = r.standing;
            if (r.aside || own < 0 || (has_flat[own] && !is_on_flat(r))) continue;
            const Foot& foot = m_stands.of(r);
            m_lies[own] |= foot.lies();
            if (!foot.rests() || foot.is_at_small_hole()) continue;
            m_rests[own] = true;
            m_hasOutside[own] |= !foot.is_hole();
            if (m_touch.is_butted && rises_high(r)) high[r.side] += r.length;
            length[own] += r.length;
        }
        const bool are_in_line = m_touch.is_butted && std::ranges::none_of(high, [&](const auto& side) {
                                     return is_missed(side.second, m_fit.leg, Bare::at_end);
                                 });
        if (!are_in_line) {
            if (!is_missed(std::ranges::max(length), m_fit.leg, Bare::at_end)) return -1;
            const Contacts::Standing standing = m_touch.contacts.AskStanding(m_plates);
            const int plate = standing.plate < 0 ? length[1] > length[0] : standing.plate;
            if (standing.is_upright) m_upright = plate;
            return plate;
        }
        m_lies = {};
        for (Run& r : m_runs) {
            if (r.standing < 0 || !r.side[1 - r.standing]->is_end() || is_acute(r)) continue;
            if (const Run seam = led_up(r); seam.side != r.side) m_touch.seams.push_back(seam);
            r.aside = Verdict{{}, "it is a step between plates in line"};
        }
        return -1;
    }
    static bool is_acute(const Spot& s) { return dot(s.normal[0], s.normal[1]) < -hardly; }
    // The end of the other plate goes on beyond the one that butts it, by much more than that is thick, whatever a
    // groove has taken off: no step, but a wall.
    bool rises_high(const Spot& s) const {
        const Vector3& out = s.normal[s.standing];
        constexpr double below = 1e-4; // the triangles of a tube
        double thickness = 0;
        for (const double legs : {1, 4, 16}) {
            const double way = m_plates[s.standing]->way_to_surface(
                s.root + s.way[s.standing] * (legs * m_fit.leg) - out * below, -out);
            if (way < HUGE_VAL) thickness = std::max(thickness, way);
        }
        const double high = is_on_flat(s) ? 1.5 * thickness : m_fit.leg; // round a hub nobody sees a step
        return m_plates[1 - s.standing]->is_near(s.root + s.way[1 - s.standing] * high, m_fit.play());
    }
    FILLWELD_joint type_of(int standing) {
        const bool is_lap =
            standing < 0 ? std::ranges::count(m_pair.corners, Due::Lap, &Corner::due) > 0 : m_upright < 0;
        return is_lap                                   ? FILLWELD_joint::lap
               : standing < 0 || has_one_side(standing) ? FILLWELD_joint::corner
                                                        : FILLWELD_joint::tee;
    }
    bool has_one_side(int plate) { // the other one ends behind it, or little later
        const int other = 1 - plate;
        double all = 0, ending = 0;
        for (const Run& r : m_runs) {
            if (r.aside || r.standing != plate) continue;
            const Foot& foot = m_stands.of(r);
            if (!foot.rests() || !foot.is_of_plate) continue;
            for (const Spot& s : r.places) {
                const double thick = foot.thickness / length(cross(s.way[other], s.way[plate]));
                const Point3 behind = s.root - s.way[other] * (1.25 * thick) + s.normal[other] * thick;
                all += s.length;
                if (m_plates[other]->way_to_surface(behind, -s.normal[other]) > 2 * thick) ending += s.length;
            }
        }
        return ending > all / 3;
    }

    // ---- holes and hollows ----------------------------------------------------------------------------------------

    bool is_in_reach(const Run& r, bool before_others) {
        return m_touch.search.is_in_reach(m_plates, r, before_others);
    }
    // Over a low wall a torch gets down to the far side without standing steeply.
    bool is_deep(const Spot& s, int plate, const Rectangle& hole) const {
        const Vector3& up = plate == s.standing ? s.normal[1 - plate] : s.way[plate]; // its wall may lean
        return m_plates[plate]->way_to_surface(s.at + up * (0.4 * hole.length), square_to(up, s.normal[plate])) <
               HUGE_VAL;
    }
    // Nobody fills a washer above the hole for its bolt.
    bool has_bottom(const Spot& s) const {
        const Vector3& into = s.normal[s.standing];
        const double width = m_plates[s.standing]->way_to_surface(s.at, into);
        return m_plates[1 - s.standing]->way_to_surface(s.at + into * (width / 2), -s.way[s.standing]) < HUGE_VAL;
    }

    // ---- what is due in one ---------------------------------------------------------------------------------------

    // As the wall of a shell does round a neck: the corner lies on all sides of its axis.
    bool runs_round_ground(const Run& r) const {
        const auto axis = r.side[1 - r.standing]->axis();
        Vector3 aside{};
        for (const Spot& s : r.places)
            if (axis) aside = aside + square_to(axis->direction, s.root - axis->point) * s.length;
        return axis && length(aside) < r.length / 2;
    }
    Verdict judge(const Run& r) {
        const Verdict open = judge_place(r);
        return r.aside && open.due ? unasked(*open.due, *r.aside) : open;
    }
    static Verdict unasked(Due due, Verdict why) { // where a weld has room, a line tells how to get it
        if (due != Due::Hollow && due != Due::Hole) why.due = Due::Line;
        return why;
    }
    Verdict judge_place(const Run& r) {
        if (r.is_welded) return {{}, "a weld lies there"};
        const bool rests = r.standing >= 0 && m_rests[r.standing];
        for (const int k : both) {
            const Rectangle hole = HoleIn(*m_plates[k], r, k);
            const double width = hole.thickness;
            const bool is_narrow = is_at_most(width, for_a_screw), is_below = k == 1 - r.standing;
            if (!is_at_most(width, for_a_welder) || (is_below && rests && (!is_narrow || r.side[k]->is_flat)))
                continue; // what ends in a wide hole is welded from there
            if (is_narrow && r.standing >= 0 &&
                (is_below ? !r.side[k]->is_flat : m_stands.of(r).is_at_small_hole() && has_bottom(r)))
                return {Due::Hole, "it lies in a hole for a bolt or a plug", width, for_a_screw};
            if (is_narrow || is_deep(r, k, hole) || !is_in_reach(r, false))
                return {{}, "it lies in a tube", width, for_a_welder};
            return {Due::Line, "it lies within a ring", width, for_a_welder};
        }
        if (r.standing >= 0 && !is_on_flat(r) && !m_hasOutside[r.standing] && m_stands.of(r).is_hole() &&
            !runs_round_ground(r))
            return {{}, "it lies within a branch that others hold outside"};
        if (r.standing < 0 && VEC3_angle_with_sense(r.normal[0], r.normal[1]) < least_fold)
            return {{}, "so flat a corner takes a groove from outside"};
        // What stands or ends there is put on before others.
        const bool is_first = !r.is_in_slit && (rests || r.standing < 0);
        if (!is_in_reach(r, is_first))
            return r.standing < 0 && r.side[0]->is_end() && r.side[1]->is_end()
                       ? Verdict{{}, "it lies between two ends"} // as of rails below a post
                       : Verdict{Due::Hollow, "no torch gets there"};
        if (r.is_in_slit) return {{}, "a slit beside a further plate has no room"};
        if (r.standing < 0) {
            if (r.is_between_flats() && r.side[0]->is_end() == r.side[1]->is_end())
                return {Due::Fillet, "both plates end there"};
            return {Due::Line, "a narrow side of a plate ends there"};
        }
        if (rests && r.to_groove < m_fit.leg && !m_stands.of(r).is_of_plate)
            return {Due::Land, "it lies behind the land of a groove weld", r.to_groove, m_fit.leg};
        if (rests) return by_foot(r, Due::Fillet, "a plate stands there");
        if (m_upright == 1 - r.standing || !lies_on(r))
            return by_foot(r, Due::Line, "a plate hangs over what stands on it");
        if (r.reach < 0.9 * m_fit.leg) return {Due::Line, "a plate ends within the leg", r.reach, m_fit.leg};
        return by_foot(r, Due::Lap, "a plate lies there");
    }
    Verdict by_foot(const Run& r, std::optional<Due> due, const char* rule) { // how much of it rests, and has to
        const Foot& foot = m_stands.of(r);
        return {due, rule, *foot.covered, foot.least()};
    }
    bool lies_on(const Spot& s) { // beside a flat face its roundings tell nothing
        return m_stands.of(s).lies() || (!is_on_flat(s) && m_lies[s.standing]);
    }
    // ---- corners --------------------------------------------------------------------------------------------------

    std::vector<Runs> groups() { // of which each gets one weld, or one line
        Runs due;
        for (Run& r : m_runs)
            if (r.verdict.due) due.push_back(&r);
        for (Run* r : due) {
            const auto known = std::ranges::find_if(due, [&](const Run* k) {
                return !k->beside[0].empty() && k->side == r->side && k->standing == r->standing;
            });
            r->beside = known == due.end() ? m_stands.faces_round(*r) : (*known)->beside;
            for (const int k : both)
                std::erase_if(r->beside[k], [&](const Side* f) { return lies_in_hollow(*r, k, f); });
        }
        return connected_groups(due, [&](const Run* a, const Run* b) { return are_one(*a, *b); });
    }
    // No torch gets to its own corner, as in the pocket behind a flange.
    bool lies_in_hollow(const Run& r, int plate, const Side* side) const {
        const auto is_due = [&](std::optional<Due> due) {
            return std::ranges::any_of(m_runs,
                                       [&](const Run& o) { return o.side[plate] == side && o.verdict.due == due; });
        };
        return is_due(Due::Hollow) && !is_due(r.verdict.due);
    }
    // They take one weld, or one for each side where none goes round. Not both sides of an edge that a plate rests on,
    // also where these are divided, nor the corners of a tab behind the mouth of its slot, which go on from none of its
    // sheet.
    bool are_one(const Run& a, const Run& b) const {
        const auto is_turned = [&](int i) { return dot(a.normal[i], b.normal[i]) <= alike; };
        const auto is_folded = [&](int i) { return is_turned(i) && a.side[i]->is_flat && b.side[i]->is_flat; };
        const auto share_root = [&] {
            return std::ranges::any_of(
                b.places, [&](const Spot& s) { return length(cross(a.root - s.root, s.along)) < touching; });
        };
        return a.verdict.due == b.verdict.due && a.standing == b.standing &&
               (a.side == b.side || std::ranges::none_of(both, is_turned) ||
                (a.standing >= 0 && !std::ranges::all_of(both, is_folded) && !share_root())) &&
               std::ranges::all_of(both, [&](int i) {
                   return a.side[i]->hangs_on(*b.side[i]) ||
                          std::ranges::find_first_of(a.beside[i], b.beside[i]) != a.beside[i].end();
               });
    }
    // Of the welds in the same corner: those along it, or short pieces of others that cross its ends.
    Runs welds_beside(const Runs& piece, bool along) {
        Runs beside;
        for (Run& w : m_runs)
            if (w.is_welded && is_at_most(w.length, 1.5 * m_fit.leg) != along &&
                std::ranges::any_of(piece, [&](const Run* r) { return r->side == w.side && go_on(*r, w); }))
                beside.push_back(&w);
        return beside;
    }
    static double open_length(const Runs& piece) { // a plate may end within the last step
        return std::min(length_of(piece), true_length(piece));
    }
    // Nobody lays a scrap of a weld unasked. What crosses its ends fills as much of it.
    bool is_scrap(const Runs& piece) {
        return !is_missed(open_length(piece) + length_of(welds_beside(piece, false)), m_fit.leg, Bare::at_end);
    }
    bool crosses_end(const Run* r) { // of the plate that stands there, or of the one below
        return r->is_end || (r->standing >= 0 && end_crossed(*r, 1 - r->standing) > 0);
    }
    // How much of it lies bare, and where.
    std::pair<double, Bare> bare_in(const Runs& piece) {
        Runs across;
        std::ranges::copy_if(piece, std::back_inserter(across), [&](const Run* r) { return crosses_end(r); });
        if (welds_beside(piece, true).size() > 1 &&
            std::ranges::count(piece, piece[0]->side, &Run::side) == std::ssize(piece))
            return {open_length(piece), Bare::between_welds};
        const auto is_rest = [&](Run* r) { // of a corner, behind its weld
            return std::ranges::count(across, r) || (!welds_beside({r}, true).empty() && is_scrap({r}));
        };
        if (!std::ranges::all_of(piece, is_rest)) return {open_length(piece), Bare::at_end};
        double widest = 0;
        for (const Runs& end : pieces_of(across)) widest = std::max(widest, width_of(end));
        return {widest, Bare::across};
    }
    // Up a step, or over the edge of a gusset, nothing is welded, unless that is all that holds the plate.
    void leave_short_ones() {
        const bool is_held = std::ranges::any_of(m_runs, [&](const Run& r) {
            return r.is_welded || (r.verdict.due && r.verdict.due != Due::Line && !crosses_end(&r));
        });
        for (const Runs& group : groups()) {
            const bool lies_across =
                is_held && std::ranges::all_of(group, [&](const Run* r) { return crosses_end(r); });
            for (const Runs& piece : pieces_of(group))
                if (lies_across || is_scrap(piece))
                    for (Run* r : piece)
                        r->verdict = unasked(*r->verdict.due,
                                             {{}, lies_across ? "it only crosses the end of a plate" : "it is short"});
        }
        Runs lines;
        for (Run& r : m_runs)
            if (r.verdict.due == Due::Line) lines.push_back(&r);
        // Round a post with many corners what nobody misses may be much of the joint, but not beside a line in which
        // plates only touch.
        double rest = 0, whole = total(m_runs, [](const Run&r) { return r.is_welded || r.verdict.due ? r.length : 0; });
        std::vector<std::pair<Runs, Verdict>> left;
        for (const Runs& piece : pieces_of(lines))
            if (const auto [length, where] = bare_in(piece); !is_missed(length, m_fit.leg, where)) {
                left.push_back({piece, {{}, "nobody misses a weld there", length, most_bare(m_fit.leg, where)}});
                if (std::ranges::none_of(piece, [&](const Run* r) { return crosses_end(r); }))
                    rest += open_length(piece);
            }
        for (const auto& [piece, verdict] : left)
            for (Run* r : piece)
                if (rest < whole / 5 || !m_touch.contacts.Rest() || crosses_end(r)) r->verdict = verdict;
    }

    PlatePair& m_pair;
    Touch& m_touch;
    const Plates& m_plates;
    const Fit& m_fit;
    std::vector<Run>& m_runs;
    Stands m_stands;
    std::array<bool, 2> m_rests{}, m_lies{}; // on the other
    int m_upright = -1;                      // the plate that stands on its end, if one does
    std::array<bool, 2> m_hasOutside{};      // and not only corners within the holes of its foot
};
} // namespace

void TellCorners(PlatePair& pair, Touch& t) { Pair(pair, t).tell_corners(); }
void LeaveBevelsToGrooves(PlatePair& pair, Touch& t) { Pair(pair, t).leave_bevels(); }
std::vector<std::string> RulesOf(const Touch& t) {
    std::vector<std::string> all;
    if (MACH__checking_level < 2) return all;
    for (const std::vector<Run>* runs : {&t.corners, &t.seams, &t.flares})
        for (const Run& r : *runs) {
            const Verdict& v = r.verdict;
            if (!*v.rule) continue; // nobody asked
            const Point3 at = r.at * (1 / t.search.to_kernel);
            all.push_back(fmt::format("{} and {} at {:.5g},{:.5g},{:.5g}, {:.4g} long: {}",
                                      JAM::ask_identifier(t.plates[0]->tag), JAM::ask_identifier(t.plates[1]->tag),
                                      at.x, at.y, at.z, r.length / t.search.to_kernel, v.rule));
            if (v.limit > 0)
                all.back() += fmt::format(" ({:.4g}; the limit is {:.4g})", v.value / t.search.to_kernel,
                                          v.limit / t.search.to_kernel);
        }
    return all;
}
} // namespace KYR::Weld::Needed
