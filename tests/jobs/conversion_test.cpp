// A script converts the weld points of a saved part, and the marks go on living in the part that it leaves.
#include "program.h"
#include "tests/weld/kinds/mark/checks.h"

using namespace marks;

TEST_F(Program, ConvertsWeldPointsByAScript) {
    // args[0] is the row and args[1] the single spot, in the order in which arguments is put
    // together below.
    write("convert.js", R"(
        var manager = QVOpen.Weld.CustomManager;
        manager.ConvertLegacySelected([QVOpen.find(args[1])]); // no set: nothing happens
        manager.ConvertLegacyOptions([QVOpen.find(args[0])], false);
        manager.ConvertLegacy();
        manager.ShowSolids(true);
    )");
    for (const spots::Layout layout : {spots::one_part, spots::assembly}) {
        Stack stack(2, layout);
        FEATURE_RECORD &row = rows(stack), &spot = stack.spot({30, 40});
        const auto name = [](const FEATURE_RECORD& f) { return " O" + std::to_string(OM::ask_number(f.ask_tag())); };
        // Names, file and ID are copied out as values here, because row and spot refer into a part
        // that is closed before the script runs.
        const std::string arguments = name(row) + name(spot), file = PART_ask(stack.part).ask_file();
        const Attr::Value id = value(points_of(row)[2]->ask_tag(), "ID");
        PART_save(stack.part);
        PART_close(stack.part);

        const std::string by_script = stack.folder / "marks.prt", by_journal = stack.folder / "again.prt";
        Outcome o = seam("run convert.js " + file + arguments + " -o " + by_script + " --journal again.js");
        ASSERT_EQ(o.status, 0) << o.err;
        o = seam("run again.js " + file + " -o " + by_journal);
        ASSERT_EQ(o.status, 0) << o.err;
        // The journal of the first run must lead to the same result as the script itself, so both
        // files pass the same checks.
        for (const std::string& result : {by_script, by_journal}) {
            const tag_t part = PART_load(result);
            CONTEXT_set_root_part_quiet(part);
            const Features masters = features_of<PointMark>(part), all = features_of<PointMarkPoint>(part);
            ASSERT_EQ(masters.size(), 1u);
            ASSERT_EQ(all.size(), 4u);
            // The row becomes one master with the first three points as its elements. The fourth
            // point is the single spot, which belongs to no master.
            EXPECT_EQ(master(*masters[0]).AskElements(), Features(all.begin(), all.begin() + 3));
            EXPECT_EQ(value(all[2]->ask_tag(), "ID"), id);
            EXPECT_TRUE(is_shown(FREC_ask_body_eid(*all[3])));
            EXPECT_FALSE(PART_ask(part).is_modified());

            // Both branches bring the second sheet to the same place, by (0, 15, -2): one moves
            // its component, the other swaps the body. So the positions expected below hold for
            // either layout.
            if (layout == spots::assembly)
                OCC_move_component(PART_ask(part).instances()[1].tag, get_translation_matrix(0, 15, -2));
            else
                spots::replace_body(FREC_ask_body_eid(*features_of<BREP_PARMS>(part)[1]),
                                    spots::sheet_solid({0, 15, -2}));
            UPDATE_do_update();
            expect_mark_at(*all[2], {80, 25, 0});
            expect_mark_at(*all[3], {30, 40, 0});
            // A ball of radius 4, as 4 cubed is 64.
            EXPECT_NEAR(volume(*all[2]), 4.0 / 3 * M_PI * 64, 1e-6);
            PART_close(part);
        }
    }
}
