// The life of a design feature, for each kind of weld.
#include "tests/jobs/design/workset.h"

namespace {
// One kind of weld, as the tests expect to read it. EachKind takes a Row as its parameter and
// builds from it both the scripts that it runs and the text that they should print: always + made
// for a new weld, always + edited after the edit. Properties are printed in alphabetical order, so
// one that stays but follows one that changes has to be repeated in both, as height=0 of the plug
// is.
struct Row {
    std::string kind, always; // the class, the name without its number, and the properties that an edit leaves
    std::string made, edited; // the others
    // Pairs of title:property with commas between them, or empty, as for the bead.
    std::string given;        // titles that the user fills, each with its property
};
class EachKind : public Workset, public testing::WithParamInterface<Row> {};

// These strings are built at run time in the order of their definitions, so they have to stay
// above rows, which copies them, and process has to come before of_joints.
const std::string process = "WELD_PROCESS:weld_process", of_joints = process + ",CONTOUR:contour,METHOD:method";
const std::string of_marks = "Group ID:group_id,Number of Welds in Group:num_of_welds_in_group,Standard:standard";
const std::string of_spots =
    of_marks + ",Resistance:resistance,Governing_Metal:gov_mtl_thk,Metal_Combination:metal_comb,"
               "DIMENSIONAL_CTRL:spot_dimensional_ctrl,KPC:spot_kpc,KPC_JUSTIFICATION:spot_kpc_justification,"
               "PROCESS_CTRL:spot_process_ctrl,Stackup:Stackup,WELD_CLASS:weld_class,Weld_Force:weld_force,Tol:tol";
const std::string of_datums = "SECTION_NAME:section_plane_name,PLANE_NORMAL_X:plane_normal_x,"
                              "PLANE_NORMAL_Y:plane_normal_y,PLANE_NORMAL_Z:plane_normal_z";

// The edit of a mark changes its output type and leaves the number of sheets.
Row mark(const std::string& type, const std::string& names, const std::string& given = of_marks) {
    return {type, names + " num_of_sheets_welded=2", "output_type=Associative", "output_type=Fixed", given};
}
// The control properties come last in the unchanging part, since derived follows them in the
// alphabet.
Row datum(const std::string& kind, const std::string& pdm_class, const std::string& control) {
    return {kind, pdm_class + " BIW_Locator axis_direction_x=0 axis_direction_y=0 axis_direction_z=-1 " + control,
            "derived=false", "derived=true", of_datums};
}
// The volumes follow from the sizes. For the fillet 100 x 6 x 6 / 2 = 1800 and 100 x 4 x 4 / 2 =
// 800; for the plug pi / 4 x 10 x 10 x 2 = 157.08, and half of that at depth 1; for the bead pi /
// 4 x 2 x 2 x 150 = 471.24, and four times that at twice the thickness.
const Row rows[] = {
    {"fillet", "Zrk0ArcFilletWeld ArcFilletWeld contour=None length=100 method=Continuous", "volume=1800", "volume=800",
     process},
    {"groove", "Zrk0ArcGrooveWeld ArcGrooveWeld contour=None groove_type=GROOVE-V length=300 method=Continuous",
     "volume=10800", "volume=4800", process},
    {"butt", "Zrk0ArcGrooveWeld WeldingJoint", "length=300 volume=0", "length=280 volume=0",
     of_joints + ",GROOVE_TYPE:groove_type"},
    {"tjoint", "Zrk0ArcFilletWeld WeldingJoint", "length=100 volume=0", "length=80 volume=0", of_joints},
    {"plug", "Zrk0ArcPlugSlotWeld ArcPlugSlotWeld contour=None", "depth=2 height=0 plug_diameter=10 volume=157.08",
     "depth=1 height=0 plug_diameter=10 volume=78.54", process},
    {"bead", "Zrk0AdhesiveBead AdhesiveBeadWeld length=150", "volume=471.24", "volume=1884.96", ""},
    {"fill", "Zrk0AdhesiveFill AdhesiveFill", "volume=3600", "volume=1800",
     "Segment Length:segment_length,Weld Thickness:thickness"},
    {"surface", "Zrk0SurfaceWeld SurfaceWeld surface_type=Surface Process", "thickness=2 volume=2000",
     "thickness=3 volume=3000", process},
    {"declared", "Zrk0ArcGrooveWeld ArcGrooveWeld", "length=300 volume=300000", "length=400 volume=300000", process},
    datum("pin", "Zrk0PinDatum",
          "control_direction=I:J controls_in_x_direction=true controls_in_y_direction=true "
          "controls_in_z_direction=false"),
    datum(
        "pad", "Zrk0SurfaceDatum",
        "control_direction=K controls_in_x_direction=false controls_in_y_direction=false controls_in_z_direction=true"),
    mark("ResistanceSpot", "Zrk0ResistanceWeld ResistanceWeld", of_spots),
    mark("ArcSpot", "Zrk0ArcSpotWeld ArcSpotWeld"),
    mark("Clinch", "Zrk0MechanicalClinch MechanicalClinch"),
    mark("Dollop", "Zrk0AdhesiveDollop AdhesiveDollop"),
    mark("WeldNut", "Zrk0WeldNut WeldNut"),
    mark("WeldStud", "Zrk0WeldStud WeldStud"),
    mark("Custom1", "Zrk0ResistanceWeld Custom1", of_spots)};
} // namespace

// Three jobs on one workset: the first makes, edits, deletes, undoes and redoes, the second reads
// what was saved, fills the titles and deletes the weld, and the third finds nothing left.
TEST_P(EachKind, IsMadeEditedDeletedUndoneRedoneSavedAndLoaded) {
    all_panels();
    const Row& row = GetParam();
    const std::string made = row.always + ' ' + row.made + '\n', edited = row.always + ' ' + row.edited + '\n';
    // say prints one line for the whole part, so a part without welds gives an empty line, and a
    // feature that has lost its weld shows as "no weld".
    const std::string tools = "var kind = '" + row.kind + "', given = '" + row.given + R"(';
        function say() { print(all().map(function (f) { return weldOf(f) ? told(f) : "no weld"; }).join(" | ")); })";
    // Undoing to a mark restores the state in which it was set: "delete" brings back the edited
    // weld, "edit" the first one, "make" the empty part. The first redo makes the weld again, and
    // the second one edits it without printing, which leaves the edited weld to be saved.
    EXPECT_EQ(job(tools + R"(
        session.SetUndoMark(true, "make");
        var f = make(kind);
        say();
        session.SetUndoMark(true, "edit");
        finish(kinds[kind](weldOf(f)));
        say();
        session.SetUndoMark(true, "delete");
        remove([weldOf(all()[0])]);
        say();
        ["delete", "edit", "make"].forEach(function (mark) { session.UndoToMark(mark); say(); });
        manager.CreatePointMarkBuilder(null).Destroy(); // leaves the redo
        session.Redo();
        say();
        session.Redo();)",
                  "hull.prt", "--check 1"),
              made + edited + "\n" + edited + made + "\n" + made);
    // Each title gets a value of its own, so a title that is published under the wrong property is
    // told as well. filter(Boolean) is there for the bead: splitting an empty string gives one
    // empty pair.
    EXPECT_EQ(job(tools + R"(
        say();
        var f = all()[0];
        given.split(",").filter(Boolean).forEach(function (pair) {
            var title = pair.split(":")[0];
            weldOf(f).SetUserAttribute(title, "of " + title);
            if (property(f, pair.split(":")[1]) != "of " + title) print(title, "is not published");
        });
        remove([weldOf(f)]);)"),
              edited);
    EXPECT_EQ(job(tools + "say();"), "\n");
}
// The kind becomes part of the test's name, so it has to be unique and may hold letters, digits
// and underscores.
INSTANTIATE_TEST_SUITE_P(Design, EachKind, testing::ValuesIn(rows), [](const auto& row) { return row.param.kind; });

class Sizes : public Workset {};
TEST_F(Sizes, AMirroredWeldPublishesThemToo) {
    all_panels();
    // A fillet has no groove type, which leaves its lines with a leading space. Each weld is
    // followed by its mirror image, with the same length and volume.
    EXPECT_EQ(job(R"(
        ["fillet", "groove"].forEach(function (kind) {
            var weld = weldOf(make(kind)), mirror = manager.CreateTransformBuilder(null);
            mirror.GetFeatures().Add(weld);
            mirror.SetMirrorplane(QVOpen.PlaneCollection(part).CreatePlane(at(0, 50, 0), Y));
            finish(mirror);
        });
        print(all().map(function (f) {
            return [property(f, "groove_type"), property(f, "length"), property(f, "volume")].join(" ");
        }).join("\n"));)"),
              " 100 1800\n 100 1800\nGROOVE-V 300 10800\nGROOVE-V 300 10800\n");
}
TEST_F(Sizes, AJointThatIsSplitLaterPublishesAllOfItsLength) {
    all_panels();
    const std::string tell = "print(all().map(function (f) { return property(f, 'length'); }));";
    // Splitting leaves one feature, whose length is still the 300 of the unsplit butt, here and
    // after loading.
    EXPECT_EQ(job(R"(
        var b = manager.CreateJointBuilder(weldOf(make("butt")));
        b.SetSplitoption(W.WeldJointBuilder.SplitTypes.EqualSegments);
        b.Split();
        finish(b);)" +
                  tell),
              "300\n");
    EXPECT_EQ(job(tell), "300\n");
}

TEST_F(Sizes, TheScriptThatFindsJointsPublishesThem) {
    all_panels();
    const std::string find = "run " + in_tree("app/scripts/joints.js") + " hull.prt -o hull.prt";
    EXPECT_EQ(seam(find).status, 0);
    EXPECT_EQ(job("print(all().map(function (f) { return property(f, 'length'); }).sort().join(' '));"),
              "100 150 300\n"); // of the web, the cover and the strake
    // The second run reads the joints that the first one has saved.
    EXPECT_EQ(seam(find).out, "no new joints\n");
}
