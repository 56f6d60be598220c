// Tubes, bars and profiles are welded all round, on flat sides and on the roundings of others.
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "host/math/unit.h"
#include "tests/jobs/fillet/lengths.h"
#include "tests/jobs/program.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <numbers>
#include <numeric>
#include <regex>

// Tubes as wide as each other have their roundings above each other there.
static const std::string corners_are_bare = " stay open, where the outlines of both differ: no weld goes round them\n";

// A rail as wide as its post reaches two edges of it, and is flush with its sides; of the plates on top, two lie edge
// to edge, and a third overlaps them.
TEST_F(Program, WeldsRailsToPostsOfTheirWidthAndNamesWhatIsLeft) {
    const auto box = [](Point3 middle, double dx, double dy, double dz) {
        return BV_BODY_create_solid_block(middle, {0, 0, 1}, {1, 0, 0}, dx, dy, dz);
    };
    part("gate", {box({0, 0, 0}, 0.043, 0.043, 0.211), box({0.1, 0, 0.08}, 0.157, 0.043, 0.043),
                  box({0, 0, 0.211}, 0.1, 0.1, 0.006), box({0.1, 0, 0.211}, 0.1, 0.1, 0.006),
                  box({-0.05, 0, 0.217}, 0.06, 0.06, 0.006)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " gate.prt ", out = " -o gate.prt";
    const Outcome o = seam(weld + "5" + out);
    EXPECT_TRUE(o.out.starts_with("welded SPW1  537.5 mm3  43 mm long\nwelded SPW2  537.5 mm3  43 mm long\n"
                                  "welded SPW3  2280.9 mm3  172 mm long\n"))
        << o.out;
    EXPECT_EQ(o.err.find("note"), std::string::npos) << o.err; // each weld has its own side, and nobody picked a place
    EXPECT_EQ(follow_commands(o.out), (std::vector<std::string>{"fillet.js 5 laps", "groove.js O4/F.6 O5/F.6 v 6 60",
                                                                "groove.js O2/F.4 O3/F.4 bevel 43 45"}));
    EXPECT_EQ(seam(weld + "5" + out).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// 400 mm long, with rounded edges.
static BV_ENTITY_t bar(const Point3& end, const Vector3& along, const Vector3& side, double width, double radius) {
    const Vector3 up = cross(along, side);
    const BV_ENTITY_t body = BV_BODY_create_solid_block(end, along, side, width, width, 0.4);
    for (const int u : {-1, 1})
        for (const int v : {-1, 1}) {
            const Vector3 corner = side * u + up * v;
            const BV_ENTITY_t edge =
                BV_BODY_create_solid_block(end + corner * (width / 2), along, side, 2 * radius, 2 * radius, 0.4);
            BV_BODY_boolean_2(edge,
                              {BV_BODY_create_solid_cyl(end + corner * (width / 2 - radius), along, side, radius, 0.4)},
                              {BV_subtract});
            BV_BODY_boolean_2(body, {edge}, {BV_subtract});
        }
    return body;
}

static BV_ENTITY_t tube(const Point3& end, const Vector3& along, const Vector3& side, double width, double radius,
                        double wall) {
    const BV_ENTITY_t body = bar(end, along, side, width, radius);
    BV_BODY_boolean_2(body, {bar(end, along, side, width - 2 * wall, radius - wall)}, {BV_subtract});
    return body;
}

// Its upright corners are no broken edges, though the leg is longer than they are high. Beside the tube's rounding the
// corner goes along 50 mm, round both roundings of 5, and to the end of the flat; below the pad a flare opens.
TEST_F(Program, WeldsAThinPadWithRoundCornersAlongTheFlatOfATube) {
    const BV_ENTITY_t pad = bar({0, 0.019, 0.015}, {0, 0, 1}, {1, 0, 0}, 0.06, 0.005);
    BV_BODY_boolean_2(pad, {BV_BODY_create_solid_block({0, 0, 0.0168}, {0, 0, 1}, {1, 0, 0}, 1, 1, 1)}, {BV_subtract});
    part("pad", {tube({-0.2, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.03, 0.004, 0.002), pad});
    const auto run = [&] { return seam("run " + in_tree("app/scripts/fillet.js") + " pad.prt 4 -o pad.prt").out; };
    const std::vector<std::string> commands = follow_commands(run());
    ASSERT_EQ(commands.size(), 2U);
    EXPECT_TRUE(commands[0].starts_with("groove.js ") && commands[0].ends_with(" flared-bevel 4 0")) << commands[0];
    EXPECT_TRUE(commands[1].starts_with("fillet.js ") && commands[1].ends_with(" 1.8")) << commands[1];
    const std::string shown = seam("show pad.prt").out;
    std::smatch fillet;
    ASSERT_TRUE(std::regex_search(shown, fillet, std::regex("type Fillet .* length ([0-9.]+) mm"))) << shown;
    EXPECT_NEAR(std::stod(fillet[1]), 50 + 5 * std::numbers::pi + 2 * 17, 0.5);
    EXPECT_EQ(run(), "no new welds: there are no T-joints, or all have theirs\n");
}

// The long edges of a pad of 71 reach beyond the flat of 50 on a tube of 61. While the face of its weld meets the
// roundings from outside, this goes all round, and along the ends over both roundings. Farther out flares open below
// the edges. None of them ever gets both.
TEST_F(Program, WeldsThePadOverRoundingsWithAFilletOrAGrooveButNeverBoth) {
    constexpr double radius = 5.5;
    const struct {
        double beyond, leg;
        std::vector<std::string> commands; // that follow
        std::vector<double> fillets;       // from the shortest on; 0: one of the ends
    } cases[] = {{2.5, 2.6, {}, {142 + 2 * (50 + 2 * radius * std::asin(2.5 / radius))}},
                 {3.5, 2.6, {}, {142 + 2 * (50 + 2 * radius * std::asin(3.5 / radius))}},
                 {5, 2.6, {"groove.js O2/F.4 O3/F.5 O2/F.9 O3/F.5 flared-bevel 4.67 0"}, {0, 0}},
                 {4, 5, {"groove.js O2/F.4 O3/F.5 O2/F.9 O3/F.5 flared-bevel 4 0"}, {0, 0}}};
    for (const auto& [beyond, leg, commands, fillets] : cases) {
        SCOPED_TRACE(fmt::format("{} beyond the flat, leg {}", beyond, leg));
        part("pad",
             {tube({-0.25, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.061, radius / 1e3, 0.0037),
              BV_BODY_create_solid_block({0, 0, 0.0305}, {0, 0, 1}, {1, 0, 0}, 0.071, 0.05 + beyond / 500, 0.0083)});
        const std::string weld = fmt::format("run {} pad.prt {} -o pad.prt", in_tree("app/scripts/fillet.js"), leg);
        EXPECT_EQ(follow_commands(seam(weld).out), commands);
        const std::string shown = seam("show pad.prt").out;
        const std::regex fillet(R"(type Fillet .* length ([\d.]+) mm)");
        std::vector<double> lengths;
        for (std::sregex_iterator i(shown.begin(), shown.end(), fillet), end; i != end; ++i)
            lengths.push_back(std::stod(i->str(1)));
        ASSERT_EQ(lengths.size(), fillets.size()) << shown;
        for (std::size_t i = 0; i < lengths.size(); ++i)
            if (fillets[i] > 0)
                EXPECT_NEAR(lengths[i], fillets[i], 0.1);
            else
                EXPECT_GT(lengths[i], 50);
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The edges of the pad lie over roundings that turn too tightly for a leg of 5. One whose toe lies where the rounding
// is as steep as the weld's face, by 4.42, is the longest that closes them.
TEST_F(Program, NamesTheLegThatFitsAPadOverRoundings) {
    part("pad", {tube({-0.25, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.061, 0.0055, 0.0037),
                 BV_BODY_create_solid_block({0, 0, 0.0305}, {0, 0, 1}, {1, 0, 0}, 0.071, 0.054, 0.0083)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " pad.prt 5 -o pad.prt", out = seam(weld).out;
    EXPECT_HOLDS(out, "only a smaller leg has room");
    const std::vector<std::string> commands = follow_commands(out);
    ASSERT_EQ(commands.size(), 1U) << out;
    const double leg = std::stod(commands[0].substr(commands[0].rfind(' ')));
    EXPECT_GT(leg, 4);
    EXPECT_LT(leg, 4.42);
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// Its welds go along the flat of 22, and until the roundings of 4 have led away by a tenth of a millimetre, 0.9 on
// each.
TEST_F(Program, EndsTheLapsOfABarBesideTheRoundingsOfATubeHoweverLongTheBarIs) {
    for (const double length : {0.06, 0.6}) {
        part("lap",
             {tube({-0.2, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.03, 0.004, 0.002),
              BV_BODY_create_solid_block({0, length / 2 - 0.015, 0.015}, {0, 0, 1}, {1, 0, 0}, 0.02, length, 0.003)});
        const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " lap.prt 2 laps");
        const std::vector<double> lengths = lengths_in(o.out);
        ASSERT_EQ(lengths.size(), 2U) << o.out;
        for (const double found : lengths) EXPECT_NEAR(found, 22 + 2 * 0.9, 0.1);
        EXPECT_EQ(o.err.find("note"), std::string::npos) << o.err;
    }
}

// On either side the post has lost a triangle of 3.1 x 3.1, and the rail's rounding leaves the weld 0.08 mm2 more.
TEST_F(Program, GroovesBothFlushSidesOfATubeOnARailWithBrokenEdges) {
    constexpr double width = 0.0751, broken = 0.00062, wall = 0.0031;
    const auto square_tube = [&](const Point3& end, const Vector3& along, const Vector3& side) {
        const BV_ENTITY_t body = bar(end, along, side, width, broken);
        BV_BODY_boolean_2(body, {BV_BODY_create_solid_block(end, along, side, width - 2 * wall, width - 2 * wall, 0.4)},
                          {BV_subtract});
        return body;
    };
    for (const Vector3& off : {Vector3{}, Vector3{0, 3.6e-5, 5e-5}}) {
        part("tee", {square_tube({-0.2, 0, 0}, {1, 0, 0}, {0, 1, 0}),
                     square_tube(Point3{0, 0, width / 2} + off, {0, 0, 1}, {1, 0, 0})});
        const auto run = [&] { return seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 5 -o tee.prt").out; };
        const std::string first = run();
        const std::vector<double> lengths = lengths_in(first);
        ASSERT_EQ(lengths.size(), 2U) << first;
        for (const double length : lengths) EXPECT_NEAR(length, 73.86, 0.04);
        ASSERT_EQ(follow_commands(first).size(), 1U);
        const std::string shown = seam("show tee.prt").out, again = run();
        const std::regex groove(R"(([\d.]+) mm3 .* type GROOVE-BEVEL)");
        const double gap = off.z * 1e3 * 3.1 * 75.1; // which the weld fills, too
        for (std::sregex_iterator found(shown.begin(), shown.end(), groove), end; found != end; ++found)
            EXPECT_NEAR(std::stod(found->str(1)), 75.1 * (3.1 * 3.1 / 2 + 0.08) + gap / 2, 2 + gap / 2) << shown;
        EXPECT_EQ(std::distance(std::sregex_iterator(shown.begin(), shown.end(), groove), {}), 2) << shown;
        EXPECT_EQ(again, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The walls of the post end over the roundings of the rail: between them there are 2.5 x 2 mm2 without the part of a
// quarter circle from 0.5 to 2.5, for 55 mm and around the post's own corners.
TEST_F(Program, GroovesBothSidesOfAThinTubeOverTheRoundingsOfItsRail) {
    const double below = (0.5 * std::sqrt(6) + 6.25 * std::asin(0.2)) / 2, area = 5 - (6.25 * M_PI / 4 - below);
    for (const double x : {-0.3, -0.2}) {
        part("thin", {tube({x, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.06, 0.0025, 0.002),
                      tube({0, 0, 0.03}, {0, 0, 1}, {1, 0, 0}, 0.06, 0.0025, 0.002)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " thin.prt 5 -o thin.prt";
        ASSERT_EQ(follow_commands(seam(weld).out).size(), 1U);
        const std::string shown = seam("show thin.prt").out;
        const std::regex groove(R"(([\d.]+) mm3 .* type GROOVE-FLARED)");
        std::sregex_iterator found(shown.begin(), shown.end(), groove);
        EXPECT_EQ(std::distance(found, {}), 2) << shown;
        for (; found != std::sregex_iterator(); ++found) EXPECT_NEAR(std::stod(found->str(1)), 55 * area, 1) << shown;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Two walls of a post are bevelled where they stand on the flat of its rail. The others, over the roundings, are as
// thick as before.
TEST_F(Program, NamesFlaresAsDeepAsTheWallBesideBevels) {
    for (const auto& [width, radius, wall] : {std::array{0.06, 0.008, 0.004}, {0.0713, 0.0104, 0.0052}}) {
        part("post", {tube({-0.2, 0, 0}, {1, 0, 0}, {0, 1, 0}, width, radius, wall),
                      tube({0, 0, width / 2}, {0, 0, 1}, {1, 0, 0}, width, radius, wall)});
        const auto run = [&](const std::string& script, const std::string& words) {
            return seam("run " + in_tree("app/scripts/" + script) + " post.prt " + words + " -o post.prt").out;
        };
        run("joints.js", "");
        run("bevel.js", "post_0 post_1 30 1 0");
        run("groove.js", "post_0 post_1");
        const std::string out = run("fillet.js", "6");
        const std::regex flares("groove.js post.prt( O\\d+/F\\S+){4} flared-bevel (\\S+) 0 ");
        std::smatch named;
        ASSERT_TRUE(std::regex_search(out, named, flares)) << out;
        EXPECT_NEAR(std::stod(named[2]), wall * 1e3, 0.011) << out;
    }
}

// Below the corner of a frame lies a plate, with a bolt hole that goes a little over the root of both outer seams, 4
// from the side. They begin behind it, and the inner ones beside the tubes, as far from their flat as they are deep.
TEST_F(Program, GroovesACasterPlateBelowAMitredCornerAtOnce) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const auto mitred = [&](const Vector3& along, const Vector3& side) {
        const BV_ENTITY_t member = tube(Point3{} + side * 0.0205, along, side, 0.041, 0.004, 0.0027);
        BV_BODY_boolean_2(member, {BV_BODY_create_solid_block({}, (side - along) * std::sqrt(0.5), z, 2, 2, 1)},
                          {BV_subtract});
        return member;
    };
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0.0455, 0.0355, -0.0266}, z, x, 0.091, 0.071, 0.0061);
    BV_BODY_boolean_2(plate, {BV_BODY_create_solid_cyl({0.008, 0.008, -0.1}, z, x, 0.0045, 1)}, {BV_subtract});
    part("caster", {mitred(x, y), mitred(y, x), plate});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " caster.prt 2.3 -o caster.prt";
    follow_commands(seam(weld).out);
    const std::string table = seam("run " + in_tree("app/scripts/information.js") + " caster.prt table").out;
    std::vector<double> lengths;
    const std::regex flare(R"(FLARED BEVEL +([\d.]+) mm)");
    for (std::sregex_iterator i(table.begin(), table.end(), flare), none; i != none; ++i)
        lengths.push_back(std::stod((*i)[1]));
    std::ranges::sort(lengths);
    ASSERT_EQ(lengths.size(), 4U) << table;
    const double hole = 8 + std::sqrt(4.5 * 4.5 - 4 * 4), tube = 41 - 4 + 3.62;
    for (const auto& [i, due] : {std::pair{0, 71 - tube}, {1, 91 - tube}, {2, 71 - hole}, {3, 91 - hole}})
        EXPECT_NEAR(lengths[static_cast<std::size_t>(i)], due, 0.02) << table;
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// The outer weld goes round the tips of the lips, where its ends come near each other.
TEST_F(Program, WeldsAProfileWithLipsRoundItsOutside) {
    const double wide = 97.3, deep = 31.7, lip = 15.1, wall = 2.3;
    std::vector<Point3> outline{{0, deep, 0},
                                {lip, deep, 0},
                                {lip, deep - wall, 0},
                                {wall, deep - wall, 0},
                                {wall, wall, 0},
                                {wide - wall, wall, 0},
                                {wide - wall, deep - wall, 0},
                                {wide - lip, deep - wall, 0},
                                {wide - lip, deep, 0},
                                {wide, deep, 0},
                                {wide, 0, 0},
                                {0, 0, 0}};
    for (Point3& p : outline) p = p * 0.001;
    part("purlin", {shapes::prism(outline, {0, 0, 0.3}),
                    BV_BODY_create_solid_block({0.05, 0.02, -0.005}, {0, 0, 1}, {1, 0, 0}, 0.19, 0.17, 0.005)});
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " purlin.prt 2.1 -o purlin.prt");
    const std::vector<double> lengths = lengths_in(o.out);
    ASSERT_EQ(lengths.size(), 2) << o.out << o.err;
    EXPECT_NEAR(lengths[0], wide + 2 * deep - 6 * wall, 0.1); // web and flanges inside
    EXPECT_NEAR(lengths[1], wide + 2 * (deep + lip + wall), 0.1);
    EXPECT_HOLDS(o.out, "\nnot welded: O2 and O3: no torch gets to the corners inside\n"); // behind the lips
}

// The roundings of the rail begin below the walls of the tube. On a flat plate the weld inside holds
// 3 (26^2 - (4 - pi)) - (26^3 - 20^3) / 6 = 429.4 mm3. Along two walls the rail falls away by 0.17 mm: there its
// section is 4.27 mm2 in place of 4.5, which takes 2 x 22.3 x 0.23 mm3.
TEST_F(Program, WeldsATubeThatIsCutOffAslantInsideOverTheRoundingsOfItsRail) {
    const Point3 foot{0, 0, 0.015};
    const BV_ENTITY_t stub = tube(foot, {0, 0, 1}, {1, 0, 0}, 0.03, 0.003, 0.002);
    const Vector3 aslant = Vector3{1, 0, 1} * std::sqrt(0.5); // so that a torch gets in
    BV_BODY_boolean_2(stub, {BV_BODY_create_solid_block({0, 0, 0.035}, aslant, {0, 1, 0}, 1, 1, 1)}, {BV_subtract});
    part("stub", {bar({-0.2, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.03, 0.003), stub});
    const std::string
        inside = "O3/F.11+O3/F.12+O3/F.13+O3/F.14+O3/F.15+O3/F.16+O3/F.17+O3/F.18",
        out = seam("run " + in_tree("app/scripts/fillet.js") + " stub.prt " + inside + " O2/F.4+O2/F.7+O2/F.8 3").out;
    std::smatch found;
    ASSERT_TRUE(std::regex_search(out, found, std::regex(R"(([\d.]+) mm3  102\.3\d* mm long)"))) << out;
    EXPECT_NEAR(std::stod(found.str(1)), 419.1, 2);
}

// Two tubes as high as each other, and two in a mitre, that miss each other by hardly more than the tolerance.
TEST_F(Program, WeldsTheFlatsOfTubesThatLieALittleOff) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    for (const auto& [width, radius, wall] : {std::array{79.6, 7.2, 3.9}, {60.3, 5.5, 3.1}, {41.7, 6.1, 2.7}}) {
        SCOPED_TRACE(width);
        const auto member = [&, w = width, r = radius, t = wall](const Point3& end, const Vector3& along,
                                                                 const Vector3& side) {
            return tube(end * 1e-3, along, side, w / 1e3, r / 1e3, t / 1e3);
        };
        const auto lengths_of = [&](const BV_list& members) {
            part("tubes", members);
            return lengths_in(seam("run " + in_tree("app/scripts/fillet.js") + " tubes.prt 3.3 -o tubes.prt").out);
        };
        const double half = width / 2, flat = width - 2 * radius;
        const std::vector<double> butt = lengths_of({member({-200, 0, 0}, x, y), member({0, half + 0.03, 0}, y, x)});
        ASSERT_EQ(butt.size(), 2U);
        for (const double length : butt) EXPECT_NEAR(length, flat, 0.01);

        const BV_ENTITY_t first = member({-350, 0, 0}, x, y), second = member({-0.03, -350, 0.02}, y, x);
        const Vector3 aslant = (x - y) * std::sqrt(0.5);
        BV_BODY_boolean_2(first, {BV_BODY_create_solid_block({}, aslant, z, 2, 2, 2)}, {BV_subtract});
        BV_BODY_boolean_2(second, {BV_BODY_create_solid_block({-0.00003, 0, 0}, -aslant, z, 2, 2, 2)}, {BV_subtract});
        const std::vector<double> mitre = lengths_of({first, second});
        ASSERT_EQ(mitre.size(), 1U);
        EXPECT_NEAR(mitre[0], flat - 0.02, 0.01);
    }
}

// Their walls are thinner than the leg, and a hair decides how far a flush side seems to lie from an edge within.
TEST_F(Program, WeldsBothSidesOfATubeOnOneOfItsWidthWhereverTheyLie) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    for (const Point3& at : {Point3{}, {0.0137, 0.512, -0.71}}) {
        part("tee", {tube(at, y, x, 0.03, 0.003, 0.002), tube(at + y * 0.2 + z * 0.015, z, x, 0.03, 0.003, 0.002)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 5.3").out;
        EXPECT_EQ(lengths_in(out), (std::vector<double>{30 - 2 * 3, 30 - 2 * 3})) << out;
    }
}

// A foot below the mitred end of a tube, in several places: both flares are as deep, though the mitre takes the
// roundings away at their end.
TEST_F(Program, NamesEqualFlaresBelowAMitreWhereverThePartLies) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const std::regex flares(R"(groove.js foot.prt (\S+ ){4}flared-bevel)");
    for (const auto& [first, second] : {std::array{Vector3{0.94, -0.25, 0.23}, Vector3{0.28, 0.96, -0.08}},
                                        {Vector3{0.86, -0.44, 0.24}, Vector3{0.08, 0.59, 0.8}},
                                        {Vector3{0.96, -0.28, -0.03}, Vector3{0.28, 0.96, -0.08}},
                                        {Vector3{0.76, -0.49, -0.43}, Vector3{0.61, 0.76, 0.23}}}) {
        const Vector3 along = KYR::Math::unit(first), aside = KYR::Math::square_to(along, second);
        SCOPED_TRACE(testing::Message() << along.x << ' ' << along.y);
        const BV_ENTITY_t rail = tube({}, x, y, 0.0613, 0.0046, 0.0031),
                          foot = BV_BODY_create_solid_block({0, 0, -0.04}, z, x, 0.083, 0.083, 0.00935);
        BV_BODY_boolean_2(rail, {BV_BODY_create_solid_block({}, y - x, z, 1, 1, 1)}, {BV_subtract});
        for (const BV_ENTITY_t body : {rail, foot})
            BV_BODY_transform(body,
                              BV_TRANSF_create(MTX4_csys_to_csys({}, x, y, {0.1115, 0.0136, -0.118}, along, aside)));
        part("foot", {rail, foot});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " foot.prt 3.3").out;
        EXPECT_TRUE(std::regex_search(out, flares)) << out;
    }
    const Vector3 obtuse{-std::sqrt(0.75), 0.5, 0}; // the corner of a frame, and a foot with the same angle
    const BV_ENTITY_t rail = tube({-0.1, 0.0255, 0}, x, y, 0.051, 0.0046, 0.0031);
    BV_BODY_boolean_2(rail, {BV_BODY_create_solid_block({}, obtuse, z, 1, 1, 1)}, {BV_subtract});
    part("foot",
         {rail,
          shapes::prism({{0, 0, -0.0255}, {0.137, 0, -0.0255}, {0.0685, 0.11865, -0.0255}, {-0.0685, 0.11865, -0.0255}},
                        z * -0.0083)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " foot.prt 2.6").out;
    EXPECT_TRUE(std::regex_search(out, flares)) << out;
}

// The posts of a guard rail meet it in half an ellipse on either side. At its ends their walls lead into each other,
// and a hair decides where they meet.
TEST_F(Program, WeldsPostsThatAreCopedToARailOfTheirSizeOnBothSides) {
    constexpr double radius = 24.15e-3, wall = 3.2e-3, height = 0.3;
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const auto rod = [](const Point3& base, const Vector3& axis, double r, double length) {
        return BV_BODY_create_solid_cyl(base, axis, {0, 1, 0}, r, length);
    };
    const auto pipe = [&](const Point3& base, const Vector3& axis, double length) {
        const BV_ENTITY_t body = rod(base, axis, radius, length);
        BV_BODY_boolean_2(body, {rod(base - axis, axis, radius - wall, 3)}, {BV_subtract});
        return body;
    };
    for (const Point3& off : {Point3{0, 0, -0.03e-3}, {0, 0.03e-3, 0}}) {
        SCOPED_TRACE(testing::Message() << off.x << ' ' << off.y << ' ' << off.z);
        const BV_ENTITY_t post = pipe(off - z * height, z, height);
        BV_BODY_boolean_2(post, {rod(off - x, x, radius, 2)}, {BV_subtract});
        part("rail", {pipe({-0.2, 0, 0}, x, 0.4), post});
        const std::vector<double> welds =
            lengths_in(seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 3.2 -o rail.prt").out);
        ASSERT_EQ(welds.size(), 2U);
        const double half_ellipse = 3.8202 * radius * 1e3;
        EXPECT_GT(welds[0], 0.9 * half_ellipse);
        EXPECT_LT(welds[1], half_ellipse);
    }
}

// A rail of 40.7 between a post of 70.3 x 61.1 and a web 251.1 long touches the plate below them with its flat alone.
// Its roundings fill the room beside that, so that the welds on the plate leave its whole width.
TEST_F(Program, EndsWeldsAtTheRoundingsOfARail) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    part("rail", {BV_BODY_create_solid_block({0.2, 0, -0.01}, z, x, 0.7, 0.4, 0.01),
                  BV_BODY_create_solid_block({-0.03515, 0, 0}, z, x, 0.0703, 0.0611, 0.1),
                  BV_BODY_create_solid_block({0.40465, 0, 0}, z, x, 0.0093, 0.2511, 0.1),
                  bar({0, 0.0031, 0.02035}, x, y, 0.0407, 0.0053)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 3.1 -o welded.prt").out;
    EXPECT_EQ(out.find("runs through"), std::string::npos) << out;
    // The weld round the bar goes on a little into the hollow beside its rounding.
    for (const double length : {222.1, 108.3, 102.1}) // 2 * (70.3 + 61.1) - 40.7, and 251.1 / 2 +- 3.1 - 40.7 / 2
        EXPECT_EQ(std::ranges::count_if(lengths_in(out), [&](double is) { return std::abs(is - length) < 1; }), 1)
            << length << " in " << out;
}

// Only the flats of a rail and its post lie on each other: the roundings lead away from those of the post, and the
// sides end flush with it.
TEST_F(Program, WeldsRoundedRailsToAPostOfTheirSizeOnBothFlats) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const double width = 60.3, half = width / 2e3;
    for (const auto& [radius, leg] : {std::pair{7.9, 3.1}, {7.9, 4.7}, {7.9, 8.2}, {4.2, 5.3}}) {
        SCOPED_TRACE(fmt::format("radius {}, leg {}", radius, leg));
        const auto rounded = [&](const Point3& end, const Vector3& along, const Vector3& side) {
            return bar(end, along, side, width / 1e3, radius / 1e3);
        };
        part("frame", {rounded({0, 0, -0.2}, z, x), rounded({half, 0, 0}, x, y), rounded({0, half, 0.1}, y, x)});
        const std::string out = seam(fmt::format("run {} frame.prt {}", in_tree("app/scripts/fillet.js"), leg)).out;
        const std::vector<double> lengths = lengths_in(out);
        EXPECT_EQ(lengths.size(), 4u) << out;
        for (const double length : lengths) EXPECT_NEAR(length, width - 2 * radius, 0.01);
    }
}

// Square tubes of 43 x 3.1: a post, and two braces beside it that are cut where they meet it. Their feet are open
// towards the post, and 36.4481 long. No weld lies in the hollow of a brace.
TEST_F(Program, WeldsAKnotOfTubesFromOutside) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const auto tube = [&](const Point3& end, const Vector3& along, double cut_by) {
        const BV_ENTITY_t body = BV_BODY_create_solid_block(end, along, y, 0.043, 0.043, 0.4);
        BV_list cut{BV_BODY_create_solid_block(end - along * 0.1, along, y, 0.0368, 0.0368, 0.6),
                    BV_BODY_create_solid_block({0, 0, -0.5}, z, x, 1, 1, 0.5)};
        if (cut_by > 0) cut.push_back(BV_BODY_create_solid_block({0, 0, -0.1}, z, x, cut_by, cut_by, 0.6));
        BV_BODY_boolean_2(body, cut, {BV_subtract});
        return body;
    };
    BV_list members{BV_BODY_create_solid_block({0, 0, -0.01}, z, x, 0.4, 0.2, 0.01), tube({}, z, 0)};
    for (const double side : {1., -1.}) {
        const Vector3 along{side * std::sin(50 * degrees), 0, std::cos(50 * degrees)};
        members.push_back(tube(Point3{side * 0.0245, 0, 0} - along * 0.1, along, 0.043));
    }
    part("knot", members);
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " knot.prt 3.7 -o knot.prt").out;
    const std::vector<double> lengths = lengths_in(out),
                              expected{36.8, 36.8, 43, 43, 43, 43, 2 * 36.4481 + 43, 2 * 36.4481 + 43};
    EXPECT_TRUE(std::regex_search(out, std::regex("\nno torch gets to SPW\\d SPW\\d once "))) << out; // the first two
    ASSERT_EQ(lengths.size(), expected.size()) << out;
    for (std::size_t i = 0; i < expected.size(); ++i) { EXPECT_NEAR(lengths[i], expected[i], 0.01) << out; }
}

// Beside the corner of their post, two rails of one height touch along a line: their sides make a corner there, too.
// The rounding of the post leaves a pocket behind it, to which no torch gets. On their other sides, rails as wide as
// the post leave flares at its roundings, for groove welds.
TEST_F(Program, WeldsRailsThatMeetBesideTheirPostToEachOther) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    struct Case {
        double post, rail, radius;
        int as_long; // as the flat of a rail: beside a wider post the welds of the rails go round three sides
        double wall = 0;
    };
    for (const auto& [post, rail, radius, as_long, wall] :
         {Case{60.3, 60.3, 7.9, 5}, {51.1, 43.7, 4.3, 1}, {60.3, 60.3, 7.9, 5, 4.7}}) {
        SCOPED_TRACE(fmt::format("{} {}", rail, wall));
        const auto member = [&](const Point3& end, const Vector3& along, const Vector3& side, double width) {
            return wall > 0 ? tube(end, along, side, width / 1e3, radius / 1e3, wall / 1e3)
                            : bar(end, along, side, width / 1e3, radius / 1e3);
        };
        const double half = post / 2e3, flat = rail - 2 * radius;
        part("rails", {member({0, 0, -0.2}, z, x, post), member({half, half - rail / 2e3, 0}, x, y, rail),
                       member({half - rail / 2e3, half, 0}, y, x, rail)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " rails.prt 4.1 -o rails.prt",
                          out = seam(weld).out;
        EXPECT_EQ(std::ranges::count_if(lengths_in(out), [&](double is) { return std::abs(is - flat) < 0.01; }),
                  as_long)
            << out;
        EXPECT_EQ(out.find("not welded"), out.npos) << out;
        const std::string again = seam(weld).out;
        if (rail < post)
            EXPECT_EQ(again, "no new welds: there are no T-joints, or all have theirs\n");
        else
            EXPECT_TRUE(std::regex_search(again, std::regex(" rails.prt( O\\d/F.\\d+){4} flared-bevel "))) << again;
    }
}

// One of them is 0.07 short, and the other sinks in by 0.08: its welds run on over the roundings of the post, to where
// these have fallen away by as much.
TEST_F(Program, WeldsRailsThatSitLooselyBesideTheirPostOnce) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const double width = 47.4, radius = 7.2, flat = width - 2 * radius, off = 0.08,
                 onto_rounding = std::sqrt(2 * radius * off - off * off);
    const auto member = [&](const Point3& end, const Vector3& along, const Vector3& side) {
        return tube(end * 1e-3, along, side, width / 1e3, radius / 1e3, 4.8e-3);
    };
    part("rails", {member({0, 0, -200}, z, x), member({width / 2 + 0.07, 0, 0}, x, y),
                   member({0.01, width / 2 - off, 0.04}, y, x)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " rails.prt 4.3 -o rails.prt",
                      out = seam(weld).out;
    const std::vector<double> lengths = lengths_in(out),
                              due{flat, flat, flat, flat + 2 * onto_rounding, flat + 2 * onto_rounding};
    ASSERT_EQ(lengths.size(), due.size()) << out;
    for (std::size_t i = 0; i < due.size(); ++i) EXPECT_NEAR(lengths[i], due[i], 0.05) << out;
    EXPECT_EQ(lengths_in(seam(weld).out).size(), 0u);
}

// Beside each flat the roundings touch, too, but for less than a leg: no further weld fits there, nor at the top of a
// post that ends flush with the rail, a hair below it.
TEST_F(Program, WeldsARailThatSinksIntoItsPostOnceOnEachFlat) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const auto member = [](const Point3& end, const Vector3& along, const Vector3& side) {
        return tube(end * 1e-3, along, side, 43.8e-3, 6.6e-3, 4.4e-3);
    };
    for (const auto& [top, flats] : {std::pair{200., 2u}, {21.9 - 0.065, 1u}}) {
        part("rail", {member({-0.038, 0, top - 400}, z, x), member({0, 21.9 - 0.062, 0}, y, x)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 4.3").out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), flats) << out;
        for (const double length : lengths) EXPECT_NEAR(length, 43.8 - 2 * 6.6, 0.1) << out;
        EXPECT_EQ(out.find("not welded"), out.npos) << out;
    }
}

// They sink into their rail by 0.035, or miss it by 0.04 and lean by hundredths of a degree: a tube as wide as the rail
// is, and a lug that reaches 0.5 over the roundings on either side. Both are welded along the flat, the lug up to its
// ends at most.
TEST_F(Program, WeldsWhatEndsOnTheRoundingsOfItsRailThoughItSitsLoosely) {
    constexpr double width = 50, radius = 3, flat = width - 2 * radius, lug = flat + 1;
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    for (const auto& [off, leaning] :
         {std::pair{Vector3{-3.1e-5, -3.5e-5, -3e-5}, 8e-5}, {Vector3{2e-5, 4e-5, 1e-5}, -1.5e-4}}) {
        const Point3 foot = Point3{0, width / 2e3, 0} + off;
        const Vector3 along{leaning, 1, 0}, across{1, -leaning, 0};
        for (const BV_ENTITY_t standing : {tube(foot, along, across, width / 1e3, radius / 1e3, 2.8e-3),
                                           BV_BODY_create_solid_block(foot, along, across, lug / 1e3, 0.008, 0.08)}) {
            part("tee", {tube({0, 0, -0.2}, z, x, width / 1e3, radius / 1e3, 2.8e-3), standing});
            const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 3").out;
            const std::vector<double> lengths = lengths_in(out);
            ASSERT_EQ(lengths.size(), 2u) << out;
            for (const double length : lengths) EXPECT_NEAR(length, (flat + lug) / 2, (lug - flat) / 2 + 0.1) << out;
        }
    }
}

// Its walls run on beyond the roundings of the rail. Their welds end where these have fallen away by a tenth.
TEST_F(Program, EndsTheWeldsOfAPostThatIsWiderThanItsRailWhereItTouches) {
    constexpr double width = 53, radius = 4.4, fallen = 0.1;
    const double due = width - 2 * radius + 2 * std::sqrt(2 * radius * fallen - fallen * fallen);
    for (const double post : {69.5, 83.})
        for (const double off : {0., 0.057, -0.044}) {
            part("tee", {tube({0, 0, -0.2}, {0, 0, 1}, {1, 0, 0}, width / 1e3, radius / 1e3, 3.3e-3),
                         tube({3e-5, (width / 2 + off) / 1e3, 0}, {0, 1, 0}, {1, 0, 0}, post / 1e3, 5.2e-3, 3.9e-3)});
            const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 3.2").out;
            const std::vector<double> lengths = lengths_in(out);
            ASSERT_EQ(lengths.size(), 2u) << out;
            for (const double length : lengths) EXPECT_NEAR(length, due, 0.5) << out;
        }
}

// Its roundings lie over those of the rail, which are too tight for the leg: each side has a weld of its own.
TEST_F(Program, WeldsAllFourSidesOfAPostOnTightRoundingsThoughItSitsLoosely) {
    for (const double off : {0., 4e-5, -3e-5}) {
        part("post", {tube({0, 0, -0.2}, {0, 0, 1}, {1, 0, 0}, 0.064, 6e-3, 4e-3),
                      tube({3e-5, 0.032 + off, 5e-5}, {0, 1, 0}, {1, 0, 0}, 0.053, 6e-3, 4e-3)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " post.prt 6.2").out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 4u) << out;
        EXPECT_EQ(std::ranges::count_if(lengths, [](double is) { return std::abs(is - (53 - 2 * 6)) < 0.1; }), 2)
            << out;
    }
}

// The post stands out by 0.03 above its rail, which is 0.09 short.
TEST_F(Program, WeldsARailBelowTheTopOfItsPost) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const auto member = [](const Point3& end, const Vector3& along, const Vector3& side) {
        return tube(end * 1e-3, along, side, 43.8e-3, 6.6e-3, 4.4e-3);
    };
    part("rail", {member({0, 0, 21.929 - 400}, z, x), member({-0.009, 21.991, 0}, y, x)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 4.3").out;
    const std::vector<double> lengths = lengths_in(out);
    ASSERT_EQ(lengths.size(), 1u) << out;
    EXPECT_NEAR(lengths[0], 43.8 - 2 * 6.6, 0.1) << out;
}

// Two tubes in line, in a sleeve of two folded halves. Its sharp corners stand off the tubes' roundings, and the weld
// at either end of each half goes on over these.
TEST_F(Program, WeldsTheSleeveOfTwoTubesAlikeHoweverItLies) {
    constexpr double width = 51, radius = 4.6, round = width - 2 * radius + std::numbers::pi / 2 * radius;
    struct Frame {
        Point3 at;
        Vector3 x, y;
    };
    for (const auto& [at, x, y] :
         {Frame{{0.1, -0.03, 0.07}, Vector3{2, 2, -1} * (1 / 3.), Vector3{-1, 2, 2} * (1 / 3.)},
          {{0.01, 0.02, 0.03}, {1, 0, 0}, {0, 0.6, 0.8}}}) {
        const Vector3 z = cross(x, y);
        BV_list solids;
        for (const double end : {0., 0.4})
            solids.push_back(tube(at + z * end, z, x, width / 1e3, radius / 1e3, 0.0031));
        for (const double side : {-1, 1}) {
            const Point3 foot = at + z * 0.34;
            solids.push_back(BV_BODY_create_solid_block(foot + y * (side * 0.0148), z, x, 0.0592, 0.0296, 0.12));
            BV_BODY_boolean_2(solids.back(), {BV_BODY_create_solid_block(foot, z, x, width / 1e3, width / 1e3, 0.12)},
                              {BV_subtract});
        }
        part("rail", solids);
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 2.6 laps").out;
        const std::vector<double> lengths = lengths_in(out);
        EXPECT_EQ(lengths.size(), 4u) << out;
        for (const double length : lengths) EXPECT_NEAR(length, 2 * round, 0.01);
    }
}

// The ends of square tubes, as wide as the one on which they stand, rest on it with two walls. The other two lie over
// its roundings: beside them the flares are 3.1 deep, as the wall is thick, and as long as its flat.
TEST_F(Program, NamesTheGroovesBesideTubesAsWideAsTheirRail) {
    constexpr double width = 50.3, radius = 6.2, wall = 3.1, flat = width - 2 * radius;
    const double inner = radius - wall, // from where the rounding begins to the inside of the wall
        below = (inner * std::sqrt(radius * radius - inner * inner) + radius * radius * std::asin(inner / radius)) / 2,
                 flare = flat * (radius * wall - (std::numbers::pi / 4 * radius * radius - below));
    const auto sized = [&](const Point3& end, const Vector3& along, const Vector3& side) {
        return tube(end, along, side, width / 1e3, radius / 1e3, wall / 1e3);
    };
    const Vector3 x = Vector3{2, -1, 2} * (1 / 3.), y = Vector3{2, 2, -1} * (1 / 3.), z = cross(x, y); // placed aslant
    const Point3 rail{0.0131, 0.2071, -0.0517};
    part("frame", {sized(rail, x, y), sized(rail + x * 0.1717 + z * (width / 2e3), z, x)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " frame.prt 2.9 -o frame.prt",
                      out = seam(weld).out;
    const std::vector<double> lengths = lengths_in(out);
    EXPECT_EQ(lengths.size(), 2u) << out;
    for (const double length : lengths) EXPECT_NEAR(length, flat, 0.01);
    EXPECT_EQ(out.find("not welded"), out.npos) << out;
    std::smatch found;
    ASSERT_TRUE(std::regex_search(out, found, std::regex("groove.js frame.prt (.* flared-bevel) 2.9 0 "))) << out;
    const std::string grooved =
        seam(fmt::format("run {} frame.prt {} {} 0 -o frame.prt", in_tree("app/scripts/groove.js"), found.str(1), wall))
            .out;
    int welds = 0;
    const std::regex volume_of("SPW\\d+  ([0-9.]+) mm3");
    for (std::sregex_iterator i(grooved.begin(), grooved.end(), volume_of), end; i != end; ++i, ++welds)
        EXPECT_NEAR(std::stod((*i)[1]), 1.01 * flare, 0.01 * flare) << grooved; // it ends a little round the corners
    EXPECT_EQ(welds, 2) << grooved;
    EXPECT_EQ(seam(weld).out, "the corners of O2 and O3" + corners_are_bare);
    part("frame", {sized(rail, x, y),
                   BV_BODY_create_solid_block(rail + x * 0.1717 + z * (width / 2e3), z, x, 0.0083, width / 1e3, 0.3)});
    EXPECT_EQ(seam(weld).out.find("groove.js"), std::string::npos); // the narrow ends of a flat bar stay free
    const double beside = (radius - inner + 0.3) / 1e3;             // so that one wall hangs beside the rounding
    part("frame", {sized(rail, x, y), sized(rail + x * 0.1717 + z * (width / 2e3) + y * beside, z, x)});
    EXPECT_EQ(seam(weld).out.find("groove.js"), std::string::npos);
}

// Where the roundings are hardly larger than the wall is thick, that hangs so close above them that a corner seems to
// lie there, too.
TEST_F(Program, NamesOnlyTheGroovesBesideTightRoundings) {
    const Vector3 x = Vector3{2, -1, 2} * (1 / 3.), y = Vector3{2, 2, -1} * (1 / 3.), z = cross(x, y); // placed aslant
    for (const auto& [width, radius, wall, leg] :
         {std::array{25.1, 1.88, 1.5, 1.875}, {30., 1.88, 1.5, 1.5}, {40.3, 2.6, 2., 2.5}, {60., 2.6, 2., 3.}}) {
        const auto sized = [&](const Point3& end, const Vector3& along, const Vector3& side) {
            return tube(end, along, side, width / 1e3, radius / 1e3, wall / 1e3);
        };
        part("frame", {sized({}, x, y), sized(Point3{} + x * 0.1717 + z * (width / 2e3), z, x)});
        const std::string weld = fmt::format("run {} frame.prt {} -o frame.prt", in_tree("app/scripts/fillet.js"), leg),
                          out = seam(weld).out;
        const std::vector<double> lengths = lengths_in(out);
        EXPECT_EQ(lengths.size(), 2U) << out;
        for (const double length : lengths) EXPECT_NEAR(length, width - 2 * radius, 0.01);
        EXPECT_EQ(out.find("corners stay open"), out.npos) << out;
        EXPECT_EQ(follow_commands(out).size(), 1U);
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// A post under the mitred corner of a frame, of the same tubes: the flares on its two outer sides are filled up to the
// inside of its wall at most, also when the groove round the mitre was laid first. One mitre is cut 50 nm aside, which
// leaves a sliver between it and the outer side.
TEST_F(Program, NamesNoFlareAgainUnderAMitredCorner) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    for (const auto& [width, radius, wall, leg, aside] :
         {std::array{53.7, 6.1, 4.1, 2.3, 0.}, {44, 4.89, 3.26, 2.21, 0}, {60, 8, 4, 2.2, 5e-8}}) {
        const auto member = [&](const Point3& end, const Vector3& along, const Vector3& side) {
            return tube(end, along, side, width / 1e3, radius / 1e3, wall / 1e3);
        };
        const double half = width / 2e3;
        const Point3 corner{-half, -half, -0.1}, ahead{1, 1, -0.1};
        const BV_list rails{member({-half, 0, 0}, x, y), member({0, -half, 0}, y, x)};
        BV_BODY_boolean_2(rails[0], shapes::prism({corner, ahead, {-half, 1, -0.1}}, z), {BV_subtract});
        BV_BODY_boolean_2(rails[1], shapes::prism({corner + y * aside, {1, -half + aside, -0.1}, ahead + y * aside}, z),
                          {BV_subtract});
        part("corner", {rails[0], rails[1], member({0, 0, -half}, -z, x)});
        const std::string weld =
            fmt::format("run {} corner.prt {} -o corner.prt", in_tree("app/scripts/fillet.js"), leg);
        const std::string out = seam(weld).out;
        std::string told = out.substr(out.find("O2 and O3 meet at an angle"));
        for (const char* kind : {" bevel ", " flared-bevel "}) {
            const std::vector<std::string> done = follow_commands(told);
            ASSERT_EQ(done.size(), 1U) << told;
            EXPECT_HOLDS(done[0], kind);
            told = seam(weld).out;
        }
        EXPECT_EQ(told, "the corners of O2 and O4, O3 and O4" + corners_are_bare);
    }
}

// A sheet lies on a rail that is mitred at both ends. The groove along its inner rounding ends with the shorter side,
// and leaves a scrap of hardly more than the leg at either end.
TEST_F(Program, NamesNoFlareAgainBetweenTwoMitres) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const BV_ENTITY_t rail = tube({-0.1, 0, 0}, x, y, 0.031, 0.0032, 0.0021);
    BV_BODY_boolean_2(
        rail,
        {shapes::prism({{-0.01, -0.0255, -0.1}, {0.221, -0.0255, -0.1}, {0.17, 0.0255, -0.1}, {0.041, 0.0255, -0.1}},
                       z * 0.2)},
        {BV_intersect});
    part("rail", {rail, BV_BODY_create_solid_block({0.1055, 0.1435, 0.0155}, z, x, 0.193, 0.3, 0.0021)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " rail.prt 1.9 -o rail.prt";
    const std::vector<std::string> done = follow_commands(seam(weld).out);
    ASSERT_EQ(done.size(), 2U);
    EXPECT_HOLDS(done[1], " flared-bevel ");
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// The end of a tube stands beside that of another one, flush with it on three sides: the wall in line takes a groove,
// and the roundings above and below take flares, wherever the corner lies.
TEST_F(Program, NamesTheFlaresBesideTheSeamOfTubesThatMakeACorner) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0};
    for (const Point3& corner : {Point3{}, {0.2113, -0.0879, 0.0531}}) {
        part("corner", {tube(corner, x, y, 0.0403, 0.0075, 0.0051),
                        tube(corner + x * 0.02015 + y * 0.02015, y, x, 0.0403, 0.0075, 0.0051)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " corner.prt 4.9 -o corner.prt";
        const std::vector<std::string> done = follow_commands(seam(weld).out);
        ASSERT_EQ(done.size(), 2U);
        EXPECT_TRUE(std::regex_search(done[0], std::regex("( O\\d/F.\\d+){4} flared-bevel "))) << done[0];
        EXPECT_TRUE(std::regex_search(done[1], std::regex("( O\\d/F.\\d+){2} bevel 5.1 45"))) << done[1];
        EXPECT_EQ(seam(weld).out, "the corners of O2 and O3" + corners_are_bare);
    }
}

// The rail falls away below the fourth side of the post. A fillet bridges that, or else a flared groove is named.
TEST_F(Program, NamesTheFlareOfAPostHardlyWithinTheSideOfItsRail) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    for (const double in : {0., 0.7, 1.9, 2.2, 2.6, 3.9}) {
        part("rail", {tube({-0.2, 0, 0}, x, y, 0.0803, 0.0075, 0.005),
                      tube({0.0131, 0.0198 - in / 1e3, 0.04015}, z, x, 0.0407, 0.0045, 0.003)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 3 -o rail.prt").out;
        const std::vector<double> lengths = lengths_in(out);
        const bool is_whole = std::accumulate(lengths.begin(), lengths.end(), 0.) > 130; // of 155; the side has 31.7
        EXPECT_EQ(out.find(" flared-bevel ") == out.npos, is_whole) << in << out;
        EXPECT_EQ(is_whole, in > 2) << out;
    }
}

// A leg beside the mitred corner of a frame, flush with its top and its end: the groove round the mitre takes the side
// on which one of the flares lies. All four are as deep as the rounding is where it has receded by a leg.
TEST_F(Program, NamesTheFlaresOfALegBesideAMitredCornerOnce) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    constexpr double width = 0.0413, half = width / 2, radius = 4.1, wall = 2.7, leg = 3.1;
    const auto member = [&](const Point3& end, const Vector3& along, const Vector3& side) {
        return tube(end, along, side, width, radius / 1e3, wall / 1e3);
    };
    const Point3 corner{-half, -half, -0.1}, ahead{1, 1, -0.1};
    const BV_list rails{member({-half, 0, 0}, x, y), member({0, -half, 0}, y, x)};
    BV_BODY_boolean_2(rails[0], shapes::prism({corner, ahead, {-half, 1, -0.1}}, z), {BV_subtract});
    BV_BODY_boolean_2(rails[1], shapes::prism({corner, {1, -half, -0.1}, ahead}, z), {BV_subtract});
    part("leg", {rails[0], rails[1], member({-width, 0, half}, -z, x)});
    const std::string weld = fmt::format("run {} leg.prt {} -o leg.prt", in_tree("app/scripts/fillet.js"), leg);
    const std::vector<std::string> done = follow_commands(seam(weld).out);
    ASSERT_EQ(done.size(), 2U);
    const double deep = std::sqrt(radius * radius - std::pow(radius - leg, 2));
    EXPECT_TRUE(std::regex_search(
        done[0], std::regex(fmt::format("( O\\d/F.\\d+){{8}} flared-bevel {:.2f} 0", std::floor(deep * 100) / 100))))
        << done[0];
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n"); // nor does a rail end short
}

namespace {
struct Brace : Program { // which leans along its rail, and reaches beyond the flat of that; in millimetres and degrees
    void stand(double rail, double its_radius, double brace, double radius, double lean) const {
        const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
        const Vector3 along{std::sin(lean * degrees), 0, std::cos(lean * degrees)};
        const Point3 end = Point3{} - along * 0.1;
        const BV_ENTITY_t standing = bar(end, along, y, brace * 1e-3, radius * 1e-3);
        BV_BODY_boolean_2(standing,
                          {bar(end, along, y, brace * 1e-3 - 0.0073, 0.0011),
                           BV_BODY_create_solid_block({0, 0, -0.5}, z, x, 1, 1, 0.5)},
                          {BV_subtract});
        part("brace", {bar({-0.2, 0, -rail / 2e3}, x, y, rail * 1e-3, its_radius * 1e-3), standing});
    }
    std::string weld(double leg) const {
        return seam(fmt::format("run {} brace.prt {} -o brace.prt", in_tree("app/scripts/fillet.js"), leg)).out;
    }
};
} // namespace

// Welds across the rail have room, up to the roundings, and go on round the corners of a brace that hangs over those:
// each is as long as a side and two quarters of an ellipse, but where the brace leans away, its rounding leaves less
// room. Beside it there is room for flared grooves. With these all of its outline is welded.
TEST_F(Brace, IsWeldedOnBothSidesAcrossItsRail) {
    const struct {
        double rail, its_radius, brace, radius, lean, leg, length, least, outline;
    } cases[] = {{43, 4, 37, 5, 47, 4.3, 37.4389, 30, 172.266}, {70, 10, 60, 10, 45, 3, 78.2, 73, 269.541}};
    for (const auto& [rail, its_radius, brace, radius, lean, leg, length, least, outline] : cases) {
        stand(rail, its_radius, brace, radius, lean);
        const std::string out = weld(leg);
        const std::vector<double> lengths = lengths_in(out);
        if (lengths.size() == 1) { // it goes all round, over the rounding
            EXPECT_GT(lengths[0], 0.97 * outline) << out;
            continue;
        }
        ASSERT_EQ(lengths.size(), 2U) << out;
        EXPECT_GT(lengths[0], least) << out;
        EXPECT_NEAR(lengths[1], length, 0.01 * length) << out; // it sinks a little beside the flat of the rail
    }
}

// On a rail of its own size, or a little wider, it has corners on two sides, along the flat between the roundings.
// Beside these the rail falls away too steeply for the leg, and flared grooves are named, once. Of a brace nearly as
// wide as the rail the roundings stay bare, and are named.
TEST_F(Brace, IsWeldedOnBothSidesOfARailThatIsHardlyWider) {
    const struct {
        double rail, radius, brace;
        std::vector<double> legs;
    } cases[] = {{60, 8, 60, {3, 4.3, 6.1, 8}}, {60, 8, 57.1, {3.1, 5.2}}, {60, 8, 58.3, {7.9}},
                 {80.1, 10.3, 77, {4.7}},       {50, 6, 45, {4, 5.1}},     {60, 8, 54.1, {5, 6.2}},
                 {77.2, 8, 77.2, {2.1}}};
    for (const auto& [rail, radius, brace, legs] : cases)
        for (const double leg : legs) {
            SCOPED_TRACE(fmt::format("{} on {}, leg {}", brace, rail, leg));
            stand(rail, radius, brace, radius, 0);
            const std::string out = weld(leg);
            const std::vector<double> lengths = lengths_in(out);
            EXPECT_EQ(lengths.size(), 2U) << out;
            const double on_flat = brace - 2 * radius + 2 * radius * std::asin((rail - brace) / 2 / radius);
            for (const double length : lengths) EXPECT_NEAR(length, on_flat, 0.01);
            follow_commands(out);
            EXPECT_EQ(weld(leg), rail - brace < 4 ? "the corners of O2 and O3" + corners_are_bare
                                                  : "no new welds: there are no T-joints, or all have theirs\n");
        }
}

// The faces of the two hardly part there, so that the border of the weld's toe crosses itself by a hair.
TEST_F(Brace, HasItsWeldsWhereItsRoundingEndsBesideThatOfTheRail) {
    for (const double lean : {58., 59.2}) {
        stand(40, 2.6, 35, 5.5, lean);
        EXPECT_EQ(lengths_in(weld(2.5)).size(), 2U);
        EXPECT_EQ(weld(2.5), "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Beside it 5 mm are left, of which 4 are rounded: the face of a leg of 5 still meets these from outside.
TEST_F(Brace, NamesTheLegThatFitsBesideTheRoundingsOfItsRail) {
    for (const auto& [lean, leg] : {std::pair{45., 6.}, {30., 5.7}}) {
        stand(70, 4, 60, 4, lean);
        EXPECT_TRUE(std::regex_search(weld(leg), std::regex("only a smaller leg has room.*\n.* 4\\.\\d+ -o ")));
    }
}

// It is cut into the corner between a post and a rail, and closed by both: only the corner of these two, which is
// welded before, lies within it. Outside, each seam has a side of 32, two roundings, and two flanks of 40 / sqrt(2) - 4
// sqrt(2).
TEST_F(Program, WeldsABraceInTheCornerOfAFrameFromOutside) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const BV_ENTITY_t post = tube({0, 0, -0.1}, z, x, 0.05, 0.004, 0.003),
                      rail = tube({0.025, 0, 0}, x, y, 0.05, 0.004, 0.003),
                      brace = tube({}, unit(x + z), y, 0.04, 0.004, 0.003);
    BV_BODY_boolean_2(brace,
                      {BV_BODY_create_solid_block({0.025, 0, 0}, -x, y, 1, 1, 1),
                       BV_BODY_create_solid_block({0, 0, 0.025}, -z, y, 1, 1, 1)},
                      {BV_subtract});
    part("frame", {post, rail, brace});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " frame.prt 3").out;
    const std::vector<double> lengths = lengths_in(out), due{34, 42, 92.53, 92.53};
    ASSERT_EQ(lengths.size(), due.size()) << out;
    for (std::size_t i = 0; i < due.size(); ++i) EXPECT_NEAR(lengths[i], due[i], 0.1) << out;
}

// Its sides hang up to 2.2 mm above the roundings, which leave room for the leg.
TEST_F(Brace, IsWeldedAllRoundOverTheRoundingsOfItsRail) {
    const struct {
        double rail, its_radius, brace, radius, lean, leg, outline;
    } cases[] = {{50, 6, 40, 6, 45, 3, 181.038},
                 {60, 8, 47, 6, 0, 4.1, 177.699},
                 {60, 8, 55, 7, 0, 3.1, 209.193},
                 {100, 15, 90, 12, 0, 4.3, 341.475},
                 {50, 6, 45, 6, 0, 3, 170.146}};
    write("open.js", R"(
        var plates = QVOpen.Weld.Inventory.GetPlates(QVOpen.find(""));
        QVOpen.Weld.PlatePairs.Find(plates, 3).forEach(function (pair) { print(pair.Corners.length + " open"); });)");
    for (const auto& [rail, its_radius, brace, radius, lean, leg, outline] : cases) {
        stand(rail, its_radius, brace, radius, lean);
        const std::string out = weld(leg);
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 1U) << out;
        EXPECT_NEAR(lengths[0], outline, 0.1) << out;
        EXPECT_EQ(std::ranges::count(out, '\n'), 1) << out;
        EXPECT_EQ(seam("run open.js brace.prt").out, "0 open\n");
    }
}

namespace {
struct OnRail : Program { // a round post on a square rail with roundings, as post.prt
    void stand(double radius, double rail, double rounding) const {
        const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
        const BV_list bodies{bar({-0.2, 0, -rail / 2}, x, y, rail, rounding),
                             BV_BODY_create_solid_cyl({0.0137, 0, 0}, z, x, radius, 0.2)};
        part("post", bodies);
    }
};
} // namespace

// The toes of its weld would lie so far round the roundings of the rail that the face of the weld cuts through them.
TEST_F(OnRail, NamesTheLegThatFitsRoundAPostOnANarrowRail) {
    stand(0.0173, 0.043, 0.004);
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 5 -o post.prt",
                      out = seam(weld).out;
    EXPECT_HOLDS(out, "not welded: O3 on O2: ");
}

// Only beside the roundings of the tube, at its corners, has the leg room. Round a pipe it has so along four arcs
// of 66. The sides of a square cap touch the pipe's outside in one place each, which makes no groove.
TEST_F(Program, NamesTheLegThatFitsBelowACapThatStandsOutLess) {
    const Vector3 z{0, 0, 1}, x{1, 0, 0};
    const auto post = [&](double width, double rounding) {
        return tube({}, z, x, width / 1000, rounding / 1000, 0.0031);
    };
    const auto pipe = [&](double width) {
        const BV_ENTITY_t whole = BV_BODY_create_solid_cyl({}, z, x, width / 2000, 0.4);
        BV_BODY_boolean_2(whole, {BV_BODY_create_solid_cyl({}, z, x, width / 2000 - 0.0029, 0.4)}, {BV_subtract});
        return whole;
    };
    struct Case {
        BV_ENTITY_t post;
        double width, out, leg;
    };
    for (const auto& [below, width, out_by, leg] :
         {Case{post(51, 4), 51, 2, 2.1}, Case{post(101, 12), 101, 3.7, 4.1}, Case{pipe(114.3), 114.3, 2, 3.3},
          Case{pipe(60.3), 60.3, 0.35, 3.1}}) {
        const double side = (width + 2 * out_by) / 1000;
        part("cap", {below, BV_BODY_create_solid_block({0, 0, 0.4}, z, x, side, side, 0.0051)});
        const std::string out = seam(fmt::format("run {} cap.prt {}", in_tree("app/scripts/fillet.js"), leg)).out;
        EXPECT_EQ(lengths_in(out).size(), 0u) << out;
        EXPECT_EQ(out.find("groove.js"), std::string::npos) << out;
        EXPECT_HOLDS(out, "only a smaller leg has room");
        EXPECT_HOLDS(out, fmt::format(" {} -o cap.prt", out_by));
    }
}

// The foot of the block fills a countersink: the weld round it rests on the top of the plate alone.
TEST_F(Program, TakesNoGroundThatThePlateOnItCovers) {
    const auto block = [](double z, double width, double height) {
        return BV_BODY_create_solid_block({0, 0, z}, {0, 0, 1}, {1, 0, 0}, width, width, height);
    };
    const auto cone = [] {
        return BV_BODY_create_solid_cone({0, 0, 0.012}, {0, 0, 1}, {1, 0, 0}, 0.01, 0.008, std::numbers::pi / 4);
    };
    const BV_ENTITY_t ground = block(0, 0.1, 0.02), plate = block(0.02, 0.06, 0.03);
    BV_BODY_boolean_2(ground, {cone()}, {BV_subtract});
    BV_BODY_boolean_2(plate, {cone()}, {BV_unite});
    part("sunk", {ground, plate});
    write("ground.js", R"(
        QVOpen.Weld.PlatePairs.Find(QVOpen.Weld.Inventory.GetPlates(QVOpen.find("")), 3)[0].Corners.forEach(
            function (corner) { print(corner.Side.length + " on " + corner.Ground.length); });)");
    EXPECT_EQ(seam("run ground.js sunk.prt").out, "4 on 1\n");
}

// Two flats are butted on a plate, and a third one laps over them. Each has welds round its three free sides, with
// round corners between them, that end straight where the flats meet: 3.3 mm of leg give 5.445 mm2, and 9.40798 mm3 to
// a corner.
TEST_F(Program, WeldsButtedFlatsRoundTheirFreeSides) {
    const auto box = [](Point3 middle, double dx, double dy, double dz) {
        return BV_BODY_create_solid_block(middle, {0, 0, 1}, {1, 0, 0}, dx, dy, dz);
    };
    part("flats", {box({0, 0, -0.01}, 0.2, 0.1, 0.01), box({-0.03, 0, 0}, 0.06, 0.051, 0.007),
                   box({0.0315, 0, 0}, 0.063, 0.051, 0.007), box({0.0003, 0, 0.007}, 0.0402, 0.0313, 0.0057)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " flats.prt 3.3 -o flats.prt").out;
    EXPECT_NE(out.find("  949.911 mm3  171 mm long\n"), out.npos) << out;
    EXPECT_NE(out.find("  982.581 mm3  177 mm long\n"), out.npos) << out;
    EXPECT_EQ(out.find("no room"), out.npos) << out;
}

// The rail is flat on 44 mm of its width, and the tube reaches 7 mm beyond that on either side: there it hangs more
// than 3 mm above the roundings, along 26.5 of its 182.2 mm.
TEST_F(OnRail, LeavesATubeBareWhereItHangsOverRoundings) {
    stand(0.029, 0.06, 0.008);
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 3 -o post.prt";
    const std::vector<double> lengths = lengths_in(seam(weld).out);
    EXPECT_NEAR(std::accumulate(lengths.begin(), lengths.end(), 0.), 182.2 - 26.5, 5);
}

// The toe reaches 1.1 mm beyond the flat of 44. The way round is 40.2 pi.
TEST_F(OnRail, GoesRoundAPostOverTheRoundingsBesideTheFlat) {
    stand(0.0201, 0.06, 0.008);
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 3";
    EXPECT_NE(seam(weld).out.find("  126.292 mm long\n"), std::string::npos) << seam(weld).out;
}

// A flat across a rail, flush with its far side and longer on the near one, is welded along the rail's flat side and no
// more than a toe beyond.
TEST_F(OnRail, EndsTheWeldsOfALapAtTheRoundings) {
    const struct {
        double rail, rounding, wide, leg;
    } cases[] = {{0.03, 0.003, 0.0203, 0.002}, {0.0413, 0.0062, 0.0333, 0.0026}, {0.05, 0.0075, 0.061, 0.0031}};
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    for (const auto& [rail, rounding, wide, leg] : cases) {
        part("lap", {bar({-0.2, 0, -rail / 2}, x, y, rail, rounding),
                     BV_BODY_create_solid_block({0.0137, 0.04, 0}, z, x, wide, rail + 0.08, 0.004)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " lap.prt " +
                                     fmt::format("{}", leg * 1000) + " laps -o lap.prt")
                                    .out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 2U) << out;
        for (const double length : lengths) EXPECT_NEAR(length, (rail - 2 * rounding) * 1000, 1.5 * leg * 1000) << out;
    }
}

// The edge of a sheet runs along a rail of 400, on its flat and nearer to the rounding than the leg is long. The sheet
// goes on beyond both ends of the rail, where it covers the rest of the flat.
TEST_F(OnRail, WeldsASheetWhoseEdgeLiesBesideTheRounding) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const double rail = 0.04, rounding = 0.0045;
    for (const double beside : {0.0005, 0.0014}) {
        const double edge = rounding + beside - rail / 2, covered = (rail - 2 * rounding - beside) * 1000;
        part("sheet", {bar({-0.2, 0, -rail / 2}, x, y, rail, rounding),
                       BV_BODY_create_solid_block({0, edge + 0.1, 0}, z, x, 0.45, 0.2, 0.0025)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " sheet.prt 2.3 laps").out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 3U) << beside << out;
        for (const int end : {0, 1}) EXPECT_NEAR(lengths[end], covered, 0.01) << out;
        EXPECT_NEAR(lengths[2], 400, 0.01) << out;
        EXPECT_EQ(out.find("stay open"), out.npos) << out;
    }
}

namespace {
struct OnPlate : Program {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};

    BV_ENTITY_t box(const Point3& middle, double dx, double dy, double dz) const {
        return BV_BODY_create_solid_block(middle, z, x, dx, dy, dz);
    }
    static BV_ENTITY_t cut(BV_ENTITY_t body, BV_ENTITY_t tool) {
        BV_BODY_boolean_2(body, {tool}, {BV_subtract});
        return body;
    }
    // On a plate of 500 x 200 x 10, with legs of 4.2.
    struct Case {
        const char* name;
        BV_list on_plate;
        std::vector<double> lengths;
    };
    void welds_each_side(const std::vector<Case>& cases) const {
        for (const auto& [name, on_plate, expected] : cases) {
            SCOPED_TRACE(name);
            BV_list plates{box({0, 0, -0.01}, 0.5, 0.2, 0.01)};
            plates.insert(plates.end(), on_plate.begin(), on_plate.end());
            part("frame", plates);
            const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " frame.prt 4.2 -o frame.prt",
                              out = seam(weld).out;
            const std::vector<double> lengths = lengths_in(out);
            const auto all = [](const std::vector<double>& some) {
                return std::accumulate(some.begin(), some.end(), 0.);
            };
            EXPECT_NEAR(all(lengths), all(expected), 0.3) << out; // one weld may go round several sides
            EXPECT_TRUE(lengths_in(seam(weld).out).empty()) << "a second time";
        }
    }
};
} // namespace

TEST_F(OnPlate, WeldsEachSideOfWhatStandsCloseToOthers) {
    welds_each_side({{"a gap that is hardly wider than a leg",
                      {box({0, 0, 0}, 0.137, 0.008, 0.07), box({0, 0.0127, 0}, 0.113, 0.008, 0.06)},
                      {113, 113, 137, 137}},
                     {"a narrower gap, where the plate has none",
                      {box({0, 0, 0}, 0.137, 0.008, 0.07), box({0.0113, 0.01625, 0}, 0.0203, 0.0203, 0.06)},
                      {47.05, 60.9, 69.65, 137}},
                     {"a long bar, with a post close to one place of it",
                      {box({0, 0, 0}, 0.43, 0.02, 0.02), box({0.043, 0.01965, 0}, 0.0153, 0.0153, 0.06)},
                      {45.9, 164.35, 250.35, 470}},
                     {"a post over the corner of the plate, which is welded under its foot, too",
                      {box({0.25, 0.1, 0}, 0.0403, 0.0367, 0.2)},
                      {38.5}},
                     {"a post 3.3 mm from the border", {box({0, -0.07655, 0}, 0.0403, 0.0403, 0.2)}, {120.9}},
                     {"a bar flush with the border, and a rib on its side",
                      {box({0, -0.07985, 0}, 0.0403, 0.0403, 0.2), box({0.03775, -0.07985, 0}, 0.0352, 0.0063, 0.0511)},
                      {17, 35.2, 35.2, 51.1, 51.1, 97.6}}});
}

TEST_F(OnPlate, WeldsEachSideOfWhatCrossesARoundedBar) {
    const Vector3 aslant{std::sin(17 * degrees), std::cos(17 * degrees), 0};
    const auto angle = [&] { // its toe reaches 1.95 mm beyond the flat of the tube below
        return cut(box({0, 0.00215, 0.0461}, 0.0343, 0.0343, 0.1), box({0.0041, 0.00625, 0.0461}, 0.0343, 0.0343, 0.1));
    };
    welds_each_side(
        {{"a rounded bar that lies, and an angle on it",
          {bar({-0.2, 0, 0.02305}, x, y, 0.0461, 0.0057), angle()},
          {34.7, 34.7, 137.2803}},
         {"a flat aslant on such a bar, with a corner beside its rounding",
          {bar({-0.2, 0, 0.02305}, x, y, 0.0461, 0.0057),
           BV_BODY_create_solid_block(Point3{0, -0.0104, 0.0461} + aslant * 0.15, z, aslant, 0.3, 0.0313, 0.0063)},
          {34.7, 34.7}}});
}

TEST_F(OnPlate, WeldsEachSideOfWhatMeetsEndToEndOrLies) {
    const Vector3 aslant = (x - y) * std::sqrt(0.5);
    const auto pipe = [&](const Point3& end) {
        return cut(BV_BODY_create_solid_cyl(end, x, z, 0.0213, 0.1137),
                   BV_BODY_create_solid_cyl(end, x, z, 0.0181, 0.1137));
    };
    const auto channel = [&](double at_x) {
        return cut(box({at_x, 0, 0.05}, 0.1137, 0.0431, 0.0613), box({at_x, 0.0057, 0.0557}, 0.2, 0.0431, 0.0499));
    };
    const auto crossing = [&](double from_y) { // with its toes flush with the end of the channel that it stands on
        return cut(box({-0.05685 + 0.02155, from_y + 0.1, 0.05}, 0.0431, 0.2, 0.0613),
                   box({-0.05685 + 0.01585, from_y + 0.1, 0.0557}, 0.0431, 0.2, 0.0499));
    };
    const auto mitred = [&](const Vector3& along, const Vector3& across, const Vector3& beyond) {
        return cut(bar(Point3{0, 0, 0.1} - along * 0.2, along, across, 0.0461, 0.0057),
                   BV_BODY_create_solid_block({}, beyond, z, 1, 1, 1));
    };
    welds_each_side(
        {{"pipes", {pipe({-0.1, 0, 0.1}), pipe({0.0137, 0, 0.1})}, {}},
         {"channels, with a groove in each wall", {channel(0), channel(0.1137)}, {}},
         {"channels toe to toe, with a groove along either flange",
          {channel(0),
           cut(box({0, 0.0431, 0.05}, 0.1137, 0.0431, 0.0613), box({0, 0.0374, 0.0557}, 0.2, 0.0431, 0.0499))},
          {}},
         {"a channel on the tips of the next one's flanges, and a post flush with them, whose groove comes before they "
          "are cut",
          {channel(0), crossing(0.02155), box({0.03, 0.013, 0.1113}, 0.0171, 0.0171, 0.05)},
          {51.3}}, // the tips are hardly wider than the leg
         {"a channel on the back of the next one", {channel(0), crossing(-0.22155)}, {61.3, 124.7}},
         {"rounded bars", {bar({-0.4, 0, 0.1}, x, y, 0.0461, 0.0057), bar({0, 0, 0.1}, x, y, 0.0461, 0.0057)}, {}},
         {"a mitre of rounded bars, between the flats in its corner",
          {mitred(x, y, aslant), mitred(y, x, -aslant)},
          {34.7}},
         {"a tube whose cap is 4.9 mm smaller all round",
          {cut(box({}, 0.0613, 0.0613, 0.2), box({}, 0.0467, 0.0467, 0.2)), box({0, 0, 0.2}, 0.0515, 0.0515, 0.0057)},
          {206, 245.2}},
         {"a tube under a flush cap, which is welded outside only",
          {cut(box({}, 0.0613, 0.0613, 0.2), box({}, 0.0467, 0.0467, 0.2)), box({0, 0, 0.2}, 0.0613, 0.0613, 0.0057)},
          {245.2}},
         {"a flat across a rounded bar that lies, with its end 1.6 mm beside the rounding",
          {bar({-0.2, 0, 0.02305}, x, y, 0.0461, 0.0057), box({0, 0.01575 - 0.15, 0.0461}, 0.0313, 0.3, 0.0063)},
          {34.7, 34.7}},
         {"a long flat aslant over two borders",
          {BV_BODY_create_solid_block({0.41, -0.41, 0}, z, aslant, 1.5, 0.0431, 0.0063)},
          {}},
         {"a pad on its corner, 3.3 mm beside the border: the weld goes round the three others",
          {BV_BODY_create_solid_block({0, -0.0767, 0}, z, aslant, 0.02 * std::sqrt(2), 0.02 * std::sqrt(2), 0.0093)},
          {80 * std::sqrt(2) - 0.1016}}, // a slit between its ends
         {"a flat over two borders, thinner than the leg", {box({0.0137, 0.03, 0}, 0.0387, 0.3204, 0.0032)}, {}},
         {"a long round bar over a border",
          {BV_BODY_create_solid_cyl({0.0137, 0.0511, 0.0117}, y, x, 0.0117, 1.9)},
          {}}});
}

// Its end is straight, and the pipe round: the sides of the lug begin 0.265 mm beside the line along which they touch.
// It may also be a little too short, or cut into the pipe. Of a thick one they begin 1.04 mm beside it.
TEST_F(Program, WeldsALugWithAStraightEndToAPipe) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const BV_ENTITY_t pipe = BV_BODY_create_solid_cyl({}, z, x, 0.0302, 0.31);
    BV_BODY_boolean_2(pipe, {BV_BODY_create_solid_cyl({0, 0, -0.1}, z, x, 0.0265, 0.5)}, {BV_subtract});
    for (const auto& [gap, thick] : {std::pair{0., 0.008}, {0.31, 0.008}, {-0.23, 0.008}, {0., 0.0157}}) {
        SCOPED_TRACE(fmt::format("{} away, {} thick", gap, thick));
        part("lug", {pipe, BV_BODY_create_solid_block({0.0302 + gap / 1000, 0, 0.1}, x, z, 0.0817, thick, 0.05)});
        if (gap <= 0 && thick < 0.01) { // joints.js takes no faces that lie apart, unless it is told to
            EXPECT_HOLDS(seam("run " + in_tree("app/scripts/joints.js") + " lug.prt").out,
                         gap < 0 ? "T-joint "
                                 : "O3 and O2 touch along a line and get no joint; fillet.js welds them\n");
        }
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " lug.prt 3.7 -o lug.prt",
                          out = seam(weld).out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 2u) << out;
        for (const double length : lengths) EXPECT_NEAR(length, 81.7, 1e-3) << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// It touches the plate along a line, which is no joint, and so does one that lies beside it.
TEST_F(Program, NamesTheGroovesThatWeldRoundBarsLyingOnAPlate) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const auto bar = [&](double at_y) { return BV_BODY_create_solid_cyl({-0.1, at_y, 0.0117}, x, z, 0.0117, 0.2); };
    part("bars", {BV_BODY_create_solid_block({0, 0, -0.01}, z, x, 0.3, 0.2, 0.01), bar(0), bar(0.0234),
                  BV_BODY_create_solid_cyl({-0.0713, 0.0468, 0.0117}, x, z, 0.0117, 0.13)}); // a shorter one
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " bars.prt 4.3 -o bars.prt";
    const std::string out = seam(weld).out;
    for (const char* words :
         {"O3/F.1 O2/F.6 O4/F.1 O2/F.6 O5/F.1 O2/F.6 flared-bevel", "O3/F.1 O4/F.1 O4/F.1 O5/F.1 flared-v"})
        EXPECT_NE(out.find(words), out.npos) << out;
}

// The section of what a rounding leaves open beside a plate, up to that depth. Millimetres.
static double beside_rounding(double radius, double depth) {
    return radius * depth -
           (depth * std::sqrt(radius * radius - depth * depth) + radius * radius * std::asin(depth / radius)) / 2;
}

// A tube of 50.3 with roundings of 7.9 lies along a plate, or along another one: beside its flat it leaves a flare on
// either side. The groove welds that are named fill these until they are a leg wide, or up to the sides of the tube,
// and each is laid once, also where the tube stands out beyond the end of the plate.
TEST_F(Program, NamesTheGroovesThatWeldRoundingsAlongAPlate) {
    const Vector3 x = Vector3{2, -1, 2} * (1 / 3.), y = Vector3{2, 2, -1} * (1 / 3.), z = cross(x, y); // placed aslant
    constexpr double radius = 7.9;
    const auto lying = [&](double at_y, double its_radius) {
        return tube(Point3{} - x * 0.2 + y * at_y + z * 0.02515, x, y, 0.0503, its_radius / 1e3, 0.0011);
    };
    const auto plate = [&](double short_by) { // at one end of the tube
        return BV_BODY_create_solid_block(Point3{} - x * ((50 + short_by) / 2e3) - z * 0.01, z, x,
                                          0.45 - short_by / 1e3, 0.2, 0.01);
    };
    const auto depth = [](double recedes) { return std::sqrt(radius * radius - std::pow(radius - recedes, 2)); };
    part("broken", {plate(0), lying(0, 1.3)}); // its edges are welded over
    const std::string all_round = seam("run " + in_tree("app/scripts/fillet.js") + " broken.prt 4.3").out;
    EXPECT_TRUE(all_round.starts_with("welded ") && all_round.find("groove.js") == all_round.npos) << all_round;
    const BV_ENTITY_t trough = BV_BODY_create_solid_block(Point3{} - z * 0.01, z, x, 0.5, 0.2, 0.04);
    BV_BODY_boolean_2(trough, {bar(Point3{} - x * 0.2 + z * 0.02515, x, y, 0.0503, radius / 1e3)}, {BV_subtract});
    part("fitted", {trough, lying(0, radius)}); // the roundings fit tightly, and leave no flares
    EXPECT_EQ(seam("run " + in_tree("app/scripts/fillet.js") + " fitted.prt 4.3").out.find("groove.js"),
              std::string::npos);
    const struct {
        const char* name;
        BV_ENTITY_t under;
        double leg, section, length;
    } cases[] = {{"flush", plate(0), 4.3, beside_rounding(radius, depth(4.3)), 400},
                 {"standing out by 1.3", plate(1.3), 2.7, beside_rounding(radius, depth(2.7)), 398.7},
                 {"standing out by 4.9", plate(4.9), 4.3, beside_rounding(radius, depth(4.3)), 395.1},
                 {"standing out by 20.3", plate(20.3), 9.1, beside_rounding(radius, radius), 379.7},
                 {"beside another", lying(0.0503, radius), 4.3, 2 * beside_rounding(radius, depth(4.3 / 2)), 400}};
    for (const auto& [name, under, leg, section, length] : cases) {
        SCOPED_TRACE(name);
        part("lying", {under, lying(0, radius)});
        const std::string weld = fmt::format("run {} lying.prt {} -o lying.prt", in_tree("app/scripts/fillet.js"), leg);
        const std::string out = seam(weld).out;
        std::smatch found;
        ASSERT_TRUE(std::regex_search(out, found, std::regex("run \\S*groove.js lying.prt .*"))) << out;
        const std::string grooved = seam(found.str()).out;
        int welds = 0;
        const std::regex volume_of("SPW\\d+  ([0-9.]+) mm3");
        for (std::sregex_iterator i(grooved.begin(), grooved.end(), volume_of), end; i != end; ++i, ++welds)
            EXPECT_NEAR(std::stod((*i)[1]), section * length, 0.01 * section * length) << out << grooved;
        EXPECT_EQ(welds, 2) << grooved;
        EXPECT_EQ(seam(weld).out.find("groove.js"), std::string::npos);
    }
}

// The first tube lies as it should. The others run into the deck by 0.05 in their middle or miss it by 0.04, and lie
// 0.01 degrees askew. All flares are filled up to the sides of the tubes, with one command.
TEST_F(Program, NamesTheSameGroovesBelowADeckWhoseTubesSitLoosely) {
    constexpr double width = 0.0407, radius = 4.2, length = 400, askew = 0.01 * degrees;
    const auto lying = [&](double y, const Vector3& along, double up) {
        return tube(Point3{0, y, -width / 2 + up} - along * (length / 2e3), along, {0, 1, 0}, width, radius / 1e3,
                    3e-3);
    };
    part("deck", {BV_BODY_create_solid_block({0, 0.2, 0}, {0, 0, 1}, {1, 0, 0}, length / 1e3, 0.5, 6e-3),
                  lying(0, {1, 0, 0}, 0), lying(0.2, {1, askew, askew}, 5e-5), lying(0.4, {1, -askew, askew}, -4e-5)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " deck.prt 5 -o deck.prt",
                      out = seam(weld).out;
    ASSERT_EQ(follow_commands(out).size(), 1u) << out;
    const std::string shown = seam("show deck.prt").out;
    const std::regex groove(R"(([\d.]+) mm3 .* type GROOVE-FLARED)");
    std::sregex_iterator found(shown.begin(), shown.end(), groove);
    const double section = beside_rounding(radius, radius);
    for (const double gap : {0., 0., -0.05, -0.05, 0.04, 0.04}) { // the second tube has run into the deck
        ASSERT_NE(found, std::sregex_iterator()) << out;
        EXPECT_NEAR(std::stod(found++->str(1)), (section + gap * radius) * length, 0.01 * section * length) << shown;
    }
    EXPECT_EQ(seam(weld).out.find("groove.js"), std::string::npos);
}

// At both ends of the tubes their walls of 3 have room for a leg of 4, but not for one of 5. The roundings of the
// second one, which has run into the deck, have the flare of the others, too.
TEST_F(Program, WeldsTheEndsOfThinTubesAlikeWhereTheySitLoosely) {
    const auto lying = [&](double y, double up) {
        return tube({-0.2, y, -0.02035 + up}, {1, 0, 0}, {0, 1, 0}, 0.0407, 6.1e-3, 3e-3);
    };
    part("deck", {BV_BODY_create_solid_block({0, 0.2, 0}, {0, 0, 1}, {1, 0, 0}, 0.5, 0.5, 6e-3), lying(0, 0),
                  lying(0.2, 8e-5), lying(0.4, -6e-5)});
    for (const auto& [leg, welds] : {std::pair{4, 6u}, {5, 0u}}) {
        const std::string out = seam(fmt::format("run {} deck.prt {}", in_tree("app/scripts/fillet.js"), leg)).out;
        EXPECT_EQ(lengths_in(out).size(), welds) << out;
        EXPECT_TRUE(std::regex_search(out, std::regex("groove.js deck.prt( O\\d/F.\\d+){12} flared-bevel"))) << out;
    }
}

// One side of two bars is flush: a groove through the whole bar is as wide there as the other one is thick. It ends at
// the far side of that, or hundredths beyond, and is a prism over half a square.
TEST_F(Program, GroovesTheFlushSideOfABarThatSitsLoosely) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0};
    for (const auto& [off, leaning] :
         {std::pair{Vector3{}, 0.}, {Vector3{2e-5, 4.6e-5, -4e-5}, 0}, {Vector3{-3e-5, -6e-5, 0}, 2e-4}}) {
        const Vector3 along{1, leaning, 0}, across{-leaning, 1, 0};
        part("tee", {BV_BODY_create_solid_block({}, y, x, 0.05, 0.05, 0.3),
                     BV_BODY_create_solid_block(Point3{0.025, 0.15, 0} + off, along, across, 0.05, 0.05, 0.2)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tee.prt 3 -o tee.prt",
                          out = seam(weld).out;
        ASSERT_FALSE(follow_commands(out).empty()) << out;
        const std::string shown = seam("show tee.prt").out;
        std::smatch found;
        ASSERT_TRUE(std::regex_search(shown, found, std::regex(R"(([\d.]+) mm3 .* type GROOVE-BEVEL)"))) << shown;
        EXPECT_NEAR(std::stod(found[1]), 50 * 50 * 50 / 2, 0.01 * 62500) << shown;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The rail ends 0.02 beside its post, and 0.03 below the top of that. All round it fillets and grooves meet at steps of
// their own, which hide no corner in the next run.
TEST_F(Program, WeldsARailAllRoundThatSitsLooselyOnItsPost) {
    constexpr double width = 0.0603, radius = 5.6e-3, wall = 3.7e-3;
    part("frame", {tube({}, {0, 0, 1}, {1, 0, 0}, width, radius, wall),
                   tube({-0.03017, 2e-5, 0.36982}, {-1, 0, 0}, {0, 1, 0}, width, radius, wall)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " frame.prt 3.1 -o frame.prt";
    follow_commands(seam(weld).out);
    EXPECT_EQ(seam(weld).out, "the corners of O2 and O3" + corners_are_bare);
}

// A post stands in a cut-out at the corner of a shelf, with its middle in the fillet above that. The flares between
// this fillet and the one below are open all the same, but for the one inside the corner, where no torch gets to.
TEST_F(Program, NamesTheFlaresBesideAPostInACutOut) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const BV_ENTITY_t shelf = BV_BODY_create_solid_block({0.15, 0.08, 0}, z, x, 0.3, 0.16, 0.0177);
    BV_BODY_boolean_2(shelf, {BV_BODY_create_solid_block({0.285, 0.015, -0.1}, z, x, 0.03, 0.03, 0.3)}, {BV_subtract});
    part("shelf", {shelf, tube({0.285, 0.015, -0.1813}, z, x, 0.03, 0.003, 0.002)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " shelf.prt 2 -o shelf.prt";
    std::smatch found;
    const std::string out = seam(weld).out;
    ASSERT_TRUE(std::regex_search(out, found, std::regex("run \\S*groove.js shelf.prt .*"))) << out;
    const std::string grooved = seam(found.str()).out;
    int welds = 0;
    const double volume = 17.7 * beside_rounding(3, std::sqrt(8));
    const std::regex volume_of("SPW\\d+  ([0-9.]+) mm3");
    for (std::sregex_iterator i(grooved.begin(), grooved.end(), volume_of), end; i != end; ++i, ++welds)
        EXPECT_NEAR(std::stod((*i)[1]), volume, 0.02 * volume) << grooved;
    EXPECT_EQ(welds, 2) << out << grooved;
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// In a hole the next wall closes the flare beside each rounding of a bar, and so it does at the bottom of a channel.
// At the top of that there is room for a groove on either side.
TEST_F(Program, NamesNoGrooveWhereTheNextWallClosesAFlare) {
    const Vector3 x = Vector3{2, -1, 2} * (1 / 3.), y = Vector3{2, 2, -1} * (1 / 3.), z = cross(x, y); // placed aslant
    constexpr double width = 0.0403;
    const auto block = [&](double at_z, double wide, double high, double length) {
        return BV_BODY_create_solid_block(Point3{} - x * (length / 2) + z * at_z, x, y, wide, high, length);
    };
    const auto out_of = [&](BV_ENTITY_t around, BV_ENTITY_t opening, const Vector3& aside) {
        BV_BODY_boolean_2(around, {opening}, {BV_subtract});
        part("held", {around, bar(Point3{} - x * 0.2 + aside, x, y, width, 0.006)});
        return seam("run " + in_tree("app/scripts/fillet.js") + " held.prt 3.1").out;
    };
    for (const auto& [thick, play, radius, aside] :
         {std::array{0.0093, 1e-4, 0.0061, 1e-4}, {0.0317, 1e-4, 0.0051, 0}, {0.0317, 2e-4, 0.0023, 1e-4}}) {
        const std::string out = out_of(block(0, 0.1203, 0.1107, thick),
                                       bar(Point3{} - x * 0.2, x, y, width + 2 * play, radius), (y + z) * aside);
        EXPECT_EQ(lengths_in(out).size(), 2U) << out;
        EXPECT_EQ(out.find("groove.js"), out.npos) << out;
    }
    const std::string out = out_of(block(-0.01, 0.0637, 0.0703, 0.3), block(0.03, width, 0.03 * 2 + width, 0.5), {});
    EXPECT_TRUE(std::regex_search(out, std::regex("groove.js held.prt( O\\d/F.\\d+){4} flared-bevel "))) << out;
}

// Two branches stand on neighbouring sides of their tube, and meet above the rounding between these: no torch gets to
// its flares. On the other side of either branch there is room for one.
TEST_F(Program, NamesNoGrooveInTheCornerThatTwoBranchesClose) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    constexpr double width = 0.0807, radius = 0.0063, wall = 0.0034;
    for (const double apart : {0., 0.0173, 0.0523}) {
        SCOPED_TRACE(apart);
        part("corner",
             {tube({-0.2, 0, 0}, x, y, width, radius, wall), tube({0, 0, width / 2}, z, x, width, radius, wall),
              tube({apart, width / 2, 0}, y, z, width, radius, wall)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " corner.prt 3.1 -o corner.prt";
        follow_commands(seam(weld).out);
        const std::string shown = seam("show corner.prt").out;
        const std::regex groove("type GROOVE-FLARED");
        EXPECT_EQ(std::distance(std::sregex_iterator(shown.begin(), shown.end(), groove), {}), 2) << shown;
        EXPECT_EQ(shown.find("covered"), shown.npos) << shown;
    }
}

// The sides of a plate run aslant over the roundings of its rail. The flares end where the plate no longer covers a
// groove.
TEST_F(Program, NamesAFlareBelowASlantingPlateOnce) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    constexpr double half = 0.03015, radius = 0.0067;
    const double deep = std::sqrt(radius * radius - std::pow(radius - 0.0031, 2)), // where it is a leg wide
        flare = beside_rounding(radius * 1e3, deep * 1e3);
    for (const auto& [begin, end] : {std::array{0.0381, 0.0213}, {0.0573, 0.0191}}) { // half the width of the plate
        const Point3 corner{-0.1, -begin, half};
        part("slanting",
             {bar({-0.2, 0, 0}, x, y, 2 * half, radius),
              shapes::prism({corner, {0.1, -end, half}, {0.1, end, half}, {-0.1, begin, half}}, z * 0.0087)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " slanting.prt 3.1 ",
                          out = seam(weld + "-o slanting.prt").out;
        std::smatch found;
        ASSERT_TRUE(std::regex_search(out, found, std::regex("groove.js slanting.prt(.* flared-bevel 5.65 0) ")))
            << out;
        const std::string grooved =
            seam("run " + in_tree("app/scripts/groove.js") + " slanting.prt" + found.str(1) + " -o slanting.prt").out;
        const double length = 0.2 * (begin - (half - radius) - deep) / (begin - end);
        int welds = 0;
        const std::regex volume_of("SPW\\d+  ([0-9.]+) mm3");
        for (std::sregex_iterator i(grooved.begin(), grooved.end(), volume_of), none; i != none; ++i, ++welds)
            EXPECT_NEAR(std::stod((*i)[1]), flare * length * 1e3, 0.03 * flare * length * 1e3) << grooved;
        EXPECT_EQ(welds, 2) << grooved;
        const std::string again = seam(weld + "-o slanting.prt").out;
        EXPECT_EQ(again.find("groove.js"), again.npos) << again;
    }
}

// A pad of 71 by 94.6 sits 0.7 degrees askew on a tube that is flat on 80. Over each rounding it reaches 7.3 at its
// middle, and 35.5 tan(0.7) = 0.43 less at one end: so deep its flare is filled, and all along.
TEST_F(Program, FillsTheFlaresBelowATurnedPadAllAlong) {
    const double turn = 0.7 * std::numbers::pi / 180, volume = 71 * beside_rounding(10, 7.3 - 35.5 * std::tan(turn));
    part("pad", {tube({-0.25, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.1, 0.01, 0.005),
                 BV_BODY_create_solid_block({0, 0, 0.05}, {0, 0, 1}, {std::cos(turn), std::sin(turn), 0}, 0.071, 0.0946,
                                            0.0084)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " pad.prt 5.1").out;
    std::smatch found;
    ASSERT_TRUE(std::regex_search(out, found, std::regex("run \\S*groove.js pad.prt .*"))) << out;
    const std::string grooved = seam(found.str()).out;
    const std::regex volume_of("SPW\\d+  ([0-9.]+) mm3");
    std::sregex_iterator weld(grooved.begin(), grooved.end(), volume_of);
    for (int side = 0; side < 2; ++side, ++weld) {
        ASSERT_NE(weld, std::sregex_iterator()) << grooved;
        EXPECT_NEAR(std::stod(weld->str(1)), volume, 0.01 * volume) << grooved;
    }
}

// A rail of 60 mm is flat on 42 mm of its width: the toes of welds round a post of 40 lie on its roundings.
TEST_F(Program, WeldsAPostAllRoundOnTheRoundingsOfItsRail) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const BV_ENTITY_t rail = BV_BODY_create_solid_block({0, 0, -0.06}, z, x, 0.4, 0.042, 0.06),
                      sides = BV_BODY_create_solid_block({0, 0, -0.06}, z, x, 0.4, 0.06, 0.051),
                      rounding = BV_BODY_create_solid_cyl({-0.2, 0.021, -0.009}, x, z, 0.009, 0.4),
                      other = BV_BODY_create_solid_cyl({-0.2, -0.021, -0.009}, x, z, 0.009, 0.4),
                      post = BV_BODY_create_solid_block({0.0137, 0, 0}, z, x, 0.04, 0.04, 0.2);
    for (const BV_ENTITY_t part : {sides, rounding, other}) BV_BODY_boolean_2(rail, part, {BV_unite});
    part("rail", {rail, post});
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 4.1 -o rail.prt");
    EXPECT_NE(o.out.find("  160 mm long\n"), o.out.npos) << o.out;
    EXPECT_EQ(o.out.find("no room"), o.out.npos) << o.out;

    // The sides of one of 51.3 hang 1.29 mm above the roundings, which the legs bridge. The weld goes over these as
    // well: 4.65 mm beyond the flat of 42, an arc of the radius 9 is asin(4.65 / 9) * 9 = 4.886 mm long.
    part("wide", {rail, BV_BODY_create_solid_block({0.0137, 0, 0}, z, x, 0.0513, 0.0513, 0.2)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " wide.prt 4.1 -o wide.prt",
                      told = seam(weld).out;
    ASSERT_EQ(lengths_in(told).size(), 1U) << told;
    EXPECT_NEAR(lengths_in(told)[0], 2 * 51.3 + 2 * 42 + 4 * 4.886, 0.01) << told;
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// The tube is flat on 40 mm of its 50: a pipe of 48.3 rests along two arcs of 2 * 24.15 * asin(20 / 24.15) = 47.13 mm,
// and its welds go on over the roundings, on both sides alike.
TEST_F(Program, WeldsBothSidesOfAPipeThatIsHardlyNarrowerThanItsTube) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    part("post",
         {tube({-0.2, 0, -0.025}, x, {0, 1, 0}, 0.05, 0.005, 0.003), BV_BODY_create_solid_cyl({}, z, x, 0.02415, 0.3)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " post.prt 3").out;
    const std::vector<double> lengths = lengths_in(out);
    ASSERT_EQ(lengths.size(), 2U) << out;
    EXPECT_GT(lengths[0], 47.2) << out;
    EXPECT_NEAR(lengths[0], lengths[1], 0.01) << out;
}

// The column is flat on 64.1 mm of its width, and a brace of 60.3 stands on it at 50 degrees: the toes of its weld lie
// on the roundings. The root is an ellipse with half axes of 30.15 and 39.358 mm.
TEST_F(Program, WeldsARoundBraceAllRoundOnTheRoundingsOfItsColumn) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const BV_ENTITY_t column = BV_BODY_create_solid_block({0, 0, 0}, z, x, 0.0801, 0.0641, 0.4),
                      sides = BV_BODY_create_solid_block({0, 0, 0}, z, x, 0.0641, 0.0801, 0.4),
                      brace = BV_BODY_create_solid_cyl({0, 0, 0.15}, {std::sin(0.872665), 0, std::cos(0.872665)},
                                                       {0, 1, 0}, 0.03015, 0.3);
    BV_list parts{sides};
    for (const double at_x : {-0.03205, 0.03205})
        for (const double at_y : {-0.03205, 0.03205})
            parts.push_back(BV_BODY_create_solid_cyl({at_x, at_y, 0}, z, x, 0.008, 0.4));
    BV_BODY_boolean_2(column, parts, {BV_unite});
    BV_BODY_boolean_2(brace, {BV_BODY_copy_with_map(column).first}, {BV_subtract});
    part("brace", {column, brace});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " brace.prt 3.9 -o brace.prt").out;
    EXPECT_TRUE(out.ends_with("  219.325 mm long\n")) << out;
    EXPECT_EQ(std::ranges::count(out, '\n'), 1) << out;
}

// The ends of these tubes lie on several faces of their columns. The fillets go round the tubes, none into their bores.
TEST_F(Program, WeldsTubesOnlyOutsideWhereTheirEndsHaveSeveralFaces) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const BV_ENTITY_t round_column = BV_BODY_create_solid_cyl({0, 0, -0.15}, z, x, 0.0431, 0.3),
                      round_tube = BV_BODY_create_solid_cyl({0, 0, 0.0113}, x, z, 0.0217, 0.2),
                      round_bore = BV_BODY_create_solid_cyl({0, 0, 0.0113}, x, z, 0.0182, 0.2),
                      column = BV_BODY_create_solid_block({0, 0.3, -0.15}, z, x, 0.04, 0.04, 0.3),
                      chamfers = BV_BODY_create_solid_block({0, 0.3, -0.15}, z, {1, 1, 0}, 0.0481, 0.0481, 0.3),
                      tube = BV_BODY_create_solid_block({0, 0.3, 0.0113}, x, y, 0.034, 0.034, 0.2),
                      bore = BV_BODY_create_solid_block({0, 0.3, 0.0113}, x, y, 0.029, 0.029, 0.2);
    BV_BODY_boolean_2(column, chamfers, {BV_intersect});
    const auto cope = [&](BV_ENTITY_t tube, BV_ENTITY_t bore, BV_ENTITY_t column, const std::string& length) {
        BV_BODY_boolean_2(tube, bore, {BV_subtract});
        BV_BODY_boolean_2(tube, BV_BODY_copy_with_map(column).first, {BV_subtract});
        part("tube", {column, tube});
        const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " tube.prt 2.9 -o tube.prt");
        EXPECT_EQ(std::ranges::count(o.out, '\n'), 1) << o.out;
        EXPECT_NE(o.out.find("  " + length + " mm long\n"), o.out.npos) << o.out << o.err;
    };
    cope(round_tube, round_bore, round_column, "138.799");
    cope(tube, bore, column, "140.951");
}

// A square bar with chamfered edges: eight sides, each shorter than the bar is thick.
// At its sides such a brace leads into the tube without a corner.
TEST_F(Program, WeldsABraceInTwoStretchesOnATubeOfItsWidth) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    for (const double slope : {0., 0.6}) {
        SCOPED_TRACE(slope);
        const BV_ENTITY_t chord = BV_BODY_create_solid_cyl({-0.15, 0, 0}, x, z, 0.02415, 0.3),
                          brace = BV_BODY_create_solid_cyl({}, {slope, 0, 1}, {0, 1, 0}, 0.02415, 0.2);
        BV_BODY_boolean_2(brace, BV_BODY_copy_with_map(chord).first, {BV_subtract});
        part("brace", {chord, brace});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " brace.prt 3.1 -o brace.prt";
        const std::string out = seam(weld).out;
        EXPECT_EQ(std::ranges::count(out, '\n'), 2) << out;
        EXPECT_NE(out.find("welded SPW2"), std::string::npos) << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

TEST_F(Program, WeldsABarAllRoundThatHasNoLongSides) {
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.2, 0.01),
                      bar = BV_BODY_create_solid_block({0, 0, 0.01}, {0, 0, 1}, {1, 0, 0}, 0.05, 0.05, 0.1),
                      turned = BV_BODY_create_solid_block({0, 0, 0.01}, {0, 0, 1}, {1, 1, 0}, 0.06, 0.06, 0.1);
    BV_BODY_boolean_2(bar, turned, {BV_intersect});
    part("bar", {plate, bar});
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " bar.prt 5 -o welded.prt");
    EXPECT_TRUE(o.out.starts_with("welded SPW1  2409.")) << o.out << o.err; // 12.5 * 182.254, and a cone at the corners
    EXPECT_TRUE(o.out.ends_with(" mm3  182.254 mm long\n")) << o.out;
}

// These are just narrow enough to be bars; rounding must not make plates of some, with two welds.
TEST_F(Program, WeldsBarsThatAreTwiceAsWideAsThickAllRound) {
    BV_list solids{BV_BODY_create_solid_block({0.3, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.8, 0.2, 0.01)};
    std::string expected;
    double x = 0.0137;
    for (const double thickness : {0.015, 0.02, 0.025, 0.0125, 0.03, 0.02}) {
        solids.push_back(
            BV_BODY_create_solid_block({x, 0.0071, 0.01}, {0, 0, 1}, {0.6, x, 0}, 2 * thickness, thickness, 0.1173));
        expected += fmt::format(" {:g} mm long\n", 6000 * thickness);
        x += 0.1013;
    }
    part("bars", solids);
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " bars.prt 3.1 -o welded.prt");
    EXPECT_EQ(std::regex_replace(o.out, std::regex("welded SPW\\d+  [\\d.]+ mm3 "), ""), expected) << o.err;
}

// An angle, a channel and a beam, of a block with one hollow or two. The last ones are beams with root radii of 7 that
// are higher than wide, so that most of their walls look inwards: one is long, and one shorter than wide.
TEST_F(Program, WeldsProfilesAllRound) {
    const auto box = [](double from_x, double from_y, double dx, double dy, double dz = 0.2) {
        return BV_BODY_create_solid_block({from_x + dx / 2, from_y + dy / 2, 0}, {0, 0, 1}, {1, 0, 0}, dx, dy, dz);
    };
    const auto rounded = [](double from_y) {
        return bar({0.04655, from_y + 0.0375, -0.1}, {0, 0, 1}, {1, 0, 0}, 0.075, 0.007);
    };
    struct Profile {
        BV_ENTITY_t block;
        BV_list hollows;
        double length;
    };
    const std::vector<Profile> profiles{
        {box(0, 0, 0.0931, 0.0623), {box(0.0083, 0.0083, 0.1, 0.1)}, 310.8},    // 2 * (93.1 + 62.3)
        {box(0, 0, 0.0931, 0.0623), {box(0.0083, 0.0083, 0.0765, 0.1)}, 418.8}, // and twice 54
        {box(0, 0, 0.0931, 0.0623),                                             // 4 * 27.45 more
         {box(0.0083, 0.0365, 0.0765, 0.1), box(0.0083, -0.1, 0.0765, 0.1291)},
         420.6},
        {box(0, 0, 0.0931, 0.0463),
         {rounded(0.0252), rounded(-0.0539)},
         351.182}, // 2 * (93.1 + 46.3 + 2 * 21.1) - 12.018
        {box(0, 0, 0.0931, 0.0463, 0.0317), {rounded(0.0252), rounded(-0.0539)}, 351.182}};
    for (const auto& [block, hollows, length] : profiles) {
        BV_BODY_boolean_2(block, hollows, {BV_subtract});
        part("profile", {BV_BODY_create_solid_block({0, 0, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.4, 0.3, 0.01), block});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " profile.prt 3.7").out;
        const std::vector<double> lengths = lengths_in(out);
        EXPECT_TRUE(std::ranges::count(out, '\n') == 1 && lengths.size() == 1) << out;
        if (!lengths.empty()) { EXPECT_NEAR(lengths[0], length, 0.01) << out; }
    }
}

// A beam with root radii of 11.3 between flanges 83.7 apart. When these have their grooves, with or without a root
// opening, either side of the web gets a fillet that goes round its roundings: 83.7 - 2 * 11.3 + 11.3 pi. With one
// groove, a single fillet goes on round the other flange: 2 * (60.3 + 9.7) - 5.9 - 2 * 11.3 more than both.
TEST_F(Program, WeldsTheWebOfABeamWhoseFlangesHaveGrooves) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o beam.prt";
    const auto weld = [&] { return seam(scripts + "fillet.js beam.prt 4.3" + out).out; };
    for (const auto& [opening, flanges, expected] : {std::tuple{"2.3", 2, std::vector{96.6, 96.6}},
                                                     {"0.4", 2, {96.6, 96.6}},
                                                     {"0", 2, {96.6, 96.6}},
                                                     {"2.3", 1, {304.7}}}) {
        SCOPED_TRACE(fmt::format("grooves: {}, opening {}", flanges, opening));
        const BV_ENTITY_t beam = BV_BODY_create_solid_block({}, z, x, 0.1031, 0.0603, 0.27);
        BV_BODY_boolean_2(beam,
                          {bar({0, 0.0448, -0.1}, z, x, 0.0837, 0.0113), bar({0, -0.0448, -0.1}, z, x, 0.0837, 0.0113)},
                          {BV_subtract});
        part("beam", {BV_BODY_create_solid_block({0, 0, -0.0127}, z, x, 0.2, 0.15, 0.0127), beam});
        const std::string joints = seam(scripts + "joints.js beam.prt" + out).out;
        const std::regex flange("(beam_\\d)  60.3 mm");
        int grooved = 0;
        for (std::sregex_iterator i(joints.begin(), joints.end(), flange), end; i != end && grooved < flanges; ++i) {
            const std::string joint = (*i)[1];
            for (const std::string& step :
                 {"bevel.js beam.prt " + joint + " 40 0 " + opening, "groove.js beam.prt " + joint})
                ASSERT_EQ(seam(scripts + step + out).status, 0) << step;
            ++grooved;
        }
        ASSERT_EQ(grooved, flanges) << joints;
        const std::string told = weld();
        const std::vector<double> lengths = lengths_in(told);
        ASSERT_EQ(lengths.size(), expected.size()) << told;
        for (std::size_t i = 0; i < lengths.size(); ++i) EXPECT_NEAR(lengths[i], expected[i], 0.01) << told;
        EXPECT_TRUE(lengths_in(weld()).empty()) << "a second time";
    }
}
