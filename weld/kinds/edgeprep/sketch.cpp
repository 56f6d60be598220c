// Draws the section of each type of joint.
#include "weld/kinds/edgeprep/sketch.h"
#include "weld/kinds/joint/profile.h"
#include <algorithm>
#include <fmt/format.h>
#include <numbers>

namespace KYR::Weld::Bevels {
using namespace Joints;
using enum SketchLine::Font;

namespace {
// Builds the schematic section of a joint as plain 2D lines and leaves the joint itself unchanged.
// CreateEdgePrepCurves hands a lap joint to lap(); for the other types first_end places the end of
// the first plate, the plates and their bevel lines are added, and the fillets come last. Plate
// and fillets share the two corners from first_end, so a change there moves both. GetSketchData
// can also be called alone, for the bevel lines of one plate.
bool stands(const SketchedJoint& j) { return IsStanding(j.type); }
bool is_long_point(const SketchedJoint& j) { return stands(j) && j.values.long_point; }
Point2 moved(const Point2& p, const Point2& way, double by) { return {p.x + way.x * by, p.y + way.y * by}; }
void add(Sketch& s, const std::vector<SketchLine>& more) { s.lines.insert(s.lines.end(), more.begin(), more.end()); }

// Fillets come first in the sketch. `upper` and `lower` are the corners of the first plate's end.
void add_fillets(Sketch& sketch, const SketchedJoint& j, const Point2& upper, const Point2& lower) {
    const double height = std::hypot(lower.x - upper.x, lower.y - upper.y);
    // The direction below is divided by this height, so an end without height gets neither fillets
    // nor messages.
    if (height == 0) return;
    const Point2 down{(lower.x - upper.x) / height, (lower.y - upper.y) / height}, right{1, 0};
    std::vector<SketchLine> lines;
    const auto draw = [&](const Point2& from, const Point2& to) { lines.push_back({from, to, fillet}); };
    for (const bool mold : {true, false}) {
        auto [throat, l1, l2] = mold ? j.values.mold : j.values.opposite;
        // A throat overrules the legs and stands for two equal ones: 5 gives legs of 7.07. The
        // binding holds copies, so the joint keeps its own sizes.
        if (std::abs(throat) > j.tol) l1 = l2 = throat * std::numbers::sqrt2;
        if (l1 <= j.tol || l2 <= j.tol) continue;
        if (j.type == Type::Lap) {
            for (const auto& [leg, size] : {std::pair{1, l1}, {2, l2}})
                for (const auto& [plate, thickness] : {std::pair{"secondary", j.secondary}, {"primary", j.primary}})
                    if (thickness < size)
                        sketch.messages.push_back(fmt::format("{}Leg Length L{} is greater than {} thickness",
                                                              mold ? "" : "Opposite ", leg, plate));
            // This equals k in lap(), the way from the first plate's end back to the left end of
            // the upper plate. For plates of 10 and 6 it is 14, so the mold fillet sits at x = -14
            // and the opposite one under the overhang at x = 0.
            const double back = 2 * std::max(j.primary, j.secondary) - std::min(j.primary, j.secondary);
            if (mold)
                draw(moved(upper, right, -l1 - back), moved(moved(upper, down, -l2), right, -back));
            else
                draw({upper.x, upper.y - l2}, moved(moved(upper, down, -l2), {l1, -l2}, 1));
        } else if (j.type == Type::Corner && mold && j.corner_open)
            draw(moved(lower, down, -l2), moved(lower, right, l1));
        else if (mold == (j.type == Type::Corner)) {
            // The opposite fillet of a standing plate and the mold fillet of a closed corner lie
            // above the upper corner; the last branch puts their counterparts below the lower one.
            draw(moved(upper, right, -l1), moved(upper, down, -l2));
            if (mold) sketch.messages.push_back("Mold side fillet may not be appropriate for closed corner joint.");
        } else
            draw(moved(lower, down, l2), moved(lower, right, -l1));
    }
    sketch.lines.insert(sketch.lines.begin(), lines.begin(), lines.end());
}

Sketch lap(const SketchedJoint& j) {
    // For p = 10 and s = 6, w is 20, m is 6 and k is 14: the first plate spans x from -20 to 0,
    // the other from -14 to 6, and they overlap by k.
    const double p = j.primary, s = j.secondary, w = 2 * std::max(p, s), m = std::min(p, s), k = w - m;
    Sketch sketch;
    if (std::abs(w) <= 1e-10) return sketch;
    sketch.lines = {{{-w, s}, {0, s}, mold_face, "upper"},
                    {{-w, s}, {-w, 0}},
                    {{0, 0}, {-w, 0}, outline, "lower"},
                    {{0, 0}, {0, s}}};
    add_fillets(sketch, j, {0, s}, {0, 0});
    add(sketch,
        {{{-k, s + p}, {m, s + p}, mold_face}, {{-k, s + p}, {-k, s}}, {{m, s}, {-k, s}}, {{m, s}, {m, s + p}}});
    return sketch;
}

// The upper and the lower corner of the first plate's end, which follows the plate that it stands on.
std::array<Point2, 2> first_end(const SketchedJoint& j, const Bevel& b) {
    if (j.type == Type::Corner && !j.corner_open) return {{{0, 0}, {0, -b.Depth()}}};
    if (!stands(j)) return {{{0, b.Depth()}, {0, 0}}};
    const bool flip = is_long_point(j);
    const double lean = 90 - j.values.angle_between;
    // At 60 degrees the slope is 0.577, so a Lower() of 4 and an Upper() of 6 put the corners at
    // (2.31, 4) and (-3.46, -6). From a lean of 85 degrees on the end is drawn square, because the
    // tangent grows without bound.
    const double slope = std::abs(lean) > 1e-10 && lean < 85 ? std::tan(lean * degrees) * (flip ? -1 : 1) : 0;
    const double top = flip ? b.Upper() : b.Lower(), bottom = -(flip ? b.Lower() : b.Upper());
    return {{{top * slope, top}, {bottom * slope, bottom}}};
}
void add_first_plate(Sketch& sketch, const SketchedJoint& j, const Point2& top, const Point2& bottom) {
    const double w = 2 * (top.y - bottom.y);
    const bool mold_on_top = is_long_point(j) || j.type == Type::Corner;
    add(sketch, {{{-w, top.y}, top, mold_on_top ? mold_face : outline, "upper"},
                 {{-w, top.y}, {-w, bottom.y}},
                 {bottom, {-w, bottom.y}, mold_on_top ? outline : mold_face, "lower"}});
    if (j.type == Type::Groove || j.type == Type::Corner) add(sketch, {{bottom, top}});
    add(sketch, GetSketchData(j, Side::First));
    if (!stands(j)) return;
    // The plate stood on reaches half the end's length past each corner: an upright end from y = 4
    // to -6 gives one from 9 to -11, 5 wide.
    const Point2 way{bottom.x - top.x, bottom.y - top.y}, high = moved(top, way, -0.5), low = moved(bottom, way, 0.5);
    const double h = std::hypot(way.x, way.y) / 2;
    const Point2 far_high{high.x + h, high.y}, far_low{low.x + h, low.y};
    add(sketch, {{far_high, high}, {far_high, far_low}, {low, far_low}, {low, high}});
}
bool add_second_plate(Sketch& sketch, const SketchedJoint& j) {
    const double t = j.values.AskBevel(Side::Second, j.type).Depth(), w = j.type == Type::Groove ? 2 * t : j.secondary;
    if (t <= 0 || w <= 0) return false;
    if (j.type == Type::Groove)
        add(sketch, {{{w, t}, {0, t}}, {{w, t}, {w, 0}}, {{0, 0}, {w, 0}, mold_face}, {{0, 0}, {0, t}}});
    else
        add(sketch,
            {{{w, 0}, {0, 0}, mold_face}, {{w, 0}, {w, -2 * t}}, {{0, -2 * t}, {w, -2 * t}}, {{0, -2 * t}, {0, 0}}});
    add(sketch, GetSketchData(j, Side::Second));
    return true;
}
} // namespace

// The steps of a standing plate are numbered from its upper chamfer, all others from the lower one.
std::vector<SketchLine> GetSketchData(const SketchedJoint& j, Side side) {
    const bool first = side == Side::First, corner = j.type == Type::Corner, flip = first && is_long_point(j);
    const Bevel own = j.values.AskBevel(side, j.type);
    Profile profile = ProfileOf(j.type, own, j.values.AskBevel(Other(side), j.type), j.values.angle_between,
                                {.extend = false, .mirror = flip || corner}, j.tol);
    for (Point2& p : profile.points) {
        // first_end puts the plate of an open corner above y = 0 instead of below it, and its
        // bevel lines have to follow.
        if (first && corner && j.corner_open) p.y += own.Depth();
        if (!first) p.x = -p.x;
    }
    if (!first) std::ranges::reverse(profile.points);
    // Step i belongs to the line from point i to point i + 1, so the steps must run the same way
    // as the points, which number one more.
    if (flip || (first ? corner : j.type == Type::Groove)) std::ranges::reverse(profile.steps);

    std::vector<SketchLine> lines;
    for (std::size_t i = 0; i < profile.steps.size(); ++i) {
        // Place 1 becomes 2 on a standing plate and 4 on another first plate; on the second plate
        // it becomes -4.
        const int place = static_cast<int>(profile.steps[i]), number = first && stands(j) ? place + 1 : 5 - place;
        lines.push_back({profile.points[i], profile.points[i + 1], bevel, nullptr, first ? number : -number});
    }
    return lines;
}

Sketch CreateEdgePrepCurves(SketchedJoint j) {
    if (j.type == Type::Lap) return lap(j);
    if (j.values.edges_prepared) j.values.angle_between = 90;
    Sketch sketch;
    const Bevel first = j.values.AskBevel(Side::First, j.type);
    const auto [top, bottom] = first_end(j, first);
    if (first.Depth() > 0) add_first_plate(sketch, j, top, bottom);
    const bool has_second = (j.type == Type::Groove || j.type == Type::Corner) && add_second_plate(sketch, j);
    // A corner gets fillets only if its second plate was drawn, since they would otherwise join
    // nothing.
    if (stands(j) || (j.type == Type::Corner && has_second)) add_fillets(sketch, j, top, bottom);
    return sketch;
}
} // namespace KYR::Weld::Bevels
