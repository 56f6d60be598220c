// What is left to the user is named with a command that welds it, or with what is in the way.
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/fillet/lengths.h"
#include "tests/jobs/program.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include <regex>

// The flat on which a pipe stands is hardly wider: the toe reaches its border at 21.2 + 5 from the middle, and beside
// the pipe only 3.8 of ground are left.
TEST_F(Program, NamesTheLegThatFitsInTheGapOfAWeld) {
    const BV_ENTITY_t pipe = BV_BODY_create_solid_cyl({}, {0, 0, 1}, {1, 0, 0}, 0.0212, 0.4);
    BV_BODY_boolean_2(pipe, BV_BODY_create_solid_cyl({0, 0, -1}, {0, 0, 1}, {1, 0, 0}, 0.018, 2), {BV_subtract});
    part("post", {BV_BODY_create_solid_block({0, 0, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.3, 0.05, 0.01), pipe});
    const std::string scripts = "run " + in_tree("app/scripts/"), weld = scripts + "fillet.js post.prt 5 -o post.prt";
    const std::vector<std::string> done = follow_commands(seam(weld).out);
    ASSERT_EQ(done.size(), 1U);
    EXPECT_TRUE(done[0].ends_with(" 3.8")) << done[0];
    const std::string table = seam(scripts + "information.js post.prt table").out;
    const std::vector<double> lengths = lengths_in(table);
    ASSERT_EQ(lengths.size(), 4U) << table;
    const double until_border = 2 * 21.2 * std::asin(25 / 26.2), rest = 21.2 * std::numbers::pi - until_border;
    for (const std::size_t i : {0, 1}) EXPECT_NEAR(lengths[i], rest, 0.01) << table;
    for (const std::size_t i : {2, 3}) EXPECT_NEAR(lengths[i], until_border, 0.01) << table;
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// A bar of 20 x 24 lies on the edge of a plate of 12.3, flush with one side of it.
TEST_F(Program, WeldsTheFreeSidesOfABarOnTheEdgeOfAPlate) {
    part("rail", {BV_BODY_create_solid_block({0, 0.00615, 0}, {0, 0, 1}, {1, 0, 0}, 0.2317, 0.0123, 0.08),
                  BV_BODY_create_solid_block({0, 0.01, 0.08}, {0, 0, 1}, {1, 0, 0}, 0.1507, 0.02, 0.024)});
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 4 -o rail.prt");
    follow_commands(o.out);
    const std::string table = seam("run " + in_tree("app/scripts/information.js") + " rail.prt table").out;
    EXPECT_EQ(lengths_in(table), std::vector{150.7}) << table;
}

// Two plates with a groove weld between them, and a tab welded on them, are a deck, which the hull has twice. The seam
// parts the 300.9 mm of a web into 173.4 and 127.5.
TEST_F(Program, KnowsTheWeldsThatSubassembliesHaveOfTheirOwn) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const auto block = [&](double from, double y, double bottom, double length, double width, double height) {
        return BV_BODY_create_solid_block({from + length / 2, y, bottom}, z, x, length, width, height);
    };
    part("left", {block(0, 0, 0, 0.2037, 0.0613, 0.0113)});
    part("right", {block(0.2037, 0, 0, 0.1871, 0.0613, 0.0113)});
    part("tab", {block(0.3497, 0.0307, 0.0113, 0.0291, 0.0471, 0.0067)});
    part("web", {block(0.0303, -0.0117, 0.0113, 0.3009, 0.0079, 0.0717)});
    assembly("deck", {"left", "right", "tab"});
    const std::string scripts = "run " + in_tree("app/scripts/");
    seam(scripts + "groove.js deck.prt C2/O2/F.6 C3/O2/F.6 v 11.3 60 -o deck.prt");
    follow_commands(seam(scripts + "fillet.js deck.prt 4.3 -o deck.prt").out);
    assembly("hull", {"deck", "deck", "web"});
    write("aside.js",
          "var p = QVOpen.find('');"
          "QVOpen.Assemblies.ComponentAssembly(p).MoveComponent(p.GetComponents()[1], {X: 0, Y: 300, Z: 0});");
    seam("run aside.js hull.prt -o hull.prt");
    const std::string told = seam(scripts + "fillet.js hull.prt 4.3").out;
    EXPECT_EQ(lengths_in(told), (std::vector{127.5, 127.5, 173.4, 173.4}));
    EXPECT_TRUE(std::regex_match(told, std::regex("(welded .*\n)+"))) << told;
}

TEST_F(Program, GivesFilletWeldsAnotherLeg) {
    const std::string fillet = "run " + in_tree("app/scripts/fillet.js") + " tee.prt ";
    seam("new " + tee + " tee.prt");
    seam(fillet + "5 -o tee.prt");
    EXPECT_EQ(seam(fillet + "SPW2-SPW9 3.2 -o tee.prt").out, "welded SPW2 anew, with a leg of 3.2 in place of 5\n");
    const std::string table = seam("run " + in_tree("app/scripts/information.js") + " tee.prt table").out;
    EXPECT_HOLDS(table, "1250 mm3"); // 100 * 5 * 5 / 2
    EXPECT_HOLDS(table, "512 mm3");
    EXPECT_EQ(seam(fillet + "SPW1,SPW2-9 4").out, "welded SPW1 anew, with a leg of 4 in place of 5\n"
                                                  "welded SPW2 anew, with a leg of 4 in place of 3.2\n");
    const Outcome misspelt = seam(fillet + "SPW1 SPW7 4");
    EXPECT_HOLDS(misspelt.err, "there is no weld SPW7");
    EXPECT_EQ(misspelt.out, ""); // as nothing is saved then
    EXPECT_HOLDS(seam(fillet + "O3 O2 4").err, "O3 is a plate: name one of its faces, such as O3/F.1");
}

// Along the first 180 of 300 the plate ends 5.6 beside the web.
TEST_F(Program, RefusesALegForWhichOnlyAPartOfTheWeldHasRoom) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const BV_ENTITY_t floor = BV_BODY_create_solid_block({0.15, 0, -0.012}, z, x, 0.3, 0.12, 0.012);
    BV_BODY_boolean_2(floor, BV_BODY_create_solid_block({0.08, 0.0596, -0.02}, z, x, 0.2, 0.1, 0.03), {BV_subtract});
    part("frame", {floor, BV_BODY_create_solid_block({0.15, 0, 0}, z, x, 0.3, 0.008, 0.07)});
    const std::string fillet = "run " + in_tree("app/scripts/fillet.js") + " frame.prt ", out = " -o frame.prt";
    ASSERT_EQ(lengths_in(seam(fillet + "5" + out).out), (std::vector{300., 300.}));
    std::string refused;
    for (const char* weld : {"SPW1", "SPW2"}) refused += seam(fillet + weld + " 6.3" + out).err;
    EXPECT_HOLDS(refused, "keeps its leg of 5: of 300 mm only 120 have room for 6.3, and all for 5.6");
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/information.js") + " frame.prt table").out, "3750 mm3");
}

TEST_F(Program, ALegForAWeldWithTwoChangesNeither) {
    write("ansi.txt", "Annotation_WeldStandard = ANSI\n");
    write("two.js", R"(
        var manager = QVOpen.Weld.WeldManager(QVOpen.find("")), b = manager.CreateFilletBuilder(manager.GetContents()[1]);
        b.GetFirstleg().SetFormula("6.4");
        b.GetSecondleg().SetFormula("9.6");
        b.Commit();)");
    const std::string fillet = "run " + in_tree("app/scripts/fillet.js") + " tee.prt ";
    seam("new " + tee + " tee.prt");
    seam(fillet + "5 -o tee.prt --defaults ansi.txt");
    seam("run two.js tee.prt -o tee.prt");
    EXPECT_HOLDS(seam(fillet + "SPW1 7.2").out, "with a leg of 7.2 in place of 5");
    EXPECT_HOLDS(seam(fillet + "SPW2 7.2").err, "SPW2 has two legs, 6.4 and 9.6");
    EXPECT_HOLDS(seam(fillet + "14").out, "SPW1 is smaller"); // no command names the other one
}

// Functions of the construction are for the log.
TEST_F(Program, TellsInPlainWordsThatAPlateIsGone) {
    seam("new " + tee + " tee.prt");
    seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 5 -o tee.prt");
    write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('').GetBodies()[1]]);");
    EXPECT_EQ(seam("run delete.js tee.prt -o tee.prt").err,
              "SPW1 SPW2: note 3630056: Both plates need faces; pick them, and pick anew where a plate is gone\n");
}

// A lug reaches 2.1 mm into the plate: their faces do not meet. Two sheets go through each other, though none lies deep
// in the other. Two rods cross, and touch in a point; a post touches the plate only with a corner.
TEST_F(Program, SaysWhichPlatesRunIntoEachOtherOrTouchInAPoint) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, aslant{-0.8, 0, 0.6};
    const Point3 above_corner = Point3{0.07, 0.02, 0} + aslant * (0.0311 * std::sqrt(0.5));
    part("lug", {BV_BODY_create_solid_block({0, 0, -0.01}, z, x, 0.2, 0.1, 0.01),
                 BV_BODY_create_solid_block({0, 0, -0.0021}, z, x, 0.0613, 0.0083, 0.07),
                 BV_BODY_create_solid_cyl({-0.1, 0.3, 0}, x, z, 0.0093, 0.2),
                 BV_BODY_create_solid_cyl({0.0137, 0.2, 0.0186}, y, z, 0.0093, 0.2),
                 BV_BODY_create_solid_block(above_corner, {0.6, 0, 0.8}, aslant + y, 0.0311, 0.0311, 0.1),
                 BV_BODY_create_solid_block({0.5, 0, 0}, z, x, 0.1, 0.0011, 0.06),
                 BV_BODY_create_solid_block({0.5, 0, 0}, z, y, 0.1, 0.0011, 0.06)});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/fillet.js") + " lug.prt 3.7").out,
              "not welded: O2 and O3, O7 and O8: they run into each other; cut or move one of them\n"
              "not welded: O2 and O6, O4 and O5: they touch in a line or a point only\n");
}

// Two round posts stand 2.8 mm from each other, which is less than their legs: the weld of each ends where the other
// begins to be in its way.
TEST_F(Program, EndsWeldsBesidePlatesCloseToEachOther) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    part("posts", {BV_BODY_create_solid_block({0, 0, -0.01}, z, x, 0.3, 0.3, 0.01),
                   BV_BODY_create_solid_cyl({-0.0317, 0, 0}, z, x, 0.0303, 0.1),
                   BV_BODY_create_solid_cyl({0.0317, 0, 0}, z, x, 0.0303, 0.1)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " posts.prt ";
    const std::string several = seam(weld + "O3/F.1 O2/F.6 O3/F.2 O2/F.5 O4/F.1 O2/F.6 2.1").out;
    for (const char* told : {"welded SPW1 ", "welded SPW2 ", "\nnot welded: O3/F.2 O2/F.5: "})
        EXPECT_NE(several.find(told), std::string::npos) << told << several;
    // A toe is 34.6 from its axis, and the other post 33.1: they meet at cos a = (34.6^2 + 63.4^2 - 30.3^2) / (2 * 34.6
    // * 63.4).
    const double angle = std::acos((34.6 * 34.6 + 63.4 * 63.4 - 30.3 * 30.3) / (2 * 34.6 * 63.4));
    const std::string out = seam(weld + "4.3 -o posts.prt").out;
    const std::vector<double> lengths = lengths_in(out);
    ASSERT_EQ(lengths.size(), 2U) << out;
    for (const double length : lengths) EXPECT_NEAR(length, 60.6 * (std::numbers::pi - angle), 0.15) << out;
    EXPECT_EQ(seam(weld + "4.3").out, "no new welds: there are no T-joints, or all have theirs\n");
}

// A stiffener in the hollow of a beam has a snipe of 13.7 mm, which needs no weld. The flanges lie flush with the
// border of the end plate, where there is no corner. Their tips have a weld.
TEST_F(Program, WeldsNeitherFlushSidesNorSnipes) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const BV_ENTITY_t beam = BV_BODY_create_solid_block({0.2, 0, 0}, z, x, 0.4, 0.0816, 0.1574),
                      stiffener = BV_BODY_create_solid_block({0.1337, 0.0208, 0.0093}, z, x, 0.0077, 0.0354, 0.1388),
                      snipe =
                          BV_BODY_create_solid_block({0, 0.0031, 0.0093}, x, {0, 1, 1}, 0.01937473, 0.01937473, 0.4);
    BV_BODY_boolean_2(beam,
                      {BV_BODY_create_solid_block({0.2, 0.0531, 0.0093}, z, x, 0.5, 0.1, 0.1388),
                       BV_BODY_create_solid_block({0.2, -0.0531, 0.0093}, z, x, 0.5, 0.1, 0.1388)},
                      {BV_subtract});
    BV_BODY_boolean_2(stiffener, {snipe}, {BV_subtract});
    const BV_ENTITY_t end = BV_BODY_create_solid_block({-0.00565, 0, 0}, z, x, 0.0113, 0.1054, 0.1574);
    part("beam", {beam, stiffener, end});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " beam.prt 3.9 -o beam.prt").out;
    for (const char* length : {"  21.7 mm long\n", "  160.5 mm long\n", "  232.8 mm long\n"}) {
        const auto first = out.find(length);
        EXPECT_TRUE(first != out.npos && out.find(length, first + 1) != out.npos) << length << out;
    }
}

// Two beams cross below the seam of a deck, which is free from above.
TEST_F(Program, NamesTheFreeSideOfASeamForItsGroove) {
    const auto block = [](double x, double y, double z, double length, double width, double height) {
        return BV_BODY_create_solid_block({x, y, z}, {0, 0, 1}, {1, 0, 0}, length, width, height);
    };
    part("deck",
         {block(0.05, 0.1, 0, 0.1, 0.2, 0.0093), block(0.15, 0.1, 0, 0.1, 0.2, 0.0093),
          block(0.1, 0.0413, -0.0517, 0.17, 0.0317, 0.0517), block(0.1, 0.1587, -0.0517, 0.17, 0.0317, 0.0517)});
    const std::string scripts = "run " + in_tree("app/scripts/"),
                      out = seam(scripts + "fillet.js deck.prt 3.9 -o deck.prt").out;
    const auto groove = out.find("groove.js deck.prt ");
    ASSERT_NE(groove, out.npos) << out;
    EXPECT_TRUE(std::regex_match(out.substr(groove + 19, out.find(" -o", groove) - groove - 19),
                                 std::regex("O\\d+/F.6 O\\d+/F.6 v 9.3 60")))
        << out;
    const Outcome o = seam(scripts + "groove.js deck.prt O2/F.5 O3/F.5 v 9.3 60");
    EXPECT_NE(o.out.find("\n  On this side the joint is covered by O4, O5: "), o.out.npos) << o.out << o.err;

    // A bar of 7.1 that stands off by 0.4 mm is in the way as well.
    part("bar", {block(0.05, 0.1, 0, 0.1, 0.2, 0.0093), block(0.15, 0.1, 0, 0.1, 0.2, 0.0093),
                 block(0.1, 0.031, -0.0075, 0.17, 0.0071, 0.0071)});
    const std::string over_bar = seam(scripts + "groove.js bar.prt O2/F.5 O3/F.5 v 9.3 60").out;
    EXPECT_NE(over_bar.find("covered by O4: "), over_bar.npos) << over_bar;

    // A weld all round two bars in line is covered on whichever side a post stands.
    for (const std::array<double, 2>& post : {std::array{0.03, 0.01}, {-0.03, 0.01}, {0, 0.04}, {0, -0.02}}) {
        part("ring", {block(0.05, 0, 0, 0.1, 0.04, 0.04), block(0.15, 0, 0, 0.1, 0.04, 0.04),
                      block(0.1, post[0], post[1], 0.02, 0.02, 0.02)});
        const std::string over_post =
            seam(scripts + "groove.js ring.prt O2/F.3+O2/F.4+O2/F.5+O2/F.6 O3/F.3+O3/F.4+O3/F.5+O3/F.6 v 4 60").out;
        EXPECT_NE(over_post.find("covered by O4: "), over_post.npos) << over_post;
    }

    // So it is within a sleeve, which lies on it all round.
    const auto rod = [](double x, double radius, double length) {
        return BV_BODY_create_solid_cyl({x, 0, 0}, {1, 0, 0}, {0, 1, 0}, radius, length);
    };
    const BV_ENTITY_t sleeve = rod(0.05, 0.026, 0.1);
    BV_BODY_boolean_2(sleeve, BV_list{rod(0, 0.02, 0.2)}, {.function = BV_subtract});
    part("rods", {rod(0, 0.02, 0.1), rod(0.1, 0.02, 0.1), sleeve});
    const std::string in_sleeve = seam(scripts + "groove.js rods.prt O2/F.1 O3/F.1 v 4 60").out;
    EXPECT_NE(in_sleeve.find("covered by O4: "), in_sleeve.npos) << in_sleeve;
}

// Three plates of a deck, of which the third goes on where the seam of the others ends. Of that seam its bevel takes a
// wedge on either side, 2 x 9.3 ^ 3 x tan(30 deg) ^ 2 / 3 = 178.7 mm3; the other seams are whole. No seam is covered by
// what its end lies beside.
TEST_F(Program, GroovesTheSeamFirstAtWhichOthersEnd) {
    const auto plate = [](double x, double y, double length) {
        return BV_BODY_create_solid_block({x, y, 0}, {0, 0, 1}, {1, 0, 0}, length, 0.1, 0.0093);
    };
    part("deck", {plate(0.05, 0.05, 0.1), plate(0.15, 0.05, 0.1), plate(0.1, 0.15, 0.2)});
    const std::string scripts = "run " + in_tree("app/scripts/"),
                      short_first = seam(scripts + "groove.js deck.prt O2/F.6 O3/F.6 O2/F.6 O4/F.6 v 9.3 60").out;
    EXPECT_NE(short_first.find("welded SPW2"), short_first.npos) << short_first;
    EXPECT_EQ(short_first.find("covered"), short_first.npos) << short_first;

    EXPECT_EQ(follow_commands(seam(scripts + "fillet.js deck.prt 3.9 -o deck.prt").out),
              std::vector<std::string>{"groove.js O2/F.6 O4/F.6 O3/F.6 O4/F.6 O2/F.6 O3/F.6 v 9.3 60"});
    const std::string shown = seam("show deck.prt").out;
    EXPECT_EQ(shown.find("note"), shown.npos) << shown;
    const std::regex weld("weld O\\d+ .* ([0-9.]+) mm3");
    double volume = 0;
    for (std::sregex_iterator i(shown.begin(), shown.end(), weld), end; i != end; ++i) volume += std::stod((*i)[1]);
    EXPECT_NEAR(volume, 3 * 100 * 9.3 * 9.3 * std::tan(std::numbers::pi / 6) - 178.7, 0.1);
}

// A deck lies over a bar and the flange that it is welded to. The groove has cut 8.3 tan 27.5 deg = 4.3207 mm from
// either of them, and its walls are full of weld metal: fillets under the deck end there, and do not turn into them.
TEST_F(Program, RunsTheFilletsOfALapOnOverAFlushGrooveWeld) {
    const auto block = [](double x, double y, double z, double length, double width, double height) { // from a corner
        return BV_BODY_create_solid_block({(x + length / 2) / 1000, (y + width / 2) / 1000, z / 1000}, {0, 0, 1},
                                          {1, 0, 0}, length / 1000, width / 1000, height / 1000);
    };
    part("deck", {block(-211, -67, 0, 411, 67, 12.7), block(0, 0, 0, 57.3, 283.7, 12.7),
                  block(-143, -27, 12.7, 176.1, 290.1, 14.3)});
    const std::string scripts = "run " + in_tree("app/scripts/");
    seam(scripts + "groove.js deck.prt O2/F.6 O3/F.6 v 8.3 55 -o deck.prt");
    follow_commands(seam(scripts + "fillet.js deck.prt 3.9 -o deck.prt").out);
    const std::string table = seam(scripts + "information.js deck.prt table").out;
    for (const char* length :
         {"143 mm ", "234.421 mm ", "263.1 mm ", "291.879 mm "}) // flange, deck on it and the weld, bar, deck on it
        EXPECT_NE(table.find(std::string("Fillet Lap Joint  ") + length), table.npos) << length << '\n' << table;
}

TEST_F(Program, CallsAFilletAfterTheJointOfItsPlates) {
    struct Case {
        double x, length, height; // of the plate on a base that is 211 mm long; a pad ends before its border
        const char* type;
        double filled = 0; // this far, a bar fills the corner on the other side
    };
    const std::string scripts = "run " + in_tree("app/scripts/");
    for (const Case& c : {Case{-31.3, 8.3, 61, "T-Joint"},
                          {-31.3, 8.3, 61, "T-Joint", 20},
                          {-101.35, 8.3, 61, "Corner Joint"},
                          {67.7, 211, 7.3, "Lap Joint"},
                          {-31.3, 101.3, 7.3, "Lap Joint"}}) {
        SCOPED_TRACE(c.x);
        const auto block = [](double x, double z, double length, double height) {
            return BV_BODY_create_solid_block({x / 1000, 0, z / 1000}, {0, 0, 1}, {1, 0, 0}, length / 1000, 0.0873,
                                              height / 1000);
        };
        std::vector<BV_ENTITY_t> plates{block(0, 0, 211, 9.1), block(c.x, 9.1, c.length, c.height)};
        if (c.filled > 0) plates.push_back(block(c.x + (c.length + c.filled) / 2, 9.1, c.filled, c.filled));
        part("two", plates);
        const char* side = c.x < -100 ? "O3/F.2" : "O3/F.1";
        const Outcome o = seam(scripts + "fillet.js two.prt O2/F.6 " + side + " 3.7 -o two.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        const std::string table = seam(scripts + "information.js two.prt table").out;
        EXPECT_NE(table.find(std::string("Fillet ") + c.type + "  87.3 mm "), table.npos) << table;
    }
}

// Whether a member lies or stands also shows where nothing above its foot is parallel to that.
TEST_F(Program, TellsLapsFromTJointsWhateverTheShapeAboveTheFoot) {
    struct Member {
        const char* type;
        std::vector<std::array<double, 2>> outline; // in x and z, on a base of 500 x 900
        double thickness;
    };
    const std::vector<Member> members = {
        {"T-Joint", {{-61, 0}, {53.7, 0}, {-61, 71.3}}, 7.7},                                 // a gusset
        {"T-Joint", {{-61, 0}, {53.7, 0}, {53.7, 11}, {-51, 83}, {-74, 83}, {-74, 13}}, 7.7}, // with clipped corners
        {"T-Joint", {{-61, 0}, {-49.7, 0}, {31, 91.7}, {23, 97}}, 63.1},                      // a flat brace that leans
        {"Lap Joint", {{-61, 0}, {53.7, 0}, {53.7, 13.1}, {-61, 6.9}}, 71.3},                 // a wedge
        {"Lap Joint", // a beam with tapered flanges
         {{-45, 0},
          {45, 0},
          {45, 6.7},
          {4, 13},
          {4, 150},
          {45, 157},
          {45, 163},
          {-45, 163},
          {-45, 157},
          {-4, 150},
          {-4, 13},
          {-45, 6.7}},
         111.9},
    };
    BV_list solids{BV_BODY_create_solid_block({0, 0.4, -0.0093}, {0, 0, 1}, {1, 0, 0}, 0.5, 0.9, 0.0093)};
    for (const Member& m : members) {
        std::vector<Point3> outline;
        for (const auto& [x, z] : m.outline) outline.push_back({x / 1000, 0.17 * double(solids.size() - 1), z / 1000});
        solids.push_back(shapes::prism(outline, {0, m.thickness / 1000, 0}));
    }
    part("members", solids);
    const std::string scripts = "run " + in_tree("app/scripts/");
    follow_commands(seam(scripts + "fillet.js members.prt 3.7 -o members.prt").out);
    for (std::size_t i = 0; i < members.size(); ++i) {
        const std::string table = seam(scripts + "information.js members.prt table O" + std::to_string(i + 3)).out;
        for (const char* type : {"T-Joint", "Lap Joint"})
            EXPECT_EQ(table.find(type) != table.npos, type == std::string(members[i].type)) << type << '\n' << table;
    }
}

// Each disc in a pipe has two welds of 2 pi * 45.3, one of them inside. The rib in a channel is welded before the cover
// is put on.
TEST_F(Program, NamesTheWeldsToWhichNoTorchGets) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const auto disc = [&](double radius, double from, double height) {
        return BV_BODY_create_solid_cyl({0, 0, from / 1000}, z, x, radius / 1000, height / 1000);
    };
    const auto block = [&](double from, double length, double width, double bottom, double height) {
        return BV_BODY_create_solid_block({(from + length / 2) / 1000, 0, bottom / 1000}, z, x, length / 1000,
                                          width / 1000, height / 1000);
    };
    const std::string fillets = "run " + in_tree("app/scripts/fillet.js");
    const BV_ENTITY_t pipe = disc(50, 0, 411.7);
    BV_BODY_boolean_2(pipe, {disc(45.3, -10, 500)}, {BV_subtract});
    part("pipe", {pipe, disc(45.3, 7.1, 6), disc(45.3, 398.6, 6)});
    const std::string closed = seam(fillets + " pipe.prt 3.7 -o pipe.prt").out;
    ASSERT_EQ(lengths_in(closed).size(), 2U) << closed; // at both ends; in between, the pipe itself is in the way
    for (const double length : lengths_in(closed)) EXPECT_NEAR(length, 284.628, 1e-3);
    EXPECT_NE(closed.find("\nnot welded: O2 and O3, O2 and O4: no torch gets to the corners inside"), closed.npos)
        << closed;

    const BV_ENTITY_t channel = block(0, 611, 121, 0, 63);
    BV_BODY_boolean_2(channel, {block(-10, 700, 109, 6, 100)}, {BV_subtract});
    part("cover", {block(0, 611, 143, 63, 8), channel, block(301, 6, 109, 6, 57)});
    const std::string covered = seam(fillets + " cover.prt 3.7 -o cover.prt").out;
    EXPECT_NE(covered.find("\nno torch gets to SPW"), covered.npos) << covered;
}

// A torch with the arm behind it becomes 0.4 wider for each length of 1: from the corner in which it welds, the walls
// of a box leave it 1 / tan(2 atan(0.2)) = 2.4 times their distance.
TEST_F(Program, ATorchReachesIntoABoxAsFarAsThatIsWide) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    for (const auto& [width, depth] :
         {std::pair{57.1, 95.}, {57.1, 150.}, {101.3, 190.}, {101.3, 251.}, {203.7, 420.}}) {
        const auto block = [&](double wide, double from, double high) {
            return BV_BODY_create_solid_block({0, 0, from / 1000}, z, x, wide / 1000, wide / 1000, high / 1000);
        };
        const BV_ENTITY_t walls = block(width + 12, 0, depth + 6.1);
        BV_BODY_boolean_2(walls, {block(width, -10, depth + 30)}, {BV_subtract});
        part("box", {walls, block(width, depth, 6.1)});
        const std::string told = seam("run " + in_tree("app/scripts/fillet.js") + " box.prt 4 -o box.prt").out;
        EXPECT_EQ(lengths_in(told).empty(), depth > 2.4 * width) << depth << told;
        EXPECT_EQ(told.find("no torch gets to the corners inside") != told.npos, depth > 2.4 * width) << depth << told;
    }
}

// Two joists, 97 high: a torch gets as far down between them as 2.4 times their distance. Between closer ones someone
// has to weld before the second is put on, and in a gap narrower than the leg no weld has room.
TEST_F(Program, TellsWhichCornersBetweenJoistsNoTorchGetsTo) {
    const struct {
        double apart;
        std::size_t welds;
        const char* told;
    } cases[] = {{2.9, 2, "\nnot welded: O2 and O3, O2 and O4: no torch gets to the corners inside\n"},
                 {6.3, 4, "\nno torch gets to SPW2 SPW3 once all plates are there"},
                 {31.7, 4, "\nno torch gets to SPW2 SPW3 once all plates are there"},
                 {53.1, 4, ""}};
    const auto block = [](double x, double z, double length, double width, double height) {
        return BV_BODY_create_solid_block({x / 1e3, 0, z / 1e3}, {0, 0, 1}, {1, 0, 0}, length / 1e3, width / 1e3,
                                          height / 1e3);
    };
    for (const auto& [apart, welds, told] : cases) {
        SCOPED_TRACE(apart);
        part("joists", {block(0, -9, 300, 410, 9), block(0, 0, 8, 410, 97), block(8 + apart, 0, 8, 410, 97)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " joists.prt 4.3 -o joists.prt").out;
        EXPECT_EQ(lengths_in(out), std::vector(welds, 410.)) << out;
        EXPECT_HOLDS(out, told);
        EXPECT_EQ(out.find("no torch") == out.npos, !*told) << out;
    }
}

// Box columns between two plates. Whoever welds them inside has to do it before the last wall closes the box.
TEST_F(Program, WeldsABoxInsideBeforeItsLastWallClosesIt) {
    const auto block = [](double x, double y, double z, double length, double width, double height) {
        return BV_BODY_create_solid_block({x / 1000, y / 1000, z / 1000}, {0, 0, 1}, {1, 0, 0}, length / 1000,
                                          width / 1000, height / 1000);
    };
    const auto channel = [&](double side) { // with walls of 6.1
        const BV_ENTITY_t body = block(0, side * 25, 0, 100.6, 50, 411.7);
        BV_BODY_boolean_2(body, {block(0, side * 18.9, -10, 88.4, 50, 500)}, {BV_subtract});
        return body;
    };
    struct Box {
        const char* name;
        BV_list walls;
        std::vector<std::pair<std::size_t, double>> lengths; // how many welds of each
        int inside;
    };
    // Walls that stand 13.1 in from the ends of the others, which get short welds there, and 187.3 - 2 * (13.1 + 9.3)
    // inside.
    const BV_list set_in{block(0, -67.4, 0, 187.3, 11.7, 411.7), block(0, 67.4, 0, 187.3, 11.7, 411.7),
                         block(-75.9, 0, 0, 9.3, 123.1, 411.7), block(75.9, 0, 0, 9.3, 123.1, 411.7)};
    const BV_list from_behind(set_in.rbegin(), set_in.rend());
    const std::vector<std::pair<std::size_t, double>> of_set_in{
        {8, 13.1}, {8, 123.1}, {4, 142.5}, {4, 187.3}, {8, 411.7}};
    for (const Box& box : {Box{"walls set in", set_in, of_set_in, 12},
                           {"the same from behind", from_behind, of_set_in, 12},
                           {"channels toe to toe", {channel(1), channel(-1)}, {{4, 176.2}, {4, 200.6}}, 4}}) {
        SCOPED_TRACE(box.name);
        BV_list plates{block(0, 0, -17, 311, 217, 17)};
        plates.insert(plates.end(), box.walls.begin(), box.walls.end());
        plates.push_back(block(0, 0, 411.7, 311, 217, 17));
        part("box", plates);
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " box.prt 4.3 -o box.prt").out;
        const std::vector<double> lengths = lengths_in(out);
        std::vector<double> expected;
        for (const auto& [times, length] : box.lengths) expected.insert(expected.end(), times, length);
        ASSERT_EQ(lengths.size(), expected.size()) << out;
        for (std::size_t i = 0; i < lengths.size(); ++i) EXPECT_NEAR(lengths[i], expected[i], 0.01) << out;
        const std::string inside = "\nno torch gets to (SPW\\d+ ){" + std::to_string(box.inside) + "}once ";
        EXPECT_TRUE(std::regex_search(out, std::regex(inside))) << out;
    }
}

// Butt joints get one groove, as deep as the thinner plate. What a shallower one leaves open at a step takes a fillet,
// which nobody lays unasked. A rib on the edge of a slab has room for two.
TEST_F(Program, SuggestsOneGrooveForPlatesInLine) {
    struct Case {
        const char* name;
        double thick, thin, rise;  // of the lower face of the thin plate above that of the thick one
        const char* groove;        // that is there already
        std::string script, sizes; // that it suggests
        int fillets;               // along the joint
    };
    const std::vector<Case> cases = {
        {"equal, grooved from above", 16.7, 16.7, 0, "O2/F.6 O3/F.6 v 12.9 55 2.1", "", "", 0},
        {"flush above", 23.3, 16.7, 6.6, "", "groove.js", " v 16.7 60", 0},
        {"flush above, grooved", 23.3, 16.7, 6.6, "O2/F.6 O3/F.6 v 12.9 55 2.1", "fillet.js", " 2.9", 0},
        {"flush below", 29.3, 13.1, 0, "", "groove.js", " v 13.1 60", 0},
        {"centred", 23.3, 16.7, 3.3, "", "groove.js", " v 16.7 60", 0},
        {"centred, grooved from below", 23.3, 16.7, 3.3, "O2/F.5 O3/F.5 v 5.9 55", "fillet.js", " 2.9", 0},
        {"rib on a slab", 43.1, 8.3, 17.4, "", "", "", 2},
    };
    const auto block = [](double x, double z, double length, double width, double height) {
        return BV_BODY_create_solid_block({x / 1000, 0, z / 1000}, {0, 0, 1}, {1, 0, 0}, length / 1000, width / 1000,
                                          height / 1000);
    };
    const std::string scripts = "run " + in_tree("app/scripts/");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        part("butt", {block(-103.5, 0, 207, 137, c.thick), block(85.5, c.rise, 171, 137, c.thin),
                      block(-80, c.thick, 140, 8.1, 61)});
        if (*c.groove) {
            const Outcome o = seam(scripts + "groove.js butt.prt " + c.groove + " -o butt.prt");
            EXPECT_EQ(o.status, 0) << o.err;
        }
        const std::string out = seam(scripts + "fillet.js butt.prt 2.9 -o butt.prt").out;
        int at_joint = 0;
        for (auto at = out.find("  137 mm long"); at != out.npos; at = out.find("  137 mm long", at + 1)) ++at_joint;
        EXPECT_EQ(at_joint, c.fillets) << out;
        const std::vector<std::string> suggested = follow_commands(out);
        ASSERT_EQ(suggested.size(), c.script.empty() ? 0u : 1u) << out;
        if (!suggested.empty()) {
            EXPECT_TRUE(suggested[0].starts_with(c.script) && suggested[0].ends_with(c.sizes)) << suggested[0];
        }
        EXPECT_EQ(seam(scripts + "fillet.js butt.prt 2.9").out,
                  "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Its end lies on that of the slab, with room above and below.
TEST_F(Program, WeldsTheOtherSideOfARibOnTheEndOfASlab) {
    const auto block = [](double x, double z, double length, double height) {
        return BV_BODY_create_solid_block({x / 1000, 0, z / 1000}, {0, 0, 1}, {1, 0, 0}, length / 1000, 0.1373,
                                          height / 1000);
    };
    part("slab", {block(-103.5, 0, 207, 43.1), block(85.5, 17.4, 171, 8.3)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " slab.prt ";
    const std::string first = "welded SPW1  617.85 mm3  137.3 mm long\n"; // 3 * 3 / 2 * 137.3
    EXPECT_EQ(seam(weld + "O3/F.6 O2/F.2 3 -o slab.prt").out, first);
    EXPECT_EQ(seam(weld + "3 -o slab.prt").out, "welded SPW2" + first.substr(11));
    EXPECT_EQ(seam(weld + "3").out, "no new welds: there are no T-joints, or all have theirs\n");
}

// Outside, a plate that stands on the border of another is flush with it: there is nothing to weld, and to complain of.
TEST_F(Program, WeldsPlatesThatMakeAnLInside) {
    for (const double beside : {0., 0.3}) { // 3 mm from the border a leg of 3.7 has no room either
        part("angle", {BV_BODY_create_solid_block({0.05, 0, -0.0097}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.2113, 0.0097),
                       BV_BODY_create_solid_block({beside / 100 + 0.00415, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.0083, 0.2113,
                                                  0.0617)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " angle.prt 3.7 -o angle.prt";
        const std::string out = seam(weld).out;
        EXPECT_EQ(out.substr(0, out.find('\n') + 1),
                  "welded SPW1  1446.35 mm3  211.3 mm long\n"); // 3.7 * 3.7 / 2 * 211.3
        EXPECT_EQ(out.find("do not meet"), out.npos) << out;
        if (beside == 0) { EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n"); }
    }
}

// 36 mm of the base lie free beside the web.
TEST_F(Program, RefusesALegThatIsLargerThanAllPlates) {
    seam("new --inch " + tee + " tee.prt");
    for (const char* leg : {"1200", "7.3"}) {
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt " + leg).out;
        EXPECT_TRUE(out.starts_with("corners stay open: O2 and O3 ") && out.ends_with(" 1.417 -o tee.prt\n")) << out;
    }
}

// Two plates of 10 mm, which are 0.3937 inches.
TEST_F(Program, GroovesPlatesInInchesToTheirBottom) {
    seam("new --inch " + in_tree("app/example/panel/panel.step") + " panel.prt");
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " panel.prt 0.2").out;
    EXPECT_NE(out.find(" v 0.393 60"), out.npos) << out;
}

// Nothing opens round screws that are sunk in a plate. Round a disc that fills a hole there is a seam, and round the
// cap of a pipe one through its wall, or as deep as the cap is thick.
TEST_F(Program, TellsWhatIsFlushWithoutACorner) {
    const Vector3 along{0.48, -0.6, 0.64}, x{0.8, 0.6, 0};
    const auto rod = [&](double from, double length, double radius) { // in millimetres
        return BV_BODY_create_solid_cyl(Point3{0.0137, 0.2071, -0.0517} + along * (from / 1e3), along, x, radius / 1e3,
                                        length / 1e3);
    };
    const auto screw = [&](double length, double radius, double head, double wide) { // its head ends at 0
        const BV_ENTITY_t whole = rod(-length, length, radius);
        if (head > 0) BV_BODY_boolean_2(whole, {rod(-head, head, wide)}, {BV_unite});
        return whole;
    };
    struct Case {
        const char* name;
        BV_ENTITY_t ground, hole, plate;
        std::string told{};
    };
    for (const auto& [name, ground, hole, plate, told] :
         {Case{"cap", rod(0, 200, 57.3), rod(-100, 400, 51.1), rod(200, 7.9, 57.3), " bevel 6.2 45"},
          {"thin cap", rod(0, 200, 57.3), rod(-100, 400, 51.1), rod(200, 3.7, 57.3), " bevel 3.7 45"},
          {"pin through a plate", rod(-11.3, 11.3, 43.1), screw(11.3, 2.1, 0, 0), screw(11.3, 2.1, 0, 0)},
          {"screw in a blind hole", rod(-30.7, 30.7, 43.1), screw(16.3, 4.1, 4.7, 8.3), screw(16.3, 4.1, 4.7, 8.3)},
          {"head below the top", rod(-15.3, 15.9, 43.1), screw(40, 2.3, 4.1, 3.7), screw(15.1, 2.1, 4.1, 3.5)},
          {"disc in a hole", rod(-11.3, 11.3, 143.1), rod(-20, 40, 61.7), rod(-11.3, 11.3, 61.7),
           "O2 and O3 lie in line, and take a groove weld:"}}) {
        BV_BODY_boolean_2(ground, {hole}, {BV_subtract});
        part("flush", {ground, plate});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " flush.prt 2.3").out;
        if (!told.empty())
            EXPECT_NE(out.find(told), out.npos) << name << out;
        else
            EXPECT_EQ(out, "not welded: O2 and O3: they touch, and no corner between them has room for a fillet\n")
                << name;
    }
}

// Three ribs, the last of which is welded by copies of the first one's fillets.
TEST_F(Program, GivesCopiesAnotherLegByTheirOriginals) {
    const auto rib = [](double x) {
        return BV_BODY_create_solid_block({x, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.007, 0.103, 0.05);
    };
    part("deck", {BV_BODY_create_solid_block({0, 0, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.4, 0.12, 0.01), rib(-0.15),
                  rib(0.04), rib(0.15)});
    const std::string scripts = "run " + in_tree("app/scripts/"), on_deck = " deck.prt -o deck.prt ";
    seam(scripts + "fillet.js" + on_deck + "O2/F.6 O3/F.1 O2/F.6 O3/F.2 2");
    seam(scripts + "mirror.js" + on_deck + "0,0,0 1,0,0");
    EXPECT_HOLDS(seam(scripts + "fillet.js" + on_deck + "SPW4 6").err, "SPW4 is a copy of SPW2, and follows it");
    const std::vector<std::string> done = follow_commands(seam(scripts + "fillet.js" + on_deck + "6").out);
    EXPECT_EQ(done, std::vector<std::string>{"fillet.js SPW1 SPW2 6"});
    const std::string table = seam(scripts + "information.js deck.prt table").out;
    EXPECT_HOLDS(table, "Total  6               618 mm  11124 mm3"); // 6 * 103, and 18 times that
}

TEST_F(Program, NamesTheReasonWhyOneOfSeveralCornersWasRefused) {
    const auto rib = [](double y) {
        return BV_BODY_create_solid_block({0, y, 0}, {0, 0, 1}, {1, 0, 0}, 0.283, 0.007, 0.08);
    };
    part("ribs",
         {BV_BODY_create_solid_block({0, 0, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.3, 0.2, 0.01), rib(-0.05), rib(0.05)});
    write("site.txt", "Weld_IdNumUpperRange = 3\n");
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " ribs.prt 6 --defaults site.txt").out;
    EXPECT_HOLDS(out, "The identifier 4 lies above the range");
    EXPECT_EQ(out.find("this does it"), std::string::npos) << out;
}
