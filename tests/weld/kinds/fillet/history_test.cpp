// Fillet welds over a longer life: suppressed, thinned out, edited from two sides, and deleted without a trace.
#include "host/annotation/preferences.h"
#include "host/weld/weldsym.h"
#include "tests/weld/tools/finder/assembly.h"
#include "wall.h"
#include "weld/kinds/fillet/faults.h"

static void erase(const FEATURE_RECORD& f) {
    // Logging only notes the deletion; it is the update that carries it out.
    UPDATE_log_object_to_delete(f.ask_tag());
    UPDATE_do_update();
}

TEST_F(FilletWeld, KeepsOneSymbolWhenItsFirstSegmentGoesAndTakesItAlongInTheEnd) {
    FilletBuilder* b = skip(*builder(), FilletBuilder::EnumSkipWeldMethod::NumberLength, "3", "20", "0");
    b->SetAssignWeldPMI(true);
    FEATURE_RECORD& set = commit(b);
    const auto symbols = [&] { return OM::objects_of(part, Annot::Weld::ThisClass()); };
    // The symbol must not be lost with the first segment, nor may the edit that follows add a
    // second one.
    erase(*welds(set)[0]);
    commit(edit(set));
    ASSERT_EQ(symbols().size(), 1u);
    EXPECT_FALSE(static_cast<Annot::Weld*>(symbols()[0])->IsRetained());
    // Deleting the set has to take the symbol along.
    erase(set);
    EXPECT_TRUE(symbols().empty());
}

TEST_F(FilletWeld, IsSuppressedWithItsSetAndComesBackAsItWasEditedMeanwhile) {
    FilletBuilder* b = builder();
    b->SetFieldWeld(true);
    // A pointer, since the call that suppresses takes a list, here one of length 1 that starts at
    // this address.
    FEATURE_RECORD* set = &commit(b);
    // Kept from before, to check at the end that the body with this very tag has been brought up
    // to date.
    const tag_t body = FREC_ask_body_eid(*welds(*set)[0]);
    const auto suppress = [&](bool on) {
        SUP_suppress_feature_list({&set, 1}, on);
        EXPECT_EQ(UPDATE_do_update().code, 0);
    };
    suppress(true);
    // This edit is made while the set is suppressed. Both segments exist after it, but have no
    // volume until the set comes back.
    b = skip(*edit(*set), FilletBuilder::EnumSkipWeldMethod::NumberLength, "2", "20", "0");
    b->SetFieldWeld(false);
    b->SetAssociative(false);
    EXPECT_EQ(volumes(commit(b)), (Volumes{0, 0}));
    suppress(false);
    EXPECT_EQ(volumes(*set), (Volumes{250, 250}));
    // The body had this mark before it was suppressed, so it has to be removed when the set comes
    // back.
    EXPECT_FALSE(Attr::HasUserAttribute(body, "FIELD WELD"));
    EXPECT_EQ(ES_ask_entity_color(body), WELD_ask_pref_non_assoc_color());
}

TEST_F(FilletWeld, KeepsAnEditWhenAnEarlierOneIsGivenUp) {
    FEATURE_RECORD& set = commit(builder());
    // Both are opened on the same state, with legs of 5, before either of them changes it.
    FilletBuilder *earlier = edit(set), *later = edit(set);
    EXP_edit_exp(*later->GetFirstLeg(), "6");
    commit(later);
    // Had this limit outlived its builder, half of the joint would be left without a weld.
    limit(earlier->GetStartDist(), "50");
    earlier->Destroy();
    EXPECT_EQ(UPDATE_do_update().code, 0);
    // 6 * 6 / 2 * 100 = 1800: the second leg goes with the first here. With the old legs of 5 back
    // again it would be 1250.
    EXPECT_EQ(volumes(set), Volumes{1800});
}

TEST_F(FilletWeld, GivesUpItsSecondLegWhenOneSizeIsEnough) {
    const auto expressions = [&] { return OM::objects_of(part, EXP_expression::ThisClass()).size(); };
    // Counted before the builder exists, so that its own expressions are part of what must be gone
    // in the end.
    const std::size_t before = expressions();
    ANN_GBL_preferences().weldStandard = "ANSI";
    FilletBuilder* b = builder();
    EXP_edit_exp(*b->GetSecondLeg(), "8");
    b = edit(commit(b));
    // A throat is one size, so the second leg with its 8 is no longer needed. Its expression must
    // not be left over once the weld is deleted.
    b->SetThroatThickToggle(true);
    erase(commit(b));
    EXPECT_EQ(expressions(), before);
}

TEST_F(FilletWeld, RunsToTheEndWhenItsLimitPointDoes) {
    const tag_t point = ES_create_point({10, 50, 10});
    FilletBuilder* b = builder();
    b->GetStartDist()->SetPoint(point);
    FEATURE_RECORD& set = commit(b);
    // Which end the start counts from is not fixed, so the body tells: if it lies wholly above
    // 0.04 m, it fills the upper half and the start is at y = 0, otherwise at 100. The point is
    // then moved to that very end, and the weld covers all 100.
    const bool starts_low = BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*welds(set)[0]))).lo.y > 0.04;
    POINT_set_coordinates(point, {10, starts_low ? 0. : 100., 10});
    UPDATE_log_object_to_update(point);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(volumes(set), Volumes{1250});
}

// A length counts from its own end of the joint: one from the far end says little of the place where the weld was to
// end.
TEST_F(FilletWeld, SaysWhenItsEndsWereSetByLengthsOfAnotherJoint) {
    const auto told = [&](FEATURE_RECORD& set) {
        return std::ranges::count(welds(set)[0]->AskDiagnostics(), Fault::joint_has_changed, &FREC_diagnostic::code);
    };
    // Makes the plate longer than the 117.3 that the wall grows to below.
    EXP_edit_exp(toy::formula(*plate, 1), "200");
    struct Case {
        const char *start, *end;
        int notes;
    };
    // Limits for start and end on a joint of 100, and the notes expected once it has grown. The
    // 60.3 and the 62 reach past the middle of the joint, the 12.5 and the 8 do not.
    for (const auto& [start, end, notes] : {Case{"0", "0", 0}, {"12.5", "8", 0}, {"0", "60.3", 1}, {"62", "7", 1}}) {
        SCOPED_TRACE(std::string(start) + " " + end);
        // The case before has left the wall at 117.3.
        EXP_edit_exp(toy::formula(*wall, 1), "100");
        UPDATE_do_update();
        FilletBuilder* b = builder();
        limit(b->GetStartDist(), start);
        limit(b->GetEndDist(), end);
        FEATURE_RECORD& set = commit(b);
        EXPECT_EQ(told(set), 0);
        EXP_edit_exp(toy::formula(*wall, 1), "117.3");
        UPDATE_do_update();
        EXPECT_EQ(told(set), notes);
        // Nothing is changed in this edit; the commit alone takes the note away.
        commit(edit(set));
        EXPECT_EQ(told(set), 0); // somebody has looked at it
        erase(set);
    }
}

TEST_F(FilletWeld, OfSegmentsIsLaidOutWhenThePlateWasPickedOffACorner) {
    // Two sides of 30 that meet at a corner make a joint of 60. The segments of 20 lie at 0 to 20
    // and 40 to 60, with the corner at 30 in the gap, so both are straight and have 250. On one
    // side alone, 40 would not fit.
    EXP_edit_exp(toy::formula(*wall, 0), "30");
    EXP_edit_exp(toy::formula(*wall, 1), "30");
    UPDATE_do_update();
    FilletBuilder* b = skip(*builder(), FilletBuilder::EnumSkipWeldMethod::NumberLength, "2", "20", "0");
    b->GetFaceSet2()->AddRule(SC_face_rule(std::array{toy::face_towards(*wall, {0, 1, 0})}));
    EXPECT_EQ(volumes(commit(b)), (Volumes{250, 250}));
}

TEST_F(FilletWeld, IsRedoneAfterThePartWasOnlyLookedAt) {
    const UNDO_mark_t before = UNDO_KY_set_mark();
    FEATURE_RECORD& set = commit(builder());
    UNDO_KY_undo_to_mark(before);
    // From here to the redo the part is only looked at: a name is asked for, and a copy is made
    // and deleted within an undo scope. None of this may cost the step that is to be redone.
    const tag_t face = toy::face_towards(*wall, toy::up);
    EXPECT_NE(FREF_ask_name(face), "");
    {
        // Closed by the brace before the redo, so that the trial is already taken back by then.
        const UNDO_scope trial;
        BV_ENTITY_delete(BV_ENTITY_copy(PX_ask_ptag_of_ky_eid(ES_solid_ask_body(face))));
    }
    UNDO_KY_redo();
    // The reference from before the undo is used again: the redo has to bring back the record at
    // the same address.
    EXPECT_EQ(volumes(set), Volumes{1250});
}

using FilletAssembly = assembly::Assembly;
TEST_F(FilletAssembly, DoesNotGrowWithEachWeldThatIsMadeAndDeleted) {
    // The wall stands on the floor from x = 100 to 110. The points pick the top of the floor and
    // the side of the wall at x = 110.
    const tag_t floor = face(add("1", assembly::block({0, 0, 0}, {200, 100, 10})), {50, 50, 10}),
                wall = face(add("2", assembly::block({100, 0, 10}, {110, 100, 60})), {110, 50, 30});
    // The first weld may leave things that are made just once for the part. It is made and deleted
    // before the count, so that only what grows with each further weld would show.
    erase(*fillet(floor, wall).at(0));
    const std::size_t before = count();
    erase(*fillet(floor, wall).at(0));
    EXPECT_EQ(count(), before);
}
