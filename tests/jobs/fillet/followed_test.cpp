// Who follows the printed commands until none is left has every weld that is due, or a reason for each that is missing.
#include "host/kernel/modify.h"
#include "tests/jobs/fillet/lengths.h"
#include "tests/jobs/fillet/pipes.h"
#include "tests/jobs/program.h"
#include "tests/shapes.h"
#include <numbers>
#include <numeric>

using shapes::at, shapes::box, shapes::pipe, shapes::prism, shapes::X, shapes::Y, shapes::Z;

namespace {
// The second run must print exactly this, so any weld still offered or corner still named fails a
// case that sets no text of its own.
const std::string all_done = "no new welds: there are no T-joints, or all have theirs\n";

// Sizes come in millimetres, while the kernel takes metres, hence the division by 1e3. The base
// lies at from_z and the disc rises from there.
BV_ENTITY_t disc(double from_z, double high, double radius, double x = 0, double y = 0) {
    return BV_BODY_create_solid_cyl(at(x, y, from_z), Z, X, radius / 1e3, high / 1e3);
}
// Changes the given solid itself and returns the same one, so calls can be nested or, as in
// flange, the result ignored.
BV_ENTITY_t cut(BV_ENTITY_t solid, const BV_list& tools) {
    BV_BODY_boolean_2(solid, tools, {BV_subtract});
    return solid;
}
// The radius reaches to the corners, not to the flats: a hexagon of 61.7 has sides of 61.7 and is
// 370.2 round.
BV_ENTITY_t post(int corners, double radius) { // on z = 0
    std::vector<Point3> outline;
    for (int i = 0; i < corners; ++i) {
        const double turn = 2 * std::numbers::pi * i / corners;
        outline.push_back(at(radius * std::cos(turn), radius * std::sin(turn), 0));
    }
    return prism(outline, Z * 0.083);
}
// The first hole is at angle 0, so two flanges with equally many bolts have their holes in line.
// Each tool runs from -50 to 150, right through both layers of 13.7.
BV_ENTITY_t flange(double from_z, double radius, double bore, int bolts) {
    const BV_ENTITY_t whole = bore > 0 ? pipe(from_z, 13.7, radius, bore) : disc(from_z, 13.7, radius);
    for (int i = 0; i < bolts; ++i) {
        const double turn = 2 * std::numbers::pi * i / bolts;
        cut(whole, {disc(-50, 200, 6.9, 97.3 * std::cos(turn), 97.3 * std::sin(turn))});
    }
    return whole;
}
// A positive side keeps the half with y above 0. The halves meet along two lines, each 431 long.
BV_ENTITY_t half_shell(double side) {
    return cut(pipe(0, 431, 203.7, 196.1), {box({-300, side > 0 ? -300. : 0, -9}, {300, side > 0 ? 0 : 300., 500})});
}
// The bore's corners are rounded by radius - wall, which keeps the wall equally thick round them;
// radius must therefore exceed wall.
BV_ENTITY_t rounded_tube(double wide, double wall, double radius, double from_z, double high) {
    const auto bar = [&](double half, double r) {
        return shapes::rounded(box({-half, -half, from_z}, {half, half, from_z + high}), r);
    };
    return cut(bar(wide / 2, radius), {bar(wide / 2 - wall, radius - wall)});
}
// Turns x to y, y to z and so z to x: what was from_z and height becomes the reach along x.
BV_ENTITY_t lying(BV_ENTITY_t upright) { // along x
    BV_BODY_transform(upright, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, {}, Y, Z)));
    return upright;
}
} // namespace

TEST_F(Program, WeldsAllThatIsDueWithWhatItPrints) {
    const auto polygon = [](int corners, double radius) {
        return 2 * corners * radius * std::sin(std::numbers::pi / corners);
    };
    const struct {
        const char* name;
        double leg;
        BV_list plates;
        // The flat, for example, is 468 - 97 = 371 long, and 54.7 of its width lies on the plate:
        // 2 * 371 + 2 * 54.7 = 851.4.
        double length; // of all welds
        std::string left = all_done;
    } cases[] = {{"hexagonal post near the rim", 11.3, {disc(-12.7, 12.7, 67.9), post(6, 61.7)}, polygon(6, 61.7)},
                 {"octagonal post nearer to it", 12.1, {disc(-12.7, 12.7, 73.3), post(8, 68.3)}, polygon(8, 68.3)},
                 {"flat that hangs over a little",
                  4.1,
                  {box({0, 0, -11.3}, {613, 171, 0}), box({97, -2.3, 0}, {468, 54.7, 8.3})},
                  2 * 371 + 2 * 54.7}, // with a smaller leg below it
                 {"shell in halves", 4.3, {half_shell(1), half_shell(-1)}, 2 * 431},
                 {"bolted cover", 4.3, {flange(0, 123.1, 68.3, 6), flange(13.7, 123.1, 0, 6)}, 0},
                 {"bolted cover on a wider flange", 4.3, {flange(0, 157.9, 68.3, 5), flange(13.7, 123.1, 0, 5)}, 0},
                 {"spliced tubes",
                  5.3,
                  {rounded_tube(143, 7.6, 15.2, 0, 600), rounded_tube(143, 7.6, 15.2, 600, 431)},
                  4 * (143 - 30.4) + 2 * std::numbers::pi * 15.2},
                 {"tube on one as wide",
                  4.7,
                  {lying(rounded_tube(97, 4.9, 9.8, -250, 500)), rounded_tube(97, 4.9, 9.8, 48.5, 200)},
                  2 * (97 - 9.8 - 4.9) + 2 * (97 - 2 * 9.8),
                  "the corners of O2 and O3 stay open, where the outlines of both differ: no weld goes round them\n"}};
    // Both target axes have length 1 and are at right angles, so this only moves and turns, and
    // the expected lengths still hold.
    const Matrix4 aside = MTX4_csys_to_csys({}, X, Y, {0.2113, -0.0879, 0.0531}, {0.48, 0.64, 0.6}, {-0.8, 0.6, 0});
    bool is_turned = false; // every second one, and in the other order
    for (const auto& [name, leg, plates, length, left] : cases) {
        SCOPED_TRACE(name);
        // Flipped before use, so the first case is turned. A case inserted further up swaps the
        // treatment of all after it.
        is_turned = !is_turned;
        if (is_turned)
            for (const BV_ENTITY_t plate : plates) BV_BODY_transform(plate, BV_TRANSF_create(aside));
        part("job", is_turned ? BV_list(plates.rbegin(), plates.rend()) : plates);
        // Input and output are the same file, so that the second run finds the welds of the first.
        const std::string weld =
            "run " + in_tree("app/scripts/fillet.js") + " job.prt " + std::to_string(leg) + " -o job.prt";
        follow_commands(seam(weld).out);
        EXPECT_EQ(seam(weld).out, left);
        const std::vector<double> all =
            lengths_in(seam("run " + in_tree("app/scripts/information.js") + " job.prt table").out);
        // Where no weld is due the tolerance is 0 as well, and the table must list none.
        EXPECT_NEAR(std::accumulate(all.begin(), all.end(), 0.), length, 0.01 * length);
    }
}

TEST_F(Program, WeldsAFlatThatHangsOverALittleUpToTheEdgeOfItsPlate) {
    part("flat", {box({0, 0, -11.3}, {613, 171, 0}), box({97, -2.3, 0}, {468, 54.7, 8.3})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " flat.prt 4.1").out;
    const std::vector<double> lengths = lengths_in(out);
    // Stops here unless there is exactly one weld, as the next check reads lengths[0].
    ASSERT_EQ(lengths.size(), 1U) << out;
    EXPECT_NEAR(lengths[0], 371 + 2 * 54.7, 0.1) << out;
    // The long side at y = -2.3 lies beyond the plate's edge, so its 371 is named here instead of
    // being counted above.
    EXPECT_HOLDS(out, "corners stay open: O2 and O3 (371 mm at ");
}
