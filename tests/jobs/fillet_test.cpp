// Two plates are welded by a script, changed by another one, and welded again by the journal of both.
#include "host/kernel/exchange.h"
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "program.h"
#include <algorithm>
#include <fmt/format.h>
#include <regex>

// A fillet of leg a and length l holds a * a / 2 * l of metal, which is where the expected volumes
// come from: 5 * 5 / 2 * 100 = 1250 mm3 here. A body is named O and a number, the first one in a
// part being O2, and F.6 and the like are its faces. seam runs one command line and returns its
// status and both of its outputs.
TEST_F(Program, WeldsTwoPlatesByAScriptAndAgainByItsJournal) {
    // It ends in a space, because the faces, the leg and the options are appended to it, here and
    // in the failing runs below.
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tee.prt ";
    seam("new " + tee + " tee.prt");
    Outcome o = seam(weld + "O2/F.6 O3/F.4 5 -o welded.prt --journal weld.js");
    EXPECT_EQ(o.status, 0) << o.err;
    EXPECT_EQ(o.out, "welded SPW1  1250 mm3  100 mm long\n");
    const std::string welded = seam("show welded.prt").out;
    EXPECT_NE(welded.find("1250 mm3"), std::string::npos) << welded;

    // Given an existing set, the builder edits that weld; the script for the default sizes passes
    // null to start a new one. The committed objects are read between Commit and Destroy, while
    // the builder still exists.
    write("change.js", R"(
        var part = QVOpen.find(""), set = QVOpen.find(args[0]);
        var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(set);
        b.SetContourtype(QVOpen.Weld.FilletBuilder.EnumContour.Flush);
        b.GetFirstleg().SetValue(6);
        b.GetStartdist().GetExpression().SetValue(10);
        b.SetTogglecreateskipwelds(true);
        b.SetEnummethod(QVOpen.Weld.FilletBuilder.EnumSkipWeldMethod.NumberLength);
        b.GetNumberofwelds().SetValue(2);
        b.GetSegmentlength().SetValue(20);
        b.Commit();
        print(b.GetCommittedObjects().length);
        b.Destroy();
    )");
    // The last "weld O" in the listing leads to the name of the set: skipping the five characters
    // of "weld " leaves the position at the O, and the name ends before the next space.
    const auto at = welded.rfind("weld O") + 5;
    const std::string set = welded.substr(at, welded.find(' ', at) - at);
    o = seam("run change.js welded.prt " + set + " -o changed.prt --journal change_again.js");
    EXPECT_EQ(o.out, "3\n") << o.err;
    // The two journals have an order: weld.js must make the weld in a fresh copy of the tee before
    // change_again.js can find it there and edit it.
    EXPECT_EQ(seam("run weld.js tee.prt -o again.prt").status, 0);
    o = seam("run change_again.js again.prt -o again_changed.prt");
    EXPECT_EQ(o.status, 0) << o.err;
    // Cuts off the first line of the listing, so that two parts with different file names can be
    // compared by the rest.
    const auto listing = [&](const std::string& part) {
        const std::string all = seam("show " + part).out;
        return all.substr(all.find('\n'));
    };
    EXPECT_EQ(listing("again_changed.prt"), listing("changed.prt"));
    // The leg is 6 mm now and the weld has two stretches of 20 mm, listed by themselves: 6 * 6 / 2
    // * 20 = 360 mm3.
    EXPECT_NE(listing("changed.prt").find("360 mm3"), std::string::npos) << listing("changed.prt");

    // The first element spells out std::pair, from which the type of the list is deduced; the bare
    // braces after it convert to that type. The cases are a leg of 90 mm, two faces without a
    // common edge, a leg of zero, and a face of one plate alone.
    for (const auto& [faces, says] : {std::pair{"O2/F.6 O3/F.4 90", "too narrow for the leg"},
                                      {"O2/F.6 O3/F.6 5", "do not meet"},
                                      {"O2/F.6 O3/F.4 0", "too small"},
                                      {"O2/F.6", "needs a face of each plate"}}) {
        o = seam(weld + faces + " -o failed.prt");
        EXPECT_EQ(o.status, 1) << faces;
        EXPECT_NE(o.err.find(says), std::string::npos) << o.err;
    }
    // Checked once after the loop: not one of the four failing runs may leave a part behind.
    EXPECT_FALSE(std::filesystem::exists(dir / "failed.prt"));
}

// A web with snipes and a mouse hole, and a square column, on one plate.
TEST_F(Program, WeldsEveryTeeJointOnceAndOneStretchOfIt) {
    // The kernel measures in metres, the script in millimetres. A block is placed by the middle of
    // its lower face, then come its axis, the direction of its first side and its three sizes. The
    // web stands on x = 15 to 215 mm. The hole takes 70 to 110 mm out of its foot, and the snipe
    // cuts it off at 195 mm, so stretches of 55 and 85 mm are left.
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0.15, 0.1, 0}, {0, 0, 1}, {1, 0, 0}, 0.3, 0.2, 0.01),
                      web = BV_BODY_create_solid_block({0.115, 0.05, 0.01}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.008, 0.1),
                      hole = BV_BODY_create_solid_cyl({0.09, 0, 0.01}, {0, 1, 0}, {1, 0, 0}, 0.02, 0.1),
                      snipe = BV_BODY_create_solid_block({0.195, 0.05, 0.01}, {1, 0, -1}, {0, 1, 0}, 0.1, 0.1, 0.1),
                      column = BV_BODY_create_solid_block({0.06, 0.13, 0.01}, {0, 0, 1}, {1, 0, 0}, 0.05, 0.05, 0.1);
    BV_BODY_boolean_2(web, hole, {BV_subtract});
    BV_BODY_boolean_2(web, snipe, {BV_subtract});
    BV_STEP_write(dir / "frame.step", {{{"Frame", {plate, web, column}, {}}}, {0}, 0.001});
    seam("new frame.step frame.prt");
    const std::string script = "run " + in_tree("app/scripts/fillet.js") + " ";
    // No faces are given, so the script looks for the joints itself. The web has two stretches on
    // both sides: 12.5 * 85 = 1062.5 and 12.5 * 55 = 687.5 mm3. The column has 12.5 * 200 = 2500
    // mm3 along its sides and a quarter of a cone at each corner, together pi * 5^3 / 3 = 130.9
    // mm3.
    Outcome o = seam(script + "frame.prt 5 -o all.prt --journal all.js");
    EXPECT_EQ(o.out, "welded SPW1  1062.5 mm3  85 mm long\nwelded SPW2  687.5 mm3  55 mm long\n"
                     "welded SPW3  1062.5 mm3  85 mm long\nwelded SPW4  687.5 mm3  55 mm long\n"
                     "welded SPW5  2630.9 mm3  200 mm long\n")
        << o.err;
    // The journal finds the stretches again where the frame lies elsewhere.
    for (const BV_ENTITY_t body : {plate, web, column})
        BV_BODY_transform(body, BV_TRANSF_create_translation({0.4137, -0.1, 0.02}));
    // The bodies were moved in place after the first file was written, so this second file holds
    // the same frame, shifted by amounts that are no round numbers.
    BV_STEP_write(dir / "moved.step", {{{"Frame", {plate, web, column}, {}}}, {0}, 0.001});
    seam("new moved.step moved.prt");
    seam("run all.js moved.prt -o moved.prt");
    const auto welds_of = [&](const std::string& part) {
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " " + part + " table").out;
        return table.substr(0, table.find("SPW1: note")); // which says where the other stretch lies
    };
    // The lengths and sizes must come out alike, although the journal was recorded where the frame
    // had other coordinates.
    EXPECT_EQ(welds_of("moved.prt"), welds_of("all.prt"));
    // A joint counts as welded whatever leg is asked for: 6.3 mm finds no more to do than the 5 mm
    // that are there. Without -o the part stays as it is.
    for (const std::string leg : {"5", "6.3"}) {
        o = seam(script + "all.prt " + leg);
        EXPECT_EQ(o.out, "no new welds: there are no T-joints, or all have theirs\n") << o.err;
    }

    // The faces alone would leave open which stretch is meant, so a point picks it: x = 30 lies in
    // the one from 15 to 70 mm, and x = 150 below in the one from 110 to 195 mm. y = 54 is the
    // side of the web, 50 + 8 / 2, and z = 10 the top of the plate.
    o = seam(script + "frame.prt O2/F.6 O3/F.4 5 30,54,10 -o left.prt");
    EXPECT_EQ(o.out, "welded SPW1  687.5 mm3  55 mm long\n") << o.err;
    o = seam(script + "left.prt O2/F.6 O3/F.4 5 150,54,10 -o both.prt");
    EXPECT_EQ(o.out, "welded SPW2  1062.5 mm3  85 mm long\n") << o.err;
    // The same stretch a second time is still made, but the output names the weld that already
    // fills the place.
    o = seam(script + "both.prt O2/F.6 O3/F.4 5 150,54,10 -o twice.prt");
    EXPECT_NE(o.out.find("1062.5 mm3 fill the same place as SPW2"), std::string::npos) << o.out << o.err;
}

// The web hangs 0.43 mm above the plate. The joint must be found all the same, and the gap does
// not enter the volume: 4 * 4 / 2 * 137 = 1096 mm3.
TEST_F(Program, WeldsPlatesThatDoNotQuiteTouch) {
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.2, 0.01),
                      web = BV_BODY_create_solid_block({0, 0, 0.01043}, {0, 0, 1}, {1, 0, 0}, 0.137, 0.008, 0.1);
    BV_STEP_write(dir / "tee.step", {{{"Tee", {plate, web}, {}}}, {0}, 0.001});
    seam("new tee.step tee.prt");
    EXPECT_EQ(seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 4 -o welded.prt").out,
              "welded SPW1  1096 mm3  137 mm long\nwelded SPW2  1096 mm3  137 mm long\n");
}

// A rib in a profile with a filled root, as rolled ones have: the rib is sniped there, and stands on two faces that do
// not meet.
TEST_F(Program, WeldsARibToEachFaceOfAProfile) {
    // Both points lie on slanting planes: y + z = 33 mm bounds the filling of the root, and y + z
    // = 45 mm the snipe of the rib. At the inner faces, where y or z is 10 mm, the rib therefore
    // begins at 35 mm and stays clear of the filling, which ends at 23 mm.
    const Point3 middle{0.075, 0.0165, 0.0165}, of_snipe{0.07, 0.0225, 0.0225};
    const Vector3 into_root{0, -1, -1}, x{1, 0, 0}, z{0, 0, 1};
    const BV_ENTITY_t profile = BV_BODY_create_solid_block({0.075, 0.05, 0}, z, x, 0.15, 0.1, 0.11),
                      hollow = BV_BODY_create_solid_block({0.075, 0.06, 0.01}, z, x, 0.2, 0.1, 0.2),
                      root = BV_BODY_create_solid_block(middle, into_root, x, 0.3, 0.3, 0.05),
                      rib = BV_BODY_create_solid_block({0.07, 0.05, 0.01}, z, x, 0.008, 0.08, 0.07),
                      snipe = BV_BODY_create_solid_block(of_snipe, into_root, x, 0.3, 0.3, 0.05);
    // The order matters: the root is first taken out of the hollow, so that the hollow then leaves
    // that wedge of material standing in the profile.
    BV_BODY_boolean_2(hollow, root, {BV_subtract});
    BV_BODY_boolean_2(profile, hollow, {BV_subtract});
    BV_BODY_boolean_2(rib, snipe, {BV_subtract});
    BV_STEP_write(dir / "rib.step", {{{"Rib", {profile, rib}, {}}}, {0}, 0.001});
    seam("new rib.step rib.prt");
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " rib.prt 5 -o welded.prt");
    // From 35 mm the rib reaches up to 80 mm on one face and out to 90 mm on the other, which
    // gives 45 and 55 mm, with a weld on either side of the rib: 12.5 * 45 = 562.5 and 12.5 * 55 =
    // 687.5 mm3.
    EXPECT_EQ(o.out, "welded SPW1  562.5 mm3  45 mm long\nwelded SPW2  562.5 mm3  45 mm long\n"
                     "welded SPW3  687.5 mm3  55 mm long\nwelded SPW4  687.5 mm3  55 mm long\n")
        << o.err;
}

// A rail as wide as its post reaches two edges of it; of the plates on top, two lie edge to edge, and a third overlaps
// them.
TEST_F(Program, WeldsRailsToPostsOfTheirWidthAndNamesWhatIsLeft) {
    const auto box = [](Point3 middle, double dx, double dy, double dz) {
        return BV_BODY_create_solid_block(middle, {0, 0, 1}, {1, 0, 0}, dx, dy, dz);
    };
    // The rail begins at x = 21.5 mm, the side of the post, and is 43 mm wide like it, so two of
    // its sides are flush with the post. The plates on top meet at x = 50 mm, and the third one
    // covers x = -80 to -20 mm, which reaches 30 mm beyond the first.
    BV_STEP_write(dir / "gate.step", {{{"Gate",
                                        {box({0, 0, 0}, 0.043, 0.043, 0.211), box({0.1, 0, 0.08}, 0.157, 0.043, 0.043),
                                         box({0, 0, 0.211}, 0.1, 0.1, 0.006), box({0.1, 0, 0.211}, 0.1, 0.1, 0.006),
                                         box({-0.05, 0, 0.217}, 0.06, 0.06, 0.006)},
                                        {}}},
                                      {0},
                                      0.001});
    seam("new gate.step gate.prt");
    // The part is read and written under one name, so a later run starts from the welds that the
    // earlier one left.
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " gate.prt ", out = " -o gate.prt";
    // The rail gets a weld above and one below, 12.5 * 43 = 537.5 mm3. The post meets the plate
    // above it on all four sides: 12.5 * 172 + 130.9 = 2280.9 mm3 with the corners.
    const Outcome o = seam(weld + "5" + out);
    EXPECT_TRUE(o.out.starts_with("welded SPW1  537.5 mm3  43 mm long\nwelded SPW2  537.5 mm3  43 mm long\n"
                                  "welded SPW3  2280.9 mm3  172 mm long\n"
                                  "laps, edges and flush sides are not welded; these commands do it:\n"))
        << o.out;
    EXPECT_EQ(o.err.find("note"), std::string::npos) << o.err; // each weld has its own side, and nobody picked a place
    // The expected texts are without the name of the part and the -o option. The third plate has
    // three sides that lie on the plate below, joined by plus signs into one argument; the edge
    // where it juts out is welded from the other plate's side. The grooves are as deep as the
    // plates, 6 mm, or as the leg, 5 mm, at the flush sides of the rail.
    EXPECT_EQ(follow_commands(o.out),
              (std::vector<std::string>{"fillet.js O6/F.2+O6/F.3+O6/F.4 O4/F.6 5", "fillet.js O4/F.1 O6/F.5 5",
                                        "groove.js O5/F.5 O4/F.5 v 6 60", "groove.js O3/F.4 O2/F.4 v 5 60",
                                        "groove.js O3/F.3 O2/F.3 v 5 60"}));
    EXPECT_EQ(seam(weld + "5" + out).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// 400 mm long, with rounded edges.
static BV_ENTITY_t bar(const Point3& end, const Vector3& along, const Vector3& side, double width, double radius) {
    // along and side must be perpendicular unit vectors, or up is no unit vector and the roundings
    // miss the corners. end is the middle of the face where the bar starts.
    const Vector3 up = cross(along, side);
    // The width of a side between its two roundings, which is positive only while the radius is
    // below half of the width: 60.3 - 2 * 7.1 = 46.1 mm for the first bar of the next test.
    const double flat = width - 2 * radius;
    const BV_ENTITY_t body = BV_BODY_create_solid_block(end, along, side, flat, width, 0.4);
    // Two crossed blocks, one narrow in each direction, leave the four corners empty. A cylinder
    // on each corner of the inner square fills them, and uniting all of them gives one body with
    // rounded edges.
    BV_list pieces{BV_BODY_create_solid_block(end, along, side, width, flat, 0.4)};
    for (const double u : {-flat / 2, flat / 2})
        for (const double v : {-flat / 2, flat / 2})
            pieces.push_back(BV_BODY_create_solid_cyl(end + side * u + up * v, along, side, radius, 0.4));
    BV_BODY_boolean_2(body, pieces, {BV_unite});
    return body;
}

// One lies across the other, and touches it beside the roundings of both: only a flared groove has room there.
TEST_F(Program, NamesTheCommandsThatWeldRoundedTubesLyingOnEachOther) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0};
    // The middles are 55.5 mm apart, which is half of both widths together, 30.15 + 25.35, so the
    // tubes touch without overlapping.
    BV_STEP_write(
        dir / "cross.step",
        {{{"Cross", {bar({-0.2, 0, 0}, x, y, 0.0603, 0.0071), bar({0, -0.2, 0.0555}, y, x, 0.0507, 0.0063)}, {}}},
         {0},
         0.001});
    seam("new cross.step cross.prt");
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " cross.prt 4.3 -o cross.prt";
    const std::vector<std::string> followed = follow_commands(seam(weld).out);
    // One command for each of the four sides of the patch where the tubes touch.
    EXPECT_EQ(followed.size(), 4U);
    for (const std::string& command : followed) EXPECT_TRUE(command.ends_with(" flared-bevel 4.3 0")) << command;
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// Sorting makes the result independent of the order in which the welds are found, so the tests can
// compare it by index with an ascending list. Lines without a volume and a length are skipped, and
// so are the lengths of suggestions.
static std::vector<double> lengths_in(const std::string& out) { // of the welds, the shortest first
    std::vector<double> lengths;
    const std::regex welded("mm3  ([0-9.]+) mm long");
    for (std::sregex_iterator i(out.begin(), out.end(), welded), end; i != end; ++i)
        lengths.push_back(std::stod((*i)[1]));
    std::ranges::sort(lengths);
    return lengths;
}

// Square tubes of 43 x 3.1: a post, and two braces beside it that are cut where they meet it. Their feet are open
// towards the post, and 36.4481 long. No weld lies in the hollow of a brace, but for those of the post.
TEST_F(Program, WeldsAKnotOfTubesFromOutside) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const auto tube = [&](const Point3& end, const Vector3& along, double cut_by) {
        const BV_ENTITY_t body = BV_BODY_create_solid_block(end, along, y, 0.043, 0.043, 0.4);
        // The bore is 43 - 2 * 3.1 = 36.8 mm wide and begins 100 mm before the tube, so that it is
        // open at both ends. The second block takes away whatever lies below the top of the plate
        // at z = 0.
        BV_list cut{BV_BODY_create_solid_block(end - along * 0.1, along, y, 0.0368, 0.0368, 0.6),
                    BV_BODY_create_solid_block({0, 0, -0.5}, z, x, 1, 1, 0.5)};
        // The outline of the post is cut out as a solid square, not as a tube. So nothing of a
        // brace is left inside the post, and its foot is open on that side. The post itself passes
        // 0 and keeps its shape.
        if (cut_by > 0) cut.push_back(BV_BODY_create_solid_block({0, 0, -0.1}, z, x, cut_by, cut_by, 0.6));
        BV_BODY_boolean_2(body, cut, {BV_subtract});
        return body;
    };
    BV_list members{BV_BODY_create_solid_block({0, 0, -0.01}, z, x, 0.4, 0.2, 0.01), tube({}, z, 0)};
    for (const double side : {1., -1.}) {
        // The braces lean 50 degrees to either side, and their axes cross the plate 24.5 mm from
        // the middle. They start 100 mm further back, below the plate, and the cut at z = 0 gives
        // them their slanting feet.
        const Vector3 along{side * std::sin(50 * degrees), 0, std::cos(50 * degrees)};
        members.push_back(tube(Point3{side * 0.0245, 0, 0} - along * 0.1, along, 0.043));
    }
    BV_STEP_write(dir / "knot.step", {{{"Knot", members, {}}}, {0}, 0.001});
    seam("new knot.step knot.prt");
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " knot.prt 3.7 -o knot.prt").out;
    // A foot reaches 21.5 / cos 50 = 33.448 mm beyond its axis, to x = 57.948 mm, which is 36.448
    // mm from the side of the post at 21.5 mm. Two such sides and the 43 mm across make one weld.
    // The 36.8 mm are the sides of the post that stand in the bores. The list must be ascending,
    // like the result of lengths_in.
    const std::vector<double> lengths = lengths_in(out),
                              expected{36.8, 36.8, 43, 43, 43, 43, 2 * 36.4481 + 43, 2 * 36.4481 + 43};
    // An assertion, as the loop below reads both lists at the same index and must not start when
    // the counts differ.
    ASSERT_EQ(lengths.size(), expected.size()) << out;
    for (std::size_t i = 0; i < expected.size(); ++i) { EXPECT_NEAR(lengths[i], expected[i], 0.01) << out; }
}

// The brace leans along the rail, and reaches beyond the flat of that: welds across the rail have room, up to the
// roundings, and those beside it only where the gap above the roundings is narrow. Where the brace leans away, its
// rounding leaves less room for a long leg.
TEST_F(Program, WeldsALeaningBraceOnBothSidesAcrossItsRail) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    // Sizes are in millimetres and the lean in degrees. length is the longer weld to within 1 um,
    // least a lower bound for the shorter one, and beside the number of fillets that the output
    // names for the sides along the rail. The bindings of the loop take the members by position,
    // so both must keep the same order.
    const struct {
        double rail, its_radius, brace, radius, lean, leg, length, least;
        int beside;
    } cases[] = {{43, 4, 37, 5, 47, 4.3, 37.4389, 30, 0},
                 {70, 10, 60, 10, 45, 3, 50.909, 50.9, 0},
                 {50, 6, 40, 6, 45, 3, 41.2536, 41.2, 2}};
    for (const auto& [rail, its_radius, brace, radius, lean, leg, length, least, beside] : cases) {
        const Vector3 along{std::sin(lean * degrees), 0, std::cos(lean * degrees)};
        // The brace begins 100 mm before the point where its axis meets the rail, so that its
        // slanted end lies wholly below z = 0 and the cut there leaves a full foot.
        const Point3 end = Point3{} - along * 0.1;
        const BV_ENTITY_t standing = bar(end, along, y, brace * 1e-3, radius * 1e-3);
        // Hollows the brace to walls of 7.3 / 2 = 3.65 mm, and cuts it off at z = 0. That is the
        // top of the rail, whose middle lies at -rail / 2e3, half its width in metres.
        BV_BODY_boolean_2(standing,
                          {bar(end, along, y, brace * 1e-3 - 0.0073, 0.0011),
                           BV_BODY_create_solid_block({0, 0, -0.5}, z, x, 1, 1, 0.5)},
                          {BV_subtract});
        BV_STEP_write(dir / "brace.step",
                      {{{"Brace", {bar({-0.2, 0, -rail / 2e3}, x, y, rail * 1e-3, its_radius * 1e-3), standing}, {}}},
                       {0},
                       0.001});
        // The case before left a part of this name. It goes first, so that no weld of that one can
        // be counted here.
        std::filesystem::remove(dir / "brace.prt");
        seam("new brace.step brace.prt");
        const std::string out =
            seam(fmt::format("run {} brace.prt {} -o brace.prt", in_tree("app/scripts/fillet.js"), leg)).out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 2U) << out;
        EXPECT_GT(lengths[0], least) << out;
        EXPECT_NEAR(lengths[1], length, 1e-3) << out;
        int fillets = 0;
        // Stepping on by one character from each hit finds the next command and ends at npos.
        for (auto at = out.find("fillet.js"); at != out.npos; at = out.find("fillet.js", at + 1)) ++fillets;
        EXPECT_EQ(fillets, beside) << out;
    }
}

// The toes of its weld would lie so far round the roundings of the rail that the face of the weld cuts through them.
TEST_F(Program, NamesTheLegThatFitsRoundAPostOnANarrowRail) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    // The foot of the post lies wholly on the flat of the rail: that is 43 / 2 - 4 = 17.5 mm wide
    // on either side, and the radius of the post is 17.3 mm. So it is the toes of the weld, and
    // not its root, that come upon the roundings.
    BV_STEP_write(
        dir / "post.step",
        {{{"Post",
           {bar({-0.2, 0, -0.0215}, x, y, 0.043, 0.004), BV_BODY_create_solid_cyl({0.0137, 0, 0}, z, x, 0.0173, 0.2)},
           {}}},
         {0},
         0.001});
    seam("new post.step post.prt");
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 5 -o post.prt",
                      out = seam(weld).out;
    const std::vector<std::string> followed = follow_commands(out);
    ASSERT_EQ(followed.size(), 1U) << out;
    // A leg of 5 mm was asked for, and the output offers the same weld with 4.5 mm.
    EXPECT_TRUE(followed[0].ends_with(" 4.5")) << out;
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// Two flats are butted on a plate, and a third one laps over them. Each has welds round its three free sides, with
// round corners between them, that end straight where the flats meet: 3.3 mm of leg give 5.445 mm2, and 9.40798 mm3 to
// a corner.
TEST_F(Program, WeldsButtedFlatsRoundTheirFreeSides) {
    const auto box = [](Point3 middle, double dx, double dy, double dz) {
        return BV_BODY_create_solid_block(middle, {0, 0, 1}, {1, 0, 0}, dx, dy, dz);
    };
    // The flats meet at x = 0, with their free sides 60 and 63 mm long and 51 mm across. The upper
    // one spans that seam, from -19.8 to 20.4 mm.
    BV_STEP_write(dir / "flats.step",
                  {{{"Flats",
                     {box({0, 0, -0.01}, 0.2, 0.1, 0.01), box({-0.03, 0, 0}, 0.06, 0.051, 0.007),
                      box({0.0315, 0, 0}, 0.063, 0.051, 0.007), box({0.0003, 0, 0.007}, 0.0402, 0.0313, 0.0057)},
                     {}}},
                   {0},
                   0.001});
    seam("new flats.step flats.prt");
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " flats.prt 3.3 -o flats.prt").out;
    // 2 * 60 + 51 = 171 mm and 2 * 63 + 51 = 177 mm. With two corners each, the volumes are 5.445
    // * 171 + 2 * 9.40798 = 949.911 and 5.445 * 177 + 2 * 9.40798 = 982.581 mm3. The corners add
    // to the volume but not to the length.
    EXPECT_NE(out.find("  949.911 mm3  171 mm long\n"), out.npos) << out;
    EXPECT_NE(out.find("  982.581 mm3  177 mm long\n"), out.npos) << out;
    EXPECT_EQ(out.find("no room"), out.npos) << out;
}

// The rail is flat on 44 mm of its width, and the tube reaches 2.15 mm beyond that on either side: there it hangs above
// the roundings, along 41 of its 151.7 mm.
TEST_F(Program, SaysHowMuchOfATubeStaysBareOverRoundings) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    BV_STEP_write(
        dir / "tube.step",
        {{{"Tube",
           {bar({-0.2, 0, -0.03}, x, y, 0.06, 0.008), BV_BODY_create_solid_cyl({0.0137, 0, 0}, z, x, 0.02415, 0.2)},
           {}}},
         {0},
         0.001});
    seam("new tube.step tube.prt");
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tube.prt 3 -o tube.prt";
    // The elements of a braced list are evaluated from left to right, so the second output comes
    // from the part that already has its welds. The bare stretch must be reported then as well.
    for (const std::string& out : {seam(weld).out, seam(weld).out}) {
        std::smatch bare;
        ASSERT_TRUE(std::regex_search(out, bare, std::regex("no room for a fillet: .*, for some ([0-9]+) mm"))) << out;
        // The tube leaves the flat where the cosine of the angle is 22 / 24.15, at 0.4253 rad.
        // Four such arcs of a radius of 24.15 mm make 41.08 mm. The 5 mm of tolerance allow for a
        // length that the output gives as a rough one.
        EXPECT_NEAR(std::stod(bare[1]), 41, 5) << out;
    }
}

// In a gap that is hardly wider than a leg, both plates have their welds. A bar that is flush with the border of the
// plate has one round its three free sides, which ends at the rib on the first of them. A rounded tube that lies on the
// plate has grooves beside it.
TEST_F(Program, WeldsPlatesCloseToEachOtherAndBarsWithARibAtABorder) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const auto box = [&](Point3 middle, double dx, double dy, double dz) {
        return BV_BODY_create_solid_block(middle, z, x, dx, dy, dz);
    };
    // The first pair is 12.7 - 8 = 4.7 mm apart, for a leg of 4.2 mm. In the second case the bar
    // ends at y = -100 mm with the plate, and the rib takes 6.3 mm from the middle of a side of
    // 40.3: 17 mm remain before it, and 17 + 2 * 40.3 = 97.6 mm behind it. The rib adds two welds
    // of 35.2 mm on the plate and two of 51.1 mm on the bar. The rounded tube of the last case
    // gets no fillet at all.
    const struct {
        BV_list on_plate;
        std::vector<double> lengths;
        std::size_t commands;
    } cases[] = {
        {{box({0, 0, 0}, 0.137, 0.008, 0.07), box({0, 0.0127, 0}, 0.113, 0.008, 0.06)}, {113, 113, 137, 137}, 0},
        {{box({0, -0.07985, 0}, 0.0403, 0.0403, 0.2), box({0.03775, -0.07985, 0}, 0.0352, 0.0063, 0.0511)},
         {17, 35.2, 35.2, 51.1, 51.1, 97.6},
         1},
        {{bar({-0.2, 0, 0.02305}, x, {0, 1, 0}, 0.0461, 0.0057)}, {}, 2}};
    for (const auto& [on_plate, expected, commands] : cases) {
        // The base plate comes first, so that it is the first body in each of the cases.
        BV_list plates{box({0, 0, -0.01}, 0.5, 0.2, 0.01)};
        plates.insert(plates.end(), on_plate.begin(), on_plate.end());
        BV_STEP_write(dir / "frame.step", {{{"Frame", plates, {}}}, {0}, 0.001});
        std::filesystem::remove(dir / "frame.prt");
        seam("new frame.step frame.prt");
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " frame.prt 4.2 -o frame.prt",
                          out = seam(weld).out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), expected.size()) << out;
        for (std::size_t i = 0; i < expected.size(); ++i) { EXPECT_NEAR(lengths[i], expected[i], 1e-3) << out; }
        EXPECT_EQ(follow_commands(out).size(), commands) << out;
        // The part holds the welds of the first run by now, so this run must not find the same
        // joints once more.
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// It touches the plate along a line, which is no joint, and so does one that lies beside it.
TEST_F(Program, NamesTheGroovesThatWeldRoundBarsLyingOnAPlate) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    // This lambda hides the function of the same name above: these bars are round. Their axes lie
    // one radius, 11.7 mm, above the plate, and the two are 23.4 mm apart, so they touch each
    // other as well.
    const auto bar = [&](double at_y) { return BV_BODY_create_solid_cyl({-0.1, at_y, 0.0117}, x, z, 0.0117, 0.2); };
    BV_STEP_write(
        dir / "bars.step",
        {{{"Bars", {BV_BODY_create_solid_block({0, 0, -0.01}, z, x, 0.3, 0.2, 0.01), bar(0), bar(0.0234)}, {}}},
         {0},
         0.001});
    seam("new bars.step bars.prt");
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " bars.prt 4.3 -o bars.prt";
    EXPECT_EQ(follow_commands(seam(weld).out).size(), 3U);
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// The upper flange of the channel is flush with the tube, and joined to it by a groove beside the rounding.
TEST_F(Program, NamesTheGrooveOfAFlushFlangeOnce) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    // The rail is made of two crossed blocks and a single rounding, at the edge towards the
    // channel. The channel starts at y = 30 mm, the side of the rail, and its top lies at z = 0
    // like that of the rail. The hollow, from -43 to -7 mm, leaves it flanges of 7 mm.
    const BV_ENTITY_t rail = BV_BODY_create_solid_block({0, 0, -0.06}, z, x, 0.4, 0.042, 0.06),
                      sides = BV_BODY_create_solid_block({0, 0, -0.06}, z, x, 0.4, 0.06, 0.051),
                      rounding = BV_BODY_create_solid_cyl({-0.2, 0.021, -0.009}, x, z, 0.009, 0.4),
                      channel = BV_BODY_create_solid_block({0.0437, 0.13, -0.05}, z, x, 0.05, 0.2, 0.05),
                      hollow = BV_BODY_create_solid_block({0.0497, 0.13, -0.043}, z, x, 0.05, 0.3, 0.036);
    for (const BV_ENTITY_t part : {sides, rounding}) BV_BODY_boolean_2(rail, part, {BV_unite});
    BV_BODY_boolean_2(channel, hollow, {BV_subtract});
    BV_STEP_write(dir / "flush.step", {{{"Flush", {rail, channel}, {}}}, {0}, 0.001});
    seam("new flush.step flush.prt");
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " flush.prt 4 -o flush.prt");
    const std::vector<std::string> followed = follow_commands(o.out);
    ASSERT_EQ(followed.size(), 1U) << o.out;
    // The depth is the 7 mm of the flange and not the leg of 4 mm that was asked for.
    EXPECT_TRUE(followed[0].ends_with(" flared-bevel 7 0")) << o.out;
}

// A rail of 60 mm is flat on 42 mm of its width: the toes of welds round a post of 40 lie on its roundings.
TEST_F(Program, WeldsAPostAllRoundOnTheRoundingsOfItsRail) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    // The flat ends 21 mm from the middle and the post at 20 mm. A leg of 4.1 mm puts the toe near
    // 24 mm, beyond the flat but still above the rounding, which goes on to 30 mm.
    const BV_ENTITY_t rail = BV_BODY_create_solid_block({0, 0, -0.06}, z, x, 0.4, 0.042, 0.06),
                      sides = BV_BODY_create_solid_block({0, 0, -0.06}, z, x, 0.4, 0.06, 0.051),
                      rounding = BV_BODY_create_solid_cyl({-0.2, 0.021, -0.009}, x, z, 0.009, 0.4),
                      other = BV_BODY_create_solid_cyl({-0.2, -0.021, -0.009}, x, z, 0.009, 0.4),
                      post = BV_BODY_create_solid_block({0.0137, 0, 0}, z, x, 0.04, 0.04, 0.2);
    for (const BV_ENTITY_t part : {sides, rounding, other}) BV_BODY_boolean_2(rail, part, {BV_unite});
    BV_STEP_write(dir / "rail.step", {{{"Rail", {rail, post}, {}}}, {0}, 0.001});
    seam("new rail.step rail.prt");
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 4.1 -o rail.prt");
    // One weld for all four sides, 4 * 40 mm. It would be shorter, or come in pieces, if the toes
    // had to stay on the flat.
    EXPECT_NE(o.out.find("  160 mm long\n"), o.out.npos) << o.out;
    EXPECT_EQ(o.out.find("no room"), o.out.npos) << o.out;
}

// The column is flat on 64.1 mm of its width, and a brace of 60.3 stands on it at 50 degrees: the toes of its weld lie
// on the roundings. The root is an ellipse with half axes of 30.15 and 39.358 mm.
TEST_F(Program, WeldsARoundBraceAllRoundOnTheRoundingsOfItsColumn) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    // 64.1 + 2 * 8 = 80.1 mm, so the cylinders of 8 mm radius round the corners exactly. The
    // direction of the brace is 50 degrees from the axis of the column, given in radians as
    // 0.872665.
    const BV_ENTITY_t column = BV_BODY_create_solid_block({0, 0, 0}, z, x, 0.0801, 0.0641, 0.4),
                      sides = BV_BODY_create_solid_block({0, 0, 0}, z, x, 0.0641, 0.0801, 0.4),
                      brace = BV_BODY_create_solid_cyl({0, 0, 0.15}, {std::sin(0.872665), 0, std::cos(0.872665)},
                                                       {0, 1, 0}, 0.03015, 0.3);
    BV_list parts{sides};
    for (const double at_x : {-0.03205, 0.03205})
        for (const double at_y : {-0.03205, 0.03205})
            parts.push_back(BV_BODY_create_solid_cyl({at_x, at_y, 0}, z, x, 0.008, 0.4));
    BV_BODY_boolean_2(column, parts, {BV_unite});
    // A copy is the tool here, because the column itself is still needed for the file. The brace
    // starts on the axis of the column, and this cut gives it a foot that fits the face.
    BV_BODY_boolean_2(brace, {BV_BODY_copy_with_map(column).first}, {BV_subtract});
    BV_STEP_write(dir / "brace.step", {{{"Brace", {column, brace}, {}}}, {0}, 0.001});
    seam("new brace.step brace.prt");
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " brace.prt 3.9 -o brace.prt").out;
    // Seen on the flat face, the circle of 30.15 mm is stretched to 30.15 / sin 50 = 39.358 mm,
    // and the way round this ellipse is 219.325 mm. A single line means that the output has no
    // remark about the roundings.
    EXPECT_TRUE(out.ends_with("  219.325 mm long\n")) << out;
    EXPECT_EQ(std::ranges::count(out, '\n'), 1) << out;
}

// On either side of the web, a stiffener of 6.3 mm leaves a longer and a shorter stretch of its 137.3 mm. The welds end
// there also when the web is 21 mm longer and the first stiffener 9.1 mm thick, or gone.
TEST_F(Program, WeldsAWebBesideItsStiffeners) {
    const auto box = [](Point3 middle, double dx, double dy, double dz) {
        return BV_BODY_create_solid_block(middle, {0, 0, 1}, {1, 0, 0}, dx, dy, dz);
    };
    // The web grows at one end: its middle moves by half of what is added, so that the end at x =
    // -68.65 mm stays in place and the stiffeners keep their distances from it.
    const auto write_plates = [&](double longer, double thickness) {
        const BV_list plates{
            box({0, 0, -0.01}, 0.2, 0.15, 0.01), box({longer / 2, 0, 0}, 0.1373 + longer, 0.0087, 0.06),
            box({0.0214, 0.02435, 0}, thickness, 0.04, 0.0352), box({-0.0302, -0.02435, 0}, 0.0063, 0.04, 0.0352)};
        BV_STEP_write(dir / "web.step", {{{"Web", plates, {}}}, {0}, 0.001});
    };
    const auto expect = [](const std::string& out, std::initializer_list<const char*> welds) {
        for (const char* weld : welds) EXPECT_NE(out.find(weld), std::string::npos) << weld << out;
    };
    write_plates(0, 0.0063);
    seam("new web.step web.prt");
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " web.prt 4 -o web.prt", out = seam(weld).out;
    // With legs of 4 mm there are 8 mm3 to a millimetre. The stiffener at x = 21.4 leaves 68.65 +
    // 21.4 - 3.15 = 86.9 and 68.65 - 21.4 - 3.15 = 44.1 mm on its side of the web. The one at
    // -30.2 leaves 35.3 and 95.7 mm on the other side.
    expect(out, {"  695.2 mm3  86.9 mm long\n", "  352.8 mm3  44.1 mm long\n", "  282.4 mm3  35.3 mm long\n",
                 "  765.6 mm3  95.7 mm long\n"});
    EXPECT_EQ(std::ranges::count(out, '\n'), 12) << out; // with two welds of each stiffener on plate and web
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");

    // The new file takes the place of the old bodies in the part that is welded already. So the
    // welds have to follow the plates, and are not made anew.
    write_plates(0.021, 0.0091);
    EXPECT_EQ(seam("run " + in_tree("app/scripts/replace.js") + " web.prt part web.step -o web.prt").err, "");
    // The web now ends at 89.65 mm, and the first stiffener is 4.55 mm thick to either side: 85.5
    // * 8 = 684 and 63.7 * 8 = 509.6 mm3. On the other side 35.3 mm stay as they were, for 282.4,
    // and 116.7 mm give 933.6 mm3. The last check repeats this after the stiffener is deleted: the
    // welds must not grow into the gap.
    const auto expect_all = [&] {
        expect(seam("show web.prt").out, {"  684 mm3  ", "  509.6 mm3  ", "  282.4 mm3  ", "  933.6 mm3  "});
    };
    expect_all();
    write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('').GetBodies()[2]]);");
    EXPECT_EQ(seam("run delete.js web.prt -o web.prt").status, 0);
    expect_all();
}

// The way round the post is 4 * 90.7 mm, at its foot and below its head. One gusset leaves 353.6 of it, in one weld;
// two leave a stretch on either side. The journal makes the same welds where the post stands elsewhere, leans and is
// longer.
TEST_F(Program, WeldsAPostBesideItsGussets) {
    // A place for the whole post: plates are given in its own coordinates, and box carries them
    // over. x and y must be perpendicular unit vectors, as their cross product serves as the third
    // axis.
    struct Frame {
        Point3 origin;
        Vector3 x, y;
        double height;
    };
    const Frame upright{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.3},
        leaning{{0.4137, 0.2, 0.1}, {0, 0.6, 0.8}, {1, 0, 0}, 0.3631};
    const auto write_post = [&](const Frame& f, const char* name, bool two) {
        const Vector3 z = cross(f.x, f.y);
        const auto box = [&](Point3 middle, double dx, double dy, double dz) {
            return BV_BODY_create_solid_block(f.origin + f.x * middle.x + f.y * middle.y + z * middle.z, z, f.x, dx, dy,
                                              dz);
        };
        const double h = f.height;
        // The gusset begins at 85.35 - 40 = 45.35 mm, which is half of the post's 90.7, so it
        // touches the side. There is one at the foot and one below the head, and the latter moves
        // with the height.
        BV_list plates{box({0, 0, -0.01}, 0.4, 0.3, 0.01), box({0, 0, 0}, 0.0907, 0.0907, h),
                       box({0, 0, h}, 0.4, 0.3, 0.01), box({0.08535, 0.0071, 0}, 0.08, 0.0092, 0.1),
                       box({0.08535, 0.0071, h - 0.1}, 0.08, 0.0092, 0.1)};
        if (two)
            for (const double foot : {0., h - 0.1}) plates.push_back(box({0.0113, -0.08535, foot}, 0.0073, 0.08, 0.1));
        BV_STEP_write(dir / "post.step", {{{"Post", plates, {}}}, {0}, 0.001});
        std::filesystem::remove(dir / name);
        seam(std::string("new post.step ") + name);
    };
    for (const bool two : {false, true}) {
        // Both parts have the same plates in the same order, and differ in place, direction and
        // height. The journal is recorded on the first and run on the second, which has no welds
        // yet.
        write_post(upright, "post.prt", two);
        write_post(leaning, "leaning.prt", two);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 4.7 -o post.prt";
        const std::string out = seam(weld + " --journal post.js").out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
        EXPECT_EQ(out.find("runs through"), out.npos) << out;
        EXPECT_EQ(seam("run post.js leaning.prt -o leaning.prt").status, 0);
        const std::string table = "run " + in_tree("app/scripts/information.js") + " ";
        const std::string there = seam(table + "leaning.prt table").out;
        // The tables must agree to the letter, although one post is 300 mm high and the other
        // 363.1 mm.
        EXPECT_EQ(there, seam(table + "post.prt table").out);
        // One gusset: 4 * 90.7 - 9.2 = 353.6 mm. With two, the short way round the corner is 47.85
        // + 30.4 = 78.25 mm, and the other 362.8 - 9.2 - 7.3 - 78.25 = 268.05 mm. Each length has
        // to be there twice, for the foot and the head.
        for (const char* length : two ? std::vector{" 78.25 mm ", " 268.05 mm "} : std::vector{" 353.6 mm "}) {
            const auto first = there.find(length);
            EXPECT_NE(first, there.npos) << length << there;
            EXPECT_NE(there.find(length, first + 1), there.npos) << length << there;
        }
    }
}

// Ribs stand at a round post, beside its middle. Its fillets end at them, wherever on the way round the post begins.
TEST_F(Program, WeldsARoundPostBesideItsRibs) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    // start is the direction from which the kernel measures the way round the cylinder. Turning it
    // changes nothing in the shape, so the lengths must stay the same.
    const auto weld = [&](const Vector3& start, bool two, std::initializer_list<const char*> lengths,
                          bool as_components = false) {
        const BV_ENTITY_t post = BV_BODY_create_solid_cyl({0, 0, 0}, z, start, 0.0443, 0.2),
                          rib = BV_BODY_create_solid_block({0.05, 0.00175, 0}, z, x, 0.1, 0.0073, 0.08),
                          other = BV_BODY_create_solid_block({-0.0071, 0.05, 0}, z, x, 0.0073, 0.1, 0.08);
        BV_list plates{BV_BODY_create_solid_block({0, 0, -0.01}, z, x, 0.3, 0.3, 0.01), post, rib};
        if (two) plates.push_back(other);
        // Both ribs begin inside the post and are trimmed by a copy of it, so that their ends fit
        // its round side and the post stays whole.
        for (const BV_ENTITY_t plate : {rib, other})
            BV_BODY_boolean_2(plate, {BV_BODY_copy_with_map(post).first}, {BV_subtract});
        BV_model model{{{"Post", plates, {}}}, {0}, 0.001};
        // The same plates as an assembly: the first product loses its bodies and gets a component
        // for each plate instead.
        if (as_components) {
            model.products[0].bodies.clear();
            for (const BV_ENTITY_t plate : plates) {
                // The index is taken before the product is added, and so is the place that it will
                // have. The first plate gets 1, as 0 is the assembly.
                const int product = static_cast<int>(model.products.size());
                model.products[0].components.push_back({product, {}, ""});
                model.products.push_back({fmt::format("Plate{}", product), {plate}, {}});
            }
        }
        BV_STEP_write(dir / "post.step", model);
        std::filesystem::remove(dir / "post.prt");
        seam("new post.step post.prt");
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 3.7 -o post.prt";
        const std::string out = seam(weld).out;
        for (const char* length : lengths) EXPECT_NE(out.find(length), out.npos) << length << out;
        // Besides the welds round the post, a rib has four of its own, two on the plate and two on
        // the post. Another line would be a remark or a weld too many.
        EXPECT_EQ(std::ranges::count(out, '\n'), static_cast<int>(lengths.size()) + (two ? 8 : 4)) << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    };
    // The whole way round is 2 * pi * 44.3 = 278.345 mm. The first rib covers 7.314 mm of the arc,
    // a little more than its thickness of 7.3, and leaves 271.031 mm. The second one covers 7.405
    // mm and divides the rest into 67.626 and 196 mm.
    weld(x, true, {"  67.6263 mm long\n", "  196 mm long\n"});
    weld({0.3, -1, 0}, true, {"  67.6263 mm long\n", "  196 mm long\n"});
    weld({0.3, -1, 0}, false, {"  271.031 mm long\n"});
    weld({0.3, -1, 0}, true, {"  67.6263 mm long\n", "  196 mm long\n"}, true);
}

// A rib stands on one side of the saddle below a tank: two welds there, and one on the other side.
TEST_F(Program, WeldsATankToItsSaddleBesideTheRib) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    // The saddle lies between x = 0 and 11.7 mm, and the rib begins at 11.7 mm, so that it stands
    // on one side of the saddle only. Both reach into the tank and are trimmed to its round side
    // below.
    const BV_ENTITY_t tank = BV_BODY_create_solid_cyl({-0.4, 0, 0}, x, z, 0.3507, 0.8),
                      saddle = BV_BODY_create_solid_block({0.00585, 0, -0.45}, z, x, 0.0117, 0.4826, 0.35),
                      rib = BV_BODY_create_solid_block({0.0417, 0.0133, -0.45}, z, x, 0.06, 0.0093, 0.2);
    for (const BV_ENTITY_t plate : {saddle, rib})
        BV_BODY_boolean_2(plate, {BV_BODY_copy_with_map(tank).first}, {BV_subtract});
    BV_STEP_write(dir / "tank.step", {{{"Tank", {tank, saddle, rib}, {}}}, {0}, 0.001});
    seam("new tank.step tank.prt");
    seam("run " + in_tree("app/scripts/fillet.js") + " tank.prt 4.3 -o tank.prt");
    // Checks the welds that the first run saved. A fillet that went on past the rib would be
    // listed here as running through it.
    const std::string table = seam("run " + in_tree("app/scripts/reconnect.js") + " tank.prt").out;
    EXPECT_EQ(table.find("runs through"), table.npos) << table;
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " tank.prt 4.3").out;
    EXPECT_EQ(out, "no new welds: there are no T-joints, or all have theirs\n");
}

// Functions of the construction are for the log.
TEST_F(Program, TellsInPlainWordsThatAPlateIsGone) {
    seam("new " + tee + " tee.prt");
    seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 5 -o tee.prt");
    // The second body is one of the two plates of the tee.
    write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('').GetBodies()[1]]);");
    // Compared as a whole: the two welds share one line, and nothing else may appear among the
    // errors, such as the names of functions.
    EXPECT_EQ(seam("run delete.js tee.prt -o tee.prt").err,
              "SPW1 SPW2: note 3630056: Both plates need faces; pick them, and pick anew where a plate is gone\n");
}

// Two braces stand so close to each other that their fillets have no room.
TEST_F(Program, NamesThePlatesThatAWeldRunsThrough) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    // The posts are 63.4 - 2 * 30.3 = 2.8 mm apart where they are closest.
    BV_STEP_write(dir / "posts.step", {{{"Posts",
                                         {BV_BODY_create_solid_block({0, 0, -0.01}, z, x, 0.3, 0.3, 0.01),
                                          BV_BODY_create_solid_cyl({-0.0317, 0, 0}, z, x, 0.0303, 0.1),
                                          BV_BODY_create_solid_cyl({0.0317, 0, 0}, z, x, 0.0303, 0.1)},
                                         {}}},
                                       {0},
                                       0.001});
    seam("new posts.step posts.prt");
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " posts.prt ";
    // A leg of 4.3 mm does not fit into the gap of 2.8 mm, and one of 2.7 mm just does. The welds
    // are made in either case; what differs is the remark. Where a single post is picked, the
    // other one must still be named.
    const std::string tight = seam(weld + "4.3 -o tight.prt").out, loose = seam(weld + "2.7 -o loose.prt").out;
    const std::string picked = seam(weld + "O3/F.1 O2/F.6 4.3 -o picked.prt").out;
    for (const char* text : {"  it runs through O3", "  it runs through O4"})
        EXPECT_NE(tight.find(text), tight.npos) << text << tight;
    // Two welds and no remark.
    EXPECT_EQ(std::ranges::count(loose, '\n'), 2) << loose;
    EXPECT_NE(picked.find("  it runs through O4"), picked.npos) << picked;
}

// A stiffener in the hollow of a beam has a snipe of 13.7 mm, which needs no weld. The flanges lie flush with the
// border of the end plate: a groove through them has room there. Their tips have a weld.
TEST_F(Program, NamesFlushSidesButNoSnipes) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    // The snipe is a square bar turned by 45 degrees about the inner corner of the beam. Half of
    // its diagonal is 19.37473 / sqrt 2 = 13.7 mm, which is what it takes from both edges of the
    // stiffener.
    const BV_ENTITY_t beam = BV_BODY_create_solid_block({0.2, 0, 0}, z, x, 0.4, 0.0816, 0.1574),
                      stiffener = BV_BODY_create_solid_block({0.1337, 0.0208, 0.0093}, z, x, 0.0077, 0.0354, 0.1388),
                      snipe =
                          BV_BODY_create_solid_block({0, 0.0031, 0.0093}, x, {0, 1, 1}, 0.01937473, 0.01937473, 0.4);
    // Two hollows that begin 3.1 mm from the middle leave a web of 6.2 mm between flanges of 9.3
    // mm.
    BV_BODY_boolean_2(beam,
                      {BV_BODY_create_solid_block({0.2, 0.0531, 0.0093}, z, x, 0.5, 0.1, 0.1388),
                       BV_BODY_create_solid_block({0.2, -0.0531, 0.0093}, z, x, 0.5, 0.1, 0.1388)},
                      {BV_subtract});
    BV_BODY_boolean_2(stiffener, {snipe}, {BV_subtract});
    const BV_ENTITY_t end = BV_BODY_create_solid_block({-0.00565, 0, 0}, z, x, 0.0113, 0.1054, 0.1574);
    BV_STEP_write(dir / "beam.step", {{{"Beam", {beam, stiffener, end}, {}}}, {0}, 0.001});
    seam("new beam.step beam.prt");
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " beam.prt 3.9 -o beam.prt").out;
    // The sniped foot is 35.4 - 13.7 = 21.7 mm long. Along the web and the upper flange run 138.8
    // - 13.7 + 35.4 = 160.5 mm in one weld. Round a hollow of the beam on the end plate go 138.8 +
    // 2 * 37.7, and with two tips of 9.3 mm that makes 232.8 mm. Each is there twice, for the two
    // sides.
    for (const char* length : {"  21.7 mm long\n", "  160.5 mm long\n", "  232.8 mm long\n"}) {
        const auto first = out.find(length);
        EXPECT_TRUE(first != out.npos && out.find(length, first + 1) != out.npos) << length << out;
    }
    const std::vector<std::string> followed = follow_commands(out);
    EXPECT_EQ(followed.size(), 2U) << out;
    // One groove for each flange, as deep as it is thick.
    for (const std::string& command : followed) EXPECT_TRUE(command.ends_with(" v 9.3 60")) << command;
}

// Two beams cross below the seam of a deck, which is free from above.
TEST_F(Program, NamesTheFreeSideOfASeamForItsGroove) {
    const auto block = [](double x, double y, double z, double length, double width, double height) {
        return BV_BODY_create_solid_block({x, y, z}, {0, 0, 1}, {1, 0, 0}, length, width, height);
    };
    // The halves of the deck meet at x = 100 mm. Both beams pass below that seam, from 15 to 185
    // mm, and touch its lower side.
    BV_STEP_write(dir / "deck.step", {{{"Deck",
                                        {block(0.05, 0.1, 0, 0.1, 0.2, 0.0093), block(0.15, 0.1, 0, 0.1, 0.2, 0.0093),
                                         block(0.1, 0.0413, -0.0517, 0.17, 0.0317, 0.0517),
                                         block(0.1, 0.1587, -0.0517, 0.17, 0.0317, 0.0517)},
                                        {}}},
                                      {0},
                                      0.001});
    seam("new deck.step deck.prt");
    const std::string scripts = "run " + in_tree("app/scripts/"),
                      out = seam(scripts + "fillet.js deck.prt 3.9 -o deck.prt").out;
    const auto groove = out.find("groove.js deck.prt ");
    ASSERT_NE(groove, out.npos) << out;
    // "groove.js deck.prt " has 19 characters, so this takes the arguments from there up to the -o
    // option. Both faces must be F.6, the upper ones.
    EXPECT_TRUE(std::regex_match(out.substr(groove + 19, out.find(" -o", groove) - groove - 19),
                                 std::regex("O\\d+/F.6 O\\d+/F.6 v 9.3 60")))
        << out;
    // Asks for the same groove from below on purpose, to see that the beams in its way are named.
    const Outcome o = seam(scripts + "groove.js deck.prt O2/F.5 O3/F.5 v 9.3 60");
    EXPECT_NE(o.out.find("\n  on this side the joint is covered by O4, O5: "), o.out.npos) << o.out << o.err;
}

// A deck lies over a bar and the flange that it is welded to. The groove has cut 8.3 tan 27.5 deg = 4.3207 mm from
// either of them, and its walls are full of weld metal: fillets under the deck end there, and do not turn into them.
TEST_F(Program, EndsTheFilletsOfALapWhereAGrooveWeldBegins) {
    // Takes millimetres and the corner with the smallest x and y, and turns them into the metres
    // and the middle that the kernel wants.
    const auto block = [](double x, double y, double z, double length, double width, double height) { // from a corner
        return BV_BODY_create_solid_block({(x + length / 2) / 1000, (y + width / 2) / 1000, z / 1000}, {0, 0, 1},
                                          {1, 0, 0}, length / 1000, width / 1000, height / 1000);
    };
    BV_STEP_write(dir / "deck.step", {{{"Deck",
                                        {block(-211, -67, 0, 411, 67, 12.7), block(0, 0, 0, 57.3, 283.7, 12.7),
                                         block(-143, -27, 12.7, 176.1, 290.1, 14.3)},
                                        {}}},
                                      {0},
                                      0.001});
    seam("new deck.step deck.prt");
    const std::string scripts = "run " + in_tree("app/scripts/");
    // The groove has to be there before the fillets, as it is its metal that they must end at.
    seam(scripts + "groove.js deck.prt O2/F.6 O3/F.6 v 8.3 55 -o deck.prt");
    EXPECT_EQ(follow_commands(seam(scripts + "fillet.js deck.prt 3.9 -o deck.prt").out).size(), 4U);
    // The deck's edge at x = 33.1 mm runs 263.1 mm along the flange, of which 263.1 - 4.3207 =
    // 258.779 mm are free, and with 33.1 mm round the corner 291.879 mm. Over the bar it is 27 +
    // 176.1 + 27 - 4.3207 = 225.779 mm. The 143 mm end where the flange begins and lose nothing to
    // the groove.
    const std::string table = seam(scripts + "information.js deck.prt table").out;
    for (const char* length :
         {"143 mm ", "225.779 mm ", "258.779 mm ", "291.879 mm "}) // flange, deck on it, bar, deck on it
        EXPECT_NE(table.find(std::string("Fillet Lap Joint  ") + length), table.npos) << length << '\n' << table;
}

// The type in the table follows from how the plates lie. At x = -31.3 the plate stands well inside
// the base, at -101.35 its side is flush with the end of the base at -105.5, and the third one is
// long and flat and lies on the base, from -37.8 to beyond its end.
TEST_F(Program, CallsAFilletAfterTheJointOfItsPlates) {
    struct Case {
        double x, length, height; // of the plate on a base that is 211 mm long
        const char* type;
    };
    const std::string scripts = "run " + in_tree("app/scripts/");
    for (const Case& c :
         {Case{-31.3, 8.3, 61, "T-Joint"}, {-101.35, 8.3, 61, "Corner Joint"}, {67.7, 211, 7.3, "Lap Joint"}}) {
        SCOPED_TRACE(c.type);
        const auto block = [](double x, double z, double length, double height) {
            return BV_BODY_create_solid_block({x / 1000, 0, z / 1000}, {0, 0, 1}, {1, 0, 0}, length / 1000, 0.0873,
                                              height / 1000);
        };
        BV_STEP_write(dir / "two.step",
                      {{{"Two", {block(0, 0, 211, 9.1), block(c.x, 9.1, c.length, c.height)}, {}}}, {0}, 0.001});
        std::filesystem::remove(dir / "two.prt");
        seam("new two.step two.prt");
        // At the corner, the side that is flush with the end of the base has no base beside it to
        // weld to, so the weld goes to the opposite side.
        const char* side = c.x < -100 ? "O3/F.2" : "O3/F.1";
        const Outcome o = seam(scripts + "fillet.js two.prt O2/F.6 " + side + " 3.7 -o two.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        const std::string table = seam(scripts + "information.js two.prt table").out;
        EXPECT_NE(table.find(std::string("Fillet ") + c.type + "  87.3 mm "), table.npos) << table;
    }
}

// Butt joints get one groove, as deep as the thinner plate, and never a fillet at their step. A rib on the edge of a
// slab has room for two.
TEST_F(Program, SuggestsOneGrooveForPlatesInLine) {
    // thick and thin are heights of the plates in millimetres. suggests holds the ends of the
    // commands that are expected, and fillets counts the welds along the joint, not those of the
    // rib that every case has.
    struct Case {
        const char* name;
        double thick, thin, rise; // of the lower face of the thin plate above that of the thick one
        const char* groove;       // that is there already
        std::vector<std::string> suggests;
        int fillets; // along the joint
    };
    // In the centred cases there is a step of 3.3 mm above and below, which would hold a leg of
    // 2.9 mm, and still no fillet is expected. The rib of 8.3 mm on the slab of 43.1 mm has 17.4
    // mm on either side and gets two.
    const std::vector<Case> cases = {
        {"equal, grooved from above", 16.7, 16.7, 0, "O2/F.6 O3/F.6 v 12.9 55 2.1", {}, 0},
        {"flush above", 23.3, 16.7, 6.6, "", {" v 16.7 60"}, 0},
        {"flush above, grooved", 23.3, 16.7, 6.6, "O2/F.6 O3/F.6 v 12.9 55 2.1", {}, 0},
        {"flush below", 29.3, 13.1, 0, "", {" v 13.1 60"}, 0},
        {"centred", 23.3, 16.7, 3.3, "", {" v 16.7 60"}, 0},
        {"centred, grooved from below", 23.3, 16.7, 3.3, "O2/F.5 O3/F.5 v 5.9 55", {}, 0},
        {"rib on a slab", 43.1, 8.3, 17.4, "", {}, 2},
    };
    const auto block = [](double x, double z, double length, double width, double height) {
        return BV_BODY_create_solid_block({x / 1000, 0, z / 1000}, {0, 0, 1}, {1, 0, 0}, length / 1000, width / 1000,
                                          height / 1000);
    };
    const std::string scripts = "run " + in_tree("app/scripts/");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The plates meet at x = 0. The third block stands on the thick plate and gives the script
        // a T-joint to weld in each case, also where the joint itself needs nothing.
        BV_STEP_write(dir / "butt.step", {{{"Butt",
                                            {block(-103.5, 0, 207, 137, c.thick), block(85.5, c.rise, 171, 137, c.thin),
                                             block(-80, c.thick, 140, 9.1, 61)},
                                            {}}},
                                          {0},
                                          0.001});
        std::filesystem::remove(dir / "butt.prt");
        seam("new butt.step butt.prt");
        if (*c.groove) {
            const Outcome o = seam(scripts + "groove.js butt.prt " + c.groove + " -o butt.prt");
            EXPECT_EQ(o.status, 0) << o.err;
        }
        const std::string out = seam(scripts + "fillet.js butt.prt 2.9 -o butt.prt").out;
        int at_joint = 0;
        // The joint is 137 mm long and the upright block 140 mm, so this length tells the welds of
        // the joint from the others.
        for (auto at = out.find("  137 mm long"); at != out.npos; at = out.find("  137 mm long", at + 1)) ++at_joint;
        EXPECT_EQ(at_joint, c.fillets) << out;
        std::vector<std::string> suggested = follow_commands(out);
        EXPECT_EQ(suggested.size(), c.suggests.size()) << out;
        // A wrong count does not end the test, so the shorter of the two lists sets the limit of
        // the loop.
        for (std::size_t i = 0; i < std::min(suggested.size(), c.suggests.size()); ++i) {
            EXPECT_TRUE(suggested[i].starts_with("groove.js") && suggested[i].ends_with(c.suggests[i])) << suggested[i];
        }
        EXPECT_EQ(seam(scripts + "fillet.js butt.prt 2.9").out,
                  "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The ends of these tubes lie on several faces of their columns. The fillets go round the tubes, none into their bores.
TEST_F(Program, WeldsTubesOnlyOutsideWhereTheirEndsHaveSeveralFaces) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    // The round tube has a wall of 3.5 mm, the square one of 2.5 mm. Both start on the axis of
    // their column and stand out on one side, so that trimming them leaves a single end with a
    // fitted foot.
    const BV_ENTITY_t round_column = BV_BODY_create_solid_cyl({0, 0, -0.15}, z, x, 0.0431, 0.3),
                      round_tube = BV_BODY_create_solid_cyl({0, 0, 0.0113}, x, z, 0.0217, 0.2),
                      round_bore = BV_BODY_create_solid_cyl({0, 0, 0.0113}, x, z, 0.0182, 0.2),
                      column = BV_BODY_create_solid_block({0, 0.3, -0.15}, z, x, 0.04, 0.04, 0.3),
                      chamfers = BV_BODY_create_solid_block({0, 0.3, -0.15}, z, {1, 1, 0}, 0.0481, 0.0481, 0.3),
                      tube = BV_BODY_create_solid_block({0, 0.3, 0.0113}, x, y, 0.034, 0.034, 0.2),
                      bore = BV_BODY_create_solid_block({0, 0.3, 0.0113}, x, y, 0.029, 0.029, 0.2);
    // The turned square cuts the edges of the column off where |x| + |y| is 34.01 mm. Its flat
    // sides then end at 14.01 mm, while the tube reaches out to 17 mm and so lies on the chamfers
    // too.
    BV_BODY_boolean_2(column, chamfers, {BV_intersect});
    // Hollows the tube, trims it with a copy of its column, and expects one weld of the given
    // length. A weld inside the bore would add a second line.
    const auto cope = [&](BV_ENTITY_t tube, BV_ENTITY_t bore, BV_ENTITY_t column, const std::string& length) {
        BV_BODY_boolean_2(tube, bore, {BV_subtract});
        BV_BODY_boolean_2(tube, BV_BODY_copy_with_map(column).first, {BV_subtract});
        BV_STEP_write(dir / "tube.step", {{{"Tube", {column, tube}, {}}}, {0}, 0.001});
        std::filesystem::remove(dir / "tube.prt");
        seam("new tube.step tube.prt");
        const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " tube.prt 2.9 -o tube.prt");
        EXPECT_EQ(std::ranges::count(o.out, '\n'), 1) << o.out;
        EXPECT_NE(o.out.find("  " + length + " mm long\n"), o.out.npos) << o.out << o.err;
    };
    cope(round_tube, round_bore, round_column, "138.799");
    // Two sides run straight, 2 * 34 mm. Each of the others has 28.02 mm on the flat and twice
    // 4.23 mm on the chamfers, 36.475 mm in all, which makes 140.951 mm together.
    cope(tube, bore, column, "140.951");
}

// A square bar with chamfered edges: eight sides, each shorter than the bar is thick.
// At its sides such a brace leads into the tube without a corner.
TEST_F(Program, WeldsABraceInTwoStretchesOnATubeOfItsWidth) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    for (const double slope : {0., 0.6}) {
        SCOPED_TRACE(slope);
        // Both radii are 24.15 mm. The brace starts on the axis of the chord and is trimmed by a
        // copy of it; it stands upright first, and then leans along the chord.
        const BV_ENTITY_t chord = BV_BODY_create_solid_cyl({-0.15, 0, 0}, x, z, 0.02415, 0.3),
                          brace = BV_BODY_create_solid_cyl({}, {slope, 0, 1}, {0, 1, 0}, 0.02415, 0.2);
        BV_BODY_boolean_2(brace, BV_BODY_copy_with_map(chord).first, {BV_subtract});
        BV_STEP_write(dir / "brace.step", {{{"Brace", {chord, brace}, {}}}, {0}, 0.001});
        std::filesystem::remove(dir / "brace.prt");
        seam("new brace.step brace.prt");
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " brace.prt 3.1 -o brace.prt";
        const std::string out = seam(weld).out;
        // Two lines, one for each stretch, since the weld cannot go on past the places where the
        // two surfaces run into each other.
        EXPECT_EQ(std::ranges::count(out, '\n'), 2) << out;
        EXPECT_NE(out.find("welded SPW2"), std::string::npos) << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The bar is 50 mm thick, and its sides are 34.853 and 10.711 mm long in turn: 4 * (34.853 +
// 10.711) = 182.254 mm. It must be welded as a bar, in one go, and not like a plate along two long
// sides.
TEST_F(Program, WeldsABarAllRoundThatHasNoLongSides) {
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.2, 0.01),
                      bar = BV_BODY_create_solid_block({0, 0, 0.01}, {0, 0, 1}, {1, 0, 0}, 0.05, 0.05, 0.1),
                      turned = BV_BODY_create_solid_block({0, 0, 0.01}, {0, 0, 1}, {1, 1, 0}, 0.06, 0.06, 0.1);
    BV_BODY_boolean_2(bar, turned, {BV_intersect});
    BV_STEP_write(dir / "bar.step", {{{"Post", {plate, bar}, {}}}, {0}, 0.001});
    seam("new bar.step bar.prt");
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " bar.prt 5 -o welded.prt");
    // The eight corners turn through a full circle together, as four would, so they add one whole
    // cone: 2278.2 + 130.9 = 2409.1 mm3.
    EXPECT_TRUE(o.out.starts_with("welded SPW1  2409.")) << o.out << o.err; // 12.5 * 182.254, and a cone at the corners
    EXPECT_TRUE(o.out.ends_with(" mm3  182.254 mm long\n")) << o.out;
}

// These are just narrow enough to be bars; rounding must not make plates of some, with two welds.
TEST_F(Program, WeldsBarsThatAreTwiceAsWideAsThickAllRound) {
    BV_list solids{BV_BODY_create_solid_block({0.3, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.8, 0.2, 0.01)};
    std::string expected;
    double x = 0.0137;
    // The direction {0.6, x, 0} changes with x, so the bars stand at different angles and their
    // measured widths are rounded differently. They are 101.3 mm apart.
    for (const double thickness : {0.015, 0.02, 0.025, 0.0125, 0.03, 0.02}) {
        solids.push_back(
            BV_BODY_create_solid_block({x, 0.0071, 0.01}, {0, 0, 1}, {0.6, x, 0}, 2 * thickness, thickness, 0.1173));
        // The way round is 2 * (2 + 1) = 6 times the thickness, in millimetres: 0.015 gives 90.
        expected += fmt::format(" {:g} mm long\n", 6000 * thickness);
        x += 0.1013;
    }
    BV_STEP_write(dir / "bars.step", {{{"Posts", solids, {}}}, {0}, 0.001});
    seam("new bars.step bars.prt");
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " bars.prt 3.1 -o welded.prt");
    // Removes the name and the volume of each weld along with one of the two spaces before the
    // length, which is why the expected lines begin with one space. What remains has to match as a
    // whole, so a remark or a second weld of a bar shows up too.
    EXPECT_EQ(std::regex_replace(o.out, std::regex("welded SPW\\d+  [\\d.]+ mm3 "), ""), expected) << o.err;
}

// An angle, a channel and a beam, of a block with one hollow or two.
TEST_F(Program, WeldsProfilesAllRound) {
    // Takes the corner with the smallest x and y in place of the middle. The hollows reach beyond
    // the outline of 93.1 x 62.3 mm where they are to be open.
    const auto box = [](double from_x, double from_y, double dx, double dy) {
        return BV_BODY_create_solid_block({from_x + dx / 2, from_y + dy / 2, 0}, {0, 0, 1}, {1, 0, 0}, dx, dy, 0.2);
    };
    // A hollow that is open on one side adds its depth twice: the channel's is 62.3 - 8.3 = 54 mm
    // deep. Those of the beam are 25.8 and 29.1 mm deep, which is 27.45 mm on average, and leave a
    // web of 7.4 mm.
    const std::vector<std::pair<BV_list, std::string>> profiles{
        {{box(0.0083, 0.0083, 0.1, 0.1)}, "  310.8 mm long\n"},    // 2 * (93.1 + 62.3)
        {{box(0.0083, 0.0083, 0.0765, 0.1)}, "  418.8 mm long\n"}, // and twice 54
        {{box(0.0083, 0.0365, 0.0765, 0.1), box(0.0083, -0.1, 0.0765, 0.1291)}, "  420.6 mm long\n"}}; // 4 * 27.45 more
    for (const auto& [hollows, length] : profiles) {
        const BV_ENTITY_t profile = box(0, 0, 0.0931, 0.0623);
        BV_BODY_boolean_2(profile, hollows, {BV_subtract});
        BV_STEP_write(
            dir / "profile.step",
            {{{"Foot", {BV_BODY_create_solid_block({0, 0, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.4, 0.3, 0.01), profile}, {}}},
             {0},
             0.001});
        std::filesystem::remove(dir / "profile.prt");
        seam("new profile.step profile.prt");
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " profile.prt 3.7").out;
        EXPECT_TRUE(std::ranges::count(out, '\n') == 1 && out.ends_with(length)) << length << out;
    }
}

// Holes relieve the corners of its opening: 42.3 and 32 mm are left of the walls of 50.3 and 40, on both sides.
TEST_F(Program, WeldsABarInARelievedOpeningAlongEachWall) {
    const auto block = [](double x, double y, double z, double height) {
        return BV_BODY_create_solid_block({0, 0, z}, {0, 0, 1}, {1, 0, 0}, x, y, height);
    };
    const BV_ENTITY_t plate = block(0.2, 0.19, 0, 0.0097);
    // The opening has the exact size of the bar, and a hole of 4 mm radius at each corner takes 4
    // mm from both ends of a wall: 50.3 - 8 = 42.3 and 40 - 8 = 32 mm. The tools begin below the
    // plate and end above it, so they cut right through.
    BV_list tools{block(0.0503, 0.04, -0.01, 0.05)};
    for (const double x : {-0.02515, 0.02515})
        for (const double y : {-0.02, 0.02})
            tools.push_back(BV_BODY_create_solid_cyl({x, y, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.004, 0.05));
    BV_BODY_boolean_2(plate, tools, {BV_subtract});
    BV_STEP_write(dir / "bar.step", {{{"Post", {plate, block(0.0503, 0.04, -0.03, 0.09)}, {}}}, {0}, 0.001});
    seam("new bar.step bar.prt");
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " bar.prt 3 -o welded.prt").out;
    // 3 * 3 / 2 = 4.5 mm2 give 190.35 and 144 mm3. There are two walls of each length, welded
    // above and below the plate, hence four of either.
    for (const std::string length : {"  190.35 mm3  42.3 mm long\n", "  144 mm3  32 mm long\n"}) {
        int found = 0;
        for (auto at = out.find(length); at != out.npos; at = out.find(length, at + 1)) ++found;
        EXPECT_EQ(found, 4) << out;
    }
}

// Neither script asks for an update after its change, so the saved part shows whether the program
// brings it up to date by itself.
TEST_F(Program, SavesWhatTheScriptLeftOutOfDateAsItShouldBe) {
    const std::string fillet = "run " + in_tree("app/scripts/fillet.js") + " tee.prt O2/F.6 O3/F.4 5 -o tee.prt";
    seam("new " + tee + " tee.prt");
    seam(fillet);
    write("suppress.js", "QVOpen.Features.FeatureCollection(QVOpen.find('')).GetContents().forEach("
                         "function (f) { if (f.GetName() === 'SPW1') f.Suppress() })");
    EXPECT_EQ(seam("run suppress.js tee.prt -o without.prt").status, 0);
    // The run wrote to another file, so the weld is gone in that one and still there in the part
    // that it read.
    EXPECT_NE(seam("show tee.prt").out.find("1250 mm3"), std::string::npos);
    EXPECT_EQ(seam("show without.prt").out.find("1250 mm3"), std::string::npos);

    write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('O3')])"); // the weld needs it
    const Outcome o = seam("run delete.js tee.prt -o broken.prt");
    // A weld that lost a plate is no failure of the run: the status stays 0, and the note goes to
    // the errors and is kept in the saved part.
    EXPECT_EQ(o.status, 0);
    EXPECT_NE(o.err.find("SPW1: note 3630056: Both plates need faces"), std::string::npos) << o.err;
    EXPECT_NE(seam("show broken.prt").out.find("Both plates need faces"), std::string::npos);
    // An unrelated change to the broken part must not repeat the note.
    write("later.js", "QVOpen.find('').SetUserAttribute('SHOP', 'north')");
    EXPECT_EQ(seam("run later.js broken.prt -o broken.prt").err, ""); // it was told before
}

// The journal of the first run makes a second part and is recorded again while it does. Both
// journals must be equal to the letter, so whatever the first one failed to write or to find again
// would show as a difference.
TEST_F(Program, JournalsEveryPropertyOfAFilletAndFindsItAgainInAnEdit) {
    seam("new " + tee + " tee.prt");
    const Outcome o = seam("run " + in_tree("tests/jobs/fillet_all.js") + " tee.prt -o first.prt --journal first.js");
    // Not kept: what only steers the command, and what has no meaning for this weld of one size on solid plates. The
    // symbol is there only after the commit.
    EXPECT_EQ(o.out, "671119\n671119\ntrue 4\n"
                     "Extendedges Directionvector1 Directionvector2 Endvector Directtoggle Togglerecreatedeletedwelds "
                     "Allowbroken Pmi\nSecondleg Numberofwelds\n15 44 O3/F.4\n")
        << o.err;
    EXPECT_EQ(seam("run first.js tee.prt -o second.prt --journal second.js").status, 0);
    EXPECT_EQ(read("second.js"), read("first.js"));
    const std::string first = seam("show first.prt").out, second = seam("show second.prt").out;
    // The first lines are left out of the comparison, as the parts have different names.
    EXPECT_EQ(second.substr(second.find('\n')), first.substr(first.find('\n')));
}

// The command line names no part here. The script opens one itself and makes it the work part, and
// the builder must then start with its defaults just as if the part had been given.
TEST_F(Program, FindsTheDefaultsAlsoWhenAScriptOnlyMakesAPartTheWorkPart) {
    seam("new " + tee + " tee.prt");
    write("datum.js", R"(
        var part = QVOpen.PartCollection.Open("tee.prt");
        QVOpen.PartCollection.SetWork(part);
        var datum = QVOpen.Weld.WeldManager(part).CreateDatumPinBuilder(null);
        datum.SetCustomtypename("pin");
        print(datum.GetSolidtype() === QVOpen.Weld.DatumCommonBuilder.SolidTypes.Cylinder);
    )");
    EXPECT_EQ(seam("run datum.js").out, "true\n");
}

TEST_F(Program, StartsAFilletWithTheSizesOfThePartsUnits) {
    write("sizes.js", R"(
        var b = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateFilletBuilder(null);
        print(["Firstleg", "Secondleg", "Contourheight", "Extensiondistance", "Segmentlength", "Spacing", "Numberofwelds"]
              .map(function (n) { return b["Get" + n]().GetValue(); }).join(" "), b.GetThroatthicktoggle());
    )");
    seam("new " + tee + " metric.prt");
    seam("new " + tee + " inch.prt --inch");
    EXPECT_EQ(seam("run sizes.js metric.prt").out, "6.25 6.25 1.875 0.0254 3 3 3 false\n");
    EXPECT_EQ(seam("run sizes.js inch.prt").out, "0.246062 0.246062 0.073818 0.001 0.11811 0.11811 3 false\n");
}

TEST_F(Program, SaysWhenAWeldHasLostAComponent) {
    // The rows map a point to (x, -z, y + 0.035). The plate lies at y = -25 to 25 and z = 0 to 10
    // mm, so this copy stands upright from z = 10 to 60 mm, right on top of the other one, which
    // is not moved.
    Matrix4 upright{{1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0.035, 0, 0, 0, 1}};
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.01);
    // Both components refer to the same product, the plate, so their bodies have the same name and
    // the faces need the component in front: C2/O2/F.6 and C3/O2/F.6.
    BV_STEP_write(dir / "tee.step",
                  {{{"Tee", {}, {{1, {}, ""}, {1, upright, ""}}}, {"Plate", {plate}, {}}}, {0}, 0.001});
    seam("new tee.step tee.prt");
    Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt C2/O2/F.6 C3/O2/F.6 5 -o tee.prt");
    // An assertion, since the rest is about this weld and says nothing without it.
    ASSERT_EQ(o.out, "welded SPW1  1250 mm3  100 mm long\n") << o.err;

    write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('C3')]); QVOpen.Update.Run();");
    o = seam("run delete.js tee.prt -o tee.prt");
    EXPECT_EQ(o.status, 0);
    EXPECT_NE(o.err.find("SPW1: note 3630154"), std::string::npos) << o.err;
    // The weld keeps its body and its volume when the component is gone, and bears the note in the
    // saved part.
    const std::string shown = seam("show tee.prt").out;
    for (const char* text : {"1250 mm3", "note 3630154"}) EXPECT_NE(shown.find(text), std::string::npos) << shown;
}

// The title lists attributes with colons between them, and their values are put together without
// one: part number Web and revision B give WebB. Floor has no revision and shows its number alone.
TEST_F(Program, NamesConnectedPartsByATitleOfSeveralAttributes) {
    Matrix4 upright{{1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0.035, 0, 0, 0, 1}};
    const auto plate = [] { return BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.01); };
    // The floor and the web are products of their own here, so that the revision can be given to
    // one and not to the other.
    BV_STEP_write(
        dir / "tee.step",
        {{{"Tee", {}, {{1, {}, ""}, {2, upright, ""}}}, {"Floor", {plate()}, {}}, {"Web", {plate()}, {}}}, {0}, 0.001});
    seam("new tee.step tee.prt");
    write("site.txt", "Weld_ConnectedPartNumberTitle = PART_NUMBER:PART_REVISION_LETTER\n");
    write("revise.js", "QVOpen.find('').SetUserAttribute('PART_REVISION_LETTER', 'B');");
    // The attribute has to be saved in the part of the web before the weld is made in the
    // assembly.
    ASSERT_EQ(seam("run revise.js Web.prt -o Web.prt").status, 0);
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") +
                           " tee.prt C2/O2/F.6 C3/O2/F.6 5 -o tee.prt --defaults site.txt");
    ASSERT_EQ(o.status, 0) << o.err;
    // Searches from the line of the weld on, because the names of the components may stand in the
    // listing before it. The two strings are initialised in order, so the second can use the
    // first.
    const std::string shown = seam("show tee.prt").out, weld = shown.substr(shown.find("\nweld"));
    for (const char* number : {"Floor", "WebB"}) EXPECT_NE(weld.find(number), std::string::npos) << shown;
}
