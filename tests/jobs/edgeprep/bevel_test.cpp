// Edge preparation through the program: by the example script, by scripts and their journals, and in the parts of an
// assembly.
#include "host/geometry/objects.h"
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "host/om/update.h"
#include "host/part/occurrence.h"
#include "host/part/xform.h"
#include "host/weld/plate_preparation.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes.h"
#include "tests/shapes/shapes.h"
#include "tests/weld/kinds/fillet/steel.h"
#include "tests/weld/kinds/joint/plates.h"
#include <fmt/format.h>
#include <numbers>

using namespace structure;
using namespace KYR;

namespace {
// Edge preparations are tried from two ends. Helpers model plates in this process through the
// kernel and the object model, and seam() runs the example scripts on the saved files. Only the
// files in dir connect the two, so a test models, calls close_all(), finds the joints, and then
// bevels and welds; a run with -o leaves its result for the next run. Kernel calls here take
// metres, while plate() and make_assembly() are given millimetres.
struct Bevels : Scripted {
    // Has to come between modelling and the first seam(), which reads the parts from their files.
    // All parts are saved before the first is closed, so an assembly and its plates are still
    // loaded together while they are written.
    static void close_all() {
        // The list is asked for again after each close instead of being walked once, because it
        // changes with every part that goes. The loop ends only when nothing is loaded.
        for (const tag_t part : PART_ask_all_loaded()) PART_save(part);
        while (!PART_ask_all_loaded().empty()) PART_close(PART_ask_all_loaded().back());
    }
    // The part is made the root part before Frame() so that the model has a part to go into. The
    // joints are then named after the file, which is why the tests speak of frame_0 and frame_1.
    void make_frame() const {
        CONTEXT_set_root_part_quiet(PART_create(dir / "frame.prt", 0));
        Frame();
        close_all();
        find_joints("frame.prt");
    }
    // Two plates of 101.6 x 203.2 x 12.7 mm, which is 4 x 8 x 0.5 in or 16 in3 each, lie side by
    // side in an inch assembly. The tests count on these numbers: a bevel of 0.681621 in3 leaves
    // 15.3184 in3.
    void make_inch_assembly() const {
        // Places both plates away from the axes of the assembly. As 0.36 + 0.64 = 1, the direction
        // has unit length, and it is square to Z, so the placement turns and moves without
        // scaling.
        const Matrix4 turned = MTX4_csys_to_csys({}, X, Y, {5, 6, 7}, Vector3{0.6, 0.8, 0}, Z);
        const tag_t top = PART_create(dir / "top.prt", 1);
        for (const std::string name : {"left", "right"}) {
            CONTEXT_set_root_part_quiet(PART_create(dir / (name + ".prt"), 1));
            // The corners are in millimetres although the part is in inches, but the attribute is
            // in the units of the part: 12.7 mm are 0.5.
            Attr::SetUserAttribute(plate({0, 0, -12.7}, {101.6, 203.2, 0}, Z), "THICKNESS", 0.5);
            CM_create_brep_frecs(CONTEXT_ask_work_part());
            // The shift is in inches and equals the width of a plate, 4, so that the end of the
            // left plate touches the start of the right one.
            const Matrix4 along = get_translation_matrix(name == "left" ? 0 : 4, 0, 0);
            OCC_add_component(top, dir / (name + ".prt"), concat_matrices(turned, along), name);
        }
        close_all();
        find_joints("top.prt");
    }
    // One plate for make_assembly(). The corners are millimetres in the coordinates of the whole
    // assembly, so neighbours that share a coordinate touch without any further placement.
    struct Panel {
        std::string name;
        Point3 low, high;
        // Direction in which the marked side of the plate faces. Plates that are to be flush on
        // one side get the direction of that side.
        Vector3 mold_face;
        // Shifts along X, one for each component that uses the part. The default of a single 0
        // leaves the plate where it was modelled; {0, 130, 260.5} puts the same part in three
        // places.
        std::vector<double> uses{0}; // each at this x
    };
    // Joints are not looked for here, so callers run find_joints("top.prt") themselves. The order
    // of the panels matters to them: the first use of the first panel is called C2 in the output,
    // the next C3, and so on through all uses.
    void make_assembly(const std::vector<Panel>& panels) const { // as top.prt, each panel in a part of its own
        const tag_t top = PART_create(dir / "top.prt", 0);
        for (const Panel& p : panels) {
            CONTEXT_set_root_part_quiet(PART_create(dir / (p.name + ".prt"), 0));
            plate(p.low, p.high, p.mold_face);
            CM_create_brep_frecs(CONTEXT_ask_work_part());
            // The shift becomes part of the component's name, so that several uses of one part are
            // told apart.
            for (const double x : p.uses)
                OCC_add_component(top, dir / (p.name + ".prt"), get_translation_matrix(x, 0, 0),
                                  p.name + std::to_string(x));
        }
        close_all();
    }
    // A welded T profile of one body, flange 98.7 x 9.3 and web 7.1 x 83, whose end at x = 0
    // touches the face of the column. Flange and web give two joints, tee_0 and tee_1, on the same
    // body.
    void make_assembly_of_tee() const { // its end stands on a column
        // A block is given by the middle of its base, its axis, the direction of its first side,
        // both sides and its height, in metres. With a middle at 0.3 and a length of 0.6 it starts
        // at x = 0.
        const BV_ENTITY_t tee = BV_BODY_create_solid_block({0.3, 0, 0}, Z, X, 0.6, 0.0987, 0.0093);
        BV_BODY_boolean_2(tee, BV_BODY_create_solid_block({0.3, 0, 0.0093}, Z, X, 0.6, 0.0071, 0.083),
                          {.function = BV_unite});
        part("column", {BV_BODY_create_solid_block({-0.0075, 0, -0.06}, Z, X, 0.015, 0.15, 0.29)});
        part("profile", {tee});
        assembly("tee", {"column", "profile"});
    }
    // The web leans from upright towards +X, or towards -X for a negative angle. The width low.x
    // to high.x is its thickness square to its sides, so the foot on the floor is wider: 13 at 26
    // degrees gives 13 / cos 26 = 14.46.
    static void leaning_web(const Point3& low, const Point3& high, double degrees) { // its foot lies on the floor
        const double angle = degrees * std::numbers::pi / 180;
        const Vector3 up{std::sin(angle), 0, std::cos(angle)}, size = high - low;
        const Point3 foot{(low.x + high.x) / 2, (low.y + high.y) / 2, low.z};
        // Starts 20 mm too low along the leaning axis and is 20 mm longer for it. A block that
        // began at the foot itself would have a slanting end, with one edge above the floor and
        // the other below.
        const BV_ENTITY_t web = BV_BODY_create_solid_block((foot - up * 20) * mm, up, cross(Y, up), size.x * mm,
                                                           size.y * mm, (size.z + 20) * mm);
        // The top of this block is the plane of the floor. Taking it away leaves a level foot, and
        // it is far wider than the web, so nothing of the lower end remains.
        const BV_ENTITY_t below = BV_BODY_create_solid_block((foot - Z * 50) * mm, Z, X, 0.2, 0.2, 0.05);
        BV_BODY_boolean_2(web, below, {.function = BV_subtract});
        adopt(web, X, size.x);
    }
    // The options are put directly behind the file name and need their own leading space, as in "
    // --check 1". The assertion ends only this helper when it fails, and the test that called it
    // goes on.
    void find_joints(const std::string& part, const std::string& options = {}) const {
        ASSERT_EQ(seam("run " + in_tree("app/scripts/joints.js") + " " + part + " -o " + part + options).status, 0);
    }
    // The script gets the exit builder of the only joint, and the middle of a butted plate.
    void enter_steps(const std::string& part, const std::string& script) const {
        // The given script runs after the values of the joint were read and before they are
        // committed, with root, values, exit and Exit in reach. Which plate is First is left to
        // the program, so scripts ask middleOf(side) and decide by the coordinate, for instance X
        // > 200 for the right plate.
        write("steps.js", R"(
            var root = QVOpen.find(""), Exit = QVOpen.Weld.JointExitBuilder;
            var values = QVOpen.Weld.WeldManager(root).CreateEdgePrepValuesBuilder();
            var joint = QVOpen.Features.FeatureCollection(root).GetContents().filter(function (f) { return /WELD_JOINT/.test(f.GetFeatureType()); })[0];
            values.GetJoint().Add(joint.GetCurves()[0]);
            values.ReadEdgePrepValuesFromCurve(joint.GetCurves()[0]);
            var exit = values.GetJointexitbuilder();
            function middleOf(side) {
                return (side === "First" ? exit.GetPrimaryface() : exit.GetSecondaryface()).GetObjects()[0].GetMiddle().Point;
            })" + script +
                              R"(
            values.SetValuesoption(QVOpen.Weld.EdgePrepValuesBuilder.Option.Entered);
            values.Commit();
            values.Destroy();)");
        // Only the values are stored in the part. Nothing is cut until bevel() is called with the
        // name of the joint alone, which takes the steps the joint has.
        const Outcome o = seam("run steps.js " + part + " -o " + part);
        ASSERT_EQ(o.status, 0) << o.err;
    }
    // The values are one or more joints or a range of them, then angle, land and root opening, as
    // in "frame_1 30 2 2". Without numbers the joint keeps its own. The status is not looked at:
    // output and errors come back as one text, so that a test finds a volume or a refusal in it.
    // The part is saved over itself.
    std::string bevel(const std::string& part, const std::string& values) const {
        const Outcome o = seam("run " + in_tree("app/scripts/bevel.js") + " " + part + " " + values + " -o " + part);
        return o.out + o.err;
    }
};
} // namespace

TEST_F(Bevels, TheExampleScriptCutsAJointOnceAndThenEditsIt) {
    make_frame();
    // The butt is 200 long between plates of 10. Each side gives half the gap, 1 * 10, and a
    // triangle above the land, 8 * 8 * tan 30 / 2 = 18.475, together 28.475 * 200 = 5695.04.
    EXPECT_EQ(bevel("frame.prt", "frame_1 30 2 2"), "O4  5695.04 mm3 taken off\nO2  5695.04 mm3 taken off\n");
    // The volume is that of the new bevel as a whole, not what it takes beyond the first: (10 + 8
    // * 8 / 2) * 200 = 8400. The same preparation is edited, and no second one is laid over it.
    EXPECT_EQ(bevel("frame.prt", "frame_1 45 2 2"), "O4  8400 mm3 taken off\nO2  8400 mm3 taken off\n");
    // Only one plate of this joint is cut. It is 12 thick, so that a land of 2 leaves a depth of
    // 10: 10 * 10 / 2 * 200 = 10000.
    EXPECT_EQ(bevel("frame.prt", "frame_0 45 2 0"), "O3  10000 mm3 taken off\n");
    const std::string all = listing("frame.prt");
    // The plate of 600000 mm3 less the 8400 of its last bevel. The bevel is cut into a copy for
    // manufacturing, and the plate of the design stays as it was.
    EXPECT_HOLDS(all, "591600 mm3  for manufacturing");
    EXPECT_HOLDS(all, "Weld Preparation");
    EXPECT_HOLDS(all, "joint frame_1  side second");
}

// The ribs are 8.3 thick, and the last one 2: too thin for such a land.
TEST_F(Bevels, OfSeveralJointsAreCutAndFilledAtOnce) {
    // The thickness comes in millimetres, while the place is in metres as the kernel wants it.
    const auto rib = [](double x, double thick) {
        return BV_BODY_create_solid_block({x, 0, 0}, Z, X, thick / 1e3, 0.0931, 0.08);
    };
    part("60x40", {BV_BODY_create_solid_block({0, 0, -0.012}, Z, X, 0.4, 0.0931, 0.012), rib(-0.11, 8.3),
                   rib(-0.02, 8.3), rib(0.07, 8.3), rib(0.16, 2)});
    find_joints("60x40.prt");
    const std::string taken = "1789.38 mm3"; // 93.1 * 6.2 * 6.2 / 2
    // A range names all joints from the first to the last. The names begin with figures
    // themselves, and must still be told from the three numbers that follow them.
    const std::string cut = bevel("60x40.prt", "60x40_0-60x40_3 45 2.1 0");
    for (const std::string joint : {"60x40_0  O3  ", "60x40_1  O4  ", "60x40_2  O5  "})
        EXPECT_HOLDS(cut, joint + taken + " taken off\n");
    // A plate that is too thin refuses only its own joint; the three others are cut in the same
    // run and saved.
    EXPECT_HOLDS(cut, "not bevelled: 60x40_3: O6 is 2 thick, too thin for a land of 2.1");
    const std::string script = "run " + in_tree("app/scripts/groove.js") + " 60x40.prt 60x40_0-60x40_3 -o 60x40.prt";
    const std::string welded = seam(script).out;
    for (const std::string weld : {"SPW4", "SPW5", "SPW6"}) EXPECT_HOLDS(welded, "welded " + weld + "  " + taken);
    // The groove weld works the same way: the joint without a bevel is named and left out, while
    // the others get their welds.
    EXPECT_HOLDS(welded, "not welded: 60x40_3: 60x40_3 has no bevel of its own yet");

    // What is printed for those that were refused goes on from the part that has the others.
    const std::string more =
        seam("run " + in_tree("app/scripts/bevel.js") + " 60x40.prt 60x40_0 60x40_3 45 0.4 0 -o more.prt").out;
    EXPECT_HOLDS(more, "60x40_3  O6  119.168 mm3 taken off"); // 93.1 * 1.6 * 1.6 / 2
    // The first joint is refused because its weld SPW4 fills the bevel already. The command for
    // deleting that weld has to name more.prt, since only this file has the new cut of 60x40_3;
    // one that started from 60x40.prt would lose it.
    EXPECT_HOLDS(more, "delete.js more.prt SPW4 -o more.prt");
}

// Everything is done from outside: the plates come from a STEP file and have no attributes, so
// attribute.js writes the marked face and the thickness, and only then are the joints found and
// cut.
TEST_F(Bevels, TheScriptsAloneBevelThePlatesOfAStepFile) {
    const auto plate = [](double x) { return BV_BODY_create_solid_block({x, 0, 0}, Z, X, 0.1, 0.1, 0.01); };
    part("butt", {plate(0.05), plate(0.15)});
    for (const char* written : {"O2/F.6+O3/F.6 MOLD_FACE YES", "O2+O3 THICKNESS 10"})
        EXPECT_EQ(seam("run " + in_tree("app/scripts/attribute.js") + " butt.prt " + written + " -o butt.prt").err, "");
    find_joints("butt.prt");
    // Half of the gap over the whole edge, and above the land a triangle: 10 * 100 + 8 * 8 * tan 30 / 2 * 100.
    EXPECT_EQ(bevel("butt.prt", "butt_0 30 2 2"), "O3  2847.52 mm3 taken off\nO2  2847.52 mm3 taken off\n");
}

// Plates that are flush on top, whose bevels open downwards, and equal ones, whose bevels open upwards. The ledge
// beside the root of the groove is no far side of its plate.
TEST_F(Bevels, OpenOnTheSideFromWhichTheJointIsWelded) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    // The first plate is 15.2 thick, and all plates have their top at z = 0. The depth is that of
    // the thinner plate over a land of 2: 11.3 - 2 = 9.3 and 15.2 - 2 = 13.2. The refused faces
    // are those on which the bevels do not open.
    const struct {
        double thinner;
        const char *refused, *welded, *depth, *volume;
    } cases[] = {{11.3, "O2/F.6 O3/F.6", "O2/F.5 O3/F.5", "9.3", "9737.55"},
                 {15.2, "O2/F.5 O3/F.5", "O3/F.6 O2/F.6", "13.2", "13099.8"}};
    for (const auto& [thinner, refused, welded, depth, volume] : cases) {
        const auto plate = [](double x, double t) { return BV_BODY_create_solid_block({x, 0, -t}, Z, X, 0.1, 0.1, t); };
        part("butt", {plate(0.05, 0.0152), plate(0.15, thinner / 1000)});
        find_joints("butt.prt");
        EXPECT_HOLDS(bevel("butt.prt", "butt_0 30 2 2"), "taken off");
        // A groove by faces is given by its depth, its whole angle and its root opening. The angle
        // is 60, since both plates are bevelled by 30.
        const std::string groove = scripts + "groove.js butt.prt ", size = std::string(" v ") + depth + " 60 2";
        // Two ways of asking for something else than what is cut: the right size from the wrong
        // side, and the right side with another size. Both are refused, and the message has to
        // name the command by which the joint gets the weld that fits its bevels.
        for (const std::string& other : {refused + size, welded + std::string(" v 9.1 50 2")}) {
            const std::string err = seam(groove + other).err;
            EXPECT_HOLDS(err, "butt_0 is bevelled for another weld: \"");
            EXPECT_HOLDS(err, "/groove.js butt.prt butt_0 -o butt.prt\" welds it so");
        }
        // In the first case the weld ends on the slanting line between the corner of the thinner
        // plate, 1 + 9.3 * tan 30 = 6.369 from the middle, and that of the thicker one, 1 + 13.2 *
        // tan 30 = 8.621. That gives 97.3755 over a length of 100. Equal plates give 100 * (2 *
        // 15.2 + 13.2 * 13.2 * tan 30) = 13099.8.
        EXPECT_EQ(seam(groove + welded + size + " -o butt.prt").out, std::string("welded SPW1  ") + volume + " mm3\n");
        EXPECT_HOLDS(seam(groove + "butt_0").err, "butt_0 has its groove weld already");
        EXPECT_EQ(seam(scripts + "replace.js butt.prt part butt.step -o butt.prt").out, "replaced part\n");
        // The weld is still there after the same plates were read again, so another angle is
        // refused rather than cut under it.
        EXPECT_HOLDS(bevel("butt.prt", "butt_0 40 2 2"), "the plates are cut along butt_0 already");
    }
}

// The web was modelled with its bevel, below a plate and with a gap. Over 100, the gap along 11, and a triangle of 9
// x 9.
TEST_F(Bevels, KeepAModelledBevelWithItsLandAndGap) {
    // The web hangs below z = 0, the underside of the plate. Its section has a land from x = 9 to
    // 11 at a depth of 2, which is the gap, and from there a slope of 9 x 9 down to its other
    // side.
    const BV_ENTITY_t web = shapes::prism(
        {Point3{0, 0, -0.011}, {0.009, 0, -0.002}, {0.011, 0, -0.002}, {0.011, 0, -0.1}, {0, 0, -0.1}}, {0, 0.1, 0});
    part("tee", {BV_BODY_create_solid_block({0, 0.05, 0}, Z, X, 0.2, 0.1, 0.0117), web});
    // The 2 behind the file name lets the script join plates that stand so far apart; without a
    // number it is used here on plates that touch.
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/joints.js") + " tee.prt 2 -o tee.prt").out, "T-joint  tee_0");
    // What is asked for is what the web has already: 45 degrees, a land of 2 and a gap of 2. So
    // nothing is taken off, and in particular no second gap.
    EXPECT_EQ(bevel("tee.prt", "tee_0 45 2 2"), "O3  0 mm3 taken off\n");
    // 100 * (2 * 11 + 9 * 9 / 2) = 6250: the gap under the whole thickness and the triangle.
    EXPECT_EQ(seam("run " + in_tree("app/scripts/groove.js") + " tee.prt tee_0").out, "welded SPW1  6250 mm3\n");
}

// Then the plates have the shape of their manufacturing copies. The site's table bevels those of the last two, and
// tapers the thicker plate down to the other.
TEST_F(Bevels, AGrooveWeldFillsWhatTheyLeaveOpen) {
    // Prints a line for each manufacturing copy, with the number of bodies that have its volume. A
    // 2 means the copy itself and its plate, so the weld has left the plate in the same shape.
    // Weld bodies are left out first and cannot be counted by chance. A butt gives two lines, a
    // T-joint one.
    write("plates.js", R"(
        var bodies = QVOpen.find("").GetBodies().filter(function (body) { return !body.HasUserAttribute("Weld_Type"); });
        bodies.filter(function (body) { return body.HasUserAttribute("WELDINGJOINT"); }).forEach(function (copy) {
            print(bodies.filter(function (b) { return Math.abs(b.GetVolume() - copy.GetVolume()) < 1e-3; }).length);
        });)");
    // The runs of the program inherit this variable and find the table of the site by it. It is
    // taken back at the end of the test, as it would otherwise stay set for later tests in the
    // same process.
    setenv("KYWELD_DIR", in_build("").c_str(), 1);
    // An empty bevel stands for the table. The first row gives 97.3 * (1.9 * 11.7 + 9.4 * 9.4 *
    // tan 27.5) = 6638.52. A web leaning by 27 without a gap gives 97.3 * 9 * 9 * sin(37.5 - 27) /
    // (2 * cos 37.5 * cos 27) = 1015.91. Leaning the other way has to give the same volume, as the
    // weld goes to the other side.
    const struct {
        Point3 low, high; // of the plate beside or upon the first
        double thickness; // of the first
        std::string bevel, out, plates;
        double leans = 0;
    } cases[] = {
        {{200, 0, 0}, {310, 97.3, 11.7}, 11.7, " 27.5 2.3 1.9", "welded SPW1  6638.52 mm3\n", "2\n2\n"},
        {{71.3, 0, 11.7}, {82.6, 97.3, 93}, 11.7, " 37.5 2.3 1.9", "welded SPW1  5112.8 mm3\n", "2\n"},
        {{71.3, 0, 11.7}, {82.6, 97.3, 93}, 11.7, " 37.5 2.3 1.9", "welded SPW1  3236.07 mm3\n", "2\n", 27},
        {{71.3, 0, 11.7}, {82.6, 97.3, 93}, 11.7, " 37.5 2.3 1.9", "welded SPW1  3236.07 mm3\n", "2\n", -27},
        {{71.3, 0, 11.7}, {82.6, 97.3, 93}, 11.7, " 37.5 2.3 0", "welded SPW1  1015.91 mm3\n", "2\n", 27},
        {{200, 0, 0}, {310, 103, 24.3}, 24.3, "", "welded SPW1  11456.4 mm3\nwelded SPW2  10838.4 mm3\n", "2\n2\n"},
        {{200, 0, 0}, {310, 97.3, 16.7}, 9.3, "", "welded SPW1  4803.41 mm3\n", "2\n2\n"},
        {{200, 0, 0}, {310, 97.3, 31.3}, 8.3, "", "welded SPW1  3844.81 mm3\n", "2\n2\n"}};
    for (const auto& [low, high, thickness, values, out, plates, leans] : cases) {
        // Each row uses the same file name, because the joint is named after it, and so starts
        // from a file that does not exist.
        std::filesystem::remove(dir / "deck.prt");
        CONTEXT_set_root_part_quiet(PART_create(dir / "deck.prt", 0));
        // A second plate that begins above z = 0 stands on the first one. Then the first is marked
        // on its top, where the web is; plates side by side are marked below, at z = 0, where both
        // are flush whatever their thickness.
        plate({0, 0, 0}, {200, high.y, thickness}, low.z > 0 ? Z : -Z);
        if (leans == 0)
            plate(low, high, low.z > 0 ? X : -Z);
        else
            leaning_web(low, high, leans);
        CM_create_brep_frecs(CONTEXT_ask_work_part());
        close_all();
        // The option has to go to all three scripts alike: to the one that finds the joint, the
        // one that cuts and the one that welds.
        const std::string options = values.empty() ? " --check 1" : "";
        find_joints("deck.prt", options);
        EXPECT_HOLDS(bevel("deck.prt", "deck_0" + values + options), "taken off");
        const Outcome o = seam("run " + in_tree("app/scripts/groove.js") + " deck.prt deck_0 -o deck.prt" + options);
        EXPECT_EQ(o.out, out) << o.err;
        EXPECT_EQ(seam("run plates.js deck.prt").out, plates);
    }
    unsetenv("KYWELD_DIR");
}

// Two that are tapered down to the other's 12, one in four and so shortly that its bevel comes out behind the taper,
// and a rib of 12 whose draft is 3.6 degrees. None keeps a land, so that the grooves are triangles.
TEST_F(Bevels, AGrooveWeldFillsThoseOfPlatesThatAreNotEvenlyThick) {
    // Outlines are sections in Y and Z in millimetres, swept 97.3 along X, so that each expected
    // volume is 97.3 times an area.
    const auto bar = [](const joint::Outline& yz) { return shapes::swept(joint::flat(yz, {}, Y, Z), X * 97.3); };
    // The side of the rib comes in by 60 * tan 3.6 over its height of 60, so that its top is
    // narrower than its foot of 12.
    const double tan30 = std::tan(std::numbers::pi / 6), draft = 3.6 * std::numbers::pi / 180,
                 top = 12 - 60 * std::tan(draft);
    // The bevel rises as y = z * tan 30 from the root, and the taper as z = 12 + y / 4. They meet
    // at z = 12 / (1 - tan 30 / 4) = 14.024, which puts the toe at y = 8.097.
    const double toe = 12 * tan30 / (1 - tan30 / 4); // of the tapered plate
    // For the taper the weld is the triangle of the root, the toe at (toe, 12 + toe / 4) and the
    // other plate's corner at (-12 * tan 30, 12). In the short one the taper ends at 11.1, so the
    // bevel of 45 degrees comes out at (17.3, 17.3), on the flat top, and the triangle is 12 *
    // 17.3. The rib opens by 45 degrees less its draft, over 12 * 12 / 2 = 72.
    const struct {
        const char* name;
        BV_list plates;
        std::string values;
        double volume;
    } rows[] = {
        {"taper",
         {bar({{0, 0}, {90, 0}, {90, 20}, {32, 20}, {0, 12}}), bar({{-80, 0}, {0, 0}, {0, 12}, {-80, 12}})},
         " 30 0 0",
         97.3 / 2 * (toe * 12 + 12 * tan30 * (12 + toe / 4))},
        {"short",
         {bar({{0, 0}, {90, 0}, {90, 17.3}, {11.1, 17.3}, {0, 12}}), bar({{-80, 0}, {0, 0}, {0, 12}, {-80, 12}})},
         " 45 0 0",
         97.3 * 12 * 17.3},
        {"draft",
         {bar({{-70, -12}, {70, -12}, {70, 0}, {-70, 0}}), bar({{0, 0}, {12, 0}, {top, 60}, {0, 60}})},
         " 45 0 0",
         97.3 * 72 * std::tan(std::numbers::pi / 4 - draft)}};
    for (const auto& [name, plates, values, volume] : rows) {
        const std::string part = std::string(name) + ".prt", joint = std::string(name) + "_0";
        step(name, plates);
        seam(std::string("new ") + name + ".step " + part);
        find_joints(part);
        EXPECT_HOLDS(bevel(part, joint + values), "taken off");
        // Nothing is saved here, so the file still has its bevel but no weld. That lets taper.prt
        // be bevelled once more after the loop.
        const Outcome o = seam("run " + in_tree("app/scripts/groove.js") + " " + part + " " + joint);
        ASSERT_EQ(o.out.substr(0, 12), "welded SPW1 ") << o.err;
        EXPECT_NEAR(std::stod(o.out.substr(12)), volume, 1e-4 * volume);
    }
    // That of the tapered plate goes on up to its slope, 16 beside the root: 97.3 * 12 * 16 / 2.
    EXPECT_HOLDS(bevel("taper.prt", "taper_0 45 0 0"), "9340.8 mm3 taken off");
}

// A web of 11.3 stands 1.4 above its plate, and its bevel brings it down to the root opening.
TEST_F(Bevels, AGrooveWeldFillsNoMoreThanTheOpeningThatIsLeft) {
    // The web begins at 13.1 and the plate ends at 11.7. With a root opening smaller than these
    // 1.4 the web has to grow downwards before the bevel is cut, and that works only if the bevel
    // reaches up to the web that is there.
    CONTEXT_set_root_part_quiet(PART_create(dir / "deck.prt", 0));
    plate({0, 0, 0}, {200, 97.3, 11.7}, Z);
    plate({71.3, 0, 13.1}, {82.6, 97.3, 93}, X);
    CM_create_brep_frecs(CONTEXT_ask_work_part());
    close_all();
    const std::string scripts = "run " + in_tree("app/scripts/");
    ASSERT_EQ(seam(scripts + "joints.js deck.prt 3 -o deck.prt").status, 0);
    // Over a land of 11 only 0.3 of the thickness is bevelled, which rises by just 0.053. The
    // bevel would end at 0.753, in the added piece, and leave a notch below the web at 1.4.
    EXPECT_HOLDS(bevel("deck.prt", "deck_0 10 11 0.7"), // 0.7 + 0.3 * tan 10
                 "it ends 0.752898 above the floor, and the plate begins only at 1.4");
    // A bevel that was refused must leave no copy behind in the part.
    EXPECT_EQ(seam("show deck.prt").out.find("for manufacturing"), std::string::npos);

    CONTEXT_set_root_part_quiet(PART_create(dir / "leaning.prt", 0));
    plate({-60, 0, -13}, {90, 97.3, -1.2}, Z);
    // The plate's top lies at -1.2, that much below the foot. Over a land of 4.9 a depth of 13 -
    // 4.9 = 8.1 is bevelled, and the lean of 26 degrees uses up most of the angle of 33. At 23
    // degrees, less than the lean, nothing would open at all.
    leaning_web({0, 0, 0}, {13, 97.3, 80}, 26);
    CM_create_brep_frecs(CONTEXT_ask_work_part());
    close_all();
    ASSERT_EQ(seam(scripts + "joints.js leaning.prt 3 -o leaning.prt").status, 0);
    EXPECT_HOLDS(bevel("leaning.prt", "leaning_0 33 4.9 0"), // straight up, 8.1 * sin(33 - 26) / cos 33
                 "it ends 1.17703 above the floor, and the plate begins only at 1.2");
    EXPECT_HOLDS(bevel("leaning.prt", "leaning_0 23 4.9 0"), "the plate leans farther than its bevel opens");

    // Now the bevel reaches past the gap in the model, and the web comes down to an opening of
    // 0.7. The weld has to fill that and not the 1.4 of the model. It is only printed and not
    // saved, so the joint can be bevelled anew below.
    EXPECT_HOLDS(bevel("deck.prt", "deck_0 37.5 2.3 0.7"), "taken off");
    // 97.3 * (9 * 9 * tan 37.5 / 2 + 0.7 * 11.3)
    EXPECT_EQ(seam(scripts + "groove.js deck.prt deck_0").out, "welded SPW1  3793.41 mm3\n");
    EXPECT_HOLDS(bevel("deck.prt", "deck_0 37.5 2.3 0"), "taken off"); // it stands on the plate now
    const Outcome o = seam(scripts + "groove.js deck.prt deck_0 -o deck.prt");
    ASSERT_EQ(o.out.substr(0, 12), "welded SPW1 ");
    EXPECT_EQ(o.err, ""); // no note on the gap that the web has in the model
    EXPECT_NEAR(std::stod(o.out.substr(12)), 97.3 * 81 * std::tan(37.5 * degrees) / 2, 0.2);
}

// The thicker of two plates that share their middle plane is chamfered on both sides, and both have a double bevel.
TEST_F(Bevels, AGrooveWeldOnEachSideEndsLevelWithTheThinnerPlate) {
    // The plates are 9.3 and 16.7 thick around z = 0, so the thicker one stands out by (16.7 -
    // 9.3) / 2 = 3.7 on each side.
    CONTEXT_set_root_part_quiet(PART_create(dir / "deck.prt", 0));
    plate({0, 0, -4.65}, {200, 97.3, 4.65}, Z);
    plate({200, 0, -8.35}, {310, 97.3, 8.35}, Z);
    CM_create_brep_frecs(CONTEXT_ask_work_part());
    close_all();
    find_joints("deck.prt");
    // The steps of a side have to add up to the thickness of its plate: 3.1 + 2.1 + 4.1 = 9.3 for
    // the thinner, and with two chamfers of 3.7 the 16.7 of the thicker. The chamfer therefore
    // depends on which plate the side is, and is 0 for the one on the left.
    enter_steps("deck.prt", R"(
        ["First", "Second"].forEach(function (side) {
            var chamfer = middleOf(side).X > 200 ? 3.7 : 0;
            exit.SetSide(Exit.BodySide[side]);
            exit.SetEdgePrepValues(Exit.Positions.UpperChamfer, chamfer, 72);
            exit.SetEdgePrepValues(Exit.Positions.Upper, 3.1, 31.5);
            exit.SetEdgePrepValues(Exit.Positions.Middle, 2.1, 0);
            exit.SetEdgePrepValues(Exit.Positions.Lower, 4.1, 31.5);
            exit.SetEdgePrepValues(Exit.Positions.LowerChamfer, chamfer, 72);
        });
        values.SetRootopening(1.7);)");
    EXPECT_HOLDS(bevel("deck.prt", "deck_0"), "taken off");
    // 97.3 * (1.7 * 5.2 + 3.1 * 3.1 * tan 31.5) with the land, and 97.3 * (1.7 * 4.1 + 4.1 * 4.1 * tan 31.5)
    const Outcome o = seam("run " + in_tree("app/scripts/groove.js") + " deck.prt deck_0");
    // The first weld goes through the land, to a depth of 3.1 + 2.1 = 5.2, and the second one only
    // fills its own 4.1. So the root opening is counted once over the whole 9.3.
    EXPECT_EQ(o.out, "welded SPW1  1433.13 mm3\nwelded SPW2  1680.49 mm3\n") << o.err;
}

// A web of 13.1 leans by 17 degrees, 2.4 above its plate. Whichever side it leans to, it grows down to the plate with
// the tip of a land of 2.1, which is square to it.
TEST_F(Bevels, ReachTheirRootUnderALeaningPlateThatStandsOff) {
    const auto sine = [](double angle) { return std::sin(angle * degrees); };
    const auto cosine = [](double angle) { return std::cos(angle * degrees); };
    // The bevel is 13.1 - 2.1 = 11 deep, and the lean leaves 41 - 17 degrees of it open. The tip
    // of the land, square to the web, adds a small triangle. What the web grows over its gap of
    // 2.4 goes off again, so about 1.89 mm2 are taken in all, or 184 mm3 over the length.
    const double open = 11 * 11 * sine(41 - 17) / cosine(41) + 2.1 * 2.1 * sine(17),
                 taken = (open / 2 - 2.4 * 13.1) / cosine(17);
    for (const double lean : {17, -17}) {
        std::filesystem::remove(dir / "web.prt");
        CONTEXT_set_root_part_quiet(PART_create(dir / "web.prt", 0));
        plate({-60, 0, -13}, {90, 97.3, -2.4}, Z);
        leaning_web({0, 0, 0}, {13.1, 97.3, 80}, lean);
        CM_create_brep_frecs(CONTEXT_ask_work_part());
        close_all();
        ASSERT_EQ(seam("run " + in_tree("app/scripts/joints.js") + " web.prt 3 -o web.prt").status, 0);
        const std::string cut = bevel("web.prt", "web_0 41 2.1 0");
        // The program says "added" when the web grows by more than the bevel takes away. The sign
        // of the computed value decides what is expected, so that the test still holds with other
        // sizes.
        EXPECT_EQ(cut.find("added") != cut.npos, taken < 0) << cut;
        // The number stands behind the first pair of spaces, after the name of the body, and is
        // printed without a sign.
        EXPECT_NEAR(std::stod(cut.substr(cut.find("  "))), 97.3 * std::abs(taken), 0.05) << lean << ": " << cut;
    }
}

// The thinner plate has a bevel on both sides. In a section with the thicker one on the left of x = 0, the welds reach
// from the upper and lower corners of one plate to those of the other.
TEST_F(Bevels, OfUnequalPlatesAreFilledUpToBothTheirCorners) {
    const double slope = std::tan(28 * degrees);
    // The section beside a plate that is not cut: the gap as a strip, the triangle of the other
    // plate's bevel, and above both the triangle up to the wall's corner, which stands out by step
    // over a width of gap + depth * slope.
    const auto beside_wall = [&](double depth, double step, double gap) {
        return gap * depth + depth * depth * slope / 2 + step * (gap + depth * slope) / 2;
    };
    // The steps are upper bevel, land and lower bevel, for the thinner plate and then the thicker:
    // 5.7 + 5 = 10.7 and 5.7 + 10.4 = 16.1. Their lower triangle has corners at depths 5 and 10.4,
    // so its area is 5 * 10.4 * slope. In the second row the thicker plate is a plain wall that
    // stands out by 2.7 both above and below, as 16.1 - 10.7 = 2 * 2.7.
    const struct {
        double up, gap; // of the thicker plate, 16.1 thick; the other one has 10.7
        const char* steps;
        double upper, lower;
    } cases[] = {{0, 0, "[[5.7,0,5],[5.7,0,10.4]]", 5.7 * 5.7 * slope, 5 * 10.4 * slope},
                 {2.7, 1.9, "[[6.1,0,4.6],[0,16.1,0]]", beside_wall(6.1, 2.7, 1.9), beside_wall(4.6, 2.7, 1.9)}};
    for (const auto& [up, gap, steps, upper, lower] : cases) {
        std::filesystem::remove(dir / "deck.prt");
        CONTEXT_set_root_part_quiet(PART_create(dir / "deck.prt", 0));
        plate({0, 0, -10.7}, {110, 97.3, 0}, Z);
        plate({-120 - gap, 0, up - 16.1}, {-gap, 97.3, up}, Z);
        CM_create_brep_frecs(CONTEXT_ask_work_part());
        close_all();
        ASSERT_EQ(seam("run " + in_tree("app/scripts/joints.js") + " deck.prt 2 -o deck.prt").status, 0);
        // The thicker plate lies at negative X, and that chooses the second list of steps. The
        // middle step gets an angle of 0, the two others 28 degrees.
        enter_steps("deck.prt", "var given = " + std::string(steps) + R"(;
            ["First", "Second"].forEach(function (side) {
                exit.SetSide(Exit.BodySide[side]);
                ["Upper", "Middle", "Lower"].forEach(function (position, i) {
                    exit.SetEdgePrepValues(Exit.Positions[position], given[middleOf(side).X < 0 ? 1 : 0][i], i === 1 ? 0 : 28);
                });
            });)");
        EXPECT_HOLDS(bevel("deck.prt", "deck_0"), "taken off");
        const Outcome o = seam("run " + in_tree("app/scripts/groove.js") + " deck.prt deck_0");
        double first = 0, second = 0;
        // The blank after "mm3" in the pattern also takes the line break between the two welds. A
        // count of 2 proves that there were two of them.
        EXPECT_EQ(std::sscanf(o.out.c_str(), "welded SPW1 %lf mm3 welded SPW2 %lf", &first, &second), 2) << o.err;
        EXPECT_NEAR(first, 97.3 * upper, 0.1);
        EXPECT_NEAR(second, 97.3 * lower, 0.1);
    }
}

// The plates of 8.1 and 25.7 are flush at z = 0. Only the thinner one, O2, is bevelled; the end of
// the other serves as the upright wall of the groove. Hence the weld has the very volume that was
// cut, and nothing above the thinner plate's corner is filled.
TEST_F(Bevels, LeaveAPlateWholeThatIsFarThicker) {
    CONTEXT_set_root_part_quiet(PART_create(dir / "deck.prt", 0));
    plate({0, 0, 0}, {110, 97.3, 8.1}, -Z);
    plate({-120, 0, 0}, {0, 97.3, 25.7}, -Z);
    CM_create_brep_frecs(CONTEXT_ask_work_part());
    close_all();
    find_joints("deck.prt");
    EXPECT_HOLDS(bevel("deck.prt", "deck_0 45 1 0"), "O2  2452.45 mm3 taken off"); // 97.3 * 7.1^2 / 2
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/groove.js") + " deck.prt deck_0").out, "welded SPW1  2452.45 mm3");
}

// Three plates, flush on one side. A land is 2 mm high, and so the only face of 2 * 103 mm2.
TEST_F(Bevels, LandsOfUnequalPlatesFaceEachOther) {
    // Prints the height of each land's middle. The unary plus turns the rounded text back into a
    // number, so that -1.0000 is printed as -1.
    write("lands.js", R"(
        QVOpen.find("").GetBodies().forEach(function (body) {
            body.GetFaces().forEach(function (face) {
                if (Math.abs(face.GetArea() - 206) < 1e-6) print(+face.GetCentroid().Z.toFixed(4));
            });
        });)");
    // Builds three plates of 170 in a row, with the side at z = 0 in common, and cuts both joints.
    // The middle plate has a land at each end and the outer ones have one each, which makes four
    // lines.
    const auto lands = [&](const std::array<double, 3>& thickness, double up, const std::string& values,
                           const std::string& options) {
        std::filesystem::remove(dir / "deck.prt");
        CONTEXT_set_root_part_quiet(PART_create(dir / "deck.prt", 0));
        for (std::size_t i = 0; i < 3; ++i) {
            const double x = 170.0 * double(i), t = thickness[i];
            plate({x, 0, up > 0 ? 0 : -t}, {x + 170, 103, up > 0 ? t : 0}, {0, 0, -up});
        }
        CM_create_brep_frecs(CONTEXT_ask_work_part());
        close_all();
        find_joints("deck.prt", options);
        for (const std::string joint : {"deck_0", "deck_1"}) bevel("deck.prt", joint + values + options);
        return seam("run lands.js deck.prt").out;
    };
    setenv("KYWELD_DIR", in_build("").c_str(), 1);
    // By entered values the land of 2 begins at the flush side, so its middle is 1 away from z = 0
    // on every plate. In the second row the table chooses a V on both sides and puts the lands at
    // half the thickness of the thinnest plate, 21.2 / 2 = 10.6. Lands that face each other must
    // print equal numbers, whatever the thickness of their plates.
    const struct {
        std::array<double, 3> thickness;
        double up;
        const char *entered, *by_table; // the middles of the lands, from where the plates are flush
    } cases[] = {{{9.3, 11.7, 26.4}, -1, "-1\n-1\n-1\n-1\n", "-1\n-1\n-1\n-1\n"},    // the last plate is tapered, too
                 {{23.1, 21.2, 24}, 1, "1\n1\n1\n1\n", "10.6\n10.6\n10.6\n10.6\n"}}; // double V
    for (const auto& [thickness, up, entered, by_table] : cases) {
        EXPECT_EQ(lands(thickness, up, " 31 2 1.5", ""), entered);
        EXPECT_EQ(lands(thickness, up, "", " --check 1"), by_table);
    }
    unsetenv("KYWELD_DIR");
}

// The upright plate stands above the edge of the level one with a gap of 1, and both are 10 thick
// and end flush at x = 300. The groove opens outwards, and each plate gives a triangle of 8 * 8 /
// 2.
TEST_F(Bevels, BothPlatesOfACornerWithAGapAreCutAndWelded) {
    CONTEXT_set_root_part_quiet(PART_create(dir / "corner.prt", 0));
    plate({0, 0, 0}, {300, 200, 10}, Z);
    plate({290, 0, 11}, {300, 200, 110}, X);
    CM_create_brep_frecs(CONTEXT_ask_work_part());
    close_all();
    ASSERT_EQ(seam("run " + in_tree("app/scripts/joints.js") + " corner.prt 2 -o corner.prt").status, 0);
    const std::string cut = bevel("corner.prt", "corner_0 45 2 0"); // 8 deep: 32 mm2 along 200
    EXPECT_HOLDS(cut, "O3  6400 mm3 taken off\nO2  6400 mm3 taken off\n");
    const std::string weld = "run " + in_tree("app/scripts/groove.js") + " corner.prt corner_0";
    // Two triangles of 6400 and the gap of 10 * 1 * 200 = 2000. The run saves nothing, so the
    // joint is free for other steps below.
    EXPECT_EQ(seam(weld).out, "welded SPW1  14800 mm3\n"); // with the gap of 10 by 1
    // The other plate goes on behind the corner, so there is no groove on the inner side.
    enter_steps("corner.prt", R"(
        exit.SetSide(Exit.BodySide.First);
        exit.SetEdgePrepValues(Exit.Positions.Upper, 4, 45);
        exit.SetEdgePrepValues(Exit.Positions.Lower, 4, 45);)");
    const Outcome inside = seam(weld);
    // No weld at all is made: the one that would fit on the outer side is not left behind when the
    // other is refused.
    EXPECT_EQ(inside.out, "");
    EXPECT_HOLDS(inside.err, "a plate has no even thickness there");
}

TEST_F(Bevels, ScriptsEnterCutUndoAndReplay) {
    make_frame();
    // The expected lines follow the script. Asking for curves fails before a joint is chosen. A
    // commit with 8 of the 10 mm given fails with a code of its own for each side, until the land
    // of 2 makes up the thickness. The cut then adds two copies, 600000 and 400000 less 5695.04
    // each, to the bodies of 1240000, which gives 2228610. Undo removes the copies and redo brings
    // them back.
    EXPECT_EQ(run("frame.prt", R"(
        var manager = QVOpen.Weld.WeldManager(part), E = QVOpen.Weld.JointExitBuilder;
        var butt = features().GetContents().filter(function (f) { return f.GetUserAttribute("ID") === "frame_1"; })[0];
        var values = manager.CreateEdgePrepValuesBuilder();
        print(code(function () { values.RecreateCurves(); }) !== 0);
        values.GetJoint().Add(butt.GetCurves()[0]);
        values.ReadEdgePrepValues(butt);
        var exit = values.GetJointexitbuilder();
        [E.BodySide.First, E.BodySide.Second].forEach(function (side) {
            exit.SetSide(side);
            exit.SetEdgePrepValues(E.Positions.Upper, 8, 30);
            print(code(function () { values.Commit(); }));
            exit.SetEdgePrepValues(E.Positions.Middle, 2, 0);
        });
        QVOpen.setProperty(values, "root_opening", 2);
        values.RecreateCurves();
        print(values.GetSegmentFromIndex(-3).GetLength());
        values.Commit();
        values.Destroy();

        function total() { return Math.round(part.GetBodies().reduce(function (v, b) { return v + b.GetVolume(); }, 0)); }
        session.SetUndoMark(true, "cut");
        var b = manager.CreateEdgePrepBuilder(null);
        b.GetWeldobjects().Add(butt);
        b.Commit();
        print(b.GetCommittedObjects().length, QVOpen.getProperty(b, "error_code"), b.GetNoResultsInfo().length);
        b.Destroy();
        print(total());
        session.UndoToMark("cut");
        print(total());
        session.Redo();
        print(total());
    )"),
              "true\n3630163\n3630164\n2\n2 0 0\n2228610\n1240000\n2228610\n");
}

TEST_F(Bevels, ComeAndGoWithTheSegmentsOfTheirJoint) {
    make_frame();
    make_inch_assembly();
    // Counts the preparations and adds up the volumes in the part and in the parts of its
    // components, since in an assembly the cuts lie in the files of the plates. Splitting doubles
    // the number of cuts and joining halves it, but the volume stays, as the pieces together are
    // as long as the joint. Deleting the joint takes cuts and copies away, and undo restores them.
    const std::string steps = R"(
        var manager = QVOpen.Weld.WeldManager(part), J = QVOpen.Weld.WeldJointBuilder;
        var butt = features().GetContents().filter(function (f) { return f.GetUserAttribute("Joint_Type") === "Butt"; })[0];
        var parts = [part].concat(part.GetComponents().map(function (c) { return c.GetPrototype(); }));
        function cuts() {
            var n = 0, volume = 0;
            parts.forEach(function (p) {
                p.GetBodies().forEach(function (b) { volume += b.GetVolume(); });
                n += features(p).GetContents().filter(function (f) { return f.GetFeatureType() === "WELD_PREPARATION"; }).length;
            });
            print(n, volume.toFixed(2));
        }
        function split(option) {
            var b = manager.CreateJointBuilder(butt);
            b.SetSplitoption(option);
            b.Split();
            b.Commit();
            b.Destroy();
            cuts();
        }
        split(J.SplitTypes.EqualSegments);
        split(J.SplitTypes.None);
        session.SetUndoMark(true, "delete");
        QVOpen.Update.LogForDeletion([butt]);
        QVOpen.Update.Run();
        cuts();
        session.UndoToMark("delete");
        cuts();)";
    bevel("frame.prt", "frame_1 30 2 2");
    // Two segments with two plates each make four cuts, and one segment makes two.
    EXPECT_EQ(run("frame.prt", steps), "4 2228609.92\n2 2228609.92\n0 1240000.00\n2 2228609.92\n");
    bevel("top.prt", "top_0 37.5 0.125 0.125");
    // The script is the same, but here the assembly is not saved as itself. What is done to the
    // joint then leaves the cuts in the plates' own files alone.
    EXPECT_EQ(run("top.prt", steps), "2 62.64\n2 62.64\n2 62.64\n2 62.64\n"); // another assembly has no say in them
    // With top.prt saved over itself its plates follow. Two plates of 16 and two copies of 15.3184
    // make 62.64.
    EXPECT_EQ(seam("run script.js top.prt -o top.prt").out,
              "4 62.64\n2 62.64\n0 32.00\n2 62.64\n"); // plates of 16 in3, without copies
}

// Plates of 12.7: over a land of 2.3 the bevel takes 10.4 * 10.4 * tan 31 / 2 + 0.55 * 12.7 = 39.479 off the section.
TEST_F(Bevels, BelongToTheJointOfOneAssembly) {
    make_assembly({{"left", {-97, 0, -12.7}, {0, 183, 0}, Z}, {"right", {0, 0, -12.7}, {113, 183, 0}, Z}});
    find_joints("top.prt");
    // A plate counts as cut when its file shows a manufacturing copy. The folder needs its slash,
    // and an empty one means dir itself. The result is a plain character pointer, so it is
    // compared as a string.
    const auto left = [&](const char* folder) {
        const std::string shown = seam(std::string("show ") + folder + "left.prt").out;
        return shown.find("for manufacturing") == shown.npos ? "whole" : "cut";
    };
    const std::string cut = "C2/O2  7224.76 mm3 taken off\nC3/O2  7224.76 mm3 taken off\n",
                      take_away = "run " + in_tree("app/scripts/delete.js") + " ";
    std::filesystem::copy(dir / "left.prt", dir / "left_before");
    ASSERT_EQ(bevel("top.prt", "top_0 31 2.3 1.1"), cut);
    // There are now three assemblies: top.prt, a copy beside the same plates, and one in another
    // folder with its own copies of the plates. Each deletes its joint, and only the one whose
    // plates they are may take the cuts out.
    std::filesystem::create_directory(dir / "elsewhere");
    for (const char* file : {"top", "left", "right"})
        std::filesystem::copy(dir / (file + std::string(".prt")), dir / "elsewhere");
    std::filesystem::copy(dir / "top.prt", dir / "copy.prt");

    EXPECT_EQ(seam(take_away + "copy.prt top_0 -o copy.prt").out, "deleted top_0\n");
    EXPECT_STREQ(left(""), "cut");
    // The joint is deleted from top.prt, but the result goes to another file. On disk top.prt
    // still has its joint, so its plates stay cut.
    EXPECT_EQ(seam(take_away + "top.prt top_0 -o saved_as.prt").out, "deleted top_0\n");
    EXPECT_STREQ(left(""), "cut");
    // This one finds the plates that lie beside it. Its own left plate becomes whole, while the
    // one in dir must not be touched.
    EXPECT_EQ(seam(take_away + "elsewhere/top.prt top_0 -o elsewhere/top.prt").out, "deleted top_0\n");
    EXPECT_STREQ(left("elsewhere/"), "whole");
    EXPECT_STREQ(left(""), "cut");

    // An older file of a plate comes back.
    std::filesystem::copy(dir / "left_before", dir / "left.prt", std::filesystem::copy_options::overwrite_existing);
    EXPECT_HOLDS(seam("show top.prt").out, "note 3630288");
    EXPECT_EQ(bevel("top.prt", "top_0"), cut);
    EXPECT_EQ(seam("show top.prt").out.find("note 3630288"), std::string::npos);

    // Unlike the copy before, the renamed file takes the place of the old one, which no longer
    // exists. It keeps its hold on the cuts, and they go with the joint.
    std::filesystem::rename(dir / "top.prt", dir / "renamed.prt");
    EXPECT_EQ(seam(take_away + "renamed.prt top_0 -o renamed.prt").out, "deleted top_0\n");
    EXPECT_STREQ(left(""), "whole");
}

// Both plates keep what a copy of their assembly had cut into them, which nobody can open any more.
TEST_F(Bevels, OfAnAssemblyThatIsGoneAreNamedAndCanBeDeleted) {
    make_assembly({{"left", {-97, 0, -12.7}, {0, 183, 0}, Z}, {"right", {0, 0, -12.7}, {113, 183, 0}, Z}});
    find_joints("top.prt");
    std::filesystem::copy(dir / "top.prt", dir / "copy.prt");
    // Cut through the copy at 43 degrees, the plates have lost more than the 31 degrees of top.prt
    // would take over the same land and gap. So top.prt finds nothing left to take off, and its
    // output says 0.
    bevel("copy.prt", "top_0 43 2.3 1.1");
    std::filesystem::remove(dir / "copy.prt");
    EXPECT_HOLDS(bevel("top.prt", "top_0 31 2.3 1.1"), "C2/O2  0 mm3 taken off");
    const std::string told = "that is not open; if that is gone, delete ", all = seam("show top.prt").out;
    const std::size_t at = all.find(told);
    ASSERT_NE(at, all.npos) << all;
    // Takes the rest of the line behind the advice, a list of names with blanks between them. Each
    // has the file before the colon and the feature behind it.
    std::istringstream names(all.substr(at + told.size(), all.find('\n', at) - at - told.size()));
    for (std::string name; names >> name;) { // "left.prt:O29,"
        const std::string file = name.substr(0, name.find(':')), number = name.substr(name.find(':') + 1);
        // Such a preparation belongs to the file of the plate. On the assembly the script refuses
        // and names the file to use, and there it works with the number alone, without the comma
        // that may follow it.
        EXPECT_HOLDS(seam("run " + in_tree("app/scripts/delete.js ") + "top.prt " + name).err, "run this on " + file);
        EXPECT_HOLDS(seam("run " + in_tree("app/scripts/delete.js ") + file + " " + number.substr(0, number.find(',')) +
                          " -o " + file)
                         .out,
                     "deleted O");
    }
    // Once the foreign cuts are gone the joint takes its full volume, and no note is left.
    EXPECT_HOLDS(bevel("top.prt", "top_0"), "C2/O2  7224.76 mm3 taken off\nC3/O2  7224.76 mm3 taken off\n");
    EXPECT_EQ(seam("show top.prt").out.find("note "), std::string::npos);
}

TEST_F(Bevels, AreKnownToTheJointOfAnOlderFile) {
    make_assembly({{"left", {-97, 0, -12.7}, {0, 183, 0}, Z}, {"right", {0, 0, -12.7}, {113, 183, 0}, Z}});
    find_joints("top.prt");
    std::filesystem::copy(dir / "top.prt", dir / "before");
    bevel("top.prt", "top_0 31 2.3 1.1");
    // The assembly goes back to the state in which its joint had no bevel, while the plates keep
    // theirs. Cutting the same sizes again must take those cuts over: the volume is that of one
    // bevel, and nothing is reported as foreign or left behind.
    std::filesystem::copy(dir / "before", dir / "top.prt", std::filesystem::copy_options::overwrite_existing);
    EXPECT_EQ(bevel("top.prt", "top_0 31 2.3 1.1"), "C2/O2  7224.76 mm3 taken off\nC3/O2  7224.76 mm3 taken off\n");
    EXPECT_EQ(seam("show top.prt").out.find("note "), std::string::npos);
}

TEST_F(Bevels, OfOtherSizesAreToldToTheWeldThatFillsThem) {
    make_assembly({{"left", {-97, 0, -12.7}, {0, 183, 0}, Z}, {"right", {0, 0, -12.7}, {113, 183, 0}, Z}});
    find_joints("top.prt");
    bevel("top.prt", "top_0 31 2.3 1.1");
    ASSERT_EQ(seam("run " + in_tree("app/scripts/groove.js") + " top.prt top_0 -o top.prt").status, 0);
    // The weld was made for 31 degrees. A wider and a narrower bevel have to bring the note, and
    // the matching one between them has to take it away again.
    for (const char* angle : {"43", "31", "27.3"}) {
        write("angle.js", std::string(R"(
            var root = QVOpen.find(""), values = QVOpen.Weld.WeldManager(root).CreateEdgePrepValuesBuilder();
            var joint = QVOpen.Features.FeatureCollection(root).GetContents().filter(function (f) { return /WELD_JOINT/.test(f.GetFeatureType()); })[0];
            values.GetJoint().Add(joint.GetCurves()[0]);
            values.ReadEdgePrepValuesFromCurve(joint.GetCurves()[0]);
            values.SetSingleBevel({Angle: )") +
                              angle + R"(, Land: 2.3, RootOpening: 1.1});
            values.SetValuesoption(QVOpen.Weld.EdgePrepValuesBuilder.Option.Entered);
            values.Commit();
            values.Destroy();)");
        EXPECT_EQ(seam("run angle.js top.prt -o top.prt").status, 0);
        EXPECT_EQ(seam("run " + in_tree("app/scripts/reconnect.js") + " top.prt -o top.prt").status,
                  0); // builds it anew
        // Both sides are truth values: the note is missing exactly when the angle is 31.
        EXPECT_EQ(seam("show top.prt").out.find("note 3630294") == std::string::npos, angle == std::string("31"))
            << angle;
    }
}

// A bar grows by 2 on both sides, in its own file, while the assembly is closed. The groove weld has a copy of it
// there, and takes 5 * 5 / 2 * 80 off that.
TEST_F(Bevels, AndGroovesFollowABarWhoseMiddleStaysWhereItWas) {
    // Half the thickness lies on each side of z = 0, so that the bar grows evenly and the middle
    // of its end, where the joint is, stays in place.
    const auto bar = [](double t) { return BV_BODY_create_solid_block({0.15, 0, -t / 2}, Z, X, 0.3, 0.08, t); };
    part("column", {BV_BODY_create_solid_block({-0.0075, 0, -0.06}, Z, X, 0.015, 0.15, 0.12)});
    part("bar", {bar(0.008)});
    step("thicker", {bar(0.012)});
    assembly("top", {"column", "bar"});
    find_joints("top.prt");
    bevel("top.prt", "top_0 45 3 0");
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/groove.js") + " top.prt top_0 -o top.prt").out, "1000 mm3");
    seam("run " + in_tree("app/scripts/replace.js") + " bar.prt part thicker.step -o bar.prt");
    // The column ends at x = 0, so only the bar reaches beyond 290. Its new volume is 300 * 80 *
    // 12 = 288000, less the 1000 of the bevel that is still 5 deep.
    write("copy.js", R"(QVOpen.find("").GetBodies().forEach(function (b) {
        if (b.GetBox().Max.X > 290) print(b.GetVolume().toFixed(1));
    });)");
    EXPECT_EQ(seam("run copy.js top.prt").out, "287000.0\n");
}

// The plates belong to both files, and have both cuts: that of 20 degrees lies within the other one.
TEST_F(Bevels, OfOtherAssembliesAreToldWhereTheyCutFarther) {
    make_assembly({{"left", {-97, 0, -12.7}, {0, 183, 0}, Z}, {"right", {0, 0, -12.7}, {113, 183, 0}, Z}});
    find_joints("top.prt");
    const std::string farther = "A plate is cut farther here than the joint tells";
    const auto is_told = [&](const char* file) {
        return seam(std::string("show ") + file).out.find(farther) != std::string::npos;
    };
    EXPECT_EQ(bevel("top.prt", "top_0 31 2.3 1.1").find(farther), std::string::npos);
    std::filesystem::copy(dir / "top.prt", dir / "copy.prt");
    EXPECT_FALSE(is_told("copy.prt")); // it tells what is cut, though not for it
    // The plates keep the cut of 31 degrees that belongs to top.prt, so the trial with 20 degrees
    // takes off nothing more. Its output and its file have to say that the plate is cut farther
    // than its own joint tells, while top.prt, whose joint made that cut, must stay silent.
    const Outcome o = seam("run " + in_tree("app/scripts/bevel.js") + " top.prt top_0 20 2.3 1.1 -o trial.prt");
    EXPECT_HOLDS(o.out, "C2/O2  0 mm3 taken off");
    EXPECT_HOLDS(o.out, farther);
    EXPECT_TRUE(is_told("trial.prt"));
    EXPECT_FALSE(is_told("top.prt"));
    // Now the roles change. The plates are cut wider for top.prt, and the copy still remembers 31
    // degrees, so it is the copy that has to tell.
    bevel("top.prt", "top_0 44 3.1 0.7");
    EXPECT_TRUE(is_told("copy.prt"));

    // The cut of a web runs across the joint of its flange, and is no other bevel there.
    make_assembly_of_tee();
    find_joints("tee.prt");
    for (const char* joint : {"tee_0 45 2 1", "tee_1 45 2 1"}) bevel("tee.prt", joint);
    EXPECT_FALSE(is_told("tee.prt"));
}

// The other bevel takes 183 * (9.6 * 9.6 * tan 44 / 2 + 0.35 * 12.7) = 8956.72.
TEST_F(Bevels, FollowTheirJointWhateverItsPlatesHaveMissed) {
    make_assembly({{"left", {-97, 0, -12.7}, {0, 183, 0}, Z}, {"right", {0, 0, -12.7}, {113, 183, 0}, Z}});
    find_joints("top.prt");
    write("idle.js", "");
    // Opens and saves the assembly with a script that does nothing, which is what brings its
    // plates up to date, and then reads the left plate alone. Without a copy for manufacturing the
    // whole plate counts as the rest, so the loss is 0. The number is cut out from the last blank
    // before its unit.
    const auto lost = [&](double volume) { // by the file of the left plate, once the assembly was saved
        EXPECT_EQ(seam("run idle.js top.prt -o top.prt").err, "");
        const std::string shown = seam("show left.prt").out;
        const auto copy = shown.find(" mm3  for manufacturing");
        const double plate = 97 * 183 * 12.7,
                     rest = copy == shown.npos ? plate : std::stod(shown.substr(shown.rfind(' ', copy - 1)));
        // Volumes are printed with six digits, 218213 for 218212.9, so the difference can be off
        // by half a cubic millimetre.
        return std::abs(plate - rest - volume) < 1;
    };
    // Does it once through run(), which leaves the script in script.js, and once more with the
    // assembly saved over itself, so that the plates get the change.
    const auto suppress = [&](const char* what) {
        run("top.prt", std::string("features().GetContents()[0].") + what + "(); QVOpen.Update.Run();");
        EXPECT_EQ(seam("run script.js top.prt -o top.prt").status, 0);
    };
    const auto overwrite = std::filesystem::copy_options::overwrite_existing;
    bevel("top.prt", "top_0 31 2.3 1.1");
    EXPECT_TRUE(lost(7224.76));
    std::filesystem::copy(dir / "left.prt", dir / "older");
    bevel("top.prt", "top_0 44 3.1 0.7");
    EXPECT_TRUE(lost(8956.72));
    // The left plate comes back with the smaller bevel of 31 degrees. Saving the assembly has to
    // give it the present one.
    std::filesystem::copy(dir / "older", dir / "left.prt", overwrite);
    EXPECT_TRUE(lost(8956.72));
    suppress("Suppress");
    EXPECT_TRUE(lost(0));
    suppress("Unsuppress");
    EXPECT_TRUE(lost(8956.72));

    // The joint is suppressed, and later deleted, while the file of the left plate is away. Once
    // the file is back, the next save of the assembly has to take out the cut that could not be
    // removed at the time.
    std::filesystem::rename(dir / "left.prt", dir / "away");
    suppress("Suppress");
    std::filesystem::rename(dir / "away", dir / "left.prt");
    EXPECT_TRUE(lost(0));
    suppress("Unsuppress");
    EXPECT_TRUE(lost(8956.72));

    std::filesystem::rename(dir / "left.prt", dir / "away");
    EXPECT_EQ(seam("run " + in_tree("app/scripts/delete.js") + " top.prt top_0 -o top.prt").out, "deleted top_0\n");
    std::filesystem::rename(dir / "away", dir / "left.prt");
    // This look at the plate has to come before lost(), which saves the assembly and so removes
    // the copy.
    EXPECT_HOLDS(seam("show left.prt").out, "for manufacturing"); // alone it knows nothing of it
    EXPECT_TRUE(lost(0));
    EXPECT_EQ(seam("show left.prt").out.find("for manufacturing"), std::string::npos);
}

TEST_F(Bevels, PlatesOfAnAssemblyKeepTheirCutsWhenOpenedAlone) {
    make_inch_assembly();
    // Over a land of 0.125 the depth is 0.375: 8 * (0.375 * 0.375 * tan 37.5 / 2 + 0.0625 * 0.5) =
    // 0.681621.
    EXPECT_EQ(bevel("top.prt", "top_0 37.5 0.125 0.125"),
              "C2/O2  0.681621 in3 taken off\nC3/O2  0.681621 in3 taken off\n");
    write("idle.js", "QVOpen.find('').GetBodies().forEach(function (b) { print(b.GetVolume().toFixed(6)); });");
    // The plate is opened and saved without its assembly. Its cut has to stay, though the joint it
    // follows is not there: 16 - 0.681621 = 15.318379 for the copy.
    const Outcome alone = seam("run idle.js right.prt -o right.prt");
    EXPECT_EQ(alone.out + alone.err, "16.000000\n15.318379\n");
    EXPECT_HOLDS(listing("right.prt"), "15.3184 in3  for manufacturing");
    EXPECT_EQ(bevel("top.prt", "top_0 45 0.125 0"), "C2/O2  0.5625 in3 taken off\nC3/O2  0.5625 in3 taken off\n");
}

TEST_F(Bevels, GoFromThePlatesOfAnAssemblyWithTheirJoint) {
    make_inch_assembly();
    bevel("top.prt", "top_0 37.5 0.125 0.125");
    const Outcome o = seam("run " + in_tree("app/scripts/delete.js") + " top.prt top_0 -o top.prt");
    EXPECT_EQ(o.out + o.err, "deleted top_0\n");
    // Both the preparation and the copy have to go from the plate's own file; a copy alone would
    // still be listed as a body for manufacturing.
    for (const char* left_over : {"Weld Preparation", "for manufacturing"})
        EXPECT_EQ(listing("left.prt").find(left_over), std::string::npos) << left_over;
    find_joints("top.prt");
    // The name top_0 is free again, and the new joint cuts whole plates: 8 * 0.375 * 0.375 / 2 =
    // 0.5625.
    EXPECT_EQ(bevel("top.prt", "top_0 45 0.125 0"), "C2/O2  0.5625 in3 taken off\nC3/O2  0.5625 in3 taken off\n");
}

// Where the left one gets thicker it keeps its V of 7.5 mm over a land of 2, by the table with a taper of 6 at 76
// degrees behind it. Entered steps are told to be too short.
TEST_F(Bevels, FollowAThickerPlate) {
    setenv("KYWELD_DIR", in_build("").c_str(), 1);
    // The plates start at 9.5 thick, and the left one becomes 15.5 while the tops stay level. With
    // the table the steps are worked out again for the new thickness; entered ones stay as given,
    // and then add up to less than the plate.
    for (const bool by_table : {true, false}) {
        for (const double thickness : {9.5, 15.5}) {
            const BV_ENTITY_t body =
                BV_BODY_create_solid_block({0.1, 0.05, -thickness / 1000}, Z, X, 0.2, 0.1, thickness / 1000);
            step(thickness > 10 ? "thick" : "thin", {body});
        }
        // Both rounds use the same names, so the files of the first must not be there in the
        // second.
        for (const std::string name : {"top", "left", "right"}) std::filesystem::remove(dir / (name + ".prt"));
        for (const std::string name : {"left", "right"}) {
            seam("new thin.step " + name + ".prt");
            for (const char* written : {"O2/F.6 MOLD_FACE YES", "O2 THICKNESS 9.5"})
                seam("run " + in_tree("app/scripts/attribute.js") + " " + name + ".prt " + written + " -o " + name +
                     ".prt");
        }
        const tag_t top = PART_create(dir / "top.prt", 0);
        OCC_add_component(top, dir / "left.prt", Matrix4{}, "left");
        OCC_add_component(top, dir / "right.prt", get_translation_matrix(200, 0, 0), "right");
        close_all();
        const std::string options = by_table ? " --check 1" : "";
        find_joints("top.prt", options);
        bevel("top.prt", "top_0" + (by_table ? options : " 30 2 2"));
        const Outcome o =
            seam("run " + in_tree("app/scripts/replace.js") + " top.prt C2 thick.step 15.5 -o top.prt" + options);
        // Spelled out as a whole, because the user is meant to run it: the sizes are those that
        // were entered before, and it saves over the same assembly.
        const std::string misfit = "top_0  has steps for another thickness; these commands give it new ones:\n  " +
                                   in_build("seam") + " run " + in_tree("app/scripts/bevel.js") +
                                   " top.prt top_0 30 2 2 -o top.prt\n";
        EXPECT_EQ(o.out, "replaced C2\n" + (by_table ? "" : misfit) +
                             "it lies in left.prt: every assembly that has this part shows the new shape\n");
        // 9.5 * 1 + 7.5 * 7.5 * tan 30 / 2 = 25.738; and 6 * (1 + 7.5 * tan 30) + 6 * 6 * tan 76 / 2 = 104.175
        EXPECT_HOLDS(bevel("top.prt", "top_0" + options), by_table ? "C2/O2  12991.3 mm3 taken off" : misfit);
    }
    unsetenv("KYWELD_DIR");
}

TEST_F(Bevels, OfOnePlateAreCutAnewByTheSameCommands) {
    make_assembly({{"left", {0, 0, -9.3}, {120, 97.3, 0}, Z},
                   {"middle", {120, 0, -9.3}, {260, 97.3, 0}, Z},
                   {"right", {260, 0, -9.3}, {371, 97.3, 0}, Z}});
    // Replaces the middle plate, C3, which has a joint at each end. Both no longer fit, and the
    // program names them in one message and in one set of commands: first the welds are deleted,
    // then both are bevelled, then welded.
    step("thick", {BV_BODY_create_solid_block({0.19, 0.04865, -0.0113}, Z, X, 0.14, 0.0973, 0.0113)});
    find_joints("top.prt");
    bevel("top.prt", "top_0 top_1 31 2.1 0");
    seam("run " + in_tree("app/scripts/groove.js") + " top.prt top_0 top_1 -o top.prt");
    const std::string told = seam("run " + in_tree("app/scripts/replace.js") + " top.prt C3 thick.step -o top.prt").out;
    EXPECT_HOLDS(told, "top_0 top_1  has steps for another thickness; these commands give them new ones:\n");
    for (const char* command : {"delete.js top.prt SPW2 SPW3 -o", "bevel.js top.prt top_0 top_1 31 2.1 0 -o",
                                "groove.js top.prt top_0 top_1 -o"})
        EXPECT_HOLDS(told, command);
}

// The joint runs along the top. One plate becomes thicker upwards, and then ends 25 mm before the other one.
TEST_F(Bevels, TellWhyPlatesThatWereReplacedNoLongerFitThem) {
    make_assembly({{"left", {0, 0, -9.3}, {120, 97.3, 0}, Z}, {"right", {120, 0, -9.3}, {260, 97.3, 0}, Z}});
    // This plate keeps its underside at -9.3 and is 12.4 thick, so its top rises to 3.1. The other
    // begins at x = 145 and leaves 25 free behind the joint at 120.
    step("thick", {BV_BODY_create_solid_block({0.19, 0.04865, -0.0093}, Z, X, 0.14, 0.0973, 0.0124)});
    step("away", {BV_BODY_create_solid_block({0.2025, 0.04865, -0.0093}, Z, X, 0.115, 0.0973, 0.0093)});
    find_joints("top.prt");
    EXPECT_HOLDS(bevel("top.prt", "top_0 31 2.1 1.1"), "taken off");
    const std::string scripts = "run " + in_tree("app/scripts/");
    EXPECT_EQ(seam(scripts + "groove.js top.prt top_0 -o top.prt").err, "");
    // Not saved, so that the next two replacements start from the same welded assembly.
    const Outcome thick = seam(scripts + "replace.js top.prt C3 thick.step");
    EXPECT_HOLDS(thick.out + thick.err, "The lands of the joint lie 3.1 out of line, as its plates are flush on their "
                                        "other side now: delete the joint, and find it anew");
    // Saved under another name, the commands have to speak of the new file, and of the joint by
    // the name that it would get when it is found there.
    const Outcome renamed = seam(scripts + "replace.js top.prt C3 thick.step -o new.prt");
    EXPECT_HOLDS(renamed.out, "bevel.js new.prt new_0 31 2.1 1.1 -o new.prt\n"); // as joints.js names it there
    seam(scripts + "replace.js top.prt C3 away.step -o top.prt");
    EXPECT_HOLDS(seam(scripts + "reconnect.js top.prt").out, "\nSPW1: A wall of the groove"); // named once
}

// The groove weld has cut away the edge from which the upright plate was bevelled.
TEST_F(Bevels, OfAWeldedTJointFitAsLongAsItsPlateIsAsThick) {
    // A lug of the given thickness stands on a deck, centred on the same line for both
    // thicknesses.
    const auto write_plates = [&](const std::string& name, double t) {
        const BV_ENTITY_t deck = BV_BODY_create_solid_block({0.1, 0.07, -0.012}, Z, X, 0.213, 0.147, 0.012);
        const BV_ENTITY_t lug = BV_BODY_create_solid_block({0.1, 0.07, 0}, Z, X, 0.173, t, 0.097);
        step(name, {deck, lug});
    };
    write_plates("old", 0.0147);
    write_plates("thicker", 0.0173);
    // The first figure of the gap goes into the file name, lug0 or lug1, and so into the name of
    // the joint.
    for (const std::string gap : {"0", "1.3"}) {
        const std::string part = "lug" + gap.substr(0, 1) + ".prt";
        seam("new old.step " + part);
        find_joints(part);
        bevel(part, part.substr(0, 4) + "_0 43 2.1 " + gap);
        EXPECT_HOLDS(
            seam("run " + in_tree("app/scripts/groove.js ") + part + " " + part.substr(0, 4) + "_0 -o " + part).out,
            "welded SPW1");
        const std::string replace = "run " + in_tree("app/scripts/replace.js ") + part + " part ";
        // The same shape again must bring no complaint, although the edge that the bevel started
        // from is no longer in the welded model. Only the thicker lug may be told to need new
        // steps.
        EXPECT_EQ(seam(replace + "old.step -o new.prt").out, "replaced part\n") << gap;
        EXPECT_HOLDS(seam(replace + "thicker.step -o new.prt").out, "_0  has steps for another thickness");
    }
}

// The old weld has to go first. Each plate loses 1.15 * 17.3 + 15.4 * 15.4 * tan 31 / 2 = 91.145 of its section.
TEST_F(Bevels, OfAWeldedJointAreMadeAnewByTheCommandsThatScriptsName) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    const auto write_plates = [&](const std::string& name, double t) {
        const auto plate = [&](double x) { return BV_BODY_create_solid_block({x, 0, -t}, Z, X, 0.1, 0.1, t); };
        step(name, {plate(0.05), plate(0.15)});
    };
    write_plates("thin", 0.0137);
    write_plates("thick", 0.0173);
    seam("new thin.step butt.prt");
    find_joints("butt.prt");
    bevel("butt.prt", "butt_0 31 1.9 2.3");
    EXPECT_HOLDS(seam(scripts + "groove.js butt.prt butt_0 -o butt.prt").out, "welded SPW1");
    // The steps were 11.8 + 1.9 = 13.7 and went through the thin plate. In one of 17.3 the same
    // land needs a depth of 15.4.
    const Outcome replaced = seam(scripts + "replace.js butt.prt part thick.step -o new.prt");
    EXPECT_HOLDS(replaced.err, "The groove is 11.8 deep above its root of 1.9 and went right through a plate that is "
                               "17.3 thick now; make it 15.4 deep");
    const std::string refused = seam(scripts + "bevel.js new.prt butt_0 31 1.9 2.3 -o other.prt").err;
    // Two texts name commands: the refusal by bevel.js and the advice by replace.js. Each line
    // that starts with two blanks and the program's path is run, less that start, and the outputs
    // are put together.
    for (const std::string& text : {refused, replaced.out}) {
        std::istringstream lines(text);
        std::string out;
        for (std::string line; std::getline(lines, line);)
            if (line.starts_with("  " + in_build("seam"))) out += seam(line.substr(in_build("seam").size() + 3)).out;
        // The deletion must come first in both, since a joint under a finished weld cannot be cut.
        // Then both plates are cut and welded: 2 * 91.145 * 100 = 18229.
        EXPECT_EQ(out.substr(0, 13), "deleted SPW1\n") << text;
        EXPECT_HOLDS(out, "  18229 mm3\n");
    }
}

// Of plates of 10 one becomes 15, and only their tops are flush then. Below lands of 2 with a gap of 2 the weld ends on
// the line between both corners: 85.044 in its section.
TEST_F(Bevels, OfPlatesThatAreFlushOnTheirOtherSideNowGetAnotherJoint) {
    // All plates end at z = 10 and begin at the given height. With -5 the second one is 15 thick,
    // and the undersides, which were flush before, no longer are.
    const auto plate = [](double x, double low) {
        return BV_BODY_create_solid_block({x, 0.1, low * mm}, Z, X, 0.15, 0.211, (10 - low) * mm);
    };
    step("equal", {plate(0.075, 0), plate(0.225, 0)});
    step("unequal", {plate(0.075, 0), plate(0.225, -5)});
    seam("new equal.step butt.prt");
    find_joints("butt.prt");
    bevel("butt.prt", "butt_0 30 2 2");
    const std::string scripts = "run " + in_tree("app/scripts/");
    EXPECT_HOLDS(seam(scripts + "groove.js butt.prt butt_0 -o butt.prt").out, "welded SPW1");
    std::istringstream told(seam(scripts + "replace.js butt.prt part unequal.step -o butt.prt").out);
    std::string out;
    // Runs the named commands in their order. Here the joint itself is deleted with its weld,
    // because its lands would lie on the wrong side, and a new one is found, cut and welded.
    for (std::string line; std::getline(told, line);)
        if (line.starts_with("  " + in_build("seam"))) out += seam(line.substr(in_build("seam").size() + 3)).out;
    EXPECT_HOLDS(out, "deleted SPW1 butt_0\n");
    // The root lies at the common top now, and the corners below at depths 10 and 15, 5.619 and
    // 8.506 from the middle. The section of 85.044 over 211 gives the volume.
    EXPECT_HOLDS(out, "  17944.4 mm3\n");
}

// At 37 degrees over a land of 1.9 and with a gap of 1.3, the web of 6.1 opens 4.2 * 4.2 * tan 37 / 2 + 1.3 * 6.1
// = 14.576, and the flanges of 9.3 open 7.4 * 7.4 * tan 37 / 2 + 1.3 * 9.3 = 32.723. With root radii the web's joint is
// shorter. What these hold together between two cuts stays, and keeps the root open: no weld would fill it.
TEST_F(Bevels, OfTheFlangesOfABeamAreCutBesideItsWeldedWeb) {
    const auto block = [](double y, double low, double width, double height) {
        return BV_BODY_create_solid_block({0.35, y / 1000, low / 1000}, Z, X, 0.7, width / 1000, height / 1000);
    };
    // The column is the only body that begins below x = -10, and the beam and its manufacturing
    // copy are the only ones that reach beyond 600. So two gaps are printed.
    write("gap.js", R"(
        var bodies = QVOpen.find("").GetBodies(), column = bodies.filter(function (b) { return b.GetBox().Min.X < -10; })[0];
        bodies.forEach(function (b) {
            if (b.GetBox().Max.X > 600) print(b.GetGap(column).toFixed(4));
        });)");
    const std::string scripts = "run " + in_tree("app/scripts/");
    for (const double radius : {0., 11.7, 16.9}) {
        const BV_ENTITY_t beam = block(0, 0, 82, 160);
        for (const double side : {-1, 1}) // 37.95 on either side of the web
            BV_BODY_boolean_2(beam, block(side * 28.05, 9.3, 50, 141.4), {.function = BV_subtract});
        BV_list roots = BV_BODY_ask_edges(beam);
        // Keeps the four edges where the web meets the flanges: their middle lies at half the
        // length, x = 0.35, and within 3.1 mm of the middle plane, as the web is 6.1 thick.
        std::erase_if(roots, [](BV_ENTITY_t e) {
            const Point3 p = BVP_EDGE_get_mid_point(e);
            return std::abs(p.x - 0.35) > 1e-6 || std::abs(p.y) > 0.0031;
        });
        EXPECT_EQ(roots.size(), 4u);
        if (radius > 0) BV_BODY_fix_blends(roots, radius / 1000);
        step("beam", {BV_BODY_create_solid_block({-0.007, 0, -0.06}, Z, X, 0.014, 0.15, 0.29), beam});
        std::filesystem::remove(dir / "m.prt");
        seam("new beam.step m.prt");
        find_joints("m.prt");
        const double section = 4.2 * 4.2 * std::tan(37 * degrees) / 2 + 1.3 * 6.1;
        // The height between the flanges is 141.4, and each root radius shortens the straight web
        // by its own size at both ends. The flanges are not affected: 32.723 * 82 = 2683.23.
        const std::string web = fmt::format("{:.6g} mm3", section * (141.4 - 2 * radius)), flange = "2683.23 mm3";
        for (const auto& [joint, opened] : {std::pair{"m_0", web}, {"m_1", flange}, {"m_2", flange}}) {
            EXPECT_EQ(bevel("m.prt", std::string(joint) + " 37 1.9 1.3"), "O3  " + opened + " taken off\n");
            // Each joint is welded before the next is bevelled. The weld has to take the volume of
            // its own bevel, although the earlier cuts lie in the same body.
            EXPECT_HOLDS(seam(scripts + "groove.js m.prt " + joint + " -o m.prt").out, opened);
            EXPECT_EQ(listing("m.prt").find("is made for a plate"), std::string::npos) << joint;
        }
        // Without radii the three cuts leave the beam 1.3 away from the column all over. With them
        // the metal in the roots still touches it.
        const std::string gap = radius > 0 ? "0.0000\n" : "1.3000\n";
        EXPECT_EQ(seam("run gap.js m.prt").out, gap + gap); // of the beam and its copy
    }
}

// Each loses a ring round its land: 2 * pi * tan 50 * 502.72. However they are turned, the kernel has to find its cone.
TEST_F(Bevels, AreCutIntoBothOfTwoRoundBars) {
    // Metres, and an axis that is parallel to none of the main ones. The first bar ends where the
    // second begins, at the point seam.
    const Point3 seam{-0.11806, -0.66078, -0.46234};
    const Vector3 axis{-0.09054538205698606, 0.1221306283760738, 0.9883752543445328},
        aside{0.9582945758010034, 0.2808074755830983, 0.053091125878273776};
    part("bars", {BV_BODY_create_solid_cyl(seam - axis * 0.171, axis, aside, 0.01255, 0.171),
                  BV_BODY_create_solid_cyl(seam, axis, aside, 0.01255, 0.1441)});
    find_joints("bars.prt");
    const std::string cut = bevel("bars.prt", "bars_0 50 2 0");
    double first = 0, second = 0;
    ASSERT_EQ(std::sscanf(cut.c_str(), "O3 %lf mm3 taken off O2 %lf", &first, &second), 2) << cut;
    // The land is a disc with a radius of 2. The integral of r * (r - 2) from 2 to 12.55 is
    // 502.72, and times 2 * pi * tan 50 it gives the ring.
    EXPECT_NEAR(first, 3764.34, 0.02);
    EXPECT_NEAR(second, 3764.34, 0.02);
}

// One that leans is cut aslant, and its weld has to bend as much round the corners as the bevel does, wherever the part
// lies. The bevel opens by 45 degrees from a plane that is aslant of the walls in front and behind: what one of them
// loses more, the other loses less.
TEST_F(Bevels, RoundASquareTubeThatLeansAreFilled) {
    // Sizes in millimetres. The corner is the outer radius, and the inner one is smaller by the
    // wall, down to 5.32 - 5.3 = 0.02. A place other than 0 is the seed by which tube and floor
    // are moved together.
    const struct {
        double lean, width, breadth, wall, corner, land, gap;
        unsigned place; // 0: on the ground
    } tubes[] = {{30, 100, 100, 5, 7.5, 1, 0, 0},
                 {24, 148.1, 86.5, 14.73, 22.1, 0, 0, 0},
                 {24, 148.1, 86.5, 14.73, 22.1, 0, 0, 1},
                 {50, 50, 50, 5, 7.5, 0, 1.7, 0},
                 {31.3, 63.4, 63.4, 2.7, 4.1, 1.6, 3.2, 1}, // round its corners the opening is wider than they are
                 {25, 63.7, 63.7, 5.3, 5.32, 0, 1.7, 1},    // inside they are almost sharp
                 {17.5, 74.7, 44.8, 6.1, 6.26, 1.6, 3.2, 1},
                 {0, 58.3, 58.3, 3.5, 3.62, 1.5, 2, 1}};
    for (const auto& t : tubes) {
        const double lean = t.lean * degrees, depth = t.wall - t.land;
        const Vector3 up{std::sin(lean), 0, std::cos(lean)}, across{std::cos(lean), 0, -std::sin(lean)};
        // A solid bar that is smaller by less on all sides, with a radius that shrinks along. The
        // full bar without the one smaller by the wall is the tube, with a wall as thick at the
        // corners as elsewhere. It starts far below the floor, and a large block cuts its foot
        // level.
        const auto bar = [&](double less) {
            return shapes::rounded(BV_BODY_create_solid_block((Point3{} - up * 200) * mm, up, across,
                                                              (t.width - 2 * less) * mm, (t.breadth - 2 * less) * mm,
                                                              400 * mm),
                                   t.corner - less, up);
        };
        const BV_ENTITY_t tube = bar(0), floor = BV_BODY_create_solid_block({0, 0, -0.01}, Z, X, 0.4, 0.2, 0.01);
        for (const BV_ENTITY_t waste : {bar(t.wall), BV_BODY_create_solid_block({0, 0, -0.5}, Z, X, 1, 1, 0.5)})
            BV_BODY_boolean_2(tube, waste, {.function = BV_subtract});
        if (t.place) joint::scatter({BV_BODY_ask_faces(tube), BV_BODY_ask_faces(floor)}, t.place);
        std::filesystem::remove(dir / "tube.prt");
        part("tube", {floor, tube});
        find_joints("tube.prt");
        const std::string cut = bevel("tube.prt", fmt::format("tube_0 45 {} {}", t.land, t.gap)),
                          weld = seam("run " + in_tree("app/scripts/groove.js") + " tube.prt tube_0").out;
        double taken = 0, filled = 0;
        ASSERT_EQ(std::sscanf(cut.c_str(), "O3 %lf mm3 taken off", &taken), 1) << cut;
        ASSERT_EQ(std::sscanf(weld.c_str(), "welded SPW1 %lf", &filled), 1) << weld;
        EXPECT_NEAR(filled, taken, 1e-3 * taken);
        // Half the way round the foot, measured at a given distance inside the outer face. The two
        // sides that lean are 1 / cos(lean) longer in the floor, and so is that extent of the
        // rounded corners.
        const auto half_round = [&](double inside) { // of the tube
            return t.breadth - 2 * t.corner + (t.width - 2 * t.corner) / std::cos(lean) +
                   std::numbers::pi * (t.corner - inside) * (1 + 1 / std::cos(lean)) / 2;
        };
        // Each area goes round at its centre: the triangle depth * depth / 2 at a third of the
        // depth, the gap at half the wall. Twice the half way gives the factors. For a leaning
        // tube this is an approximation, hence the 3 in 100, while cut and weld are compared to 1
        // in 1000.
        const double due = depth * depth * half_round(depth / 3) + 2 * t.gap * t.wall * half_round(t.wall / 2);
        EXPECT_NEAR(taken, due, 0.03 * due) << t.lean;
    }
}

// A rib of 8.7 has a bevel of 45 degrees over a land of 1.7 in its model already, which opens 7 * 7 / 2 along 93.1.
TEST_F(Bevels, OfTheModelAreFilledOrCutFarther) {
    const joint::Outline outline{{0, 0}, {1.7, 0}, {8.7, 7}, {8.7, 61}, {0, 61}};
    const BV_ENTITY_t rib = joint::swept(joint::flat(outline, {0.07, 0.01, 0}, X, Z), {0, 93.1, 0});
    step("rib", {BV_BODY_create_solid_block({0.08, 0.06, -0.0143}, Z, X, 0.16, 0.12, 0.0143), rib});
    // The model's bevel of 24.5 is open already, so only what goes beyond it is lost, but the weld
    // has to fill all of it. A gap adds its strip of 8.7, and 52 degrees widen the triangle to
    // 24.5 * tan 52.
    const struct {
        const char* sizes;
        double lost, filled;
    } rows[] = {
        {" 45 1.7 0", 0, 24.5},
        {" 45 1.7 1.3", 1.3 * 8.7, 24.5 + 1.3 * 8.7},
        {" 52 1.7 0.9", 0.9 * 8.7 + 24.5 * (std::tan(52 * degrees) - 1), 0.9 * 8.7 + 24.5 * std::tan(52 * degrees)}};
    const auto number_in = [](const std::string& text) { return std::stod(text.substr(text.find("  ") + 2)); };
    for (const auto& [sizes, lost, filled] : rows) {
        std::filesystem::remove(dir / "rib.prt");
        seam("new rib.step rib.prt");
        find_joints("rib.prt");
        const std::string cut = bevel("rib.prt", std::string("rib_0") + sizes);
        EXPECT_HOLDS(cut, "taken off");
        EXPECT_NEAR(number_in(cut), lost * 93.1, 0.01) << sizes;
        const Outcome o = seam("run " + in_tree("app/scripts/groove.js") + " rib.prt rib_0 -o rib.prt");
        EXPECT_HOLDS(o.out + o.err, "welded");
        EXPECT_NEAR(number_in(o.out), filled * 93.1, 0.01) << sizes;
        EXPECT_EQ(o.err, "") << sizes;
    }
}

// A V above lands of 2.1 that lie 1.7 apart. Asked for the whole depth of 10.3, a groove weld fills both.
TEST_F(Bevels, OfTheModelAreFilledDownBetweenTheirLands) {
    for (const std::array<double, 2>& lean : {std::array{30., 30.}, {34., 19.}}) { // of the two bevels
        BV_list plates;
        // Starts with the strip between the lands over the whole depth; each plate then adds its
        // triangle above the land, 8.2 high.
        double open = 1.7 * 10.3;
        for (const int i : {0, 1}) {
            const double slope = 8.2 * std::tan(lean[i] * degrees);
            open += 8.2 * slope / 2;
            joint::Outline outline{{0.85, 0}, {80, 0}, {80, 10.3}, {0.85 + slope, 10.3}, {0.85, 2.1}};
            // The second plate is the mirror image of the first. Mirroring turns the sense of the
            // outline round, so its corners are put in reverse order to keep the sense as it was.
            if (i) {
                for (joint::Corner& p : outline) p.u *= -1;
                std::ranges::reverse(outline);
            }
            plates.push_back(shapes::swept(joint::flat(outline, {}, Y, Z), X * 93.1));
        }
        std::filesystem::remove(dir / "butt.prt");
        part("butt", plates);
        // No joint is found here; the weld is told its faces. The names of those that look upwards
        // are read from the listing, where they begin in the third column and end at the next
        // blank.
        std::string tops;
        std::istringstream lines(seam("show butt.prt").out);
        for (std::string line; std::getline(lines, line);)
            if (line.find("normal 0 0 1") != line.npos) tops += line.substr(2, line.find(' ', 2) - 2) + ' ';
        const Outcome o = seam("run " + in_tree("app/scripts/groove.js") + " butt.prt " + tops + "v 10.3 " +
                               std::to_string(lean[0] + lean[1]));
        ASSERT_EQ(o.out.substr(0, 12), "welded SPW1 ") << o.err;
        EXPECT_NEAR(std::stod(o.out.substr(12)), 93.1 * open, 0.1);
    }
}

// A bar of 7.5 mm stands three times on a plate: a T-joint of 45 degrees with a gap of 1 takes 7.5 * 1 + 5.5 * 5.5 / 2
// off its section.
TEST_F(Bevels, OfAPartThatIsUsedSeveralTimesAreThoseOfAllItsJoints) {
    // The three bars are one part, so a bevel for one joint is cut into all of them. 110 * (7.5 +
    // 5.5 * 5.5 / 2) = 2488.75.
    make_assembly({{"floor", {-10, 0, -9}, {390, 110, 0}, Z}, {"bar", {0, 0, 0}, {7.5, 110, 60}, X, {0, 130, 260.5}}});
    find_joints("top.prt");
    const std::string all = "the same bevel: top_0, top_1, top_2\n";
    EXPECT_EQ(bevel("top.prt", "top_1 45 2 1"), "bar.prt:O2  2488.75 mm3 taken off in each of its 3 uses\n" + all);
    // Given through another joint, the new sizes replace the former ones for all three: 110 * 5.5
    // * 5.5 / 2 = 1663.75.
    EXPECT_EQ(bevel("top.prt", "top_2 45 2 0"), "bar.prt:O2  1663.75 mm3 taken off in each of its 3 uses\n" + all);
    // The others keep their bevel when one of them goes.
    EXPECT_EQ(seam("run " + in_tree("app/scripts/delete.js") + " top.prt top_1 -o top.prt").status, 0);
    EXPECT_HOLDS(bevel("top.prt", "top_0"), "bar.prt:O2  1663.75 mm3 taken off");
    EXPECT_HOLDS(seam("show bar.prt").out, "solid  47836.2 mm3  for manufacturing"); // 110 * 7.5 * 60 - 1663.75
    std::filesystem::remove(dir / "bar.prt");
    EXPECT_HOLDS(bevel("top.prt", "top_0"), "a plate of top_0 is missing");
}

// The bar of 7.7 takes 5.4 * 5.4 * tan 43 / 2 + 1.1 * 7.7 = 22.066 of 110.4.
TEST_F(Bevels, UnderAFinishedWeldStayAsTheyAreWhateverOtherUsesOfThePlateGet) {
    make_assembly({{"floor", {-10, 0, -9}, {390, 110.4, 0}, Z}, {"bar", {0, 0, 0}, {7.7, 110.4, 60}, X, {0, 130.3}}});
    find_joints("top.prt");
    const std::string bar = "bar.prt:O2  2436.09 mm3 taken off in each of its ",
                      weld = "run " + in_tree("app/scripts/groove.js") + " top.prt ";
    EXPECT_HOLDS(bevel("top.prt", "top_0 43 2.3 1.1"), bar + "2 uses");
    EXPECT_HOLDS(seam(weld + "top_0 -o top.prt").out, "  2436.09 mm3\n");
    // The other use has no weld yet, but its bevel is cut into the same part, so a new angle would
    // change the plate under the finished weld of top_0. Asking without sizes changes nothing and
    // is allowed.
    EXPECT_HOLDS(bevel("top.prt", "top_1 30 2.3 0"), "the plates are cut along top_1 already");
    EXPECT_HOLDS(bevel("top.prt", "top_1"), bar + "2 uses");

    const tag_t top = PART_load(dir / "top.prt"); // a later use gets what the others have
    OCC_add_component(top, dir / "bar.prt", get_translation_matrix(260.7, 0, 0), "later");
    close_all();
    find_joints("top.prt");
    EXPECT_HOLDS(bevel("top.prt", "top_2"), bar + "3 uses\nthe same bevel: top_0, top_1, top_2\n");
    EXPECT_HOLDS(seam(weld + "top_2").out, "  2436.09 mm3\n");
    // The run is not saved; the message alone shows that the weld tells of the loss of its joint.
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/delete.js") + " top.prt top_0").err,
                 "The joint whose bevels the weld fills was deleted");
}

// One use of the plate lies beside a long neighbour, and the other beside a short one. A second assembly has the same
// cuts as the first.
TEST_F(Bevels, ThatCoincideInTheCopyOfAPlateRefuseNoWeld) {
    make_assembly({{"plate", {0, 0, -9.3}, {200, 91.7, 0}, Z, {0, 600}},
                   {"long", {200, 0, -9.3}, {430, 91.7, 0}, Z},
                   {"short", {800, 0, -9.3}, {870, 91.7, 0}, Z}});
    // One plate's share: half the gap of 2 over 9.3, and the triangle above the land of 1.7, over
    // the width of 91.7. The weld fills twice that.
    const double half = 91.7 * (9.3 + std::pow(9.3 - 1.7, 2) * std::tan(30 * std::numbers::pi / 180) / 2);
    for (const std::string top : {"top", "again"}) {
        // The second use of the plate lies 600 farther, so that its end at 800 meets the short
        // neighbour. The new assembly has the plate once and only the long one beside it, which
        // makes one joint.
        if (top == "again") seam("run " + in_tree("app/scripts/assemble.js") + " again plate long");
        find_joints(top + ".prt");
        for (const std::string joint : {"_0", "_1"}) {
            if (top + joint == "again_1") continue;
            // Within top.prt the plate has two uses, and the whole text is compared. In the other
            // assembly it has one, and no uses are counted, so the comparison ends after 16
            // characters, within "taken".
            EXPECT_HOLDS(bevel(top + ".prt", top + joint + " 30 1.7 2"),
                         fmt::format("{:.6g} mm3 taken off in each of its ", half).substr(0, top == "top" ? 99 : 16));
            EXPECT_HOLDS(seam("run " + in_tree("app/scripts/groove.js ") + top + ".prt " + top + joint).out,
                         fmt::format("  {:.6g} mm3\n", 2 * half));
        }
    }
}

// Plates of 7.9 mm, with a land of 2.54 and a root opening of 1.27: 200 * (5.36 * 5.36 / 2 + 1.27 / 2 * 7.9).
TEST_F(Bevels, OfASubassemblyTakeTheUnitsOfTheAssembly) {
    make_assembly({{"left", {0, 0, -7.9}, {300, 200, 0}, Z}, {"right", {300, 0, -7.9}, {400, 200, 0}, Z}});
    find_joints("top.prt");
    const tag_t inches = PART_create(dir / "inches.prt", 1);
    OCC_add_component(inches, dir / "top.prt", get_translation_matrix(5, 6, 7), "top");
    close_all();
    const std::string cut = "C2/C2/O2  3876.26 mm3 taken off\nC2/C3/O2  3876.26 mm3 taken off\n";
    // The sizes are read in inches, as the assembly that was opened has them, so 0.1 is a land of
    // 2.54 and 0.05 a gap of 1.27. The volumes are in mm3, the units of the plates. The name of a
    // body leads through both levels of components.
    EXPECT_EQ(bevel("inches.prt", "top_0 45 0.1 0.05"), cut);
    EXPECT_EQ(bevel("inches.prt", "top_0"), cut);
    for (const char* plate : {"left", "right"}) {
        // The thickness is written as an attribute in the millimetres of the plate. The joint
        // opened in inches has to cut the same volume with it.
        ASSERT_EQ(seam("run " + in_tree("app/scripts/attribute.js") + " " + plate + ".prt O2 THICKNESS 7.9 -o " +
                       plate + ".prt")
                      .err,
                  "");
    }
    EXPECT_EQ(bevel("inches.prt", "top_0 45 0.1 0.05"), cut);
    // The weld lies where its joint does.
    const std::string weld = "run " + in_tree("app/scripts/groove.js ");
    EXPECT_HOLDS(seam(weld + "inches.prt top_0").err, "top_0 lies in the file of C2");
    EXPECT_HOLDS(seam(weld + "top.prt top_0 -o top.prt").out, "welded SPW1");
    // The bevel is refused because of the weld, which lies in the subassembly. The command that is
    // named has to be run on that file, and therefore gives its full path.
    EXPECT_HOLDS(bevel("inches.prt", "top_0 40 0.1 0.05"), "/groove.js " + (dir / "top.prt").string() + " top_0 -o ");
}

// The plate of 7.9 is 200 wide in one assembly and 300 long in the other. Over a land of 2.3 a bevel of 45 degrees
// takes 5.6 * 5.6 / 2 off, and both have 5.6 ^ 3 / 3 at their corner in common.
TEST_F(Bevels, OfAPlateInTwoAssembliesAreCutForBoth) {
    make_assembly({{"plate", {0, 0, -7.9}, {300, 200, 0}, Z},
                   {"right", {300, 0, -7.9}, {400, 200, 0}, Z},
                   {"front", {0, -150, -7.9}, {300, 0, 0}, Z}});
    for (const std::string name : {"right", "front"}) {
        const std::string assembly = "with_" + name;
        ASSERT_EQ(seam("run " + in_tree("app/scripts/assemble.js") + " " + assembly + " plate " + name).status, 0);
        find_joints(assembly + ".prt");
    }
    EXPECT_HOLDS(bevel("with_right.prt", "with_right_0 45 2.3 0"), "C2/O2  3136 mm3 taken off");
    // The other assembly's cut is in the plate already, so the common corner is not taken again:
    // 300 * 15.68 - 5.6 * 5.6 * 5.6 / 3 = 4704 - 58.54 = 4645.46.
    EXPECT_HOLDS(bevel("with_front.prt", "with_front_0 45 2.3 0"), "C2/O2  4645.46 mm3 taken off");
    // At 30 degrees it takes 3136 * tan(30), and what is common is as much smaller.
    EXPECT_HOLDS(bevel("with_right.prt", "with_right_0 30 2.3 0"), "C2/O2  1810.57 mm3 taken off\n");
    // The volume of a cut depends on the other one. With the neighbour at 30 degrees only 33.8 is
    // common, which leaves 4670.2.
    EXPECT_HOLDS(bevel("with_front.prt", "with_front_0"), "C2/O2  4670.2 mm3 taken off\n");

    // Changed on its own it loses both, and is 280 long now.
    const BV_ENTITY_t shorter = BV_BODY_create_solid_block({0.16, 0.1, -0.0079}, Z, X, 0.28, 0.2, 0.0079);
    step("shorter", {shorter});
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/replace.js") + " plate.prt part shorter.step -o plate.prt").err,
                 "it is cut again when the assembly with its joint is open");
    EXPECT_HOLDS(bevel("with_right.prt", "with_right_0"), "C2/O2  1810.57 mm3 taken off\n");
    EXPECT_HOLDS(bevel("with_front.prt", "with_front_0"), "C2/O2  4356.6 mm3 taken off\n");
}

// The copy with the bevel lies in the place of its plate, and the finder must not take both.
TEST_F(Bevels, LeaveTheFilletsOnTheirPlates) {
    make_assembly({{"deck", {-80, 0, -9.5}, {90, 170, 0}, Z}, {"web", {0, 0, 0}, {9.5, 170, 60}, X}});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/fillet.js") + " top.prt 4.5 -o top.prt").status, 0);
    find_joints("top.prt");
    bevel("top.prt", "top_0 37.5 2 1.5");
    // Both fillets lie against the web, whose copy has the same sides apart from the bevel.
    // Reconnecting them must name faces of body O2 in C3, the plate itself.
    const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " top.prt all -o top.prt");
    EXPECT_EQ(o.out,
              "SPW1  C3/O2/F.1  C2/O2/F.6  saved\nSPW2  C3/O2/F.2  C2/O2/F.6  saved\ntop_0  follows its plates\n")
        << o.err;
}

// The butt of 200 is welded in pieces of 40 with 20 between them.
TEST_F(Bevels, GoWithSegmentsThatShorterPlatesLeaveNoRoomFor) {
    for (const double width : {200., 70.}) {
        const auto block = [width](double x) {
            return BV_BODY_create_solid_block({x, width / 2000, 0}, Z, X, 0.15, width / 1000, 0.0135);
        };
        step(width > 100 ? "long" : "short", {block(0.075), block(0.225)});
    }
    seam("new long.step butt.prt");
    for (const char* written : {"O2/F.6+O3/F.6 MOLD_FACE YES", "O2+O3 THICKNESS 13.5"})
        EXPECT_EQ(seam("run " + in_tree("app/scripts/attribute.js") + " butt.prt " + written + " -o butt.prt").err, "");
    // On 200 the pieces are 0 to 40, 60 to 100, 120 to 160 and the last 20 from 180 on: four, with
    // two cuts each. On 70 only 0 to 40 and 60 to 70 remain. The cuts of the two lost pieces have
    // to go with them, from 8 to 4.
    EXPECT_EQ(run("butt.prt", R"(
        var J = QVOpen.Weld.WeldJointBuilder, E = QVOpen.Weld.JointExitBuilder, manager = QVOpen.Weld.WeldManager(part);
        var b = manager.CreateJointBuilder(null);
        b.GetShipcomponent().Set(part.GetBodies());
        b.ShowJoints();
        b.GetJoint().Add(b.GetNewlyCreatedJoints().curves[0]);
        b.SetSplitoption(J.SplitTypes.Skip);
        b.SetSplitlength(40);
        b.SetSpacinglength(20);
        b.Split();
        b.Commit();
        var joint = b.GetCommittedObjects()[0];
        b.Destroy();
        joint.GetCurves().forEach(function (curve) {
            var exit = manager.CreateJointExitBuilderCurve(curve);
            [E.BodySide.First, E.BodySide.Second].forEach(function (side) {
                exit.SetSide(side);
                exit.SetEdgePrepValues(E.Positions.Upper, 13.5, 30);
            });
            exit.Commit();
            exit.Destroy();
        });
        QVOpen.Update.Run();
        b = manager.CreateEdgePrepBuilder(null);
        joint.GetCurves().forEach(function (curve) { b.GetWeldobjects().Add(curve); });
        b.Commit();
        b.Destroy();
        function tell() {
            print(joint.GetCurves().length, features().GetContents().filter(function (f) {
                return f.GetFeatureType() === "WELD_PREPARATION";
            }).length);
        }
        tell();
        QVOpen.PlateCollection(part).Replace("short.step");
        QVOpen.Update.Run();
        tell();
    )"),
              "4 8\n2 4\n");
}

TEST_F(Bevels, FollowTheValuesOfTheExitBuilder) {
    make_frame();
    bevel("frame.prt", "frame_0 45 2 0");
    // The bevel is cut first, and then only its steps are changed, 6 + 6 for the plate of 12. The
    // update alone has to bring the copy after them: 240000 - 3600 = 236400.
    EXPECT_EQ(run("frame.prt", R"(
        var E = QVOpen.Weld.JointExitBuilder, joint = features().GetContents().filter(function (f) {
            return f.GetUserAttribute("ID") === "frame_0";
        })[0];
        var exit = QVOpen.Weld.WeldManager(part).CreateJointExitBuilderCurve(joint.GetCurves()[0]);
        exit.SetSide(E.BodySide.First);
        exit.SetEdgePrepValues(E.Positions.Upper, 6, 45);
        exit.SetEdgePrepValues(E.Positions.Middle, 6, 0);
        exit.Commit();
        exit.Destroy();
        QVOpen.Update.Run();
        print(round(joint.GetUserAttribute("Estimated Volume")), joint.GetDiagnostics().length);
        print(part.GetBodies().map(function (body) { return Math.round(body.GetVolume()); }).join(" "));
    )"),
              "3600 0\n600000 240000 400000 236400\n"); // 6 * 6 / 2 * 200
}

// The design has the plate somewhere else, and its curve drawn the other way round in one of the two parts.
TEST_F(Bevels, APlatePreparationDesignIsCutInPlaceOfACopy) {
    make_inch_assembly();
    const tag_t top = PART_load(dir / "top.prt");
    CONTEXT_set_root_part_quiet(top);
    const tag_t joint = FREC_ask_rm_children(*FREC_ask_all_frecs_of_part(top).at(0)).at(0);
    // The two parts get the joint index 1 and then 0. In each the steps have to come in this
    // order, as the features are later looked up by their place in the list.
    for (int index = 1; const tag_t component : OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top))) {
        const tag_t part = OCC_ask_prototype_of_occ(component), own = ES_cycle_entities_by_type(part, 70).at(0);
        CONTEXT_set_work_occ_quiet(component);
        auto* link = OM::create<EXTRACT_curve_parms>(part);
        // Brings the joint's curve from the assembly into the part of the plate, seen through its
        // component, so that the design can be matched with the joint by the name of the curve.
        link->SetSources({&joint, 1}, XFORM_assy_context_parms_create(component, 0));
        const tag_t copy = FREC_ask_rm_children(FREC_create(*link)).at(0);
        // The flat copy of the plate lies 10 inches aside, and the line runs along its edge at x =
        // 10. For the left plate that is the opposite end from where the joint is, so the place of
        // the cut has to come from the line and not from the assembly.
        const tag_t flat = plate({254, 0, -12.7}, {355.6, 203.2, 0}, Z);
        CM_create_brep_frecs(part);
        const tag_t line = ES_create_line_in_part(part, {10, 0, 0}, {10, 8, 0});
        const tag_t body = FREC_ask_body_eid(Ship::CreatePlateFeature("Plate Preparation", flat, {&line, 1}));
        for (const tag_t one : {own, body}) Attr::SetUserAttribute(face(one, Z), "MK_SIDE", "cuttingSide");
        Attr::SetUserAttribute(copy, "MK_WELD_NAME", "w1");
        // Differs from the name on the linked curve only in its capital letter, and must still
        // match.
        Attr::SetUserAttribute(line, "MK_WELD_NAME", "W1");
        Attr::SetUserAttribute(line, "MK_JOINT_INDEX", index--);

        OM::UserObjectName::Set(joint, "top_0");
        Attr::SetUserAttribute(part, "SA_MASTER_FEATURE_NAME", "plate");
        Ship::SetEntityStringAttribute(face(own, Z), Ship::weld_topology, "top_0");
        const tag_t marked = FREC_ask_body_eid(Ship::CreatePlateFeature("ManufacturingBody", own));
        EXPECT_EQ(Ship::AskEntityStringAttribute(face(marked, Z), Ship::weld_topology), "top_0");
    }
    UPDATE_do_update();
    close_all();

    EXPECT_EQ(bevel("top.prt", "top_0 37.5 0.125 0.125"),
              "C2/O2  0.681621 in3 taken off\nC3/O2  0.681621 in3 taken off\n");
    for (const char* file : {"left.prt", "right.prt"}) {
        const tag_t part = PART_load(dir / file);
        const FEATURE_RECORD& design = *FREC_ask_all_frecs_of_part(part).at(3);
        // The fractions are in inches: 1/8 of land and 3/8 of depth make up the plate's 1/2, and
        // the angle of 37.5 is written as 38.
        EXPECT_EQ(Attr::GetUserAttribute(FREC_ask_rm_children(design).at(0), "WELD_PARAMETERS").value().value,
                  Attr::Value("((RO,1/8),(T3,1/8),(A3,0),(T4,3/8),(A4,38))"));
        // The six faces of the plain plate and the one of the bevel: the design itself is cut.
        EXPECT_EQ(ES_solid_ask_faces(FREC_ask_body_eid(design)).size(), 7u);
        const tag_t marked = FREC_ask_body_eid(*FREC_ask_all_frecs_of_part(part).at(4));
        EXPECT_EQ(Ship::AskEntityStringAttribute(face(marked, Z), Ship::weld_topology), "top_0");
        PART_close(part);
    }
}

// The end of the first plate lies on the second, whose own end is flush with its outside. Both are bevelled 10 deep,
// and that goes across 5.3 of the second one.
TEST_F(Bevels, DoNotCutThroughTheThinnerPlateOfACorner) {
    const auto block = [](const Point3& low, const Point3& high) {
        const Vector3 size = (high - low) * mm;
        return BV_BODY_create_solid_block(Point3{(low.x + high.x) / 2, (low.y + high.y) / 2, low.z} * mm, Z, X, size.x,
                                          size.y, size.z);
    };
    part("corner", {block({0, 0, 0}, {317, 5.3, 203}), block({0, 5.3, 0}, {317, 203, 11.7})});
    find_joints("corner.prt");
    // Over a depth of 10 an angle of 27 degrees goes 5.095 across the thin plate and 28 degrees
    // 5.317, which is more than its 5.3. So the largest whole angle is 27.
    EXPECT_HOLDS(bevel("corner.prt", "corner_0 45 1.7 0"),
                 "O2 is 5.3 thick, and a bevel of 45 degrees would cut through "
                 "it: at most 27 fit");
    const double triangle = 317 * 10 * 10 * std::tan(27 * degrees) / 2;
    EXPECT_EQ(bevel("corner.prt", "corner_0 27 1.7 0"),
              fmt::format("O3  {0:.6g} mm3 taken off\nO2  {0:.6g} mm3 taken off\n", triangle));
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/groove.js") + " corner.prt corner_0").out,
                 fmt::format("welded SPW1  {:.6g} mm3", 2 * triangle));

    // Here the level plate begins at the height where the upright one ends. They share just a
    // line, and the right angle between them is a groove without any bevel.
    part("open", {block({0, 0, 0}, {317, 5.3, 203}), block({0, 5.3, 203}, {317, 203, 211.7})}); // touch along an edge
    find_joints("open.prt");
    EXPECT_HOLDS(bevel("open.prt", "open_0 45 1.7 0"), "leave the corner open by themselves");
}

// Both bevels lean by their angle from where the plates touch, whichever way that leans, and each ends in the top of
// its plate. So do those round a nozzle that ends flush inside its shell, which leans more the farther it is from the
// top.
TEST_F(Bevels, OfACornerLeanAlikeFromWhereItsPlatesTouch) {
    constexpr double length = 163.7, angle = 25 * degrees;
    // Gives 0 when the name is missing, so that the comparison fails and shows the text, instead
    // of an exception ending the test.
    const auto number_after = [](const std::string& text, const std::string& what) {
        return text.find(what) == text.npos ? 0 : std::stod(text.substr(text.find(what) + what.size()));
    };
    const std::string groove = "run " + in_tree("app/scripts/groove.js ");
    for (const double corner : {75., 120.}) {
        // How far the upright plate is from standing square: 15 degrees for a corner of 75, and
        // -30 for one of 120. Its level width grows by 1 / cos, so that it stays 11.3 thick.
        const double lean = (90 - corner) * degrees, wide = 11.3 / std::cos(lean), slope = std::tan(lean);
        const joint::Outline upright{{90 * slope - wide, -90}, {90 * slope, -90}, {0, 0}, {-wide, 0}},
            level{{13.2 * slope, -13.2}, {170, -13.2}, {170, 0}, {0, 0}};
        const auto bar = [](const joint::Outline& o) { return shapes::swept(joint::flat(o, {}, X, Z), Y * length); };
        std::filesystem::remove(dir / "corner.prt");
        part("corner", {bar(upright), bar(level)});
        find_joints("corner.prt");
        if (corner < 90) { // the top of the upright plate falls away from the corner, so that less fits than its 11.3
            EXPECT_HOLDS(bevel("corner.prt", "corner_0 45 1.9 0"), "at most 38 fit");
        }
        const std::string cut = bevel("corner.prt", "corner_0 25 1.9 0");
        // The same angle opens a different triangle in each plate, as the top of one leans towards
        // the bevel and that of the other away. Without a lean both become 11.3 * 11.3 * tan 25 /
        // 2.
        const auto due = [&](double sense) { // a triangle 11.3 high, whose top leans
            return length * 11.3 * 11.3 / 2 * std::sin(angle) * std::cos(lean) / std::cos(angle + sense * lean);
        };
        EXPECT_NEAR(number_after(cut, "O2  "), due(1), 0.1) << cut;
        EXPECT_NEAR(number_after(cut, "O3  "), due(-1), 0.1) << cut;
        EXPECT_NEAR(number_after(seam(groove + "corner.prt corner_0").out, "SPW1  "), due(1) + due(-1), 0.1);
    }

    const auto rod = [](double radius, const Vector3& axis, double from, double to) {
        return BV_BODY_create_solid_cyl(Point3{} + axis * from * mm, axis, Y, radius * mm, (to - from) * mm);
    };
    const auto without = [](BV_ENTITY_t solid, const BV_list& others) {
        BV_BODY_boolean_2(solid, others, {.function = BV_subtract});
        return solid;
    };
    // A shell 12.3 thick with a hole for a nozzle whose wall is 37.3 - 34.1 = 3.2. The nozzle is
    // trimmed by the inner cylinder of the shell and so ends flush with it. The rods used for
    // cutting are longer than the others, so that no faces coincide at their ends.
    part("nozzle", {without(rod(153.7, X, -200, 200), {rod(141.4, X, -201, 201), rod(37.3, Z, 0, 170)}),
                    without(rod(37.3, Z, 0, 230), {rod(34.1, Z, -1, 231), rod(141.4, X, -200, 200)})});
    find_joints("nozzle.prt");
    // Over a depth of 12.3 - 1.5 = 10.8, 16 degrees go 3.10 across the nozzle's wall of 3.2, and
    // 17 would go 3.30.
    EXPECT_HOLDS(bevel("nozzle.prt", "nozzle_0 45 1.5 0"), "at most 16 fit");
    const std::string cut = bevel("nozzle.prt", "nozzle_0 16 1.5 0");
    const double filled = number_after(seam(groove + "nozzle.prt nozzle_0").out, "SPW1  "),
                 due = 10.8 * 10.8 * std::tan(16 * degrees) * 235.4; // along the border of the hole
    EXPECT_NEAR(filled, due, 0.01 * due);
    EXPECT_NEAR(number_after(cut, "O2  ") + number_after(cut, "O3  "), filled, 0.01 * filled) << cut;
}

// A rib on a plate, whose foot is as it comes from the saw, or broken. The wall of its bevel goes from the land, which
// lies on the plate, up to the side of the rib, as if that went on down to the plate.
TEST_F(Bevels, AndAGrooveAloneTakeTheSameFromAnyFoot) {
    constexpr double length = 121.7, height = 90;
    const struct {
        double lean, thick, land, angle; // to the right, in degrees
        double left, right;              // by how much its edges are broken
        bool are_round;
    } feet[] = {{0, 9.7, 1.9, 45, 0, 1.7, true},      {0, 10.3, 2.4, 45, 3.9, 3.9, true},
                {0, 16, 4.1, 40, 5.1, 4.3, false},    {10, 9.1, 1.5, 45, 0, 0, false},
                {30, 12.7, 3.4, 45, 1.8, 1.6, false}, {-25, 7.1, 1.9, 40, 0.7, 1.4, true}};
    const std::string run = "run " + in_tree("app/scripts/");
    unsigned seed = 0;
    for (const auto& [lean, thick, land, angle, left, right, are_round] : feet) {
        SCOPED_TRACE(fmt::format("{} thick, leaning by {}", thick, lean));
        const double slope = std::tan(lean * degrees), foot = thick / std::cos(lean * degrees), depth = thick - land;
        const joint::Corner low{0, 0}, next{foot, 0}, top{foot + height * slope, height}, last{height * slope, height};
        joint::Outline outline{top, last};
        // Adds one corner of the foot. A round or unbroken one is a single point with its radius,
        // 0 for a sharp edge; a plain chamfer is two points, each at the given distance from the
        // corner along its side. Before and after must follow the sense of the outline.
        const auto add = [&, are_round = are_round](const joint::Corner& before, const joint::Corner& corner,
                                                    const joint::Corner& after, double by) {
            const auto towards = [&](const joint::Corner& other) {
                const double share = by / std::hypot(other.u - corner.u, other.v - corner.v);
                return joint::Corner{std::lerp(corner.u, other.u, share), std::lerp(corner.v, other.v, share)};
            };
            if (are_round || by == 0)
                outline.push_back({corner.u, corner.v, by});
            else
                outline.insert(outline.end(), {towards(before), towards(after)});
        };
        add(last, low, next, left);
        add(low, next, top, right);
        const BV_ENTITY_t rib = shapes::swept(joint::flat(outline, {}, X, Z), Y * length),
                          floor = BV_BODY_create_solid_block(Point3{0, 60, -12.3} * mm, Z, X, 0.27, 0.157, 0.0123);
        const Matrix4 place = joint::scatter({BV_BODY_ask_faces(rib), BV_BODY_ask_faces(floor)}, ++seed);
        std::filesystem::remove(dir / "rib.prt");
        part("rib", {floor, rib});

        const std::string bare = seam("show rib.prt").out;
        // The rib lies turned somewhere, so the direction is turned with it and the face is chosen
        // whose printed normal fits best. The pair begins at 0.999: a face that fits worse is not
        // taken, and if none fits, the name stays empty.
        const auto face_towards = [&](const std::string& body, const Vector3& way) {
            std::pair<double, std::string> best{0.999, ""};
            std::istringstream lines(bare);
            for (std::string line; std::getline(lines, line);)
                if (const auto at = line.find("normal "); at != line.npos && line.find(body + "/") != line.npos) {
                    Vector3 n;
                    std::istringstream(line.substr(at + 7)) >> n.x >> n.y >> n.z;
                    best = std::max(best, {dot(n, apply(place, way)), line.substr(2, line.find(' ', 2) - 2)});
                }
            return best.second;
        };
        const auto volume_of_rib = [&](const std::string& name) {
            const std::string all = seam("show " + name).out;
            return std::stod(all.substr(all.find("solid", all.find("body O3")) + 5));
        };
        // Saves to a file of its own, so that rib.prt stays bare for the other side and for the
        // joint. A failed weld is reported with its message and counts as 0.
        const auto welded = [&](const std::string& from, const std::string& arguments) {
            const Outcome o = seam(run + "groove.js " + from + ' ' + arguments + " -o welded.prt");
            return o.out.starts_with("welded ") ? std::stod(o.out.substr(12)) : (ADD_FAILURE() << o.err, 0.);
        };
        std::vector<double> held, left_of_rib;
        for (const double side : {1., -1.}) {
            // The triangle between the floor and the bevel's wall. On the side to which the rib
            // leans its own slope takes up part of the angle, and on the other side it adds to it.
            // The broken edges do not appear here, because the foot counts as if it were sharp.
            const double due = depth * depth / 2 * (std::tan(angle * degrees) - side * slope) * length;
            held.push_back(welded("rib.prt", fmt::format("{} {} bevel {} {}", face_towards("O2", Z),
                                                         face_towards("O3", {side, 0, -side * slope}), depth, angle)));
            EXPECT_NEAR(held.back(), due, 1e-5 * due) << side;
            left_of_rib.push_back(volume_of_rib("welded.prt"));
        }
        find_joints("rib.prt");
        EXPECT_HOLDS(bevel("rib.prt", fmt::format("rib_0 {} {} 0", angle, land)), "taken off");
        const double with_joint = welded("rib.prt", "rib_0"), left_with_joint = volume_of_rib("welded.prt");
        // The joint chooses by itself from which side it is welded, so either of the two volumes
        // is right, but the metal left of the rib has to match that same side.
        EXPECT_TRUE((std::abs(with_joint - held[0]) < 0.1 && std::abs(left_with_joint - left_of_rib[0]) < 1) ||
                    (std::abs(with_joint - held[1]) < 0.1 && std::abs(left_with_joint - left_of_rib[1]) < 1))
            << with_joint << ' ' << left_with_joint;
    }
}

// The end of a web stands on a floor with its one half, and on the next with the other.
TEST_F(Bevels, OfOnePlateLeaveEachOtherTheirMetal) {
    part("web", {shapes::box({-6, 0, 0}, {6, 150, 83}), shapes::box({-90, 0, -11}, {0, 150, 0}),
                 shapes::box({0, 0, -11}, {90, 150, 0})});
    find_joints("web.prt");
    // The two floors also touch each other along the middle of the web, so the names of the
    // T-joints are not known beforehand and are read from the table.
    const std::string joints = seam("run " + in_tree("app/scripts/information.js") + " web.prt table").out;
    std::vector<std::string> feet;
    std::istringstream lines(joints);
    for (std::string line; std::getline(lines, line);)
        if (line.find("T-joint") != line.npos) feet.push_back(line.substr(0, line.find(' ')));
    ASSERT_EQ(feet.size(), 2u) << joints;
    EXPECT_HOLDS(bevel("web.prt", feet[0] + " 45 2 0"), "7500 mm3 taken off"); // 150 * 10 * 10 / 2
    const std::string before = read("web.prt");
    // A bevel of 10 from each side of a web of 12 would overlap. The second one is refused, and
    // the file has to stay the same to the last byte.
    EXPECT_HOLDS(bevel("web.prt", feet[1] + " 45 2 0"), "has another bevel there already");
    EXPECT_EQ(read("web.prt"), before);
    // With lands of 7 each bevel is 5 deep, and 12 - 2 * 5 = 2 of the foot remain between them.
    EXPECT_HOLDS(bevel("web.prt", feet[0] + " 45 7 0"), "1875 mm3 taken off"); // 150 * 5 * 5 / 2
    EXPECT_HOLDS(bevel("web.prt", feet[1] + " 45 7 0"), "1875 mm3 taken off");
}

// It leaned to the one side, and then to the other, to which its bevel goes with it.
TEST_F(Bevels, ThatOpenBehindTheirWeldAreNamedWithWhatGivesThemNewOnes) {
    for (const double lean : {20., -20.}) {
        // The web is made longer at its lower end and cut level at the floor. Both versions have
        // the same thickness, so nothing but the side of the lean changes.
        const Vector3 up{std::sin(lean * degrees), 0, std::cos(lean * degrees)};
        const BV_ENTITY_t web = BV_BODY_create_solid_block(Point3{} - up * 0.02, up, cross(Y, up), 0.0123, 0.16, 0.11);
        BV_BODY_boolean_2(web, BV_BODY_create_solid_block({0, 0, -0.05}, Z, X, 0.2, 0.2, 0.05),
                          {.function = BV_subtract});
        step(lean > 0 ? "lean" : "other", {BV_BODY_create_solid_block({0, 0, -0.015}, Z, X, 0.24, 0.2, 0.015), web});
    }
    seam("new lean.step web.prt");
    find_joints("web.prt");
    bevel("web.prt", "web_0 45 2 0");
    const std::string scripts = "run " + in_tree("app/scripts/");
    EXPECT_HOLDS(seam(scripts + "groove.js web.prt web_0 -o web.prt").out, "welded SPW1");
    const std::string told = seam(scripts + "replace.js web.prt part other.step -o web.prt").out;
    EXPECT_HOLDS(told, "web_0  opens behind its groove weld now; these commands give it new ones:");
    std::istringstream lines(told);
    // Runs each command that is named. When they are done, reading the same plates once more must
    // bring no further advice.
    for (std::string line; std::getline(lines, line);)
        if (const auto command = line.find("run "); line.starts_with("  ") && command != line.npos) {
            EXPECT_EQ(seam(line.substr(command)).status, 0) << line;
        }
    EXPECT_EQ(seam(scripts + "replace.js web.prt part other.step").out, "replaced part\n");
}

// The wall goes 22.3 away first: until the web follows, nothing is open between them.
TEST_F(Bevels, FollowTheirPlatesWhichChangeOneAfterTheOther) {
    make_assembly({{"wall", {-9.3, -80, 0}, {0, 93, 111}, -X}, {"web", {0, -4, 0}, {107, 4, 83}, Y}});
    find_joints("top.prt");
    EXPECT_HOLDS(bevel("top.prt", "top_0 45 2 2"), "2822 mm3 taken off"); // (6 * 6 / 2 + 2 * 8) * 83
    const std::string scripts = "run " + in_tree("app/scripts/");
    EXPECT_HOLDS(seam(scripts + "groove.js top.prt top_0 -o top.prt").out, "2822 mm3");
    // Takes the web 13 away from its wall. The weld must not grow into the opening, and keeps the
    // 2822 it had.
    step("aside", {shapes::box({13, -4, 0}, {120, 4, 83})});
    seam(scripts + "replace.js top.prt C3 aside.step -o top.prt");
    EXPECT_HOLDS(seam("show top.prt").out, "2822 mm3  body"); // the weld keeps its shape, and fills no gap
    step("farther", {shapes::box({-31.6, -80, 0}, {-22.3, 93, 111})});
    step("longer", {shapes::box({-22.3, -4, 0}, {107, 4, 97})});
    // Each change is saved on its own, so between the two the joint has no contact. Both runs must
    // end well all the same, and the second one closes the distance.
    for (const char* change : {"C2 farther.step", "C3 longer.step"}) {
        const Outcome o = seam(scripts + "replace.js top.prt " + change + " -o top.prt");
        EXPECT_EQ(o.status, 0) << o.err;
    }
    EXPECT_HOLDS(seam(scripts + "reconnect.js top.prt -o top.prt").out, "top_0  follows its plates");
    EXPECT_HOLDS(seam("show top.prt").out, "3298 mm3  body"); // 34 * 97
}

// Half of the joint has no floor any more. It keeps the longer part, and the rest gets a joint of its own.
TEST_F(Bevels, EndAtAHatchThatTheirDeckGets) {
    using shapes::box;
    const std::string scripts = "run " + in_tree("app/scripts/");
    const BV_ENTITY_t deck = box({0, -60, -12}, {310, 60, 0}), web = box({0, -4.1, 0}, {310, 4.1, 80});
    step("deck", {deck, web});
    seam("new deck.step m.prt");
    find_joints("m.prt");
    bevel("m.prt", "m_0 45 1 0");
    seam(scripts + "groove.js m.prt m_0 -o m.prt");
    // The hatch goes from x = 91 to 143 and is wider than the web, so the contact falls into 0 to
    // 91 and 143 to 310, which is 167 long.
    BV_BODY_boolean_2(deck, BV_list{box({91, -30, -13}, {143, 27, 1})}, {.function = BV_subtract});
    step("hatch", {deck, web});
    const Outcome told = seam(scripts + "replace.js m.prt part hatch.step -o m.prt");
    EXPECT_HOLDS(told.out + told.err, "O3 and O2 meet along more than their joints now; this joins the rest:");
    EXPECT_HOLDS(listing("m.prt"), "167 mm");
    EXPECT_HOLDS(listing("m.prt"), fmt::format("{:.6g} mm3", 7.2 * 7.2 / 2 * 167));
    EXPECT_EQ(seam(scripts + "joints.js m.prt -o m.prt").out, "T-joint  m_1  91 mm  O3, O2\n");
    EXPECT_EQ(bevel("m.prt", "m_1 45 1 0"), fmt::format("O3  {:.6g} mm3 taken off\n", 7.2 * 7.2 / 2 * 91));

    const BV_ENTITY_t other = box({0, -60, -12}, {310, 60, 0}); // both joints follow where the hatch moves
    // From 110 to 177, which leaves 110 before it and 133 behind. Each of the two joints has to
    // follow its own side, so that nothing is left to be joined.
    BV_BODY_boolean_2(other, BV_list{box({110, -30, -13}, {177, 27, 1})}, {.function = BV_subtract});
    step("moved", {other, web});
    const Outcome moved = seam(scripts + "replace.js m.prt part moved.step -o m.prt");
    EXPECT_EQ((moved.out + moved.err).find("meet along"), std::string::npos) << moved.out << moved.err;
    const std::string listed = listing("m.prt");
    EXPECT_HOLDS(listed, " 133 mm");
    EXPECT_HOLDS(listed, " 110 mm");
}

// It stood over the border of its floor, with three walls. Whoever then has the joint is told no more.
TEST_F(Bevels, AreNamedWhereAnotherWallStandsNow) {
    using shapes::box;
    const std::string scripts = "run " + in_tree("app/scripts/");
    // A square tube of 60 with a wall of 4. The first floor ends at y = 10, so the wall from 26 to
    // 30 stands beyond it; the second one reaches 95 and carries all four.
    const BV_ENTITY_t post = box({-30, -30, 0}, {30, 30, 93});
    BV_BODY_boolean_2(post, BV_list{box({-26, -26, -1}, {26, 26, 94})}, {.function = BV_subtract});
    step("over", {box({-90, -90, -10}, {90, 10, 0}), post});
    step("whole", {box({-90, -90, -10}, {90, 95, 0}), post});
    seam("new over.step m.prt");
    find_joints("m.prt");
    EXPECT_HOLDS(bevel("m.prt", "m_0-m_2 35 1 0"), "taken off");
    seam(scripts + "groove.js m.prt m_0-m_2 -o m.prt");
    const std::string replace = scripts + "replace.js m.prt part whole.step -o m.prt",
                      reconnect = scripts + "reconnect.js m.prt", told = "O3 and O2 meet along more than";
    EXPECT_HOLDS(seam(replace).out, told);
    EXPECT_HOLDS(seam(reconnect).out, told);
    EXPECT_EQ(seam(scripts + "joints.js m.prt -o m.prt").out, "T-joint  m_3  60 mm  O3, O2\n");
    // The new joint m_3 covers the fourth wall, and neither script may speak of it again.
    for (const std::string& again : {replace, reconnect})
        EXPECT_EQ(seam(again).out.find("meet along"), std::string::npos);
}

// The tube gets a shorter slot, and until the plate in it follows, that cuts into the end of the slot.
TEST_F(Bevels, StayAlongASlotThatBecomesShorterThanItsPlate) {
    const auto [x, y, z] = MTX3_rot_about_axis({-0.6419, -0.0387, -0.7657}, 300.12 * degrees);
    // The plate and the slot are the same block with other sizes, which is why the plate fits its
    // slot exactly. All points are turned by the axes x and z of one rotation, so no face is
    // parallel to a main plane.
    const auto flat = [&](double width, double from, double to) {
        return BV_BODY_create_solid_block(Point3{-0.77, -0.717, -0.12} + z * from, z, x, width, 0.00867, to - from);
    };
    const auto tube = [&](double slot) {
        const Point3 start{-0.77, -0.717, -0.12};
        const BV_ENTITY_t all = BV_BODY_create_solid_cyl(start, z, x, 0.09561, slot + 0.21);
        for (const BV_ENTITY_t gone :
             {BV_BODY_create_solid_cyl(start - z * 0.01, z, x, 0.08974, 0.5), flat(0.3, -0.05, slot)})
            BV_BODY_boolean_2(all, gone, {.function = BV_subtract});
        return all;
    };
    part("tube", {tube(0.13184)});
    part("plate", {flat(0.25122, -0.09, 0.13184)});
    assembly("brace", {"tube", "plate"});
    find_joints("brace.prt");
    EXPECT_HOLDS(bevel("brace.prt", "brace_2 30 0 0"), "taken off");
    // The slot becomes 9.23 shorter than the plate in it, so the two overlap until the plate is
    // changed as well.
    step("shorter", {tube(0.12261)});
    const Outcome o = seam("run " + in_tree("app/scripts/replace.js") + " brace.prt C2 shorter.step -o brace.prt");
    EXPECT_EQ(o.status, 0) << o.err; // moving the side of the slot took the kernel hours
}

// A square plate beside one that is bevelled 8 deep. Each gives way by half the root opening of 2, and the weld fills
// just that.
TEST_F(Bevels, OfOnePlateShareTheirRootOpeningWithTheOther) {
    make_assembly({{"left", {0, 0, -9.7}, {120, 97.3, 0}, Z}, {"right", {120, 0, -9.7}, {260, 97.3, 0}, Z}});
    find_joints("top.prt");
    // The left side has only a land, over its full 9.7, and the right one 1.7 + 8. The bevel is
    // given as the lower step of its plate.
    enter_steps("top.prt", R"(
        exit.SetRootopening(2);
        ["First", "Second"].forEach(function (side) {
            var isLeft = middleOf(side).X < 120;
            exit.SetSide(Exit.BodySide[side]);
            exit.SetEdgePrepValues(Exit.Positions.Middle, isLeft ? 9.7 : 1.7, 0);
            if (!isLeft) exit.SetEdgePrepValues(Exit.Positions.Lower, 8, 45);
        });)");
    bevel("top.prt", "top_0");
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/groove.js") + " top.prt top_0 -o top.prt").out,
                 fmt::format("welded SPW1  {:.6g} mm3", 97.3 * (2 * 9.7 + 8 * 8 / 2)));
    // The left plate gives way by 1, to x = 119. The right one begins at 121, and its bevel goes 8
    // farther at 45 degrees, to 129.
    EXPECT_EQ(run("top.prt", R"(
        var box = named("SPW1").GetBodies()[0].GetBox();
        print(round(box.Min.X), round(box.Max.X));)"),
              "119 129\n");
}

// The sides of the lid lead away from its clipped corners, and the tube goes on beyond them.
TEST_F(Bevels, OfACornerEndWithThePlateThatEndsFirst) {
    constexpr double width = 0.0615, wall = 0.0065, edge = 0.0416;
    const BV_ENTITY_t tube = BV_BODY_create_solid_block({0, 0, -0.2}, Z, X, width, width, 0.2),
                      lid = BV_BODY_create_solid_block({}, Z, X, width, width, 0.0082);
    BV_BODY_boolean_2(tube, BV_BODY_create_solid_block({0, 0, -0.3}, Z, X, width - 2 * wall, width - 2 * wall, 0.4),
                      {.function = BV_subtract});
    // The distance between two opposite clipped corners, across a square turned by 45 degrees,
    // that leaves 41.6 of each side: (61.5 + 41.6) / sqrt 2 = 72.9.
    const double over_corners = (width + edge) / std::numbers::sqrt2;
    BV_BODY_boolean_2(lid, BV_BODY_create_solid_block({0, 0, -0.1}, Z, {1, 1, 0}, over_corners, over_corners, 0.2),
                      {.function = BV_intersect});
    part("lid", {tube, lid});
    find_joints("lid.prt");
    const std::string cut = bevel("lid.prt", "lid_0 50 2 0");
    double from_tube = 0, from_lid = 0;
    ASSERT_EQ(std::sscanf(cut.c_str(), "%*s %lf mm3 taken off %*s %lf", &from_tube, &from_lid), 2) << cut;
    // Only the lid's straight sides count, though the tube is wider. Over a land of 2 the wall of
    // 6.5 is cut 4.5 deep.
    const double due = 4.5 * 4.5 * std::tan(50 * degrees) / 2 * edge * 1000;
    EXPECT_NEAR(from_tube, due, 0.01 * due);
    EXPECT_NEAR(from_lid, due, 0.01 * due);
}

// Behind it the groove would run into the bulb.
TEST_F(Bevels, OfBulbFlatsOpenOnTheirFlatSide) {
    // A flat of 207 x 10.2 with its flat side at x = 0 and a bulb that stands out to x = 25 near
    // its upper edge. Two lengths meet end to end at z = 0.
    const auto flat = [](double low) {
        const BV_ENTITY_t web = BV_BODY_create_solid_block({0.0051, 0.1035, low}, Z, X, 0.0102, 0.207, 0.2);
        BV_BODY_boolean_2(web, BV_BODY_create_solid_block({0.0125, 0.198, low}, Z, X, 0.025, 0.018, 0.2), {});
        return web;
    };
    part("bulb", {flat(-0.2), flat(0)});
    find_joints("bulb.prt");
    const std::string cut = bevel("bulb.prt", "bulb_1 45 1 0");
    double first = 0, second = 0;
    ASSERT_EQ(std::sscanf(cut.c_str(), "%*s %lf mm3 taken off %*s %lf", &first, &second), 2) << cut;
    // The depth is 10.2 - 1 = 9.2 from the flat side, along the whole 207. If the bevel opened on
    // the other side, it would also pass through the bulb and take more.
    const double due = 9.2 * 9.2 / 2 * 207;
    EXPECT_NEAR(first, due, 1e-3 * due);
    EXPECT_NEAR(second, due, 1e-3 * due);
}
