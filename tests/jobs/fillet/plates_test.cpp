// Plates, ribs and webs are welded at each of their joints, beside what else stands there.
#include "host/kernel/exchange.h"
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/fillet/lengths.h"
#include "tests/jobs/program.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes.h"
#include "tests/shapes/shapes.h"
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <numbers>
#include <regex>

using namespace shapes;

// A web with snipes and a mouse hole, and a square column, on one plate.
TEST_F(Program, WeldsEveryTeeJointOnceAndOneStretchOfIt) {
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0.15, 0.1, 0}, {0, 0, 1}, {1, 0, 0}, 0.3, 0.2, 0.01),
                      web = BV_BODY_create_solid_block({0.115, 0.05, 0.01}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.008, 0.1),
                      hole = BV_BODY_create_solid_cyl({0.09, 0, 0.01}, {0, 1, 0}, {1, 0, 0}, 0.02, 0.1),
                      snipe = BV_BODY_create_solid_block({0.195, 0.05, 0.01}, {1, 0, -1}, {0, 1, 0}, 0.1, 0.1, 0.1),
                      column = BV_BODY_create_solid_block({0.06, 0.13, 0.01}, {0, 0, 1}, {1, 0, 0}, 0.05, 0.05, 0.1);
    BV_BODY_boolean_2(web, hole, {BV_subtract});
    BV_BODY_boolean_2(web, snipe, {BV_subtract});
    part("frame", {plate, web, column});
    const std::string script = "run " + in_tree("app/scripts/fillet.js") + " ";
    Outcome o = seam(script + "frame.prt 5 -o all.prt --journal all.js");
    EXPECT_EQ(o.out, "welded SPW1  1062.5 mm3  85 mm long\nwelded SPW2  687.5 mm3  55 mm long\n"
                     "welded SPW3  1062.5 mm3  85 mm long\nwelded SPW4  687.5 mm3  55 mm long\n"
                     "welded SPW5  2630.9 mm3  200 mm long\n")
        << o.err;
    // The journal finds the stretches again where the frame lies elsewhere.
    for (const BV_ENTITY_t body : {plate, web, column})
        BV_BODY_transform(body, BV_TRANSF_create_translation({0.4137, -0.1, 0.02}));
    part("moved", {plate, web, column});
    seam("run all.js moved.prt -o moved.prt");
    const auto welds_of = [&](const std::string& part) {
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " " + part + " table").out;
        return table.substr(0, table.find("SPW1: note")); // which says where the other stretch lies
    };
    EXPECT_EQ(welds_of("moved.prt"), welds_of("all.prt"));
    for (const std::string leg : {"5", "6.3"}) {
        o = seam(script + "all.prt " + leg);
        EXPECT_EQ(o.out, "no new welds: there are no T-joints, or all have theirs\n") << o.err;
    }

    o = seam(script + "frame.prt O2/F.6 O3/F.4 5 30,54,10 -o left.prt");
    EXPECT_EQ(o.out, "welded SPW1  687.5 mm3  55 mm long\n") << o.err;
    o = seam(script + "left.prt O2/F.6 O3/F.4 5 150,54,10 -o both.prt");
    EXPECT_EQ(o.out, "welded SPW2  1062.5 mm3  85 mm long\n") << o.err;
    o = seam(script + "both.prt O2/F.6 O3/F.4 5 150,54,10 -o twice.prt");
    EXPECT_HOLDS(o.err, "welded already");
}

// Its welds are as long as its flat sides, and go round no corner.
TEST_F(Program, WeldsADeburredRibAlikeOnBothSides) {
    const double length = 203.7;
    for (const auto& [thickness, broken, leg] :
         {std::array{7.9, 0.4, 4.}, {12.3, 0.7, 4.}, {31., 1.1, 7.3}, {61., 2.3, 13.1}}) {
        const BV_ENTITY_t plate = BV_BODY_create_solid_block({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.3, 0.2, 0.01),
                          rib = BV_BODY_create_solid_block({0, 0, 0.01}, {0, 0, 1}, {1, 0, 0}, length / 1000,
                                                           thickness / 1000, 0.18);
        for (const double x : {-1, 1})
            for (const double y : {-1, 1}) {
                const Vector3 out = Vector3{x, y, 0} * std::sqrt(0.5);
                const Point3 edge{x * length / 2000, y * thickness / 2000, 0.005};
                BV_BODY_boolean_2(rib,
                                  BV_BODY_create_solid_block(edge + out * (0.005 - broken / 1000 * std::sqrt(0.5)),
                                                             {0, 0, 1}, out, 0.01, 0.01, 0.2),
                                  {BV_subtract});
            }
        part("rib", {plate, rib});
        const std::string told = seam(fmt::format("run {} rib.prt {}", in_tree("app/scripts/fillet.js"), leg)).out;
        const std::string side = fmt::format("  {:g} mm long\n", length - 2 * broken);
        EXPECT_EQ(lengths_in(told).size(), 2U) << told;
        EXPECT_EQ(told.find("corners stay open") != told.npos, thickness > 3 * leg) << told; // at its ends
        EXPECT_NE(told.find(side), told.rfind(side)) << told;
    }
}

// The rib is deburred all round, and its foot is flush with that of the block.
TEST_F(Program, WeldsADeburredRibToTheBlockAtWhichItEnds) {
    const Vector3 size{0.094, 0.0117, 0.0513};
    const double broken = 0.0007;
    for (const auto& [height, length] : {std::pair{0.066, 49.9}, {0.041, 40.3}}) {
        const BV_ENTITY_t block = BV_BODY_create_solid_block({-0.05, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.08, height),
                          rib = BV_BODY_create_solid_block({size.x / 2, 0, 0}, {0, 0, 1}, {1, 0, 0}, size.x, size.y,
                                                           size.z);
        for (const Vector3& out : {Vector3{-1, 1, 0},
                                   {-1, -1, 0},
                                   {-1, 0, 1},
                                   {-1, 0, -1},
                                   {0, 1, 1},
                                   {0, 1, -1},
                                   {0, -1, 1},
                                   {0, -1, -1}}) {
            const Point3 edge{size.x / 2 * (1 + out.x), size.y / 2 * out.y, size.z / 2 * (1 + out.z)};
            const Vector3 along{1 - std::abs(out.x), 1 - std::abs(out.y), 1 - std::abs(out.z)};
            BV_BODY_boolean_2(rib, BV_BODY_create_solid_block(edge - out * (broken / 2), out, along, 0.2, 0.01, 0.01),
                              {BV_subtract});
        }
        part("bracket", {block, rib});
        EXPECT_EQ(seam("run " + in_tree("app/scripts/fillet.js") + " bracket.prt 4").out,
                  fmt::format("welded SPW1  {0:g} mm3  {1:g} mm long\nwelded SPW2  {0:g} mm3  {1:g} mm long\n",
                              length * 8, length));
        EXPECT_EQ(seam("run " + in_tree("app/scripts/joints.js") + " bracket.prt").out,
                  fmt::format("T-joint  bracket_0  {:g} mm  O3, O2\n", length));
    }
}

// The bevels of plates in line were modelled: above or below.
TEST_F(Program, NamesTheGrooveWeldThatFillsModelledBevels) {
    const double length = 0.1331, thickness = 0.0117, depth = 0.0094, width = depth / std::sqrt(3);
    for (const double up : {1, -1}) {
        std::vector<BV_ENTITY_t> plates;
        for (const double side : {1, -1}) {
            plates.push_back(BV_BODY_create_solid_block({side * 0.05, 0, -up * thickness / 2}, {0, 0, up}, {1, 0, 0},
                                                        0.1, length, thickness));
            BV_BODY_boolean_2(plates.back(),
                              BV_BODY_create_solid_block({side * width / 2, 0, up * (thickness - depth) / 2},
                                                         {-side * depth, 0, up * width}, {0, 1, 0}, 0.2, 0.05, 0.05),
                              {BV_subtract});
        }
        part("bevelled", {plates[0], plates[1]});
        const std::string told = seam("run " + in_tree("app/scripts/fillet.js") + " bevelled.prt 4").out;
        EXPECT_EQ(follow_commands(told).size(), 1u) << told;
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " bevelled.prt table").out;
        ASSERT_NE(table.find("133.1 mm"), std::string::npos) << table;
        EXPECT_NEAR(std::stod(table.substr(table.find("133.1 mm") + 8)), depth * width * length * 1e9, 0.2);
    }
}

// Their root is no corner for a fillet, whatever their land is, and unequal plates are filled from corner to corner.
TEST_F(Program, FillsModelledBevelsWithTheirGrooveWeldOnly) {
    const struct {
        double first, second, land, gap; // how thick both plates are
        std::array<double, 2> angle;
    } cases[] = {{12.3, 12.3, 2.1, 0, {30, 30}}, {12.3, 12.3, 0, 0, {30, 30}},   {12.3, 12.3, 2.1, 0, {45, 45}},
                 {11.7, 11.7, 0, 0, {0, 45}},    {11.9, 20.2, 2.1, 0, {30, 30}}, {11.9, 20.2, 2.1, 0.4, {30, 30}},
                 {10.3, 10.3, 1.6, 0, {10, 10}}, {24.3, 24.3, 2.1, 0, {8, 8}}};
    const double length = 93.1;
    for (const auto& [first, second, land, gap, angle] : cases) {
        SCOPED_TRACE(testing::Message() << second << ' ' << land << ' ' << gap << ' ' << angle[1]);
        const std::array thick{first, second};
        std::array<double, 2> top{}; // how far the corner of each plate lies behind its land
        std::vector<BV_ENTITY_t> plates;
        for (const int i : {0, 1}) {
            top[i] = (thick[i] - land) * std::tan(angle[i] * M_PI / 180);
            const auto p = [&](double x, double z) { return Point3{(i ? 1 : -1) * (gap / 2 + x), 0, z} * 1e-3; };
            std::vector<Point3> outline{p(0, 0), p(150, 0), p(150, thick[i]), p(top[i], thick[i])};
            if (land > 0) outline.push_back(p(0, land));
            plates.push_back(shapes::prism(outline, {0, length * 1e-3, 0}));
        }
        part("bevelled", {plates[0], plates[1]});
        const std::string script = "run " + in_tree("app/scripts/fillet.js") + " bevelled.prt 4 -o bevelled.prt",
                          told = seam(script).out;
        EXPECT_TRUE(told.starts_with("O2 and O3 lie in line, and take a groove weld:")) << told;
        EXPECT_EQ(follow_commands(told).size(), 1u) << told;
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " bevelled.prt table").out;
        const std::size_t at = table.find("93.1 mm");
        ASSERT_NE(at, std::string::npos) << table;
        // The gap up to the lands, and above them two triangles that share the line from one land to the other corner.
        const double up = first - land, its = second - land,
                     area = gap * land + gap * its / 2 + (top[0] * its + up * (gap + top[1])) / 2;
        EXPECT_NEAR(std::stod(table.substr(at + 7)), area * length, 0.5) << table;
        EXPECT_HOLDS(seam(script).out, "no new welds");
    }
}

// They touch along their bore only, and open outside.
TEST_F(Program, NamesTheGrooveOfPipesThatAreBevelledDownToTheirBore) {
    const double radius = 84.15, wall = 8.1, lean = 25, length = 100, narrow = wall * std::tan(lean * M_PI / 180);
    BV_list pipes;
    for (const double side : {1, -1}) {
        const Vector3 x{side, 0, 0}, y{0, 1, 0};
        pipes.push_back(BV_BODY_create_solid_cyl(Point3{} + x * (narrow * 1e-3), x, y, radius * 1e-3, length * 1e-3));
        BV_BODY_boolean_2(pipes.back(),
                          BV_BODY_create_solid_cone(Point3{} + x * (narrow * 1e-3), -x, y, radius * 1e-3, narrow * 1e-3,
                                                    -(90 - lean) * M_PI / 180),
                          {BV_unite});
        BV_BODY_boolean_2(pipes.back(), BV_BODY_create_solid_cyl({}, x, y, (radius - wall) * 1e-3, 2 * length * 1e-3),
                          {BV_subtract});
    }
    part("pipes", pipes);
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/joints.js") + " pipes.prt").out, "Butt  pipes_0");
    const std::string told = seam("run " + in_tree("app/scripts/fillet.js") + " pipes.prt 4 -o pipes.prt").out;
    EXPECT_EQ(follow_commands(told).size(), 1u) << told;
    // A triangle that turns about the axis, with its centre at a third of the wall from outside.
    const double volume = narrow * wall * 2 * M_PI * (radius - wall / 3);
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/information.js") + " pipes.prt table").out,
                 fmt::format("{:.5g}", volume));
}

// No rounding leads from one side to the next, and yet the weld goes all round.
TEST_F(Program, NamesTheGrooveOfBevelledTubesWithSharpCorners) {
    const double width = 60, wall = 5, bevel = 4;
    const Vector3 x{1e-3, 0, 0}, y{0, 1e-3, 0}, z{0, 0, 1e-3};
    BV_list tubes;
    for (const double side : {1, -1}) {
        const auto bar = [&](double size) {
            return BV_BODY_create_solid_block({}, x * (side * 1e3), {0, 1, 0}, size * 1e-3, size * 1e-3, 0.3);
        };
        tubes.push_back(bar(width));
        for (const Vector3& out : {y, z, -y, -z}) {
            const Vector3 along = cross(x, out) * 1e3;
            const Point3 corner = Point3{} + out * (width / 2) - along * width;
            BV_BODY_boolean_2(
                tubes.back(),
                {shapes::prism({corner, corner + x * (side * bevel), corner - out * bevel}, along * (2 * width))},
                {BV_subtract});
        }
        BV_BODY_boolean_2(tubes.back(), {bar(width - 2 * wall)}, {BV_subtract});
    }
    part("tubes", tubes);
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tubes.prt 3 -o tubes.prt";
    EXPECT_EQ(follow_commands(seam(weld).out).size(), 1u);
    // A triangle that goes round with its centre at a third of the bevel from outside.
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/information.js") + " tubes.prt table").out,
                 fmt::format("{:.4g}", bevel * bevel * 4 * (width - 2 * bevel / 3)));
    EXPECT_HOLDS(seam(weld).out, "no new welds");
}

// The other side is upright, and has its fillet. Where both are bevelled each has a groove, and over a broken edge the
// fillet is as large as below a square plate.
TEST_F(Program, FillsTheModelledBevelsOfAStandingPlateWithGrooveWelds) {
    constexpr double thick = 13.9, length = 96.3, leg = 4.2;
    const struct {
        double deep, angle;
        int sides;
    } cases[] = {{12.2, 45, 1}, {thick, 37, 1}, {6.1, 50, 2}, {2.9, 45, 2}};
    for (const auto& [deep, angle, sides] : cases) {
        SCOPED_TRACE(testing::Message() << deep << ' ' << sides);
        const double high = deep * std::tan(angle * M_PI / 180);
        const auto p = [](double x, double z) { return Point3{x, 0, z} * 1e-3; };
        std::vector<Point3> outline{p(thick, high), p(thick, 80), p(0, 80)};
        if (sides == 2) outline.push_back(p(0, high));
        outline.push_back(p(sides == 2 ? deep : 0, 0));
        if (deep < thick) outline.push_back(p(thick - deep, 0));
        part("web", {BV_BODY_create_solid_block(p(0, -17), {0, 1, 0}, {1, 0, 0}, 0.2, 0.034, length * 1e-3),
                     shapes::prism(outline, {0, length * 1e-3, 0})});
        const std::string script = fmt::format("run {} web.prt {} -o web.prt", in_tree("app/scripts/fillet.js"), leg),
                          told = seam(script).out;
        const bool is_broken = deep < leg;
        const std::vector<double> fillets = lengths_in(told);
        EXPECT_EQ(fillets, std::vector<double>(is_broken ? 2 : 2 - sides, length)) << told;
        EXPECT_EQ(follow_commands(told).size(), is_broken ? 0u : 1u) << told;
        const std::string shown = seam("show web.prt").out;
        const std::regex volume("([\\d.]+) mm3 .* type (GROOVE|Fillet)");
        std::size_t welds = 0;
        for (std::sregex_iterator i(shown.begin(), shown.end(), volume), none; i != none; ++i, ++welds) {
            const double due = (i->str(2) == "GROOVE" ? deep * high : leg * leg) / 2 * length;
            EXPECT_NEAR(std::stod(i->str(1)), due, 1e-3 * due) << shown;
        }
        EXPECT_EQ(welds, 2u) << shown;
        EXPECT_HOLDS(seam(script).out, "no new welds");
    }
}

// Between the sides of such plates lie their bevels, also a shallow one below a deep one, or edges that were broken.
TEST_F(Program, NamesTheGroovesOfPlatesInLineThatAreBevelledFromBothSides) {
    const double thickness = 11.7, length = 133.1;
    struct Bevel {
        double depth, angle;
        double area() const { return depth * depth * std::tan(angle * M_PI / 180); } // in both plates
    };
    const struct {
        Bevel above, below;
        std::size_t commands;
    } cases[] = {
        {{0.9, 45}, {0.9, 45}, 1}, {{5.3, 30}, {4.9, 30}, 1}, {{8.2, 30}, {2.3, 30}, 1}, {{2.9, 25}, {7.7, 30}, 2}};
    for (const auto& [above, below, commands] : cases) {
        SCOPED_TRACE(above.depth);
        std::vector<BV_ENTITY_t> plates;
        for (const double side : {1, -1}) {
            const auto p = [&](double x, double z) { return Point3{side * x, 0, z} * 1e-3; };
            const auto back = [](const Bevel& b) { return b.depth * std::tan(b.angle * M_PI / 180); };
            plates.push_back(shapes::prism({p(100, 0), p(100, thickness), p(back(above), thickness),
                                            p(0, thickness - above.depth), p(0, below.depth), p(back(below), 0)},
                                           {0, length * 1e-3, 0}));
        }
        part("cross", plates);
        const std::string joints = seam("run " + in_tree("app/scripts/joints.js") + " cross.prt").out;
        EXPECT_HOLDS(joints, "no new joints\nO2 and O3 lie in line between bevels or broken edges and get no joint");
        const std::string told = seam("run " + in_tree("app/scripts/fillet.js") + " cross.prt 4").out;
        EXPECT_HOLDS(told, "O2 and O3 lie in line, and take a groove weld:");
        EXPECT_EQ(follow_commands(told).size(), commands) << told;
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " cross.prt table").out;
        double volume = 0;
        for (std::size_t at = 0; (at = table.find("133.1 mm", at)) < table.find("Total");)
            volume += std::stod(table.substr(at += 8));
        const bool is_broken = above.depth < 1; // where a V of 60 degrees takes the whole thickness
        const double area = is_broken ? thickness * thickness / std::sqrt(3) : above.area() + below.area();
        EXPECT_NEAR(volume, area * length, 0.3) << table;
    }
}

TEST_F(Program, WeldsPlatesThatDoNotQuiteTouch) {
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.2, 0.01),
                      web = BV_BODY_create_solid_block({0, 0, 0.01043}, {0, 0, 1}, {1, 0, 0}, 0.137, 0.008, 0.1);
    part("tee", {plate, web});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 4 -o welded.prt").out,
              "welded SPW1  1096 mm3  137 mm long\nwelded SPW2  1096 mm3  137 mm long\n");

    // A web that is farther away counts as none that belongs there, unless its faces are named.
    part("apart", {plate, BV_BODY_create_solid_block({0, 0, 0.01093}, {0, 0, 1}, {1, 0, 0}, 0.137, 0.008, 0.1)});
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/fillet.js") + " apart.prt 4 -o apart.prt").out,
                 "not welded: O2 and O3: they lie 0.93 mm apart;");
    part("alone", {plate, BV_BODY_create_solid_block({0, 0, 0.0173}, {0, 0, 1}, {1, 0, 0}, 0.137, 0.008, 0.1)});
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/fillet.js") + " alone.prt 4").out,
                 "not welded: O2 and O3: they lie 7.3 mm apart;");
}

// Told as a free form, whose lines of parameters run together at the top.
TEST_F(Program, WeldsAFreeFormHeadRoundItsRim) {
    const double radius = 0.0637, low = 0.0399;
    const BV_ENTITY_t head = BV_BODY_create_solid_sphere({}, Z, X, radius);
    BV_BODY_boolean_2(head, BV_BODY_create_solid_sphere({}, Z, X, radius - 0.0042), {BV_subtract});
    BV_BODY_boolean_2(head, BV_BODY_create_solid_block({0, 0, low - 1}, Z, X, 1, 1, 1), {BV_subtract});
    part("head", {BV_BODY_create_solid_block({0.0025, 0.0025, low - 0.0073}, Z, X, 0.1443, 0.1483, 0.0073),
                  occ_new_body(BRepBuilderAPI_NurbsConvert(occ_shape(head), true).Shape())});
    const std::vector<double> lengths =
        lengths_in(seam("run " + in_tree("app/scripts/fillet.js") + " head.prt 2.7 -o head.prt").out);
    ASSERT_EQ(lengths.size(), 1U);
    EXPECT_NEAR(lengths[0], 2e3 * std::numbers::pi * std::sqrt(radius * radius - low * low), 0.1);
}

TEST_F(Program, NamesSheetsBesideTheSolidsThatItWelds) {
    part("tee", {BV_BODY_create_solid_block({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.2, 0.01),
                 BV_BODY_create_solid_block({0, 0, 0.01}, {0, 0, 1}, {1, 0, 0}, 0.137, 0.008, 0.1),
                 shapes::free_form_panel(0.3, 0.03)});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 4 -o tee.prt").out,
              "welded SPW1  1096 mm3  137 mm long\nwelded SPW2  1096 mm3  137 mm long\n"
              "sheets are not welded, only solids: O4\n");
}

// The tread rests on a cleat, and ends short of the stringer to which that is welded.
TEST_F(Program, NamesATreadThatEndsShortOfItsStringer) {
    const auto box = [](double from_x, double to_x, double y, double z, double width, double height) {
        return BV_BODY_create_solid_block({(from_x + to_x) / 2e3, y / 1e3, z / 1e3}, {0, 0, 1}, {1, 0, 0},
                                          (to_x - from_x) / 1e3, width / 1e3, height / 1e3);
    };
    for (const auto& [gap, is_named] : {std::pair{1.47, true}, {3.9, true}, {7.3, false}}) {
        part("stair",
             {box(-9.3, 0, 0, -100, 261, 300), box(0, 61.7, 0, -7.1, 57.3, 7.1), box(gap, 803, 0, 0, 247, 23.9)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " stair.prt ",
                          out = seam(weld + "4.3").out;
        EXPECT_EQ(out.find(fmt::format("not welded: O2 and O4: they lie {:.2g} mm apart;", gap)) != out.npos, is_named)
            << gap << out;
        if (is_named) { EXPECT_EQ(lengths_in(seam(weld + "O2/F.2 O4/F.6 4.3").out), std::vector{247.}) << gap; }
    }
}

// Each stands on the other with the walls of its notch, right beside the place where the other stands on it.
TEST_F(Program, WeldsAllCornersOfPlatesThatCrossInNotches) {
    const auto block = [](double x, double y, double z, double bottom) {
        return BV_BODY_create_solid_block({0, 0, bottom}, {0, 0, 1}, {1, 0, 0}, x, y, z);
    };
    for (const double notch : {0.0317, 0.0739}) {
        const BV_ENTITY_t lower = block(0.31, 0.0083, 0.1193, 0), upper = block(0.0111, 0.27, 0.1193, 0);
        BV_BODY_boolean_2(lower, block(0.0111, 0.1, 0.2, notch), {BV_subtract});
        BV_BODY_boolean_2(upper, block(0.1, 0.0083, 0.2, notch - 0.2), {BV_subtract});
        part("cross", {lower, upper});
        const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " cross.prt 4.7 -o welded.prt");
        EXPECT_EQ(lengths_in(o.out), std::vector(4, 119.3)) << o.out << o.err;
    }
}

// A rib stands on a plate, and with a step in its foot on a pad there, up whose border its welds run. Its ends stay
// free. Its foot is flush with that of the pad, where both lie on the plate, and no groove weld goes there.
TEST_F(Program, WeldsARibThatStepsOntoAPad) {
    const auto block = [](double x0, double x1, double y, double thick, double z0, double z1) { // round a middle in y
        return BV_BODY_create_solid_block({(x0 + x1) / 2, y, z0}, {0, 0, 1}, {1, 0, 0}, x1 - x0, thick, z1 - z0);
    };
    for (const auto& [thick, high] : {std::pair{11.1, 21.7}, {12.3, 8.9}}) {
        const BV_ENTITY_t plate = block(0, 0.42, 0, 0.26, -0.016, 0), pad = block(0.06, 0.26, 0, 0.18, 0, high / 1e3),
                          rib = block(0.1431, 0.3502, 0.0113, thick / 1e3, 0, 0.08);
        BV_BODY_boolean_2(rib, block(0.1, 0.26, 0, 0.1, -0.1, high / 1e3), {BV_subtract});
        part("step", {plate, pad, rib});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " step.prt 4.7 -o step.prt",
                          out = seam(weld).out;
        const std::vector found = lengths_in(out), // on the plate, on the pad, and round the pad
            wanted{90.2, 90.2, 116.9 + high, 116.9 + high, 2 * (200 + 180) - thick};
        ASSERT_EQ(found.size(), wanted.size()) << out;
        for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], wanted[i], 1e-3) << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// A flat bar on edge fits over the step between two thicknesses of a deck, up which a short corner leads.
TEST_F(Program, WeldsABarThatIsFittedOverAStepOnBothSides) {
    const auto block = [](double x0, double x1, double thick, double z0, double z1) {
        return BV_BODY_create_solid_block({(x0 + x1) / 2e3, 0.0013, z0 / 1e3}, {0, 0, 1}, {1, 0, 0}, (x1 - x0) / 1e3,
                                          thick / 1e3, (z1 - z0) / 1e3);
    };
    for (const double step : {2.3, 7.1}) {
        const BV_ENTITY_t bar = block(-253.7, 311.3, 7.9, -step, 81);
        BV_BODY_boolean_2(bar, block(-400, 0, 50, -50, 0), {BV_subtract});
        part("deck", {block(-400, 0, 200, -23.1, 0), block(0, 400, 200, -23.1, -step), bar});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " deck.prt 4.1").out;
        const std::vector found = lengths_in(out), wanted{253.7 + step, 253.7 + step, 311.3, 311.3};
        ASSERT_EQ(found.size(), wanted.size()) << out;
        for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], wanted[i], 1e-3) << out;
    }
}

// Its notch fits over the pad, or has some play. Where that is narrow, there is a corner at each end of the pad, too.
TEST_F(Program, WeldsARibThatIsNotchedOverAPad) {
    const auto block = [](double long_x, double long_y, double z0, double z1) { // round a middle in x and y
        return BV_BODY_create_solid_block({0, 0, z0 / 1e3}, {0, 0, 1}, {1, 0, 0}, long_x / 1e3, long_y / 1e3,
                                          (z1 - z0) / 1e3);
    };
    for (const auto& [thick, play, length] : {std::tuple{9.1, 0., 91.7 + 2 * 9.1},
                                              {6.3, 0., 91.7 + 2 * 6.3},
                                              {9.1, 0.31, 91.7 + 2 * 9.1},
                                              {9.1, 1.3, 91.7}}) {
        SCOPED_TRACE(fmt::format("{} thick, {} of play", thick, play));
        const BV_ENTITY_t rib = block(241.3, 8.3, 0, 70);
        BV_BODY_boolean_2(rib, block(91.7 + 2 * play, 20, -10, thick), {BV_subtract});
        part("notched", {block(91.7, 83, 0, thick), rib});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " notched.prt 3.9 -o notched.prt",
                          out = seam(weld).out;
        const std::vector<double> found = lengths_in(out);
        ASSERT_EQ(found.size(), 2u) << out;
        for (const double is : found) EXPECT_NEAR(is, length, 1e-3) << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The wall of the tube is about as thick as the leg is long, and its end no chamfer.
TEST_F(Program, WeldsASlottedTubeToItsGusset) {
    constexpr double outer = 44.45, inner = 39.7, half = 5.9, deep = 97.3; // in millimetres
    const Vector3 z{0, 0, 1}, x{1, 0, 0};
    const auto gusset = [&] { return BV_BODY_create_solid_block({0, 0, 0}, z, x, 0.18, 2e-3 * half, 0.16); };
    const Point3 foot{0, 0, 0.16 - deep / 1000};
    const BV_ENTITY_t tube = BV_BODY_create_solid_cyl(foot, z, x, outer / 1000, 0.4);
    BV_BODY_boolean_2(tube, BV_BODY_create_solid_cyl(foot - z * 0.1, z, x, inner / 1000, 0.6), {BV_subtract});
    BV_BODY_boolean_2(tube, gusset(), {BV_subtract});
    part("knife", {gusset(), tube});
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " knife.prt 5 -o welded.prt");
    const std::vector<double> found = lengths_in(o.out);
    ASSERT_EQ(found.size(), 2u) << o.out << o.err;
    const double above = 2 * outer * std::asin(half / outer);
    for (const double length : found) EXPECT_NEAR(length, 2 * deep + above, 2e-3) << o.out;
}

// A rib in a profile with a filled root, as rolled ones have: the rib is sniped there, and stands on two faces that do
// not meet. No weld goes on over the snipe, though a leg of 5 would reach over a gap of 4.2.
TEST_F(Program, WeldsARibToEachFaceOfAProfile) {
    for (const double snipes : {0.0225, 0.0195}) {
        const Point3 middle{0.075, 0.0165, 0.0165}, of_snipe{0.07, snipes, snipes};
        const Vector3 into_root{0, -1, -1}, x{1, 0, 0}, z{0, 0, 1};
        const BV_ENTITY_t profile = BV_BODY_create_solid_block({0.075, 0.05, 0}, z, x, 0.15, 0.1, 0.11),
                          hollow = BV_BODY_create_solid_block({0.075, 0.06, 0.01}, z, x, 0.2, 0.1, 0.2),
                          root = BV_BODY_create_solid_block(middle, into_root, x, 0.3, 0.3, 0.05),
                          rib = BV_BODY_create_solid_block({0.07, 0.05, 0.01}, z, x, 0.008, 0.08, 0.07),
                          snipe = BV_BODY_create_solid_block(of_snipe, into_root, x, 0.3, 0.3, 0.05);
        BV_BODY_boolean_2(hollow, root, {BV_subtract});
        BV_BODY_boolean_2(profile, hollow, {BV_subtract});
        BV_BODY_boolean_2(rib, snipe, {BV_subtract});
        part("rib", {profile, rib});
        const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " rib.prt 5");
        const double from = 2e3 * snipes - 10; // where the snipe meets either face
        const std::vector<double> lengths = lengths_in(o.out);
        ASSERT_EQ(lengths.size(), 4U) << o.out << o.err;
        for (const int i : {0, 1}) EXPECT_NEAR(lengths[i], 80 - from, 1e-3);
        for (const int i : {2, 3}) EXPECT_NEAR(lengths[i], 90 - from, 1e-3);
    }
}

// Two plates fall away from a ridge, where their square ends leave a slit that no torch gets into. A groove fills it,
// up to a flat face between the tops of its walls; these lean by 30 degrees from the end of their plate.
TEST_F(Program, FillsTheSlitOfARidgeWithAGroove) {
    for (const auto& [thickness, fall] : {std::array{9.2, 10.}, {6.1, 20.}}) {
        const double slope = fall * std::numbers::pi / 180, wall = slope + std::numbers::pi / 6;
        const Vector3 x{1, 0, 0}, up{0, std::sin(slope), std::cos(slope)};
        std::vector<BV_ENTITY_t> halves;
        for (const int side : {-1, 1}) {
            const Vector3 out{0, side * up.y, up.z}, down{0, side * up.z, -up.y};
            halves.push_back(
                BV_BODY_create_solid_block(Point3{} + down * 0.0715, out, x, 0.303, 0.143, thickness / 1e3));
        }
        part("ridge", halves);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " ridge.prt 3.4 -o ridge.prt";
        const std::string out = seam(weld).out;
        EXPECT_EQ(out.find("SPW"), std::string::npos) << out; // below, a fillet would have hardly a throat
        std::smatch groove, laid;
        ASSERT_TRUE(std::regex_search(out, groove, std::regex("run \\S*groove.js ridge.prt .* -o ridge.prt"))) << out;
        const std::string grooved = seam(groove.str()).out;
        ASSERT_TRUE(std::regex_search(grooved, laid, std::regex("welded SPW1  ([\\d.]+) mm3"))) << grooved;
        const double high = thickness / (std::tan(wall) * up.y + up.z);
        EXPECT_NEAR(std::stod(laid[1]), high * high * std::tan(wall) * 303, 10);
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// A joist on a rail 41.3 mm wide has that much of a weld on either side, and an angle that lies there is a lap,
// wherever their other ends are.
TEST_F(Program, WeldsMembersToANarrowRailHoweverLongTheyAre) {
    for (const double length : {330., 1500., 7100.}) {
        SCOPED_TRACE(length);
        const auto rail = [] { return shapes::box({0, -150, -9.7}, {41.3, 150, 0}); };
        const double end = length - 50;
        part("joist", {rail(), shapes::box({-50, 0, 0}, {end, 7.3, 81})});
        const std::string run = "run " + in_tree("app/scripts/fillet.js");
        EXPECT_EQ(lengths_in(seam(run + " joist.prt 3.3").out), (std::vector{41.3, 41.3}));
        const BV_ENTITY_t angle = shapes::box({-50, 0, 0}, {end, 50.7, 50.7});
        BV_BODY_boolean_2(angle, {shapes::box({-99, 5.3, 5.3}, {2 * end, 99, 99})}, {BV_subtract});
        part("angle", {rail(), angle});
        EXPECT_TRUE(seam(run + " angle.prt 3.3").out.starts_with("laps are not welded: O2 and O3;"));
    }
}

// A joist fits into a channel, flush with its end: 105.4 along the web and 47.6 along either flange. Where two of these
// welds cross, a third of a cubed leg belongs to both.
TEST_F(Program, EndsTheWeldOfAJoistAtTheFlangesHoweverLongTheJoistIs) {
    constexpr double leg = 3.9, length = 105.4 + 2 * 47.6, volume = leg * leg / 2 * length - 2 * leg * leg * leg / 3;
    for (const double reach : {210., 510., 1370., 6100.}) {
        SCOPED_TRACE(reach);
        const BV_ENTITY_t channel = shapes::box({0, 0, 0}, {800, 53.7, 121.4});
        BV_BODY_boolean_2(channel, {shapes::box({-99, 6.1, 8}, {999, 99, 113.4})}, {BV_subtract});
        part("floor", {channel, shapes::box({0, 6.1, 8}, {7.2, 6.1 + reach, 113.4})});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " floor.prt 3.9").out;
        std::smatch weld;
        ASSERT_TRUE(std::regex_search(out, weld, std::regex(R"(^welded SPW1  ([\d.]+) mm3  ([\d.]+) mm long)"))) << out;
        EXPECT_NEAR(std::stod(weld[1]), volume, 0.1);
        EXPECT_NEAR(std::stod(weld[2]), length, 0.01);
    }
}

// On either side of the web, a stiffener of 6.3 mm leaves a longer and a shorter stretch of its 137.3 mm. The welds end
// there also when the web is 21 mm longer and the first stiffener 9.1 mm thick, or gone.
TEST_F(Program, WeldsAWebBesideItsStiffeners) {
    const auto box = [](Point3 middle, double dx, double dy, double dz) {
        return BV_BODY_create_solid_block(middle, {0, 0, 1}, {1, 0, 0}, dx, dy, dz);
    };
    const auto write_plates = [&](double longer, double thickness) {
        const BV_list plates{
            box({0, 0, -0.01}, 0.2, 0.15, 0.01), box({longer / 2, 0, 0}, 0.1373 + longer, 0.0087, 0.06),
            box({0.0214, 0.02435, 0}, thickness, 0.04, 0.0352), box({-0.0302, -0.02435, 0}, 0.0063, 0.04, 0.0352)};
        step("web", plates);
    };
    const auto expect = [](const std::string& out, std::initializer_list<const char*> welds) {
        for (const char* weld : welds) EXPECT_NE(out.find(weld), std::string::npos) << weld << out;
    };
    write_plates(0, 0.0063);
    seam("new web.step web.prt");
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " web.prt 4 -o web.prt", out = seam(weld).out;
    expect(out, {"  695.2 mm3  86.9 mm long\n", "  352.8 mm3  44.1 mm long\n", "  282.4 mm3  35.3 mm long\n",
                 "  765.6 mm3  95.7 mm long\n"});
    EXPECT_EQ(std::ranges::count(out, '\n'), 12) << out; // with two welds of each stiffener on plate and web
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    std::smatch stretch;
    ASSERT_TRUE(std::regex_search(out, stretch, std::regex("(SPW\\d+)  352.8 mm3")));
    seam("run " + in_tree("app/scripts/delete.js") + " web.prt " + stretch.str(1) + " -o web.prt");
    expect(seam(weld).out, {"  352.8 mm3  44.1 mm long\n"}); // though the other stretch of that side has its weld

    write_plates(0.021, 0.0091);
    const std::string again = "run " + in_tree("app/scripts/reconnect.js") + " web.prt -o web.prt";
    EXPECT_EQ(seam("run " + in_tree("app/scripts/replace.js") + " web.prt part web.step -o web.prt").status, 0);
    follow_commands(seam(again).out);
    expect(seam("show web.prt").out, {"  684 mm3  ", "  509.6 mm3  ", "  282.4 mm3  ", "  933.6 mm3  "});
    write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('').GetBodies()[2]]);");
    EXPECT_EQ(seam("run delete.js web.prt -o web.prt").status, 0);
    // One of the two that ended at the stiffener goes on over where that stood, for 9.1.
    expect(seam("show web.prt").out, {"  756.8 mm3  ", "  509.6 mm3  ", "  282.4 mm3  ", "  933.6 mm3  "});
}

// A fin stands on a column, and carries the web of a beam, which covers it but for 10 mm. Only the bolts join the two.
TEST_F(Program, WeldsNoFinToTheWebThatIsBoltedToIt) {
    const BV_ENTITY_t fin = box({0, 0, 0}, {9.3, 81, 181}), web = box({-6, 10, -20}, {0, 300, 201});
    for (const BV_ENTITY_t plate : {fin, web})
        for (const double z : {31., 90.5, 150.}) {
            const BV_ENTITY_t bolt = BV_BODY_create_solid_cyl({-0.1, 0.048, z / 1e3}, X, Z, 0.011, 0.2);
            BV_BODY_boolean_2(plate, {bolt}, {BV_subtract});
        }
    part("fin", {box({-80, -12, -100}, {80, 0, 400}), fin, web});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " fin.prt 3.7").out;
    EXPECT_EQ(lengths_in(out), (std::vector{181., 181.})) << out;
    EXPECT_EQ(out.find("O3 and O4"), out.npos) << out;
}

// A rib stands on one side of a wall, with a weld of the wall on either side of it. As it moves on by 32 mm, one
// becomes longer by that, and the other shorter; none goes over to where the other one lies.
TEST_F(Program, KeepsWeldsOnTheirSideOfARibThatMoves) {
    const auto write = [&](const char* name, double at) {
        step(name, {box({0, 0, -9.3}, {311, 171, 0}), box({17, 81, 0}, {290, 88.3, 83}),
                    box({at, 88.3, 0}, {at + 7.3, 141.3, 61})});
    };
    write("rib", 191);
    write("moved", 223);
    seam("new rib.step rib.prt");
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " rib.prt 3.3 -o rib.prt").out;
    EXPECT_EQ(lengths_in(out), (std::vector{53., 53., 61., 61., 91.7, 174., 273.})) << out;
    seam("run " + in_tree("app/scripts/replace.js") + " rib.prt part moved.step -o rib.prt");
    EXPECT_EQ(lengths_in(seam("run " + in_tree("app/scripts/information.js") + " rib.prt table").out),
              (std::vector{53., 53., 59.7, 61., 61., 206., 273.}));
}

// The way round the post is 4 * 90.7 mm, at its foot and below its head. One gusset leaves 353.6 of it, in one weld;
// two leave a stretch on either side. The journal makes the same welds where the post stands elsewhere, leans and is
// longer.
TEST_F(Program, WeldsAPostBesideItsGussets) {
    struct Frame {
        Point3 origin;
        Vector3 x, y;
        double height;
    };
    const Frame upright{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.3},
        leaning{{0.4137, 0.2, 0.1}, {0, 0.6, 0.8}, {1, 0, 0}, 0.3631};
    const auto write_post = [&](const Frame& f, const char* name, bool two) {
        const Vector3 z = cross(f.x, f.y);
        const auto box = [&](Point3 middle, double dx, double dy, double dz) {
            return BV_BODY_create_solid_block(f.origin + f.x * middle.x + f.y * middle.y + z * middle.z, z, f.x, dx, dy,
                                              dz);
        };
        const double h = f.height;
        BV_list plates{box({0, 0, -0.01}, 0.4, 0.3, 0.01), box({0, 0, 0}, 0.0907, 0.0907, h),
                       box({0, 0, h}, 0.4, 0.3, 0.01), box({0.08535, 0.0071, 0}, 0.08, 0.0092, 0.1),
                       box({0.08535, 0.0071, h - 0.1}, 0.08, 0.0092, 0.1)};
        if (two)
            for (const double foot : {0., h - 0.1}) plates.push_back(box({0.0113, -0.08535, foot}, 0.0073, 0.08, 0.1));
        step("post", plates);
        std::filesystem::remove(dir / name);
        seam(std::string("new post.step ") + name);
    };
    for (const bool two : {false, true}) {
        write_post(upright, "post.prt", two);
        write_post(leaning, "leaning.prt", two);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 4.7 -o post.prt";
        const std::string out = seam(weld + " --journal post.js").out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
        EXPECT_EQ(out.find("runs through"), out.npos) << out;
        EXPECT_EQ(seam("run post.js leaning.prt -o leaning.prt").status, 0);
        const std::string table = "run " + in_tree("app/scripts/information.js") + " ";
        const std::string there = seam(table + "leaning.prt table").out;
        EXPECT_EQ(there, seam(table + "post.prt table").out);
        for (const char* length : two ? std::vector{" 78.25 mm ", " 268.05 mm "} : std::vector{" 353.6 mm "}) {
            const auto first = there.find(length);
            EXPECT_NE(first, there.npos) << length << there;
            EXPECT_NE(there.find(length, first + 1), there.npos) << length << there;
        }
    }
}

// Ribs stand at a round post, beside its middle. Its fillets end at them, wherever on the way round the post begins.
TEST_F(Program, WeldsARoundPostBesideItsRibs) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const auto weld = [&](const Vector3& start, bool two, std::initializer_list<double> lengths,
                          bool as_components = false) {
        const BV_ENTITY_t post = BV_BODY_create_solid_cyl({0, 0, 0}, z, start, 0.0443, 0.2),
                          rib = BV_BODY_create_solid_block({0.05, 0.00175, 0}, z, x, 0.1, 0.0073, 0.08),
                          other = BV_BODY_create_solid_block({-0.0071, 0.05, 0}, z, x, 0.0073, 0.1, 0.08);
        BV_list plates{BV_BODY_create_solid_block({0, 0, -0.01}, z, x, 0.3, 0.3, 0.01), post, rib};
        if (two) plates.push_back(other);
        for (const BV_ENTITY_t plate : {rib, other})
            BV_BODY_boolean_2(plate, {BV_BODY_copy_with_map(post).first}, {BV_subtract});
        BV_model model{{{"Post", plates, {}}}, {0}, 0.001};
        if (as_components) {
            model.products[0].bodies.clear();
            for (const BV_ENTITY_t plate : plates) {
                const int product = static_cast<int>(model.products.size());
                model.products[0].components.push_back({product, {}, ""});
                model.products.push_back({fmt::format("Plate{}", product), {plate}, {}});
            }
        }
        BV_STEP_write(dir / "post.step", model);
        std::filesystem::remove(dir / "post.prt");
        seam("new post.step post.prt");
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 3.7 -o post.prt";
        const std::string out = seam(weld).out;
        const std::vector<double> found = lengths_in(out);
        for (const double length : lengths) {
            EXPECT_TRUE(std::ranges::any_of(found, [&](double is) { return std::abs(is - length) < 0.3; }))
                << length << out;
        }
        EXPECT_EQ(found.size(), lengths.size() + (two ? 8 : 4)) << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    };
    weld(x, true, {67.6263, 196});
    weld({0.3, -1, 0}, true, {67.6263, 196});
    weld({0.3, -1, 0}, false, {271.031});
    weld({0.3, -1, 0}, true, {67.6263, 196}, true);
}

// A rib stands on one side of the saddle below a tank: two welds there, and one on the other side.
TEST_F(Program, WeldsATankToItsSaddleBesideTheRib) {
    const Vector3 x{1, 0, 0}, z{0, 0, 1};
    const BV_ENTITY_t tank = BV_BODY_create_solid_cyl({-0.4, 0, 0}, x, z, 0.3507, 0.8),
                      saddle = BV_BODY_create_solid_block({0.00585, 0, -0.45}, z, x, 0.0117, 0.4826, 0.35),
                      rib = BV_BODY_create_solid_block({0.0417, 0.0133, -0.45}, z, x, 0.06, 0.0093, 0.2);
    for (const BV_ENTITY_t plate : {saddle, rib})
        BV_BODY_boolean_2(plate, {BV_BODY_copy_with_map(tank).first}, {BV_subtract});
    part("tank", {tank, saddle, rib});
    seam("run " + in_tree("app/scripts/fillet.js") + " tank.prt 4.3 -o tank.prt");
    const std::string table = seam("run " + in_tree("app/scripts/reconnect.js") + " tank.prt").out;
    EXPECT_EQ(table.find("runs through"), table.npos) << table;
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " tank.prt 4.3").out;
    EXPECT_EQ(out, "no new welds: there are no T-joints, or all have theirs\n");
}

// Holes relieve the corners of its opening: 42.3 and 32 mm are left of the walls of 50.3 and 40, on both sides.
TEST_F(Program, WeldsABarInARelievedOpeningAlongEachWall) {
    const auto block = [](double x, double y, double z, double height) {
        return BV_BODY_create_solid_block({0, 0, z}, {0, 0, 1}, {1, 0, 0}, x, y, height);
    };
    const BV_ENTITY_t plate = block(0.2, 0.19, 0, 0.0097);
    BV_list tools{block(0.0503, 0.04, -0.01, 0.05)};
    for (const double x : {-0.02515, 0.02515})
        for (const double y : {-0.02, 0.02})
            tools.push_back(BV_BODY_create_solid_cyl({x, y, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.004, 0.05));
    BV_BODY_boolean_2(plate, tools, {BV_subtract});
    part("bar", {plate, block(0.0503, 0.04, -0.03, 0.09)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " bar.prt 3 -o welded.prt").out;
    for (const std::string length : {"  190.35 mm3  42.3 mm long\n", "  144 mm3  32 mm long\n"}) {
        int found = 0;
        for (auto at = out.find(length); at != out.npos; at = out.find(length, at + 1)) ++found;
        EXPECT_EQ(found, 4) << out;
    }
}

// Bolt holes of 18 mm lie below one side of a web, and below two walls of a post with a gusset, which is 120 x 80 wide.
TEST_F(Program, WeldsEachStretchBetweenTheHolesOfAPlate) {
    const auto block = [](double x, double y, double length, double width, double height) {
        return BV_BODY_create_solid_block({x, y, 0}, {0, 0, 1}, {1, 0, 0}, length, width, height);
    };
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0, 0, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.3, 0.3, 0.01);
    BV_list holes;
    for (const auto& [x, y] : {std::pair{-0.0713, -0.1}, {0.0062, -0.1}, {0.0831, -0.1}, {0.06, 0.05}, {-0.03, 0.08}})
        holes.push_back(BV_BODY_create_solid_cyl({x, y, -0.02}, {0, 0, 1}, {1, 0, 0}, 0.009, 0.03));
    BV_BODY_boolean_2(plate, holes, {BV_subtract});
    BV_list members{plate, block(0, -0.11, 0.26, 0.02, 0.05), block(0, 0.04, 0.12, 0.08, 0.2),
                    block(-0.1, 0.04, 0.08, 0.008, 0.09)};
    part("base", members);
    const std::string script = "run " + in_tree("app/scripts/fillet.js") + " base.prt 4 -o base.prt",
                      out = seam(script).out;
    // Four stretches of the web, three of the post, and both sides of the gusset's foot and end.
    std::vector<double> expected{37.9, 49.7, 57, 58.9, 59.5, 80, 80, 90, 90, 102, 197, 260};
    EXPECT_EQ(lengths_in(out), expected) << out;
    EXPECT_HOLDS(seam(script).out, "corners stay open: O2 and O3 (20 mm at -130"); // at the ends of the web

    // The hole below the wall of a post that is 4 mm longer is sqrt(81 - 16) mm wide to either side. At the gusset, the
    // welds end where they did.
    members[2] = block(0.002, 0.04, 0.124, 0.08, 0.2);
    step("longer", members);
    seam("run " + in_tree("app/scripts/replace.js") + " base.prt part longer.step -o base.prt");
    std::ranges::replace(expected, 102, 106.938);
    std::ranges::replace(expected, 197, 201.938);
    EXPECT_EQ(lengths_in(seam("run " + in_tree("app/scripts/information.js") + " base.prt table").out), expected);
}

TEST_F(Program, WeldsBothSidesOfAPlateHoweverItLeans) {
    for (const double angle : {25.5, 37.3, 61.9, 90.}) {
        const double lean = std::cos(angle * degrees) / std::sin(angle * degrees),
                     foot = 0.0097 / std::sin(angle * degrees);
        part("leaning", {BV_BODY_create_solid_block({0.05, 0, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.4, 0.2, 0.01),
                         shapes::prism({{0, 0, 0}, {foot, 0, 0}, {foot + 0.07 * lean, 0, 0.07}, {0.07 * lean, 0, 0.07}},
                                       {0, 0.0613, 0})});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " leaning.prt 3.7").out;
        EXPECT_EQ(lengths_in(out), (std::vector{61.3, 61.3})) << angle << out;
        const bool has_long_ends = foot > 3 * 0.0037; // nobody misses a weld of three legs there
        EXPECT_EQ(out.find("corners stay open: O2 and O3 (") != std::string::npos, has_long_ends) << angle << out;
    }
}

// A shelf ends at a side sheet, flush in front: its lip runs across, and is no thin end.
TEST_F(Program, WeldsAShelfRoundTheInsideOfItsLip) {
    for (const double lip : {19, 41}) {
        const BV_ENTITY_t shelf = shapes::box({2.1, 0, 100}, {352, 300, 102.1});
        BV_BODY_boolean_2(shelf, {shapes::box({2.1, 0, 100}, {352, 2.1, 100 + lip})}, {BV_unite});
        part("shelf", {shapes::box({0, 0, 0}, {2.1, 300, 400}), shelf});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " shelf.prt 1.9").out;
        EXPECT_EQ(lengths_in(out), (std::vector{300, 300 - 2.1 + lip - 2.1 + 2.1})) << out; // also over its edge
    }
}

// The post is round inside its corner, by 4, and the tray outside, by 5. Its walls lie on the post: only its lower and
// its upper edge are welded there, each on its own.
TEST_F(Program, WeldsATrayInAnAnglePost) {
    const auto upright = [](const Point3& from, const Point3& to, double radius) {
        const BV_ENTITY_t block = shapes::box(from, to);
        BV_list edges = BV_BODY_ask_edges(block);
        std::erase_if(edges,
                      [&](BV_ENTITY_t e) { return std::abs(BVP_EDGE_get_mid_point(e).z * 2e3 - from.z - to.z) > 1; });
        BV_BODY_fix_blends(edges, radius / 1e3);
        return block;
    };
    const BV_ENTITY_t post = shapes::box({0, 0, 0}, {31, 31, 300}),
                      tray = upright({3.1, 3.1, 120}, {296.9, 196.9, 146}, 5);
    BV_BODY_boolean_2(post, {upright({3.1, 3.1, -2}, {50, 50, 302}, 4)}, {BV_subtract});
    BV_BODY_boolean_2(tray, {upright({5, 5, 121.9}, {295, 195, 150}, 3.1)}, {BV_subtract});
    part("tray", {post, tray});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tray.prt 2.3 -o tray.prt";
    EXPECT_EQ(follow_commands(seam(weld).out).size(), 2u);
    const double round = 2 * (31 - 3.1 - 4) + 2 * std::numbers::pi; // 54.08
    const std::vector<double> lengths =
        lengths_in(seam("run " + in_tree("app/scripts/information.js") + " tray.prt table").out);
    ASSERT_EQ(lengths.size(), 4u);
    for (const std::size_t i : {0, 1}) {
        EXPECT_NEAR(lengths[i], 26, 0.01);
        EXPECT_NEAR(lengths[2 + i], round, 0.01);
    }
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// A flat bar runs out over the edge of a plate. Beside it stands a wedge, 9 from that edge: what is left there of the
// bar's side is short, and is welded with the rest of the lap.
TEST_F(Program, AsksForTheWholeOfALapAtOnce) {
    const auto p = [](double side, double along) { // of the bar, which lies at 40 degrees
        const double c = std::cos(40 * degrees) / 1e3, s = std::sin(40 * degrees) / 1e3;
        return Point3{side * c - along * s, side * s + along * c, 0};
    };
    const Point3 near = p(-20.5, 26), far = p(-20.5, 56);
    part("lap", {shapes::box({-150, 0, -7.1}, {150, 200, 0}),
                 shapes::prism({p(-20.5, -250), p(20.5, -250), p(20.5, 150), p(-20.5, 150)}, shapes::Z * 0.0041),
                 shapes::prism({near, far, {-0.075, far.y, 0}, {-0.075, near.y, 0}}, shapes::Z * 0.06)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " lap.prt 2.7 -o lap.prt";
    EXPECT_EQ(follow_commands(seam(weld).out), std::vector<std::string>{"fillet.js 2.7 laps"});
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// A rib on a floor narrows to a blunt nose below a shelf: the sloping edge is a thin end of it, and no bevel.
TEST_F(Program, WeldsTheBluntNoseOfATaperedRib) {
    for (const double foot : {61, 31}) {
        const auto p = [](double x, double z) { return Point3{x / 1e3, 0, z / 1e3}; };
        part("rib", {shapes::box({-20, -50, -8.3}, {90, 50, 0}), shapes::box({-20, -50, 91}, {90, 50, 99.3}),
                     shapes::prism({p(0, 0), p(foot, 0), p(foot, 8), p(8, 91), p(0, 91)}, shapes::Y * 0.0061)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " rib.prt 3.3 -o rib.prt",
                          out = seam(weld).out;
        EXPECT_EQ(lengths_in(out), (std::vector{28.2, foot, foot})) << out; // 2 * (8 + 6.1) round its nose
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The nose ends a little before the rim of the disc above it, which is looked at in steps of 3.3: two or three of them
// lie over the thin end of the rib, by the way that it looks.
TEST_F(Program, LeavesTheThinEndOfARibBelowADiscFree) {
    const auto p = [](double x, double z) { return Point3{x / 1e3, -0.00415, z / 1e3}; };
    for (const double turn : {0., 0.5, 1.}) {
        const double angle = 2 * std::numbers::pi / 191 * turn;
        const BV_ENTITY_t rib =
            shapes::prism({p(20, 0), p(145, 0), p(145, 10), p(99.75, 121), p(20, 121)}, shapes::Y * 0.0083);
        BV_BODY_transform(
            rib, BV_TRANSF_create(MTX4_csys_to_csys({}, shapes::X, shapes::Y, {}, {std::cos(angle), std::sin(angle), 0},
                                                    {-std::sin(angle), std::cos(angle), 0})));
        part("disc", {BV_BODY_create_solid_cyl({0, 0, 0.121}, shapes::Z, shapes::X, 0.1, 0.0103), rib});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " disc.prt 3.3").out;
        EXPECT_EQ(lengths_in(out), (std::vector{79.75, 79.75})) << turn << out;
        EXPECT_EQ(out.find("stay open"), std::string::npos) << turn << out;
    }
}

// Where it stands out over the string, the end of a tread crosses the edge of that aslant.
TEST_F(Program, LeavesTheThinEndsOfStairTreadsFree) {
    const BV_ENTITY_t string =
        shapes::prism({{0, 0, 0}, {0.26, 0, 0}, {0.66, 0, 0.304}, {0.4, 0, 0.304}}, {0, 0.0081, 0});
    part("stairs", {string, shapes::box({80, 8.1, 150}, {310, 200, 155.1})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " stairs.prt 3.7").out;
    EXPECT_EQ(lengths_in(out).size(), 2u) << out;
    EXPECT_EQ(out.find("stay open"), std::string::npos) << out;
}
TEST_F(Program, LeavesTheThinEndsOfFoldedTreadsFree) {
    const Vector3 along{0, std::cos(35 * degrees), std::sin(35 * degrees)}, up = cross(shapes::X, along) * 0.163;
    for (const double height : {150, 240}) {
        const Point3 low, high = low + along * 0.9;
        const BV_ENTITY_t tread = shapes::box({8.1, 100, height}, {648.1, 330, height + 33});
        BV_BODY_boolean_2(tread, {shapes::box({8, 103.3, height - 1}, {649, 326.7, height + 29.7})}, {BV_subtract});
        part("stairs", {shapes::prism({low, high, high + up, low + up}, shapes::X * 0.0081), tread});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " stairs.prt 2.9").out;
        EXPECT_EQ(lengths_in(out).size(), 1u) << out;
        EXPECT_EQ(out.find("stay open"), std::string::npos) << out;
    }
}

// The fillets in the corners beside it leave hardly more than one or two legs of its place.
TEST_F(Program, LaysADeletedShortFilletAgain) {
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " stub.prt 5 -o stub.prt";
    for (const double end : {10.3, 11.9, 14.7, 15.1}) {
        part("stub", {box({0, 0, -9.3}, {301, 91, 0}), box({0, 40, 0}, {301, 48.3, 61}),
                      box({end, 48.3, 0}, {end + 8.1, 78, 61})});
        const std::string laid = seam(weld).out;
        std::smatch name;
        ASSERT_TRUE(std::regex_search(laid, name, std::regex(fmt::format("(SPW\\d+) .* {:g} mm long", end)))) << laid;
        seam("run " + in_tree("app/scripts/delete.js") + " stub.prt " + name.str(1) + " -o stub.prt");
        const std::string again = seam(weld).out;
        EXPECT_EQ(lengths_in(again), std::vector{end}) << again;
    }
}

// As of a large weld in the corner, in which a much smaller one would lie as a whole.
TEST_F(Program, TakesACornerWithALargerFilletForWelded) {
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tee.prt ";
    part("tee", {box({0, 0, -9.3}, {301, 91, 0}), box({0, 40, 0}, {301, 48.3, 61})});
    EXPECT_EQ(lengths_in(seam(weld + "8.3 -o tee.prt").out).size(), 2U);
    for (const std::string leg : {"5.1", "2.2", "1.3"})
        EXPECT_EQ(seam(weld + leg).out, "no new welds: there are no T-joints, or all have theirs\n") << leg;
}

TEST_F(Program, GivesSmallerFilletsAnotherLegAndLeavesTheGapsOfSegments) {
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tee.prt ";
    for (const auto& [slip, leg] : {std::pair{"1", "4"}, {"1.5", "7"}, {"0.5", "2"}, {"0.5", "5"}}) {
        part("tee", {box({0, 0, -9.3}, {301, 91, 0}), box({0, 40, 0}, {301, 48.3, 61})});
        EXPECT_EQ(lengths_in(seam(weld + slip + " -o tee.prt").out).size(), 2U);
        const std::string told = seam(weld + leg + " -o tee.prt").out;
        EXPECT_HOLDS(told, "SPW1 SPW2 are smaller; this gives them another leg:");
        EXPECT_EQ(told.find("corners stay open"), std::string::npos) << told;
        EXPECT_EQ(follow_commands(told).size(), 1U);
        EXPECT_HOLDS(seam(weld + leg).out, "no new welds");
    }
    write("skip.js", R"(
        var part = QVOpen.find("");
        var set = QVOpen.PDM.CollaborativeDesign.GetFeatures(part).filter(function (feature) {
            return feature.HasUserAttribute("ID") && feature.GetUserAttribute("ID") === "SPW1";
        })[0];
        var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(set);
        b.SetTogglecreateskipwelds(true);
        b.SetEnummethod(QVOpen.Weld.FilletBuilder.EnumSkipWeldMethod.NumberLength);
        b.GetNumberofwelds().SetValue(4);
        b.GetSegmentlength().SetValue(41);
        b.Commit();
        b.Destroy();
    )");
    EXPECT_EQ(seam("run skip.js tee.prt -o tee.prt").status, 0);
    EXPECT_HOLDS(seam(weld + "5").out, "no new welds");
    // Segments have one size, which stays as it is while only room for another one is looked for.
    EXPECT_HOLDS(seam(weld + "11 -o tee.prt").out, "SPW1-SPW5 are smaller");
    EXPECT_EQ(seam(weld + "SPW1-SPW4 6").out, "welded SPW1 SPW3-SPW5 anew, with a leg of 6 in place of 5\n"
                                              "welded SPW2 anew, with a leg of 6 in place of 5\n");
}
