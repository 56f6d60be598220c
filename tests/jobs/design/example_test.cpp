// The same script that welds a part welds the panels of a workset; the weld gets a part of its own there.
#include "host/pdm/design_context.h"
#include "tests/jobs/program.h"

TEST_F(Program, WeldsInAWorksetAndAgainByItsJournal) {
    // Two equal worksets are built. The script welds the first and its journal is replayed on the
    // second, so that both must end with the same weld.
    for (const std::string folder : {"first", "second"}) {
        std::filesystem::create_directory(dir / folder);
        seam("new " + tee + " " + folder + "/tee.prt");
        const tag_t workset = PDM_create_workset(dir / folder / "workset.prt", 0);
        PDM_add_element(PDM_add_subset(workset, dir / folder / "frame.prt", "FRAME"), dir / folder / "tee.prt", {});
        PART_save(workset);
        // The folders hold files of the same names, so the parts of one are closed before the
        // other is built.
        for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    }
    // The paths lead through subset and component to a body and its face.
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") +
                           " first/workset.prt C2/C2/O2/F.6 C2/C2/O3/F.4 5 "
                           "-o first/workset.prt --journal weld.js");
    // Output and errors are compared together, so an error text fails the test too. Legs of 5 over
    // 100 give 5 * 5 / 2 * 100 = 1250.
    EXPECT_EQ(o.out + o.err, "welded ArcFilletWeld_000001  1250 mm3  100 mm long\n");
    EXPECT_EQ(seam("run weld.js second/workset.prt -o second/workset.prt").status, 0);
    for (const std::string folder : {"first", "second"}) {
        const std::string shown = seam("show " + folder + "/workset.prt --only ArcFilletWeld_000001").out;
        EXPECT_NE(shown.find("ID ArcFilletWeld_000001  connected: tee, tee  1250 mm3"), std::string::npos) << shown;
    }
}

TEST_F(Program, LabelsMirrorsAndDrawsTheWeldsOfAWorkset) {
    // A failed script returns its error text, which then shows up in the comparison.
    const auto run = [this](const std::string& script) {
        const Outcome o = seam("run " + in_tree("app/scripts/") + script);
        return o.status ? o.err : o.out;
    };
    seam("new " + tee + " tee.prt");
    run("workset.js hull tee");
    run("fillet.js hull.prt C2/C2/O2/F.6 C2/C2/O3/F.4 5 -o hull.prt");
    EXPECT_EQ(run("label.js hull.prt '[0@Segment Length]' -o hull.prt"), "100\n");
    EXPECT_EQ(run("symbols.js hull.prt -o hull.prt"), "ArcFilletWeld_000001  Fillet T-Joint  in Right\n");
    EXPECT_EQ(run("mirror.js hull.prt 0 40 0 0 1 0"), "mirrored ArcFilletWeld_000001 to ArcFilletWeld_000002\n");

    // The label of a joint is for the one that is found in its place.
    run("joints.js hull.prt -o hull.prt");
    EXPECT_EQ(run("label.js hull.prt joint WeldingJoint_000002 -o hull.prt"), "joint\n");
    // The output of the deletion contains the command that puts the label back. It is run once
    // joints.js has found the joint again.
    const std::string told = run("delete.js hull.prt WeldingJoint_000002 -o hull.prt");
    run("joints.js hull.prt -o hull.prt");
    const std::size_t command = told.find("label.js ");
    // The cut below would throw at npos.
    ASSERT_NE(command, told.npos) << told;
    EXPECT_EQ(run(told.substr(command)), "joint\n") << told;
}
