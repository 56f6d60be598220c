// Rows of welds are worked out on all cores, and are those of a plain loop.
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/program.h"

// Pipes on a plate that slopes, so close to each other that their welds meet, with a rib across all of them.
TEST_F(Program, LaysTheSameRowOnOneCoreAndOnAll) {
    // The vector up has length 1, as 0.36 + 0.64 = 1, and is square to along, so that at()
    // measures true metres on the slope.
    const Vector3 up{0, 0.6, 0.8}, along{1, 0, 0};
    const auto at = [&](double x, double height) { return Point3{} + along * x + up * height; };
    BV_list plates{BV_BODY_create_solid_block(at(0.31, -0.0123), up, along, 0.67, 0.2, 0.0123)};
    for (int i = 0; i < 7; ++i) {
        const BV_ENTITY_t pipe = BV_BODY_create_solid_cyl(at(0.0937 * i, 0), up, along, 0.0421, 0.13);
        // The tool runs from 1 below the plate's top to 1 above it, so that it passes both ends of
        // the pipe, which is 0.13 high.
        BV_BODY_boolean_2(pipe, BV_BODY_create_solid_cyl(at(0.0937 * i, -1), up, along, 0.0377, 2), {BV_subtract});
        plates.push_back(pipe);
    }
    // Pipes 0.0937 apart and 0.0842 across leave gaps of 0.0095. A rib of 0.0123 fills its gap and
    // reaches 0.0014 into the wall on either side.
    for (int i = 0; i < 6; ++i)
        plates.push_back(BV_BODY_create_solid_block(at(0.0937 * (i + 0.5), 0), up, along, 0.0123, 0.0613, 0.07));
    part("row", plates);
    const std::string weld = " run " + in_tree("app/scripts/fillet.js") + " row.prt 4.3 --journal row.js -o ";
    // Both runs get the same command but for the output file, and taskset holds the first one to a
    // single core.
    const Outcome one = in_shell("taskset -c 0 " + in_build("seam") + weld + "one.prt"), all = seam(weld + "all.prt");
    EXPECT_HOLDS(one.out, "welded SPW14 ");
    EXPECT_EQ(all.out.substr(0, all.out.find("  /")), one.out.substr(0, one.out.find("  /")));
    // Drops the first line of a listing. One without a line break would make substr throw.
    const auto without_name = [](const std::string& listed) { return listed.substr(listed.find('\n')); };
    const std::string welds = without_name(seam("show one.prt").out);
    EXPECT_EQ(without_name(seam("show all.prt").out), welds);
    // The runs wrote to other files, so that row.prt is still without welds when the journal is
    // replayed on it.
    EXPECT_EQ(seam("run row.js row.prt -o again.prt").err, "");
    EXPECT_EQ(without_name(seam("show again.prt").out), welds);
}

TEST_F(Program, CallsAFunctionOnceForEachEntry) {
    write("row.js", "var sum = 0; function rest() { for (var end = Date.now() + 30; Date.now() < end;) {} }"
                    "QVOpen.forEach([1, 2, 3, 4, 5], function (i) {"
                    "    rest(); sum += i; print(i, sum);"
                    "    if (i === 4) throw 'this is enough';"
                    "});");
    const Outcome o = seam("run row.js");
    // The sums show that the calls share one variable and come in order. Entry 4 prints before it
    // throws, and 5 is not reached.
    EXPECT_EQ(o.out, "1 1\n2 3\n3 6\n4 10\n");
    EXPECT_HOLDS(o.err, "this is enough");
}

TEST_F(Program, ARowMayEmptyItsOwnList) {
    write("row.js", "var all = []; while (all.length < 150) all.push(all.length);"
                    "var calls = 0; QVOpen.forEach(all, function (entry) {"
                    "    ++calls; if (entry !== 99) return;"
                    "    for (var end = Date.now() + 130; Date.now() < end;) {}" // so long that copies help
                    "    all.length = 0;"
                    "}); print(calls, all.length);");
    const Outcome o = seam("run row.js");
    // Entry 99 is the 100th call. The 50 after it still come, although the list is empty by then.
    EXPECT_EQ(o.out, "150 0\n");
    EXPECT_EQ(o.status, 0) << o.err;
}
