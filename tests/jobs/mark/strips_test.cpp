// marks.js finds its way along laps of any form, and says what it leaves out.
#include "tests/jobs/point/sheets.h"
#include "tests/shapes.h"
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepPrimAPI_MakePrism.hxx>

namespace {
BV_ENTITY_t angle(double z) { // legs of 300 and 200, 20 wide, 2 thick
    return without(box({0, 0, z}, {300, 200, z + 2}), box({20, 20, z - 1}, {301, 201, z + 3}));
}
BV_ENTITY_t three_quarters(double z) { // of a ring 20 wide, whose middle has a radius of 60
    const BV_ENTITY_t ring = without(rod({0, 0, z}, 70, 2), rod({0, 0, z - 1}, 50, 4));
    return without(ring, box({0, -80, z - 1}, {80, 0, z + 3}));
}
BV_ENTITY_t slanted(double z) { // 300 long and 20 wide, and cut at a slant at its start, where the other side has 270
    BRepBuilderAPI_MakePolygon outline;
    for (const auto& [x, y] : {std::pair{0., 0.}, {.3, 0.}, {.3, .02}, {.03, .02}}) outline.Add({x, y, z * 1e-3});
    outline.Close();
    return occ_new_body(
        BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(outline.Wire()).Face(), gp_Vec(0, 0, 2e-3)).Shape());
}
BV_ENTITY_t relieved(double z) { // 300 long and 20 wide; beside its reliefs, 7 long, only 1.5 of the corners are left
    const BV_ENTITY_t flange = without(box({0, 0, z}, {300, 20, z + 2}), box({-1, 1.5, z - 1}, {7, 21, z + 3}));
    return without(flange, box({293, 1.5, z - 1}, {301, 21, z + 3}));
}
BV_ENTITY_t notched(double z) { // 220 long and 24 wide, but 16 from 100 to 130; its end is notched, too
    const BV_ENTITY_t flange = without(box({0, 0, z}, {220, 24, z + 2}), box({100, 16, z - 1}, {130, 25, z + 3}));
    return without(flange, box({212, 8, z - 1}, {221, 16, z + 3}));
}
BV_ENTITY_t channel(double z) { // three legs, 20 wide, round an opening to the front
    return without(box({0, 0, z}, {200, 90, z + 2}), box({20, 20, z - 1}, {180, 91, z + 3}));
}
BV_ENTITY_t branched(double z) { // a bar with a leg in its middle
    return without(without(box({0, 0, z}, {211, 130, z + 2}), box({-1, 23, z - 1}, {90, 131, z + 3})),
                   box({113, 23, z - 1}, {212, 131, z + 3}));
}
class Strips : public Sheets {
  protected:
    Outcome lay(const std::string& type_and_spacing) const {
        std::string faces = weld("print(top(1), best(components[0].GetBodies()[0].GetFaces(), function (f) { return "
                                 "-f.GetCentroid().Z; }));");
        faces.pop_back();
        return seam("run " + in_tree("app/scripts/marks.js") + " lap.prt " + faces + ' ' + type_and_spacing +
                    " -o lap.prt");
    }
    std::string marks(const BV_list& sheets, const std::string& spacing, bool are_laid = true) const {
        assemble(sheets);
        const Outcome o = lay("ResistanceSpot " + spacing);
        EXPECT_EQ(o.status == 0, are_laid) << o.err;
        return weld("print(welds().map(function (f) { return xyz(place(f)); }).join(', '));") + o.err;
    }
};
} // namespace

TEST_F(Strips, GetTheirMarksAtEvenDistancesFromEndToEnd) {
    EXPECT_EQ(marks({box({0, 0, 2}, {110, 80, 4}), box({0, -60, 0}, {110, 20, 2})}, "25"),
              "10 10 2, 40 10 2, 70 10 2, 100 10 2\n");
    // 71 - 20 along the middle leave room for one alone.
    EXPECT_EQ(marks({box({0, 0, 2}, {71, 80, 4}), box({0, -60, 0}, {71, 20, 2})}, "53"), "35.5 10 2\n");
    // 290 and 190 along the middle, 10 of them free at each end: 9 gaps of 460 / 9.
    EXPECT_EQ(marks({angle(2), angle(0)}, "50"),
              "10 190 2, 10 138.8889 2, 10 87.7778 2, 10 36.6667 2, 34.4444 10 2, 85.5556 10 2, 136.6667 10 2, "
              "187.7778 10 2, 238.8889 10 2, 290 10 2\n");
    // The slant is sqrt(1300) long, and half of that stays free; the middle begins at 15.
    EXPECT_EQ(marks({slanted(2), slanted(0)}, "90"), "33.0278 10 2, 161.5139 10 2, 290 10 2\n");
    // Across its end it is sqrt(449) wide, and half of that stays free beside the reliefs.
    EXPECT_EQ(marks({relieved(2), box({0, -60, 0}, {300, 40, 2})}, "90"), "17.5948 10 2, 150 10 2, 282.4052 10 2\n");
    // The middle steps aside by 4 and back beside the notch: 220 + 8, of which 12 and, with the notch, 20 stay free.
    EXPECT_EQ(marks({notched(2), box({0, -60, 0}, {220, 40, 2})}, "47"),
              "12 12 2, 61 12 2, 106 8 2, 151 12 2, 200 12 2\n");
    // 80, 180 and 80 along the middle, 10 of them free at each end: 3 gaps of 320 / 3.
    EXPECT_EQ(marks({channel(2), channel(0)}, "100"), "10 80 2, 46.6667 10 2, 153.3333 10 2, 190 80 2\n");
    // 90 * pi along the middle, 10 of them free at each end, which is a sixth of a radian.
    EXPECT_EQ(marks({three_quarters(2), three_quarters(0)}, "130"),
              "59.1686 9.9538 2, -42.4264 42.4264 2, -9.9538 -59.1686 2\n");
}

// 62 * pi round the middle have room for four that are 40 apart.
TEST_F(Strips, RoundASmallBoreGetMarksHalfwayToTheBorder) {
    const auto washer = [](double z) { return without(rod({0, 0, z}, 50, 2), rod({0, 0, z - 1}, 12, 4)); };
    EXPECT_EQ(marks({washer(2), washer(0)}, "40"), "31 0 2, 0 31 2, -31 0 2, 0 -31 2\n");
}

TEST_F(Strips, ThatBranchAreRefused) {
    EXPECT_HOLDS(marks({branched(2), branched(0)}, "50", false), "3630297");
    const auto frame_with_arm = [](double z) {
        BV_ENTITY_t sheet = without(box({0, 0, z}, {417, 449, z + 2}), box({19, 19, -1}, {397, 281, 9}));
        return without(without(sheet, box({-1, 301, -1}, {150, 450, 9})), box({172, 301, -1}, {418, 450, 9}));
    };
    EXPECT_HOLDS(marks({frame_with_arm(2), frame_with_arm(0)}, "50", false), "3630297");
}

TEST_F(Strips, GetNoMarksOverOpenings) {
    const BV_ENTITY_t lower = box({0, -60, 0}, {200, 60, 2});
    EXPECT_EQ(marks({box({0, 0, 2}, {200, 100, 4}), without(lower, box({90, 20, -1}, {110, 40, 9}))}, "70"),
              "30 30 2, 170 30 2\n1 of 3 places lie over an opening and get no weld\n");
}

TEST_F(Strips, KeepTheFacesThatWerePickedForThemWhileTheirMarksLieOnThose) { // also on a block, which has no other side
    for (const double thick : {1.2, 33.7}) {
        const std::string placed = marks({box({0, 0, 2}, {300, 20, 4}), box({0, -60, 2 - thick}, {300, 40, 2})}, "70");
        EXPECT_EQ(seam("run " + in_tree("app/scripts/reconnect.js") + " lap.prt -o lap.prt").out,
                  "SPW1-SPW5  C3/O2/F.6  C2/O2/F.5  saved\n");
        EXPECT_EQ(weld("print(welds().map(function (f) { return xyz(place(f)); }).join(', '));"), placed);
    }
}

// Each mark keeps its share of the way. Beside the notch the middle steps aside by 4, and back: that makes 228 of 220.
TEST_F(Strips, KeepTheirRowsFromEndToEndWhateverBecomesOfThem) {
    const BV_ENTITY_t lower = box({-400, -60, 0}, {900, 40, 2});
    const auto flange = [](double from, double to) { return box({from, 0, 2}, {to, 24, 4}); };
    const struct {
        const char* what;
        BV_ENTITY_t flange;
        const char* places;
    } cases[] = {
        {"shorter than half", flange(0, 104), "5.6727 12 2, 28.8364 12 2, 52 12 2, 75.1636 12 2, 98.3273 12 2"},
        {"three times as long", flange(0, 664), "36.2182 12 2, 184.1091 12 2, 332 12 2, 479.8909 12 2, 627.7818 12 2"},
        {"moved beyond its end", flange(-301, -81), "-289 12 2, -240 12 2, -191 12 2, -142 12 2, -93 12 2"},
        {"with a notch", without(flange(0, 220), box({100, 16, 1}, {130, 25, 5})),
         "12.4364 12 2, 63.2182 12 2, 110 8 2, 156.7818 12 2, 207.5636 12 2"},
    };
    for (const auto& [what, changed, places] : cases) {
        EXPECT_EQ(marks({flange(0, 220), BV_ENTITY_copy(lower)}, "47"),
                  "12 12 2, 61 12 2, 110 12 2, 159 12 2, 208 12 2\n");
        step("new", {changed});
        const Outcome o = seam("run " + in_tree("app/scripts/replace.js") + " lap.prt C2 new.step -o lap.prt");
        EXPECT_EQ(o.err, "") << what;
        EXPECT_EQ(weld("print(welds().map(function (f) { return xyz(place(f)); }).join(', '));"),
                  places + std::string("\n"))
            << what;
    }
}

TEST_F(Strips, AreToldWhichMarksStandTooCloseToOthers) {
    const BV_list lap{box({0, 0, 2}, {210, 80, 4}), box({0, -60, 0}, {210, 20, 2})};
    EXPECT_EQ(marks(lap, "60"), "10 10 2, 73.3333 10 2, 136.6667 10 2, 200 10 2\n");
    EXPECT_HOLDS(lay("WeldNut 45").out, "MinimumPointDistance, less than 25 mm: SPW5 SPW9 (0), SPW6 SPW8 (15.83)\n");
}

TEST_F(Strips, RoundAHoleAreNotTooNearToItForANut) {
    const BV_ENTITY_t nut = without(rod({53, 41, 2}, 7.3, 6.5), rod({53, 41, 1}, 3.4, 9));
    assemble({nut, without(box({0, 0, 0}, {110, 80, 2}), rod({53, 41, -1}, 4.6, 4))});
    EXPECT_EQ(lay("WeldNut 30").out, "marked SPW1\n");
}

TEST_F(Strips, OfNutsLieOverTheirHoles) { // of which the wider one makes a ring of the nut's foot
    for (const double hole : {4.6, 3.7}) {
        const BV_ENTITY_t nut = without(box({46.3, 34.3, 2}, {59.7, 47.7, 8.5}), rod({53, 41, 1}, 3.4, 9));
        assemble({nut, without(box({0, 0, 0}, {110, 80, 2}), rod({53, 41, -1}, hole, 4))});
        EXPECT_EQ(lay("WeldNut 10").out, "marked SPW1\n");
        EXPECT_EQ(weld("print(xyz(place(welds()[0])));"), "53 41 2\n");
    }
}

// The nut reaches 1.8 over the rim. One that has not moved along yet lies on whole metal.
TEST_F(Strips, OfNutsFollowTheirHoleWithTheNut) {
    const auto nut = [](double x) { return without(rod({x, 41, 2}, 7, 6.5), rod({x, 41, 1}, 3.4, 9)); };
    const auto sheet = [](double x) { return without(box({0, 0, 0}, {210.3, 80, 2}), rod({x, 41, -1}, 5.2, 4)); };
    assemble({nut(53.1), sheet(53.1)});
    EXPECT_EQ(lay("WeldNut 10").out, "marked SPW1\n");
    const auto reconnect = [this](const std::string& words) {
        return seam("run " + in_tree("app/scripts/reconnect.js") + " lap.prt " + words + " -o lap.prt").out;
    };
    const auto replace = [this](const std::string& plate, BV_ENTITY_t by) {
        step("new", {by});
        seam("run " + in_tree("app/scripts/replace.js") + " lap.prt " + plate + " new.step -o lap.prt");
    };
    EXPECT_HOLDS(reconnect(""), "  saved\n");
    replace("C3", sheet(66.6));
    EXPECT_HOLDS(reconnect("project"), "  left for review\n");
    replace("C2", nut(66.6));
    EXPECT_HOLDS(reconnect("project"), "  moved 13.5 mm  saved\n");
    part("S2", {sheet(66.6)}); // made anew behind its back
    EXPECT_HOLDS(reconnect(""), "  saved\n");
    EXPECT_EQ(weld("print(xyz(place(welds()[0])));"), "66.6 41 2\n");
    part("S1", {nut(92.9)}); // and now both, elsewhere
    part("S2", {sheet(92.9)});
    EXPECT_HOLDS(reconnect(""), "reconnect.js lap.prt project");
    const std::string told = reconnect("project");
    EXPECT_HOLDS(told, "  moved 26.3 mm  saved\n");
    EXPECT_EQ(told.find("note"), std::string::npos) << told;
    EXPECT_EQ(weld("print(xyz(place(welds()[0])));"), "92.9 41 2\n");
}
