// Hollow sections and beams that meet end to end, as scripts join, bevel and weld them.
#include "host/math/unit.h"
#include "tests/jobs/point/sheets.h"
#include "tests/shapes.h"
#include "tests/shapes/shapes.h"
#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <numbers>
#include <regex>

namespace {
constexpr Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};

struct Members : Sheets {
    std::string script(const std::string& words) const {
        const Outcome o = seam("run " + in_tree("app/scripts/") + words + " -o lap.prt");
        return o.out + o.err;
    }
    static double volume(const std::string& welded) { // of the first weld that a script tells of
        const auto at = welded.find("  ");
        return at == welded.npos ? 0 : std::stod(welded.substr(at));
    }
    // Along z from 0; `width` runs along x.
    static BV_ENTITY_t rounded(double width, double height, double radius, double length) {
        return shapes::rounded(box({-width / 2, -height / 2, 0}, {width / 2, height / 2, length}), radius);
    }
    static BV_ENTITY_t hollow(double width, double height, double wall, double radius, double length) {
        return without(rounded(width, height, radius, length),
                       rounded(width - 2 * wall, height - 2 * wall, radius - wall, length));
    }
    static void put_end_to_end(BV_ENTITY_t first, BV_ENTITY_t second, bool somewhere) { // both 311 long
        BV_BODY_transform(second, BV_TRANSF_create_translation({0, 0, 0.311}));
        const Vector3 along = unit(Vector3{0.3, -0.7, 0.5}), across = unit(cross(along, z));
        for (const BV_ENTITY_t member : somewhere ? BV_list{first, second} : BV_list{})
            BV_BODY_transform(member, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, {1.2345, -0.777, 0.0913}, across,
                                                                         cross(along, across))));
    }
    // A frame in the plane of x and y, of equal members that are cut off where each corner is halved.
    static BV_list mitred(const std::vector<Point3>& corners, BV_ENTITY_t profile) {
        const std::size_t n = corners.size();
        const auto way = [&](std::size_t i) { return unit(corners[(i + 1) % n] - corners[i % n]); };
        BV_list frame;
        for (std::size_t i = 0; i < n; ++i) {
            const Vector3 along = way(i), out = cross(along, z);
            const BV_ENTITY_t member = BV_ENTITY_copy(profile);
            BV_BODY_transform(member, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, (corners[i] - along * 500) * 1e-3,
                                                                         out, cross(along, out))));
            for (const auto& [end, beyond] :
                 {std::pair{corners[i], -along - way(i + n - 1)}, {corners[(i + 1) % n], along + way(i + 1)}})
                BV_BODY_boolean_2(
                    member, BV_BODY_create_solid_block(end * 1e-3 + unit(beyond) * 2 - z, z, unit(beyond), 4, 8, 2),
                    {.function = BV_subtract});
            frame.push_back(member);
        }
        BV_ENTITY_delete(profile);
        return frame;
    }
    const std::vector<Point3> square{{0, 0, 0}, {814.6, 0, 0}, {814.6, 814.6, 0}, {0, 814.6, 0}},
        triangle{{0, 0, 0}, {803.1, 0, 0}, {407.3, 511.9, 0}}; // two corners of 52 degrees
};
} // namespace

// The smaller piece of its end is as high as broad, and no bar.
TEST_F(Members, APlateWhoseEndLiesInPiecesIsJoinedAllAlong) {
    const BV_ENTITY_t left = box({-120, 0, 0}, {0, 139.7, 10.3});
    BV_BODY_boolean_2(left, box({-120, 139.7, 0}, {0, 150, 10.3}), {.function = BV_unite});
    part("lap", {left, box({0, 0, 0}, {97, 150, 10.3})});
    EXPECT_HOLDS(script("joints.js lap.prt"), "Butt  lap_0  150 mm  ");
}

// The tube stands on the flat of the chord, 38 wide: of its wall 145.1 mm2 lie there on either side, above which 1.6 mm
// are taken off, and with the bevel 90.1 mm3 more. The border of the flat is many times as long as the tube is wide.
TEST_F(Members, ARoundTubeOnANarrowFlatHasBothItsJointsFilledWhereverItStands) {
    for (const double along : {307.3, 360.1, 420.2, 497.6}) {
        const BV_ENTITY_t chord = hollow(50, 50, 4, 6, 700);
        BV_BODY_transform(chord, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, {0, 0, -0.025}, y, z)));
        std::filesystem::remove(dir / "lap.prt");
        part("lap", {chord, without(rod({along, 0, 0}, 24.15, 300), rod({along, 0, -1}, 20.95, 302))});
        script("joints.js lap.prt");
        script("bevel.js lap.prt lap_0-lap_1 40 1 1.6");
        EXPECT_EQ(script("groove.js lap.prt lap_0-lap_1"), "welded SPW2  322.245 mm3\nwelded SPW3  322.245 mm3\n")
            << along;
    }
}

// The same in a workset, where the joint lies with the post, and each weld with the chord. The post was put in its
// place there.
TEST_F(Members, ARoundTubeInAnotherSubsetHasItsJointsFilledAsInOnePart) {
    const BV_ENTITY_t chord = hollow(50, 50, 4, 6, 700);
    BV_BODY_transform(chord, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, {0, 0, -0.025}, y, z)));
    part("chord", {chord});
    part("post", {without(rod({307.3, 40, -60}, 24.15, 300), rod({307.3, 40, -61}, 20.95, 302))});
    ASSERT_EQ(seam("run " + in_tree("app/scripts/workset.js") + " lap post chord").err, "");
    write("move.js", "var part = QVOpen.find('');"
                     "QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(part.GetComponents()[0],"
                     "                                                        {X: 0, Y: -40, Z: 60});");
    ASSERT_EQ(seam("run move.js lap.prt -o lap.prt").err, "");
    script("joints.js lap.prt");
    const std::string joints = "WeldingJoint_000001 WeldingJoint_000002";
    script("bevel.js lap.prt " + joints + " 40 1 1.6");
    EXPECT_HOLDS(script("groove.js lap.prt " + joints),
                 "welded ArcGrooveWeld_000003  322.245 mm3\nwelded ArcGrooveWeld_000004  322.245 mm3\n");
    EXPECT_HOLDS(script("groove.js lap.prt ArcGrooveWeld_000003 3.9"),
                 "ArcGrooveWeld_000003 fills the bevels of WeldingJoint_000001");
}

// Their inner sides lie 1 mm apart above and below the corner, and 1.4 beside it.
TEST_F(Members, MitredTubesOfOtherWallsAndRoundingsMeetAtCorners) {
    BV_list thin = mitred(square, hollow(70, 50, 4, 6, 2000)), thick = mitred(square, hollow(70, 50, 5, 7.5, 2000));
    std::swap(thin[1], thick[1]);
    BV_ENTITY_delete(thick);
    part("lap", thin);
    const std::string joints = script("joints.js lap.prt");
    EXPECT_EQ(joints.find("Butt"), joints.npos) << joints;
    EXPECT_HOLDS(joints, "Corner  lap_0  ");
}

// A post as wide as its chord has joints along two walls, between its roundings. Both lie turned in the assembly.
TEST_F(Members, AWallOfATurnedComponentIsBevelledUpToItsRoundings) {
    const BV_ENTITY_t chord = shapes::rounded(box({-100, -15.3, -30.6}, {100, 15.3, 0}), 3.1, x),
                      post = hollow(30.6, 30.6, 2.1, 3.1, 90);
    const Vector3 along = unit(Vector3{0.3, -0.7, 0.5}), across = unit(cross(along, z));
    const Matrix4 place = MTX4_csys_to_csys({}, x, y, {1.2345, -0.777, 0.0913}, across, cross(along, across));
    BV_STEP_write(
        dir / "lap.step",
        {.products = {{"lap", {}, {{1, place, {}}, {2, place, {}}}}, {"chord", {chord}, {}}, {"post", {post}, {}}},
         .roots = {0}});
    ASSERT_EQ(seam("new lap.step lap.prt").err, "");
    script("joints.js lap.prt");
    const std::string volume = fmt::format("{:.6g} mm3", 1.7 * 1.7 / 2 * (30.6 - 2 * 3.1));
    EXPECT_HOLDS(script("bevel.js lap.prt lap_0 45 0.4 0"), volume + " taken off\n");
    EXPECT_HOLDS(script("groove.js lap.prt lap_0"), "  " + volume + "\n");
}
// Inside the corner the flats get a fillet. The roundings above and below them are no ends of plates, however sharp it
// is.
TEST_F(Members, EachCornerOfAMitredFrameIsACorner) {
    const struct {
        const std::vector<Point3>& corners;
        double width, height, wall, radius;
        bool is_welded = false;
    } frames[] = {{square, 151, 101, 8.1, 16.2},        {square, 101, 151, 8.1, 16.2},
                  {square, 61.7, 97.3, 4.3, 8.6},       {square, 80.9, 80.9, 10.3, 15.1},
                  {square, 81.3, 40.7, 5.1, 7.7, true}, {triangle, 71, 51, 4.3, 8.6, true}};
    for (const auto& [corners, width, height, wall, radius, is_welded] : frames) {
        const auto n = std::ssize(corners);
        part("lap", mitred(corners, hollow(width, height, wall, radius, 2000)));
        const std::string joints = script("joints.js lap.prt");
        EXPECT_EQ(std::ranges::count(joints, '\n'), n) << width << joints;
        for (int i = 0; i < n; ++i) EXPECT_HOLDS(joints, fmt::format("Corner  lap_{}  ", i));
        if (!is_welded) continue;
        const std::string fillets = script("fillet.js lap.prt 3");
        const std::regex weld(fmt::format("welded .*  {:.6g} mm long\n", height - 2 * radius));
        EXPECT_EQ(std::distance(std::sregex_iterator(fillets.begin(), fillets.end(), weld), {}), n) << fillets;
    }
}
// Their ends lean apart inside the corner, and are no bevels all the same.
TEST_F(Members, MitredTubesTakeTheGrooveThatIsNamed) {
    constexpr double wall = 4.3, radius = 6.5;
    const BV_list frame = mitred(square, hollow(80.9, 70.3, wall, radius, 2000));
    part("lap", {frame[0], frame[1]});
    script("joints.js lap.prt");
    const std::string told = script("bevel.js lap.prt lap_0 30 1 0");
    EXPECT_HOLDS(told, fmt::format("a bevel groove {:.6g} deep at 45 degrees fits between their outer faces", wall));
    EXPECT_EQ(follow_commands(told).size(), 2u) << told; // without the joint and its bevels
    const std::string table = script("information.js lap.prt table");
    const double above_and_below = 2 * std::numbers::sqrt2 * (80.9 - 2 * radius) * wall * wall / 2;
    EXPECT_GT(volume(table.substr(table.find(" mm  "))), above_and_below) << table;
    script("joints.js lap.prt"); // their weld is no reason to delete it for bevels that would be refused, too
    EXPECT_HOLDS(script("bevel.js lap.prt lap_0 30 1 0"), "no groove weld fills bevels along lap_0: the plates fold");
}
// A foot plate lies across the outside of the corner, and leaves a groove above it and one below.
TEST_F(Members, AMitreBehindAFootPlateTakesAGrooveOnEitherSideOfThat) {
    constexpr double width = 80.9, wall = 4.3, radius = 6.5;
    const BV_list frame = mitred(square, hollow(width, 70.3, wall, radius, 2000));
    part("lap", {frame[0], frame[1], box({700, -width / 2 - 9.7, -47}, {873, -width / 2, 47})});
    const std::string told = script("fillet.js lap.prt 3");
    std::smatch grooves;
    ASSERT_TRUE(std::regex_search(told, grooves, std::regex(R"((groove\.js lap\.prt( \S+){4} bevel 4\.3 45) )")))
        << told;
    const std::string welded = script(grooves[1]);
    const double flat = std::numbers::sqrt2 * (width - 2 * radius) * wall * wall / 2;
    EXPECT_GT(volume(welded), flat) << welded;
    EXPECT_EQ(volume(welded), volume(welded.substr(welded.find('\n')))) << welded;
}
// The outer faces of a standing plate and of the end below it lean apart, and only that end limits the groove.
TEST_F(Members, ALeaningCornerTakesTheGrooveThatIsNamed) {
    const struct {
        double flat, standing, lean, depth;
    } corners[] = {{5.3, 13.3, 15, 5.3}, {13.3, 5.3, 15, 5.3}, {8.9, 17.3, -13, 8.9}};
    for (const auto& [flat, standing, lean, depth] : corners) {
        SCOPED_TRACE(fmt::format("{} on {}", standing, flat));
        const BV_ENTITY_t plate = box({0, 0, -100}, {standing, 231.7, 120});
        const Vector3 across{std::cos(lean * degrees), 0, -std::sin(lean * degrees)};
        BV_BODY_transform(plate, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, {}, across, y)));
        part("lap", {box({0, 0, -flat}, {157, 231.7, 0}), without(plate, box({-400, -400, -400}, {400, 400, 0}))});
        EXPECT_HOLDS(script("joints.js lap.prt"), "Corner  lap_0");
        const std::string told = script("bevel.js lap.prt lap_0 55 1.7 0"); // any other angle is as wrong
        ASSERT_EQ(follow_commands(told).size(), 2u) << told;
        const std::string table = script("information.js lap.prt table");
        const double expected = 231.7 * depth * depth / 2;
        EXPECT_NEAR(volume(table.substr(table.find(" mm  "))), expected, 1e-4 * expected) << table;
    }
}

// Bevels of 30 degrees leave a land of 1.5 at the inside of each wall. The weld lies between them: its section is
// worked out at the outside of the first, and its place tells how far it runs round the members.
TEST_F(Members, ThoseInLineAreWeldedFromOutside) {
    const auto pipe = [](double radius, double wall) {
        return without(rod({0, 0, 0}, radius, 311), rod({0, 0, -1}, radius - wall, 313));
    };
    const auto sharp = [](double x, double y, double wall) {
        return without(box({-x / 2, -y / 2, 0}, {x / 2, y / 2, 311}),
                       box({wall - x / 2, wall - y / 2, -1}, {x / 2 - wall, y / 2 - wall, 312}));
    };
    const auto many_sided = [](int sides, double deep) { // from each side to the middle
        std::vector<Point3> corners;
        const double step = 360. / sides * degrees;
        for (int i = 0; i < sides; ++i)
            corners.push_back(Point3{std::cos(i * step), std::sin(i * step), 0} * (deep * 1e-3 / std::cos(step / 2)));
        return shapes::prism(corners, z * 0.311);
    };
    constexpr double round = 2 * std::numbers::pi, slope = 1 / std::numbers::sqrt3;
    const double round_five = 10 * std::tan(36 * degrees);
    const struct {
        const char* name;
        BV_ENTITY_t first, second;
        double wall, next, step; // by which the outside of the second one stands out
        double length, growth;   // round the first one, and by how much longer it is 1 farther out
        const char* note;
    } cases[] = {
        {"pipes", pipe(69.85, 8.1), pipe(69.85, 8.1), 8.1, 8.1, 0, round * 69.85, round, ""},
        {"flush outside", pipe(69.85, 8.1), pipe(69.85, 10), 8.1, 10, 0, round * 69.85, round, "1.9 out of line\n"},
        {"flush inside", pipe(69.85, 8.1), pipe(71.75, 10), 8.1, 10, 1.9, round * 69.85, round, ""},
        {"flush nowhere", pipe(69.85, 8.1), pipe(70.85, 10), 8.1, 10, 1, round * 69.85, round, "0.9 out of line\n"},
        {"sharp tubes", sharp(83, 61, 4.1), sharp(83, 61, 4.1), 4.1, 4.1, 0, 288, 8, ""},
        {"flush outside", sharp(83, 61, 4.1), sharp(83, 61, 5.9), 4.1, 5.9, 0, 288, 8, "1.8 out of line\n"},
        {"flush inside", sharp(83, 61, 4.1), sharp(86.6, 64.6, 5.9), 4.1, 5.9, 1.8, 288, 8, ""},
        {"rounded tubes", hollow(61, 97, 4.3, 8.6, 311), hollow(61, 97, 4.3, 8.6, 311), 4.3, 4.3, 0,
         2 * (158 - 4 * 8.6) + round * 8.6, round, ""},
        {"flush inside", hollow(61, 97, 4.3, 8.6, 311), hollow(64.8, 100.8, 6.2, 10.5, 311), 4.3, 6.2, 1.9,
         2 * (158 - 4 * 8.6) + round * 8.6, round, ""},
        {"angles", without(box({0, 0, 0}, {60, 80, 311}), box({6.1, 6.1, -1}, {61, 81, 312})),
         without(box({0, 0, 0}, {60, 80, 311}), box({6.1, 6.1, -1}, {61, 81, 312})), 6.1, 6.1, 0, 140, 2, ""},
        {"five-sided bars", many_sided(5, 17.3), many_sided(5, 17.3), 17.3, 17.3, 0, 17.3 * round_five, round_five, ""},
        {"six-sided bars", many_sided(6, 14.89), many_sided(6, 14.89), 14.89, 14.89, 0, 14.89 * 12 * slope, 12 * slope,
         ""}};
    bool is_placed = false;
    for (const auto& [name, first, second, wall, next, step, length, growth, note] : cases) {
        SCOPED_TRACE(fmt::format("{} {} {}", name, wall, next));
        put_end_to_end(first, second, is_placed);
        part("lap", is_placed ? BV_list{second, first} : BV_list{first, second});
        const std::array names = is_placed ? std::array{"O3", "O2"} : std::array{"O2", "O3"};
        is_placed = !is_placed;
        EXPECT_HOLDS(script("fillet.js lap.prt 1.9"), fmt::format(" v {:.6g} 60 -o lap.prt", std::min(wall, next)));
        const std::string found = script("joints.js lap.prt");
        EXPECT_TRUE(found.starts_with("Butt  lap_0  ") && std::ranges::count(found, '\n') == 1) << found;
        const std::string bevelled = script("bevel.js lap.prt lap_0 30 1.5 0");
        EXPECT_HOLDS(bevelled, note);
        for (const auto& [member, thickness, out] : {std::tuple{names[0], wall, 0.}, {names[1], next, step}}) {
            const double deep = thickness - 1.5, due = deep * deep * slope / 2 * (length + growth * (out - deep / 3));
            const auto at = bevelled.find(member);
            ASSERT_NE(at, bevelled.npos) << bevelled;
            EXPECT_NEAR(volume(bevelled.substr(at)), due, 1e-4 * due) << member;
        }
        const double low = 1.5 - wall, its_low = step - next + 1.5; // where the bevels end
        const std::vector<Point2> section{{low * slope, 0}, {0, low}, {0, its_low}, {(step - its_low) * slope, step}};
        double area = 0, moment = 0;
        for (std::size_t i = 0; i < section.size(); ++i) {
            const Point2 &p = section[i], &q = section[(i + 1) % section.size()];
            const double twice = p.x * q.y - q.x * p.y;
            area += twice / 2;
            moment += twice * (p.y + q.y) / 6;
        }
        const double expected = std::abs(length * area + growth * moment);
        EXPECT_NEAR(volume(script("groove.js lap.prt lap_0")), expected, 1e-4 * expected);
        EXPECT_EQ(script("joints.js lap.prt"), "no new joints\n");
    }
}
// Half way round them lies a corner, where either side may be taken for the place of the weld.
TEST_F(Members, SharpTubesAreWeldedFromOutsideHoweverTheyAreTurned) {
    constexpr double wide = 74.4, high = 55.9, wall = 4.5, deep = wall - 1.1, slope = 1 / std::numbers::sqrt3;
    const double due = slope * deep * deep * (2 * (wide + high) - 8 * deep / 3);
    for (const Vector3& along : {Vector3{-0.7, -0.9, -0.2}, {0.9, 0.7, 0.3}}) {
        const Vector3 aside = unit(cross(along, y));
        BV_list tubes;
        for (const double from : {0., 150.})
            tubes.push_back(
                without(box({-wide / 2, -high / 2, from}, {wide / 2, high / 2, from + 150}),
                        box({wall - wide / 2, wall - high / 2, -1}, {wide / 2 - wall, high / 2 - wall, 301})));
        for (const BV_ENTITY_t tube : tubes)
            BV_BODY_transform(tube, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, {0.32, 0.03, -0.32}, aside,
                                                                       unit(cross(along, aside)))));
        part("lap", tubes);
        script("joints.js lap.prt");
        script("bevel.js lap.prt lap_0 30 1.1 0");
        EXPECT_NEAR(volume(script("groove.js lap.prt lap_0")), due, 1e-4 * due);
    }
}
// Its joint runs round it, too, but along its end.
TEST_F(Members, ATabInItsSlotIsBevelledByItsWholeThickness) {
    const BV_ENTITY_t plate = box({0, 0, 0}, {311, 203, 9.7}), web = box({31, 91, -131}, {271, 99.3, 0});
    BV_BODY_boolean_2(web, box({101, 91, 0}, {171, 99.3, 8.7}), {.function = BV_unite});
    part("lap", {without(plate, box({101, 91, -1}, {171, 99.3, 11})), web});
    const std::string found = script("joints.js lap.prt");
    EXPECT_HOLDS(found, "Butt  lap_2  156.6 mm");
    const std::string bevelled = script("bevel.js lap.prt lap_2 30 1.5 2");
    EXPECT_EQ(bevelled.find("out of line"), std::string::npos) << bevelled;
    double due = 0; // half the opening goes off down to the shoulders, which stay whole
    for (int i = 0; i < 8700; ++i) {
        const double off = std::min(1 + std::max(0., 6.8 - i * 0.001) / std::numbers::sqrt3, 8.3 / 2);
        due += (70 * 8.3 - (70 - 2 * off) * (8.3 - 2 * off)) * 0.001;
    }
    const auto at = bevelled.find("O3  ");
    ASSERT_NE(at, bevelled.npos) << bevelled;
    EXPECT_NEAR(volume(bevelled.substr(at)), due, 1e-3 * due);

    script("joints.js lap.prt");
    const std::string beside = script("bevel.js lap.prt lap_0 lap_1 45 1 0");
    EXPECT_HOLDS(beside, "lap_1  O3  ");
    EXPECT_NEAR(volume(script("bevel.js lap.prt lap_2 30 1.5 2").substr(at)), due, 1e-3 * due)
        << "after those beside it";
}
// Both end in the same plane, and the bevel of one stays off the other.
TEST_F(Members, OfTwoTabsEachIsFilledAlone) {
    BV_ENTITY_t plate = box({-27, -62, -9.7}, {213, 67, 0});
    const BV_ENTITY_t web = box({0, -4.7, 0}, {171, 4.7, 98});
    for (const double from : {20.7, 117.9}) {
        plate = without(plate, box({from, -4.7, -11}, {from + 22.3, 4.7, 1}));
        BV_BODY_boolean_2(web, box({from, -4.7, -9.7}, {from + 22.3, 4.7, 0}), {.function = BV_unite});
    }
    BV_BODY_simplify_geom(web);
    part("lap", {plate, web});
    const std::string found = script("joints.js lap.prt");
    std::smatch tab;
    ASSERT_TRUE(std::regex_search(found, tab, std::regex("Butt  (lap_\\d)  63.4 mm"))) << found;
    const std::string cut = script("bevel.js lap.prt " + tab.str(1) + " 30 0 0");
    const auto at = cut.find("O3  ");
    ASSERT_NE(at, cut.npos) << cut;
    const double due = volume(cut) + volume(cut.substr(at));
    EXPECT_NEAR(volume(script("groove.js lap.prt " + tab.str(1))), due, 1e-3 * due) << cut;
}
// The weld on one side of it is no farther from the joint on the other side than that of a thick plate may be.
TEST_F(Members, ATabThatStandsOutOfItsSlotIsWeldedOnBothSides) {
    const BV_ENTITY_t web = box({-70, -3.15, 0}, {70, 3.15, 60.6});
    BV_BODY_boolean_2(web, box({-30.2, -3.15, -14.1}, {30.2, 3.15, 0}), {.function = BV_unite});
    part("lap", {without(box({-90, -60, -9.3}, {90, 60, 0}), box({-30.2, -3.15, -15}, {30.2, 3.15, 15})), web});
    const std::string found = script("joints.js lap.prt");
    const std::regex along_slot("T-joint  (lap_\\d)  60.4 mm");
    const double due = 60.4 * 8.2 * 8.2 / 2;
    int welded = 0;
    for (std::sregex_iterator i(found.begin(), found.end(), along_slot), none; i != none; ++i, ++welded) {
        script("bevel.js lap.prt " + i->str(1) + " 45 1.1 0");
        EXPECT_NEAR(volume(script("groove.js lap.prt " + i->str(1))), due, 1e-4 * due);
    }
    EXPECT_EQ(welded, 2) << found;
}
// An angle that was typed with two decimals is off by 0.005 degrees, and a length by as many millimetres.
TEST_F(Members, ThoseThatAreDrawnALittleOffAreButtedAllTheSame) {
    const auto pipe = [](double from, double to) {
        return without(rod({0, 0, from}, 105.6, to - from), rod({0, 0, from - 1}, 93.1, to - from + 2));
    };
    const auto half = [&](double side) {
        return without(pipe(0, 200), box({-200, std::min(0., -side * 200), -1}, {200, std::max(0., -side * 200), 201}));
    };
    const struct {
        const char* name;
        BV_ENTITY_t first, second;
        double turned; // in degrees, round x
        Vector3 moved;
    } cases[] = {
        {"plates", box({-79, -200, 0}, {79, 0, 9.7}), box({-79, 0, 0}, {79, 200, 9.7}), 0.01, {}},
        {"plates that run into each other",
         box({-79, -200, 0}, {79, 0, 9.7}),
         box({-79, 0, 0}, {79, 200, 9.7}),
         0,
         {0, -0.2, 0}},
        {"plates that fold a little", box({-79, -200, 0}, {79, 0, 9.7}), box({-79, 0, 0}, {79, 200, 9.7}), 0.7, {}},
        {"pipes", pipe(-150, 0), pipe(0, 150), -0.02, {0.03, 0.01, -0.17}},
        {"halves of a pipe", half(-1), half(1), 0.01, {0, -0.13, 0}}};
    for (const auto& [name, first, second, turned, moved] : cases) {
        SCOPED_TRACE(name);
        const Vector3 across{0, std::cos(turned * degrees), std::sin(turned * degrees)};
        BV_BODY_transform(second, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, Point3{} + moved * 1e-3, x, across)));
        part("lap", {first, second});
        const std::string found = script("joints.js lap.prt");
        EXPECT_HOLDS(found, "Butt  lap_0  ");
        script("bevel.js lap.prt lap_0 30 1.5 2");
        const double welded = volume(script("groove.js lap.prt lap_0"));
        EXPECT_GT(welded, 0);
        if (std::string(name).starts_with("plates")) { // 158 * (8.2 * 8.2 * tan 30 + 2 * 9.7)
            EXPECT_NEAR(welded, 9199, 0.015 * 9199);
        }
    }
}

// Its corners turn by just the angle that parts others.
TEST_F(Members, AnEightSidedMastHasOneJointWithItsBasePlate) {
    const auto prism = [](double apothem, double turn) {
        const BV_ENTITY_t all = box({-200, -200, 0}, {200, 200, 300});
        for (int side = 0; side < 8; ++side) {
            const double angle = (45 * side + turn) * std::numbers::pi / 180;
            const Vector3 out{std::cos(angle), std::sin(angle), 0};
            BV_BODY_boolean_2(all, BV_BODY_create_solid_block(Point3{} + out * apothem, out, z, 2, 2, 2),
                              {.function = BV_subtract});
        }
        return all;
    };
    for (const double turn : {0., 22.5, 31., 44.}) {
        const BV_ENTITY_t mast = without(prism(0.07215, turn), prism(0.0645, turn));
        part("mast", {mast, box({-150, -150, -20}, {150, 150, 0})});
        const std::string found = script("joints.js mast.prt");
        EXPECT_EQ(std::ranges::count(found, '\n'), 1) << found;
        EXPECT_HOLDS(found, "478.168 mm"); // 8 * 144.3 * tan(22.5 degrees)
    }
}
// One runs through a hole in the wall of a vessel, one ends on a pipe, and may be as wide as that: its edge has a sharp
// corner on each side then. All joints run round on the outer surface.
TEST_F(Members, NozzlesAndBranchesAreWeldedAllRoundFromOutside) {
    const auto bored = [](double radius, double wall, double from, double to) {
        return without(rod({0, 0, from}, radius, to - from), rod({0, 0, from - 1}, radius - wall, to - from + 2));
    };
    const auto lying = [](BV_ENTITY_t tube) { // along x
        BV_BODY_transform(tube, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, {}, y, z)));
        return tube;
    };
    const struct {
        double radius, wall, nozzle;
        bool goes_through;
    } cases[] = {{130.3, 9, 41.2, true}, {330.3, 12, 41.2, true}, {57.1, 6.7, 41.2, false}, {57.1, 6.7, 57.1, false}};
    for (const auto& [radius, wall, nozzle, goes_through] : cases) {
        const BV_ENTITY_t pipe = lying(bored(radius, wall, -200, 210));
        part("lap",
             {goes_through ? without(pipe, rod({0, 0, 0}, nozzle, radius + 9)) : pipe,
              goes_through ? bored(nozzle, 7.2, radius - 40, radius + 92)
                           : without(bored(nozzle, 7.2, 0, radius + 92), lying(rod({0, 0, -200}, radius, 410)))});
        double length = 0;
        constexpr int steps = 10000;
        const auto place = [&](int i) {
            const double angle = 2 * std::numbers::pi * i / steps, across = nozzle * std::sin(angle);
            return Point3{nozzle * std::cos(angle), across, std::sqrt(std::max(0., radius * radius - across * across))};
        };
        for (int i = 0; i < steps; ++i) length += distance(place(i), place(i + 1));
        const std::string joint = script("joints.js lap.prt");
        EXPECT_EQ(joint.find("lap_1"), joint.npos) << joint;
        EXPECT_NEAR(volume(joint.substr(joint.find("lap_0"))), length, 0.02) << joint;
        if (nozzle < radius) continue;
        const double taken = volume(script("bevel.js lap.prt lap_0 45 1.5 0"));
        EXPECT_NEAR(volume(script("groove.js lap.prt lap_0")), taken, 0.02 * taken) << joint;
        EXPECT_EQ(script("joints.js lap.prt"), "no new joints\n");
    }
}
// The kernel's quick way to divide flat faces into triangles breaks down on the end of the second one.
TEST_F(Members, QuartersOfAPipeAreButted) {
    const auto quarter = [](double side) {
        const BV_ENTITY_t pipe = without(rod({0, 0, 0}, 104.126, 200), rod({0, 0, -9}, 91.925, 999));
        return without(
            without(pipe, box({-999, std::min(0., -side * 999), -99}, {999, std::max(0., -side * 999), 999})),
            box({-999, -999, -9}, {0, 999, 999}));
    };
    const BV_ENTITY_t second = quarter(1);
    const Vector3 up = KYR::Math::unit({-2.566418963667e-4, 3.422119379958e-4, 0.999999908513}),
                  ahead = KYR::Math::unit(cross(Vector3{-3.0191897513e-4, 0.999999895841, -3.422894187249e-4}, up));
    BV_BODY_transform(
        second, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, Point3{7.8e-5, -3.8e-5, -8e-6}, ahead, cross(up, ahead))));
    part("lap", {quarter(-1), second});
    const std::string found = script("joints.js lap.prt");
    EXPECT_TRUE(found.starts_with("Butt  lap_0  199.9")) << found;
    EXPECT_EQ(found.find("error"), found.npos) << found;
}
// Its corners lie beside those of the path, which runs round the first one.
TEST_F(Members, ATubeThatStandsOutUnevenlyIsBevelledUpToItsCorners) {
    for (const auto& [width, height] : {std::pair{85., 92.}, {92., 83.}}) {
        const auto sharp = [](double width, double height, double wall, double from, double to) {
            return without(box({-width / 2, -height / 2, from}, {width / 2, height / 2, to}),
                           box({wall - width / 2, wall - height / 2, -1}, {width / 2 - wall, height / 2 - wall, 600}));
        };
        part("lap", {sharp(83, 83, 6.9, 0, 211), sharp(width, height, 8.9, 211, 417)});
        script("joints.js lap.prt");
        const std::string bevelled = script("bevel.js lap.prt lap_0 30 1.2 0");
        const double deep = 7.7, due = deep * deep / std::numbers::sqrt3 * (width + height - 4 * deep / 3);
        const auto at = bevelled.find("O3  ");
        ASSERT_NE(at, bevelled.npos) << bevelled;
        EXPECT_NEAR(volume(bevelled.substr(at)), due, 1e-4 * due);
    }
}
// The web is cut off where it meets the grooves of the flanges, 3.6 and 5.8 deep.
TEST_F(Members, EachWallOfABeamOrChannelIsWeldedThrough) {
    constexpr double slope = 1 / std::numbers::sqrt3;
    const auto web = [](double from, double to) { // between flanges of 7.3
        return std::vector{box({from, 7.3, -1}, {to, 112.7, 800})};
    };
    for (const bool is_beam : {false, true}) {
        BV_list members;
        for (const auto& [from, to] : {std::pair{0., 411.}, {411., 700.}}) {
            const BV_ENTITY_t member = box({0, 0, from}, {60, 120, to});
            BV_BODY_boolean_2(member, web(is_beam ? 32.55 : 5.1, 61), {.function = BV_subtract});
            if (is_beam) BV_BODY_boolean_2(member, web(-1, 27.45), {.function = BV_subtract});
            members.push_back(member);
        }
        part("lap", members);
        EXPECT_EQ(script("joints.js lap.prt"),
                  fmt::format("Butt  lap_0  60 mm  O3, O2\nButt  lap_1  60 mm  O3, O2\nButt  lap_2  {} mm  O3, O2\n",
                              is_beam ? 105.4 : 120));
        const double flange = 60 * 5.8 * 5.8 * slope, corner = 2 * slope * (3.6 * 3.6 * 5.8 / 2 - 3.6 * 3.6 * 3.6 / 6),
                     between = is_beam ? 105.4 * 3.6 * 3.6 * slope : 120 * 3.6 * 3.6 * slope - 2 * corner;
        for (const auto& [joint, expected] : {std::pair{"lap_0", flange}, {"lap_1", flange}, {"lap_2", between}}) {
            script(fmt::format("bevel.js lap.prt {} 30 1.5 0", joint));
            EXPECT_NEAR(volume(script(fmt::format("groove.js lap.prt {}", joint))), expected, 1e-4 * expected) << joint;
        }
    }
}
// Bevels on each side of a bar, as deep as that is thick, would meet in it: a single one leaves a land round its
// middle.
TEST_F(Members, ASolidBarIsBevelledAllRoundAtOnce) {
    constexpr double radius = 17.3, land = 1.3;
    for (const int sides : {4, 5, 6, 8}) {
        const double angle = std::numbers::pi / sides, apothem = radius * std::cos(angle);
        const BV_ENTITY_t bar = box({-50, -50, 0}, {50, 50, 91});
        for (int i = 0; i < sides; ++i) {
            const Vector3 out{std::cos(2 * i * angle + 0.1), std::sin(2 * i * angle + 0.1), 0};
            BV_BODY_boolean_2(bar, BV_BODY_create_solid_block(Point3{} + out * (apothem * 1e-3), out, z, 2, 2, 2),
                              {.function = BV_subtract});
        }
        part("lap", {box({-60, -50, -12}, {63, 51, 0}), bar});
        EXPECT_HOLDS(script("joints.js lap.prt"), "T-joint  lap_0");
        script(fmt::format("bevel.js lap.prt lap_0 45 {} 0", land));
        const double whole = sides * std::tan(angle); // of a prism with an apothem of 1
        const double due =
            whole * (apothem * apothem * (apothem - land) - (std::pow(apothem, 3) - std::pow(land, 3)) / 3);
        EXPECT_NEAR(volume(script("groove.js lap.prt lap_0")), due, 1e-3 * due) << sides;
    }
}
// One flange leans over its floor, and the other away from it. Behind each stands the web.
TEST_F(Members, TheFlangesOfALeaningBeamAreBevelledFromOutside) {
    constexpr double wide = 91.3, high = 123.7, thick = 9.3, lean = 7;
    const BV_ENTITY_t beam = box({0, 0, -100}, {wide, high, 400});
    for (const auto& [from, to] : {std::pair{-1., 43.1}, {48.2, 92.}})
        BV_BODY_boolean_2(beam, std::vector{box({from, thick, -101}, {to, high - thick, 401})},
                          {.function = BV_subtract});
    const Vector3 up{0, std::sin(lean * degrees), std::cos(lean * degrees)};
    BV_BODY_transform(beam, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, {}, x, cross(up, x))));
    part("lap", {box({-50, -70, -12.1}, {150, 220, 0}), without(beam, box({-200, -200, -200}, {300, 300, 0}))});
    EXPECT_HOLDS(script("joints.js lap.prt"), "T-joint  lap_2");
    std::vector<double> welded;
    for (const std::string joint : {"lap_0", "lap_1", "lap_2"}) {
        EXPECT_HOLDS(script("bevel.js lap.prt " + joint + " 40 0 0"), "taken off");
        welded.push_back(volume(script("groove.js lap.prt " + joint)));
    }
    std::ranges::sort(welded);
    for (const double side : {-1, 1}) {
        const double due = thick * thick / 2 * (std::tan(40 * degrees) + side * std::tan(lean * degrees)) * wide;
        EXPECT_TRUE(std::ranges::any_of(welded, [&](double v) { return std::abs(v - due) < 0.01 * due; }))
            << due << ' ' << fmt::format("{} {} {}", welded[0], welded[1], welded[2]);
    }
}
// Wherever its seam lies. Square to its slanting root a bevel is as wide as on a tube that stands upright, but for the
// bend of the root, which is left out here: d / R * tan² 20 / 2 of the volume.
TEST_F(Members, ALeaningTubeIsBevelledFromOutside) {
    constexpr double outside = 44.45, wall = 5.6, depth = 4.1;
    const BV_ENTITY_t deck = box({-200, -200, -12.3}, {200, 200, 0});
    for (const double lean : {20., -20., 10.}) {
        const auto leaning = [lean](double radius) {
            const BV_ENTITY_t bar = rod({0, 0, -100}, radius, 350);
            const Vector3 across{std::cos(lean * degrees), 0, -std::sin(lean * degrees)};
            BV_BODY_transform(bar, BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, {}, across, y)));
            return bar;
        };
        const BV_ENTITY_t tube = without(leaning(outside), leaning(outside - wall));
        part("lap", {BV_ENTITY_copy(deck), without(tube, box({-400, -400, -400}, {400, 400, 0}))});
        EXPECT_HOLDS(script("joints.js lap.prt"), "T-joint  lap_0");
        script("bevel.js lap.prt lap_0 45 1.5 0");
        double expected = 0;
        for (int i = 0; i < 360; ++i)
            expected += (outside - depth / 3) * depth * depth / 2 * degrees *
                        std::hypot(1, std::tan(lean * degrees) * std::sin(i * degrees));
        EXPECT_NEAR(volume(script("groove.js lap.prt lap_0")), expected, 0.007 * expected) << lean;
    }
}
TEST_F(Members, AGrooveBetweenFlatsEndsWithThem) { // 61 - 2 * 8.6 long
    const BV_ENTITY_t next = hollow(61, 97, 4.3, 8.6, 307);
    BV_BODY_transform(next, BV_TRANSF_create_translation({0, 0, 0.411}));
    part("lap", {hollow(61, 97, 4.3, 8.6, 411), next});
    const double expected = 43.8 * 4.3 * 4.3 * std::tan(30 * degrees);
    write("flats.js", R"(
        part.GetBodies().forEach(function (body) {
            print(body.GetFaces().filter(function (f) { return Math.abs(f.GetBox().Min.Y - 48.5) < 0.001; })[0].GetJournalidentifier());
        });)");
    std::string flats = run("lap.prt", read("flats.js"));
    std::ranges::replace(flats, '\n', ' ');
    EXPECT_NEAR(volume(script("groove.js lap.prt " + flats + "v 4.3 60")), expected, 1e-4 * expected);
}

// Behind the flange stands the web: the V opens outwards, and is filled all across. The other flange stays as it is.
TEST_F(Members, FlangesWithMarkedOutsidesAreFilledOverTheWeb) {
    const auto beam = [](double from, double to) {
        return without(
            without(box({from, -65.65, 0}, {to, 65.65, 213.7}), box({from - 1, -70, 11.9}, {to + 1, -3.7, 201.8})),
            box({from - 1, 3.7, 11.9}, {to + 1, 70, 201.8}));
    };
    part("lap", {beam(0, 400), beam(400, 950)});
    const std::string outsides = run("lap.prt", R"(
        print(part.GetBodies().map(function (body) {
            return body.GetFaces().filter(function (f) {
                return Math.abs(f.GetMiddle().Normal.Z) > 0.9 && Math.abs(f.GetMiddle().Point.Z - 106.85) > 106;
            }).map(function (f) { return f.GetJournalidentifier(); }).join("+");
        }).join("+"));)");
    script("attribute.js lap.prt " + outsides.substr(0, outsides.find('\n')) + " MOLD_FACE YES");
    EXPECT_HOLDS(script("joints.js lap.prt"), "Butt  lap_1  131.3 mm");
    for (const std::string joint : {"lap_0", "lap_1"}) {
        script("bevel.js lap.prt " + joint + " 30 2.1 0");
        const std::string told = script("groove.js lap.prt " + joint);
        const double expected = 131.3 * 9.8 * 9.8 * std::tan(30 * degrees);
        EXPECT_NEAR(volume(told), expected, 1e-4 * expected) << told;
        EXPECT_EQ(std::ranges::count(told, '\n'), 1) << told;
    }
}

// Whatever the groove has cut, the joint is that of the plates as they were, also in the next run.
TEST_F(Members, JointsAreFoundWhereAGrooveHasPartedThePlates) {
    const auto ring = [](double outside, double low, double high, double inside = 76.1) {
        return without(rod({0, 0, low}, outside, high - low), rod({0, 0, low - 1}, inside, high - low + 2));
    };
    const struct {
        const char* how;
        BV_list plates;
        const char *groove, *joint;
    } cases[] = {
        {"plates",
         {box({0, 0, 0}, {100.7, 203.9, 9.7}), box({100.7, 0, 0}, {233, 203.9, 8.3})},
         "O2/F.5 O3/F.5 v 8.3 60",
         "203.9"},
        {"with an opening",
         {box({0, 0, 0}, {100.7, 203.9, 9.7}), box({100.7, 0, 0}, {233, 203.9, 9.7})},
         "O2/F.6 O3/F.6 square 9.7 0 2",
         "203.9"},
        {"tubes", {ring(84.2, 0, 200), ring(84.2, 200, 420)}, "O2/F.1 O3/F.1 v 8.1 60", "529.044"}, // 2 pi 84.2
        {"tubes that are flush nowhere",
         {ring(84.2, 0, 200), ring(85.7, 200, 420, 75.3)},
         "O2/F.1 O3/F.1 v 8.1 60",
         "529.044"}};
    for (const auto& [how, plates, groove, joint] : cases) {
        part("lap", plates);
        EXPECT_HOLDS(script(std::string("groove.js lap.prt ") + groove), "welded SPW1");
        EXPECT_EQ(script("joints.js lap.prt"), fmt::format("Butt  lap_0  {} mm  O3, O2\n", joint)) << how;
        EXPECT_EQ(script("joints.js lap.prt"), "no new joints\n") << how;
    }
}

// 4 * 84 + 2 * 3 pi long, as the inside of the tube.
TEST_F(Members, ACapInTheEndOfATubeIsNotNamedBesideItsJoint) {
    const auto tube = [] { return hollow(100, 100, 5, 8, 300); };
    part("lap", {tube(), without(box({-45, -45, 292}, {45, 45, 300}), tube())});
    EXPECT_EQ(script("joints.js lap.prt"), "Corner  lap_0  354.85 mm  O3, O2\n");
    EXPECT_EQ(script("joints.js lap.prt"), "no new joints\n");
}

// Each groove takes off the end of the next seam, as at a web over a step in its flange.
TEST_F(Members, PlatesBesideAGrooveHaveTheJointsThatTheyHadBefore) {
    part("lap", {box({-203.7, -75, 0}, {0, 75, 12.3}), box({0, -75, 0}, {191.3, 75, 18.4}),
                 without(box({-203.7, -4, 12.3}, {191.3, 4, 150}), box({0, -5, 0}, {192, 5, 18.4}))});
    const std::string found = script("joints.js lap.prt");
    ASSERT_EQ(std::ranges::count(found, '\n'), 4) << found;
    for (const std::string joint : {"lap_0", "lap_1", "lap_2", "lap_3"}) {
        EXPECT_HOLDS(script("bevel.js lap.prt " + joint + " 30 1.5 2"), "taken off");
        EXPECT_HOLDS(script("groove.js lap.prt " + joint), "welded");
        EXPECT_EQ(script("joints.js lap.prt"), "no new joints\n") << joint;
    }
}

// The command that fills them names their own angle, and works.
TEST_F(Members, PlatesWithModelledBevelsAreNamedWithTheirGroove) {
    const struct {
        double upper, lower, angle; // depths of 10.3, and the angle of each plate; a single bevel has one square plate
        bool is_single;
        const char* groove;
    } cases[] = {{8.3, 0, 25, false, " v 10.3 50 "},
                 {4.1, 4.1, 22.5, false, " v 10.3 45 "},
                 {8.3, 0, 45, true, " bevel 10.3 45 "}};
    for (const auto& [upper, lower, angle, is_single, groove] : cases) {
        const double slope = std::tan(angle * degrees);
        const auto bevelled = [&](BV_ENTITY_t plate) { // at x = 0
            for (const auto& [depth, top] : {std::pair{upper, 10.3}, {lower, 0.}}) {
                if (depth == 0) continue;
                const double sense = top > 0 ? 1 : -1;
                const Vector3 out{-std::cos(angle * degrees), 0, sense * std::sin(angle * degrees)}; // of the bevel
                const Point3 root{0, 100, top - sense * depth};
                BV_BODY_boolean_2(plate, BV_BODY_create_solid_block(root * 1e-3, out, y, 0.3, 0.1, 0.05),
                                  {.function = BV_subtract});
            }
            return plate;
        };
        const BV_ENTITY_t left = box({-100, 0, 0}, {0, 200.3, 10.3});
        BV_ENTITY_t other = bevelled(box({0, 0, 0}, {100, 200.3, 10.3}));
        part("lap", {other, is_single ? left : [&] {
                         const BV_ENTITY_t mirrored = BV_ENTITY_copy(other);
                         BV_BODY_transform(mirrored, BV_TRANSF_create_reflection({}, x));
                         return mirrored;
                     }()});
        const std::string told = script("fillet.js lap.prt 4");
        EXPECT_HOLDS(told, groove);
        const auto command = told.find("run ");
        ASSERT_NE(command, told.npos) << told;
        const double expected = 200.3 * upper * upper * slope / (is_single ? 2 : 1);
        const std::string welded = seam(told.substr(command, told.find('\n', command) - command)).out;
        EXPECT_NEAR(volume(welded), expected, 1e-3 * expected) << told;
        EXPECT_EQ(std::ranges::count(welded, '\n'), lower > 0 ? 2 : 1) << welded;
    }
}
