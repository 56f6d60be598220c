// Walls from depth, angle and radius, and the outlines that they make.
#include "weld/kinds/groove/profile.h"
#include "host/geometry/make_curve.h"
#include "host/math/search.h"
#include "host/math/unit.h"
#include "weld/base/geometry/section.h"
#include "weld/kinds/groove/faults.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Groove {
namespace {
Vector3 way_of(const Vector3& v) { return unit(v, 1e-14); } // also of a product of two short lengths
// Since out leads away from the joint on either rim, the difference points from the first plate to
// the second. Gaps measured along it are negative when the sides overlap.
Vector3 across(const Section& s) { return way_of(s.rim[1].out - s.rim[0].out); }
Vector3 downwards(const Wall& w) { return way_of(w.flank.back() - w.toe()); }
// A rounded wall gives the chord from the middle of its arc to the root, not the tangent there.
Vector3 at_root(const Wall& w) { return way_of(w.root() - (w.rounding.empty() ? w.toe() : w.rounding[0])); }
// Adding the side works only while the second label of each pair follows its first one in Face.
Face face_of(Face first, int side) { return Face(static_cast<int>(first) + side); }
// With depths of 8 and 4 mm this is 1 mm: how far an outline for cutting overshoots the plates.
double spare(const Sizes& z) { return std::max(z.depth[0], z.depth[1]) / 8; }
} // namespace

// Lengths become those of the kernel and angles radians here, so the functions below convert
// nothing. Without a second penetration both sides get the first depth. The chamfer is worked out
// from shape and prepared, which must therefore stay declared before it.
Sizes::Sizes(const GWELD_section_parms_s& s, const PART_scale& scale)
    : shape(s.groove_shape), keeps_first(KeepsFirstPlate(s)), prepared(s.groove_type == GWELD_edges::prepared),
      depth{s.penetration_depth.value * scale.to_kernel,
            (s.no_second_penetration ? s.penetration_depth : s.second_penetration_depth).value * scale.to_kernel},
      offset{s.root_offset_first * scale.to_kernel, s.root_offset_second * scale.to_kernel},
      radius(s.groove_radius.value * scale.to_kernel), height(s.contour_height.value * scale.to_kernel),
      chamfer(IsFlared(shape) || prepared ? 0 : s.chamfer_angle * degrees), contour(s.contour_shape) {
    const bool has_angle = shape != GWELD_shape::square_butt && !IsFlared(shape);
    const double angle = has_angle ? s.groove_angle.value * degrees : 0;
    // A groove angle of 60 degrees gives a V two walls of 30 degrees each, but a bevel an upright
    // first wall and a second one of 60.
    lean = IsOneSided(shape) ? std::array{0., angle} : std::array{angle / 2, angle / 2};
    penetration = has_angle && s.has_root_penetration ? s.root_penetration.value * scale.to_kernel : 0;
}

// ---- walls --------------------------------------------------------------------------------------------------------

Wall WallAt(const Rim& rim, int side, const Sizes& z) {
    const double x = z.lean[side], depth = z.depth[side], r = z.is_rounded(side) ? z.radius : 0;
    // The arc is tangent to the flank and level at the root. With depth 10, radius 4 and a lean of
    // 30 degrees the straight part goes down 8, and the width is 0.577 * 8 + 4 * 0.866, about 8.1.
    // Without a radius it is 10 * 0.577, about 5.8.
    const double straight = depth - (1 - std::sin(x)) * r; // the depth at which the rounding begins
    const double width = std::tan(x) * straight + r * std::cos(x);
    // On a prepared plate the edge is the toe and the root follows from it. Otherwise the root is
    // the given place, widened by the offset, and the toe follows from that.
    const Point3 toe = z.prepared ? rim.edge : rim.above_root() + rim.out * (z.offset[side] + width);
    // The shift grows with the depth below the edge and is nothing level with it, so the wall
    // slants without a change of its depth.
    const auto at = [&](const Point3& p) { return p + rim.sheared * dot(rim.edge - p, rim.up); };
    const Point3 root = toe - rim.out * width - rim.up * depth;
    if (r == 0) return {{at(toe), at(root)}, {}};
    // The angle counts from level downwards about a centre one radius above the root: at the lean
    // it gives the end of the flank, at 90 degrees the root.
    const auto on_arc = [&](double below) {
        return at(root + rim.up * (r - r * std::sin(below)) + rim.out * (r * std::cos(below)));
    };
    return {{at(toe), on_arc(x)}, {on_arc((x + std::numbers::pi / 2) / 2), at(root)}};
}

double TopWidth(const Sizes& z) {
    // Both walls are laid out from one rim at the origin that faces along x, so the x of each toe
    // is that side's own width with its offset, and the two just add up. Prepared edges give 0.
    const Rim rim{{}, {0, 0, 1}, {1, 0, 0}};
    return WallAt(rim, 0, z).toe().x + WallAt(rim, 1, z).toe().x;
}

// Where two straight walls cross, or one ends on the other.
static std::optional<Point3> crossing(const Section& s) {
    const auto& [a, b] = s.wall;
    const Vector3 da = downwards(a), db = downwards(b), apart = b.toe() - a.toe();
    const double sine = dot(cross(da, db), s.tangent);
    if (std::abs(sine) < 1e-9) return {};
    // Both are lengths down from the toes, since the directions are units. A crossing past a root
    // does not count, but for a hair, nor does one at or above a toe, where no groove would be
    // left.
    const double on_a = dot(cross(apart, db), s.tangent) / sine, on_b = dot(cross(apart, da), s.tangent) / sine;
    if (on_a > distance(a.toe(), a.root()) + fine || on_b > distance(b.toe(), b.root()) + fine) return {};
    if (on_a < fine || on_b < fine) return {};
    return a.toe() + da * on_a;
}

struct Arc {
    Point3 centre;
    Vector3 axis, start; // from the centre
    double angle;
    Point3 at(double a) const { return centre + turn(MTX3_rot_about_axis(axis, a), start); }
};
static std::optional<Arc> arc_through(const Point3& a, const Point3& b, const Point3& c) {
    const auto circle = LSFIT_circle_to_points_3d(std::array{a, b, c});
    if (!circle) return {};
    // The axis follows the turn from a over b to c, so the angle counts up from 0 at a to its full
    // value at c.
    const Vector3 axis = way_of(cross(b - a, c - b)), start = a - circle->centre;
    return Arc{circle->centre, axis, start, VEC3_angle_between(start, c - circle->centre, axis)};
}

// A rounded wall that runs into a straight one ends there: within its arc, or before that begins.
static std::optional<Point3> end_on(Wall& w, const Wall& straight, const Vector3& tangent) {
    // The side on which the rounded wall's toe lies counts as positive, so that before() falls
    // through zero where the wall reaches the straight one, whichever plate it belongs to.
    const Vector3 along = downwards(straight), aside = cross(along, tangent);
    const double sense = dot(w.toe() - straight.toe(), aside) < 0 ? -1 : 1;
    const auto before = [&](const Point3& p) { return sense * dot(p - straight.toe(), aside); };
    // The wall is replaced only when its new end lies on the straight one, between toe and root.
    // Otherwise it stays as it was and the caller gets nothing.
    const auto ends_at = [&](Wall cut) -> std::optional<Point3> {
        const double down = dot(cut.root() - straight.toe(), along);
        if (down < fine || down > distance(straight.toe(), straight.root()) + fine) return {};
        w = std::move(cut);
        return w.root();
    };
    const Point3 bend = w.flank.back();
    // The flank itself gets there, so the rounding goes. With 6 before the line at the toe and 2
    // past it at the bend, the wall ends at 6 / 8 of the flank.
    if (const double first = before(w.toe()), last = before(bend); last < fine)
        return ends_at({{w.toe(), w.toe() + (bend - w.toe()) * (first / (first - last))}, {}});
    const auto arc = arc_through(bend, w.rounding[0], w.rounding[1]);
    if (!arc) return {};
    const double end = Math::end_between(0, arc->angle, [&](double a) { return before(arc->at(a)) > 0; });
    // The middle is taken anew from the shortened arc, since the rounding has to hold the middle
    // and the end of what is left.
    return ends_at({w.flank, {arc->at(end / 2), arc->at(end)}});
}

// Two roundings that overlap, since their plates fold down from each other, end on the line that halves the groove.
static std::optional<Point3> end_halfway(Section& s) {
    // Copies are cut, so that a failure on either side leaves both walls of the section whole.
    std::array walls = s.wall;
    const Point3 top = middle(walls[0].toe(), walls[1].toe()), bottom = middle(walls[0].root(), walls[1].root());
    // The line goes on as far again below the roots, because end_on() refuses an end beyond the
    // straight wall's root.
    const Wall half{{top, bottom + (bottom - top)}, {}};
    const auto p = end_on(walls[0], half, s.tangent), q = end_on(walls[1], half, s.tangent);
    if (!p || !q || distance(*p, *q) > fine) return {};
    s.wall = walls;
    return p;
}

void CloseRoot(Section& s, const Sizes& z, double near) {
    auto& [a, b] = s.wall;
    const auto close_at = [&](Point3 p) {
        a.root() = b.root() = p;
        s.open = false;
    };
    // The second toe must lie beyond the first, or there is nothing to fill between them.
    if (dot(b.toe() - a.toe(), across(s)) < fine) ERROR_raise(Fault::groove_without_width);
    if (s.open = distance(a.root(), b.root()) >= near; !s.open) return; // each plate is cut down to its own root
    const double gap = dot(b.root() - a.root(), across(s));
    // Rounded walls are left to the last case, as crossing() reckons with straight flanks only.
    const auto crossed = z.is_rounded(1) || !a.rounding.empty() ? std::nullopt : crossing(s);
    if (crossed)
        close_at(*crossed);
    else if (IsOneSided(z.shape) && a.rounding.empty() && std::abs(gap) < fine && z.depth[0] >= z.depth[1])
        close_at(a.toe() + downwards(a) * dot(b.root() - a.toe(), downwards(a))); // however high the plates lie
    else if (!z.is_rounded(1))
        return;
    else if (gap < -fine) {
        // In a U both walls give way; in a J only the second is cut, where it meets the straight
        // first one. Where no such end is found, an overlap of up to half the radius is closed
        // midway between the roots: with radius 6, one of 2 is closed and one of 4 is an error.
        const auto p = z.is_rounded(0) ? end_halfway(s) : end_on(b, a, s.tangent);
        if (!p && gap < -z.radius / 2) ERROR_raise(Fault::groove_radius, "Blend radius is too big.");
        close_at(p.value_or(middle(a.root(), b.root())));
    }
}

void KeepRounding(Wall& w, const Vector3& out) {
    // This must be a copy: without a rounding the root is the last point of the flank, which is
    // moved next.
    const Point3 root = w.root();
    const Vector3 along = downwards(w), aside = way_of(out - along * dot(out, along));
    w.flank.back() = root - along * fine;
    // The middle is pushed a little aside because three points in one line would give no arc.
    w.rounding = {root - along * (fine / 2) + aside * (fine / 10), root};
}

Section Moved(Section s, const Matrix4& m) {
    s.tangent = apply(m, s.tangent);
    // The rim is built by position and its brink left empty, so a field added to Rim needs its
    // place here, too.
    for (Rim& r : s.rim)
        r = {apply(m, r.edge), apply(m, r.up), apply(m, r.out), r.sunk, {}, apply(m, r.leans), apply(m, r.sheared)};
    for (Wall& w : s.wall)
        for (auto* points : {&w.flank, &w.rounding})
            for (Point3& p : *points) p = apply(m, p);
    for (auto* points : {&s.between, &s.floor})
        for (Point3& p : *points) p = apply(m, p);
    return s;
}

double Reach(const Section& s, const Sizes& z) {
    // This is a bound, not a measure: penetration and height are added in full, whichever way they
    // point.
    double far = 0;
    for (const Wall& w : s.wall)
        far = std::max({far, distance(w.toe(), s.rim[0].edge), distance(w.root(), s.rim[0].edge) + z.penetration});
    return far + (z.contour == Contour::convex ? z.height : 0);
}

// ---- outlines -----------------------------------------------------------------------------------------------------

Owned Line::curve() const {
    // The number of points decides, so a flank or top that happens to have three is drawn as an
    // arc as well.
    return through.size() == 3 ? ArcThrough(through[0], through[1], through[2]) : Owned(CurveThrough(through));
}

// The straight wall of a one-sided groove just goes on below the root, also on a floor that leans.
static Point3 straight_end(const Section& s, double below) {
    const Vector3 down = at_root(s.wall[0]);
    // The depth is measured square to the plate, not along the wall: where the wall goes down at
    // 60 degrees from that, 2 below the root takes 4 along it.
    return s.wall[0].root() + down * (below / -dot(down, s.rim[0].up));
}

// From the toe to the lowest point.
static Outline side_outline(const Section& s, const Sizes& z, int side, bool penetrates) {
    // The floor's curve already leads from the toe to below the root, so it stands for wall and
    // penetration in one line.
    if (side == 0 && penetrates && !s.floor.empty()) return {{Face::first_wall, s.floor}};
    const Wall& w = s.wall[side];
    Outline lines{{face_of(Face::first_wall, side), w.flank}};
    if (!w.rounding.empty())
        lines.push_back({face_of(Face::first_rounding, side), {w.flank.back(), w.rounding[0], w.rounding[1]}});
    if (!penetrates) return lines;
    // The last line is lengthened instead of adding one, so a one-sided groove has no first
    // penetration face.
    if (side == 0 && IsOneSided(z.shape))
        lines.back().through.back() = straight_end(s, z.penetration);
    else
        lines.push_back(
            {face_of(Face::first_penetration, side), {w.root(), w.root() - s.rim[side].up * z.penetration}});
    return lines;
}

static Outline trough(Section s, const Sizes& z, bool open_root) {
    if (!s.open) {
        // Only last is a reference; between is a copy, and stays put while both roots are moved
        // apart. With an open root elsewhere they end two hairs from each other, which leaves room
        // for a bottom line.
        const Point3 &last = s.wall[1].root(), between = IsOneSided(z.shape) ? last : middle(s.wall[0].root(), last);
        const Vector3 hair = open_root ? across(s) * fine : Vector3{};
        s.wall[0].root() = between - hair;
        s.wall[1].root() = between + hair;
    }
    const bool penetrates = open_root && z.penetration > fine;
    Outline lines = side_outline(s, z, 0, penetrates), second = side_outline(s, z, 1, penetrates);
    if (open_root)
        lines.push_back({penetrates ? Face::penetration_bottom : Face::bottom,
                         {lines.back().through.back(), second.back().through.back()}});
    // The second side was laid out from its toe down. Both the order of its lines and the points
    // in each are turned round, so that the outline goes on upwards from the bottom.
    for (auto line = second.rbegin(); line != second.rend(); ++line) {
        std::ranges::reverse(line->through);
        lines.push_back(*line);
    }
    return lines;
}

Outline WeldOutline(Section s, const Sizes& z, bool open_root) {
    const Point3 a = s.wall[0].toe(), b = s.wall[1].toe();
    Line top{Face::top, {b}};
    top.through.insert(top.through.end(), s.between.begin(), s.between.end());
    top.through.push_back(a);
    // The crest needs the roots, so the top is made before the section is moved into trough(), but
    // added after it to close the outline.
    if (!IsStraight(z.contour))
        top.through = {b, CrestOf(z.contour, z.height, a, b, middle(s.wall[0].root(), s.wall[1].root())), a};
    Outline lines = trough(std::move(s), z, open_root);
    lines.push_back(top);
    return lines;
}

Point3 RaisedToe(const Wall& w, const Sizes& z) { return w.toe() - downwards(w) * spare(z); }
// Only two points are left, so a flank that was a curve is cut as a straight line down to its
// bend.
static void raise_toe(Wall& w, const Sizes& z) { w.flank = {RaisedToe(w, z), w.flank.back()}; }

Outline GrooveOutline(const Section& given, const Sizes& z, bool open_root) {
    Section s = given;
    // The cut follows the wall itself, not the floor below it.
    s.floor.clear();
    for (Wall& w : s.wall) raise_toe(w, z);
    Outline lines = trough(s, z, open_root);
    lines.push_back({Face::top, {s.wall[1].toe(), s.wall[0].toe()}});
    return lines;
}

Outline CutterOutline(const Section& given, const Sizes& z, int side, bool ledge, double room) {
    Section s = given;
    Wall& w = s.wall[side];
    const Rim& rim = s.rim[side];
    // Taken before the wall may be laid out anew below, which would move its root.
    const Vector3 to_other = s.wall[1 - side].root() - w.root();
    // Round a mitred bend the walls cross on its outside, where the plates end in the root. The cut goes on as it does
    // on the inside, which leaves a ledge.
    const bool goes_through = ledge && !s.open;
    if (goes_through) {
        const Point3 toe = w.toe();
        w = WallAt(rim, side, z);
        w.flank.front() = toe;
    }
    const bool penetrates = z.penetration > fine, is_chamfered = rim.sunk > fine;
    if (!is_chamfered) raise_toe(w, z);
    Outline lines = side_outline(s, z, side, penetrates);
    if (const double onwards = std::min(spare(z), room / 2); onwards > 0) {
        auto& last = lines.back().through;
        if (penetrates || w.rounding.empty())
            last.back() = last.back() + way_of(last.back() - last.front()) * onwards;
        else if (const auto arc = arc_through(last[0], last[1], last[2])) {
            // A rounding ends level with the plate's other face: a hair before, the cut goes straight through that.
            const double end = std::max(arc->angle / 2, arc->angle - std::sqrt(fine / 2 / length(arc->start)));
            last = {last[0], arc->at(end / 2), arc->at(end)};
            lines.push_back({face_of(Face::first_penetration, side), {last[2], last[2] - rim.up * onwards}});
        }
    }
    const Point3 lowest = lines.back().through.back();
    // The bottom leads across the joint, or to the other root where a ledge is wanted and that
    // root lies inwards, or else straight along the plate's top.
    const Vector3 over = goes_through                              ? across(s) * (side ? -1 : 1)
                         : ledge && dot(to_other, rim.out) < -fine ? way_of(to_other)
                                                                   : -rim.out;
    const auto beyond = [&](const Point3& other) { return dot(lowest - other, rim.out); };
    const Point3 other_end =
        side && penetrates && IsOneSided(z.shape) ? straight_end(s, z.penetration + spare(z)) : s.wall[1 - side].root();
    const Point3 top =
        is_chamfered ? w.toe() + (rim.up + rim.out * std::tan(z.chamfer)) * (rim.sunk + spare(z)) : w.toe();
    // The width is measured along the plate's top. A bottom that slants is longer than that, hence
    // the division by out.
    const double width = std::max({0., beyond(s.rim[1 - side].edge), beyond(other_end), beyond(rim.edge)}),
                 out = -dot(over, rim.out);
    const auto on_bottom = [&](double by) { return lowest + over * (by / out); };
    // Where the bottom rises steeply to the other root, it must not come out at the top.
    const double rise = dot(over, rim.up) / out, below_top = dot(top - on_bottom(width), rim.up);
    // With a rise of 2 and 3 left below the top, the bottom goes on by at most 0.75 and so climbs
    // 1.5, half of what is left.
    const Point3 far = on_bottom(width + (rise > 0 ? std::min(spare(z), below_top / rise / 2) : spare(z)));
    const Point3 above = far + rim.up * dot(top - far, rim.up);
    lines.push_back({penetrates ? Face::penetration_bottom : Face::bottom, {lowest, far}});
    lines.push_back({face_of(Face::first_wall, 1 - side), {far, above}});
    lines.push_back({Face::top, {above, top}});
    // Without a chamfer top is the toe itself and the line before has closed the outline.
    if (is_chamfered) lines.push_back({Face::chamfer, {top, w.toe()}});
    return lines;
}
} // namespace KYR::Weld::Groove
