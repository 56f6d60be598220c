// Fillet welds as users make them: two plates are picked, a size is set, and the weld follows them from then on.
#include "host/annotation/preferences.h"
#include "host/om/part_file.h"
#include "host/part/occurrence.h"
#include "host/weld/weldsym.h"
#include "wall.h"
#include "weld/base/feature/lookup.h"
#include "weld/kinds/fillet/faults.h"

// Puts fillet welds between a plate and a wall through making, editing, updating, undoing and
// deleting, and measures the bodies that result. Volume is the main evidence: a leg of 5 has a
// cross-section of 5 × 5 / 2 = 12.5, so a joint 100 long gives 1250. A commit yields a set whose
// welds carry the bodies and attributes, and an edit may start from the set or from one of its
// welds. Changes to plates and points reach the welds at the next UPDATE_do_update. Expressions
// are in millimetres, kernel blocks and boxes in metres.
TEST_F(FilletWeld, FollowsItsPlatesAndEndsUpAsOneMadeAnew) {
    FEATURE_RECORD& set = commit(builder());
    EXPECT_EQ(volumes(set), Volumes{1250});
    EXP_edit_exp(toy::formula(*plate, 2), "12"); // the joint moves up,
    EXP_edit_exp(toy::formula(*wall, 0), "25");  // forward,
    EXP_edit_exp(toy::formula(*wall, 1), "60");  // and gets shorter
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(volumes(set), Volumes{750});
    // The attribute has to be rewritten by the update as well; a body that follows while its "Weld
    // Volume" still reads 1250 would mislead whoever reads the list.
    const auto written = Attr::GetUserAttribute(FREC_ask_body_eid(*welds(set)[0]), "Weld Volume");
    EXPECT_NEAR(std::get<double>(written->value), 750, 1e-6);
    // Equal volumes could still lie in different places, so a second weld on the same changed
    // plates serves as the reference for position.
    FEATURE_RECORD& fresh = commit(builder());
    const auto box = [](FEATURE_RECORD& s) {
        return BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*welds(s)[0])));
    };
    EXPECT_EQ(volumes(fresh), Volumes{750});
    EXPECT_LT(distance(box(fresh).lo, box(set).lo) + distance(box(fresh).hi, box(set).hi), 1e-9);
}

// Follows one edit through commit, file and undo. The file is written before the undo, so it holds
// the edited weld while the session goes back to the first one.
TEST_F(FilletWeld, IsEditedUndoneSavedAndLoaded) {
    FEATURE_RECORD& set = commit(builder());
    const std::string id = text(welds(set)[0]->ask_tag(), "ID");
    EXPECT_FALSE(id.empty());
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    // The edit starts from the weld, yet its commit has to hand back the same set object and keep
    // the weld's ID, or references from elsewhere would break.
    FilletBuilder* b = edit(*welds(set)[0]);
    EXPECT_EQ(b->GetFirstLeg()->ask_rhs(), "5");
    EXP_edit_exp(*b->GetFirstLeg(), "6");
    b->SetContourType(FilletBuilder::EnumContour::Flush);
    limit(b->GetStartDist(), "10");
    limit(b->GetEndDist(), "20");
    EXPECT_EQ(&commit(b), &set);
    // Leg 6 gives 6 × 6 / 2 = 18, and the limits leave 100 - 10 - 20 = 70 of the path.
    EXPECT_EQ(volumes(set), Volumes{70 * 18});
    EXPECT_EQ(text(welds(set)[0]->ask_tag(), "ID"), id);
    EXPECT_EQ(text(welds(set)[0]->ask_tag(), "Contour"), "Flush");

    const auto file = dir / "welded.prt";
    PART_save_as(part, file);
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(volumes(set), Volumes{1250});

    PART_close(part);
    // Closing the part ends the life of the set and plates used so far; from here on everything is
    // found again through the loaded part.
    CONTEXT_set_root_part_quiet(part = PART_load(file));
    const Features all = FREC_ask_all_frecs_of_part(part);
    // The set is listed after the plates and its weld, hence back(); the wall is the second
    // feature, all[1].
    FEATURE_RECORD& loaded = *all.back();
    EXPECT_EQ(volumes(loaded), Volumes{70 * 18});
    EXP_edit_exp(toy::formula(*all[1], 1), "50");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    // The loaded weld still follows: a wall of 50 less the limits of 10 and 20 leaves 20.
    EXPECT_EQ(volumes(loaded), Volumes{20 * 18});
}

// An edit changes live expressions and picks before anything is committed. Destroy has to put all
// of that back after the failed commit, and the update that follows would show a leftover leg of
// 90 or a leftover limit.
TEST_F(FilletWeld, IsAsBeforeWhenAnEditIsGivenUp) {
    FEATURE_RECORD& set = commit(builder());
    const tag_t below = toy::face_towards(*plate, {0, 0, -1});
    // Counts the observable objects of the part, so that inputs made for the edit and left behind
    // are noticed even if the weld looks right.
    const auto inputs = [&] { return OM::objects_of(part, Observable::ThisClass()).size(); };
    const std::size_t before = inputs();
    FilletBuilder* b = edit(set);
    EXP_edit_exp(*b->GetFirstLeg(), "90");
    limit(b->GetStartDist(), "10");
    pick(*b->GetFaceSet1(), below);
    EXPECT_ANY_THROW(b->Commit());
    b->Destroy();
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(volumes(set), Volumes{1250});
    EXPECT_EQ(inputs(), before);
}

TEST_F(FilletWeld, OfSegmentsCanGetMoreOrFewerOrBecomeOne) {
    FilletBuilder* b = builder();
    b->SetToggleCreateSkipWelds(true);
    EXP_edit_exp(*b->GetNumberOfWelds(), "3");
    EXP_edit_exp(*b->GetSegmentLength(), "20");
    FEATURE_RECORD& set = commit(b);
    // Each segment is 20 long: 20 × 12.5 = 250.
    EXPECT_EQ(volumes(set), (Volumes{250, 250, 250}));
    FEATURE_RECORD* const last = welds(set)[2];
    // Reads the count from the weld itself, as each segment carries the number of its whole set.
    const auto count = [](const FEATURE_RECORD* f) {
        return std::get<int>(Attr::GetUserAttribute(f->ask_tag(), "Number of Welds")->value);
    };
    EXPECT_EQ(count(last), 3);

    const auto change = [&](FEATURE_RECORD& f, const char* number) {
        FilletBuilder* e = edit(f);
        EXP_edit_exp(*e->GetNumberOfWelds(), number);
        commit(e);
    };
    change(set, "4");
    EXPECT_EQ(volumes(set), (Volumes{250, 250, 250, 250}));
    // Edited through the third segment, not the set. Two of four have to go, and dropping them
    // simply from the end would delete the one the user has in hand.
    change(*last, "2");
    EXPECT_EQ(volumes(set), (Volumes{250, 250}));
    EXPECT_EQ(welds(set)[1], last) << "the one that was picked stays";
    EXPECT_EQ(count(last), 2);

    // A segment that the user deleted stays away until all are asked for again.
    change(set, "3");
    // Deletion is only logged here; the update carries it out, and the set has to remember it
    // through the next edit.
    UPDATE_log_object_to_delete(welds(set)[0]->ask_tag());
    UPDATE_do_update();
    // The same number again must not bring the segment back: two are left of the three asked for.
    change(set, "3");
    EXPECT_EQ(volumes(set).size(), 2u);
    FilletBuilder* e = edit(set);
    e->SetToggleRecreateDeletedWelds(true);
    commit(e);
    EXPECT_EQ(volumes(set).size(), 3u);

    e = edit(set);
    e->SetToggleCreateSkipWelds(false);
    commit(e);
    EXPECT_EQ(volumes(set), Volumes{1250});
    // Plate, wall, set and one weld: the segments are gone as features, not just without a body.
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part).size(), 4u);
}

// Compares a leg longer than the gap of 3 with one that is shorter. Extending finds the wall's
// lower edge as soon as the option is set, before any commit.
TEST_F(FilletWeld, ReachesOverAGapThatItsLegBridges) {
    // A wall that stops 3 above the plate: its front ends there.
    const auto gap = [&](const char* leg) {
        // In metres: the block starts at 0.013, which is 3 mm over the plate's top at 0.010.
        const BV_ENTITY_t standing = BV_BODY_create_solid_block({0.1, 0.05, 0.013}, toy::up, forward, 0.01, 0.1, 0.05);
        const tag_t body = BREF::create(0, standing).ask_tag();
        FilletBuilder* b = builder(leg);
        for (const tag_t f : ES_solid_ask_faces(body))
            if (dot(BVP_FACE_GetMidFaceNormal(PX_ask_ptag_of_ky_eid(f)).normal, forward) > 0.9)
                pick(*b->GetFaceSet2(), f);
        return b;
    };
    FilletBuilder* b = gap("5");
    EXPECT_ANY_THROW(b->Commit());
    // The builder whose commit has just failed is used again, so a failure must leave its picks
    // and sizes intact.
    b->SetExtendEdges(FilletBuilder::EnumExtendEdges::Automatic);
    EXPECT_EQ(b->GetEdgeSet2()->AskEntities().size(), 1u);
    // Only the wall stops short of the joint; the plate's face reaches it and needs no edge.
    EXPECT_TRUE(b->GetEdgeSet1()->IsEmpty());
    EXPECT_EQ(volumes(commit(b)), Volumes{1250});

    b = gap("2.5");
    b->SetExtendEdges(FilletBuilder::EnumExtendEdges::Automatic);
    // A leg of 2.5 does not span 3, so no edge is taken and the commit fails as it would without
    // the option.
    EXPECT_TRUE(b->GetEdgeSet2()->IsEmpty());
    EXPECT_ANY_THROW(b->Commit());
}

// A weld that loses its plate reports one failure and keeps its last body. The undo brings the
// wall back, which lets the second half count features against the number from before the weld.
TEST_F(FilletWeld, SaysThatItsPlateIsGoneAndStaysAsItWas) {
    const std::size_t before = FREC_ask_all_frecs_of_part(part).size();
    FEATURE_RECORD& set = commit(builder());
    const tag_t body = FREC_ask_body_eid(*welds(set)[0]);
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    UPDATE_log_object_to_delete(wall->ask_tag());
    const UpdateResult result = UPDATE_do_update();
    ASSERT_EQ(result.failures.size(), 1u) << "the weld says that its plate is gone,";
    EXPECT_EQ(result.code, Fault::plate_without_faces);
    EXPECT_TRUE(OM::find(body)) << "and stays as it was";
    EXPECT_EQ(volumes(set), Volumes{1250});
    UNDO_KY_undo_to_mark(mark);
    // This is the set's only weld, so the set has nothing left to hold and has to disappear in the
    // same update.
    UPDATE_log_object_to_delete(welds(set)[0]->ask_tag());
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part).size(), before) << "a set without welds goes, too";
}

// The symbol is tied to the set: a second commit with the option still on must reuse it, and
// switching the option off must delete it.
TEST_F(FilletWeld, HasASymbolWhenItIsAskedFor) {
    FilletBuilder* b = builder();
    b->SetAssignWeldPMI(true);
    FEATURE_RECORD& set = commit(b);
    const auto symbols = [&] { return OM::objects_of(part, Annot::Weld::ThisClass()).size(); };
    EXPECT_EQ(symbols(), 1u);
    b = edit(set);
    EXPECT_TRUE(b->GetAssignWeldPMI());
    commit(b);
    EXPECT_EQ(symbols(), 1u);
    b = edit(set);
    b->SetAssignWeldPMI(false);
    commit(b);
    EXPECT_EQ(symbols(), 0u);
}

// The joined faces belong to other parts and are picked as occurrences. The weld has to follow
// moved components, survive saving and loading, notice a plate changed while the assembly was
// closed, and name a plate that cannot be loaded.
TEST_F(FilletWeld, JoinsPlatesOfAnAssemblyAndFollowsThem) {
    const auto component = [&](const char* name, std::vector<std::string> size, const Matrix4& at) {
        const tag_t p = PART_create(dir / name, 0);
        // New features go into the root part, so the component is made root while its plate is
        // built, and the assembly is put back before the component is added to it.
        CONTEXT_set_root_part_quiet(p);
        FEATURE_RECORD& f = *toy::make<toy::Plate>(std::move(size));
        UPDATE_do_update();
        PART_save(p);
        CONTEXT_set_root_part_quiet(part);
        return std::pair{&f, OCC_add_component(part, dir / name, at, name)};
    };
    const auto [floor, floor_use] = component("floor.prt", {"200", "100", "10"}, {});
    const auto [post, post_use] =
        component("post.prt", {"10", "100", "50"}, {{1, 0, 0, 100, 0, 1, 0, 0, 0, 0, 1, 10, 0, 0, 0, 1}});
    const auto uses = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part));
    FilletBuilder* b = builder();
    // The face is found in the component's own part and then translated to its use in the
    // assembly; the bare face would know nothing of where the component stands.
    pick(*b->GetFaceSet1(), OCC_find_occurrence(uses[0], toy::face_towards(*floor, toy::up)));
    pick(*b->GetFaceSet2(), OCC_find_occurrence(uses[1], toy::face_towards(*post, forward)));
    FEATURE_RECORD& set = commit(b);
    const auto place = [&] { return BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*welds(set)[0]))).lo; };
    EXPECT_EQ(volumes(set), Volumes{1250});
    // The post begins at x = 100 and is 10 thick, so its front stands at 110 on a floor 10 high,
    // or 0.11 and 0.01 in metres.
    EXPECT_LT(distance(place(), {0.11, 0, 0.01}), 1e-9);
    OCC_move_component(post_use, {{1, 0, 0, 150, 0, 1, 0, 20, 0, 0, 1, 10, 0, 0, 0, 1}});
    EXPECT_EQ(UPDATE_do_update().code, 0);
    // Moved by 20 along y, the post covers 20 to 120 and the floor 0 to 100. They share 80, and 80
    // × 12.5 = 1000.
    EXPECT_EQ(volumes(set), Volumes{1000});
    EXPECT_LT(distance(place(), {0.16, 0.02, 0.01}), 1e-9);

    PART_save_as(part, dir / "welded.prt"); // the plates were saved before anybody asked for their faces
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    CONTEXT_set_root_part_quiet(part = PART_load(dir / "welded.prt"));
    FEATURE_RECORD& loaded = *FREC_ask_all_frecs_of_part(part).back();
    b = edit(loaded);
    EXP_edit_exp(*b->GetFirstLeg(), "6");
    EXPECT_EQ(volumes(commit(b)), Volumes{80 * 18});

    // Saves whatever part is root at the moment, closes everything and opens the named one as
    // root. Features from before the call are gone, so the last feature of the new root is
    // returned.
    const auto open_alone = [&](const char* name) {
        PART_save(CONTEXT_ask_root_part());
        for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
        CONTEXT_set_root_part_quiet(part = PART_load(dir / name));
        return FREC_ask_all_frecs_of_part(part).back();
    };
    // Opening an assembly whose plates are unchanged must not mark its weld for update.
    EXPECT_FALSE(UPDATE_is_object_logged(welds(*open_alone("welded.prt"))[0]->ask_tag()));
    EXP_edit_exp(toy::formula(*open_alone("post.prt"), 1), "50"); // while the assembly is closed
    UPDATE_do_update();
    FEATURE_RECORD& reopened = *open_alone("welded.prt");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    // The post now covers 20 to 70, so the weld is 50 long with the leg of 6 from the last edit.
    EXPECT_EQ(volumes(reopened), Volumes{50 * 18});

    PART_close(PART_ask_part_of_file(dir / "post.prt"));
    std::filesystem::remove(dir / "post.prt"); // else the edit would load it
    b = edit(reopened);
    EXP_edit_exp(*b->GetFirstLeg(), "4");
    try {
        b->Commit();
        ADD_FAILURE() << "the plate is not there";
    } catch (const Error::Exception& e) {
        EXPECT_EQ(e.askCode(), Fault::plate_without_faces);
        EXPECT_NE(std::string(e.what()).find("post.prt is not loaded"), std::string::npos) << e.what();
    }
    b->Destroy();
    // The failed edit keeps both the body and the leg of 6.
    EXPECT_EQ(volumes(reopened), Volumes{50 * 18});
}

// The standard in force when a weld is made decides which sizes count, and the weld keeps that
// standard in later edits. With a path of 100, a throat of 5 means an area of 5 × 5 = 25, hence
// 2500, while legs of 5 and 8 give 5 × 8 / 2 = 20, hence 2000.
TEST_F(FilletWeld, IsSizedAsTheStandardAsks) {
    const struct {
        const char *standard, *first, *second;
        bool throat;
        double volume;
    } cases[] = {
        {"ISO", "5", "8", false, 1250}, // one value counts
        {"DIN", "5", "8", true, 2500},
        {"ANSI", "5", "8", false, 2000},
        {"JIS", "5", "8", true, 1250}, // knows no throat: the one value is both legs
    };
    for (const auto& c : cases) {
        ANN_GBL_preferences().weldStandard = c.standard;
        FilletBuilder* b = builder(c.first);
        EXP_edit_exp(*b->GetSecondLeg(), c.second);
        b->SetThroatThickToggle(c.throat);
        FEATURE_RECORD& set = commit(b);
        EXPECT_EQ(volumes(set), Volumes{c.volume}) << c.standard;
        ANN_GBL_preferences().weldStandard = "GB"; // later welds only
        b = edit(set);
        // Where one value counted, the second leg was brought in line with the first and reads 5;
        // only the row of 2000 used the 8.
        EXPECT_EQ(b->GetSecondLeg()->ask_value(), c.volume == 2000 ? 8 : 5);
        EXP_edit_exp(*b->GetSecondLeg(), "6");
        // In these two standards the second leg can be edited on its own: 5 × 6 / 2 × 100 = 1500.
        // In the others the 6 is ignored and the volume stays.
        const bool two_legs = c.standard[0] == 'A' || c.standard[0] == 'J';
        EXPECT_EQ(volumes(commit(b)), Volumes{two_legs ? 1500 : c.volume}) << c.standard;
    }
}

// Four sides of 40 make a closed path of 160 that begins at a corner. Limits cut it open there,
// and SetDirectToggle chooses between the long way round and the short stretch across the
// beginning.
TEST_F(FilletWeld, RoundAColumnBeginsAndEndsWhereItIsTold) {
    const tag_t column =
        BREF::create(0, BV_BODY_create_solid_block({0.1, 0.05, 0.01}, toy::up, forward, 0.04, 0.04, 0.05)).ask_tag();
    tag_list sides;
    for (const tag_t f : ES_solid_ask_faces(column))
        if (std::abs(BVP_FACE_GetMidFaceNormal(PX_ask_ptag_of_ky_eid(f)).normal.z) < 0.5) sides.push_back(f);
    double told = 0;
    const auto round = [&](const char* start, const char* end, bool across, int segments = 0) {
        FilletBuilder* b = builder("4");
        // The builder comes with the wall's face already picked, so the rules are replaced rather
        // than added to.
        b->GetFaceSet2()->ReplaceRules({SC_face_rule(sides)});
        limit(b->GetStartDist(), start);
        limit(b->GetEndDist(), end);
        b->SetDirectToggle(across);
        b->SetToggleCreateSkipWelds(segments > 0);
        EXP_edit_exp(*b->GetNumberOfWelds(), EXP_format_value(segments));
        EXP_edit_exp(*b->GetSegmentLength(), "20");
        FEATURE_RECORD& set = commit(b);
        told = std::get<double>(Attr::GetUserAttribute(welds(set)[0]->ask_tag(), "Segment Length")->value);
        double sum = 0;
        for (const double v : volumes(set)) sum += v;
        return sum;
    };
    // The weld turns round each corner as a quarter cone with radius and height 4: π × 4² × 4 / 3
    // / 4.
    const double corner = std::numbers::pi * 64 / 12; // a quarter of a cone
    EXPECT_NEAR(round("0", "0", false), 160 * 8 + 4 * corner, 0.01);
    // Leaving out 5 and 15 around the starting corner removes 20 of length and that one corner.
    EXPECT_NEAR(round("5", "15", false), 140 * 8 + 3 * corner, 0.01);
    EXPECT_NEAR(round("5", "15", true), 20 * 8 + corner, 0.01);
    // The told length is measured along the column's edges, 5 + 15, without the turn round the
    // corner.
    EXPECT_NEAR(told, 20, 1e-6);
    // With both limits at zero there is no stretch across the beginning, so the whole loop is
    // welded instead of nothing.
    EXPECT_NEAR(round("0", "0", true), 160 * 8 + 4 * corner, 0.01);
    EXPECT_NEAR(told, 160, 1e-6);
    // Between 10 and 150, four segments of 20 leave three gaps of 20. They lie at 10, 50, 90 and
    // 130, clear of the corners at 40, 80 and 120, so no cone is added.
    EXPECT_NEAR(round("10", "10", false, 4), 80 * 8, 0.01);
}

TEST_F(FilletWeld, EndsAtAPointAndFollowsIt) {
    const tag_t point = ES_create_point({10, 30, 10});
    FilletBuilder* b = builder();
    b->SetStartVector(true);
    b->GetEndDist()->SetPoint(point);
    FEATURE_RECORD& set = commit(b);
    const double length = volumes(set)[0] / 12.5;
    // The path may run either way along y, so the point at 30 leaves 30 or 70; the later checks
    // depend on which it was.
    EXPECT_TRUE(length == 30 || length == 70) << length;
    POINT_set_coordinates(point, {10, 40, 10});
    UPDATE_log_object_to_update(point);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(volumes(set)[0] / 12.5, length == 30 ? 40 : 60);
    b = edit(set);
    EXPECT_EQ(b->GetEndDist()->AskPoint(), point);
    b->SetStartVector(false); // the other side of the point
    EXPECT_EQ(volumes(commit(b))[0] / 12.5, length == 30 ? 60 : 40);
}

// The point is moved before it is deleted, so that a weld falling back to the place where the
// point was first picked would be noticed.
TEST_F(FilletWeld, StaysWhereItEndedWhenItsPointGoes) {
    const tag_t point = ES_create_point({10, 30, 10});
    FilletBuilder* b = builder();
    b->GetEndDist()->SetPoint(point);
    FEATURE_RECORD& set = commit(b);
    POINT_set_coordinates(point, {10, 41.5, 10});
    UPDATE_log_object_to_update(point);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    const Volumes before = volumes(set);
    UPDATE_log_object_to_delete(point);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(volumes(set), before);
}

// A limit is either a point or a distance, and the one set last counts, within one builder and
// across edits.
TEST_F(FilletWeld, KeepsToTheDistanceThatIsSetAfterAPoint) {
    const tag_t point = ES_create_point({10, 30, 10});
    FilletBuilder* b = builder();
    b->GetStartDist()->SetPoint(point);
    limit(b->GetStartDist(), "12.5");
    FEATURE_RECORD& set = commit(b);
    EXPECT_EQ(volumes(set), Volumes{87.5 * 12.5});
    b = edit(set);
    b->GetStartDist()->SetPoint(point);
    EXPECT_NE(volumes(commit(b)), Volumes{87.5 * 12.5});
    b = edit(set);
    limit(b->GetStartDist(), "10");
    // Setting a distance has to let go of the point, not merely outrank it.
    EXPECT_EQ(b->GetStartDist()->AskPoint(), 0u);
    EXPECT_EQ(volumes(commit(b)), Volumes{1125});
}

// Segments of 20 with gaps of 10 begin at 0, 30, 60 and 90; only 10 of the path are left for the
// last, and its attribute has to say so.
TEST_F(FilletWeld, TellsOfEachSegmentHowLongItIs) {
    FEATURE_RECORD& set = commit(skip(*builder(), FilletBuilder::EnumSkipWeldMethod::SpacingLength, "0", "20", "10"));
    std::vector<double> told;
    for (const FEATURE_RECORD* f : welds(set))
        told.push_back(std::get<double>(Attr::GetUserAttribute(f->ask_tag(), "Segment Length")->value));
    ASSERT_EQ(told.size(), 4u);
    for (const double length : {20, 20, 20, 10}) {
        EXPECT_NEAR(told.front(), length, 1e-6);
        told.erase(told.begin());
    }
}

// A tolerance below zero is not refused; the weld comes out as with an untouched builder.
TEST_F(FilletWeld, TakesTheSitesToleranceForOneBelowZero) {
    FilletBuilder* b = builder();
    b->SetDistTolerance(-1);
    EXPECT_EQ(volumes(commit(b)), Volumes{1250});
}

TEST_F(FilletWeld, StaysAsItIsWhenItShallNotFollowItsPlates) {
    FilletBuilder* b = builder();
    b->SetAssociative(false);
    FEATURE_RECORD& set = commit(b);
    EXP_edit_exp(toy::formula(*wall, 1), "60");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(volumes(set), Volumes{1250});
    // Nothing is changed in this edit: committing alone takes up the wall's length of 60, 60 ×
    // 12.5 = 750.
    EXPECT_EQ(volumes(commit(edit(set))), Volumes{750}) << "an edit builds it anew";
}

TEST_F(FilletWeld, ShowsItsOutlineBeforeItIsMade) {
    FilletBuilder* b = builder();
    const auto preview = [&] {
        EXPECT_EQ(b->CreateSectionForPreview(), 0);
        return b->GetSectionTagForPreview();
    };
    // The outline is a triangle: two legs of 5 and a third side of √50, about 17.07 together.
    EXPECT_NEAR(CurveEvaluator(preview()).length(), 10 + std::sqrt(50), 1e-6);
    b->SetContourType(FilletBuilder::EnumContour::Convex);
    EXP_edit_exp(*b->GetContourHeight(), "1");
    // A bulge of 1 over that third side lengthens it by about 0.38, to some 17.45 in all.
    EXPECT_GT(CurveEvaluator(preview()).length(), 17.2);
    const std::size_t with_builder = count();
    preview();
    EXPECT_EQ(count(), with_builder) << "the last one makes room for the next";
    b->GetFaceSet1()->Clear();
    // Without a plate there is no outline, which is not an error: the call still returns 0 and the
    // tag is 0.
    EXPECT_EQ(preview(), 0u);
}

// Each row spoils one input of a good builder and names the fault that has to come out. Several
// sit on a border: limits of 60 and 40 leave exactly nothing of 100, and three segments with gaps
// of 60 need 120 for the gaps alone.
TEST_F(FilletWeld, ThatCannotBeMadeSaysWhyAndLeavesNothing) {
    using enum FilletBuilder::EnumSkipWeldMethod;
    const tag_t below = toy::face_towards(*plate, {0, 0, -1});
    const struct {
        const char* what;
        int code;
        std::function<void(FilletBuilder&)> change;
    } cases[] = {
        {"no plate", Fault::plate_without_faces, [](FilletBuilder& b) { b.GetFaceSet2()->Clear(); }},
        {"no leg", Fault::leg_too_small, [](FilletBuilder& b) { EXP_edit_exp(*b.GetFirstLeg(), "0"); }},
        {"a leg higher than the wall", Fault::plate_too_narrow,
         [](FilletBuilder& b) { EXP_edit_exp(*b.GetFirstLeg(), "70"); }},
        {"plates that do not meet", Fault::faces_do_not_meet, [&](FilletBuilder& b) { pick(*b.GetFaceSet1(), below); }},
        {"limits longer than the path", Fault::path_too_short,
         [](FilletBuilder& b) { limit(b.GetStartDist(), "60"), limit(b.GetEndDist(), "40"); }},
        {"a limit before the path", Fault::path_too_short, [](FilletBuilder& b) { limit(b.GetStartDist(), "-10"); }},
        {"a spacing that leaves no length", Fault::path_too_short,
         [](FilletBuilder& b) { skip(b, NumberSpacing, "3", "0", "60"); }},
        {"no room for one segment", Fault::no_segments,
         [](FilletBuilder& b) { skip(b, SpacingLength, "3", "300", "10"); }},
        {"no length", Fault::segments_too_short, [](FilletBuilder& b) { skip(b, SpacingLength, "0", "0", "0"); }},
        {"no spacing", Fault::spacing_too_small, [](FilletBuilder& b) { skip(b, NumberSpacing, "2", "0", "0"); }},
        {"no contour height", Fault::contour_too_small,
         [](FilletBuilder& b) {
             b.SetContourType(FilletBuilder::EnumContour::Convex), EXP_edit_exp(*b.GetContourHeight(), "0");
         }},
        {"less than one segment", Fault::wrong_parameters,
         [](FilletBuilder& b) { b.SetToggleCreateSkipWelds(true), EXP_edit_exp(*b.GetNumberOfWelds(), "0.9"); }},
        {"segments longer than the path", Fault::path_too_short,
         [](FilletBuilder& b) { b.SetToggleCreateSkipWelds(true), EXP_edit_exp(*b.GetSegmentLength(), "40"); }},
    };
    commit(builder()); // the part has its preferences now
    // Taken once and used for all rows, since they share one part and anything a row leaves behind
    // would show in its own check.
    const std::size_t before = count();
    for (const auto& c : cases) {
        FilletBuilder* b = builder();
        c.change(*b);
        try {
            b->Commit();
            ADD_FAILURE() << c.what << " was welded";
        } catch (const Error::Exception& e) {
            EXPECT_EQ(e.askCode(), c.code) << c.what << ": " << e.what();
            EXPECT_EQ(std::string(e.what()).find("FILLWELD"), std::string::npos) << "no welder reads " << e.what();
        }
        // A failed commit does not dispose of the builder; it has to be destroyed before the
        // count, and the update carries out deletions that were only logged.
        b->Destroy();
        UPDATE_do_update();
        EXPECT_EQ(count(), before) << c.what;
    }
}
