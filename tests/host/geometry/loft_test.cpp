// Weld bodies out of lofted sheets, by their volumes.
#include "fixture.h"
#include "host/geometry/loft.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"

using namespace test;

// Builds sheets by lofting through sections and checks the results by volume, area or the body
// checker. The closed shapes are made as separate strips, one for each side of the profile, which
// volume_within sews, caps and measures. The expected volumes and areas come from closed formulas,
// so a wrong surface shows as a wrong number. The kernel works in metres while most tests think in
// millimetres, hence the factors 1e9, 1e6 and 1e-3.
class Loft : public InPart {};

// Strips round a profile become a solid; flat ends are closed. In mm³.
static double volume_within(BV_list strips) {
    // Sewing first leaves the strips joined along their long sides, so that the laminar edges left
    // over are just the open ends. A ring has none, and the next loop then does nothing.
    const BV_ENTITY_t body = BV_BODY_sew_bodies(strips, 1e-5, BV_sew_to_solid).body;
    for (const BV_list& end : BV_BODY_find_laminar_edges(body)) BV_BODY_fill_hole(body, end, 1e-5);
    EXPECT_TRUE(BV_BODY_find_laminar_edges(body).empty());
    EXPECT_TRUE(BV_BODY_check(body).empty());
    // Filling the holes may leave a closed body still typed as a sheet; sewing it once more turns
    // it into a solid, without which there is no volume to measure.
    if (BV_BODY_ask_type(body) == BV_BODY_TYPE::sheet) BV_BODY_sew_bodies(body, 1e-5, BV_sew_to_solid);
    EXPECT_EQ(BV_BODY_ask_type(body), BV_BODY_TYPE::solid);
    return BV_TOPOL_eval_mass_props(body).amount * 1e9;
}
static BV_ENTITY_t segment(const Point3& a, const Point3& b) { return pxcutc(line(a, b)); }

// The weld round a tube of 50 mm on a plate, legs of 6: a triangle turned about the tube's axis.
TEST_F(Loft, ARingCloses) {
    // A loft only approximates the circle between its stations, so the allowed error is relative
    // and shrinks tenfold when the stations double.
    for (const auto& [stations, share] : {std::pair{12, 5e-4}, std::pair{24, 5e-5}}) {
        BV_list strips;
        for (int side = 0; side < 3; ++side) {
            BV_list sections;
            for (int i = 0; i < stations; ++i) {
                // The last station stops one step short of the full turn; the true passed to
                // LoftSheet closes the ring back to the first.
                const double a = 2 * M_PI * i / stations;
                const auto at = [&](double r, double z) { return Point3{r * std::cos(a), r * std::sin(a), z}; };
                const Point3 corners[] = {at(25, 0), at(31, 0), at(25, 6)};
                sections.push_back(segment(corners[side], corners[(side + 1) % 3]));
            }
            strips.push_back(LoftSheet(sections, true));
        }
        // Pappus: the triangle's area is 6 * 6 / 2 = 18 and its centroid lies at 25 + 6 / 3 = 27
        // from the axis.
        const double exact = 2 * M_PI * 27 * 18;
        EXPECT_NEAR(volume_within(strips), exact, share * exact) << stations;
    }
}
TEST_F(Loft, ASquareBeadGrowsFromFourToSix) {
    BV_list strips;
    for (int side = 0; side < 4; ++side) {
        BV_list sections;
        for (int i = 0; i < 5; ++i) {
            // h is half the side: it runs from 2 to 3 over a length of 100, so the side goes from
            // 4 to 6.
            const double x = 25 * i, h = 2 + i * 0.25;
            const Point3 corners[] = {{x, -h, -h}, {x, h, -h}, {x, h, h}, {x, -h, h}};
            sections.push_back(segment(corners[side], corners[(side + 1) % 4]));
        }
        strips.push_back(LoftSheet(sections, false));
    }
    // Volume of a frustum: 100 / 3 * (16 + 36 + 4 * 6) = 7600 / 3.
    EXPECT_NEAR(volume_within(strips), 7600. / 3, 1e-3);
}
TEST_F(Loft, ARoundBeadFollowsAnArc) {
    BV_list strips;
    for (int half = 0; half < 2; ++half) {
        BV_list sections;
        for (int i = 0; i < 9; ++i) {
            // Nine stations make eight steps of 11.25 degrees, a quarter turn. At radius 100 the
            // path is 50π long, and the round section of radius 3 has area 9π.
            const double a = M_PI / 16 * i;
            const Vector3 out{std::cos(a), std::sin(a), 0}, up{0, 0, 1};
            sections.push_back(pxcutc(
                ES_create_arc({{out, up, cross(out, up)}, Point3{} + out * 100, 3, M_PI * half, M_PI * (half + 1)})));
        }
        strips.push_back(LoftSheet(sections, false));
    }
    EXPECT_NEAR(volume_within(strips), M_PI * 9 * 50 * M_PI, 0.1);
}
TEST_F(Loft, SectionsThatShareAnEndMakeATip) {
    BV_list sections;
    for (int i = 0; i <= 8; ++i) {
        const double a = M_PI / 16 * i;
        sections.push_back(segment({0, 0, 0}, {6 * std::cos(a), 6 * std::sin(a), 0}));
    }
    const BV_ENTITY_t sheet = LoftSheet(sections, false);
    ASSERT_TRUE(BV_BODY_check(sheet).empty());
    // A quarter of a disc of radius 6: 36π / 4 = 9π mm².
    EXPECT_NEAR(BV_TOPOL_eval_mass_props(sheet).amount * 1e6, 9 * M_PI, 1e-3);
    // One section spans no surface, so the answer is null.
    EXPECT_EQ(LoftSheet(BV_list{sections[0]}, false), BV_ENTITY_null);
}

TEST_F(Loft, ASheetThatRunsThroughItselfIsNotSound) {
    const auto curl = [](double last) { // whose end comes near its beginning, or goes on through it
        BV_list rails;
        for (const double z : {0., 0.03}) {
            const Point3 points[] = {{0, 0, z},       {0.04, 0, z},    {0.06, 0.02, z},
                                     {0.04, 0.04, z}, {0.02, 0.03, z}, {0.02, last, z}};
            rails.push_back(CurveThrough(points));
        }
        return BV_BODY_check(LoftSheet(rails, false));
    };
    // Ending at y = 0.01 the curve stays above its first stretch along y = 0; ending at -0.03 it
    // cuts through that stretch near x = 0.02.
    EXPECT_TRUE(curl(0.01).empty());
    const std::vector<BV_fault> faults = curl(-0.03);
    ASSERT_EQ(faults.size(), 1u);
    EXPECT_EQ(faults[0].state, BV_FAULT::self_crossing);
}

TEST_F(Loft, AFlatSheetFillsAnOutlineGivenInAnyOrder) {
    const auto at = [](double x, double y, double z = 0) { return Point3{x, y, z} * 1e-3; };
    const Point3 points[] = {at(10, 10), at(7, 14.7), at(-1, 16), at(-9, 12), at(-10, 10)};
    const auto side = BVP_BCURVE_create_line_segment;
    const BV_ENTITY_t curved = CurveThrough(points), base = side(at(10, 0), at(-10, 0)),
                      left = side(at(-10, 0), at(-10, 10)), right = side(at(10, 0), at(10, 10));
    // The edges come neither in order round the outline nor all running the same way.
    const BV_ENTITY_t sheet = FlatSheet({base, curved, left, right});
    ASSERT_EQ(BV_BODY_ask_faces(sheet).size(), 1u);
    EXPECT_TRUE(BV_BODY_check(sheet).empty());
    // Without the curve the outline is open at the top.
    EXPECT_EQ(FlatSheet({base, left, right}), BV_ENTITY_null);
    // This outline is closed, but the corner at z = 10 lies off the plane of the others.
    EXPECT_EQ(FlatSheet({base, right, side(at(10, 10), at(-10, 3, 10)), side(at(-10, 3, 10), at(-10, 0))}),
              BV_ENTITY_null);
}
