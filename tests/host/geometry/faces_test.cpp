// Nearest points on faces, rays through bodies, and sheets where faces lie on each other.
#include "fixture.h"
#include "host/geometry/faces.h"
#include "host/geometry/obstacle.h"
#include "host/geometry/overlap.h"
#include "host/geometry/skin.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/occ.h"
#include "host/part/body.h"
#include "host/part/occurrence.h"
#include "tests/shapes.h"
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRep_Builder.hxx>
#include <Geom_BezierSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <random>

using namespace test;

class Faces : public InPart {};

// 100 x 60 x 10 with rounded corners and four holes.
static BV_ENTITY_t plate_with_holes() {
    const BV_ENTITY_t body = BV_BODY_create_solid_block({0.05, 0.03, 0}, z, x, 0.1, 0.06, 0.01);
    BV_list upright;
    // The edges whose direction is along z are the four corners of the plate. They are rounded
    // before the holes are cut, so no edge of a hole can get among them.
    for (BV_ENTITY_t e : BV_BODY_ask_edges(body))
        if (const CurveEvaluator c(e); std::abs(c.ends().start_direction.z) > 0.9) upright.push_back(e);
    EXPECT_EQ(BV_BODY_fix_blends(upright, 0.004).fault, BV_blend_ok);
    BV_list holes;
    for (int i = 0; i < 4; ++i)
        holes.push_back(BV_BODY_create_solid_cyl({0.02 + 0.02 * i, 0.03, -0.01}, z, x, 0.006, 0.03));
    BV_BODY_boolean_2(body, holes, {BV_subtract});
    return body;
}
TEST_F(Faces, TheNearestPointAgreesWithTheKernelsDistance) {
    const BV_ENTITY_t body = plate_with_holes();
    const BV_list faces = BV_BODY_ask_faces(body);
    // Six sides, four roundings and four holes.
    ASSERT_EQ(faces.size(), 14u);
    const FaceFinder finder(faces);
    std::mt19937 random(5);
    const auto any = [&](double a, double b) { return std::uniform_real_distribution<>(a, b)(random); };
    for (int i = 0; i < 500; ++i) {
        const Point3 p{any(-0.02, 0.12), any(-0.02, 0.08), any(-0.02, 0.03)};
        const auto h = finder.nearest(p);
        ASSERT_TRUE(h);
        EXPECT_NEAR(h->distance, BV_range(faces, p).distance, 1e-9) << p.x << " " << p.y << " " << p.z;
        EXPECT_NEAR(distance(h->point, p), h->distance, 1e-12);
        // The limit is just short of the distance found, so nothing may come back. This shows that
        // the limit is kept and that no nearer point was missed.
        EXPECT_FALSE(finder.nearest(p, h->distance * 0.999));
    }
}
// Cut off at x = 25, with a round notch and a hole that come within some hundredths of each other and of the border.
TEST_F(Faces, APlaceLiesOnAFlatFaceUpToItsArcs) {
    const auto is_in = [](const Point3& p, double x, double y, double radius) {
        return std::hypot(p.x - x, p.y - y) < radius;
    };
    // The turn changes only where the round edges start and end, not the shape. The answers must
    // be the same for each of them.
    for (const double turn : {0., 0.3, 2.1, 4.}) {
        const auto rod = [&](double x, double y, double radius) {
            return BV_BODY_create_solid_cyl({x, y, -0.01}, z, {std::cos(turn), std::sin(turn), 0}, radius, 0.01);
        };
        const BV_ENTITY_t disc = rod(0, 0, 0.04);
        BV_BODY_boolean_2(disc,
                          BV_list{BV_BODY_create_solid_block({0.045, 0, -0.01}, z, x, 0.04, 0.1, 0.01),
                                  rod(0.003, 0.036, 0.0182), rod(-0.012, 0.001, 0.0209)},
                          {BV_subtract});
        const FaceFinder finder(BV_BODY_ask_faces(disc));
        for (double a = -0.0415; a < 0.042; a += 0.0007)
            for (double b = -0.0415; b < 0.042; b += 0.0007) {
                const Point3 p{a, b, 0};
                // What is expected comes from plain circles and the line at x = 25, without the
                // kernel, so an error in the body's faces would show as well.
                const bool is_on = is_in(p, 0, 0, 0.04) && a < 0.025 && !is_in(p, 0.003, 0.036, 0.0182) &&
                                   !is_in(p, -0.012, 0.001, 0.0209);
                // The point hovers 1 mm above the face and the limit is 1 mm and a hair. Only a
                // foot straight below fits: one that is 0.1 micrometres aside would already be too
                // far away.
                const auto hit = finder.nearest({a, b, 0.001}, 0.001 + 1e-12);
                EXPECT_EQ(hit.has_value(), is_on) << a << " " << b << ", turned by " << turn;
            }
    }
}
// A rod of 40, and a hole as wide through a block, both cut off at 45 degrees: the edge there is an ellipse. Below it
// the low side of that is nearer to where the tube closes than the high one.
TEST_F(Faces, APlaceLiesOnWallAndEndUpToASlantingEdge) {
    // The places tried lie 2 micrometres to either side of the edge, and a hit may be at most 0.1
    // away. So each of them has a definite answer.
    constexpr double radius = 0.02, middle = 0.05, aside = 2e-6;
    for (const bool is_hole : {false, true}) {
        // The block is set on the plane z = middle + x and takes away what is above it. The rod
        // serves as the body itself or as the tool that makes the hole.
        const BV_ENTITY_t rod = BV_BODY_create_solid_cyl({0, 0, -0.1}, z, x, radius, 0.2),
                          above = BV_BODY_create_solid_block({0, 0, middle}, {-1, 0, 1}, {1, 0, 1}, 0.3, 0.3, 0.3),
                          body = is_hole ? BV_BODY_create_solid_block({0, 0, -0.1}, z, x, 0.1, 0.1, 0.2) : rod;
        BV_BODY_boolean_2(body, is_hole ? BV_list{rod, above} : BV_list{above}, {BV_subtract});
        const FaceFinder finder(BV_BODY_ask_faces(body));
        // This place is on the wall at angle 0, 4 mm above the origin, where the wall closes on
        // itself.
        EXPECT_TRUE(finder.nearest({radius, 0, middle - 2.3 * radius}, 1e-7));
        for (double angle = 0.01; angle < 6.28; angle += 0.05)
            for (const double by : {-aside, aside}) {
                // The height follows the slanting plane. With up = 0 the place is in that plane,
                // otherwise above or below it along the axis.
                const auto place = [&](double from_axis, double up) {
                    return Point3{from_axis * std::cos(angle), from_axis * std::sin(angle),
                                  middle + from_axis * std::cos(angle) + up};
                };
                // The wall ends at the edge in both bodies, so below it there is a hit and above
                // it none.
                EXPECT_EQ(finder.nearest(place(radius, by), 1e-7).has_value(), by < 0) << is_hole << angle;
                // On the slanting face it depends on the body: that of the rod lies within the
                // radius, that of the block with the hole outside it.
                EXPECT_EQ(finder.nearest(place(radius + by, 0), 1e-7).has_value(), (by > 0) == is_hole) << angle;
            }
    }
}
// The inner half of an elbow of 114 round a centre 152 away.
TEST_F(Faces, EachPlaceOfAnElbowIsFoundHoweverItLies) {
    // The angles from and to go round the tube, where pi is the side towards the centre. The turn
    // along the bend is a little less than a quarter.
    constexpr double around = 0.152, radius = 0.057, from = 1.7, to = 4.9, turn = 1.57;
    for (const gp_Dir& axis :
         {gp_Dir(0, 0, 1), gp_Dir(0.7, 0.2, -0.6), gp_Dir(-0.3, 0.9, 0.4), gp_Dir(0.5, -0.6, 0.7)}) {
        const gp_Ax2 frame({0.3, -0.2, 0.5}, axis);
        const Handle(Geom_Surface) bend = new Geom_ToroidalSurface(frame, around, radius);
        const FaceFinder elbow(BV_list{occ_new_body(BRepBuilderAPI_MakeFace(bend, 0, turn, from, to, 1e-7))});
        // The values 0 and turn lie on the borders of the face, as does the first v, so places on
        // the border have to be found too.
        for (const double u : {0., 0.2, 0.8, 1.4, turn})
            for (double v = from; v < to; v += 0.1)
                EXPECT_TRUE(elbow.nearest(occ_point(bend->Value(u, v)), 1e-6)) << u << " " << v;
    }
}
// A tube of 60.14 x 5.04, some hundredths beside its walls: its triangles lie up to a tenth off.
TEST_F(Faces, ATubeStandsInTheWayOfLinesThatMeetItAndOfNoOthers) {
    // The places tried are 0.01 beside a wall, which is less than the triangles are off. The
    // triangles alone would therefore give some wrong answers.
    constexpr double outside = 30.07, inside = 25.03, height = 80; // millimetres, as its part
    struct Case {
        Point3 start;
        Vector3 way;
        double within;
        bool is_met;
    };
    // Going up by 4 for each 3 outwards, the line meets the bore at a height of about 74, below
    // the end at 80. With 1 outwards for 4 up it would get there at 141, so it leaves through the
    // open end.
    const Case cases[] = {
        {{-100, outside - 0.01, 41}, {1, 0, 0}, 200, true}, // past the outside
        {{-100, outside + 0.01, 41}, {1, 0, 0}, 200, false},
        {{-100, 0, 41}, {1, 0, 0}, 100 - outside - 0.01, false}, // towards it
        {{-100, 0, 41}, {1, 0, 0}, 100 - outside + 0.01, true},
        {{0, inside - 0.01, -10}, {0, 0, 1}, 200, false}, // through the bore
        {{0, inside + 0.01, -10}, {0, 0, 1}, 200, true},
        {{0, inside - 0.01, 41}, {0, 0, 1}, 200, false}, // from within it
        {{0, inside - 0.01, 41}, {1, 0, 0}, 200, true},
        {{0, 0, 41}, {0, 3, 4}, 200, true},
        {{0, 0, 41}, {0, 1, 4}, 200, false},
        {{0, outside + 0.01, height - 1}, {0, 0, -1}, 200, false}, // down its wall
        {{0, 28, height + 1}, {0, 0, 1}, 200, false},              // away from it
    };
    for (const double turn : {0., 0.3, 1.1, 2.9}) {
        const Matrix4 placed = concat_matrices(
            get_translation_matrix(0.31, -0.2, 0.07),
            {{std::cos(turn), 0, std::sin(turn), 0, 0, 1, 0, 0, -std::sin(turn), 0, std::cos(turn), 0, 0, 0, 0, 1}});
        const BV_ENTITY_t tube = BV_BODY_create_solid_cyl({}, z, x, outside / 1000, height / 1000);
        // The tool starts 10 mm below the tube and ends 10 above it, so no thin skin is left at
        // the ends.
        BV_BODY_boolean_2(tube, BV_list{BV_BODY_create_solid_cyl({0, 0, -0.01}, z, x, inside / 1000, 0.1)},
                          {BV_subtract});
        BV_BODY_transform(tube, BV_TRANSF_create(placed));
        const Obstacle wall(KYR::BREF::create(part, tube).ask_tag());
        // The cases are in millimetres but the placement has its shift in metres. So each start is
        // scaled down, placed and scaled up again, while the direction is only turned.
        for (const auto& [start, way, within, is_met] : cases)
            EXPECT_EQ(wall.IsMet(apply(placed, start * 0.001) * 1000, apply(placed, way), within), is_met)
                << start.x << " " << start.y << " " << start.z << ", turned by " << turn;
    }
}
// A square tube, placed and turned: a plane cuts its border on the outside and that of its bore.
TEST(Skin, TellsWhereATubeHasMetalAndHowAPlaneCutsIt) {
    constexpr double wide = 0.0613, bore = 0.0497, high = 0.231;
    // 0.8 and 0.6 are cosine and sine of one angle, so the matrix is a pure turn about y with a
    // shift. No wall across x and no end is square to an axis afterwards.
    const Matrix4 placed = concat_matrices(get_translation_matrix(0.31, -0.2, 0.07),
                                           {{0.8, 0, 0.6, 0, 0, 1, 0, 0, -0.6, 0, 0.8, 0, 0, 0, 0, 1}});
    const BV_ENTITY_t tube = BV_BODY_create_solid_block({}, z, x, wide, wide, high);
    BV_BODY_boolean_2(tube, BV_list{BV_BODY_create_solid_block({0, 0, -0.01}, z, x, bore, bore, 1)}, {BV_subtract});
    BV_BODY_transform(tube, BV_TRANSF_create(placed));
    const Skin skin(tube);
    EXPECT_NEAR(skin.volume(), (wide * wide - bore * bore) * high, 1e-12);
    // Takes a place in the tube's own axes, as it was before it was moved.
    const auto at = [&](double u, double v, double w) { return apply(placed, Point3{u, v, w}); };
    const Vector3 across = apply(placed, x), up = apply(placed, z);
    // 27.7 mm is between the bore at 24.85 and the outside at 30.65, thus in metal. The next two
    // places are in the bore and above the end at 231.
    EXPECT_TRUE(skin.holds(at(0.0277, 0.011, 0.1)));
    EXPECT_FALSE(skin.holds(at(0, 0.011, 0.1)));
    EXPECT_FALSE(skin.holds(at(0.0277, 0.011, 0.3)));
    // From 11 mm beside the axis the nearest wall is that of the bore, 24.85 - 11 = 13.85 mm away.
    EXPECT_NEAR(skin.way_off(at(0.011, 0, 0.1)), bore / 2 - 0.011, 1e-12);
    EXPECT_NEAR(skin.first_along(at(0.011, 0, 0.1), across).way, bore / 2 - 0.011, 1e-12);
    // With the last argument set the line goes on through the wall to the outside, 30.65 - 11 =
    // 19.65 mm away.
    EXPECT_NEAR(skin.first_along(at(0.011, 0, 0.1), across, true).way, wide / 2 - 0.011, 1e-12);
    std::vector<Skin::Loop> loops = skin.loops(at(0, 0, 0.077), up);
    // The order of the loops is not relied on. The loop of the bore has a negative area and so
    // comes first.
    std::ranges::sort(loops, {}, &Skin::Loop::area);
    ASSERT_EQ(loops.size(), 2u);
    for (const auto& [loop, area, length] :
         {std::tuple(loops[0], -bore * bore, 4 * bore), {loops[1], wide * wide, 4 * wide}}) {
        EXPECT_EQ(loop.cuts.size(), 4u); // one for each wall, however that is divided
        EXPECT_NEAR(loop.area, area, 1e-12);
        EXPECT_NEAR(loop.length, length, 1e-12);
    }
}
// At its poles triangles have no width. None of them looks anywhere, nor ends the search for an outline.
TEST(Skin, OfABallIsCutThroughItsPoles) {
    constexpr double radius = 0.0137;
    const BV_ENTITY_t ball = occ_new_body(BRepBuilderAPI_NurbsConvert(BRepPrimAPI_MakeSphere(radius).Shape()).Shape());
    const Skin skin(ball);
    for (const Triangle& t : skin.triangles()) EXPECT_GT(length(cross(t.b - t.a, t.c - t.a)), 0);
    // The plane holds the z axis and so goes through both poles, where the triangles without width
    // would be.
    const std::vector<Skin::Loop> loops = skin.loops({}, {0.6, 0.8, 0});
    ASSERT_EQ(loops.size(), 1u);
    // An outline that is 0.1 mm off all round changes the area by its length times 0.1, and that
    // much is allowed.
    EXPECT_NEAR(loops[0].area, M_PI * radius * radius, 2 * M_PI * radius * 1e-4);
}
TEST_F(Faces, ANormalPointsOutOfTheBodyAndARayPassesAnEdgeOnce) {
    const BV_ENTITY_t body = BV_BODY_create_solid_block({}, z, x, 0.1, 0.1, 0.01);
    const FaceFinder finder(BV_BODY_ask_faces(body));
    EXPECT_EQ(finder.nearest({0, 0, 0.02})->normal, z);
    // This point is inside the block, 1 mm above the base. The normal still points out of the
    // body, not towards the point.
    EXPECT_EQ(finder.nearest({0, 0, 0.001})->normal, -z);
    // After 10 mm along x the ray has come down to a height of 10 mm, exactly at the edge. Top and
    // side both hold that place, yet it counts once; the other hit is on the base.
    EXPECT_EQ(finder.ray({-0.06, 0, 0.02}, {1, 0, -1}).size(), 2u); // in at the edge between top and side
    EXPECT_EQ(finder.feet({0, 0, 0.02}).size(), 2u); // square above the top and the base, beside the others
    const auto through = finder.ray({0, 0, 0.02}, {0, 0, -2});
    ASSERT_EQ(through.size(), 2u);
    // The direction has a length of 2, but the distance is a true length: the base is 20 mm from
    // the start.
    EXPECT_NEAR(through[1].distance, 0.02, 1e-12);
}
// A ball with a flat, whose rim is told so roughly that a ray beside it may seem to meet it. The edges at its poles
// have shrunk to points.
TEST_F(Faces, ARayIsJudgedAtRoughEdgesOfFacesWithPoles) {
    // The box takes away what lies below y = -0.01, so the rim is where the ball meets that plane.
    const TopoDS_Shape ball =
        BRepAlgoAPI_Cut(BRepPrimAPI_MakeSphere(0.05), BRepPrimAPI_MakeBox(gp_Pnt(-1, -1, -1), gp_Pnt(1, -0.01, 1)));
    // The edges now claim to be known to 1 mm only. All three rays below pass within 0.1 mm of the
    // rim, so this tolerance cannot decide between them.
    for (TopExp_Explorer e(ball, TopAbs_EDGE); e.More(); e.Next())
        BRep_Builder().UpdateEdge(TopoDS::Edge(e.Current()), 1e-3);
    BV_list round = BV_BODY_ask_faces(occ_new_body(ball));
    // With the flat gone only the round face is left, and a ray past the rim can hit nothing.
    std::erase_if(round, BVP_FACE_is_planar);
    const FaceFinder finder(round);
    // The ray beyond the rim misses, while the one through it and the one just inside go in and
    // out of the ball.
    for (const auto& [y, hits] : {std::pair{-0.0101, 0u}, {-0.01, 2u}, {-0.0099, 2u}})
        EXPECT_EQ(finder.ray({0.003, y, 0.1}, -z).size(), hits) << y;
}
// A flange that bends along its length, z = x * x / 2, and is straight across, along y. Rays slide across it, or nearly
// so.
TEST_F(Faces, ARayMeetsABentFlangeWhereItSinksInButNotWhereItSlides) {
    TColgp_Array2OfPnt poles(1, 3, 1, 2);
    // The heights 5, -5 and 5 mm of the three rows of poles give z = x * x / 2 exactly. The middle
    // row is not on the surface, which is at 0 there.
    for (int i = 1; i <= 3; ++i)
        for (int j = 1; j <= 2; ++j) poles(i, j) = {0.1 * (i - 2), 0.05 * (j - 1), i == 2 ? -0.005 : 0.005};
    const Handle(Geom_Surface) flange = new Geom_BezierSurface(poles);
    const FaceFinder finder(BV_list{occ_new_body(BRepBuilderAPI_MakeFace(flange, 1e-7))});
    constexpr double x = 0.037, height = x * x / 2, meets_at = 0.02;
    for (const double slope : {0.3, 1e-2, 1e-4}) {
        // The ray starts 30 mm before the place where it meets the flange and as much higher as
        // the slope needs. With a slope of 0.3 it starts 9 mm above the surface.
        const auto hits = finder.ray({x, -0.01, height + slope * (meets_at + 0.01)}, {0, 1, -slope});
        ASSERT_EQ(hits.size(), 1u) << slope;
        // An error in height moves the hit along the ray by that error divided by the slope, so a
        // flatter ray is allowed more.
        EXPECT_NEAR(hits[0].point.y, meets_at, 1e-10 / slope);
    }
    // This ray lies in the surface over the whole width, so there is no place where it goes
    // through.
    EXPECT_TRUE(finder.ray({x, -0.01, height}, {0, 1, 0}).empty());
}
// The chamfer of a nut cuts its flats off in curves, whose boxes are a hair too small.
TEST_F(Faces, EachPlaceOnTheBorderOfAFlatLiesOnIt) {
    std::vector<Point3> corners;
    for (int i = 0; i < 6; ++i)
        corners.push_back({0.0104 * std::cos(i * 60 * degrees), 0.0104 * std::sin(i * 60 * degrees), -0.003});
    const BV_ENTITY_t nut = shapes::prism(corners, z * 0.0108);
    BV_BODY_boolean_2(nut, {BV_BODY_create_solid_cone({0, 0, 0.0078}, -z, x, 0.00855, 0.0108, 60 * degrees)},
                      {BV_intersect});
    // Mirroring and tilting leave no face square to an axis, so the boxes are no longer exact by
    // luck.
    BV_BODY_transform(nut, BV_TRANSF_create_reflection({0.017, -0.041, 0.009}, {0, 0.8, 0.6}));
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(nut))
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(face))
            for (int i = 0; i <= 100; ++i) {
                // The finder gets one face only. With the whole nut, the neighbour that shares the
                // edge could answer in its place.
                const auto on = FaceFinder(BV_list{face}).nearest(CurveEvaluator(edge).at_share(i / 100.).point);
                ASSERT_TRUE(on);
                EXPECT_LT(on->distance, 1e-6);
            }
}
TEST_F(Faces, OccurrencesAreMetWhereTheAssemblyShowsThem) {
    // The child is in inches and the assembly in millimetres, so a result in the wrong unit is off
    // by 25.4.
    const tag_t child = PART_create(scratch("block.prt"), 1); // in inches
    const tag_t body = KYR::BREF::create(child, BV_BODY_create_solid_block({}, z, x, 0.0254, 0.0254, 0.0254)).ask_tag();
    PART_save(child);
    Matrix4 place = get_translation_matrix(100, 0, 0);
    OCC_add_component(part, PART_ask_filename_of_part(child), place, "block");
    CONTEXT_set_root_part_quiet(part);
    const tag_t occurrence = OCC_ask_occurrences_of_entity(body).at(0);

    // The ray is in the assembly's millimetres. It enters at the top at 25.4 and leaves at the
    // base.
    const auto hits = INT_ray_body({100, 0, 60}, -z, std::array{occurrence});
    ASSERT_EQ(hits.size(), 2u);
    expect_at(hits[0].point, {100, 0, 25.4}, 1e-6);
    // The face has to belong to the occurrence. That of the child's own body would have its
    // centroid at x = 0.
    EXPECT_TRUE(OCC_is_occurrence(hits[0].face));
    expect_at(PX_face_ask_centroid(hits[0].face), {100, 0, 25.4}, 1e-6);
    EXPECT_NEAR(MIN_point_object({100, 0, 35.4}, occurrence)->distance, 10, 1e-6);
    expect_at(BBOX_ask_corners(occurrence)->at(7), {0.0873, -0.0127, 0}, 1e-6); // metres, lowest last
    const KernelCopy copy = INT__get_bv_face_from_face(hits[0].face);
    expect_at(BVP_FACE_GetMidFaceNormal(copy.entity).point, {0.1, 0, 0.0254}, 1e-9);
    // The face had to be copied to stand where the occurrence is, and temporary names what was
    // made for that.
    EXPECT_NE(copy.temporary, BV_ENTITY_null);
}
TEST_F(Faces, APointOverAHoleIsOffTheSheet) {
    const BV_ENTITY_t sheet = BV_BODY_create_sheet_rectangle({}, z, x, 0.1, 0.1);
    const BV_ENTITY_t hole = BV_BODY_create_solid_cyl({0, 0, -0.1}, z, x, 0.01, 0.2);
    BV_BODY_boolean_2(sheet, hole, {BV_subtract});
    // A place counts as on the sheet when it is within 2.5 mm. The middle of the hole is 10 mm
    // from its rim and {0.06, 0, 0} is 10 mm past the border, while 2 mm above the sheet is near
    // enough.
    const auto on = [&](const Point3& p) { return DIEDES_bv_range_point_sheet(sheet, p, 2.5).on; };
    EXPECT_FALSE(on({0, 0, 0}));
    EXPECT_FALSE(on({0.06, 0, 0}));
    EXPECT_TRUE(on({0.03, 0, 0}));
    EXPECT_TRUE(on({0.03, 0, 0.002})); // floating above it
    EXPECT_EQ(DIEDES_UTILS_ask_edges(sheet, hole_edges).size(), 1u);
    EXPECT_EQ(DIEDES_UTILS_ask_edges(sheet, outer_edges).size(), 4u);
}

TEST_F(Faces, ACurveIsThrownOnAFaceAndCutOffAtItsBorder) {
    const BV_ENTITY_t body = BV_BODY_create_solid_block({}, z, x, 0.1, 0.1, 0.01);
    KYR::BREF::create(part, body);
    const tag_t top = pxlook(GEN_BVTPAD_find_closest_face(body, {0, 0, 1}));
    const tag_t c = line({-100, 0, 30}, {20, 0, 30});
    // Square to the face, x from -50 to 20 is left of the line, thus 70. Slanting, the line comes
    // down by 20 and moves on by 20, so it ends at 40 and 90 are left.
    const tag_list square = CPROJ_create_curves_face(c, top),
                   slanted = CPROJ_create_curves_face(c, top, Vector3{1, 0, -1});
    ASSERT_EQ(square.size(), 1u);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(square[0]), 70, 1e-3);
    ASSERT_EQ(slanted.size(), 1u);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(slanted[0]), 90, 1e-3);
    EXPECT_NEAR(SWEEP_ask_ky_endpoints(slanted[0]).end.z, 10, 1e-3);
}

// ---- overlap sheets ---------------------------------------------------------------------------------------------

static double area(BV_span sheets) { return BV_TOPOL_eval_mass_props(sheets).amount * 1e6; } // mm²
static void move(BV_ENTITY_t body, const Matrix4& m) {
    const BV_ENTITY_t t = BV_TRANSF_create(m);
    BV_BODY_transform(body, t);
    BV_ENTITY_delete(t);
}
static Matrix4 about_z(double angle, double dx, double dy, double dz) {
    const double c = std::cos(angle), s = std::sin(angle);
    return {{c, -s, 0, dx, s, c, 0, dy, 0, 0, 1, dz, 0, 0, 0, 1}};
}

// The part of the convex polygon a within b.
using Polygon = std::vector<Point2>;
// Cuts a along each side of b in turn and keeps what is to the left. So b has to be convex and run
// counterclockwise, as corners returns it.
static double common_area(Polygon a, const Polygon& b) {
    for (std::size_t i = 0; i < b.size(); ++i) {
        const Point2 p = b[i], q = b[(i + 1) % b.size()];
        const auto side = [&](const Point2& r) { return (q.x - p.x) * (r.y - p.y) - (q.y - p.y) * (r.x - p.x); };
        Polygon kept;
        for (std::size_t k = 0; k < a.size(); ++k) {
            const Point2 &r = a[k], &s = a[(k + 1) % a.size()];
            const double d = side(r), e = side(s);
            if (d >= 0) kept.push_back(r);
            // The signs differ here, so d - e is not zero. For d = 1 and e = -3 the new corner is
            // a quarter of the way from r to s. A corner on the line itself was already kept
            // above.
            if (d * e < 0) kept.push_back({r.x + (s.x - r.x) * d / (d - e), r.y + (s.y - r.y) * d / (d - e)});
        }
        a = kept;
    }
    // The sum over the cross products of neighbouring corners is twice the area. If nothing is
    // left of a, it is 0.
    double sum = 0;
    for (std::size_t k = 0; k < a.size(); ++k)
        sum += a[k].x * a[(k + 1) % a.size()].y - a[k].y * a[(k + 1) % a.size()].x;
    return sum / 2;
}
static Polygon corners(double w, double h, const Matrix4& m) {
    Polygon r;
    for (const Point3& p :
         {Point3{-w / 2, -h / 2, 0}, Point3{w / 2, -h / 2, 0}, Point3{w / 2, h / 2, 0}, Point3{-w / 2, h / 2, 0}}) {
        const Point3 q = apply(m, p);
        r.push_back({q.x, q.y});
    }
    return r;
}
TEST_F(Faces, RectanglesOverlapInTheAreaOfTheirCommonPart) {
    std::mt19937 random(7);
    const auto any = [&](double a, double b) { return std::uniform_real_distribution<>(a, b)(random); };
    for (int k = 0; k < 200; ++k) {
        const double w = any(0.02, 0.3), h = any(0.01, 0.05), w2 = any(0.02, 0.3), h2 = any(0.01, 0.05);
        // A third of the cases is not turned, a third is turned by whole quarters and the rest at
        // random.
        const double turn = k % 3 == 0 ? 0 : k % 3 == 1 ? M_PI / 2 * (k % 4) : any(0, 6.28);
        // In each fifth case the second rectangle is shifted so that its upper side is level with
        // that of the first: dy + h2 / 2 = h / 2.
        const double dy = k % 5 ? any(-0.03, 0.03) : (h - h2) / 2; // sides in line, too
        // In each fourth case the sheets touch. Otherwise they are up to 2 mm apart, within the
        // 2.5 allowed below.
        const Matrix4 on_first = about_z(turn, any(-0.1, 0.1), dy, k % 4 ? any(0, 0.002) : 0);
        const double expected = common_area(corners(w, h, {}), corners(w2, h2, on_first)) * 1e6;
        const Matrix3 f = MTX3_init_z({any(-1, 1), any(-1, 1), any(-1, 1)});
        const Matrix4 anywhere =
            MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, {any(-2, 2), any(-2, 2), any(-2, 2)}, f.x, f.y);
        const BV_ENTITY_t a = BV_BODY_create_sheet_rectangle({}, z, x, w, h),
                          b = BV_BODY_create_sheet_rectangle({}, -z, x, w2, h2);
        move(a, anywhere);
        // The second sheet is first placed on the first one, then moved along with it. The overlap
        // cannot depend on where both end up.
        move(b, concat_matrices(anywhere, on_first));
        const BV_list sets[] = {{a}, {b}};
        const BV_list sheets = WELDSHEET_create_overlap_sheets(reference_overlap, 0.0025, sets);
        EXPECT_NEAR(sheets.empty() ? 0 : area(sheets), expected, 1e-3) << k;
        // Common parts below a thousandth of a square millimetre count as none, since rectangles
        // may just miss each other.
        EXPECT_EQ(sheets.size(), expected > 1e-3 ? 1u : 0u) << k;
    }
}
TEST_F(Faces, SheetsLieOnTheFirstSetAndKnowTheGap) {
    const BV_ENTITY_t a = BV_BODY_create_sheet_rectangle({}, z, x, 0.1, 0.02);
    const BV_ENTITY_t b = BV_BODY_create_sheet_rectangle({0.02, 0, 0.001}, -z, x, 0.1, 0.03);
    BV_BODY_boolean_2(b, BV_BODY_create_solid_cyl({0, 0, -0.1}, z, x, 0.005, 0.2), {BV_subtract});
    // The empty set in front is passed over, so a is the first that counts.
    const BV_list sets[] = {{}, {a}, {b}};
    const auto sheets = [&](double gap) { return WELDSHEET_create_overlap_sheets(reference_overlap, gap, sets); };
    // The sheets are 1 mm apart, more than the 0.5 allowed.
    EXPECT_TRUE(sheets(0.0005).empty());
    const BV_list found = sheets(0.002);
    ASSERT_EQ(found.size(), 1u);
    // In x the sheets share -30 to 50 and in y the 20 of the first, less the hole of radius 5.
    EXPECT_NEAR(area(found), 80 * 20 - 25 * M_PI, 1e-3);
    EXPECT_EQ(BVP_FACE_GetMidFaceNormal(BV_BODY_ask_faces(found[0])[0]).normal, z);
    // Against the top the other sets do not matter: the whole of a is returned, at a gap of 0 too.
    EXPECT_NEAR(area(WELDSHEET_create_overlap_sheets(reference_top, 0, sets)), 100 * 20, 1e-3);
    EXPECT_TRUE(WELDSHEET_create_overlap_sheets(reference_none, 1, sets).empty());

    // Two plates apart, and a third set that covers only the right half of the first: in the order of the first set.
    const BV_ENTITY_t left = BV_BODY_create_sheet_rectangle({-0.04, 0, 0}, -z, x, 0.01, 0.01),
                      right = BV_BODY_create_sheet_rectangle({0.04, 0, 0}, -z, x, 0.01, 0.01);
    // The right plate is listed before the left one, yet the left one comes first in the result.
    // In the second list b starts at x = -30, so the left plate, which ends at -35, drops out.
    const BV_list two[] = {{a}, {right, left}}, three[] = {{a}, {right, left}, {}, {b}};
    const BV_list both = WELDSHEET_create_overlap_sheets(reference_overlap, 1e8, two);
    ASSERT_EQ(both.size(), 2u);
    EXPECT_LT(BV_TOPOL_find_box(both[0]).hi.x, 0);
    EXPECT_EQ(WELDSHEET_create_overlap_sheets(reference_overlap, 1e8, three).size(), 1u);
}
// What stands out all round is a ring as narrow as that, and so is what a narrow frame covers.
TEST_F(Faces, OverlapsMayEndJustInsideABorderAllRound) {
    // These are millimetres. At 0.02 the ring covers only about 28 of some 120000 square
    // millimetres, but the area is checked to a hundredth.
    for (const double out : {0.02, 0.31, 1., 2.7})
        for (const double angle : {0., 0.3}) {
            const Vector3 along{std::cos(angle), std::sin(angle), 0};
            const auto plate = [&](double out, const Vector3& normal) {
                return BV_BODY_create_sheet_rectangle({}, normal, along, 0.4031 + 2e-3 * out, 0.2973 + 2e-3 * out);
            };
            const auto overlap = [](BV_ENTITY_t a, BV_ENTITY_t b) {
                const BV_list sets[] = {{a}, {b}};
                return area(WELDSHEET_create_overlap_sheets(reference_overlap, 0.0015, sets));
            };
            const double inner = 403.1 * 297.3, outer = (403.1 + 2 * out) * (297.3 + 2 * out);
            EXPECT_NEAR(overlap(plate(out, z), plate(0, -z)), inner, 1e-2) << out;
            const BV_ENTITY_t frame = plate(out, z);
            BV_BODY_boolean_2(frame, BV_BODY_create_solid_block({0, 0, -0.1}, z, along, 0.4031, 0.2973, 0.2),
                              {BV_subtract});
            // The large plate covers the frame completely, so the overlap is the frame itself with
            // the opening left out.
            EXPECT_NEAR(overlap(plate(9, z), frame), outer - inner, 1e-2) << out;
        }
}
TEST_F(Faces, NestedAnglesShareOneSheetOfThreeFaces) {
    // Flat, bend and flat, extruded along y; the outer one 1 mm outside.
    const auto angle = [](double radius, double from, double to) {
        // Both angles bend about the same centre, so radii of 3 and 4 keep them 1 mm apart in the
        // flats and in the bend alike.
        const double r = radius, c = 5;
        const tag_t profile[] = {line({c - r, from, 30}, {c - r, from, c}),
                                 ES_create_arc({{{-1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {c, from, c}, r, 0, M_PI / 2}),
                                 line({c, from, c - r}, {30, from, c - r})};
        BV_list curves;
        for (tag_t t : profile) curves.push_back(pxcutc(t));
        const BV_ENTITY_t body = BV_CURVE_make_wire_body(curves);
        // The profile is in the part's millimetres and the sweep in metres, hence the factor. It
        // goes from one end along y to the other.
        BV_BODY_sweep(body, {0, (to - from) * 1e-3, 0}, false);
        return body;
    };
    const BV_list sets[] = {{angle(3, 0, 100)}, {angle(4, 20, 150)}};
    // 1e8 is as good as no limit. Even then the leg of one angle must not pair with the far leg of
    // the other.
    for (double gap : {0.0015, 1e8}) {
        const BV_list sheets = WELDSHEET_create_overlap_sheets(reference_overlap, gap, sets);
        ASSERT_EQ(sheets.size(), 1u);
        EXPECT_EQ(BV_BODY_ask_faces(sheets[0]).size(), 3u);
        // Along y the angles share 20 to 100, thus 80. Across, the inner one has two flats of 25
        // and a quarter of a circle of 3, as the sheet lies on the first set.
        EXPECT_NEAR(area(sheets), 80 * (25 + 25 + M_PI / 2 * 3), 1e-2);
        EXPECT_TRUE(BV_BODY_check(sheets[0]).empty());
    }
}
