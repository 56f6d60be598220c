// Hollow sections and beams that meet end to end, as scripts join, bevel and weld them.
#include "host/math/unit.h"
#include "tests/jobs/point/sheets.h"
#include <algorithm>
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
    static BV_ENTITY_t hollow(double width, double height, double wall, double radius, double length) {
        const auto rounded = [&](double less, double r) {
            const BV_ENTITY_t solid =
                box({less - width / 2, less - height / 2, 0}, {width / 2 - less, height / 2 - less, length});
            BV_list upright = BV_BODY_ask_edges(solid);
            std::erase_if(upright, [](auto e) { return std::abs(BVP_EDGE_EvaluateTangentAtMidpoint(e).z) < 0.5; });
            BV_BODY_fix_blends(upright, r * 1e-3);
            return solid;
        };
        return without(rounded(0, radius), rounded(wall, radius - wall));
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

// Inside the corner the flats get a fillet. The roundings above and below them are no ends of plates, however sharp it
// is.
TEST_F(Members, EachCornerOfAMitredFrameIsACorner) {
    const struct {
        const std::vector<Point3>& corners;
        double width, height, wall, radius;
    } frames[] = {{square, 151, 101, 8.1, 16.2},
                  {square, 101, 151, 8.1, 16.2},
                  {square, 61.7, 97.3, 4.3, 8.6},
                  {square, 80.9, 80.9, 10.3, 15.1},
                  {triangle, 71, 51, 4.3, 8.6}};
    for (const auto& [corners, width, height, wall, radius] : frames) {
        const auto n = std::ssize(corners);
        part("lap", mitred(corners, hollow(width, height, wall, radius, 2000)));
        const std::string joints = script("joints.js lap.prt");
        EXPECT_EQ(std::ranges::count(joints, '\n'), n) << width << joints;
        for (int i = 0; i < n; ++i) EXPECT_HOLDS(joints, fmt::format("Corner  lap_{}  ", i));
    }
    const std::string fillets = script("fillet.js lap.prt 5"); // of the last frame, which has the sharpest ones
    const std::regex weld("welded .*  33\\.8 mm long\n");      // 51 - 2 * 8.6
    EXPECT_EQ(std::distance(std::sregex_iterator(fillets.begin(), fillets.end(), weld), {}), 3) << fillets;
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
}

// The V opens outwards. Of unequal walls that are flush outside the lands miss each other by 1.9, and nothing is to be
// done about it.
TEST_F(Members, HollowSectionsInLineAreWeldedFromOutside) {
    const auto in_line = [](double wall) {
        const BV_ENTITY_t next = hollow(61, 97, wall, 8.6, 307);
        BV_BODY_transform(next, BV_TRANSF_create_translation({0, 0, 0.411}));
        return BV_list{hollow(61, 97, 4.3, 8.6, 411), next};
    };
    part("lap", in_line(4.3));
    EXPECT_HOLDS(script("fillet.js lap.prt 5"), " v 4.3 60 -o lap.prt");
    EXPECT_HOLDS(script("joints.js lap.prt"), "Butt  lap_0");
    script("bevel.js lap.prt lap_0 30 1.5 2");
    // 2.8 deep, over a land of 1.5: round the corners their middles run at 8.6 - 2.15 and 8.6 - 2.8 / 3.
    constexpr double flats = 2 * (61 + 97 - 4 * 8.6), round = 2 * std::numbers::pi;
    const double expected = 2 * 4.3 * (flats + round * (8.6 - 2.15)) +
                            2.8 * 2.8 * std::tan(30 * degrees) * (flats + round * (8.6 - 2.8 / 3));
    EXPECT_NEAR(volume(script("groove.js lap.prt lap_0")), expected, 1e-4 * expected);

    part("lap", in_line(6.2));
    script("joints.js lap.prt");
    const std::string told = script("bevel.js lap.prt lap_0 30 1.5 2");
    EXPECT_HOLDS(told, "The lands of the joint lie 1.9 out of line\n");
}
// Wherever its seam lies. A bevel of 4.1 takes as much off it as off one that stands upright, but for some hundredths.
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
        const double expected = std::numbers::pi * (outside - depth / 3) * depth * depth;
        EXPECT_NEAR(volume(script("groove.js lap.prt lap_0")), expected, 0.03 * expected) << lean;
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
         "473.124"}}; // their inner edges are the nearer ones
    for (const auto& [how, plates, groove, joint] : cases) {
        part("lap", plates);
        EXPECT_HOLDS(script(std::string("groove.js lap.prt ") + groove), "welded SPW1");
        EXPECT_EQ(script("joints.js lap.prt"), fmt::format("Butt  lap_0  {} mm  O3, O2\n", joint)) << how;
        EXPECT_EQ(script("joints.js lap.prt"), "no new joints\n") << how;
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
