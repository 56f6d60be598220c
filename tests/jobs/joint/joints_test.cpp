// Welding joints through the program: found by the example script, changed by scripts, and made again by their
// journals.
#include "tests/jobs/point/sheets.h"
#include "tests/shapes/shapes.h"
#include "tests/weld/kinds/joint/plates.h"
#include <algorithm>
#include <fmt/format.h>
#include <numbers>

namespace {
// Finds, splits, bevels and welds the joints between plates, mostly by running the example scripts
// as a user would and comparing what they print. `Joints` starts from a saved frame.prt with a
// T-joint and a butt joint, both 200 mm long; the `Sheets` tests build their own plates as bodies
// of one part or as an assembly. Many tests run the finder again on the part it has written, where
// "no new joints" means that the stored joints were recognised. Expected volumes are worked out
// from the sizes of the plates, so a changed size has to be followed into the formula.
struct Joints : Scripted {
    // The frame is built in this process, then saved and closed, since the program under test
    // works on the file.
    void SetUp() override {
        const tag_t part = PART_create(dir / "frame.prt", 0);
        CONTEXT_set_root_part_quiet(part);
        structure::Frame();
        PART_save(part);
        PART_close(part);
    }
    // Shared start of the scripts: a builder `b` over all bodies of the part, with names that
    // begin with J. It expects `part` to be set before it. `lengths` calls `round`, which is not
    // defined here, so a script that calls `lengths` must have it from elsewhere.
    const std::string found = R"(
        var manager = QVOpen.Weld.WeldManager(part), J = QVOpen.Weld.WeldJointBuilder;
        var b = manager.CreateJointBuilder(null);
        b.GetShipcomponent().Set(part.GetBodies());
        b.SetJointprefix("J");
        function lengths(f) { return f.GetCurves().map(function (c) { return round(c.GetLength()); }).join(" "); }
    )";
};
} // namespace

TEST_F(Joints, TheExampleScriptFindsEachOnce) {
    // The body of a weld is no third plate, nor is the sign of a measurement that stands on one.
    for (const char* make : {"fillet.js frame.prt O2/F.6 O3/F.1 5", "measure.js frame.prt O2/F.6 'O2/E(F.1|F.6)' 37.3"})
        ASSERT_EQ(seam("run " + in_tree("app/scripts/") + make + " -o frame.prt").status, 0) << make;
    // The part is written back to the same file, so the second run of this command sees the joints
    // of the first and must report none.
    const std::string command = "run " + in_tree("app/scripts/joints.js") + " frame.prt -o frame.prt";
    const Outcome o = seam(command);
    EXPECT_EQ(o.out + o.err, "T-joint  frame_0  200 mm  O3, O2\nButt  frame_1  200 mm  O4, O2\n");
    EXPECT_HOLDS(listing("frame.prt"), "type T-joint  length 200 mm");
    EXPECT_EQ(seam(command).out, "no new joints\n");
}

// Also when the web has its mark on the other side since then.
TEST_F(Joints, OfAPartAreKnownInTheAssemblyOfIt) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    ASSERT_EQ(seam(scripts + "joints.js frame.prt -o frame.prt").err, "");
    ASSERT_EQ(seam(scripts + "assemble.js deck frame").err, "");
    EXPECT_EQ(seam(scripts + "joints.js deck.prt").out, "no new joints\n");
    // The first mark takes the side away from one face of the web, the second gives it to the
    // opposite one. The deck is searched after both, against the joints stored in frame.prt.
    for (const char* mark : {"O3/F.2 MOLD_FACE NO", "O3/F.1 MOLD_FACE YES"})
        ASSERT_EQ(seam(scripts + "attribute.js frame.prt " + mark + " -o frame.prt").err, "");
    EXPECT_EQ(seam(scripts + "joints.js deck.prt").out, "no new joints\n");
}

// Its ring is 2 * pi * 30.3 long, on whichever side of the plate it is found.
TEST_F(Sheets, TheJointOfAPipeIsKnownWhenItsPlateIsMarkedBelow) {
    // The hole has the same radius as the pipe, 30.3, so the two touch all round. The pipe reaches
    // through the plate on both sides, and the seam can therefore be found above or below.
    assemble({without(box({0, 0, 0}, {300, 203.3, 7.9}), rod({97.1, 100, -10}, 30.3, 50)),
              without(rod({97.1, 100, -60}, 30.3, 150), rod({97.1, 100, -61}, 26, 152))});
    const std::string scripts = "run " + in_tree("app/scripts/"), find = scripts + "joints.js lap.prt -o lap.prt";
    EXPECT_EQ(seam(find).out, "T-joint  lap_0  190.381 mm  S1, S2\n");
    // The marks go into S1.prt and not into lap.prt. The assembly keeps its stored joint while the
    // plate below it changes its marked side.
    for (const char* mark : {"O2/F.3 MOLD_FACE YES", "O2/F.3 MOLD_FACE NO", "O2/F.5 MOLD_FACE YES"}) {
        ASSERT_EQ(seam(scripts + "attribute.js S1.prt " + mark + " -o S1.prt").err, "");
        EXPECT_EQ(seam(find).out, "no new joints\n") << mark;
    }
}

// A deck plate of 7.3 and another of 9.1 beside it, with a rib on the first and a wall along its other border. The
// bevel leaves a land of 2.1 and a root of 1.7, towards which the plates may lie apart already.
TEST_F(Sheets, PlatesInOnePlaneAreButtedAndBevelledWithoutMarks) {
    // `step` lifts the second plate and `apart` moves it away from the first. The four cases cover
    // neither, one of them at a time, and both together.
    const struct {
        const char* how;
        double step, apart;
    } cases[] = {{"flush", 0, 0}, {"staggered", 0.9, 0}, {"a little apart", 0, 1.3}, {"farther apart", 0.9, 1.9}};
    const std::string scripts = "run " + in_tree("app/scripts/");
    for (const auto& [how, step, apart] : cases) {
        const double x = 153.7 + apart;
        assemble({box({0, 0, -7.3}, {153.7, 103.9, 0}), box({x, 0, step - 9.1}, {x + 187.9, 103.9, step}),
                  box({40, 20.1, 0}, {100.7, 26, 71.3}), box({-6.7, 0, -7.3}, {0, 103.9, 88.1})});
        // The 2 is the gap up to which plates count as meeting. It has to cover the widest case
        // here, 1.9.
        const std::string find = scripts + "joints.js lap.prt 2 -o lap.prt";
        EXPECT_EQ(seam(find).out, "T-joint  lap_0  60.7 mm  S3, S1\nCorner  lap_1  103.9 mm  S1, S4\n"
                                  "Butt  lap_2  103.9 mm  S2, S1\n")
            << how;
        EXPECT_EQ(seam(find).out, "no new joints\n") << how;

        std::string expected;
        // Each plate loses a triangle above the land and half of the root that is still to be
        // opened. For the plate of 7.3 in the flush case the depth is 5.2, and 103.9 * (1.7 / 2 *
        // 7.3 + 5.2 * 5.2 * tan 31 / 2) is about 1488.7 mm³. At 1.9 apart the root of 1.7 is there
        // already, and `max` keeps the difference from going below zero.
        for (const auto& [plate, thickness] : {std::pair{"C2", 7.3}, {"C3", 9.1}}) {
            const double depth = thickness - 2.1, triangle = depth * depth * std::tan(31 * degrees) / 2;
            const double taken = 103.9 * (std::max(0., 1.7 - apart) / 2 * thickness + triangle);
            expected += fmt::format("{}/O2  {:.6g} mm3 taken off\n", plate, taken);
        }
        EXPECT_EQ(seam(scripts + "bevel.js lap.prt lap_2 31 2.1 1.7 -o lap.prt").out, expected) << how;
        // With a step the undersides lie at -7.3 and -8.2. Lands of 1.6 then share 0.7 of their
        // height, where those of 2.1 above share 1.2, and the narrow ones have to be reported.
        // Without a step nothing may be said.
        const Outcome o = seam(scripts + "bevel.js lap.prt lap_2 31 1.6 0");
        const std::string narrow = o.out + o.err;
        EXPECT_EQ(narrow.find("The lands of the joint lie 0.9 out of line") != narrow.npos, step > 0)
            << how << ": " << narrow;
    }
}
// The plate of 7.3 meets the end face of the thick one between z 25 and z 32.3, well inside its
// height of 60.3. No faces are flush, so this is neither a butt nor a corner joint.
TEST_F(Sheets, AThinPlateOnTheBorderOfAThickOneIsATJoint) {
    assemble({box({0, 0, 0}, {301.7, 203.9, 60.3}), box({301.7, 0, 25}, {403.4, 203.9, 32.3})});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/joints.js") + " lap.prt -o lap.prt").out,
              "T-joint  lap_0  203.9 mm  S2, S1\n");
}
// The foot of a bracket does not lap over the wider holes below its own, and no bolt is welded into either.
TEST_F(Sheets, BoltedPlatesHaveTheJointsOfPlatesWithoutHoles) {
    const auto plate = [] { return box({-90, -75, 0}, {90, 75, 10}); };
    // The bracket keeps a foot of 10 and an upright wall of 10, the pad is a plain block. That is
    // why the table expects four joints for one and a single joint for the other.
    const BV_ENTITY_t bracket = without(box({-31, -40, 10}, {27.3, 53.6, 70}), box({-21, -41, 20}, {28, 54, 71})),
                      pad = box({-31, -40, 10}, {27.3, 53.6, 22.3});
    const struct {
        BV_ENTITY_t foot;
        double radius;
        std::vector<Point3> holes;
        int joints;
    } cases[] = {{bracket, 5.5, {{5, 0, -12}}, 4},
                 {bracket, 5.5, {{5, -20, -12}, {5, 0, -12}, {5, 25.3, -12}}, 4},
                 {pad, 5.5, {{13, -20, -12}, {-2, -20, -12}, {-17, -20, -12}}, 1},
                 {pad, 19.7, {{0, 7, -12}}, 1}}; // its rim is longer than the pad
    const std::string find = "run " + in_tree("app/scripts/joints.js") + " lap.prt";
    // The joints without holes are taken first and serve as the expected text for the same plates
    // with holes and bolts. The copies leave `foot` itself for the second build.
    for (const auto& [foot, radius, holes, expected] : cases) {
        part("lap", {plate(), BV_ENTITY_copy(foot)});
        const std::string joints = seam(find).out;
        EXPECT_EQ(std::ranges::count(joints, '\n'), expected) << joints;
        BV_list all{plate(), BV_ENTITY_copy(foot)};
        // The hole in the plate is 0.6 larger in radius than the bolt, the one in the foot fits it
        // exactly. So the bolt touches the foot all round, and a rim of the foot stands free over
        // the hole below.
        for (const Point3& at : holes) {
            all[0] = without(all[0], rod(at, radius + 0.6, 47));
            all[1] = without(all[1], rod(at, radius, 47));
            all.push_back(rod(at, radius, 47));
        }
        part("lap", all);
        // The plate is O2 and the foot O3, so the bolts begin at O4. Three holes give "O4-O6", one
        // gives "O4-O4".
        const std::string bolts = fmt::format("O4-O{}", holes.size() + 3);
        EXPECT_EQ(seam("run " + in_tree("app/scripts/attribute.js") + " lap.prt " + bolts +
                       " SAW_TYPE_ALIAS StandardPart -o lap.prt")
                      .err,
                  "");
        EXPECT_EQ(seam(find).out, joints);
    }
}
TEST_F(Sheets, ScrewsAreNamedUntilTheyAreMarked) {
    const std::string scripts = "run " + in_tree("app/scripts/"), told = "O4: screws get joints and welds like plates";
    const std::string finds[] = {scripts + "joints.js lap.prt", scripts + "fillet.js lap.prt 3.7"};
    // The second screw gets a sphere of radius 6 under its head, wider than the shank of 5.5 and
    // still inside the holes of 6.1. The screw has to be known with and without this rounding.
    for (const bool is_rounded_below_head : {false, true}) {
        const BV_ENTITY_t screw = rod({5, 0, -12}, 5.5, 47);
        BV_BODY_boolean_2(screw, rod({5, 0, 20}, 9.7, 7.3), {.function = BV_unite});
        if (is_rounded_below_head)
            BV_BODY_boolean_2(screw, BV_BODY_create_solid_sphere({0.005, 0, 0.02}, {0, 0, 1}, {1, 0, 0}, 0.006),
                              {.function = BV_unite});
        part("lap", {without(box({-90, -75, 0}, {90, 75, 10}), rod({5, 0, -1}, 6.1, 40)),
                     without(box({-31, -40, 10}, {27.3, 53.6, 20}), rod({5, 0, -1}, 6.1, 40)), screw});
        for (const std::string& find : finds) EXPECT_HOLDS(seam(find).out, told);
        seam(scripts + "attribute.js lap.prt O4 SAW_TYPE_ALIAS StandardPart -o lap.prt");
        // After the mark the hint has to be gone from both scripts, the one for joints and the one
        // for fillets.
        for (const std::string& find : finds) EXPECT_EQ(seam(find).out.find(told), std::string::npos);
    }
}
TEST_F(Sheets, ABasePlateWithAScribedRingIsNoScrew) {
    // The ring is 0.3 wide and cut 0.2 deep into the underside of the upper plate, around its
    // hole. It adds round edges about the axis of the hole, like those of a head on a shank,
    // though the body is a plate.
    part("base",
         {without(box({-90, -75, 0}, {90, 75, 10}), rod({5, 0, -1}, 6.1, 40)),
          without(box({-41, -40, 10}, {47.3, 53.6, 20}), without(rod({5, 0, 9}, 20.3, 1.2), rod({5, 0, 8}, 20, 9)))});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/fillet.js") + " base.prt 3.7").out.find("screws"), std::string::npos);
}
TEST_F(Sheets, APostThatLeansOverADrainIsNoScrew) {
    // The axis starts at (-50, 0, -100) and rises by 2 for each 1 in x, so it crosses the top of
    // the plate at the origin, right over the drain. The posts are built too long and cut off at z
    // 0 below.
    const auto post = [](double radius) {
        return BV_BODY_create_solid_cyl({-0.05, 0, -0.1}, {1, 0, 2}, {0, 1, 0}, radius, 0.31);
    };
    const BV_ENTITY_t drain = BV_BODY_create_solid_cyl({0, 0, 0.001}, {0, 0, -1}, {1, 0, 0}, 0.0063, 0.02);
    part("post", {without(box({-70, -60, -9}, {913, 60, 0}), drain),
                  without(without(post(0.0303), post(0.0269)), box({-200, -90, -200}, {200, 90, 0}))});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/fillet.js") + " post.prt 3.7").out.find("screws"), std::string::npos);
}
TEST_F(Sheets, PlatesThatLieApartAreToldTheGapThatJoinsThem) {
    // The web starts 9.7712 - 9.7 = 0.0712 above the plate. The gap that is proposed must be
    // rounded up, to 0.072, or the command would still not reach.
    part("lap", {box({0, 0, 0}, {90, 150, 9.7}), box({20, 10, 9.7712}, {28, 130, 80})});
    const std::string find = "run " + in_tree("app/scripts/joints.js") + " lap.prt";
    EXPECT_HOLDS(seam(find).err, "joints.js lap.prt 0.072 -o lap.prt");
    EXPECT_EQ(seam(find + " 0.072 -o lap.prt").out, "T-joint  lap_0  120 mm  O3, O2\n");
    // Others of the part touch. The last one stands clear.
    part("lap", {box({0, 0, 0}, {90, 150, 9.7}), box({20, 10, 9.7}, {28, 130, 80}), box({50, 10, 10.53}, {58, 97, 80}),
                 box({70, 10, 11.3}, {78, 97, 80})});
    const std::string told = seam(find + " -o lap.prt").out;
    // O4 lies 10.53 - 9.7 = 0.83 above the plate and is named with that gap. O5 at 1.6 is not part
    // of the message.
    EXPECT_HOLDS(told, "T-joint  lap_0  120 mm  O3, O2\nO2 and O4 lie up to 0.83 mm apart and get no joint");
    EXPECT_HOLDS(told, "joints.js lap.prt 0.83 -o lap.prt");
    // The T-joint of O3 was stored by the run before, so the wider gap adds just that of O4, which
    // is 97 - 10 = 87 long.
    EXPECT_EQ(seam(find + " 0.83").out, "T-joint  lap_1  87 mm  O4, O2\n");
    // The foot of the web is lowered into the plate of 4.7: by a little, by nearly half, and by
    // 5.3, which brings it out 0.6 below.
    for (const double sunk : {0.34, 1.9, 5.3}) { // the last one crosses its plate
        part("lap", {box({0, 0, 0}, {90, 150, 4.7}), box({20, 10, 4.7 - sunk}, {28, 130, 80})});
        EXPECT_HOLDS(seam(find).out, " run into each other and get no joint; cut or move one of them\n");
    }
}
// Those that only touch along that line have no joint of their own: the others hold them together.
TEST_F(Sheets, PlatesThatMeetInALineAreJoinedWhereTheyRestOnEachOther) {
    // In the first four cases some pair shares no more than a line, such as S1 and S3 in the
    // first, where the wall stands wholly on S2. These pairs are missing from the expected text.
    // The last case is the other way round: the wall and the deck touch along a line too, but the
    // block joins them over just 100 of 1003.7 mm, so their corner has to stay.
    const struct {
        const char* how;
        BV_list plates;
        const char* joints;
    } cases[] = {
        {"a wall on the border of the second of two plates",
         {box({0, 0, 0}, {103.3, 217.1, 9.1}), box({103.3, 0, 0}, {191.7, 217.1, 9.1}),
          box({103.3, 0, 9.1}, {110.6, 217.1, 58.3})},
         "Corner  lap_0  217.1 mm  S3, S2\nButt  lap_1  217.1 mm  S2, S1\n"},
        {"four that go round the line",
         {box({0, 0, 0}, {100.3, 217.1, 2.3}), box({-97.7, 0, -2.3}, {0, 217.1, 0}),
          box({-1.7, 0, 0}, {0, 217.1, 61.3}), box({0, 0, -63.9}, {5.9, 217.1, 0})},
         "Corner  lap_0  217.1 mm  S1, S3\nCorner  lap_1  217.1 mm  S4, S1\n"
         "Corner  lap_2  217.1 mm  S3, S2\nCorner  lap_3  217.1 mm  S2, S4\n"},
        {"a deck of four, two of which meet in its middle only",
         {box({0, 0, 0}, {700.3, 500.1, 9.1}), box({700.3, 0, 0}, {1300, 500.1, 9.1}),
          box({0, 500.1, 0}, {700.3, 900, 9.1}), box({700.3, 500.1, 0}, {1300, 900, 9.1})},
         "Butt  lap_0  500.1 mm  S2, S1\nButt  lap_1  700.3 mm  S3, S1\n"
         "Butt  lap_2  599.7 mm  S4, S2\nButt  lap_3  399.9 mm  S4, S3\n"},
        {"stiffeners that meet over the seam of their plates",
         {box({0, 0, 0}, {300.7, 200, 9.1}), box({300.7, 0, 0}, {600, 200, 9.1}),
          box({50, 96, 9.1}, {300.7, 103.7, 70}), box({300.7, 96, 9.1}, {550, 103.7, 70})},
         "T-joint  lap_0  250.7 mm  S3, S1\nT-joint  lap_1  249.3 mm  S4, S2\n"
         "Butt  lap_2  200 mm  S2, S1\nButt  lap_3  60.9 mm  S4, S3\n"},
        {"an open corner with a short block in it",
         {box({0, 0, 0}, {1003.7, 500, 9.1}), box({0, -7.3, 9.1}, {1003.7, 0, 300}), box({400, 0, 9.1}, {500, 40, 49})},
         "Corner  lap_0  1003.7 mm  S2, S1\nT-joint  lap_1  100 mm  S3, S1\nCorner  lap_2  100 mm  S3, S2\n"},
    };
    const std::string find = "run " + in_tree("app/scripts/joints.js") + " lap.prt -o lap.prt";
    for (const auto& [how, plates, joints] : cases) {
        // A new assembly for each case makes the numbering start at lap_0 again. The second search
        // then checks that all the joints of the case are recognised.
        assemble(plates);
        EXPECT_EQ(seam(find).out, joints) << how;
        EXPECT_EQ(seam(find).out, "no new joints\n") << how;
    }
}
// Each of the two equal rings seems to rest on the other.
// Two lie side by side, and a third only crosses them.
TEST_F(Sheets, RoundBarsThatTouchAlongALineAreNamedForAGrooveWeld) {
    // The kernel wants metres, so the point and the radius are scaled; `along` is a direction and
    // is not. The length of 0.1703 is in metres already.
    const auto bar = [](const Point3& end, const Vector3& along, double radius) {
        return BV_BODY_create_solid_cyl(end * 1e-3, along, {0, 0, 1}, radius * 1e-3, 0.1703);
    };
    // The two thick bars lie on the plate with their axes 18.2 apart, twice their radius, so they
    // touch each other too. The thin bar rests on their tops at z 18.2 and crosses them, so it
    // meets them in points and must not be named.
    assemble({box({0, 0, -7.3}, {303.7, 203.9, 0}), bar({40, 60, 9.1}, {1, 0, 0}, 9.1),
              bar({40, 60 + 18.2, 9.1}, {1, 0, 0}, 9.1), bar({100, 0, 18.2 + 6}, {0, 1, 0}, 6)});
    const std::string script = "run " + in_tree("app/scripts/"), out = seam(script + "joints.js lap.prt").out;
    // Builds the hint for one kind of groove: the pairs that touch, then the full command with
    // their faces. A bar on the flat plate calls for flared-bevel, two bars side by side for
    // flared-v.
    const auto named = [&](const std::string& plates, const std::string& groove) {
        return plates + " touch along a line and get no joint; this welds them:\n  " + in_build("seam") + " " + script +
               "groove.js lap.prt " + groove + " DEPTH 0 -o lap.prt\n";
    };
    EXPECT_EQ(out,
              "no new joints\n" +
                  named("C2/O2 and C3/O2, C2/O2 and C4/O2", "C3/O2/F.1 C2/O2/F.6 C4/O2/F.1 C2/O2/F.6 flared-bevel") +
                  named("C3/O2 and C4/O2", "C3/O2/F.1 C4/O2/F.1 flared-v"));
}
TEST_F(Sheets, ACoverAsLargeAsItsFrameIsJoinedOnce) {
    // The opening is cut 1 beyond both ends, so that no face of the tool coincides with a face of
    // the frame.
    const auto ring = [](double low, double high) {
        return without(box({0, 0, low}, {619.3, 407.7, high}), box({31.3, 31.3, low - 1}, {588, 376.4, high + 1}));
    };
    assemble({ring(0, 43.1), ring(43.1, 47.9)});
    const std::string find = "run " + in_tree("app/scripts/joints.js") + " lap.prt -o lap.prt";
    // Only this line is looked for, so sides of the frame that are listed in others do not matter.
    // The next search shows that none of them is found twice.
    EXPECT_HOLDS(seam(find).out, "lap_0  619.3 mm  S2, S1\n");
    EXPECT_EQ(seam(find).out, "no new joints\n");
}
// One closed seam round a plate in an opening, and one for two bars, which have four flush sides.
TEST_F(Sheets, PlatesThatMeetAlongSeveralEdgesGetOneButtJoint) {
    const std::string find = "run " + in_tree("app/scripts/joints.js") + " lap.prt -o lap.prt";
    assemble({without(box({0, 0, 0}, {301.7, 203.9, 7.3}), box({60.3, 50.1, -1}, {161.2, 140.8, 9})),
              box({60.3, 50.1, 0}, {161.2, 140.8, 9.1})});
    EXPECT_EQ(seam(find).out, "Butt  lap_0  383.2 mm  S1, S2\n"); // 2 * (100.9 + 90.7)
    // The bars have a section of 33.9 by 37.3, and the joint takes the longer side of it.
    assemble({box({0, 0, 0}, {301.7, 33.9, 37.3}), box({301.7, 0, 0}, {403.4, 33.9, 37.3})});
    EXPECT_EQ(seam(find).out, "Butt  lap_0  37.3 mm  S2, S1\n");
    // The notch from y 88.3 to y 92 breaks the seam in two. The parts are 203.9 - 92 = 111.9 and
    // 88.3 long, and the longer one comes first.
    assemble({without(box({0, 0, 0}, {301.7, 203.9, 7.3}), box({298, 88.3, -1}, {302, 92, 9})),
              box({301.7, -7, 0}, {403.4, 253.9, 9.1})});
    EXPECT_EQ(seam(find).out, "Butt  lap_0  111.9 mm  S2, S1\nButt  lap_1  88.3 mm  S2, S1\n");
    assemble({rod({0, 0, 0}, 25.3, 9.1), without(box({0, -19.7, 0}, {140, 19.7, 9.1}), rod({0, 0, -1}, 25.3, 12))});
    EXPECT_EQ(seam(find).out, "Butt  lap_0  45.162 mm  S2, S1\n"); // a lever on its hub: 2 * 25.3 * asin(19.7 / 25.3)
    // Two pipes end to end meet in a ring, which is measured on the outside: 2 * pi * 41.3 =
    // 259.496.
    assemble({without(rod({0, 0, 0}, 41.3, 103), rod({0, 0, -1}, 35.1, 105)),
              without(rod({0, 0, 103}, 41.3, 77.7), rod({0, 0, 102}, 35.1, 80))});
    EXPECT_EQ(seam(find).out, "Butt  lap_0  259.496 mm  S2, S1\n");
    // A ring with a triangle of 4.1 by 4.1 * tan 31 that opens outwards: its centroid runs at 41.3 - 4.1 / 3.
    const double ring = 2 * std::numbers::pi * (41.3 - 4.1 / 3) * 4.1 * 4.1 * std::tan(31 * degrees) / 2;
    // The wall is 41.3 - 35.1 = 6.2 thick and the land takes 2.1 of it, which leaves the 4.1 of
    // the triangle. The root is 0, so nothing else is cut.
    const std::string bevelled =
        seam("run " + in_tree("app/scripts/bevel.js") + " lap.prt lap_0 31 2.1 0 -o lap.prt").out;
    EXPECT_NEAR(std::stod(bevelled.substr(bevelled.find("O2") + 2)), ring, 1e-3 * ring) << bevelled;
}
// Their faces look elsewhere in their middle. A V of 30 degrees over a land of 2, with an opening of 1.1, which opens
// outwards.
TEST_F(Sheets, RolledPlatesAreButtedWhereTheyGoOnFromEachOther) {
    const auto ring = [](double inside, double outside, double low, double high) {
        return without(rod({0, 0, low}, outside, high - low), rod({0, 0, low - 1}, inside, high - low + 2));
    };
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // Bevels the joint, fills the groove and compares the volume that is told behind the first
    // double space; `tolerance` is a share of the volume. A failed ASSERT leaves this lambda and
    // not the test, so the lines after the call still run.
    const auto expect_weld = [&](const std::string& joint, double volume, double tolerance) {
        ASSERT_EQ(seam(scripts + "bevel.js lap.prt " + joint + " 30 2 1.1" + out).err, "");
        const std::string welded = seam(scripts + "groove.js lap.prt " + joint).out;
        ASSERT_NE(welded.find("  "), welded.npos) << welded;
        EXPECT_NEAR(std::stod(welded.substr(welded.find("  "))), volume, tolerance * volume) << welded;
    };
    const BV_ENTITY_t turned = ring(35.1, 41.3, 103, 180.7);
    // The mirror plane holds the axis of the ring, so the shape stays the same. Only the place
    // where its round faces begin is turned, away from that of the ring below.
    BV_BODY_transform(turned, BV_TRANSF_create_reflection({}, {std::cos(0.3), std::sin(0.3), 0}));
    assemble({ring(35.1, 41.3, 0, 103), turned});
    EXPECT_EQ(seam(scripts + "joints.js lap.prt" + out).out, "Butt  lap_0  259.496 mm  S2, S1\n");
    const double slope = std::tan(30 * degrees), round = 2 * std::numbers::pi;
    // The opening is a ring of 1.1 by the wall of 6.2 at the mean radius 38.2. The two triangles
    // are 6.2 - 2 = 4.2 deep, and together they have the section 4.2 * 4.2 * tan 30, with its
    // centroid a third of the depth below the outside.
    expect_weld("lap_0", round * (38.2 * 1.1 * 6.2 + (41.3 - 4.2 / 3) * 4.2 * 4.2 * slope), 1e-5);

    // The weld is flat above, across a shell that is not.
    for (const double outside : {250., 247.3}) {
        assemble({without(ring(240.5, 250, 0, 300), box({-300, -300, -1}, {300, 0, 301})),
                  without(ring(240.5, outside, 0, 300), box({-300, 0, -1}, {300, 300, 301})),
                  ring(240.5, 250, -200, 0)});
        EXPECT_HOLDS(seam(scripts + "joints.js lap.prt" + out).out,
                     "Butt  lap_0  300 mm  S1, S2\nButt  lap_1  300 mm  S1, S2\nButt  lap_2  785.398 mm  S1, S3\n");
    }
    // This is half a ring, hence `round / 2`. The wall is 9.5, its mean radius 245.25, and the
    // depth above the land 7.5. The tolerance is wider than for the whole ring before.
    expect_weld("lap_2", round / 2 * (245.25 * 1.1 * 9.5 + (250 - 7.5 / 3) * 7.5 * 7.5 * slope), 1e-3);
}

// Their flush outer faces are the larger ones, and a torch gets to these: the lands of 1.5 lie inside.
TEST_F(Sheets, TheHalvesOfAPipeAreBevelledFromOutside) {
    // Cuts one side off a pipe with a wall of 57 - 50.7 = 6.3. The box overlaps the pipe at its
    // ends and outside, so that just the cut at x 0 is left as a new face.
    const auto half = [](double from, double to) {
        return without(without(rod({0, 0, 0}, 57, 200), rod({0, 0, -1}, 50.7, 202)),
                       box({from, -99, -1}, {to, 99, 201}));
    };
    part("lap", {half(-99, 0), half(0, 99)});
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    EXPECT_EQ(seam(scripts + "joints.js lap.prt" + out).out,
              "Butt  lap_0  200 mm  O2, O3\nButt  lap_1  200 mm  O2, O3\n");
    // From the end up to 1, and farther up to a wall that leans by 30 degrees, whose foot lies at (1, 52.2).
    double area = 0;
    // The land ends at 50.7 + 1.5 = 52.2 and the outside lies at 57, so the leaning wall climbs
    // 4.8 and moves 4.8 * tan 30 sideways. The 1 before it is half of the opening of 2.
    constexpr double slope = 1 / std::numbers::sqrt3, width = 1 + 4.8 * slope, step = width / 10000;
    // Sums thin strips from the floor of the cut to the outer circle, each taken at its middle. Up
    // to 1 the floor is the inner circle, beyond it the leaning wall. Near the end the circle has
    // dropped below that wall, and `max` keeps such strips from counting as negative.
    for (double x = step / 2; x < width; x += step)
        area += step * std::max(0., std::sqrt(57 * 57 - x * x) -
                                        (x < 1 ? std::sqrt(50.7 * 50.7 - x * x) : 52.2 + (x - 1) / slope));
    const std::string cut = seam(scripts + "bevel.js lap.prt lap_1 30 1.5 2" + out).out;
    ASSERT_NE(cut.find("O3  "), cut.npos) << cut;
    EXPECT_NEAR(std::stod(cut.substr(cut.find("O3  ") + 4)), 200 * area, 0.5);
}

// An I-profile stands on a plate: flanges of 7.3, a web of 5.1.
TEST_F(Sheets, WallsOfAProfileAreBevelledByTheirOwnThickness) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    // Cutting the block from both sides leaves a web from -2.55 to 2.55 and flanges from 32.7 to
    // 40. The feet are therefore 60 long at each flange and 2 * 32.7 = 65.4 at the web.
    assemble({box({-99, -99, -12}, {99, 99, 0}),
              without(without(box({-30, -40, 0}, {30, 40, 50.3}), box({-31, -32.7, -1}, {-2.55, 32.7, 51})),
                      box({2.55, -32.7, -1}, {31, 32.7, 51}))});
    const std::string found = seam(scripts + "joints.js lap.prt -o lap.prt").out;
    // With a land of 2.1 the flange is cut 5.2 deep and the web 3. One thickness for the whole
    // profile would give one of the two a wrong volume; expected are about 487.4 and 176.8 mm³.
    for (const auto& [length, thickness] : {std::pair{"60", 7.3}, {"65.4", 5.1}}) {
        const auto line = found.find(std::string("  ") + length + " mm  S2, S1");
        ASSERT_NE(line, std::string::npos) << found;
        // The name stands right before the two spaces where the match begins, and has five
        // characters, as in "lap_0". Both flanges have the same length, and the first one listed
        // is taken.
        const std::string joint = found.substr(line - 5, 5);
        const double depth = thickness - 2.1, volume = std::stod(length) * depth * depth * std::tan(31 * degrees) / 2;
        seam(scripts + "bevel.js lap.prt " + joint + " 31 2.1 0 -o lap.prt");
        EXPECT_HOLDS(listing("lap.prt"), fmt::format("length {} mm  {:.6g} mm3", length, volume));
    }
}
// In an assembly the groove lies in copies of the plates, which are none to be joined or welded again.
// A square tube of 60.3 with a wall of 3.1, whose edges are rounded by 4.6.
TEST_F(Sheets, ABevelRoundATubeIsFilledAllRound) {
    const auto rounded = [](double size, double radius) {
        return shapes::rounded(box({-size / 2, -size / 2, 0}, {size / 2, size / 2, 90}), radius);
    };
    // The inner corners have the radius 4.6 - 3.1 = 1.5, so the wall keeps its thickness round the
    // bends.
    assemble({box({-90, -90, -8}, {90, 90, 0}), without(rounded(60.3, 4.6), rounded(54.1, 1.5))});
    const std::string scripts = "run " + in_tree("app/scripts/");
    const double depth = 2.2, triangle = depth * depth * std::tan(30 * degrees) / 2;
    // The land of 0.9 leaves a depth of 2.2 in the wall of 3.1. The four corners add up to one
    // full circle, along which the centroid of the triangle runs at 4.6 - 2.2 / 3.
    const double round = 2 * std::numbers::pi * (4.6 - depth / 3);
    const std::string volume = fmt::format("{:.6g} mm3", triangle * (4 * (60.3 - 2 * 4.6) + round));
    ASSERT_EQ(seam(scripts + "joints.js lap.prt -o lap.prt").err, "");
    EXPECT_EQ(seam(scripts + "bevel.js lap.prt lap_0 30 0.9 0 -o lap.prt").out, "C3/O2  " + volume + " taken off\n");
    // There is no root opening, so the weld has to fill exactly what the bevel took off.
    EXPECT_EQ(seam(scripts + "groove.js lap.prt lap_0").out, "welded SPW1  " + volume + "\n");
}
TEST_F(Sheets, PlatesThatAGrooveWeldHasCutAreJoinedOnce) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    const std::string joints = scripts + "joints.js lap.prt" + out, fillets = scripts + "fillet.js lap.prt 4.3" + out;
    for (const bool groove_first : {true, false}) {
        // The web stands on the first plate, while the rib crosses the seam at y 50 and rests on
        // both. With the butt and the contact of rib and web that makes five joints, the last of
        // them being lap_4.
        assemble({box({0, 0, 0}, {200, 50, 10}), box({0, 50, 0}, {200, 100, 10}), box({0, 20, 10}, {200, 25, 60}),
                  box({90, 25, 10}, {95.9, 100, 41})});
        const auto weld = [&] {
            ASSERT_EQ(seam(scripts + "groove.js lap.prt C2/O2/F.6 C3/O2/F.6 V 5 60" + out).err, "");
        };
        // The groove is welded either before the joints and fillets or after them. In both orders
        // the last two searches must find nothing new, although the weld has cut the edges on
        // which the joints lay.
        if (groove_first) weld();
        EXPECT_HOLDS(seam(joints).out, "Butt  lap_4  200 mm  S2, S1\n");
        EXPECT_HOLDS(seam(fillets).out, "welded SPW");
        if (!groove_first) weld();
        EXPECT_EQ(seam(joints).out, "no new joints\n");
        EXPECT_EQ(seam(fillets).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}
// A web with a rib, across two seams. In one part the grooves are cut into the plates, in an assembly into copies of
// them; the bevel of the web lies in a copy of it.
TEST_F(Sheets, AWebIsWeldedAllAlongWhateverWasCutBefore) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    for (const bool in_one_part : {true, false}) {
        // The seams at x 103.3 and x 200 both run under the web, which goes from 11.5 to 281. The
        // rib stands between them, at 150.
        const auto plates = [] {
            return BV_list{box({0, 0, 0}, {103.3, 90, 12.4}), box({103.3, 0, 0}, {200, 90, 12.4}),
                           box({200, 0, 0}, {290, 90, 12.4}), box({11.5, 40, 12.4}, {281, 47.7, 60}),
                           box({150, 47.7, 12.4}, {155, 80, 40})};
        };
        in_one_part ? part("lap", plates()) : assemble(plates());
        ASSERT_EQ(seam(scripts + "joints.js lap.prt" + out).err, "");
        ASSERT_EQ(seam(scripts + "bevel.js lap.prt lap_0 40 2 0" + out).err, "");
        // Welds the first plate to the second and the second to the third. The tops are O2 to O4
        // in one part and C2 to C4 in an assembly; as the pattern is chosen at run time, fmt needs
        // it marked with `runtime`.
        for (const int left : {2, 3}) {
            const std::string top = in_one_part ? "O{}/F.6" : "C{}/O2/F.6";
            ASSERT_EQ(seam(scripts + "groove.js lap.prt " + fmt::format(fmt::runtime(top), left) + ' ' +
                           fmt::format(fmt::runtime(top), left + 1) + " V 11 60 2" + out)
                          .err,
                      "");
        }
        // The fillets come last, after the joints, the bevel and both grooves, so they have to
        // find their way along edges that have been cut in between.
        const Outcome o = seam(scripts + "fillet.js lap.prt 4" + out);
        std::istringstream lines(o.out);
        double length = 0;
        // What follows are commands for the undersides of the butted plates.
        for (std::string line; std::getline(lines, line) && line.starts_with("welded ");)
            length += std::stod(line.substr(line.find("mm3") + 3));
        // The web has two sides of 269.5, one of them less the 5 of the rib. The rib adds two
        // sides of 32.3 on the plate and two upright seams of 40 - 12.4 = 27.6 at the web, 653.8
        // in all.
        EXPECT_NEAR(length, 2 * 269.5 - 5 + 2 * 32.3 + 2 * 27.6, 0.01) << o.out << o.err;
    }
}
// The lug gets fillets, of 4.4 * 4.4 / 2 * 101.3, and so does the far side of the web, which the groove leaves open.
TEST_F(Sheets, ATJointWithAGrooveWeldGetsAFilletOnItsFarSide) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    for (const bool in_one_part : {true, false}) {
        // The web is 11.8 thick, so the bevel goes 9.5 deep with the first land and 5.5 with the
        // second. The fillet on the far side must come out the same for both.
        for (const char* land : {"2.3", "6.3"}) {
            SCOPED_TRACE(land);
            const BV_list plates{box({0, 0, 0}, {312.4, 180.6, 14.7}), box({20.3, 80.1, 14.7}, {290.8, 91.9, 135}),
                                 box({60.1, 130.3, 14.7}, {161.4, 139.6, 91.8})};
            in_one_part ? part("lap", plates) : assemble(plates);
            const std::string bevel = std::string("bevel.js lap.prt lap_0 45 ") + land + " 0";
            for (const std::string& step :
                 {std::string("joints.js lap.prt"), bevel, std::string("groove.js lap.prt lap_0")})
                ASSERT_EQ(seam(scripts + step + out).err, "");
            const std::string told = seam(scripts + "fillet.js lap.prt 4.4" + out).out;
            const auto welds_of = [&](const std::string& size) {
                int found = 0;
                for (auto at = told.find(size); at != told.npos; at = told.find(size, at + 1)) ++found;
                return found;
            };
            EXPECT_EQ(welds_of("  980.584 mm3  101.3 mm long\n"), 2) << told;
            EXPECT_EQ(welds_of("  2618.44 mm3  270.5 mm long\n"), 1) << told;
            // Two fillets at the lug and one at the web make three lines. A fourth would be a
            // fillet on the side that the groove has filled.
            EXPECT_EQ(std::ranges::count(told, '\n'), 3) << told;
        }
    }
}
// A beam on the flange of a column: its own flanges have their full groove welds, and both sides of its web get
// fillets, 213.7 - 2 * 11.9 long. Behind the lands of the grooves the insides of the flanges stay open. They are named
// with a command that fills them.
TEST_F(Sheets, ABeamWithGroovedFlangesGetsFilletsAlongItsWeb) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o mom.prt";
    // Cutting away both sides between z 11.9 and z 201.8 leaves flanges of 11.9 and a web from y
    // 61.9 to y 69.4.
    const BV_ENTITY_t beam = box({14.7, 0, 0}, {603.1, 131.3, 213.7});
    BV_BODY_boolean_2(beam, {box({0, -1, 11.9}, {700, 61.9, 201.8}), box({0, 69.4, 11.9}, {700, 140, 201.8})},
                      {BV_subtract});
    part("mom", {box({0, -40, -200}, {14.7, 170, 400}), beam});
    ASSERT_EQ(seam(scripts + "joints.js mom.prt" + out).err, "");
    // The two flanges are bevelled and filled before the fillets are asked for, which leaves the
    // web as the one joint without a weld.
    for (const std::string flange : {"mom_1", "mom_2"})
        for (const std::string& step : {"bevel.js mom.prt " + flange + " 45 2 0", "groove.js mom.prt " + flange})
            ASSERT_EQ(seam(scripts + step + out).status, 0);
    const std::string told = seam(scripts + "fillet.js mom.prt 5.3" + out).out;
    // Counts the lines that end in the given length. An empty length counts welds of any length,
    // so comparing both counts shows that no others were made.
    const auto welds = [](const std::string& told, const std::string& length) {
        int found = 0;
        for (std::size_t at = 0; (at = told.find(length + " mm long\n", at)) != told.npos; ++at) ++found;
        return found;
    };
    EXPECT_EQ(welds(told, ""), 2) << told;
    EXPECT_EQ(welds(told, "  189.9"), 2) << told;
    const std::string again = seam(scripts + "fillet.js mom.prt 5.3" + out).out;
    EXPECT_TRUE(again.find("they lie behind a groove weld") != again.npos) << again;
    // Takes the proposed command out of the message, from "run " to the end of its line, and runs
    // it as it stands. So the text itself is tested as well.
    const std::size_t command = again.find("run ");
    ASSERT_NE(command, again.npos) << again;
    const std::string filled = seam(again.substr(command, again.find('\n', command) - command)).out;
    // The web divides the inside of each flange into two stretches, which makes four welds for the
    // two flanges.
    EXPECT_EQ(welds(filled, ""), 4) << filled;
    EXPECT_EQ(seam(scripts + "fillet.js mom.prt 5.3").out, "no new welds: there are no T-joints, or all have theirs\n");
}
TEST_F(Sheets, TheCopiesThatAGrooveWeldHasCutGoWithTheLastOfItsWelds) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble(
        {box({0, 0, 0}, {201.3, 50, 9.7}), box({0, 50, 0}, {201.3, 100, 9.7}), box({0, 100, 0}, {201.3, 150, 9.7})});
    for (const char* faces : {"C2/O2/F.6 C3/O2/F.6", "C3/O2/F.6 C4/O2/F.6"})
        ASSERT_EQ(seam(scripts + "groove.js lap.prt " + faces + " V 5 60" + out).err, "");
    // Picks the plates from the listing by the first digit of their figure. Changing the sizes of
    // the plates can therefore make this count miss them or take in others.
    const auto plates = [&] { // with the copies of these, and without the welds
        const std::string all = listing("lap.prt");
        int count = 0;
        for (std::size_t at = all.find("  solid  9"); at != std::string::npos; at = all.find("  solid  9", at + 1))
            ++count;
        return count;
    };
    // Each of the three plates has one copy. The middle plate is cut by both welds and still has a
    // single copy.
    EXPECT_EQ(plates(), 6);
    EXPECT_EQ(seam(scripts + "delete.js lap.prt SPW1" + out).out, "deleted SPW1\n");
    // The first weld takes the copy of the first plate with it. That of the middle plate has to
    // stay, since SPW2 still uses it; it goes with the second weld, which leaves the three plates.
    EXPECT_EQ(plates(), 5);
    EXPECT_EQ(seam(scripts + "delete.js lap.prt SPW2" + out).out, "deleted SPW2\n");
    EXPECT_EQ(plates(), 3);
}
TEST_F(Joints, InSegmentsAreDeletedByTheNameOfAny) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    seam(scripts + "joints.js frame.prt -o frame.prt");
    // Finds the curve by its name, then the feature that holds this curve, and splits it in equal
    // segments. The first segment keeps the name frame_0 and the new one becomes frame_2, since
    // frame_1 is the butt joint.
    write("split.js", R"(var part = QVOpen.find("");
        var tee = part.GetCurves().filter(function (c) { return c.GetUserAttribute("ID") === "frame_0"; })[0];
        var joint = QVOpen.Features.FeatureCollection(part).GetContents().filter(function (f) {
            return f.GetCurves().indexOf(tee) >= 0;
        })[0];
        var edit = QVOpen.Weld.WeldManager(part).CreateJointBuilder(joint);
        edit.GetJoint().Set([tee]);
        edit.SetSplitoption(QVOpen.Weld.WeldJointBuilder.SplitTypes.EqualSegments);
        edit.Split();
        edit.Commit();
        edit.Destroy();
    )");
    ASSERT_EQ(seam("run split.js frame.prt -o frame.prt").err, "");
    EXPECT_HOLDS(listing("frame.prt"), "ID frame_0, frame_2");
    // Both segments belong to one feature, so naming either of them deletes the other too, and the
    // message has to tell this.
    EXPECT_EQ(seam(scripts + "delete.js frame.prt frame_2 -o frame.prt").out,
              "deleted frame_2, and what hung on them: frame_0\n");
    EXPECT_EQ(listing("frame.prt").find("T-joint"), std::string::npos);
}
TEST_F(Joints, AreKnownToTheBuilderThatHasThemOpenAndCountWithTheirTrueLengths) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    seam(scripts + "joints.js frame.prt -o frame.prt");
    // Opens the stored joint for editing, asks for its angle and middle while it is open, and then
    // splits it with gaps: pieces of 70 with 25 between them.
    EXPECT_EQ(run("frame.prt", R"(
        var joint = QVOpen.Weld.Inventory.GetWelds(part).filter(function (w) {
            return w.Objects[0].GetUserAttribute("ID") === "frame_0"; })[0].Weld;
        var edit = QVOpen.Weld.WeldManager(part).CreateJointBuilder(joint);
        var middle = edit.GetMidPointInformation(QVOpen.Weld.WeldJointBuilder.CoordinateSystem.Absolute);
        print(Math.round(edit.GetAngleBetween()), middle.success, middle.jointmidpointdata.GrooveAlignedWithPrimary);
        edit.SetSplitoption(QVOpen.Weld.WeldJointBuilder.SplitTypes.Skip);
        edit.SetSplitlength(70);
        edit.SetSpacinglength(25);
        edit.Split();
        edit.Commit();
        edit.Destroy();
    )"),
              "90 true null\n");
    // Of the 200 mm, 70 + 25 + 70 + 25 leaves a last piece of 10. The pieces make 150 without the
    // gaps, and the butt joint adds its 200.
    const std::string table = seam(scripts + "information.js out.prt table").out;
    EXPECT_HOLDS(table, "350 mm"); // 70 + 70 + 10, and the other one
}
TEST_F(Joints, WhoseEdgeAGrooveWeldHasCutAwaySaySoWhenBevelled) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    seam(scripts + "joints.js frame.prt -o frame.prt");
    ASSERT_EQ(seam(scripts + "groove.js frame.prt O2/F.6 O3/F.2 bevel 12 45 -o frame.prt").err, "");
    // The cause must be told both with sizes given for the bevel and when the script has to choose
    // them itself.
    for (const std::string values : {" 30 2 2", ""}) {
        const Outcome o = seam(scripts + "bevel.js frame.prt frame_0" + values);
        EXPECT_HOLDS(o.err, "the plates are cut along frame_0 already, as by a groove weld");
    }
}

TEST_F(Joints, AreLimitedSplitEditedAndUndoneByScripts) {
    // Limits of 20 and 50 cut the 200 mm into 20, 130 and 50. The later split works on the 130
    // between the limits and replaces all three pieces by two of 65. The undo must bring back the
    // three and the redo the two, each seen through the same feature object.
    EXPECT_EQ(run("frame.prt", found + R"(
        b.GetTjointcolorfontwidth().SetColor(36);
        b.ShowJoints();
        b.GetJoint().Add(b.GetNewlyCreatedJoints().curves[0]);
        b.GetLimits().GetStartdistance().SetFormula("20");
        b.GetLimits().GetEnddistance().SetFormula("50");
        b.UpdateJointAfterLimitsChange1(b.GetLimits());
        b.SetSplitoption(J.SplitTypes.Limits);
        b.Split();
        b.Commit();
        var tee = b.GetCommittedObjects()[0];
        b.Destroy();
        print(lengths(tee), tee.GetCurves()[2].GetColor());

        session.SetUndoMark(true, "edit");
        var edit = manager.CreateJointBuilder(tee);
        edit.GetJoint().Set([tee.GetCurves()[1]]); // any of its segments stands for the joint
        edit.SetSplitoption(J.SplitTypes.EqualSegments);
        edit.Split();
        edit.Commit();
        edit.Destroy();
        print(lengths(tee));
        session.UndoToMark("edit");
        print(lengths(tee));
        session.Redo();
        print(lengths(tee));
    )"),
              "20 130 50 36\n65 65\n20 130 50\n65 65\n");
    EXPECT_HOLDS(listing("out.prt"), "ID J_0, J_1");
}

TEST_F(Joints, StayWhereAPointHeldThemThatGoes) {
    // The limits are held by two points at 37.3 and 171.9, so the joint is 134.6 long. Removing
    // either point must not let an end slip. The new start distance counts from the full start of
    // the seam while the other end stays at 171.9, hence 171.9 - 11.1 = 160.8.
    EXPECT_EQ(run("frame.prt", found + R"(
        b.ShowJoints();
        var curve = b.GetNewlyCreatedJoints().curves[0], ends = [37.3, 171.9].map(function (along) {
            var p = curve.GetPointAt(along);
            return point(p.X, p.Y, p.Z);
        });
        b.GetJoint().Add(curve);
        b.GetLimits().SetStartpoint(ends[0]);
        b.GetLimits().SetEndpoint(ends[1]);
        b.UpdateJointAfterLimitsChange1(b.GetLimits());
        b.Commit();
        var tee = b.GetCommittedObjects()[0];
        b.Destroy();
        print(lengths(tee));
        ends.forEach(function (end) {
            remove(end);
            print(lengths(tee));
        });
        b = manager.CreateJointBuilder(tee);
        b.GetJoint().Set(tee.GetCurves());
        b.GetLimits().GetStartdistance().SetFormula("11.1");
        b.UpdateJointAfterLimitsChange1(b.GetLimits());
        b.Commit();
        b.Destroy();
        print(lengths(tee));
    )"),
              "134.6\n134.6\n134.6\n160.8\n");
}

// The edges of the web say TIG, and the definition hands that on. A joint files it under another category than an edge.
TEST_F(Joints, KeepTheirOwnCharacteristicsAndFollowTheEdgesInOthers) {
    // Defines the characteristic with a list of values and MAG as its default, and sets it to be
    // inherited. The test gives MIG, TIG and Laser elsewhere, so a printed MAG before the last
    // step would mean that the default had got through.
    write("site.txt", "Weld_JointCharacteristics += LIST:Way:WELD_WAY:MIG,MAG,TIG,Laser:MAG:::NotReq:Inherited\n");
    // Goes through four passes: joints whole or split, and edges marked before or after the joint
    // is made. `tell` notes the value after each step, with one entry per segment. At the end of a
    // pass the joints and the marks on the edges are deleted, so that the next pass starts from
    // the same state.
    write("characteristics.js", R"(var part = QVOpen.find("");)" + found + R"(
        var web = part.GetBodies()[1], shown;
        function entry(builder) {
            return builder.GetWeldingcharacteristics().GetSelectionlist().GetContents()[0].GetAttributelist().GetContents()
                .filter(function (e) { return e.GetTitle() === "WELD_WAY"; })[0];
        }
        function own(builder, value) {
            entry(builder).SetActive(true);
            entry(builder).SetValuestring(value);
            entry(builder).SetInherited(false);
        }
        function edit(joint, change) {
            var builder = manager.CreateJointBuilder(joint);
            change(builder);
            builder.Commit();
            builder.Destroy();
            tell(joint);
        }
        function tell(joint) {
            shown.push(joint.GetCurves().map(function (c) {
                return c.HasUserAttribute("WELD_WAY") ? c.GetUserAttribute("WELD_WAY") : "-";
            }).join("+"));
        }
        function rebuild(joint) {
            joint.Suppress();
            joint.Unsuppress();
            QVOpen.Update.Run();
            tell(joint);
        }
        function markEdges() { web.GetEdges().forEach(function (e) { e.SetUserAttribute("WELD_WAY", "TIG"); }); }
        b.Destroy();
        [false, true].forEach(function (split) {
            [false, true].forEach(function (marked) {
                shown = [];
                if (marked) markEdges();
                b = manager.CreateJointBuilder(null);
                b.GetShipcomponent().Set(part.GetBodies());
                own(b, "MIG");
                b.ShowJoints();
                if (split) {
                    b.GetJoint().Add(b.GetNewlyCreatedJoints().curves[0]);
                    b.SetSplitoption(J.SplitTypes.EqualSegments);
                    b.Split();
                }
                b.Commit();
                var made = b.GetCommittedObjects(), joint = made[0];
                b.Destroy();
                markEdges();
                rebuild(joint);
                edit(joint, function () {});
                edit(joint, function (builder) { entry(builder).SetValuestring("Laser"); });
                rebuild(joint);
                edit(joint, function (builder) { entry(builder).SetInherited(true); });
                edit(joint, function (builder) { own(builder, "MAG"); });
                print(shown.join(" "));
                QVOpen.Update.LogForDeletion(made);
                QVOpen.Update.Run();
                web.GetEdges().forEach(function (e) { e.DeleteUserAttribute("WELD_WAY"); });
            });
        });
    )");
    // The six values belong to six steps: a rebuild, an edit without change, the choice of Laser,
    // another rebuild, the switch to inheriting, and a new value of its own. The edges say TIG
    // through all of them, and it shows up only while the joint inherits.
    const std::string whole = "MIG MIG Laser Laser TIG MAG\n";
    const std::string split = "MIG+MIG MIG+MIG Laser+Laser Laser+Laser TIG+TIG MAG+MAG\n";
    const Outcome o = seam("run characteristics.js frame.prt -o out.prt --defaults site.txt");
    EXPECT_EQ(o.out + o.err, whole + whole + split + split);
}

TEST_F(Joints, NoteAHandlersFaultOnceAndShowNoHiddenCurve) {
    // The handler stays in place through both the preview and the commit, yet each joint may carry
    // its fault once.
    write("handler.js", R"(var part = QVOpen.find("");)" + found + R"(
        QVOpen.Weld.CustomManager.AddWeldJointHandler(function (exit) {
            exit.SetEdgePrepValues(QVOpen.Weld.JointExitBuilder.Positions.Upper, 3, 95);
        });
        b.ShowJoints();
        b.Commit();
        b.GetCommittedObjects().forEach(function (joint) { print(joint.GetDiagnostics().length); });
        b.Destroy();
        print(part.GetCurves().length);
    )");
    // One entry for each of the two joints, then two curves in the part: no more than one for a
    // joint.
    EXPECT_EQ(seam("run handler.js frame.prt -o noted.prt").out, "1\n1\n2\n");
    // The same count is asked of a component in an assembly, where a curve that is hidden in the
    // part could turn up again.
    ASSERT_EQ(seam("run " + in_tree("app/scripts/assemble.js") + " top noted").err, "");
    EXPECT_EQ(run("top.prt", "print(part.GetComponents()[0].GetCurves().length);"), "2\n");
}
TEST_F(Joints, AreMadeAndSayWhyWhenAHandlerFails) {
    // The handler throws a bare string and not an error object. Its text must still reach the
    // message, and the joints are made all the same, so the status is 0.
    write("handler.js", R"(var part = QVOpen.find("");)" + found + R"(
        QVOpen.Weld.CustomManager.AddWeldJointHandler(function () { throw "no table"; });
        b.ShowJoints();
        b.Commit();)");
    const Outcome o = seam("run handler.js frame.prt -o out.prt");
    EXPECT_EQ(o.status, 0);
    EXPECT_HOLDS(o.err, "A handler of joints failed: no table");
}
TEST_F(Joints, AreNotSavedByTheirHandlerBeforeTheyAreWhole) {
    // The handler runs in the middle of the command, when the joints are not complete. The save is
    // refused with a message, and the command goes on to write out.prt.
    write("handler.js", R"(var part = QVOpen.find("");)" + found + R"(
        QVOpen.Weld.CustomManager.AddWeldJointHandler(function () { part.Save(); });
        b.ShowJoints();
        b.Commit();)");
    const std::string before = read("frame.prt");
    const Outcome o = seam("run handler.js frame.prt -o out.prt");
    EXPECT_EQ(o.status, 0);
    EXPECT_HOLDS(o.err, "A handler cannot save a part: its command still runs");
    // Compares all bytes of the input file. EXPECT_TRUE is used so that a difference does not
    // print two whole part files.
    EXPECT_TRUE(read("frame.prt") == before);
}

TEST_F(Sheets, JointsTellThatTheyHaveLostAPlate) {
    assemble({box({0, 0, 0}, {200, 50, 10}), box({0, 20, 10}, {200, 25, 60})});
    const std::string scripts = "run " + in_tree("app/scripts/");
    ASSERT_EQ(seam(scripts + "joints.js lap.prt -o lap.prt").err, "");
    // The stored joint in lap.prt still refers to the plate whose file is removed here.
    std::filesystem::remove(dir / "S2.prt");
    // Suppressing and unsuppressing makes the update build the joint anew, so that it has to look
    // for its plate.
    write("again.js", R"(
        var joint = QVOpen.Features.FeatureCollection(QVOpen.find("")).GetContents()[0];
        joint.Suppress();
        joint.Unsuppress();
        QVOpen.Update.Run();
    )");
    EXPECT_HOLDS(seam("run again.js lap.prt").err, "3630200");
    EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt").err, "3630154");
}

TEST_F(Joints, KeepWhatAScriptsHandlerGaveThem) {
    // The T-joint is a fillet and returns early with a throat of 5. The butt joint gets an opening
    // of 2 and, on both sides, a bevel 8 deep at 30 degrees over a land of 2.
    write("handler.js", R"(var part = QVOpen.find("");)" + found + R"(
        var E = QVOpen.Weld.JointExitBuilder;
        QVOpen.Weld.CustomManager.AddWeldJointHandler(function (exit) {
            if (exit.GetWeldtype() === J.WeldTypes.Fillet)
                return exit.SetBothFilletLengths({ThroatThickness: 5, LegLength1: 0, LegLength2: 0});
            exit.SetRootopening(2);
            [E.BodySide.First, E.BodySide.Second].forEach(function (side) {
                exit.SetSide(side);
                exit.SetEdgePrepValues(E.Positions.Upper, 8, 30);
                exit.SetEdgePrepValues(E.Positions.Middle, 2, 0);
            });
            exit.Commit();
        });
        b.ShowJoints();
        b.Commit();
        b.Destroy();
    )");
    const Outcome o = seam("run handler.js frame.prt -o frame.prt");
    ASSERT_EQ(o.out + o.err, "");
    // This second run sets no handler, so a rebuild has to use what the joints have stored. A
    // throat of 5 has the section 5 * 5, twice over 200 mm: 10000. The butt has 2 * 10 for the
    // opening and 8 * 8 * tan 30 for the two bevels, and 56.95 * 200 gives 11390.08.
    EXPECT_EQ(run("frame.prt", R"(
        ["J_0", "J_1"].map(function (id) { return named(id); }).forEach(function (joint) {
            joint.Suppress();
            joint.Unsuppress();
            QVOpen.Update.Run();
            print(joint.GetUserAttribute("Estimated Volume").toFixed(2));
        });
    )"),
              "10000.00\n11390.08\n");
}

TEST_F(Joints, GetTheSampleRulesWhileTheHostChecksItself) {
    write("rules.js", R"(var part = QVOpen.find("");)" + found + R"(
        b.ShowJoints();
        b.Commit();
        b.GetCommittedObjects().forEach(function (joint) {
            print(joint.GetUserAttribute("JOINT DESIGNATION"), joint.GetUserAttribute("Estimated Volume").toFixed(2));
        });
    )");
    // The variable is set in the process of the test for the programs it starts. The first run
    // shows that it has no effect alone: without --check the joints get neither a designation nor
    // a volume.
    setenv("KYWELD_DIR", in_build("").c_str(), 1);
    EXPECT_EQ(seam("run rules.js frame.prt").out, "null 0.00\nnull 0.00\n");
    const Outcome o = seam("run rules.js frame.prt --check 1 -o out.prt");
    EXPECT_EQ(o.out + o.err, "T4.F.1 10000.00\nB2.V.1 11390.08\n");
    // Taken back so that later tests in this process do not inherit it. The checks above are
    // EXPECTs, which do not leave the function, so this line is reached even when they fail.
    unsetenv("KYWELD_DIR");
}

TEST_F(Joints, ScriptsMakePortsMarkingLinesAndPaint) {
    // Makes two joints on the same seam, the first split in halves and the second whole. The
    // duplicate check has to be off for the second, as the seam has its joint already. Painting
    // then hands the split on, so both print 100 100.
    EXPECT_EQ(run("frame.prt", found + R"(
        var X = {X: 1, Y: 0, Z: 0}, ship = QVOpen.Ship.ShipManager, bodies = part.GetBodies();
        ship.SetShipCoordinateSystem(part, X, {X: 0, Y: 1, Z: 0});
        print(QVOpen.Routing.RouteManager(part).CreatePort(X, X, 60.3, 0, []).GetDiameter());
        b.ShowJoints();
        b.GetJoint().Add(b.GetNewlyCreatedJoints().curves[0]);
        b.SetSplitoption(J.SplitTypes.EqualSegments);
        b.Split();
        b.Commit();
        var made = [b.GetCommittedObjects()[0]];
        b.Destroy();
        b = manager.CreateJointBuilder(null);
        b.GetShipcomponent().Set(bodies);
        b.SetDuplicatecheck(false);
        b.ShowJoints();
        b.Commit();
        made.push(b.GetCommittedObjects()[0]);
        b.Destroy();
        QVOpen.Features.Painter.Paint(made[0], made[1]);
        QVOpen.Update.Run();
        print(lengths(made[0]), lengths(made[1]));
        print(!!ship.CreateMarkingLine([bodies[1].GetFaces()[0]], [bodies[0].GetFaces()[0]]));
    )"),
              "60.3\n100 100 100 100\ntrue\n");
}

TEST_F(Joints, OfASelectionFollowNewPicksAndAnswerForThemselves) {
    // Moves a joint to an edge that the script picks: the preview is renewed after the new edge is
    // set, and the joint then starts at x 100. A second builder takes over the finished curve and
    // must know its weld type. The last one reads the middle at (100, 100, 10), half way along the
    // 200 mm, and gives back the edge preparation as it was set.
    EXPECT_EQ(run("frame.prt", found + R"(
        b.ShowJoints();
        var made = b.GetNewlyCreatedJoints(), tee = made.curves[0];
        print(b.GetJointChanged(tee), b.GetJointLimits(tee) !== null, b.FindPortsInParts([part]).length);
        b.GetJoint().Set([tee]);
        b.UpdateCollectors(tee);
        b.SetWeldtype(J.WeldTypes.Fillet);
        print(b.GetPrimaryThickness(null), b.GetSecondaryThickness(null), round(b.CreateLimitsPath(tee).GetLength()));
        var far = part.GetBodies()[1].GetEdges().filter(function (e) { // along the foot of the web, away from its mold face
            var s = e.GetStartPoint(), t = e.GetEndPoint();
            return round(s.X) === 100 && round(t.X) === 100 && round(s.Z) === 10 && round(t.Z) === 10;
        });
        b.GetMasteredge().ReplaceRules([QVOpen.ScRuleFactory.CreateEdgeRule(far)]);
        b.ShowJoints();
        b.SetJointChanged(tee, false);
        b.Commit();
        var feature = b.GetCommittedObjects()[0], curve = feature.GetCurves()[0];
        print(xyz(curve.GetStartPoint()), lengths(feature));
        b.Destroy();

        b = manager.CreateJointBuilder(null);
        b.CreateSingleJointFromFeature(curve, true);
        print(b.GetWeldtype() === J.WeldTypes.Fillet, round(b.GetSingleJoint(curve).GetCurve().GetLength()));
        b.Destroy();
        var exit = manager.CreateJointExitBuilderCurve(curve);
        var middle = exit.GetMidPointInformation(J.CoordinateSystem.Absolute).jointmidpointdata;
        print(xyz(middle.JointMidPoint), xyz(middle.SecondaryFaceNormal), exit.GetAngleBetween());
        exit.SetEdgePrepValues(QVOpen.Weld.JointExitBuilder.Positions.Upper, 4, 30);
        print(JSON.stringify(exit.GetEdgePrepValues(QVOpen.Weld.JointExitBuilder.Positions.Upper)));
        exit.Destroy();
    )"),
              "true true 0\n12 10 200\n100 0 10 200\ntrue 200\n100 100 10 0 0 1 90\n{\"thickness\":4,\"angle\":30}\n");
}
