// Profiles and flat bars that lie on plates: each side of the contact is welded or named, however the model was drawn.
#include "host/kernel/curve.h"
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/fillet/lengths.h"
#include "tests/jobs/program.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes/shapes.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include <regex>

namespace {
constexpr Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
struct Block { // in millimetres
    Vector3 from, to;
};
struct Drawing {
    const char* name;
    Vector3 up, along; // how each block was drawn, on which the order of its faces depends
    bool plates_first;
    Vector3 mirror; // the whole is turned over; 0: not at all
};

BV_ENTITY_t solid(const Block& b, const Drawing& drawing, double beside) {
    const Vector3 size = (b.to - b.from) * 0.001, up = drawing.up;
    const double height = std::abs(dot(size, up)), length = std::abs(dot(size, drawing.along));
    const Vector3 middle = (b.from + b.to) * 0.0005 + y * beside;
    return BV_BODY_create_solid_block(Point3{} + middle - up * (height / 2), up, drawing.along, length,
                                      std::abs(dot(size, cross(up, drawing.along))), height);
}

struct Contact {
    const char* name;
    Block profile; // 603.7 long, on z = 0
    std::vector<Block> hollows;
    double from_x, to_x, from_y, to_y; // the plate below
    std::vector<double> lengths;       // round the contact
};
const Block channel{{0, 0, 0}, {603.7, 65, 160}}, inside_channel{{-1, 7.5, 10.5}, {605, 66, 149.5}};
const Block angle{{0, 0, 0}, {603.7, 60, 90}}, inside_angle{{-1, 8, 8}, {605, 61, 91}};
const Block beam{{0, 0, 0}, {603.7, 100, 200}}, before_web{{-1, -1, 8.5}, {605, 47.2, 191.5}},
    behind_web{{-1, 52.8, 8.5}, {605, 101, 191.5}};
const std::vector<Contact> contacts = {
    {"a channel on a foot plate", channel, {inside_channel}, 40, 223.7, -60, 90, {65, 65, 183.7, 183.7}},
    {"a deck that ends on its flange, below the web", channel, {inside_channel}, 100, 400, -90, 29.9, {300, 359.8}},
    {"a deck flush with its flange", channel, {inside_channel}, 100, 391.3, -90, 65, {65, 65, 291.3}},
    {"an angle over the corner of a plate", angle, {inside_angle}, 453, 700, 24, 190, {186.7, 186.7}},
    {"a beam on a foot plate", beam, {before_web, behind_web}, 40, 223.7, -60, 125, {100, 100, 183.7, 183.7}},
    {"a pad on a flange", channel, {inside_channel}, 40, 153, 13, 52, {304}},
    {"a pad as wide as the flange", channel, {inside_channel}, 100, 391.3, 0, 65, {65, 65}},
    {"a flat bar", {{0, 0, 0}, {603.7, 65, 10.5}}, {}, 100, 400, 29.9, 200, {300, 370.2}},
};
} // namespace

TEST_F(Program, WeldsOrNamesEachSideOfALapInWhateverOrderItWasDrawn) {
    std::vector<double> expected;
    for (const Contact& c : contacts) expected.insert(expected.end(), c.lengths.begin(), c.lengths.end());
    std::ranges::sort(expected);
    for (const Drawing& drawing : {Drawing{"as it stands", z, x, false, {}},
                                   {"from above", -z, x, true, {}},
                                   {"from behind", z, -x, false, {0.48, 0.6, 0.64}}}) {
        SCOPED_TRACE(drawing.name);
        BV_list solids;
        for (const Contact& c : contacts) {
            const double beside = 0.4 * double(&c - contacts.data());
            const BV_ENTITY_t profile = solid(c.profile, drawing, beside),
                              plate = solid({{c.from_x, c.from_y, -12}, {c.to_x, c.to_y, 0}}, drawing, beside);
            for (const Block& hollow : c.hollows)
                BV_BODY_boolean_2(profile, {solid(hollow, drawing, beside)}, {BV_subtract});
            solids.push_back(drawing.plates_first ? plate : profile);
            solids.push_back(drawing.plates_first ? profile : plate);
        }
        if (length(drawing.mirror) > 0)
            for (const BV_ENTITY_t body : solids)
                BV_BODY_transform(body, BV_TRANSF_create_reflection({}, drawing.mirror));
        part("laps", solids);
        const std::string scripts = "run " + in_tree("app/scripts/"),
                          fillets = scripts + "fillet.js laps.prt 4 -o laps.prt";
        const Outcome o = seam(fillets);
        follow_commands(o.out);
        const std::string table = seam(scripts + "information.js laps.prt table").out;
        EXPECT_EQ(lengths_in(table), expected) << o.out << table;
        EXPECT_EQ(table.find("T-Joint"), table.npos) << table; // the other leg of an angle, which rises there, is none
        EXPECT_EQ(seam(fillets).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Bars run out over the corner of a gusset, at a slope of 3 : 4 to its sides, and 310 into it. The corner parts their
// width in two. Either plate is welded on the other: its welds end where a toe reaches the border, and go round the
// corners.
TEST_F(Program, WeldsABarAndTheCornerOfItsGussetOnce) {
    const double leg = 3.9, into = 310.3;
    const Vector3 along{0.8, 0.6, 0};
    BV_list solids;
    std::vector<double> expected;
    double volume = 0, beside = 0;
    for (const auto& [left, right] : {std::pair{31.3, 5.7}, {17.1, 16.3}, {43.9, 21.7}}) {
        const Point3 corner{0, beside += 0.9, 0};
        solids.push_back(BV_BODY_create_solid_block(corner - Vector3{0.2, 0.2, 0.0093}, z, x, 0.4, 0.4, 0.0093));
        solids.push_back(BV_BODY_create_solid_block(corner + Vector3{-0.6, 0.8, 0} * ((left - right) / 2000) +
                                                        along * ((150 - into) / 2000),
                                                    z, along, (150 + into) / 1000, (left + right) / 1000, 0.0081));
        expected.push_back(left / 0.6 + right / 0.8 - (4 / 3. + 3 / 4.) * leg);
        expected.push_back(2 * into + left + right - 4 / 3. * (left + leg) - 3 / 4. * (right + leg));
        volume +=
            leg * leg / 2 * (expected.end()[-2] + expected.back()) + 3 * std::numbers::pi / 2 * leg * leg * leg / 6;
    }
    std::ranges::sort(expected);
    part("gussets", solids);
    const std::string scripts = "run " + in_tree("app/scripts/"),
                      fillets = scripts + "fillet.js gussets.prt 3.9 -o gussets.prt";
    const std::string out = seam(fillets).out;
    follow_commands(out);
    const std::string table = seam(scripts + "information.js gussets.prt table").out;
    const std::vector<double> lengths = lengths_in(table);
    ASSERT_EQ(lengths.size(), expected.size()) << out << table;
    for (std::size_t i = 0; i < expected.size(); ++i) { EXPECT_NEAR(lengths[i], expected[i], 1e-2) << table; }
    double built = 0;
    ASSERT_EQ(std::sscanf(table.c_str() + table.find("Total"), "Total %*d %*f mm %lf", &built), 1) << table;
    EXPECT_NEAR(built, volume, 2) << table;
    EXPECT_EQ(seam(fillets).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// Four square bars, tubes or channels of 43.7 are mitred to a frame of 511.3, below a plate that covers half their
// width. As the mitres are closed, the bars are welded to the plate along the 423.9 between them, and the plate to the
// bars along its own 467.6. The mitres are butt joints, whose grooves are 43.7 * sqrt(2) long.
TEST_F(Program, WeldsOrNamesTheOpenSidesOfMitredBars) {
    const double outside = 511.3, width = 43.7;
    const auto square = [](double size, double from, double height) {
        return BV_BODY_create_solid_block({0, 0, from / 1000}, z, x, size / 1000, size / 1000, height / 1000);
    };
    for (const auto& [wall, is_open] : {std::pair{0., false}, {3.1, false}, {3.1, true}}) {
        SCOPED_TRACE(is_open ? "channels" : wall > 0 ? "tubes" : "bars");
        BV_list solids{square(outside - width, width, 9.1)};
        for (const Vector3& side : {x, y, -x, -y}) { // a quarter of the frame, between the diagonals
            const Vector3 diagonal = (side + cross(z, side)) * std::sqrt(0.5);
            const BV_ENTITY_t bar = square(outside, 0, width),
                              quarter = BV_BODY_create_solid_block(Point3{} + side * std::sqrt(0.5) - z * 0.1, z,
                                                                   diagonal, 1, 1, 0.3);
            BV_BODY_boolean_2(bar, {square(outside - 2 * width, -50, 200)}, {BV_subtract});
            if (wall > 0) {
                const BV_ENTITY_t bore = square(outside - (is_open ? 0 : 2 * wall), wall, width - 2 * wall);
                BV_BODY_boolean_2(bore, {square(outside - 2 * (width - wall), -50, 200)}, {BV_subtract});
                BV_BODY_boolean_2(bar, {bore}, {BV_subtract});
            }
            BV_BODY_boolean_2(bar, {quarter}, {BV_intersect});
            solids.push_back(bar);
        }
        part("frame", solids);
        const std::string scripts = "run " + in_tree("app/scripts/");
        const Outcome o = seam(scripts + "fillet.js frame.prt 3.7 -o frame.prt");
        follow_commands(o.out);
        const std::string table = seam(scripts + "information.js frame.prt table").out;
        std::vector<double> expected(4, width); // in the corners of the frame
        // Of the grooves, which go round tubes, up to the fillet in the corner. Channels have one on each flange.
        const double mitre = width * std::sqrt(2);
        expected.insert(expected.end(), is_open ? 8 : 4, wall > 0 && !is_open ? width + 2 * mitre : mitre);
        expected.insert(expected.end(), 4, 423.9);
        expected.insert(expected.end(), 4, 467.6);
        const std::vector<double> lengths = lengths_in(table);
        ASSERT_EQ(lengths.size(), expected.size()) << o.out << table;
        for (std::size_t i = 0; i < expected.size(); ++i) { EXPECT_NEAR(lengths[i], expected[i], 1e-3) << table; }
        EXPECT_TRUE(lengths_in(seam(scripts + "fillet.js frame.prt 3.7").out).empty());
    }
}

// The rim of a bolt hole rests on the other plate, too, and tells nothing of the whole gusset.
TEST_F(Program, TakesALapWithAHoleForALap) {
    using namespace shapes;
    for (const double radius : {0., 9.2, 12.7}) {
        const BV_ENTITY_t gusset = box({-57.3, 41.1, 0}, {84, 112.8, 7.9});
        if (radius > 0)
            BV_BODY_boolean_2(gusset, {BV_BODY_create_solid_cyl(at(31, 77, -10), z, x, radius * mm, 0.03)},
                              {BV_subtract});
        part("gusset", {box({0, 0, -9.1}, {203, 151, 0}), gusset});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " gusset.prt 5").out;
        EXPECT_TRUE(lengths_in(out).empty()) << out;
        EXPECT_HOLDS(out, "laps are not welded: O2 and O3;");
        EXPECT_EQ(out.find("groove.js"), std::string::npos) << out;
    }
}

// Plates of one outline have nothing but their edges for a weld. It goes all round, whatever holes are between them.
TEST_F(Program, NamesAllEdgesOfFlushPlatesWithHoles) {
    using namespace shapes;
    for (const auto& [above, below] : {std::array{3.6, 3.6}, {13.9, 13.9}, {0., 6.3}}) {
        SCOPED_TRACE(above);
        const auto holed = [](double low, double high, double radius) {
            const BV_ENTITY_t plate = box({-41.3, -37.2, low}, {52.4, 43.9, high});
            if (radius > 0)
                BV_BODY_boolean_2(plate, {BV_BODY_create_solid_cyl(at(0, 0, -20), z, x, radius * mm, 0.05)},
                                  {BV_subtract});
            return plate;
        };
        part("flush", {holed(-9.2, 0, below), holed(0, 11.3, above)});
        const std::string scripts = "run " + in_tree("app/scripts/"), out = seam(scripts + "fillet.js flush.prt 3").out;
        follow_commands(out);
        const std::string table = seam(scripts + "information.js flush.prt table").out;
        EXPECT_EQ(lengths_in(table), std::vector{2 * (93.7 + 81.1)}) << out << table;
    }
}

// Nobody gets into a brace that both a rail and a post close, and its corners there are no holes.
TEST_F(Program, LeavesTheInsideOfALeaningBrace) {
    using namespace shapes;
    struct Brace {
        double width, height, wall, lean, post, above;
    };
    for (const auto& [width, height, wall, lean, post, above] :
         {Brace{71.2, 63.9, 2.95, 34.2, 65.7, 50.1}, {28.5, 27, 4.64, 49, 122, 96.5}}) {
        const Vector3 along{std::sin(lean * degrees), 0, std::cos(lean * degrees)}, across = cross(y, along);
        const auto bar = [&, post = post, above = above](double wide, double high) {
            return BV_BODY_create_solid_block(at(post / 2, 0, above) - along, along, across, wide * mm, high * mm, 2);
        };
        const BV_ENTITY_t brace = bar(width, height);
        BV_BODY_boolean_2(brace, {bar(width - 2 * wall, height - 2 * wall)}, {BV_subtract});
        BV_BODY_boolean_2(brace, {box({-300, -500, 0}, {post, 500, 1000})}, {BV_intersect});
        part("brace", {box({-300, -41, -50}, {post, 41, 0}), box({post, -41, -50}, {post + 50, 41, 850}), brace});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " brace.prt 5 --check 2").out;
        EXPECT_EQ(lengths_in(out).size(), 3U) << out;
        EXPECT_EQ(out.find("corners stay open"), std::string::npos) << out;
        EXPECT_EQ(out.find("holes"), std::string::npos) << out;
    }
}

// Of a round one that is cut into the corner of a frame, either end goes only halfway round.
TEST_F(Program, LeavesTheInsideOfARoundBraceInTheCornerOfAFrame) {
    using namespace shapes;
    for (const auto& [radius, wall, lean] : {std::array{21.3, 2.7, 45.2}, {16.9, 3.1, 33.1}}) {
        const Vector3 along{std::sin(lean * degrees), 0, std::cos(lean * degrees)};
        const auto bar = [&](double r) {
            return BV_BODY_create_solid_cyl(at(0, 0, 0) - along * 0.3, along, y, r * mm, 0.7);
        };
        const BV_ENTITY_t brace = bar(radius);
        BV_BODY_boolean_2(brace, {bar(radius - wall)}, {BV_subtract});
        BV_BODY_boolean_2(brace, {box({0, -100, 0}, {500, 100, 500})}, {BV_intersect});
        part("corner", {box({0, -34, -50}, {600, 34, 0}), box({-50, -34, -50}, {0, 34, 600}), brace});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " corner.prt 3").out;
        // Half an ellipse on either plate, and what the frame has beside them and below.
        double round = 0;
        for (const double length : lengths_in(out)) round += length > 2 * radius ? length : 0;
        const auto half_ellipse = [r = radius](double slope) { // with axes r and r / slope
            const double a = r / slope, h = std::pow((a - r) / (a + r), 2);
            return std::numbers::pi / 2 * (a + r) * (1 + 3 * h / (10 + std::sqrt(4 - 3 * h)));
        };
        EXPECT_NEAR(round, half_ellipse(along.x) + half_ellipse(along.z), 0.1 * round) << out;
    }
}

// Whoever wonders about a corner is told by which rule it was judged, with the lengths that this compared: the foot is
// 336 mm round, of which a twentieth would do, and two legs of its end are 10.
TEST_F(Program, TellsTheRuleForEachCorner) {
    using namespace shapes;
    part("tee", {box({0, 0, -9.1}, {203, 151, 0}), box({20, 71, 0}, {180.7, 78.3, 60})});
    const Outcome told = seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt 5 --check 2");
    EXPECT_HOLDS(told.err, "O2 and O3 at ");
    EXPECT_HOLDS(told.err, ": a plate stands there (336; the limit is 16.8)");
    EXPECT_HOLDS(told.err, ": nobody misses a weld there (7.3; the limit is 15)");
}
