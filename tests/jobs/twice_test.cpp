// A weld in the place of another one is named, whatever its kind.
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/program.h"

// Lays one weld after another in the same or a neighbouring place and reads what the later run
// writes to its error text. Parts are built from blocks, and a weld reaches the next run through
// the file named after -o, so the order of the runs matters. The earlier weld comes from the same
// script, from a previous run on a part or an assembly, or from the first run of a journal that is
// then replayed. Expected empty texts show that near neighbours are not reported.
TEST_F(Program, NamesTheWeldInWhosePlaceANewOneLies) {
    // The arguments x, y and z give the lowest corner; half of dx and dy is added because a block
    // is placed by the centre of its base. So left spans 0 to 0.2 in x, and right begins where it
    // ends.
    const auto block = [](double x, double y, double z, double dx, double dy, double dz) {
        return BV_BODY_create_solid_block({x + dx / 2, y + dy / 2, z}, {0, 0, 1}, {1, 0, 0}, dx, dy, dz);
    };
    const BV_ENTITY_t left = block(0, 0, 0, 0.2, 0.137, 0.017), right = block(0.2, 0, 0, 0.2, 0.137, 0.017),
                      wall = block(0.02, 0.09, 0.017, 0.113, 0.009, 0.05),
                      cover = block(0.03, 0.02, 0.017, 0.06, 0.05, 0.0053);
    BV_BODY_boolean_2(cover, block(0.037, 0.027, 0, 0.011, 0.013, 0.1), {.function = BV_subtract});
    part("plates", {left, right, wall, cover});
    // The job is cut at its first blank to put the part's name before the arguments: "plug.js
    // O5/F.3 O2/F.6 2" from "twice" runs plug.js with twice.prt O5/F.3 O2/F.6 2. Output goes to
    // twice.prt, so plates.prt stays without welds for the next case.
    const auto weld = [&](const std::string& job, const std::string& from) {
        const Outcome o = seam("run " + in_tree("app/scripts/" + job.substr(0, job.find(' '))) + " " + from + ".prt" +
                               job.substr(job.find(' ')) + " -o twice.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        return o.err;
    };
    const std::string again = "SPW2: in the same place as SPW1, which the part had already\n";
    write("both.js", R"(QVOpen.forEach([4, 4], function (leg, i) {
        var b = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateFilletBuilder(null);
        if (!i) print(b.Validate()); // without any face
        [[b.GetFaceset1(), "O4/F.3"], [b.GetFaceset2(), "O2/F.6"]].forEach(function (side) {
            side[0].ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(side[1])])]);
        });
        b.GetFirstleg().SetValue(leg);
        b.Commit();
        b.Destroy();
    });)");
    const Outcome both = seam("run both.js plates.prt");
    EXPECT_EQ(both.out, "false\n");
    // The newline right after SPW1 rules out the longer wording for a weld that the part had
    // before the run.
    EXPECT_NE(both.err.find("SPW2: in the same place as SPW1\n"), std::string::npos) << both.err;
    struct Case {
        std::string first, second, told;
    };
    // The first four pairs share plates or faces and still expect silence; only the repeated marks
    // are told.
    for (const Case& c : {
             Case{"groove.js O2/F.6 O3/F.6 square 13 0 3", "groove.js O2/F.5 O3/F.5 square 17 0 3",
                  ""}, // it gets the rest
             {"groove.js O2/F.6 O3/F.6 square 13 0 3", "groove.js O2/F.5 O3/F.5 square 4 0 3", ""},
             {"fillet.js O4/F.3 O2/F.6 4", "fillet.js O4/F.4 O2/F.6 6.3", ""},
             {"plug.js O5/F.3 O2/F.6 5.3", "plug.js O5/F.3 O2/F.6 2", ""}, // the same plug, less deep
             {"marks.js O5/F.5 O2/F.6 Clinch 30", "marks.js O5/F.5 O2/F.6 Clinch 30", again},
         }) {
        EXPECT_EQ(weld(c.first, "plates"), "") << c.first;
        EXPECT_EQ(weld(c.second, "twice"), c.told) << c.first << ", " << c.second;
    }
}

TEST_F(Program, NamesTheSpotsOfAnAssemblyInWhosePlaceMarksLie) {
    part("low", {BV_BODY_create_solid_block({0.09, 0.01, 0}, {0, 0, 1}, {1, 0, 0}, 0.1873, 0.0213, 0.0013)});
    part("high", {BV_BODY_create_solid_block({0.09, 0.01, 0.0013}, {0, 0, 1}, {1, 0, 0}, 0.1873, 0.0213, 0.0013)});
    assembly("lap", {"low", "high"});
    const std::string scripts = "run " + in_tree("app/scripts/");
    ASSERT_EQ(seam(scripts + "spots.js lap.prt 500 -o lap.prt").err, "");
    const std::string told = seam(scripts + "marks.js lap.prt C3/O2/F.6 C2/O2/F.6 Clinch 80").err;
    EXPECT_NE(told.find(": in the same place as SPW2, "), std::string::npos) << told;
}

TEST_F(Program, NamesTheWeldsThatAJournalMakesASecondTime) {
    seam("new " + tee + " tee.prt");
    seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt O2/F.6 O3/F.4 5 -o tee.prt");
    const struct {
        std::string job, told;
    } cases[] = {{"marks.js tee.prt O3/F.5 O2/F.6 Clinch 30", ": in the same place as SPW2-SPW"},
                 {"surface.js tee.prt O2/F.6 2 10 10,13,10 57,13,10", ": in the same place as tee_0, "},
                 {"label.js tee.prt '[ID]'", ": in the same place as O"}};
    for (const auto& [job, told] : cases) {
        ASSERT_EQ(seam("run " + in_tree("app/scripts/" + job) + " -o welded.prt --journal journal.js").status, 0);
        // Silence on tee.prt, which lacks the new objects, shows that the message of the next run
        // comes from those already in welded.prt.
        EXPECT_EQ(seam("run journal.js tee.prt -o other.prt").err, "") << job;
        const Outcome again = seam("run journal.js welded.prt -o welded.prt");
        EXPECT_EQ(again.status, 0) << again.err;
        EXPECT_NE(again.err.find(told), std::string::npos) << again.err;
    }
}
