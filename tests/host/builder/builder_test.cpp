// The life of a builder: what it leaves in the part when it is committed, fails, or is given up.
#include "host/om/part_file.h"
#include "tests/code_of.h"
#include "toy.h"

using namespace test;

// Follows builders through commit, refusal, editing and destruction, and compares the part before
// and after. Object counts show whether something was left behind, and the volume of the weld
// shows which inputs it was built from. That volume is the length of the picked edges times half
// the square of the leg, so the whole border of 600 mm with a leg of 5 gives 600 · 12.5. Failures
// are read as codes through code_of, where 0 means success.
struct Builder : Plate {};

// Two kinds of failure are tried on one builder: a leg of 0 is refused by validation, while the
// convex contour fails after the feature has been created. Only the second has something to take
// back.
TEST_F(Builder, AFailedCommitLeavesThePartAsItWasAndCanBeRepeated) {
    SeamBuilder* b = filled_builder();
    EXP_edit_exp(*b->GetLeg(), "0");
    EXPECT_EQ(code_of([&] { b->Commit(); }), no_leg);
    EXP_edit_exp(*b->GetLeg(), "5");
    b->SetContourType(Contour::Convex);
    // Pending changes are worked off before counting, so that the two counts can differ only by
    // what the commit leaves.
    UPDATE_do_update();
    const std::size_t before = count();
    EXPECT_EQ(code_of([&] { b->Commit(); }), failed);
    EXPECT_EQ(count(), before);
    EXPECT_EQ(b->get_frec(), nullptr);
    // The 7 is set just before the failure and has to survive the return to the earlier state,
    // which is what KeepResults is for.
    EXPECT_EQ(b->GetPathCode(), 7);
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part).size(), 1u);

    b->SetContourType(Contour::None);
    const tag_t weld = b->Commit();
    EXPECT_NEAR(toy::volume(*OM::find_as<FEATURE_RECORD>(weld)), 600 * 12.5, 1e-6);
    EXPECT_EQ(b->GetCommittedObjects(), tag_list{weld});
}

TEST_F(Builder, AFeatureKeepsWhatItTookFromItsBuilder) {
    SeamBuilder* b = filled_builder();
    b->Commit();
    FEATURE_RECORD* weld = b->get_frec();
    const auto path = dir / "saved.prt";
    OM_save_part(part, path); // while the builder still holds the inputs
    b->Destroy();

    const auto& inputs = *parms_of<SeamParms>(weld);
    ASSERT_TRUE(inputs.GetFaces() && inputs.GetEdges() && inputs.GetLeg());
    // Two edges of 200 and 100 mm give 300 · 12.5. The undo must bring back the body as well as
    // the rules, since no update runs before the volume is read again.
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    inputs.GetEdges()->ReplaceRules({SC_edge_rule({border.data(), 2})}); // its observer is gone
    UPDATE_do_update();
    EXPECT_NEAR(toy::volume(*weld), 300 * 12.5, 1e-6);
    UNDO_KY_undo_to_mark(mark);
    EXPECT_NEAR(toy::volume(*weld), 600 * 12.5, 1e-6);

    OM_close_part(part);
    const tag_t loaded = OM_load_part(path);
    // One collector and one section in the loaded part mean that the builder's hold on them at the
    // time of saving added no second set.
    ASSERT_EQ(OM::objects_of(loaded, SC_collector::ThisClass()).size(), 1u);
    ASSERT_EQ(OM::objects_of(loaded, SC_section::ThisClass()).size(), 1u);
    EXPECT_EQ(OM::objects_of(loaded, SC_section::ThisClass())[0]->ask_owner(), nullptr);
}

TEST_F(Builder, LeavesNothingWhenItIsGivenUp) {
    auto* thickness = EXP_create_sys_exp_with_units_all_errors("8", Unit::length);
    // Counted after the thickness is made, as that expression is meant to stay.
    const std::size_t before = count();
    SeamBuilder* b = filled_builder();
    EXP_edit_exp(*b->GetLeg(), thickness->ask_name() + "/2");
    // The leg is half the thickness, so it goes from 4 to 5, and it does so without a call to
    // update.
    EXP_edit_exp(*thickness, "10");
    EXPECT_EQ(b->GetLeg()->ask_value(), 5);
    b->SetFaces(nullptr); // a replaced object goes, too
    b->Destroy();
    EXPECT_EQ(count(), before);
    // Without a root part the builder cannot be made; the count shows that the attempt leaves no
    // half-made object.
    CONTEXT_set_root_part_quiet(0);
    EXPECT_THROW(builder(), Error::Exception);
    EXPECT_EQ(count(), before);
}

TEST_F(Builder, ChangesThePartOnlyWhenItIsCommitted) {
    // The fixture has just built the plate, so the flag is cleared first. Making, filling in and
    // destroying a builder must not set it again; the commit must.
    OM_set_part_modified(part, false);
    SeamBuilder *given_up = builder(), *b = builder();
    EXP_edit_exp(*given_up->GetLeg(), "5");
    given_up->Destroy();
    EXPECT_FALSE(OM_is_part_modified(part));
    b->GetFaces()->AddRule(SC_face_rule({&top, 1}));
    b->GetEdges()->AddRule(SC_edge_rule(border));
    EXP_edit_exp(*b->GetLeg(), "5");
    b->Commit();
    EXPECT_TRUE(OM_is_part_modified(part));
}

TEST_F(Builder, EditsOnTheFeaturesOwnInputsAndLeavesThem) {
    SeamBuilder* b = filled_builder();
    b->Commit();
    FEATURE_RECORD* weld = b->get_frec();
    b->Destroy();
    const std::size_t before = count();

    SeamBuilder *edit = builder(weld), *other = filled_builder(); // each keeps to its own task
    EXPECT_TRUE(edit->IsEditing());
    EXPECT_FALSE(other->IsEditing());
    EXP_edit_exp(*edit->GetLeg(), "10");
    EXPECT_EQ(edit->Commit(), weld->ask_tag());
    // A leg of 10 gives 10 · 10 / 2 = 50 for each mm of edge.
    EXPECT_NEAR(toy::volume(*weld), 600 * 50, 1e-6);
    other->Commit();
    EXPECT_NE(other->get_frec(), weld);
    EXPECT_NEAR(toy::volume(*other->get_frec()), 600 * 12.5, 1e-6);

    const UNDO_mark_t mark = UNDO_KY_set_mark();
    // The builder edits the feature's own collector, so this empties the weld's input at once. The
    // commit fails in CreateBody, the weld keeps its last volume, and the undo brings the face
    // back.
    edit->GetFaces()->Clear();
    EXPECT_EQ(code_of([&] { edit->Commit(); }), no_face);
    EXPECT_NEAR(toy::volume(*weld), 600 * 50, 1e-6);
    UNDO_KY_undo_to_mark(mark);
    OM::destroy(other->get_frec());
    UPDATE_do_update();
    other->Destroy();
    edit->Destroy();
    EXPECT_EQ(count(), before);
    // The collector belongs to the feature, so it outlives the builder that edited it.
    EXPECT_EQ(parms_of<SeamParms>(weld)->GetFaces()->AskEntities().size(), 1u);
}

// As where a script asks each weld of a row for something: they have one builder each, and share their sizes.
TEST_F(Builder, SeveralOnOneFeatureLeaveItAsItWasCommitted) {
    SeamBuilder* made = filled_builder();
    EXP_edit_exp(*made->GetLeg(), "7.5");
    made->Commit();
    FEATURE_RECORD* weld = made->get_frec();
    made->Destroy();
    std::vector<SeamBuilder*> edits;
    for (const char* leg : {"8.1", "9.3", "11"}) { // each finds what the last one has left
        edits.push_back(builder(weld));
        EXP_edit_exp(*edits.back()->GetLeg(), leg);
        edits.back()->GetEdges()->ReplaceRules({SC_edge_rule({border.data(), 1})});
    }
    // They go in the order in which they were made, not in reverse. The first one's departure must
    // not bring in the sizes of those still open, nor the last one's leave 9.3, which it found.
    for (SeamBuilder* edit : edits) edit->Destroy();
    EXPECT_EQ(parms_of<SeamParms>(weld)->GetLeg()->ask_rhs(), "7.5");
    EXPECT_EQ(parms_of<SeamParms>(weld)->GetEdges()->AskEntities().size(), border.size());
}

// The user corrects them there; meanwhile the part is built from what was committed last.
TEST_F(Builder, KeepsRefusedSizesToItself) {
    SeamBuilder* first = filled_builder();
    first->Commit();
    FEATURE_RECORD* weld = first->get_frec();
    // Sets a leg of -3 and a single edge, has the commit refused, then updates the plate twice.
    // The weld must keep the given volume throughout, while the builder still shows the refused
    // input.
    const auto refuse = [&](SeamBuilder* b, double volume) {
        EXP_edit_exp(*b->GetLeg(), "-3");
        b->GetEdges()->ReplaceRules({SC_edge_rule({border.data(), 1})});
        EXPECT_EQ(code_of([&] { b->Commit(); }), no_leg);
        for (const char* thickness : {"11", "12"}) { // the second update finds what the first one left
            EXP_edit_exp(toy::formula(*plate, 2), thickness);
            EXPECT_EQ(UPDATE_do_update().code, 0);
            EXPECT_NEAR(toy::volume(*weld), volume, 1e-6);
        }
        EXPECT_EQ(b->GetLeg()->ask_rhs(), "-3");
        EXPECT_EQ(b->GetEdges()->AskEntities().size(), 1u);
        EXPECT_EQ(b->GetSeedFace().tag, top);
    };
    refuse(first, 600 * 12.5); // the builder that has made it
    first->Destroy();
    SeamBuilder* edit = builder(weld);
    // The seed face is set by Notify when the collector changes, and refuse checks it, so the rule
    // is replaced by an equal one.
    edit->GetFaces()->ReplaceRules({SC_face_rule({&top, 1})});
    refuse(edit, 600 * 12.5);
    EXP_edit_exp(*edit->GetLeg(), "6.4");
    edit->Commit();
    // The single edge from the refused attempt is still in the builder, so this commit takes it:
    // 200 mm, and 6.4 · 6.4 / 2 = 20.48.
    EXPECT_NEAR(toy::volume(*weld), 200 * 20.48, 1e-6);
    refuse(edit, 200 * 20.48);
    edit->Destroy();
    UPDATE_do_update();
    EXPECT_NEAR(toy::volume(*weld), 200 * 20.48, 1e-6);
}

TEST_F(Builder, OnlyItsOwnFailuresCount) {
    filled_builder()->Commit();
    SeamBuilder* b = filled_builder();
    // The second weld gets a face of its own, so that emptying the first collector does not touch
    // its input.
    b->GetFaces()->ReplaceRules({SC_face_rule(std::array{toy::face_towards(*plate, toy::far)})});
    OM::find_as<SC_collector>(OM::objects_of(part, SC_collector::ThisClass())[0]->ask_tag())
        ->Clear(); // breaks the first weld
    // The update within the commit meets the first weld, which now has no face; that failure must
    // not be reported as this builder's.
    EXPECT_EQ(code_of([&] { b->Commit(); }), 0);
}

TEST_F(Builder, ACollectorTellsIt) {
    SeamBuilder* b = filled_builder();
    EXPECT_EQ(b->GetSeedFace().tag, top);
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    b->GetFaces()->Clear();
    EXPECT_EQ(b->GetSeedFace().tag, 0u);
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(b->GetSeedFace().tag, top);
    // With the notification switched off, Clear no longer reaches Notify, and the seed face stays
    // although the collector is empty.
    b->GetFaces()->SetNotify(0);
    b->GetFaces()->Clear();
    EXPECT_EQ(b->GetSeedFace().tag, top);
}
