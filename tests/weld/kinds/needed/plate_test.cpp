#include "weld/kinds/needed/plate.h"
#include <gtest/gtest.h>

namespace KYR::Weld::Needed {
// In a turned part the same edge comes out longer or shorter by a rounding error.
TEST(Steps, AreAsManyAlongAnEdgeOfRoundLengthWhereverItLies) {
    for (const double error : {-1e-15, 0., 1e-15}) EXPECT_EQ(Steps(0.012 + error, 0.003).count, 4) << error;
    EXPECT_EQ(Steps(0.0121, 0.003).count, 5); // none is longer than 3
}
} // namespace KYR::Weld::Needed
