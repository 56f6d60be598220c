// Tells what is due in the corners along the edges of two plates: their narrow ends stay free, holes and the insides of
// tubes are not welded, and below a plate that hangs over the border of another one nobody welds unasked.
#include "weld/kinds/needed/open_corners.h"
#include "host/math/groups.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "weld/kinds/fillet/construction.h"
#include <algorithm>
#include <ranges>

namespace KYR::Weld::Needed {
namespace {
struct Stretch { // of a corner: the first face of either plate, with those beside it
    Due due;
    int standing;
    std::array<std::vector<int>, 2> faces;
    Spots spots;
};

class Pair {
  public:
    Pair(const Skin& a, const Skin& b, const Fit& fit, const IsEnd& is_end, Around& around)
        : m_plates{&a, &b}, m_fit(fit), m_isEnd(is_end), m_spots(SpotsBetween(a, b, fit, around.skins)),
          m_stands(a, b, fit), m_hollows(a, b, fit, m_spots, m_stands, around.torch) {}
    OpenCorners corners(const Butted& butted) {
        leave_if(&Spot::is_apart);
        leave_ends();
        OpenCorners found;
        found.standing = find_standing(butted);
        if (!butted.are_in_line && found.standing < 0 && !m_lies[0] && !m_lies[1]) found.bevelled = find_bevels();
        if (!found.bevelled.side.empty()) // a fillet fits on the other side of plates that fold, and not between them
            std::erase_if(m_spots, [](const Spot& s) { return dot(s.way[0], s.way[1]) > -0.7; });
        found.has_outside = found.standing >= 0 && (m_hasOutside[0] || m_hasOutside[1]);
        if (found.standing >= 0)
            found.type = !m_isUpright[found.standing]   ? FILLWELD_joint::lap
                         : has_one_side(found.standing) ? FILLWELD_joint::corner
                                                        : FILLWELD_joint::tee;
        // On both sides of an edge that a plate rests on, also where these are divided.
        const auto share_root = [](const Stretch& a, const Stretch& b) {
            return std::ranges::any_of(b.spots, [&](const Spot& s) {
                return length(cross(a.spots[0].root - s.root, s.along)) < touching &&
                       VEC3_is_parallel(a.spots[0].along, s.along, 0.01);
            });
        };
        const auto is_turned = [](const Stretch& a, const Stretch& b, int i) {
            return dot(a.spots[0].normal[i], b.spots[0].normal[i]) <= 0.999;
        };
        const auto look_alike = [&](const Stretch& a, const Stretch& b) { // where both plates are divided
            return std::ranges::none_of(both, [&](int i) { return is_turned(a, b, i); });
        };
        // At the mouth of a slot: the corners of a tab behind it go on from none of its sheet.
        const auto are_both_folded = [&](const Stretch& a, const Stretch& b) {
            return std::ranges::all_of(
                both, [&](int i) { return is_turned(a, b, i) && is_flat(a.spots[0], i) && is_flat(b.spots[0], i); });
        };
        const auto hang_together = [&](const Stretch& a, const Stretch& b) {
            return a.due == b.due && a.standing == b.standing &&
                   (look_alike(a, b) || (a.standing >= 0 && !are_both_folded(a, b) && !share_root(a, b))) &&
                   std::ranges::all_of(both, [&](int i) {
                       return m_plates[i]->hang_together(a.faces[i][0], b.faces[i][0]) ||
                              std::ranges::find_first_of(a.faces[i], b.faces[i]) != a.faces[i].end();
                   });
        };
        const auto tell = [&](const std::vector<Stretch>& stretches) {
            for (const std::vector<Stretch>& group : connected_groups(stretches, hang_together))
                if (const auto corner = corner_of(group)) {
                    found.open.push_back(*corner);
                    if (found.standing < 0 && corner->due == Due::Lap) found.type = FILLWELD_joint::lap;
                }
        };
        tell(open_stretches());
        tell(stretches_left(!found.open.empty()));
        std::ranges::stable_sort(found.open, {}, [](const Corner& c) { return std::ranges::min(c.side); });
        return found;
    }

  private:
    bool is_flat(const Spot& s, int plate) const { return m_plates[plate]->is_flat(s.face[plate]); }
    tag_list tags_of(const std::vector<int>& faces, int plate) const {
        const tag_list all = ES_solid_ask_faces(m_plates[plate]->plate().shown);
        tag_list tags;
        for (const int f : faces) tags.push_back(all[static_cast<std::size_t>(f)]);
        return tags;
    }

    // The narrow ends of plates stay free. What runs across most of a face counts for all of it, as round the end of a
    // slot. Above a rounding even a bar is narrow: there all that its face stands on is asked.
    void leave_ends() {
        struct Amount {
            double across = 0, all = 0, thickness = 0; // of the plate
        };
        constexpr int any = -1;
        std::map<std::array<int, 3>, Amount> faces; // of which plate, on which face of the other
        const auto amount = [&](const Spot& s, int ground) -> Amount& {
            return faces[{s.standing, s.face[s.standing], ground}];
        };
        for (const Spot& s : m_spots) {
            if (s.standing < 0) continue;
            const Loop* outline = m_stands.of(s).outline;
            const bool is_round = s.is_on_round && !is_flat(s, 1 - s.standing),
                       runs_across = !is_round && m_stands.runs_across(s, outline);
            for (const int ground : {s.face[1 - s.standing], any}) {
                Amount& face = amount(s, ground);
                face.all += s.length;
                if (runs_across) face.across += s.length, face.thickness = outline->thickness;
            }
        }
        leave_if([&](Spot& s) {
            if (s.standing < 0)
                s.is_end = std::ranges::any_of(both, [&](int i) { return crosses_end(s, i); });
            else {
                const Amount& face = amount(s, is_flat(s, 1 - s.standing) ? s.face[1 - s.standing] : any);
                s.is_end = face.across > face.all / 2 && face.across < 5 * face.thickness; // and no folded lip
            }
            return s.is_end;
        });
    }
    template <class Test> void leave_if(const Test& is_left) {
        const auto left = std::ranges::stable_partition(m_spots, [&](Spot& s) { return !std::invoke(is_left, s); });
        m_left.insert(m_left.end(), left.begin(), left.end());
        m_spots.erase(left.begin(), left.end());
    }
    // Plates that are bevelled to a nose touch along a line only: their sides go on from each other beyond the corner,
    // along all of it. So do those of plates that fold, as at a ridge, where their ends leave a slit. The rims of a
    // hood lie across its ends.
    Corner find_bevels() const {
        Corner sides;
        double deepest = 0;
        for (const Spot& s : m_spots) {
            if (s.standing >= 0 || s.to_groove < HUGE_VAL) continue;
            const bool is_slit = dot(s.way[0], s.way[1]) > 0.5;
            for (const auto& [f, a] : sides_beyond(s, 0))
                for (const auto& [g, b] : sides_beyond(s, 1)) {
                    const Vector3 up = unit(a.normal + b.normal);
                    const double deep = dot(a.point - s.root, a.normal);
                    const double thick =
                        m_plates[0]->way_to_surface(a.point - (a.normal + s.way[1]) * touching, -a.normal);
                    if (deep > deepest && dot(a.normal, b.normal) > (is_slit ? 0.5 : 0.999) &&
                        std::abs(dot(b.point - a.point, up)) < m_fit.leg / 10 && thick > deep - 2 * touching &&
                        thick < HUGE_VAL)
                        deepest = deep, sides = {tags_of({f}, 0), tags_of({g}, 1)};
                }
        }
        return sides;
    }
    std::vector<std::pair<int, PointNormal>> sides_beyond(const Spot& s, int plate) const {
        Vector3 up = s.way[0] + s.way[1];
        VEC3_unitize(up);
        std::vector<std::pair<int, PointNormal>> sides;
        const Skin& own = *m_plates[plate];
        for (int f = 0; f < own.faces(); ++f)
            if (f != s.face[plate] && own.hang_together(f, s.face[plate]))
                if (const PointNormal near = *own.nearest(f, s.root, HUGE_VAL);
                    dot(near.normal, up) > 0.7 && std::abs(dot(near.normal, s.along)) < 0.01 &&
                    std::abs(dot(near.point - s.root, s.along)) < m_fit.gap)
                    sides.emplace_back(f, near);
        return sides;
    }

    // Of two plates that may stand on each other, the one does whose foot is covered most.
    int find_standing(const Butted& butted) {
        std::array<bool, 2> has_flat{}; // the roundings beside a flat face tell nothing
        for (const Spot& s : m_spots)
            if (s.standing >= 0) has_flat[s.standing] |= is_flat(s, 1 - s.standing);
        int standing = -1;
        bool stands_beside_butts = false;
        double most = 0;
        std::array<double, 2> lengths{};
        std::map<std::array<int, 2>, double> all, high; // at a corner of a tube its next wall rises, too
        for (const Spot& s : m_spots) {
            if (s.standing < 0 || (has_flat[s.standing] && !is_flat(s, 1 - s.standing))) continue;
            const Stand& stand = m_stands.of(s);
            m_lies[s.standing] |= stand.lies();
            if (!stand.rests()) continue;
            const bool is_upright = stand.outline->is_upright;
            m_rests[s.standing] = true;
            m_isUpright[s.standing] |= is_upright;
            m_hasOutside[s.standing] |= !stand.outline->is_hole();
            if (butted.are_in_line) {
                stands_beside_butts |=
                    is_upright && !butted.ends.empty() &&
                    !std::ranges::count(butted.ends, tags_of({s.face[1 - s.standing]}, 1 - s.standing)[0]);
                all[s.face] += s.length;
                if (rises_high(s)) high[s.face] += s.length;
            }
            lengths[s.standing] += s.length;
            if (stand.share() + is_upright > most && lengths[s.standing] > scrap * m_fit.leg)
                most = stand.share() + is_upright, standing = s.standing;
        }
        stands_beside_butts |= std::ranges::any_of(
            high, [&](const auto& side) { return side.second > std::max(scrap * m_fit.leg, all[side.first] / 4); });
        m_areInLine = butted.are_in_line && !stands_beside_butts;
        if (!m_areInLine) return standing;
        std::erase_if(m_spots, [&](const Spot& s) { return s.standing >= 0 && !goes_on_up(s, m_fit.leg); });
        leave_if([](const Spot& s) { return s.standing >= 0; }); // at a step
        return -1;
    }
    // The end of the other plate goes on beyond the one that butts it, by much more than that is thick, whatever a
    // groove has taken off: no step, but a wall.
    bool rises_high(const Spot& s) const {
        const Skin& plate = *m_plates[s.standing];
        const Vector3& out = s.normal[s.standing];
        constexpr double below = 1e-4; // the triangles of a tube
        double thickness = 0;
        for (const double legs : {1, 4, 16}) {
            const double way =
                plate.way_to_surface(s.root + s.way[s.standing] * (legs * m_fit.leg) - out * below, -out);
            if (way < HUGE_VAL) thickness = std::max(thickness, way);
        }
        const double high = is_flat(s, 1 - s.standing) ? 1.5 * thickness : m_fit.leg; // round a hub nobody sees a step
        return thickness > 0 && goes_on_up(s, high);
    }
    bool goes_on_up(const Spot& s, double high) const { // the wall beside the plate that stands there
        return m_plates[1 - s.standing]->is_near(s.root + s.way[1 - s.standing] * high, m_fit.gap);
    }
    bool has_one_side(int plate) { // the other one ends behind it, or little later
        double all = 0, ending = 0;
        for (const Spot& s : m_spots)
            if (s.standing == plate)
                if (const Stand& stand = m_stands.of(s); stand.rests() && length(stand.outline->across) > 0) {
                    const int other = 1 - plate;
                    const double foot = stand.outline->thickness / length(cross(s.way[other], s.way[plate]));
                    const Point3 behind = s.root - s.way[other] * (1.25 * foot) + s.normal[other] * foot;
                    all += s.length;
                    if (m_plates[other]->way_to_surface(behind, -s.normal[other]) > 2 * foot) ending += s.length;
                }
        return ending > all / 3;
    }

    // ---- what is due ----------------------------------------------------------------------------------------------

    std::optional<Due> due_in(const Spot& s) {
        using When = Hollows::When;
        const auto is_in_reach = [&](When when) { return m_hollows.is_in_reach(s, when); };
        if (s.is_in_slit) return is_in_reach(When::now) ? std::nullopt : std::optional(Due::Hollow);
        const Inside inside = m_hollows.of(s);
        const bool is_lid = inside == Inside::hollow && s.standing >= 0 && !m_hasOutside[s.standing];
        if (inside == Inside::tube || (is_lid && (s.is_narrow || !is_flat(s, 1 - s.standing))))
            return {}; // as where a cone or a dished head leaves a ledge within its shell
        if (inside == Inside::hole || inside == Inside::ring) {
            if (!m_stands.of(s).rests()) return {};
            return inside == Inside::hole ? Due::Hole : Due::Line;
        }
        if (s.standing < 0) {
            const int ends = is_end(0, s.face[0]) + is_end(1, s.face[1]);
            if (!is_in_reach(When::before_others)) { // nobody looks into tubes, nor between rails that end on a post
                const auto is_in_tube = [&](int plate) { return m_hollows.is_in_tube(s, plate); };
                return ends == 2 || std::ranges::any_of(both, is_in_tube) ? std::nullopt : std::optional(Due::Hollow);
            }
            const int flat = is_flat(s, 0) + is_flat(s, 1);
            const bool is_side = ends == 1 || (ends && m_areInLine); // the narrow one of a plate, beside the other
            if (flat == 2 && !is_side) return Due::Fillet;
            return is_in_reach(When::now) ? std::optional(Due::Line) : std::nullopt;
        }
        const bool rests = m_rests[s.standing];
        if (!rests && m_hollows.is_in_tube(s, 1 - s.standing)) return {};
        if (!is_in_reach(rests ? When::before_others : When::now))
            return is_lid ? std::nullopt : std::optional(Due::Hollow);
        if (rests) return is_behind_land(s) ? Due::Land : Due::Fillet;
        const bool lies_below = m_isUpright[1 - s.standing] || !lies_on(s); // what stands on it
        return lies_below || s.is_narrow ? Due::Line : Due::Lap;
    }
    bool lies_on(const Spot& s) { // beside a flat face its roundings tell nothing
        return m_stands.of(s).lies() || (!is_flat(s, 1 - s.standing) && m_lies[s.standing]);
    }
    // The groove weld of a profile has left no more of its wall than a land.
    bool is_behind_land(const Spot& s) {
        const Loop* outline = m_stands.of(s).outline;
        if (s.to_groove == HUGE_VAL || !outline || length(outline->across) > 0) return false;
        const Vector3& out = s.normal[s.standing];
        const Point3 inside = s.root + s.way[s.standing] * (3 * m_fit.leg) - out * touching; // above the bevel
        return s.to_groove < m_plates[s.standing]->way_to_surface(inside, -out) / 3;
    }
    // ---- corners --------------------------------------------------------------------------------------------------

    std::vector<Stretch> open_stretches() {
        std::vector<Stretch> stretches;
        leave_if([&](const Spot& s) {
            const std::optional<Due> due = s.is_welded ? std::nullopt : due_in(s);
            if (due && due != Due::Line) add_to(stretches, *due, s);
            return due == Due::Line;
        });
        return stretches;
    }
    void add_to(std::vector<Stretch>& stretches, Due due, const Spot& s) { // each between two faces
        auto own = std::ranges::find_if(stretches, [&](const Stretch& t) {
            return t.due == due && t.standing == s.standing && t.faces[0][0] == s.face[0] && t.faces[1][0] == s.face[1];
        });
        if (own == stretches.end()) own = stretches.insert(own, {due, s.standing, faces_round(s), {}});
        own->spots.push_back(s);
    }
    // Whatever is not due for something else, however it got here. Nobody misses a weld across the end of a thin plate,
    // nor one of a few legs where another one ends. The ends of a thick lug are named, and so is what crosses the edge
    // of a thin plate below a post, which has nothing else to hold it.
    std::vector<Stretch> stretches_left(bool has_others) {
        has_others |= std::ranges::any_of(m_spots, &Spot::is_welded) || std::ranges::any_of(m_left, &Spot::is_welded);
        const auto is_missed = [&](const Spots& piece) {
            if (length_of(piece) <= scrap / 2 * m_fit.leg) return false;
            return (!is_scrap(piece, Due::Line) || is_gap(piece, welds_beside(piece))) &&
                   !(has_others && is_narrow_end(piece));
        };
        Spots open = m_left;
        std::erase_if(open, &Spot::is_welded);
        std::vector<Stretch> stretches;
        for (Spots& piece : pieces_of(open)) {
            if (!is_missed(piece)) continue;
            std::erase_if(piece, [&](const Spot& s) {
                const std::optional<Due> due = due_in(s);
                return !due || due == Due::Hollow || due == Due::Hole;
            });
            if (!has_others) {
                Spots above = piece; // and not below what hangs over
                std::erase_if(above, [&](const Spot& s) { return due_in(s) == Due::Line; });
                if (is_missed(above)) piece = std::move(above);
            }
            if (is_missed(piece))
                for (const Spot& s : piece) add_to(stretches, Due::Line, s);
        }
        return stretches;
    }
    Spots welds_beside(const Spots& piece) const {
        Spots welds;
        for (const Spots* all : {&m_spots, &m_left})
            std::ranges::copy_if(*all, std::back_inserter(welds), [&](const Spot& w) {
                return w.is_welded && std::ranges::any_of(piece, [&](const Spot& s) { return lie_beside(s, w); });
            });
        return welds;
    }
    bool is_gap(const Spots& piece, const Spots& welds) const { // behind it the weld goes on
        return std::ranges::any_of(both, [&](int i) {
            const auto goes_on = [&](const Spot& s) {
                return s.face[i] == piece[0].face[i] && dot(s.normal[1 - i], piece[0].normal[1 - i]) > 0;
            };
            return std::ranges::all_of(piece, goes_on) && std::ranges::count_if(welds, goes_on) > 1;
        });
    }
    // As at the tips of a channel. Nobody misses one of three legs where the weld runs out over a rounding.
    bool is_scrap(const Spots& piece, Due due) const {
        const bool runs_out = due != Due::Fillet && std::ranges::any_of(piece, [&](const Spot& s) {
                                  return s.standing >= 0 && !is_flat(s, 1 - s.standing);
                              });
        return length_of(piece) <= (runs_out ? short_weld : scrap) * m_fit.leg;
    }
    bool crosses_end(const Spot& s) { // of the plate that stands there, or of the one below
        return s.is_end || (s.standing >= 0 && crosses_end(s, 1 - s.standing));
    }
    bool crosses_end(const Spot& s, int plate) { // and no slim side of a tube
        return m_stands.crosses_end(s, plate) && is_end(plate, s.face[plate]);
    }
    bool is_end(int plate, int face) {
        const auto [known, is_new] = m_ends.try_emplace({plate, face});
        if (is_new) known->second = m_isEnd(plate, face);
        return known->second;
    }
    // And not that of a tube, which looks to all sides. What the weld along a side beside it has left belongs to it.
    bool is_narrow_end(const Spots& piece) {
        Spots across, beside, own; // own: of the plate that stands there
        for (const Spot& s : piece) {
            (crosses_end(s) ? across : beside).push_back(s);
            if (s.is_end && s.standing >= 0) own.push_back(s);
        }
        const auto is_thin = [&](const Spots& end) { // along a broken edge both borders of that were walked
            const Spot& any = end[0];
            const auto way_to = [&](const Spot& s) { return dot(s.at - any.at, any.along); };
            const auto [first, last] = std::ranges::minmax(end, {}, way_to);
            return way_to(last) - way_to(first) + any.length <= short_weld * m_fit.leg;
        };
        const auto is_left = [&](const Spots& side) {
            double welded = 0;
            for (const Spots* all : {&m_spots, &m_left})
                for (const Spot& s : *all)
                    if (s.is_welded && std::ranges::count(side, s.face, &Spot::face)) welded += s.length;
            return is_scrap(side, Due::Line) && welded > 2 * length_of(side);
        };
        return !across.empty() && std::ranges::all_of(pieces_of(own), is_thin) &&
               std::ranges::all_of(pieces_of(beside), is_left);
    }
    std::optional<Corner> corner_of(const std::vector<Stretch>& group) {
        const Due due = group[0].due;
        const int first = std::max(0, group[0].standing);
        Spots spots;
        for (const Stretch& c : group) spots.insert(spots.end(), c.spots.begin(), c.spots.end());
        std::vector<Spots> pieces = pieces_of(spots);
        if (due != Due::Line) {
            const auto leave_those = [&](const auto& test) {
                for (const Spots& own : pieces)
                    if (test(own)) m_left.insert(m_left.end(), own.begin(), own.end());
                std::erase_if(pieces, test);
            };
            leave_those([&](const Spots& own) { return is_scrap(own, due); });
            // Up a step, or over the edge of a gusset, only what goes on from a longer corner is welded.
            const auto lies_across = [&](const Spots& own) {
                return std::ranges::all_of(own, [&](const Spot& s) { return crosses_end(s); });
            };
            if (std::ranges::all_of(pieces, lies_across)) leave_those(lies_across);
        }
        if (pieces.empty()) return {};
        double length = 0;
        for (const Spots& own : pieces) length += true_length(own);
        const Spots& longest = std::ranges::max(pieces, {}, length_of);
        const auto is_left = [&](const Stretch& c) { // the faces of others would lead the weld astray
            return std::ranges::any_of(pieces | std::views::join, [&](const Spot& s) {
                return s.face == std::array{c.faces[0][0], c.faces[1][0]};
            });
        };
        std::array<std::vector<int>, 2> faces;
        std::vector<int> long_sides;
        for (const Stretch& c : group | std::views::filter(is_left)) {
            if (const int side = c.faces[first][0];
                length_of(c.spots) > scrap * m_fit.leg && !std::ranges::count(long_sides, side))
                long_sides.push_back(side); // once, whatever it stands on
            for (const int i : both)
                std::ranges::copy_if(c.faces[i], std::back_inserter(faces[i]),
                                     [&](int f) { return !std::ranges::count(faces[i], f); });
        }
        return Corner{.side = tags_of(faces[first], first),
                      .ground = tags_of(faces[1 - first], 1 - first),
                      .place = {longest[longest.size() / 2].at, length},
                      .due = due,
                      .long_sides = tags_of(long_sides, first)};
    }
    // Up to half a step more or less than its spots: it ends where a face does that has not turned away up to there.
    double true_length(const Spots& corner) const {
        double length = length_of(corner);
        for (const Spot& s : corner) {
            for (const Vector3& on : {s.along, -s.along}) {
                const auto way_to = [&](const Point3& p) { return dot(p - s.root, on); };
                const auto way_on = [&](int i) {
                    const PointNormal end = *m_plates[i]->nearest(s.face[i], s.root + on * (2 * s.length), HUGE_VAL);
                    return dot(end.normal, s.normal[i]) > 0.999 ? way_to(end.point) : 0;
                };
                if (std::ranges::any_of(corner, [&](const Spot& t) { return way_to(t.root) > s.length / 4; })) continue;
                if (const double way = std::min(way_on(0), way_on(1)); way > 0 && way < 1.2 * s.length)
                    length += way - s.length / 2;
            }
        }
        return length;
    }
    // The toes may lie beside the face below the root. Where that is rounded, the sides of a post that hang over it
    // belong to the weld, too.
    std::array<std::vector<int>, 2> faces_round(const Spot& s) {
        std::array<std::vector<int>, 2> faces{std::vector{s.face[0]}, {s.face[1]}};
        if (s.standing < 0) return faces;
        const auto go_round = [&](int plate) {
            std::vector<int>& own = faces[plate];
            for (std::size_t k = 0; k < own.size(); ++k)
                for (int f = 0; f < m_plates[plate]->faces(); ++f)
                    if (!std::ranges::count(own, f) && m_plates[plate]->hang_together(own[k], f) &&
                        goes_on_in(s, plate, f) && !(plate == s.standing && turns_over_flare(s, faces, own[k], f)))
                        own.push_back(f);
        };
        const int ground = 1 - s.standing;
        if (const auto below = m_stands.low_side(s)) faces[s.standing].push_back(*below);
        go_round(ground);
        if (std::ranges::any_of(faces[ground], [&](int f) { return !m_plates[ground]->is_flat(f); }))
            go_round(s.standing);
        return faces;
    }
    // Round a corner with a radius a weld runs on as far as it has room, but round no sharp one to a side over a flare.
    bool turns_over_flare(const Spot& s, const std::array<std::vector<int>, 2>& faces, int from, int side) const {
        const Skin &plate = *m_plates[s.standing], &ground = *m_plates[1 - s.standing];
        const auto is_rounding = [&](int f) { return ground.leads_into_flat(f); };
        if (!std::ranges::any_of(faces[1 - s.standing], is_rounding) || !plate.is_flat(from) || !plate.is_flat(side))
            return false;
        const PointNormal border = *plate.nearest(side, s.root, HUGE_VAL);
        return IsOverFlare(ground, border.point, s.way[s.standing], border.normal, m_fit);
    }
    bool goes_on_in(const Spot& s, int plate, int face) {
        const auto near = m_plates[plate]->nearest(face, s.root, HUGE_VAL);
        const Vector3 &up = s.normal[1 - s.standing], &out = s.normal[s.standing];
        if (!near || !comes_near(plate, face) || is_covered(plate, face)) return false;
        const Point3 top = m_plates[plate]->nearest(face, s.root + up * m_fit.leg, HUGE_VAL)->point;
        const bool rises = dot(top - s.root, up) > m_fit.leg / 4; // unlike a part of the foot that leans
        if (plate != s.standing) return dot(near->normal, up) > 0.3 || (dot(near->normal, out) < -0.7 && rises);
        if (!rises || m_plates[1 - plate]->is_near(top, m_fit.gap)) return false; // or lies on another wall
        // The inside of an angle's other leg rises from the one that lies there: seen from just behind the border in
        // which all these faces end.
        const Point3 beside = near->point + (near->normal + up) * (m_fit.leg / 20) - out * (m_fit.leg / 100);
        if (m_plates[plate]->way_to_surface(beside, -up) < m_plates[1 - plate]->way_to_surface(beside, -up))
            return false;
        const Stand& stand = m_stands.of(s);
        const auto is_hole = [&](const Loop& l) {
            return l.is_hole() && std::ranges::count(l.cuts, face, &Cut::face) > 0;
        };
        return std::abs(dot(near->normal, up)) < 0.65 && stand.outline &&
               std::ranges::none_of(stand.all->loops(), is_hole) &&
               std::abs(dot(near->normal, cross(stand.outline->across, up))) < 0.7;
    }
    bool is_covered(int plate, int face) { // by the other one: a toe finds no room there
        const auto [known, is_new] = m_covered.try_emplace({plate, face});
        if (is_new) known->second = m_plates[plate]->share_near(face, *m_plates[1 - plate], m_fit.most()) > 0.7;
        return known->second;
    }
    bool comes_near(int plate, int face) {
        const auto [known, is_new] = m_near.try_emplace({plate, face});
        if (is_new) known->second = m_plates[plate]->share_near(face, *m_plates[1 - plate], m_fit.leg) > 0;
        return known->second;
    }

    std::array<const Skin*, 2> m_plates;
    Fit m_fit;
    const IsEnd& m_isEnd;
    Spots m_spots, m_left{}; // left: of which nothing else is due
    Stands m_stands;
    Hollows m_hollows;
    std::array<bool, 2> m_rests{}, m_isUpright{}, m_lies{}; // on the other
    std::array<bool, 2> m_hasOutside{};                     // and not only corners within the holes of its foot
    bool m_areInLine = false;
    std::map<std::pair<int, int>, bool> m_near, m_covered, m_ends; // of which plate, and which face of it
};
} // namespace

OpenCorners CornersBetween(const Skin& a, const Skin& b, const Fit& fit, const Butted& butted, const IsEnd& is_end,
                           Around& around) {
    return Pair(a, b, fit, is_end, around).corners(butted);
}
} // namespace KYR::Weld::Needed
