// Pads, blocks and bars that lie on a plate, and plates that stand or lean at the borders of what is below them.
#include "host/kernel/curve.h"
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/program.h"
#include <cmath>
#include <numbers>
#include <regex>

namespace {
constexpr Vector3 along_x{1, 0, 0}, upright{0, 0, 1};

BV_ENTITY_t box(double from_x, double from_y, double from_z, double dx, double dy, double dz) { // all in millimetres
    return BV_BODY_create_solid_block({(from_x + dx / 2) / 1000, (from_y + dy / 2) / 1000, from_z / 1000}, upright,
                                      along_x, dx / 1000, dy / 1000, dz / 1000);
}
std::string told_lengths(const std::string& told) { // "welded SPW1  970.4 mm3  121.3 mm long" gives 121.3
    std::string all;
    const std::regex length(R"(([\d.]+) mm long|length ([\d.]+) mm)");
    for (std::sregex_iterator i(told.begin(), told.end(), length), end; i != end; ++i)
        all += (all.empty() ? "" : " ") + (*i)[1].str() + (*i)[2].str();
    return all;
}
} // namespace

// Only the narrow ends of upright plates stay free; those of a thick lug are named.
TEST_F(Program, WeldsAllRoundWhatLiesOnAPlate) {
    struct Case {
        double length, width, height;
        const char* welds;
    };
    const std::vector<Case> cases = {
        {187.5, 95, 12, "565"},            // pads, short
        {187.5, 90, 12, "555"},            // and long
        {437.1, 23.1, 6.3, "920.4"},       // a flat bar that lies,
        {437.1, 6.3, 23.1, "437.1 437.1"}, // and stands
        {213.7, 91.3, 102.1, "610"},       // a block
        {73.7, 21.3, 82.1, "73.7 73.7"},   // a lug
        {301.3, 97.1, 97.1, "796.8"},      // a square bar
        {39.3, 19.3, 157, "117.2"},        // bars on end: hardly wider than thick,
        {140.3, 27.1, 293, "334.8"},       // or too thick for the leg to call their sides narrow
    };
    BV_list solids{box(0, 0, -15, 500, 1100, 15)};
    std::string expected;
    double y = 31.7;
    for (const Case& c : cases) {
        solids.push_back(box(23.9, y, 0, c.length, c.width, c.height));
        y += c.width + 37.3;
        expected += (expected.empty() ? "" : " ") + std::string(c.welds);
    }
    part("pads", solids);
    const std::string fillets = "run " + in_tree("app/scripts/fillet.js") + " pads.prt 4.3 -o pads.prt";
    const Outcome o = seam(fillets);
    EXPECT_EQ(told_lengths(o.out), expected) << o.out << o.err;
    const std::string again = seam(fillets).out;
    EXPECT_TRUE(again.starts_with("corners stay open: O2 and O8 (21.3 mm at ")) << again;
    EXPECT_EQ(std::ranges::count(again, '\n'), 2) << again;
}

// Wherever they lie, and whatever their shape: plugs or bolts go there.
TEST_F(Program, LeavesTheHolesOfAPadFree) {
    const auto round = [](double x, double y) {
        return BV_BODY_create_solid_cyl({x / 1000, y / 1000, -0.01}, upright, along_x, 0.0091, 0.05);
    };
    const std::vector<BV_list> holes{
        {round(31.7, 27.3), round(171.3, 68.9)}, // round ones on both sides of the middle
        {round(106, 48.1)},                      // or right there,
        {box(23.1, 20.7, -10, 41.3, 17.9, 50)},  // a square opening,
        {round(31.7, 48), round(71.7, 48), box(31.7, 38.9, -10, 40, 18.2, 50)}, // and a slot
    };
    for (const BV_list& tools : holes) {
        const BV_ENTITY_t pad = box(0, 0, 0, 211.3, 97.1, 9.7);
        BV_BODY_boolean_2(pad, tools, {BV_subtract});
        part("pad", {box(-50, -50, -15, 320, 200, 15), pad});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " pad.prt 4.3 -o pad.prt";
        EXPECT_EQ(told_lengths(seam(weld).out), "616.8");
        EXPECT_EQ(told_lengths(seam(weld).out), "");
    }
}

// The head of a screw fits in its bore, and lies a little below the plate's top.
TEST_F(Program, LeavesTheBoreAboveASunkScrewFree) {
    const auto round = [](double low, double radius, double high) {
        return BV_BODY_create_solid_cyl({0.0317, 0.0273, low}, upright, along_x, radius, high);
    };
    const BV_ENTITY_t plate = box(0, 0, 0, 91.3, 77.1, 19.7), screw = round(0.0021, 0.0039, 0.01);
    BV_BODY_boolean_2(plate, BV_list{round(-0.01, 0.0043, 0.05), round(0.0101, 0.0067, 0.05)}, {BV_subtract});
    BV_BODY_boolean_2(screw, BV_list{round(0.0101, 0.0067, 0.0073)}, {BV_unite});
    part("sunk", {plate, screw});
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " sunk.prt 1.9");
    EXPECT_TRUE(o.out.starts_with("holes are not welded: O2 and O3;")) << o.out << o.err;
}

// Screws and nuts are marked in their own file, and then none of their uses is welded.
TEST_F(Program, LeavesOutStandardPartsWhereverTheyAreUsed) {
    part("plate", {box(-150, -60, -9.7, 300, 120, 9.7), box(-125.55, -4, 0, 251.1, 8, 60.7)});
    part("screw", {BV_BODY_create_solid_cyl({}, upright, along_x, 0.0093, 0.0071)});
    write("frame.js", R"(
        var frame = QVOpen.PartCollection.Create("frame.prt", QVOpen.Part.Units.Millimeters);
        [["plate", 0, 0], ["screw", 31.3, 77.1], ["screw", -33.9, -51.7]].forEach(function (use) {
            QVOpen.Assemblies.ComponentAssembly(frame).AddComponent(use[0] + ".prt", use[0], {X: use[1], Y: use[2], Z: 0},
                                                                    {X: 0, Y: 1, Z: 0}, {X: -1, Y: 0, Z: 0});
        });
        frame.Save();)");
    ASSERT_EQ(seam("run frame.js").status, 0);
    const std::string scripts = "run " + in_tree("app/scripts/"), weld = scripts + "fillet.js frame.prt 4.3";
    EXPECT_EQ(told_lengths(seam(weld).out), "251.1 251.1 58.4336 58.4336"); // 2 pi 9.3
    for (const std::string bearer : {"O2-O9", "part"}) {
        const std::string mark = scripts + "attribute.js screw.prt " + bearer + " SAW_TYPE_ALIAS ";
        seam(mark + "StandardPart -o screw.prt");
        EXPECT_EQ(told_lengths(seam(weld).out), "251.1 251.1") << bearer;
        seam(mark + "Plate -o screw.prt");
    }
}

// Posts whose ends were cut square lean a little: they touch the plate with one edge, and each weld goes all round.
TEST_F(Program, WeldsAllRoundWhatLeansALittle) {
    const struct {
        double side, lean; // in degrees
    } posts[] = {{21.7, 2}, {43.1, -1.6}, {61.9, 1.1}};
    BV_list solids{box(0, 0, -15, 300, 100, 15)};
    double at = 40;
    for (const auto& [side, lean] : posts) {
        const double angle = lean * std::numbers::pi / 180;
        solids.push_back(BV_BODY_create_solid_block({at / 1000, 0.05, side / 2000 * std::abs(std::sin(angle))},
                                                    {0, std::sin(angle), std::cos(angle)}, along_x, side / 1000,
                                                    side / 1000, 0.13));
        at += 95;
    }
    part("posts", solids);
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " posts.prt 4.7 -o posts.prt");
    std::istringstream lengths(told_lengths(o.out));
    for (const auto& [side, lean] : posts) {
        double length = 0;
        lengths >> length;
        EXPECT_NEAR(length, 2 * side * (1 + 1 / std::cos(lean * std::numbers::pi / 180)), 1e-3) << o.out << o.err;
    }
}

// A flange of 300 x 240 has an opening from 50 to 180 across, in which 180 are free along it. Plates that stand or lean
// at either border have room for a weld on one side only.
TEST_F(Program, WeldsPlatesAtBordersWhereThereIsRoom) {
    struct Case {
        const char* name;
        double from, to; // across the flange
        double lean;     // degrees, towards its far side
        double at, length;
        const char* welds;
    };
    const std::vector<Case> cases = {
        {"at the opening", 41.7, 50, 0, 83.1, 121.3, "121.3"},
        {"at the opening, and beyond its ends", 41.7, 50, 0, 33.1, 223.7, "223.7 26.9 16.8"}, // where it has two sides
        {"leaning over the opening", 40.3, 50, 31, 83.1, 121.3, "121.3"},
        {"leaning away from the opening", 40.3, 50, -31, 83.1, 121.3, "121.3"},
        {"at the border", 0, 8.3, 0, 33.1, 223.7, "223.7"},
        {"leaning over the border", 0, 9.7, -31, 33.1, 223.7, "223.7"},
        {"leaning away from the border", 0, 9.7, 31, 33.1, 223.7, "223.7"},
        {"half over the opening", 46.1, 54.4, 0, 83.1, 121.3, "121.3"},
        {"half over the border", -4.1, 4.2, 0, 33.1, 223.7, "223.7"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const double lean = c.lean * std::numbers::pi / 180, below = 0.03, middle = (c.from + c.to) / 2000;
        const BV_ENTITY_t flange = box(0, 0, -11.3, 300, 240, 11.3),
                          wall = BV_BODY_create_solid_block(
                              {(c.at + c.length / 2) / 1000, middle - below * std::sin(lean), -below * std::cos(lean)},
                              {0, std::sin(lean), std::cos(lean)}, along_x, c.length / 1000,
                              (c.to - c.from) / 1000 * std::cos(lean), 0.13);
        BV_BODY_boolean_2(flange, {box(60, 50, -20, 180, 130, 40)}, {BV_subtract});
        BV_BODY_boolean_2(wall, {box(-100, -100, -100, 500, 500, 100)}, {BV_subtract});
        part("flange", {flange, wall});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " flange.prt 3.9 -o flange.prt").out;
        EXPECT_EQ(told_lengths(out), c.welds) << out;
        const std::string welded = seam("show flange.prt").out;
        // equal legs enclose a triangle of 7.605 mm² at an upright wall
        std::smatch volume;
        ASSERT_TRUE(std::regex_search(welded, volume, std::regex(R"(([\d.]+) mm3  body)"))) << welded;
        EXPECT_NEAR(std::stod(volume[1]), 7.605 * std::cos(lean) * std::stod(told_lengths(welded)), 0.01);
    }
}

// Each plate has a seam where it was mirrored, and these lie on each other.
TEST_F(Program, WeldsMirroredPlatesAsWholeOnes) {
    const auto divided = [](BV_ENTITY_t body, const std::vector<std::array<Point3, 2>>& lines) {
        BV_list curves;
        for (const auto& [from, to] : lines) curves.push_back(BVP_BCURVE_create_line_segment(from * 0.001, to * 0.001));
        BV_BODY_imprint_curves(body, curves, {.tolerance = 1e-6});
        return body;
    };
    // A wall that rises behind the edge of a floor: one weld above, and one below.
    part("corner", {divided(box(0, 0, -9.3, 241, 97, 9.3), {{{{120.5, 0, 0}, {120.5, 97, 0}}}}),
                    divided(box(0, 97, 0, 241, 7.7, 71), {{{{120.5, 97, 0}, {120.5, 97, 71}}}})});
    // A boss on an ear, round a bore through both.
    const auto bored = [](BV_ENTITY_t body) {
        BV_BODY_boolean_2(body, BV_BODY_create_solid_cyl({0, 0, -0.1}, upright, along_x, 0.01265, 0.2), {BV_subtract});
        return body;
    };
    using Lines = std::vector<std::array<Point3, 2>>;
    const Lines along{{{{0, -50, 0}, {0, -12.65, 0}}}, {{{0, 12.65, 0}, {0, 50, 0}}}};
    Lines of_ear = along, of_boss = along;
    of_ear.push_back({{{-60, -17.2, 0}, {60, -17.2, 0}}});
    of_boss.push_back({{{-30, 0, 0}, {-12.65, 0, 0}}});
    of_boss.push_back({{{12.65, 0, 0}, {30, 0, 0}}});
    part("boss", {divided(bored(box(-60, -50, -14.3, 120, 100, 14.3)), of_ear),
                  divided(bored(BV_BODY_create_solid_cyl({0, 0, 0}, upright, along_x, 0.0235, 0.0071)), of_boss)});
    const auto quarters = [](double reach) {
        return Lines{{{{-reach, 0, 0}, {reach, 0, 0}}}, {{{0, -reach, 0}, {0, reach, 0}}}};
    };
    part("quarters", {divided(box(-60, -60, -14.3, 120, 120, 14.3), quarters(60)),
                      divided(BV_BODY_create_solid_cyl({0, 0, 0}, upright, along_x, 0.0235, 0.0071),
                              {{{{23.5, 0, 0}, {23.5, 0, 7.1}}}, {{{-23.5, 0, 0}, {-23.5, 0, 7.1}}}})});
    // A floor with a notch for a post, 0.7 wider than that: 41 across and 20.5 along either side, above and below.
    const BV_ENTITY_t floor = box(-205, 0, -4.3, 410, 290, 4.3);
    BV_BODY_boolean_2(floor, {box(-21.2, -1, -9, 42.4, 22.2, 20)}, {BV_subtract});
    part("notch", {divided(floor, {{{{0, 0, 0}, {0, 290, 0}}}, {{{0, 0, -4.3}, {0, 290, -4.3}}}}),
                   box(-20.5, -20.5, -100, 41, 41, 200)});
    for (const auto& [part, lengths] : {std::pair("corner", "241 241"),
                                        {"boss", "147.655"}, // 2 * pi * 23.5
                                        {"quarters", "147.655"},
                                        {"notch", "82 82"}}) {
        const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " " + part + ".prt 3.3 -o welded.prt");
        EXPECT_EQ(told_lengths(o.out), lengths) << o.out << o.err;
    }
    const std::string joints = seam("run " + in_tree("app/scripts/joints.js") + " boss.prt -o joints.prt").out;
    EXPECT_EQ(joints, "T-joint  boss_0  147.655 mm  O3, O2\n");
}
