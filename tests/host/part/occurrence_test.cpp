// One face seen through several components, and the work part among them.
#include "assembly.h"
#include "host/jam/identifier.h"
#include "host/jam/script.h"
#include "host/part/attribute.h"
#include "host/system/files.h"
#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

using namespace test;

// Looks at plates and ribs through the components of the top part: their tags, places, colours,
// and the part being worked in. An occurrence leads back to its prototype, and a point is carried
// through the components above it, turned, moved and converted to the units of the top part.
// Changes below, such as moves, removals, closing and loading, must show in the occurrences while
// those that are not concerned keep their tags. Two tests also deal with how parts are saved
// together.
TEST_F(Assembly, EachUseOfAComponentShowsItsFacesUnderTagsOfTheirOwn) {
    OCC_add_component(top, dir / "plate.prt", turned(0, {0, 0, 40}), "LOOSE");
    const std::vector<tag_t> seen = OCC_ask_occurrences_of_entity(face);
    // Once through each of the two frames and once through the plate that was just added to the
    // top part.
    ASSERT_EQ(seen.size(), 3u);
    EXPECT_NE(seen[0], seen[1]);
    for (const tag_t o : seen) {
        EXPECT_EQ(OCC_ask_prototype_of_occ(o), face);
        EXPECT_EQ(OCC_find_occurrence(OCC_ask_part_occurrence(o), face), o);
        EXPECT_EQ(PART_ask_part_of_object(o), top);
        EXPECT_EQ(RM_ask_entity_type_and_subtype(o), (ES_type{70, 2}));
        EXPECT_EQ(OCC_ask_prototype_of_occ(ES_solid_ask_body(o)), ES_solid_ask_body(face));
        // Tags differ, but the kernel geometry is shared with the prototype and not copied.
        EXPECT_EQ(PX_ask_ptag_of_ky_eid(o), PX_ask_ptag_of_ky_eid(face));
    }
    // The plate is moved by 10 in the frame, giving (11, 2, 3); the second frame turns this by 180
    // degrees to (-11, -2, 3) and moves it by 1000 to (989, -2, 3).
    expect_near(OCC_transform_point(seen[1], {1, 2, 3}), {989, -2, 3});
    expect_near(OCC_untransform_point(seen[1], {989, -2, 3}), {1, 2, 3});
    // Two frames, a plate and a rib in each, and the loose plate: 2 + 4 + 1.
    EXPECT_EQ(ES_cycle_entities_by_type(top, 63).size(), 7u);
    EXPECT_EQ(ES_cycle_entities_by_subtype(top, 70, 0).size(), 5u); // three plates and two ribs
    // Each use counts, so the top part is named twice.
    EXPECT_EQ(OCC_where_is_part_used(frame), (std::vector{top, top}));
}

TEST_F(Assembly, AnInchPartKeepsItsSizeInAMillimetreAssembly) {
    const tag_t occ = OCC_ask_part_occs_in_part(top, rib).front();
    // One inch is 25.4 mm; turned by 90 degrees it points along y, and the move by 5 makes 30.4.
    expect_near(OCC_transform_point(occ, {1, 0, 0}), {0, 30.4, 0});
    expect_near(OCC_untransform_point(occ, {0, 30.4, 0}), {1, 0, 0});
    // A vector is scaled but not moved: 2 x 25.4 = 50.8.
    EXPECT_NEAR(length(OCC_transform_vector(occ, {2, 0, 0})), 50.8, 1e-12);
    // A direction is neither moved nor scaled, only turned, so its length stays 1.
    EXPECT_NEAR(length(OCC_transform_direction(occ, x)), 1, 1e-12);
}

TEST_F(Assembly, OccurrencesComeBackUnderTheirTagsWhenARemovalIsUndone) {
    const std::vector<tag_t> seen = OCC_ask_occurrences_of_entity(face);
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    OCC_remove_component(frame1);
    EXPECT_FALSE(OCC_is_occurrence(seen[0]));
    EXPECT_EQ(RM_ask_entity_state(seen[0]), 0);
    EXPECT_EQ(OCC_ask_occurrences_of_entity(face), std::vector{seen[1]});
    // A second change behind the same mark, so that the undo has to restore a place as well as a
    // component.
    OCC_move_component(frame2, {});
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(RM_ask_entity_state(seen[0]), RM_alive);
    // The same tags in the same order, so whoever kept one from before the removal can go on using
    // it.
    EXPECT_EQ(OCC_ask_occurrences_of_entity(face), seen);
    expect_near(OCC_transform_point(seen[1], {1, 2, 3}), {989, -2, 3});
}

TEST_F(Assembly, APlateThatWasChangedForItsSakeIsSavedWithItOrNotAtAll) {
    PART_save(top);
    const std::string before = ReadFile(dir / "plate.prt"), top_before = ReadFile(dir / "top.prt");
    add_block(plate);
    // Notes that the plate goes along at the next save of the top part; nothing is written yet, as
    // the comparison below shows.
    PART_save_with(top, plate);
    std::filesystem::permissions(dir / "top.prt", std::filesystem::perms::owner_read);
    EXPECT_EQ(code_of([&] { PART_save(top); }), Fault::file_unusable);
    // The top file could not be written, so the plate file must not change either, and the plate
    // still counts as modified.
    EXPECT_TRUE(ReadFile(dir / "plate.prt") == before && PART_ask(plate).is_modified());
    // Under a new name the save succeeds and takes the plate along, while the old top file stays
    // as it was.
    PART_save_as(top, dir / "trial.prt");
    EXPECT_FALSE(ReadFile(dir / "plate.prt") == before || PART_ask(plate).is_modified());
    EXPECT_TRUE(ReadFile(dir / "top.prt") == top_before);
}

TEST_F(Assembly, ShowsOneStateWhileAnotherProgramSavesIt) {
    PART_save(top);
    // Closed before the fork, so that both programs read the parts from disk instead of sharing
    // what was loaded.
    for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
    const pid_t other = fork();
    // The child never leaves this block. It saves until it is killed, and so does not run the
    // checks or the clean-up of the test.
    if (!other) {
        const tag_t saved = PART_load(dir / "top.prt");
        const tag_t changed = PART_ask_part_of_file(dir / "plate.prt");
        for (int i = 1;; ++i) {
            // Both parts get the same number before they are saved together, so two different
            // numbers in one loading mean a mixture of two states.
            for (const tag_t part : {saved, changed}) KYR::Attr::SetUserAttribute(part, "STATE", i);
            PART_save_with(saved, changed);
            PART_save(saved);
        }
    }
    int last = 0;
    const auto state_of = [](tag_t part) {
        const auto state = KYR::Attr::GetUserAttribute(part, "STATE");
        // Before the first save of the child there is no attribute, and that counts as state 0.
        return state ? std::get<int>(state->value) : 0;
    };
    // At least 60 loadings, and on until state 3 has been seen; otherwise the loop could end
    // before the child has saved anything.
    for (int i = 0; i < 60 || last < 3; ++i) {
        const tag_t shown = PART_load(dir / "top.prt");
        EXPECT_EQ(state_of(PART_ask_part_of_file(dir / "plate.prt")), last = state_of(shown));
        // Parts that stay loaded would not be read again, and the next round would see the old
        // state.
        for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
    }
    kill(other, SIGKILL);
    // Waits until the child is really gone, so that it no longer writes when the temporary folder
    // is removed.
    waitpid(other, nullptr, 0);
}

TEST_F(Assembly, APartCannotComeToContainItself) {
    // The top part holds the frame and the frame holds the plate, so the loop would close over two
    // steps; the next line tries it directly.
    EXPECT_EQ(code_of([&] { OCC_add_component(plate, dir / "top.prt", {}, "LOOP"); }), 207);
    EXPECT_EQ(code_of([&] { OCC_add_component(plate, dir / "plate.prt", {}, "LOOP"); }), 207);
    // A component may be turned and moved, but a matrix that doubles its size is refused.
    const Matrix4 doubled{{2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 1}};
    EXPECT_EQ(code_of([&] { OCC_add_component(top, dir / "plate.prt", doubled, "BIG"); }), Fault::wrong_argument);
    EXPECT_TRUE(OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(plate)).empty());
    EXPECT_EQ(OCC_ask_loaded_root_of_occ_part(plate), 0u);
    EXPECT_NE(OCC_ask_loaded_root_of_occ_part(top), 0u);
}

TEST_F(Assembly, TheWorkOccurrenceIsRememberedWhileAnotherPartIsShown) {
    const std::vector<tag_t> frames = OCC_ask_part_occs_in_part(top, frame);
    EXPECT_EQ(CONTEXT_ask_work_occ(), 0u);
    CONTEXT_set_work_part_quiet(frame);
    // The frame is used twice and none was chosen, so the first use is taken.
    EXPECT_EQ(CONTEXT_ask_work_occ(), frames[0]);
    CONTEXT_set_work_occ_quiet(frames[1]);
    {
        // Keeps the shown part, the work part and the chosen occurrence, and sets them back at the
        // end of the block.
        KYR::Part::Context::CoreContextStateSaver saver;
        CONTEXT_set_root_part_quiet(frame);
        // Showing another part makes it the work part too.
        EXPECT_EQ(CONTEXT_ask_work_part(), frame);
        EXPECT_FALSE(CONTEXT_ask_in_context());
    }
    EXPECT_EQ(CONTEXT_ask_root_part(), top);
    EXPECT_EQ(CONTEXT_ask_work_occ(), frames[1]);
    // Coordinates go through the chosen second frame: (1, 2, 3) turns to (-1, -2, 3) and moves to
    // (999, -2, 3). Through the first frame they would not change.
    const Point3 absolute = CONTEXT_adjust_point(CONTEXT_WORK_PART, {1, 2, 3}, CONTEXT_ABSOLUTE);
    expect_near(absolute, {999, -2, 3});
    expect_near(CONTEXT_adjust_point(CONTEXT_ABSOLUTE, absolute, CONTEXT_WORK_PART), {1, 2, 3});
}

TEST_F(Assembly, AClosedPartIsNoLongerShownOrWorkedIn) {
    CONTEXT_set_work_part_quiet(frame);
    for (const tag_t p : {top, frame}) PART_save(p);
    PART_close(frame);
    // When the work part is closed, work goes back to the part that is shown.
    EXPECT_EQ(CONTEXT_ask_work_part(), top);
    PART_close(top);
    PART_load(dir / "top.prt");
    // Loading the part again does not show it again; that takes a call of its own.
    EXPECT_EQ(CONTEXT_ask_root_part(), 0u);
    EXPECT_EQ(CONTEXT_ask_work_part(), 0u);
}

TEST_F(Assembly, OccurrencesTakeTheirLooksFromThePrototypeUntilTheyGetTheirOwn) {
    const std::vector<tag_t> seen = OCC_ask_occurrences_of_entity(face);
    // The colour is set on the body, and the face seen in the assembly takes it from there.
    ES_write_color(ES_solid_ask_body(face), 12);
    EXPECT_EQ(ES_ask_entity_color(seen[0]), 12);
    ES_write_color(seen[0], 30);
    EXPECT_EQ(ES_ask_entity_color(seen[0]), 30);
    // A colour given to one occurrence touches neither the prototype nor the other occurrence.
    EXPECT_EQ(ES_ask_entity_color(seen[1]), 12);
    EXPECT_EQ(code_of([&] { ES_write_color(face, 217); }), 201);
}

TEST_F(Assembly, AComponentThatAScriptDeletesStaysAwayAfterSaving) {
    const std::string component = KYR::JAM::ask_identifier(OCC_ask_part_occs_in_part(top, plate)[0]);
    const auto run = [&](const char* source) { KYR::JAM::run_script(source, "delete.js", {.args = {component}}); };
    // A list that names a component together with a body seen through it is refused.
    EXPECT_ANY_THROW(run("var c = QVOpen.find(args[0]); QVOpen.Update.LogForDeletion([c, c.GetBodies()[0]])"));
    // Logging only notes the deletion; Run() carries it out.
    run("QVOpen.Update.LogForDeletion([QVOpen.find(args[0])]); QVOpen.Update.Run()");
    PART_save(top);
    // The deleted component belongs to the frame and not to the top part, so the frame has to be
    // saved.
    PART_save(frame);
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    top = PART_load(dir / "top.prt");
    // The frame is one part used twice, so one deletion takes the plate out of both: of 2 x 2
    // components, 2 are left.
    std::size_t left = 0;
    for (const tag_t f : OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top)))
        left += OCC_ask_children_of_part_occ(f).size();
    EXPECT_EQ(left, 2u); // a rib in each frame
}

// A new component is entered by itself; the tree must be the one that is built as a whole.
TEST_F(Assembly, ANewComponentStandsInTheOrderOfTheTreeWhereverItIsAdded) {
    const tag_t bolt = PART_create(dir / "bolt.prt", 0);
    const auto places = [&] {
        std::vector<double> x;
        // The x of each bolt's origin tells which one it is, so the list shows the order of the
        // tree.
        for (const tag_t o : OCC_ask_part_occs_in_part(top, bolt)) x.push_back(OCC_transform_point(o, {}).x);
        return x;
    };
    EXPECT_EQ(places(), std::vector<double>{});
    const tag_t last = OCC_add_component(top, dir / "bolt.prt", turned(0, {7.5, 0, 0}), "LAST");
    EXPECT_EQ(places(), std::vector{7.5});
    OCC_add_component(frame, dir / "bolt.prt", turned(0, {2.5, 0, 0}), "IN FRAMES"); // the second frame is turned round
    // Both frames come before "LAST", although their bolts were added after it. The second frame
    // gives 1000 - 2.5 = 997.5.
    EXPECT_EQ(places(), (std::vector{2.5, 997.5, 7.5}));
    OCC_move_component(last, turned(0, {8.5, 0, 0}));
    EXPECT_EQ(places(), (std::vector{2.5, 997.5, 8.5}));

    const UNDO_mark_t mark = UNDO_KY_set_mark();
    OCC_add_component(frame, dir / "bolt.prt", turned(0, {3.5, 0, 0}), "SECOND");
    // The new bolt stands behind the first one in each frame, not at the end of the whole list.
    EXPECT_EQ(places(), (std::vector{2.5, 3.5, 997.5, 996.5, 8.5}));
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(places(), (std::vector{2.5, 997.5, 8.5}));
}

// What has no components of its own is renewed by itself, in each of its places and no other.
TEST_F(Assembly, PartsThatAreMovedClosedOrOpenedComeToStandWhereTheirComponentsAre) {
    OCC_add_component(top, dir / "plate.prt", turned(0, {0, 0, 40}), "LOOSE");
    // Looked up by position at each use: in the frame, 0 is the plate and 1 the rib.
    const auto instance = [&](tag_t part, std::size_t i) { return PART_ask(part).instances()[i]->ask_tag(); };
    const auto expect_places = [&](tag_t part, const std::vector<Point3>& places) {
        const std::vector<tag_t> seen = OCC_ask_part_occs_in_part(top, part);
        ASSERT_EQ(seen.size(), places.size());
        for (std::size_t i = 0; i < seen.size(); ++i) expect_near(OCC_transform_point(seen[i], {1, 2, 3}), places[i]);
    };
    // Takes the point (1, 2, 3) of plate and rib to their places. For the rib that is (25.4, 50.8,
    // 76.2) mm, turned by 90 degrees to (-50.8, 25.4, 76.2) and moved by rib_y; the second frame
    // turns it again and adds 1000 to x.
    const auto expect_all = [&](double plate_x, double rib_y) {
        expect_places(plate, {{plate_x + 1, 2, 3}, {999 - plate_x, -2, 3}, {1, 2, 43}});
        expect_places(rib, {{-50.8, rib_y + 25.4, 76.2}, {1050.8, -rib_y - 25.4, 76.2}}); // in inches, and turned
    };
    expect_all(10, 5);
    const std::vector<tag_t> seen = OCC_ask_occurrences_of_entity(face);
    const tag_t rib_face = first_face(*KYR::OM::find_as<KYR::BREF>(ES_cycle_entities_by_subtype(rib, 70, 0).at(0)));
    const std::vector<tag_t> seen_rib = OCC_ask_occurrences_of_entity(rib_face);
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    OCC_move_component(instance(frame, 0), turned(0, {17.5, 0, 0}));
    expect_all(17.5, 5);
    OCC_move_component(instance(frame, 1), turned(90, {0, 6.5, 0}));
    // The place is the one it has already, so a difference afterwards can only come from parts
    // inside the frame that were not carried along.
    OCC_move_component(frame2, turned(180, {1000, 0, 0})); // with what has moved in it
    expect_all(17.5, 6.5);
    // One undo takes back all three moves.
    UNDO_KY_undo_to_mark(mark);
    expect_all(10, 5);

    for (const tag_t p : PART_ask_all_loaded()) PART_save(p);
    PART_close(rib);
    EXPECT_FALSE(OCC_is_occurrence(seen_rib[0]));
    // Closing the rib takes away its own occurrences and leaves the tags of the plate as they
    // were.
    EXPECT_EQ(OCC_ask_occurrences_of_entity(face), seen);
    // Moves the rib while its part is closed; the new place must show once the part is loaded
    // again.
    OCC_move_component(instance(frame, 1), turned(90, {0, 7.5, 0}));
    expect_places(plate, {{11, 2, 3}, {989, -2, 3}, {1, 2, 43}});
    EXPECT_EQ(PART_load(dir / "rib.prt"), rib);
    expect_all(10, 7.5);
    // The occurrences that went when the rib was closed return under their old tags.
    EXPECT_EQ(OCC_ask_occurrences_of_entity(rib_face), seen_rib);
    PART_close(frame); // with all that it holds
    // Only the loose plate is left, since it hangs on the top part and not on the frame.
    expect_places(plate, {{1, 2, 43}});
    PART_load(dir / "frame.prt");
    // The move to 7.5 came after the save and went with the closed frame, so the rib is back at 5.
    expect_all(10, 5); // as it was saved
}
