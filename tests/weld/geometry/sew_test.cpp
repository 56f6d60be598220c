// Sheets that touch, cross, overlap, or miss each other.
#include "tests/shapes/shapes.h"
#include "weld/geometry/repair/sew.h"
#include <gtest/gtest.h>

using namespace KYR::Weld;
using namespace shapes;

// Pairs of square sheets go through SewSheets, which changes the list in place, and the area left
// in it is compared with one worked out by hand. Centres are in millimetres, the side lengths
// handed to the kernel in metres.
static BV_ENTITY_t sheet(const Point3& centre, const Vector3& normal) { // 100 by 100
    return BV_BODY_create_sheet_rectangle(centre, normal, normal.x ? Y : X, 0.1, 0.1);
}

TEST(SewSheets, GivesTheEnvelope) {
    const struct {
        const char* name;
        std::vector<std::pair<Point3, Vector3>> sheets;
        int fault;
        // Seen from behind, the first sheet keeps x from -50 to 30, 80 x 100, and the second its
        // upper half, 50 x 100.
        double area;
    } cases[] = {
        {"side by side", {{{}, Z}, {at(100, 0, 0), Z}}, sewn, 20000},
        {"crossing: only what is in front of both", {{{}, Z}, {{}, X}}, sewn, 10000},
        {"crossing, seen from behind", {{{}, Z}, {at(30, 0, 0), -X}}, sewn, 8000 + 5000},
        {"overlapping in one plane", {{{}, Z}, {at(60, 0, 0), Z}}, sewn, 16000},
        {"apart", {{{}, Z}, {at(150, 0, 0), Z}}, sheets_apart, 20000},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        OwnedList sheets;
        for (const auto& [centre, normal] : c.sheets) sheets.add(sheet(centre, normal));
        EXPECT_EQ(SewSheets(sheets, 1e-5), c.fault);
        // A fault leaves both sheets in the list; success leaves one body.
        EXPECT_EQ(sheets.get().size(), c.fault ? c.sheets.size() : 1);
        BV_list faces;
        for (const BV_ENTITY_t s : sheets.get())
            for (const BV_ENTITY_t f : BV_BODY_ask_faces(s)) faces.push_back(f);
        EXPECT_NEAR(area(faces), c.area, 1e-3);
    }
}
