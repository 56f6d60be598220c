#include "host/kernel/measure.h"
#include "tests/shapes.h"
#include "weld/base/geometry/drawn_solid.h"
#include <gtest/gtest.h>

using namespace KYR;

// The outline of the plate crosses itself within a tenth of a millimetre of a corner, as other systems write such
// models.
TEST(DrawnSolid, APlateThatWasNotSoundIsCutAllTheSame) {
    const auto at = [](double x, double y) { return Point3{x, y, 0} * 1e-3; };
    const BV_ENTITY_t plate =
        shapes::prism({at(0, 0), at(100, 0), at(100, 60), at(0, 59.9), at(0.1, 60)}, {0, 0, 0.01});
    ASSERT_FALSE(BV_BODY_check(plate, 1, false).empty());
    const auto volume = [&] { return BV_TOPOL_eval_mass_props(BV_list{plate}).amount * 1e9; };
    const double whole = volume();
    const BV_list cutter{shapes::prism({at(95, -1), at(101, -1), at(101, 31), at(95, 31)}, {0, 0, 0.02})};
    ASSERT_TRUE(Weld::TakeOff(plate, cutter, {}));
    EXPECT_NEAR(whole - volume(), 5 * 31 * 10, 0.1);
}

// What takes something off a plate reaches out of it. The kernel may take such a cutter for one that lies within.
TEST(DrawnSolid, LeavesNoHollowInABar) {
    const auto rod = [](double radius, double low, double high) {
        return BV_BODY_create_solid_cyl({0, 0, low}, {0, 0, 1}, {1, 0, 0}, radius, high - low);
    };
    const BV_ENTITY_t bar = rod(0.0203, 0, 0.0917);
    const double whole = BV_TOPOL_eval_mass_props(BV_list{bar}).amount;
    EXPECT_FALSE(Weld::TakeOff(bar, BV_list{rod(0.0119, 0.031, 0.047)}, {}));
    EXPECT_EQ(BV_TOPOL_eval_mass_props(BV_list{bar}).amount, whole);
    EXPECT_TRUE(Weld::TakeOff(bar, BV_list{rod(0.0119, 0.071, 0.1)}, {}));
}
