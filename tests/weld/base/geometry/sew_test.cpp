// Sheets that touch, cross, overlap, or miss each other.
#include "host/system/error.h"
#include "tests/weld/base/geometry/in_part.h"
#include "tests/weld/base/geometry/leftovers.h"
#include "weld/base/geometry/repair/sew.h"
#include "weld/entry/exports/geometry.h"

using namespace KYR::Weld;
using namespace shapes;
using Sewing = InPart;

// Size is in millimetres. The reference direction must not run along the normal, hence Y for
// sheets that face along X.
static BV_ENTITY_t sheet(const Point3& centre, const Vector3& normal, double size = 100) {
    return BV_BODY_create_sheet_rectangle(centre, normal, normal.x ? Y : X, size * mm, size * mm);
}
// Keeps the part of the dome whose x lies between the two values, by intersecting it with a block
// of that width. The block is far wider than the dome in y and reaches from z = -50 to 50.
static BV_ENTITY_t dome_between(double from, double to) {
    const BV_ENTITY_t piece = dome();
    BV_BODY_boolean_2(piece, BV_BODY_create_solid_block(at((from + to) / 2, 0, -50), Z, X, (to - from) * mm, 1, 0.1),
                      {BV_intersect});
    return piece;
}
// The cylinder starts with its flat end on the tube's axis and covers the tube's whole height, so
// what stays is the half on the side of the given direction.
static BV_ENTITY_t half_tube(const Vector3& towards) {
    const BV_ENTITY_t wall = tube_wall(25, 80, {});
    BV_BODY_boolean_2(wall, BV_BODY_create_solid_cyl(at(0, 0, 40), towards, Z, 0.1, 0.1), {BV_intersect});
    return wall;
}

// The areas follow from what should stay in front of the other sheets. Turned to -X at x = 30, the
// second sheet leaves 80 * 100 of the first and keeps its own upper 50 * 100. The two tube halves
// share a quarter, so three quarters of the circumference 50 * pi remain.
TEST_F(Sewing, GivesTheEnvelope) {
    const struct {
        const char* name;
        BV_list sheets;
        double area;
    } cases[] = {
        {"side by side", {sheet({}, Z), sheet(at(100, 0, 0), Z)}, 20000},
        {"crossing: only what is in front of both", {sheet({}, Z), sheet({}, X)}, 10000},
        {"crossing, seen from behind", {sheet({}, Z), sheet(at(30, 0, 0), -X)}, 8000 + 5000},
        {"a channel of three", {sheet({}, Z), sheet(at(30, 0, 0), -X), sheet(at(-30, 0, 0), X)}, 6000 + 10000},
        {"overlapping in one plane", {sheet({}, Z), sheet(at(60, 0, 0), Z)}, 16000},
        {"overlapping at a corner", {sheet({}, Z), sheet(at(60, 70, 0), Z)}, 20000 - 1200},
        {"one within the other", {sheet({}, Z), sheet({}, Z, 20)}, 10000},
        {"tubes pushed into each other", {tube_wall(25, 80), tube_wall(25, 80, at(150, 0, 50))}, 50 * M_PI * 130},
        {"halves of a tube, a quarter apart", {half_tube(Y), half_tube(-X)}, 37.5 * M_PI * 80},
        {"a tube through a plate", {plate_top(), tube_wall(25, 80, at(150, 0, -30))}, 60000 - 625 * M_PI + 2500 * M_PI},
        {"two ends of a dome", {dome_between(-10, 180), dome_between(120, 310)}, area(BV_BODY_ask_faces(dome()))},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const Leftovers left;
        const auto [code, body] = Utils::SewBodies(1, c.sheets, fine / mm);
        EXPECT_EQ(code, 0);
        if (code) continue;
        EXPECT_NEAR(area(BV_BODY_ask_faces(body)), c.area, 0.01);
        EXPECT_TRUE(sound(body));
        // The result may be a new body or one of the sheets that went in. Bodies newly made and
        // sheets still alive are therefore added up, and together they must be one.
        EXPECT_EQ(left.count() + std::ranges::count_if(c.sheets, BV_ENTITY_is), 1);
    }
}

TEST_F(Sewing, FailsWithItsCodeAndLeavesTheSheetsAsTheyWere) {
    // The third sheet spans x from 100 to 200 and touches neither of the others.
    const BV_list sheets{sheet({}, Z), sheet({}, X), sheet(at(150, 0, 0), Z)},
        wires{wire({{}, at(1, 0, 0)}), wire({{}, at(0, 1, 0)})};
    // Taken before the failing calls, to show afterwards that the first sheet was not trimmed on
    // the way.
    const std::vector<double> before = measured(sheets[0]);
    const Leftovers left;
    EXPECT_EQ(Utils::SewBodies(0, sheets, fine / mm).code, Fault::cannot_sew);
    EXPECT_EQ(Utils::SewBodies(1, wires, fine / mm).code, Fault::nothing_to_sew);
    EXPECT_THROW(Utils::SewBodies(2, sheets, fine / mm), KYR::Error::Exception);
    EXPECT_EQ(measured(sheets[0]), before);
    EXPECT_TRUE(std::ranges::all_of(sheets, BV_ENTITY_is));
    EXPECT_EQ(left.count(), 0);
    // A lone sheet comes back as it is, and an empty list gives the null body without an error.
    EXPECT_EQ(Utils::SewBodies(2, sheets[1], fine / mm).body, sheets[1]);
    EXPECT_EQ(Utils::SewBodies(2, {}, fine / mm).body, BV_ENTITY_null);
}
