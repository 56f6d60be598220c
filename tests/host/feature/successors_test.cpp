// Plates of a new release are known by their place or their shape, and others are new.
#include "host/feature/successors.h"
#include "tests/shapes/shapes.h"
#include <gtest/gtest.h>

using namespace shapes;

namespace {
// Lengths are in mm, and x, y, z is the lowest corner before the turn, which goes about the
// upright axis.
struct Box {
    double x, y, z, length, width, height, turned = 0; // degrees, about its middle
};
// The deck ends at height 0, where the ribs begin.
constexpr Box deck{0, 0, -11.3, 407, 293, 11.3};
Box rib(double x, double length = 187.3, double thickness = 7.7, double height = 61.9) {
    return {x, 40, 0, thickness, length, height};
}
// The order gives the letters in the expected result: rails A and B, posts C to F, stretchers G
// and H. The stretchers sit at the middle of the posts, 15.5 from the ends, and fill the 269
// between the rails.
std::vector<Box> frame(double length, double height, double stretcher) { // two rails with posts at their ends
    std::vector<Box> out;
    for (const double y : {0., 300.}) out.push_back({0, y, 0, length, 31, 31});
    for (const double y : {0., 300.})
        for (const double x : {0., length - 31}) out.push_back({x, y, 31, 31, 31, height});
    for (const double x : {15.5, length - 15.5})
        out.push_back({x - stretcher / 2, 31, 101 - stretcher / 2, stretcher, 269, stretcher});
    return out;
}
// The middle of a stringer lies at two and a half steps, whatever the run, because half its length
// is taken off before it is turned. With a longer run the stringers change length and slope
// together, while the treads get wider and move apart.
std::vector<Box> stair(double run) { // lying on its side: two stringers, and treads between them
    const double slope = std::atan2(173, run) * 180 / M_PI, length = 5.7 * std::hypot(run, 173);
    std::vector<Box> out;
    for (const double z : {0., 811.})
        out.push_back({2.5 * run - length / 2, 2.5 * 173 - 150, z, length, 300, 11, slope});
    for (int i = 0; i < 5; ++i) out.push_back({run * i + 43, 173. * i + 87, 11, run - 19, 23, 800});
    return out;
}
// The shift is applied along x before the turn, so it goes along the turned structure. All plates
// get the same name, which therefore cannot help to tell them apart.
std::vector<KYR::NamedPlate> plates(const std::vector<Box>& boxes, double by, BV_ENTITY_t turn) {
    std::vector<KYR::NamedPlate> out;
    for (const Box& b : boxes) {
        const double a = b.turned * M_PI / 180;
        const BV_ENTITY_t body =
            BV_BODY_create_solid_block(at(b.x + by + b.length / 2, b.y + b.width / 2, b.z), Z,
                                       {std::cos(a), std::sin(a), 0}, b.length * mm, b.width * mm, b.height * mm);
        BV_BODY_transform(body, turn);
        out.push_back({body, "Solid"});
    }
    return out;
}
} // namespace

// Pairs old plates with new ones and writes the result as one letter for each new plate. "-ABDE"
// says that the first new plate has no forerunner and that the old third one, C, has gone.
TEST(Successors, PlatesComeAndGoAndTheOthersStayThemselves) {
    const std::vector<Box> row{deck, rib(50), rib(120), rib(190), rib(260)}, two{deck, rib(50), rib(190, 120)};
    const Box other{330, 90, 0, 41, 8.3, 57};
    std::vector<Box> short_row{{0, 0, -9.3, 155.1, 230, 9.3}}, long_row{{0, 0, -9.3, 186.8, 230, 9.3}};
    for (int i = 0; i < 4; ++i) long_row.push_back({25.7 + 31.7 * i, 15, 0, 9.9, 200.7, 78.6});
    // The short row takes its three ribs from the long one, without the deck in front and the last
    // rib. So the ribs agree exactly and just the deck differs in length.
    short_row.insert(short_row.end(), long_row.begin() + 1, long_row.end() - 1);
    const struct {
        const char* what;
        std::vector<Box> old, now;
        std::string successors; // for each new plate the old one: A is the first
    } rows[] = {
        {"one goes, another comes elsewhere", row, {other, deck, rib(50), rib(190), rib(260)}, "-ABDE"},
        {"one goes, a shorter one comes elsewhere", row, {deck, rib(50), rib(190), rib(260), rib(330, 101)}, "ABDE-"},
        {"more come than there were",
         two,
         {deck, rib(50), rib(190, 120), other, rib(90, 33, 5), rib(300, 61)},
         "ABC---"},
        {"a longer row of equal ones goes on", short_row, long_row, "ABCD-"},
        {"most go", row, {rib(190), deck}, "DA"},
        {"one is thicker, and two like the old ones come",
         row,
         {rib(330), rib(370), deck, rib(50), rib(120, 187.3, 10.1), rib(190), rib(260)},
         "--ABCDE"},
        {"all are thicker, and one goes",
         row,
         {deck, rib(50, 187.3, 10), rib(120, 187.3, 10), rib(260, 187.3, 10)},
         "ABCE"},
        {"of two that hardly differ one grows on both sides",
         {{-266.39, 0, 0, 266.39, 156.3, 12.4}, {0, 0, 0, 266.3, 156.3, 12.4}},
         {{-266.39, -266.4, 0, 266.39, 689.1, 12.4}, {0, 0, 0, 266.3, 156.3, 12.4}},
         "AB"},
        {"of two as wide the thicker one grows away from the other",
         {{0, 0, -171.3, 179.1, 179.1, 171.3}, {0, 0, 0, 179.1, 179.1, 127.7}},
         {{0, 0, -231.9, 179.1, 179.1, 231.9}, {0, 0, 0, 179.1, 179.1, 127.7}},
         "AB"},
        {"two change sizes",
         {deck, rib(50), rib(120, 143), rib(190), rib(260)},
         {deck, rib(50, 143), rib(120), rib(190), rib(260)},
         "ABCDE"},
        {"all but the deck change",
         row,
         {deck, rib(50, 211), rib(120, 187.3, 9), rib(190, 160), rib(260, 203)},
         "ABCDE"},
        {"a wider row of longer ones, one of which stands where another stood",
         row,
         {{0, 0, -11.3, 489, 317, 11.3}, rib(57, 211), rib(158.5, 211), rib(260, 211), rib(361.5, 211)},
         "ABCDE"},
        {"equal ones stand farther apart, where others stood",
         {deck, rib(20), rib(80), rib(140), rib(200), rib(260)},
         {deck, rib(20), rib(100), rib(180), rib(260), rib(340)},
         "ABCDEF"},
        {"equal ones stand farther apart and are thicker",
         {deck, rib(20), rib(80), rib(140), rib(200), rib(260)},
         {deck, rib(20, 187.3, 9), rib(110, 187.3, 9), rib(200, 187.3, 9), rib(290, 187.3, 9), rib(380, 187.3, 9)},
         "ABCDEF"},
        {"one moved", two, {deck, rib(150), rib(190, 120)}, "ABC"},
        {"one moved and is thicker", two, {deck, rib(330, 187.3, 12), rib(190, 120)}, "ABC"},
        {"one moved a little and is longer", two, {deck, rib(90, 207), rib(190, 120)}, "ABC"},
        {"one moved, and is of another section", two, {deck, rib(150, 211, 9.1, 71.3), rib(190, 120)}, "ABC"},
        {"one is turned", two, {deck, {50, 40, 0, 7.7, 187.3, 61.9, 17}, rib(190, 120)}, "ABC"},
        {"one is cut down to a stub", row, {deck, rib(50), rib(120, 17.3), rib(190), rib(260)}, "ABCDE"},
        {"a frame is longer and higher, and its stretchers are wider", frame(500, 200, 25), frame(640, 260, 29),
         "ABCDEFGH"},
        {"a stair gets a longer run", stair(251), stair(287), "ABCDEFG"},
        {"the only one has another shape in another place", {deck}, {other}, "A"},
    };
    const Matrix3 aslant = MTX3_init_z({0.3, -0.5, 0.7});
    // The outcome must not depend on how the structure lies to the axes, so all rows run once
    // straight and once aslant.
    for (const Matrix3& axes : {Matrix3{}, aslant}) { // of the whole structure
        const BV_ENTITY_t turn = BV_TRANSF_create(MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, {}, axes.x, axes.y));
        for (const auto& [what, old, now, expected] : rows)
            for (const double by :
                 {0., 70., 300.}) { // with all others; a rib may come to stand where its neighbour was
                // New plates that occur in no pair keep their dash.
                std::string found(now.size(), '-');
                // A pair holds the number of the old plate, then that of the new one; 0 becomes A.
                for (const auto& [i, k] : successors(plates(old, 0, turn), plates(now, by, turn)))
                    found[k] = static_cast<char>('A' + i);
                EXPECT_EQ(found, expected) << what << ", all moved by " << by << ", along " << axes.x.x;
            }
    }
}

// Two plates share an edge that moves when the left one changes its width. Left must stay left,
// also where widths mislead: with 70.1 and 84.9 the left one is as wide as the right one was, and
// with 79.9 and 61.3 it is the other way round.
TEST(Successors, PlatesSideBySideKeepTheirOrderWhicheverGetsWider) {
    const BV_ENTITY_t stay = BV_TRANSF_create({});
    const std::vector<Box> old{{0, 0, 0, 61.3, 203, 9.7}, {61.3, 0, 0, 70.1, 203, 9.7}};
    for (const double thickness : {9.7, 12.1, 7.9})
        for (const auto& [left, right] : {std::pair{70.1, 84.9}, {61.3, 92.7}, {79.9, 61.3}, {52.1, 79.3}}) {
            // The right plate starts where the left one ends, so they touch in every case.
            const std::vector<Box> now{{0, 0, 0, left, 203, thickness}, {left, 0, 0, right, 203, thickness}};
            KYR::Successors found = successors(plates(old, 0, stay), plates(now, 0, stay));
            // The order in which the pairs are found does not matter here.
            std::ranges::sort(found);
            EXPECT_EQ(found, (KYR::Successors{{0, 0}, {1, 1}})) << left << " and " << right << ", " << thickness;
        }
}
