// Joints are found between plates, and told apart.
#include "host/kernel/modify.h"
#include "host/weld/ship.h"
#include "weld/kinds/joint/faults.h"
#include "yard.h"

using namespace structure;

// The commit lists the tee before the butt, and the identifiers J_0 and J_1 follow that order.
// With no ship direction set, the neighbour is the first side of the butt;
// ThePrimaryPlateLiesTowardsTheAxisOfTheShip turns the ship round and gets the base instead.
TEST_F(Yard, FindsATeeAndAButtAndAThirdJointAtAFaceMarkedForIt) {
    const Frame f;
    const auto made = commit(shown({f.base, f.web, f.next}));
    ASSERT_EQ(told(made), (Texts{"T-joint J_0 200", "Butt J_1 200"}));
    EXPECT_EQ(joint(made[1]).GetMasterJoint()->GetSourceBodiesForSide(Side::First), tag_list{f.next});
    EXPECT_NEAR(SWEEP_extract_end_pts(curves(made[0])[0])[0].x, 112, 1e-9);
    EXPECT_EQ(TextOf(made[0]->ask_tag(), "ID"), "J_0");
    EXPECT_TRUE(made[0]->AskDiagnostics().empty() && made[1]->AskDiagnostics().empty());
    EXPECT_TRUE(Attr::HasUserAttribute(part, "WeldingJointPart"));
    EXPECT_EQ(leftovers(), 4u); // each has its whole curve, asleep, and its one segment

    // The mark asks for a second fillet on the side of the web that faces -X, so a new search
    // meets three joints. The duplicate check drops the two that are already in the part and
    // leaves one to create, which takes the next identifier, J_2.
    mark(f.web, -X, "FILLET");
    JointBuilder& again = builder();
    again.SetDuplicateCheck(true);
    again.GetShipComponent()->Set(tag_list{f.base, f.web, f.next});
    again.ShowJoints();
    EXPECT_EQ(again.GetNumJointCreated(), 1);
    // Duplicates are reported by the curves of the committed joints, not by curves of the new
    // search.
    EXPECT_EQ(again.AskList(List::duplicated), (tag_list{curves(made[0])[0], curves(made[1])[0]}));
    EXPECT_EQ(told(commit(again)), Texts{"T-joint J_2 200"});
}

// Length and x follow from the boxes. The tee runs from y = 20 to 170, thus 150, at its mold face
// x = 100. Both corners lie at x = 300, the border of the base, even when the mold face is the
// inner one at x = 288. The lap runs from y = 20 to 180 along the end of the upper plate at x =
// 260.
TEST_F(Yard, ClassifiesWhatStandsOnABaseAndGivesOnlyTheWantedType) {
    const struct {
        const char* name;
        Point3 lo, hi;
        Vector3 mold;
        Type type;
        double length, x;
    } cases[] = {
        {"tee inside the base", {100, 20, 10}, {112, 170, 110}, -X, Type::Fillet, 150, 100},
        {"corner, mold face outside", {288, 0, 10}, {300, 200, 110}, X, Type::Corner, 200, 300},
        {"corner, mold face inside", {288, 0, 10}, {300, 200, 110}, -X, Type::Corner, 200, 300},
        {"lap", {260, 20, 10}, {400, 180, 18}, -Z, Type::Lap, 160, 260},
    };
    const tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Plates of earlier cases are still in the part and overlap the new one, so the search has
        // to be given exactly these two.
        const tag_t other = plate(c.lo, c.hi, c.mold);
        for (const Type wanted : {Type::Any, Type::Groove, Type::Fillet, Type::Corner, Type::Lap}) {
            JointBuilder& b = shown({base, other}, wanted);
            const auto items = b.ActiveItems();
            // A joint is expected when any type is wanted or the wanted one is its own: the tee
            // appears for Any and Fillet and is held back for Groove, Corner and Lap. None of the
            // cases is a groove, so Groove gives nothing throughout.
            const std::size_t expected = wanted != Type::Any && wanted != c.type ? 0 : 1;
            ASSERT_EQ(items.size(), expected) << "wanted " << static_cast<int>(wanted);
            if (expected) {
                EXPECT_EQ(items[0]->GetWeldType(), c.type);
                EXPECT_EQ(lengths(previews(b))[0], c.length);
                EXPECT_NEAR(SWEEP_extract_end_pts(previews(b)[0])[0].x, c.x, 1e-9);
            }
            // Nothing is committed here, so the preview curves have to go with the builder. The
            // count of zero after the loops checks this for all twenty searches.
            b.Destroy();
        }
    }
    EXPECT_EQ(leftovers(), 0u);
}

TEST_F(Yard, AJointEndsWithTheShorterPlate) {
    const tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z);
    // The first web overhangs the base by 50 at both ends, so 300 of its 400 are joined. The
    // shifted plate shares the end of the base from y = 60 to 200, which gives 140.
    const tag_t across = plate({-50, 90, 10}, {350, 102, 110}, Y), shifted = plate({300, 60, 0}, {500, 230, 10}, Z);
    EXPECT_EQ(told(commit(shown({base, across}))), Texts{"T-joint J_0 300"});
    EXPECT_EQ(told(commit(shown({base, shifted}))), Texts{"Butt J_1 140"});
}

TEST_F(Yard, ThePrimaryPlateLiesTowardsTheAxisOfTheShip) {
    const Frame f;
    // The direction has to be set before the joint is made, because it decides which plate becomes
    // the primary one.
    Ship::CoreUtils::SetShipCoordinateSystemDirection(part, -X, -Y);
    FEATURE_RECORD* butt = commit(shown({f.base, f.next}))[0];
    EXPECT_EQ(joint(butt).GetMasterJoint()->GetSourceBodiesForSide(Side::First), tag_list{f.base});
    JointBuilder& b = builder(butt);
    // Both calls describe the same butt. The primary plate lies on its -x side, so the direction
    // is about -1 in absolute axes and about +1 in the ship axes, which are turned round; only the
    // second counts as aligned. The point is still expected at x = 300, without a change of sign.
    const auto absolute = b.GetMidPointInformation(CoordinateSystem::Absolute).value();
    const auto ship = b.GetMidPointInformation(CoordinateSystem::Ship).value();
    EXPECT_LT(distance(ship.point, {300, 100, 10}), 1e-9);
    EXPECT_TRUE(!absolute.aligned.value() && absolute.primary_direction.x < -0.999);
    EXPECT_TRUE(ship.aligned.value() && ship.primary_direction.x > 0.999);
}

// The blocks share one part and set no duplicate check, so the same seam can be joined again and
// the identifiers count on from J_0 to J_5. Moving or removing a block changes the names expected
// in the later ones.
TEST_F(Yard, GivesTheSameJointsByHandFromPickedFacesAndAlongMarkingLines) {
    const Frame f;
    const auto by = [](Method method, Type type) -> JointBuilder& {
        JointBuilder& b = builder();
        b.SetCreateMethod(method);
        b.SetWeldType(type);
        return b;
    };
    JointBuilder& manual = by(Method::CreateManual, Type::Fillet);
    pick(manual.Collector(master_edge), {edge(f.web, X, -Z)});
    // An edge alone is not enough for a manual fillet. ShowJoints returns the fault instead of
    // throwing it, and the same builder goes on once the missing faces are picked.
    EXPECT_EQ(manual.ShowJoints(), Fault::fillet_joint_incomplete);
    pick(manual.Collector(target_face), {face(f.base, Z)});
    // The edge borders two faces of the web, its side and its foot. The foot, which faces the
    // target, is the one proposed.
    EXPECT_EQ(manual.FindPlacementFaceFromEdge(), tag_list{face(f.web, -Z)});
    EXPECT_TRUE(manual.FilterPlacementFace(f.web));
    EXPECT_FALSE(manual.FilterPlacementFace(face(f.web, Z)));
    pick(manual.Collector(placement_face), manual.FindPlacementFaceFromEdge());
    EXPECT_EQ(manual.ShowJoints(), 0);
    EXPECT_EQ(manual.AskList(List::t_joints), previews(manual));
    EXPECT_EQ(told(commit(manual)), Texts{"T-joint J_0 200"});

    JointBuilder& butt = by(Method::CreateManual, Type::Any);
    pick(butt.Collector(primary_face), {face(f.base, Z)});
    pick(butt.Collector(secondary_face), {face(f.next, Z)});
    // Two faces alone leave the butt incomplete; it also needs an edge on either plate.
    // FindGrooveEdgesFromFaces derives them from the faces already in the collectors, for the base
    // the upper edge at its +X end.
    EXPECT_EQ(butt.ShowJoints(), Fault::butt_joint_incomplete);
    const auto [primary, secondary] = butt.FindGrooveEdgesFromFaces();
    EXPECT_EQ(primary, tag_list{edge(f.base, X, Z)});
    pick(butt.Collector(primary_edge), primary);
    pick(butt.Collector(secondary_edge), secondary);
    butt.ShowJoints();
    EXPECT_EQ(told(commit(butt)), Texts{"Butt J_1 200"});

    JointBuilder& edges = by(Method::CreateMultiple, Type::Fillet);
    // Both lower edges of the web lie on the base and give a joint each. The upper edge has no
    // target beside it and the face of the neighbour has no edge on it, so these two picks are
    // left over.
    pick(edges.Collector(master_edge), {edge(f.web, X, -Z), edge(f.web, -X, -Z), edge(f.web, X, Z)});
    pick(edges.Collector(target_face), {face(f.base, Z), face(f.next, Z)});
    edges.ShowJoints();
    edges.AreAllInputsUsed();
    EXPECT_EQ(edges.AskList(List::no_fillet_joint), (tag_list{edge(f.web, X, Z), face(f.next, Z)}));
    EXPECT_EQ(told(commit(edges)), (Texts{"T-joint J_2 200", "T-joint J_3 200"}));

    JointBuilder& faces = by(Method::CreateMultiple, Type::Groove);
    pick(faces.Collector(primary_face), {face(f.base, Z), face(f.web, Z), face(f.next, Z)});
    faces.ShowJoints();
    // The list of leftovers is read only after AreAllInputsUsed. Base and neighbour pair up, while
    // the top of the web finds no partner.
    faces.AreAllInputsUsed();
    EXPECT_EQ(faces.AskList(List::no_groove_joint), tag_list{face(f.web, Z)});
    EXPECT_EQ(told(commit(faces)), Texts{"Butt J_4 200"});

    // The marking line between the side of the web and the top of the base takes the place of
    // picked edges and faces: the builder is given just the two plates.
    Ship::CreateMarkingLine(tag_list{face(f.web, X)}, tag_list{face(f.base, Z)});
    JointBuilder& lines = by(Method::CreateAttributes, Type::Any);
    lines.GetShipComponent()->Set(tag_list{f.base, f.web});
    lines.ShowJoints();
    EXPECT_EQ(told(commit(lines)), Texts{"T-joint J_5 200"});
}

// The webs stand 5 and 1 above the top of the base at z = 10. With no gap set neither is joined. A
// gap of 1 admits the lower one, so a distance equal to the limit still counts, and the higher one
// is listed as left out.
TEST_F(Yard, PlatesApartAreJoinedOnlyWithinTheGapAndSaySo) {
    const tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z), high = plate({100, 20, 15}, {112, 180, 110}, X);
    const tag_t low = plate({200, 20, 11}, {212, 180, 110}, X);
    JointBuilder& b = builder();
    b.GetShipComponent()->Set(tag_list{base, high, low});
    EXPECT_EQ(b.ShowJoints(), Fault::no_bodies_within_gap);
    // A failed commit leaves the builder usable: the gap is changed and the search repeated on the
    // same one.
    EXPECT_EQ(code_of([&] { b.Commit(); }), Fault::no_joint_made);
    b.SetMaximumFaceGap(1);
    b.ShowJoints();
    b.AreAllInputsUsed();
    EXPECT_EQ(b.AskList(List::no_joint), tag_list{high});
    const auto made = commit(b);
    ASSERT_EQ(told(made), Texts{"T-joint J_0 160"});
    // A joint across a gap is made all the same, and the feature carries a diagnostic about it.
    EXPECT_EQ(made[0]->AskDiagnostics().at(0).code, Fault::plates_do_not_touch);
}

TEST_F(Yard, AStandardPartGetsJointsAtItsMarkedEdgesOnly) {
    const Frame f;
    Attr::SetUserAttribute(part, "SAW_TYPE_ALIAS", "StandardPart"); // as the file of a screw
    // The alias on the part is enough to suppress the joint. It is replaced by Deck afterwards, so
    // that the next search tests the alias on the web alone.
    EXPECT_TRUE(previews(shown({f.base, f.web})).empty());
    Attr::SetUserAttribute(part, "SAW_TYPE_ALIAS", "Deck");
    // The alias can hold several names with commas between them, and one that matches is enough.
    Attr::SetUserAttribute(f.web, "SAW_TYPE_ALIAS", "Bracket,StandardPart");
    JointBuilder& none = shown({f.base, f.web});
    EXPECT_TRUE(previews(none).empty());
    EXPECT_EQ(none.AskList(List::unmarked_edges).size(), 4u);
    // The mark has no value; its presence on the edge is what counts. This edge lies at x = 100,
    // so the joint goes there, although the same web without the alias gets its joint at x = 112.
    Attr::SetNullUserAttribute(edge(f.web, -X, -Z), "WELD_EDGE");
    const tag_list found = previews(shown({f.base, f.web}));
    ASSERT_EQ(found.size(), 1u);
    EXPECT_NEAR(SWEEP_extract_end_pts(found[0])[0].x, 100, 1e-9);
}

TEST_F(Yard, JointsThatRunOnFromEachOtherCombineAndATubeGetsARing) {
    const tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z), post = plate({100, 50, 10}, {140, 110, 110}, X);
    // The mold face gives a joint of 60 along y at x = 140, and the mark one of 40 along x at y =
    // 110. They meet at a corner of the post, so with combining switched on they become one joint
    // of 100.
    mark(post, Y, "FILLET");
    EXPECT_EQ(previews(shown({base, post})).size(), 2u);
    JointBuilder& b = builder();
    b.SetCombineConnectedJoints(true);
    b.GetShipComponent()->Set(tag_list{base, post});
    b.ShowJoints();
    EXPECT_EQ(b.GetNumJointCreated(), 1);
    EXPECT_EQ(told(commit(b)), Texts{"T-joint J_0 100"});

    // The rods have a radius of 30. The one at x = 220 stands wholly on the base and gets the full
    // circle, 2 * pi * 30 = 188.4956. The other has its axis above the border at x = 300, so half
    // the circle is left: 94.2478.
    for (const auto& [x, length] : {std::pair(220., 188.4956), {300., 94.2478}}) { // the second stands half beside it
        const tag_t rod =
            BREF::create(part, BV_BODY_create_solid_cyl(Point3{x, 100, 10} * mm, Z, Y, 30 * mm, 0.1)).ask_tag();
        // The round side is the only face of a rod that is not flat, which is how it is told from
        // the two ends.
        for (const tag_t f : ES_solid_ask_faces(rod))
            if (!BVP_FACE_is_planar(PX_ask_ptag_of_ky_eid(f))) Attr::SetUserAttribute(f, "MOLD_FACE", "YES");
        EXPECT_EQ(lengths(previews(shown({base, rod}))), Numbers{length});
    }
}

TEST_F(Yard, WrongPicksAreListedAndRefused) {
    const Frame f;
    JointBuilder& b = shown({f.base, f.web, f.next});
    const auto items = b.ActiveItems();
    // The web becomes the target of its own edge, so both sides of the tee are now one body.
    pick(items[0]->Collector(target_face), {face(f.web, -X)});
    // The neighbour is the primary plate of this butt. A face of the base is wrong there in two
    // ways: the primary edge does not lie on it, and it belongs to the secondary body. That is why
    // one curve appears in two lists.
    pick(items[1]->Collector(primary_face), {face(f.base, -Z)});
    b.CheckSelection();
    EXPECT_EQ(b.AskList(List::target_on_placement_body), tag_list{items[0]->GetJointCurve()});
    EXPECT_EQ(b.AskList(List::primary_edge_not_on_face), tag_list{items[1]->GetJointCurve()});
    EXPECT_EQ(b.AskList(List::primary_on_secondary_body), tag_list{items[1]->GetJointCurve()});
    EXPECT_EQ(code_of([&] { b.Commit(); }), Fault::primary_edge_off_face);
    // With the curve of the butt gone only the tee is left, and it commits with a diagnostic. A
    // joint within one body is thus reported, while an edge off its face stops the commit.
    items[1]->DeleteCurve();
    EXPECT_EQ(commit(b).at(0)->AskDiagnostics().at(0).code, Fault::joint_within_one_body);
}

// The expected length is the stretch that both plates cover: y = 0 to 300 for the web that sticks
// out by 50 at both ends, 0 to 50 beside the short plate, and 120 to 200 for the staggered pair.
TEST_F(Yard, PlatesThatFitBadlyAreJoinedAsFarAsTheyLieSideBySide) {
    const struct {
        const char* name;
        tag_list plates;
        double length;
    } cases[] = {
        {"sticking out, above its base",
         {plate({0, 0, 0}, {300, 300, 10}, Z), plate({100, -50, 11}, {112, 350, 110}, X)},
         300},
        {"a short plate first", {plate({0, 0, 0}, {100, 50, 10}, Z), plate({101, 0, 0}, {200, 200, 10}, Z)}, 50},
        {"staggered", {plate({0, 0, 0}, {100, 200, 10}, Z), plate({100, 120, 0}, {200, 320, 10}, Z)}, 80}};
    // The table has already built the plates of all three cases in the same space, so each builder
    // is given its own pair only.
    for (const auto& c : cases) {
        JointBuilder& b = builder();
        b.SetMaximumFaceGap(2);
        b.GetShipComponent()->Set(c.plates);
        b.ShowJoints();
        EXPECT_EQ(lengths(previews(b)), Numbers{c.length}) << c.name;
    }
}

TEST_F(Yard, PlatesThatAreSkewOrOutOfLineAreJoinedAsTheyWouldBeWelded) {
    // The foot is the middle of the lower end of the block, from which it grows along up.
    const auto leaning = [](const Point3& foot, const Vector3& up, const Vector3& along, const Point3& size,
                            const Vector3& mold) {
        return adopt(BV_BODY_create_solid_block(foot * mm, up, along, size.x * mm, size.y * mm, size.z * mm), mold, 10);
    };
    const double sine = 3 / 200., cosine = std::sqrt(1 - sine * sine); // 3 mm over the width of the base
    // The first two are the x and y axes turned by a small angle about z, and up is z tilted
    // towards -y. The butt therefore touches at one end of its seam and gapes by 3 at the other,
    // and the web, with the middle of its foot at z = 11.5, rises from 10 to 13. A gap of 5 admits
    // both.
    const Vector3 aside{cosine, -sine, 0}, across{sine, cosine, 0}, up{0, -sine, cosine};
    const tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z);
    // The overhang helps to decide the type. A plate from z = -2 to 12 against the base from 0 to
    // 10 overhangs by 2 on both faces and is a groove; the block from -20 to 30 overhangs by 20
    // and gets a fillet.
    const struct {
        const char* name;
        tag_t other;
        double gap;
        Type type;
        double length;
    } cases[] = {
        {"a butt that gapes at one end",
         leaning(Point3{300, 0, 0} + aside * 100 + across * 100, Z, aside, {200, 200, 10}, Z), 5, Type::Groove, 199.98},
        {"a web that rises from its base", leaning({100, 100, 11.5}, up, X, {10, 200, 100}, X), 5, Type::Fillet, 200},
        {"a butt 1 mm out of line", plate({300, 0, 1}, {500, 200, 11}, Z), 0, Type::Groove, 200},
        {"a thicker plate on the same middle plane", plate({300, 0, -2}, {500, 200, 12}, Z), 0, Type::Groove, 200},
        {"a neighbour with its mold face below", plate({300, 0, 0}, {500, 200, 10}, -Z), 0, Type::Groove, 200},
        {"a thick block that has room for fillets", plate({300, 0, -20}, {500, 200, 30}, Z), 0, Type::Fillet, 200},
        {"a long plate lapping over the end", plate({250, 20, 10}, {900, 180, 20}, Z), 0, Type::Lap, 160},
        {"a sheet that sticks out by 0.04 where it is joined", plate({50, -0.04, 10}, {250, 60, 18}, -Y), 0, Type::Lap,
         200},
        {"a corner 1 mm apart", plate({290, 0, 11}, {300, 200, 110}, X), 2, Type::Corner, 200},
        {"an open corner 1 mm apart", plate({301, 0, -100}, {311, 200, 0}, X), 2, Type::Corner, 200},
        {"the same 1 mm above, its mold face below", plate({250, 20, 11}, {900, 180, 21}, -Z), 2, Type::Lap, 160},
        {"a web 1 mm above, a little longer than its base", plate({100, -1, 11}, {112, 201, 60}, X), 2, Type::Fillet,
         200}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        JointBuilder& b = builder();
        b.SetMaximumFaceGap(c.gap);
        b.GetShipComponent()->Set(tag_list{base, c.other});
        b.ShowJoints();
        const auto items = b.ActiveItems();
        ASSERT_EQ(items.size(), 1u);
        EXPECT_EQ(items[0]->GetWeldType(), c.type);
        // The gaping butt is as long as the stretch of the base beside it, 200 * cosine = 199.98,
        // while the rising web keeps the 200 of its own foot. The tolerance of 0.01 is small
        // enough to tell these apart.
        EXPECT_NEAR(lengths(previews(b))[0], c.length, 0.01);
        // In this table a gap is allowed exactly where the plates stand apart somewhere, so it
        // also tells whether a diagnostic is due. Plates that are out of line or thicker still
        // meet at x = 300 and get none.
        const auto told = commit(b).at(0)->AskDiagnostics();
        EXPECT_EQ(told.size(), c.gap > 0 ? 1u : 0u); // the plates do not touch
    }
}

TEST_F(Yard, LeaningPlatesAreJoinedAtTheirMoldFaceAndMitredAndOpenCornersAreCorners) {
    const tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z);
    const double root = std::sqrt(0.5);
    // A failing ASSERT_EQ leaves only this lambda, which must return nothing for that, and the
    // next pair is still tried.
    const auto found = [&](const tag_list& plates, Type type, const Point3& middle) {
        JointBuilder& b = shown(plates);
        const auto items = b.ActiveItems();
        ASSERT_EQ(items.size(), 1u);
        EXPECT_EQ(items[0]->GetWeldType(), type);
        EXPECT_EQ(lengths(previews(b)), Numbers{200});
        EXPECT_LT(distance(DFM_ask_start_mid_end_pts(previews(b)[0])[1], middle), 1e-6);
        b.Destroy();
    };
    for (const double side : {1, -1}) { // a plate of 12 at 45 degrees is 12 / sin 45 wide at its foot
        SCOPED_TRACE(side);
        const Vector3 up{root, 0, root}, under{root, 0, -root};
        const BV_ENTITY_t web =
            BV_BODY_create_solid_block((Point3{150, 100, 10} - up * 50) * mm, up, under, 12 * mm, 200 * mm, 200 * mm);
        // The web starts 50 below its foot, measured along its slope. This block reaches from z =
        // -90 up to 10 and cuts it off level with the top of the base.
        const BV_ENTITY_t below = BV_BODY_create_solid_block(Point3{150, 100, -90} * mm, Z, X, 0.4, 0.4, 0.1);
        BV_BODY_boolean_2(web, BV_list{below}, {.function = BV_subtract});
        // With side 1 the mold face is the one that looks down, with -1 the one that looks up.
        // They meet the base at 6 / root = 8.49 to the right and to the left of x = 150.
        found({base, adopt(web, under * side, 12)}, Type::Fillet, {150 + side * 6 / root, 100, 10});
    }
    for (const Vector3& mold : {X, -X}) // below the border of the base, beside it: they share one line
        found({base, plate({300, 0, -100}, {310, 200, 0}, mold)}, Type::Corner, {300, 100, 0});
}

// Four plates make six pairs, of which four are joined. The other two, a stiffener and the base
// plate beyond the seam, touch only in a line at y = 200. The stiffeners themselves butt over
// their height, from z = 10 to 100.
TEST_F(Yard, AStiffenerThatEndsAtASeamIsNotWeldedToThePlateBeyond) {
    const tag_list plates{plate({0, 0, 0}, {300, 200, 10}, Z), plate({0, 200, 0}, {300, 400, 10}, Z),
                          plate({100, 0, 10}, {110, 200, 100}, X), plate({100, 200, 10}, {110, 400, 100}, X)};
    EXPECT_EQ(told(commit(shown(plates))),
              (Texts{"T-joint J_0 200", "T-joint J_1 200", "Butt J_2 300", "Butt J_3 90"}));
}

// The corners are cut off at 45 degrees for the roundings of the profile, and touch it in lines as long as it is thick.
TEST_F(Yard, AStiffenerInAProfileGetsOneJointOnEachOfItsWalls) {
    const auto solid = [](const Point3& lo, const Point3& hi) {
        const Vector3 size = (hi - lo) * mm;
        return BV_BODY_create_solid_block(Point3{(lo.x + hi.x) / 2, (lo.y + hi.y) / 2, lo.z} * mm, Z, X, size.x, size.y,
                                          size.z);
    };
    const BV_ENTITY_t profile = solid({0, 0, 0}, {100, 200, 300});
    // The tool stands out by 1 at the open side and at both ends, so it cuts right through without
    // faces that coincide.
    BV_BODY_boolean_2(profile, BV_list{solid({9, 15, -1}, {101, 185, 301})}, {.function = BV_subtract});
    BV_list roots = BV_BODY_ask_edges(profile);
    // What remains are edges with their middle at x = 9 and at half the height, the two inner
    // corners of the profile. The count is checked before they are blended.
    std::erase_if(roots, [](BV_ENTITY_t e) {
        const Point3 p = BVP_EDGE_get_mid_point(e);
        return std::abs(p.x - 9 * mm) > 1e-6 || std::abs(p.z - 150 * mm) > 1e-6;
    });
    ASSERT_EQ(roots.size(), 2u);
    BV_BODY_fix_blends(roots, 18 * mm);
    const BV_ENTITY_t stiffener = solid({9, 15, 100}, {79.7, 185, 110});
    // The square tool is centred on the corner and turned by 45 degrees. Its side of 20 * sqrt(2)
    // puts its face 14.14 from the corner along the diagonal, which takes 20 off along either
    // wall, just beyond the blend of 18.
    for (const double y : {15., 185.})
        BV_BODY_boolean_2(stiffener,
                          BV_list{BV_BODY_create_solid_block(Point3{9, y, 90} * mm, Z, {1, 1, 0}, 0.02 * std::sqrt(2),
                                                             0.02 * std::sqrt(2), 0.03)},
                          {.function = BV_subtract});
    const tag_list bodies{BREF::create(part, profile).ask_tag(), BREF::create(part, stiffener).ask_tag()};
    CM_create_brep_frecs(part);
    Numbers found = lengths(previews(shown(bodies)));
    std::ranges::sort(found);
    EXPECT_EQ(found, (Numbers{50.7, 50.7, 130}));
}

// Each wall of a notch rests on the other plate, which has its own notch above or below that place.
TEST_F(Yard, NotchedPlatesThatCrossGetAJointOnEachWallOfTheirNotches) {
    // Both pairs add up to the height of the plates, 120, and have the smaller number first, as
    // the sorted result needs.
    for (const auto& [deep, rest] : {std::pair(31.7, 88.3), {46.1, 73.9}}) {
        const auto block = [](const Point3& middle, double x, double y, double z) {
            return BV_BODY_create_solid_block(middle * mm, Z, X, x * mm, y * mm, z * mm);
        };
        const BV_ENTITY_t lower = block({0, 0, 0}, 310, 8.3, 120), upper = block({0, 0, 0}, 11.1, 270, 120);
        // The lower plate is open from rest upwards, the upper one from its bottom up to rest, and
        // either notch is as wide as the other plate is thick. Above rest two walls of the lower
        // plate bear on the upper over deep; below it two walls of the upper plate bear on the
        // lower over rest.
        BV_BODY_boolean_2(lower, BV_list{block({0, 0, rest}, 11.1, 50, 90)}, {.function = BV_subtract});
        BV_BODY_boolean_2(upper, BV_list{block({0, 0, -90}, 50, 8.3, 90 + rest)}, {.function = BV_subtract});
        const tag_list bodies{BREF::create(part, lower).ask_tag(), BREF::create(part, upper).ask_tag()};
        CM_create_brep_frecs(part);
        Numbers found = lengths(previews(shown(bodies)));
        std::ranges::sort(found);
        EXPECT_EQ(found, (Numbers{deep, deep, rest, rest}));
    }
}

TEST_F(Yard, APipeWhoseEndConsistsOfTwoFacesGetsOneRing) {
    const tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z);
    const BV_ENTITY_t pipe = BV_BODY_create_solid_cyl(Point3{100, 100, 10} * mm, Z, Y, 30 * mm, 0.1);
    const BV_interval whole{0, 1};
    // The line crosses the whole end of the pipe and divides it into two half discs. With the
    // other end and the round side that makes four faces, yet the joint must stay one closed
    // curve.
    BV_BODY_imprint_cus_normal(
        pipe, BV_list{BVP_BCURVE_create_line_segment(Point3{50, 100, 10} * mm, Point3{150, 100, 10} * mm)}, {&whole, 1},
        {});
    const tag_t body = BREF::create(part, pipe).ask_tag();
    ASSERT_EQ(ES_solid_ask_faces(body).size(), 4u);
    for (const tag_t f : ES_solid_ask_faces(body))
        if (!BVP_FACE_is_planar(PX_ask_ptag_of_ky_eid(f))) Attr::SetUserAttribute(f, "MOLD_FACE", "YES");
    EXPECT_EQ(lengths(previews(shown({base, body}))), Numbers{188.4956});
}

// The pipe has a radius of 200 and its axis at z = -200. The rib covers y = -60 to 100, so its
// foot is an arc with the sines 60 / 200 and 100 / 200 on either side of the seam at y = 0. The
// joint has to run on over that seam.
TEST_F(Yard, ARibAcrossAPipeGetsOneJointWhereverItsFootIsDivided) {
    const auto rod = [] { return BV_BODY_create_solid_cyl(Point3{0, 0, -200} * mm, X, Z, 200 * mm, 0.3); };
    const tag_t pipe = BREF::create(part, rod()).ask_tag();
    for (const char* mold_face : {"NO", "YES"}) {
        const BV_ENTITY_t rib = BV_BODY_create_solid_block(Point3{150, 20, -60} * mm, Z, X, 0.01, 0.16, 0.14);
        BV_BODY_boolean_2(rib, {rod()}, {BV_subtract}); // the seam of the pipe divides its foot
        const tag_t body = BREF::create(part, rib).ask_tag();
        // Four sides, the top and two parts of the foot make seven. Without this check the test
        // could pass with a foot that is not divided.
        ASSERT_EQ(ES_solid_ask_faces(body).size(), 7u);
        for (const tag_t f : ES_solid_ask_faces(body))
            if (BVP_FACE_GetMidFaceNormal(PX_ask_ptag_of_ky_eid(f)).normal.x > 0.9)
                Attr::SetUserAttribute(f, "MOLD_FACE", mold_face);
        EXPECT_EQ(lengths(previews(shown({pipe, body}))), Numbers{165.6583}); // 200 * (asin 0.5 + asin 0.3)
    }
}
