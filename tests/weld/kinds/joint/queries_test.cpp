// What other libraries ask about the plates of a joint.
#include "host/feature/commands.h"
#include "host/jam/manager.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/geometry/section.h"
#include "yard.h"
#include <numbers>
#include <sstream>

using namespace structure;

// Each end of such an edge is as far from one end of the other as from the other one.
TEST_F(Yard, StaggeredHalfShellsMeetAlongTheirCommonQuarter) {
    // Works in degrees and gives a point on one fixed circle, so every arc below shares centre,
    // radius and height and differs only in where it starts.
    const auto on_ring = [](double angle) {
        return Point3{0.23702 * std::cos(angle * degrees), 0.23702 * std::sin(angle * degrees), 0.19532};
    };
    // Passing the point at 90 degrees settles which of the two half circles between the same ends
    // is meant: half(0) runs over 90, not over 270.
    const auto half = [&](double from) {
        return Path(Weld::ArcThrough(on_ring(from), on_ring(from + 90), on_ring(from + 180)).get());
    };
    // All four starts are tried with a stagger either way. From 0 by 90, the halves cover 0 to 180
    // and 90 to 270 and share 90 to 180. From 0 by -90, the second covers -90 to 90 and they share
    // 0 to 90.
    for (const double from : {0, 90, 180, 270})
        for (const double by : {-90, 90}) {
            const Path quarter = Overlap(half(from), half(from + by));
            // A quarter of the circumference, 2 * pi * r / 4. Length alone would also accept a
            // wrong quarter, so the middle is checked next: for 0 and 90 it lies at 0 + 90 + 45 =
            // 135 degrees.
            EXPECT_NEAR(quarter.length(), 0.23702 * std::numbers::pi / 2, 1e-7) << from << " " << by;
            EXPECT_LT(distance(Middle(quarter).point, on_ring(from + 90 + by / 2)), 1e-7) << from << " " << by;
        }
}

// For a T-joint, a lap and a butt, compares the curve and faces on the welded side with those on
// the far side, then changes a limit and a thickness to see that the answers follow. The lap plate
// overhangs the base from x = -100 to 40 and is narrower than it, 160 against 200.
TEST_F(Yard, TheFarSideOfEachTypeOfJoint) {
    const Frame f;
    const tag_t lap = plate({-100, 20, 10}, {40, 180, 18}, -Z);
    const auto made = commit(shown({f.base, f.web, f.next, lap}));
    // Has to stop the test on a mismatch, because the loop below pairs made[i] with cases[i] by
    // position.
    ASSERT_EQ(told(made), (Texts{"T-joint J_0 200", "Lap J_1 160", "Butt J_2 200"}));
    using Faces = std::array<tag_list, 4>;
    // Faces left out of a row are empty lists, and whole arrays are compared, so an unexpected
    // extra face fails too. The lap's far curve lies at x = 0, where the base ends under the lap
    // plate, and is 160 long because the lap plate covers only y = 20 to 180 there.
    const struct {
        Point3 middle;
        double length;
        Faces own, opposite;
    } cases[] = {
        {{100, 100, 10}, 200, {{{face(f.web, X)}, {face(f.base, Z)}}}, {{{face(f.web, -X)}, {face(f.base, Z)}}}},
        {{0, 100, 10}, 160, {{{face(lap, X)}, {face(f.base, Z)}}}, {{{face(f.base, -X)}, {face(lap, -Z)}}}},
        {{300, 100, 0},
         200,
         {{{face(f.next, Z)}, {face(f.next, -X)}, {face(f.base, Z)}, {face(f.base, X)}}},
         {{{face(f.next, -Z)}, {face(f.next, -X)}, {face(f.base, -Z)}, {face(f.base, X)}}}}};
    for (std::size_t i = 0; i < made.size(); ++i) {
        SCOPED_TRACE(i);
        const tag_t far = Joint::GetOppositeCurve(curves(made[i])[0], *made[i]);
        ASSERT_TRUE(far);
        EXPECT_LT(distance(DFM_ask_start_mid_end_pts(far)[1], cases[i].middle), 1e-6);
        EXPECT_EQ(lengths({far})[0], cases[i].length);
        EXPECT_EQ(Joint::GetConstructionFaces(*made[i], Joint::own_side), cases[i].own);
        EXPECT_EQ(Joint::GetConstructionFaces(*made[i], Joint::opposite_side), cases[i].opposite);
        EXPECT_TRUE(joint(made[i]).GetMasterJoint()->HasThickness());
    }
    EXPECT_EQ(Joint::GetTargetFaces(*made[0]), tag_list{face(f.base, Z)});

    // The start moves in by 50, so the far curve shrinks from 200 to 150. The update must run
    // before the curves are asked for again.
    EXP_edit_exp(*joint(made[0]).GetMasterJoint()->GetLimits().start_exp, "50");
    UPDATE_do_update();
    EXPECT_EQ(lengths({Joint::GetOppositeCurve(curves(made[0])[0], *made[0])})[0], 150);
    // One plate of the butt without a thickness is enough for the answer to be no, though the
    // other still has its own. No update runs in between.
    Attr::RemoveUserAttribute(f.base, "THICKNESS");
    EXPECT_FALSE(joint(made[2]).GetMasterJoint()->HasThickness());
    // The two faces found must look the same way. The web and the second base lie apart, x = 112
    // against 300, and give no result.
    const auto flush = Joint::FindGrooveFacesFromBodies(f.base, f.next).value();
    EXPECT_EQ(PX_face_ask_normal_at_midpoint(flush[0]).normal, PX_face_ask_normal_at_midpoint(flush[1]).normal);
    EXPECT_FALSE(Joint::FindGrooveFacesFromBodies(f.web, f.next));
}

// The open wall starts at x = 300, just where the base ends, so the plates meet only along a line.
// The closed one spans 294 to 306 and stands 6 on the base. The far side changes accordingly: the
// two end faces when open, the wall's back and the base's top when closed.
TEST_F(Yard, AnOpenCornerIsWeldedBetweenTheEndsOfItsPlates) {
    const tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z);
    for (const bool open : {true, false}) {
        const tag_t wall = plate({open ? 300. : 294, 0, 10}, {open ? 312. : 306, 200, 110}, -X);
        JointBuilder& b = builder();
        b.SetCreateMethod(Method::CreateManual);
        b.SetWeldType(Type::Corner);
        pick(b.Collector(master_edge), {edge(wall, -X, -Z)});
        pick(b.Collector(placement_face), {face(wall, -Z)});
        pick(b.Collector(target_face), {face(base, Z)});
        b.ShowJoints();
        FEATURE_RECORD* f = commit(b).at(0);
        // The test never sets this itself; it has to come out differently for the two walls.
        EXPECT_EQ(builder(f).GetCornerOpen(), open);
        const auto faces = Joint::GetConstructionFaces(*f, Joint::opposite_side);
        EXPECT_EQ(faces[0], tag_list{face(wall, open ? -Z : X)});
        EXPECT_EQ(faces[1], tag_list{face(base, open ? X : Z)});
        // Here the wall, 12 thick, counts as the secondary plate, and not the base with its 10.
        EXPECT_EQ(joint(f).GetSecondaryThickness(), 12);
    }
}

// Follows the web from having no manufacturing body to having one, and checks that asking again
// returns the same feature instead of a second copy.
TEST_F(Yard, EachPlateGetsOneManufacturingBody) {
    const Frame f;
    const FEATURE_RECORD* tee = commit(shown({f.base, f.web})).at(0);
    EXPECT_EQ(Joint::FindManufacturingBody(f.web), 0u);
    const FEATURE_RECORD* copy = joint(tee).GetJoints()[0]->ExtractManufacturingBody(Side::First);
    ASSERT_TRUE(copy);
    // Starts as true so that the check below proves the call wrote false.
    bool elsewhere = true;
    EXPECT_EQ(Joint::FindManufacturingBody(f.web, tee, &elsewhere), FREC_ask_body_eid(*copy));
    EXPECT_FALSE(elsewhere || Weld::IsManufacturingBody(f.web) || Joint::FindManufacturingBody(f.base));
    EXPECT_EQ(Joint::ExtractManufacturingBodyFromSource(f.web), copy);
    EXPECT_FALSE(Joint::ExtractManufacturingBodyFromSource(0));
    rebuild(copy);
    EXPECT_TRUE(Weld::IsManufacturingBody(FREC_ask_body_eid(*copy)));
}

TEST_F(Yard, NumberedAttributesGoAndOthersOnlyWhenAskedFor) {
    const tag_t point = ES_create_point({});
    for (const char* title : {"Part 1", "PART 22", "Partner", "Spare part 1"})
        Attr::SetUserAttribute(point, title, "x");
    // The dots keep each title's place, so an attribute that is gone shows as a gap: ".x.x.x"
    // means only the first is missing.
    const auto left = [&] {
        return TextOf(point, "Part 1") + '.' + TextOf(point, "PART 22") + '.' + TextOf(point, "Partner") + '.' +
               TextOf(point, "Spare part 1");
    };
    // Takes "Part 1" alone: "PART 22" differs in case and "Partner" has no number. The second
    // call, with both flags switched, takes these two as well, while "Spare part 1" stays because
    // the prefix must stand at the start.
    Joint::DeleteAttributesStartingWith(point, false, Attr::Type::string, "Part");
    EXPECT_EQ(left(), ".x.x.x");
    Joint::DeleteAttributesStartingWith(point, true, Attr::Type::string, "Part", false);
    EXPECT_EQ(left(), "...x");
}

TEST_F(Yard, AnImportedJointHasCurvesOfItsOwn) {
    const Frame f;
    JointBuilder& b = shown({f.base, f.web});
    b.SetNumberSegments(2);
    split(b, SplitType::EqualSegments);
    FEATURE_RECORD* tee = commit(b).at(0);
    EXPECT_EQ(WELD_get_objects_from_feat_set(tee->ask_tag()), curves(tee));
    const tag_t other = PART_create(dir / "other.prt", 0);
    const FEATURE_RECORD* imported = FREC_import_features(part, other).back();
    // The other part has to be the root before the rebuild, whose curves are then expected in that
    // part. The 200 long joint in two equal segments gives 100 and 100 in both parts.
    CONTEXT_set_root_part_quiet(other);
    rebuild(imported);
    EXPECT_EQ(lengths(curves(imported)), (Numbers{100, 100}));
    EXPECT_EQ(PART_ask_part_of_object(curves(imported)[1]), other);
    EXPECT_EQ(lengths(curves(tee)), (Numbers{100, 100}));
}

TEST_F(Yard, APastedJointIsAnotherOne) {
    const Frame f;
    const auto made = commit(shown({f.base, f.web}));
    // Copied into the same part, so the copy needs a number of its own, J_1, and the source must
    // keep J_0.
    const auto pasted = FREC_copy_features(made, part);
    EXPECT_NE(curves(pasted.at(0)), curves(made[0]));
    EXPECT_EQ(told(pasted), Texts{"T-joint J_1 200"});
    EXPECT_EQ(told(made), Texts{"T-joint J_0 200"});
}

TEST_F(Yard, ASelectedJointTakesAnotherType) {
    const Frame f;
    JointBuilder& b = shown({f.base, f.web});
    // The previewed joints are selected first, as the change of type is meant for the selection.
    // Number and length stay as they were.
    b.GetJoint()->Set(previews(b));
    b.UpdateWeldType(Type::Corner);
    EXPECT_EQ(told(commit(b)), Texts{"Corner J_0 200"});
}

TEST_F(Yard, TheEntriesOfTheCharacteristicsAreNamedInTheJournal) {
    std::ostringstream text;
    JAM::journal_start(text);
    const JAM::Value b = JAM::journalled("QVOpen.Weld.WeldManager", JAM::Tag{part}, "CreateJointBuilder", {JAM::Tag{}});
    const JAM::Value characteristics = JAM::journalled("QVOpen.Weld.WeldJointBuilder", b, "GetWeldingcharacteristics");
    OM::find_as<WeldJA::CharacteristicsBuilder>(std::get<JAM::Tag>(characteristics).tag)->Journal();
    // Stopped before the text is read.
    JAM::journal_stop();
    EXPECT_NE(text.str().find("GetAttributelist()"), std::string::npos) << text.str();
}

TEST_F(Yard, AJointTellsOfItsInputsAndItsPlates) {
    const Frame f;
    JointBuilder& b = shown({f.base, f.web, f.next});
    const auto* item = b.ActiveItems().at(0);
    EXPECT_EQ(item->GetPrimaryThickness(), 12);
    EXPECT_EQ(item->GetSecondaryThickness(), 10);
    // The web's end on the base is accepted as placement face, its free top end is not.
    EXPECT_TRUE(item->FilterPlacementFace(face(f.web, -Z)));
    EXPECT_FALSE(item->FilterPlacementFace(face(f.web, Z)));
    const auto made = commit(b);
    const JointSplit &tee = joint(made.at(0)), &butt = joint(made.at(1));
    EXPECT_FALSE(WELD_IsAWeldFeature(made[0])); // it belongs to the structure

    // The order of the labels matters: the master edge is taken below as inputs[2].
    const auto inputs = made[0]->GetParms()->GetUIParents(*made[0]);
    Texts labels;
    for (const auto& input : inputs) labels.push_back(input.label);
    EXPECT_EQ(labels, (Texts{" Target Face", " Placement Face", " Master Edge", " Backing Face"}));
    EXPECT_EQ(OM::find_as<SC_collector>(inputs[2].object)->AskKyEids(), tag_list{edge(f.web, X, -Z)});
    Texts limits;
    for (const auto& [expression, name] : parms_of<DIEDES_GENERIC_BODY_PARMS>(made[0])->appl_ask_exps(*made[0]).list)
        limits.push_back(name + ' ' + expression->ask_rhs());
    EXPECT_EQ(limits, (Texts{"Start Limit 0", "End Limit 0"}));

    EXPECT_EQ(tee.GetMasterJoint()->FindPartOfJoint(), (std::array<tag_t, 2>{part, 0}));
    EXPECT_EQ(butt.GetMasterJoint()->FindPartOfJoint(), (std::array<tag_t, 2>{part, part}));
    EXPECT_TRUE(tee.GetJoints()[0]->IsTouching());
    EXPECT_FALSE(tee.GetMasterJoint()->IsFaceSelectionsFromSameBody());
    EXPECT_EQ(Joint::AskOpposingFace(face(f.base, Z)), face(f.base, -Z));

    // Kept for last, since the mark stays on the part and committing an edit of the joint throws
    // from then on, even with nothing changed.
    Attr::SetUserAttribute(part, "ClonedWeld", "YES");
    JointBuilder& edit = builder(made[0]);
    EXPECT_THROW(edit.Commit(), Error::Exception);
}
