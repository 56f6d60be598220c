// Round bars touch what they lie on along a line, with a flare on either side of it.
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/fillet/lengths.h"
#include "tests/jobs/program.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes.h"
#include "tests/shapes/shapes.h"
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <ShapeCustom.hxx>
#include <ShapeCustom_RestrictionParameters.hxx>
#include <cmath>
#include <fmt/format.h>
#include <regex>

// Each flare is filled up to where it is a leg wide. The bars run along z, and the first one lies at the origin.
TEST_F(Program, WeldsRoundBarsOnBothSides) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    constexpr double radius = 0.0081, wide = 0.0607, leg = 0.0029;
    const auto bar = [&](double at_x, double r, double length) {
        return BV_BODY_create_solid_cyl({at_x, 0, -0.05}, z, x, r, length);
    };
    const auto plate = [&](double r, double gap, double width, double length) {
        return BV_BODY_create_solid_block({0, -r - gap - 0.005, -0.05}, z, x, width, 0.01, length);
    };
    const auto beside = [](double r, double depth) { // between the bar and the line square to the way across
        return r * depth - (depth * std::sqrt(r * r - depth * depth) + r * r * std::asin(depth / r)) / 2;
    };
    const auto depth = [](double r, double width) { return std::sqrt(r * r - (r - width) * (r - width)); };
    const double on_plate = beside(radius, depth(radius, leg)), beside_bar = 2 * beside(radius, depth(radius, leg / 2));
    const struct {
        const char* name;
        double radius;
        BV_ENTITY_t other;
        double section, length;
    } cases[] = {
        {"on a wide plate as long as the bar", radius, plate(radius, 0, 0.12, 0.1), on_plate, 0.1},
        {"on a flat bar, longer than that", radius, plate(radius, 0, 0.031, 0.0733), on_plate, 0.0733},
        {"so wide that the ends of the flat bar stay near it", wide, plate(wide, 0, 0.16, 0.0733),
         beside(wide, depth(wide, leg)), 0.0733},
        {"0.03 above a plate", radius, plate(radius, 3e-5, 0.12, 0.1), on_plate + 3e-5 * depth(radius, leg), 0.1},
        {"beside another bar", radius, bar(2 * radius, radius, 0.0733), beside_bar, 0.0733}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        part("bars", {bar(0, c.radius, c.length < 0.1 ? 3 : 0.1), c.other}); // however long it is beside what is short
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " bars.prt 2.9 -o bars.prt",
                          out = seam(weld).out;
        std::smatch found;
        ASSERT_TRUE(std::regex_search(out, found, std::regex("run \\S*groove.js bars.prt .*"))) << out;
        const std::string grooved = seam(found.str()).out;
        int welds = 0;
        const std::regex volume_of("SPW\\d+  ([0-9.]+) mm3");
        for (std::sregex_iterator i(grooved.begin(), grooved.end(), volume_of), end; i != end; ++i, ++welds)
            EXPECT_NEAR(std::stod((*i)[1]), 1e9 * c.section * c.length, 0.02 * 1e9 * c.section * c.length) << grooved;
        EXPECT_EQ(welds, 2) << out << grooved;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
        EXPECT_NE(seam(found.str()).err.find("all is welded already"), std::string::npos); // not twice in one place
    }
}

// Some systems write a bar as a surface that only comes near a cylinder. In its flare there are
// 9.3 * d - (d * (9.3 - 2.7) + 9.3^2 * asin(d / 9.3)) / 2 mm2, with d^2 = 9.3^2 - 6.6^2, for each of 117 mm.
TEST_F(Program, WeldsABarThatIsToldAsAFreeForm) {
    const Vector3 x = Vector3{2, -1, 2} * (1 / 3.), y = Vector3{2, 2, -1} * (1 / 3.), z = cross(x, y); // placed aslant
    const BV_ENTITY_t bar = BV_BODY_create_solid_cyl(Point3{} + z * 0.0093, x, y, 0.0093, 0.117);
    const Handle(ShapeCustom_RestrictionParameters) all = new ShapeCustom_RestrictionParameters;
    const TopoDS_Shape near =
        ShapeCustom::BSplineRestriction(BRepBuilderAPI_NurbsConvert(occ_shape(bar), true).Shape(), 2e-6, 1e-5, 3, 60,
                                        GeomAbs_C1, GeomAbs_C1, true, true, all);
    part("bar",
         {BV_BODY_create_solid_block(Point3{} - z * 0.0071 - x * 0.03, z, x, 0.4, 0.1, 0.0071), occ_new_body(near)});
    EXPECT_HOLDS(seam("show bar.prt").out, "free-form");
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " bar.prt 2.7 -o bar.prt";
    follow_commands(seam(weld).out);
    const std::string shown = seam("show bar.prt").out;
    const std::regex groove(R"(([\d.]+) mm3 .* type GROOVE-FLARED BEVEL)");
    const double deep = std::sqrt(9.3 * 9.3 - 6.6 * 6.6),
                 section = 9.3 * deep - (deep * 6.6 + 9.3 * 9.3 * std::asin(deep / 9.3)) / 2;
    const std::sregex_iterator first(shown.begin(), shown.end(), groove), none;
    EXPECT_EQ(std::distance(first, none), 2) << shown;
    for (auto found = first; found != none; ++found)
        EXPECT_NEAR(std::stod(found->str(1)), section * 117, 0.01 * section * 117) << shown;
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// A bar overhangs the edge of its plate. With 4 mm between that and the line along which they touch, there is a groove
// on either side. With 2 the bar is 0.2 above the edge: there a fillet closes the corner, and no groove lies behind it.
TEST_F(Program, WeldsABarOnceOnEachSideAtTheEdgeOfItsPlate) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    for (const auto& [beside, grooves, fillets] : {std::array{4, 2, 0}, {2, 1, 1}}) {
        SCOPED_TRACE(beside);
        part("edge", {BV_BODY_create_solid_cyl({0, 0, -0.05}, z, x, 0.01, 0.1),
                      BV_BODY_create_solid_block({beside / 1e3 - 0.03, -0.015, -0.05}, z, x, 0.06, 0.01, 0.1)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " edge.prt 2.3 -o edge.prt";
        follow_commands(seam(weld).out);
        const std::string shown = seam("show edge.prt").out;
        const auto count = [&](const char* type) {
            const std::regex found(type);
            return std::distance(std::sregex_iterator(shown.begin(), shown.end(), found), {});
        };
        EXPECT_EQ(count("type GROOVE-FLARED"), grooves) << shown;
        EXPECT_EQ(count("type Fillet"), fillets) << shown;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The plate ends 6 beside the line along which they touch. There the flare holds 60 - (6 * 8 + 100 * asin(0.6)) / 2 for
// each of 100 mm.
TEST_F(Program, FillsTheNarrowerFlareOfABarAsDeepAsItIs) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    part("bars", {BV_BODY_create_solid_cyl({0, 0, -0.05}, z, x, 0.01, 0.1),
                  BV_BODY_create_solid_block({-0.024, -0.015, -0.05}, z, x, 0.06, 0.01, 0.1)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " bars.prt 2 -o bars.prt").out;
    std::smatch found;
    ASSERT_TRUE(std::regex_search(out, found, std::regex("run \\S*groove.js bars.prt .*"))) << out;
    EXPECT_HOLDS(seam(found.str()).out, "SPW2  382.49");
}

// With 0.25 of play. Each third of 15 steps round the bore lies above an edge between two triangles of the rod.
TEST_F(Program, WeldsAWasherToItsRodWhateverTheLeg) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    for (const char* leg : {"2", "2.2", "2.3"}) {
        const BV_ENTITY_t washer = BV_BODY_create_solid_cyl({0, 0, 0.04}, z, x, 0.015, 0.0031);
        BV_BODY_boolean_2(washer, {BV_BODY_create_solid_cyl({}, z, x, 0.00525, 0.1)}, {BV_subtract});
        part("washer", {BV_BODY_create_solid_cyl({}, z, x, 0.005, 0.1), washer});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " washer.prt " + leg).out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 2U) << out;
        for (const double length : lengths) EXPECT_NEAR(length, 31.416, 0.01) << out; // 2 pi 5
    }
}

// A bar of 30 lies in an angle. Beside either leg its flares are 3 wide where they are 9 deep: 9^2 + 12^2 = 15^2. Up to
// there each has 15 * 9 - (9 * 12 + 15^2 * asin(9 / 15)) / 2 = 8.606 mm2, along 400 mm.
TEST_F(Program, WeldsABarInAnAngleToBothOfItsLegs) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const BV_ENTITY_t angle = BV_BODY_create_solid_block({0.03, 0.003, 0}, z, x, 0.06, 0.006, 0.4);
    BV_BODY_boolean_2(angle, {BV_BODY_create_solid_block({0.003, 0.03, 0}, z, x, 0.006, 0.06, 0.4)}, {BV_unite});
    part("angle", {angle, BV_BODY_create_solid_cyl({0.021, 0.021, 0}, z, x, 0.015, 0.4)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " angle.prt 3").out;
    std::smatch found;
    ASSERT_TRUE(std::regex_search(out, found, std::regex("run \\S*groove.js angle.prt .*"))) << out;
    const std::string grooved = seam(found.str()).out;
    const std::regex volume_of("SPW\\d+  ([0-9.]+) mm3");
    int welds = 0;
    for (std::sregex_iterator i(grooved.begin(), grooved.end(), volume_of), none; i != none; ++i, ++welds)
        EXPECT_NEAR(std::stod(i->str(1)), 8.606 * 400, 1) << grooved;
    EXPECT_EQ(welds, 4) << grooved;
}

// A square bar ends at the edge of a flat or of another bar, flush with both its sides or, as it is thinner, with one.
// The bar is bevelled, as a rung is: beside a flat on both sides, as deep as that is thick, and beside a bar right
// through, or half of that where its far side has a fillet.
TEST_F(Program, BevelsBarsThatEndFlushAtARail) {
    constexpr double width = 26.3;
    const struct {
        double thick, bar, deep;
        int grooves;
    } cases[] = {{7.1, width, 7.1, 2}, {width, width, width, 1}, {width, 16.1, 8.05, 1}};
    for (const auto& [thick, bar, deep, grooves] : cases) {
        part("rail",
             {shapes::box({0, 0, 0}, {thick, 401, width}), shapes::box({thick, 120, 0}, {190, 120 + bar, bar})});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " rail.prt 3.3 -o rail.prt";
        follow_commands(seam(weld).out);
        const std::string shown = seam("show rail.prt").out;
        const std::regex groove(R"(([\d.]+) mm3 .* type GROOVE-BEVEL)");
        const std::sregex_iterator first(shown.begin(), shown.end(), groove), none;
        EXPECT_EQ(std::distance(first, none), grooves) << shown;
        for (auto found = first; found != none; ++found)
            EXPECT_NEAR(std::stod(found->str(1)), bar * deep * deep / 2, 0.1) << shown;
        EXPECT_HOLDS(shown, fmt::format("solid  {:.6g} mm3", thick * 401 * width)); // the rail
    }
}
