// The groove welds that fill the bevels of butted plates, 10 thick and 200 long.
#include "host/kernel/modify.h"
#include "host/math/unit.h"
#include "shop.h"
#include "tests/shapes/shapes.h"
#include "tests/weld/kinds/fillet/steel.h"
#include "weld/base/feature/feature_set.h"
#include "weld/kinds/edgeprep/bevelled.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/groove/builder.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include <numbers>

using namespace structure;

namespace {
// Makes groove welds in the bevels of joined plates and compares their volumes with sections
// worked out by hand. A test usually joins two plates, cuts their ends with prepare by a list of
// steps for each plate, takes the first child of the joint as its curve, and hands that curve to
// fill. The integer that fill takes is an index into what GetOpenings lists for the curve, while
// the openings in the tables of the tests are widths in millimetres. Since each weld stays in the
// part, the order of the calls matters wherever two welds come near each other. Tests with several
// rows move each row along by a few hundred millimetres, so that its plates stay clear of the
// others.
struct FilledBevels : Shop {
    // One commit may leave several welds, so the volumes come as a list with one entry for each
    // member of the committed feature. They are read before Destroy, because the members are
    // reached through the builder.
    static std::vector<double> fill(tag_t curve, int opening, int segments, double length) { // volumes of the welds
        WeldJA::WeldGrooveBuilder& b = *WeldJA::WeldGrooveBuilderFactory::Create(nullptr, nullptr);
        b.FillBevels(curve, opening);
        // Only more than one segment makes the weld intermittent. A count and a length are entered
        // in either case, so the other overload can pass 1 and 1 and still get a weld over the
        // whole joint.
        b.SetCreateSkipWelds(segments > 1);
        b.SetMethod(WeldJA::WeldGrooveBuilder::SkipWeldMethod::NumberLength);
        EXP_edit_exp(*b.GetNumberOfWelds(), fmt::format("{}", segments));
        EXP_edit_exp(*b.GetSegmentLength(), fmt::format("{}", length));
        b.Commit();
        std::vector<double> volumes;
        for (const FEATURE_RECORD* weld : Weld::SetMembers<WeldGrooveBCParms>(*b.get_frec()))
            volumes.push_back(volume(FREC_ask_body_eid(*weld)));
        b.Destroy();
        return volumes;
    }
    // For a weld in one piece. The at throws if the commit left no weld, so a missing weld can't
    // pass for a volume of zero.
    static double fill(tag_t curve, int opening) { return fill(curve, opening, 1, 1).at(0); }
};
// The width that a bevel opens for each millimetre of its depth. Bevels of 45 degrees need no such
// factor, as theirs is 1, and their triangle is just half the square of the depth.
const double tan35 = std::tan(35 * degrees), tan40 = std::tan(40 * degrees);
} // namespace

TEST_F(FilledBevels, HaveTheShapeThatTheStepsLeaveOpen) {
    // A single step through the whole thickness of 10 at no angle, which leaves the end of the
    // plate square.
    const Steps square{{Position::Middle, 10, 0}};
    const struct {
        const char* how;
        Steps first, second;
        double opening;
        // In the double V the first weld is 1.7 wide through 3.1 + 2.2 = 5.3, and has a triangle
        // of 3.1 * 3.1 * tan35 / 2 on each plate, which makes the two a whole product. The second
        // has the other 4.7 of the thickness. A bevel on one plate only keeps its division by 2.
        std::vector<std::pair<Position, double>> sections; // of the welds, the first of which also fills the land
    } rows[] = {{"K",
                 {{Position::Upper, 3.1, 45}, {Position::Middle, 2.2, 0}, {Position::Lower, 4.7, 40}},
                 square,
                 0,
                 {{Position::Upper, 3.1 * 3.1 / 2}, {Position::Lower, 4.7 * 4.7 * tan40 / 2}}},
                {"bevel",
                 square,
                 {{Position::Upper, 7.9, 35}, {Position::Middle, 2.1, 0}},
                 1.3,
                 {{Position::Upper, 13 + 7.9 * 7.9 * tan35 / 2}}},
                {"double V",
                 {{Position::Upper, 3.1, 35}, {Position::Middle, 2.2, 0}, {Position::Lower, 4.7, 40}},
                 {{Position::Upper, 3.1, 35}, {Position::Middle, 2.2, 0}, {Position::Lower, 4.7, 40}},
                 1.7,
                 {{Position::Upper, 1.7 * 5.3 + 3.1 * 3.1 * tan35}, {Position::Lower, 1.7 * 4.7 + 4.7 * 4.7 * tan40}}},
                {"square", square, square, 1.7, {{Position::Middle, 17}}},
                {"touching", square, square, 0, {}}};
    for (double y = 0; const auto& [how, first, second, opening, sections] : rows) {
        const Butt plates(10, y += 300);
        const FEATURE_RECORD* joint = join({plates.left, plates.right});
        prepare(joint, first, second, opening);
        EXPECT_TRUE(joint->AskDiagnostics().empty()) << how; // their lands face each other
        const tag_t curve = FREC_ask_rm_children(*joint).at(0);
        // Taken before the first weld is made, so the list shows the joint while all its bevels
        // are still empty.
        const auto openings = Weld::Bevels::GetOpenings(curve);
        // The loop reads the openings by the index of the expected sections, so a wrong count has
        // to end the test here. For the touching plates the count of 0 is the whole check.
        ASSERT_EQ(openings.size(), sections.size()) << how;
        for (std::size_t i = 0; i < sections.size(); ++i) {
            EXPECT_EQ(openings[i].at, sections[i].first) << how;
            EXPECT_EQ(openings[i].misfit, "") << how;
            // The welds are made one after the other, so the second one is fitted beside the
            // first, which has already filled the land.
            EXPECT_NEAR(fill(curve, int(i)), 200 * sections[i].second, 0.01) << how;
        }
    }
}

// The gap between them gets wider below, and each weld is as wide as it is there.
TEST_F(FilledBevels, FillTheGapBetweenPlatesThatFoldALittle) {
    const double fold = 0.83 * degrees, opening = 1.7;
    const tag_t left = plate({0, 0, -10}, {100, 200, 0}, Z);
    const BV_ENTITY_t solid = BV_BODY_create_solid_block(Point3{50, 100, -10} * mm, Z, X, 100 * mm, 200 * mm, 10 * mm);
    const Vector3 up{std::sin(fold) * -1, 0, std::cos(fold)};
    // The plate turns about its upper edge, which stays at x = 100 where the left plate ends. At
    // the bottom its end has moved off by 10 * sin(0.83 degrees) = 0.14, and this is what makes
    // the gap wider below.
    BV_BODY_transform(solid, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, Point3{100, 0, 0} * mm, cross(Y, up), Y)));
    const FEATURE_RECORD* joint = join({left, adopt(solid, up, 10)});
    const Steps steps{{Position::Upper, 3.1, 35}, {Position::Middle, 2.2, 0}, {Position::Lower, 4.7, 40}};
    prepare(joint, steps, steps, opening);
    const tag_t curve = FREC_ask_rm_children(*joint).at(0);
    // Takes the corners of the left plate's wall from top to bottom, with the origin at the top in
    // the middle of the gap. The other wall is their mirror image turned by the fold.
    const auto area_between = [&](std::vector<Point2> wall) { // and the same one on the other plate
        const std::size_t n = wall.size();
        // The mirrored corners are added from the last to the first, so that the outline runs down
        // one wall and up the other without crossing itself. As n was taken before the list grows,
        // wall[i] is still a corner of the left plate.
        for (std::size_t i = n; i-- > 0;)
            wall.push_back({-wall[i].x * std::cos(fold) - wall[i].y * std::sin(fold),
                            wall[i].y * std::cos(fold) - wall[i].x * std::sin(fold)});
        double area = 0;
        // The signed area by the cross products of neighbouring corners. The remainder joins the
        // last corner to the first, and the sign depends on the sense of the outline, hence the
        // abs.
        for (std::size_t i = 0; i < 2 * n; ++i) {
            const Point2 &p = wall[i], &q = wall[(i + 1) % (2 * n)];
            area += (p.x * q.y - p.y * q.x) / 2;
        }
        return std::abs(area);
    };
    // The upper weld reaches down through bevel and land, 3.1 + 2.2 = 5.3, and the lower one
    // begins there. With half = 0.85 the upper wall starts at -0.85 - 3.1 * tan35 = -3.02.
    const double half = opening / 2, upper = area_between({{-half - 3.1 * tan35, 0}, {-half, -3.1}, {-half, -5.3}}),
                 lower = area_between({{-half, -5.3}, {-half - 4.7 * tan40, -10}});
    EXPECT_NEAR(fill(curve, 0), 200 * upper, 1);
    EXPECT_NEAR(fill(curve, 1), 200 * lower, 1);
}

// What cuts one end of such a run lies beside its other end, and has to spare that.
TEST_F(FilledBevels, GoAllRoundAnInsertWithASingleCorner) {
    using joint::at, joint::swept;
    const double rounding = 17.3, land = 1.9;
    joint::Outline outline = joint::box(113.4, 86.2, rounding);
    // Leaves one sharp corner in the outline, the only place where the closed run of the seam has
    // ends that meet.
    outline[0].radius = 0;
    // Each call makes a body of its own: one is cut out of the larger block, the other becomes the
    // insert. Both come from the same outline, so the walls touch all round.
    const auto insert = [&] { return swept(joint::flat(outline, at(0, 0, -10), X, Y), Z * 10); };
    const tag_t opened = adopt(joint::without(joint::block(-90, 90, -90, 90, -10, 0), insert()), Z, 10);
    const FEATURE_RECORD* seam = join({opened, adopt(insert(), Z, 10)});
    const Steps steps{{Position::Upper, 10 - land, 35}, {Position::Middle, land, 0}};
    prepare(seam, steps, steps);
    // A rounding replaces two straight pieces of 17.3 by a quarter of a circle, and so shortens
    // the outline by (2 - pi / 2) * 17.3 = 7.43. Three of them leave 399.2 - 22.3 = 376.9.
    const double round = 2 * (113.4 + 86.2) - 3 * (2 - std::numbers::pi / 2) * rounding;
    // Both plates have the bevel, so the section is a whole V. At a rounding the half in the
    // insert is shorter than the seam and the half in the outer plate longer by as much, so the
    // length of the seam itself serves for both.
    EXPECT_NEAR(fill(FREC_ask_rm_children(*seam).at(0), 0), round * std::pow(10 - land, 2) * tan35, 5);
}

// Their ends were sawn off askew, and meet at the bottom only.
TEST_F(FilledBevels, FillTheWedgeBetweenAskewEnds) {
    const double land = 2.1, slope = std::tan(4 * degrees);
    const tag_t left = plate({0, 0, 0}, {100, 200, 10}, -Z), right = plate({100, 0, 0}, {200, 200, 10}, -Z);
    // The sign mirrors the saw cut, so that each end leans back from the other. Each is off by
    // slope * z at the height z, and at z = 0 they still touch.
    for (const auto& [side, way] : {std::pair(left, -1.), {right, 1.}}) {
        const Vector3 end{-way * std::cos(4 * degrees), 0, std::sin(4 * degrees)};
        BV_BODY_boolean_2(PX_ask_ptag_of_ky_eid(side),
                          {BV_BODY_create_solid_block(Point3{100, 100, 0} * mm, end, Y, 400 * mm, 40 * mm, 20 * mm)},
                          {.function = BV_subtract});
    }
    const FEATURE_RECORD* joint = join({left, right});
    // The plates face down, so the steps count from z = 0 upward: first the land where the ends
    // meet, then the bevels that open towards z = 10.
    const Steps steps{{Position::Middle, land, 0}, {Position::Lower, 10 - land, 35}};
    prepare(joint, steps, steps);
    // A bevel starts at the height of the land, straight over the line where the plates touch,
    // while the sawn end is already off by slope * 2.1 there. The bevel catches up at 2.1 * tan35
    // / (tan35 - slope) = 2.33.
    const double crossing = land * tan35 / (tan35 - slope); // where the bevels leave the ends
    // Below the crossing the two sawn ends bound the groove, and two triangles make slope * 2.33 *
    // 2.33. Above it the bevels do, so their triangles count from the land without the tips below
    // the crossing. Together that is about 44.0.
    const double area = slope * std::pow(crossing, 2) + tan35 * (std::pow(10 - land, 2) - std::pow(crossing - land, 2));
    EXPECT_NEAR(fill(FREC_ask_rm_children(*joint).at(0), 0), 200 * area, 0.1);
}

TEST_F(FilledBevels, FillTheGapAsFarAsBothPlatesGo) {
    // The first plate goes from 0 to 200, and shared is the length that both have. The last row
    // has 200 - 141 = 59, and in the second row the longer plate adds nothing to the 200 of the
    // first.
    const struct {
        double from, to, shared;
    } seconds[] = {{0, 200, 200}, {-60, 270, 200}, {43, 161, 118}, {141, 300, 59}};
    for (double x = 0; const auto& [from, to, shared] : seconds) {
        x += 300;
        // This gap is there between the plates as modelled. Prepare gets no opening here, so the
        // 1.3 * 10 in the expected section comes from the plates themselves.
        const double gap = 1.3, land = 2.1;
        const tag_t left = plate({x, 0, -10}, {x + 100, 200, 0}, Z),
                    right = plate({x + 100 + gap, from, -10}, {x + 200, to, 0}, Z);
        const FEATURE_RECORD* joint = commit(shown({left, right}, Type::Any, 2)).at(0);
        const Steps steps{{Position::Upper, 10 - land, 35}, {Position::Middle, land, 0}};
        prepare(joint, steps, steps);
        const tag_t curve = FREC_ask_rm_children(*joint).at(0);
        // Any type was asked for, so this shows which one the plates got in spite of their gap.
        EXPECT_EQ(TextOf(curve, "Joint_Type"), "Butt");
        EXPECT_NEAR(fill(curve, 0), shared * (std::pow(10 - land, 2) * tan35 + gap * 10), 5) << shared;
    }
}

// The first weld has cut its bevel into the web by the time of the second, also at the end that is drawn down to the
// floor.
TEST_F(FilledBevels, OnBothSidesOfAWebThatStandsOverItsFloor) {
    // Twice the depth and the land make up the thickness, as in 5.2 + 1 + 5.2 = 11.4. The opening
    // is at least as large as the gap that the web stands over the floor, and in the third row
    // equal to it.
    const struct {
        double thickness, gap, opening, depth, land;
    } rows[] = {{11.4, 2, 3, 5.2, 1}, {8, 1.3, 2, 3.5, 1}, {8, 2, 2, 3.5, 1}, {11.4, 2, 3, 4.7, 2}};
    for (double x = 0; const auto& [thickness, gap, opening, depth, land] : rows) {
        x += 300;
        const tag_t floor = plate({x - 80, 0, -11.3}, {x + 90, 200, 0}, Z),
                    web = plate({x, 0, gap}, {x + thickness, 200, 93}, -X);
        const FEATURE_RECORD* joint = commit(shown({floor, web}, Type::Any, 2.5)).at(0);
        prepare(joint, {{Position::Upper, depth, 45}, {Position::Middle, land, 0}, {Position::Lower, depth, 45}}, {},
                opening);
        const tag_t curve = FREC_ask_rm_children(*joint).at(0);
        const double bevel = depth * depth / 2;
        // The height between web and floor counts as the opening, not as the gap of the model. In
        // the first row the bevel has 5.2 * 5.2 / 2 = 13.52, and the strip below bevel and land 3
        // * 6.2 = 18.6, which makes 32.12 for the section.
        EXPECT_NEAR(fill(curve, 0), 200 * (bevel + opening * (depth + land)), 0.1) << x;
        // The land was filled by the first weld, so only the strip under its own bevel is left for
        // the second: 13.52 + 3 * 5.2 = 29.12.
        EXPECT_NEAR(fill(curve, 1), 200 * (bevel + opening * depth), 0.1) << x;
    }
}

// The flange of a T-profile stands on a column. Its bevel on the side of the web goes on through that, and each weld
// there fills a half of it.
TEST_F(FilledBevels, GetAWeldOnEachSideOfAWeb) {
    const auto section = [](double depth) { return depth * depth / 2 * std::tan(37 * degrees); };
    // The flange is 82 wide. On the side of the web each weld gets 41, which is the 37.95 beside
    // the web and half of its 6.1. On the other side a single weld has all 82, and fills the land
    // too: 3.1 + 1.9 = 5.
    const struct {
        Steps steps;
        double opening;
        std::vector<double> volumes;
    } rows[] = {{{{Position::Middle, 1.9, 0}, {Position::Lower, 7.4, 37}}, 0, {41 * section(7.4), 41 * section(7.4)}},
                {{{Position::Upper, 3.1, 37}, {Position::Middle, 1.9, 0}, {Position::Lower, 4.3, 37}},
                 1.7,
                 {82 * (section(3.1) + 5 * 1.7), 41 * (section(4.3) + 4.3 * 1.7), 41 * (section(4.3) + 4.3 * 1.7)}}};
    for (double y = 0; const auto& [steps, opening, volumes] : rows) {
        y += 300;
        // Centred on y and reaching from x = 0 to 300, so that flange and web both end at the face
        // of the column.
        const auto block = [y](double low, double high, double width) {
            return BV_BODY_create_solid_block(Point3{150, y, low} * mm, Z, X, 300 * mm, width * mm, (high - low) * mm);
        };
        const BV_ENTITY_t profile = block(0, 9.3, 82);
        BV_BODY_boolean_2(profile, block(9.3, 80, 6.1), {.function = BV_unite});
        // The flange is taken with its face down, so its lower side is the one where the web
        // stands.
        const tag_t column = plate({-14, y - 61, -30}, {0, y + 69, 100}, X), tee = adopt(profile, -Z, 9.3);
        CM_create_brep_frecs(CONTEXT_ask_work_part());
        const FEATURE_RECORD* joint = join({column, tee});
        prepare(joint, steps, {}, opening);
        const tag_t curve = FREC_ask_rm_children(*joint).at(0);
        // Two openings for the first row and three for the second, as the web parts the bevel on
        // its side in two.
        ASSERT_EQ(Weld::Bevels::GetOpenings(curve).size(), volumes.size());
        for (std::size_t i = 0; i < volumes.size(); ++i) EXPECT_NEAR(fill(curve, int(i)), volumes[i], 0.01) << i;
    }
}

TEST_F(FilledBevels, GoAllRoundAPipeAsWideAsItsFlat) {
    const double radius = 36.7, depth = 4.1;
    const BV_ENTITY_t pipe = joint::without(joint::rod(radius, 160, {}), joint::rod(radius - 5.2, 160, {}));
    // The flat reaches just as far to each side as the radius of the pipe, so at two places its
    // edge lies right under the outside of the pipe.
    const tag_t post = BREF::create(part, pipe).ask_tag(), flat = plate({-200, -radius, -9}, {200, radius, 0}, Z);
    const FEATURE_RECORD* seam = commit(shown({post, flat})).at(0);
    prepare(seam, {{Position::Upper, depth, 40}, {Position::Middle, 5.2 - depth, 0}}, {});
    // The triangle turned about the axis: its area times the way of its centre, which lies a third
    // of the depth in from the outside, at 36.7 - 4.1 / 3 = 35.33.
    const double due = depth * depth * tan40 / 2 * 2 * std::numbers::pi * (radius - depth / 3);
    EXPECT_NEAR(fill(FREC_ask_rm_children(*seam).at(0), 0), due, 0.01 * due);
}

// A tube that leans on its plate loses another section at each place, and so do its segments. They lie beside each
// other here, but for a hair.
TEST_F(FilledBevels, OfAnIntermittentWeldArePiecesOfWhatWasTakenOff) {
    const auto rod = [](double radius) {
        const Vector3 way{std::sin(31 * degrees), 0, std::cos(31 * degrees)};
        return BV_BODY_create_solid_cyl((Point3{} - way * 100) * mm, way, Y, radius * mm, 300 * mm);
    };
    const BV_ENTITY_t tube = rod(31.7);
    // The block ends at z = 0 and trims the tube flush with the floor. Its lengths bear no mm, as
    // the kernel takes metres: it is 1000 wide and 300 high.
    BV_BODY_boolean_2(tube, BV_list{rod(25.4), BV_BODY_create_solid_block(Point3{0, 0, -300} * mm, Z, X, 1, 1, 0.3)},
                      {.function = BV_subtract});
    const tag_t leaning = BREF::create(part, tube).ask_tag(), floor = plate({-90, -80, -12}, {90, 80, 0}, Z);
    CM_create_brep_frecs(part);
    const FEATURE_RECORD* joint = join({leaning, floor});
    prepare(joint, {{Position::Upper, 5.1, 45}, {Position::Middle, 1.2, 0}}, {});
    const tag_t curve = FREC_ask_rm_children(*joint).at(0);
    const double taken = taken_off(leaning);
    // Each of the four is shorter than a quarter of the curve by 0.01, so that they stay separate
    // bodies. The four hairs that stay open are far below the tolerance of the sum.
    const std::vector volumes = fill(curve, 0, 4, DIE_ADD_ask_arc_length(curve) / 4 - 0.01);
    ASSERT_EQ(volumes.size(), 4u);
    EXPECT_NEAR(total(volumes, std::identity{}), taken, 0.002 * taken);
    // Guards against segments that all have one average section: their sum could still be right,
    // but they would be nearly equal.
    EXPECT_GT(std::ranges::max(volumes), 1.5 * std::ranges::min(volumes));
}

// On its heel a tube may lean by more than the bevel opens: there it loses nothing, and least of all its land.
// Elsewhere the bevel is higher than the floor is beside the root, seen along the tube.
TEST_F(FilledBevels, SpareTheHeelOfATubeThatLeansFar) {
    const double outside = 40, inside = 32.1, depth = 2.9;
    // At 45 and 45 the bevel just closes at the heel. At 52 and 30 it would open by tan30 - tan52
    // = -0.70 there, so a part of the wall round the heel has to stay whole.
    const struct { double lean, angle; } rows[] = {{45, 45}, {-45, 45}, {52, 30}};
    for (double x = 0; const auto& [lean, angle] : rows) {
        x += 500;
        const Vector3 axis{std::sin(lean * degrees), 0, std::cos(lean * degrees)};
        const auto rod = [&](double radius) {
            return BV_BODY_create_solid_cyl((Point3{x, 0, 0} - axis * 150) * mm, axis, Y, radius * mm, 0.35);
        };
        const BV_ENTITY_t tube = rod(outside);
        BV_BODY_boolean_2(
            tube, BV_list{rod(inside), BV_BODY_create_solid_block(Point3{x, 0, -300} * mm, Z, X, 0.49, 0.49, 0.3)},
            {.function = BV_subtract});
        const tag_t leaning = BREF::create(part, tube).ask_tag(),
                    floor = plate({x - 120, -80, -12}, {x + 120, 80, 0}, Z);
        CM_create_brep_frecs(part);
        const FEATURE_RECORD* joint = join({leaning, floor});
        prepare(joint, {{Position::Upper, depth, angle}, {Position::Middle, outside - inside - depth, 0}}, {});
        double area = 0; // of sections along the axis, all round
        constexpr int steps = 720;
        for (int i = 0; i < steps; ++i) {
            const double round = 2 * std::numbers::pi * i / steps, slope = std::tan(lean * degrees);
            // The height between bevel and floor, measured along the tube for each millimetre of
            // depth. The root runs aslant round the tube, which stretches the bevel by the hypot,
            // and the rise of the floor across the wall is taken off. Opposite the heel at 45 and
            // 45 that leaves 1 + 1 = 2.
            const double opens =
                std::tan(angle * degrees) * std::hypot(1, slope * std::sin(round)) - slope * std::cos(round);
            // Where the value is negative nothing is cut, and without the max the heel would take
            // away from the rest. Dividing by the steps makes this the mean section, which is then
            // multiplied by the way round.
            area += std::max(0., opens) * depth * depth / 2 / steps;
        }
        const double taken = taken_off(leaning), due = area * 2 * std::numbers::pi * (outside - depth / 3);
        EXPECT_NEAR(taken, due, 0.03 * due) << lean;
        // The weld is held to what the tube really lost, ten times and more closer than the
        // section worked out above.
        EXPECT_NEAR(fill(FREC_ask_rm_children(*joint).at(0), 0), taken, 0.002 * taken) << lean;
    }
}

// The thicker plate tapers down to the thinner one, on the far side of the bevels.
TEST_F(FilledBevels, TakeNoTaperForAGroove) {
    const tag_t thin = plate({0, 0, 0}, {100, 173, 9.7}, -Z), thick = plate({100, 0, 0}, {200, 173, 16.1}, -Z);
    CM_create_brep_frecs(CONTEXT_ask_work_part());
    const FEATURE_RECORD* joint = join({thin, thick});
    // Each list adds up to its own plate: 7.6 + 2.1 = 9.7, and with the taper of 6.4 it is 16.1.
    std::array steps{Steps{{Position::Upper, 7.6, 35}, {Position::Middle, 2.1, 0}},
                     Steps{{Position::Upper, 7.6, 35}, {Position::Middle, 2.1, 0}, {Position::LowerChamfer, 6.4, 76}}};
    // The joint may count its plates in another order than they were given, and the steps go by
    // the order of the joint. The thicker plate has to get the list with the taper.
    if (parms_of<Weld::JointSplit>(joint)->AskPlateThickness(Side::First) > 10) std::swap(steps[0], steps[1]);
    prepare(joint, steps[0], steps[1], 1.9);
    // Only the V and the opening through the thinner plate count: 1.9 * 9.7 + 7.6 * 7.6 * tan35 =
    // 58.87. The taper is missing from the sum on purpose, as it must stay empty.
    EXPECT_NEAR(fill(FREC_ask_rm_children(*joint).at(0), 0), 173 * (1.9 * 9.7 + 7.6 * 7.6 * tan35), 0.1);
}

// With any root opening: such a groove would be narrower at its mouth than at its root.
TEST_F(FilledBevels, AreRefusedWhereThePlateLeansFarther) {
    const char* const leans = "the plate leans farther than its bevel opens";
    // The web leans by 30 degrees, so a bevel of 20 can't open and one of 35 can. The opening of
    // 1.3 appears with both, which shows that it doesn't decide the matter.
    const struct {
        double angle, opening;
        const char* misfit;
    } rows[] = {{20, 0, leans}, {20, 1.3, leans}, {35, 1.3, ""}};
    const double lean = 30 * degrees;
    for (double y = 0; const auto& [angle, opening, misfit] : rows) {
        y += 300;
        const Vector3 up{std::sin(lean), 0, std::cos(lean)};
        const BV_ENTITY_t web =
            BV_BODY_create_solid_block((Point3{100, y, 0} - up * 50) * mm, up, cross(Y, up), 0.0097, 0.12, 0.15);
        BV_BODY_boolean_2(web, BV_BODY_create_solid_block(Point3{100, y, -100} * mm, Z, X, 0.4, 0.2, 0.1),
                          {.function = BV_subtract});
        const tag_t floor = plate({0, y - 60, -12}, {200, y + 60, 0}, Z), standing = adopt(web, cross(Y, up), 9.7);
        CM_create_brep_frecs(CONTEXT_ask_work_part());
        const FEATURE_RECORD* joint = join({floor, standing});
        enter(joint, {{Position::Upper, 7.6, angle}, {Position::Middle, 2.1, 0}}, {}, opening);
        // An opening that can't be filled is still listed, and says why in its misfit. An empty
        // text means that it fits.
        EXPECT_EQ(Weld::Bevels::GetOpenings(FREC_ask_rm_children(*joint).at(0)).at(0).misfit, misfit) << opening;
    }
}

// Its wall of 5 is 6 thick across the roundings of 7.5 and 5.
TEST_F(FilledBevels, ReachThroughTheCornersOfAHotFinishedTube) {
    // Along none of the axes of the part, so that nothing can rely on a tube that stands upright.
    const Vector3 axis = unit(Vector3{0.3, 1, 0.5});
    const Vector3 out = VEC3_ask_perpendicular(axis);
    const auto block = [&](double width, double from, double height, double rounding) {
        const BV_ENTITY_t solid =
            BV_BODY_create_solid_block((Point3{} + axis * from) * mm, axis, out, width * mm, width * mm, height * mm);
        shapes::rounded(solid, rounding, axis);
        return solid;
    };
    const BV_ENTITY_t post = block(80, 0, 213, 7.5);
    BV_BODY_boolean_2(post, block(70, 0, 213, 5), {.function = BV_subtract});
    const tag_t tube = BREF::create(part, post).ask_tag(), floor = BREF::create(part, block(190, -12, 12, 0)).ask_tag();
    CM_create_brep_frecs(part);
    prepare(join({tube, floor}), {{Position::Upper, 3.5, 35}, {Position::Middle, 1.5, 0}}, {}, 1);
    // The bevel follows four straight sides of 80 - 2 * 7.5 = 65 and four quarter circles, whose
    // way is that of the triangle's centre. The section is that of the whole wall, roundings taken
    // off. As the root opening is 1, its area is also the volume that the tube loses to it.
    const double around = 4 * 65 + 2 * std::numbers::pi * (7.5 - 3.5 / 3),
                 section = 80 * 80 - 70 * 70 - (4 - std::numbers::pi) * (7.5 * 7.5 - 25);
    EXPECT_NEAR(taken_off(tube), section + around * 3.5 * 3.5 * tan35 / 2, 5);
}

// Half of its foot stands on the floor, and the other half on a wall: its own wall bends along both joints.
TEST_F(FilledBevels, OfABraceInACornerFollowEachHalfOfItsFoot) {
    const struct {
        double outside, wall, lean, angle, land, gap;
    } rows[] = {{30.15, 5, 42, 35, 1, 1}, {30.15, 4, 66.4, 40, 1, 1.5}};
    for (double y = 0; const auto& [outside, wall, lean, angle, land, gap] : rows) {
        y += 500;
        const Vector3 axis{std::sin(lean * degrees), 0, std::cos(lean * degrees)};
        const auto rod = [&](double radius) {
            return BV_BODY_create_solid_cyl((Point3{0, y, 0} - axis * 150) * mm, axis, Y, radius * mm, 0.45);
        };
        const BV_ENTITY_t pipe = rod(outside);
        // The first block trims the pipe at the floor, the second at x = 0 where the wall would
        // be. No plate is made for the wall, so the joint has only the half of the foot on the
        // floor.
        BV_BODY_boolean_2(pipe,
                          BV_list{rod(outside - wall),
                                  BV_BODY_create_solid_block(Point3{0, y, -300} * mm, Z, X, 0.9, 0.49, 0.3),
                                  BV_BODY_create_solid_block(Point3{-300, y, 0} * mm, X, Y, 0.49, 0.9, 0.3)},
                          {.function = BV_subtract});
        const tag_t brace = BREF::create(part, pipe).ask_tag(), floor = plate({-12, y - 90, -12}, {240, y + 90, 0}, Z);
        CM_create_brep_frecs(part);
        const FEATURE_RECORD* joint = join({brace, floor});
        prepare(joint, {{Position::Upper, wall - land, angle}, {Position::Middle, land, 0}}, {}, gap);
        double due = 0; // of sections along the axis
        constexpr int steps = 200;
        for (int i = 0; i < steps; ++i)
            for (int k = 0; k < steps; ++k) {
                // The middle of a cell of the wall, half way round. The value above is the
                // distance from the root towards the outside, and is negative within the land,
                // where only the gap opens.
                const double round = std::numbers::pi * (i + 0.5) / steps, deep = wall * (k + 0.5) / steps,
                             above = wall - land - deep, slope = std::tan(lean * degrees),
                             opens = gap + std::max(0., above) * std::tan(angle * degrees);
                // The lost height of a cell times its area. In the second row, where the floor
                // rises most, each millimetre takes tan66.4 - tan40 = 1.45 off the gap of 1.5, so
                // nothing is lost farther than 1.03 from the root.
                due += std::max(0., opens * std::hypot(1, slope * std::cos(round)) - slope * std::sin(round) * above) *
                       (outside - deep) * std::numbers::pi / steps * wall / steps;
            }
        const double taken = taken_off(brace);
        EXPECT_NEAR(taken, due, 0.05 * due) << lean;
        EXPECT_NEAR(fill(FREC_ask_rm_children(*joint).at(0), 0), taken, 0.002 * taken) << lean;
    }
}

// An end plate that is flush in a channel has a corner with each of its sides, round which the faces of both go on.
TEST_F(FilledBevels, EndWhereTheNextCornerOfTheSamePlatesBegins) {
    const auto block = [](double x, double y, double width, double height) {
        return BV_BODY_create_solid_block(Point3{x, y, 0} * mm, Z, X, width * mm, height * mm, 0.213);
    };
    // Leaves three walls of 5.3 and an open side. The end plate fills the space between them
    // exactly and is as thick as they are, so it has a corner joint with each one.
    const BV_ENTITY_t channel = block(0, 0, 121.3, 71.9);
    BV_BODY_boolean_2(channel, block(0, 5.3, 110.7, 71.9), {.function = BV_subtract});
    const tag_t hood = BREF::create(part, channel).ask_tag(), end = plate({-55.35, -30.65, 0}, {55.35, 35.95, 5.3}, -Z);
    CM_create_brep_frecs(part);
    const std::vector<FEATURE_RECORD*> joints = commit(shown({hood, end}));
    ASSERT_EQ(joints.size(), 3u);
    const Steps steps{{Position::Upper, 4.1, 30}, {Position::Middle, 1.2, 0}};
    // All three are prepared before the first is filled, so that the loss of both plates can be
    // measured while no weld is there.
    for (const FEATURE_RECORD* joint : joints) prepare(joint, steps, steps);
    const double taken = taken_off(hood) + taken_off(end);
    double filled = 0;
    for (const FEATURE_RECORD* joint : joints) {
        const tag_t curve = FREC_ask_rm_children(*joint).at(0);
        // Has to come before the curve's own weld is made. In the later rounds the welds of the
        // neighbours are already there, and must not be counted as lying along this curve.
        EXPECT_TRUE(Weld::Bevels::GroovesAlong(curve).empty()); // the weld of another joint
        filled += fill(curve, 0);
    }
    // Holds only if the welds neither overlap at the two inner corners of the channel nor leave a
    // hole there.
    EXPECT_NEAR(filled, taken, 0.1);
}

// Its wall reaches 1.1 over the bore, and loses a ring of which the section has its middle a third from the outside.
TEST_F(FilledBevels, UnderAPipeThatHardlyRestsOnItsFlange) {
    const auto ring = [&](double from, double height, double outside, double inside) {
        const auto rod = [&](double radius) {
            return BV_BODY_create_solid_cyl(Point3{0, 0, from} * mm, Z, X, radius * mm, height * mm);
        };
        const BV_ENTITY_t solid = rod(outside);
        BV_BODY_boolean_2(solid, rod(inside), {.function = BV_subtract});
        return BREF::create(part, solid).ask_tag();
    };
    const tag_t pipe = ring(0, 143, 61.3, 52.1), flange = ring(-14, 14, 111, 60.2);
    CM_create_brep_frecs(part);
    const FEATURE_RECORD* joint = join({pipe, flange});
    // The bevel reaches in to a radius of 61.3 - 8.1 = 53.2, while the bore begins at 60.2. Most
    // of the groove therefore has no flange under it, and its weld must still be whole.
    prepare(joint, {{Position::Upper, 8.1, 45}, {Position::Middle, 1.1, 0}}, {});
    const double section = 8.1 * 8.1 / 2, around = 2 * std::numbers::pi * (61.3 - 8.1 / 3);
    EXPECT_NEAR(fill(FREC_ask_rm_children(*joint).at(0), 0), section * around, 0.005 * section * around);
}

// Of a long web, which runs on over all of them, and may be sniped where a flange begins.
TEST_F(FilledBevels, LieWhereAWebStandsOnItsFlange) {
    // The web goes from 0 to 900, and the weld only as far as both go. The flange from -50 gives
    // 31.7, and the snipe shortens the last row to 41.9 - 13.3 = 28.6.
    const struct {
        double low, high, snipe, length; // of the flange, of the web, and of the weld
    } rows[] = {{103.2, 151.9, 0, 48.7}, {511.3, 533.7, 0, 22.4}, {-50, 31.7, 0, 31.7}, {0, 41.9, 13.3, 28.6}};
    for (double y = 0; const auto& [low, high, snipe, length] : rows) {
        y += 300;
        const BV_ENTITY_t web = BV_BODY_create_solid_block(Point3{450, y, 0} * mm, Z, X, 900 * mm, 7.3 * mm, 80 * mm);
        const Vector3 out = (X + Z) / std::sqrt(2);
        // The block ends at the plane where x + z equals the snipe. With a snipe of 0 this plane
        // only touches the corner of the web and takes nothing off.
        const Point3 corner = Point3{snipe / 2, y, snipe / 2} - out * 100.;
        BV_BODY_boolean_2(web, BV_BODY_create_solid_block(corner * mm, out, Y, 0.2, 0.2, 0.1),
                          {.function = BV_subtract});
        const tag_t flange = plate({low, y - 61, -9.3}, {high, y + 67, 0}, Z), standing = adopt(web, Y, 7.3);
        CM_create_brep_frecs(CONTEXT_ask_work_part());
        const FEATURE_RECORD* joint = join({flange, standing});
        prepare(joint, {{Position::Upper, 5.9, 45}, {Position::Middle, 1.4, 0}}, {});
        // Over the snipe the web juts out by as much as the height above the floor, so the bevel
        // cuts a small pyramid there beyond the length of the joint. It has 5.9 * 5.9 * 5.9 / 6 =
        // 34.2.
        const double above_snipe = snipe > 0 ? std::pow(5.9, 3) / 6 : 0;
        EXPECT_NEAR(fill(FREC_ask_rm_children(*joint).at(0), 0), length * 5.9 * 5.9 / 2 + above_snipe, 0.01) << low;
    }
}

// A stiffener with a snipe between a floor and a wall: the weld that comes first opens the snipe farther.
TEST_F(FilledBevels, AreAsLongAsTheJointBesideAnEarlierWeld) {
    constexpr double snipe = 21.3, depth = 5.9, low = 83.7, high = 97.3; // of the stiffener
    for (const int first : {0, 1}) {
        const double y = 300 * first;
        const BV_ENTITY_t web =
            BV_BODY_create_solid_block(Point3{low / 2, y, 0} * mm, Z, X, low * mm, 7.3 * mm, high * mm);
        const Vector3 out = (X + Z) / std::sqrt(2);
        BV_BODY_boolean_2(
            web, BV_BODY_create_solid_block((Point3{snipe / 2, y, snipe / 2} - out * 100.) * mm, out, Y, 0.2, 0.2, 0.1),
            {.function = BV_subtract});
        const tag_t floor = plate({0, y - 61, -9.3}, {161, y + 67, 0}, Z),
                    wall = plate({-11.7, y - 61, -9.3}, {0, y + 67, 153}, X), stiffener = adopt(web, Y, 7.3);
        CM_create_brep_frecs(CONTEXT_ask_work_part());
        const std::array joints{join({floor, stiffener}), join({wall, stiffener})};
        for (const FEATURE_RECORD* joint : joints)
            prepare(joint, {{Position::Upper, depth, 45}, {Position::Middle, 1.4, 0}}, {});
        // Both orders must give the same volumes: the joint with the floor has 83.7 - 21.3 = 62.4
        // and the one with the wall 97.3 - 21.3 = 76, each with its pyramid over the snipe.
        for (const int i : {first, 1 - first})
            EXPECT_NEAR(fill(FREC_ask_rm_children(*joints[i]).at(0), 0),
                        ((i ? high : low) - snipe) * depth * depth / 2 + std::pow(depth, 3) / 6, 0.01)
                << first << i;
    }
}

// A seam of 81.7 ends at one of 197.3. Where they cross their V grooves have a part in common, which only one weld
// fills.
TEST_F(FilledBevels, LeaveNoHoleWhereSeamsCross) {
    constexpr double depth = 8.6;
    const Steps steps{{Position::Upper, depth, 35}, {Position::Middle, 1.4, 0}};
    // At a height h over the root the short V is 2 * h * tan35 wide, and the long one reaches h *
    // tan35 into it. Summed over the depth of 8.6 their common part is 207.9, which the two
    // lengths count twice.
    const double section = depth * depth * tan35, common = 2 * tan35 * tan35 * std::pow(depth, 3) / 3;
    // Each of the three joints comes first once and last once, so the common part falls to another
    // weld each time while the sum stays the same.
    for (double y = 0; const std::array<int, 3>& order : {std::array{0, 1, 2}, {1, 2, 0}, {2, 0, 1}}) {
        y += 300;
        const tag_t left = plate({-90, y, -10}, {0, y + 81.7, 0}, Z),
                    right = plate({0, y, -10}, {107.3, y + 81.7, 0}, Z),
                    through = plate({-90, y - 70, -10}, {107.3, y, 0}, Z);
        CM_create_brep_frecs(CONTEXT_ask_work_part());
        const std::array joints{join({left, right}), join({left, through}), join({right, through})};
        for (const FEATURE_RECORD* joint : joints) prepare(joint, steps, steps);
        double filled = 0;
        for (const int i : order) filled += fill(FREC_ask_rm_children(*joints[i]).at(0), 0);
        EXPECT_NEAR(filled, section * (81.7 + 197.3) - common, 1) << order[0];
    }
}

TEST_F(FilledBevels, OfAnotherShapeAreRefusedWithTheReason) {
    const Butt plates;
    const FEATURE_RECORD* joint = join({plates.left, plates.right});
    prepare(joint, {{Position::Upper, 7.9, 35}, {Position::Middle, 2.1, 0}},
            {{Position::Upper, 7.9, 40}, {Position::Middle, 2.1, 0}});
    const tag_t curve = FREC_ask_rm_children(*joint).at(0);
    EXPECT_EQ(Weld::Bevels::GetOpenings(curve).at(0).misfit, "the plates have bevels of different angles");
    // The same curve and index that GetOpenings lists with a misfit can't be filled, and the
    // builder refuses with a fault of its own.
    EXPECT_EQ(code_of([&] { fill(curve, 0); }), Fault::no_groove_in_bevels);
    // Changes only what the plate says of its thickness. The bevels still differ in their angles,
    // but the misfit now names the thickness.
    Attr::SetUserAttribute(plates.left, "THICKNESS", 12.3);
    EXPECT_EQ(Weld::Bevels::GetOpenings(curve).at(0).misfit, "they are made for a plate of another thickness");
    // There is one opening, so the index 1 is refused as such, before any misfit matters.
    EXPECT_EQ(code_of([&] { fill(curve, 1); }), Fault::index_out_of_range);
}

// A weld of an older part does not say whose bevels it fills.
TEST_F(FilledBevels, TakeNoOtherDepthWhateverTheirWeldSaysOfThem) {
    const Butt plates(10, 300);
    const FEATURE_RECORD* joint = join({plates.left, plates.right});
    const Steps steps{{Position::Upper, 7.9, 35}, {Position::Middle, 2.1, 0}};
    prepare(joint, steps, steps);
    const tag_t curve = FREC_ask_rm_children(*joint).at(0);
    fill(curve, 0);
    // The weld was made last, so its body is the last one in the part.
    FEATURE_RECORD* weld = FREC_ask_root_frec_of_body(OM::objects_of<BREF>(0).back());
    // The older record has to come second, as the shortened rows are not restored.
    for (const bool is_older : {false, true}) {
        if (is_older)
            for (auto* row : OM::objects_of<GenericItem<ItemKind::Integer>>(0))
                if (row->size() == 22) row->resize(21);
        WeldJA::WeldGrooveBuilder& b = *WeldJA::WeldGrooveBuilderFactory::Create(nullptr, weld);
        // Differs from the bevels, which are 7.9 deep. Fitting must still find the curve whose
        // bevels the weld fills, with the full record and with the shortened one.
        EXP_edit_exp(*b.GetPenetrationDepth(), "5");
        EXPECT_EQ(b.FitToBevels(), curve) << is_older;
        // Without a Commit, so the second round starts from the same weld and enters the depth
        // again.
        b.Destroy();
    }
}
