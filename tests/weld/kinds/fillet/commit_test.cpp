// What a commit leaves on fillet welds, and what an edit makes of it.
#include "host/annotation/preferences.h"
#include "host/feature/module_root.h"
#include "host/system/callback.h"
#include "host/system/defaults.h"
#include "host/system/library.h"
#include "host/ui/observer.h"
#include "host/weld/weldsym.h"
#include "wall.h"
#include "weld/base/exits/weld_object_builder.h"
#include "weld/base/feature/edit_dialog.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/fillet/faults.h"
#include <fmt/format.h>

using enum FilletBuilder::EnumSkipWeldMethod;

// In their order; "!" marks what is locked.
static std::string attributes(tag_t t) {
    // A value is shown only if it is a string, an int or a double; of any other kind the bare
    // title stands, as FIELD WELD does below. Doubles are cut to five significant digits, so
    // rounding in their last places does not upset the expected texts.
    std::string out;
    for (Attr::Iterator i(t); auto a = i.GetNext();) {
        out += (out.empty() ? "" : ", ") + a->desc.title + (a->desc.locked ? "!" : "");
        if (const auto* s = std::get_if<std::string>(&a->value)) out += '=' + *s;
        if (const auto* n = std::get_if<int>(&a->value)) out += '=' + std::to_string(*n);
        if (const auto* d = std::get_if<double>(&a->value)) out += fmt::format("={:.5g}", *d);
    }
    return out;
}

TEST_F(FilletWeld, AndItsBodySayWhatItIsAndNothingOfWhatItWas) {
    ANN_GBL_preferences().weldStandard = "ANSI";
    // The 2.5 welds asked for come down to 2. With a spacing of 10 on a joint of 100, each is (100
    // - 10) / 2 = 45 long, and the pitch is 45 + 10 = 55.
    FilletBuilder* b = skip(*builder("4"), NumberSpacing, "2.5", "0", "10");
    EXP_edit_exp(*b->GetSecondLeg(), "6");
    b->SetFilletType(FILLWELD_joint::lap);
    b->SetFieldWeld(true);
    b->SetAssociative(false);
    b->SetContourType(FilletBuilder::EnumContour::Flush);
    FEATURE_RECORD& set = commit(b);
    UPDATE_log_object_to_update(welds(set)[1]->ask_tag()); // it keeps its body, and must still know its length
    UPDATE_do_update();
    const auto says = [&](std::size_t i) {
        const FEATURE_RECORD& f = *welds(set).at(i);
        // Just the lengths of the two texts are compared, so the body may list its attributes in
        // another order than the feature does.
        EXPECT_EQ(attributes(FREC_ask_body_eid(f)).size(), attributes(f.ask_tag()).size())
            << attributes(FREC_ask_body_eid(f));
        return attributes(f.ask_tag());
    };
    // Index 1 is the second segment, hence SPW2. Its volume is 4 * 6 / 2 * 45 = 540.
    EXPECT_EQ(says(1), "First Leg!=4, Second Leg!=6, Spacing!=10, Segment Length!=45, PITCH!=55, Weld Volume!=540, "
                       "Contour=Flush, Method=Skip, Weld_Type!=Fillet Lap Joint, FIELD WELD, ID=SPW2, "
                       "Number of Welds=2");
    EXPECT_EQ(ES_ask_entity_color(FREC_ask_body_eid(*welds(set)[1])), WELD_ask_pref_non_assoc_color());

    // The commit has written the whole number back: the expression reads 2, not the 2.5 that was
    // entered.
    b = edit(set);
    EXPECT_EQ(b->GetNumberOfWelds()->ask_rhs(), "2");
    // With this switch and the next, Spacing, PITCH, Number of Welds and FIELD WELD have to vanish
    // from the text below. The lap joint and the flush contour are not touched and have to stay.
    b->SetToggleCreateSkipWelds(false);
    b->SetFieldWeld(false);
    b->SetAssociative(true);
    commit(b);
    // The one weld left runs along the whole joint: 4 * 6 / 2 * 100 = 1200.
    EXPECT_EQ(says(0), "First Leg!=4, Second Leg!=6, Segment Length!=100, Weld Volume!=1200, Contour=Flush, "
                       "Method=Continuous, Weld_Type!=Fillet Lap Joint, ID=SPW1");
    EXPECT_EQ(ES_ask_entity_color(FREC_ask_body_eid(*welds(set)[0])), WELD_ask_pref_assoc_color());
    EXPECT_EQ(ES_ask_entity_layer(FREC_ask_body_eid(*welds(set)[0])), WELD_ask_pref_weld_object_layer());
}

TEST_F(FilletWeld, GoesFromFourSegmentsToThreeToOneAndBackWithOneSymbolAndNoLeftovers) {
    // Both legs are 5 here, so a segment of 20 has a volume of 5 * 5 / 2 * 20 = 250, and a weld
    // along the whole joint has 1250.
    FilletBuilder* b = skip(*builder(), NumberLength, "4", "20", "0");
    b->SetAssignWeldPMI(true);
    FEATURE_RECORD& set = commit(b);
    // Counts the part's objects by class name, so that a leftover shows up under the name of its
    // class. Handles are not counted.
    const auto objects = [&] {
        std::map<std::string, int> out;
        for (OM::Object* o : OM::objects_of(part, OM::Object::ThisClass()))
            if (!(o->ask_class().kind & OM::handle) &&
                o->ask_class().name != "KYR::PIECE_LABEL") // come of looking at faces
                ++out[o->ask_class().name];
        return out;
    };
    // Taken with four segments in place, which is why the loop has to end with "4" for the counts
    // to be comparable.
    const auto at_first = objects();
    // An empty number stands for a weld without gaps: its branch switches the skip welds off.
    for (const auto& [number, expected] :
         {std::pair{"3", Volumes(3, 250)}, {"", Volumes{1250}}, {"4", Volumes(4, 250)}}) {
        // The edit starts from the last segment rather than from the set. As the number falls from
        // 4 to 3 to 1, the picked one has to be among those that stay.
        FEATURE_RECORD* const picked = welds(set).back();
        b = edit(*picked);
        *number ? void(skip(*b, NumberLength, number, "20", "0")) : b->SetToggleCreateSkipWelds(false);
        commit(b);
        EXPECT_EQ(volumes(set), expected);
        // Compared by address: the picked record itself must live on, not a new one in its place.
        EXPECT_TRUE(std::ranges::count(welds(set), picked));
        const auto symbols = OM::objects_of(part, Annot::Weld::ThisClass());
        // An ASSERT, because the next line takes the first element.
        ASSERT_EQ(symbols.size(), 1u) << number;
        EXPECT_FALSE(static_cast<Annot::Weld*>(symbols[0])->IsRetained()) << number;
    }
    EXPECT_EQ(objects(), at_first);
}

TEST_F(FilletWeld, OfEqualSpacingIsFilledUpByAnEditAfterItsPlateHasChanged) {
    // Segments of 10 with gaps of 10: five of them take 5 * 10 + 4 * 10 = 90 of the 100, and a
    // sixth would need 110.
    FEATURE_RECORD& set = commit(skip(*builder(), SpacingLength, "0", "10", "10"));
    EXPECT_EQ(volumes(set).size(), 5u);
    // A length of 50 has room for 3 * 10 + 2 * 10 = 50, and one of 90 for five segments again.
    for (const auto& [length, segments] : {std::pair{"50", 3u}, {"90", 5u}}) {
        EXP_edit_exp(toy::formula(*wall, 1), length);
        UPDATE_do_update();
        // One note is expected if the joint now has room for more segments than the set holds,
        // otherwise none. At 50 the set still has five and needs three: no note. At 90 it has
        // three and needs five: one note.
        EXPECT_EQ(std::ranges::count(welds(set)[0]->AskDiagnostics(), Fault::joint_has_changed, &FREC_diagnostic::code),
                  segments > welds(set).size());
        // An edit that changes nothing is enough to lay the segments out anew. Each has 5 * 5 / 2
        // * 10 = 125.
        EXPECT_EQ(volumes(commit(edit(set))), Volumes(segments, 125));
    }
}

TEST_F(FilletWeld, IsChangedByEachFurtherCommitOfItsBuilder) {
    // This builder is not given up between the commits, so each one has to work on the set that
    // the one before it made. The number goes down and then up again, to cover both dropping and
    // adding segments.
    FilletBuilder* b = skip(*builder(), NumberLength, "3", "20", "0");
    b->Commit();
    for (const char* number : {"2", "1", "3"}) {
        // The length changes from 20 to 10 as well, so a segment left over from the first commit
        // would show by its volume of 250.
        skip(*b, NumberLength, number, "10", "0")->Commit();
        EXPECT_EQ(volumes(*b->get_frec()), Volumes(std::stoul(number), 125));
    }
}

TEST_F(FilletWeld, ThatGetsNoIdentifierForItsSecondSegmentIsNotMadeAtAll) {
    // This weld takes SPW1. With an upper limit of 2 just SPW2 is left, so the next weld of three
    // segments runs out at its second one.
    commit(builder());
    Weld::Preferences p = Weld::AskPreferencesOf(part);
    p[Weld::Preference::id_num_upper_range] = 2;
    Weld::StorePreferences(part, p);
    const std::size_t features = FREC_ask_all_frecs_of_part(part).size();
    FilletBuilder* b = skip(*builder(), NumberLength, "3", "20", "0");
    try {
        b->Commit();
        // Reached if the commit does not throw; without it the test would pass unnoticed in that
        // case.
        ADD_FAILURE();
    } catch (const Error::Exception& e) { EXPECT_EQ(e.askCode(), Fault::identifiers_used_up); }
    // The first segment did get an identifier, but it must not stay behind as a feature.
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part).size(), features);
    // The same builder has to be usable after its failure. That the single weld is given SPW2
    // shows that the failed commit handed the identifier back.
    b->SetToggleCreateSkipWelds(false);
    EXPECT_EQ(text(welds(commit(b))[0]->ask_tag(), "ID"), "SPW2");
}

TEST_F(FilletWeld, TakesLinkedFacesIntoItsSetAndDropsThoseThatNoWeldUsesAnyMore) {
    // Hands out the tag and not the feature, because the link is deleted later on and the tag can
    // still be looked up then.
    const auto link = [&] { return WELDPT_create_linked_face(toy::face_towards(*wall, forward), 0).ask_tag(); };
    const auto on = [](tag_t linked, FilletBuilder* b) {
        pick(*b->GetFaceSet2(), WELDPT_ask_linked_face(OM::find_as<FEATURE_RECORD>(linked)));
        return b;
    };
    const tag_t old = link();
    // Both welds use the same link, so it may go only after the second of them has been moved to
    // another.
    FEATURE_RECORD& first = commit(on(old, builder()));
    FEATURE_RECORD& second = commit(on(old, skip(*builder(), NumberLength, "3", "20", "0")));
    EXPECT_EQ(FSET_ask_group_members(first).front()->ask_tag(), old);

    const tag_t later = link();
    // The link was made after this weld, but the weld now depends on it. The time stamps below
    // check that it has been put before the weld.
    commit(on(later, edit(first)));
    EXPECT_TRUE(OM::find(old)) << "the second weld needs it";
    EXPECT_LT(OM::find(later)->time_stamp(), welds(first)[0]->time_stamp());
    // With this the last user of the old link is gone, and the link with it.
    commit(on(later, skip(*edit(second), NumberLength, "2", "20", "0")));
    EXPECT_FALSE(OM::find(old));
    EXPECT_EQ(volumes(first), Volumes{1250});
    EXPECT_EQ(volumes(second), Volumes(2, 250));
}

TEST_F(FilletWeld, ListsTheExpressionsOfItsStandardAndIsHatchedByItsSize) {
    for (const auto& [standard, by_throat, names, size] :
         {std::tuple{"DIN", false, "First Leg;Distance from start;Distance from end;", 4},
          {"ANSI", false, "First Leg;Second Leg;Distance from start;Distance from end;", 5},
          {"GB", true, "Throat Thickness;Distance from start;Distance from end;", 4}}) {
        ANN_GBL_preferences().weldStandard = standard;
        FilletBuilder* b = builder("4");
        b->SetThroatThickToggle(by_throat);
        // Set under each standard, but it counts only under ANSI: the size there is the mean (4 +
        // 6) / 2 = 5, while the other two stay at 4.
        EXP_edit_exp(*b->GetSecondLeg(), "6");
        FEATURE_RECORD& f = *welds(commit(b))[0];
        // The names are joined in the order in which they are listed, so the order is checked too.
        std::string listed;
        for (const auto& [e, name] : parms_of<FilletWeldParms>(&f)->appl_ask_exps(f).list) listed += name + ';';
        EXPECT_EQ(listed, names);

        // The face with the most lines is taken to be one along the weld, as the end faces are
        // much shorter than 100.
        double most_lines = 0;
        for (const tag_t face : ES_solid_ask_faces(FREC_ask_body_eid(f)))
            if (const auto& hatching = OM::find_as<FREF>(face)->GetHatching(); !hatching.empty()) {
                // Entry 1 is the step along u and entry 2 the one along v. If the first is zero
                // the lines are counted along v, which also avoids a division by zero.
                const BV_interval_uv box = BV_FACE_find_uvbox(PX_ask_ptag_of_ky_eid(face));
                most_lines = std::max(most_lines, hatching[1] ? (box.u.high - box.u.low) / hatching[1]
                                                              : (box.v.high - box.v.low) / hatching[2]);
            }
        // The step between the lines grows with the size, so a weld of size 5 has fewer lines on
        // the same 100 than one of size 4.
        EXPECT_NEAR(most_lines, 100 / (WELD_ask_pref_arc_weld_grid_top_disp() * size), 1e-3) << standard;
    }
}

TEST_F(FilletWeld, TellsTheSiteWhatItsDialogChangedAndNeedsLeaveToReferToOtherParts) {
    // Plays two parts: the dialog that is called for an edit, and the observer that answers
    // message boxes and keeps the title of the last one.
    struct Dialog : IEditUIInvoker, UI::Observer {
        std::string seen;
        int Edit(FEATURE_RECORD& f, int&) override {
            // Reports the feature as modified; this is what the callback below is expected to be
            // told.
            ModuleRoot::AddWorkingFeatures(Features{&f}, ModuleRoot::Status::modified);
            return 0;
        }
        UI::Answer OnMessage(const UI::MessageBox& box) override { return seen = box.title, UI::Answer::First; }
    } dialog;
    const System::LibraryCallbackRegistrant published(static_cast<IEditUIInvoker*>(&dialog),
                                                      "KYR::Weld::FilletWeldParms", "libseamapp");
    UI::SetObserver(&dialog);
    FEATURE_RECORD& f = *welds(commit(builder()))[0];
    UNDO_KY_set_mark("edit");
    Features told;
    // Stands for the site's own code. It sets an undo mark of its own, and the check for the
    // newest mark shows that this one does not outlast the edit.
    CALLBACK_add_function(CALLBACK_add_reason("KYWELD: modify features"), [&](int, const CALLBACK_data_t& d) {
        const auto& exit = *OM::find_as<WeldJA::WeldObjectBuilder>(d.tags[0]);
        EXPECT_EQ(exit.GetCommandUsed(), WeldJA::WeldObjectBuilder::CommandName::Fillet);
        told.push_back(exit.GetFeatureInformation().at(0).feature);
        UNDO_KY_set_mark("the site's own");
    });
    EXPECT_EQ(f.GetParms()->DoEditDialog(f).code, 0);
    EXPECT_EQ(told, Features{&f});
    EXPECT_EQ(UNDO_KY_ask_newest_mark(), UNDO_KY_ask_mark("edit"));

    // Without leave the edit still returns 0, but a message appears and the site hears nothing
    // more: the count of told features stays at 1.
    PMAN_set("Assemblies_AllowInterPart", "0");
    EXPECT_EQ(f.GetParms()->DoEditDialog(f).code, 0);
    EXPECT_EQ(dialog.seen, "Weld Defaults");
    EXPECT_EQ(told.size(), 1u);
    EXPECT_EQ(builder()->validate_nothrow(), Fault::interpart_not_allowed);
    // The observer is a local of this test and must be taken off before it goes out of scope.
    UI::SetObserver(nullptr);
    PMAN_set("Assemblies_AllowInterPart", "2");
}
