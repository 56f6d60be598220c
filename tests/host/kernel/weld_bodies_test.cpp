// Weld bodies made by hand from sheets: plates united, a weld sheet cut to them, sewn, and limited by planes.
#include "tests/shapes/shapes.h"
#include <gtest/gtest.h>
#include <numbers>

using namespace shapes;
using std::numbers::pi;

// The result stays in a: callers go on with a and do not use b again, so whatever is needed of b
// must be measured or cut beforehand. The side holds for both sheets alike. With front, each keeps
// what lies where the other's normal points; with behind, what lies at the other's back. A failed
// ASSERT leaves only this helper, and the test goes on.
static void unite_sheets(BV_ENTITY_t a, BV_ENTITY_t b, BV_side side = BV_side::front) {
    const BV_boolean_r r = BV_FACE_boolean_2(BV_BODY_ask_faces(a), BV_BODY_ask_faces(b), {BV_unite, side, side});
    ASSERT_EQ(r.status, BV_boolean_done);
}
// The copy goes into the boolean, so b itself can still be sewn or united afterwards. What stays
// of a lies on the given side of b.
static void trim_by_copy(BV_ENTITY_t a, BV_side side, BV_ENTITY_t b) { // works with a copy of b
    const BV_ENTITY_t cutter = BV_ENTITY_copy(b);
    const BV_boolean_r r = BV_FACE_boolean_2(BV_BODY_ask_faces(a), BV_BODY_ask_faces(cutter), {BV_subtract, side});
    // Sheets that do not meet are accepted too, as a cut that has nothing to do is no failure
    // here.
    ASSERT_TRUE(r.status == BV_boolean_done || r.status == BV_boolean_apart) << r.status;
    if (r.bodies.empty()) BV_ENTITY_delete(cutter);
}
// Only the first face is asked, so the sheet should face one way throughout. A normal at right
// angles to the direction counts as right. The same body comes back, which lets calls be nested.
static BV_ENTITY_t turned(BV_ENTITY_t sheet, const Vector3& towards) {
    if (dot(BVP_FACE_GetMidFaceNormal(BV_BODY_ask_faces(sheet)[0]).normal, towards) < 0)
        BV_BODY_reverse_orientation(sheet);
    return sheet;
}
// Points made by at() are in millimetres, but sizes are in metres: the default is a square of 500
// mm. The reference direction must not be parallel to the normal, so X takes the place of Z for
// planes that lie nearly flat.
static BV_ENTITY_t plane(const Point3& p, const Vector3& normal, double size = 0.5) {
    return BV_BODY_create_sheet_rectangle(p, normal, std::abs(normal.z) > 0.9 ? X : Z, size, size);
}

// The weld's plates face it, and so does the weld sheet when it is turned towards the root.
static BV_ENTITY_t closed_by(BV_ENTITY_t joint, BV_ENTITY_t weld_sheet) {
    // The joint is cut back to the weld's toes first. That gives it the edges along which the weld
    // sheet, still whole because only its copy was used, is then sewn on.
    trim_by_copy(joint, BV_side::front, weld_sheet);
    EXPECT_TRUE(BV_BODY_sew_bodies({joint, weld_sheet}, 1e-6).unsewn.empty());
    return joint;
}

// The type is asserted before the volume is compared, since an open sheet would make the number
// meaningless. The error is relative: 1e-6 of 2500 mm³ allows 0.0025 mm³.
static void expect_solid(BV_ENTITY_t body, double exact, double error = 1e-6) {
    ASSERT_EQ(BV_BODY_ask_type(body), BV_BODY_TYPE::solid);
    EXPECT_TRUE(sound(body));
    EXPECT_NEAR(volume(body), exact, error * exact);
}

TEST(WeldBody, CornerJoint) { // two plates at 120°, 100 long, legs 6 and 4
    // The second plate rises along (0, -0.5, 0.866), so its toe, 4 from the root, lies at y = -2,
    // z = 3.464.
    const Vector3 up{0, std::cos(2 * pi / 3), std::sin(2 * pi / 3)};
    const BV_ENTITY_t joint = plane(at(0, 0, 0), Z, 0.2);
    // The cross product gives the normal (0, 0.866, 0.5), which points into the 120° between the
    // plates, where the weld lies.
    unite_sheets(joint, BV_BODY_create_sheet_rectangle(at(0, 0, 0), cross(up, X), X, 0.2, 0.2));
    const BV_ENTITY_t weld =
        turned(swept(wire({at(-50, 6, 0), at(-50, 4 * up.y, 4 * up.z)}), {100, 0, 0}), {0, -1, -1});
    closed_by(joint, weld);
    // The end planes face each other, so the part between them stays and the sheet closes to a
    // solid.
    unite_sheets(joint, plane(at(-50, 0, 0), X));
    unite_sheets(joint, plane(at(50, 0, 0), -X));
    // Half of 6 * 4 * sin 120° is 10.392 mm², which over 100 mm makes 1039.2 mm³.
    expect_solid(joint, 0.5 * 6 * 4 * std::sin(2 * pi / 3) * 100);
}

TEST(WeldBody, LapJointWithTheToeOnThePlatesBorder) { // the upper plate is 5 thick, and so are the legs
    const BV_ENTITY_t joint = plate_top();
    // The block reaches from y = -96 to y = 4 and up to z = 5. Only its side at y = 4 is needed,
    // and the weld's upper toe at (4, 5) falls exactly on that side's upper border.
    unite_sheets(joint, sheet_towards(BV_BODY_create_solid_block(at(150, -46, 0), Z, X, 0.2, 0.1, 0.005), Y));
    const BV_ENTITY_t weld = turned(swept(wire({at(50, 9, 0), at(50, 4, 5)}), {200, 0, 0}), {0, -1, -1});
    closed_by(joint, weld);
    unite_sheets(joint, plane(at(50, 0, 0), X));
    unite_sheets(joint, plane(at(250, 0, 0), -X));
    expect_solid(joint, 200 * 12.5);
}

TEST(WeldBody, ColumnWithFourOutsideCorners) {
    const BV_ENTITY_t joint = plate_top(), column = BV_BODY_create_solid_block(at(150, 0, 0), Z, X, 0.1, 0.1, 0.1);
    BV_list sides;
    for (const Vector3& n : {X, Y, -X, -Y}) sides.push_back(face_towards(column, n));
    unite_sheets(joint, BV_FACE_make_sheet_body(sides));
    BV_list weld;
    const auto corner = [](double x, double y) { return at(150 + x * 50, y * 50, 0); };
    // The pairs go round the column. For the first, along Y and out X, the foot is the corner
    // (200, -50), and the fillet runs from there to (200, 50).
    for (const auto& [along, out] : {std::pair{Y, X}, {-X, Y}, {-Y, -X}, {X, -Y}}) {
        const Point3 foot = corner(out.x - along.x, out.y - along.y);
        weld.push_back(swept(wire({foot + out * 0.006, foot + Z * 0.006}), along * 100));
        // The cone is 6 wide at the foot and narrows at 45° to its tip at height 6, so its slope
        // continues that of the fillets. The flat base is sorted out below by its upright normal.
        const BV_ENTITY_t cone = BV_BODY_create_solid_cone(foot, Z, -out, 0.006, 0.006, -pi / 4);
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(cone))
            if (std::abs(BVP_FACE_GetMidFaceNormal(f).normal.z) < 0.9)
                weld.push_back(turned(BV_FACE_make_sheet_body(f), Z));
        // Two cuts leave the quarter of the cone between this side's outward direction and that of
        // the side before it.
        trim_by_copy(weld.back(), BV_side::front, plane(foot, out));
        trim_by_copy(weld.back(), BV_side::front, plane(foot, -along));
    }
    const BV_sew_r all = BV_BODY_sew_bodies(weld, 1e-6);
    ASSERT_TRUE(all.unsewn.empty());
    // A ring that is closed round the column has two borders, one on the plate and one on the
    // column. A gap at a corner would join them into one.
    ASSERT_EQ(BV_BODY_find_laminar_edges(all.body).size(), 2u);
    closed_by(joint, turned(all.body, -X - Z));
    // Four fillets of 100 mm with 18 mm² each give 7200 mm³, and the four quarters make one whole
    // cone of 226.2 mm³.
    expect_solid(joint, 400 * 18 + pi * 216 / 3);
}

TEST(WeldBody, InnerCornerOfTwoWebs) { // 100 and 80 long, on a plate
    const BV_ENTITY_t joint = plane(at(0, 0, 0), Z);
    unite_sheets(joint, plane(at(0, 0, 0), Y));
    unite_sheets(joint, plane(at(0, 0, 0), X));
    // The sheets begin 10 before the corner and end well beyond the webs' limits, so that each cut
    // runs right across them.
    const BV_ENTITY_t weld = turned(swept(wire({at(-10, 6, 0), at(-10, 0, 6)}), {150, 0, 0}), {0, -1, -1});
    // Both sheets face their roots, so each must keep what lies behind the other to give the
    // outline of the two welds together. With front, only their common part would be left.
    unite_sheets(weld, turned(swept(wire({at(6, -10, 0), at(0, -10, 6)}), {0, 150, 0}), {-1, 0, -1}), BV_side::behind);
    closed_by(joint, weld);
    unite_sheets(joint, plane(at(100, 0, 0), -X));
    unite_sheets(joint, plane(at(0, 80, 0), -Y));
    // In the corner the two fillets share the integral of (6 - z)² from 0 to 6, which is 72 mm³
    // and may count only once: 3240 - 72 = 3168.
    expect_solid(joint, 180 * 18 - 216 / 3.);
}

TEST(WeldBody, GroovesHaveAllNormalsOutside) {
    const double slope = std::tan(pi / 6);
    for (const double opening : {0., 2.}) { // V of 60°, 10 deep, 100 long
        SCOPED_TRACE(opening);
        // At height z a wall stands (z + 10) * tan 30° beside half the opening. It runs from -12
        // to 4 and is 120 long, thus beyond every plane that limits it. All normals point out of
        // the weld, hence behind throughout.
        const auto wall = [&](double side) {
            return turned(swept(wire({at(-60, side * (opening / 2 - 2 * slope), -12),
                                      at(-60, side * (opening / 2 + 14 * slope), 4)}),
                                {120, 0, 0}),
                          Y * side);
        };
        const BV_ENTITY_t weld = wall(1), other = wall(-1);
        // Without an opening the walls meet in an edge at depth 10 and need no floor.
        if (opening > 0) unite_sheets(weld, plane(at(0, 0, -10), -Z), BV_side::behind);
        unite_sheets(weld, other, BV_side::behind);
        for (const auto& [p, n] : {std::pair{at(0, 0, 0), Z}, {at(-50, 0, 0), -X}, {at(50, 0, 0), X}})
            unite_sheets(weld, plane(p, n), BV_side::behind);
        // The V has 57.7 mm² and an opening of 2 adds 20 mm², so the volumes are 5773.5 and 7773.5
        // mm³.
        expect_solid(weld, 100 * (100 * slope + 10 * opening));
    }
}

TEST(WeldBody, GrooveRoundAPipe) { // radius 50, wall 10, V of 60°
    const double half = std::tan(pi / 6) * 10;
    const auto wall = [&](double side) { // a cone that runs through the pipe
        // The radius grows from 38 to 52, so the cone passes both pipe surfaces by 2 mm. Its start
        // is shifted so that it crosses z = 0 at radius 40, where the two cones meet in the root,
        // and reaches half the groove's width at radius 50.
        const BV_ENTITY_t cone = BV_BODY_create_solid_cone(at(0, 0, 0) - Z * (side * half * mm * 0.2), Z * side, X,
                                                           0.038, 0.014 * std::tan(pi / 6), pi / 3);
        // The slope is the face with two borders; each flat end has one.
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(cone))
            if (BV_FACE_ask_loops(f).size() == 2) return turned(BV_FACE_make_sheet_body(f), Z * side);
        return BV_ENTITY_null;
    };
    const BV_ENTITY_t weld = wall(1), outside = tube_wall(50, 40, at(0, 0, -20));
    unite_sheets(weld, wall(-1), BV_side::behind);
    unite_sheets(weld, outside, BV_side::behind);
    // The triangle of 57.7 mm² has its centre at radius 46.67, and turned once round the axis it
    // gives about 16929 mm³.
    expect_solid(weld, 2 * pi * (40 + 20 / 3.) * 100 * std::tan(pi / 6));
}

TEST(WeldBody, AClosedWeldIsSlitAndLimited) { // round a tube of radius 25; a quarter stays
    const BV_ENTITY_t outline = wire({at(25, 0, 0), at(31, 0, 0), at(25, 0, 6), at(25, 0, 0)});
    const BV_ENTITY_t path = BV_CURVE_make_wire_body(BV_CIRCLE_create(at(0, 0, 0), Z, X, 0.025));
    const BV_ENTITY_t weld = BV_BODY_make_swept_body(outline, path, {1e-7, Z}).body;
    // The triangle of 18 mm² has its centre 2 mm outside the tube, at radius 27: about 3053.6 mm³.
    expect_solid(weld, 2 * pi * 27 * 18, 1e-4);
    // Without its solid region the ring is only a skin, so the slab slits it open and leaves a
    // sheet that planes can limit.
    BV_REGION_make_void(BV_BODY_ask_regions(weld)[1]);
    // The slit is 0.02 mm wide and lies on the side of negative x, in the part that the planes
    // take away.
    const BV_ENTITY_t slab = BV_BODY_create_solid_block(at(-30, 0, -5), Z, X, 0.04, 2e-5, 0.02);
    ASSERT_EQ(BV_BODY_boolean_2(weld, slab, {BV_subtract}).status, BV_boolean_done);
    ASSERT_EQ(BV_BODY_ask_type(weld), BV_BODY_TYPE::sheet);
    // This plane is small enough to meet the ring at one place and not on the opposite side as
    // well.
    unite_sheets(weld, plane(at(28, 0, 0), -Y, 0.03), BV_side::behind);
    unite_sheets(weld, plane(at(0, 28, 0), -X, 0.03), BV_side::behind);
    expect_solid(weld, 2 * pi * 27 * 18 / 4, 1e-4);
}

TEST(WeldBody, SteepTubesMeetAPlate) { // the root is an ellipse
    for (const double degrees : {15., 45., 60.}) {
        const double a = degrees * pi / 180;
        const Vector3 axis{std::sin(a), 0, std::cos(a)};
        // The tube is 300 long and starts 150 before the plate, so the plate halves it at any
        // slope.
        const BV_ENTITY_t joint = plate_top(), tube = tube_wall(25, 300, at(150, 0, 0) - axis * 0.15, axis);
        // Measured now, because the union takes the tube into the joint.
        const double outside = area(tube) / 2;
        unite_sheets(joint, tube);
        EXPECT_TRUE(sound(joint));
        // The plate loses an ellipse, which is larger than the tube's section by 1 / cos a: at 60°
        // twice as large.
        EXPECT_NEAR(area(joint), 300 * 200 - pi * 25 * 25 / std::cos(a) + outside, 0.01);
    }
}

TEST(WeldBody, FilletOnFreeFormPanels) { // the web stands on the panel, 200 long; legs of 6
    for (const auto make_panel : {dome, saddle}) {
        const BV_ENTITY_t panel = make_panel(), face = BV_BODY_ask_faces(panel)[0];
        const auto height = [&](double x, double y) { // of the panel: the hit of an upright line
            return BV_BODY_pick_topols(panel, at(x, y, 0), Z).faces.at(0).point.z / mm;
        };
        BV_list sections;
        double exact = 0;
        // The sections reach 10 beyond both ends of the weld, which the end planes cut off again.
        for (double x = 40; x <= 260; x += 10) {
            const double root = height(x, 4), toe = height(x, 10), top = root + 6;
            // The trapezoidal rule: each section has 18 mm² however the panel slopes, and the two
            // end sections count half, 3420 + 180 = 3600 mm³. The panel's curve between root and
            // toe is neglected, hence the wide error of 1% below.
            if (x > 50 && x < 250) exact += 10 * 6 * 6 / 2.;
            if (x == 50 || x == 250) exact += 5 * 6 * 6 / 2.;
            // A little longer than from toe to toe, so that both plates cut the sheet.
            const Point3 a = at(x, 10, toe), b = at(x, 4, top);
            sections.push_back(wire({a + (a - b) * 0.2, b + (b - a) * 0.2}));
        }
        const BV_ENTITY_t weld = turned(BV_BODY_make_lofted_body(sections), {0, -1, -1});
        const BV_ENTITY_t side = web_side(50, 200, -50);
        // The web and the weld sheet are fitted to the panel, and the weld to the web, while all
        // three are still separate bodies. After the union the web can no longer serve as a
        // cutter.
        trim_by_copy(side, BV_side::front, panel);
        trim_by_copy(weld, BV_side::front, panel);
        trim_by_copy(weld, BV_side::front, side);
        unite_sheets(panel, side);
        // The panel's face must keep its tag through the union.
        EXPECT_TRUE(BV_ENTITY_is(face));
        closed_by(panel, weld);
        unite_sheets(panel, plane(at(50, 0, 0), X));
        unite_sheets(panel, plane(at(250, 0, 0), -X));
        expect_solid(panel, exact, 0.01);
    }
}
