// What a fillet builder makes of the faces, edges and places that it is given, before anything is committed.
#include "host/geometry/faces.h"
#include "host/jam/property.h"
#include "host/kernel/topology.h"
#include "host/part/occurrence.h"
#include "wall.h"
#include <dlfcn.h>

// Drives the builder through the calls behind a user's picks and checks the seed places, edges and
// properties that it then holds; some tests go on to commit and measure the welds. Host faces and
// edges are tags and their places are in millimetres, whereas kernel sheets are made in metres and
// become host bodies before they can be picked. A pick on one face set can change what the builder
// holds for the seeds and for the edges to extend, so the order of the calls is part of each test.
// The function here gives the tag of a face's first edge.
static tag_t an_edge(tag_t face) { return pxlook(BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(face))[0]); }

TEST_F(FilletWeld, KeepsThePickedPlaceUntilItsFaceIsNoLongerOneOfThePlate) {
    const tag_t front = toy::face_towards(*wall, forward), side = toy::face_towards(*wall, {0, 1, 0});
    FilletBuilder* b = builder();
    EXPECT_LT(distance(b->GetSeedPoint2(), {10, 50, 25}), 1e-6) << "the middle of the first face";
    b->GetFaceSet2()->AddRule(SC_face_rule({&side, 1}));
    // The given place need not lie on the face: it is moved onto the front at x = 10 and keeps its
    // y and z.
    b->CalculateSeedInformationFromPoint2({90, 20, 30});
    EXPECT_LT(distance(b->GetSeedPoint2(), {10, 20, 30}), 1e-6);
    // This place is 1 off the side face, which is in the set by now, and still the seed stays
    // where it was.
    b->CalculateSeedInformationFromPoint2({5, 101, 30});
    EXPECT_EQ(b->GetSeedFace2(), front);
    EXPECT_LT(distance(b->GetSeedPoint2(), {10, 20, 30}), 1e-6);
    // Now the front is gone from the set, so the seed has to move to a face that is left.
    pick(*b->GetFaceSet2(), side);
    EXPECT_EQ(b->GetSeedFace2(), side);
    // With no face left, the getters return a null tag and the origin instead of failing.
    b->GetFaceSet2()->Clear();
    EXPECT_EQ(b->GetSeedFace2(), 0u);
    EXPECT_EQ(b->GetSeedPoint2(), Point3{});
}

TEST_F(FilletWeld, KeepsEdgesToExtendAsLongAsTheirPlateIsPicked) {
    const tag_t front = toy::face_towards(*wall, forward), top = toy::face_towards(*plate, toy::up);
    // Starts from an empty builder, because the edges have to be picked while the second set has
    // no faces yet.
    FilletBuilder* b = WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
    pick(*b->GetFaceSet1(), front);
    // One edge belongs to the picked face, the other to a face that is not in the first set.
    b->GetEdgeSet1()->AddRule(SC_edge_rule(tag_list{an_edge(front), an_edge(top)}));
    pick(*b->GetFaceSet2(), top);
    EXPECT_EQ(b->GetEdgeSet1()->AskEntities().size(), 2u) << "picked before the second plate";
    // Picking the first plate anew drops the edge that is not one of its own.
    pick(*b->GetFaceSet1(), front);
    EXPECT_EQ(b->GetEdgeSet1()->AskKyEids(), tag_list{an_edge(front)});
    // Clearing the second set also empties the edges of the first.
    b->GetFaceSet2()->Clear();
    EXPECT_TRUE(b->GetEdgeSet1()->IsEmpty());
}

TEST_F(FilletWeld, OfASubassemblyStaysOnItsSideOfTheWallWhateverShowsIt) {
    const auto at = [](double x) { return Matrix4{{1, 0, 0, x, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}; };
    FEATURE_RECORD& comb = *toy::make<toy::Comb>({{"50", "10", "40", "150", "10", "40"}});
    // The comb needs its body before its faces can be asked for below.
    UPDATE_do_update();
    const tag_t frame = PART_create(dir / "frame.prt", 0), top = PART_create(dir / "top.prt", 0);
    OCC_add_component(frame, dir / "part.prt", {}, "ribs");
    // Shifted by 1000 in x, so that a place taken in the wrong part's coordinates would be off by
    // that much.
    OCC_add_component(top, dir / "frame.prt", at(1000), "frame");
    CONTEXT_set_root_part_quiet(top);
    // The work part is not the root here: the assembly is shown while the user works in the frame.
    CONTEXT_set_work_part_quiet(frame);
    tag_list floors, ribs; // the floor between the ribs meets both
    for (const tag_t f : ES_solid_ask_faces(FREC_ask_body_eid(comb))) {
        const auto m = BVP_FACE_GetMidFaceNormal(PX_ask_ptag_of_ky_eid(f));
        // Kernel places are in metres: this keeps faces whose middle lies between 59 and 151 in x
        // and above 9 in z, and leaves out those that look along y. The next line then tells
        // floors from ribs by their normal.
        if (m.point.x > 0.059 && m.point.x < 0.151 && m.point.z > 0.009 && std::abs(m.normal.y) < 0.5)
            (m.normal.z > 0.5 ? floors : ribs).push_back(DIEDES_UTILS_OCC_ask_occ_of_tag(f));
    }
    FilletBuilder* b = WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
    b->GetFaceSet1()->AddRule(SC_face_rule(floors));
    b->GetFaceSet2()->AddRule(SC_face_rule(ribs));
    // Given in the frame's coordinates, without the shift of 1000.
    b->CalculateSeedInformationFromPoint1({62, 25, 10});
    EXPECT_LT(distance(b->GetSeedPoint1(), {62, 25, 10}), 1e-6);
    EXPECT_EQ(b->GetSeedFace1(), floors.at(0));
    // With one rib left there is one joint to weld.
    b->GetFaceSet2()->ReplaceRules({SC_face_rule({&ribs.at(0), 1})});
    EXP_edit_exp(*b->GetFirstLeg(), "3");
    FEATURE_RECORD& weld = *welds(commit(b))[0];
    // The stored seed has to read the same whether the assembly or the frame is shown.
    for (const tag_t shown : {top, frame}) {
        CONTEXT_set_root_part_quiet(shown);
        EXPECT_LT(distance(Weld::ReadFillet(weld).face_set1.seed_point, {62, 25, 10}), 1e-6);
    }
    CONTEXT_set_root_part_quiet(top); // new segments go where the weld is, not where the user works
    for (const FEATURE_RECORD* f :
         welds(commit(skip(*edit(weld), FilletBuilder::EnumSkipWeldMethod::NumberLength, "2", "10", "0"))))
        EXPECT_EQ(f->ask_part(), frame);
}

TEST_F(FilletWeld, HasItsPropertiesByNameAndAsExportedFunctions) {
    FilletBuilder* b = builder();
    Property::List all = Property::GetProperties(b->ask_tag());
    // Has to stop the test if it fails, since all[40] is read next.
    ASSERT_GT(all.size(), 41u);
    EXPECT_EQ(all[0].first + ' ' + all[40].first, "ExtendEdges FaceFillGapDistance");
    EXPECT_FALSE(Property::GetProperty(b->ask_tag(), "Uparameter1"));
    // What follows the first 41 properties is left out of the checks.
    all.resize(41);
    int written = 0;
    for (const auto& [name, property] : all) {
        EXPECT_TRUE(dlsym(RTLD_DEFAULT, ("XJA_FILLET_BUILDER_get_" + name).c_str())) << name;
        // A property without an exported setter can only be read, so there is nothing to write.
        if (!dlsym(RTLD_DEFAULT, ("XJA_FILLET_BUILDER_set_" + name).c_str())) continue;
        ++written;
        // Changes the value so that a setter without effect shows up: a flag is negated, an option
        // becomes 1 and a size grows by 0.01. Other kinds of value are written back as they are.
        JAM::Value other = property.value;
        if (auto* flag = std::get_if<bool>(&other)) *flag = !*flag;
        if (auto* option = std::get_if<int>(&other)) *option = 1;
        if (auto* size = std::get_if<double>(&other)) *size += 0.01;
        // Comes after the count, so seed faces are among the 27 although they are not written.
        if (name.starts_with("SeedFace")) continue;
        std::ostringstream journal;
        JAM::journal_start(journal);
        EXPECT_EQ(Property::SetProperty(b->ask_tag(), name, other), 0) << name;
        JAM::journal_stop();
        // Seed points are exempt from the exact comparison, as the builder moves them onto a face;
        // the end of the test shows how.
        EXPECT_TRUE(name.starts_with("SeedPoint") || Property::GetProperty(b->ask_tag(), name)->value == other) << name;
        EXPECT_NE(journal.str().find(".Set" + name.substr(0, 1)), std::string::npos) << journal.str();
    }
    EXPECT_EQ(written, 27);
    // The name works in this spelling, too. The height of 99 is dropped to the plate's top at 10.
    EXPECT_EQ(Property::SetProperty(b->ask_tag(), "seed_point1", JAM::Values{30.0, 40.0, 99.0}), 0);
    EXPECT_LT(distance(b->GetSeedPoint1(), {30, 40, 10}), 1e-6);
}

TEST_F(FilletWeld, BetweenSheetsLiesOnTheSidesThatItIsTold) {
    const auto face_of = [](BV_ENTITY_t sheet) { return ES_solid_ask_faces(BREF::create(0, sheet).ask_tag()).at(0); };
    // The sheets cross in one line at a height of 1000, so there are four corners that a weld
    // could lie in, and the two flags choose between them.
    const tag_t floor = face_of(BV_BODY_create_sheet_rectangle({0, 0, 1}, toy::up, forward, 0.1, 0.1)),
                web = face_of(BV_BODY_create_sheet_rectangle({0, 0, 1}, forward, toy::up, 0.1, 0.1));
    for (const bool below : {false, true})
        for (const bool behind : {false, true}) {
            FilletBuilder* b = builder();
            pick(*b->GetFaceSet1(), floor);
            pick(*b->GetFaceSet2(), web);
            b->SetDirectionVector1(below);
            b->SetDirectionVector2(behind);
            // Committing, editing and committing again shows that the chosen sides are stored with
            // the feature.
            FEATURE_RECORD& set = commit(edit(commit(b)));
            const Point3 centre = PX_face_ask_centroid(FREC_ask_body_eid(*welds(set)[0]));
            // A length of 100 with legs of 5: 100 * 12.5.
            EXPECT_EQ(volumes(set), Volumes{1250});
            EXPECT_EQ(std::pair(centre.z < 1000, centre.x < 0), std::pair(below, behind));
        }
    // Lies at a height of 25 and reaches from 0 to 100 in x, through the wall's front at 10.
    const tag_t shelf = face_of(BV_BODY_create_sheet_rectangle({0.05, 0.05, 0.025}, toy::up, forward, 0.1, 0.1));
    for (const bool below : {false, true}) { // beside the wall, which is solid
        FilletBuilder* b = builder();
        pick(*b->GetFaceSet1(), shelf);
        b->SetDirectionVector1(below);
        FEATURE_RECORD& set = commit(b);
        EXPECT_EQ(volumes(set), Volumes{1250});
        EXPECT_EQ(PX_face_ask_centroid(FREC_ask_body_eid(*welds(set)[0])).z < 25, below);
    }
}

TEST_F(FilletWeld, ThatIsSuppressedOrHasLostItsPlateCanStillBeEdited) {
    // Two segments of 40 with 20 between them fill the 100 of the joint.
    FEATURE_RECORD& set = commit(skip(*builder(), FilletBuilder::EnumSkipWeldMethod::SpacingLength, "0", "40", "20"));
    SUP_suppress_feature_list(Features{welds(set)[1]}, true);
    UPDATE_do_update();
    FilletBuilder* b = edit(set);
    EXP_edit_exp(*b->GetFirstLeg(), "4");
    // With legs of 4 a segment has 40 * 8 = 320; the suppressed one counts as 0.
    EXPECT_EQ(volumes(commit(b)), (Volumes{320, 0}));
    SUP_suppress_feature_list(Features{welds(set)[1]}, false);
    UPDATE_log_object_to_delete(wall->ask_tag());
    // The update reports the missing plate, but the set is still there to be edited.
    EXPECT_EQ(UPDATE_do_update().code, Fault::plate_without_faces);

    // This wall is made later than the weld that is about to refer to it.
    wall = toy::make<toy::Plate>({{"20", "100", "50"}});
    b = edit(set);
    pick(*b->GetFaceSet2(), toy::face_towards(*wall, forward));
    EXPECT_EQ(volumes(commit(b)), (Volumes{320, 320}));
    // Moves the wall's front from x = 20 to 30, so the weld's centre must end up beyond that.
    EXP_edit_exp(toy::formula(*wall, 0), "30");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_GT(PX_face_ask_centroid(FREC_ask_body_eid(*welds(set)[0])).x, 30) << "it follows a plate made after it";
}

TEST_F(FilletWeld, ReachesDownToAHoleThatItIsToldToFill) {
    toy::make<toy::Drill>({{"100", "50", "30"}, {toy::face_towards(*plate, toy::up)}});
    // A sheet of 20 by 20 about a height of 22: its lower edge is at 12, which is 2 above the
    // plate's top and over the hole.
    const BV_ENTITY_t lug = BV_BODY_create_sheet_rectangle({0.1, 0.05, 0.022}, forward, toy::up, 0.02, 0.02);
    FilletBuilder* b = builder();
    pick(*b->GetFaceSet2(), ES_solid_ask_faces(BREF::create(0, lug).ask_tag()).at(0));
    b->SetExtendEdges(FilletBuilder::EnumExtendEdges::Automatic);
    // Over the open hole there is nothing below the lug to extend to, so no edge is chosen.
    EXPECT_TRUE(b->GetEdgeSet2()->IsEmpty());
    // Once the holes of the plate count as filled, the builder chooses the edge by itself, without
    // a new pick.
    b->SetFillFaceHoles(FILLWELD_FillFaceHoles_e::face_set1);
    EXPECT_EQ(b->GetEdgeSet2()->AskEntities().size(), 1u);
    b->SetExtensionMethod(FILLWELD_extension::by_value);
    // An extension of 4 is more than the 2 that are missing. The weld is then as long as the lug:
    // 20 * 12.5 = 250.
    EXP_edit_exp(*b->GetExtensionDistance(), "4");
    EXPECT_EQ(volumes(commit(b)), Volumes{250});
}
