// Fillet welds in a collaborative design: each lies in a part of its own, and a design feature stands for it.
#include "host/feature/links.h"
#include "host/part/in_part.h"
#include "host/pdm/jt.h"
#include "host/system/callback.h"
#include "host/system/library.h"
#include "tests/toys/features.h"
#include "tests/weld/tools/finder/command.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/design/faults.h"
#include "weld/base/design/queries.h"
#include "weld/base/exits/exits.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/search.h"
#include "weld/base/feature/services.h"
#include "weld/base/preferences/preferences.h"
#include "weld/entry/manager/maintenance.h"
#include "weld/kinds/derived/transform_builder.h"
#include "weld/kinds/fillet/builder.h"

using namespace KYR;
using namespace KYR::Weld;
using WeldJA::FilletBuilder;
using Features = std::vector<FEATURE_RECORD*>;
using Tags = std::vector<tag_t>;

namespace {
// The matrix is written row by row, so the offsets stand at the end of the first three rows.
Matrix4 moved(double x, double y, double z) { return {{1, 0, 0, x, 0, 1, 0, y, 0, 0, 1, z, 0, 0, 0, 1}}; }
// A missing attribute gives an empty string or 0, so it shows as a failed comparison. An attribute
// that holds another type makes std::get throw.
template <class T> T value(tag_t t, const std::string& title) {
    const auto a = Attr::GetUserAttribute(t, title);
    return a ? std::get<T>(a->value) : T{};
}
std::string name_of(tag_t design_feature) { return value<std::string>(design_feature, design_feature_name); }
double published(tag_t design_feature, const std::string& property) {
    return value<double>(design_feature, "Zrk0DesignFeature:" + property);
}

// A wall in one subset stands on a floor in another; they meet along 100 mm. The workset shows both subsets moved.
class Design : public toy::PartTest {
  protected:
    // The libraries are initialized before the base class sets up its part. The floor is 10 thick
    // and the wall is put at x 100, z 10, so the wall stands on it and covers x 100 to 110. Both
    // are 100 long in y, which gives the 100 mm joint.
    void SetUp() override {
        System::InitializeLibraries();
        PartTest::SetUp();
        floor = panel("floor.prt", {"200", "100", "10"});
        wall = panel("wall.prt", {"10", "100", "50"});
        workset = PDM_create_workset(dir / "workset.prt", 0);
        left = PDM_add_subset(workset, dir / "left.prt", "FRAME");
        right = PDM_add_subset(workset, dir / "right.prt", "FRAME");
        // The shift of 1000 makes coordinates of the workset differ from those of a subset. A
        // result given in the wrong one of the two is then off by 1000 and cannot pass unnoticed.
        for (const OCC_instance* subset : PART_ask(workset).instances())
            OCC_move_component(subset->ask_tag(), moved(1000, 0, 0));
        PDM_add_element(left, dir / "floor.prt", {});
        PDM_add_element(right, dir / "wall.prt", moved(100, 0, 10));
        // Each call of panel leaves its new part as the root part, so the workset has to be set
        // once the panels are there.
        CONTEXT_set_root_part_quiet(workset);
    }
    // The part is updated before it is saved, so that the file holds the finished body; the
    // assembly calls take the panel from that file. The root part is changed and not put back,
    // which is left to the caller.
    FEATURE_RECORD* panel(const char* file, std::vector<std::string> size) {
        CONTEXT_set_root_part_quiet(PART_create(dir / file, 0));
        FEATURE_RECORD* f = toy::make<toy::Plate>(std::move(size));
        UPDATE_do_update();
        PART_save(f->ask_part());
        return f;
    }
    // The face is looked up in the plate's own part, but what gets picked is its occurrence in the
    // assembly. The root part must therefore be one that shows the plate, or there is no
    // occurrence to pick.
    static void pick(SC_collector& c, FEATURE_RECORD& plate, const Vector3& side) {
        const tag_t face = DIEDES_UTILS_OCC_ask_occ_of_tag(toy::face_towards(plate, side));
        c.ReplaceRules({SC_face_rule({&face, 1})});
    }
    // Prepares a weld between the top of the floor and the far side of the wall without committing
    // it. With segments 0 it is one continuous weld, otherwise a skip weld of that many pieces,
    // each 20 long. The throat toggle is off, so the leg of 5 sets the size: the cross section is
    // 5 * 5 / 2 = 12.5. The caller has to commit and destroy the builder.
    FilletBuilder* builder(int segments = 0) const {
        FilletBuilder* b = WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
        b->SetThroatThickToggle(false);
        b->SetAssociative(true);
        pick(*b->GetFaceSet1(), *floor, toy::up);
        pick(*b->GetFaceSet2(), *wall, toy::far);
        EXP_edit_exp(*b->GetFirstLeg(), "5");
        b->SetToggleCreateSkipWelds(segments > 0);
        EXP_edit_exp(*b->GetNumberOfWelds(), std::to_string(segments));
        EXP_edit_exp(*b->GetSegmentLength(), "20");
        return b;
    }
    // Commit returns the feature set; the fillets are read from its members, one for a continuous
    // weld and one per segment for a skip weld. The builder is destroyed here and must not be used
    // afterwards. If Commit throws, Destroy is not reached and the builder still exists.
    static Features commit(FilletBuilder* b) {
        FEATURE_RECORD& set = *OM::find_as<FEATURE_RECORD>(b->Commit());
        b->Destroy();
        return SetMembers<FilletWeldParms>(set);
    }
    static FilletBuilder* edit(FEATURE_RECORD* f) { return WeldJA::FilletBuilderFactory::Create(nullptr, f); }
    static std::size_t components(tag_t subset) { return PART_ask(subset).instances().size(); }
    // Counts objects by class, so that two maps taken before and after a step show what it left
    // behind or took away. Handles and derived objects are passed over, since a mere query between
    // the two counts could add some.
    static std::map<std::string, int> all_objects() {
        std::map<std::string, int> out;
        for (const OM::Object* o : OM::objects_of(0, OM::Object::ThisClass()))
            if (!(o->ask_class().kind & (OM::handle | OM::derived))) ++out[o->ask_class().name]; // made by looking
        return out;
    }
    // Goes from the occurrence of the feature's part to the instance in the subset that places it,
    // which is what the calls that move or remove a component take.
    tag_t use_of(const FEATURE_RECORD& f) const { return OCC_ask_instance(GetPartOccOfWeldFeature(f.ask_tag())); }

    FEATURE_RECORD *floor{}, *wall{};
    tag_t workset{}, left{}, right{};
};
} // namespace

TEST_F(Design, AFilletGetsItsDesignFeatureInTheSubsetOfItsFirstPlateAndBelongsToBoth) {
    // Set before the commit, because the revision of the new design feature is expected to carry
    // the formula of this subset.
    CpdGetSubsetInstance(right)->SetTargetEffectivity("1-100");
    Tags created;
    CALLBACK_add_function(OCC_design_feature_created_reason,
                          [&](int, const CALLBACK_data_t& d) { created.push_back(d.tags[0]); });
    FEATURE_RECORD& weld = *commit(builder()).at(0);
    // The weld was made in another part, yet the work part is the workset again afterwards.
    EXPECT_EQ(CONTEXT_ask_work_part(), workset);
    // The volume is the cross section of 12.5 times the joint of 100.
    EXPECT_NEAR(toy::volume(weld), 1250, 1e-6);
    const tag_t body = FREC_ask_body_eid(weld), feature = GetDesignFeature(body);
    // Comparing the whole list also proves that the creation was announced once.
    EXPECT_EQ(created, Tags{feature});
    ASSERT_TRUE(ImplementationOf(feature));
    auto& implementation = *ImplementationOf(feature);

    EXPECT_TRUE(CpdIsWeldDesignElementOrFeaturePart(weld.ask_part()));
    EXPECT_TRUE(IsEntityFromDesignFeatureOrDesignControlElementPart(CheckPartType::design_feature, body));
    EXPECT_FALSE(IsEntityFromDesignFeatureOrDesignControlElementPart(CheckPartType::control_element, body));
    // The subset of the floor comes first, because the floor is in the first face set.
    EXPECT_EQ(CpdGetOwningSubsetParts(weld.ask_part()), (Tags{left, right}));
    EXPECT_EQ(CpdGetSubsetInstance(right)->GetDesignFeatureComponentPaths().size(), 1u);
    EXPECT_EQ(implementation.GetDesignFeature()->GetDesignFeatureRevision()->GetEffectivityFormula(), "1-100");

    EXPECT_EQ(implementation.GetPelmarClassName(), "Zrk0ArcFilletWeld");
    EXPECT_EQ(implementation.GetTrackedObjects(), (Tags{weld.ask_tag(), body}));
    EXPECT_EQ(name_of(feature), "ArcFilletWeld_000001");
    EXPECT_EQ(value<std::string>(weld.ask_tag(), "ID"), name_of(feature));
    EXPECT_NEAR(published(feature, "zrk0volume"), 1250, 1e-6);
    EXPECT_NEAR(published(feature, "zrk0length"), 100, 1e-6);
    const Box3 box = implementation.GetBoundingBox();
    // The box is in coordinates of the subset: the far side of the wall is at x 110 and the leg
    // reaches to 115. In the workset the same weld lies at 1110.
    EXPECT_LT(distance(box.lo, {110, 0, 10}) + distance(box.hi, {115, 100, 15}), 1e-3);
    std::vector<Part::PdmDesignFeatureRelationship> links;
    implementation.GetObjectRelationships(links);
    EXPECT_EQ(links.size(), 2u);
    // The set of the weld also holds linked faces of the plates, and their bodies go to the
    // construction layer named in the preferences.
    for (const FEATURE_RECORD* link : SetMembers<EXTRACT_face_parms>(weld))
        EXPECT_EQ(ES_ask_entity_layer(FREC_ask_body_eid(*link)), WELD_ask_pref_construction_layer());
}

TEST_F(Design, ACopyIsAnnouncedUnderItsParent) {
    const FEATURE_RECORD* weld = commit(builder()).at(0);
    // The callback below captures nothing, so the list has to be static for it to be reached.
    static Tags updated;
    // A static list keeps its contents if the test is repeated in the same process.
    updated.clear();
    CALLBACK_add_function(CALLBACK_add_reason("KYWELD: weld updated"),
                          [](int, const CALLBACK_data_t& d) { updated.push_back(d.tags[0]); });
    auto* b = WeldJA::TransformBuilderFactory::Create(nullptr, nullptr);
    b->GetFeatures()->Add(weld->ask_tag());
    b->SetType(JA_WELD_TRANSFORM_BUILDER_TransformationTypes::Translate);
    b->Commit();
    b->Destroy();
    // The tag announced is that of the weld copied from, not of the copy. Sets are compared, so it
    // may be announced more than once.
    EXPECT_EQ(std::set(updated.begin(), updated.end()), std::set{weld->ask_tag()});
}

// The weld is changed in three ways, and after each its design feature is looked at: a plate
// moves, the weld is edited, a plate is deleted. The steps build on each other, so the numbers of
// a later one depend on the earlier ones.
TEST_F(Design, TheDesignFeatureFollowsItsWeldAndTheSiteHearsOfIt) {
    FEATURE_RECORD* weld = commit(builder()).at(0);
    const tag_t feature = GetDesignFeature(weld->ask_tag());
    const std::string name = name_of(feature);
    Tags updated;
    CALLBACK_add_function(CALLBACK_add_reason("KYWELD: weld updated"),
                          [&](int, const CALLBACK_data_t& d) { updated.push_back(d.tags[0]); });
    // Moved by 40 in y, the wall covers 40 to 140 and the floor 0 to 100. They share 60, and 12.5
    // * 60 gives 750.
    OCC_move_component(use_of(*wall), moved(100, 40, 10));
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(published(feature, "zrk0volume"), 750, 1e-6);
    // One update gives one announcement, although both the geometry and the published values
    // changed.
    EXPECT_EQ(updated, Tags{weld->ask_tag()});

    FilletBuilder* b = edit(weld); // from the workset
    EXP_edit_exp(*b->GetFirstLeg(), "4");
    EXPECT_EQ(commit(b), Features{weld});
    // The wall is still moved, so the length stays 60: 4 * 4 / 2 * 60 = 480.
    EXPECT_NEAR(published(feature, "zrk0volume"), 480, 1e-6);
    EXPECT_EQ(name_of(feature), name);
    EXPECT_EQ(CONTEXT_ask_work_part(), workset);

    // Counting starts here so that the move and the edit above are left out, and the deletion
    // alone has to account for the one change.
    int changes = 0;
    CALLBACK_add_function(OCC_design_feature_state_changed_reason, [&](int, const CALLBACK_data_t&) { ++changes; });
    // Without the wall the weld cannot be computed. The failure has to appear in the messages of
    // the design feature, where someone who looks at the design and not at the weld will find it.
    UPDATE_log_object_to_delete(wall->ask_tag());
    UPDATE_do_update();
    std::string messages;
    ImplementationOf(feature)->GetAllFailureMessages(", ", messages);
    EXPECT_NE(messages.find(ERROR_decode(Fault::connected_parts_missing)), messages.npos) << messages;
    EXPECT_EQ(ImplementationOf(feature)->GetIconIdentifier(), -1);
    EXPECT_EQ(changes, 1);
}

// The part of the weld is used in both subsets. Seen from the workset there is no single use to
// start from, so asking for the plates raises a fault, while the impact check has to manage from
// there and leave the work part alone.
TEST_F(Design, AWeldInTwoSubsetsNamesItsPlatesOnlyFromOneOfItsUsesAndIsCheckedFromAnywhere) {
    const FEATURE_RECORD& weld = *commit(builder()).at(0);
    try {
        WELD_ask_connected_parts(weld.ask_tag());
        ADD_FAILURE();
    } catch (const Error::Exception& e) { EXPECT_EQ(e.askCode(), Fault::part_in_several_subsets); }
    RunImpactAnalysisCheck(std::array{weld.ask_tag()}, true);
    EXPECT_TRUE(weld.AskDiagnostics().empty());
    EXPECT_EQ(CONTEXT_ask_work_part(), workset);
    // The weld lies in its own part and so counts as outside the workset, unlike a point just
    // created in the workset itself.
    EXPECT_EQ(IsInWorkSet(weld.ask_tag()), InWorkSet::no);
    EXPECT_EQ(IsInWorkSet(ES_create_point({})), InWorkSet::yes);

    // Once the weld's part is worked in through one of its uses, the same question has an answer.
    // The plates come as occurrences in the order of the face sets, so the second entry leads back
    // to the wall.
    WorkInPartOf(weld.ask_tag());
    const ConnectedParts parts = WELD_ask_connected_parts(weld.ask_tag());
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(OCC_ask_prototype_of_occ(parts[1].at(0)), FREC_ask_body_eid(*wall));
}

TEST_F(Design, DeletingTheDesignFeatureOfASegmentTakesOneOrAll) {
    const tag_t element = commit(builder(3)).at(0)->ask_part();
    // The welds are read from the part anew at each call, since pointers kept from before a
    // deletion could point to welds that are gone.
    const auto welds = [&] { return GetWeldsInPart(element, {7}); };
    // The order matters, because both passes work on the same three segments. InputOnly takes the
    // middle one and leaves 2; All is then given one of these two and takes both.
    for (const auto& [option, remaining] : {std::pair{DeleteOption::InputOnly, 2u}, {DeleteOption::All, 0u}}) {
        DeleteDesignFeatures(option, GetDesignFeature(welds().at(1)->ask_tag()));
        EXPECT_EQ(UPDATE_do_update().code, 0);
        EXPECT_EQ(welds().size(), remaining);
    }
}

TEST_F(Design, AnyObjectOfAPanelTellsItsSubset) {
    // The wall's part is worked in here, so the point below is created in that part and not in the
    // workset.
    const InPartOf working(*wall);
    const tag_t point = ES_create_point({}); // such as a port
    // The feature, a loose point and an occurrence of that point have to give the same answer, so
    // the subset is found from the part and not from the kind of object.
    for (const tag_t t : {wall->ask_tag(), point, DIEDES_UTILS_OCC_ask_occ_of_tag(point)})
        EXPECT_EQ(CpdGetOwningSubsetParts(t), Tags{right});
}

TEST_F(Design, AControlElementStaysWhileWeldsWithoutDesignFeaturesLieInIt) {
    const Features welds = commit(builder(3));
    const tag_t element = welds.at(0)->ask_part();
    // The design features of the second and third weld are destroyed directly, without an update,
    // so the welds themselves stay.
    for (const std::size_t i : {1u, 2u}) OM::destroy(OM::find(GetDesignFeature(welds[i]->ask_tag())));
    const auto uses = [&] { return OCC_ask_part_occs_in_part(workset, element).size(); };
    const std::size_t before = uses();
    // The first pass deletes the one weld that still has a design feature. From then on the part
    // holds welds alone, so a rule that counted design features would remove it too early. The
    // second pass deletes a weld without one, and the third weld must still hold the part.
    for (const std::size_t i : {0u, 1u}) {
        UPDATE_log_object_to_delete(welds[i]->ask_tag());
        EXPECT_EQ(UPDATE_do_update().code, 0);
        EXPECT_EQ(uses(), before) << "there is a third weld";
    }
}

TEST_F(Design, TheSegmentsOfASkipWeldShareAControlElement) {
    Features welds = commit(builder(3));
    const tag_t element = welds.at(0)->ask_part();
    EXPECT_TRUE(PART_ask(element).IsDesignControlElement());
    // Besides collecting the names, this checks that each weld lies in the shared part and has the
    // volume of one segment, 12.5 * 20 = 250. It reads welds by reference and so sees the list
    // that change puts in.
    const auto names = [&] {
        std::string out;
        for (const FEATURE_RECORD* f : welds) {
            out += name_of(GetDesignFeature(f->ask_tag())) + ' ';
            EXPECT_EQ(f->ask_part(), element);
            EXPECT_NEAR(published(GetDesignFeature(f->ask_tag()), "zrk0volume"), 250, 1e-6);
        }
        return out;
    };
    EXPECT_EQ(names(), "ArcFilletWeld_000001 ArcFilletWeld_000002 ArcFilletWeld_000003 ");
    EXPECT_EQ(CpdGetSubsetInstance(right)->GetDesignFeatureComponentPaths().size(), 3u);

    // Edits the whole skip weld through its first segment, which remains when the number goes
    // down. It replaces welds with the new members and returns how many design features the shared
    // part now holds.
    const auto change = [&](const char* number) {
        FilletBuilder* b = edit(welds[0]);
        EXP_edit_exp(*b->GetNumberOfWelds(), number);
        welds = commit(b);
        return CpdCheckDesignPart(CheckPartType::control_element, element).features.size();
    };
    EXPECT_EQ(change("2"), 2u) << "none stands for a weld that is gone";
    EXPECT_EQ(change("4"), 4u);
    // Going from 3 to 2 removed number 3. Going to 4 adds two segments, which get 4 and 5, so the
    // gap stays.
    EXPECT_EQ(names(), "ArcFilletWeld_000001 ArcFilletWeld_000002 ArcFilletWeld_000004 ArcFilletWeld_000005 ");
}

TEST_F(Design, NumbersOfDeletedWeldsAreNotGivenAgain) {
    std::string names;
    // The rounds give 1 2 3, then 4 5, 6, 7 and 8 9. Both forms of weld draw on the same numbers,
    // whether they share a part or have one each.
    for (const int segments : {3, 2, 0, 0, 2}) { // 0: one weld, in a part of its own
        const Features welds = commit(segments ? builder(segments) : builder());
        // The prefix cut off includes five zeros, which leaves one digit. This holds up to number
        // 9, where the rounds end.
        for (const FEATURE_RECORD* f : welds)
            names += name_of(GetDesignFeature(f->ask_tag())).substr(std::string("ArcFilletWeld_00000").size()) + ' ';
        // The weld deleted is the last of its round, which has the highest number so far. Taking
        // the highest number still in use and adding one would give 3 again in the second round,
        // and this test would fail.
        OM::find_as<Part::PdmDesignFeature>(GetDesignFeature(welds.back()->ask_tag()))->LogForDeletion();
        UPDATE_do_update();
    }
    EXPECT_EQ(names, "1 2 3 4 5 6 7 8 9 ");
}

// The builder is destroyed by hand, because a refused commit leaves it in place. The volume of
// 1250 shows that the weld was not cut up before the refusal.
TEST_F(Design, AWeldInAPartOfItsOwnIsNotDividedIntoSegmentsThatNoDesignFeatureStandsFor) {
    FEATURE_RECORD* weld = commit(builder()).at(0);
    FilletBuilder* b = edit(weld);
    b->SetToggleCreateSkipWelds(true);
    EXPECT_THROW(b->Commit(), Error::Exception);
    b->Destroy();
    EXPECT_NEAR(published(GetDesignFeature(weld->ask_tag()), "zrk0volume"), 1250, 1e-6);
}

TEST_F(Design, ACommitThatFailsInTheSecondOfThreeWeldsLeavesAllAsItWas) {
    // A subset and not the workset is made the work part, so that a commit that merely went back
    // to the root part would be noticed.
    CONTEXT_set_work_part_quiet(right);
    FilletBuilder* b = builder(3);
    // Asking for the start distance may create objects. It is done, with an update, before the
    // count, so that these are not taken for remains of the failed commit.
    b->GetStartDist();
    UPDATE_do_update();
    const auto objects = all_objects();
    const std::size_t parts = PART_ask_all_loaded().size();
    int welds = 0;
    // Raises a fault when the second weld receives its PITCH, at a time when the first one already
    // has its own. The conditions are tested in this order so that the counter moves for that
    // attribute on a feature and for nothing else. It passes 2 just once, so the later commit is
    // not stopped.
    CALLBACK_add_function(Attr::ADD_USER_ATTRIBUTE_REASON, [&](int, const CALLBACK_data_t& d) {
        const auto& change = *static_cast<const Attr::Change*>(d.record);
        if (change.desc.title == "PITCH" && OM::find_as<FEATURE_RECORD>(change.object) && ++welds == 2)
            ERROR_raise(Fault::seed_face_is_automatic);
    });
    try {
        b->Commit();
        // The fault raised in the callback is not the one that arrives: the commit reports
        // weld_not_made in its place.
        ADD_FAILURE();
    } catch (const Error::Exception& e) { EXPECT_EQ(e.askCode(), Fault::weld_not_made); }
    EXPECT_EQ(welds, 2);
    EXPECT_EQ(all_objects(), objects);
    EXPECT_EQ(PART_ask_all_loaded().size(), parts);
    // The subset of the floor holds the floor alone again, so the part begun for the welds is no
    // longer used there.
    EXPECT_EQ(components(left), 1u);
    EXPECT_EQ(CONTEXT_ask_work_part(), right);
    EXPECT_FALSE(GetCPDUtils()->HasPendingWork()) << "its bracket is closed";
    // The same builder is committed again, which works only if the failure has left its inputs and
    // the design intact.
    EXPECT_EQ(commit(b).size(), 3u);
    EXPECT_EQ(CONTEXT_ask_work_part(), right);
}

TEST_F(Design, PlatesOutsideAnySubsetAreRefusedUnlessWeldsNeedNoPartOfTheirOwn) {
    // Both plates leave their subsets and are placed directly under the workset. The shift of 1000
    // is gone for both, so they still meet as before.
    for (const auto& [plate, at] : {std::pair{floor, Matrix4{}}, {wall, moved(100, 0, 10)}}) {
        OCC_remove_component(use_of(*plate));
        OCC_add_component(workset, PART_ask(plate->ask_part()).ask_file(), at, "loose");
    }
    FilletBuilder* b = builder();
    try {
        b->Commit();
        ADD_FAILURE();
    } catch (const Error::Exception& e) {
        EXPECT_EQ(e.askCode(), Fault::weld_not_made);
        EXPECT_STREQ(e.what(), "The weld could not be made: Design Feature can only be created in subsets");
    }
    // With this off, no separate part is asked for. The builder refused above now succeeds, puts
    // the weld into the workset and makes no design feature, so the query gives 0.
    Assy::Core::Utilities::SetIndependentDesignFeatureCreation(false);
    const FEATURE_RECORD& weld = *commit(b).at(0);
    EXPECT_EQ(weld.ask_part(), workset);
    EXPECT_EQ(GetDesignFeature(weld.ask_tag()), 0u);
}

TEST_F(Design, ExtendedEdgesAndLimitPointsComeAlongAndStayWithTheWeld) {
    // At z 12 the wall hangs 2 above the floor and no longer touches it, so the edges have to be
    // extended for a weld to be made.
    OCC_move_component(use_of(*wall), moved(100, 0, 12));
    FilletBuilder* b = builder();
    b->SetExtendEdges(FilletBuilder::EnumExtendEdges::Automatic);
    // The point is given in the workset, where the far side of the wall is at 1000 + 110. At y 50
    // it ends the weld halfway: 12.5 * 50 = 625.
    const tag_t point = ES_create_point({1110, 50, 10});
    b->GetEndDist()->SetPoint(point);
    const FEATURE_RECORD& weld = *commit(b).at(0);
    EXPECT_NEAR(toy::volume(weld), 625, 1e-6);
    EXPECT_TRUE(OM::find(point)) << "it is the user's";
    // The gap grows to 3 and the wall moves on by 20, while the point stays where it is. The
    // volume is unchanged, so the extended edges follow the wall and the limit still falls at y
    // 50.
    OCC_move_component(use_of(*wall), moved(120, 0, 13));
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(toy::volume(weld), 625, 1e-6);
}

TEST_F(Design, SizesOfAnInchSubsetHoldInAMetricWorkset) {
    const tag_t inches = PART_create(dir / "inches.prt", 1, PART_kind::subset);
    PDM_add_subset(workset, dir / "inches.prt", "FRAME");
    // The builder takes its units from the work part, so the sizes typed below are inches while
    // the plates are in millimetres.
    CONTEXT_set_work_part_quiet(inches);
    FilletBuilder* b = builder(2);
    EXP_edit_exp(*b->GetFirstLeg(), "0.25");
    EXP_edit_exp(*b->GetSegmentLength(), "1");
    EXP_edit_exp(*b->GetStartDist()->GetExpression(), "0.5");
    const Features welds = commit(b);
    // A leg of 0.25 inch is 6.35 mm and a segment of 1 inch is 25.4 mm.
    EXPECT_NEAR(toy::volume(*welds.at(1)), 6.35 * 6.35 / 2 * 25.4, 1e-6);
    // Two segments of 1 inch and the start distance of 0.5 take 2.5 inches, or 63.5 mm, of the
    // joint of 100. The one gap between them gets the remaining 36.5.
    EXPECT_NEAR(value<double>(welds[1]->ask_tag(), "Spacing"), 100 - 2.5 * 25.4, 1e-6);
}

TEST_F(Design, AttributesPassBetweenTheWeldAndItsGroupsAndAreSavedWithItsPicture) {
    // The preference and the group have to be there before the commit, which gives the new design
    // feature its attribute group.
    PMAN_set("Weld_FilletCharacteristics", "HasAttributeGroup[true]");
    PDM_register_group(
        {"Process",
         {{.title = "g:key", .alias = "Key", .category = "", .type = Attr::Type::string, .required = true},
          {.title = "g:method", .alias = "Method", .category = "", .type = Attr::Type::string}}});
    FEATURE_RECORD* weld = commit(builder()).at(0);
    const auto group = [&] {
        const auto* f = OM::find_as<Part::PdmDesignFeature>(GetDesignFeature(weld->ask_tag()));
        return f->GetDesignFeatureRevision()->AskGroups().at(0)->ask_tag();
    };
    EXPECT_EQ(value<std::string>(group(), "g:key"), "Key_0");
    EXPECT_EQ(value<std::string>(group(), "g:method"), "Continuous");
    // The value is written to the group alone. After saving and loading it is expected on the
    // weld's body, under the alias Method and not the title g:method.
    PdmWeldDesignFeatureImplementation::CopyAttributeOntoObject(group(), {"", std::string("By robot")}, "g:method",
                                                                group());

    // Tags and pointers do not outlive the closing of the parts below, so the weld is found again
    // by its handle.
    const std::string handle = OM::ask_handle(weld->ask_tag()),
                      temporary = std::getenv("TMPDIR") ? std::getenv("TMPDIR") : "";
    setenv("TMPDIR", "/a folder that is missing", 1); // it does without
    PART_save(workset);
    // A variable that was not set before is removed again, since setting it to an empty string
    // would not be the same.
    temporary.empty() ? unsetenv("TMPDIR") : setenv("TMPDIR", temporary.c_str(), 1);
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    CONTEXT_set_root_part_quiet(PART_load(dir / "workset.prt"));
    ASSERT_TRUE(weld = OM::find_as<FEATURE_RECORD>(OM::of_handle(handle)));
    EXPECT_EQ(value<std::string>(FREC_ask_body_eid(*weld), "Method"), "By robot");
    auto& implementation = *ImplementationOf(GetDesignFeature(weld->ask_tag()));
    ASSERT_EQ(implementation.GetDesignFeature()->ask_files().size(), 1u);
    EXPECT_EQ(implementation.GetDesignFeature()->ask_files()[0]->GetKey(), "WELD$.jt");
    // The staging directory has to be known before the picture is asked for, because the file is
    // put there to be opened.
    PDM_set_staging_directory(dir);
    EXPECT_EQ(ES_cycle_entities_by_type(BASE_open_part_quietly(implementation.GetJTData()), 139).size(), 1u);

    // Its picture is made anew when its body is another one, and not for a note.
    const auto picture = [&] { return implementation.GetDesignFeature()->ask_files().at(0)->ask_tag(); };
    const tag_t first = picture();
    // The note changes the weld but not its body, so saving has to keep the same file object.
    Attr::SetUserAttribute(weld->ask_tag(), "Note", std::string("grind it"));
    PART_save(CONTEXT_ask_root_part());
    EXPECT_EQ(picture(), first);
    FilletBuilder* b = edit(weld);
    EXP_edit_exp(*b->GetFirstLeg(), "6");
    // The new leg gives 6 * 6 / 2 * 100 = 1800, and this different body calls for a new picture at
    // the next save.
    EXPECT_NEAR(toy::volume(*commit(b).at(0)), 1800, 1e-6);
    PART_save(CONTEXT_ask_root_part());
    EXPECT_NE(picture(), first);
    EXPECT_FALSE(PART_ask(weld->ask_part()).is_modified()) << "a workset is saved with its design";
}

TEST_F(Design, TheFinderSavesAWeldInItsOwnPartAndDeletesItsDesignFeature) {
    FEATURE_RECORD* const weld = commit(builder()).at(0);
    // Takes the wall out of its subset, so that the weld loses its second plate. A wall of length
    // 80 is then put in the same place for the finder to match the weld with.
    OCC_remove_component(PART_ask(right).instances().at(0)->ask_tag());
    UPDATE_do_update();
    panel("shorter.prt", {"10", "80", "50"});
    // Making the shorter panel changed the root part, and the finder has to work in the workset.
    CONTEXT_set_root_part_quiet(workset);
    PDM_add_element(right, dir / "shorter.prt", moved(100, 0, 10));

    finder::Command c({});
    c.builder.GetRetainedWelds()->Add(DIEDES_UTILS_OCC_ask_occ_of_tag(FREC_ask_body_eid(*weld)));
    c.builder.PerformAnalysis();
    ASSERT_EQ(c->GetFeatureListNodes().size(), 1u);
    EXPECT_EQ(c->GetFeatureListNodes()[0]->GetName(), c->GetPointListNodes()[0]->GetName());
    ASSERT_EQ(c.save_all(), 0) << c.error;
    // The weld was recomputed on the new wall: 12.5 * 80 = 1000.
    EXPECT_NEAR(published(GetDesignFeature(weld->ask_tag()), "zrk0volume"), 1000, 1e-6) << c.shown();
    EXPECT_EQ(CONTEXT_ask_work_part(), workset);

    c->DeleteNode(SetOf(*weld)->ask_tag());
    ASSERT_EQ(c.commit(), 0) << c.error;
    // With its design feature deleted, the part of the weld has left this subset too, and the
    // floor is the one child remaining.
    EXPECT_EQ(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(left)).size(), 1u);
}

TEST_F(Design, OthersAskWhereThingsLieAndWhatADesignFeatureStandsFor) {
    const FEATURE_RECORD& weld = *commit(builder()).at(0);
    const tag_t a = FREC_ask_body_eid(*floor), b = FREC_ask_body_eid(*wall), loose = ES_create_point({});
    EXPECT_TRUE(CpdIsSameCD(a, b));
    EXPECT_FALSE(CpdIsSameCD(a, loose));
    // Both subsets were added under the design FRAME. Changing one of them is enough to part the
    // two plates, though neither has moved.
    CpdGetSubsetInstance(right)->SetDesign("DOOR");
    EXPECT_FALSE(CpdIsSameCD(a, b));
    EXPECT_TRUE(IsEntityFromSubsetOwnedPart(a));
    EXPECT_FALSE(IsEntityFromSubsetOwnedPart(loose));
    EXPECT_TRUE(CpdIsObjectOutsideWorkPart(a));
    EXPECT_FALSE(CpdIsObjectOutsideWorkPart(loose));

    Tags parts;
    std::vector<Assy::Subset::SubsetInstance*> instances;
    EXPECT_EQ(CpdGetSubsetPartsOfEntity(loose, parts, instances), Fault::no_subset_for_weld);
    // The vectors are filled over several calls. The wall brings right; the weld belongs to both
    // subsets and adds just left, so right comes first and neither is listed twice.
    for (const tag_t t : {b, FREC_ask_body_eid(weld)}) EXPECT_EQ(CpdGetSubsetPartsOfEntity(t, parts, instances), 0);
    EXPECT_EQ(parts, (Tags{right, left}));
    EXPECT_EQ(instances.size(), 2u);

    const tag_t feature = GetDesignFeature(weld.ask_tag());
    EXPECT_EQ(static_cast<int>(CpdGetDesignFeatureWeldKind(feature)), 1);
    EXPECT_EQ(static_cast<int>(CpdGetDesignFeatureWeldKind(0)), 3);
    EXPECT_FALSE(ImplementationOf(feature)->IsAttributeGroupEnabled());
    // The design feature was made before this setting and still answers differently afterwards, so
    // the preference is read when the question is asked.
    PMAN_set("Weld_JointCharacteristics", "HasAttributeGroup[true]");
    EXPECT_TRUE(ImplementationOf(feature)->IsAttributeGroupEnabled());
}

TEST_F(Design, TheChecksumsOfADesignFeatureChangeWithItsPlates) {
    FEATURE_RECORD* weld = commit(builder()).at(0);
    auto& implementation = *ImplementationOf(GetDesignFeature(weld->ask_tag()));
    RunImpactAnalysisCheck(std::array{weld->ask_tag()}, true);
    const auto before = implementation.GetSyncChecksums();
    EXPECT_FALSE(before.empty());
    // Moved 20 along the floor, the wall still has its full joint of 100, so length and volume of
    // the weld stay as they were. The checksums must therefore depend on where things lie.
    OCC_move_component(use_of(*wall), moved(120, 0, 10));
    UPDATE_do_update();
    RunImpactAnalysisCheck(std::array{weld->ask_tag()}, true);
    EXPECT_NE(implementation.GetSyncChecksums(), before);
}
