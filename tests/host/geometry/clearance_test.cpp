// Which bodies touch.
#include "brackets.h"
#include "fixture.h"
#include "host/geometry/clearance.h"
#include "host/kernel/measure.h"
#include "host/kernel/primitives.h"

using namespace test;

class Clearance : public InPart {
  protected:
    using Pairs = std::set<std::pair<tag_t, tag_t>>;
    // The gap is in units of the part, here millimetres, while the bodies are built in metres. The
    // pairs are read out before the dataset is deleted. Bodies named in unit are not compared with
    // each other.
    Pairs touching(const std::vector<tag_t>& bodies, double gap, const std::vector<tag_t>& unit = {}) {
        const tag_t d = CLEAR_create_dataset(part, "test");
        CLEAR_set_obj_list(d, bodies);
        CLEAR_set_default_clear_zone(d, gap);
        CLEAR_set_unit_set(d, unit);
        CLEAR_do_clearance_analysis(d);
        Pairs found;
        for (tag_t i : CLEAR_ask_interferences(d)) found.insert(CLEAR_ask_interf_pair(i));
        CLEAR_delete_dataset(d);
        return found;
    }
    tag_t host(BV_ENTITY_t body) { return KYR::BREF::create(part, body).ask_tag(); }
};

TEST_F(Clearance, OfNestedBracketsTheNearOnesAreFound) {
    const Brackets b(part, 60, 7);
    // 60 brackets make six stacks with five near pairs each. A gap of 0.5 lies between the 0.2 and
    // the 3 mm of a stack, so just these 30 are due.
    EXPECT_EQ(touching(b.bodies, 0.5), b.neighbours);
    EXPECT_EQ(touching(b.bodies, 0.1), Pairs{});
    // Two of them as one unit are not compared.
    auto others = b.neighbours;
    const auto unit = *others.begin();
    others.erase(others.begin());
    EXPECT_EQ(touching(b.bodies, 0.5, {unit.first, unit.second}), others);
}
TEST_F(Clearance, TheGapIsExactForRoundBodiesAndInsideCounts) {
    const auto tube = [&](double from_axis) {
        return host(BV_BODY_create_solid_cyl({from_axis, 0, 0}, z, x, 0.01, 0.05));
    };
    const tag_t first = tube(0);
    // Two radii of 10 leave 0.4999 mm here and 0.5001 in the next line. A distance between
    // triangles would be too rough to tell them apart.
    EXPECT_EQ(touching({first, tube(0.0204999)}, 0.5).size(), 1u);
    EXPECT_EQ(touching({first, tube(0.0205001)}, 0.5).size(), 0u);
    const tag_t block = host(BV_BODY_create_solid_block({}, z, x, 0.1, 0.1, 0.1));
    const tag_t ball = host(BV_BODY_create_solid_sphere({0, 0, 0.05}, z, x, 0.01));
    // The ball is 40 mm from each wall of the block, so only its lying inside can make the two
    // touch. The order of the bodies must not matter.
    EXPECT_EQ(touching({block, ball}, 0.5).size(), 1u);
    EXPECT_EQ(touching({ball, block}, 0.5).size(), 1u);
}
TEST_F(Clearance, ContactIsCoveredWithPairs) {
    const tag_t plate = host(BV_BODY_create_solid_block({}, z, x, 0.1, 0.1, 0.002));
    const tag_t flange = host(BV_BODY_create_solid_block({0, 0, 0.0022}, z, x, 0.1, 0.02, 0.002));
    const auto pairs = FACET_ask_objects_interfere_obb(plate, flange, 0.0005);
    EXPECT_GT(pairs.size(), 20u);
    EXPECT_LT(pairs.size(), 400u);
    for (const ContactPair& p : pairs) {
        EXPECT_NEAR(p.on_first.z, 0.002, 1e-9);
        EXPECT_NEAR(p.on_second.z, 0.0022, 1e-9);
        // The flange reaches 10 mm to either side, and half a millimetre is allowed beyond that.
        EXPECT_LT(std::abs(p.on_first.y), 0.0105);
    }
}
