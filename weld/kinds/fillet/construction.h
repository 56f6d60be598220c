// How a fillet weld is built, stage by stage.
//
// Two sheets of plate faces are united along the root. Their faces are cut off at the toes, one leg from the root, and
// the strip that is left is closed by the weld's own face and by its ends. All in metres; the faces of the plates look
// into the weld.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/kernel/topology.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/plates/bystanders.h"
#include "weld/kinds/fillet/record.h"
#include "weld/kinds/fillet/strand.h"
#include <functional>

namespace KYR::Weld::Fillet {
inline constexpr double touching = 1e-6;                            // metres
inline constexpr double corner_angle = 2.5;                         // DEGREES from which a bend is a corner
inline constexpr double rounded_edge = 0.55, chamfered_edge = 1.32; // legs: narrower ones are welded over

struct Task {
    explicit Task(FILLWELD_appl_data_s&);
    FILLWELD_appl_data_s& record;
    double to_kernel, tol;
    bool is_sharpened = false;         // all broken edges are welded as if they were sharp, not only those below
    bool as_they_lie = false;          // no edges are extended
    std::optional<Matrix4> as_meant{}; // moves the first plate by hundredths, to where it touches the other one
    bool leaves_tight = false; // roundings that are too tight for the legs stay bare, and keep no other stretch from it
    int passed_over = 0;       // places that others left open, without room
    std::array<const FILLWELD_face_set_s*, 2> set;
    std::array<std::vector<SC_entity>, 2> faces;             // on which it may lie
    std::vector<BV_list> reaching = std::vector<BV_list>(2); // edges that go on to meet the other plate

    double metres(double part_units) const { return part_units * to_kernel; }
    double leg(int side) const { return metres(set[side]->leg.value); }
    double shorter_leg() const { return std::min(leg(0), leg(1)); }
    double longer_leg() const { return std::max(leg(0), leg(1)); }
    bool is_extended(int side) const { return !as_they_lie && !reaching[side].empty(); }
    bool is_extended() const { return is_extended(0) || is_extended(1); }
    double broken_edge() const; // rounded or chamfered edges are narrower
    Point3 seed(int side) const { return set[side]->seed_point * to_kernel; }
};

using Sheets = std::array<Owned, 2>;
struct Joint { // both plates as one sheet, without what lies behind the root
    Owned body{};
    std::array<BV_list, 2> faces{};
    std::vector<OtherLine> elsewhere{}; // lines that had to be left out of it
    std::string known_as{};             // the question to which it is the answer
    Sheets apart{};                     // without a body: no line parts the plates

    BV_ENTITY_t face_beside(BV_ENTITY_t edge, int side) const; // null when the edge has none of that plate
    BV_list border(int side) const;                            // the edges at which the plate ends
    bool is_nearly_flush(BV_ENTITY_t root_edge, const Point3&, double within = 40) const; // DEGREES
};

struct Surrounded {                  // what there is beside the path of the weld
    std::vector<OtherLine> others{}; // stretches where a further weld has room
    std::vector<tag_t> solids{};     // further plates and groove welds that stand in its way
    Stretch bay{0, 0};               // what these leave of the line that the path lies on
    BayEnds bay_ends{};
    std::vector<Stretch> filled{};    // of the path, by other welds
    std::vector<Neighbour> earlier{}; // fillets beside close plates, which have taken a part of the room
    std::vector<Neighbour> later{};   // the same, which are to leave it to this weld
    std::optional<Point3> own_line{}; // a place on it, when there are other lines and the second plate was picked there
    bool is_looked_up = false;        // the weld is to remember it

    template <class S, class F> static void members(S& s, const F& f) { // but for other fillets, and the stretches
        f(s.solids, s.bay, s.bay_ends, s.filled, s.own_line, s.is_looked_up); // that come with what was built
    }
};

struct Path { // the root, from the start of the weld to its end
    std::vector<Rail> edges;
    std::vector<BV_ENTITY_t> entities;
    std::vector<bool> corner_before; // of each edge; a closed path with corners starts at one
    bool closed = false;
    std::vector<Path> elsewhere{}; // further lines in which the plates meet
    bool is_picked_twice = true;   // the place on the second plate is on this line, too

    double length_to(std::size_t edge) const;
    double length() const { return length_to(edges.size()); }
    OtherLine places() const;
    Point3 at(double length) const;          // round a closed path also beyond its end
    double closest(const Point3&) const;     // the length up to the nearest place
    Path part(double from, double to) const; // the same; an open path
};

// One sheet for each connected group. Faces that were picked in other parts lie where the assembly shows them.
BV_list copy_faces(const std::vector<SC_entity>&, std::vector<BV_track>&, const BV_list& left_out = {});
std::vector<SC_entity> faces_of(const Task&, int side); // what was picked, and what runs on from that without an edge
bool has_broken_edges(const Task&, int side);           // that may give way; none do when a plate is extended
bool has_broken_sides(Task);                            // between upright faces: these give way only when all edges do
// For the first of two plates that sit loosely: one misses the other, or runs into it, by hundredths. None: they touch.
std::optional<Matrix4> WayToTouch(const Task&);
// On a wall that leans, or where all edges are broken, a weld cannot follow these. It goes round them as if they were
// sharp. Over roundings that a plate was extended to, there may be no way round, but room where it touches, or is meant
// to.
std::optional<Task> other_way(Task, const std::optional<Matrix4>& way_to_touch);
Box3 box_beside(const Task&, int side);             // where the weld may lie
Sheets take_plates(const Task&);                    // copies of the picked faces, extended to meet each other
std::vector<BV_list> edges_that_reach(const Task&); // of either plate, when they go on to meet the other plate
std::vector<Point3> places_along(BV_ENTITY_t edge); // more on a ring, which may pass a border on a short way only
// A long edge may pass a narrow plate far from its own middle: between the corners of that, and no farther off.
BV_range_r place_over(BV_ENTITY_t edge, BV_ENTITY_t plate, double farthest);
Joint join_plates(const Task&, Sheets); // raises 3630026 when they do not meet
// Of lines that part no plate, only one can be joined at a time. `contact`: which; 0: the one nearest to the pick.
Joint join_where_picked(const Task&, Sheets apart, std::size_t contact);
Joint united_joint(Owned sheet, std::vector<OtherLine> elsewhere);
struct RootLine {             // in which the plates meet
    std::vector<tag_t> faces; // beside it
    double length;
    std::function<double(const Point3&)> away;
};
std::size_t picked_line(const Task&, const std::vector<RootLine>&);
double reach_of_pick(const Task&, int side);
Path find_path(const Task&, const Joint&);                          // raises 3630005 when there is no root
void take_legs_from_throat(const Task&, const Joint&, const Path&); // writes them into the record
// Corners included. They break off where a toe runs off its plate; raises 3630006 when that is so all along.
std::vector<Strand> lay_strands(const Task&, const Joint&, const Path&);
std::vector<Strand> where_there_is_room(const Task&, const Joint&, const std::vector<Strand>&);

using SectionAt = std::function<Section(const Rail& root, double share)>;
SectionAt sections_between(const Task&, const Joint&); // both have to outlive it
// Further plates and other welds divide the root into bays. The path becomes that one which was picked.
Surrounded end_at_neighbours(const Task&, const SectionAt&, Path&);
struct Site { // of a weld, as far as its plates tell it
    Joint joint;
    Path path;
    Surrounded surrounded;
};
Site find_site(const Task&); // all of the above; legs that follow from a throat are written into the record
// How much a weld covers of what was asked for; 0: there is none. The plates may have been joined for longer legs.
double share_with_room(const Task&, const Joint&);

struct Extent {      // of the weld along its path
    double from, to; // when `from` lies behind `to`, it runs across the closing point
    bool whole;      // a closed path all round

    double length(const Path& p) const { return to - from + (from > to ? p.length() : 0); }
};
bool has_limits(const Task&, const Path&);
// `own`: the stretch that has room and was picked. Its ends count, where the plates meet along more than that. Writes
// the limits into the record that points and segments give.
Extent ask_extent(const Task&, const Path&, const Stretch& own);
// What other welds leave of it: the stretch nearest to the picked place comes first. Raises when they fill it.
std::vector<Extent> open_in(const Task&, const Path&, const Extent&, const std::vector<Stretch>& filled);
struct Course { // of one weld: strands that go on in each other
    std::vector<Strand> strands;
    bool closed;
    Extent extent{};                 // in which it lies
    std::vector<OtherLine> others{}; // what else has room there

    Path root() const; // without its corners
    double length() const;
    Stretch welded() const { return {strands.front().at, strands.front().at + length()}; } // of the path
    std::vector<Point3> places() const;                                                    // the ends of its strands
};
// What the extents cover; of several stretches with room for a weld, the one nearest to the place that was picked.
Course within(const Task&, std::span<const Extent>, const Path&, const std::vector<Strand>&);
// On the root, where the extent goes on beyond the weld: no place there is farther than a leg from the next one.
std::vector<Point3> left_bare(const Task&, const Extent&, const Path&, const Stretch& welded);
Owned build_body(const Task&, const Joint&, const Course&);
void leave_room(const Neighbour& other_weld, const Task&, BV_ENTITY_t weld);

struct ThinPlace { // of the weld's throat
    double size = HUGE_VAL;
    Point3 root{};
    double gap = 0; // there, over which a plate was extended
    friend bool operator<(const ThinPlace& a, const ThinPlace& b) { return a.size < b.size; }
};
inline ThinPlace throat_of(const Section& s) {
    const Vector3 first = s.toe[0] - s.root, second = s.toe[1] - s.root;
    return {length(cross(first, second)) / length(second - first), s.root};
}
// What is below a weld, as to holes that nobody asked to be filled. A wall that stands half in a hole has one side
// there.
enum class Ground { plates, interrupted, hole };
struct Built {
    Owned body;
    double path_length = 0;
    double asked_for = 0, length = 0; // of the weld
    Point3 middle{};                  // of the weld
    Surrounded surrounded{};
    ThinPlace throat{};
    double hollow = HUGE_VAL;    // that its face may have at most
    std::vector<tag_t> ledges{}; // its own plates that stand in it, as the assembly shows them
    double gap = 0;              // at most, between the plates below the weld, which could be closed
    double gap_of_path = 0;      // below its whole path
    bool closed = false;         // the path
    std::vector<Point3> bare{};  // places on it that the weld should reach
    bool shares_line = false;    // with other stretches, between which the plates have no room
    Ground ground = Ground::plates;
    bool leaves_tight = false; // roundings stay bare that another way may weld
    bool is_flush = false;     // somewhere on a ring the plates lead into each other

    bool is_short(double tol) const { return length < asked_for - 10 * tol; }
    template <class B, class F> static void members(B& b, const F& f) { // all but the body, and of what surrounds it
        f(b.path_length, b.asked_for, b.length, b.middle, b.surrounded.others, b.throat, b.hollow, b.ledges, b.gap,
          b.gap_of_path, b.closed, b.bare, b.shares_line, b.leaves_tight, b.is_flush,
          b.ground); // the further lines only
    }
};
// All of the above at once, where a straight root between two flat plates has room on all sides; else none.
std::optional<Built> build_straight(const Task&);
// At once, stage by stage, or as the plates are meant. Another way may give a longer one where it is short.
Built build_any_way(FILLWELD_appl_data_s&, bool may_be_short = false);
// Throws what was caught, with the legs that fit where these are to be named.
[[noreturn]] void refuse(FILLWELD_appl_data_s, const Error::Exception&, bool names_legs);
struct StraightRoot { // of such a weld
    Point3 start;
    Vector3 along;
    double length;
    std::array<Vector3, 2> up; // on either plate, away from the root

    Point3 at(double distance) const { return start + along * distance; }
    Section section(const Task& t, const Point3& p) const { return {p, {p + up[0] * t.leg(0), p + up[1] * t.leg(1)}}; }
};
std::optional<StraightRoot> straight_root(const Task&);

// What the next build needs to know, and notes for the user; all in units of the part. Raises 3630006 for a weld that
// lies in an opening.
void keep_outcome(DieDesItems&, const FILLWELD_appl_data_s&, const Built&);
// What tables and weld symbols read on the feature; in units of the part. The volume follows when the body is there.
// `built`: how long the weld has become; none when it keeps its body.
void write_sizes(const FILLWELD_appl_data_s&, double path_length, std::optional<double> built);
} // namespace KYR::Weld::Fillet
