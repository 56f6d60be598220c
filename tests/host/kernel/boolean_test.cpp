// Bodies that cut each other, sheets with sides, and what becomes of numbers, labels and arguments.
#include "host/kernel/occ.h"
#include "tests/shapes/shapes.h"
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <gtest/gtest.h>
#include <numbers>
#include <set>

using namespace shapes;
using std::numbers::pi;

// side_of_b is the side of b on which a's faces are kept, and side_of_a the reverse; front is
// where the normal points. The tolerance is in metres, so 1e-7 is 0.0001 mm.
static BV_boolean_r unite(BV_ENTITY_t a, BV_side side_of_b, BV_ENTITY_t b, BV_side side_of_a, double tolerance = 1e-7) {
    return BV_FACE_boolean_2(BV_BODY_ask_faces(a), BV_BODY_ask_faces(b), {BV_unite, side_of_b, side_of_a, tolerance});
}
// With no side for b, it cuts a and leaves none of its own faces in the result.
static BV_boolean_r trim(BV_ENTITY_t a, BV_side side_of_b, BV_ENTITY_t b, double tolerance = 1e-7) {
    return BV_FACE_boolean_2(BV_BODY_ask_faces(a), BV_BODY_ask_faces(b),
                             {BV_subtract, side_of_b, BV_side::none, tolerance});
}
static BV_ENTITY_t plane_across(double x, const Vector3& normal) {
    // at takes millimetres and sizes are in metres: this is a square of 100 mm with its middle at
    // (x, 0, 0).
    return BV_BODY_create_sheet_rectangle(at(x, 0, 0), normal, Y, 0.1, 0.1);
}

// Called anew for each reading and writing, so it relies on getting the same definition for the
// same name.
static int label() { return BV_ATTDEF_create({"label", BV_CLASS::face, BV_FIELD::ints}); }
static void set_labels(BV_ENTITY_t body, int first) {
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body)) BV_ATTRIB_set_ints(f, label(), std::array{first++});
}
static std::multiset<int> labels(BV_ENTITY_t body) {
    std::multiset<int> all;
    // A label counts once for each face that has it, so a face divided in two shows up twice.
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body))
        for (const int l : BV_ATTRIB_ask_ints(f, label())) all.insert(l);
    return all;
}

TEST(Boolean, PiecesKeepNumbersAndLabelsAndComeBackWithUndo) {
    // The block is 20 mm wide, reaches 2 mm into the plate from above, and sticks out at both
    // ends. So it leaves two walls and a bottom, and takes away 20 · 200 · 2 = 8000 mm³.
    const BV_ENTITY_t p = plate(), groove = BV_BODY_create_solid_block(at(150, 0, -2), Z, X, 0.02, 0.4, 0.01);
    set_labels(p, 1);
    set_labels(groove, 100);
    const BV_list before = BV_BODY_ask_faces(p);
    const int top = BV_ATTRIB_ask_ints(face_towards(p, Z), label())[0];
    const BV_MARK_t mark = BV_MARK_create();

    const BV_boolean_r r = BV_BODY_boolean_2(p, groove, {BV_subtract});
    ASSERT_EQ(r.bodies, BV_list{p});
    EXPECT_FALSE(BV_ENTITY_is(groove));
    for (const BV_ENTITY_t f : before) EXPECT_TRUE(BV_ENTITY_is(f));
    const std::multiset<int> now = labels(p);
    EXPECT_EQ(now.count(top), 2u);                                // both halves of the top
    EXPECT_EQ(std::distance(now.lower_bound(100), now.end()), 3); // the groove's walls and bottom
    EXPECT_NEAR(volume(p), 300 * 200 * 10 - 20 * 200 * 2, 1e-3);

    BV_MARK_goto(mark);
    // Going back to the mark restores the list of faces with the same numbers in the same order,
    // and the tool that was used up.
    EXPECT_EQ(BV_BODY_ask_faces(p), before);
    EXPECT_TRUE(BV_ENTITY_is(groove));
}

TEST(Boolean, FilletOnATJointIsExact) {
    const BV_ENTITY_t joint = plate_top(), side = web_side();
    ASSERT_EQ(unite(joint, BV_side::front, side, BV_side::front).status, BV_boolean_done);
    EXPECT_FALSE(BV_ENTITY_is(side));
    EXPECT_NEAR(area(joint), 300 * 96 + 200 * 150,
                1e-3); // the root is 100 shorter than the plate, and divides it all the same

    // The slanted side of a fillet with legs of 6 mm, from the plate at y = 10 to the web at y =
    // 4, swept over the web's 200 mm. A copy does the cutting, so that the weld itself can be sewn
    // in afterwards.
    const BV_ENTITY_t weld = swept(wire({at(50, 10, 0), at(50, 4, 6)}), {200, 0, 0});
    const BV_ENTITY_t cutter = BV_ENTITY_copy(weld);
    // Which way the swept sheet faces isn't taken for granted. If its normal points up, away from
    // the root, the strips to keep lie behind it, otherwise in front.
    const bool up = BVP_FACE_GetMidFaceNormal(BV_BODY_ask_faces(weld)[0]).normal.z > 0;
    ASSERT_EQ(trim(joint, up ? BV_side::behind : BV_side::front, cutter).status, BV_boolean_done);
    EXPECT_TRUE(BV_BODY_sew_bodies({joint, weld}, 1e-6).unsewn.empty());
    // The two end planes face each other, so the front of both is the stretch from x = 50 to 250,
    // and they close the prism to a solid of 6 · 6 / 2 · 200 = 3600 mm³.
    ASSERT_EQ(unite(joint, BV_side::front, plane_across(50, X), BV_side::front).status, BV_boolean_done);
    ASSERT_EQ(unite(joint, BV_side::front, plane_across(250, -X), BV_side::front).status, BV_boolean_done);
    ASSERT_EQ(BV_BODY_ask_type(joint), BV_BODY_TYPE::solid);
    EXPECT_TRUE(sound(joint));
    EXPECT_NEAR(volume(joint), 3600, 1e-4);
}

TEST(Boolean, FilletRoundATubeIsExact) {
    const BV_ENTITY_t joint = plate_top(), wall = tube_wall();
    const BV_ENTITY_t wall_face = BV_BODY_ask_faces(wall)[0];
    ASSERT_EQ(unite(joint, BV_side::front, wall, BV_side::front).status, BV_boolean_done);
    ASSERT_TRUE(BV_ENTITY_is(wall_face)); // it lives on in the joint
    EXPECT_EQ(BV_FACE_ask_loops(wall_face).size(), 2u);
    EXPECT_EQ(BV_FACE_ask_edges(wall_face).size(), 2u);

    // At minus 45° the radius shrinks from 31 mm at the plate to 25 mm, the tube's own, at a
    // height of 6 mm.
    const BV_ENTITY_t cone = BV_BODY_create_solid_cone(at(150, 0, 0), Z, X, 0.031, 0.006, -pi / 4);
    BV_ENTITY_t weld{};
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(cone))
        if (BV_FACE_ask_loops(f).size() == 2) weld = BV_FACE_make_sheet_body(f);
    ASSERT_EQ(trim(joint, BV_side::behind, BV_ENTITY_copy(weld)).status, BV_boolean_done);
    BV_BODY_sew_bodies({joint, weld}, 1e-6);
    ASSERT_EQ(BV_BODY_ask_type(joint), BV_BODY_TYPE::solid);
    EXPECT_TRUE(sound(joint));
    // A triangle of 18 mm² whose centre of area runs round at a radius of 25 + 6 / 3 = 27 mm.
    EXPECT_NEAR(volume(joint), 2 * pi * 27 * 18, 1e-3);
}

TEST(Boolean, WithoutAResultNothingChanges) {
    struct Case {
        const char* name;
        BV_ENTITY_t target, tool;
        int status;
    };
    // The bracket spans x = 100 to 200 of a tube 300 mm long, so its cut ends within the wall and
    // leaves no two sides to choose from. The web starts above the plate and doesn't meet it. Each
    // has a status of its own.
    for (const Case& c : {Case{"a bracket on a whole tube", tube_wall(50, 300, at(0, 0, 0), X),
                               sheet_towards(BV_BODY_create_solid_block(at(150, 0, 40), Z, X, 0.1, 0.008, 0.1), Y),
                               BV_boolean_undivided},
                          Case{"a web above the plate", plate_top(), web_side(50, 200, 1), BV_boolean_apart}}) {
        SCOPED_TRACE(c.name);
        const BV_list target = BV_BODY_ask_faces(c.target), tool = BV_BODY_ask_faces(c.tool);
        // Compared exactly afterwards: a failed union may not even shift the target's geometry
        // within the tolerance.
        const std::vector<double> sizes = measured(c.target);
        const BV_boolean_r r = unite(c.target, BV_side::front, c.tool, BV_side::front);
        EXPECT_EQ(r.status, c.status);
        EXPECT_TRUE(r.bodies.empty());
        EXPECT_EQ(BV_BODY_ask_faces(c.target), target);
        EXPECT_EQ(BV_BODY_ask_faces(c.tool), tool);
        EXPECT_EQ(measured(c.target), sizes);
    }
}

TEST(Boolean, ACutGoesOnOverTheInnerEdgesOfASheet) {
    // The plate's top is made of pieces: divided across, along the root itself, or just where the web ends.
    const std::vector<std::vector<std::array<double, 4>>> tops{
        {{0, 20, -100, 100}, {20, 300, -100, 100}},
        {{0, 300, -100, 4}, {0, 300, 4, 100}},
        {{0, 50, -100, 100}, {50, 300, -100, 100}},
        {{0, 20, -100, 30}, {20, 300, -100, 30}, {0, 20, 30, 100}, {20, 300, 30, 100}},
    };
    for (const auto& top : tops) {
        BV_list pieces;
        for (const auto& [x0, x1, y0, y1] : top)
            pieces.push_back(BV_BODY_create_sheet_rectangle(at((x0 + x1) / 2, (y0 + y1) / 2, 0), Z, X, (x1 - x0) * mm,
                                                            (y1 - y0) * mm));
        const BV_ENTITY_t joint = BV_BODY_sew_bodies(pieces, 1e-6).body;
        // The web covers x = 50 to 250, but its cut has to go on to both borders of the plate and
        // through every inner edge it meets. The area is then that of an undivided plate: 300 · 96
        // + 200 · 150 = 58800.
        ASSERT_EQ(unite(joint, BV_side::front, web_side(), BV_side::front).status, BV_boolean_done)
            << top.size() << " pieces";
        EXPECT_NEAR(area(joint), 300 * 96 + 200 * 150, 1e-3);
    }
}

TEST(Boolean, AWebMayEndNearThePlatesBorder) {
    // The web starts at x = 100 and ends this many millimetres past the plate's border at x = 300,
    // or short of it. The smallest step, 0.001, is still ten times the tolerance.
    for (const double beyond : {-0.1, -0.01, -0.001, 0., 0.001, 0.01, 0.1}) {
        const BV_ENTITY_t joint = plate_top();
        ASSERT_EQ(unite(joint, BV_side::front, web_side(100, 200 + beyond), BV_side::front).status, BV_boolean_done)
            << beyond;
        EXPECT_TRUE(sound(joint)) << beyond;
        EXPECT_NEAR(area(joint), 300 * 96 + (200 + beyond) * 150, 1e-3);
    }
}

TEST(Boolean, FreeFormPanelsAreUnitedTrimmedAndCutOn) {
    for (const auto make_panel : {dome, saddle})
        for (const double length : {400., 120.})  // the web crosses the panel, or ends inside it
            for (const double turn : {0., 0.5}) { // along the panel, or askew
                SCOPED_TRACE(testing::Message() << "web of " << length << " mm, turned by " << turn);
                const Vector3 along{std::cos(turn), std::sin(turn), 0}, normal{-std::sin(turn), std::cos(turn), 0};
                // Made afresh for each operation, as a boolean uses up its tool.
                const auto plane_web = [&] {
                    return BV_BODY_create_sheet_rectangle(at(150, 10, 20), normal, along, length * mm, 0.16);
                };
                const BV_ENTITY_t whole = make_panel(), front = BV_ENTITY_copy(whole), behind = BV_ENTITY_copy(whole);
                ASSERT_EQ(trim(front, BV_side::front, plane_web()).status, BV_boolean_done);
                ASSERT_EQ(trim(behind, BV_side::behind, plane_web()).status, BV_boolean_done);
                EXPECT_TRUE(sound(front));
                // Keeps the sum below from passing when one side got next to nothing.
                EXPECT_GT(area(front), 10000);
                EXPECT_NEAR(area(front) + area(behind), area(whole), 1e-2);

                // What stands on the panel, instead of going through it, gives the same joint.
                const BV_ENTITY_t standing = plane_web();
                // Here the order is turned round: the panel first trims the web to what stands in
                // front of it, and that piece is then united with the whole panel.
                ASSERT_EQ(trim(standing, BV_side::front, BV_ENTITY_copy(whole)).status, BV_boolean_done);
                const double web_area = area(standing);
                ASSERT_EQ(unite(whole, BV_side::front, standing, BV_side::front).status, BV_boolean_done);
                EXPECT_TRUE(sound(whole));
                EXPECT_NEAR(area(whole), area(front) + web_area, 1e-2);
            }
}

TEST(Boolean, AnOpenSheetCutsASolid) {
    const BV_ENTITY_t p = plate(100, 50, 12);
    const Vector3 normal{std::sin(pi / 6), 0, std::cos(pi / 6)}; // 30° off the top: a bevel along the end face
    const auto bevel = [&] { return BV_BODY_create_sheet_rectangle(at(100, 0, -6), normal, Y, 0.2, 0.2); };
    const BV_ENTITY_t rest = BV_ENTITY_copy(p);
    // The cut runs through (100, -6), the middle of the end face, and meets the top 6 / tan 30° =
    // 10.39 mm further in. What lies in front is a wedge of 6 · 10.39 / 2 · 50 = 1559 mm³, and the
    // other copy keeps the rest.
    EXPECT_EQ(BV_BODY_boolean_2(p, bevel(), {BV_subtract, 1e-7, BV_side::behind}).status, BV_boolean_done);
    EXPECT_EQ(BV_BODY_boolean_2(rest, bevel(), {BV_subtract, 1e-7, BV_side::front}).status, BV_boolean_done);
    const double leg = 6 / std::tan(pi / 6); // of the wedge above the cut
    EXPECT_NEAR(volume(rest), 6 * leg / 2 * 50, 1e-3);
    EXPECT_NEAR(volume(p) + volume(rest), 100 * 50 * 12, 1e-3);
}

TEST(Boolean, APlaneMayLieOnAnEndThatIsThere) {
    for (const bool open : {false, true}) { // a closed box stays as it is, an open one is closed
        const BV_ENTITY_t box = plate(100, 50, 20);
        // Emptying the region inside leaves a shell of faces round nothing. The union has to fill
        // it again, either with the end face that is there, without doubling it, or with the plane
        // in place of the deleted one.
        BV_REGION_make_void(BV_BODY_ask_regions(box)[1]);
        if (open) BV_FACE_delete_2(face_towards(box, X));
        ASSERT_EQ(unite(box, BV_side::behind, plane_across(100, X), BV_side::behind).status, BV_boolean_done);
        ASSERT_EQ(BV_BODY_ask_type(box), BV_BODY_TYPE::solid);
        EXPECT_NEAR(volume(box), 100 * 50 * 20, 1e-3);
    }
}

TEST(Boolean, ACutGoesOnRoundATube) { // the plane reaches only half of it
    for (const double begin : {-20., 0., 20.}) {
        const BV_ENTITY_t tube = tube_wall(25, 80, at(0, 0, 0));
        // The sheet covers y from begin to begin + 100 at z = 30, so at 20 it meets just a small
        // part of the circle of radius 25. The cut still goes all the way round, and the 50 mm
        // above it stay.
        const BV_ENTITY_t half = BV_BODY_create_sheet_rectangle(at(0, begin + 50, 30), Z, X, 0.1, 0.1);
        ASSERT_EQ(trim(tube, BV_side::front, half).status, BV_boolean_done);
        EXPECT_NEAR(area(tube), 2 * pi * 25 * 50, 1e-3);
    }
}

TEST(Boolean, LumpsStayTogetherOrBecomeBodies) {
    for (const bool separate : {false, true}) {
        const BV_ENTITY_t p = plate(), slot = BV_BODY_create_solid_block(at(150, 0, -20), Z, X, 0.02, 0.4, 0.1);
        // The slot goes right through and leaves two lumps of 140 mm each. When they are
        // separated, the first body keeps the plate's number; otherwise both lumps belong to it.
        const BV_boolean_r r = BV_BODY_boolean_2(p, slot, {BV_subtract, 1e-7, {}, separate});
        EXPECT_EQ(r.bodies.size(), separate ? 2u : 1u);
        EXPECT_EQ(r.bodies[0], p);
        double all = 0;
        for (const BV_ENTITY_t b : r.bodies) all += volume(b);
        EXPECT_NEAR(all, 280 * 200 * 10, 1e-3);
    }
}

TEST(Sewing, BridgesGapsUpToTheTolerance) {
    for (const double gap : {0.02, 0.03}) {
        const BV_ENTITY_t a = BV_BODY_create_sheet_rectangle(at(50, 25, 0), Z, X, 0.1, 0.05);
        const BV_ENTITY_t b = BV_BODY_create_sheet_rectangle(at(50, -20 - gap, 0), Z, X, 0.06, 0.04); // shorter
        const BV_ENTITY_t face_b = BV_BODY_ask_faces(b)[0];
        // The tolerance is 0.0254 mm, between the two gaps. At 0.02 the short side of b is joined
        // to part of a's longer one; at 0.03 b is handed back unsewn and keeps its face.
        const BV_sew_r r = BV_BODY_sew_bodies({a, b}, 2.54e-5);
        EXPECT_EQ(r.body, a);
        EXPECT_EQ(r.unsewn, gap > 0.0254 ? BV_list{b} : BV_list{});
        EXPECT_EQ(BV_FACE_ask_body(face_b), gap > 0.0254 ? b : a);
    }
}

TEST(Sewing, AClosedSheetBecomesASolidWhenAsked) {
    for (const int option : {BV_sew_to_solid, BV_sew_to_sheet}) {
        const BV_ENTITY_t block = plate(100, 50, 20);
        BV_list sides;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(block)) sides.push_back(BV_FACE_make_sheet_body(f));
        // Six sheets with four sides each have 24 edges, which join in pairs to 12. Both options
        // close the box; what differs is whether its inside counts as solid.
        const BV_ENTITY_t box = BV_BODY_sew_bodies(sides, 1e-6, option).body;
        EXPECT_EQ(BV_BODY_ask_type(box), option == BV_sew_to_solid ? BV_BODY_TYPE::solid : BV_BODY_TYPE::sheet);
        EXPECT_TRUE(BV_BODY_find_laminar_edges(box).empty());
        EXPECT_EQ(BV_BODY_ask_edges(box).size(), 12u);
    }
}

// One edge of a cube is broken by a hair, which is less than the sheets may lie apart. The sheets are those of the
// broken cube but for its ends, and those of the whole one but for an end.
TEST(Sewing, SidesThatShrinkToPointsLeaveNothingOnFlatFaces) {
    const BV_ENTITY_t whole = box({0, 0, 0}, {10, 10, 10}), broken = BV_ENTITY_copy(whole);
    // The cut takes 0.02 mm off both faces at the edge and leaves a strip 0.028 mm wide, below the
    // 0.05 mm used for sewing.
    const BV_ENTITY_t beyond = BV_BODY_create_solid_block(at(9.99, 5, 9.99), X + Z, Y, 0.02, 0.02, 0.01);
    BV_BODY_boolean_2(broken, beyond, {.function = BV_subtract});
    const BV_list ends{face_towards(whole, Y), face_towards(whole, -Y)}, other_end{face_towards(broken, Y)};
    // The broken cube gives four sides and the narrow strip, with two ends of the whole one: seven
    // sheets for six faces, so the strip has to vanish. The whole cube gives four sides and an
    // end, with an end of the broken one, whose short fifth side has to shrink to a point.
    for (const auto& [body, in_place] : {std::pair(broken, ends), {whole, other_end}}) {
        SCOPED_TRACE(in_place.size());
        BV_list sheets;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(body))
            if (const Vector3 n = BVP_FACE_GetMidFaceNormal(f).normal;
                std::abs(n.y) < 0.5 || (body == whole && n.y < 0))
                sheets.push_back(BV_FACE_make_sheet_body(f));
        for (const BV_ENTITY_t f : in_place) sheets.push_back(BV_FACE_make_sheet_body(f));
        const BV_sew_r sewn = BV_BODY_sew_bodies(sheets, 5e-5);
        EXPECT_TRUE(sewn.unsewn.empty());
        ASSERT_EQ(BV_BODY_ask_type(sewn.body), BV_BODY_TYPE::solid);
        EXPECT_TRUE(sound(sewn.body));
        EXPECT_EQ(BV_BODY_ask_faces(sewn.body).size(), 6u);
        // Looks at the kernel's own shape, since an edge shrunk to a point could remain there
        // without changing the number of faces.
        for (TopExp_Explorer e(occ_shape(sewn.body), TopAbs_EDGE); e.More(); e.Next())
            EXPECT_FALSE(BRep_Tool::Degenerated(TopoDS::Edge(e.Current())));
        EXPECT_NEAR(volume(sewn.body), 1000, 0.5); // the cone over a slit: 0.03 * 10 * 5 / 3
    }
}

TEST(Boolean, SolidsThatTouchAlongALineKeepTheirVolumes) {
    const BV_ENTITY_t block = BV_BODY_create_solid_block({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.04, 0.05, 0.03);
    // The block ends at x = 20 and the rod, with its axis at 25 and a radius of 5, touches it
    // there along a line. Nothing overlaps, so the volumes simply add up: 60000 + π · 25 · 25 mm³.
    const BV_ENTITY_t rod = BV_BODY_create_solid_cyl({0.025, 0, 0.01}, {0, 0, 1}, {1, 0, 0}, 0.005, 0.025);
    BV_BODY_boolean_2(block, rod, {.function = BV_unite});
    EXPECT_NEAR(BV_TOPOL_eval_mass_props(block).amount * 1e9, 60000 + 625 * std::numbers::pi, 0.1);
}

TEST(Boolean, RimsThatComeThroughAWallByAHairCutIt) {
    constexpr double r = 7.3, deep = 0.03, tall = 19, wide = 31, apart = wide + r - deep;
    const auto segment = [](double radius, double to_chord) { // what a chord cuts off a circle
        return radius * radius * std::acos(to_chord / radius) -
               to_chord * std::sqrt(radius * radius - to_chord * to_chord);
    };
    // Distance from the axis of the round wall to the chord through the two points where the
    // circles cross, about 30.994 mm. The shared area is the segment of each circle beyond that
    // chord.
    const double to_chord = (apart * apart + wide * wide - r * r) / (2 * apart);
    const struct {
        const char* wall;
        BV_ENTITY_t body;
        double within;
    } cases[] = {
        {"flat", BV_BODY_create_solid_block(at(-50, 0, -20), X, Y, 0.08, 0.08, 0.05), segment(r, r - deep)},
        {"round", BV_BODY_create_solid_cyl(at(-wide, 0, -20), Z, X, wide / 1000, 0.06),
         segment(wide, to_chord) + segment(r, apart - to_chord)},
    };
    for (const auto& [wall, body, within] : cases) {
        SCOPED_TRACE(wall);
        // Both walls end at x = 0 and the rod begins at -0.03, with its two rims within the height
        // of the wall. In the flat one they share a sliver about 1.3 mm wide, some 0.5 mm³ in all,
        // which is why the volume is held to 1e-4.
        const BV_ENTITY_t rod = BV_BODY_create_solid_cyl(at(r - deep, 0, -5), Z, X, r / 1000, tall / 1000);
        ASSERT_EQ(BV_BODY_boolean_2(body, rod, {BV_intersect}).status, BV_boolean_done);
        EXPECT_NEAR(volume(body), within * tall, 1e-4);
    }
}
